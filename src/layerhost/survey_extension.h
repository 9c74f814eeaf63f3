// The system's door into the map editor. The host creates it; it creates the survey editor, the computation
// network and whoever else is registered for it, starts and ends them, and finds them for each other.
//
// What they keep in the map document:
//
//   i16 version | records as in common/member_records.h
//
// Version 1 has no lengths, so it can be read only as far as all members are there. It is still written when
// there are no records.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "com/object.h"
#include "com/stream.h"
#include "common/member_records.h"
#include "idl/host_application.h"
#include "idl/hubkit.h"
#include "idl/layerhost.h"

namespace layerhost {

class SurveyExtension final
    : public com::Object<SurveyExtension, IPersistStream, IHostExtension, IHostExtensionManager,
                         ICorvaneSurveyExtension, IHostExtensionConfig, IHostDocumentEvents> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct();

  HRESULT get_Name(BSTR* Name) override;
  HRESULT Startup(VARIANT* InitializationData) override;
  HRESULT Shutdown() override;

  HRESULT get_ExtensionCount(int32_t* Count) override;
  HRESULT get_Extension(int32_t Index, IHostExtension** Extension) override;
  HRESULT get_ExtensionCLSID(int32_t Index, IHostIdentifier** Identifier) override;
  HRESULT FindExtension(VARIANT NameOrID, IHostExtension** Extension) override;

  HRESULT get_Application(IHostApplication** Application) override;

  HRESULT get_ProductName(BSTR* Name) override;
  HRESULT get_Description(BSTR* Description) override;
  HRESULT get_State(HostExtensionState* State) override;
  HRESULT put_State(HostExtensionState State) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

  HRESULT ActiveViewChanged() override { return S_OK; }
  HRESULT MapsChanged() override { return S_OK; }
  HRESULT OnContextMenu(int32_t /*X*/, int32_t /*Y*/, VARIANT_BOOL* /*Handled*/) override { return S_OK; }
  HRESULT NewDocument() override { return S_OK; }
  HRESULT OpenDocument() override { return S_OK; }
  HRESULT BeforeCloseDocument(VARIANT_BOOL* /*Cancel*/) override { return S_OK; }
  HRESULT CloseDocument() override {
    records_.Forget();
    return S_OK;
  }

 private:
  struct Member {
    CLSID clsid;
    com::Ref<IHostExtension> extension;
  };
  const Member* MemberAt(int32_t index) const;
  const Member* FindMember(const CLSID& clsid) const;
  std::vector<common::Member> Members() const;

  com::Ref<IHostApplication> application_;
  std::map<std::u16string, Member> members_;  // by the text of their class, the order of their start
  com::Ref<IComponentCategoryCache> categories_;
  HostExtensionState state_ = hostExtensionEnabled;
  common::MemberRecords records_;
  uint32_t documentCookie_ = 0;
};

}  // namespace layerhost
