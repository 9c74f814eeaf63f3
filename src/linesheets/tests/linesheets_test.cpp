// Reports of COGO computations, in the units that the user sees.
#include "linework/testing/cogo_computations.h"
#include "reports/testing/read_report.h"

namespace {

using namespace package_testing;
using reports::testing::ExpectTexts;
using reports::testing::HtmlOf;
using reports::testing::ReadReport;

// Three distances of 30 m leave 10 m of the 100 m line. Spread in proportion, each grows to 30 *
// 100 / 90 = 33.333 m, and the sums run to 100.000 m. The empty texts at both ends of a row of
// expectations belong to the points A and B, which have no segment.
TEST_F(StationLine, IsReportedWithItsStations) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 100, 0);
  const Ref<IKVPoint> stations[] = {NewPoint(u"1"), NewPoint(u"2"), NewPoint(u"3")};
  const auto stationing = Begin(a, b, Line({{0, 0}, {100, 0}}), voskSurveyCOGOStationAndOffsetVariableDist);
  for (const auto& station : stations) EXPECT_EQ(Add(stationing, kDistance, 30, station, 2), S_OK);
  EXPECT_EQ(stationing->put_Proportion(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Compute(stationing, stations[0], stations[1], stations[2]), S_OK);
  ExpectTexts(ReadReport(CLSID_LinesheetsStationAndOffset, stationing),
              {{u"SegValue", "|30.000 m|30.000 m|30.000 m||"},
               {u"PropValue", "|33.333 m|33.333 m|33.333 m||"},
               {u"SumDist", "|33.333 m|66.667 m|100.000 m||"},
               {u"Offset", "|2.000 m|2.000 m|2.000 m||"},
               {u"StatPoint", "P1.A|P1.1|P1.2|P1.3|P1.B|"},
               {u"LineLength", "100.000 m|"},
               {u"Remainder", "10.000 m|"},
               {u"LengthError", "0.000 m|"}});
}

// The same fixture on a survey whose coordinates are in feet.
struct StationLineInFeet : StationLine {
  StationLineInFeet() : StationLine(2227) {}
};

TEST_F(StationLineInFeet, IsAsLongAsItsSurveySays) {
  // Metres in one foot. Coordinates are divided by it, while the distance of 10 below is given in
  // metres.
  constexpr double kFoot = 1200.0 / 3937;
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 35 / kFoot, 0), station = NewPoint(u"1");
  const auto stationing =
      Begin(a, b, Line({{0, 0}, {35 / kFoot, 0}}), voskSurveyCOGOStationAndOffsetFixedDist);
  EXPECT_EQ(Add(stationing, kDistance, 10, station), S_OK);
  EXPECT_EQ(Compute(stationing, station), S_OK);
  // The line length comes from its geometry in feet, the sum and the remainder from the
  // computation in metres. They agree only if each is converted by its own unit: 35 - 10 = 25.
  ExpectTexts(ReadReport(CLSID_LinesheetsStationAndOffset, stationing),
              {{u"LineLength", "35.000 m|"}, {u"SumDist", "|10.000 m||"}, {u"Remainder", "25.000 m|"}});
}

// The two distances were entered as 50 m. Once B has moved to 110, computing must replace them by
// 110 / 2 = 55 m, so the report shows the new spacing and not the entered one.
TEST_F(StationLine, IsSpreadAnewWhenItsEndHasMoved) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 100, 0), middle = NewPoint(u"1");
  const auto stationing = Begin(a, b, Line({{0, 0}, {100, 0}}), voskSurveyCOGOStationAndOffsetSpacedEven);
  // The second station is the end point itself, so the last segment has to arrive exactly at B.
  for (const auto& station : {middle, b}) EXPECT_EQ(Add(stationing, kDistance, 50, station), S_OK);
  Move(b, 110, 0);
  EXPECT_EQ(Compute(stationing, middle), S_OK);
  ExpectTexts(ReadReport(CLSID_LinesheetsStationAndOffset, stationing),
              {{u"SegValue", "|55.000 m|55.000 m||"}, {u"SumDist", "|55.000 m|110.000 m||"}});
  EXPECT_EQ(StateOf(stationing), voskSurveyComputationStateValid);
}

