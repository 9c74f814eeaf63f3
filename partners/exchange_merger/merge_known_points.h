#pragma once

#include <optional>
#include <vector>

#include "exchange_merger/core/known_point.h"
#include "exchange_merger/merge_run.h"
#include "idl/markwork.h"

namespace exchange {

// Adds the coordinates of a file to points that are there already. What becomes of each, `KnownPoint` tells.
// The sketch stores the points; coordinates that say nothing new are deleted.
class KnownPointMerge {
 public:
  using Coordinates = std::vector<com::Ref<ICoordinate>>;  // of the survey, and stored

  KnownPointMerge(MergeRun* run, ICoordinateClass* coordinates, ISurveyObjectSketch* sketch)
      : run_(*run), coordinates_(coordinates), sketch_(sketch) {}

  // A point of the survey, which has got relations to the coordinates as they are.
  HRESULT AddToOwn(ISurveyPoint* object, const Coordinates& given);
  // A point of another survey. It is neither moved nor completed nor updated: this survey gets a copy of
  // where it lies, if it has none yet, and the file's coordinates stand beside that.
  HRESULT AddToOther(ISurveyPoint* object, const Coordinates& given);
  // How far the file has the last point from where it stays, in metres. Nothing: it has no other place.
  std::optional<double> apart() const { return apart_; }

 private:
  HRESULT Read(IKVPoint* point, bool isOwn, const Coordinates& given, std::optional<KnownPoint>* known);
  HRESULT Compare(KnownPoint* known, bool update, ICoordinate* coordinate, KnownPoint::Use* use);
  HRESULT AddCopy(IRelsEdit* point, const common::CoordinateValues& place,
                  const common::CoordinateValues& file);
  HRESULT Store(ISurveyPoint* point);
  HRESULT AddBeside(IKVPoint* point, const common::CoordinateValues& values);

  MergeRun& run_;
  com::Borrowed<ICoordinateClass> coordinates_;
  com::Borrowed<ISurveyObjectSketch> sketch_;
  // By which a list has put the last point where it lies. Null: none has, or the file is no list.
  com::Ref<IKVCoordinate> control_;
  std::optional<double> apart_;
};

}  // namespace exchange
