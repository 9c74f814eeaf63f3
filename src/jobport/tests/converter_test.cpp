
#include "common/field_files/testing/converter_test.h"
#include "idl/exchange_merger.h"
#include "idl/jobport.h"
#include "idl/sheetbox.h"
#include "idl/transferdesk.h"
#include "jobport/resource_ids.h"
#include "ui/controls/controls.h"
#include "ui/windows/driver.h"

namespace {

using namespace package_testing;
using Lines = std::vector<std::string>;

struct JobFiles : StationConverterTest {
  explicit JobFiles(int32_t reference = 26943)
      : StationConverterTest(CLSID_GeodimeterFormatConverter, reference) {}
};

TEST_F(JobFiles, DamagedPartsCostThemselves) {
  EXPECT_EQ(Import("23=1112\r\n"
                   "2=ST1 3=1.55 6=1.3\r\n"
                   "37=1000 38=2000 39=100\r\n"
                   "62=RO1 7=0.0000\r\n"
                   "37=1100 38=2000 39=101\r\n"
                   "5=P1 4=TREE 7=90.3000 8=89.5959 9=50.000\r\n"
                   "5=BOUNDARYSTONE-1234\r\n"
                   "37=5 38=6\r\n"
                   "5=P2 7= 5=P3 37=1200 38=2100 39=x1\r\n"),
            S_FALSE);
  EXPECT_EQ(Place(u"ST1"), (std::array{2000.0, 1000.0, 100.0}));
  EXPECT_EQ(Place(u"RO1"), (std::array{2000.0, 1100.0, 101.0}));
  EXPECT_EQ(Place(u"P3")[0], 2100);
  EXPECT_TRUE(std::isnan(Place(u"P3")[2]));
  EXPECT_TRUE(std::isnan(Place(u"P1")[0]));
  EXPECT_TRUE(std::isnan(Place(u"P2")[0]));
  EXPECT_EQ(Setups(), (Lines{"ST1 1.55: P1 100.555556 99.999691 50 rod 1.3; RO1 0 - - rod 1.3;"}));
  EXPECT_TRUE(log.starts_with(
      "WARNING: Line No: 7, label 5: The name has more than 17 characters. The point is skipped.\r\n"
      "INFO: Line No: 9, label 7: There is no value.\r\n"
      "WARNING: Line No: 9, label 39: \"x1\" is no number. Skipped.\r\n"))
      << log;
}

TEST_F(JobFiles, UnitsBelongToTheFile) {
  tracker->Cancel();
  EXPECT_EQ(Import("23=1122\n2=A\n5=B 9=10"), E_ABORT);
  tracker = New<IHostCancelTracker>(CLSID_HostCancelTracker);
  EXPECT_EQ(Import("23=1111\n2=A\n5=B 9=10\n"), S_OK) << log;
  EXPECT_EQ(Setups(), (Lines{"A -: B - - 10 rod 0;"}));
  EXPECT_EQ(Import("\r\n50=x\r\n"), E_FAIL);
  EXPECT_NE(log.find("No data found in file."), std::string::npos);
}

// One point of a survey, as an export gets it.
Ref<IDataObjectContainer> Placed(double easting, double northing, int32_t reference) {
  const auto container = New<IDataObjectContainer>(CLSID_DataObjectContainer);
  const auto points = New<IDXDataObjectSet>(CLSID_KVPointDataSet),
             coordinates = New<IDXDataObjectSet>(CLSID_KVCoordinateDataSet);
  Ref<IDXDataObject> point, coordinate;
  container->AddObjectSet(points);
  container->AddObjectSet(coordinates);
  coordinates.As<ICoordinateDataSet>()->putref_SpatialReference(ProjectedReference(reference));
  points->CreateObject(point.Out());
  coordinates->CreateObject(coordinate.Out());
  point.As<IKVPoint>()->put_Name(String(u"P1").get());
  coordinate->AddParentObject(point, -1);
  coordinate.As<ISurveyCoordinate>()->put_Easting(Variant(easting));
  coordinate.As<ISurveyCoordinate>()->put_Northing(Variant(northing));
  return container;
}

TEST_F(JobFiles, CoordinatesGoOutAndIn) {
  std::string file;
  const auto container = Placed(2000.5, 1000.25, 26943);
  EXPECT_EQ(Export(container, &file), E_FAIL);  // no unit
  const auto settings = converter.As<ISurveyExportSettings>();
  settings->SetUnit(voskSurveyUOMPCSCoordinate, Unit(voskSurveySRLengthMeter), 3);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  EXPECT_EQ(file, "23=1112\r\n20=0.000\r\n5=P1\r\n37=1000.250\r\n38=2000.500\r\n");
  // A code makes a feature where its point lies.
  EXPECT_EQ(Import(file + "4=TREE\r\n"), S_OK) << log;
  EXPECT_EQ(Place(u"P1")[0], 2000.5);
  EXPECT_NE(log.find("1 features."), std::string::npos) << log;
}

TEST_F(JobFiles, UnitsAreChosenOnAPage) {
  ui::Driver driver;
  const auto show = [&](const std::function<void()>& steps) {
    VARIANT_BOOL ok = VARIANT_FALSE;
    const auto definition = New<IDataExchangeDef>(CLSID_DataExchangeDef);
    const auto sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
    EXPECT_EQ(definition->putref_SurveyConverter(converter), S_OK);
    EXPECT_EQ(sheet->AddObject(definition), S_OK);
    EXPECT_EQ(sheet->AppendPage(CLSID_GeodimeterImportUnitsPP, VARIANT_FALSE), S_OK);
    driver.Next(steps);
    EXPECT_EQ(sheet->DoModal(voskSurveyPropertyDlgTabbed, 0, String(u"Import").get(),
                             voskSurveyDlgStartupCenterScreen, 0, 0, &ok),
              S_OK);
  };
  constexpr int kOk = 201;
  show([&] {
    EXPECT_EQ(ui::GetWindowText(driver.Control(IDC_DISTANCE)), u"Meter");
    driver.Click(IDC_DISTANCE);
    driver.Key(ui::VK_DOWN);
    driver.Key(ui::VK_RETURN);
    driver.Picture("units");
    driver.Click(kOk);
  });
  EXPECT_EQ(Import("2=A\n5=B 9=10\n"), S_OK) << log;
  EXPECT_EQ(Setups(), (Lines{"A -: B - - 3.048 rod 0;"}));

  // The next converter is shown the feet, so it reads them, too, though nobody has touched the page.
  converter = New<ISurveyConverter>(CLSID_GeodimeterFormatConverter);
  show([&] { driver.Click(kOk); });
  Ref<IUnitbase> unit;
  VARIANT_BOOL feet = VARIANT_FALSE;
  int32_t precision = 0;
  EXPECT_EQ(converter.As<IGeodimeterUnitDefinition>()->GetUnit(voskSurveyUOMLength, unit.Out(), &precision),
            S_OK);
  unit->IsEqual(Unit(voskSurveySRLengthFoot), &feet);
  EXPECT_TRUE(feet);
}

// There are two kinds of feet. A file with the mark of an editor says the same.
struct JobFeet : JobFiles, testing::WithParamInterface<int32_t> {
  JobFeet() : JobFiles(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(Kinds, JobFeet, testing::Values(2222, 2263));

TEST_P(JobFeet, AreThoseOfTheReference) {
  std::string file;
  converter.As<ISurveyExportSettings>()->SetUnit(voskSurveyUOMPCSCoordinate, Unit(voskSurveySRLengthFoot), 3);
  EXPECT_EQ(Export(Placed(1000000, 2000000, GetParam()), &file), S_OK) << log;
  EXPECT_EQ(file, "23=1122\r\n20=0.000\r\n5=P1\r\n37=2000000.000\r\n38=1000000.000\r\n");
  EXPECT_EQ(Import("\xEF\xBB\xBF" + file), S_OK) << log;
  EXPECT_NEAR(Place(u"P1")[0], 1000000, 1e-3);
  EXPECT_NEAR(Place(u"P1")[1], 2000000, 1e-3);
}

}  // namespace
