// Between the map and the pixels of a frame.
//
// What is asked for is widened in one direction until a pixel is as high as it is wide, `Step` map units
// each; the centre stays. y runs up on the map and down on the device, unless the wanted bounds stand upside
// down (y0 above y1): then both run down, and bounds of a frame's own size map pixels onto themselves.
//
//   X = left + (x - x0) / step      Y = top + (y1 - y) / step, upside down (y - y1) / step
//
// Scales are the denominators: metres on the ground for each metre on the device.
#pragma once

#include "geometry/core/box.h"
#include "map/export.h"
#include "ui/types.h"

namespace map {

class MAP_EXPORT ViewTransform {
 public:
  struct Bounds {
    double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    friend bool operator==(const Bounds&, const Bounds&) = default;
  };
  // How long a map unit is on the ground. Degrees shorten with the latitude.
  struct UnitSize {
    double metres = 1;
    double degrees = 0;  // of a geographic system's unit; 0: not geographic
  };

  // False, with nothing changed, for bounds that aren't finite or have no size that doubles could divide.
  bool SetBounds(const Bounds& bounds) {
    if (!MoveTo(bounds)) return false;
    hasBounds_ = true;
    return true;
  }
  void ForgetBounds() {
    hasBounds_ = false;
    wanted_ = kAtFirst;
    Fit();
  }
  void SetFrame(const ui::Rect& frame) {
    frame_ = frame;
    Fit();
  }
  void SetResolution(double dotsPerInch) { resolution_ = dotsPerInch; }
  void SetUnit(UnitSize unit) { unit_ = unit; }
  void SetReferenceScale(double scale) { referenceScale_ = scale; }
  bool SetScale(double scale);                 // about the centre; false without a frame
  void Pan(ui::Point by);                      // the picture moves by so many pixels
  void Zoom(double factor, geometry::Vec at);  // the device's point `at` stays; above 1 shows less. Ends at
                                               // what can still be told apart or found again.

  const ui::Rect& Frame() const { return frame_; }
  double Resolution() const { return resolution_; }
  double ReferenceScale() const { return referenceScale_; }
  bool HasBounds() const { return hasBounds_; }  // asked for by somebody
  bool IsReady() const { return step_ > 0; }
  const Bounds& Wanted() const { return wanted_; }
  Bounds Visible() const;  // the wanted ones without a frame
  geometry::Box VisibleBox() const;
  double Step() const { return step_; }  // map units a pixel; 0 when not ready
  double Scale() const;
  double MetresPerUnit() const;  // at the centre

  geometry::Vec ToDevice(geometry::Vec map) const;
  geometry::Vec ToMap(geometry::Vec device) const;
  // The pixel that holds a point. Points on the border of two pixels go to the second, whatever rounding did
  // to them.
  static ui::Point Pixel(geometry::Vec device);
  geometry::Box ToMap(const ui::Rect& device) const;
  ui::Rect ToDevice(const geometry::Box& map) const;  // all pixels that the box touches

  // Pixels of a length in points, as symbols have; larger and smaller with the scale when there is a
  // reference scale.
  double PointsToPixels(double points) const;

 private:
  bool MoveTo(const Bounds& bounds);  // as SetBounds, but who only looks around hasn't asked for a place
  void Fit();

  // Before there is anything to see a click has a place, too: in degrees on the whole Earth, in metres on a
  // few plots.
  static constexpr Bounds kAtFirst{-90, -90, 90, 90};

  Bounds wanted_ = kAtFirst;
  bool hasBounds_ = false;
  ui::Rect frame_;
  // What follows from both; all 0 without a frame.
  double step_ = 0;
  geometry::Vec corner_;  // upper left, on the map
  double up_ = 1;         // -1: y runs down
  double resolution_ = 96;
  double referenceScale_ = 0;
  UnitSize unit_;
};

}  // namespace map
