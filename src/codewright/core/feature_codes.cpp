/*
 * Builds features, each a list of strokes, from points and codes fed in file order. AddCoordinate,
 * AddSight and AddStation set the current point, and AddCode decides what happens to it and to
 * those that follow. Point features and the open line are tracked side by side, so one point can
 * join both; while a code 8 is in force, points for the line gather in arcPoints_ until there are
 * enough for an arc or a circle. EndArc has to be called after the last record, or an unfinished
 * arc is lost.
 */
#include "codewright/core/feature_codes.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "common/field_files/read_number.h"

namespace codewright {
namespace {

// Twice the area, so that the number has a sign: 0 for points in a row.
double Area(const CodedPoint& a, const CodedPoint& b, const CodedPoint& c) {
  return (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
}

bool InARow(const CodedPoint& a, const CodedPoint& b, const CodedPoint& c) {
  const double length = std::hypot(b.x - a.x, b.y - a.y) + std::hypot(c.x - b.x, c.y - b.y);
  // The limit grows with the square of the length, as the area does, so the test doesn't depend on
  // scale. For (0,0), (50,0), (100,y) the area is 50y and the limit about 1e-5, so y may be up to
  // about 2e-7. Three equal points give 0 <= 0 and count as in a row.
  return std::fabs(Area(a, b, c)) <= 1e-9 * length * length;
}

}  // namespace

bool FeatureCodes::Knows(std::u16string_view code) {
  // The same codes as in the branches of AddCode; a new one has to go into both.
  static constexpr std::u16string_view kCodes[] = {u"5", u"27", u"10", u"-10", u"28", u"11", u"8"};
  return std::ranges::find(kCodes, code) != std::end(kCodes);
}

void FeatureCodes::AddCoordinate(const CodedPoint& point) {
  current_ = point;
  inLine_ = true;
  waits_ = false;
  // A coordinate without a point still replaces the current one, so a code behind it doesn't reach
  // back to an older point.
  if (point.id == 0) return;
  AddToPointFeatures(point);
  AddToLine(point);
}

void FeatureCodes::AddSight(const CodedPoint& target) {
  // Stays true only for a sight to the point whose coordinate has just come. For any other target
  // a later code 5 may still put the point into the line.
  inLine_ = inLine_ && target.id == current_.id;  // a record gives the coordinate first
  current_ = target;
  if (line_ != kNone && !inLine_) features_[line_].measured = true;
  // A line would be refused for a point without a position.
  const bool joins = std::exchange(waits_, false) && target.id != 0 && sets_[pointSet_].ofPoints;
  if (joins && !placed_.contains({pointSet_, target.id})) AddToPointFeatures(target);
}

void FeatureCodes::AddStation(const CodedPoint& station) {
  current_ = station;
  inLine_ = true;  // a code 5 doesn't put it there either
}

void FeatureCodes::AddCode(std::u16string_view code, std::u16string_view info, int number) {
  if (code == u"5" || code == u"27") {
    StartPointFeatures(code == u"5", info, number);
  } else if (code == u"10" || code == u"-10") {
    // Has to come before StartLine, which lets go of the line that the leftover arc points belong
    // to.
    EndArc();
    StartLine(code == u"10", info, number);
  } else if (code == u"28") {
    const bool ends = info.empty() || info == u"0";
    // An arc that has just begun is the new line's, as is a circle that still lacks its third point.
    const std::size_t begun = arcKind_ == kThroughThree ? 2 : 1;
    // For an arc with two of its three points, "28 Kerb" finishes the old line through the second
    // point. With only the first point, the arc stays pending and continues in "Kerb".
    if (ends || arcPoints_.size() > begun) EndArc();
    StartLine(false, ends ? std::u16string_view() : info, number);
  } else if (code == u"11") {
    CloseLine();
  } else if (code == u"8") {
    const auto kind = common::ReadNumber(info, u",");
    // The limit keeps the rounded number well inside an int. A kind that is refused here leaves a
    // pending arc as it was.
    if (!kind || std::fabs(*kind) > 1000) return;
    EndArc();
    arcKind_ = static_cast<int>(std::lround(*kind));
    // The current point is the first of the shape. Other kinds are stored as well, but collect no
    // points.
    if (current_.id != 0 && arcKind_ >= kAroundCentre && arcKind_ <= kArc) arcPoints_.push_back(current_);
  }
}

std::size_t FeatureCodes::FindSet(std::u16string_view name, bool forLines, int number) {
  // Lines pass over a point set of the same name and get a set of their own. Points take whichever
  // comes first: after "10 Kerb", a "5 Kerb" finds the line set, and its points become vertices of
  // one feature.
  const auto found = std::ranges::find_if(sets_, [&](const FeatureSetName& set) {
    return set.name == name && !(forLines && set.ofPoints);  // a table takes shapes of one kind
  });
  if (found != sets_.end()) return static_cast<std::size_t>(found - sets_.begin());
  sets_.push_back({std::u16string(name), !forLines, number});
  return sets_.size() - 1;
}

std::size_t FeatureCodes::NewFeature(std::size_t set, int code) {
  features_.push_back({.set = set, .code = code});
  return features_.size() - 1;
}

void FeatureCodes::AddVertex(std::size_t feature, const CodedPoint& point) {
  // The stroke copies the point before the vector grows, so `point` may refer to a stroke of this
  // same feature, as it does in CloseLine.
  features_[feature].strokes.push_back({.to = point});
}

// ---- points

void FeatureCodes::StartPointFeatures(bool withThisPoint, std::u16string_view name, int number) {
  withThisPoint &= current_.id != 0;
  // A point joins the running set as soon as its coordinate arrives, before a code 5 behind it is
  // known. With "5 Tree", P1, P2, "5 Lamp", P2 is taken out of Tree here and becomes a Lamp. The
  // emptied feature stays in the list, so indices hold, but has nothing to draw.
  if (withThisPoint && pointFeature_ != kNone) {
    std::vector<Stroke>& strokes = features_[pointFeature_].strokes;
    if (!strokes.empty() && strokes.back().to.id == current_.id) {
      strokes.pop_back();
      placed_.erase({features_[pointFeature_].set, current_.id});
    }
  }
  // A code 5 without a name only takes the point back; the set in force goes on with the next
  // point.
  if (name.empty()) return;
  pointSet_ = FindSet(name, false, number);
  pointCode_ = number;
  startsNew_ = true;
  waits_ = !withThisPoint;
  if (!withThisPoint) return;
  AddToPointFeatures(current_);
  // This is how a point that was only measured gets into the open line. The flag keeps one that is
  // already there from being added twice.
  if (!inLine_) AddToLine(current_);
  inLine_ = true;
}

void FeatureCodes::AddToPointFeatures(const CodedPoint& point) {
  if (pointSet_ == kNone) return;
  // In a set of points each point is a feature of its own; in a line set they extend one feature
  // until the next code starts another.
  if (startsNew_ || sets_[pointSet_].ofPoints) pointFeature_ = NewFeature(pointSet_, pointCode_);
  AddVertex(pointFeature_, point);
  placed_.emplace(pointSet_, point.id);
  startsNew_ = false;
}

// ---- lines

void FeatureCodes::StartLine(bool withThisPoint, std::u16string_view name, int number) {
  // The open line is dropped first, so an empty name does no more than end it.
  line_ = kNone;
  if (name.empty()) return;
  lineSet_ = FindSet(name, true, number);
  line_ = NewFeature(lineSet_, -1);
  if (!withThisPoint || current_.id == 0) return;
  AddVertex(line_, current_);
  inLine_ = true;
}

void FeatureCodes::CloseLine() {
  if (line_ == kNone || features_[line_].strokes.empty()) return;
  EndArc();
  // Taken only after EndArc, whose new vertices may move the strokes in memory. A line A, B, C
  // becomes A, B, C, A.
  const Stroke& first = features_[line_].strokes.front();
  AddVertex(line_, first.kind == Stroke::kArc ? first.from : first.to);
  line_ = kNone;
}

void FeatureCodes::AddToLine(const CodedPoint& point) {
  if (line_ == kNone) return;
  if (arcKind_ == kStraight) return AddVertex(line_, point);
  if (arcKind_ < kAroundCentre || arcKind_ > kArc) return;  // the points are left out
  arcPoints_.push_back(point);
  const bool byTwo = arcKind_ == kAroundCentre || arcKind_ == kOnDiameter;
  // Kinds 3 and 4 are complete with two points, 5 and 6 with three.
  if (arcPoints_.size() == (byTwo ? 2 : 3)) arcKind_ == kArc ? BuildArc() : BuildCircle();
}

// The crew has forgotten its last point: the line would end before the others, and nothing would tell.
void FeatureCodes::EndArc() {
  // Only an arc leaves vertices behind; the points of an unfinished circle are dropped.
  if (line_ != kNone && arcKind_ == kArc) {
    for (std::size_t i = 1; i < arcPoints_.size(); ++i) AddVertex(line_, arcPoints_[i]);
  }
  arcPoints_.clear();
  arcKind_ = kStraight;
}

void FeatureCodes::BuildArc() {
  const CodedPoint from = arcPoints_[0], through = arcPoints_[1], to = arcPoints_[2];
  std::vector<Stroke>& strokes = features_[line_].strokes;
  // `to` is the end of a vertex and of an arc alike, so an arc can follow either without repeating
  // the point. A line A, B with an arc from B through C to D gets no second B.
  if (strokes.empty() || strokes.back().to.id != from.id) AddVertex(line_, from);
  // Points without a place stay vertices, by which their feature is refused later.
  if (!from.placed || !through.placed || !to.placed || InARow(from, through, to)) {
    AddVertex(line_, through);
    AddVertex(line_, to);
  } else {
    strokes.push_back({.kind = Stroke::kArc, .from = from, .through = through, .to = to});
  }
  arcPoints_.clear();
  arcKind_ = kStraight;
}

// A feature of its own. Then a new line goes on from the last point.
void FeatureCodes::BuildCircle() {
  // `last` is b for the kinds with two points and the third point for kThroughThree; the radius is
  // measured to it in each case.
  const CodedPoint a = arcPoints_[0], b = arcPoints_[1], last = arcPoints_.back();
  Stroke circle = {.kind = Stroke::kCircle, .x = a.x, .y = a.y};
  if (arcKind_ == kOnDiameter) {
    circle.x = a.x + (b.x - a.x) / 2;
    circle.y = a.y + (b.y - a.y) / 2;
  }
  if (arcKind_ == kThroughThree && !InARow(a, b, last)) {
    // Centre of the circle through three points, computed relative to a so that large coordinates
    // don't cost precision. For (0,0), (2,0), (0,2), b2 and c2 are 4 and area is 8, which gives
    // the centre (1,1) and the radius √2.
    const double bx = b.x - a.x, by = b.y - a.y, cx = last.x - a.x, cy = last.y - a.y;
    const double b2 = bx * bx + by * by, c2 = cx * cx + cy * cy, area = 2 * Area(a, b, last);
    circle.x = a.x + (cy * b2 - by * c2) / area;
    circle.y = a.y + (bx * c2 - cx * b2) / area;
  }
  circle.radius = std::hypot(last.x - circle.x, last.y - circle.y);
  const bool placed = std::ranges::all_of(arcPoints_, &CodedPoint::placed);
  const bool made = circle.radius > 0 && !(arcKind_ == kThroughThree && InARow(a, b, last));
  // Features are kept by index because NewFeature may move the vector's elements.
  const std::size_t before = std::exchange(line_, NewFeature(lineSet_, -1));
  // arcPoints_ stays full here, so the count in AddToLine doesn't match again and later points are
  // only collected until EndArc resets the kind.
  if (placed && !made) return;  // the points are no circle; nothing is drawn until a code says so
  features_[before].besideCircle = true;
  if (made && placed) {
    features_[line_].strokes.push_back(circle);
  } else {
    for (const CodedPoint& point : arcPoints_) AddVertex(line_, point);
  }
  line_ = NewFeature(lineSet_, -1);
  // The new line holds just the last point so far; the flag keeps it from being drawn unless
  // another stroke follows.
  features_[line_].besideCircle = true;
  AddVertex(line_, last);
  arcPoints_.clear();
  arcKind_ = kStraight;
}

}  // namespace codewright
