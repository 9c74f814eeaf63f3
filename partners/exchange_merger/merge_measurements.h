#pragma once

#include <unordered_set>

#include "exchange_merger/merge_points.h"
#include "idl/stationwork.h"

namespace exchange {

struct SightReadings;
struct StoredSetup;

// Brings measurements and the setups that they were made from into the survey. They have no names that could
// be found again. A setup that the survey has already is known by its readings, and gets what it lacks.
class MeasurementMerge {
 public:
  MeasurementMerge(MergeRun* run, PointMerge* points) : run_(*run), points_(*points) {}
  HRESULT Store();

 private:
  // What a measurement belongs to, by its parents. Later ones win: codes come after what the converter knew.
  struct Sight {
    com::Ref<IDXDataObject> object;
    com::Ref<IDXDataObject> origin, destination, setup;
    com::Ref<ISurveyObject> stored;
    int32_t id = 0;  // in the merger
  };
  struct Station {
    com::Ref<IDXDataObject> object, point;
    com::Ref<ISurveyObject> stored;
    bool isThere = false;  // before this import
    int32_t id = 0;
  };

  HRESULT ReadParents();
  HRESULT MakeMeasurements();
  HRESULT MakeMeasurement(Sight* sight, ISimpleMeasurementClass* measurements);
  HRESULT StoreMeasurements();
  HRESULT MakeSetups();
  HRESULT PassOverStored();
  HRESULT FollowRenamed();
  void TellGoingOn(const std::unordered_map<int32_t, std::set<int32_t>>& before);
  HRESULT Complete(Station* station, const std::vector<Sight*>& sights,
                   const std::vector<SightReadings>& readings, StoredSetup* there);
  HRESULT StoreSetups();
  HRESULT MakeSetup(Station* station, ICompositeMeasurementClass* setups);
  HRESULT ReadSetupNames(ISurveyClass* setups);
  std::u16string FreeName(std::u16string_view station);
  std::u16string Remark(std::u16string_view text, std::size_t longest);  // cut, with a warning
  IDXDataObject* StationOf(IDXDataObject* setup) const;

  MergeRun& run_;
  PointMerge& points_;
  std::vector<Sight> sights_;
  std::vector<Station> stations_;
  // What the survey has for the points of the file. By unique IDs, as a file may name a point twice.
  std::unordered_map<int32_t, std::set<int32_t>> known_;
  com::Ref<ISurveyClass> setups_;
  std::unordered_map<IDXDataObject*, std::size_t> stationOf_;
  std::unordered_set<std::u16string> setupNames_;
  std::unordered_map<std::u16string, int> numbers_;  // the last one given to setups of a station
};

}  // namespace exchange
