/*
 * Lets a host read a survey class through the feature-class interface. The survey class comes in
 * through `FinalConstruct`; after that, ID and alias calls go to `class_`, index changes go to
 * `schema_`, and several properties are fixed answers that need neither.
 * `FeatureEmulator::get_Class` creates the object and hands it out. Calls that would change
 * fields, create features or run queries are refused with E_NOTIMPL.
 */
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/host_tables.h"

namespace kitbench {

// Shows a survey class as a feature class. Features aren't searched or made through it.
class FeatureClassEmulator final : public com::Object<FeatureClassEmulator, IHostFeatureClass> {
 public:
  // Takes the argument that `com::Create` was given. It has to succeed before other calls are
  // made, since the inline methods below use `class_` and `schema_` without a null test.
  HRESULT FinalConstruct(ISurveyClass* surveyClass);

  HRESULT FindField(BSTR Name, int32_t* Index) override;
  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT get_Indexes(IHostIndexes** Indexes) override;
  // A null index is refused here; otherwise the result is the schema's own. Indexes can thus be
  // changed through this class, although fields can't.
  HRESULT AddIndex(IHostIndex* Index) override { return Index ? schema_->AddIndex(Index) : E_INVALIDARG; }
  HRESULT DeleteIndex(IHostIndex* Index) override {
    return Index ? schema_->DeleteIndex(Index) : E_INVALIDARG;
  }
  HRESULT get_HasOID(VARIANT_BOOL* HasOID) override { return com::Answer(VARIANT_TRUE, HasOID); }
  HRESULT get_OIDFieldName(BSTR* Name) override;
  // What the class doesn't have is answered with null instead of E_NOTIMPL, so a caller can tell
  // "there is none" from "not supported".
  HRESULT get_ExtensionClass(IUnknown** Identifier) override { return com::Answer(nullptr, Identifier); }
  HRESULT get_Extension(IUnknown** Extension) override { return com::Answer(nullptr, Extension); }
  HRESULT get_ExtensionProperties(IUnknown** Properties) override { return com::Answer(nullptr, Properties); }
  HRESULT get_ObjectClassID(int32_t* ID) override { return ID ? class_->get_ID(ID) : E_POINTER; }
  HRESULT get_RelationshipClasses(int32_t, IUnknown** Classes) override {
    return com::Answer(nullptr, Classes);
  }
  HRESULT get_AliasName(BSTR* AliasName) override { return class_->get_AliasName(AliasName); }
  HRESULT get_ShapeType(int32_t* Type) override;
  // Has to agree with `FeatureEmulator::get_FeatureType`, which gives 1 too.
  HRESULT get_FeatureType(int32_t* Type) override { return com::Answer(1, Type); }
  HRESULT get_ShapeFieldName(BSTR* Name) override { return com::CopyText(u"SDB_SHAPE", Name); }
  HRESULT get_AreaField(IHostField** Field) override { return com::Answer(nullptr, Field); }
  HRESULT get_LengthField(IHostField** Field) override;
  HRESULT GetFeature(int32_t ID, IHostFeature** Feature) override;
  HRESULT get_FeatureClassID(int32_t* ID) override { return get_ObjectClassID(ID); }

  // The refused calls leave their outputs unwritten, so a caller must look at the result before
  // using a cursor, count or buffer.
  HRESULT AddField(IHostField*) override { return E_NOTIMPL; }
  HRESULT DeleteField(IHostField*) override { return E_NOTIMPL; }
  HRESULT get_RowClass(IUnknown**) override { return E_NOTIMPL; }
  HRESULT get_FeatureDataset(IHostDataset**) override { return E_NOTIMPL; }
  HRESULT CreateFeature(IHostFeature**) override { return E_NOTIMPL; }
  HRESULT GetFeatures(VARIANT, VARIANT_BOOL, IHostFeatureCursor**) override { return E_NOTIMPL; }
  HRESULT CreateFeatureBuffer(IHostRowBuffer**) override { return E_NOTIMPL; }
  HRESULT FeatureCount(IHostQueryFilter*, int32_t*) override { return E_NOTIMPL; }
  HRESULT Search(IHostQueryFilter*, VARIANT_BOOL, IHostFeatureCursor**) override { return E_NOTIMPL; }
  HRESULT Update(IHostQueryFilter*, VARIANT_BOOL, IHostFeatureCursor**) override { return E_NOTIMPL; }
  HRESULT Insert(VARIANT_BOOL, IHostInsertCursor**) override { return E_NOTIMPL; }
  HRESULT Select(IHostQueryFilter*, int32_t, int32_t, IHostWorkspace*, IHostSelectionSet**) override {
    return E_NOTIMPL;
  }

 private:
  com::Ref<ISurveyClass> class_;
  com::Ref<ISchema> schema_;
};

}  // namespace kitbench
