/*
 * Tests the category cache, the manager that takes texts, and the elapsed timer. The fixture pairs
 * the cache with the system's category manager: tests register classes through the manager and
 * then check when the cache takes notice. The timer runs on a replaced clock, so no test waits.
 */
#include <gtest/gtest.h>

#include "com/categories.h"
#include "hubkit/elapsed_timer.h"
#include "idl/hubkit.h"
#include "os/registry.h"

namespace {

constexpr CATID kTools = "{00000004-0000-0000-0000-000000000001}"_guid;
constexpr CATID kMenus = "{00000004-0000-0000-0000-000000000002}"_guid;

class Categories : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_EQ(com::CreateObject(CLSID_ComponentCategoryCache, &cache), S_OK);
    ASSERT_EQ(com::CreateObject(CLSID_StdComponentCategoriesMgr, &manager), S_OK);
  }
  // Expects the category to be known to the cache, so an empty result means a known category
  // without classes.
  std::vector<CLSID> Classes(const CATID& category) {
    com::Ref<IEnumClassID> list;
    EXPECT_EQ(cache->get_ClassIDs(category, list.Out()), S_OK);
    std::vector<CLSID> classes;
    CLSID clsid;
    while (list->NextClassID(&clsid) == S_OK) classes.push_back(clsid);
    // The call that finds no further class must clear the id, also when the list was empty from
    // the start.
    EXPECT_EQ(clsid, GUID_NULL);
    return classes;
  }

  com::Ref<IComponentCategoryCache> cache;
  com::Ref<ICatRegister> manager;
};

TEST_F(Categories, CacheFollowsTheRegistryAtRefresh) {
  com::Ref<IEnumClassID> list;
  // A category nobody added is an error, not an empty list.
  EXPECT_EQ(cache->get_ClassIDs(kTools, list.Out()), E_INVALIDARG);
  ASSERT_EQ(manager->RegisterClassImplCategories(CLSID_MemStream, 1, &kTools), S_OK);
  ASSERT_EQ(cache->AddCategory(kTools), S_OK);
  // Adding only makes the category known. The class registered just before shows up after Refresh.
  EXPECT_TRUE(Classes(kTools).empty());
  ASSERT_EQ(cache->Refresh(), S_OK);
  EXPECT_EQ(Classes(kTools), std::vector{CLSID_MemStream});

  // This list is taken while the category has one class; the second is registered afterwards and
  // must not appear in it.
  ASSERT_EQ(cache->get_ClassIDs(kTools, list.Out()), S_OK);
  ASSERT_EQ(manager->RegisterClassImplCategories(CLSID_CatMgr, 1, &kTools), S_OK);
  ASSERT_EQ(cache->Refresh(), S_OK);
  EXPECT_EQ(Classes(kTools).size(), 2u);
  com::String progId;
  EXPECT_EQ(list->NextClassIDAsProgID(progId.Out()), S_OK);
  EXPECT_EQ(progId, u"voskQuarto.Kelvar.MemStream.1");
  EXPECT_EQ(list->NextClassIDAsProgID(progId.Out()), S_FALSE);  // keeps the list of its time
}

