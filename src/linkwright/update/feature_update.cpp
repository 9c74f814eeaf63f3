/*
 * Reads features from the host's enumerator and keeps those of linkable classes as items, which
 * share the reference, the survey points and the transformation of their class. ReadAll also
 * fetches the places of the linked points, in each class's own reference. Define pairs vertices
 * with these places in one common plane, fits a transformation there and wraps it for each class.
 * Store moves a fresh copy of each shape and writes it only if something has moved. So ReadAll has
 * to come before Define, and Define before a Store that transforms.
 */
#include "linkwright/update/feature_update.h"

#include <algorithm>
#include <cmath>

#include "com/module.h"
#include "common/errors.h"
#include "common/values/coordinate_mean.h"
#include "idl/host_commands.h"
#include "idl/survey_engine.h"
#include "linkwright/grid_step.h"
#include "linkwright/resource_ids.h"
#include "linkwright/update/moved_shape.h"

namespace linkwright {

using com::Ref;

FeatureUpdate::FeatureUpdate(common::EditedSurveys* surveys, IHostEnumFeature* features)
    : features_(features), classes_(surveys) {
  // The enumerator may have been read before, as by another object for the same features.
  features->Reset();
}

// ---- reading

common::SurveyPointPlaces* FeatureUpdate::PointsOf(ISurveyDataset* dataset) {
  // Classes of one dataset share its points. They are held by pointer, so that the addresses kept
  // in Features stay valid while the list grows.
  for (const auto& each : points_) {
    if (com::SameObject(each->dataset(), dataset)) return each.get();
  }
  return points_.emplace_back(std::make_unique<common::SurveyPointPlaces>(dataset)).get();
}

FeatureUpdate::Features* FeatureUpdate::FeaturesOf(const LinkableClass& its,
                                                   IHostSpatialReference* reference) {
  // The first feature read of a class sets the reference for all of them. Items point to this
  // entry; it stays in place when others are added to the map.
  std::unique_ptr<Features>& features = known_[its.id];
  if (!features) {
    features = std::make_unique<Features>();
    features->reference = reference;
    features->points = PointsOf(its.dataset);
  }
  return features.get();
}

// Has three outcomes: found is false at the end; found is true and read null for a feature to be
// skipped; else read points to the new item. That pointer holds only until the next call, which
// may move the items elsewhere.
HRESULT FeatureUpdate::ReadNext(bool* found, const Item** read) {
  *read = nullptr;
  Ref<IHostFeature> feature;
  Ref<IHostGeometry> shape;
  Ref<IHostSpatialReference> reference;
  *found = features_->Next(feature.Out()) == S_OK && feature;
  if (!*found) return S_OK;
  const LinkableClass& its = classes_.Of(feature);
  if (!its.dataset || FAILED(feature->get_ShapeCopy(shape.Out())) || !shape) return S_OK;
  RETURN_IF_FAILED(shape->get_SpatialReference(reference.Out()));
  Item item{.feature = feature, .its = FeaturesOf(its, reference), .linked = {}};
  RETURN_IF_FAILED(common::ReadLinkable(shape, &item.linked));
  // The ID 0 marks a vertex without a link. An item is kept even if no vertex remains, since a
  // transformation moves such features, too.
  std::erase_if(item.linked, [](const common::FeatureVertex& vertex) { return vertex.id == 0; });
  *read = &items_.emplace_back(std::move(item));
  return S_OK;
}

// Until it is known what the linked vertices can define, whatever follows.
HRESULT FeatureUpdate::ReadSome() {
  // OfferedTransformations makes no difference between four linked vertices and more. With two in
  // the first feature and five in the second, reading stops at seven.
  constexpr int kAny = 4;
  const Item* item = nullptr;
  for (bool found = true; found && linked_ < kAny;) {
    RETURN_IF_FAILED(ReadNext(&found, &item));
    if (!item) continue;
    std::set<int32_t> ids;
    for (const common::FeatureVertex& vertex : item->linked) ids.insert(vertex.id);
    // Must come before Exists, which is asked about these points next. A link whose point is gone
    // doesn't count.
    RETURN_IF_FAILED(item->its->points->Read(ids));
    for (const common::FeatureVertex& vertex : item->linked) linked_ += item->its->points->Exists(vertex.id);
  }
  return linked_ > 0 ? S_OK
                     : common::ReportError(E_FAIL, {}, IHostCommand::iid, os::Text(IDS_NOTHING_LINKED));
}

HRESULT FeatureUpdate::ReadAll(const Step& step) {
  // IDs are collected over all items first, so that each dataset is read in one go and not once
  // for each feature.
  std::map<common::SurveyPointPlaces*, std::set<int32_t>> ids;
  const Item* read = nullptr;
  for (bool found = true; found;) {
    RETURN_IF_FAILED(ReadNext(&found, &read));
    step();
  }
  for (const Item& item : items_) {
    for (const common::FeatureVertex& vertex : item.linked) ids[item.its->points].insert(vertex.id);
  }
  for (const auto& [points, wanted] : ids) RETURN_IF_FAILED(points->Read(wanted));
  // The places come in the reference of the class, the one in which its vertices are compared with
  // them and moved onto them.
  for (const auto& [id, features] : known_)
    RETURN_IF_FAILED(features->points->In(features->reference, &features->places));
  return S_OK;
}

// ---- the transformation

// Whatever is turned among longitudes and latitudes would be sheared, and torn at the date line: their UTM
// zone is a plane.
static HRESULT PlaneAt(double x, IHostSpatialReference* reference, Ref<IHostSpatialReference>* plane) {
  constexpr int kFirstZone = 32601, kZones = 60;
  const double turn = common::FullTurn(reference);
  Ref<IHostSpatialReferenceFactory> factory;
  *plane = reference;
  // A reference without a full turn is a plane already and is used as it is.
  if (turn == 0) return S_OK;
  // The remainder brings x into half a turn on either side of 0. With a turn of 360, x = 13 gives
  // (0.036 + 0.5) * 60 = 32.2, so 32 and the code 32633, zone 33. At x = 180 the result is 60,
  // which the last remainder takes back to 0, the first zone.
  const int zone = static_cast<int>((std::remainder(x, turn) / turn + 0.5) * kZones) % kZones;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory));
  return factory->CreateProjectedCoordinateSystem(kFirstZone + zone, plane->Out());
}

