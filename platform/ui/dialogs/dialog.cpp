/*
 * Turns a dialog template into a window with its controls and runs it, modally or not. DoModal and
 * Open both go through Build, which creates the frame and the controls, marks the default button
 * and sends WM_INITDIALOG; DoModal then runs a message loop until the dialog has ended or its
 * window is gone, while Open returns at once. A close request becomes WM_COMMAND with IDCANCEL,
 * which OnMessage hands to OnCommand like a control's notice; by itself that ends a modal dialog
 * through EndDialog and destroys a modeless one. The fields ended_, result_ and disabledOwner_
 * carry the state between these steps.
 */
#include "ui/dialogs/dialog.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "ui/drawing/look.h"
#include "ui/drawing/resource_picture.h"
#include "ui/drawing/text.h"
#include "ui/windows/desktop.h"
#include "ui/windows/focus.h"

namespace ui {

namespace {

constexpr std::u16string_view kClassName = u"#32770";
// The initializer registers the window class along with the other static objects, so that Build
// can name it in Create without a step of its own.
const bool kRegistered = [] {
  RegisterWindowClass({.name = std::u16string(kClassName), .style = CS_DBLCLKS});
  return true;
}();

// Boxes with a border of their own take the common look of fields.
uint32_t FieldEdge(const DialogItem& item, uint32_t* style) {
  if (item.className == u"Static" && (*style & SS_SUNKEN)) return item.exStyle | WS_EX_STATICEDGE;
  if (!(*style & WS_BORDER)) return item.exStyle;
  for (std::u16string_view name : {u"Edit", u"ListBox", u"SysListView32", u"SysTreeView32", u"RichEdit20A"}) {
    if (item.className != name) continue;
    *style &= ~WS_BORDER;
    // The border bit has gone from *style by now, so the caller must create the control with the
    // changed style, or it would get both edges.
    return item.exStyle | WS_EX_CLIENTEDGE;
  }
  return item.exStyle;
}

std::u16string Number(int id) {
  // std::to_string gives only digits and perhaps a minus sign, so each char widens to the char16_t
  // of the same value.
  const std::string digits = std::to_string(id);
  return {digits.begin(), digits.end()};
}

// The control is asked instead of its class name, so a control of another class counts too if it
// answers with one of these codes.
bool IsPushButton(HWND control) {
  return (SendMessage(control, WM_GETDLGCODE) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)) != 0;
}

}  // namespace

// A template that can't be loaded isn't reported here. found_ keeps the fact for Build, which
// reports it when the dialog is to be opened.
Dialog::Dialog(int id, const os::Resources& resources) : id_(id), resources_(&resources) {
  std::optional<DialogTemplate> found = LoadDialogTemplate(id, resources);
  found_ = found.has_value();
  if (found) template_ = std::move(*found);
  units_ = DialogUnits::Of(template_);
}

Dialog::Dialog(DialogTemplate dialog, const os::Resources& resources)
    : template_(std::move(dialog)), resources_(&resources) {
  // Items without a place get one here, and a dialog without a size may get that too. FirstPlace
  // and BuildControl read both later.
  LayOutDialog(template_);
  units_ = DialogUnits::Of(template_);
}

Dialog::~Dialog() {
  // The order matters: the owner is enabled while the dialog's window may still exist, and the
  // window with its controls goes before the font and the pictures that they draw with.
  FreeOwner();
  Destroy();
  DeleteObject(font_);
  for (HICON icon : icons_) DestroyIcon(icon);
  for (HBITMAP bitmap : bitmaps_) DeleteObject(bitmap);
}

void Dialog::Report(std::u16string_view fault) {
  // Kept besides being printed, because DoModal puts it into its message box.
  fault_ = fault;
  std::fprintf(stderr, "Dialog %d can't be opened: %s\n", id_,
               std::string(fault.begin(), fault.end()).c_str());
}

// Without a place of its own a dialog opens in the middle of its owner.
Rect Dialog::FirstPlace(HWND parent) const {
  const Size size{units_.X(template_.place.Width()), units_.Y(template_.place.Height())};
  const Point corner{units_.X(template_.place.left), units_.Y(template_.place.top)};
  // The template gives the size of the client area; the frame and the caption are added to it
  // here.
  const Rect frame = AdjustWindowRect(Rect::At({}, size), template_.style, template_.exStyle);
  // A page lies in its parent's coordinates, so nothing below, which works with the screen,
  // applies to it.
  if (template_.style & WS_CHILD) return Rect::At(corner, frame.GetSize());
  const Rect area = GetWorkArea();
  Rect place = Rect::At(corner, frame.GetSize());
  // A corner of 0, 0 counts as no place at all, and DS_CENTER overrules a corner that is given.
  const bool given = corner != Point{} && !(template_.style & DS_CENTER);
  if (given && !(template_.style & DS_ABSALIGN)) {
    place = place.Offset(ClientToScreen(parent, Point{}));
  } else if (!given) {
    const Rect around = IsWindowVisible(parent) ? GetWindowRect(parent) : area;
    // With an owner from 100, 100 to 500, 400 the center is 300, 250, so a dialog of 200 by 100
    // starts at 200, 200.
    place = Rect::At(around.Center() - Point{place.Width() / 2, place.Height() / 2}, place.GetSize());
  }
  return FitInto(place, area);
}

