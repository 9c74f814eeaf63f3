/*
 * Lets the user pick a catalog object to open, or a folder and a name to save under.
 * `BrowseDialog` keeps title, name, filter and starting place between runs; `Run` copies them into
 * a `BrowseWindow`, which lives for one showing, and takes name and place back only after OK. In
 * the window the filter decides what can be chosen, and `save_` decides which way a confirmation
 * goes. `ChooseCoordinateSystem` is one complete use of the dialog, from the starting folder to
 * the finished spatial reference.
 */
#include "host/catalog/browse_dialog.h"

#include "host/catalog/catalog_tree.h"
#include "host/resource_ids.h"
#include "idl/host_spatial_reference.h"
#include "os/files.h"
#include "os/registry.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/dialog.h"

namespace host {

namespace {

class BrowseWindow final : public ui::Dialog {
 public:
  BrowseWindow(Catalog* catalog, IHostCatalogFilter* filter, bool save)
      : Dialog(kBrowseDialog), catalog_(catalog), filter_(filter), save_(save) {}

  // `Run` fills these before `DoModal` and reads them after it.
  std::u16string title, name;
  com::Ref<IHostCatalogObject> location;  // where it starts, and where it ended
  com::Ref<IHostCatalogObject> chosen;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  void SelectionChanged();
  void Open(const com::Ref<IHostCatalogObject>& place);
  void FindOnDisk();
  void Confirm();
  void ConfirmOpen(const com::Ref<IHostCatalogObject>& selected);
  void ConfirmSave(const com::Ref<IHostCatalogObject>& selected);
  bool Accepts(IHostCatalogObject* object);
  bool MayReplace(IHostCatalogObject* folder);

