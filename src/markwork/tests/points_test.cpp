/*
 * Tests points and their coordinates in a dataset: how a point gets its place, its mean, its name
 * and its drawing, across several surveys and after surveys are deleted. A test mostly makes a
 * point, adds coordinates, stores the point and then reads its fields, because the current
 * coordinate is chosen when the point is stored. PackageDataset supplies the dataset, the first
 * survey and the makers of objects; Points adds helpers for coordinates. Expected numbers follow
 * from weights of one over the squared deviation.
 */
#include <cmath>

#include "common/objects/survey_objects.h"
#include "common/packages/testing/package_dataset.h"
#include "idl/host_array.h"

namespace {

using namespace package_testing;

// The helpers that change a coordinate store the coordinate but not its point. A test must store
// the point itself before it can expect a new mean.
struct Points : PackageDataset {
  // The name as shown, with the prefix of the survey, and not the bare Name field.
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
  // Both are set before storing: each setter rewrites M0 and the cofactors, and the second must
  // keep what the first one gave.
  static void PutDeviations(const Ref<IKVCoordinate>& coordinate, double position, double height) {
    EXPECT_EQ(coordinate->put_StdDevPosition(Variant(position)), S_OK);
    EXPECT_EQ(coordinate->put_StdDevHeight(Variant(height)), S_OK);
    EXPECT_EQ(coordinate.As<ISurveyObject>()->Store(), S_OK);
  }
  // Grows when the coordinate is stored with changes. An equal tag proves that storing the point
  // left the coordinate alone.
  int32_t TimeTag(const Ref<IKVCoordinate>& coordinate) {
    int32_t tag = 0;
    EXPECT_EQ(coordinate.As<ISurveyObject>()->get_LatestModified(&tag), S_OK);
    return tag;
  }
  static voskSurveyKVCoordinateType KindOf(const Ref<IKVCoordinate>& coordinate) {
    // Starts as a kind that no test expects, so that a call that answers nothing can't pass.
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
  // The coordinate is added, but none is current before the point is stored.
  EXPECT_EQ(point->GetCurrentCoordinate(survey, current.Out(), &flag), E_INVALIDARG);

  Store(point);
  EXPECT_EQ(point->GetCurrentCoordinate(survey, current.Out(), &flag), S_OK);
  // The flag tells whether the user fixed the coordinate; this one was chosen automatically.
  EXPECT_EQ(flag, VARIANT_FALSE);
  EXPECT_EQ(KindOf(current), voskSurveyKVCoordinateImported);
  EXPECT_EQ(point->get_UseForGIS(survey, &flag), S_OK);
  EXPECT_EQ(flag, VARIANT_TRUE);
  // The point's own fields have taken over the values of its current coordinate.
  EXPECT_EQ(Number(point, &ISurveyCoordinate::get_Easting), 1000);
  EXPECT_EQ(Number(point, &ISurveyCoordinate::get_Height), 50);
  Ref<IHostGeometry> shape;
  double x = 0, y = 0;
  EXPECT_EQ(point.As<IGraphicsObject>()->get_Geometry(shape.Out()), S_OK);
  ASSERT_TRUE(shape);
  EXPECT_EQ(shape.As<IHostPoint>()->QueryCoords(&x, &y), S_OK);
  // The drawn shape follows as well, but only within a tolerance, while the fields are exact.
  EXPECT_NEAR(y, 2000, 1e-3);
  // Prefix, dot and name. The first survey shows P1, the next one P2.
  EXPECT_EQ(NameOf(point), u"P1.1001");
}

TEST_F(Points, StayWhereTheyAreWhenAPlaceIsRefused) {
  const Ref<IKVPoint> point = NewPoint(u"1", 1000, 2000);
  const auto coordinate = CurrentOf(point).As<ICoordinate>();
  Ref<ISurveyObjectSketch> sketch;
  EXPECT_EQ(coordinate->SetPosition(Variant(1000.), Variant(3e7), Variant()), S_OK);
  // The coordinate itself can be stored with a northing of 30,000 km; it is the point that can't
  // be drawn there.
  EXPECT_EQ(coordinate->Store(), S_OK);
  ASSERT_EQ(dataset->CreateSketch(sketch.Out()), S_OK);
  EXPECT_EQ(sketch->AddObject(coordinate), S_OK);
  // The sketch has only the coordinate, yet its update reaches the point. The error must come out
  // here, and the point must keep its old northing.
  EXPECT_EQ(sketch->Update(nullptr), HOST_E_COORDINATES_OUT_OF_BOUNDS);
  EXPECT_EQ(Number(point, &ISurveyCoordinate::get_Northing), 2000);
}

// Variances weigh the position: 1 cm against 2 cm; heights are equal.
TEST_F(Points, HaveTheMeanOfWhatIsIncluded) {
  const Ref<IKVPoint> point = NewPoint(u"1");
  const Ref<IKVCoordinate> first = NewCoordinate(1000, 2000, 50),
                           second = NewCoordinate(1000.03, 2000, 50.06);
  PutDeviations(first, 0.01, 0.02);
  PutDeviations(second, 0.02, 0.02);
  EXPECT_EQ(point->AddCoordinate(first), S_OK);
  EXPECT_EQ(point->AddCoordinate(second), S_OK);
  // A coordinate belongs to a point once; adding it again is an error and not a second weight in
  // the mean.
  EXPECT_EQ(point->AddCoordinate(second), E_INVALIDARG);
  Store(point);
  const Ref<IKVCoordinate> mean = CurrentOf(point);
  ASSERT_EQ(KindOf(mean), voskSurveyKVCoordinateMean);
  // Deviations of 0.01 and 0.02 give weights of 4 to 1, so the easting is 1000 + 0.03 / 5 =
  // 1000.006. The heights weigh the same and meet halfway at 50.03.
  EXPECT_NEAR(Number(mean, &ISurveyCoordinate::get_Easting), 1000.006, 1e-9);
  EXPECT_NEAR(Number(mean, &ISurveyCoordinate::get_Height), 50.03, 1e-9);
  EXPECT_NEAR(Number(mean, &ISurveyCoordinate::get_M0), 0.01, 1e-12);
  // In units of the squared M0 the weights are 1 and 0.25, and 1 / 1.25 = 0.8.
  EXPECT_NEAR(Number(mean, &ISurveyCoordinate::get_Qyy), 0.8, 1e-9);
  EXPECT_NEAR(Number(mean, &ISurveyCoordinate::get_Qzz), 4, 1e-9);
  // From M0 and the cofactors of the plan: 0.01 * sqrt(0.8 + 0.8) = 0.01265. For the height it is
  // 0.01 * sqrt(4) = 0.02.
  EXPECT_NEAR(Number(mean, &ISurveyCoordinate::get_StdDevPosition), 0.01265, 1e-5);
  EXPECT_NEAR(Number(point, &ISurveyCoordinate::get_StdDevHeight), 0.02, 1e-9);

  // Nothing new: what uses the mean stays up to date.
  const int32_t tag = TimeTag(mean);
  // The new name gives the point something to store, while nothing that goes into the mean has
  // changed.
  EXPECT_EQ(point->put_Name(String(u"2").get()), S_OK);
  Store(point);
  EXPECT_EQ(TimeTag(mean), tag);

  // Reads the field anew at each call, since the point moves with every step below.
  const auto easting = [&] { return Number(point, &ISurveyCoordinate::get_Easting); };
  PutIncluded(second, false);
  Store(point);
  EXPECT_EQ(easting(), 1000);
  // Here the place did change, so the current coordinate must carry a later tag than the old mean.
  EXPECT_GT(TimeTag(CurrentOf(point)), tag);
  // With nothing included there is no mean, but the point doesn't lose its place: one of its own
  // coordinates becomes current, here the one with the smaller deviation.
  PutIncluded(first, false);
  Store(point);
  EXPECT_EQ(easting(), 1000);
  EXPECT_TRUE(com::SameObject(CurrentOf(point), first));
  PutIncluded(first, true);
  PutIncluded(second, true);
  Store(point);
  EXPECT_NEAR(easting(), 1000.006, 1e-9);
  // One coordinate is left, and it becomes current itself instead of a mean of one.
  EXPECT_EQ(point->DeleteCoordinate(first), S_OK);
  Store(point);
  EXPECT_EQ(easting(), 1000.03);
  EXPECT_TRUE(com::SameObject(CurrentOf(point), second));
}

struct Aleutians : PackageDataset {
  Aleutians() : PackageDataset({CLSID_PointModel}, 32601) {}
};

TEST_F(Aleutians, PointsStayBesideTheDateLine) {
  const Ref<IHostSpatialReference> degrees = GeographicReference(4326);
  const Ref<ISurvey> islands = NewSurvey(u"Islands", degrees);
  const Ref<IKVPoint> point = NewPoint(u"1", islands);
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(179.99999, 51.9, {}, islands)), S_OK);
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(-179.99997, 51.9, {}, islands)), S_OK);
  Store(point);
  // The two lie 0.00004 degrees apart across the 180th meridian, so the middle is 180.00001,
  // written as -179.99999. Averaging the bare numbers would give 0.00001, on the other side of the
  // earth.
  EXPECT_NEAR(Number(point, &ISurveyCoordinate::get_Easting), -179.99999, 1e-9);
}

