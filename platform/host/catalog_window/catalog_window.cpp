#include "host/catalog_window/catalog_window.h"

#include <algorithm>
#include <set>

#include "com/answer.h"
#include "com/categories.h"
#include "com/module.h"
#include "host/application/failure.h"
#include "host/catalog/feature_class_dialog.h"
#include "host/window/extension_dialog.h"
#include "host/window/local_command.h"
#include "idl/host_workspace.h"
#include "os/files.h"
#include "os/locale.h"
#include "os/process.h"
#include "ui/dialogs/common_dialogs.h"

namespace host {

namespace {

constexpr char16_t kTitle[] = u"Benchwise Catalog";
constexpr char16_t kWorkspaces[] = u"Workspaces|*.gdb";
constexpr ui::UINT kFillAgain = ui::WM_APP + 1;

HRESULT CreateLocalWorkspace(const os::Path& path) {
  com::Ref<IHostWorkspaceFactory> factory;
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostLocalWorkspaceFactory, &factory));
  return factory->Create(com::String(path.text()).get(), nullptr, workspace.Out());
}

// For many users. Its tables belong to the survey database, which comes with a program that makes them.
HRESULT CreateSharedWorkspace(const os::Path& path) {
  constexpr uint32_t kPatience = 60'000;  // milliseconds
  const ui::WaitCursor wait;
  const os::Path programs = os::ModulePath(reinterpret_cast<const void*>(&CreateSharedWorkspace)).Folder();
  uint32_t exitCode = 0;
  if (os::FileExists(path))
    return Fail(HRESULT_FROM_WIN32(ERROR_FILE_EXISTS),
                u"'" + std::u16string(path.Name()) + u"' exists already.");
  os::Path probe;  // the program can't tell why it can't write there
  RETURN_IF_FAILED(ResultOf(os::CreateTemporaryFile(u"new", &probe, path.Folder())));
  (void)os::DeleteFile(probe);
  RETURN_IF_FAILED(ResultOf(os::Run(
      {.program = programs / u"create_server_workspace", .arguments = {path.text()}}, kPatience, &exitCode)));
  return exitCode == 0 ? S_OK : Fail(E_FAIL, u"The shared workspace can't be made.");
}

std::u16string CategoryOf(IHostCatalogObject* object) {
  com::String category;
  object->get_Category(category.Out());
  return category.str();
}

// The menu that an object names, by class; null: none.
com::Ref<Bar> NamedMenu(CommandBars& bars, IHostCatalogObject* object,
                        HRESULT (IHostCatalogObjectProperties::*menu)(IHostIdentifier**)) {
  const auto properties = com::Query<IHostCatalogObjectProperties>(object);
  com::Ref<IHostIdentifier> identifier;
  CLSID clsid;
  if (!properties || FAILED((properties.get()->*menu)(identifier.Out())) || !identifier ||
      FAILED(ClassOf(identifier, &clsid)))
    return nullptr;
  return bars.Open(clsid);
}

bool IsFeatureClass(IHostCatalogObject* object) {
  const auto dataset = com::Query<IHostCatalogDataset>(object);
  HostDatasetType type{};
  return dataset && SUCCEEDED(dataset->get_Type(&type)) && type == hostDatasetFeatureClass;
}

}  // namespace

// ---- the controls

template <class Control, class Notice>
CatalogWindow::Holder<Control, Notice>::Holder(std::u16string_view base, uint32_t style, ui::HWND parent,
                                               OnNotice notice)
    : notice_(std::move(notice)) {
  Create({.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_CLIPCHILDREN, .parent = parent});
  control_ = ui::FindHandler<Control>(ui::CreateWindow(
      {.base = base, .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP | style, .parent = hwnd()}));
}

template <class Control, class Notice>
ui::LRESULT CatalogWindow::Holder<Control, Notice>::OnMessage(ui::UINT message, ui::WPARAM wParam,
                                                              ui::LPARAM lParam) {
  if (message == ui::WM_SIZE && control_) ui::MoveWindow(control_->hwnd(), ui::GetClientRect(hwnd()));
  if (message == ui::WM_SETFOCUS && control_) ui::SetFocus(control_->hwnd());
  if (message == ui::WM_NOTIFY && control_ &&
      reinterpret_cast<const ui::NotifyHeader*>(lParam)->hwndFrom == control_->hwnd())
    return notice_(*reinterpret_cast<const Notice*>(lParam));
  return Next(message, wParam, lParam);
}

