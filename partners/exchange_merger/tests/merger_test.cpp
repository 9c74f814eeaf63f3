/*
 * Runs the merger as an import would and checks what it leaves behind. The fixture Merging fills a
 * container with points and coordinates in the place of a converter; Merge hands it over with the
 * settings, reads the log into `lines` and returns the result. Tests then look at counts,
 * positions, links and log texts, often after the same container was imported again. Derived
 * fixtures add measurements, other units, feature codes or a shared workspace. Begin starts
 * another file and leaves the survey as it is.
 */
#include <cmath>
#include <set>

#include "com/answer.h"
#include "com/object.h"
#include "com/testing/host.h"
#include "common/objects/survey_objects.h"
#include "common/packages/point_prefix.h"
#include "common/packages/testing/package_dataset.h"
#include "idl/exchange_merger.h"
#include "idl/host_display.h"
#include "idl/host_geometry.h"
#include "idl/stationwork.h"
#include "idl/transfercore.h"
#include "os/files.h"
#include "os/numbers.h"
#include "os/text.h"

namespace {

using namespace package_testing;

// What a converter hands over, without a converter.
struct Settings final : com::Object<Settings, ISurveyImportSettings> {
  HRESULT putref_SpatialReference(IHostSpatialReference* value) override {
    reference = Ref(value);
    return S_OK;
  }
  HRESULT get_SpatialReference(IHostSpatialReference** value) override { return reference.CopyTo(value); }
  HRESULT putref_GeoTransformation(IHostGeoTransformation*) override { return E_NOTIMPL; }
  HRESULT get_GeoTransformation(IHostGeoTransformation**) override { return E_FAIL; }
  HRESULT get_PrefixSeparator(BSTR* value) override { return separator.CopyTo(value); }
  HRESULT put_PrefixSeparator(BSTR value) override {
    separator = com::View(value);
    return S_OK;
  }
  // Fails while no quality is set, instead of answering null. A test that sets one gives a single
  // accuracy to all coordinates of its file.
  HRESULT get_PointQuality(IStdDevSurveyCoordinate** value) override {
    return quality ? quality.CopyTo(value) : E_FAIL;
  }
  HRESULT put_PointQuality(IStdDevSurveyCoordinate* value) override {
    quality = Ref(value);
    return S_OK;
  }
  Ref<IHostSpatialReference> reference;
  Ref<IStdDevSurveyCoordinate> quality;
  String separator;
};

struct Merging : PackageDataset {
  explicit Merging(std::initializer_list<CLSID> models = {CLSID_PointModel}, int32_t reference = 26943,
                   Ref<IHostWorkspace> in = NewWorkspace())
      : PackageDataset(models, reference, std::move(in)) {
    // The members are ready by now: `settings` is made by its initializer below, before this body
    // runs.
    Begin();
    settings->reference = ProjectedReference(reference);
  }
  // A new file.
  void Begin() {
    // Only these three are replaced. Setups and measurements that a derived fixture has added
    // belong to the former container until a test adds new sets, and Trees has to be given the new
    // `points`. In a container the points are set 0 and the coordinates set 1; later sets count on
    // from 2, on which the calls of RemoveObjectSet rely.
    container = New<IDataObjectContainer>(CLSID_DataObjectContainer);
    points = Add(CLSID_KVPointDataSet);
    coordinates = Add(CLSID_KVCoordinateDataSet);
  }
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
  // Makes another object at each call, also for a name that the file has already. This is how a
  // point comes to stand in a file twice.
  Ref<IDXDataObject> Point(std::u16string_view name) {
    const auto point = Make(points);
    point.As<IKVPoint>()->put_Name(String(name).get());
    return point;
  }
  Ref<IDXDataObject> Point(std::u16string_view name, double x, double y, std::optional<double> z = {}) {
    const auto point = Point(name), coordinate = Make(coordinates);
    // The coordinate hangs on its point as a child. Without `z` no height is put at all, which
    // differs from a height of 0.
    coordinate->AddParentObject(point, -1);
    const auto values = coordinate.As<ISurveyCoordinate>();
    values->put_Easting(Variant(x));
    values->put_Northing(Variant(y));
    if (z) values->put_Height(Variant(*z));
    return point;
  }
  // The container stays the same, so a second call is a second import of the same file, with a
  // merger and a log object of its own.
  HRESULT Merge(bool update = false) {
    const auto merger = New<IKVDataExchangeMerger>(CLSID_KVDataExchangeMerger);
    const auto log = New<ILogFile>(CLSID_LogFile);
    const os::Path path = com::testing::CaseFolder() / u"merge.log";
    log->put_LogFilename(String(path.text()).get());
    log->OpenLogFile();
    merger->putref_DataObjectContainer(container);
    merger->putref_LogFile(log);
    merger->putref_ImportSettings(settings);
    const HRESULT result = merger->MergeData(survey, handler, tracker, update ? VARIANT_TRUE : VARIANT_FALSE);
    // The log has to be closed before it is read below.
    log->CloseLogFile();
    EXPECT_TRUE(os::ReadFile(path, &lines).ok());
    return result;
  }
  // True as soon as one coordinate has a later time of modification than the point itself. Tests
  // expect false after merges that have added coordinates.
  static bool IsOlderThanItsCoordinates(const Ref<IKVPoint>& point) {
    Ref<IEnumSurveyObject> coordinates;
    int32_t own = 0, its = 0;
    EXPECT_EQ(point.As<ISurveyObject>()->get_LatestModified(&own), S_OK);
    point.As<IRelsEdit>()->get_ModRelObjects(voskSurveySOCoordinate, -1, coordinates.Out());
    for (Ref<ISurveyObject> next; coordinates && coordinates->Next(next.Out()) == S_OK && next;) {
      if (SUCCEEDED(next->get_LatestModified(&its)) && its > own) return true;
    }
    return false;
  }
  // Taken from the point itself, not from its current coordinate, and NaN where the point has no
  // value.
  double X(std::u16string_view name) { return Number(Find(name), &IKVPoint::get_Easting); }
  double Z(std::u16string_view name) { return Number(Find(name), &IKVPoint::get_Height); }

  Ref<IDataObjectContainer> container;
  Ref<IDXDataObjectSet> points, coordinates;
  Ref<Settings> settings = com::Make<Settings>();
  Ref<IOperationCodeHandler> handler;
  Ref<IHostCancelTracker> tracker = New<IHostCancelTracker>(CLSID_HostCancelTracker);
  std::string lines;
};

// Imports one file twice, then the same points with 1001 at 100.10. The second import must leave
// both counts at 2. The third adds the file's coordinate of 1001 and the mean, so that 2 become 4,
// while 1002 hasn't changed and adds none.
TEST_F(Merging, AFileCanBeImportedTwice) {
  const auto file = [&](double x) {
    Begin();
    Point(u"1001", x, 200, 10);
    Point(u"1002", 110, 200, 11);
  };
  file(100);
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_EQ(
      lines,
      "INFO: 2 new points, 0 existing points, 2 coordinates, 0 setups, 0 measurements, 0 features.\r\n");
  EXPECT_EQ(X(u"1001"), 100);
  EXPECT_EQ(Z(u"1001"), 10);
  // Held over the next merge, which has nothing to store and so must not leave the object dirty.
  const auto shown = Find(u"1001").As<ISurveyObject>();  // in a form
  VARIANT_BOOL changed = VARIANT_TRUE;
  file(100);
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_EQ(Count(u"Point"), 2);
  EXPECT_EQ(Count(u"Coordinate"), 2);
  EXPECT_EQ(shown->IsDirty(&changed), S_OK);
  EXPECT_FALSE(changed) << "it would say that it isn't stored yet";

  // Other coordinates don't move a point, unless it is to be updated.
  file(100.10);
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_TRUE(lines.starts_with(
      "WARNING: The file has other coordinates for known points: \"1001 (0.100 m)\". They stay where they "
      "are. The Coordinate Manager shows the file's coordinates, too: \"Current\" there chooses which one "
      "counts."))
      << lines;
  EXPECT_EQ(Count(u"Coordinate"), 4) << "with the mean of what is in it";
  EXPECT_EQ(X(u"1001"), 100);
  EXPECT_FALSE(IsOlderThanItsCoordinates(Find(u"1001")));

  // The survey has 1002 with a height of 11. A file that leaves the height out isn't a different
  // one.
  Begin();
  Point(u"1002", 110, 200);
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_EQ(Count(u"Coordinate"), 4) << "without a height nothing is new";
}

// No check finds these coordinates: they are left out of the mean.
TEST_F(Merging, TellsHowFarKnownPointsAreFromTheFile) {
  // Point i lies at 100 + i * (1 + slip). With a slip of 0.011 the seventh is off by 7 * 0.011 =
  // 0.077 and the first by 0.011. The fourth gets another height, too: 2 m outweigh its 0.044 in
  // the plane and put it at the head of the list, which begins with the largest distance.
  const auto file = [&](double slip, double height) {
    Begin();
    for (int i = 1; i <= 7; ++i) Point(os::Digits(i), 100 + i * (1 + slip), 200, i == 4 ? height : 10);
  };
  file(0, 10);
  EXPECT_EQ(Merge(), S_OK) << lines;
  file(0.011, 12);
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_NE(lines.find(": \"4 (2.000 m)\", \"7 (0.077 m)\", \"6 (0.066 m)\", \"5 (0.055 m)\", "
                       "\"3 (0.033 m)\", \"2 (0.022 m)\", \"1 (0.011 m)\". They stay"),
            std::string::npos)
      << lines;
  // Only the first line is compared, since the summary behind it may have other counts.
  const std::string told = lines.substr(0, lines.find('\n'));
  EXPECT_EQ(Merge(), S_FALSE) << "who imports it again hasn't put them right";
  EXPECT_TRUE(lines.starts_with(told)) << lines;
  // One object in a set of measurements is enough to make this more than a list of points.
  // Differences of 0.033 and less aren't told any more then, and the list ends with 0.055.
  Add(CLSID_KVTacmoMeasurementDataSet)->CreateObject(Ref<IDXDataObject>().Out());
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_NE(lines.find("\"6 (0.066 m)\", \"5 (0.055 m)\". They stay"), std::string::npos) << lines;
}

// Ordinary differences are told once, where the survey is right.
TEST_F(Merging, PointsThatWereMeasuredTwiceArentControl) {
  // Merges the file two times. The first import has to tell the difference of 2 cm; `again` is
  // what the second returns: S_FALSE when it is told anew, S_OK when once was enough.
  const auto twice = [&](const char* why, HRESULT again) {
    SCOPED_TRACE(why);
    EXPECT_EQ(Merge(), S_FALSE) << lines;
    EXPECT_EQ(Merge(), again) << lines;
  };
  NewPoint(u"1", 100, 200);
  Point(u"1", 100.02, 200);
  twice("a list that was corrected", S_FALSE);
  // Goes into the same file, which now has the point at 100.02 and at 100, where the survey has
  // it. Nothing is told then.
  Point(u"1", 100, 200);
  EXPECT_EQ(Merge(), S_OK) << "it has grown: " << lines;

  const auto point = NewPoint(u"2", 100, 200);
  // With 100 and 100.02 the survey has the point at 100.01. The file's 100.02 is one of the two
  // and nothing new.
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(100.02, 200)), S_OK);
  Store(point);
  Begin();
  Point(u"2", 100.02, 200);
  EXPECT_EQ(Merge(), S_OK) << "it lies in the mean of both: " << lines;

  NewPoint(u"3", 100, 200);
  Begin();
  Point(u"3", 100.02, 200);
  // An object among the operation codes tells this file from a plain list, and the difference is
  // told once instead of each time.
  Add(CLSID_OperationCodeDataSet)->CreateObject(Ref<IDXDataObject>().Out());
  twice("as a rover writes it", S_OK);

  const auto computed = NewPoint(u"4", 100, 200);
  const auto coordinate = CurrentOf(computed).As<ISurveyObject>();
  // Only this value of the stored coordinate is changed. It is enough to have the same 2 cm told
  // once, although the file is a plain list again.
  EXPECT_EQ(coordinate->put_Value(voskSurveyKVCoordinateCreationRole, Variant(0)), S_OK);
  EXPECT_EQ(coordinate->Store(), S_OK);
  Begin();
  Point(u"4", 100.02, 200);
  twice("as the instrument has computed it", S_OK);
}

// It lies between them, also when the file was put right.
TEST_F(Merging, TellsWhereAPointOfTwoPlacesLies) {
  Point(u"913", 100, 200);
  Point(u"913", 101, 201);
  EXPECT_EQ(Merge(), S_FALSE);
  Begin();
  Point(u"913", 100, 200);
  Point(u"916", 101, 201);
  EXPECT_EQ(Merge(), S_FALSE);
  // The survey has 913 in the middle of both places, at (100.5, 200.5), and the corrected file has
  // it at (100, 200). That is 0.5 in each direction and sqrt(0.5) = 0.707 in all.
  EXPECT_NE(lines.find("\"913 (0.707 m)\""), std::string::npos) << lines;
}