// Where linked vertices lie now, and where their points do. Both come the same way from their class into the
// plane: others end a millimetre beside.
HRESULT FeatureUpdate::Pairs(IHostSpatialReference* plane, std::vector<HostPointRecord>* from,
                             std::vector<HostPointRecord>* to) const {
  for (const Item& item : items_) {
    for (const common::FeatureVertex& vertex : item.linked) {
      const auto point = item.its->places->find(vertex.id);
      // Vertices linked to a point that wasn't found can't serve as control points.
      if (point == item.its->places->end()) continue;
      std::vector<common::FeatureVertex> pair = {vertex, point->second};
      RETURN_IF_FAILED(common::ProjectVertices(item.its->reference, plane, &pair));
      from->push_back({pair[0].x, pair[0].y});
      to->push_back({pair[1].x, pair[1].y});
    }
  }
  return S_OK;
}

HRESULT FeatureUpdate::Define(Transformation kind) {
  std::vector<HostPointRecord> from, to;
  Ref<IHostSpatialReference> plane;
  // The first linked vertex decides on the plane for all features. Those in other zones or
  // references are projected into it as well, since one transformation needs all its pairs in one
  // system.
  for (const Item& item : items_) {
    if (item.linked.empty()) continue;
    RETURN_IF_FAILED(PlaneAt(item.linked.front().x, item.its->reference, &plane));
    break;
  }
  RETURN_IF_FAILED(Pairs(plane, &from, &to));
  const auto count = static_cast<int32_t>(from.size());
  Ref<IHostTransformation> transformation;
  if (kind == Transformation::kSimple) {
    Ref<ISimpleTransformation2D> simple;
    RETURN_IF_FAILED(com::CreateObject(CLSID_SimpleTransformation2D, &simple));
    RETURN_IF_FAILED(simple->DefineFromControlPointsEx(count, from.data(), to.data()));
    transformation = simple;
  } else {
    Ref<IHostControlPointTransformation> fitted;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostControlPointTransformation, &fitted));
    RETURN_IF_FAILED(kind == Transformation::kAffine ? fitted->DefineAffine(count, from.data(), to.data())
                                                     : fitted->DefineHelmert(count, from.data(), to.data()));
    transformation = fitted;
  }
  // The transformation holds in the plane only, while shapes have the coordinates of their class;
  // so each class gets one that goes through the plane.
  for (const auto& [id, features] : known_)
    RETURN_IF_FAILED(
        NewTransformationThrough(transformation, plane, features->reference, &features->transformation));
  return S_OK;
}

// ---- storing

static bool AreOnePlace(const common::FeatureVertex& a, const common::FeatureVertex& b, double step) {
  // Tells for each axis apart. With a grid step of 0.001 the caller passes 0.0005: a vertex that
  // is 0.0004 off has stayed, one that is 0.0006 off has moved.
  return std::abs(a.x - b.x) <= step && std::abs(a.y - b.y) <= step;
}

// What stays where it is isn't stored: it would replace what a colleague has made of the feature.
HRESULT FeatureUpdate::Update(const Item& item, const UpdateChoice& choice) const {
  Ref<IHostGeometry> shape;
  std::vector<common::FeatureVertex> before, after;
  // Takes the shape as it is now, not as it was when the links were read.
  RETURN_IF_FAILED(item.feature->get_ShapeCopy(shape.Out()));
  if (!shape) return S_OK;
  RETURN_IF_FAILED(common::ReadLinkable(shape, &before));
  RETURN_IF_FAILED(MoveShape(&shape, choice.transform ? item.its->transformation.get() : nullptr,
                             choice.setVertices ? item.its->places : nullptr));
  RETURN_IF_FAILED(common::ReadLinkable(shape, &after));
  const double half = GridStep(item.its->reference) / 2;
  if (std::ranges::equal(before, after,
                         [half](const auto& a, const auto& b) { return AreOnePlace(a, b, half); }))
    return S_OK;
  return common::StoreShape(item.feature, shape);
}

void FeatureUpdate::Store(const UpdateChoice& choice, const Step& step, FirstFailure* failure) {
  for (const Item& item : items_) {
    // Without a transformation only linked vertices, and those that lie on them, can move, so
    // features without links are left out.
    if (choice.transform || !item.linked.empty())
      failure->Note(com::Guard([&] { return Update(item, choice); }));
    step();
  }
}

}  // namespace linkwright
