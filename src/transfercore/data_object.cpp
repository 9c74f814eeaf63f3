/*
 * Implements one record: a row of values addressed by field index, plus links to parent records. A
 * write is checked and converted by a table of field kinds, fetched from the owning set on the
 * first write and kept until a field is added. Parent links are mirrored in the set, so both sides
 * have to change together. Init must run before values can be written, and Detach cuts the way
 * back to the set.
 */
#include "transfercore/data_object.h"

#include <algorithm>

#include "common/values/values.h"

namespace transfercore {

HRESULT DataObject::get_ID(int32_t* ID) {
  if (!ID) return E_INVALIDARG;
  *ID = id_;
  return S_OK;
}

HRESULT DataObject::get_Value(int32_t Index, VARIANT* Value) {
  if (!Value) return E_INVALIDARG;
  // Cleared before the index check, so a bad index leaves no old content with the caller.
  com::ClearVariant(Value);
  if (Index < 0 || static_cast<std::size_t>(Index) >= values_.size()) return E_INVALIDARG;
  const com::Variant& value = values_[Index];
  if (value.IsEmpty()) {
    Value->vt = VT_NULL;
    return S_OK;
  }
  return com::CopyVariant(Value, &value);
}

HRESULT DataObject::put_Value(int32_t Index, VARIANT Value) {
  if (Index < 0 || static_cast<std::size_t>(Index) >= values_.size()) return E_INVALIDARG;
  if (!kinds_) {
    if (!set_) return E_UNEXPECTED;
    RETURN_IF_FAILED(set_->GetFieldKinds(&kinds_));
  }
  if (static_cast<std::size_t>(Index) >= kinds_->size()) return E_UNEXPECTED;
  const FieldKind& kind = (*kinds_)[Index];
  const bool missing = common::IsMissing(Value);
  if (!kind.editable || (missing && !kind.nullable) || kind.stored == VT_EMPTY) return E_INVALIDARG;
  com::Variant stored;
  // For a kind of VT_I4, an incoming VT_I4 is copied and a VT_R8 is converted. A missing value
  // leaves an empty one, which get_Value reports as VT_NULL.
  if (Value.vt == kind.stored) {
    RETURN_IF_FAILED(com::CopyVariant(&stored, &Value));
  } else if (!missing && kind.stored != VT_NULL) {
    com::ChangeType(&stored, &Value, kind.stored);  // what can't be converted is missing
  }
  values_[Index] = std::move(stored);
  return S_OK;
}

HRESULT DataObject::get_ObjectSet(IDXDataObjectSet** ObjectSet) {
  if (!ObjectSet) return E_INVALIDARG;
  *ObjectSet = owner_.get();
  if (!owner_) return E_UNEXPECTED;
  owner_->AddRef();
  return S_OK;
}

HRESULT DataObject::get_NumberOfParentObjects(int32_t* Count) {
  if (!Count) return E_INVALIDARG;
  *Count = static_cast<int32_t>(parents_.size());
  return S_OK;
}

HRESULT DataObject::GetParentObjectByIndex(int32_t Index, IDXDataObject** ParentObject, int32_t* Role) {
  if (!ParentObject || !Role || Index < 0 || static_cast<std::size_t>(Index) >= parents_.size()) {
    return E_INVALIDARG;
  }
  const Parent& parent = parents_[Index];
  *Role = parent.role;
  return parent.object.CopyTo(ParentObject);
}

HRESULT DataObject::AddParentObject(IDXDataObject* ParentObject, int32_t Role) {
  if (!ParentObject) return E_INVALIDARG;
  // A link recorded with role -1 covers later roles: after -1, adding role 3 changes nothing, but
  // after 3, adding 5 makes a second link.
  const bool known = std::any_of(parents_.begin(), parents_.end(), [&](const Parent& parent) {
    return parent.object.get() == ParentObject && (parent.role == -1 || parent.role == Role);
  });
  if (known) return S_OK;
  return com::Guard([&] {
    parents_.push_back({com::Ref(ParentObject), Role});
    if (set_) set_->RegisterChild(ParentObject, Face(), Role);
  });
}

HRESULT DataObject::RemoveParentObject(IDXDataObject* ParentObject) {
  if (!ParentObject) return E_INVALIDARG;
  // Takes the first link to this parent whatever its role, so a parent linked under two roles
  // needs two calls.
  const auto found = std::find_if(parents_.begin(), parents_.end(),
                                  [&](const Parent& parent) { return parent.object.get() == ParentObject; });
  if (found == parents_.end()) return S_OK;
  const Parent parent = *found;  // holds it until the set has forgotten it, too
  parents_.erase(found);
  if (set_) set_->UnregisterChild(ParentObject, Face(), parent.role);
  return S_OK;
}

HRESULT DataObject::Init(IDXDataObjectSet* owner, IDXDataObjectSetInternal* set, std::size_t valueCount,
                         int32_t id) {
  if (!owner || !set) return E_INVALIDARG;
  return com::Guard([&] {
    values_.resize(valueCount);
    owner_.Set(owner);
    set_.Set(set);
    id_ = id;
  });
}

void DataObject::Detach() {
  owner_.Clear();
  set_.Clear();
}

HRESULT DataObject::AddValue() {
  return com::Guard([&] {
    values_.emplace_back(int32_t{0});
    // The cached table lacks the new field; if kept, put_Value would fail with E_UNEXPECTED at the
    // new index.
    kinds_.reset();
  });
}

}  // namespace transfercore
