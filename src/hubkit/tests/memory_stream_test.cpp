/*
 * Exercises the memory stream through both of its interfaces: sizes and raw memory through
 * IMemStream, reading and writing through IStream. Both refer to one object, so a change made
 * through one is seen through the other. The cases centre on the edges: gaps behind the end,
 * capacity limits, borrowed blocks, copying into itself and files with a leading number.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "com/module.h"
#include "com/stream.h"
#include "com/testing/host.h"
#include "idl/hubkit.h"
#include "os/files.h"

namespace {

class MemStream : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_EQ(com::CreateObject(CLSID_MemStream, &memory), S_OK);
    stream = memory.As<IStream>();
    ASSERT_TRUE(stream);
  }
  // Returns a copy, which stays valid when a later write moves the block.
  std::string Content() {
    uint8_t* block = nullptr;
    uint32_t size = 0;
    EXPECT_EQ(memory->get_Memory(&block, &size), S_OK);
    return std::string(reinterpret_cast<const char*>(block), size);
  }
  com::Ref<IMemStream> memory;
  com::Ref<IStream> stream;
};

TEST_F(MemStream, WritesOverAndBehindTheEnd) {
  ASSERT_EQ(com::WriteExact(stream, "0123456789", 10), S_OK);
  ASSERT_EQ(stream->Seek(2, STREAM_SEEK_SET, nullptr), S_OK);
  ASSERT_EQ(com::WriteExact(stream, "ab", 2), S_OK);
  // The end is at 10, so the position becomes 3010 and the next write leaves a gap of 3000 bytes,
  // which must read as zeros.
  ASSERT_EQ(stream->Seek(3000, STREAM_SEEK_END, nullptr), S_OK);
  ASSERT_EQ(com::WriteExact(stream, "z", 1), S_OK);
  EXPECT_EQ(Content(), "01ab456789" + std::string(3000, '\0') + "z");
  EXPECT_EQ(stream->Seek(0, 3, nullptr), E_INVALIDARG);
  // The size is now 3011, so this would land before the start.
  EXPECT_EQ(stream->Seek(-4000, STREAM_SEEK_END, nullptr), E_INVALIDARG);
  // The last position allowed. One byte written there would need a size beyond 32 bits.
  ASSERT_EQ(stream->Seek(UINT32_MAX, STREAM_SEEK_SET, nullptr), S_OK);
  EXPECT_EQ(com::WriteExact(stream, "z", 1), E_OUTOFMEMORY);
}

TEST_F(MemStream, SizeGrowsKeepingThePositionAndShrinksLosingIt) {
  ASSERT_EQ(com::WriteExact(stream, "0123", 4), S_OK);
  uint64_t position = 0;
  // The first write reserved 4 + 2048 bytes, so 5000 forces a larger block and the position stays
  // at 4.
  ASSERT_EQ(memory->put_Size(5000), S_OK);
  stream->Seek(0, STREAM_SEEK_CUR, &position);
  EXPECT_EQ(position, 4u);
  // Fits into the block, so the position returns to 0.
  ASSERT_EQ(memory->put_Size(2), S_OK);
  stream->Seek(0, STREAM_SEEK_CUR, &position);
  EXPECT_EQ(position, 0u);
  EXPECT_EQ(Content(), "01");
  ASSERT_EQ(stream->Seek(3, STREAM_SEEK_SET, nullptr), S_OK);
  ASSERT_EQ(com::WriteExact(stream, "x", 1), S_OK);
  // Drops the "x" at index 3 from the content but not from the block; growing to 5 must then clear
  // it.
  ASSERT_EQ(memory->put_Size(1), S_OK);
  ASSERT_EQ(memory->put_Size(5), S_OK);
  EXPECT_EQ(Content(), std::string("0\0\0\0\0", 5));  // nothing of what stood there before
}

TEST_F(MemStream, CopiesToStreamsAndIntoItself) {
  ASSERT_EQ(com::WriteExact(stream, "0123", 4), S_OK);
  stream->Seek(1, STREAM_SEEK_SET, nullptr);
  const com::Ref<IStream> target = com::NewMemoryStream();
  uint64_t read = 0, written = 0;
  EXPECT_EQ(stream->CopyTo(target, 2, &read, &written), S_OK);
  EXPECT_EQ(com::BytesLeft(stream), 1u);
  // Only one of the three bytes behind position 1 is left, so it is copied but the call fails.
  EXPECT_EQ(stream->CopyTo(target, 2, &read, &written), E_FAIL);
  EXPECT_EQ(read, 1u);
  EXPECT_EQ(written, 1u);
  target->Seek(0, STREAM_SEEK_SET, nullptr);
  EXPECT_EQ(com::BytesLeft(target), 3u);

  ASSERT_EQ(memory->put_Size(4000), S_OK);
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  // Reading moves the position to 4000, so the same stream writes its copy there and has to
  // enlarge its block while copying. The content doubles to 8000 bytes.
  EXPECT_EQ(stream->CopyTo(stream, 4000, nullptr, nullptr), S_OK);
  EXPECT_EQ(Content().substr(4000, 4), "0123");

  STATSTG stat;
  EXPECT_EQ(stream->Stat(&stat, STATFLAG_NONAME), S_OK);
  EXPECT_EQ(stat.cbSize, 8000u);
  EXPECT_EQ(stat.pwcsName, nullptr);
}

TEST_F(MemStream, LeavesBorrowedMemoryAlone) {
  uint8_t borrowed[] = {'a', 'b', 'c'};
  ASSERT_EQ(memory->AttachToMemory(borrowed, 3, VARIANT_FALSE), S_OK);
  // Refused although one byte would fit into the three.
  EXPECT_EQ(com::WriteExact(stream, "x", 1), E_FAIL);
  uint8_t other[] = {'d', 'e'};
  // Two bytes would fit as well, but the import moves to an own block and leaves the borrowed one
  // unchanged.
  ASSERT_EQ(memory->ImportFromMemory(other, 2), S_OK);
  EXPECT_EQ(Content(), "de");
  EXPECT_EQ(borrowed[0], 'a');

  // Comes from malloc because the stream takes it over and will reallocate and free it.
  auto* given = static_cast<uint8_t*>(std::malloc(1));
  *given = 'g';
  ASSERT_EQ(memory->AttachToMemory(given, 1, VARIANT_TRUE), S_OK);
  ASSERT_EQ(stream->Seek(1, STREAM_SEEK_SET, nullptr), S_OK);
  // The block is full at one byte, so this write enlarges the adopted block and must keep the "g".
  ASSERT_EQ(com::WriteExact(stream, "h", 1), S_OK);
  EXPECT_EQ(Content(), "gh");
}

TEST_F(MemStream, FilesStartWithTheirNumber) {
  const com::String name((com::testing::CaseFolder() / u"sample.usr").text());
  // Win32 error 2 tells that the file does not exist.
  EXPECT_EQ(memory->LoadFromFile(19, name.get()), HRESULT_FROM_WIN32(2));
  // Saving an empty stream still writes the number, so loading finds it and yields no content.
  ASSERT_EQ(memory->SaveToFile(19, name.get(), VARIANT_FALSE), S_OK);
  EXPECT_EQ(memory->LoadFromFile(19, name.get()), S_OK);
  EXPECT_EQ(Content(), "");

  ASSERT_EQ(com::WriteExact(stream, "metre", 5), S_OK);
  // Without CreateAlways an existing file is not replaced; error 80 tells that it exists.
  EXPECT_EQ(memory->SaveToFile(19, name.get(), VARIANT_FALSE), HRESULT_FROM_WIN32(80));
  ASSERT_EQ(memory->SaveToFile(19, name.get(), VARIANT_TRUE), S_OK);
  // Emptied so that the text checked at the end can only come from the file.
  ASSERT_EQ(memory->put_Size(0), S_OK);
  EXPECT_EQ(memory->LoadFromFile(20, name.get()), E_FAIL);
  ASSERT_EQ(memory->LoadFromFile(19, name.get()), S_OK);
  EXPECT_EQ(Content(), "metre");
}

}  // namespace
