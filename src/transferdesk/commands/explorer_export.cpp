/*
 * Exports the points and setups selected in the survey explorer. The selection is split into
 * groups, one per entry with a usable class, and searched twice: `Show` looks up the surveys with
 * which the wizard starts, and `Export` reads the selection afresh and collects the objects.
 * Between the two, the definition carries the user's choice of surveys and data. One collection
 * takes in all groups, dataset by dataset, before `ExportCollected` writes the file. The groups
 * own the ID sets and must outlive the searches.
 */
#include "transferdesk/commands/explorer_export.h"

#include "com/module.h"
#include "common/commands/survey_extensions.h"
#include "common/coordinate_systems/browser.h"
#include "common/identifiers.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_search.h"
#include "idl/host_map.h"
#include "idl/layerhost.h"
#include "transferdesk/collection/survey_export.h"
#include "transferdesk/commands/wizard.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/resource_ids.h"
#include "transferdesk/survey_set.h"
#include "ui/windows/window.h"

namespace transferdesk {
namespace {

constexpr common::CommandTexts kExplorerExportTexts = {.name = u"Benchwise_CorvaneExport",
                                                       .caption = IDS_EXPORT_OBJECTS,
                                                       .tooltip = IDS_EXPORT_OBJECTS_TIP,
                                                       .message = IDS_EXPORT_OBJECTS_MESSAGE,
                                                       .category = IDS_MAP_CATEGORY,
                                                       .helpFile = IDS_HELP_FILE,
                                                       .helpContext = 4004};

// Selected objects of one class. The IDs must live as long as a search with the filter: many of them are a
// table that the query reads.
struct Group {
  com::Ref<ISurveyClass> objects;
  bool setups = false;
  com::Ref<IIDSet> ids;
  com::Ref<ISurveyObjectFilter> filter;  // the selection's own, until a search needs the IDs, too
};

// Returns an empty list on failure as well as without a selection. It reads the selection and
// writes nothing, so `get_Enabled` can call it; the filters for a search are made by `AddIDs`.
std::vector<Group> SelectedGroups(ISurveyExplorer* explorer) {
  std::vector<Group> groups;
  com::Ref<IResultSetDef> selection;
  VARIANT_BOOL any = VARIANT_FALSE;
  int32_t count = 0;
  if (!explorer || FAILED(explorer->HasSelection(&any)) || !any) return groups;
  explorer->get_Selection(selection.Out());
  const auto entries = selection.As<IMultiObjectResultSetDef>();
  if (!entries || FAILED(entries->get_DefCount(&count))) return groups;
  for (int32_t i = 0; i < count; ++i) {
    Group group;
    com::String objectName, className;
    VARIANT_BOOL exclude = VARIANT_FALSE;
    int32_t size = 0;
    // An entry that can't be read is passed over, and the others still count.
    if (FAILED(entries->GetDef(i, objectName.Out(), group.objects.Out(), group.filter.Out(), group.ids.Out(),
                               &exclude)) ||
        !group.objects || FAILED(group.objects->GetName(className.Out()))) {
      continue;
    }
    group.setups = className == u"TacmoSetup";
    // Other classes may be selected, too, but the collection can take just points and setups.
    if (!group.setups && className != u"Point") continue;
    // Without IDs everything of the class would be taken for selected.
    if (!group.ids || FAILED(group.ids->get_Count(&size)) || size == 0) continue;
    groups.push_back(std::move(group));
  }
  return groups;
}

// Writes many IDs into a table of the workspace. The selection's own filter stays as it is.
HRESULT AddIDs(Group* group) {
  constexpr int32_t kSize = 800;  // longer lists are read from a table
  com::Ref<ISurveyObjectFilter> filter;
  com::String name, list;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  // The copy keeps the conditions of the selection's filter. If the selection has none, the new
  // filter starts out blank.
  if (group->filter) RETURN_IF_FAILED(filter->Assign(group->filter));
  RETURN_IF_FAILED(common::GetSurveyFieldName(group->objects, voskSurveyObjectSFID, &name));
  RETURN_IF_FAILED(group->ids->get_QueryString(kSize, list.Out()));
  group->filter = filter;
  // For a field ID and the list 4,7 the clause reads: ID IN (4,7).
  return filter->put_WhereClause(com::String(name.str() + u" IN (" + list.str() + u")").get());
}

// Ends at the first group whose IDs can't be turned into a filter. Going on would search that
// group with the selection's filter, which lacks the IDs.
HRESULT GetGroupsToSearch(ISurveyExplorer* explorer, std::vector<Group>* groups) {
  *groups = SelectedGroups(explorer);
  for (Group& group : *groups) RETURN_IF_FAILED(AddIDs(&group));
  return S_OK;
}

// The surveys of the selected objects; null for the first: they have none.
HRESULT CollectSurveys(const std::vector<Group>& groups, SurveySet* surveys, com::Ref<ISurvey>* first) {
  for (const Group& group : groups) {
    com::Ref<IEnumSurveyObject> found;
    // The survey of the previous object, kept per group because the IDs count within a dataset.
    // Opening a survey is skipped while the ID stays the same: for objects with the IDs 5, 5, 7, 5
    // it is opened at the first, third and fourth.
    int32_t last = -1;
    RETURN_IF_FAILED(group.objects->Search(group.filter, VARIANT_TRUE, found.Out()));
    RETURN_IF_FAILED(common::ForEachFound(found, [&](ISurveyObject* object) -> HRESULT {
      com::Ref<ISurvey> survey;
      int32_t id = -1;
      if (FAILED(object->get_SurveyID(&id)) || id == last) return S_OK;
      const HRESULT read = object->get_Survey(survey.Out());
      // A failure that may pass ends the search and goes to the caller; after others the object
      // merely adds no survey.
      if (common::MayBeReadLater(read)) return read;
      // Remembered even if the survey couldn't be opened, so that the objects following it don't
      // try again.
      last = id;
      if (!survey) return S_OK;
      surveys->Add(survey);
      if (!*first) *first = survey;
      return S_OK;
    }));
  }
  return S_OK;
}

// Surveys are told apart by IDs that count within their dataset.
com::Ref<SurveySet> SurveysOf(ISurveyDataset* dataset, IEnumSurvey* all) {
  const auto own = com::Make<SurveySet>();
  com::Ref<ISurveyDataset> other;
  // The same enumerator is used for one group after another and stands at its end after the first
  // pass. Without this, later groups would find no surveys.
  all->Reset();
  for (com::Ref<ISurvey> survey; all->Next(survey.Out()) == S_OK && survey;) {
    if (SUCCEEDED(survey->get_SurveyDataset(other.Out())) && com::SameObject(dataset, other))
      own->Add(survey);
  }
  // Back to the start for the filter that reads the set next.
  own->Reset();
  return own;
}

HRESULT Collect(const std::vector<Group>& groups, IDataExchangeDef* definition,
                ExportCollection* collection) {
  com::Ref<IEnumSurvey> surveys;
  voskSurveyExportDataType data = voskSurveyExportPointData;
  voskSurveyExportedCoordType coordinates = voskSurveyExportedCoordCurrent;
  const auto definition2 = com::Query<IDataExchangeDef2>(definition);
  if (!definition2) return E_FAIL;
  RETURN_IF_FAILED(collection->Begin());
  RETURN_IF_FAILED(definition2->get_ExportDataType(&data));
  RETURN_IF_FAILED(definition->get_ExportedCoordType(&coordinates));
  RETURN_IF_FAILED(definition->get_SurveyCollection(surveys.Out()));
  // Takes the selected objects whose surveys are still chosen in the wizard. If the groups come
  // from datasets A and B and the surveys left are all of A, the groups of B are skipped. Nothing
  // is emptied between groups, so the container grows over all datasets.
  for (const Group& group : groups) {
    com::Ref<ISurveyDataset> dataset;
    RETURN_IF_FAILED(group.objects->get_SurveyDataset(dataset.Out()));
    const auto chosen = SurveysOf(dataset, surveys);
    if (chosen->empty()) continue;  // a filter without surveys finds those of all
    const auto reference = ReferenceOf(group.objects);
    // Changes the filter made by `AddIDs`, not the one that belongs to the selection. IDs and
    // surveys now limit the search together.
    RETURN_IF_FAILED(group.filter->put_Surveys(chosen));
    // Needed before the points of the group are added: point IDs of different datasets may
    // coincide.
    RETURN_IF_FAILED(collection->BeginDataset(group.objects));
    if (!group.setups && (data & voskSurveyExportPointData)) {
      RETURN_IF_FAILED(collection->AddPoints(group.objects, group.filter, coordinates, reference));
      RETURN_IF_FAILED(collection->CheckComputations(dataset, group.filter));
    }
    if (group.setups && (data & voskSurveyExportMeasurementData))
      RETURN_IF_FAILED(collection->AddSetups(group.objects, group.filter, reference));
    // Linked features are an extra here: the export goes on without them unless the failure is one
    // that may pass.
    if (const HRESULT linked = collection->AddLinkedFeatures(dataset); common::MayBeReadLater(linked))
      return linked;
  }
  return S_OK;
}

}  // namespace

ExplorerExportCommand::ExplorerExportCommand() : Command(kExplorerExportTexts) {}

HRESULT ExplorerExportCommand::OnCreate(IUnknown* Hook) {
  if (!Hook) return E_POINTER;
  application_ = com::Query<IHostApplication>(Hook);
  // The result is that of the search for the extension. `application_` may be null afterwards,
  // which `OnClick` checks together with `explorer_`.
  return common::FindSurveyExtension(Hook, CLSID_SurveyEditor, &explorer_);
}

HRESULT ExplorerExportCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  if (!Enabled) return E_POINTER;
  *Enabled = VARIANT_FALSE;
  // The answer is already set to false, so a failure inside leaves the command disabled.
  return com::Guard([&] {
    if (common::SurveysAreEnabled() && !SelectedGroups(explorer_).empty()) *Enabled = VARIANT_TRUE;
  });
}

