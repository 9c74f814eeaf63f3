// Values as a report shows them: converted into the user's units and written in the user's formats.
#pragma once

#include <optional>

#include "common/values/unit_converter.h"

struct IHostSpatialReference;

namespace reports {

// The units of coordinates in a spatial reference.
struct CoordinateUnits {
  int32_t kind = voskSurveyUOMPCSCoordinate;
  com::Ref<IUnitbase> planar, height;
};
CoordinateUnits UnitsOf(IHostSpatialReference* reference);

class Values {
 public:
  HRESULT Init(ISurveyEditor* editor);

  // `kind` is a voskSurveyUOMType; below 0, and where nothing can be converted, the value's plain text. An
  // empty value becomes an empty text, null stays null.
  com::Variant Text(IUnitbase* unit, int32_t kind, const VARIANT& value);
  com::Variant Length(const VARIANT& metres) { return Text(length_.get(), voskSurveyUOMLength, metres); }
  com::Variant Angle(const VARIANT& radians) { return Text(angle_.get(), voskSurveyUOMAngle, radians); }
  com::Variant Direction(const VARIANT& radians) {
    return Text(direction_.get(), voskSurveyUOMDirection, radians);
  }
  com::Variant Planar(const CoordinateUnits& units, const VARIANT& value) {
    return Text(units.planar.get(), units.kind, value);
  }
  com::Variant Height(const CoordinateUnits& units, const VARIANT& value) {
    return Text(units.height.get(), voskSurveyUOMHeight, value);
  }

  // How exact something is, with the decimals that it needs.
  com::Variant Deviation(IUnitbase* unit, int32_t kind, const VARIANT& value);
  com::Variant Deviation(const VARIANT& metres, int32_t kind = voskSurveyUOMLength) {
    return Deviation(length_.get(), kind, metres);
  }
  com::Variant PlanarDeviation(const CoordinateUnits& units, const VARIANT& value) {
    return Deviation(units.planar.get(), units.kind, value);
  }
  com::Variant HeightDeviation(const CoordinateUnits& units, const VARIANT& value) {
    return Deviation(units.height.get(), voskSurveyUOMHeight, value);
  }

  // Differences of coordinates, in metres.
  com::Variant PlanarDistance(const CoordinateUnits& units, const VARIANT& metres) {
    const bool projected = units.kind == voskSurveyUOMPCSCoordinate;  // else positions are angles
    return Text(length_.get(), projected ? voskSurveyUOMPCSCoordinate : voskSurveyUOMLength, metres);
  }
  com::Variant HeightDifference(const VARIANT& metres) {
    return Text(length_.get(), voskSurveyUOMHeight, metres);
  }

  // In metres or radians; none for what is missing or can't be converted.
  std::optional<double> InSI(IUnitbase* unit, int32_t kind, const VARIANT& value);

 private:
  common::UnitConverter converter_;
  com::Ref<IUnitbase> length_, angle_, direction_;
};

// With that many decimals and the user's decimal sign. Not a number: `otherwise`.
com::Variant Decimals(const VARIANT& value, int decimals, const VARIANT& otherwise = VARIANT());

com::Variant ToVariant(std::optional<double> number);      // none: VT_EMPTY
bool Exceeds(const VARIANT& value, const VARIANT& limit);  // false unless both are numbers
double FullCircle(double radians);                         // into [0, 2 pi)

}  // namespace reports
