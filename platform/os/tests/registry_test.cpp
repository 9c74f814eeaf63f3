/*
 * Exercises the registry store from two sides: through its keys, and through the raw file in which
 * it keeps HKEY_CURRENT_USER. The fixture points the store at a test folder, and tests call Reopen
 * between writing and reading when the file, not memory, must give the answer. Forked children
 * play other programs: rival writers, a writer killed midway, one that runs out of room. They
 * report by exit code, since a failed expectation in a child wouldn't reach the parent. Further
 * tests overwrite, cut or block the file and check what is still served, refused or set aside.
 */
#include "os/registry.h"

#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <random>

#include "folder.h"
#include "os/text.h"

namespace {

using os::RegistryKey;

// The folder belongs to the base class, so it is there by the time the constructor hands it to the
// store.
class Registry : public InFolder {
 protected:
  Registry() { Reopen(); }

  // As a program that starts now sees it.
  void Reopen() { os::SetRegistryFolder(folder.Native()); }

  // Runs in a process of its own, which must end with 0.
  template <class Body>
  static pid_t Fork(Body body) {
    // The child works on a copy of the parent's memory: it may use what the body captures by
    // reference, but its changes reach the parent through the file alone.
    const pid_t child = ::fork();
    if (child == 0) {
      // Without the _exit after it, the child would return from here and run the rest of the test
      // a second time. _exit also skips destructors, so the child doesn't clean up the parent's
      // fixture.
      body();
      ::_exit(0);
    }
    return child;
  }

  static void Wait(pid_t child) {
    // Starts as a failure, so that a waitpid that fails isn't taken for success. The raw status is
    // 0 just for a normal exit with 0: exit code 2 shows as 512, and death by a signal isn't 0
    // either.
    int status = -1;
    ::waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
  }

  os::Path File() const { return folder / u"HKEY_CURRENT_USER.registry"; }
  std::string Content() const {
    std::string text;
    EXPECT_TRUE(os::ReadFile(File(), &text).ok());
    return text;
  }

