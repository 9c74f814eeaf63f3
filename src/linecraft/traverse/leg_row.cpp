/*
 * Stands between one leg and the grid: it gives texts and editors for the columns and puts what
 * was typed into the leg. Open fills an editor, Take reads it back and changes the leg in memory,
 * StoreIn writes the leg within a step, and Stored then brings the drawing up to date. A new
 * target waits in next_ until the leg is stored. Points and measurements that the leg gives up
 * gather in left_ and replaced_ and are dealt with once the traverse no longer refers to them.
 */
#include "linecraft/traverse/leg_row.h"

#include <algorithm>

#include "common/objects/survey_objects.h"
#include "common/points/point_names.h"
#include "common/tool_forms/point_field.h"
#include "common/values/values.h"

namespace linecraft {

namespace {

struct Code {
  int32_t code;
  int text;
};
// These tables serve both ways: get_Text looks up a code in them, and ChoicesIn offers their
// entries in this order.
constexpr Code kTypes[] = {{voskSurveyCOGOTraverseMeasTypeTraverse, IDS_LEG},
                           {voskSurveyCOGOTraverseMeasTypeSideshot, IDS_SIDESHOT}};
constexpr Code kReferences[] = {{voskSurveyCOGOTraverseRefDirTypeST, IDS_LEG_STRAIGHT},
                                {voskSurveyCOGOTraverseRefDirTypeTA, IDS_LEG_TANGENT},
                                {voskSurveyCOGOTraverseRefDirTypeCP, IDS_LEG_CENTRE},
                                {voskSurveyCOGOTraverseRefDirTypeCH, IDS_LEG_CHORD}};
constexpr Code kSizes[] = {{voskSurveyCOGOTraverseCurveTypeDI, IDS_SIZE_DISTANCE},
                           {voskSurveyCOGOTraverseCurveTypeAL, IDS_SIZE_ARC},
                           {voskSurveyCOGOTraverseCurveTypeRA, IDS_SIZE_RADIUS},
                           {voskSurveyCOGOTraverseCurveTypeDE, IDS_SIZE_DELTA},
                           {voskSurveyCOGOTraverseCurveTypeHDE, IDS_SIZE_HALF},
                           {voskSurveyCOGOTraverseCurveTypeCH, IDS_SIZE_CHORD}};
constexpr Code kSides[] = {{voskSurveyCOGOCircularCurveLeftSolution, IDS_LEFT},
                           {voskSurveyCOGOCircularCurveRightSolution, IDS_RIGHT}};

std::span<const Code> CodesOf(int32_t column) {
  switch (column) {
    case LegRow::kType:
      return kTypes;
    case LegRow::kReference:
      return kReferences;
    case LegRow::kSize1:
    case LegRow::kSize2:
      return kSizes;
    case LegRow::kSide:
      return kSides;
    default:
      return {};
  }
}

// kSize1 and kValue1 give 0, kSize2 and kValue2 give 1. This rests on the order of the columns.
constexpr std::size_t PlaceOf(int32_t column) { return column >= LegRow::kSize2 ? 1 : 0; }
std::u16string NameOf(const com::Ref<ISurveyObject>& point) {
  com::String name;
  if (const auto named = point.As<IKVPoint>()) named->get_Name(name.Out());
  return name.str();
}
bool IsNumber(int32_t column) {
  return column == LegRow::kAngle || column == LegRow::kValue1 || column == LegRow::kValue2;
}

}  // namespace

HRESULT LegRow::FinalConstruct(TraverseSession* session, ICOGOTraverseMeasurement* leg) {
  session_ = session;
  leg_ = leg;
  // An arc is known by both its ends, a straight leg by its target alone, just as UpdateFeature
  // puts an arc between two points or a single vertex.
  if (IsLeg()) drawn_.Know(kinds().IsArc() ? start() : nullptr, target());
  return S_OK;
}

// ---- what the leg has

LegKinds LegRow::kinds() const {
  // Asked of the leg each time, so that a change made by PutCode shows at once in every column
  // that depends on it.
  LegKinds kinds;
  leg_->get_RefDirectionType(&kinds.reference);
  leg_->GetMeasurement1(&kinds.sizes[0], nullptr);
  leg_->GetMeasurement2(&kinds.sizes[1], nullptr);
  return kinds;
}

bool LegRow::IsNew() const {
  VARIANT_BOOL isNew = VARIANT_FALSE;
  return SUCCEEDED(leg_->IsNew(&isNew)) && isNew;
}

bool LegRow::IsValid() const {
  VARIANT_BOOL valid = VARIANT_FALSE;
  return SUCCEEDED(leg_->IsValid(&valid)) && valid;
}

com::Ref<ISurveyObject> LegRow::target() const {
  // A target that was chosen but not yet stored goes before the one in the leg, so the grid shows
  // it at once.
  if (next_) return next_;
  com::Ref<ISurveyPoint> point;
  leg_->get_ToPoint(point.Out());
  return point;
}

com::Ref<ISurveyObject> LegRow::start() const {
  com::Ref<ISurveyPoint> point;
  leg_->get_FromPoint(point.Out());
  return point;
}

com::Ref<ISurveyObject> LegRow::HolderAt(std::size_t place) const {
  auto size = voskSurveyCOGOTraverseCurveTypeNone;
  com::Ref<IUnknown> holder;
  place == 0 ? leg_->GetMeasurement1(&size, holder.Out()) : leg_->GetMeasurement2(&size, holder.Out());
  return holder.As<ISurveyObject>();
}

int32_t LegRow::CodeIn(int32_t column) const {
  auto type = voskSurveyCOGOTraverseMeasTypeTraverse;
  auto side = voskSurveyCOGOCircularCurveLeftSolution;
  switch (column) {
    case kType:
      leg_->get_MeasurementType(&type);
      return type;
    case kReference:
      return kinds().reference;
    case kSize1:
    case kSize2:
      return kinds().sizes[PlaceOf(column)];
    default:
      leg_->get_Solution(&side);
      // A straight leg has no side; -1 leaves its cell empty.
      return kinds().IsArc() ? int32_t{side} : -1;
  }
}

int32_t LegRow::UnitTypeOf(int32_t column) const {
  if (column == kAngle) return session_->IsAngleRight() ? voskSurveyUOMAngle : voskSurveyUOMDirection;
  // DE and HDE are angles; the other sizes, and an empty place, count as lengths.
  const bool angle = HolderOf(kinds().sizes[PlaceOf(column)]) == voskSurveyCOGOMeasurementAngle;
  return angle ? voskSurveyUOMAngle : voskSurveyUOMLength;
}

com::Variant LegRow::NumberIn(int32_t column) const {
  com::Variant value;
  const int32_t type = UnitTypeOf(column);
  // The bearing belongs to the leg and is converted by the session. A missing one gives an empty
  // value, which get_Text shows as an empty cell.
  if (column == kAngle) {
    leg_->get_RefAngle(value.Out());
    const auto angle = session_->ToUI(value, type);
    return angle ? com::Variant(*angle) : com::Variant();
  }
  // Each size is kept in a measurement of its own, under the same property whether it is a length
  // or an angle. Only the unit type tells the two apart.
  const com::Ref<ISurveyObject> holder = HolderAt(PlaceOf(column));
  if (!holder ||
      FAILED(session_->tool->units.ReadInUserUnit(holder, voskSurveyCOGOSimpleMeasLength, type, &value)))
    return {};
  return value;
}

HRESULT LegRow::get_State(GridRowState* state) {
  // What is typed counts before being new: a new leg with a changed value shows as pending.
  return com::Answer(changed_ ? rsPendingChanges : IsNew() ? rsNew : rsInSync, state);
}

HRESULT LegRow::get_Text(int32_t column, BSTR* text) {
  return com::Guard([&]() -> HRESULT {
    if (column == kTarget) return com::CopyText(NameOf(target()), text);
    if (IsNumber(column)) {
      // A value that is missing is not a double and gives an empty text instead of a zero.
      com::Variant value = NumberIn(column);
      if (value.vt != VT_R8 || FAILED(session_->tool->units.FormatValue(UnitTypeOf(column), &value, -1)))
        return com::CopyText({}, text);
      return com::CopyText(value.Text(), text);
    }
    const int32_t code = CodeIn(column);
    for (const Code& known : CodesOf(column)) {
      if (known.code == code) return com::CopyText(os::Text(known.text), text);
    }
    return com::CopyText({}, text);
  });
}

// ---- typing

std::vector<common::GridChoice> LegRow::ChoicesIn(int32_t column) const {
  std::vector<common::GridChoice> choices;
  const LegKinds now = kinds();
  const bool isSize = column == kSize1 || column == kSize2;
  // Only the sizes that go with the one in the other place are offered. The other columns offer
  // their whole table.
  const std::vector<LegKinds::Size> sizes =
      isSize ? now.Choices(PlaceOf(column)) : std::vector<LegKinds::Size>();
  for (const Code& code : CodesOf(column)) {
    if (isSize && std::ranges::find(sizes, code.code) == sizes.end()) continue;
    choices.push_back({com::Variant(code.code), os::Text(code.text)});
  }
  return choices;
}

HRESULT LegRow::get_EditInfo(int32_t column, IGridCellEdit** edit) {
  if (!edit) return E_POINTER;
  *edit = nullptr;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IGridCellEdit> made;
    // Success without an editor means that the cell can't be typed in. In a straight leg this
    // closes the second size, its value, the side and, by the next line, the first size. Its
    // length stays open, and it becomes an arc through the reference column.
    if (column > kValue1 && !kinds().IsArc()) return S_OK;
    if (column == kSize1 && !kinds().IsArc()) return S_OK;
    if (column == kTarget) return common::NewPointEditor().CopyTo(edit);
    if (IsNumber(column)) return common::NumberCell::NewEditor().CopyTo(edit);
    RETURN_IF_FAILED(common::CreateComboCellEdit(ChoicesIn(column), &made));
    return made.CopyTo(edit);
  });
}

