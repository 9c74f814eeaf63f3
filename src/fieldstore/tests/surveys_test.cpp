// Surveys in their folders: names, values and extensions.
#include "com/answer.h"
#include "com/persist.h"
#include "fieldstore/testing/survey_workspace.h"
#include "geodb/testing/busy_database.h"
#include "os/numbers.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// The container can be the dataset or another folder, as both have CreateSurveyFolder. A failure
// is recorded but doesn't stop the test, so the returned reference can be empty then.
Ref<ISurveyFolder> NewFolder(auto* container, const char16_t* name) {
  Ref<ISurveyFolder> folder;
  EXPECT_EQ(container->CreateSurveyFolder(String(name).get(), folder.Out()), S_OK);
  return folder;
}

// The two nulls are the coordinate system and the extent, so the survey begins with neither of its
// own.
Ref<ISurvey> NewSurvey(auto* container, const char16_t* name) {
  Ref<ISurvey> survey;
  EXPECT_EQ(container->CreateSurvey(String(name).get(), nullptr, nullptr, survey.Out()), S_OK);
  return survey;
}

// Starts from 0 because -1 is a real answer here: it means that the item lies directly in the
// dataset.
int32_t ParentOf(auto* item) {
  int32_t parent = 0;
  EXPECT_EQ(item->get_ParentFolderID(&parent), S_OK);
  return parent;
}

TEST(Surveys, LiveInATreeOfFolders) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurveyFolder> north = NewFolder(dataset.get(), u"North");
  Ref<ISurveyFolder> year = NewFolder(north.get(), u"2001"), found;
  const Ref<ISurvey> roads = NewSurvey(year.get(), u"Roads");
  // Columns begin with the folder's ID, its parent's ID and its name: North is 1 at the top (-1),
  // and 2001 is 2 inside 1.
  EXPECT_EQ(Rows(workspace, u"SDB_1_SurveyFolders"), "1,-1,North,NULL;2,1,2001,NULL");
  // Survey 1 lies in folder 2. Just the beginning of the row is compared, so the columns after it
  // may differ from run to run.
  EXPECT_TRUE(Rows(workspace, u"SDB_1_Surveys").starts_with("1,2,Roads,0,NULL,0,"));

  // One object for each, whatever leads to it.
  Ref<ISurvey> byName, byID;
  // The name is asked for in capitals, so the lookup has to ignore case.
  EXPECT_EQ(year.As<ISurveyContainer>()->get_SurveyByName(String(u"ROADS").get(), byName.Out()), S_OK);
  EXPECT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByID(1, byID.Out()), S_OK);
  EXPECT_EQ(byName.get(), roads.get());
  EXPECT_EQ(byID.get(), roads.get());

  // Names are unique in the dataset, those of folders in their folder.
  Ref<ISurvey> twin;
  // Roads lies two folders down and differs in case, yet it blocks the name at the top of the
  // dataset.
  EXPECT_EQ(dataset->CreateSurvey(String(u"roads").get(), nullptr, nullptr, twin.Out()),
            E_SDB_DUPLICATEOBJECTNAME);
  EXPECT_EQ(LastError(), u"Survey project with that name already exists in the survey dataset.");
  EXPECT_EQ(north->CreateSurveyFolder(String(u"2001").get(), found.Out()), E_FAIL);
  EXPECT_EQ(north->CreateSurveyFolder(String(u"20\\01").get(), found.Out()), E_SDB_INVALIDOBJECTNAME);
  EXPECT_EQ(north->Rename(String(u"North\\2001").get()), E_SDB_INVALIDOBJECTNAME);

  // Folders stay a tree.
  EXPECT_EQ(north->putref_ParentFolder(year), E_INVALIDARG);
  // 2001 lies inside North, so the move before this one would have closed a loop of two folders;
  // this is the shortest loop, of one.
  EXPECT_EQ(north->putref_ParentFolder(north), E_INVALIDARG);
  // The refused moves must not have changed anything, so North is still at the top. Having no
  // parent folder is then answered with S_FALSE, not with an error.
  EXPECT_EQ(ParentOf(north.get()), -1);
  EXPECT_EQ(north->get_ParentFolder(found.Out()), S_FALSE);

  // By ID under another parent: nothing while it is open, then a wrong argument.
  const Ref<ISurveyFolderContainer> top = dataset.As<ISurveyFolderContainer>();
  // Folder 2 is in North, not directly in the dataset, so the top container must not hand it out
  // even though the folder exists.
  EXPECT_EQ(top->get_SurveyFolderByID(2, found.Out()), S_OK);
  EXPECT_FALSE(found);
  // Letting go of this reference is what changes the answers that follow. The same lookup goes
  // from S_OK with nothing to E_INVALIDARG, and creating a second 2001 goes from E_FAIL to
  // E_SDB_DUPLICATEOBJECTNAME.
  year.Reset();
  EXPECT_EQ(top->get_SurveyFolderByID(2, found.Out()), E_INVALIDARG);
  EXPECT_EQ(north->CreateSurveyFolder(String(u"2001").get(), found.Out()), E_SDB_DUPLICATEOBJECTNAME);

  // A null parent takes the survey out of its folder and puts it at the top of the dataset.
  EXPECT_EQ(roads->putref_ParentFolder(nullptr), S_OK);
  EXPECT_EQ(ParentOf(roads.get()), -1);
  // A survey doesn't collide with itself, so changing just the case of its name is allowed. Rails
  // is refused the same name afterwards because another survey has it.
  EXPECT_EQ(roads->Rename(String(u"ROADS").get()), S_OK);
  Ref<ISurvey> rails = NewSurvey(dataset.get(), u"Rails");
  EXPECT_EQ(rails->Rename(String(u"roads").get()), E_SDB_DUPLICATEOBJECTNAME);
}

