// The editor, as its tools see it. One site serves all of them.
#pragma once

#include <functional>

#include "com/object.h"
#include "idl/survey_editor.h"

namespace survey_editor {

class ToolSite final : public com::Face<ISurveyEditorToolSite> {
 public:
  struct Owner {
    virtual void ToolStateChanged() = 0;
    virtual void ToolCompleted() = 0;
    virtual HRESULT ToolInput(IHostArray** input) = 0;  // never null

   protected:
    ~Owner() = default;
  };
  ToolSite(IUnknown* editor, Owner* owner) : Face(editor), owner_(owner) {}

  HRESULT MapToolActivated() override { return Changed(); }
  HRESULT MapToolDeactivated() override { return Changed(); }
  HRESULT AccelKeysChanged() override { return S_OK; }  // they are asked for at each key
  HRESULT EditSupportChanged() override { return S_OK; }
  HRESULT EditingStateChanged() override { return Changed(); }
  HRESULT DataStateChanged() override { return Changed(); }
  HRESULT Completed() override {
    return com::Guard([this] { owner_->ToolCompleted(); });
  }
  HRESULT Input(IHostArray** Input) override {
    if (!Input) return E_POINTER;
    return com::Guard([&] { return owner_->ToolInput(Input); });
  }

 private:
  HRESULT Changed() {
    return com::Guard([this] { owner_->ToolStateChanged(); });
  }
  Owner* owner_;
};

}  // namespace survey_editor
