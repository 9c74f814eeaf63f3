/*
 * Supplies the rows of the two grids on the coordinate page: their texts, their cell editors and
 * the way back from an editor to the database. For a coordinate, Open puts a value into the editor
 * and Take reads it back and passes it on by column; changes go through the session's Store, after
 * which link_->changed has the page filled again. Rows are made anew at each filling, so what must
 * outlast them, the typed parts of incomplete positions, is kept in link_->halves under the
 * coordinate's ID.
 */
#include "markcraft/point_tool/coordinate_rows.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/controls/grid_combos.h"
#include "common/objects/survey_objects.h"
#include "common/values/number_text.h"
#include "common/values/spatial_units.h"
#include "common/values/values.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"

namespace markcraft {

namespace {

using enum CoordinateColumn;

// The values of VARIANT_TRUE and VARIANT_FALSE as 16-bit integers. Combo values are therefore
// VT_I2, which is what TakeValue and Take test for.
constexpr int16_t kYes = -1, kNo = 0;

std::u16string Resource(int id) { return os::Text(id); }
std::u16string YesNo(bool yes) { return Resource(yes ? IDS_YES : IDS_NO); }

com::Ref<IGridCellEdit> YesNoEditor() {
  com::Ref<IGridCellEdit> edit;
  common::CreateComboCellEdit({{com::Variant(kYes), YesNo(true)}, {com::Variant(kNo), YesNo(false)}}, &edit);
  return edit;
}

int DecimalsOf(CoordinateColumn column) { return column == kM0 ? 3 : 6; }

}  // namespace

// ---- projects

HRESULT ProjectRow::FinalConstruct(const CoordinatePageLink* link, ISurvey* survey, bool makesPosition,
                                   bool maySwitch) {
  link_ = link;
  survey_ = survey;
  makesPosition_ = makesPosition;
  maySwitch_ = maySwitch;
  return S_OK;
}

HRESULT ProjectRow::get_Text(int32_t column, BSTR* text) {
  return column == 0 ? survey_->GetName(text) : com::CopyText(YesNo(makesPosition_), text);
}

HRESULT ProjectRow::get_EditInfo(int32_t column, IGridCellEdit** edit) {
  // Column 0, the name, has no editor, nor does the other column while the project may not switch.
  return (column == 1 && maySwitch_ ? YesNoEditor() : nullptr).CopyTo(edit);
}

com::Variant ProjectRow::CellValue(int32_t) { return com::Variant(makesPosition_ ? kYes : kNo); }

bool ProjectRow::TakeValue(int32_t, const com::Variant& value) {
  if (value.vt != VT_I2) return false;
  // Choosing what is already shown is accepted without a store step: Yes is -1, which differs from
  // kNo and so equals a makesPosition_ of true.
  if ((value.iVal != kNo) == makesPosition_) return true;
  const bool stored = link_->session->Store(nullptr, false, IDS_STORE_USE, [&] {
    return link_->session->point.point()->put_UseForGIS(survey_, value.iVal ? VARIANT_TRUE : VARIANT_FALSE);
  });
  // Also called when storing failed, so that the grid goes back to what the database holds.
  link_->changed();
  return stored;
}

// ---- coordinates

HRESULT CoordinateRow::FinalConstruct(CoordinatePageLink* link, Content content) {
  link_ = link;
  content_ = std::move(content);
  id_ = common::GetSurveyObjectIDs(content_.coordinate.object).id;
  values_ = content_.coordinate.object.As<ISurveyCoordinate>();
  // The other methods use values_ without a test, so a row can't be made without it.
  if (!values_) return E_INVALIDARG;
  com::Ref<IHostSpatialReference> reference;
  values_->get_SpatialReference(reference.Out());
  common::CreateUnitOfMeasureReference(reference, false, &planar_);
  common::CreateUnitOfMeasureReference(reference, true, &height_);
  if (reference.As<IHostGeographicCoordinateSystem>()) planarKind_ = voskSurveyUOMGCSCoordinate;
  return S_OK;
}

HRESULT CoordinateRow::get_State(GridRowState* state) {
  return com::Answer(content_.attached ? rsInSync : rsNew, state);
}

// A typed value that still waits comes before the stored one, so the cell goes on showing it and
// position() counts it.
com::Variant CoordinateRow::Place(CoordinateColumn column) const {
  com::Variant value;
  if (const auto half = link_->halves.find(id_); half != link_->halves.end()) {
    if (const auto typed = half->second.find(column); typed != half->second.end()) return typed->second;
  }
  if (column == kEasting) values_->get_Easting(value.Out());
  if (column == kNorthing) values_->get_Northing(value.Out());
  if (column == kElevation) values_->get_Height(value.Out());
  return value;
}

HRESULT CoordinateRow::PutPlace(CoordinateColumn column, const com::Variant& value) {
  return column == kEasting    ? values_->put_Easting(value)
         : column == kNorthing ? values_->put_Northing(value)
                               : values_->put_Height(value);
}

Position CoordinateRow::position() const {
  return {NumberIn(Place(kEasting)), NumberIn(Place(kNorthing)), NumberIn(Place(kElevation))};
}

// The unit is handed out without a reference of its own and lives as long as the row.
std::pair<IUnitbase*, int32_t> CoordinateRow::UnitOf(CoordinateColumn column) const {
  if (column == kElevation) return {height_.get(), int32_t{voskSurveyUOMHeight}};
  return {planar_.get(), planarKind_};
}

std::u16string CoordinateRow::TextOfCell(int32_t column) const {
  const auto& [kind, field] = At(column);
  const PointCoordinate& coordinate = content_.coordinate;
  com::Variant value;
  // Type, current and place columns are answered first, because they have no field index for the
  // get_Value below.
  if (kind == kType) {
    return Resource(coordinate.kind == voskSurveyKVCoordinateComputed   ? IDS_COMPUTED
                    : coordinate.kind == voskSurveyKVCoordinateImported ? IDS_IMPORTED
                                                                        : IDS_MEAN);
  }
  if (kind == kCurrent) return YesNo(coordinate.IsCurrent());
  if (IsPlace(kind)) {
    value = Place(kind);
    const auto [unit, type] = UnitOf(kind);
    return SUCCEEDED(link_->session->units.FormatInUIUnit(unit, type, &value, -1))
               ? std::u16string(value.Text())
               : std::u16string();
  }
  if (FAILED(coordinate.object->get_Value(field, value.Out())) || common::IsMissing(value)) return {};
  if (kind == kInMean)
    return coordinate.kind == voskSurveyKVCoordinateMean ? u"-" : YesNo(value.vt == VT_I2 && value.iVal);
  if (IsQuality(kind) && value.vt == VT_R8)
    return common::FormatLocaleNumber(value.dblVal, DecimalsOf(kind), kind != kM0);
  return SUCCEEDED(value.ChangeType(VT_BSTR)) ? std::u16string(value.Text()) : std::u16string();
}

HRESULT CoordinateRow::get_Text(int32_t column, BSTR* text) {
  // Building the text can throw, and an exception must not leave a COM method.
  return com::Guard([&] { return com::CopyText(TextOfCell(column), text); });
}

HRESULT CoordinateRow::get_EditInfo(int32_t column, IGridCellEdit** edit) {
  if (!edit) return E_POINTER;
  *edit = nullptr;
  const CoordinateColumn kind = At(column).first;
  // A cell that may not be edited is no error: the answer is S_OK with a null editor.
  if (!MayEdit(kind, content_.coordinate, content_.attached)) return S_OK;
  if (kind == kCurrent || kind == kInMean) return YesNoEditor().CopyTo(edit);
  if (IsPlace(kind)) return common::NumberCell::NewEditor().CopyTo(edit);
  com::Ref<IGridCellEditBasic> plain;
  RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditBasic, &plain));
  RETURN_IF_FAILED(plain->put_CtlType(ipEditBox));
  return plain.CopyTo(edit);
}

