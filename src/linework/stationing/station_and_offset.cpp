/*
 * Keeps stations along a stored line, each with an offset, and computes where they lie. The
 * segments live in a blob of the row: Load brings them into stations_, Save writes a changed copy,
 * and Release then lets go of the objects that no segment names any longer. For computing, Gather
 * collects line, steps and offsets into Inputs; Solve turns these into places, Finish stores what
 * follows from them, and Tell makes the remarks. The computed way is kept in way_ and dropped when
 * segments or line are written or the row is read anew.
 */
#include "linework/stationing/station_and_offset.h"

#include <algorithm>
#include <cmath>

#include "com/errors.h"
#include "com/module.h"
#include "com/persist.h"
#include "common/constructions/survey_plane.h"
#include "common/editing/feature_vertices.h"
#include "common/editing/running_editor.h"
#include "common/map/ground_measure.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "common/points/point_classes.h"
#include "common/points/survey_point_places.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "linework/curves/circular_curve.h"

namespace linework {

namespace {

constexpr int32_t kSegmentRole = voskSurveyCOGOStationAndOffsetRoleSegment;
constexpr int32_t kPointRole = voskSurveyCOGOStationAndOffsetRoleResultPoint;

// These two types take their value and offset from a related measurement. The others keep both in
// the segment itself.
bool IsMeasured(int32_t type) {
  return type == voskSurveyCOGOStationAndOffestSegmentDist ||
         type == voskSurveyCOGOStationAndOffestSegmentChord;
}

// A negative id stands for no object and counts as used, so that Release has nothing to do for it.
bool IsUsed(const StationRecord& stations, int32_t StationSegment::*member, int32_t id) {
  return id < 0 || std::ranges::find(stations.segments, id, member) != stations.segments.end();
}

}  // namespace

// ---- the whole

HRESULT StationAndOffset::get_Type(int32_t* Type) {
  if (!Type) return E_POINTER;
  *Type = tools_.Option(voskSurveyCOGOStationAndOffsetTypeField, voskSurveyCOGOStationAndOffsetSpacedEven);
  return S_OK;
}

HRESULT StationAndOffset::get_Proportion(VARIANT_BOOL* Proportion) {
  if (!Proportion) return E_POINTER;
  // VARIANT_TRUE is -1. Another stored number, such as 1, reads as false.
  const int16_t stored = tools_.Option(voskSurveyCOGOStationAndOffsetProportionField, VARIANT_FALSE);
  *Proportion = stored == VARIANT_TRUE ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT StationAndOffset::get_ProportionFactor(double* ProportionFactor) {
  if (!ProportionFactor) return E_POINTER;
  *ProportionFactor = 1;
  VARIANT_BOOL proportional = VARIANT_FALSE;
  get_Proportion(&proportional);
  // Without proportion the factor is 1, whatever the record still holds from an earlier computing.
  if (!proportional) return S_OK;
  RETURN_IF_FAILED(Load());
  *ProportionFactor = stations_->factor;
  return S_OK;
}

HRESULT StationAndOffset::get_Remainder(double* Remainder) {
  if (!Remainder) return E_POINTER;
  *Remainder = 0;
  RETURN_IF_FAILED(Load());
  *Remainder = stations_->remainder;
  return S_OK;
}

// The survey points that the line was picked from are known by the ids of its vertices. A line without a
// reference lies in that of the survey.
HRESULT StationAndOffset::get_StationingLine(IHostPolyline** StationingLine) {
  if (!StationingLine) return E_POINTER;
  *StationingLine = nullptr;
  com::Ref<IStream> stream;
  com::Ref<IHostPolyline> line;
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(ReadBlob(row_.get(), voskSurveyCOGOStationAndOffsetPolylineField, &stream));
  if (!stream) return S_OK;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPolyline, &line));
  // Switched on before the vertices are loaded, as PointAt gets from a vertex to its survey point
  // by this id.
  if (const auto ids = line.As<IHostVertexIdSwitch>()) ids->SetVertexIdsOn(VARIANT_TRUE);
  RETURN_IF_FAILED(com::LoadObject(stream, line));
  if (FAILED(line->get_SpatialReference(reference.Out())) || !reference)
    line->put_SpatialReference(tools_.Reference());
  return line.CopyTo(StationingLine);
}

HRESULT StationAndOffset::put_StationingLine(IHostPolyline* StationingLine) {
  constexpr int32_t kField = voskSurveyCOGOStationAndOffsetPolylineField;
  // The way was computed along the former line. It goes first, so that it is gone even when
  // writing fails.
  way_.reset();
  if (!StationingLine) return row_->put_Value(kField, com::Variant::Null());
  com::Ref<IStream> stream;
  RETURN_IF_FAILED(NewBlob(&stream));
  RETURN_IF_FAILED(com::SaveObject(stream, StationingLine));
  return WriteBlob(row_.get(), kField, stream);
}

