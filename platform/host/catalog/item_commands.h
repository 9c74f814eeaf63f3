// The host's commands for any catalog object, which menus of servers name: delete, rename, refresh,
// properties. And the manager of surveys, in the menu of survey datasets.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "host/catalog/catalog_application.h"
#include "host/resource_ids.h"
#include "idl/host_commands.h"

namespace host {

// `Self` has Enabled() and Run().
template <class Self, int kCaption>
class CatalogCommand : public com::Object<Self, IHostCommand> {
 public:
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override {
    const bool enabled = Application() && this->self().Enabled();
    return com::Answer(enabled, Enabled);
  }
  HRESULT get_Checked(VARIANT_BOOL* Checked) override { return com::Answer(VARIANT_FALSE, Checked); }
  HRESULT get_Name(BSTR* Name) override { return get_Caption(Name); }
  HRESULT get_Caption(BSTR* Caption) override { return com::CopyText(os::Text(kCaption), Caption); }
  HRESULT get_Tooltip(BSTR* Tooltip) override { return com::CopyText({}, Tooltip); }
  HRESULT get_Message(BSTR* Message) override { return com::CopyText({}, Message); }
  HRESULT get_HelpFile(BSTR* HelpFile) override { return com::CopyText({}, HelpFile); }
  HRESULT get_HelpContextID(int32_t* HelpContextID) override { return com::Answer(0, HelpContextID); }
  HRESULT get_Bitmap(uint32_t* Bitmap) override { return com::Answer(0, Bitmap); }
  HRESULT get_Category(BSTR* Category) override { return com::CopyText(u"Catalog", Category); }
  HRESULT OnCreate(IUnknown*) override { return S_OK; }
  HRESULT OnClick() override {
    if (!Application()) return E_FAIL;
    this->self().Run();
    return S_OK;
  }

 protected:
  static CatalogApplication* Application() { return CatalogApplication::Running(); }

 private:
  Self& self() { return *static_cast<Self*>(this); }
};

struct DeleteCommand final : CatalogCommand<DeleteCommand, kTextDelete> {
  bool Enabled() { return Application()->CanDelete(); }
  void Run() { Application()->DeleteSelected(); }
};

// The view edits the label and hands the new name to the application.
struct RenameCommand final : CatalogCommand<RenameCommand, kTextRename> {
  bool Enabled() { return Application()->CanRename(); }
  void Run();
};

struct RefreshCommand final : CatalogCommand<RefreshCommand, kTextRefresh> {
  bool Enabled() { return true; }
  void Run() { Application()->RefreshSelected(); }
};

struct PropertiesCommand final : CatalogCommand<PropertiesCommand, kTextProperties> {
  bool Enabled() { return static_cast<bool>(Application()->catalog().selection().Target()); }
  void Run() { Application()->ShowProperties(); }
};

struct SurveyManagerCommand final : CatalogCommand<SurveyManagerCommand, kTextSurveyManager> {
  bool Enabled();
  void Run();
};
inline constexpr CLSID CLSID_SurveyManagerCommand = "{5A8D01C7-2E94-4F63-B7A0-D816C3E95F42}"_guid;

}  // namespace host