// Heights come later, from a levelling.
TEST_F(Merging, PointsGetWhatTheyLack) {
  Point(u"1", 553236.783685, 200);
  Point(u"2", 110, 200);
  Point(u"3", 120, 200, 11);
  Point(u"4", 130, 200);
  EXPECT_EQ(Merge(), S_OK);
  Begin();
  Point(u"1", 553236.784, 200, 12.5);
  // A coordinate with a height alone: neither easting nor northing is put.
  const auto heightOf = [&](const char16_t* name, double height) {
    const auto point = Point(name), coordinate = Make(coordinates);
    coordinate->AddParentObject(point, -1);
    coordinate.As<ISurveyCoordinate>()->put_Height(Variant(height));
  };
  heightOf(u"2", 13.5);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(X(u"1"), 553236.783685);
  EXPECT_EQ(Z(u"1"), 12.5);
  EXPECT_EQ(X(u"2"), 110);
  EXPECT_EQ(Z(u"2"), 13.5);
  EXPECT_FALSE(IsOlderThanItsCoordinates(Find(u"1")));
  const int32_t count = Count(u"Coordinate");
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Count(u"Coordinate"), count) << "the same once more";
  Begin();
  // Point 3 has a height of 11 and keeps it. Point 4 has none, and the 0 of the file must not
  // become one.
  heightOf(u"3", 14.5);
  Point(u"4", 130, 200, 0);  // as files have it that know no heights
  EXPECT_EQ(Merge(), S_FALSE) << lines;
  EXPECT_EQ(Z(u"3"), 11);
  EXPECT_TRUE(std::isnan(Z(u"4")));
  Begin();
  // Two heights for a point that still has none: the first, 15, is taken, and not their mean of
  // 16.5.
  heightOf(u"4", 15);
  heightOf(u"4", 18);  // no mean of both: one of them is wrong
  heightOf(u"5", 16);
  EXPECT_EQ(Merge(), S_FALSE) << lines;
  EXPECT_EQ(Z(u"4"), 15);
  Begin();
  // The survey has point 5 with a height alone. It gets its position now, and the 0 doesn't
  // replace the 16.
  Point(u"5", 140, 200, 0);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(X(u"5"), 140);
  EXPECT_EQ(Z(u"5"), 16);
  EXPECT_EQ(Merge(), S_OK) << "once more";

  // A list with a slip, and put right.
  Begin();
  Point(u"7", 160, 200);
  EXPECT_EQ(Merge(), S_OK) << lines;
  // With the slip, 610 for 160, the height isn't taken along. The corrected file then brings it.
  for (const double x : {610, 160}) {
    Begin();
    Point(u"7", x, 200, 17);
    EXPECT_EQ(Merge(), x == 160 ? S_OK : S_FALSE) << lines;
    EXPECT_EQ(std::isnan(Z(u"7")), x != 160) << "it may be another point's";
  }
  EXPECT_EQ(X(u"7"), 160);
  EXPECT_EQ(Z(u"7"), 17);
  Begin();
  Point(u"8", 170, 200);
  EXPECT_EQ(Merge(), S_OK) << lines;
  Begin();
  Point(u"8", 710, 200, 18);
  EXPECT_EQ(Merge(), S_FALSE) << lines;
  Begin();
  // The 18 was refused together with the position at 710. Alone it comes without a doubtful
  // position and is taken.
  heightOf(u"8", 18);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Z(u"8"), 18);

  // The kerb's other edge, then the point itself, measured again and levelled.
  Begin();
  Point(u"9", 180, 200);
  EXPECT_EQ(Merge(), S_OK) << lines;
  Begin();
  // At 15 cm from the stored position the height isn't taken; in the next file 7 mm are near
  // enough. The easting stays 180 in both cases, and the second round shows that the file is known
  // by then.
  Point(u"9", 180.15, 200, 19.12);
  EXPECT_EQ(Merge(), S_FALSE) << lines;
  EXPECT_TRUE(std::isnan(Z(u"9")));
  Begin();
  Point(u"9", 180.007, 200, 19);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Merge(), S_OK) << lines;
    EXPECT_EQ(X(u"9"), 180);
    EXPECT_EQ(Z(u"9"), 19);
  }

  // Levelled first.
  Begin();
  // The other way round, with the height there first. The point takes the position of the file,
  // but the file's height of 10.11 is 15 mm from the levelled 10.125. So each import tells it, and
  // the levelled one stays.
  heightOf(u"6", 10.125);
  EXPECT_EQ(Merge(), S_OK) << lines;
  Begin();
  Point(u"6", 150, 200, 10.11);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Merge(), S_FALSE) << lines;
    EXPECT_EQ(X(u"6"), 150);
    EXPECT_EQ(Z(u"6"), 10.125);
  }
}

TEST_F(Merging, HeightsWithAnAccuracyAreKnownAgain) {
  Point(u"1", 100, 200);
  EXPECT_EQ(Merge(), S_OK);
  Begin();
  Point(u"1", 100, 200, 12);
  Ref<IDXDataObject> coordinate;
  EXPECT_EQ(coordinates->get_Object(0, coordinate.Out()), S_OK);
  // Put on the only coordinate of this file. The point then has three: its first, the file's and
  // the mean. The second round must recognise the file's and add none.
  coordinate.As<ISurveyCoordinate>()->put_M0(Variant(0.01));
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Merge(), S_OK) << lines;
    EXPECT_EQ(Z(u"1"), 12);
    EXPECT_EQ(Count(u"Coordinate"), 3) << "with the mean";
  }
}

// Stations that can't be computed on ordinary control ask for it.
TEST_F(Merging, ControlGetsItsAccuracyFromTheListReadAgain) {
  Point(u"1", 553236.783685, 200, 10);
  Point(u"2", 110, 200);
  EXPECT_EQ(Merge(), S_OK);
  Begin();
  Point(u"2", 110, 200, 12);  // levelled
  EXPECT_EQ(Merge(), S_OK);
  settings->quality = New<IStdDevSurveyCoordinate>(CLSID_SurveyCoordinate);
  // Writes both points anew, moved by `off` metres in easting, with one accuracy for the whole
  // file. When `off` is 0, nothing but the accuracy is new.
  const auto readAgain = [&](double deviation, double off = 0) {
    Begin();
    Point(u"1", 553236.784 + off, 200, 10);
    Point(u"2", 110 + off, 200, 12);
    EXPECT_EQ(settings->quality->put_StdDevPosition(Variant(deviation)), S_OK);
    return Merge();
  };
  const auto accuracy = [&](const char16_t* name) {
    return Number(CurrentOf(Find(name)), &IKVCoordinate::get_StdDevPosition);
  };
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(readAgain(0.02), S_OK) << lines;
    for (const char16_t* name : {u"1", u"2"}) EXPECT_NEAR(accuracy(name), 0.02, 1e-9);
    EXPECT_EQ(X(u"1"), 553236.783685);
    // Point 1 has one coordinate and point 2 three: the one without a height, the levelled one and
    // their mean. With 1 + 3 = 4 as before, the accuracy must have gone into the coordinates that
    // are there.
    EXPECT_EQ(Count(u"Coordinate"), 4) << "the first has one: its form edits none of two";
  }
  const auto bare = CurrentOf(Find(u"1")).As<ISurveyCoordinate>();
  using C = ISurveyCoordinate;
  // Takes the six cofactors away and leaves M0. No accuracy can be derived from that, so it reads
  // as NaN and the next import has to fill it in again.
  for (const auto put : {&C::put_Qxx, &C::put_Qxy, &C::put_Qxz, &C::put_Qyy, &C::put_Qyz, &C::put_Qzz})
    EXPECT_EQ((bare.get()->*put)(Variant::Null()), S_OK);
  EXPECT_EQ(bare.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_TRUE(std::isnan(accuracy(u"1"))) << "M0 alone says nothing";
  EXPECT_EQ(readAgain(0.02), S_OK) << lines;
  EXPECT_NEAR(accuracy(u"1"), 0.02, 1e-9);
  EXPECT_EQ(Count(u"Coordinate"), 4);
  // With 5 mm between them the coordinates count as a new measurement, which is taken with S_OK.
  // At the old place the 0.03 contradicts the stored 0.02: this is told, and 0.02 stays.
  EXPECT_EQ(readAgain(0.03, 0.005), S_OK) << "measured again: " << lines;
  EXPECT_EQ(readAgain(0.03), S_FALSE) << "another one is told";
  EXPECT_NEAR(accuracy(u"1"), 0.02, 1e-9);
}

// A height alone would take the place of a coordinate that is left out of the mean.
TEST_F(Merging, HeightsLeaveChosenCoordinatesAlone) {
  // Two ways in which somebody has chosen a coordinate: point 1 has a fixed current one, point 2
  // has one that is left out of the mean. A height from the file must not become the current
  // coordinate of either, since the point would lose its easting.
  const auto fixed = NewPoint(u"1", 100, 200), leftOut = NewPoint(u"2", 110, 200);
  EXPECT_EQ(fixed->SetFixedCurrentCoordinate(CurrentOf(fixed)), S_OK);
  Store(fixed);
  const auto coordinate = CurrentOf(leftOut);
  coordinate.As<IKVImportedCoordinate>()->put_IncludeInMean(VARIANT_FALSE);
  coordinate.As<ISurveyObject>()->Store();
  for (const char16_t* name : {u"1", u"2"}) {
    const auto point = Point(name), height = Make(coordinates);
    height->AddParentObject(point, -1);
    height.As<ISurveyCoordinate>()->put_Height(Variant(12.5));
  }
  EXPECT_EQ(Merge(), S_FALSE) << "they are told";
  EXPECT_EQ(X(u"1"), 100);
  EXPECT_EQ(X(u"2"), 110);
}

TEST_F(Merging, UpdatesDontTakeThePlaceOfAPoint) {
  const auto point = NewPoint(u"1", 101, 200);
  const auto coordinate = CurrentOf(point);
  coordinate.As<IKVImportedCoordinate>()->put_IncludeInMean(VARIANT_FALSE);
  coordinate.As<ISurveyObject>()->Store();
  // Each call makes another object named 1 with one coordinate. So the second file below has the
  // position and the height of the point in two objects.
  const auto add = [&](std::optional<double> x, std::optional<double> height) {
    const auto values = Make(coordinates);
    values->AddParentObject(Point(u"1"), -1);
    if (x) values.As<ISurveyCoordinate>()->put_Easting(Variant(*x));
    if (x) values.As<ISurveyCoordinate>()->put_Northing(Variant(200.0));
    if (height) values.As<ISurveyCoordinate>()->put_Height(Variant(*height));
  };
  Begin();
  // Even with `update`, a height alone must not push out the position.
  add({}, 10);
  EXPECT_EQ(Merge(true), S_OK) << lines;
  EXPECT_EQ(X(u"1"), 101);
  Begin();
  add(101, {});
  add({}, 11);
  EXPECT_EQ(Merge(true), S_OK) << lines;
  EXPECT_EQ(X(u"1"), 101);
}

// What the survey has computed has more digits than any file.
TEST_F(Merging, RoundedCoordinatesAreNothingNew) {
  Point(u"1", 553236.783685, 5180000.123456, 10.333333);
  EXPECT_EQ(Merge(), S_OK);
  // The first three are the stored numbers with 3, 4 and 5 decimals. The fourth has four decimals
  // but was converted from three: 553236.7839 is 0.2 mm from the stored easting, less than the
  // half millimetre that three decimals may lose.
  for (const auto& [x, y, z] : {std::tuple(553236.784, 5180000.123, 10.333),
                                {553236.7837, 5180000.1235, 10.3333},
                                {553236.78369, 5180000.12346, 10.33333},
                                {553236.7839, 5180000.1235, 10.3333}}) {  // from one with three decimals
    Begin();
    Point(u"1", x, y, z);
    EXPECT_EQ(Merge(), S_OK) << lines;
  }
  EXPECT_EQ(Count(u"Coordinate"), 1);
  // 553236.78 is what centimetres leave of the stored 553236.783685. 553236.80 is 1.6 cm away,
  // which no rounding to centimetres explains, and each of its two imports tells it.
  for (const double x : {553236.78, 553236.80}) {  // from a list in centimetres
    Begin();
    Point(u"1", x, 5180000.12, 10.33);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Merge(), x < 553236.79 ? S_OK : S_FALSE) << lines;
  }
}

// Numbers as degrees have them.
TEST_F(Merging, DegreesAreRoundedToo) {
  EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateGeographicCoordinateSystem(4269, settings->reference.Out()),
            S_OK);
  // From here on the survey itself is in degrees, so limits in metres don't fit its numbers as
  // they stand.
  survey = NewSurvey(u"Degrees", settings->reference);
  Point(u"1", -120.123456789123, 37.987654321987);
  EXPECT_EQ(Merge(), S_OK) << lines;
  // Five, seven and nine decimals of the stored place count as the same. -120.1234569 is told,
  // since rounding to seven decimals would give -120.1234568. -120.123 is rounded correctly, but
  // so coarsely that its distance is told as well.
  const std::tuple<double, double, HRESULT> files[] = {
      {-120.12346, 37.98765, S_OK},         {-120.1234568, 37.9876543, S_OK},
      {-120.123456789, 37.987654322, S_OK}, {-120.1234569, 37.9876543, S_FALSE},  // a centimetre off
      {-120.123, 37.988, S_FALSE},                                                // 40 m
  };
  for (const auto& [x, y, result] : files) {
    Begin();
    Point(u"1", x, y);
    EXPECT_EQ(Merge(), result) << x << lines;
  }
}

// 2 cm and 3 cm, once for all coordinates of a file and once in a file in metres. They were a metre and more.
TEST_F(Merging, AccuraciesAmongDegreesAreInMetres) {
  // Kept for the second file, which is in metres while the survey stays in degrees.
  const Ref<IHostSpatialReference> metres = settings->reference;
  EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateGeographicCoordinateSystem(4269, settings->reference.Out()),
            S_OK);
  survey = NewSurvey(u"Degrees", settings->reference);
  settings->quality = New<IStdDevSurveyCoordinate>(CLSID_SurveyCoordinate);
  EXPECT_EQ(settings->quality->put_StdDevPosition(Variant(0.02)), S_OK);
  Point(u"1", -120.1, 37.9);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_NEAR(Number(Find(u"1"), &IKVPoint::get_StdDevPosition), 0.02, 1e-9);

  Begin();
  // Without a quality for the whole file, the accuracy comes from the coordinate itself: 0.03 *
  // sqrt(0.5 + 0.5) = 0.03.
  settings->quality.Reset();
  settings->reference = metres;
  Point(u"2", 2000000, 600000);
  Ref<IDXDataObject> coordinate;
  EXPECT_EQ(coordinates->get_Object(0, coordinate.Out()), S_OK);
  const auto accuracy = coordinate.As<ISurveyCoordinate>();
  accuracy->put_M0(Variant(0.03));
  accuracy->put_Qxx(Variant(0.5));
  accuracy->put_Qyy(Variant(0.5));
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_NEAR(Number(Find(u"2"), &IKVPoint::get_StdDevPosition), 0.03, 1e-9);
}

