/*
 * Shows a renderer's own property page inside this one. The page acts as site for the inner page,
 * so changes reported there mark this page as changed, and Apply is passed inwards. This works for
 * exactly one sublayer; otherwise the page stays empty. The inner page lives from OnInitDialog to
 * WM_DESTROY, where the two must let go of each other.
 */
#include "layerpages/sublayers/symbology_page.h"

#include "layerpages/sublayers/renderer_pages.h"

namespace layerpages {

// Null for anything that isn't a sublayer, which callers use to skip such objects.
static com::Ref<ISurveyRenderer> RendererOf(IUnknown* object) {
  com::Ref<ISurveyRenderer> renderer;
  if (const auto layer = com::Query<ISurveySubLayer>(object)) layer->get_Renderer(renderer.Out());
  return renderer;
}

SymbologyPage::SymbologyPage()
    : LayerPage(70, {.dialog = IDD_SYMBOLOGY,
                     .title = IDS_SYMBOLOGY,
                     .helpFile = IDS_HELP_FILE,
                     .description = IDS_SYMBOLOGY_DESCRIPTION}) {}

bool SymbologyPage::AppliesTo(IUnknown* object) {
  const com::Ref<ISurveyRenderer> renderer = RendererOf(object);
  return renderer && FindRendererPage(renderer);
}

bool SymbologyPage::OnInitDialog() {
  com::Ref<ISurveyRenderer> renderer;
  int found = 0;
  for (const com::Ref<IUnknown>& object : objects()) {
    const com::Ref<ISurveyRenderer> its = RendererOf(object);
    if (!its) continue;
    renderer = its;
    layer_ = object.As<ISurveySubLayer>();
    ++found;
  }
  LayerPage::OnInitDialog();
  // renderer and layer_ hold the last sublayer found, which is the right one just when there was
  // no other.
  if (found != 1) return true;
  inner_ = FindRendererPage(renderer).As<IPropertyPage>();
  if (!inner_) return true;
  constexpr int kMargin = 5;
  const ui::Rect place = ui::GetClientRect(hwnd()).Deflate(kMargin);
  IUnknown* object = renderer;
  // The inner page needs its site and its object before it is activated, since it may use both
  // while building its window.
  inner_->SetPageSite(this);
  inner_->SetObjects(1, &object);
  inner_->Activate(hwnd(), &place, false);
  inner_->Show(ui::SW_SHOW);
  // The inner page may report changes while it fills its fields. Those aren't the user's, so the
  // mark is cleared last.
  SetDirty(false);
  return true;
}

// The inner page knows which of its values are wrong.
bool SymbologyPage::MayLeave() {
  if (!inner_) return true;
  // Hiding serves as the question: any answer but S_OK keeps the user here. The page is shown
  // again afterwards, as the question alone mustn't change what is seen.
  if (inner_->Show(ui::SW_HIDE) != S_OK) return false;
  inner_->Show(ui::SW_SHOW);
  return true;
}

ui::LRESULT SymbologyPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_DESTROY && inner_) {
    IUnknown* none = nullptr;
    // inner_ is emptied first, so calls that come back during the farewell find no inner page,
    // while the local reference keeps it alive.
    const com::Ref<IPropertyPage> inner = std::exchange(inner_, nullptr);
    inner->Deactivate();
    inner->SetObjects(0, &none);
    // Page and site may hold references to each other; taking the site away breaks that circle.
    inner->SetPageSite(nullptr);
    // Some settings are the renderer's at once. After "Cancel" the map has to show those, too.
    if (dirty()) layer_->DrawingPropsChanged();
  }
  return LayerPage::OnMessage(message, wParam, lParam);
}

HRESULT SymbologyPage::Apply() {
  if (!inner_) return S_OK;
  const HRESULT result = inner_->Apply();
  // The layer is told to redraw only after the inner page has written its values.
  if (SUCCEEDED(result)) layer_->DrawingPropsChanged();
  return result;
}

HRESULT SymbologyPage::OnStatusChange(uint32_t flags) {
  // Any status bit marks the page, be it PROPPAGESTATUS_DIRTY (1) or PROPPAGESTATUS_VALIDATE (2);
  // 0 clears the mark.
  SetDirty(flags != 0);
  return S_OK;
}
HRESULT SymbologyPage::GetLocaleID(uint32_t* locale) {
  if (!locale) return E_POINTER;
  // The outer site answers for the inner page. Without one the locale is 0, the neutral one.
  if (site()) return site()->GetLocaleID(locale);
  *locale = 0;
  return S_OK;
}
HRESULT SymbologyPage::GetPageContainer(IUnknown** container) {
  if (!container) return E_POINTER;
  // Without an outer site the answer is a null container, yet still S_OK.
  if (site()) return site()->GetPageContainer(container);
  *container = nullptr;
  return S_OK;
}

}  // namespace layerpages