// ---- keeping segments. What can't be read fails here, so that nothing is written over it.

HRESULT StationAndOffset::Load() {
  const ComputationTools::RowVersion version = tools_.Version();
  // The record is good as long as the row has the version it was read at. The blob is read into a
  // local record, and the members change only after that has succeeded; a failed read is therefore
  // tried again at the next call. A row without a blob gives a record with factor 1, remainder 0
  // and no segments.
  if (stations_ && version == version_) return S_OK;
  return com::Guard([&]() -> HRESULT {
    StationRecord stations;
    com::Ref<IStream> stream;
    RETURN_IF_FAILED(ReadBlob(row_.get(), voskSurveyCOGOStationAndOffsetParametersField, &stream));
    if (stream) RETURN_IF_FAILED(ReadStations(stream, &stations));
    stations_ = std::move(stations);
    way_.reset();
    version_ = version;
    return S_OK;
  });
}

HRESULT StationAndOffset::Save(StationRecord next) {
  com::Ref<IStream> stream;
  RETURN_IF_FAILED(NewBlob(&stream));
  RETURN_IF_FAILED(WriteStations(stream, next));
  RETURN_IF_FAILED(WriteBlob(row_.get(), voskSurveyCOGOStationAndOffsetParametersField, stream));
  // Only after the blob is in the row, so that a failed write leaves stations_ as it was. version_
  // isn't touched: where writing gives the row another version, the next Load reads the blob
  // again.
  stations_ = std::move(next);
  way_.reset();
  return S_OK;
}

// Checks the objects, hands the offset to the measurement, relates what isn't related yet and only
// then fills the segment. It doesn't change stations_; the caller puts the segment into a copy of
// the record and saves that. A measured type needs an object in value, any other type takes value
// as it comes.
HRESULT StationAndOffset::Fill(StationSegment* segment, int32_t type, const VARIANT& value,
                               const VARIANT& offset, ISurveyPoint* point) {
  com::Ref<ISurveyObject> measurement;
  const common::SurveyObjectIDs station = common::GetSurveyObjectIDs(point);
  if (point && station.classId != ClassID(voskSurveySOSurveyPoint)) return E_INVALIDARG;
  if (IsMeasured(type)) {
    if (value.vt != VT_UNKNOWN) return E_FAIL;
    measurement = com::Query<ISurveyObject>(value.punkVal);
    const auto segmentFace = com::Query<ICOGOSimpleMeas>(value.punkVal);
    if (!measurement || !segmentFace ||
        common::GetSurveyObjectIDs(measurement).classId != ClassID(voskSurveySOSimpleMeasurement)) {
      return E_INVALIDARG;
    }
    // Computing reads the offset there. A new measurement is stored by the caller, who comes again then: only
    // a stored one can be related.
    com::Variant present;
    VARIANT_BOOL isNew = VARIANT_FALSE;
    measurement->IsNew(&isNew);
    RETURN_IF_FAILED(segmentFace->get_OrthoOffset(&present));
    // Two missing offsets count as the same, so a measurement isn't written just because the
    // absence is expressed in another way.
    if (!common::SameValue(present, offset) && !(common::IsMissing(present) && common::IsMissing(offset))) {
      RETURN_IF_FAILED(segmentFace->put_OrthoOffset(offset));
      if (!isNew) RETURN_IF_FAILED(measurement->Store());
    }
  }

  const int32_t id = common::GetSurveyObjectIDs(measurement).id;
  // Several segments may share one measurement, so it is related only if it isn't yet. A new one
  // has no id to relate by, and its segment keeps -1 until the caller comes again.
  if (id >= 0 && !Related<ISurveyObject>(voskSurveySOSimpleMeasurement, id)) {
    RETURN_IF_FAILED(tools_.Relate(kSegmentRole, measurement));
  }
  // The ends have roles of their own and aren't related as results. The segment still keeps the id
  // of such a point.
  if (station.id >= 0 && !IsEnd(point) && !Related<ISurveyObject>(voskSurveySOSurveyPoint, station.id)) {
    RETURN_IF_FAILED(tools_.Relate(kPointRole, point));
  }
  const bool isAngle = type == voskSurveyCOGOStationAndOffestSegmentDeltaAngle;
  const bool isTangent = type == voskSurveyCOGOStationAndOffestSegmentTangent;
  *segment = {.type = type,
              .measurement = std::max(id, -1),
              .point = std::max(station.id, -1),
              .angle = isAngle ? com::Variant(value) : com::Variant(),
              .tangent = isTangent ? com::Variant(value) : com::Variant(),
              .offset = com::Variant(offset)};
  return S_OK;
}