// Its millimetres lie across those of the survey.
TEST_F(Merging, WhatComesBackInAnotherReferenceIsRoundedToo) {
  constexpr int32_t kNextZone = 26944;
  const std::vector<std::pair<double, double>> places = {
      {2000000.1234, 600000.4321}, {2010000.5555, 610000.5555}, {2020000.0005, 600000.9995}};
  const auto millimetres = [](double metres) { return std::round(metres * 1000) / 1000; };
  // Writes the places as another program would give them back: moved by `off`, projected into the
  // reference of the settings and rounded to millimetres there. So the reference has to be set
  // before this is called.
  const auto add = [&](double off) {
    Begin();
    for (std::size_t i = 0; i < places.size(); ++i) {
      double x = 0, y = 0;
      const auto place = New<IHostPoint>(CLSID_HostPoint);
      place->PutCoords(places[i].first + off, places[i].second);
      place.As<IHostGeometry>()->put_SpatialReference(ProjectedReference(26943));
      EXPECT_EQ(place.As<IHostGeometry>()->Project(settings->reference), S_OK);
      EXPECT_EQ(place->QueryCoords(&x, &y), S_OK);
      Point(os::Digits(i), millimetres(x), millimetres(y), 10.333);
    }
  };
  for (std::size_t i = 0; i < places.size(); ++i)
    Point(os::Digits(i), places[i].first, places[i].second, 10.333333);
  EXPECT_EQ(Merge(), S_OK) << lines;
  settings->reference = ProjectedReference(kNextZone);
  add(0);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Count(u"Coordinate"), 3);
  // 2 mm are more than the rounding explains, so coordinates are added, but too little for an
  // S_FALSE.
  add(0.002);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_GT(Count(u"Coordinate"), 3) << "measured again";
}

// With `update` the file's coordinate joins the stored one: (100 + 100.10) / 2 = 100.05. There are
// three coordinates then, these two and the mean, and the same file once more adds none.
TEST_F(Merging, UpdatedPointsLieInTheMean) {
  Point(u"1001", 100, 200);
  EXPECT_EQ(Merge(), S_OK);
  Begin();
  Point(u"1001", 100.10, 200);
  EXPECT_EQ(Merge(true), S_OK);
  EXPECT_NEAR(X(u"1001"), 100.05, 1e-9);
  EXPECT_EQ(Count(u"Coordinate"), 3);
  EXPECT_EQ(Merge(true), S_OK);  // the same once more
  EXPECT_EQ(Count(u"Coordinate"), 3);
  EXPECT_NEAR(X(u"1001"), 100.05, 1e-9);

  // A file that was exported now has the mean.
  Begin();
  // When the mean comes back in a file, it isn't taken for a third measurement.
  Point(u"1001", 100.05, 200);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Count(u"Coordinate"), 3);

  // Twice in one file is one point, too.
  Begin();
  // 100 stands in the file twice but counts once. So the point lies at 100.05 and not at 300.10 /
  // 3 = 100.033.
  Point(u"5", 100, 200);
  Point(u"5", 100.10, 200);
  Point(u"5", 100, 200);
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_TRUE(lines.starts_with("WARNING: The point \"5\" has several coordinates.")) << lines;
  EXPECT_EQ(Count(u"Point"), 2);
  EXPECT_NEAR(X(u"5"), 100.05, 1e-9);

  Begin();
  // 80 m and 60 m between them make 100 m, too far for one point. That gives S_FALSE, where the 10
  // cm above gave S_OK.
  Point(u"6", 100, 200);
  Point(u"6", 180, 260);
  EXPECT_EQ(Merge(), S_FALSE) << "two points with one number";
}

// A name of 33 characters and an empty one are left out together with their coordinates. The five
// short names behind them must still come.
TEST_F(Merging, RefusesWhatItCantStore) {
  Point(std::u16string(33, u'x'), 1, 1);
  Point(u"", 1, 1);
  for (int i = 0; i < 5; ++i) Point(std::u16string(1, static_cast<char16_t>(u'a' + i)), 1, 1);
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_EQ(Count(u"Point"), 5);
  EXPECT_EQ(Count(u"Coordinate"), 5);
  EXPECT_NE(lines.find("ERROR: The point name \"xxx"), std::string::npos) << lines;
}

// Goes on so many times.
struct Countdown final : com::Object<Countdown, IHostCancelTracker> {
  // Answers true `left` times and false from then on, however often the merge goes on asking.
  HRESULT Continue(VARIANT_BOOL* out) override { return com::Answer(left-- > 0, out); }
  HRESULT Cancel() override { return E_NOTIMPL; }
  HRESULT get_Progressor(IUnknown** out) override { return com::Answer(nullptr, out); }
  HRESULT putref_Progressor(IUnknown*) override { return E_NOTIMPL; }
  int left = 0;
};

// Lets the merge ask 0, 5, 10 and more times until it gets through. Whenever it is cut short, no
// point and no coordinate may be left; in the end there are ten of each. The loop adds 5 once more
// after the last merge, so more than 40 means that the one with 35 was still stopped: the merge
// asks often and is cut off in many places.
TEST_F(Merging, NothingStaysOfACancelledMerge) {
  const auto countdown = com::Make<Countdown>();
  tracker = countdown;
  for (int i = 0; i < 10; ++i) Point(std::u16string(1, static_cast<char16_t>(u'a' + i)), i, i);
  HRESULT result = E_ABORT;
  int steps = 0;
  for (; result == E_ABORT; steps += 5) {
    countdown->left = steps;
    result = Merge();
    EXPECT_EQ(Count(u"Point"), result == S_OK ? 10 : 0);
    EXPECT_EQ(Count(u"Coordinate"), result == S_OK ? 10 : 0);
  }
  EXPECT_EQ(result, S_OK);
  EXPECT_GT(steps, 40);
}

// "400000, 5500000, 1001" is cut at its commas. Imports of before have stored such names.
TEST_F(Merging, BlanksAroundANameMakeNoOtherPoint) {
  // The survey has 1001 without a blank and 1002 with one. Both are found under the names of the
  // file, and 1003 is stored without its blank. So only one point is new, and there are 3.
  for (const char16_t* name : {u"1001", u" 1002"}) NewPoint(name);
  for (const char16_t* name : {u" 1001", u" 1002", u" 1003"}) Point(name, 1, 2);
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_EQ(Count(u"Point"), 3);
  EXPECT_EQ(X(u"1003"), 1);
}

TEST_F(Merging, PrefixesNameTheSurveyOfAPoint) {
  const auto other = NewSurvey(u"Bridges");
  int32_t id = 0;
  other->get_ID(&id);
  // Bridges was given no prefix, so the file uses P and the ID of the survey. The ID is made into
  // a single character here, which works up to 9.
  const std::u16string prefix = u"P" + std::u16string(1, static_cast<char16_t>(u'0' + id)) + u".";
  const auto there = NewPoint(u"55", other);
  settings->separator = u".";
  Point(prefix + u"55", 7, 8);
  // There is no survey with the prefix X, so the whole text becomes the name of a new point.
  Point(u"X.55", 1, 2);
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_EQ(Count(u"Point"), 2);
  EXPECT_EQ(X(u"X.55"), 1);
  EXPECT_EQ(Number(CurrentOf(Find(u"55")), &IKVCoordinate::get_Easting), 7);

  Begin();
  // 55 is known with just these coordinates. Bridges has no 56, so a point is made that keeps the
  // prefix in its name. The third name is too long and is refused, which leaves 3 points with 3
  // coordinates.
  Point(prefix + u"55", 7, 8);
  Point(prefix + u"56", 7, 8);
  Point(prefix + std::u16string(32, u'9'), 7, 8);
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_EQ(X(prefix + u"56"), 7);
  EXPECT_EQ(Count(u"Point"), 3);
  EXPECT_EQ(Count(u"Coordinate"), 3);
}

// Else people compute with control points that lie nowhere.
TEST_F(Merging, TellsWhichNewPointsAnotherProjectMayMean) {
  const auto control = NewSurvey(u"Control");
  ASSERT_EQ(common::PutPointPrefix(control, u"K"), S_OK);
  // Only CP1 and CP3 are to be told. cp2 is written in another case, Control has no 102, and 101
  // has a position in the file, so that it doesn't lie nowhere.
  for (const char16_t* name : {u"CP1", u"CP2", u"CP3", u"101"}) NewPoint(name, control);
  for (const char16_t* name : {u"CP1", u"cp2", u"CP3", u"102"}) Point(name);
  Point(u"101", 1, 2);
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_NE(lines.find("other projects' points: \"K.CP1\", \"K.CP3\". If"), lines.npos) << lines;
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_EQ(lines.find("other projects"), lines.npos) << "they are known by then: " << lines;
}

// A colleague's point isn't moved by what another project imports.
TEST_F(Merging, PointsOfOtherSurveysStayWhereTheyAre) {
  const auto other = NewSurvey(u"Bridges");
  int32_t id = 0;
  other->get_ID(&id);
  const std::u16string name = u"P" + std::u16string(1, static_cast<char16_t>(u'0' + id)) + u".55";
  const auto there = NewPoint(u"55", other);
  // The point has a coordinate of its own survey, so the file can't move it. The first import
  // brings three more coordinates, 1 + 3 = 4, the same file none, and another easting one more.
  there->AddCoordinate(NewCoordinate(100, 200, {}, other));
  Store(there);
  settings->separator = u".";
  for (const auto& [x, count] : {std::pair(7.0, 4), {7.0, 4}, {9.0, 5}}) {
    Begin();
    Point(name, x, 200);
    EXPECT_EQ(Merge(), S_FALSE) << lines;
    EXPECT_EQ(X(u"55"), 100);
    EXPECT_EQ(Count(u"Coordinate"), count);
  }
  Begin();
  Point(name, 11, 200);
  EXPECT_EQ(Merge(true), S_FALSE) << lines;
  EXPECT_EQ(X(u"55"), 100) << "only the survey's own points are updated";
}

// A colleague's project had placed it before.
TEST_F(Merging, TheFirstCoordinateOfThePointsOwnSurveyCounts) {
  const auto other = NewSurvey(u"Bridges");
  const auto point = NewPoint(u"55");
  // The point is the survey's own, but its only coordinate so far belongs to Bridges. The file's
  // 100 is the first of its own survey. It counts and is included in the mean, although it is 7 m
  // from the other.
  point->AddCoordinate(NewCoordinate(107, 200, {}, other));
  Store(point);
  Point(u"55", 100, 200);
  EXPECT_EQ(Merge(), S_OK) << lines;
  Variant included;
  CurrentOf(Find(u"55")).As<ISurveyObject>()->get_Value(voskSurveyKVCoordinateIncludeInMean, included.Out());
  EXPECT_EQ(included.iVal, VARIANT_TRUE);
}

// Others have copies of control points. The map shows the first point between both, the second at the copy.
TEST_F(Merging, APointLiesWhereItsOwnSurveyHasIt) {
  const auto field = NewSurvey(u"Field");
  ASSERT_EQ(common::PutPointPrefix(survey, u"K"), S_OK);
  // Both points have 100 from their own survey and 100.08 from Field. UseForGIS decides what is
  // shown: the first point lies in the mean, at 100.04, and the second, for which the own survey
  // is switched off, at 100.08.
  for (const auto& [name, isShown] : {std::pair(u"1", VARIANT_TRUE), {u"2", VARIANT_FALSE}}) {
    const auto point = NewPoint(name, 100, 200);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(100.08, 200, {}, field)), S_OK);
    EXPECT_EQ(point->put_UseForGIS(survey, isShown), S_OK);
    EXPECT_EQ(point.As<ISurveyPoint>()->ManageCoordinates(nullptr), S_OK);
    Store(point);
  }
  EXPECT_NEAR(X(u"1"), 100.04, 1e-9);
  EXPECT_NEAR(X(u"2"), 100.08, 1e-9);
  const auto file = [&](double x) {
    Begin();
    for (const char16_t* name : {u"K.1", u"K.2"}) Point(name, x, 200);
  };
  settings->separator = u".";
  // This is what the own survey has. Nothing may be told or added, although the points are shown
  // at 100.04 and 100.08.
  file(100);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Count(u"Coordinate"), 4);
  // Now both are 0.08 off, also the second, which is shown at just this place. Each gets the
  // file's coordinate and a mean, 4 + 4 = 8, and the second round adds no more.
  file(100.08);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Merge(), S_FALSE);
    EXPECT_NE(lines.find(": \"1 (0.080 m)\", \"2 (0.080 m)\"."), lines.npos) << lines;
    EXPECT_EQ(Count(u"Coordinate"), 8) << "with the means";
  }
  EXPECT_EQ(Number(CurrentOf(Find(u"1")), &IKVCoordinate::get_Easting), 100);

  survey = field;
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_NE(lines.find(": \"1 (0.080 m)\"."), lines.npos) << lines;
  EXPECT_EQ(Count(u"Coordinate"), 8);
}

// Computations take what their own survey has of a point. Of control points, some have no height, benchmarks
// nothing else.
TEST_F(Merging, SurveysComputeWithControlPointsWhereTheseLie) {
  const auto control = survey, field = NewSurvey(u"Field");
  ASSERT_EQ(common::PutPointPrefix(control, u"K"), S_OK);
  settings->separator = u".";
  Point(u"1", 100, 200, 10);
  Point(u"2", 100, 200);
  // The benchmark has a height and no position.
  const auto benchmark = Make(coordinates);
  benchmark->AddParentObject(Point(u"3"), -1);
  benchmark.As<ISurveyCoordinate>()->put_Height(Variant(10.0));
  ASSERT_EQ(Merge(), S_OK) << lines;

  survey = field;
  Begin();
  // No value differs, yet Field must have a current coordinate of the point afterwards, to compute
  // with.
  Point(u"K.1", 100, 200, 10);  // as it is
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_TRUE(CurrentOf(Find(u"1")));
  Begin();
  // Each is compared in what Control has of it: 1 in both, sqrt(0.3 * 0.3 + 0.4 * 0.4) = 0.5, 3 in
  // its height, 0.4, and 2 in its position, 0.3. The largest comes first. Beside the 3 coordinates
  // of Control there are 3 for each point then, 12 in all.
  for (const char16_t* name : {u"K.1", u"K.2", u"K.3"}) Point(name, 100.3, 200, 10.4);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Merge(), S_FALSE);
    EXPECT_NE(lines.find("\"1 (0.500 m)\", \"3 (0.400 m)\", \"2 (0.300 m)\". They stay"), lines.npos)
        << lines;
    EXPECT_EQ(Count(u"Coordinate"), 12) << "each has a copy, the file's and the mean, too";
    EXPECT_EQ(Count(u"Coordinate", u"Provider IS NOT NULL"), 3) << "the copies, which are no measurements";
  }
  // What Control has goes first, and the file fills the gaps. 1 keeps both values, 2 keeps its
  // position and takes the height of 10.4, 3 keeps its height and takes the easting of 100.3.
  for (const auto& [name, x, height] :
       {std::tuple(u"1", 100.0, 10.0), {u"2", 100.0, 10.4}, {u"3", 100.3, 10.0}}) {
    const auto point = Find(name);
    EXPECT_EQ(Number(CurrentOf(point), &IKVCoordinate::get_Easting), x);
    EXPECT_EQ(Number(CurrentOf(point), &IKVCoordinate::get_Height), height);
    // After the coordinates are worked through again, the points themselves must still have only
    // what Control knows: no height for 2 and no position for 3. The completed coordinates are for
    // Field alone.
    EXPECT_EQ(point.As<ISurveyPoint>()->ManageCoordinates(nullptr), S_OK);
    Store(point);
  }
  EXPECT_EQ(X(u"1"), 100);
  EXPECT_TRUE(std::isnan(Z(u"2"))) << "only its own survey completes it";
  EXPECT_TRUE(std::isnan(X(u"3")));

  survey = NewSurvey(u"Next");  // for which the file has nothing new
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_EQ(Number(CurrentOf(Find(u"2")), &IKVCoordinate::get_Height), 10.4);
  EXPECT_EQ(Number(CurrentOf(Find(u"3")), &IKVCoordinate::get_Easting), 100.3);
}

