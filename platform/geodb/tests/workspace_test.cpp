/*
 * Drives workspaces, tables, cursors and edit sessions through their COM interfaces and compares
 * rows, return codes and the calls an extension hears. Two fake classes help: a row class that
 * carries a number of its own, and an extension that appends a word to the global `told` for its
 * notifications. SetUp offers both classes and empties the log; a test that wants the extension
 * has to call Register before it makes its workspace. Failures are provoked from outside, by a
 * progress handler that interrupts SQLite, by a second connection that holds the write lock, or by
 * BusyDatabase.
 */
#include "geodb/testing/workspace.h"

#include <sqlite3.h>

#include <filesystem>

#include "com/answer.h"
#include "com/categories.h"
#include "com/errors.h"
#include "com/events.h"
#include "com/persist.h"
#include "geodb/core/sqlite.h"
#include "geodb/testing/busy_database.h"
#include "idl/host_edit_transaction.h"
#include "idl/host_edited_rows.h"
#include "os/text.h"

namespace geodb::testing {
namespace {

// ---- small stand-ins for the survey database

constexpr CLSID kRowClass = "{D1A1F0E2-0000-4000-8000-000000000001}"_guid;
constexpr CLSID kExtension = "{D1A1F0E2-0000-4000-8000-000000000002}"_guid;

struct IMark : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D1A1F0E2-0000-4000-8000-000000000003}"_guid;
  // Gives a reference, so a test can write the number too. It lives only in the object and not in
  // the table: a row that reads 0 after 7 was written is a new object.
  virtual int32_t& Mark() = 0;
};

// Wraps the host's feature and remembers something.
class MarkedFeature final : public com::Object<MarkedFeature, IMark> {
 public:
  // The inner feature gets this object as its outer one. Both then share one identity, which
  // SameObject and the queries from a row to IMark and back depend on.
  HRESULT FinalConstruct() { return feature_.Create(CLSID_HostAggregatedObject, this); }
  std::array<com::Aggregated*, 1> Parts() { return {&feature_}; }
  int32_t& Mark() override { return mark_; }

 private:
  com::Aggregated feature_;
  int32_t mark_ = 0;
};

// Global because the workspace creates the extension, and because the last word, "shutdown", comes
// when the test has let go of it. A space follows each word, so expected texts end with one.
std::string told;        // what the extension heard
// SetUp doesn't reset this. A test that changes it must put S_OK back, or the sessions of later
// tests would be checked with the old answer.
HRESULT checked = S_OK;  // what it thinks of the edits

class Extension final
    : public com::Object<Extension, IHostWorkspaceExtension, IHostWorkspaceExtensionSchema,
                         IHostWorkspaceExtensionControl, IHostWorkspaceExtensionNotify, IHostEditCheck> {
 public:
  HRESULT Init(IHostWorkspaceHelper* Helper) override {
    Ref<IHostWorkspace> workspace;
    RETURN_IF_FAILED(Helper->get_Workspace(workspace.Out()));
    workspace_ = workspace.get();
    return Note("init");
  }
  HRESULT Shutdown() override {
    // The table is let go here and not in the destructor, so a table the extension holds stays
    // usable until the workspace says that it ends.
    kept_.Reset();
    return Note("shutdown");
  }
  HRESULT EditingStarted(VARIANT_BOOL WithUndoRedo) override {
    return Note(WithUndoRedo ? "start+" : "start");
  }
  // The result of the statement is ignored on purpose: several tests have no table of this name,
  // and the statement just fails there. Where there is one, its rows are gone after the session,
  // which shows that the call came when writing was possible again.
  HRESULT EditingStopped(VARIANT_BOOL Saved) override {
    // The session is over: tables may be written and read.
    workspace_->ExecuteSQL(String(u"DELETE FROM Counter").get());
    return Note(Saved ? "saved" : "dropped");
  }
  HRESULT OperationStarted() override { return Note("("); }
  HRESULT OperationStopped() override { return Note(")"); }
  HRESULT OperationAborted() override { return Note("aborted"); }
  HRESULT OperationUndone() override { return Note("undone"); }
  HRESULT OperationRedone() override { return Note("redone"); }
  // The word is noted before the answer is given, so the log shows that the question was asked
  // whatever `checked` holds.
  HRESULT CheckEdits() override {
    Note("check");
    return checked;
  }
  HRESULT get_ExtensionName(BSTR* Name) override { return com::CopyText(u"Test", Name); }
  HRESULT get_ExtensionIdentifier(IHostIdentifier** Identifier) override { return E_NOTIMPL; }
  HRESULT get_HiddenDatasetNames(HostDatasetType Type, IHostEnumStrings** Names) override {
    return com::Answer(nullptr, Names);
  }
  // Makes the counter a system table of the workspace. ServerWorkspacesHaveVersions relies on it:
  // there a row goes into xdb.me.Counter during a session though the table isn't registered as
  // versioned. The name is in lower case here and has a capital there, so it has to match without
  // regard to case.
  HRESULT get_SystemTableNames(IHostEnumStrings** Names) override {
    struct One final : com::Object<One, IHostEnumStrings> {
      HRESULT Next(BSTR* Text) override {
        // The exchange sets `done` and tests what it was before: the first call finds false and
        // gives the name, later ones find true and return S_FALSE, the end of the list, until
        // Reset.
        return std::exchange(done, true) ? S_FALSE : com::CopyText(u"xdb.me.counter", Text);
      }
      HRESULT Reset() override {
        done = false;
        return S_OK;
      }
      bool done = false;
    };
    Ref<One> one;
    RETURN_IF_FAILED(com::Create(&one));
    return one.CopyTo(Names);
  }
  HRESULT DatasetCreated(IHostDataset* Dataset) override { return S_OK; }
  HRESULT DatasetRenamed(IHostDataset* Dataset, BSTR OldName, BSTR NewName) override { return S_OK; }
  // The table must still answer while it is being deleted: it is asked for its ID and for its
  // feature class interface. "deleted" is noted only if it has the latter, so a table without
  // geometry would leave a "?" in the log.
  HRESULT DatasetDeleted(IHostDataset* Dataset) override {
    int32_t id = 0;
    com::Query<IHostObjectClass>(Dataset)->get_ObjectClassID(&id);
    return Note(com::Query<IHostFeatureClass>(Dataset) ? "deleted" : "?");
  }
  void Keep(IHostTable* table) { kept_ = table; }

 private:
  // Returns S_OK so that a notification can note its word and answer in one statement.
  static HRESULT Note(const char* word) {
    told.append(word).append(" ");
    return S_OK;
  }
  // Holds no reference. The workspace owns its extensions, so a counted reference back would be a
  // circle, and neither would ever be released.
  com::Borrowed<IHostWorkspace> workspace_;
  Ref<IHostTable> kept_;
};

