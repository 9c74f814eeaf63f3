// Names: kept in a stream, opened later.
#include "com/persist.h"
#include "fieldstore/testing/survey_workspace.h"
#include "geodb/testing/busy_database.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// What a document does with a name.
template <class I>
Ref<I> SavedAndLoaded(I* name) {
  // The name goes through a stream in memory by way of its IPersistStream and comes back as a new
  // object, so what the caller gets holds only what was written. On a failure the result may be
  // null, which is why callers assert it or fail on its first use.
  const Ref<IStream> stream = com::NewMemoryStream();
  Ref<I> loaded;
  uint64_t most = 0, size = 0;
  // The promised maximum is asked for before writing, so that it can be held against the size the
  // stream really has afterwards.
  EXPECT_EQ(com::Query<IPersistStream>(name)->GetSizeMax(&most), S_OK);
  EXPECT_EQ(com::WriteObject(stream, name), S_OK);
  stream->GetSize(&size);
  // WriteObject puts the class ID in front of the name's own data, and GetSizeMax counts just that
  // data. The sum is an upper limit, not the exact size.
  EXPECT_LE(size, most + sizeof(CLSID));
  // Writing leaves the position at the end, and ReadObject would find nothing there.
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  EXPECT_EQ(com::ReadObject(stream, &loaded), S_OK);
  return loaded;
}

// As a later release of the database might store it.
HRESULT LoadNewer(IHostName* name) {
  const Ref<IPersistStream> persist = com::Query<IPersistStream>(name);
  const Ref<IStream> newer = com::NewMemoryStream();
  // This saves without the class ID, since Load is called on an object that exists already.
  EXPECT_EQ(persist->Save(newer, false), S_OK);
  newer->Seek(0, STREAM_SEEK_SET, nullptr);
  // Only the first two bytes are replaced and the rest stays as Save wrote it, so a refusal by
  // Load must come from this number and not from a stream that is too short.
  com::WriteValue(newer, int16_t{3});
  newer->Seek(0, STREAM_SEEK_SET, nullptr);
  return persist->Load(newer);
}

TEST(Names, DatasetIsOpenedByItsStoredName) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<IHostEnumDatasetName> names;
  Ref<IHostDatasetName> listed;
  ASSERT_EQ(ExtensionOf(workspace)->get_SurveyDatasetNames(names.Out()), S_OK);
  ASSERT_EQ(names->Next(listed.Out()), S_OK);
  Ref<IHostName> name;
  ASSERT_EQ(dataset->GetFullName(name.Out()), S_OK);
  // A name comes either from the workspace's list or from the dataset itself, and both kinds have
  // to survive a stream and lead to the same dataset.
  for (const Ref<IHostName>& way : {listed.As<IHostName>(), name}) {
    const Ref<IHostName> loaded = SavedAndLoaded(way.get());
    ASSERT_TRUE(loaded);
    // A name just loaded equals its stored form, so it has nothing to save.
    EXPECT_EQ(loaded.As<IPersistStream>()->IsDirty(), S_FALSE);
    Ref<IUnknown> opened;
    EXPECT_EQ(loaded->Open(opened.Out()), S_OK);
    // Opening hands out the object that is already alive, not a second one for the same dataset.
    EXPECT_TRUE(com::SameObject(opened, dataset));
    EXPECT_EQ(LoadNewer(loaded), E_FAIL);
  }

  // The name is changed in place, after the loop has used it. It can still be made and held for a
  // dataset that isn't there, and only Open notices.
  name->put_NameString(String(u"Gone").get());
  Ref<IUnknown> none;
  EXPECT_EQ(name->Open(none.Out()), E_SDB_DSNOTEXISTING);
  EXPECT_EQ(LastError(), u"The Survey Dataset does not exist.");
}

std::u16string Texts(IHostEnumDatasetName* names) {
  std::u16string texts;
  // The loop stops at a null list, at an end or a failure, and at a null name. A missing list and
  // an empty one therefore both give an empty text. Each name is followed by a blank, the last one
  // too, as in "Roads Gone ".
  for (Ref<IHostDatasetName> name; names && names->Next(name.Out()) == S_OK && name;) {
    String text;
    name->get_Name(text.Out());
    texts += text.str() + u' ';
  }
  return texts;
}

