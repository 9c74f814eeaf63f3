/*
 * Orders packages by what they build on, chooses them on the models page and installs them in
 * datasets. The ordering is tested on bare ids. The fixture then builds a chain of three packages,
 * reports on stations on points, and the page tests click through it by row, first for a
 * definition and then for a dataset that exists. The last test leaves the page out and installs
 * into a database that fails at ever later moments. The class order Points, Coordinates, Setups,
 * Readings is shared by the tests that count relations or pick classes by index.
 */
#include <gtest/gtest.h>

#include "common/packages/install.h"
#include "common/packages/model_classes.h"
#include "common/packages/model_order.h"
#include "fieldpages/resource_ids.h"
#include "fieldpages/state_pictures.h"
#include "fieldpages/tests/package_double.h"
#include "geodb/testing/busy_database.h"

namespace {

using namespace fieldpages;
using namespace fieldpages::testing;

// By value the ids rise from Reports over Stations and Photos to Points, against the direction in
// which the packages build on each other. Sorting by id can't pass for the right order.
constexpr GUID kPoints = "{A0000000-0000-0000-0000-000000000000}"_guid;
constexpr GUID kStations = "{50000000-0000-0000-0000-000000000000}"_guid;
constexpr GUID kReports = "{10000000-0000-0000-0000-000000000000}"_guid;
constexpr GUID kPhotos = "{70000000-0000-0000-0000-000000000000}"_guid;

TEST(ModelOrder, ParentsComeFirstAndCirclesAreCut) {
  using Order = std::vector<std::size_t>;
  // The result holds indexes into the input. Photos (1) and Points (3) build on nothing and lead
  // in input order, then comes Stations (2), then Reports (0). Following the parents of the first
  // entry down would give 3, 2, 0, 1 instead.
  EXPECT_EQ(
      common::OrderModels({{kReports, {kStations}}, {kPhotos, {}}, {kStations, {kPoints}}, {kPoints, {}}}),
      (Order{1, 3, 2, 0}));
  // Each is the other's parent, so one link has to be ignored. The first entry keeps its parent
  // ahead of it, hence 1 before 0.
  EXPECT_EQ(common::OrderModels({{kPoints, {kReports}}, {kReports, {kPoints}}}), (Order{1, 0}));
  EXPECT_EQ(common::OrderModels({{kPoints, {kPoints, kPhotos}}}), (Order{0}))
      << "itself and one that isn't there";
}

class Packages : public Sheets {
 protected:
  Packages() {
    points->With(u"Points", voskSurveySOSurveyPoint)->With(u"Coordinates", voskSurveySOCoordinate);
    stations->With(u"Setups", voskSurveySOCompositeMeasurement)
        ->With(u"Readings", voskSurveySOSimpleMeasurement);
    // Appended with the dependent ones first, so the page has to sort them: row 0 is points, row 1
    // stations, row 2 reports.
    for (ISurveyModel* model : std::initializer_list<ISurveyModel*>{reports, stations, points}) {
      models->Append(model);
    }
    points->fields = FieldsOf({NewField(u"Prefix", hostFieldString, true, 10)});
    // This prefix differs from the one in points by case alone. The two packages define three
    // fields, but together they bring two.
    stations->fields =
        FieldsOf({NewField(u"prefix", hostFieldString, true, 10), NewField(u"Scale", hostFieldDouble)});
  }
  using Boxes = std::vector<BoxState>;
  // Reads the boxes from the top row down, so the result compares with a list in the order points,
  // stations, reports.
  Boxes States() {
    Boxes states;
    const ui::ListView* list = List(IDC_PACKAGES);
    for (int row = 0; row < list->RowCount(); ++row) states.push_back(BoxOf(list, row));
    return states;
  }
  // Calls a count getter through its member pointer. The start value of -1 matches no count, so a
  // getter that leaves the number alone fails the caller's comparison as well.
  static int32_t Number(const auto& object, auto get) {
    int32_t number = -1;
    EXPECT_EQ((object.get()->*get)(&number), S_OK);
    return number;
  }