// Two distances of 33 m on 100 m give the factor 100 / 66 = 1.515151..., which the style sheet has
// to round to six decimals.
TEST_F(StationLine, ShowsItsFactorRounded) {
  const auto a = PointAt(u"A", 0, 0), b = PointAt(u"B", 100, 0);
  const Ref<IKVPoint> c = NewPoint(u"C"), d = NewPoint(u"D");
  const auto stationing = Begin(a, b, Line({{0, 0}, {100, 0}}), voskSurveyCOGOStationAndOffsetVariableDist);
  for (const auto& station : {c, d}) EXPECT_EQ(Add(stationing, kDistance, 33, station), S_OK);
  EXPECT_EQ(stationing->put_Proportion(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Compute(stationing, c, d), S_OK);
  const std::string html = HtmlOf(ReadReport(CLSID_LinesheetsStationAndOffset, stationing),
                                  os::Path::FromNative(SHEETS) / u"StationAndOffset.xsl");
  // The angle brackets make this the whole text of an element, so a number with more digits
  // doesn't match.
  EXPECT_NE(html.find(">1.515152<"), html.npos) << html;
}

// The arc is a quarter circle of radius 100 m, thus 157.080 m long. The angle 30 is entered with
// 100 to the right angle, which is 27 degrees to the user, and the arc up to the station is 0.3 *
// 157.080 = 47.124 m.
TEST_F(StationLine, ShowsAnglesInTheUsersUnit) {
  const auto a = PointAt(u"A", 0, 100), b = PointAt(u"B", 100, 0), c = NewPoint(u"C");
  const auto stationing = Begin(a, b, Quarter(100), voskSurveyCOGOStationAndOffsetVariableDist);
  EXPECT_EQ(Add(stationing, kAngle, 30, c), S_OK);
  EXPECT_EQ(Compute(stationing, c), S_OK);
  ExpectTexts(
      ReadReport(CLSID_LinesheetsStationAndOffset, stationing),
      {{u"SegValue", "|27°00'00.00''||"}, {u"SumDist", "|47.124 m||"}, {u"LineLength", "157.080 m|"}});
}

// East, then north, 100 m each; the end point lies a little off.
struct BentTraverse : Traverses {
  // `metresPerUnit` must fit the unit of the reference, or the points and the measured legs no
  // longer belong together.
  explicit BentTraverse(int32_t reference = 26943, double metresPerUnit = 1)
      : Traverses(reference), unit(metresPerUnit) {}
  // The legs lead to 1100, 1100 in metres, and B lies at 1100.03, 1099.96. The closure is B less
  // the computed place: 0.03 east and -0.04 north, so 0.05 m long and pointing south-east at 143
  // degrees. Over 200 m of legs that is 1:4000.
  void ExpectClosure() {
    const auto start = NewPoint(u"A", 1000 / unit, 1000 / unit),
               end = NewPoint(u"B", 1100.03 / unit, 1099.96 / unit);
    const auto traverse =
        Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustCompass);
    // The direction comes first, with 100 for east and 0 for north, then the distance. The
    // distance is in metres whatever the survey's unit, so it isn't divided by `unit`.
    Go(traverse, NewPoint(u"1"), 100, 100);
    Go(traverse, end, 0, 100);
    EXPECT_EQ(traverse->put_EndPoint(end.As<ISurveyPoint>()), S_OK);
    EXPECT_EQ(Compute(traverse), S_OK);
    Ref<ICOGOTraverseMeasurementSequence> legs;
    Ref<ICOGOTraverseMeasurement> waiting;
    EXPECT_EQ(traverse->get_MeasSequence(legs.Out()), S_OK);
    // Adds a leg that has not been filled in. The report must leave it out, which is why only two
    // types are expected.
    EXPECT_EQ(legs->NewMeasurement(-1, waiting.Out()), S_OK);
    ExpectTexts(ReadReport(CLSID_LinesheetsTraverse, traverse), {{u"Type", "TR|TR|"},
                                                                 {u"ClosureEast", "0.030 m|"},
                                                                 {u"ClosureNorth", "-0.040 m|"},
                                                                 {u"ClosureDir", "143°07'48.37''|"},
                                                                 {u"ClosureDist", "0.050 m|"},
                                                                 {u"TotalLength", "200.000 m|"},
                                                                 {u"RelativeError", "1:4000|"}});
  }
  // Metres in one unit of the survey's coordinates.
  double unit;
};
struct BentTraverseInFeet : BentTraverse {
  BentTraverseInFeet() : BentTraverse(2227, 1200.0 / 3937) {}
};

