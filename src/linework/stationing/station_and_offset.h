#pragma once

#include "linework/construction.h"
#include "linework/records.h"
#include "linework/resource_ids.h"
#include "linework/stationing/stationing_line.h"

namespace linework {

// Stations along a line between two points, each at the end of a segment and moved sideways if wanted. The
// line comes from the map and stays in that reference; computing puts its ends on the points.
class StationAndOffset final : public Construction<StationAndOffset, ICOGOStationAndOffset> {
 public:
  static constexpr int kName = IDS_NAME_STATIONING;
  static constexpr int32_t kSources[] = {voskSurveyCOGOStationAndOffsetRoleFromPoint,
                                         voskSurveyCOGOStationAndOffsetRoleToPoint};

  // ---- the whole
  HRESULT get_Type(int32_t* Type) override;
  HRESULT put_Type(int32_t Type) override {
    return tools_.PutOption(voskSurveyCOGOStationAndOffsetTypeField, Type);
  }
  HRESULT get_Proportion(VARIANT_BOOL* Proportion) override;
  HRESULT put_Proportion(VARIANT_BOOL Proportion) override {
    return tools_.PutOption(voskSurveyCOGOStationAndOffsetProportionField, Proportion);
  }
  HRESULT get_ProportionFactor(double* ProportionFactor) override;
  HRESULT get_Remainder(double* Remainder) override;
  HRESULT put_FromPoint(ISurveyPoint* FromPoint) override {
    return tools_.PutPoint(voskSurveyCOGOStationAndOffsetRoleFromPoint, FromPoint);
  }
  HRESULT get_FromPoint(ISurveyPoint** FromPoint) override {
    return tools_.GetPoint(voskSurveyCOGOStationAndOffsetRoleFromPoint, FromPoint);
  }
  HRESULT put_ToPoint(ISurveyPoint* ToPoint) override {
    return tools_.PutPoint(voskSurveyCOGOStationAndOffsetRoleToPoint, ToPoint);
  }
  HRESULT get_ToPoint(ISurveyPoint** ToPoint) override {
    return tools_.GetPoint(voskSurveyCOGOStationAndOffsetRoleToPoint, ToPoint);
  }
  HRESULT get_StationingLine(IHostPolyline** StationingLine) override;
  HRESULT put_StationingLine(IHostPolyline* StationingLine) override;

  // ---- its segments
  HRESULT get_SegmentCount(int32_t* SegmentCount) override;
  HRESULT AddSegment(int32_t Ndx, voskSurveyCOGOStationAndOffsetSegmentType SegType, VARIANT SegmentOrValue,
                     VARIANT Offset, ISurveyPoint* StationPoint) override;
  HRESULT RemoveSegment(int32_t Ndx) override;
  HRESULT RemoveAllSegments() override;
  HRESULT UpdateSegment(int32_t Ndx, voskSurveyCOGOStationAndOffsetSegmentType SegType,
                        VARIANT SegmentOrValue, VARIANT Offset, ISurveyPoint* StationPoint) override;
  HRESULT GetSegment(int32_t Ndx, voskSurveyCOGOStationAndOffsetSegmentType* SegType,
                     VARIANT* SegmentOrValue) override;
  HRESULT GetOffset(int32_t Ndx, VARIANT* Offset) override;
  HRESULT GetStationingLength(int32_t Ndx, VARIANT* Length) override;
  HRESULT GetStationPoint(int32_t Ndx, ISurveyPoint** Point) override;
  HRESULT QueryStationingCount(voskSurveyCOGOStationAndOffsetSegmentType SegType, VARIANT Value,
                               int32_t* Count) override;

  // ---- computing
  HRESULT CheckState(int32_t StateMask, int32_t* State) override;
  struct Inputs {
    std::optional<StationingLine> line;  // on its points, in the survey's reference
    com::Ref<IHostPolyline> moved;       // the stored one, when it wasn't there yet
    double stretched = 0;                // to get there, as a part of its length
    double straight = 0;                 // between its ends, in metres
    std::vector<StationStep> steps;
    std::vector<double> offsets;
    std::vector<com::Ref<ICOGOSimpleMeas>> measurements;
    bool proportional = false;
  };
  std::optional<Inputs> Gather();
  static Places Solve(const Inputs& inputs);
  bool FindTargets(Targets* targets);
  void Finish(const Inputs& inputs);
  HRESULT Tell(const Inputs& inputs, const Targets& targets);

 private:
  HRESULT Load();  // the segments, when they aren't those of the row
  HRESULT Save(StationRecord next);
  // Into a segment: everything is checked first, then the objects are related.
  HRESULT Fill(StationSegment* segment, int32_t type, const VARIANT& value, const VARIANT& offset,
               ISurveyPoint* point);
  // Ends the relations to what only the old segments have.
  void Release(const StationRecord& old, bool withResults);

  bool IsEven();
  bool IsIndex(int32_t index) const;
  bool IsEnd(ISurveyPoint* point);
  int32_t ClassID(voskSurveyObjectType type);  // of the package's points or measurements
  template <class I>
  com::Ref<I> Related(voskSurveyObjectType type, int32_t id);
  std::optional<double> Metric(const VARIANT& value, int32_t field);  // metres or radians
  com::Ref<IHostPolyline> StoredLine();
  com::Ref<IKVPoint> PointAt(IHostPoint* vertex);
  // As common::FindPointBesideLine.
  std::optional<com::Ref<IKVPoint>> PointBeside(int32_t since = -1);
  // The end of a computed curve that leads beside the stored line's arc, among those that were computed after
  // this time tag; null: the whole line follows such curves.
  std::optional<com::Ref<IKVPoint>> CurveBeside(int32_t since = -1);
  bool PutOnPoints(const com::Ref<IHostPolyline>& line, std::optional<Vec> from, std::optional<Vec> to,
                   Inputs* inputs);
  // Nothing when it isn't where computing puts it.
  std::optional<double> ChainageOf(int32_t station, Vec place);

  struct Way {
    std::vector<std::optional<double>> chainages;
    Places places;
  };

  std::optional<StationRecord> stations_;
  ComputationTools::RowVersion version_ = ComputationTools::kNoVersion;  // that they belong to
  std::optional<Way> way_;                                               // of these stations, on first need
  com::Ref<ISurveyClass> points_, measurements_;
};

}  // namespace linework
