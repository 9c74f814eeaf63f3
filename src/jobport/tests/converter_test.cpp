/*
 * Runs the converter on small job files and checks what reaches the survey, what an export writes,
 * which results come back and what the log says. The fixture supplies a survey, a converter and
 * helpers such as Import, Export, Place and Setups. Many tests import the same job again, with the
 * survey or the file changed in between, and count the setups, measurements and points to see what
 * was recognised. S_OK stands for a run without loss or doubt, S_FALSE for one that worked but
 * left a warning.
 */
#include <ostream>

#include "common/field_files/file_reading.h"
#include "common/field_files/testing/converter_test.h"
#include "idl/exchange_merger.h"
#include "idl/jobport.h"
#include "idl/sheetbox.h"
#include "idl/transferdesk.h"
#include "jobport/resource_ids.h"
#include "ui/controls/controls.h"
#include "ui/windows/driver.h"

namespace {

using namespace package_testing;
using Lines = std::vector<std::string>;

struct JobFiles : StationConverterTest {
  // The default reference is metric. The tests of feet pass others.
  explicit JobFiles(int32_t reference = 26943)
      : StationConverterTest(CLSID_GeodimeterFormatConverter, reference) {}
};

TEST_F(JobFiles, DamagedPartsCostThemselves) {
  // The flaws are an 18-character name, coordinates behind that skipped name, a label without a
  // value and a value that is no number. What stands around them must still arrive.
  EXPECT_EQ(Import("23=1112\r\n"
                   "2=ST1 3=1.55 6=1.3\r\n"
                   "37=1000 38=2000 39=100\r\n"
                   "62=RO1 7=0.0000\r\n"
                   "37=1100 38=2000 39=101\r\n"
                   "5=P1 4=TREE 7=90.3000 8=89.5959 9=50.000\r\n"
                   "5=BOUNDARYSTONE-1234\r\n"
                   "37=5 38=6\r\n"
                   "5=P2 7= 5=P3 37=1200 38=2100 39=x1\r\n"),
            S_FALSE);
  // Place gives easting, northing and height, so label 38 comes before label 37 here.
  EXPECT_EQ(Place(u"ST1"), (std::array{2000.0, 1000.0, 100.0}));
  EXPECT_EQ(Place(u"RO1"), (std::array{2000.0, 1100.0, 101.0}));
  EXPECT_EQ(Place(u"P3")[0], 2100);
  // The bad height costs P3 its height alone; its easting is checked above.
  EXPECT_TRUE(std::isnan(Place(u"P3")[2]));
  EXPECT_TRUE(std::isnan(Place(u"P1")[0]));
  EXPECT_TRUE(std::isnan(Place(u"P2")[0]));
  // Under 23=1112 angles are degrees, minutes and seconds and come out in gons: 90.3000 is 90.5
  // degrees or 100.555556 gons, and 89.5959 gives 99.999691. The rod height 1.3 from the setup's
  // line holds for both targets.
  EXPECT_EQ(Setups(), (Lines{"ST1 1.55: P1 100.555556 99.999691 50 rod 1.3; RO1 0 - - rod 1.3;"}));
  EXPECT_TRUE(log.starts_with(
      "WARNING: Line No: 7, label 5: The name has more than 17 characters. The point is skipped.\r\n"
      "WARNING: Line No: 8, label 37: There is no point for it. Skipped.\r\n"
      "WARNING: Line No: 8, label 38: There is no point for it. Skipped.\r\n"
      "INFO: Line No: 9, label 7: There is no value.\r\n"
      "WARNING: Line No: 9, label 39: \"x1\" is no number. Skipped.\r\n"))
      << log;
}

TEST_F(JobFiles, UnitsBelongToTheFile) {
  // Cancelled before the import begins, so that the file in feet is given up.
  tracker->Cancel();
  EXPECT_EQ(Import("23=1122\n2=A\n5=B 9=10"), E_ABORT);
  tracker = New<IHostCancelTracker>(CLSID_HostCancelTracker);
  EXPECT_EQ(Import("23=1111\n2=A\n5=B 9=10\n"), S_OK) << log;
  // The distance stays 10 and isn't 3.048: nothing of the feet in the cancelled file has survived.
  // A dash stands for a value that the file doesn't have.
  EXPECT_EQ(Setups(), (Lines{"A -: B - - 10 rod 0;"}));
  // There is no label 23, but the default units of the converter stand in for it. The import
  // therefore gets past the check of units and fails for lack of data.
  EXPECT_EQ(Import("\r\n50=x\r\n"), E_FAIL);
  EXPECT_NE(log.find("No data found in file."), std::string::npos);
}

// One point of a survey, as an export gets it.
Ref<IDataObjectContainer> Placed(double easting, double northing, int32_t reference,
                                 const char16_t* name = u"P1") {
  const auto container = New<IDataObjectContainer>(CLSID_DataObjectContainer);
  const auto points = New<IDXDataObjectSet>(CLSID_KVPointDataSet),
             coordinates = New<IDXDataObjectSet>(CLSID_KVCoordinateDataSet);
  Ref<IDXDataObject> point, coordinate;
  container->AddObjectSet(points);
  container->AddObjectSet(coordinates);
  coordinates.As<ICoordinateDataSet>()->putref_SpatialReference(ProjectedReference(reference));
  points->CreateObject(point.Out());
  coordinates->CreateObject(coordinate.Out());
  point.As<IKVPoint>()->put_Name(String(name).get());
  // Ties the coordinate to its point, from which the export takes the name.
  coordinate->AddParentObject(point, -1);
  coordinate.As<ISurveyCoordinate>()->put_Easting(Variant(easting));
  coordinate.As<ISurveyCoordinate>()->put_Northing(Variant(northing));
  // No height has been put, so an export of this container has no label 39.
  return container;
}

TEST_F(JobFiles, CoordinatesGoOutAndIn) {
  std::string file;
  const auto container = Placed(2000.5, 1000.25, 26943);
  // A new converter has units for lengths and angles but none for projected coordinates, and an
  // export needs that one.
  EXPECT_EQ(Export(container, &file), E_FAIL);  // no unit
  const auto settings = converter.As<ISurveyExportSettings>();
  settings->SetUnit(voskSurveyUOMPCSCoordinate, Unit(voskSurveySRLengthMeter), 3);
  EXPECT_EQ(Export(container, &file), S_OK) << log;
  // Three decimals hold for the record 20 as well as for the coordinates. The northing 1000.25
  // comes before the easting 2000.5.
  EXPECT_EQ(file, "23=1112\r\n20=0.000\r\n5=P1\r\n37=1000.250\r\n38=2000.500\r\n");
  // A code makes a feature where its point lies.
  EXPECT_EQ(Import(file + "4=TREE\r\n"), S_OK) << log;
  EXPECT_EQ(Place(u"P1")[0], 2000.5);
  EXPECT_NE(log.find("1 features."), std::string::npos) << log;
}

TEST_F(JobFiles, ImportedAgainNothingIsDoubled) {
  const std::string job =
      "23=1112\n2=ST1 3=1.55 6=1.3\n5=P1 7=90 8=90 9=50\n5=P2 7=100 8=90 9=60\n"
      "5=P3 4=TREE 7=110 8=90 9=70 37=1000 38=2000\n";
  EXPECT_EQ(Import(job), S_OK) << log;
  // The setup sights P1, P2 and P3, and P3 has both a code and coordinates, so its feature can be
  // made at once.
  EXPECT_NE(log.find("1 setups, 3 measurements, 1 features.\r\n"), log.npos) << log;
  EXPECT_EQ(Import(job), S_OK) << log;
  // The four points are ST1, P1, P2 and P3. Everything in the file is found again, hence the zeros
  // for what is new.
  EXPECT_EQ(log,
            "INFO: 0 new points, 4 existing points, 0 coordinates, 0 setups, 0 measurements, 0 features. "
            "1 existing setups, 3 existing measurements, 1 existing features.\r\n");
  // A target with other readings was sighted on another day, or corrected in the file.
  EXPECT_EQ(Import("23=1112\n2=ST1 3=1.55 6=1.3\n5=P1 7=91 8=90 9=50\n5=P2 7=100 8=90 9=60\n"), S_FALSE);
  // P2 has the same readings as before and P1 has 91 in place of 90. That is too much alike to
  // pass in silence and too different to be the same setup, so a second one is made with a
  // warning.
  EXPECT_TRUE(log.starts_with("WARNING: The new setup \"ST1-2\" has some measurements of \"ST1\".")) << log;
  EXPECT_EQ(Count(u"TacmoSetup"), 2);
  // The file has both.
  EXPECT_EQ(Import(job + "2=ST1 3=1.55\n5=P1 7=92 8=90 9=50\n5=P2 7=100 8=90 9=60\n"), S_OK) << log;
  // The first setup of the file is known from before. The second, with 92 to P1, is new and adds
  // the third.
  EXPECT_EQ(Count(u"TacmoSetup"), 3);
}

TEST_F(JobFiles, ABrokenFileSaysSo) {
  // The text stops within the last easting, right after "38=20". The next line completes it to
  // 2010.500, and the one after it takes the text as it stands.
  const std::string points = "23=1111\r\n5=P1\r\n37=1000.500\r\n38=2000.500\r\n5=P2\r\n37=1010.500\r\n38=20";
  // A missing line break at the end is no sign of damage by itself.
  EXPECT_EQ(Import(points + "10.500"), S_OK) << log;
  EXPECT_EQ(Import(points), S_FALSE);
  EXPECT_TRUE(log.starts_with("WARNING: The file seems to break off in its last line.")) << log;
  // The last value has one decimal and the one before it three. Files that drop trailing zeros
  // look like this, so fewer decimals alone must not raise the warning.
  EXPECT_EQ(Import("23=1111\n5=P3 37=1000.5 38=2000.125\n5=P4 37=1010.5 38=2010.5"), S_OK) << log;
}

// Its old name came as a second point, which never gets a place, and the tree waited for that.
TEST_F(JobFiles, RenamedPointsAreKnownAgain) {
  const std::string job = "23=1112\n2=ST1 3=1.55 6=1.3\n5=P1 4=TREE 7=90 8=90 9=50\n5=P2 7=100 8=90 9=60\n";
  // S_FALSE, since P1 has a code but no position yet, and its feature can't be made.
  EXPECT_EQ(Import(job), S_FALSE) << log;
  const auto point = Find(u"P1");
  EXPECT_EQ(point->put_Name(String(u"Oak").get()), S_OK);
  // With a position the feature becomes possible, provided that the import finds the point under
  // its new name.
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(2000, 1000)), S_OK);
  Store(point);
  EXPECT_EQ(Import(job), S_OK) << log;
  EXPECT_NE(
      log.find("INFO: 0 new points, 3 existing points, 0 coordinates, 0 setups, 0 measurements, 1 features."),
      log.npos)
      << log;
  // ST1, Oak and P2. A fourth point would mean that P1 had been made anew.
  EXPECT_EQ(Count(u"Point"), 3);
}

