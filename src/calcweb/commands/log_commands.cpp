/*
 * Carries out the commands that show parts of the network. The log's selection and the datum
 * points take the same path: they become a result set definition, which ShowInExplorer displays in
 * the survey editor. The toolbar and the options go through the application's own bar and property
 * sheet instead. Commands without a network or a bar to act on mostly do nothing and return S_OK,
 * so that a click then isn't reported as a failure.
 */
#include "calcweb/commands/log_commands.h"

#include "calcweb/choice.h"
#include "calcweb/command_bars.h"
#include "calcweb/shown_objects.h"
#include "com/module.h"
#include "common/editing/show_in_explorer.h"
#include "common/layers/survey_layers.h"
#include "common/map/map_document.h"
#include "idl/sheetbox.h"
#include "ui/dialogs/dialog.h"

namespace calcweb {
namespace {

constexpr common::CommandTexts kLog =
    Texts(u"Benchwise_ShowComputationLog", IDS_LOG, IDS_LOG_TIP, IDS_LOG_MESSAGE, 4005, IDB_LOG);
constexpr common::CommandTexts kDatumPoints =
    Texts(u"Benchwise_ShowDatumPoints", IDS_DATUM_POINTS, IDS_DATUM_POINTS_TIP, IDS_DATUM_POINTS_MESSAGE,
          4006, IDB_DATUM_POINTS);
constexpr common::CommandTexts kEditorBar =
    Texts(u"Benchwise_SurveyEditorToolBarCommand", IDS_EDITOR_BAR, IDS_EDITOR_BAR_TIP, IDS_EDITOR_BAR_MESSAGE,
          4010, IDB_EDITOR_BAR);
constexpr common::CommandTexts kOptions =
    Texts(u"Benchwise_Properties", IDS_OPTIONS, IDS_OPTIONS_TIP, IDS_OPTIONS_MESSAGE, 4000);

void Tell(ui::HWND owner, int text, int title) {
  const os::Resources& texts = os::ModuleResources();
  ui::MessageBox(owner, texts.String(text), texts.String(title), ui::MB_OK | ui::MB_ICONINFORMATION);
}

// Gives 0 without an application or when the call leaves the handle unset; a message box then has
// no owner.
ui::HWND MainWindow(IHostApplication* application) {
  int32_t window = 0;
  if (application) application->get_hWnd(&window);
  return static_cast<ui::HWND>(window);
}

}  // namespace

// ---- log

LogCommand::LogCommand() : NetworkCommand(kLog) {}

HRESULT LogCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  return com::Answer(HasNetwork() && CanEdit(editor()), Enabled);
}
HRESULT LogCommand::OnClick() { return network() ? network()->Open() : S_OK; }

// A constexpr object at namespace scope has internal linkage by default. The extern declaration in
// the header changes that for these two, so that other sources can instantiate
// ShowSelectionCommand with them.
constexpr SelectionView kShowDetails = {.texts = Texts(u"Benchwise_ShowDetails", IDS_SHOW_DETAILS,
                                                       IDS_SHOW_DETAILS_TIP, IDS_SHOW_DETAILS_MESSAGE, 4007),
                                        .mode = voskSurveyRSViewDetail};
constexpr SelectionView kShowList = {
    .texts = Texts(u"Benchwise_ShowList", IDS_SHOW_LIST, IDS_SHOW_LIST_TIP, IDS_SHOW_LIST_MESSAGE, 4008),
    .mode = voskSurveyRSViewList};

HRESULT ShowLogSelection(ISurveyEditor* editor, IComputationNetworkAnalyst* network,
                         voskSurveyResultSetViewMode mode) {
  com::Ref<IResultSetDef> selection;
  if (!editor || !network) return S_OK;
  const HRESULT result = network->get_Selection(selection.Out());
  const auto definition = selection.As<IMultiObjectResultSetDef>();
  if (FAILED(result) || !definition) return E_FAIL;
  // S_FALSE counts as success, so the FAILED test above lets it through. The user is told that not
  // all can be shown, and the rest is shown after the box closes.
  if (result == S_FALSE) Tell(0, IDS_NOT_ALL_SHOWN, IDS_NOT_ALL_SHOWN_TITLE);
  RETURN_IF_FAILED(definition->put_CombinedResult(VARIANT_FALSE));
  return common::ShowInExplorer(editor, os::Text(IDS_RESULT_SET), definition, mode);
}

// ---- datum points

DatumPointsCommand::DatumPointsCommand() : NetworkCommand(kDatumPoints) {}

HRESULT DatumPointsCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  return com::Answer(HasNetwork() && CanEdit(editor()), Enabled);
}

