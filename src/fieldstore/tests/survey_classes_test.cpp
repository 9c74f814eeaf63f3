// Survey classes: made, opened, related to each other, renamed and deleted.
#include "fieldstore/testing/survey_workspace.h"
#include "idl/host_metadata.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

constexpr char kNoGuid[] = "{00000000-0000-0000-0000-000000000000}";

// A name that is not found is no failure: the call still returns S_OK and the reference stays
// empty, which later tests use to show that a class is gone.
Ref<ISurveyClass> ClassByName(ISurveyDataset* dataset, const char16_t* name) {
  Ref<ISurveyClass> found;
  EXPECT_EQ(
      com::Query<ISurveyClassContainer>(dataset)->get_SurveyClassByName(String(name).get(), found.Out()),
      S_OK);
  return found;
}

// S_OK is expected even of a class that has been deleted, which then gives the ID -1.
int32_t IDOf(ISurveyClass* surveyClass) {
  int32_t id = 0;
  EXPECT_EQ(surveyClass->get_ID(&id), S_OK);
  return id;
}

// The members are made in the order they are declared, so the classes get the IDs 1, 2 and 3. The
// tests rely on these numbers when they compare rows of relations, so a further class belongs
// after these three.
struct SurveyClasses : testing::Test {
  Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurveyClass> points =
      NewClass(dataset, u"Points", voskSurveySOSurveyPoint,
               FieldsOf({NewField(u"Name", hostFieldString, true, 20), NewField(u"Code", hostFieldInteger)}));
  Ref<ISurveyClass> coordinates = NewClass(dataset, u"Coords", voskSurveySOCoordinate);
  Ref<ISurveyClass> computations = NewClass(dataset, u"Comps", voskSurveySOComputation);

  // The references to classes and dataset are released first, so that what is found afterwards
  // comes from the tables and not from objects that the test still holds.
  void Reopen() {
    points.Reset();
    coordinates.Reset();
    computations.Reset();
    dataset.Reset();
    dataset = OpenDataset(workspace);
    ASSERT_TRUE(dataset);
    points = ClassByName(dataset, u"Points");
    coordinates = ClassByName(dataset, u"Coords");
    computations = ClassByName(dataset, u"Comps");
  }
};

TEST_F(SurveyClasses, AreStoredWithTheirTable) {
  const std::string guids = std::string(kNoGuid) + "," + kNoGuid + "," + kNoGuid + ",NULL";
  // Rows are joined by semicolons and columns by commas. In "2,1,Coords,NULL,NULL,3" the 2 is the
  // ID of the class and the 3 its object type; points have the type 0 and computations 4.
  EXPECT_EQ(Rows(workspace, u"SDB_SurveyClasses"), "1,1,Points,NULL,NULL,0," + guids +
                                                       ";2,1,Coords,NULL,NULL,3," + guids +
                                                       ";3,1,Comps,NULL,NULL,4," + guids);
  EXPECT_EQ(FieldNames(workspace, u"SDB_1__Points"),
            "SDB_OID SDB_LatestMod SDB_SurveyID SDB_SHAPE SDB_UniqueID Name Code");
  Reopen();
  // The schema shows a caller the two fields the class was made with; the five system fields that
  // stand before them in the table are left out.
  const Ref<ISchema> schema = points.As<ISchema>();
  Ref<IHostFields> fields;
  int32_t uniqueID = 0, shape = 0;
  ASSERT_EQ(schema->get_Fields(fields.Out()), S_OK);
  EXPECT_EQ(FieldNames(fields), "Name Code");
  EXPECT_EQ(schema->FindSystemField(voskDorovaVoverEFUniqueID, &uniqueID), S_OK);
  EXPECT_EQ(schema->FindSystemField(3, &shape), S_OK);
  EXPECT_EQ(uniqueID, 3);
  EXPECT_EQ(shape, -1);
  // User fields are counted from 0, but the result is a place in the whole table: after five
  // system fields Name is at 5 and Code at 6. The index 2 is past the last user field and gives
  // -1.
  EXPECT_EQ(points.As<ISurveyClassInternal>()->GetUserFieldIndex(1), 6);
  EXPECT_EQ(points.As<ISurveyClassInternal>()->GetUserFieldIndex(2), -1);

  Ref<IHostGeometryDef> shapes, none;
  Ref<IHostIdentifier> objectClsid;
  Ref<ISurveyClassExtension> extension;
  String category;
  // A class without shapes answers S_OK with an empty reference, so callers must test the
  // reference and not the result alone. The same holds for a class without an extension.
  EXPECT_EQ(points->get_GeometryDef(shapes.Out()), S_OK);
  EXPECT_TRUE(shapes);
  EXPECT_EQ(coordinates->get_GeometryDef(none.Out()), S_OK);
  EXPECT_FALSE(none);
  EXPECT_EQ(points->get_ObjectClsid(objectClsid.Out()), S_OK);
  EXPECT_TRUE(common::GuidFromUID(objectClsid) == CLSID_SurveyPoint);
  EXPECT_EQ(points->get_Extension(extension.Out()), S_OK);
  EXPECT_FALSE(extension);
  EXPECT_EQ(points->GetCategory(category.Out()), S_OK);
  EXPECT_EQ(category, u"Survey Point");
}