// Its last digit had depended on the order of the relations, which storing them changes.
TEST_F(Points, KeepTheirMeanAsLongAsNothingChanges) {
  const Ref<IKVPoint> point = NewPoint(u"1");
  // Weights of 9 to 1 on large eastings: sums of such doubles can differ in the last digit with
  // the order of adding.
  for (const auto& [easting, deviation] : {std::pair(4500000.1, 0.01), {4500000.13, 0.03}}) {
    const Ref<IKVCoordinate> coordinate = NewCoordinate(easting, 5400000);
    PutDeviations(coordinate, deviation, 0.01);
    ASSERT_EQ(point->AddCoordinate(coordinate), S_OK);
    Store(point);
  }
  const int32_t tag = TimeTag(CurrentOf(point));
  // Stores again with no change, from relations that have been stored before. The same tag means
  // that the mean was not rewritten.
  Store(point);
  EXPECT_EQ(TimeTag(CurrentOf(point)), tag);
}

TEST_F(Points, KeepTheCoordinateThatTheUserFixed) {
  const Ref<IKVPoint> point = NewPoint(u"1", 1000, 2000);
  const Ref<IKVCoordinate> first = CurrentOf(point), second = NewCoordinate(1010, 2000);
  EXPECT_EQ(point->SetFixedCurrentCoordinate(second), E_INVALIDARG);  // not yet this point's
  ASSERT_EQ(point->AddCoordinate(second), S_OK);
  ASSERT_EQ(point->SetFixedCurrentCoordinate(second), S_OK);
  Store(point);
  Ref<IKVCoordinate> current;
  VARIANT_BOOL fixed = VARIANT_FALSE;
  EXPECT_EQ(point->GetCurrentCoordinate(survey, current.Out(), &fixed), S_OK);
  EXPECT_TRUE(com::SameObject(current, second) && fixed);
  EXPECT_EQ(Number(point, &ISurveyCoordinate::get_Easting), 1010);
  // Ends the fixing but doesn't choose again: until the point is stored, the second coordinate
  // stays current.
  EXPECT_EQ(point->SetAutomaticCurrentCoordinate(survey), S_OK);
  EXPECT_TRUE(com::SameObject(CurrentOf(point), second));

  // A colleague's is current, too, until the next choice.
  const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(first.As<ISurveyObject>());
  const auto relations = point.As<IRelsEdit>();
  constexpr int32_t kAutomatic = voskSurveyKVPointRoleCurrentCoordAutomatic;
  Ref<IEnumRel> left;
  Ref<ISurveyObject> other;
  int32_t role = 0;
  // Makes the first coordinate's relation a fixed current one directly, past the point's own
  // methods, so that two coordinates are current at once.
  EXPECT_EQ(relations->ModifyRelRole(ids.id, ids.classId, voskSurveyKVPointRoleNotCurrentCoord,
                                     voskSurveyKVPointRoleCurrentCoordFixed),
            S_OK);
  const common::SurveyObjectIDs colleagues = common::GetSurveyObjectIDs(second.As<ISurveyObject>());
  // The other relation is made inactive as well, so that the next choice has to find it among
  // inactive relations, too.
  EXPECT_EQ(relations->ModifyRelActive(colleagues.id, colleagues.classId, kAutomatic, VARIANT_FALSE), S_OK);
  ASSERT_EQ(point->SetFixedCurrentCoordinate(first), S_OK);
  EXPECT_EQ(relations->get_ModRels(voskSurveySOCoordinate, kAutomatic, left.Out()), S_OK);
  if (left) left->NextRel(other.Out(), &role, &fixed);
  // Fixing the first one must have taken the automatic role away from the other, so the search
  // finds nothing.
  EXPECT_FALSE(other);
  EXPECT_EQ(point->SetAutomaticCurrentCoordinate(survey), S_OK);
  Store(point);
  EXPECT_EQ(KindOf(CurrentOf(point)), voskSurveyKVCoordinateMean);
  // Without deviations both weigh the same: the middle of 1000 and 1010.
  EXPECT_EQ(Number(point, &ISurveyCoordinate::get_Easting), 1005);

  // A point that loses its place stays drawn where it was.
  VARIANT_BOOL automatic = VARIANT_FALSE;
  Ref<IHostGeometry> shape;
  EXPECT_EQ(point->put_UseForGIS(survey, VARIANT_FALSE), S_OK);
  Store(point);
  // The only survey no longer counts for the map, so the point's easting is empty, which Number
  // gives as NaN. The shape below is still there.
  EXPECT_TRUE(std::isnan(Number(point, &ISurveyCoordinate::get_Easting)));
  EXPECT_EQ(point.As<IGraphicsObject>()->get_Geometry(shape.Out()), S_OK);
  EXPECT_TRUE(shape);
  EXPECT_EQ(point->AutomaticGISCoordinate(&automatic), S_OK);
  EXPECT_EQ(automatic, VARIANT_TRUE);
}

