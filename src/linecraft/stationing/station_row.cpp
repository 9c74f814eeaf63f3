/*
 * Shows one segment as a grid row and writes what is typed back into it. get_Text converts stored
 * values for display, Open loads a cell's editor and Take reads it again, using the same unit for
 * the same column. Take changes the segment in memory and leaves a step in the shared
 * list_->changed, which the list saves afterwards. A newly chosen type whose unit doesn't suit the
 * present value waits in next_ until a new value is typed.
 */
#include "linecraft/stationing/station_row.h"

#include "common/controls/grid_combos.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_names.h"
#include "common/tool_forms/point_field.h"
#include "common/values/values.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

namespace {

// No value becomes an empty variant, which NumberText turns into empty text.
com::Variant ToVariant(std::optional<double> value) { return value ? com::Variant(*value) : com::Variant(); }

}  // namespace

// The type can be chosen only along an arc, and the value only typed where distances vary. Fitted
// values and distances along are computed.
bool StationRow::IsEditable(Column column) const {
  const Stationing& stationing = *list_->stationing;
  switch (column) {
    case kType:
      return stationing.way.kind() == WayKind::kArc;
    case kValue:
      return stationing.IsVariable();
    default:
      return column == kOffset || column == kPoint;
  }
}

HRESULT StationRow::get_State(GridRowState* state) {
  return com::Answer(segment_->IsEntered() ? rsInSync : rsNew, state);
}

HRESULT StationRow::get_BgndColor(int32_t column, uint32_t* color) {
  constexpr uint32_t kGrey = 0xC0C0C0;
  return com::Answer(IsEditable(At(column)) ? kGridNoColor : kGrey, color);
}

std::u16string StationRow::NumberText(const com::Variant& inUI, voskSurveyUOMType kind) const {
  // Expects a value already in the user's unit. Formatting replaces it by its text, so a copy is
  // used.
  com::Variant value(inUI);
  if (value.vt != VT_R8 || FAILED(list_->session->units.FormatValue(kind, &value, -1))) return {};
  return std::u16string(value.Text());
}

HRESULT StationRow::get_Text(int32_t column, BSTR* text) {
  return com::Guard([&]() -> HRESULT {
    const Stationing& stationing = *list_->stationing;
    const voskSurveyUOMType kind = UnitOf(type());
    // While a type waits in next_, the value shows as empty: the old number belongs to another
    // unit.
    const auto value = next_ ? std::nullopt : stationing.ToUI(segment_->value, kind);
    com::Variant along;
    com::String label;
    switch (At(column)) {
      case kType:
        return com::CopyText(os::Text(TextOf(type())), text);
      case kValue:
        return com::CopyText(NumberText(ToVariant(value), kind), text);
      case kFitted:
        // With a factor of 1.02, a value of 50 is shown as 51.
        return com::CopyText(value ? NumberText(com::Variant(*value * stationing.factor()), kind) : u"",
                             text);
      case kAlong:
        list_->session->units.ConvertUI2SI(segment_->along, voskSurveyUOMLength, &along, true);
        return com::CopyText(NumberText(along, voskSurveyUOMLength), text);
      case kOffset:
        return com::CopyText(NumberText(ToVariant(stationing.ToUI(segment_->offset, voskSurveyUOMLength)),
                                        voskSurveyUOMLength),
                             text);
      default: {
        const com::Ref<ISurveyObject>& point = stationing.PointOf(segment_);
        com::Ref<ISurvey> survey;
        com::String name;
        const auto named = point.As<IKVPoint>();
        // No point gives empty text, and by that StationList::GoTo knows to start editing.
        if (!named || FAILED(point->get_Survey(survey.Out())) || FAILED(named->get_Name(name.Out())))
          return com::CopyText({}, text);
        // If no label can be made, the bare name is shown.
        if (FAILED(list_->label.GetText(survey, name, &label))) label = name;
        return com::CopyText(label, text);
      }
    }
  });
}

// ---- typing

HRESULT StationRow::get_EditInfo(int32_t column, IGridCellEdit** edit) {
  if (!edit) return E_POINTER;
  *edit = nullptr;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IGridCellEdit> made;
    std::vector<common::GridChoice> choices;
    // Success without an editor: the cell can't be edited.
    if (!IsEditable(At(column))) return S_OK;
    if (At(column) == kPoint) return common::NewPointEditor().CopyTo(edit);
    if (At(column) != kType) return common::NumberCell::NewEditor().CopyTo(edit);
    // The choices count from 1 and have to agree with the values of SegmentType, as Open puts the
    // type in as a number and Take casts the choice back. A change in the order of kSegmentTypes
    // would store other types.
    for (int32_t i = 0; i < std::ssize(kSegmentTypes); ++i)
      choices.push_back({com::Variant(i + 1), os::Text(kSegmentTypes[i])});
    RETURN_IF_FAILED(common::CreateComboCellEdit(choices, &made));
    return made.CopyTo(edit);
  });
}

