// Data objects of one kind: the properties of the survey objects that they become, each a field of the
// exchange core's object, which is a part of them.
#pragma once

#include "com/variant.h"
#include "common/packages/package_object.h"
#include "exchange_merger/sets/set_fields.h"
#include "idl/markwork.h"

struct IHostGeometry;

namespace common {
// Names the class of the exchange core's object that stands behind this interface. It has to be
// declared before a template that uses it for `IDXDataObject` is instantiated, hence its place
// before `TypedObject`.
template <>
inline constexpr CLSID kPartOf<IDXDataObject> = CLSID_DXDataObject;
}

namespace exchange {

// The object must be in a set, as the unit comes from the set's schema.
HRESULT GetFieldUnit(IDXDataObject* object, int32_t field, IUnitbase** unit);
// Converted from `unit` to the field's; null: it is in that already.
HRESULT PutInFieldUnit(IDXDataObject* object, int32_t field, IUnitbase* unit, const VARIANT& value);

// Turns properties into field accesses: the derived classes only say which field number belongs to
// which property. `row_` is the core's object, so a value put by a property is the same that
// others read by `get_Value`.
template <class Self, class... Own>
class TypedObject : public common::PackageExtra<Self, IDXDataObject, Own...> {
 protected:
  // Stores the value as it comes. Whoever has it in another unit than the field's uses
  // `PutInFieldUnit` instead.
  HRESULT Put(int32_t field, const VARIANT& value) { return this->row_->put_Value(field, value); }
  HRESULT Get(int32_t field, VARIANT* value) { return this->row_->get_Value(field, value); }
  HRESULT PutText(int32_t field, BSTR text) { return Put(field, com::Variant(com::View(text))); }
  // The variant goes at the end of the call, so the caller gets a copy of its text.
  HRESULT GetText(int32_t field, BSTR* text) {
    if (!text) return E_POINTER;
    com::Variant value;
    RETURN_IF_FAILED(Get(field, value.Out()));
    return com::CopyText(value.Text(), text);
  }
  // Reads a code as the enumeration that the caller's pointer has. A value of another type than
  // `VT_I2`, such as that of a field never filled, reads as 0. If the field can't be read, `*code`
  // is not written.
  template <class Code>
  HRESULT GetCode(int32_t field, Code* code) {
    if (!code) return E_POINTER;
    com::Variant value;
    RETURN_IF_FAILED(Get(field, value.Out()));
    *code = static_cast<Code>(value.vt == VT_I2 ? value.iVal : 0);
    return S_OK;
  }
  HRESULT GetUnit(int32_t field, IUnitbase** unit) { return GetFieldUnit(this->row_, field, unit); }
};

// A position with its accuracy. `Self` tells the field of the easting, after which northing and height
// follow, that of M0, after which the cofactors follow, and that of the date.
template <class Self, class Position, class... Own>
class PlacedObject : public TypedObject<Self, Position, Own...> {
 public:
  // The accuracy is kept as M0 and cofactors only. There are no fields for standard deviations, so
  // these four refuse instead of losing a value silently.
  HRESULT put_StdDevPosition(VARIANT) override { return E_NOTIMPL; }
  HRESULT get_StdDevPosition(VARIANT*) override { return E_NOTIMPL; }
  HRESULT put_StdDevHeight(VARIANT) override { return E_NOTIMPL; }
  HRESULT get_StdDevHeight(VARIANT*) override { return E_NOTIMPL; }
  // The base of the seven accuracy fields; the others are counted from here. With `kM0` 4 for
  // points, Qyy is field 8, and with 3 for coordinates it is field 7.
  HRESULT put_M0(VARIANT M0) override { return this->Put(Self::kM0, M0); }
  HRESULT get_M0(VARIANT* M0) override { return this->Get(Self::kM0, M0); }
  // The cofactor matrix is symmetric, so its upper triangle suffices. It is stored by rows: xx,
  // xy, xz, yy, yz, zz at 1 to 6 after M0.
  HRESULT put_Qxx(VARIANT Qxx) override { return this->Put(Self::kM0 + 1, Qxx); }
  HRESULT get_Qxx(VARIANT* Qxx) override { return this->Get(Self::kM0 + 1, Qxx); }
  HRESULT put_Qxy(VARIANT Qxy) override { return this->Put(Self::kM0 + 2, Qxy); }
  HRESULT get_Qxy(VARIANT* Qxy) override { return this->Get(Self::kM0 + 2, Qxy); }
  HRESULT put_Qxz(VARIANT Qxz) override { return this->Put(Self::kM0 + 3, Qxz); }
  HRESULT get_Qxz(VARIANT* Qxz) override { return this->Get(Self::kM0 + 3, Qxz); }
  HRESULT put_Qyy(VARIANT Qyy) override { return this->Put(Self::kM0 + 4, Qyy); }
  HRESULT get_Qyy(VARIANT* Qyy) override { return this->Get(Self::kM0 + 4, Qyy); }
  HRESULT put_Qyz(VARIANT Qyz) override { return this->Put(Self::kM0 + 5, Qyz); }
  HRESULT get_Qyz(VARIANT* Qyz) override { return this->Get(Self::kM0 + 5, Qyz); }
  HRESULT put_Qzz(VARIANT Qzz) override { return this->Put(Self::kM0 + 6, Qzz); }
  HRESULT get_Qzz(VARIANT* Qzz) override { return this->Get(Self::kM0 + 6, Qzz); }
  // Copies M0 and the cofactors only, neither position nor date.
  HRESULT Assign(IStdDevSurveyCoordinate* StdDevSurveyCoordinate) override;

