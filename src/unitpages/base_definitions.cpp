/*
 * Keeps a set of bases on offer, at most one of them editable, and the one chosen from it. The
 * methods that add a base ask Lists first and don't take one whose type ID is on offer already;
 * SetSelectedBase asks the same question the other way round and refuses a base that isn't.
 */
#include "unitpages/base_definitions.h"

#include "com/answer.h"

#include <algorithm>

namespace unitpages {

bool BaseChoice::Lists(IUnitbaseBase* base) const {
  com::String typeId;
  // An unreadable type ID counts as listed, so that the adding methods turn such a base away.
  if (FAILED(base->get_TypeID(typeId.Out()))) return true;
  const auto same = [&](const com::Ref<IUnitbaseBase>& other) {
    com::String otherId;
    return FAILED(other->get_TypeID(otherId.Out())) || otherId == typeId;
  };
  return (editable_ && same(editable_)) || std::any_of(readOnly_.begin(), readOnly_.end(), same);
}

HRESULT BaseChoice::get_ReadOnlyBaseCount(int32_t* Count) { return com::Answer(readOnly_.size(), Count); }

HRESULT BaseChoice::get_ReadOnlyBase(int32_t Index, IUnitbaseBase** ReadOnlyBase) {
  if (!ReadOnlyBase) return E_POINTER;
  *ReadOnlyBase = nullptr;
  if (Index < 0 || static_cast<std::size_t>(Index) >= readOnly_.size()) return E_INVALIDARG;
  return readOnly_[Index].CopyTo(ReadOnlyBase);
}

HRESULT BaseChoice::putref_ReadWriteBase(IUnitbaseBase* ReadWriteBase) {
  if (ReadWriteBase && Lists(ReadWriteBase)) return E_INVALIDARG;
  editable_ = ReadWriteBase;
  return S_OK;
}

HRESULT BaseChoice::SetSelectedBase(IUnitbaseBase* SelectedBase, BSTR TypeID) {
  if (SelectedBase && !Lists(SelectedBase)) return E_INVALIDARG;
  selected_ = SelectedBase;
  selectedTypeId_ = com::View(TypeID);
  return S_OK;
}

HRESULT BaseChoice::AddReadOnlyBase(IUnitbaseBase* ReadOnlyBase) {
  if (!ReadOnlyBase || Lists(ReadOnlyBase)) return E_INVALIDARG;
  return com::Guard([&] { readOnly_.emplace_back(ReadOnlyBase); });
}

HRESULT BaseChoice::AddReadOnlyBases(IEnumUnitbaseBase* ReadOnlyBases) {
  if (!ReadOnlyBases) return E_INVALIDARG;
  return com::Guard([&] {
    // The caller may have read from the enumerator already; start at its first base.
    ReadOnlyBases->Reset();
    com::Ref<IUnitbaseBase> base;
    while (ReadOnlyBases->Next(base.Out()) == S_OK && base) {
      // A duplicate is skipped here, where AddReadOnlyBase refuses it. So a whole list can be
      // added although the editable base is in it.
      if (!Lists(base)) readOnly_.push_back(base);
    }
  });
}

}  // namespace unitpages
