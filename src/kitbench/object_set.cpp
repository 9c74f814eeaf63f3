/*
 * Keeps survey objects in a map from class ID to a list, and hands out enumerations made from
 * copies of those lists. Adding and removing first ask the object for its survey class and that
 * class's ID, which picks the list. The work that allocates runs inside `com::Guard`, since
 * exceptions mustn't leave a COM method.
 */
#include "kitbench/object_set.h"

#include <algorithm>

#include "com/enumeration.h"

namespace kitbench {

namespace {

using ObjectList = com::EnumerationOf<IEnumSurveyObject, ISurveyObject>;

// Null gives E_INVALIDARG, which `AddObject` and `RemoveObject` pass on; an object without a class
// gives E_UNEXPECTED.
HRESULT ClassIDOf(ISurveyObject* object, int32_t* id) {
  if (!object) return E_INVALIDARG;
  com::Ref<ISurveyClass> surveyClass;
  object->get_SurveyClass(surveyClass.Out());
  return surveyClass ? surveyClass->get_ID(id) : E_UNEXPECTED;
}

}  // namespace

HRESULT ObjectSet::get_Objects(IEnumSurveyObject** Objects) {
  if (!Objects) return E_POINTER;
  return com::Guard([&] {
    std::vector<com::Ref<ISurveyObject>> all;
    // The map is sorted, so objects come by ascending class ID: one added to class 7 before
    // another in class 3 is listed after it.
    for (const auto& [id, objects] : classes_) all.insert(all.end(), objects.begin(), objects.end());
    return com::Make<ObjectList>(std::move(all)).CopyTo(Objects);
  });
}

HRESULT ObjectSet::get_ObjectsByType(voskSurveyObjectType Type, IEnumSurveyObject** ObjectsByType) {
  if (!ObjectsByType) return E_POINTER;
  *ObjectsByType = nullptr;
  if (Type == voskSurveySOAny) return E_INVALIDARG;
  return com::Guard([&] {
    std::vector<com::Ref<ISurveyObject>> found;
    for (const auto& [id, objects] : classes_) {
      voskSurveyObjectType type = voskSurveySOAny;
      // The first object speaks for its whole class. The test for an empty list must come first,
      // because `RemoveObject` can leave one behind and `front` needs an element. If no class
      // matches, the caller gets an empty enumeration, not an error.
      if (objects.empty() || FAILED(objects.front()->get_SurveyObjectType(&type)) || type != Type) continue;
      found = objects;  // callers take them for objects of one class
      break;
    }
    return com::Make<ObjectList>(std::move(found)).CopyTo(ObjectsByType);
  });
}

HRESULT ObjectSet::get_ObjectsByClass(ISurveyClass* Class, IEnumSurveyObject** ObjectsByClass) {
  if (!Class) return E_INVALIDARG;
  if (!ObjectsByClass) return E_POINTER;
  *ObjectsByClass = nullptr;
  int32_t id = -1;
  Class->get_ID(&id);
  const auto found = classes_.find(id);
  if (found == classes_.end()) return E_FAIL;
  return com::Guard([&] { return com::Make<ObjectList>(found->second).CopyTo(ObjectsByClass); });
}

HRESULT ObjectSet::AddObject(ISurveyObject* Object) {
  int32_t id = -1;
  RETURN_IF_FAILED(ClassIDOf(Object, &id));
  return com::Guard([&] { classes_[id].emplace_back(Object); });
}

HRESULT ObjectSet::RemoveObject(ISurveyObject* Object) {
  int32_t id = -1;
  RETURN_IF_FAILED(ClassIDOf(Object, &id));
  const auto found = classes_.find(id);
  if (found == classes_.end()) return E_INVALIDARG;
  Objects& objects = found->second;
  const auto place =
      std::ranges::find_if(objects, [&](const auto& other) { return com::SameObject(other, Object); });
  // Only the first match goes, so an object added twice is still there once. An object missing
  // from a known class is no error, while an unknown class is.
  if (place != objects.end()) objects.erase(place);
  return S_OK;
}

}  // namespace kitbench
