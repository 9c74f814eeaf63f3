/*
 * Connects the renderer's page with the shared legend controls. Read copies the condition and the
 * legend from the renderer, Write puts them back, and the member tables tell the shared code which
 * methods of the renderer to use. The lengths take another way, through EditLengths and a dialog
 * of their own.
 */
#include "linecraft/pages/renderer_page.h"

#include "linecraft/pages/length_page.h"
#include "linecraft/resource_ids.h"
#include "os/resources.h"

namespace linecraft {

namespace {

using I = ICOGOMeasurementRenderer;
constexpr common::LegendMembers<I> kMeasurements = {&I::get_Symbol,
                                                    &I::putref_Symbol,
                                                    &I::get_Label,
                                                    &I::put_Label,
                                                    &I::get_Description,
                                                    &I::put_Description,
                                                    &I::get_DirectionAndDistanceTextRendererProperties};

using Settings = ICOGODirectionRendererSettings;
// The lengths belong to another interface than the legend, so they need a second table.
constexpr common::LengthMembers<Settings, voskSurveyCOGORenderingUnit> kLengths = {
    &Settings::get_DirectionType, &Settings::put_DirectionType, &Settings::GetDirectionLength,
    &Settings::SetDirectionLength};

}  // namespace

RendererPage::RendererPage()
    : RendererPageBase({.dialog = IDD_RENDERER,
                        .title = IDS_RENDERER,
                        .helpFile = IDS_HELP_FILE,
                        .description = IDS_RENDERER_DESCRIPTION},
                       {.renderer = CLSID_COGOMeasurementRenderer,
                        .picture = IDB_RENDERER,
                        .condition = IDC_CRITERIA,
                        .queryBuilder = IDC_QUERY_BUILDER,
                        .queryTitle = IDS_QUERY_BUILDER}),
      legend_(
          {IDD_RENDERER_LEGEND, IDC_SYMBOL, IDC_LABEL, IDC_DESCRIPTION, IDS_LEGEND_DESCRIPTION,
           IDC_SHOW_TEXTS, IDC_TEXT_SETTINGS, IDS_TEXT_SETTINGS, IDS_MEASUREMENTS_QUERY},
          os::ModuleResources(), [this] { SetDirty(true); },
          [this](int id, int code) {
            // The button for the lengths is handled through the legend's callback; other commands
            // are ignored here.
            if (id == IDC_LENGTHS && code == ui::BN_CLICKED) EditLengths();
          }) {}

// Both classes have one condition.
common::SurveyClasses RendererPage::Searched() const {
  // Two entries in any case: a class that can't be had stays null in its place, so Read may use
  // index 1.
  common::SurveyClasses classes(2);
  for (int32_t i = 0; i < 2; ++i) renderer_->get_Class(i, classes[i].Out());
  return classes;
}

void RendererPage::Read() {
  renderer_->get_WhereClause(condition_.Out());
  // The legend has to be open before Read can fill its controls.
  legend_.OpenBelow(hwnd(), Item(IDC_CRITERIA));
  legend_.Read(renderer_.get(), kMeasurements, Searched()[1]);
}

void RendererPage::EditLengths() {
  // Write doesn't deal with lengths; the dirty mark just reports that something changed.
  if (common::AskForLengths<LengthSettings>(hwnd(), os::Text(IDS_LENGTH_SETTINGS),
                                            CLSID_COGOMeasurementRendererDirectionPP, renderer_, kLengths))
    SetDirty(true);
}

HRESULT RendererPage::Write() {
  com::Ref<ISurveyTextRendererProperties> composites;
  // The first failure ends the writing, and what was put before it stays in the renderer.
  RETURN_IF_FAILED(renderer_->put_WhereClause(condition_.get()));
  RETURN_IF_FAILED(renderer_->get_ParallelAndAngleTextRendererProperties(composites.Out()));
  RETURN_IF_FAILED(composites->put_DisplayText(VARIANT_FALSE));  // nothing is drawn that could have texts
  return legend_.Write(renderer_.get(), kMeasurements);
}

}  // namespace linecraft
