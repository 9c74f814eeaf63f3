// Survey layers: what they show, and how they come back from a document.

#include "com/persist.h"
#include "common/categories.h"
#include "idl/markcraft.h"
#include "idl/survey_renderer.h"
#include "layerhost/testing/map_data.h"
#include "os/files.h"

namespace layerhost {
namespace {

using namespace testing;
using map::testing::Sheet;

// The sheet is 200 by 100 pixels and shows 200 by 100 map units, so one unit is one pixel and
// points can be looked up by their coordinates. Tips are switched on for the first sublayer of
// this layer alone; a test that makes another layer has to do it again.
struct LayerTest : MapData {
  LayerTest() {
    layer = NewLayer(dataset);
    surveyLayer = layer.As<ISurveyLayer>();
    sheet.Show(0, 0, 200, 100, ProjectedReference(26943));
    layer->putref_SpatialReference(ProjectedReference(26943));
    Sub()->put_ShowTips(VARIANT_TRUE);
  }
  Ref<IHostLayer> Sub(int32_t index = 0, const Ref<IHostLayer>& of = {}) {
    Ref<ISurveySubLayer> sub;
    VARIANT_BOOL shown = VARIANT_FALSE;
    // Without a second argument the fixture's own layer is meant, whichever a test has put there
    // by then.
    EXPECT_EQ((of ? of : layer).As<ISurveyLayer>()->GetSubLayer(index, sub.Out(), &shown), S_OK);
    return sub.As<IHostLayer>();
  }
  // Points whose symbols stand on the map.
  int Drawn(const Ref<IHostLayer>& shown) {
    sheet.Clear();
    EXPECT_EQ(sheet.display->StartDrawing(sheet.DC(), 0), S_OK);
    EXPECT_EQ(shown->Draw(hostDrawGeography, sheet.display, nullptr), S_OK);
    EXPECT_EQ(sheet.display->FinishDrawing(), S_OK);
    int count = 0;
    // The rows of A, B and a survey added at 70. Sheet rows count from the top, so map y 20 lies
    // between rows 79 and 80; both are looked at, and a symbol that touches either counts once.
    for (int y : {20, 60, 90}) {
      for (int x : {20, 100, 180})
        count += sheet.At(x, 99 - y) != 0xFFFFFF || sheet.At(x, 100 - y) != 0xFFFFFF;
    }
    return count;
  }
  std::u16string Tip(double x, double y, double tolerance = 3) {
    String text;
    EXPECT_EQ(layer->get_TipText(x, y, tolerance, text.Out()), S_OK);
    return text.str();
  }
  std::vector<std::byte> Stored() {
    const Ref<IStream> stream = com::NewMemoryStream();
    uint64_t size = 0, most = 0;
    EXPECT_EQ(com::WriteObject(stream, layer), S_OK);
    EXPECT_EQ(layer.As<IPersistStream>()->GetSizeMax(&most), S_OK);
    EXPECT_EQ(stream->GetSize(&size), S_OK);
    // WriteObject puts the 16 bytes of the class id before the layer's own data. The rest must
    // match GetSizeMax exactly, so the size may not be a rough upper bound here.
    EXPECT_EQ(size, most + sizeof(CLSID));
    std::vector<std::byte> bytes;
    EXPECT_EQ(com::ReadAll(stream, &bytes), S_OK);
    return bytes;
  }
  static Ref<IHostLayer> Read(std::vector<std::byte> bytes) {
    Ref<IHostLayer> read;
    EXPECT_EQ(com::ReadObject(com::NewMemoryStream(std::move(bytes)), &read), S_OK);
    return read;
  }