// Who was waiting for a dialog hasn't read it yet. What was typed for its fields may come, but a button that
// has the focus would take a blank, or the letter of another one, for an answer.
static void DropAnswers(HWND dialog) {
  const HWND focus = GetFocus();
  const bool onButton = IsChild(dialog, focus) && (SendMessage(focus, WM_GETDLGCODE) & DLGC_BUTTON) != 0;
  TakeWaiting([&](const Input& one) {
    // Enter would press the default button from a field as well, so it counts wherever the focus
    // is. Escape isn't taken even on a button and can still cancel the dialog.
    const bool answers = one.key == VK_RETURN || (onButton && one.key != VK_ESCAPE);
    return one.whileWorking && (one.kind == Input::kPress || (one.kind == Input::kKeyDown && answers));
  });
}

// Runs anew each time the object is opened, so the state of the last run is reset, while the font
// is made once and kept. An EndDialog during WM_INITDIALOG leaves the window in place and sets
// ended_, which DoModal checks for itself.
bool Dialog::Build(HWND parent) {
  if (!found_) {
    Report(u"its template is missing or damaged.");
    return false;
  }
  if (!font_) font_ = CreatePointFont(template_.face, template_.points);
  ended_ = false;
  marked_ = 0;
  defaultId_ = 0;
  uint32_t exStyle = template_.exStyle;
  if (template_.style & DS_CONTEXTHELP) exStyle |= WS_EX_CONTEXTHELP;
  // This bit makes the dialog manager look inside the window for controls instead of taking the
  // window for one.
  if (template_.style & (DS_CONTROL | WS_CHILD)) exStyle |= WS_EX_CONTROLPARENT;
  // The low half holds the DS_ flags, which are read from the template where they are needed.
  // WS_VISIBLE is held back so that nothing shows before the controls exist and OnInitDialog has
  // run.
  uint32_t style = template_.style & 0xFFFF0000 & ~WS_VISIBLE;
  if (!(style & WS_CHILD)) style |= WS_CLIPCHILDREN;
  if (!Create({.base = kClassName,
               .text = template_.caption,
               .style = style,
               .exStyle = exStyle,
               .rect = FirstPlace(parent),
               .parent = parent})) {
    Report(u"its window can't be created.");
    return false;
  }
  SendMessage(hwnd(), WM_SETFONT, font_);
  // The controls are created in the order of the template, which Tab follows. One that fails
  // undoes the whole window, so no dialog comes up with a part missing.
  for (const DialogItem& item : template_.items) {
    if (BuildControl(item)) continue;
    Report(u"control " + Number(item.id) + u" needs a window class that doesn't exist: " + item.className +
           u".");
    Destroy();
    return false;
  }
  // Must come after the loop, since BuildControl finds out defaultId_ on the way.
  MarkDefaultButton();
  const HWND first = GetNextDlgTabItem(hwnd(), 0);
  const bool focus = SendMessage(hwnd(), WM_INITDIALOG, first) != 0;
  if (focus && !ended_ && hwnd() && !(template_.style & WS_CHILD)) {
    FocusControl(GetNextDlgTabItem(hwnd(), 0));  // the controls may have changed
  }
  // Comes after the focus is set, because what gets dropped depends on whether a button has it.
  if (!(template_.style & WS_CHILD)) DropAnswers(hwnd());
  return hwnd() != 0;
}