// Compares the old record with stations_, so it has to come after Save. If the old segments name
// points 7, 7 and 9 and the first is removed, 7 is still used and stays; if the last is removed, 9
// is unrelated, and with withResults its result is deleted as well.
void StationAndOffset::Release(const StationRecord& old, bool withResults) {
  for (const StationSegment& segment : old.segments) {
    if (!IsUsed(*stations_, &StationSegment::measurement, segment.measurement)) {
      tools_.Unrelate(kSegmentRole, {segment.measurement, ClassID(voskSurveySOSimpleMeasurement)});
    }
    if (IsUsed(*stations_, &StationSegment::point, segment.point)) continue;
    // The point is found through its relation, so it must be fetched, and its result deleted,
    // before that relation is removed.
    const auto point = Related<ISurveyPoint>(voskSurveySOSurveyPoint, segment.point);
    if (withResults && point) tools_.DeleteResult(point);
    tools_.Unrelate(kPointRole, {segment.point, ClassID(voskSurveySOSurveyPoint)});
  }
}

// ---- editing segments

HRESULT StationAndOffset::get_SegmentCount(int32_t* SegmentCount) {
  if (!SegmentCount) return E_POINTER;
  *SegmentCount = 0;
  RETURN_IF_FAILED(Load());
  *SegmentCount = static_cast<int32_t>(stations_->segments.size());
  return S_OK;
}

HRESULT StationAndOffset::AddSegment(int32_t Ndx, voskSurveyCOGOStationAndOffsetSegmentType SegType,
                                     VARIANT SegmentOrValue, VARIANT Offset, ISurveyPoint* StationPoint) {
  return com::Guard([&]() -> HRESULT {
    StationSegment segment;
    RETURN_IF_FAILED(Load());
    RETURN_IF_FAILED(Fill(&segment, SegType, SegmentOrValue, Offset, StationPoint));
    StationRecord next = *stations_;
    // An index outside the segments appends. With three segments, 1 inserts before the second,
    // while 3 and -1 both add at the end.
    next.segments.insert(IsIndex(Ndx) ? next.segments.begin() + Ndx : next.segments.end(), segment);
    return Save(std::move(next));
  });
}

HRESULT StationAndOffset::RemoveSegment(int32_t Ndx) {
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(Load());
    if (!IsIndex(Ndx)) return E_FAIL;
    const StationRecord old = *stations_;
    StationRecord next = old;
    next.segments.erase(next.segments.begin() + Ndx);
    RETURN_IF_FAILED(Save(std::move(next)));
    Release(old, true);
    return S_OK;
  });
}

// Who fills the computation anew with the same points finds their coordinates still there.
HRESULT StationAndOffset::RemoveAllSegments() {
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(Load());
    const StationRecord old = *stations_;
    // Factor and remainder outlast the segments; Finish replaces them when the next computing
    // gives others.
    RETURN_IF_FAILED(Save({.factor = old.factor, .remainder = old.remainder}));
    Release(old, false);
    return S_OK;
  });
}

HRESULT StationAndOffset::UpdateSegment(int32_t Ndx, voskSurveyCOGOStationAndOffsetSegmentType SegType,
                                        VARIANT SegmentOrValue, VARIANT Offset, ISurveyPoint* StationPoint) {
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(Load());
    if (!IsIndex(Ndx)) return E_INVALIDARG;
    const StationRecord old = *stations_;
    StationRecord next = old;
    // The new objects are related before Release looks at the old ones, so an object that the
    // segment names before and after keeps its relation throughout.
    RETURN_IF_FAILED(Fill(&next.segments[Ndx], SegType, SegmentOrValue, Offset, StationPoint));
    RETURN_IF_FAILED(Save(std::move(next)));
    Release(old, true);
    return S_OK;
  });
}

// ---- reading segments

