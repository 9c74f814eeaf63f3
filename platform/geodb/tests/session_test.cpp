/*
 * These tests drive a Database and its Session through edits, operations, transactions and saves,
 * and check the rows both from the editing side and through a second Database opened on the same
 * file. SessionTest works on a local file with a uniquely indexed table, SharedTest on a shared
 * file with two databases whose saves have to be reconciled. A usual path is Start,
 * StartOperation, edits, StopOperation, then Undo, Redo, Save or Discard. Several tests repeat one
 * scenario and let the database fail one instruction later in each round, until the call under
 * test gets through undisturbed.
 */
#include <fstream>

#include "geodb/testing/busy_database.h"
#include "geodb/tests/workspace_file.h"

namespace geodb {
namespace {

// The rows a, b and c get the IDs 1, 2 and 3, which the tests below name directly. Members are
// destroyed in reverse order, so the table handle goes before the database.
class SessionTest : public WorkspaceFile {
 protected:
  void SetUp() override {
    database = Database::Create(path, FileKind::kLocal, "");
    table = database->CreateTable(Points("Points"));
    // The index is unique, so edits may not give two rows one name even for a moment. What
    // ToChange returns is a temporary that ends with this statement, before the rows are added.
    database->ToChange(*table)->AddIndex(*table, {"ByName", true, {"Name"}});
    for (const char* name : {"a", "b", "c"}) Add(*database, table, name, 1);
  }
  // Opens the file anew at each call, so the answer holds what has been saved and nothing of the
  // session in this test.
  std::string Others() {  // what another process sees
    const auto other = Database::Open(path);
    return Rows(*other, other->catalogue().Find("Points"));
  }
  // Column 0 is Name here. The ASSERT inside leaves this helper, not the test that calls it, so a
  // test goes on after a failed rename.
  void Rename(int64_t id, const std::string& name) {
    const int column = 0;
    const Value value = name;
    ASSERT_TRUE(database->Update(*table, id, {&column, 1}, {&value, 1}));
  }

