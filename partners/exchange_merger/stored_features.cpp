/*
 * Tells whether a class already has a feature that a file brings, so that a second import adds
 * nothing twice. Each shape is turned into two text keys, one by the IDs of its survey points and
 * one by its exact coordinates, and both lead to the same entry of stored_ through byVertices_.
 * Read fills these from the class; then Find looks up each feature of the file, first by points,
 * then by places, and compares bends, values and dates. Find and Add also record what the file has
 * brought, so later lookups depend on earlier ones.
 */
#include "exchange_merger/stored_features.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <unordered_set>
#include <utility>

#include "common/values/values.h"
#include "os/text.h"

namespace exchange {
namespace {

// The raw bytes go into the key, so two numbers match only when they are equal to the last bit.
template <class T>
void Append(T value, std::string* key) {
  key->append(reinterpret_cast<const char*>(&value), sizeof value);
}

struct Corner {
  int32_t id = 0;  // of its survey point
  double x = 0, y = 0;
  int32_t through = 0;  // the survey point that gave the arc around it its bend
};

// The vertices of a shape in order, with the side to which each arc bends.
struct Outline {
  std::string points;  // by survey point, with the side of each curve; empty when an end has none
  std::vector<Bend> bends;
  // Starts with "X" where `points` starts with "P", so that the two kinds of keys never meet in
  // one map.
  std::string places;
  bool linked = true;  // all vertices
};

// The middle of an arc, as a corner without a point.
Corner MiddleOf(const com::Ref<IHostCircularArc>& arc, const Corner& from) {
  // Turns the radius to `from` by half the central angle. Around a centre at (0, 0), from (1, 0)
  // with an angle of pi, the cosine is 0 and the sine 1, so the middle is (0, 1).
  com::Ref<IHostPoint> centre;
  double x = 0, y = 0, angle = 0;
  arc->get_CenterPoint(centre.Out());
  arc->get_CentralAngle(&angle);
  if (centre) centre->QueryCoords(&x, &y);
  const double dx = from.x - x, dy = from.y - y, cosine = std::cos(angle / 2), sine = std::sin(angle / 2);
  return {.x = x + dx * cosine - dy * sine, .y = y + dx * sine + dy * cosine};
}

// Where the reference of a class keeps no circles, an arc has become chords. Their corners have no points.
void ReadPoints(const std::vector<Corner>& corners, Outline* outline) {
  if (corners.empty() || corners.front().id <= 0 || corners.back().id <= 0) return;
  outline->points = "P";
  std::size_t last = 0;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    if (corners[i].id <= 0) continue;
    // The corner halfway between two linked ones stands for the bend. With neighbours, last 0 and
    // i 1, it is `from` itself, which gives exactly 0; with one corner between, last 0 and i 2, it
    // is that one.
    const Corner &from = corners[last], &over = corners[(last + i) / 2], &to = corners[i];
    const double dx = to.x - from.x, dy = to.y - from.y, square = dx * dx + dy * dy;
    // Positive to the left: from (0, 0) over (5, 2) to (10, 0) gives (10 * 2 - 0 * 5) / 100 = 0.2.
    // The first corner has no line before it; its square is 0, and so is its bend.
    const double bend = square > 0 ? (dx * (over.y - from.y) - dy * (over.x - from.x)) / square : 0;
    Append(to.id, &outline->points);
    // The side belongs to the key, since BendAlike doesn't see it with flat arcs: 0.006 to the
    // left and 0.006 to the right are only 0.012 apart.
    Append((bend > 0) - (bend < 0), &outline->points);
    outline->bends.push_back({bend, over.through});
    last = i;
  }
}

Outline OutlineOf(IHostGeometry* shape) {
  Outline outline = {.points = {}, .bends = {}, .places = "X"};
  std::vector<Corner> corners;
  const auto add = [&](const com::Ref<IHostPoint>& vertex) {
    if (!vertex) return;
    Corner& corner = corners.emplace_back();
    vertex->get_ID(&corner.id);
    vertex->QueryCoords(&corner.x, &corner.y);
    outline.linked &= corner.id > 0;
    Append(corner.x, &outline.places);
    Append(corner.y, &outline.places);
  };
  const auto vertices = com::Query<IHostPointCollection>(shape);
  if (vertices) {
    int32_t count = 0;
    vertices->get_PointCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostPoint> vertex;
      vertices->get_Point(i, vertex.Out());
      add(vertex);
    }
  } else {
    add(com::Query<IHostPoint>(shape));
  }
  com::Ref<IHostSegmentEnumerator> segments;
  com::Ref<IHostSegment> segment;
  int32_t part = 0, index = 0;
  std::size_t arcs = 0;
  if (const auto curve = com::Query<IHostCurve>(shape)) curve->Segments(segments.Out());
  while (segments && segments->Next(segment.Out(), &part, &index) == S_OK && segment) {
    VARIANT_BOOL left = VARIANT_FALSE;
    // `index` counts among the vertices alone; each middle that was inserted before shifts the
    // rest by one.
    const std::size_t from = index + arcs;
    const auto arc = segment.As<IHostCircularArc>();
    if (!arc || FAILED(arc->get_IsCounterClockwise(&left)) || from >= corners.size()) continue;
    Append(index, &outline.places);
    Append(left, &outline.places);
    Corner middle = MiddleOf(arc, corners[from]);
    com::Ref<IHostPoint> through;  // they come behind the vertices
    // corners.size() grows with each middle, so the first arc reads the point just behind the
    // vertices and the next arc the one after it. This has to come before the insert.
    if (SUCCEEDED(vertices->get_Point(static_cast<int32_t>(corners.size()), through.Out())))
      through->get_ID(&middle.through);
    outline.linked &= middle.through > 0;
    corners.insert(corners.begin() + from + 1, middle);
    ++arcs;
  }
  ReadPoints(corners, &outline);
  return outline;
}

