/*
 * Shows one sight of a table with its target, holds changes in memory and writes them together in
 * one edit. Take, Assign, SetTarget and ToggleUse put them into typed_, target_ and usage_ and
 * mark the row through Touch. Value prefers what was typed to what the sight holds, so texts and
 * copies show the pending state. Store then calls StoreNew for a row without a sight, or
 * StoreChanges, and forgets the pending state once the edit has succeeded. Session, station, setup
 * and locks come from the SightTable that the rows share.
 */
#include "stationcraft/pages/sight_rows.h"

#include <algorithm>
#include <cmath>

#include "com/answer.h"
#include "com/module.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "common/values/filled_text.h"
#include "common/values/values.h"
#include "stationcraft/tool/points.h"
#include "stationcraft/tool/setup_edits.h"
#include "ui/drawing/look.h"

namespace stationcraft {

namespace {

// Pictures of the column that tells how a target is used.
enum UsePicture { kNoUse = 0, kKnown = 1, kNew = 2, kSelected = 2, kDisabled = 4, kAlwaysKnown = 5 };

// Who types on by Tab behind the rod height comes to the inclinations with the next sight's angles.
constexpr double kMostInclined = 10;  // gon

bool IsInclination(int32_t field) {
  return field == voskSurveyTacmoMeasurementInclinationCross ||
         field == voskSurveyTacmoMeasurementInclinationLength;
}

}  // namespace

HRESULT SightRow::FinalConstruct(SightTable* table, ISurveyObject* sight, ISurveyObject* target,
                                 bool active) {
  table_ = table;
  sight_ = sight;
  target_ = target;
  active_ = active;
  // Without a sight the target is merely proposed, so there is no stored one to compare with
  // later.
  if (sight) storedTarget_ = common::GetSurveyObjectIDs(target).id;
  return S_OK;
}

com::Variant SightRow::Value(int32_t field) const {
  com::Variant value;
  // A typed value hides the stored one, even if it is empty. A row without a sight gives an empty
  // variant for fields not typed yet.
  if (const auto typed = typed_.find(field); typed != typed_.end()) return typed->second;
  if (sight_) sight_->get_Value(field, value.Out());
  return value;
}

HRESULT SightRow::get_State(GridRowState* state) {
  // Changes are asked for first, so a new row counts as pending as soon as it has been touched.
  return com::Answer(changed_ ? rsPendingChanges : sight_ ? rsInSync : rsNew, state);
}

HRESULT SightRow::get_Text(int32_t column, BSTR* text) {
  return com::Guard([&] {
    // Columns between the target and the first field get a negative number here and an empty text
    // below. With the first field in column 2, column 1 gives -1.
    const int32_t field = column - table_->FirstField();
    if (column == 0) return com::CopyText(table_->session->NameOf(target_), text);
    if (field < 0 || field >= std::ssize(table_->cells)) return com::CopyText({}, text);
    return com::CopyText(
        table_->cells[field].Text(Value(field), &table_->session->units, table_->session->formats()), text);
  });
}

// The ground doesn't tell them from others where all are locked.
HRESULT SightRow::get_TextColor(int32_t, uint32_t* color) {
  return com::Answer(active_ ? kGridNoColor : ui::GetSysColor(ui::COLOR_GRAYTEXT), color);
}

HRESULT SightRow::get_BgndColor(int32_t column, uint32_t* color) {
  // The column of the use keeps its normal ground in a locked table, because ToggleUse looks at
  // the session's lock and not at the table's.
  const bool isLocked = table_->readOnly && !(column == 1 && table_->showsUse);
  return com::Answer(isLocked ? ui::GetSysColor(ui::COLOR_BTNFACE) : kGridNoColor, color);
}

// ---- how the target is used

// Neighbouring stations of a traverse give the direction, whatever is known of them. It starts at a known
// one.
bool SightRow::IsGiven() const {
  return std::ranges::any_of(
      table_->given, [&](const auto& station) { return common::IsSameSurveyObject(station, target_); });
}

voskSurveyPointUsageType SightRow::UseOf(ISurveyObject* point) const {
  voskSurveyPointUsageType usage = voskSurveyPointUsageNew;
  // The row's own pending choice goes first, then one pending in another row with the same target,
  // then what the computation has stored. Rows with one target thus show the same use before
  // anything is stored.
  if (usage_) return *usage_;
  // Chosen in another row with the same target, which isn't stored yet.
  for (const auto& row : *table_->rows) {
    if (row->usage_ && common::IsSameSurveyObject(row->target_, point)) return *row->usage_;
  }
  // Set again after a failure, so that the answer doesn't depend on what the call left in the
  // variable.
  if (FAILED(table_->session->parts->get_PointUsage(point, &usage))) usage = voskSurveyPointUsageNew;
  return usage;
}

HRESULT SightRow::get_Image(int32_t column, VARIANT_BOOL isSelected, int32_t* image) {
  if (!image) return E_POINTER;
  *image = kNoUse;
  if (column != 1 || !table_->showsUse || !target_) return S_OK;
  return com::Guard([&] {
    if (IsGiven()) {
      *image = kAlwaysKnown;
      return;
    }
    // Without a known coordinate there is no choice to show, so the cell stays without a picture.
    if (!HasKnownCoordinate(table_->session, target_)) return;
    const auto usage = UseOf(target_);
    *image = usage == voskSurveyPointUsageNew ? kNew : usage == voskSurveyPointUsageFixed ? kKnown : kNoUse;
    // The offsets lead to the variants of a picture: known is 1, selected 1 + 2 = 3, in an
    // inactive row 1 + 4 = 5, which is also the picture of kAlwaysKnown. Selection goes before
    // inactivity.
    if (isSelected) {
      *image += kSelected;
    } else if (!active_) {
      *image += kDisabled;
    }
  });
}

HRESULT SightRow::ImageClicked(int32_t column) {
  if (column != 1) return S_OK;
  // A refused toggle isn't reported as an error; the picture just stays as it was.
  return com::Guard([&] { ToggleUse(); });
}

bool SightRow::IsMarked() const { return UseOf(target_) != voskSurveyPointUsageNew; }

// What is known is the computation's own matter, also where a colleague's setup is locked.
bool SightRow::ToggleUse() {
  // Keeps the row alive to the end, even if one of the calls below makes the table let go of it.
  const com::Ref<SightRow> keep(this);
  if (!table_->showsUse || table_->session->readOnly || !active_ || !target_ || IsGiven()) return false;
  const bool isNew = !IsMarked();
  // A coordinate is needed only on the way from new to fixed. The way back to new is open without
  // one.
  if (isNew && !EnsureKnownCoordinate(table_->session, target_)) return false;
  usage_ = isNew ? voskSurveyPointUsageFixed : voskSurveyPointUsageNew;
  Touch();
  return true;
}

void SightRow::Touch() {
  // Set before the table is told, so that whoever reads the row in the callback finds it pending.
  changed_ = true;
  table_->changed();
}

// ---- typing

HRESULT SightRow::Open(int32_t column, IDispatch* control) {
  const int32_t field = column - table_->FirstField();
  // Refuses the column of the use as well, whose field number is negative: it is clicked, not
  // typed into.
  if (table_->readOnly || !active_ || (column > 0 && field < 0)) return E_FAIL;
  if (column == 0) {
    const auto point = com::Query<ISurveyObjectIdent>(control);
    if (!point) return E_UNEXPECTED;
    PreparePointField(table_->session, point, target_);
    return S_OK;
  }
  return table_->cells[field].Load(control, Value(field), &table_->session->units,
                                   table_->session->formats());
}

bool SightRow::Take(int32_t column, IDispatch* control) {
  if (column == 0) {
    const auto point = com::Query<ISurveyObjectIdent>(control);
    const auto named = point ? PointIn(table_->session, point, target_) : std::nullopt;
    // An empty field that was read properly leaves the target as it is and lets the user go on.
    // False means that the point was refused.
    return named && (!*named || SetTarget(*named));
  }
  const int32_t field = column - table_->FirstField();
  com::Variant value;
  const common::FieldCell& cell = table_->cells[field];
  const HRESULT read = cell.Read(control, &table_->session->units, &value);
  if (FAILED(read)) table_->session->refusal.Show(table_->session->editor, cell, cell.name());
  // S_FALSE leaves the cell without a change, so the row isn't marked as pending for it.
  if (read != S_OK) return read == S_FALSE;
  // Zero passes, and so does a value that isn't a double, such as one that was emptied.
  if (field == voskSurveyTacmoMeasurementSlopeDistance && value.vt == VT_R8 && value.dblVal < 0) {
    Tell(IDS_NEGATIVE_DISTANCE, ui::MB_ICONINFORMATION);
    return false;
  }
  if (double gon = 0;
      IsInclination(field) && SUCCEEDED(common::ToDouble(value, &gon)) && std::abs(gon) > kMostInclined) {
    Tell(IDS_LARGE_INCLINATION, ui::MB_ICONINFORMATION);
    return false;
  }
  typed_[field] = value;
  Touch();
  return true;
}

HRESULT SightRow::StopInPlaceOp() {
  table_->session->refusal.Clear(table_->session->editor);
  return EditedRow::StopInPlaceOp();
}

bool SightRow::SetTarget(ISurveyObject* point) {
  const com::Ref<ISurveyObject> chosen(point);
  if (table_->readOnly || !active_) return false;
  if (common::IsSameSurveyObject(chosen, target_)) {
    // The touch is what makes Store write a proposed row; an untouched one is passed over there.
    if (!sight_ && !changed_) Touch();  // the proposed one was meant
    return true;
  }
  if (!IsOfDataset(table_->session, chosen)) return false;
  if (common::IsSameSurveyObject(chosen, table_->station)) {
    Tell(common::FilledText(IDS_TARGET_IS_STATION, {TextIn(chosen, voskSurveyKVPointName)}),
         ui::MB_ICONINFORMATION);
    return false;
  }
  // Moving a shared sight would change it for its other users, too. A row without a sight, or
  // without a target so far, isn't held up by this.
  if (sight_ && target_ && IsShared(table_->session, sight_)) {
    Tell(IDS_SIGHT_SHARED_TARGET, ui::MB_ICONWARNING);
    return false;
  }
  target_ = chosen;
  usage_.reset();  // as the computation uses it already
  Touch();
  return true;
}

// ---- for other programs

// In memory only.
com::Ref<ISimpleMeasurement> SightRow::NewCopy() const {
  com::Ref<ISimpleMeasurementClass> sights;
  com::Ref<ISimpleMeasurement> made;
  if (FAILED(common::FindPackageClass(table_->session->computation(), voskSurveySOSimpleMeasurement,
                                      CLSID_TacmoMeasurementClass, &sights)) ||
      FAILED(sights->NewSimpleMeasurement(table_->session->survey(), made.Out())))
    return nullptr;
  // Goes through Value, so the copy has what was typed but not stored. Station and target aren't
  // copied.
  for (int32_t field = 0; field < std::ssize(table_->cells); ++field) made->put_Value(field, Value(field));
  return made;
}

HRESULT SightRow::CopyTo(IPolarMeasurement** measurement) const {
  com::Ref<IPolarMeasurement> made;
  com::Ref<IUnitbase> hz, v, distance, rod;
  const auto copy = NewCopy();
  const auto units = copy.As<IPolarMeasurementUnitDef>();
  RETURN_IF_FAILED(com::CreateObject(CLSID_PolarMeasurement, &made));
  const auto its = made.As<IPolarMeasurementUnitDefEdit>();
  if (!units || !its) return E_FAIL;
  units->get_HzAngleUnit(hz.Out());
  units->get_VAngleUnit(v.Out());
  units->get_SlopeDistanceUnit(distance.Out());
  units->get_RodHeightUnit(rod.Out());
  // The units are set before Assign, so that the values arrive in a measurement that already has
  // the units of their source.
  its->put_HzAngleUnit(hz);
  its->put_VAngleUnit(v);
  its->put_SlopeDistanceUnit(distance);
  its->put_RodHeightUnit(rod);
  RETURN_IF_FAILED(made->Assign(copy.As<IPolarMeasurement>()));
  return made.CopyTo(measurement);
}

HRESULT SightRow::Assign(IPolarMeasurement* measurement) {
  const auto copy = NewCopy();
  const auto values = copy.As<IPolarMeasurement>();
  if (table_->readOnly || !active_ || !values) return E_FAIL;
  // The values pass through a scratch measurement of the sight class, from which they can be read
  // back by field number and compared.
  RETURN_IF_FAILED(values->Assign(measurement));
  for (int32_t field = 0; field < std::ssize(table_->cells); ++field) {
    com::Variant value;
    RETURN_IF_FAILED(copy->get_Value(field, value.Out()));
    // Fields that are equal stay out of typed_, so StoreChanges won't write them. If the rod
    // height alone differs, there is one new entry.
    if (com::CompareVariants(value, Value(field)) != com::Order::kEqual) typed_[field] = value;
  }
  Touch();
  return S_OK;
}

// ---- storing

bool SightRow::Store() {
  // A proposed row that nobody touched ends here with success and leaves no sight behind.
  if (!changed_) return true;
  const com::Ref<SightRow> keep(this);
  if (!target_) {
    Tell(IDS_TARGET_MISSING, ui::MB_ICONINFORMATION);
    return false;
  }
  const bool stored = table_->session->Edit({IDS_MODIFY, IDS_SIGHT}, [&](ISurveyEditorSketch* sketch) {
    return sight_ ? StoreChanges(sketch) : StoreNew(sketch);
  });
  // After a failed edit the typed values, the use and the changed mark are all kept, so that Store
  // can be tried again.
  if (!stored) return false;
  // Read after the edit, when the target has been stored; StoreChanges later compares with this
  // ID.
  storedTarget_ = common::GetSurveyObjectIDs(target_).id;
  typed_.clear();
  usage_.reset();
  changed_ = false;
  return true;
}

HRESULT SightRow::StoreNew(ISurveyEditorSketch* sketch) {
  StationSession* const session = table_->session;
  com::Ref<ISimpleMeasurementClass> sights;
  com::Ref<ISimpleMeasurement> made;
  RETURN_IF_FAILED(common::FindPackageClass(session->computation(), voskSurveySOSimpleMeasurement,
                                            CLSID_TacmoMeasurementClass, &sights));
  // The target may be a point that was just typed, so it is stored before the sight refers to it.
  RETURN_IF_FAILED(sketch->StoreObject(target_));
  RETURN_IF_FAILED(sights->NewSimpleMeasurement(session->survey(), made.Out()));
  // Fields that weren't typed keep what the class gave the new sight.
  for (const auto& [field, value] : typed_) RETURN_IF_FAILED(made->put_Value(field, value));
  const auto sight = made.As<ITacmoMeasurement>();
  const auto setup = table_->setup.As<ITacmoSetup>();
  if (!sight || !setup) return E_UNEXPECTED;
  // Both ends are set before the sight is stored. Then it joins the setup and, after that, the
  // computation, which is given sight and setup together.
  RETURN_IF_FAILED(
      sight->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, table_->station.As<ISurveyPoint>()));
  RETURN_IF_FAILED(
      sight->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target_.As<ISurveyPoint>()));
  RETURN_IF_FAILED(sketch->StoreObject(made));
  RETURN_IF_FAILED(setup->AddMeasurement(made));
  RETURN_IF_FAILED(sketch->StoreObject(table_->setup));
  RETURN_IF_FAILED(session->parts->AddMeasurement(made, table_->setup));
  if (usage_) RETURN_IF_FAILED(session->parts->put_PointUsage(target_, *usage_));
  RETURN_IF_FAILED(session->StoreComputation(sketch));
  // Comes last: if a step above fails, the row still has no sight, and the next Store creates one
  // anew.
  sight_ = made;
  return S_OK;
}

