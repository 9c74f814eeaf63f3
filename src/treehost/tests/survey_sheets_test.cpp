// Surveys with the pages that packages add to their wizard and their properties.
#include "common/packages/point_prefix.h"
#include "fieldpages/resource_ids.h"
#include "fieldstore/testing/other_process.h"
#include "geodb/testing/busy_database.h"
#include "idl/kitbench.h"
#include "idl/linework.h"
#include "idl/markwork.h"
#include "kitbench/resource_ids.h"
#include "treehost/testing/survey_catalog.h"

namespace treehost::testing {
namespace {

// Surveys are made and changed here as a user would, through the wizard and the property sheet,
// and the result is read back through the catalog. A step given to driver.Next is queued before
// the call that opens a window and runs while that call waits; a step queued within it answers a
// box that a later click brings. Derived fixtures add a failing database, a second process or a
// server workspace. Tests that want the stored state first let go of dataset and refresh the
// catalog.
struct SurveySheets : SurveyCatalog {
  explicit SurveySheets(Ref<IHostWorkspace> file = NewWorkspace()) : SurveyCatalog(std::move(file)) {
    Ref<IHostIdentifier> corrections;
    EXPECT_EQ(common::CreateUID(CLSID_SurveyExtensionMeasCorr, &corrections), S_OK);
    EXPECT_EQ(dataset.As<ISurveyContainer>()->RegisterSurveyExtension(corrections), S_OK);
    Select({Names(u"")});
  }
  // Goes through the catalog entry instead of an object the test holds. The count starts at -1, so
  // a read that fails can't pass for a survey without corrections.
  int32_t CorrectionCount(const char16_t* survey) {
    Ref<IHostDataset> object;
    Ref<IHostIdentifier> corrections;
    Ref<ISurveyExtension> extension;
    int32_t count = -1;
    EXPECT_EQ(common::CreateUID(CLSID_SurveyExtensionMeasCorr, &corrections), S_OK);
    EXPECT_EQ(At(survey).As<IHostCatalogDataset>()->get_Dataset(object.Out()), S_OK);
    EXPECT_EQ(object.As<ISurveyExtensionManager>()->FindExtension(corrections, extension.Out()), S_OK);
    EXPECT_EQ(extension.As<ISurveyExtensionMeasCorr>()->get_CustomCorrectionCount(&count), S_OK);
    return count;
  }
  // Needs an open sheet. Stops at the first page that has the control, so tests don't depend on
  // the page's place; if none has it, the loop ends without a failure of its own.
  void TurnToCorrections() {
    for (int page = 0; page < 8 && !driver.Control(IDC_SEA_LEVELS); ++page) NextTab();
  }
  // Down chooses the first one, up none.
  void PressInCorrections(ui::UINT key) {
    ui::FocusControl(driver.Control(IDC_SEA_LEVELS));
    driver.Key(key);
  }