// The category is how a workspace comes upon the extension. The row class needs none, as a table
// names it by its class ID.
const com::Library fakes = {
    .libid = "{D1A1F0E2-0000-4000-8000-000000000004}"_guid,
    .name = u"Fakes",
    .classes = {com::Class<MarkedFeature>(kRowClass, u"Fakes.Feature.1"),
                com::Class<Extension>(kExtension, u"Fakes.Extension.1").In({CATID_HostWorkspaceExtensions})},
};

class WorkspaceTest : public ::testing::Test {
 protected:
  void SetUp() override {
    com::OfferClasses(fakes);
    told.clear();
  }
  // Kept out of SetUp so that the other tests run without the extension. Offering the classes is
  // enough for tables that use kRowClass.
  static void Register() { CHECK_OK(com::RegisterLibrary(fakes)); }
};

TEST_F(WorkspaceTest, OneObjectForEachWorkspaceTableAndRow) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"SDB_1__Points", hostGeometryPoint, kRowClass);
  const int32_t id = Add(table, u"a", 0, NewPoint(1, 2));

  Ref<IHostRow> row = RowOf(table, id);
  ASSERT_TRUE(row.As<IMark>());
  // The number marks this very object. As long as `row` is held, reading the row by its ID and
  // finding it with a cursor must both lead to the object with the 7.
  row.As<IMark>()->Mark() = 7;
  EXPECT_TRUE(com::SameObject(row, RowOf(table, id)));
  Ref<IHostFeatureCursor> cursor;
  Ref<IHostFeature> feature;
  // The stored name is 'a' and the clause asks for 'A': the search finds it because names are
  // compared without regard to case.
  CHECK_OK(table.As<IHostFeatureClass>()->Search(Where(u"Name = 'A'"), VARIANT_FALSE, cursor.Out()));
  CHECK_OK(cursor->NextFeature(feature.Out()));
  EXPECT_EQ(feature.As<IMark>()->Mark(), 7);
  // Both references have to go. If one were left, the same object would be found again, still with
  // its 7.
  row.Reset();
  feature.Reset();
  EXPECT_EQ(RowOf(table, id).As<IMark>()->Mark(), 0) << "nobody kept it";

  // A stored name leads back to the same objects.
  Ref<IHostName> name, copy;
  CHECK_OK(table.As<IHostDataset>()->GetFullName(name.Out()));
  const Ref<IStream> stream = com::NewMemoryStream();
  CHECK_OK(com::WriteObject(stream, name));
  // Writing has left the stream at its end; reading has to start at the beginning.
  CHECK_OK(stream->Seek(0, STREAM_SEEK_SET, nullptr));
  CHECK_OK(com::ReadObject(stream, &copy));
  Ref<IUnknown> opened;
  CHECK_OK(copy->Open(opened.Out()));
  EXPECT_TRUE(com::SameObject(opened, table));
  Ref<IHostWorkspace> same;
  CHECK_OK(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
               ->Open(FilePath().get(), nullptr, same.Out()));
  EXPECT_TRUE(com::SameObject(same, workspace));
  CHECK_OK(table.As<IHostDataset>()->GetWorkspace(same.Out()));
  EXPECT_TRUE(com::SameObject(same, workspace));
}

