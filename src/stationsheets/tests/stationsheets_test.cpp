// Reports of computed stations, in the units that the user sees.
#include "reports/testing/read_report.h"
#include "reports/values.h"
#include "stationwork/testing/computed_stations.h"

namespace {

using namespace station_testing;
using reports::testing::ExpectTexts;
using reports::testing::HtmlOf;
using reports::testing::ReadReport;

// A reference of unknown kind counts as a plane, so its coordinates aren't shown as angles.
TEST(CoordinateUnits, AreAnglesOnTheGlobeOnly) {
  const auto unknown = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  const Ref<IHostSpatialReference> globe = GeographicReference(4326);
  EXPECT_EQ(reports::UnitsOf(unknown).kind, voskSurveyUOMPCSCoordinate);
  EXPECT_EQ(reports::UnitsOf(globe).kind, voskSurveyUOMGCSCoordinate);
}

// Stored in gon, shown in degrees.
struct LostTarget : StationDataset {
  // Seen from S, K1 lies at 0 gon and K2 at 100 gon. K0 is created without a coordinate, so no
  // direction to it can be computed.
  const Ref<IKVPoint> lost = NewPoint(u"K0"), s = Known(u"S", 1000, 1000, 100), k1 = Known(u"K1", 1000, 1100),
                      k2 = Known(u"K2", 1100, 1000);
  const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);
  // The readings give 0 - 350 = 50 gon (turned by a full circle) for K1 and 100 - 50.002 = 49.998
  // gon for K2. Their mean of 49.999 gon is 44.9991°, or 44°59'56.76'', and each sight is 0.001
  // gon = 3.24'' away from it.
  const Ref<ITacmoMeasurement> sights[3] = {Measure(setup, lost, {10}), Measure(setup, k1, {350}),
                                            Measure(setup, k2, {50.002})};
  const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Tacheometry", {setup});
};

// A known point without a coordinate takes no part; what comes after it is reported all the same.
TEST_F(LostTarget, HasItsNameOnly) {
  // K0 is declared known like the others, so that the computation has to cope with its missing
  // coordinate.
  UseAsKnown(parts, {lost, k1, k2});
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  const xml::Node report = ReadReport(CLSID_StationsheetsTacheometry, parts);
  // A field's texts are joined in document order with a bar after each, so a lone bar is an empty
  // field. StdDevOrient comes first from the limits, where it is empty, and then from the result.
  // DestPt runs through the three sights twice, in the measurements and in the details. K0 has an
  // empty ResOrient but no PtOrient at all, which is why that one has two texts.
  ExpectTexts(report, {{u"Orientation", "44°59'56.76''|"},
                       {u"StdDevOrient", "|0°00'05.02''|"},
                       {u"DestPt", "P1.K0|P1.K1|P1.K2|P1.K0|P1.K1|P1.K2|"},
                       {u"PtOrient", "45°00'00.00''|44°59'53.52''|"},
                       {u"ResOrient", "|-0°00'03.24''|0°00'03.24''|"},
                       {u"OrientMeasCount", "3|"}});
  const os::Path sheets = os::Path::FromNative(SHEETS);
  // Converted to UTF-16 so that the degree sign can be searched for as one character.
  const std::u16string html = os::FromAnsi(HtmlOf(report, sheets / u"Tacheometry.xsl"));
  for (const char16_t* text :
       {u"44°59'56.76''", u"0°00'05.02''", u"45°00'00.00''", u"-0°00'03.24''", u"P1.K0"})
    EXPECT_NE(html.find(text), html.npos) << os::ToUtf8(text);
}

// The same sights on a circle that runs the other way.
TEST_F(LostTarget, HasTheSameOrientationsCounterClockwise) {
  UseAsKnown(parts, {lost, k1, k2});
  // Each reading is 400 gon less the clockwise one: 400 - 350 = 50 and 400 - 50.002 = 349.998. The
  // sight to K0 can stay as it is because it takes no part.
  for (const auto& [sight, angle] : {std::pair(sights[1], 50.), {sights[2], 349.998}}) {
    const auto measured = sight.As<IPolarMeasurement>();
    EXPECT_EQ(measured->put_HzAngleType(voskSurveyHzAngleCounterClockwise), S_OK);
    EXPECT_EQ(measured->put_HzAngle(Variant(angle)), S_OK);
    EXPECT_EQ(sight.As<ISurveyObject>()->Store(), S_OK);
  }
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  // The residuals now count the other way, so these texts only come out if their sign is turned
  // before the subtraction.
  ExpectTexts(ReadReport(CLSID_StationsheetsTacheometry, parts),
              {{u"PtOrient", "45°00'00.00''|44°59'53.52''|"}});
}