bool Dialog::BuildControl(const DialogItem& item) {
  uint32_t style = item.style | WS_CHILD;
  const uint32_t exStyle = FieldEdge(item, &style);
  // A text such as #105 names a picture of the resources, so it isn't shown as text.
  const bool picture = item.text.starts_with(u'#');
  HWND control = CreateWindow({.base = item.className,
                               .text = picture ? std::u16string_view() : std::u16string_view(item.text),
                               .style = style,
                               .exStyle = exStyle,
                               .rect = units_.Pixels(item.place),
                               .parent = hwnd(),
                               .id = item.id,
                               .parameter = &item});
  if (!control) return false;
  SendMessage(control, WM_SETFONT, font_);
  // The same bits mean other things in other classes: SS_CENTER of a text has the value of
  // BS_DEFPUSHBUTTON. Hence the question to the control. Of several default buttons the last one
  // counts.
  if ((style & BS_TYPEMASK) == BS_DEFPUSHBUTTON && IsPushButton(control)) defaultId_ = item.id;
  if (picture) {
    int number = 0;
    // For #105 the number goes through 1, 10 and 105.
    for (char16_t digit : item.text.substr(1)) number = number * 10 + (digit - u'0');
    if ((style & SS_TYPEMASK) == SS_BITMAP) {
      // The dialog keeps the handle and deletes it in its destructor; the same goes for the icons
      // below.
      bitmaps_.push_back(LoadBitmap(number, *resources_));
      SendMessage(control, STM_SETIMAGE, IMAGE_BITMAP, bitmaps_.back());
    } else {
      icons_.push_back(LoadIcon(number, *resources_));
      SendMessage(control, STM_SETICON, icons_.back());
    }
  }
  return true;
}

namespace {

// While another thread or program is active, a window that stayed usable would come to cover the dialog.
HWND UppermostWindow() {
  const std::vector<HWND> windows = ChildWindows(0);
  const auto window = std::ranges::find_if(windows, [](HWND window) {
    return IsReachable(window) && WindowThread(window) == CurrentThread() &&
           !(GetExStyle(window) & WS_EX_TOPMOST);
  });
  return window == windows.end() ? 0 : *window;
}

}  // namespace

// Returns what EndDialog was given, or IDCANCEL when the window goes without an answer. An object
// has one window at a time, so a call while it is open gives -1.
int32_t Dialog::DoModal(HWND owner) {
  if (hwnd()) return -1;
  if (!HasScreen()) {
    Report(u"there is no screen.");
    return -1;
  }
  // A disabled owner stands behind a dialog, to which this one belongs then.
  if (!IsWindow(owner) || !IsWindowEnabled(GetTopLevel(owner))) owner = GetActiveWindow();
  owner = owner ? GetTopLevel(owner) : UppermostWindow();
  // Must be set before Build: OnInitDialog may call EndDialog, which does nothing unless the
  // dialog is modal.
  modal_ = true;
  result_ = IDCANCEL;  // unless somebody says otherwise before the window goes
  if (!Build(owner)) {
    modal_ = false;
    // Build also gives false when the dialog ended itself and its window went while it was being
    // set up. That is an answer and not a fault.
    if (!ended_) {
      MessageBox(owner, u"The dialog " + Number(id_) + u" can't be opened: " + fault_, {}, MB_ICONERROR);
      return -1;
    }
    return result_;
  }
  if (!ended_) {
    // Only an owner that was enabled is noted, so FreeOwner won't enable a window that something
    // else has disabled.
    if (owner && IsWindowEnabled(owner)) {
      disabledOwner_ = owner;
      EnableWindow(owner, false);
    }
    if (IsMenuOpen()) ReleaseCapture();  // it closes, and the mouse is the dialog's
    // A form behind it may have called the focus back to what it refuses, before its window was disabled.
    const bool isCalledBack = !IsChild(hwnd(), GetFocus());
    ShowWindow(hwnd(), SW_SHOW);
    if (isCalledBack) {
      const HWND chosen = GetFocus();
      const HWND first = IsChild(hwnd(), chosen) ? chosen : GetNextDlgTabItem(hwnd(), 0);
      if (first) FocusControl(first);
      // Build has done this already, but with the focus outside the dialog no button had it then,
      // and keys other than Enter were left waiting.
      DropAnswers(hwnd());
    }
    MessageLoop loop([this](const Msg& msg) {
      const bool key = msg.message >= WM_KEYFIRST && msg.message <= WM_KEYLAST;
      // A hosted control may need a key that the dialog would take: Tab between the parts of a value.
      if (key && hwnd() && SendMessage(hwnd(), WM_FORWARDMSG, 0, reinterpret_cast<LPARAM>(&msg))) return true;
      return IsDialogMessage(hwnd(), msg);
    });
    if (!loop.Run([this] { return ended_ || !hwnd(); }) && !ended_) EndDialog(-1);
    // EndDialog has usually done this before; here it serves a window that went without it.
    FreeOwner();
  }
  Destroy();
  modal_ = false;
  UpdateScreen();
  return result_;
}

bool Dialog::Open(HWND parent) {
  if (hwnd() || !Build(parent)) return false;
  // A page is shown without being activated, which would take the focus from where the user is.
  if (template_.style & WS_VISIBLE) ShowWindow(hwnd(), template_.style & WS_CHILD ? SW_SHOWNA : SW_SHOW);
  return hwnd() != 0;
}

