// Positions as the computations of a survey use them: metres in the plane of its spatial reference, whatever
// unit that has.
#pragma once

#include "com/ref.h"
#include "common/constructions/constructions.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/markwork.h"

namespace common {

// Longitudes and latitudes lie in no plane.
std::optional<Vec> PositionOf(ISurveyCoordinate* coordinate);
// Of the point's current coordinate in the survey.
std::optional<Vec> CurrentPosition(ISurvey* survey, IKVPoint* point, HRESULT* read = nullptr);

struct PlacedSegment {
  Vec start, middle, end;
  double length;  // along it
};

class SurveyPlane {
 public:
  SurveyPlane() = default;
  explicit SurveyPlane(ISurvey* survey);  // may be null

  std::optional<Vec> PositionOf(IKVPoint* point) const { return CurrentPosition(survey_, point); }
  // Of a place anywhere, such as on the map. The point stays as it is.
  std::optional<Vec> PositionOf(IHostPoint* place) const;
  std::optional<PlacedSegment> Place(IHostSegment* segment) const;
  com::Ref<IHostPoint> PointAt(Vec place) const;  // in the survey's reference
  const com::Ref<IHostSpatialReference>& reference() const { return reference_; }

 private:
  com::Ref<ISurvey> survey_;
  com::Ref<IHostSpatialReference> reference_;
  double factor_ = 1;  // metres per unit
};

}  // namespace common