HRESULT StationAndOffset::GetSegment(int32_t Ndx, voskSurveyCOGOStationAndOffsetSegmentType* SegType,
                                     VARIANT* SegmentOrValue) {
  if (!SegType || !SegmentOrValue) return E_POINTER;
  *SegType = static_cast<voskSurveyCOGOStationAndOffsetSegmentType>(0);
  common::ClearVariantToNull(SegmentOrValue);
  RETURN_IF_FAILED(Load());
  if (!IsIndex(Ndx)) return E_INVALIDARG;
  const StationSegment& segment = stations_->segments[Ndx];
  com::Variant value;
  if (IsMeasured(segment.type)) {
    const auto measurement = Related<IUnknown>(voskSurveySOSimpleMeasurement, segment.measurement);
    // Asked right after Related, which began the reading. A measurement that couldn't be read is a
    // failure here; one that is merely not found leaves the value unset, and the type is still
    // told.
    RETURN_IF_FAILED(tools_.Unread());
    if (measurement) value = com::Variant(measurement.get());
  } else if (segment.type == voskSurveyCOGOStationAndOffestSegmentDeltaAngle) {
    value = segment.angle;
  } else if (segment.type == voskSurveyCOGOStationAndOffestSegmentTangent) {
    value = segment.tangent;
  }
  *SegType = static_cast<voskSurveyCOGOStationAndOffsetSegmentType>(segment.type);
  return value.CopyTo(SegmentOrValue);
}

HRESULT StationAndOffset::GetOffset(int32_t Ndx, VARIANT* Offset) {
  if (!Offset) return E_POINTER;
  common::ClearVariantToNull(Offset);
  RETURN_IF_FAILED(Load());
  if (!IsIndex(Ndx)) return E_INVALIDARG;
  const StationSegment& segment = stations_->segments[Ndx];
  // For a measured segment the offset in the record is passed over: the measurement's own counts,
  // the one that computing reads.
  if (!IsMeasured(segment.type)) return segment.offset.CopyTo(Offset);
  const auto measurement = Related<ICOGOSimpleMeas>(voskSurveySOSimpleMeasurement, segment.measurement);
  RETURN_IF_FAILED(tools_.Unread());
  return measurement ? measurement->get_OrthoOffset(Offset) : E_FAIL;
}

HRESULT StationAndOffset::GetStationPoint(int32_t Ndx, ISurveyPoint** Point) {
  if (!Point) return E_POINTER;
  *Point = nullptr;
  RETURN_IF_FAILED(Load());
  if (!IsIndex(Ndx)) return E_INVALIDARG;
  // Evenly spaced, the last station is the to point itself: with four segments, index 3 answers
  // with it and the id in the segment isn't looked at.
  if (IsEven() && Ndx + 1 == static_cast<int32_t>(stations_->segments.size())) return get_ToPoint(Point);
  const auto point = Related<ISurveyPoint>(voskSurveySOSurveyPoint, stations_->segments[Ndx].point);
  RETURN_IF_FAILED(tools_.Unread());
  return point ? point.CopyTo(Point) : E_FAIL;
}

HRESULT StationAndOffset::GetStationingLength(int32_t Ndx, VARIANT* Length) {
  if (!Length) return E_POINTER;
  common::ClearVariantToNull(Length);
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(Load());
    if (!IsIndex(Ndx)) return E_INVALIDARG;
    const com::Ref<IHostPolyline> stored = StoredLine();
    if (!stored) return E_FAIL;
    const StationingLine line(stored);
    if (IsEven() && Ndx + 1 == static_cast<int32_t>(stations_->segments.size())) {
      return com::Variant(line.Size().length).CopyTo(Length);
    }
    const auto point = Related<IKVPoint>(voskSurveySOSurveyPoint, stations_->segments[Ndx].point);
    const auto place = tools_.PositionOf(point.get());
    if (!place) return E_FAIL;
    // The computed way is asked first. Only a point that no longer lies at its computed place, or
    // has none, is measured at the part of the line that is nearest to it.
    if (const auto chainage = ChainageOf(Ndx, *place)) return com::Variant(*chainage).CopyTo(Length);
    const auto position = tools_.HostPointAt(*place);
    if (!position) return E_UNEXPECTED;
    com::Ref<IHostSpatialReference> reference;
    stored->get_SpatialReference(reference.Out());
    // Chainages are measured along the stored line in its own reference, so the position has to be
    // brought there first.
    RETURN_IF_FAILED(position->Project(reference));
    const auto chainage = line.ChainageOf(position);
    return chainage ? com::Variant(*chainage).CopyTo(Length) : E_FAIL;
  });
}

// Beside a bend another part of the line may be nearer than the one that leads to the station.
std::optional<double> StationAndOffset::ChainageOf(int32_t station, Vec place) {
  constexpr double kTolerance = 1e-3;
  if (!way_) {
    // Set before computing, so that a failure leaves an empty way and isn't repeated for every
    // station that is asked for.
    way_.emplace();
    const auto inputs = Gather();
    const auto stations =
        inputs ? PlaceStations(inputs->line->Size(), inputs->steps, inputs->proportional) : std::nullopt;
    if (stations) way_ = {stations->chainages, Solve(*inputs)};
  }
  const auto index = static_cast<std::size_t>(station);
  if (index >= way_->places.size() || !way_->places[index]) return {};
  // A point 0.0004 from its computed place still takes the computed chainage. One 0.02 away has
  // been moved since, and the caller measures it anew.
  return common::Distance(*way_->places[index], place) < kTolerance ? way_->chainages[index] : std::nullopt;
}