// Mostly there is only a direction to them. In the office they get the name that they have in the register.
TEST_F(JobFiles, RenamedReferencePointsAreKnownAgain) {
  const std::string job = "23=1112\n2=ST1 3=1.55 6=1.3\n62=RO 7=0\n5=P1 7=90 8=90 9=50\n";
  EXPECT_EQ(Import(job), S_OK) << log;
  const auto point = Find(u"RO");
  EXPECT_EQ(point->put_Name(String(u"1107").get()), S_OK);
  Store(point);
  // First the unchanged file, then one that has gone on by a target. The renamed point must be
  // found in both.
  for (const std::string& next : {job, job + "5=P2 7=100 8=90 9=60\n"}) {
    EXPECT_EQ(Import(next), S_OK) << log;
    EXPECT_EQ(Count(u"TacmoSetup"), 1);
  }
  // The directions to RO and the sights to P1 and P2.
  EXPECT_EQ(Count(u"TacmoMeasurement"), 3);
  // ST1, the renamed 1107, P1 and P2.
  EXPECT_EQ(Count(u"Point"), 4);
}

// Neither where nothing but directions to one point was read.
TEST_F(JobFiles, DirectionsAloneAreKnownAgain) {
  // The second setup sights P1 twice, at 10°20'00" and 190°20'10", half a turn and ten seconds
  // apart. These count as two measurements, so there are three in two setups.
  const std::string job =
      "23=1112\n2=ST1 3=1.55\n5=P1 7=91.3000\n2=ST2 3=1.55\n5=P1 7=10.2000\n5=P1 7=190.2010\n";
  // The first pass creates them, and the second must leave the counts as they are.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Import(job), S_OK) << log;
    EXPECT_EQ(Count(u"TacmoSetup"), 2);
    EXPECT_EQ(Count(u"TacmoMeasurement"), 3);
  }
}