// The list as servers see it: they ask it to edit the selected object's name. Without one that is what the
// tree shows.
class CatalogWindow::ContentsFace final
    : public com::Object<ContentsFace, IHostCatalogView, IHostCatalogLabelEdit> {
 public:
  HRESULT FinalConstruct(ui::ListView* list, ui::TreeView* tree) {
    list_ = list;
    tree_ = tree;
    return S_OK;
  }
  void Close() {
    list_ = nullptr;
    tree_ = nullptr;
  }
  HRESULT get_Window(int32_t* Window) override {
    return com::Answer(static_cast<int32_t>(list_ ? list_->hwnd() : 0), Window);
  }
  HRESULT BeginEdit() override {
    if (!list_ || !tree_) return E_FAIL;
    const int row = list_->NextSelected();
    return (row < 0 ? tree_->EditLabel(tree_->Selected()) : list_->EditLabel(row)) ? S_OK : E_FAIL;
  }

 private:
  com::Borrowed<ui::ListView> list_;
  com::Borrowed<ui::TreeView> tree_;
};

// ---- start and end

CatalogWindow::CatalogWindow() : CatalogWindow(com::Make<CatalogApplication>()) {}
CatalogWindow::CatalogWindow(com::Ref<CatalogApplication> application)
    : MainWindow(&application->parts()),
      application_(std::move(application)),
      drag_([this](ui::TreeItem target) { return application_->CanPut(dragged_, tree_->At(target)); },
            [this](ui::TreeItem target) { application_->Put(dragged_, tree_->At(target)); }) {}
CatalogWindow::~CatalogWindow() { Stop(); }

HRESULT CatalogWindow::Start(std::vector<os::Path> folders) {
  (void)os::SetProcessName(u"Pellion.exe");  // edit locks are checked by it
  if (!Open(kTitle)) return E_FAIL;
  parts().shell = this;
  const os::Path start = folders.empty() ? os::Path() : folders.front();
  std::u16string failures;
  RETURN_IF_FAILED(application_->Start(
      std::move(folders), [&](const std::u16string& failure) { failures += u"\n\u2013 " + failure; }));

  treeHolder_ = std::make_unique<Holder<ui::TreeView, ui::TreeViewNotice>>(
      u"SysTreeView32", ui::TVS_HASBUTTONS | ui::TVS_HASLINES | ui::TVS_LINESATROOT | ui::TVS_SHOWSELALWAYS,
      middle().hwnd(), [this](const ui::TreeViewNotice& notice) { return OnTree(notice); });
  listHolder_ = std::make_unique<Holder<ui::ListView, ui::ListViewNotice>>(
      u"SysListView32", ui::LVS_REPORT | ui::LVS_SHOWSELALWAYS | ui::LVS_EDITLABELS, middle().hwnd(),
      [this](const ui::ListViewNotice& notice) { return OnList(notice); });
  middle().SetSize(ui::PaneFrame::Side::kLeft, 340);
  middle().Add(treeHolder_->hwnd(), u"Catalog", ui::PaneFrame::Side::kLeft);
  middle().Show(treeHolder_->hwnd());
  middle().SetCentre(listHolder_->hwnd());
  ui::ListView& list = *listHolder_->control();
  images_ = std::make_unique<EntryImages>();
  list.SetImages(images_->list());
  list.SetExtendedStyle(ui::LVS_EX_FULLROWSELECT);
  list.InsertColumn(0, u"Name", 380);
  list.InsertColumn(1, u"Type", 240);

  drag_.AddList(
      &list, [this](int row) { return application_->CanPut(dragged_, contents_[row]); },
      [this](int row) { application_->Put(dragged_, com::Ref(contents_[row])); });

  face_ = com::Make<ContentsFace>(&list, treeHolder_->control());
  application_->SetView(face_);
  tree_ = std::make_unique<CatalogTree>(treeHolder_->control(), &application_->catalog(),
                                        CatalogTree::Options{.containersOnly = true});
  application_->catalog().Watch(this);
  BuildMenus();
  ShowMenus();
  ShowBars();
  if (const com::Ref<IHostCatalogObject> first =
          start.empty() ? nullptr : application_->catalog().FindFile(start)) {
    application_->catalog().selection().Select(first, 0);
    treeHolder_->control()->Expand(treeHolder_->control()->Selected());
  }
  ui::SetFocus(treeHolder_->control()->hwnd());
  if (!failures.empty()) Report(u"Some extensions can't be used:\n" + failures);
  return S_OK;
}

