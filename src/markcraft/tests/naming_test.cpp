// Names for new points, and coordinates for points that lack one.
#include "com/persist.h"
#include "common/packages/testing/package_dataset.h"
#include "common/points/numbered_name.h"
#include "fieldstore/testing/other_process.h"
#include "geodb/testing/busy_database.h"
#include "idl/markcraft.h"
#include "markcraft/resource_ids.h"
#include "os/text.h"
#include "ui/controls/controls.h"
#include "ui/windows/driver.h"

namespace markcraft {
namespace {

using namespace package_testing;

// The last run of digits is the one that counts, whatever stands behind it: P100A plus 10 is
// P110A. Its leading zeros go, so SP007 leads to SP8, and a name without digits gets a 1. The 19
// digits of the last case are more than a double can hold exactly, so a sum made in doubles would
// lose the final 8.
TEST(NumberedName, CountsTheLastNumber) {
  const struct {
    const char16_t *name, *next;
    double increment = 1;
  } cases[] = {{u"SP0", u"SP1"},     {u"P100A", u"P110A", 10},
               {u"SP007", u"SP8"},   {u"Station", u"Station1"},
               {u"P12.5", u"P12.6"}, {u"A1", u"A-1", -2},
               {u"", u"1"},          {u"9012345678901234567", u"9012345678901234568"}};
  for (const auto& given : cases) {
    EXPECT_EQ(common::NumberedName::Split(given.name).Next(given.increment).Text(), given.next)
        << os::ToUtf8(given.name);
  }
}

// Runs of digits are compared by value, so P9 comes before P10 and P10B2 before P10B11. 010 and 10
// have the same value and still need a fixed order, else a sorted list could show them either way
// round.
TEST(NumberedName, IsSortedAsPeopleCount) {
  const char16_t* const sorted[] = {u"",    u"0+025", u"0+100", u"1",   u"2",     u"2A",
                                    u"010", u"10",    u"P9",    u"P10", u"P10B2", u"P10B11"};
  // Starts at 1 because each name is compared with the one before it, in both directions; a
  // comparison that isn't antisymmetric would upset a sort.
  for (std::size_t i = 1; i < std::size(sorted); ++i) {
    EXPECT_LT(common::CompareNumbered(sorted[i - 1], sorted[i]), 0) << i;
    EXPECT_GT(common::CompareNumbered(sorted[i], sorted[i - 1]), 0) << i;
    EXPECT_EQ(common::CompareNumbered(sorted[i], sorted[i]), 0) << i;
  }
}

struct Naming : PackageDataset {
  // A null survey stands for the fixture's own one, so the refusal of a missing survey has to be
  // tested by a direct call.
  std::u16string Next(bool repeat, ISurvey* in = nullptr) {
    String name;
    EXPECT_EQ(
        naming->NextPointName(repeat ? VARIANT_TRUE : VARIANT_FALSE, in ? in : survey.get(), name.Out()),
        S_OK);
    return name.str();
  }
  // Gives null when no coordinate was made. That is no error: the call must return S_OK in either
  // case.
  Ref<ICoordinate> Manage(const Ref<IKVPoint>& point, ISurvey* in) {
    Ref<ICoordinate> made;
    EXPECT_EQ(naming->ManageSurveyPoint(point.As<ISurveyPoint>(), in, nullptr, made.Out()), S_OK);
    return made;
  }
  Ref<IMarkcraftSurveyEditorExtension> naming =
      New<IMarkcraftSurveyEditorExtension>(CLSID_MarkcraftSurveyEditorExtension);
};

TEST_F(Naming, ANameIsRepeatedUntilAPointHasIt) {
  EXPECT_EQ(Next(true), u"SP1");
  EXPECT_EQ(Next(true), u"SP1");
  NewPoint(u"SP1");
  EXPECT_EQ(Next(true), u"SP2");
  // With false the name moves on at each call, though no point has SP2 yet; with true it would
  // still be SP2.
  EXPECT_EQ(Next(false), u"SP3");
  Ref<ISurveyPoint> point;
  // SP3 was handed out just before and no point has it, so the new point gets it and not SP4.
  EXPECT_EQ(naming->NextPoint(VARIANT_TRUE, survey, point.Out()), S_OK);
  String name;
  EXPECT_EQ(point.As<IKVPoint>()->get_Name(name.Out()), S_OK);
  EXPECT_EQ(name, u"SP3");
  EXPECT_EQ(naming->NextPointName(VARIANT_TRUE, nullptr, name.Out()), E_INVALIDARG);

  const Ref<IStream> stream = com::NewMemoryStream();
  EXPECT_EQ(com::SaveObject(stream, naming), S_OK);
  uint64_t size = 0;
  EXPECT_EQ(stream->GetSize(&size), S_OK);
  // The size is fixed on purpose: whoever changes what is saved has to think of the streams that
  // exist already.
  EXPECT_EQ(size, 38u);
  // Writing has left the stream at its end, where nothing could be read.
  stream->Seek(0, STREAM_SEEK_SET, nullptr);
  const auto later = New<IMarkcraftSurveyEditorExtension>(CLSID_MarkcraftSurveyEditorExtension);
  EXPECT_EQ(com::LoadObject(stream, later), S_OK);
  // The new object can know this name from the stream alone.
  EXPECT_EQ(later->get_CurrentPointName(name.Out()), S_OK);
  EXPECT_EQ(name, u"SP3");
}

// 0.5 m in metres are 1.6404 US feet.
TEST_F(Naming, APointGetsACoordinateInAnotherSurvey) {
  const Ref<ISurvey> feet = NewSurvey(u"Feet", ProjectedReference(2227));
  const Ref<IKVPoint> point = NewPoint(u"1", 1.85e6, 6e5);
  EXPECT_FALSE(Manage(point, survey)) << "it has one there";
  // From here the position is copied without a question; nobody is set up in this test to answer
  // one.
  EXPECT_EQ(naming->put_PointManagementType(voskSurveyCopyFromGISCoordinate), S_OK);
  const Ref<ICoordinate> copy = Manage(point, feet);
  ASSERT_TRUE(copy);
  // A US survey foot is 1200/3937 m, which makes 6069541.67 of 1.85e6 m. The international foot
  // would give about 12 feet more, far beyond the tolerance.
  EXPECT_NEAR(Number(copy.As<ISurveyCoordinate>(), &ISurveyCoordinate::get_Easting), 1.85e6 * 3937 / 1200,
              0.01);
  Variant date;
  EXPECT_EQ(copy.As<ISurveyCoordinate>()->get_Date(date.Out()), S_OK);
  EXPECT_TRUE(date.IsNull());
}

// Bases are built in this order, so the database that can be made to fail is there before the
// dataset that uses it, and goes after it.
struct NamingWhileBusy : geodb::testing::BusyDatabase, Naming {};

// A second one would move the point to the middle between both.
TEST_F(NamingWhileBusy, APointWhoseCoordinateCannotBeReadGetsNone) {
  int32_t id = -1;
  NewPoint(u"1", 500, 600).As<ISurveyObject>()->get_ID(&id);
  EXPECT_EQ(naming->put_PointManagementType(voskSurveyCopyFromGISCoordinate), S_OK);
  bool failed = true;
  // Each round lets the database fail a little later: after 1, 11, 21 and so on, until a round
  // ends before its failure is due.
  for (int instruction = 1; failed; instruction += 10) {
    Ref<ISurveyObject> point;
    Ref<ICoordinate> made;
    ASSERT_EQ(Class<ISurveyClass>(u"Point")->GetSurveyObject(id, point.Out()), S_OK);
    // Set after the point has been fetched, so that the failure falls into the call under test and
    // not into its preparation.
    failAfter = instruction;
    naming->ManageSurveyPoint(point.As<ISurveyPoint>(), survey, nullptr, made.Out());
    // A counter that has come down to 0 means the failure took place. The exchange also switches
    // it off before the next point is fetched.
    failed = std::exchange(failAfter, 0) == 0;
    EXPECT_FALSE(made) << instruction;
  }
}

TEST_F(Naming, TheUserChoosesWhereNothingElseHelps) {
  const Ref<ISurvey> other = NewSurvey(u"Other");
  const Ref<IKVPoint> point = NewPoint(u"1", 500, 600), bare = NewPoint(u"2");
  ui::Driver driver;
  // The step is queued before the call that opens the dialog, because that call doesn't return
  // until the dialog is closed.
  driver.Next([&] {
    EXPECT_EQ(ui::Choices(driver.Control(IDC_SURVEYS)).Text(0), u"Roads");
    driver.Picture("coordinate_choice", driver.Active());
    driver.Click(IDC_FROM_SURVEY);
    driver.Key(ui::VK_DOWN);
    EXPECT_FALSE(ui::IsChecked(driver.Control(IDC_FROM_SURVEY))) << "no key goes to the list";
    driver.Click(IDC_FROM_SURVEY);
    driver.Click(ui::IDOK);
  });
  const Ref<ICoordinate> copy = Manage(point, other);
  ASSERT_TRUE(copy);
  EXPECT_EQ(Number(copy.As<ISurveyCoordinate>(), &ISurveyCoordinate::get_Northing), 600);

  EXPECT_EQ(naming->put_PointManagementType(voskSurveyCopyFromOwnerSurvey), S_OK);
  // The second point has no coordinate to copy from its own project, so that choice is grey and
  // typing by hand is proposed.
  driver.Next([&] {
    EXPECT_FALSE(ui::IsWindowEnabled(driver.Control(IDC_FROM_SURVEY)));
    EXPECT_TRUE(ui::IsChecked(driver.Control(IDC_BY_HAND)));
    driver.Key(ui::VK_ESCAPE);
  });
  EXPECT_FALSE(Manage(bare, other));
  // Without this a dialog that didn't open would go unnoticed, as the checks in its step wouldn't
  // have run.
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

// Work for the other process, which opens the file by itself. There is no WHERE, so each point in
// the table is moved.
bool MovePoints() {
  Ref<IHostWorkspace> workspace;
  return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                 ->Open(geodb::testing::FilePath().get(), nullptr, workspace.Out()) == S_OK &&
         workspace->ExecuteSQL(String(u"UPDATE SDB_1__Point SET Y = 601").get()) == S_OK;
}
// A base of its own, so that it can stand before the fixture and be built before the dataset is.
struct Colleague {
  survey_testing::OtherProcess colleague{u"Pellion.exe", MovePoints};
};
struct NamingBesideColleague : Colleague, Naming {};

TEST_F(NamingBesideColleague, APointIsCopiedFromWhereItIsWhenTheUserHasChosen) {
  const Ref<ISurvey> other = NewSurvey(u"Other");
  const Ref<IKVPoint> point = NewPoint(u"1", 500, 600);
  ui::Driver driver;
  driver.Next([&] {
    driver.Click(IDC_FROM_POSITION);
    // The point moves while the dialog is open. The copy must have 601, so the position has to be
    // read after the choice and not taken from before it.
    EXPECT_TRUE(colleague.Work());
    driver.Click(ui::IDOK);
  });
  const Ref<ICoordinate> copy = Manage(point, other);
  ASSERT_TRUE(copy);
  EXPECT_EQ(Number(copy.As<ISurveyCoordinate>(), &ISurveyCoordinate::get_Northing), 601);
}

}  // namespace
}  // namespace markcraft
