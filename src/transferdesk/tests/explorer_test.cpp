/*
 * Selects points in the survey explorer's lists and checks what the export command writes for
 * them, and whether lists and forms follow an import. A test stores its points, calls Open, then
 * Select, which fills the lists and marks their rows, and then Export, which takes what is marked.
 * BeginDataset exchanges the fixture's dataset and survey, so later points go to the new one. In
 * the last test the database fails at a chosen moment, and the command has to fail with it.
 */
#include "common/commands/survey_extensions.h"
#include "geodb/testing/busy_database.h"
#include "idl/survey_editor.h"
#include "os/numbers.h"
#include "transferdesk/tests/exchange_map.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tree_view.h"

namespace transferdesk::testing {
namespace {

struct Explorer : ExchangeMap {
  // Searches the window and then its children, depth first, for the tree whose first entry is a
  // list of points, such as "Point (2)". Other trees in the editor are passed over; the result is
  // null if none fits.
  static ui::TreeView* FindLists(ui::HWND window) {
    auto* tree = ui::FindHandler<ui::TreeView>(window);
    if (tree && !tree->Children(0).empty() && tree->Get(tree->Children(0)[0]).text.starts_with(u"Point ("))
      return tree;
    for (const ui::HWND child : ui::ChildWindows(window)) {
      if ((tree = FindLists(child))) return tree;
    }
    return nullptr;
  }
  // All points of these classes.
  void Select(std::initializer_list<Ref<ISurveyClass>> classes) {
    // The lists come in the order of the classes, so the index of a class is also that of its list
    // in the tree. The editor must have been started by Open.
    Ref<ISurveyEditor> surveys;
    ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys),
              S_OK);
    const auto definition = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
    definition->put_CombinedResult(VARIANT_TRUE);
    for (const auto& objects : classes)
      ASSERT_EQ(definition->AddDef(String(u"Point").get(), objects, nullptr, nullptr, VARIANT_FALSE), S_OK);
    ASSERT_EQ(surveys->NewResultSet(String(u"All").get(), definition, voskSurveyRSViewList, nullptr), S_OK);
    ASSERT_EQ(surveys.As<ISurveyExplorer>()->Open(), S_OK);
    driver.Idle();
    for (std::size_t list = 0; list < classes.size(); ++list) {
      // Looked up again for each class, so that no pointer or item is held across the clicks of
      // the round before.
      const ui::TreeView* lists = FindLists(editor.hwnd());
      driver.Click(lists->hwnd(), lists->ItemRect(lists->Children(0)[list], true).Center());
      // The click into the rows gives the list view the keyboard; Ctrl+A then marks its rows and
      // nothing elsewhere. The marks in the lists before have to last, as the export of two
      // systems needs both.
      driver.Click(host::testing::FindIn<ui::ListView>(editor.hwnd())->hwnd(), {20, 30});
      driver.Key('A', {ui::VK_CONTROL});
    }
  }
  // Another dataset, in which the next points are.
  void BeginDataset(const char16_t* name, int32_t reference) {
    // Replaces dataset and survey. A class of the old dataset has to be fetched before this call,
    // because Class looks in the current one.
    Ref<IHostIdentifier> clsid;
    Ref<IUnknown> extension;
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    // From 0 to 10,000 km on both axes, which holds UTM values such as 67034.940 and 5517306.740.
    extent->PutCoords(0, 0, 1e7, 1e7);
    common::CreateUID(CLSID_SurveyDatasetExtension, &clsid);
    workspace.As<IHostWorkspaceExtensions>()->FindExtension(clsid, extension.Out());
    ASSERT_EQ(extension.As<ISurveyDatasetExtension>()->CreateSurveyDataset(
                  String(name).get(), ProjectedReference(reference), extent, nullptr, nullptr, dataset.Out()),
              S_OK);
    InstallModel(dataset, CLSID_PointModel);
    survey = NewSurvey(u"Station");
  }
  // The warning is put right behind the usual text, so it has to bring its own line break.
  void Export(const std::u16string& warning = {}) {
    Click(CLSID_SurveyExplorerExportCommand, [&] {
      Picture("explorer_1");
      driver.Click(kNext);
      TypeFile(PathTo(u"points.txt").text());
      for (int page = 0; page < 3; ++page) driver.Click(kNext);
      Finish(u"The data have been exported successfully." + warning);
    });
  }
};

// A is stored without a coordinate and then imported by name together with 1002. The list must
// count two points, not three, and a form that is open during the second import must notice that
// its point has become valid.
TEST_F(Explorer, ShowsWhatAnImportHasStored) {
  AddImportTemplate();
  const Ref<IKVPoint> a = NewPoint(u"A");
  Store(a);
  Open();
  Select({Class<ISurveyClass>(u"Point")});
  const std::u16string file = Write(u"points.txt", "A 400000 5500000 10\n1002 400010 5500000 11\n");
  const auto import = [&] {
    Click(CLSID_CorvaneImportCommand, [&] {
      driver.Click(kNext);
      TypeFile(file);
      for (int page = 0; page < 3; ++page) driver.Click(kNext);
      Finish(u"The data have been imported successfully.");
    });
    driver.Idle();
  };
  // Editing starts first, so that the import becomes a step that Undo can take back.
  ASSERT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
  import();
  const ui::TreeView* lists = FindLists(editor.hwnd());
  EXPECT_EQ(os::ToUtf8(lists->Get(lists->Children(0)[0]).text), "Point (2)");

  // The form of a point that had no place.
  Ref<ISurveyEditor> surveys;
  Ref<ISurveyEditorTool> form;
  voskSurveyObjectDataState state{};
  const auto shown = New<ISingleObjectResultSetDef>(CLSID_SingleObjectResultSetDef);
  Ref<IHostOperationStack> steps;
  ASSERT_EQ(editor.application().document().get_OperationStack(steps.Out()), S_OK);
  // A loses its coordinate again, so the form opened below begins as incomplete.
  ASSERT_EQ(steps->Undo(), S_OK);
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  ASSERT_EQ(shown->SetObject(String(u"XY-Point").get(), a.As<ISurveyObject>()), S_OK);
  ASSERT_EQ(surveys->NewResultSet(nullptr, shown, voskSurveyRSViewDetail, nullptr), S_OK);
  ASSERT_EQ(surveys->get_ActiveTool(form.Out()), S_OK);
  form.As<IActiveObjectDataState>()->get_DataState(&state);
  EXPECT_EQ(state, voskSurveyObjectDataIncomplete);
  import();
  // The form is the same as before the import; opening a new one would prove nothing about the
  // update.
  form.As<IActiveObjectDataState>()->get_DataState(&state);
  EXPECT_EQ(state, voskSurveyObjectDataValid);
  editor.application().editor().StopEditing(VARIANT_FALSE);
}