// Points go to the instrument with three decimals, and come back with the measurements.
TEST_F(JobFiles, RoundedCoordinatesAreKnownAgain) {
  // The easting has more decimals than a file with three can carry.
  NewPoint(u"P1", 2000.00042, 1000.5);
  const std::string point = "23=1112\n5=P1\n37=1000.500\n38=2000.00";
  // 2000.00042 rounds to 2000.000, so the file says nothing new. The 2000.002 further down is a
  // different place and adds a coordinate.
  EXPECT_EQ(Import(point + "0\n"), S_OK) << log;
  EXPECT_NE(log.find("1 existing points, 0 coordinates"), log.npos) << log;
  EXPECT_EQ(Import(point + "2\n"), S_OK) << log;
  EXPECT_NE(log.find("1 existing points, 1 coordinates"), log.npos) << log;
  // The station stands at 0/0/0, and P1 has just what its sight gives from there: 50 east, 0
  // north, and 1.55 up from the instrument height. Such numbers are a result of the measurement in
  // a local system and must not become a second position of P1.
  EXPECT_EQ(Import("23=1112\n2=P3 3=1.55\n37=0.000\n38=0.000\n39=0.000\n5=P1 7=90 8=90 9=50\n37=0.000\n"
                   "38=50.000\n39=1.550\n"),
            S_OK)
      << log;
  EXPECT_NE(log.find("1 existing points, 0 coordinates"), log.npos) << log;
  // Here P1 is the station itself. The zeros given for it are not taken as a position either.
  EXPECT_EQ(Import("23=1112\n2=P1 3=1.55\n37=0.000\n38=0.000\n39=0.000\n5=P2 7=90 8=90 9=50\n"), S_OK) << log;
  EXPECT_NE(log.find("1 existing points, 0 coordinates"), log.npos) << log;
}

