/*
 * Works the property pages for surveys, datasets and feature classes the way a user does, with
 * clicks, keys and typed text. Each test hands its steps to driver.Next and then opens the window
 * with Show or DoModal, which returns once the window is closed. Steps nested in others are for
 * the message or dialog that a later click brings up, so they have to be queued before that click.
 * Afterwards the objects behind the page are asked what was really kept. The locking tests use a
 * server workspace, and the last test opens the zoom dialog without a page around it.
 */
#include <gtest/gtest.h>

#include "fieldpages/places/zoom_extent_dialog.h"
#include "fieldpages/resource_ids.h"
#include "fieldpages/state_pictures.h"
#include "fieldpages/testing/survey_database.h"
#include "linework/testing/cogo_dataset.h"
#include "os/files.h"
#include "os/text.h"

namespace {

using namespace fieldpages;
using namespace fieldpages::testing;

class Pages : public Sheets {
 protected:
  // Declared before the dataset, whose initializer uses it.
  Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
};

// Enter presses the button without leaving the field.
TEST_F(Pages, NamesTypedLastAreTaken) {
  const auto definition = New<ISurveyDefEdit>(CLSID_SurveyDef);
  definition->put_Name(String(u"Project1").get());
  driver.Next([&] {
    Picture("survey_name");
    EXPECT_EQ(ui::GetFocus(), driver.Control(IDC_NAME));
    // An empty name is refused: the message appears, the page stays and the old name returns to
    // the field.
    Replace(IDC_NAME, u"");
    driver.Answer(ui::IDOK);  // "Please enter a valid survey project name."
    PressEnter();
    EXPECT_EQ(driver.Text(IDC_NAME), u"Project1");
    // Takes the place of the name that came back, so that name has to be selected; otherwise the
    // two would run together. The blank at the end is cut when the name is kept.
    driver.Type(u"Harbour ");
    // The first Enter goes on to the second page, the next one finishes the wizard.
    PressEnter();
    PressEnter();
  });
  EXPECT_TRUE(Show({CLSID_SurveyGeneralPP, CLSID_SurveySRPP}, {definition.As<IUnknown>()},
                   voskSurveyPropertyDlgWizard));
  String name;
  EXPECT_EQ(definition->get_Name(name.Out()), S_OK);
  EXPECT_EQ(name, u"Harbour") << "lists would show two such names alike";
}

TEST_F(Pages, DatasetsNeedAName) {
  const auto definition = New<ISurveyDatasetDefEdit>(CLSID_SurveyDatasetDef);
  definition->put_Name(String(u"SurveyDataset1").get());
  driver.Next([&] {
    // The first two are empty once trimmed and get the request for a name. "Mill Lane" fails for
    // its blank and "7Mill" for its first digit, and both get the rule.
    for (const char16_t* name : {u"", u"  ", u"Mill Lane", u"7Mill"}) {
      Replace(IDC_NAME, name);
      driver.Next([&] {
        EXPECT_EQ(driver.Text(), os::Trim(name).empty()
                                     ? u"Please enter a valid survey dataset name."
                                     : u"The name of a survey dataset begins with a letter and has letters, "
                                       u"digits and underscores only.");
        driver.Click(ui::IDOK);
      });
      driver.Click(kNext);
      // The name field is on the first page, so while it is visible the wizard hasn't moved on.
      EXPECT_TRUE(ui::IsWindowVisible(driver.Control(IDC_NAME)));
    }
    PressEscape();
  });
  Show({CLSID_SurveyDatasetGeneralPP, CLSID_SurveyDatasetSRPP},
       {definition.As<IUnknown>(), workspace.As<IUnknown>()}, voskSurveyPropertyDlgWizard);
}

// They load when they open.
TEST_F(Pages, CanBeRefreshedBeforeTheyOpen) {
  EXPECT_EQ(sheet->AppendPage(CLSID_SurveyDatasetModelsPP, VARIANT_FALSE), S_OK);
  // No Show follows, so the page is refreshed without a window.
  EXPECT_EQ(sheet->RefreshPage(0), S_OK);
}

TEST_F(Pages, SurveysKeepTheirNameWhenAnotherHasTheNewOne) {
  const Ref<ISurvey> roads = NewSurvey(dataset, u"Roads");
  NewSurvey(dataset, u"Rails");
  driver.Next([&] {
    Replace(IDC_NAME, u"Rails");
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"Survey project with that name already exists in the survey dataset.");
      driver.Click(ui::IDOK);
    });
    // The refused name keeps the sheet open and brings back the stored one, so there is still a
    // field to type the next name into.
    driver.Click(kOk);
    EXPECT_EQ(driver.Text(IDC_NAME), u"Roads");
    Replace(IDC_NAME, u"Streets");
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show({CLSID_SurveyGeneralPP}, {roads.As<IUnknown>()}));
  EXPECT_EQ(NameOf(roads), u"Streets");
}

