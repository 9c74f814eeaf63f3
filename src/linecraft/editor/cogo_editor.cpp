/*
 * Keeps a flag that tells whether the survey editor is now editing a survey whose dataset can hold
 * survey classes. Startup subscribes to the editor's events and works the flag out at once, the
 * events then keep it current, and Shutdown unsubscribes and clears it. Asking for the flag only
 * reads it and does not query the editor.
 */
#include "linecraft/editor/cogo_editor.h"

#include "com/answer.h"
#include "com/events.h"
#include "com/variant.h"
#include "idl/fieldstore.h"

namespace linecraft {

HRESULT COGOEditor::get_HasModel(VARIANT_BOOL* HasModel) { return com::Answer(hasModel_, HasModel); }

HRESULT COGOEditor::get_Name(BSTR* Name) { return com::CopyText(u"SurveyEditor_COGOPkgExtension", Name); }

HRESULT COGOEditor::Startup(VARIANT* InitializationData) {
  if (!InitializationData) return E_INVALIDARG;
  // Ends an earlier subscription first; its cookie would otherwise be overwritten and could not be
  // unadvised.
  Shutdown();
  editor_ = com::Variant(*InitializationData).Object<ISurveyEditor>();
  if (!editor_) return E_FAIL;
  com::AdviseWeakly(editor_, Unknown(), ISurveyEditorEvents::iid, &cookie_);
  return TargetSurveyChanged();
}

HRESULT COGOEditor::Shutdown() {
  if (editor_) com::Unadvise(editor_, ISurveyEditorEvents::iid, &cookie_);
  editor_.Reset();
  hasModel_ = false;
  return S_OK;
}

HRESULT COGOEditor::TargetSurveyChanged() {
  hasModel_ = CanEdit();
  return S_OK;
}
HRESULT COGOEditor::OnStopEditing(VARIANT_BOOL) {
  // Cleared without asking CanEdit, so the flag falls whatever state the editor reports during
  // this event.
  hasModel_ = false;
  return S_OK;
}

bool COGOEditor::CanEdit() const {
  voskSurveyEditState state{};
  com::Ref<ISurvey> target;
  com::Ref<ISurveyDataset> dataset;
  // Each step needs the one before it, and the first that fails makes the answer false.
  return editor_ && SUCCEEDED(editor_->get_EditState(&state)) &&
         (state == voskSurveyStateEditing || state == voskSurveyStateEditingUnfocused) &&
         SUCCEEDED(editor_->get_TargetSurvey(target.Out())) && target &&
         SUCCEEDED(target->get_SurveyDataset(dataset.Out())) && dataset.As<ISurveyClassContainer>();
}

HRESULT COGOEditor::GetClassID(CLSID* clsid) { return com::Answer(CLSID_COGOSurveyEditorExtension, clsid); }
HRESULT COGOEditor::Load(IStream* stream) { return stream ? S_OK : E_INVALIDARG; }
HRESULT COGOEditor::Save(IStream* stream, bool /*clearDirty*/) { return stream ? S_OK : E_INVALIDARG; }
HRESULT COGOEditor::GetSizeMax(uint64_t* size) { return com::Answer(0u, size); }

}  // namespace linecraft
