// The form of a long traverse against one with a tenth of its legs: opening it, computing, and storing a leg.
#include <cstdio>

#include "bench/measure.h"
#include "common/tool_forms/testing/tool_test.h"
#include "linecraft/resource_ids.h"
#include "linework/testing/cogo_computations.h"
#include "os/numbers.h"

namespace linecraft {
namespace {

using namespace package_testing;

// Builds a traverse of 100 legs and one of 1,000 in the constructor, outside the measured times.
// The test then works the form on each in turn, timing the opening, the computing and the key that
// stores a changed leg, and prints how the long one compares.
struct LongTraverses : Traverses {
  LongTraverses() { Fill(); }
  void Fill() {
    const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
    CHECK_OK(edit->StartEditing(VARIANT_FALSE));
    CHECK_OK(edit->StartEditOperation());
    few = NewTraverse(100);
    many = NewTraverse(1'000);
    CHECK_OK(edit->StopEditOperation());
    CHECK_OK(edit->StopEditing(VARIANT_TRUE));
  }
  Ref<ISurveyObject> NewTraverse(int legs) {
    // The leg count starts the point names, "100." against "1000.", which keeps the points of the
    // two traverses apart.
    const std::u16string name = os::FromUtf8(std::to_string(legs) + ".");
    const auto traverse = Begin(NewPoint(name.c_str(), 1000, 1000), voskSurveyCOGOTraverseTypeBearing,
                                voskSurveyCOGOTraverseAdjustCompass);
    for (int i = 0; i < legs; ++i) {
      const Ref<IKVPoint> to = NewPoint((name + os::Digits(i)).c_str());
      // Groups as (i % 2) * 100, so the legs alternate between 0 and 100.
      Go(traverse, to, i % 2 * 100, 10);
    }
    return traverse.As<ISurveyObject>();
  }
  Ref<ISurveyObject> few, many;
};
using Bench = editor_testing::ToolTest<LongTraverses>;

TEST_F(Bench, Legs) {
  double opened[2] = {}, computed[2] = {}, stored[2] = {};
  // Slot 0 is the short traverse, slot 1 the long one; i moves on only with the last time taken.
  int i = 0;
  for (const auto& traverse : {few, many}) {
    opened[i] = Seconds([&] {
      Open(traverse);
      Turn('P');
    });
    computed[i] = Seconds([&] { Compute(); });
    driver.Click(Box(IDC_TRAVERSE_LEGS), {60, 30});
    driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
    for (int column = 0; column < 3; ++column) driver.Key(ui::VK_RIGHT);
    driver.Type(u"12");
    driver.Key(ui::VK_RETURN);
    // Moving to the cell and typing stay outside the clock; only the key that leaves the row is
    // timed.
    stored[i++] = Seconds([&] { driver.Key(ui::VK_DOWN); });
    // Makes sure that the key did store the leg, or the time would be that of a mere cursor move.
    EXPECT_TRUE(Steps().starts_with(u"Store Measurement"));
  }
  std::printf(
      "1,000 legs: opened in %.2f s, %.1f times as long as 100; computed in %.2f s, %.1f times; "
      "a leg stored in %.2f s, %.1f times\n",
      opened[1], opened[1] / opened[0], computed[1], computed[1] / computed[0], stored[1],
      stored[1] / stored[0]);
}

}  // namespace
}  // namespace linecraft