TEST_F(SurveyClasses, KeepTheirNamesApart) {
  const auto create = [&](const char16_t* name) {
    Ref<ISurveyClass> created;
    return dataset->CreateSurveyClass(String(name).get(), voskSurveySOCoordinate, nullptr, nullptr, nullptr,
                                      nullptr, nullptr, nullptr, created.Out());
  };
  // The fixture still holds the class here. Once that reference is released, the same call is
  // refused with the code for a duplicate name instead, so both ways of meeting the name are
  // covered.
  EXPECT_EQ(create(u"Points"), E_FAIL);  // while it is open
  points.Reset();
  EXPECT_EQ(create(u"Points"), E_SDB_DUPLICATEOBJECTNAME);
  // The name becomes part of a table name, as in SDB_1__Positions, so one that contains a
  // semicolon and spaces is refused.
  EXPECT_EQ(create(u"P; DROP TABLE SDB_SurveyClasses"), E_SDB_INVALIDOBJECTNAME);

  // The second call changes nothing but the case of a letter. SQLite ignores case in table names,
  // so a class must not take its own table for that of another.
  ASSERT_EQ(coordinates->Rename(String(u"positions").get()), S_OK);
  ASSERT_EQ(coordinates->Rename(String(u"Positions").get()), S_OK);
  // Neither of the two refused names may leave a trace: the name read below is still the one from
  // the last rename that worked.
  EXPECT_NE(coordinates->Rename(String(u"Comps").get()), S_OK);
  EXPECT_EQ(coordinates->Rename(String(u"Pos'itions").get()), E_SDB_INVALIDOBJECTNAME);
  String name;
  EXPECT_EQ(coordinates->GetName(name.Out()), S_OK);
  EXPECT_EQ(name, u"Positions");
  EXPECT_TRUE(TableOf(workspace, u"SDB_1__Positions"));
  EXPECT_FALSE(TableOf(workspace, u"SDB_1__Coords"));
  // The lookup by the new name has to give the object that is already open, not a second one for
  // the same table.
  EXPECT_TRUE(com::SameObject(ClassByName(dataset, u"Positions"), coordinates));
  // Reopen() would ask for Coords, a name that no longer exists, so the references are released by
  // hand.
  coordinates.Reset();
  computations.Reset();
  dataset.Reset();
  dataset = OpenDataset(workspace);
  EXPECT_TRUE(ClassByName(dataset, u"Positions"));
}

TEST_F(SurveyClasses, GetAndLoseIndexes) {
  const Ref<ISchema> schema = points.As<ISchema>();
  // One definition is used throughout. Adding it twice fails, and that it can be added again after
  // DeleteIndex shows that the index was really removed.
  const Ref<IHostIndexEdit> byName = New<IHostIndexEdit>(CLSID_HostIndex);
  byName->put_Name(String(u"ByName").get());
  byName->putref_Fields(FieldsOf({NewField(u"Name", hostFieldString)}));
  const Ref<IHostIndex> index = byName.As<IHostIndex>();
  EXPECT_EQ(schema->AddIndex(index), S_OK);
  EXPECT_NE(schema->AddIndex(index), S_OK);
  EXPECT_EQ(schema->DeleteIndex(index), S_OK);
  EXPECT_EQ(schema->AddIndex(index), S_OK);
}