HRESULT StationAndOffset::QueryStationingCount(voskSurveyCOGOStationAndOffsetSegmentType SegType,
                                               VARIANT Value, int32_t* Count) {
  if (!Count) return E_POINTER;
  *Count = 0;
  if (Value.vt != VT_R8) return E_INVALIDARG;
  const bool isAngle = SegType == voskSurveyCOGOStationAndOffestSegmentDeltaAngle;
  const auto value = Metric(Value, isAngle ? voskSurveyCOGOSimpleMeasDir : voskSurveyCOGOSimpleMeasLength);
  const com::Ref<IHostPolyline> line = StoredLine();
  if (!value || !line) return E_FAIL;
  com::Ref<IHostPoint> start, end;
  Inputs inputs;
  line->get_FromPoint(start.Out());
  line->get_ToPoint(end.Out());
  // They may have moved since the line was picked or stored.
  const bool isPlaced =
      PutOnPoints(line, tools_.PositionOf(PointAt(start)), tools_.PositionOf(PointAt(end)), &inputs);
  // If an end can't be placed, the line is counted along as it was stored. Otherwise it is first
  // fitted between the present positions; that line is a copy read from the row, and nothing is
  // written back.
  const auto count =
      CountStations(isPlaced ? inputs.line->Size() : StationingLine(line).Size(), {SegType, *value});
  if (!count) return E_FAIL;
  *Count = *count;
  return S_OK;
}

bool StationAndOffset::IsEven() {
  int32_t type = 0;
  return SUCCEEDED(get_Type(&type)) && type == voskSurveyCOGOStationAndOffsetSpacedEven;
}

// Looks into stations_ without loading, so it may be called only after Load has succeeded.
bool StationAndOffset::IsIndex(int32_t index) const {
  return index >= 0 && index < static_cast<int32_t>(stations_->segments.size());
}

bool StationAndOffset::IsEnd(ISurveyPoint* point) {
  com::Ref<ISurveyPoint> from, to;
  get_FromPoint(from.Out());
  get_ToPoint(to.Out());
  return common::IsSameSurveyObject(point, from) || common::IsSameSurveyObject(point, to);
}

// Looks for the class once and keeps it in points_ or measurements_. Types other than survey
// points are all taken for simple measurements. While the class isn't found, the search is
// repeated at each call.
int32_t StationAndOffset::ClassID(voskSurveyObjectType type) {
  const bool isPoint = type == voskSurveySOSurveyPoint;
  com::Ref<ISurveyClass>& known = isPoint ? points_ : measurements_;
  int32_t id = -2;  // no object's
  if (!known) {
    const CLSID extension = isPoint ? CLSID_KVPointClass : CLSID_COGOSimpleMeasClass;
    common::FindPackageClass(row_.get(), type, extension, &known);
  }
  if (known) known->get_ID(&id);
  return id;
}

template <class I>
com::Ref<I> StationAndOffset::Related(voskSurveyObjectType type, int32_t id) {
  // Begins a new reading each time, so that Unread afterwards speaks of this object and not of an
  // earlier one.
  tools_.BeginReading();
  const com::Ref<ISurveyObject> object = tools_.FindRelated({id, ClassID(type)});
  return object.As<I>();
}

// Values outside measurements are in the units of the measurements' class as well.
std::optional<double> StationAndOffset::Metric(const VARIANT& value, int32_t field) {
  com::Ref<IUnitbase> unit;
  double result = 0;
  // Called for what it leaves behind: it fills measurements_, whose schema knows the unit of the
  // field.
  ClassID(voskSurveySOSimpleMeasurement);
  const auto schema = measurements_.As<ISchema>();
  if (value.vt != VT_R8 || !schema || FAILED(schema->GetUnitbase(field, unit.Out(), nullptr))) return {};
  if (FAILED(common::ConvertUnits(unit, nullptr, value.dblVal, &result))) return {};
  return result;
}

// ---- computing

