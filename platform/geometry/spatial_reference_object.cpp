/*
 * Wraps a SpatialReference value as host objects: the reference itself, small read-only objects
 * for its unit, datum, spheroid and prime meridian, and a factory that makes references from
 * codes, bytes or files. Which kind of coordinate system a reference passes for is worked out from
 * its value at each query, so one class serves unknown, geographic and projected systems. Export,
 * Save and the size methods share one text form, and Load and CreateFromBytes read it back through
 * FromStored. Ranges, grid and vertical unit belong to the reference and not to its coordinate
 * system.
 */
#include "geometry/spatial_reference_object.h"

#include <cstring>

#include "com/object.h"
#include "geometry/values.h"
#include "os/files.h"
#include "os/text.h"

namespace geometry {

namespace {

// Names are kept as UTF-8, while a BSTR holds UTF-16.
HRESULT CopyUtf8(const std::string& text, BSTR* out) { return com::CopyText(os::FromUtf8(text), out); }

// Holds a copy of the unit, so it goes on reporting the same values when the reference it came
// from changes. Alias, abbreviation and remarks have no source and are returned empty.
class UnitObject final : public com::Object<UnitObject, IHostUnit> {
 public:
  HRESULT FinalConstruct(const Unit& unit, bool angular) {
    unit_ = unit;
    angular_ = angular;
    return S_OK;
  }
  HRESULT get_Name(BSTR* Name) override { return CopyUtf8(unit_.name, Name); }
  HRESULT get_Alias(BSTR* Alias) override { return com::CopyText({}, Alias); }
  HRESULT get_Abbreviation(BSTR* Abbreviation) override { return com::CopyText({}, Abbreviation); }
  HRESULT get_Remarks(BSTR* Remarks) override { return com::CopyText({}, Remarks); }
  HRESULT get_Factor(double* Factor) override { return Put(unit_.factor, Factor); }
  HRESULT get_IsAngular(VARIANT_BOOL* IsAngular) override { return PutBool(angular_, IsAngular); }

 private:
  Unit unit_;
  bool angular_ = false;
};

// Keeps its own CrsRef, so assigning another value to the reference does not affect it. The
// getters use crs_ without a test; whoever makes one must pass a CrsRef that is set.
class SpheroidObject final : public com::Object<SpheroidObject, IHostSpheroid> {
 public:
  HRESULT FinalConstruct(const CrsRef& crs) {
    crs_ = crs;
    return S_OK;
  }
  HRESULT get_Name(BSTR* Name) override { return CopyUtf8(crs_->spheroid, Name); }
  HRESULT get_SemiMajorAxis(double* Metres) override { return Put(crs_->semiMajor, Metres); }
  HRESULT get_SemiMinorAxis(double* Metres) override { return Put(crs_->semiMinor, Metres); }
  HRESULT get_Flattening(double* Flattening) override {
    // Semi-axes of 10 and 9 give 0.1, and a sphere gives 0.
    return Put((crs_->semiMajor - crs_->semiMinor) / crs_->semiMajor, Flattening);
  }

 private:
  CrsRef crs_;
};

// Passes its own crs_ on to the spheroid, so a CrsRef tested once by get_Datum holds for both. The
// same need for a set CrsRef applies here.
class DatumObject final : public com::Object<DatumObject, IHostDatum> {
 public:
  HRESULT FinalConstruct(const CrsRef& crs) {
    crs_ = crs;
    return S_OK;
  }
  HRESULT get_Name(BSTR* Name) override { return CopyUtf8(crs_->datum, Name); }
  HRESULT get_Spheroid(IHostSpheroid** Spheroid) override {
    return com::Make<SpheroidObject>(crs_).CopyTo(Spheroid);
  }

 private:
  CrsRef crs_;
};

// Made like the datum: get_PrimeMeridian tests the CrsRef first, since the getters here do not.
class PrimeMeridianObject final : public com::Object<PrimeMeridianObject, IHostPrimeMeridian> {
 public:
  HRESULT FinalConstruct(const CrsRef& crs) {
    crs_ = crs;
    return S_OK;
  }
  HRESULT get_Name(BSTR* Name) override { return CopyUtf8(crs_->meridian, Name); }
  HRESULT get_Longitude(double* Degrees) override { return Put(crs_->meridianLongitude, Degrees); }

