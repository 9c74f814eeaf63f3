/*
 * Exports small containers and compares the files and the log with expected text. The fixture
 * builds points, setups, sights and coordinates as objects linked by parents, with one set for
 * each class. A test calls Write before Export, as it chooses the data and the template.
 * MeasurementsComeBack also reads its file back into a survey, and the last test calls FittedText
 * directly, without a converter.
 */
#include <cstring>
#include <map>

#include "common/field_files/testing/converter_test.h"
#include "idl/exchange_merger.h"
#include "idl/wordport.h"
#include "wordport/core/words.h"

namespace {

using namespace package_testing;
using Lines = std::vector<std::string>;

struct JexExport : StationConverterTest {
  explicit JexExport(int32_t reference = 26943) : StationConverterTest(CLSID_JEXFormatConverter, reference) {
    // Metres with 3 decimals and gon with 5: a distance of 20 is written as 20000, a direction of
    // 100 as 10000000.
    const auto settings = converter.As<ISurveyExportSettings>();
    EXPECT_EQ(settings->SetUnit(voskSurveyUOMLength, Unit(voskSurveySRLengthMeter), 3), S_OK);
    EXPECT_EQ(settings->SetUnit(voskSurveyUOMPCSCoordinate, Unit(voskSurveySRLengthMeter), 3), S_OK);
    EXPECT_EQ(settings->SetUnit(voskSurveyUOMAngle, Unit(voskSurveySRSurveyAngleGon), 5), S_OK);
  }
  // format is the index of a template: 0 writes values of 8 characters, 1 of 16. Flags in what can
  // be joined with |.
  void Write(int32_t what, int32_t format) {
    Ref<ISurveyFormat> templates;
    converter->get_SurveyFormat(templates.Out());
    EXPECT_EQ(templates.As<IFormatTemplateContainer>()->SetCurrentTemplate(format), S_OK);
    EXPECT_EQ(converter.As<ISurveyExportSettings2>()->put_ExportDataType(
                  static_cast<voskSurveyExportDataType>(what)),
              S_OK);
  }
  Ref<IDXDataObject> Make(const CLSID& clsid) {
    // A reference, so that the set made below lands in the map and the next object of this class
    // goes into it too.
    Ref<IDXDataObjectSet>& set = sets[clsid];
    Ref<IDXDataObject> object;
    if (!set) {
      set = New<IDXDataObjectSet>(clsid);
      EXPECT_EQ(container->AddObjectSet(set), S_OK);
    }
    EXPECT_EQ(set->CreateObject(object.Out()), S_OK);
    return object;
  }
  Ref<IDXDataObject> Point(const char16_t* name) {
    const auto point = Make(CLSID_KVPointDataSet);
    point.As<IKVPoint>()->put_Name(String(name).get());
    return point;
  }
  Ref<IDXDataObject> Setup(const Ref<IDXDataObject>& station, double height) {
    const auto setup = Make(CLSID_KVTacmoSetupDataSet);
    setup->AddParentObject(station, 1);
    setup.As<IInstrumentSetup>()->put_InstrumentHeight(Variant(height));
    return setup;
  }
  // The parents are the target and the setup; the station is found through the setup. The rod
  // height is 1.3 unless a test changes it.
  Ref<IPolarMeasurement> Sight(const Ref<IDXDataObject>& setup, const Ref<IDXDataObject>& target,
                               double direction, double distance) {
    const auto sight = Make(CLSID_KVTacmoMeasurementDataSet);
    const auto values = sight.As<IPolarMeasurement>();
    sight->AddParentObject(target, 2);
    sight->AddParentObject(setup, 2);
    values->put_HzAngle(Variant(direction));
    values->put_SlopeDistance(Variant(distance));
    values->put_RodHeight(Variant(1.3));
    return values;
  }
  struct ByBytes {
    // GUID has no operator < for the map. Comparing bytes gives an order, and which one doesn't
    // matter here.
    bool operator()(const GUID& a, const GUID& b) const { return std::memcmp(&a, &b, sizeof(GUID)) < 0; }
  };
  std::map<GUID, Ref<IDXDataObjectSet>, ByBytes> sets;
  Ref<IDataObjectContainer> container = New<IDataObjectContainer>(CLSID_DataObjectContainer);
};

TEST_F(JexExport, MeasurementsComeBack) {
  std::string file;
  const auto st1 = Point(u"ST1"), st2 = Point(u"ST2"), target = Point(u"11");
  const auto first = Sight(Setup(st1, 1.55), target, 100, 20);
  // Counted from the horizon, while the file counts from the zenith: 100 - 1.2346 = 98.7654 gon,
  // written as 09876540.
  first->put_VAngle(Variant(1.2346));
  first->put_VAngleType(voskSurveyVAngleHorizon);
  // -0.1 m is -100 at 3 decimals, with the minus behind the filling zeros: 0000-100.
  first.As<ITacmoMeasurementOffset>()->put_OffsetRight(Variant(-0.1));
  const auto second = Setup(st2, 1.6);
  Sight(second, target, 120, 40);
  for (const double direction : {130, 140})  // equal ones, too
    Sight(second, target, direction, 40).As<ITacmoMeasurementOffset>()->put_OffsetRight(Variant(0.5));
  Sight(second, target, 150, 40)->put_RodHeight(Variant::Null());  // not that of the one before
  Write(voskSurveyExportMeasurementData, 0);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  // Code 1 starts a station with its height, code 2 sets the rod height and code 6 gives the
  // offsets of the sight before it. The rod height is written when it changes and again after a
  // new station, so record 6 repeats 1300, while the sights in 8 and 10 need no code 2. Record 12
  // sets it to zero for the sight that has none.
  EXPECT_EQ(file,
            "410001+00000001 42....+00000ST1 43....+00001550 \r\n"
            "410002+00000002 42....+00001300 \r\n"
            "110003+00000011 21...2+10000000 22...2+09876540 31...0+00020000 \r\n"
            "410004+00000006 42....+00000000 43....+0000-100 44....+00000000 \r\n"
            "410005+00000001 42....+00000ST2 43....+00001600 \r\n"
            "410006+00000002 42....+00001300 \r\n"
            "110007+00000011 21...2+12000000 31...0+00040000 \r\n"
            "110008+00000011 21...2+13000000 31...0+00040000 \r\n"
            "410009+00000006 42....+00000000 43....+00000500 44....+00000000 \r\n"
            "110010+00000011 21...2+14000000 31...0+00040000 \r\n"
            "410011+00000006 42....+00000000 43....+00000500 44....+00000000 \r\n"
            "410012+00000002 42....+00000000 \r\n"
            "110013+00000011 21...2+15000000 31...0+00040000 \r\n");
  EXPECT_EQ(Import(file), S_OK) << log;
  // A dash stands for a vertical angle that wasn't measured. The rod height that was null comes
  // back as 0.
  EXPECT_EQ(Setups(), (Lines{"ST1 1.55: 11 100 98.7654 20 rod 1.3 right -0.1;",
                             "ST2 1.6: 11 120 - 40 rod 1.3; 11 130 - 40 rod 1.3 right 0.5; "
                             "11 140 - 40 rod 1.3 right 0.5; 11 150 - 40 rod 0;"}));
}

TEST_F(JexExport, OffsetsAreAsShortAsTheyWereTyped) {
  std::string file;
  const auto sight = Sight(Setup(Point(u"ST"), 1.55), Point(u"11"), 100, 20).As<ITacmoMeasurementOffset>();
  // In single precision 0.391 isn't exact, and as a double it shows further digits. The file must
  // still say 391.
  sight->put_OffsetUp(Variant(0.391F));  // as surveys store them
  sight->put_OffsetRight(Variant(-12.3456F));
  Write(voskSurveyExportMeasurementData, 1);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  // The values are thousandths of a metre, so -12.3456 becomes -12345.6 and keeps its fourth
  // decimal behind a point. Up comes first, then right; the third offset wasn't set and is zero.
  EXPECT_NE(file.find(" 42....+0000000000000391 43....+00000000-12345.6 44....+0000000000000000 "),
            std::string::npos)
      << file;
}

TEST_F(JexExport, WhatDoesNotFitIsRefused) {
  std::string file;
  // Nine characters, one more than a value of the narrow format holds.
  const auto point = Point(u"123456789"), coordinate = Make(CLSID_KVCoordinateDataSet);
  coordinate->AddParentObject(point, -1);
  coordinate.As<ISurveyCoordinate>()->put_Height(Variant(12.3));
  Write(voskSurveyExportPointData, 0);
  EXPECT_EQ(Export(container, &file), E_FAIL);
  EXPECT_EQ(log,
            "ERROR: Line No: 1 Data exceeds max format length: The point name \"123456789\" has more than 8 "
            "characters.\r\n");
  // The same container fits with 16 characters, and the line now begins with a star.
  Write(voskSurveyExportPointData, 1);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  EXPECT_EQ(file, "*110001+0000000123456789 83...0+0000000000012300 \r\n");
  const auto settings = converter.As<ISurveyExportSettings>();
  // Two kinds of refusal: the format has no digit for metres with 6 decimals, while heights can't
  // be set at all.
  EXPECT_EQ(settings->SetUnit(voskSurveyUOMLength, Unit(voskSurveySRLengthMeter), 6), E_FAIL);
  EXPECT_EQ(settings->SetUnit(voskSurveyUOMHeight, Unit(voskSurveySRLengthMeter), 3), E_INVALIDARG);
}

// The format fills names with zeros.
TEST_F(JexExport, NamesThatChangeAreTold) {
  std::string file;
  // "01" and "001" would both be read as "1", while "0" stays. The third point gives the one
  // warning, and the fourth is among the others like it.
  for (const char16_t* name : {u"0", u"1", u"01", u"001"}) {
    const auto coordinate = Make(CLSID_KVCoordinateDataSet);
    coordinate->AddParentObject(Point(name), -1);
    coordinate.As<ISurveyCoordinate>()->put_Height(Variant(12.3));
  }
  Write(voskSurveyExportPointData, 0);
  EXPECT_EQ(Export(container, &file), S_FALSE);
  EXPECT_EQ(log,
            "WARNING: Line No: 3 \"01\" loses what it begins with when the file is read. So do others like "
            "it.\r\n");
  // A station would measure itself.
  container = New<IDataObjectContainer>(CLSID_DataObjectContainer);
  // The map still holds the sets of the old container. Make would go on filling those, and the new
  // container would stay empty.
  sets.clear();
  Sight(Setup(Point(u"01"), 1.55), Point(u"1"), 100, 20);
  Write(voskSurveyExportMeasurementData, 0);
  EXPECT_EQ(Export(container, &file), S_FALSE) << log;
}

// Trees from a coordinate list among those that were measured.
TEST_F(JexExport, FeaturesThatAreLostAreTold) {
  std::string file;
  for (const char16_t* name : {u"1", u"2", u"3"}) {
    const auto point = Point(name), coordinate = Make(CLSID_KVCoordinateDataSet);
    point->AddParentObject(Make(CLSID_SurveyFeatureDataSet), -1);
    coordinate->AddParentObject(point, -1);
    coordinate.As<ISurveyCoordinate>()->put_Height(Variant(12.3));
    // Point 1 alone is measured, so its feature can go out as a code. That leaves 2 and 3 for the
    // message.
    if (*name == u'1') Sight(Setup(Point(u"ST"), 1.55), point, 100, 20);
  }
  Write(voskSurveyExportPointData | voskSurveyExportMeasurementData, 0);
  EXPECT_EQ(Export(container, &file), S_OK);
  EXPECT_EQ(log,
            "INFO: Points written without the code and values of their feature: 2. Codes go with "
            "measurements only.\r\n");
  // As for setting out.
  Write(voskSurveyExportPointData, 0);
  // Without measurements there are no codes, so point 1 counts as well.
  EXPECT_EQ(Export(container, &file), S_OK);
  EXPECT_NE(log.find("feature: 3."), log.npos) << log;
}

struct JexProjected : JexExport {
  JexProjected() : JexExport(32118) {}
};

TEST_F(JexProjected, CoordinatesAreInTheChosenSystem) {
  std::string file;
  const auto point = Point(u"P"), coordinate = Make(CLSID_KVCoordinateDataSet);
  const auto settings = converter.As<ISurveyExportSettings>();
  // The set is in the map because Make was called just above; before that this entry would be
  // empty.
  sets[CLSID_KVCoordinateDataSet].As<ICoordinateDataSet>()->putref_SpatialReference(
      ProjectedReference(32118));
  coordinate->AddParentObject(point, -1);
  // 914401.8288 m times 3937 / 1200 is 3000000 US survey feet, or 3000000000 at 3 decimals. The 1
  // in 81...1 marks feet, where metres have 0.
  coordinate.As<ISurveyCoordinate>()->put_Easting(Variant(914401.8288));
  coordinate.As<ISurveyCoordinate>()->put_Northing(Variant(60000.0));
  settings->putref_SpatialReference(ProjectedReference(2263));  // the same in feet
  // Replaces the metres that the fixture set.
  settings->SetUnit(voskSurveyUOMPCSCoordinate, Unit(voskSurveySRLengthUSSurveyFoot), 3);
  Write(voskSurveyExportPointData, 1);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  EXPECT_NE(file.find(" 81...1+0000003000000000 "), std::string::npos) << file;
}

TEST(JexWords, TextsAreMadeToFit) {
  // Texts are fitted to 8 characters. Rounding decimals away doesn't count as a cut: 1234.56789
  // becomes 1234.568. Nine digits before the point can't be rounded to fit, so 123456789.5 is cut
  // like a text. The numbers that begin with 0 get a plus, which takes up one of the 8 places.
  // Both characters of a line break become spaces.
  const struct {
    std::u16string_view text, fitted;
    bool cut;
  } cases[] = {{u"1234.56789", u"1234.568", false},
               {u"1234,56789", u"1234,568", false},
               {u"0.5", u"+0.5", false},
               {u"0,5", u"+0,5", false},
               {u"0.500000023", u"+0.50000", false},  // stored in single precision
               {u"BOUNDARYSTONE", u"BOUNDARY", true},
               {u"3.5 m No 12", u"3.5 m No", true},
               {u"A\r\nB", u"A  B", false},
               {u"123456789.5", u"12345678", true}};
  for (const auto& [text, fitted, cut] : cases) {
    bool wasCut = false;
    EXPECT_EQ(wordport::FittedText(text, 8, &wasCut), fitted);
    EXPECT_EQ(wasCut, cut);
  }
}

}  // namespace
