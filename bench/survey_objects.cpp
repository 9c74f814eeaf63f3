// Survey objects against plain SQLite: storing many points with their coordinates, and finding one by its
// name. The same points stored in an edit session, joined with their coordinates and deleted with their
// survey.
#include <sqlite3.h>

#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "bench/measure.h"
#include "bench/workplace.h"
#include "com/variant.h"
#include "common/identifiers.h"
#include "idl/fieldstore.h"
#include "idl/host_array.h"
#include "idl/host_geometry.h"
#include "os/text.h"

using bench::Check;
using bench::New;
using com::Ref;
using com::String;
using com::Variant;

namespace {

// Times the survey database at storing, joining, deleting and finding points, and compares storing
// and finding with plain SQLite. main makes a dataset with a point class and a coordinate class,
// stores 100,000 points with a coordinate each, and has InsertPlain write the same rows into new
// databases. A second survey then goes through an edit session, is joined together with the first
// and is deleted. For the search, the rows of the first are multiplied to a million. The steps
// share one database and build on each other, so their order matters.
constexpr int kPoints = 100000;

// Runs one or more statements. On an error it prints them and ends the program, since later
// timings would measure something else.
void Sql(sqlite3* database, const std::string& sql) {
  if (sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK) return;
  std::fprintf(stderr, "%s: %s\n", sql.c_str(), sqlite3_errmsg(database));
  std::exit(1);
}

// ---- the survey database

Ref<ISurveyDataset> NewDataset(IHostWorkspace* workspace) {
  Ref<IHostIdentifier> clsid;
  Ref<IUnknown> extension;
  Ref<ISurveyDataset> dataset;
  Check(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid));
  Check(com::Query<IHostWorkspaceExtensions>(workspace)->FindExtension(clsid, extension.Out()));
  const auto reference = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
  // The domain has to hold what StorePoints writes: 1,000 to 1,999 by 2,000 to 2,099.
  Check(reference->SetDomain(0, 1e6, 0, 1e6));
  Check(extent->PutCoords(0, 0, 1e6, 1e6));
  Check(extension.As<ISurveyDatasetExtension>()->CreateSurveyDataset(String(u"Demo").get(), reference, extent,
                                                                     nullptr, nullptr, dataset.Out()));
  return dataset;
}

template <class I>
Ref<I> NewClass(ISurveyDataset* dataset, const char16_t* name, voskSurveyObjectType type) {
  const auto field = New<IHostFieldEdit>(CLSID_HostField);
  const auto fields = New<IHostFieldsEdit>(CLSID_HostFields);
  Check(field->put_Name(String(u"Name").get()));
  Check(field->put_Type(hostFieldString));
  Check(field->put_Length(20));
  Check(fields->AddField(field.As<IHostField>()));
  Ref<ISurveyClass> created;
  Check(dataset->CreateSurveyClass(String(name).get(), type, nullptr, nullptr, fields.As<IHostFields>(),
                                   nullptr, nullptr, nullptr, created.Out()));
  return created.As<I>();
}

std::u16string Name(int i) {
  const std::string digits = std::to_string(i);
  // Digits are ASCII, so widening them one by one gives correct UTF-16.
  return u"P" + std::u16string(digits.begin(), digits.end());
}

