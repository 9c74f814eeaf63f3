/*
 * Decides whether survey points lie within the limits of each other by reducing them to plain
 * numbers and leaving the comparison to NearPoints. Each point passes through ToNumbers, which
 * needs its shape in `reference_` already: PlaceOf projects single points, while Read has the
 * search deliver them projected. SourcesFor picks the surveys to look in. HasNeighbour keeps what
 * it has read in `read_` and so doesn't notice later edits, whereas HasNeighbourNow and NearestNow
 * search a small area afresh on each call. Height factors are kept per survey and shared by all of
 * these.
 */
#include "markcraft/doubles/neighbour_search.h"

#include <algorithm>
#include <cmath>

#include "com/module.h"
#include "common/objects/survey_search.h"
#include "common/points/point_classes.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "idl/host_clone.h"
#include "idl/markwork.h"
#include "markcraft/commands/utm_zone.h"

namespace markcraft {

namespace {

// Works on a copy because Project changes the shape it is called on, and the object's own must
// stay as it is. Null when there is no shape, when it can't be projected or when it isn't a point.
com::Ref<IHostPoint> PlaceOf(ISurveyObject* object, IHostSpatialReference* reference) {
  com::Ref<IHostGeometry> shape;
  const auto drawn = com::Query<IGraphicsObject>(object);
  if (!drawn || FAILED(drawn->get_GeometryCopy(shape.Out())) || !shape) return nullptr;
  return SUCCEEDED(shape->Project(reference)) ? shape.As<IHostPoint>() : nullptr;
}

}  // namespace

// The shown surveys are gathered here once, so layers switched on or off later don't count, not
// even for the methods that read afresh.
NeighbourSearch::NeighbourSearch(voskSurveyPointInToleranceCriteria among, const NearLimits& limits,
                                 com::Ref<IHostSpatialReference> reference, bool isZone,
                                 const std::vector<common::SurveyLayer>& layers)
    : among_(among),
      limits_(limits),
      reference_(std::move(reference)),
      isZone_(isZone),
      shown_(SurveySourcesOf(layers)) {}

std::optional<NeighbourSearch> NeighbourSearch::Around(const EditorParts& parts,
                                                       ISurveyPointInToleranceCommandExtension* settings,
                                                       ISurveyPoint* point) {
  bool isZone = false;
  // The values set here stand if a setting can't be read: no horizontal distance and, by the -1,
  // no vertical limit.
  double horizontal = 0, vertical = -1, x = 0, y = 0;
  com::Ref<IHostGeometry> shape;
  if (const auto drawn = com::Query<IGraphicsObject>(point)) drawn->get_Geometry(shape.Out());
  const auto place = shape.As<IHostPoint>();
  // The sum is finite only if both coordinates are, so one test catches NaN and infinity in
  // either.
  if (!place || FAILED(place->QueryCoords(&x, &y)) || !std::isfinite(x + y)) return std::nullopt;
  auto among = voskDorovaVovereInSurveyDataset;
  const auto measuring = parts.MeasuringReference(place, &isZone);
  // Turns limits from the unit of the length reference into that of the measuring one. With feet
  // (0.3048) and metres (1), a limit of 10 becomes 3.048.
  const double units =
      common::PlanarUnitFactor(parts.LengthReference()) / common::PlanarUnitFactor(measuring);
  settings->get_HzTolerance(&horizontal);
  settings->get_VTolerance(&vertical);
  settings->get_ToleranceCriteria(&among);
  NearLimits limits{.horizontal = horizontal * units, .vertical = {}};
  // Zero is still a limit; a negative number means that heights don't matter and aren't even read.
  if (vertical >= 0) limits.vertical = vertical * units;
  return NeighbourSearch(among, limits, measuring, isZone, common::SurveyLayers(parts.Map()));
}

// The answer may depend on nothing but the criterion, the dataset and the survey of the point,
// since HasNeighbour uses just these as the key of its cache.
std::vector<SurveySource> NeighbourSearch::SourcesFor(ISurveyPoint* point) const {
  const auto dataset = common::DatasetOf(point);
  com::Ref<ISurvey> survey;
  if (among_ == voskDorovaVovereInSurveyProject) {
    // A point without a survey gets no sources, hence no neighbours.
    if (FAILED(point->get_Survey(survey.Out())) || !survey) return {};
    return {{dataset, {survey}}};
  }
  std::vector<SurveySource> sources = shown_;
  if (among_ == voskDorovaVovereInSurveyDataset)
    std::erase_if(sources, [&](const SurveySource& one) { return !com::SameObject(one.dataset, dataset); });
  return sources;
}

bool NeighbourSearch::HasNeighbour(ISurveyPoint* point) {
  const auto dataset = common::DatasetOf(point);
  const auto place = PlaceOf(point, reference_);
  // The key is as coarse as the criterion allows: dataset and survey ID within one survey, dataset
  // and -1 within one dataset, otherwise null and -1, so that all points share one set.
  std::pair<const void*, int32_t> key{nullptr, -1};
  NearPoint numbers;
  if (!ToNumbers(point, dataset, place.As<IHostGeometry>(), &numbers)) return false;
  if (among_ == voskDorovaVovereInSurveyProject) point->get_SurveyID(&key.second);
  if (among_ == voskDorovaVovereInSurveyDataset || among_ == voskDorovaVovereInSurveyProject)
    key.first = numbers.dataset;
  // The first question for a key reads all points of its sources, without an area, and later ones
  // only look them up. If reading throws, nothing is stored and the next question tries again.
  auto known = read_.find(key);
  if (known == read_.end())
    known = read_.emplace(key, NearPoints(Read(SourcesFor(point), nullptr), limits_)).first;
  return known->second.HasNeighbour(numbers);
}

bool NeighbourSearch::HasNeighbourNow(ISurveyPoint* point) {
  const auto place = PlaceOf(point, reference_);
  NearPoint numbers;
  if (!ToNumbers(point, common::DatasetOf(point), place.As<IHostGeometry>(), &numbers)) return false;
  const auto area = AreaAround(place);
  return area && NearPoints(Read(SourcesFor(point), area), limits_).HasNeighbour(numbers);
}

// True as well when no vertical limit is set, because ToNumbers then leaves both heights NaN.
bool NeighbourSearch::AreAsHigh(ISurveyPoint* a, ISurveyPoint* b) {
  const auto place = PlaceOf(a, reference_).As<IHostGeometry>();  // of both, so that only the heights count
  NearPoint one, other;
  ToNumbers(a, common::DatasetOf(a), place, &one);
  ToNumbers(b, common::DatasetOf(b), place, &other);
  // The difference is NaN as soon as one height is missing.
  return std::isnan(one.height - other.height) || NearPoints({other}, limits_).HasNeighbour(one);
}

// Narrows `least` with each hit, so the last point accepted is the nearest; of two equally far the
// later one wins.
com::Ref<ISurveyPoint> NeighbourSearch::NearestNow(ISurveyPoint* point, double reach) {
  const auto dataset = common::DatasetOf(point);
  const auto place = PlaceOf(point, reference_);
  com::Ref<ISurveyPoint> nearest;
  NearPoint numbers;
  if (!ToNumbers(point, dataset, place.As<IHostGeometry>(), &numbers)) return nullptr;
  const auto area = AreaAround(place);
  std::vector<SurveySource> sources = SourcesFor(point);
  // With one dataset left, `dataset` is right for every object found below.
  std::erase_if(sources, [&](const SurveySource& one) { return !com::SameObject(one.dataset, dataset); });
  if (!area || sources.empty()) return nullptr;
  // The reach comes in metres and is compared in units of the reference: 3 metres are about 9.84
  // where the unit is a foot of 0.3048.
  double least = reach / common::PlanarUnitFactor(reference_);
  // The search must not recycle objects here: `nearest` is kept while the search goes on, and a
  // recycled object would become the next point found.
  com::ThrowIfFailed(common::ForEachFound(
      PointsIn(sources, {.area = area}), [&](const com::Ref<ISurveyObject>& object) -> HRESULT {
        NearPoint other;
        const auto its = PlaceOf(object, reference_);
        if (!ToNumbers(object, dataset, its.As<IHostGeometry>(), &other)) return S_OK;
        const double distance = std::hypot(other.x - numbers.x, other.y - numbers.y);
        // The reach and the limits are separate conditions; a point must meet both.
        if (distance > least || !NearPoints({other}, limits_).HasNeighbour(numbers)) return S_OK;
        least = distance;
        nearest = object.As<ISurveyPoint>();
        return S_OK;
      }));
  return nearest;
}

// Wider than the limit: a frame that is projected for the search keeps its corners only.
com::Ref<IHostGeometry> NeighbourSearch::AreaAround(IHostPoint* place) const {
  com::Ref<IHostEnvelope> area;
  // A limit of 10 gives 11.001. The small constant keeps the area from shrinking to nothing when
  // the limit is 0.
  const double reach = limits_.horizontal * 1.1 + 1e-3;
  if (FAILED(place->get_Envelope(area.Out())) || FAILED(area->Expand(reach, reach, VARIANT_FALSE)))
    return nullptr;
  return area.As<IHostGeometry>();
}

// A null area reads everything. Objects may be recycled because only their numbers are kept.
std::vector<NearPoint> NeighbourSearch::Read(const std::vector<SurveySource>& sources, IHostGeometry* area) {
  std::vector<NearPoint> points;
  for (const SurveySource& source : sources) {
    // Sources are searched one at a time, since a found object has to be paired with its dataset.
    // Values are fetched only if heights will be compared.
    const auto found = PointsIn({source}, {.area = area,
                                           .reference = reference_,
                                           .recycled = true,
                                           .withValues = limits_.vertical.has_value()});
    com::ThrowIfFailed(common::ForEachFound(found, [&](const com::Ref<ISurveyObject>& object) {
      com::Ref<IHostGeometry> shape;
      NearPoint numbers;
      const auto drawn = object.As<IGraphicsObject>();
      if (drawn && SUCCEEDED(drawn->get_Geometry(shape.Out())) &&
          ToNumbers(object, source.dataset, shape, &numbers))
        points.push_back(numbers);
      return S_OK;
    }));
  }
  return points;
}

// False means that the point has no usable place or ID and must be ignored. A height that can't be
// read is no failure: the point still counts where there is no vertical limit.
bool NeighbourSearch::ToNumbers(ISurveyObject* object, ISurveyDataset* dataset, IHostGeometry* shape,
                                NearPoint* numbers) {
  const auto point = com::Query<ISurveyPoint>(object);
  const auto place = com::Query<IHostPoint>(shape);
  if (!point || !place || FAILED(place->QueryCoords(&numbers->x, &numbers->y)) ||
      FAILED(point->get_UniqueID(&numbers->id)))
    return false;
  // COM gives the same IUnknown pointer for the same object whichever interface one starts from,
  // so these addresses can be compared. They serve as identity only and hold no reference.
  numbers->dataset = com::Query<IUnknown>(dataset).get();
  // The easting is enough: in a UTM zone the stretch depends mainly on the distance from the
  // central meridian.
  if (isZone_) numbers->scale = ZoneScale(numbers->x);
  if (!limits_.vertical) return true;
  com::Variant height;
  const auto coordinate = com::Query<ISurveyCoordinate>(object);
  if (coordinate && SUCCEEDED(coordinate->get_Height(height.Out())) &&
      SUCCEEDED(common::ToDouble(height, &numbers->height)))
    numbers->height *= HeightFactor(object, dataset);
  return true;
}

// Each survey has heights in the unit of its own reference.
double NeighbourSearch::HeightFactor(ISurveyObject* object, ISurveyDataset* dataset) {
  int32_t id = -1;
  object->get_SurveyID(&id);
  // The entry is made with 1.0 before the units are known. If they can't be had, heights stay
  // unconverted and later calls don't try again.
  const auto [place, isNew] = heightFactors_.try_emplace({com::Query<IUnknown>(dataset).get(), id}, 1.0);
  if (!isNew) return place->second;
  com::Ref<ISurvey> survey;
  com::Ref<IUnitbase> from, to;
  object->get_Survey(survey.Out());
  if (SUCCEEDED(common::CreateUnitOfMeasureReference(common::ReferenceOf(survey), true, &from)) &&
      SUCCEEDED(common::CreateUnitOfMeasureReference(reference_, false, &to)) && from && to)
    common::ConvertUnits(from, to, 1, &place->second);
  return place->second;
}

}  // namespace markcraft
