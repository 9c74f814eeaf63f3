// What is put into stored objects during an operation. What isn't stored when that is aborted goes with it:
// objects are shared, and whoever stores one next would store it as well, or be refused for it. What had been
// edited before the operation stays, and so do new objects.
#pragma once

#include <cstdint>
#include <unordered_map>

namespace fieldstore {

class SurveyObjectBase;

class OperationEdits {
 public:
  void Start();
  void Stop();
  void Abort();

  // Before an edit, with what is edited already. Objects are held uncounted and forget themselves.
  void Note(SurveyObjectBase* object, int32_t edited);
  void Forget(SurveyObjectBase* object) { objects_.erase(object); }

 private:
  bool open_ = false;
  std::unordered_map<SurveyObjectBase*, int32_t> objects_;
};

}  // namespace fieldstore
