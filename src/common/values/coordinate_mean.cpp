/*
 * Reads survey coordinates into plain numbers, brings them into another spatial reference, and
 * averages, compares or counts them. A mean runs ReadCoordinate, ProjectCoordinate if asked, and
 * WeightedMean::Add for each coordinate, then writes the result once with WriteCoordinate.
 * Positions and accuracies go separate ways: positions through ProjectPointCoordinates, while M0
 * and the cofactors are only scaled by ratios of units. Comparing and counting keep the raw
 * VARIANTs in a Position instead.
 */
#include "common/values/coordinate_mean.h"

#include <numbers>

#include "com/variant.h"
#include "common/values/positions.h"
#include "common/values/spatial_units.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "common/values/weighted_mean.h"
#include "idl/markwork.h"

namespace common {

namespace {

using Getter = HRESULT (IStdDevSurveyCoordinate::*)(VARIANT*);
using Setter = HRESULT (ISurveyCoordinate::*)(VARIANT);
// Row by row through the upper triangle of the matrix. kPutCofactor and
// CoordinateValues::cofactors use the same order, and ProjectAccuracy picks 2, 4 and 5 from it as
// Qxz, Qyz and Qzz.
constexpr Getter kGetCofactor[] = {&IStdDevSurveyCoordinate::get_Qxx, &IStdDevSurveyCoordinate::get_Qxy,
                                   &IStdDevSurveyCoordinate::get_Qxz, &IStdDevSurveyCoordinate::get_Qyy,
                                   &IStdDevSurveyCoordinate::get_Qyz, &IStdDevSurveyCoordinate::get_Qzz};
constexpr Setter kPutCofactor[] = {&ISurveyCoordinate::put_Qxx, &ISurveyCoordinate::put_Qxy,
                                   &ISurveyCoordinate::put_Qxz, &ISurveyCoordinate::put_Qyy,
                                   &ISurveyCoordinate::put_Qyz, &ISurveyCoordinate::put_Qzz};

// Holds the raw VARIANTs, so that missing values can still be told from numbers. ProjectTo
// overwrites them but leaves `reference` at the old one, so it may be called only once after Read.
struct Position {
  com::Ref<IHostSpatialReference> reference;
  com::Variant easting, northing, height;

