// The real thing once: a dialog in a window of an X server, used through that server.
#include "ui/presenter.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "ui/dialog.h"

// Last: these define words like None.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

// Of the leak check, where the test is built with one.
extern "C" [[gnu::weak]] void __lsan_disable();

namespace ui {
namespace {

constexpr int IDD_NAME = 101, kName = 11;

// An X server without a screen, for as long as the object lives.
class XServer {
 public:
  XServer() {
    int ends[2];
    if (::pipe(ends) != 0) return;
    process_ = ::fork();
    if (process_ == 0) {
      ::dup2(ends[1], 3);
      ::execlp("Xvfb", "Xvfb", "-displayfd", "3", "-screen", "0", "1700x1100x24", "-nolisten", "tcp",
               nullptr);
      ::_exit(127);
    }
    ::close(ends[1]);
    char number[16] = {};
    if (::read(ends[0], number, sizeof(number) - 1) > 0)
      ::setenv("DISPLAY", (":" + std::to_string(std::atoi(number))).c_str(), 1);
    ::close(ends[0]);
  }
  ~XServer() {
    ::kill(process_, SIGTERM);
    ::waitpid(process_, nullptr, 0);
  }

 private:
  pid_t process_ = -1;
};

// A person at that server.
class Hand {
 public:
  Hand() : display_(open_(nullptr)), root_(display_ ? RootWindow(display_, 0) : 0) {}
  ~Hand() {
    if (display_) close_(display_);
  }
  bool ready() const { return display_ != nullptr; }

  // The only window there, once it is shown.
  ::Window Find() {
    ::Window parent, root, *children = nullptr;
    unsigned count = 0;
    query_(display_, root_, &root, &parent, &children, &count);
    const ::Window found = count > 0 ? children[count - 1] : 0;
    if (children) free_(children);
    return found;
  }
  void Click(Point at) {
    const ::Window window = Find();
    warp_(display_, 0, window, 0, 0, 0, 0, at.x, at.y);
    sync_(display_, 0);
    for (int type : {ButtonPress, ButtonRelease}) {
      XEvent event{};
      event.xbutton = {.type = type,
                       .display = display_,
                       .window = window,
                       .root = root_,
                       .x = at.x,
                       .y = at.y,
                       .button = Button1,
                       .same_screen = True};
      send_(display_, window, True, ButtonPressMask, &event);
    }
    sync_(display_, 0);
  }
  void Type(const char* text) {
    const ::Window window = Find();
    for (; *text; ++text) {
      for (int type : {KeyPress, KeyRelease}) {
        XEvent event{};
        event.xkey = {.type = type,
                      .display = display_,
                      .window = window,
                      .root = root_,
                      .keycode = code_(display_, static_cast<KeySym>(*text)),
                      .same_screen = True};
        send_(display_, window, True, KeyPressMask, &event);
      }
    }
    sync_(display_, 0);
  }
  // 0xRRGGBB of the window's picture.
  unsigned long Pixel(Point at) {
    XImage* image = image_(display_, Find(), at.x, at.y, 1, 1, AllPlanes, ZPixmap);
    if (!image) return 1;
    const unsigned long pixel = XGetPixel(image, 0, 0);
    XDestroyImage(image);
    return pixel & 0xFFFFFF;
  }

 private:
  template <class F>
  static F* Load(const char* name) {
    static void* library = ::dlopen("libX11.so.6", RTLD_NOW);
    return reinterpret_cast<F*>(::dlsym(library, name));
  }
#define FROM_X(member, name) decltype(name)* member = Load<decltype(name)>(#name)
  FROM_X(open_, XOpenDisplay);
  FROM_X(close_, XCloseDisplay);
  FROM_X(query_, XQueryTree);
  FROM_X(free_, XFree);
  FROM_X(warp_, XWarpPointer);
  FROM_X(send_, XSendEvent);
  FROM_X(sync_, XSync);
  FROM_X(code_, XKeysymToKeycode);
  FROM_X(image_, XGetImage);
#undef FROM_X
  Display* display_;
  ::Window root_;
};

class NameDialog : public Dialog {
 public:
  NameDialog() : Dialog(IDD_NAME) {}
  std::u16string name;

 private:
  void OnCommand(int id, int code) override {
    if (id == IDOK) name = GetDlgItemText(hwnd(), kName);
    Dialog::OnCommand(id, code);
  }
};

TEST(PresenterTest, DialogInARealWindow) {
  if (__lsan_disable) __lsan_disable();  // libraries of the desktop keep some memory for good
  XServer server;
  Hand hand;
  ASSERT_TRUE(hand.ready()) << "Xvfb is needed (tools/install-packages)";
  std::string reason;
  std::unique_ptr<Frontend> presenter = OpenPresenter(u"Benchwise", &reason);
  ASSERT_TRUE(presenter) << reason;

  NameDialog dialog;
  auto middle = [&](int id) { return GetWindowRect(dialog.Item(id)).Center(); };
  int step = 0;
  Timer timer;
  timer.Start(60, [&] {
    const HWND edit = dialog.Item(kName);
    switch (step) {
      case 0: {
        const Rect frame = GetWindowRect(dialog.hwnd());
        const unsigned long shown = hand.Pixel({frame.left + 5, frame.bottom - 5});
        if (shown != 0xF0F0F0) return;  // until the picture is there
        hand.Click(middle(kName));
        break;
      }
      case 1:
        if (GetFocus() != edit) return;
        hand.Type("pier7");
        break;
      case 2:
        if (GetWindowText(edit) != u"pier7") return;
        hand.Click(middle(IDOK));
        break;
      default:
        return;
    }
    ++step;
  });
  Timer patience;
  patience.Start(20'000, [&] { dialog.EndDialog(IDCANCEL); });
  EXPECT_EQ(dialog.DoModal(0), IDOK) << "stopped at step " << step;
  EXPECT_EQ(dialog.name, u"pier7");
}

}  // namespace
}  // namespace ui