TEST_F(WorkspaceTest, ExtensionsHearOfEverySessionAndLiveAsLongAsTheWorkspace) {
  Register();
  Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostIdentifier> identifier = New<IHostIdentifier>(CLSID_HostIdentifier);
  CHECK_OK(identifier->put_Value(Variant(u"Fakes.Extension.1")));
  Ref<IUnknown> extension;
  CHECK_OK(workspace.As<IHostWorkspaceExtensions>()->FindExtension(identifier, extension.Out()));
  ASSERT_TRUE(extension);

  Ref<IHostTable> table = NewTable(workspace, u"Points", hostGeometryPoint);
  const Ref<IHostTable> counter = NewTable(workspace, u"Counter", 0, GUID_NULL, u"DIRECT");
  // Keep belongs to no interface, hence the cast to the class. It holds only because the extension
  // found by this identifier is the one made from `fakes` in this process.
  static_cast<Extension*>(extension.As<IHostWorkspaceExtension>().get())
      ->Keep(table);  // must not keep the workspace
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  Add(counter, u"one");
  CHECK_OK(edit->StartEditing(VARIANT_TRUE));
  CHECK_OK(edit->StartEditOperation());
  // A second operation can't be opened inside the first. The extension isn't told of the attempt
  // either: the log has one "(" here.
  EXPECT_EQ(edit->StartEditOperation(), E_FAIL);
  const Ref<IHostRow> row = RowOf(table, Add(table, u"a"));
  CHECK_OK(edit->StopEditOperation());
  CHECK_OK(edit->StartEditOperation());
  CHECK_OK(row->put_Value(1, Variant(u"b")));
  CHECK_OK(row->Store());
  CHECK_OK(edit->StopEditOperation());
  // Takes back the second operation only, the change from a to b. The insertion of the row was an
  // operation of its own, so the row stays and reads a.
  CHECK_OK(edit->UndoEditOperation());
  EXPECT_EQ(NameOf(row), u"a") << "live rows follow";
  CHECK_OK(edit->RedoEditOperation());
  EXPECT_EQ(NameOf(row), u"b");
  CHECK_OK(edit->StartEditOperation());
  CHECK_OK(edit->AbortEditOperation());
  CHECK_OK(edit->StopEditing(VARIANT_TRUE));
  EXPECT_EQ(Names(table), u"b");
  EXPECT_EQ(Names(counter), u"");
  CHECK_OK(table.As<IHostDataset>()->Delete());
  // This is a second reference to the workspace, as `extension` is one to an object of it. They go
  // first so that the reset of `workspace` lets go of the last one held here. The tables and the
  // row are still held at that point and must not put off the shutdown.
  const_cast<Ref<IHostWorkspaceEdit>&>(edit).Reset();
  extension.Reset();
  workspace.Reset();
  EXPECT_EQ(told, "init start+ ( ) ( ) undone redone ( aborted saved deleted shutdown ");
}

TEST_F(WorkspaceTest, RowsAreDeletedWhileTheyAreWalked) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Points");
  // The height is the number of the row, 0 to 99, and every second row is odd: 50 of each kind.
  for (int i = 0; i < 100; ++i) Add(table, i % 2 ? u"odd" : u"even", i);
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  CHECK_OK(edit->StartEditing(VARIANT_TRUE));
  CHECK_OK(edit->StartEditOperation());
  Ref<IHostCursor> cursor;
  CHECK_OK(table->Search(Where(u"Name = 'odd'"), VARIANT_FALSE, cursor.Out()));
  const Ref<IHostRowSet> rows = New<IHostRowSet>(CLSID_HostRowSet);
  int walked = 0;
  for (Ref<IHostRow> row; cursor->NextRow(row.Out()) == S_OK; ++walked) {
    CHECK_OK(rows->Add(row));
    // Takes away the heights 91 to 94 on the first pass, among them the odd rows 91 and 93, which
    // the cursor hasn't reached yet. It must skip them without an error, so 50 - 2 = 48 rows are
    // walked. Later passes find nothing more to delete here.
    CHECK_OK(workspace->ExecuteSQL(String(u"DELETE FROM Points WHERE Height > 90 AND Height < 95").get()));
    CHECK_OK(table.As<IHostTableWrite>()->DeleteRows(rows));
    CHECK_OK(rows->RemoveAll());
  }
  EXPECT_EQ(walked, 48);  // two of them were deleted before their turn
  EXPECT_EQ(Names(table, Where(u"Name = 'odd'")), u"");
  CHECK_OK(edit->StopEditOperation());
  CHECK_OK(edit->UndoEditOperation());
  int32_t count = 0;
  // The undo brings back all 50 odd rows, also the two that went by a plain statement: ExecuteSQL
  // belongs to the open operation just as DeleteRows does.
  CHECK_OK(table->RowCount(Where(u"Name = 'odd'"), &count));
  EXPECT_EQ(count, 50);
}

TEST_F(WorkspaceTest, ACursorDeletesNothingBeforeItHasReadARow) {
  const Ref<IHostTable> table = NewTable(NewWorkspace(), u"Points");
  Ref<IHostCursor> cursor;
  Add(table, u"first", 1);
  CHECK_OK(table.As<IHostTableWrite>()->Update(nullptr, VARIANT_FALSE, cursor.Out()));
  EXPECT_EQ(cursor->DeleteRow(), E_UNEXPECTED);
}

// From old disks.
TEST_F(WorkspaceTest, FilesWhoseNamesArentUtf8AreOpenedByThem) {
  // The byte FC followed by an l isn't valid UTF-8. The path has to keep the byte through its text
  // form, then through the workspace's name, or the last Open would look for another file. The
  // escape ends by itself at the l, which is no hexadecimal digit.
  const os::Path file = com::testing::CaseFolder() / os::Path::FromNative("M\xFCller.gdb").text();
  Ref<IHostWorkspace> workspace;
  Ref<IHostName> name;
  Ref<IUnknown> opened;
  CHECK_OK(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
               ->Create(String(file.text()).get(), nullptr, workspace.Out()));
  CHECK_OK(NewTable(workspace, u"Trees").As<IHostDataset>()->GetFullName(name.Out()));
  CHECK_OK(name->Open(opened.Out()));
}