// Two objects for survey 1 exist at once here. The older one is released last, and its end must
// not remove the entry under which the dataset now knows the newer one.
TEST(Surveys, EndWithoutForgettingTheirSuccessors) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurveyContainer> surveys = dataset.As<ISurveyContainer>();
  Ref<ISurvey> first = NewSurvey(dataset.get(), u"Roads"), second, third;
  EXPECT_EQ(dataset.As<ISurveyLookup>()->ForgetSurvey(1), S_OK);
  EXPECT_EQ(surveys->get_SurveyByID(1, second.Out()), S_OK);
  // Comparing addresses is meaningful because the first object is still held; once it was freed, a
  // new one could get the same address.
  EXPECT_NE(second.get(), first.get());
  // If the end of this object cleared the entry for ID 1 without checking whose it is, the next
  // lookup would build a third object instead of returning the second.
  first.Reset();
  EXPECT_EQ(surveys->get_SurveyByID(1, third.Out()), S_OK);
  EXPECT_EQ(third.get(), second.get());
}

// A survey marked as deleted still has a row that names its folder. Deleting a folder above it
// therefore has to leave the rows of the folders on the path to it.
TEST(Surveys, HiddenOnesKeepTheirFolders) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurveyFolder> north = NewFolder(dataset.get(), u"North");
  const Ref<ISurvey> roads = NewSurvey(NewFolder(north.get(), u"2001").get(), u"Roads");
  // This folder holds nothing, so it is the one whose row really goes when North is deleted.
  NewFolder(north.get(), u"Empty");
  // As when other surveys use its points.
  EXPECT_EQ(roads.As<ISurveyInternal>()->WriteValue(voskSurveySFIsDeleted, Variant(1)), S_OK);
  EXPECT_EQ(north->Delete(), S_OK);
  int32_t id = 0;
  // The object counts as deleted although the row of its folder is still in the table, as the next
  // check shows.
  EXPECT_EQ(north->get_ID(&id), E_SDB_OBJECTDELETED);
  EXPECT_EQ(Rows(workspace, u"SDB_1_SurveyFolders"), "1,-1,North,NULL;2,1,2001,NULL");

  // The reason is its own, not one that nobody has read.
  Ref<ISurveyFolder> folder;
  Ref<ISurvey> survey;
  // LastError isn't called after this refusal, so its text is still waiting when the next call
  // fails. The text compared below would be about the backslash if the deleted folder didn't set
  // its own.
  EXPECT_EQ(dataset->CreateSurveyFolder(String(u"20\\01").get(), folder.Out()), E_SDB_INVALIDOBJECTNAME);
  EXPECT_EQ(north->CreateSurvey(String(u"Rails").get(), nullptr, nullptr, survey.Out()), E_SDB_OBJECTDELETED);
  EXPECT_EQ(LastError(), u"Somebody has deleted this folder.");
}

