/*
 * Imports coordinates together with codes and checks the features that come of them: shapes,
 * values and links to survey points. Features collects what a feature class holds, and LinkOf
 * gives the ID that a vertex must carry to belong to a point. Two tests import a file twice, since
 * this must not double the lines.
 */
#include "common/field_files/testing/converter_test.h"
#include "idl/host_geometry.h"
#include "idl/host_rows.h"
#include "idl/wordport.h"

namespace {

using namespace package_testing;

struct JexFeatures : StationConverterTest {
  JexFeatures() : StationConverterTest(CLSID_JEXFormatConverter, 26943) {}
  // The features of the class with this name.
  std::vector<Ref<IHostFeature>> Features(std::u16string_view name) {
    // Stays empty when no class has the name, so a test sees a count of zero rather than a failure
    // here.
    std::vector<Ref<IHostFeature>> all;
    Ref<IHostEnumFeatureClass> related;
    EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->get_RelatedClasses(related.Out()), S_OK);
    for (Ref<IHostFeatureClass> next; related->Next(next.Out()) == S_OK && next;) {
      String own;
      Ref<IHostFeatureCursor> cursor;
      next.As<IHostDataset>()->GetName(own.Out());
      if (own != name) continue;
      EXPECT_EQ(next->Search(nullptr, VARIANT_FALSE, cursor.Out()), S_OK);
      for (Ref<IHostFeature> feature; cursor->NextFeature(feature.Out()) == S_OK && feature;)
        all.push_back(feature);
    }
    return all;
  }
  int32_t LinkOf(std::u16string_view point) {
    int32_t id = 0;
    Find(point).As<ISurveyPoint>()->get_UniqueID(&id);
    return id;
  }
};

TEST_F(JexFeatures, CodesBecomeFeatures) {
  NewPoint(u"other", 5, 5);  // so that IDs differ
  // The fence runs from P1 (0, 1) to P2 (10, 1) and in an arc through P3 (15, 6) to P4 (10, 11),
  // where code 11 closes it. Code 27 makes the tree at T1. The stations S1 and S2 come in between
  // and must not become part of either feature.
  const std::string file =
      "410001+00000-10 42....+000FENCE\r\n"
      "110002+000000P1 81...0+00000000 82...0+00001000\r\n"
      "110002+000000S1 84...0+00005000 85...0+00009000 88...0+00001550\r\n"
      "110003+000000P2 81...0+00010000 82...0+00001000\r\n"
      "410004+00000008 42....+00000006\r\n"
      "110005+000000P3 81...0+00015000 82...0+00006000\r\n"
      "110006+000000P4 81...0+00010000 82...0+00011000\r\n"
      "410007+00000011\r\n"
      "410008+00000027 42....+0000TREE 43....+00000OAK 44....+00000.35\r\n"
      "110008+000000S2 84...0+00015000 85...0+00009000\r\n"
      "110009+000000T1 81...0+00020000 82...0+00000000\r\n";
  ASSERT_EQ(Import(file), S_OK) << log;
  const auto fences = Features(u"SFLIN_FENCE"), trees = Features(u"SFPNT_TREE");
  ASSERT_EQ(fences.size(), 1);
  ASSERT_EQ(trees.size(), 1);

  Ref<IHostGeometry> shape;
  double length = 0;
  int32_t count = 0;
  fences[0]->get_ShapeCopy(shape.Out());
  shape.As<IHostPolyline>()->get_Length(&length);
  // 10 from P1 to P2, half a circle of radius 5, and the closing side from (10, 11) back to (0,
  // 1), which is the root of 200.
  EXPECT_NEAR(length, 10 + 5 * 3.14159265 + std::sqrt(200), 1e-3);
  const auto vertices = shape.As<IHostPointCollection>();
  vertices->get_PointCount(&count);
  // P1 counts twice, as start and as end. P3 isn't among the four, as it lies within the arc; its
  // point has index 4.
  ASSERT_EQ(count, 4);
  for (int32_t i = 0; i <= count; ++i) {  // the arc's behind the vertices
    static constexpr const char16_t* kPoints[] = {u"P1", u"P2", u"P4", u"P1", u"P3"};
    Ref<IHostPoint> vertex;
    int32_t id = 0;
    vertices->get_Point(i, vertex.Out());
    vertex->get_ID(&id);
    EXPECT_EQ(id, LinkOf(kPoints[i]));
  }

  // Who deletes the arc's point gets it back by the file.
  int32_t linked = 0;
  Ref<IHostPoint> through;
  // The next import makes P3 again. The arc's point must then carry the ID of the new one, and the
  // fence must still be a single feature.
  EXPECT_EQ(Find(u"P3").As<ISurveyObject>()->Delete(), S_OK);
  EXPECT_EQ(Import(file), S_OK) << log;
  ASSERT_EQ(Features(u"SFLIN_FENCE").size(), 1);
  Features(u"SFLIN_FENCE")[0]->get_ShapeCopy(shape.Out());
  shape.As<IHostPointCollection>()->get_Point(count, through.Out());
  through->get_ID(&linked);
  EXPECT_EQ(linked, LinkOf(u"P3"));

  trees[0]->get_ShapeCopy(shape.Out());
  shape.As<IHostPoint>()->get_ID(&linked);
  EXPECT_EQ(linked, LinkOf(u"T1"));
  // The code's name and its infos arrive as text, so 0.35 is compared as a string.
  for (const auto& [name, text] : {std::pair(u"Info1", u"TREE"), {u"Info2", u"OAK"}, {u"Info3", u"0.35"}}) {
    Ref<IHostFields> fields;
    Variant value;
    int32_t index = -1;
    trees[0]->get_Fields(fields.Out());
    fields->FindField(String(name).get(), &index);
    trees[0]->get_Value(index, value.Out());
    EXPECT_EQ(value.Text(), text);
  }
}