  HRESULT Read(ISurveyCoordinate* coordinate) {
    RETURN_IF_FAILED(coordinate->get_SpatialReference(reference.Out()));
    RETURN_IF_FAILED(coordinate->get_Easting(easting.Out()));
    RETURN_IF_FAILED(coordinate->get_Northing(northing.Out()));
    return coordinate->get_Height(height.Out());
  }
  bool Complete() const { return !IsMissing(easting) && !IsMissing(northing); }
  HRESULT ProjectTo(IHostSpatialReference* target) {
    return ProjectPointCoordinates(reference, easting, northing, height, target, &easting, &northing,
                                   &height);
  }
};

HRESULT Read(const VARIANT& value, std::optional<double>* number) {
  number->reset();
  return IsMissing(value) ? S_OK : ToDouble(value, &number->emplace());
}

// Calls `visit` for each coordinate until one fails.
template <class Visit>
HRESULT ForEach(IEnumSurveyCoordinate* coordinates, Visit visit) {
  RETURN_IF_FAILED(coordinates->Reset());
  com::Ref<ISurveyCoordinate> coordinate;
  while (coordinates->Next(coordinate.Out()) == S_OK && coordinate) RETURN_IF_FAILED(visit(coordinate.get()));
  return S_OK;
}

// Two missing values are equal, since CompareValues gives 0 for them; values that can't be read as
// numbers are not.
bool Equal(const VARIANT& a, const VARIANT& b) {
  int order = 0;
  return SUCCEEDED(CompareValues(nullptr, a, nullptr, b, &order)) && order == 0;
}

}  // namespace

HRESULT ReadCoordinate(ISurveyCoordinate* coordinate, CoordinateValues* values) {
  com::Variant value;
  RETURN_IF_FAILED(coordinate->get_Easting(value.Out()));
  RETURN_IF_FAILED(Read(value, &values->easting));
  RETURN_IF_FAILED(coordinate->get_Northing(value.Out()));
  RETURN_IF_FAILED(Read(value, &values->northing));
  RETURN_IF_FAILED(coordinate->get_Height(value.Out()));
  RETURN_IF_FAILED(Read(value, &values->height));
  return ReadAccuracy(coordinate, values);
}

HRESULT ReadAccuracy(IStdDevSurveyCoordinate* coordinate, CoordinateValues* values) {
  com::Variant value;
  RETURN_IF_FAILED(coordinate->get_M0(value.Out()));
  // An unreadable M0 counts as missing, and the reset removes what Read had put in place. An
  // unreadable cofactor fails the whole call.
  if (FAILED(Read(value, &values->m0))) values->m0.reset();
  for (int i = 0; i < 6; ++i) {
    RETURN_IF_FAILED((coordinate->*kGetCofactor[i])(value.Out()));
    RETURN_IF_FAILED(Read(value, &values->cofactors[i]));
  }
  return S_OK;
}

bool IsGivenInMean(IUnknown* coordinate) {
  VARIANT_BOOL isIncluded = VARIANT_FALSE;
  const auto given = com::Query<IKVImportedCoordinate>(coordinate);
  return given && SUCCEEDED(given->get_IncludeInMean(&isIncluded)) && isIncluded;
}

double FullTurn(IHostSpatialReference* reference) {
  const bool isGeographic = static_cast<bool>(com::Query<IHostGeographicCoordinateSystem>(reference));
  // With degrees, a factor of pi/180 gives 360.
  return isGeographic ? 2 * std::numbers::pi / PlanarUnitFactor(reference) : 0;
}

double FullTurnOf(IUnknown* coordinate) {
  com::Ref<IHostSpatialReference> reference;
  const auto its = com::Query<ISurveyCoordinate>(coordinate);
  // 0 also stands for objects that are no coordinates and for references that can't be read.
  return its && SUCCEEDED(its->get_SpatialReference(reference.Out())) ? FullTurn(reference) : 0;
}

double AccuracyRatio(IHostSpatialReference* from, IHostSpatialReference* to) {
  const auto isGeographic = [](IHostSpatialReference* reference) {
    return static_cast<bool>(com::Query<IHostGeographicCoordinateSystem>(reference));
  };
  if (isGeographic(from) && isGeographic(to)) return 1;  // in whatever unit their angles are
  const auto metres = [&](IHostSpatialReference* reference) {
    return isGeographic(reference) ? 1 : PlanarUnitFactor(reference);
  };
  // A geographic side counts as metres, with factor 1. Where PlanarUnitRatio gives nothing, going
  // from feet (0.3048) to longitudes multiplies M0 by 0.3048 / 1.
  return PlanarUnitRatio(from, to).value_or(metres(from) / metres(to));
}

void ProjectAccuracy(IHostSpatialReference* from, IHostSpatialReference* to, CoordinateValues* values) {
  const double ratio = AccuracyRatio(from, to);
  if (values->m0) *values->m0 *= ratio;
  // Cofactors have no unit, but those of heights follow them where they change otherwise than M0.
  const double height = HeightUnitRatio(from, to).value_or(ratio) / ratio;
  // A height enters Qxz and Qyz once and Qzz twice. If M0 doubles while the unit of heights stays,
  // `height` is 0.5: Qzz falls to a quarter, M0² grows fourfold, and the variance M0² Qzz stays as
  // it was.
  for (const auto& [cofactor, factor] : {std::pair(2, height), {4, height}, {5, height * height}}) {
    if (auto& q = values->cofactors[cofactor]) *q *= factor;
  }
}

HRESULT ProjectCoordinate(IHostSpatialReference* from, IHostSpatialReference* to, CoordinateValues* values) {
  // Accuracies are scaled even where no position follows. After a failure further down they are
  // already changed, so `values` must be dropped then.
  ProjectAccuracy(from, to, values);
  const bool complete = values->easting && values->northing;
  // Half a position without a height isn't projected and keeps its old numbers.
  if (!complete && !values->height) return S_OK;
  com::Variant x = NumberOrNull(values->easting), y = NumberOrNull(values->northing),
               z = NumberOrNull(values->height);
  RETURN_IF_FAILED(ProjectPointCoordinates(from, x, y, z, to, &x, &y, &z));
  RETURN_IF_FAILED(Read(x, &values->easting));
  RETURN_IF_FAILED(Read(y, &values->northing));
  return Read(z, &values->height);
}

HRESULT WriteCoordinate(const CoordinateValues& values, const VARIANT& missing, ISurveyCoordinate* target) {
  HRESULT first = S_OK;
  auto write = [&](Setter setter, std::optional<double> value) {
    const HRESULT result = value ? (target->*setter)(com::Variant(*value)) : (target->*setter)(missing);
    // Replaces only successes, so the first failure stays. S_FALSE may be left over and becomes
    // S_OK at the end.
    if (SUCCEEDED(first)) first = result;
  };
  write(&ISurveyCoordinate::put_Easting, values.easting);
  write(&ISurveyCoordinate::put_Northing, values.northing);
  write(&ISurveyCoordinate::put_Height, values.height);
  write(&ISurveyCoordinate::put_M0, values.m0);
  for (int i = 0; i < 6; ++i) write(kPutCofactor[i], values.cofactors[i]);
  return FAILED(first) ? first : S_OK;
}

HRESULT CompareSurveyCoordinates(ISurveyCoordinate* a, ISurveyCoordinate* b, bool* equal) {
  *equal = false;
  Position first, second;
  RETURN_IF_FAILED(first.Read(a));
  RETURN_IF_FAILED(second.Read(b));
  // Only `a` is projected. Nothing is rounded afterwards, so a difference in the last digit
  // already makes the two unequal.
  RETURN_IF_FAILED(first.ProjectTo(second.reference));
  if (!Equal(first.northing, second.northing) || !Equal(first.easting, second.easting) ||
      !Equal(first.height, second.height)) {
    return S_OK;
  }
  int order = 0;
  IStdDevSurveyCoordinate *const accuracyA = a, *const accuracyB = b;
  RETURN_IF_FAILED(CompareCoordinateM0(a, b, &order));
  // Cofactors are compared without units; the first difference, also one found in M0, ends the
  // loop.
  for (int i = 0; i < 6 && order == 0; ++i) {
    com::Variant cofactorA, cofactorB;
    RETURN_IF_FAILED((accuracyA->*kGetCofactor[i])(&cofactorA));
    RETURN_IF_FAILED((accuracyB->*kGetCofactor[i])(&cofactorB));
    RETURN_IF_FAILED(CompareValues(nullptr, cofactorA, nullptr, cofactorB, &order));
  }
  *equal = order == 0;
  return S_OK;
}

HRESULT CompareCoordinateM0(ISurveyCoordinate* a, ISurveyCoordinate* b, int* result) {
  com::Variant m0A, m0B;
  com::Ref<IHostSpatialReference> referenceA, referenceB;
  com::Ref<IUnitbase> unitA, unitB;
  RETURN_IF_FAILED(a->get_M0(&m0A));
  RETURN_IF_FAILED(b->get_M0(&m0B));
  RETURN_IF_FAILED(a->get_SpatialReference(referenceA.Out()));
  RETURN_IF_FAILED(b->get_SpatialReference(referenceB.Out()));
  // In one and the same reference both units stay empty, and CompareValues takes the numbers as
  // they are.
  if (!com::SameObject(referenceA, referenceB)) {
    RETURN_IF_FAILED(CreateUnitOfMeasureReference(referenceA, false, &unitA));
    RETURN_IF_FAILED(CreateUnitOfMeasureReference(referenceB, false, &unitB));
  }
  return CompareValues(unitA, m0A, unitB, m0B, result);
}

HRESULT WeightedMeanCoordinate(IEnumSurveyCoordinate* coordinates, ISurveyCoordinate* target, bool project) {
  com::Ref<IHostSpatialReference> reference;
  if (project) RETURN_IF_FAILED(target->get_SpatialReference(reference.Out()));
  WeightedMean mean(FullTurn(reference));
  bool any = false;
  RETURN_IF_FAILED(ForEach(coordinates, [&](ISurveyCoordinate* coordinate) -> HRESULT {
    com::Ref<IHostSpatialReference> own;
    CoordinateValues values;
    RETURN_IF_FAILED(ReadCoordinate(coordinate, &values));
    if (project) {
      RETURN_IF_FAILED(coordinate->get_SpatialReference(own.Out()));
      RETURN_IF_FAILED(ProjectCoordinate(own, reference, &values));
    }
    mean.Add(values);
    any = true;
    return S_OK;
  }));
  // Written only after the loop, so a coordinate that fails leaves the target untouched.
  return WriteCoordinate(mean.Result(), any ? com::Variant::Null() : com::Variant(), target);
}

HRESULT CountProjectableCoordinates(IEnumSurveyCoordinate* coordinates, ISurveyCoordinate* target,
                                    int32_t* count) {
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(target->get_SpatialReference(reference.Out()));
  int32_t projectable = 0;
  RETURN_IF_FAILED(ForEach(coordinates, [&](ISurveyCoordinate* coordinate) -> HRESULT {
    Position position;
    RETURN_IF_FAILED(position.Read(coordinate));
    // Incomplete positions are skipped and don't fail the count. The projected numbers are thrown
    // away: only success matters.
    if (!position.Complete()) return S_OK;
    RETURN_IF_FAILED(position.ProjectTo(reference));
    ++projectable;
    return S_OK;
  }));
  *count = projectable;
  return S_OK;
}

}  // namespace common
