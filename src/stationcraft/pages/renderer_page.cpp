#include "stationcraft/pages/renderer_page.h"

#include "com/module.h"
#include "common/conditions/condition_dialog.h"
#include "common/packages/find_class.h"
#include "idl/stationwork.h"
#include "stationcraft/pages/length_page.h"
#include "stationcraft/resource_ids.h"
#include "stationcraft/tool/station_session.h"
#include "ui/controls/controls.h"
#include "ui/controls/tab_control.h"

namespace stationcraft {

RendererPage::RendererPage()
    : RendererPageBase({.dialog = IDD_RENDERER,
                        .title = IDS_RENDERER,
                        .helpFile = IDS_HELP_FILE,
                        .description = IDS_RENDERER_DESCRIPTION},
                       CLSID_TacmoMeasurementRenderer, IDB_RENDERER),
      setups_(
          {IDD_RENDERER_SETUPS, IDC_SETUP_SYMBOL, IDC_SETUP_LEGEND, IDC_SETUP_DESCRIPTION,
           IDS_LEGEND_DESCRIPTION},
          os::ModuleResources(), [this] { SetDirty(true); },
          [this](int id, int code) { OnTabCommand(&setups_, id, code); }),
      sights_(
          {IDD_RENDERER_SIGHTS, IDC_SIGHT_SYMBOL, IDC_SIGHT_LEGEND, IDC_SIGHT_DESCRIPTION,
           IDS_LEGEND_DESCRIPTION},
          os::ModuleResources(), [this] { SetDirty(true); },
          [this](int id, int code) { OnTabCommand(&sights_, id, code); }) {}

com::Ref<ISurveyTextRendererProperties> RendererPage::TextsOf(const common::SymbolTab* tab) const {
  com::Ref<ISurveyTextRendererProperties> texts;
  if (tab == &setups_) {
    renderer_->get_SetupTextRendererProperties(texts.Out());
  } else {
    renderer_->get_MeasurementTextRendererProperties(texts.Out());
  }
  return texts;
}

com::Ref<ISurveyClass> RendererPage::ClassOf(const common::SymbolTab* tab) const {
  com::Ref<ISurveyClass> found;
  com::Ref<ISurveyDataset> dataset;
  if (tab == &setups_) {
    renderer_->get_Class(0, found.Out());
  } else if (SUCCEEDED(renderer_->get_SurveyDataset(dataset.Out())) && dataset) {
    common::FindPackageClass(dataset, voskSurveySOSimpleMeasurement, CLSID_TacmoMeasurementClass, &found);
  }
  return found;
}

bool RendererPage::OnInitDialog() {
  com::String setupLabel, sightLabel;
  renderer_ = FirstObject<ITacmoMeasurementRenderer>();
  if (!renderer_) return true;
  filling_ = true;
  renderer_->get_SetupWhereClause(clause_.Out());
  ui::SetWindowText(Item(IDC_CRITERIA), clause_);
  setups_.OpenIn(Item(IDC_TABS), TextOf(IDS_SETUP));
  sights_.OpenIn(Item(IDC_TABS), TextOf(IDS_MEASUREMENT));
  renderer_->get_SetupSymbol(setups_.symbol.Out());
  renderer_->get_SetupLabel(setupLabel.Out());
  renderer_->get_SetupDescription(setups_.description.Out());
  setups_.Show(setupLabel);
  renderer_->get_MeasurementSymbol(sights_.symbol.Out());
  renderer_->get_MeasurementLabel(sightLabel.Out());
  renderer_->get_MeasurementDescription(sights_.description.Out());
  sights_.Show(sightLabel);
  for (const common::SymbolTab* tab : {&setups_, &sights_}) {
    VARIANT_BOOL shows = VARIANT_FALSE;
    if (const auto texts = TextsOf(tab)) texts->get_DisplayText(&shows);
    ui::Check(tab->Item(IDC_SHOW_TEXTS), shows);
  }
  common::TurnTabs(Item(IDC_TABS), {&setups_, &sights_});
  filling_ = false;
  EnableParts();
  SetDirty(false);
  return true;
}

void RendererPage::EnableParts() {
  com::Ref<ISurveyDataset> dataset;
  renderer_->get_SurveyDataset(dataset.Out());
  const bool any = dataset != nullptr;
  ui::EnableWindow(Item(IDC_QUERY_BUILDER), any);
  for (const common::SymbolTab* tab : {&setups_, &sights_}) {
    for (const int id : {IDC_SETUP_SYMBOL, IDC_SETUP_LEGEND, IDC_SETUP_DESCRIPTION, IDC_SIGHT_SYMBOL,
                         IDC_SIGHT_LEGEND, IDC_SIGHT_DESCRIPTION, IDC_SHOW_TEXTS})
      if (const ui::HWND part = tab->Item(id)) ui::EnableWindow(part, any);
    ui::EnableWindow(tab->Item(IDC_TEXT_SETTINGS), any && ui::IsChecked(tab->Item(IDC_SHOW_TEXTS)));
  }
}

void RendererPage::OnCommand(int id, int code) {
  if (id == IDC_QUERY_BUILDER && code == ui::BN_CLICKED) BuildQuery();
}

ui::LRESULT RendererPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_NOTIFY && renderer_) {
    const auto& notice = *reinterpret_cast<const ui::NotifyHeader*>(lParam);
    if (notice.idFrom == IDC_TABS && notice.code == ui::TCN_SELCHANGE) {
      common::TurnTabs(notice.hwndFrom, {&setups_, &sights_});
      return 0;
    }
  }
  return PropertyPage::OnMessage(message, wParam, lParam);
}

