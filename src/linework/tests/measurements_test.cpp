/*
 * Checks how measurements between survey points are drawn, named and deleted, and that a scale
 * correction survives saving and loading. The drawing tests create points, measure between them
 * and compare the resulting geometry with known coordinates. Points and measurements go into the
 * fixture's current survey, so a test that needs another projection replaces that member before
 * its first NewPoint. Directions are in gradians clockwise from north: 100 is east, 200 is south.
 */
#include "com/stream.h"
#include "linework/testing/cogo_dataset.h"

namespace {

using namespace package_testing;

struct Measurements : CogoDataset {
  // As x y x y ...
  std::vector<double> ShapeOf(const Ref<ICOGOSimpleMeas>& measurement) {
    Ref<IHostGeometry> shape;
    std::vector<double> places;
    // Stays 0 for a shape that isn't a point collection, so the result is empty and the loop
    // doesn't touch the null pointer.
    int32_t count = 0;
    EXPECT_EQ(measurement.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
    EXPECT_EQ(measurement.As<IGraphicsObject>()->get_GeometryCopy(shape.Out()), S_OK);
    const auto vertices = shape.As<IHostPointCollection>();
    if (vertices) vertices->get_PointCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IHostPoint> vertex;
      double x = 0, y = 0;
      EXPECT_EQ(vertices->get_Point(i, vertex.Out()), S_OK);
      EXPECT_EQ(vertex->QueryCoords(&x, &y), S_OK);
      // Rounded to hundredths so that callers can compare whole vectors with ==, although the
      // geometry may carry tiny errors.
      places.push_back(std::round(x * 100) / 100);
      places.push_back(std::round(y * 100) / 100);
    }
    return places;
  }
  std::u16string NameOf(const Ref<ICOGOSimpleMeas>& measurement) {
    String name;
    EXPECT_EQ(measurement.As<ISurveyObjectName>()->get_ObjectName(name.Out()), S_OK);
    // Without a space find returns npos, and substr then keeps the whole name.
    return name.str().substr(0, name.str().find(u' '));
  }
};

TEST_F(Measurements, AreDrawnAsTheyWereMeasured) {
  const auto a = NewPoint(u"A", 100, 200), b = NewPoint(u"B", 150, 200);
  using Places = std::vector<double>;
  const auto segment = Measure(a, b, 100, 50);
  EXPECT_EQ(ShapeOf(segment), Places({100, 200, 150, 200}));
  // 10 east and 5 south, drawn as two legs: from (100, 200) to (110, 200), then down to (110,
  // 195).
  const auto difference = Measure(a, nullptr, kNone, 10, -5, voskSurveyCOGOMeasurementVector);
  EXPECT_EQ(ShapeOf(difference), Places({100, 200, 110, 200, 110, 195}));
  // To the edge of what the dataset can hold; a second point shows the way.
  const auto direction = Measure(a, nullptr, 200, kNone, kNone, voskSurveyCOGOMeasurementDirection);
  EXPECT_EQ(ShapeOf(direction), Places({100, 200, 100, 0}));
  // The value says 0, north, yet the line runs west through A to the edge at x = 0: the second
  // point outweighs it.
  const auto sight = Measure(b, a, 0, kNone, kNone, voskSurveyCOGOMeasurementDirection);
  EXPECT_EQ(ShapeOf(sight), Places({150, 200, 0, 200}));

  EXPECT_EQ(NameOf(segment), u"Segment");
  EXPECT_EQ(NameOf(difference), u"Vector");
  EXPECT_EQ(segment->put_SubType(static_cast<voskSurveyCOGOMeasurementType>(5)), E_INVALIDARG);
  EXPECT_EQ(NameOf(segment), u"Segment");
}

// The dataset has another one, in which north lies elsewhere.
TEST_F(Measurements, DirectionsAreThoseOfTheirProject) {
  const Ref<IHostSpatialReference> zone = ProjectedReference(26911);
  survey = NewSurvey(u"Zone", zone);
  const auto from = NewPoint(u"C", 500000, 4000000), to = NewPoint(u"D", 503000, 4004000);
  // Without a second point the line must pass 1000 m due east of C by the zone's own grid. With D
  // given it must pass through D, whatever the value 100 says.
  for (const auto& [second, x, y] : {std::tuple(Ref<IKVPoint>(), 501000, 4000000), {to, 503000, 4004000}}) {
    const auto direction = Measure(from, second, 100, kNone, kNone, voskSurveyCOGOMeasurementDirection);
    Ref<IHostGeometry> shape;
    EXPECT_EQ(direction.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
    EXPECT_EQ(direction.As<IGraphicsObject>()->get_GeometryCopy(shape.Out()), S_OK);
    // The expected places are zone coordinates, so the shape is brought into the zone before the
    // distance is taken.
    ASSERT_EQ(shape->Project(zone), S_OK);
    double away = 1;
    EXPECT_EQ(shape.As<IHostGeometryProximity>()->ReturnDistance(
                  geodb::testing::NewPoint(x, y).As<IHostGeometry>(), &away),
              S_OK);
    EXPECT_NEAR(away, 0, 0.01);
  }
}

// The project is in feet, its dataset in metres as what was measured.
TEST_F(Measurements, DifferencesKeepTheirSizeInAnyProject) {
  survey = NewSurvey(u"Feet", ProjectedReference(2227));
  // 3937 US survey feet are exactly 1200 m, so this point lies at (1200, 2400) in the dataset.
  // Taken as feet, the difference of 10 would shrink to about 3.05 there.
  const auto from = NewPoint(u"F", 3937, 7874);
  EXPECT_EQ(ShapeOf(Measure(from, nullptr, kNone, 10, -5, voskSurveyCOGOMeasurementVector)),
            std::vector<double>({1200, 2400, 1210, 2400, 1210, 2395}));
}

TEST_F(Measurements, GoWithTheComputationMadeForThem) {
  const auto a = NewPoint(u"A", 100, 200), b = NewPoint(u"B");
  const auto angle = Combine(Measure(a, b, 0, kNone), Measure(a, b, kNone, 10), 100);
  const auto computation = NewComputation<ICOGODeflAngleDist>(u"COGO_DeflAngleDist");
  EXPECT_EQ(computation->put_DeflectionAngle(angle), S_OK);
  EXPECT_EQ(Compute(computation, b), S_OK);
  EXPECT_EQ(computation.As<ISurveyObject>()->Delete(), S_OK);
  VARIANT_BOOL deleted = VARIANT_FALSE;
  // The reference held here outlives the deletion, so the angle itself can be asked whether it
  // went along with its computation.
  EXPECT_EQ(angle.As<ISurveyObject>()->IsDeleted(&deleted), S_OK);
  EXPECT_TRUE(deleted);
  // One that was never finished.
  const auto unfinished = NewComputation<ICOGODirDirInter>(u"COGO_DirDirInter");
  EXPECT_EQ(unfinished.As<ISurveyObject>()->Delete(), S_OK);
}

TEST(GroundToGrid, IsStoredWithTheSurvey) {
  const auto settings = New<ISurveyExtensionCOGOPkg>(CLSID_SurveyExtensionCOGOPkg);
  const Ref<IStream> stream = com::NewMemoryStream();
  uint64_t size = 0;
  EXPECT_EQ(settings->put_ScaleCorrection(Variant(0.9996)), S_OK);
  EXPECT_EQ(settings.As<IPersistStream>()->Save(stream, true), S_OK);
  EXPECT_EQ(stream->GetSize(&size), S_OK);
  EXPECT_EQ(size, 22);
  const auto read = New<ISurveyExtensionCOGOPkg>(CLSID_SurveyExtensionCOGOPkg);
  // Saving leaves the position behind the last byte; loading has to begin at the first.
  EXPECT_EQ(stream->Seek(0, STREAM_SEEK_SET, nullptr), S_OK);
  EXPECT_EQ(read.As<IPersistStream>()->Load(stream), S_OK);
  EXPECT_EQ(Number(read, &ISurveyExtensionCOGOPkg::get_ScaleCorrection), 0.9996);
}

}  // namespace
