#pragma once

#include "com/errors.h"
#include "com/variant.h"
#include "fieldpages/definitions/definition_list.h"
#include "idl/fieldpages.h"
#include "idl/host_geometry.h"

namespace fieldpages {

// A survey that is to be created, with the values of the fields that packages add to surveys.
class SurveyDef final : public com::Object<SurveyDef, ISurveyDefEdit, com::ReportsErrors<>> {
 public:
  HRESULT FinalConstruct();

  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override {
    name_ = com::View(Name);
    return S_OK;
  }
  HRESULT get_SurveyDataset(ISurveyDataset** Dataset) override;
  HRESULT put_SurveyDataset(ISurveyDataset* Dataset) override;
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override {
    return reference_.CopyTo(Reference);
  }
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override {
    reference_ = Reference;
    return S_OK;
  }
  HRESULT get_Extent(IHostEnvelope** Extent) override { return extent_.CopyTo(Extent); }
  HRESULT putref_Extent(IHostEnvelope* Extent) override {
    extent_ = Extent;
    return S_OK;
  }

  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT putref_Fields(IHostFields* Fields) override;
  HRESULT get_ValueCount(int32_t* Count) override { return CountOf(values_.size(), Count); }
  HRESULT get_Value(int32_t Index, VARIANT* Value) override;
  HRESULT put_Value(int32_t Index, VARIANT Value) override;

  HRESULT Assign(ISurveyDef*) override { return E_NOTIMPL; }

 private:
  bool HasValue(int32_t index) const { return index >= 0 && index < std::ssize(values_); }

  com::String name_;
  com::Ref<ISurveyDataset> dataset_;
  com::Ref<IHostSpatialReference> reference_;
  com::Ref<IHostEnvelope> extent_;
  com::Ref<IHostFields> fields_;
  std::vector<com::Variant> values_;
};

class SurveyFolderDef final
    : public com::Object<SurveyFolderDef, ISurveyFolderDefEdit, com::ReportsErrors<>> {
 public:
  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override {
    name_ = com::View(Name);
    return S_OK;
  }
  HRESULT Assign(ISurveyFolderDef* Other) override;

 private:
  com::String name_;
};

class SurveyModelSet final : public com::Object<SurveyModelSet, ISurveyModelSet, com::ReportsErrors<>> {
 public:
  HRESULT put_Count(int32_t Count) override { return models_.Resize(Count); }
  HRESULT get_Count(int32_t* Count) override { return models_.Count(Count); }
  HRESULT putref_Model(int32_t Index, ISurveyModel* Model) override { return models_.Set(Index, Model); }
  HRESULT get_Model(int32_t Index, ISurveyModel** Model) override { return models_.Get(Index, Model); }
  HRESULT Append(ISurveyModel* Model) override;

 private:
  DefinitionList<ISurveyModel> models_;
};

}  // namespace fieldpages
