// What the reports of total-station computations have in common: setups, sights and their results.
#pragma once

#include <set>

#include "idl/stationwork.h"
#include "reports/sights.h"
#include "reports/writing.h"

namespace stationsheets {

using reports::Group;
using reports::Residuals;
using reports::Sight;
using reports::SightsFrom;
using reports::Write;
using reports::Writing;

struct Station {
  com::Ref<ISurveyPoint> point;
  com::Ref<ICompositeMeasurement> setup;
};
std::vector<Station> StationsOf(ISurveyObject* computation);  // in the order of a traverse or network

// Distinct points, whatever their classes.
class PointSet {
 public:
  bool Add(ISurveyObject* point);  // false: it was there
  int32_t size() const { return static_cast<int32_t>(points_.size()); }

 private:
  std::set<std::pair<int32_t, int32_t>> points_;
};

reports::Columns MeasurementColumns(const Writing& report);
void WriteSetup(Writing& report, IUnknown* parent, int32_t id, const Station& station);
// `codesByName`: "Clockwise" and not "1".
void WriteSight(Writing& report, Group& group, const com::Variant& origin, const Sight& sight,
                const reports::Columns& columns, bool codesByName, Write when);

// What is computed for a station; distances to known points are used for it or not.
enum class Found { kOrientation, kPosition, kPositionByDistances };

// Setup, sights, statistics, limits and results of a single station.
void WriteSingleSetup(Writing& report, IUnknown* parent, const Station& station, Found found);

HRESULT WriteTacheometry(Writing& report);
HRESULT WriteResection(Writing& report);
HRESULT WriteFreeStation(Writing& report);
HRESULT WriteTraverse(Writing& report);
HRESULT WriteAdjustment(Writing& report);

}  // namespace stationsheets
