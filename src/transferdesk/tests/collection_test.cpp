/*
 * Checks what an export gathers from a survey and what comes back when its file is read again.
 * Some tests feed an ExportCollection directly and print its object sets as text. Others send a
 * survey through a file with Run, often into a second survey, and then count or print what is
 * there. Run takes its format, unit and path from the fixture's fields and leaves the last message
 * in one of them. The derived fixtures exchange the coordinate system or the workspace, or let the
 * database fail.
 */
#include "transferdesk/collection/export_collection.h"

#include "fieldpages/testing/survey_database.h"
#include "geodb/testing/busy_database.h"
#include "idl/jobport.h"
#include "idl/wordport.h"
#include "os/locale.h"
#include "os/numbers.h"
#include "os/text.h"
#include "stationwork/testing/station_dataset.h"
#include "textport/testing/text_converter.h"
#include "transferdesk/collection/survey_export.h"
#include "transferdesk/runs/import_run.h"
#include "ui/windows/driver.h"

namespace transferdesk {
namespace {

using namespace station_testing;

struct Collection : StationDataset {
  explicit Collection(const Ref<IHostWorkspace>& in = NewWorkspace(), int32_t reference = 26943)
      : StationDataset(reference, in) {
    // Both calls are needed before anything can be added. A test that wants to collect a second
    // time repeats them in this order.
    EXPECT_EQ(collection.Begin(), S_OK);
    EXPECT_EQ(collection.BeginDataset(Class<ISurveyClass>(u"Point")), S_OK);
  }
  Ref<IHostSpatialReference> Reference() {
    Ref<IHostSpatialReference> reference;
    EXPECT_EQ(survey.As<IHostSpatialDataset>()->get_SpatialReference(reference.Out()), S_OK);
    return reference;
  }
  // "A < B C; ": each object of the set by its name or date, and its parents by role.
  std::u16string Set(int32_t index) {
    // What an index means depends on what was added: after AddSetups they are points, setups and
    // sights, after AddPoints with linked features they are points, coordinates and features.
    Ref<IDXDataObjectSet> set;
    int32_t count = 0;
    std::u16string text;
    EXPECT_EQ(collection.container()->get_ObjectSet(index, set.Out()), S_OK);
    set->get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IDXDataObject> object;
      int32_t parents = 0;
      set->get_Object(i, object.Out());
      text += Name(object) + u" <";
      object->get_NumberOfParentObjects(&parents);
      for (int32_t parent = 0; parent < parents; ++parent) {
        Ref<IDXDataObject> owner;
        int32_t role = 0;
        object->GetParentObjectByIndex(parent, owner.Out(), &role);
        // The role follows the name without a gap, so "1.252" is the setup with height 1.25 in
        // role 2, and "Oak-1" is Oak in role -1.
        text += u" " + Name(owner) + os::UserLocale().FormatNumber(role);
      }
      text += u"; ";
    }
    return text;
  }
  // Points go by their name, setups by their instrument height and sights by their horizontal
  // angle. Tests that compare such texts must therefore give each of them a different number.
  // Everything else is known by its value 1, which is the name in the case of features.
  static std::u16string Name(const Ref<IDXDataObject>& object) {
    Variant value;
    String name;
    if (const auto point = object.As<IKVPoint>()) {
      point->get_Name(name.Out());
      return name.str();
    }
    if (const auto setup = object.As<IInstrumentSetup>()) {
      setup->get_InstrumentHeight(value.Out());
    } else if (const auto sight = object.As<IPolarMeasurement>()) {
      sight->get_HzAngle(value.Out());
    } else {
      object->get_Value(1, value.Out());
      return std::u16string(value.Text());
    }
    return os::UserLocale().FormatNumber(value.dblVal);
  }
  // Points and measurements, out of a survey or into one.
  bool Run(voskTransfercoreType type, ISurvey* into) {
    // Builds a new definition for each run, with the system of the fixture's own survey for the
    // file. Both directions use the same path, so an import reads what the last export has written
    // unless the test has put another file there.
    const auto definition = New<IDataExchangeDef2>(CLSID_DataExchangeDef);
    definition->put_DataExchangeType(type);
    definition->putref_Survey(into);
    definition->putref_SpatialReference(Reference());
    definition->putref_SurveyConverter(New<ISurveyConverter>(format));
    definition->put_Filename(String(file.text()).get());
    // Only the JEX format is asked for measurements. With any other one the file gets points
    // alone, which is why Systems expects "0 0" there.
    definition->put_ExportDataType(static_cast<voskSurveyExportDataType>(
        voskSurveyExportPointData |
        (format == CLSID_JEXFormatConverter ? voskSurveyExportMeasurementData : 0)));
    for (const auto kind : {voskSurveyUOMPCSCoordinate, voskSurveyUOMLength})
      definition->SetUnit(kind, textport_testing::Unit(length), 3);
    // Angles get five decimals of a gon and lengths three decimals of the file's unit, so whatever
    // is finer is lost on the way.
    definition->SetUnit(voskSurveyUOMAngle, textport_testing::Unit(voskSurveySRSurveyAngleGon), 5);
    // Each run must end in exactly one message. The handler is set first because the box holds up
    // the run until OK is clicked.
    driver.Next([this] {
      told = driver.Text();
      driver.Click(ui::IDOK);
    });
    return type == voskSurveyDataExport ? ExportSurvey(definition) : SUCCEEDED(ImportFile(definition));
  }
  ExportCollection collection;
  const os::Path file = com::testing::CaseFolder() / u"stations.jex";
  CLSID format = CLSID_JEXFormatConverter;
  int32_t length = voskSurveySRLengthMeter;  // the file's unit
  std::u16string told;                       // at the end
  ui::Driver driver;
};

// Converters write what belongs together in this order.
TEST_F(Collection, SetupsStandByDateWithTheirSights) {
  const auto a = Known(u"A", 1000, 1000), b = Known(u"B", 1100, 1000);
  // The later setup is created first, on the point that is also created first. If the collection
  // went by the order of creation, A and 1.5 would lead in the texts below.
  const auto late = NewSetup(a, 1.5), early = NewSetup(b, 1.25);
  Measure(late, b, {100});
  Measure(early, a, {300});
  // Comes after the sight of 100 and must stay there: sights keep the order in which they were
  // measured and are not sorted by angle.
  Measure(late, b, {50});
  early.As<IInstrumentSetup>()->put_Date(Variant::Date(40000));
  early.As<ISurveyObject>()->Store();
  ASSERT_EQ(collection.AddSetups(Class<ISurveyClass>(u"TacmoSetup"),
                                 New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter), Reference()),
            S_OK);
  EXPECT_EQ(os::ToUtf8(Set(0)), "B <; A <; ");
  EXPECT_EQ(os::ToUtf8(Set(1)), "1.25 < B1; 1.5 < A1; ");
  // In the first entry the sight of 300 has its station B in role 1, its target A in role 2 and
  // its setup, 1.25, in role 2.
  EXPECT_EQ(os::ToUtf8(Set(2)), "300 < B1 A2 1.252; 100 < A1 B2 1.52; 50 < A1 B2 1.52; ");
}

