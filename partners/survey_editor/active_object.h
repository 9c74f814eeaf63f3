// The object that tools and commands work on: the same instance until something else changes its row.
#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace survey_editor {

class ActiveObject {
 public:
  void Set(ISurveyObject* object);
  void Set(ISurveyClass* surveyClass, int32_t id);  // read when somebody asks for it
  void Clear();
  com::Ref<ISurveyObject> Get();  // null: none, or its row is gone
  bool IsSet() const { return object_ || id_ >= 0; }
  int32_t id() const { return id_; }
  bool Exists() const;  // its row does; without reading the object

  // After a store: a new object has a row from now on.
  void Remember();
  // Rows have been changed back. Whoever holds the object holds the values that were taken back, too, so it
  // is let go and read again. A new object that was never stored stays.
  void ReadAgain();

 private:
  com::Ref<ISurveyObject> object_;
  com::Ref<ISurveyClass> class_;
  int32_t id_ = -1;
};

}  // namespace survey_editor
