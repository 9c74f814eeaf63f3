/*
 * Draws the explorer's objects once more on the map, in the highlight colour. A changed option or
 * colour goes through Refresh, which asks the view to repaint its selection phase; Draw then takes
 * the definitions from shown_ and hands them, as filters, to the visible renderers of the same
 * class. The flag drawn_ links the two: Draw sets it, and Refresh reads it to learn whether there
 * is something to wipe off.
 */
#include "survey_editor/highlight.h"

#include "com/answer.h"
#include "com/module.h"
#include "survey_editor/definitions.h"
#include "survey_editor/map_renderers.h"

namespace survey_editor {

HRESULT Highlight::get_HighlightOption(voskSurveyHighlightOption* HighlightOption) {
  return com::Answer(option_, HighlightOption);
}

HRESULT Highlight::put_HighlightOption(voskSurveyHighlightOption HighlightOption) {
  // A range check, which relies on the options being numbered without gaps from the first to the
  // last.
  if (HighlightOption < voskSurveyHighlightNone || HighlightOption > voskSurveyHighlightListSelection) {
    return E_INVALIDARG;
  }
  option_ = HighlightOption;
  Refresh();
  return S_OK;
}

HRESULT Highlight::get_HighlightColor(IHostColor** HighlightColor) {
  if (!HighlightColor) return E_POINTER;
  *HighlightColor = nullptr;
  // Made at the first request, so a colour set by putref_HighlightColor takes precedence, and
  // setting null brings the orange back. With red in the lowest byte, the value is red 255, green
  // 128, blue 0.
  if (!color_) {
    constexpr uint32_t kOrange = 0x0080FF;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostRgbColor, &color_));
    RETURN_IF_FAILED(color_->put_Value(kOrange));
  }
  return color_.CopyTo(HighlightColor);
}

HRESULT Highlight::putref_HighlightColor(IHostColor* HighlightColor) {
  color_ = HighlightColor;
  Refresh();
  return S_OK;
}

void Highlight::Refresh() {
  const auto view = com::Query<IHostMapView>(host_->map());
  // With the option now None, a repaint is still needed if the last drawing left something on the
  // map.
  if (view && (drawn_ || option_ != voskSurveyHighlightNone))
    view->PartialRefresh(hostDrawSelection, nullptr);
}

void Highlight::Draw(IHostDisplay* display) {
  drawn_ = false;
  com::Ref<IHostColor> color;
  com::Ref<IMultiObjectResultSetDef> objects;
  int32_t count = 0;
  if (option_ == voskSurveyHighlightNone || FAILED(get_HighlightColor(color.Out()))) return;
  const HRESULT defined = option_ == voskSurveyHighlightActiveObject ? shown_->DefineActive(&objects)
                                                                     : shown_->DefineSelected(&objects);
  if (FAILED(defined) || !objects) return;
  objects->get_DefCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyClass> surveyClass;
    com::Ref<IIDSet> ids;
    com::Ref<ISurveyObjectFilter> filter;
    objects->GetDef(i, nullptr, surveyClass.Out(), nullptr, ids.Out(), nullptr);
    // The filter may depend on the set, so ids is declared before it and lives until the renderers
    // below have drawn.
    if (FAILED(FilterAmong(surveyClass, nullptr, ids, &filter))) continue;
    for (const com::Ref<ISurveyRenderer>& renderer : VisibleRenderers(host_->map())) {
      int32_t classes = 0;
      renderer->get_ClassCount(&classes);
      for (int32_t index = 0; index < classes; ++index) {
        com::Ref<ISurveyClass> drawn;
        // The index counts classes within this renderer, and DrawHighlighted needs it; the class
        // is therefore looked up anew for each renderer.
        if (FAILED(renderer->get_Class(index, drawn.Out())) || !com::SameObject(drawn, surveyClass)) continue;
        if (SUCCEEDED(renderer->DrawHighlighted(index, color, filter, display, nullptr))) drawn_ = true;
      }
    }
  }
}

}  // namespace survey_editor