// A feature is tied to a point by the vertex ID of its shape, which holds the unique ID of the
// point. Of the three trees only Oak carries that of A. Beech has 0 and Elm a number that isn't
// A's, so neither may be collected, although Beech stands in the same place as Oak.
TEST_F(Collection, PointsBringTheirCoordinatesAndFeatures) {
  const auto trees = NewTable(workspace, u"SFPNT_Trees", hostGeometryPoint, GUID_NULL, u"", Reference());
  const auto point = Known(u"A", 1000, 1000);
  Known(u"B", 1100, 1000);
  point->AddCoordinate(NewCoordinate(1000.01, 1000));
  Store(point);
  ASSERT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(trees.As<IHostFeatureClass>()), S_OK);
  const auto add = [&](const char16_t* name, double x, int32_t link) {
    const auto place = geodb::testing::NewPoint(x, 1000);
    place.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    place->put_ID(link);
    Add(trees, name, 0, place);
  };
  int32_t id = 0;
  point.As<ISurveyPoint>()->get_UniqueID(&id);
  add(u"Oak", 1000, id);
  add(u"Beech", 1000, 0);
  add(u"Elm", 1001, 999);
  const auto points = Class<ISurveyClass>(u"Point");
  const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  ASSERT_EQ(collection.AddPoints(points, filter, voskSurveyExportedCoordCurrent, Reference()), S_OK);
  ASSERT_EQ(collection.AddLinkedFeatures(dataset), S_OK);
  EXPECT_EQ(os::ToUtf8(Set(0)), "A < Oak-1; B <; ");
  EXPECT_EQ(os::ToUtf8(Set(2)), "Oak <; ");
  Ref<IDXDataObjectSet> coordinates, features;
  String name;
  int32_t count = 0;
  collection.container()->get_ObjectSet(1, coordinates.Out());
  coordinates->get_Count(&count);
  // One current coordinate for each of the two points, though A has two coordinates of its own.
  EXPECT_EQ(count, 2);
  collection.container()->get_ObjectSet(2, features.Out());
  features->get_Name(name.Out());
  // The name of the set is that of the table without the prefix SFPNT_.
  EXPECT_EQ(name, u"Trees");

  // Starts anew, so that index 1 is once more the set of coordinates and nothing of the first
  // round is counted.
  ASSERT_EQ(collection.Begin(), S_OK);
  ASSERT_EQ(collection.BeginDataset(points), S_OK);
  ASSERT_EQ(collection.AddPoints(points, filter, voskSurveyExportedCoordAll, Reference()), S_OK);
  collection.container()->get_ObjectSet(1, coordinates.Out());
  coordinates->get_Count(&count);
  // A brings its two and their mean, B its only one: 2 + 1 + 1 = 4.
  EXPECT_EQ(count, 4) << "two of the point, and their mean";
}