 private:
  CrsRef crs_;
};

// value is written only after the whole text has been understood, so Load can pass value_ directly
// and keep the old reference on failure.
HRESULT FromStored(std::u16string_view text, SpatialReference* value) {
  return com::Guard([&]() -> HRESULT {
    auto read = SpatialReference::FromText(os::ToUtf8(text));
    if (!read) return E_INVALIDARG;
    *value = *std::move(read);
    return S_OK;
  });
}

// Turns a definition without a coordinate system into E_INVALIDARG. The factory methods rely on
// this and pass a null crs for a code they do not accept.
HRESULT HandOut(const CrsDefinition& definition, IHostSpatialReference** Reference) {
  if (!definition.crs) return E_INVALIDARG;
  return NewReference(SpatialReference::Of(definition)).CopyTo(Reference);
}

}  // namespace

// Null, or an object that does not offer ISpatialReferenceValue, gives a default SpatialReference
// instead of an error.
SpatialReference ValueOf(IHostSpatialReference* reference) {
  const auto value = com::Query<ISpatialReferenceValue>(reference);
  return value ? value->Value() : SpatialReference();
}

com::Ref<IHostSpatialReference> NewReference(const SpatialReference& value) {
  return com::Make<SpatialReferenceObject>(value);
}

// The caller's reference is set only on success.
HRESULT ReferenceFromStored(std::u16string_view text, com::Ref<IHostSpatialReference>* reference) {
  SpatialReference value;
  RETURN_IF_FAILED(FromStored(text, &value));
  *reference = NewReference(value);
  return S_OK;
}

// Makes the one class pass for the right kind: without a crs it is unknown, otherwise geographic
// or projected, never two of these. The answer follows value_, so it can change after Assign or
// Load. Other interfaces are left open with true.
bool SpatialReferenceObject::Answers(const GUID& iid) const {
  if (iid == IHostUnknownCoordinateSystem::iid) return !value_.crs;
  if (iid == IHostProjectedCoordinateSystem::iid) return value_.crs && !value_.crs->geographic;
  if (iid == IHostGeographicCoordinateSystem::iid || iid == IHostGeographicExtent::iid) {
    return value_.crs && value_.crs->geographic;
  }
  return true;
}

HRESULT SpatialReferenceObject::get_Name(BSTR* Name) {
  // A reference without a coordinate system still has a name, so this is no error.
  return value_.crs ? CopyUtf8(value_.crs->name, Name) : com::CopyText(u"Unknown", Name);
}
HRESULT SpatialReferenceObject::get_Alias(BSTR* Alias) { return com::CopyText({}, Alias); }
HRESULT SpatialReferenceObject::get_Abbreviation(BSTR* Abbreviation) {
  return com::CopyText({}, Abbreviation);
}
HRESULT SpatialReferenceObject::get_Remarks(BSTR* Remarks) {
  return CopyUtf8(value_.crs ? value_.crs->remarks : std::string(), Remarks);
}
HRESULT SpatialReferenceObject::get_FactoryCode(int32_t* Code) {
  // 0 stands for having no coordinate system.
  return Put(value_.crs ? value_.crs->code : 0, Code);
}

HRESULT SpatialReferenceObject::get_ZCoordinateUnit(IHostUnit** Unit) {
  if (!Unit) return E_POINTER;
  *Unit = nullptr;
  // A factor of 0 marks a reference without a vertical unit; the caller then gets S_OK and a null
  // Unit.
  return value_.vertical.factor > 0 ? com::Make<UnitObject>(value_.vertical, false).CopyTo(Unit) : S_OK;
}

HRESULT SpatialReferenceObject::put_ZCoordinateUnit(IHostUnit* Unit) {
  return com::Guard([&]() -> HRESULT {
    // Null clears the vertical unit through this empty value. The type is written with its
    // namespace because the parameter Unit hides it.
    geometry::Unit vertical{"", 0};
    if (Unit) {
      VARIANT_BOOL angular = VARIANT_FALSE;
      com::String name;
      RETURN_IF_FAILED(Unit->get_IsAngular(&angular));
      RETURN_IF_FAILED(Unit->get_Name(name.Out()));
      RETURN_IF_FAILED(Unit->get_Factor(&vertical.factor));
      // Heights need a length, so an angular unit is refused. The negated comparison also refuses
      // a factor that is not a number. Everything has gone into the local unit so far, so value_
      // is unchanged after any of these failures.
      if (angular || !(vertical.factor > 0)) return E_INVALIDARG;
      vertical.name = os::ToUtf8(name);
    }
    value_.vertical = vertical;
    return S_OK;
  });
}

HRESULT SpatialReferenceObject::GetDomain(double* XMin, double* XMax, double* YMin, double* YMax) {
  if (!XMin || !XMax || !YMin || !YMax) return E_POINTER;
  // Both ranges must be set. The outputs are not touched otherwise.
  if (!value_.x || !value_.y) return E_FAIL;
  *XMin = value_.x->min;
  *XMax = value_.x->max;
  *YMin = value_.y->min;
  *YMax = value_.y->max;
  return S_OK;
}

HRESULT SpatialReferenceObject::SetDomain(double XMin, double XMax, double YMin, double YMax) {
  // Testing the difference covers infinite and undefined limits at once, and also a range too wide
  // for a double: -1e308 to 1e308 overflows to infinity. Empty and reversed ranges are refused as
  // well.
  if (!std::isfinite(XMax - XMin) || !std::isfinite(YMax - YMin) || XMin >= XMax || YMin >= YMax) {
    return E_INVALIDARG;
  }
  value_.x = {XMin, XMax};
  value_.y = {YMin, YMax};
  return S_OK;
}

HRESULT SpatialReferenceObject::GetZDomain(double* ZMin, double* ZMax) {
  if (!ZMin || !ZMax) return E_POINTER;
  if (!value_.z) return E_FAIL;
  *ZMin = value_.z->min;
  *ZMax = value_.z->max;
  return S_OK;
}

HRESULT SpatialReferenceObject::SetZDomain(double ZMin, double ZMax) {
  // The same rules as in SetDomain, for heights.
  if (!std::isfinite(ZMax - ZMin) || ZMin >= ZMax) return E_INVALIDARG;
  value_.z = {ZMin, ZMax};
  return S_OK;
}

HRESULT SpatialReferenceObject::GetFalseOriginAndUnits(double* FalseX, double* FalseY, double* XYUnits) {
  // Unlike GetDomain this does not fail when nothing was set, as a default grid steps in. Each
  // output may be null if the caller does not want it.
  const SpatialReference::Grid grid = value_.GridOrDefault();
  if (FalseX) *FalseX = grid.x;
  if (FalseY) *FalseY = grid.y;
  if (XYUnits) *XYUnits = grid.units;
  return S_OK;
}

HRESULT SpatialReferenceObject::SetFalseOriginAndUnits(double FalseX, double FalseY, double XYUnits) {
  // The units are a scale, so zero and negative values are refused along with infinite ones.
  if (!std::isfinite(FalseX) || !std::isfinite(FalseY) || !std::isfinite(XYUnits) || XYUnits <= 0) {
    return E_INVALIDARG;
  }
  value_.grid = {FalseX, FalseY, XYUnits};
  return S_OK;
}

HRESULT SpatialReferenceObject::Clone(IHostClone** Copy) {
  // The copy starts from the whole value, including ranges, grid and vertical unit.
  return com::Make<SpatialReferenceObject>(value_).CopyTo(Copy);
}

HRESULT SpatialReferenceObject::Assign(IHostClone* Source) {
  const auto source = com::Query<ISpatialReferenceValue>(Source);
  // Separates a foreign object from a null one; value_ is unchanged in both cases.
  if (!source) return Source ? E_INVALIDARG : E_POINTER;
  // The full copy is made before value_ is replaced, so assigning a reference to itself works. The
  // kind of coordinate system may change here, and with it the result of Answers.
  value_ = SpatialReference(source->Value());
  return S_OK;
}

HRESULT SpatialReferenceObject::IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) {
  return com::Guard([&] {
    const auto other = com::Query<ISpatialReferenceValue>(Other);
    // Compares values; null or a foreign object is simply not equal.
    return PutBool(other && IsSameReference(value_, other->Value()), Equal);
  });
}

