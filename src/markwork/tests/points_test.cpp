#include "common/packages/testing/package_dataset.h"

namespace {

using namespace package_testing;

struct Points : PackageDataset {
  std::u16string NameOf(const Ref<IKVPoint>& point) {
    String name;
    EXPECT_EQ(point.As<ISurveyObjectName>()->get_ObjectName(name.Out()), S_OK);
    return name.str();
  }
  void PutIncluded(const Ref<IKVCoordinate>& coordinate, bool included) {
    EXPECT_EQ(
        coordinate.As<IKVImportedCoordinate>()->put_IncludeInMean(included ? VARIANT_TRUE : VARIANT_FALSE),
        S_OK);
    EXPECT_EQ(coordinate.As<ISurveyObject>()->Store(), S_OK);
  }
  int32_t TimeTag(const Ref<IKVCoordinate>& coordinate) {
    int32_t tag = 0;
    EXPECT_EQ(coordinate.As<ISurveyObject>()->get_LatestModified(&tag), S_OK);
    return tag;
  }
  static voskSurveyKVCoordinateType KindOf(const Ref<IKVCoordinate>& coordinate) {
    voskSurveyKVCoordinateType kind = voskSurveyKVCoordinateComputed;
    EXPECT_EQ(coordinate->get_SubType(&kind), S_OK);
    return kind;
  }
};

TEST_F(Points, GetTheirPlaceFromACoordinate) {
  const Ref<IKVPoint> point = NewPoint(u"1001");
  ASSERT_EQ(point->AddCoordinate(NewCoordinate(1000, 2000, 50)), S_OK);
  Ref<IKVCoordinate> current;
  VARIANT_BOOL flag = VARIANT_FALSE;
  EXPECT_EQ(point->GetCurrentCoordinate(survey, current.Out(), &flag), E_INVALIDARG);

  Store(point);
  EXPECT_EQ(point->GetCurrentCoordinate(survey, current.Out(), &flag), S_OK);
  EXPECT_EQ(flag, VARIANT_FALSE);
  EXPECT_EQ(KindOf(current), voskSurveyKVCoordinateImported);
  EXPECT_EQ(point->get_UseForGIS(survey, &flag), S_OK);
  EXPECT_EQ(flag, VARIANT_TRUE);
  EXPECT_EQ(Number(point, &ISurveyCoordinate::get_Easting), 1000);
  EXPECT_EQ(Number(point, &ISurveyCoordinate::get_Height), 50);
  Ref<IHostGeometry> shape;
  double x = 0, y = 0;
  EXPECT_EQ(point.As<IGraphicsObject>()->get_Geometry(shape.Out()), S_OK);
  ASSERT_TRUE(shape);
  EXPECT_EQ(shape.As<IHostPoint>()->QueryCoords(&x, &y), S_OK);
  EXPECT_NEAR(y, 2000, 1e-3);
  EXPECT_EQ(NameOf(point), u"P1.1001");
}

}  // namespace