// What can't be read now isn't missing.
TEST(Names, AreAllListedOrNone) {
  const BusyDatabase patience;
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurvey> roads;
  Ref<ISurveyFolder> north;
  Ref<IHostName> name;
  NewClass(dataset, u"Points", voskSurveySOSurveyPoint);
  ASSERT_EQ(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, roads.Out()), S_OK);
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  ASSERT_EQ(dataset->GetFullName(name.Out()), S_OK);
  const auto edit = workspace.As<IHostWorkspaceEditOperation>();
  // The start value is far more than one listing uses up, so the first round runs through and
  // serves to measure what is needed.
  int needed = 1000000;
  // The step is about a fiftieth of what is needed and at least 1. With 400 needed it is 9, so the
  // rounds after the first try 391, 382 and so on down to 4.
  for (int at = needed; at > 0; at -= needed / 50 + 1) {
    Ref<IHostEnumDatasetName> names;
    ASSERT_EQ(edit->StartTransaction(), S_OK);
    ASSERT_EQ(edit->AbortTransaction(), S_OK);  // it reads again now
    BusyDatabase::failAfter = at;
    const HRESULT result = name.As<IHostDatasetName>()->get_SubsetNames(names.Out());
    // What is left in failAfter tells how much was used: with 999600 left, needed and at both
    // become 400. Only the first round gets here, as at is smaller than needed from then on.
    if (at == needed) at = needed -= BusyDatabase::failAfter;
    // The limit is lifted before the list is read, so that it acts on get_SubsetNames alone and
    // not on Texts or on the next round's transaction.
    BusyDatabase::failAfter = 0;
    // Either answer will do, a failure or the full list. What must not happen is success with some
    // of the names left out.
    EXPECT_TRUE(FAILED(result) || Texts(names) == u"Points Roads North ") << at << " of " << needed;
  }
}

