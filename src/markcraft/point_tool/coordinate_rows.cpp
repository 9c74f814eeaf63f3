#include "markcraft/point_tool/coordinate_rows.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/controls/grid_combos.h"
#include "common/values/number_text.h"
#include "common/values/spatial_units.h"
#include "common/values/values.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"

namespace markcraft {

namespace {

using enum CoordinateColumn;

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
  return (column == 1 && maySwitch_ ? YesNoEditor() : nullptr).CopyTo(edit);
}

com::Variant ProjectRow::CellValue(int32_t) { return com::Variant(makesPosition_ ? kYes : kNo); }

bool ProjectRow::TakeValue(int32_t, const com::Variant& value) {
  if (value.vt != VT_I2) return false;
  if ((value.iVal != kNo) == makesPosition_) return true;
  const bool stored = link_->session->Store(nullptr, false, IDS_STORE_USE, [&] {
    return link_->session->point.point()->put_UseForGIS(survey_, value.iVal ? VARIANT_TRUE : VARIANT_FALSE);
  });
  link_->changed();
  return stored;
}

// ---- coordinates

HRESULT CoordinateRow::FinalConstruct(const CoordinatePageLink* link, Content content) {
  link_ = link;
  content_ = std::move(content);
  values_ = content_.coordinate.As<ISurveyCoordinate>();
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

com::Variant CoordinateRow::Place(CoordinateColumn column) const {
  com::Variant value;
  if (column == kEasting) values_->get_Easting(value.Out());
  if (column == kNorthing) values_->get_Northing(value.Out());
  if (column == kElevation) values_->get_Height(value.Out());
  return value;
}

std::pair<IUnitbase*, int32_t> CoordinateRow::UnitOf(CoordinateColumn column) const {
  if (column == kElevation) return {height_.get(), int32_t{voskSurveyUOMHeight}};
  return {planar_.get(), planarKind_};
}

std::u16string CoordinateRow::TextOfCell(int32_t column) {
  const auto [kind, field] = content_.columns.at(static_cast<std::size_t>(column));
  com::Variant value;
  if (kind == kType) {
    const auto type = content_.facts.kind;
    return Resource(type == voskSurveyKVCoordinateComputed   ? IDS_COMPUTED
                    : type == voskSurveyKVCoordinateImported ? IDS_IMPORTED
                                                             : IDS_MEAN);
  }
  if (kind == kCurrent) return YesNo(content_.facts.IsCurrent());
  if (IsPlace(kind)) {
    value = Place(kind);
    const auto [unit, type] = UnitOf(kind);
    return SUCCEEDED(link_->session->units.FormatInUIUnit(unit, type, &value, -1))
               ? std::u16string(value.Text())
               : std::u16string();
  }
  if (FAILED(content_.coordinate->get_Value(field, value.Out())) || common::IsMissing(value)) return {};
  if (kind == kInMean)
    return content_.facts.kind == voskSurveyKVCoordinateMean ? u"-" : YesNo(value.vt == VT_I2 && value.iVal);
  if (IsQuality(kind) && value.vt == VT_R8)
    return common::FormatLocaleNumber(value.dblVal, DecimalsOf(kind), kind != kM0);
  return SUCCEEDED(value.ChangeType(VT_BSTR)) ? std::u16string(value.Text()) : std::u16string();
}

HRESULT CoordinateRow::get_Text(int32_t column, BSTR* text) {
  return com::Guard([&] { return com::CopyText(TextOfCell(column), text); });
}

HRESULT CoordinateRow::get_EditInfo(int32_t column, IGridCellEdit** edit) {
  if (!edit) return E_POINTER;
  *edit = nullptr;
  const CoordinateColumn kind = content_.columns.at(static_cast<std::size_t>(column)).first;
  if (!MayEdit(kind, content_.facts, content_.attached)) return S_OK;
  if (kind == kCurrent || kind == kInMean) return YesNoEditor().CopyTo(edit);
  if (IsPlace(kind)) {
    com::Ref<IGridCellEditActiveX> hosted;
    RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditActiveX, &hosted));
    RETURN_IF_FAILED(hosted->put_ControlID(com::String(com::GuidText(CLSID_UOMControl)).get()));
    return hosted.CopyTo(edit);
  }
  com::Ref<IGridCellEditBasic> plain;
  RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditBasic, &plain));
  RETURN_IF_FAILED(plain->put_CtlType(ipEditBox));
  return plain.CopyTo(edit);
}

// ---- editing

