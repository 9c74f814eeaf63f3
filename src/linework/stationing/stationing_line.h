#pragma once

#include "com/ref.h"
#include "common/constructions/constructions.h"
#include "idl/host_geometry.h"
#include "linework/stationing/stationing.h"

namespace linework {

using common::Vec;

// A host line with chainages and positions in metres, in its own reference. It goes on straight beyond its
// ends.
class StationingLine {
 public:
  explicit StationingLine(com::Ref<IHostPolyline> line);

  LineSize Size() const;
  std::optional<Vec> At(double chainage, double offset) const;  // a positive offset lies to the right
  std::optional<double> ChainageOf(IHostPoint* point) const;    // of the nearest position
  // From one station to the next, including the ways to those beside the line.
  com::Ref<IHostPolyline> Between(double from, double fromOffset, double to, double toOffset) const;

 private:
  com::Ref<IHostPoint> Construct(double chainage, double offset) const;
  // At a corner beside the way that leads there: rounding must not take a station around it.
  com::Ref<IHostPoint> PointAt(double chainage, double offset) const;

  com::Ref<IHostPolyline> line_;
  double factor_;  // metres per unit
};

// Turns, scales and moves a line so that it leads from one point to the other; its arcs stay arcs. A line
// that runs the other way is reversed first, one that leads round to its start is only moved. S_FALSE: it is
// there already.
HRESULT FitLine(IHostPolyline* line, IHostPoint* from, IHostPoint* to);

}  // namespace linework
