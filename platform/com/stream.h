// Streams and objects that keep themselves in one. All stored numbers are little-endian.
#pragma once

#include <vector>

#include "com/ref.h"
#include "com/text.h"

enum : uint32_t { STREAM_SEEK_SET = 0, STREAM_SEEK_CUR = 1, STREAM_SEEK_END = 2 };

struct ISequentialStream : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0C733A30-2A1C-11CE-ADE5-00AA0044773D}"_guid;
  // A short read is S_OK with the count that was read.
  virtual HRESULT Read(void* data, uint32_t size, uint32_t* read) = 0;
  virtual HRESULT Write(const void* data, uint32_t size, uint32_t* written) = 0;
};

enum : uint32_t { STATFLAG_DEFAULT = 0, STATFLAG_NONAME = 1 };
enum : uint32_t { STGTY_STREAM = 2, STGTY_LOCKBYTES = 3 };

struct STATSTG {
  BSTR pwcsName = nullptr;  // the caller's
  uint32_t type = 0;
  uint64_t cbSize = 0;
};

// Streams need only what is pure here. What they are asked for is GetSize, not Stat.
struct IStream : ISequentialStream {
  using Base = ISequentialStream;
  static constexpr GUID iid = "{0000000C-0000-0000-C000-000000000046}"_guid;
  virtual HRESULT Seek(int64_t move, uint32_t origin, uint64_t* position) = 0;
  virtual HRESULT SetSize(uint64_t size) = 0;
  virtual HRESULT CopyTo(IStream*, uint64_t, uint64_t*, uint64_t*) { return E_NOTIMPL; }
  virtual HRESULT Commit(uint32_t) { return E_NOTIMPL; }
  virtual HRESULT Revert() { return E_NOTIMPL; }
  virtual HRESULT LockRegion(uint64_t, uint64_t, uint32_t) { return E_NOTIMPL; }
  virtual HRESULT UnlockRegion(uint64_t, uint64_t, uint32_t) { return E_NOTIMPL; }
  virtual HRESULT Stat(STATSTG*, uint32_t) { return E_NOTIMPL; }
  virtual HRESULT Clone(IStream**) { return E_NOTIMPL; }
  virtual HRESULT GetSize(uint64_t* size) = 0;
};

struct IPersist : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0000010C-0000-0000-C000-000000000046}"_guid;
  virtual HRESULT GetClassID(CLSID* clsid) = 0;
};

struct IPersistStream : IPersist {
  using Base = IPersist;
  static constexpr GUID iid = "{00000109-0000-0000-C000-000000000046}"_guid;
  virtual HRESULT IsDirty() = 0;  // S_OK dirty, S_FALSE clean
  virtual HRESULT Load(IStream* stream) = 0;
  virtual HRESULT Save(IStream* stream, bool clearDirty) = 0;
  virtual HRESULT GetSizeMax(uint64_t* size) = 0;  // an upper bound
};

// The same with a start from nothing. An object with this one answers
// IPersistStream only where that is listed too.
struct IPersistStreamInit : IPersist {
  using Base = IPersist;
  static constexpr GUID iid = "{7FD52380-4E07-101B-AE2D-08002B2EC713}"_guid;
  virtual HRESULT IsDirty() = 0;
  virtual HRESULT Load(IStream* stream) = 0;
  virtual HRESULT Save(IStream* stream, bool clearDirty) = 0;
  virtual HRESULT GetSizeMax(uint64_t* size) = 0;
  virtual HRESULT InitNew() = 0;
};

namespace com {

// Exactly `size` bytes or a failure.
COM_EXPORT HRESULT ReadExact(IStream* stream, void* data, std::size_t size);
COM_EXPORT HRESULT WriteExact(IStream* stream, const void* data, std::size_t size);
template <class T>
HRESULT ReadValue(IStream* stream, T* value) {
  static_assert(std::is_trivially_copyable_v<T>);
  return ReadExact(stream, value, sizeof(T));
}
template <class T>
HRESULT WriteValue(IStream* stream, const T& value) {
  static_assert(std::is_trivially_copyable_v<T>);
  return WriteExact(stream, &value, sizeof(T));
}
COM_EXPORT uint64_t BytesLeft(IStream* stream);  // to refuse counts that can't be true

// A growing stream in memory, at position 0; `content` starts it.
COM_EXPORT Ref<IStream> NewMemoryStream(std::vector<std::byte> content = {});
// Everything in a stream, whatever its position, which stays.
COM_EXPORT HRESULT ReadAll(IStream* stream, std::vector<std::byte>* content);

}  // namespace com