TEST_F(WorkspaceTest, RenamedTablesKeepTheirObjectsAndCursors) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Old");
  const Ref<IHostRow> row = RowOf(table, Add(table, u"a"));
  Ref<IHostRowBuffer> buffer;
  Ref<IHostInsertCursor> insert;
  Ref<IHostCursor> search;
  CHECK_OK(table->CreateRowBuffer(buffer.Out()));
  CHECK_OK(table.As<IHostTableWrite>()->Insert(VARIANT_TRUE, insert.Out()));
  // One row goes into the buffering cursor before the table is renamed and one after it, both
  // through the same cursor. With the row a that makes the 3 counted at the end.
  CHECK_OK(insert->InsertRow(buffer, nullptr));
  CHECK_OK(table->Search(nullptr, VARIANT_TRUE, search.Out()));
  CHECK_OK(table.As<IHostSchemaLock>()->ChangeSchemaLock(hostSchemaLockExclusive));
  CHECK_OK(table.As<IHostDataset>()->Rename(String(u"New").get()));
  CHECK_OK(row->put_Value(1, Variant(u"b")));
  CHECK_OK(row->Store());
  CHECK_OK(insert->InsertRow(buffer, nullptr));
  CHECK_OK(insert->Flush());
  Ref<IHostRow> found;
  // The search was started under the old name and before the row was changed, but reads its first
  // row only now, so it must find b.
  CHECK_OK(search->NextRow(found.Out()));
  EXPECT_EQ(NameOf(found), u"b");
  Ref<IHostTable> opened;
  EXPECT_TRUE(FAILED(workspace.As<IHostFeatureWorkspace>()->OpenTable(String(u"Old").get(), opened.Out())));
  CHECK_OK(workspace.As<IHostFeatureWorkspace>()->OpenTable(String(u"new").get(), opened.Out()));
  EXPECT_TRUE(com::SameObject(opened, table));
  int32_t count = 0;
  CHECK_OK(table->RowCount(nullptr, &count));
  EXPECT_EQ(count, 3);
}

// The catalog is often open while people copy a workspace with the file manager.
TEST_F(WorkspaceTest, ACopyOfTheOpenFileHasWhatWasChangedWithoutASession) {
  const Ref<IHostWorkspace> workspace = NewWorkspace(CLSID_HostServerWorkspaceFactory);
  const Ref<IHostTable> roads = NewTable(workspace, u"Roads"), trees = NewTable(workspace, u"Trees");
  const auto stateOfCopy = [] {
    const std::string copy = os::ToUtf8(FilePath(u"copy.gdb").str());
    // Copies the main file alone. Whatever SQLite still kept in a log beside it would be missing
    // from the copy, so this shows that a change made without a session has reached the file
    // itself when the call returns.
    std::filesystem::copy_file(os::ToUtf8(FilePath().str()), copy,
                               std::filesystem::copy_options::overwrite_existing);
    Connection connection(copy, SQLITE_OPEN_READWRITE);
    // Joins the name and the flag into one word: a registered table Roads reads Roads1. One search
    // thus checks both the name and the registration.
    Statement tables(connection, "SELECT name || registered FROM geodb_tables ORDER BY name");
    std::string state;
    while (tables.Step()) state += std::string(tables.Text(0)) + " ";
    return state;
  };
  CHECK_OK(roads.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE));
  EXPECT_NE(stateOfCopy().find("Roads1"), std::string::npos) << stateOfCopy();
  CHECK_OK(roads.As<IHostDataset>()->Rename(String(u"Streets").get()));
  EXPECT_NE(stateOfCopy().find("Streets1"), std::string::npos) << stateOfCopy();
  CHECK_OK(trees.As<IHostDataset>()->Delete());
  EXPECT_EQ(stateOfCopy().find("Trees"), std::string::npos) << stateOfCopy();
}

TEST_F(WorkspaceTest, FailedCreationIsTakenBack) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> classes = NewTable(workspace, u"SDB_SurveyClasses");
  const Ref<IHostWorkspaceEditOperation> transaction = workspace.As<IHostWorkspaceEditOperation>();
  CHECK_OK(transaction->StartTransaction());
  const Ref<IHostTable> table = NewTable(workspace, u"SDB_1__Points", hostGeometryPoint);
  // Both the new table and this row are made inside the transaction, so the abort must take back
  // both. Only the number of the row stays used up, which the next Add shows.
  const int32_t id = Add(classes, u"Points");
  CHECK_OK(transaction->AbortTransaction());
  EXPECT_EQ(Names(classes), u"");
  EXPECT_GT(Add(classes, u"Points"), id) << "an ID is never given twice";
  EXPECT_TRUE(FAILED(transaction->CommitTransaction()));
  Ref<IHostTable> gone;
  EXPECT_TRUE(
      FAILED(workspace.As<IHostFeatureWorkspace>()->OpenTable(String(u"SDB_1__Points").get(), gone.Out())));
}

TEST_F(WorkspaceTest, WaitingRowsOfWorkTablesSurviveAnAbortedOperation) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> points = NewTable(workspace, u"Points");
  const Ref<IHostTable> work = NewTable(workspace, u"Work", 0, GUID_NULL, hostKeywordDirect);
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  CHECK_OK(edit->StartEditing(VARIANT_TRUE));
  CHECK_OK(edit->StartEditOperation());
  std::vector<Ref<IHostInsertCursor>> cursors;
  for (const Ref<IHostTable>& table : {points, work}) {
    Ref<IHostRowBuffer> buffer;
    CHECK_OK(table->CreateRowBuffer(buffer.Out()));
    CHECK_OK(buffer->put_Value(1, Variant(u"a")));
    // Buffering is on, so the rows still wait in their cursors when the operation is aborted. The
    // waiting row of Points must be dropped with the operation, and that of Work kept, since a
    // table made with the direct keyword takes no part in it.
    CHECK_OK(table.As<IHostTableWrite>()->Insert(VARIANT_TRUE, cursors.emplace_back().Out()));
    CHECK_OK(cursors.back()->InsertRow(buffer, nullptr));
  }
  CHECK_OK(edit->AbortEditOperation());
  // Flush has to succeed for both cursors, also for the one whose row was dropped and which has
  // nothing left to write.
  for (const auto& cursor : cursors) CHECK_OK(cursor->Flush());
  EXPECT_EQ(Names(points), u"");
  EXPECT_EQ(Names(work), u"a");
}

