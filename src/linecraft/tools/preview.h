// Figures that show a construction on the map while it is typed or picked.
//
//   Figures figures;
//   figures.Ray(from, azimuth);
//   figures.Circle(from, distance);
//   preview.Show(figures, plane);        in the place of what was shown
#pragma once

#include <numbers>
#include <vector>

#include "common/constructions/survey_plane.h"
#include "idl/host_display.h"

namespace linecraft {

using common::Vec;

enum class Stroke { kPlain, kDashed, kDotted, kLeg, kBand };

struct Figure {
  enum Kind { kLine, kRay, kEndless, kArc, kAngle, kMark } kind;
  Stroke stroke;
  Vec from, to;     // of an endless line: through `from`, in the direction of `to`
  Vec centre = {};  // of an arc; it runs clockwise. The same ends: a circle
  friend bool operator==(const Figure&, const Figure&) = default;
};

// In the survey's plane.
class Figures {
 public:
  void Line(Vec from, Vec to, Stroke stroke = Stroke::kPlain) { Add({Figure::kLine, stroke, from, to}); }
  void Ray(Vec from, double azimuth, Stroke stroke = Stroke::kPlain) {
    Add({Figure::kRay, stroke, from, common::Polar({}, azimuth, 1)});
  }
  void Endless(Vec through, double azimuth, Stroke stroke = Stroke::kPlain) {
    Add({Figure::kEndless, stroke, through, common::Polar({}, azimuth, 1)});
  }
  void Circle(Vec centre, double radius, Stroke stroke = Stroke::kPlain) {
    const Vec start = centre + Vec{radius, 0};
    if (radius != 0) Add({Figure::kArc, stroke, start, start, centre});
  }
  void Arc(Vec centre, Vec from, Vec to, Stroke stroke = Stroke::kPlain) {
    Add({Figure::kArc, stroke, from, to, centre});
  }
  // Between two directions, as large as can be seen.
  void Angle(Vec at, double from, double turn, Stroke stroke) {
    constexpr double kLeast = std::numbers::pi / 18;  // is widened at both ends
    const double wider = std::abs(turn) < kLeast ? std::copysign(2 * kLeast, turn) : 0;
    const Vec start = common::Polar({}, from - wider, 1), end = common::Polar({}, from + turn + wider, 1);
    Add({Figure::kAngle, stroke, turn < 0 ? end : start, turn < 0 ? start : end, at});
  }
  // The place that the construction gives.
  void Mark(Vec place) { Add({Figure::kMark, Stroke::kBand, place, place}); }
  const std::vector<Figure>& all() const { return all_; }

 private:
  void Add(const Figure& figure) { all_.push_back(figure); }
  std::vector<Figure> all_;
};

class Preview {
 public:
  void SetDisplay(IHostScreenDisplay* display);
  void Show(const Figures& figures, const common::SurveyPlane& plane);
  void Hide() { Show({}, {}); }
  // Far enough on the map to be meant: the hand isn't still while it clicks.
  bool IsDrag(Vec from, Vec to, const common::SurveyPlane& plane);

 private:
  struct Slot {
    com::Ref<IHostFeedback> feedback;
    Stroke stroke;
  };
  com::Ref<IHostGeometry> ShapeOf(const Figure& figure, const common::SurveyPlane& plane) const;
  // A place beyond what the map shows, as seen from `from`.
  Vec Beyond(Vec from, Vec direction) const;
  void MeasureView(const common::SurveyPlane& plane);

  com::Ref<IHostScreenDisplay> display_;
  std::vector<Slot> slots_;
  Vec middle_;        // of the visible map
  double size_ = 0;   // its diagonal
  double pixel_ = 0;  // the length that one shows
};

}  // namespace linecraft
