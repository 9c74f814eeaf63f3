#pragma once

#include <map>
#include <set>
#include <utility>

#include "exchange_merger/merge_points.h"

namespace exchange {

// What the survey calls the points of a file by now. A name of the file is one point, whatever has become of
// it: its old name would come back as a second one, or be that of another day's point. The measurements that
// both have tell where it is.
//
// Points are the IDs that `PointMerge` has for their names.
class RenamedPoints {
 public:
  RenamedPoints(MergeRun* run, PointMerge* points) : run_(*run), points_(*points) {}

  // A measurement of the file leads to this point in the survey; `kLost`: to none.
  HRESULT Learn(IDXDataObject* point, int32_t there);
  // Whether another name was learnt since this was last asked.
  bool HasLearnt() { return std::exchange(hasLearnt_, false); }
  // The one point where its measurements lead, or itself.
  int32_t MeantBy(int32_t name) const;

  // A new measurement has this name.
  HRESULT AddNew(IDXDataObject* point);
  // Numbers of renamed points may be used anew, for points that lie elsewhere.
  HRESULT ComparePlaces(IDXDataObject* from, IDXDataObject* to, ISurveyObject* sight);

  // Which names mean another point by now. The log tells.
  HRESULT Decide();
  // The point of the survey that this one of the file is, by that.
  HRESULT Find(IDXDataObject* point, int32_t* id);
  // `points` are those, too.
  HRESULT Follow();

 private:
  struct Name {
    std::u16string text;
    std::set<int32_t> there;  // where the survey's measurements lead that the file has, too: unique IDs
    bool isNew = false;       // new measurements have it
    bool fits = false;        // one of them agrees with where that point lies
    bool liesElsewhere = false;
  };

  com::Ref<IKVPoint> Read(int32_t id) const;

  MergeRun& run_;
  PointMerge& points_;
  std::map<int32_t, Name> names_;
  bool hasLearnt_ = false;
  std::unordered_map<int32_t, int32_t> renamed_;
  std::unordered_map<int32_t, int32_t> unused_;  // points by these names would never get a place
};

}  // namespace exchange
