/*
 * Checks how coordinates are averaged, compared and projected, and how units and vertices are
 * found for geometries. Coordinate and Coordinates play a survey's coordinate and its enumerator,
 * while spatial references and geometries are created as the host's own objects. WeightedMean is
 * tested first on plain values, then through WeightedMeanCoordinate, which reads the enumerator
 * and writes to a target. MadeUnit and Environment are offered as classes, so that the code under
 * test creates them itself.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "com/answer.h"
#include "common/map/ground_measure.h"
#include "common/tests/fakes.h"
#include "common/values/coordinate_mean.h"
#include "common/values/positions.h"
#include "common/values/spatial_units.h"
#include "common/values/weighted_mean.h"

namespace common {
namespace {

// Makes a property that hands out just what was put, empty or null included. The member bears the
// property's name and is public, so tests set and read it directly. The last line has no
// semicolon: the place of use supplies it.
#define PROPERTY(Name)                                                                   \
  HRESULT put_##Name(VARIANT Value) override { return com::CopyVariant(&Name, &Value); } \
  HRESULT get_##Name(VARIANT* Value) override { return com::CopyVariant(Value, &Name); } \
  com::Variant Name

class Coordinate final : public com::Object<Coordinate, ISurveyCoordinate> {
 public:
  // Gets the arguments of com::Make. The attributes other than easting and northing stay empty
  // until a test sets them.
  HRESULT FinalConstruct(IHostSpatialReference* reference, double easting, double northing) {
    reference_ = reference;
    Easting = com::Variant(easting);
    Northing = com::Variant(northing);
    return S_OK;
  }
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override {
    return reference_.CopyTo(Reference);
  }
  IHostSpatialReference* Reference() const { return reference_; }
  PROPERTY(Easting);
  PROPERTY(Northing);
  PROPERTY(Height);
  PROPERTY(Date);
  PROPERTY(M0);
  PROPERTY(Qxx);
  PROPERTY(Qxy);
  PROPERTY(Qxz);
  PROPERTY(Qyy);
  PROPERTY(Qyz);
  PROPERTY(Qzz);
  PROPERTY(StdDevPosition);
  PROPERTY(StdDevHeight);
  HRESULT PointID(int32_t*, int32_t*) override { return E_NOTIMPL; }
  HRESULT Assign(IStdDevSurveyCoordinate*) override { return E_NOTIMPL; }
  HRESULT Assign(ISurveyCoordinate*) override { return E_NOTIMPL; }

 private:
  com::Ref<IHostSpatialReference> reference_;
};

class Coordinates final : public com::Object<Coordinates, IEnumSurveyCoordinate> {
 public:
  HRESULT Next(ISurveyCoordinate** Coordinate) override {
    *Coordinate = nullptr;
    // At the end the answer is S_FALSE with a null pointer, and the place is kept until Reset.
    return next_ < list.size() ? com::Ref<ISurveyCoordinate>(list[next_++]).CopyTo(Coordinate) : S_FALSE;
  }
  HRESULT Reset() override {
    next_ = 0;
    return S_OK;
  }
  std::vector<com::Ref<common::Coordinate>> list;

 private:
  std::size_t next_ = 0;
};

com::Ref<IHostSpatialReference> Projected(int32_t code) {
  com::Ref<IHostSpatialReferenceFactory> factory;
  com::Ref<IHostSpatialReference> reference;
  EXPECT_EQ(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory), S_OK);
  EXPECT_EQ(factory->CreateProjectedCoordinateSystem(code, reference.Out()), S_OK);
  return reference;
}

TEST(WeightedMean, PreciseCoordinatesCountMore) {
  WeightedMean mean;
  // A weight is 1 / (M0² * Q), and an M0 that isn't given counts as 1. The weights are 1 and 1/3,
  // so the easting is (10 / 3) / (4 / 3) = 2.5 and the northing (4 / 3) / (4 / 3) = 1.
  mean.Add({.easting = 0, .northing = 0, .height = {}, .m0 = 1, .cofactors = {1, {}, {}, 1, {}, {}}});
  mean.Add({.easting = 10, .northing = 4, .height = 7, .m0 = {}, .cofactors = {3, {}, {}, 3, {}, {}}});
  const CoordinateValues result = mean.Result();
  EXPECT_DOUBLE_EQ(*result.easting, 2.5);
  EXPECT_DOUBLE_EQ(*result.northing, 1);
  // Just one of the two has a height, so it is taken as it is; the other doesn't count as zero.
  EXPECT_EQ(result.height, 7);
  EXPECT_EQ(result.m0, 1);
  // Cofactors are averaged with the same weights: (1 * 1 + 3 / 3) / (4 / 3) = 1.5. The mean
  // doesn't become more precise by the number of its coordinates.
  EXPECT_DOUBLE_EQ(*result.cofactors[0], 1.5);
  EXPECT_FALSE(result.cofactors[1]);
}

// As of a text file without a column "M0". Deviations are M0 sqrt(Q): without it they would be gone.
TEST(WeightedMean, CofactorsKeepTheirM0) {
  WeightedMean mean;
  // The cofactor 4 stands for a deviation of 1 * sqrt(4) = 2, with the M0 of 1 that was assumed.
  // The mean has to state that 1. The second coordinate has no cofactors and leaves the 4
  // unchanged.
  mean.Add({.easting = 0, .northing = 0, .height = {}, .m0 = {}, .cofactors = {4, {}, {}, 4, {}, {}}});
  mean.Add({.easting = 10, .northing = 4, .height = {}, .m0 = {}, .cofactors = {}});
  EXPECT_EQ(mean.Result().m0, 1);
  EXPECT_DOUBLE_EQ(*mean.Result().cofactors[0], 4);
}

// The point would vanish from the map.
TEST(WeightedMean, AnAbsurdDeviationCostsNoPlace) {
  WeightedMean mean;
  // The square of 1e300 overflows to infinity. One over it would be a weight of 0, and the mean 0
  // / 0, which is not a number.
  mean.Add({.easting = 10, .northing = 4, .height = 7, .m0 = 1e300, .cofactors = {1, {}, {}, 1, {}, 1}});
  EXPECT_EQ(mean.Result().easting, 10);
  EXPECT_EQ(mean.Result().height, 7);
  EXPECT_GT(mean.Result().cofactors[0], 0);  // it isn't exact
}

// A point beside the date line doesn't come to lie in Africa.
TEST(WeightedMean, LongitudesAreNeighboursAcrossTheDateLine) {
  for (const auto& [a, b, expected] : {std::tuple(179.9, -179.7, -179.9),
                                       {-179.7, 179.9, -179.9},
                                       {179.5, -179.9, 179.8},
                                       {179.5, 180.7, 180.1},  // a survey may count on
                                       {-10.0, 20.0, 5.0}}) {
    // The values repeat after 360, so each is counted from the neighbour it is nearest to: beside
    // 179.9, -179.7 is 180.3. The mean, 180.1, is returned as -179.9. With 180.7 given, the mean
    // stays 180.1.
    WeightedMean mean(360);
    mean.Add({.easting = a, .northing = -16.8, .height = {}, .m0 = {}, .cofactors = {}});
    mean.Add({.easting = b, .northing = -16.8, .height = {}, .m0 = {}, .cofactors = {}});
    EXPECT_NEAR(*mean.Result().easting, expected, 1e-9) << a << ' ' << b;
  }
}

TEST(CoordinateMean, WritesWhatTheCoordinatesHad) {
  const auto reference = Projected(32633);
  const com::Ref<Coordinates> all = com::Make<Coordinates>();
  const com::Ref<Coordinate> target = com::Make<Coordinate>(reference, 1.0, 1.0);
  // With no coordinates at all the call still succeeds, but it clears the 1.0 that the target was
  // made with.
  EXPECT_EQ(WeightedMeanCoordinate(all, target, true), S_OK);
  EXPECT_TRUE(target->Easting.IsEmpty() && target->M0.IsEmpty());

  all->list = {com::Make<Coordinate>(reference, 400000.0, 5.1e6),
               com::Make<Coordinate>(reference, 400010.0, 5.1e6)};
  all->list[1]->M0 = com::Variant(0.5);
  // The enumerator is used again and again without a Reset here, so the functions have to rewind
  // it themselves.
  EXPECT_EQ(WeightedMeanCoordinate(all, target, true), S_OK);
  // Without cofactors the M0 of one coordinate gives it no greater weight: the result is the plain
  // middle of the two.
  EXPECT_DOUBLE_EQ(target->Easting.dblVal, 400005);
  EXPECT_EQ(target->M0.dblVal, 0.5);
  // What none of the coordinates had is written as null; with no coordinates at all, the target's
  // values were empty.
  EXPECT_TRUE(target->Height.IsNull() && target->Qxx.IsNull());

  int32_t count = 0;
  // A place without a northing can't be projected, and isn't counted.
  all->list[0]->Northing = com::Variant::Null();
  EXPECT_EQ(CountProjectableCoordinates(all, target, &count), S_OK);
  EXPECT_EQ(count, 1);
  all->list[1]->M0 = com::Variant();
  EXPECT_EQ(WeightedMeanCoordinate(all, target, true), S_OK);
  EXPECT_TRUE(target->M0.IsNull());
}

// 2 cm given in metres, 1 cm in US feet.
TEST(CoordinateMean, BringsAccuraciesIntoOneUnit) {
  const auto metres = Projected(26943), feet = Projected(2227);
  const com::Ref<Coordinates> all = com::Make<Coordinates>();
  const com::Ref<Coordinate> target = com::Make<Coordinate>(metres, 0.0, 0.0);
  com::Variant x(1844000.0), y(637000.0), z;
  // The same variables are read and written here, so the second coordinate is the place (1844000,
  // 637000) expressed in feet.
  EXPECT_EQ(ProjectPointCoordinates(metres, x, y, z, feet, &x, &y, &z), S_OK);
  all->list = {com::Make<Coordinate>(metres, 1843999.0, 637000.0),
               com::Make<Coordinate>(feet, x.dblVal, y.dblVal)};
  all->list[0]->M0 = com::Variant(0.02);
  all->list[1]->M0 = com::Variant(0.01 * 3937 / 1200);
  for (const auto& coordinate : all->list) coordinate->Qxx = coordinate->Qyy = com::Variant(0.5);
  // In metres the variances are 0.02² * 0.5 = 0.0002 and 0.01² * 0.5 = 0.00005, so the weights are
  // as 1 to 4: the easting lies 0.8 of the way to the second. The mean variance is 0.2 * 0.0002 +
  // 0.8 * 0.00005 = 0.00008, which is 0.8 times the square of the resulting M0, 0.01.
  EXPECT_EQ(WeightedMeanCoordinate(all, target, true), S_OK);
  EXPECT_NEAR(target->Easting.dblVal, 1843999.8, 1e-5);
  EXPECT_NEAR(target->M0.dblVal, 0.01, 1e-12);
  EXPECT_NEAR(target->Qxx.dblVal, 0.8, 1e-9);
}

// There it is in metres.
TEST(CoordinateMean, AccuraciesLastAmongDegrees) {
  com::Ref<IHostSpatialReferenceFactory> factory;
  com::Ref<IHostSpatialReference> degrees;
  ASSERT_EQ(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory), S_OK);
  ASSERT_EQ(factory->CreateGeographicCoordinateSystem(4269, degrees.Out()), S_OK);
  const auto feet = Projected(2227);
  CoordinateValues values = {.m0 = 0.02, .cofactors = {0.5, 0, {}, 0.5, {}, {}}};
  ProjectAccuracy(degrees, feet, &values);
  // 0.02 * 3937 / 1200. The M0 carries the unit; the cofactors are bare ratios here and stay as
  // they are.
  EXPECT_NEAR(*values.m0, 0.0656167, 1e-7);
  EXPECT_EQ(values.cofactors[0], 0.5);
  ProjectAccuracy(feet, degrees, &values);
  EXPECT_NEAR(*values.m0, 0.02, 1e-12);
  com::Ref<IHostSpatialReference> grads;
  ASSERT_EQ(factory->CreateGeographicCoordinateSystem(4807, grads.Out()), S_OK);
  ProjectAccuracy(degrees, grads, &values);
  // Degrees and grads differ in size, but the accuracy is in metres on both sides, so it must not
  // be scaled.
  EXPECT_NEAR(*values.m0, 0.02, 1e-12);
}

// Positions in feet, heights in metres: these stay as accurate as they were.
TEST(CoordinateMean, HeightsMayHaveAUnitOfTheirOwn) {
  const auto metres = Projected(26943), feet = Projected(2227);
  com::Ref<IHostUnit> metre;
  ASSERT_EQ(metres->get_ZCoordinateUnit(metre.Out()), S_OK);
  // Changes the reference itself: from here on its positions are in feet and its heights in
  // metres.
  ASSERT_EQ(feet->put_ZCoordinateUnit(metre), S_OK);
  CoordinateValues values = {.m0 = 0.1, .cofactors = {1, 0, 0.2, 1, 0.2, 0.25}};
  ASSERT_EQ(ProjectCoordinate(feet, metres, &values), S_OK);
  // The M0 follows the unit of the positions. The cofactors of the height have to make up for
  // that, or heights that were never converted would seem more accurate.
  EXPECT_NEAR(*values.m0, 0.1 * 1200 / 3937, 1e-12);
  // Before, the height's deviation was 0.1 * sqrt(0.25) = 0.05 metres, and it still has to be.
  EXPECT_NEAR(*values.m0 * std::sqrt(*values.cofactors[5]), 0.05, 1e-12);
  // The covariance of easting and height was in feet times metres. One of its two factors changes
  // its unit, so it is scaled once, not twice.
  EXPECT_NEAR(*values.m0 * *values.m0 * *values.cofactors[2], 0.1 * 1200 / 3937 * 0.1 * 0.2, 1e-12);
  // 3 metres given in feet, and 4 metres of height: a distance of 5 metres. Where one side has no
  // position, as in the next line, the heights alone count.
  EXPECT_NEAR(DistanceBetween({0, 0, 0}, {3 * 3937 / 1200., 0, 4}, feet), 5, 1e-9);
  EXPECT_EQ(DistanceBetween({0, 0, 0}, {.height = 4}, feet), 4) << "of a benchmark";
}

TEST(CoordinateMean, ComparesExactlyAcrossEqualReferences) {
  // Two objects for one system: nothing is projected, so nothing is rounded.
  const com::Ref<Coordinate> a = com::Make<Coordinate>(Projected(32633), 400000.123456789, 5100000.987654321);
  const com::Ref<Coordinate> b = com::Make<Coordinate>(a->Reference(), 400000.123456789, 5100000.987654321);
  bool equal = false;
  EXPECT_EQ(CompareSurveyCoordinates(a, b, &equal), S_OK);
  EXPECT_TRUE(equal);
  // One cofactor is enough to make two coordinates differ, even at exactly the same place.
  b->Qyz = com::Variant(0.1);
  EXPECT_EQ(CompareSurveyCoordinates(a, b, &equal), S_OK);
  EXPECT_FALSE(equal);
  b->Qyz = com::Variant();
  // A height of zero is not the same as no height.
  b->Height = com::Variant(0.0);
  EXPECT_EQ(CompareSurveyCoordinates(a, b, &equal), S_OK);
  EXPECT_FALSE(equal);
}

TEST(Positions, AreComparedInOneReference) {
  // The same place in two zones, 15° east.
  const auto zone33 = Projected(32633), zone32 = Projected(32632);
  com::Variant x(500000.0), y(5.2e6), z;
  EXPECT_EQ(ProjectPointCoordinates(zone33, x, y, z, zone32, &x, &y, &z), S_OK);
  // In the other zone the easting is some 456 km larger. Numbers compared without projecting them
  // would point far to the east.
  EXPECT_NEAR(x.dblVal, 956000, 10000);
  // A height that was empty comes back as null.
  EXPECT_TRUE(z.IsNull());
  const com::Ref<Coordinate> from = com::Make<Coordinate>(zone33, 500000.0, 5.1e6);
  const com::Ref<Coordinate> to = com::Make<Coordinate>(zone32, x.dblVal, y.dblVal);
  double azimuth = 9;
  EXPECT_EQ(DirectionBetweenCoordinates(from, to, &azimuth), S_OK);
  // An azimuth just below a full turn is north too; the remainder brings it close to 0.
  EXPECT_NEAR(std::remainder(azimuth, 6.283185307179586), 0, 1e-8);  // due north
  to->Easting = com::Variant();
  EXPECT_EQ(DirectionBetweenCoordinates(from, to, &azimuth), E_FAIL);
}

// Keeps the factor alone. The name, base and origin are accepted and dropped, because creating a
// unit puts them.
class MadeUnit final : public com::Object<MadeUnit, IUnitbaseEdit> {
 public:
  HRESULT get_BaseUnitsPerUnit(double* Factor) override { return com::Answer(factor_, Factor); }
  HRESULT put_BaseUnitsPerUnit(double Factor) override {
    factor_ = Factor;
    return S_OK;
  }
  HRESULT put_Name(BSTR) override { return S_OK; }
  HRESULT putref_Base(IUnitbaseBase*) override { return S_OK; }
  HRESULT put_ValueAtBaseOrigin(double) override { return S_OK; }
  HRESULT get_ID(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Name(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Base(IUnitbaseBase**) override { return E_NOTIMPL; }
  HRESULT get_ValueAtBaseOrigin(double*) override { return E_NOTIMPL; }
  HRESULT IsEqual(IUnitbase*, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT put_ID(BSTR) override { return E_NOTIMPL; }
  HRESULT Assign(IUnitbase*) override { return E_NOTIMPL; }

 private:
  double factor_ = 0;
};

class Environment final : public com::Object<Environment, IUnitbaseEnvironment> {
 public:
  // Static, since the environment is created inside the code under test and the test never holds
  // the object.
  static inline std::u16string asked;
  HRESULT get_BaseByTypeID(BSTR TypeID, IUnitbaseBase** Base) override {
    asked = com::View(TypeID);
    *Base = nullptr;
    return S_OK;
  }
  HRESULT get_UnitbaseDirectoryPath(BSTR*) override { return E_NOTIMPL; }
  HRESULT put_UnitbaseDirectoryPath(BSTR) override { return E_NOTIMPL; }
  HRESULT get_Bases(IEnumUnitbaseBase**) override { return E_NOTIMPL; }
  HRESULT get_Unitbases(BSTR, IEnumUnitbase**) override { return E_NOTIMPL; }
  HRESULT get_Unitbase(BSTR, IUnitbase**) override { return E_NOTIMPL; }
  HRESULT CreateUnitbaseFromWKT(BSTR, IUnitbase**) override { return E_NOTIMPL; }
  HRESULT ExportUnitbaseToWKT(IUnitbase*, BSTR*) override { return E_NOTIMPL; }
  HRESULT CreateUnitbaseFromFile(BSTR, IUnitbase**) override { return E_NOTIMPL; }
  HRESULT ExportUnitbaseToFile(BSTR, IUnitbase*) override { return E_NOTIMPL; }
  HRESULT CreatePredefinedUnitbase(int32_t, IUnitbase**) override { return E_NOTIMPL; }
};

TEST(SpatialUnits, AreUnitsOfLengthOrAngle) {
  Offer({com::Class<MadeUnit>(CLSID_Unitbase, u"Test.Unit.1"),
         com::Class<Environment>(CLSID_UnitbaseEnvironment, u"Test.Environment.1")});
  const auto feet = Projected(2229), metres = Projected(32633);
  com::Ref<IUnitbase> unit;
  double factor = 0;
  // No reference means no unit, and that is not an error.
  EXPECT_EQ(CreateUnitOfMeasureReference(nullptr, false, &unit), S_OK);
  EXPECT_FALSE(unit);
  ASSERT_EQ(CreateUnitOfMeasureReference(feet, false, &unit), S_OK);
  EXPECT_EQ(unit->get_BaseUnitsPerUnit(&factor), S_OK);
  EXPECT_NEAR(factor, 1200.0 / 3937, 1e-15);
  EXPECT_EQ(Environment::asked, u"Length");
  // The second argument asks for the unit of heights. A reference that has none makes the call
  // fail, rather than lend the unit of its positions.
  metres->put_ZCoordinateUnit(nullptr);
  EXPECT_EQ(CreateUnitOfMeasureReference(metres, true, &unit), E_FAIL);

  com::Ref<IHostGeographicCoordinateSystem> degrees;
  ASSERT_EQ(metres.As<IHostProjectedCoordinateSystem>()->get_GeographicCoordinateSystem(degrees.Out()), S_OK);
  ASSERT_EQ(CreateUnitOfMeasureReference(degrees.As<IHostSpatialReference>(), false, &unit), S_OK);
  unit->get_BaseUnitsPerUnit(&factor);
  // The factor of an angle leads to radians, and the base asked for changes from length to angle.
  EXPECT_DOUBLE_EQ(factor, 3.141592653589793 / 180);
  EXPECT_EQ(Environment::asked, u"Angle");
}

TEST(SpatialUnits, GeometriesTakeTheUnitsAskedFor) {
  const auto feet = Projected(2229);  // California zone 5, US feet
  com::Ref<IHostPoint> point;
  ASSERT_EQ(com::CreateObject(CLSID_HostPoint, &point), S_OK);
  point->put_SpatialReference(feet);
  // 2000000 and 500000 metres, each times 3937 / 1200. The point itself is converted, so the same
  // object is queried afterwards.
  point->PutCoords(6561666.6666666667, 1640416.6666666667);
  double x = 0, y = 0;
  EXPECT_EQ(ProjectGeometryToUnits(point), S_OK);
  point->QueryCoords(&x, &y);
  EXPECT_NEAR(x, 2000000, 1e-5);
  EXPECT_NEAR(y, 500000, 1e-5);
}

TEST(Positions, VerticesAreCountedOverAllParts) {
  com::Ref<IHostGeometry> line, part;
  ASSERT_EQ(com::CreateObject(CLSID_HostPolyline, &line), S_OK);
  for (const int vertices : {4, 3}) {
    com::Ref<IHostPointCollection> path;
    ASSERT_EQ(com::CreateObject(CLSID_HostPolyline, &path), S_OK);
    for (int i = 0; i < vertices; ++i) {
      com::Ref<IHostPoint> point;
      ASSERT_EQ(com::CreateObject(CLSID_HostPoint, &point), S_OK);
      point->PutCoords(i, vertices);
      path->AddPoint(point);
    }
    // Each polyline is built just for its one path, which is then moved into the line: its parts
    // have 4 and 3 vertices.
    ASSERT_EQ(path.As<IHostGeometryCollection>()->get_Geometry(0, part.Out()), S_OK);
    ASSERT_EQ(line.As<IHostGeometryCollection>()->AddGeometry(part), S_OK);
  }
  // The four vertices of part 0 come first: 4 + 2 = 6. A vertex or a part past the last one gives
  // -1, and doesn't run on into the next part.
  EXPECT_EQ(GlobalVertexIndex(line, 1, 2), 6);
  EXPECT_EQ(GlobalVertexIndex(line, 0, 3), 3);
  EXPECT_EQ(GlobalVertexIndex(line, 0, 4), -1);
  EXPECT_EQ(GlobalVertexIndex(line, 2, 0), -1);
}

}  // namespace
}  // namespace common
