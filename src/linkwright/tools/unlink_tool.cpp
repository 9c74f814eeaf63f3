/*
 * Unlinks vertices by storing the ID 0 for them. A pick gathers what to change in a list with one
 * entry for each feature: first the vertices linked to the survey point under the pointer, by way
 * of the dataset's link cache, and only if there are none, the linked vertices that lie at the
 * place itself. The list is then stored in a single EditFeatures call. The link caches must be
 * filled before they can answer; asked_ remembers for which datasets that has been done, until the
 * tool is clicked or edits change.
 */
#include "linkwright/tools/unlink_tool.h"

#include <algorithm>

#include "com/errors.h"
#include "common/editing/editor_operation.h"
#include "common/layers/feature_layers.h"
#include "common/map/map_document.h"
#include "common/points/points_near.h"
#include "idl/survey_editor.h"
#include "linkwright/grid_step.h"
#include "ui/windows/window.h"

namespace linkwright {

using com::Ref;

namespace {

constexpr common::CommandTexts kUnlinkToolTexts =
    Texts(u"Benchwise_UnlinkTool", IDS_UNLINK_TOOL, IDS_UNLINK_TOOL_TIP, IDS_UNLINK_TOOL_MESSAGE, 5006,
          IDB_UNLINK_TOOL);

}  // namespace

UnlinkTool::UnlinkTool() : FeatureTool(kUnlinkToolTexts) {}

// Gathers the vertices by feature, so that each feature is stored once: vertices 3 and 7 of one
// line become a single entry with {3, 0} and {7, 0}. A vertex that is added twice is listed twice,
// both times with 0.
void UnlinkTool::Add(IHostFeature* feature, int32_t vertex, Found* found) {
  auto known = std::find_if(found->begin(), found->end(),
                            [&](const Vertices& each) { return com::SameObject(each.feature, feature); });
  if (known == found->end()) known = found->insert(known, Vertices{.feature = feature, .ids = {}});
  known->ids.push_back({vertex, 0});
}

// The dataset knows its links only once somebody has asked for them in the map's reference.
HRESULT UnlinkTool::LinksOf(ISurveyDataset* dataset, int32_t point, IEnumLinkInfo** links) {
  const auto cache = com::Query<IFeatureSurveyLinkCache>(dataset);
  if (!cache) return E_FAIL;
  if (std::find(asked_.begin(), asked_.end(), dataset) == asked_.end()) {
    const ui::WaitCursor wait;
    Ref<IHostSpatialReference> reference;
    if (const Ref<IHostMap> map = common::FocusMapOf(application()))
      map->get_SpatialReference(reference.Out());
    RETURN_IF_FAILED(cache->UpdateCacheSpatialRef(reference));
    RETURN_IF_FAILED(cache->InitCache());
    // Only reached when both calls have succeeded; after a failure the next pick tries again.
    asked_.emplace_back(dataset);
  }
  return cache->GetLinksBySurveyPoint(point, links);
}

// The pointer has snapped to the point. A vertex may lie there, too, so the editor's last snap doesn't tell.
UnlinkTool::Found UnlinkTool::LinksOfPoint(IHostPoint* place) {
  constexpr double kSteps = 2;
  Found found;
  Ref<IHostSpatialReference> reference;
  Ref<IEnumLinkInfo> links;
  place->get_SpatialReference(reference.Out());
  const double tolerance = kSteps * GridStep(reference);
  // Without a snap agent for survey points the pointer can't have snapped to one, and the vertices
  // at the place decide.
  if (!SnapsTo(nullptr)) return found;
  const common::ShownPoint point =
      common::NearestShownPoint(common::FocusMapOf(application()), place, tolerance);
  // A point of a dataset that isn't being edited counts as none; Picked then looks for vertices
  // instead.
  if (!point.isEdited) return found;
  const com::ExpectedFailure notLinked;
  // The result isn't looked at: when no links come back, the loop ends at once and the list stays
  // empty.
  LinksOf(point.dataset, point.id, links.Out());
  for (Ref<ILinkInfo> link; links && links->Next(link.Out()) == S_OK && link;) {
    Ref<IHostFeature> feature;
    Ref<IHostGeometry> shape;
    std::vector<common::FeatureVertex> vertices;
    if (FAILED(link->get_Feature(feature.Out())) || !feature || FAILED(feature->get_ShapeCopy(shape.Out())) ||
        FAILED(common::ReadLinkable(shape, &vertices)))
      continue;
    for (const common::FeatureVertex& vertex : vertices) {  // others may have changed it
      // The cache says which features to look at, their present shapes say which vertices still
      // carry the point's ID.
      if (vertex.id == point.id) Add(feature, vertex.number, &found);
    }
  }
  return found;
}

bool UnlinkTool::SnapsTo(IHostFeatureClass* featureClass) const {
  const auto snapping = com::Query<IHostEditorSnapping>(editor());
  int32_t count = 0;
  if (snapping) snapping->get_SnapAgentCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostSnapAgent> agent;
    Ref<IHostFeatureClass> its;
    HostSnapHit hit{};
    if (FAILED(snapping->get_SnapAgent(i, agent.Out()))) continue;
    if (!featureClass && agent.As<ISurveySnapAgent>()) return true;
    const auto features = agent.As<IHostFeatureSnapAgent>();
    // For a feature class, an agent counts only when its hit kind is hostSnapVertex; one that
    // snaps to something else of the same class doesn't make its vertices a target.
    if (features && SUCCEEDED(features->get_HitKind(&hit)) && hit == hostSnapVertex &&
        SUCCEEDED(features->get_FeatureClass(its.Out())) && com::SameObject(its, featureClass))
      return true;
  }
  return false;
}

