#pragma once

#include "com/errors.h"
#include "com/stream.h"
#include "idl/unitbase.h"

namespace unitbase {

// A unit of measure. Several may share one quantity object. Stored as (texts and objects as in com/persist.h)
//
//   u16 1 | object quantity | 16 bytes ID | text name | f64 base units per unit | f64 value at base origin
//   | i32 factory code
class Unit final : public com::Object<Unit, IUnitbaseEdit, IPredefinedUnitbase, IPredefinedUnitbaseEdit,
                                      IPersistStream, com::ReportsErrors<>> {
 public:
  HRESULT get_ID(BSTR* ID) override;
  HRESULT get_Name(BSTR* Name) override { return values_.name.CopyTo(Name); }
  HRESULT get_Base(IUnitbaseBase** Base) override { return values_.quantity.CopyTo(Base); }
  HRESULT get_BaseUnitsPerUnit(double* BaseUnitsPerUnit) override;
  HRESULT get_ValueAtBaseOrigin(double* ValueAtBaseOrigin) override;
  HRESULT IsEqual(IUnitbase* OtherRef, VARIANT_BOOL* IsEqual) override;

  HRESULT put_ID(BSTR ID) override;
  HRESULT put_Name(BSTR Name) override { return Change(values_.name, com::View(Name)); }
  HRESULT putref_Base(IUnitbaseBase* Base) override;
  HRESULT put_BaseUnitsPerUnit(double BaseUnitsPerUnit) override;
  HRESULT put_ValueAtBaseOrigin(double ValueAtBaseOrigin) override;
  HRESULT Assign(IUnitbase* OtherRef) override;

  HRESULT get_FactoryCode(int32_t* FactoryCode) override;
  HRESULT put_FactoryCode(int32_t FactoryCode) override { return Change(values_.factoryCode, FactoryCode); }

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;  // a failure leaves a unit as a new one is
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  struct Values {
    GUID id;
    com::Ref<IUnitbaseBase> quantity;
    com::String name;
    double baseUnitsPerUnit = 1;
    double valueAtBaseOrigin = 0;
    int32_t factoryCode = voskSurveySRUnknown;
  };

  template <class Field, class Value>
  HRESULT Change(Field& field, const Value& value) {
    field = value;
    dirty_ = true;
    return S_OK;
  }
  static HRESULT Read(IStream* stream, Values* values);

  bool dirty_ = false;
  Values values_;
};

}  // namespace unitbase