TEST(Surveys, AreFoundByConditionsAndKeptByACache) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurveyFolder> north = NewFolder(dataset.get(), u"North");
  Ref<ISurvey> roads = NewSurvey(north.get(), u"Roads"), found;
  // A second survey that doesn't match, so that a count of 1 shows that the condition was applied.
  NewSurvey(dataset.get(), u"Rails");
  // The conditions are SQL on the columns of the tables, and the name column is called differently
  // in the two.
  const String isRoads(u"SDB_Name = 'Roads'"), isNorth(u"Name = 'North'");
  int32_t surveys = 0, folders = 0;
  EXPECT_EQ(dataset->SurveyCount(isRoads.get(), &surveys), S_OK);
  EXPECT_EQ(dataset->SurveyFolderCount(isNorth.get(), &folders), S_OK);
  EXPECT_EQ(surveys, 1);
  EXPECT_EQ(folders, 1);
  Ref<IEnumSurvey> matching;
  Ref<IEnumSurveyFolder> matchingFolders;
  Ref<ISurveyFolder> foundFolder;
  ASSERT_EQ(dataset->SearchSurveys(isRoads.get(), matching.Out()), S_OK);
  EXPECT_EQ(matching->Next(found.Out()), S_OK);
  EXPECT_EQ(found.get(), roads.get());
  // The end of the list also leaves the variable empty. A reference remaining in it would keep
  // Roads open until the test ends, and the last check would fail.
  EXPECT_EQ(matching->Next(found.Out()), S_FALSE);
  ASSERT_EQ(dataset->SearchSurveyFolders(isNorth.get(), matchingFolders.Out()), S_OK);
  EXPECT_EQ(matchingFolders->Next(foundFolder.Out()), S_OK);
  EXPECT_EQ(foundFolder.get(), north.get());

  // What is open when the cache is made stays open with it.
  const auto isOpen = [&] {
    // Recognises the object by its browse name: a survey opened afresh from its row wouldn't have
    // the text that was set on the earlier object. Its address would prove nothing once that
    // object was released.
    const auto lookup = dataset.As<ISurveyLookup>();
    Ref<ISurvey> survey;
    EXPECT_EQ(lookup->LookupSurvey(-2, 1, survey.Out()), S_OK);
    String browseName;  // is in memory only
    EXPECT_EQ(survey->GetBrowseName(browseName.Out()), S_OK);
    return browseName == u"open";
  };
  EXPECT_EQ(roads->SetBrowseName(String(u"open").get()), S_OK);
  Ref<IDatasetCache> cache;
  ASSERT_EQ(dataset->get_DatasetCache(cache.Out()), S_OK);
  // The enumerator and the test's own reference go first, so that what still keeps the survey open
  // is the cache.
  matching.Reset();
  roads.Reset();
  EXPECT_TRUE(isOpen());
  // The cache object itself lives on, so it is this call and not its destruction that lets the
  // survey close.
  EXPECT_EQ(cache->ReleaseCachedDatasets(), S_OK);
  EXPECT_FALSE(isOpen());
}

TEST(Surveys, KeepValuesAndExtent) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  // The dataset is created with one extra field for its surveys. Its index in put_Value and
  // get_Value is 0, which makes 1 the first index out of range.
  const Ref<IHostFields> fields = FieldsOf({NewField(u"NamePrefix", hostFieldString, true, 20)});
  const Ref<ISurveyDataset> dataset = NewDataset(workspace, u"Demo", fields);
  Ref<ISurvey> survey = NewSurvey(dataset.get(), u"Roads");
  Variant value;
  EXPECT_EQ(survey->put_Value(0, Variant(u"R-")), S_OK);
  EXPECT_EQ(survey->put_Value(1, Variant(u"R-")), E_INVALIDARG);
  EXPECT_EQ(survey->get_Value(0, value.Out()), S_OK);
  EXPECT_EQ(value.Text(), u"R-");

  EXPECT_EQ(survey->put_Extent(NewExtent(1001)), E_SDB_INVALIDEXTENT);
  EXPECT_EQ(survey->put_Extent(NewExtent(500)), S_OK);
  // Closes the survey so that the extent is read back from the database. Its successor is fetched
  // by position, which counts from 0, while the IDs in these tests begin at 1.
  survey.Reset();
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_Survey(0, survey.Out()), S_OK);
  Ref<IHostEnvelope> extent;
  double width = 0;
  ASSERT_EQ(survey->get_Extent(extent.Out()), S_OK);
  EXPECT_EQ(extent->get_Width(&width), S_OK);
  EXPECT_EQ(width, 500);
  // Null takes the extent away. Asking for it afterwards still gives an envelope, but an empty
  // one, so callers needn't expect null.
  EXPECT_EQ(survey->put_Extent(nullptr), S_OK);
  ASSERT_EQ(survey->get_Extent(extent.Out()), S_OK);  // no coordinates either
  VARIANT_BOOL empty = VARIANT_FALSE;
  EXPECT_EQ(extent->get_IsEmpty(&empty), S_OK);
  EXPECT_TRUE(empty);
}