void CatalogWindow::Stop() {
  if (!treeHolder_) return;
  application_->catalog().Unwatch(this);
  CloseBars();
  face_->Close();
  contents_.clear();
  shown_.Reset();
  tree_.reset();
  application_->Stop();
  parts().shell = nullptr;
  listHolder_.reset();
  treeHolder_.reset();
  images_.reset();
  Destroy();
}

// ---- menus

void CatalogWindow::BuildMenus() {
  CatalogApplication& catalog = *application_;
  const auto file = com::Make<Bar>(u"&File");
  file->Add(com::Make<Bar>(u"&New", [this](Bar* menu) { FillNewMenu(menu); }));
  AddCommand(file, {.caption = u"&Open Workspace...\tCtrl+O", .click = [this] { return OpenWorkspace(); }});
  AddCommand(file,
             {.caption = u"E&xit",
              .click =
                  [this] {
                    ui::PostMessage(hwnd(), ui::WM_CLOSE);
                    return S_OK;
                  }},
             true);
  AddMenu(file);

  auto run = [&catalog](void (CatalogApplication::*what)()) {
    return [&catalog, what] {
      (catalog.*what)();
      return S_OK;
    };
  };
  const auto edit = com::Make<Bar>(u"&Edit");
  AddCommand(edit, {.caption = u"&Copy\tCtrl+C",
                    .click = run(&CatalogApplication::Copy),
                    .enabled = [&catalog] { return catalog.CanCopy(); }});
  AddCommand(edit, {.caption = u"&Paste\tCtrl+V",
                    .click = run(&CatalogApplication::Paste),
                    .enabled = [&catalog] { return catalog.CanPaste(); }});
  AddCommand(edit, {.caption = u"&Delete\tDel",
                    .click = run(&CatalogApplication::DeleteSelected),
                    .enabled = [&catalog] { return catalog.CanDelete(); }});
  AddCommand(edit, {.caption = u"&Rename\tF2",
                    .click = [this] { return face_->BeginEdit(); },
                    .enabled = [&catalog] { return catalog.CanRename(); }});
  AddCommand(edit, {.caption = u"Pr&operties...", .click = run(&CatalogApplication::ShowProperties)}, true);
  AddMenu(edit);

  const auto look = com::Make<Bar>(u"&View");
  AddCommand(look, {.caption = u"&Refresh\tF5", .click = run(&CatalogApplication::RefreshSelected)});
  const ui::HWND pane = treeHolder_->hwnd();
  AddCommand(look,
             {.caption = u"&Catalog",
              .click =
                  [this, pane] {
                    middle().Show(pane, !middle().IsShown(pane));
                    return S_OK;
                  },
              .checked = [this, pane] { return middle().IsShown(pane); }},
             true);
  AddMenu(look);

  const auto tools = com::Make<Bar>(u"&Tools");
  AddCommand(tools, {.caption = u"&Extensions...",
                     .click = [this] { return ChooseExtensions(hwnd(), &parts().extensions); }});
  AddMenu(tools);
}

// What the object's own menu offers; in a folder workspaces, in a workspace feature classes and what servers
// add.
void CatalogWindow::FillNewMenu(Bar* menu) {
  const com::Ref<IHostCatalogObject> target = application_->catalog().selection().Target();
  if (!target) return;
  if (target.As<IHostCatalogFolder>()) {
    AddCommand(menu,
               {.caption = u"&Workspace...", .click = [this] { return NewWorkspace(CreateLocalWorkspace); }});
    AddCommand(menu, {.caption = u"&Shared Workspace...",
                      .click = [this] { return NewWorkspace(CreateSharedWorkspace); }});
  }
  if (const com::Ref<Bar> own =
          NamedMenu(*parts().bars, target, &IHostCatalogObjectProperties::get_NewMenu)) {
    for (const com::Ref<IHostFrameworkFacet>& item : own->Items()) menu->Add(item);
  }
  if (!target.As<IHostCatalogWorkspace>()) return;
  AddCommand(menu, {.caption = u"&Feature Class...", .click = [this] { return NewFeatureClass(); }});
  for (const CLSID& clsid : com::ClassesOf(CATID_HostCatalogNewItems)) {
    if (auto item = parts().bars->MakeItem({clsid}, false)) menu->Add(std::move(item));
  }
}

