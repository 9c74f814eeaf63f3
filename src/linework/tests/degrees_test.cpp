// Points that lie by longitude and latitude: metres added to them would be nonsense.
#include "common/errors.h"
#include "linework/testing/cogo_computations.h"

namespace {

using namespace package_testing;

// The base class has already set up a dataset in metres. The constructor replaces dataset and
// survey by ones in longitude and latitude in the same workspace, so what a test creates
// afterwards belongs to the new ones.
struct Degrees : Traverses {
  Degrees() {
    Ref<IHostIdentifier> clsid;
    Ref<IUnknown> extension;
    const Ref<IHostSpatialReference> degrees = GeographicReference(4326);
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    extent->PutCoords(-180, -90, 180, 90);
    EXPECT_EQ(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid), S_OK);
    EXPECT_EQ(workspace.As<IHostWorkspaceExtensions>()->FindExtension(clsid, extension.Out()), S_OK);
    EXPECT_EQ(extension.As<ISurveyDatasetExtension>()->CreateSurveyDataset(
                  String(u"Globe").get(), degrees, extent, nullptr, nullptr, dataset.Out()),
              S_OK);
    // A new dataset has to be given both models before a survey in it can hold points and COGO
    // objects.
    for (const CLSID& model : {CLSID_PointModel, CLSID_COGOModel}) InstallModel(dataset, model);
    survey = NewSurvey(u"Islands");
  }
};

TEST_F(Degrees, HoldNoConstructions) {
  const auto a = NewPoint(u"A", -120, 38), b = NewPoint(u"B");
  const auto computation = NewComputation<ICOGODirDist>(u"COGO_DirDist");
  EXPECT_EQ(computation->put_DirectionDistance(Measure(a, b, 100, 100)), S_OK);
  EXPECT_EQ(Compute(computation, b), E_COGO_INCOMPLETE);
  Ref<IErrorInfo> reason;
  // Fetching the error information also clears it for this thread, so it is read once, and before
  // StateOf makes further calls.
  com::GetErrorInfo(&reason);
  EXPECT_TRUE(common::DescribeErrorInfo(reason).starts_with(u"This project has longitudes and latitudes"));
  EXPECT_EQ(StateOf(computation, voskSurveyComputationStateIncomplete), voskSurveyComputationStateIncomplete);
  EXPECT_FALSE(CurrentOf(b));
}

TEST_F(Degrees, HoldNoTraverses) {
  const auto a = NewPoint(u"A", -120, 38), b = NewPoint(u"B", -119, 38), c = NewPoint(u"C");
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  // The first attempt ends at a point that has a place already, the second at C, which has none.
  // Neither may be computed, either by the traverse or by the leg alone.
  EXPECT_EQ(traverse->put_EndPoint(b.As<ISurveyPoint>()), S_OK);
  const auto leg = Go(traverse, b, 100, 50);
  EXPECT_EQ(Compute(traverse), E_FAIL);
  EXPECT_EQ(leg->put_ToPoint(c.As<ISurveyPoint>()), S_OK);
  EXPECT_EQ(leg->Compute(), E_FAIL);
  EXPECT_EQ(Compute(traverse), E_FAIL);
  EXPECT_FALSE(CurrentOf(c));
}

// Web Mercator is in metres, too, but at 47 degrees of latitude 100 of them are 68 on the ground.
TEST_F(Degrees, LengthsOnWebMapsNeedAScale) {
  // The survey is replaced before points and computations are created, since they are meant to lie
  // in the projected system.
  survey = NewSurvey(u"Web", ProjectedReference(3857));
  const auto a = NewPoint(u"A", 1000000, 6000000), b = NewPoint(u"B");
  const auto computation = NewComputation<ICOGODirDist>(u"COGO_DirDist");
  EXPECT_EQ(computation->put_DirectionDistance(Measure(a, b, 100, 100)), S_OK);
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  Go(traverse, NewPoint(u"C"), 100, 100);
  // S_FALSE is a success: the point is placed, but the caller is told that the length may not fit
  // the map.
  EXPECT_EQ(Compute(computation, b), S_FALSE);
  EXPECT_EQ(Compute(traverse), S_FALSE);
  // A northing of 6000000 lies at about 47.35 degrees of latitude, where the map stretches lengths
  // by 1 / cos(47.35 degrees) = 1.476. With that scale set, both computations are satisfied.
  Correct(1.476, 0);
  EXPECT_EQ(Compute(computation, b), S_OK);
  EXPECT_EQ(Compute(traverse), S_OK);
}