  // There is no field for it in the sets of either class.
  HRESULT PointID(int32_t*, int32_t*) override { return E_NOTIMPL; }
  HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) override;  // the set's
  // The date has its own constant, although it follows Qzz directly in both lists.
  HRESULT put_Date(VARIANT Date) override { return this->Put(Self::kDate, Date); }
  HRESULT get_Date(VARIANT* Date) override { return this->Get(Self::kDate, Date); }
  // `kX` is 1 for points, where the name comes first, and 0 for coordinates. Northing and height
  // are the next two fields, so Y and Z of a point are 2 and 3.
  HRESULT put_Easting(VARIANT Easting) override { return this->Put(Self::kX, Easting); }
  HRESULT get_Easting(VARIANT* Easting) override { return this->Get(Self::kX, Easting); }
  HRESULT put_Northing(VARIANT Northing) override { return this->Put(Self::kX + 1, Northing); }
  HRESULT get_Northing(VARIANT* Northing) override { return this->Get(Self::kX + 1, Northing); }
  HRESULT put_Height(VARIANT Height) override { return this->Put(Self::kX + 2, Height); }
  HRESULT get_Height(VARIANT* Height) override { return this->Get(Self::kX + 2, Height); }
  // Into the set's spatial reference, when both are known.
  HRESULT Assign(ISurveyCoordinate* Coordinate) override;
};

// A point with its position and accuracy in one object. Name, position, accuracy and date are
// fields of the core's object, whereas the geometry is held here beside it.
class PointData final : public PlacedObject<PointData, IKVPoint, IKVPointData, IPointData> {
 public:
  static constexpr int32_t kX = kPointX, kM0 = kPointM0, kDate = kPointDate;

  // Who asks for these two is looking for coordinates.
  bool Answers(const GUID& iid) const {
    // `PlacedObject` has the methods of both interfaces, so without this a point could be had as a
    // coordinate too. With it, a query for them tells a `CoordinateData` from a `PointData`.
    return iid != ISurveyCoordinate::iid && iid != IStdDevSurveyCoordinate::iid;
  }

