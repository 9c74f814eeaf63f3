#include "common/tool_forms/object_edit.h"

#include "com/text.h"
#include "common/values/values.h"
#include "idl/host_application.h"
#include "idl/host_clone.h"

namespace common {

HRESULT EditObjects(ISurveyEditor* editor, std::u16string_view description,
                    const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit) {
  const auto sketch = com::Query<ISurveyEditorSketch>(editor);
  const com::String step(description);
  if (!sketch) return E_UNEXPECTED;
  HRESULT started = sketch->StartOperation();
  if (started == S_FALSE) {
    RETURN_IF_FAILED(sketch->StopOperation(step.get()));
    started = sketch->StartOperation();
  }
  RETURN_IF_FAILED(started);
  HRESULT result = com::Guard([&] { return edit(sketch); });
  if (SUCCEEDED(result)) result = sketch->StopOperation(step.get());
  if (FAILED(result)) sketch->AbortOperation();
  return result;
}

HRESULT StoreBeforeRun(ISurveyEditor* editor, const std::function<void()>& store) {
  const auto sketch = com::Query<ISurveyEditorSketch>(editor);
  if (!sketch) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    const bool own = sketch->StartOperation() == S_OK;
    store();
    return own ? sketch->StopOperation(nullptr) : sketch->StartOperation();
  });
}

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

HRESULT GetSnappedPointer(ISurveyEditor* editor, com::Ref<IHostPoint>* place, com::Ref<ISurveyObject>* object,
                          com::Ref<IUnknown>* geometry, com::Ref<IHostFeature>* feature) {
  place->Reset();
  if (object) object->Reset();
  if (geometry) geometry->Reset();
  if (feature) feature->Reset();
  com::Ref<IHostApplication> application;
  com::Ref<IHostDocument> document;
  com::Ref<IHostPoint> pointer;
  com::Ref<IHostClone> copy;
  if (!editor) return E_UNEXPECTED;
  RETURN_IF_FAILED(editor->get_Parent(application.Out()));
  if (!application) return E_FAIL;
  RETURN_IF_FAILED(application->get_Document(document.Out()));
  const auto map = document.As<IHostMapDocument>();
  if (!map) return E_FAIL;
  RETURN_IF_FAILED(map->get_CurrentLocation(pointer.Out()));
  const auto original = pointer.As<IHostClone>();
  if (!original) return E_UNEXPECTED;
  RETURN_IF_FAILED(original->Clone(copy.Out()));
  const auto snapped = copy.As<IHostPoint>();
  if (const auto snapping = com::Query<ISurveySnapEnvironment>(editor)) {
    com::Ref<IUnknown> found, shape;
    VARIANT_BOOL hit = VARIANT_FALSE;
    if (SUCCEEDED(snapping->SnapObject(snapped, found.Out(), shape.Out(), &hit)) && hit) {
      if (object) *object = found.As<ISurveyObject>();
      if (geometry) *geometry = shape;
      if (feature) *feature = found.As<IHostFeature>();
    }
  }
  *place = snapped;
  return snapped ? S_OK : E_UNEXPECTED;
}

}  // namespace common
