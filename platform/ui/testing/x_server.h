// A real desktop for smoke tests: an X server without a screen, and a person at it. Include this last: the
// headers of X define words like None.
#pragma once

#include <dlfcn.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <string>

#include "ui/types.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace ui {

// Libraries of the desktop keep some memory for good: the leak check asks this at its end.
inline bool usedDesktop = false;

// An X server without a screen, for as long as the object lives.
class XServer {
 public:
  // With -displayfd the server picks a free display number itself and writes it to descriptor 3
  // once it is ready, so the read below also waits for the start. If Xvfb can't be run, the child
  // exits, the read finds the end of the pipe and DISPLAY stays as it was. For that the parent
  // must close its own writing end first.
  explicit XServer(const char* screen = "1700x1100x24") {
    usedDesktop = true;
    int ends[2];
    if (::pipe(ends) != 0) return;
    process_ = ::fork();
    if (process_ == 0) {
      ::dup2(ends[1], 3);
      ::execlp("Xvfb", "Xvfb", "-displayfd", "3", "-screen", "0", screen, "-nolisten", "tcp", nullptr);
      ::_exit(127);
    }
    ::close(ends[1]);
    // One byte stays zero to end the string: "7" and a line break become 7, and DISPLAY becomes
    // ":7".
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
  // Connects to whatever DISPLAY names at this moment, so the XServer has to be constructed first.
  // Without a connection only ready() may be called.
  Hand() : display_(open_(nullptr)), root_(display_ ? RootWindow(display_, 0) : 0) {}
  ~Hand() {
    if (display_) close_(display_);
  }
  bool ready() const { return display_ != nullptr; }

  // The only window there, once it is shown.
  ::Window Find() {
    ::Window parent, root, *children = nullptr;
    unsigned count = 0;
    // XQueryTree lists children from bottom to top, so the last one is the topmost. The list
    // belongs to the caller and goes back through XFree.
    query_(display_, root_, &root, &parent, &children, &count);
    const ::Window found = count > 0 ? children[count - 1] : 0;
    if (children) free_(children);
    return found;
  }
  void Click(Point at) {
    const ::Window window = Find();
    // Moves the real pointer first and waits for the server, so that the window sees it arrive
    // before the button. Press and release are only sent events; their root coordinates and time
    // stay zero.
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
    for (; *text; ++text) {
      // For plain ASCII the character code is also the keysym, as 0x61 for 'a'. No Shift is sent
      // with it, so a capital arrives as the small letter of its key.
      for (int type : {KeyPress, KeyRelease}) Key(static_cast<KeySym>(*text), type);
    }
    sync_(display_, 0);
  }
  void HoldAlt() {
    constexpr KeySym kLeftAlt = 0xFFE9;
    Key(kLeftAlt, KeyPress);
    sync_(display_, 0);
  }
  // As window managers do for the cross of the title bar, and for Alt+F4.
  void AskToClose() {
    XEvent event{};
    event.xclient = {.type = ClientMessage,
                     .display = display_,
                     .window = Find(),
                     .message_type = atom_(display_, "WM_PROTOCOLS", False),
                     .format = 32};
    // Format 32 means that the data is read as longs, and the first one names the protocol. The
    // empty event mask in the next call sends the message to the client that created the window.
    event.xclient.data.l[0] = static_cast<long>(atom_(display_, "WM_DELETE_WINDOW", False));
    send_(display_, event.xclient.window, False, 0, &event);
    sync_(display_, 0);
  }
  bool IsSomethingCopied() { return owner_(display_, atom_(display_, "CLIPBOARD", False)) != None; }
  // Copies a text in another program and hands it over once, to whoever pastes, unless somebody else copies.
  void Lend(const char* text) {
    // This window is never shown; a selection just needs a window as its owner. The call blocks
    // until somebody pastes or takes the clipboard over.
    const ::Window owner = create_(display_, root_, 0, 0, 1, 1, 0, 0, 0);
    own_(display_, atom_(display_, "CLIPBOARD", False), owner, CurrentTime);
    sync_(display_, 0);
    XEvent event;
    do next_(display_, &event);
    while (event.type != SelectionRequest && event.type != SelectionClear);
    if (event.type == SelectionClear) return;
    const XSelectionRequestEvent& asked = event.xselectionrequest;
    // The text must be in the requestor's property before the notice goes out, because the notice
    // tells the requestor to read it. The bytes are the same whatever target was asked for,
    // without a final zero.
    put_(display_, asked.requestor, asked.property, asked.target, 8, PropModeReplace,
         reinterpret_cast<const unsigned char*>(text), static_cast<int>(std::strlen(text)));
    XEvent answer{};
    answer.xselection = {.type = SelectionNotify,
                         .display = display_,
                         .requestor = asked.requestor,
                         .selection = asked.selection,
                         .target = asked.target,
                         .property = asked.property,
                         .time = asked.time};
    send_(display_, asked.requestor, False, 0, &answer);
    sync_(display_, 0);
  }
  void Resize(Size size) {
    resize_(display_, Find(), static_cast<unsigned>(size.cx), static_cast<unsigned>(size.cy));
    sync_(display_, 0);
  }
  // 0xRRGGBB of the window's picture.
  unsigned long Pixel(Point at) {
    // Reads a single pixel. Without an image the result is 1, which can't be mistaken for black;
    // otherwise the mask drops the bits above the 24 of the color.
    XImage* image = image_(display_, Find(), at.x, at.y, 1, 1, AllPlanes, ZPixmap);
    if (!image) return 1;
    const unsigned long pixel = XGetPixel(image, 0, 0);
    XDestroyImage(image);
    return pixel & 0xFFFFFF;
  }

 private:
  void Key(KeySym key, int type) {
    XEvent event{};
    event.xkey = {.type = type,
                  .display = display_,
                  .window = Find(),
                  .root = root_,
                  .keycode = code_(display_, key),
                  .same_screen = True};
    send_(display_, event.xkey.window, True, KeyPressMask, &event);
  }

  template <class F>
  static F* Load(const char* name) {
    // Each function type has its own static here, but dlopen returns the same handle for a library
    // that is already loaded.
    static void* library = ::dlopen("libX11.so.6", RTLD_NOW);
    return reinterpret_cast<F*>(::dlsym(library, name));
  }
// decltype only takes the type from the X headers and the name becomes a string, so nothing has to
// be linked against libX11. XGetPixel, XDestroyImage and RootWindow are macros and need no entry.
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
  FROM_X(create_, XCreateSimpleWindow);
  FROM_X(own_, XSetSelectionOwner);
  FROM_X(owner_, XGetSelectionOwner);
  FROM_X(atom_, XInternAtom);
  FROM_X(next_, XNextEvent);
  FROM_X(put_, XChangeProperty);
  FROM_X(resize_, XResizeWindow);
#undef FROM_X
  // Has to stay below the function pointers: members are initialized in the order of their
  // declaration, and this one already calls open_.
  Display* display_;
  ::Window root_;
};

}  // namespace ui

// LeakSanitizer calls this by name, and a result other than zero skips its check. Nothing here
// calls it, so without the attributes the inline function might not be emitted or found.
extern "C" [[gnu::visibility("default"), gnu::used]] inline int __lsan_is_turned_off() {
  return ui::usedDesktop;
}