TEST(Names, TreeOfADatasetIsListedAndOpenedWithoutIt) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const Ref<ISurveyClass> points = NewClass(dataset, u"Points", voskSurveySOSurveyPoint),
                          distances = NewClass(dataset, u"Distances", voskSurveySOSimpleMeasurement);
  Ref<ISurvey> roads, gone, inFolder;
  Ref<ISurveyFolder> north, year;
  ASSERT_EQ(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, roads.Out()), S_OK);
  ASSERT_EQ(dataset->CreateSurvey(String(u"Gone").get(), nullptr, nullptr, gone.Out()), S_OK);
  ASSERT_EQ(dataset->CreateSurveyFolder(String(u"North").get(), north.Out()), S_OK);
  ASSERT_EQ(north->CreateSurveyFolder(String(u"2001").get(), year.Out()), S_OK);
  ASSERT_EQ(year->CreateSurvey(String(u"Pipes").get(), nullptr, nullptr, inFolder.Out()), S_OK);
  const Ref<IHostTable> surveys = TableOf(workspace, u"SDB_1_Surveys");
  // Roads was created first and Gone second, so row 2 is the one of Gone.
  const Ref<IHostRow> row = RowOf(surveys, 2);
  // The mark is written into the table itself, past the survey object, and the lists below have to
  // heed it all the same.
  row->put_Value(voskSurveySFIsDeleted, Variant(int32_t{2}));
  ASSERT_EQ(row->Store(), S_OK);

  Ref<IHostName> datasetName, pipesName;
  ASSERT_EQ(dataset->GetFullName(datasetName.Out()), S_OK);
  ASSERT_EQ(inFolder->GetFullName(pipesName.Out()), S_OK);
  Ref<IHostEnumDatasetName> subsets, withDeleted, below;
  ASSERT_EQ(datasetName.As<IHostDatasetName>()->get_SubsetNames(subsets.Out()), S_OK);
  // Classes come first, then surveys, then folders. Gone is left out as deleted, 2001 and Pipes
  // because they lie deeper than the dataset's own level.
  EXPECT_EQ(Texts(subsets), u"Points Distances Roads North ");
  ASSERT_EQ(datasetName.As<ISurveyDatasetName>()->get_SurveyNames(VARIANT_TRUE, withDeleted.Out()), S_OK);
  EXPECT_EQ(Texts(withDeleted), u"Roads Gone ");

  // Texts has read the list to its end, and the loop below needs it from the start.
  subsets->Reset();
  Ref<IHostDatasetName> subset, yearName;
  Ref<IUnknown> opened;
  // The live objects stand in the same order as the names in the list, because each round takes
  // one of either and compares them.
  for (const Ref<IUnknown>& live :
       {Ref<IUnknown>(points), Ref<IUnknown>(distances), Ref<IUnknown>(roads), Ref<IUnknown>(north)}) {
    ASSERT_EQ(subsets->Next(subset.Out()), S_OK);
    const Ref<IHostName> stored = SavedAndLoaded(subset.As<IHostName>().get());
    EXPECT_EQ(stored->Open(opened.Out()), S_OK);
    EXPECT_TRUE(com::SameObject(opened, live));
    EXPECT_EQ(LoadNewer(stored), E_FAIL);
  }
  // After the loop subset still holds the last name, North, so this lists what is in that folder.
  ASSERT_EQ(subset->get_SubsetNames(below.Out()), S_OK);
  ASSERT_EQ(below->Next(yearName.Out()), S_OK);
  EXPECT_EQ(SavedAndLoaded(yearName.As<IHostName>().get())->Open(opened.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(opened, year));

  // What a folder lists can be kept as well, with the mark of a deleted survey.
  EXPECT_EQ(inFolder.As<ISurveyInternal>()->WriteValue(voskSurveySFIsDeleted, Variant(3)), S_OK);
  Ref<IHostDatasetName> listed;
  VARIANT_BOOL deleted = VARIANT_FALSE;
  // Pipes is the only survey in 2001 and is marked as deleted now, so it shows up only when
  // deleted ones are asked for.
  ASSERT_EQ(yearName.As<ISurveyFolderName>()->get_SurveyNames(VARIANT_FALSE, below.Out()), S_OK);
  EXPECT_EQ(Texts(below), u"");
  ASSERT_EQ(yearName.As<ISurveyFolderName>()->get_SurveyNames(VARIANT_TRUE, below.Out()), S_OK);
  ASSERT_EQ(below->Next(listed.Out()), S_OK);
  // The mark has to travel in the stream, since the name is asked for it without being opened.
  const Ref<ISurveyName> kept = SavedAndLoaded(listed.As<IHostName>().get()).As<ISurveyName>();
  EXPECT_EQ(kept->get_IsDeleted(&deleted), S_OK);
  EXPECT_TRUE(deleted);
  // The stored name was written while the survey was deleted. It must still open the survey once
  // that is back, although its own mark is out of date.
  EXPECT_EQ(dataset->UndeleteSurvey(String(u"Pipes").get()), S_OK);
  EXPECT_EQ(kept.As<IHostName>()->Open(opened.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(opened, inFolder));

  // Two that differ in case beyond A to Z, and one with a blank.
  for (const char16_t* folderName : {u"\u00C9t\u00E9", u"\u00E9t\u00E9", u"North "}) {
    Ref<ISurveyFolder> folder;
    Ref<ISurvey> survey;
    Ref<IHostName> name;
    ASSERT_EQ(dataset->CreateSurveyFolder(String(folderName).get(), folder.Out()), S_OK);
    // The survey carries the name of its folder, so a mix-up of two folders shows in the text. In
    // the folder "North " it is "In North ", and Texts adds a blank of its own, which makes two at
    // the end.
    ASSERT_EQ(folder->CreateSurvey(String(u"In " + std::u16string(folderName)).get(), nullptr, nullptr,
                                   survey.Out()),
              S_OK);
    ASSERT_EQ(folder->GetFullName(name.Out()), S_OK);
    ASSERT_EQ(name.As<ISurveyFolderName>()->get_SurveyNames(VARIANT_FALSE, below.Out()), S_OK);
    EXPECT_EQ(Texts(below), u"In " + std::u16string(folderName) + u' ');
    ASSERT_EQ(survey->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(name->Open(opened.Out()), S_OK);
    EXPECT_TRUE(com::SameObject(opened, survey));
  }

  String path;
  const Ref<IHostName> loaded = SavedAndLoaded(pipesName.get());
  EXPECT_EQ(loaded.As<ISurveyName>()->get_Path(path.Out()), S_OK);
  // The path names the folders from the top down, with a backslash before each, and leaves out the
  // survey itself.
  EXPECT_EQ(path, u"\\North\\2001");
  EXPECT_EQ(loaded->Open(opened.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(opened, inFolder));
}

}  // namespace