TEST_F(JexFeatures, ALineOfMeasuredPointsIsTold) {
  // P1 and P2 have angles and distances but no coordinates. Both forms of the line code must lead
  // to S_FALSE and a message.
  const std::string first =
      "110001+000000ST 88...0+00001550\r\n"
      "110002+000000P1 21...2+00000000 22...2+10000000 31...0+00010000\r\n";
  const std::string second = "110004+000000P2 21...2+10000000 22...2+10000000 31...0+00010000\r\n";
  for (const char* code : {"410003+00000010 42....+000FENCE\r\n", "410003+00000-10 42....+000FENCE\r\n"}) {
    EXPECT_EQ(Import(first + code + second), S_FALSE) << code;
    EXPECT_NE(log.find("Features of \"FENCE\" aren't made"), log.npos) << code << log;
  }
}

// The survey has longitudes and latitudes, the instrument metres.
TEST_F(JexFeatures, CirclesAreRoundOnTheGround) {
  const Ref<IHostSpatialReference> degrees = GeographicReference(4269);
  // Takes the place of the fixture's survey, so it must come before the import.
  survey = NewSurvey(u"Degrees", degrees);
  // Codes 8 and 3 make a circle: P1 at (2000000, 500000) is its centre, and P2, 10 m to the east,
  // lies on it.
  EXPECT_EQ(Import("*410001+0000000000000-10 42....+000000000000POND\r\n"
                   "*110002+00000000000000P1 81...0+0000002000000000 82...0+0000000500000000\r\n"
                   "*410003+0000000000000008 42....+0000000000000003\r\n"
                   "*110004+00000000000000P2 81...0+0000002000010000 82...0+0000000500000000\r\n"),
            S_OK)
      << log;
  const auto ponds = Features(u"SFLIN_POND");
  ASSERT_EQ(ponds.size(), 1);
  Ref<IHostGeometry> shape;
  Ref<IHostEnvelope> extent;
  double west = 0, south = 0, east = 0, north = 0;
  ponds[0]->get_ShapeCopy(shape.Out());
  // Back to metres, as a circle on the ground isn't one in degrees. The extent must then reach 10
  // m from P1 to each side, from 1999990 to 2000010 and from 499990 to 500010.
  EXPECT_EQ(shape->Project(ProjectedReference(26943)), S_OK);
  shape->get_Envelope(extent.Out());
  extent->QueryCoords(&west, &south, &east, &north);
  EXPECT_NEAR(west, 1999990, 1e-3);
  EXPECT_NEAR(south, 499990, 1e-3);
  EXPECT_NEAR(east, 2000010, 1e-3);
  EXPECT_NEAR(north, 500010, 1e-3);
}

// A path on both sides of a pond, and one across it.
TEST_F(JexFeatures, LinesBetweenTheSamePointsAreTold) {
  // The three paths run from P1 (10, 20) to P2 (20, 20): an arc through P3 (15, 23), one through
  // P4 (15, 17) and a straight line. Their ends are the same, so what lies between must tell them
  // apart.
  const std::string from = "110001+000000P1 81...0+00010000 82...0+00020000\r\n",
                    to = "110002+000000P2 81...0+00020000 82...0+00020000\r\n",
                    path = "410003+00000-10 42....+0000PATH\r\n" + from,
                    arc = path + "410004+00000008 42....+00000006\r\n";
  const std::string file = arc + "110005+000000P3 81...0+00015000 82...0+00023000\r\n" + to + arc +
                           "110006+000000P4 81...0+00015000 82...0+00017000\r\n" + to + path + to;
  // The second round meets the lines of the first and must leave it at three.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Import(file), S_OK) << log;
    EXPECT_EQ(Features(u"SFLIN_PATH").size(), 3);
  }
}

}  // namespace
