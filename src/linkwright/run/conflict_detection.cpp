/*
 * Reads the vertices of the given features, projects them to the reference of the survey dataset
 * related to their class, and keeps those that have points within the tolerance. FindLinks then
 * decides on plain numbers which of them are certain. Conflicts become objects in the map's
 * reference, and links are gathered by feature before anything is stored. Reading has to come
 * first, since the later steps look up datasets, features and vertices by the numbers and keys it
 * assigns. A Detection serves one run.
 */
#include "linkwright/run/conflict_detection.h"

#include <algorithm>
#include <map>
#include <memory>
#include <span>

#include "com/module.h"
#include "common/editing/feature_vertices.h"
#include "common/layers/feature_layers.h"
#include "common/map/ground_measure.h"
#include "common/map/map_document.h"
#include "common/points/points_near.h"
#include "common/values/spatial_units.h"
#include "linkwright/grid_step.h"
#include "linkwright/linkable_features.h"
#include "linkwright/run/link_run.h"

namespace linkwright {

using com::Ref;

namespace {

constexpr double kCoincidentSteps = 2;  // of the coordinate grid
constexpr double kRounding = 1e-6;      // metres: a point at exactly the tolerance counts

// One dataset of the run: where its points are looked for.
struct Points {
  // Its index in points_. RunPoint carries it as its dataset, which is how a vertex gets back to
  // its reference.
  int32_t number = 0;
  Ref<ISurveyDataset> dataset;
  Ref<IHostSpatialReference> reference;
  common::GroundMeasure measure;
  std::vector<Ref<ISurveyClass>> classes;
};

class Detection {
 public:
  Detection(IHostApplication* application, double tolerance, bool coincident)
      : application_(application), tolerance_(tolerance), coincident_(coincident) {}

  HRESULT Run(IHostEnumFeature* features, std::vector<Ref<LinkConflict>>* conflicts,
              std::u16string* workspace) {
    Ref<common::EditedSurveys> surveys;
    com::String path;
    RETURN_IF_FAILED(com::Create(&surveys, application_));
    const Ref<IHostWorkspace> edited = surveys->workspace();
    // Without a workspace being edited and a survey database there is nothing to link to; this
    // fails before anything is changed.
    if (!edited || !surveys->database()) return E_FAIL;
    // A map is optional: without its reference, conflicts keep their dataset's.
    if (const Ref<IHostMap> map = common::FocusMapOf(application_)) map->get_SpatialReference(map_.Out());
    RETURN_IF_FAILED(com::CreateObject(CLSID_GraphicsObjectFilter, &filter_));
    classes_ = std::make_unique<LinkableClasses>(surveys);
    // The caller may have walked through the list already.
    RETURN_IF_FAILED(features->Reset());
    for (Ref<IHostFeature> feature; features->Next(feature.Out()) == S_OK && feature;)
      RETURN_IF_FAILED(Read(feature));

    // The distances are listed by dataset number, so they can be asked for only when reading has
    // met all datasets.
    const RunResult result = FindLinks(vertices_, CoincidentDistances());
    for (const RunConflict& conflict : result.conflicts)
      RETURN_IF_FAILED(Report(vertices_[conflict.vertex], conflict.type, conflicts));
    for (const std::size_t vertex : result.links) RETURN_IF_FAILED(Link(vertices_[vertex]));
    // Waits until all links are gathered, because LinkCoincident may add vertices to a feature
    // that already has an entry.
    for (const auto& [key, links] : links_)
      RETURN_IF_FAILED(common::StoreVertexIDs(links.feature, links.ids));
    RETURN_IF_FAILED(edited->get_PathName(path.Out()));
    *workspace = path.str();
    return S_OK;
  }

 private:
  struct FeatureLinks {
    Ref<IHostFeature> feature;
    std::vector<common::VertexID> ids;
  };
  using FeatureKey = std::pair<int32_t, int32_t>;

  HRESULT PointsOf(ISurveyDataset* dataset, const Points** points) {
    // Compares COM identity, as the same dataset may be reached through different pointers. A run
    // has few datasets, so a plain search does.
    for (const auto& each : points_) {
      if (com::SameObject(each->dataset, dataset)) {
        *points = each.get();
        return S_OK;
      }
    }
    // Allocated singly so that pointers handed out earlier stay valid when points_ grows.
    auto found = std::make_unique<Points>();
    found->number = static_cast<int32_t>(points_.size());
    found->dataset = dataset;
    found->reference = common::ReferenceOf(dataset);
    common::GetGroundMeasure(found->reference, &found->measure);  // without one a unit counts as a metre
    // Its links will be shown in the map's reference.
    if (const auto links = com::Query<IFeatureSurveyLinkCache>(dataset); links && map_)
      links->UpdateCacheSpatialRef(map_);
    Ref<IEnumSurveyClass> classes;
    // A dataset that isn't a container ends up without classes; nothing is found near its
    // vertices, and they drop out of the run.
    if (const auto container = com::Query<ISurveyClassContainer>(dataset))
      container->get_SurveyClasses(voskSurveySOSurveyPoint, classes.Out());
    for (Ref<ISurveyClass> each; classes && classes->Next(each.Out()) == S_OK && each;)
      found->classes.push_back(each);
    *points = points_.emplace_back(std::move(found)).get();
    return S_OK;
  }

