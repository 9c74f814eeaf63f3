/*
 * Loads the editor's tools once, picks one that handles an object and takes it through its work on
 * that object. Enter asks the tools in their loaded order and starts them with Begin until one
 * succeeds; active_ then holds that one until Leave. Leave has to come before the next Enter,
 * which otherwise still finds the old tool in active_. The map state and the wish to create
 * features are kept here too, so that a tool started later gets them from Enter.
 */
#include "survey_editor/tool_host.h"

#include "com/errors.h"
#include "com/module.h"
#include "common/categories.h"
#include "common/errors.h"
#include "survey_editor/explorer/properties_tool.h"

namespace survey_editor {
namespace {

std::u16string Problem(const CLSID& clsid) {
  com::Ref<IErrorInfo> error;
  com::String name;
  if (FAILED(com::ProgIDFromCLSID(clsid, &name))) name = com::GuidText(clsid);
  com::GetErrorInfo(&error);
  std::u16string text = name.str();
  if (error) text += u": " + common::DescribeErrorInfo(error);
  return text + u"; ";
}

bool Handles(ISurveyEditorTool* tool, ISurveyObject* object) {
  VARIANT_BOOL handles = VARIANT_FALSE;
  return SUCCEEDED(tool->CanHandle(object, &handles)) && handles;
}

}  // namespace

void ToolHost::Open(ISurveyEditorToolSite* site, ISurveyEditor* editor) {
  site_ = site;
  editor_ = editor;
}

void ToolHost::Close() {
  // Leave may store a last output, so the output is reset only after it.
  Leave(nullptr);
  output_.Reset();
  tools_.clear();
  loaded_ = false;
  editor_ = nullptr;
}

const std::vector<com::Ref<ISurveyEditorTool>>& ToolHost::tools() {
  if (!loaded_ && editor_) Load();
  return tools_;
}

void ToolHost::Load() {
  // Set before the first Create, so that a tool that leads back to tools() meanwhile doesn't start
  // a second load.
  loaded_ = true;
  common::CategoryEnumerator members(CATID_SurveyEditorTools);
  com::Ref<ISurveyEditorTool> tool;
  for (CLSID clsid; members.Next(&tool, &clsid);) {
    // Error information belongs to the thread and outlives a call: without this, a tool that fails
    // silently could be reported with the text of an earlier failure.
    com::SetErrorInfo(nullptr);
    if (SUCCEEDED(tool->Create(site_, editor_))) {
      tools_.push_back(tool);
    } else {
      problems_ += Problem(clsid);
    }
  }
  const com::Ref<PropertiesTool> plain = com::Make<PropertiesTool>();
  if (SUCCEEDED(plain->Create(site_, editor_))) tools_.push_back(plain);
}

com::Ref<ISurveyEditorTool> ToolHost::Find(ISurveyObject* object) {
  for (const com::Ref<ISurveyEditorTool>& tool : tools()) {
    if (Handles(tool, object)) return tool;
  }
  return nullptr;
}

void ToolHost::Enter(ISurveyObject* object, DetailArea* area, bool readOnly, bool focus) {
  if (!object || !area) return;
  for (const com::Ref<ISurveyEditorTool>& tool : tools()) {
    if (Handles(tool, object) && Begin(tool, area, readOnly)) break;
  }
  if (!active_) return;
  SetCreateFeatures(createFeatures_);
  if (focus) FocusForm();
  if (const auto mapTool = map(); mapTool && mapActive_) mapTool->Activate();
}

bool ToolHost::Begin(ISurveyEditorTool* tool, DetailArea* area, bool readOnly) {
  const auto view = com::Query<ISurveyExplorerDetailView>(tool);
  int32_t window = 0, width = 0, height = 0;
  if (!view || FAILED(view->get_hWnd(&window))) return false;
  view->GetInitialSize(&width, &height);
  active_ = tool;
  area->Hold(static_cast<ui::HWND>(window), {width, height});
  tool->put_ReadOnly(readOnly ? VARIANT_TRUE : VARIANT_FALSE);
  readOnly_ = readOnly;
  // E_NOTIMPL counts as success, as a tool may have nothing to initialise. After any other failure
  // the tool is shut down and the area given back, so that Enter can try the next one.
  if (const HRESULT result = tool->Init(); FAILED(result) && result != E_NOTIMPL) {
    active_.Reset();
    tool->Shutdown();
    area->GiveBack();
    return false;
  }
  ui::ShowWindow(static_cast<ui::HWND>(window), ui::SW_SHOWNA);
  return true;
}

void ToolHost::Leave(DetailArea* area) {
  // active_ is emptied first, so that whatever the tool sets off while it ends finds no active
  // tool. Output is fetched before Shutdown; if there is none, the earlier one stays.
  const com::Ref<ISurveyEditorTool> tool = std::exchange(active_, nullptr);
  if (tool) {
    VARIANT_BOOL complete = VARIANT_TRUE;
    com::Ref<IHostArray> output;
    if (SUCCEEDED(tool->Output(output.Out())) && output) output_ = output;
    if (const auto mapTool = tool.As<IMapTool>(); mapTool && mapActive_) mapTool->Deactivate(&complete);
    tool->Shutdown();
  }
  if (area) area->GiveBack();
}

void ToolHost::FocusForm() {
  VARIANT_BOOL focused = VARIANT_FALSE;
  if (const auto view = active_.As<ISurveyExplorerDetailView>()) view->SetFocusFromContext(&focused);
}

bool ToolHost::SetReadOnly(bool readOnly) {
  if (!active_) return false;
  active_->put_ReadOnly(readOnly ? VARIANT_TRUE : VARIANT_FALSE);
  // True only for the step from read-only to editable: a form that was editable before gives
  // false.
  return std::exchange(readOnly_, readOnly) && !readOnly;
}

void ToolHost::SetMapActive(bool active) {
  if (active == mapActive_) return;
  mapActive_ = active;
  VARIANT_BOOL complete = VARIANT_TRUE;
  const auto mapTool = map();
  if (mapTool) active ? mapTool->Activate() : mapTool->Deactivate(&complete);
}

void ToolHost::SetCreateFeatures(bool create) {
  createFeatures_ = create;
  VARIANT_BOOL can = VARIANT_FALSE;
  if (active_ && SUCCEEDED(active_->CanCreateFeature(&can)) && can) {
    active_->put_CreateFeature(create ? VARIANT_TRUE : VARIANT_FALSE);
  }
}

}  // namespace survey_editor