TEST_F(Merging, HalfAPositionIsTold) {
  const auto point = Point(u"1"), coordinate = Make(coordinates);
  coordinate->AddParentObject(point, -1);
  // An easting alone can't place the point and is told, but the height beside it is still taken.
  coordinate.As<ISurveyCoordinate>()->put_Easting(Variant(100.0));
  coordinate.As<ISurveyCoordinate>()->put_Height(Variant(10.0));
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_TRUE(lines.starts_with("WARNING: The point \"1\" has an easting without a northing.")) << lines;
  EXPECT_EQ(Z(u"1"), 10);
}

struct MergingFeet : Merging {
  MergingFeet() : Merging({CLSID_PointModel}, 32118) {}
};

TEST_F(MergingFeet, FilesHaveUnitsOfTheirOwn) {
  settings->reference = ProjectedReference(2263);  // the same projection in US survey feet
  // A US survey foot is 1200 / 3937 m, so the easting is 984250 * 1200 / 3937 = 300000 m. The
  // height has to be converted, too: 32.808333 ft are 10 m.
  Point(u"1", 984250, 196850, 32.808333);
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_NEAR(X(u"1"), 300000, 1e-3);
  EXPECT_NEAR(Z(u"1"), 10, 1e-5);
}

// Adds the setups as set 2 and the measurements as set 3 behind the two sets of Merging, so that
// features of codes come as set 4. Lose and Lead change what is stored, as people do between two
// imports, and Ends reads it; none of them touches the file.
struct MergingMeasurements : Merging {
  MergingMeasurements() : Merging({CLSID_PointModel, CLSID_TacmoModel}) {}
  // The setups have the same height and date, so only their stations and sights tell them apart.
  // The station is the parent with role 1.
  Ref<IDXDataObject> Setup(const Ref<IDXDataObject>& station) {
    const auto setup = Make(setups);
    setup->AddParentObject(station, 1);
    setup.As<IInstrumentSetup>()->put_InstrumentHeight(Variant(1.55));
    setup.As<ITacmoObjectInfo>()->put_Date(Variant::Date(36526));
    return setup;
  }
  // The station is handed in beside the setup, since a sight has its origin as a parent of its
  // own: role 1 for that, role 2 for the target and for the setup. The direction is 50 each time,
  // so sights differ in their distance or only in their target.
  void Sight(const Ref<IDXDataObject>& setup, const Ref<IDXDataObject>& station,
             const Ref<IDXDataObject>& target, std::optional<double> distance = {}) {
    const auto sight = Make(measurements);
    sight->AddParentObject(target, 2);
    sight->AddParentObject(setup, 2);
    sight->AddParentObject(station, 1);
    sight.As<IPolarMeasurement>()->put_HzAngle(Variant(50.0));
    if (distance) sight.As<IPolarMeasurement>()->put_SlopeDistance(Variant(*distance));
  }
  // As when a colleague deletes it, or somebody merges it into another one.
  void Lose(std::u16string_view name) { Lose(Find(name), nullptr); }
  void Lose(const Ref<IKVPoint>& lost, const Ref<IKVPoint>& to) {
    const auto point = lost.As<ISurveyObject>();
    // A point is used as a station, as the origin of a sight and as its target. These users are
    // led to `to`, or to nothing when that is null, and stored before the point is deleted.
    for (const auto& [type, role] :
         {std::pair<voskSurveyObjectType, int32_t>(voskSurveySOCompositeMeasurement,
                                                   voskSurveyTacmoSetupRoleSetupPoint),
          {voskSurveySOSimpleMeasurement, voskSurveyTacmoMeasurementRoleOriginPoint},
          {voskSurveySOSimpleMeasurement, voskSurveyTacmoMeasurementRoleDestinationPoint}}) {
      Ref<IEnumSurveyObject> users;
      point->get_RelObjects(type, role, users.Out());
      for (Ref<ISurveyObject> user; users && users->Next(user.Out()) == S_OK && user;) {
        EXPECT_EQ(common::SetRelatedObject(user, point, to.As<ISurveyObject>(), role), S_OK);
        EXPECT_EQ(user->Store(), S_OK);
      }
    }
    EXPECT_EQ(point->Delete(), S_OK);
  }
  // A stored sight to another target.
  void Lead(int index, const Ref<IKVPoint>& target) {
    Ref<IEnumSurveyObject> found;
    Ref<ISurveyObject> sight;
    EXPECT_EQ(Class<ISurveyClass>(u"TacmoMeasurement")->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
    // Reads index + 1 sights and keeps the last, so index 0 is the first one stored.
    for (int i = 0; i <= index; ++i) EXPECT_EQ(found->Next(sight.Out()), S_OK);
    EXPECT_EQ(sight.As<ITacmoMeasurement>()->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint,
                                                       target.As<ISurveyPoint>()),
              S_OK);
    EXPECT_EQ(sight->Store(), S_OK);
  }
  // The ends of all sights, in the order in which they were stored.
  std::string Ends() {
    // Each sight gives the names of its two ends and a blank: "AB A- " is one from A to B and one
    // from A to a point that is gone. The order is part of what the tests compare.
    std::string ends;
    Ref<IEnumSurveyObject> found;
    EXPECT_EQ(Class<ISurveyClass>(u"TacmoMeasurement")->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
    for (Ref<ISurveyObject> next; found->Next(next.Out()) == S_OK && next;) {
      for (const auto role :
           {voskSurveyTacmoMeasurementRoleOriginPoint, voskSurveyTacmoMeasurementRoleDestinationPoint}) {
        Ref<ISurveyPoint> end;
        String name = u"-";
        if (SUCCEEDED(next.As<ITacmoMeasurement>()->get_Point(role, end.Out())))
          end.As<IKVPoint>()->get_Name(name.Out());
        ends += os::ToUtf8(name.str());
      }
      ends += ' ';
    }
    return ends;
  }
  Ref<IDXDataObjectSet> setups = Add(CLSID_KVTacmoSetupDataSet),
                        measurements = Add(CLSID_KVTacmoMeasurementDataSet);
};

// The first setup gets the name of its station, the second on the same station has "-2" behind it.
// A measurement with a target but without a setup isn't stored, so of four there are three.
TEST_F(MergingMeasurements, SetupsAreNamedAfterTheirStation) {
  const auto station = Point(u"ST1", 1000, 1000), a = Point(u"A"), b = Point(u"B");
  const auto first = Setup(station);
  Sight(first, station, a);
  Sight(first, station, b);
  Sight(Setup(station), station, a);
  Make(measurements)->AddParentObject(a, 2);  // a remark alone
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Count(u"Point"), 3);
  EXPECT_EQ(Count(u"TacmoMeasurement"), 3);

  Ref<IEnumSurveyObject> found;
  EXPECT_EQ(Class<ISurveyClass>(u"TacmoSetup")->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
  // Expects the setups in the order in which the file has them: the one with two sights first.
  for (const auto& [wanted, sights] : {std::pair(u"ST1", 2), std::pair(u"ST1-2", 1)}) {
    Ref<ISurveyObject> setup, sight;
    Ref<IEnumSurveyObject> all;
    Ref<ISurveyPoint> origin;
    String name, originName;
    Variant date;
    int count = 0;
    ASSERT_EQ(found->Next(setup.Out()), S_OK);
    setup.As<ITacmoSetup>()->get_Name(name.Out());
    setup.As<ITacmoObjectInfo>()->get_Date(date.Out());
    EXPECT_EQ(name, wanted);
    EXPECT_EQ(date.date, 36526);
    EXPECT_EQ(setup.As<ITacmoSetup>()->GetAllMeasurements(all.Out()), S_OK);
    for (; all->Next(sight.Out()) == S_OK && sight; ++count) {
      sight.As<ITacmoMeasurement>()->get_Point(voskSurveyTacmoMeasurementRoleOriginPoint, origin.Out());
      origin.As<IKVPoint>()->get_Name(originName.Out());
      EXPECT_EQ(originName, u"ST1");
      EXPECT_EQ(Number(sight.As<IPolarMeasurement>(), &IPolarMeasurement::get_HzAngle), 50);
    }
    EXPECT_EQ(count, sights);
  }
}

// It came as a second setup, beside the one that had lost its station, and what had led there led nowhere.
TEST_F(MergingMeasurements, BringBackThePointsThatSomebodyHasDeleted) {
  const auto a = Point(u"A", 100, 100), b = Point(u"B", 110, 100), c = Point(u"C", 100, 120);
  const auto first = Setup(a), second = Setup(b);
  // Since the directions are equal, the distances tell the sights apart. Between A and B it is 10
  // there and 10.001 back.
  Sight(first, a, b, 10);
  Sight(first, a, c, 20);
  Sight(second, b, a, 10.001);
  Sight(second, b, c, 30);
  ASSERT_EQ(Merge(), S_OK) << lines;
  for (const char16_t* name : {u"B", u"C"}) Lose(name);
  // The first setup has lost both targets, the second its station and one target. So the second
  // can't be found by its station, only by its sights.
  ASSERT_EQ(Ends(), "A- A- -A -- ");
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Ends(), "AB AC BA BC ") << lines;
  // Not three: the setup that stood on B was found and has its station again.
  EXPECT_EQ(Count(u"TacmoSetup"), 2);
  Ref<IEnumSurveyObject> sights;
  EXPECT_EQ(Class<ISurveyClass>(u"TacmoMeasurement")->Search(nullptr, VARIANT_FALSE, sights.Out()), S_OK);
  for (Ref<ISurveyObject> next; sights->Next(next.Out()) == S_OK && next;) {
    Ref<IHostGeometry> line;
    EXPECT_EQ(next.As<IGraphicsObject>()->get_GeometryCopy(line.Out()), S_OK);
    EXPECT_TRUE(line) << "on the map";
  }
}

// A name of the file is one point, also in new measurements, unless the earlier ones lead to several.
TEST_F(MergingMeasurements, ANameLeadsWhereItsMeasurementsDo) {
  const auto a = Point(u"A", 100, 100), b = Point(u"B", 110, 100), p = Point(u"P"), q = Point(u"Q");
  const auto first = Setup(a), second = Setup(b);
  Sight(first, a, p, 10);
  Sight(first, a, q, 20);
  Sight(second, b, p, 30);
  Sight(second, b, q, 40);
  ASSERT_EQ(Merge(), S_OK) << lines;
  const auto merge = [&](HRESULT result, std::string_view ends, int count) {
    EXPECT_EQ(Merge(), result) << lines;
    EXPECT_EQ(Ends(), ends) << lines;
    EXPECT_EQ(Count(u"Point"), count) << lines;
  };
  // The other sight was to a point that somebody has deleted.
  Lead(0, NewPoint(u"X", 1, 1));
  Lose(u"P");
  // The first sight now leads to X, the third to nothing. X alone doesn't settle what P is, so a
  // new P is made for the third sight. With A, B, Q and X there are 5 points.
  ASSERT_EQ(Ends(), "AX AQ B- BQ ");
  merge(S_FALSE, "AX AQ BP BQ ", 5);

  // The file had one name for two.
  Lead(2, NewPoint(u"Y", 2, 2));
  // The two sights of the name P lead to X and to Y by now. Neither can stand for P, so it comes
  // once more as a point of its own, the sixth.
  Lose(u"P");
  merge(S_FALSE, "AX AQ BY BQ ", 6);

  // It goes on with the old name, which another record has.
  Lead(2, Find(u"X"));
  // This time both lead to X. So P means X, no point is added, and there are 5 without a P.
  Lose(u"P");
  merge(S_OK, "AX AQ BX BQ ", 5);
  const auto third = Setup(q);
  // A new sight to P goes to X as well, where the earlier ones lead. The other name is told while
  // the file brings something new, and no more once all of it is known.
  Sight(third, q, Point(u"P"), 50);
  merge(S_FALSE, "AX AQ BX BQ QX ", 5);
  EXPECT_NE(lines.find("other names in the survey by now: \"P (X)\"."), lines.npos) << lines;
  merge(S_OK, "AX AQ BX BQ QX ", 5);
  EXPECT_EQ(lines.find("by now"), lines.npos) << lines;
}

// Files are in gon and metres.
TEST_F(MergingMeasurements, ReadingsAreComparedInTheUnitsOfTheSurvey) {
  const auto schema = Class<ISchema>(u"TacmoMeasurement");
  // From here on the survey keeps directions in degrees and distances in feet. Compared as bare
  // numbers with those of the file, they would all differ, and the second import would bring the
  // setup again.
  for (const auto& [field, code] :
       {std::pair<int32_t, int32_t>(voskSurveyTacmoMeasurementHzAngle, voskSurveySRSurveyAngleDegree),
        {voskSurveyTacmoMeasurementSlopeDistance, voskSurveySRLengthFoot}}) {
    Ref<IUnitbase> unit;
    Ref<IHostIdentifier> category;
    EXPECT_EQ(schema->GetUnitbase(field, unit.Out(), category.Out()), S_OK);
    // The first call was for the category, which is kept; the unit gives way to the one made here.
    unit.Reset();
    EXPECT_EQ(
        New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment)->CreatePredefinedUnitbase(code, unit.Out()),
        S_OK);
    EXPECT_EQ(schema->SetUnitbase(field, unit, category), S_OK);
  }
  const auto a = Point(u"A"), setup = Setup(a);
  Sight(setup, a, Point(u"P"), 10);
  Sight(setup, a, Point(u"Q"), 20);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Merge(), S_OK) << lines;
    EXPECT_EQ(Ends(), "AP AQ ") << lines;
  }
}