// Colleagues' projects have their own views of the points. The map takes only theirs for C, and the last one
// for B.
TEST_F(Collection, PointsHaveThePlaceOfTheirOwnSurvey) {
  // A and C have a coordinate at 1000 in the survey that is exported, B has none there. The loop
  // below then gives each of the three one at 1007 in Bridges and one at 1020 in Tunnels.
  const auto own = Known(u"A", 1000, 1000), other = NewPoint(u"B"), hidden = Known(u"C", 1000, 1000);
  const auto bridges = NewSurvey(u"Bridges"), tunnels = NewSurvey(u"Tunnels");
  for (const auto& point : {own, other, hidden}) {
    point->AddCoordinate(NewCoordinate(1007, 1000, {}, bridges));
    point->AddCoordinate(NewCoordinate(1020, 1000, {}, tunnels));
    Store(point);
  }
  ASSERT_EQ(hidden->put_UseForGIS(survey, VARIANT_FALSE), S_OK);
  ASSERT_EQ(other->put_UseForGIS(bridges, VARIANT_FALSE), S_OK);
  Store(hidden);
  Store(other);
  const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  filter->AddSurvey(survey);
  ASSERT_EQ(collection.AddPoints(Class<ISurveyClass>(u"Point"), filter, voskSurveyExportedCoordCurrent,
                                 Reference()),
            S_OK);
  Ref<IDXDataObjectSet> coordinates;
  std::string places;
  int32_t count = 0;
  collection.container()->get_ObjectSet(1, coordinates.Out());
  coordinates->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IDXDataObject> coordinate, point;
    int32_t role = 0;
    coordinates->get_Object(i, coordinate.Out());
    coordinate->GetParentObjectByIndex(0, point.Out(), &role);
    places += os::ToUtf8(Name(point)) + " " +
              os::NumberText(Number(coordinate.As<ISurveyCoordinate>(), &ISurveyCoordinate::get_Easting)) +
              "; ";
  }
  // C keeps 1000, although the map may not use that one: the survey's own coordinate goes first. B
  // has none, and 1007 is barred by put_UseForGIS, so 1020 is left.
  EXPECT_EQ(places, "A 1000; C 1000; B 1020; ");
}