// A metric survey that was exported in feet.
TEST_F(JobFiles, FeetAreKnownAgain) {
  // In US survey feet, 2000.0004 m is 6561.668 and 1000.5 m is 3282.474, both rounded to three
  // decimals. Read back they differ from the survey by less than a tenth of a millimetre, which
  // must not count as a new coordinate.
  NewPoint(u"P1", 2000.0004, 1000.5);
  EXPECT_EQ(Import("23=1122\n5=P1\n37=3282.474\n38=6561.668\n"), S_OK) << log;
  EXPECT_NE(log.find("1 existing points, 0 coordinates"), log.npos) << log;
}

// The file goes on, somebody has deleted a sight and corrected heights.
TEST_F(JobFiles, SetupsGetWhatTheyLack) {
  const std::string day = "23=1111\n2=ST1 3=1.55\n62=R 7=0\n";
  // The rod height 1.3 stands at P1 and goes on for P2. The direction to R comes before it and has
  // rod height 0.
  const std::string job = day + "5=P1 6=1.3 7=90 8=99 9=50\n5=P2 7=91 8=99 9=60\n";
  EXPECT_EQ(Import(job), S_OK) << log;
  Ref<IEnumSurveyObject> found, sights;
  Ref<ISurveyObject> setup;
  EXPECT_EQ(Class<ISurveyClass>(u"TacmoSetup")->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
  ASSERT_EQ(found->Next(setup.Out()), S_OK);
  EXPECT_EQ(setup.As<ITacmoSetup>()->GetAllMeasurements(sights.Out()), S_OK);
  std::vector<Ref<ISurveyObject>> measured;
  // The sights are gathered before the first one is taken out, so the changes below don't happen
  // while the enumeration is running.
  for (Ref<ISurveyObject> next; sights->Next(next.Out()) == S_OK && next;) measured.push_back(next);
  for (const auto& sight : measured) {
    const std::string text = Sight(sight);
    if (text.starts_with("P1")) {
      // The setup lets go of the sight and is stored before the sight itself is deleted.
      EXPECT_EQ(setup.As<ITacmoSetup>()->RemoveMeasurement(sight.As<ISimpleMeasurement>()), S_OK);
      EXPECT_EQ(setup->Store(), S_OK);
      EXPECT_EQ(sight->Delete(), S_OK);
    } else if (text.starts_with("P2")) {
      EXPECT_EQ(sight.As<IPolarMeasurement>()->put_RodHeight(Variant(1.8)), S_OK);
      EXPECT_EQ(sight->Store(), S_OK);
    }
  }
  // Three sights are missing from the survey: P1 was deleted, P3 is new, and the second direction
  // to R has the rod height 1.3 in place of 0. P2 and the first direction to R are the two
  // existing measurements.
  EXPECT_EQ(Import(job + "5=P3 7=92 8=99 9=70\n5=R 7=0\n"), S_FALSE);
  EXPECT_EQ(
      log,
      "WARNING: The setup \"ST1\" gets measurements that the survey lacked, to \"P1\", \"P3\", \"R\". Some "
      "of "
      "them may have been deleted.\r\n"
      "WARNING: The setup \"ST1\" has other targets, readings, heights or offsets in the survey than in the "
      "file. Those of the survey stay.\r\n"
      "INFO: 1 new points, 4 existing points, 0 coordinates, 0 setups, 3 measurements, 0 features. 1 "
      "existing setups, 2 existing measurements, 0 existing features.\r\n");
  const std::string complete =
      "ST1 1.55: P1 90 99 50 rod 1.3; P2 91 99 60 rod 1.8; P3 92 99 70 rod 1.3; R 0 - - rod 0; R 0 - - rod "
      "1.3;";
  // P2 keeps the 1.8 from the survey although the file says 1.3, while the missing sights have
  // been added.
  EXPECT_EQ(Setups(), (Lines{complete}));

  // On other days the direction to the reference point is set to 0 again.
  EXPECT_EQ(Import(day + "5=P4 7=93 8=99 9=80\n"), S_OK) << log;
  // P1 was measured before at 50 and now at 50.001. One millimetre is enough for another session,
  // since the direction to R alone doesn't connect the two.
  EXPECT_EQ(Import(day + "5=P1 7=90 8=99 9=50.001\n"), S_OK) << log;
  EXPECT_EQ(Setups(), (Lines{complete, "ST1-2 1.55: P4 93 99 80 rod 0; R 0 - - rod 0;",
                             "ST1-3 1.55: P1 90 99 50.001 rod 0; R 0 - - rod 0;"}));
}

// A distance was misread, a point's number used twice.
TEST_F(JobFiles, CorrectedReadingsAndTargetsStay) {
  const std::string job =
      "23=1111\n2=ST1 3=1.55\n5=P1 7=90 8=99 9=50\n5=P2 7=91 8=99 9=60\n5=P3 7=92 8=99 9=70\n"
      "5=P4 7=93 8=99 9=80\n";
  Ref<IEnumSurveyObject> sights;
  EXPECT_EQ(Import(job), S_OK) << log;
  EXPECT_EQ(Class<ISurveyClass>(u"TacmoMeasurement")->Search(nullptr, VARIANT_FALSE, sights.Out()), S_OK);
  for (Ref<ISurveyObject> sight; sights->Next(sight.Out()) == S_OK && sight;) {
    const std::string text = Sight(sight);
    // The distance was 60 in the file.
    if (text.starts_with("P2")) sight.As<IPolarMeasurement>()->put_SlopeDistance(Variant(65.0));
    if (text.starts_with("P3")) {
      // P3 now leads to a point that the file doesn't know. P1 and P4 stay as they were, which
      // leaves enough to recognise the setup.
      sight.As<ITacmoMeasurement>()->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint,
                                               NewPoint(u"P9", 5, 5).As<ISurveyPoint>());
    }
    EXPECT_EQ(sight->Store(), S_OK);
  }
  // Taken before the import and compared after it: the corrections must come through the second
  // reading untouched.
  const Lines corrected = Setups();
  EXPECT_EQ(Import(job), S_FALSE);
  EXPECT_TRUE(log.starts_with("WARNING: The setup \"ST1\" has other targets, readings")) << log;
  EXPECT_EQ(Setups(), corrected);
}

