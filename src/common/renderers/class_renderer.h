// What renderers share: each shows the objects of one class, some with others that belong to them.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/stream.h"
#include "common/renderers/legends.h"
#include "common/renderers/searches.h"
#include "idl/host_symbols.h"
#include "idl/survey_renderer.h"
#include "os/resources.h"

namespace common {

struct ShownClass {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyClass> surveyClass;  // null: the dataset hasn't got it
  int32_t nameField = -1;
  ShownObjects objects{.includeReferenced = true};

  // Done by the layer after each loading: nothing that is stored changes.
  void Show(ISurveyDataset* shown, const com::Ref<ISurveyClass>& its, VARIANT_BOOL allSurveys,
            IEnumSurvey* surveys);
  HRESULT GetNameOf(ISurveyObject* object, BSTR* name) const;
};

// `Main` is the renderer's own interface.
template <class Self, class Main, class... More>
class ClassRenderer
    : public com::Object<Self, Main, IHostLegendInfo, IPrimarySurveyRenderer, IPersistStream, More...> {
 public:
  HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) override {
    return shown_.dataset.CopyTo(SurveyDataset);
  }
  HRESULT get_Surveys(IEnumSurvey** Surveys) override { return shown_.objects.surveys.CopyTo(Surveys); }
  // Labels are drawn with their objects, in the first phase. The second is announced and draws nothing.
  HRESULT get_SupportedDrawPhases(int32_t* DrawPhases) override {
    return com::Answer(hostDrawGeography | hostDrawAnnotation, DrawPhases);
  }
  HRESULT get_DisplayText(ISurveyObject* Object, BSTR* DisplayText) override {
    return shown_.GetNameOf(Object, DisplayText);
  }
  HRESULT get_ClassCount(int32_t* Count) override { return com::Answer(1, Count); }
  HRESULT get_Class(int32_t Index, ISurveyClass** Class) override {
    if (!Class) return E_POINTER;
    *Class = nullptr;
    if (Index != 0) return E_INVALIDARG;
    return shown_.surveyClass ? shown_.surveyClass.CopyTo(Class) : E_FAIL;
  }
  HRESULT GetClassFilter(int32_t Index, BSTR* WhereClause, VARIANT_BOOL* IncludeReferenced) override {
    if (!WhereClause || !IncludeReferenced) return E_POINTER;
    if (Index != 0) return E_INVALIDARG;
    *IncludeReferenced = VARIANT_TRUE;
    return shown_.objects.whereClause.CopyTo(WhereClause);
  }
  HRESULT get_LegendItem(IHostLegendGroup** Item) override { return com::Answer(nullptr, Item); }
  HRESULT get_LegendFlag(VARIANT_BOOL* Flag) override { return com::Answer(legendFlag_, Flag); }
  HRESULT put_LegendFlag(VARIANT_BOOL Flag) override {
    legendFlag_ = Flag;
    dirty_ = true;
    return S_OK;
  }

 protected:
  template <class T>
  HRESULT Change(T* held, T value) {
    if (*held != value) dirty_ = true;
    *held = value;
    return S_OK;
  }
  template <class T>
  HRESULT PutInLegend(IHostLegendGroup* group, HRESULT (IHostLegendClass::*put)(T), T value,
                      int32_t index = 0) {
    RETURN_IF_FAILED(common::PutInLegend(group, put, value, index));
    dirty_ = true;
    return S_OK;
  }
  HRESULT PutCondition(BSTR condition) {
    shown_.objects.whereClause = com::View(condition);
    dirty_ = true;
    return S_OK;
  }

  bool dirty_ = false;
  ShownClass shown_;
  VARIANT_BOOL legendFlag_ = VARIANT_FALSE;
};

}  // namespace common
