/*
 * Checks curves that are given by a reference direction and two further parameters, and fillets
 * between two lines. The fixture creates the start, end and centre points and one empty curve; a
 * test hands it measurements, computes, and compares the end and centre with values from plane
 * geometry. Centre points have rules of their own: they may be unwanted, missing or the same as
 * the end point, and this shows in the state without spoiling the end. Arc lengths are also
 * checked as drawn shapes.
 */
#include "linework/testing/cogo_dataset.h"

namespace {

using namespace package_testing;

struct Curves : CogoDataset {
  // Members are initialised in this order and after the base class, which supplies the survey that
  // the curve is created in.
  const Ref<IKVPoint> from = NewPoint(u"From", 1000, 1000), to = NewPoint(u"To"),
                      centre = NewPoint(u"Centre");
  const Ref<ICOGOCircularCurve> curve = NewComputation<ICOGOCircularCurve>(u"COGO_CircularCurve");

  Ref<ICOGOCompositeMeas> CentreAngle(double gons) {
    // Both segments start at the centre, which is left open, and lead to the two ends of the arc.
    // They have neither direction nor length, because only the angle between them counts.
    return Combine(Measure(nullptr, from, kNone, kNone), Measure(nullptr, to, kNone, kNone), gons);
  }
};

TEST_F(Curves, EndWhereTheirArcEnds) {
  Correct(0.9996, 1);  // what describes a curve isn't corrected
  // The curve sets off to the east with its centre 100 m to the right, at 1000, 900. After 50 gons
  // it ends at 1000 + 100 * sin(50 gons) = 1070.7107 and 900 + 100 * cos(50 gons) = 970.7107.
  EXPECT_EQ(curve->SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirTangent,
                                         Measure(from, nullptr, 100, kNone)),
            S_OK);
  EXPECT_EQ(curve->SetRadius(voskSurveyCOGOCircularCurveParam1, Measure(from, nullptr, kNone, 100)), S_OK);
  EXPECT_EQ(curve->SetCenterAngle(voskSurveyCOGOCircularCurveParam2, CentreAngle(50), VARIANT_FALSE), S_OK);
  EXPECT_EQ(curve->put_Solution(voskSurveyCOGOCircularCurveRightSolution), S_OK);
  EXPECT_EQ(curve->put_CreateCenterPoint(VARIANT_TRUE), S_OK);
  EXPECT_EQ(curve->SetCenterPoint(centre.As<ISurveyPoint>()), S_OK);
  ASSERT_EQ(Compute(curve, to), S_OK);
  // Compute stores only the points passed to it, so the centre has to be stored separately.
  Store(centre);
  ExpectAt(to, 1070.7107, 970.7107);
  ExpectAt(centre, 1000, 900);
  EXPECT_EQ(StateOf(curve), voskSurveyComputationStateValid);

  EXPECT_EQ(curve->put_CreateCenterPoint(VARIANT_FALSE), S_OK);
  EXPECT_EQ(Compute(curve, to), S_OK);
  // Once the centre is no longer wanted, its earlier result goes, too.
  EXPECT_FALSE(CurrentOf(centre));

  EXPECT_EQ(curve->put_CreateCenterPoint(VARIANT_TRUE), S_OK);
  EXPECT_EQ(curve->SetCenterPoint(nullptr), S_OK);
  EXPECT_EQ(Compute(curve, to), S_OK);
  // A centre that is wanted but has no point makes the curve incomplete, yet its end is still
  // valid, so both flags are set.
  EXPECT_EQ(StateOf(curve), voskSurveyComputationStateValid | voskSurveyComputationStateIncomplete);
}

// Both were merged into one point.
TEST_F(Curves, EndWhereTheyEndWhenTheirCentreIsTheSamePoint) {
  EXPECT_EQ(curve->SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirTangent,
                                         Measure(from, nullptr, 100, kNone)),
            S_OK);
  EXPECT_EQ(curve->SetRadius(voskSurveyCOGOCircularCurveParam1, Measure(from, to, kNone, 100)), S_OK);
  EXPECT_EQ(curve->SetCenterAngle(voskSurveyCOGOCircularCurveParam2, CentreAngle(50), VARIANT_FALSE), S_OK);
  EXPECT_EQ(curve->put_Solution(voskSurveyCOGOCircularCurveRightSolution), S_OK);
  EXPECT_EQ(curve->SetCenterPoint(to.As<ISurveyPoint>()), S_OK);
  for (const bool withCentre : {true, false}) {
    EXPECT_EQ(curve->put_CreateCenterPoint(withCentre ? VARIANT_TRUE : VARIANT_FALSE), S_OK);
    ASSERT_EQ(Compute(curve, to), S_OK);
    // The end wins over the centre, which would be at 1000, 900. The state reports the missing
    // centre only while one is wanted.
    ExpectAt(to, 1070.7107, 970.7107);
    EXPECT_EQ(StateOf(curve),
              voskSurveyComputationStateValid | (withCentre ? voskSurveyComputationStateIncomplete : 0));
  }
}

