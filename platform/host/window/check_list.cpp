#include "host/window/check_list.h"

#include "host/resource_ids.h"
#include "os/locale.h"
#include "ui/controls/list_view.h"
#include "ui/dialogs/dialog.h"

namespace host {

namespace {

class CheckListDialog final : public ui::Dialog {
 public:
  explicit CheckListDialog(CheckList* list) : Dialog(kCheckListDialog), list_(*list) {}
  ~CheckListDialog() override { Destroy(); }

 private:
  bool OnInitDialog() override {
    ui::SetWindowText(hwnd(), list_.title);
    view_ = ui::FindHandler<ui::ListView>(Item(kCheckListRows));
    view_->SetExtendedStyle(ui::LVS_EX_CHECKBOXES | ui::LVS_EX_FULLROWSELECT);
    view_->InsertColumn(0, u"", ui::GetClientRect(view_->hwnd()).Width());
    for (const CheckList::Row& row : list_.rows) view_->Check(view_->InsertRow(-1, row.text), row.checked);
    ui::SetDlgItemText(hwnd(), kCheckListLabel, list_.numberLabel);
    if (list_.number)
      ui::SetDlgItemText(hwnd(), kCheckListNumber, os::UserLocale().FormatNumber(*list_.number));
    ui::ShowWindow(Item(kCheckListNumber), list_.number ? ui::SW_SHOW : ui::SW_HIDE);
    return true;
  }

  void OnCommand(int id, int code) override {
    if (id == ui::IDOK) {
      if (list_.number) {
        const auto number = os::UserLocale().ParseNumber(ui::GetDlgItemText(hwnd(), kCheckListNumber));
        if (!number || *number < 0) {
          ui::MessageBox(hwnd(), os::Text(kTextNoNumber), list_.title, ui::MB_OK | ui::MB_ICONWARNING);
          return ui::FocusControl(Item(kCheckListNumber));
        }
        list_.number = *number;
      }
      for (std::size_t i = 0; i < list_.rows.size(); ++i)
        list_.rows[i].checked = view_->IsChecked(static_cast<int>(i));
    }
    Dialog::OnCommand(id, code);
  }

  CheckList& list_;
  ui::ListView* view_ = nullptr;
};

}  // namespace

bool EditCheckList(ui::HWND owner, CheckList* list) {
  return CheckListDialog(list).DoModal(owner) == ui::IDOK;
}

}  // namespace host
