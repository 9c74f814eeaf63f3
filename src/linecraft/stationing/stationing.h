// A stationing as its form edits it. What is changed here is written with the next step.
#pragma once

#include <memory>
#include <vector>

#include "com/variant.h"
#include "idl/linework.h"
#include "linecraft/resource_ids.h"
#include "linecraft/stationing/picked_way.h"
#include "linecraft/tools/linked_shapes.h"
#include "linecraft/tools/tool_session.h"

namespace linecraft {

using SegmentType = voskSurveyCOGOStationAndOffsetSegmentType;

inline constexpr int kSegmentTypes[] = {IDS_SEGMENT_DISTANCE, IDS_SEGMENT_ANGLE, IDS_SEGMENT_CHORD,
                                        IDS_SEGMENT_TANGENT};  // texts; the first type is 1
// What is stored may be of a type that nobody knows.
constexpr int TextOf(SegmentType type) {
  const auto place = static_cast<std::size_t>(type) - 1;
  return kSegmentTypes[place < std::size(kSegmentTypes) ? place : 0];
}

// Distances and chords are measurements; angles and tangents are values of the computation.
constexpr bool IsMeasured(SegmentType type) {
  return type == voskSurveyCOGOStationAndOffestSegmentDist ||
         type == voskSurveyCOGOStationAndOffestSegmentChord;
}
constexpr voskSurveyUOMType UnitOf(SegmentType type) {
  return type == voskSurveyCOGOStationAndOffestSegmentDeltaAngle ? voskSurveyUOMAngle : voskSurveyUOMLength;
}

// Leads to a station. Values are in the units of the class of measurements.
struct StationSegment {
  SegmentType type = voskSurveyCOGOStationAndOffestSegmentDist;
  com::Variant value, offset;
  com::Ref<ISurveyObject> measurement, point;
  com::Variant along = {};  // the way to its station, in metres, once that is computed
  DrawnPart drawn = {};
  bool isTyped = false;  // its offset or its point, before the value

  bool IsEntered() const { return value.vt == VT_R8; }  // else it isn't part of the computation yet
  bool IsEmpty() const { return !IsEntered() && offset.vt != VT_R8 && !point; }
  bool LacksValue() const { return isTyped && !IsEntered() && !IsEmpty(); }
};

class Stationing {
 public:
  using Segment = std::shared_ptr<StationSegment>;
  explicit Stationing(ToolSession* session) : session_(session) {}

  com::Ref<ISurveyObject> from, to;
  PickedWay way;
  int32_t type = voskSurveyCOGOStationAndOffsetSpacedEven;
  bool proportional = false;
  std::vector<Segment> segments;  // evenly spaced, the last one leads to the end and has no point
  // Of each segment of fixed distances
  SegmentType placeBy = voskSurveyCOGOStationAndOffestSegmentDist;
  com::Variant distance;
  int evenCount = 0;  // of stations, when another type than evenly spaced was chosen; 0: none

  void Read();
  void ReadResults();  // of a run since
  void Clear();

  bool IsEven() const { return type == voskSurveyCOGOStationAndOffsetSpacedEven; }
  bool IsVariable() const { return type == voskSurveyCOGOStationAndOffsetVariableDist; }
  const com::Ref<ISurveyObject>& PointOf(const Segment& segment) const {
    return IsEven() && segment == segments.back() ? to : segment->point;
  }
  com::Ref<ISurveyObject> StoredEnd(const com::Ref<ISurveyObject>& end);  // of `from` or `to`
  // Whether the point may go into this place of the stationing. Else the user is told.
  bool Accepts(ISurveyObject* point, const com::Ref<ISurveyObject>& place) const;

  void ChangeType(int32_t to);
  void EndsTyped();  // joins them, unless there is a line from features
  void WayChanged(WayKind before);
  int CountFixed();               // how many of the distances the way has room for
  void Fill(int count);           // with segments of one length, as the type has them
  void TakeDistanceOfSegments();  // they stay as they are
  void ForgetTyped();             // in segments that lack a value
  void AddEmpty(std::size_t at);  // the only one; it goes on in the same way

  // Without computing, the stations stay where they are. False: it was refused, the user was told, and all
  // has been read again.
  bool Save(int stepText, bool computes);

  double factor() const;     // that makes the values fit, if they are proportional
  double remainder() const;  // in metres
  // With fixed distances; a shorter line was picked. An end that is computed anew seldom moves as far.
  bool GoesBeyondWay() const {
    constexpr double kMoved = 0.05;  // metres
    return type == voskSurveyCOGOStationAndOffsetFixedDist && way.line() && remainder() < -kMoved;
  }
  // A point that the line was picked through has moved away from it since, or is gone: with one that was
  // merged, the feature has moved, too. Empty: it needn't.
  std::u16string WhyPickAgain() const;

  // Between the unit of stored values and the user's.
  std::optional<double> ToUI(const com::Variant& stored, voskSurveyUOMType kind) const;
  com::Variant FromUI(std::optional<double> value, voskSurveyUOMType kind) const;

 private:
  com::Ref<ICOGOStationAndOffset> its() const { return session_->computation.As<ICOGOStationAndOffset>(); }
  com::Ref<IUnitbase> StoredUnit(voskSurveyUOMType kind) const;
  com::Variant Share(int count) const;  // of the way
  bool DropEmpty();                     // false: there was none
  void Note(HRESULT read);
  std::vector<StationSegment> ReadSegments();
  bool LeadsToEnd() const;
  void UpdateFeature();
  HRESULT Write(ISurveyEditorSketch* sketch);
  HRESULT WriteMeasurement(ISurveyEditorSketch* sketch, StationSegment* segment, ISurveyObject* start,
                           ISurveyObject* end) const;

  ToolSession* session_;
  DrawnPart end_;                     // of evenly spaced stations
  std::vector<Segment> given_;        // to the feature that is being drawn, if they have points
  com::Ref<ISurveyObject> selected_;  // that a new stationing starts from; it waits for the first step
  HRESULT unread_ = S_OK;             // why a part couldn't be read for a moment: it isn't missing
};

}  // namespace linecraft
