// The counted lists of definitions: the count is set first, then each place is filled.
#pragma once

#include <vector>

#include "com/answer.h"
#include "com/module.h"
#include "idl/host_fields.h"
#include "idl/host_identifier.h"
#include "idl/unitbase.h"

namespace fieldpages {

inline HRESULT CountOf(std::size_t size, int32_t* Count) {
  return com::Answer(static_cast<int32_t>(size), Count);
}

template <class T>
class DefinitionList {
 public:
  std::size_t size() const { return places_.size(); }
  bool Has(int32_t index) const { return index >= 0 && static_cast<std::size_t>(index) < places_.size(); }
  const com::Ref<T>& operator[](std::size_t index) const { return places_[index]; }

  HRESULT Count(int32_t* count) const { return CountOf(places_.size(), count); }
  HRESULT Resize(int32_t count) {
    if (count < 0) return E_INVALIDARG;
    return com::Guard([&] { places_.resize(static_cast<std::size_t>(count)); });
  }
  HRESULT Get(int32_t index, T** out) const {
    if (!out) return E_POINTER;
    return Has(index) ? places_[index].CopyTo(out) : E_INVALIDARG;
  }
  HRESULT Set(int32_t index, T* object) {
    if (!Has(index)) return E_INVALIDARG;
    places_[index] = object;
    return S_OK;
  }

 private:
  std::vector<com::Ref<T>> places_;
};

// Fields, each with its unit or without one.
class FieldList : public DefinitionList<IHostField> {
 public:
  HRESULT Resize(int32_t count) {
    RETURN_IF_FAILED(DefinitionList::Resize(count));
    return com::Guard([&] { units_.resize(size()); });
  }
  HRESULT GetUnit(int32_t index, IUnitbase** unit, IHostIdentifier** category) const {
    if (!unit || !category) return E_POINTER;
    if (!Has(index)) return E_INVALIDARG;
    const Unit& own = units_[index];
    own.unit.CopyTo(unit);
    return own.category.CopyTo(category);
  }
  HRESULT SetUnit(int32_t index, IUnitbase* unit, IHostIdentifier* category) {
    if (!Has(index) || !unit != !category) return E_INVALIDARG;
    units_[index] = {unit, category};
    return S_OK;
  }
  // A new collection of the same fields.
  HRESULT Collect(IHostFields** fields) const {
    if (!fields) return E_POINTER;
    *fields = nullptr;
    com::Ref<IHostFieldsEdit> collection;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostFields, &collection));
    if (size() > 0) RETURN_IF_FAILED(collection->put_FieldCount(static_cast<int32_t>(size())));
    for (std::size_t i = 0; i < size(); ++i) {
      RETURN_IF_FAILED(collection->putref_Field(static_cast<int32_t>(i), (*this)[i]));
    }
    return collection->QueryInterface(IHostFields::iid, reinterpret_cast<void**>(fields));
  }

 private:
  struct Unit {
    com::Ref<IUnitbase> unit;
    com::Ref<IHostIdentifier> category;
  };
  std::vector<Unit> units_;
};

}  // namespace fieldpages
