/*
 * Turns key events and typed text into input for the queues. Down sends commands and keys without
 * a character at once, but holds back a key that types until Text brings its characters, so that
 * both travel in one input. If no text comes, the next Down or Up sends the bare key first, which
 * keeps the order. The state that Down leaves decides how Text reads what follows, so a text must
 * come after its own key.
 */
#include "ui/windows/keyboard.h"

#include <SDL2/SDL_keyboard.h>

#include <map>
#include <utility>

#include "os/locale.h"
#include "os/text.h"

namespace ui {

namespace {

// Relies on SDL numbering the pad's keys without a gap from divide to period.
bool OnPad(int32_t symbol) { return symbol >= SDLK_KP_DIVIDE && symbol <= SDLK_KP_PERIOD; }

// The number pad types only with NumLock, but for its signs.
UINT PadKey(int32_t symbol, bool numbers) {
  struct Key {
    int32_t symbol;
    UINT number, move;
  };
  static constexpr Key kKeys[] = {
      {SDLK_KP_0, VK_NUMPAD0, VK_INSERT},      {SDLK_KP_1, VK_NUMPAD0 + 1, VK_END},
      {SDLK_KP_2, VK_NUMPAD0 + 2, VK_DOWN},    {SDLK_KP_3, VK_NUMPAD0 + 3, VK_NEXT},
      {SDLK_KP_4, VK_NUMPAD0 + 4, VK_LEFT},    {SDLK_KP_5, VK_NUMPAD0 + 5, 0},
      {SDLK_KP_6, VK_NUMPAD0 + 6, VK_RIGHT},   {SDLK_KP_7, VK_NUMPAD0 + 7, VK_HOME},
      {SDLK_KP_8, VK_NUMPAD0 + 8, VK_UP},      {SDLK_KP_9, VK_NUMPAD0 + 9, VK_PRIOR},
      {SDLK_KP_PERIOD, VK_DECIMAL, VK_DELETE}, {SDLK_KP_MULTIPLY, VK_MULTIPLY, VK_MULTIPLY},
      {SDLK_KP_PLUS, VK_ADD, VK_ADD},          {SDLK_KP_MINUS, VK_SUBTRACT, VK_SUBTRACT},
      {SDLK_KP_DIVIDE, VK_DIVIDE, VK_DIVIDE},  {SDLK_KP_ENTER, VK_RETURN, VK_RETURN},
  };
  for (const Key& key : kKeys) {
    if (key.symbol == symbol) return numbers ? key.number : key.move;
  }
  return 0;
}

UINT KeyOf(const DesktopKey& key) {
  if (OnPad(key.symbol)) return PadKey(key.symbol, (key.mode & KMOD_NUM) != 0);
  // SDL has the lower-case character, the key code is the capital: 99 for c becomes 67.
  if (key.symbol >= SDLK_a && key.symbol <= SDLK_z) return static_cast<UINT>(key.symbol - SDLK_a + 'A');
  if (key.symbol >= SDLK_0 && key.symbol <= SDLK_9) return static_cast<UINT>(key.symbol);
  if (key.symbol >= SDLK_F1 && key.symbol <= SDLK_F12) return VK_F1 + static_cast<UINT>(key.symbol - SDLK_F1);
  static const std::map<int32_t, UINT> kKeys = {
      {SDLK_BACKSPACE, VK_BACK},
      {SDLK_TAB, VK_TAB},
      {SDLK_RETURN, VK_RETURN},
      {SDLK_ESCAPE, VK_ESCAPE},
      {SDLK_SPACE, VK_SPACE},
      {SDLK_PAGEUP, VK_PRIOR},
      {SDLK_PAGEDOWN, VK_NEXT},
      {SDLK_END, VK_END},
      {SDLK_HOME, VK_HOME},
      {SDLK_LEFT, VK_LEFT},
      {SDLK_UP, VK_UP},
      {SDLK_RIGHT, VK_RIGHT},
      {SDLK_DOWN, VK_DOWN},
      {SDLK_INSERT, VK_INSERT},
      {SDLK_DELETE, VK_DELETE},
      {SDLK_LSHIFT, VK_SHIFT},
      {SDLK_RSHIFT, VK_SHIFT},
      {SDLK_LCTRL, VK_CONTROL},
      {SDLK_RCTRL, VK_CONTROL},
      {SDLK_LALT, VK_MENU},
      {SDLK_RALT, VK_MENU},
      {SDLK_CAPSLOCK, VK_CAPITAL},
      {SDLK_APPLICATION, VK_APPS},
      {SDLK_COMMA, VK_OEM_COMMA},
      {SDLK_PERIOD, VK_OEM_PERIOD},
      {SDLK_MINUS, VK_OEM_MINUS},
      {SDLK_PLUS, VK_OEM_PLUS},
      {SDLK_EQUALS, VK_OEM_PLUS},  // where plus is its shifted sign
  };
  if (const auto found = kKeys.find(key.symbol); found != kKeys.end()) return found->second;
  // Letters of other alphabets have the commands of the Latin ones at their place.
  constexpr int32_t kFirstForeign = 0x80;
  // A symbol without the scancode bit is a character. On a Cyrillic layout the key in the place of
  // the Latin C so gives C, and Ctrl+C works there.
  const bool foreign = key.symbol >= kFirstForeign && !(key.symbol & SDLK_SCANCODE_MASK);
  if (foreign && key.place >= SDL_SCANCODE_A && key.place <= SDL_SCANCODE_Z)
    return static_cast<UINT>('A' + key.place - SDL_SCANCODE_A);
  return VK_PACKET;
}

// Tells whether a text is to be expected after the key. Symbols with the scancode bit have no
// character.
bool Types(const DesktopKey& key) {
  if (!OnPad(key.symbol))
    return key.symbol >= SDLK_SPACE && !(key.symbol & SDLK_SCANCODE_MASK) && key.symbol != SDLK_DELETE;
  const bool sign = key.symbol <= SDLK_KP_PLUS;  // they come before Enter and the digits
  return sign || (key.symbol != SDLK_KP_ENTER && (key.mode & KMOD_NUM));
}

}  // namespace

void Keyboard::Down(const DesktopKey& key) {
  // A key still held back was pressed earlier and has to go out before this one.
  Rest();
  const UINT code = KeyOf(key);
  altGr_ = (key.mode & (KMOD_RALT | KMOD_MODE)) != 0;
  // The right Alt takes precedence: with it held, even Ctrl doesn't make a command, as the key may
  // type on the third level.
  command_ = (key.mode & (KMOD_CTRL | KMOD_LALT)) && !altGr_;
  if (code == 0) return;
  if (!Types(key) || command_) return out_({.kind = Input::kKeyDown, .key = code});
  waiting_ = code;
  // Text compares this with what arrives. A symbol beyond 16 bits can't be one character, so it
  // counts as none.
  letter_ = key.symbol < 0x10000 ? static_cast<char16_t>(key.symbol) : 0;
}

void Keyboard::Up(const DesktopKey& key) {
  Rest();
  command_ = false;
  if (const UINT code = KeyOf(key)) out_({.kind = Input::kKeyUp, .key = code});
}

// A command was sent by Down already, so its text is dropped.
void Keyboard::Text(std::u16string_view text) {
  if (command_) return;
  const UINT key = std::exchange(waiting_, 0);
  // Whatever the layout has there: French ones a point, though French numbers have a comma.
  if (key == VK_DECIMAL) text = os::UserLocale().decimalSign;
  // With the right Alt a key's own letter is a command, as on keyboards without a third level. Another
  // character is typing, which windows recognise by Ctrl and Alt together.
  const bool third = altGr_ && !(text.size() == 1 && os::EqualNoCase(text, std::u16string_view(&letter_, 1)));
  if (altGr_ && !third) return out_({.kind = Input::kKeyDown, .key = key});
  if (third) out_({.kind = Input::kKeyDown, .key = VK_CONTROL});
  // Only the first character carries the key; the others, and all on the third level, go as
  // VK_PACKET.
  bool first = !third;
  for (const char16_t character : text) {
    out_({.kind = Input::kKeyDown, .key = first && key ? key : UINT{VK_PACKET}, .character = character});
    first = false;
  }
  if (third) out_({.kind = Input::kKeyUp, .key = VK_CONTROL});
}

void Keyboard::Rest() {
  // Cleared while it is sent, so a key goes out once.
  if (waiting_) out_({.kind = Input::kKeyDown, .key = std::exchange(waiting_, 0)});
}

}  // namespace ui