HRESULT LegRow::Open(int32_t column, IDispatch* control) {
  if (session_->tool->readOnly) return E_FAIL;
  if (column == kTarget) {
    const auto field = com::Query<ISurveyObjectIdent>(control);
    if (!field) return E_UNEXPECTED;
    common::PreparePointField(field, session_->tool->points(), session_->tool->survey(), target());
    return S_OK;
  }
  if (IsNumber(column))
    return number_.Load(control, session_->FormatOf(UnitTypeOf(column)), NumberIn(column),
                        column == kAngle ? std::nullopt : std::optional(0.0));
  const auto list = com::Query<IBuiltInComboBox>(control);
  return list ? list->put_Value(com::Variant(CodeIn(column))) : E_UNEXPECTED;
}

bool LegRow::Take(int32_t column, IDispatch* control) {
  // True lets the cell close, false keeps the user in it.
  com::Variant value;
  if (column == kTarget) {
    const auto field = com::Query<ISurveyObjectIdent>(control);
    return field && TakeTarget(field);
  }
  if (IsNumber(column)) {
    const HRESULT read = number_.Read(control, &value);
    // S_FALSE closes the cell without marking the row as changed; any other failure keeps it open.
    if (read != S_OK) return read == S_FALSE;
    if (FAILED(PutNumber(column, value))) return false;
  } else {
    const auto list = com::Query<IBuiltInComboBox>(control);
    if (!list || FAILED(list->get_Value(value.Out())) || FAILED(value.ChangeType(VT_I4))) return false;
    // The same choice again must not count as a change, or the row would be stored for nothing.
    if (value.lVal == CodeIn(column)) return true;
    if (FAILED(PutCode(column, value.lVal))) return false;
  }
  changed_ = true;
  return true;
}