  const RegistryKey key{HKEY_CURRENT_USER, u"Software\\Vosk\\Kelvar"};
};

TEST_F(Registry, KeepsValuesOfEveryKind) {
  // Holds a line break, brackets, an equals sign, a percent sequence, a backslash, a tab and a
  // surrogate pair, so names and texts with the file's own punctuation must survive.
  const std::u16string odd = u"a\nb=[%41]\\-!\t\u00E4\U0001F5FA";
  const std::vector<std::u16string> texts = {u"one", u"two"};
  const std::vector<uint8_t> bytes = {0, 1, 0xFF};
  ASSERT_TRUE(key.SetNumber(u"Limit", 0xFFFFFFFE).ok());
  ASSERT_TRUE(key.SetText({}, u"default").ok());
  ASSERT_TRUE(key.SetText(u"Path", u"%HOME%\\x", REG_EXPAND_SZ).ok());
  ASSERT_TRUE(key.SetTexts(u"List", texts).ok());
  ASSERT_TRUE(key.SetBinary(u"State", bytes).ok());
  // Three bytes are no whole number of UTF-16 units, and the first two are half a surrogate pair.
  // Such data must come back byte for byte, as must the one-byte REG_DWORD below.
  ASSERT_TRUE(key.Set(u"Half", {REG_SZ, {0x00, 0xD8, 0x41}}).ok());
  ASSERT_TRUE(key.Set(u"Short", {REG_DWORD, {7}}).ok());
  // Puts each character in front, where it could be mistaken for syntax. The key's name is cut to
  // five characters, which ends before the backslash that would split it into two keys; the
  // value's name keeps the backslash.
  for (const char16_t* first : {u"", u"[", u"-", u"!", u"=", u" "}) {
    ASSERT_TRUE((key / (first + odd).substr(0, 5)).SetText(first + odd, odd).ok());
  }
  // Taken before reopening, so the later comparison covers spelling and order as well.
  const auto names = key.Keys();
  Reopen();
  EXPECT_EQ(key.Number(u"LIMIT"), 0xFFFFFFFE);
  EXPECT_EQ(key.Text(), u"default");
  EXPECT_EQ(key.Text(u"Path"), u"%HOME%\\x");
  EXPECT_EQ(key.Texts(u"List"), texts);
  EXPECT_EQ(key.Binary(u"State"), bytes);
  EXPECT_EQ(key.Value(u"Half"), (os::RegistryValue{REG_SZ, {0x00, 0xD8, 0x41}}));
  EXPECT_EQ(key.Value(u"Short"), (os::RegistryValue{REG_DWORD, {7}}));
  // Text isn't converted when a number is asked for; a value of another kind counts as none.
  EXPECT_EQ(key.Number(u"Path"), std::nullopt);
  EXPECT_EQ(key.Keys(), names);
  for (const char16_t* first : {u"", u"[", u"-", u"!", u"=", u" "}) {
    EXPECT_EQ((key / (first + odd).substr(0, 5)).Text(first + odd), odd) << os::ToUtf8(first);
  }
}

TEST_F(Registry, NamesIgnoreCaseAndKeepIt) {
  ASSERT_TRUE(key.SetNumber(u"Limit", 1).ok());
  // Other case and a backslash at the end still lead to the same key. The write through it changes
  // the value, while names keep the spelling they were created with.
  const RegistryKey same(HKEY_CURRENT_USER, u"SOFTWARE\\vosk\\KELVAR\\");
  ASSERT_TRUE(same.SetNumber(u"LIMIT", 2).ok());
  EXPECT_EQ(key.Number(u"Limit"), 2u);
  EXPECT_EQ(key.ValueNames(), std::vector<std::u16string>{u"Limit"});
  EXPECT_EQ(RegistryKey(HKEY_CURRENT_USER, u"Software\\Vosk").Keys(), std::vector<std::u16string>{u"Kelvar"});
  EXPECT_EQ((key / std::u16string(256, u'x')).Create().code(), ERROR_INVALID_PARAMETER);
}

TEST_F(Registry, DeletesAsAsked) {
  for (const char16_t* name : {u"c", u"A", u"b"}) ASSERT_TRUE((key / name).SetNumber(u"Limit", 1).ok());
  // A key that has keys below it isn't deleted by Delete; that takes DeleteTree.
  EXPECT_EQ(key.Delete().code(), ERROR_ACCESS_DENIED);
  EXPECT_EQ((key / u"none").Delete().code(), ERROR_FILE_NOT_FOUND);
  EXPECT_EQ((key / u"a").DeleteValue(u"none").code(), ERROR_FILE_NOT_FOUND);
  EXPECT_TRUE((key / u"a").DeleteValue(u"limit").ok());
  EXPECT_TRUE((key / u"a").ValueNames().empty());
  // Created as c, A, b, so the list doesn't follow the order of creation.
  EXPECT_EQ(key.Keys(), (std::vector<std::u16string>{u"A", u"b", u"c"}));
  int deleted = 0;
  // Asks for index 0 each time, because the keys behind a deleted one move up. Counting upwards
  // would skip some.
  while (const auto first = key.KeyAt(0)) {
    ASSERT_TRUE((key / *first).Delete().ok());
    ++deleted;
  }
  EXPECT_EQ(deleted, 3);
  EXPECT_TRUE(RegistryKey(HKEY_CURRENT_USER, u"Software\\").DeleteTree().ok());
  EXPECT_FALSE(key.Exists());
  EXPECT_EQ(RegistryKey(HKEY_CURRENT_USER).DeleteTree().code(), ERROR_ACCESS_DENIED);
  Reopen();
  EXPECT_FALSE(key.Exists());
}

TEST_F(Registry, WritersLoseNothing) {
  constexpr int kWriters = 4, kValues = 60;
  std::vector<pid_t> children;
  for (int writer = 0; writer < kWriters; ++writer) {
    // The writer's number is part of each name, as in "2-17", so no two children write the same
    // value and a missing one is a lost write. Exit code 1 or 2 tells which step failed.
    children.push_back(Fork([&] {
      for (int i = 0; i < kValues; ++i) {
        const std::u16string name = os::FromUtf8(std::to_string(writer) + "-" + std::to_string(i));
        if (!key.SetNumber(name, i).ok() || key.Number(name) != i) ::_exit(1);
        // Makes history, so that the file is replaced again and again.
        if (!(key / u"Work").SetBinary(u"Last", std::vector<uint8_t>(3000, i)).ok()) ::_exit(2);
      }
    }));
  }
  for (pid_t child : children) Wait(child);
  // 4 writers with 60 values make 240. "Last" lies in a key below and isn't counted.
  EXPECT_EQ(key.ValueNames().size(), kWriters * kValues);
}

// A group cut anywhere counts as not written, and what is written after it does count.
TEST_F(Registry, HalfAChangeIsNone) {
  ASSERT_TRUE(key.SetText(u"Name", u"old").ok());
  const std::string before = Content();
  ASSERT_TRUE(key.SetText(u"Name", u"new").ok());
  const std::string after = Content();
  // Cuts run from none of the second change's bytes to all but its last.
  for (std::size_t size = before.size(); size < after.size(); ++size) {
    ASSERT_TRUE(os::WriteFile(File(), after.substr(0, size)).ok());
    Reopen();
    EXPECT_EQ(key.Text(u"Name"), u"old") << size;
    // Writes behind the torn end. The second reopening shows that the remains neither swallow this
    // change nor come to life through it.
    ASSERT_TRUE(key.SetNumber(u"More", 1).ok());
    Reopen();
    EXPECT_EQ(key.Text(u"Name"), u"old") << size;
    EXPECT_EQ(key.Number(u"More"), 1u) << size;
  }
}

TEST_F(Registry, KilledWriterLeavesOldOrNew) {
  std::minstd_rand random(7);
  for (int round = 0; round < 25; ++round) {
    const pid_t child = Fork([&] {
      // All bytes of one write are equal, so a mixture of two writes would show. The counter wraps
      // from 255 to 0, and the loop ends only by the kill, up to 8 ms later.
      for (uint8_t i = 0;; ++i) (void)key.SetBinary(u"Data", std::vector<uint8_t>(20000, i));
    });
    ::usleep(random() % 8000);
    ::kill(child, SIGKILL);
    ::waitpid(child, nullptr, 0);
    ASSERT_TRUE(RegistryKey(HKEY_CURRENT_USER).Check().ok());
    // No value is fine too: the child may die before its first write is done.
    if (const auto data = key.Binary(u"Data")) {
      EXPECT_EQ(*data, std::vector<uint8_t>(20000, data->at(0)));
    }
    // Writing must work right after the kill, so a dead writer may not keep others out.
    ASSERT_TRUE(key.SetNumber(u"Round", round).ok());
    EXPECT_EQ(key.Number(u"Round"), round);
  }
}

TEST_F(Registry, DamagedStoresServeOn) {
  ASSERT_TRUE(key.SetNumber(u"Limit", 1).ok());
  const std::string sound = Content();
  const os::Path kept = os::Path(File().text() + u".old");
  // The flag tells whether Limit survives. Damage at the start costs everything, damage behind
  // sound groups just the bad part. In the fifth case the malformed number voids its whole group,
  // so the deletion of Software beside it doesn't count either.
  const std::pair<std::string, bool> cases[] = {{"", false},  // as a power failure leaves it
                                                {"x" + sound, false},
                                                {std::string(200, '\0'), false},
                                                {sound + "nonsense\n\n", true},
                                                {sound + "[-Software]\n[a]\nb=number:x\n\n", true},
                                                {sound + "[a]\n[-a]\nb=number:1\n\n", true}};
  for (const auto& [damaged, holdsLimit] : cases) {
    ASSERT_TRUE(os::WriteFile(File(), damaged).ok());
    // The first pass finds no More and writes it; the second must find 2, which shows that the
    // store lasts after the damage.
    for (int program = 0; program < 2; ++program) {
      Reopen();
      EXPECT_EQ(key.Number(u"Limit"), holdsLimit ? std::optional(1u) : std::nullopt);
      EXPECT_EQ(key.Number(u"More"), program ? std::optional(2u) : std::nullopt);
      EXPECT_TRUE(key.SetNumber(u"More", 2).ok());
    }
    std::string old;
    // The damaged bytes are set aside unchanged, and the second pass doesn't overwrite them. An
    // empty file leaves no copy, and `old` then stays empty as well.
    EXPECT_EQ(os::ReadFile(kept, &old).ok(), !damaged.empty());
    EXPECT_EQ(old, damaged);
    (void)os::DeleteFile(kept);
  }
}

TEST_F(Registry, UnreadableStoresAreReportedAndKept) {
  // A folder in the file's place can't be read as a file, whatever rights the user has.
  ASSERT_TRUE(os::CreateFolder(File()).ok());
  const os::Status status = key.Check();
  EXPECT_EQ(status.code(), ERROR_BADDB);
  EXPECT_NE(status.message().find(File().text()), std::u16string::npos);
  EXPECT_FALSE(key.SetNumber(u"Limit", 2).ok());
  // No Reopen follows: the failure isn't remembered once the obstacle is gone.
  ASSERT_TRUE(os::DeleteFolderTree(File()).ok());
  EXPECT_TRUE(key.SetNumber(u"Limit", 2).ok());
}

TEST_F(Registry, ReadOnlyRootIsReadable) {
  ASSERT_TRUE(key.SetNumber(u"Limit", 1).ok());
  ASSERT_TRUE(os::SetReadOnly(File(), true).ok());
  EXPECT_EQ(key.SetNumber(u"Limit", 2).code(), ERROR_ACCESS_DENIED);
  EXPECT_EQ(key.Delete().code(), ERROR_ACCESS_DENIED);
  EXPECT_EQ(key.Number(u"Limit"), 1u);
}

TEST_F(Registry, TellsChangesBelowAKeyOnce) {
  ASSERT_TRUE((key / u"a\\b").Create().ok());
  os::RegistryWatch watch(key);
  // The first call says yes though nothing has happened since the watch was made. The next one
  // tells just what came after it.
  EXPECT_TRUE(watch.Changed());
  EXPECT_FALSE(watch.Changed());
  Wait(Fork([&] { (void)(key / u"a\\b").SetNumber(u"Limit", 1); }));
  EXPECT_TRUE(watch.Changed());
  EXPECT_FALSE(watch.Changed());
  // Neither writing the same value again nor a change in a neighbouring key counts, so both are
  // covered by one check.
  ASSERT_TRUE((key / u"a\\b").SetNumber(u"Limit", 1).ok());  // as it was
  ASSERT_TRUE(RegistryKey(HKEY_CURRENT_USER, u"Software\\Other").Create().ok());
  EXPECT_FALSE(watch.Changed());
  ASSERT_TRUE(key.DeleteTree().ok());
  EXPECT_TRUE(watch.Changed());
}

TEST_F(Registry, HistoryIsForgotten) {
  ASSERT_TRUE(key.SetText(u"Name", u"kept").ok());
  for (uint32_t i = 0; i < 3000; ++i) ASSERT_TRUE((key / u"a").SetNumber(u"Limit", i).ok());
  EXPECT_LT(Content().size(), 70000u);
  // The child inherits the store's state in memory and reads without Reopen, after the file has
  // been replaced under it.
  Wait(Fork([&] {
    if (key.Text(u"Name") != u"kept" || (key / u"a").Number(u"Limit") != 2999u) ::_exit(1);
  }));
  Reopen();
  EXPECT_EQ(key.Text(u"Name"), u"kept");
  EXPECT_EQ((key / u"a").Number(u"Limit"), 2999u);
  // Writes 1,000,000 bytes in all, so the bound below holds only if replaced values leave the
  // file.
  for (int i = 0; i < 50; ++i) ASSERT_TRUE(key.SetBinary(u"Large", std::vector<uint8_t>(20000, i)).ok());
  EXPECT_LT(Content().size(), 200000u);
}

TEST_F(Registry, FullDiskKeepsTheOldValue) {
  ASSERT_TRUE(key.SetText(u"Name", u"old").ok());
  // The limit applies to a whole process, so it is set in a child. With SIGXFSZ ignored, a write
  // beyond it fails with an error instead of ending the process.
  Wait(Fork([&] {
    ::signal(SIGXFSZ, SIG_IGN);
    // 2000 bytes hold the old value but not the 5000 characters that follow.
    const rlimit limit{2000, 2000};
    if (::setrlimit(RLIMIT_FSIZE, &limit) != 0) ::_exit(1);
    if (key.SetText(u"Name", std::u16string(5000, u'x')).code() != ERROR_DISK_FULL) ::_exit(2);
    if (key.Text(u"Name") != u"old") ::_exit(3);
  }));
  EXPECT_EQ(key.Text(u"Name"), u"old");
  ASSERT_TRUE(key.SetText(u"Name", u"new").ok());
  Reopen();
  EXPECT_EQ(key.Text(u"Name"), u"new");
}

// As left by a folder that has moved.
TEST_F(Registry, LinkToNowhereIsAnError) {
  // The link exists but its target's folder doesn't, so no file can be made through it. That must
  // be told, not taken for an empty store.
  ASSERT_EQ(::symlink("/nowhere/registry", File().Native().c_str()), 0);
  EXPECT_FALSE(key.SetNumber(u"Limit", 1).ok());
}

}  // namespace
