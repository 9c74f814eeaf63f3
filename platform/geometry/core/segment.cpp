/*
 * Computes positions, lengths, parts and bounds of a line or an arc, and moves or bends it. A
 * fraction `u` becomes the angle `start + sweep * u`, which the ellipse turns into coordinates. An
 * arc stores its ends beside its ellipse, so both have to change together: SetEnds and SetMiddle
 * build the new curve first and touch the segment only once that has succeeded. Copies of a
 * segment share the ellipse, which is replaced and never altered.
 */
#include "geometry/core/segment.h"

#include <algorithm>

#include "geometry/core/arc_construction.h"

namespace geometry {

Vec Ellipse::At(double angle) const {
  const Vec own{semiMajor * std::cos(angle), semiMajor * ratio * std::sin(angle)};
  const Vec axis = Direction(rotation);
  return centre + axis * own.x + LeftOf(axis) * own.y;
}

Vec Ellipse::Derivative(double angle) const {
  const Vec own{-semiMajor * std::sin(angle), semiMajor * ratio * std::cos(angle)};
  const Vec axis = Direction(rotation);
  return axis * own.x + LeftOf(axis) * own.y;
}

bool Ellipse::IsValid() const {
  // A NaN sweep passes `sweep != 0` but fails the last comparison. The 1e-12 lets through a full
  // turn that rounding has made slightly too long.
  return std::isfinite(centre.x) && std::isfinite(centre.y) && std::isfinite(semiMajor) && semiMajor > 0 &&
         ratio > 0 && ratio <= 1 && std::isfinite(rotation) && std::isfinite(start) && sweep != 0 &&
         std::abs(sweep) <= 2 * kPi * (1 + 1e-12);
}

Segment Segment::Line(const Vertex& from, const Vertex& to) {
  Segment line;
  line.from_ = from;
  line.to_ = to;
  return line;
}

Segment Segment::OnEllipse(const Vertex& from, const Vertex& to, const Ellipse& ellipse) {
  Segment arc = Line(from, to);
  arc.arc_ = std::make_shared<const Ellipse>(ellipse);
  return arc;
}

std::optional<Segment> Segment::Arc(const Ellipse& ellipse) {
  if (!ellipse.IsValid()) return std::nullopt;
  Vertex from, to;
  from.MoveTo(ellipse.At(ellipse.start));
  to = from;
  // A full turn keeps the very coordinates of `from`; computed at the far angle they could differ
  // in the last digits, and Path::IsClosed compares exactly.
  if (std::abs(ellipse.sweep) < 2 * kPi) to.MoveTo(ellipse.At(ellipse.start + ellipse.sweep));
  return OnEllipse(from, to, ellipse);
}

std::optional<Segment> Segment::CircularArc(Vec centre, const Vertex& from, const Vertex& to,
                                            bool counterClockwise) {
  const Vec start = from.at() - centre, end = to.at() - centre;
  Ellipse circle{.centre = centre, .semiMajor = Norm(start), .start = AngleOf(start)};
  if (Norm(end) == 0) return std::nullopt;
  // From (1, 0) to (0, 1) about the origin is a quarter turn counter-clockwise; clockwise it is
  // three quarters, and the sweep then gets its minus sign.
  const double turn = FoldAngle(counterClockwise ? AngleOf(end) - circle.start : circle.start - AngleOf(end));
  circle.sweep = (turn == 0 ? 2 * kPi : turn) * (counterClockwise ? 1 : -1);
  if (!circle.IsValid()) return std::nullopt;
  Vertex onCircle = to;
  if (std::abs(Norm(end) - circle.semiMajor) > Tolerance(to.at(), circle.semiMajor)) {
    onCircle.MoveTo(centre + end * (circle.semiMajor / Norm(end)));
  }
  return OnEllipse(from, onCircle, circle);
}

bool Segment::SetEnds(const Vertex& from, const Vertex& to) {
  if (arc_ && (from.at() != from_.at() || to.at() != to_.at())) {
    const Vec before = to_.at() - from_.at(), after = to.at() - from.at();
    const double size = arc_->semiMajor;
    const bool closed = Norm(before) <= Tolerance(from_.at(), size);
    if (closed != (Norm(after) <= Tolerance(from.at(), size))) return false;
    Ellipse moved = *arc_;
    if (closed) {
      moved.centre = moved.centre + (from.at() - from_.at());
    } else {
      // The similarity that carries the old ends to the new ones, as a product of complex numbers.
      const double square = Dot(before, before);
      // Ends that lay (2, 0) apart and now lie (0, 4) apart give the factor (0, 2): twice the
      // size, turned by a quarter. `square` isn't zero, as ends that coincide count as closed.
      const Vec factor{Dot(before, after) / square, Cross(before, after) / square};
      const Vec radius = arc_->centre - from_.at();
      moved.centre = from.at() + Vec{factor.x * radius.x - factor.y * radius.y,
                                     factor.x * radius.y + factor.y * radius.x};
      // A circle takes the turn in `start`, because NearestTo measures angles on a circle from
      // there without regard to `rotation`; an ellipse has to turn its axes.
      moved.semiMajor *= Norm(factor);
      (moved.IsCircle() ? moved.start : moved.rotation) += AngleOf(factor);
    }
    if (!moved.IsValid()) return false;
    arc_ = std::make_shared<const Ellipse>(moved);
  }
  from_ = from;
  to_ = to;
  return true;
}

Vertex Segment::Middle() const {
  Vertex middle = VertexAt(through_.u);
  middle.id = through_.id;
  return middle;
}

bool Segment::SetMiddle(const Vertex& middle) {
  if (!arc_ || middle.at() != Middle().at()) {
    const auto bent = ArcThrough(from_, middle.at(), to_);
    if (!bent) return false;
    *this = *bent;
    // Measured on the new arc, hence after the assignment, which also replaces `through_`.
    through_.u = NearestTo(middle.at());
  }
  through_.id = middle.id;
  return true;
}

double Segment::Length() const { return LengthTo(1); }

double Segment::LengthTo(double u) const {
  if (IsEmpty()) return 0;
  if (!arc_) return Norm(to_.at() - from_.at()) * u;
  if (arc_->IsCircle()) return arc_->semiMajor * std::abs(arc_->sweep) * u;
  constexpr int kSteps = 256;
  const double step = arc_->sweep * u / kSteps;
  double sum = 0;
  for (int i = 0; i <= kSteps; ++i) {
    // Simpson's weights run 1, 4, 2, 4 and so on to 4, 1, which needs an even number of steps.
    const double weight = i == 0 || i == kSteps ? 1 : i % 2 ? 4 : 2;
    sum += weight * Norm(arc_->Derivative(arc_->start + step * i));
  }
  return sum * std::abs(step) / 3;
}

double Segment::FractionAt(double length) const {
  const double whole = Length();
  if (!(whole > 0)) return 0;
  double u = std::clamp(length / whole, 0.0, 1.0);
  if (!arc_ || arc_->IsCircle()) return u;
  for (int i = 0; i < 30; ++i) {  // Newton; the speed along the ellipse is its derivative
    const double speed = Norm(arc_->Derivative(arc_->start + arc_->sweep * u)) * std::abs(arc_->sweep);
    // The error in length divided by the speed is the correction to `u`; the clamp keeps it from
    // leaving the segment.
    const double next = std::clamp(u - (LengthTo(u) - length) / speed, 0.0, 1.0);
    if (std::abs(next - u) < 1e-14) return next;
    u = next;
  }
  return u;
}

Vec Segment::At(double u) const {
  // The ends come back as stored; the ellipse would give them only up to rounding, and neighbours
  // have to meet exactly.
  if (u == 0) return from_.at();
  if (u == 1) return to_.at();
  if (arc_) return arc_->At(arc_->start + arc_->sweep * u);
  return from_.at() + (to_.at() - from_.at()) * u;
}

Vec Segment::TangentAt(double u) const {
  Vec along = to_.at() - from_.at();
  if (arc_) along = arc_->Derivative(arc_->start + arc_->sweep * u) * (arc_->sweep > 0 ? 1 : -1);
  const double length = Norm(along);
  return length > 0 ? along * (1 / length) : Vec{};
}

Vertex Segment::VertexAt(double u) const {
  if (u == 0) return from_;
  if (u == 1) return to_;
  Vertex vertex;
  vertex.MoveTo(At(u));
  vertex.z = from_.z + (to_.z - from_.z) * u;
  return vertex;
}

Segment Segment::Part(double u0, double u1) const {
  Segment part = Line(VertexAt(u0), VertexAt(u1));
  if (arc_) {
    Ellipse ellipse = *arc_;
    // Half a turn from angle 0, cut at 0.25 and 0.75, starts at 45 degrees and sweeps 90. `start`
    // has to move while `sweep` is still the whole one.
    ellipse.start += ellipse.sweep * u0;
    ellipse.sweep *= u1 - u0;
    part.arc_ = std::make_shared<const Ellipse>(ellipse);
  }
  return part;
}

Segment Segment::Reversed() const {
  Segment reversed = Line(to_, from_);
  if (arc_) {
    Ellipse ellipse = *arc_;
    ellipse.start += ellipse.sweep;
    ellipse.sweep = -ellipse.sweep;
    reversed.arc_ = std::make_shared<const Ellipse>(ellipse);
    reversed.through_ = {through_.id, 1 - through_.u};
  }
  return reversed;
}

Box Segment::Bounds() const {
  Box box;
  box.Include(from_);
  box.Include(to_);
  if (arc_) {
    // Where the curve runs parallel to an axis, if it gets there.
    const double c = std::cos(arc_->rotation), s = std::sin(arc_->rotation);
    // Zeros of the derivative's x and y, each with a second one half a turn on. On a half circle
    // of radius 1 from angle 0, the top is reached after 90 of 180 degrees and raises the box to
    // 1; the ends alone would leave it flat.
    for (const double angle : {std::atan2(-arc_->ratio * s, c), std::atan2(arc_->ratio * c, s)}) {
      for (const double extreme : {angle, angle + kPi}) {
        const double turn = FoldAngle((extreme - arc_->start) * (arc_->sweep > 0 ? 1 : -1));
        if (turn < std::abs(arc_->sweep)) box.Include(arc_->At(extreme));
      }
    }
  }
  return box;
}

double Segment::NearestTo(Vec point) const {
  if (!arc_) {
    const Vec along = to_.at() - from_.at();
    const double square = Dot(along, along);
    return square > 0 ? std::clamp(Dot(point - from_.at(), along) / square, 0.0, 1.0) : 0;
  }
  auto distance = [&](double u) { return Norm(At(u) - point); };
  if (arc_->IsCircle()) {
    const Vec radius = point - arc_->centre;
    if (Norm(radius) == 0) return 0;
    // How far along the sweep the point's direction lies; past the end of the arc, one of its two
    // ends is nearest.
    const double turn = FoldAngle((AngleOf(radius) - arc_->start) * (arc_->sweep > 0 ? 1 : -1));
    if (turn <= std::abs(arc_->sweep)) return turn / std::abs(arc_->sweep);
    return distance(0) <= distance(1) ? 0 : 1;
  }
  // The best of some samples, then a golden-section search between its neighbours.
  constexpr int kSamples = 64;
  int best = 0;
  for (int i = 1; i <= kSamples; ++i) {
    if (distance(double(i) / kSamples) < distance(double(best) / kSamples)) best = i;
  }
  double low = std::max(best - 1, 0) / double(kSamples),
         high = std::min(best + 1, kSamples) / double(kSamples);
  constexpr double kGolden = 0.6180339887498949;
  while (high - low > 1e-12) {
    // Each round cuts off the side of the worse inner point and keeps 0.618 of the interval. This
    // relies on a single minimum between the best sample's neighbours.
    const double a = high - (high - low) * kGolden, b = low + (high - low) * kGolden;
    if (distance(a) <= distance(b)) {
      high = b;
    } else {
      low = a;
    }
  }
  // This close to an end the result is the end itself, so that VertexAt gives the stored vertex.
  return low < 1e-11 ? 0 : high > 1 - 1e-11 ? 1 : (low + high) / 2;
}

int Segment::ChordCount() const {
  constexpr double kStep = 0.0089;  // radians; the chord's height over it is 1e-5 of the radius
  // A quarter turn gives 1.5708 / 0.0089 = 176.5, so 177 chords. Even the smallest arc gets a
  // point between its ends.
  return arc_ ? std::max(2, static_cast<int>(std::ceil(std::abs(arc_->sweep) / kStep))) : 1;
}

}  // namespace geometry