// With the connection of its database, so that it can fail.
Ref<IHostWorkspace> WorkspaceWith(sqlite3** connection) {
  // Static because SQLite's callback gets no pointer for a state of its own, and a lambda that
  // captures something couldn't become a plain function pointer.
  static sqlite3* last = nullptr;
  const auto note = [](sqlite3* opened, const char**, const void*) {
    last = opened;
    return SQLITE_OK;
  };
  // SQLite calls this for each connection it opens from here on, and the last one counts. The
  // registration must be taken back right after the workspace is made, or connections opened later
  // would overwrite `last`.
  sqlite3_auto_extension(reinterpret_cast<void (*)()>(+note));
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  sqlite3_reset_auto_extension();
  *connection = last;
  return workspace;
}

TEST_F(WorkspaceTest, OneFailureDoesntLeaveAnOperationOpen) {
  sqlite3* connection = nullptr;
  const Ref<IHostWorkspace> workspace = WorkspaceWith(&connection);
  const Ref<IHostTable> table = NewTable(workspace, u"Points");
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  CHECK_OK(edit->StartEditing(VARIANT_TRUE));
  // Tries the instructions 1, 8, 15 and so on to 148, so the failure hits different stages of the
  // abort without a run for each of them.
  for (int instruction = 1; instruction < 150; instruction += 7) {
    CHECK_OK(edit->StartEditOperation());
    Add(table, u"a");
    int left = instruction;
    // Returns 1 just once, when the count reaches 0. It goes on below 0 afterwards, so a second
    // try inside AbortEditOperation isn't disturbed and has to succeed.
    const auto fail = [](void* left) { return --*static_cast<int*>(left) == 0 ? 1 : 0; };
    sqlite3_progress_handler(connection, 1, fail, &left);
    EXPECT_EQ(edit->AbortEditOperation(), S_OK) << instruction;
    // Must come before Names and before the end of the pass: the handler holds a pointer to
    // `left`, which ends with it.
    sqlite3_progress_handler(connection, 0, nullptr, nullptr);
    // If `left` were still above 0, the abort would have ended before the chosen instruction and
    // the pass would have tested no failure at all.
    EXPECT_LE(left, 0) << "it takes more";
    EXPECT_EQ(Names(table), u"") << instruction;
  }
  CHECK_OK(edit->StopEditing(VARIANT_TRUE));
}

// Objects drop at once what the operation had put into them, and read the rows again when these are back.
TEST_F(WorkspaceTest, TheNextOperationBeginsAlsoWhenOneCouldntBeTakenBack) {
  const BusyDatabase patience;
  Register();
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Points");
  const Ref<IHostRow> row = RowOf(table, Add(table, u"a"));
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  CHECK_OK(edit->StartEditing(VARIANT_TRUE));
  for (const bool together : {false, true}) {
    told.clear();
    CHECK_OK(edit->StartEditOperation());
    if (together) {
      CHECK_OK(workspace.As<IHostEditTransaction>()->StartEditTransaction());
    }
    CHECK_OK(row->put_Value(1, Variant(u"lost")));
    CHECK_OK(row->Store());
    // From here the abort can't reach the database. The flag is shared by all and is put back
    // right after the call, since the next operation needs the database again.
    BusyDatabase::busy = true;
    EXPECT_TRUE(FAILED(edit->AbortEditOperation()));
    BusyDatabase::busy = false;
    VARIANT_BOOL open = VARIANT_TRUE;
    CHECK_OK(workspace.As<IHostWorkspaceEdit2>()->IsInEditOperation(&open));
    EXPECT_FALSE(open) << "others would store into it";
    CHECK_OK(edit->StartEditOperation());
    EXPECT_EQ(NameOf(row), u"a");
    // The operation has only read, so it ends with S_FALSE and the extension hears no ")" for it.
    EXPECT_EQ(edit->StopEditOperation(), S_FALSE);
    // The first "aborted" comes from the failed call, and another before the next "(", when the
    // rows are really back. With an edit transaction open there is one more.
    EXPECT_EQ(told, together ? "( aborted aborted aborted ( ) " : "( aborted aborted ( ) ");
  }
  CHECK_OK(edit->StopEditing(VARIANT_TRUE));
}