TEST_F(SurveyClasses, AreRelatedInOneDirection) {
  const Ref<ISurveyClass> measurements = NewClass(dataset, u"Distances", voskSurveySOSimpleMeasurement);
  const auto related = [](ISurveyClass* a, ISurveyClass* b) {
    VARIANT_BOOL isRelated = VARIANT_FALSE;
    EXPECT_EQ(com::Query<ISurveyClassConnectivity>(a)->IsRelatedClass(b, &isRelated), S_OK);
    return isRelated == VARIANT_TRUE;
  };
  const Ref<ISurveyClassConnectivity> connectivity = computations.As<ISurveyClassConnectivity>();
  // Coordinates cannot be the starting side of a relation to measurements, whereas computations
  // can be that of one to points. The class on which Add is called is the starting side.
  EXPECT_EQ(coordinates.As<ISurveyClassConnectivity>()->Add(measurements, nullptr), E_INVALIDARG);
  ASSERT_EQ(connectivity->Add(points, nullptr), S_OK);
  // The 3 and the 1 in the middle are the IDs of Comps and Points, in the direction of the call;
  // NULL stands for the role domain that was not given.
  EXPECT_EQ(Rows(workspace, u"SDB_SCConn"), "1,3,1,NULL");
  // One stored row answers for both ends, so the question may be put to either class.
  EXPECT_TRUE(related(computations, points) && related(points, computations));
  EXPECT_FALSE(related(points, coordinates));

  // Only roles that the rules allow are kept; when none is left, nothing changes.
  const Ref<IRoleDomainEdit> roles = New<IRoleDomainEdit>(CLSID_RoleDomainEdit);
  roles->put_CodeCount(2);
  roles->put_Value(0, 1500);
  roles->put_Value(1, 10);
  // Of 1500 and 10 just the first is allowed. The call succeeds all the same, and what is read
  // back below has one code, not two.
  EXPECT_EQ(connectivity->put_RoleDomain(points, roles), S_OK);
  // Now the values are 20 and 10, neither of them allowed. The call fails and the domain with 1500
  // has to survive it, which is checked after reopening.
  roles->put_Value(0, 20);
  EXPECT_EQ(connectivity->put_RoleDomain(points, roles), E_INVALIDARG);
  Reopen();
  Ref<IRoleDomain> stored;
  int32_t count = 0, value = 0;
  // The domain was set from the side of the computations and is asked for from that of the points;
  // both must lead to the same row.
  ASSERT_EQ(points.As<ISurveyClassConnectivity>()->get_RoleDomain(computations, stored.Out()), S_OK);
  ASSERT_TRUE(stored);
  EXPECT_EQ(stored->get_CodeCount(&count), S_OK);
  EXPECT_EQ(stored->get_Value(0, &value), S_OK);
  EXPECT_EQ(count, 1);
  EXPECT_EQ(value, 1500);

  Ref<IEnumSurveyClassRel> relations;
  Ref<ISurveyClass> owner;
  ASSERT_EQ(points.As<ISurveyClassConnectivity>()->get_ClassRels(voskSurveySOComputation, relations.Out()),
            S_OK);
  EXPECT_EQ(relations->NextRel(owner.Out(), stored.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(owner, computations));
  // A relation can be removed from either end, though Add accepts one direction.
  EXPECT_EQ(points.As<ISurveyClassConnectivity>()->Remove(computations), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_SCConn"), "");
}

TEST_F(SurveyClasses, AreDeletedWithAllThatIsTheirs) {
  // Classes of points cannot be deleted. The refusal must come before anything is touched, so ID
  // and table are looked at afterwards.
  EXPECT_EQ(points->Delete(), E_NOTIMPL);
  EXPECT_EQ(IDOf(points), 1);
  EXPECT_TRUE(TableOf(workspace, u"SDB_1__Points"));

  // The relation is there to be cleaned up: deleting Comps has to take its row in SDB_SCConn along
  // with its class row and its table.
  ASSERT_EQ(computations.As<ISurveyClassConnectivity>()->Add(points, nullptr), S_OK);
  ASSERT_EQ(computations->Delete(), S_OK);
  EXPECT_EQ(IDOf(computations), -1);
  EXPECT_EQ(computations->Delete(), E_SDB_OBJECTDELETED);
  EXPECT_EQ(Rows(workspace, u"SDB_SCConn"), "");
  EXPECT_EQ(Rows(workspace, u"SDB_SurveyClasses", 2, u"ID = 3"), "");
  EXPECT_FALSE(TableOf(workspace, u"SDB_1__Comps"));
  EXPECT_FALSE(ClassByName(dataset, u"Comps"));
  // The name is free again, which would fail if the table or the class row had been left behind.
  EXPECT_TRUE(NewClass(dataset, u"Comps", voskSurveySOComputation));
}

// Tables come and go at once, so what is known of them must not follow the edit session.
TEST_F(SurveyClasses, StayWhatTheyAreWhenASessionIsDiscarded) {
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  // One class is made and one deleted inside the session, so that discarding it would show either
  // kind of knowledge wrongly set back.
  EXPECT_TRUE(NewClass(dataset, u"New", voskSurveySOCoordinate));
  ASSERT_EQ(coordinates->Delete(), S_OK);
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
  points.Reset();
  coordinates.Reset();
  computations.Reset();
  dataset.Reset();
  dataset = OpenDataset(workspace);
  EXPECT_TRUE(ClassByName(dataset, u"New"));
  EXPECT_FALSE(ClassByName(dataset, u"Coords"));
  // This needs both the old table and the old name to be gone, so it tells more than the lookup
  // that finds nothing.
  EXPECT_TRUE(NewClass(dataset, u"Coords", voskSurveySOCoordinate));
}

TEST(ServerClasses, AreVersionedLikeTheirDataset) {
  const Ref<IHostWorkspace> workspace = NewServerWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurveyClass> before = NewClass(dataset, u"Before", voskSurveySOCoordinate);
  // The classes stand on both sides of this call: registering has to reach a class that exists
  // already, and a class made later has to follow its dataset.
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  const Ref<ISurveyClass> after = NewClass(dataset, u"After", voskSurveySOCoordinate);
  for (const Ref<ISurveyClass>& surveyClass : {before, after}) {
    VARIANT_BOOL registered = VARIANT_FALSE;
    ASSERT_TRUE(surveyClass);
    // The class table itself is asked, since it is the table that must be versioned.
    EXPECT_EQ(com::Query<IHostVersionRegistration>(surveyClass.As<ISurveyClassInternal>()->GetClassTable())
                  ->get_IsRegisteredAsVersioned(&registered),
              S_OK);
    EXPECT_EQ(registered, VARIANT_TRUE);
  }
  // Classes can be made while others edit the same workspace.
  ASSERT_EQ(workspace.As<IHostWorkspaceEdit>()->StartEditing(VARIANT_FALSE), S_OK);
  EXPECT_TRUE(NewClass(dataset, u"Meanwhile", voskSurveySOComputation));
  EXPECT_EQ(workspace.As<IHostWorkspaceEdit>()->StopEditing(VARIANT_TRUE), S_OK);
}

TEST_F(SurveyClasses, GiveMetadataAndNames) {
  Ref<IHostMetadataDocument> document;
  const Ref<IHostMetadata> metadata = points.As<IHostMetadata>();
  // The metadata is written here and read after Reopen(), so the title must have been stored and
  // not just kept by the open class.
  ASSERT_EQ(metadata->Synchronize(hostMetadataAlways, 0), S_OK);
  Reopen();
  Variant title;
  ASSERT_EQ(points.As<IHostMetadata>()->get_Metadata(document.Out()), S_OK);
  EXPECT_EQ(document.As<IHostMetadataProperties>()->GetProperty(
                String(u"idinfo/citation/citeinfo/title").get(), title.Out()),
            S_OK);
  EXPECT_EQ(title.Text(), u"Points");

  Ref<IHostName> name;
  Ref<IUnknown> opened;
  // Opening the name has to lead to the class that is open already; a second object for it would
  // not pass the comparison below.
  ASSERT_EQ(points->GetFullName(name.Out()), S_OK);
  EXPECT_EQ(name->Open(opened.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(opened, points));
}

}  // namespace
