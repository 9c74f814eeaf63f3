/*
 * Checks the order of ID lists and the history of result sets with plain integers.
 */
#include <gtest/gtest.h>

#include "survey_editor/core/id_lists.h"
#include "survey_editor/core/set_stack.h"

namespace survey_editor {
namespace {

TEST(IDLists, KeepTheUsersOrder) {
  // 5 isn't in the second list and drops out; 4 and 7 are new and go to the end.
  EXPECT_EQ(InOrderOf({5, 3, 9, 1}, {1, 3, 4, 7, 9}), (IDs{3, 9, 1, 4, 7}));
  EXPECT_EQ(Without({1, 2, 3}, {2}), (IDs{1, 3}));
}

TEST(SetStack, GoesBackAndForwardLikeABrowser) {
  SetStack<int> sets;
  EXPECT_EQ(sets.ActiveSet(), nullptr);
  for (int set = 1; set <= 12; ++set) sets.Add(set);
  // 1 and 2 fell out, so index 7 holds 10.
  EXPECT_EQ(sets.Count(), 10);
  EXPECT_EQ(sets[0], 3);
  sets.Activate(7);
  sets.Add(13);  // what lay ahead is gone
  EXPECT_EQ(sets.Count(), 9);
  EXPECT_EQ(*sets.ActiveSet(), 13);
  sets.Remove(8);
  EXPECT_EQ(*sets.ActiveSet(), 10);
  sets.Activate(0);
  sets.SetMost(1);
  EXPECT_EQ(*sets.ActiveSet(), 3);
  sets.Remove(0);
  EXPECT_EQ(sets.Active(), -1);
}

}  // namespace
}  // namespace survey_editor
