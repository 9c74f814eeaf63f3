
/*
 * Checks the unit manager's conversions first, then what the feature emulator and the survey
 * object set tell about survey objects. The first test needs no dataset and works with the manager
 * alone; the others build on the PackageDataset fixture, to which they add their own points.
 * Conversions are run both ways, so each direction of ConvertDB2SI and ConvertUI2SI is touched.
 * ASSERT stands where a later line uses what the call made, EXPECT where the test can go on.
 */
#include "common/packages/testing/package_dataset.h"
#include "idl/kitbench.h"
#include "idl/survey_editor.h"

namespace {

using namespace package_testing;

TEST(UnitManager, ConvertsFromTheScreenAndBack) {
  const Ref<IUnitManager> units = New<IUnitManager>(CLSID_UnitManager);
  Ref<IUnitbase> unit, same;
  Variant value;
  double factor = 0;
  // The cast makes a type that has no case in the manager's switch, so the call fails before a
  // unit is asked for.
  EXPECT_EQ(units->GetUnitFromSI(static_cast<voskSurveyUOMType>(9), unit.Out()), E_FAIL);
  EXPECT_EQ(units->GetUnitFromSI(voskSurveyUOMHeight, unit.Out()), S_OK);
  EXPECT_EQ(units->GetUnitFromSI(voskSurveyUOMLength, same.Out()), S_OK);
  // Heights and lengths both count in metres. The manager keeps its units by unit code and not by
  // type, so both calls hand out one object.
  EXPECT_EQ(unit, same);
  ASSERT_EQ(units->GetUnitFromUI(voskSurveyUOMAngle, unit.Out()), S_OK);
  // The factor is read from the unit itself, so the expected result holds whichever angle unit is
  // the default.
  EXPECT_EQ(unit->get_BaseUnitsPerUnit(&factor), S_OK);
  EXPECT_EQ(units->ConvertUI2SI(Variant(90.0), voskSurveyUOMAngle, value.Out(), VARIANT_FALSE), S_OK);
  EXPECT_NEAR(value.dblVal, 90 * factor, 1e-12);
  EXPECT_EQ(units->ConvertUI2SI(value, voskSurveyUOMAngle, value.Out(), VARIANT_TRUE), S_OK);
}

struct UnitsOfFields : PackageDataset {};

TEST_F(UnitsOfFields, AreThoseOfTheClass) {
  const Ref<ISurveyObject> point = NewPoint(u"1", 1000, 2000).As<ISurveyObject>();
  const Ref<IUnitManager> units = New<IUnitManager>(CLSID_UnitManager);
  Variant value(1.0);
  EXPECT_EQ(units->ConvertDB2SI(point, voskSurveyKVPointZ, voskSurveyUOMHeight, &value, VARIANT_FALSE), S_OK);
  // Z was not given to the point. The 1.0 from before must be gone, as a missing field succeeds
  // with an empty value.
  EXPECT_TRUE(value.IsEmpty());
  EXPECT_EQ(units->ConvertDB2SI(point, voskSurveyKVPointX, voskSurveyUOMLength, &value, VARIANT_FALSE), S_OK);
  EXPECT_EQ(value.dblVal, 1000);
  // Not a length: nothing is written.
  value = Variant(5.0);
  // The conversion is refused before put_Value is reached.
  EXPECT_TRUE(
      FAILED(units->ConvertDB2SI(point, voskSurveyKVPointX, voskSurveyUOMAngle, &value, VARIANT_TRUE)));
  value = Variant(u"12.5");
  EXPECT_EQ(units->ConvertDB2UI(point, voskSurveyKVPointX, voskSurveyUOMLength, &value, VARIANT_TRUE), S_OK);
  // Text is taken as a number, and the caller's variant comes back as that number in the unit of
  // the screen, not as the stored one.
  EXPECT_EQ(value.dblVal, 12.5);
  EXPECT_EQ(point->get_Value(voskSurveyKVPointX, value.Out()), S_OK);
  // The bounds leave the default length unit open: 12.5 feet are stored as 3.81 metres, 12.5
  // metres as 12.5.
  EXPECT_GT(value.dblVal, 1);
  EXPECT_LT(value.dblVal, 13);
}

TEST_F(UnitsOfFields, FeaturesShowSurveyObjects) {
  const Ref<IKVPoint> point = NewPoint(u"1", 1000, 2000);
  const Ref<IHostFeature> feature = New<IHostFeature>(CLSID_FeatureEmulator);
  Ref<IHostObjectClass> itsClass;
  Ref<IHostGeometry> shape;
  Ref<IHostFeature> second;
  Variant name;
  String idName;
  int32_t id = 0, type = 0;
  // Before a survey object is put in there is no id to tell.
  EXPECT_EQ(feature->get_OID(&id), E_FAIL);
  ASSERT_EQ(feature.As<IFeatureEmulator>()->put_SurveyObject(point.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(feature->get_OID(&id), S_OK);
  EXPECT_EQ(feature->get_Value(voskSurveyKVPointName, name.Out()), S_OK);
  EXPECT_EQ(name.Text(), u"1");
  EXPECT_EQ(feature->get_Shape(shape.Out()), S_OK);
  EXPECT_TRUE(shape);
  ASSERT_EQ(feature->get_Class(itsClass.Out()), S_OK);
  const auto features = itsClass.As<IHostFeatureClass>();
  EXPECT_EQ(features->get_ShapeType(&type), S_OK);
  EXPECT_EQ(type, hostGeometryPoint);
  EXPECT_EQ(features->get_OIDFieldName(idName.Out()), S_OK);
  EXPECT_FALSE(idName.empty());
  EXPECT_EQ(features->GetFeature(id, second.Out()), S_OK);
  // The id after that of the point belongs to no object, and the class must say so instead of
  // handing out an empty feature.
  EXPECT_TRUE(FAILED(features->GetFeature(id + 1, second.Out())));
}

TEST_F(UnitsOfFields, SetsKeepObjectsByClass) {
  const Ref<IKVPoint> point = NewPoint(u"1", 1000, 2000);
  const Ref<ISurveyObjectSet> set = New<ISurveyObjectSet>(CLSID_SurveyObjectSet);
  // Walks the enumerator until Next gives something other than S_OK. A type without objects must
  // still give an enumerator, which then ends at once with 0.
  const auto count = [&](voskSurveyObjectType type) {
    Ref<IEnumSurveyObject> objects;
    int number = 0;
    EXPECT_EQ(set->get_ObjectsByType(type, objects.Out()), S_OK);
    for (Ref<ISurveyObject> object; objects->Next(object.Out()) == S_OK;) ++number;
    return number;
  };
  for (int i = 0; i < 2; ++i) EXPECT_EQ(set->AddObject(point.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(set->AddObject(CurrentOf(point).As<ISurveyObject>()), S_OK);
  // The set doesn't sort out duplicates: the same point added twice counts twice, and one removal
  // takes away one of them.
  EXPECT_EQ(count(voskSurveySOSurveyPoint), 2);
  EXPECT_EQ(set->RemoveObject(point.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(count(voskSurveySOSurveyPoint), 1);
  EXPECT_EQ(count(voskSurveySOCoordinate), 1);
  EXPECT_EQ(count(voskSurveySOComputation), 0);

  // Of several classes it is the first.
  Ref<IHostIdentifier> object, extension, model;
  Ref<IHostFields> fields;
  Ref<ISurveyClass> other;
  EXPECT_EQ(common::CreateUID(CLSID_KVCoordinate, &object), S_OK);
  EXPECT_EQ(common::CreateUID(CLSID_KVCoordinateClass, &extension), S_OK);
  EXPECT_EQ(common::CreateUID(CLSID_PointModel, &model), S_OK);
  EXPECT_EQ(Class<ISchema>(u"Coordinate")->get_Fields(fields.Out()), S_OK);
  ASSERT_EQ(dataset->CreateSurveyClass(String(u"Other").get(), voskSurveySOCoordinate, extension, object,
                                       fields, nullptr, nullptr, model, other.Out()),
            S_OK);
  Ref<ICoordinate> second;
  EXPECT_EQ(other.As<ICoordinateClass>()->NewCoordinate(survey, second.Out()), S_OK);
  EXPECT_EQ(set->AddObject(second), S_OK);
  // The set now holds two coordinates, but the new one is of the class made second, so the count
  // stays at 1.
  EXPECT_EQ(count(voskSurveySOCoordinate), 1);
}

}  // namespace
