#include "ui/windows/presenter.h"

#include <SDL2/SDL.h>
#include <dlfcn.h>

#include <map>

#include "os/text.h"
#include "ui/drawing/device.h"
#include "ui/windows/clipboard.h"
#include "ui/windows/desktop.h"

namespace ui {

namespace {

// The functions used, found by name in the library.
struct Sdl {
  void* library = ::dlopen("libSDL2-2.0.so.0", RTLD_NOW | RTLD_LOCAL);

  template <class F>
  F* Find(const char* name) const {
    return library ? reinterpret_cast<F*>(::dlsym(library, name)) : nullptr;
  }
#define FROM_SDL(name) decltype(SDL_##name)* name = Find<decltype(SDL_##name)>("SDL_" #name)
  FROM_SDL(Init);
  FROM_SDL(Quit);
  FROM_SDL(GetError);
  FROM_SDL(SetHint);
  FROM_SDL(CreateWindow);
  FROM_SDL(DestroyWindow);
  FROM_SDL(CreateRenderer);
  FROM_SDL(DestroyRenderer);
  FROM_SDL(RenderSetLogicalSize);
  FROM_SDL(CreateTexture);
  FROM_SDL(DestroyTexture);
  FROM_SDL(UpdateTexture);
  FROM_SDL(RenderClear);
  FROM_SDL(RenderCopy);
  FROM_SDL(RenderPresent);
  FROM_SDL(WaitEventTimeout);
  FROM_SDL(PollEvent);
  FROM_SDL(PushEvent);
  FROM_SDL(StartTextInput);
  FROM_SDL(GetModState);
  FROM_SDL(Delay);
  FROM_SDL(GetTicks64);
  FROM_SDL(CreateRGBSurfaceFrom);
  FROM_SDL(FreeSurface);
  FROM_SDL(CreateColorCursor);
  FROM_SDL(FreeCursor);
  FROM_SDL(SetCursor);
  FROM_SDL(SetClipboardText);
  FROM_SDL(GetClipboardText);
  FROM_SDL(free);
#undef FROM_SDL
};

// Letters, digits and signs come with a text event of their own; these don't.
UINT KeyOf(SDL_Keycode code) {
  if (code >= SDLK_a && code <= SDLK_z) return static_cast<UINT>(code - 32);
  if (code >= SDLK_0 && code <= SDLK_9) return static_cast<UINT>(code);
  if (code >= SDLK_F1 && code <= SDLK_F12) return VK_F1 + static_cast<UINT>(code - SDLK_F1);
  static const std::map<SDL_Keycode, UINT> kKeys = {
      {SDLK_BACKSPACE, VK_BACK},
      {SDLK_TAB, VK_TAB},
      {SDLK_RETURN, VK_RETURN},
      {SDLK_KP_ENTER, VK_RETURN},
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
      {SDLK_KP_MULTIPLY, VK_MULTIPLY},
      {SDLK_KP_PLUS, VK_ADD},
      {SDLK_KP_MINUS, VK_SUBTRACT},
      {SDLK_KP_DIVIDE, VK_DIVIDE},
      {SDLK_KP_PERIOD, VK_DECIMAL},
      {SDLK_COMMA, VK_OEM_COMMA},
      {SDLK_PERIOD, VK_OEM_PERIOD},
      {SDLK_MINUS, VK_OEM_MINUS},
  };
  auto found = kKeys.find(code);
  return found == kKeys.end() ? UINT{VK_PACKET} : found->second;
}

bool Types(SDL_Keycode code) { return code >= SDLK_SPACE && code < SDLK_DELETE; }

class Presenter final : public Frontend {
 public:
  explicit Presenter(std::u16string_view title) : size_(GetBitmapSize(DesktopBitmap())) {
    if (!sdl_.library || !sdl_.Init) {
      reason_ = "SDL2 isn't installed.";
      return;
    }
    sdl_.SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "best");
    if (sdl_.Init(SDL_INIT_VIDEO) == 0) {
      started_ = true;
      window_ = sdl_.CreateWindow(os::ToUtf8(title).c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                  size_.cx, size_.cy, SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    }
    if (window_) renderer_ = sdl_.CreateRenderer(window_, -1, 0);
    if (!renderer_) {
      reason_ = sdl_.GetError();
      return;
    }
    sdl_.RenderSetLogicalSize(renderer_, size_.cx, size_.cy);  // the window only scales the picture
    texture_ = sdl_.CreateTexture(renderer_, SDL_PIXELFORMAT_XBGR8888, SDL_TEXTUREACCESS_STREAMING, size_.cx,
                                  size_.cy);
    if (!texture_) reason_ = sdl_.GetError();
    sdl_.StartTextInput();
    before_ = SetFrontend(this);
    attached_ = true;
  }
  ~Presenter() override {
    if (attached_) SetFrontend(before_);
    for (const auto& [cursor, shape] : cursors_) sdl_.FreeCursor(shape);
    if (texture_) sdl_.DestroyTexture(texture_);
    if (renderer_) sdl_.DestroyRenderer(renderer_);
    if (window_) sdl_.DestroyWindow(window_);
    if (started_) sdl_.Quit();
  }
  const std::string& reason() const { return reason_; }

  int64_t Now() override { return static_cast<int64_t>(sdl_.GetTicks64()); }
  void Sleep(int milliseconds) override { sdl_.Delay(static_cast<uint32_t>(milliseconds)); }

