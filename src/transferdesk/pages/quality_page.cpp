/*
 * Edits one accuracy in two forms, as two deviations or as seven terms, with quality_ behind both.
 * A field that loses the focus is written to quality_, and the other form is then read back from
 * there: TakeDeviation goes on to ShowTerm, TakeTerm to ShowDeviations. While the page itself
 * fills fields, filling_ is raised so that this doesn't count as typing. Apply hands quality_ and
 * the prefix separator to the definition.
 */
#include "transferdesk/pages/quality_page.h"

#include "com/module.h"
#include "common/controls/unit_field.h"
#include "common/raised.h"
#include "common/values/number_text.h"
#include "common/values/units.h"
#include "os/numbers.h"
#include "ui/dialogs/hosted_control.h"

namespace transferdesk {
namespace {

// Ties a field to the setter and getter of its term. The position of a row in the table is also
// its index in written_, and the loops run up to kTerms, so a new row needs a larger kTerms as
// well.
struct Term {
  int control;
  HRESULT (IStdDevSurveyCoordinate::*put)(VARIANT);
  HRESULT (IStdDevSurveyCoordinate::*get)(VARIANT*);
  int decimals = 6;
  bool exponent = true;
  bool mayBeNegative = false;
};
// Only the three mixed cofactors may be negative, as covariances can be; M0 and the cofactors of a
// single axis can't.
constexpr Term kAllTerms[] = {
    {IDC_M0, &IStdDevSurveyCoordinate::put_M0, &IStdDevSurveyCoordinate::get_M0, 3, false},
    {IDC_QXX, &IStdDevSurveyCoordinate::put_Qxx, &IStdDevSurveyCoordinate::get_Qxx},
    {IDC_QXY, &IStdDevSurveyCoordinate::put_Qxy, &IStdDevSurveyCoordinate::get_Qxy, 6, true, true},
    {IDC_QXZ, &IStdDevSurveyCoordinate::put_Qxz, &IStdDevSurveyCoordinate::get_Qxz, 6, true, true},
    {IDC_QYY, &IStdDevSurveyCoordinate::put_Qyy, &IStdDevSurveyCoordinate::get_Qyy},
    {IDC_QYZ, &IStdDevSurveyCoordinate::put_Qyz, &IStdDevSurveyCoordinate::get_Qyz, 6, true, true},
    {IDC_QZZ, &IStdDevSurveyCoordinate::put_Qzz, &IStdDevSurveyCoordinate::get_Qzz},
};

std::optional<double> ParseNumber(const std::u16string& text) {
  const auto plain = os::ParseNumber(text);  // files and programs write a point everywhere
  return plain ? plain : common::ReadMeasure(text);
}

}  // namespace

void QualityPage::Open() {
  com::Ref<IUOMFormat> format;
  com::String separator;
  // The host's length format is preferred, with the default as a substitute. Its unit is kept in
  // unit_ because the controls show values in that unit while quality_ is given metres.
  if (const auto formats = FirstObject<IUOMSupport>()) formats->GetFormat(voskSurveyUOMLength, format.Out());
  if (!format) common::GetDefaultUnitFormat(voskSurveyUOMLength, &format);
  if (format) format->get_Unitbase(unit_.Out());
  position_ = ui::GetDlgControl<IUOMControl>(hwnd(), IDC_POSITION_DEVIATION);
  height_ = ui::GetDlgControl<IUOMControl>(hwnd(), IDC_HEIGHT_DEVIATION);
  // A definition without a quality gets a fresh object to edit, which it receives only in Apply.
  if (FAILED(definition()->get_PointQuality(quality_.Out())))
    com::CreateObject(CLSID_SurveyCoordinate, &quality_);
  if (!format || !position_ || !height_ || !quality_) return;
  for (const auto& control : {position_, height_}) {
    control->putref_Format(format);
    control->put_BorderStyle(bsFlat);  // as an edit field has it
    control->SetLimits(com::Variant(0.0), com::Variant());
  }
  ui::Check(Item(IDC_BASIC));
  EnableForm();
  definition()->get_PrefixSeparator(separator.Out());
  ui::SetDlgItemText(hwnd(), IDC_SEPARATOR, separator);
  // Listening starts after the controls are set up, so nothing done to them above reaches the
  // handler.
  Listen(position_, &positionEvents_, false);
  Listen(height_, &heightEvents_, true);
  SetDirty(false);
}

void QualityPage::Listen(IUOMControl* control, com::Listener* events, bool height) {
  // The handler holds this page and a plain pointer to the control, so it must be disconnected
  // before either goes away; OnMessage does that on WM_DESTROY.
  events->Connect(control, [this, control, height](int32_t event, const com::Arguments&, VARIANT*) {
    if (event == DISPID_IUOMControlEvents_ValueChanged && !filling_) SetDirty(true);
    if (event == DISPID_IUOMControlEvents_KillFocus) TakeDeviation(control, height);
  });
}

void QualityPage::EnableForm() {
  // One form takes input at a time. The other stays visible and shows the result.
  const bool basic = ui::IsChecked(Item(IDC_BASIC));
  for (const auto& control : {position_, height_}) control->put_Enabled(basic ? VARIANT_TRUE : VARIANT_FALSE);
  for (const Term& term : kAllTerms) ui::EnableWindow(Item(term.control), !basic);
}

void QualityPage::TakeDeviation(IUOMControl* control, bool height) {
  com::Variant deviation;  // missing: the field is empty
  if (FAILED(control->get_Value(deviation.Out()))) return;
  // Only a number is converted: with millimetres as the unit, 5 becomes 0.005. An empty field is
  // passed on as a missing value. If the conversion fails, quality_ keeps what it had.
  if (deviation.vt == VT_R8) {
    double metres = 0;
    if (FAILED(common::ConvertUnits(unit_, nullptr, deviation.dblVal, &metres))) return;
    deviation = com::Variant(metres);
  }
  height ? quality_->put_StdDevHeight(deviation) : quality_->put_StdDevPosition(deviation);
  for (std::size_t term = 0; term < kTerms; ++term) ShowTerm(term);
}

void QualityPage::ShowTerm(std::size_t term) {
  const auto& [control, put, get, decimals, exponent, mayBeNegative] = kAllTerms[term];
  com::Variant value;
  if (FAILED((quality_.get()->*get)(value.Out()))) return;
  // An edit field sends EN_CHANGE while its text is being set, so the flag has to be up before the
  // text is written. It falls when this object goes out of scope.
  const common::Raised filling(&filling_);
  written_[term] =
      value.vt == VT_R8 ? common::FormatLocaleNumber(value.dblVal, decimals, exponent) : std::u16string();
  ui::SetDlgItemText(hwnd(), control, written_[term]);
}

// A text that nobody has touched stands for more digits than it shows. One that was emptied comes back: its
// value would be imported all the same.
void QualityPage::TakeTerm(std::size_t term) {
  const ui::HWND edit = Item(kAllTerms[term].control);
  const std::u16string text = ui::GetWindowText(edit);
  // With six decimals, 1.23456789E-3 appears as about 1.234568E-3. Reading that back would change
  // the value merely because the focus passed through the field.
  if (text == written_[term]) return;
  if (text.empty()) {
    // After a refusal the field is empty because the page emptied it. It stays so, and refused_
    // stays set, until something is typed or MayGoOn reports it.
    if (refused_ != kAllTerms[term].control) ShowTerm(term);
    return;
  }
  const auto value = ParseNumber(text);
  if (!value || (*value < 0 && !kAllTerms[term].mayBeNegative)) {
    // Emptying the field sends EN_CHANGE, and OnCommand then clears refused_ if it names this
    // field. That is why refused_ is set afterwards; the other way round, a second refusal in the
    // same field would be lost.
    ui::SetWindowText(edit, u"");
    refused_ = kAllTerms[term].control;
    return ui::SelectAllText(edit);
  }
  const auto put = kAllTerms[term].put;
  (quality_.get()->*put)(com::Variant(*value));
  // Showing the term again also renews written_, so the same text isn't taken a second time.
  ShowTerm(term);
  ShowDeviations();
}

void QualityPage::ShowDeviations() {
  const common::Raised filling(&filling_);
  const auto show = [&](IUOMControl* control, HRESULT (IStdDevSurveyCoordinate::*get)(VARIANT*)) {
    com::Variant value;
    double shown = 0;
    // A value that is no number, or can't be converted, leaves the control as it was. The null
    // unit stands for metres, the reverse of TakeDeviation.
    if (SUCCEEDED((quality_.get()->*get)(value.Out())) && value.vt == VT_R8 &&
        SUCCEEDED(common::ConvertUnits(nullptr, unit_, value.dblVal, &shown))) {
      control->put_Value(com::Variant(shown));
    }
  };
  show(position_, &IStdDevSurveyCoordinate::get_StdDevPosition);
  show(height_, &IStdDevSurveyCoordinate::get_StdDevHeight);
}

void QualityPage::OnCommand(int id, int code) {
  if (!position_ || !height_ || !quality_) return;
  if ((id == IDC_BASIC || id == IDC_ADVANCED) && code == ui::BN_CLICKED) {
    // Their fields stand between them, so they are no group that switches by itself.
    for (const int form : {IDC_BASIC, IDC_ADVANCED}) ui::Check(Item(form), form == id);
    return EnableForm();
  }
  if (code == ui::EN_CHANGE && !filling_) {
    // Typing in the refused field lifts the refusal; typing in another one doesn't.
    if (id == refused_) refused_ = 0;
    SetDirty(true);
  }
  for (std::size_t term = 0; term < kTerms; ++term) {
    if (id == kAllTerms[term].control && code == ui::EN_KILLFOCUS) TakeTerm(term);
  }
}

ui::LRESULT QualityPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // The listeners go first, while their controls still exist. Once the references are null,
  // OnCommand ignores notifications that arrive while the window is being destroyed.
  if (message == ui::WM_DESTROY) {
    positionEvents_.Disconnect();
    heightEvents_.Disconnect();
    position_.Reset();
    height_.Reset();
  }
  if (message == ui::WM_CONTEXTMENU && static_cast<ui::HWND>(wParam) != hwnd()) {
    ui::OpenControlHelp(hwnd(), static_cast<ui::HWND>(wParam), os::Text(IDS_HELP_FILE));
    return 0;
  }
  return ExchangePage::OnMessage(message, wParam, lParam);
}