void RendererPage::OnTabCommand(common::SymbolTab* tab, int id, int code) {
  if (filling_) return;
  if (id == IDC_LENGTHS && code == ui::BN_CLICKED) return EditLengths();
  if (id == IDC_TEXT_SETTINGS && code == ui::BN_CLICKED) {
    if (common::AskForLabels(hwnd(), TextOf(IDS_TEXT_SETTINGS), TextOf(IDS_SIGHTS_QUERY), ClassOf(tab),
                             TextsOf(tab)))
      SetDirty(true);
    return;
  }
  const bool switched = id == IDC_SHOW_TEXTS && code == ui::BN_CLICKED;
  if (switched) EnableParts();
  if (switched || code == ui::EN_CHANGE) SetDirty(true);
}

void RendererPage::BuildQuery() {
  com::String name;
  renderer_->get_Name(name.Out());
  if (!common::AskForCondition(ui::GetParent(hwnd()), TextOf(IDS_QUERY_BUILDER), name, ClassOf(&setups_),
                               &clause_))
    return;
  ui::SetWindowText(Item(IDC_CRITERIA), clause_);
  SetDirty(true);
}

void RendererPage::EditLengths() {
  constexpr voskSurveyTacmoRenderingUnit kUnits[] = {voskSurveyTacmoRenderingUnitMapUnits,
                                                     voskSurveyTacmoRenderingUnitUIUnits};
  com::Ref<LengthSettings> edited;
  com::Ref<IPropertyDlg> dialog;
  VARIANT_BOOL confirmed = VARIANT_FALSE;
  voskSurveyTacmoRenderingUnit type{};
  const auto settings = renderer_.As<ITacmoMeasurementRendererSettings>();
  if (!settings || FAILED(com::Create(&edited)) || FAILED(com::CreateObject(CLSID_PropertyDlg, &dialog)))
    return;
  const auto copy = [&](auto& from, auto& to) {
    from->get_LengthType(&type);
    to->put_LengthType(type);
    for (const auto unit : kUnits) {
      com::Variant length;
      from->GetMeasurementLength(unit, length.Out());
      to->SetMeasurementLength(unit, length);
    }
  };
  copy(settings, edited);
  dialog->AddObject(edited);
  if (FAILED(dialog->AppendPage(CLSID_TacmoMeasurementRendererLengthPP, VARIANT_FALSE))) return;
  dialog->DoModal(voskSurveyPropertyDlgTabbed, static_cast<int32_t>(hwnd()),
                  com::String(TextOf(IDS_LENGTH_SETTINGS)).get(), voskSurveyDlgStartupCascaded, 0, 0,
                  &confirmed);
  if (!confirmed) return;
  copy(edited, settings);
  SetDirty(true);
}

HRESULT RendererPage::Apply() {
  if (!renderer_ || !hwnd()) return S_OK;
  RETURN_IF_FAILED(renderer_->put_SetupWhereClause(clause_.get()));
  for (const common::SymbolTab* tab : {&setups_, &sights_}) {
    const auto texts = TextsOf(tab);
    if (!texts) return E_FAIL;
    texts->put_DisplayText(ui::IsChecked(tab->Item(IDC_SHOW_TEXTS)) ? VARIANT_TRUE : VARIANT_FALSE);
  }
  RETURN_IF_FAILED(renderer_->putref_SetupSymbol(setups_.symbol));
  RETURN_IF_FAILED(renderer_->put_SetupLabel(com::String(setups_.Label()).get()));
  RETURN_IF_FAILED(renderer_->put_SetupDescription(setups_.description.get()));
  RETURN_IF_FAILED(renderer_->putref_MeasurementSymbol(sights_.symbol));
  RETURN_IF_FAILED(renderer_->put_MeasurementLabel(com::String(sights_.Label()).get()));
  RETURN_IF_FAILED(renderer_->put_MeasurementDescription(sights_.description.get()));
  SetDirty(false);
  return S_OK;
}

}  // namespace stationcraft
