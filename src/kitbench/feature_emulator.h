#pragma once

#include "com/errors.h"
#include "com/object.h"
#include "idl/host_tables.h"
#include "idl/kitbench.h"

namespace kitbench {

// Shows a survey object as a feature: what draws, symbolises and labels features can read it.
class FeatureEmulator final
    : public com::Object<FeatureEmulator, IFeatureEmulator, IHostFeature, com::ReportsErrors<>> {
 public:
  HRESULT put_SurveyObject(ISurveyObject* SurveyObject) override;
  HRESULT get_SurveyObject(ISurveyObject** SurveyObject) override;

  HRESULT get_Value(int32_t Index, VARIANT* Value) override;
  HRESULT put_Value(int32_t Index, VARIANT Value) override;
  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT get_HasOID(VARIANT_BOOL* HasOID) override;
  HRESULT get_OID(int32_t* OID) override;
  HRESULT get_Table(IHostTable**) override { return E_NOTIMPL; }
  HRESULT Store() override;
  HRESULT Delete() override;
  HRESULT get_Class(IHostObjectClass** Class) override;
  HRESULT get_ShapeCopy(IHostGeometry** Shape) override;
  HRESULT get_Shape(IHostGeometry** Shape) override;
  HRESULT putref_Shape(IHostGeometry* Shape) override;
  HRESULT get_Extent(IHostEnvelope** Extent) override;
  HRESULT get_FeatureType(int32_t* Type) override;

 private:
  com::Ref<ISurveyObject> object_;
  com::Ref<IHostFeatureClass> class_;  // of the first object that was asked for one
};

}  // namespace kitbench