// It doesn't read the points between its ends. Computing tells which one has left the line or is gone, each
// time until that is picked anew.
HRESULT StationAndOffset::CheckState(int32_t StateMask, int32_t* State) {
  int32_t computed = 0;
  const HRESULT checked = Construction::CheckState(StateMask, State);
  RETURN_IF_FAILED(checked);
  return com::Guard([&] {
    // The line is searched only if the caller asks for this bit and the base class hasn't set it
    // already.
    if (!(StateMask & ~*State & voskSurveyComputationStateOutOfDate)) return checked;
    if (!PointBeside() && !CurveBeside().value_or(nullptr)) return checked;
    if (SUCCEEDED(row_->get_LatestComputed(&computed)) &&
        (PointBeside(computed).value_or(nullptr) || CurveBeside(computed).value_or(nullptr)))
      *State |= voskSurveyComputationStateOutOfDate;
    return S_FALSE;
  });
}

std::optional<com::Ref<IKVPoint>> StationAndOffset::PointBeside(int32_t since) {
  return common::FindPointBesideLine(common::DatasetOf(row_.get()), StoredLine(), since);
}

// With its radius or its side alone, neither end of a curve moves.
std::optional<com::Ref<IKVPoint>> StationAndOffset::CurveBeside(int32_t since) {
  com::Ref<ISurvey> survey;
  com::Ref<IHostSegmentEnumerator> segments;
  int unknown = 0;
  row_->get_Survey(survey.Out());
  const common::SurveyPlane plane(survey);
  const auto line = StoredLine().As<IHostCurve>();
  if (!line || FAILED(line->Segments(segments.Out()))) return {};
  for (com::Ref<IHostSegment> segment; segments->Next(segment.Out(), nullptr, nullptr) == S_OK && segment;) {
    com::Ref<IHostPoint> from, to;
    ++unknown;
    const auto drawn = segment.As<IHostCircularArc>() ? plane.Place(segment) : std::nullopt;
    if (!drawn) continue;
    segment->get_FromPoint(from.Out());
    segment->get_ToPoint(to.Out());
    for (const com::Ref<IKVPoint>& end : {PointAt(from), PointAt(to)}) {
      com::Ref<ISurveyObject> maker;
      int32_t computed = 0;
      const auto place = tools_.CurrentCoordinate(end).As<ICoordinate>();
      if (place) place->get_Computation(maker.Out());
      const auto curve = maker.As<IComputation>();
      // Curves computed no later than since are passed over, so that a caller can ask for newer
      // ones alone.
      if (!curve || FAILED(curve->get_LatestComputed(&computed)) || computed <= since) continue;
      const auto arc = ArcOf(curve);
      // The sums of the ends are twice the middles of the chords, hence the doubled tolerance.
      // They don't depend on direction: a curve from (0, 0) to (10, 0) and an arc drawn back from
      // (10, 0) to (0, 0) both give (10, 0).
      if (!arc ||
          common::Distance(arc->from + arc->end, drawn->start + drawn->end) > 2 * common::kWorthTelling)
        continue;  // that one leads elsewhere
      // How far the middle of the drawn arc lies off the computed circle. With a radius of 100 and
      // a middle 100.3 from the centre, it is 0.3 outside. The ends alone wouldn't show another
      // radius or side.
      const double beside =
          common::Distance(arc->centre, drawn->middle) - common::Distance(arc->centre, arc->end);
      if (std::abs(beside) > common::kWorthTelling) return end;
      --unknown;
      break;
    }
  }
  return unknown ? std::nullopt : std::optional(com::Ref<IKVPoint>());
}

// Reads a new line from the row at each call, so callers may move what they get; the row changes
// only through put_StationingLine. Null stands for no line as well as for one that can't be read.
com::Ref<IHostPolyline> StationAndOffset::StoredLine() {
  com::Ref<IHostPolyline> line;
  get_StationingLine(line.Out());
  return line;
}

// The id of a vertex is that of its survey point, and only positive ones name a point. That the
// point is gone is an ordinary case here and gives null.
com::Ref<IKVPoint> StationAndOffset::PointAt(IHostPoint* vertex) {
  int32_t id = 0;
  com::Ref<ISurveyPoint> point;
  const com::ExpectedFailure mayBeGone;
  const auto points = common::DatasetOf(row_.get()).As<ISurveyPointContainer>();
  if (!vertex || FAILED(vertex->get_ID(&id)) || id <= 0 || !points ||
      FAILED(points->get_Point(id, point.Out())))
    return nullptr;
  return point.As<IKVPoint>();
}

