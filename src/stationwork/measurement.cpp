/*
 * Reads and writes one measurement row: its two related points, its coded fields, the values it
 * takes over from other objects, and its line on the map. Points are related objects and are
 * handled under com::Guard; plain fields go through Put and Get. Numbers from another object pass
 * through Take, which hands them on together with their unit. The Assign methods stop at the first
 * number that fails, but treat angle types, date and switches as optional.
 */
#include "stationwork/measurement.h"

#include "common/objects/database_failure.h"
#include "common/packages/polar_fields.h"

namespace stationwork {

using Units = IPolarMeasurementUnitDef;

// A role without a point gives E_FAIL and a null pointer, not S_OK with null. CreateGeometry
// builds on that.
HRESULT Measurement::get_Point(voskSurveyTacmoMeasurementRoleType Role, ISurveyPoint** Point) {
  if (!Point) return E_POINTER;
  *Point = nullptr;
  return com::Guard([&] {
    const auto point = ReadPart(Unknown(), voskSurveySOSurveyPoint, Role).As<ISurveyPoint>();
    return point ? point.CopyTo(Point) : E_FAIL;
  });
}

// A missing point can be filled in even while a computation uses the measurement, but an existing
// one cannot be exchanged then. Null is refused, so a point cannot be cleared this way.
HRESULT Measurement::put_Point(voskSurveyTacmoMeasurementRoleType Role, ISurveyPoint* Point) {
  if (!Point) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const auto current = ReadPart(Unknown(), voskSurveySOSurveyPoint, Role);
    // Others may have deleted its point; then nothing is removed.
    if (current && IsUsedByComputation(row_)) return E_Tacmo_PARTNOTREMOVABLE;
    const HRESULT changed = common::SetRelatedObject(Unknown(), current, Point, Role);
    // Only S_OK goes on to PutAgain. Another success code, such as S_FALSE for nothing changed, is
    // returned as it is.
    return changed == S_OK ? PutAgain(row_, kDate) : changed;
  });
}

// Takes only VT_I2 as a code, the type the setters write; Null or another type gives 0. When the
// read itself fails, *code stays untouched.
template <class Code>
HRESULT Measurement::GetCode(int32_t field, Code* code) {
  if (!code) return E_POINTER;
  com::Variant value;
  RETURN_IF_FAILED(Get(field, &value));
  *code = static_cast<Code>(value.vt == VT_I2 ? value.iVal : 0);
  return S_OK;
}

// The range check lets through whatever lies between the two ends of the enum. The cast to int16_t
// matters: GetCode would read a wider integer back as 0.
HRESULT Measurement::put_HzAngleType(voskSurveyHzAngleType HzAngleType) {
  if (HzAngleType < voskSurveyHzAngleUnknown || HzAngleType > voskSurveyHzAngleCounterClockwise) {
    return E_INVALIDARG;
  }
  return Put(voskSurveyTacmoMeasurementHzAngleType, com::Variant(static_cast<int16_t>(HzAngleType)));
}

HRESULT Measurement::get_HzAngleType(voskSurveyHzAngleType* AngleType) {
  return GetCode(voskSurveyTacmoMeasurementHzAngleType, AngleType);
}

HRESULT Measurement::put_VAngleType(voskSurveyVAngleType VAngleType) {
  if (VAngleType < voskSurveyVAngleUnknown || VAngleType > voskSurveyVAngleHorizon) return E_INVALIDARG;
  return Put(voskSurveyTacmoMeasurementVAngleType, com::Variant(static_cast<int16_t>(VAngleType)));
}

HRESULT Measurement::get_VAngleType(voskSurveyVAngleType* AngleType) {
  return GetCode(voskSurveyTacmoMeasurementVAngleType, AngleType);
}

// The members to call come in as pointers, so a table can drive this. A source without the unit
// interface leaves the unit empty, and PutInFieldUnit gets the value with a null unit.
template <class Source>
HRESULT Measurement::Take(int32_t field, Source* source, HRESULT (Source::*get)(VARIANT*),
                          HRESULT (Units::*unit)(IUnitbase**)) {
  com::Variant value;
  com::Ref<IUnitbase> from;
  RETURN_IF_FAILED((source->*get)(&value));
  if (const auto units = com::Query<Units>(source)) RETURN_IF_FAILED((units.get()->*unit)(from.Out()));
  return PutInFieldUnit(row_, field, from, value);
}