// A new distance beside the old place of its target.
TEST_F(TacheometryCase, TellsThatItsResultsAreOld) {
  const os::Path sheet = os::Path::FromNative(SHEETS) / u"Tacheometry.xsl";
  // The heading is checked too, as an empty page would otherwise pass for one without a warning.
  const auto warns = [&] {
    const std::string html = HtmlOf(ReadReport(CLSID_StationsheetsTacheometry, parts), sheet);
    EXPECT_NE(html.find("Sideshots"), html.npos);
    return html.find("No valid results") != html.npos;
  };
  // Three states: not yet computed, freshly computed, and a measurement stored after the
  // computation.
  EXPECT_TRUE(warns());
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_FALSE(warns());
  EXPECT_EQ(toP.As<IPolarMeasurement>()->put_SlopeDistance(Variant(500.)), S_OK);
  EXPECT_EQ(toP.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_TRUE(warns());
}

TEST_F(FreeStationCase, IsReportedWithItsPosition) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  // The three empty deviations belong to the known points, which are written before the result.
  // ResDist is in this report only, as the other two single-station reports leave out distances.
  ExpectTexts(ReadReport(CLSID_StationsheetsFreeStation, parts),
              {{u"ComputationType", "Free Station|"},
               {u"Easting", "1060.000 m|"},
               {u"Northing", "1049.999 m|"},
               {u"StdDevElev", "|||0.0017 m|"},
               {u"SlopeDistance", "78.110 m|64.038 m|70.819 m|"},
               {u"PtOrient", "17°59'57.78''|18°00'00.47''|17°59'53.89''|"},
               {u"ResDist", "0.003 m|-0.002 m|0.000 m|"}});
}

// Orientation, height, and the position in both its coordinates.
TEST_F(FreeStationCase, MarksEveryExceededLimit) {
  const auto limits = parts.As<ITacmoComputationLimits>();
  const auto marked = [&] {
    // A broken limit makes the computation incorrect, but it still has results to report.
    EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateIncorrect);
    const std::string html = HtmlOf(ReadReport(CLSID_StationsheetsFreeStation, parts),
                                    os::Path::FromNative(SHEETS) / u"FreeStation.xsl");
    int count = 0;
    // Counts the marks in the finished page, so the sheet is tested together with the document.
    for (std::size_t at = html.find("EXCEEDED"); at != html.npos; at = html.find("EXCEEDED", at + 1)) ++count;
    return count;
  };
  EXPECT_EQ(limits->put_StdDevOrientatn(Variant(1e-8)), S_OK);
  EXPECT_EQ(limits->put_StdDevPosition(Variant(1e-4)), S_OK);
  EXPECT_EQ(limits->put_StdDevElevation(Variant(1e-4)), S_OK);
  // Orientation, east, north and elevation: the one position limit is broken by both of its
  // deviations.
  EXPECT_EQ(marked(), 4);
  // By a tenth of a millimetre: the height has 1.7 mm.
  EXPECT_EQ(limits->put_StdDevOrientatn(Variant(1.)), S_OK);
  EXPECT_EQ(limits->put_StdDevPosition(Variant(1.)), S_OK);
  EXPECT_EQ(limits->put_StdDevElevation(Variant(0.0016)), S_OK);
  EXPECT_EQ(marked(), 1);
  // StdDevElevation is the limit itself; the deviation held against it is StdDevElev.
  ExpectTexts(ReadReport(CLSID_StationsheetsFreeStation, parts), {{u"StdDevElevation", "0.0016 m|"}});
}

TEST_F(FreeStationCase, IsReportedAsResection) {
  // The same setup and sights in another type of computation. Leaving out the distances moves the
  // northing by a millimetre against the free station.
  const Ref<ITacmoComputation> resection = NewComputation(u"Tacmo_Resection", {setup});
  UseAsKnown(resection, {k1, k2, k3});
  EXPECT_EQ(Compute(resection).state, voskSurveyComputationStateValid);
  ExpectTexts(ReadReport(CLSID_StationsheetsResection, resection),
              {{u"ComputationType", "Resection|"}, {u"Northing", "1049.998 m|"}, {u"OrientMeasCount", "3|"}});
}

