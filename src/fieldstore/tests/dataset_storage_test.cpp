// What a dataset keeps in its workspace beyond its objects: numbers, and everything that goes with it.
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/testing/survey_workspace.h"
#include "geodb/testing/busy_database.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// Time tags and unique IDs only ever grow: from call to call, over an aborted transaction, and
// after the dataset was closed and opened again. Gaps are allowed, since each number is compared
// with the last one and not with the last one plus 1.
TEST(DatasetNumbers, AreGivenOnce) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const auto transactions = workspace.As<IHostWorkspaceEditOperation>();
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  int32_t last = 0, lastID = 0;
  const auto next = [&] {
    int32_t tag = 0;
    EXPECT_EQ(dataset->NextTimeTag(&tag), S_OK);
    EXPECT_GT(tag, last);
    last = tag;
    const int32_t id = dataset.As<ISurveyDatasetInternal>()->NextUniqueID();
    EXPECT_GT(id, lastID);
    lastID = id;
  };
  next();
  next();
  ASSERT_EQ(transactions->StartTransaction(), S_OK);
  // The numbers drawn here fall to the abort, but last and lastID remember them. If the abort made
  // the dataset give them out again, the next call would fail.
  next();
  ASSERT_EQ(transactions->AbortTransaction(), S_OK);
  next();
  // An open dataset is handed out again as the same object, so it is released first. The numbers
  // that follow then have to come from what is stored.
  dataset.Reset();
  int32_t rows = -1;
  // However many numbers were drawn, the table holds a single row.
  EXPECT_EQ(TableOf(workspace, u"SDB_1_UniqueIDs")->RowCount(nullptr, &rows), S_OK);
  EXPECT_EQ(rows, 1);
  dataset = OpenDataset(workspace);
  next();
}

// Deleting a dataset takes its survey, its folder and its tables along, but leaves the other
// dataset in the same workspace alone.
TEST(Dataset, GoesWithAllItHas) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace), other = NewDataset(workspace, u"Other");
  Ref<ISurvey> survey;
  Ref<ISurveyFolder> folder;
  ASSERT_EQ(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, survey.Out()), S_OK);
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), folder.Out()), S_OK);
  EXPECT_FALSE(dataset.As<IHostVersionRegistration>());  // the workspace has no versions
  // The other dataset is named "Demo", so names that differ only in case count as the same.
  EXPECT_EQ(other->Rename(String(u"demo").get()), E_SDB_DUPLICATEOBJECTNAME);

  const auto edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_FALSE), S_OK);
  // Within an edit session the deletion is refused with S_FALSE. That is a success code, so a
  // caller that only looks for failures would take the dataset for deleted.
  EXPECT_EQ(dataset->Delete(), S_FALSE);
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);

  EXPECT_EQ(dataset->Delete(), S_OK);
  int32_t id = 0;
  // The deleted dataset itself still answers, with -1 for its ID, while the objects that belonged
  // to it report E_SDB_OBJECTDELETED.
  EXPECT_EQ(dataset->get_ID(&id), S_OK);
  EXPECT_EQ(id, -1);
  EXPECT_EQ(survey->get_ID(&id), E_SDB_OBJECTDELETED);
  EXPECT_EQ(folder->get_ID(&id), E_SDB_OBJECTDELETED);
  // From IDSetDefs on, the tables belong to one dataset and have its ID in their names, as in
  // SDB_1_IDSetDefs.
  for (int32_t i = table::IDSetDefs; i < table::Count; ++i)
    EXPECT_FALSE(TableOf(workspace, (u"SDB_1_" + std::u16string(SystemTable(i).name)).c_str()));
  // Fourteen characters reach to the comma behind the name. The row of dataset 1 would come first
  // if it were still there.
  EXPECT_EQ(Rows(workspace, u"SDB_SurveyDatasets").substr(0, 14), "2,1,1,0,Other,");
  EXPECT_TRUE(NewDataset(workspace));  // the name is free
}

