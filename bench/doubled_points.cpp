// Doubled points among all points of a dataset: ten times as many, equally close, take ten times as long.
#include <cstdio>
#include <ctime>

#include "markcraft/testing/edited_points.h"
#include "os/numbers.h"

namespace {

using namespace markcraft;

constexpr int kFew = 10'000, kMany = 100'000;

struct Bench : EditedPoints {
  // 10 metres from each other; each tenth one is only 2.5 metres from the next.
  void AddPoints(int first, int end) {
    const auto points = Class<ISurveyPointClass>(u"Point");
    Ref<IStoreSurveyObjects> store;
    CHECK_OK(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
    for (int i = first; i < end; ++i) {
      Ref<ISurveyPoint> point;
      CHECK_OK(points->NewSurveyPoint(survey, point.Out()));
      CHECK_OK(point.As<IKVPoint>()->put_Name(String(u"P" + os::Digits(i)).get()));
      const auto place =
          geodb::testing::NewPoint(i % 250 * 10 + (i % 10 == 0 ? 7.5 : 0), static_cast<double>(i / 250) * 10);
      CHECK_OK(point.As<IGraphicsObject>()->putref_Geometry(place.As<IHostGeometry>()));
      CHECK_OK(store->Store(point));
    }
    CHECK_OK(store->Flush());
  }
  // Of the processor's time: other programs don't count.
  static double Seconds() {
    timespec now{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + 1e-9 * static_cast<double>(now.tv_nsec);
  }
  // Of one search. As many as take a third of a second are measured together: on a busy machine short ones
  // would find a quiet moment now and then, long ones never.
  double BestSeconds(int32_t expected, int searches) {
    const auto doubles =
        Extension<ISurveyPointInToleranceCommandExtension>(CLSID_SurveyPointInToleranceCommandExtension);
    doubles->put_HzTolerance(3);
    doubles->put_VTolerance(-1);
    doubles->put_ToleranceCriteria(voskDorovaVovereInSurveyDataset);
    double best = 1e12;
    for (int i = 0; i < 5; ++i) {
      Ref<IEnumSurveyObject> all;
      int32_t count = 0;
      const double start = Seconds();
      for (int search = 0; search < searches; ++search) {
        EXPECT_EQ(Class<ISurveyClass>(u"Point")->Search(nullptr, VARIANT_TRUE, all.Out()), S_OK);
        EXPECT_EQ(doubles.As<IToleranceConflictDetection>()->DetectConflicts(all), S_OK);
      }
      best = std::min(best, (Seconds() - start) / searches);
      EXPECT_EQ(doubles->get_CountConflicts(&count), S_OK);
      EXPECT_EQ(count, expected);
    }
    return best;
  }
  // Saved ones lie in the file, the others in the edit session, which is slower to read.
  void Compare(bool saved) {
    Start();
    auto& edits = editor.application().editor();
    const auto add = [&](int first, int end) {
      AddPoints(first, end);
      if (!saved) return;
      CHECK_OK(edits.StopEditing(VARIANT_TRUE));
      CHECK_OK(edits.StartEditing(workspace));
    };
    add(0, kFew);
    const double few = BestSeconds(kFew / 5, kMany / kFew);
    add(kFew, kMany);
    const double many = BestSeconds(kMany / 5, 1);
    std::printf(
        "Doubled points among 100,000 %s take %.1f times as long as among 10,000 (%.2f s and %.2f s)\n",
        saved ? "saved ones" : "new ones", many / few, many, few);
    EXPECT_LE(many / few, 12);
  }
};

TEST_F(Bench, SavedPoints) { Compare(true); }
TEST_F(Bench, NewPoints) { Compare(false); }

}  // namespace