  com::Ref<Catalog> catalog_;
  com::Ref<IHostCatalogFilter> filter_;
  bool save_;
  // Null before `OnInitDialog` and after WM_DESTROY.
  std::unique_ptr<CatalogTree> tree_;
};

bool BrowseWindow::OnInitDialog() {
  ui::SetWindowText(hwnd(), title);
  com::String what;
  if (filter_) filter_->get_FilterDescription(what.Out());
  ui::SetDlgItemText(hwnd(), kBrowseWhat, what);
  ui::SetDlgItemText(hwnd(), kBrowseName, name);
  if (save_) ui::SetDlgItemText(hwnd(), ui::IDOK, os::Text(kTextSave));
  // For opening, the name only shows what is selected in the tree; for saving it can be typed.
  ui::SendMessage(Item(kBrowseName), ui::EM_SETREADONLY, !save_);
  tree_ = std::make_unique<CatalogTree>(ui::FindHandler<ui::TreeView>(Item(kBrowseTree)), catalog_,
                                        CatalogTree::Options{.filter = filter_});
  com::Ref<IHostCatalogObject> latest;
  ui::ShowWindow(Item(kBrowseFile), save_ ? ui::SW_HIDE : ui::SW_SHOW);
  for (const auto& place : ChildrenOf(catalog_->root())) {  // the folder that was connected last
    // Runs through to the end, so the last folder wins. With a given location none is looked for.
    if (!location && place.As<IHostCatalogFolder>()) latest = place;
  }
  Open(location ? location : latest);
  SelectionChanged();
  if (save_) ui::FocusControl(Item(kBrowseName));  // people type the name at once
  // False when saving tells the system that the focus has been set, or it would choose a control
  // itself.
  return !save_;
}

void BrowseWindow::Open(const com::Ref<IHostCatalogObject>& place) {
  if (!place) return;
  auto* view = ui::FindHandler<ui::TreeView>(Item(kBrowseTree));
  tree_->Select(place);
  view->Expand(view->Selected());
  ui::SetFocus(view->hwnd());
}

// What lies in no connected folder; its own is one from now on.
void BrowseWindow::FindOnDisk() {
  const auto path = ui::ChooseFile(hwnd(), {.title = title});
  if (!path) return;
  const com::Ref<IHostCatalogObject> file = catalog_->FindFile(os::Path(*path));
  RememberFolder(os::Path(*path).Folder());
  // If the catalog has no object for the file, its folder is opened instead.
  Open(file ? file : catalog_->FindFile(os::Path(*path).Folder()));
}

ui::LRESULT BrowseWindow::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // The child windows still exist at this point. Notices that they send while they are destroyed
  // find no tree and are dropped.
  if (message == ui::WM_DESTROY) tree_.reset();
  if (message != ui::WM_NOTIFY) return Dialog::OnMessage(message, wParam, lParam);
  // Every notice begins with the header, so `idFrom` can be read before it is known who sent it.
  // The fields after it are read only once the sender has proved to be the tree.
  const auto& notice = *reinterpret_cast<const ui::TreeViewNotice*>(lParam);
  if (!tree_ || notice.header.idFrom != kBrowseTree) return 0;
  if (notice.header.code == ui::TVN_SELCHANGED) SelectionChanged();
  if (notice.header.code == ui::NM_DBLCLK && !save_) {
    const auto selected = tree_->At(notice.item);
    if (!selected || !Accepts(selected)) return 0;  // opens it in the tree
    ConfirmOpen(selected);
    // Not 0, which keeps the tree view from also expanding the item.
    return 1;
  }
  return tree_->OnNotice(notice);
}

// Without a filter all but places, which people open to find what they want.
bool BrowseWindow::Accepts(IHostCatalogObject* object) {
  VARIANT_BOOL accepts = VARIANT_TRUE;
  int32_t doubleClick = 0;
  if (!object) return false;
  if (!filter_) return !com::Query<IHostCatalogFolder>(object) && !com::Query<IHostCatalogWorkspace>(object);
  // A filter that fails accepts nothing. What it says about the double click has no effect here.
  return SUCCEEDED(filter_->AcceptsObject(object, &doubleClick, &accepts)) && accepts;
}

void BrowseWindow::SelectionChanged() {
  const auto selected = tree_ ? tree_->Selected() : nullptr;
  if (!selected || (save_ && !Accepts(selected))) return;  // folders leave the name
  ui::SetDlgItemText(hwnd(), kBrowseName, NameOf(selected));
}

void BrowseWindow::OnCommand(int id, int code) {
  // Doesn't go to the base class, since the window must stay open until something valid is chosen.
  if (id == ui::IDOK) return Confirm();
  if (id == kBrowseFile && code == ui::BN_CLICKED) return FindOnDisk();
  Dialog::OnCommand(id, code);
}

void BrowseWindow::Confirm() {
  const ui::WaitCursor wait;
  const com::Ref<IHostCatalogObject> selected = tree_->Selected();
  if (!selected) return;
  save_ ? ConfirmSave(selected) : ConfirmOpen(selected);
}

// What can't be chosen is opened, so that the user sees what is in it.
void BrowseWindow::ConfirmOpen(const com::Ref<IHostCatalogObject>& selected) {
  if (!Accepts(selected)) {
    auto* view = ui::FindHandler<ui::TreeView>(Item(kBrowseTree));
    view->Expand(view->Selected());
    return;
  }
  chosen = selected;
  // The parent, not the object itself: `Run` keeps it as the place where the next showing starts.
  selected->get_Parent(location.Out());
  EndDialog(ui::IDOK);
}

// On a file its name is proposed, and its folder is the place.
void BrowseWindow::ConfirmSave(const com::Ref<IHostCatalogObject>& selected) {
  com::Ref<IHostCatalogObject> folder = selected;
  // With a layer file selected in a folder, this gives the folder. If there is no parent, the
  // place is refused below.
  if (!folder.As<IHostCatalogFolder>()) selected->get_Parent(folder.Out());
  name = ui::GetDlgItemText(hwnd(), kBrowseName);
  VARIANT_BOOL exists = VARIANT_FALSE, accepts = VARIANT_FALSE;
  // Saving needs a filter, since it alone can accept a place. Its word on whether the name exists
  // isn't used; `MayReplace` looks on the disk.
  if (!folder || !filter_ ||
      FAILED(filter_->AcceptsSaveLocation(folder, com::String(name).get(), &exists, &accepts)) || !accepts) {
    ui::MessageBox(hwnd(), os::Text(kTextNoPlace), title, ui::MB_OK | ui::MB_ICONWARNING);
    ui::SetFocus(Item(kBrowseName));
    return;
  }
  if (!MayReplace(folder)) return;
  location = folder;
  EndDialog(ui::IDOK);
}

bool BrowseWindow::MayReplace(IHostCatalogObject* folder) {
  const auto place = com::Query<IHostCatalogFile>(folder);
  com::String path;
  // A place without a path on the disk can't be looked into, so nothing is asked.
  if (!place || FAILED(place->get_Path(path.Out()))) return true;
  os::Path file = os::Path(path.str()) / name;
  // The name is tried as typed first, then with the ending appended, not exchanged: for "Plan 2.1"
  // these are "Plan 2.1" and "Plan 2.1.lyr".
  if (!os::FileExists(file)) file = file.text() + u".lyr";  // which callers add, also to "Plan 2.1"
  if (!os::FileExists(file)) return true;
  // No is the default button, so that a hasty Enter replaces nothing.
  return ui::MessageBox(hwnd(), os::Text(kTextReplace) + file.text(), title,
                        ui::MB_YESNO | ui::MB_ICONWARNING | ui::MB_DEFBUTTON2) == ui::IDYES;
}

}  // namespace

