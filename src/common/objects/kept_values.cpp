#include "common/objects/kept_values.h"

#include "common/values/values.h"

namespace common {

KeptValues::KeptValues(ISurveyObject* object) : object_(object) {
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  if (!object || FAILED(object->get_SurveyClass(surveyClass.Out()))) return;
  const auto schema = surveyClass.As<ISchema>();
  if (schema && SUCCEEDED(schema->get_Fields(fields.Out())) && fields) fields->get_FieldCount(&count);
  for (int32_t i = 0; i < count; ++i) object->get_Value(i, values_.emplace_back().Out());
  if (const auto coordinate = object_.As<ICoordinate>())
    coordinate->GetPosition(x_.Out(), y_.Out(), z_.Out());
}

void KeptValues::PutBack() const {
  for (std::size_t i = 0; i < values_.size(); ++i) {
    com::Variant now;
    const auto field = static_cast<int32_t>(i);
    if (SUCCEEDED(object_->get_Value(field, now.Out())) && !SameValue(now, values_[i]))
      object_->put_Value(field, values_[i]);
  }
  if (const auto coordinate = object_.As<ICoordinate>()) coordinate->SetPosition(x_, y_, z_);
}

void KeptValues::PutInto(ISurveyObject* successor) const {
  for (std::size_t i = 0; i < values_.size(); ++i) {
    if (!IsMissing(values_[i])) successor->put_Value(static_cast<int32_t>(i), values_[i]);
  }
}

}  // namespace common