com::Ref<Bar> CatalogWindow::MenuOf(IHostCatalogObject* object) {
  CommandBars& bars = *parts().bars;
  if (com::Ref<Bar> own = NamedMenu(bars, object, &IHostCatalogObjectProperties::get_ContextMenu)) return own;
  const auto menu = com::Make<Bar>(u"Object");
  auto add = [&](const CLSID& clsid, bool group) {
    if (auto item = bars.MakeItem({clsid}, group)) menu->Add(std::move(item));
  };
  const auto fresh = com::Make<Bar>(u"&New");
  FillNewMenu(fresh);
  if (!fresh->Items().empty()) menu->Add(fresh);
  if (IsFeatureClass(object)) {
    std::vector<CLSID> known;  // a class may be in several of the categories
    for (const CATID& category : {CATID_HostCatalogClassCommandsA, CATID_HostCatalogClassCommandsB,
                                  CATID_HostCatalogClassCommandsC, CATID_HostCatalogClassCommandsD}) {
      for (const CLSID& clsid : com::ClassesOf(category)) {
        if (std::find(known.begin(), known.end(), clsid) != known.end()) continue;
        add(clsid, known.empty());
        known.push_back(clsid);
      }
    }
  }
  com::Ref<IHostCatalogObject> parent;
  object->get_Parent(parent.Out());
  if (com::Query<IHostCatalogFolder>(object) && com::SameObject(parent, application_->catalog().root())) {
    AddCommand(menu, {.caption = u"Disconnec&t Folder",
                      .click = [this, folder = com::Ref(object)] { return Disconnect(folder); }});
  }
  add(CLSID_HostCatalogItemF, true);
  add(CLSID_HostCatalogItemG, false);
  add(CLSID_HostCatalogItemH, true);
  add(CLSID_HostCatalogItemZ, true);
  return menu;
}

void CatalogWindow::OpenMenuAt(ui::Point screen) {
  const com::Ref<IHostCatalogObject> target = application_->catalog().selection().Target();
  if (target) OpenShortcutMenu(MenuOf(target), screen);
}

HRESULT CatalogWindow::NewWorkspace(HRESULT (*create)(const os::Path& path)) {
  const com::Ref<IHostCatalogObject> folder = application_->catalog().selection().Target();
  const auto path = ui::ChooseFile(hwnd(), {.save = true,
                                            .title = u"New Workspace",
                                            .filter = kWorkspaces,
                                            .defaultExtension = u"gdb",
                                            .initialFolder = FullNameOf(folder),
                                            .overwritePrompt = false});
  if (!path) return S_FALSE;
  const HRESULT result = create(os::Path(*path));
  if (FAILED(result)) {
    Report(FailureText(result));
    return S_FALSE;
  }
  RETURN_IF_FAILED(folder->Refresh());
  return ShowFile(os::Path(*path));
}

HRESULT CatalogWindow::NewFeatureClass() {
  const com::Ref<IHostCatalogObject> workspace = application_->catalog().selection().Target();
  const HRESULT result = host::NewFeatureClass(hwnd(), workspace);
  if (FAILED(result)) {
    Report(FailureText(result));
    return S_FALSE;
  }
  return result == S_OK ? application_->catalog().selection().Select(workspace, 0) : S_FALSE;
}

// Wherever it is: its folder stays in the tree. What is made next is made in it.
HRESULT CatalogWindow::ShowFile(const os::Path& path) {
  const com::Ref<IHostCatalogObject> entry = application_->catalog().FindFile(path);
  if (!entry) return S_FALSE;
  RememberFolder(path.Folder());
  return application_->catalog().selection().Select(entry, 0);
}

HRESULT CatalogWindow::OpenWorkspace() {
  const auto path =
      ui::ChooseFile(hwnd(), {.title = u"Open Workspace", .filter = kWorkspaces, .defaultExtension = u"gdb"});
  if (!path) return S_FALSE;
  const HRESULT shown = ShowFile(os::Path(*path));
  com::Ref<IHostWorkspaceFactory> factory;
  com::Ref<IHostWorkspace> workspace;
  if (shown != S_FALSE || FAILED(com::CreateObject(CLSID_HostLocalWorkspaceFactory, &factory))) return shown;
  // No folder lists it. To open it tells why.
  const HRESULT opened = factory->Open(com::String(*path).get(), nullptr, workspace.Out());
  if (FAILED(opened)) Report(FailureText(opened));
  return S_FALSE;
}

