// Lists of survey objects and relations, and the cache.
#include <gtest/gtest.h>

#include "com/module.h"
#include "fieldstore/objects/object_cache.h"
#include "fieldstore/relations/relation_enumerators.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tests/object_double.h"

using namespace fieldstore;

namespace {

using com::Ref;
using IDs = std::vector<int32_t>;

// The default class is the 1 that the cache tests below pass to Find.
Ref<ObjectDouble> Object(int32_t id, int32_t classID = 1) { return com::Make<ObjectDouble>(id, classID); }

// The dataset is made bare, with no workspace behind it, which is enough for a cache that is
// filled by hand.
Ref<ObjectCache> NewCache(int32_t size, int32_t threshold) {
  const Ref<ObjectCache> cache = com::Make<ObjectCache>();
  const Ref<SurveyDataset> dataset = com::Make<SurveyDataset>();
  EXPECT_EQ(cache->Init(dataset, size, threshold), S_OK);
  return cache;
}

TEST(ObjectCache, TheLowestIDsGoWhenItIsFull) {
  const Ref<ObjectCache> cache = NewCache(100, 800);
  int32_t size = 0;
  cache->get_CacheSize(&size);
  // Init raises a size below the threshold to the threshold, here from 100 to 800. SetCacheParms
  // refuses such a pair instead, as the Settings test shows with 100 and 200.
  EXPECT_EQ(size, 800);
  ASSERT_EQ(cache->SetCacheParms(3, 1), S_OK);
  // There is room for three, and 7 is the fourth. Then 2 and 5 are gone while 7 and 9 are left,
  // although 2 came later than 9: the ID decides, not the age.
  for (const int32_t id : {5, 9, 2, 7}) ASSERT_EQ(cache->CacheObject(Object(id)), S_OK);
  IDs left;
  for (int32_t id = 0; id < 10; ++id) {
    if (cache->Find(id, 1)) left.push_back(id);
  }
  EXPECT_EQ(left, (IDs{7, 9}));
}

TEST(ObjectCache, KeepsTheFirstObjectAsLongAsItStandsForItsID) {
  const Ref<ObjectCache> cache = NewCache(10, 5);
  const Ref<ObjectDouble> first = Object(4);
  cache->AddObject(first, 0);
  // A second object with the same ID and class doesn't replace the first one.
  cache->AddObject(Object(4), 0);
  EXPECT_EQ(cache->Find(4, 1).get(), first.get());
  // The cache still has the object under 4, but the object itself now answers 8. Find must give
  // nothing then, rather than an object for the wrong row.
  first->id = 8;  // shows another row now
  EXPECT_FALSE(cache->Find(4, 1));
  EXPECT_EQ(cache->AddObject(Object(-1), 0), E_INVALIDARG);
}

TEST(ObjectCache, Settings) {
  const Ref<ObjectCache> cache = NewCache(30, 20);
  // In turn: no size at all, a negative threshold, and a threshold above the size.
  for (const auto& [size, threshold] : {std::pair{0, 0}, {10, -1}, {100, 200}}) {
    EXPECT_EQ(cache->SetCacheParms(size, threshold), E_INVALIDARG);
  }
  // What is saved is still 30 and 20, so the refused pairs above have changed nothing.
  cache->SaveSettings();
  ASSERT_EQ(cache->SetCacheParms(50, 10), S_OK);
  int32_t size = 0, threshold = 0;
  for (int round = 0; round < 2; ++round) {  // the second has nothing to restore
    EXPECT_EQ(cache->RestoreSettings(), S_OK);
    cache->get_CacheSize(&size);
    cache->get_ReleaseThreshold(&threshold);
    EXPECT_EQ(size, 30);
    EXPECT_EQ(threshold, 20);
  }
}

// Objects may go while a list is read.
TEST(SurveyObjectMap, GoesOnAfterTheLastOne) {
  const Ref<SurveyObjectMap> objects = com::Make<SurveyObjectMap>();
  const Ref<ObjectDouble> first = Object(3, 7);
  // The second object with 3 and 7 is dropped as a duplicate, while 3 and 2 is a pair of its own.
  for (const Ref<ObjectDouble>& object : {Object(5), first, Object(3, 7), Object(3, 2)}) objects->Add(object);
  EXPECT_EQ(objects->Find(3, 7), first.get());
  EXPECT_FALSE(objects->Find(5, 7));
  IDs ids;
  for (Ref<ISurveyObject> object; objects->Next(object.Out()) == S_OK;) {
    int32_t id = 0;
    // The class ID is noted, not the ID, because 3 occurs twice and wouldn't tell the two objects
    // apart.
    object->get_SurveyClassID(&id);
    ids.push_back(id);
    // The order is by ID and then by class. 4 and 9 is added while 3 and 2 is the last one read,
    // so it still comes, between 3 and 7 and 5 and 1. Adding it again in later rounds has no
    // effect.
    objects->Add(Object(4, 9));
  }
  EXPECT_EQ(ids, (IDs{2, 7, 9, 1}));
}

TEST(Relations, FilteredAndWithoutMissingObjects) {
  // The numbers of a row are the ID, the class, the role and whether it is active. Only the first
  // row has the role 1000, so asking for 2000 leaves 2, 3 and 4.
  const Ref<IEnumRelRows> stored =
      EnumerateRelationRows({{1, 1, 1000, -1}, {2, 1, 2000, -1}, {3, 1, 2000, 0}, {4, 1, 2000, -1}});
  RelationRows rows;
  ASSERT_EQ(ReadRelationRows(stored, 2000, &rows), S_OK);
  EXPECT_EQ(rows.size(), 3u);

  Ref<IEnumRelData> data;
  ASSERT_EQ(EnumerateRelationData(rows, data.Out()), S_OK);
  int32_t id = 0, classID = 0, role = 0;
  VARIANT_BOOL active = VARIANT_TRUE;
  // Null is allowed for what a caller doesn't want to know, and the row still counts as read.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(data->NextRelData(nullptr, nullptr, nullptr, nullptr), S_OK);
  EXPECT_EQ(data->NextRelData(&id, &classID, &role, &active), S_FALSE);
  // Past the end the values are set to these and don't keep what was there before.
  EXPECT_EQ(id, -1);
  EXPECT_EQ(classID, 0);
  EXPECT_EQ(role, -1);
  EXPECT_EQ(active, VARIANT_FALSE);

  // The object 3 no longer exists. A null object in between would end the callers' loops.
  const Ref<SurveyObjectMap> parts = com::Make<SurveyObjectMap>();
  parts->Add(Object(2));
  parts->Add(Object(4));
  Ref<IEnumRel> rels;
  ASSERT_EQ(EnumerateRelations(rows, parts, rels.Out()), S_OK);
  IDs found;
  for (Ref<ISurveyObject> object; rels->NextRel(object.Out(), &role, &active) == S_OK && object;) {
    // The new element is made first and get_ID writes straight into it.
    object->get_ID(&found.emplace_back());
  }
  EXPECT_EQ(found, (IDs{2, 4}));
}

TEST(RelSet, KeepsWhatItIsGiven) {
  Ref<IRelSet> set;
  ASSERT_EQ(com::CreateObject(CLSID_RelSet, &set), S_OK);
  Ref<ISurveyObject> object;
  int32_t id = 0, classID = 7, role = 0;
  VARIANT_BOOL active = VARIANT_FALSE;
  // An empty set answers S_OK with a null object here, but S_FALSE in NextRelData. Whoever loops
  // over NextRel has to look at the object as well.
  EXPECT_EQ(set->NextRel(object.Out(), &role, &active), S_OK);
  EXPECT_FALSE(object);
  EXPECT_EQ(role, -1);
  EXPECT_EQ(active, VARIANT_TRUE);
  EXPECT_EQ(set->NextRelData(&id, &classID, &role, &active), S_FALSE);
  EXPECT_EQ(id, -1);
  EXPECT_EQ(classID, 0);
  EXPECT_EQ(active, VARIANT_FALSE);

  EXPECT_EQ(set->AddRel(nullptr, 0, VARIANT_TRUE), E_INVALIDARG);
  const Ref<ObjectDouble> twice = Object(6, 2);
  // Unlike SurveyObjectMap, the set keeps the same object twice. It has been read to its end
  // before, and what is added later is delivered all the same.
  for (int i = 0; i < 2; ++i) ASSERT_EQ(set->AddRel(twice, 1000, VARIANT_TRUE), S_OK);
  EXPECT_EQ(set->NextRelData(&id, &classID, &role, &active), S_OK);
  EXPECT_EQ(IDPair(id, classID), IDPair(6, 2));
  EXPECT_EQ(set->NextRel(object.Out(), &role, &active), S_OK);
  EXPECT_EQ(object.get(), twice.get());
}

}  // namespace
