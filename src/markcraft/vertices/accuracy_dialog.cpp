/*
 * Lets the user enter an accuracy in one of two ways and keeps a single result, accuracy_. Entries
 * from the deviation boxes and from the number fields are both written into that object, and
 * ShowAccuracy then reads it back, so each side shows what the other led to. Texts are taken when
 * a field is left and once more on OK. OK closes the dialog only when no deviation is unreadable
 * and no number stands refused.
 */
#include "markcraft/vertices/accuracy_dialog.h"

#include <limits>

#include "com/module.h"
#include "common/raised.h"
#include "common/values/spatial_units.h"
#include "common/values/values.h"
#include "ui/controls/controls.h"

namespace markcraft {

namespace {

using Accuracy = IStdDevSurveyCoordinate;

struct Element {
  int control;
  HRESULT (Accuracy::*get)(VARIANT*);
  HRESULT (Accuracy::*put)(VARIANT);
  bool isOpen;  // can be typed
  bool mayBeNegative = false;
};
// The position in this table is also the index into numbers_ and typed_, so its length must match
// theirs, seven. ShowAccuracy treats entry 0 apart from the rest, so M0 has to stay first.
const Element kElements[] = {
    {IDC_ACCURACY_M0, &Accuracy::get_M0, &Accuracy::put_M0, true},
    {IDC_ACCURACY_QXX, &Accuracy::get_Qxx, &Accuracy::put_Qxx, true},
    {IDC_ACCURACY_QXY, &Accuracy::get_Qxy, &Accuracy::put_Qxy, true, true},
    {IDC_ACCURACY_QXZ, &Accuracy::get_Qxz, &Accuracy::put_Qxz, false},
    {IDC_ACCURACY_QYY, &Accuracy::get_Qyy, &Accuracy::put_Qyy, true},
    {IDC_ACCURACY_QYZ, &Accuracy::get_Qyz, &Accuracy::put_Qyz, false},
    {IDC_ACCURACY_QZZ, &Accuracy::get_Qzz, &Accuracy::put_Qzz, false},
};
constexpr int kDeviationFields[] = {IDC_ACCURACY_POSITION, IDC_ACCURACY_ELEVATION};

// A missing object, a failing getter and a value that doesn't convert all come back as empty.
std::optional<double> NumberIn(Accuracy* accuracy, HRESULT (Accuracy::*get)(VARIANT*)) {
  com::Variant value;
  double number = 0;
  if (!accuracy || FAILED((accuracy->*get)(value.Out())) || FAILED(common::ToDouble(value, &number)))
    return {};
  return number;
}

}  // namespace

AccuracyDialog::AccuracyDialog(ISurveyEditor* editor, IHostSpatialReference* reference)
    : HelpDialog(IDD_ACCURACY) {
  com::CreateObject(CLSID_SurveyCoordinate, &accuracy_);
  if (const auto formats = com::Query<IUOMSupport>(editor))
    formats->GetFormat(voskSurveyUOMLength, format_.Out());
  converter_.SetSurveyEditor(editor);
  // Deviations of longitudes and latitudes are in metres.
  if (!com::Query<IHostGeographicCoordinateSystem>(reference))
    common::CreateUnitOfMeasureReference(reference, false, &units_[0]);
  // The height gets its unit for either kind of reference, while units_[0] stays empty for a
  // geographic one.
  common::CreateUnitOfMeasureReference(reference, true, &units_[1]);
}

AccuracyDialog::~AccuracyDialog() {
  // The boxes hold callbacks that capture this dialog, so they are let go before the window is
  // destroyed.
  for (common::UnitBox& box : deviations_) box.Detach();
  Destroy();
}

bool AccuracyDialog::OnInitDialog() {
  for (std::size_t i = 0; i < 2; ++i) {
    deviations_[i].Attach(hwnd(), kDeviationFields[i], {.left = [this] { TakeDeviations(); }});
    if (format_) deviations_[i].SetFormat(format_);
    deviations_[i].SetLeast(0);
  }
  for (std::size_t i = 0; i < numbers_.size(); ++i)
    numbers_[i] = common::NumberEdit(Item(kElements[i].control));
  Choose(true);
  return true;
}

// Advanced mode refills the position from accuracy_ before locking it. An unreadable text left in
// a locked box would keep OK from closing the dialog.
void AccuracyDialog::Choose(bool basic) {
  ui::Check(Item(IDC_ACCURACY_BASIC), basic);
  ui::Check(Item(IDC_ACCURACY_ADVANCED), !basic);
  if (!basic) ShowDeviation(0);        // nobody can mend there what can't be read
  deviations_[0].SetReadOnly(!basic);  // the other one stays open: Qzz can't be typed
  for (const Element& element : kElements) ui::EnableWindow(Item(element.control), !basic && element.isOpen);
}

// Converts in place on a copy, with the unit that belongs to the box: toCoordinate is true on the
// way into accuracy_ and false on the way to the screen. Empty stays empty.
std::optional<double> AccuracyDialog::Convert(std::size_t box, std::optional<double> value,
                                              bool toCoordinate) {
  if (!value) return {};
  com::Variant number(*value);
  converter_.ConvertToUIUnit(units_[box], voskSurveyUOMLength, &number, toCoordinate);
  return common::NumberIn(number);
}

void AccuracyDialog::TakeDeviations() {
  if (!accuracy_) return;
  bool any = false;
  for (std::size_t i = 0; i < 2; ++i) {
    std::optional<double> typed;
    // A box whose Read gives false leaves its deviation in accuracy_ as it is.
    if (!deviations_[i].Read(&typed)) continue;
    const com::Variant deviation = common::NumberOrNull(Convert(i, typed, true));
    i == 0 ? accuracy_->put_StdDevPosition(deviation) : accuracy_->put_StdDevHeight(deviation);
    any = true;
  }
  if (any) ShowAccuracy();
}

// A text that is no number gives way to the value before.
void AccuracyDialog::TakeNumbers() {
  bool any = false;
  for (std::size_t i = 0; i < numbers_.size(); ++i) {
    com::Variant value;
    // The mark is cleared as it is tested, so a typed text is handled once and untouched fields
    // are never written back.
    if (!std::exchange(typed_[i], false)) continue;
    any = true;
    const auto put = kElements[i].put;
    const bool isNumber = numbers_[i].GetValue(&value) == common::NumberEdit::Content::Number;
    // Zero passes everywhere; -0.5 is taken for Qxy but refused for Qxx.
    if (isNumber && (value.dblVal >= 0 || kElements[i].mayBeNegative)) {
      (accuracy_.get()->*put)(value);
    } else {
      ui::MessageBeep();
      // ShowAccuracy below puts the old value back over the text, so this is what still tells OK
      // that an entry was refused.
      refused_ = Item(kElements[i].control);
    }
  }
  if (any) ShowAccuracy();
}

void AccuracyDialog::ShowDeviation(std::size_t box) {
  const auto get = box == 0 ? &Accuracy::get_StdDevPosition : &Accuracy::get_StdDevHeight;
  deviations_[box].Fill(Convert(box, NumberIn(accuracy_, get), false), format_);
}

void AccuracyDialog::ShowAccuracy() {
  // Filling a field raises EN_CHANGE as typing does. While filling_ is set, OnCommand ignores it;
  // otherwise each refresh would mark the fields as typed and forget refused_.
  const common::Raised filling(&filling_);
  for (std::size_t i = 0; i < 2; ++i) {
    // An unreadable text stays in its box so that the user can mend it.
    if (!deviations_[i].unreadable()) ShowDeviation(i);
  }
  for (std::size_t i = 0; i < numbers_.size(); ++i) {
    const auto value = NumberIn(accuracy_, kElements[i].get);
    numbers_[i].Show(value.value_or(std::numeric_limits<double>::quiet_NaN()), i == 0 ? 5 : 3, i > 0);
  }
}

void AccuracyDialog::OnCommand(int id, int code) {
  if (code == ui::BN_CLICKED && (id == IDC_ACCURACY_BASIC || id == IDC_ACCURACY_ADVANCED))
    return Choose(id == IDC_ACCURACY_BASIC);
  for (std::size_t i = 0; i < std::size(kElements); ++i) {
    if (kElements[i].control != id) continue;
    if (code == ui::EN_CHANGE && !filling_) {
      typed_[i] = true;
      refused_ = 0;
    }
    if (code == ui::EN_KILLFOCUS) TakeNumbers();
    return;
  }
  // Both kinds of entry are taken before the checks. With -1 typed into Qxx, the first Enter
  // beeps, restores the old value and returns to the field; refused_ is cleared by that, so a
  // second Enter closes the dialog with the old value.
  if (id == ui::IDOK) {  // Enter leaves no field
    TakeDeviations();
    TakeNumbers();
    if (deviations_[0].unreadable() || deviations_[1].unreadable()) return ui::FocusTyped(hwnd());
    if (refused_) return ui::FocusControl(std::exchange(refused_, 0));
  }
  HelpDialog::OnCommand(id, code);
}

}  // namespace markcraft
