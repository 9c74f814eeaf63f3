/*
 * Checks the storage layer on real files: what may be opened, what outlives a killed process, and
 * how several users of one workspace get on with each other. Most tests create a workspace at the
 * fixture's path, fill a table and compare the text that Rows gives, such as "1:a 3:c" for IDs and
 * names. Other programs are played by a second Database on the same path or by a forked child. A
 * child that uses a Database is forked while the parent has none open, as SQLite connections must
 * not be carried through a fork. The tests at the end need no file and check the rewriting of SQL
 * text and the packing of IDs.
 */
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <random>

#include "geodb/core/sql_text.h"
#include "geodb/tests/workspace_file.h"
#include "os/files.h"

namespace geodb {
namespace {

class DatabaseTest : public WorkspaceFile {
 protected:
  // Shared by two tests that differ in the drive alone. It uses ASSERT macros, which leave only
  // this function, so nothing should follow the call in a test.
  void KillWhileSaving(Drive drive);
};

// Reads in binary mode, so that comparisons are exact to the byte. A file that can't be opened
// gives an empty string, not an error.
std::string Content(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Starts from a good file and spoils copies of it in different ways. A file of another kind has to
// be told from a damaged workspace, and neither may be changed by the attempt to open it.
TEST_F(DatabaseTest, FilesThatAreNoWorkspaceAreLeftAlone) {
  EXPECT_EQ(FaultOf([&] { Database::Open(path); }), Fault::kMissing);
  // The Database is a temporary and is closed at the end of this statement, so Content reads a
  // finished file below.
  Database::Create(path, FileKind::kLocal, "")->CreateTable(Points("Points"));
  EXPECT_EQ(FaultOf([&] { Database::Create(path, FileKind::kLocal, ""); }), Fault::kExists);
  const std::string good = Content(path);
  // The cases need this size: "cut off" loses its last 4096 bytes and must still have an intact
  // beginning, and "garbled" overwrites bytes up to 4096.
  ASSERT_GT(good.size(), 8192u);

  std::string garbled = good;
  // The first 100 bytes are SQLite's file header. They stay as they are, so the file still passes
  // for a database and the damage shows only behind them.
  std::fill(garbled.begin() + 100, garbled.begin() + 4096, 'x');
  std::string foreign = good;
  foreign[68] = 0;  // another application's mark
  const std::tuple<const char*, std::string, Fault> cases[] = {
      {"empty", "", Fault::kForeign},        {"text", std::string(5000, 'a'), Fault::kForeign},
      {"foreign", foreign, Fault::kForeign}, {"cut off", good.substr(0, good.size() - 4096), Fault::kDamaged},
      {"garbled", garbled, Fault::kDamaged},
  };
  for (const auto& [name, content, fault] : cases) {
    const std::string file = folder + "/" + name;
    // The stream is a temporary, too: it is flushed and closed before Open looks at the file.
    std::ofstream(file, std::ios::binary) << content;
    EXPECT_EQ(FaultOf([&] { Database::Open(file); }), fault) << name;
    EXPECT_EQ(Content(file), content) << name;
  }
}

TEST_F(DatabaseTest, ClausesThatDifferInValuesAloneAreOneStatement) {
  // Each case gives the clause, its normal form, the values taken out of it and whether it is
  // whole. Parameters are numbered from 5, the second argument of FormOf. In "A = -5 AND B > 2"
  // the 5 behind the sign stays in the text and 2 becomes ?5, so the form isn't whole. The 1 of
  // ORDER BY has to stay, because there it means a column and a parameter would not.
  const std::tuple<const char*, const char*, std::vector<Value>, bool> cases[] = {
      {"A = 5 AND (B = 'it''s' OR C<>7)", "A = ?5 AND ( B = ?6 OR C <> ?7 )", {5, "it's", 7}, true},
      {"A IN (3, 'x')", "A IN ( ?5 , ?6 )", {3, "x"}, true},
      {"A = -5 AND B > 2", "A = - 5 AND B > ?5", {2}, false},
      {"A LIKE 'x%' OR B = 1.5", "A LIKE 'x%' OR B = 1.5", {}, false},
      {"A IN (SELECT B FROM T ORDER BY 1)", "A IN ( SELECT B FROM \"T\" ORDER BY 1 )", {}, false},
  };
  for (const auto& [clause, sql, values, whole] : cases) {
    const ClauseForm form = FormOf(clause, 5);
    EXPECT_EQ(form.sql, sql);
    EXPECT_EQ(form.values, values) << clause;
    EXPECT_EQ(form.isWhole, whole) << clause;
  }
  const auto database = Database::Create(path, FileKind::kLocal, "");
  const Table table = database->CreateTable(Points("Points"));
  for (const char* name : {"a", "b", "c"}) Add(*database, table, name, 0);
  // The rows come in the order of their IDs, not in that of the list: of (3, 9, 1, 3) the 9
  // matches nothing and the second 3 adds no second row.
  const std::pair<const char*, const char*> found[] = {{"ID = 2", "2:b"},
                                                       {"ID = 3", "3:c"},
                                                       {"ID IN (3, 9, 1, 3)", "1:a 3:c"},
                                                       {"ID = 2 OR Name = 'a'", "1:a 2:b"}};
  for (const auto& [clause, rows] : found) EXPECT_EQ(Rows(*database, table, clause), rows) << clause;
  EXPECT_EQ(FaultOf([&] { Rows(*database, table, "Nothing = 2"); }), Fault::kSyntax);
}

// SQLite itself takes some numbers for their neighbours.
TEST_F(DatabaseTest, NumbersInClausesAreExact) {
  const auto database = Database::Create(path, FileKind::kLocal, "");
  const Table table = database->CreateTable(Points("Points"));
  const char* const numbers[] = {"349.6527828598187", "151.466020320298", "2.5e3", "1000", ".5"};
  for (const char* number : numbers) Add(*database, table, number, std::stod(number));
  // Every row is named by the text of its number, and its Height is what std::stod makes of that
  // text. A clause finds the row only if its literal becomes the very same double; one that is off
  // by the last bit gives no row, and ends_with fails on the empty result.
  for (const char* number : numbers) {
    for (const char* clause : {"Height = ", "ID <> 99 AND Height = "})
      EXPECT_TRUE(Rows(*database, table, std::string(clause) + number).ends_with(number)) << clause << number;
  }
  // Literals with a fraction or exponent must remain floating point. For ID 1 the clause gives 0.5
  // = 0.5 and 3.5 > 3. If 2.0 were shortened to 2, SQLite would divide integers, get 0 and 3, and
  // count no row.
  EXPECT_EQ(database->Count(*table, "ID / 2.0e0 = 0.5 AND 7 / 2.0 > 3", nullptr), 1);
}

TEST_F(DatabaseTest, ReadOnlyFilesCanBeReadButNotEdited) {
  {
    const auto database = Database::Create(path, FileKind::kLocal, "");
    Add(*database, database->CreateTable(Points("Points")), "a", 0);
    TableInfo work = Points("Work");
    work.direct = work.isPrivate = true;
    database->CreateTable(work);
  }
  const std::string content = Content(path);
  // Closing has to clear away the side files. They could not be made or removed any more once the
  // folder is closed to writing.
  EXPECT_FALSE(std::filesystem::exists(path + "-wal"));
  EXPECT_FALSE(std::filesystem::exists(path + "-locks"));
  std::filesystem::permissions(path, std::filesystem::perms::owner_read);
  // Without the right to write to the folder no side file can be created next to the workspace, so
  // Open has to manage with the file alone.
  std::filesystem::permissions(folder,
                               std::filesystem::perms::owner_read | std::filesystem::perms::owner_exec);
  const auto database = Database::Open(path);
  const Table table = database->catalogue().Find("Points");
  EXPECT_EQ(Rows(*database, table), "1:a");
  EXPECT_EQ(FaultOf([&] { database->session().Start(false); }), Fault::kReadOnly);
  EXPECT_EQ(FaultOf([&] { Add(*database, table, "b", 0); }), Fault::kReadOnly);
  EXPECT_EQ(FaultOf([&] { database->Execute("DELETE FROM Points"); }), Fault::kReadOnly);
  // Rows of a private table can be written even now. The comparison of the contents at the end
  // shows that they don't go into the workspace file.
  database->Execute("INSERT INTO Work (Name) SELECT Name FROM Points");
  EXPECT_EQ(Rows(*database, database->catalogue().Find("Work")), "1:a");
  EXPECT_EQ(Content(path), content);
}

// What a dead process left, on a medium that can't be written: the file alone isn't what was committed.
TEST_F(DatabaseTest, ReadOnlyFilesWithAnOpenLogAreRefused) {
  const std::filesystem::path copy = folder + "/copy";
  std::filesystem::create_directory(copy);
  {
    const auto database = Database::Create(path, FileKind::kLocal, "");
    Add(*database, database->CreateTable(Points("Points")), "a", 0);
    // Copied while the database is open, so that the row is still in the log. Closing it first
    // would let SQLite move the log into the file, and both copies would be complete.
    std::filesystem::copy(path, copy / "x");
    std::filesystem::copy(path, copy / "without log");
    std::filesystem::copy(path + "-wal", copy / "x-wal");
  }
  const auto all = std::filesystem::perms::all;
  // The other user that is taken on below must be able to pass through this folder to reach the
  // copies.
  std::filesystem::permissions(folder, all);
  std::filesystem::permissions(copy, std::filesystem::perms(0555));
  const uid_t user = geteuid();
  ASSERT_EQ(seteuid(user == 0 ? 65534 : user), 0);  // the superuser may write everywhere
  EXPECT_EQ(FaultOf([&] { Database::Open(copy / "x"); }), Fault::kReadOnly);
  // With no log beside it there is no sign of anything missing, so this copy opens for reading.
  EXPECT_TRUE(Database::Open(copy / "without log")->readOnly());
  // Only the effective user was changed, which is why the way back to the superuser is open. It
  // has to come before the permissions are changed again.
  ASSERT_EQ(seteuid(user), 0);
  std::filesystem::permissions(copy, all);
  // Once the folder can be written, the same copy opens and the row comes out of its log.
  const auto database = Database::Open(copy / "x");
  EXPECT_EQ(Rows(*database, database->catalogue().Find("Points")), "1:a");
}

TEST_F(DatabaseTest, DamagedDescriptionsAreReported) {
  const auto database = Database::Create(path, FileKind::kLocal, "");
  DomainInfo domain;
  domain.name = "Colours";
  database->ToChange().AddDomain(domain);
  // Goes straight through the connection, past the catalogue, which then has to judge a value that
  // it didn't write itself.
  database->connection().Run("UPDATE geodb_domains SET type = 99");
  EXPECT_EQ(FaultOf([&] { database->catalogue().Domains(); }), Fault::kDamaged);
}

// A process saves one generation of rows after the other until it is killed. Whatever the moment, the file
// holds one generation as a whole.
void DatabaseTest::KillWhileSaving(Drive drive) {
  constexpr int kRows = 30;
  {
    // The block closes the database before the first fork. The long names make 15000 bytes of
    // text, so that a generation spreads over several pages and a kill can fall between their
    // writes.
    const auto database = Database::Create(path, FileKind::kLocal, "");
    const Table table = database->CreateTable(Points("Points"));
    for (int i = 0; i < kRows; ++i) Add(*database, table, std::string(500, 'a'), 0);
  }
  // The fixed seed repeats the same series of random numbers in each run; where the kills land
  // still depends on the machine.
  std::mt19937 random(7);
  double generation = 0;
  double longest = 1000;  // us; becomes what a save takes on this machine, so that kills meet it anywhere
  // Goes on until at least 20 kills came before the save was done and 20 after it, so both
  // outcomes are really met.
  for (int early = 0, late = 0; early < 20 || late < 20;) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t child = fork();
    if (child == 0) {
      // Nothing may escape from the child into the test framework that it inherited. _exit ends it
      // without running the parent's exit handlers or flushing its buffers a second time.
      try {
        const auto database = Database::Open(path, drive);
        const Table table = database->catalogue().Find("Points");
        for (double next = generation + 1;; ++next) {
          database->session().Start(false);
          if (drive == Drive::kLocal) database->StartEditTransaction();
          // A generation consists of three changes that belong together: all rows get the new
          // Height, the row with the lowest ID goes, and a new one comes. The count runs 30, 29,
          // 30, so a half-saved generation shows in the count or in a second Height.
          database->Execute("UPDATE Points SET Height = " + std::to_string(next));
          database->Execute("DELETE FROM Points WHERE ID IN (SELECT min(ID) FROM Points)");
          Add(*database, table, std::string(500, 'b'), next);
          if (drive == Drive::kLocal) database->CommitTransaction();
          // Tells the parent, in the first round only, that the first save is about to begin. The
          // wait before the kill is measured from here.
          if (next == generation + 1 && write(ready[1], "x", 1) != 1) _exit(1);
          database->session().Save();
          database->Settle();
        }
      } catch (...) {
        _exit(1);
      }
    }
    char byte = 0;
    // The parent must give up its own writing end. Otherwise read would wait forever if the child
    // died before it sent its byte, instead of returning 0.
    close(ready[1]);
    ASSERT_EQ(read(ready[0], &byte, 1), 1) << "the child failed";
    close(ready[0]);
    usleep(static_cast<useconds_t>(std::uniform_real_distribution(0.0, longest)(random)));
    kill(child, SIGKILL);
    int status = 0;
    waitpid(child, &status, 0);
    // Only a child that was still at work dies by the signal. One that left through _exit(1) ran
    // into an error, and the round would prove nothing.
    ASSERT_TRUE(WIFSIGNALED(status)) << "the child failed";

    // Opening has to repair what the dead child left. The object lives until the end of the round,
    // so it is closed again before the next fork.
    const auto database = Database::Open(path, drive);
    Connection& connection = database->connection();
    ASSERT_EQ(connection.Number("SELECT count(*) FROM Points"), kRows);
    ASSERT_EQ(connection.Number("SELECT count(DISTINCT Height) FROM Points"), 1);
    // One row is enough here, as all Heights were just found to be equal.
    const auto now = static_cast<double>(connection.Number("SELECT CAST(Height AS INTEGER) FROM Points"));
    // A generation that was once read from the file must not be lost later.
    ASSERT_GE(now, generation);
    const bool inTime = now > generation;
    ++(inTime ? late : early);
    // Steers the wait towards the length of a save: a kill that came late shortens it, one that
    // came early lengthens it. From 1000 a late kill leads to 800 and an early one back to 1000,
    // as 0.8 * 1.25 = 1.
    longest *= inTime ? 0.8 : 1.25;
    generation = now;
  }
}

TEST_F(DatabaseTest, KilledSavesLeaveTheOldStateOrTheNew) { KillWhileSaving(Drive::kLocal); }
TEST_F(DatabaseTest, KilledSavesOverTheNetworkToo) { KillWhileSaving(Drive::kNetwork); }

TEST_F(DatabaseTest, KilledCreationsLeaveNoHalfOfAWorkspace) {
  std::mt19937 random(7);
  for (int round = 0; round < 40; ++round) {
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t child = fork();
    if (child == 0) {
      // Sent before the creation starts, so the random wait of up to 5 ms can end at any point of
      // it. The child may also have finished by then, which is why its status isn't looked at.
      if (write(ready[1], "x", 1) != 1) _exit(1);
      Database::Create(path, FileKind::kLocal, "");
      _exit(0);
    }
    char byte = 0;
    close(ready[1]);
    ASSERT_EQ(read(ready[0], &byte, 1), 1) << "the child failed";
    close(ready[0]);
    usleep(std::uniform_int_distribution<useconds_t>(0, 5000)(random));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    // No file under the final name is a valid outcome. Whatever else lies in the folder stays
    // there, and the next creation has to cope with it.
    if (!std::filesystem::exists(path)) continue;
    ASSERT_NO_THROW(Database::Open(path)) << "round " << round;
    // Create refuses a path that exists, so the next round needs an empty folder.
    for (const auto& file : std::filesystem::directory_iterator(folder)) std::filesystem::remove(file);
  }
}

// Another program closes the workspace while this one works on, after it has looked at the file again, as a
// catalog does with every file of a folder.
TEST_F(DatabaseTest, NobodyTakesTheLogAwayFromOthers) {
  int ready[2];
  char byte = 0;
  ASSERT_EQ(pipe(ready), 0);
  // Forked before the database is created; the child then waits at the pipe until the parent has
  // done its part.
  const pid_t other = fork();
  if (other == 0) {
    if (read(ready[0], &byte, 1) == 1) Database::Open(path);
    _exit(0);
  }
  auto database = Database::Create(path, FileKind::kLocal, "");
  const Table table = database->CreateTable(Points("Points"));
  // In POSIX a process loses all its fcntl locks on a file as soon as it closes any descriptor of
  // that file. Looking at the workspace in these two ways must therefore not cost the open
  // database its locks, or the child would take itself for the last user and remove the log on
  // closing.
  Database::Kind(path);
  std::string bytes;
  ASSERT_TRUE(os::ReadFile(os::Path::FromNative(path), &bytes).ok());
  ASSERT_EQ(write(ready[1], "x", 1), 1);
  waitpid(other, nullptr, 0);
  // Written after the other program has closed. A newly opened database sees the row only if both
  // still use the same log.
  Add(*database, table, "a", 0);
  EXPECT_EQ(Rows(*Database::Open(path), table), "1:a");
  database.reset();
  EXPECT_EQ(Rows(*Database::Open(path), table), "1:a");
}

// Without its lock the next program would take itself for the first one and begin the index anew.
TEST_F(DatabaseTest, LookingAtTheIndexOfALogKeepsItLocked) {
  constexpr off_t kInUse = 128;  // SQLite's byte for that
  const auto database = Database::Create(path, FileKind::kLocal, "");
  const Table table = database->CreateTable(Points("Points"));
  Add(*database, table, "a", 0);
  // The index is no workspace, so Kind throws, but the lock has to outlast this way out as well.
  EXPECT_THROW(Database::Kind(path + "-shm"), DatabaseError);
  std::string bytes;
  ASSERT_TRUE(os::ReadFile(os::Path::FromNative(path + "-shm"), &bytes).ok()) << "as who copies the folder";
  // A process isn't shown its own locks by F_GETLK, and a child doesn't inherit them. So the
  // question has to come from another process.
  const pid_t other = fork();
  if (other == 0) {
    struct flock lock = {F_WRLCK, SEEK_SET, kInUse, 1, 0};
    const int index = open((path + "-shm").c_str(), O_RDWR);
    // F_GETLK asks whether a write lock would be possible and puts F_UNLCK into l_type if so.
    // Anything else means that the parent still holds the byte, and the child reports 0.
    _exit(fcntl(index, F_GETLK, &lock) == 0 && lock.l_type != F_UNLCK ? 0 : 1);
  }
  int status = 1;
  waitpid(other, &status, 0);
  EXPECT_EQ(status, 0);
}

TEST_F(DatabaseTest, YoungerRowsHaveHigherNumbers) {
  const auto first = Database::Create(path, FileKind::kLocal, "");
  const Table mine = first->CreateTable(Points("Points"));
  const auto second = Database::Open(path);
  const Table theirs = second->catalogue().Find("Points");
  int64_t last = 0;
  // std::exchange hands out the previous ID while it stores the new one, so each call compares
  // with the one before, whichever database that came from.
  const auto expectHigher = [&](int64_t id) { EXPECT_GT(id, std::exchange(last, id)); };
  for (int i = 0; i < 4; ++i) expectHigher(first->TakeId(*mine));  // more are reserved now
  expectHigher(Add(*first, mine, "a", 0));
  expectHigher(first->TakeId(*mine));
  expectHigher(second->TakeId(*theirs));
  // An ID left over from the first database's reservation would be lower than the one that the
  // second has just taken. After the pause the first must no longer use it.
  usleep(20000);
  expectHigher(first->TakeId(*mine));
}

// As joins and deletions ask for the relations of some objects.
TEST_F(DatabaseTest, IndexedClausesTakeNoLongerInLargeTables) {
  const auto database = Database::Create(path, FileKind::kLocal, "");
  const Table table = database->CreateTable(Points("Points"));
  database->ToChange(*table)->AddIndex(*table, {"ByName", false, {"Name"}});
  database->ToChange(*table)->AddIndex(*table, {"ByBoth", false, {"Name", "Height"}});
  for (int i = 0; i < 20; ++i) Add(*database, table, "a", i);
  const auto search = [&] {
    // Heights count from 0 and IDs from 1, so 3, 7 and 11 belong to the rows 4, 8 and 12.
    EXPECT_EQ(Rows(*database, table, "Name = 'a' AND Height IN (3, 7, 11)"), "4:a 8:a 12:a");
  };
  const int64_t few = Steps(*database, search);
  // Adds 20 * 20 * 20 = 8000 rows of the same name with Heights from 101 to 2020. The result of
  // the search stays the same, but an index on Name alone would now lead through all rows; only
  // the one on both fields keeps the steps below twice the former number.
  database->Execute(
      "INSERT INTO Points (Name, Height) SELECT 'a', 100 * a.ID + b.ID FROM Points a, Points b, Points c");
  EXPECT_LT(Steps(*database, search), 2 * few);
}

TEST_F(DatabaseTest, ChangesOfTheStructureBeginWithThoseOfOthers) {
  const auto first = Database::Create(path, FileKind::kLocal, "");
  const Table points = first->CreateTable(Points("Points")), lines = first->CreateTable(Points("Lines"));
  const auto second = Database::Open(path);
  const auto theirs = [&](const char* name) { return second->catalogue().Find(name); };
  const auto add = [](Database& database, const Table& table, const char* name) {
    FieldInfo field;
    field.name = name;
    database.ToChange(*table)->AddField(*table, field);
  };
  add(*second, theirs("Points"), "Theirs");
  add(*first, points, "Ours");
  // The first database had not seen the other's field when it added its own. Its change must build
  // on the present structure, so both fields are there, in the order in which they were added.
  EXPECT_EQ(theirs("Points")->columns, (std::vector<std::string>{"Name", "Height", "Theirs", "Ours"}));
  // Differs from the other's field in case only and still collides with it.
  EXPECT_EQ(FaultOf([&] { add(*first, points, "theirs"); }), Fault::kExists);

  second->RenameTable(*theirs("Lines"), "Streets");
  Add(*second, second->CreateTable(Points("Lines")), "new", 0);
  // The table meant here is now called Streets, and another one has taken the name Lines. The drop
  // has to follow the table and not its old name.
  first->DropTable(*lines);
  EXPECT_EQ(Rows(*second, theirs("Lines")), "1:new");
  EXPECT_FALSE(theirs("Streets"));

  second->DropTable(*theirs("Points"));
  EXPECT_EQ(FaultOf([&] { add(*first, points, "More"); }), Fault::kMissing);
  EXPECT_EQ(FaultOf([&] { first->RenameTable(*points, "More"); }), Fault::kMissing);
  EXPECT_EQ(FaultOf([&] { first->DropTable(*points); }), Fault::kMissing);
}

// As on a network drive that is gone for a moment.
TEST_F(DatabaseTest, TablesThatCouldntBeReadAreReadAgain) {
  const auto database = Database::Create(path, FileKind::kLocal, "");
  const Table table = database->CreateTable(Points("Points"));
  const std::vector<FieldInfo> fields = table->fields;
  const auto other = Database::Open(path);
  const Table theirs = other->catalogue().Find("Points");
  bool reached = true;
  // Lets the refresh fail one instruction later in every round, until FailAt returns false. The
  // new alias gives each refresh something to read.
  for (int instruction = 1; reached; ++instruction) {
    const std::string alias = std::to_string(instruction);
    other->ToChange(*theirs)->PutAlias(*theirs, alias);
    reached = FailAt(*database, instruction, [&] { database->catalogue().Refresh(*table); });
    // A failed refresh must keep the fields known before, and must not count as done: the
    // undisturbed one after it has to bring the new alias.
    ASSERT_TRUE(table->fields == fields) << instruction;
    database->catalogue().Refresh(*table);
    ASSERT_TRUE(table->fields == fields) << instruction;
    ASSERT_EQ(table->alias, alias);
  }
}

TEST_F(DatabaseTest, PrivateTablesBelongToOneProcess) {
  const auto first = Database::Create(path, FileKind::kLocal, "");
  TableInfo info = Points("Work");
  info.direct = info.isPrivate = true;
  const Table mine = first->CreateTable(info);
  first->ToChange(*mine)->AddIndex(*mine, {"One", true, {"Name"}});
  const auto second = Database::Open(path);
  const Table theirs = second->catalogue().Find("Work");
  Add(*first, mine, "mine", 0);
  Add(*second, theirs, "theirs", 0);
  // The index on Name applies to the rows of one database at a time: a second "theirs" is refused
  // here, though the first database has its own row 1 in the same table.
  EXPECT_EQ(FaultOf([&] { Add(*second, theirs, "theirs", 0); }), Fault::kValue);
  second->session().Start(true);
  second->Execute("INSERT INTO Work (Name) SELECT Name || '2' FROM Work");
  second->session().Discard();
  EXPECT_EQ(Rows(*first, mine), "1:mine");
  // Discarding the session doesn't take back the row inserted during it, and the refused one used
  // up no ID.
  EXPECT_EQ(Rows(*second, theirs), "1:theirs 2:theirs2");
  first->RenameTable(*mine, "Work2");
  Add(*first, mine, "again", 0);
  // After the renaming the private rows start anew: "mine" is gone and the IDs begin at 1.
  EXPECT_EQ(Rows(*first, mine), "1:again");
  EXPECT_EQ(first->connection().Number("SELECT count(*) FROM main.Work2"), 0);
}

TEST(SqlText, NamesOfSeveralPartsAreOne) {
  // The parts of a name become a single quoted one, the star of DELETE and a closing semicolon go,
  // and numbers are written out, as 0.0015 for 1.5e-3. What stands within quotes, like ;-- here,
  // must pass untouched.
  const std::pair<const char*, const char*> cases[] = {
      {"DELETE * FROM xdb.me.SDB_T WHERE A=1", "DELETE FROM \"xdb.me.SDB_T\" WHERE A = 1"},
      {"update T set A = 'x;--' ;", "update \"T\" set A = 'x;--'"},
      {"INSERT INTO \"a\".b (X) SELECT Y FROM c.d WHERE Z<>-1.5e-3",
       "INSERT INTO \"a.b\" ( X ) SELECT Y FROM \"c.d\" WHERE Z <>- 0.0015"},
  };
  for (const auto& [text, sql] : cases) EXPECT_EQ(Normalize(text).sql, sql);
  EXPECT_EQ(NormalClause("  "), "");
}

TEST(IdRuns, TakeLittleRoom) {
  IdRuns runs;
  // Leaving out the multiples of 1000 makes 1000 runs of 999 IDs, 999000 in all. 5000 bytes allow
  // less than 5 for a run, so two plain 64-bit numbers for each would be far too much.
  for (int64_t id = 1; id <= 1000000; ++id) {
    if (id % 1000 != 0) runs.Add(id);
  }
  EXPECT_LT(runs.bytes(), 5000u);
  IdRuns::Run run;
  int64_t count = 0;
  while (runs.Next(&run)) count += run.last - run.first + 1;
  EXPECT_EQ(count, 999000);
  // Relies on Next leaving the last run in place when it returns false. 1000000 was left out, so
  // that run ends one before it.
  EXPECT_EQ(run.last, 999999);
}

}  // namespace
}  // namespace geodb
