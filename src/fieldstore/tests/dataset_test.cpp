// Survey datasets, from creation to reopening.
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/testing/survey_workspace.h"
#include "idl/host_metadata.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// Returns the numbers of those tables of dataset 1 that are missing, each followed by a blank. An
// empty string means that all are there.
std::string SurveyTables(IHostWorkspace* workspace) {
  std::string missing;
  for (int32_t i = table::IDSetDefs; i < table::Count; ++i) {
    const std::u16string name = u"SDB_1_" + std::u16string(SystemTable(i).name);
    if (!TableOf(workspace, name.c_str())) missing += std::to_string(i) + " ";
  }
  return missing;
}

// Brings the metadata of the owner up to date and returns the property at the path. Without a
// document or such a property the text is empty, which the caller's comparison then shows.
std::u16string SynchronizedMetadata(IUnknown* owner, const char16_t* path) {
  const Ref<IHostMetadata> metadata = com::Query<IHostMetadata>(owner);
  Ref<IHostMetadataDocument> document;
  Variant value;
  EXPECT_EQ(metadata->Synchronize(hostMetadataAlways, 0), S_OK);
  EXPECT_EQ(metadata->get_Metadata(document.Out()), S_OK);
  if (document) document.As<IHostMetadataProperties>()->GetProperty(String(path).get(), value.Out());
  return std::u16string(value.Text());
}

TEST(Dataset, IsCreatedWithItsTablesAndOpenedAgain) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDatasetExtension> extension = ExtensionOf(workspace);
  // A field of the caller's own for the surveys table. It has to turn up behind the built-in ones.
  const Ref<IHostFields> surveyFields = FieldsOf({NewField(u"NamePrefix", hostFieldString, true, 20)});
  Ref<ISurveyDataset> dataset = NewDataset(workspace, u"Demo", surveyFields);
  ASSERT_TRUE(dataset);
  EXPECT_EQ(LastError(), u"") << "that there are no tables yet is no failure";

  EXPECT_EQ(Rows(workspace, u"SDB_ReleaseInfo"), "1,1,0");
  // These 43 characters end with the N of the column behind the extent; the rest of the row isn't
  // compared. The 0,1000,0,1000 in it is the extent, which comes back below as an XMax of 1000 and
  // a width of 1000.
  EXPECT_EQ(Rows(workspace, u"SDB_SurveyDatasets").substr(0, 43),
            "1,1,1,0,Demo,NULL,NULL,0,1000,0,1000,NULL,N");
  EXPECT_EQ(SurveyTables(workspace), "");
  EXPECT_TRUE(FieldNames(workspace, u"SDB_1_Surveys").ends_with(" SDB_ExtensionData NamePrefix"));

  Ref<ISchema> schema, again;
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveySchema(schema.Out()), S_OK);
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveySchema(again.Out()), S_OK);
  // The container keeps one schema and hands out the same object each time.
  EXPECT_EQ(schema.get(), again.get());
  // 99 marks an index that wasn't written. Key 2 is found at 2 and key 8 at 4. Key 16 is valid,
  // but has no field here, which is S_OK with -1. Key 17 is no key at all: the call fails and
  // leaves the 99.
  const struct {
    int32_t key;
    HRESULT result;
    int32_t index;
  } keys[] = {{2, S_OK, 2}, {8, S_OK, 4}, {16, S_OK, -1}, {17, E_INVALIDARG, 99}};
  for (const auto& expected : keys) {
    int32_t index = 99;
    EXPECT_EQ(schema->FindSystemField(expected.key, &index), expected.result);
    EXPECT_EQ(index, expected.index) << expected.key;
  }

  Ref<ISurveyDataset> second;
  EXPECT_EQ(extension->OpenSurveyDataset(String(u"demo").get(), second.Out()), S_OK);
  // Opening a dataset that is already open gives the same object and not a second one, also when
  // the name is written in another case.
  EXPECT_EQ(second.get(), dataset.get());
  Ref<IHostEnumDataset> list;
  Ref<IHostDataset> listed;
  ASSERT_EQ(extension->get_SurveyDatasets(list.Out()), S_OK);
  EXPECT_EQ(list->Next(listed.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(listed, dataset));
  // The enumeration holds the one dataset and ends with S_FALSE.
  EXPECT_EQ(list->Next(listed.Out()), S_FALSE);

  // As long as somebody holds the dataset, opening it would only return that object. The
  // references go first, so that name, ID and extent are read from the tables.
  schema.Reset();
  again.Reset();
  second.Reset();
  list.Reset();
  dataset.Reset();
  dataset = OpenDataset(workspace);
  ASSERT_TRUE(dataset);
  String name;
  int32_t id = 0;
  EXPECT_EQ(dataset->GetName(name.Out()), S_OK);
  EXPECT_EQ(name, u"Demo");
  EXPECT_EQ(dataset->get_ID(&id), S_OK);
  EXPECT_EQ(id, 1);
  Ref<IHostEnvelope> extent;
  double x = 0, width = 0;
  ASSERT_EQ(dataset.As<IHostSpatialDataset>()->get_Extent(extent.Out()), S_OK);
  EXPECT_EQ(extent->get_XMax(&x), S_OK);
  EXPECT_EQ(extent->get_Width(&width), S_OK);
  EXPECT_EQ(x, 1000);
  EXPECT_EQ(width, 1000);
}

