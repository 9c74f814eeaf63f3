/*
 * Shows the name, date, comment, direction format and the two error limits of a traverse, and
 * stores what the user changes, apart from the date. Read keeps the texts it fills in as name_,
 * comment_ and error_, and Store compares the fields with them to write just the differences in
 * one step. Typing marks the page as having something unstored, while leaving a field or clicking
 * a format button commits it. After a successful Store the kept texts are brought up to date, so
 * that the next commit finds nothing new.
 */
#include "linecraft/traverse/general_page.h"

#include "common/controls/mnemonic.h"
#include "common/controls/number_edit.h"
#include "common/tool_forms/names.h"
#include "common/values/filled_text.h"
#include "common/values/number_text.h"
#include "common/values/values.h"
#include "ui/controls/controls.h"

namespace linecraft {

TraverseGeneralPage::TraverseGeneralPage(TraverseSession* session)
    : TraversePage(session, IDD_TRAVERSE_GENERAL,
                   {{IDC_TRAVERSE_NAME_LABEL, IDC_TRAVERSE_NAME},
                    {IDC_TRAVERSE_COMMENT_LABEL, IDC_TRAVERSE_COMMENT},
                    {IDC_TRAVERSE_FORMAT, IDC_TRAVERSE_BEARING},
                    {IDC_TRAVERSE_CLOSURE_LABEL, IDC_TRAVERSE_CLOSURE},
                    {IDC_TRAVERSE_ERROR_LABEL, IDC_TRAVERSE_ERROR}},
                   kLegs) {}

// Both are done here, while closure_ and this class's overrides still exist; by the time the base
// class is destroyed, messages from the window would find them gone.
TraverseGeneralPage::~TraverseGeneralPage() {
  closure_.Detach();
  Destroy();
}

bool TraverseGeneralPage::OnInitDialog() {
  // The same three steps that OnCommand takes for the plain text fields: entering sets the
  // context, typing marks the page, leaving commits.
  closure_.Attach(hwnd(), IDC_TRAVERSE_CLOSURE,
                  {.entered = [this] { SetContext(kClosure); },
                   .typed = [this] { SetTyping(true); },
                   .left = [this] { Commit(); }});
  return ToolForm::OnInitDialog();
}

void TraverseGeneralPage::ApplyReadOnly() {
  const bool readOnly = IsReadOnly();
  for (const int id : {IDC_TRAVERSE_NAME, IDC_TRAVERSE_COMMENT, IDC_TRAVERSE_ERROR})
    ui::SendMessage(Item(id), ui::EM_SETREADONLY, readOnly);
  closure_.SetReadOnly(readOnly);
  // The format is open to choice only as long as the traverse has no legs. From the first one on,
  // both buttons are disabled, even if all else can be edited.
  for (const int id : {IDC_TRAVERSE_BEARING, IDC_TRAVERSE_ANGLE_RIGHT})
    ui::EnableWindow(Item(id), !readOnly && session_->LegCount() == 0);
}

// ---- what the traverse has

void TraverseGeneralPage::Read() {
  const com::Ref<ISurveyObject>& object = session_->tool->computation;
  com::String name, comment;
  com::Variant date, closure, error;
  session_->traverse->get_Name(name.Out());
  session_->traverse->get_Comment(comment.Out());
  name_ = name.str();
  comment_ = comment.str();
  ui::LimitText(Item(IDC_TRAVERSE_NAME), common::TextLengthOf(object, voskSurveyCOGOTraverseName));
  ui::LimitText(Item(IDC_TRAVERSE_COMMENT), common::TextLengthOf(object, voskSurveyCOGOTraverseComment));
  ui::SetDlgItemText(hwnd(), IDC_TRAVERSE_NAME, name_);
  ui::SetDlgItemText(hwnd(), IDC_TRAVERSE_COMMENT, comment_);
  // A date that is missing or can't be turned into text leaves its field as it was.
  if (SUCCEEDED(session_->traverse->get_Date(date.Out())) && !common::IsMissing(date) &&
      SUCCEEDED(date.ChangeType(VT_BSTR)))
    ui::SetDlgItemText(hwnd(), IDC_TRAVERSE_DATE, date.Text());
  ui::Check(Item(IDC_TRAVERSE_BEARING), !session_->IsAngleRight());
  ui::Check(Item(IDC_TRAVERSE_ANGLE_RIGHT), session_->IsAngleRight());
  closure_.SetFormat(session_->FormatOf(voskSurveyUOMLength));
  session_->tool->units.ReadInUserUnit(object, voskSurveyCOGOTraverseMisclosureLimit, voskSurveyUOMLength,
                                       &closure);
  closure_.Fill(common::NumberIn(closure));
  session_->traverse->get_RelErrorLimit(error.Out());
  // Kept as the text shown, not as a number, since Store compares it with what stands in the
  // field. Without a limit the text is empty.
  error_ = error.vt == VT_R8 ? common::FormatLocaleNumber(error.dblVal, -1) : std::u16string();
  ui::SetDlgItemText(hwnd(), IDC_TRAVERSE_ERROR, error_);
}

void TraverseGeneralPage::Clear() {
  for (const int id : {IDC_TRAVERSE_NAME, IDC_TRAVERSE_DATE, IDC_TRAVERSE_COMMENT, IDC_TRAVERSE_ERROR})
    ui::SetDlgItemText(hwnd(), id, {});
  closure_.Fill({});
}

// ---- what the user does

bool TraverseGeneralPage::PressAccessKey(char16_t key) {
  for (const int id : {IDC_TRAVERSE_BEARING, IDC_TRAVERSE_ANGLE_RIGHT}) {
    // The key is read from each button's own caption, so it follows the translation. A disabled
    // button is passed over and the key goes on to the base class.
    if (common::GetLabelMnemonic(ui::GetWindowText(Item(id))) != key || !ui::IsWindowEnabled(Item(id)))
      continue;
    // Moving the focus first makes a text field that had it commit its own change before the click
    // brings the new format.
    ui::FocusControl(Item(id));
    ui::SendMessage(Item(id), ui::BM_CLICK);
    return true;
  }
  return TraversePage::PressAccessKey(key);
}

void TraverseGeneralPage::OnCommand(int id, int code) {
  const bool isButton = id == IDC_TRAVERSE_BEARING || id == IDC_TRAVERSE_ANGLE_RIGHT;
  const bool isText = id == IDC_TRAVERSE_NAME || id == IDC_TRAVERSE_COMMENT || id == IDC_TRAVERSE_ERROR;
  if (isButton) {
    if (code == ui::BN_SETFOCUS) SetContext(kFormat);
    if (code == ui::BN_CLICKED) Commit();
  } else if (isText) {
    if (code == ui::EN_SETFOCUS)
      SetContext(id == IDC_TRAVERSE_NAME ? kName : id == IDC_TRAVERSE_COMMENT ? kComment : kError);
    // EN_CHANGE also comes when the code itself sets a text; while busy_ is set, that doesn't
    // count as typing.
    if (code == ui::EN_CHANGE && !busy_) SetTyping(true);
    if (code == ui::EN_KILLFOCUS) Commit();
  } else {
    TraversePage::OnCommand(id, code);
  }
}

bool TraverseGeneralPage::OfferOther(std::u16string_view name, ISurveyObject* other) {
  const std::u16string title(name), question = common::FilledText(IDS_TRAVERSE_EXISTS, {name});
  // Put back before the question, so that neither answer keeps the duplicate name, and a commit
  // caused by the focus leaving the field finds the old one.
  ui::SetDlgItemText(hwnd(), IDC_TRAVERSE_NAME, name_);
  // On Yes the other traverse is opened by a posted call, since Store is still at work on this
  // one. The call gets its own copy of the title, as the view given here won't outlive Store.
  if (ui::MessageBox(hwnd(), question, os::Text(IDS_INFORMATION), ui::MB_YESNO | ui::MB_ICONINFORMATION) ==
      ui::IDYES)
    later_.Post([editor = session_->tool->editor, title, found = com::Ref(other)] {
      common::OpenObject(editor, title, found);
    });
  // Nothing was stored, not even changes in the other fields.
  return false;
}

bool TraverseGeneralPage::Store() {
  const com::Ref<ISurveyObject>& object = session_->tool->computation;  // not kept: a failure reads it again
  const std::u16string name = ui::GetDlgItemText(hwnd(), IDC_TRAVERSE_NAME),
                       comment = ui::GetDlgItemText(hwnd(), IDC_TRAVERSE_COMMENT),
                       errorText = ui::GetDlgItemText(hwnd(), IDC_TRAVERSE_ERROR);
  const bool angleRight = ui::IsChecked(Item(IDC_TRAVERSE_ANGLE_RIGHT));
  std::optional<double> closure;
  com::Variant error(errorText);
  const bool newClosure = closure_.Read(&closure);
  // ChangeType turns the text into a number in place, so error is fit for storing once this holds.
  // "abc" fails to convert and "-1" is below zero; for either, the former text returns to the
  // field while the other changes are still stored.
  const bool newError = errorText != error_ && SUCCEEDED(error.ChangeType(VT_R8)) && error.dblVal >= 0;
  if (errorText != error_ && !newError) ui::SetDlgItemText(hwnd(), IDC_TRAVERSE_ERROR, error_);
  const bool newFormat = angleRight != session_->IsAngleRight();
  // Leaving a field without a change ends here as a success, with no empty step to undo.
  if (name == name_ && comment == comment_ && !newClosure && !newError && !newFormat) return true;
  if (name != name_) {
    if (const auto other = common::FindNamesake(object, voskSurveyCOGOTraverseName, name))
      return OfferOther(name, other);
  }
  const bool stored = session_->Edit(IDS_MODIFY_TRAVERSE, [&](ISurveyEditorSketch*) -> HRESULT {
    if (name != name_) RETURN_IF_FAILED(session_->traverse->put_Name(com::String(name).get()));
    if (comment != comment_) RETURN_IF_FAILED(session_->traverse->put_Comment(com::String(comment).get()));
    if (newFormat) {
      session_->lastType =
          angleRight ? voskSurveyCOGOTraverseTypeAngleRight : voskSurveyCOGOTraverseTypeBearing;
      RETURN_IF_FAILED(session_->traverse->put_TraverseType(session_->lastType));
    }
    if (newError) RETURN_IF_FAILED(session_->traverse->put_RelErrorLimit(error));
    if (!newClosure) return S_OK;
    com::Variant limit = common::NumberOrNull(closure);
    // An emptied limit is written as null directly, as there is no number to convert from the
    // user's unit.
    if (!closure) return object->put_Value(voskSurveyCOGOTraverseMisclosureLimit, limit);
    return session_->tool->units.WriteInUserUnit(object, voskSurveyCOGOTraverseMisclosureLimit,
                                                 voskSurveyUOMLength, limit);
  });
  // The kept texts aren't touched after a failure: they may have just been read again from the
  // database.
  if (!stored) return false;
  name_ = name;
  comment_ = comment;
  error_ = newError ? errorText : error_;
  if (newClosure) closure_.Fill(closure);
  // Told last, when the traverse already has the new format and the kept texts match what is
  // stored.
  if (newFormat) session_->changed(kAngleFormat);
  return true;
}

}  // namespace linecraft
