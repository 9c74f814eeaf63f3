// A package with classes, survey fields and packages that it builds on.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "common/identifiers.h"
#include "fieldpages/testing/survey_database.h"

namespace fieldpages::testing {

// Answers the ISurveyModel calls out of public members, so a test can fill or change a package
// directly between calls. FinalConstruct takes the name, the id and the ids of the packages it
// builds on. With then appends one class at a time and returns the object, so calls chain. The
// place of a class in the vector is the index under which it is served, and fields stays null
// until a test assigns it.
class PackageDouble final : public com::Object<PackageDouble, ISurveyModel> {
 public:
  HRESULT FinalConstruct(std::u16string_view packageName, const GUID& packageId,
                         std::vector<GUID> builtOn = {}) {
    name = packageName;
    parents = std::move(builtOn);
    return common::CreateUID(packageId, &id);
  }
  // Needs the name from FinalConstruct, because the alias is built from it: Setups in "Total
  // Station data" becomes "Setups of Total Station data". A test can tell by it which package a
  // class came from.
  PackageDouble* With(const char16_t* className, voskSurveyObjectType type) {
    const Ref<ISurveyClassDefEdit> added = New<ISurveyClassDefEdit>(CLSID_SurveyClassDef);
    added->put_Name(String(className).get());
    added->put_SurveyObjectType(type);
    added->put_AliasName(String(std::u16string(className) + u" of " + name.str()).get());
    added->put_FieldCount(1);
    added->putref_Field(0, NewField(u"Length", hostFieldDouble));
    classes.push_back(added);
    return this;
  }

  String name;
  Ref<IHostIdentifier> id;
  std::vector<GUID> parents;
  std::vector<Ref<ISurveyClassDef>> classes;
  Ref<IHostFields> fields;

  HRESULT get_Name(BSTR* Name) override { return name.CopyTo(Name); }
  HRESULT get_Description(BSTR* Text) override { return com::CopyText(u"Brings " + name.str() + u".", Text); }
  HRESULT get_ID(IHostIdentifier** ID) override { return id.CopyTo(ID); }
  HRESULT get_ParentModelCount(int32_t* Count) override { return com::Answer(parents.size(), Count); }
  // The index goes straight into the vector, so it has to lie below get_ParentModelCount. The
  // identifier is made anew from the stored GUID on each call.
  HRESULT GetParentModelInfo(int32_t Index, IHostIdentifier** ID,
                             voskSurveyModelDependencyType* Type) override {
    *Type = voskSurveyModelMandatory;
    Ref<IHostIdentifier> parent;
    common::CreateUID(parents[Index], &parent);
    return parent.CopyTo(ID);
  }
  HRESULT get_SurveyClassDefCount(int32_t* Count) override { return com::Answer(classes.size(), Count); }
  HRESULT get_SurveyClassDef(int32_t Index, ISurveyClassDef** Class) override {
    return classes[Index].CopyTo(Class);
  }
  HRESULT get_SurveyExtensionCount(int32_t* Count) override { return com::Answer(0, Count); }
  // The count above is 0, so there is no valid index.
  HRESULT get_SurveyExtensionClsid(int32_t, IHostIdentifier**) override { return E_INVALIDARG; }
  HRESULT get_SurveyFields(IHostFields** Fields) override { return fields.CopyTo(Fields); }
  HRESULT GetSurveyFieldSR(int32_t, IUnitbase** Unit, IHostIdentifier** Category) override {
    *Unit = nullptr;
    *Category = nullptr;
    return S_OK;
  }
};

}  // namespace fieldpages::testing