// The station was renamed, and the instrument goes on with the same file.
TEST_F(MergingMeasurements, RenamedStationsGoOn) {
  const auto s = Point(u"S"), setup = Setup(s);
  Sight(setup, s, Point(u"P"), 10);
  Sight(setup, s, Point(u"Q"), 20);
  ASSERT_EQ(Merge(), S_OK) << lines;
  // The point gets another name but stays the same point. Its setup is known by P and Q, so R
  // joins it. There are four points, N, P, Q and R, and no new S.
  const auto renamed = Find(u"S");
  EXPECT_EQ(renamed->put_Name(String(u"N").get()), S_OK);
  Store(renamed);
  Sight(setup, s, Point(u"R"), 30);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Ends(), "NP NQ NR ") << lines;
  EXPECT_EQ(Count(u"Point"), 4);
}

// As when two files were put together.
TEST_F(MergingMeasurements, ASetupMayStandInAFileTwice) {
  const auto a = Point(u"A"), p = Point(u"P"), q = Point(u"Q");
  const auto sight = [&](const Ref<IDXDataObject>& setup) {
    Sight(setup, a, p, 10);
    Sight(setup, a, q, 20);
  };
  const auto first = Setup(a);
  sight(first);
  ASSERT_EQ(Merge(), S_OK) << lines;
  Lose(u"Q");
  // The file now has two setups with equal sights, and both go on with R at 30 m. Both are the one
  // of the survey, so R comes once, and the sight that had lost Q leads there again.
  const auto again = Setup(a);
  sight(again);
  for (const auto& setup : {first, again}) Sight(setup, a, Point(u"R"), 30);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Ends(), "AP AQ AR ") << lines;
  EXPECT_EQ(Count(u"TacmoSetup"), 1);
}

// Each point has the name that another one has in the file.
TEST_F(MergingMeasurements, ARenamedTraverseComesOnce) {
  const Ref<IDXDataObject> stations[] = {Point(u"A", 100, 100), Point(u"B"), Point(u"C"), Point(u"D")};
  for (std::size_t i = 0; i < 4; ++i) {
    const auto setup = Setup(stations[i]);
    // Back sights are a little longer than those ahead: from B it is 10.001 to A and 20 to C, from
    // C 20.002 to B and 30 to D. So no two distances are equal.
    if (i > 0) Sight(setup, stations[i], stations[i - 1], 10.001 * i);
    if (i < 3) Sight(setup, stations[i], stations[i + 1], 10 * (i + 1));
  }
  ASSERT_EQ(Merge(), S_OK) << lines;
  // From the last to the first, since a name is free only after its point has got the next one.
  // The file's A, B, C and D are then B, C, D and E in the survey.
  for (const auto& [name, next] : {std::pair(u"D", u"E"), {u"C", u"D"}, {u"B", u"C"}, {u"A", u"B"}}) {
    const auto point = Find(name);
    EXPECT_EQ(point->put_Name(String(next).get()), S_OK);
    Store(point);
  }
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Ends(), "BC CB CD DC DE ED ") << lines;
  EXPECT_EQ(Count(u"TacmoSetup"), 4);
  EXPECT_EQ(Count(u"Point"), 4);

  // The instrument goes on counting, and the survey has an E by now.
  Sight(Setup(stations[0]), stations[0], Point(u"E"), 50);
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_NE(lines.find("changed: \"E\"."), lines.npos) << lines;
}

// A reference and one detail are enough.
TEST_F(MergingMeasurements, ASmallSetupIsKnownWithoutItsNames) {
  const auto a = Point(u"A"), setup = Setup(a);
  // R has a direction only, 1 a distance as well. After all three names were changed, these two
  // sights are what the setup is known by.
  Sight(setup, a, Point(u"R"));
  Sight(setup, a, Point(u"1"), 20);
  ASSERT_EQ(Merge(), S_OK) << lines;
  for (const auto& [name, next] : {std::pair(u"A", u"Church"), {u"R", u"Tower"}, {u"1", u"Oak"}}) {
    const auto point = Find(name);
    EXPECT_EQ(point->put_Name(String(next).get()), S_OK);
    Store(point);
  }
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Ends(), "ChurchTower ChurchOak ") << lines;
}

// The first direction is often the same, and nobody knows any more where it led.
TEST_F(MergingMeasurements, ALostDirectionAloneTellsNoSetup) {
  const auto a = Point(u"A");
  Sight(Setup(a), a, Point(u"R"));
  ASSERT_EQ(Merge(), S_OK) << lines;
  Lose(u"R");
  Begin();
  setups = Add(CLSID_KVTacmoSetupDataSet);
  measurements = Add(CLSID_KVTacmoMeasurementDataSet);
  const auto again = Point(u"A"), setup = Setup(again);
  // This direction equals that of the stored sight whose target is gone. That isn't enough to take
  // the two setups for one, so a second one comes with both its sights, and the old one stays as
  // it is.
  Sight(setup, again, Point(u"Q"));
  Sight(setup, again, Point(u"P"), 20);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Ends(), "A- AQ AP ") << lines;
  EXPECT_EQ(Count(u"TacmoSetup"), 2);
}

// "Roads" stays hidden after its end, since "Rails" uses its point. A new "Roads" may have its prefix.
TEST_F(MergingMeasurements, DeletedSurveysHaveNoPoints) {
  const auto rails = NewSurvey(u"Rails");
  const auto point = NewPoint(u"1", 5, 5);
  Ref<ISimpleMeasurement> sight;
  // A sight of Rails to this point keeps it in use, so that it outlasts the survey that it belongs
  // to.
  CHECK_OK(Class<ISimpleMeasurementClass>(u"TacmoMeasurement")->NewSimpleMeasurement(rails, sight.Out()));
  CHECK_OK(sight.As<ITacmoMeasurement>()->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint,
                                                    point.As<ISurveyPoint>()));
  CHECK_OK(sight->Store());
  CHECK_OK(common::PutPointPrefix(survey, u"R"));
  // Any success will do here, S_FALSE as well, so only failures are ruled out.
  ASSERT_GE(survey->Delete(), 0);
  survey = NewSurvey(u"Roads");
  CHECK_OK(common::PutPointPrefix(survey, u"R"));

  settings->separator = u".";
  Point(u"R.1", 1, 2);
  Point(u"R.2", 3, 4);
  EXPECT_EQ(Merge(), S_OK) << lines;
  const auto own = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  Ref<IEnumSurveyObject> found;
  std::set<std::u16string> names;
  // Limits the search to the new Roads. Without this the old point 1 would be found as well, which
  // only the count of 3 below includes.
  own->AddSurvey(survey);
  EXPECT_EQ(Class<ISurveyClass>(u"Point")->Search(own, VARIANT_FALSE, found.Out()), S_OK);
  for (Ref<ISurveyObject> next; found->Next(next.Out()) == S_OK && next;) {
    String name;
    next.As<IKVPoint>()->get_Name(name.Out());
    names.insert(name.str());
  }
  EXPECT_EQ(names, (std::set<std::u16string>{u"1", u"2"}));
  EXPECT_EQ(Count(u"Point"), 3) << "the old one stays";
}

// Also beside a station whose own name looks like that of a second setup.
TEST_F(MergingMeasurements, SetupsHaveNamesOfTheirOwn) {
  const auto station = Point(u"A", 1000, 1000), other = Point(u"A-2", 1100, 1000);
  // The first import gives A, A-2 and A-3: the second setup on A can't be A-2, since that is the
  // name of the setup on the other station. With a height of 1.6 the three are no longer the
  // stored ones and come anew, as A-4 and A-5 on A and as A-2-2 on A-2.
  const Ref<IDXDataObject> all[] = {Setup(station), Setup(other), Setup(station)};
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Count(u"TacmoSetup"), 3) << "the file once more";
  for (const auto& setup : all) setup.As<IInstrumentSetup>()->put_InstrumentHeight(Variant(1.6));
  EXPECT_EQ(Merge(), S_OK) << lines;
  Ref<IEnumSurveyObject> found;
  Ref<ISurveyObject> setup;
  std::set<std::u16string> names;
  EXPECT_EQ(Class<ISurveyClass>(u"TacmoSetup")->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
  while (found->Next(setup.Out()) == S_OK && setup) {
    String name;
    setup.As<ITacmoSetup>()->get_Name(name.Out());
    names.insert(name.str());
  }
  EXPECT_EQ(names, (std::set<std::u16string>{u"A", u"A-2", u"A-2-2", u"A-3", u"A-4", u"A-5"}));
}

