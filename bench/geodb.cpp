// The geodatabase against plain SQLite on the same rows, and what edit sessions and searches cost as tables
// grow.
#include <sqlite3.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>

#include "bench/measure.h"
#include "bench/workplace.h"
#include "com/variant.h"
#include "geodb/core/search.h"
#include "idl/host_geometry.h"
#include "idl/host_workspace.h"

using bench::Check;
using bench::New;
using com::Ref;
using com::String;
using com::Variant;

namespace {

// The printed texts spell out 100,000 and 1,000,000 themselves, so they have to change together
// with this number.
constexpr int kRows = 100000;

// There are 26 different names of 14 characters, repeating in turn: 0, 26 and 52 all give
// "PAxxxxxxxxxxxx". One of the searches in main asks for exactly this name.
std::u16string Name(int i) {
  return u"P" + std::u16string(1, static_cast<char16_t>(u'A' + i % 26)) + std::u16string(12, u'x');
}

// The first two numbers of statm count pages, not bytes. 500 resident pages of 4096 bytes make
// 2000 kB.
int64_t Memory() {  // resident kilobytes
  std::ifstream status("/proc/self/statm");
  int64_t total = 0, resident = 0;
  status >> total >> resident;
  return resident * sysconf(_SC_PAGESIZE) / 1024;
}

Ref<IHostTable> CreatePoints(IHostWorkspace* workspace, const char16_t* name) {
  const Ref<IHostFieldsEdit> fields = New<IHostFieldsEdit>(CLSID_HostFields);
  // The order of this list fixes the column numbers used elsewhere: Name is 1, Height 2 and Code
  // 3, as ID takes 0.
  const std::pair<const char16_t*, HostFieldType> list[] = {{u"ID", hostFieldOID},
                                                            {u"Name", hostFieldString},
                                                            {u"Height", hostFieldDouble},
                                                            {u"Code", hostFieldInteger},
                                                            {u"Shape", hostFieldGeometry}};
  for (const auto& [field, type] : list) {
    const Ref<IHostFieldEdit> edit = New<IHostFieldEdit>(CLSID_HostField);
    Check(edit->put_Name(String(field).get()));
    Check(edit->put_Type(type));
    // A geometry column also needs a definition that says which kind of shape it holds, here
    // points.
    if (type == hostFieldGeometry) {
      const Ref<IHostGeometryDefEdit> definition = New<IHostGeometryDefEdit>(CLSID_HostGeometryDef);
      Check(definition->put_GeometryType(hostGeometryPoint));
      Check(edit->putref_GeometryDef(definition.As<IHostGeometryDef>()));
    }
    Check(fields->AddField(edit.As<IHostField>()));
  }
  Ref<IHostObjectClass> created;
  Check(com::Query<IHostFeatureWorkspace>(workspace)->CreateFeatureClass(
      String(name).get(), fields.As<IHostFields>(), nullptr, nullptr, 1, String(u"Shape").get(), nullptr,
      created.Out()));
  return created.As<IHostTable>();
}

// One row buffer serves for all rows: each pass overwrites its values and inserts it again. The
// flush is inside the measured time, so rows still waiting in the cursor are paid for too.
double InsertFeatures(IHostTable* table, int rows) {
  return Seconds([&] {
    Ref<IHostRowBuffer> buffer;
    Ref<IHostInsertCursor> cursor;
    Check(table->CreateRowBuffer(buffer.Out()));
    Check(com::Query<IHostTableWrite>(table)->Insert(VARIANT_TRUE, cursor.Out()));
    // This is another interface of the same buffer, so the shape set through it goes into the same
    // row as the values.
    const Ref<IHostFeatureBuffer> feature = buffer.As<IHostFeatureBuffer>();
    for (int i = 0; i < rows; ++i) {
      const Ref<IHostPoint> point = New<IHostPoint>(CLSID_HostPoint);
      Check(point->PutCoords(500000 + i % 1000, 5500000 + i / 1000));
      Check(buffer->put_Value(1, Variant(Name(i))));
      Check(buffer->put_Value(2, Variant(i * 0.01)));
      Check(buffer->put_Value(3, Variant(int32_t{i % 100})));
      Check(feature->putref_Shape(point));
      Check(cursor->InsertRow(buffer, nullptr));
    }
    Check(cursor->Flush());
  });
}

// For statements whose result rows nobody needs. An error ends the whole program, as a figure
// measured after it would mean nothing.
void Sql(sqlite3* database, const char* sql) {
  if (sqlite3_exec(database, sql, nullptr, nullptr, nullptr) == SQLITE_OK) return;
  std::fprintf(stderr, "%s\n", sqlite3_errmsg(database));
  std::exit(1);
}

// The same rows, as somebody would write them who knows that there are 100,000.
double InsertPlain(const std::string& path, bool likeOurs) {
  sqlite3* database = nullptr;
  sqlite3_open(path.c_str(), &database);
  // With a write-ahead log and NORMAL, SQLite needn't sync the file at each commit.
  Sql(database, "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL");
  // The richer table adds names that ignore case, four numbers for the extent of the shape and an
  // index over them. Creating either table isn't measured.
  Sql(database,
      likeOurs
          ? "CREATE TABLE t(ID INTEGER PRIMARY KEY AUTOINCREMENT, Name TEXT COLLATE NOCASE, Height REAL, Code"
            " INTEGER, Shape BLOB, a REAL, b REAL, c REAL, d REAL); CREATE INDEX i ON t(a, c, b, d)"
          : "CREATE TABLE t(ID INTEGER PRIMARY KEY AUTOINCREMENT, Name TEXT, Height REAL, Code INTEGER, "
            "Shape BLOB)");
  const double time = Seconds([&] {
    // All rows share one transaction. Without it SQLite would commit after each INSERT, and that
    // would be most of the time.
    Sql(database, "BEGIN");
    sqlite3_stmt* insert = nullptr;
    sqlite3_prepare_v2(database,
                       likeOurs ? "INSERT INTO t VALUES (NULL, ?, ?, ?, ?, ?, ?, ?, ?)"
                                : "INSERT INTO t VALUES (NULL, ?, ?, ?, ?)",
                       -1, &insert, nullptr);
    for (int i = 0; i < kRows; ++i) {
      const std::u16string name = Name(i);
      const double shape[3] = {0, 500000. + i % 1000, 5500000. + i / 1000};
      // The length is in bytes, two for each UTF-16 unit. SQLITE_STATIC means that SQLite makes no
      // copy, so name and shape must stay alive until the step below. The next pass binds new ones
      // before it steps again.
      sqlite3_bind_text16(insert, 1, name.data(), static_cast<int>(2 * name.size()), SQLITE_STATIC);
      sqlite3_bind_double(insert, 2, i * 0.01);
      sqlite3_bind_int(insert, 3, i % 100);
      sqlite3_bind_blob(insert, 4, shape, sizeof shape, SQLITE_STATIC);
      // Parameters 5 to 8 receive x, y, x, y, from shape[1] and shape[2] in turn. The smallest and
      // largest corner of a point are the same, so a equals c and b equals d.
      for (int k = 0; likeOurs && k < 4; ++k) sqlite3_bind_double(insert, 5 + k, shape[1 + k % 2]);
      sqlite3_step(insert);
      // A statement that has been stepped must be reset before it can take new values and run
      // again.
      sqlite3_reset(insert);
    }
    sqlite3_finalize(insert);
    Sql(database, "COMMIT");
  });
  sqlite3_close(database);
  return time;
}

double SearchOurs(IHostTable* table, const char16_t* clause, int64_t* rows) {
  return BestSeconds([&] {
    const Ref<IHostQueryFilter> filter = New<IHostQueryFilter>(CLSID_HostQueryFilter);
    Check(filter->put_WhereClause(String(clause).get()));
    Ref<IHostCursor> cursor;
    Check(table->Search(filter, VARIANT_TRUE, cursor.Out()));
    *rows = 0;
    Variant name, height, code;
    // The count starts again from zero in each repetition, so the caller gets the rows of one
    // search and not their sum. Any result other than S_OK ends the loop.
    for (Ref<IHostRow> row; cursor->NextRow(row.Out()) == S_OK; ++*rows) {
      Check(row->get_Value(1, name.Out()));
      Check(row->get_Value(2, height.Out()));
      Check(row->get_Value(3, code.Out()));
    }
  });
}

double SearchPlain(sqlite3* database, const std::string& sql) {
  return BestSeconds([&] {
    sqlite3_stmt* select = nullptr;
    sqlite3_prepare_v2(database, sql.c_str(), -1, &select, nullptr);
    // The columns are fetched although their values are dropped, because SearchOurs reads values
    // from each row as well. Even the name is copied into a string.
    while (sqlite3_step(select) == SQLITE_ROW) {
      const std::u16string name(static_cast<const char16_t*>(sqlite3_column_text16(select, 1)));
      sqlite3_column_double(select, 2);
      sqlite3_column_int(select, 3);
      sqlite3_column_blob(select, 4);
    }
    sqlite3_finalize(select);
  });
}

// Times a whole session around one changed value, from its start to saving. The table must have a
// row with ID 77. Whatever the cost of a session owes to the size of the table shows when the
// results for two tables are compared.
double EditSession(IHostWorkspace* workspace, IHostTable* table) {
  const Ref<IHostWorkspaceEdit> edit = com::Query<IHostWorkspaceEdit>(workspace);
  return BestSeconds([&] {
    Ref<IHostRow> row;
    Check(edit->StartEditing(VARIANT_TRUE));
    Check(edit->StartEditOperation());
    Check(table->GetRow(77, row.Out()));
    Check(row->put_Value(2, Variant(1.0)));
    Check(row->Store());
    Check(edit->StopEditOperation());
    Check(edit->StopEditing(VARIANT_TRUE));
  });
}

}  // namespace

