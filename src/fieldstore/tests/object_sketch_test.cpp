// A sketch collects what an edit has touched and brings all that is drawn from it up to date.
#include "com/events.h"
#include "fieldstore/testing/survey_objects.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// Sketches what is stored, as editing code does.
class Collector final : public com::Object<Collector, ISurveyClassEvents> {
 public:
  // No reference is held, so the sketch has to live until the events are unadvised.
  com::Borrowed<ISurveyObjectSketch> sketch;
  int changes = 0;

  HRESULT OnCreate(ISurveyObject*) override { return S_OK; }
  // This also runs in the middle of Update, when the sketch stores a line. The object is then
  // handed back to the sketch that is just working on it.
  HRESULT OnChange(ISurveyObject* Object) override {
    ++changes;
    return sketch->AddObject(Object);
  }
  HRESULT OnDelete(ISurveyObject* Object) override { return sketch->AddObject(Object); }
};

struct Sketches : SurveyObjects {
  Ref<ISurveyClass> lines =
      NewClass(dataset, u"Lines", voskSurveySOSimpleMeasurement, nullptr, hostGeometryPolyline);
  Ref<ISurveyObjectSketch> sketch;

  Sketches() { EXPECT_EQ(dataset->CreateSketch(sketch.Out()), S_OK); }

