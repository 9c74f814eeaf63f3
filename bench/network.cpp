// All computations of a survey, in their order: how the time grows with their number, and the log's part of
// it. Constructions, then total stations.
#include <cstdio>
#include <ctime>
#include <utility>

#include "calcweb/runs/computation_run.h"
#include "calcweb/testing/network_test.h"
#include "os/numbers.h"
#include "stationwork/testing/station_dataset.h"

namespace calcweb {
namespace {

// Of the processor, so that other programs don't count.
template <class Action>
double Seconds(Action action) {
  // Processor time of the whole process: waiting doesn't count, while the work of several threads
  // adds up.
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
      // A new start every 100 points keeps the chains equally long at both sizes: 2,000 points
      // make 20 lines and 20,000 make 200. Just the number of computations grows, not how deeply
      // they depend on each other.
      if (i % kLine == 0) last = NewPoint((u"start" + name).c_str(), 1000 + i, 2000);
      // Made without coordinates, so its place has to come from the computation that Place adds,
      // and that one needs the point before it.
      const Ref<IKVPoint> next = NewPoint(name.c_str());
      Place(last, next, 1);
      last = next;
    }
    CHECK_OK(sketch->StopOperation(String(u"Measure").get()));
  }
  double ComputeAll(int count) {
    // A survey of its own for each size, so that the second run doesn't count the points of the
    // first.
    survey = NewSurvey(os::Digits(count).c_str());
    SetUpNetwork(count);
    EXPECT_EQ(network->putref_NetworkSurvey(survey), S_OK);
    const double seconds = Seconds([&] { Click(CLSID_ComputeAllCmd); });
    // At least one log line for each point; fewer would mean that the click didn't compute them
    // all.
    EXPECT_GE(benchwise().log().lines().size(), static_cast<std::size_t>(count));
    return seconds;
  }
};

TEST_F(Bench, Network) {
  StartEditing();
  driver.Idle();
  // few is computed before many. If the time grows in step with the number, the printed ratio is
  // near 10.
  const double few = ComputeAll(2'000), many = ComputeAll(20'000);
  // Nothing has changed since the last click, so this is the price of finding out that nothing is
  // to be done.
  const double again = Seconds([&] { Click(CLSID_ComputeAllCmd); });
  std::printf("20,000 computations: %.2f s, %.1f times as long as 2,000; when all are up to date: %.2f s\n",
              many, many / few, again);

  // A copy, since the log is filled anew from these lines after Clear.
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

struct Stations : station_testing::StationDataset, editor_testing::RunningEditor {
  // StationDataset is the first base and so is built first; dataset must exist before it is passed
  // on here.
  Stations() : RunningEditor(NetworkTest::WithOwnServer(dataset)) {}
};

// Each stands on a point that the one before has measured, and measures three new ones.
TEST_F(Stations, Network) {
  constexpr int kCount = 5'000, kLine = 50;
  Ref<IKVPoint> last, here;
  StartEditing();
  driver.Idle();
  CHECK_OK(sketch->StartOperation());
  for (int i = 0; i < kCount; ++i) {
    const std::u16string name = os::Digits(i);
    // Every fiftieth station starts a new line from two known points 100 apart, which makes 100
    // separate lines of 50 stations.
    if (i % kLine == 0) {
      last = Known((u"back" + name).c_str(), 1000 + i, 1900, 100);
      here = Known((u"start" + name).c_str(), 1000 + i, 2000, 100);
    }
    const Ref<IKVPoint> next = NewPoint(name.c_str());
    const auto setup = NewSetup(here, 1.5);
    // The distance of 100 agrees with the known points, at 1900 and 2000. Read in gon, directions
    // 0 and 200 are opposite, so the line goes straight on.
    Measure(setup, last, {0, 100, 100, 1.5});
    Measure(setup, next, {200, 100, 100, 1.5});
    for (const char16_t* side : {u"left", u"right"})
      Measure(setup, NewPoint((side + name).c_str()), {side[0] == u'l' ? 100. : 300., 20, 100, 1.5});
    const auto parts = NewComputation(u"Tacmo_Tacheometry", {setup});
    UseAsKnown(parts, {last, here});
    CHECK_OK(parts.As<ISurveyObject>()->Store());
    // Moves one station ahead: last takes the old here, and here takes next. After the first
    // round, last is start0 and here is the point named 0.
    last = std::exchange(here, next);
  }
  CHECK_OK(sketch->StopOperation(String(u"Measure").get()));
  const auto network = Extension<IComputationNetworkAnalyst>(CLSID_Benchwise);
  CHECK_OK(network->putref_NetworkSurvey(survey));
  const auto compute = [&] {
    return Seconds([&] {
      // Runs the computations directly, not by the button. The cast is unchecked and holds only
      // while a NetworkExtension stands behind the interface.
      CHECK_OK(
          ComputationRun(editor, network, static_cast<NetworkExtension&>(*network).log().cancel()).All());
    });
  };
  // Order matters: the first call computes all, the second finds them up to date.
  const double computed = compute(), again = compute();
  std::printf("5,000 stations: %.2f s; when all are up to date: %.2f s\n", computed, again);
}

}  // namespace
}  // namespace calcweb
