/*
 * Shows the active object of the editor as a two-column list of field names and values. Create
 * stores the editor and its units, get_hWnd makes the list on first request, and Init and Refresh
 * fill it, so both calls must come before a refresh can succeed. The columns and texts come from
 * an ObjectTable that lives for one refresh, which means nothing is cached between two of them.
 */
#include "survey_editor/explorer/properties_tool.h"

#include "com/answer.h"
#include "os/resources.h"
#include "survey_editor/resource_ids.h"

namespace survey_editor {

HRESULT PropertiesTool::Create(ISurveyEditorToolSite* /*Site*/, ISurveyEditor* Editor) {
  editor_ = Editor;
  units_ = com::Query<IUOMSupport>(Editor);
  return units_ ? S_OK : E_INVALIDARG;
}

HRESULT PropertiesTool::Init() { return Refresh(); }

HRESULT PropertiesTool::Shutdown() {
  if (auto* list = ui::FindHandler<ui::ListView>(list_)) list->DeleteAllRows();
  return S_OK;
}

HRESULT PropertiesTool::Refresh() {
  return com::Guard([&]() -> HRESULT {
    auto* list = ui::FindHandler<ui::ListView>(list_);
    com::Ref<ISurveyObject> object;
    com::Ref<ISurveyClass> surveyClass;
    if (!editor_ || !list) return E_UNEXPECTED;
    // Cleared before the object is asked for, so that no old values remain when there is none or a
    // call fails.
    list->DeleteAllRows();
    RETURN_IF_FAILED(editor_->get_ActiveObject(object.Out()));
    if (!object) return S_OK;
    RETURN_IF_FAILED(object->get_SurveyClass(surveyClass.Out()));
    ObjectTable table(units_);
    RETURN_IF_FAILED(table.Open({}, surveyClass));
    for (int i = 0; i < std::ssize(table.columns()); ++i) {
      // The title makes the new row at the end, and the index it returns places the value beside
      // it in column 1.
      list->SetText(list->InsertRow(-1, table.columns()[i].title), 1, table.Text(object, i));
    }
    return S_OK;
  });
}

HRESULT PropertiesTool::get_ObjectName(BSTR* ObjectName) {
  com::String name;
  if (!ObjectName) return E_POINTER;
  if (editor_) editor_->get_ActiveObjectName(name.Out());
  return name.CopyTo(ObjectName);
}

HRESULT PropertiesTool::CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) {
  return com::Answer(Object ? VARIANT_TRUE : VARIANT_FALSE, CanHandle);
}

HRESULT PropertiesTool::Output(IHostArray** Output) {
  if (!Output) return E_POINTER;
  *Output = nullptr;
  return S_OK;
}

HRESULT PropertiesTool::get_hWnd(int32_t* hWnd) {
  if (!hWnd) return E_POINTER;
  return com::Guard([&] {
    // Asked again, it returns the same window; a new one is made only if that is gone.
    if (!ui::IsWindow(list_)) {
      list_ = ui::CreateWindow({.base = u"SysListView32",
                                .style = ui::WS_POPUP | ui::LVS_REPORT | ui::LVS_SHOWSELALWAYS,
                                .rect = {0, 0, 260, 200}});
      if (auto* list = ui::FindHandler<ui::ListView>(list_)) {
        list->SetExtendedStyle(ui::LVS_EX_FULLROWSELECT | ui::LVS_EX_GRIDLINES);
        list->InsertColumn(-1, os::Text(IDS_FIELD), 110);
        list->InsertColumn(-1, os::Text(IDS_VALUE), 150);
      }
    }
    *hWnd = static_cast<int32_t>(list_);
  });
}

HRESULT PropertiesTool::GetInitialSize(int32_t* Width, int32_t* Height) {
  if (!Width || !Height) return E_POINTER;
  *Width = 200;
  *Height = 100;
  return S_OK;
}

HRESULT PropertiesTool::SetFocusFromContext(VARIANT_BOOL* Success) {
  if (!Success) return E_POINTER;
  *Success = ui::SetFocus(list_) ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

}  // namespace survey_editor
