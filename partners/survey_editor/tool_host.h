// The editor's tools: which one handles the active object, and what it is told when. A tool lives as long as
// the editor and is set up anew for each object:
//
//   Create                                                   once, at the first need
//   hWnd, put_ReadOnly, Init, put_CreateFeature, SetFocusFromContext     an object becomes active
//   Output, Shutdown                                         another one does, or the explorer closes
//
// What a tool fails to show is shown by the next that can, at last by the plain one. Other failures are the
// tool's own; the editor goes on.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "com/text.h"
#include "idl/host_array.h"
#include "idl/survey_editor.h"
#include "survey_editor/explorer/detail_area.h"

namespace survey_editor {

class ToolHost {
 public:
  // The first calls need all extensions: tools look for theirs when they are created.
  void Open(ISurveyEditorToolSite* site, ISurveyEditor* editor);
  void Close();

  const std::vector<com::Ref<ISurveyEditorTool>>& tools();
  const std::u16string& problems() const { return problems_; }  // tools that couldn't be created, and why

  com::Ref<ISurveyEditorTool> Find(ISurveyObject* object);  // the one for this kind of object
  ISurveyEditorTool* active() const { return active_; }
  com::Ref<IMapTool> map() const { return active_.As<IMapTool>(); }

  // For the object that the editor has made active; null area: it isn't shown.
  void Enter(ISurveyObject* object, DetailArea* area, bool readOnly, bool focus);
  void Leave(DetailArea* area);
  void FocusForm();
  bool SetReadOnly(bool readOnly);  // true: the form can be edited from now on
  // The map tool of the editor has been chosen or left.
  void SetMapActive(bool active);
  bool mapActive() const { return mapActive_; }

  bool createsFeatures() const { return createFeatures_; }
  void SetCreateFeatures(bool create);

  // What the last object has computed, for the next one.
  const com::Ref<IHostArray>& output() const { return output_; }
  void ForgetOutput() { output_.Reset(); }

 private:
  void Load();
  bool Begin(ISurveyEditorTool* tool, DetailArea* area, bool readOnly);

  com::Borrowed<ISurveyEditorToolSite> site_;
  com::Borrowed<ISurveyEditor> editor_;
  bool loaded_ = false;
  std::vector<com::Ref<ISurveyEditorTool>> tools_;  // the plain one last
  std::u16string problems_;
  com::Ref<ISurveyEditorTool> active_;
  bool readOnly_ = false;  // its form
  com::Ref<IHostArray> output_;
  bool mapActive_ = false;
  bool createFeatures_ = false;
};

}  // namespace survey_editor
