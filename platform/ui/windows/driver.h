// Tests use windows as a person does: they press keys and buttons, read what stands on the screen, and wait.
//
//   ui::Driver driver;
//   driver.Next([&] {                       // while the box is open
//     EXPECT_EQ(driver.Text(), u"Delete the survey?");
//     driver.Click(ui::IDYES);
//   });
//   EXPECT_EQ(ui::MessageBox(0, u"Delete the survey?", u"Survey", ui::MB_YESNO), ui::IDYES);
//
// Modal loops take the next step whenever they have nothing else to do; the innermost loop gets it. A loop
// that waits after the last step would wait for ever: the driver prints the open windows and ends the test.
// Time stands still except for `Advance` and for pauses.
#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>

#include "ui/windows/queue.h"
#include "ui/windows/window.h"

namespace ui {

class UI_EXPORT Driver : private Frontend {
 public:
  Driver();
  ~Driver() override;

  // ---- script
  Driver& Next(std::function<void()> step);
  // Steps for what comes up often: the button of a message box, the file of a file dialog (empty: none).
  Driver& Answer(int button) {
    return Next([this, button] { Click(button); });
  }
  Driver& AnswerFile(std::u16string path);
  std::size_t StepsLeft() const { return steps_.size(); }

  // ---- mouse and keys. Each action returns when all that it caused has been handled.
  void Click(HWND window);            // in its middle
  void Click(HWND window, Point at);  // client coordinates
  void Click(int id);                 // control of the active window, at any depth
  void DoubleClick(HWND window, Point at);
  void RightClick(HWND window, Point at);
  // As hands do it: right after what came before, so that two may be a double click, and the button comes up
  // a little beside.
  void QuickClick(HWND window, Point at, Point slip = {}, UINT button = VK_LBUTTON);
  void ClickCaptionButton(HWND window, int hitTest);  // HTCLOSE, HTHELP
  void ClickMenuItem(std::u16string_view text);       // of the open menu, without "&" and key
  void MoveTo(HWND window, Point at);
  void Press(HWND window, Point at, UINT button = VK_LBUTTON);
  void Release(UINT button = VK_LBUTTON);
  void Wheel(HWND window, Point at, int notches);
  void Type(std::u16string_view text);
  // Holds the modifiers down around the key: Key('C', {VK_CONTROL}).
  void Key(UINT key, std::initializer_list<UINT> modifiers = {});
  void KeyDown(UINT key);
  void KeyUp(UINT key);

  void Idle();                     // handles all that waits
  void Advance(int milliseconds);  // timers that come due run in their order
  // Lets other threads work until the condition holds; false after ten seconds.
  bool WaitFor(const std::function<bool()>& condition);

  // ---- looking
  HWND Active() const;                         // the active top-level window
  HWND Control(int id) const;                  // in it, at any depth
  HWND Find(std::u16string_view title) const;  // a visible top-level window
  std::u16string Text() const;                 // the text of the active message box
  std::u16string Text(int id) const;           // of a control
  int Beeps() const;                           // since the driver began
  int Paused() const { return paused_; }       // milliseconds of pauses so far
  // For people to look at: <name>.png in the folder that BENCHWISE_PICTURES names, else nothing. 0: the whole
  // screen.
  void Picture(const std::string& name, HWND window = 0) const;

 private:
  int64_t Now() override;
  void Sleep(int milliseconds) override;
  void Present() override {}
  bool Wait(int milliseconds) override;
  void PressAndRelease(UINT button = VK_LBUTTON, Point slip = {});

  std::deque<std::function<void()>> steps_;
  Frontend* before_;
  static constexpr int kClickApart = 1000;  // so that two clicks never are a double click
  int64_t now_ = 1'000'000;
  int paused_ = 0;
  int beepsBefore_ = 0;
  Point mouse_;
};

}  // namespace ui
