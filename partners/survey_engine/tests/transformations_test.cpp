// Transformations and corrections.
#include "survey_engine/tests/survey.h"

#include <cmath>
#include <limits>
#include <numbers>

#include "com/stream.h"
#include "com/variant.h"
#include "idl/survey_engine.h"

namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

// The pairs (0,0) to (10,20) and (1,0) to (10,22) turn the step (1,0) into (0,2): scale 2, a
// quarter turn and a shift of (10,20).
TEST(SimpleTransformation, FitsItsControlPoints) {
  const auto fit = New<ISimpleTransformation2D>(CLSID_SimpleTransformation2D);
  const auto moved = [&](HostPointRecord point, HostTransformDirection direction = hostTransformForward) {
    // Input and output are the same point, so the transformation must also work in place.
    EXPECT_EQ(fit->TransformPoints(direction, 1, &point, &point), S_OK);
    return point;
  };
  HostPointRecord from[] = {{0, 0}, {1, 0}}, to[] = {{10, 20}, {10, 22}};
  // Before any fit there is nothing to apply. The array is the output too, and the fit below needs
  // it unchanged.
  EXPECT_EQ(fit->TransformPoints(hostTransformForward, 1, from, from), E_UNEXPECTED);
  ASSERT_EQ(fit->DefineFromControlPointsEx(2, from, to), S_OK);
  // (1,1) turns to (-1,1), doubles to (-2,2) and shifts to (8,22).
  EXPECT_NEAR(moved({1, 1}).x, 8, 1e-12);
  EXPECT_NEAR(moved({1, 1}).y, 22, 1e-12);
  EXPECT_NEAR(moved({8, 22}, hostTransformReverse).y, 1, 1e-12);
  double scale = 0, rotation = 0, y = 0;
  EXPECT_EQ(fit->get_Scale(&scale), S_OK);
  EXPECT_EQ(fit->get_Rotation(&rotation), S_OK);
  EXPECT_EQ(fit->get_YTranslation(&y), S_OK);
  EXPECT_NEAR(scale, 2, 1e-12);
  EXPECT_NEAR(rotation, std::numbers::pi / 2, 1e-12);
  EXPECT_NEAR(y, 20, 1e-9);

  // Failures leave it as it was.
  from[1] = from[0];
  // Two equal source points span no distance, so neither scale nor rotation can be derived from
  // them.
  EXPECT_EQ(fit->DefineFromControlPointsEx(2, from, to), E_INVALIDARG);
  EXPECT_EQ(fit->DefineFromControlPointsEx(0, from, to), E_INVALIDARG);
  EXPECT_NEAR(moved({1, 1}).x, 8, 1e-12);

  HostPointRecord origin{0, 0}, place{3, 4};
  // A single pair gives only a shift, here (3,4). The scale and rotation of the earlier fit must
  // be gone, or (1,1) would not land on (4,5).
  ASSERT_EQ(fit->DefineFromControlPointsEx(1, &origin, &place), S_OK);
  EXPECT_EQ(moved({1, 1}).x, 4);
  EXPECT_EQ(moved({1, 1}).y, 5);
}

TEST(LocalTransformation, TurnsScalesAndShiftsThereAndBack) {
  const auto local = New<IRotationTransformation3D>(CLSID_CoordinateTransformation);
  const auto moved = [&](HostPointZRecord point, HostTransformDirection direction = hostTransformForward) {
    EXPECT_EQ(local->Transform(direction, 1, &point, &point), S_OK);
    return point;
  };
  EXPECT_EQ(local->SetTranslations(100, 200, 300), S_OK);
  EXPECT_EQ(local->put_ZRotation(std::numbers::pi / 2), S_OK);
  EXPECT_EQ(local->SetScales(2, 1, 1), S_OK);
  // Scaling comes before turning: (1,0) becomes (2,0), then (0,2), then (100,202). The other order
  // would lose the factor, as the turned point has no x to scale, and give 201.
  const HostPointZRecord quarter = moved({1, 0, 5});  // x turns to y
  EXPECT_NEAR(quarter.x, 100, 1e-12);
  EXPECT_NEAR(quarter.y, 202, 1e-12);
  EXPECT_EQ(quarter.z, 305);

  // A missing height stays missing, and the way back finds the place, also when the axis is tilted.
  EXPECT_EQ(local->SetRotations(0.1, -0.2, 0.3), S_OK);
  // With tilted axes the height feeds into x and y, so a NaN height must be kept out of their
  // computation in both directions while z itself stays NaN.
  for (const double height : {7.0, kNaN}) {
    const HostPointZRecord back = moved(moved({3, 4, height}), hostTransformReverse);
    EXPECT_NEAR(back.x, 3, 1e-9);
    EXPECT_NEAR(back.y, 4, 1e-9);
    // Compares only whether a height is there, since NaN equals nothing, not even itself.
    EXPECT_EQ(std::isnan(back.z), std::isnan(height));
  }

  const auto stream = com::NewMemoryStream();
  ASSERT_EQ(local.As<IPersistStream>()->Save(stream, true), S_OK);
  std::vector<std::byte> content;
  ASSERT_EQ(com::ReadAll(stream, &content), S_OK);
  // Pins the stored length, so a change of the layout that alters it shows here.
  EXPECT_EQ(content.size(), 74u);
  const auto copy = New<IRotationTransformation3D>(CLSID_CoordinateTransformation);
  ASSERT_EQ(copy.As<IPersistStream>()->Load(com::NewMemoryStream(content)), S_OK);
  double scale = 0, rotation = 0;
  EXPECT_EQ(copy->get_XScale(&scale), S_OK);
  EXPECT_EQ(copy->get_YRotation(&rotation), S_OK);
  // Exact comparison: the doubles must pass through the stream bit by bit.
  EXPECT_EQ(scale, 2);
  EXPECT_EQ(rotation, -0.2);
  // Loading checks the first byte and refuses content that starts with a 2.
  content[0] = std::byte{2};
  EXPECT_EQ(copy.As<IPersistStream>()->Load(com::NewMemoryStream(content)), E_FAIL);

  HostPointZRecord point{};
  EXPECT_EQ(local->put_ZScale(kNaN), E_INVALIDARG);
  // A zero scale is accepted, as the forward way can still be computed. It flattens z, so there is
  // no way back and only the reverse transformation fails.
  EXPECT_EQ(local->put_ZScale(0), S_OK);
  EXPECT_EQ(local->Transform(hostTransformReverse, 1, &point, &point), E_FAIL);
}