// Makes a feature of each point, or the sides of a crescent and of a lens from each to the next, in the way
// that codes do.
struct Trees final : com::Object<Trees, IOperationCodeHandler> {
  HRESULT get_Name(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Description(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_LogFile(ILogFile**) override { return E_NOTIMPL; }
  HRESULT putref_LogFile(ILogFile*) override { return S_OK; }
  HRESULT get_CanEdit(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT EditSettings(int32_t, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT GenerateOperationCodes(IDataObjectContainer*, IHostCancelTracker*) override { return E_NOTIMPL; }
  HRESULT InterpretOperationCodes(IDataObjectContainer* container, voskSurveyObjectBuildPhase phase,
                                  IHostCancelTracker*) override {
    // Features are made in this one phase, else each of them would come several times. The set
    // stays in the container after the merge, so a test has to remove it before it merges the same
    // container again.
    if (phase != voskSurveyBPSurveyFeatures) return S_OK;
    const auto set = New<IDXDataObjectSet>(CLSID_SurveyFeatureDataSet);
    set->put_Name(String(code).get());
    set->AddField(NewField(u"Info 1", hostFieldString), nullptr);
    set->AddField(NewField(u"Info 2", hostFieldDouble), nullptr);
    set->AddField(NewField(u"Date", hostFieldDate), nullptr);  // of the file
    set.As<ISurveyFeatureDataSet>()->put_ShapeType(curved ? hostGeometryPolyline : hostGeometryPoint);
    container->AddObjectSet(set);
    Ref<IHostPoint> last;
    std::vector<Ref<IHostPoint>> corners;
    int32_t count = 0;
    points->get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IDXDataObject> point, feature;
      Ref<IHostGeometry> place;
      int32_t id = 0;
      points->get_Object(i, point.Out());
      if (only && !com::SameObject(only, point)) continue;
      point->get_ID(&id);
      EXPECT_EQ(point.As<IPointData>()->get_Geometry(place.Out()), S_OK);
      // The shape gets the ID of the file's object. By this the merger finds the point to which
      // the feature belongs and puts in the ID that the point has in the survey.
      place.As<IHostPoint>()->put_ID(id);
      std::vector<Ref<IHostGeometry>> shapes = {place};
      corners.push_back(place.As<IHostPoint>());
      // `last` becomes this point and `from` the one before it, which is null in the first round.
      // A curve needs both.
      if (const auto from = std::exchange(last, place.As<IHostPoint>()); curved) {
        shapes.clear();
        // The arcs lie 0.5, 0.34, 0.006 and 0.006 lengths of the chord off it. The first two are
        // the sides of the crescent, the last two, one to either side, those of the lens. With
        // their signs these are only 0.0125 apart, so whoever compares sizes has to compare the
        // side as well.
        for (const double aside : {0., 0.2, 20., -20.}) {
          if (from && !kerb) shapes.push_back(Curve(from, last, aside));
        }
        if (kerb && corners.size() == 3) shapes.push_back(Kerb(corners));
      }
      for (const auto& shape : shapes) {
        set->CreateObject(feature.Out());
        // With `second` set, the points at odd places get it: of three, only the middle one.
        feature->put_Value(0, Variant(i % 2 == 1 && second ? second : kind));
        feature->put_Value(1, Variant(height));
        // Each feature is dated a day after the one before, and this goes on from one import to
        // the next. A test that needs the same dates again has to set `date` back.
        feature->put_Value(2, Variant(date++));
        feature.As<ISurveyFeatureData>()->put_Geometry(shape);
      }
    }
    // Handed back only now, when the features are in the container, so that a failure leaves the
    // merge something to undo.
    return result;
  }
  // `aside`: how far left of the line between the ends the centre lies, in lengths of that line.
  static Ref<IHostGeometry> Curve(const Ref<IHostPoint>& from, const Ref<IHostPoint>& to, double aside) {
    const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
    double x[2] = {}, y[2] = {};
    from->QueryCoords(&x[0], &y[0]);
    to->QueryCoords(&x[1], &y[1]);
    arc.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    // (-dy, dx) points to the left of the line: from (0, 0) to (10, 0) with 0.2 the centre is (5,
    // 2). A centre on the left goes with a counterclockwise arc and one on the right with a
    // clockwise arc, so no arc is longer than half a circle.
    const auto centre = geodb::testing::NewPoint((x[0] + x[1]) / 2 - aside * (y[1] - y[0]),
                                                 (y[0] + y[1]) / 2 + aside * (x[1] - x[0]));
    EXPECT_EQ(arc->PutCoords(centre, from, to, aside < 0 ? VARIANT_FALSE : VARIANT_TRUE), S_OK);
    return LineOf(arc, from);
  }
  static Ref<IHostGeometry> Kerb(const std::vector<Ref<IHostPoint>>& corners) {
    const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
    arc.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    // The arc ends at the first and the third point. The second is no vertex of the line, only a
    // point on the way.
    EXPECT_EQ(
        arc.As<IHostCircularArcConstruction>()->ConstructThreePoints(corners[0], corners[1], corners[2]),
        S_OK);
    return LineOf(arc, corners[0]);
  }
  static Ref<IHostGeometry> LineOf(const Ref<IHostCircularArc>& arc, const Ref<IHostPoint>& from) {
    const auto line = New<IHostPolyline>(CLSID_HostPolyline);
    Ref<IHostSpatialReference> reference;
    from->get_SpatialReference(reference.Out());
    line.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    line->put_SpatialReference(reference);
    EXPECT_EQ(line.As<IHostCurve>()->AddSegment(arc), S_OK);
    return line.As<IHostGeometry>();
  }
  Ref<IDXDataObjectSet> points;
  Ref<IDXDataObject> only;            // if there is one
  bool curved = false, kerb = false;  // `kerb`: one arc through the second point
  const char16_t *code = u"TREE", *kind = u"Oak", *second = nullptr;  // the kind of each second one
  double height = 12, date = 46000;
  HRESULT result = S_OK;
};

TEST_F(Merging, FeaturesThatDontFitCostThemselves) {
  const auto trees = com::Make<Trees>();
  const auto reference = ProjectedReference(26943);
  const auto shape = NewField(u"Shape", hostFieldGeometry);
  const auto definition = New<IHostGeometryDefEdit>(CLSID_HostGeometryDef);
  Ref<IHostObjectClass> created;
  // Bounds for this class alone. P2, at 2000, still becomes a point of the survey, but its feature
  // doesn't fit here.
  reference->SetDomain(0, 1000, 0, 1000);
  definition->put_GeometryType(hostGeometryPoint);
  definition->putref_SpatialReference(reference);
  shape.As<IHostFieldEdit>()->putref_GeometryDef(definition.As<IHostGeometryDef>());
  // Has five characters for Info_1 and no field for Info_2. Neither may cost the whole feature:
  // that of P1 comes with what fits, and only that of P2 is lost.
  CHECK_OK(workspace.As<IHostFeatureWorkspace>()->CreateFeatureClass(
      String(u"TREE").get(),
      FieldsOf({NewField(u"ID", hostFieldOID), NewField(u"Info_1", hostFieldString, true, 5), shape}),
      nullptr, nullptr, 1, String(u"Shape").get(), nullptr, created.Out()));
  CHECK_OK(dataset.As<IFeatureClassConnectivity>()->Add(created.As<IHostFeatureClass>()));
  trees->points = points;
  trees->kind = u"Hornbeam";
  handler = trees;
  Point(u"P1", 100, 200);
  Point(u"P2", 100, 2000);
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_NE(
      lines.find("ERROR: The feature of \"TREE\" on point \"P2\" lies outside the bounds of its class."),
      lines.npos)
      << lines;
  EXPECT_NE(
      lines.find("WARNING: The feature class \"TREE\" has no fields for attributes of the file, which are "
                 "left out: \"Info_2\"."),
      lines.npos)
      << lines;
  EXPECT_NE(lines.find("WARNING: \"Hornbeam\" is cut to \"Hornb\""), lines.npos) << lines;
  EXPECT_EQ(Count(u"Point"), 2);
  EXPECT_EQ(Names(created.As<IHostTable>()), u"Hornb");
}

TEST_F(Merging, KnownPointsThatGetAPlaceOutsideCostThemselves) {
  const auto other = NewSurvey(u"Bridges");
  int32_t id = 0;
  other->get_ID(&id);
  const std::u16string prefix = u"P" + std::u16string(1, static_cast<char16_t>(u'0' + id)) + u".";
  settings->separator = u".";
  const auto isDrawn = [&](const char16_t* name) {
    Ref<IHostGeometry> shape;
    EXPECT_EQ(Find(name).As<IGraphicsObject>()->get_Geometry(shape.Out()), S_OK);
    return static_cast<bool>(shape);
  };
  // Once without and once with `update`, under other names, since the points of the first round
  // stay. A and B are the survey's own, C and D belong to Bridges; A and C lie at 2e7, beyond the
  // bounds of the dataset.
  for (const bool update : {false, true}) {
    const char16_t *outside = update ? u"A2" : u"A1", *inside = update ? u"B2" : u"B1",
                   *farOutside = update ? u"C2" : u"C1", *farInside = update ? u"D2" : u"D1";
    Begin();
    for (const char16_t* name : {outside, inside}) NewPoint(name);
    for (const char16_t* name : {farOutside, farInside}) NewPoint(name, other);
    Point(outside, 1000, 2e7);
    Point(inside, 1000, 2000);
    Point(prefix + farOutside, 1000, 2e7);
    Point(prefix + farInside, 1000, 2000);
    EXPECT_EQ(Merge(update), S_FALSE) << lines;
    const std::string number = update ? "2" : "1";
    EXPECT_NE(
        lines.find("outside the bounds of the survey dataset: \"A" + number + "\", \"C" + number + "\"."),
        lines.npos)
        << lines;
    // The points inside must not suffer from the others in the same file and are drawn. Those
    // outside have no shape, yet they keep the easting from the file.
    for (const char16_t* name : {inside, farInside}) EXPECT_TRUE(isDrawn(name));
    for (const char16_t* name : {outside, farOutside}) {
      EXPECT_FALSE(isDrawn(name));
      EXPECT_EQ(X(name), 1000) << "its coordinate must stay its own";
    }
  }
}

TEST_F(Merging, PointsOutsideLeaveNoCoordinateWithoutAPoint) {
  // The northing is beyond the bounds of the dataset. The point can't be drawn, but its coordinate
  // is kept and has to belong to it.
  Point(u"A", 1000, 2e7);
  EXPECT_EQ(Merge(), S_FALSE) << lines;
  Begin();
  for (const double x : {1100, 1200, 1300}) Point(u"A", x, 2e7);
  Point(u"B", 1000, 2e7);
  EXPECT_EQ(Merge(), S_FALSE) << lines;
  EXPECT_NE(lines.find("outside the bounds of the survey dataset: \"A\", \"B\"."), lines.npos) << lines;
  EXPECT_EQ(Count(u"Coordinate"), 6) << "four of A with their mean, and that of B";

  // Neither does one inside that stays where it is, beside them.
  Begin();
  NewPoint(u"D");
  Point(u"C", 1000, 2000);
  EXPECT_EQ(Merge(), S_OK) << lines;
  Begin();
  for (const double x : {1100, 1200}) Point(u"C", x, 2000);
  Point(u"D", 1000, 2e7);
  EXPECT_EQ(Merge(), S_FALSE) << lines;
  EXPECT_NE(lines.find("outside the bounds of the survey dataset: \"D\"."), lines.npos) << lines;
  // To the 6 from above come the first of C, then two more of C with a mean, and that of D: 6 + 1
  // + 3 + 1 = 11.
  EXPECT_EQ(Count(u"Coordinate"), 11);
}

TEST_F(Merging, APointOutsideLeavesTheOthersAsTheyAre) {
  NewPoint(u"A");
  NewPoint(u"B", 1000, 2000);
  // Stands before B in the file. B must get its second coordinate and the mean all the same.
  Point(u"A", 1000, 2e7);
  Point(u"B", 1000.5, 2000);
  EXPECT_EQ(Merge(), S_FALSE) << lines;
  EXPECT_EQ(Count(u"Coordinate"), 4) << "one of A, two of B with their mean";
}

TEST_F(Merging, HeightsAloneLieInsideTheBounds) {
  // Without a position the point lies neither inside nor outside. The list has to name A alone.
  const auto height = Make(coordinates);
  EXPECT_EQ(height.As<ISurveyCoordinate>()->put_Height(Variant(12.5)), S_OK);
  EXPECT_EQ(height->AddParentObject(Point(u"Gauge"), -1), S_OK);
  Point(u"A", 1000, 2e7);
  EXPECT_EQ(Merge(), S_FALSE) << lines;
  EXPECT_NE(lines.find("outside the bounds of the survey dataset: \"A\"."), lines.npos) << lines;
}

TEST_F(Merging, APointThatWouldMoveOutsideIsNamed) {
  NewPoint(u"A", 1000, 2000);
  NewPoint(u"B", 1100, 2000);
  NewPoint(u"C", 1200, 2000);
  // With `update` this would take A out of the bounds, so it is named. B in the same file is
  // updated as usual, to (1100 + 1100.5) / 2 = 1100.25.
  Point(u"A", 1000, 2e7);
  Point(u"B", 1100.5, 2000);
  EXPECT_EQ(Merge(true), S_FALSE) << lines;
  EXPECT_NE(lines.find("outside the bounds of the survey dataset: \"A\"."), lines.npos) << lines;
  EXPECT_EQ(X(u"B"), 1100.25);
  EXPECT_EQ(Count(u"Coordinate"), 7) << "two of A and of B with their mean, and that of C";
}

TEST_F(Merging, FeaturesAreLinkedToTheirPoints) {
  NewPoint(u"other", 5, 5);  // so that IDs differ
  const auto trees = com::Make<Trees>();
  trees->points = points;
  handler = trees;
  const auto classes = [&] {
    std::vector<Ref<IHostFeatureClass>> all;
    Ref<IHostEnumFeatureClass> related;
    EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->get_RelatedClasses(related.Out()), S_OK);
    for (Ref<IHostFeatureClass> next; related->Next(next.Out()) == S_OK && next;) all.push_back(next);
    return all;
  };
  Point(u"A", 100, 200);
  Point(u"B", 110, 200);
  Point(u"C");
  // The codes fail after their features were made. Nothing of that may stay, not even an empty
  // class.
  trees->result = E_FAIL;
  EXPECT_EQ(Merge(), E_FAIL);
  EXPECT_TRUE(classes().empty());

  // Built before the merge, so it can know the new links only if the merge tells it about them.
  const auto links = dataset.As<IFeatureSurveyLinkCache>();  // as drawn on a map that isn't edited
  EXPECT_EQ(links->UpdateCacheSpatialRef(ProjectedReference(26943)), S_OK);
  EXPECT_EQ(links->RebuildCache(nullptr), S_OK);
  trees->result = S_OK;
  // Set 2 is what Trees added in the merge that failed. Left there, its features would come beside
  // those of the next one.
  container->RemoveObjectSet(2);
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_NE(lines.find("their points have no position yet: 1 (\"C\")"), lines.npos) << lines;
  ASSERT_EQ(classes().size(), 1);
  String name;
  Ref<IHostFeatureCursor> features;
  Ref<IHostFeature> feature;
  classes()[0].As<IHostDataset>()->GetName(name.Out());
  EXPECT_EQ(name, u"SFPNT_TREE");
  EXPECT_EQ(classes()[0]->Search(nullptr, VARIANT_FALSE, features.Out()), S_OK);
  // The features are expected in the order of the points. Each must have the ID of the survey's
  // point instead of that from the file, its place and its attribute. C has no position and so no
  // feature, which the last call checks.
  for (const char16_t* point : {u"A", u"B"}) {
    Ref<IHostGeometry> shape;
    Ref<IEnumLinkInfo> known;
    Variant info;
    int32_t index = -1, linked = 0, id = 0;
    double x = 0;
    ASSERT_EQ(features->NextFeature(feature.Out()), S_OK);
    feature->get_ShapeCopy(shape.Out());
    shape.As<IHostPoint>()->get_ID(&linked);
    shape.As<IHostPoint>()->get_X(&x);
    Find(point).As<ISurveyPoint>()->get_UniqueID(&id);
    classes()[0]->FindField(String(u"Info_1").get(), &index);
    feature->get_Value(index, info.Out());
    EXPECT_EQ(linked, id);
    EXPECT_NEAR(x, X(point), 1e-3);
    EXPECT_EQ(info.Text(), u"Oak");
    EXPECT_EQ(links->GetLinksByFeature(feature, known.Out()), S_OK) << "the map shows the link";
  }
  EXPECT_NE(features->NextFeature(feature.Out()), S_OK);
}

// Merges of this fixture make a feature on each point of the file, A and B to begin with. `trees`
// holds the set of points itself, so a test that calls Begin must hand it the new one.
struct CodedMerging : Merging {
  CodedMerging() {
    trees->points = points;
    handler = trees;
    Point(u"A", 100, 200);
    Point(u"B", 110, 200);
  }
  // Classes of the dataset with their features, after the file was imported once more.
  std::string Import(const char16_t* code, HRESULT result = S_OK) {
    std::string text;
    Ref<IHostEnumFeatureClass> related;
    trees->code = code;
    // At the first import there is no such set yet, and the result isn't looked at.
    container->RemoveObjectSet(2);  // of the time before
    EXPECT_EQ(Merge(), result) << lines;
    EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->get_RelatedClasses(related.Out()), S_OK);
    // Gives a text like "SFPNT_TREE 2; ", with each related class and the number of its features.
    // One comparison then shows a superfluous class as well as a repeated feature.
    for (Ref<IHostFeatureClass> next; related->Next(next.Out()) == S_OK && next;) {
      String name;
      int32_t count = 0;
      next.As<IHostDataset>()->GetName(name.Out());
      next->FeatureCount(nullptr, &count);
      text += os::ToUtf8(name.view()) + " " + std::to_string(count) + "; ";
    }
    return text;
  }
  Ref<IHostFeatureClass> Features(const char16_t* name = u"SFPNT_TREE") {
    Ref<IHostTable> table;
    EXPECT_EQ(workspace.As<IHostFeatureWorkspace>()->OpenTable(String(name).get(), table.Out()), S_OK);
    return table.As<IHostFeatureClass>();
  }
  // The points of the trees.
  std::string Linked() {
    std::string names;
    Ref<IHostFeatureCursor> all;
    EXPECT_EQ(Features()->Search(nullptr, VARIANT_FALSE, all.Out()), S_OK);
    for (Ref<IHostFeature> next; all->NextFeature(next.Out()) == S_OK && next;) {
      Ref<IHostGeometry> shape;
      Ref<ISurveyPoint> point;
      int32_t id = 0;
      String name = u"-";
      next->get_ShapeCopy(shape.Out());
      shape.As<IHostPoint>()->get_ID(&id);
      // A shape may still have the ID of a point that is gone. The name stays "-" then, as it does
      // without an ID.
      if (id > 0 && SUCCEEDED(dataset.As<ISurveyPointContainer>()->get_Point(id, point.Out())))
        point.As<IKVPoint>()->get_Name(name.Out());
      names += os::ToUtf8(name.str()) + "; ";
    }
    return names;
  }
  Ref<Trees> trees = com::Make<Trees>();
};

// The table of a new class outlives the undo.
TEST_F(CodedMerging, FeaturesComeBackIntoTheirClassAfterAnUndo) {
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Import(u"T-1"), "SFPNT_T_1 2; ");
  // The next import has to use the table that remains instead of making an SFPNT_T_1_2 beside it.
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  EXPECT_EQ(Import(u"T-1"), "SFPNT_T_1 2; ");
  EXPECT_EQ(Import(u"T-1"), "SFPNT_T_1 2; ");
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(Import(u"T-1"), "SFPNT_T_1 2; ");
}

