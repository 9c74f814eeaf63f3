#pragma once

#include "exchange_merger/given_setups.h"
#include "exchange_merger/renamed_points.h"

namespace exchange {

// Brings measurements and the setups that they were made from into the survey. They have no names that could
// be found again. A setup that the survey has already is known by its readings, and gets what it lacks. Its
// measurements tell which points have other names by now.
class MeasurementMerge {
 public:
  MeasurementMerge(MergeRun* run, PointMerge* points)
      : run_(*run), points_(*points), names_(run, points), stored_(run->survey) {}
  HRESULT FindStored();  // before the points are stored, which may have other names
  HRESULT Store();

 private:
  HRESULT FindSetups(bool byNewNames);
  HRESULT Compare(GivenSetup* setup);
  HRESULT FindNewNames();
  HRESULT Tell(const GivenSetup& setup);
  HRESULT PutStations();
  HRESULT PutTargets();
  HRESULT StoreSetups();

  MergeRun& run_;
  PointMerge& points_;
  RenamedPoints names_;
  StoredSetups stored_;
  GivenSetups given_;
};

}  // namespace exchange
