// A tool of the survey editor, with whatever content.
#pragma once

#include "common/tool_forms/editor_tool.h"
#include "linecraft/tools/tool_content.h"

namespace linecraft {

// Serves two sides: the editor calls the public methods, while the content reaches the private
// overrides through the session's owner pointer. It is final, and what differs between tools comes
// in through ToolKind and the content factory.
class CogoTool final : public common::EditorTool<CogoTool, ToolSession>, private ToolSession::Owner {
 public:
  using Content = std::unique_ptr<ToolContent> (*)(ToolSession* session);
  // The kind is kept as a bare pointer and read long after this call, so it must outlive the tool.
  HRESULT FinalConstruct(const ToolKind* kind, Content content);
  void FinalRelease();

  HRESULT Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) override;
  HRESULT Init() override;
  HRESULT Refresh() override;
  HRESULT TargetSurveyChanged() override {
    return com::Guard([&] { content_->TargetChanged(); });
  }
  HRESULT OnUndo() override;
  HRESULT CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) override;
  HRESULT CanCreateNewObject(VARIANT_BOOL* CanCreate) override;
  HRESULT get_EditingState(voskSurveyObjectEditingState* EditingState) override;
  HRESULT get_DataState(voskSurveyObjectDataState* DataState) override;
  HRESULT UpdateData(voskSurveyObjectDataState* NewDataState) override;

  // The map
  HRESULT Activate() override;
  HRESULT Deactivate(VARIANT_BOOL* Complete) override;
  HRESULT Refresh(uint32_t hDC) override;
  HRESULT OnMouseDown(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) override;
  HRESULT OnMouseMove(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) override;
  HRESULT OnMouseUp(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) override;

  // Keys
  HRESULT get_AccelKeyCount(int32_t* AccelKeyCount) override;
  HRESULT GetAccelKey(int32_t Index, int32_t* VirtKeyCode, int32_t* Modifiers) override;
  HRESULT OnKeyDown(int32_t VirtKeyCode, int32_t Modifiers) override;
  HRESULT TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) override;

  // The tool never offers a selection of its own; the next method answers null to match.
  HRESULT HasSelection(VARIANT_BOOL* HasSelection) override { return com::Answer(false, HasSelection); }
  HRESULT get_Selection(IResultSetDef** Selection) override { return com::Answer(nullptr, Selection); }

 private:
  com::Ref<ISurveyObject> Shown() const override { return session_.computation; }
  void Forget() override;
  void ReadOnlyChanged() override { content_->ReadOnlyChanged(); }
  void UnitsChanged() override { content_->UnitsChanged(); }
  std::vector<com::Ref<ISurveyObject>> Results() const override { return content_->Results(); }
  com::Ref<ISurveyClass> ClassIn(ISurveyDataset* dataset) const override;
  // Places are accepted under the same two conditions that Point checks: a computation is loaded
  // and it may be edited.
  bool TakesPlace() const override { return session_.computation && !session_.readOnly; }

  void StateChanged(bool typed) override;
  // Acts only on a change, so repeated typing does not tell the site again and again or check the
  // computation each time.
  void TypedWaits(bool waits) override {
    if (waits != typed_) StateChanged(waits);
  }
  // Reads the kept state without a new check; UpdateData relies on this to decide whether to ask
  // the computation.
  bool IsValid() const override { return dataState_ == voskSurveyObjectDataValid; }
  // Takes over the current tag after a change made from here, so that UpdateData does not mistake
  // it for someone else's and read everything again.
  void Stored() override {
    if (session_.computation) session_.computation->get_LatestModified(&timeTag_);
  }
  // The result is dropped, so a failed reread is not reported to the caller.
  void ReadAgain() override { Refresh(); }
  void Completed() override;
  void Tell(std::u16string_view text) override;

  HRESULT ReadActive(bool another);
  HRESULT Point(int32_t button, int32_t modifiers, void (ToolContent::*action)(const Pointer&));

  const ToolKind* kind_ = nullptr;
  // Made in FinalConstruct and used without null checks afterwards. It is given the address of
  // session_, which belongs to the tool.
  std::unique_ptr<ToolContent> content_;
  // True while typed input is not yet in the computation; it forces the pending and out-of-date
  // answers.
  bool typed_ = false;
  // The last known state, which get_DataState returns as it is; StateChanged, ReadActive and
  // UpdateData renew it.
  voskSurveyObjectDataState dataState_ = voskSurveyObjectDataIncomplete;
  int32_t timeTag_ = 0;  // of the computation when it was read or stored here
};

}  // namespace linecraft
