// Somebody who works in the map editor or in the catalog at random: what a step does follows from its own
// seed and from what stands on the screen. Dialogs and menus that come up are answered at random, too. Hands
// aren't still, and don't wait: see Press.
#pragma once

#include <chrono>
#include <deque>
#include <thread>

#include "com/testing/host.h"
#include "host/testing/map_steps.h"
#include "os/text.h"
#include "program/testing/chance.h"
#include "ui/controls/command_bar.h"
#include "ui/controls/tab_control.h"
#include "ui/resource_ids.h"

namespace program {

// Ends the process: whoever started it knows the steps.
[[noreturn]] inline void Fail(const std::string& what) {
  std::fprintf(stderr, "\nFAILED: %s\n", what.c_str());
  std::_Exit(3);
}

class Person {
 public:
  Person(ui::Driver& driver, host::MainWindow& mainWindow, const os::Path& document)
      : driver(driver), mainWindow(mainWindow), document(document) {
    Attend();
  }
  host::MapEditor& editor() { return dynamic_cast<host::MapEditor&>(mainWindow); }  // not in the catalog

  void Begin(uint32_t seed) {
    chance = Chance(seed);
    plans_.clear();
    answers_ = tries_ = 0;
    working_ = true;
  }
  void Rest() { working_ = false; }  // until the next step
  bool HasLeft() const {             // the program was closed
    ui::Msg msg;
    return ui::PeekMessage(msg, false, 0, ui::WM_QUIT, ui::WM_QUIT);
  }

  // ---- as the driver does it, and told: people want to know what led to a failure
  void Type(std::u16string_view text) {
    Tell("'" + os::ToUtf8(text) + "'");
    GoOn();
    driver.Type(text);
  }
  void Key(ui::UINT key, std::initializer_list<ui::UINT> modifiers = {}) {
    Tell("<" + std::to_string(key) + (modifiers.size() ? "+>" : ">"));
    GoOn();
    driver.Key(key, modifiers);
  }
  void Click(ui::HWND window, ui::Point at) { Press("click", window, at); }
  void RightClick(ui::HWND window, ui::Point at) { Press("right", window, at, ui::VK_RBUTTON); }
  void DoubleClick(ui::HWND window, ui::Point at) {
    Press("twice", window, at);
    driver.QuickClick(window, at, Slip());
  }
  // From one place to another; now and then hardly from the spot, or farther than the window reaches.
  void Drag(ui::HWND window, ui::Point from, ui::Point to) {
    constexpr int kBarely = 6, kFar = 3000;
    if (chance.OneIn(5)) to = from + ui::Point{chance.Below(kBarely), chance.Below(kBarely)};
    if (chance.OneIn(12)) to = to + ui::Point{chance.Below(kFar) - kFar / 2, chance.Below(kFar) - kFar / 2};
    Tell("drag[" + PlaceIn(window, from) + " to " + TextOf(to) + "]");
    driver.Press(window, from);
    driver.MoveTo(window, to);
    driver.Release();
  }

