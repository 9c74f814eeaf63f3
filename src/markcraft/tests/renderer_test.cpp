// Points on the map: symbols, error ellipses, labels.
#include <cmath>

#include "com/enumeration.h"
#include "com/persist.h"
#include "common/renderers/point_texts.h"
#include "common/renderers/testing/drawn_map.h"
#include "geodb/testing/busy_database.h"
#include "host/testing/map_steps.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"
#include "markcraft/renderer/error_ellipse.h"
#include "markcraft/testing/edited_points.h"
#include "os/text.h"

namespace markcraft {
namespace {

using namespace package_testing;
using map::testing::Sheet;

// Radians in one degree. The ellipse angle is computed in radians, and dividing by this lets the
// table below give it in degrees.
constexpr double kDegree = 0.017453292519943295;

// The accuracy is listed as M0, Qxx, Qxy, Qyy. The half axes are M0 times the roots of the
// matrix's eigenvalues: 2, 4, 0, 1 gives 2 * 2 = 4 and 2 * 1 = 2. The second case shows two rules
// at once: an M0 of 0 counts as 1, and a Qxy too large for its variances is cut to sqrt(1 * 2), so
// the eigenvalues are 3 and 0 and the half axes 1.7321 and 0.
TEST(ErrorEllipse, FollowsFromTheAccuracy) {
  const struct {
    Accuracy accuracy;
    // Map units per ground unit, along x and y separately. In the last case a degree of longitude
    // at latitude 60 is about half as long as one of latitude, so an ellipse lying at 45 degrees
    // on the ground is stretched along x and turns to 24.9.
    AxisScale scale;
    double major, minor, degrees;
  } cases[] = {
      {{2, 4, 0, 1}, {}, 4, 2, 0},
      {{0, 1, 9, 2}, {}, 1.7321, 0, 54.7356},
      {{0.02, 0.5, 0, 0.5}, {10 / 0.3048006096, 10 / 0.3048006096}, 0.4640, 0.4640, 0},
      {{1, 8.5, 7.5, 8.5}, *AngularScale(180, 6378137, 1 / 298.257222101).At(60), 5.745e-5, 1.125e-5, 24.9},
  };
  for (const auto& given : cases) {
    const auto ellipse = ErrorEllipse(given.accuracy, given.scale);
    ASSERT_TRUE(ellipse) << given.major;
    EXPECT_NEAR(ellipse->major, given.major, given.major * 1e-3);
    // The tolerance is taken from the major axis here too, because the minor one may be 0 and
    // would then allow no rounding at all.
    EXPECT_NEAR(ellipse->minor, given.minor, given.major * 1e-3);
    EXPECT_NEAR(ellipse->angle / kDegree, given.degrees, 0.1) << given.major;
  }
  // A negative variance gives no ellipse, and so close to a pole there is no angular scale.
  // Callers get an empty result in both cases and must test it before use.
  EXPECT_FALSE(ErrorEllipse({1, -1, 0, 1}));
  EXPECT_FALSE(AngularScale(180, 6378137, 0).At(-85));
}

// Writes M0 and the cofactors through their setters and stores the coordinate. Qxy is set to 0, so
// the ellipse lies along the axes with half axes M0 * sqrt(Qxx) and M0 * sqrt(Qyy). The point that
// owns the coordinate isn't stored here; the callers do that themselves.
void PutAccuracy(const Ref<IKVCoordinate>& coordinate, double m0, double qxx, double qyy) {
  const auto accuracy = coordinate.As<IStdDevSurveyCoordinate>();
  for (const auto& [put, value] : {std::pair(&IStdDevSurveyCoordinate::put_M0, m0),
                                   {&IStdDevSurveyCoordinate::put_Qxx, qxx},
                                   {&IStdDevSurveyCoordinate::put_Qyy, qyy},
                                   {&IStdDevSurveyCoordinate::put_Qxy, 0.0}})
    EXPECT_EQ((accuracy.get()->*put)(Variant(value)), S_OK);
  EXPECT_EQ(coordinate.As<ISurveyObject>()->Store(), S_OK);
}

// Two points of one survey and one of another, on a map of 200 x 100 metres and pixels.
struct Rendered : PackageDataset {
  Rendered() {
    point = NewPoint(u"7", 50, 50);
    NewPoint(u"8", 150, 50);
    other = NewSurvey(u"Other");
    const Ref<IKVPoint> foreign = NewPoint(u"9", other);
    EXPECT_EQ(foreign->AddCoordinate(NewCoordinate(100, 80, {}, other)), S_OK);
    Store(foreign);
    // One metre is one pixel, but pixel rows count from the top: the foreign point at y = 80 is
    // looked for in row 100 - 80 = 20.
    sheet.Show(0, 0, 200, 100, ProjectedReference(26943));
    // VARIANT_TRUE takes in the points of all surveys, so no list is needed. With VARIANT_FALSE
    // the list decides, and a null list then means none.
    EXPECT_EQ(renderer->Init(dataset, VARIANT_TRUE, nullptr), S_OK);
  }
  void Draw(const char* picture = nullptr) { DrawMap(&sheet, renderer, picture); }
  Ref<IEnumSurvey> Surveys(std::vector<Ref<ISurvey>> list) {
    return com::Make<com::EnumerationOf<IEnumSurvey, ISurvey>>(std::move(list));
  }
  // Joins the display texts of what the renderer finds, in the order of the enumeration, so one
  // string checks both the selection and its order. A search that hands out no enumerator gives an
  // empty string, as does one without hits.
  std::u16string Found(ISurveyObjectFilter* filter) {
    Ref<IEnumSurveyObject> objects;
    std::u16string names;
    EXPECT_EQ(renderer->Search(0, filter, VARIANT_FALSE, nullptr, objects.Out()), S_OK);
    for (Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK && object;) {
      String name;
      EXPECT_EQ(renderer->get_DisplayText(object, name.Out()), S_OK);
      names += name.str();
    }
    return names;
  }
  // Compares with the exact colour of the symbols and ellipses. A pixel blended with its
  // surroundings doesn't count, so the tests ask at centres or straight on an outline.
  bool IsMarked(int x, int y) { return sheet.At(x, y) == 0x0000FF; }

