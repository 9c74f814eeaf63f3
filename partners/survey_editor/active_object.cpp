/*
 * Holds the active object as an instance, or as a class and id that Get turns into an instance and
 * then keeps. Remember takes id and class from an instance, which is what lets ReadAgain drop it
 * and Get fetch the row anew.
 */
#include "survey_editor/active_object.h"

#include "survey_editor/result_set.h"

namespace survey_editor {

void ActiveObject::Set(ISurveyObject* object) {
  Clear();
  object_ = object;
  Remember();
}

void ActiveObject::Set(ISurveyClass* surveyClass, int32_t id) {
  if (id == id_ && com::SameObject(class_, surveyClass)) return;
  Clear();
  class_ = surveyClass;
  id_ = id;
}

void ActiveObject::Clear() {
  object_.Reset();
  class_.Reset();
  id_ = -1;
}

com::Ref<ISurveyObject> ActiveObject::Get() {
  if (!object_ && id_ >= 0 && class_ && FAILED(class_->GetSurveyObject(id_, object_.Out()))) object_.Reset();
  return object_;
}

bool ActiveObject::Exists() const { return class_ && HasObject(class_, id_); }

void ActiveObject::Remember() {
  if (!object_) return;
  if (FAILED(object_->get_ID(&id_))) id_ = -1;
  // A class already known is kept, so Set has to clear the old one before it takes another object.
  if (!class_) object_->get_SurveyClass(class_.Out());
}

void ActiveObject::ReadAgain() {
  if (id_ >= 0) object_.Reset();
}

}  // namespace survey_editor
