/*
 * Implements an error object that carries one further object, and an ordered list of errors.
 * Indexes are checked before each access, and references leave the list before they are released.
 */
#include "hubkit/error_info.h"

#include "com/answer.h"

#include <algorithm>

namespace hubkit {

HRESULT ErrorInfoEx::get_CustomObject(IUnknown** CustomObject) {
  RETURN_IF_FAILED(customObject_.CopyTo(CustomObject));
  return customObject_ ? S_OK : E_FAIL;
}

HRESULT ErrorInfoEx::put_CustomObject(IUnknown* CustomObject) {
  customObject_ = com::Query<IUnknown>(CustomObject);
  return S_OK;
}

HRESULT ErrorInfoCollection::get_Count(int32_t* Count) { return com::Answer(entries_.size(), Count); }

HRESULT ErrorInfoCollection::get_ErrorInfo(int32_t Index, IErrorInfo** ErrorInfo) {
  if (!Has(Index)) return E_INVALIDARG;
  return entries_[Index].CopyTo(ErrorInfo);
}

HRESULT ErrorInfoCollection::Add(IErrorInfo* ErrorInfo) {
  if (!ErrorInfo) return E_INVALIDARG;
  return com::Guard([&] { entries_.emplace_back(ErrorInfo); });
}

HRESULT ErrorInfoCollection::Remove(int32_t Index) {
  if (!Has(Index)) return E_INVALIDARG;
  // Of an object that occurs more than once, the earliest entry goes.
  const auto first = std::ranges::find(entries_, entries_[Index].get(), &com::Ref<IErrorInfo>::get);
  // Moving the reference out delays its release to the end of the method. Code that runs on that
  // release and calls the collection again then finds a whole vector.
  const com::Ref<IErrorInfo> removed = std::move(*first);
  entries_.erase(first);
  return S_OK;
}

HRESULT ErrorInfoCollection::Clear() {
  // Here too the list is already empty when the references are released.
  std::exchange(entries_, {}).clear();
  return S_OK;
}

}  // namespace hubkit
