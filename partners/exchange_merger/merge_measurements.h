#pragma once

#include <unordered_set>

#include "exchange_merger/renamed_points.h"
#include "exchange_merger/stored_setups.h"
#include "idl/stationwork.h"

namespace exchange {

// Brings measurements and the setups that they were made from into the survey. They have no names that could
// be found again. A setup that the survey has already is known by its readings, and gets what it lacks. Its
// measurements tell which points have other names by now.
class MeasurementMerge {
 public:
  MeasurementMerge(MergeRun* run, PointMerge* points) : run_(*run), points_(*points), names_(run, points) {}
  HRESULT FindStored();  // before the points are stored, which may have other names
  HRESULT Store();

 private:
  // What a measurement belongs to, by its parents. Later ones win: codes come after what the converter knew.
  struct Sight {
    com::Ref<IDXDataObject> object;
    com::Ref<IDXDataObject> origin, destination, setup;
    SightReadings readings;
    com::Ref<ISurveyObject> stored;
    bool isThere = false;          // before this import
    com::Ref<ISurveyObject> lost;  // that one, if its target was deleted
    int32_t id = 0;                // in the merger
  };
  struct Station {
    com::Ref<IDXDataObject> object, point;
    std::vector<Sight*> sights;
    com::Ref<ISurveyObject> stored;
    bool isThere = false;  // before this import
    bool isLost = false;   // its point was deleted
    bool isCorrected = false;
    bool isNeeded = true;  // has new measurements
    int32_t id = 0;
  };

  HRESULT ReadParents();
  HRESULT FindClasses();
  HRESULT FindSetups(StoredSetups* before, bool byNewNames);
  HRESULT Compare(Station* station, const SetupReadings& setup, StoredSetup* there);
  HRESULT FindNewNames();
  HRESULT TellCorrected();
  HRESULT GiveBackPoints();
  HRESULT PutPoints();
  HRESULT MakeMeasurement(Sight* sight);
  HRESULT StoreMeasurements();
  HRESULT StoreSetups();
  HRESULT MakeSetup(Station* station);
  HRESULT ReadSetupNames();
  std::u16string FreeName(std::u16string_view station);
  std::u16string Remark(std::u16string_view text, std::size_t longest);  // cut, with a warning
  Station* StationOf(const Sight& sight);                                // null: there is none

  MergeRun& run_;
  PointMerge& points_;
  std::vector<Sight> sights_;
  std::vector<Station> stations_;
  RenamedPoints names_;
  com::Ref<ISimpleMeasurementClass> measurementClass_;
  com::Ref<ICompositeMeasurementClass> setupClass_;
  std::unordered_map<IDXDataObject*, std::size_t> stationOf_;
  std::unordered_set<std::u16string> setupNames_;
  std::unordered_map<std::u16string, int> numbers_;  // the last one given to setups of a station
};

}  // namespace exchange
