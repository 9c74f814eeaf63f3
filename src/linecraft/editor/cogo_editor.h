#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "common/tool_forms/editor_listener.h"
#include "idl/host_application.h"
#include "idl/linecraft.h"

namespace linecraft {

// The survey editor's extension that knows whether COGO data can be edited now. Stores nothing.
class COGOEditor final
    : public com::Object<COGOEditor, ICOGOEditor, IHostExtension, common::EditorListener, IPersistStream> {
 public:
  HRESULT get_HasModel(VARIANT_BOOL* HasModel) override;

  HRESULT get_Name(BSTR* Name) override;
  HRESULT Startup(VARIANT* InitializationData) override;
  HRESULT Shutdown() override;
  void FinalRelease() { Shutdown(); }

  HRESULT TargetSurveyChanged() override;
  HRESULT OnStartEditing() override { return TargetSurveyChanged(); }
  HRESULT OnStopEditing(VARIANT_BOOL Save) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return S_FALSE; }  // it has nothing to store
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  bool CanEdit() const;

  com::Ref<ISurveyEditor> editor_;
  uint32_t cookie_ = 0;
  bool hasModel_ = false;
};

}  // namespace linecraft
