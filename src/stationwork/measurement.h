/*
 * Presents one measurement row through several COM interfaces, so that the same object serves as a
 * polar measurement, as its offsets, corrections and units, and as a graphic. The field accessors
 * keep no copy of a value: they go to the row by field index, through Put and Get. Angle types and
 * switches are stored as short codes and come back through GetCode. The Assign overloads take
 * values over from another object through Take, which also asks for their unit.
 */
#pragma once

#include "stationwork/station_object.h"

namespace stationwork {

// One sight of a total station, from the point it stood on to a target.
class Measurement final
    : public StationObject<Measurement, ISimpleMeasurement, ITacmoMeasurement, ITacmoCorrectionValues,
                           ITacmoMeasurementOffset, IPolarMeasurement, IPolarMeasurementOffsets,
                           IPolarMeasurementUnitDef, IGraphicsObjectEvents> {
 public:
  // Also the field that put_Point puts again after it has changed a point.
  static constexpr int32_t kDate = voskSurveyTacmoMeasurementDate;
  static constexpr int32_t kComment = voskSurveyTacmoMeasurementComment;
  static constexpr CLSID kEngine = CLSID_PolarMeasurement;
  static constexpr GUID kAccuracy = IStdDevPolarMeasurement::iid;

  HRESULT get_Point(voskSurveyTacmoMeasurementRoleType Role, ISurveyPoint** Point) override;
  HRESULT put_Point(voskSurveyTacmoMeasurementRoleType Role, ISurveyPoint* Point) override;

  // The plain setters convert nothing: the number has to be in the field's unit already, which
  // get_HzAngleUnit tells for this one. Values in another unit come in through Assign.
  HRESULT put_HzAngle(VARIANT value) override { return Put(voskSurveyTacmoMeasurementHzAngle, value); }
  HRESULT get_HzAngle(VARIANT* value) override { return Get(voskSurveyTacmoMeasurementHzAngle, value); }
  HRESULT put_VAngle(VARIANT value) override { return Put(voskSurveyTacmoMeasurementVAngle, value); }
  HRESULT get_VAngle(VARIANT* value) override { return Get(voskSurveyTacmoMeasurementVAngle, value); }
  HRESULT put_SlopeDistance(VARIANT value) override {
    return Put(voskSurveyTacmoMeasurementSlopeDistance, value);
  }
  HRESULT get_SlopeDistance(VARIANT* value) override {
    return Get(voskSurveyTacmoMeasurementSlopeDistance, value);
  }
  HRESULT put_RodHeight(VARIANT value) override { return Put(voskSurveyTacmoMeasurementRodHeight, value); }
  HRESULT get_RodHeight(VARIANT* value) override { return Get(voskSurveyTacmoMeasurementRodHeight, value); }
  // Unlike the plain readings, the angle types are checked against the range of their enum before
  // they reach the row.
  HRESULT put_HzAngleType(voskSurveyHzAngleType HzAngleType) override;
  HRESULT get_HzAngleType(voskSurveyHzAngleType* AngleType) override;
  HRESULT put_VAngleType(voskSurveyVAngleType VAngleType) override;
  HRESULT get_VAngleType(voskSurveyVAngleType* AngleType) override;
  HRESULT put_Date(VARIANT Date) override { return Put(kDate, Date); }
  HRESULT get_Date(VARIANT* Date) override { return Get(kDate, Date); }
  // The overloads of Assign differ only in the interface of the source, so the static type of the
  // argument decides which group of fields is taken over: the readings here, offsets or
  // corrections further down.
  HRESULT Assign(IPolarMeasurement* Measurement) override;

  HRESULT put_OffsetUp(VARIANT value) override { return Put(voskSurveyTacmoMeasurementOffsetUp, value); }
  HRESULT get_OffsetUp(VARIANT* value) override { return Get(voskSurveyTacmoMeasurementOffsetUp, value); }
  HRESULT put_OffsetRight(VARIANT value) override {
    return Put(voskSurveyTacmoMeasurementOffsetRight, value);
  }
  HRESULT get_OffsetRight(VARIANT* value) override {
    return Get(voskSurveyTacmoMeasurementOffsetRight, value);
  }
  HRESULT put_OffsetAlong(VARIANT value) override {
    return Put(voskSurveyTacmoMeasurementOffsetAlong, value);
  }
  HRESULT get_OffsetAlong(VARIANT* value) override {
    return Get(voskSurveyTacmoMeasurementOffsetAlong, value);
  }
  HRESULT Assign(IPolarMeasurementOffsets* Source) override { return AssignOffsets(Source); }
  HRESULT Assign(ITacmoMeasurementOffset* Source) override { return AssignOffsets(Source); }

  // The unit getters below cover angles, slope distance and rod height. For the inclinations and
  // the reflector constant there is none, so a caller of these accessors has to know the field's
  // unit from elsewhere.
  HRESULT put_InclinationCross(VARIANT value) override {
    return Put(voskSurveyTacmoMeasurementInclinationCross, value);
  }
  HRESULT get_InclinationCross(VARIANT* value) override {
    return Get(voskSurveyTacmoMeasurementInclinationCross, value);
  }
  HRESULT put_InclinationLength(VARIANT value) override {
    return Put(voskSurveyTacmoMeasurementInclinationLength, value);
  }
  HRESULT get_InclinationLength(VARIANT* value) override {
    return Get(voskSurveyTacmoMeasurementInclinationLength, value);
  }
  HRESULT put_ReflectorConstant(VARIANT value) override {
    return Put(voskSurveyTacmoMeasurementReflectorConstant, value);
  }
  HRESULT get_ReflectorConstant(VARIANT* value) override {
    return Get(voskSurveyTacmoMeasurementReflectorConstant, value);
  }
  // VARIANT_TRUE is -1, so the field holds -1 for on and 0 for off, and GetCode returns the number
  // as stored. The braces make the compiler refuse a conversion that could lose bits.
  HRESULT put_CompensatorOn(VARIANT_BOOL value) override {
    return Put(voskSurveyTacmoMeasurementCompensatorOn, com::Variant(int16_t{value}));
  }
  // A field that holds Null reads as VARIANT_FALSE, since GetCode gives 0 for it. Off and not set
  // therefore look alike here; only the raw field value tells them apart.
  HRESULT get_CompensatorOn(VARIANT_BOOL* value) override {
    return GetCode(voskSurveyTacmoMeasurementCompensatorOn, value);
  }
  HRESULT put_AngleCorrectionOn(VARIANT_BOOL value) override {
    return Put(voskSurveyTacmoMeasurementAngleCorrectionOn, com::Variant(int16_t{value}));
  }
  HRESULT get_AngleCorrectionOn(VARIANT_BOOL* value) override {
    return GetCode(voskSurveyTacmoMeasurementAngleCorrectionOn, value);
  }
  HRESULT Assign(ITacmoCorrectionValues* Source) override;

  // The unit belongs to the field, not to the single value. Each unit getter must use the same
  // field index as the put and get of its reading, or callers would interpret the number in a
  // wrong unit.
  HRESULT get_HzAngleUnit(IUnitbase** Unitbase) override {
    return GetFieldUnit(row_, voskSurveyTacmoMeasurementHzAngle, Unitbase);
  }
  HRESULT get_VAngleUnit(IUnitbase** Unitbase) override {
    return GetFieldUnit(row_, voskSurveyTacmoMeasurementVAngle, Unitbase);
  }
  HRESULT get_SlopeDistanceUnit(IUnitbase** Unitbase) override {
    return GetFieldUnit(row_, voskSurveyTacmoMeasurementSlopeDistance, Unitbase);
  }
  HRESULT get_RodHeightUnit(IUnitbase** Unitbase) override {
    return GetFieldUnit(row_, voskSurveyTacmoMeasurementRodHeight, Unitbase);
  }

  // The line from the station to the target; none while one of them has no place.
  HRESULT CreateGeometry(IHostSpatialReference* GraphicsSpatialReference, IHostGeometry** NewGeometry,
                         voskSurveyCreateGeometryType* CreationType) override;

 private:
  // Sets the value in the row and no more: no accessor here calls Store, so that is left to the
  // caller.
  HRESULT Put(int32_t field, const VARIANT& value) { return row_->put_Value(field, value); }
  HRESULT Get(int32_t field, VARIANT* value) { return row_->get_Value(field, value); }
  // Code is deduced from the out pointer, which lets the angle enums and VARIANT_BOOL share one
  // reader.
  template <class Code>
  HRESULT GetCode(int32_t field, Code* code);  // 0 for anything else than a code

  // Takes a property of another object over, from a unit of that object.
  template <class Source>
  HRESULT Take(int32_t field, Source* source, HRESULT (Source::*get)(VARIANT*),
               HRESULT (IPolarMeasurementUnitDef::*unit)(IUnitbase**));
  // The bodies of these member templates are in measurement.cpp, so other files that include this
  // header can only link to instantiations made there. A use with a new type has to be
  // instantiated in that file.
  template <class Offsets>
  HRESULT AssignOffsets(Offsets* source);
};

}  // namespace stationwork
