/*
 * Drives the survey extension as its host would, through startup, saving to and loading from a
 * stream, and shutdown. Two stub members are registered in a component category and created by the
 * extension itself, so the tests watch them through shared state: the diary and one static number
 * per member. SetUp resets both, since they outlive a test. Members must be started before a
 * stream is loaded into them, and a change to the category takes effect with the next start.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <span>

#include "com/answer.h"
#include "com/module.h"
#include "com/object.h"
#include "com/stream.h"
#include "com/variant.h"
#include "common/categories.h"
#include "common/identifiers.h"
#include "idl/host_application.h"
#include "layerhost/categories.h"
#include "os/registry.h"

namespace layerhost {
namespace {

// Gives Startup an application to hold on to. Asking for the document yields null, and the other
// calls answer that they aren't implemented.
class Application final : public com::Object<Application, IHostApplication> {
 public:
  HRESULT get_Document(IHostDocument** Document) override { return com::Answer(nullptr, Document); }
  HRESULT get_hWnd(int32_t*) override { return E_NOTIMPL; }
  HRESULT FindExtension(IHostIdentifier*, IHostExtension**) override { return E_NOTIMPL; }
  HRESULT get_CurrentTool(IHostFrameworkFacet**) override { return E_NOTIMPL; }
  HRESULT put_CurrentTool(IHostFrameworkFacet*) override { return E_NOTIMPL; }
  HRESULT get_StatusBar(IHostStatusBar**) override { return E_NOTIMPL; }
};

// The first sorts before the second. SetUp registers them the other way round, yet the tests
// expect the start order a, b.
constexpr CLSID kFirst = "{11111111-0C0B-4B51-9A2B-7A2D7F1F6C11}"_guid;
constexpr CLSID kSecond = "{A1111111-0C0B-4B51-9A2B-7A2D7F1F6C11}"_guid;

std::u16string diary;  // what members were told, and whom they found then

// Keeps a number with the document.
template <char16_t kName, const CLSID& kClass>
class Member final : public com::Object<Member<kName, kClass>, IHostExtension, IPersistStream> {
 public:
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(std::u16string(1, kName), Name); }
  // Data carries the extension itself and not the application. Member a already has to find b
  // here, so both must be created before the first is started.
  HRESULT Startup(VARIANT* Data) override {
    const auto door = com::Query<ICorvaneSurveyExtension>(Data->punkVal);
    const auto manager = com::Query<IHostExtensionManager>(Data->punkVal);
    com::Ref<IHostApplication> application;
    com::Ref<IHostExtension> last;
    EXPECT_EQ(door->get_Application(application.Out()), S_OK);
    EXPECT_EQ(manager->FindExtension(com::Variant(u"b"), last.Out()), S_OK);
    diary += kName;
    return E_FAIL;  // the others start all the same
  }
  HRESULT Shutdown() override {
    // Turns a into A and b into B, so the diary tells ends from starts: abAB is two starts and
    // then two ends.
    diary += static_cast<char16_t>(kName - u'a' + u'A');
    return S_OK;
  }
  HRESULT GetClassID(CLSID* clsid) override { return com::Answer(kClass, clsid); }
  // Zero counts as unchanged, so a member whose Load failed has nothing of its own to save until a
  // test sets its number.
  HRESULT IsDirty() override { return number == 0 ? S_FALSE : S_OK; }
  HRESULT Load(IStream* stream) override {
    int32_t read = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &read));
    if (read < 0) return E_FAIL;  // of a later version
    number = read;
    return S_OK;
  }
  HRESULT Save(IStream* stream, bool) override { return com::WriteValue(stream, number); }
  HRESULT GetSizeMax(uint64_t* size) override { return com::Answer(sizeof number, size); }
  static inline int32_t number = 0;
};
using First = Member<u'a', kFirst>;
using Second = Member<u'b', kSecond>;

class SurveyExtensionTest : public testing::Test {
 protected:
  void SetUp() override {
    static const com::Library members{.libid = "{D1111111-0C0B-4B51-9A2B-7A2D7F1F6C11}"_guid,
                                      .classes = {com::Class<Second>(kSecond, u"Test.Second.1"),
                                                  com::Class<First>(kFirst, u"Test.First.1")}};
    com::OfferClasses(members);
    // Whatever else is built and registered there stays out.
    common::CategoryEnumerator others(CATID_MxExtensions);
    for (CLSID clsid; others.Next(&clsid);) common::UnregisterClassFromCategory(clsid, CATID_MxExtensions);
    for (const CLSID& clsid : {kSecond, kFirst}) {
      ASSERT_EQ(common::RegisterClassInCategory(clsid, CATID_MxExtensions), S_OK);
    }
    First::number = Second::number = 0;
    diary.clear();
    ASSERT_EQ(com::CreateObject(CLSID_CorvaneSurveyExtension, &extension_), S_OK);
    stored_ = extension_.As<IPersistStream>();
  }
  // Can be called again without Shutdown; the tests do so after adding or dropping a member, to
  // have the category read anew.
  void Start() {
    com::Variant application(com::Make<Application>().get());
    ASSERT_EQ(extension_->Startup(&application), S_OK);
  }
  std::vector<std::byte> Save() {
    const com::Ref<IStream> stream = com::NewMemoryStream();
    std::vector<std::byte> content;
    uint64_t most = 0;
    EXPECT_EQ(stored_->Save(stream, true), S_OK);
    EXPECT_EQ(com::ReadAll(stream, &content), S_OK);
    // GetSizeMax gives an upper bound, so it may exceed what was written but must not fall short
    // of it.
    EXPECT_EQ(stored_->GetSizeMax(&most), S_OK);
    EXPECT_GE(most, content.size());
    return content;
  }

  com::Ref<IHostExtension> extension_;
  com::Ref<IPersistStream> stored_;
};

TEST_F(SurveyExtensionTest, StartsEndsAndFindsMembers) {
  const auto manager = extension_.As<IHostExtensionManager>();
  com::Ref<IHostExtension> found;
  com::Ref<IHostIdentifier> id;
  com::Ref<IHostApplication> application;
  // A null application is refused before a member starts, so the diary stays empty.
  com::Variant nobody(static_cast<IUnknown*>(nullptr));
  EXPECT_EQ(extension_->Startup(&nobody), E_FAIL);
  EXPECT_EQ(diary, u"");
  Start();
  EXPECT_EQ(diary, u"ab");

  ASSERT_EQ(common::CreateUID(kSecond, &id), S_OK);
  EXPECT_EQ(manager->FindExtension(com::Variant(id.get()), found.Out()), S_OK);
  com::String name;
  EXPECT_EQ(found->get_Name(name.Out()), S_OK);
  EXPECT_EQ(name, u"b");
  EXPECT_EQ(manager->get_ExtensionCLSID(1, id.Out()), S_OK);
  EXPECT_EQ(common::GuidFromUID(id), kSecond);
  EXPECT_EQ(manager->get_Extension(2, found.Out()), E_INVALIDARG);
  // Names are compared with their case: b exists, B doesn't.
  EXPECT_EQ(manager->FindExtension(com::Variant(u"B"), found.Out()), E_FAIL);
  ASSERT_EQ(common::CreateUID(CLSID_SurveyEditor, &id), S_OK);
  EXPECT_EQ(manager->FindExtension(com::Variant(id.get()), found.Out()), E_FAIL);

  EXPECT_EQ(extension_->Shutdown(), S_OK);
  EXPECT_EQ(diary, u"abAB");
  EXPECT_EQ(extension_.As<ICorvaneSurveyExtension>()->get_Application(application.Out()), E_FAIL);
}

TEST_F(SurveyExtensionTest, KeepsWhatMembersStoreEvenIfTheyAreMissing) {
  // Nothing has been started, so just the header is written: an int16 of two bytes and an int32
  // count of four.
  EXPECT_EQ(Save().size(), 6u);
  Start();
  First::number = 7;
  Second::number = 8;
  EXPECT_EQ(stored_->IsDirty(), S_OK);
  const std::vector<std::byte> both = Save();

  ASSERT_EQ(common::UnregisterClassFromCategory(kFirst, CATID_MxExtensions), S_OK);
  Start();
  First::number = Second::number = 0;
  // The record of the missing member isn't read by anyone but is kept and written again, as the
  // equal size and the later 7 show.
  ASSERT_EQ(stored_->Load(com::NewMemoryStream(both)), S_OK);
  EXPECT_EQ(First::number, 0);
  EXPECT_EQ(Second::number, 8);
  const std::vector<std::byte> again = Save();
  EXPECT_EQ(again.size(), both.size());

  ASSERT_EQ(common::RegisterClassInCategory(kFirst, CATID_MxExtensions), S_OK);
  Start();
  ASSERT_EQ(stored_->Load(com::NewMemoryStream(again)), S_OK);
  EXPECT_EQ(First::number, 7);

  // Every cut ends in a failure or with less, never beyond the data.
  for (std::size_t length = 0; length < both.size(); ++length) {
    stored_->Load(com::NewMemoryStream({both.begin(), both.begin() + static_cast<std::ptrdiff_t>(length)}));
  }
  extension_->Shutdown();
}

TEST_F(SurveyExtensionTest, KeepsWhatAMemberCannotRead) {
  Start();
  First::number = -7;
  Second::number = 8;
  const std::vector<std::byte> later = Save();
  First::number = Second::number = 0;
  // The first member rejects -7 and the load reports a failure, but the second one's record is
  // still read.
  EXPECT_EQ(stored_->Load(com::NewMemoryStream(later)), E_FAIL);
  EXPECT_EQ(First::number, 0);
  EXPECT_EQ(Second::number, 8);
  const auto written = [&] {  // for the first member
    const std::vector<std::byte> content = Save();
    const auto clsid = std::as_bytes(std::span(&kFirst, 1));
    const auto found = std::search(content.begin(), content.end(), clsid.begin(), clsid.end());
    int32_t number = 0;
    EXPECT_EQ(content.size(), later.size());
    // The CLSID takes 16 bytes and 4 more follow, so the number sits at offset 20 and the record
    // needs 24 bytes. If they aren't there, the result stays 0.
    if (content.end() - found >= 24) std::memcpy(&number, &*found + 20, sizeof number);
    return number;
  };
  EXPECT_EQ(written(), -7);  // though the other one has changed
  // Once the member has saved a value of its own, the kept record is gone: setting the number back
  // to 0 writes 0 and not -7.
  First::number = 3;
  EXPECT_EQ(written(), 3);
  First::number = 0;
  EXPECT_EQ(written(), 0);
  extension_->Shutdown();
}

TEST_F(SurveyExtensionTest, ReadsRecordsWithoutLengths) {
  Start();
  const com::Ref<IStream> stream = com::NewMemoryStream();
  com::WriteValue(stream.get(), int16_t{1});
  com::WriteValue(stream.get(), int32_t{2});
  // The class that is no member comes last, since a record without a length doesn't tell where the
  // next one would begin.
  for (const auto& [clsid, number] : {std::pair(kSecond, 5), std::pair(CLSID_SurveyEditor, 6)}) {
    com::WriteValue(stream.get(), clsid);
    com::WriteValue(stream.get(), int32_t{number});
  }
  // Writing has left the position at the end, where Load would find nothing.
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  EXPECT_EQ(stored_->Load(stream), S_OK);
  EXPECT_EQ(Second::number, 5);
  // These two bytes read as the int16 3, where the stream above has 1, and no count follows.
  EXPECT_EQ(stored_->Load(com::NewMemoryStream({std::byte{3}, std::byte{0}})), E_FAIL);
  extension_->Shutdown();
}

TEST(Registration, ListsTheCategoriesOfTheMapEditor) {
  // Looks into the machine's registry without changing it, so registration must have been run
  // there beforehand.
  const os::RegistryKey list(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Vosk\\Benchwise\\RegisteredCategories");
  for (const CATID& category : kCategories) EXPECT_TRUE((list / com::GuidText(category)).Exists());
}

}  // namespace
}  // namespace layerhost
