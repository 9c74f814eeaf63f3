#pragma once

#include <functional>
#include <vector>

#include "com/object.h"
#include "idl/fieldstore.h"
#include "idl/host_editor.h"

namespace common {

// The survey datasets of the workspace that the host's editor edits. Commands ask for them whenever a menu
// shows, so the answer is kept until a session starts or ends. It is never older than that, also in commands
// that were created in the middle of a session.
class EditedSurveys final : public com::Object<EditedSurveys, IHostEditorEvents> {
 public:
  // `application`: what a command gets as its hook. `changed` hears of new sessions and of steps that are
  // taken back or done again, after which what somebody has picked may be gone. E_FAIL: there is no editor.
  HRESULT FinalConstruct(IUnknown* application, std::function<void()> changed = {});
  void Forget();  // no more calls

  IHostEditor* editor() const { return editor_; }
  com::Ref<IHostWorkspace> workspace() const;  // null outside a session
  ISurveyDatasetExtension* database();         // of the workspace; null outside a session
  const std::vector<com::Ref<ISurveyDataset>>& datasets();
  bool HasSelection() const;  // features are selected on the map

  // The dataset whose points the class's vertices may be linked to. Null for classes of other workspaces.
  com::Ref<ISurveyDataset> RelatedTo(IHostFeatureClass* featureClass);
  com::Ref<ISurveyDataset> RelatedTo(IHostFeature* feature);

  HRESULT OnBeforeSave() override { return S_OK; }
  HRESULT OnUndo() override { return Tell(); }
  HRESULT OnRedo() override { return Tell(); }
  HRESULT OnAbort() override { return S_OK; }
  HRESULT Reserved5() override { return S_OK; }
  HRESULT Reserved6() override { return S_OK; }
  HRESULT OnStartEditing() override { return SessionChanged(); }
  HRESULT OnStopEditing(VARIANT_BOOL /*Save*/) override { return SessionChanged(); }
  HRESULT Reserved9() override { return S_OK; }
  HRESULT OnSnappingChanged() override { return S_OK; }
  HRESULT Reserved11() override { return S_OK; }
  HRESULT OnCreateObject(IHostRow* /*Object*/) override { return S_OK; }
  HRESULT OnChangeObject(IHostRow* /*Object*/) override { return S_OK; }
  HRESULT Reserved14() override { return S_OK; }

 private:
  HRESULT SessionChanged();
  HRESULT Tell() { return changed_ ? com::Guard(changed_) : S_OK; }

  com::Ref<IHostEditor> editor_;
  std::function<void()> changed_;
  bool read_ = false;
  com::Ref<ISurveyDatasetExtension> database_;
  std::vector<com::Ref<ISurveyDataset>> datasets_;
};

}  // namespace common