// The dataset is created without a coordinate system. A survey that brings one must be refused, as
// there would be nothing to convert its extent to.
TEST(Surveys, HaveACoordinateSystemOnlyIfTheirDatasetHasOne) {
  const Ref<ISurveyDataset> dataset = NewDataset(NewWorkspace());
  Ref<IHostSpatialReference> degrees;
  Ref<ISurvey> survey;
  EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateGeographicCoordinateSystem(4326, degrees.Out()),
            S_OK);
  EXPECT_EQ(dataset->CreateSurvey(String(u"Roads").get(), degrees, nullptr, survey.Out()),
            E_SDB_INVALIDSPATIALREF);
  EXPECT_TRUE(LastError().starts_with(u"Only one of the two"));
}

TEST(Surveys, AreWhereTheirExtentWasInAnotherCoordinateSystem) {
  // Makes a projected coordinate system and sets the range of coordinates it can hold: x from 0 to
  // 1e6 and y from 0 to 1e7. The two codes used are neighbouring UTM zones, 32 and 33 north on WGS
  // 84.
  const auto zone = [](int32_t code) {
    Ref<IHostSpatialReference> reference;
    EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                  ->CreateProjectedCoordinateSystem(code, reference.Out()),
              S_OK);
    reference->SetDomain(0, 1e6, 0, 1e7);
    return reference;
  };
  const Ref<IHostSpatialReference> own = zone(32632), other = zone(32633);
  // A square around x whose sides are twice the size, labelled with the other system. For example,
  // place(110000) reaches from 109900 to 110100.
  const auto place = [&](double x, double size = 100) {
    const Ref<IHostEnvelope> extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    extent->PutCoords(x - size, 5300000 - size, x + size, 5300000 + size);
    extent->put_SpatialReference(other);
    return extent;
  };
  const auto middle = [&](auto* object) {  // in the other system
    // Reads the extent as coordinates in the dataset's system and converts them back. Setting the
    // reference merely labels the numbers; Project is what changes them, so the label has to come
    // first.
    Ref<IHostEnvelope> extent;
    double xMin = 0, yMin = 0, xMax = 0, yMax = 0;
    EXPECT_EQ(com::Query<IHostSpatialDataset>(object)->get_Extent(extent.Out()), S_OK);
    EXPECT_EQ(extent->put_SpatialReference(own), S_OK);
    EXPECT_EQ(extent->Project(other), S_OK);
    EXPECT_EQ(extent->QueryCoords(&xMin, &yMin, &xMax, &yMax), S_OK);
    return (xMin + xMax) / 2;
  };
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<ISurveyDataset> dataset;
  Ref<ISurvey> first, second;
  // The dataset gets one system and an extent in the other, reaching from 50000 to 150000 there.
  // The surveys placed at 110000 and 120000 lie well inside it.
  ASSERT_EQ(ExtensionOf(workspace)->CreateSurveyDataset(String(u"Demo").get(), own, place(100000, 50000),
                                                        nullptr, nullptr, dataset.Out()),
            S_OK);
  // The first survey gets its extent at creation and the second one later through put_Extent. Both
  // ways have to convert it.
  ASSERT_EQ(dataset->CreateSurvey(String(u"A").get(), nullptr, place(110000), first.Out()), S_OK);
  ASSERT_EQ(dataset->CreateSurvey(String(u"B").get(), nullptr, nullptr, second.Out()), S_OK);
  EXPECT_EQ(second->put_Extent(place(1e8)), E_SDB_INVALIDEXTENT) << "nowhere on earth";
  ASSERT_EQ(second->put_Extent(place(120000)), S_OK);

  // The empty one of a survey with a system of its own is in that, too: people type into it.
  Ref<ISurvey> third;
  Ref<IHostEnvelope> typed;
  double x = 0;
  ASSERT_EQ(dataset->CreateSurvey(String(u"C").get(), other, nullptr, third.Out()), S_OK);
  ASSERT_EQ(third->get_Extent(typed.Out()), S_OK);
  // PutCoords sets numbers without a system, so they count in whichever the envelope already has.
  // If that were the dataset's, 130000 would be a place in the wrong zone.
  EXPECT_EQ(typed->PutCoords(130000, 5300000, 130100, 5300100), S_OK);
  EXPECT_EQ(third->put_Extent(typed), S_OK);
  ASSERT_EQ(third->get_Extent(typed.Out()), S_OK);
  EXPECT_EQ(typed->get_XMin(&x), S_OK);
  EXPECT_EQ(x, 130000);
  // Everything is released before the dataset is opened again, so that the positions checked below
  // come from the tables and not from objects in memory.
  third.Reset();
  first.Reset();
  second.Reset();
  dataset.Reset();

  dataset = OpenDataset(workspace);
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_Survey(0, first.Out()), S_OK);
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_Survey(1, second.Out()), S_OK);
  // Projecting a square gives a new upright box around it, whose middle shifts slightly, and more
  // for a large one. Hence 1000 is allowed for the dataset, which is 100000 wide, and 20 for
  // surveys that are 200 wide.
  EXPECT_NEAR(middle(dataset.get()), 100000, 1000);
  EXPECT_NEAR(middle(first.get()), 110000, 20);
  EXPECT_NEAR(middle(second.get()), 120000, 20);
}

