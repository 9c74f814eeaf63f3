/*
 * Works out where the label of a straight line goes and how it is turned. PrepareLineLabels reads
 * the placement options of a label class once, sets the text symbol's alignment to match, and
 * returns a function that keeps a copy of the options. That function is called with a shape and
 * fills in a place on it through PlaceOnLine. Shapes count as straight from their first to their
 * last point; what lies between is ignored.
 */
#include <cmath>

#include "common/renderers/label_pass.h"
#include "idl/host_drawing_reach.h"

namespace common {

namespace {

// Several positions can be on at once: start wins over middle, and middle over end.
struct Options {
  bool start = false, middle = false, end = false, horizontal = false, perpendicular = false, above = false,
       below = false;
  double offset = 0;
  // Where along the line.
  double Ratio() const { return start ? 0 : end && !middle ? 1 : 0.5; }
};

HRESULT ReadOptions(IHostLabelClass* labels, Options* options) {
  using P = IHostLineLabelPosition;
  com::Ref<IHostLabelPlacement> placement;
  com::Ref<P> position;
  const auto settings = com::Query<IHostLabelLayerProperties>(labels);
  if (!settings || FAILED(settings->get_Placement(placement.Out())) || !placement ||
      FAILED(placement->get_LinePosition(position.Out())) || !position)
    return E_FAIL;
  // A property that can't be read counts as off.
  const auto isOn = [&](HRESULT (P::*get)(VARIANT_BOOL*)) {
    VARIANT_BOOL on = VARIANT_FALSE;
    return SUCCEEDED((position.get()->*get)(&on)) && on;
  };
  *options = {.start = isOn(&P::get_AtStart),
              .middle = isOn(&P::get_AtMiddle),
              .end = isOn(&P::get_AtEnd),
              .horizontal = isOn(&P::get_Horizontal),
              .perpendicular = isOn(&P::get_Perpendicular),
              .above = isOn(&P::get_AbovePage) || isOn(&P::get_AboveLine),
              .below = isOn(&P::get_BelowPage) || isOn(&P::get_BelowLine)};
  return placement->get_LineOffset(&options->offset);
}

bool ReadLine(IHostGeometry* shape, StraightLine* line) {
  com::Ref<IHostPoint> from, to;
  const auto its = com::Query<IHostPolyline>(shape);
  return its && SUCCEEDED(its->get_FromPoint(from.Out())) && from && SUCCEEDED(its->get_ToPoint(to.Out())) &&
         to && SUCCEEDED(from->QueryCoords(&line->x0, &line->y0)) &&
         SUCCEEDED(to->QueryCoords(&line->x1, &line->y1));
}

bool PlaceOnLine(const Options& options, IHostGeometry* shape, LabelPass::Place* place) {
  StraightLine line;
  if (!ReadLine(shape, &line)) return false;
  const double ratio = options.Ratio(), dx = line.x1 - line.x0, dy = line.y1 - line.y0;
  const double length = std::hypot(dx, dy);
  place->x = line.x0 + ratio * dx;
  place->y = line.y0 + ratio * dy;
  // Horizontal text needs only the point, so it returns before the length is checked, and even a
  // line of no length gets its label. `line` isn't set in this case.
  if (options.horizontal && !options.perpendicular) return true;
  if (!(length > 0)) return false;
  if (options.perpendicular) {
    const double side = options.above ? -1 : 1;  // right of the line is positive
    // Turns the direction by a right angle at the place and keeps its length. For a line from (0,
    // 0) to (10, 0) with its label in the middle, this goes from (5, 0) to (5, -10), or to (5, 10)
    // if above.
    line = {place->x, place->y, place->x + side * dy, place->y - side * dx};
  }
  // Text has to run from left to right, so a line that goes left is reversed. The place was worked
  // out before, so start and end still mean those of the original line. Vertical lines keep their
  // direction.
  place->turned = line.x1 < line.x0;
  if (place->turned) line = {line.x1, line.y1, line.x0, line.y0};
  if (!options.perpendicular && (options.above || options.below)) {
    // Dividing by the length makes the shift as long as the offset. From (0, 0) to (10, 0) with an
    // offset of 2 above, `side` is -0.2 and `down` -2, so the line moves up to y = 2. This comes
    // after the reversal, so that above is up for lines in either direction. `x` and `y` aren't
    // shifted.
    const double side = (options.above ? -1 : 1) * options.offset / length;
    const double right = side * (line.y1 - line.y0), down = side * (line.x1 - line.x0);
    line = {line.x0 + right, line.y0 - down, line.x1 + right, line.y1 - down};
  }
  place->line = line;
  return true;
}

}  // namespace

HRESULT PrepareLineLabels(IHostDisplay* display, IHostLabelClass* labels, IHostTextSymbol* symbol,
                          LabelPass::Placing* placing) {
  Options options;
  RETURN_IF_FAILED(ReadOptions(labels, &options));
  if (const auto reach = com::Query<IHostDrawingReach>(display)) reach->DrawnWithin(std::abs(options.offset));
  const bool along = !options.horizontal && !options.perpendicular;
  const int32_t end = !along || options.start ? hostAlignLeft
                      : options.middle        ? hostAlignCenter
                      : options.end           ? hostAlignRight
                                              : hostAlignLeft;
  // Text along the line is aligned to the end at which it sits. The symbol itself is changed, so
  // it must be one that may be altered.
  RETURN_IF_FAILED(symbol->put_HorizontalAlignment(static_cast<HostHorizontalAlignment>(end)));
  // Text above stands with its bottom on the shifted line, text below hangs from it by its top.
  RETURN_IF_FAILED(symbol->put_VerticalAlignment(along && options.above   ? hostAlignBottom
                                                 : along && options.below ? hostAlignTop
                                                                          : hostAlignMiddle));
  *placing = [options](IHostGeometry* shape, LabelPass::Place* place) {
    // `options` is captured by value because the function outlives this call.
    return PlaceOnLine(options, shape, place);
  };
  return S_OK;
}

}  // namespace common
