// The corners of features become survey points.
#include "common/commands/survey_extensions.h"
#include "common/editing/feature_vertices.h"
#include "common/errors.h"
#include "idl/host_layers.h"
#include "markcraft/testing/edited_points.h"
#include "markcraft/vertices/accuracy_dialog.h"
#include "markcraft/vertices/corner_groups.h"

namespace markcraft {
namespace {

// Gives for each corner the index of the first one in the same place; the third number is the
// tolerance. (0.01, 0.01) is 0.014 from the first corner, within 0.02, and gets 0. (10, 0.03) is
// 0.03 from the second and stays on its own as 3.
TEST(CornerGroups, HoldWhatLiesInOnePlace) {
  const std::vector<Corner> corners = {{0, 0, 0.02}, {10, 0, 0.02}, {0.01, 0.01, 0.02}, {10, 0.03, 0.02}};
  EXPECT_EQ(FirstCorners(corners), (std::vector<std::size_t>{0, 1, 0, 3}));
}

// Draws parcels, puts them on the map and selects them for the command under test, then reads back
// which point each corner is linked to. Classes and features are made before Start, Select needs
// the running editor.
struct VerticesTest : EditedPoints {
  // Squares with these corners at the lower left, of this side; the others are holes.
  int32_t Draw(const Ref<IHostFeatureClass>& parcels,
               std::initializer_list<std::tuple<double, double, double>> squares) {
    const auto parcel = New<IHostGeometry>(CLSID_HostRing);
    for (const auto& [x, y, side] : squares) {
      const auto ring = New<IHostGeometry>(CLSID_HostSingleRing);
      // From the lower left to the upper left, upper right and lower right, then back to the start
      // to close the ring. The tests rely on this order when they pick corners by index.
      for (const auto& [dx, dy] : {std::pair{0, 0}, {0, 1}, {1, 1}, {1, 0}, {0, 0}})
        ring.As<IHostPointCollection>()->AddPoint(geodb::testing::NewPoint(x + dx * side, y + dy * side));
      EXPECT_EQ(parcel.As<IHostGeometryCollection>()->AddGeometry(ring), S_OK);
    }
    return Add(parcels.As<IHostTable>(), u"", 0, parcel);
  }
  Ref<IHostFeatureClass> NewClass(const char16_t* name, bool related = true) {
    const auto made =
        NewTable(workspace, name, hostGeometryPolygon, GUID_NULL, u"", ProjectedReference(26943))
            .As<IHostFeatureClass>();
    // Only classes added here can have their corners linked to survey points.
    if (related) dataset.As<IFeatureClassConnectivity>()->Add(made);
    return made;
  }
  // The point ids at the corners of feature 1, in drawing order and without the closing corner; 0
  // stands for a corner that isn't linked. Features drawn later into the same class aren't looked
  // at.
  std::vector<int32_t> Links(const Ref<IHostFeatureClass>& parcels) {
    Ref<IHostFeature> parcel;
    Ref<IHostGeometry> shape;
    std::vector<common::FeatureVertex> vertices;
    std::vector<int32_t> links;
    EXPECT_EQ(parcels->GetFeature(1, parcel.Out()), S_OK);
    parcel->get_ShapeCopy(shape.Out());
    EXPECT_EQ(common::ReadVertices(shape, &vertices), S_OK);
    for (const auto& vertex : vertices) links.push_back(vertex.id);
    return links;
  }
  // All that is there, on the map.
  void Select(std::initializer_list<Ref<IHostFeatureClass>> classes, double x0, double y0, double x1,
              double y1) {
    for (const auto& parcels : classes) {
      Ref<IHostName> name;
      // A failed ASSERT leaves only this helper, and the test itself goes on.
      ASSERT_EQ(parcels.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
      ASSERT_EQ(editor.AddData(name), S_OK);
    }
    ZoomTo(x0, y0, x1, y1);
    const auto all = New<IHostEnvelope>(CLSID_HostEnvelope);
    all->PutCoords(x0, y0, x1, y1);
    ASSERT_EQ(editor.SelectFeatures(all, hostSelectNew), S_OK);
  }
};

TEST_F(VerticesTest, ParcelsShareThePointsOfTheirCommonCorners) {
  const auto west = NewClass(u"West"), east = NewClass(u"East");
  // Equal ids let Links read both classes by the same number. The second square of the east parcel
  // is a hole, whose corners get points as well.
  ASSERT_EQ(Draw(west, {{1000, 2000, 50}}), Draw(east, {{1050, 2000, 50}, {1060, 2010, 20}}));
  Start();
  Select({west, east}, 990, 1990, 1110, 2060);
  // Set up before the command runs, because Run doesn't return until the dialog is closed; the
  // steps are carried out while it is open.
  driver.Next([&] {
    driver.Picture("accuracy");
    driver.Click(driver.Control(IDC_ACCURACY_ADVANCED));
    driver.Click(driver.Control(IDC_ACCURACY_QXX));
    driver.Type(u"0.5");
    driver.Key(ui::VK_RETURN);
  });
  ASSERT_EQ(Run(CLSID_CreatePointsOnVertexCommand), S_OK);
  driver.Picture("vertices");
  // Three squares have 12 corners, and the two on the common side are counted once: 10.
  EXPECT_EQ(Count(u"Point"), 10);
  EXPECT_EQ(NextUndo(), u"Create survey points based on feature vertices");
  const auto left = Links(west), right = Links(east);
  EXPECT_EQ(std::count(left.begin(), left.end(), 0) + std::count(right.begin(), right.end(), 0), 0);
  // The common side runs from (1050, 2000) to (1050, 2050). Its upper end is corner 2 of the west
  // square and corner 1 of the east one, its lower end corner 3 and corner 0.
  EXPECT_EQ(left[2], right[1]);
  EXPECT_EQ(left[3], right[0]);
  Ref<IEnumSurveyObject> coordinates;
  Ref<ISurveyObject> coordinate;
  ASSERT_EQ(Class<ISurveyClass>(u"Coordinate")->Search(nullptr, VARIANT_FALSE, coordinates.Out()), S_OK);
  ASSERT_EQ(coordinates->Next(coordinate.Out()), S_OK);
  EXPECT_EQ(Number(coordinate.As<ISurveyCoordinate>(), &ISurveyCoordinate::get_Qxx), 0.5)
      << "without M0, too";

  // The second run needs two answers, one for the accuracy dialog and one for the message that
  // follows it.
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  driver.Next([&] {
    EXPECT_EQ(driver.Text(),
              u"No survey points could be created! All feature vertices already linked to survey points.");
    driver.Click(ui::IDOK);
  });
  ASSERT_EQ(Run(CLSID_CreatePointsOnVertexCommand), S_OK);
  // A single step takes back points and links together: the 8 zeros are the outer ring and the
  // hole. The run that created nothing must not have left a step of its own.
  Undo();
  EXPECT_EQ(Count(u"Point"), 0);
  EXPECT_EQ(Links(east), std::vector<int32_t>(8));
}

// Neighbours may leave a millimetre between them, in degrees as well.
TEST_F(VerticesTest, CornersAreSharedInAnyProject) {
  const Ref<IHostSpatialReference> degrees = GeographicReference(4269);
  Ref<ISurveyEditor> surveys;
  const auto globe = NewSurvey(u"Globe", degrees);
  const auto parcels = NewClass(u"Parcels");
  Draw(parcels, {{2000000, 500000, 50}});
  // One millimetre to the right of the first parcel. The 8 corners make 6 points if the two pairs
  // across the gap are joined.
  Draw(parcels, {{2000050.001, 500000, 50}});
  Start();
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  // New points now go to the project in degrees. A tolerance of centimetres taken for degrees
  // would join all the corners, as 50 metres are less than a thousandth of a degree.
  ASSERT_EQ(surveys->putref_TargetSurvey(globe), S_OK);
  Select({parcels}, 1999990, 499990, 2000110, 500060);
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  ASSERT_EQ(Run(CLSID_CreatePointsOnVertexCommand), S_OK);
  EXPECT_EQ(Count(u"Point"), 6);
}

TEST_F(VerticesTest, PointsGetTheNextFreeNames) {
  const auto parcels = NewClass(u"Parcels");
  Draw(parcels, {{1000, 2000, 50}});
  // SP3 is the gap to be filled. SP5 is taken only in another survey, which doesn't matter here,
  // so the four corners become SP3, SP5, SP6 and SP7.
  for (const char16_t* name : {u"SP1", u"SP2", u"SP4"}) NewPoint(name);
  NewPoint(u"SP5", NewSurvey(u"Other"));
  Start();
  Select({parcels}, 990, 1990, 1060, 2060);
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  ASSERT_EQ(Run(CLSID_CreatePointsOnVertexCommand), S_OK);
  const std::string points = Points();
  EXPECT_EQ(Count(u"Point"), 8);
  // The "10" begins the easting, 1000 or 1050, and ties the name to a new corner.
  for (const char* made : {"SP3 10", "SP5 10", "SP6 10", "SP7 10"})
    EXPECT_NE(points.find(made), points.npos) << points;
  Undo();
  // With an increment of 0 the search can't get past a name that is taken, so the command has to
  // fail instead of looking forever. The 4 points left are those made before the first run.
  Extension<IMarkcraftSurveyEditorExtension>(CLSID_MarkcraftSurveyEditorExtension)->put_PointNameIncrement(0);
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  EXPECT_EQ(Run(CLSID_CreatePointsOnVertexCommand), E_FAIL);
  Ref<IErrorInfo> error;
  com::GetErrorInfo(&error);
  EXPECT_TRUE(common::DescribeErrorInfo(error).starts_with(u"No free name"));
  EXPECT_EQ(Count(u"Point"), 4) << "all or none";
}

// People make a class in the catalog, and forget to tick it in the dataset's properties.
TEST_F(VerticesTest, FeaturesThatCantBeLinkedAreTold) {
  const auto parcels = NewClass(u"Parcels", false);
  Draw(parcels, {{1000, 2000, 50}});
  Start();
  Select({parcels}, 990, 1990, 1060, 2060);
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  // The command succeeds even though the links can't be kept; the status bar is what tells the
  // user.
  ASSERT_EQ(Run(CLSID_CreatePointsOnVertexCommand), S_OK);
  EXPECT_EQ(Links(parcels), std::vector<int32_t>(4));
  EXPECT_TRUE(editor.statusBar().text().starts_with(u"Not all features are linked"));
  driver.Picture("vertices_not_linked");
}

// In feet, for coordinates in metres.
TEST_F(VerticesTest, AccuraciesAreTypedInTheUsersUnit) {
  Start();
  ChooseUnit(voskSurveyUOMLength, ui::VK_DOWN);
  Ref<ISurveyEditor> surveys;
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  AccuracyDialog dialog(surveys, ProjectedReference(26943));
  // Returns -1 for a value that is not a double, so an accuracy left empty can't pass for one of
  // the expected numbers.
  const auto number = [&](HRESULT (IStdDevSurveyCoordinate::*get)(VARIANT*)) {
    Variant value;
    (dialog.accuracy()->*get)(value.Out());
    return value.vt == VT_R8 ? value.dblVal : -1;
  };
  driver.Next([&] {
    driver.Key(ui::VK_TAB);
    // Can't be read as a number. Enter must keep the dialog open and go back to this field, and
    // the next text typed replaces the whole entry.
    driver.Type(u"0.05x");
    driver.Click(driver.Control(IDC_ACCURACY_ELEVATION));
    driver.Type(u"7");
    driver.Key(ui::VK_RETURN);  // leads back to what can't be read
    driver.Picture("accuracy_refused");
    driver.Type(u"0.05");
    driver.Click(driver.Control(IDC_ACCURACY_ADVANCED));
    driver.Click(driver.Control(IDC_ACCURACY_QXX));
    // Neither this nor the -3 below may become Qxx; the 0.5 expected at the end is the value from
    // before.
    driver.Type(u"x");
    driver.Click(ui::IDOK);  // shows what is there instead
    driver.Picture("accuracy_kept");
    driver.Type(u"-3");
    driver.Click(ui::IDOK);
    driver.Click(driver.Control(IDC_ACCURACY_ELEVATION));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"0.1");
    driver.Picture("accuracy_typed");
    driver.Key(ui::VK_RETURN);
  });
  ASSERT_EQ(dialog.DoModal(0), ui::IDOK);
  // 0.05 feet are 0.01524 metres. Only M0 carries the unit; the cofactors are ratios and stay the
  // same in any unit.
  EXPECT_NEAR(number(&IStdDevSurveyCoordinate::get_M0), 0.01524, 1e-9);
  // With 0.5 on each axis, M0 * sqrt(0.5 + 0.5) is M0 itself, so the number typed is the accuracy
  // of the position as a whole.
  EXPECT_NEAR(number(&IStdDevSurveyCoordinate::get_Qxx), 0.5, 1e-9);
  EXPECT_NEAR(number(&IStdDevSurveyCoordinate::get_Qyy), 0.5, 1e-9);
  // The elevation was typed as 0.1 against 0.05 for the position, and the cofactor is the square
  // of that ratio: 2 * 2 = 4.
  EXPECT_NEAR(number(&IStdDevSurveyCoordinate::get_Qzz), 4, 1e-9);
}

}  // namespace
}  // namespace markcraft
