// What a computation hangs on measurements and coordinates. Values alone; those without a result stay empty.
#pragma once

#include "com/object.h"
#include "idl/survey_engine.h"
#include "survey_engine/values.h"

namespace survey_engine {

// Holds what a computation found out about one sight and answers for it through several
// interfaces. These share the object but no value: each property has a slot of its own, so writing
// a residual leaves tests and redundancies alone. No slot is computed from another or checked
// against it.
class PolarMeasurementResults final
    : public com::Object<PolarMeasurementResults, IPolarMeasurementResults, IResidualPolarMeasurement,
                         IWTestPolarMeasurement, IRedundancyPolarMeasurement, IAdjustmentValueTTest,
                         IRelativeErrorEllipse> {
 public:
  // The setter returns what Value::Put answers, so a refused VARIANT shows up as a failure of this
  // call.
  HRESULT put_ResidualHzAngle(VARIANT value) override { return residual_.hz.Put(value); }
  HRESULT get_ResidualHzAngle(VARIANT* value) override { return residual_.hz.Get(value); }
  HRESULT put_ResidualVAngle(VARIANT value) override { return residual_.v.Put(value); }
  HRESULT get_ResidualVAngle(VARIANT* value) override { return residual_.v.Get(value); }
  HRESULT put_ResidualSlopeDistance(VARIANT value) override { return residual_.slope.Put(value); }
  HRESULT get_ResidualSlopeDistance(VARIANT* value) override { return residual_.slope.Get(value); }
  HRESULT put_ResidualRodHeight(VARIANT value) override { return residual_.rodHeight.Put(value); }
  HRESULT get_ResidualRodHeight(VARIANT* value) override { return residual_.rodHeight.Get(value); }
  // Horizontal distance and height difference are derived from the readings, so they stand outside
  // OfSight and have neither a test nor a redundancy here.
  HRESULT put_ResidualHorizontalDist(VARIANT value) override { return horizontalDistance_.Put(value); }
  HRESULT get_ResidualHorizontalDist(VARIANT* value) override { return horizontalDistance_.Get(value); }
  HRESULT put_ResidualHeightDiff(VARIANT value) override { return heightDifference_.Put(value); }
  HRESULT get_ResidualHeightDiff(VARIANT* value) override { return heightDifference_.Get(value); }

  // The tests have the same four components as the residuals, so each test belongs to the residual
  // of the same reading.
  HRESULT put_WTestHzAngle(VARIANT value) override { return wTest_.hz.Put(value); }
  HRESULT get_WTestHzAngle(VARIANT* value) override { return wTest_.hz.Get(value); }
  HRESULT put_WTestVAngle(VARIANT value) override { return wTest_.v.Put(value); }
  HRESULT get_WTestVAngle(VARIANT* value) override { return wTest_.v.Get(value); }
  HRESULT put_WTestSlopeDistance(VARIANT value) override { return wTest_.slope.Put(value); }
  HRESULT get_WTestSlopeDistance(VARIANT* value) override { return wTest_.slope.Get(value); }
  HRESULT put_WTestRodHeight(VARIANT value) override { return wTest_.rodHeight.Put(value); }
  HRESULT get_WTestRodHeight(VARIANT* value) override { return wTest_.rodHeight.Get(value); }

  // Kept apart from the tests, so that either can be present without the other.
  HRESULT put_RedundancyHzAngle(VARIANT value) override { return redundancy_.hz.Put(value); }
  HRESULT get_RedundancyHzAngle(VARIANT* value) override { return redundancy_.hz.Get(value); }
  HRESULT put_RedundancyVAngle(VARIANT value) override { return redundancy_.v.Put(value); }
  HRESULT get_RedundancyVAngle(VARIANT* value) override { return redundancy_.v.Get(value); }
  HRESULT put_RedundancySlopeDistance(VARIANT value) override { return redundancy_.slope.Put(value); }
  HRESULT get_RedundancySlopeDistance(VARIANT* value) override { return redundancy_.slope.Get(value); }
  HRESULT put_RedundancyRodHeight(VARIANT value) override { return redundancy_.rodHeight.Put(value); }
  HRESULT get_RedundancyRodHeight(VARIANT* value) override { return redundancy_.rodHeight.Get(value); }

  // One value for the whole sight, not one for each reading.
  HRESULT put_TTestValue(VARIANT value) override { return tTest_.Put(value); }
  HRESULT get_TTestValue(VARIANT* value) override { return tTest_.Get(value); }

  // The axes are stored as given and not put in order here; whoever writes them has to tell major
  // from minor.
  HRESULT put_SemiMajorAxis(VARIANT value) override { return ellipse_.major.Put(value); }
  HRESULT get_SemiMajorAxis(VARIANT* value) override { return ellipse_.major.Get(value); }
  HRESULT put_SemiMinorAxis(VARIANT value) override { return ellipse_.minor.Put(value); }
  HRESULT get_SemiMinorAxis(VARIANT* value) override { return ellipse_.minor.Get(value); }
  HRESULT put_Orientation(VARIANT value) override { return ellipse_.orientation.Put(value); }
  HRESULT get_Orientation(VARIANT* value) override { return ellipse_.orientation.Get(value); }
  // A height deviation is no part of a plane ellipse, but it is stored along with the axes.
  HRESULT put_StdDevHeight(VARIANT value) override { return ellipse_.height.Put(value); }
  HRESULT get_StdDevHeight(VARIANT* value) override { return ellipse_.height.Get(value); }

 private:
  // One slot for each reading of a sight, the common shape of three kinds of result.
  struct OfSight {
    Value hz, v, slope, rodHeight;
  };
  struct Ellipse {
    Value major, minor, orientation, height;
  };
  // All three have the same type, so the compiler does not notice when an accessor names the wrong
  // one.
  OfSight residual_, wTest_, redundancy_;
  Value horizontalDistance_, heightDifference_, tTest_;
  Ellipse ellipse_;
};

// The counterpart for a coordinate, with residuals only. A point that has a result in plan but
// none in height leaves the height empty.
class SurveyCoordinateResults final
    : public com::Object<SurveyCoordinateResults, ISurveyCoordinateResults, IResidualSurveyCoordinate> {
 public:
  // No unit is kept here; the numbers are in those of the coordinate that the results hang on.
  HRESULT put_ResidualEasting(VARIANT value) override { return easting_.Put(value); }
  HRESULT get_ResidualEasting(VARIANT* value) override { return easting_.Get(value); }
  HRESULT put_ResidualNorthing(VARIANT value) override { return northing_.Put(value); }
  HRESULT get_ResidualNorthing(VARIANT* value) override { return northing_.Get(value); }
  HRESULT put_ResidualHeight(VARIANT value) override { return height_.Put(value); }
  HRESULT get_ResidualHeight(VARIANT* value) override { return height_.Get(value); }

 private:
  Value easting_, northing_, height_;
};

}  // namespace survey_engine