// Open or closed, it is found by the same names.
TEST(Dataset, NamesDifferByMoreThanCase) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDatasetExtension> extension = ExtensionOf(workspace);
  // The names differ in the case of a letter outside ASCII, so a comparison that folds only A to Z
  // would take them for two datasets.
  Ref<ISurveyDataset> dataset = NewDataset(workspace, u"\u00dcbersicht"), second;
  for (const bool open : {true, false}) {
    // The first pass compares with the open dataset, the second with what stands in the tables.
    if (!open) dataset.Reset();
    EXPECT_EQ(extension->CreateSurveyDataset(String(u"\u00fcbersicht").get(), NewReference(), NewExtent(),
                                             nullptr, nullptr, second.Out()),
              E_SDB_DUPLICATEOBJECTNAME);
    EXPECT_EQ(extension->OpenSurveyDataset(String(u"\u00fcbersicht").get(), second.Out()), S_OK);
    // This is a second reference to the same dataset. If it were kept, the reset at the start of
    // the next pass wouldn't close anything.
    second.Reset();
  }
}

// Each refusal has its own code and text, hands out no object, and leaves neither a row nor a
// table behind.
TEST(Dataset, RefusedCreationsLeaveNothing) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDatasetExtension> extension = ExtensionOf(workspace);
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  // The field is refused for its name, which starts like those of the system fields; NamePrefix,
  // of the same type and length, is accepted in another test.
  const Ref<IHostFields> wrongFields = FieldsOf({NewField(u"SDB_Prefix", hostFieldString, true, 20)});
  const struct {
    const char16_t* name;
    bool reference, extent;
    IHostFields* fields;
    HRESULT result;
    const char16_t* text;
  } cases[] = {{u"Demo", true, true, nullptr, E_SDB_DUPLICATEOBJECTNAME,
                u"Survey Dataset with that name already exists."},
               {u"Other", true, false, nullptr, E_SDB_INVALIDEXTENT,
                u"Invalid Survey Dataset extents. Extents must be set."},
               {u"Other", false, true, nullptr, E_SDB_INVALIDSPATIALREF,
                u"Invalid SpatialReference. A SpatialReference must be specified."},
               {u"", true, true, nullptr, E_SDB_INVALIDOBJECTNAME, u"Invalid Survey Dataset Name."},
               {u".Other", true, true, nullptr, E_SDB_INVALIDOBJECTNAME, u"Invalid Survey Dataset Name."},
               // The first tables are there when this one is found out.
               {u"Other", true, true, wrongFields, E_INVALIDARG, u"Invalid argument to procedure call."}};
  for (const auto& refused : cases) {
    Ref<ISurveyDataset> created;
    // The reference and the extent are temporaries, which live until the call has returned. The
    // raw pointers are good for just that long.
    EXPECT_EQ(extension->CreateSurveyDataset(
                  String(refused.name).get(), refused.reference ? NewReference().get() : nullptr,
                  refused.extent ? NewExtent().get() : nullptr, refused.fields, nullptr, created.Out()),
              refused.result);
    EXPECT_EQ(LastError(), refused.text);
    EXPECT_FALSE(created);
  }
  int32_t rows = 0;
  EXPECT_EQ(TableOf(workspace, u"SDB_SurveyDatasets")->RowCount(nullptr, &rows), S_OK);
  // Only the row of Demo is left.
  EXPECT_EQ(rows, 1);
  // The next dataset would have had the ID 2. Its tables were begun in the last case and must have
  // been removed again.
  EXPECT_FALSE(TableOf(workspace, u"SDB_2_IDSetDefs"));
  Ref<ISurveyDataset> none;
  EXPECT_EQ(extension->OpenSurveyDataset(String(u"Other").get(), none.Out()), E_SDB_DSNOTEXISTING);
}