int main() {
  const bench::Workplace folder({"libbenchwise_geometry.so", "libbenchwise_geodb.so"});

  const std::string path = folder / "points.gdb";
  Ref<IHostWorkspace> workspace;
  Check(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
            ->Create(String(os::Path::FromNative(path).text()).get(), nullptr, workspace.Out()));

  const Ref<IHostTable> points = CreatePoints(workspace, u"Points");
  // Each insertion fills a new table of its own, so neither has to cope with the rows of the
  // other, and it doesn't matter which runs first. Points keeps its rows for the searches below.
  const double ours =
      std::min(InsertFeatures(CreatePoints(workspace, u"First"), kRows), InsertFeatures(points, kRows));
  const double plain = std::min(InsertPlain(folder / "a.db", false), InsertPlain(folder / "b.db", false));
  const double alike = InsertPlain(folder / "c.db", true);
  std::printf(
      "insert 100,000 points  %4.1f times plain SQLite, %.1f times with the same columns and index (%.2f "
      "s)\n",
      ours / plain, ours / alike, ours);

  sqlite3* database = nullptr;
  // SQLite opens the very file of the workspace, so both searches go through the same table with
  // the same rows.
  sqlite3_open(path.c_str(), &database);
  // Code runs from 0 to 99, so the first clause finds 50,000 rows. The second needs a number
  // divisible by 26 that leaves 4 when divided by 100: 104, 1404, 2704 and so on, 77 rows in all.
  for (const auto& [clause, label] :
       {std::pair{u"Code < 50", "half the rows"}, {u"Name = 'PAxxxxxxxxxxxx' AND Code = 4", "few rows"}}) {
    int64_t rows = 0;
    const double search = SearchOurs(points, clause, &rows);
    // Copying unit by unit is enough because the clauses contain nothing but ASCII.
    const std::string sql(clause, clause + std::char_traits<char16_t>::length(clause));
    const double select =
        SearchPlain(database, "SELECT ID, Name, Height, Code, Shape FROM Points WHERE " + sql);
    std::printf("search, %-14s %4.1f times the SELECT (%.1f ms, %lld rows)\n", label, search / select,
                search * 1000, static_cast<long long>(rows));
  }

  // This is measured while the workspace holds no large table yet.
  const double smallSession = EditSession(workspace, points);
  const Ref<IHostTable> large = CreatePoints(workspace, u"Large");
  Check(workspace->ExecuteSQL(
      String(u"INSERT INTO Large (Name,Height,Code) SELECT Name,Height,Code FROM Points").get()));
  // The first search of Large lies between two readings of the memory, so their difference is what
  // reading 100,000 rows adds.
  const int64_t before = Memory();
  int64_t rows = 0;
  SearchOurs(large, u"Code >= 0", &rows);
  const int64_t few = Memory();
  // Nine more copies of Points bring Large from 100,000 to 1,000,000 rows.
  for (int i = 0; i < 9; ++i)
    Check(workspace->ExecuteSQL(
        String(u"INSERT INTO Large (Name,Height,Code) SELECT Name,Height,Code FROM Points").get()));
  // One search of the grown table runs before the next reading, so that memory taken once and then
  // kept isn't counted for the search that follows.
  SearchOurs(large, u"Code >= 0", &rows);
  const int64_t start = Memory();
  SearchOurs(large, u"Code <> 50", &rows);
  std::printf(
      "session, one change    %4.1f times as long in a table of %lld rows as in one of 100,000 (%.1f ms)\n",
      EditSession(workspace, large) / smallSession, static_cast<long long>(rows), smallSession * 1000);
  std::printf("memory of a search     %lld kB for 100,000 rows, %lld kB more for 1,000,000\n",
              static_cast<long long>(few - before), static_cast<long long>(Memory() - start));
  sqlite3_close(database);
}