// A file without coordinates had counted as a success.
TEST_F(Collection, FailsWhenCoordinatesCantBeRead) {
  Known(u"A", 1000, 1000);
  const auto points = Class<ISurveyClass>(u"Point");
  const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  Ref<IHostTable> coordinates;
  CHECK_OK(workspace.As<IHostFeatureWorkspace>()->OpenTable(String(u"SDB_1__Coordinate").get(),
                                                            coordinates.Out()));
  // The table is deleted after the point was stored, so there is still a point to collect and only
  // the reading of its coordinates can fail.
  CHECK_OK(coordinates.As<IHostDataset>()->Delete());
  EXPECT_TRUE(FAILED(collection.AddPoints(points, filter, voskSurveyExportedCoordCurrent, Reference())));
}

// Out of one survey and into another. To its own one the file brings nothing, though it has fewer digits.
TEST_F(Collection, MeasurementsComeBackFromTheirFile) {
  const auto a = Known(u"101", 1000, 1000, 10), b = Known(u"102", 1100, 1000, 12);
  const auto setup = NewSetup(a, 1.5);
  // A gon is 0.9 degrees, so 1/3240 gon is 1/3600 of a degree, one second. With five decimals
  // 100.2503086 becomes 100.25031 in the file, and the distance 100.5004 becomes 100.500. The
  // import must still know the sight again.
  Measure(setup, b, {100.25 + 1 / 3240., 100.5004, 98.75, 1.3});  // read in seconds
  // The same target in the second face: 100.25 + 200 = 300.25 and 400 - 98.75 = 301.25. It is a
  // measurement of its own and may not be merged with the first.
  Measure(setup, b, {300.25, 100.5, 301.25, 1.3});
  ASSERT_TRUE(Run(voskSurveyDataExport, survey));
  // The copy must receive everything, the source nothing new, so both end with the same counts.
  // The filter keeps the two surveys apart.
  for (const auto& into : {NewSurvey(u"Copy"), survey}) {
    ASSERT_TRUE(Run(voskSurveyDataImport, into));
    const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
    filter->AddSurvey(into);
    for (const auto& [name, expected] :
         {std::pair{u"Point", 2}, {u"TacmoSetup", 1}, {u"TacmoMeasurement", 2}}) {
      int32_t count = 0;
      Class<ISurveyClass>(name)->ObjectCount(filter, &count);
      EXPECT_EQ(count, expected) << os::ToUtf8(name);
    }
  }
}

// Runs the same test in three coordinate systems, given by their numbers: one in metres, one in
// feet, and 0 for none at all.
struct Systems : Collection, testing::WithParamInterface<int32_t> {
  Systems() : Collection(NewWorkspace(), GetParam()) {}
  // "101 300000.12 60000.46 10.50; ", in metres, and the number of setups and measurements.
  std::string In(const Ref<ISurvey>& its, double unit) {
    const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
    Ref<IEnumSurveyObject> found;
    std::string text;
    int32_t setups = 0, sights = 0;
    filter->AddSurvey(its);
    EXPECT_EQ(Class<ISurveyClass>(u"Point")->Search(filter, VARIANT_FALSE, found.Out()), S_OK);
    for (Ref<ISurveyObject> point; found->Next(point.Out()) == S_OK && point;) {
      String name;
      char place[80];
      const auto current = CurrentOf(point.As<IKVPoint>(), its);
      // Two decimals of a metre are compared. That leaves room for the rounding in the file but
      // not for a mistaken unit.
      std::snprintf(place, sizeof place, " %.2f %.2f %.2f; ",
                    unit * Number(current, &IKVCoordinate::get_Easting),
                    unit * Number(current, &IKVCoordinate::get_Northing),
                    unit * Number(current, &IKVCoordinate::get_Height));
      point.As<IKVPoint>()->get_Name(name.Out());
      text += os::ToUtf8(name) + place;
    }
    Class<ISurveyClass>(u"TacmoSetup")->ObjectCount(filter, &setups);
    Class<ISurveyClass>(u"TacmoMeasurement")->ObjectCount(filter, &sights);
    return text + std::to_string(setups) + " " + std::to_string(sights);
  }
};
INSTANTIATE_TEST_SUITE_P(MetresFeetAndNone, Systems, testing::Values(26943, 2263, 0));