TEST_F(Categories, ProductsRegisterTheirs) {
  auto registration = cache.As<IComponentCategoryRegistration>();
  const com::String product(u"Vosk\\Sample"), none, endless(std::u16string(1001, u'x'));
  EXPECT_EQ(registration->LoadRegisteredCategories(product.get()), E_FAIL);
  // An empty product name and one of 1001 characters are both refused.
  EXPECT_EQ(registration->RegisterCategory(none.get(), kTools), E_INVALIDARG);
  EXPECT_EQ(registration->RegisterCategory(endless.get(), kTools), E_INVALIDARG);
  EXPECT_EQ(registration->RegisterCategory(product.get(), kTools), S_OK);
  // Registering the same category again succeeds, while removing one that was not registered
  // fails.
  EXPECT_EQ(registration->RegisterCategory(product.get(), kTools), S_OK);
  EXPECT_EQ(registration->UnregisterCategory(product.get(), kMenus), E_FAIL);
  const os::RegistryKey key(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Vosk\\Sample");
  // A subkey whose name is no GUID must not stop the loading of the others.
  ASSERT_TRUE((key / u"RegisteredCategories\\aside").Create().ok());
  EXPECT_EQ(registration->LoadRegisteredCategories(product.get()), S_OK);
  // Passing also shows that loading made kTools known, since an unknown category would give
  // E_INVALIDARG.
  EXPECT_TRUE(Classes(kTools).empty());

  EXPECT_EQ(registration->DeleteRegisteredCategories(product.get()), S_OK);
  // While the foreign subkey exists, the deletion reports success but leaves the key, and kTools
  // can still be unregistered.
  EXPECT_TRUE((key / u"RegisteredCategories").Exists());
  EXPECT_EQ(registration->UnregisterCategory(product.get(), kTools), S_OK);
  ASSERT_TRUE((key / u"RegisteredCategories\\aside").Delete().ok());
  EXPECT_EQ(registration->DeleteRegisteredCategories(product.get()), S_OK);
  // With nothing left below it, the product's own key goes too.
  EXPECT_FALSE(key.Exists());
}

TEST_F(Categories, ManagerSpeaksTexts) {
  com::Ref<ICatMgr> texts;
  ASSERT_EQ(com::CreateObject(u"voskQuarto.Kelvar.CatMgr", &texts), S_OK);
  const com::String tools(com::GuidText(kTools)), stream(com::GuidText(CLSID_MemStream));
  const com::String missing(u"{00000004-0000-0000-0000-0000000000FF}");
  // The old text shows that a missing description is answered by null and does not leave the
  // variable as it was.
  com::String description(u"old");
  EXPECT_EQ(texts->get_CategoryDescription(tools.get(), description.Out()), S_OK);
  EXPECT_EQ(description.get(), nullptr);
  EXPECT_EQ(texts->CreateCategory(tools.get(), com::String(std::u16string(200, u'd')).get()), S_OK);
  EXPECT_EQ(texts->get_CategoryDescription(tools.get(), description.Out()), S_OK);
  // Of the 200 characters given, 127 are kept.
  EXPECT_EQ(description, std::u16string(127, u'd'));

  // No class stands behind this id, yet it can be registered. The enumeration must pass over it
  // and deliver just the stream.
  EXPECT_EQ(texts->RegisterObject(tools.get(), missing.get()), S_OK);
  EXPECT_EQ(texts->RegisterObject(tools.get(), stream.get()), S_OK);
  com::Ref<IEnumCatObject> objects;
  com::Ref<IUnknown> object;
  ASSERT_EQ(texts->get_Objects(tools.get(), objects.Out()), S_OK);
  EXPECT_EQ(objects->Next(object.Out()), S_OK);
  EXPECT_TRUE(object.As<IMemStream>());
  EXPECT_EQ(objects->Next(object.Out()), S_FALSE);
  EXPECT_EQ(texts->get_Objects(com::String(u"tools").get(), objects.Out()), CO_E_CLASSSTRING);
}

TEST(ElapsedTimer, TellsHundredths) {
  struct : os::Clock {
    std::chrono::system_clock::time_point Now() const override { return time; }
    void Sleep(std::chrono::milliseconds) override {}
    std::chrono::system_clock::time_point time;
  } clock;
  // The clock has to be replaced before the timer is built, because the timer reads its start time
  // on construction.
  os::Clock* before = os::SetClock(&clock);
  const hubkit::ElapsedTimer timer("Reading");
  clock.time += std::chrono::milliseconds(1034);
  // 1034 ms are 103 hundredths: 103 / 100 gives 1, and 103 % 100 + 100 is 103, which without its
  // first digit leaves "03" with the zero kept.
  EXPECT_EQ(timer.Text(), "Reading 1,03 sec.");
  os::SetClock(before);
}

}  // namespace