TEST(Dataset, MetadataOfSurveysAndFoldersStandInTheirRows) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurveyFolder> folder;
  Ref<ISurvey> survey;
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), folder.Out()), S_OK);
  ASSERT_EQ(folder->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, survey.Out()), S_OK);
  // Plain pointers that hold no reference; folder and survey outlive them.
  const std::pair<IUnknown*, const char16_t*> owners[] = {{folder, u"North"}, {survey, u"Roads"}};
  for (const auto& [owner, name] : owners)
    EXPECT_EQ(SynchronizedMetadata(owner, u"idinfo/citation/citeinfo/title"), name);
}

TEST(Dataset, KeepsItsMetadata) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  // The dataset is a temporary and is released at the end of this statement. The next line
  // therefore reads what was stored and not what an open object remembers.
  NewDataset(workspace).As<IHostMetadata>()->Synchronize(hostMetadataAlways, 0);
  const Ref<IHostMetadata> metadata = OpenDataset(workspace).As<IHostMetadata>();
  Ref<IHostMetadataDocument> document;
  Variant title;
  ASSERT_EQ(metadata->get_Metadata(document.Out()), S_OK);
  const Ref<IHostMetadataProperties> properties = document.As<IHostMetadataProperties>();
  EXPECT_EQ(properties->GetProperty(String(u"idinfo/citation/citeinfo/title").get(), title.Out()), S_OK);
  EXPECT_EQ(title.Text(), u"Demo");
  // Null takes the metadata away. Afterwards there is still a document to be had, but without the
  // properties that synchronizing had written.
  EXPECT_EQ(metadata->put_Metadata(nullptr), S_OK);
  ASSERT_EQ(metadata->get_Metadata(document.Out()), S_OK);
  document.As<IHostMetadataProperties>()->GetProperty(String(u"idinfo/natvform").get(), title.Out());
  EXPECT_TRUE(title.IsEmpty());
}

// In longitude and latitude, whatever its system.
TEST(Dataset, MetadataTellsWhereItLies) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<IHostSpatialReference> utm;
  ASSERT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateProjectedCoordinateSystem(32632, utm.Out()),
            S_OK);
  const Ref<IHostEnvelope> extent = New<IHostEnvelope>(CLSID_HostEnvelope);
  // In UTM an easting of 500000 lies on the central meridian of the zone, whatever the northing
  // is. For zone 32 that is 9 degrees east, so the western bound can be checked exactly.
  extent->PutCoords(500000, 5500000, 500001, 5500001);
  Ref<ISurveyDataset> dataset;
  ASSERT_EQ(ExtensionOf(workspace)->CreateSurveyDataset(String(u"Demo").get(), utm, extent, nullptr, nullptr,
                                                        dataset.Out()),
            S_OK);
  EXPECT_EQ(SynchronizedMetadata(dataset, u"idinfo/spdom/bounding/westbc"), u"9.000000");
}

TEST(Dataset, FindsItsOwnClasses) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  {
    // Class IDs are counted through the workspace: Points gets 1, Coords 2, and the Points of the
    // other dataset 3.
    const Ref<ISurveyDataset> dataset = NewDataset(workspace), other = NewDataset(workspace, u"Other");
    NewClass(dataset, u"Points", voskSurveySOSurveyPoint);
    NewClass(dataset, u"Coords", voskSurveySOCoordinate);
    NewClass(other, u"Points", voskSurveySOSurveyPoint);
  }
  const Ref<ISurveyDataset> dataset = OpenDataset(workspace);
  const Ref<ISurveyClassContainer> classes = dataset.As<ISurveyClassContainer>();
  Ref<ISurveyClass> points, found;
  // Both datasets have a class of this name. The search ignores case and stays within its own
  // dataset.
  ASSERT_EQ(classes->get_SurveyClassByName(String(u"points").get(), points.Out()), S_OK);
  ASSERT_TRUE(points);
  EXPECT_EQ(classes->get_SurveyClass(voskSurveySOAny, 0, found.Out()), S_OK);
  EXPECT_EQ(found.get(), points.get());
  EXPECT_EQ(classes->get_SurveyClassByID(1, found.Out()), S_OK);
  EXPECT_EQ(found.get(), points.get());
  // Positions count from 0, so with two classes 2 is past the end and an error. An ID that isn't
  // found, as below, is S_OK with no class.
  EXPECT_EQ(classes->get_SurveyClass(voskSurveySOAny, 2, found.Out()), E_INVALIDARG);
  for (const int32_t id : {3, 77}) {  // the other dataset's, and nobody's
    EXPECT_EQ(classes->get_SurveyClassByID(id, found.Out()), S_OK);
    EXPECT_FALSE(found) << id;
  }
  int32_t count = 0;
  EXPECT_EQ(classes->get_SurveyClassCount(voskSurveySOAny, &count), S_OK);
  EXPECT_EQ(count, 2);
}

}  // namespace