TEST_P(Systems, ReadBackWhatTheyWroteInMetresAndFeet) {
  // A US survey foot is 1200/3937 m. The values below are given in metres and divided by this, so
  // 300000.12 is stored as about 984250.39 in the system in feet. In multiplies by it again, so
  // one expected text serves all systems.
  const double unit = GetParam() == 2263 ? 1200. / 3937 : 1;
  const auto known = [&](const char16_t* name, double x, double y, double z) {
    return Known(name, x / unit, y / unit, z / unit);
  };
  const auto a = known(u"101", 300000.12, 60000.46, 10.5), b = known(u"M\u00FCller-5", 300100, 60000, -12.25);
  const auto setup = NewSetup(a, 1.5);
  Measure(setup, b, {100.25, 100.5, 98.75, 1.3});
  const auto back = Measure(setup, b, {99.75, 100.5, -1.25, 1.3});  // as other instruments count
  // Counted counterclockwise, 99.75 gon is 400 - 99.75 = 300.25 clockwise. Taken from the horizon,
  // -1.25 is 101.25 from the zenith.
  EXPECT_EQ(back.As<IPolarMeasurement>()->put_HzAngleType(voskSurveyHzAngleCounterClockwise), S_OK);
  EXPECT_EQ(back.As<IPolarMeasurement>()->put_VAngleType(voskSurveyVAngleHorizon), S_OK);
  EXPECT_EQ(back.As<ISurveyObject>()->Store(), S_OK);
  const std::string points = "101 300000.12 60000.46 10.50; M\u00FCller-5 300100.00 60000.00 -12.25; ";
  int project = 0;
  // Each row is a format, the unit of its file, and the setups and measurements that arrive. The
  // two kinds of foot differ by two millionths, which is 0.6 m at an easting of 300 km, so taking
  // one for the other would show in the text.
  for (const auto& [its, in, measured] :
       {std::tuple(CLSID_JEXFormatConverter, int32_t{voskSurveySRLengthMeter}, "1 2"),
        {CLSID_JEXFormatConverter, voskSurveySRLengthUSSurveyFoot, "1 2"},
        {CLSID_GeodimeterFormatConverter, voskSurveySRLengthMeter, "0 0"},
        {CLSID_GeodimeterFormatConverter, voskSurveySRLengthFoot, "0 0"}}) {
    format = its;
    length = in;
    // Each row gets a fresh survey, named 1 to 4, so nothing from the row before can pass for a
    // result of this one.
    const auto copy = NewSurvey(os::Digits(++project).c_str());
    ASSERT_TRUE(Run(voskSurveyDataExport, survey));
    ASSERT_TRUE(Run(voskSurveyDataImport, copy));
    // The file goes back into its source as well. That must add nothing, in whatever unit or with
    // however few decimals it was written.
    ASSERT_TRUE(Run(voskSurveyDataImport, survey));
    EXPECT_EQ(In(copy, unit), points + measured);
    EXPECT_EQ(In(survey, unit), points + "1 2") << "it has them already";
  }
}