TEST_F(Degrees, DirectionsOnWebMapsAreRight) {
  survey = NewSurvey(u"Web", ProjectedReference(3857));
  const auto a = NewPoint(u"A", 1000000, 6000000), b = NewPoint(u"B", 1000010, 6000000), c = NewPoint(u"C");
  const auto computation = NewComputation<ICOGODirDirInter>(u"COGO_DirDirInter");
  const auto direct = [&](const Ref<IKVPoint>& from, double direction) {
    // The offset of 0.5 is there from the start, but it is a length that does not count until
    // UseOffset is set.
    return Combine(Measure(from, c, direction, kNone), Measure(from, c, kNone, kNone), kNone, 0.5);
  };
  EXPECT_EQ(computation->put_FirstDirection(direct(a, 50)), S_OK);
  EXPECT_EQ(computation->put_SecondDirection(direct(b, 350)), S_OK);
  // Two directions alone need no length, and Web Mercator keeps angles, so no scale is asked for.
  EXPECT_EQ(Compute(computation, c), S_OK);
  EXPECT_EQ(computation->put_UseOffset(VARIANT_TRUE), S_OK);
  // Now the offsets enter as lengths and the survey has no scale correction, so the result comes
  // with the same S_FALSE as a measured distance.
  EXPECT_EQ(Compute(computation, c), S_FALSE);
}

// A project in metres among them, where a degree of latitude is as long as three of longitude.
struct MetresAmongDegrees : Degrees {
  // The arc is 100 * pi / 3 = 104.7198 long and its chord 2 * 100 * sin(30 degrees) = 100, so a
  // curve drawn as a straight line would fail by far more than the tolerance of 0.01.
  static constexpr double kRadius = 100, kTurn = 60 * kDegree;

  MetresAmongDegrees() {
    survey = NewSurvey(u"Arctic", ProjectedReference(32634));
    // The points are created here and not as member initialisers, because those would run before
    // the survey has been replaced.
    from = NewPoint(u"From", 640000, 7660000);
    to = NewPoint(u"To");
  }
  template <class Line>
  double LengthOnGround(const Ref<IHostGeometry>& shape) {
    double length = 0;
    // Shapes are kept in the dataset's degrees and have to be projected before a length in metres
    // can be read. Project changes the shape passed in.
    EXPECT_EQ(shape->Project(ProjectedReference(32634)), S_OK);
    EXPECT_EQ(shape.As<Line>()->get_Length(&length), S_OK);
    return length;
  }
  Ref<IKVPoint> from, to;
};

TEST_F(MetresAmongDegrees, DrawsCurvesAsArcs) {
  const auto curve = NewComputation<ICOGOCircularCurve>(u"COGO_CircularCurve");
  const auto arc = Measure(from, to, kNone, kRadius * kTurn, kNone, voskSurveyCOGOMeasurementDistance);
  const auto length = [&] {
    Ref<IHostGeometry> shape;
    // A copy is taken because LengthOnGround projects what it gets, and the measurement's own
    // shape must stay in degrees.
    EXPECT_EQ(arc.As<IGraphicsObject>()->get_GeometryCopy(shape.Out()), S_OK);
    return LengthOnGround<IHostPolyline>(shape);
  };
  EXPECT_EQ(curve->SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirTangent,
                                         Measure(from, nullptr, 100, kNone)),
            S_OK);
  EXPECT_EQ(curve->SetArc(voskSurveyCOGOCircularCurveParam1, arc), S_OK);
  EXPECT_EQ(curve->SetRadius(voskSurveyCOGOCircularCurveParam2, Measure(from, nullptr, kNone, kRadius)),
            S_OK);
  ASSERT_EQ(Compute(curve, to), S_OK);
  EXPECT_NEAR(length(), kRadius * kTurn, 0.01);

  // It follows its points. Its chord is as long as its radius.
  EXPECT_EQ(arc->putref_SecondPoint(NewPoint(u"Turned", 640000, 7660000 + kRadius).As<ISurveyPoint>()), S_OK);
  // Nothing is computed again here; the measurement itself has to make its shape anew from its two
  // points.
  EXPECT_EQ(arc.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
  EXPECT_NEAR(length(), kRadius * kTurn, 0.01);
}

TEST_F(MetresAmongDegrees, BendsLegsOfTraverses) {
  const auto traverse = Begin(from, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  const auto leg = NewLeg(traverse, to);
  Ref<IHostGeometry> shape;
  EXPECT_EQ(leg->put_RefDirectionType(voskSurveyCOGOTraverseRefDirTypeCP), S_OK);
  // The leg is described by radius and arc length, and the measurements need no points, since the
  // leg knows its own ends.
  EXPECT_EQ(
      leg->SetMeasurement1(voskSurveyCOGOTraverseCurveTypeRA, Measure(nullptr, nullptr, kNone, kRadius)),
      S_OK);
  EXPECT_EQ(leg->SetMeasurement2(voskSurveyCOGOTraverseCurveTypeAL,
                                 Measure(nullptr, nullptr, kNone, kRadius * kTurn)),
            S_OK);
  // The angle is passed in radians, unlike the directions given to Measure, which are in gons.
  EXPECT_EQ(leg->put_RefAngle(Variant(30 * kDegree)), S_OK);
  // The shape is read after storing and without a call to Compute, so it has to come from the
  // leg's own description.
  Store(traverse, leg);
  ASSERT_EQ(leg->get_Shape(shape.Out()), S_OK);
  EXPECT_NEAR(LengthOnGround<IHostSegment>(shape), kRadius * kTurn, 0.01);
}

}  // namespace
