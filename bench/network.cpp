// All computations of a survey, in their order: how the time grows with their number, and the log's part of
// it.
#include <cstdio>
#include <ctime>

#include "calcweb/testing/network_test.h"
#include "os/numbers.h"

namespace calcweb {
namespace {

// Of the processor, so that other programs don't count.
template <class Action>
double Seconds(Action action) {
  const std::clock_t start = std::clock();
  action();
  return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

struct Bench : NetworkTest {
  // Lines of points, each placed from the one before.
  void SetUpNetwork(int count) {
    constexpr int kLine = 100;
    Ref<IKVPoint> last;
    CHECK_OK(sketch->StartOperation());
    for (int i = 0; i < count; ++i) {
      const std::u16string name = os::Digits(i);
      if (i % kLine == 0) last = NewPoint((u"start" + name).c_str(), 1000 + i, 2000);
      const Ref<IKVPoint> next = NewPoint(name.c_str());
      Place(last, next, 1);
      last = next;
    }
    CHECK_OK(sketch->StopOperation(String(u"Measure").get()));
  }
  double ComputeAll(int count) {
    survey = NewSurvey(os::Digits(count).c_str());
    SetUpNetwork(count);
    EXPECT_EQ(network->putref_NetworkSurvey(survey), S_OK);
    const double seconds = Seconds([&] { Click(CLSID_ComputeAllCmd); });
    EXPECT_GE(benchwise().log().lines().size(), static_cast<std::size_t>(count));
    return seconds;
  }
};

TEST_F(Bench, Network) {
  StartEditing();
  driver.Idle();
  const double few = ComputeAll(2'000), many = ComputeAll(20'000);
  const double again = Seconds([&] { Click(CLSID_ComputeAllCmd); });
  std::printf("20,000 computations: %.2f s, %.1f times as long as 2,000; when all are up to date: %.2f s\n",
              many, many / few, again);

  const std::vector<LogLine> lines = benchwise().log().lines();
  const double log = Seconds([&] {
    network->Clear();
    for (const LogLine& line : lines) {
      benchwise().log().AddComputation(line.picture, line.computation.value_or(LogObject()), line.text);
    }
    benchwise().log().Selected();  // comes back when the window shows them all
  });
  std::printf("their log: %.3f s, %.1f %% of it\n", log, 100 * log / many);
}

}  // namespace
}  // namespace calcweb