HRESULT SpatialReferenceObject::IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) {
  // Asks whether both are the same object, so a clone is equal but not identical.
  return PutBool(com::SameObject(Other, Unknown()), Identical);
}

// The faces below may still be held when `Assign` has made this an unknown reference.

HRESULT SpatialReferenceObject::get_CoordinateUnit(IHostUnit** Unit) {
  if (!value_.crs) return E_UNEXPECTED;
  // A geographic system measures in angles, so its flag also tells whether the unit is angular.
  return com::Make<UnitObject>(value_.crs->unit, value_.crs->geographic).CopyTo(Unit);
}

HRESULT SpatialReferenceObject::get_Datum(IHostDatum** Datum) {
  if (!value_.crs) return E_UNEXPECTED;
  return com::Make<DatumObject>(value_.crs).CopyTo(Datum);
}

HRESULT SpatialReferenceObject::get_PrimeMeridian(IHostPrimeMeridian** PrimeMeridian) {
  if (!value_.crs) return E_UNEXPECTED;
  return com::Make<PrimeMeridianObject>(value_.crs).CopyTo(PrimeMeridian);
}

HRESULT SpatialReferenceObject::GetWorldExtent(double* Width, double* Height) {
  if (!value_.crs) return E_UNEXPECTED;
  // Half a turn and a quarter turn, given in the system's own unit: with degrees, where the factor
  // is pi / 180, Width is 180 and Height 90.
  RETURN_IF_FAILED(Put(kPi / value_.crs->unit.factor, Width));
  return Put(kPi / 2 / value_.crs->unit.factor, Height);
}