HRESULT Measurement::Assign(IPolarMeasurement* Measurement) {
  if (!Measurement) return E_INVALIDARG;
  // Nothing is undone when a reading fails: the fields taken before it stay set in the row.
  for (const auto& [field, get, unit] : common::kPolarReadings)
    RETURN_IF_FAILED(Take(field, Measurement, get, unit));
  // Starting from unknown gives a getter that fails without writing the same outcome as a source
  // that does not know: clockwise and zenith.
  voskSurveyHzAngleType hzType = voskSurveyHzAngleUnknown;
  voskSurveyVAngleType verticalType = voskSurveyVAngleUnknown;
  com::Variant date;
  Measurement->get_HzAngleType(&hzType);
  Measurement->get_VAngleType(&verticalType);
  put_HzAngleType(hzType == voskSurveyHzAngleUnknown ? voskSurveyHzAngleClockwise : hzType);
  put_VAngleType(verticalType == voskSurveyVAngleUnknown ? voskSurveyVAngleZenith : verticalType);
  if (SUCCEEDED(Measurement->get_Date(&date))) put_Date(date);
  return S_OK;
}

// One body for two interfaces: kPolarOffsets is a table per interface, so its getters fit the type
// of the source.
template <class Offsets>
HRESULT Measurement::AssignOffsets(Offsets* source) {
  if (!source) return E_INVALIDARG;
  for (const auto& [field, get, unit] : common::kPolarOffsets<Offsets>)
    RETURN_IF_FAILED(Take(field, source, get, unit));
  return S_OK;
}

HRESULT Measurement::Assign(ITacmoCorrectionValues* Source) {
  using From = ITacmoCorrectionValues;
  if (!Source) return E_INVALIDARG;
  // Both inclinations are taken in the source's unit for horizontal angles, the reflector constant
  // in its unit for slope distances.
  RETURN_IF_FAILED(Take(voskSurveyTacmoMeasurementInclinationCross, Source, &From::get_InclinationCross,
                        &Units::get_HzAngleUnit));
  RETURN_IF_FAILED(Take(voskSurveyTacmoMeasurementInclinationLength, Source, &From::get_InclinationLength,
                        &Units::get_HzAngleUnit));
  RETURN_IF_FAILED(Take(voskSurveyTacmoMeasurementReflectorConstant, Source, &From::get_ReflectorConstant,
                        &Units::get_SlopeDistanceUnit));
  VARIANT_BOOL isOn = VARIANT_FALSE;
  // Each switch is put only after its own getter succeeded, so the value left in isOn by the first
  // never reaches the second.
  if (SUCCEEDED(Source->get_CompensatorOn(&isOn))) put_CompensatorOn(isOn);
  if (SUCCEEDED(Source->get_AngleCorrectionOn(&isOn))) put_AngleCorrectionOn(isOn);
  return S_OK;
}

HRESULT Measurement::CreateGeometry(IHostSpatialReference* GraphicsSpatialReference,
                                    IHostGeometry** NewGeometry, voskSurveyCreateGeometryType* CreationType) {
  if (!NewGeometry || !CreationType) return E_POINTER;
  *NewGeometry = nullptr;
  *CreationType = voskSurveyCreateGeometryEmpty;
  com::Ref<IHostPointCollection> line;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPolyline, &line));
  const auto shape = line.As<IHostGeometry>();
  // The line gets the same spatial reference that each point is projected to, so its coordinates
  // and its reference agree.
  RETURN_IF_FAILED(shape->put_SpatialReference(GraphicsSpatialReference));
  for (const auto role :
       {voskSurveyTacmoMeasurementRoleOriginPoint, voskSurveyTacmoMeasurementRoleDestinationPoint}) {
    com::Ref<IHostGeometry> copy;
    com::Ref<ISurveyPoint> point;
    // Only a failure that may pass later is handed on. Any other leaves the point empty and ends
    // at the next test, with S_OK and no line.
    if (const HRESULT read = get_Point(role, point.Out()); common::MayBeReadLater(read)) return read;
    const auto graphics = point.As<IGraphicsObject>();
    if (!graphics) return S_OK;
    // Project changes the geometry it is called on, so it has to work on a copy and not on the
    // point's own place.
    RETURN_IF_FAILED(graphics->get_GeometryCopy(copy.Out()));
    const auto place = copy.As<IHostPoint>();
    if (!place) return S_OK;
    RETURN_IF_FAILED(place->Project(GraphicsSpatialReference));
    RETURN_IF_FAILED(line->AddPoint(place));
  }
  *CreationType = voskSurveyCreateGeometryCreateNew;
  return shape.CopyTo(NewGeometry);
}

}  // namespace stationwork