HRESULT StationRow::Open(int32_t column, IDispatch* control) {
  ToolSession& session = *list_->session;
  if (session.readOnly) return E_FAIL;
  const auto load = [&](const com::Variant& stored, voskSurveyUOMType kind) {
    com::Ref<IUOMFormat> format;
    session.units.GetUnitFormat(kind, &format);
    return number_.Load(control, format, ToVariant(list_->stationing->ToUI(stored, kind)));
  };
  switch (At(column)) {
    case kType: {
      const auto types = com::Query<IBuiltInComboBox>(control);
      return types ? types->put_Value(com::Variant(int32_t{type()})) : E_UNEXPECTED;
    }
    case kValue:
      // With a type waiting, the editor starts empty, so the old number can't be taken over in the
      // new unit.
      return load(next_ ? com::Variant() : segment_->value, UnitOf(type()));
    case kOffset:
      return load(segment_->offset, voskSurveyUOMLength);
    default: {
      const auto field = com::Query<ISurveyObjectIdent>(control);
      if (!field) return E_UNEXPECTED;
      // Who passes through an empty segment names nothing.
      const bool proposes = segment_->IsEntered() && !segment_->point;
      // A station with a value but no point is offered the next name. Otherwise the field shows
      // the point it has, if any.
      common::PreparePointField(
          field, session.points(), session.survey(),
          proposes ? common::NextPoint(session.naming, session.survey()) : segment_->point);
      return S_OK;
    }
  }
}

bool StationRow::Take(int32_t column, IDispatch* control) {
  com::Variant value;
  const auto read = [&](com::Variant* stored, voskSurveyUOMType kind, int step) {
    const HRESULT result = number_.Read(control, &value);
    // S_FALSE leaves the segment as it is and is no error. Other results turn the input down.
    if (result != S_OK) return result == S_FALSE;
    // The value makes the waiting type final. The caller worked out the unit from type() before
    // this, so clearing next_ here doesn't change how the number is converted.
    if (stored == &segment_->value) segment_->type = std::exchange(next_, {}).value_or(segment_->type);
    *stored = list_->stationing->FromUI(common::NumberIn(value), kind);
    if (stored == &segment_->value) {
      segment_->isTyped = false;
      // Set directly, not through Changed: the value itself makes the segment part of the
      // computation.
      list_->changed = step;
    } else {
      Changed(step);
    }
    return true;
  };
  switch (At(column)) {
    case kType: {
      const auto types = com::Query<IBuiltInComboBox>(control);
      if (!types || FAILED(types->get_Value(value.Out())) || FAILED(value.ChangeType(VT_I4))) return false;
      const auto chosen = static_cast<SegmentType>(value.lVal);
      // Each choice drops the one that waited, so choosing the stored type again brings the old
      // value back into view.
      next_.reset();
      if (chosen == segment_->type) return true;
      // A distance of 100 can't be taken as an angle. The segment keeps its type and value, and
      // nothing is marked for saving, until a new value comes.
      if (segment_->IsEntered() && UnitOf(chosen) != UnitOf(segment_->type)) {
        next_ = chosen;
        return true;
      }
      segment_->type = chosen;
      // The units agree, so the value stays and the type alone is saved. Without a value there is
      // nothing to save yet.
      if (segment_->IsEntered()) list_->changed = IDS_STORE_SEGMENT_TYPE;
      return true;
    }
    case kValue:
      return read(&segment_->value, UnitOf(type()), IDS_STORE_SEGMENT_VALUE);
    case kOffset:
      return read(&segment_->offset, voskSurveyUOMLength, IDS_STORE_OFFSET);
    default: {
      const auto field = com::Query<ISurveyObjectIdent>(control);
      return field && TakePoint(field);
    }
  }
}

bool StationRow::TakePoint(ISurveyObjectIdent* field) {
  const auto chosen = list_->session->PointIn(field, nullptr);
  if (!chosen) return false;
  const com::Ref<ISurveyObject>& named = *chosen;
  // Unchanged if the same point is named again, or if none is named and there was none. No step is
  // left then.
  if (named ? segment_->point && common::IsSameSurveyObject(named, segment_->point) : !segment_->point)
    return true;
  // A point that exists already has to be accepted by the stationing and confirmed for reuse. A
  // new one, or an emptied field, passes without a question.
  if (named && common::GetSurveyObjectPersistState(named) != common::PersistState::kNew &&
      !(list_->stationing->Accepts(named, segment_->point) && Confirms(&ToolSession::ReusesPoint)))
    return false;
  segment_->point = named;
  Changed(IDS_STORE_RESULT_POINT);
  return true;
}

// Only a segment with a value is part of the computation.
void StationRow::Changed(int step) {
  if (segment_->IsEntered()) {
    list_->changed = step;
  } else {
    segment_->isTyped = true;
  }
}

}  // namespace linecraft
