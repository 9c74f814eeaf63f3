// Measurements: the points they relate, and the shapes that follow from these.
#include "fieldstore/testing/survey_workspace.h"
#include "idl/host_display.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// The members are made from top to bottom and each needs the one before it: the dataset its
// workspace, the points their dataset. The survey comes from the constructor, once the dataset is
// there.
struct Measurements : testing::Test {
  Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
  Ref<ISurveyClass> points = NewClass(dataset, u"Points", voskSurveySOSurveyPoint);
  Ref<ISurvey> survey;

  Measurements() {
    EXPECT_EQ(dataset->CreateSurvey(String(u"Roads").get(), nullptr, nullptr, survey.Out()), S_OK);
  }

  Ref<ISurveyClass> NewShapedClass(const char16_t* name, voskSurveyObjectType type, HostGeometryType shape) {
    return NewClass(dataset, name, type, nullptr, shape);
  }
  // Sets the place directly instead of relating a coordinate, so the point has a shape that
  // nothing backs up. AreDrawnHitAndRedrawn relies on this.
  Ref<ISurveyPoint> NewPointAt(double x, double y) {
    Ref<ISurveyPoint> point;
    EXPECT_EQ(points.As<ISurveyPointClass>()->NewSurveyPoint(survey, point.Out()), S_OK);
    EXPECT_EQ(point.As<IGraphicsObject>()->putref_Geometry(NewPoint(x, y)), S_OK);
    EXPECT_EQ(point->Store(), S_OK);
    return point;
  }
  // Asks the class which kind it is. What isn't a simple measurement class is taken for a
  // composite one, so other classes must not be passed.
  Ref<ISurveyObject> NewMeasurement(ISurveyClass* surveyClass) {
    if (const auto simple = com::Query<ISimpleMeasurementClass>(surveyClass)) {
      Ref<ISimpleMeasurement> measurement;
      EXPECT_EQ(simple->NewSimpleMeasurement(survey, measurement.Out()), S_OK);
      return measurement;
    }
    Ref<ICompositeMeasurement> measurement;
    EXPECT_EQ(com::Query<ICompositeMeasurementClass>(surveyClass)
                  ->NewCompositeMeasurement(survey, measurement.Out()),
              S_OK);
    return measurement;
  }
};

// "1,2 3,4"; "none" without a shape.
std::string ShapeOf(ISurveyObject* object) {
  Ref<IHostGeometry> shape;
  // Brings the shape up to date with the relations first; without this, one added just before
  // wouldn't show.
  EXPECT_EQ(com::Query<IGraphicsObject>(object)->ManageGeometry(nullptr), S_OK);
  EXPECT_EQ(com::Query<IGraphicsObject>(object)->get_Geometry(shape.Out()), S_OK);
  if (!shape) return "none";
  std::string text;
  const auto add = [&](IHostPoint* point) {
    double x = 0, y = 0;
    point->QueryCoords(&x, &y);
    // The cast cuts off decimals, which is fine for the whole numbers used here.
    text += (text.empty() ? "" : " ") + std::to_string(static_cast<int>(x)) + "," +
            std::to_string(static_cast<int>(y));
  };
  if (const auto point = shape.As<IHostPoint>()) {
    add(point);
    return text;
  }
  const auto vertices = shape.As<IHostPointCollection>();
  int32_t count = 0;
  EXPECT_EQ(vertices->get_PointCount(&count), S_OK);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostPoint> point;
    vertices->get_Point(i, point.Out());
    add(point);
  }
  return text;
}

