// Survey points in the map editor's own window, while they are being edited.
#pragma once

#include "common/commands/survey_extensions.h"
#include "common/controls/testing/grid_text.h"
#include "common/packages/testing/package_dataset.h"
#include "host/map_window/map_editor.h"
#include "host/testing/map_steps.h"
#include "idl/calcweb.h"
#include "idl/host_names.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"
#include "os/locale.h"
#include "os/text.h"
#include "ui/dialogs/hosted_control.h"

namespace markcraft {

using namespace package_testing;

// A test stores its points, calls Start once and then works in the window. ASSERT in a void helper
// leaves only that helper, so the test itself goes on after such a failure.
struct EditedPoints : PackageDataset {
  using PackageDataset::PackageDataset;
  ~EditedPoints() override {
    // A test that never called Start has no editor to stop.
    if (!started) return;
    editor.application().editor().StopEditing(VARIANT_FALSE);
    editor.Stop();
  }

  // When the data is there: all of it is shown.
  void Start() {
    // Fixed, so that the number texts which the tests compare don't depend on the machine's
    // settings.
    os::SetUserLocale(os::Locale::Of("en-GB"));
    Ref<IHostName> name;
    // Set before the editor starts, so that the destructor also cleans up after a start that
    // failed halfway.
    started = true;
    ASSERT_EQ(editor.Start(), S_OK);
    ASSERT_EQ(dataset->GetFullName(name.Out()), S_OK);
    ASSERT_EQ(editor.AddData(name), S_OK);
    ASSERT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
    driver.Idle();
  }
  // In the box "Network:".
  void Choose(const Ref<ISurvey>& project) {
    // The project is set at the extension itself, without any clicks in the box.
    Ref<IComputationNetworkAnalyst> network;
    ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_Benchwise, &network), S_OK);
    ASSERT_EQ(network->putref_NetworkSurvey(project), S_OK);
  }
  void ZoomTo(double x0, double y0, double x1, double y1) {
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    extent->PutCoords(x0, y0, x1, y1);
    ASSERT_EQ(editor.ZoomTo(extent), S_OK);
    driver.Idle();
  }

  template <class I>
  Ref<I> Extension(const CLSID& clsid) {
    // The search has two stages: the application gives the survey editor, and its own extension
    // manager gives the extension.
    Ref<ISurveyEditor> surveys;
    Ref<IHostExtension> extension;
    Ref<IHostIdentifier> identifier;
    EXPECT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys),
              S_OK);
    common::CreateUID(clsid, &identifier);
    surveys.As<ISurveyEditorExtensionManager>()->FindExtension(identifier, extension.Out());
    return extension.As<I>();
  }
  Ref<IHostFrameworkFacet> ItemOf(const CLSID& command) {
    // Run, Pick and IsCurrent all find their commands here, by class ID in the document's command
    // bars, so the editor has to be started.
    Ref<IHostCommandBars> bars;
    Ref<IHostIdentifier> clsid;
    Ref<IHostFrameworkFacet> item;
    editor.application().document().get_CommandBars(bars.Out());
    EXPECT_EQ(common::CreateUID(command, &clsid), S_OK);
    EXPECT_EQ(bars->Find(Variant(clsid.get()), VARIANT_TRUE, VARIANT_FALSE, item.Out()), S_OK);
    return item;
  }
  HRESULT Run(const CLSID& clsid) {
    // Steps for the dialogs that a command opens have to be queued before this call, since OnClick
    // may not return until they are closed.
    Ref<IHostCommand> command;
    VARIANT_BOOL enabled = VARIANT_FALSE;
    EXPECT_EQ(ItemOf(clsid)->get_Command(command.Out()), S_OK);
    EXPECT_EQ(command->get_Enabled(&enabled), S_OK);
    EXPECT_TRUE(enabled);
    const HRESULT result = command->OnClick();
    driver.Idle();
    // A step that is left over means that an expected dialog didn't come.
    EXPECT_EQ(driver.StepsLeft(), 0u);
    return result;
  }
  // The next unit in the options' list, or the one before.
  void ChooseUnit(voskSurveyUOMType type, ui::UINT key) {
    driver.Next([=, this] {
      // The list for a unit type has the control ID 1000 plus that type.
      driver.Click(driver.Control(1000 + type));
      driver.Key(key);
      driver.Key(ui::VK_RETURN);
      driver.Click(driver.Control(201));  // OK
    });
    EXPECT_EQ(Run(CLSID_OptionsCommand), S_OK);
  }
  void Pick(const CLSID& tool) {
    EXPECT_EQ(editor.application().put_CurrentTool(ItemOf(tool)), S_OK);
    driver.Idle();
  }
  bool IsCurrent(const CLSID& tool) {
    Ref<IHostFrameworkFacet> item;
    editor.application().get_CurrentTool(item.Out());
    Ref<IHostCommand> current, command;
    // There may be no current tool, which counts as false. Otherwise the commands behind the items
    // are compared, not the items themselves.
    if (item) item->get_Command(current.Out());
    ItemOf(tool)->get_Command(command.Out());
    return current && com::SameObject(current, command);
  }
  void ClickMap(double x, double y) {
    // The place is given in map coordinates. The pointer goes there before the click, so that a
    // tool which follows the pointer has seen the move.
    driver.MoveTo(editor.mapWindow(), host::testing::At(editor, x, y));
    driver.Click(editor.mapWindow(), host::testing::At(editor, x, y));
  }
  // In the explorer.
  void ShowForm(const Ref<IKVPoint>& point) {
    Ref<ISurveyEditor> surveys;
    const auto shown = New<ISingleObjectResultSetDef>(CLSID_SingleObjectResultSetDef);
    ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys),
              S_OK);
    ASSERT_EQ(shown->SetObject(String(u"XY-Point").get(), point.As<ISurveyObject>()), S_OK);
    // A result set of just this object in the detail view is what makes the explorer show its
    // form.
    ASSERT_EQ(surveys->NewResultSet(nullptr, shown, voskSurveyRSViewDetail, nullptr), S_OK);
    ASSERT_EQ(surveys.As<ISurveyExplorer>()->Open(), S_OK);
    driver.Idle();
  }
  // 0: no field of the form has this text.
  ui::HWND FieldWith(std::u16string_view text, ui::HWND within = 0) {
    // Searches depth first, from the editor's main window unless `within` is given. A hidden
    // window is skipped with all its children, so texts on hidden pages aren't found.
    for (const ui::HWND child : ui::ChildWindows(within ? within : editor.hwnd())) {
      if (!ui::IsWindowVisible(child)) continue;
      if (ui::GetWindowText(child) == text) return child;
      if (const ui::HWND found = FieldWith(text, child)) return found;
    }
    return 0;
  }
  // A new project that computes with these points.
  Ref<ISurvey> NewProjectWith(std::initializer_list<Ref<IKVPoint>> points) {
    Ref<ISurveyClass> adjustments;
    Ref<IComputation> adjustment;
    const Ref<ISurvey> project = NewSurvey(u"Winter");
    // The new project is locked before a computation is created in it.
    EXPECT_EQ(project.As<ISurveyLock>()->Lock(), S_OK);
    EXPECT_EQ(dataset->CreateSurveyClass(String(u"Adjustment").get(), voskSurveySOComputation, nullptr,
                                         nullptr, nullptr, nullptr, nullptr, nullptr, adjustments.Out()),
              S_OK);
    EXPECT_EQ(adjustments.As<IComputationClass>()->NewComputation(project, adjustment.Out()), S_OK);
    // The points still belong to the project they were made in; the input role is what lets this
    // one share them. The relations are added before the computation is stored.
    for (const auto& point : points)
      adjustment.As<IRelsEdit>()->AddRel(point.As<ISurveyObject>(), voskSurveyPointRoleInput, VARIANT_TRUE);
    EXPECT_EQ(adjustment->Store(), S_OK);
    return project;
  }
  void Undo() {
    EXPECT_EQ(editor.application().document().operations().Undo(), S_OK);
    driver.Idle();
  }
  std::u16string NextUndo() {
    Ref<IHostOperation> step;
    String name;
    editor.application().document().operations().get_UndoOperation(step.Out());
    // The name stays empty when there is nothing to undo.
    if (step) step->get_MenuString(name.Out());
    return name.str();
  }

  // "A 1000.0 2000.0; B ..."
  std::string Points() {
    // Gives the easting and northing of the points themselves, which may differ from their current
    // coordinates until they are updated. Each point ends with "; ", the last one too, so expected
    // texts need it as well.
    std::string text;
    Ref<IEnumSurveyObject> all;
    EXPECT_EQ(Class<ISurveyClass>(u"Point")->Search(nullptr, VARIANT_FALSE, all.Out()), S_OK);
    for (Ref<ISurveyObject> object; all->Next(object.Out()) == S_OK && object;) {
      const auto point = object.As<IKVPoint>();
      String name;
      char place[80];
      point->get_Name(name.Out());
      std::snprintf(place, sizeof place, "%s %.3f %.3f; ", os::ToUtf8(name.view()).c_str(),
                    Number(point, &IKVPoint::get_Easting), Number(point, &IKVPoint::get_Northing));
      text += place;
    }
    return text;
  }
  std::string Rows(ui::HWND window, int grid) {
    // The cells of a row are parted by "|" and each row ends with a line break, which is how the
    // tests write what they expect.
    return gridworks::testing::TextOf(ui::GetDlgControl<IUltraGrid>(window, grid), 99, true);
  }

  // Declared before the editor, so it is destroyed after it.
  ui::Driver driver;
  host::MapEditor editor;
  bool started = false;
};

}  // namespace markcraft