TEST(Surveys, AndFoldersHaveNamesThatCanBeSeenAndKept) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurvey> roads = NewSurvey(dataset.get(), u"Roads");
  const Ref<ISurveyFolder> north = NewFolder(dataset.get(), u"North");
  const std::pair<std::u16string, std::u16string_view> cases[] = {
      {u"", u"Invalid Survey Project Name. The name must not be empty."},
      {u"   ", u"Invalid Survey Project Name. The name must not be empty."},
      {std::u16string(300, u'x'), u"The name is too long."}};
  // The rules and their wording are the same for creating and renaming, in the dataset and in a
  // folder. The reason is read after each call, so that one left by an earlier call can't pass for
  // it. Folders, too, get the text that speaks of a survey project.
  for (const auto& [text, reason] : cases) {
    const String name(text);
    Ref<ISurvey> survey;
    Ref<ISurveyFolder> folder;
    EXPECT_EQ(dataset->CreateSurvey(name.get(), nullptr, nullptr, survey.Out()), E_SDB_INVALIDOBJECTNAME);
    EXPECT_EQ(LastError(), reason);
    EXPECT_EQ(north->CreateSurvey(name.get(), nullptr, nullptr, survey.Out()), E_SDB_INVALIDOBJECTNAME);
    EXPECT_EQ(LastError(), reason);
    EXPECT_EQ(roads->Rename(name.get()), E_SDB_INVALIDOBJECTNAME);
    EXPECT_EQ(LastError(), reason);
    EXPECT_EQ(dataset->CreateSurveyFolder(name.get(), folder.Out()), E_SDB_INVALIDOBJECTNAME);
    EXPECT_EQ(LastError(), reason);
    EXPECT_EQ(north->Rename(name.get()), E_SDB_INVALIDOBJECTNAME);
    EXPECT_EQ(LastError(), reason);
  }
}

// ---- extensions

template <int number>
class Settings final : public com::Object<Settings<number>, ISurveyExtension, IPersistStream> {
 public:
  // The number becomes the third part of the class ID, so Settings<1> is
  // {33333333-0000-0001-0000-000000000000}. This is what tells the classes apart, as they share
  // one name.
  static constexpr CLSID kClsid{0x33333333, 0, number, {}};
  // Stays 0 until Load or a test sets it, so a 0 read back means that nothing was loaded.
  int32_t value = 0;

  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Settings", Name); }
  HRESULT Init(ISurveyHelper* Helper) override {
    // The survey is there already, and the dataset knows it.
    Ref<ISurvey> survey, same;
    Ref<ISurveyDataset> dataset;
    int32_t id = 0;
    EXPECT_EQ(Helper->get_Survey(survey.Out()), S_OK);
    EXPECT_EQ(survey->get_ID(&id), S_OK);
    EXPECT_EQ(survey->get_SurveyDataset(dataset.Out()), S_OK);
    // This runs while the survey is still being created or opened. The lookup has to find that
    // very object and must not build a second one for the same row.
    EXPECT_EQ(dataset.template As<ISurveyContainer>()->get_SurveyByID(id, same.Out()), S_OK);
    EXPECT_EQ(survey.get(), same.get());
    return S_OK;
  }
  HRESULT Shutdown() override { return S_OK; }
  HRESULT GetClassID(CLSID* clsid) override { return com::Answer(kClsid, clsid); }
  // In IPersistStream, S_OK means changed and S_FALSE unchanged. Tests write to the value
  // directly, so the object reports a change each time rather than tracking it.
  HRESULT IsDirty() override { return S_OK; }
  // Load and Save exchange four bare bytes, with no length or version. They must stay in step with
  // each other, with GetSizeMax and with the streams that the tests build by hand.
  HRESULT Load(IStream* stream) override { return com::ReadValue(stream, &value); }
  HRESULT Save(IStream* stream, bool) override { return com::WriteValue(stream, value); }
  HRESULT GetSizeMax(uint64_t* size) override { return com::Answer(4, size); }
};

// Has no name and nothing to store.
class Advice final : public com::Object<Advice, ISurveyExtension> {
 public:
  static constexpr CLSID kClsid{0x33333333, 0, 3, {}};
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"", Name); }
  HRESULT Init(ISurveyHelper*) override { return S_OK; }
  HRESULT Shutdown() override { return S_OK; }
};

