// The catalog application without its windows: the catalog, its extensions and commands, and what is
// selected. Whoever shows it puts the windows in.
#pragma once

#include "com/answer.h"
#include "host/application/application.h"
#include "host/catalog/catalog.h"
#include "host/export.h"
#include "idl/host_application.h"
#include "ui/types.h"

namespace host {

class HOST_EXPORT CatalogApplication final : public Application<CatalogApplication, IHostCatalogApplication> {
 public:
  CatalogApplication();
  ~CatalogApplication();
  // The running one, or null: servers reach it by its class.
  static CatalogApplication* Running();

  // The catalog first, then extensions, then what needs them.
  HRESULT Start(std::vector<os::Path> folders, const ExtensionList::Report& report);
  void Stop();

  Catalog& catalog() const { return *catalog_; }
  // The list of contents, which edits labels; may be null.
  void SetView(IHostCatalogView* view) { view_ = view; }

  // ---- what the user does with what is selected, from menus and keys
  bool CanDelete();
  void DeleteSelected();
  bool CanRename();
  void Rename(IHostCatalogObject* object, const std::u16string& name);
  void RefreshSelected();
  bool CanCopy();
  void Copy();  // for `Paste` into whatever is selected then
  bool CanPaste() { return CanPut(copied_, catalog_->selection().Target()); }
  void Paste();
  // By dragging. The target decides whether it copies or moves them.
  bool CanPut(const CatalogObjects& objects, const com::Ref<IHostCatalogObject>& target,
              VARIANT_BOOL* moves = nullptr);
  void Put(CatalogObjects objects, const com::Ref<IHostCatalogObject>& target);
  void ShowProperties();
  void ShowFailure(HRESULT result);  // of the last call, with its reason

  HRESULT get_Document(IHostDocument** Document) override { return com::Answer(nullptr, Document); }

  HRESULT get_Catalog(IHostCatalog** Catalog) override { return catalog_.CopyTo(Catalog); }
  HRESULT get_ActiveView(IHostCatalogView** View) override;
  HRESULT get_AlternateView(IHostCatalogView** View) override { return com::Answer(nullptr, View); }
  HRESULT get_Selection(IHostCatalogSelectionSet** Selection) override;
  HRESULT get_SelectedObject(IHostCatalogObject** Object) override;

 private:
  ui::HWND Window();
  CatalogObjects Targets() const;  // what is selected, or the location
  com::Ref<IHostCatalogObject> PlaceOf(IHostCatalogObject* object) const;
  void Warn(const std::u16string& text);

  com::Ref<Catalog> catalog_;
  CatalogObjects copied_;
  std::u16string copiedFrom_;  // the full name of their place
  com::Ref<IHostCatalogView> view_;
};

}  // namespace host