HRESULT SpatialReferenceObject::get_GeographicCoordinateSystem(IHostGeographicCoordinateSystem** System) {
  if (!value_.crs || !value_.crs->base) return E_UNEXPECTED;
  // The base system comes out as a new reference without a vertical unit; the ranges and grid of
  // this one are not passed on, being in other units.
  return com::Make<SpatialReferenceObject>(SpatialReference::Of({value_.crs->base, {"", 0}})).CopyTo(System);
}

HRESULT SpatialReferenceObject::get_ProjectionName(BSTR* Name) {
  return value_.crs ? CopyUtf8(value_.crs->projection, Name) : E_UNEXPECTED;
}

HRESULT SpatialReferenceObject::GetParameter(int32_t Index, BSTR* Name, double* Value) {
  if (!Name || !Value) return E_POINTER;
  *Name = nullptr;
  *Value = 0;
  if (!value_.crs) return E_UNEXPECTED;
  if (Index < 0) return E_INVALIDARG;
  // S_FALSE marks the end, so a caller can count up from 0 until it appears. It is a success code
  // and must be compared with directly, as FAILED does not catch it.
  if (Index >= static_cast<int32_t>(value_.crs->parameters.size())) return S_FALSE;
  *Value = value_.crs->parameters[Index].value;
  return CopyUtf8(value_.crs->parameters[Index].name, Name);
}

// Makes a new reference in other units and leaves this one alone. A factor of 0 keeps the present
// unit. With metres for height, a VerticalFactor of 0.3048 and a HorizontalFactor of 0, the result
// has a new vertical unit and no height range, while x, y and grid stay.
HRESULT SpatialReferenceObject::WithUnits(double HorizontalFactor, double VerticalFactor,
                                          IHostSpatialReference** Reference) {
  if (!Reference) return E_POINTER;
  *Reference = nullptr;
  return com::Guard([&]() -> HRESULT {
    // A vertical unit can be exchanged here but not added, so one must be there already.
    if (!value_.crs || (VerticalFactor != 0 && !(value_.vertical.factor > 0))) return E_FAIL;
    SpatialReference changed = value_;
    if (HorizontalFactor != 0) changed.crs = WithUnit(value_.crs, HorizontalFactor);
    // Catches a WithUnit that returned nothing, as well as vertical factors that are negative,
    // infinite or not a number.
    if (!changed.crs || VerticalFactor < 0 || !std::isfinite(VerticalFactor)) return E_FAIL;
    // Ranges and grid are numbers in the old unit and would mean other places in the new one, so
    // they are dropped rather than converted.
    if (changed.crs != value_.crs) {  // in other units
      changed.x.reset();
      changed.y.reset();
      changed.grid.reset();
    }
    // Asking for the unit already in use keeps its name and the height range.
    if (VerticalFactor != 0 && VerticalFactor != value_.vertical.factor) {
      changed.vertical = {NameOfUnit(false, VerticalFactor), VerticalFactor};
      changed.z.reset();
    }
    return NewReference(changed).CopyTo(Reference);
  });
}

// The one text form behind Export, Save and both size methods; they must all use it for the sizes
// to match.
std::u16string SpatialReferenceObject::Stored() const { return os::FromUtf8(value_.ToText()); }

HRESULT SpatialReferenceObject::get_ExportSize(int32_t* Bytes) {
  // Two bytes for each UTF-16 unit and no terminator, so 10 units give 20 bytes.
  return com::Guard([&] { return Put(static_cast<int32_t>(Stored().size() * sizeof(char16_t)), Bytes); });
}

HRESULT SpatialReferenceObject::Export(uint8_t* Buffer, int32_t* Written) {
  // The method is given no length, so the caller must first provide the number of bytes that
  // get_ExportSize reports. A change to the reference in between can change that number.
  if (!Buffer) return E_POINTER;
  return com::Guard([&] {
    const std::u16string text = Stored();
    std::memcpy(Buffer, text.data(), text.size() * sizeof(char16_t));
    if (Written) *Written = static_cast<int32_t>(text.size() * sizeof(char16_t));
  });
}