  // The order matters: the geometry is made from the related coordinate, and the row is stored
  // with that geometry. The point then has an extent before a sketch sees it.
  Ref<ISurveyPoint> PointWith(ICoordinate* coordinate) {
    const Ref<ISurveyPoint> point = NewPoint();
    EXPECT_EQ(Relate(point, coordinate, 0), S_OK);
    EXPECT_EQ(point.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
    EXPECT_EQ(point->Store(), S_OK);
    return point;
  }
  // "xmin,ymin,xmax,ymax"
  static std::string Text(IHostEnvelope* extent) {
    double bounds[4] = {};
    if (!extent || FAILED(extent->QueryCoords(&bounds[0], &bounds[1], &bounds[2], &bounds[3]))) return "none";
    std::string text;
    // Fractions are cut off, so tests should use whole coordinates.
    for (const double bound : bounds)
      text += (text.empty() ? "" : ",") + std::to_string(static_cast<int>(bound));
    return text;
  }
  // The area starts out empty, and "none" means that Update has found nothing to redraw.
  std::string Update() {
    const Ref<IHostEnvelope> area = New<IHostEnvelope>(CLSID_HostEnvelope);
    VARIANT_BOOL empty = VARIANT_FALSE;
    EXPECT_EQ(sketch->Update(area), S_OK);
    EXPECT_EQ(area->get_IsEmpty(&empty), S_OK);
    return empty ? "none" : Text(area);
  }
  static std::string ExtentOf(IUnknown* object) {
    Ref<IHostEnvelope> extent;
    EXPECT_EQ(com::Query<IGraphicsObject>(object)->get_Extent(extent.Out()), S_OK);
    return Text(extent);
  }
  // A failing call leaves -1, which no real count can be.
  static int32_t Count(IIDSet* ids) {
    int32_t count = -1;
    EXPECT_EQ(ids->get_Count(&count), S_OK);
    return count;
  }
};

TEST_F(Sketches, BringWhatDependsUpToDate) {
  const Ref<ICoordinate> coordinate = NewCoordinate(10, 10);
  const Ref<ISurveyPoint> p = PointWith(coordinate), q = PointWith(NewCoordinate(20, 30));
  Ref<ISimpleMeasurement> line;
  ASSERT_EQ(lines.As<ISimpleMeasurementClass>()->NewSimpleMeasurement(roads, line.Out()), S_OK);
  EXPECT_EQ(sketch->AddObject(line), E_INVALIDARG);  // nobody could find it again
  EXPECT_EQ(Relate(line, p, 1), S_OK);
  EXPECT_EQ(Relate(line, q, 2), S_OK);
  EXPECT_EQ(line.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
  ASSERT_EQ(line->Store(), S_OK);

  Ref<IIDSet> sketched;
  String ids;
  // The set is fetched while the sketch is still empty and isn't fetched again. The counts further
  // down show that it follows the sketch.
  ASSERT_EQ(sketch->get_IDSet(points, sketched.Out()), S_OK);
  EXPECT_EQ(sketched->get_QueryString(800, ids.Out()), S_OK);
  EXPECT_EQ(Count(sketched) + ids.view().size(), 0);
  EXPECT_EQ(Update(), "none");

  const Ref<Collector> collector = com::Make<Collector>();
  uint32_t cookie = 0;
  collector->sketch = sketch.get();
  // Only the class of the lines is listened to, so changes counts no points.
  ASSERT_EQ(com::Advise(lines, collector, ISurveyClassEvents::iid, &cookie), S_OK);
  EXPECT_EQ(coordinate->SetPosition(Variant(50.), Variant(60.), Variant()), S_OK);
  ASSERT_EQ(coordinate->Store(), S_OK);
  // The coordinate is all the sketch is told of. From it the point with ID 1 is found at once, and
  // the line that hangs on this point is brought along by Update.
  EXPECT_EQ(sketch->AddObject(coordinate), S_OK);
  EXPECT_EQ(Count(sketched), 1);
  EXPECT_EQ(sketched->get_QueryString(800, ids.Out()), S_OK);
  EXPECT_EQ(ids, u"1");

  // The area covers the old places and the new ones. The point went from 10,10 to 50,60, and the
  // line from 10,10,20,30 to 20,30,50,60, which together gives 10,10,50,60.
  EXPECT_EQ(Update(), "10,10,50,60");
  EXPECT_EQ(ExtentOf(p), "50,60,50,60");
  EXPECT_EQ(ExtentOf(line), "20,30,50,60");
  // The line was stored once by Update, and nobody else has stored it since the collector began to
  // listen.
  EXPECT_EQ(collector->changes, 1);
  EXPECT_EQ(Update(), "none");  // what it stores itself is not touched anew

  // Of a deleted object there is the place where it was.
  ASSERT_EQ(line->Delete(), S_OK);
  // The test hasn't added the line itself: Delete raised OnDelete, and the collector passed it on.
  EXPECT_EQ(Update(), "20,30,50,60");
  EXPECT_EQ(Update(), "none");
  EXPECT_EQ(sketch->AddObject(line), S_OK) << "by who has deleted it";
  EXPECT_EQ(Update(), "20,30,50,60");
  EXPECT_EQ(sketch->Clear(), S_OK);
  EXPECT_EQ(Count(sketched), 0);
  // The collector has to stop listening before the sketch goes, because it only borrows it.
  ASSERT_EQ(com::Unadvise(lines, ISurveyClassEvents::iid, &cookie), S_OK);
  sketch.Reset();
  EXPECT_EQ(sketched->AddID(7, nullptr), S_OK);  // a set of its own from now on
  EXPECT_EQ(Count(sketched), 1);
}

TEST_F(Sketches, SayWhenAPointLeavesTheDataset) {
  const Ref<ICoordinate> far = NewCoordinate(10, 10);
  const Ref<ISurveyPoint> p = PointWith(far), q = PointWith(NewCoordinate(20, 20));
  // The coordinate itself may lie outside and is stored without complaint. The point that takes
  // its geometry from it can't follow.
  EXPECT_EQ(far->SetPosition(Variant(5000.), Variant(60.), Variant()), S_OK);
  ASSERT_EQ(far->Store(), S_OK);
  EXPECT_EQ(sketch->AddObject(p), S_OK);
  EXPECT_EQ(sketch->AddObject(q), S_OK);
  // Null is allowed when the caller doesn't need the area.
  EXPECT_EQ(sketch->Update(nullptr), HOST_E_COORDINATES_OUT_OF_BOUNDS);
  EXPECT_TRUE(LastError().starts_with(u"The geometry of some survey objects could not be updated."));
  // The point keeps its last valid geometry when the new one is refused.
  EXPECT_EQ(ExtentOf(p), "10,10,10,10");

  EXPECT_EQ(far->SetPosition(Variant(15.), Variant(60.), Variant()), S_OK);
  ASSERT_EQ(far->Store(), S_OK);
  // The point hasn't been added again, so the sketch must have kept it after the failure.
  EXPECT_EQ(sketch->Update(nullptr), S_OK);
  EXPECT_EQ(ExtentOf(p), "15,60,15,60");
}

}  // namespace
