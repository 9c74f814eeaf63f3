// What all runs work with: objects that are edited, the log, and a user who may give up.
#pragma once

#include <string_view>

#include "com/ref.h"
#include "idl/calcweb.h"
#include "idl/survey_editor.h"

namespace calcweb {

// What waits in the form counts, too. It may ask the user something, so call this before the log opens, which
// takes the keys.
void StoreTyped(ISurveyEditor* editor);

struct RunSite {
  com::Ref<ISurveyEditor> editor;
  com::Ref<ISurveyEditorSketch> sketch;
  com::Ref<IComputationNetworkAnalyst> network;
  VARIANT_BOOL* cancel;

  RunSite(ISurveyEditor* surveys, IComputationNetworkAnalyst* analyst, VARIANT_BOOL* cancelled)
      : editor(surveys), sketch(editor.As<ISurveyEditorSketch>()), network(analyst), cancel(cancelled) {}

  bool CanEdit() const;
  bool IsCancelled() const;
  com::Ref<IHostWorkspace> EditedWorkspace() const;

  void Log(std::u16string_view text) const;
  void LogEmptyLine() const;

  HRESULT Keep(IComputation* computation) const;  // with all that it has changed
  // With a result that can't be stored all others are taken back, which the log has told as computed.
  HRESULT StopOperation(int name) const;
  void RefreshTool() const;
  bool HoldsTyped() const;  // the form does, such as a name that nobody has yet
};

}  // namespace calcweb
