/*
 * Provides a stream over a byte vector and helpers that work on any IStream. MemoryStream keeps
 * one position for reading and writing, which may lie past the end of the content. ReadExact and
 * WriteExact turn calls that may move fewer bytes than asked into all or failure, and ReadAll
 * builds on ReadExact.
 */
#include "com/stream.h"

#include <algorithm>
#include <cstring>

#include "com/object.h"

namespace com {

namespace {

class MemoryStream final : public Object<MemoryStream, IStream> {
 public:
  HRESULT FinalConstruct(std::vector<std::byte> content) {
    content_ = std::move(content);
    return S_OK;
  }

  HRESULT Read(void* data, uint32_t size, uint32_t* read) override {
    if (read) *read = 0;
    if (!data && size) return E_POINTER;
    // At or past the end nothing is left, and the read succeeds with a count of 0; ReadExact is
    // what makes a failure of that.
    const uint64_t left = position_ < content_.size() ? content_.size() - position_ : 0;
    const auto count = static_cast<uint32_t>(std::min<uint64_t>(size, left));
    if (count) std::memcpy(data, content_.data() + position_, count);
    position_ += count;
    if (read) *read = count;
    return S_OK;
  }

  HRESULT Write(const void* data, uint32_t size, uint32_t* written) override {
    if (written) *written = 0;
    if (size == 0) return S_OK;
    if (!data) return E_POINTER;
    return Guard([&]() -> HRESULT {
      if (position_ > kLimit - size) return E_OUTOFMEMORY;
      // Growing fills any gap with zeros: with 4 bytes of content and the position at 6, writing 2
      // bytes gives 8, of which bytes 4 and 5 are zero.
      if (position_ + size > content_.size()) content_.resize(position_ + size);
      std::memcpy(content_.data() + position_, data, size);
      position_ += size;
      if (written) *written = size;
      return S_OK;
    });
  }

  HRESULT Seek(int64_t move, uint32_t origin, uint64_t* position) override {
    if (origin > STREAM_SEEK_END) return E_INVALIDARG;
    const uint64_t from = origin == STREAM_SEEK_SET   ? 0
                          : origin == STREAM_SEEK_CUR ? position_
                                                      : content_.size();
    // Compares magnitudes, so nothing overflows. From 10 with a move of -3, the magnitude is 3 and
    // 10 < 3 is false; the unsigned addition below then wraps around to 7.
    if (move < 0 ? from < 0 - static_cast<uint64_t>(move) : static_cast<uint64_t>(move) > kLimit - from) {
      return E_INVALIDARG;
    }
    position_ = from + static_cast<uint64_t>(move);
    if (position) *position = position_;
    return S_OK;
  }

  HRESULT SetSize(uint64_t size) override {
    return Guard([&]() -> HRESULT {
      if (size > kLimit) return E_OUTOFMEMORY;
      // The position stays where it is, so after shrinking it may stand behind the new end.
      content_.resize(size);
      return S_OK;
    });
  }

  HRESULT GetSize(uint64_t* size) override {
    if (!size) return E_POINTER;
    *size = content_.size();
    return S_OK;
  }

 private:
  static constexpr uint64_t kLimit = uint64_t{1} << 40;
  std::vector<std::byte> content_;
  uint64_t position_ = 0;  // may stand behind the end
};

}  // namespace

HRESULT ReadExact(IStream* stream, void* data, std::size_t size) {
  if (!stream) return E_POINTER;
  auto* to = static_cast<std::byte*>(data);
  while (size > 0) {
    uint32_t read = 0;
    // Read takes a 32-bit size, so larger amounts go in pieces of at most 1 GiB.
    RETURN_IF_FAILED(stream->Read(to, static_cast<uint32_t>(std::min<std::size_t>(size, 1u << 30)), &read));
    // A count of 0 would loop forever, and one above `size` would make the subtraction below wrap
    // around.
    if (read == 0 || read > size) return E_FAIL;
    to += read;
    size -= read;
  }
  return S_OK;
}

HRESULT WriteExact(IStream* stream, const void* data, std::size_t size) {
  if (!stream) return E_POINTER;
  auto* from = static_cast<const std::byte*>(data);
  while (size > 0) {
    uint32_t written = 0;
    RETURN_IF_FAILED(
        stream->Write(from, static_cast<uint32_t>(std::min<std::size_t>(size, 1u << 30)), &written));
    if (written == 0 || written > size) return E_FAIL;
    from += written;
    size -= written;
  }
  return S_OK;
}

uint64_t BytesLeft(IStream* stream) {
  uint64_t size = 0, position = 0;
  // A failure gives 0, just like the real end of the stream; callers can't tell them apart.
  if (!stream || FAILED(stream->GetSize(&size)) || FAILED(stream->Seek(0, STREAM_SEEK_CUR, &position))) {
    return 0;
  }
  return position < size ? size - position : 0;
}

Ref<IStream> NewMemoryStream(std::vector<std::byte> content) {
  return Make<MemoryStream>(std::move(content));
}

HRESULT ReadAll(IStream* stream, std::vector<std::byte>* content) {
  if (!stream || !content) return E_POINTER;
  uint64_t size = 0, position = 0;
  RETURN_IF_FAILED(stream->GetSize(&size));
  RETURN_IF_FAILED(stream->Seek(0, STREAM_SEEK_CUR, &position));
  RETURN_IF_FAILED(stream->Seek(0, STREAM_SEEK_SET, nullptr));
  const HRESULT result = Guard([&]() -> HRESULT {
    content->resize(size);
    return ReadExact(stream, content->data(), size);
  });
  // The caller's position is restored before the result of the read is looked at, so a failed read
  // doesn't move it either.
  RETURN_IF_FAILED(stream->Seek(static_cast<int64_t>(position), STREAM_SEEK_SET, nullptr));
  return result;
}

}  // namespace com