TEST_F(BentTraverse, IsReportedWithItsClosure) { ExpectClosure(); }
// Neither the lengths in metres nor the ratio and direction may depend on the unit in which the
// survey stores its coordinates.
TEST_F(BentTraverseInFeet, HasTheSameClosure) { ExpectClosure(); }

// The leg is an arc of radius 50 m and length 52.36 m, about 60 degrees, so its chord is 50 m,
// just the distance between the two points. The expected total shows that the arc counts and not
// the chord.
TEST_F(BentTraverse, IsAsLongAsItsCurves) {
  const auto start = NewPoint(u"A", 1000, 1000), end = NewPoint(u"1", 1040, 1030);
  const auto traverse = Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  const auto leg = NewLeg(traverse, end);
  EXPECT_EQ(leg->put_RefDirectionType(voskSurveyCOGOTraverseRefDirTypeCP), S_OK);
  EXPECT_EQ(leg->put_Solution(voskSurveyCOGOCircularCurveRightSolution), S_OK);
  EXPECT_EQ(leg->SetMeasurement1(voskSurveyCOGOTraverseCurveTypeRA, Measure(nullptr, nullptr, kNone, 50)),
            S_OK);
  EXPECT_EQ(leg->SetMeasurement2(voskSurveyCOGOTraverseCurveTypeAL, Measure(nullptr, nullptr, kNone, 52.36)),
            S_OK);
  EXPECT_EQ(leg->put_RefAngle(Variant(0.5)), S_OK);
  Store(traverse, leg);
  EXPECT_EQ(traverse->put_EndPoint(end.As<ISurveyPoint>()), S_OK);
  ExpectTexts(ReadReport(CLSID_LinesheetsTraverse, traverse), {{u"TotalLength", "52.360 m|"}});
}

// Point 1 has no coordinate but the one that this traverse computes for it. Such an end is no
// check on the measurements, so the traverse counts as open and has no closure, although an end
// point is set.
TEST_F(BentTraverse, IsOpenWhenItHasPlacedItsEndItself) {
  const auto start = NewPoint(u"A", 1000, 1000), end = NewPoint(u"1");
  const auto traverse = Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  Go(traverse, end, 100, 100);
  // Computed before the end point is set, so that the point already has its place by then.
  EXPECT_EQ(Compute(traverse, end), S_OK);
  EXPECT_EQ(traverse->put_EndPoint(end.As<ISurveyPoint>()), S_OK);
  ExpectTexts(ReadReport(CLSID_LinesheetsTraverse, traverse),
              {{u"TraverseType", "Open Traverse|"}, {u"EndPoint", "P1.1|"}, {u"ClosureDist", ""}});
}