TEST(Corrections, SeaLevelShortensDistances) {
  const auto correction = New<ISeaLevelCorrection>(CLSID_SeaLevelCorrection);
  const auto observation = correction.As<IObservationCorrection>();
  const auto from = New<ISurveyCoordinate>(CLSID_SurveyCoordinate),
             to = New<ISurveyCoordinate>(CLSID_SurveyCoordinate);
  // The pairs copy the references, not the coordinates, so the values reach from and to.
  for (const auto& [coordinate, easting] : {std::pair(from, 0.0), std::pair(to, 1000.0)}) {
    coordinate->put_Easting(com::Variant(easting));
    coordinate->put_Northing(com::Variant(0.0));
  }
  double shorter = 0;
  // Without both end points there is no distance to correct.
  EXPECT_EQ(observation->get_HzDistanceCorrection(&shorter), E_FAIL);
  observation->put_From(from);
  observation->put_To(to);
  EXPECT_EQ(correction->put_MeanHeight(1000), S_OK);
  EXPECT_EQ(correction->put_MeanHeight(kNaN), E_INVALIDARG);
  // About -1000 m * 1000 m / 6371000 m = -0.157 m, negative because the distance gets shorter.
  // Radius 0 has to give the same, so it stands for a default near the earth's radius. The refused
  // NaN height must have left 1000 in place.
  for (const double radius : {6371000.0, 0.0}) {
    EXPECT_EQ(correction->put_MeanRadius(radius), S_OK);
    EXPECT_EQ(observation->get_HzDistanceCorrection(&shorter), S_OK);
    EXPECT_NEAR(shorter, -0.1569, 1e-4);
  }
  com::String name;
  EXPECT_EQ(correction.As<ICorrection>()->get_Name(name.Out()), S_OK);
  EXPECT_FALSE(name.empty());
}

TEST(Corrections, OneOfEachType) {
  const auto container = New<ICorrectionContainer>(CLSID_CorrectionContainer);
  const auto first = New<ICorrection>(CLSID_SeaLevelCorrection),
             last = New<ICorrection>(CLSID_SeaLevelCorrection);
  com::Ref<ICorrection> found;
  EXPECT_EQ(container->put_Correction(voskSurveyCorrectionSeaLevel, first), S_OK);
  // A second correction of the same type replaces the first.
  EXPECT_EQ(container->put_Correction(voskSurveyCorrectionSeaLevel, last), S_OK);
  // The container goes by the type it is told, not by the object: here a sea level correction sits
  // in the meteo place.
  EXPECT_EQ(container->put_Correction(voskSurveyCorrectionMeteo, first), S_OK);
  EXPECT_EQ(container->Next(found.Out()), S_OK);
  // Meteo was put last but comes first, so the enumeration doesn't follow the order of insertion.
  EXPECT_EQ(found.get(), first.get());
  EXPECT_EQ(container->Next(found.Out()), S_OK);
  EXPECT_EQ(found.get(), last.get());
  EXPECT_EQ(container->Next(found.Out()), S_FALSE);
  // Putting null empties the place. Reading it afterwards is no error but gives null.
  EXPECT_EQ(container->put_Correction(voskSurveyCorrectionMeteo, nullptr), S_OK);
  EXPECT_EQ(container->get_Correction(voskSurveyCorrectionMeteo, found.Out()), S_OK);
  EXPECT_FALSE(found);
}

}  // namespace
