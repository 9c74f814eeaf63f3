/*
 * Remembers how a computation uses a setup and its sights, so that the setup can be taken out,
 * changed and added again without losing this. The constructor takes the snapshot and PutBack
 * applies it; in between the caller removes the setup and gives it its new point.
 */
#include "stationcraft/tool/setup_use.h"

#include "common/objects/survey_objects.h"
#include "stationcraft/tool/setup_edits.h"

namespace stationcraft {

SetupUse::SetupUse(ITacmoComputation* parts, ISurveyObject* setup) : parts_(parts), setup_(setup) {
  com::Ref<IEnumMeasurementData> sights;
  com::Ref<IEnumSurveyObject> measured;
  // Without data for the setup it isn't part of the computation: isPart_ stays false and the rest
  // empty.
  if (FAILED(parts->GetMeasurementsDataBySetup(setup, sights.Out()))) return;
  isPart_ = true;
  stationUsage_ = UsageOf(PointOf(setup));
  com::Query<ITacmoSetup>(setup)->GetAllMeasurements(measured.Out());
  // Every measured sight starts as left out, and those in use then overwrite their entry. With
  // sights 1, 2, 3 of which 1 and 3 are used, 2 stays empty and PutBack removes it.
  for (const auto& each : ListOf(measured)) sights_[common::GetSurveyObjectIDs(each).id] = std::nullopt;
  for (const UsedSight& each : UsedSights(parts, setup))
    sights_[common::GetSurveyObjectIDs(each.sight).id] = Use{UsageOf(each.target), each.active};
  order_ = SetupsOf(parts);
}

HRESULT SetupUse::PutBack(ISurveyObject* station) const {
  RETURN_IF_FAILED(parts_->AddSetup(setup_));
  // The list is complete before the loop starts, so removing a sight doesn't disturb it.
  for (const UsedSight& added : UsedSights(parts_, setup_)) {
    const auto known = sights_.find(common::GetSurveyObjectIDs(added.sight).id);
    if (known == sights_.end()) continue;  // measured since then
    const std::optional<Use>& use = known->second;
    if (!use) {
      RETURN_IF_FAILED(parts_->RemoveMeasurement(added.sight));
      continue;
    }
    if (added.target) RETURN_IF_FAILED(parts_->put_PointUsage(added.target, use->target));
    if (!use->active) RETURN_IF_FAILED(parts_->put_MeasurementActive(added.sight, VARIANT_FALSE));
  }
  if (stationUsage_ == voskSurveyPointUsageNew) parts_->put_PointUsage(station, stationUsage_);
  return PutSetupOrder(parts_, order_);
}

voskSurveyPointUsageType SetupUse::UsageOf(ISurveyObject* point) const {
  voskSurveyPointUsageType usage{};
  return point && SUCCEEDED(parts_->get_PointUsage(point, &usage)) ? usage : voskSurveyPointUsageUnknown;
}

}  // namespace stationcraft