void StorePoints(ISurveyDataset* dataset, ISurvey* survey, ISurveyPointClass* points,
                 ICoordinateClass* coordinates) {
  Ref<IStoreSurveyObjects> store;
  Check(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
  for (int i = 0; i < kPoints; ++i) {
    Ref<ISurveyPoint> point;
    Ref<ICoordinate> coordinate;
    Check(coordinates->NewCoordinate(survey, coordinate.Out()));
    // Point 12,345 lands at 1345, 2012 and has no height.
    Check(coordinate->SetPosition(Variant(1000.0 + i % 1000), Variant(2000.0 + i / 1000), Variant()));
    Check(store->Store(coordinate));
    Check(points->NewSurveyPoint(survey, point.Out()));
    Check(point->put_Value(0, Variant(Name(i))));
    // The coordinate was stored just before, ahead of the point that refers to it.
    Check(point.As<IRelsEdit>()->AddRel(coordinate, 0, VARIANT_TRUE));
    Check(store->Store(point));
  }
  // Part of the timed work, so that rows the store might still hold back are counted too.
  Check(store->Flush());
}

// Runs StorePoints inside one edit operation and saves at the end, so that comparing it with the
// run outside shows the cost of the session.
void StoreInSession(IHostWorkspace* workspace, ISurveyDataset* dataset, ISurvey* survey,
                    ISurveyPointClass* points, ICoordinateClass* coordinates) {
  const auto edit = com::Query<IHostWorkspaceEdit>(workspace);
  Check(edit->StartEditing(VARIANT_TRUE));
  Check(edit->StartEditOperation());
  StorePoints(dataset, survey, points, coordinates);
  Check(edit->StopEditOperation());
  Check(edit->StopEditing(VARIANT_TRUE));
}

// Walks through the pairs and counts them without keeping any: the same two references take each
// pair in turn.
int Join(ISurveyPointClass* points) {
  const auto filter = New<ISurveyObjectJoinFilter>(CLSID_SurveyObjectJoinFilter);
  Check(filter->put_DestType(voskSurveySOCoordinate));
  Ref<IEnumSurveyObjectPair> pairs;
  Check(points->JoinSearch(filter, pairs.Out()));
  int count = 0;
  Ref<ISurveyObject> point, coordinate;
  while (pairs->NextPair(point.Out(), coordinate.Out(), nullptr, nullptr) == S_OK) ++count;
  return count;
}

void Delete(ISurveyDataset* dataset, ISurvey* survey) {
  const auto surveys = New<IHostArray>(CLSID_HostArray);
  Variant codes;
  Check(surveys->Add(survey));
  Check(dataset->DeleteSurveys(surveys, codes.Out()));
  // The call returns codes for the surveys besides its own result; one survey went in, so the
  // first code is the one to check.
  Check(com::ArrayItems<int32_t>(codes, VT_I4)[0]);
}

// ---- the same rows with SQLite alone

struct Copy {
  std::string table;
  int columns = 0;
  // Row after row in one list: with 3 columns, row 2 counted from 0 starts at value 6. The values
  // are duplicates, which InsertPlain frees at its end.
  std::vector<sqlite3_value*> values;
};

// Tables and indexes as they are, filled by one prepared statement each in one transaction.
double InsertPlain(sqlite3* source, const std::string& path, const std::vector<std::string>& tables) {
  sqlite3* database = nullptr;
  // The file must not hold these tables yet, as Sql ends the program when a CREATE TABLE fails.
  sqlite3_open(path.c_str(), &database);
  // With a write-ahead log, NORMAL leaves out the sync at each commit, so the disk weighs less in
  // the time.
  Sql(database, "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL");
  std::vector<Copy> copies;
  for (const std::string& name : tables) {
    sqlite3_stmt* select = nullptr;
    // 'table' sorts after 'index', so the descending order creates the table before its indexes.
    // Entries without SQL are indexes that SQLite makes by itself for constraints, and copying
    // them is not needed.
    sqlite3_prepare_v2(source,
                       ("SELECT sql FROM sqlite_master WHERE sql NOT NULL AND tbl_name = '" + name +
                        "' AND type IN ('table', 'index') ORDER BY type DESC")
                           .c_str(),
                       -1, &select, nullptr);
    while (sqlite3_step(select) == SQLITE_ROW)
      Sql(database, reinterpret_cast<const char*>(sqlite3_column_text(select, 0)));
    sqlite3_finalize(select);
    Copy copy{name, 0, {}};
    sqlite3_prepare_v2(source, ("SELECT * FROM \"" + name + "\"").c_str(), -1, &select, nullptr);
    copy.columns = sqlite3_column_count(select);
    // A column's value lasts until the next step, hence the duplicates.
    while (sqlite3_step(select) == SQLITE_ROW)
      for (int i = 0; i < copy.columns; ++i)
        copy.values.push_back(sqlite3_value_dup(sqlite3_column_value(select, i)));
    sqlite3_finalize(select);
    copies.push_back(std::move(copy));
  }
  // The rows are in memory and the tables in place by now, so the time is that of the inserts and
  // the commit.
  const double time = Seconds([&] {
    Sql(database, "BEGIN");
    for (const Copy& copy : copies) {
      std::string sql = "INSERT INTO \"" + copy.table + "\" VALUES (?";
      // Three columns give VALUES (?,?,?).
      for (int i = 1; i < copy.columns; ++i) sql += ",?";
      sqlite3_stmt* insert = nullptr;
      sqlite3_prepare_v2(database, (sql + ")").c_str(), -1, &insert, nullptr);
      for (std::size_t row = 0; row < copy.values.size(); row += static_cast<std::size_t>(copy.columns)) {
        // Columns count from 0, but the parameters of a statement from 1.
        for (int i = 0; i < copy.columns; ++i)
          sqlite3_bind_value(insert, i + 1, copy.values[row + static_cast<std::size_t>(i)]);
        if (sqlite3_step(insert) != SQLITE_DONE) std::fprintf(stderr, "%s\n", sqlite3_errmsg(database));
        // A statement that has been stepped must be reset before new values can be bound to it.
        sqlite3_reset(insert);
      }
      sqlite3_finalize(insert);
    }
    Sql(database, "COMMIT");
  });
  for (const Copy& copy : copies)
    for (sqlite3_value* value : copy.values) sqlite3_value_free(value);
  sqlite3_close(database);
  return time;
}

}  // namespace

