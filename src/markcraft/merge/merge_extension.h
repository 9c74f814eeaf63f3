#pragma once

#include <vector>

#include "com/errors.h"
#include "com/events.h"
#include "com/object.h"
#include "idl/host_application.h"
#include "idl/host_array.h"
#include "idl/markcraft.h"

namespace markcraft {

// Tells others in the survey editor of merges. Listeners get the values of the point that vanishes, custom
// ones included, which is their only chance to keep them.
class MergeExtension final
    : public com::Object<MergeExtension, IHostExtension, ISurveyPointMergeToolExtension,
                         ISurveyPointMergeToolData, com::EventSource<ISurveyPointMergeToolEvents>,
                         com::ReportsErrors<ISurveyPointMergeToolExtension>> {
 public:
  HRESULT get_Name(BSTR* Name) override;
  HRESULT Startup(VARIANT*) override { return S_OK; }
  HRESULT Shutdown() override { return S_OK; }

  HRESULT FireMergeStart() override;
  HRESULT FireMergeFinish(SAFEARRAY** PointAttributeArray, int32_t AttributeCount) override;
  HRESULT GetMergedCoordinates(IHostArray** Coordinates, int32_t* CoordinatCount) override;

  HRESULT AddMergedCoordinate(IKVCoordinate* Coordinate) override;
  HRESULT ClearMergedCoordinates() override;
  HRESULT AppendPointValue(VARIANT* Value) override;
  HRESULT GetPointValues(SAFEARRAY** Values, int32_t* Count) override;
  HRESULT ClearPointValues() override;

 private:
  com::Ref<IHostArray> coordinates_;  // who has got the list keeps it: the next merge makes a new one
  std::vector<com::Variant> values_;
};

}  // namespace markcraft