HRESULT SpatialReferenceObject::GetClassID(CLSID* clsid) {
  // The same class is named for every kind of reference. That is enough, because Load restores the
  // value and Answers takes the kind from it.
  return Put(CLSID_HostUnknownCoordinateSystem, clsid);
}

HRESULT SpatialReferenceObject::Load(IStream* stream) {
  std::u16string text;
  RETURN_IF_FAILED(ReadText(stream, &text));
  // The text is read completely before it is parsed, and a failure in either step leaves the
  // present value as it was.
  return FromStored(text, &value_);
}

HRESULT SpatialReferenceObject::Save(IStream* stream, bool) {
  return com::Guard([&] { return WriteText(stream, Stored()); });
}

HRESULT SpatialReferenceObject::GetSizeMax(uint64_t* size) {
  // The sum is made in 64 bits: a text of 10 units gives 4 + 20 = 24.
  return com::Guard([&] { return Put(uint64_t{4} + Stored().size() * sizeof(char16_t), size); });
}

// ---- factory

HRESULT SpatialReferenceFactory::CreateFromBytes(const uint8_t* Bytes, int32_t Size,
                                                 IHostSpatialReference** Reference, int32_t* Read) {
  if (!Bytes || !Reference) return E_POINTER;
  *Reference = nullptr;
  // The sign is tested first, because the remainder is taken with an unsigned type. An odd size
  // cannot be whole UTF-16 units.
  if (Size < 0 || Size % sizeof(char16_t)) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    std::u16string text(Size / sizeof(char16_t), u'\0');
    // Copying avoids reading Bytes as char16_t in place, which would need an aligned address.
    std::memcpy(text.data(), Bytes, Size);
    com::Ref<IHostSpatialReference> read;
    RETURN_IF_FAILED(ReferenceFromStored(text, &read));
    // The whole input counts as read, and only once it has been understood.
    if (Read) *Read = Size;
    return read.CopyTo(Reference);
  });
}

HRESULT SpatialReferenceFactory::CreateGeographicCoordinateSystem(int32_t FactoryCode,
                                                                  IHostSpatialReference** Reference) {
  if (!Reference) return E_POINTER;
  *Reference = nullptr;
  return com::Guard([&] {
    const CrsRef crs = CrsOfCode(FactoryCode);
    // An unknown code and the code of a projected system both become a null crs here, which
    // HandOut answers with E_INVALIDARG.
    return HandOut({crs && crs->geographic ? crs : nullptr, {"", 0}}, Reference);
  });
}

HRESULT SpatialReferenceFactory::CreateProjectedCoordinateSystem(int32_t FactoryCode,
                                                                 IHostSpatialReference** Reference) {
  if (!Reference) return E_POINTER;
  *Reference = nullptr;
  return com::Guard([&] {
    const CrsRef crs = CrsOfCode(FactoryCode);
    // The mirror of the geographic case: a geographic code is refused although CrsOfCode knows it.
    return HandOut({crs && !crs->geographic ? crs : nullptr, {"", 0}}, Reference);
  });
}

HRESULT SpatialReferenceFactory::CreateFromFile(BSTR Path, IHostSpatialReference** Reference) {
  if (!Reference) return E_POINTER;
  *Reference = nullptr;
  return com::Guard([&]() -> HRESULT {
    std::string text;
    const os::Status status = os::ReadFile(os::Path(com::View(Path)), &text);
    // The system's own error code is passed on, so a caller can tell a file that cannot be read
    // from one whose text is no coordinate system, which gives E_INVALIDARG.
    if (!status.ok()) return HRESULT_FROM_WIN32(status.code());
    // In UTF-8 the mark takes three bytes, and they must go before ParseCrs sees the text.
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);  // an editor's byte-order mark
    return HandOut(ParseCrs(text), Reference);
  });
}

HRESULT SpatialReferenceFactory::HasDatumTransformation(IHostSpatialReference* From,
                                                        IHostSpatialReference* To, VARIANT_BOOL* Has) {
  // A null or foreign reference is no error at this point: ValueOf supplies a default value, and
  // HasKnownShift judges its crs.
  return com::Guard([&] { return PutBool(HasKnownShift(ValueOf(From).crs, ValueOf(To).crs), Has); });
}

}  // namespace geometry
