/*
 * Holds which dataset and class a renderer shows, and looks up an object's name through the field
 * index that Show finds.
 */
#include "common/renderers/class_renderer.h"

#include "com/variant.h"

namespace common {

void ShownClass::Show(ISurveyDataset* shown, const com::Ref<ISurveyClass>& its, VARIANT_BOOL allSurveys,
                      IEnumSurvey* surveys) {
  dataset = shown;
  surveyClass = its;
  objects.surveys = shown ? surveys : nullptr;
  if (shown) objects.allSurveys = allSurveys != VARIANT_FALSE;
  // Reset first, because a null class must not keep the index of the class before.
  nameField = -1;
  if (const auto schema = its.As<ISchema>()) schema->FindField(com::String(u"Name").get(), &nameField);
}

HRESULT ShownClass::GetNameOf(ISurveyObject* object, BSTR* name) const {
  if (!name) return E_POINTER;
  *name = nullptr;
  if (!object) return E_INVALIDARG;
  if (!surveyClass || nameField < 0) return S_OK;
  com::Ref<ISurveyClass> its;
  com::Variant value;
  RETURN_IF_FAILED(object->get_SurveyClass(its.Out()));
  // The index belongs to the fields of this class, so an object of another class is refused rather
  // than read at the wrong field.
  if (!com::SameObject(its, surveyClass)) return E_INVALIDARG;
  RETURN_IF_FAILED(object->get_Value(nameField, value.Out()));
  return com::CopyText(value.Text(), name);
}

}  // namespace common
