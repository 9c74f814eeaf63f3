/*
 * Carries one conflict between components: which point it concerns, by ID, class and dataset, and
 * where it lies. The two parts are set and read independently.
 */
#pragma once

#include "com/object.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/markcraft.h"

namespace markcraft {

class ToleranceConflict final : public com::Object<ToleranceConflict, IToleranceConflict> {
 public:
  HRESULT GetConflictData(int32_t* SPID, int32_t* ClassID, ISurveyDataset** SDS) override {
    if (!SPID || !ClassID || !SDS) return E_POINTER;
    *SDS = nullptr;
    // The IDs mean something only within a dataset, so without one nothing is handed out and both
    // numbers stay untouched.
    if (!dataset_) return E_FAIL;
    *SPID = point_;
    *ClassID = class_;
    return dataset_.CopyTo(SDS);
  }
  HRESULT PutConflictData(int32_t SPID, int32_t ClassID, ISurveyDataset* SDS) override {
    if (!SDS) return E_INVALIDARG;
    point_ = SPID;
    class_ = ClassID;
    dataset_ = SDS;
    return S_OK;
  }
  HRESULT get_Position(IHostPoint** Position) override {
    if (!Position) return E_POINTER;
    *Position = nullptr;
    return position_ ? position_.CopyTo(Position) : E_FAIL;
  }
  HRESULT putref_Position(IHostPoint* Position) override {
    // Null is accepted and clears the position, after which get_Position fails.
    position_ = Position;
    return S_OK;
  }

 private:
  int32_t point_ = -1, class_ = -1;
  com::Ref<ISurveyDataset> dataset_;
  com::Ref<IHostPoint> position_;
};

}  // namespace markcraft
