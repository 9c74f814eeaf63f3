// The catalog's window: the tree at the left, what the chosen object contains beside it, and the menus that
// objects name.
#pragma once

#include <memory>
#include <optional>

#include "host/catalog/catalog_application.h"
#include "host/catalog/catalog_tree.h"
#include "host/export.h"
#include "host/window/main_window.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tree_drag.h"

namespace host {

class HOST_EXPORT CatalogWindow final : public MainWindow, private Catalog::Watcher {
 public:
  CatalogWindow();
  ~CatalogWindow() override;

  HRESULT Start(std::vector<os::Path> folders);
  void Stop();
  CatalogApplication& application() { return *application_; }
  com::Ref<Bar> MenuOf(IHostCatalogObject* object);  // of its right click

 private:
  class ContentsFace;
  // A control and its notices.
  template <class Control, class Notice>
  class Holder final : public ui::Window {
   public:
    using OnNotice = std::function<ui::LRESULT(const Notice&)>;
    Holder(std::u16string_view base, uint32_t style, ui::HWND parent, OnNotice notice);
    ~Holder() override { Destroy(); }
    Control* control() const { return control_; }

   private:
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
    OnNotice notice_;
    Control* control_ = nullptr;
  };

  explicit CatalogWindow(com::Ref<CatalogApplication> application);
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  bool OnKey(ui::UINT key) override;
  bool IsForMenus(ui::UINT key) override;
  void BuildMenus();
  void FillNewMenu(Bar* menu);
  HRESULT NewWorkspace(HRESULT (*create)(const os::Path& path));
  HRESULT NewFeatureClass();
  HRESULT OpenWorkspace();
  HRESULT ShowFile(const os::Path& path);
  HRESULT Disconnect(IHostCatalogObject* folder);

  ui::LRESULT OnTree(const ui::TreeViewNotice& notice);
  void BeginDrag(CatalogObjects objects);
  ui::LRESULT OnList(const ui::ListViewNotice& notice);
  void ShowContents(int top = -1);  // the first row in sight; -1: as before
  void SortContents();
  void ShowSelection();
  void Enter(const com::Ref<IHostCatalogObject>& object);
  void TakeSelection();
  void OpenMenuAt(ui::Point screen);

  // Catalog::Watcher
  void OnAdded(IHostCatalogObject* object) override { ChangedBelow(object); }
  void OnDeleted(IHostCatalogObject* object) override { ChangedBelow(object); }
  void OnChanged(IHostCatalogObject* object) override { ChangedBelow(object); }
  void OnRefreshed(IHostCatalogObject* object) override { ChangedBelow(object); }
  void OnSelected() override;
  void ChangedBelow(IHostCatalogObject* object);

  com::Ref<CatalogApplication> application_;
  std::unique_ptr<Holder<ui::TreeView, ui::TreeViewNotice>> treeHolder_;
  std::unique_ptr<Holder<ui::ListView, ui::ListViewNotice>> listHolder_;
  std::unique_ptr<CatalogTree> tree_;
  std::unique_ptr<EntryImages> images_;
  com::Ref<ContentsFace> face_;
  com::Ref<IHostCatalogObject> shown_;  // whose contents the list has
  CatalogObjects contents_;             // by the rows' data
  int sortColumn_ = -1;                 // -1: in the order that the shown object gives them
  bool descending_ = false;
  ui::TreeDrag drag_;
  CatalogObjects dragged_;
  bool filling_ = false;
  bool stale_ = false;      // many may change at once: the list is filled again afterwards
  bool taking_ = false;     // the selection of the list, which shows it already
  std::u16string problem_;  // why nothing is listed
};

}  // namespace host
