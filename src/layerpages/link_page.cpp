/*
 * Shows the settings of the running link extension and writes them back when they are applied.
 * Load fills the symbols, the check boxes and the minimum scale; OnCommand changes the page's own
 * members and marks it dirty; Apply puts them into links_. While links_ is null, commands do
 * nothing and Apply fails.
 */
#include "layerpages/link_page.h"

#include <cmath>

#include "com/module.h"
#include "common/commands/survey_extensions.h"
#include "common/renderers/symbol_button.h"
#include "common/values/values.h"
#include "layerpages/resource_ids.h"
#include "layerpages/scale_range_dialog.h"
#include "ui/controls/controls.h"

namespace layerpages {

using com::Ref;

// A button's place here is its index in symbols_, and the extension's symbol type is one more:
// IDC_SNAPPED_SYMBOL has index 1 and type 2.
constexpr int kButtons[] = {IDC_LINKED_SYMBOL, IDC_SNAPPED_SYMBOL, IDC_LINE_SYMBOL};

LinkPage::LinkPage()
    : HostPage(0, {.dialog = IDD_LINKS,
                   .title = IDS_LINKS,
                   .helpFile = IDS_HELP_FILE,
                   .description = IDS_LINKS_DESCRIPTION}) {}

bool LinkPage::AppliesTo(IUnknown* object) {
  return HostPage::AppliesTo(object) && common::SurveysAreEnabled();
}

void LinkPage::Load() {
  VARIANT_BOOL vertices = VARIANT_FALSE, lines = VARIANT_FALSE;
  com::Variant scale;
  // Dropped first, so that a reload without the extension doesn't go on with the old one.
  links_.Reset();
  common::FindSurveyExtension(common::RunningMapEditor(), CLSID_SurveyLinkExtension, &links_);
  if (!links_) return;
  for (int i = 0; i < 3; ++i)
    links_->get_Symbol(static_cast<voskSurveyFeatureVertexSymbolType>(i + 1), symbols_[i].Out());
  links_->get_ShowVertexState(&vertices);
  links_->get_ShowLinkLine(&lines);
  links_->get_MinScale(scale.Out());
  // A scale that is missing or isn't a number counts as 0.
  if (common::IsMissing(scale) || FAILED(common::ToDouble(scale, &minimumScale_))) minimumScale_ = 0;
  ui::Check(Item(IDC_SHOW_VERTICES), vertices != VARIANT_FALSE);
  ui::Check(Item(IDC_SHOW_LINES), lines != VARIANT_FALSE);
}

Ref<IHostSymbol>* LinkPage::SymbolOf(int control) {
  for (int i = 0; i < 3; ++i) {
    if (kButtons[i] == control) return &symbols_[i];
  }
  return nullptr;
}

void LinkPage::OnCommand(int id, int code) {
  if (code != ui::BN_CLICKED || !links_) return;
  // The boxes keep their own state, which Apply reads; here they only make the page dirty.
  if (id == IDC_SHOW_VERTICES || id == IDC_SHOW_LINES) SetDirty(true);
  if (Ref<IHostSymbol>* symbol = SymbolOf(id); symbol && common::AskForSymbol(Item(id), symbol)) {
    ui::InvalidateRect(Item(id));
    SetDirty(true);
  }
  if (id != IDC_LINK_RANGE) return;
  ScaleRangeDialog dialog(ScaleRangeDialog::kLinks, {.minimum = minimumScale_});
  if (dialog.DoModal(hwnd()) != ui::IDOK) return;
  minimumScale_ = dialog.range().minimum;
  SetDirty(true);
}

ui::LRESULT LinkPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_DRAWITEM) {
    const auto& button = *reinterpret_cast<const ui::DrawItem*>(lParam);
    if (const Ref<IHostSymbol>* symbol = SymbolOf(button.id)) common::DrawSymbolButton(button, *symbol);
    return 1;
  }
  return HostPage::OnMessage(message, wParam, lParam);
}

HRESULT LinkPage::Apply() {
  if (!links_ || !hwnd()) return E_FAIL;
  const auto flag = [&](int box) { return ui::IsChecked(Item(box)) ? VARIANT_TRUE : VARIANT_FALSE; };
  for (int i = 0; i < 3; ++i)
    RETURN_IF_FAILED(
        links_->putref_Symbol(static_cast<voskSurveyFeatureVertexSymbolType>(i + 1), symbols_[i]));
  RETURN_IF_FAILED(links_->put_ShowVertexState(flag(IDC_SHOW_VERTICES)));
  RETURN_IF_FAILED(links_->put_ShowLinkLine(flag(IDC_SHOW_LINES)));
  // The scale is stored as a whole number: 24999.6 becomes 25000.
  RETURN_IF_FAILED(links_->put_MinScale(com::Variant(static_cast<int32_t>(std::lround(minimumScale_)))));
  SetDirty(false);
  return S_OK;
}

}  // namespace layerpages
