#pragma once

#include "com/errors.h"
#include "com/stream.h"
#include "idl/hubkit.h"

namespace hubkit {

// Content in one block from malloc, or in a block of the caller's. Sizes and positions have 32 bits.
class MemoryStream final : public com::Object<MemoryStream, IMemStream, IStream, com::ReportsErrors<>> {
 public:
  void FinalRelease() { DropBlock(); }

  HRESULT get_Size(uint32_t* Size) override;
  HRESULT put_Size(uint32_t Size) override { return SetSize(Size); }
  HRESULT SaveToFile(int32_t MagicNumber, BSTR FileName, VARIANT_BOOL CreateAlways) override;
  HRESULT LoadFromFile(int32_t MagicNumber, BSTR FileName) override;
  HRESULT AttachToMemory(uint8_t* Memory, uint32_t Size, VARIANT_BOOL TransferOwnership) override;
  HRESULT ImportFromMemory(uint8_t* Memory, uint32_t Size) override;
  HRESULT get_Memory(uint8_t** Memory, uint32_t* Size) override;

  HRESULT Read(void* data, uint32_t size, uint32_t* read) override;
  HRESULT Write(const void* data, uint32_t size, uint32_t* written) override;
  HRESULT Seek(int64_t move, uint32_t origin, uint64_t* position) override;
  // Keeps the position when the block grows, else sets it to 0.
  HRESULT SetSize(uint64_t size) override;
  HRESULT GetSize(uint64_t* size) override;
  // E_FAIL: fewer than `size` bytes were read or written.
  HRESULT CopyTo(IStream* target, uint64_t size, uint64_t* read, uint64_t* written) override;
  HRESULT Stat(STATSTG* stat, uint32_t flags) override;

 private:
  HRESULT Grow(uint64_t capacity);
  void DropBlock();

  uint8_t* block_ = nullptr;
  uint32_t size_ = 0;
  uint32_t capacity_ = 0;
  uint32_t position_ = 0;  // may stand behind the end
  bool owned_ = false;
};

}  // namespace hubkit
