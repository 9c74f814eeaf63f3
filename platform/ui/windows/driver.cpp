/*
 * Stands in for the person and the clock behind the windows while a Driver lives. Actions inject
 * input and then handle the pending messages, so their effects are there when they return. A loop
 * that runs out of work calls Wait, which runs the next scripted step inside that loop or, without
 * steps, waits for other threads. The time that Now gives moves only in Advance and Sleep.
 */
#include "ui/windows/driver.h"

#include <cstdio>
#include <cstdlib>

#include "ui/drawing/picture.h"
#include "ui/resource_ids.h"
#include "ui/windows/desktop.h"
#include "ui/windows/menu.h"

namespace ui {

namespace {

constexpr int kPatienceMs = 10'000;  // for other threads, in real time

// For messages on stderr: each UTF-16 unit from 128 on becomes one "?", so a character outside the
// basic plane gives two.
std::string Plain(std::u16string_view text) {
  std::string plain;
  for (char16_t c : text) plain += c < 128 ? static_cast<char>(c) : '?';
  return plain;
}

// Direct children come first, then the search goes depth first. It doesn't enter hidden children,
// so an id used again on a hidden page isn't taken from there.
HWND FindControl(HWND parent, int id) {
  if (HWND direct = GetDlgItem(parent, id)) return direct;
  for (HWND child : ChildWindows(parent)) {
    if (!(GetStyle(child) & WS_VISIBLE)) continue;
    if (HWND found = FindControl(child, id)) return found;
  }
  return 0;
}

Input At(Input::Kind kind, Point screen, UINT button = 0) {
  return {.kind = kind, .point = screen, .key = button};
}

}  // namespace

// The former frontend is kept and put back by the destructor, so nested drivers have to end in
// reverse order.
Driver::Driver() : before_(SetFrontend(this)) {
  Locked lock;
  beepsBefore_ = TheDesktop().beeps;
  TheDesktop().foreground = ThisQueue().weak_from_this();
}

Driver::~Driver() { SetFrontend(before_); }

Driver& Driver::Next(std::function<void()> step) {
  steps_.push_back(std::move(step));
  return *this;
}

Driver& Driver::AnswerFile(std::u16string path) {
  // The control is looked up when the step runs, since the dialog needn't exist when the step is
  // added.
  return Next([this, path = std::move(path)] {
    SetWindowText(Control(kFileName), path);
    Click(path.empty() ? IDCANCEL : IDOK);
  });
}

// ---- mouse

void Driver::MoveTo(HWND window, Point at) {
  mouse_ = ClientToScreen(window, at);
  InjectInput(At(Input::kMove, mouse_));
  Idle();
}

void Driver::Press(HWND window, Point at, UINT button) {
  MoveTo(window, at);
  InjectInput(At(Input::kPress, mouse_, button));
  Idle();
}

void Driver::Release(UINT button) {
  InjectInput(At(Input::kRelease, mouse_, button));
  Idle();
}

void Driver::PressAndRelease(UINT button, Point slip) {
  InjectInput(At(Input::kPress, mouse_, button));
  // mouse_ moves along, so the release happens at the slipped point and later actions start from
  // there.
  if (slip != Point{}) InjectInput(At(Input::kMove, mouse_ = mouse_ + slip));
  InjectInput(At(Input::kRelease, mouse_, button));
  Idle();
}

void Driver::QuickClick(HWND window, Point at, Point slip, UINT button) {
  MoveTo(window, at);
  PressAndRelease(button, slip);
}

void Driver::Click(HWND window, Point at) {
  Advance(kClickApart);
  QuickClick(window, at);
}

void Driver::Click(HWND window) { Click(window, GetClientRect(window).Center()); }
void Driver::Click(int id) { Click(Control(id)); }

void Driver::DoubleClick(HWND window, Point at) {
  Click(window, at);
  // No Advance comes between the two clicks, unlike in Click, so the second press follows at the
  // same point without time added here.
  PressAndRelease();
}

void Driver::RightClick(HWND window, Point at) {
  Advance(kClickApart);
  QuickClick(window, at, {}, VK_RBUTTON);
}

void Driver::ClickCaptionButton(HWND window, int hitTest) {
  const Rect frame = GetWindowRect(window);
  Point at{frame.right - 12, frame.top + 12};
  // Feels its way left from the top right corner in steps of 4 and lets the window's own hit test
  // decide: with the right edge at 500 it asks at 488, 484, 480 and so on.
  for (; at.x > frame.left; at.x -= 4) {
    if (SendMessage(window, WM_NCHITTEST, 0, PackPoint(at)) == hitTest) {
      Click(window, ScreenToClient(window, at));
      return;
    }
  }
  std::fprintf(stderr, "The window \"%s\" has no such caption button.\n",
               Plain(GetWindowText(window)).c_str());
  std::abort();
}

void Driver::ClickMenuItem(std::u16string_view text) {
  const Rect place = OpenMenuPlace(text);
  if (place.Empty()) {
    std::fprintf(stderr, "No open menu has the item \"%s\".\n", Plain(text).c_str());
    std::abort();
  }
  Click(GetDesktopWindow(), place.Center());
}

void Driver::Wheel(HWND window, Point at, int notches) {
  MoveTo(window, at);
  InjectInput({.kind = Input::kWheel, .point = mouse_, .distance = 120 * notches});
  Idle();
}

// ---- keys

void Driver::KeyDown(UINT key) {
  InjectInput({.kind = Input::kKeyDown, .key = key});
  Idle();
}

void Driver::KeyUp(UINT key) {
  InjectInput({.kind = Input::kKeyUp, .key = key});
  Idle();
}

void Driver::Key(UINT key, std::initializer_list<UINT> modifiers) {
  // Each key is handled before the next one comes, so the modifiers are already down when the key
  // itself arrives.
  for (UINT modifier : modifiers) KeyDown(modifier);
  KeyDown(key);
  KeyUp(key);
  for (UINT modifier : modifiers) KeyUp(modifier);
}

void Driver::Type(std::u16string_view text) {
  for (char16_t character : text) {
    // The key and the character travel separately: "a" and "A" both press key 65 and differ only
    // in the character, without Shift being pressed. Characters with no key chosen below, such as
    // "é", go as VK_PACKET.
    UINT key = VK_PACKET;
    if (character == '\t') key = VK_TAB;
    if (character == '\r' || character == '\n') key = VK_RETURN;
    if (character == ' ') key = VK_SPACE;
    if ((character >= '0' && character <= '9') || (character >= 'A' && character <= 'Z')) key = character;
    if (character >= 'a' && character <= 'z') key = character - 32u;
    const char16_t typed = character == '\n' ? u'\r' : character;
    InjectInput({.kind = Input::kKeyDown, .key = key, .character = typed});
    InjectInput({.kind = Input::kKeyUp, .key = key});
    // Handled one by one, so that after a Tab the next character goes to wherever the focus is by
    // then.
    Idle();
  }
}

// ---- time

void Driver::Idle() { HandlePendingMessages(); }

void Driver::Advance(int milliseconds) {
  const int64_t end = now_ + milliseconds;
  // What is already waiting may set or stop timers, so it is handled before the first due time is
  // looked up.
  Idle();
  for (;;) {
    int64_t next = end;
    {
      Locked lock;
      // Goes from one due time to the next instead of jumping to the end. From 1000, Advance(100)
      // with a timer due at 1040 stops at 1040, lets it run, and looks again, so a timer set
      // meanwhile for 1070 gets its turn too. An overdue timer counts as due now.
      for (const TimerRecord& timer : ThisQueue().timers) next = std::min(next, std::max(timer.due, now_));
    }
    now_ = next;
    Idle();
    if (next == end || ThisQueue().quit) return;  // who was told to quit serves no timers
  }
}

bool Driver::WaitFor(const std::function<bool()>& condition) {
  for (int waited = 0; waited < kPatienceMs; waited += 10) {
    Idle();
    if (condition()) return true;
    // Waits in real time, at most 10 ms a round, and leaves now_ alone: other threads get to work,
    // but this wait brings no timer of the driver's clock closer.
    WaitForWork(ThisQueue(), 10);
  }
  return condition();
}

int64_t Driver::Now() { return now_; }

void Driver::Sleep(int milliseconds) {
  // A pause costs no real time. No messages are handled here; timers that it makes due have to
  // wait for the loop or the next Idle.
  now_ += milliseconds;
  paused_ += milliseconds;
}

// The time the caller would wait is ignored; the script alone decides what comes next.
bool Driver::Wait(int) {
  if (!steps_.empty()) {
    std::function<void()> step = std::move(steps_.front());
    // Taken off the queue before it runs: a step may open a dialog whose loop calls Wait again,
    // and that call must get the following step, not this one.
    steps_.pop_front();
    step();
    return true;
  }
  // With no step left, another thread may still bring work, so the test ends only after this wait
  // too has been in vain.
  if (WaitForWork(ThisQueue(), kPatienceMs)) return true;
  std::fprintf(stderr, "A window waits for input, and the test has no further step. Open windows:\n");
  for (HWND window : ChildWindows(0)) {
    if (!IsWindowVisible(window)) continue;
    std::fprintf(stderr, "  \"%s\"\n", Plain(GetWindowText(window)).c_str());
    for (HWND child : ChildWindows(window)) {
      std::fprintf(stderr, "    %d \"%s\"\n", GetDlgCtrlID(child), Plain(GetWindowText(child)).c_str());
    }
  }
  std::abort();
}

// ---- looking

HWND Driver::Active() const { return GetActiveWindow(); }
HWND Driver::Control(int id) const { return FindControl(Active(), id); }

HWND Driver::Find(std::u16string_view title) const {
  for (HWND window : ChildWindows(0)) {
    // The whole title has to match; if several windows do, the first in the order of ChildWindows
    // is taken.
    if (IsWindowVisible(window) && GetWindowText(window) == title) return window;
  }
  return 0;
}

std::u16string Driver::Text() const { return Text(0xFFFF); }
std::u16string Driver::Text(int id) const { return GetWindowText(Control(id)); }

int Driver::Beeps() const {
  Locked lock;
  return TheDesktop().beeps - beepsBefore_;
}

void Driver::Picture(const std::string& name, HWND window) const {
  const char* folder = std::getenv("BENCHWISE_PICTURES");
  // With the folder "out" and the name "menu" this writes out/menu.png.
  if (folder)
    SavePng(DesktopBitmap(), folder + ("/" + name + ".png"), window ? GetWindowRect(window) : Rect{});
}

}  // namespace ui