// Others have deleted a station and a target. The whole export failed.
TEST_F(Collection, WhatLeadsNowhereIsLeftOutAndTold) {
  const auto a = Known(u"101", 1000, 1000, 10), b = Known(u"102", 1100, 1000, 12);
  // Two setups on the same station, with one sight and two sights. The first loses its station and
  // the second one of its targets, which makes the two cases in the message.
  const auto lost = NewSetup(a, 1.5), setup = NewSetup(a, 1.5);
  EXPECT_EQ(lost->put_Name(String(u"S1").get()), S_OK);
  Measure(lost, b, {100, 100.5, 98.75, 1.3});
  Measure(setup, b, {100, 100.5, 98.75, 1.3});
  const auto sight = Measure(setup, b, {300, 100.5, 98.75, 1.3});
  const auto lose = [](const Ref<ISurveyObject>& owner, const Ref<IKVPoint>& point, int32_t role) {
    // Replaces the related point with nothing and leaves the point itself in place, so the other
    // setup still has its station. The owner must be stored, as the export reads from the
    // database.
    EXPECT_EQ(common::SetRelatedObject(owner, point.As<ISurveyObject>(), nullptr, role), S_OK);
    EXPECT_EQ(owner->Store(), S_OK);
  };
  lose(lost.As<ISurveyObject>(), a, voskSurveyTacmoSetupRoleSetupPoint);
  lose(sight.As<ISurveyObject>(), b, voskSurveyTacmoMeasurementRoleDestinationPoint);
  EXPECT_TRUE(Run(voskSurveyDataExport, survey));
  EXPECT_NE(told.find(u"has been deleted: 2, such as in setup S1."), told.npos) << os::ToUtf8(told);
  const auto into = NewSurvey(u"Copy");
  const auto filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  int32_t count = 0;
  ASSERT_TRUE(Run(voskSurveyDataImport, into));
  filter->AddSurvey(into);
  Class<ISurveyClass>(u"TacmoMeasurement")->ObjectCount(filter, &count);
  // The sight of S1 has gone with its setup and the one of 300 has lost its target, so only the
  // sight of 100 arrives.
  EXPECT_EQ(count, 1);
}

