/*
 * Tests which survey of the map the network works in, and how a document keeps that choice. The
 * network picks a survey from the map's layers by itself, or is given one; its state is saved to a
 * memory stream, the document is emptied with New, layers are added again, and loading the stream
 * has to find the survey once more. Copies of the database in other folders provide workspaces and
 * surveys of equal names, between which only the folders or the edit session decide. Where the
 * saved survey can't be used, the network shows another one, but what it would save must stay the
 * same.
 */
#include <filesystem>
#include <functional>

#include "calcweb/testing/network_test.h"
#include "common/objects/survey_dataset_extension.h"
#include "fieldpages/testing/survey_database.h"
#include "fieldstore/internal.h"

namespace calcweb {
namespace {

// The workspace is a parameter so that the shared fixture below can run on one of a server.
struct NetworkSurveyTest : NetworkTest {
  explicit NetworkSurveyTest(const Ref<IHostWorkspace>& in = NewWorkspace()) : NetworkTest(in) {}
  // The getter succeeds even when there is no survey. The name then stays empty, which is what the
  // tests compare with.
  std::u16string Name() {
    Ref<ISurvey> found;
    String name;
    EXPECT_EQ(network->get_NetworkSurvey(found.Out()), S_OK);
    if (found) found->GetName(name.Out());
    return name.str();
  }
  Ref<IStream> Saved() {
    const Ref<IStream> stream = com::NewMemoryStream();
    EXPECT_EQ(stored->Save(stream, false), S_OK);
    // Saving leaves the position at the end, and Load reads from where the stream stands. A stream
    // that is loaded twice has to be rewound again before the second time.
    EXPECT_EQ(stream->Seek(0, STREAM_SEEK_SET, nullptr), S_OK);
    return stream;
  }
  std::vector<std::byte> Document() {
    std::vector<std::byte> content;
    EXPECT_EQ(com::ReadAll(Saved(), &content), S_OK);
    return content;
  }
  // A layer of the same data in another folder of the case.
  Ref<editor_testing::TestSurveyLayer> LayerOfCopy(const char16_t* in) {
    const os::Path folder = com::testing::CaseFolder() / in, file = folder / u"survey.gdb";
    std::filesystem::create_directories(folder.Native());
    // Recent changes may still be in the write-ahead log beside the database, so it is copied
    // along. The copy doesn't overwrite, so each folder name serves once in a test.
    for (const char* part : {"", "-wal"})
      std::filesystem::copy(os::Path(FilePath()).Native() + part, file.Native() + part);
    Ref<IHostWorkspace> copied;
    Ref<ISurveyDataset> there;
    EXPECT_EQ(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                  ->Open(String(file.text()).get(), nullptr, copied.Out()),
              S_OK);
    EXPECT_EQ(
        common::FindSurveyDatasetExtension(copied)->OpenSurveyDataset(String(u"Demo").get(), there.Out()),
        S_OK);
    return com::Make<editor_testing::TestSurveyLayer>(there.get());
  }
  Ref<IPersistStream> stored = network.As<IPersistStream>();
};

TEST_F(NetworkSurveyTest, FollowsTheMap) {
  EXPECT_EQ(Name(), u"Roads");
  const auto bridges = NewSurvey(u"Bridges");
  ASSERT_EQ(network->putref_NetworkSurvey(bridges), S_OK);
  EXPECT_EQ(application->document().map()->DeleteLayer(layer), S_OK);
  EXPECT_EQ(Name(), u"");
  EXPECT_EQ(application->document().map()->AddLayer(layer, 0), S_OK);
  // The layer is back, but the earlier choice of "Bridges" went with it: the network picks again,
  // as at the start.
  EXPECT_EQ(Name(), u"Roads");
}

TEST_F(NetworkSurveyTest, IsKeptInTheDocument) {
  NewSurvey(u"Bridges");
  const auto tunnels = NewSurvey(u"Tunnels");
  ASSERT_EQ(network->putref_NetworkSurvey(tunnels), S_OK);
  EXPECT_EQ(network->SetComputeDependent(voskSurveyComputationInfoIncomplete, VARIANT_TRUE), S_OK);
  // Not every state can be switched. This one is refused with an error instead of being ignored.
  EXPECT_EQ(network->SetComputeDependent(voskSurveyComputationInfoCorrect, VARIANT_FALSE), E_INVALIDARG);
  const Ref<IStream> document = Saved();
  ASSERT_EQ(application->document().New(), S_OK);
  EXPECT_EQ(Name(), u"");

  std::vector<std::byte> content;
  // Switched off again after the first stream was saved, so that its value at the end of the test
  // can only come from Load.
  EXPECT_EQ(network->SetComputeDependent(voskSurveyComputationInfoIncomplete, VARIANT_FALSE), S_OK);
  EXPECT_EQ(com::ReadAll(Saved(), &content), S_OK);
  // The state without a survey is fixed byte by byte: 2 bytes, then 0xFF up to 14, zeros up to 18,
  // then seven numbers of 4 bytes each, the lowest byte first, 46 in all. For example, 300 is
  // 0x2C, 0x01, 0, 0. A change of this layout would make documents unreadable that were saved
  // before.
  std::vector<int> expected = {1, 0};
  expected.resize(14, 0xFF);
  expected.resize(18, 0);
  for (const int number : {300, 300, 600, 600, 80, 80, 160}) {
    expected.insert(expected.end(), {number & 0xFF, number >> 8, 0, 0});
  }
  EXPECT_EQ(std::vector<int>(reinterpret_cast<uint8_t*>(content.data()),
                             reinterpret_cast<uint8_t*>(content.data()) + content.size()),
            expected);

  // The map offers its own choice first, so that "Tunnels" below can only come from the document.
  EXPECT_EQ(application->document().map()->AddLayer(layer, 0), S_OK);
  EXPECT_EQ(Name(), u"Roads");
  ASSERT_EQ(stored->Load(document), S_OK);
  EXPECT_EQ(Name(), u"Tunnels");
  VARIANT_BOOL computed = VARIANT_FALSE;
  EXPECT_EQ(network->ComputeDependent(voskSurveyComputationInfoIncomplete, &computed), S_OK);
  EXPECT_TRUE(computed);
}

TEST_F(NetworkSurveyTest, AsksToBeSavedWhenTheUserChangedIt) {
  const auto bridges = NewSurvey(u"Bridges");
  const auto computes = [&] {
    VARIANT_BOOL on = VARIANT_FALSE;
    EXPECT_EQ(network->ComputeDependent(voskSurveyComputationInfoIncomplete, &on), S_OK);
    return on != VARIANT_FALSE;
  };
  const std::function<HRESULT()> changes[] = {
      [&] { return network->putref_NetworkSurvey(bridges); },
      [&] { return network->put_DependentObjectsOnly(VARIANT_FALSE); },
      [&] { return network->SetComputeDependent(voskSurveyComputationInfoIncomplete, VARIANT_TRUE); }};
  EXPECT_EQ(network->putref_NetworkSurvey(survey), S_OK);
  // IsDirty answers S_OK for yes and S_FALSE for no. Setting the survey that is already in use is
  // no change.
  EXPECT_EQ(stored->IsDirty(), S_FALSE) << "it was found by itself";
  // Each change is made twice. The first makes the document dirty, saving with `true` clears that,
  // and the second sets what is already set, so it must not ask for saving again.
  for (const auto& change : changes) {
    EXPECT_EQ(change(), S_OK);
    EXPECT_EQ(stored->IsDirty(), S_OK);
    EXPECT_EQ(stored->Save(com::NewMemoryStream(), true), S_OK);
    EXPECT_EQ(change(), S_OK);
    EXPECT_EQ(stored->IsDirty(), S_FALSE);
  }
  EXPECT_TRUE(computes());
  ASSERT_EQ(application->document().New(), S_OK);
  EXPECT_FALSE(computes()) << "as at first";
}

TEST_F(NetworkSurveyTest, IsFoundWhenItsDatasetHasItsNameInOtherLetterCase) {
  ASSERT_EQ(network->putref_NetworkSurvey(NewSurvey(u"Bridges")), S_OK);
  const Ref<IStream> document = Saved();
  ASSERT_EQ(application->document().New(), S_OK);
  // The document was saved while the dataset was called "Demo", so only a comparison that ignores
  // case finds it.
  ASSERT_EQ(dataset.As<IHostDataset>()->Rename(String(u"DEMO").get()), S_OK);
  EXPECT_EQ(application->document().map()->AddLayer(layer, 0), S_OK);
  ASSERT_EQ(stored->Load(document), S_OK);
  EXPECT_EQ(Name(), u"Bridges");
}

// The other folder has a workspace of the same name, with the same surveys.
TEST_F(NetworkSurveyTest, IsFoundInACopyOfTheData) {
  const auto bridges = NewSurvey(u"Bridges");
  ASSERT_EQ(network->putref_NetworkSurvey(bridges), S_OK);
  const Ref<IStream> document = Saved();
  ASSERT_EQ(application->document().New(), S_OK);
  const auto ofCopy = LayerOfCopy(u"copy");
  const auto map = application->document().map();
  EXPECT_EQ(map->AddLayer(ofCopy, 0), S_OK);
  ASSERT_EQ(stored->Load(document), S_OK);
  EXPECT_EQ(Name(), u"Bridges");
  EXPECT_EQ(stored->Load(Saved()), S_OK);

  // Where the map shows the document's own data, too, these are meant.
  EXPECT_EQ(map->AddLayer(layer, 1), S_OK);
  // The copy lies on top, at 0, so the order of the layers alone would choose it.
  EXPECT_EQ(document->Seek(0, STREAM_SEEK_SET, nullptr), S_OK);
  ASSERT_EQ(stored->Load(document), S_OK);
  Ref<ISurvey> found;
  EXPECT_EQ(network->get_NetworkSurvey(found.Out()), S_OK);
  EXPECT_EQ(found, bridges);
}

// Several projects of a moved folder have workspaces of one name.
TEST_F(NetworkSurveyTest, IsFoundWhereTheFoldersHaveTheSameNames) {
  NewSurvey(u"Bridges");
  const auto north = LayerOfCopy(u"jobs/north"), movedNorth = LayerOfCopy(u"moved/jobs/north"),
             movedSouth = LayerOfCopy(u"moved/jobs/south"), movedWest = LayerOfCopy(u"moved/jobs/west");
  // Hides the fixture's member of the same name.
  Ref<ISurveyDataset> dataset;
  Ref<ISurvey> found;
  ASSERT_EQ(north->get_SurveyDataset(dataset.Out()), S_OK);
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Bridges").get(), found.Out()), S_OK);
  ASSERT_EQ(network->putref_NetworkSurvey(found), S_OK);
  const Ref<IStream> document = Saved();
  const std::vector<std::byte> before = Document();
  const auto open = [&](std::initializer_list<IHostLayer*> layers) {
    ASSERT_EQ(application->document().New(), S_OK);
    // Each layer goes to the top, so the last one in the list ends up first in the map.
    for (IHostLayer* each : layers) EXPECT_EQ(application->document().map()->AddLayer(each, 0), S_OK);
    EXPECT_EQ(document->Seek(0, STREAM_SEEK_SET, nullptr), S_OK);
    ASSERT_EQ(stored->Load(document), S_OK);
  };
  // The saved path ends in jobs/north, and of the three only moved/jobs/north ends so, too. It
  // stands in the middle, so that neither the first nor the last layer would do.
  open({movedSouth, movedNorth, movedWest});
  EXPECT_EQ(network->get_NetworkSurvey(found.Out()), S_OK);
  ASSERT_EQ(movedNorth->get_SurveyDataset(dataset.Out()), S_OK);
  Ref<ISurveyDataset> its;
  EXPECT_EQ(found->get_SurveyDataset(its.Out()), S_OK);
  EXPECT_EQ(Name(), u"Bridges");
  EXPECT_TRUE(com::SameObject(its, dataset));

  open({movedSouth, movedWest});  // nobody can tell
  EXPECT_EQ(Name(), u"Roads");
  EXPECT_EQ(Document(), before);
}

// A colleague's workspace has the same names, and lies above.
TEST_F(NetworkSurveyTest, IsOneOfTheEditedWorkspace) {
  ASSERT_EQ(application->document().New(), S_OK);
  ASSERT_EQ(application->document().map()->AddLayer(LayerOfCopy(u"colleague"), 0), S_OK);
  ASSERT_EQ(application->document().map()->AddLayer(layer, 1), S_OK);
  Ref<ISurvey> found;
  EXPECT_EQ(network->get_NetworkSurvey(found.Out()), S_OK);
  // Both surveys have the same name, so Name() couldn't tell them apart.
  EXPECT_FALSE(common::IsSameSurvey(found, survey));
  StartEditing();
  driver.Idle();
  EXPECT_EQ(network->get_NetworkSurvey(found.Out()), S_OK);
  EXPECT_TRUE(common::IsSameSurvey(found, survey));
}

struct SharedNetworkSurveyTest : NetworkSurveyTest {
  SharedNetworkSurveyTest() : NetworkSurveyTest(fieldpages::testing::NewServerWorkspace()) {}
};

TEST_F(SharedNetworkSurveyTest, IsKeptWhileSomebodyElseEditsIt) {
  ASSERT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
  const auto bridges = NewSurvey(u"Bridges");
  const auto lock = bridges.As<ISurveyLock>();
  ASSERT_EQ(lock->Lock(), S_OK);
  ASSERT_EQ(network->putref_NetworkSurvey(bridges), S_OK);
  const std::vector<std::byte> before = Document();
  ASSERT_EQ(lock->Unlock(), S_OK);
  // Written straight to the field, as if another user had locked the survey. It was chosen and
  // saved while the lock was still ours, so the bytes in `before` name "Bridges".
  ASSERT_EQ(bridges.As<ISurveyInternal>()->WriteValue(voskSurveySFLockedBy, Variant(u"bob")), S_OK);
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  StartEditing();
  driver.Idle();
  // The edit session can't work in a survey that bob holds, so the network takes the other one.
  // What would be saved stays as it was.
  EXPECT_EQ(Name(), u"Roads");
  EXPECT_EQ(Document(), before);
}

}  // namespace
}  // namespace calcweb
