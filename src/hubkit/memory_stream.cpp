/*
 * Keeps a stream's bytes in one contiguous block that is either owned or borrowed from the caller.
 * Reading, writing and seeking share one position, which may lie behind the end. Growing goes
 * through Grow, which may move the block, so a pointer from get_Memory holds only until the next
 * call that changes the block. Files are read and written as a whole.
 */
#include "hubkit/memory_stream.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <vector>

#include "com/answer.h"
#include "os/files.h"

namespace hubkit {

namespace {

constexpr uint32_t kSlack = 2048;  // beyond each write that makes the block grow

}  // namespace

HRESULT MemoryStream::get_Size(uint32_t* Size) { return com::Answer(size_, Size); }

HRESULT MemoryStream::GetSize(uint64_t* size) { return com::Answer(size_, size); }

HRESULT MemoryStream::get_Memory(uint8_t** Memory, uint32_t* Size) {
  if (!Memory || !Size) return E_POINTER;
  *Memory = block_;
  *Size = size_;
  return S_OK;
}

void MemoryStream::DropBlock() {
  // A borrowed block stays with the caller and is only forgotten.
  if (owned_) std::free(block_);
  block_ = nullptr;
  size_ = capacity_ = position_ = 0;
  owned_ = false;
}

// Makes the block an own one of `capacity` bytes; an own one keeps its content.
HRESULT MemoryStream::Grow(uint64_t capacity) {
  if (capacity > UINT32_MAX) return E_OUTOFMEMORY;
  // A borrowed pointer must not reach realloc; null makes it allocate afresh. At least one byte is
  // requested, since realloc with zero may return null, which would look like a failure. When it
  // fails, the old block and all fields are unchanged.
  void* block = std::realloc(owned_ ? block_ : nullptr, std::max<std::size_t>(capacity, 1));
  if (!block) return E_OUTOFMEMORY;
  // The borrowed bytes are not taken along, so none of the new block counts as content yet.
  if (!owned_) size_ = 0;
  block_ = static_cast<uint8_t*>(block);
  capacity_ = static_cast<uint32_t>(capacity);
  owned_ = true;
  return S_OK;
}

HRESULT MemoryStream::AttachToMemory(uint8_t* Memory, uint32_t Size, VARIANT_BOOL TransferOwnership) {
  if (!Memory && Size) return E_POINTER;
  DropBlock();
  block_ = Memory;
  size_ = capacity_ = Size;
  // A block handed over must come from malloc, because it later goes to free or realloc.
  owned_ = TransferOwnership != VARIANT_FALSE;
  return S_OK;
}

HRESULT MemoryStream::ImportFromMemory(uint8_t* Memory, uint32_t Size) {
  if (!Memory && Size) return E_POINTER;
  // A borrowed block is replaced even if Size would fit, so the caller's memory is not
  // overwritten.
  if (!owned_ || capacity_ < Size) RETURN_IF_FAILED(Grow(Size));
  // Memory may point into the present block, so the ranges can overlap.
  if (Size) std::memmove(block_, Memory, Size);
  size_ = Size;
  position_ = 0;
  return S_OK;
}

HRESULT MemoryStream::Read(void* data, uint32_t size, uint32_t* read) {
  if (read) *read = 0;
  if (!data && size) return E_POINTER;
  // The inner minimum keeps the subtraction from wrapping when the position is behind the end:
  // with size 10 and position 3010, count is 0 and the call still succeeds.
  const uint32_t count = std::min(size, size_ - std::min(position_, size_));
  if (count) std::memcpy(data, block_ + position_, count);
  position_ += count;
  if (read) *read = count;
  return S_OK;
}

HRESULT MemoryStream::Write(const void* data, uint32_t size, uint32_t* written) {
  if (written) *written = 0;
  if (!data && size) return E_POINTER;
  // Borrowed memory is refused even where the bytes would fit. A new stream has capacity 0 and
  // passes.
  if (!owned_ && capacity_ > 0) return E_FAIL;
  // Added in 64 bits, so a position near UINT32_MAX cannot wrap; Grow refuses the sum instead.
  const uint64_t end = uint64_t{position_} + size;
  // Writing 10 bytes to a new stream reserves 2058, so small writes that follow need no
  // reallocation.
  if (end > capacity_) RETURN_IF_FAILED(Grow(end + kSlack));
  // Fills the gap left by seeking behind the end, which would otherwise show stale or
  // uninitialised bytes.
  if (position_ > size_) std::memset(block_ + size_, 0, position_ - size_);
  if (size) std::memcpy(block_ + position_, data, size);
  position_ = static_cast<uint32_t>(end);
  size_ = std::max(size_, position_);
  if (written) *written = size;
  return S_OK;
}

HRESULT MemoryStream::Seek(int64_t move, uint32_t origin, uint64_t* position) {
  if (origin > STREAM_SEEK_END) return E_INVALIDARG;
  const int64_t from = origin == STREAM_SEEK_SET ? 0 : origin == STREAM_SEEK_CUR ? position_ : size_;
  // Both limits are tested before adding, so the sum cannot overflow. From 10, a move may go from
  // -10 up to UINT32_MAX - 10.
  if (move < -from || move > UINT32_MAX - from) return E_INVALIDARG;
  position_ = static_cast<uint32_t>(from + move);
  if (position) *position = position_;
  return S_OK;
}

HRESULT MemoryStream::SetSize(uint64_t size) {
  if (size > capacity_) {
    RETURN_IF_FAILED(Grow(size));
  } else {
    position_ = 0;
  }
  // Shrinking leaves old bytes in the block, so they are cleared when the size grows over them
  // again.
  if (owned_ && size > size_) std::memset(block_ + size_, 0, size - size_);
  size_ = static_cast<uint32_t>(size);
  return S_OK;
}

HRESULT MemoryStream::CopyTo(IStream* target, uint64_t size, uint64_t* read, uint64_t* written) {
  if (!target) return STG_E_INVALIDPOINTER;
  return com::Guard([&]() -> HRESULT {
    // By a copy: the target may be this stream, whose block then moves.
    std::vector<uint8_t> bytes(std::min<uint64_t>(size, size_ - std::min(position_, size_)));
    uint32_t count = 0, stored = 0;
    Read(bytes.data(), static_cast<uint32_t>(bytes.size()), &count);
    const HRESULT result = target->Write(bytes.data(), count, &stored);
    if (read) *read = count;
    if (written) *written = stored;
    // With one byte left and two requested, that byte is copied, the position advances and the
    // result is E_FAIL.
    return SUCCEEDED(result) && count == size && stored == size ? S_OK : E_FAIL;
  });
}

HRESULT MemoryStream::Stat(STATSTG* stat, uint32_t flags) {
  if (!stat) return STG_E_INVALIDPOINTER;
  *stat = {.pwcsName = flags == STATFLAG_NONAME ? nullptr : com::AllocateText(u""),
           .type = STGTY_LOCKBYTES,
           .cbSize = size_};
  return S_OK;
}

HRESULT MemoryStream::SaveToFile(int32_t MagicNumber, BSTR FileName, VARIANT_BOOL CreateAlways) {
  if (!FileName) return E_INVALIDARG;
  return com::Guard([&] {
    std::string bytes;
    // A positive number leads the file as its four bytes in memory order.
    if (MagicNumber > 0) bytes.assign(reinterpret_cast<const char*>(&MagicNumber), sizeof MagicNumber);
    if (size_) bytes.append(reinterpret_cast<const char*>(block_), size_);
    const os::Path path(com::View(FileName));
    return com::ResultOf(CreateAlways ? os::ReplaceFile(path, bytes)
                                      : os::WriteFile(path, bytes, os::OpenMode::CreateNew));
  });
}

HRESULT MemoryStream::LoadFromFile(int32_t MagicNumber, BSTR FileName) {
  if (!FileName) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    std::string bytes;
    RETURN_IF_FAILED(com::ResultOf(os::ReadFile(os::Path(com::View(FileName)), &bytes)));
    std::string_view content = bytes;
    if (MagicNumber != 0) {
      // The length is tested first so that the comparison stays inside the file's bytes. A
      // mismatch returns before the stream is touched.
      if (content.size() < sizeof MagicNumber ||
          std::memcmp(content.data(), &MagicNumber, sizeof MagicNumber) != 0) {
        return E_FAIL;
      }
      content.remove_prefix(sizeof MagicNumber);
    }
    RETURN_IF_FAILED(SetSize(content.size()));
    // SetSize keeps the position when it has to grow the block.
    position_ = 0;
    if (!content.empty()) std::memcpy(block_, content.data(), content.size());
    return S_OK;
  });
}

}  // namespace hubkit
