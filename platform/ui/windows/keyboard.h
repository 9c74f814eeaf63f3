// From the keys and texts that a desktop reports to what windows get.
//
// A desktop tells of a key and, separately and afterwards, of the text that it typed. Keys that type wait for
// their text, so that both arrive as one. A key with Ctrl or the left Alt is a command: a text that the
// desktop sends for it all the same is dropped.
#pragma once

#include <functional>
#include <string_view>

#include "ui/windows/queue.h"

namespace ui {

struct DesktopKey {
  int32_t symbol = 0;  // SDL_Keycode: what the layout makes of the key
  int32_t place = 0;   // SDL_Scancode: where it lies
  uint16_t mode = 0;   // SDL_Keymod
};

class UI_EXPORT Keyboard {
 public:
  explicit Keyboard(std::function<void(const Input&)> out) : out_(std::move(out)) {}

  void Down(const DesktopKey& key);
  void Up(const DesktopKey& key);
  void Text(std::u16string_view text);
  void Rest();  // nothing more has been reported: a key that still waits types nothing

 private:
  std::function<void(const Input&)> out_;
  UINT waiting_ = 0;
  char16_t letter_ = 0;   // of the waiting key by itself
  bool altGr_ = false;    // the right Alt was down with it
  bool command_ = false;  // its text is dropped
};

}  // namespace ui