// Offered to the COM layer at the start of the extension tests, because datasets and surveys know
// an extension by its class ID alone and need a way to create it.
const com::Library kPackage = {
    .libid = "{33333333-0000-0000-0000-000000000000}"_guid,
    .name = u"Test package",
    .classes = {com::Class<Settings<1>>(Settings<1>::kClsid, u"Test.Settings.1"),
                com::Class<Settings<2>>(Settings<2>::kClsid, u"Test.MoreSettings.1"),
                com::Class<Advice>(Advice::kClsid, u"Test.Advice.1")},
};

// Register the class with the dataset before calling this, as the tests use the result without
// checking it. The pointer is borrowed: ask again after the survey was closed and reopened. The
// cast is right because the class ID searched for belongs to exactly this class.
template <int number>
Settings<number>* SettingsOf(ISurvey* survey) {
  Ref<IHostIdentifier> clsid;
  Ref<ISurveyExtension> extension;
  EXPECT_EQ(common::CreateUID(Settings<number>::kClsid, &clsid), S_OK);
  EXPECT_EQ(com::Query<ISurveyExtensionManager>(survey)->FindExtension(clsid, extension.Out()), S_OK);
  return static_cast<Settings<number>*>(extension.get());  // the survey holds it
}

// Returns the result instead of checking it, so that each test states what it expects.
HRESULT Register(ISurveyDataset* dataset, const CLSID& extension) {
  Ref<IHostIdentifier> clsid;
  EXPECT_EQ(common::CreateUID(extension, &clsid), S_OK);
  return com::Query<ISurveyContainer>(dataset)->RegisterSurveyExtension(clsid);
}

template <int number>
HRESULT Register(ISurveyDataset* dataset) {
  return Register(dataset, Settings<number>::kClsid);
}

TEST(SurveyExtensions, SessionsBeginWithWhatAnotherProgramHasStored) {
  com::OfferClasses(kPackage);
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurvey> survey = NewSurvey(dataset.get(), u"Roads");
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  const auto store = [&](int32_t value) {
    SettingsOf<1>(survey)->value = value;
    EXPECT_EQ(survey->Store(), S_OK);
  };
  EXPECT_EQ(Register<1>(dataset), S_OK);
  store(2);
  Variant others;
  // Keeps the stored form of the value 2. Writing it back later imitates another program, since it
  // changes the row without touching the extension in memory.
  EXPECT_EQ(survey.As<ISurveyInternal>()->ReadValue(voskSurveySFExtensionData, others.Out()), S_OK);
  store(1);
  const auto otherProgramStores = [&] {
    EXPECT_EQ(survey.As<ISurveyInternal>()->WriteValue(voskSurveySFExtensionData, others), S_OK);
  };
  otherProgramStores();
  // At this point memory has 1 and the row has 2. Starting the session has to load the row, or
  // edits would begin with outdated settings.
  EXPECT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(SettingsOf<1>(survey)->value, 2);
  EXPECT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);

  // The same situation without a session: memory has 1 and the row has 2. Storing 3 must succeed
  // and must not bring the 2 back into memory.
  store(1);
  otherProgramStores();
  store(3);
  EXPECT_EQ(SettingsOf<1>(survey)->value, 3) << "the latest counts";
}

TEST(SurveyExtensions, HaveTheSettingsOfWhoGaveTheLockBackDuringASession) {
  com::OfferClasses(kPackage);
  const Ref<IHostWorkspace> workspace = NewServerWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurvey> survey = NewSurvey(dataset.get(), u"Roads");
  const auto row = survey.As<ISurveyInternal>();
  const auto lock = survey.As<ISurveyLock>();
  Variant before, others;
  EXPECT_EQ(Register<1>(dataset), S_OK);
  // Stores 2 and then 1, keeping the stored form of both. The order matters: memory has to end
  // with 1, so that finding 2 later proves that the row was read again.
  for (const auto& [value, stored] : {std::pair{2, &others}, {1, &before}}) {
    SettingsOf<1>(survey)->value = value;
    EXPECT_EQ(survey->Store(), S_OK);
    EXPECT_EQ(row->ReadValue(voskSurveySFExtensionData, stored->Out()), S_OK);
  }
  EXPECT_EQ(workspace.As<IHostWorkspaceEdit>()->StartEditing(VARIANT_TRUE), S_OK);
  // The other program's value arrives after the session has begun, so the reading at its start
  // can't have seen it. Taking the lock has to fetch it.
  EXPECT_EQ(row->WriteValue(voskSurveySFExtensionData, others), S_OK);
  EXPECT_EQ(lock->Lock(), S_OK);
  EXPECT_EQ(lock->StartEditingLock(), S_OK);
  EXPECT_EQ(SettingsOf<1>(survey)->value, 2);
  EXPECT_EQ(lock->StopEditingLock(), S_OK);
  EXPECT_EQ(workspace.As<IHostWorkspaceEdit>()->StopEditing(VARIANT_TRUE), S_OK);
}