// Moves the stored line in its own reference and a copy in the survey's. Each time it is the ends that count:
// projecting the whole line would make chords of its arcs.
bool StationAndOffset::PutOnPoints(const com::Ref<IHostPolyline>& line, std::optional<Vec> from,
                                   std::optional<Vec> to, Inputs* inputs) {
  if (!from || !to) return false;
  com::Ref<IHostSpatialReference> own;
  com::Ref<IHostClone> copied;
  const auto start = tools_.HostPointAt(*from), end = tools_.HostPointAt(*to);
  line->get_SpatialReference(own.Out());
  if (!start || !end || FAILED(start->Project(own)) || FAILED(end->Project(own))) return false;
  const StationingLine fitting(line);
  // Taken before FitLine, which moves this same line.
  const double before = fitting.Size().length;
  const HRESULT fitted = FitLine(line, start, end);
  if (FAILED(fitted)) return false;
  // Another success than S_OK leaves moved empty, and Finish then has no line to store.
  if (fitted == S_OK) inputs->moved = line;
  // The change as a share of the new length: from 98 to 100 it is 0.02. It is negative when the
  // line became shorter.
  inputs->stretched = 1 - before / fitting.Size().length;
  inputs->straight = common::Distance(*from, *to);

  if (FAILED(line.As<IHostClone>()->Clone(copied.Out()))) return false;
  const auto working = copied.As<IHostPolyline>();
  const com::Ref<IHostSpatialReference> survey = tools_.Reference();
  // Where there is a plain ratio between the units, the copy isn't projected and its arcs stay
  // arcs. Fitting it between the ends in the survey's reference then gives it its size.
  if (!common::PlanarUnitRatio(own, survey)) working->Project(survey);
  working->put_SpatialReference(survey);
  if (FAILED(FitLine(working, tools_.HostPointAt(*from), tools_.HostPointAt(*to)))) return false;
  inputs->line.emplace(working);
  return true;
}

std::optional<StationAndOffset::Inputs> StationAndOffset::Gather() {
  Inputs inputs;
  VARIANT_BOOL proportional = VARIANT_FALSE;
  // No segments means nothing to compute, and it keeps the division for the even step below from
  // dividing by zero.
  if (FAILED(Load()) || stations_->segments.empty()) return {};
  const com::Ref<IHostPolyline> line = StoredLine();
  const auto from = tools_.PositionOf(voskSurveyCOGOStationAndOffsetRoleFromPoint);
  const auto to = tools_.PositionOf(voskSurveyCOGOStationAndOffsetRoleToPoint);
  if (!line || !PutOnPoints(line, from, to, &inputs)) return {};
  get_Proportion(&proportional);
  inputs.proportional = proportional != VARIANT_FALSE;

  // A line of 100 with four segments has steps of 25, measured on the line as it now fits between
  // its ends.
  const double evenStep = inputs.line->Size().length / double(stations_->segments.size());
  const bool even = IsEven();
  const auto measurements = tools_.RelatedByID(voskSurveySOSimpleMeasurement, kSegmentRole);
  for (const StationSegment& segment : stations_->segments) {
    std::optional<double> value, offset;
    // A place is added even when the segment has no measurement. Measurements, steps and offsets
    // thus share the index of the segment, which Solve and Finish rely on.
    auto& measurement = inputs.measurements.emplace_back();
    if (IsMeasured(segment.type)) {
      const auto found = measurements.find(segment.measurement);
      if (found != measurements.end()) measurement = found->second.As<ICOGOSimpleMeas>();
      value = tools_.Measured(measurement, voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength);
      offset = tools_.Measured(measurement, voskSurveyCOGOSimpleMeasOrthoOffset, voskSurveyUOMLength);
    } else {
      const bool isAngle = segment.type == voskSurveyCOGOStationAndOffestSegmentDeltaAngle;
      value = isAngle ? Metric(segment.angle, voskSurveyCOGOSimpleMeasDir)
                      : Metric(segment.tangent, voskSurveyCOGOSimpleMeasLength);
      offset = Metric(segment.offset, voskSurveyCOGOSimpleMeasLength);
    }
    // Even spacing passes over the segment's own type and value, though its offset still counts.
    // Otherwise a value that is missing goes in as 0.
    inputs.steps.push_back(even ? StationStep{voskSurveyCOGOStationAndOffestSegmentDist, evenStep}
                                : StationStep{segment.type, value.value_or(0)});
    inputs.offsets.push_back(offset.value_or(0));
  }
  return inputs;
}

Places StationAndOffset::Solve(const Inputs& inputs) {
  const auto stations = PlaceStations(inputs.line->Size(), inputs.steps, inputs.proportional);
  if (!stations) return {};
  Places places;
  for (std::size_t i = 0; i < stations->chainages.size(); ++i) {
    const auto& chainage = stations->chainages[i];
    // A station without a chainage gets an empty place instead of being left out, so that the
    // places keep the order of the segments.
    places.push_back(chainage ? inputs.line->At(*chainage, inputs.offsets[i]) : std::nullopt);
  }
  return places;
}

