// Windows: a tree of rectangles on the one desktop picture, with styles, focus and capture. Each is drawn
// straight into that picture, clipped by what covers it.
//
//   class SeparatorLine : public ui::Window {
//     LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
//       if (message != ui::WM_PAINT) return Next(message, wParam, lParam);
//       ui::PaintDC dc(hwnd());
//       ...
//       return 0;
//     }
//   };
//   line.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {8, 80, 200, 82}, .parent = sheet});
//
// A window has a row of handlers: the object that created it, before that the control it is built on
// (`base`), and in front of it objects that attached themselves later. `Next` passes a message on along the
// row and at its end to DefaultProc.
//
// Functions on a window that is gone do nothing and answer 0, false or empty.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "ui/drawing/gdi.h"
#include "ui/drawing/look.h"
#include "ui/messages.h"
#include "ui/types.h"
#include "ui/windows/queue.h"

namespace ui {

// ---- creation

struct CreateParams {
  std::u16string_view base = {};  // a registered class ("Edit", "SysTabControl32") to build on, or none
  std::u16string_view text = {};
  uint32_t style = WS_OVERLAPPED;
  uint32_t exStyle = 0;
  Rect rect = {};   // in the parent's client area; of top-level windows on the screen
  HWND parent = 0;  // for top-level windows the owner
  int32_t id = 0;
  uint32_t classStyle = CS_HREDRAW | CS_VREDRAW;  // CS_...; with a base those of its class
  HBRUSH background = 0;                          // 0: not erased; with a base that of its class
  HCURSOR cursor = 0;                             // 0: the arrow
  const void* parameter = nullptr;                // for the WM_CREATE handler
};

class UI_EXPORT Window {
 public:
  Window() = default;
  // Destroys the window if this object created it; messages of its end then reach this base class only, so a
  // class that handles them calls Destroy() in its own destructor.
  virtual ~Window();
  Window(const Window&) = delete;
  Window& operator=(const Window&) = delete;

  HWND hwnd() const { return hwnd_; }  // 0 before creation and after WM_NCDESTROY

  // False when a handler refuses it (WM_CREATE answering -1) or a class or parent doesn't exist.
  bool Create(const CreateParams& params);
  void Destroy();

  // Steps in front of the handlers that an existing window has, and back out, in any order.
  bool Attach(HWND window);
  void Detach();

  virtual LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    return Next(message, wParam, lParam);
  }

