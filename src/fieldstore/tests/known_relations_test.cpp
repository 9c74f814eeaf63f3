/*
 * Checks which objects' relation lists are remembered, which are still to be read, and which are
 * dropped to save room. Put stores a complete list and Touch marks an object as in use. Without
 * then names the touched objects of a class that lack a list, in ascending order. Trim acts on the
 * limits set before it.
 */
#include "fieldstore/relations/known_relations.h"

#include <gtest/gtest.h>

using namespace fieldstore;

namespace {

constexpr int32_t kClass = 7, kOther = 8, kList = 1;

TEST(KnownRelations, TheLongestUnusedGoFirst) {
  KnownRelations known;
  known.SetLimits(4, 2);
  for (int32_t id = 1; id <= 5; ++id) known.Put({id, kClass}, kList, {{.objectID = 10 * id}});
  // Over the limit of 4, Trim goes down to 2. After this Touch the latest are 5 and then 2, so
  // these stay. Find is no use: 2 still outlasts 5 below.
  known.Touch({2, kClass});
  known.Trim();
  std::vector<int32_t> left;
  for (int32_t id = 1; id <= 5; ++id) {
    if (known.Find({id, kClass}, kList)) left.push_back(id);
  }
  EXPECT_EQ(left, (std::vector<int32_t>{2, 5}));

  known.SetLimits(-1, -1);  // one stays, whatever is asked for
  known.Trim();
  EXPECT_TRUE(known.Find({2, kClass}, kList));
  EXPECT_FALSE(known.Find({5, kClass}, kList));
}

TEST(KnownRelations, OnlyCompleteListsAreKnown) {
  KnownRelations known;
  for (const int32_t id : {9, 3, 5}) known.Touch({id, kClass});
  known.Touch({4, kOther});
  known.Put({5, kClass}, kList, {});
  EXPECT_EQ(known.Without(kList, kClass), (std::vector<int32_t>{3, 9}));
  ASSERT_TRUE(known.Find({5, kClass}, kList));
  EXPECT_TRUE(known.Find({5, kClass}, kList)->empty());
  EXPECT_FALSE(known.Find({5, kClass}, kList + 1));

  known.Put({3, kClass}, kList, {{.objectID = 1, .classID = 2}, {.objectID = 6, .classID = 2}});
  known.Put({9, kClass}, kList, {{.objectID = 1, .classID = 3}});
  // 3 names object 1 of class 2 and loses its list; 9 names object 1 of class 3.
  known.ForgetThoseNaming({1, 2}, kList);
  EXPECT_FALSE(known.Find({3, kClass}, kList));
  EXPECT_TRUE(known.Find({9, kClass}, kList));

  // What is forgotten is read again, and what nobody knows any more isn't.
  known.Touch({11, kClass});
  known.Forget({9, kClass}, kList);
  EXPECT_EQ(known.Without(kList, kClass), (std::vector<int32_t>{3, 9, 11}));
  known.Forget({3, kClass});
  known.SetLimits(1, 1);
  known.Trim();
  EXPECT_EQ(known.Without(kList, kClass), (std::vector<int32_t>{11}));
  known.Clear();
  EXPECT_TRUE(known.Without(kList, kClass).empty());
}

}  // namespace