// New points may be called like "P2.B", but in full the end has this name in other projects.
bool LegRow::TakeTarget(ISurveyObjectIdent* field) {
  const auto end = common::ExistingPointIn(field, session_->tool->points());
  if (end && session_->IsEnd(end)) return SetTarget(end);
  const auto named = session_->tool->PointIn(field, target());
  // Without an answer the name is refused. An answer that holds no point is accepted and changes
  // nothing; otherwise the point still has to pass SetTarget.
  return named && (!*named || SetTarget(*named));
}

bool LegRow::SetTarget(ISurveyObject* point) {
  const com::Ref<ISurveyObject> chosen(point);
  const com::Ref<ISurveyObject> now = target();
  // The same point again leaves the row unchanged.
  if (common::IsSameSurveyObject(chosen, now)) return true;
  // The name as it stands, typed again: the point that was proposed.
  if (common::GetSurveyObjectPersistState(chosen) == common::PersistState::kNew && now &&
      common::GetSurveyObjectPersistState(now) == common::PersistState::kNew && NameOf(now) == NameOf(chosen))
    return true;
  if (!session_->tool->AcceptsPoint(chosen, IDS_TRAVERSE)) return false;
  // A stored point is used again only if the user agrees. The end of the traverse is taken without
  // asking.
  if (common::GetSurveyObjectPersistState(chosen) == common::PersistState::kStored &&
      !session_->IsEnd(chosen) && !Confirms(&ToolSession::ReusesPoint))
    return false;
  // The leg itself keeps its old target until Store. If A is replaced by B and then by C, next_ is
  // C and left_ holds A and B.
  next_ = chosen;
  if (now) left_.push_back(now);
  changed_ = true;
  return true;
}