 protected:
  LRESULT Next(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  friend struct WindowAccess;
  HWND hwnd_ = 0;
  std::shared_ptr<struct HandlerLink> link_;
  bool creator_ = false;
};

// Classes that are created by name, from code and from dialog templates. The objects belong to their windows.
struct WindowClass {
  std::u16string name;  // upper and lower case are the same
  std::function<std::unique_ptr<Window>()> create;
  uint32_t style = 0;
  HBRUSH background = 0;
  HCURSOR cursor = 0;
};
UI_EXPORT void RegisterWindowClass(WindowClass windowClass);  // replaces one of the same name
UI_EXPORT std::u16string GetClassName(HWND window);

// A window of a registered class, without an object of the caller's; 0 on failure.
UI_EXPORT HWND CreateWindow(const CreateParams& params);
UI_EXPORT bool DestroyWindow(HWND window);
UI_EXPORT LRESULT DefaultProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// The handlers of a window, front first; `FindHandler` gives the first of a type.
UI_EXPORT std::vector<Window*> GetHandlers(HWND window);
template <class T>
T* FindHandler(HWND window) {
  for (Window* handler : GetHandlers(window)) {
    if (auto* found = dynamic_cast<T*>(handler)) return found;
  }
  return nullptr;
}

// ---- the tree

UI_EXPORT bool IsWindow(HWND window);
UI_EXPORT HWND GetDesktopWindow();
UI_EXPORT HWND GetParent(HWND window);  // of a top-level window the owner
UI_EXPORT HWND GetOwner(HWND window);
UI_EXPORT HWND GetTopLevel(HWND window);                // the top-level window that holds it, or itself
UI_EXPORT bool IsChild(HWND parent, HWND window);       // at any depth
UI_EXPORT HWND SetParent(HWND window, HWND parent);     // 0: top-level; returns the former parent
UI_EXPORT std::vector<HWND> ChildWindows(HWND parent);  // direct ones, from the top; 0: top-level windows
UI_EXPORT HWND GetFirstChild(HWND parent);
UI_EXPORT HWND GetPreviousWindow(HWND window);   // the sibling above
UI_EXPORT HWND GetDlgItem(HWND parent, int id);  // a direct child
UI_EXPORT int GetDlgCtrlID(HWND window);

// As the receiver of SendMessage: all top-level windows, of every thread.
inline constexpr HWND HWND_BROADCAST = 0xFFFF;

// ---- texts and styles

UI_EXPORT void SetWindowText(HWND window, std::u16string_view text);
UI_EXPORT std::u16string GetWindowText(HWND window);
UI_EXPORT void SetDlgItemText(HWND parent, int id, std::u16string_view text);
UI_EXPORT std::u16string GetDlgItemText(HWND parent, int id);

struct StyleChange {
  uint32_t old;
  uint32_t proposed;  // may be changed in WM_STYLECHANGING
};
UI_EXPORT uint32_t GetStyle(HWND window);
UI_EXPORT uint32_t GetExStyle(HWND window);
UI_EXPORT void SetStyle(HWND window, uint32_t style);  // frame changes show after SWP_FRAMECHANGED
UI_EXPORT void SetExStyle(HWND window, uint32_t exStyle);
UI_EXPORT void ModifyStyle(HWND window, uint32_t remove, uint32_t add);

// ---- place

UI_EXPORT Rect GetWindowRect(HWND window);  // on the screen
UI_EXPORT Rect GetClientRect(HWND window);  // corner at 0, 0
UI_EXPORT Rect GetRectInParent(HWND window);
UI_EXPORT Point ClientToScreen(HWND window, Point point);
UI_EXPORT Point ScreenToClient(HWND window, Point point);
UI_EXPORT Rect ClientToScreen(HWND window, const Rect& rect);
UI_EXPORT Rect ScreenToClient(HWND window, const Rect& rect);

inline constexpr HWND HWND_TOP = 0;
inline constexpr HWND HWND_BOTTOM = 1;
inline constexpr HWND HWND_TOPMOST = 0xFFFFFFFF;
inline constexpr HWND HWND_NOTOPMOST = 0xFFFFFFFE;
// `after` is the window that will lie just above, or one of the values here.
UI_EXPORT bool SetWindowPos(HWND window, HWND after, const Rect& rect, uint32_t flags);
UI_EXPORT bool MoveWindow(HWND window, const Rect& rect, bool repaint = true);
UI_EXPORT Rect AdjustWindowRect(const Rect& client, uint32_t style, uint32_t exStyle = 0);
UI_EXPORT Rect GetWorkArea();
// Gives the screen another size. Windows get WM_DISPLAYCHANGE when their threads look at their messages; open
// menus and lists close. To be called on the application's thread.
UI_EXPORT void ResizeScreen(Size size);

UI_EXPORT HWND WindowFromPoint(Point screen);  // visible and enabled ones that take the mouse there
UI_EXPORT HWND ChildWindowFromPoint(HWND parent, Point client);  // direct children, hidden ones too

// ---- visibility

UI_EXPORT bool ShowWindow(HWND window, int how);        // was it visible before
UI_EXPORT bool IsWindowVisible(HWND window);            // with all that it lies in
UI_EXPORT void EnableWindow(HWND window, bool enable);  // a disabled window loses the focus
UI_EXPORT bool IsWindowEnabled(HWND window);            // itself; see also IsReachable
UI_EXPORT bool IsReachable(HWND window);                // visible and enabled with all that it lies in

// ---- painting

// Null stands for the whole client area.
UI_EXPORT void InvalidateRect(HWND window, const Rect* rect = nullptr, bool erase = true);
UI_EXPORT void ValidateRect(HWND window, const Rect* rect = nullptr);
UI_EXPORT void UpdateWindow(HWND window);  // paints at once what needs it
UI_EXPORT void RedrawWindow(HWND window, const Rect* rect, uint32_t flags);
UI_EXPORT Region GetUpdateRegion(HWND window);  // client coordinates

// Contexts for as long as the object lives. PaintDC belongs into WM_PAINT: it erases, draws only where needed
// and marks that as done.
class UI_EXPORT PaintDC {
 public:
  explicit PaintDC(HWND window);
  ~PaintDC();
  PaintDC(const PaintDC&) = delete;
  PaintDC& operator=(const PaintDC&) = delete;
  operator HDC() const { return dc_; }
  const Rect& rect() const { return rect_; }  // around all that needs painting

