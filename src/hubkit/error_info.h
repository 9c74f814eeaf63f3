/*
 * Declares an error object that can carry one further object, and a list of errors that can itself
 * be read as an error. Both hold references, so what they were given stays alive until it is
 * replaced or removed.
 */
#pragma once

#include <vector>

#include "com/errors.h"
#include "idl/hubkit.h"

namespace hubkit {

class ErrorInfoEx final : public com::ErrorObject<ErrorInfoEx, IErrorInfoEx, ICreateErrorInfoEx> {
 public:
  HRESULT get_CustomObject(IUnknown** CustomObject) override;
  HRESULT put_CustomObject(IUnknown* CustomObject) override;

 private:
  com::Ref<IUnknown> customObject_;
};

class ErrorInfoCollection final : public com::ErrorObject<ErrorInfoCollection, IErrorInfoCollection> {
 public:
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_ErrorInfo(int32_t Index, IErrorInfo** ErrorInfo) override;
  HRESULT Add(IErrorInfo* ErrorInfo) override;
  HRESULT Remove(int32_t Index) override;
  HRESULT Clear() override;

 private:
  // With two entries, 0 and 1 pass; an empty list has no valid index.
  bool Has(int32_t index) const { return index >= 0 && static_cast<std::size_t>(index) < entries_.size(); }
  std::vector<com::Ref<IErrorInfo>> entries_;
};

}  // namespace hubkit
