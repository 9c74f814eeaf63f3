// A class named by value, and small collections of named values.
#pragma once

#include <map>

#include "com/object.h"
#include "com/variant.h"
#include "idl/host_identifier.h"
#include "idl/host_workspace.h"

namespace geodb {

class Identifier final : public com::Object<Identifier, IHostIdentifier, IHostClone> {
 public:
  HRESULT get_Value(VARIANT* Value) override;
  HRESULT put_Value(VARIANT Value) override;
  HRESULT Clone(IHostClone** Copy) override;
  HRESULT Assign(IHostClone* Source) override;
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override;
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override;

 private:
  com::Variant value_;
};

// The class that an identifier names; CO_E_CLASSSTRING when it names none.
HRESULT ClassOf(IHostIdentifier* identifier, CLSID* clsid);
HRESULT NewIdentifier(const CLSID& clsid, com::Ref<IHostIdentifier>* identifier);

class PropertySet final : public com::Object<PropertySet, IHostPropertySet> {
 public:
  HRESULT get_Count(int32_t* Count) override;
  HRESULT GetProperty(BSTR Name, VARIANT* Value) override;
  HRESULT SetProperty(BSTR Name, VARIANT Value) override;
  HRESULT RemoveProperty(BSTR Name) override;
  HRESULT get_Names(IHostEnumStrings** Names) override;

 private:
  std::map<std::u16string, com::Variant> values_;  // by names in upper case
};

// The text of a property; empty when it is absent.
std::string TextProperty(IHostPropertySet* properties, const char16_t* name);

}  // namespace geodb