void LegRow::ProposeName() {
  const com::Ref<ISurveyObject> point = target();
  const com::String name(common::NextPointName(session_->tool->naming, session_->tool->survey()));
  // A stored point keeps its name. The row isn't marked as changed, so a proposal alone doesn't
  // get the leg stored.
  if (common::GetSurveyObjectPersistState(point) == common::PersistState::kNew && !name.empty())
    point.As<IKVPoint>()->put_Name(name.get());
}

HRESULT LegRow::PutNumber(int32_t column, const com::Variant& inUI) {
  com::Variant value(inUI);
  const int32_t type = UnitTypeOf(column);
  if (column == kAngle) return leg_->put_RefAngle(session_->ToSI(common::NumberIn(value), type));
  const com::Ref<ISurveyObject> holder = HolderAt(PlaceOf(column));
  if (!holder) return E_FAIL;
  // An emptied cell is kept as Null and not as 0, so the size is missing again.
  if (value.vt != VT_R8) return holder->put_Value(voskSurveyCOGOSimpleMeasLength, com::Variant::Null());
  return session_->tool->units.WriteInUserUnit(holder, voskSurveyCOGOSimpleMeasLength, type, value);
}

HRESULT LegRow::PutCode(int32_t column, int32_t code) {
  switch (column) {
    case kType:
      return leg_->put_MeasurementType(static_cast<voskSurveyCOGOTraverseMeasType>(code));
    case kReference:
      return ChangeKinds(kinds().With(static_cast<LegKinds::Reference>(code)));
    case kSide:
      return leg_->put_Solution(static_cast<voskSurveyCOGOCircularCurveSolutionType>(code));
    default:
      // The remaining columns are the two sizes. A new first size may replace the second, and so
      // change two cells at once.
      return ChangeKinds(kinds().With(PlaceOf(column), static_cast<LegKinds::Size>(code)));
  }
}

// Where a bearing is kept depends on whether the leg is straight: it moves with the change. The second size
// goes first and comes last, since two of a kind are refused on the way.
HRESULT LegRow::ChangeKinds(const LegKinds& changed) {
  const LegKinds before = kinds();
  // Listed before anything changes, so that LetGo can tell at the end which of them the traverse
  // has given up.
  const std::vector<com::Ref<ISurveyObject>> measurements = session_->Measurements();
  com::Variant bearing;
  leg_->get_RefAngle(bearing.Out());
  std::array<com::Ref<ISurveyObject>, 2> holders;
  for (std::size_t place = 0; place < holders.size(); ++place) {
    const LegKinds::Size size = changed.sizes[place];
    const com::Ref<ISurveyObject> old = HolderAt(place);
    // A straight leg of 100 that becomes an arc gets RA and CH: DI and RA are held alike, so the
    // measurement stays and 100 is now the radius. The second place had none, and a new distance
    // is made for the chord.
    if (old && IsHeldAlike(before.sizes[place], size)) {
      holders[place] = old;
    } else if (HolderOf(size) != voskSurveyCOGOMeasurementUnknown) {
      RETURN_IF_FAILED(session_->NewMeasurement(HolderOf(size), &holders[place]));
    }
  }
  RETURN_IF_FAILED(leg_->SetMeasurement2(voskSurveyCOGOTraverseCurveTypeNone, nullptr));
  // The leg tells them anew where to lead, a radius nowhere. With a bearing an arc would be drawn straight.
  for (std::size_t place = 0; place < holders.size(); ++place) {
    const auto segment = holders[place].As<ICOGOSimpleMeas>();
    if (!segment) continue;
    // A measurement that was kept may still be a vector from its time as DI, so its type is set to
    // fit the new size.
    RETURN_IF_FAILED(segment->put_SubType(HolderOf(changed.sizes[place])));
    RETURN_IF_FAILED(segment->putref_SecondPoint(nullptr));
    RETURN_IF_FAILED(segment->put_Direction(com::Variant::Null()));
  }
  RETURN_IF_FAILED(leg_->put_RefDirectionType(changed.reference));
  RETURN_IF_FAILED(leg_->SetMeasurement1(changed.sizes[0], holders[0]));
  // A straight leg has no second holder and keeps the None that was set above.
  if (holders[1]) RETURN_IF_FAILED(leg_->SetMeasurement2(changed.sizes[1], holders[1]));
  // These are still stored objects perhaps, so they wait for StoreIn. Several changes in a row add
  // up here.
  std::ranges::copy(session_->LetGo(measurements), std::back_inserter(replaced_));
  // The bearing goes back last, when the reference and the sizes already say where it is kept.
  return common::IsMissing(bearing) ? S_OK : leg_->put_RefAngle(bearing);
}