TEST(DatasetVersions, CoverAllTablesOfObjects) {
  const Ref<IHostWorkspace> workspace = NewServerWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurveyClass> points = NewClass(dataset, u"Points", voskSurveySOSurveyPoint);
  const Ref<IHostVersionRegistration2> versions = dataset.As<IHostVersionRegistration2>();
  ASSERT_TRUE(versions && points);
  // Gives one digit for each table, 1 if it is versioned: first the system tables of the dataset
  // in the order of their numbers, then the table of class 1. With 18 system tables that makes 19
  // digits.
  const auto registered = [&] {
    std::string tables;
    const auto internal = dataset.As<ISurveyDatasetInternal>();
    const auto ask = [&](IHostTable* table) {
      VARIANT_BOOL is = VARIANT_FALSE;
      EXPECT_EQ(com::Query<IHostVersionRegistration>(table)->get_IsRegisteredAsVersioned(&is), S_OK);
      tables += is ? '1' : '0';
    };
    for (int32_t i = table::IDSetDefs; i < table::Count; ++i) ask(internal->GetSystemTable(i));
    ask(internal->GetClassTable(1));
    return tables;
  };
  // Starts as true, so that get_HasVersionedEdits has to clear it for the check below to pass.
  VARIANT_BOOL edited = VARIANT_TRUE;
  EXPECT_EQ(registered(), "0000000000000000000");
  EXPECT_EQ(versions->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  EXPECT_EQ(registered(), "0000100000011111111");  // points' IDs, relations, objects
  EXPECT_EQ(versions->get_HasVersionedEdits(&edited), S_OK);
  EXPECT_FALSE(edited);
  // A class that is made now belongs to it.
  VARIANT_BOOL is = VARIANT_FALSE;
  ASSERT_TRUE(NewClass(dataset, u"Coords", voskSurveySOCoordinate));
  EXPECT_EQ(com::Query<IHostVersionRegistration>(dataset.As<ISurveyDatasetInternal>()->GetClassTable(2))
                ->get_IsRegisteredAsVersioned(&is),
            S_OK);
  EXPECT_TRUE(is);
  EXPECT_EQ(versions->RegisterAsVersioned(VARIANT_FALSE), S_OK);
  EXPECT_EQ(registered(), "0000000000000000000");
}

// The catalog offers it only once.
TEST(DatasetVersions, CoverAllTablesOrNone) {
  const BusyDatabase patience;
  const Ref<IHostWorkspace> workspace = NewServerWorkspace();
  {
    // This reference ends with the block, so each pass below opens the dataset from its tables.
    const Ref<ISurveyDataset> dataset = NewDataset(workspace);
    NewClass(dataset, u"Points", voskSurveySOSurveyPoint);
    NewClass(dataset, u"Coords", voskSurveySOCoordinate);
  }
  int needed = 1000000;
  // If a registration takes 240 calls, the step is 240 / 50 + 1 = 5, and the passes after the
  // first one fail at 235, 230 and so on down to 5.
  for (int at = needed; at > 0; at -= needed / 50 + 1) {
    const Ref<ISurveyDataset> dataset = OpenDataset(workspace);
    const auto versions = dataset.As<IHostVersionRegistration>();
    BusyDatabase::failAfter = at;
    const HRESULT result = versions->RegisterAsVersioned(VARIANT_TRUE);
    // Only true in the first pass, which has far more calls than it needs. What is left in
    // failAfter is subtracted, so 999760 left over make needed 240, and at goes on from there.
    if (at == needed) at = needed -= BusyDatabase::failAfter;
    // Ends the countdown before the tables are looked at, so that it concerns the registration
    // alone.
    BusyDatabase::failAfter = 0;
    std::string tables;
    for (const char16_t* name : {u"SDB_1_SPID", u"SDB_1_SP2CR", u"SDB_1__Points", u"SDB_1__Coords"}) {
      VARIANT_BOOL is = VARIANT_FALSE;
      EXPECT_EQ(TableOf(workspace, name).As<IHostVersionRegistration>()->get_IsRegisteredAsVersioned(&is),
                S_OK);
      tables += is ? '1' : '0';
    }
    EXPECT_EQ(tables, FAILED(result) ? "0000" : "1111") << at << " of " << needed;
    // Also after a failed registration this succeeds, and the next pass starts with no table
    // versioned.
    EXPECT_EQ(versions->RegisterAsVersioned(VARIANT_FALSE), S_OK);
  }
}

// Such as one that was deleted with another program. The classes behind it count, too.
TEST(DatasetVersions, PassOverAMissingTable) {
  const Ref<IHostWorkspace> workspace = NewServerWorkspace();
  {
    const Ref<ISurveyDataset> dataset = NewDataset(workspace);
    NewClass(dataset, u"Points", voskSurveySOSurveyPoint);
    NewClass(dataset, u"Coords", voskSurveySOCoordinate);
  }
  ASSERT_EQ(TableOf(workspace, u"SDB_1__Points").As<IHostDataset>()->Delete(), S_OK);
  const Ref<ISurveyDataset> dataset = OpenDataset(workspace);
  VARIANT_BOOL is = VARIANT_FALSE;
  EXPECT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  EXPECT_EQ(
      TableOf(workspace, u"SDB_1__Coords").As<IHostVersionRegistration>()->get_IsRegisteredAsVersioned(&is),
      S_OK);
  EXPECT_TRUE(is);
  // Deleting the dataset copes with the gap as well and still removes the table behind it.
  EXPECT_EQ(dataset->Delete(), S_OK);
  EXPECT_FALSE(TableOf(workspace, u"SDB_1__Coords"));
}

}  // namespace
