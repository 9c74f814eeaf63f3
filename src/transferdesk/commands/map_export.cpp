/*
 * Offers the export in the map editor and runs it. The button is on while the selected layer's
 * dataset has a survey to read; a click lists the surveys that aren't deleted, puts them into the
 * definition and opens the wizard on it. The definition outlives the click, so choices made on the
 * pages are there again next time, while the surveys are listed anew for each showing. The export
 * itself runs from inside the wizard, through onFinish.
 */
#include "common/commands/survey_extensions.h"
#include "transferdesk/collection/survey_export.h"
#include "transferdesk/commands/map_commands.h"
#include "transferdesk/commands/wizard.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/resource_ids.h"
#include "transferdesk/survey_set.h"

namespace transferdesk {
namespace {

constexpr common::CommandTexts kMapExportTexts = {.name = u"Benchwise_CorvaneExport",
                                                  .caption = IDS_EXPORT,
                                                  .tooltip = IDS_EXPORT_TIP,
                                                  .message = IDS_EXPORT_MESSAGE,
                                                  .category = IDS_MAP_CATEGORY,
                                                  .helpFile = IDS_HELP_FILE,
                                                  .helpContext = 4002};

}  // namespace

MapExportCommand::MapExportCommand() : MapCommand(kMapExportTexts) {}

HRESULT MapExportCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  if (!Enabled) return E_POINTER;
  *Enabled = VARIANT_FALSE;
  return common::SurveysAreEnabled() ? com::Guard([&] { return MayExport(Enabled); }) : S_OK;
}

HRESULT MapExportCommand::MayExport(VARIANT_BOOL* may) const {
  common::SurveyLayer selected;
  com::Ref<IEnumSurvey> surveys;
  com::Ref<ISurvey> first;
  // S_FALSE, no usable layer, is no error here: `may` keeps the VARIANT_FALSE that get_Enabled put
  // there, and the button stays grey.
  if (const HRESULT found = SelectedLayer(&selected); found != S_OK) return FAILED(found) ? found : S_OK;
  selected.dataset->SearchSurveys(nullptr, surveys.Out());
  // One survey is enough. Whether it is deleted isn't asked here; Show sorts those out.
  if (!surveys || surveys->Next(first.Out()) != S_OK || !first) return E_UNEXPECTED;
  *may = VARIANT_TRUE;
  return S_OK;
}

HRESULT MapExportCommand::OnClick() {
  return application() ? com::Guard([&] { return Show(); }) : E_UNEXPECTED;
}

HRESULT MapExportCommand::Show() {
  const ui::HWND window = Window();
  common::SurveyLayer selected;
  com::Ref<ISurvey> first;
  if (!definition_) RETURN_IF_FAILED(NewDefinition(voskSurveyDataExport, &definition_));
  if (const HRESULT found = SelectedLayer(&selected); found != S_OK) return FAILED(found) ? found : S_OK;
  // The filter for ListSurveys. A locked survey passes, since an export only reads; the import
  // uses the stricter IsFree.
  const auto isThere = [](ISurvey* survey) -> HRESULT {
    VARIANT_BOOL deleted = VARIANT_TRUE;
    RETURN_IF_FAILED(survey->IsDeleted(&deleted));
    return deleted ? S_FALSE : S_OK;
  };
  com::Ref<SurveySet> surveys;
  RETURN_IF_FAILED(ListSurveys(selected, isThere, &surveys));
  // ListSurveys has ranked the set and put it back to its start, so the first one is the proposal.
  // An empty set ends the click before any page opens.
  if (surveys->Next(first.Out()) != S_OK) return E_UNEXPECTED;
  definition_->putref_SurveyCollection(surveys);
  definition_->putref_Survey(first);
  definition_->putref_SpatialReference(ReferenceOf(first));
  return ShowWizard({.objects = {definition_},
                     .pages = {CLSID_SurveySelectionPP, CLSID_DataExchangeGeneralPP, CLSID_SpatialReferencePP,
                               CLSID_CoordinateUnitAndRoundingPP, CLSID_DataExchangeLogFileSettingPP},
                     .title = IDS_EXPORT_WIZARD,
                     .owner = window,
                     .onFinish = [&] { return ExportSurvey(definition_); }});
}

}  // namespace transferdesk