// ---- storing

// The end has its place; all others get one, which the computation of the traverse makes exact.
HRESULT LegRow::Store(IHostEnvelope* InvalidArea) {
  com::Ref<ISurveyPoint> end;
  if (next_) RETURN_IF_FAILED(leg_->put_ToPoint(next_.As<ISurveyPoint>()));
  // Reset only after the leg has taken the point; if that fails, the choice is still there. From
  // here on, target() reads the leg.
  next_.Reset();
  session_->traverse->get_EndPoint(end.Out());
  if (!end || !common::IsSameSurveyObject(target(), end)) leg_->Compute();
  return leg_->Store(InvalidArea);
}

void LegRow::Stored(int32_t next) {
  // Called once the step has succeeded, since until then the row has to count as changed.
  changed_ = false;
  if (!session_->tool->createsFeatures) return;
  // A row that has ceased to be a leg takes its corner out of the drawing.
  IsLeg() ? UpdateFeature(next) : LeaveFeature();
}

void LegRow::UpdateFeature(int32_t next) {
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostPoint> centre;
  VARIANT_BOOL left = VARIANT_FALSE;
  const common::SurveyPlane plane(session_->tool->survey());
  const com::Ref<IHostEditSketch> sketch = common::FindEditSketch(session_->tool->editor);
  leg_->get_Shape(shape.Out());
  const auto arc = shape.As<IHostCircularArc>();
  // A segment that was drawn as an arc and is now straight is put again through PutArc, with a
  // line as its shape, and so keeps both its ends. A leg that was straight before needs only its
  // vertex.
  if (!arc && drawn_.IsArc())
    return drawn_.PutArc(sketch, start(), target(), LinkedLine(plane, start(), target()), next);
  if (!arc) return drawn_.PutVertex(sketch, target(), next);
  arc->get_CenterPoint(centre.Out());
  arc->get_IsCounterClockwise(&left);
  const auto middle = plane.PositionOf(centre.get());
  // Without a position for the centre the drawing stays as it was. LinkedArc is given the opposite
  // of the counterclockwise flag.
  if (middle)
    drawn_.PutArc(sketch, start(), target(), LinkedArc(plane, start(), target(), *middle, !left), next);
}

HRESULT LegRow::StoreIn(ISurveyEditorSketch* sketch) {
  com::Ref<ISurveyPoint> former;
  // Read from the leg and not through target(), which would already give the new point.
  leg_->get_ToPoint(former.Out());
  // The map is drawn anew where they are now, too.
  for (const com::Ref<ISurveyObject>& drawn : {former.As<ISurveyObject>(), HolderAt(0), HolderAt(1)}) {
    // What isn't stored yet has no old place on the map to draw anew.
    if (common::GetSurveyObjectPersistState(drawn) == common::PersistState::kStored)
      RETURN_IF_FAILED(sketch->AddObject(drawn));
  }
  RETURN_IF_FAILED(Store(nullptr));
  // Store has moved next_ into the leg, so this is the new target, added beside the former one.
  if (const com::Ref<ISurveyObject> point = target()) RETURN_IF_FAILED(sketch->AddObject(point));
  if (const com::Ref<ISurveyObject> holder = HolderAt(0)) RETURN_IF_FAILED(sketch->AddObject(holder));
  if (replaced_.empty() && left_.empty()) return S_OK;
  // The traverse is stored first, so that it no longer refers to what is dropped and deleted
  // below.
  RETURN_IF_FAILED(sketch->StoreObject(session_->tool->computation));
  // The exchange empties the list before the loop, so the next storing doesn't find the same
  // points again.
  for (const com::Ref<ISurveyObject>& point : std::exchange(left_, {}))
    session_->tool->DropMade(sketch, point);
  for (const com::Ref<ISurveyObject>& old : std::exchange(replaced_, {}))
    RETURN_IF_FAILED(TraverseSession::Delete(sketch, old));
  return S_OK;
}

}  // namespace linecraft