TEST_F(Points, LieAmongTheirSurveys) {
  const Ref<ISurvey> feet = NewSurvey(u"Feet", ProjectedReference(2227));
  const Ref<IKVPoint> point = NewPoint(u"1");
  const Ref<IKVCoordinate> first = NewCoordinate(1843999, 637000), second = NewCoordinate(0, 0, {}, feet);
  // Serves as the source for the coordinate in feet and is not added to the point itself.
  const Ref<IKVCoordinate> meant = NewCoordinate(1844000, 637000);
  PutDeviations(first, 0.02, 0.02);
  PutDeviations(meant, 0.01, 0.01);
  // The cast selects the Assign that takes position, accuracy and date; the other one would take
  // the accuracy alone.
  ASSERT_EQ(second->Assign(static_cast<ISurveyCoordinate*>(meant)), S_OK);
  // A metre is 3937 / 1200 = 3.28083 survey feet, so M0 grows from 0.01 to 0.0328083.
  EXPECT_NEAR(Number(second, &ISurveyCoordinate::get_M0), 0.0328083, 1e-7);
  EXPECT_EQ(second.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(point->AddCoordinate(first), S_OK);
  EXPECT_EQ(point->AddCoordinate(second), S_OK);
  Store(point);
  // Back in metres, the deviations 0.02 and 0.01 weigh 1 to 4: 1843999 + 4 / 5 = 1843999.8.
  EXPECT_NEAR(Number(point, &ISurveyCoordinate::get_Easting), 1843999.8, 1e-5);
  EXPECT_NEAR(Number(point, &ISurveyCoordinate::get_M0), 0.01, 1e-12);
  EXPECT_NEAR(Number(point, &ISurveyCoordinate::get_Qxx), 0.8, 1e-9);
}

// Whichever coordinate is made current there.
TEST_F(Points, StayAwayFromASurveyThatTheMapDoesNotUse) {
  const Ref<ISurvey> bad = NewSurvey(u"Bad");
  const Ref<IKVPoint> point = NewPoint(u"1", 1000, 2000);
  // Two of them, so that the second round below has to replace a choice that is already fixed.
  const Ref<IKVCoordinate> others[] = {NewCoordinate(1700, 2000, {}, bad),
                                       NewCoordinate(1702, 2000, {}, bad)};
  for (const Ref<IKVCoordinate>& other : others) ASSERT_EQ(point->AddCoordinate(other), S_OK);
  Store(point);
  ASSERT_EQ(point->put_UseForGIS(bad, VARIANT_FALSE), S_OK);
  for (const Ref<IKVCoordinate>& other : others) {
    // Starts as true, so that the call has to answer. Fixing a coordinate in the survey must not
    // switch the survey on again.
    VARIANT_BOOL used = VARIANT_TRUE;
    EXPECT_EQ(point->SetFixedCurrentCoordinate(other), S_OK);
    Store(point);
    EXPECT_EQ(Number(point, &ISurveyCoordinate::get_Easting), 1000);
    EXPECT_EQ(point->get_UseForGIS(bad, &used), S_OK);
    EXPECT_FALSE(used);
  }
}

TEST_F(Points, FindTheirPlaceWhenAnotherSurveyIsDeleted) {
  const Ref<ISurvey> bad = NewSurvey(u"Bad");
  const Ref<IHostArray> deleted = New<IHostArray>(CLSID_HostArray);
  // Fetches the point by its ID instead of keeping it, so that it shows what the dataset has after
  // the deletion. It also checks that the drawn shape and the easting agree.
  const auto placeOf = [&] {
    Ref<ISurveyObject> point;
    Ref<IHostGeometry> shape;
    double x = 0, y = 0;
    EXPECT_EQ(Class<ISurveyClass>(u"Point")->GetSurveyObject(1, point.Out()), S_OK);
    EXPECT_EQ(point.As<IGraphicsObject>()->get_Geometry(shape.Out()), S_OK);
    EXPECT_EQ(shape.As<IHostPoint>()->QueryCoords(&x, &y), S_OK);
    EXPECT_NEAR(Number(point.As<IKVPoint>(), &ISurveyCoordinate::get_Easting), x, 1e-3);
    return x;
  };
  Variant codes;
  {
    // The block lets go of the point before its survey is deleted, so that no object of the test
    // holds the old state.
    const Ref<IKVPoint> point = NewPoint(u"1", 1000, 2000);
    ASSERT_EQ(point->AddCoordinate(NewCoordinate(1700, 2000, {}, bad)), S_OK);
    Store(point);
  }
  // Each survey gives one place, and the point lies in the middle of 1000 and 1700.
  EXPECT_NEAR(placeOf(), 1350, 1e-3);
  deleted->Add(bad);
  EXPECT_EQ(dataset->DeleteSurveys(deleted, codes.Out()), S_OK);
  // Nothing here stores the point after the deletion; deleting the survey has to move it.
  EXPECT_NEAR(placeOf(), 1000, 1e-3);
}

// Those who use deleted control can correct only what they have of it themselves.
TEST_F(Points, LieWhereOthersHaveGivenThemWhenTheirOwnSurveyIsDeleted) {
  const Ref<ISurvey> other = NewSurvey(u"Other");
  const Ref<IHostArray> deleted = New<IHostArray>(CLSID_HostArray);
  const Variant x(1700.0), height(50.0), none;
  // Before the deletion, x from both surveys puts a point at (1000 + 1700) / 2 = 1350. It moves to
  // 1700 only if the others give both x and height, by coordinates that are given and shown on the
  // map. If they lack the height or their coordinates are computed, it stays at 1350. Where the
  // others give no x or are off the map, it was at 1000 and stays there.
  const struct {
    const char16_t* others;
    Variant x, height;
    int32_t role;  // -1: given, 0: computed
    bool isShown;
    double place;
  } cases[] = {{u"have all", x, height, -1, true, 1700},
               {u"have its height alone", none, height, -1, true, 1000},
               {u"would lose its height", x, none, -1, true, 1350},
               {u"may delete what computes it", x, height, 0, true, 1350},
               {u"keep theirs off the map", x, height, -1, false, 1000}};
  Variant codes;
  for (const auto& each : cases) {
    const Ref<IKVPoint> point = NewPoint(each.others);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(1000, 2000, 50)), S_OK);
    for (int i = 0; i < 2; ++i) {  // their mean is the current one
      // Made at easting 0 first; SetPosition then puts in what the case gives, which may be no x
      // or no height.
      const auto its = NewCoordinate(0, 2000, {}, other).As<ICoordinate>();
      EXPECT_EQ(its->SetPosition(each.x, Variant(2000.0), each.height), S_OK);
      EXPECT_EQ(its->put_Value(voskSurveyKVCoordinateCreationRole, Variant(each.role)), S_OK);
      EXPECT_EQ(its->Store(), S_OK);
      EXPECT_EQ(point->AddCoordinate(its.As<IKVCoordinate>()), S_OK);
    }
    Store(point);
    // Set after the first store, when the point has its coordinates in that survey, and stored
    // again to take effect.
    EXPECT_EQ(point->put_UseForGIS(other, each.isShown ? VARIANT_TRUE : VARIANT_FALSE), S_OK);
    Store(point);
  }
  deleted->Add(survey);
  EXPECT_EQ(dataset->DeleteSurveys(deleted, codes.Out()), S_OK);
  int32_t id = 0;
  // Relies on IDs that count from 1 in the order in which the points were made, which is the order
  // of the cases.
  for (const auto& each : cases) {
    Ref<ISurveyObject> point;
    ASSERT_EQ(Class<ISurveyClass>(u"Point")->GetSurveyObject(++id, point.Out()), S_OK);
    EXPECT_NEAR(Number(point.As<IKVPoint>(), &ISurveyCoordinate::get_Easting), each.place, 1e-3)
        << os::ToUtf8(each.others);
  }
}

