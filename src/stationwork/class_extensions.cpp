/*
 * Lists the measurements that belong to no setup. SearchOrphanMeasurements only checks its
 * arguments and hands back an enumerator. The join runs at the first Next, and later calls go on
 * through the same pairs. Reset drops the pairs, so the Next after it searches anew.
 */
#include "stationwork/class_extensions.h"

#include "com/module.h"

namespace stationwork {

namespace {

// Measurements whose join with the setups finds none.
class OrphanMeasurements final : public com::Object<OrphanMeasurements, IEnumSurveyObject> {
 public:
  HRESULT FinalConstruct(ISurveyClass* measurements, ISurveyObjectFilter* filter) {
    measurements_ = measurements;
    filter_ = filter;
    return S_OK;
  }
  HRESULT Next(ISurveyObject** object) override {
    if (!object) return E_POINTER;
    *object = nullptr;
    if (!pairs_) RETURN_IF_FAILED(Search());
    com::Ref<ISurveyObject> measurement, setup;
    // A null pairs_ after a successful search means an empty list. Pairs that have a setup are
    // passed over within the same call.
    while (pairs_ && pairs_->NextPair(measurement.Out(), setup.Out(), nullptr, nullptr) == S_OK &&
           measurement) {
      if (!setup) return measurement.CopyTo(object);
    }
    return S_FALSE;
  }
  HRESULT Reset() override {
    pairs_.Reset();
    return S_OK;
  }

 private:
  HRESULT Search() {
    com::Ref<ISurveyObjectJoinFilter> join;
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectJoinFilter, &join));
    RETURN_IF_FAILED(join->putref_OriginFilter(filter_));
    RETURN_IF_FAILED(join->put_DestType(voskSurveySOCompositeMeasurement));
    // The left join keeps a measurement without a partner and leaves its setup empty, which is
    // what Next looks for. An inner join would drop just these.
    RETURN_IF_FAILED(join->put_JoinType(voskSurveyJoinLeft));
    return measurements_->JoinSearch(join, pairs_.Out());
  }

  com::Ref<ISurveyClass> measurements_;
  com::Ref<ISurveyObjectFilter> filter_;
  com::Ref<IEnumSurveyObjectPair> pairs_;
};

}  // namespace

HRESULT MeasurementClass::SearchOrphanMeasurements(ISurveyObjectFilter* Filter,
                                                   IEnumSurveyObject** Measurements) {
  if (!Measurements) return E_POINTER;
  *Measurements = nullptr;
  if (!helper_) return E_FAIL;
  com::Ref<ISurveyClass> own;
  RETURN_IF_FAILED(helper_->get_SurveyClass(own.Out()));
  if (!own) return E_FAIL;
  com::Ref<OrphanMeasurements> orphans;
  RETURN_IF_FAILED(com::Create(&orphans, own.get(), Filter));
  return orphans.CopyTo(Measurements);
}

}  // namespace stationwork
