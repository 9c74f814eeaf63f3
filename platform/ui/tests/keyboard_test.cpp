/*
 * Checks that a key and the text that the desktop may report after it come out as inputs with
 * Windows key codes. Each stroke of a table goes through a new Keyboard as Down, Text if there is
 * one, and Rest. The inputs that the callback gets are written into one string and compared with
 * the expected one.
 */
#include "ui/windows/keyboard.h"

#include <SDL2/SDL_keyboard.h>
#include <gtest/gtest.h>

#include "os/text.h"

namespace ui {
namespace {

struct Stroke {
  const char* what;
  DesktopKey key;
  const char16_t* text;  // what the desktop reports after the key; null: nothing
  const char* expected;  // down, then characters in brackets
};

TEST(KeyboardTest, KeysAndTextsBecomeOneInput) {
  // Keys are hexadecimal, a minus marks a key that goes up. In "11 E7(@) -11 " the key 11 goes
  // down, E7 brings the character, and 11 goes up again.
  const Stroke strokes[] = {
      {"a letter", {SDLK_n, SDL_SCANCODE_N, 0}, u"n", "4E(n) "},
      {"Ctrl+C", {SDLK_c, SDL_SCANCODE_C, KMOD_LCTRL}, nullptr, "43 "},
      {"Ctrl++ on a German keyboard", {SDLK_PLUS, SDL_SCANCODE_RIGHTBRACKET, KMOD_LCTRL}, nullptr, "BB "},
      {"Ctrl++ on an American one",
       {SDLK_EQUALS, SDL_SCANCODE_EQUALS, KMOD_LCTRL | KMOD_LSHIFT},
       nullptr,
       "BB "},
      {"Alt+N, of which some desktops send the letter, too",
       {SDLK_n, SDL_SCANCODE_N, KMOD_LALT},
       u"n",
       "4E "},
      {"right Alt+N on a keyboard without a third level", {SDLK_n, SDL_SCANCODE_N, KMOD_RALT}, u"n", "4E "},
      {"AltGr+Q on a German keyboard", {SDLK_q, SDL_SCANCODE_Q, KMOD_RALT}, u"@", "11 E7(@) -11 "},
      {"Ctrl+C on a Russian keyboard", {0x441, SDL_SCANCODE_C, KMOD_LCTRL}, nullptr, "43 "},
      {"a Russian letter", {0x441, SDL_SCANCODE_C, 0}, u"\u0441", "43(\u0441) "},
      {"7 on the pad", {SDLK_KP_7, SDL_SCANCODE_KP_7, KMOD_NUM}, u"7", "67(7) "},
      {"the same without NumLock", {SDLK_KP_7, SDL_SCANCODE_KP_7, 0}, nullptr, "24 "},
      {"the decimal sign on a German pad, where numbers have a point",
       {SDLK_KP_PERIOD, SDL_SCANCODE_KP_PERIOD, KMOD_NUM},
       u",",
       "6E(.) "},
      {"* on the pad", {SDLK_KP_MULTIPLY, SDL_SCANCODE_KP_MULTIPLY, 0}, u"*", "6A(*) "},
      {"a dead key", {SDLK_CARET, SDL_SCANCODE_GRAVE, 0}, nullptr, "E7 "},
  };
  for (const Stroke& stroke : strokes) {
    std::string got;
    // A new one for each stroke, so no key or text waits from the one before.
    Keyboard keyboard([&](const Input& input) {
      char key[8];
      std::snprintf(key, sizeof key, "%s%X", input.kind == Input::kKeyUp ? "-" : "", input.key);
      got += key;
      if (input.character) got += "(" + os::ToUtf8(std::u16string(1, input.character)) + ")";
      got += " ";
    });
    keyboard.Down(stroke.key);
    if (stroke.text) keyboard.Text(stroke.text);
    // No text follows any more, so a key that was held back for one has to come out now at the
    // latest.
    keyboard.Rest();
    EXPECT_EQ(got, stroke.expected) << stroke.what;
  }
}

}  // namespace
}  // namespace ui