// When target and use have changed together, the use is the new target's.
HRESULT SightRow::StoreChanges(ISurveyEditorSketch* sketch) {
  StationSession* const session = table_->session;
  // Compared by ID with the target of the last storing, so a target that was changed and changed
  // back counts as unchanged.
  const bool leadsElsewhere = common::GetSurveyObjectIDs(target_).id != storedTarget_;
  for (const auto& [field, value] : typed_) RETURN_IF_FAILED(sight_->put_Value(field, value));
  if (leadsElsewhere) {
    RETURN_IF_FAILED(sketch->AddObject(sight_));  // while its line is where it was
    RETURN_IF_FAILED(sketch->StoreObject(target_));
    com::Ref<ISurveyPoint> before;  // sights that computations use don't change it themselves
    // A sight that had no target passes null as the former one.
    if (storedTarget_ >= 0)
      RETURN_IF_FAILED(sight_.As<ITacmoMeasurement>()->get_Point(
          voskSurveyTacmoMeasurementRoleDestinationPoint, before.Out()));
    RETURN_IF_FAILED(
        common::SetRelatedObject(sight_, before, target_, voskSurveyTacmoMeasurementRoleDestinationPoint));
    // Where it leads is no value of its row, but what was computed with it is out of date, also when the
    // computation has the same points as before.
    constexpr int32_t kAny = voskSurveyTacmoMeasurementHzAngle;
    // Writes back the value that the row shows anyway, typed or stored, so the sight's numbers
    // stay right.
    RETURN_IF_FAILED(sight_->put_Value(kAny, Value(kAny)));
    RETURN_IF_FAILED(session->parts->SetMeasurementTargetPoint(target_, sight_));
  }
  // A change of use alone belongs to the computation, so the sight isn't stored for it.
  if (leadsElsewhere || !typed_.empty()) RETURN_IF_FAILED(sketch->StoreObject(sight_));
  // Follows the change of target above, so the computation already knows the point whose use is
  // set.
  if (usage_) RETURN_IF_FAILED(session->parts->put_PointUsage(target_, *usage_));
  return session->StoreComputation(sketch);
}

}  // namespace stationcraft