TEST(SurveyExtensions, KeepTheirSettings) {
  com::OfferClasses(kPackage);
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurveyContainer> surveys = dataset.As<ISurveyContainer>();
  Ref<ISurvey> survey = NewSurvey(dataset.get(), u"Roads");
  EXPECT_EQ(Register<1>(dataset), S_OK);
  // Registering again succeeds and adds nothing: the table still has a single row.
  EXPECT_EQ(Register<1>(dataset), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_SurveyExtensions"), "1,Settings,{33333333-0000-0001-0000-000000000000}");

  // Another package comes along while settings aren't stored yet.
  SettingsOf<1>(survey)->value = 7;
  // Registering must not reload the extensions of an open survey, since the 7 is in memory only
  // and would be lost.
  EXPECT_EQ(Register<2>(dataset), S_OK);
  EXPECT_EQ(Register(dataset, Advice::kClsid), S_OK);
  EXPECT_EQ(surveys->RegisterSurveyExtension(nullptr), E_INVALIDARG);
  EXPECT_EQ(SettingsOf<1>(survey)->value, 7);
  SettingsOf<2>(survey)->value = 8;
  EXPECT_EQ(survey->Store(), S_OK);
  survey.Reset();
  ASSERT_EQ(surveys->get_SurveyByID(1, survey.Out()), S_OK);
  EXPECT_EQ(SettingsOf<1>(survey)->value, 7);
  EXPECT_EQ(SettingsOf<2>(survey)->value, 8);

  // The data of packages that aren't installed here stays as it is.
  const Ref<ISurveyInternal> row = survey.As<ISurveyInternal>();
  // Writes the stored form by hand: a count, then for each extension its class ID as text and its
  // value. It then reopens the survey, so earlier pointers from SettingsOf are no longer to be
  // used.
  const auto store = [&](std::initializer_list<std::pair<CLSID, int32_t>> extensions) {
    const Ref<IStream> stream = com::NewMemoryStream();
    com::WriteValue(stream, static_cast<int32_t>(extensions.size()));
    for (const auto& [clsid, value] : extensions) {
      com::WriteText(stream, com::GuidText(clsid), com::TextForm::kCharacters);
      com::WriteValue(stream, value);
    }
    EXPECT_EQ(row->WriteValue(voskSurveySFExtensionData, Variant(stream.get())), S_OK);
    // Resetting this reference isn't enough to get a new object, because row still holds the first
    // one. The dataset has to forget it as well.
    survey.Reset();
    dataset.As<ISurveyLookup>()->ForgetSurvey(1);  // as another process opens it
    EXPECT_EQ(surveys->get_SurveyByID(1, survey.Out()), S_OK);
  };
  constexpr CLSID missing{0x44444444}, alsoMissing{0x55555555};
  // The entries carry no length. The one that is installed comes first and can be read; what
  // follows it can be kept as it is, without knowing where one entry ends and the next begins.
  store({{Settings<1>::kClsid, 1}, {missing, 5}, {alsoMissing, 6}});
  EXPECT_EQ(SettingsOf<1>(survey)->value, 1);
  SettingsOf<1>(survey)->value = 11;
  SettingsOf<2>(survey)->value = 12;
  EXPECT_EQ(survey->Store(), S_OK);
  Variant blob;
  EXPECT_EQ(row->ReadValue(voskSurveySFExtensionData, blob.Out()), S_OK);
  const Ref<IStream> stored = blob.Object<IStream>();
  // Installed extensions are written first, then the unknown data in its old order. Settings<2>
  // had no entry before and gains one, which makes four; Advice stores nothing and isn't counted.
  const std::pair<CLSID, int32_t> expected[] = {
      {Settings<1>::kClsid, 11}, {Settings<2>::kClsid, 12}, {missing, 5}, {alsoMissing, 6}};
  int32_t count = 0;
  EXPECT_EQ(com::ReadValue(stored, &count), S_OK);
  EXPECT_EQ(count, 4);
  for (const auto& [clsid, value] : expected) {
    String text;
    int32_t number = 0;
    EXPECT_EQ(com::ReadText(stored, &text, com::TextForm::kCharacters), S_OK);
    EXPECT_EQ(text, com::GuidText(clsid));
    EXPECT_EQ(com::ReadValue(stored, &number), S_OK);
    EXPECT_EQ(number, value);
  }

  // Nobody can tell where the data of the first ends, so the second has to wait for it.
  store({{missing, 5}, {Settings<1>::kClsid, 1}});
  // The value is still the initial 0, not the stored 1. Storing now would replace data that was
  // never read, so it is refused with a reason.
  EXPECT_EQ(SettingsOf<1>(survey)->value, 0);
  EXPECT_EQ(survey->Store(), E_SDB_CALLNOTALLOWED);
  EXPECT_FALSE(LastError().empty());
}

// Setting failAfter makes the database fail after that many of its instructions, and 0 turns this
// off. It is a static member, so each test sets it back to 0 before its checks.
struct BusyExtensions : BusyDatabase, ::testing::Test {
  BusyExtensions() {
    com::OfferClasses(kPackage);
    dataset = NewDataset(workspace = NewWorkspace());
    EXPECT_EQ(Register<1>(dataset), S_OK);
  }
  Ref<IHostWorkspace> workspace;
  Ref<ISurveyDataset> dataset;
};

// A moment in which the new survey couldn't be read doesn't cost what is put into it afterwards.
TEST_F(BusyExtensions, OfNewSurveysStoreWhatTheyAreGiven) {
  // The first pass has far more instructions than it needs and measures the use: if 900 were used,
  // all would become 900. Later passes fail 20, 40 and up to 120 instructions before that end,
  // where the new survey is read.
  int all = 1 << 30;                                   // instructions of the database
  for (int before = 0; before <= 120; before += 20) {  // first it is written, then read
    SCOPED_TRACE(before);
    Ref<ISurvey> survey;
    int32_t id = 0;
    BusyDatabase::failAfter = all - before;
    // The name contains the distance, so that a survey left over from an earlier pass can't make
    // this one a duplicate.
    const HRESULT result =
        dataset->CreateSurvey(String(u"Site" + os::Digits(before)).get(), nullptr, nullptr, survey.Out());
    const int left = std::exchange(BusyDatabase::failAfter, 0);
    if (before == 0) all -= left;
    // Creation may fail as a whole. What must not happen is that it succeeds and the survey then
    // loses its settings.
    if (FAILED(result)) continue;
    SettingsOf<1>(survey)->value = 7;
    EXPECT_EQ(survey->Store(), S_OK);
    EXPECT_EQ(survey->get_ID(&id), S_OK);
    survey.Reset();
    dataset.As<ISurveyLookup>()->ForgetSurvey(id);  // as another process opens it
    ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByID(id, survey.Out()), S_OK);
    EXPECT_EQ(SettingsOf<1>(survey)->value, 7);
  }
}

