// Setups and measurements as rows of a survey.
#include "com/stream.h"
#include "geodb/testing/busy_database.h"
#include "stationwork/testing/station_dataset.h"

namespace {

using namespace station_testing;

// The points form a right angle: T lies 100 north of S and O 100 east of it. East alone therefore
// tells O (1100) from S and T (both 1000), which is what EastOfLine is used for. Members are built
// in the order written, so `setup` has to stay behind `station`.
struct Setups : StationDataset {
  const Ref<IKVPoint> station = Known(u"S", 1000, 1000), target = Known(u"T", 1000, 1100),
                      other = Known(u"O", 1100, 1000);
  const Ref<ITacmoSetup> setup = NewSetup(station, 1.6);
};

// Gives the east value of the first or the last point of the sight's line, as stored in its
// geometry. Where there is no line, or no second point, the answer is -1, which lies far from the
// 1000 and 1100 the tests expect.
double EastOfLine(const Ref<ITacmoMeasurement>& measurement, bool end) {
  Ref<IHostGeometry> shape;
  Ref<IHostPoint> point;
  double east = 0;
  EXPECT_EQ(measurement.As<IGraphicsObject>()->get_GeometryCopy(shape.Out()), S_OK);
  const auto line = shape.As<IHostPointCollection>();
  if (!line || FAILED(line->get_Point(end ? 1 : 0, point.Out()))) return -1;
  point->get_X(&east);
  return east;
}

TEST_F(Setups, MeasurementsKeepValuesUnitsAndLines) {
  const Ref<ITacmoMeasurement> sight = Measure(setup, other, {50.5, 100, 100, 1.5});
  const Ref<IPolarMeasurement> values = sight.As<IPolarMeasurement>();
  EXPECT_EQ(Number(values, &IPolarMeasurement::get_HzAngle), 50.5);
  Ref<IUnitbase> gon;
  double factor = 0;
  ASSERT_EQ(sight.As<IPolarMeasurementUnitDef>()->get_HzAngleUnit(gon.Out()), S_OK);
  gon->get_BaseUnitsPerUnit(&factor);
  // The factor is radians per gon, pi / 200, so 200 of them make pi.
  EXPECT_NEAR(factor * 200, 3.14159265, 1e-8);
  EXPECT_NEAR(EastOfLine(sight, false), 1000, 1e-3);
  EXPECT_NEAR(EastOfLine(sight, true), 1100, 1e-3);
  // Measure puts no date, so one found here was set when the measurement was made.
  Variant date;
  EXPECT_EQ(values->get_Date(&date), S_OK);
  EXPECT_EQ(date.vt, VT_DATE);
  // The cast is needed to hand over a number that the property refuses.
  EXPECT_EQ(values->put_HzAngleType(static_cast<voskSurveyHzAngleType>(3)), E_INVALIDARG);

  // What the engine keeps for it, and nothing else of the engine's measurement.
  EXPECT_TRUE(sight.As<ISurveyResults>() && sight.As<IStdDevPolarMeasurement>());
  EXPECT_FALSE(sight.As<IPolarMeasurementUnitDefEdit>());

  // Values taken over come in the field's unit.
  const auto foreign = New<IPolarMeasurement>(CLSID_PolarMeasurement);
  Ref<IUnitbase> degree;
  New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment)
      ->CreatePredefinedUnitbase(voskSurveySRSurveyAngleDegree, degree.Out());
  // The source is told its unit, so that its 90 means degrees.
  foreign.As<IPolarMeasurementUnitDefEdit>()->put_HzAngleUnit(degree);
  foreign->put_HzAngle(Variant(90.0));
  foreign->put_SlopeDistance(Variant(12.5));
  EXPECT_EQ(values->Assign(foreign), S_OK);
  // 90 degrees are 90 * 400 / 360 = 100 gon. The conversion may lose a few bits, hence the
  // tolerance, while the distance below arrives unchanged.
  EXPECT_NEAR(Number(values, &IPolarMeasurement::get_HzAngle), 100, 1e-9);
  EXPECT_EQ(Number(values, &IPolarMeasurement::get_SlopeDistance), 12.5);
}