HRESULT ExplorerExportCommand::OnClick() {
  return application_ && explorer_ ? com::Guard([&] { return Show(); }) : E_UNEXPECTED;
}

HRESULT ExplorerExportCommand::Show() {
  com::Ref<IHostDocument> document;
  com::Ref<IHostMap> map;
  com::Ref<IHostIdentifier> kind;
  com::Ref<IHostEnumLayer> layers;
  int32_t window = 0;
  application_->get_Document(document.Out());
  const auto maps = document.As<IHostMapDocument>();
  if (!maps) return E_UNEXPECTED;
  RETURN_IF_FAILED(maps->get_FocusMap(map.Out()));
  // Without a map in focus there is nothing to show, which is no error.
  if (!map) return S_OK;
  RETURN_IF_FAILED(common::CreateUID(ISurveyLayer::iid, &kind));
  if (FAILED(map->get_Layers(kind, VARIANT_TRUE, layers.Out())) || !layers) return E_FAIL;

  const auto surveys = com::Make<SurveySet>();
  std::vector<Group> groups;
  com::Ref<ISurvey> first;
  // These groups serve to find the surveys for the wizard; `Export` makes its own.
  RETURN_IF_FAILED(GetGroupsToSearch(explorer_, &groups));
  RETURN_IF_FAILED(CollectSurveys(groups, surveys, &first));
  // The first survey that could be opened gives the wizard its coordinate system. If there is
  // none, the wizard still opens, with an unknown system and an empty set of surveys.
  const auto reference = first ? ReferenceOf(first) : common::NewUnknownReference();
  RETURN_IF_FAILED(NewDefinition(voskSurveyDataExport, &definition_));
  definition_->putref_SpatialReference(reference);
  definition_->putref_SurveyCollection(surveys);
  if (first) definition_->putref_Survey(first);
  application_->get_hWnd(&window);
  return ShowWizard({.objects = {definition_, layers},
                     .pages = {CLSID_SurveyDatasetAndSurveySelectionPP, CLSID_DataExchangeGeneralPP,
                               CLSID_SpatialReferencePP, CLSID_CoordinateUnitAndRoundingPP,
                               CLSID_DataExchangeLogFileSettingPP},
                     .title = IDS_EXPORT_WIZARD,
                     .owner = static_cast<ui::HWND>(window),
                     .onFinish = [&] { return Export(); }});
}

bool ExplorerExportCommand::Export() {
  const ui::WaitCursor wait;
  ExportCollection collection;
  std::vector<Group> groups;  // hold the IDs until the end
  // `groups` stands outside the lambda, so the ID sets outlast the collecting and are still there
  // during the run.
  const HRESULT collected = com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(GetGroupsToSearch(explorer_, &groups));
    return Collect(groups, definition_, &collection);
  });
  return ExportCollected(collected, definition_, collection);
}

}  // namespace transferdesk