  HRESULT Read(IHostFeature* feature) {
    const LinkableClass& its = classes_->Of(feature);
    Ref<IHostGeometry> shape;
    Ref<IHostSpatialReference> reference;
    const Points* points = nullptr;
    int32_t id = -1;
    // A feature without a related dataset or a readable shape is passed over and doesn't stop the
    // run; the failures below do.
    if (!its.dataset || FAILED(feature->get_ShapeCopy(shape.Out())) || !shape) return S_OK;
    RETURN_IF_FAILED(PointsOf(its.dataset, &points));
    RETURN_IF_FAILED(feature->get_OID(&id));
    RETURN_IF_FAILED(shape->get_SpatialReference(reference.Out()));
    std::vector<common::FeatureVertex> vertices;
    RETURN_IF_FAILED(common::ReadVertices(shape, &vertices));
    // From here on the coordinates are in the dataset's reference, the same as its points', so the
    // two can be compared.
    RETURN_IF_FAILED(common::ProjectVertices(reference, points->reference, &vertices));
    const bool isPoint = static_cast<bool>(shape.As<IHostPoint>());
    for (const common::FeatureVertex& vertex : vertices) {
      RunVertex found{.key = {its.id, id, isPoint ? -1 : vertex.number},
                      .id = vertex.id,
                      .x = vertex.x,
                      .y = vertex.y,
                      .near = {}};
      RETURN_IF_FAILED(FindNear(*points, &found));
      // With nothing near, a vertex is neither a link nor a conflict. Leaving it out also
      // guarantees that near.front() exists for every vertex kept.
      if (found.near.empty()) continue;
      // Kept for Link, which has just the key; a feature that comes again keeps its first object.
      features_.try_emplace({its.id, id}, feature);
      vertices_.push_back(std::move(found));
    }
    return S_OK;
  }

  HRESULT FindNear(const Points& points, RunVertex* vertex) {
    double dx = 0, dy = 0;
    std::vector<common::PointNear> near;
    // Turns metres into the units of the reference along each axis. It needs y because a degree of
    // longitude covers less ground away from the equator.
    points.measure.Reach(tolerance_, vertex->y, &dx, &dy);
    for (ISurveyClass* each : points.classes)
      RETURN_IF_FAILED(
          common::FindPointsNear(each, filter_, points.reference, vertex->x, vertex->y, dx, dy, &near));
    // The search is by dx and dy, a box, and the tolerance is a circle. In a reference in metres
    // with a tolerance of 3, a point 2.9 off on both axes is in the box but 4.1 away, so it is
    // dropped here.
    for (const common::PointNear& point : near) {
      if (points.measure.Distance(vertex->x, vertex->y, point.x, point.y) <= tolerance_ + kRounding)
        vertex->near.push_back({points.number, point.id});
    }
    return S_OK;
  }

  std::vector<double> CoincidentDistances() const {
    std::vector<double> distances;
    // -1 tells FindLinks that vertices on each other count as separate. Otherwise a grid step of
    // 0.001 gives 0.002.
    for (const auto& points : points_)
      distances.push_back(coincident_ ? kCoincidentSteps * GridStep(points->reference) : -1);
    return distances;
  }

  HRESULT PlaceOf(const RunVertex& vertex, Ref<IHostPoint>* place) const {
    // All points near a vertex are of one dataset, so the first one tells the reference its
    // coordinates are in.
    const Points& points = *points_[vertex.near.front().dataset];
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, place));
    RETURN_IF_FAILED((*place)->PutCoords(vertex.x, vertex.y));
    return (*place)->put_SpatialReference(points.reference);
  }

  HRESULT Report(const RunVertex& vertex, int32_t type, std::vector<Ref<LinkConflict>>* conflicts) const {
    Ref<IHostPoint> place;
    RETURN_IF_FAILED(PlaceOf(vertex, &place));
    if (map_) RETURN_IF_FAILED(place->Project(map_));
    conflicts->push_back(com::Make<LinkConflict>(vertex.key, type, place));
    return S_OK;
  }

  // Features are stored once, whatever is linked of them.
  HRESULT Link(const RunVertex& vertex) {
    const FeatureKey key{vertex.key.featureClass, vertex.key.feature};
    // The only one: FindLinks reports vertices with several points as conflicts and doesn't link
    // them.
    const RunPoint& point = vertex.near.front();
    const Ref<IHostFeature>& feature = features_.at(key);
    // The vertex of a point feature has -1 in its key but is stored as number 0.
    Add(key, feature, std::max(vertex.key.vertex, 0), point.id);
    return coincident_ ? LinkCoincident(vertex, feature, point) : S_OK;
  }

