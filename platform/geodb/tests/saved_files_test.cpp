// What was saved is in the workspace's file, whatever happens to that file and to what lies beside it.
#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>

#include "geodb/testing/workspace.h"
#include "geodb/tests/workspace_file.h"
#include "os/paths.h"

namespace geodb {
namespace {

using std::filesystem::copy_options;

// Looks at a workspace file from outside while programs use, move or replace it. `Copied` reads a
// lone copy, which lacks whatever is still in the log, whereas `Names` sees what its open database
// sees. `Crash` leaves the files as a killed program does. The tests combine these with the folder
// and path of the base class.
class SavedFilesTest : public WorkspaceFile {
 protected:
  static std::string Names(Database& database) {
    // The inner query sorts because group_concat joins the names as they arrive. Without rows it
    // still gives one row, holding null, which the tests see as an empty text.
    Statement names(database.connection(),
                    "SELECT group_concat(Name, ' ') FROM (SELECT Name FROM Points ORDER BY Name)");
    return names.Step() ? std::string(names.Text(0)) : "";
  }
  // Of a file, with nothing beside it.
  std::string Copied(const std::string& file) const {
    // The copy stays there after reading, and each call replaces it. A test below opens it again
    // under this name.
    const std::string copy = folder + "/copy";
    std::filesystem::copy_file(file, copy, copy_options::overwrite_existing);
    return Names(*Database::Open(copy));
  }
  static void ExpectWhole(Database& database) {
    Statement check(database.connection(), "PRAGMA integrity_check");
    ASSERT_TRUE(check.Step());
    EXPECT_EQ(check.Text(0), "ok");
  }

  // Another program that dies with the workspace that `work` has opened.
  template <class Work>
  static void Crash(Work work) {
    // The child has the parent's memory, so `work` can use the fixture's paths. SIGKILL runs no
    // destructors: the system frees the locks, but logs and journals stay where they are. What was
    // already written to files stays too, so this is the death of a program and not a power cut.
    const pid_t program = fork();
    if (program == 0) {
      try {
        // Keeps the workspace open until the signal comes. If this went out of scope first,
        // closing would tidy up what the test needs.
        const auto opened = work();
        kill(getpid(), SIGKILL);
      } catch (...) {
      }
      // Reached only if `work` threw. The parent then sees a normal exit instead of a signal and
      // fails the test. `_exit` skips the exit handlers inherited from the parent.
      _exit(1);
    }
    int status = 0;
    waitpid(program, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));
  }

  template <class Work>
  static std::string ReasonOf(Work work) {
    // Other exceptions pass through and fail the test. The text for success is one that no
    // expected reason matches.
    try {
      work();
    } catch (const DatabaseError& error) {
      return error.what();
    }
    return "nothing failed";
  }