  // What the next dialog or menu gets, before chance decides.
  void Then(std::function<void()> plan) { plans_.push_back(std::move(plan)); }
  void DropPlans() { plans_.clear(); }
  int answers() const { return answers_; }  // to what came up in this step, by chance
  void Choose(std::size_t menu, std::initializer_list<const char16_t*> items) {
    plans_.clear();  // the last one waits for what a command before has opened
    for (const char16_t* item : items) Then([this, item] { ChooseItem(item); });
    Then([this] { ui::OpenMenuTexts().empty() ? Answer() : LeaveMenu(); });  // the item is disabled
    OpenMenu(menu);
  }
  // Escape closes one level, and the computation log may have the keys.
  void LeaveMenu() {
    const ui::HWND outside = mainWindow.statusBar().hwnd();
    Click(outside, {chance.Below(ui::GetClientRect(outside).right), 5});
  }
  void OpenMenu(std::size_t menu) {
    const auto* bar = host::testing::FindIn<ui::MenuBar>(mainWindow.hwnd());
    if (bar) Click(bar->hwnd(), bar->ItemRect(menu).Center());
  }
  // Any command of the menus, however deep it stands.
  void ChooseAny() {
    const std::size_t menu =
        static_cast<std::size_t>(chance.Below(static_cast<int>(mainWindow.menus().size())));
    for (int depth = 0; depth < 3; ++depth) {
      Then([this] {
        const std::vector<std::u16string> items = ui::OpenMenuTexts();
        if (items.empty()) return Answer();  // the command has opened something
        for (int steps = chance.Below(static_cast<int>(items.size())); steps >= 0; --steps) Key(ui::VK_DOWN);
        Key(ui::VK_RETURN);
      });
    }
    OpenMenu(menu);
  }
  void ChooseItem(std::u16string_view item) {
    const ui::Rect place = ui::OpenMenuPlace(item);
    if (place.Empty()) return Key(ui::VK_ESCAPE);
    Click(ui::GetDesktopWindow(), place.Center());
  }
  // Buttons of the bars, as far as these are shown.
  void Press(std::u16string_view button) {
    for (const auto& [bar, item] : Buttons()) {
      if (item.text == button) return Click(bar->hwnd(), bar->ItemRect(item.id).Center());
    }
  }
  std::vector<std::pair<ui::CommandBar*, ui::CommandBar::Item>> Buttons() const {
    std::vector<std::pair<ui::CommandBar*, ui::CommandBar::Item>> buttons;
    for (const ui::HWND child : ui::ChildWindows(mainWindow.hwnd())) {
      auto* bar = ui::FindHandler<ui::CommandBar>(child);
      if (!bar) continue;
      for (const ui::CommandBar::Item& item : bar->items()) buttons.emplace_back(bar, item);
    }
    return buttons;
  }

  // To a page of the open property sheet.
  void Turn(std::u16string_view page) {
    for (const ui::HWND tabs : ui::ChildWindows(driver.Active())) {
      if (ui::GetClassName(tabs) != u"SysTabControl32") continue;
      for (ui::LRESULT i = ui::SendMessage(tabs, ui::TCM_GETITEMCOUNT) - 1; i >= 0; --i) {
        ui::TabItem tab;
        ui::Rect place;
        ui::SendMessage(tabs, ui::TCM_GETITEM, static_cast<ui::WPARAM>(i),
                        reinterpret_cast<ui::LPARAM>(&tab));
        ui::SendMessage(tabs, ui::TCM_GETITEMRECT, static_cast<ui::WPARAM>(i),
                        reinterpret_cast<ui::LPARAM>(&place));
        if (tab.text == page) Click(tabs, place.Center());
      }
    }
  }