// A height was corrected after the points had been computed. They went to the stakes without a word.
TEST_F(Collection, ComputationsOutOfDateAreTold) {
  const auto s = Known(u"S", 1000, 1000, 100), k1 = Known(u"K1", 1000, 1100), k2 = Known(u"K2", 1100, 1000);
  const auto p = NewPoint(u"P");
  const auto setup = NewSetup(s, 1.6);
  // K1 lies at 0 gon and was read at 350, K2 lies at 100 and was read at 50.002. The circle is
  // thus turned by 50 and by 49.998, on average by 49.999, which puts P at 150.001 + 49.999 = 200
  // gon, 50 m south of S.
  Measure(setup, k1, {350});
  Measure(setup, k2, {50.002});
  Measure(setup, p, {150.001, 50, 100, 1.43});
  const auto parts = NewComputation(u"Tacmo_Tacheometry", {setup});
  UseAsKnown(parts, {k1, k2});
  ASSERT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  // Exports anew each time and looks into the message of that run. The export itself must succeed
  // in all cases, since computations out of date are a warning and no obstacle.
  const auto isTold = [&] {
    EXPECT_TRUE(Run(voskSurveyDataExport, survey));
    return told.find(u"out of date: 1, such as Tacmo_Tacheometry 1.") != told.npos;  // nobody has named it
  };
  EXPECT_FALSE(isTold());
  // Ten centimetres more at the instrument would lift P by as much. Nothing is computed again
  // here, so the stored height is now the old one.
  EXPECT_EQ(setup.As<IInstrumentSetup>()->put_InstrumentHeight(Variant(1.7)), S_OK);
  EXPECT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_TRUE(isTold());

  // One that fails stays out of date, but its points lie nowhere.
  for (const auto& known : {k1, k2}) {
    EXPECT_EQ(known->DeleteCoordinate(CurrentOf(known)), S_OK);
    Store(known);
  }
  EXPECT_NE(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_TRUE(StateOf(parts) & voskSurveyComputationStateOutOfDate);
  EXPECT_FALSE(isTold());

  // Unless the instrument's file has them somewhere: nobody could tell these from computed ones.
  EXPECT_EQ(p->AddCoordinate(NewCoordinate(1100, 1000.05)), S_OK);
  Store(p);
  EXPECT_TRUE(isTold());
}

// A stake-out rests on what the neighbours have measured.
TEST_F(Collection, ComputationsOfOtherProjectsAreTold) {
  const Ref<ISurvey> roads = survey, bridges = NewSurvey(u"Bridges"), parks = NewSurvey(u"Parks");
  // All three points belong to Roads, the current survey at this moment. That matters at the end,
  // where Parks has a coordinate of P but not P itself.
  const auto s = Known(u"S", 1000, 1000, 100), k = Known(u"K", 1000, 1100), p = NewPoint(u"P");
  const auto polar = [&](const Ref<ITacmoSetup>& setup, const char16_t* name) {
    // K lies due north of S and is read at 0, so in T1 readings are directions at once: P at 100
    // gon and 50 m comes to 1050, 1000. Instrument and target both stand at 1.6, so its height
    // stays 100.
    Measure(setup, k, {0});
    const auto parts = NewComputation(u"Tacmo_Tacheometry", {setup});
    UseAsKnown(parts, {k});
    EXPECT_EQ(parts.As<ISurveyObject>()->put_Value(voskSurveyTacheometryName, Variant(name)), S_OK);
    EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  };
  // Only the text counts here. The result of the run is not asked for, because the last case has
  // nothing to export.
  const auto expectTold = [&](const Ref<ISurvey>& project, const char* text) {
    Run(voskSurveyDataExport, project);
    EXPECT_EQ(os::ToUtf8(told), text);
  };
  const auto setup = NewSetup(s, 1.6);
  Measure(setup, p, {100, 50, 100, 1.6});
  polar(setup, u"T1");
  // What the helpers make from here on belongs to Bridges, including the coordinates of P and K,
  // the setup on P and T2.
  survey = bridges;
  for (const auto& [point, x, y] : {std::tuple(p, 1050, 1000), {k, 1000, 1100}}) {
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(x, y, 100)), S_OK);
    Store(point);
  }
  const auto next = NewSetup(p, 1.6);
  Measure(next, NewPoint(u"Q"), {100, 50, 100, 1.6});
  polar(next, u"T2");
  expectTold(bridges, "The data have been exported successfully.");
  // Touches only the setup in Roads, which makes T1 out of date. T2 in Bridges stands on P, the
  // point that T1 computes, so the export of Bridges has to name T1 together with its project.
  EXPECT_EQ(setup.As<IInstrumentSetup>()->put_InstrumentHeight(Variant(1.7)), S_OK);
  EXPECT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
  expectTold(bridges,
             "The data have been exported successfully.\n"
             "Computations that are out of date: 1, such as T1 (Roads). Points that depend on them go out as "
             "they were before: compute them and export again.");

  EXPECT_EQ(p->AddCoordinate(NewCoordinate(1050, 1000, 100, parks)), S_OK);
  Store(p);
  expectTold(parks,
             "There is nothing to export. Points need a coordinate, setups count as measurements.\n"
             "This project has coordinates of points in Roads. Export them from there, with "
             "\"Export all coordinates of a point\".");
}

// The database that can fail is the first base, so it is constructed before the collection and
// destroyed after it.
struct BusyCollection : geodb::testing::BusyDatabase, Collection {};