  Ref<IHostLayer> layer;
  Ref<ISurveyLayer> surveyLayer;
  Sheet sheet{200, 100};
};

TEST_F(LayerTest, ShowsTheSurveysThatWereThereWhenItWasMade) {
  String name;
  layer->get_Name(name.Out());
  EXPECT_EQ(name, u"Demo");
  EXPECT_EQ(Drawn(layer), 6);
  EXPECT_EQ(Tip(100, 20), u"XY-Point A2");

  // The layer was made over A and B and holds to them, so the count stays at 6 until all surveys
  // are asked for: then 9. A layer made from survey B alone shows 3.
  AddSurvey(u"C", 70);
  EXPECT_EQ(Drawn(layer), 6);
  EXPECT_EQ(surveyLayer->put_ShowAllSurveys(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Drawn(layer), 9);
  EXPECT_EQ(Drawn(NewLayer(b)), 3);

  // Given its own surveys again, it keeps them.
  Ref<IEnumSurvey> own;
  // With the switch off again, get_Surveys gives A and B. Setting that same list must not bring C
  // in.
  EXPECT_EQ(surveyLayer->put_ShowAllSurveys(VARIANT_FALSE), S_OK);
  EXPECT_EQ(surveyLayer->get_Surveys(own.Out()), S_OK);
  EXPECT_EQ(surveyLayer->put_Surveys(own), S_OK);
  EXPECT_EQ(Drawn(layer), 6);
  EXPECT_EQ(surveyLayer->RemoveSurvey(a), S_OK);
  // A survey that is no longer shown can't be removed again.
  EXPECT_EQ(surveyLayer->RemoveSurvey(a), E_INVALIDARG);
  EXPECT_EQ(Drawn(layer), 3);
}

// People add a fresh dataset to the map, then make its first survey.
TEST_F(LayerTest, OfAnEmptyDatasetShowsWhatComes) {
  dataset = NewDataset(u"Fresh", 26943);
  InstallModel(dataset, CLSID_PointModel);
  layer = NewLayer(dataset);
  layer->putref_SpatialReference(ProjectedReference(26943));
  // Goes into the new dataset, since the helpers use the member replaced above. Unlike a layer
  // made over existing surveys, this one had none to hold to, so the later survey appears.
  AddSurvey(u"First", 0);
  EXPECT_EQ(Drawn(layer), 3);
}

// The map draws them with the survey whose computations read them.
TEST_F(LayerTest, TellsOfPointsThatOtherSurveysLend) {
  Ref<ISurveyClass> computations;
  Ref<IComputation> computation;
  Ref<IEnumSurveyObject> found;
  Ref<ISurveyObject> point;
  EXPECT_EQ(dataset->CreateSurveyClass(String(u"Sights").get(), voskSurveySOComputation, nullptr, nullptr,
                                       nullptr, nullptr, nullptr, nullptr, computations.Out()),
            S_OK);
  EXPECT_EQ(Class<ISurveyClass>(u"Point")->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
  ASSERT_EQ(found->Next(point.Out()), S_OK);  // A1
  // The computation belongs to B but reads A1 as input, which is what lends the point to B.
  ASSERT_EQ(computations.As<IComputationClass>()->NewComputation(b, computation.Out()), S_OK);
  EXPECT_EQ(computation.As<IRelsEdit>()->AddRel(point, voskSurveyPointRoleInput, VARIANT_TRUE), S_OK);
  EXPECT_EQ(computation->Store(), S_OK);
  EXPECT_EQ(surveyLayer->RemoveSurvey(a), S_OK);
  // B's three points and A1. A2 went with its survey, so it has no tip any more.
  EXPECT_EQ(Drawn(layer), 4);
  EXPECT_EQ(Tip(20, 20), u"XY-Point A1");
  EXPECT_EQ(Tip(100, 20), u"");
}

TEST_F(LayerTest, WithoutSurveysItShowsNothing) {
  // A null list means no surveys, not all of them, and must still mean that after writing and
  // reading.
  EXPECT_EQ(surveyLayer->put_Surveys(nullptr), S_OK);
  for (const Ref<IHostLayer>& each : {layer, Read(Stored())}) {
    EXPECT_EQ(Drawn(each), 0);
    EXPECT_EQ(Tip(100, 20), u"");
    layer = each;
  }
}

TEST_F(LayerTest, ComesBackAsItWas) {
  const auto effects = layer.As<IHostLayerEffects>();
  EXPECT_EQ(effects->put_Transparency(30), S_OK);
  EXPECT_EQ(surveyLayer->RemoveSurvey(b), S_OK);
  EXPECT_EQ(Sub()->put_Name(String(u"Marks").get()), S_OK);
  EXPECT_EQ(layer.As<IPersistStream>()->IsDirty(), S_OK);
  const Ref<IHostLayer> read = Read(Stored());
  // Stored() wrote the layer, and writing clears the mark that the changes above had set.
  EXPECT_EQ(layer.As<IPersistStream>()->IsDirty(), S_FALSE);
  EXPECT_EQ(read.As<IPersistStream>()->IsDirty(), S_FALSE);
  read->putref_SpatialReference(ProjectedReference(26943));
  EXPECT_EQ(Drawn(read), 3);
  // The pixel of A2, at map y 20 and so row 80. The low byte is red; the other two are 30% of
  // white, 255 * 0.3 = 76.5, cut to 76 or 0x4C.
  EXPECT_EQ(sheet.At(100, 80), 0x4C4CFFu) << "red, 30% transparent";
  String name;
  Sub(0, read)->get_Name(name.Out());
  EXPECT_EQ(name, u"Marks");

  Ref<IHostDisplayFilter> filter;
  int16_t opacity = 0, percent = 0;
  EXPECT_EQ(read.As<IHostLayerFilter>()->get_DisplayFilter(filter.Out()), S_OK);
  ASSERT_TRUE(filter);
  filter.As<IHostTransparencyFilter>()->get_Opacity(&opacity);
  // 70% of 255 is 178.5, rounded up.
  EXPECT_EQ(opacity, 179);
  // Percent becomes opacity and then percent again, and no step may drift. 30 gives 179, and (255
  // - 179) / 255 is 29.8%, which must be rounded to 30 and not cut to 29.
  for (int16_t given = 0; given <= 100; ++given) {
    effects->put_Transparency(given);
    layer.As<IHostLayerFilter>()->get_DisplayFilter(filter.Out());
    layer.As<IHostLayerFilter>()->put_DisplayFilter(filter);
    effects->get_Transparency(&percent);
    EXPECT_EQ(percent, given);
  }
}

// Relative to the document, so that both can move; a layer that doesn't find its data keeps all it knows.
TEST_F(LayerTest, FindsItsDataAgain) {
  const os::Path folder = com::testing::CaseFolder();
  // Has to come before Stored(), because the path is made relative to this file as it is written.
  layer.As<IHostDataLayer>()->put_RelativeBase(String((folder / u"plan.bwmap").text()).get());
  EXPECT_EQ(surveyLayer->RemoveSurvey(b), S_OK);
  const std::vector<std::byte> stored = Stored();
  const Ref<IHostLayer> lost = Read(stored);  // in another folder
  VARIANT_BOOL valid = VARIANT_TRUE;
  lost->get_Valid(&valid);
  EXPECT_FALSE(valid);
  EXPECT_EQ(Drawn(lost), 0);
  layer = lost;
  layer.As<IHostDataLayer>()->put_RelativeBase(nullptr);
  const std::vector<std::byte> kept = Stored();

  // The same without its dataset.
  const auto disconnected = NewLayer(dataset);
  EXPECT_EQ(disconnected.As<ISurveyLayer>()->RemoveSurvey(b), S_OK);
  // Even without its dataset the layer still writes where the data is and which surveys it shows,
  // so the copy finds the data and draws A's three points.
  EXPECT_EQ(disconnected.As<IHostDataLayer2>()->Disconnect(), S_OK);
  layer = disconnected;
  EXPECT_EQ(Drawn(Read(Stored())), 3);

  // The working folder belongs to the whole process, so it is kept and put back right after
  // reading. Drawing comes after that, which shows that the data was found while reading.
  const os::Path before = os::Path(u".").Absolute();
  ASSERT_EQ(chdir(folder.Native().c_str()), 0);
  const Ref<IHostLayer> found = Read(stored);
  ASSERT_EQ(chdir(before.Native().c_str()), 0);
  EXPECT_EQ(Drawn(found), 3);
}

TEST_F(LayerTest, FindsObjectsInTheMapsReference) {
  // On the central meridian; its latitude follows from the arc of the ellipsoid, computed apart.
  dataset = NewDataset(u"North", 25832);
  InstallModel(dataset, CLSID_PointModel);
  survey = NewSurvey(u"Harbour");
  // Easting 500000 is the central meridian of this zone, 9 degrees east, so the expected longitude
  // is exact.
  NewPoint(u"N1", 500000, 5300000);
  layer = NewLayer(dataset);
  Sub()->put_ShowTips(VARIANT_TRUE);
  EXPECT_EQ(layer->putref_SpatialReference(map::testing::Reference(4258)), S_OK);
  // The place and the tolerance are in degrees, the layer's reference, while the point is stored
  // in metres. 1e-6 degrees of latitude is about 11 centimetres, so a rough conversion would miss
  // it.
  EXPECT_EQ(Tip(9.0, 47.8533419, 1e-6), u"XY-Point N1");

  Ref<IHostEnvelope> place;
  double x0, y0, x1, y1;
  EXPECT_EQ(layer.As<IHostSpatialDataset>()->get_Extent(place.Out()), S_OK);
  ASSERT_TRUE(place);
  place->QueryCoords(&x0, &y0, &x1, &y1);
  // The extent too comes in degrees. It holds a single point, so its middle must be that point
  // even if the box has some width.
  EXPECT_NEAR((x0 + x1) / 2, 9, 1e-6);
  EXPECT_NEAR((y0 + y1) / 2, 47.8533419, 1e-6);
}

// Else all of the same latitude lies there.
TEST_F(LayerTest, FindsNothingFarAwayOnTheDateLine) {
  const auto earth = New<IHostEnvelope>(CLSID_HostEnvelope);
  // The whole globe in degrees, since the shorter NewDataset would take a projected reference and
  // an extent in metres.
  earth->PutCoords(-180, -90, 180, 90);
  dataset = NewDataset(u"Islands", map::testing::Reference(4326), earth);
  InstallModel(dataset, CLSID_PointModel);
  survey = NewSurvey(u"Harbour");
  NewPoint(u"Far", 10, -18);
  // 0.0001 degrees short of the date line, which at this latitude is about 11 metres and so within
  // the tolerance of 20 below. Far has the same latitude but lies most of the way round the globe.
  NewPoint(u"Near", 179.9999, -18);
  layer = NewLayer(dataset);
  Sub()->put_ShowTips(VARIANT_TRUE);
  // This zone ends at the date line, so a search box around it reaches across. Its corners have
  // longitudes near 180 and near -180, and a plain minimum to maximum would span the globe and
  // take in Far.
  const Ref<IHostSpatialReference> zone = ProjectedReference(32760);
  EXPECT_EQ(layer->putref_SpatialReference(zone), S_OK);
  // Tips are asked for in the layer's reference, so the place on the date line is first projected
  // into the zone.
  const auto line = New<IHostPoint>(CLSID_HostPoint);
  double x = 0, y = 0;
  EXPECT_EQ(line->put_SpatialReference(map::testing::Reference(4326)), S_OK);
  EXPECT_EQ(line->PutCoords(180, -18), S_OK);
  EXPECT_EQ(line->Project(zone), S_OK);
  line->QueryCoords(&x, &y);
  EXPECT_EQ(Tip(x, y, 20), u"XY-Point Near");
}

}  // namespace
}  // namespace layerhost