// They lie at the same place.
TEST_F(Explorer, PointsOfTwoSystemsMeetInOneFile) {
  // A lies on the central meridian of zone 32, 9 degrees east, hence its easting of 500000. For
  // zone 33, whose meridian is at 15 degrees, the same place is 432965.060 m west of the middle:
  // 500000 - 432965.060 = 67034.940. The file must give both points the easting 500000.
  NewPoint(u"A", 500000, 5500000);
  // Fetched now, since BeginDataset exchanges the dataset.
  const Ref<ISurveyClass> first = Class<ISurveyClass>(u"Point");
  Open();
  BeginDataset(u"East", kZone33);
  NewPoint(u"B", 67034.940, 5517306.740);
  Ref<IHostName> name;
  dataset->GetFullName(name.Out());
  editor.AddData(name);
  Select({first, Class<ISurveyClass>(u"Point")});
  driver.Picture("explorer", driver.Active());
  Export();
  const std::string lines = Read(u"points.txt");
  EXPECT_NE(lines.find("A\t500000.000\t5500000.000\t"), lines.npos) << lines;
  EXPECT_NE(lines.find("B\t500000.000\t"), lines.npos) << lines;
}

// Files know points by their names alone.
TEST_F(Explorer, PointsWithOneNameAreToldApartByNobody) {
  // The two points are 500 m apart on each axis and belong to different surveys. The export still
  // succeeds and names one of them as an example.
  NewPoint(u"1", 400000, 5500000);
  survey = NewSurvey(u"Bridge");
  NewPoint(u"1", 400500, 5500500);
  Open();
  Select({Class<ISurveyClass>(u"Point")});
  Export(u"\nDifferent points have the same name, such as 1. Programs that read the file take them for one.");
}

TEST_F(Explorer, ExportsWhatIsSelectedAndNothingElse) {
  constexpr int kPoints = 400;  // more than one line of SQL names
  for (int i = 0; i < kPoints; ++i) NewPoint((u"P" + os::Digits(i)).c_str(), 400000 + i, 5500000);
  Open();
  Select({Class<ISurveyClass>(u"Point")});
  Export();
  const std::string all = Read(u"points.txt");
  // One line end for each of the 400 points and three more, so 403. A point that was lost or
  // written twice changes the number.
  EXPECT_EQ(std::count(all.begin(), all.end(), '\n'), kPoints + 3);

  // No survey isn't every survey.
  Click(CLSID_SurveyExplorerExportCommand, [&] {
    auto* tree = host::testing::FindIn<ui::TreeView>(driver.Active());
    const ui::Rect name = tree->ItemRect(tree->Children(tree->Children(0)[0])[0], true);
    // The check box lies to the left of the survey's name, so the click goes 26 pixels before the
    // text and clears it.
    driver.Click(tree->hwnd(), {name.left - 26, name.Center().y});
    driver.Next([&] {
      EXPECT_EQ(driver.Text(), u"Check at least one survey.");
      driver.Click(ui::IDOK);
    });
    driver.Click(kNext);
    // The page must still be there after the message, so that a survey can be checked.
    EXPECT_TRUE(ui::IsWindowVisible(tree->hwnd()));
    driver.Click(kCancel);
  });
}

// BusyDatabase comes first, so it is in place before Explorer creates its workspace and lasts
// until that is gone.
struct BusyExplorer : geodb::testing::BusyDatabase, Explorer {};

// Selected points of surveys that it missed would be left out of the file.
TEST_F(BusyExplorer, KnowsAllSurveysOrDoesNotBegin) {
  for (const char16_t* name : {u"1", u"2", u"3"}) {
    survey = NewSurvey(name);
    NewPoint(name, 400000, 5500000);
  }
  Open();
  Select({Class<ISurveyClass>(u"Point")});
  // One command is clicked three times, so a failure must not keep it from being used again.
  const auto command = New<IHostCommand>(CLSID_SurveyExplorerExportCommand);
  ASSERT_EQ(command->OnCreate(editor.application().Unknown()), S_OK);
  for (const int instruction : {10, 40, 70}) {
    // Set after Open and Select, which have to work undisturbed. No step is queued for a dialog:
    // OnClick must fail before the wizard opens. The three numbers move the failure to different
    // moments of the reading.
    failAfter = instruction;
    EXPECT_TRUE(FAILED(command->OnClick())) << instruction;
  }
}

}  // namespace
}  // namespace transferdesk::testing
