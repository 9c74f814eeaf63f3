/*
 * Collects relations in the order they are added and hands them out one at a time. NextRel and
 * NextRelData move the same position, so a relation read by one is not seen by the other until
 * Reset.
 */
#include "fieldstore/relations/rel_set.h"

namespace fieldstore {

HRESULT RelSet::AddRel(ISurveyObject* Object, int32_t Role, VARIANT_BOOL Active) {
  if (!Object) return E_INVALIDARG;
  return com::Guard([&] { items_.push_back({Object, Role, Active}); });
}

HRESULT RelSet::NextRel(ISurveyObject** Object, int32_t* Role, VARIANT_BOOL* Active) {
  if (!Object || !Role || !Active) return E_POINTER;
  // Past the end this is a default item with a null object, role -1 and VARIANT_TRUE, so callers
  // must test the object.
  const Item item = next_ < items_.size() ? items_[next_++] : Item();
  *Role = item.role;
  *Active = item.active;
  return item.object.CopyTo(Object);
}

HRESULT RelSet::NextRelData(int32_t* ObjectID, int32_t* ClassID, int32_t* Role, VARIANT_BOOL* Active) {
  if (!ObjectID || !ClassID || !Role || !Active) return E_POINTER;
  com::Ref<ISurveyObject> object;
  RETURN_IF_FAILED(NextRel(object.Out(), Role, Active));
  // At the end NextRel has already set the role to -1, and only the remaining values are written
  // below.
  if (object) {
    RETURN_IF_FAILED(object->get_ID(ObjectID));
    return object->get_SurveyClassID(ClassID);
  }
  *ObjectID = -1;
  *ClassID = 0;
  *Active = VARIANT_FALSE;
  return S_FALSE;
}

HRESULT RelSet::Reset() {
  next_ = 0;
  return S_OK;
}

}  // namespace fieldstore