// ---- editing

HRESULT CoordinateRow::Open(int32_t column, IDispatch* control) {
  const auto& [kind, field] = At(column);
  com::Variant value;
  if (IsPlace(kind)) {
    const auto [unit, type] = UnitOf(kind);
    value = Place(kind);
    if (FAILED(link_->session->units.ConvertToUIUnit(unit, type, &value))) value = com::Variant();
    return number_.Load(control, link_->session->FormatOf(type), value);
  }
  if (const auto list = com::Query<IBuiltInComboBox>(control)) {
    if (kind == kCurrent) return list->put_Value(com::Variant(content_.coordinate.IsCurrent() ? kYes : kNo));
    content_.coordinate.object->get_Value(field, value.Out());
    return list->put_Value(value);
  }
  const auto box = com::Query<IBuiltInEditBox>(control);
  return box ? box->put_Value(com::Variant(TextOfCell(column))) : E_FAIL;
}

bool CoordinateRow::Take(int32_t column, IDispatch* control) {
  const auto& [kind, field] = At(column);
  com::Variant value;
  if (IsPlace(kind)) {
    const HRESULT read = number_.Read(control, &value);
    // S_FALSE means that there is nothing to store, and the cell may close. Other results apart
    // from S_OK refuse the text.
    return read == S_OK ? TakePlace(kind, std::move(value)) : read == S_FALSE;
  }
  if (const auto list = com::Query<IBuiltInComboBox>(control)) {
    if (FAILED(list->get_Value(value.Out())) || value.vt != VT_I2) return false;
    // For the current coordinate just Yes is acted on; No is accepted and changes nothing.
    return kind == kInMean ? TakeInMean(field, value) : !value.iVal || TakeCurrent();
  }
  const auto box = com::Query<IBuiltInEditBox>(control);
  return box && SUCCEEDED(box->get_Value(value.Out())) && TakeText(column, std::move(value));
}

