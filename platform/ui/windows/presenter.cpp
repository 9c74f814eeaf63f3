#include "ui/windows/presenter.h"

#include <SDL2/SDL.h>
#include <dlfcn.h>

#include <algorithm>
#include <cstdlib>
#include <future>
#include <map>
#include <mutex>
#include <optional>
#include <thread>

#include "os/text.h"
#include "ui/drawing/device.h"
#include "ui/windows/clipboard.h"
#include "ui/windows/desktop.h"
#include "ui/windows/keyboard.h"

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
  FROM_SDL(GetDisplayUsableBounds);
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

// The window lives on a thread of its own, so that it takes input and shows what is drawn while the
// application works. Whole pictures come when the application rests; during long work what has been drawn so
// far is shown after kPatience.
class Presenter final : public Frontend {
 public:
  explicit Presenter(std::u16string_view title) : size_(GetBitmapSize(DesktopBitmap())) {
    if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) {
      reason_ = "There is no desktop.";
      return;
    }
    if (!sdl_.library || !sdl_.Init) {
      reason_ = "SDL2 isn't installed.";
      return;
    }
    before_ = SetFrontend(this);
    std::promise<void> opened;
    thread_ = std::thread([&, this] {
      if (!Open(title)) {
        Close();
        return opened.set_value();
      }
      NoteDamage([this] { Push(kDamage); });
      opened.set_value();
      Serve();
      NoteDamage({});
      Close();
    });
    opened.get_future().wait();
    if (reason_.empty()) SetClipboardSource([this] { ReadClipboard(); });
    Present();
  }
  ~Presenter() override {
    if (!thread_.joinable()) return;
    if (reason_.empty()) {
      SetClipboardSource({});
      Push(kEnd);
    }
    thread_.join();
    SetFrontend(before_);
  }
  const std::string& reason() const { return reason_; }

  int64_t Now() override { return static_cast<int64_t>(sdl_.GetTicks64()); }
  void Sleep(int milliseconds) override { sdl_.Delay(static_cast<uint32_t>(milliseconds)); }
  bool Wait(int) override { return false; }  // the queue waits by itself
  void Wake() override { Push(kPresent); }

  void Present() override {
    if (!reason_.empty()) return;
    {
      std::lock_guard lock(mutex_);
      const HCURSOR wanted = GetCursor();
      if (std::exchange(cursor_, wanted) != wanted) {
        const Bitmap* picture = GetIconPicture(wanted);
        newCursor_ = {wanted, picture ? *picture : Bitmap{}, GetHotSpot(wanted)};
      }
      if (std::exchange(clipboard_, ClipboardVersion()) != ClipboardVersion())
        newText_ = os::ToUtf8(OwnClipboardText());
    }
    Push(kPresent);
  }

 private:
  enum Code { kPresent, kDamage, kReadClipboard, kEnd };
  static constexpr int kPatience = 40;  // milliseconds

  static void NoteDamage(std::function<void()> call) {
    auto* desktop = FindGdi<BitmapObject>(DesktopBitmap());
    std::lock_guard lock(desktop->lock);
    desktop->onDamage = std::move(call);
  }

  struct Cursor {
    HCURSOR handle = 0;
    Bitmap picture;
    Point hot;
  };

  void Push(Code code) {
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    event.user.code = code;
    sdl_.PushEvent(&event);
  }

  // ---- on the application's thread

  // Text that was copied in another program takes the place of ours.
  void ReadClipboard() {
    Present();  // what was copied here is handed over first
    std::promise<std::string> answer;
    std::future<std::string> text = answer.get_future();
    {
      std::lock_guard lock(mutex_);
      asked_ = std::move(answer);
    }
    Push(kReadClipboard);
    constexpr auto kLongest = std::chrono::seconds(2);
    if (text.wait_for(kLongest) != std::future_status::ready) return;
    const std::u16string other = os::FromUtf8(text.get());
    if (other.empty() || other == OwnClipboardText()) return;
    SetClipboardText(other);
    std::lock_guard lock(mutex_);
    clipboard_ = ClipboardVersion();
  }

  // ---- on the window's thread

  bool Open(std::u16string_view title) {
    sdl_.SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "best");
    // Others draw where nobody can see it.
    sdl_.SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland");
    started_ = true;
    if (sdl_.Init(SDL_INIT_VIDEO) != 0) {
      reason_ = "The desktop can't be reached.";
      return false;
    }
    FitScreen();
    window_ = sdl_.CreateWindow(os::ToUtf8(title).c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                size_.cx, size_.cy, SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window_) renderer_ = sdl_.CreateRenderer(window_, -1, 0);
    if (renderer_) {
      sdl_.RenderSetLogicalSize(renderer_, size_.cx, size_.cy);  // the window only scales the picture
      texture_ = sdl_.CreateTexture(renderer_, SDL_PIXELFORMAT_XBGR8888, SDL_TEXTUREACCESS_STREAMING,
                                    size_.cx, size_.cy);
    }
    if (!texture_) reason_ = sdl_.GetError();
    if (!texture_ && reason_.empty()) reason_ = "No window can be opened.";
    if (texture_) sdl_.StartTextInput();
    return texture_ != nullptr;
  }

  // On a small screen the picture gets smaller, with room for what the desktop puts around windows: else
  // menus lie outside or texts are shrunk.
  void FitScreen() {
    constexpr Size kAround{8, 40}, kLeast{800, 500};
    SDL_Rect room;
    if (!sdl_.GetDisplayUsableBounds || sdl_.GetDisplayUsableBounds(0, &room) != 0) return;
    const Size fitting{std::clamp(room.w - kAround.cx, kLeast.cx, size_.cx),
                       std::clamp(room.h - kAround.cy, kLeast.cy, size_.cy)};
    if (fitting != size_) SetDesktopSize(size_ = fitting);
  }

  void Close() {
    for (const auto& [cursor, shape] : cursors_) sdl_.FreeCursor(shape);
    if (texture_) sdl_.DestroyTexture(texture_);
    if (renderer_) sdl_.DestroyRenderer(renderer_);
    if (window_) sdl_.DestroyWindow(window_);
    if (started_) sdl_.Quit();
  }

  void Serve() {
    int64_t due = -1;  // when damage is shown, whether the application rests or not
    while (!ended_) {
      const int patience = due < 0 ? -1 : static_cast<int>(std::max<int64_t>(due - Now(), 0));
      bool show = false;
      SDL_Event event;
      if (sdl_.WaitEventTimeout(&event, patience)) {
        do {
          if (event.type != SDL_USEREVENT) {
            Take(event);
          } else if (event.user.code == kDamage) {
            if (due < 0) due = Now() + kPatience;
          } else {
            show = show || event.user.code == kPresent;
            Answer(event.user.code);
          }
        } while (sdl_.PollEvent(&event));
        keyboard_.Rest();
      }
      if (!show && (due < 0 || Now() < due)) continue;
      due = -1;
      Show();
    }
  }

  void Answer(int code) {
    std::lock_guard lock(mutex_);
    if (newText_) sdl_.SetClipboardText(std::exchange(newText_, std::nullopt)->c_str());
    if (newCursor_.handle) ShowCursor(std::exchange(newCursor_, {}));
    if (code == kEnd) ended_ = true;
    if (code != kReadClipboard || !asked_) return;
    char* text = sdl_.GetClipboardText();
    asked_->set_value(text ? text : "");
    sdl_.free(text);
    asked_.reset();
  }

  void Show() {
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

  void Draw() {
    sdl_.RenderClear(renderer_);
    sdl_.RenderCopy(renderer_, texture_, nullptr, nullptr);
    sdl_.RenderPresent(renderer_);
  }

  void ShowCursor(const Cursor& cursor) {
    SDL_Cursor*& shape = cursors_[cursor.handle];
    if (!shape && !cursor.picture.pixels.empty()) {
      auto* pixels = const_cast<uint32_t*>(cursor.picture.pixels.data());
      const Size size = cursor.picture.size;
      SDL_Surface* surface = sdl_.CreateRGBSurfaceFrom(pixels, size.cx, size.cy, 32, size.cx * 4, 0xFF,
                                                       0xFF00, 0xFF0000, 0xFF000000);
      shape = sdl_.CreateColorCursor(surface, cursor.hot.x, cursor.hot.y);
      sdl_.FreeSurface(surface);
    }
    if (shape) sdl_.SetCursor(shape);
  }

  static UINT Button(uint8_t button) {
    return button == SDL_BUTTON_LEFT ? VK_LBUTTON : button == SDL_BUTTON_RIGHT ? VK_RBUTTON : VK_MBUTTON;
  }

  static DesktopKey KeyOf(const SDL_KeyboardEvent& key) {
    return {.symbol = key.keysym.sym, .place = key.keysym.scancode, .mode = key.keysym.mod};
  }

  void Take(const SDL_Event& event) {
    switch (event.type) {
      case SDL_QUIT:
        // The window is the screen of the program: closing it asks the uppermost window of the program to
        // close.
        PostToThread(application_, [] {
          if (const HWND active = GetActiveWindow()) PostMessage(active, WM_SYSCOMMAND, SC_CLOSE);
        });
        return;
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_EXPOSED && shown_) Draw();
        return;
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
      case SDL_KEYDOWN:
        return keyboard_.Down(KeyOf(event.key));
      case SDL_TEXTINPUT:
        return keyboard_.Text(os::FromUtf8(event.text.text));
      case SDL_KEYUP:
        return keyboard_.Up(KeyOf(event.key));
      default:
        return;
    }
  }

  Sdl sdl_;
  Size size_;  // of the picture; settled before the application goes on
  const ThreadId application_ = CurrentThread();
  std::string reason_;
  Frontend* before_ = nullptr;
  std::thread thread_;

  std::mutex mutex_;  // guards what one thread leaves for the other
  HCURSOR cursor_ = 0;
  Cursor newCursor_;
  uint32_t clipboard_ = ClipboardVersion();
  std::optional<std::string> newText_;
  std::optional<std::promise<std::string>> asked_;

  // the window's thread's own
  bool started_ = false;
  bool shown_ = false;
  bool ended_ = false;
  SDL_Window* window_ = nullptr;
  SDL_Renderer* renderer_ = nullptr;
  SDL_Texture* texture_ = nullptr;
  std::map<HCURSOR, SDL_Cursor*> cursors_;
  Point mouse_;
  Keyboard keyboard_{InjectInput};
};

}  // namespace

std::unique_ptr<Frontend> OpenPresenter(std::u16string_view title, std::string* reason) {
  auto presenter = std::make_unique<Presenter>(title);
  if (presenter->reason().empty()) return presenter;
  if (reason) *reason = presenter->reason();
  return nullptr;
}

}  // namespace ui