// An application tries to save again as long as somebody else is busy.
TEST_F(WorkspaceTest, ALostOperationDoesntCountAsSaved) {
  sqlite3* own = nullptr;
  const Ref<IHostWorkspace> workspace = WorkspaceWith(&own);
  const Ref<IHostTable> table = NewTable(workspace, u"Points");
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  CHECK_OK(edit->StartEditing(VARIANT_TRUE));
  CHECK_OK(edit->StartEditOperation());
  Ref<IHostRowBuffer> buffer;
  Ref<IHostInsertCursor> cursor;
  CHECK_OK(table->CreateRowBuffer(buffer.Out()));
  CHECK_OK(buffer->put_Value(1, Variant(u"a")));
  CHECK_OK(table.As<IHostTableWrite>()->Insert(VARIANT_FALSE, cursor.Out()));
  CHECK_OK(cursor->InsertRow(buffer, nullptr));

  sqlite3* other = nullptr;
  ASSERT_EQ(sqlite3_open(os::ToUtf8(FilePath().view()).c_str(), &other), SQLITE_OK);
  // Takes the write lock of the file at once, without writing anything. The workspace's own
  // connection can't write from then on, and its timeout of 0 makes it fail immediately instead of
  // waiting.
  ASSERT_EQ(sqlite3_exec(other, "BEGIN IMMEDIATE", nullptr, nullptr, nullptr), SQLITE_OK);
  sqlite3_busy_timeout(own, 0);
  HRESULT inserted = S_OK;  // until it needs new numbers
  // The cursor has a stock of row numbers and can go on without the file until it is used up. The
  // limit of 100 only keeps the loop finite if the error doesn't come.
  for (int i = 0; i < 100 && inserted == S_OK; ++i) inserted = cursor->InsertRow(buffer, nullptr);
  EXPECT_EQ(inserted, HOST_E_VERSION_BUSY);
  // Closing the connection ends its transaction and frees the lock. The failure that follows is
  // therefore not about the lock but about the operation that was lost meanwhile.
  sqlite3_close(other);

  // Reports the loss once and leaves the session open. The second call then has nothing more to
  // complain of and ends the session with an empty table.
  EXPECT_EQ(edit->StopEditing(VARIANT_TRUE), E_FAIL);
  EXPECT_EQ(Names(table), u"");
  CHECK_OK(edit->StopEditing(VARIANT_TRUE));
}

// The computation network is found out by statements on work tables.
TEST_F(WorkspaceTest, StatementsRunAsTheyAreWritten) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostFeatureWorkspace> tables = workspace.As<IHostFeatureWorkspace>();
  Ref<IHostObjectClass> created;
  const auto integers = [](std::initializer_list<const char16_t*> names) {
    const Ref<IHostFieldsEdit> fields = New<IHostFieldsEdit>(CLSID_HostFields);
    for (const char16_t* name : names) fields->AddField(NewField(name, hostFieldInteger));
    return fields.As<IHostFields>();
  };
  for (const char16_t* name : {u"Read", u"Work"}) {
    CHECK_OK(tables->CreateTable(String(name).get(), integers({u"PointID", u"CompID", u"Uses"}), nullptr,
                                 nullptr, String(u"DIRECT").get(), created.Out()));
  }
  // `created` holds the table made last, so Work has to stay the second name in the loop above.
  const Ref<IHostTable> work = created.As<IHostTable>();
  const auto run = [&](const char16_t* sql) { return workspace->ExecuteSQL(String(sql).get()); };
  Ref<IHostTable> read;
  CHECK_OK(tables->OpenTable(String(u"Read").get(), read.Out()));
  Ref<IHostRowBuffer> buffer;
  Ref<IHostInsertCursor> cursor;
  CHECK_OK(read->CreateRowBuffer(buffer.Out()));
  CHECK_OK(read.As<IHostTableWrite>()->Insert(VARIANT_TRUE, cursor.Out()));
  // The points are 0, 0, 1, 1, 2, 2, with 1 in both other fields: three pairs of equal rows.
  for (int32_t i = 0; i < 6; ++i) {
    for (int32_t field = 0; field < 3; ++field)
      CHECK_OK(buffer->put_Value(field, Variant(field == 0 ? i / 2 : 1)));
    CHECK_OK(cursor->InsertRow(buffer, nullptr));
  }
  const auto count = [&](const char16_t* clause) {
    // Starts at -1 so that a count that failed can't pass for an empty result.
    int32_t rows = -1;
    EXPECT_EQ(work->RowCount(Where(clause), &rows), S_OK);
    return rows;
  };
  // The three groups give three rows with Uses = 1 + 1 = 2. The next statement adds a row for each
  // point without Uses, so Work then has six rows, two for each point. Points 0 and 2 make the 4
  // counted below, and the update reaches only the second row of point 1, as the first has Uses =
  // 2.
  CHECK_OK(
      run(u"INSERT INTO Work (PointID,CompID,Uses) SELECT PointID,CompID,SUM(Uses) FROM Read GROUP BY "
          u"PointID,CompID"));
  EXPECT_EQ(count(u"Uses = 2"), 3);
  CHECK_OK(run(u"INSERT INTO Work (PointID,CompID) SELECT DISTINCT PointID,CompID FROM Read"));
  EXPECT_EQ(count(u"PointID IN(SELECT PointID FROM Read WHERE CompID = 1 AND PointID IN(0,2) )"), 4);
  CHECK_OK(run(u"UPDATE Work SET Uses = 9 WHERE PointID = 1 AND (Uses IS NULL OR Uses = 0)"));
  EXPECT_EQ(count(u"Uses = 9"), 1);
  EXPECT_EQ(count(u"PointID IN()"), 0);
  // SQLite itself doesn't know the star after DELETE, so the statement has to be adapted before it
  // gets there.
  CHECK_OK(run(u"DELETE * FROM Work"));
  EXPECT_EQ(count(u""), 0);

  // Refused are changes to the schema, a second statement, the tables of the library and of
  // SQLite, its own functions, the ID under any of its names, settings, comments, and a clause
  // that is a mere number instead of a condition.
  for (const char16_t* sql :
       {u"DROP TABLE Work", u"DELETE FROM Work; DELETE FROM Read", u"DELETE FROM geodb_tables",
        u"DELETE FROM sqlite_schema", u"UPDATE Work SET Uses = geodb_id(1, 2)", u"UPDATE Work SET _id = 7",
        u"UPDATE Work SET rowid = 7", u"DELETE FROM Nowhere", u"DELETE FROM Work WHERE Uses",
        u"PRAGMA user_version = 5", u"INSERT INTO Work (Uses) SELECT 1 -- rest"}) {
    EXPECT_TRUE(FAILED(run(sql))) << String(sql).str().size();
  }
}