TEST_F(Curves, TurnBothWaysFromTheirChord) {
  EXPECT_EQ(curve->SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirChord,
                                         Measure(from, nullptr, 100.0 / 3, kNone)),
            S_OK);
  EXPECT_EQ(curve->SetRadius(voskSurveyCOGOCircularCurveParam1, Measure(from, nullptr, kNone, 50)), S_OK);
  // With VARIANT_TRUE the angle counts as half of the whole: 150 gons stand for an arc of 300. Its
  // chord is 2 * 50 * sin(150 gons) = 70.7107 long.
  EXPECT_EQ(curve->SetCenterAngle(voskSurveyCOGOCircularCurveParam2, CentreAngle(150), VARIANT_TRUE), S_OK);
  EXPECT_EQ(curve->put_CreateCenterPoint(VARIANT_TRUE), S_OK);
  EXPECT_EQ(curve->SetCenterPoint(centre.As<ISurveyPoint>()), S_OK);
  const struct {
    voskSurveyCOGOCircularCurveSolutionType side;
    double x, y;
  } cases[] = {{voskSurveyCOGOCircularCurveRightSolution, 987.0590, 1048.2963},
               {voskSurveyCOGOCircularCurveLeftSolution, 1048.2963, 1012.9410}};
  for (const auto& [side, x, y] : cases) {
    EXPECT_EQ(curve->put_Solution(side), S_OK);
    ASSERT_EQ(Compute(curve, to), S_OK);
    Store(centre);
    ExpectAt(to, 1035.3553, 1061.2372);
    ExpectAt(centre, x, y);
  }
}

// Arc lengths are drawn as arcs, chords as lines.
TEST_F(Curves, AreDrawnAsArcs) {
  const auto length = [](const Ref<ICOGOSimpleMeas>& measurement) {
    Ref<IHostGeometry> shape;
    double value = 0;
    EXPECT_EQ(measurement.As<IGraphicsObject>()->get_Geometry(shape.Out()), S_OK);
    // A measurement without a line as its shape yields 0 and so fails the comparison.
    if (const auto line = shape.As<IHostPolyline>()) line->get_Length(&value);
    return value;
  };
  // Both belong to a quarter circle of radius 100: the arc is 100 * pi / 2 and the chord 100 *
  // sqrt(2). Heading north and turning left, as no side was chosen, it ends at 900, 1100.
  const auto arc = Measure(from, to, kNone, 157.0796327, kNone, voskSurveyCOGOMeasurementDistance);
  const auto chord = Measure(from, to, kNone, 141.4213562, kNone, voskSurveyCOGOMeasurementDistance);
  EXPECT_EQ(curve->SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirTangent,
                                         Measure(from, nullptr, 0, kNone)),
            S_OK);
  EXPECT_EQ(curve->SetArc(voskSurveyCOGOCircularCurveParam1, arc), S_OK);
  EXPECT_EQ(curve->SetChord(voskSurveyCOGOCircularCurveParam2, chord), S_OK);
  ASSERT_EQ(Compute(curve, to), S_OK);
  ExpectAt(to, 900, 1100, 1e-3);
  EXPECT_NEAR(length(arc), 157.0796, 1e-2);
  EXPECT_NEAR(length(chord), 141.4214, 1e-2);
  EXPECT_EQ(StateOf(curve), voskSurveyComputationStateValid);

  EXPECT_EQ(chord->put_Distance(Variant(160.0)), S_OK);  // longer than the arc
  EXPECT_EQ(chord.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(Compute(curve), E_COGO_INCOMPLETE);
  // Nobody imported a place for this point, so nothing remains once the result is withdrawn.
  EXPECT_FALSE(CurrentOf(to));
}

TEST_F(Curves, FitBetweenTwoLines) {
  const auto a = NewPoint(u"A", 1000, 500), b = NewPoint(u"B", 1600, 1100), first = NewPoint(u"1"),
             second = NewPoint(u"2");
  const auto fillet = NewComputation<ICOGOFilletCurve>(u"COGO_FilletCurve");
  // The centre is made known as the start of the two radius segments; SetCenterPoint is not needed
  // here.
  EXPECT_EQ(fillet->SetFirstSegments(Measure(a, first, 0, kNone), Measure(centre, first, kNone, 20)), S_OK);
  EXPECT_EQ(fillet->SetSecondSegments(Measure(b, second, 300, kNone), Measure(centre, second, kNone, 20)),
            S_OK);
  EXPECT_EQ(fillet->put_CreateCenterPoint(VARIANT_TRUE), S_OK);
  ASSERT_EQ(Compute(fillet, first), S_OK);
  Store(second);
  Store(centre);
  // The lines run north from A and west from B and meet at 1000, 1100. With a radius of 20, the
  // curve touches each of them 20 m from that corner.
  ExpectAt(first, 1000, 1080);
  ExpectAt(second, 1020, 1100);
  ExpectAt(centre, 1020, 1080);
  // At 200 gons the second line runs south, parallel to the first, so there is no corner to round
  // off and the earlier results are withdrawn.
  EXPECT_EQ(fillet->SetSecondSegments(Measure(b, second, 200, kNone), Measure(centre, second, kNone, 20)),
            S_OK);
  EXPECT_EQ(Compute(fillet), E_COGO_INCORRECT);
  EXPECT_FALSE(CurrentOf(first) || CurrentOf(centre));
}

}  // namespace