 private:
  HDC dc_ = 0;
  Rect rect_;
};
UI_EXPORT HDC GetDC(HWND window);        // client area; 0: the whole screen, across all windows
UI_EXPORT HDC GetWindowDC(HWND window);  // with the frame
UI_EXPORT void ReleaseDC(HDC dc);
class ClientDC {
 public:
  explicit ClientDC(HWND window) : dc_(GetDC(window)) {}
  ~ClientDC() { ReleaseDC(dc_); }
  ClientDC(const ClientDC&) = delete;
  ClientDC& operator=(const ClientDC&) = delete;
  operator HDC() const { return dc_; }

 private:
  HDC dc_;
};

// ---- focus, activation, capture

// False when the window can't have it: gone, disabled, or of another thread. Hidden ones can. 0 takes it
// away.
UI_EXPORT bool SetFocus(HWND window);
UI_EXPORT HWND GetFocus();
UI_EXPORT bool SetActiveWindow(HWND window);
UI_EXPORT HWND GetActiveWindow();
UI_EXPORT void SetCapture(HWND window);
UI_EXPORT void ReleaseCapture();
UI_EXPORT HWND GetCapture();
UI_EXPORT void TrackMouseLeave(HWND window);  // one WM_MOUSELEAVE when the mouse leaves

// ---- mouse pointer

UI_EXPORT Point GetCursorPos();
UI_EXPORT HCURSOR SetCursor(HCURSOR cursor);  // the one before
UI_EXPORT HCURSOR GetCursor();
// The wait cursor around long work; these nest.
class UI_EXPORT WaitCursor {
 public:
  WaitCursor();
  ~WaitCursor();
  WaitCursor(const WaitCursor&) = delete;
  WaitCursor& operator=(const WaitCursor&) = delete;
};

// ---- scroll bars of a window (WS_VSCROLL, WS_HSCROLL)

struct ScrollInfo {
  uint32_t mask = SIF_ALL;  // SIF_...: what is set or asked for
  int32_t min = 0;
  int32_t max = 100;
  int32_t page = 0;
  int32_t pos = 0;
  int32_t trackPos = 0;  // while the thumb is dragged; only read
};
// The position is kept within min and max - page + 1 and returned. A bar with nothing to scroll hides unless
// SIF_DISABLENOSCROLL is set.
UI_EXPORT int32_t SetScrollInfo(HWND window, int bar, const ScrollInfo& info, bool redraw = true);
UI_EXPORT ScrollInfo GetScrollInfo(HWND window, int bar);
// Fits both bars to content of some pixels and returns the place that is scrolled to. It may be called on
// WM_SIZE, though a bar that comes or goes sends another one.
UI_EXPORT Point FitScrollBars(HWND window, Size content, Point place);

// ---- what handlers of WM_NOTIFY, WM_DRAWITEM, WM_HELP get

struct NotifyHeader {
  HWND hwndFrom;
  int32_t idFrom;
  int32_t code;
};
struct DrawItem {
  uint32_t type = 0;  // ODT_...
  int32_t id = 0;     // control
  int32_t item = -1;  // in a list
  uint32_t action = ODA_DRAWENTIRE;
  uint32_t state = 0;  // ODS_...
  HWND hwnd = 0;
  HDC dc = 0;
  Rect rect;
  LPARAM data = 0;
};
struct HelpInfo {
  uint32_t contextType = 1;  // 1: a window, 2: a menu item
  int32_t id = 0;            // of the control; -1: none
  HWND hwnd = 0;
  uint32_t contextId = 0;
  Point mouse;  // on the screen
};
// Tells the parent, as controls do.
UI_EXPORT LRESULT NotifyParent(HWND control, int32_t code);          // WM_COMMAND
UI_EXPORT LRESULT NotifyParent(HWND control, NotifyHeader* header);  // WM_NOTIFY; fills window and id

UI_EXPORT void MessageBeep(uint32_t kind = MB_OK);

}  // namespace ui