  void Add(const FeatureKey& key, IHostFeature* feature, int32_t vertex, int32_t point) {
    FeatureLinks& links = links_[key];
    links.feature = feature;
    // The first link of a vertex stays. The same vertex can come again, once for itself and once
    // because it lies on another that is linked.
    for (const common::VertexID& each : links.ids) {
      if (each.number == vertex) return;
    }
    links.ids.push_back({vertex, point});
  }

  HRESULT LinkCoincident(const RunVertex& vertex, IHostFeature* feature, const RunPoint& point) {
    const Points& points = *points_[point.dataset];
    const double radius = kCoincidentSteps * GridStep(points.reference);
    Ref<IHostPoint> place;
    RETURN_IF_FAILED(PlaceOf(vertex, &place));
    // Asked for at the first link that needs them, then kept for the rest of the run.
    if (layers_.empty()) layers_ = common::VisibleFeatureLayers(common::FocusMapOf(application_));
    for (IHostRenderedFeatureLayer* layer : layers_) {
      Ref<IHostFeatureClass> featureClass;
      std::vector<Ref<IHostFeature>> near;
      layer->get_FeatureClass(featureClass.Out());
      const LinkableClass& its = classes_->Of(featureClass.As<IHostObjectClass>().get());
      // The point's ID means something only in its own dataset, and the coordinates are in that
      // dataset's reference.
      if (!com::SameObject(its.dataset, points.dataset)) continue;
      // One that can't be searched doesn't keep the others from being linked.
      common::FindFeatures(layer, place, radius, &near);
      for (IHostFeature* other : near) {
        int32_t id = -1;
        if (com::SameObject(other, feature) || FAILED(other->get_OID(&id))) continue;
        const auto* found = common::NearestVertex(VerticesNear({its.id, id}, other, points, vertex.x, radius),
                                                  vertex.x, vertex.y, radius);
        // A vertex that already has an ID keeps it, even if that is another point's.
        if (found && found->id <= 0) Add({its.id, id}, other, found->number, point.id);
      }
    }
    return S_OK;
  }

  // A long feature lies at many linked vertices; it is read once.
  std::span<const common::FeatureVertex> VerticesNear(const FeatureKey& key, IHostFeature* feature,
                                                      const Points& points, double x, double radius) {
    const auto [known, isNew] = others_.try_emplace(key);
    std::vector<common::FeatureVertex>& vertices = known->second;
    // A shape that can't be read leaves an empty list, which is kept as well, so it isn't tried
    // again. The projected coordinates can be reused because the key includes the class, and a
    // class has one dataset.
    if (isNew) {
      Ref<IHostGeometry> shape;
      Ref<IHostSpatialReference> reference;
      if (FAILED(feature->get_ShapeCopy(shape.Out())) || !shape ||
          FAILED(shape->get_SpatialReference(reference.Out())) ||
          FAILED(common::ReadVertices(shape, &vertices)) ||
          FAILED(common::ProjectVertices(reference, points.reference, &vertices)))
        vertices.clear();
      // The binary searches below rely on this order.
      std::ranges::stable_sort(vertices, {}, &common::FeatureVertex::x);
    }
    // Narrows by x alone, both ends included: at x = 10 with a radius of 0.002 it keeps 9.998 to
    // 10.002. NearestVertex gets y and the radius to do the rest.
    const auto first = std::ranges::lower_bound(vertices, x - radius, {}, &common::FeatureVertex::x);
    const auto last = std::ranges::upper_bound(vertices, x + radius, {}, &common::FeatureVertex::x);
    // Points into others_. Map entries don't move and a list isn't changed once filled, so the
    // vertex that NearestVertex picks stays valid for the caller.
    return {first, last};
  }

  IHostApplication* application_;
  const double tolerance_;
  const bool coincident_;
  Ref<IHostSpatialReference> map_;
  Ref<IGraphicsObjectFilter> filter_;
  std::unique_ptr<LinkableClasses> classes_;
  std::vector<std::unique_ptr<Points>> points_;  // by their number
  std::vector<Ref<IHostRenderedFeatureLayer>> layers_;
  std::vector<RunVertex> vertices_;
  std::map<FeatureKey, Ref<IHostFeature>> features_;
  std::map<FeatureKey, FeatureLinks> links_;
  std::map<FeatureKey, std::vector<common::FeatureVertex>> others_;  // by x
};

}  // namespace

HRESULT DetectConflicts(IHostApplication* application, IHostEnumFeature* features, double tolerance,
                        bool coincident, std::vector<Ref<LinkConflict>>* conflicts,
                        std::u16string* workspace) {
  return Detection(application, tolerance, coincident).Run(features, conflicts, workspace);
}

}  // namespace linkwright