TEST_F(WorkspaceTest, ClausesFromOutsideOnlyRead) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> table = NewTable(workspace, u"Points");
  for (const char16_t* name : {u"P1", u"p12", u"O'Neil"}) Add(table, name);
  // The rows have the IDs 1, 2 and 3 in the order of their insertion, and the height 0. Upper and
  // lower case are equal: 'P' to 'PA' takes in both P1 and p12, because a digit sorts before the
  // A.
  const std::pair<const char16_t*, const char16_t*> cases[] = {
      {u"Name > 'P' AND Name < 'PA'", u"P1 p12"},
      {u"Name = 'O''Neil'", u"O'Neil"},
      {u"Name LIKE 'p%2'", u"p12"},
      {u"\"Name\" = 'p1'", u"P1"},
      {u"NOT (ID IN (1,2)) OR ID=-1", u"O'Neil"},
      {u"ID<>3 AND (Height<=0)", u"P1 p12"},
      {u"(ID) = 1 OR (ID BETWEEN 3 AND ID)", u"P1 O'Neil"},
      {u"Name IS NOT NULL AND ID NOT IN (1, 3)", u"p12"},
  };
  for (const auto& [clause, names] : cases)
    EXPECT_EQ(Names(table, Where(clause)), names) << String(names).str().size();
  Ref<IHostCursor> cursor;
  // Some of these would pass in plain SQLite. "1) OR (1" fits into brackets set around a clause
  // and would match all rows, and an unknown name in double quotes is taken for a text by default,
  // so the comparison would quietly find nothing.
  for (const char16_t* clause :
       {u"1) OR (1", u"NoField = 1", u"\"NoField\" = 'x'", u"ID = 1; DELETE FROM Points", u"ID",
        u"Name = 'open", u"Height = 0 AND (ID)", u"(ID = 1) OR NOT \"ID\"", u"ID = ?", u"1=1 --",
        u"ID IN (SELECT geodb_id(1, NULL))", u"ID = load_extension('x')",
        u"ID = (SELECT 1 FROM pragma_user_version)"}) {
    EXPECT_TRUE(FAILED(table->Search(Where(clause), VARIANT_TRUE, cursor.Out())))
        << String(clause).str().size();
    EXPECT_FALSE(cursor);
    int32_t count = 0;
    EXPECT_TRUE(FAILED(table->RowCount(Where(clause), &count)));
    // The same clause must be refused on each of the three ways in. The deletion matters most: the
    // names compared at the end show that no row was lost.
    EXPECT_TRUE(FAILED(table->DeleteSearchedRows(Where(clause))));
  }
  EXPECT_EQ(Names(table), u"P1 p12 O'Neil");
}

TEST_F(WorkspaceTest, DomainsBelongToTheWorkspace) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostDomainKind> domain = New<IHostDomainKind>(CLSID_HostCodedValueDomain);
  CHECK_OK(domain->put_Name(String(u"YesNo").get()));
  CHECK_OK(domain->put_FieldType(hostFieldSmallInteger));
  CHECK_OK(domain.As<IHostDomain>()->AddCode(Variant(int16_t{-1}), String(u"yes").get()));
  CHECK_OK(domain.As<IHostDomain>()->AddCode(Variant(int16_t{0}), String(u"no").get()));
  int32_t id = 0;
  CHECK_OK(workspace.As<IHostWorkspaceDomains>()->AddDomain(domain, &id));
  {
    // The block lets go of the table and its fields before the table is opened again. Otherwise
    // the live objects might answer, and the test wouldn't show that the domain was stored.
    const Ref<IHostTable> table = NewTable(workspace, u"Points");
    Ref<IHostFields> fields;
    Ref<IHostField> field;
    CHECK_OK(table->get_Fields(fields.Out()));
    CHECK_OK(fields->get_Field(2, field.Out()));
    CHECK_OK(field.As<IHostFieldEdit>()->putref_Domain(domain));
  }
  Ref<IHostTable> table;
  Ref<IHostFields> fields;
  Ref<IHostField> field;
  Ref<IHostDomainKind> stored;
  CHECK_OK(workspace.As<IHostFeatureWorkspace>()->OpenTable(String(u"Points").get(), table.Out()));
  CHECK_OK(table->get_Fields(fields.Out()));
  CHECK_OK(fields->get_Field(2, field.Out()));
  CHECK_OK(field->get_Domain(stored.Out()));
  ASSERT_TRUE(stored);
  Variant code;
  String name;
  CHECK_OK(stored.As<IHostDomain>()->get_Value(0, code.Out()));
  CHECK_OK(stored.As<IHostDomain>()->get_Name(1, name.Out()));
  // The code must come back as the 16-bit integer it was given as, not just with an equal value.
  EXPECT_EQ(code.vt, VT_I2);
  EXPECT_EQ(code.iVal, -1);
  EXPECT_EQ(name, u"no");
  EXPECT_FALSE(stored.As<IHostRangeDomain>());
}