  // What takes the mouse, at any depth.
  static void Collect(ui::HWND window, std::vector<ui::HWND>* found) {
    for (const ui::HWND child : ui::ChildWindows(window)) {
      if (!ui::IsReachable(child) || ui::GetClientRect(child).Empty()) continue;
      found->push_back(child);
      Collect(child, found);
    }
  }
  void ClickIn(ui::HWND window) {
    std::vector<ui::HWND> controls;
    Collect(window, &controls);
    if (controls.empty()) return;
    const ui::HWND control = chance.Of(controls);
    const ui::Rect room = ui::GetClientRect(control);
    // Buttons, tabs and rows begin at the upper left corner.
    const ui::Point at = {chance.Below(1 + chance.Below(room.right)),
                          chance.Below(1 + chance.Below(room.bottom))};
    switch (chance.Below(8)) {
      case 0:
        return DoubleClick(control, at);
      case 1:
        return RightClick(control, at);
      default:
        return Click(control, at);
    }
  }
  // A field of the open form, if there is any.
  void EnterField() {
    std::vector<ui::HWND> fields;
    Collect(mainWindow.middle().hwnd(), &fields);
    std::erase_if(fields, [](ui::HWND field) {
      return !(ui::SendMessage(field, ui::WM_GETDLGCODE) & ui::DLGC_HASSETSEL);
    });
    if (fields.empty()) return;
    const ui::HWND field = chance.Of(fields);
    Click(field, ui::GetClientRect(field).Center());
  }
  const char16_t* KnownPoint() {
    if (!points.empty()) return chance.Of(points).c_str();
    constexpr const char16_t* kNames[] = {u"CP1", u"CP2", u"CP4", u"S1",  u"S2", u"S3",
                                          u"N1",  u"N2",  u"101", u"117", u"K1", u"K2"};
    return chance.Of(kNames);
  }
  const char16_t* Number() {
    constexpr const char16_t* kNumbers[] = {u"553300.25", u"5371650", u"484031.5", u"3620025", u"213.8",
                                            u"0",         u"-1",      u"45.1234",  u"100",     u"0.02",
                                            u"5",         u"12.5",    u"300",      u"25.25"};
    return chance.Of(kNumbers);
  }
  void TypeSomething() {
    constexpr const char16_t* kOdd[] = {u"",    u" ",     u"1e300",       u"12.5o",
                                        u"'",   u"x;y,z", u"%s_*",        u"2.5 ft",
                                        u"(7)", u"1/3",   u"99999999999", u"\u0434\u0443\u0431"};
    if (chance.OneIn(3)) Key('A', {ui::VK_CONTROL});
    const int kind = chance.Below(5);
    Type(kind < 2 ? KnownPoint() : kind < 4 ? Number() : chance.Of(kOdd));
  }
  // What stands there while a number or a name is still being typed, or was mistyped.
  void TypeHalf() {
    constexpr const char16_t* kHalves[] = {u"1",  u"12.", u"-",    u"4o",      u"C", u"CP", u"S1 ",  u"5 f",
                                           u"1e", u"0.",  u"25.3", u"3620012", u"T", u"(",  u"P1.C", u"100,"};
    if (chance.OneIn(2)) Key('A', {ui::VK_CONTROL});
    Type(chance.Of(kHalves));
  }
  void PressKey() {
    constexpr ui::UINT kKeys[] = {ui::VK_TAB,  ui::VK_TAB,    ui::VK_TAB,    ui::VK_RETURN, ui::VK_RETURN,
                                  ui::VK_DOWN, ui::VK_UP,     ui::VK_LEFT,   ui::VK_RIGHT,  ui::VK_SPACE,
                                  ui::VK_BACK, ui::VK_ESCAPE, ui::VK_DELETE, ui::VK_HOME,   ui::VK_F2,
                                  ui::VK_F4,   ui::VK_PRIOR,  ui::VK_NEXT};
    Key(chance.Of(kKeys));
  }

  ui::Driver& driver;
  host::MainWindow& mainWindow;
  const os::Path document;  // beside it lies its workspace, of the same name
  Chance chance{0};
  std::vector<std::u16string> points;  // those he talks about; empty: the sample's
  bool isCareful = false;              // and mostly agrees with what dialogs propose

  // A file dialog. Nothing outside of the case's folder.
  void AnswerFile() {
    const os::Path folder = com::testing::CaseFolder();
    const os::Path files[] = {document, document, document, folder / u"other.bwmap", folder / u"none.txt"};
    if (!driver.Control(ui::kFileName)) return Answer();
    if (tries_ > 12 || chance.OneIn(4)) return driver.Click(ui::IDCANCEL);
    ui::SetWindowText(driver.Control(ui::kFileName), chance.Of(files).text());
    driver.Click(ui::IDOK);
  }

