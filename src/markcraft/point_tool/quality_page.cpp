/*
 * Shows and stores the accuracies of the active point's coordinate, either as two deviations or as
 * the numbers in kNumbers; basic_ tells which group is open. Show fills the fields, typing marks
 * them, and leaving one calls Commit, which passes the open group to StoreDeviations or
 * StoreNumbers. Both store through PointSession::Store and then show the page again. Programmatic
 * filling raises filling_ so that it isn't mistaken for typing.
 */
#include "markcraft/point_tool/quality_page.h"

#include <limits>

#include "common/values/values.h"
#include "ui/controls/controls.h"

namespace markcraft {

namespace {

using Coordinate = IStdDevSurveyCoordinate;

// Ties a field of the dialog to a property of the coordinate. `step` is the text that names the
// undo step.
struct Number {
  int label, control, step;
  HRESULT (Coordinate::*get)(VARIANT*);
  HRESULT (Coordinate::*put)(VARIANT);
  bool mayBeNegative = false;
};
// The row number is also the index into numbers_, typed_ and the values in StoreNumbers, so a new
// row needs these arrays to grow. The rows that may be negative are the mixed terms, as in a
// covariance matrix.
const Number kNumbers[] = {
    {IDC_M0_LABEL, IDC_M0, IDS_STORE_M0, &Coordinate::get_M0, &Coordinate::put_M0},
    {IDC_QXX_LABEL, IDC_QXX, IDS_STORE_QXX, &Coordinate::get_Qxx, &Coordinate::put_Qxx},
    {IDC_QXY_LABEL, IDC_QXY, IDS_STORE_QXY, &Coordinate::get_Qxy, &Coordinate::put_Qxy, true},
    {IDC_QXZ_LABEL, IDC_QXZ, IDS_STORE_QXZ, &Coordinate::get_Qxz, &Coordinate::put_Qxz, true},
    {IDC_QYY_LABEL, IDC_QYY, IDS_STORE_QYY, &Coordinate::get_Qyy, &Coordinate::put_Qyy},
    {IDC_QYZ_LABEL, IDC_QYZ, IDS_STORE_QYZ, &Coordinate::get_Qyz, &Coordinate::put_Qyz, true},
    {IDC_QZZ_LABEL, IDC_QZZ, IDS_STORE_QZZ, &Coordinate::get_Qzz, &Coordinate::put_Qzz},
};
// Index 0 is the position and 1 the height, here as in deviations_ and Convert.
constexpr int kDeviations[] = {IDC_DEVIATION, IDC_HEIGHT_DEVIATION};
// The two buttons and the two deviations come first in Fields(), so row 2 of kNumbers is field 6.
constexpr int kFirstNumber = 4;  // among the fields of the form

std::optional<double> GetNumber(Coordinate* coordinate, const Number& number) {
  com::Variant value;
  (coordinate->*number.get)(value.Out());
  return NumberIn(value);
}

HRESULT PutNumber(Coordinate* coordinate, const Number& number, double value) {
  return (coordinate->*number.put)(com::Variant(value));
}

std::vector<common::ToolForm::Field> Fields() {
  std::vector<common::ToolForm::Field> fields = {{IDC_BASIC, IDC_BASIC},
                                                 {IDC_ADVANCED, IDC_ADVANCED},
                                                 {IDC_DEVIATION_LABEL, IDC_DEVIATION},
                                                 {IDC_HEIGHT_DEVIATION_LABEL, IDC_HEIGHT_DEVIATION}};
  for (const Number& number : kNumbers) fields.push_back({number.label, number.control});
  return fields;
}

}  // namespace

QualityPage::QualityPage(PointSession* session) : PointPage(session, IDD_POINT_QUALITY, Fields()) {}

QualityPage::~QualityPage() {
  // The boxes go first, because their callbacks hold `this` and `left` would call Commit while the
  // window is being destroyed.
  for (common::UnitBox& box : deviations_) box.Detach();
  Destroy();
}

bool QualityPage::OnInitDialog() {
  for (int i = 0; i < 2; ++i) {
    deviations_[i].Attach(hwnd(), kDeviations[i],
                          {.entered = [this, i] { SetContext(2 + i); },
                           .typed = [this] { Typed(); },
                           .left = [this] { Commit(); }});
  }
  for (std::size_t i = 0; i < numbers_.size(); ++i)
    numbers_[i] = common::NumberEdit(Item(kNumbers[i].control));
  return ToolForm::OnInitDialog();
}

// Accuracies are in the unit of the position, those of longitudes and latitudes in metres.
std::optional<double> QualityPage::Convert(std::size_t box, std::optional<double> value, bool toPoint) const {
  if (!value) return value;
  const ActivePoint& point = session_->point;
  // An angular unit can't measure a length, so position deviations of such points are converted
  // with no unit given. Heights have a unit of their own in either case. `toPoint` is true for
  // storing and false for showing.
  const bool angular = point.planarKind() == voskSurveyUOMGCSCoordinate;
  com::Variant number(*value);
  session_->units.ConvertToUIUnit(box == 1  ? point.heightUnit()
                                  : angular ? nullptr
                                            : point.planarUnit(),
                                  voskSurveyUOMLength, &number, toPoint);
  return NumberIn(number);
}

// ---- showing

void QualityPage::UnitsChanged() {
  for (common::UnitBox& box : deviations_) box.SetFormat(session_->FormatOf(voskSurveyUOMLength));
}

void QualityPage::Clear() {
  if (!hwnd()) return;
  // Changing the text of an edit field sends EN_CHANGE at once, which OnCommand ignores while this
  // is raised.
  const common::Raised filling(&filling_);
  for (common::UnitBox& box : deviations_) box.Fill({});
  for (common::NumberEdit& number : numbers_) number.Show(std::numeric_limits<double>::quiet_NaN());
  typed_ = {};
  slip_ = false;
  SetTyping(false);
}

void QualityPage::Show() {
  if (!hwnd() || !session_->point) return;
  // Also forgets typed_, slip_ and the typing state. Its guard ends with the call, so filling_ is
  // raised again below.
  Clear();
  const common::Raised filling(&filling_);
  ISurveyCoordinate* const coordinate = session_->point.edited();
  com::Variant position, height;
  coordinate->get_StdDevPosition(position.Out());
  coordinate->get_StdDevHeight(height.Out());
  const com::Ref<IUOMFormat> format = session_->FormatOf(voskSurveyUOMLength);
  deviations_[0].Fill(Convert(0, NumberIn(position), false), format);
  deviations_[1].Fill(Convert(1, NumberIn(height), false), format);
  for (std::size_t i = 0; i < numbers_.size(); ++i) {
    const auto value = GetNumber(coordinate, kNumbers[i]);
    numbers_[i].Show(value.value_or(std::numeric_limits<double>::quiet_NaN()), i == 0 ? 3 : 6, i > 0);
  }
  ApplyReadOnly();
}

// Accuracies are stored with a coordinate that the point already has, since both store methods
// pass coordinate() as not added. New points and points without a coordinate are therefore closed
// to editing.
bool QualityPage::MayEdit() const {
  return !session_->readOnly && session_->point && !session_->point.IsNew() && session_->point.coordinate();
}

void QualityPage::ApplyReadOnly() {
  if (!hwnd()) return;
  const bool open = MayEdit();
  ui::Check(Item(IDC_BASIC), basic_);
  ui::Check(Item(IDC_ADVANCED), !basic_);
  ui::EnableWindow(Item(IDC_BASIC), open);
  ui::EnableWindow(Item(IDC_ADVANCED), open);
  // The group that isn't chosen is read-only even when the page may be edited. Its values can
  // still be selected and copied.
  for (common::UnitBox& box : deviations_) box.SetReadOnly(!open || !basic_);
  for (const Number& number : kNumbers)
    ui::SendMessage(Item(number.control), ui::EM_SETREADONLY, !open || basic_);
}

// ---- what the user does

void QualityPage::OnCommand(int id, int code) {
  if (id == IDC_BASIC || id == IDC_ADVANCED) {
    if (code != ui::BN_CLICKED) return;
    const bool basic = id == IDC_BASIC;
    SetContext(basic ? 0 : 1);
    // A click on the button that is already chosen must not reach Show, which would drop what was
    // typed.
    if (basic == basic_) return;
    basic_ = basic;
    Show();  // a slip in a field that is closed now couldn't be mended
    return session_->owner->EvaluateState();
  }
  for (std::size_t i = 0; i < std::size(kNumbers); ++i) {
    if (kNumbers[i].control != id) continue;
    if (code == ui::EN_SETFOCUS) SetContext(kFirstNumber + static_cast<int>(i));
    // This comes for untouched fields too; Commit returns at once if nothing was typed.
    if (code == ui::EN_KILLFOCUS) Commit();
    if (code != ui::EN_CHANGE || filling_) return;
    typed_[i] = true;
    return Typed();
  }
  PointPage::OnCommand(id, code);
}

// True also means that there was nothing to store.
bool QualityPage::Commit() {
  if (!typing() || !MayEdit()) return true;
  // Reset before storing, because a message box takes the focus from the field, and the Commit
  // that this causes has to end at the check above.
  SetTyping(false);
  slip_ = false;
  if (!(basic_ ? StoreDeviations() : StoreNumbers())) return false;
  session_->owner->EvaluateState();
  return true;
}

bool QualityPage::StoreDeviations() {
  std::optional<double> values[2];
  const bool position = deviations_[0].Read(&values[0]), height = deviations_[1].Read(&values[1]);
  // Only boxes for which Read returns true are stored. If both are, they go into one step, named
  // after the position.
  if (!position && !height) return true;
  const com::Ref<ISurveyCoordinate> coordinate(session_->point.edited());
  const auto put = [&](std::size_t box) { return common::NumberOrNull(Convert(box, values[box], true)); };
  const int text = position ? IDS_STORE_DEVIATION : IDS_STORE_HEIGHT_DEVIATION;
  const bool stored = session_->Store(session_->point.coordinate(), false, text, [&]() -> HRESULT {
    if (position) RETURN_IF_FAILED(coordinate->put_StdDevPosition(put(0)));
    return height ? coordinate->put_StdDevHeight(put(1)) : S_OK;
  });
  // After a failure the fields aren't filled again, so the typed texts stay for another attempt.
  if (stored) Show();
  return stored;
}

// A text that can't be taken stays, and nothing is stored.
bool QualityPage::StoreNumbers() {
  // Doubles as the sign that something has changed. With several changed numbers, the last one
  // names the step.
  int text = 0;
  std::array<double, 7> values{};
  for (std::size_t i = 0; i < numbers_.size(); ++i) {
    com::Variant value;
    if (!typed_[i]) continue;
    const auto content = numbers_[i].GetValue(&value);
    const bool isNumber = content == common::NumberEdit::Content::Number;
    // The number is looked at only once the content is known to be one. So -0.5 is taken for Qxy
    // but refused for Qxx: its text is selected and slip_ is set.
    if (!isNumber || (value.dblVal < 0 && !kNumbers[i].mayBeNegative)) {
      ui::MessageBeep();
      ui::SendMessage(Item(kNumbers[i].control), ui::EM_SETSEL, 0, -1);
      slip_ = true;
      return false;
    }
    if (!numbers_[i].Read(&values[i])) return false;
    // A number equal to the stored one is no change: 0.50 typed over 0.5 is unmarked and makes no
    // undo step.
    if (GetNumber(session_->point.edited(), kNumbers[i]) == values[i]) {
      typed_[i] = false;
    } else {
      text = kNumbers[i].step;
    }
  }
  if (text == 0) return true;
  const com::Ref<ISurveyCoordinate> coordinate(session_->point.edited());
  const bool stored = session_->Store(session_->point.coordinate(), false, text, [&]() -> HRESULT {
    for (std::size_t i = 0; i < numbers_.size(); ++i) {
      // Fields that weren't changed are left out, so their stored values aren't replaced by the
      // zeros in `values`.
      if (typed_[i]) RETURN_IF_FAILED(PutNumber(coordinate, kNumbers[i], values[i]));
    }
    return S_OK;
  });
  if (stored) Show();
  return stored;
}

}  // namespace markcraft