TEST_F(CodedMerging, EachCodeHasAClassOfItsOwn) {
  // The signs - and . become underscores, so that codes collide. TREE has to go to SFPNT_TREE_2
  // because of the other table, which is what TREE-2 would have got. T_1, T-1 and T.1 would all be
  // SFPNT_T_1. Whoever comes later gets the next free number.
  const std::pair<const char16_t*, const char*> classes[] = {{u"TREE", "SFPNT_TREE_2 2; "},
                                                             {u"TREE-2", "SFPNT_TREE_2_2 2; "},
                                                             {u"T_1", "SFPNT_T_1 2; "},
                                                             {u"T-1", "SFPNT_T_1_2 2; "},
                                                             {u"T.1", "SFPNT_T_1_3 2; "}};
  std::string all;
  NewTable(workspace, u"SFPNT_TREE", hostGeometryPoint);  // somebody else's
  // `all` grows by the class of each code, since the text lists those of the earlier ones as well.
  // In the second pass it stays as it is.
  for (const auto& [code, its] : classes) EXPECT_EQ(Import(code), all += its);
  for (const auto& [code, its] : classes) EXPECT_EQ(Import(code), all) << "once more";
  trees->kind = u"OAK";
  EXPECT_EQ(Import(u"tree"), all) << "in any case: exports write codes as the class has them";
}

// Exports write the new name, which may be none that imports give, and instruments go on with the old code.
TEST_F(CodedMerging, RenamedClassesKeepTheirCode) {
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 2; ");
  EXPECT_EQ(Import(u"T-1"), "SFPNT_TREE 2; SFPNT_T_1 2; ");
  EXPECT_EQ(Features().As<IHostDataset>()->Rename(String(u"Bäume").get()), S_OK);
  EXPECT_EQ(Features(u"SFPNT_T_1").As<IHostDataset>()->Rename(String(u"Posts").get()), S_OK);
  // Each class is reached by its new name as well as by its old code, so none of the four imports
  // adds a class or a feature.
  for (const char16_t* code : {u"Bäume", u"TREE", u"Posts", u"T-1"})
    EXPECT_EQ(Import(code), "Bäume 2; Posts 2; ") << os::ToUtf8(code);
  EXPECT_NE(lines.find("\"T-1\" are in the feature class \"Posts\""), lines.npos) << lines;
  // T_1 had no class before. The name SFPNT_T_1 is free since the class of T-1 was renamed, but
  // this code must not end up in Posts.
  EXPECT_EQ(Import(u"T_1"), "Bäume 2; Posts 2; SFPNT_T_1 2; ");
}

// Their own would never get a place, however often the file is imported.
TEST_F(MergingMeasurements, FeaturesFollowTheirMeasurements) {
  const auto trees = com::Make<Trees>();
  trees->points = points;
  handler = trees;
  const auto a = Point(u"A", 100, 100), setup = Setup(a);
  Sight(setup, a, Point(u"P"), 10);
  Sight(setup, a, Point(u"Q"), 20);
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_NE(lines.find("their points have no position yet: 2 (\"P\", \"Q\")."), lines.npos) << lines;
  // The sight to P now leads to X, which has a position. The feature of the file's P goes there
  // with it, so one feature comes, and only Q is still without a place.
  Lead(0, NewPoint(u"X", 110, 100));
  // Behind the points, coordinates, setups and measurements, the features are set 4.
  container->RemoveObjectSet(4);
  EXPECT_EQ(Merge(), S_FALSE);
  EXPECT_NE(lines.find("their points have no position yet: 1 (\"Q\")."), lines.npos) << lines;
  EXPECT_NE(lines.find(" 1 features."), lines.npos) << lines;
  EXPECT_EQ(Ends(), "AX AQ ");
}

// As when points get other numbers. The name of a coded one has become that of its neighbour.
TEST_F(MergingMeasurements, CodesFollowExchangedNames) {
  const auto trees = com::Make<Trees>();
  const auto a = Point(u"A", 100, 100), setup = Setup(a);
  const auto p = NewPoint(u"P", 110, 100), q = NewPoint(u"Q", 120, 100);
  trees->points = points;
  trees->only = Point(u"P");
  handler = trees;
  Sight(setup, a, trees->only, 10);
  Sight(setup, a, Point(u"Q"), 20);
  EXPECT_EQ(Merge(), S_OK) << lines;
  // X holds the place while the two names are exchanged. In the end p is called Q and q is called
  // P, while the file goes on with the old names.
  for (const auto& [point, name] : {std::pair(p, u"X"), {q, u"P"}, {p, u"Q"}}) {
    EXPECT_EQ(point->put_Name(String(name).get()), S_OK);
    Store(point);
  }
  container->RemoveObjectSet(4);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_EQ(Ends(), "AQ AP ");
  // The sight of 10 m leads the file's P to p, which has the feature already. By its name it would
  // have gone to q and got a second one there.
  EXPECT_NE(lines.find(" 0 features. "), lines.npos) << lines;

  const auto b = Point(u"B", 130, 100);
  // New sights in the file must not change this: the coded point is still p.
  Sight(Setup(b), b, trees->only, 30);
  container->RemoveObjectSet(4);
  EXPECT_EQ(Merge(), S_FALSE) << "the file goes on";
  EXPECT_NE(lines.find(" 0 features. "), lines.npos) << lines;
}

// A manhole has a cover and a bottom.
TEST_F(Merging, PointsAboveEachOtherHaveFeaturesOfTheirOwn) {
  const auto trees = com::Make<Trees>();
  trees->points = points;
  handler = trees;
  // Both have the same easting and northing, and only the heights of 10 and 7 differ. By their
  // places the two features would be one; by their points they are two, and the second import
  // finds both.
  Point(u"Cover", 100, 200, 10);
  Point(u"Bottom", 100, 200, 7);
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_NE(lines.find(" 2 features."), lines.npos) << lines;
  container->RemoveObjectSet(2);
  EXPECT_EQ(Merge(), S_OK);
  EXPECT_NE(lines.find(" 0 features. "), lines.npos) << lines;
}

// Whether a point was renamed, corrected, too, got the next number or was merged into another one: its file
// brings it no second time, nor its old place or its tree.
TEST_F(MergingMeasurements, PointsWithOtherNamesComeOnce) {
  using Names = std::vector<std::pair<const char16_t*, const char16_t*>>;
  // Each row is what somebody does to the points between two imports: names changed in this order,
  // K moved by `moved` metres, or one point merged into another.
  const struct {
    const char* title;
    Names renamed;
    double moved;
    const char16_t *merged, *into;
    std::string ends,
        told;  // of the new setup on K, which sights S, 2 and Z; and what the log says about that
  } corrections[] = {
      {"kept", {}, 0, nullptr, nullptr, "KS K2 KZ ", ""},
      {"renamed", {{u"K", u"N"}, {u"2", u"LP"}}, 0, nullptr, nullptr, "NS NLP NZ ", "\"2 (LP)\", \"K (N)\""},
      {"corrected",
       {{u"K", u"N"}, {u"2", u"LP"}},
       0.3,
       nullptr,
       nullptr,
       "NS NLP NZ ",
       "\"2 (LP)\", \"K (N)\""},
      {"renumbered",
       {{u"3", u"4"}, {u"2", u"3"}, {u"1", u"2"}},
       0,
       nullptr,
       nullptr,
       "KS K3 KZ ",
       "\"2 (3)\""},
      {"merged", {}, 0, u"2", u"3", "KS K3 KZ ", "\"2 (3)\""},
  };
  const auto trees = com::Make<Trees>();
  handler = trees;
  // A setup on S sights K and the points 1, 2 and 3 at 10, 11 and 12 m. When the file goes on, a
  // setup on K follows with S, 2 and the new Z; seen from 1100, 89 m and 10 m fit the eastings
  // 1011 and 1090. `places` decides whether 1, 2 and 3 have coordinates in the file.
  const auto write = [&](bool places, bool goesOn) {
    Begin();
    setups = Add(CLSID_KVTacmoSetupDataSet);
    measurements = Add(CLSID_KVTacmoMeasurementDataSet);
    trees->points = points;
    const auto s = Point(u"S", 1000, 1000), k = Point(u"K", 1100, 1000), first = Setup(s);
    Ref<IDXDataObject> details[3];
    Sight(first, s, k, 100);
    for (int i = 0; i < 3; ++i) {
      const std::u16string name = os::Digits(i + 1);
      details[i] = places ? Point(name, 1010 + i, 1000) : Point(name);
      Sight(first, s, details[i], 10 + i);
    }
    if (!goesOn) return;
    const auto second = Setup(k);
    Sight(second, k, s, 100.002);
    Sight(second, k, details[1], 89);
    Sight(second, k, Point(u"Z", 1090, 1000), 10);
  };
  for (const auto& correction : corrections) {
    for (const auto& [places, goesOn] :
         {std::pair(false, false), {false, true}, {true, false}, {true, true}}) {
      SCOPED_TRACE(correction.title + std::string(places ? ", with places" : "") +
                   (goesOn ? ", goes on" : ""));
      // Each variant gets a survey of its own, numbered 2 * places + goesOn, which is 0 to 3. So
      // none of them finds the points of another.
      survey = NewSurvey((os::FromUtf8(correction.title) + os::Digits(2 * places + goesOn)).c_str());
      std::map<std::u16string, Ref<IKVPoint>> its;
      // Also fills `its` anew. The text before and after a merge shows at once whether a point is
      // new, has moved or has another name.
      const auto read = [&] {  // names and places
        std::string all;
        const auto own = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
        Ref<IEnumSurveyObject> found;
        own->AddSurvey(survey);
        its.clear();
        EXPECT_EQ(Class<ISurveyClass>(u"Point")->Search(own, VARIANT_FALSE, found.Out()), S_OK);
        for (Ref<ISurveyObject> next; found->Next(next.Out()) == S_OK && next;) {
          String name;
          next.As<IKVPoint>()->get_Name(name.Out());
          its[name.str()] = next.As<IKVPoint>();
        }
        for (const auto& [name, point] : its)
          all += os::ToUtf8(name) + " " + std::to_string(Number(point, &IKVPoint::get_Easting)) + "; ";
        return all;
      };
      write(places, false);
      EXPECT_GE(Merge(), 0) << lines;
      read();
      // A file without places leaves the three points without a position. They get one here, so
      // that their features can come with the next import.
      for (int i = 0; i < 3 && !places; ++i) {  // as computed
        const auto point = its[os::Digits(i + 1)];
        EXPECT_EQ(point->AddCoordinate(NewCoordinate(1010 + i, 1000)), S_OK);
        Store(point);
      }
      write(places, false);
      EXPECT_EQ(Merge(), S_OK) << lines;
      if (correction.merged) Lose(its[correction.merged], its[correction.into]);
      // `its` still has the names from the last read as its keys. So 2 is found here after 3 has
      // become 4, and means the same point as before.
      for (const auto& [from, to] : correction.renamed) {
        EXPECT_EQ(its[from]->put_Name(String(to).get()), S_OK);
        Store(its[from]);
      }
      if (correction.moved != 0) {
        const auto coordinate = CurrentOf(its[u"K"]).As<ICoordinate>();
        EXPECT_EQ(coordinate->SetPosition(Variant(1100 + correction.moved), Variant(1000.0), Variant()),
                  S_OK);
        EXPECT_EQ(coordinate->Store(), S_OK);
        // Only the coordinate was changed so far. The point follows when its coordinates are
        // worked through again.
        EXPECT_EQ(its[u"K"].As<ISurveyPoint>()->ManageCoordinates(survey), S_OK);
        Store(its[u"K"]);
      }

      const std::string before = read();
      // 1 when the file has a coordinate that differs from the survey: K at 1100 instead of
      // 1100.3, or the merged 2 at 1011, while 3 lies at 1012. It is added beside the others, and
      // the merge returns S_FALSE.
      const int beside = correction.moved != 0 || (correction.merged && places);
      write(places, goesOn);
      EXPECT_EQ(Merge(), beside || (goesOn && !correction.told.empty()) ? S_FALSE : S_OK) << lines;
      EXPECT_EQ(read(), before + (goesOn ? "Z 1090.000000; " : "")) << lines;
      // The read just above has put Z into `its` when the file goes on, so that one is taken off
      // again for the existing points.
      const std::string summary =
          "INFO: " + std::to_string(goesOn) + " new points, " + std::to_string(its.size() - goesOn) +
          " existing points, " + std::to_string(beside + goesOn) + " coordinates, " +
          (goesOn ? "1 setups, 3 measurements, 1 features." : "0 setups, 0 measurements, 0 features.");
      EXPECT_NE(lines.find(summary), lines.npos) << summary << '\n' << lines;
      // The sights of the earlier surveys are in the same class, so only the end of the text
      // belongs to this one.
      EXPECT_TRUE(!goesOn || Ends().ends_with(correction.ends)) << Ends();
      EXPECT_EQ(lines.find("by now: " + correction.told + "."),
                goesOn && !correction.told.empty() ? lines.find("by now") : lines.npos)
          << lines;
      // The same file once more must add nothing, whatever was renamed, moved or merged.
      EXPECT_GE(Merge(), 0);
      EXPECT_EQ(lines.find("have other names in the survey: ") != lines.npos, !correction.told.empty())
          << "a file may also have been put right: " << lines;
      EXPECT_NE(lines.find("INFO: 0 new points"), lines.npos);
      EXPECT_NE(lines.find(" 0 coordinates, 0 setups, 0 measurements, 0 features."), lines.npos)
          << "once more: " << lines;
    }
  }
}

