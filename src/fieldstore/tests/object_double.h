// A survey object that knows its IDs and nothing else.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "idl/fieldstore.h"

using namespace fieldstore;

// Lists and caches can be tested with any pair of IDs and without a table or a stored row. Code
// that asks for more than the two IDs gets E_NOTIMPL.
class ObjectDouble final : public com::Object<ObjectDouble, ISurveyObject> {
 public:
  // com::Make passes its arguments on to this. Nothing is checked, so a test can also make an
  // object with the ID -1.
  HRESULT FinalConstruct(int32_t objectID, int32_t surveyClassID) {
    id = objectID;
    classID = surveyClassID;
    return S_OK;
  }
  // Both are open to tests, which may change an ID after the object has been put into a list or
  // cache.
  int32_t id = -1, classID = -1;

  // The member is read at each call, so a changed ID is seen at once by whoever holds the object.
  HRESULT get_ID(int32_t* ID) override { return com::Answer(id, ID); }
  HRESULT get_SurveyClassID(int32_t* SurveyClassID) override { return com::Answer(classID, SurveyClassID); }

  // ---- the rest isn't there
  HRESULT get_SurveyObjectType(voskSurveyObjectType*) override { return E_NOTIMPL; }
  // These methods leave their out parameters untouched, so a caller must not read them after the
  // failure.
  HRESULT get_GeometryDef(IHostGeometryDef**) override { return E_NOTIMPL; }
  HRESULT get_SurveyClass(ISurveyClass**) override { return E_NOTIMPL; }
  HRESULT get_Survey(ISurvey**) override { return E_NOTIMPL; }
  HRESULT get_SurveyReferences(IEnumSurvey**) override { return E_NOTIMPL; }
  HRESULT put_Value(int32_t, VARIANT) override { return E_NOTIMPL; }
  HRESULT get_Value(int32_t, VARIANT*) override { return E_NOTIMPL; }
  HRESULT get_SurveyID(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_LatestModified(int32_t*) override { return E_NOTIMPL; }
  HRESULT Store() override { return E_NOTIMPL; }
  HRESULT Delete() override { return E_NOTIMPL; }
  HRESULT IsNew(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT IsDeleted(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT IsDirty(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT IsReferenced(ISurvey*, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT IsLocked(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT get_Rels(voskSurveyObjectType, int32_t, IEnumRel**) override { return E_NOTIMPL; }
  HRESULT get_RelsData(voskSurveyObjectType, int32_t, IEnumRelData**) override { return E_NOTIMPL; }
  HRESULT get_RelObjects(voskSurveyObjectType, int32_t, IEnumSurveyObject**) override { return E_NOTIMPL; }
  HRESULT get_RelObject(int32_t, int32_t, ISurveyObject**) override { return E_NOTIMPL; }
};