  void Present() override {
    ShowCursor();
    if (std::exchange(clipboard_, ClipboardVersion()) != ClipboardVersion()) {
      sdl_.SetClipboardText(os::ToUtf8(GetClipboardText()).c_str());
    }
    auto* desktop = FindGdi<BitmapObject>(DesktopBitmap());
    {
      std::lock_guard lock(desktop->lock);
      const Rect all = Rect::At({}, size_);
      Rect damage = TakeDamage(DesktopBitmap());
      damage = shown_ ? damage.Intersect(all) : all;
      if (damage.Empty() || desktop->picture.size != size_) return;
      const SDL_Rect part{damage.left, damage.top, damage.Width(), damage.Height()};
      sdl_.UpdateTexture(texture_, &part, desktop->picture.Row(damage.top) + damage.left, size_.cx * 4);
      shown_ = true;
    }
    Draw();
  }

  bool Wait(int milliseconds) override {
    SDL_Event event;
    if (!sdl_.WaitEventTimeout(&event, milliseconds)) return true;
    do Take(event);
    while (sdl_.PollEvent(&event));
    Flush();
    return true;
  }

  void Wake() override {
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    sdl_.PushEvent(&event);
  }

 private:
  void Draw() {
    sdl_.RenderClear(renderer_);
    sdl_.RenderCopy(renderer_, texture_, nullptr, nullptr);
    sdl_.RenderPresent(renderer_);
  }

  void ShowCursor() {
    const HCURSOR wanted = GetCursor();
    if (wanted == cursor_) return;
    cursor_ = wanted;
    SDL_Cursor*& shape = cursors_[wanted];
    if (const Bitmap* picture = shape ? nullptr : GetIconPicture(wanted)) {
      auto* pixels = const_cast<uint32_t*>(picture->pixels.data());
      SDL_Surface* surface =
          sdl_.CreateRGBSurfaceFrom(pixels, picture->size.cx, picture->size.cy, 32, picture->size.cx * 4,
                                    0xFF, 0xFF00, 0xFF0000, 0xFF000000);
      const Point hot = GetHotSpot(wanted);
      shape = sdl_.CreateColorCursor(surface, hot.x, hot.y);
      sdl_.FreeSurface(surface);
    }
    if (shape) sdl_.SetCursor(shape);
  }

  static UINT Button(uint8_t button) {
    return button == SDL_BUTTON_LEFT ? VK_LBUTTON : button == SDL_BUTTON_RIGHT ? VK_RBUTTON : VK_MBUTTON;
  }

  void Take(const SDL_Event& event) {
    switch (event.type) {
      case SDL_QUIT: {
        // The window is the screen of the program: closing it asks the uppermost window of the program to
        // close.
        if (HWND active = GetActiveWindow()) PostMessage(active, WM_SYSCOMMAND, SC_CLOSE);
        return;
      }
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_EXPOSED && shown_) Draw();
        return;
      case SDL_CLIPBOARDUPDATE: {
        char* text = sdl_.GetClipboardText();
        if (text && os::FromUtf8(text) != GetClipboardText()) {
          SetClipboardText(os::FromUtf8(text));
          clipboard_ = ClipboardVersion();
        }
        sdl_.free(text);
        return;
      }
      case SDL_MOUSEMOTION:
        mouse_ = {event.motion.x, event.motion.y};
        return InjectInput({.kind = Input::kMove, .point = mouse_});
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        mouse_ = {event.button.x, event.button.y};
        return InjectInput({.kind = event.type == SDL_MOUSEBUTTONDOWN ? Input::kPress : Input::kRelease,
                            .point = mouse_,
                            .key = Button(event.button.button)});
      case SDL_MOUSEWHEEL:
        return InjectInput({.kind = Input::kWheel, .point = mouse_, .distance = event.wheel.y * 120});
      case SDL_KEYDOWN: {
        Flush();
        const SDL_Keycode code = event.key.keysym.sym;
        const bool command =
            (event.key.keysym.mod & (KMOD_CTRL | KMOD_LALT)) && !(event.key.keysym.mod & KMOD_RALT);
        if (Types(code) && !command) {
          waiting_ = KeyOf(code);  // what it types comes next
        } else {
          InjectInput({.kind = Input::kKeyDown, .key = KeyOf(code)});
        }
        return;
      }
      case SDL_TEXTINPUT: {
        for (char16_t character : os::FromUtf8(event.text.text)) {
          InjectInput({.kind = Input::kKeyDown,
                       .key = waiting_ ? waiting_ : UINT{VK_PACKET},
                       .character = character});
          waiting_ = 0;
        }
        return;
      }
      case SDL_KEYUP:
        Flush();
        return InjectInput({.kind = Input::kKeyUp, .key = KeyOf(event.key.keysym.sym)});
      default:
        return;
    }
  }

  // A key that typed nothing after all.
  void Flush() {
    if (waiting_) InjectInput({.kind = Input::kKeyDown, .key = std::exchange(waiting_, 0)});
  }

  Sdl sdl_;
  Size size_;
  std::string reason_;
  bool started_ = false;
  bool attached_ = false;
  bool shown_ = false;
  SDL_Window* window_ = nullptr;
  SDL_Renderer* renderer_ = nullptr;
  SDL_Texture* texture_ = nullptr;
  Frontend* before_ = nullptr;
  HCURSOR cursor_ = 0;
  std::map<HCURSOR, SDL_Cursor*> cursors_;
  Point mouse_;
  UINT waiting_ = 0;
  uint32_t clipboard_ = ClipboardVersion();
};

}  // namespace

std::unique_ptr<Frontend> OpenPresenter(std::u16string_view title, std::string* reason) {
  auto presenter = std::make_unique<Presenter>(title);
  if (presenter->reason().empty()) return presenter;
  if (reason) *reason = presenter->reason();
  return nullptr;
}

}  // namespace ui
