/*
 * Checks the storages and streams in a file through the Vz32Ole functions: what is kept, what is
 * refused and what a damaged file does. Each case builds a file at `path`, lets go of its handles
 * and opens the file again, so the content has to come from the disk. Where handles are held on
 * purpose, the checks are about sharing or about elements deleted meanwhile.
 */
#include "sysbits/storage.h"

#include <gtest/gtest.h>

#include "com/testing/host.h"
#include "os/files.h"

namespace {

class Storage : public testing::Test {
 protected:
  // Reads the whole stream; the length is passed on, so zeros within the content survive.
  static std::string Content(IStream* stream) {
    std::vector<std::byte> content;
    EXPECT_EQ(com::ReadAll(stream, &content), S_OK);
    return std::string(reinterpret_cast<const char*>(content.data()), content.size());
  }
  // Opens the file anew for reading and lets go of it on return. "none" means that there is no
  // such stream, "" that it exists but is empty.
  std::string Stored(std::u16string_view name) {
    const Vz32Storage file = Vz32OleOpenStgFile(false, path);
    const auto stream = Vz32OleOpenStream(false, file, name);
    return stream ? Content(stream) : "none";
  }

  const os::Path path = com::testing::CaseFolder() / u"layout.dat";
  Vz32Error error;
};

// Ten bytes are cut to four, then one is written at position 6. The gap at 4 and 5 has to hold
// zeros, which makes seven bytes in all.
TEST_F(Storage, KeepsATreeOfStreams) {
  {
    const Vz32Storage file = Vz32OleCreateStgFile(path);
    const Vz32Storage folder = Vz32OleCreateStorage(file, u"Größen");
    const auto stream = Vz32OleCreateStream(folder, u"Columns");
    ASSERT_TRUE(Vz32OleWriteStream(stream, "0123456789", 10));
    ASSERT_EQ(stream->SetSize(4), S_OK);
    ASSERT_EQ(stream->Seek(6, STREAM_SEEK_SET, nullptr), S_OK);
    ASSERT_TRUE(Vz32OleWriteStream(stream, "x", 1));
    // The result is dropped at once, which leaves an empty stream whose name begins like the
    // other's; finding "Columns" must not confuse the two.
    Vz32OleCreateStream(folder, u"Columns2");
  }
  const Vz32Storage file = Vz32OleOpenStgFile(false, path);
  CVz32OleEnumElements elements;
  ASSERT_TRUE(elements.EnumElements(file));
  ASSERT_EQ(elements.Size(), 1);
  EXPECT_EQ(elements.GetAt(0).name, u"Größen");
  const Vz32Storage folder = Vz32OleOpenStorage(false, file, u"Größen");
  ASSERT_TRUE(folder);
  Vz32Element found;
  EXPECT_TRUE(Vz32OleFindElement(folder, u"Columns", Vz32Element::Any, &found));
  EXPECT_EQ(found.size, 7u);
  EXPECT_FALSE(Vz32OleFindElement(folder, u"Columns", Vz32Element::Storage, &found));
  EXPECT_FALSE(Vz32OleFindElement(folder, u"columns", Vz32Element::Any, &found));
  // `stream` stays open to the end of the case, so opening it a second time below is a sharing
  // violation.
  const auto stream = Vz32OleOpenStream(false, folder, u"Columns", &found);
  EXPECT_EQ(found.type, Vz32Element::Stream);
  EXPECT_EQ(Content(stream), std::string("0123\0\0x", 7));
  EXPECT_FALSE(Vz32OleWriteStream(stream, "y", 1, &error));
  EXPECT_EQ(error.code, ERROR_ACCESS_DENIED);
  EXPECT_FALSE(Vz32OleOpenStream(false, folder, u"Columns", nullptr, &error));
  EXPECT_EQ(error.code, ERROR_SHARING_VIOLATION);
  EXPECT_FALSE(Vz32OleCreateStream(folder, u"new", nullptr, &error));
}

TEST_F(Storage, DeletedElementsTakeNoMoreWrites) {
  const Vz32Storage file = Vz32OleCreateStgFile(path);
  const Vz32Storage folder = Vz32OleCreateStorage(file, u"a");
  const auto stream = Vz32OleCreateStream(folder, u"b");
  // Takes the stream "b" along with its folder, though both are still held. They remain usable as
  // objects, but writing and listing fail.
  ASSERT_TRUE(Vz32OleDeleteElement(file, u"a"));
  EXPECT_FALSE(Vz32OleWriteStream(stream, "x", 1, &error));
  EXPECT_EQ(error.code, ERROR_FILE_NOT_FOUND);
  EXPECT_FALSE(Vz32OleDeleteElement(file, u"a", &error));
  CVz32OleEnumElements elements;
  EXPECT_TRUE(elements.EnumElements(file));
  EXPECT_EQ(elements.Size(), 0);
  EXPECT_FALSE(elements.EnumElements(folder, &error));
}

TEST_F(Storage, LosesOnlyTheEntryThatACrashCut) {
  EXPECT_FALSE(Vz32OleOpenStgFile(true, path, &error));
  EXPECT_EQ(error.code, ERROR_FILE_NOT_FOUND);
  // The handles go at the end of each round, so the second round can open the file to write. The
  // last entry is then the "text" of "b".
  for (const char16_t* name : {u"a", u"b"}) {
    const Vz32Storage file = name[0] == u'a' ? Vz32OleCreateStgFile(path) : Vz32OleOpenStgFile(true, path);
    ASSERT_TRUE(Vz32OleWriteStream(Vz32OleCreateStream(file, name), "text", 4));
  }
  std::string bytes;
  ASSERT_TRUE(os::ReadFile(path, &bytes).ok());
  // One missing byte makes that last entry incomplete. The entry that added "b" is whole, so "b"
  // exists but is empty.
  ASSERT_TRUE(os::WriteFile(path, bytes.substr(0, bytes.size() - 1)).ok());
  EXPECT_EQ(Stored(u"a"), "text");
  EXPECT_EQ(Stored(u"b"), "");
  {
    const Vz32Storage file = Vz32OleOpenStgFile(true, path);  // goes on behind the last whole entry
    ASSERT_TRUE(Vz32OleWriteStream(Vz32OleCreateStream(file, u"c"), "more", 4));
  }
  EXPECT_EQ(Stored(u"c"), "more");

  // 8 bytes of signature come first, then 12 of sizes and checksum, so the first body starts at
  // 20. Changing byte 8 breaks the match of the size with its inverse, byte 20 the checksum.
  for (const std::size_t damaged : {8, 20}) {  // the size of the first entry, its body
    // Starts from `bytes`, read before the cut, so the one changed byte is the only damage.
    std::string changed = bytes;
    ++changed[damaged];
    ASSERT_TRUE(os::WriteFile(path, changed).ok());
    EXPECT_FALSE(Vz32OleOpenStgFile(true, path, &error));
    EXPECT_EQ(error.code, 1392u);
  }
}

// Ten writes over the same 50000 bytes leave more than 500000 in the file, of which only the last
// 50000 count.
TEST_F(Storage, ForgetsThePast) {
  const std::string block(50000, 'a');
  {
    const Vz32Storage file = Vz32OleCreateStgFile(path);
    const auto stream = Vz32OleCreateStream(file, u"a");
    for (int i = 0; i < 10; ++i) {
      ASSERT_EQ(stream->Seek(0, STREAM_SEEK_SET, nullptr), S_OK);
      ASSERT_TRUE(Vz32OleWriteStream(stream, block.data(), static_cast<uint32_t>(block.size())));
    }
  }
  os::FileInfo before, after;
  ASSERT_TRUE(os::GetFileInfo(path, &before).ok());
  // Opening to write is enough to shorten the file; the result is dropped, so the file is free
  // again for Stored.
  Vz32OleOpenStgFile(true, path);
  ASSERT_TRUE(os::GetFileInfo(path, &after).ok());
  EXPECT_GT(before.size, 10 * block.size());
  EXPECT_LT(after.size, 2 * block.size());
  EXPECT_EQ(Stored(u"a"), block);
}

}  // namespace
