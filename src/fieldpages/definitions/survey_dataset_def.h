#pragma once

#include "com/errors.h"
#include "fieldpages/definitions/definition_list.h"
#include "idl/fieldpages.h"
#include "idl/host_geometry.h"

namespace fieldpages {

// A survey dataset that is to be created, with the classes of its packages.
class SurveyDatasetDef final
    : public com::Object<SurveyDatasetDef, ISurveyDatasetDefEdit, com::ReportsErrors<>> {
 public:
  HRESULT FinalConstruct();

  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override {
    name_ = com::View(Name);
    return S_OK;
  }
  HRESULT get_ConfigKeyword(BSTR* Keyword) override { return keyword_.CopyTo(Keyword); }
  HRESULT put_ConfigKeyword(BSTR Keyword) override {
    keyword_ = com::View(Keyword);
    return S_OK;
  }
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

  HRESULT get_SurveyModelCount(int32_t* Count) override { return models_.Count(Count); }
  HRESULT put_SurveyModelCount(int32_t Count) override { return models_.Resize(Count); }
  HRESULT get_SurveyModel(int32_t Index, ISurveyModel** Model) override { return models_.Get(Index, Model); }
  HRESULT putref_SurveyModel(int32_t Index, ISurveyModel* Model) override {
    return models_.Set(Index, Model);
  }

  HRESULT get_SurveyFieldCount(int32_t* Count) override { return fields_.Count(Count); }
  HRESULT put_SurveyFieldCount(int32_t Count) override { return fields_.Resize(Count); }
  HRESULT get_SurveyField(int32_t Index, IHostField** Field) override { return fields_.Get(Index, Field); }
  HRESULT putref_SurveyField(int32_t Index, IHostField* Field) override { return fields_.Set(Index, Field); }
  HRESULT get_SurveyFields(IHostFields** Fields) override { return fields_.Collect(Fields); }
  HRESULT GetSurveyFieldSR(int32_t Index, IUnitbase** Unit, IHostIdentifier** Category) override {
    return fields_.GetUnit(Index, Unit, Category);
  }
  HRESULT SetSurveyFieldSR(int32_t Index, IUnitbase* Unit, IHostIdentifier* Category) override {
    return fields_.SetUnit(Index, Unit, Category);
  }

  HRESULT get_SurveyClassDefCount(int32_t* Count) override { return classes_.Count(Count); }
  HRESULT put_SurveyClassDefCount(int32_t Count) override { return classes_.Resize(Count); }
  HRESULT get_SurveyClassDef(int32_t Index, ISurveyClassDef** Class) override {
    return classes_.Get(Index, Class);
  }
  HRESULT putref_SurveyClassDef(int32_t Index, ISurveyClassDef* Class) override {
    return classes_.Set(Index, Class);
  }

  HRESULT get_RelatedFeatureClassCount(int32_t* Count) override { return featureClasses_.Count(Count); }
  HRESULT put_RelatedFeatureClassCount(int32_t Count) override { return featureClasses_.Resize(Count); }
  HRESULT get_RelatedFeatureClass(int32_t Index, IHostDatasetName** Class) override {
    return featureClasses_.Get(Index, Class);
  }
  HRESULT putref_RelatedFeatureClass(int32_t Index, IHostDatasetName* Class) override {
    return featureClasses_.Set(Index, Class);
  }

  HRESULT Assign(ISurveyDatasetDef*) override { return E_NOTIMPL; }

 private:
  com::String name_, keyword_;
  com::Ref<IHostSpatialReference> reference_;
  com::Ref<IHostEnvelope> extent_;
  DefinitionList<ISurveyModel> models_;
  FieldList fields_;
  DefinitionList<ISurveyClassDef> classes_;
  DefinitionList<IHostDatasetName> featureClasses_;
};

}  // namespace fieldpages
