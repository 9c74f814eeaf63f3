#include "os/files.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "folder.h"
#include "os/folder_watch.h"
#include "os/memory.h"
#include "os/numbers.h"
#include "os/text.h"

namespace {

using os::Path;
using Files = InFolder;

TEST(Paths, Parts) {
  struct Case {
    const char16_t *path, *drive, *folder, *name, *stem, *extension;
  };
  const Case cases[] = {
      {u"C:\\data\\a.b.txt", u"C:", u"C:\\data", u"a.b.txt", u"a.b", u".txt"},
      {u"C:\\a", u"C:", u"C:\\", u"a", u"a", u""},
      {u"C:a.txt", u"C:", u"C:", u"a.txt", u"a", u".txt"},
      {u"/usr/share//a", u"", u"/usr/share", u"a", u"a", u""},
      {u"/a", u"", u"/", u"a", u"a", u""},
      {u"a.d/b\\c", u"", u"a.d/b", u"c", u"c", u""},
      {u".hidden", u"", u"", u".hidden", u".hidden", u""},
      {u"..", u"", u"", u"..", u"..", u""},
      {u"", u"", u"", u"", u"", u""},
  };
  for (const Case& c : cases) {
    const Path path(c.path);
    EXPECT_EQ(path.Drive(), c.drive) << os::ToUtf8(c.path);
    EXPECT_EQ(path.Folder().text(), c.folder) << os::ToUtf8(c.path);
    EXPECT_EQ(path.Name(), c.name) << os::ToUtf8(c.path);
    EXPECT_EQ(path.Stem(), c.stem) << os::ToUtf8(c.path);
    EXPECT_EQ(path.Extension(), c.extension) << os::ToUtf8(c.path);
  }
}

TEST(Paths, JoinAndNormalise) {
  EXPECT_EQ((Path(u"C:\\a") / u"b").text(), u"C:\\a\\b");
  EXPECT_EQ((Path(u"a\\") / u"b").text(), u"a\\b");
  EXPECT_EQ((Path(u"/a") / u"b").text(), u"/a/b");
  EXPECT_EQ((Path(u"/a") / u"/b").text(), u"/b");
  EXPECT_EQ(Path(u"/a/./b//..\\c/").Absolute().text(), u"/a/c");
  EXPECT_EQ(Path(u"/..").Absolute().text(), u"/");
  EXPECT_EQ(Path(u"x").Absolute(), os::CurrentFolder() / u"x");
  for (const auto& [path, relative] : {std::pair(u"/maps/a.gdb", u"./a.gdb"),
                                       {u"/maps/b/a.gdb", u"b/a.gdb"},
                                       {u"/old/a.gdb", u"../old/a.gdb"},
                                       {u"/mapsold/a.gdb", u"../mapsold/a.gdb"},
                                       {u"D:\\a.gdb", u"D:\\a.gdb"}}) {
    EXPECT_EQ(Path(path).RelativeTo(u"/maps/plan.map").text(), relative);
    EXPECT_EQ(Path(path).RelativeTo(u"/maps/").text(), relative);
  }
  EXPECT_EQ(Path(u"a/b.txt").WithExtension(u".htm").text(), u"a/b.htm");
  EXPECT_EQ(Path(u"a\\b"), Path(u"a/b"));
  const std::string latin = "M\xFCller \xC3\xBC\xE2\x82.txt";
  EXPECT_EQ(Path::FromNative(latin).Native(), latin);
}

TEST_F(Files, AreSharedAsBothSidesAllow) {
  using enum os::Access;
  const Path file = folder / u"a.txt";
  ASSERT_TRUE(os::WriteFile(file, "x").ok());
  const struct {
    os::Access first;
    os::Share firstShares;
    os::Access second;
    os::Share secondShares;
    bool together;
  } cases[] = {{Read, os::Share::Read, Read, os::Share::Read, true},
               {Read, os::Share::Nothing, Read, os::Share::ReadWrite, false},
               {Read, os::Share::ReadWrite, Read, os::Share::Nothing, false},
               {Read, os::Share::Write, Read, os::Share::ReadWrite, false},
               {ReadWrite, os::Share::Read, Read, os::Share::ReadWrite, true},
               {ReadWrite, os::Share::Read, Read, os::Share::Read, false},
               {ReadWrite, os::Share::ReadWrite, ReadWrite, os::Share::ReadWrite, true},
               {ReadWrite, os::Share::ReadWrite, ReadWrite, os::Share::Read, false}};
  for (const auto& c : cases) {
    os::File first, second;
    ASSERT_TRUE(first.Open(file, c.first, os::OpenMode::Existing, c.firstShares).ok());
    EXPECT_EQ(second.Open(file, c.second, os::OpenMode::Existing, c.secondShares).code(),
              c.together ? ERROR_SUCCESS : ERROR_SHARING_VIOLATION)
        << &c - cases;
  }
}

TEST_F(Files, OpeningAnswersTheUsualNumbers) {
  const Path file = folder / u"a.txt";
  EXPECT_EQ(os::WriteFile(file, "x", os::OpenMode::Existing).code(), ERROR_FILE_NOT_FOUND);
  EXPECT_TRUE(os::WriteFile(file, "long", os::OpenMode::CreateNew).ok());
  EXPECT_EQ(os::WriteFile(file, "x", os::OpenMode::CreateNew).code(), ERROR_FILE_EXISTS);
  EXPECT_EQ(os::WriteFile(folder / u"none/a", "x").code(), ERROR_PATH_NOT_FOUND);
  EXPECT_EQ(os::WriteFile(folder, "x").code(), ERROR_ACCESS_DENIED);
  EXPECT_EQ(os::WriteFile(u"C:\\a.txt", "x").code(), ERROR_INVALID_DRIVE);
  EXPECT_EQ(os::CreateFolder(folder).code(), ERROR_ALREADY_EXISTS);
  std::string text;
  EXPECT_EQ(os::ReadFile(folder / u"none", &text).code(), ERROR_FILE_NOT_FOUND);

  os::File writer, reader;
  ASSERT_TRUE(writer.Open(file, os::Access::ReadWrite).ok());
  EXPECT_EQ(reader.Open(file, os::Access::Read).code(), ERROR_SHARING_VIOLATION);
  EXPECT_EQ(os::WriteFile(file, "").code(), ERROR_SHARING_VIOLATION);
  EXPECT_EQ(writer.Size(), 4u);
  writer.Close();
  ASSERT_TRUE(os::SetReadOnly(file, true).ok());
  EXPECT_EQ(os::WriteFile(file, "x").code(), ERROR_ACCESS_DENIED);
  EXPECT_EQ(os::ReplaceFile(file, "x").code(), ERROR_ACCESS_DENIED);
  EXPECT_EQ(os::DeleteFile(file).code(), ERROR_ACCESS_DENIED);
  ASSERT_TRUE(os::ReadFile(file, &text).ok());
  EXPECT_EQ(text, "long");
}

TEST_F(Files, CopyMoveAndReplace) {
  const Path a = folder / u"a", b = folder / u"b";
  ASSERT_TRUE(os::WriteFile(a, "first").ok());
  ASSERT_TRUE(os::WriteFile(b, "second").ok());
  EXPECT_EQ(os::CopyFile(a, b, false).code(), ERROR_FILE_EXISTS);
  EXPECT_EQ(os::MoveFile(a, b, false).code(), ERROR_ALREADY_EXISTS);
  EXPECT_EQ(os::CopyFile(folder / u"none", b, true).code(), ERROR_FILE_NOT_FOUND);
  std::string text;
  ASSERT_TRUE(os::ReadFile(b, &text).ok());
  EXPECT_EQ(text, "second");
  ASSERT_TRUE(os::CopyFile(a, b, true).ok());
  ASSERT_TRUE(os::CopyFile(a, folder / u"c", false).ok());
  ASSERT_TRUE(os::ReplaceFile(a, "third").ok());
  ASSERT_TRUE(os::MoveFile(a, b, true).ok());
  ASSERT_TRUE(os::ReadFile(b, &text).ok());
  EXPECT_EQ(text, "third");
  std::vector<os::FileInfo> entries;
  ASSERT_TRUE(os::ListFolder(folder, &entries).ok());
  EXPECT_EQ(entries.size(), 2u);  // nothing left beside them
}

TEST_F(Files, Attributes) {
  const Path file = folder / u".a";
  const os::FileTime before = std::chrono::system_clock::now() - std::chrono::seconds(1);
  ASSERT_TRUE(os::WriteFile(file, "abc").ok());
  const os::FileTime old =
      std::chrono::sys_days(std::chrono::May / 4 / 2001) + std::chrono::milliseconds(1500);
  ASSERT_TRUE(os::SetWriteTime(file, old).ok());
  std::vector<os::FileInfo> entries;
  ASSERT_TRUE(os::ListFolder(folder, &entries).ok());
  ASSERT_EQ(entries.size(), 1u);
  EXPECT_EQ(entries[0].path, file);
  EXPECT_EQ(entries[0].written, old);
  EXPECT_EQ(entries[0].size, 3u);
  EXPECT_TRUE(entries[0].hidden);
  EXPECT_FALSE(entries[0].folder);
  if (entries[0].created) {
    EXPECT_GT(*entries[0].created, before);
  }
  EXPECT_GT(os::FreeSpace(folder).value_or(0), 0u);
  EXPECT_EQ(os::ToCrLf("a\nb"), "a\r\nb");
  EXPECT_EQ(os::FromCrLf("a\r\nb\r"), "a\nb\r");
}

TEST_F(Files, WatchTellsOnce) {
  os::FolderWatch watch;
  EXPECT_EQ(watch.Watch(folder / u"none").code(), ERROR_FILE_NOT_FOUND);
  ASSERT_TRUE(watch.Watch(folder).ok());
  EXPECT_FALSE(watch.Changed());
  ASSERT_TRUE(os::WriteFile(folder / u"a", "x").ok());
  EXPECT_TRUE(watch.Changed());
  EXPECT_FALSE(watch.Changed());
  ASSERT_TRUE(os::MoveFile(folder / u"a", folder / u"b", false).ok());
  EXPECT_TRUE(watch.Changed());
}

TEST_F(Files, MappedMemoryReachesTheFile) {
  const Path file = folder / u"a";
  os::MappedMemory memory;
  ASSERT_TRUE(os::WriteFile(file, "").ok());
  EXPECT_EQ(memory.MapFile(file, true).code(), ERROR_FILE_INVALID);
  ASSERT_TRUE(os::WriteFile(file, "abc").ok());
  ASSERT_TRUE(memory.MapFile(file, true).ok());
  memory.bytes()[1] = 'x';
  memory.Close();
  std::string text;
  ASSERT_TRUE(os::ReadFile(file, &text).ok());
  EXPECT_EQ(text, "axc");
}

TEST(SharedMemory, NameLivesAsLongAsItsUsers) {
  const std::u16string name = u"test/" + os::Digits(::getpid());
  os::MappedMemory first, second, third;
  EXPECT_EQ(first.OpenShared(name).code(), ERROR_FILE_NOT_FOUND);
  ASSERT_TRUE(first.CreateShared(name, 100).ok());
  EXPECT_EQ(second.CreateShared(name, 100).code(), ERROR_ALREADY_EXISTS);
  ASSERT_TRUE(second.OpenShared(name).ok());
  first.bytes()[99] = 7;
  first.Close();
  EXPECT_EQ(second.bytes()[99], 7);
  ASSERT_TRUE(third.OpenShared(name).ok());
  third.Close();
  second.Close();
  EXPECT_EQ(second.OpenShared(name).code(), ERROR_FILE_NOT_FOUND);

  const pid_t child = ::fork();
  if (child == 0) {
    const bool created = first.CreateShared(name, 100).ok();
    ::_exit(created ? 0 : 1);  // without closing, as after a crash
  }
  int status = -1;
  ::waitpid(child, &status, 0);
  ASSERT_EQ(status, 0);
  EXPECT_TRUE(first.CreateShared(name, 10).ok());
}

// Systems clear such places while programs run for weeks.
TEST_F(Files, TheTemporaryFolderComesBack) {
  const os::Path folder = os::TemporaryFolder();
  ::setenv("TMPDIR", folder.Native().c_str(), 1);
  const os::Path inner = os::TemporaryFolder();
  ASSERT_NE(inner.text(), folder.text());
  ASSERT_TRUE(os::DeleteFolderTree(inner).ok());
  EXPECT_TRUE(os::FolderExists(os::TemporaryFolder()));
  EXPECT_TRUE(os::DeleteFolderTree(inner).ok());
  ::unsetenv("TMPDIR");
}

}  // namespace