// The ends are where they are. Evenly spaced, the last station is the to point.
bool StationAndOffset::FindTargets(Targets* targets) {
  if (FAILED(Load())) return false;
  com::Ref<ISurveyPoint> from, to;
  get_FromPoint(from.Out());
  get_ToPoint(to.Out());
  auto points = tools_.RelatedByID(voskSurveySOSurveyPoint, kPointRole);
  for (const auto& end : {from, to}) points.erase(common::GetSurveyObjectIDs(end).id);
  for (const StationSegment& segment : stations_->segments) {
    // Extracting takes the point out of the map, so it becomes a target once: segments with the
    // points 7, 9 and 7 give 7, 9 and null.
    const auto found = points.extract(segment.point);  // it lies at the first of its stations
    targets->push_back(found ? found.mapped().As<ISurveyPoint>() : nullptr);
  }
  const auto missing = std::ranges::count_if(*targets, [](const auto& target) { return !target; });
  // Four even segments need three points of their own and one null for the to point. A further
  // null means that a point is missing or used twice.
  return !IsEven() || missing == 1;
}

void StationAndOffset::Finish(const Inputs& inputs) {
  // Used below without a check, so Finish may only be given inputs whose stations can be placed.
  const auto stations = PlaceStations(inputs.line->Size(), inputs.steps, inputs.proportional);
  // Only then have the steps changed without anyone measuring them. In all other cases the
  // measured lengths stay as they were observed.
  const bool isSpreadAnew = inputs.moved && IsEven();
  double from = 0, fromOffset = 0;
  way_.reset();
  for (std::size_t i = 0; i < inputs.steps.size(); ++i) {
    if (const auto& to = stations->chainages[i]) {
      if (inputs.measurements[i]) {
        if (isSpreadAnew) {
          tools_.PutMeasured(inputs.measurements[i], voskSurveyCOGOSimpleMeasLength, voskSurveyUOMLength,
                             com::Variant(inputs.steps[i].value));
          inputs.measurements[i].As<ISurveyObject>()->Store();
        }
        // Each shape begins at the last station that was placed: chainages of 25 and 50 give the
        // parts from 0 to 25 and from 25 to 50.
        const auto shape = inputs.line->Between(from, fromOffset, *to, inputs.offsets[i]);
        tools_.StoreShape(inputs.measurements[i], shape);
      }
      from = *to;
    }
    fromOffset = inputs.offsets[i];
  }
  if (inputs.moved) {  // maybe onto other points than those that it was picked between
    com::Ref<ISurveyPoint> start, end;
    get_FromPoint(start.Out());
    get_ToPoint(end.Out());
    common::LinkEnds(inputs.moved, start, end);
    // This is the line in its own reference, not the copy in the survey's that the stations were
    // computed on.
    put_StationingLine(inputs.moved);
  }
  // An unchanged result isn't written, which spares the row a change at each computing.
  if (stations->factor == stations_->factor && stations->remainder == stations_->remainder) return;
  StationRecord next = *stations_;
  next.factor = stations->factor;
  next.remainder = stations->remainder;
  Save(std::move(next));
}

// Between its points nobody knows how a curve was designed that wasn't computed. A new one lies about as far
// beside the line as that has moved aside where it was stretched: seldom so far when its ends were only
// adjusted again.
HRESULT StationAndOffset::Tell(const Inputs& inputs, const Targets& targets) {
  const double length = inputs.line->Size().length, stretched = std::abs(inputs.stretched);
  // No line of this length leads farther away from the straight one.
  const double aside = std::sqrt(std::max(length * length - inputs.straight * inputs.straight, 0.0)) / 2;
  com::Ref<IKVPoint> to;
  com::String name;
  const auto beside = PointBeside(), curve = CurveBeside();
  // One remark is made, the most definite first: a point or curve that can be named, then the
  // stretching, then a lost point.
  if (beside && *beside) return RemarkOn(*beside, IDS_MISSES_POINT);
  if (curve && *curve) return RemarkOn(*curve, IDS_BESIDE_CURVE);
  // Stretching is only a guess, made when the curves couldn't all be compared. With the 30 from
  // above and a share of 0.02, the line may have moved 0.6 aside. A straight line has nothing
  // aside and isn't remarked on.
  if (!curve && aside * stretched > common::kWorthTelling &&
      SUCCEEDED(tools_.GetPoint(voskSurveyCOGOStationAndOffsetRoleToPoint, to.Out()))) {
    to->get_Name(name.Out());
    return Explain(S_FALSE, IDS_STRETCHED, name, common::LengthText(length * stretched));
  }
  return beside ? Explain(S_FALSE, IDS_LOST_POINT) : tools_.TellAveraged(targets);
}

}  // namespace linework
