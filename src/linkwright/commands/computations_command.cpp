/*
 * Turns the selected features into a list of survey computations. OnClick gathers the nonzero
 * vertex IDs of the selection per dataset, FindComputations asks the dataset's point classes which
 * computations have those points as output, and Show hands the result to the survey editor's
 * explorer. Two maps carry the data between these steps; their dataset keys are plain pointers
 * that hold no reference, so the maps serve for one click only. Nothing is edited, hence there is
 * no edit operation.
 */
#include "linkwright/commands/computations_command.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "com/module.h"
#include "common/editing/feature_vertices.h"
#include "common/editing/show_in_explorer.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "idl/survey_editor.h"
#include "linkwright/linkable_features.h"
#include "ui/dialogs/dialog.h"

namespace linkwright {

using com::Ref;

namespace {

constexpr common::CommandTexts kComputationsTexts =
    Texts(u"Benchwise_FeatureToComputation", IDS_COMPUTATIONS, IDS_COMPUTATIONS_TIP, IDS_COMPUTATIONS_MESSAGE,
          5001, IDB_COMPUTATIONS);

using Points = std::map<ISurveyDataset*, std::set<int32_t>>;

// The computations of one class in one dataset, later one entry in the explorer. Null ids mark an
// entry that has only just been made.
struct Computations {
  Ref<ISurveyClass> surveyClass;
  Ref<IIDSet> ids;
};
using ByClass = std::map<std::pair<ISurveyDataset*, int32_t>, Computations>;

// An ID of 0 marks a vertex without a link. The set drops repeats, so vertex IDs 0, 7, 7, 9 add
// just 7 and 9, and a point shared by several features is searched for once.
HRESULT AddVertices(IHostFeature* feature, std::set<int32_t>* points) {
  Ref<IHostGeometry> shape;
  std::vector<common::FeatureVertex> vertices;
  RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
  RETURN_IF_FAILED(common::ReadLinkable(shape, &vertices));
  for (const common::FeatureVertex& vertex : vertices) {
    if (vertex.id != 0) points->insert(vertex.id);
  }
  return S_OK;
}

// Those of which the points are a result.
HRESULT FindComputations(ISurveyDataset* dataset, ISurveyClass* points, const std::set<int32_t>& ids,
                         ByClass* found) {
  Ref<IIDSet> wanted;  // lives as long as the search
  Ref<ISurveyObjectFilter> filter;
  Ref<ISurveyObjectJoinFilter> join;
  Ref<IEnumSurveyObjectPair> pairs;
  com::String field, list;
  RETURN_IF_FAILED(dataset->CreateIDSet(wanted.Out()));
  for (const int32_t id : ids) RETURN_IF_FAILED(wanted->AddID(id, nullptr));
  RETURN_IF_FAILED(common::GetSurveyFieldName(points, voskDorovaVoverEFUniqueID, &field));
  RETURN_IF_FAILED(wanted->get_QueryString(-1, list.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectJoinFilter, &join));
  RETURN_IF_FAILED(filter->put_WhereClause(com::String(field.str() + u" IN (" + list.str() + u")").get()));
  RETURN_IF_FAILED(join->putref_OriginFilter(filter));
  RETURN_IF_FAILED(join->put_DestType(voskSurveySOComputation));
  RETURN_IF_FAILED(join->put_JoinType(voskSurveyJoinInner));
  RETURN_IF_FAILED(points->JoinSearch(join, pairs.Out()));
  Ref<ISurveyObject> point, computation;
  int32_t role = 0;
  while (pairs && pairs->NextPair(point.Out(), computation.Out(), &role, nullptr) == S_OK && point) {
    // Only roles from Output up to, but not including, Max count; a point that merely went into a
    // computation doesn't lead to it.
    if (!computation || role < voskSurveyPointRoleOutput || role >= voskSurveyPointRoleMax) continue;
    const common::SurveyObjectIDs its = common::GetSurveyObjectIDs(computation);
    // The key holds the dataset beside the class ID, so equal class IDs in two datasets stay
    // apart. An entry may exist already, from another point or another point class, and is then
    // added to.
    Computations& computations = (*found)[{dataset, its.classId}];
    if (!computations.ids) {
      RETURN_IF_FAILED(computation->get_SurveyClass(computations.surveyClass.Out()));
      RETURN_IF_FAILED(dataset->CreateIDSet(computations.ids.Out()));
    }
    RETURN_IF_FAILED(computations.ids->AddID(its.id, nullptr));
  }
  return S_OK;
}

HRESULT Show(ISurveyEditor* editor, const ByClass& found) {
  Ref<IMultiObjectResultSetDef> definition;
  RETURN_IF_FAILED(com::CreateObject(CLSID_MultiObjectResultSetDef, &definition));
  // One definition per class, each with its own set of IDs. A failure to get the display name
  // doesn't stop the list.
  for (const auto& [key, computations] : found) {
    com::String name;
    common::GetSurveyClassDisplayName(computations.surveyClass, &name);
    RETURN_IF_FAILED(
        definition->AddDef(name.get(), computations.surveyClass, nullptr, computations.ids, VARIANT_FALSE));
  }
  return common::ShowInExplorer(editor, u"Computations", definition, voskSurveyRSViewList);
}

}  // namespace

ComputationsCommand::ComputationsCommand() : FeatureCommand(kComputationsTexts) {}

HRESULT ComputationsCommand::OnClick() {
  Ref<ISurveyEditor> surveyEditor;
  Ref<IHostEnumFeature> features;
  // Having an editor also proves that surveys() isn't null, which the code below relies on.
  if (!editor()) return E_FAIL;
  RETURN_IF_FAILED(common::FindSurveyExtension(application(), CLSID_SurveyEditor, &surveyEditor));
  RETURN_IF_FAILED(editor()->get_SelectedFeatures(features.Out()));
  if (!features) return S_OK;
  return com::Guard([&]() -> HRESULT {
    LinkableClasses classes(surveys());
    Points points;
    ByClass found;
    {
      // Ends with this block, before the explorer or the message box appears.
      const ui::WaitCursor wait;
      for (Ref<IHostFeature> feature; features->Next(feature.Out()) == S_OK && feature;) {
        const LinkableClass& its = classes.Of(feature);
        // The index makes an entry for the dataset even when the feature turns out to have no
        // linked vertex, so empty sets are normal from here on.
        if (its.dataset) RETURN_IF_FAILED(AddVertices(feature, &points[its.dataset]));
      }
      for (const auto& [dataset, ids] : points) {
        Ref<IEnumSurveyClass> pointClasses;
        const auto container = com::Query<ISurveyClassContainer>(dataset);
        // A dataset that can't list its point classes is passed over and doesn't end the command.
        // An empty set is skipped too, as it would give an empty IN list.
        if (ids.empty() || !container ||
            FAILED(container->get_SurveyClasses(voskSurveySOSurveyPoint, pointClasses.Out())))
          continue;
        // Each point class is searched with the same IDs, since the vertices were sorted by
        // dataset and not by point class.
        for (Ref<ISurveyClass> each; pointClasses->Next(each.Out()) == S_OK && each;)
          RETURN_IF_FAILED(FindComputations(dataset, each, ids, &found));
      }
    }
    if (!found.empty()) return Show(surveyEditor, found);
    // Tells two kinds of empty result apart: an empty set for one dataset and {7} for another
    // means linked but without computations, while empty sets alone mean that nothing is linked.
    const bool isLinked = std::ranges::any_of(points, [](const auto& each) { return !each.second.empty(); });
    ui::MessageBox(0, os::Text(isLinked ? IDS_NO_COMPUTATIONS : IDS_NOTHING_LINKED),
                   os::Text(IDS_NO_COMPUTATIONS_CAPTION));
    return S_OK;
  });
}

}  // namespace linkwright