TEST_F(TraverseCase, IsReportedWithMisclosures) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  // LatitudeMisc and DepartureMisc stand in the limits first, where they are empty, and then in
  // the results; LinearMisc has no limit and stands once. The parts fit together: the root of
  // 0.019² + 0.013² is 0.023. Of the four stations A and B are fixed, which leaves two new points.
  ExpectTexts(ReadReport(CLSID_StationsheetsTraverse, parts), {{u"SetupPointName", "P1.A|P1.P1|P1.P2|P1.B|"},
                                                               {u"LinearMisc", "0.023 m|"},
                                                               {u"LatitudeMisc", "|0.019 m|"},
                                                               {u"DepartureMisc", "|0.013 m|"},
                                                               {u"NewPointsCount", "2|"}});
}

// The document has codes for sights between stations.
TEST_F(TraverseCase, IsPrintedWithoutCodes) {
  for (const Ref<ITacmoMeasurement>& sight : sights) {
    EXPECT_EQ(sight.As<IPolarMeasurement>()->put_VAngleType(voskSurveyVAngleZenith), S_OK);
    EXPECT_EQ(sight.As<ISurveyObject>()->Store(), S_OK);
  }
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  const xml::Node report = ReadReport(CLSID_StationsheetsTraverse, parts);
  // The first and the seventh sight are orientation sights and have the word; the six between
  // stations have the code 2.
  ExpectTexts(report, {{u"VAngleType", "Zenit|2|2|2|2|2|Zenit|2|"}});
  const std::string html = HtmlOf(report, os::Path::FromNative(SHEETS) / u"Traverse.xsl", true);
  int words = 0;
  // With the brackets only a whole cell matches. All eight sights must show the word, so the sheet
  // has to translate the six codes.
  for (std::size_t at = 0; (at = html.find(">Zenit<", at)) != html.npos; ++at) ++words;
  EXPECT_EQ(words, 8) << html;
}

TEST_F(AdjustmentCase, IsReportedWithItsTests) {
  // Before the computation the fields are there but empty.
  ExpectTexts(ReadReport(CLSID_StationsheetsAdjustment, parts),
              {{u"GlobalTestVal", "|"}, {u"GlobalTestCritVal", "|"}, {u"GlobalTestResult", "|"}});
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(parts.As<IAdjustmentSettings>()->put_StdDevInstrHeight(Variant(0.0005)), S_OK);
  // The test value of 0.028 is below the critical 1.100, hence accepted. The instrument height's
  // deviation was set after computing and is shown all the same.
  ExpectTexts(ReadReport(CLSID_StationsheetsAdjustment, parts), {{u"GlobalTestVal", "0.028|"},
                                                                 {u"StdDevPos", "|||0.0027 m|0.0029 m|"},
                                                                 {u"GlobalTestCritVal", "1.100|"},
                                                                 {u"GlobalTestResult", "Accepted|"},
                                                                 {u"StdDevInstrHeight", "0.0005 m|"}});
  sights[4].As<IPolarMeasurement>()->put_SlopeDistance(Variant(430.4413));  // a quarter of a metre too long
  EXPECT_EQ(sights[4].As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateIncorrect);
  ExpectTexts(ReadReport(CLSID_StationsheetsAdjustment, parts), {{u"GlobalTestResult", "Rejected|"}});

  // One station with a backsight and a new point, which nothing checks.
  const Ref<ITacmoSetup> alone = NewSetup(a, 1.6);
  Measure(alone, b, {59.4863});
  // With both known points held fixed, four readings (the backsight and three to N) face four
  // unknowns, the orientation and N's three coordinates. That leaves a redundancy of 4 - 4 = 0, so
  // there is nothing to test.
  To(alone, NewPoint(u"N"), 9.4863, 430.2813, 98.2410);
  const Ref<ITacmoComputation> unchecked = NewComputation(u"Tacmo_Adjustment", {alone});
  UseAsKnown(unchecked, {a, b});
  PutSequence(unchecked, {alone});
  EXPECT_EQ(unchecked.As<ISurveyObject>()->put_Value(voskSurveyAdjustmentComputMethod,
                                                     Variant(int16_t{voskSurveyAdjCompAbsolutlyConstraint})),
            S_OK);
  EXPECT_EQ(Compute(unchecked).state, voskSurveyComputationStateValid);
  // An empty string expects no such field at all, unlike the lone bar above for an empty one.
  ExpectTexts(ReadReport(CLSID_StationsheetsAdjustment, unchecked),
              {{u"GlobalTestResult", "Not tested|"}, {u"Redundancy", "0|"}, {u"HzWTest", ""}});
}

}  // namespace
