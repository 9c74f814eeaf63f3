/*
 * Turns a stored computation of stations along a line into segments that a form can change, and
 * writes them back as one step. Read fills the members from the computation, and the editing
 * methods work on those members. Save passes them through Write, computes if asked to, then takes
 * over the results with ReadResults and brings the drawn feature up to date with UpdateFeature.
 * Segments are shared pointers, so that one is recognized in both segments and given_ however its
 * values change. A read that failed for a moment is kept in unread_ and blocks storing until
 * Clear.
 */
#include "linecraft/stationing/stationing.h"

#include <algorithm>
#include <set>

#include "com/errors.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "common/points/point_classes.h"
#include "common/points/survey_point_places.h"
#include "common/tool_forms/object_edit.h"
#include "common/values/filled_text.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "idl/fieldstore_private.h"
#include "linecraft/resource_ids.h"
#include "ui/dialogs/dialog.h"

namespace linecraft {

namespace {

using Part = com::Ref<ISurveyObject> StationSegment::*;

// The member pointer lets Write ask in the same way for points and for measurements. Segments in
// which that member is null are passed over.
bool Has(const std::vector<Stationing::Segment>& segments, Part part, ISurveyObject* object) {
  return std::ranges::any_of(segments, [&](const Stationing::Segment& segment) {
    return (*segment).*part && common::IsSameSurveyObject((*segment).*part, object);
  });
}

// Only what is another value is put: a store would put what follows from it out of date.
template <class Put, class Get>
HRESULT PutNumber(ICOGOSimpleMeas* measurement, Get get, Put put, const com::Variant& value) {
  com::Variant now;
  (measurement->*get)(now.Out());
  // Two missing values count as equal even if one is empty and the other null.
  if (common::SameValue(now, value) || (common::IsMissing(now) && common::IsMissing(value))) return S_OK;
  return (measurement->*put)(value);
}

template <class Put, class Get>
HRESULT PutPoint(ICOGOSimpleMeas* measurement, Get get, Put put, ISurveyObject* point) {
  com::Ref<ISurveyPoint> now;
  (measurement->*get)(now.Out());
  // With nothing stored and no point wanted there is nothing to do. A null point where one is
  // stored does get through to the put.
  if (now ? common::IsSameSurveyObject(now, point) : !point) return S_OK;
  return (measurement->*put)(com::Query<ISurveyPoint>(point));
}

bool IsGiven(const Stationing::Segment& segment) { return segment->drawn.IsGiven(); }

bool IsNew(ISurveyObject* object) {
  return common::GetSurveyObjectPersistState(object) == common::PersistState::kNew;
}
bool IsGone(ISurveyObject* object) {
  return common::GetSurveyObjectPersistState(object) == common::PersistState::kDeleted;
}

}  // namespace

// ---- units

com::Ref<IUnitbase> Stationing::StoredUnit(voskSurveyUOMType kind) const {
  // The unit is that of a field in the class of measurements: the direction's for angles, the
  // length's for every other kind. It stays null if the class isn't found.
  com::Ref<ISurveyClass> measurements;
  com::Ref<IUnitbase> unit;
  common::FindPackageClass(session_->computation, voskSurveySOSimpleMeasurement, CLSID_COGOSimpleMeasClass,
                           &measurements);
  if (const auto schema = measurements.As<ISchema>())
    schema->GetUnitbase(
        kind == voskSurveyUOMAngle ? voskSurveyCOGOSimpleMeasDir : voskSurveyCOGOSimpleMeasLength, unit.Out(),
        nullptr);
  return unit;
}

std::optional<double> Stationing::ToUI(const com::Variant& stored, voskSurveyUOMType kind) const {
  com::Variant value(stored);
  // Works on a copy, so the stored value keeps its unit. An empty variant, or one that holds no
  // double, gives no number.
  if (value.vt != VT_R8 || FAILED(session_->units.ConvertToUIUnit(StoredUnit(kind), kind, &value))) return {};
  return value.dblVal;
}

com::Variant Stationing::FromUI(std::optional<double> value, voskSurveyUOMType kind) const {
  com::Variant stored;
  if (value) stored = com::Variant(*value);
  // The last argument turns the conversion around, from the user's unit to the stored one. No
  // value and a failed conversion both give an empty variant, which a segment takes as not
  // entered.
  if (value && FAILED(session_->units.ConvertToUIUnit(StoredUnit(kind), kind, &stored, true))) return {};
  return stored;
}

com::Variant Stationing::Share(int count) const {
  double share = 0;
  const auto length = way.length();
  // The check of the count comes before the division. A way of 100 metres with 4 segments gives 25
  // metres, converted to the unit of stored lengths; without a way the share is empty.
  if (!length || count <= 0 ||
      FAILED(common::ConvertUnits(nullptr, StoredUnit(voskSurveyUOMLength), *length / count, &share)))
    return {};
  return com::Variant(share);
}

// ---- reading

void Stationing::Clear() {
  // The type, proportional and placeBy stay as they are; Read sets them again once it has a
  // computation.
  from.Reset();
  to.Reset();
  selected_.Reset();
  way.Clear();
  segments.clear();
  distance = {};
  evenCount = 0;
  end_ = {};
  given_.clear();
  unread_ = S_OK;
}

void Stationing::Note(HRESULT read) {
  // Only a failure that may pass is kept, and a later success doesn't remove it. With any other
  // failure, the part counts as missing.
  if (common::MayBeReadLater(read)) unread_ = read;
}

com::Ref<ISurveyObject> Stationing::StoredEnd(const com::Ref<ISurveyObject>& end) {
  com::Ref<ISurveyPoint> point;
  const auto stationing = its();
  // The address tells which end is meant, so the caller has to pass the member itself. A copy of
  // from would be read as the other end.
  Note(&end == &from ? stationing->get_FromPoint(point.Out()) : stationing->get_ToPoint(point.Out()));
  return point.As<ISurveyObject>();
}

void Stationing::Read() {
  VARIANT_BOOL fits = VARIANT_FALSE;
  const auto stationing = its();
  Clear();
  if (!stationing) return;
  from = StoredEnd(from);
  to = StoredEnd(to);
  // A new stationing starts from the selected point. It is also kept in selected_, since Save
  // still has to give it a coordinate, provided that it is the start by then.
  if (!from && IsNew(session_->computation)) from = selected_ = session_->SelectedPoint();
  // This comes before the segments and results are looked at, since LeadsToEnd and ReadResults go
  // by the type. One outside the known range becomes evenly spaced.
  if (FAILED(stationing->get_Type(&type)) || type < voskSurveyCOGOStationAndOffsetSpacedEven ||
      type > voskSurveyCOGOStationAndOffsetVariableDist)
    type = voskSurveyCOGOStationAndOffsetSpacedEven;
  stationing->get_Proportion(&fits);
  proportional = fits != VARIANT_FALSE;
  for (const StationSegment& segment : ReadSegments())
    segments.push_back(std::make_shared<StationSegment>(segment));
  if (LeadsToEnd() && std::ranges::any_of(segments, IsGiven)) end_.Know(nullptr, to);
  // These are the same pointers, not copies: UpdateFeature compares them to find the segments that
  // have been dropped since.
  given_ = segments;
  TakeDistanceOfSegments();
  ReadResults();
}

void Stationing::TakeDistanceOfSegments() {
  // The first segment stands for all of them, as those of fixed distances share one type and one
  // value.
  placeBy = segments.empty() ? voskSurveyCOGOStationAndOffestSegmentDist : segments.front()->type;
  distance = segments.empty() ? com::Variant() : segments.front()->value;
}

std::vector<StationSegment> Stationing::ReadSegments() {
  std::vector<StationSegment> read;
  const auto stationing = its();
  int32_t count = 0, kind = 0;
  if (!stationing || FAILED(stationing->get_SegmentCount(&count))) return read;
  stationing->get_Type(&kind);
  for (int32_t i = 0; i < count; ++i) {
    StationSegment segment;
    com::Variant value;
    com::Ref<ISurveyPoint> point;
    Note(stationing->GetSegment(i, &segment.type, value.Out()));
    Note(stationing->GetOffset(i, segment.offset.Out()));
    // Goes by the stored type and not by the member, because Write calls this when another type
    // may have been chosen already. The last of evenly spaced segments leads to the end, so it
    // isn't asked for a station.
    const bool atEnd = kind == voskSurveyCOGOStationAndOffsetSpacedEven && i + 1 == count;
    if (!atEnd) Note(stationing->GetStationPoint(i, point.Out()));
    segment.point = point.As<ISurveyObject>();
    segment.drawn.Know(nullptr, segment.point);
    // Distances and chords come as a measurement object, whose distance is the value; the
    // measurement is kept so that Write can go on using it. Other values are in the variant
    // itself.
    if (value.vt == VT_UNKNOWN) {
      segment.measurement = com::Query<ISurveyObject>(value.punkVal);
      if (const auto measured = segment.measurement.As<ICOGOSimpleMeas>())
        measured->get_Distance(segment.value.Out());
    } else {
      segment.value = value;
    }
    read.push_back(std::move(segment));
  }
  return read;
}

// The computation has moved the line onto its points.
void Stationing::ReadResults() {
  com::Ref<IHostPolyline> line;
  const auto stationing = its();
  stationing->get_StationingLine(line.Out());
  way.Set(line);
  // Counts only entered segments, since Write stores no others. With an empty one between two that
  // are entered, the third segment has index 1 in the computation.
  int32_t index = 0;
  for (const Segment& segment : segments) {
    segment->along = {};
    if (!segment->IsEntered()) continue;
    stationing->GetStationingLength(index++, segment->along.Out());
    // The share is taken anew because the way may have another length after a run. All segments
    // count here, the last one to the end included.
    if (IsEven()) segment->value = Share(static_cast<int>(segments.size()));
  }
}

double Stationing::factor() const {
  double factor = 1;
  if (const auto stationing = its()) stationing->get_ProportionFactor(&factor);
  return factor;
}

double Stationing::remainder() const {
  double remainder = 0;
  if (const auto stationing = its()) stationing->get_Remainder(&remainder);
  return remainder;
}

std::u16string Stationing::WhyPickAgain() const {
  com::String name;
  const auto beside = common::FindPointBesideLine(common::DatasetOf(session_->computation), way.line());
  // There are three answers: no result means that the line still meets its points, a null point
  // that one is gone, and a point that it lies beside the line.
  if (!beside) return {};
  if (!*beside) return os::Text(IDS_WAY_LOST_POINT);
  (*beside)->get_Name(name.Out());
  return common::FilledText(IDS_WAY_MISSES_POINT, {name.view()});
}

// ---- editing

bool Stationing::Accepts(ISurveyObject* point, const com::Ref<ISurveyObject>& place) const {
  const auto holds = [&](const com::Ref<ISurveyObject>& other) {
    // The place is left out by its address, so a point may be put again where it already is. The
    // caller has to pass the member itself; with a copy, the point would count as used.
    return &other != &place && other && common::IsSameSurveyObject(other, point);
  };
  if (!session_->AcceptsPoint(point, IDS_STATION_AND_OFFSET_TOOL)) return false;
  if (!holds(from) && !holds(to) &&
      std::ranges::none_of(segments, [&](const Segment& segment) { return holds(segment->point); }))
    return true;
  ui::MessageBox(0, os::Text(IDS_USED_POINT), os::Text(IDS_USED_POINT_CAPTION), ui::MB_ICONWARNING);
  return false;
}

// Fixed distances are those that were typed, and there is no next one to be typed in the list. Behind evenly
// spaced stations it leads on to the end, if there are any.
void Stationing::ChangeType(int32_t to) {
  // The count has to be taken before the type changes and empty segments are dropped.
  if (IsEven()) evenCount = static_cast<int>(segments.size());
  type = to;
  if (type == voskSurveyCOGOStationAndOffsetFixedDist) proportional = false;
  // DropEmpty also runs for fixed distances; only the new segment is for even spacing. Three
  // entered segments and an empty one become four: the empty one goes, and a fresh one leads to
  // the end. If none was empty, none is added.
  if (!IsVariable() && DropEmpty() && IsEven() && !segments.empty())
    segments.push_back(std::make_shared<StationSegment>());
}

bool Stationing::DropEmpty() {
  return std::erase_if(segments, [](const Segment& segment) { return segment->IsEmpty(); }) > 0;
}

void Stationing::EndsTyped() {
  const WayKind kind = way.kind();
  if (from && to && (kind == WayKind::kNone || kind == WayKind::kStraight))
    way.SetStraight(common::SurveyPlane(session_->survey()), from, to);
}

// Only an arc has angles, chords and tangents. How far they have led is known where there is a station; what
// stands before it without one counts as it is, but for an angle.
void Stationing::WayChanged(WayKind before) {
  if (before != WayKind::kArc || way.kind() == WayKind::kArc) return;
  double reached = 0;
  for (const Segment& segment : segments) {
    double length = 0;
    // The unit has to be checked before the next line overwrites the type. An angle can't be taken
    // for a length, so without a station it is left with no value.
    if (UnitOf(segment->type) != voskSurveyUOMLength) segment->value = {};
    segment->type = voskSurveyCOGOStationAndOffestSegmentDist;
    // Each length is the way from the previous station. With stations at 30 and 50 metres the
    // values become 30 and 20. If a segment of 5 without a station follows, the reach is 55, and a
    // station at 80 then gets 25. The reach is in metres, the values in the stored unit.
    if (segment->along.vt == VT_R8) {
      common::ConvertUnits(nullptr, StoredUnit(voskSurveyUOMLength), segment->along.dblVal - reached,
                           &length);
      reached = segment->along.dblVal;
      segment->value = com::Variant(length);
    } else if (segment->IsEntered()) {
      common::ConvertUnits(StoredUnit(voskSurveyUOMLength), nullptr, segment->value.dblVal, &length);
      reached += length;
    }
  }
  // Angles that lost their value above may have left empty segments, and fixed distances have no
  // place for these.
  if (type == voskSurveyCOGOStationAndOffsetFixedDist) DropEmpty();
  if (UnitOf(placeBy) != voskSurveyUOMLength) distance = {};
  placeBy = voskSurveyCOGOStationAndOffestSegmentDist;
  if (!segments.empty()) distance = segments.front()->value;
}

// The computation only borrows the line: the next change would store it, though this one may be refused.
int Stationing::CountFixed() {
  int32_t count = 0;
  VARIANT_BOOL edited = VARIANT_TRUE;
  const auto stationing = its();
  if (!stationing || !way.line()) return 0;
  // A new computation, or one that already had changes, counts as edited and isn't reverted below:
  // that would take back more than the borrowed line.
  if (!IsNew(session_->computation)) session_->computation->IsDirty(&edited);
  if (SUCCEEDED(stationing->put_StationingLine(way.Between(from, to))))
    stationing->QueryStationingCount(placeBy, distance, &count);
  if (!edited) session_->computation.As<ISurveyObjectInternal>()->RevertValues();
  // If the line isn't accepted or the query fails, the count is still 0.
  return std::max(count, 0);
}

void Stationing::Fill(int count) {
  while (std::ssize(segments) < count) segments.push_back(std::make_shared<StationSegment>());
  // The segments in front keep their points and offsets: of five filled to three, the first three
  // stay and two go. The count must not be negative, as the cast would make it huge.
  segments.resize(static_cast<std::size_t>(count));
  for (const Segment& segment : segments) {
    segment->type = IsEven() ? voskSurveyCOGOStationAndOffestSegmentDist : placeBy;
    segment->value = IsEven() ? Share(count) : distance;
  }
  if (!IsEven() || count <= 0) return;
  segments.back()->point.Reset();  // it leads to the end
  segments.back()->offset = {};
}

void Stationing::ForgetTyped() {
  for (const Segment& segment : segments) {
    if (!segment->LacksValue()) continue;
    // Without offset and point the segment is empty, so DropEmpty and AddEmpty will take it out.
    segment->offset = {};
    segment->point.Reset();
  }
}

void Stationing::AddEmpty(std::size_t at) {
  const auto place = segments.begin() + std::min(std::ssize(segments), static_cast<std::ptrdiff_t>(at));
  const auto empty = std::make_shared<StationSegment>();
  // The type is read before the insertion, which makes the iterator invalid.
  if (place != segments.begin()) empty->type = (*std::prev(place))->type;
  segments.insert(place, empty);
  // Former empty segments go only after the insertion, since the position counts them. With an
  // empty one before A and B, position 2 lies between A and B; had it been erased first, the new
  // one would land behind B.
  std::erase_if(segments, [&](const Segment& segment) { return segment != empty && segment->IsEmpty(); });
}

// ---- storing

bool Stationing::Save(int stepText, bool computes) {
  if (FAILED(unread_))  // storing would take it out of the stationing
    return session_->Edit(stepText, IDS_WARNING, IDS_STATION_AND_OFFSET,
                          [unread = unread_](ISurveyEditorSketch*) { return unread; });
  // The selected point is taken out of selected_ whatever happens next, so this is tried once. If
  // another start was chosen meanwhile, it gets no coordinate.
  if (const com::Ref<ISurveyObject> selected = std::exchange(selected_, nullptr);
      selected && com::SameObject(selected, from) &&
      !session_->GiveCoordinate(selected, IDS_STATION_AND_OFFSET))
    return false;
  std::u16string told;
  const auto write = [&](ISurveyEditorSketch* sketch) -> HRESULT {
    // Only what is stored can be related to others.
    if (IsNew(session_->computation)) RETURN_IF_FAILED(sketch->StoreObject(session_->computation));
    // The members have to be in the computation before it is computed, as it knows nothing of what
    // was typed.
    RETURN_IF_FAILED(Write(sketch));
    if (computes) told = session_->Compute();
    RETURN_IF_FAILED(sketch->AddObject(session_->computation));
    for (const Segment& segment : segments) {
      // A point without a value stays out, since its segment isn't part of the computation yet.
      if (segment->IsEntered() && segment->point) RETURN_IF_FAILED(sketch->StoreObject(segment->point));
    }
    return S_OK;
  };
  if (!session_->Edit(stepText, IDS_WARNING, IDS_STATION_AND_OFFSET, write)) return false;
  // The results come first: UpdateFeature draws only stations whose way along the line is known.
  ReadResults();
  UpdateFeature();
  session_->owner->StateChanged(false);
  session_->owner->Tell(told);
  return true;
}

// A feature is drawn from station to station, and from the last one to the end, unless all of them stand
// beside the line. The last segment is the end's own.
bool Stationing::LeadsToEnd() const {
  const auto isBeside = [](const Segment& its) { return its->offset.vt == VT_R8 && its->offset.dblVal != 0; };
  // One station on the line is enough. With three segments, offsets of 2 and 2 don't lead to the
  // end, but 2 and none do. A single segment has no station before the end, so it does.
  return IsEven() && to &&
         (segments.size() < 2 || !std::all_of(segments.begin(), segments.end() - 1, isBeside));
}

void Stationing::UpdateFeature() {
  if (!session_->createsFeatures) return;
  const com::Ref<IHostEditSketch> sketch = common::FindEditSketch(session_->editor);
  std::vector<DrawnPoint> stations;
  const std::set<Segment> now(segments.begin(), segments.end());
  // Segments that are no longer in the list can be reached only through given_, which takes over
  // the present ones in the same step.
  for (const Segment& former : std::exchange(given_, segments)) {
    if (!now.contains(former)) former->drawn.TakeOut(sketch);
  }
  for (const Segment& segment : segments) {
    if (segment->along.vt == VT_R8 && segment->point) {
      stations.push_back({&segment->drawn, segment->point});
    } else {
      segment->drawn.TakeOut(sketch, segment->point);
    }
  }
  // While no station is drawn yet, the end is taken out, and the next line puts it behind the
  // stations if there are any.
  if (!LeadsToEnd() || std::ranges::none_of(segments, IsGiven)) end_.TakeOut(sketch);
  if (LeadsToEnd() && !stations.empty()) stations.push_back({&end_, to});
  PutVertices(sketch, stations);
}

HRESULT Stationing::WriteMeasurement(ISurveyEditorSketch* sketch, StationSegment* segment,
                                     ISurveyObject* start, ISurveyObject* end) const {
  // Made once and kept in the segment, so that later steps change the same measurement instead of
  // adding another.
  if (!segment->measurement) {
    com::Ref<ISimpleMeasurementClass> measurements;
    com::Ref<ISimpleMeasurement> made;
    RETURN_IF_FAILED(common::FindPackageClass(session_->computation, voskSurveySOSimpleMeasurement,
                                              CLSID_COGOSimpleMeasClass, &measurements));
    RETURN_IF_FAILED(measurements->NewSimpleMeasurement(session_->survey(), made.Out()));
    segment->measurement = made;
    RETURN_IF_FAILED(made.As<ICOGOSimpleMeas>()->put_SubType(voskSurveyCOGOMeasurementDistance));
  }
  const auto measured = segment->measurement.As<ICOGOSimpleMeas>();
  RETURN_IF_FAILED(
      PutNumber(measured, &ICOGOSimpleMeas::get_Distance, &ICOGOSimpleMeas::put_Distance, segment->value));
  RETURN_IF_FAILED(PutNumber(measured, &ICOGOSimpleMeas::get_OrthoOffset, &ICOGOSimpleMeas::put_OrthoOffset,
                             segment->offset));
  // Either point may be null, where a segment has no station; PutPoint then clears what was
  // stored.
  RETURN_IF_FAILED(
      PutPoint(measured, &ICOGOSimpleMeas::get_FirstPoint, &ICOGOSimpleMeas::putref_FirstPoint, start));
  RETURN_IF_FAILED(
      PutPoint(measured, &ICOGOSimpleMeas::get_SecondPoint, &ICOGOSimpleMeas::putref_SecondPoint, end));
  return sketch->StoreObject(segment->measurement);
}

// The segments as a whole, in the place of those that are stored.
HRESULT Stationing::Write(ISurveyEditorSketch* sketch) {
  const auto stationing = its();
  // Read before anything is written, because it tells below which stations and measurements are
  // left over. This read may fail for a moment, too, and then the step has to stop here.
  const std::vector<StationSegment> old = ReadSegments();
  RETURN_IF_FAILED(unread_);
  std::vector<Segment> entered = segments;
  std::erase_if(entered, [](const Segment& segment) { return !segment->IsEntered(); });

  // One by one, since that takes back the coordinate of its station.
  for (auto i = static_cast<int32_t>(old.size()) - 1; i >= 0; --i) {
    // Going backwards, a removal doesn't shift the indexes of segments that are still to be looked
    // at.
    const com::Ref<ISurveyObject>& point = old[i].point;
    if (point && !Has(entered, &StationSegment::point, point)) RETURN_IF_FAILED(stationing->RemoveSegment(i));
  }
  RETURN_IF_FAILED(stationing->put_FromPoint(from.As<ISurveyPoint>()));
  RETURN_IF_FAILED(stationing->put_ToPoint(to.As<ISurveyPoint>()));
  RETURN_IF_FAILED(stationing->put_Type(type));
  RETURN_IF_FAILED(stationing->put_Proportion(proportional ? VARIANT_TRUE : VARIANT_FALSE));
  if (way.line()) RETURN_IF_FAILED(stationing->put_StationingLine(way.line()));
  // Each measurement starts where the one before it ended. Evenly spaced from 1 to 9 with stations
  // 2 and 3, they run from 1 to 2, 2 to 3 and 3 to 9.
  com::Ref<ISurveyObject> start = from;
  for (const Segment& segment : entered) {
    const com::Ref<ISurveyObject> end = IsEven() && segment == entered.back() ? to : segment->point;
    if (segment->point && IsNew(segment->point)) RETURN_IF_FAILED(sketch->StoreObject(segment->point));
    if (IsMeasured(segment->type)) {
      RETURN_IF_FAILED(WriteMeasurement(sketch, segment.get(), start, end));
    } else {
      // After a change to an angle or a tangent the segment lets go of its measurement, which the
      // loop over the old segments then deletes.
      segment->measurement.Reset();
    }
    start = end;
  }
  RETURN_IF_FAILED(stationing->RemoveAllSegments());
  for (const Segment& segment : entered) {
    // ReadSegments tells the two forms apart by the variant's type.
    const com::Variant value = segment->measurement
                                   ? com::Variant(static_cast<IUnknown*>(segment->measurement.get()))
                                   : segment->value;
    RETURN_IF_FAILED(
        stationing->AddSegment(-1, segment->type, value, segment->offset, segment->point.As<ISurveyPoint>()));
  }
  // Stored with its new segments before the old measurements are deleted, so that it no longer
  // refers to them.
  RETURN_IF_FAILED(sketch->StoreObject(session_->computation));
  for (const StationSegment& segment : old) {
    if (segment.measurement && !Has(entered, &StationSegment::measurement, segment.measurement))
      RETURN_IF_FAILED(common::DeleteObject(sketch, segment.measurement));
  }
  for (const StationSegment& segment : old) {  // from which the next measurement started
    if (segment.point && !Has(entered, &StationSegment::point, segment.point))
      session_->DropMade(sketch, segment.point);
  }
  for (const Segment& segment : segments) {  // one that has lost its value may get another
    // This goes over all segments, not just the entered ones. A reference to a deleted measurement
    // would keep WriteMeasurement from making a new one.
    if (IsGone(segment->measurement)) segment->measurement.Reset();
    if (IsGone(segment->point)) segment->point.Reset();
  }
  return S_OK;
}

}  // namespace linecraft