// The station's name was wrong in the field. The instrument goes on with the same file.
TEST_F(JobFiles, SetupsThatWereMovedStayThere) {
  const std::string job = "23=1111\n2=ST1 3=1.55\n62=R 7=0\n5=P1 7=90 8=99 9=50\n5=P2 7=91 8=99 9=60\n";
  Ref<IEnumSurveyObject> found;
  Ref<ISurveyObject> setup;
  EXPECT_EQ(Import(job), S_OK) << log;
  EXPECT_EQ(Class<ISurveyClass>(u"TacmoSetup")->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
  ASSERT_EQ(found->Next(setup.Out()), S_OK);
  // The setup is moved to another point but keeps its name ST1, which is why the warning and the
  // list below still call it that.
  const auto station = NewPoint(u"ST2", 2000, 1000);
  EXPECT_EQ(setup.As<ITacmoSetup>()->put_SetupPoint(station.As<ISurveyPoint>()), S_OK);
  EXPECT_EQ(setup->Store(), S_OK);
  // As many new targets as the setup had before. They must still join the moved setup and not open
  // another one on ST1.
  const std::string later = "5=P3 7=92 8=99 9=70\n5=P4 7=93 8=99 9=80\n5=P5 7=94 8=99 9=90\n";
  EXPECT_EQ(Import(job + later), S_FALSE);
  EXPECT_NE(log.find("WARNING: The setup \"ST1\" stands on \"ST2\" in the survey, not on \"ST1\" as in the "
                     "file. It stays there.\r\n"),
            log.npos)
      << log;
  EXPECT_EQ(Setups(), (Lines{"ST1 1.55: P1 90 99 50 rod 0; P2 91 99 60 rod 0; P3 92 99 70 rod 0; P4 93 99 80 "
                             "rod 0; P5 94 99 90 rod 0; R 0 - - rod 0;"}));
  // The same targets from the point itself are another setup.
  EXPECT_EQ(Import("23=1111\n2=ST1 3=1.55\n62=R 7=0\n5=P1 7=10 8=99 9=51\n5=P2 7=11 8=99 9=61\n"), S_OK)
      << log;
  // The directions 10 and 11 and the distances 51 and 61 match nothing in the moved setup, so this
  // one is new.
  EXPECT_EQ(Count(u"TacmoSetup"), 2);
}

TEST_F(JobFiles, ComputationsDontUseNewMeasurementsByThemselves) {
  const std::string job = "23=1111\n2=ST1 3=1.55\n62=R 7=0\n5=P1 7=90 8=99 9=50\n";
  Ref<IEnumSurveyObject> found;
  Ref<ISurveyObject> setup;
  Ref<IComputation> computation;
  EXPECT_EQ(Import(job), S_OK) << log;
  EXPECT_EQ(Class<ISurveyClass>(u"TacmoSetup")->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
  ASSERT_EQ(found->Next(setup.Out()), S_OK);
  CHECK_OK(Class<IComputationClass>(u"Tacmo_Tacheometry")->NewComputation(survey, computation.Out()));
  // The computation holds the setup before the next import adds a sight to it. That is what the
  // longer warning depends on.
  CHECK_OK(computation.As<ITacmoComputation>()->AddSetup(setup));
  CHECK_OK(computation->Store());
  EXPECT_EQ(Import(job + "5=P2 7=91 8=99 9=60\n"), S_FALSE);
  EXPECT_TRUE(
      log.starts_with("WARNING: The setup \"ST1\" gets measurements that the survey lacked, to \"P2\". "
                      "Its computations use them when they are added there"))
      << log;
}

TEST_F(JobFiles, DirectionsToReferencePointsDontMakeTwoSessionsOne) {
  // Both sessions have the same two directions. They differ in instrument height, 1.55 against
  // 1.62, and in the point that was measured with a distance, so they must remain two setups.
  const std::string references = "62=R 7=0\n5=Q 7=100\n";
  EXPECT_EQ(Import("23=1111\n2=ST1 3=1.55\n" + references + "5=P1 7=90 8=99 9=50\n"), S_OK) << log;
  EXPECT_EQ(Import("23=1111\n2=ST1 3=1.62\n" + references + "5=P2 7=91 8=99 9=60\n"), S_OK) << log;
  EXPECT_EQ(Count(u"TacmoSetup"), 2);
}

// Read out at noon, when the instrument had only been oriented, and again in the evening.
TEST_F(JobFiles, OrientedSetupsGoOn) {
  const std::string first = "23=1111\n2=ST1 3=1.55\n62=R 7=0\n";
  const std::string noon = first + "5=R 6=1.3 7=0.0002 8=99 9=50\n";
  // The file grows from one direction to a full sight of R and then to P1, with repeats between.
  // The last pass is a shorter file than the one before, which must neither remove something nor
  // open a new setup.
  for (const std::string& job : {first, first, noon, noon, noon + "5=P1 7=90 8=99 9=60\n", noon}) {
    EXPECT_EQ(Import(job), S_OK) << log;
    EXPECT_EQ(Count(u"TacmoSetup"), 1);
  }
  // The first direction to R, the full sight to R with rod height 1.3, and P1.
  EXPECT_EQ(Count(u"TacmoMeasurement"), 3);

  // Another one begins with the same direction.
  const std::string again = "2=ST1 3=1.55\n62=R 7=0\n5=P2 7=80 8=99 9=70\n";
  // Imported twice, so the second setup has to be told from the first on creation and recognised
  // on the next pass. It adds the direction to R and the sight to P2, which makes five.
  for (const std::string& job : {noon + again, noon + again}) EXPECT_EQ(Import(job), S_OK) << log;
  EXPECT_EQ(Count(u"TacmoSetup"), 2);
  EXPECT_EQ(Count(u"TacmoMeasurement"), 5);

  // So does a third one, from which nothing else was read yet. It isn't the one before with another rod.
  for (int i = 0; i < 2; ++i)
    EXPECT_EQ(Import(noon + again + first.substr(first.find("2=ST1"))), S_OK) << log;
  // The third setup is cut from the text of the first, without the record of units, and holds
  // nothing but the direction to R. Two passes still make one setup of it.
  EXPECT_EQ(Count(u"TacmoSetup"), 3);
}

TEST_F(JobFiles, DirectionsAloneGoOnInTheirSetup) {
  // None of these targets has a distance, so the directions and the instrument height are all
  // there is to compare.
  const std::string angles = "62=R 7=0\n5=P1 7=90.1\n5=P2 7=120.2\n";
  EXPECT_EQ(Import("23=1111\n2=ST1 3=1.55\n" + angles), S_OK) << log;
  EXPECT_EQ(Import("23=1111\n2=ST1 3=1.55\n" + angles + "5=P3 7=130.5\n"), S_OK) << log;
  // Three equal directions and the same height: P3 joins the setup that is there.
  EXPECT_EQ(Count(u"TacmoSetup"), 1);
  EXPECT_EQ(Import("23=1111\n2=ST1 3=1.62\n" + angles + "5=P4 7=140.5\n"), S_OK) << log;
  // The directions are the same again, but the height 1.62 makes it another setup.
  EXPECT_EQ(Count(u"TacmoSetup"), 2);
}

// What was only measured gets its feature when it has a place.
TEST_F(JobFiles, CodedPointsWaitForTheirPosition) {
  const std::string job = "23=1112\n2=ST1\n5=P1 4=TREE 7=90 8=90 9=50\n5=P2 7=100 8=90 9=60\n";
  // The sights are imported all the same. S_FALSE is for the feature that has to wait.
  EXPECT_EQ(Import(job), S_FALSE);
  EXPECT_TRUE(
      log.starts_with("WARNING: Features of \"TREE\" aren't made, since their points have no position yet: "
                      "1 (\"P1\"). Import the file again when these are computed.\r\n"))
      << log;
  const auto point = Find(u"P1");
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(5, 6)), S_OK);
  Store(point);
  // P1 has a position now, so the same file makes the feature and finds the setup again. The pass
  // after it finds the feature too and makes none.
  EXPECT_EQ(Import(job), S_OK) << log;
  EXPECT_NE(log.find("1 features. 1 existing setups"), log.npos) << log;
  EXPECT_EQ(Import(job), S_OK) << log;
  EXPECT_NE(log.find("0 features. 1 existing setups, 2 existing measurements, 1 existing features."),
            log.npos)
      << log;
}

