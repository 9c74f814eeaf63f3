/*
 * Runs the command that looks for doubled points: OnClick asks for limits and scope, and Search
 * gathers the candidates, hands limits and points to the extension and opens its window. The
 * answers stay in question_ in metres, while the extension gets them in the unit of the length
 * reference. PointsToCheck tells the user itself when there is nothing to examine and leaves its
 * result null, which Search takes as a quiet end.
 */
#include "markcraft/doubles/doubles_command.h"

#include "com/answer.h"
#include "com/errors.h"
#include "common/commands/command_bars.h"
#include "common/editing/explorer_selection.h"
#include "common/objects/survey_search.h"
#include "common/values/spatial_units.h"
#include "common/values/unit_converter.h"
#include "markcraft/checks/network_points.h"
#include "markcraft/commands/command_texts.h"
#include "markcraft/doubles/survey_sources.h"
#include "os/resources.h"
#include "ui/dialogs/dialog.h"

namespace markcraft {

namespace {

constexpr double kFirstLimit = 3;  // in the user's unit

void Tell(int text) {
  ui::MessageBox(0, os::Text(text), os::Text(IDS_DOUBLES_MESSAGE), ui::MB_OK | ui::MB_ICONINFORMATION);
}

}  // namespace

DoublesCommand::DoublesCommand() : Command(kDoublesTexts) {}

HRESULT DoublesCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  return com::Answer(parts_.IsTargetEditable(), Enabled);
}

HRESULT DoublesCommand::OnClick() {
  if (!parts_.Map()) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    // Empty until the question is first set up: 3 in the user's unit is converted to SI, so 3 feet
    // are kept as 0.9144. Later clicks offer the last confirmed answer, as cancelling returns
    // before it is replaced.
    if (question_.horizontal.vt == VT_EMPTY) {
      common::UnitConverter units;
      units.ConvertUI2SI(com::Variant(kFirstLimit), voskSurveyUOMLength, &question_.horizontal);
      question_.vertical = question_.horizontal;
    }
    SearchDialog dialog(question_);
    if (dialog.DoModal(0) != ui::IDOK) return S_OK;
    question_ = dialog.question();
    return Search();
  });
}

HRESULT DoublesCommand::Search() {
  const auto doubles =
      parts_.Extension<ISurveyPointInToleranceCommandExtension>(CLSID_SurveyPointInToleranceCommandExtension);
  const auto detection = com::Query<IToleranceConflictDetection>(doubles);
  const double metres = common::PlanarUnitFactor(parts_.LengthReference());
  com::Ref<IEnumSurveyObject> points;
  com::Ref<IPointInToleranceCommandDlg> window;
  int32_t count = 0;
  if (!detection) return E_FAIL;
  RETURN_IF_FAILED(PointsToCheck(&points));
  if (!points) return S_OK;  // the user was told why, and an open window goes on with what was found before
  // From metres to the length reference's unit: 0.6096 m at 0.3048 metres a unit is 2. The
  // settings go in before DetectConflicts, and -1 as the vertical limit means there is none.
  doubles->put_HzTolerance(question_.horizontal.dblVal / metres);
  doubles->put_VTolerance(question_.useVertical ? question_.vertical.dblVal / metres : -1);
  doubles->put_ToleranceCriteria(question_.among);
  {
    const ui::WaitCursor wait;
    RETURN_IF_FAILED(detection->DetectConflicts(points));
  }
  RETURN_IF_FAILED(doubles->get_CountConflicts(&count));
  RETURN_IF_FAILED(doubles->get_PointInToleranceConflictDlg(window.Out()));
  // Show fails on a window without an application, so this comes first.
  RETURN_IF_FAILED(window->putref_Application(parts_.application));
  RETURN_IF_FAILED(window->Show(ui::SW_SHOW));
  if (count > 0) common::TakeTool(parts_.application, CLSID_SurveyPointMergeTool);
  return S_OK;
}

// Null: there is nothing to look at, and the user knows it.
HRESULT DoublesCommand::PointsToCheck(com::Ref<IEnumSurveyObject>* points) const {
  NetworkPoints network;
  com::Ref<ISurveyDataset> dataset;
  RETURN_IF_FAILED(network.Find(parts_.application));
  const auto survey = network.Survey();
  if (!survey) {
    Tell(IDS_NO_TARGET);
    return S_OK;
  }
  RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
  if (question_.among == voskSurveySelectedPointsInSurveyExplorer) {
    const common::SelectedPoints selected = common::PointsSelectedInExplorer(parts_.surveys);
    if (!selected.surveyClass) {
      Tell(IDS_NO_POINTS_SELECTED);
      return S_OK;
    }
    return common::SearchByIDSet(selected.surveyClass, selected.ids, points);
  }
  std::vector<SurveySource> sources;
  PointQuery query{.recycled = true, .withValues = question_.useVertical};
  // Declared out here because query.area holds a bare pointer to it, which PointsIn still needs.
  com::Ref<IHostEnvelope> extent;
  // The target survey alone; the choices below start from the survey layers of the map and drop
  // what doesn't fit.
  if (question_.among == voskDorovaVovereInSurveyProject) {
    sources.push_back({dataset, {survey}});
  } else {
    sources = SurveySourcesOf(common::SurveyLayers(parts_.Map()));
  }
  if (question_.among == voskDorovaVovereInSurveyDataset)
    std::erase_if(sources, [&](const auto& source) { return !com::SameObject(source.dataset, dataset); });
  if (question_.among == voskDorovaVovereInCurrentExtent) {
    const auto workspace = parts_.EditWorkspace();
    std::erase_if(sources, [&](const auto& source) {
      com::Ref<IHostWorkspace> own;
      return FAILED(source.dataset->GetWorkspace(own.Out())) || !com::SameObject(own, workspace);
    });
    const auto view = parts_.View();
    if (!view) return E_FAIL;
    RETURN_IF_FAILED(view->get_Extent(extent.Out()));
    query.area = extent.get();
  }
  com::Ref<ISurveyObject> any;
  *points = PointsIn(sources, query);
  // Reads one point to see whether there is any; DetectConflicts resets the enumeration, so that
  // point is searched too.
  RETURN_IF_FAILED((*points)->Next(any.Out()));
  if (!any) {
    Tell(IDS_NONE_TO_SEARCH);
    points->Reset();
  }
  return S_OK;
}

}  // namespace markcraft
