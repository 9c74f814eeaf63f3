// What the computations hand out one by one. These enumerations end with E_FAIL.
#pragma once

#include <vector>

#include "com/object.h"
#include "stationwork/computations/stations.h"

namespace stationwork {

// Target and measurement go out together: NextMeasData succeeds only where both references give
// their interface.
struct MeasurementData {
  com::Ref<ISurveyObject> measurement, target;
  bool active = true;
};

class MeasurementDataList final : public com::Object<MeasurementDataList, IEnumMeasurementData> {
 public:
  HRESULT FinalConstruct(std::vector<MeasurementData> entries) {
    entries_ = std::move(entries);
    return S_OK;
  }
  // Only the position goes back. The entries stay as FinalConstruct took them, so a second pass
  // hands out the same ones.
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }
  HRESULT NextMeasData(ISimpleMeasurement** Measurement, ISurveyPoint** TargetPoint,
                       VARIANT_BOOL* IsActive) override {
    if (!Measurement || !TargetPoint) return E_POINTER;
    *Measurement = nullptr;
    *TargetPoint = nullptr;
    // at_ stops at the size and doesn't pass it, so each further call fails, too, until Reset.
    if (at_ == entries_.size()) return E_FAIL;
    const MeasurementData& entry = entries_[at_++];
    entry.measurement.As<ISimpleMeasurement>().CopyTo(Measurement);
    entry.target.As<ISurveyPoint>().CopyTo(TargetPoint);
    if (IsActive) *IsActive = entry.active ? VARIANT_TRUE : VARIANT_FALSE;
    // at_ has moved on by now. An entry that lacks one of the two therefore looks like the end to
    // a loop that stops at the first failure, while another call would give the entry after it.
    return *Measurement && *TargetPoint ? S_OK : E_FAIL;
  }

 private:
  std::vector<MeasurementData> entries_;
  std::size_t at_ = 0;
};

struct PointData {
  com::Ref<ISurveyObject> point, coordinate;  // the coordinate may be missing
  voskSurveyPointUsageType usage = voskSurveyPointUsageUnknown;
  bool active = true;
};

class PointDataList final : public com::Object<PointDataList, IEnumPointData> {
 public:
  HRESULT FinalConstruct(std::vector<PointData> entries) {
    entries_ = std::move(entries);
    return S_OK;
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }
  HRESULT NextPointData(ISurveyPoint** Point, ICoordinate** Coordinate, voskSurveyPointUsageType* Usage,
                        VARIANT_BOOL* IsActive) override {
    // Checked before at_ moves, so that a call without these pointers skips no entry. The other
    // two may be null.
    if (!Point || !Coordinate) return E_POINTER;
    *Point = nullptr;
    *Coordinate = nullptr;
    if (at_ == entries_.size()) return E_FAIL;
    const PointData& entry = entries_[at_++];
    entry.point.As<ISurveyPoint>().CopyTo(Point);
    // Unlike a missing target in MeasurementDataList, a missing coordinate doesn't fail the call:
    // callers have to check *Coordinate even after S_OK.
    entry.coordinate.As<ICoordinate>().CopyTo(Coordinate);
    if (Usage) *Usage = entry.usage;
    if (IsActive) *IsActive = entry.active ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }

 private:
  std::vector<PointData> entries_;
  std::size_t at_ = 0;
};

// Each reader has one of its own.
class MeasurementResultList final : public com::Object<MeasurementResultList, IEnumMeasurementResult> {
 public:
  struct Entry {
    Sight sight;
    Place place;
  };
  HRESULT FinalConstruct(std::vector<Entry> entries) {
    entries_ = std::move(entries);
    return S_OK;
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }
  HRESULT NextMeasResult(IPolarMeasurement** Measurement, ISurveyObject** TargetPoint,
                         ISurveyCoordinate** TargetCoordinate, int32_t* PointRole) override {
    // All four are optional here. Those given are cleared first, so that at the end a caller finds
    // null and the role -1 instead of values from the entry before.
    if (Measurement) *Measurement = nullptr;
    if (TargetPoint) *TargetPoint = nullptr;
    if (TargetCoordinate) *TargetCoordinate = nullptr;
    if (PointRole) *PointRole = -1;
    if (at_ == entries_.size()) return E_FAIL;
    // These refer into entries_, which nothing changes after FinalConstruct.
    const auto& [sight, place] = entries_[at_++];
    // Results are attached when an entry is read and not when the list is filled, and also if the
    // caller wants neither object.
    const com::Ref<ISurveyObject> measurement = WithResults(sight);
    const com::Ref<ISurveyCoordinate> coordinate = WithResults(place);
    if (Measurement) measurement.As<IPolarMeasurement>().CopyTo(Measurement);
    if (TargetPoint) place.point.CopyTo(TargetPoint);
    if (TargetCoordinate) coordinate.CopyTo(TargetCoordinate);
    if (PointRole) *PointRole = sight.pointRole;
    return S_OK;
  }

 private:
  std::vector<Entry> entries_;
  std::size_t at_ = 0;
};

}  // namespace stationwork