// Measurements would be reduced without the corrections of their project.
TEST_F(BusyExtensions, AreReadBeforeTheirSurveyOpens) {
  Ref<ISurvey> survey = NewSurvey(dataset.get(), u"Roads");
  SettingsOf<1>(survey)->value = 7;
  ASSERT_EQ(survey->Store(), S_OK);
  bool all = false;
  // Fails after 1, 6, 11 and more instructions, until an opening finishes with some left over.
  // This covers the whole opening without knowing its length.
  for (int at = 1; !all; at += 5) {
    SCOPED_TRACE(at);
    // Each pass needs a survey that isn't open yet; otherwise the lookup could return the object
    // in memory and read nothing.
    survey.Reset();
    dataset.As<ISurveyLookup>()->ForgetSurvey(1);
    BusyDatabase::failAfter = at;
    const HRESULT result = dataset.As<ISurveyContainer>()->get_SurveyByID(1, survey.Out());
    all = std::exchange(BusyDatabase::failAfter, 0) > 0;
    // An opening either succeeds with an object or fails without one.
    EXPECT_EQ(SUCCEEDED(result), static_cast<bool>(survey));
    if (survey) {
      // An interrupted reading of the settings has to make the opening fail. A survey that opened
      // with the initial 0 would look valid and be wrong.
      EXPECT_EQ(SettingsOf<1>(survey)->value, 7);
    }
  }
}

TEST(SurveyCreation, TellsWhatIsInTheWay) {
  // Nothing keeps the workspace or the dataset, so both are released at the end of this statement.
  // What remains is the file, which is then opened read-only.
  NewDataset(NewWorkspace());
  const Ref<ISurveyDataset> dataset = OpenDataset(OpenReadOnly());
  Ref<ISurvey> survey;
  EXPECT_EQ(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, survey.Out()), E_ACCESSDENIED);
  EXPECT_EQ(LastError(), u"The workspace '" + FilePath().str() + u"' is read-only.");
}

}  // namespace