TEST_F(Points, AreUniqueByNameInTheirSurvey) {
  NewPoint(u"1");
  // Made through the class, so that the test itself calls Store and can expect it to fail.
  Ref<ISurveyPoint> second;
  EXPECT_EQ(Class<ISurveyPointClass>(u"Point")->NewSurveyPoint(survey, second.Out()), S_OK);
  EXPECT_EQ(second.As<IKVPoint>()->put_Name(String(u"1").get()), S_OK);
  EXPECT_TRUE(FAILED(second->Store()));
  const Ref<IKVPoint> elsewhere = NewPoint(u"1", NewSurvey(u"Rivers"));
  EXPECT_EQ(NameOf(elsewhere), u"P2.1");
}

TEST_F(Points, ShowThePrefixOfTheirSurvey) {
  Ref<IHostIdentifier> clsid;
  Ref<ISurveyExtension> extension;
  // The extension is found by the class ID that the model lists, without the test adding it to the
  // survey.
  ASSERT_EQ(common::CreateUID(CLSID_SurveyExtensionPointPkg, &clsid), S_OK);
  ASSERT_EQ(survey.As<ISurveyExtensionManager>()->FindExtension(clsid, extension.Out()), S_OK);
  ASSERT_TRUE(extension);
  const Ref<IKVPoint> point = NewPoint(u"Points have names of 32 letters.");
  // Both texts fill their fields to the last character, 16 and 32. The point isn't stored again:
  // its name is put together when it is asked for.
  EXPECT_EQ(extension.As<ISurveyExtensionPointPkg>()->put_Prefix(String(u"Straße 16 chars.").get()), S_OK);
  // Two dots, because the prefix ends in one and another separates it from the name.
  EXPECT_EQ(NameOf(point), u"Straße 16 chars..Points have names of 32 letters.");
}

