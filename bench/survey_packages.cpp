// Points and computations of the survey packages: managing coordinates against storing them, and how long a
// chain of computations takes ten times as long.
#include <cstdio>

#include "bench/measure.h"
#include "linework/testing/cogo_dataset.h"
#include "os/numbers.h"

namespace {

using namespace package_testing;

// Times the storing of points with coordinates against putting the same points into a sketch, and
// a chain of computations against one ten times as long. Edit runs its action in one edit
// operation, and the seconds it returns include starting and ending the session. Chain makes the
// point of one computation the start of the next leg, so that the computations hang on one another
// in a row.
struct Packages : CogoDataset {
  // In one operation of an edit session, as the editor does it.
  template <class Action>
  double Edit(Action action) {
    const auto session = workspace.As<IHostWorkspaceEdit>();
    return Seconds([&] {
      CHECK_OK(session->StartEditing(VARIANT_TRUE));
      CHECK_OK(session->StartEditOperation());
      action();
      CHECK_OK(session->StopEditOperation());
      CHECK_OK(session->StopEditing(VARIANT_TRUE));
    });
  }
  Ref<IKVPoint> NextPoint() { return NewPoint(os::Digits(++last_).c_str()); }
  void Chain(int count) {
    auto from = NextPoint();
    CHECK_OK(from->AddCoordinate(NewCoordinate(1000, 1000)));
    Store(from);
    for (int i = 0; i < count; ++i) {
      const auto to = NextPoint();
      const auto leg = Measure(from, to, i % 100, 1);
      const auto computation = NewComputation<ICOGODirDist>(u"COGO_DirDist");
      CHECK_OK(computation->put_DirectionDistance(leg));
      CHECK_OK(Compute(computation, to));
      from = to;
    }
  }
  int last_ = 0;
};

TEST_F(Packages, Points) {
  constexpr int kPoints = 100'000;
  const auto pointClass = Class<ISurveyPointClass>(u"Point");
  const auto coordinateClass = Class<ICoordinateClass>(u"Coordinate");
  std::vector<Ref<ISurveyPoint>> points;
  Ref<IStoreSurveyObjects> buffer;
  CHECK_OK(dataset->StoreSurveyObjects(VARIANT_TRUE, buffer.Out()));
  double manage = 0;
  const double all = Edit([&] {
    for (int i = 0; i < kPoints; ++i) {
      auto& point = points.emplace_back();
      CHECK_OK(pointClass->NewSurveyPoint(survey, point.Out()));
      CHECK_OK(point.As<IKVPoint>()->put_Name(String(os::Digits(i)).get()));
      // A row holds 100 points: point 250 gets 1050 and 1051 here and 2002 as the second value,
      // since i / 100 drops the remainder.
      for (const double x : {1000 + i % 100, 1001 + i % 100}) {
        Ref<ICoordinate> coordinate;
        CHECK_OK(coordinateClass->NewCoordinate(survey, coordinate.Out()));
        CHECK_OK(coordinate->SetPosition(Variant(x), Variant(2000.0 + i / 100), Variant()));
        CHECK_OK(buffer->Store(coordinate));
        CHECK_OK(point.As<IKVPoint>()->AddCoordinate(coordinate.As<IKVCoordinate>()));
      }
      CHECK_OK(buffer->Store(point));
    }
    // Flushed before the inner clock starts, so that the time it takes counts as storing.
    CHECK_OK(buffer->Flush());
    manage = Seconds([&] {
      Ref<ISurveyObjectSketch> sketch;
      CHECK_OK(dataset->CreateSketch(sketch.Out()));
      for (const auto& point : points) CHECK_OK(sketch->AddObject(point));
      CHECK_OK(sketch->Update(nullptr));
    });
  });
  // The inner time lies within the outer one: 12 s in all with 3 s of managing leave 9 s, printed
  // as 0.33 times.
  const double store = all - manage;
  std::printf("100,000 points with two coordinates: stored in %.2f s, managed in %.2f times that\n", store,
              manage / store);
}

TEST_F(Packages, Computations) {
  const double few = Edit([&] { Chain(1'000); });
  // Runs in the dataset that already holds the first chain; last_ goes on from its 1,001 points,
  // so no name comes twice. Time that grows in step with the length gives about 10.
  const double many = Edit([&] { Chain(10'000); });
  std::printf("10,000 chained computations: %.2f s, %.1f times as long as 1,000\n", many, many / few);
}

}  // namespace
