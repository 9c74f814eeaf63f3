// Ten thousand measurements on the map, with their lengths written beside them, against the search for them.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>

#include "bench/measure.h"
#include "common/renderers/testing/drawn_map.h"
#include "idl/linecraft.h"
#include "linework/testing/cogo_dataset.h"

namespace {

using namespace package_testing;

using Bench = CogoDataset;
TEST_F(Bench, Measurements) {
  constexpr int kCount = 10000;
  const Ref<IHostSpatialReference> reference = ProjectedReference(26943);
  const auto measurements = Class<ISimpleMeasurementClass>(u"COGOSimpleMeas");
  Ref<IStoreSurveyObjects> store;
  CHECK_OK(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
  for (int i = 0; i < kCount; ++i) {  // 8 metres long, in squares of 10, and in all directions as real ones
    // Measurement 1234 lies in column 34 and row 12, so its middle is at 345, 125. The direction
    // grows by a tenth of a degree each time and is 123.4 degrees here.
    const double x = i % 100 * 10 + 5, y = i / 100 * 10 + 5, direction = i * std::numbers::pi / 1800;
    // Half the length to either side of the middle. As 4 is less than the 5 metres to the edge, no
    // line leaves its square, whatever its direction.
    const double east = 4 * std::sin(direction), north = 4 * std::cos(direction);
    Ref<ISimpleMeasurement> made;
    CHECK_OK(measurements->NewSimpleMeasurement(survey, made.Out()));
    CHECK_OK(made.As<ICOGOSimpleMeas>()->put_SubType(voskSurveyCOGOMeasurementSegment));
    CHECK_OK(made.As<ICOGOSimpleMeas>()->put_Distance(Variant(8.0)));
    CHECK_OK(made.As<IGraphicsObject>()->putref_Geometry(
        map::testing::Line({{x - east, y - north}, {x + east, y + north}})));
    CHECK_OK(store->Store(made));
  }
  // Everything has to be written before the search below, which expects to find all kCount of
  // them.
  CHECK_OK(store->Flush());

  const auto renderer = New<ICOGOMeasurementRenderer>(CLSID_COGOMeasurementRenderer);
  // The 100 by 100 squares fill exactly this extent, so a search that finds fewer than kCount is
  // wrong.
  const auto view = Inside(reference, 0, 0, 1000, 1000);
  view->put_SpatialRel(hostRelationEnvelopeIntersects);
  map::testing::Sheet sheet(1000, 1000);
  sheet.Show(0, 0, 1000, 1000, reference);
  CHECK_OK(renderer->Init(dataset, VARIANT_TRUE, nullptr));
  const auto compare = [&](const char* drawn) {
    // Larger than any real time, so the first round replaces both.
    double search = 1e12, draw = 1e12;
    for (int i = 0; i < 20; ++i) {  // in turns, so that both see the same machine
      search = std::min(search, Seconds([&] {
                          Ref<IEnumSurveyObject> found;
                          int count = 0;
                          CHECK_OK(renderer->Search(1, view, VARIANT_TRUE, nullptr, found.Out()));
                          // Walking through the results belongs to the search time, since Search
                          // itself hands out just an enumerator.
                          for (Ref<ISurveyObject> object; found->Next(object.Out()) == S_OK && object;)
                            ++count;
                          // A failed ASSERT_EQ leaves the timed lambda alone: the test is marked
                          // as failed, but the rounds go on.
                          ASSERT_EQ(count, kCount);
                        }));
      draw = std::min(draw, Seconds([&] { DrawMap(&sheet, renderer, drawn); }));
    }
    std::printf("10,000 %s drawn: %.0f ms, %.1f times the search\n", drawn, draw * 1e3, draw / search);
  };
  compare("measurements");
  Ref<ISurveyTextRendererProperties> texts;
  CHECK_OK(renderer->get_DirectionAndDistanceTextRendererProperties(texts.Out()));
  // Same renderer, same view, now with text: the difference between the two printed lines is what
  // the labels cost.
  Label(texts, u"[Length]");
  compare("labelled measurements");
}

}  // namespace