// An imported coordinate may follow another survey, and knows when that has news.
TEST_F(Points, GiveTheirCoordinatesToOtherSurveys) {
  const Ref<ISurvey> feet = NewSurvey(u"Feet", ProjectedReference(2227));
  const Ref<IKVPoint> point = NewPoint(u"1", 1844000.123, 637000.456);
  const Ref<IKVCoordinate> source = CurrentOf(point), copy = NewCoordinate(0, 0, {}, feet);
  PutDeviations(source, 0.013, 0.11);
  ASSERT_EQ(point->AddCoordinate(copy), S_OK);
  Store(point);
  const Ref<IKVImportedCoordinate> imported = copy.As<IKVImportedCoordinate>();
  Ref<IUnknown> provider;
  VARIANT_BOOL news = VARIANT_TRUE;
  // A coordinate can't follow the survey that it belongs to itself.
  EXPECT_EQ(imported->put_Provider(feet), E_INVALIDARG);
  ASSERT_EQ(imported->put_Provider(survey), S_OK);
  EXPECT_EQ(imported->get_Provider(provider.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(provider, survey));
  // Choosing the provider counts as being up to date with it.
  EXPECT_EQ(imported->get_NewProviderDataAvailable(&news), S_OK);
  EXPECT_EQ(news, VARIANT_FALSE);
  // Taken after the provider is set, so that the difference below is due to the update alone.
  const double easting = Number(copy, &ISurveyCoordinate::get_Easting);
  EXPECT_EQ(source->put_Easting(Variant(1844001.123)), S_OK);
  EXPECT_EQ(imported->UpdateFromProvider(&news), S_OK);
  EXPECT_EQ(news, VARIANT_TRUE);
  // The source moved by one metre, which is 3937 / 1200, or about 3.2808, in the survey in feet.
  EXPECT_NEAR(Number(copy, &ISurveyCoordinate::get_Easting) - easting, 3937.0 / 1200, 1e-4);
  EXPECT_EQ(imported->get_NewProviderDataAvailable(&news), S_OK);
  EXPECT_EQ(news, VARIANT_FALSE);
  // An imported coordinate must not offer the interface of computed ones, by which callers tell
  // them apart.
  EXPECT_FALSE(copy.As<IKVComputedCoordinate>());
}

TEST_F(Points, CarryResultsOfTheSurveyEngineOnCoordinates) {
  const Ref<IKVCoordinate> coordinate = NewCoordinate(1, 2);
  const Ref<ISurveyResults> results = coordinate.As<ISurveyResults>();
  Ref<IUnknown> kept;
  ASSERT_TRUE(results);
  // The results are put through one interface and read back through a fresh query of the
  // coordinate, so they must stay with the object.
  EXPECT_EQ(results->putref_Results(New<IUnknown>(CLSID_SurveyCoordinateResults)), S_OK);
  EXPECT_EQ(coordinate.As<ISurveyResults>()->get_Results(kept.Out()), S_OK);
  EXPECT_TRUE(kept);
  // The results interface must lead back to the coordinate's own identity, even if another object
  // does the work behind it.
  EXPECT_TRUE(com::SameObject(results, coordinate));
  EXPECT_FALSE(coordinate.As<ISurveyCoordinateUnitDefEdit>());  // the engine's own
}

}  // namespace
