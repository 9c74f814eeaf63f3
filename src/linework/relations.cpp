/*
 * Fetches, sets, exchanges or removes the object that a survey object is related to in a role.
 * Reading takes the first object of the enumeration. Writing first asks which object is there and
 * from that chooses between adding, removing and modifying the relation.
 */
#include "linework/relations.h"

#include "common/objects/database_failure.h"
#include "common/objects/survey_objects.h"

namespace linework {

HRESULT GetRelated(IRelsEdit* relations, voskSurveyObjectType type, int32_t role, const GUID& iid,
                   void** object) {
  if (!object) return E_POINTER;
  *object = nullptr;
  com::Ref<IEnumSurveyObject> objects;
  com::Ref<ISurveyObject> first;
  if (!relations) return E_FAIL;
  HRESULT result = relations->get_ModRelObjects(type, role, objects.Out());
  if (SUCCEEDED(result) && objects) result = objects->Next(first.Out());
  // An enumeration that ends at once gives no object and becomes E_FAIL, while a result that may
  // be read later is handed on as it is.
  if (result != S_OK || !first) return common::MayBeReadLater(result) ? result : E_FAIL;
  return first->QueryInterface(iid, object);
}

HRESULT SetRelated(IRelsEdit* relations, voskSurveyObjectType type, int32_t role, ISurveyObject* object) {
  if (!relations) return E_FAIL;
  com::Ref<IEnumRelData> data;
  common::SurveyObjectIDs present;
  int32_t presentRole = -1;
  VARIANT_BOOL active = VARIANT_FALSE;
  const bool any = SUCCEEDED(relations->get_ModRelsData(type, role, data.Out())) && data &&
                   data->NextRelData(&present.id, &present.classId, &presentRole, &active) == S_OK;
  if (!any) return object ? relations->AddRel(object, role, VARIANT_TRUE) : S_OK;
  if (!object) return relations->RemoveRel(present.id, present.classId, role);
  const common::SurveyObjectIDs next = common::GetSurveyObjectIDs(object);
  // Compared by id and class, so another reference to the same object changes nothing.
  if (next.id == present.id && next.classId == present.classId) return S_OK;
  return relations->ModifyRelObject(present.id, present.classId, role, object);
}

}  // namespace linework
