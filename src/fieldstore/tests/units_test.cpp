/*
 * Checks that units of measure stay with the field they were set on: between a dataset and its
 * class, after the dataset is opened again, and when adding another field fails. Units are made
 * from predefined codes, set through a schema by field index and read back as names. Between these
 * steps the tests change the stored tables with SQL, to bring about states that the schema's own
 * methods wouldn't produce.
 */
#include "fieldstore/testing/survey_objects.h"
#include "idl/unitbase.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

Ref<IUnitbase> Predefined(int32_t code) {
  Ref<IUnitbase> unit;
  EXPECT_EQ(New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment)->CreatePredefinedUnitbase(code, unit.Out()),
            S_OK);
  return unit;
}

// A field without a unit is a success with a null unit. The name then stays empty, so u"" in the
// checks below means that no unit is set.
std::u16string UnitOf(ISchema* schema, int32_t field) {
  Ref<IUnitbase> unit;
  Ref<IHostIdentifier> category;
  String name;
  EXPECT_EQ(schema->GetUnitbase(field, unit.Out(), category.Out()), S_OK);
  if (unit) unit->get_Name(name.Out());
  return name.str();
}

// The dataset and its first class have the same ID, and each has a field "Height".
TEST(FieldUnits, AreKeptForEachFieldOfItsOwn) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  // Makes a new set of fields at each call, so the dataset and the class don't share one field
  // object.
  const auto height = [] { return FieldsOf({NewField(u"Height", hostFieldDouble)}); };
  Ref<IHostIdentifier> category;
  ASSERT_EQ(common::CreateUID("{11111111-2222-3333-4444-555555555555}"_guid, &category), S_OK);
  {
    // The references made in this block are released at its end, before the dataset is opened
    // again below.
    const Ref<ISurveyDataset> dataset = NewDataset(workspace, u"Demo", height());
    const Ref<ISurveyClass> points = NewClass(dataset, u"Points", voskSurveySOSurveyPoint, height());
    Ref<ISchema> surveys;
    ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveySchema(surveys.Out()), S_OK);
    ASSERT_EQ(surveys->SetUnitbase(0, Predefined(voskSurveySRLengthMeter), category), S_OK);
    // Both fields have index 0, the same name and owners with the same ID. A unit looked up by
    // these alone would turn up here as Meter.
    EXPECT_EQ(UnitOf(points.As<ISchema>(), 0), u"");
    ASSERT_EQ(points.As<ISchema>()->SetUnitbase(0, Predefined(voskSurveySRLengthFoot), category), S_OK);
  }
  const Ref<ISurveyDataset> dataset = OpenDataset(workspace);
  Ref<ISchema> surveys;
  Ref<ISurveyClass> points;
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveySchema(surveys.Out()), S_OK);
  ASSERT_EQ(dataset.As<ISurveyClassContainer>()->get_SurveyClassByName(String(u"Points").get(), points.Out()),
            S_OK);
  EXPECT_EQ(UnitOf(surveys, 0), u"Meter");
  EXPECT_EQ(UnitOf(points.As<ISchema>(), 0), u"International Foot");

  // Another program gives the field a unit that nothing had before.
  points.Reset();
  // Reference 9 becomes a copy of reference 1, the meter set first. The field that used reference
  // 2, the foot, is then pointed to 9, so its unit must change from foot to meter.
  for (const char16_t* const statement :
       {u"INSERT INTO SDB_ScalarRefs (RID, SRText) SELECT 9, SRText FROM SDB_ScalarRefs WHERE RID = 1",
        u"UPDATE SDB_FieldSpecs SET RID = 9 WHERE RID = 2"})
    ASSERT_EQ(workspace->ExecuteSQL(String(statement).get()), S_OK);
  // The dataset stays open and the class alone is fetched again, so a reference number that is new
  // to the open dataset must still be resolved.
  ASSERT_EQ(dataset.As<ISurveyClassContainer>()->get_SurveyClassByName(String(u"Points").get(), points.Out()),
            S_OK);
  EXPECT_EQ(UnitOf(points.As<ISchema>(), 0), u"Meter");
}

// Without them, values of the other fields would count in the wrong unit.
TEST(FieldUnits, StayWhenAnotherFieldCantBeAdded) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  const auto schema =
      NewClass(dataset, u"Points", voskSurveySOSurveyPoint, FieldsOf({NewField(u"Height", hostFieldDouble)}))
          .As<ISchema>();
  Ref<IHostIdentifier> category;
  ASSERT_EQ(common::CreateUID("{11111111-2222-3333-4444-555555555555}"_guid, &category), S_OK);
  ASSERT_EQ(schema->SetUnitbase(0, Predefined(voskSurveySRLengthFoot), category), S_OK);
  // The new field is there when the units of all are read again.
  ASSERT_EQ(workspace->ExecuteSQL(String(u"UPDATE SDB_FieldSpecs SET FieldName = zeroblob(1)").get()), S_OK);
  // The blob in place of the field name makes reading the units fail once the column has been
  // added. AddField must report this, keep the unit in use and take the column out again, as the
  // next two checks show.
  EXPECT_NE(schema->AddField(NewField(u"Depth", hostFieldDouble), nullptr), S_OK);
  EXPECT_EQ(UnitOf(schema, 0), u"International Foot");
  // The table's name is the prefix SDB_1_ followed by _Points, hence the two underscores.
  EXPECT_FALSE(FieldNames(workspace, u"SDB_1__Points").ends_with(" Depth"));
}

}  // namespace