// A coordinate that isn't stored yet waits until its position is complete.
bool CoordinateRow::Store(int textId, const std::function<HRESULT()>& change) {
  bool stored = true;
  const com::Ref<ICoordinate>& coordinate = content_.coordinate.object;
  if (!content_.attached) {
    // The change goes straight into the new object, which keeps it while the rest is missing.
    // After an easting alone this returns true with nothing stored; the northing that completes
    // the position brings the store step, which then has nothing left to change.
    if (FAILED(change())) return false;
    if (!position().IsComplete()) return true;
    stored = link_->session->Store(coordinate, true, textId, [] { return S_OK; });
  } else {
    // For a coordinate in the database the change itself runs inside the store step.
    stored = link_->session->Store(coordinate, false, textId, change);
  }
  link_->changed();
  return stored;
}

// An emptied cell that the position can't do without gets its value back. A height waits for nobody.
bool CoordinateRow::TakePlace(CoordinateColumn column, com::Variant value) {
  const auto [unit, type] = UnitOf(column);
  if (value.vt == VT_R8 && FAILED(link_->session->units.ConvertToUIUnit(unit, type, &value, true)))
    return false;
  auto& halves = link_->halves;
  // Entered before position() is asked, since position() reads through Place and so sees the new
  // value together with those typed earlier.
  halves[id_][column] = value;
  const bool half = content_.attached && !position().IsComplete();
  // Say a stored coordinate has no position. An easting typed there waits here and counts as
  // accepted, while a height goes on to be stored alone. An emptied cell loses its entry, and
  // Place falls back to the stored value.
  if (half && (value.vt != VT_R8 || column != kElevation)) {
    if (value.vt != VT_R8) halves[id_].erase(column);
    return true;
  }
  const int step = column == kEasting    ? IDS_STORE_EASTING
                   : column == kNorthing ? IDS_STORE_NORTHING
                                         : IDS_STORE_ELEVATION;
  // Taken out of the map first, so that Place shows stored values again. Once the position is
  // complete, all typed places are put in one step: the waiting easting goes in with the northing
  // just typed. A height stored early leaves the others out.
  auto typed = halves.extract(id_).mapped();
  const bool stored = Store(step, [&]() -> HRESULT {
    for (const auto& [place, number] : typed) {
      if (!half || place == column) RETURN_IF_FAILED(PutPlace(place, number));
    }
    return S_OK;
  });
  // The cell has it until it is mended; given up, it must not be stored with the next value.
  typed.erase(column);
  // The other typed values go back to waiting if the position is still incomplete or storing
  // failed. After a complete position was stored they are dropped, as the coordinate has them now.
  if (content_.attached && (half || !stored) && !typed.empty()) halves[id_] = typed;
  return stored;
}

bool CoordinateRow::TakeCurrent() {
  if (content_.coordinate.IsCurrent()) return true;
  const bool stored = link_->session->Store(nullptr, false, IDS_STORE_CURRENT, [&] {
    return link_->session->point.point()->SetFixedCurrentCoordinate(
        content_.coordinate.object.As<IKVCoordinate>());
  });
  link_->changed();
  return stored;
}

bool CoordinateRow::TakeInMean(int32_t field, const com::Variant& value) {
  com::Variant before;
  content_.coordinate.object->get_Value(field, before.Out());
  // The same answer again makes no store step, so the coordinate isn't marked as modified for
  // nothing.
  if (common::SameValue(before, value)) return true;
  return Store(IDS_STORE_IN_MEAN, [&] { return content_.coordinate.object->put_Value(field, value); });
}

// What the cell shows may have fewer digits than what is stored: the same text is no change.
bool CoordinateRow::TakeText(int32_t column, com::Variant value) {
  const auto& [kind, field] = At(column);
  if (FAILED(value.ChangeType(VT_BSTR))) return false;
  // An M0 of 1.23456 may show as 1.235; opening and leaving the cell must not store the rounded
  // number.
  if (value.Text() == TextOfCell(column)) return true;
  if (kind != kInfo) {
    // An emptied date or quality becomes Null, which clears the field. Info skips this block and
    // is stored as typed, even when empty.
    if (value.Text().empty()) {
      value = com::Variant::Null();
    } else if (FAILED(common::ReadTyped(&value, kind == kDate ? VT_DATE : VT_R8))) {
      return false;
    }
    // Negative numbers are refused except in the columns that allow them. Dates arrive as VT_DATE
    // and aren't tested here.
    if (value.vt == VT_R8 && value.dblVal < 0 && !MayBeNegative(kind)) return false;
  }
  const int step = kind == kDate ? IDS_STORE_DATE : kind == kInfo ? IDS_STORE_INFO : IDS_STORE_QUALITY;
  return Store(step, [&] { return content_.coordinate.object->put_Value(field, value); });
}

}  // namespace markcraft