TEST_F(Measurements, TakeTheShapeOfTheirPoints) {
  const Ref<ISurveyPoint> a = NewPointAt(1, 2), b = NewPointAt(3, 4), c = NewPointAt(5, 6);
  // Two kinds of points without a place, one with no geometry and one with an empty geometry. Both
  // must be skipped, so a measurement related to nothing else has no shape.
  Ref<ISurveyPoint> shapeless, empty;
  points.As<ISurveyPointClass>()->NewSurveyPoint(survey, shapeless.Out());
  ASSERT_EQ(shapeless->Store(), S_OK);
  points.As<ISurveyPointClass>()->NewSurveyPoint(survey, empty.Out());
  ASSERT_EQ(empty.As<IGraphicsObject>()->putref_Geometry(New<IHostGeometry>(CLSID_HostPoint)), S_OK);
  ASSERT_EQ(empty->Store(), S_OK);
  // What ShapeOf gives with one usable point, and after all relations are added.
  struct Case {
    voskSurveyObjectType type;
    HostGeometryType shape;
    const char *one, *all;
  };
  // The points are added as a, c, b and a again with another type, but come out as a, a, b, c, so
  // the order follows the points and not the calls. A simple measurement repeats a point for each
  // relation, a composite one takes it once. As a single point, the simple one lies at the last,
  // 5,6, and the composite one at the first, 1,2. A polyline needs two points, hence "none" for
  // one.
  const Case cases[] = {
      {voskSurveySOSimpleMeasurement, hostGeometryPoint, "1,2", "5,6"},
      {voskSurveySOSimpleMeasurement, hostGeometryMultipoint, "1,2", "1,2 1,2 3,4 5,6"},
      {voskSurveySOSimpleMeasurement, hostGeometryPolyline, "none", "1,2 1,2 3,4 5,6"},
      {voskSurveySOCompositeMeasurement, hostGeometryPoint, "1,2", "1,2"},
      {voskSurveySOCompositeMeasurement, hostGeometryMultipoint, "1,2", "1,2 3,4 5,6"},
      {voskSurveySOCompositeMeasurement, hostGeometryPolyline, "none", "1,2 3,4 5,6"},
  };
  char16_t name[] = u"Class0";
  for (const Case& expected : cases) {
    SCOPED_TRACE(std::to_string(expected.type) + " as " + std::to_string(expected.shape));
    // Gives each case a class name of its own, from Class1 to Class6. The digit is a single
    // character, so this works for up to nine cases.
    ++name[5];
    const Ref<ISurveyObject> measurement =
        NewMeasurement(NewShapedClass(name, expected.type, expected.shape));
    const Ref<IRelsEdit> relations = measurement.As<IRelsEdit>();
    EXPECT_EQ(relations->AddRel(shapeless, 0, VARIANT_TRUE), S_OK);
    EXPECT_EQ(relations->AddRel(empty, 0, VARIANT_TRUE), S_OK);
    EXPECT_EQ(ShapeOf(measurement), "none");
    EXPECT_EQ(relations->AddRel(a, 1, VARIANT_TRUE), S_OK);
    EXPECT_EQ(ShapeOf(measurement), expected.one);
    EXPECT_EQ(relations->AddRel(c, 1, VARIANT_TRUE), S_OK);
    EXPECT_EQ(relations->AddRel(b, 1, VARIANT_TRUE), S_OK);
    EXPECT_EQ(relations->AddRel(a, 2, VARIANT_TRUE), S_OK);
    EXPECT_EQ(ShapeOf(measurement), expected.all);
    EXPECT_EQ(measurement->Store(), S_OK);
  }
}