  Ref<IHostSpatialReference> reference = ProjectedReference(26943);
  Ref<IKVPoint> point;
  Ref<ISurvey> other;
  // This and the sheet are made before the constructor's body runs, which already uses both.
  Ref<IKVPointRenderer> renderer = New<IKVPointRenderer>(CLSID_KVPointRenderer);
  Sheet sheet{200, 100};
};

TEST_F(Rendered, ShowsThePointsOfItsSurveys) {
  Draw("points");
  EXPECT_TRUE(IsMarked(50, 50) && IsMarked(150, 50) && IsMarked(100, 20));
  // The outer points are 100 pixels apart, so less than 12 pixels are left for the halves of two
  // symbols. Ellipses or labels shown by default would exceed that.
  EXPECT_LT(sheet.Ink().Width(), 112);
  EXPECT_EQ(Found(nullptr), u"789");

  EXPECT_EQ(renderer->Init(dataset, VARIANT_FALSE, Surveys({survey})), S_OK);
  // The clause is added to the choice of surveys: the survey drops 9 and the clause drops 8, which
  // leaves 7.
  EXPECT_EQ(renderer->put_WhereClause(String(u"Name <> '8'").get()), S_OK);
  Draw();
  EXPECT_TRUE(IsMarked(50, 50) && !IsMarked(150, 50) && !IsMarked(100, 20));
  const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  // A filter narrows what the renderer shows and can't widen it. Only 7 is shown, so excluding it
  // leaves nothing; further down, naming the other survey in the filter doesn't bring back 9.
  filter->put_WhereClause(String(u"Name <> '7'").get());
  EXPECT_EQ(Found(filter), u"");
  filter->put_WhereClause(nullptr);
  filter->put_Surveys(Surveys({other, survey}));
  EXPECT_EQ(Found(filter), u"7");
  filter->put_Surveys(Surveys({other}));
  EXPECT_EQ(Found(filter), u"");

  // The map is now in degrees while the points are in a projected system, so ink appears only if
  // they are transformed. It has to come from 7, as the renderer's survey and clause still hold.
  sheet.Show(-180, -90, 180, 90, map::testing::Reference(4269));
  Draw("earth");
  EXPECT_FALSE(sheet.Ink().Empty());

  EXPECT_EQ(renderer->Init(dataset, VARIANT_FALSE, nullptr), S_OK);
  Draw();
  EXPECT_TRUE(sheet.Ink().Empty());
  EXPECT_EQ(Found(nullptr), u"") << "no survey is switched on";
}

TEST_F(Rendered, ShowsAccuraciesAndNames) {
  // Half axes of 1 * sqrt(9) = 3 metres along x and 1 metre along y. Drawn ten times enlarged,
  // they reach 30 pixels to the left, to 50 - 30 = 20, and 10 upwards, to row 50 - 10 = 40.
  PutAccuracy(CurrentOf(point), 1, 9, 1);
  Store(point);
  EXPECT_EQ(renderer->put_ShowEllipse(VARIANT_TRUE), S_OK);
  Draw("ellipse");
  EXPECT_NEAR(sheet.Ink().left, 20, 1);
  EXPECT_TRUE(IsMarked(50, 40));
  int32_t groups = 0;
  EXPECT_EQ(renderer.As<IHostLegendInfo>()->get_LegendGroupCount(&groups), S_OK);
  EXPECT_EQ(groups, 2);

  Ref<ISurveyTextRendererProperties> texts;
  Ref<IPointTextPosition> position;
  EXPECT_EQ(renderer->get_PointTextRendererProperties(texts.Out()), S_OK);
  const auto labels = Label(texts, u"[Name]");
  EXPECT_EQ(labels.As<ISurveyObjectText>()->get_PointTextPosition(position.Out()), S_OK);
  position->put_XOffset(6);
  // The right edge is set by point 8 at x = 150. Its label moves that edge outwards; once the
  // labels are limited to 7, whose text ends well before it, the edge must be back exactly where
  // it was.
  const int32_t before = sheet.Ink().right;
  Draw("labels");
  EXPECT_GT(sheet.Ink().right, before + 8) << "the label at the right";
  labels->put_WhereClause(String(u"Name = '7'").get());
  Draw();
  EXPECT_EQ(sheet.Ink().right, before);
}

constexpr double kFeet = 3937 / 1200.0;  // US survey feet in a metre

// An accuracy is in the unit of its own project and has to be converted before it is drawn. Both
// rounds describe 2 metres, which ten times enlarged is 20 pixels to each side, 40 in all. Feet
// taken for metres would give about 131.
TEST_F(Rendered, AccuraciesAreInTheUnitOfTheirProject) {
  renderer->put_ShowEllipse(VARIANT_TRUE);
  sheet.Show(2000000, 500000, 2000200, 500100, reference);
  for (const auto& [owner, unit] :
       {std::pair(survey, 1.0), {NewSurvey(u"Feet", ProjectedReference(2227)), kFeet}}) {
    const Ref<IKVPoint> made = NewPoint(u"E", owner);
    const Ref<IKVCoordinate> place = NewCoordinate(2000100 * unit, 500050 * unit, {}, owner);
    PutAccuracy(place, 2 * unit, 1, 1);
    EXPECT_EQ(made->AddCoordinate(place), S_OK);
    Store(made);
    // Showing one survey at a time keeps the point of the first round, which stands in the same
    // place, out of the second picture.
    EXPECT_EQ(renderer->Init(dataset, VARIANT_FALSE, Surveys({owner})), S_OK);
    Draw();
    EXPECT_NEAR(sheet.Ink().Width(), 40, 2) << unit;
  }
}

// What comes free of the map is drawn alone, with what reaches into it from afar.
struct MovedMap : EditedPoints {
  // The point is stored before the editor starts. The renderer is then taken from the map's own
  // layer and not newly made, so that settings changed by a test affect what the editor draws.
  MovedMap() {
    const Ref<IKVPoint> point = NewPoint(u"1", 2000100, 500050);
    PutAccuracy(CurrentOf(point), 3, 1, 1);
    Store(point);
    Start();
    Ref<IHostLayer> layer;
    Ref<ISurveySubLayer> points;
    Ref<ISurveyRenderer> shown;
    VARIANT_BOOL composite = VARIANT_FALSE;
    EXPECT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
    EXPECT_EQ(layer.As<ISurveyLayer>()->GetSubLayer(0, points.Out(), &composite), S_OK);
    EXPECT_EQ(points->get_Renderer(shown.Out()), S_OK);
    renderer = shown.As<IKVPointRenderer>();
  }
  // Compares the map after a pan with the same view after a full refresh. A symbol, ellipse or
  // label cut off at the edge of the strip that came free makes the two pictures differ. The pans
  // add up, as the view isn't reset between them: 80, 80, -300 stands at 80, 160 and -140.
  void ExpectWholeAfter(std::initializer_list<int> pans) {
    const auto view = com::Query<IHostMapView>(editor.application().document().map());
    ZoomTo(2000085, 500000, 2000225, 500100);  // the point stands at the left
    for (const int pixels : pans) {
      view->Pan(pixels, 0);
      // Lets the pending drawing finish; a picture taken earlier could show a half-drawn map.
      driver.Idle();
      const auto moved = host::testing::PictureOf(editor.mapWindow());
      view->Refresh();
      driver.Idle();
      EXPECT_TRUE(moved == host::testing::PictureOf(editor.mapWindow())) << pixels;
    }
  }
  Ref<IKVPointRenderer> renderer;
};

TEST_F(MovedMap, ShowsWholeErrorEllipses) {
  ASSERT_EQ(renderer->put_ShowEllipse(VARIANT_TRUE), S_OK);
  ExpectWholeAfter({80, 80, -300});
}

TEST_F(MovedMap, ShowsWholeLabels) {
  Ref<ISurveyTextRendererProperties> texts;
  Ref<IPointTextPosition> position;
  EXPECT_EQ(renderer->get_PointTextRendererProperties(texts.Out()), S_OK);
  EXPECT_EQ(Label(texts, u"[Name]").As<ISurveyObjectText>()->get_PointTextPosition(position.Out()), S_OK);
  // So far from its point, a label can reach into the view while the point itself is outside. The
  // small pans that follow bring it in piece by piece.
  position->put_XOffset(60);
  ExpectWholeAfter({-300, 50, 50, 50, 50});
}

TEST_F(EditedPoints, LabelsReadTheSameInAnyProject) {
  std::vector<Ref<IKVPoint>> points;
  for (const auto& [owner, unit] :
       {std::pair(survey, 1.0), {NewSurvey(u"Feet", ProjectedReference(2227)), kFeet}}) {
    // The reference points into the vector and is valid until the next emplace_back, which may
    // move the elements. It isn't used beyond its round.
    const Ref<IKVPoint>& made = points.emplace_back(NewPoint(u"L", owner));
    EXPECT_EQ(made->AddCoordinate(NewCoordinate(2000100 * unit, 500050 * unit, 80 * unit, owner)), S_OK);
    Store(made);
  }
  Start();
  common::PointTexts texts;
  for (const Ref<IKVPoint>& point : points) {
    Variant x, z;
    point->get_Easting(x.Out());
    point->get_Height(z.Out());
    // Word replaces the number in the variant by its text, so each point needs fresh variants. The
    // easting of the second point was given as 2000100 * 3937 / 1200 = 6561994.75 feet and must
    // still read as metres.
    texts.Word(point.As<ISurveyObject>(), voskSurveyKVPointX, &x);
    texts.Word(point.As<ISurveyObject>(), voskSurveyKVPointZ, &z);
    EXPECT_EQ(x.Text(), u"2000100.000 m");
    EXPECT_EQ(z.Text(), u"80.000 m");
  }
}

TEST_F(Rendered, IsStoredWithItsLayer) {
  renderer->put_WhereClause(String(u"Name = 'A'").get());
  renderer->put_EllipseScale(25);
  renderer->put_PointLabel(String(u"Marks").get());
  const Ref<IStream> stream = com::NewMemoryStream();
  EXPECT_EQ(com::SaveObject(stream, renderer), S_OK);
  // S_FALSE means unchanged and S_OK changed. Saving has to clear the mark, and any later setter
  // has to set it again.
  EXPECT_EQ(renderer.As<IPersistStream>()->IsDirty(), S_FALSE);
  renderer->put_EllipseScale(30);
  EXPECT_EQ(renderer.As<IPersistStream>()->IsDirty(), S_OK);
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  EXPECT_EQ(com::LoadObject(stream, renderer), S_OK);
  double scale = 0;
  String label;
  renderer->get_EllipseScale(&scale);
  renderer->get_PointLabel(label.Out());
  EXPECT_EQ(scale, 25);
  EXPECT_EQ(label, u"Marks");

  // Overwrites the start of the saved stream with a 2, which the renderer doesn't accept, so
  // loading fails. The second rewind is needed for the load to begin at that value.
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  EXPECT_EQ(com::WriteValue(stream, int16_t{2}), S_OK);
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  EXPECT_EQ(com::LoadObject(stream, renderer), E_FAIL);
}

TEST_F(Rendered, ThePointerSnapsToWhatIsShown) {
  const auto agent = New<ISurveySnapAgent>(CLSID_KVPointRendererSnapAgent);
  // Snap moves the place itself, so the coordinates are read back from it into x and y. The result
  // is the rounded position, with "none" in front when nothing was caught and the place must have
  // stayed where it was.
  const auto snap = [&](double x, double y) -> std::string {
    const Ref<IHostPoint> place = geodb::testing::NewPoint(x, y);
    place.As<IHostGeometry>()->put_SpatialReference(reference);
    VARIANT_BOOL snapped = VARIANT_FALSE;
    EXPECT_EQ(agent->Snap(nullptr, place, 5, &snapped), S_OK);
    place->QueryCoords(&x, &y);
    return (snapped ? "" : "none ") + std::to_string(std::lround(x)) + " " + std::to_string(std::lround(y));
  };
  EXPECT_EQ(agent->AddRenderer(renderer), S_OK);
  EXPECT_EQ(snap(1, 1), "none 1 1");
  // Made after the agent has already looked around (1, 1), so it is found only if the agent reads
  // on when the pointer leaves what it knows. The pointer is 4 away, within the tolerance of 5; at
  // exactly 5 it no longer snaps.
  const Ref<IKVPoint> far = NewPoint(u"far", 253, 0);
  EXPECT_EQ(snap(249, 0), "253 0") << "just outside the first region";
  Ref<ISurveyObject> object;
  EXPECT_EQ(agent->get_SnappedSurveyObject(object.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(object, far));
  EXPECT_EQ(snap(253, 5), "none 253 5") << "as far as the tolerance";
  EXPECT_EQ(far.As<ISurveyObject>()->Delete(), S_OK);
  EXPECT_EQ(agent->get_SnappedSurveyObject(object.Out()), S_OK);
  EXPECT_FALSE(object);
  // The deleted point must be gone from what the agent remembers, too.
  EXPECT_EQ(snap(249, 0), "none 249 0");

  NewPoint(u"10", 253, 1);
  EXPECT_EQ(snap(252, 1), "253 1") << "it is new";
  EXPECT_EQ(snap(101, 80), "100 80");
  // Changes to the renderer's clause or surveys must reach the agent at the next snap, without the
  // renderer being added again.
  EXPECT_EQ(renderer->put_WhereClause(String(u"Name = '10'").get()), S_OK);
  EXPECT_EQ(snap(101, 80), "none 101 80") << "the condition hides it";
  EXPECT_EQ(renderer->put_WhereClause(nullptr), S_OK);
  EXPECT_EQ(snap(101, 80), "100 80");
  EXPECT_EQ(renderer->Init(dataset, VARIANT_FALSE, Surveys({survey})), S_OK);
  EXPECT_EQ(snap(101, 80), "none 101 80") << "its project is hidden";
  agent->Clear();  // as the editor does when other things are shown
  EXPECT_EQ(snap(101, 80), "none 101 80");
  agent->AddRenderer(renderer);
  EXPECT_EQ(snap(101, 80), "none 101 80");
  // A grid of 25 by 24 points, one metre apart. Dozens lie within the tolerance of the pointer,
  // and the nearest has to win: (2010, 2010), about 0.36 away.
  for (int i = 0; i < 600; ++i)
    NewPoint(os::FromUtf8("D" + std::to_string(i)).c_str(), 2000 + i % 25, 2000 + i / 25);
  EXPECT_EQ(snap(2010.2, 2010.3), "2010 2010") << "in a crowd";
}

TEST_F(Rendered, ThePointerSnapsToTheFirstPointsOfASession) {
  const auto agent = New<ISurveySnapAgent>(CLSID_KVPointRendererSnapAgent);
  const Ref<IHostSpatialReference> feet = ProjectedReference(2227);
  // Keeps the dataset's object cache alive through the test.
  Ref<IObjectCache> held;  // by the editor
  const auto snaps = [&](double x, double y) {
    // The pointer comes in feet and the points are in metres, so the agent has to transform one to
    // the other. The two points are 20 metres apart, too far for one to be caught in place of the
    // other.
    const Ref<IHostPoint> place = geodb::testing::NewPoint(x * kFeet, y * kFeet);
    place.As<IHostGeometry>()->put_SpatialReference(feet);
    VARIANT_BOOL snapped = VARIANT_FALSE;
    EXPECT_EQ(agent->Snap(nullptr, place, 5, &snapped), S_OK);
    return snapped != VARIANT_FALSE;
  };
  EXPECT_EQ(dataset->get_ObjectCache(held.Out()), S_OK);
  EXPECT_EQ(renderer->put_WhereClause(String(u"Name LIKE 'A%'").get()), S_OK);
  EXPECT_EQ(agent->AddRenderer(renderer), S_OK);
  // Looks at the spot while nothing matches the clause. That empty answer must not be kept once
  // the points are made.
  EXPECT_FALSE(snaps(2000100, 500050));
  NewPoint(u"A1", 2000100, 500050);
  NewPoint(u"A2", 2000120, 500050);
  EXPECT_TRUE(snaps(2000100, 500050));
  EXPECT_TRUE(snaps(2000120, 500050));
}

// Bases are constructed in this order and destroyed in reverse, so BusyDatabase is there before
// Rendered makes its dataset and until that is gone.
struct RenderedWhileBusy : geodb::testing::BusyDatabase, Rendered {};

// The next move reads again what the database didn't hand out; the pointer had snapped to nothing there.
TEST_F(RenderedWhileBusy, ThePointerSnapsAsSoonAsPointsCanBeRead) {
  const auto agent = New<ISurveySnapAgent>(CLSID_KVPointRendererSnapAgent);
  const auto snaps = [&] {
    const Ref<IHostPoint> place = geodb::testing::NewPoint(51, 50);
    place.As<IHostGeometry>()->put_SpatialReference(reference);
    VARIANT_BOOL snapped = VARIANT_FALSE;
    EXPECT_EQ(agent->Snap(nullptr, place, 5, &snapped), S_OK);
    return snapped != VARIANT_FALSE;
  };
  int fails = 0;
  // Each round lets the reading fail ten instructions later than the last. A failure that strikes
  // sets failAfter back to 0 and the loop goes on; a count left over means that the whole read got
  // through, and the loop ends.
  for (int instruction = 1; failAfter == 0; instruction += 10) {
    // Forgets what earlier rounds read; otherwise the snap could be answered without the database.
    agent->Clear();
    EXPECT_EQ(agent->AddRenderer(renderer), S_OK);
    failAfter = instruction;
    fails += snaps() ? 0 : 1;
    // Where the failure struck, a second try at the same place must succeed. The || skips it in
    // the last round, when nothing failed.
    EXPECT_TRUE(failAfter > 0 || snaps()) << instruction;
  }
  failAfter = 0;
  // Without one failed snap the loop would have proved nothing about recovery.
  EXPECT_GT(fails, 0);
}

}  // namespace
}  // namespace markcraft