  std::unique_ptr<Database> database;
  Table table;
};

TEST_F(SessionTest, EditsAreOursUntilSaved) {
  Session& session = database->session();
  // With true the session keeps steps for undo and redo; the tests that pass false never undo.
  session.Start(true);
  session.StartOperation();
  Rename(2, "B2");
  // The new row's ID is returned at once, before anything is saved: three rows exist, so it is 4.
  EXPECT_EQ(Add(*database, table, "d", 4), 4);
  EXPECT_TRUE(database->Delete(*table, 1));
  EXPECT_FALSE(database->Delete(*table, 1));
  // The statement and its subquery both have to see unsaved rows and compare without case: 'b2'
  // finds B2 and 'D' finds the new d, so the rows 2 and 4 get the height 9.
  database->Execute(
      "UPDATE Points SET Height = 9 WHERE Name = 'b2' OR ID IN (SELECT ID FROM Points WHERE Name = 'D')");
  session.StopOperation();
  EXPECT_EQ(Rows(*database, table), "2:B2 3:c 4:d");
  EXPECT_EQ(Rows(*database, table, "Height = 9"), "2:B2 4:d");
  EXPECT_EQ(database->Count(*table, "Name = 'a'", nullptr), 0);
  // Gives the message of a value fault, another text for a different fault and an empty one if the
  // row was accepted. "C" has to collide with row 3, which is called c.
  const auto refusal = [&]() -> std::string {
    try {
      Add(*database, table, "C", 0);
    } catch (const DatabaseError& error) {
      return error.fault() == Fault::kValue ? error.what() : "another fault";
    }
    return "";
  };
  EXPECT_EQ(refusal(), "There is a row with these values already.") << "names are unique, without case";
  EXPECT_EQ(Others(), "1:a 2:b 3:c");
  session.Save();
  EXPECT_FALSE(session.open());
  EXPECT_EQ(Rows(*database, table), "2:B2 3:c 4:d");
  EXPECT_EQ(Others(), "2:B2 3:c 4:d");
  // Now the session is closed and the row would go straight to the file, which must refuse it with
  // the same words.
  EXPECT_EQ(refusal(), "There is a row with these values already.");
}

TEST_F(SessionTest, UniqueNamesCanBeExchanged) {
  database->session().Start(false);
  // Row 1 steps aside first, as the unique index would refuse to name row 2 "a" while row 1 still
  // has it.
  Rename(1, "waiting");
  Rename(2, "a");
  Rename(1, "b");
  // The file still has 1:a 2:b. Written one by one, row 1 as "b" would meet the old row 2, so the
  // save has to cope with names that are free only when both rows are written.
  database->session().Save();
  EXPECT_EQ(Others(), "1:b 2:a 3:c");
}

TEST_F(SessionTest, UnnamedFieldsGetWhatTheTableGives) {
  TableInfo info = Points("Defaults");
  // In this list Name is at 1 and Height at 2, while Update counts Name as column 0. Neither may
  // be null, so an insert that leaves one out needs a value from the table.
  info.fields[1].nullable = info.fields[2].nullable = false;
  // The apostrophe, the SQL keyword and the space at the end must all come through unchanged when
  // the default becomes part of a statement.
  info.fields[1].defaultValue = std::string("it's DEFAULT ");
  const Table defaults = database->CreateTable(info);
  database->session().Start(false);
  database->Execute("INSERT INTO Defaults (Height) SELECT 4 FROM Points WHERE ID = 1");
  database->Execute("INSERT INTO Defaults (Name) SELECT 'x' FROM Points WHERE ID = 1");
  // Row 1 was given the height 4 and takes the default name; row 2 was given a name and takes 0 as
  // height. Of the two spaces before "2:x" one belongs to the default, the other separates the
  // rows.
  EXPECT_EQ(Rows(*database, defaults, "Height IN (0, 4)"), "1:it's DEFAULT  2:x");
  database->session().Discard();
}

TEST_F(SessionTest, UndoRedoAbortDiscard) {
  Session& session = database->session();
  session.Start(true);
  const auto operation = [&](auto body) {
    session.StartOperation();
    body();
    session.StopOperation();
  };
  operation([&] {
    // The same row changes twice in one operation, so undoing it must lead back to "a" and not to
    // "x" in between.
    Rename(1, "x");
    Rename(1, "a1");
    Add(*database, table, "d", 0);
  });
  const std::string first = Rows(*database, table);
  operation([&] {
    database->Execute("DELETE * FROM Points WHERE ID < 3");
    Rename(3, "c1");
  });
  const std::string second = Rows(*database, table);
  EXPECT_EQ(second, "3:c1 4:d");

  session.Undo();
  EXPECT_EQ(Rows(*database, table), first);
  // These are the IDs of the rows that the undone operation had touched: 1 and 2 were deleted and
  // are back, 3 has its earlier name again.
  EXPECT_EQ(session.UndoneNumbers(*table, "ID"), (std::vector{1, 2, 3}));
  session.Undo();
  EXPECT_EQ(Rows(*database, table), "1:a 2:b 3:c");
  EXPECT_FALSE(session.canUndo());
  // Steps that could be redone don't count as edits: with everything undone there is nothing to
  // save.
  EXPECT_FALSE(session.HasEdits());
  session.Redo();
  session.Redo();
  EXPECT_EQ(Rows(*database, table), second);
  EXPECT_FALSE(session.canRedo());
  // Leaves one step to redo, so that the abort below has something it could wrongly throw away.
  session.Undo();

  session.StartOperation();
  database->Execute("DELETE FROM Points");
  session.AbortOperation();
  EXPECT_EQ(Rows(*database, table), first);
  EXPECT_TRUE(session.canRedo()) << "an aborted operation changed nothing";

  operation([&] { Rename(2, "b1"); });
  // An operation that was completed with a change does end the chance to redo, as the undone step
  // no longer fits the rows.
  EXPECT_FALSE(session.canRedo());
  session.Discard();
  EXPECT_EQ(Rows(*database, table), "1:a 2:b 3:c");
}

TEST_F(SessionTest, RowsAreDeletedByTheirValues) {
  Session& session = database->session();
  session.Start(true);
  session.StartOperation();
  // The last clause finds no row, which is not an error.
  for (const char* clause : {"Name = 'a'", "Name = 'c'", "Name = 'x'"}) database->DeleteWhere(*table, clause);
  // A clause that can't be understood is reported, but it doesn't spoil the operation:
  // StopOperation succeeds below and the two deletions stay.
  EXPECT_EQ(FaultOf([&] { database->DeleteWhere(*table, "Nothing = 'b'"); }), Fault::kSyntax);
  session.StopOperation();
  EXPECT_EQ(Rows(*database, table), "2:b");
  EXPECT_EQ(Others(), "1:a 2:b 3:c");
  session.Undo();
  EXPECT_EQ(Rows(*database, table), "1:a 2:b 3:c");
  // This happens outside an operation and so makes no step of its own, yet it must still drop what
  // could be redone.
  database->DeleteWhere(*table, "Name = 'b'");
  EXPECT_FALSE(session.canRedo()) << "the rows have changed since";
}

TEST_F(SessionTest, OperationsThatChangeNothingLeaveNoStep) {
  Session& session = database->session();
  session.Start(true);
  session.StartOperation();
  Rename(1, "a1");
  // The result tells whether the operation left a step to undo.
  EXPECT_TRUE(session.StopOperation());
  session.Undo();
  session.StartOperation();
  // No row has this ID. The operation therefore ends with false, and the rename that was undone
  // before it can still be redone.
  database->Execute("UPDATE Points SET Height = 0 WHERE ID = 99");
  EXPECT_FALSE(session.StopOperation());
  EXPECT_FALSE(session.canUndo());
  session.Redo();
  EXPECT_EQ(Rows(*database, table), "1:a1 2:b 3:c");
}

TEST_F(SessionTest, JoinedOperationsAreOneStep) {
  Session& session = database->session();
  session.Start(true);
  session.StartOperation();
  Rename(1, "a1");
  session.StopOperation();
  session.StartOperation();
  Rename(1, "a2");
  Rename(2, "b2");
  session.StopOperation();
  // Merges the last two steps. Row 1 went from a to a1 to a2, so one Undo must reach "a" and one
  // Redo "a2", without stopping at a1.
  session.JoinLast();
  EXPECT_EQ(Rows(*database, table), "1:a2 2:b2 3:c");
  session.Undo();
  EXPECT_EQ(Rows(*database, table), "1:a 2:b 3:c");
  EXPECT_FALSE(session.canUndo());
  session.Redo();
  EXPECT_EQ(Rows(*database, table), "1:a2 2:b2 3:c");
}

// Counts the write calls of this process so far, from the line that starts with "syscw: "; the
// number follows these 7 characters. If the file can't be opened the loop never runs and the
// result is 0.
int64_t WritingCalls() {
  std::ifstream status("/proc/self/io");
  for (std::string line; std::getline(status, line);) {
    if (line.starts_with("syscw: ")) return std::stoll(line.substr(7));
  }
  return 0;
}

// Each row is a transaction of the temporary tables. SQLite would go on writing a journal for each once a
// large one needed it.
TEST_F(SessionTest, StoringKeepsNoJournalOnTheDisk) {
  database->session().Start(true);
  // 300 names of over 500 characters make more than 150,000 bytes, which the UPDATE then rewrites
  // in a single transaction. That is the large one after which the small ones are measured.
  for (int i = 0; i < 300; ++i) Add(*database, table, std::string(500, 'x') + std::to_string(i), 0);
  database->Execute("UPDATE Points SET Height = 1");
  const int64_t before = WritingCalls();
  for (int i = 0; i < 200; ++i) Add(*database, table, std::to_string(i), 0);
  // 200 rows with less than one write call each on average: a journal written for every row would
  // exceed this.
  EXPECT_LT(WritingCalls() - before, 200);
}

TEST_F(SessionTest, DirectTablesStayOutOfSessions) {
  TableInfo counter = Points("Counter");
  counter.direct = true;
  const Table direct = database->CreateTable(counter);
  Session& session = database->session();
  session.Start(true);
  session.StartOperation();
  Add(*database, direct, "one", 0);
  Rename(1, "x");
  database->Execute("DELETE FROM Counter");
  // "one" had the ID 1 and is gone, but its number isn't used again, so "two" gets 2.
  EXPECT_EQ(Add(*database, direct, "two", 0), 2);
  session.StopOperation();
  // Takes back the rename alone. What was written to the direct table in the same operation stays,
  // and so it does after Discard.
  session.Undo();
  EXPECT_EQ(Rows(*database, direct), "2:two");
  database->Execute("UPDATE Counter SET Height = 1");
  EXPECT_TRUE(session.canRedo()) << "searches write into such tables, too";
  session.Discard();
  EXPECT_EQ(Rows(*database, direct), "2:two");
}

TEST_F(SessionTest, TransactionsTakeBackStructureAndRows) {
  Session& session = database->session();
  session.Start(true);
  session.StartOperation();
  Rename(1, "a1");
  // Begun in the middle of an operation: the abort must return to this point and keep the rename
  // of row 1 before it.
  database->StartTransaction();
  Rename(2, "b1");
  database->CreateTable(Points("More"));
  database->RenameTable(*table, "Renamed");
  EXPECT_EQ(Rows(*database, table), "1:a1 2:b1 3:c") << "edits follow a renamed table";
  // The number is kept although its row will vanish with the abort, to compare it with the next
  // one given.
  const int64_t id = Add(*database, table, "d", 0);
  database->AbortTransaction();
  EXPECT_EQ(table->name, "Points");
  EXPECT_EQ(database->catalogue().Find("More"), nullptr);
  EXPECT_EQ(Rows(*database, table), "1:a1 2:b 3:c");
  EXPECT_GT(Add(*database, table, "e", 0), id) << "an ID is never given twice";
  session.StopOperation();
  session.Save();
  // The first 12 characters are just "1:a1 2:b 3:c". The row "e" follows with an ID that the test
  // leaves open.
  EXPECT_EQ(Others().substr(0, 12), "1:a1 2:b 3:c");

  database->StartTransaction();
  const Table more = database->CreateTable(Points("More"));
  database->DropTable(*table);
  // Table handles outlive what they stand for and show its state. The abort reverses both: the
  // dropped table is valid again, and the created one counts as dropped.
  EXPECT_TRUE(table->dropped);
  database->AbortTransaction();
  EXPECT_TRUE(more->dropped);
  EXPECT_FALSE(table->dropped);
  EXPECT_EQ(Rows(*database, table, "ID < 4"), "1:a1 2:b 3:c");
}

// Others write at any time, and what goes into the file itself doesn't fail for it.
TEST_F(SessionTest, EditTransactionsKeepNobodyFromTheFile) {
  TableInfo counter = Points("Counter");
  counter.direct = true;
  const Table direct = database->CreateTable(counter);
  const auto other = Database::Open(path);
  const Table theirs = other->catalogue().Find("Counter");
  Session& session = database->session();
  EXPECT_EQ(FaultOf([&] { database->StartEditTransaction(); }), Fault::kState) << "there is no session";
  session.Start(true);
  session.StartOperation();
  database->StartEditTransaction();
  Rename(1, "a1");
  EXPECT_EQ(Rows(*database, direct), "") << "the file is being read now";
  // Without waiting, the other database fails at once if the edit transaction holds a lock on the
  // file, instead of hiding it behind a delay.
  sqlite3_busy_timeout(other->connection().handle(), 0);
  for (int i = 0; i < 5; ++i) {
    // Both databases draw IDs from the same table in turn: 1 and 2 in the first round, 9 and 10 in
    // the fifth.
    EXPECT_EQ(Add(*other, theirs, "other", 0), 2 * i + 1);
    EXPECT_EQ(Add(*database, direct, "own", 0), 2 * i + 2);
    Add(*database, table, "new" + std::to_string(i), 0);
  }
  // The other side sees these rows before the transaction is committed, so rows of direct tables
  // don't wait for it.
  EXPECT_EQ(Rows(*other, theirs, "Name = 'own'"), "2:own 4:own 6:own 8:own 10:own");
  // A plain transaction can't be started inside an edit transaction.
  EXPECT_EQ(FaultOf([&] { database->StartTransaction(); }), Fault::kState);
  database->CommitTransaction();
  session.StopOperation();
  // The edit transaction lay inside one operation, so a single Undo takes back the rename and the
  // five new rows together.
  session.Undo();
  EXPECT_EQ(Rows(*database, table), "1:a 2:b 3:c");
  session.Redo();
  session.Save();
  EXPECT_EQ(Others(), "1:a1 2:b 3:c 4:new0 5:new1 6:new2 7:new3 8:new4");
}

TEST_F(SessionTest, EditTransactionsThatChangeTheStructureHoldTheFile) {
  const auto other = Database::Open(path);
  Session& session = database->session();
  session.Start(true);
  session.StartOperation();
  database->StartEditTransaction();
  Rename(1, "a1");
  // From here on the transaction covers structure as well. The abort below takes back the table
  // and the rename of row 2, but not the rename of row 1, which came earlier in the same edit
  // transaction.
  database->CreateTable(Points("More"));
  EXPECT_EQ(other->catalogue().Find("More"), nullptr);
  Rename(2, "b1");
  database->AbortTransaction();
  EXPECT_EQ(database->catalogue().Find("More"), nullptr);
  EXPECT_EQ(Rows(*database, table), "1:a1 2:b 3:c") << "what came before it stays";
  // The surviving rename still belongs to the operation, and this takes it back.
  session.AbortOperation();
  EXPECT_EQ(Rows(*database, table), "1:a 2:b 3:c");
  session.Discard();
}

TEST_F(SessionTest, EditTransactionsAreTakenBackWhileOthersWrite) {
  const auto other = Database::Open(path);
  Session& session = database->session();
  session.Start(true);
  session.StartOperation();
  database->StartEditTransaction();
  Rename(1, "a1");
  // BEGIN IMMEDIATE takes SQLite's write lock. The abort has to succeed all the same, as it
  // concerns edits that were never written to the file.
  other->connection().Run("BEGIN IMMEDIATE");
  database->AbortTransaction();
  EXPECT_EQ(Rows(*database, table), "1:a 2:b 3:c");
  other->connection().Run("COMMIT");
  Rename(2, "b1");
  session.StopOperation();
  EXPECT_EQ(Others(), "1:a 2:b 3:c") << "the table is still a part of the session";
  session.Undo();
  EXPECT_EQ(Rows(*database, table), "1:a 2:b 3:c");
  session.Discard();
}

// Commits that fail, as on a full disk.
TEST_F(SessionTest, FailedCommitsLeaveTheSessionWhole) {
  const auto other = Database::Open(path);
  const Table theirs = other->catalogue().Find("Points");
  sqlite3* const connection = database->connection().handle();
  // A commit hook that returns a value other than 0 makes SQLite turn the commit into a rollback.
  // It is removed afterwards, so the same connection can commit again.
  const auto fails = [&](auto body) {
    sqlite3_commit_hook(
        connection, [](void*) { return 1; }, nullptr);
    EXPECT_THROW(body(), DatabaseError);
    sqlite3_commit_hook(connection, nullptr, nullptr);
  };
  database->session().Start(true);
  Rename(1, "a1");
  fails([&] { database->Execute("INSERT INTO Points (Name) VALUES ('lost')"); });
  const int64_t id = Add(*database, table, "d", 0);
  // After the failed insert this database must not give out a number that the other one can draw
  // too. Equal IDs would mix up two different rows when the session is saved.
  for (const char* name : {"x", "y", "z"}) EXPECT_NE(Add(*other, theirs, name, 0), id);

  // A Discard that fails must leave the session as it was, with its edits, so that it can be
  // repeated as below. "ID < 4" leaves the row d out of the comparison.
  fails([&] { database->session().Discard(); });
  EXPECT_EQ(Rows(*database, table, "ID < 4"), "1:a1 2:b 3:c");
  database->session().Discard();
  EXPECT_EQ(Rows(*database, table, "ID < 4"), "1:a 2:b 3:c");
}

// What is saved later would stay in a transaction that nobody ends, and be lost with the process.
TEST_F(SessionTest, TransactionsThatCantBeginAreNotOpen) {
  bool reached = true;
  for (int instruction = 1; reached; ++instruction) {
    bool begun = false;
    // FailAt lets the given instruction fail and tells whether the body got that far. The loop
    // thus tries each point of failure in turn and ends with the first round that runs through.
    reached = FailAt(*database, instruction, [&] {
      database->StartTransaction();
      begun = true;
    });
    // The database and its connection must agree with what the caller saw: a start that threw
    // leaves no transaction on either level.
    ASSERT_EQ(database->InTransaction(), begun) << instruction;
    ASSERT_EQ(database->connection().InTransaction(), begun) << instruction;
    if (begun) database->AbortTransaction();
  }
  database->session().Start(true);
  reached = true;
  for (int instruction = 1; reached; ++instruction) {
    // Reconcile needs a transaction of its own; wherever it fails, that one must be closed again.
    reached = FailAt(*database, instruction, [&] { database->session().Reconcile(); });
    ASSERT_FALSE(database->connection().InTransaction()) << instruction;
  }
}

// Who looks at the rows learns of their old values when the abort succeeds, also if the file can't be read.
TEST_F(SessionTest, TransactionsThatHaveEndedTellOfNoFailure) {
  bool reached = true;
  for (int instruction = 1; reached; ++instruction) {
    database->StartTransaction();
    Rename(1, "x");
    bool told = false;
    reached = FailAt(*database, instruction, [&] {
      database->AbortTransaction();
      told = true;
    });
    // Either the abort threw and the transaction is still open, or it returned and the transaction
    // is over. A throw after the end would make the caller abort once more.
    ASSERT_NE(database->InTransaction(), told) << instruction;
    // The second try runs without a failure and must bring back the old name.
    if (!told) database->AbortTransaction();
    ASSERT_EQ(Rows(*database, table, "ID = 1"), "1:a") << instruction;
  }
}

TEST_F(SessionTest, TablesCanBeEditedAfterATransactionThatFailed) {
  bool reached = true;
  // The step grows by one for every 30 instructions: 29 leads to 30, 30 to 32 and 60 to 63. Early
  // failures are tried one by one, later ones more sparsely, which shortens the loop.
  for (int instruction = 1; reached; instruction += 1 + instruction / 30) {
    database->session().Start(true);
    database->StartEditTransaction();
    reached = FailAt(*database, instruction, [&] { Rename(1, "x"); });
    database->AbortTransaction();
    ASSERT_EQ(Rows(*database, table, "ID = 1"), "1:a") << instruction;
    // The abort also takes back what the failed rename had prepared for the table. If the session
    // still believed it to be there, this edit would fail.
    ASSERT_NO_THROW(Rename(1, "y")) << instruction;
    database->session().Discard();
  }
}

// An import that couldn't look for known points would make them a second time.
TEST_F(SessionTest, OperationsDuringWhichTheDatabaseFailedCantEnd) {
  Session& session = database->session();
  session.Start(true);
  session.StartOperation();
  EXPECT_TRUE(FailAt(*database, 1, [&] { Rows(*database, table, "Name = 'new'"); }));
  Add(*database, table, "new", 0);
  // The failed query was already caught, and the row was added after it without trouble. The
  // operation remembers the failure nevertheless, so the caller can't complete it on the basis of
  // an answer it never got.
  EXPECT_EQ(FaultOf([&] { session.StopOperation(); }), Fault::kFailed);
  // The abort clears that memory, and the next operation ends normally.
  session.AbortOperation();
  EXPECT_EQ(Rows(*database, table), "1:a 2:b 3:c");
  session.StartOperation();
  Add(*database, table, "new", 0);
  EXPECT_TRUE(session.StopOperation());
  session.Discard();

  database->StartTransaction();
  EXPECT_TRUE(FailAt(*database, 1, [&] { Rows(*database, table); }));
  // A transaction keeps the same rule with another fault: after a failed query it can only be
  // aborted.
  EXPECT_EQ(FaultOf([&] { database->CommitTransaction(); }), Fault::kState);
  database->AbortTransaction();
}

// BusyDatabase comes first among the bases, so it is constructed before the fixture and destroyed
// after it.
struct BusySessionTest : testing::BusyDatabase, SessionTest {};

// Whatever is done next begins with it.
TEST_F(BusySessionTest, WhatCantBeTakenBackNowIsTakenBackLater) {
  Session& session = database->session();
  const auto operation = [&](int64_t id, const std::string& name) {
    session.StartOperation();
    Rename(id, name);
    session.StopOperation();
  };
  // What is done after the failed abort, and the rows that must then be saved. In none of them may
  // a "lost" name show up. The Undo takes back "a1", since the aborted operation left no step, and
  // the empty entry leaves the cleaning up to Save.
  const std::pair<std::function<void()>, const char*> next[] = {
      {[&] { operation(3, "c1"); }, "1:a1 2:b 3:c1"},
      {[&] { Rename(3, "c1"); }, "1:a1 2:b 3:c1"},
      {[&] { session.Undo(); }, "1:a 2:b 3:c"},
      {[] {}, "1:a1 2:b 3:c"},
  };
  for (const auto& [act, saved] : next) {
    SCOPED_TRACE(saved);
    session.Start(true);
    operation(1, "a1");
    session.StartOperation();
    database->Execute("UPDATE Points SET Name = 'lost' || ID");
    busy = true;
    // The abort fails but the operation is over, as inOperation shows below. Its edits stay
    // pending for removal, and Save must refuse rather than write them.
    EXPECT_THROW(session.AbortOperation(), DatabaseError);
    EXPECT_THROW(session.Save(), DatabaseError);
    busy = false;
    EXPECT_EQ(Others(), "1:a 2:b 3:c");
    EXPECT_FALSE(session.inOperation());
    act();
    session.Save();
    EXPECT_EQ(Others(), saved);
    // The session is closed by now, so this goes to the file and restores the names for the next
    // round: the ID 2 picks the second letter, "b".
    database->Execute("UPDATE Points SET Name = substr('abc', ID, 1)");
  }
}

TEST_F(SessionTest, NoOperationIsRedoneByHalf) {
  const Table second = database->CreateTable(Points("Second"));
  Add(*database, second, "a", 1);
  Session& session = database->session();
  bool reached = true;
  for (int instruction = 1; reached; ++instruction) {
    session.Start(true);
    session.StartOperation();
    // One operation that touches two tables and is then undone: redoing it must delete the row 1
    // in both.
    database->Delete(*table, 1);
    database->Delete(*second, 1);
    session.StopOperation();
    session.Undo();
    session.StartOperation();
    Rename(2, "b2");
    // Completing a new operation discards the steps to redo, and here that fails at a different
    // instruction in each round.
    reached = FailAt(*database, instruction, [&] { session.StopOperation(); });
    if (session.inOperation()) session.AbortOperation();
    if (session.canRedo()) session.Redo();
    // Both tables have "a" as row 1, so equal results mean that the row is there in both or gone
    // from both. A redo with half of its data lost would delete just one.
    ASSERT_EQ(Rows(*database, table, "ID = 1"), Rows(*database, second, "ID = 1")) << instruction;
    session.Discard();
  }
}

// A full disk would tell of a failed save when the edits are in the workspace already.
TEST_F(SessionTest, EditsNeedNoRoomForTemporaryFiles) {
  database->session().Start(true);
  database->StartEditTransaction();
  // 3000 names of over 4000 characters, about 12 MB in one transaction, are more than a small
  // cache would hold.
  for (int i = 0; i < 3000; ++i) Add(*database, table, std::to_string(i) + std::string(4000, 'x'), 0);
  database->CommitTransaction();
  sqlite3_file* file = nullptr;
  // Asks SQLite for the file behind its "temp" database. Without methods it was never opened, so
  // the edits have stayed in memory.
  sqlite3_file_control(database->connection().handle(), "temp", SQLITE_FCNTL_FILE_POINTER, &file);
  EXPECT_TRUE(!file || !file->pMethods) << "there is one";
  database->session().Save();
}

TEST_F(SessionTest, NumbersOfAbortedTransactionsAreNotGivenAgain) {
  TableInfo sets = Points("Sets");
  sets.direct = sets.isPrivate = true;
  const Table own = database->CreateTable(sets);
  database->StartTransaction();
  // The row and the table below both vanish with the abort, but other code may have kept their
  // numbers, so later ones have to be greater.
  const int64_t row = Add(*database, own, "set", 0);
  const Table lost = database->CreateTable(Points("Lost"));
  database->AbortTransaction();
  EXPECT_GT(Add(*database, own, "set", 0), row);
  EXPECT_GT(database->CreateTable(Points("Next"))->id, lost->id);
}

TEST_F(SessionTest, OtherProcessesAreKeptOut) {
  const auto other = Database::Open(path);
  database->session().Start(false);
  EXPECT_EQ(FaultOf([&] { other->session().Start(true); }), Fault::kBusy);
  database->session().Discard();
  other->session().Start(true);
  other->session().Discard();

  // The same with the use of a table.
  EXPECT_TRUE(database->locks().Change(table->id, FileLocks::kShared));
  EXPECT_TRUE(other->locks().Change(table->id, FileLocks::kShared));
  EXPECT_FALSE(other->locks().Change(table->id, FileLocks::kExclusive));
  // The refused change must not cost the lock that was already held.
  EXPECT_EQ(other->locks().Held(table->id), FileLocks::kShared);
  EXPECT_TRUE(database->locks().Change(table->id, FileLocks::kNone));
  EXPECT_TRUE(other->locks().Change(table->id, FileLocks::kExclusive));
}

TEST_F(SessionTest, RowsChangedBySomebodyElseAreConflicts) {
  const auto other = Database::Open(path);
  Session& session = database->session();
  session.Start(true);
  session.StartOperation();
  Rename(1, "mine");
  session.StopOperation();
  // Nobody edits row 2 here, so this change is no conflict and has to survive the save.
  other->Execute("UPDATE Points SET Height = 5 WHERE ID = 2");
  // The new name differs only in case, which still counts as a change.
  other->Execute("UPDATE Points SET Name = 'A' WHERE ID = 1");
  EXPECT_EQ(FaultOf([&] { session.Save(); }), Fault::kConflict);
  EXPECT_EQ(Rows(*database, table), "1:mine 2:b 3:c") << "a refused save leaves the session open";
  session.Save();  // once more, to replace the others'
  // The filter shows both sides: row 1 has our name, and row 2 is found by the height that the
  // other database gave it.
  EXPECT_EQ(Rows(*other, other->catalogue().Find("Points"), "Height = 5 OR ID = 1"), "1:mine 2:b");
}

TEST_F(SessionTest, TablesWithUnsavedEditsCantBeTakenAway) {
  const auto other = Database::Open(path);
  const Table theirs = other->catalogue().Find("Points");
  database->session().Start(false);
  Rename(1, "mine");
  // The unsaved rename keeps the table in use, so dropping, renaming and any other change of
  // structure are refused until the save releases it.
  EXPECT_EQ(FaultOf([&] { other->DropTable(*theirs); }), Fault::kBusy);
  EXPECT_EQ(FaultOf([&] { other->RenameTable(*theirs, "Elsewhere"); }), Fault::kBusy);
  EXPECT_EQ(FaultOf([&] { const Database::Alone alone = other->ToChange(*theirs); }), Fault::kBusy);
  database->session().Save();
  other->RenameTable(*theirs, "Elsewhere");
  EXPECT_EQ(Rows(*other, theirs), "1:mine 2:b 3:c");
}

TEST_F(SessionTest, TablesThatOthersHaveDeletedTakeNoEdits) {
  const Table open = database->CreateTable(Points("Open")), second = database->CreateTable(Points("Second"));
  const auto other = Database::Open(path);
  const auto drop = [&](const char* name) { other->DropTable(*other->catalogue().Find(name)); };
  Session& session = database->session();
  session.Start(true);
  session.StartOperation();
  Rename(1, "mine");
  // The session hasn't touched this table yet, so nothing holds it and the drop succeeds.
  drop("Open");
  EXPECT_EQ(FaultOf([&] { Add(*database, open, "lost", 0); }), Fault::kMissing);
  database->StartEditTransaction();
  Rename(2, "too");
  EXPECT_EQ(database->Count(*table, "", nullptr), 3) << "the file is being read now";
  // Dropped after the count above has begun to read the file. The next Add must notice it even so,
  // and not go by the state that was read before.
  drop("Second");
  EXPECT_EQ(FaultOf([&] { Add(*database, second, "lost", 0); }), Fault::kMissing);
  // The two refused rows don't harm the rest: transaction, operation and save all succeed with
  // both renames.
  database->CommitTransaction();
  session.StopOperation();
  session.Save();
  EXPECT_EQ(Others(), "1:mine 2:too 3:c");
}

// Where the file system has no locks, or somebody removed their file.
TEST_F(SessionTest, TablesDeletedUnderTheirEditsTakeNoOthersWithThem) {
  const Table edited = database->CreateTable(Points("Edited")),
              undone = database->CreateTable(Points("Undone"));
  const auto other = Database::Open(path);
  // Goes ahead although the session uses the table, where DropTable would answer kBusy. That is
  // how the test gets a table deleted under its edits.
  const auto drop = [&](const char* name) { other->ToChange().Drop(*other->catalogue().Find(name)); };
  Session& session = database->session();
  session.Start(true);
  Rename(1, "mine");
  session.StartOperation();
  Add(*database, undone, "undone", 0);
  session.StopOperation();
  // The session has used the table but has no edits left in it, so its disappearance must not
  // disturb the save.
  session.Undo();
  drop("Undone");
  session.Save();
  EXPECT_EQ(Others(), "1:mine 2:b 3:c") << "nothing was to be saved in the other one";

  session.Start(true);
  Rename(2, "too");
  Add(*database, edited, "lost", 0);
  drop("Edited");
  try {
    session.Save();
    // Reached if the save passes over the lost row in silence. The message has to name the table,
    // so that the user knows which edits are gone.
    ADD_FAILURE() << "nobody was told";
  } catch (const DatabaseError& error) {
    EXPECT_EQ(error.fault(), Fault::kConflict);
    EXPECT_NE(std::string(error.what()).find("'Edited'"), std::string::npos) << error.what();
  }
  // After the warning the second save leaves out the vanished table and writes the rest.
  session.Save();
  EXPECT_EQ(Others(), "1:mine 2:too 3:c");
}

// A row with unique values is saved by storing it anew.
TEST_F(SessionTest, FieldsThatOthersAddedKeepTheirValues) {
  const auto other = Database::Open(path);
  const Table theirs = other->catalogue().Find("Points");
  Session& session = database->session();
  session.Start(true);
  FieldInfo note;
  note.name = "Note";
  note.type = FieldType::kString;
  const int column = 0;
  const Value name = std::string("mine");
  const auto rename = [&] { database->Update(*table, 1, {&column, 1}, {&name, 1}); };
  {
    // The table is held for as long as this object lives, so the rename inside the block is
    // refused and the one after it isn't refused for that reason.
    const Database::Alone alone = other->ToChange(*theirs);
    EXPECT_EQ(FaultOf(rename), Fault::kBusy) << "not before it has changed";
    alone->AddField(*theirs, note);
  }
  other->Execute("UPDATE Points SET Note = 'theirs'");
  // Columns are given by position, and the caller chose them before the field was added. One
  // refusal tells of the change; the repeated call counts as made for the new fields.
  EXPECT_EQ(FaultOf(rename), Fault::kState) << "the values were meant for other fields";
  rename();
  session.Save();
  // The session changed nothing but the name of row 1, so storing it anew must carry along the
  // Note that the other database wrote.
  EXPECT_EQ(Rows(*other, theirs, "Note = 'theirs'"), "1:mine 2:b 3:c");
}

// Two databases on one shared file. Of its three tables one is registered and can be edited in
// sessions, one counts as a system table and is written at once, and the plain one refuses edits
// during a session.
class SharedTest : public WorkspaceFile {
 protected:
  void SetUp() override {
    first = Database::Create(path, FileKind::kShared, "xdb");
    Table table = first->CreateTable(Points("xdb.xdb.Registered"));
    first->ToChange(*table)->PutRegistered(*table, true);
    first->CreateTable(Points("xdb.xdb.Locks"));
    first->CreateTable(Points("xdb.xdb.Plain"));
    for (const char* name : {"a", "b"}) Add(*first, table, name, 0);
    second = Database::Open(path);
    // Each session asks its own function, so both databases need it.
    for (Database* database : {first.get(), second.get()})
      database->session().isSystemTable = [](const std::string& name) { return name == "xdb.xdb.Locks"; };
  }
  std::unique_ptr<Database> first, second;
};

TEST_F(SharedTest, SavesAreReconciled) {
  first->session().Start(true);
  second->session().Start(true);
  first->Execute("UPDATE xdb.xdb.Registered SET Name = 'a1' WHERE ID = 1");
  second->Execute("UPDATE xdb.xdb.Registered SET Name = 'b1' WHERE ID = 2");
  first->session().Save();
  // Both sessions began with the same state, and the first save has moved it on. The second is
  // refused although the two changed different rows.
  EXPECT_EQ(FaultOf([&] { second->session().Save(); }), Fault::kVersionMoved);
  // False means that no row was changed on both sides; after that the save goes through.
  EXPECT_FALSE(second->session().Reconcile());
  second->session().Save();
  EXPECT_EQ(Rows(*first, first->catalogue().Find("xdb.xdb.Registered")), "1:a1 2:b1");

  first->session().Start(true);
  second->session().Start(true);
  first->Execute("DELETE FROM xdb.xdb.Registered WHERE ID = 1");
  second->Execute("UPDATE xdb.xdb.Registered SET Name = 'a2' WHERE ID = 1");
  first->session().Save();
  EXPECT_EQ(FaultOf([&] { second->session().Save(); }), Fault::kVersionMoved);
  EXPECT_TRUE(second->session().Reconcile()) << "changed here, deleted there";
}

// Whoever was told of a conflict and saves again replaces the others' rows.
TEST_F(SharedTest, SavedAgainAfterAConflictOnesOwnRowsStay) {
  // With a and b from the fixture there are now five rows, with the IDs 1 to 5.
  for (const char* name : {"c", "d", "e"})
    Add(*first, first->catalogue().Find("xdb.xdb.Registered"), name, 0);
  // Makes each statement a step of its own, so the second session has five steps to undo.
  const auto change = [](Database& database, std::initializer_list<const char*> statements) {
    for (const char* statement : statements) {
      database.session().StartOperation();
      database.Execute(statement);
      database.session().StopOperation();
    }
  };
  first->session().Start(true);
  second->session().Start(true);
  change(*first, {"UPDATE xdb.xdb.Registered SET Name = 'a1' WHERE ID = 1",
                  "DELETE FROM xdb.xdb.Registered WHERE ID IN (2, 3)",
                  "UPDATE xdb.xdb.Registered SET Name = 'd1' WHERE ID = 4"});
  change(*second, {"UPDATE xdb.xdb.Registered SET Name = 'a2' WHERE ID = 1",
                   "UPDATE xdb.xdb.Registered SET Name = 'b2' WHERE ID IN (2, 3)",
                   "DELETE FROM xdb.xdb.Registered WHERE ID = 4",
                   "UPDATE xdb.xdb.Registered SET Name = 'b3' WHERE ID = 2",
                   "DELETE FROM xdb.xdb.Registered WHERE ID = 3"});
  first->session().Save();
  EXPECT_TRUE(second->session().Reconcile());
  const Table table = second->catalogue().Find("xdb.xdb.Registered");
  // The second session's own result: row 1 is a2, row 2 went over b2 to b3, the rows 3 and 4 are
  // deleted and row 5 was never touched. The rows 2 and 3 were deleted by the first session.
  EXPECT_EQ(Rows(*second, table), "1:a2 2:b3 5:e");
  for (int i = 0; i < 5; ++i) second->session().Undo();
  // Undoing everything doesn't lead back to the state at the start, but to what the first session
  // saved: without the rows 2 and 3, and with d1 for row 4.
  EXPECT_EQ(Rows(*second, table), "1:a1 4:d1 5:e") << "as the others have saved it";
  for (int i = 0; i < 5; ++i) second->session().Redo();
  // Takes back the deletion of row 3, which returns as b2 although it no longer exists in the
  // file. The save then has to create it again.
  second->session().Undo();
  EXPECT_EQ(Rows(*second, table), "1:a2 2:b3 3:b2 5:e");
  second->session().Save();
  EXPECT_EQ(Rows(*first, first->catalogue().Find("xdb.xdb.Registered")), "1:a2 2:b3 3:b2 5:e");
}

TEST_F(SharedTest, DeletedRowsComeBackAsTheOthersHaveThem) {
  const Table table = second->catalogue().Find("xdb.xdb.Registered");
  Session& session = second->session();
  // EditedRows gives a list of IDs as text, which fits into the clause. An empty list would make
  // invalid SQL and is answered with "none"; deleted rows give an empty text instead, as they are
  // no longer found.
  const auto edited = [&](Edited kind) {
    const std::string rows = session.EditedRows(*table, kind);
    return rows.empty() ? "none" : Rows(*second, table, "ID IN (" + rows + ")");
  };
  Add(*first, table, "c", 0);
  session.Start(true);
  EXPECT_EQ(edited(Edited::kStored), "none");
  session.StartOperation();
  second->Execute("UPDATE xdb.xdb.Registered SET Name = 'mine' WHERE ID < 3");
  EXPECT_EQ(edited(Edited::kStored), "1:mine 2:mine");
  EXPECT_EQ(edited(Edited::kChanged), "1:mine 2:mine");
  second->Execute("DELETE FROM xdb.xdb.Registered WHERE ID > 1");
  session.StopOperation();
  EXPECT_NE(edited(Edited::kDeleted), "none");

  session.StartOperation();
  // The clause is compared with the rows as the others have them: row 2 was "mine" here when it
  // was deleted but is "b" there. Row 1 is "a" there, but it isn't deleted here and so isn't
  // brought back.
  EXPECT_EQ(session.BringBack(*table, "Name IN ('a', 'b')"), std::vector<int32_t>{2});
  // Row 2 is back already, so nothing is left to do and the list is empty.
  EXPECT_EQ(session.BringBack(*table, "ID < 3"), std::vector<int32_t>{});
  session.StopOperation();
  EXPECT_EQ(Rows(*second, table), "1:mine 2:b");
  session.Undo();
  EXPECT_EQ(Rows(*second, table), "1:mine");
  session.Redo();
  session.Save();
  EXPECT_EQ(Rows(*first, table), "1:mine 2:b");
}

TEST_F(SharedTest, UnregisteredTablesAreWrittenAtOnce) {
  const Table locks = first->catalogue().Find("xdb.xdb.Locks");
  const Table elsewhere = second->catalogue().Find("xdb.xdb.Locks");
  Add(*first, locks, "free", 0);
  first->session().Start(true);
  EXPECT_EQ(FaultOf([&] { first->Execute("DELETE FROM xdb.xdb.Plain"); }), Fault::kNotVersioned);
  first->session().StartOperation();
  first->Execute("UPDATE xdb.xdb.Locks SET Name = 'kept' WHERE ID = 1");
  first->session().StopOperation();
  first->session().StartOperation();
  first->Execute("UPDATE xdb.xdb.Locks SET Name = 'taken' WHERE ID = 1");
  Add(*first, locks, "new", 0);
  // Visible to the second database before the operation ends, let alone before a save.
  EXPECT_EQ(Rows(*second, elsewhere), "1:taken 2:new");
  // Takes back only this operation's writes: the row "new" goes and row 1 returns to "kept", which
  // the finished operation before had written.
  first->session().AbortOperation();
  EXPECT_EQ(Rows(*second, elsewhere), "1:kept");
  // Discard leaves what finished operations wrote to such a table.
  first->session().Discard();
  EXPECT_EQ(Rows(*second, elsewhere), "1:kept");
}

TEST_F(SharedTest, AbortsNeedTheFileOnlyForWhatTheyWroteThere) {
  const Table registered = first->catalogue().Find("xdb.xdb.Registered");
  Session& session = first->session();
  session.Start(true);
  session.StartOperation();
  Add(*first, first->catalogue().Find("xdb.xdb.Locks"), "mine", 0);
  session.StopOperation();
  session.StartOperation();
  first->Execute("DELETE FROM xdb.xdb.Registered");
  second->StartTransaction();  // somebody saves for long
  // This operation edited registered rows alone, whose edits aren't in the file yet. The abort
  // must therefore work while the other database holds the file.
  session.AbortOperation();
  second->AbortTransaction();
  EXPECT_EQ(Rows(*first, registered), "1:a 2:b");

  session.StartOperation();
  first->Execute("DELETE FROM xdb.xdb.Registered");
  first->Execute("UPDATE xdb.xdb.Locks SET Name = 'lost'");
  // Makes the calls below fail at once instead of waiting for the other transaction.
  sqlite3_busy_timeout(first->connection().handle(), 0);
  second->StartTransaction();
  // Now the name in the Locks table has to be put back in the file itself, which is held. The save
  // below is refused too, or it would store the deletion that was to be aborted.
  EXPECT_EQ(FaultOf([&] { session.AbortOperation(); }), Fault::kBusy);
  EXPECT_EQ(FaultOf([&] { session.Save(); }), Fault::kBusy);
  second->AbortTransaction();
  second->Execute("UPDATE xdb.xdb.Registered SET Name = 'theirs' WHERE ID = 1");
  // Reconcile first completes the abort. The deletion of row 1 is gone by then, so the other's new
  // name for it is no conflict.
  EXPECT_FALSE(session.Reconcile()) << "nothing of it is left";
  session.Save();
  EXPECT_EQ(Rows(*second, registered), "1:theirs 2:b");
  EXPECT_EQ(Rows(*second, second->catalogue().Find("xdb.xdb.Locks")), "1:mine");
}

// Without steps to undo, and with rows that are written at once.
TEST_F(SharedTest, OperationsThatCantEndAreAbortedAsAWhole) {
  const Table registered = first->catalogue().Find("xdb.xdb.Registered");
  const Table locks = first->catalogue().Find("xdb.xdb.Locks");
  Add(*first, locks, "free", 0);
  Session& session = first->session();
  bool reached = true;
  for (int instruction = 1; reached; ++instruction) {
    // Started without undo, so an abort can't rely on steps kept for that purpose.
    session.Start(false);
    session.StartOperation();
    first->Execute("UPDATE xdb.xdb.Locks SET Name = 'taken'");
    first->Execute("UPDATE xdb.xdb.Registered SET Name = 'new' WHERE ID = 1");
    reached = FailAt(*first, instruction, [&] { session.StopOperation(); });
    if (reached) {
      // A StopOperation that failed leaves the operation open, and the abort can still restore
      // both tables. In the last round nothing fails, the operation ends and these checks are
      // skipped.
      ASSERT_TRUE(session.inOperation()) << instruction;
      session.AbortOperation();
      ASSERT_EQ(Rows(*first, locks), "1:free") << instruction;
      ASSERT_EQ(Rows(*first, registered, "ID = 1"), "1:a") << instruction;
    }
    session.Discard();
  }
}

// Else the session could neither be saved nor stopped any more.
TEST_F(SharedTest, ANameThatOthersHaveTakenMeanwhileIsNotTakenBack) {
  const Table registered = first->catalogue().Find("xdb.xdb.Registered");
  const Table locks = first->catalogue().Find("xdb.xdb.Locks");
  // The unique index is what makes the abort below impossible to carry out in full.
  first->ToChange(*locks)->AddIndex(*locks, {"ByName", true, {"Name"}});
  Add(*first, locks, "old", 0);
  Session& session = first->session();
  session.Start(true);
  session.StartOperation();
  first->Execute("UPDATE xdb.xdb.Registered SET Name = 'good' WHERE ID = 1");
  session.StopOperation();
  session.StartOperation();
  first->Execute("UPDATE xdb.xdb.Registered SET Name = 'lost' WHERE ID = 2");
  first->Execute("UPDATE xdb.xdb.Locks SET Name = 'new'");
  // The name "old" became free when row 1 was renamed, and this new row 2 takes it.
  Add(*second, locks, "old", 0);
  // Giving row 1 its old name back would break the unique index. It keeps "new", while the edit of
  // the registered table is taken back as usual and the earlier operation with "good" can be
  // saved.
  session.AbortOperation();
  session.Save();
  EXPECT_EQ(Rows(*second, registered), "1:good 2:b");
  EXPECT_EQ(Rows(*second, locks), "1:new 2:old");
}

}  // namespace
}  // namespace geodb
