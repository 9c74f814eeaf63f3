#pragma once

#include <limits>
#include <optional>

#include "com/errors.h"
#include "com/stream.h"
#include "idl/unitbase.h"

namespace unitbase {

// What units measure: a length, an angle. Stored as (texts as in com/persist.h)
//
//   u16 1 | text type ID | text name | i16 has cycles, -1 or 0 | f64 cycle length
class Quantity final : public com::Object<Quantity, IUnitbaseBaseEdit, IPersistStream, com::ReportsErrors<>> {
 public:
  // One that is known already, so it isn't dirty.
  HRESULT FinalConstruct(std::u16string_view typeId, std::u16string_view name,
                         std::optional<double> cycleLength);

  HRESULT get_TypeID(BSTR* TypeID) override { return typeId_.CopyTo(TypeID); }
  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT get_HasCycles(VARIANT_BOOL* HasCycles) override;
  HRESULT get_CycleLength(double* CycleLength) override;
  HRESULT IsSameBase(IUnitbaseBase* OtherBase, VARIANT_BOOL* IsSame) override;
  HRESULT IsEqualBase(IUnitbaseBase* OtherBase, VARIANT_BOOL* IsEqual) override;

  HRESULT put_TypeID(BSTR TypeID) override { return Change(typeId_, com::View(TypeID)); }
  HRESULT put_Name(BSTR Name) override { return Change(name_, com::View(Name)); }
  HRESULT put_HasCycles(VARIANT_BOOL HasCycles) override { return Change(hasCycles_, HasCycles != 0); }
  HRESULT put_CycleLength(double CycleLength) override { return Change(cycleLength_, CycleLength); }

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  template <class Field, class Value>
  HRESULT Change(Field& field, const Value& value) {
    field = value;
    dirty_ = true;
    return S_OK;
  }

  bool dirty_ = false;
  com::String typeId_;
  com::String name_;
  bool hasCycles_ = false;
  double cycleLength_ = std::numeric_limits<double>::quiet_NaN();
};

}  // namespace unitbase
