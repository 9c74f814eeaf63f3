/*
 * Decides which positions of a file are places and brings their lengths to one unit. The
 * constructor settles whether the grid is local, whether the reference is angular and, for a known
 * planar one, the metres per unit; failing that, the first length with a unit settles them during
 * conversion. Attach therefore belongs after the conversions. Convert and ConvertMeasured differ
 * in when zeros are dropped, and pass what remains through ToUnit. Dropped points are logged once
 * per name, and such a warning turns complete() false.
 */
#include "common/field_files/coordinate_units.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "common/identifiers.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace common {

namespace {

// Whether the position is nothing but the sight: then it was made from 0, 0.
bool IsSeenFromOrigin(const FilePosition& position, const SightValues& sight) {
  constexpr double kRadiansPerGon = std::numbers::pi / 200;
  if (!position[0] || !position[1] || !sight.direction || !sight.slopeDistance) return false;
  // Without a zenith angle, 100 gon makes the sine 1, so the slope distance counts as horizontal.
  // A distance of 50 at direction 50 gon gives 35.36 for both easting and northing, with a
  // tolerance of 0.07.
  const double distance = *sight.slopeDistance * std::sin(sight.zenith.value_or(100) * kRadiansPerGon);
  const double direction = *sight.direction * kRadiansPerGon;
  const double rounding = 0.02 + 1e-3 * std::fabs(distance);  // in metres; instruments apply a scale
  // Below the tolerance, any position close to 0, 0 would match.
  if (std::fabs(distance) < rounding) return false;
  const auto isNear = [&](const FileLength& length, double metres) {
    // A length without a unit is compared as metres.
    return std::fabs(length.value * (length.metres > 0 ? length.metres : 1) - metres) < rounding;
  };
  return isNear(*position[0], distance * std::sin(direction)) &&
         isNear(*position[1], distance * std::cos(direction));
}

}  // namespace

bool IsLocalGrid(ISurveyImportSettings* settings, ISurvey* survey) {
  com::Ref<IHostSpatialReference> reference;
  settings->get_SpatialReference(reference.Out());
  // The survey's reference counts only when the settings have none.
  return !IsKnownReference(reference ? reference : ReferenceOf(survey));
}

bool DropZeros(FilePosition* position) {
  const auto isZero = [](const std::optional<FileLength>& length) { return length && length->value == 0; };
  // Both must be exactly 0: 0, 5, 0 stays whole, 0, 0, 12.5 keeps its height, and 0, 0, 0 loses
  // all three. A missing part is not a zero.
  if (!isZero((*position)[0]) || !isZero((*position)[1])) return false;
  for (std::optional<FileLength>& part : *position) {
    if (isZero(part)) part.reset();
  }
  return true;
}

CoordinateUnits::CoordinateUnits(ISurveyImportSettings* settings, ISurvey* survey, const FieldFileLog& log)
    : log_(log), localGrid_(IsLocalGrid(settings, survey)) {
  com::Ref<IHostSpatialReference> reference;
  settings->get_SpatialReference(reference.Out());
  angular_ = static_cast<bool>(reference.As<IHostGeographicCoordinateSystem>());
  if (!angular_ && IsKnownReference(reference)) metres_ = PlanarUnitFactor(reference);
}

double CoordinateUnits::Ratio(double metres) {
  // 0 metres means that the length names no unit; its value passes unchanged and doesn't settle
  // metres_.
  if (angular_ || metres == 0) return 1;
  // The first length with a unit decides for those after it. If it was in metres, a later 100 with
  // 0.3048 metres per unit becomes 30.48.
  if (!metres_) metres_ = metres;
  return metres / *metres_;
}

Position CoordinateUnits::ToUnit(const FilePosition& position) {
  const auto part = [&](const std::optional<FileLength>& length) -> std::optional<double> {
    if (!length) return {};
    return length->value * Ratio(length->metres);
  };
  return {part(position[0]), part(position[1]), part(position[2])};
}

Position CoordinateUnits::WithoutZeros(std::u16string_view name, FilePosition position,
                                       voskSurveyLogFileMessageType type) {
  // DropZeros has to stand first: it must clean the position on each call, while the name only
  // limits the message to one per point.
  if (DropZeros(&position) && unplaced_.emplace(name).second) {
    log_.Write(
        u"Point \"" + std::u16string(name) + u"\": Easting and northing are 0, which counts as no place.",
        type);
    complete_ &= type != voskSurveyLFMWarning;
  }
  return ToUnit(position);
}

Position CoordinateUnits::Convert(std::u16string_view name, const FilePosition& position) {
  return localGrid_ ? ToUnit(position) : WithoutZeros(name, position, voskSurveyLFMWarning);
}

Position CoordinateUnits::ConvertMeasured(std::u16string_view name, const FilePosition& position,
                                          const SightValues& sight) {
  // Needs an angle, so the default, empty sight doesn't count as one without distance.
  const bool hasNoDistance = (sight.direction || sight.zenith) && sight.slopeDistance.value_or(0) == 0;
  if (localGrid_ && !hasNoDistance) return ToUnit(position);
  // Neither case is worth a warning, so complete() is left alone.
  if (hasNoDistance || !IsSeenFromOrigin(position, sight))
    return WithoutZeros(name, position, voskSurveyLFMInformation);
  // Said once per object, with the first such point as the example.
  if (!std::exchange(toldOfTargets_, true)) {
    log_.Information(
        u"Coordinates that the instrument has computed from 0, 0 count as no place, such as those of \"" +
        std::u16string(name) + u"\". Their points get theirs when the station is computed.");
  }
  return {};
}

HRESULT CoordinateUnits::Attach(IDXDataObjectSet* coordinates) const {
  const auto schema = com::Query<ISchema>(coordinates);
  com::Ref<IUnitbase> unit;
  if (!schema) return E_UNEXPECTED;
  // Unset for angular references, and when no length so far had a unit: there is nothing to attach
  // then.
  if (!metres_) return S_OK;
  // Height gets the same unit as the plane, because Ratio has scaled all three parts by the same
  // factor.
  RETURN_IF_FAILED(CreateUnit(u"", false, *metres_, &unit));
  for (const auto& [name, category] :
       {std::pair(u"Easting", UOMCategory_PCSCoordinate), std::pair(u"Northing", UOMCategory_PCSCoordinate),
        std::pair(u"Height", UOMCategory_Height)}) {
    int32_t field = -1;
    com::Ref<IHostIdentifier> kind;
    RETURN_IF_FAILED(schema->FindField(com::String(name).get(), &field));
    RETURN_IF_FAILED(CreateUID(category, &kind));
    RETURN_IF_FAILED(schema->SetUnitbase(field, unit, kind));
  }
  return S_OK;
}

}  // namespace common
