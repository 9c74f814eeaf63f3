#pragma once

#include "common/message_box.h"
#include "linkwright/commands/feature_command.h"
#include "linkwright/tools/tool_pointer.h"

namespace linkwright {

// A tool for the vertices of features, on the map and in the conflicts window.
template <class Self>
class FeatureTool : public FeatureCommand<Self, IHostTool, IHostPendingClicks>, protected ToolPointer::Tool {
 public:
  using Command = FeatureCommand<Self, IHostTool, IHostPendingClicks>;
  explicit FeatureTool(const common::CommandTexts& texts) : Command(texts), pointer_(this->Unknown(), this) {}
  void* FindFace(const GUID& iid) { return pointer_.Find(iid); }
  void FinalRelease() {
    pointer_.Deactivate();
    Command::FinalRelease();
  }

  HRESULT OnClick() override { return pointer_.Activate(this->editor()); }
  HRESULT get_Cursor(uint32_t*) override { return S_OK; }
  HRESULT OnMouseDown(int32_t Button, int32_t, int32_t X, int32_t Y) override {
    return pointer_.ClickOnMap(Button, X, Y);
  }
  HRESULT OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) override { return pointer_.MoveOnMap(X, Y); }
  HRESULT OnMouseUp(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  // The point lies on the vertex, and both clicks come quickly.
  HRESULT OnDblClick() override { return HasPicked() ? pointer_.ClickAgain() : S_OK; }
  HRESULT OnKeyDown(int32_t KeyCode, int32_t) override {
    this->KeyPressed(KeyCode);
    return S_OK;
  }
  HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }
  HRESULT get_Waits(VARIANT_BOOL* Waits) override { return com::Answer(HasPicked(), Waits); }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL* Handled) override {
    return Handled ? com::Answer(VARIANT_FALSE, Handled) : E_INVALIDARG;
  }
  HRESULT Refresh(uint32_t) override { return pointer_.OnWindowRefreshed(); }
  HRESULT Deactivate(VARIANT_BOOL* Complete) override {
    if (!Complete) return E_INVALIDARG;
    pointer_.Deactivate();
    return com::Answer(VARIANT_TRUE, Complete);
  }

 protected:
  bool CanRun() override { return this->HasSurveys(); }
  virtual bool HasPicked() const { return false; }  // something that waits for another click
  common::ToolFigures* figures() const { return pointer_.figures(); }
  // After features were stored. `caption` stands over the reason of a failure.
  HRESULT Edited(HRESULT result, int caption) const {
    if (FAILED(result)) common::ShowErrorInfoMessageBox(os::ModuleResources(), std::nullopt, caption, true);
    RefreshConflicts(this->editor());
    return result;
  }

 private:
  ToolPointer pointer_;
};

}  // namespace linkwright
