#pragma once

#include <deque>

#include "exchange_merger/merge_points.h"
#include "exchange_merger/stored_setups.h"

namespace exchange {

struct GivenSetup;

// `made` is the new object, with the readings in the units of the survey. Null: the survey has it already, it
// was refused, or nothing needs it. `there` is what the survey has of it.
struct GivenSight {
  com::Ref<IDXDataObject> station, target;
  GivenSetup* setup = nullptr;  // null: the file names none
  com::Ref<ISurveyObject> made;
  std::optional<SightReadings> there;
  com::Ref<ISurveyObject> lost;  // the one there, if somebody has deleted its target
};

struct GivenSetup {
  com::Ref<IDXDataObject> station;
  std::vector<GivenSight*> sights;  // but for those with refused targets
  SetupReadings readings;           // with theirs in this order
  com::Ref<ISurveyObject> made;
  StoredSetup* there = nullptr;
  const StoredSetup* like = nullptr;  // of a new one: it may be that one, corrected in the file
};

// The setups and measurements of a field file.
struct GivenSetups {
  HRESULT Read(MergeRun* run, PointMerge* points);
  bool IsEmpty() const { return setups.empty() && sights.empty(); }

  std::deque<GivenSetup> setups;
  std::deque<GivenSight> sights;
};

}  // namespace exchange