// Takes one measurement through the refusals of AddMeasurement until it fits: null, no points yet,
// a wrong origin, the right origin.
TEST_F(Setups, TakeOnlyMeasurementsThatStartThere) {
  Ref<ISimpleMeasurement> loose;
  Class<ISimpleMeasurementClass>(u"TacmoMeasurement")->NewSimpleMeasurement(survey, loose.Out());
  const Ref<ITacmoMeasurement> sight = loose.As<ITacmoMeasurement>();
  EXPECT_EQ(setup->AddMeasurement(nullptr), E_INVALIDARG);
  EXPECT_EQ(setup->AddMeasurement(loose), E_Tacmo_PARTNOTCOMPLETE);
  sight->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, other.As<ISurveyPoint>());
  sight->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.As<ISurveyPoint>());
  ASSERT_EQ(loose->Store(), S_OK);
  // It is complete and stored now, but starts at O while the setup stands on S.
  EXPECT_EQ(setup->AddMeasurement(loose), E_Tacmo_PARTNOTADDABLE);
  // Put twice, it has one target.
  sight->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, target.As<ISurveyPoint>());
  sight->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, station.As<ISurveyPoint>());
  EXPECT_EQ(setup->AddMeasurement(loose), S_OK);

  // Counts the stored measurements that belong to no setup.
  const auto orphans = [&] {
    Ref<IEnumSurveyObject> found;
    Ref<ISurveyClassExtension> extension;
    int count = 0;
    EXPECT_EQ(Class<ISurveyClass>(u"TacmoMeasurement")->get_Extension(extension.Out()), S_OK);
    EXPECT_EQ(extension.As<ITacmoMeasurementClass>()->SearchOrphanMeasurements(nullptr, found.Out()), S_OK);
    for (Ref<ISurveyObject> object; found->Next(object.Out()) == S_OK;) ++count;
    return count;
  };
  EXPECT_EQ(orphans(), 1);
  // Adding alone doesn't end the orphan state in the database: the search still finds the
  // measurement until the setup is stored.
  ASSERT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(orphans(), 0);
}

// A colleague who computes with them before anything is saved hears of it.
TEST_F(Setups, AreNewerOnAnotherPoint) {
  // Between the two readings of a tag only a related point changes and no field is put, so the tag
  // has to move because of the relation.
  const Ref<ITacmoMeasurement> sight = Measure(setup, target, {0, 100, 100});
  // Stores before it reads, so that both tags of a comparison belong to stored states.
  const auto tagOf = [](IUnknown* object) {
    int32_t tag = 0;
    EXPECT_EQ(com::Query<ISurveyObject>(object)->Store(), S_OK);
    EXPECT_EQ(com::Query<ISurveyObject>(object)->get_LatestModified(&tag), S_OK);
    return tag;
  };
  const int32_t setupTag = tagOf(setup), sightTag = tagOf(sight);
  EXPECT_EQ(sight->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, other.As<ISurveyPoint>()), S_OK);
  EXPECT_GT(tagOf(sight), sightTag);
  EXPECT_EQ(setup->put_SetupPoint(target.As<ISurveyPoint>()), S_OK);
  EXPECT_GT(tagOf(setup), setupTag);
}

TEST_F(Setups, TakeTheirMeasurementsAlong) {
  const Ref<ITacmoMeasurement> sight = Measure(setup, target, {0, 100, 100});
  EXPECT_EQ(setup->put_SetupPoint(other.As<ISurveyPoint>()), S_OK);
  // The sight's origin and line are checked only after this Store, and the sight itself is never
  // touched by the test.
  ASSERT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
  Ref<ISurveyPoint> origin;
  EXPECT_EQ(sight->get_Point(voskSurveyTacmoMeasurementRoleOriginPoint, origin.Out()), S_OK);
  // Compared by id, since two references to one object need not be equal pointers.
  EXPECT_EQ(IdOf(origin), IdOf(other));
  // The line started at 1000 before the setup moved to O.
  EXPECT_NEAR(EastOfLine(sight, false), 1100, 1e-3);

  // Deleting the setup has to delete its measurement too; the reference still held here is asked
  // whether it noticed.
  ASSERT_EQ(setup.As<ISurveyObject>()->Delete(), S_OK);
  VARIANT_BOOL deleted = VARIANT_FALSE;
  EXPECT_EQ(sight.As<ISurveyObject>()->IsDeleted(&deleted), S_OK);
  EXPECT_TRUE(deleted);
}