// The last leg has a point of its own.
TEST_F(BentTraverse, HasItsClosureWhileAnotherLegWaits) {
  const auto start = NewPoint(u"A", 1000, 1000), end = NewPoint(u"B", 1100.03, 1099.96);
  const auto traverse = Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  Go(traverse, NewPoint(u"1"), 100, 100);
  // This leg ends at point 2, not at B. The closure must compare the computed place of 2 with B,
  // and comes to the same 0.050 m as when the leg leads to B itself.
  Go(traverse, NewPoint(u"2"), 0, 100);
  EXPECT_EQ(traverse->put_EndPoint(end.As<ISurveyPoint>()), S_OK);
  Ref<ICOGOTraverseMeasurementSequence> legs;
  Ref<ICOGOTraverseMeasurement> waiting;
  EXPECT_EQ(traverse->get_MeasSequence(legs.Out()), S_OK);
  // The blank leg comes after the last real one; taken for a leg, it would leave the traverse
  // incomplete and without closure.
  EXPECT_EQ(legs->NewMeasurement(-1, waiting.Out()), S_OK);
  ExpectTexts(ReadReport(CLSID_LinesheetsTraverse, traverse),
              {{u"Type", "TR|TR|"}, {u"ClosureDist", "0.050 m|"}, {u"RelativeError", "1:4000|"}});
}

// The list has one adjusted bearing for each of the three legs, in the order in which they are
// walked.
TEST_F(LinkTraverse, ShowsAdjustedAngles) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  EXPECT_EQ(Compute(traverse), S_OK);
  ExpectTexts(ReadReport(CLSID_LinesheetsTraverse, traverse),
              {{u"BacksightPoint", "P1.C|"},
               {u"RelativeError", "1:18152|"},
               {u"AdjBearing", "82°52'31.29''|228°56'46.74''|126°05'10.98''|"}});
}

// A colleague may have corrected a point while the report is open.
TEST_F(LinkTraverse, TellsThatItsResultsAreOutOfDate) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  EXPECT_EQ(Compute(traverse), S_OK);
  ExpectTexts(ReadReport(CLSID_LinesheetsTraverse, traverse), {{u"State", ""}});
  // The start must get the new coordinate as its current one and be stored. The traverse is not
  // computed again, so its results still rest on the old place and the second report has a state
  // where the first had none.
  const auto corrected = NewCoordinate(1001, 1000);
  EXPECT_EQ(start->AddCoordinate(corrected), S_OK);
  EXPECT_EQ(start->SetFixedCurrentCoordinate(corrected), S_OK);
  Store(start);
  ExpectTexts(ReadReport(CLSID_LinesheetsTraverse, traverse), {{u"State", "3|"}});
}

// Who gets the report knows neither short forms nor prefixes.
TEST_F(LinkTraverse, IsPrintedInWords) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  EXPECT_EQ(Compute(traverse), S_OK);
  Ref<IHostIdentifier> clsid;
  Ref<ISurveyExtension> points;
  EXPECT_EQ(common::CreateUID(CLSID_SurveyExtensionPointPkg, &clsid), S_OK);
  EXPECT_EQ(survey.As<ISurveyExtensionManager>()->FindExtension(clsid, points.Out()), S_OK);
  // Without the prefix the name `P1.C` of the other tests becomes `.C`. The report keeps that
  // form, and the style sheet has to drop the dot.
  EXPECT_EQ(points.As<ISurveyExtensionPointPkg>()->put_Prefix(String(u"").get()), S_OK);
  const xml::Node report = ReadReport(CLSID_LinesheetsTraverse, traverse);
  ExpectTexts(report, {{u"BacksightPoint", ".C|"}, {u"CP1", "DI|DI|DI|"}});
  const std::string html = HtmlOf(report, os::Path::FromNative(SHEETS) / u"COGOTraverse.xsl");
  // The brackets ask for the whole text of an element, so `.C` would not pass for `C`.
  for (const char* text : {">C<", ">Straight<"}) EXPECT_NE(html.find(text), html.npos) << text << html;
}

}  // namespace