// Somebody has renamed the first day's points, since the second one has their numbers again.
TEST_F(MergingMeasurements, NumbersMayBeUsedAnew) {
  const auto s = Point(u"S", 1000, 1000), k = Point(u"K", 1100, 1000), one = Point(u"1", 1010, 1000);
  const auto first = Setup(s);
  Sight(first, s, k, 100.001);
  Sight(first, s, one, 10);
  ASSERT_EQ(Merge(), S_OK) << lines;
  for (const auto& [name, next] : {std::pair(u"1", u"Tree"), {u"K", u"Church"}}) {
    const auto point = Find(name);
    EXPECT_EQ(point->put_Name(String(next).get()), S_OK);
    Store(point);
  }
  const auto second = Setup(k);
  Sight(second, k, s, 100.002);
  Sight(second, k, one, 30);  // the tree is 90 m away
  EXPECT_EQ(Merge(), S_FALSE);
  // Seen from Church, a sight of 30 m can't end at the old 1, so a new point gets that number. The
  // station and S are still recognised, although K has another name.
  EXPECT_EQ(Ends(), "SChurch STree ChurchS Church1 ") << lines;
  EXPECT_NE(lines.find("changed: \"1\"."), lines.npos) << lines;
}

// The log says that the first day's trees come when it is computed. Its point has another name by then, and
// the second day has used the number again.
TEST_F(MergingMeasurements, TreesStandOnThePointsOfTheirDay) {
  const auto trees = com::Make<Trees>();
  // The first day with codes, the second day without, then the first day again. On both days 1 has
  // no position in the file, so the tree can come only with the third import.
  for (const auto& [distance, coded] : {std::pair(10, true), {30, false}, {10, true}}) {
    Begin();
    setups = Add(CLSID_KVTacmoSetupDataSet);
    measurements = Add(CLSID_KVTacmoMeasurementDataSet);
    const auto s = Point(u"S", 1000, 1000), k = Point(u"K", 1100, 1000), one = Point(u"1"), setup = Setup(s);
    // 100.001 on the first day and 100.003 on the second: the sights to K differ a little, as
    // those of two setups do.
    Sight(setup, s, k, 100 + distance * 1e-4);
    Sight(setup, s, one, distance);
    trees->points = points;
    trees->only = one;
    handler = coded ? trees : nullptr;
    EXPECT_GE(Merge(), 0) << lines;
    // Only after the first import are there just S, K and 1, which gets its other name now. After
    // the second there are four points, and the new 1 and Oak get their positions in the branch
    // below.
    if (Count(u"Point") == 3) {
      const auto point = Find(u"1");
      EXPECT_EQ(point->put_Name(String(u"Oak").get()), S_OK);
      Store(point);
    } else if (!coded) {
      for (const auto& [name, x] : {std::pair(u"1", 1030.), {u"Oak", 1010.}}) {
        const auto point = Find(name);
        EXPECT_EQ(point->AddCoordinate(NewCoordinate(x, 1000)), S_OK);
        Store(point);
      }
    }
  }
  Ref<IHostEnumFeatureClass> related;
  Ref<IHostFeatureClass> all;
  Ref<IHostFeature> tree;
  Ref<IHostGeometry> shape;
  double x = 0;
  EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->get_RelatedClasses(related.Out()), S_OK);
  ASSERT_EQ(related->Next(all.Out()), S_OK);
  ASSERT_EQ(all->GetFeature(1, tree.Out()), S_OK) << lines;
  EXPECT_EQ(tree->get_ShapeCopy(shape.Out()), S_OK);
  shape.As<IHostPoint>()->get_X(&x);
  // 1010 is the place of Oak, the point of the first day. At 1030 the tree would stand on the
  // second day's 1.
  EXPECT_NEAR(x, 1010, 1e-3) << lines;
}

// A known point may have been wrong by any distance. Features follow when they are updated.
TEST_F(CodedMerging, FeaturesAreKnownWhereverTheirPointsAreNow) {
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 2; ");
  Begin();
  trees->points = points;
  // 2000 m further north. With `update` the points go to the mean, (200 + 2200) / 2 = 1200, while
  // the features still stand at 200 and can be known only by their points.
  Point(u"A", 100, 2200);
  Point(u"B", 110, 2200);
  EXPECT_EQ(Merge(true), S_OK) << lines;
  EXPECT_NE(lines.find(" 0 features. "), lines.npos) << lines;
  EXPECT_NEAR(Number(Find(u"A"), &IKVPoint::get_Northing), 1200, 1e-9);
}

// As when their project was the wrong one. They stood where they were when the points moved, and came again.
TEST_F(CodedMerging, FeaturesGetBackThePointsThatSomebodyHasDeleted) {
  Point(u"Below A", 100, 200, 7);
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 3; ");
  for (const char16_t* name : {u"A", u"B", u"Below A"})
    EXPECT_EQ(Find(name).As<ISurveyObject>()->Delete(), S_OK);
  EXPECT_EQ(Linked(), "-; -; -; ");
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 3; ");
  EXPECT_NE(lines.find("\"TREE\" lacked points of the file: \"A\", \"B\", \"Below A\"."), lines.npos)
      << lines;
  // A and Below A share a place. A takes the first feature there, which then counts as linked, so
  // Below A goes on to the other one.
  EXPECT_EQ(Linked(), "A; B; Below A; ");
  Begin();
  trees->points = points;
  // All three go to one new place, away from their features. Only the links that were just
  // restored can tell which is which.
  for (const char16_t* name : {u"A", u"B", u"Below A"}) Point(name, 100, 2200);
  EXPECT_EQ(Merge(true), S_OK) << lines;
  EXPECT_NE(lines.find(" 0 features. "), lines.npos) << lines;
}

TEST_F(CodedMerging, AttributesMayBeFilledIn) {
  trees->kind = u"";
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 2; ");
  Ref<IHostFeature> tree;
  int32_t info = -1;
  EXPECT_EQ(Features()->FindField(String(u"Info_1").get(), &info), S_OK);
  EXPECT_EQ(Features()->GetFeature(1, tree.Out()), S_OK);
  // Fills in what the file left blank. The blank of the next import agrees with it, so the tree
  // isn't added again.
  EXPECT_EQ(tree->put_Value(info, Variant(u"Oak")), S_OK);
  EXPECT_EQ(tree->Store(), S_OK);
  Point(u"A");  // sighted again
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 2; ");

  // There are two on one point.
  Begin();
  trees->points = points;
  // A, C and C get a blank, Ash and a blank. A is known and the two on C are new, 2 + 2 = 4.
  // Neither may be taken for the other, and the import after that has to find both.
  trees->second = u"Ash";
  for (const char16_t* name : {u"A", u"C", u"C"}) Point(name, 100, 200);
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 4; ");
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 4; ");
}

// Some formats repeat the code among the attributes, others don't.
TEST_F(CodedMerging, FormatsTellTheSameFeature) {
  // The kind is blank at first and then equal to the code. The two have to count as the same
  // value.
  trees->kind = u"";
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 2; ");
  trees->kind = u"TREE";
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 2; ");
}

// Corrected in the file, or measured again a year later.
TEST_F(CodedMerging, AFeatureGetsItsNewValues) {
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 2; ");
  // First another kind, then another height as well. Each change is told once and written into the
  // feature, which stands alone on its point; the import after that finds it as it is.
  for (const auto& [kind, height] : {std::pair(u"Beech", 12), {u"Beech", 15}}) {
    trees->kind = kind;
    trees->height = height;
    EXPECT_EQ(Import(u"TREE", S_FALSE), "SFPNT_TREE 2; ");
    EXPECT_NE(lines.find("Features of \"TREE\" had other values: \"A\", \"B\"."), lines.npos) << lines;
    EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 2; ");
    EXPECT_EQ(lines.find("other values"), lines.npos) << lines;
    Ref<IHostFeature> tree;
    int32_t info = -1;
    Variant value;
    EXPECT_EQ(Features()->FindField(String(u"Info_1").get(), &info), S_OK);
    EXPECT_EQ(Features()->GetFeature(1, tree.Out()), S_OK);
    EXPECT_EQ(tree->get_Value(info, value.Out()), S_OK);
    EXPECT_EQ(value.Text(), kind);
  }
}

// Nobody can tell which one it is.
TEST_F(CodedMerging, OneOfSeveralOnAPointIsAddedAndTold) {
  // Puts B into the file twice, at the places 1 and 2, so that it has an Ash and an Oak.
  Point(u"B");
  trees->second = u"Ash";
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 3; ");
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 3; ");
  // Neither the Ash nor the Oak is a Beech, and with two on the point none can be picked for the
  // change. So the Beech is added, and the log names the point and the class.
  trees->second = u"Beech";
  EXPECT_EQ(Import(u"TREE", S_FALSE), "SFPNT_TREE 4; ");
  EXPECT_NE(lines.find("\"B (SFPNT_TREE)\". Delete"), lines.npos) << lines;
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 4; ");
}

// People are told to import it again when points without a position are computed.
TEST_F(CodedMerging, TheSameFileLeavesWhatWasCorrectedInTheClass) {
  Ref<IHostFeature> tree;
  int32_t info = -1;
  Variant value;
  // A fraction of a day without an exact value in a double. The date still has to be recognised
  // after it was stored.
  const double date = trees->date = 46000 + 1.0 / 7;
  Point(u"B");
  trees->second = u"Ash";
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 3; ");
  EXPECT_EQ(Features()->FindField(String(u"Info_1").get(), &info), S_OK);
  for (const int32_t id : {1, 2}) {  // alone on its point, and one of two
    EXPECT_EQ(Features()->GetFeature(id, tree.Out()), S_OK);
    EXPECT_EQ(tree->put_Value(info, Variant(u"Beech")), S_OK);
    EXPECT_EQ(tree->Store(), S_OK);
  }
  // The import has counted the date on by 3. Set back, each feature has its old date again, and
  // this tells that the Beeches in the class are the file's Oak and Ash, also on the point that
  // has two.
  trees->date = date;
  EXPECT_EQ(Import(u"TREE"), "SFPNT_TREE 3; ");
  for (const int32_t id : {1, 2}) {
    EXPECT_EQ(Features()->GetFeature(id, tree.Out()), S_OK);
    EXPECT_EQ(tree->get_Value(info, value.Out()), S_OK);
    EXPECT_EQ(value.Text(), u"Beech");
  }
}

// Several may have the same. In Web Mercator arcs become chords, which move with the points.
TEST_F(Merging, CurvesAreKnownByTheirPoints) {
  const struct {
    int reference;
    const char16_t *code, *from, *to;
  } cases[] = {{26943, u"BED", u"A", u"B"}, {3857, u"KERB", u"C", u"D"}};
  for (const auto& [reference, code, from, to] : cases) {
    const auto features =
        NewTable(workspace, code, hostGeometryPolyline, GUID_NULL, u"", ProjectedReference(reference));
    CHECK_OK(dataset.As<IFeatureClassConnectivity>()->Add(features.As<IHostFeatureClass>()));
    // In the second file one end is 2 cm away and the points are updated. The classes have no
    // fields for attributes, so only the curves tell the four features between the two points
    // apart, and each has to be found again.
    for (const double moved : {0., 0.02}) {
      const auto codes = com::Make<Trees>();
      Begin();
      codes->points = points;
      codes->code = code;
      codes->curved = true;
      handler = codes;
      Point(from, 2000000, 500000);
      Point(to, 2000100, 500050 + moved);
      EXPECT_EQ(Merge(true), S_FALSE) << "the class has no fields for attributes";
      int32_t count = 0;
      EXPECT_EQ(features->RowCount(nullptr, &count), S_OK);
      EXPECT_EQ(count, 4) << os::ToUtf8(code);
    }
  }
}

// It bends otherwise there once that was corrected.
TEST_F(CodedMerging, AnArcIsKnownByThePointThatItGoesThrough) {
  trees->curved = trees->kerb = true;
  // The arc runs from A to C and has B only as the point that it goes through.
  Point(u"C", 120, 203);
  EXPECT_EQ(Import(u"KERB"), "SFLIN_KERB 1; ");
  for (const char16_t* name : {u"A", u"B", u"C"}) EXPECT_EQ(Find(name).As<ISurveyObject>()->Delete(), S_OK);
  EXPECT_EQ(Import(u"KERB"), "SFLIN_KERB 1; ");
  Begin();
  trees->points = points;
  Point(u"A", 100, 200);
  // B moves by metres against a chord of some 20 m. With B at 200 the arc is about 0.07 of the
  // chord off it, from now on 0.12 or more. Sizes may differ by 0.02 only, so it is B itself that
  // tells the arc.
  Point(u"B", 110, 198);
  Point(u"C", 120, 203);
  EXPECT_EQ(Merge(true), S_OK) << lines;
  EXPECT_NE(lines.find(" 0 features. "), lines.npos) << lines;
}

// As its administrator creates it.
Ref<IHostWorkspace> NewSharedWorkspace() {
  Ref<IHostWorkspace> workspace;
  const std::string file = os::Path(FilePath().view()).Native();
  // A command outside the test makes the workspace. It must have succeeded before the factory can
  // open the file.
  EXPECT_EQ(std::system((CREATE_SERVER_WORKSPACE " " + file + " > /dev/null").c_str()), 0);
  EXPECT_EQ(New<IHostWorkspaceFactory>(CLSID_HostServerWorkspaceFactory)
                ->Open(FilePath().get(), nullptr, workspace.Out()),
            S_OK);
  return workspace;
}

struct MergingShared : Merging {
  MergingShared() : Merging({CLSID_PointModel}, 26943, NewSharedWorkspace()) {}
};

TEST_F(MergingShared, SurveysMustBeLocked) {
  const auto trees = com::Make<Trees>();
  trees->points = points;
  handler = trees;
  CHECK_OK(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE));
  Point(u"A", 100, 200);
  // Nobody holds the lock yet, so the merge has to fail as a whole and not just leave something
  // out.
  EXPECT_EQ(Merge(), E_SDB_OBJECTREADONLY);
  EXPECT_NE(lines.find("you don't hold its lock"), std::string::npos) << "the user is sent to the log";
  CHECK_OK(survey.As<ISurveyLock>()->Lock());
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_NE(lines.find("1 new points"), std::string::npos);
  EXPECT_NE(lines.find("1 features"), std::string::npos);

  // Takes away the features of the import before, so that the next one makes them anew and has to
  // find them in the class.
  container->RemoveObjectSet(2);
  EXPECT_EQ(Merge(), S_OK) << lines;
  EXPECT_NE(lines.find(" 0 features"), std::string::npos)
      << "their class has its owner's name before its own";
}

}  // namespace