// A file that lacked points, codes or sights had counted as a success.
TEST_F(BusyCollection, IsExportedAsAWholeOrNotAtAll) {
  constexpr int kMany = 1000000;
  // One code, one coordinate, one setup and one sight, so that a file that lacks any of these
  // kinds would differ from the whole one.
  ASSERT_TRUE(os::WriteFile(file,
                            "410001+00000027 42....+0000TREE\r\n"
                            "110002+000000T1 81...0+01000000 82...0+01100000\r\n"
                            "410003+00000001 42....+00000ST1 43....+00001550\r\n"
                            "110004+000000T1 21...2+10000000 31...0+00020000\r\n")
                  .ok());
  ASSERT_TRUE(Run(voskSurveyDataImport, survey));
  // Exports with a database that gives up after this many instructions. A run that reports failure
  // yields an empty text, whatever its file holds. The file must be readable in either case.
  const auto written = [&](int instruction) {
    std::string bytes;
    failAfter = instruction;
    const bool exported = Run(voskSurveyDataExport, survey);
    EXPECT_TRUE(os::ReadFile(file, &bytes).ok());
    return exported ? bytes : "";
  };
  const std::string whole = written(kMany);
  // The counter runs down during an export. If 999400 of the million are left, the whole took 600
  // instructions. It has to be read before another run sets it again.
  const int all = kMany - failAfter;
  EXPECT_NE(whole.find("TREE"), whole.npos);
  // About forty places of failure are tried, spread over the run: with 600 instructions the step
  // is 600 / 40 + 1 = 16. The added one keeps the step from being zero in a short run.
  for (int i = 1; i < all; i += all / 40 + 1) {
    const std::string bytes = written(i);
    // An export may fail, or it may succeed with the very same bytes. A success with anything less
    // is what this test is after.
    EXPECT_TRUE(bytes.empty() || bytes == whole) << i << " of " << all << "\n" << bytes;
  }
  failAfter = 0;
}

// Names of tables begin with their owner there.
struct SharedCollection : Collection {
  // Repeats the way through the file on a server workspace, where the survey has to be versioned
  // and locked before data come in.
  SharedCollection() : Collection(fieldpages::testing::NewServerWorkspace()) {}
};

// A coded point with a place, measured from two stations.
TEST_F(SharedCollection, FeaturesComeBackFromTheirFile) {
  CHECK_OK(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE));
  CHECK_OK(survey.As<ISurveyLock>()->Lock());
  ASSERT_TRUE(os::WriteFile(file,
                            "410001+00000027 42....+00000T-1 44....+0000HIGH\r\n"
                            "110002+000000T1 81...0+01000000 82...0+01100000\r\n"
                            "410003+00000001 42....+00000ST1 43....+00001550\r\n"
                            "110004+000000T1 21...2+10000000 31...0+00020000\r\n"
                            "410005+00000001 42....+00000ST2 43....+00001550\r\n"
                            "110006+000000T1 21...2+11000000 31...0+00030000\r\n")
                  .ok());
  ASSERT_TRUE(Run(voskSurveyDataImport, survey));
  Ref<IHostTable> trees;
  Ref<IHostCursor> rows;
  Ref<IHostRow> row;
  ASSERT_TRUE(Run(voskSurveyDataExport, survey));
  // The code T-1 has become the table name SFPNT_T_1, with an underscore for the hyphen. The rows
  // of the first import are deleted here, after the export, so those found at the end can come
  // only from the file.
  CHECK_OK(workspace.As<IHostFeatureWorkspace>()->OpenTable(String(u"SFPNT_T_1").get(), trees.Out()));
  CHECK_OK(trees->DeleteSearchedRows(nullptr));
  survey = NewSurvey(u"Copy");
  // The copy is another survey and needs a lock of its own.
  CHECK_OK(survey.As<ISurveyLock>()->Lock());
  ASSERT_TRUE(Run(voskSurveyDataImport, survey));
  CHECK_OK(trees->Search(nullptr, VARIANT_FALSE, rows.Out()));
  std::u16string texts;
  while (rows->NextRow(row.Out()) == S_OK && row) {
    for (const char16_t* name : {u"Info1", u"Info2", u"Info3"}) {
      Ref<IHostFields> fields;
      int32_t field = -1;
      Variant value;
      row->get_Fields(fields.Out());
      fields->FindField(String(name).get(), &field);
      row->get_Value(field, value.Out());
      texts += std::u16string(value.Text()) + u" ";
    }
  }
  // Info1 holds the code, Info2 is empty and leaves just its blank, Info3 holds HIGH. There is one
  // row only, although the point was measured from two stations.
  EXPECT_EQ(os::ToUtf8(texts), "T-1  HIGH ");
}

}  // namespace
}  // namespace transferdesk
