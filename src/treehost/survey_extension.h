/*
 * Declares the extension object that the catalog application starts, stops, enables and persists
 * through its separate interfaces. They share the application reference, the category cache and
 * the state, all held here.
 */
#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "idl/host_application.h"
#include "idl/hubkit.h"
#include "idl/treehost.h"

namespace treehost {

// The system's door into the catalog application: reads the component categories at its start, so that later
// searches cost nothing.
class SurveyExtension final : public com::Object<SurveyExtension, IPersistStream, IHostExtension,
                                                 IHostExtensionConfig, IPellionSurveyExtension> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct();

  HRESULT get_Name(BSTR* Name) override;
  HRESULT Startup(VARIANT* InitializationData) override;
  HRESULT Shutdown() override;

  HRESULT get_ProductName(BSTR* Name) override;
  HRESULT get_Description(BSTR* Description) override;
  HRESULT get_State(HostExtensionState* State) override;
  HRESULT put_State(HostExtensionState State) override;

  HRESULT GetClassID(CLSID* clsid) override;
  // S_FALSE means unchanged: Save writes only a constant version, so there is never anything new
  // to store.
  HRESULT IsDirty() override { return S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  com::Ref<IHostApplication> application_;
  com::Ref<IComponentCategoryCache> categories_;
  // Not part of the saved stream, so each new object starts enabled.
  HostExtensionState state_ = hostExtensionEnabled;
};

}  // namespace treehost