TEST_F(Pages, FeatureClassesBelongToOneDataset) {
  const Ref<ISurveyDataset> other = NewDataset(workspace, u"Other");
  const Ref<IHostTable> houses = NewTable(workspace, u"Houses", hostGeometryPolygon);
  NewTable(workspace, u"Fences", hostGeometryPolyline);
  // Asks the dataset itself and not the page, so it shows what was written when the sheet closed.
  const auto related = [&](ISurveyDataset* one) {
    VARIANT_BOOL is = VARIANT_FALSE;
    EXPECT_EQ(com::Query<IFeatureClassConnectivity>(one)->IsRelatedClass(houses.As<IHostFeatureClass>(), &is),
              S_OK);
    return is != VARIANT_FALSE;
  };
  driver.Next([&] {
    EXPECT_EQ(List(IDC_CLASSES)->Text(0, 0), u"Houses");
    ClickRow(IDC_CLASSES, 0);
    Picture("feature_classes");
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show({CLSID_SurveyDatasetFCLinkPP}, {dataset.As<IUnknown>()}));
  EXPECT_TRUE(related(dataset));

  sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
  driver.Next([&] {
    EXPECT_EQ(BoxOf(List(IDC_CLASSES), 0), kFixed) << "it is another one's";
    // A click on a fixed box changes nothing. The class can't be taken away from its dataset on
    // this page.
    ClickRow(IDC_CLASSES, 0);
    EXPECT_EQ(BoxOf(List(IDC_CLASSES), 0), kFixed);
    // Queued for the message that the request for help brings up.
    driver.Answer(ui::IDOK);  // there is no help to show
    driver.RightClick(driver.Control(IDC_CLASSES), {20, 60});
    EXPECT_EQ(ui::HelpRequests().back().command, ui::HELP_CONTEXTMENU);
    PressEscape();
  });
  Show({CLSID_SurveyDatasetFCLinkPP}, {other.As<IUnknown>()});

  // From the class's side it can change over.
  sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
  driver.Next([&] {
    ui::Choices datasets(driver.Control(IDC_DATASETS));
    EXPECT_EQ(datasets.Text(datasets.Selected()), u"Demo");
    Picture("feature_class_dataset");
    ui::FocusControl(driver.Control(IDC_DATASETS));
    // Moves the choice from Demo to the other dataset. The answer after it is for the message that
    // the click on OK raises.
    driver.Key(ui::VK_DOWN);
    driver.Answer(ui::IDOK);
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show({CLSID_FeatureClassSDSLinkPP}, {houses.As<IUnknown>()}));
  EXPECT_FALSE(related(dataset));
  EXPECT_TRUE(related(other));
}

// A page that is open shows what was there before.
TEST_F(Pages, FeatureClassesThatAnotherDatasetHasTakenStayThere) {
  const auto other = NewDataset(workspace, u"Other").As<IFeatureClassConnectivity>();
  const auto houses = NewTable(workspace, u"Houses", hostGeometryPolygon).As<IHostFeatureClass>();
  const auto demo = dataset.As<IFeatureClassConnectivity>();
  ASSERT_EQ(demo->Add(houses), S_OK);
  driver.Next([&] {
    // Changes the datasets behind the open page. Its box still shows the class as belonging to
    // Demo.
    EXPECT_EQ(demo->Remove(houses), S_OK);
    EXPECT_EQ(other->Add(houses), S_OK);
    // Clearing the box asks for a removal that has already happened. OK must not take the class
    // from the other dataset, which has it by now.
    ClickRow(IDC_CLASSES, 0);
    EXPECT_EQ(BoxOf(List(IDC_CLASSES), 0), kClear);
    driver.Answer(ui::IDOK);
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show({CLSID_SurveyDatasetFCLinkPP}, {dataset.As<IUnknown>()}));
  VARIANT_BOOL related = VARIANT_FALSE;
  EXPECT_EQ(other->IsRelatedClass(houses, &related), S_OK);
  EXPECT_TRUE(related);
}

using Locking = Sheets;

TEST_F(Locking, SurveysOfManyUsersAreLocked) {
  const Ref<ISurvey> survey = NewSurvey(NewDataset(NewServerWorkspace()), u"Roads");
  const auto lock = survey.As<ISurveyLock>();
  // The words before the x's have 14 characters, so the whole comment has 255.
  const std::u16string longest = u"until Friday, " + std::u16string(255 - 14, u'x');
  driver.Next([&] {
    driver.Click(IDC_LOCKED);
    // Types 257 characters. The two at the end are cut, and the stored comment equals longest.
    Replace(IDC_LOCK_COMMENT, longest + u"xx");
    // Locks at once with the sheet still open, so the page can show who holds the lock.
    driver.Click(kApply);
    EXPECT_TRUE(driver.Text(IDC_LOCKED_BY).starts_with(u"anna"));
    Picture("locking");
    driver.Click(kOk);
  });
  EXPECT_TRUE(Show({CLSID_SurveyLockingPP}, {survey.As<IUnknown>()}));
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  String comment;
  EXPECT_EQ(lock->get_LockState(&state), S_OK);
  EXPECT_EQ(state, voskSurveyLockStateCurrentUser);
  EXPECT_EQ(lock->get_Comment(comment.Out()), S_OK);
  EXPECT_EQ(comment, longest);
}

// Nobody has it, but the file can't be written.
TEST_F(Locking, RefusalsTellTheirReason) {
  NewSurvey(NewDataset(NewServerWorkspace()), u"Roads");
  // Comes before the workspace is opened again, so the survey below is reached through a file that
  // is read-only from the start.
  ASSERT_TRUE(os::SetReadOnly(FilePath().str(), true).ok());
  const Ref<IHostWorkspace> workspace = OpenServerWorkspace();
  Ref<IHostEnumDataset> datasets;
  Ref<IHostDataset> dataset;
  Ref<ISurvey> survey;
  ASSERT_EQ(ExtensionOf(workspace)->get_SurveyDatasets(datasets.Out()), S_OK);
  ASSERT_EQ(datasets->Next(dataset.Out()), S_OK);
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Roads").get(), survey.Out()), S_OK);
  driver.Next([&] {
    driver.Click(IDC_LOCKED);
    driver.Next([&] {
      EXPECT_TRUE(driver.Text().ends_with(u"is read-only.")) << os::ToUtf8(driver.Text());
      driver.Click(ui::IDOK);
    });
    driver.Click(kApply);
    // The lock wasn't set, so the box must not go on claiming it.
    EXPECT_FALSE(ui::IsChecked(driver.Control(IDC_LOCKED)));
    PressEscape();
  });
  Show({CLSID_SurveyLockingPP}, {survey.As<IUnknown>()});
}

// Adds a driver for windows to a dataset that can make points and measurements.
struct Constructed : package_testing::CogoDataset {
  ui::Driver driver;
};

TEST_F(Constructed, SurveysFitAroundTheirPoints) {
  NewPoint(u"B", 1300, 2400);
  // The direction starts at A and has no second point. It is drawn and stored, yet the bounds
  // expected below are those of A and B alone.
  const auto direction = Measure(NewPoint(u"A", 1000, 2000), {}, 50, package_testing::kNone,
                                 package_testing::kNone, voskSurveyCOGOMeasurementDirection);
  EXPECT_EQ(direction.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
  EXPECT_EQ(direction.As<ISurveyObject>()->Store(), S_OK);
  Ref<IHostSpatialReference> reference;
  ASSERT_EQ(dataset.As<IHostSpatialDataset>()->get_SpatialReference(reference.Out()), S_OK);
  driver.Next([&] {
    driver.Click(IDC_FIT);
    // West and east come from A at 1000 and B at 1300, south and north from their 2000 and 2400.
    EXPECT_EQ(driver.Text(IDC_XMIN) + u" " + driver.Text(IDC_XMAX), u"1000 1300");
    EXPECT_EQ(driver.Text(IDC_YMIN) + u" " + driver.Text(IDC_YMAX), u"2000 2400");
    driver.Click(ui::IDCANCEL);
  });
  // Gets an empty extent, so the numbers in the fields after the click on Fit come from the
  // survey's points.
  ZoomExtentDialog(reference, {}, survey).DoModal(0);
}

}  // namespace
