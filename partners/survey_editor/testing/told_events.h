// A listener that notes what the editor tells.
#pragma once

#include <functional>
#include <string>
#include <utility>

#include "com/object.h"
#include "idl/survey_editor.h"

namespace survey_editor {

// Events worth checking add a word and a space to one string, so a test compares what was told and
// in which order at once, as in "save target saved ". Those that answer S_OK alone leave no trace
// there.
class Events final : public com::Object<Events, ISurveyEditorEvents> {
 public:
  HRESULT TargetSurveyChanged() override { return Add(u"target "); }
  HRESULT ActiveResultSetChanged() override { return S_OK; }
  HRESULT ActiveObjectChanged() override {
    if (objectChanged) objectChanged();
    return S_OK;
  }
  HRESULT ResultSetStackChanged() override { return S_OK; }
  HRESULT OnStartEditing() override { return Add(u"start "); }
  HRESULT OnStopEditing(VARIANT_BOOL Save) override { return Add(Save ? u"saved " : u"discarded "); }
  HRESULT OnSaveEdits() override { return Add(u"save "); }
  HRESULT OnUndo() override { return Add(u"undo "); }
  HRESULT OnRedo() override { return Add(u"redo "); }
  HRESULT OnAbort() override { return Add(u"abort "); }
  HRESULT ExplorerStateChanged() override { return S_OK; }
  // Type 1 is told as "lengths ", whatever else comes as "others ".
  HRESULT UOMFormatChanged(voskSurveyUOMType Type) override {
    return Add(Type == 1 ? u"lengths " : u"others ");
  }
  HRESULT SpatialReferenceChanged() override { return Add(u"reference "); }
  // The string is emptied as it is handed out, so each call gives what was told since the last.
  std::u16string Take() { return std::exchange(told_, {}); }
  // May stay empty; else it runs inside the notification.
  std::function<void()> objectChanged;

 private:
  HRESULT Add(const char16_t* text) {
    told_ += text;
    return S_OK;
  }
  std::u16string told_;
};

}  // namespace survey_editor
