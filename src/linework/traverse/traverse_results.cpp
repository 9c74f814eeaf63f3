/*
 * Turns result records into measurements, points and coordinates and hands them out one after
 * another. Read fills the list, looking up the objects by ID in the survey classes that belong to
 * the traverse and building a fresh measurement from the numbers. NextMeasResult then walks the
 * list with a cursor that Reset sets back to the first entry.
 */
#include "linework/traverse/traverse_results.h"

#include "com/module.h"
#include "common/packages/find_class.h"
#include "idl/markwork.h"

namespace linework {

namespace {

// A negative ID stands for no object: the call succeeds and leaves the object as it was, so an
// entry may come without its point or coordinate.
HRESULT Fetch(IComputation* traverse, voskSurveyObjectType type, const CLSID& extension, int32_t id,
              com::Ref<ISurveyObject>* object) {
  com::Ref<ISurveyClass> surveyClass;
  if (id < 0) return S_OK;
  RETURN_IF_FAILED(common::FindPackageClass(traverse, type, extension, &surveyClass));
  return surveyClass->GetSurveyObject(id, object->Out());
}

HRESULT MakeMeasurement(const ResultRecord& record, com::Ref<IPolarMeasurement>* measurement) {
  com::Ref<IResidualPolarMeasurement> residuals;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PolarMeasurement, measurement));
  RETURN_IF_FAILED(com::CreateObject(CLSID_PolarMeasurementResults, &residuals));
  const auto results = measurement->As<ISurveyResults>();
  if (!results) return E_FAIL;
  RETURN_IF_FAILED((*measurement)->put_HzAngle(record.angle));
  RETURN_IF_FAILED((*measurement)->put_VAngle(record.zenith));
  RETURN_IF_FAILED((*measurement)->put_SlopeDistance(record.distance));
  RETURN_IF_FAILED(residuals->put_ResidualHzAngle(record.angleResidual));
  RETURN_IF_FAILED(residuals->put_ResidualHorizontalDist(record.distanceResidual));
  return results->putref_Results(residuals);
}

}  // namespace

// Entries are added behind those already there. The first record that fails ends the reading, and
// the earlier ones stay.
HRESULT TraverseResults::Read(IComputation* traverse, const std::vector<ResultRecord>& records) {
  for (const ResultRecord& record : records) {
    com::Ref<ISurveyObject> point, coordinate;
    Entry entry;
    RETURN_IF_FAILED(Fetch(traverse, voskSurveySOSurveyPoint, CLSID_KVPointClass, record.point, &point));
    RETURN_IF_FAILED(
        Fetch(traverse, voskSurveySOCoordinate, CLSID_KVCoordinateClass, record.coordinate, &coordinate));
    RETURN_IF_FAILED(MakeMeasurement(record, &entry.measurement));
    entry.point = point.As<ISurveyPoint>();
    entry.coordinate = coordinate.As<ISurveyCoordinate>();
    entries_.push_back(std::move(entry));
  }
  return S_OK;
}

HRESULT TraverseResults::NextMeasResult(IPolarMeasurement** Measurement, ISurveyPoint** TargetPoint,
                                        ISurveyCoordinate** TargetCoordinate) {
  if (Measurement) *Measurement = nullptr;
  if (TargetPoint) *TargetPoint = nullptr;
  if (TargetCoordinate) *TargetCoordinate = nullptr;
  // The outputs are null by now, so a caller that runs past the end gets no stale pointers with
  // the failure.
  if (next_ >= entries_.size()) return E_FAIL;
  const Entry& entry = entries_[next_++];
  if (Measurement) entry.measurement.CopyTo(Measurement);
  if (TargetPoint) entry.point.CopyTo(TargetPoint);
  if (TargetCoordinate) entry.coordinate.CopyTo(TargetCoordinate);
  return S_OK;
}

}  // namespace linework