  static void Save(Database& database, const std::string& name) {
    const Table table = database.catalogue().Find("Points");
    database.session().Start(false);
    Add(database, table, name, 0);
    database.session().Save();
    database.Settle();
  }
};

TEST_F(SavedFilesTest, CopiesHaveWhatWasSaved) {
  const auto workspace = testing::NewWorkspace();
  const std::string file = os::Path(testing::FilePath().str()).Native();
  const auto transactions = workspace.As<IHostWorkspaceEditOperation>();
  const auto editing = workspace.As<IHostWorkspaceEdit>();
  CHECK_OK(transactions->StartTransaction());
  const auto table = testing::NewTable(workspace, u"Points");
  CHECK_OK(transactions->CommitTransaction());
  // Reading the names would throw without the table, so the empty result shows that the commit has
  // brought it into the file.
  EXPECT_EQ(Copied(file), "") << "the table is there";

  const auto save = [&](const char16_t* name) {
    CHECK_OK(editing->StartEditing(VARIANT_TRUE));
    testing::Add(table, name);
    CHECK_OK(editing->StopEditing(VARIANT_TRUE));
  };
  save(u"a");
  EXPECT_EQ(Copied(file), "a");
  const auto reader = Database::Open(file);
  // In SQLite a plain BEGIN doesn't fix yet what the reader sees. The first query after it does,
  // so the names must be read before "b" is saved.
  reader->connection().Run("BEGIN");
  EXPECT_EQ(Names(*reader), "a");
  save(u"b");
  EXPECT_EQ(Names(*reader), "a") << "nobody waits for a reader, who keeps what he sees";
  reader->connection().Run("COMMIT");
  // With the reader gone, this save also has to bring along the "b" that was saved while he was
  // reading.
  save(u"c");
  EXPECT_EQ(Copied(file), "a b c");
}

TEST_F(SavedFilesTest, MovedWorkspacesTakeNoChangesUntilTheyAreBack) {
  auto first = Database::Create(path, FileKind::kLocal, "");
  const Table table = first->CreateTable(Points("Points"));
  Save(*first, "a");
  // "b" stays unsaved through all that follows, until the file has its name again.
  first->session().Start(false);
  Add(*first, table, "b", 0);

  const std::string moved = folder + "/moved";
  std::filesystem::rename(path, moved);
  EXPECT_EQ(Copied(moved), "a");
  EXPECT_EQ(FaultOf([&] { Add(*first, table, "c", 0); }), Fault::kMissing);
  EXPECT_EQ(FaultOf([&] { first->session().Save(); }), Fault::kMissing);
  // The failed save must not end the session, or "b" would be lost. The refused "c" isn't kept,
  // which is why it is added once more below.
  EXPECT_TRUE(first->session().open());
  EXPECT_EQ(FaultOf([&] { Database::Open(moved); }), Fault::kBusy) << "two names, two logs";
  // A link to itself gives an error other than "no such file". The program can then not tell
  // whether the file is gone, and says so in other words.
  std::filesystem::create_symlink(path, path);  // as unreachable as a drive that is away
  EXPECT_NE(ReasonOf([&] { first->session().Save(); }).find("can't be reached just now"), std::string::npos);
  std::filesystem::remove(path);

  // Another workspace takes the name, and with it the names of the files beside it. It is renamed
  // while open and closed only afterwards, so its "x" must end up in the renamed file and not
  // under the old name.
  auto second = Database::Create(path, FileKind::kLocal, "");
  second->CreateTable(Points("Points"));
  Save(*second, "x");
  std::filesystem::rename(path, folder + "/second");
  second.reset();

  std::filesystem::rename(moved, path);
  Add(*first, table, "c", 0);
  first->session().Save();
  first.reset();
  // Each file has exactly its own rows, and the "b" that waited in the session has been saved
  // along with "c".
  for (const auto& [file, rows] : {std::pair(path, "a b c"), std::pair(folder + "/second", "x")}) {
    const auto database = Database::Open(file);
    EXPECT_EQ(Names(*database), rows);
    ExpectWhole(*database);
  }
}

TEST_F(SavedFilesTest, ABrokenOffSaveLeavesBackupsAlone) {
  const std::string backup = folder + "/backup";
  Database::Create(path, FileKind::kLocal, "")->CreateTable(Points("Points"));
  Save(*Database::Open(path), "a");
  std::filesystem::copy_file(path, backup);
  Save(*Database::Open(path), "b");
  // First the journal belongs to the file and has to be rolled back, which gives "a b" again. Then
  // a backup has taken the file's place, and rolling the same kind of journal back into it would
  // mix two states. It is set aside instead, and "a" remains.
  for (const bool putBack : {false, true}) {
    Crash([&] {
      // A bare connection writes into the file itself with a rollback journal, without the
      // workspace's own precautions.
      auto saving = std::make_unique<Connection>(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX);
      // With a cache of one page SQLite must write changed pages to the file before the commit.
      // The 999 rows of 1998 characters, about 2 MB, make sure that it does, so the crash leaves a
      // file that is really half changed.
      saving->Run(
          "PRAGMA cache_size = 1; BEGIN IMMEDIATE; UPDATE Points SET Name = 'c'; "
          "CREATE TABLE More AS WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < "
          "999) "
          "SELECT i, hex(randomblob(999)) FROM n");
      return saving;
    });
    // Without a filled journal the test would prove nothing.
    ASSERT_GT(std::filesystem::file_size(path + "-journal"), 0u);
    if (putBack) std::filesystem::copy_file(backup, path, copy_options::overwrite_existing);
    const auto database = Database::Open(path);
    EXPECT_EQ(Names(*database), putBack ? "a" : "a b");
    ExpectWhole(*database);
    EXPECT_EQ(std::filesystem::exists(path + "-journal.old"), putBack);
  }
}

// A save that a crash has ended before has left room behind the last page. Rows that are changed in place
// don't touch the first one.
TEST_F(SavedFilesTest, ABrokenOffSaveIsTakenBackInAFileWithRoom) {
  Database::Create(path, FileKind::kLocal, "")->CreateTable(Points("Points"));
  // A name of 100,000 characters spreads over many pages. Replacing each "a" by a "b" keeps its
  // length, so the pages are overwritten where they are.
  Save(*Database::Open(path), std::string(100'000, 'a'));
  // Adds 64 KiB that the database doesn't count among its pages. The size on the disk then differs
  // from the one that SQLite goes by, and the journal must be taken for the file's own all the
  // same.
  std::filesystem::resize_file(path, std::filesystem::file_size(path) + (1 << 16));
  Crash([&] {
    auto saving = std::make_unique<Connection>(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX);
    saving->Run("PRAGMA cache_size = 1; BEGIN IMMEDIATE; UPDATE Points SET Name = replace(Name, 'a', 'b')");
    return saving;
  });
  ASSERT_GT(std::filesystem::file_size(path + "-journal"), 0u);
  EXPECT_EQ(Names(*Database::Open(path)), std::string(100'000, 'a'));
}

// Its program still has the log that it had under this name, which a crash has left another file's log to.
TEST_F(SavedFilesTest, AFileThatIsPutBackWhileOpenKeepsItsLog) {
  auto first = Database::Create(path, FileKind::kLocal, "");
  const Table table = first->CreateTable(Points("Points"));
  Save(*first, "a");
  const std::string moved = folder + "/moved";
  std::filesystem::rename(path, moved);
  Crash([&] {
    auto database = Database::Create(path, FileKind::kLocal, "");
    const Table other = database->CreateTable(Points("Points"));
    // These rows are written without a session and are still in the log when the program dies.
    // That log keeps its name while its file is moved away below.
    for (int i = 0; i < 300; ++i) Add(*database, other, "x", 0);
    return database;
  });
  std::filesystem::rename(path, folder + "/second");
  std::filesystem::rename(moved, path);
  // What lies beside the file now is not the log that `first` is using. Whoever opened the file
  // with it would work on other data than `first`, so newcomers are refused until `first` has
  // closed it.
  EXPECT_EQ(FaultOf([&] { Save(*Database::Open(path), "b"); }), Fault::kBusy);
  Save(*first, "c");
  first.reset();
  const auto database = Database::Open(path);
  // Neither "x" from the foreign log nor the refused "b" has got in.
  EXPECT_EQ(Names(*database), "a c");
  ExpectWhole(*database);
}

TEST_F(SavedFilesTest, AWorkspaceIsTheFileThatHasItsNameNow) {
  const auto first = testing::NewWorkspace();
  testing::NewTable(first, u"Points");
  const std::string file = os::Path(testing::FilePath().str()).Native();
  std::filesystem::rename(file, file + ".moved");
  const auto second = testing::NewWorkspace();
  EXPECT_FALSE(com::SameObject(first, second));
  testing::Add(testing::NewTable(second, u"Points"), u"x");
  EXPECT_EQ(Names(*Database::Open(file)), "x");

  // A copy over an open one is no other file.
  Database::Create(path, FileKind::kLocal, "");
  // This writes into the existing file, which keeps its identity for the system, unlike after the
  // renaming above. The object that is already open is therefore handed out again.
  std::filesystem::copy_file(path, file, copy_options::overwrite_existing);
  com::Ref<IHostWorkspace> again;
  CHECK_OK(testing::New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
               ->Open(testing::FilePath().get(), nullptr, again.Out()));
  EXPECT_TRUE(com::SameObject(again, second));
}

// When the drive is back, its file is another one.
TEST_F(SavedFilesTest, AWorkspaceIsOpenedAnewAfterItsDriveWasGone) {
  const auto before = testing::NewWorkspace();
  testing::NewTable(before, u"Points");
  const std::string file = os::Path(testing::FilePath().str()).Native();
  const int unreadable = open(folder.c_str(), O_RDONLY | O_DIRECTORY);
  // Puts a folder in the place of every descriptor of the file, so that reading through them fails
  // as if the drive were away. The links in /proc show a file's present name, so this has to come
  // before the renaming.
  for (const auto& each : std::filesystem::directory_iterator("/proc/self/fd")) {
    // Given so that an entry that can't be read is passed over instead of throwing.
    std::error_code none;
    if (std::filesystem::read_symlink(each, none) == file)
      dup2(unreadable, std::stoi(each.path().filename().native()));
  }
  std::filesystem::rename(file, file + ".gone");
  // The copy has the same content and name but is a new file for the system, and so needs a new
  // object.
  std::filesystem::copy_file(file + ".gone", file);
  com::Ref<IHostWorkspace> after;
  CHECK_OK(testing::New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
               ->Open(testing::FilePath().get(), nullptr, after.Out()));
  EXPECT_FALSE(com::SameObject(before, after));
}

// Rows that are written at once stay in the log until the next save, which another program's search holds
// back.
TEST_F(SavedFilesTest, CopiesAreWholeWhileOthersRead) {
  const auto first = Database::Create(path, FileKind::kLocal, "");
  const Table table = first->CreateTable(Points("Points"));
  const auto second = Database::Open(path);
  for (int i = 0; i < 12; ++i) {
    // The reader holds one state for three rounds, from a number divisible by 3 to the second one
    // after it. Meanwhile the log can't be moved completely, and a file that had taken in just a
    // part of it could be damaged when copied alone.
    if (i % 3 == 0) second->connection().Run("BEGIN; SELECT * FROM Points");
    for (int k = 0; k < 200; ++k) Add(*first, table, "a", k);
    first->Settle();
    std::filesystem::copy_file(path, folder + "/copy", copy_options::overwrite_existing);
    ExpectWhole(*Database::Open(folder + "/copy"));
    if (i % 3 == 2) second->connection().Run("COMMIT");
  }
}

// A copy that was made while the file was open comes back into its place, and it still is open.
TEST_F(SavedFilesTest, AFileInThePlaceOfAnOpenOneHasALogOfItsOwn) {
  auto first = Database::Create(path, FileKind::kLocal, "");
  const Table table = first->CreateTable(Points("Points"));
  Save(*first, "a");
  std::filesystem::copy_file(path, folder + "/backup");
  // The first 500 rows are settled, the next 500 are left for the log. `first` must see both when
  // its file has moved, which makes 1 + 500 + 500 = 1001.
  for (int i = 0; i < 500; ++i) Add(*first, table, "b", i);
  first->Settle();
  for (int i = 0; i < 500; ++i) Add(*first, table, "b", i);
  std::filesystem::rename(path, folder + "/moved");
  std::filesystem::rename(folder + "/backup", path);
  auto second = Database::Open(path);
  // The backup was made before any "b". One in this list would come from the log of the file that
  // was here before.
  EXPECT_EQ(Names(*second), "a");
  Save(*second, "c");
  EXPECT_EQ(first->Count(*table, "", nullptr), 1001);
  // Closing now has to bring the rows into the moved file, although another one has the name under
  // which it was opened.
  first.reset();
  second.reset();
  EXPECT_EQ(Copied(path), "a c");
  ExpectWhole(*Database::Open(path));
  ExpectWhole(*Database::Open(folder + "/moved"));
}

// A backup takes the place of a file whose last program died with a log.
TEST_F(SavedFilesTest, LogsOfOtherFilesAreSetAside) {
  Database::Create(path, FileKind::kLocal, "")->CreateTable(Points("Points"));
  Save(*Database::Open(path), "a");
  std::filesystem::copy_file(path, folder + "/backup");
  Crash([&] {
    auto database = Database::Open(path);
    const Table table = database->catalogue().Find("Points");
    database->session().Start(false);
    // Saved before the crash, so the log holds complete transactions that SQLite would by itself
    // apply to the file beside it. The program dies in a further session.
    for (int i = 0; i < 2000; ++i) Add(*database, table, "lost", 0);
    database->session().Save();
    database->session().Start(false);
    Add(*database, table, "lost", 0);
    return database;
  });
  ASSERT_TRUE(std::filesystem::exists(path + "-wal"));
  // Overwrites the content of the same file, so the system's file number doesn't tell that the log
  // no longer fits.
  std::filesystem::copy_file(folder + "/backup", path, copy_options::overwrite_existing);
  {
    const auto database = Database::Open(path);
    EXPECT_EQ(Names(*database), "a");
    Save(*database, "b");
    ExpectWhole(*database);
  }
  EXPECT_EQ(Copied(path), "a b");
  EXPECT_TRUE(std::filesystem::exists(path + "-wal.old"));
}

// Such a copy says that it has a log, as the file has had after the crash. What was changed in its place
// shows only where it no longer fits to an index.
TEST_F(SavedFilesTest, BackupsOfOpenFilesDoWithoutTheLogOfACrash) {
  Database::Create(path, FileKind::kLocal, "")->CreateTable(Points("Points"));
  const auto count = [](Database& database, const std::string& name) {
    return database.Count(*database.catalogue().Find("Points"), "Name = '" + name + "'", nullptr);
  };
  Crash([&] {
    auto database = Database::Open(path);
    const Table table = database->catalogue().Find("Points");
    database->ToChange(*table)->AddIndex(*table, {"ByName", false, {"Name"}});
    for (int i = 0; i < 500; ++i) Add(*database, table, "a", i);
    database->Settle();
    // Taken while the file is open, when all 500 rows are "a". The "b" reaches the file
    // afterwards, and the "c" of the first ten rows is only in the log.
    std::filesystem::copy_file(path, folder + "/backup");
    database->Execute("UPDATE Points SET Name = 'b' WHERE ID > 0");
    database->Settle();
    database->Execute("UPDATE Points SET Name = 'c' WHERE ID <= 10");
    return database;
  });
  // The counterpart to what follows: a log that does belong to its file must be used after a
  // crash, or these ten changes would be lost.
  EXPECT_EQ(count(*Database::Open(path), "c"), 10);
  Crash([&] {
    auto database = Database::Open(path);
    database->Execute("UPDATE Points SET Name = 'd' WHERE ID <= 10");
    return database;
  });
  std::filesystem::copy_file(folder + "/backup", path, copy_options::overwrite_existing);
  const auto database = Database::Open(path);
  EXPECT_EQ(count(*database, "a"), 500);
  Save(*database, "e");
  // The integrity check compares the index ByName with the table, and so finds pages that come
  // from different states.
  ExpectWhole(*database);
}

// No file can grow beyond this.
struct FullDisk {
  explicit FullDisk(std::uintmax_t size) {
    getrlimit(RLIMIT_FSIZE, &before);
    // Lowers just the soft limit. The hard one stays, since an ordinary program couldn't raise it
    // again in the destructor.
    const rlimit full{size, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &before);
    signal(SIGXFSZ, previous);
  }
  rlimit before{};
  // Writing beyond the limit raises SIGXFSZ, which ends a program by default. Initializers run
  // before the constructor's body, so the signal is ignored before the limit falls, and the
  // destructor lifts the limit before it restores the handler.
  void (*previous)(int) = signal(SIGXFSZ, SIG_IGN);
};

TEST_F(SavedFilesTest, ALogMovesAsAWholeOrNotAtAll) {
  auto database = Database::Create(path, FileKind::kLocal, "");
  const Table table = database->CreateTable(Points("Points"));
  Save(*database, "a");
  for (int i = 0; i < 100; ++i) Add(*database, table, std::string(4000, 'b'), 0);
  const auto size = std::filesystem::file_size(path);
  {
    // Leaves 20 pages, 81,920 bytes, for rows of 400,000. Moving the log would get stuck halfway,
    // so neither settling nor closing may begin it.
    const FullDisk full(size + 20 * 4096);
    database->Settle();
    EXPECT_EQ(Copied(path), "a");
    database.reset();
    EXPECT_EQ(Copied(path), "a");
    EXPECT_EQ(std::filesystem::file_size(path), size);
  }
  database = Database::Open(path);
  // The rows were still in the log that closing had to leave behind.
  EXPECT_EQ(database->Count(*table, "", nullptr), 101);
  database.reset();
  // This is the copy that the last call of `Copied` made on the full disk, with the single row
  // "a".
  EXPECT_EQ(Database::Open(folder + "/copy")->Count(*table, "", nullptr), 1);
  // One letter and then a hundred times a space with 4000 letters, 400,101 in all: now closing has
  // moved everything.
  EXPECT_EQ(Copied(path).size(), 1 + 100 * 4001u);
}

// There is room for the log, but not for the file that takes it in.
TEST_F(SavedFilesTest, SavesThatDontFitOnTheDiskAreRefused) {
  auto database = Database::Create(path, FileKind::kLocal, "");
  const Table table = database->CreateTable(Points("Points"));
  Save(*database, "a");
  for (int i = 0; i < 100; ++i) Add(*database, table, std::string(4000, 'b'), 0);
  database->Settle();
  database->session().Start(false);
  for (int i = 0; i < 50; ++i) Add(*database, table, std::string(4000, 'c'), 0);

  const auto size = std::filesystem::file_size(path);
  {
    // One page is free where the 50 new rows need about 50. The save must find that out before it
    // counts as done, for the file could not take it in later.
    const FullDisk full(size + 4096);
    EXPECT_EQ(FaultOf([&] { database->session().Save(); }), Fault::kFailed);
  }
  EXPECT_EQ(std::filesystem::file_size(path), size) << "a smaller save may need what was left";
  std::filesystem::copy_file(path, folder + "/copy");
  const auto copy = Database::Open(folder + "/copy");
  EXPECT_EQ(copy->Count(*table, "", nullptr), 101);
  ExpectWhole(*copy);
  // The session has survived the refusal, so the same save succeeds once there is room: 101 + 50
  // rows.
  database->session().Save();
  EXPECT_EQ(Database::Open(path)->Count(*table, "", nullptr), 151);
}

// The log takes all pages that change, while the file grows by a few, or not at all.
TEST_F(SavedFilesTest, SavesWhoseLogDoesntFitTakeNothingOfTheDisk) {
  const auto database = Database::Create(path, FileKind::kLocal, "");
  const Table table = database->CreateTable(Points("Points"));
  for (int i = 0; i < 100; ++i) Add(*database, table, std::string(4000, 'a'), 0);
  database->Settle();
  // The order matters: the round without new rows comes first, so that both begin with 100 rows
  // and end with 100 + `added`.
  for (const int added : {0, 10}) {
    database->Execute("UPDATE Points SET Height = 2");  // half of the log
    database->session().Start(false);
    database->Execute("UPDATE Points SET Height = 1");
    for (int i = 0; i < added; ++i) Add(*database, table, std::string(4000, 'b'), 1);
    const auto size = std::filesystem::file_size(path);
    {
      // Ten new rows of about a page each would fit into these 15 pages. The log wouldn't: each
      // update changes some 100 pages, and both together are about 200, well beyond the size of
      // the file.
      const FullDisk full(size + 15 * 4096);
      EXPECT_EQ(ReasonOf([&] { database->session().Save(); }), kDiskIsFull);
    }
    EXPECT_EQ(std::filesystem::file_size(path), size);
    // The first update had to be moved into the file to empty the log. A refused save gives back
    // the room that its own part took.
    EXPECT_EQ(std::filesystem::file_size(path + "-wal"), 0u);
    database->session().Save();
    EXPECT_EQ(database->Count(*table, "Height = 1", nullptr), 100 + added);
  }
}

// Somebody puts a backup back while a program has the workspace open, but does nothing with it.
TEST_F(SavedFilesTest, ALongerFileThatIsCopiedOverAnIdleOneStaysWhole) {
  const std::string backup = folder + "/backup";
  for (const auto& [file, count] : {std::pair(path, 1), std::pair(backup, 100)}) {
    const auto database = Database::Create(file, FileKind::kLocal, "");
    const Table table = database->CreateTable(Points("Points"));
    for (int i = 0; i < count; ++i) Add(*database, table, std::string(4000, 'a'), 0);
  }
  {
    const auto idle = Database::Open(path);
    Save(*idle, "a");
    // The open database still knows a file with few pages. Closing it at the end of this block
    // mustn't cut the longer one or write anything into it.
    std::filesystem::copy_file(backup, path, copy_options::overwrite_existing);
    EXPECT_EQ(FaultOf([&] { idle->StartTransaction(); }), Fault::kMissing);
  }
  const auto database = Database::Open(path);
  EXPECT_EQ(database->Count(*database->catalogue().Find("Points"), "", nullptr), 100);
  ExpectWhole(*database);
}

// With `cp` it stays the same file for the system. What is saved then would be mixed into the copy.
TEST_F(SavedFilesTest, NothingIsSavedIntoACopyThatWasPutBackOverAnOpenFile) {
  // Copies of three kinds: made while nobody had the file open, made while it was open, and made
  // in the very session that is then disturbed. The last is written anew in each round, before it
  // is put back.
  const std::string closed = folder + "/closed", open = folder + "/open", today = folder + "/today";
  Database::Create(path, FileKind::kLocal, "")->CreateTable(Points("Points"));
  Save(*Database::Open(path), "a");
  std::filesystem::copy_file(path, closed);
  {
    const auto yesterday = Database::Open(path);
    Save(*yesterday, "b");
    std::filesystem::copy_file(path, open);
  }
  std::filesystem::copy_file(path, folder + "/file");
  for (const auto& [copy, names] :
       {std::pair(closed, "a"), std::pair(open, "a b"), std::pair(today, "a b c")}) {
    std::filesystem::copy_file(folder + "/file", path, copy_options::overwrite_existing);
    {
      const auto database = Database::Open(path);
      Save(*database, "c");
      std::filesystem::copy_file(path, today, copy_options::overwrite_existing);
      // Makes the file much longer than any of the copies, so that its size changes too when one
      // is put over it.
      Save(*database, std::string(100'000, 'd'));
      const auto other = Database::Open(path);
      std::filesystem::copy_file(copy, path, copy_options::overwrite_existing);
      EXPECT_EQ(FaultOf([&] { Save(*database, "e"); }), Fault::kMissing) << copy;
      EXPECT_EQ(FaultOf([&] { Save(*other, "f"); }), Fault::kMissing) << copy << ", where it was only read";
    }
    const auto database = Database::Open(path);
    // Exactly the rows of the copy, without the "d" saved before it or the refused "e" and "f",
    // and the pages fit together.
    EXPECT_EQ(Names(*database), names) << copy;
    ExpectWhole(*database);
  }
}

// The room is filled with zeros.
TEST_F(SavedFilesTest, NoRoomIsMadeWhileAnotherProgramMovesTheLog) {
  const auto first = Database::Create(path, FileKind::kLocal, ""), second = Database::Open(path);
  first->CreateTable(Points("Points"));
  first->StartTransaction();
  for (int i = 0; i < 1000; ++i) Add(*first, first->catalogue().Find("Points"), "a", i);
  first->CommitTransaction();
  Add(*second, second->catalogue().Find("Points"), "b", 0);
  sqlite3_file* file = nullptr;
  sqlite3_file_control(first->connection().handle(), "main", SQLITE_FCNTL_FILE_POINTER, &file);
  constexpr int kMoving = 1;
  // Takes the lock under which SQLite moves a log into its file, as if `first` were in the middle
  // of that. Zeros written behind the end could then hit pages that are just arriving there.
  ASSERT_EQ(file->pMethods->xShmLock(file, kMoving, 1, SQLITE_SHM_LOCK | SQLITE_SHM_EXCLUSIVE), SQLITE_OK);
  const auto size = std::filesystem::file_size(path);
  // Holding back counts as success: the caller may go on, though the file hasn't grown.
  EXPECT_TRUE(second->MakeRoom());
  EXPECT_EQ(std::filesystem::file_size(path), size);
  file->pMethods->xShmLock(file, kMoving, 1, SQLITE_SHM_UNLOCK | SQLITE_SHM_EXCLUSIVE);
  EXPECT_TRUE(second->MakeRoom());
  EXPECT_GT(std::filesystem::file_size(path), size);
}

TEST_F(SavedFilesTest, AFileWithTwoNamesIsOneWorkspace) {
  Database::Create(path, FileKind::kLocal, "")->CreateTable(Points("Points"));
  const std::string other = folder + "/other", link = folder + "/folder/link";
  std::filesystem::create_directory(folder + "/folder");
  std::filesystem::create_symlink(path, link);
  {
    // The link lies in another folder, so a name made from it would lead to another log and other
    // locks. The refusal shows that both names come down to the same ones.
    const auto first = Database::Open(path), second = Database::Open(link);
    first->session().Start(false);
    EXPECT_EQ(FaultOf([&] { second->session().Start(false); }), Fault::kBusy);
  }
  // Unlike a link that can be followed, a hard link leaves two equal names, and neither leads to
  // the other. Changes must then go into the file itself, where both see them.
  std::filesystem::create_hard_link(path, other);
  const auto first = Database::Open(path), second = Database::Open(other);
  Save(*first, "a");
  Save(*second, "b");
  EXPECT_EQ(Names(*first), "a b");
  EXPECT_FALSE(std::filesystem::exists(path + "-wal")) << "the other name has none";
}

// Containers get single files in this way.
TEST_F(SavedFilesTest, AFileMountedElsewhereHasOneLog) {
  const std::string other = folder + "/mounted";
  Database::Create(path, FileKind::kLocal, "")->CreateTable(Points("Points"));
  // A file can be mounted only over one that exists.
  std::ofstream(other).close();
  const auto first = Database::Open(path);
  const pid_t program = fork();
  if (program == 0) {
    // In namespaces of its own the child may mount without being root, and the parent doesn't see
    // the mount. The status 2 means that the system doesn't allow it, and skips the test.
    if (unshare(CLONE_NEWUSER | CLONE_NEWNS) != 0 ||
        mount(path.c_str(), other.c_str(), nullptr, MS_BIND, nullptr) != 0)
      _exit(2);
    try {
      const auto second = Database::Open(other);
      // Stops after opening so that the parent can save first. The parent waits with WUNTRACED,
      // which also reports a stopped child, and continues it afterwards.
      raise(SIGSTOP);
      Save(*second, "b");
    } catch (const DatabaseError&) {
      _exit(1);  // it is told that the file is in use
    }
    _exit(0);
  }
  int status = 0;
  waitpid(program, &status, WUNTRACED);
  if (WIFEXITED(status) && WEXITSTATUS(status) == 2) GTEST_SKIP() << "Nothing can be mounted here.";
  ASSERT_TRUE(WIFSTOPPED(status)) << "nobody has written yet";
  Save(*first, "a");
  kill(program, SIGCONT);
  waitpid(program, &status, 0);
  Save(*first, "c");
  // Both outcomes are right: the child's row is there if it reported success, and is not if it was
  // refused.
  EXPECT_EQ(Names(*first), status == 0 ? "a b c" : "a c");
  ExpectWhole(*first);
}

// Somebody has taken it for rubbish.
TEST_F(SavedFilesTest, WhoLosesTheLogOfAnOpenFileStaysAlone) {
  const auto database = Database::Create(path, FileKind::kLocal, "");
  database->CreateTable(Points("Points"));
  // The program keeps its log, since an open file lives on without a name. A newcomer would create
  // a second one under the free name, so it is refused.
  std::filesystem::remove(path + "-wal");
  EXPECT_EQ(FaultOf([&] { Database::Open(path); }), Fault::kBusy);
  Save(*database, "a");
  EXPECT_EQ(Copied(path), "a");
}

// It still holds our locks, but none of SQLite's any more.
TEST_F(SavedFilesTest, TheLogOfADyingProgramStays) {
  Database::Create(path, FileKind::kLocal, "")->CreateTable(Points("Points"));
  Crash([&] {
    auto database = Database::Open(path);
    Add(*database, database->catalogue().Find("Points"), "a", 0);
    return database;
  });
  {
    // Stands for a program whose end isn't complete. The log beside the file holds the row "a",
    // and nobody may open the file and tidy that log away before these locks are gone.
    FileLocks dying(path);
    dying.Announce();
    EXPECT_EQ(FaultOf([&] { Database::Open(path); }), Fault::kBusy);
  }
  EXPECT_EQ(Names(*Database::Open(path)), "a");
}

TEST_F(SavedFilesTest, NetworkDrivesDoWithoutLog) {
  Database::Create(path, FileKind::kLocal, "")->CreateTable(Points("Points"));
  // Leaves a log from local use, which the first opening as a network drive must take into the
  // file before it can do without one.
  Crash([&] {
    auto database = Database::Open(path, Drive::kLocal);
    Add(*database, database->catalogue().Find("Points"), "a", 0);
    return database;
  });
  {
    const auto first = Database::Open(path, Drive::kNetwork);
    const auto second = Database::Open(path, Drive::kNetwork);
    EXPECT_EQ(Names(*first), "a") << "what the log had";
    Save(*first, "b");
    Save(*second, "c");
    Save(*first, "d");
    EXPECT_EQ(Names(*second), "a b c d");
    EXPECT_FALSE(std::filesystem::exists(path + "-wal"));
    first->session().Start(false);
    EXPECT_EQ(FaultOf([&] { first->StartEditTransaction(); }), Fault::kState)
        << "others would wait for its end";
    // The refused transaction leaves the session open, and the sessions started below need it
    // closed.
    first->session().Discard();

    // A program on the computer where the file lies.
    auto local = Database::Open(path, Drive::kLocal);
    Save(*local, "e");
    // Tried twice because the first failure mustn't leave a state in which the second attempt gets
    // through. While a local program uses a log, those on the network can't see what is in it.
    for (int attempt = 0; attempt < 2; ++attempt)
      EXPECT_EQ(FaultOf([&] { first->session().Start(false); }), Fault::kFailed);
    EXPECT_EQ(FaultOf([&] { Database::Open(path, Drive::kNetwork); }), Fault::kBusy);
    local.reset();
    Save(*first, "f");
  }
  EXPECT_EQ(Copied(path), "a b c d e f");
}

// Otherwise nobody else could edit after a crash.
TEST_F(SavedFilesTest, WhoMayWriteTheFileMayUseItsLocks) {
  const auto database = Database::Create(path, FileKind::kLocal, "");
  ASSERT_EQ(chmod(path.c_str(), 0666), 0);
  database->session().Start(false);
  // A usual umask of 022 makes a new file 0644 even if 0666 is asked for, so the rights have to be
  // carried over from the workspace file expressly.
  struct stat locks {};
  ASSERT_EQ(stat((path + "-locks").c_str(), &locks), 0);
  EXPECT_EQ(locks.st_mode & 0777, 0666u);
}

}  // namespace
}  // namespace geodb
