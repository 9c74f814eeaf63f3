/*
 * Shows the name, date and comment of a computation, with a second page for its settings embedded
 * below. The outer page passes entering, leaving, access keys, Enter and Escape on to the inner
 * one, and the two take care that only one of them has a current field. Read remembers name and
 * comment as stored; Store compares with them and writes both in one edit. A name that another
 * computation has is not stored, and the user is offered to open the other one instead.
 */
#include "stationcraft/pages/general_page.h"

#include "common/tool_forms/names.h"
#include "common/values/filled_text.h"
#include "ui/controls/controls.h"

namespace stationcraft {

GeneralPage::GeneralPage(StationSession* session, SettingsPage* settings)
    : StationPage(session, IDD_GENERAL, {{IDC_NAME_LABEL, IDC_NAME}, {IDC_COMMENT_LABEL, IDC_COMMENT}},
                  kEverything),
      settings_(settings) {
  // Once the user enters the settings, no field up here is the current one. OnCommand does the
  // reverse when a field here gets the focus.
  settings_->entered = [this] { SetContext(-1); };
}

ui::HWND GeneralPage::OpenIn(ui::HWND parent) {
  // The settings' window is a child of this one, so this one must exist first. A second call finds
  // the window and just returns it.
  if (!hwnd() && StationPage::OpenIn(parent)) {
    ui::ShowWindow(settings_->OpenIn(hwnd()), ui::SW_SHOWNA);
    LayOut();
  }
  return hwnd();
}

ui::Size GeneralPage::LeastSize() const {
  const ui::Size own = StationPage::LeastSize(), below = settings_->LeastSize();
  return {std::max(own.cx, below.cx), own.cy + below.cy};
}

void GeneralPage::LayOut() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  // The settings begin below the least height of this page's own part and take the rest of the
  // client area.
  ui::MoveWindow(settings_->hwnd(), {0, StationPage::LeastSize().cy, client.right, client.bottom});
}

ui::LRESULT GeneralPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::LRESULT result = StationPage::OnMessage(message, wParam, lParam);
  if (message == ui::WM_SIZE) LayOut();
  return result;
}

void GeneralPage::Enter() {
  StationPage::Enter();
  settings_->Enter();
}
// The settings are asked to let go only after name and comment are stored. If either page refuses,
// the user stays.
bool GeneralPage::Leave() { return Commit() && settings_->Leave(); }
bool GeneralPage::FocusContext() { return settings_->FocusContext() || StationPage::FocusContext(); }
bool GeneralPage::PressAccessKey(char16_t key) {
  // If both pages have the same access key, the upper one gets it.
  return StationPage::PressAccessKey(key) || settings_->PressAccessKey(key);
}

void GeneralPage::ApplyReadOnly() {
  for (const int id : {IDC_NAME, IDC_COMMENT})
    ui::SendMessage(Item(id), ui::EM_SETREADONLY, session_->readOnly);
}

// ---- what the computation has

void GeneralPage::Read() {
  const com::Ref<ISurveyObject> computation = session_->computation();
  com::Variant date;
  name_ = TextIn(computation, voskSurveyTacheometryName);
  comment_ = TextIn(computation, voskSurveyTacheometryComment);
  // Takes the limit from the computation's own field, so that no more can be typed than it holds.
  ui::LimitText(Item(IDC_NAME), common::TextLengthOf(computation, voskSurveyTacheometryName));
  ui::LimitText(Item(IDC_COMMENT), common::TextLengthOf(computation, voskSurveyTacheometryComment));
  ui::SetDlgItemText(hwnd(), IDC_NAME, name_);
  ui::SetDlgItemText(hwnd(), IDC_COMMENT, comment_);
  if (SUCCEEDED(computation->get_Value(voskSurveyTacheometryDate, date.Out())) &&
      SUCCEEDED(date.ChangeType(VT_BSTR)))
    ui::SetDlgItemText(hwnd(), IDC_DATE, date.Text());
}

void GeneralPage::Clear() {
  for (const int id : {IDC_NAME, IDC_DATE, IDC_COMMENT}) ui::SetDlgItemText(hwnd(), id, {});
}

// ---- what the user does

void GeneralPage::OnCommand(int id, int code) {
  // Enter and Escape arrive at the outer dialog, while the field being typed in may belong to the
  // settings, so those are told too.
  if (id == ui::IDOK || id == ui::IDCANCEL)
    ui::SendMessage(settings_->hwnd(), ui::WM_COMMAND, static_cast<ui::WPARAM>(id));
  if (id != IDC_NAME && id != IDC_COMMENT) return StationPage::OnCommand(id, code);
  if (code == ui::EN_SETFOCUS) {
    // The numbers are the places of the two fields in the constructor's list.
    SetContext(id == IDC_NAME ? 0 : 1);
    settings_->ResetContext();
  }
  if (code == ui::EN_CHANGE && !busy_) Typing(kSettings);
  if (code == ui::EN_KILLFOCUS) Commit();
}

bool GeneralPage::OfferOther(std::u16string_view name, ISurveyObject* other) {
  const std::u16string question = common::FilledText(IDS_COMPUTATION_EXISTS, {name});
  // The stored name goes back before the question is asked. The message box takes the focus, and a
  // Commit set off by that must not find the same namesake again.
  ui::SetDlgItemText(hwnd(), IDC_NAME, name_);
  Committed();
  if (Tell(question, ui::MB_YESNO | ui::MB_ICONINFORMATION) != ui::IDYES) return false;
  common::OpenObject(session_->editor, name, other);
  // False for either answer, because the typed name wasn't stored.
  return false;
}

void GeneralPage::Committed() {
  // Typing isn't over for this page while a value in the settings is still waiting, such as a
  // number that can't be read.
  if (!settings_->waits()) StationPage::Committed();
}

bool GeneralPage::Store() {
  const std::u16string name = ui::GetDlgItemText(hwnd(), IDC_NAME),
                       comment = ui::GetDlgItemText(hwnd(), IDC_COMMENT);
  if (name == name_ && comment == comment_) return true;
  // A changed comment alone needs no search for a namesake.
  if (name != name_) {
    if (const auto other = common::FindNamesake(session_->computation(), voskSurveyTacheometryName, name))
      return OfferOther(name, other);
  }
  const com::Ref<ISurveyObject> computation = session_->computation();
  // Name and comment go into one edit, and the first one that fails ends it before the computation
  // is stored.
  const bool stored = session_->Edit(IDS_MODIFY_COMPUTATION, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(computation->put_Value(voskSurveyTacheometryName, com::Variant(name)));
    RETURN_IF_FAILED(computation->put_Value(voskSurveyTacheometryComment, com::Variant(comment)));
    return sketch->StoreObject(computation);
  });
  if (!stored) return false;
  // Remembered only after the edit succeeded; otherwise the next Store would take the typed text
  // for stored.
  name_ = name;
  comment_ = comment;
  return true;
}

}  // namespace stationcraft
