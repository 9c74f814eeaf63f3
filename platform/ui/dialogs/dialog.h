// Dialogs: windows made from a template of the resources, with a dialog manager for the keyboard.
//
//   class NameDialog : public ui::Dialog {
//    public:
//     NameDialog() : Dialog(IDD_NAME) {}
//     std::u16string name;
//    private:
//     bool OnInitDialog() override { ui::SetDlgItemText(hwnd(), IDC_NAME, name); return true; }
//     void OnCommand(int id, int code) override {
//       if (id == ui::IDOK) name = ui::GetDlgItemText(hwnd(), IDC_NAME);
//       Dialog::OnCommand(id, code);
//     }
//   };
//   if (NameDialog dialog; dialog.DoModal(owner) == ui::IDOK) ...
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "ui/dialogs/dialog_template.h"
#include "ui/windows/window.h"

namespace ui {

class UI_EXPORT Dialog : public Window {
 public:
  // The number of a template in the calling library's resources.
  explicit Dialog(int id, const os::Resources& resources = os::ModuleResources());
  explicit Dialog(DialogTemplate dialog, const os::Resources& resources = os::ModuleResources());
  ~Dialog() override;

  // Runs until EndDialog and returns its result. Without an owner the active window is it. -1 when the dialog
  // can't be made: its template is missing, or a control of it; the user and the error output are told which.
  // Also -1 when nobody could answer it, since the program has neither a presenter nor a test driver.
  int32_t DoModal(HWND owner);
  // Modeless, or a page inside `parent` (WS_CHILD). Shown at once with WS_VISIBLE.
  bool Open(HWND parent);
  void EndDialog(int32_t result);

  const DialogTemplate& description() const { return template_; }
  const DialogUnits& units() const { return units_; }
  HFONT font() const { return font_; }
  HWND Item(int id) const { return GetDlgItem(hwnd(), id); }

  // The button that Enter presses while no other button has the focus; 0: none.
  void SetDefaultButton(int id);
  // The one that does what Escape does, where it isn't IDCANCEL.
  void SetCancelButton(int id) { cancelId_ = id; }
  HWND CancelButton() const { return Item(cancelId_); }

 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
  // All controls exist, nothing is shown yet. True: the first control gets the focus; false: it was set here.
  virtual bool OnInitDialog() { return true; }
  // A control's notice; Enter and Escape arrive as IDOK and IDCANCEL. By itself these two end the dialog.
  virtual void OnCommand(int id, int code);

 private:
  bool Build(HWND parent);
  bool BuildControl(const DialogItem& item);
  Rect FirstPlace(HWND parent) const;
  void MarkDefaultButton();
  void FreeOwner();
  void Report(std::u16string_view fault);

  int id_ = 0;
  bool found_ = true;
  DialogTemplate template_;
  const os::Resources* resources_;
  DialogUnits units_;
  HFONT font_ = 0;
  std::vector<HICON> icons_;
  std::vector<HBITMAP> bitmaps_;
  int defaultId_ = 0, cancelId_ = IDCANCEL;
  HWND marked_ = 0;  // the button that is drawn as the default one
  HWND disabledOwner_ = 0;
  bool modal_ = false;
  bool ended_ = false;
  int32_t result_ = 0;
  std::u16string fault_;
};

// ---- the dialog manager

// Does what a key means in a dialog: Tab, arrows in groups, access keys, Enter, Escape. True: done, it must
// not be dispatched. Modal dialogs do this themselves; modeless ones through their host's loop.
UI_EXPORT bool IsDialogMessage(HWND dialog, const Msg& msg);
// The next control that Tab stops at, in the order of the template and through pages inside; 0: there is
// none.
UI_EXPORT HWND GetNextDlgTabItem(HWND dialog, HWND from, bool backwards = false);
UI_EXPORT HWND GetNextDlgGroupItem(HWND from, bool backwards = false);
// Moves the focus as Tab does: the text of a field gets selected.
UI_EXPORT void FocusControl(HWND control);
// Whether something typed in the window waits to be stored. Lists, pages and forms answer EM_CANUNDO then.
// Forms do so for hidden pages, too, and turn to such a one on EM_SCROLLCARET.
UI_EXPORT bool HoldsTyped(HWND window);
// The innermost one with something to take back; 0: none. On EM_KEEPSTYPED it answers for what stays there
// without waiting to be stored, such as a name that nobody has yet, or the first of two clicks.
UI_EXPORT HWND FindTyped(HWND window);
UI_EXPORT bool UndoTyped(HWND from);     // by it or one around it: a field in a list leaves that to the list
UI_EXPORT void FocusTyped(HWND window);  // leads there; on a page that waits as a whole, its field stays
// Lists in the window let go of what they have refused, which keeps the forms around them from storing the
// rest. Forms and pages keep theirs. False: there was nothing.
UI_EXPORT bool GiveUpRefused(HWND window);

// For long work: takes a waiting Escape out, or a click on the active dialog's cancel button, so that it
// reaches no window; false when there is none.
UI_EXPORT bool TakeWaitingCancel();

// ---- message boxes

// IDOK, IDYES, ... Without an owner the active window is it. 0 when there is no screen; the text goes to the
// error output then.
UI_EXPORT int32_t MessageBox(HWND owner, std::u16string_view text, std::u16string_view title,
                             uint32_t flags = MB_OK);

// ---- help: requests are handed to whoever shows help, and kept for tests

struct HelpRequest {
  HWND window = 0;
  std::u16string file;
  uint32_t command = 0;  // HELP_...
  uint32_t contextId = 0;
  std::vector<std::pair<int32_t, uint32_t>> ids;  // control and context, of the HELP_WM_HELP kind
};
UI_EXPORT void WinHelp(HelpRequest request);
UI_EXPORT void SetHelpViewer(std::function<void(const HelpRequest&)> viewer);
UI_EXPORT const std::vector<HelpRequest>& HelpRequests();

}  // namespace ui