// It leaves the tree, not the disk.
HRESULT CatalogWindow::Disconnect(IHostCatalogObject* folder) {
  const com::Ref<IHostCatalogObject> kept(folder);
  ForgetFolder(FullNameOf(folder));
  return application_->catalog().root().As<IHostCatalogObjectChildren>()->DeleteChild(folder);
}

// ---- tree and list

ui::LRESULT CatalogWindow::OnTree(const ui::TreeViewNotice& notice) {
  if (!tree_) return 0;
  if (notice.header.code == ui::TVN_SELCHANGED) {
    // When the tree follows the catalog, what is selected in the list stays so.
    const com::Ref<IHostCatalogObject> object = tree_->Selected();
    if (object && !com::SameObject(object, shown_)) application_->catalog().selection().Select(object, 0);
  }
  // Commands are about what is selected where the user is.
  if (notice.header.code == ui::NM_SETFOCUS && !application_->catalog().selection().selected().empty())
    application_->catalog().selection().SetSelected({});
  if (notice.header.code == ui::TVN_BEGINLABELEDIT) return application_->CanRename() ? 0 : 1;
  if (notice.header.code == ui::TVN_ENDLABELEDIT) {
    if (const com::Ref<IHostCatalogObject> object = tree_->At(notice.item); object && notice.text)
      application_->Rename(object, *notice.text);
    return 0;  // the tree shows the object's name
  }
  if (notice.header.code == ui::NM_RCLICK && notice.item) {
    treeHolder_->control()->Select(notice.item);
    OpenMenuAt(ui::ClientToScreen(notice.header.hwndFrom, notice.point));
    return 1;
  }
  if (notice.header.code == ui::TVN_BEGINDRAG) BeginDrag({tree_->At(notice.item)});
  return tree_->OnNotice(notice);
}

// Onto another object of the tree or the list, which takes them in.
void CatalogWindow::BeginDrag(CatalogObjects objects) {
  if (objects.empty()) return;
  dragged_ = std::move(objects);
  drag_.Begin(
      hwnd(), treeHolder_->control(),
      std::make_unique<ui::DragImage>(images_->list(), images_->Of(dragged_.front()), ui::Point{-12, -12}));
}

ui::LRESULT CatalogWindow::OnList(const ui::ListViewNotice& notice) {
  if (filling_ || !tree_) return 0;  // without a tree the window closes
  switch (notice.header.code) {
    case ui::LVN_ITEMCHANGED:
      TakeSelection();
      return 0;
    case ui::NM_RCLICK:
      OpenMenuAt(ui::ClientToScreen(notice.header.hwndFrom, notice.point));
      return 1;
    case ui::LVN_ITEMACTIVATE:
      if (notice.row < 0) return 0;
      // A press beside the rows leaves the focus on one that isn't selected.
      if (ui::ListView& list = *listHolder_->control(); list.SelectedCount() == 0) list.Select(notice.row);
      Enter(contents_[notice.row]);
      return 0;
    case ui::LVN_COLUMNCLICK:
      descending_ = notice.column == sortColumn_ && !descending_;
      sortColumn_ = notice.column;
      ShowContents();
      return 0;
    case ui::LVN_BEGINDRAG:
      BeginDrag(application_->catalog().selection().selected());
      return 0;
    case ui::LVN_BEGINLABELEDIT:
      return application_->CanRename() ? 0 : 1;
    case ui::LVN_ENDLABELEDIT:
      if (notice.text && notice.row >= 0) {
        const com::Ref<IHostCatalogObject> object = contents_[notice.row];
        application_->Rename(object, *notice.text);
      }
      return 0;  // the list shows the object's name
    default:
      return 0;
  }
}

// Into a container, also an empty one; what contains nothing shows its properties.
void CatalogWindow::Enter(const com::Ref<IHostCatalogObject>& object) {
  if (IsPlace(object)) {
    application_->catalog().selection().Select(object, 0);
  } else {
    application_->ShowProperties();
  }
}

// In a list where nothing is selected Del doesn't mean the folder around it.
bool CatalogWindow::IsForMenus(ui::UINT key) {
  const ui::ListView& list = *listHolder_->control();
  return key != ui::VK_DELETE || ui::GetFocus() != list.hwnd() || list.SelectedCount() > 0;
}

