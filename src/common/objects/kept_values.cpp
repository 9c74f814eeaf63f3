/*
 * Copies an object's field values by position and writes them to another object, leaving out the
 * missing ones; without an object or a readable schema the list stays empty and PutInto does
 * nothing.
 */
#include "common/objects/kept_values.h"

#include "com/ref.h"
#include "common/values/values.h"

namespace common {

KeptValues::KeptValues(ISurveyObject* object) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  if (!object || FAILED(object->get_SurveyClass(surveyClass.Out()))) return;
  const auto schema = surveyClass.As<ISchema>();
  if (schema && SUCCEEDED(schema->get_Fields(fields.Out())) && fields) fields->get_FieldCount(&count);
  // A slot is added even where the read fails, so that a value's place in the list stays its field
  // index.
  for (int32_t i = 0; i < count; ++i) object->get_Value(i, values_.emplace_back().Out());
}

void KeptValues::PutInto(ISurveyObject* successor) const {
  for (std::size_t i = 0; i < values_.size(); ++i) {
    if (!IsMissing(values_[i])) successor->put_Value(static_cast<int32_t>(i), values_[i]);
  }
}

}  // namespace common
