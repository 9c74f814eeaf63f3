#pragma once

#include "com/answer.h"
#include "com/errors.h"
#include "fieldpages/definitions/definition_list.h"
#include "idl/fieldstore.h"

namespace fieldpages {

// A survey class that is to be created. Packages describe theirs in the same way; `Assign` copies from them.
class SurveyClassDef final : public com::Object<SurveyClassDef, ISurveyClassDefEdit, com::ReportsErrors<>> {
 public:
  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override {
    name_ = com::View(Name);
    return S_OK;
  }
  HRESULT get_AliasName(BSTR* AliasName) override { return alias_.CopyTo(AliasName); }
  HRESULT put_AliasName(BSTR AliasName) override {
    alias_ = com::View(AliasName);
    return S_OK;
  }
  HRESULT get_ConfigKeyword(BSTR* Keyword) override { return keyword_.CopyTo(Keyword); }
  HRESULT put_ConfigKeyword(BSTR Keyword) override {
    keyword_ = com::View(Keyword);
    return S_OK;
  }
  HRESULT get_SurveyObjectType(voskSurveyObjectType* Type) override { return com::Answer(type_, Type); }
  HRESULT put_SurveyObjectType(voskSurveyObjectType Type) override {
    type_ = Type;
    return S_OK;
  }

  HRESULT get_ExtensionClsid(IHostIdentifier** Clsid) override { return extension_.CopyTo(Clsid); }
  HRESULT putref_ExtensionClsid(IHostIdentifier* Clsid) override {
    extension_ = Clsid;
    return S_OK;
  }
  HRESULT get_ObjectClsid(IHostIdentifier** Clsid) override { return object_.CopyTo(Clsid); }
  HRESULT putref_ObjectClsid(IHostIdentifier* Clsid) override {
    object_ = Clsid;
    return S_OK;
  }
  HRESULT get_ModelID(IHostIdentifier** ID) override { return model_.CopyTo(ID); }
  HRESULT putref_ModelID(IHostIdentifier* ID) override {
    model_ = ID;
    return S_OK;
  }
  HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef) override { return shape_.CopyTo(GeometryDef); }
  HRESULT putref_GeometryDef(IHostGeometryDef* GeometryDef) override {
    shape_ = GeometryDef;
    return S_OK;
  }

  HRESULT get_FieldCount(int32_t* Count) override { return fields_.Count(Count); }
  HRESULT put_FieldCount(int32_t Count) override { return fields_.Resize(Count); }
  HRESULT get_Field(int32_t Index, IHostField** Field) override { return fields_.Get(Index, Field); }
  HRESULT putref_Field(int32_t Index, IHostField* Field) override { return fields_.Set(Index, Field); }
  HRESULT get_Fields(IHostFields** Fields) override { return fields_.Collect(Fields); }
  HRESULT GetFieldSR(int32_t Index, IUnitbase** Unit, IHostIdentifier** Category) override {
    return fields_.GetUnit(Index, Unit, Category);
  }
  HRESULT SetFieldSR(int32_t Index, IUnitbase* Unit, IHostIdentifier* Category) override {
    return fields_.SetUnit(Index, Unit, Category);
  }

  HRESULT get_RelCount(int32_t* Count) override { return CountOf(relations_.size(), Count); }
  HRESULT put_RelCount(int32_t Count) override;
  HRESULT GetRel(int32_t Index, ISurveyClassDef** Destination, IRoleDomain** RoleDomain) override;
  HRESULT SetRel(int32_t Index, ISurveyClassDef* Destination, IRoleDomain* RoleDomain) override;

  HRESULT get_IndexCount(int32_t* Count) override { return indexes_.Count(Count); }
  HRESULT put_IndexCount(int32_t Count) override { return indexes_.Resize(Count); }
  HRESULT get_Index(int32_t Position, IHostIndex** Index) override { return indexes_.Get(Position, Index); }
  HRESULT putref_Index(int32_t Position, IHostIndex* Index) override { return indexes_.Set(Position, Index); }

  HRESULT Assign(ISurveyClassDef* Other) override;

 private:
  HRESULT AssignFields(ISurveyClassDef* other);
  HRESULT AssignUnit(int32_t index, ISurveyClassDef* other);

  struct Relation {
    com::Ref<ISurveyClassDef> destination;
    com::Ref<IRoleDomain> roles;
  };
  bool HasRelation(int32_t index) const { return index >= 0 && index < std::ssize(relations_); }

  com::String name_, alias_, keyword_;
  com::Ref<IHostIdentifier> extension_, object_, model_;
  voskSurveyObjectType type_ = voskSurveySOAny;
  FieldList fields_;
  std::vector<Relation> relations_;
  DefinitionList<IHostIndex> indexes_;
  com::Ref<IHostGeometryDef> shape_;
};

}  // namespace fieldpages
