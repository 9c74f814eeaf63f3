/*
 * Collects the vertices of features, groups those in one place, and turns each place with unlinked
 * vertices into one stored survey point. Read must come first: it projects the vertices into the
 * survey's reference and fills the lists that the other methods work on. Create then runs in two
 * passes, first storing the points, then writing their IDs into the features whose class is
 * related. The lists are tied together by index: isRelated_ runs along features_, and firsts_
 * along vertices_.
 */
#include "markcraft/vertices/vertex_points.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "com/module.h"
#include "com/variant.h"
#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/map/ground_measure.h"
#include "common/points/point_classes.h"
#include "common/points/point_names.h"
#include "common/values/spatial_units.h"
#include "idl/host_commands.h"
#include "idl/markwork.h"
#include "idl/survey_editor.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"

namespace markcraft {

namespace {

constexpr double kSameSteps = 20;  // of the storage grid

double MetresPerUnit(IHostSpatialReference* reference, double y) {
  common::GroundMeasure measure;
  common::GetGroundMeasure(reference, &measure);
  return measure.MetresPerUnit(y);
}

// In the unit of `to`. The vertex is one of the shape's, in both references.
double ToleranceOf(IHostSpatialReference* reference, const common::FeatureVertex& vertex,
                   IHostSpatialReference* to, const common::FeatureVertex& there) {
  // Without a usable grid the tolerance is 0, and a pair then depends on the tolerance of the
  // other corner.
  double falseX = 0, falseY = 0, stepsPerUnit = 0;
  if (!reference || FAILED(reference->GetFalseOriginAndUnits(&falseX, &falseY, &stepsPerUnit)) ||
      !(stepsPerUnit > 0))
    return 0;
  // Goes by way of metres, each factor taken at the vertex's y in its own reference. With 1000
  // steps per unit, 20 / 1000 is 0.02 units; at 0.5 metres per unit here and 1 there, the result
  // is 0.01.
  return kSameSteps / stepsPerUnit * MetresPerUnit(reference, vertex.y) / MetresPerUnit(to, there.y);
}

}  // namespace

HRESULT VertexPoints::Read(IHostEnumFeature* features) {
  const auto own = common::ReferenceOf(survey_);
  com::Ref<ISurveyDataset> dataset;
  std::vector<Corner> corners;
  RETURN_IF_FAILED(survey_->get_SurveyDataset(dataset.Out()));
  const auto connectivity = dataset.As<IFeatureClassConnectivity>();
  for (com::Ref<IHostFeature> feature; features->Next(feature.Out()) == S_OK && feature;) {
    com::Ref<IHostObjectClass> objectClass;
    com::Ref<IHostGeometry> shape;
    com::Ref<IHostSpatialReference> reference;
    std::vector<common::FeatureVertex> vertices;
    VARIANT_BOOL related = VARIANT_FALSE;
    RETURN_IF_FAILED(feature->get_Class(objectClass.Out()));
    RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
    // A feature without a shape enters none of the lists, so it doesn't count in featureCount()
    // either.
    if (!shape) continue;
    if (connectivity) connectivity->IsRelatedClass(objectClass.As<IHostFeatureClass>(), &related);
    RETURN_IF_FAILED(shape->get_SpatialReference(reference.Out()));
    RETURN_IF_FAILED(common::ReadVertices(shape, &vertices));
    // ProjectVertices overwrites the list, and ToleranceOf needs the same vertex from before and
    // after, so the first one is copied here.
    const common::FeatureVertex first = vertices.empty() ? common::FeatureVertex() : vertices[0];
    RETURN_IF_FAILED(common::ProjectVertices(reference, own, &vertices));
    const double tolerance = vertices.empty() ? 0 : ToleranceOf(reference, first, own, vertices[0]);
    for (const common::FeatureVertex& vertex : vertices) {
      // The feature is appended only after this loop, so the present size is the index it will
      // get.
      vertices_.push_back({.feature = features_.size(), .at = vertex});
      corners.push_back({vertex.x, vertex.y, tolerance});
    }
    features_.push_back(feature);
    isRelated_.push_back(related != VARIANT_FALSE);
  }
  // Grouping waits for the last feature, because corners in one place may belong to different
  // features. Corners and vertices_ were filled in step, so the indices fit both.
  firsts_ = FirstCorners(corners);
  return S_OK;
}

bool VertexPoints::HasWork() const {
  return std::ranges::any_of(vertices_, [](const Vertex& vertex) { return vertex.at.id == 0; });
}

// Also true when no feature was read.
bool VertexPoints::CanLinkAll() const {
  return std::ranges::all_of(isRelated_, [](bool related) { return related; });
}

HRESULT VertexPoints::CreatePoint(ISurveyEditorSketch* sketch, const com::String& name, const Vertex& vertex,
                                  int32_t* id) {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyPoint> point;
  com::Ref<ICoordinate> coordinate;
  RETURN_IF_FAILED(survey_->get_SurveyDataset(dataset.Out()));
  const auto points = common::FindPointClass(dataset).As<ISurveyPointClass>();
  if (!points) return E_FAIL;
  RETURN_IF_FAILED(points->NewSurveyPoint(survey_, point.Out()));
  RETURN_IF_FAILED(common::NewCoordinateIn(survey_, &coordinate));
  const auto named = point.As<IKVPoint>();
  const auto place = coordinate.As<IKVCoordinate>();
  if (!named || !place) return E_UNEXPECTED;
  RETURN_IF_FAILED(named->put_Name(name.get()));
  // A vertex whose z is NaN gets an empty variant for its height.
  RETURN_IF_FAILED(
      coordinate->SetPosition(com::Variant(vertex.at.x), com::Variant(vertex.at.y),
                              std::isnan(vertex.at.z) ? com::Variant() : com::Variant(vertex.at.z)));
  if (accuracy_)
    RETURN_IF_FAILED(static_cast<IStdDevSurveyCoordinate*>(place.get())->Assign(accuracy_.get()));
  // The coordinate is stored before the point takes it, and the point is stored before its ID is
  // read.
  RETURN_IF_FAILED(sketch->StoreObject(coordinate));
  RETURN_IF_FAILED(named->AddCoordinate(place));
  RETURN_IF_FAILED(sketch->StoreObject(point));
  return point->get_UniqueID(id);
}

HRESULT VertexPoints::Create(ISurveyEditorSketch* sketch, const std::function<void(int)>& finished) {
  // The key may be a vertex that is linked already. If 0, 3 and 5 share a place and only 0 has a
  // link, the entry is 0 with 3 and 5, and these two get a new point of their own.
  std::map<std::size_t, std::vector<std::size_t>> places;  // vertices without a link, by the first one there
  for (std::size_t i = 0; i < vertices_.size(); ++i) {
    if (vertices_[i].at.id == 0) places[firsts_[i]].push_back(i);
  }
  std::size_t feature = 0;
  com::Ref<IHostWorkspace> workspace;
  sketch->get_EditWorkspace(workspace.Out());
  // With its points a feature is half done: storing it takes as long again.
  const auto create = [&](std::size_t i) -> HRESULT {
    // Vertices lie in feature order, so this reports once on reaching another feature. Of 10
    // features, reaching number 6 reports 3 here, and storing it below reports (10 + 6) / 2 = 8.
    if (vertices_[i].feature != feature) finished(static_cast<int>(feature = vertices_[i].feature) / 2);
    // The vertex may have received its point already from an earlier one in its place.
    if (vertices_[i].at.id != 0 || vertices_[i].hasPoint) return S_OK;
    int32_t id = 0;
    const com::String name(common::NextPointName(naming_, survey_));
    if (name.empty()) return common::ReportError(E_FAIL, {}, IHostCommand::iid, os::Text(IDS_NO_FREE_NAME));
    RETURN_IF_FAILED(CreatePoint(sketch, name, vertices_[i], &id));
    // The list includes vertex i itself, so it is marked here along with the others.
    for (const std::size_t same : places[firsts_[i]]) {
      vertices_[same].hasPoint = true;
      vertices_[same].newId = id;
    }
    return S_OK;
  };
  RETURN_IF_FAILED(common::StoreTogether(workspace, vertices_.size(), create));
  // The new IDs are gathered by feature, so that each feature is stored once, however many corners
  // were linked.
  std::vector<std::vector<common::VertexID>> ids(features_.size());
  for (const Vertex& vertex : vertices_) {
    if (vertex.newId != 0) ids[vertex.feature].push_back({vertex.at.number, vertex.newId});
  }
  for (std::size_t i = 0; i < features_.size(); ++i) {
    finished((featureCount() + static_cast<int>(i)) / 2);
    // Features of an unrelated class got their points above but are not linked to them.
    if (isRelated_[i] && !ids[i].empty()) RETURN_IF_FAILED(common::StoreVertexIDs(features_[i], ids[i]));
  }
  finished(featureCount());
  return S_OK;
}

}  // namespace markcraft
