#pragma once

#include <array>
#include <optional>

#include "com/variant.h"
#include "common/field_files/position_projection.h"
#include "exchange_merger/merge_run.h"

namespace exchange {

// Turns the coordinates of a data set into stored ones of the survey.
//
// Their values are in the spatial reference of the file: in a unit that is attached to their fields, else in
// its planar unit, heights too. A file without a known reference has the survey's units.
class CoordinateImport {
 public:
  using Values = std::array<std::optional<double>, 10>;  // position, M0 and cofactors

  HRESULT Open(const MergeRun& run, ISurvey* survey, ICoordinateClass* coordinates, IDXDataObjectSet* set);

  static Values Read(IDXDataObject* object);
  // S_FALSE and null: the object has no value. HOST_E_COORDINATES_OUT_OF_BOUNDS: it has no place in the
  // survey's reference.
  HRESULT Create(IDXDataObject* object, IStoreSurveyObjects* store, com::Ref<ICoordinate>* coordinate);

 private:
  HRESULT PutAccuracy(IDXDataObject* object, ICoordinate* coordinate) const;

  com::Borrowed<ISurvey> survey_;
  com::Borrowed<ICoordinateClass> class_;
  std::optional<common::PositionProjection> projection_;
  double planarRatio_ = 1, heightRatio_ = 1;  // from the values' units into those of the file's reference
  com::Variant quality_[7];                   // M0 and the cofactors of coordinates that bring none
};

}  // namespace exchange