// What was typed last is refused in red; going on would import without it.
bool QualityPage::MayGoOn() {
  if (!ui::IsChecked(Item(IDC_BASIC))) {
    // The field that has the focus may not have been taken yet, so all of them are gone through
    // once more.
    for (std::size_t term = 0; quality_ && term < kTerms; ++term) TakeTerm(term);
    // Cleared along with the report. If the user leaves the field empty and tries again, TakeTerm
    // finds no refusal, brings the old value back and the page can be left.
    const int refused = std::exchange(refused_, 0);
    if (!refused) return true;
    Warn(IDS_NO_DEVIATION);
    ui::FocusControl(Item(refused));
    return false;
  }
  for (const auto& control : {position_, height_}) {
    com::String text;
    com::Variant value;
    // An empty field is allowed. Only a text that yields no number holds the user back.
    if (!control || FAILED(control->get_Text(text.Out())) || text.empty()) continue;
    if (SUCCEEDED(control->get_Value(value.Out())) && value.vt == VT_R8) continue;
    int32_t window = 0;
    Warn(IDS_NO_DEVIATION);
    if (SUCCEEDED(control->get_Window(&window))) ui::FocusControl(static_cast<ui::HWND>(window));
    return false;
  }
  return true;
}

HRESULT QualityPage::Apply() {
  if (definition() && hwnd()) {
    definition()->put_PrefixSeparator(com::String(ui::GetDlgItemText(hwnd(), IDC_SEPARATOR)).get());
    // An object created in Open is unknown to the definition until this call.
    if (quality_) definition()->putref_PointQuality(quality_);
  }
  SetDirty(false);
  return S_OK;
}

}  // namespace transferdesk
