#pragma once

#include "inputkit/ident/ident_fields.h"

namespace inputkit {

// The objects that fit what stands in the fields of a line, by surveys and then by the fields' values. Texts
// fit those that begin so; a field to type in that holds no value leaves all. They are read as far as
// somebody looks: with the index that names have, a page costs the same among a million objects as among a
// few.
class FittingObjects {
 public:
  struct Object {
    int32_t id = -1;
    std::vector<std::u16string> texts;  // of the shown fields
  };

  FittingObjects() = default;
  FittingObjects(const IdentFields& fields, int32_t most);  // `most` -1: all

  // Reads on until there are so many, if there are.
  const std::vector<Object>& Read(std::size_t count);

 private:
  struct Found;
  HRESULT Prepare(const IdentFields& fields);
  HRESULT ReadPage(std::size_t count, std::vector<Found>* page);

  com::Ref<ISurveyClass> class_;
  std::vector<IdentFields::Definition> shown_;
  std::u16string key_, table_, where_, order_;
  std::vector<Object> read_;
  std::size_t most_ = 0;  // there are no more, as far as is known
};

}  // namespace inputkit