  Ref<PackageDouble> points = com::Make<PackageDouble>(u"Point data", kPoints);
  Ref<PackageDouble> stations =
      com::Make<PackageDouble>(u"Total Station data", kStations, std::vector{kPoints});
  // Names just its direct parent. Points comes in by way of stations, which is what the click on
  // row 2 relies on.
  Ref<PackageDouble> reports = com::Make<PackageDouble>(
      u"Reports with a name that is far longer than any package should have, for surveyors of large sites",
      kReports, std::vector{kStations});
  Ref<ISurveyModelSet> models = New<ISurveyModelSet>(CLSID_SurveyModelSet);
};

TEST_F(Packages, WhatAPackageBuildsOnIsChosenWithIt) {
  const Ref<ISurveyDatasetDefEdit> definition = New<ISurveyDatasetDefEdit>(CLSID_SurveyDatasetDef);
  // Show returns after the sheet has closed, so the steps for the open sheet are handed over
  // first.
  driver.Next([&] {
    EXPECT_EQ(List(IDC_PACKAGES)->Text(0, 0), u"Point data");
    EXPECT_EQ(driver.Text(IDC_PACKAGE_DESCRIPTION), u"Brings Point data.");
    EXPECT_EQ(States(), (Boxes{kClear, kClear, kClear}));
    // Ticking reports ticks its parent and the parent's parent.
    ClickRow(IDC_PACKAGES, 2);
    EXPECT_EQ(States(), (Boxes{kChecked, kChecked, kChecked}));
    Picture("packages");
    // Works the other way, too: without points neither stations nor reports can stay.
    ClickRow(IDC_PACKAGES, 0);
    EXPECT_EQ(States(), (Boxes{kClear, kClear, kClear}));
    // Takes points along and leaves reports out, which makes two packages with two classes each.
    ClickRow(IDC_PACKAGES, 1);
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show({CLSID_SurveyDatasetModelsPP}, {definition.As<IUnknown>(), models.As<IUnknown>()}));
  EXPECT_EQ(Number(definition, &ISurveyDatasetDef::get_SurveyModelCount), 2);
  EXPECT_EQ(Number(definition, &ISurveyDatasetDef::get_SurveyClassDefCount), 4);
  EXPECT_EQ(Number(definition, &ISurveyDatasetDef::get_SurveyFieldCount), 2) << "both bring a prefix";
  // Points own their coordinates, setups their readings and points, readings their points.
  std::vector<int32_t> relations;
  for (int32_t i = 0; i < 4; ++i) {
    Ref<ISurveyClassDef> one;
    ASSERT_EQ(definition->get_SurveyClassDef(i, one.Out()), S_OK);
    relations.push_back(Number(one, &ISurveyClassDef::get_RelCount));
  }
  // In the order Points, Coordinates, Setups, Readings. A relation counts for the class it starts
  // from: Points has its coordinates, Setups has readings and points, Readings has points.
  EXPECT_EQ(relations, (std::vector<int32_t>{1, 0, 2, 1}));
}

// A package added later is as well connected as one that was there from the start.
TEST_F(Packages, DatasetsGetPackagesLater) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<ISurveyDataset> dataset = NewDataset(workspace);
  // Opens the page afresh for each package and compares the boxes before clicking. What an earlier
  // round installed has to come back as kFixed.
  const auto add = [&](int row, Boxes before) {
    sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
    driver.Next([&, row] {
      EXPECT_EQ(States(), before);
      ClickRow(IDC_PACKAGES, row);
      driver.Click(kOk);
    });
    EXPECT_TRUE(Show({CLSID_SurveyDatasetModelsPP}, {dataset.As<IUnknown>(), models.As<IUnknown>()}));
  };
  add(0, {kClear, kClear, kClear});
  add(1, {kFixed, kClear, kClear});
  // Row 0 is installed already, so this click adds nothing and the class count below stays at 4.
  add(0, {kFixed, kFixed, kClear});
  const auto classes = dataset.As<ISurveyClassContainer>();
  int32_t count = 0;
  EXPECT_EQ(classes->get_SurveyClassCount(voskSurveySOAny, &count), S_OK);
  EXPECT_EQ(count, 4);
  Ref<ISurveyClass> setups;
  ASSERT_EQ(classes->get_SurveyClassByName(String(u"Setups").get(), setups.Out()), S_OK);
  String alias;
  EXPECT_EQ(setups->get_AliasName(alias.Out()), S_OK);
  EXPECT_EQ(alias, u"Setups of Total Station data");
  // Points came a round earlier than Setups, Readings in the same round. The relation has to be
  // there in both cases.
  for (const char16_t* name : {u"Points", u"Readings"}) {
    Ref<ISurveyClass> part;
    VARIANT_BOOL related = VARIANT_FALSE;
    ASSERT_EQ(classes->get_SurveyClassByName(String(name).get(), part.Out()), S_OK);
    EXPECT_EQ(setups.As<ISurveyClassConnectivity>()->IsRelatedClass(part, &related), S_OK);
    EXPECT_TRUE(related);
  }
}

// Puts the packages on a database that can be told to fail after a number of instructions.
struct BusyPackages : geodb::testing::BusyDatabase, Packages {};

TEST_F(BusyPackages, ComeWithAllClassesAndRelationsOrNotAtAll) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  common::PackageContent content;
  // Points before stations gives content.classes the order Points, Coordinates, Setups, Readings.
  // The indexes 0, 2 and 3 below depend on it.
  ASSERT_EQ(common::BuildClassDefinitions({points.As<ISurveyModel>(), stations.As<ISurveyModel>()},
                                          &content.classes),
            S_OK);
  bool ended = false;
  // Moves the failure later each round, 500, 1400, 2300 and so on, until an installation finishes
  // before its number is used up.
  for (int instructions = 500; !ended; instructions += 900) {
    SCOPED_TRACE(instructions);
    const Ref<ISurveyDataset> dataset = NewDataset(workspace);
    failAfter = instructions;
    const HRESULT result = common::InstallPackages(dataset, content, {}, [](const std::u16string&) {});
    // A remainder above 0 means that the failure wasn't reached, so this is the last round.
    // Setting it to 0 comes before the checks, which read from the same database.
    ended = std::exchange(failAfter, 0) > 0;
    int32_t count = 0;
    EXPECT_EQ(dataset.As<ISurveyClassContainer>()->get_SurveyClassCount(voskSurveySOAny, &count), S_OK);
    EXPECT_EQ(count, FAILED(result) ? 0 : 4);
    const auto setups = common::FindInstalledClass(dataset, content.classes[2]);
    for (const std::size_t part : {0, 3}) {
      VARIANT_BOOL related = VARIANT_FALSE;
      const auto other = common::FindInstalledClass(dataset, content.classes[part]);
      // After a failed installation there are no Setups to ask, and related stays false, as the
      // next line expects.
      if (setups) setups.As<ISurveyClassConnectivity>()->IsRelatedClass(other, &related);
      EXPECT_EQ(related != VARIANT_FALSE, SUCCEEDED(result));
    }
    // The next round creates its dataset in the same workspace again.
    EXPECT_EQ(dataset->Delete(), S_OK);
  }
}

}  // namespace