// Readers drop blanks: "TP 1" and "TP1" would come back as one point.
TEST_F(JobFiles, NamesThatChangeAreTold) {
  std::string file;
  converter.As<ISurveyExportSettings>()->SetUnit(voskSurveyUOMPCSCoordinate, Unit(voskSurveySRLengthMeter),
                                                 3);
  // The third name has both a blank and "=", and what follows the blank looks like label 4. Every
  // name goes into a file of its own, so a warning given once for a file can't hide the next.
  for (const auto& [name, result] :
       {std::pair(u"TP1", S_OK), std::pair(u"TP 1", S_FALSE), std::pair(u"A 4=B", S_FALSE)}) {
    EXPECT_EQ(Export(Placed(1, 2, 26943, name), &file), result) << log;
  }
}

TEST_F(JobFiles, UnitsAreChosenOnAPage) {
  ui::Driver driver;
  const auto show = [&](const std::function<void()>& steps) {
    VARIANT_BOOL ok = VARIANT_FALSE;
    const auto definition = New<IDataExchangeDef>(CLSID_DataExchangeDef);
    const auto sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
    EXPECT_EQ(definition->putref_SurveyConverter(converter), S_OK);
    EXPECT_EQ(sheet->AddObject(definition), S_OK);
    EXPECT_EQ(sheet->AppendPage(CLSID_GeodimeterImportUnitsPP, VARIANT_FALSE), S_OK);
    // DoModal doesn't return until the sheet is closed, so the steps have to be handed to the
    // driver beforehand.
    driver.Next(steps);
    EXPECT_EQ(sheet->DoModal(voskSurveyPropertyDlgTabbed, 0, String(u"Import").get(),
                             voskSurveyDlgStartupCenterScreen, 0, 0, &ok),
              S_OK);
  };
  constexpr int kOk = 201;
  show([&] {
    // A new converter starts with metres. One step down in the list is the foot.
    EXPECT_EQ(ui::GetWindowText(driver.Control(IDC_DISTANCE)), u"Meter");
    driver.Click(IDC_DISTANCE);
    driver.Key(ui::VK_DOWN);
    driver.Key(ui::VK_RETURN);
    driver.Picture("units");
    driver.Click(kOk);
  });
  EXPECT_EQ(Import("2=A\n5=B 9=10\n"), S_OK) << log;
  // 10 feet of 0.3048 m. The reference is metric and has no foot of its own, so the chosen one
  // keeps its length.
  EXPECT_EQ(Setups(), (Lines{"A -: B - - 3.048 rod 0;"}));

  // The wizard reads the next file so, too, without the page.
  converter = New<ISurveyConverter>(CLSID_GeodimeterFormatConverter);
  // This call alone brings the choice into the new converter. The third converter below goes
  // without it and reads 10 as metres.
  EXPECT_EQ(converter.As<common::IFileReading>()->TakeLastSettings(), S_OK);
  EXPECT_EQ(Import("2=C\n5=D 9=10\n"), S_OK) << log;

  // Programs choose for themselves.
  converter = New<ISurveyConverter>(CLSID_GeodimeterFormatConverter);
  EXPECT_EQ(Import("2=E\n5=F 9=10\n"), S_OK) << log;
  EXPECT_EQ(Setups(), (Lines{"A -: B - - 3.048 rod 0;", "C -: D - - 3.048 rod 0;", "E -: F - - 10 rod 0;"}));
  show([&] {
    // The page begins with what was chosen last, although this converter has just read a file in
    // metres.
    EXPECT_EQ(ui::GetWindowText(driver.Control(IDC_DISTANCE)), u"International Foot");
    driver.Click(kOk);
  });
}