TEST_F(Measurements, AreGroupedAndGoInOrder) {
  const Ref<ISurveyClass> distances = NewShapedClass(u"Distances", voskSurveySOSimpleMeasurement,
                                                     hostGeometryPolyline),
                          setups =
                              NewShapedClass(u"Setups", voskSurveySOCompositeMeasurement, hostGeometryPoint);
  const Ref<ISurveyPoint> point = NewPointAt(1, 2);
  const Ref<ISurveyObject> distance = NewMeasurement(distances), setup = NewMeasurement(setups);
  EXPECT_EQ(distance.As<IRelsEdit>()->AddRel(point, 3, VARIANT_TRUE), S_OK);
  ASSERT_EQ(distance->Store(), S_OK);
  // Reads as measurement 1 of class 2, point 1 of class 1, relation type 3 and active. The -1 is
  // VARIANT_TRUE; the inactive relation further down ends in 0.
  EXPECT_EQ(Rows(workspace, u"SDB_1_SM2SP", 1), "1,2,1,1,3,-1");
  // A setup groups distances and not the other way round.
  EXPECT_EQ(distance.As<IRelsEdit>()->AddRel(setup, 1, VARIANT_TRUE), E_INVALIDARG);

  const Ref<IRelSet> parts = New<IRelSet>(CLSID_RelSet);
  parts->AddRel(point, 1, VARIANT_TRUE);
  parts->AddRel(distance, 2, VARIANT_FALSE);
  EXPECT_EQ(setup.As<IRelsEdit>()->AddRels(parts), S_OK);
  ASSERT_EQ(setup->Store(), S_OK);
  EXPECT_EQ(Rows(workspace, u"SDB_1_CM2SP", 1) + " " + Rows(workspace, u"SDB_1_CM2SM", 1),
            "1,3,1,1,1,-1 1,3,1,2,2,0");

  // All relations are added or none.
  const Ref<IRelSet> halfKnown = New<IRelSet>(CLSID_RelSet);
  // The new point alone would be accepted, but the setup already has the distance with type 2, so
  // the whole set is refused.
  halfKnown->AddRel(NewPointAt(3, 4), 1, VARIANT_TRUE);
  halfKnown->AddRel(distance, 2, VARIANT_TRUE);
  EXPECT_EQ(setup.As<IRelsEdit>()->AddRels(halfKnown), E_INVALIDARG);

  // A change of relations alone is no change of the measurement.
  int32_t before = 0, after = 0;
  VARIANT_BOOL modified = VARIANT_FALSE;
  EXPECT_EQ(setup->get_LatestModified(&before), S_OK);
  EXPECT_EQ(setup.As<IRelsEdit>()->ModifyRelActive(1, 2, 2, VARIANT_TRUE), S_OK);
  // The relation to the distance was changed, not one to a point. That this is false also shows
  // that nothing of the refused set was left behind.
  EXPECT_EQ(setup.As<IRelsEdit>()->RelsModified(voskSurveySOSurveyPoint, &modified), S_OK);
  EXPECT_FALSE(modified);
  EXPECT_EQ(setup.As<IRelsEdit>()->RelsModified(voskSurveySOAny, &modified), S_OK);
  EXPECT_TRUE(modified);
  ASSERT_EQ(setup->Store(), S_OK);
  EXPECT_EQ(setup->get_LatestModified(&after), S_OK);
  EXPECT_EQ(before, after);

  Ref<IEnumSurveyObject> users;
  Ref<ISurveyObject> user;
  // Followed from the other end: the setup holds the relation, but the distance can be asked who
  // uses it.
  EXPECT_EQ(distance->get_RelObjects(voskSurveySOCompositeMeasurement, -1, users.Out()), S_OK);
  EXPECT_EQ(users->Next(user.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(user, setup));
  EXPECT_EQ(distance->get_RelObjects(voskSurveySOCoordinate, -1, users.Out()), E_INVALIDARG);

  // What is still used can't be deleted. The setup has to go first, as it uses both; then the
  // distances with their class, and the point last.
  EXPECT_EQ(point->Delete(), E_FAIL);
  EXPECT_EQ(distance->Delete(), E_FAIL);
  EXPECT_EQ(setup->Delete(), S_OK);
  EXPECT_EQ(distances->Delete(), S_OK);
  EXPECT_EQ(
      Rows(workspace, u"SDB_1_SM2SP") + Rows(workspace, u"SDB_1_CM2SP") + Rows(workspace, u"SDB_1_CM2SM"),
      "");
  EXPECT_EQ(point->Delete(), S_OK);
}

// ---- on the map

class DisplayLog final : public com::Object<DisplayLog, IHostDisplay> {
 public:
  // One word for each symbol set and shape drawn, in order. The drawing calls a test isn't meant
  // to reach answer E_NOTIMPL and leave no word.
  std::string text;
  HRESULT get_DisplayTransformation(IHostDisplayTransformation**) override { return E_NOTIMPL; }
  HRESULT putref_Filter(IHostDisplayFilter*) override { return E_NOTIMPL; }
  HRESULT StartDrawing(uint32_t, int16_t) override { return E_NOTIMPL; }
  HRESULT FinishDrawing() override { return E_NOTIMPL; }
  HRESULT get_hDC(uint32_t*) override { return E_NOTIMPL; }
  HRESULT get_DrawingExtent(IHostEnvelope**) override { return E_NOTIMPL; }
  HRESULT DrawPolygon(IHostGeometry*) override { return E_NOTIMPL; }
  HRESULT DrawText(IHostGeometry*, BSTR) override { return E_NOTIMPL; }
  HRESULT SetSymbol(IHostSymbol*) override {
    text += "symbol ";
    return S_OK;
  }
  HRESULT DrawPoint(IHostGeometry*) override {
    text += "point ";
    return S_OK;
  }
  HRESULT DrawMultipoint(IHostGeometry*) override {
    text += "points ";
    return S_OK;
  }
  HRESULT DrawPolyline(IHostGeometry*) override {
    text += "line ";
    return S_OK;
  }
};

TEST_F(Measurements, AreDrawnHitAndRedrawn) {
  const Ref<ISurveyPoint> point = NewPointAt(1, 2);
  const Ref<IGraphicsObject> graphics = point.As<IGraphicsObject>();
  const Ref<DisplayLog> display = com::Make<DisplayLog>();
  const auto draw = [&](int32_t phase, int32_t style = 1) {
    return graphics->Draw(phase, display, nullptr, VARIANT_FALSE, nullptr, style);
  };
  EXPECT_EQ(draw(1), S_OK);
  // Another phase or style is turned down before anything is drawn, so the log holds the single
  // point of the first call. No symbol was passed, and none is set.
  EXPECT_EQ(draw(3), E_NOTIMPL);
  EXPECT_EQ(draw(1, 2), E_NOTIMPL);
  EXPECT_EQ(display->text, "point ");

  VARIANT_BOOL hit = VARIANT_FALSE;
  double distance = 0;
  // 1,3 is one unit from the point and within the tolerance of 2, while 100,3 is 99 units off. A
  // miss gives S_FALSE, which FAILED doesn't catch, so callers have to look at hit.
  EXPECT_EQ(graphics->HitTest(NewPoint(1, 3), 2, &distance, &hit), S_OK);
  EXPECT_TRUE(hit);
  EXPECT_EQ(graphics->HitTest(NewPoint(100, 3), 2, &distance, &hit), S_FALSE);
  EXPECT_FALSE(hit);

  // Where it was and where it is have to be drawn anew. A point without coordinates has no place.
  const Ref<IHostEnvelope> area = New<IHostEnvelope>(CLSID_HostEnvelope);
  Ref<IHostEnvelope> extent;
  double bounds[4] = {};
  // The point has no coordinate to take a place from, so its shape goes. The area still gets the
  // old place, with 1 as its least x and 2 as its greatest y, because the map has to be cleared
  // there.
  EXPECT_EQ(graphics->ManageGeometry(area), S_OK);
  EXPECT_EQ(area->QueryCoords(&bounds[0], &bounds[1], &bounds[2], &bounds[3]), S_OK);
  EXPECT_EQ(bounds[0], 1);
  EXPECT_EQ(bounds[3], 2);
  EXPECT_EQ(graphics->get_Extent(extent.Out()), S_OK);
  EXPECT_FALSE(extent);
  ASSERT_EQ(point->Delete(), S_OK);
  EXPECT_EQ(draw(1), E_SDB_OBJECTDELETED);
}

}  // namespace
