/*
 * Turns two clicks into stored links between feature vertices and a survey point. Picked keeps the
 * half that the first click found, in vertices_ or point_, and calls Link once a later click
 * supplies the other half. PickVertices and PickPoint gather what lies within the radius and tell
 * the user through Refuse why a candidate can't take part. Cancel drops the pending half; it runs
 * when the tool is taken up or put down, on Escape, when the edits change and after each attempt
 * to link.
 */
#include "linkwright/tools/link_tool.h"

#include <algorithm>
#include <set>

#include "com/errors.h"
#include "common/editing/editor_operation.h"
#include "common/layers/feature_layers.h"
#include "common/map/map_document.h"
#include "ui/dialogs/dialog.h"

namespace linkwright {

using com::Ref;

namespace {

constexpr common::CommandTexts kLinkToolTexts = Texts(u"Benchwise_LinkTool", IDS_LINK_TOOL, IDS_LINK_TOOL_TIP,
                                                      IDS_LINK_TOOL_MESSAGE, 5003, IDB_LINK_TOOL);

// The object IDs of the layer's selected features. The set stays empty if the layer yields no
// selection; an ID of -1 ends the list just as a result other than S_OK does.
std::set<int32_t> SelectedIn(IHostRenderedFeatureLayer* layer) {
  std::set<int32_t> selected;
  Ref<IHostSelectionSet> selection;
  Ref<IHostEnumIDs> ids;
  if (SUCCEEDED(layer->get_SelectionSet(selection.Out())) && selection) selection->get_IDs(ids.Out());
  for (int32_t id = -1; ids && ids->Next(&id) == S_OK && id != -1;) selected.insert(id);
  return selected;
}

// A failed lookup counts as no point, and so does a dataset that offers no point container.
bool HasPoint(ISurveyDataset* dataset, int32_t id) {
  const com::ExpectedFailure notThere;
  Ref<ISurveyPoint> point;
  const auto points = com::Query<ISurveyPointContainer>(dataset);
  return points && SUCCEEDED(points->get_Point(id, point.Out())) && point;
}

}  // namespace

LinkTool::LinkTool() : FeatureTool(kLinkToolTexts) {}

HRESULT LinkTool::OnClick() {
  Cancel();
  return FeatureTool::OnClick();
}

HRESULT LinkTool::Deactivate(VARIANT_BOOL* Complete) {
  // This comes first because the base class destroys the figures, and Cancel needs them to stop
  // the line.
  Cancel();
  return FeatureTool::Deactivate(Complete);
}

void LinkTool::Cancel() {
  vertices_.clear();
  clicked_.Reset();
  point_ = {};
  if (figures()) figures()->StopLine();
}

// The conflicts window hears of it here, whatever tool is in hand.
void LinkTool::EditsChanged() {
  Cancel();
  RefreshConflicts(editor());
}

void LinkTool::KeyPressed(int32_t key) {
  if (key == ui::VK_ESCAPE) Cancel();
}

void LinkTool::Refuse(int text) const {
  const os::Resources& resources = os::ModuleResources();
  ui::MessageBox(0, resources.String(text), resources.String(IDS_LINK_TOOL), ui::MB_ICONINFORMATION);
}

HRESULT LinkTool::Picked(IHostPoint* place, double radius) {
  if (!surveys() || !surveys()->workspace()) return S_OK;
  if (point_.dataset && !HasPoint(point_.dataset, point_.id)) Cancel();  // deleted since it was picked
  if (clicked_ && !PickVertices(clicked_, radius_)) {                    // others have linked them since
    Cancel();
    return S_OK;
  }
  // Read before PickVertices fills vertices_ below; afterwards a first click on a vertex would
  // look like a second one.
  const bool isFirst = vertices_.empty() && !point_.dataset;
  // Who clicks a vertex that can't be linked doesn't mean the survey point below it.
  if (vertices_.empty() && !PickVertices(place, radius)) return S_OK;
  const bool hasVertices = !vertices_.empty();
  // A first click takes a point only where it found no vertices. With vertices already picked, the
  // next click looks for a point even if more vertices lie there.
  if (!point_.dataset && (!isFirst || !hasVertices)) point_ = PickPoint(place, radius);
  if (vertices_.empty() && !point_.dataset) return S_OK;
  if (isFirst) {
    clicked_ = hasVertices ? place : nullptr;
    radius_ = radius;
    if (figures()) figures()->StartLine(place);
    return S_OK;
  }
  // A second click that finds no counterpart leaves the first half pending, so the user can click
  // again.
  if (vertices_.empty() || !point_.dataset) return S_OK;
  const HRESULT result = Link();
  Cancel();
  return Edited(result, IDS_LINK_TOOL);
}

// ---- vertices

int LinkTool::Check(const common::FoundVertex& found, Vertex* vertex) {
  *vertex = {found.feature, found.vertex.number, surveys()->RelatedTo(found.feature.get())};
  if (!vertex->dataset) return IDS_CLASS_NOT_RELATED;
  // An ID of 0 counts as unlinked, and so does one whose point is no longer found in the dataset:
  // such a vertex may be linked anew.
  if (found.vertex.id != 0 && HasPoint(vertex->dataset, found.vertex.id)) return IDS_VERTEX_IS_LINKED;
  if (point_.dataset && !com::SameObject(point_.dataset, vertex->dataset)) return IDS_CLASS_OF_OTHER_DATASET;
  return 0;
}

// Selected features hide the others that have a vertex at the same place.
bool LinkTool::PickVertices(IHostPoint* place, double radius) {
  std::vector<common::FoundVertex> selected, others;
  vertices_.clear();
  // Keeps one vertex per feature, the first one found.
  const auto add = [](const common::FoundVertex& found, std::vector<common::FoundVertex>* list) {
    const auto isIt = [&](const common::FoundVertex& each) {
      return com::SameObject(each.feature, found.feature);  // two layers may show it
    };
    if (std::none_of(list->begin(), list->end(), isIt)) list->push_back(found);
  };
  for (IHostRenderedFeatureLayer* layer : common::VisibleFeatureLayers(common::FocusMapOf(application()))) {
    std::vector<common::FoundVertex> found;
    common::FindVertices(layer, place, radius, &found);
    const std::set<int32_t> selection = found.empty() ? std::set<int32_t>() : SelectedIn(layer);
    for (const common::FoundVertex& each : found) {
      int32_t id = -1;
      each.feature->get_OID(&id);
      add(each, selection.contains(id) ? &selected : &others);
    }
  }
  std::set<int> refusals;
  // With one selected feature and three others at the place, only the selected one is checked; if
  // it is refused, the others aren't tried.
  for (const common::FoundVertex& each : selected.empty() ? others : selected) {
    Vertex vertex;
    if (const int refusal = Check(each, &vertex)) {
      refusals.insert(refusal);
    } else {
      vertices_.push_back(std::move(vertex));
    }
  }
  if (!vertices_.empty()) return true;  // who reads of a refusal thinks that nothing was picked
  // The set shows each reason once, however many features share it. Finding no vertex at all gives
  // true, so that Picked goes on to look for a point.
  for (const int refusal : refusals) Refuse(refusal);
  return refusals.empty();
}

// ---- survey points

common::ShownPoint LinkTool::PickPoint(IHostPoint* place, double radius) {
  const common::ShownPoint nearest =
      common::NearestShownPoint(common::FocusMapOf(application()), place, radius);
  if (!nearest.dataset) return {};
  const auto isIt = [&](const Vertex& vertex) { return com::SameObject(vertex.dataset, nearest.dataset); };
  Ref<IHostEnumFeatureClass> classes;
  Ref<IHostFeatureClass> first;
  if (const auto relations = nearest.dataset.As<IFeatureClassConnectivity>())
    relations->get_RelatedClasses(classes.Out());
  int refusal = 0;
  if (!nearest.isEdited) {
    refusal = IDS_POINT_NOT_EDITED;
  } else if (!classes || classes->Next(first.Out()) != S_OK || !first) {
    refusal = IDS_POINT_WITHOUT_CLASSES;
  } else if (!vertices_.empty() && std::none_of(vertices_.begin(), vertices_.end(), isIt)) {
    // The picked vertices may belong to several datasets; one match is enough, since Link passes
    // over the rest.
    refusal = IDS_POINT_OF_OTHER_DATASET;
  }
  if (!refusal) return nearest;
  Refuse(refusal);
  return {};
}

// ---- the link

// Vertices of other datasets stay as they are: the ID would name another point there.
HRESULT LinkTool::Link() {
  return common::EditFeatures(editor(), os::Text(IDS_LINK_STEP), common::LinkReaction::kNoNewLinks,
                              [this]() -> HRESULT {
                                for (const Vertex& vertex : vertices_) {
                                  const common::VertexID link[] = {{vertex.number, point_.id}};
                                  if (com::SameObject(vertex.dataset, point_.dataset))
                                    RETURN_IF_FAILED(common::StoreVertexIDs(vertex.feature, link));
                                }
                                return S_OK;
                              });
}

}  // namespace linkwright