// The object goes before the catalog it came from is closed. There is no catalog if the dialog was
// never run.
void BrowseDialog::FinalRelease() {
  location_.Reset();
  if (catalog_) catalog_->Close();
}

// Another catalog's object is found here by its name.
HRESULT BrowseDialog::put_StartingLocation(VARIANT Location) {
  const com::Variant place(Location);
  if (const auto object = place.Object<IHostCatalogObject>()) {
    start_ = FullNameOf(object);
  } else {
    // `Run` tries the text as a name in the catalog first, then as a path.
    start_ = place.Text();
  }
  return S_OK;
}

// Made when first needed and then kept, so later runs show the same catalog.
HRESULT BrowseDialog::Open() { return catalog_ ? S_OK : com::Create(&catalog_, ConnectedFolders()); }

HRESULT BrowseDialog::Run(int32_t owner, bool save, com::Ref<IHostCatalogObject>* chosen) {
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(Open());
    BrowseWindow window(catalog_, filter_, save);
    window.title = title_.str();
    window.name = name_.str();
    window.location = catalog_->Find(start_);
    // If this finds nothing either, the window starts in the folder that was connected last.
    if (!window.location && !start_.empty()) window.location = catalog_->FindFile(os::Path(start_.str()));
    const int32_t result = window.DoModal(static_cast<ui::HWND>(owner));
    if (result < 0) return E_FAIL;
    // Cancelling leaves name, place and start as they were. S_FALSE is a success code, so callers
    // must compare with S_OK before they use `chosen`.
    if (result != ui::IDOK) return S_FALSE;
    name_ = window.name;
    location_ = window.location;
    start_ = FullNameOf(location_);
    if (chosen) *chosen = window.chosen;
    return S_OK;
  });
}

HRESULT BrowseDialog::DoModalOpen(int32_t Owner, IHostCatalogObjectContainer** Objects) {
  if (!Objects) return E_POINTER;
  *Objects = nullptr;
  com::Ref<IHostCatalogObject> chosen;
  const HRESULT result = Run(Owner, false, &chosen);
  // After a cancel `*Objects` stays null and S_FALSE is passed on.
  return result == S_OK ? ListObjects({chosen}, Objects) : result;
}

HRESULT BrowseDialog::DoModalSave(int32_t Owner) { return Run(Owner, true, nullptr); }

// `*reference` is set only together with S_OK. S_FALSE means that the user cancelled or has
// already been told that the file can't be read.
HRESULT ChooseCoordinateSystem(ui::HWND owner, std::u16string_view title,
                               com::Ref<IHostSpatialReference>* reference) {
  com::Ref<BrowseDialog> dialog;
  com::Ref<IHostCatalogFilter> filter;
  com::Ref<IHostCatalogObjectContainer> chosen;
  com::Ref<IHostCatalogObject> object;
  com::Ref<IHostSpatialReference> found;
  const os::RegistryKey programs(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Quorin\\Desktop\\8.0");
  // Without the registry value only the folder's bare name is left. A start that isn't found does
  // no harm, as the dialog then opens elsewhere.
  const os::Path systems = os::Path(programs.Text(u"InstallDir").value_or(u"")) / u"Coordinate Systems";
  RETURN_IF_FAILED(com::Create(&dialog));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCoordinateSystemFileFilter, &filter));
  RETURN_IF_FAILED(dialog->put_Title(com::String(title).get()));
  RETURN_IF_FAILED(dialog->putref_ObjectFilter(filter));
  RETURN_IF_FAILED(dialog->put_StartingLocation(com::Variant(systems.text())));
  const HRESULT result = dialog->DoModalOpen(static_cast<int32_t>(owner), chosen.Out());
  // Also passes on the S_FALSE of a cancelled dialog, for which there is no object to fetch.
  if (result != S_OK || !chosen) return result;
  RETURN_IF_FAILED(chosen->Next(object.Out()));
  const auto file = object.As<IHostCoordinateSystemFile>();
  if (!file || FAILED(file->get_SpatialReference(found.Out())) || !found) {
    ui::MessageBox(owner, u"This coordinate system can't be read.", title, ui::MB_OK | ui::MB_ICONWARNING);
    return S_FALSE;
  }
  *reference = found;
  return S_OK;
}

}  // namespace host
