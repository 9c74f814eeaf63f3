/*
 * Checks that typed object sets keep what is written through their objects' interfaces as fields,
 * and that Assign converts units on the way in. Each test gets its sets from Add, which also
 * registers them in the fixture's container, and its objects from Make. Values are then written
 * through one interface or source object and read back through another.
 */
#include "common/packages/testing/package_dataset.h"
#include "idl/exchange_merger.h"
#include "idl/stationwork.h"
#include "idl/transfercore.h"

namespace {

using namespace package_testing;

struct TypedSets : testing::Test {
  Ref<IDXDataObjectSet> Add(const CLSID& clsid) {
    const auto set = New<IDXDataObjectSet>(clsid);
    EXPECT_EQ(container->AddObjectSet(set), S_OK);
    return set;
  }
  static Ref<IDXDataObject> Make(const Ref<IDXDataObjectSet>& set) {
    Ref<IDXDataObject> object;
    EXPECT_EQ(set->CreateObject(object.Out()), S_OK);
    return object;
  }
  Ref<IDataObjectContainer> container = New<IDataObjectContainer>(CLSID_DataObjectContainer);
};

TEST_F(TypedSets, KeepPropertiesAsFields) {
  const auto points = Add(CLSID_KVPointDataSet), coordinates = Add(CLSID_KVCoordinateDataSet);
  const auto point = Make(points), coordinate = Make(coordinates);
  EXPECT_EQ(point.As<IKVPoint>()->put_Name(String(u"P1").get()), S_OK);
  EXPECT_EQ(coordinate.As<ISurveyCoordinate>()->put_Height(Variant(12.5)), S_OK);
  Variant value;
  int32_t index = -1;
  EXPECT_EQ(coordinates.As<ISchema>()->FindField(String(u"Height").get(), &index), S_OK);
  // The index comes from the set's schema, so the height put through ISurveyCoordinate has to
  // arrive in the object's field of that name.
  coordinate->get_Value(index, value.Out());
  EXPECT_EQ(value.dblVal, 12.5);
  // Easting was never put, so it has to read as Null and not as zero.
  coordinate.As<IKVCoordinate>()->get_Easting(value.Out());
  EXPECT_TRUE(value.IsNull());

  // Whoever walks over the objects finds coordinates by this interface.
  EXPECT_FALSE(point.As<ISurveyCoordinate>());
  EXPECT_TRUE(point.As<IPointData>());

  // The typed set is what its objects belong to, and what the container finds by its type.
  Ref<IDXDataObjectSet> owner;
  Ref<IEnumDXDataObjectSet> found;
  EXPECT_EQ(point->get_ObjectSet(owner.Out()), S_OK);
  EXPECT_EQ(owner, points);
  EXPECT_EQ(container->get_ObjectSetsByType(voskSurveyPointObject, found.Out()), S_OK);
  EXPECT_EQ(found->Next(owner.Out()), S_OK);
  EXPECT_EQ(owner, points);
}

TEST_F(TypedSets, ConvertWhatIsAssigned) {
  // From feet into metres, both with the same projection.
  const auto coordinates = Add(CLSID_KVCoordinateDataSet);
  coordinates.As<ICoordinateDataSet>()->putref_SpatialReference(ProjectedReference(32118));
  const auto source = New<ISurveyCoordinate>(CLSID_SurveyCoordinate);
  source.As<ISurveyCoordinateUnitDefEdit>()->putref_SpatialReference(ProjectedReference(2263));
  source->put_Easting(Variant(984250.0));
  source->put_Northing(Variant(196850.0));
  const auto coordinate = Make(coordinates).As<IKVCoordinate>();
  EXPECT_EQ(coordinate->Assign(source.get()), S_OK);
  // 984250 US survey feet times 1200/3937 are 300000 metres. The international foot would give
  // 299999.4, which the tolerance of a millimetre rejects.
  EXPECT_NEAR(Number(coordinate, &IKVCoordinate::get_Easting), 300000, 1e-3);

  // Measurement sets are in gon and metres from the start.
  const auto measurement = Make(Add(CLSID_KVTacmoMeasurementDataSet)).As<IPolarMeasurement>();
  const auto engine = New<IPolarMeasurement>(CLSID_PolarMeasurement);
  Ref<IUnitbase> degree;
  EXPECT_EQ(New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment)
                ->CreatePredefinedUnitbase(voskSurveySRSurveyAngleDegree, degree.Out()),
            S_OK);
  // Only the angle unit is changed. The source keeps its own distance unit, so the 50 has to come
  // through as 50.
  engine.As<IPolarMeasurementUnitDefEdit>()->put_HzAngleUnit(degree);
  engine->put_HzAngle(Variant(90.0));
  engine->put_SlopeDistance(Variant(50.0));
  EXPECT_EQ(measurement->Assign(engine), S_OK);
  // A quarter circle is 90 of 360 degrees and 100 of 400 gon.
  EXPECT_NEAR(Number(measurement, &IPolarMeasurement::get_HzAngle), 100, 1e-9);
  EXPECT_EQ(Number(measurement, &IPolarMeasurement::get_SlopeDistance), 50);
}

}  // namespace
