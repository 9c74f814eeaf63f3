#include "ui/windows/presenter.h"

#include <SDL2/SDL.h>
#include <dlfcn.h>

#include <algorithm>
#include <clocale>
#include <cmath>
#include <cstdlib>
#include <future>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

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
  FROM_SDL(InitSubSystem);
  FROM_SDL(QuitSubSystem);
  FROM_SDL(GetError);
  FROM_SDL(SetHint);
  FROM_SDL(GetDisplayBounds);
  FROM_SDL(GetDisplayUsableBounds);
  FROM_SDL(CreateWindow);
  FROM_SDL(DestroyWindow);
  FROM_SDL(CreateRenderer);
  FROM_SDL(DestroyRenderer);
  FROM_SDL(SetWindowTitle);
  FROM_SDL(SetWindowMinimumSize);
  FROM_SDL(GetRendererOutputSize);
  FROM_SDL(SetRenderDrawColor);
  FROM_SDL(PumpEvents);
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

constexpr char kDrivers[] = "x11,wayland";  // others draw where nobody can see it

bool HasDesktop() { return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY"); }

// For what SDL doesn't offer. The library of the X server is there already: SDL has loaded it.
class XConnection {
 public:
  XConnection() {
    if (const auto open = Find<void*(const char*)>("XOpenDisplay")) display_ = open(nullptr);
  }
  ~XConnection() {
    if (display_) Find<int(void*)>("XCloseDisplay")(display_);
    if (library_) ::dlclose(library_);
  }
  XConnection(const XConnection&) = delete;
  XConnection& operator=(const XConnection&) = delete;

  void* display() const { return display_; }  // null: no X server
  template <class F>
  F* Find(const char* name) const {
    return library_ ? reinterpret_cast<F*>(::dlsym(library_, name)) : nullptr;
  }

 private:
  void* library_ = ::dlopen("libX11.so.6", RTLD_NOW | RTLD_NOLOAD);
  void* display_ = nullptr;
};

// Dots per inch that the desktop asks for, as a share of the usual ones.
double DesktopScale() {
  constexpr int kUsual = 96;
  const XConnection server;
  const auto setting = server.Find<char*(void*, const char*, const char*)>("XGetDefault");
  const char* dots = server.display() ? setting(server.display(), "Xft", "dpi") : nullptr;
  return dots ? std::atoi(dots) / double{kUsual} : 1;
}

void RingBell() {
  constexpr int kUsualVolume = 0;
  const XConnection server;
  if (server.display()) server.Find<int(void*, int)>("XBell")(server.display(), kUsualVolume);
}

Bitmap Enlarged(const Bitmap& picture, int times) {
  Bitmap large{{picture.size.cx * times, picture.size.cy * times}, {}, picture.hasAlpha};
  for (int32_t y = 0; y < large.size.cy; ++y) {
    for (int32_t x = 0; x < large.size.cx; ++x) large.pixels.push_back(picture.Row(y / times)[x / times]);
  }
  return large;
}

// The window lives on a thread of its own, so that it takes input and shows what is drawn while the
// application works. Whole pictures come when the application rests; during long work what has been drawn so
// far is shown after kPatience.
//
// The desktop picture has the window's size, divided by the scale of the user's desktop. A new size reaches
// the application when it looks at its messages; until then the old picture stays in the upper left corner.
class Presenter final : public Frontend {
 public:
  Presenter() {
    if (!HasDesktop()) {
      reason_ = "There is no desktop.";
      return;
    }
    if (!sdl_.library || !sdl_.Init) {
      reason_ = "SDL2 isn't installed.";
      return;
    }
    std::setlocale(LC_CTYPE, "C.UTF-8");  // else the title must be plain English
    before_ = SetFrontend(this);
    std::promise<void> opened;
    thread_ = std::thread([&, this] {
      if (!Open()) {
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
      const std::u16string title = GetWindowText(GetDesktopWindow());
      if (std::exchange(title_, title) != title) newTitle_ = os::ToUtf8(title);
      const int beeps = BeepCount();
      if (std::exchange(beeps_, beeps) != beeps) ring_ = true;
    }
    Push(kPresent);
  }

 private:
  enum Code { kPresent, kDamage, kReadClipboard, kEnd };
  static constexpr int kPatience = 40;  // milliseconds
  static constexpr int kRest = 500;     // a signal goes to any thread and doesn't end the wait of this one

  static int BeepCount() {
    Locked lock;
    return TheDesktop().beeps;
  }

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

  bool Open() {
    sdl_.SetHint(SDL_HINT_VIDEODRIVER, kDrivers);
    // SDL is made for games: this is a window among others. The screen locks itself, the desktop keeps its
    // effects, and a click from another program's window counts.
    sdl_.SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    sdl_.SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    sdl_.SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    sdl_.SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");  // a question to the program, not an order
    started_ = true;
    if (sdl_.Init(SDL_INIT_VIDEO) != 0) {
      reason_ = "The desktop can't be reached.";
      return false;
    }
    desktopScale_ = DesktopScale();
    const Size first = FirstSize();
    window_ = sdl_.CreateWindow("", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, first.cx, first.cy,
                                SDL_WINDOW_RESIZABLE | SDL_WINDOW_MAXIMIZED);
    if (window_) renderer_ = sdl_.CreateRenderer(window_, -1, 0);
    if (!renderer_) {
      reason_ = sdl_.GetError();
      if (reason_.empty()) reason_ = "No window can be opened.";
      return false;
    }
    // Only now: the renderer may have made the window anew.
    sdl_.SetWindowMinimumSize(window_, kLeast.cx, kLeast.cy);
    sdl_.PumpEvents();
    SetDesktopSize(PictureSize());
    sdl_.StartTextInput();
    return true;
  }

  // For desktops that don't maximize it, and for when it no longer is: with room for what the desktop puts
  // around windows.
  Size FirstSize() const {
    constexpr Size kAround{8, 40};
    const Size usual = GetBitmapSize(DesktopBitmap());
    SDL_Rect room;
    if (sdl_.GetDisplayUsableBounds(0, &room) != 0) return usual;
    auto fit = [&](int wanted, int most, int least) {
      return std::clamp(static_cast<int>(wanted * std::max(desktopScale_, 1.0)), least,
                        std::max(most, least));
    };
    return {fit(usual.cx, room.w - kAround.cx, kLeast.cx), fit(usual.cy, room.h - kAround.cy, kLeast.cy)};
  }

  // What fits into the window at the desktop's scale, or at a smaller one that leaves room for the program.
  Size PictureSize() {
    Size window = kLeast;
    sdl_.GetRendererOutputSize(renderer_, &window.cx, &window.cy);
    const double most = std::min(window.cx / double{kLeast.cx}, window.cy / double{kLeast.cy});
    scale_ = std::max(std::min(desktopScale_, most), 1.0);
    return {Unscaled(window.cx), Unscaled(window.cy)};
  }
  int Unscaled(int pixels) const { return static_cast<int>(pixels / scale_); }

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
      const int patience = due < 0 ? kRest : static_cast<int>(std::max<int64_t>(due - Now(), 0));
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
    if (newTitle_) sdl_.SetWindowTitle(window_, std::exchange(newTitle_, std::nullopt)->c_str());
    if (newCursor_.handle) ShowCursor(std::exchange(newCursor_, {}));
    if (std::exchange(ring_, false)) RingBell();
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
      const Size size = desktop->picture.size;
      Rect damage = TakeDamage(DesktopBitmap()).Intersect(Rect::At({}, size));
      if (!texture_ || size != shown_ || scale_ != shownScale_) {
        MakeTexture(size);
        damage = Rect::At({}, size);
      }
      if (damage.Empty() || !texture_) return;
      const SDL_Rect part{damage.left, damage.top, damage.Width(), damage.Height()};
      sdl_.UpdateTexture(texture_, &part, desktop->picture.Row(damage.top) + damage.left, size.cx * 4);
    }
    Draw();
  }

  void MakeTexture(Size size) {
    if (texture_) sdl_.DestroyTexture(texture_);
    sdl_.SetHint(SDL_HINT_RENDER_SCALE_QUALITY, scale_ == std::floor(scale_) ? "nearest" : "best");
    texture_ = sdl_.CreateTexture(renderer_, SDL_PIXELFORMAT_XBGR8888, SDL_TEXTUREACCESS_STREAMING, size.cx,
                                  size.cy);
    shown_ = size;
    shownScale_ = scale_;
  }

  void Draw() {
    if (!texture_) return;
    const Color around = GetSysColor(COLOR_BACKGROUND);
    const auto part = [](int value) { return static_cast<uint8_t>(value); };
    sdl_.SetRenderDrawColor(renderer_, part(RedOf(around)), part(GreenOf(around)), part(BlueOf(around)), 255);
    sdl_.RenderClear(renderer_);
    const SDL_Rect place{0, 0, static_cast<int>(std::lround(shown_.cx * shownScale_)),
                         static_cast<int>(std::lround(shown_.cy * shownScale_))};
    sdl_.RenderCopy(renderer_, texture_, nullptr, &place);
    sdl_.RenderPresent(renderer_);
  }

  void Resized() {
    // Of several sizes that wait the last one counts, and only as long as there is a window.
    newSize_ = std::make_shared<const Size>(PictureSize());
    PostToThread(application_, [wanted = std::weak_ptr(newSize_)] {
      if (const auto size = wanted.lock()) ResizeScreen(*size);
    });
    Draw();
  }

  // The title bar's cross. A program that waits for a dialog stays: false.
  static bool CloseMainWindow() {
    for (const HWND window : ChildWindows(0)) {
      if (GetOwner(window) || !IsReachable(window) || !(GetStyle(window) & WS_SYSMENU)) continue;
      if (WindowThread(window) != CurrentThread()) continue;
      return PostMessage(window, WM_SYSCOMMAND, SC_CLOSE);
    }
    return false;
  }

  // Many desktops keep Alt+F4 to themselves and tell it as a click on the cross, but it means the window in
  // front.
  static bool CloseWindow() {
    const HWND front = GetActiveWindow();
    if (!IsKeyDown(VK_MENU) || !front) return CloseMainWindow();
    return (GetStyle(front) & WS_SYSMENU) && PostMessage(front, WM_SYSCOMMAND, SC_CLOSE);
  }

  // The system wants the program to end: its dialogs are cancelled, the one in front first. Each must be gone
  // before the next, so this goes on when the application rests. It stops at one that doesn't close, or asks
  // something first, which is cancelled, too.
  struct Cancelling {
    Timer next;
    std::vector<HWND> asked;
  };
  static void CancelDialogs(Cancelling& ending) {
    const HWND front = GetActiveWindow();
    ending.next.Stop();
    if (CloseMainWindow() || !front || std::ranges::find(ending.asked, front) != ending.asked.end()) return;
    ending.asked.push_back(front);
    ending.next.Start(0, [&ending] { CancelDialogs(ending); });
    SendMessage(front, WM_CLOSE);
  }

  void ShowCursor(const Cursor& cursor) {
    SDL_Cursor*& shape = cursors_[cursor.handle];
    if (!shape && !cursor.picture.pixels.empty()) {
      const int times = std::max(static_cast<int>(std::lround(desktopScale_)), 1);
      Bitmap picture = Enlarged(cursor.picture, times);
      const Size size = picture.size;
      SDL_Surface* surface = sdl_.CreateRGBSurfaceFrom(picture.pixels.data(), size.cx, size.cy, 32,
                                                       size.cx * 4, 0xFF, 0xFF00, 0xFF0000, 0xFF000000);
      shape = sdl_.CreateColorCursor(surface, cursor.hot.x * times, cursor.hot.y * times);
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
      case SDL_QUIT:  // a signal
        PostToThread(application_, [waiting = std::weak_ptr(cancelling_)] {
          const auto ending = waiting.lock();
          if (!ending) return;
          ending->asked.clear();
          CancelDialogs(*ending);
        });
        return;
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_CLOSE) PostToThread(application_, CloseWindow);
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) Resized();
        if (event.window.event == SDL_WINDOWEVENT_EXPOSED) Draw();
        // Menus and lists close when the user turns to another program.
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) PostToThread(application_, ReleaseCapture);
        return;
      case SDL_MOUSEMOTION:
        mouse_ = {Unscaled(event.motion.x), Unscaled(event.motion.y)};
        return InjectInput({.kind = Input::kMove, .point = mouse_});
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        mouse_ = {Unscaled(event.button.x), Unscaled(event.button.y)};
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

  static constexpr Size kLeast{800, 500};  // for which all windows are made

  Sdl sdl_;
  const ThreadId application_ = CurrentThread();
  std::string reason_;
  Frontend* before_ = nullptr;
  const std::shared_ptr<Cancelling> cancelling_ = std::make_shared<Cancelling>();
  std::thread thread_;

  std::mutex mutex_;  // guards what one thread leaves for the other
  HCURSOR cursor_ = 0;
  Cursor newCursor_;
  uint32_t clipboard_ = ClipboardVersion();
  std::optional<std::string> newText_;
  std::optional<std::promise<std::string>> asked_;
  std::u16string title_;
  std::optional<std::string> newTitle_;
  int beeps_ = 0;
  bool ring_ = false;

  // the window's thread's own
  bool started_ = false;
  bool ended_ = false;
  SDL_Window* window_ = nullptr;
  SDL_Renderer* renderer_ = nullptr;
  SDL_Texture* texture_ = nullptr;
  Size shown_;  // the texture's
  double desktopScale_ = 1, scale_ = 1, shownScale_ = 1;
  std::shared_ptr<const Size> newSize_;
  std::map<HCURSOR, SDL_Cursor*> cursors_;
  Point mouse_;
  Keyboard keyboard_{InjectInput};
};

}  // namespace

std::unique_ptr<Frontend> OpenPresenter(std::u16string_view title, std::string* reason) {
  SetWindowText(GetDesktopWindow(), title);
  auto presenter = std::make_unique<Presenter>();
  if (presenter->reason().empty()) return presenter;
  if (reason) *reason = presenter->reason();
  return nullptr;
}

std::optional<Size> FindScreenSize() {
  const Sdl sdl;
  SDL_Rect bounds;
  if (!HasDesktop() || !sdl.library) return {};
  sdl.SetHint(SDL_HINT_VIDEODRIVER, kDrivers);
  if (sdl.InitSubSystem(SDL_INIT_VIDEO) != 0) return {};
  const bool found = sdl.GetDisplayBounds(0, &bounds) == 0;
  sdl.QuitSubSystem(SDL_INIT_VIDEO);
  return found ? std::optional(Size{bounds.w, bounds.h}) : std::nullopt;
}

}  // namespace ui