int main() {
  // Declared first and so destroyed last, after the references to the database inside it.
  const bench::Workplace folder(
      {"libbenchwise_geometry.so", "libbenchwise_geodb.so", "Hubkit.so", "Fieldstore.so"});

  const std::string path = folder / "surveys.gdb";
  Ref<IHostWorkspace> workspace;
  Check(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
            ->Create(String(os::Path::FromNative(path).text()).get(), nullptr, workspace.Out()));
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurvey> survey;
  Check(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, survey.Out()));
  Ref<ISurveyPointClass> points = NewClass<ISurveyPointClass>(dataset, u"Points", voskSurveySOSurveyPoint);
  Ref<ICoordinateClass> coordinates = NewClass<ICoordinateClass>(dataset, u"Coords", voskSurveySOCoordinate);

  const double ours = Seconds([&] { StorePoints(dataset, survey, points, coordinates); });
  sqlite3* database = nullptr;
  // A second connection to the file that the workspace has open. It reads the rows to copy and
  // later runs the plain SELECT.
  sqlite3_open(path.c_str(), &database);
  const std::vector<std::string> tables = {"SDB_1__Coords", "SDB_1__Points", "SDB_1_SPID", "SDB_1_SP2CR"};
  // The better of two runs, each in a file of its own because InsertPlain creates the tables.
  const double plain = std::min(InsertPlain(database, folder / "a.db", tables),
                                InsertPlain(database, folder / "b.db", tables));
  std::printf("store 100,000 points   %4.1f times plain SQLite with the same rows and indexes (%.1f s)\n",
              ours / plain, ours);

  Ref<ISurvey> rails;
  Check(dataset->CreateSurvey(String(u"Rails").get(), nullptr, nullptr, rails.Out()));
  // The same points again under a second survey, after which the classes hold 200,000.
  const double session = Seconds([&] { StoreInSession(workspace, dataset, rails, points, coordinates); });
  std::printf("the same in a session  %4.1f times as long as without\n", session / ours);
  int pairs = 0;
  // The join takes no survey as a limit and so covers both, which is why the result is set against
  // storing half of them.
  const double join = Seconds([&] { pairs = Join(points); });
  std::printf("join %d points     %4.1f times as long as storing half of them (%.1f s)\n", pairs, join / ours,
              join);
  // Takes the second survey away again, so that the million below starts from 100,000 points.
  const double deletion = Seconds([&] { Delete(dataset, rails); });
  std::printf("delete 100,000 points  %4.1f times as long as storing them (%.1f s)\n", deletion / ours,
              deletion);
  rails.Reset();

  // A million points with an index on their names.
  for (int i = 1; i < 10; ++i) {
    // Each turn copies the rows with the first 100,000 OIDs under a new offset: OID 1 becomes
    // P100001 in the first turn and P900001 in the ninth. Nine turns and the rows already there
    // make a million.
    const std::string offset = std::to_string(i * kPoints);
    Check(workspace->ExecuteSQL(
        String(os::FromUtf8("INSERT INTO SDB_1__Points (SDB_SurveyID,Name) SELECT 1,'P' || "
                            "(SDB_OID + " +
                            offset + ") FROM SDB_1__Points WHERE SDB_OID <= 100000"))
            .get()));
  }
  const auto index = New<IHostIndexEdit>(CLSID_HostIndex);
  Ref<IHostFields> fields;
  Check(points.As<ISchema>()->get_Fields(fields.Out()));
  Check(index->put_Name(String(u"PointNames").get()));
  Check(index->putref_Fields(fields));
  // Added once the rows are in. It serves both searches, as the SELECT reads the same table.
  Check(points.As<ISchema>()->AddIndex(index.As<IHostIndex>()));
  constexpr int kSearches = 2000;
  const double search = Seconds([&] {
    for (int i = 0; i < kSearches; ++i) {
      const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
      // The names are spread over the table in steps of 490, from P1 to P979511.
      Check(filter->put_WhereClause(String(u"Name = '" + Name(i * 490 + 1) + u"'").get()));
      Ref<IEnumSurveyObject> found;
      Ref<ISurveyObject> object;
      Check(points->Search(filter, VARIANT_TRUE, found.Out()));
      Check(found->Next(object.Out()));
      if (!object) std::fprintf(stderr, "point %d is missing\n", i);
    }
  });
  const double select = Seconds([&] {
    for (int i = 0; i < kSearches; ++i) {
      sqlite3_stmt* statement = nullptr;
      const std::string sql =
          "SELECT * FROM SDB_1__Points WHERE Name = 'P" + std::to_string(i * 490 + 1) + "'";
      // Prepared anew for each name, just as the search above makes a new filter each time.
      sqlite3_prepare_v2(database, sql.c_str(), -1, &statement, nullptr);
      sqlite3_step(statement);
      sqlite3_finalize(statement);
    }
  });
  // Seconds divided by 2,000 searches and multiplied by a million give the microseconds for one.
  std::printf("find one of 1,000,000  %4.1f times the SELECT (%.0f microseconds)\n", search / select,
              search / kSearches * 1e6);
  sqlite3_close(database);
}