TEST_F(WorkspaceTest, ServerWorkspacesHaveVersions) {
  Register();
  const Ref<IHostWorkspace> workspace = NewWorkspace(CLSID_HostServerWorkspaceFactory);
  Ref<IHostPropertySet> connection;
  Variant database;
  CHECK_OK(workspace->get_ConnectionProperties(connection.Out()));
  CHECK_OK(connection->GetProperty(String(u"DATABASE").get(), database.Out()));
  EXPECT_EQ(database.Text(), u"xdb");
  EXPECT_FALSE(NewTable(workspace, u"xdb.me.Plain").As<IHostFeatureClass>());

  const Ref<IHostTable> table = NewTable(workspace, u"xdb.me.Points");
  const Ref<IHostTable> counter = NewTable(workspace, u"xdb.me.Counter");
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  const int32_t id = Add(table, u"a");
  CHECK_OK(edit->StartEditing(VARIANT_TRUE));
  CHECK_OK(edit->StartEditOperation());
  // Allowed without a registration only because the extension lists this table as a system table.
  // The store into Points just below is refused in the same operation.
  Add(counter, u"system table");
  Ref<IHostRow> row = RowOf(table, id);
  CHECK_OK(row->put_Value(1, Variant(u"b")));
  EXPECT_EQ(row->Store(), HOST_E_TABLE_NOT_VERSIONED);
  CHECK_OK(edit->StopEditing(VARIANT_FALSE));

  const Ref<IHostVersionRegistration2> registration = table.As<IHostVersionRegistration2>();
  ASSERT_TRUE(registration);
  CHECK_OK(registration->RegisterAsVersioned(VARIANT_TRUE));
  CHECK_OK(edit->StartEditing(VARIANT_TRUE));
  CHECK_OK(edit->StartEditOperation());
  // The row still holds the b that was put into it before the refused store; neither the refusal
  // nor the dropped session has cleared it. So it is stored without being set again.
  CHECK_OK(row->Store());
  // The operation is still open here. Saving the session takes it in, as the b read next shows.
  CHECK_OK(edit->StopEditing(VARIANT_TRUE));
  EXPECT_EQ(Names(table), u"b");
  EXPECT_TRUE(workspace.As<IHostVersionedWorkspace>());

  Ref<IErrorInfo> error;
  EXPECT_TRUE(FAILED(edit->StopEditing(VARIANT_TRUE)));
  EXPECT_TRUE(FAILED(workspace->ExecuteSQL(String(u"DELETE FROM xdb.me.Nowhere").get())));
  // The two calls before this both fail. The text must be that of the later one, so a new failure
  // replaces what an earlier one had left.
  CHECK_OK(com::GetErrorInfo(&error));
  String text;
  CHECK_OK(error->GetDescription(text.Out()));
  EXPECT_EQ(text, u"There is no table 'xdb.me.Nowhere'.");
}

TEST_F(WorkspaceTest, ExtensionsCheckEditsOnceOthersHaveSaved) {
  // The extension is asked only if others have saved: in the first case its conflict doesn't
  // matter. When asked, only the conflict code stops the saving, while another error such as
  // E_FAIL is passed over. The last case must stay last, since it leaves the session open, and the
  // steps after the loop go on in it.
  constexpr struct {
    bool othersSaved;
    HRESULT checked, saved;
    const char* told;
  } kCases[] = {
      {false, HOST_E_EDITS_CONFLICT, S_OK, "start saved "},
      {true, S_OK, S_OK, "start check saved "},
      {true, E_FAIL, S_OK, "start check saved "},  // its own trouble
      {true, HOST_E_EDITS_CONFLICT, HOST_E_EDITS_CONFLICT, "start check "},
  };
  const BusyDatabase patience;
  Register();
  const Ref<IHostWorkspace> workspace = NewWorkspace(CLSID_HostServerWorkspaceFactory);
  const Ref<IHostTable> table = NewTable(workspace, u"xdb.me.Points");
  CHECK_OK(table.As<IHostVersionRegistration2>()->RegisterAsVersioned(VARIANT_TRUE));
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  for (const auto& test : kCases) {
    VARIANT_BOOL conflicts = VARIANT_FALSE, edited = VARIANT_FALSE;
    told.clear();
    CHECK_OK(edit->StartEditing(VARIANT_FALSE));
    Add(table, u"a");
    if (test.othersSaved) {
      CHECK_OK(workspace.As<IHostVersionEdit>()->Reconcile(String(u"DEFAULT").get(), &conflicts));
    }
    checked = test.checked;
    EXPECT_EQ(edit->StopEditing(VARIANT_TRUE), test.saved);
    EXPECT_EQ(told, test.told);
    CHECK_OK(edit->IsBeingEdited(&edited));
    // The session goes on exactly when saving failed, so the user can still do something about the
    // edits.
    EXPECT_EQ(edited != VARIANT_FALSE, FAILED(test.saved));
  }
  // The extension agrees from now on, so the session left open by the last case can be saved. This
  // also leaves the global as other tests expect it.
  checked = S_OK;
  told.clear();
  CHECK_OK(edit->StartEditOperation());
  Add(table, u"lost");
  BusyDatabase::busy = true;
  EXPECT_TRUE(FAILED(edit->AbortEditOperation()));
  BusyDatabase::busy = false;
  // Saving must first finish taking back the lost operation. The second "aborted" therefore stands
  // before "check": the extension looks at the edits only when the lost row is gone.
  CHECK_OK(edit->StopEditing(VARIANT_TRUE));
  EXPECT_EQ(told, "( aborted aborted check saved ") << "they would take what isn't saved for an edit";
}

}  // namespace
}  // namespace geodb::testing