// Tab changes between tree and list, Backspace leads up.
bool CatalogWindow::OnKey(ui::UINT key) {
  const ui::HWND tree = treeHolder_->control()->hwnd(), list = listHolder_->control()->hwnd();
  if (key == ui::VK_TAB) {
    ui::ListView& rows = *listHolder_->control();
    ui::SetFocus(ui::GetFocus() != tree && middle().IsShown(treeHolder_->hwnd()) ? tree : list);
    if (ui::GetFocus() == list && rows.SelectedCount() == 0 && rows.RowCount() > 0) rows.Select(0);
    return true;
  }
  com::Ref<IHostCatalogObject> parent;
  if (key != ui::VK_BACK || ui::GetFocus() != list || !shown_ || FAILED(shown_->get_Parent(parent.Out())) ||
      !parent || com::SameObject(parent, application_->catalog().root()))
    return false;
  application_->catalog().selection().Select(parent, 0);
  return true;
}

void CatalogWindow::TakeSelection() {
  const ui::ListView& list = *listHolder_->control();
  CatalogObjects selected;
  for (int row = list.NextSelected(); row >= 0; row = list.NextSelected(row))
    selected.push_back(contents_[row]);
  taking_ = true;
  application_->catalog().selection().SetSelected(std::move(selected));
  taking_ = false;
}

void CatalogWindow::SortContents() {
  if (sortColumn_ < 0) return;
  std::vector<std::pair<std::u16string, com::Ref<IHostCatalogObject>>> rows;
  for (const auto& object : contents_)
    rows.emplace_back(sortColumn_ == 0 ? NameOf(object) : CategoryOf(object), object);
  std::ranges::stable_sort(rows, [this](const auto& a, const auto& b) {
    const int order = os::UserLocale().Compare(a.first, b.first);
    return descending_ ? order > 0 : order < 0;
  });
  std::ranges::transform(rows, contents_.begin(), [](const auto& row) { return row.second; });
}

void CatalogWindow::ShowContents(int top) {
  stale_ = false;
  ui::ListView& list = *listHolder_->control();
  if (top < 0) top = list.TopRow();
  filling_ = true;
  list.DeleteAllRows();
  HRESULT read = S_OK;
  contents_ = shown_ ? ChildrenOf(shown_, &read) : CatalogObjects();
  SortContents();
  const std::u16string problem = FAILED(read) ? FailureText(read) : std::u16string();
  if (!problem.empty() || statusBar().text() == problem_) ShowMessage(problem);
  problem_ = problem;
  statusBar().SetRightText(shown_ ? FullNameOf(shown_) : std::u16string());
  for (const com::Ref<IHostCatalogObject>& object : contents_) {
    const int row = list.InsertRow(-1, NameOf(object), images_->Of(object));
    list.SetText(row, 1, CategoryOf(object));
  }
  list.Scroll(0, top);
  filling_ = false;
  ShowSelection();
}

// Commands select as well, what they have made for example.
void CatalogWindow::ShowSelection() {
  if (stale_) return ShowContents();
  std::set<const IUnknown*> selected;  // identities
  for (const auto& object : application_->catalog().selection().selected())
    selected.insert(object.As<IUnknown>().get());
  ui::ListView& list = *listHolder_->control();
  filling_ = true;
  for (int row = 0; row < list.RowCount(); ++row) {
    const bool is = selected.contains(contents_[row].As<IUnknown>().get());
    list.SetState(row, is ? uint32_t{ui::LVIS_SELECTED} : 0, ui::LVIS_SELECTED);
  }
  if (list.SelectedCount() == 1) list.Select(list.NextSelected());  // in view, and keys go on from there
  filling_ = false;
}

void CatalogWindow::OnSelected() {
  com::Ref<IHostCatalogObject> location;
  application_->catalog().selection().get_Location(location.Out());
  if (com::SameObject(location, shown_)) {
    if (!taking_) ShowSelection();
    return;
  }
  shown_ = location;
  if (!com::SameObject(tree_->Selected(), location)) tree_->Select(location);
  ShowContents(0);
}

void CatalogWindow::ChangedBelow(IHostCatalogObject* object) {
  com::Ref<IHostCatalogObject> parent;
  object->get_Parent(parent.Out());
  if (stale_ || !(com::SameObject(object, shown_) || com::SameObject(parent, shown_) || !parent)) return;
  stale_ = true;
  ui::PostMessage(hwnd(), kFillAgain);
}

ui::LRESULT CatalogWindow::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (drag_.OnMessage(message)) return 0;
  if (message != kFillAgain) return MainWindow::OnMessage(message, wParam, lParam);
  if (stale_) ShowContents();
  return 0;
}

}  // namespace host