  HRESULT put_Name(BSTR Name) override { return PutText(kPointName, Name); }
  HRESULT get_Name(BSTR* Name) override { return GetText(kPointName, Name); }
  // A data object has only its own fields and knows no survey and no list of coordinates, so the
  // methods that manage these all refuse.
  HRESULT AddCoordinate(IKVCoordinate*) override { return E_NOTIMPL; }
  HRESULT DeleteCoordinate(IKVCoordinate*) override { return E_NOTIMPL; }
  HRESULT GetCurrentCoordinate(ISurvey*, IKVCoordinate**, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT SetFixedCurrentCoordinate(IKVCoordinate*) override { return E_NOTIMPL; }
  HRESULT SetAutomaticCurrentCoordinate(ISurvey*) override { return E_NOTIMPL; }
  HRESULT AutomaticGISCoordinate(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT put_UseForGIS(ISurvey*, VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT get_UseForGIS(ISurvey*, VARIANT_BOOL*) override { return E_NOTIMPL; }

  // Null until a geometry was put.
  HRESULT get_Geometry(IHostGeometry** Geometry) override { return geometry_.CopyTo(Geometry); }
  HRESULT put_Geometry(IHostGeometry* Geometry) override {
    // Holds a reference to the new geometry and lets go of the former; null clears it. The
    // position fields are not changed by this, nor does a change of them reach the geometry.
    geometry_ = com::Ref(Geometry);
    return S_OK;
  }

 private:
  // Not a field: it can't be read by `get_Value`, only by `get_Geometry`.
  com::Ref<IHostGeometry> geometry_;
};

// Has the same accessors as a point, but shifted by one field, and neither name nor geometry. It
// doesn't restrict queries, so it can be had by the coordinate interfaces that a point denies.
class CoordinateData final
    : public PlacedObject<CoordinateData, IKVCoordinate, IKVCoordinateData, ICoordinateData> {
 public:
  static constexpr int32_t kX = kEasting, kM0 = kCoordinateM0, kDate = kCoordinateDate;
  // No field holds a subtype.
  HRESULT get_SubType(voskSurveyKVCoordinateType*) override { return E_NOTIMPL; }
};

// One polar measurement, with its offsets and remark. The enumeration's values serve directly as
// field numbers, so `kMeasurementFields` has to keep their order. The plain properties take and
// give values in the fields' units, gon and metres; only the two `Assign` methods convert.
class MeasurementData final
    : public TypedObject<MeasurementData, IKVTacmoMeasurementData, IPolarMeasurement,
                         IPolarMeasurementUnitDef, ITacmoMeasurementOffset, ITacmoObjectInfo> {
 public:
  // Not converted: an angle in degrees has to be brought into gon by the caller, so a right angle
  // is 100 here and not 90.
  HRESULT put_HzAngle(VARIANT value) override { return Put(voskSurveyTacmoMeasurementHzAngle, value); }
  HRESULT get_HzAngle(VARIANT* value) override { return Get(voskSurveyTacmoMeasurementHzAngle, value); }
  HRESULT put_VAngle(VARIANT value) override { return Put(voskSurveyTacmoMeasurementVAngle, value); }
  HRESULT get_VAngle(VARIANT* value) override { return Get(voskSurveyTacmoMeasurementVAngle, value); }
  // In metres, likewise without conversion.
  HRESULT put_SlopeDistance(VARIANT value) override {
    return Put(voskSurveyTacmoMeasurementSlopeDistance, value);
  }
  HRESULT get_SlopeDistance(VARIANT* value) override {
    return Get(voskSurveyTacmoMeasurementSlopeDistance, value);
  }
  HRESULT put_RodHeight(VARIANT value) override { return Put(voskSurveyTacmoMeasurementRodHeight, value); }
  HRESULT get_RodHeight(VARIANT* value) override { return Get(voskSurveyTacmoMeasurementRodHeight, value); }
  // The cast makes the variant a `VT_I2`, without which `get_HzAngleType` would read 0 again.
  HRESULT put_HzAngleType(voskSurveyHzAngleType HzAngleType) override {
    return Put(voskSurveyTacmoMeasurementHzAngleType, com::Variant(static_cast<int16_t>(HzAngleType)));
  }
  HRESULT get_HzAngleType(voskSurveyHzAngleType* AngleType) override {
    return GetCode(voskSurveyTacmoMeasurementHzAngleType, AngleType);
  }
  HRESULT put_VAngleType(voskSurveyVAngleType VAngleType) override {
    return Put(voskSurveyTacmoMeasurementVAngleType, com::Variant(static_cast<int16_t>(VAngleType)));
  }
  HRESULT get_VAngleType(voskSurveyVAngleType* AngleType) override {
    return GetCode(voskSurveyTacmoMeasurementVAngleType, AngleType);
  }
  HRESULT put_Date(VARIANT Date) override { return Put(voskSurveyTacmoMeasurementDate, Date); }
  HRESULT get_Date(VARIANT* Date) override { return Get(voskSurveyTacmoMeasurementDate, Date); }
  // Converts from the units that the source tells. It may be another `MeasurementData`, as that
  // tells its units by the methods below.
  HRESULT Assign(IPolarMeasurement* Measurement) override;

  // The units are asked from the schema on each call and not fixed here, so they follow the set
  // that the object belongs to.
  HRESULT get_HzAngleUnit(IUnitbase** Unitbase) override {
    return GetUnit(voskSurveyTacmoMeasurementHzAngle, Unitbase);
  }
  HRESULT get_VAngleUnit(IUnitbase** Unitbase) override {
    return GetUnit(voskSurveyTacmoMeasurementVAngle, Unitbase);
  }
  HRESULT get_SlopeDistanceUnit(IUnitbase** Unitbase) override {
    return GetUnit(voskSurveyTacmoMeasurementSlopeDistance, Unitbase);
  }
  HRESULT get_RodHeightUnit(IUnitbase** Unitbase) override {
    return GetUnit(voskSurveyTacmoMeasurementRodHeight, Unitbase);
  }

  // The offsets are lengths in metres as well. They lie in the same object as the readings, so one
  // object can answer for both interfaces.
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
  // An overload for the offsets alone; the caller's pointer type decides which `Assign` runs.
  HRESULT Assign(ITacmoMeasurementOffset* Source) override;

  // Goes into the field `Remarks`, which is made for 48 characters.
  HRESULT put_Comment(BSTR Comment) override { return PutText(voskSurveyTacmoMeasurementComment, Comment); }
  HRESULT get_Comment(BSTR* Comment) override { return GetText(voskSurveyTacmoMeasurementComment, Comment); }

 private:
  // Carries one value from a source into a field, converted from the source's unit. Getters come
  // as member pointers, so the same code serves measurements and offsets. It is defined in the
  // source file and thus usable only there.
  template <class Source>
  HRESULT Take(int32_t field, Source* source, HRESULT (Source::*get)(VARIANT*),
               HRESULT (IPolarMeasurementUnitDef::*unit)(IUnitbase**));
};

// An instrument setup. Its name has a field but no property here, so it is put and read by number
// through the core's object.
class SetupData final : public TypedObject<SetupData, IKVTacmoSetupData, IInstrumentSetup,
                                           IInstrumentSetupUnitDef, ITacmoObjectInfo> {
 public:
  // In metres and not converted; `Assign` is the way for a height in another unit.
  HRESULT put_InstrumentHeight(VARIANT value) override {
    return Put(voskSurveyTacmoSetupInstrumentHeight, value);
  }
  HRESULT get_InstrumentHeight(VARIANT* value) override {
    return Get(voskSurveyTacmoSetupInstrumentHeight, value);
  }
  HRESULT put_Date(VARIANT Date) override { return Put(voskSurveyTacmoSetupDate, Date); }
  HRESULT get_Date(VARIANT* Date) override { return Get(voskSurveyTacmoSetupDate, Date); }
  // Takes over height and date. Name and remark are left to the caller.
  HRESULT Assign(IInstrumentSetup* InstrumentSetup) override;
  // Lets a setup be the source of another one's `Assign`, which asks for this unit.
  HRESULT get_InstrumentHeightUnit(IUnitbase** Unitbase) override {
    return GetUnit(voskSurveyTacmoSetupInstrumentHeight, Unitbase);
  }
  // The field has room for 255 characters here, against 48 for the remark of a measurement.
  HRESULT put_Comment(BSTR Comment) override { return PutText(voskSurveyTacmoSetupComment, Comment); }
  HRESULT get_Comment(BSTR* Comment) override { return GetText(voskSurveyTacmoSetupComment, Comment); }
};

// Adds nothing but the interface by which a code is recognised. Its values are reached by field
// through the core's object, since its set starts without fixed fields.
class CodeData final : public TypedObject<CodeData, IOperationCodeData> {};

// Attributes are fields added to the set by its user; only the geometry has a property of its own.
class FeatureData final : public TypedObject<FeatureData, ISurveyFeatureData> {
 public:
  HRESULT get_Geometry(IHostGeometry** Geometry) override { return geometry_.CopyTo(Geometry); }
  HRESULT put_Geometry(IHostGeometry* Geometry) override {
    geometry_ = com::Ref(Geometry);
    return S_OK;
  }

 private:
  // Held beside the fields as for points, and null until one is put.
  com::Ref<IHostGeometry> geometry_;
};

}  // namespace exchange
