// The base of the small objects that describe columns and cells. Their stored form begins with a version,
// u16 1; their own part follows, as each class tells.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/stream.h"
#include "common/stream_items.h"

namespace gridworks {

inline constexpr uint16_t kStoredVersion = 1;

template <class Self, const CLSID& clsid, class... Interfaces>
class StoredObject : public com::Object<Self, Interfaces..., IPersistStream> {
 public:
  HRESULT GetClassID(CLSID* out) override { return com::Answer(clsid, out); }
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override {
    if (!stream) return E_POINTER;
    uint16_t version = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &version));
    if (version > kStoredVersion) return E_FAIL;
    RETURN_IF_FAILED(com::Guard([&] { return Read(stream); }));
    dirty_ = false;
    return S_OK;
  }
  HRESULT Save(IStream* stream, bool clearDirty) override {
    if (!stream) return E_POINTER;
    RETURN_IF_FAILED(com::WriteValue(stream, kStoredVersion));
    RETURN_IF_FAILED(com::Guard([&] { return Write(stream, clearDirty); }));
    if (clearDirty) dirty_ = false;
    return S_OK;
  }
  HRESULT GetSizeMax(uint64_t* size) override {
    if (!size) return E_POINTER;
    *size = sizeof(kStoredVersion);
    return AddSize(size);
  }

 protected:
  virtual HRESULT Read(IStream* stream) = 0;
  virtual HRESULT Write(IStream* stream, bool clearDirty) = 0;
  virtual HRESULT AddSize(uint64_t* size) = 0;

  template <class T>
  HRESULT Put(T* member, T value) {
    *member = std::move(value);
    dirty_ = true;
    return S_OK;
  }

 private:
  bool dirty_ = false;
};

}  // namespace gridworks
