/*
 * Keeps a class identifier as a variant, and named values in a map that ignores the case of names.
 * ClassOf turns an identifier's value into a CLSID and NewIdentifier makes an identifier from one;
 * IsEqual compares by way of ClassOf, so the CLSIDs count and not their spelling. PropertySet
 * turns a name into upper case before it touches the map, and TextProperty reads one value with no
 * error for the caller to handle.
 */
#include "geodb/identifier.h"

#include "com/module.h"
#include "geodb/enumerations.h"
#include "geodb/result.h"
#include "os/text.h"

namespace geodb {

HRESULT Identifier::get_Value(VARIANT* Value) { return value_.CopyTo(Value); }
// Takes any value; whether it names a class comes out only in ClassOf.
HRESULT Identifier::put_Value(VARIANT Value) { return com::CopyVariant(&value_, &Value); }

HRESULT Identifier::Clone(IHostClone** Copy) {
  if (!Copy) return E_POINTER;
  com::Ref<Identifier> copy;
  RETURN_IF_FAILED(com::Create(&copy));
  RETURN_IF_FAILED(copy->put_Value(value_));
  *Copy = copy.Detach();
  return S_OK;
}

HRESULT Identifier::Assign(IHostClone* Source) {
  const com::Ref<IHostIdentifier> source = com::Query<IHostIdentifier>(Source);
  com::Variant value;
  if (!source) return E_INVALIDARG;
  // Read into a local first, so a source that fails leaves this identifier unchanged.
  RETURN_IF_FAILED(source->get_Value(value.Out()));
  return put_Value(value);
}

// An identifier that names no class equals nothing, not even itself, because both conversions must
// succeed.
HRESULT Identifier::IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) {
  CLSID mine, other;
  const com::Ref<IHostIdentifier> identifier = com::Query<IHostIdentifier>(Other);
  return PutBool(SUCCEEDED(ClassOf(this, &mine)) && SUCCEEDED(ClassOf(identifier, &other)) && mine == other,
                 Equal);
}

HRESULT Identifier::IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) {
  return PutBool(com::SameObject(static_cast<IHostClone*>(this), Other), Identical);
}

HRESULT ClassOf(IHostIdentifier* identifier, CLSID* clsid) {
  if (!identifier) return E_INVALIDARG;
  com::Variant value;
  RETURN_IF_FAILED(identifier->get_Value(value.Out()));
  return com::CLSIDFromText(value.Text(), clsid);
}

HRESULT NewIdentifier(const CLSID& clsid, com::Ref<IHostIdentifier>* identifier) {
  com::Ref<Identifier> created;
  RETURN_IF_FAILED(com::Create(&created));
  RETURN_IF_FAILED(created->put_Value(com::Variant(com::GuidText(clsid))));
  *identifier = created;
  return S_OK;
}

HRESULT PropertySet::get_Count(int32_t* Count) { return Put(values_.size(), Count); }

HRESULT PropertySet::GetProperty(BSTR Name, VARIANT* Value) {
  const auto found = values_.find(os::Upper(com::View(Name)));
  // A missing name gives an empty variant instead of an error, just like a property that was set
  // to empty.
  return (found == values_.end() ? com::Variant() : found->second).CopyTo(Value);
}

HRESULT PropertySet::SetProperty(BSTR Name, VARIANT Value) {
  // "Shape" and "SHAPE" are one entry, and the later value replaces the earlier.
  return com::Guard([&] { values_[os::Upper(com::View(Name))] = com::Variant(Value); });
}

HRESULT PropertySet::RemoveProperty(BSTR Name) {
  // S_FALSE counts as success, so removing an absent name doesn't trip a FAILED test.
  return values_.erase(os::Upper(com::View(Name))) ? S_OK : S_FALSE;
}

HRESULT PropertySet::get_Names(IHostEnumStrings** Names) {
  return com::Guard([&] {
    std::vector<com::String> names;
    // The names come out as the map keeps them: in upper case and sorted, not as they were spelled
    // or in the order they were set.
    for (const auto& [name, value] : values_) names.emplace_back(name);
    return Enumerate<TextEnumeration>(std::move(names), Names);
  });
}

std::string TextProperty(IHostPropertySet* properties, const char16_t* name) {
  com::Variant value;
  // A null set and a failed read count as absent too.
  if (!properties || FAILED(properties->GetProperty(com::String(name).get(), value.Out()))) return "";
  return ToUtf8(value.Text());
}

}  // namespace geodb