// The owner must be usable again before the dialog goes, or another program's window would come up.
void Dialog::FreeOwner() {
  // The field is cleared first, so a second call, or one from inside EnableWindow, finds nothing
  // left to do.
  const HWND owner = std::exchange(disabledOwner_, 0);
  if (!owner) return;
  EnableWindow(owner, true);
  if (!hwnd() && !GetActiveWindow()) SetActiveWindow(owner);
}

// Only the first call counts. The window is just hidden here and destroyed by DoModal after its
// loop, so a handler may still read its controls after this call.
void Dialog::EndDialog(int32_t result) {
  if (!modal_ || ended_) return;
  ended_ = true;
  result_ = result;
  FreeOwner();
  ShowWindow(hwnd(), SW_HIDE);
  // An empty message gives the waiting loop something to wake for, so that it looks at ended_
  // again.
  PostMessage(hwnd(), WM_NULL);
}

void Dialog::OnCommand(int id, int) {
  if (id != IDOK && id != IDCANCEL) return;
  if (modal_) {
    EndDialog(id);
  } else if (id == IDCANCEL && !(GetStyle(hwnd()) & WS_CHILD)) {
    Destroy();
  }
}

bool TakeWaitingCancel() {
  const auto* dialog = FindHandler<Dialog>(GetActiveWindow());
  const HWND button = dialog ? dialog->CancelButton() : 0;
  // Without a button that can be reached the rectangle stays empty, and only Escape counts.
  const Rect place = IsReachable(button) ? GetWindowRect(button) : Rect();
  return TakeWaiting([&](const Input& input) {
    return (input.kind == Input::kKeyDown && input.key == VK_ESCAPE) ||
           (input.kind == Input::kPress && input.key == VK_LBUTTON && place.Contains(input.point));
  });
}

void Dialog::SetDefaultButton(int id) {
  defaultId_ = id;
  MarkDefaultButton();
}

void Dialog::MarkDefaultButton() {
  const HWND focus = GetFocus();
  // A push button with the focus takes the mark, as Enter would press it. Once the focus is
  // elsewhere, the mark returns to the button of defaultId_.
  HWND wanted = focus && IsChild(hwnd(), focus) && IsPushButton(focus) ? focus : Item(defaultId_);
  if (wanted == marked_) return;
  // The marked button may have been destroyed since, so its handle is checked before it is used.
  if (IsWindow(marked_) && IsPushButton(marked_)) SendMessage(marked_, BM_SETSTYLE, BS_PUSHBUTTON, true);
  marked_ = wanted;
  if (wanted && IsPushButton(wanted)) SendMessage(wanted, BM_SETSTYLE, BS_DEFPUSHBUTTON, true);
}

LRESULT Dialog::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_INITDIALOG:
      return OnInitDialog();
    case WM_COMMAND:
      OnCommand(LowWord(wParam), HighWord(wParam));
      return 0;
    case WM_CLOSE: {
      HWND cancel = Item(IDCANCEL);
      // A disabled Cancel button forbids closing by the frame as well. A dialog without such a
      // button can still be closed.
      if (cancel && !IsWindowEnabled(cancel)) {
        MessageBeep();
      } else {
        // Sent as a command, so that an OnCommand of a derived class sees it just like a click on
        // Cancel.
        SendMessage(hwnd(), WM_COMMAND, IDCANCEL, static_cast<LPARAM>(cancel));
      }
      return 0;
    }
    case WM_SETFONT:
      return 0;
    case WM_GETFONT:
      return font_;
    case DM_GETDEFID:
      // The number goes into the low word and DC_HASDEFID into the high one; PressDefault takes
      // them apart again.
      return defaultId_ ? static_cast<LRESULT>(MakeLong(defaultId_, DC_HASDEFID)) : 0;
    case DM_SETDEFID:
      SetDefaultButton(static_cast<int>(wParam));
      return 1;
    case kFocusMoved:
      // A page leaves the mark to its top-level window; otherwise two buttons could look like the
      // default one.
      if (GetTopLevel(hwnd()) == hwnd()) MarkDefaultButton();
      return 0;
    case WM_ERASEBKGND: {
      const HDC dc = static_cast<HDC>(wParam);
      // The dialog asks itself, so a derived class can answer with a brush of its own; without one
      // the color of buttons is used.
      auto brush = static_cast<HBRUSH>(SendMessage(hwnd(), WM_CTLCOLORDLG, wParam, hwnd()));
      FillRect(dc, GetClientRect(hwnd()), brush ? brush : GetSysColorBrush(COLOR_BTNFACE));
      return 1;
    }
    default:
      return Next(message, wParam, lParam);
  }
}

}  // namespace ui
