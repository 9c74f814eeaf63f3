/*
 * Gives the list commands access to the points of the survey network, and to the user and the
 * explorer. Find has to come first, since it fills parts and network. Survey starts from network,
 * and Class and AreEditable reach the dataset through it. GetFilter narrows a search to the points
 * the user chose, and the Report methods tell why a search gave nothing.
 */
#include "markcraft/checks/network_points.h"

#include "com/errors.h"
#include "common/commands/survey_extensions.h"
#include "common/editing/explorer_selection.h"
#include "common/editing/show_in_explorer.h"
#include "common/message_box.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "idl/markwork.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "ui/dialogs/dialog.h"

namespace markcraft {

HRESULT NetworkPoints::Find(IUnknown* hook) {
  RETURN_IF_FAILED(parts.Find(hook));
  return common::FindSurveyExtension(hook, CLSID_Benchwise, &network);
}

// Null if there is no extension or it has no network survey; the callers here test for that.
com::Ref<ISurvey> NetworkPoints::Survey() const {
  com::Ref<ISurvey> survey;
  if (network) network->get_NetworkSurvey(survey.Out());
  return survey;
}

// An edit session alone isn't enough: it must be on the workspace that holds the network. The
// tests run from left to right, each filling or checking what the next one uses.
bool NetworkPoints::AreEditable() const {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IHostWorkspace> own, edited;
  const auto survey = Survey();
  const auto sketch = parts.surveys.As<ISurveyEditorSketch>();
  return survey && sketch && parts.IsEditing() && SUCCEEDED(survey->get_SurveyDataset(dataset.Out())) &&
         dataset && SUCCEEDED(dataset->GetWorkspace(own.Out())) &&
         SUCCEEDED(sketch->get_EditWorkspace(edited.Out())) && edited && com::SameObject(own, edited);
}

// Null when there is no survey or dataset, or the class isn't found.
com::Ref<ISurveyClass> NetworkPoints::Class() const {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyClass> points;
  const auto survey = Survey();
  if (survey && SUCCEEDED(survey->get_SurveyDataset(dataset.Out())) && dataset)
    common::FindPackageClass(dataset, voskSurveySOSurveyPoint, CLSID_KVPointClass, &points);
  return points;
}

// S_OK comes with a filter ready for use. S_FALSE means nothing to search, and the user has been
// told. The filter is handed out before its conditions are set, so it counts only after S_OK. Only
// a selection fills ids.
HRESULT NetworkPoints::GetFilter(PointChoice choice, com::Ref<ISurveyObjectFilter>* filter,
                                 com::Ref<IIDSet>* ids) const {
  com::Ref<IGraphicsObjectFilter> made;
  const auto nothing = [&](int textId) {
    ui::MessageBox(parts.Window(), os::Text(textId), os::Text(IDS_NONE_SELECTED_CAPTION),
                   ui::MB_OK | ui::MB_ICONWARNING);
    return S_FALSE;
  };
  const com::Ref<ISurveyClass> points = Class();
  if (!points) return nothing(IDS_NO_POINT_CLASS);
  RETURN_IF_FAILED(com::CreateObject(CLSID_GraphicsObjectFilter, &made));
  *filter = made;
  if (choice == PointChoice::kSelected) {
    const common::SelectedPoints selected = common::PointsSelectedInExplorer(parts.surveys, points);
    com::String condition;
    if (!selected.surveyClass) return nothing(IDS_NONE_SELECTED);
    RETURN_IF_FAILED(common::GetIDCondition(selected.surveyClass, selected.ids, &condition));
    *ids = selected.ids;
    return made->put_WhereClause(condition.get());
  }
  // Class has found the points through the same survey, so there is one to add here.
  if (choice == PointChoice::kInProject) return made->AddSurvey(Survey());
  if (choice == PointChoice::kVisible) {
    com::Ref<IHostEnvelope> extent;
    const auto view = parts.View();
    if (!view) return E_UNEXPECTED;
    RETURN_IF_FAILED(view->get_Extent(extent.Out()));
    RETURN_IF_FAILED(made->putref_Geometry(extent.As<IHostGeometry>()));
    // Limits the search to points inside the extent the view shows now.
    return made->put_SpatialRel(hostRelationWithin);
  }
  // The whole dataset needs no condition.
  return S_OK;
}

void NetworkPoints::ReportFailure(int textId, int captionId) const {
  common::ShowResourceMessageBox(os::ModuleResources(), textId, captionId, true, parts.Window());
  // Cleared after the message, so that the old error doesn't cling to a later failure on this
  // thread.
  com::SetErrorInfo(nullptr);
}

// A failed search gets its own text in place of textId and ends as E_FAIL. Otherwise the result is
// S_FALSE: no error, but nothing to list.
HRESULT NetworkPoints::ReportNothing(HRESULT result, int textId, int captionId) const {
  if (FAILED(result)) {
    ReportFailure(IDS_SEARCH_FAILED, captionId);
    return E_FAIL;
  }
  ui::MessageBox(parts.Window(), os::Text(textId), os::Text(captionId), ui::MB_OK | ui::MB_ICONWARNING);
  return S_FALSE;
}

// The explorer is given a result set, so the object is wrapped in a definition for just one.
HRESULT NetworkPoints::ShowObject(std::u16string_view name, std::u16string_view kind,
                                  ISurveyObject* object) const {
  com::Ref<ISingleObjectResultSetDef> definition;
  if (!object) return E_UNEXPECTED;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SingleObjectResultSetDef, &definition));
  RETURN_IF_FAILED(definition->SetObject(com::String(kind).get(), object));
  return common::ShowInExplorer(parts.surveys, name, definition, voskSurveyRSViewDetail);
}

}  // namespace markcraft
