/*
 * Runs a computation that has one setup, from the choice of the engine's method to the results
 * that callers read. NewMethod makes the method for the kind and asks it for sideshots.
 * TakeMethodResults then moves orientation and deviation into the first station of data_, which
 * Check compares with the limits and GetOrientation hands out. TakeMethodResults and Check rely on
 * that station being there, while Archive and GetOrientation also cope with an empty list.
 */
#include "stationwork/computations/single_setup.h"

#include <cmath>

#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "os/resources.h"
#include "stationwork/resource_ids.h"

namespace stationwork {

namespace {

// False says only that the method lacks this interface, so that the caller can try the next one. A
// getter that fails doesn't change the answer.
template <class Method>
bool ReadOrientation(IComputationMethod* method, Station* station) {
  const auto own = com::Query<Method>(method);
  if (!own) return false;
  own->get_Orientation(station->orientation.Out());
  own->get_StdDevOrientation(station->deviation.Out());
  return true;
}

template <class Method>
void WithSideshots(IComputationMethod* method) {
  com::ThrowIfFailed(com::Query<Method>(method)->put_ComputeSideshots(VARIANT_TRUE));
}

}  // namespace

com::Ref<IComputationMethod> SingleSetupRun::NewMethod() {
  const CLSID& clsid = kind() == ComputationKind::kTacheometry   ? CLSID_TacheometryMethod
                       : kind() == ComputationKind::kFreeStation ? CLSID_FreeStationMethod
                                                                 : CLSID_ResectionMethod;
  com::Ref<IComputationMethod> method;
  com::ThrowIfFailed(com::CreateObject(clsid, &method));
  UseDefaultAccuracy(method);
  // Tacheometry has no switch for sideshots here: they come with the choice of its method. The
  // other two are switched on by WithSideshots.
  if (kind() == ComputationKind::kTacheometry) {
    com::ThrowIfFailed(method.As<ITacheometryMethod>()->put_Method(voskSurveyComputeOrientationAndSideshots));
  } else if (kind() == ComputationKind::kFreeStation) {
    WithSideshots<IFreeStationMethod>(method);
  } else {
    WithSideshots<IResectionMethod>(method);
  }
  return method;
}

void SingleSetupRun::TakeMethodResults(IComputationMethod* method) {
  Station* const station = &data_.stations.front();
  // The chain ends at the first interface that the method has. With none of them the station keeps
  // the values it had.
  ReadOrientation<ITacheometryMethod>(method, station) ||
      ReadOrientation<IResectionMethod>(method, station) ||
      ReadOrientation<IFreeStationMethod>(method, station);
}

void SingleSetupRun::Check() {
  const Station& station = data_.stations.front();
  const std::u16string computation = os::Text(IDS_COMPUTATION);
  CheckLimit(station.deviation, Limits::kOrientation, computation, IDS_DEVIATION_ORIENTATION);
  // A tacheometry stands on a known point, for which PlanStations leaves isComputed false, so only
  // its orientation is checked.
  if (data_.PlaceOf(station).isComputed) CheckPlace(data_.PlaceOf(station));
}

// In the units of limits, metres or radians.
void SingleSetupRun::CheckPlace(const Place& place) {
  using I = IStdDevSurveyCoordinate;
  const std::u16string computation = os::Text(IDS_COMPUTATION);
  com::Ref<IHostSpatialReference> reference;
  com::ThrowIfFailed(place.coordinate->get_SpatialReference(reference.Out()));
  // The pointer to member lets one check serve all three cofactors. A figure that can't be read or
  // isn't a double ends the check without a complaint, since not every result has an accuracy.
  const auto check = [&](HRESULT (I::*cofactor)(VARIANT*), bool isHeight, int limit, int quantity) {
    com::Variant m0, q;
    com::Ref<IUnitbase> unit;
    double deviation = 0;
    I* const accuracy = place.coordinate;
    if (FAILED(accuracy->get_M0(&m0)) || FAILED((accuracy->*cofactor)(&q)) || m0.vt != VT_R8 ||
        q.vt != VT_R8) {
      return;
    }
    // The cofactor is a variance relative to that of the unit weight, hence the root: m0 = 0.002
    // and q = 2.25 give 0.002 * 1.5 = 0.003.
    deviation = m0.dblVal * std::sqrt(q.dblVal);
    common::CreateUnitOfMeasureReference(reference, isHeight, &unit);
    if (unit) common::ConvertUnits(unit, nullptr, deviation, &deviation);
    CheckLimit(com::Variant(deviation), limit, computation, quantity);
  };
  // The two axes are held against the position limit one by one, not as a combined error.
  check(&I::get_Qxx, false, Limits::kPosition, IDS_DEVIATION_POSITION);
  check(&I::get_Qyy, false, Limits::kPosition, IDS_DEVIATION_POSITION);
  check(&I::get_Qzz, true, Limits::kElevation, IDS_DEVIATION_ELEVATION);
}

//   ... | i32 count | per known target: i32 measurement ID, residuals of direction and height |
//   orientation | its deviation | a free station's residuals of distances, which not all programs write
void SingleSetupRun::Archive(ResultsArchive* archive) {
  using I = IResidualPolarMeasurement;
  Station none;  // a compute that didn't get far
  Station& station = data_.stations.empty() ? none : data_.stations.front();
  ArchiveSights(archive, station, voskSurveyMeasurementRoleOrientation, [&](const Sight& sight) {
    const auto residuals = sight.results.As<I>();
    archive->Figure(residuals.get(), &I::get_ResidualHzAngle, &I::put_ResidualHzAngle);
    archive->Figure(residuals.get(), &I::get_ResidualHeightDiff, &I::put_ResidualHeightDiff);
  });
  // The order of these calls is the format, for reading as for writing, so neither may move
  // without the other side of old archives suffering.
  archive->Value(&station.orientation);
  archive->Value(&station.deviation);
  // The distances come last because an archive may end before them. HasMore is asked afresh for
  // each known target of a free station, and for no other sight.
  for (const Sight& sight : station.sights) {
    if (kind() != ComputationKind::kFreeStation || sight.role != voskSurveyMeasurementRoleOrientation ||
        !archive->HasMore())
      continue;
    archive->Figure(sight.results.As<I>().get(), &I::get_ResidualSlopeDistance,
                    &I::put_ResidualSlopeDistance);
  }
}

// The result is emptied before Load, so a caller never finds an old value in it after a failure. A
// load that succeeds without stations gives S_OK and an empty value.
HRESULT SingleSetupRun::GetOrientation(com::Variant Station::*value, VARIANT* out) {
  if (!out) return E_POINTER;
  *out = VARIANT();
  const HRESULT loaded = Load();
  if (loaded != S_OK || data_.stations.empty()) return loaded;
  return (data_.stations.front().*value).CopyTo(out);
}

}  // namespace stationwork