  // Initialised before the constructor's body, which registers the extension on it. While it is
  // set it can keep surveys alive in memory, so tests reset it before they check what was stored.
  Ref<ISurveyDataset> dataset = NewDataset(workspace);
};

// The first wizard chooses a correction on its third page, the second passes the same pages
// untouched. Were the choice kept for the next survey, Project2 would count 1 as well.
TEST_F(SurveySheets, SettingsOfOneSurveyStayItsOwn) {
  driver.Next([&] {
    driver.Click(kNext);
    driver.Click(kNext);
    PressInCorrections(ui::VK_DOWN);
    Picture("new_survey3");
    driver.Click(kNext);
  });
  EXPECT_EQ(Click(CLSID_NewSurveyCmd), S_OK);
  driver.Next([&] {
    for (int page = 0; page < 3; ++page) driver.Click(kNext);
  });
  EXPECT_EQ(Click(CLSID_NewSurveyCmd), S_OK);
  EXPECT_EQ(CorrectionCount(u"Demo/Project1"), 1);
  EXPECT_EQ(CorrectionCount(u"Demo/Project2"), 0);

  Select({u"Demo/Project1"});
  driver.Next([&] {
    for (int page = 1; page <= 4; ++page) {
      Picture("survey_properties" + std::to_string(page));
      NextTab();
    }
    driver.Click(kOk);
  });
  application->ShowProperties();
}

// Whatever the user does afterwards.
TEST_F(SurveySheets, AppliedSettingsAreStored) {
  NewSurvey(dataset, u"Roads");
  At(u"Demo")->Refresh();
  Select({u"Demo/Roads"});
  driver.Next([&] {
    TurnToCorrections();
    PressInCorrections(ui::VK_DOWN);
    driver.Click(kApply);
    driver.Click(kCancel);
  });
  application->ShowProperties();
  // With this reference the survey could stay in memory, and the count would come from the object
  // that the sheet changed, stored or not.
  dataset.Reset();
  At(u"")->Refresh();  // nobody holds the survey any more
  EXPECT_EQ(CorrectionCount(u"Demo/Roads"), 1);
}

// The busy database is the first base, so it is there before the workspace is opened and goes
// after it.
struct BusySheets : geodb::testing::BusyDatabase, SurveySheets {};

// "OK" stores what "Apply" couldn't, however far that had come.
TEST_F(BusySheets, SettingsAreStoredAtTheNextAttempt) {
  constexpr int kMany = 1000000;
  int needed = kMany, corrections = 0;
  NewSurvey(dataset, u"Roads");
  dataset.Reset();
  // The first pass lets everything through and measures how far "Apply" counts failAfter down;
  // later ones fail at points spread over that range. If it took 40, the step is 40 / 8 + 1 = 6
  // and the passes fail after 34, 28, 22, 16, 10 and 4; the next value, -2, ends the loop.
  for (int at = kMany; at > 0; at -= needed / 8 + 1) {
    SCOPED_TRACE(at);
    At(u"")->Refresh();
    Select({u"Demo/Roads"});
    driver.Next([&] {
      TurnToCorrections();
      // The choice changes with each pass. With the same one again, the check would hold even if
      // nothing had been stored.
      PressInCorrections(corrections == 0 ? ui::VK_DOWN : ui::VK_UP);
      failAfter = at;
      driver.Click(kApply);
      if (at == kMany) at = needed = kMany - failAfter;
      // Lifts the failure, so that "OK" has to finish what "Apply" left half done.
      failAfter = 0;
      driver.Click(kOk);
    });
    application->ShowProperties();
    corrections = 1 - corrections;
    At(u"")->Refresh();  // nobody holds the survey any more
    EXPECT_EQ(CorrectionCount(u"Demo/Roads"), corrections);
  }
}

// The next "OK" would store them, and leave valid what was computed without them.
TEST_F(BusySheets, ForgetWhatCannotBeStored) {
  constexpr int kMany = 1000000;
  NewSurvey(dataset, u"Roads");
  dataset.Reset();
  At(u"")->Refresh();
  Select({u"Demo/Roads"});
  driver.Next([&] {
    TurnToCorrections();
    PressInCorrections(ui::VK_DOWN);
    failAfter = kMany;
    driver.Click(kApply);
    // The first "Apply" goes through and shows how much storing takes. With 40 needed, the second
    // one breaks off after 20, in the middle of its work.
    const int needed = kMany - failAfter;
    PressInCorrections(ui::VK_UP);
    failAfter = needed / 2;
    driver.Click(kApply);
    // Queued ahead of "Cancel" for the box that it brings; no steps left after the sheet has
    // closed means that the box did come.
    driver.Next([&] { driver.Click(ui::IDOK); });
    driver.Click(kCancel);
  });
  application->ShowProperties();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // No refresh comes before this second sheet. It changes nothing itself, so had the survey kept
  // the refused "up", this "OK" would store it and the count below would be 0 instead of 1.
  driver.Next([&] { driver.Click(kOk); });
  application->ShowProperties();
  At(u"")->Refresh();
  EXPECT_EQ(CorrectionCount(u"Demo/Roads"), 1);
}

TEST_F(SurveySheets, OthersMayDeleteTheSurveyMeanwhile) {
  const Ref<ISurvey> roads = NewSurvey(dataset, u"Roads");
  At(u"Demo")->Refresh();
  Select({u"Demo/Roads"});
  driver.Next([&] {
    TurnToCorrections();
    PressInCorrections(ui::VK_DOWN);
    EXPECT_EQ(roads->Delete(), S_OK);
    driver.Next([&] {
      EXPECT_TRUE(driver.Text().starts_with(u"'Roads' isn't there any more."));
      driver.Click(ui::IDOK);
    });
    driver.Click(kOk);
  });
  application->ShowProperties();
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

// Sets the angle correction of the project "Roads".
bool CorrectAngles() {
  // Runs in the other process, so it opens the workspace from its file instead of sharing the
  // fixture's objects. The chain stops at the first call that fails, and the false reaches the
  // test through Work.
  Ref<IHostWorkspace> workspace;
  Ref<ISurveyDataset> dataset;
  Ref<ISurvey> roads;
  Ref<IHostIdentifier> clsid;
  Ref<ISurveyExtension> settings;
  return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                 ->Open(FilePath().get(), nullptr, workspace.Out()) == S_OK &&
         ExtensionOf(workspace)->OpenSurveyDataset(String(u"Demo").get(), dataset.Out()) == S_OK &&
         dataset.As<ISurveyContainer>()->get_SurveyByName(String(u"Roads").get(), roads.Out()) == S_OK &&
         common::CreateUID(CLSID_SurveyExtensionCOGOPkg, &clsid) == S_OK &&
         roads.As<ISurveyExtensionManager>()->FindExtension(clsid, settings.Out()) == S_OK &&
         settings.As<ISurveyExtensionCOGOPkg>()->SetAngleCorrection(Variant(0.25)) == S_OK &&
         roads->Store() == S_OK;
}

struct Colleague {
  survey_testing::OtherProcess other{u"Pellion.exe", CorrectAngles};
};

struct SheetsOfTwo : Colleague, SurveySheets {
  SheetsOfTwo() {
    // The extension is registered before Roads is made; CorrectAngles and AngleCorrection both
    // look it up in that survey.
    EXPECT_EQ(common::CreateUID(CLSID_SurveyExtensionCOGOPkg, &clsid), S_OK);
    EXPECT_EQ(dataset.As<ISurveyContainer>()->RegisterSurveyExtension(clsid), S_OK);
    NewSurvey(dataset, u"Roads");
  }
  double AngleCorrection() {
    Ref<IHostDataset> roads;
    Ref<ISurveyExtension> settings;
    Variant angle;
    EXPECT_EQ(At(u"Demo/Roads").As<IHostCatalogDataset>()->get_Dataset(roads.Out()), S_OK);
    EXPECT_EQ(roads.As<ISurveyExtensionManager>()->FindExtension(clsid, settings.Out()), S_OK);
    EXPECT_EQ(settings.As<ISurveyExtensionCOGOPkg>()->GetAngleCorrection(angle.Out(), nullptr), S_OK);
    return angle.dblVal;
  }
  Ref<IHostIdentifier> clsid;
};

// The colleague stores an angle while the sheet is open, then the sheet stores a correction. If
// "OK" wrote back the whole survey as read on opening, the angle of 0.25 would be lost.
TEST_F(SheetsOfTwo, BothKeepTheirSettings) {
  dataset.Reset();
  At(u"")->Refresh();
  Select({u"Demo/Roads"});
  driver.Next([&] {
    TurnToCorrections();
    EXPECT_TRUE(other.Work());
    PressInCorrections(ui::VK_DOWN);
    driver.Click(kOk);
  });
  application->ShowProperties();
  At(u"")->Refresh();
  EXPECT_EQ(CorrectionCount(u"Demo/Roads"), 1);
  EXPECT_EQ(AngleCorrection(), 0.25);
}

// Here the sheet's change meets the colleague's, and "OK" has to say so. Just the angle is
// checked: it must be the colleague's 0.25, not the value that the sheet had read before.
TEST_F(SheetsOfTwo, DontPutFormerValuesBack) {
  constexpr int kScale = 3095;  // on the page of linework
  At(u"Demo")->Refresh();
  Select({u"Demo/Roads"});
  driver.Next([&] {
    for (int page = 0; page < 8 && !driver.Control(kScale); ++page) NextTab();
    EXPECT_TRUE(other.Work());
    ui::FocusControl(driver.Control(kScale));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"0.9996");
    driver.Next([&] {
      EXPECT_TRUE(driver.Text().starts_with(u"Others have changed these properties"));
      driver.Click(ui::IDOK);
    });
    driver.Click(kOk);
  });
  application->ShowProperties();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(AngleCorrection(), 0.25);
}

// As the map editor does.
bool EditWorkspace() {
  // Detach gives up the reference without releasing it, and its pointer makes the result true. The
  // workspace therefore stays open, and its edit session with it, until the process ends.
  Ref<IHostWorkspace> workspace;
  return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                 ->Open(FilePath().get(), nullptr, workspace.Out()) == S_OK &&
         workspace.As<IHostWorkspaceEdit>()->StartEditing(VARIANT_TRUE) == S_OK && workspace.Detach();
}

struct LocalMap {
  survey_testing::OtherProcess other{u"Corvane.exe", EditWorkspace};
};

struct SheetsBesideALocalMap : LocalMap, SurveySheets {};

TEST_F(SheetsBesideALocalMap, TellWhoIsInTheWayAndStayOpen) {
  NewSurvey(dataset, u"Roads");
  At(u"Demo")->Refresh();
  Select({u"Demo/Roads"});
  driver.Next([&] {
    TurnToCorrections();
    EXPECT_TRUE(other.Work());
    PressInCorrections(ui::VK_DOWN);
    driver.Next([&] {
      EXPECT_TRUE(driver.Text().starts_with(u"Another application is editing this workspace."));
      driver.Click(ui::IDOK);
    });
    driver.Click(kApply);
    // Checked before the other process goes, so the box is known to have come from "Apply" and not
    // from the "OK" that follows.
    EXPECT_EQ(driver.StepsLeft(), 0u);
    // Ends the edit session, which EditWorkspace leaves open. The sheet still has its choice, and
    // "OK" stores it without another key.
    other.Kill();
    driver.Click(kOk);
  });
  application->ShowProperties();
  dataset.Reset();
  At(u"")->Refresh();
  EXPECT_EQ(CorrectionCount(u"Demo/Roads"), 1);
}

struct SharedSheets : SurveySheets {
  SharedSheets() : SurveySheets(NewServerWorkspace()) {}
};

// Without the lock the survey's computations can't be told that their settings have changed.
TEST_F(SharedSheets, SettingsAreStoredBeforeTheLockIsGivenBack) {
  const Ref<ISurvey> roads = NewSurvey(dataset, u"Roads");
  const auto lock = roads.As<ISurveyLock>();
  Ref<ISurveyClass> computations;
  Ref<IComputation> computation;
  ASSERT_EQ(dataset->CreateSurveyClass(String(u"Computations").get(), voskSurveySOComputation, nullptr,
                                       nullptr, nullptr, nullptr, nullptr, nullptr, computations.Out()),
            S_OK);
  EXPECT_EQ(Click(CLSID_RegisterAsVersionedCmd), S_OK);
  EXPECT_EQ(lock->Lock(), S_OK);
  EXPECT_EQ(computations.As<IComputationClass>()->NewComputation(roads, computation.Out()), S_OK);
  EXPECT_EQ(computation->Store(), S_OK);
  const std::u16string path = Names(u"") + u"/Roads";
  Select({path});
  driver.Next([&] {
    for (int page = 1; page < 3; ++page) NextTab();
    // The survey is locked, so this click clears the box. The page of the lock comes before the
    // page of corrections: storing the pages in their order would give the lock back first and
    // then change the settings without it.
    driver.Click(IDC_LOCKED);
    NextTab();
    PressInCorrections(ui::VK_DOWN);
    driver.Click(kOk);
  });
  application->ShowProperties();
  // Unknown at first, so that a failed query can't pass for a lock that was given back.
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  EXPECT_EQ(lock->RefreshLockState(), S_OK);
  EXPECT_EQ(lock->get_LockState(&state), S_OK);
  EXPECT_EQ(state, voskSurveyLockStateNone);
  EXPECT_EQ(CorrectionCount(path.c_str()), 1);
}

TEST_F(SharedSheets, APrefixIsStoredWhenTheLockIsGivenBack) {
  constexpr int kPrefix = 1561;
  Ref<ISchema> fields;
  Ref<IHostIdentifier> points;
  String prefix;
  const auto field = geodb::testing::NewField(common::kPointPrefixField.data(), hostFieldString);
  EXPECT_EQ(dataset.As<ISurveyContainer>()->get_SurveySchema(fields.Out()), S_OK);
  EXPECT_EQ(fields->AddField(field, nullptr), S_OK);
  EXPECT_EQ(common::CreateUID(CLSID_SurveyExtensionPointPkg, &points), S_OK);
  EXPECT_EQ(dataset.As<ISurveyContainer>()->RegisterSurveyExtension(points), S_OK);
  const Ref<ISurvey> roads = NewSurvey(dataset, u"Roads");
  EXPECT_EQ(roads.As<ISurveyLock>()->Lock(), S_OK);
  Select({Names(u"") + u"/Roads"});
  driver.Next([&] {
    for (int page = 1; page < 3; ++page) NextTab();
    driver.Click(IDC_LOCKED);
    for (int page = 0; page < 8 && !driver.Control(kPrefix); ++page) NextTab();
    ui::FocusControl(driver.Control(kPrefix));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"R");
    driver.Click(kOk);
    // If "OK" has left the sheet open, this closes it, so that the checks below are reached.
    if (driver.Control(kCancel)) driver.Click(kCancel);
  });
  application->ShowProperties();
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  EXPECT_EQ(common::GetPointPrefix(roads, &prefix), S_OK);
  EXPECT_EQ(prefix, u"R");
  EXPECT_EQ(roads.As<ISurveyLock>()->get_LockState(&state), S_OK);
  EXPECT_EQ(state, voskSurveyLockStateNone);
}

TEST_F(SharedSheets, AZoomExtentIsStoredWhenTheLockIsGivenBack) {
  const Ref<ISurvey> roads = NewSurvey(dataset, u"Roads");
  EXPECT_EQ(roads.As<ISurveyLock>()->Lock(), S_OK);
  Select({Names(u"") + u"/Roads"});
  driver.Next([&] {
    for (int page = 1; page < 3; ++page) NextTab();
    driver.Click(IDC_LOCKED);
    // Applied while the lock is the one thing changed, so the extent is entered after the lock's
    // own page has been applied.
    driver.Click(kApply);
    NextTab(ui::VK_LEFT);
    driver.Next([&] {
      // The first pair gives the list its type, which lets the others be plain braces. The four
      // numbers differ, so an exchanged side would show in the extent.
      for (const auto& [field, value] :
           {std::pair{IDC_XMIN, u"100"}, {IDC_YMIN, u"200"}, {IDC_XMAX, u"300"}, {IDC_YMAX, u"450"}}) {
        ui::FocusControl(driver.Control(field));
        driver.Key('A', {ui::VK_CONTROL});
        driver.Type(value);
      }
      driver.Click(ui::IDOK);
    });
    driver.Click(IDC_ZOOM_EXTENT);
    driver.Click(kOk);
    if (driver.Control(kCancel)) driver.Click(kCancel);
  });
  application->ShowProperties();
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  Ref<IHostEnvelope> extent;
  double left = 0, bottom = 0, right = 0, top = 0;
  ASSERT_EQ(roads.As<IHostSpatialDataset>()->get_Extent(extent.Out()), S_OK);
  ASSERT_EQ(extent->QueryCoords(&left, &bottom, &right, &top), S_OK);
  EXPECT_EQ((std::vector{left, bottom, right, top}), (std::vector{100., 200., 300., 450.}));
  EXPECT_EQ(roads.As<ISurveyLock>()->get_LockState(&state), S_OK);
  EXPECT_EQ(state, voskSurveyLockStateNone);
}

// As the map editor does for the same user.
struct MapEditor {
  // Takes the first dataset that the workspace lists. The references end with the lambda, so the
  // editing lock has to outlast them for the test below.
  survey_testing::OtherProcess other{
      u"Corvane.exe", [] {
        Ref<ISurvey> roads;
        const auto workspace = OpenServerWorkspace();
        Ref<IHostEnumDataset> datasets;
        Ref<IHostDataset> first;
        return ExtensionOf(workspace)->get_SurveyDatasets(datasets.Out()) == S_OK &&
               datasets->Next(first.Out()) == S_OK &&
               first.As<ISurveyContainer>()->get_SurveyByName(String(u"Roads").get(), roads.Out()) == S_OK &&
               roads.As<ISurveyLock>()->StartEditingLock() == S_OK;
      }};
};

struct SheetsBesideAMap : MapEditor, SharedSheets {};

// The survey is already locked when the map begins to edit it. "OK" is refused and leaves the
// sheet open, hence the "Cancel". The count is read without a refresh, so the survey in memory may
// not keep the refused choice either.
TEST_F(SheetsBesideAMap, ChangeNothingWhileTheSurveyIsBeingEdited) {
  const Ref<ISurvey> roads = NewSurvey(dataset, u"Roads");
  EXPECT_EQ(Click(CLSID_RegisterAsVersionedCmd), S_OK);
  EXPECT_EQ(roads.As<ISurveyLock>()->Lock(), S_OK);
  const std::u16string path = Names(u"") + u"/Roads";
  Select({path});
  driver.Next([&] {
    TurnToCorrections();
    EXPECT_TRUE(other.Work());
    PressInCorrections(ui::VK_DOWN);
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"The project is locked or being edited.");
      driver.Click(ui::IDOK);
    });
    driver.Click(kOk);
    driver.Click(kCancel);
  });
  application->ShowProperties();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(CorrectionCount(path.c_str()), 0);
}

}  // namespace
}  // namespace treehost::testing
