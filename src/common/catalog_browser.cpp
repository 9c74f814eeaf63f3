/*
 * Opens the host's catalog dialog for a single choice and returns the object picked. The dialog is
 * created by the first call and reused, while `place` brings the location in and takes it out
 * again. Failures and empty choices are told in a message box, giving up isn't; the result is null
 * in these cases.
 */
#include "common/catalog_browser.h"

#include "com/module.h"
#include "os/resources.h"
#include "ui/dialogs/dialog.h"

namespace common {

com::Ref<IHostCatalogObject> CatalogBrowser::Choose(ui::HWND owner, int title, IHostCatalogFilter* filter,
                                                    com::Variant* place) {
  com::Ref<IHostCatalogObjectContainer> chosen;
  com::Ref<IHostCatalogObject> object, location;
  const auto refuse = [owner](int text) {
    ui::MessageBox(owner, os::Text(text), {}, ui::MB_OK | ui::MB_ICONWARNING);
    return nullptr;
  };
  // The filter is tested first, so without one no dialog is created. A creation that failed is
  // tried again by the next call.
  if (!filter || (!dialog_ && FAILED(com::CreateObject(CLSID_HostCatalogDialog, &dialog_))))
    return refuse(failed_);
  dialog_->put_StartingLocation(*place);
  dialog_->put_AllowMultiSelect(VARIANT_FALSE);
  dialog_->put_Title(com::String(os::Text(title)).get());
  dialog_->putref_ObjectFilter(filter);
  const HRESULT result = dialog_->DoModalOpen(static_cast<int32_t>(owner), chosen.Out());
  if (FAILED(result)) return refuse(failed_);
  // A success code other than S_OK, such as S_FALSE, means that the user gave up, so no message
  // follows.
  if (result != S_OK) return nullptr;
  // Comes before the test of the choice, so the place is remembered even when nothing was
  // selected.
  if (SUCCEEDED(dialog_->get_FinalLocation(location.Out())) && location) *place = com::Variant(location);
  if (!chosen || chosen->Next(object.Out()) != S_OK || !object) return refuse(nothingSelected_);
  return object;
}

}  // namespace common
