/*
 * Moves map tips and transparency between a layer and the controls of a property page, and for a
 * sublayer the scaling of its symbols too. Load fills the controls, and Apply writes them back and
 * clears the dirty mark. MayLeave and Apply both go through Read, so the same limits hold for
 * leaving a changed page and for applying it. The sublayer page runs the shared Load and Apply
 * first and then adds its own part.
 */
#include "layerpages/display_pages.h"

#include <algorithm>
#include <cmath>

#include "idl/fieldstore.h"
#include "idl/survey_renderer.h"
#include "layerpages/numbers.h"
#include "ui/controls/controls.h"

namespace layerpages {

template <class Self, class Shown>
void DisplayPage<Self, Shown>::Load() {
  // A layer without one of the two interfaces keeps the default here: tips off, transparency 0.
  VARIANT_BOOL tips = VARIANT_FALSE;
  int16_t transparency = 0;
  const com::Ref<Shown> layer = this->shown();
  if (const auto own = layer.template As<IHostLayer>()) own->get_ShowTips(&tips);
  if (const auto effects = layer.template As<IHostLayerEffects>()) effects->get_Transparency(&transparency);
  ui::Check(this->Item(IDC_TIPS), tips != VARIANT_FALSE);
  transparency_ = common::NumberEdit(this->Item(IDC_TRANSPARENCY));
  transparency_.Show(transparency);
  this->Enable(this->IsValid(), {IDC_TIPS, IDC_TRANSPARENCY});
}

template <class Self, class Shown>
bool DisplayPage<Self, Shown>::Read(double* percent) const {
  const ui::HWND field = this->Item(IDC_TRANSPARENCY);
  double typed = 0;
  if (!ReadNumber(transparency_, field, &typed)) return false;
  *percent = std::clamp(typed, 0.0, 100.0);
  // 130 is clamped to 100. As the two differ, a page that keeps its limits refuses; a sublayer
  // page goes on with 100.
  if (typed == *percent || !KeepsLimits()) return true;
  Refuse(field, IDS_ENTER_PERCENT);
  return false;
}

template <class Self, class Shown>
bool DisplayPage<Self, Shown>::MayLeave() {
  double percent = 0;
  return !this->dirty() || Read(&percent);
}

template <class Self, class Shown>
HRESULT DisplayPage<Self, Shown>::Apply() {
  const com::Ref<Shown> shown = this->shown();
  const auto layer = shown.template As<IHostLayer>();
  double percent = 0;
  if (layer && this->hwnd()) {
    // Read comes before the first put, so refused input leaves the layer as it was.
    if (!Read(&percent)) return E_UNEXPECTED;
    layer->put_ShowTips(ui::IsChecked(this->Item(IDC_TIPS)) ? VARIANT_TRUE : VARIANT_FALSE);
    // Read has clamped the number, so the rounded one fits an int16_t: 12.5 is stored as 13.
    if (const auto effects = shown.template As<IHostLayerEffects>())
      effects->put_Transparency(static_cast<int16_t>(std::lround(percent)));
  }
  this->SetDirty(false);
  return S_OK;
}

LayerDisplayPage::LayerDisplayPage()
    : DisplayPage(50, {.dialog = IDD_LAYER_DISPLAY,
                       .title = IDS_LAYER_DISPLAY,
                       .helpFile = IDS_HELP_FILE,
                       .description = IDS_LAYER_DISPLAY_DESCRIPTION}) {}

SubLayerDisplayPage::SubLayerDisplayPage()
    : DisplayPage(60, {.dialog = IDD_SUBLAYER_DISPLAY,
                       .title = IDS_SUBLAYER_DISPLAY,
                       .helpFile = IDS_HELP_FILE,
                       .description = IDS_SUBLAYER_DISPLAY_DESCRIPTION}) {}

// One that was just added has its renderer, but no layer yet.
void SubLayerDisplayPage::Load() {
  VARIANT_BOOL scale = VARIANT_FALSE;
  com::Ref<ISurveyRenderer> renderer;
  com::Ref<ISurveyDataset> dataset;
  DisplayPage::Load();
  const auto layer = shown();
  if (layer) layer->get_ScaleSymbols(&scale);
  if (layer) layer->get_Renderer(renderer.Out());
  if (renderer) renderer->get_SurveyDataset(dataset.Out());
  ui::Check(Item(IDC_SCALE_SYMBOLS), scale != VARIANT_FALSE);
  // This has to follow the shared Load, whose enabling it replaces: tips and scaling depend on the
  // dataset behind the renderer, transparency on the layer.
  Enable(dataset != nullptr, {IDC_TIPS, IDC_SCALE_SYMBOLS});
  Enable(layer != nullptr, {IDC_TRANSPARENCY});
}

HRESULT SubLayerDisplayPage::Apply() {
  RETURN_IF_FAILED(DisplayPage::Apply());
  const auto layer = shown();
  if (!layer || !hwnd()) return S_OK;
  return layer->put_ScaleSymbols(ui::IsChecked(Item(IDC_SCALE_SYMBOLS)) ? VARIANT_TRUE : VARIANT_FALSE);
}

}  // namespace layerpages