// As far as points move when they are measured again. Others may share their ends, as those of a crescent do.
bool BendAlike(const std::vector<Bend>& a, const std::vector<Bend>& b) {
  // In lengths of the chord: 0.20 and 0.21 are alike, 0.20 and 0.23 aren't. Lists of different
  // lengths aren't alike unless one is empty.
  constexpr double kMost = 0.02;
  return a.empty() || b.empty() || std::ranges::equal(a, b, [](const Bend& x, const Bend& y) {
           return (x.through > 0 && x.through == y.through) || std::abs(x.size - y.size) < kMost;
         });
}

bool IsBlank(const com::Variant& value) {
  return common::IsMissing(value) || (value.vt == VT_BSTR && value.Text().empty());
}
bool MeansTheSame(const com::Variant& a, const com::Variant& b) {
  if (a.vt == VT_BSTR && b.vt == VT_BSTR) return os::EqualNoCase(a.Text(), b.Text());
  return (IsBlank(a) && IsBlank(b)) || common::SameValue(a, b);
}
// A value that the file leaves blank agrees with whatever is stored. The reverse isn't let through
// here.
bool IsFilledIn(const com::Variant& given, const com::Variant& stored) {
  return IsBlank(given) || MeansTheSame(given, stored);
}

}  // namespace

HRESULT StoredFeatures::Read(IHostFeatureClass* features, const std::vector<com::Ref<IHostGeometry>>& shapes,
                             std::vector<int32_t> columns, int32_t date) {
  columns_ = std::move(columns);
  date_ = date;
  // The columns are set even without shapes, since Add needs them for the features of the file.
  if (shapes.empty()) return S_OK;
  std::unordered_set<std::string> wanted;
  com::Ref<IHostFeatureCursor> found;
  for (const com::Ref<IHostGeometry>& shape : shapes) {
    Outline outline = OutlineOf(shape);
    wanted.insert(std::move(outline.points));
    wanted.insert(std::move(outline.places));
  }
  // A shape whose ends have no points gives an empty key. Left in, it would let in each stored
  // feature without points.
  wanted.erase("");
  // Anywhere: features stay where they are until they are updated, however far their points have moved.
  RETURN_IF_FAILED(features->Search(nullptr, VARIANT_TRUE, found.Out()));
  for (com::Ref<IHostFeature> feature; found && found->NextFeature(feature.Out()) == S_OK && feature;) {
    com::Ref<IHostGeometry> shape;
    RETURN_IF_FAILED(feature->get_Shape(shape.Out()));
    if (!shape) continue;
    const Outline outline = OutlineOf(shape);
    if (wanted.contains(outline.points) || wanted.contains(outline.places)) Add(feature, false);
  }
  return S_OK;
}

