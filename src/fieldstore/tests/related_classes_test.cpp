// Feature classes related to a survey dataset, and what happens to their links.
#include <filesystem>

#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"
#include "fieldstore/testing/survey_workspace.h"
#include "geodb/testing/busy_database.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

bool IsRelated(ISurveyDatasetExtensionInternal* extension, int32_t dataset, IHostFeatureClass* features) {
  // Starts as true, so that a call which succeeds without setting an answer can't pass for "not
  // related".
  VARIANT_BOOL related = VARIANT_TRUE;
  EXPECT_EQ(extension->IsFeatureClassRelated(dataset, features, &related), S_OK);
  return related;
}

TEST(RelatedClasses, LoseTheirLinksWithTheRelation) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<IHostTable> connections;
  ASSERT_EQ(CreateSystemTable(workspace, u"SDB_", table::FCConn, nullptr, {}, &connections), S_OK);
  const Ref<ISurveyDatasetExtensionInternal> extension =
      ExtensionOf(workspace).As<ISurveyDatasetExtensionInternal>();
  const Ref<IHostTable> stones = NewTable(workspace, u"Stones", hostGeometryPoint);
  const Ref<IHostTable> trees = NewTable(workspace, u"Trees", hostGeometryPoint);
  const Ref<IHostFeatureClass> features = stones.As<IHostFeatureClass>();
  const Ref<IHostPoint> linked = NewPoint(1, 2);
  // The ID 42 on the stored point is the link that the test follows. The second stone has none, so
  // removing the links also has to cope with a plain feature.
  linked.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
  linked->put_ID(42);
  const int32_t id = Add(stones, u"linked", 0, linked);
  Add(stones, u"plain", 0, NewPoint(3, 4));

  EXPECT_EQ(extension->RelateFeatureClass(7, features), S_OK);
  // A feature class belongs to one dataset at a time. The next two checks show that the refused
  // call left the relation with 7 and added none with 8.
  EXPECT_EQ(extension->RelateFeatureClass(8, features), E_SDB_CLASSALREADYLINKED);
  EXPECT_TRUE(IsRelated(extension, 7, features));
  EXPECT_FALSE(IsRelated(extension, 8, features));
  Ref<IHostEnumFeatureClass> related;
  Ref<IHostFeatureClass> found;
  ASSERT_EQ(extension->RelatedFeatureClasses(7, related.Out()), S_OK);
  EXPECT_EQ(related->Next(found.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(found, features));
  EXPECT_EQ(related->Next(found.Out()), S_FALSE);

  // An undone removal brings back relation and links.
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  // Reads the row anew on each call. The -1 it starts from is neither the 0 of a removed link nor
  // the 42 of a present one, so a shape that couldn't be read fails either check.
  auto linkOf = [&] {
    Ref<IHostGeometry> shape;
    int32_t pointID = -1;
    RowOf(stones, id).As<IHostFeature>()->get_Shape(shape.Out());
    shape.As<IHostPoint>()->get_ID(&pointID);
    return pointID;
  };
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(extension->UnrelateFeatureClass(features), S_OK);
  EXPECT_FALSE(IsRelated(extension, 7, features));
  EXPECT_EQ(linkOf(), 0);
  // One undo has to restore the relation and the link together, so both changes must belong to the
  // same edit operation, which UnrelateFeatureClass provides itself: the test starts none.
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_TRUE(IsRelated(extension, 7, features));
  EXPECT_EQ(linkOf(), 42);
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);

  // Dataset 7 now has two classes and the table two rows. Deleting "Trees" must take its row
  // along, which leaves the one of "Stones".
  EXPECT_EQ(extension->RelateFeatureClass(7, trees.As<IHostFeatureClass>()), S_OK);
  EXPECT_EQ(trees.As<IHostDataset>()->Delete(), S_OK);
  int32_t rows = 0;
  EXPECT_EQ(connections->RowCount(nullptr, &rows), S_OK);
  EXPECT_EQ(rows, 1);
}

// People copy the file while the catalog is open.
TEST(RelatedClasses, AreInTheFileAtOnce) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  NewDataset(workspace);
  const auto features = NewTable(workspace, u"Stones", hostGeometryPoint).As<IHostFeatureClass>();
  ASSERT_EQ(ExtensionOf(workspace).As<ISurveyDatasetExtensionInternal>()->RelateFeatureClass(1, features),
            S_OK);
  // SQLite in write-ahead mode puts commits into the "-wal" file first and moves them to the main
  // file at a checkpoint. An empty log means that a copy of the main file alone has the relation.
  // file_size throws if there is no such file, so the log has to exist as well.
  EXPECT_EQ(std::filesystem::file_size(os::Path(FilePath().str()).Native() + "-wal"), 0u);
}

// A table that can't be read now isn't one that was never made.
TEST(RelatedClasses, AreNotTakenForUnrelatedWhileTheDatabaseIsBusy) {
  const BusyDatabase patience;
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurveyDatasetExtension> extension = ExtensionOf(workspace);
  const auto relations = extension.As<ISurveyDatasetExtensionInternal>();
  const auto features = NewTable(workspace, u"Stones", hostGeometryPoint).As<IHostFeatureClass>();
  ASSERT_EQ(relations->RelateFeatureClass(1, features), S_OK);
  // Without this, the calls below might answer from what RelateFeatureClass left in memory, and
  // the busy database would not be asked at all.
  ASSERT_EQ(workspace.As<IHostWorkspaceEditOperation>()->StartTransaction(), S_OK);
  ASSERT_EQ(workspace.As<IHostWorkspaceEditOperation>()->AbortTransaction(), S_OK);  // it reads again now

  VARIANT_BOOL related = VARIANT_FALSE;
  Ref<ISurveyDataset> found;
  BusyDatabase::busy = true;
  EXPECT_NE(relations->IsFeatureClassRelated(1, features, &related), S_OK);
  EXPECT_NE(relations->UnrelateFeatureClass(features), S_OK);
  EXPECT_NE(extension->FindRelatedSurveyDataset(features, found.Out()), S_OK);
  // There really is no dataset "Other", but a database that can't be read doesn't show that, so
  // the error has to be that of the reading.
  EXPECT_NE(extension->OpenSurveyDataset(String(u"Other").get(), found.Out()), E_SDB_DSNOTEXISTING);
  EXPECT_EQ(LastError(), u"interrupted");
  BusyDatabase::busy = false;
  // The failed UnrelateFeatureClass must have left the relation alone.
  EXPECT_TRUE(IsRelated(relations, 1, features));
}

}  // namespace
