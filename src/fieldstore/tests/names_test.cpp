// Names: kept in a stream, opened later.
#include "com/persist.h"
#include "fieldstore/tests/survey_workspace.h"

namespace {

using namespace survey_testing;

// What a document does with a name.
template <class I>
Ref<I> SavedAndLoaded(I* name) {
  const Ref<IStream> stream = com::NewMemoryStream();
  Ref<I> loaded;
  uint64_t most = 0, size = 0;
  EXPECT_EQ(com::Query<IPersistStream>(name)->GetSizeMax(&most), S_OK);
  EXPECT_EQ(com::WriteObject(stream, name), S_OK);
  stream->GetSize(&size);
  EXPECT_LE(size, most + sizeof(CLSID));
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  EXPECT_EQ(com::ReadObject(stream, &loaded), S_OK);
  return loaded;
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
  for (const Ref<IHostName>& way : {listed.As<IHostName>(), name}) {
    const Ref<IHostName> loaded = SavedAndLoaded(way.get());
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded.As<IPersistStream>()->IsDirty(), S_FALSE);
    Ref<IUnknown> opened;
    EXPECT_EQ(loaded->Open(opened.Out()), S_OK);
    EXPECT_TRUE(com::SameObject(opened, dataset));
  }

  const Ref<IStream> newer = com::NewMemoryStream();
  ASSERT_EQ(name.As<IPersistStream>()->Save(newer, false), S_OK);
  newer->Seek(0, STREAM_SEEK_SET, nullptr);
  com::WriteValue(newer, int16_t{2});
  newer->Seek(0, STREAM_SEEK_SET, nullptr);
  EXPECT_EQ(name.As<IPersistStream>()->Load(newer), E_FAIL);

  name->put_NameString(String(u"Gone").get());
  Ref<IUnknown> none;
  EXPECT_EQ(name->Open(none.Out()), E_SDB_DSNOTEXISTING);
  EXPECT_EQ(LastError(), u"The Survey Dataset does not exist.");
}

}  // namespace
