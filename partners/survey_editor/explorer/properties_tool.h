// The tool for objects that no other tool handles: their fields and values, to be read.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "idl/survey_editor.h"
#include "survey_editor/explorer/object_table.h"
#include "ui/controls/list_view.h"

namespace survey_editor {

// Implements both the tool and its view in the explorer. It offers no creation, no features and no
// selection, so most of the interface is answered with No or E_NOTIMPL.
class PropertiesTool final
    : public com::Object<PropertiesTool, ISurveyEditorTool, ISurveyExplorerDetailView> {
 public:
  // The list outlives Shutdown, which just empties it, and is destroyed here with the tool that
  // made it.
  void FinalRelease() { ui::DestroyWindow(list_); }

  HRESULT Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) override;
  // Accepted either way, since the tool gives no means of editing.
  HRESULT put_ReadOnly(VARIANT_BOOL /*ReadOnly*/) override { return S_OK; }
  HRESULT Init() override;
  HRESULT Shutdown() override;
  HRESULT Refresh() override;
  HRESULT get_ObjectName(BSTR* ObjectName) override;
  HRESULT SupportsNewObject(VARIANT_BOOL* SupportsNewObject) override { return No(SupportsNewObject); }
  HRESULT CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) override;
  HRESULT CanCreateNewObject(VARIANT_BOOL* CanCreate) override { return No(CanCreate); }
  HRESULT CreateNewObject(ISurveyObject** /*NewObject*/) override { return E_NOTIMPL; }
  HRESULT CanCreateFeature(VARIANT_BOOL* CanCreateFeature) override { return No(CanCreateFeature); }
  HRESULT put_CreateFeature(VARIANT_BOOL /*CreateFeature*/) override { return E_NOTIMPL; }
  HRESULT get_CreateFeature(VARIANT_BOOL* CreateFeature) override { return No(CreateFeature); }
  HRESULT Output(IHostArray** Output) override;

  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT GetInitialSize(int32_t* Width, int32_t* Height) override;
  HRESULT SetFocusFromContext(VARIANT_BOOL* Success) override;
  // Reports the key as not handled, which leaves it to the caller.
  HRESULT TranslateMnemonic(int32_t /*KeyCode*/, int32_t /*Modifiers*/, VARIANT_BOOL* Handled) override {
    return No(Handled);
  }
  HRESULT HasSelection(VARIANT_BOOL* HasSelection) override { return No(HasSelection); }
  HRESULT get_Selection(IResultSetDef** /*Selection*/) override { return E_NOTIMPL; }

 private:
  // Lets the yes-or-no questions share one answer: VARIANT_FALSE through com::Answer.
  static HRESULT No(VARIANT_BOOL* answer) { return com::Answer(VARIANT_FALSE, answer); }

  com::Ref<ISurveyEditor> editor_;
  // The same object as editor_, asked for another interface; Create fails without it.
  com::Ref<IUOMSupport> units_;
  // 0 until get_hWnd is first called; Refresh returns E_UNEXPECTED until then.
  ui::HWND list_ = 0;
};

}  // namespace survey_editor