// A line that ends where it begins has two vertices there.
void UnlinkTool::AddLinksAt(const common::FoundVertex& found, Found* links) {
  Ref<IHostGeometry> shape;
  std::vector<common::FeatureVertex> vertices;
  if (FAILED(found.feature->get_ShapeCopy(shape.Out())) || FAILED(common::ReadVertices(shape, &vertices)))
    return;
  // The vertex is looked up by its number in a fresh copy of the shape. When it is no longer
  // there, nothing is added.
  const auto nearest = std::ranges::find(vertices, found.vertex.number, &common::FeatureVertex::number);
  if (nearest == vertices.end()) return;
  for (const common::FeatureVertex& vertex : vertices) {
    // Exact comparison will do, as both positions come from the same shape. In a line whose
    // vertices 0 and 4 coincide, finding either one adds both, provided both are linked.
    if (vertex.id != 0 && vertex.x == nearest->x && vertex.y == nearest->y)
      Add(found.feature, vertex.number, links);
  }
}

UnlinkTool::Found UnlinkTool::LinksAt(IHostPoint* place, double radius) {
  Found links;
  for (IHostRenderedFeatureLayer* layer : common::VisibleFeatureLayers(common::FocusMapOf(application()))) {
    Ref<IHostFeatureClass> featureClass;
    std::vector<common::FoundVertex> found;
    // Skips layers without a class, those whose vertices the editor doesn't snap to, and those
    // unrelated to the edited surveys.
    if (FAILED(layer->get_FeatureClass(featureClass.Out())) || !featureClass || !SnapsTo(featureClass) ||
        !surveys()->RelatedTo(featureClass.get()))
      continue;
    common::FindVertices(layer, place, radius, &found);
    for (const common::FoundVertex& each : found) AddLinksAt(each, &links);
  }
  return links;
}

HRESULT UnlinkTool::Picked(IHostPoint* place, double radius) {
  // Without an edited survey workspace a click does nothing and is no error; the same goes for a
  // place without links.
  if (!surveys() || !surveys()->workspace()) return S_OK;
  Found found = LinksOfPoint(place);
  if (found.empty()) found = LinksAt(place, radius);
  if (found.empty()) return S_OK;
  return Edited(
      common::EditFeatures(editor(), os::Text(IDS_UNLINK_TOOL_STEP), common::LinkReaction::kNoNewLinks,
                           [&]() -> HRESULT {
                             // The first feature that can't be stored ends the loop, and its error
                             // goes back to EditFeatures.
                             for (const Vertices& each : found)
                               RETURN_IF_FAILED(common::StoreVertexIDs(each.feature, each.ids));
                             return S_OK;
                           }),
      IDS_UNLINK_TOOL);
}

}  // namespace linkwright