 private:
  static void Tell(const std::string& what) { std::fprintf(stderr, "%s ", what.c_str()); }
  static std::string TextOf(ui::Point at) { return std::to_string(at.x) + "," + std::to_string(at.y); }
  static std::string PlaceIn(ui::HWND window, ui::Point at) {
    return os::ToUtf8(ui::GetWindowText(window)).substr(0, 20) + " " + TextOf(at);
  }
  // Between press and release.
  ui::Point Slip() {
    constexpr int kMost = 2;  // pixels
    return chance.OneIn(2)
               ? ui::Point{}
               : ui::Point{chance.Below(2 * kMost + 1) - kMost, chance.Below(2 * kMost + 1) - kMost};
  }
  void Press(const char* name, ui::HWND window, ui::Point at, ui::UINT button = ui::VK_LBUTTON) {
    constexpr int kThinking = 1000;  // milliseconds; else the second of two quick clicks may be a double one
    const bool isQuick = chance.OneIn(3);
    Tell(std::string(isQuick ? "quick " : "") + name + "[" + PlaceIn(window, at) + "]");
    if (!isQuick) driver.Advance(kThinking);
    driver.QuickClick(window, at, Slip(), button);
  }
  std::string OpenWindows() const {
    std::string text;
    for (const ui::HWND window : ui::ChildWindows(0)) {
      if (!ui::IsWindowVisible(window)) continue;
      text += "\n  " + os::ToUtf8(ui::GetWindowText(window)) + (ui::IsWindowEnabled(window) ? "" : " (off)") +
              (window == driver.Active() ? " (active)" : "");
    }
    return text;
  }
  // The driver's next step whenever something waits inside of what is being done.
  void Attend() {
    driver.Next([this] {
      Attend();
      Answer();
    });
  }
  // What came up before is over: a message may come again with each value that is typed.
  void GoOn() {
    if (!answering_) tries_ = 0;
  }
  void Answer() {
    for (const ui::UINT held : {ui::VK_MENU, ui::VK_CONTROL, ui::VK_SHIFT}) {
      if (ui::IsKeyDown(held)) driver.KeyUp(held);  // nobody keeps it down while he reads
    }
    if (!plans_.empty()) {
      const std::function<void()> plan = std::move(plans_.front());
      plans_.pop_front();
      return plan();
    }
    if (!working_) return;  // the program's own loop has begun
    if (++answers_ == 1) Tell("{" + os::ToUtf8(driver.Text()) + "}");
    const bool isNested = std::exchange(answering_, true);
    AnswerByChance(++tries_);
    answering_ = isNested;
  }
  // The later, the more as people do who want to get out.
  void AnswerByChance(int tries) {
    constexpr int kPlayful = 12, kPatient = 60;
    // The computation log may have the mouse and the keys, and lets go of them on a thread of its own.
    if (tries > kPlayful) std::this_thread::sleep_for(std::chrono::milliseconds(50));
    const std::vector<std::u16string> items = ui::OpenMenuTexts();
    const ui::HWND dialog = driver.Active();
    if (tries > kPatient + 20) Fail("Nothing leads out of these windows: " + OpenWindows());
    if (!items.empty()) {
      if (tries > kPlayful && tries % 2) return LeaveMenu();
      if (tries > kPlayful || chance.OneIn(6)) return Key(ui::VK_ESCAPE);
      for (int steps = chance.Below(static_cast<int>(items.size())); steps >= 0; --steps) Key(ui::VK_DOWN);
      return Key(ui::VK_RETURN);
    }
    if (!dialog || dialog == mainWindow.hwnd()) {
      // The computation log has taken the keys, but the mouse brings them back.
      for (const ui::HWND window : ui::ChildWindows(0)) {
        if (window != mainWindow.hwnd() && ui::IsReachable(window) &&
            ui::WindowThread(window) == ui::CurrentThread())
          return ClickIn(window);
      }
      if (tries > kPatient)
        Fail("The program waits for a window that nobody sees. There are: " + OpenWindows());
      return Key(ui::VK_ESCAPE);
    }
    if (driver.Control(ui::kFileName)) return AnswerFile();
    if (tries > kPatient) return driver.ClickCaptionButton(dialog, ui::HTCLOSE);
    if (tries > kPlayful) return Key(tries % 3 ? ui::VK_ESCAPE : ui::VK_RETURN);
    if (isCareful && chance.Below(5)) return Key(ui::VK_RETURN);
    switch (chance.Below(5)) {
      case 0:
        return TypeSomething();
      case 1:
        return PressKey();
      case 2:
        return Key(ui::VK_RETURN);
      default:
        return ClickIn(dialog);
    }
  }

  std::deque<std::function<void()>> plans_;
  int answers_ = 0;  // in this step
  int tries_ = 0;    // to get out of what has come up
  bool answering_ = false;
  bool working_ = false;
};

}  // namespace program