HRESULT CoordinateRow::StartInPlaceOp(int32_t row, int32_t column, IDispatch* control) {
  open_ = com::Query<IUOMControl>(control);
  if (!open_) return EditableGridRow::StartInPlaceOp(row, column, control);
  openColumn_ = content_.columns.at(static_cast<std::size_t>(column)).first;
  const auto [unit, kind] = UnitOf(openColumn_);
  com::Variant value = Place(openColumn_);
  com::String text;
  open_->putref_Format(link_->session->FormatOf(kind));
  if (SUCCEEDED(link_->session->units.ConvertToUIUnit(unit, kind, &value))) open_->put_Value(value);
  open_->get_Text(text.Out());
  openText_ = text.str();
  return S_OK;
}

HRESULT CoordinateRow::UpdateValue(VARIANT_BOOL* valid) {
  if (!open_) return EditableGridRow::UpdateValue(valid);
  return com::Guard([&] { return com::Answer(TakePlace(), valid); });
}

com::Variant CoordinateRow::CellValue(int32_t column) {
  const auto [kind, field] = content_.columns.at(static_cast<std::size_t>(column));
  if (kind == kCurrent) return com::Variant(content_.facts.IsCurrent() ? kYes : kNo);
  if (kind != kInMean) return com::Variant(TextOfCell(column));
  com::Variant value;
  content_.coordinate->get_Value(field, value.Out());
  return value;
}

// A coordinate that isn't stored yet waits until its position is complete.
bool CoordinateRow::Store(int textId, const std::function<HRESULT()>& change) {
  bool stored = true;
  if (!content_.attached) {
    if (FAILED(change())) return false;
    const Position position{NumberIn(Place(kEasting)), NumberIn(Place(kNorthing)),
                            NumberIn(Place(kElevation))};
    if (!position.IsComplete()) return true;
    stored = link_->session->Store(content_.coordinate, true, textId, [] { return S_OK; });
  } else {
    stored = link_->session->Store(content_.coordinate, false, textId, change);
  }
  link_->changed();
  return stored;
}

bool CoordinateRow::TakePlace() {
  com::String text;
  com::Variant value;
  if (SUCCEEDED(open_->get_Text(text.Out())) && text == openText_) return true;
  if (FAILED(open_->get_Value(value.Out()))) return false;
  const auto [unit, kind] = UnitOf(openColumn_);
  if (value.vt == VT_R8 && FAILED(link_->session->units.ConvertToUIUnit(unit, kind, &value, true)))
    return false;
  if (value.IsEmpty()) value = com::Variant::Null();
  Position position{NumberIn(Place(kEasting)), NumberIn(Place(kNorthing)), NumberIn(Place(kElevation))};
  (openColumn_ == kEasting    ? position.easting
   : openColumn_ == kNorthing ? position.northing
                              : position.height) = NumberIn(value);
  if (content_.attached && !position.IsComplete()) return false;
  const int step = openColumn_ == kEasting    ? IDS_STORE_EASTING
                   : openColumn_ == kNorthing ? IDS_STORE_NORTHING
                                              : IDS_STORE_ELEVATION;
  return Store(step, [&] {
    return openColumn_ == kEasting    ? values_->put_Easting(value)
           : openColumn_ == kNorthing ? values_->put_Northing(value)
                                      : values_->put_Height(value);
  });
}

// What the cell shows may have fewer digits than what is stored: the same text is no change.
bool CoordinateRow::TakeValue(int32_t column, const com::Variant& value) {
  const auto [kind, field] = content_.columns.at(static_cast<std::size_t>(column));
  if (kind == kCurrent) {
    if (value.vt != VT_I2) return false;
    if (!value.iVal) return true;
    const bool stored = link_->session->Store(nullptr, false, IDS_STORE_CURRENT, [&] {
      return link_->session->point.point()->SetFixedCurrentCoordinate(
          content_.coordinate.As<IKVCoordinate>());
    });
    link_->changed();
    return stored;
  }
  com::Variant taken = value;
  if (kind == kInMean) {
    com::Variant before;
    content_.coordinate->get_Value(field, before.Out());
    if (common::SameValue(before, value)) return true;
  } else {
    if (FAILED(taken.ChangeType(VT_BSTR))) return false;
    if (taken.Text() == TextOfCell(column)) return true;
    if (taken.Text().empty() && kind != kInfo) {
      taken = com::Variant::Null();
    } else if (kind != kInfo && FAILED(taken.ChangeType(kind == kDate ? VT_DATE : VT_R8))) {
      return false;
    }
    if (taken.vt == VT_R8 && taken.dblVal < 0 && !MayBeNegative(kind)) return false;
  }
  const int step = kind == kInMean ? IDS_STORE_IN_MEAN
                   : kind == kDate ? IDS_STORE_DATE
                   : kind == kInfo ? IDS_STORE_INFO
                                   : IDS_STORE_QUALITY;
  return Store(step, [&] { return content_.coordinate->put_Value(field, taken); });
}

}  // namespace markcraft
