/*
 * Edits how a measurement renderer draws setups and sights, each in a pane of its own under a tab
 * control. Both panes work on the same renderer object and differ in the table of member pointers
 * they are given, which names the properties to read and write. Read opens and fills the panes, a
 * change in either marks the page dirty, and Write puts the condition and then both legends back.
 */
#include "stationcraft/pages/renderer_page.h"

#include "common/packages/find_class.h"
#include "idl/stationwork.h"
#include "stationcraft/pages/length_page.h"
#include "stationcraft/resource_ids.h"
#include "stationcraft/tool/station_session.h"

namespace stationcraft {

namespace {

using I = ITacmoMeasurementRenderer;
// Read and Write of the pane use this same table, so each getter must stand beside the setter of
// the same property. A wrong member of the same type would still compile and swap settings
// silently.
constexpr common::LegendMembers<I> kSetupLegend = {&I::get_SetupSymbol,
                                                   &I::putref_SetupSymbol,
                                                   &I::get_SetupLabel,
                                                   &I::put_SetupLabel,
                                                   &I::get_SetupDescription,
                                                   &I::put_SetupDescription,
                                                   &I::get_SetupTextRendererProperties};
// Same order as the table above, with the members for sights.
constexpr common::LegendMembers<I> kSightLegend = {&I::get_MeasurementSymbol,
                                                   &I::putref_MeasurementSymbol,
                                                   &I::get_MeasurementLabel,
                                                   &I::put_MeasurementLabel,
                                                   &I::get_MeasurementDescription,
                                                   &I::put_MeasurementDescription,
                                                   &I::get_MeasurementTextRendererProperties};

using Settings = ITacmoMeasurementRendererSettings;
// Lets the shared length dialog work with this renderer's settings; the template argument fixes
// the unit type its functions take.
constexpr common::LengthMembers<Settings, voskSurveyTacmoRenderingUnit> kLengths = {
    &Settings::get_LengthType, &Settings::put_LengthType, &Settings::GetMeasurementLength,
    &Settings::SetMeasurementLength};

}  // namespace

// The callbacks capture this, which holds because the panes are members and go with the page. The
// sights pane has one callback more, for its lengths button, which the setups pane lacks.
RendererPage::RendererPage()
    : RendererPageBase({.dialog = IDD_RENDERER,
                        .title = IDS_RENDERER,
                        .helpFile = IDS_HELP_FILE,
                        .description = IDS_RENDERER_DESCRIPTION},
                       {.renderer = CLSID_TacmoMeasurementRenderer,
                        .picture = IDB_RENDERER,
                        .condition = IDC_CRITERIA,
                        .queryBuilder = IDC_QUERY_BUILDER,
                        .queryTitle = IDS_QUERY_BUILDER,
                        .tabs = IDC_TABS}),
      setups_(
          {IDD_RENDERER_SETUPS, IDC_SETUP_SYMBOL, IDC_SETUP_LEGEND, IDC_SETUP_DESCRIPTION,
           IDS_LEGEND_DESCRIPTION, IDC_SHOW_TEXTS, IDC_TEXT_SETTINGS, IDS_TEXT_SETTINGS, IDS_SIGHTS_QUERY},
          os::ModuleResources(), [this] { SetDirty(true); }),
      sights_(
          {IDD_RENDERER_SIGHTS, IDC_SIGHT_SYMBOL, IDC_SIGHT_LEGEND, IDC_SIGHT_DESCRIPTION,
           IDS_LEGEND_DESCRIPTION, IDC_SHOW_TEXTS, IDC_TEXT_SETTINGS, IDS_TEXT_SETTINGS, IDS_SIGHTS_QUERY},
          os::ModuleResources(), [this] { SetDirty(true); },
          [this](int id, int code) {
            if (id == IDC_LENGTHS && code == ui::BN_CLICKED) EditLengths();
          }) {}

// Class 0 of the renderer holds the setups. Read takes element 0 of this list, so it must keep at
// least one entry.
common::SurveyClasses RendererPage::Searched() const {
  com::Ref<ISurveyClass> setups;
  renderer_->get_Class(0, setups.Out());
  return {setups};
}

void RendererPage::Read() {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyClass> sights;
  renderer_->get_SetupWhereClause(condition_.Out());
  // Without a dataset sights stays null, and the sights pane is read with that.
  if (SUCCEEDED(renderer_->get_SurveyDataset(dataset.Out())) && dataset)
    common::FindPackageClass(dataset, voskSurveySOSimpleMeasurement, CLSID_TacmoMeasurementClass, &sights);
  // Both panes are opened before they are read, since reading fills their controls, and the tabs
  // are turned last, when both exist.
  setups_.OpenIn(Item(IDC_TABS), os::Text(IDS_SETUP_SYMBOL));
  sights_.OpenIn(Item(IDC_TABS), os::Text(IDS_MEASUREMENT));
  setups_.Read(renderer_.get(), kSetupLegend, Searched()[0]);
  sights_.Read(renderer_.get(), kSightLegend, sights);
  common::TurnTabs(Item(IDC_TABS), Tabs());
}

void RendererPage::Enable(bool hasDataset) {
  setups_.Enable(hasDataset);
  sights_.Enable(hasDataset);
}

void RendererPage::EditLengths() {
  // The page becomes dirty only if the dialog reports a change to keep.
  if (common::AskForLengths<LengthSettings>(hwnd(), os::Text(IDS_LENGTH_SETTINGS),
                                            CLSID_TacmoMeasurementRendererLengthPP, renderer_, kLengths))
    SetDirty(true);
}

// Stops at the first failure and returns it; what was put before that stays in the renderer.
HRESULT RendererPage::Write() {
  RETURN_IF_FAILED(renderer_->put_SetupWhereClause(condition_.get()));
  RETURN_IF_FAILED(setups_.Write(renderer_.get(), kSetupLegend));
  return sights_.Write(renderer_.get(), kSightLegend);
}

}  // namespace stationcraft