// A program may still hold one.
TEST_F(Setups, AreNotDeletedWhereTheyAndTheirSurveyAreGone) {
  const auto session = workspace.As<IHostWorkspaceEdit>();
  Ref<ICompositeMeasurement> made;
  ASSERT_EQ(session->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(session->StartEditOperation(), S_OK);
  ASSERT_EQ(Class<ICompositeMeasurementClass>(u"TacmoSetup")->NewCompositeMeasurement(survey, made.Out()),
            S_OK);
  ASSERT_EQ(made->Store(), S_OK);
  // The operation has to be closed before it can be undone. The undo takes the new row away,
  // leaving the edit session unsaved drops the rest, and then the survey goes as well.
  ASSERT_EQ(session->StopEditOperation(), S_OK);
  ASSERT_EQ(session->UndoEditOperation(), S_OK);
  ASSERT_EQ(session->StopEditing(VARIANT_FALSE), S_OK);
  ASSERT_EQ(survey->Delete(), S_OK);
  // `made` still refers to the vanished setup, so Delete must report a failure.
  EXPECT_TRUE(FAILED(made->Delete()));
}

// BusyDatabase stands first among the bases, so it is built before the dataset and destroyed after
// it.
struct BusySetups : geodb::testing::BusyDatabase, Setups {};

// A point that can't be read is still there: another one takes its place, not a place beside it.
TEST_F(BusySetups, HaveOnePointAndSoHaveTheirSights) {
  const Ref<ITacmoMeasurement> sight = Measure(setup, target, {0, 100, 100});
  // Counts the points related to `owner` in one role. The loop also ends on a missing enumerator
  // or a null point.
  const auto points = [](IUnknown* owner, int32_t role) {
    Ref<IEnumSurveyObject> found;
    int count = 0;
    EXPECT_EQ(com::Query<IRelsEdit>(owner)->get_ModRelObjects(voskSurveySOSurveyPoint, role, found.Out()),
              S_OK);
    for (Ref<ISurveyObject> point; found && found->Next(point.Out()) == S_OK && point;) ++count;
    return count;
  };
  // Each round lets the failure come one step later, so every place where the two puts can be
  // interrupted gets its turn. Once something of `failAfter` is left, both ran through undisturbed
  // and the loop ends.
  for (int step = 1, left = 0; left == 0; ++step) {
    // The two points swap from round to round, so each put really changes something: in step 1 the
    // setup goes to O and the sight to S, in step 2 the other way round.
    const Ref<IKVPoint>&from = step % 2 ? other : station, &to = step % 2 ? station : other;
    failAfter = step;
    // The results of both puts are left unchecked, as either may fail here. What counts is that
    // one point remains.
    setup->put_SetupPoint(from.As<ISurveyPoint>());
    sight->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, to.As<ISurveyPoint>());
    // Set back to 0 before the checks, so that counting and storing aren't disturbed themselves.
    left = std::exchange(failAfter, 0);
    EXPECT_EQ(points(setup, voskSurveyTacmoSetupRoleSetupPoint), 1) << step;
    EXPECT_EQ(points(sight, voskSurveyTacmoMeasurementRoleDestinationPoint), 1) << step;
    ASSERT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
    ASSERT_EQ(sight.As<ISurveyObject>()->Store(), S_OK);
  }
}

TEST(StationSettings, HaveDefaultsAndAreStored) {
  const auto settings = New<ISurveyExtensionTacmoPkg>(CLSID_SurveyExtensionTacmoPkg);
  const auto sights = settings.As<IStdDevPolarMeasurement>();
  EXPECT_NEAR(Number(sights, &IStdDevPolarMeasurement::get_AbsStdDevHzAngle), 3.14159265e-5, 1e-12);
  EXPECT_EQ(Number(sights, &IStdDevPolarMeasurement::get_AbsStdDevSlopeDistance), 0.003);
  // Emptied on purpose, so that the stream has to carry a missing value.
  EXPECT_EQ(sights->put_RelStdDevSlopeDistance(Variant()), S_OK);
  const auto stream = com::NewMemoryStream();
  std::vector<std::byte> content;
  ASSERT_EQ(settings.As<IPersistStream>()->Save(stream, true), S_OK);
  ASSERT_EQ(com::ReadAll(stream, &content), S_OK);
  // A change of the stored layout that alters its length shows here.
  EXPECT_EQ(content.size(), 94u);
  const auto copy = New<ISurveyExtensionTacmoPkg>(CLSID_SurveyExtensionTacmoPkg);
  // Load refuses the same bytes with another first byte, and the same object can still load them
  // once it is put back.
  content[0] = std::byte{2};
  EXPECT_EQ(copy.As<IPersistStream>()->Load(com::NewMemoryStream(content)), E_FAIL);
  content[0] = std::byte{1};
  EXPECT_EQ(copy.As<IPersistStream>()->Load(com::NewMemoryStream(content)), S_OK);
  Variant relative;
  copy.As<IStdDevPolarMeasurement>()->get_RelStdDevSlopeDistance(&relative);
  // Empty must come back as empty, not as 0.
  EXPECT_TRUE(relative.IsEmpty());
}

}  // namespace
