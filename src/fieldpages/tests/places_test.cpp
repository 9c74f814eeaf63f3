/*
 * Checks how coordinate systems and extents are chosen, typed and carried over from one system to
 * another. Bounds is tested by itself first, since the pages follow the same rule when a minimum
 * passes its maximum. The fixture sets up a folder with one projection file for the browse dialog
 * and a system in degrees, from which many of the tests start. SelectUtm then changes to the
 * projected system through the dialog, and the definition is read after the sheet has closed. A
 * value typed into a bound takes effect when the focus leaves the field or Enter is pressed.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "fieldpages/places/bounds.h"
#include "fieldpages/resource_ids.h"
#include "fieldpages/testing/survey_database.h"
#include "host/resource_ids.h"
#include "os/files.h"
#include "os/locale.h"
#include "os/registry.h"
#include "ui/controls/tree_view.h"

namespace {

using namespace fieldpages;
using namespace fieldpages::testing;

// Longitude 9 lies at x = 500000 here. The extent that is moved further down is centred on it.
constexpr char kUtm[] =
    R"(PROJCS["WGS 84 / UTM zone 32N",GEOGCS["WGS 84",DATUM["World Geodetic System 1984",)"
    R"(SPHEROID["WGS 84",6378137,298.257223563]],PRIMEM["Greenwich",0],)"
    R"(UNIT["degree",0.0174532925199433]],PROJECTION["Transverse_Mercator"],)"
    R"(PARAMETER["latitude_of_origin",0],PARAMETER["central_meridian",9],)"
    R"(PARAMETER["scale_factor",0.9996],PARAMETER["false_easting",500000],)"
    R"(PARAMETER["false_northing",0],UNIT["metre",1]])";

// The values are x minimum, x maximum, y minimum, y maximum. A bound that passes its partner
// pushes it along and keeps the width: 20 as minimum of 0 to 10 gives 20 to 30, and -7 as maximum
// gives -17 to -7. A bound that stays on its side moves alone, and kNone leaves the old value.
TEST(Bounds, PartnersGiveWay) {
  struct {
    Bounds::Side side;
    double value;
    std::array<double, 4> expected;
  } const cases[] = {
      {Bounds::kXMin, 20, {20, 30, 0, 5}},  // beyond the maximum
      {Bounds::kXMax, -7, {-17, -7, 0, 5}},          {Bounds::kYMin, 2, {0, 10, 2, 5}},
      {Bounds::kYMax, Bounds::kNone, {0, 10, 0, 5}},  // emptied
      {Bounds::kXMin, Bounds::kNone, {0, 10, 0, 5}},
  };
  for (const auto& c : cases) {
    Bounds bounds{{0, 10, 0, 5}};
    bounds.Change(c.side, c.value);
    EXPECT_EQ(bounds.values, c.expected) << c.side << ' ' << c.value;
  }
}

class Places : public Sheets {
 protected:
  void SetUp() override {
    // The base goes first, as the rest builds on what it prepares.
    Sheets::SetUp();
    const os::Path folder = com::testing::CaseFolder() / u"installed";
    ASSERT_TRUE(os::CreateFolders(folder / u"Coordinate Systems").ok());
    ASSERT_TRUE(os::WriteFile(folder / u"Coordinate Systems" / u"UTM 32.prj", kUtm).ok());
    // The browse dialog finds its folder through this value, so it has to be set before a test
    // opens the dialog.
    ASSERT_TRUE(os::RegistryKey(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Quorin\\Desktop\\8.0")
                    .SetText(u"InstallDir", folder.text())
                    .ok());
    const auto factory = New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory);
    ASSERT_EQ(factory->CreateGeographicCoordinateSystem(4326, world.Out()), S_OK);
  }
  // The first file in the folder that the browse dialog opens with.
  void SelectUtm() {
    // The click on IDC_SELECT opens the dialog, so the steps inside it are queued ahead. The
    // folder is selected at the start and its first child is the one file written in SetUp.
    driver.Next([&] {
      auto* tree = ui::FindHandler<ui::TreeView>(driver.Control(1052));
      tree->Select(tree->FirstChild(tree->Selected()));
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_SELECT);
  }
  Ref<IHostSpatialReference> world;
};

TEST_F(Places, DatasetsGetASystemAndItsDomain) {
  const auto definition = New<ISurveyDatasetDefEdit>(CLSID_SurveyDatasetDef);
  definition->putref_SpatialReference(world);
  driver.Next([&] {
    EXPECT_EQ(driver.Text(IDC_XMIN) + u" " + driver.Text(IDC_XMAX), u"-180 180");
    EXPECT_EQ(driver.Text(IDC_X_LABEL), u"L&ongitude Extent:");
    // The second axis follows from the first and the flattening: 6378137 * (1 - 1 / 298.257223563)
    // = 6356752.314245. The page shows six decimals, which rounds the flattening to 298.257224.
    for (const char16_t* line : {u"Semimajor Axis: 6378137.000000", u"Semiminor Axis: 6356752.314245",
                                 u"Inverse Flattening: 298.257224"}) {
      EXPECT_NE(driver.Text(IDC_REFERENCE).find(line), std::u16string::npos);
    }
    Picture("dataset_reference");
    SelectUtm();
    EXPECT_TRUE(driver.Text(IDC_REFERENCE).starts_with(u"Name: WGS 84 / UTM zone 32N\r\nProjection: "));
    EXPECT_EQ(driver.Text(IDC_XMIN) + u" " + driver.Text(IDC_XMAX), u"-100000000 100000000");
    // Lies beyond the maximum of 100000000. The width of 200000000 is kept, so the maximum moves
    // to 400000000 as soon as the focus leaves.
    Replace(IDC_XMIN, u"200000000");
    ui::FocusControl(driver.Control(IDC_YMIN));
    EXPECT_EQ(driver.Text(IDC_XMAX), u"400000000");
    driver.Answer(ui::IDOK);
    // No number, so a message comes up and the bound returns to its last value.
    Replace(IDC_YMIN, u"abc");
    ui::FocusControl(driver.Control(IDC_YMAX));
    EXPECT_EQ(driver.Text(IDC_YMIN), u"-100000000");
    Replace(IDC_XMIN, u"0");
    // The 0 has to be taken although the focus hasn't left its field.
    PressEnter();  // the field still has the focus
  });
  EXPECT_TRUE(Show({CLSID_SurveyDatasetSRPP}, {definition.As<IUnknown>()}));
  Ref<IHostEnvelope> extent;
  // xMin starts at -1, so the 0 expected below can't be a leftover.
  double xMin = -1, xMax = 0, yMin = 0, yMax = 0;
  ASSERT_EQ(definition->get_Extent(extent.Out()), S_OK);
  ASSERT_TRUE(extent);
  EXPECT_EQ(extent->QueryCoords(&xMin, &yMin, &xMax, &yMax), S_OK);
  EXPECT_EQ(xMin, 0);
  EXPECT_EQ(yMax, 1e8);

  // Surveys with their true extent fit into it.
  Ref<IHostSpatialReference> reference;
  Ref<ISurveyDataset> dataset;
  Ref<ISurvey> survey;
  ASSERT_EQ(definition->get_SpatialReference(reference.Out()), S_OK);
  ASSERT_EQ(
      ExtensionOf(NewWorkspace())
          ->CreateSurveyDataset(String(u"Demo").get(), reference, extent, nullptr, nullptr, dataset.Out()),
      S_OK);
  const auto site = New<IHostEnvelope>(CLSID_HostEnvelope);
  // Lies within the 0 to 400000000 by -100000000 to 100000000 that was typed above.
  site->PutCoords(500000, 5000000, 501000, 5001000);
  EXPECT_EQ(dataset->CreateSurvey(String(u"Site").get(), reference, site, survey.Out()), S_OK);
}

// That is where its points lie. Those of the new dataset will lie elsewhere, too.
TEST_F(Places, DatasetsGetTheSystemOfASurveyWithoutItsExtent) {
  const auto site = New<IHostEnvelope>(CLSID_HostEnvelope);
  Ref<ISurvey> survey;
  site->PutCoords(100, 100, 200, 200);
  ASSERT_EQ(NewDataset(NewWorkspace())->CreateSurvey(String(u"Site").get(), nullptr, site, survey.Out()),
            S_OK);
  driver.Next([&] {
    // Three windows deep: the import button opens the browse dialog, and its file button asks for
    // the file that AnswerFile supplies.
    driver.Next([&] {
      driver.AnswerFile(FilePath().str());
      driver.Click(host::kBrowseFile);
      // In a tree the right arrow opens a closed entry and goes to the first child of an open one.
      // Two keys lead from the workspace to the dataset, two more to the survey.
      for (int i = 0; i < 4; ++i) driver.Key(ui::VK_RIGHT);  // workspace, dataset, survey
      EXPECT_EQ(driver.Text(host::kBrowseName), u"Site");
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_IMPORT);
    // The survey's own extent would read "100 200" here.
    EXPECT_EQ(driver.Text(IDC_XMIN) + u" " + driver.Text(IDC_XMAX), u"0 1000");
    PressEscape();
  });
  Show({CLSID_SurveyDatasetSRPP}, {New<ISurveyDatasetDefEdit>(CLSID_SurveyDatasetDef).As<IUnknown>()});
}

// It may come from a layer, or from the dataset.
TEST_F(Places, WhereLengthsAreNoneOnTheGroundThePagesSaySo) {
  const auto factory = New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory);
  Ref<IHostSpatialReference> web;
  // Web Mercator stretches lengths by about 1 / cos(latitude), so at 60 degrees they come out
  // twice as long as on the ground.
  ASSERT_EQ(factory->CreateProjectedCoordinateSystem(3857, web.Out()), S_OK);
  const auto definition = New<ISurveyDefEdit>(CLSID_SurveyDef);
  definition->putref_SpatialReference(web);
  driver.Next([&] {
    Picture("web_map_reference");
    EXPECT_TRUE(driver.Text(IDC_REFERENCE).starts_with(u"This system is for web maps."));
    SelectUtm();
    // The notice goes away with the system it was about.
    EXPECT_TRUE(driver.Text(IDC_REFERENCE).starts_with(u"Name: "));
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show({CLSID_SurveySRPP}, {definition.As<IUnknown>()}));
}

// A bound that is no number keeps the wizard on the page, with everything that was chosen there.
TEST_F(Places, RefusedBoundsLeaveTheChosenSystem) {
  const auto definition = New<ISurveyDatasetDefEdit>(CLSID_SurveyDatasetDef);
  definition->putref_SpatialReference(world);
  // Lets the name page be passed without typing.
  definition->put_Name(String(u"Demo").get());
  driver.Next([&] {
    SelectUtm();
    // Has the letter o in place of two zeros.
    Replace(IDC_XMIN, u"9oo000");
    driver.Answer(ui::IDOK);
    // The first Enter is refused and brings up the message, the second goes on to the name page,
    // and the third finishes. The chosen system has to outlast the refusal.
    for (int page = 0; page < 3; ++page) PressEnter();
  });
  EXPECT_TRUE(Show({CLSID_SurveyDatasetSRPP, CLSID_SurveyDatasetGeneralPP}, {definition.As<IUnknown>()},
                   voskSurveyPropertyDlgWizard));
  Ref<IHostSpatialReference> reference;
  String name;
  ASSERT_EQ(definition->get_SpatialReference(reference.Out()), S_OK);
  EXPECT_EQ(reference->get_Name(name.Out()), S_OK);
  EXPECT_EQ(name, u"WGS 84 / UTM zone 32N");
}

// The extent of a survey lies where it lay before, in the new coordinates.
TEST_F(Places, SurveysTakeTheirExtentAlong) {
  // Numbers on the pages now have a decimal comma.
  os::SetUserLocale(os::Locale::Of("de-DE"));
  const auto definition = New<ISurveyDefEdit>(CLSID_SurveyDef);
  const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
  extent->PutCoords(8.9, 47.9, 9.1, 48.1);
  // Without its own system the extent couldn't be converted when the survey's system changes.
  extent->put_SpatialReference(world);
  definition->putref_SpatialReference(world);
  definition->putref_Extent(extent);
  driver.Next([&] {
    SelectUtm();
    Picture("survey_reference");
    driver.Next([&] {
      Picture("zoom_extent");
      // At 47.9 degrees north, 0.1 degrees of longitude are about 7.5 km, so the west edge moves
      // from 8.9 degrees to around 492526.
      EXPECT_TRUE(driver.Text(IDC_XMIN).starts_with(u"4925"));
      EXPECT_NE(driver.Text(IDC_XMIN).find(u','), std::u16string::npos);
      // Changes one bound. The other three are left as the dialog shows them.
      Replace(IDC_XMAX, u"510000,5");
      PressEnter();
    });
    driver.Click(IDC_ZOOM_EXTENT);
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show({CLSID_SurveySRPP}, {definition.As<IUnknown>()}));
  Ref<IHostEnvelope> moved;
  double xMin = 0, xMax = 0;
  ASSERT_EQ(definition->get_Extent(moved.Out()), S_OK);
  EXPECT_EQ(moved->get_XMin(&xMin), S_OK);
  EXPECT_EQ(moved->get_XMax(&xMax), S_OK);
  // The exact minimum has more than three decimals. Reading it back from the field would have lost
  // them.
  EXPECT_NE(xMin, std::round(xMin * 1000) / 1000) << "what the screen rounds stays as it was";
  EXPECT_EQ(xMax, 510000.5);
}

// A survey without an extent of its own has that of its points, wherever they come to lie.
TEST_F(Places, ExtentsThatAreOnlyLookedAtArentKept) {
  const auto definition = New<ISurveyDefEdit>(CLSID_SurveyDef);
  definition->putref_SpatialReference(world);
  driver.Next([&] {
    driver.Next([&] {
      // No extent was set, so the dialog shows the bounds of the system. OK without a change must
      // not turn them into an extent of the survey.
      EXPECT_EQ(driver.Text(IDC_XMIN), u"-180");
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_ZOOM_EXTENT);
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show({CLSID_SurveySRPP}, {definition.As<IUnknown>()}));
  Ref<IHostEnvelope> extent;
  // Having no extent is no error: the call succeeds and the pointer stays null.
  EXPECT_EQ(definition->get_Extent(extent.Out()), S_OK);
  EXPECT_FALSE(extent);
}

}  // namespace
