#include "stationcraft/tool/setup_use.h"

#include "common/objects/survey_objects.h"
#include "stationcraft/tool/setup_edits.h"

namespace stationcraft {

SetupUse::SetupUse(ITacmoComputation* parts, ISurveyObject* setup) : parts_(parts), setup_(setup) {
  com::Ref<IEnumMeasurementData> sights;
  com::Ref<IEnumSurveyObject> measured;
  if (FAILED(parts->GetMeasurementsDataBySetup(setup, sights.Out()))) return;
  isPart_ = true;
  stationUsage_ = UsageOf(PointOf(setup));
  com::Query<ITacmoSetup>(setup)->GetAllMeasurements(measured.Out());
  for (const auto& each : ListOf(measured)) leftOut_.insert(common::GetSurveyObjectIDs(each).id);
  for (const UsedSight& each : UsedSights(parts, setup)) {
    const int32_t id = common::GetSurveyObjectIDs(each.sight).id;
    sights_[id] = {UsageOf(each.target), each.active};
    leftOut_.erase(id);
  }
  order_ = SetupsOf(parts);
}

HRESULT SetupUse::PutBack(ISurveyObject* station) const {
  RETURN_IF_FAILED(parts_->AddSetup(setup_));
  for (const UsedSight& added : UsedSights(parts_, setup_)) {
    const int32_t id = common::GetSurveyObjectIDs(added.sight).id;
    const auto use = sights_.find(id);
    if (use == sights_.end()) {  // left out, or measured since then
      if (leftOut_.contains(id)) RETURN_IF_FAILED(parts_->RemoveMeasurement(added.sight));
      continue;
    }
    if (added.target) RETURN_IF_FAILED(parts_->put_PointUsage(added.target, use->second.target));
    if (!use->second.active) RETURN_IF_FAILED(parts_->put_MeasurementActive(added.sight, VARIANT_FALSE));
  }
  if (stationUsage_ == voskSurveyPointUsageNew) parts_->put_PointUsage(station, stationUsage_);
  return PutSetupOrder(parts_, order_);
}

voskSurveyPointUsageType SetupUse::UsageOf(ISurveyObject* point) const {
  voskSurveyPointUsageType usage{};
  return point && SUCCEEDED(parts_->get_PointUsage(point, &usage)) ? usage : voskSurveyPointUsageUnknown;
}

}  // namespace stationcraft
