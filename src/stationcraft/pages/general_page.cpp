#include "stationcraft/pages/general_page.h"

#include "com/module.h"
#include "common/filled_text.h"
#include "common/survey_objects.h"
#include "common/survey_search.h"
#include "ui/controls/controls.h"

namespace stationcraft {

namespace {

// 0: the class doesn't tell.
int LengthOf(ISurveyObject* computation, const char16_t* field) {
  com::Ref<ISurveyClass> its;
  com::Ref<IHostFields> fields;
  com::Ref<IHostField> found;
  int32_t index = -1, length = 0;
  if (FAILED(computation->get_SurveyClass(its.Out()))) return 0;
  const auto schema = its.As<ISchema>();
  if (!schema || FAILED(schema->FindField(com::String(field).get(), &index)) ||
      FAILED(schema->get_Fields(fields.Out())) || FAILED(fields->get_Field(index, found.Out())))
    return 0;
  found->get_Length(&length);
  return length;
}

}  // namespace

GeneralPage::GeneralPage(StationSession* session, StationPage* settings)
    : StationPage(session, IDD_GENERAL, {{IDC_NAME_LABEL, IDC_NAME}, {IDC_COMMENT_LABEL, IDC_COMMENT}},
                  kEverything),
      settings_(settings) {}

ui::HWND GeneralPage::OpenIn(ui::HWND parent) {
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
bool GeneralPage::Leave() { return Commit() && settings_->Leave(); }
bool GeneralPage::PressAccessKey(char16_t key) {
  return StationPage::PressAccessKey(key) || settings_->PressAccessKey(key);
}

void GeneralPage::ApplyReadOnly() {
  for (const int id : {IDC_NAME, IDC_COMMENT})
    ui::SendMessage(Item(id), ui::EM_SETREADONLY, session_->readOnly);
}

// ---- what the computation has

void GeneralPage::Read() {
  const Raised filling(&filling_);
  const com::Ref<ISurveyObject> computation = session_->computation();
  com::Variant date;
  name_ = TextIn(computation, voskSurveyTacheometryName);
  comment_ = TextIn(computation, voskSurveyTacheometryComment);
  ui::LimitText(Item(IDC_NAME), LengthOf(computation, u"Name"));
  ui::LimitText(Item(IDC_COMMENT), LengthOf(computation, u"Remarks"));
  ui::SetDlgItemText(hwnd(), IDC_NAME, name_);
  ui::SetDlgItemText(hwnd(), IDC_COMMENT, comment_);
  if (SUCCEEDED(computation->get_Value(voskSurveyTacheometryDate, date.Out())) &&
      SUCCEEDED(date.ChangeType(VT_BSTR)))
    ui::SetDlgItemText(hwnd(), IDC_DATE, date.Text());
}

void GeneralPage::Clear() {
  const Raised filling(&filling_);
  for (const int id : {IDC_NAME, IDC_DATE, IDC_COMMENT}) ui::SetDlgItemText(hwnd(), id, {});
}

// ---- what the user does

void GeneralPage::OnCommand(int id, int code) {
  if (id != IDC_NAME && id != IDC_COMMENT) return StationPage::OnCommand(id, code);
  if (code == ui::EN_SETFOCUS) SetContext(id == IDC_NAME ? 0 : 1);
  if (code == ui::EN_CHANGE && !filling_) Typed(kSettings);
  if (code == ui::EN_KILLFOCUS) Commit();
}

com::Ref<ISurveyObject> GeneralPage::FindOther(std::u16string_view name) const {
  com::Ref<ISurveyClass> its;
  com::Ref<ISurveyObject> other;
  const com::Ref<ISurveyObject> computation = session_->computation();
  if (name.empty() || FAILED(computation->get_SurveyClass(its.Out()))) return nullptr;
  common::FindSurveyObjectByFieldValue(its, u"Name", name, &other);
  return common::IsSameSurveyObject(other, computation) ? nullptr : other;
}

// Two of one name can't be told apart in lists.
bool GeneralPage::OfferOther(std::u16string_view name, ISurveyObject* other) {
  com::Ref<ISingleObjectResultSetDef> definition;
  const std::u16string question = common::FilledText(IDS_COMPUTATION_EXISTS, {name});
  {
    const Raised filling(&filling_);
    ui::SetDlgItemText(hwnd(), IDC_NAME, name_);
  }
  if (Tell(question, ui::MB_YESNO | ui::MB_ICONINFORMATION) != ui::IDYES) return false;
  if (FAILED(com::CreateObject(CLSID_SingleObjectResultSetDef, &definition))) return false;
  definition->SetObject(com::String(name).get(), other);
  session_->editor->NewResultSet(com::String(name).get(), definition, voskSurveyRSViewDetail, nullptr);
  return false;
}

bool GeneralPage::Store() {
  if (storing_) return true;  // a box has taken the focus
  const Raised storing(&storing_);
  const std::u16string name = ui::GetDlgItemText(hwnd(), IDC_NAME),
                       comment = ui::GetDlgItemText(hwnd(), IDC_COMMENT);
  if (name == name_ && comment == comment_) return true;
  if (name != name_) {
    if (const auto other = FindOther(name)) return OfferOther(name, other);
  }
  const com::Ref<ISurveyObject> computation = session_->computation();
  const bool stored = session_->Edit(IDS_MODIFY_COMPUTATION, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    RETURN_IF_FAILED(computation->put_Value(voskSurveyTacheometryName, com::Variant(name)));
    RETURN_IF_FAILED(computation->put_Value(voskSurveyTacheometryComment, com::Variant(comment)));
    return sketch->StoreObject(computation);
  });
  if (!stored) return false;
  name_ = name;
  comment_ = comment;
  return true;
}

}  // namespace stationcraft