StoredFeatures::Values StoredFeatures::ValuesOf(IHostFeature* feature) const {
  Values values(columns_.size());
  for (std::size_t i = 0; i < columns_.size(); ++i) feature->get_Value(columns_[i], values[i].Out());
  return values;
}

com::Variant StoredFeatures::DateOf(IHostFeature* feature) const {
  com::Variant date;
  if (date_ >= 0) feature->get_Value(date_, date.Out());
  return date;
}

StoredFeatures::Match StoredFeatures::Find(IHostFeature* feature, int32_t* id) {
  com::Ref<IHostGeometry> shape;
  if (byVertices_.empty() || FAILED(feature->get_Shape(shape.Out())) || !shape) return Match::kNone;
  const Values own = ValuesOf(feature);
  const com::Variant date = DateOf(feature);
  const Outline outline = OutlineOf(shape);
  Stored* found = nullptr;
  bool isExact = false;
  // An exact match ends the search and wins over an earlier candidate, even when the file has
  // brought it already. Otherwise the first entry counts that isn't the file's yet and has the
  // same date or agrees in all values that the file gives.
  const auto find = [&](const std::string& key, bool byPlace) {
    const auto [begin, end] = byVertices_.equal_range(key);
    for (auto next = begin; next != end && !isExact; ++next) {
      Stored& each = stored_[next->second];
      // By places, two shapes match only if one of them lacks points. When both are linked, their
      // points have already said that they differ.
      if ((byPlace && outline.linked && each.linked) || !BendAlike(outline.bends, each.bends)) continue;
      isExact = std::ranges::equal(own, each.values, MeansTheSame);
      const bool isOfSameDate = !common::IsMissing(date) && common::SameValue(date, each.date);
      if (isExact ||
          (!found && !each.isOfFile && (isOfSameDate || std::ranges::equal(own, each.values, IsFilledIn))))
        found = &each;
    }
    return found != nullptr;
  };
  const bool hasPoints = !outline.points.empty(), isByPoints = hasPoints && find(outline.points, false);
  if (!isByPoints && !find(outline.places, true)) {
    // Several things may run along the same points.
    return com::Query<IHostPoint>(shape) ? FindOther(outline.points, own, id) : Match::kNone;
  }
  const bool hasLostPoints = hasPoints && !found->linked && (!isByPoints || outline.linked);
  // Once linked, the entry is passed over by places. So a second point at the same place goes on
  // to the next feature there instead of finding this one again.
  if (hasLostPoints) found->linked = outline.linked;
  found->isOfFile = true;
  *id = found->id;
  // Add may move stored_ and leave `found` dangling. That is why the id is read and the flags are
  // set before it.
  if (!isExact || !isByPoints) Add(feature);  // the file may have it again
  return hasLostPoints ? Match::kLostPoints : Match::kSame;
}

StoredFeatures::Match StoredFeatures::FindOther(const std::string& point, Values values, int32_t* id) {
  const auto [begin, end] = byVertices_.equal_range(point);
  // Of several nobody knows which one it is.
  if (begin == end || std::next(begin) != end || stored_[begin->second].isOfFile) return Match::kNone;
  Stored& only = stored_[begin->second];
  only.isOfFile = true;
  // With the file's values in the entry, the next feature alike finds an exact match.
  only.values = std::move(values);
  *id = only.id;
  return Match::kOtherValues;
}

void StoredFeatures::Add(IHostFeature* feature, bool isOfFile) {
  com::Ref<IHostGeometry> shape;
  if (FAILED(feature->get_Shape(shape.Out())) || !shape) return;
  Outline outline = OutlineOf(shape);
  // Both keys lead to the index that the new entry will get, so they are entered before stored_
  // grows. A multimap keeps equal keys in the order of insertion, and Find prefers the first that
  // fits.
  if (!outline.points.empty()) byVertices_.emplace(std::move(outline.points), stored_.size());
  byVertices_.emplace(std::move(outline.places), stored_.size());
  Stored& stored = stored_.emplace_back(Stored{.values = ValuesOf(feature),
                                               .date = DateOf(feature),
                                               .bends = std::move(outline.bends),
                                               .linked = outline.linked,
                                               .isOfFile = isOfFile});
  feature->get_OID(&stored.id);
}

}  // namespace exchange