// There are two kinds of feet; a file means that of its reference, or else the US one. A file with the mark
// of an editor says the same.
struct FeetCase {
  // The coordinates are in the unit of the reference. `file` has the label lines that an export
  // must write for them, and `told` the foot in metres as the log gives it.
  int32_t reference;
  double easting, northing;
  const char *file, *told;
};
// GoogleTest calls this to show the parameter, so a failed case appears with its reference.
void PrintTo(const FeetCase& shown, std::ostream* out) { *out << shown.reference; }
struct JobFeet : JobFiles, testing::WithParamInterface<FeetCase> {
  JobFeet() : JobFiles(GetParam().reference) {}
};
// The first two references are in feet, so their numbers go out unchanged. The third is metric:
// 600000 m times 3937 / 1200 is 1968500 US survey feet.
INSTANTIATE_TEST_SUITE_P(
    Kinds, JobFeet,
    testing::Values(FeetCase{2222, 1000000, 2000000, "37=2000000.000\r\n38=1000000.000", "0.304800000"},
                    FeetCase{2263, 1000000, 2000000, "37=2000000.000\r\n38=1000000.000", "0.304800610"},
                    FeetCase{26943, 2000000, 600000, "37=1968500.000\r\n38=6561666.667", "0.304800610"}));

TEST_P(JobFeet, AreThoseOfTheReference) {
  const auto& [reference, easting, northing, labels, told] = GetParam();
  std::string file;
  // The same predefined foot is chosen in the three cases. What the file gets depends on the
  // reference.
  converter.As<ISurveyExportSettings>()->SetUnit(voskSurveyUOMPCSCoordinate, Unit(voskSurveySRLengthFoot), 3);
  EXPECT_EQ(Export(Placed(easting, northing, reference), &file), S_OK) << log;
  EXPECT_EQ(log, "INFO: A foot is " + std::string(told) + " metres in this file.\r\n");
  EXPECT_EQ(file, "23=1122\r\n20=0.000\r\n5=P1\r\n" + std::string(labels) + "\r\n");
  EXPECT_EQ(Import("\xEF\xBB\xBF" + file), S_OK) << log;
  // Three decimals of a foot leave less than a millimetre of error, which the tolerance covers.
  EXPECT_NEAR(Place(u"P1")[0], easting, 1e-3);
  EXPECT_NEAR(Place(u"P1")[1], northing, 1e-3);
}

// The page offers one foot. In metric surveys it is the one that it names.
TEST_P(JobFeet, ChosenOnesAreThoseOfTheReferenceToo) {
  const auto& [reference, easting, northing, labels, told] = GetParam();
  // Under the metric reference the chosen foot is the international one, while the labels were
  // written in US feet. 6561666.667 is then read as 1999996 m, which is 2000000 times this factor.
  // The other two references bring their own foot, and the numbers come back unchanged.
  const double factor = reference == 26943 ? 0.3048 / (1200.0 / 3937) : 1;
  converter.As<IGeodimeterUnitDefinition>()->SetUnit(voskSurveyUOMLength, Unit(voskSurveySRLengthFoot), 0);
  // There is no label 23, so the unit set on the converter decides.
  EXPECT_EQ(Import("5=P1\r\n" + std::string(labels) + "\r\n"), S_OK) << log;
  EXPECT_NEAR(Place(u"P1")[0], easting * factor, 1e-3);
  EXPECT_NEAR(Place(u"P1")[1], northing * factor, 1e-3);
}

}  // namespace