// A click that arrives while an earlier one is still at work returns S_OK at once. The result is
// held in a variable so that the flag is cleared before returning, after a failure as well; left
// set, it would make every later click do nothing.
HRESULT DatumPointsCommand::OnClick() {
  if (showing_ || !network()) return S_OK;
  showing_ = true;  // its box lets other clicks through
  const HRESULT result = com::Guard([&] { return ShowDatumPoints(); });
  showing_ = false;
  return result;
}

// Walks from the network to its survey, and from there to both the dataset, which the result set
// needs, and the dependency, which knows the points. A missing link ends the walk with E_FAIL,
// even if the call itself succeeded.
HRESULT DatumPointsCommand::ShowDatumPoints() {
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IComputationDependency> dependency;
  com::Ref<IDorovaVovereData> points;
  com::Ref<IMultiObjectResultSetDef> definition;
  int32_t count = 0;
  if (FAILED(network()->get_NetworkSurvey(survey.Out())) || !survey) return E_FAIL;
  if (FAILED(survey->get_SurveyDataset(dataset.Out())) || !dataset) return E_FAIL;
  if (FAILED(survey->get_ComputationDependency(dependency.Out())) || !dependency) return E_FAIL;
  if (FAILED(dependency->get_DatumPoints(points.Out())) || !points) return E_FAIL;
  points->get_Count(&count);
  // The count is signed. Without the lower bound, -1 would turn into a huge unsigned size; with
  // it, the vector is empty and the loop doesn't run.
  std::vector<LogObject> objects(static_cast<std::size_t>(std::max(count, 0)));
  for (int32_t i = 0; i < count; ++i) {
    LogObject& object = objects[i];
    // One unreadable point ends the command, so a list with gaps is never shown as if it were
    // complete.
    RETURN_IF_FAILED(points->Data(i, &object.classId, &object.id, nullptr));
  }
  // Having no datum points is an answer, not an error: the user is told, and the explorer keeps
  // what it shows.
  if (objects.empty()) {
    Tell(MainWindow(application()), IDS_NO_DATUM, IDS_NO_DATUM_TITLE);
    return S_OK;
  }
  RETURN_IF_FAILED(DefineResultSet(dataset, objects, &definition));
  return common::ShowInExplorer(editor(), os::Text(IDS_RESULT_SET), definition, voskSurveyRSViewList);
}

// ---- toolbar of the survey editor

EditorBarCommand::EditorBarCommand() : NetworkCommand(kEditorBar) {}

// The answer is set to false before the bar is looked up, so a missing bar reads as unchecked with
// S_OK.
HRESULT EditorBarCommand::get_Checked(VARIANT_BOOL* Checked) {
  if (!Checked) return E_POINTER;
  *Checked = VARIANT_FALSE;
  const com::Ref<IHostFrameworkFacet2> bar = FindBar(application(), CLSID_SurveyEditorToolbar);
  return bar ? bar->IsVisible(Checked) : S_OK;
}
// Asks the bar itself whether it is visible instead of keeping a flag, so the toggle stays right
// when the bar was closed by other means.
HRESULT EditorBarCommand::OnClick() {
  const com::Ref<IHostFrameworkFacet2> bar = FindBar(application(), CLSID_SurveyEditorToolbar);
  VARIANT_BOOL visible = VARIANT_FALSE;
  if (!bar) return S_OK;
  bar->IsVisible(&visible);
  return bar->Dock(visible ? hostDockHide : hostDockShow, nullptr);
}

// ---- options

OptionsCommand::OptionsCommand() : NetworkCommand(kOptions) {}

// Depends on survey layers in the focus map, not on an edit session, so the options can be reached
// before editing starts.
HRESULT OptionsCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  return com::Guard(
      [&] { return com::Answer(!common::SurveyLayers(common::FocusMapOf(application())).empty(), Enabled); });
}

HRESULT OptionsCommand::OnClick() {
  com::Ref<IPropertyDlg> sheet;
  VARIANT_BOOL ok = VARIANT_FALSE;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet));
  RETURN_IF_FAILED(sheet->AddObject(network()));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_ComputationNetworkGeneralPP, VARIANT_FALSE));
  const com::String title(os::Text(IDS_OPTIONS_TITLE));
  // How the sheet was closed isn't passed on: OK and Cancel both end in S_OK. Failures while the
  // sheet is being built are returned before it opens.
  sheet->DoModal(voskSurveyPropertyDlgTabbed, static_cast<int32_t>(MainWindow(application())), title.get(),
                 voskSurveyDlgStartupCenterScreen, 0, 0, &ok);
  return S_OK;
}

}  // namespace calcweb
