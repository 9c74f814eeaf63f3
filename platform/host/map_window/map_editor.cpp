#include "host/map_window/map_editor.h"

#include <algorithm>
#include <set>

#include "com/categories.h"
#include "com/module.h"
#include "com/persist.h"
#include "host/application/failure.h"
#include "host/map_window/property_sheets.h"
#include "host/map_window/tools.h"
#include "host/resource_ids.h"
#include "host/window/check_list.h"
#include "host/window/extension_dialog.h"
#include "host/window/local_command.h"
#include "idl/host_catalog.h"
#include "idl/host_identifier.h"
#include "idl/host_names.h"
#include "idl/host_rows.h"
#include "idl/host_symbols.h"
#include "os/locale.h"
#include "os/text.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/dialog.h"
#include "ui/drawing/resource_picture.h"
#include "ui/windows/clipboard.h"

namespace host {

namespace {

constexpr char16_t kProduct[] = u"Benchwise";
constexpr char16_t kDocuments[] = u"Map documents|*.bwmap";
constexpr char16_t kLayerFormat[] =
    u"Vosk Layer";  // on the clipboard: what HostPersistObject writes of a layer

ui::HBITMAP Picture(int id) {
  static std::map<int, ui::HBITMAP> pictures;  // for good: menus and bars share them
  ui::HBITMAP& picture = pictures[id];
  if (!picture) picture = ui::LoadBitmap(id);
  return picture;
}

HRESULT ZoomBy(IHostMapView* view, ui::HWND window, double factor) {
  const ui::Point centre = ui::GetClientRect(window).Center();
  return view->Zoom(factor, centre.x, centre.y);
}

}  // namespace

class MapEditor::Contents final : public com::Object<Contents, IHostContentsView> {
 public:
  HRESULT FinalConstruct(map::ContentsView* view) {
    view_ = view;
    return S_OK;
  }
  void Close() { view_ = nullptr; }
  HRESULT Refresh(VARIANT Item) override {
    if (view_) view_->Refresh(com::Variant(Item).Object<IHostLayer>());
    return S_OK;
  }

 private:
  com::Borrowed<map::ContentsView> view_;
};

MapEditor::MapEditor() : MapEditor(com::Make<MapApplication>()) {}
MapEditor::MapEditor(com::Ref<MapApplication> application)
    : MainWindow(&application->parts()), application_(std::move(application)) {}
MapEditor::~MapEditor() { Stop(); }

// ---- start and end

HRESULT MapEditor::Start() {
  if (!Open(kProduct)) return E_FAIL;
  constexpr uint32_t kChild = ui::WS_CHILD | ui::WS_VISIBLE;
  map_ = std::make_unique<map::MapWindow>(map::MapWindow::Host{
      .tool = [this] { return parts().tool.tool(); },
      .contextMenu =
          [this](ui::Point client) { application_->document().FireContextMenu(client.x, client.y); },
      .moved = [this] { ShowLocation(); },
      .drawAbove = [this](ui::HDC dc) { DrawSketch(dc); }});
  map_->Create({.style = kChild, .parent = middle().hwnd()});
  middle().SetCentre(map_->hwnd());
  contents_ = std::make_unique<map::ContentsView>(map::ContentsView::Host{
      .selected = [this](IHostLayer* layer) { application_->document().putref_SelectedLayer(layer); },
      .contextMenu =
          [this](IHostLayer* layer, ui::Point screen) {
            if (layer) OpenShortcutMenu(MenuOf(layer), screen);
          },
      .opened =
          [this](IHostLayer* layer) {
            const HRESULT result = EditLayerProperties(application_.get(), &application_->document(), layer);
            if (FAILED(result)) ShowMessage(FailureText(result));
          }});
  contents_->Create({.style = kChild, .parent = middle().hwnd()});
  contentsFace_ = com::Make<Contents>(contents_.get());
  middle().Add(contents_->hwnd(), u"Contents", ui::PaneFrame::Side::kLeft);
  middle().Show(contents_->hwnd());
  identify_.Create({.style = kChild, .parent = middle().hwnd()});
  middle().SetSize(ui::PaneFrame::Side::kRight, 400);
  middle().Add(identify_.hwnd(), u"Identify", ui::PaneFrame::Side::kRight);
  middle().SetSize(ui::PaneFrame::Side::kRight, 645);  // the survey explorer with its widest form
  progressBefore_ = map::SetProgressView(this);

  RETURN_IF_FAILED(application_->Start(this));
  application_->document().ShareLocation(map_->Location());
  application_->document().OnRestart([this] { ShowTitle(); });
  application_->editor().sketch().Follow([this] { return TargetType(); });
  contents_->SetMap(application_->document().map());
  map_->SetMap(view());
  BuildToolbar();
  BuildMenus();
  ShowMenus();
  ShowBars();
  ShowTitle();
  return S_OK;
}

void MapEditor::Stop() {
  if (!map_) return;
  map::SetProgressView(progressBefore_);
  map_->SetMap(nullptr);
  contents_->SetMap(nullptr);
  contentsFace_->Close();
  CloseBars();
  application_->End();
  identify_.Destroy();
  contents_.reset();
  map_.reset();
  Destroy();
}

com::Ref<IHostMapView> MapEditor::view() { return application_->document().map().As<IHostMapView>(); }
com::Ref<IHostContentsView> MapEditor::ContentsView() { return contentsFace_; }

void MapEditor::ShowTitle() {
  const os::Path& path = application_->document().path();
  const std::u16string name = path.empty() ? u"Untitled" : std::u16string(path.Stem());
  ui::SetWindowText(hwnd(), name + u" \u2013 " + kProduct);
}

// The map's scale and where the pointer is.
void MapEditor::ShowLocation() {
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostDisplayTransformation> transformation;
  double scale = 0, x = 0, y = 0;
  constexpr int kDecimals = 3;
  const os::Locale& locale = os::UserLocale();
  std::u16string text;
  if (SUCCEEDED(application_->get_Display(display.Out())) && display &&
      SUCCEEDED(display->get_DisplayTransformation(transformation.Out())) &&
      SUCCEEDED(transformation->get_MapScale(&scale)) && scale > 0) {
    text = u"1 : " + locale.FormatFixed(scale, scale < 10 ? kDecimals : 0);
  }
  if (SUCCEEDED(map_->Location()->QueryCoords(&x, &y))) {
    text += u"     " + locale.FormatFixed(x, kDecimals) + u"   " + locale.FormatFixed(y, kDecimals);
  }
  statusBar().SetRightText(text);
}

// Long work holds the thread: both show at once.
void MapEditor::Show(std::u16string_view message, int percent) {
  statusBar().SetText(message);
  statusBar().SetProgress(percent);
}

void MapEditor::Hide() {
  statusBar().SetText(u"");
  statusBar().SetProgress(-1);
}

// ---- menus and bars

void MapEditor::BuildToolbar() {
  const auto bar = com::Make<Bar>(u"Map");
  auto button = [&](std::u16string caption, int picture, std::function<HRESULT()> click,
                    std::function<bool()> enabled = {}, bool group = false) {
    AddCommand(bar,
               {.caption = caption,
                .click = std::move(click),
                .enabled = std::move(enabled),
                .message = caption,
                .picture = Picture(picture)},
               group);
  };
  auto tool = [&](const com::Ref<IHostCommand>& command, bool group = false) {
    bar->Add(com::Make<CommandItem>(command, group));
  };
  OperationStack& operations = application_->document().operations();
  auto has = [&operations](HRESULT (IHostOperationStack::*next)(IHostOperation**)) {
    com::Ref<IHostOperation> operation;
    return SUCCEEDED((operations.*next)(operation.Out())) && operation;
  };
  button(u"Open", kPictureOpen, [this] { return OpenDocument(); });
  button(u"Save", kPictureSave, [this] { return Save(false); });
  button(u"Add Data", kPictureAddData, [this] { return BrowseForData(); });
  button(
      u"Undo", kPictureUndo, [&operations] { return operations.Undo(); },
      [this, has] {
        return application_->editor().inOperation() || has(&IHostOperationStack::get_UndoOperation);
      },
      true);
  button(
      u"Redo", kPictureRedo, [&operations] { return operations.Redo(); },
      [has] { return has(&IHostOperationStack::get_RedoOperation); });
  AddCommand(bar,
             {.caption = u"Pointer",
              .click = [this] { return parts().tool.Deactivate() ? S_OK : S_FALSE; },
              .checked = [this] { return !parts().tool.tool(); },
              .message = u"Put the tool away",
              .picture = Picture(kPicturePointer)},
             true);
  tool(NewZoomTool(this));
  tool(NewPanTool(this));
  button(u"Full Extent", kPictureFullExtent, [this] { return ZoomToAll(); });
  tool(NewIdentifyTool(this));
  tool(NewSelectTool(this), true);
  tool(NewSketchTool(this));
  tool(NewVertexTool(this));
  parts().bars->AddToolbar(bar);
}

void MapEditor::BuildMenus() {
  OperationStack& operations = application_->document().operations();
  HostEditor& editor = application_->editor();
  auto editing = [&editor] { return editor.editing(); };
  auto nameOf = [&operations](HRESULT (IHostOperationStack::*next)(IHostOperation**)) {
    com::Ref<IHostOperation> operation;
    com::String name;
    if (SUCCEEDED((operations.*next)(operation.Out())) && operation) operation->get_MenuString(name.Out());
    return name.str();
  };

  const auto file = com::Make<Bar>(u"&File");
  AddCommand(file, {.caption = u"&New\tCtrl+N", .click = [this] { return NewDocument(); }});
  AddCommand(file, {.caption = u"&Open...\tCtrl+O", .click = [this] { return OpenDocument(); }});
  AddCommand(file, {.caption = u"&Save\tCtrl+S", .click = [this] { return Save(false); }});
  AddCommand(file, {.caption = u"Save &As...", .click = [this] { return Save(true); }});
  AddCommand(file,
             {.caption = u"Add &Data...",
              .click = [this] { return BrowseForData(); },
              .message = u"Add feature classes and survey datasets to the map"},
             true);
  AddCommand(file,
             {.caption = u"E&xit",
              .click =
                  [this] {
                    ui::PostMessage(hwnd(), ui::WM_CLOSE);
                    return S_OK;
                  }},
             true);
  AddMenu(file);

  const auto edit = com::Make<Bar>(u"&Edit");
  AddCommand(edit, {.caption = u"&Undo\tCtrl+Z",
                    .click = [&operations] { return operations.Undo(); },
                    .enabled =
                        [&editor, nameOf] {
                          return editor.inOperation() ||
                                 !nameOf(&IHostOperationStack::get_UndoOperation).empty();
                        },
                    .subject = [=] { return nameOf(&IHostOperationStack::get_UndoOperation); }});
  AddCommand(edit, {.caption = u"&Redo\tCtrl+Y",
                    .click = [&operations] { return operations.Redo(); },
                    .enabled = [=] { return !nameOf(&IHostOperationStack::get_RedoOperation).empty(); },
                    .subject = [=] { return nameOf(&IHostOperationStack::get_RedoOperation); }});
  AddCommand(edit,
             {.caption = u"&Paste Layer\tCtrl+V",
              .click = [this] { return PasteLayer(); },
              .enabled = [] { return ui::HasClipboardData(ui::RegisterClipboardFormat(kLayerFormat)); }},
             true);
  AddCommand(edit, {.caption = u"&Delete Features\tDel",
                    .click = [this] { return DeleteSelectedFeatures(); },
                    .enabled =
                        [&editor] {
                          int32_t count = 0;
                          return SUCCEEDED(editor.get_SelectionCount(&count)) && count > 0;
                        }});
  AddMenu(edit);

  const auto look = com::Make<Bar>(u"&View");
  AddCommand(look,
             {.caption = u"Zoom &In\tCtrl++", .click = [this] { return ZoomBy(view(), mapWindow(), 2); }});
  AddCommand(look,
             {.caption = u"Zoom &Out\tCtrl+-", .click = [this] { return ZoomBy(view(), mapWindow(), 0.5); }});
  AddCommand(look, {.caption = u"&Full Extent", .click = [this] { return ZoomToAll(); }});
  AddCommand(look, {.caption = u"&Refresh\tF5", .click = [this] { return view()->Refresh(); }});
  AddCommand(look,
             {.caption = u"&Contents",
              .click =
                  [this] {
                    middle().Show(contents_->hwnd(), !middle().IsShown(contents_->hwnd()));
                    return S_OK;
                  },
              .checked = [this] { return middle().IsShown(contents_->hwnd()); }},
             true);
  look->Add(ToolbarsMenu());
  AddCommand(look,
             {.caption = u"Map &Properties...",
              .click = [this] { return EditMapProperties(application_.get(), &application_->document()); }},
             true);
  AddMenu(look);

  const auto session = com::Make<Bar>(u"E&ditor");
  AddCommand(session, {.caption = u"&Start Editing",
                       .click = [this] { return StartSession(); },
                       .enabled = [=] { return !editing(); }});
  AddCommand(
      session,
      {.caption = u"Sa&ve Edits", .click = [&editor] { return editor.SaveEdits(); }, .enabled = editing});
  AddCommand(session, {.caption = u"S&top Editing",
                       .click = [this] { return StopSession() ? S_OK : S_FALSE; },
                       .enabled = editing});
  session->Add(TargetMenu());
  AddCommand(session, {.caption = u"&Finish Sketch\tF2 on the map",
                       .click = [this] { return FinishSketch(); },
                       .enabled = [&editor] { return !editor.sketch().Empty(); }});
  AddCommand(session,
             {.caption = u"S&napping...", .click = [this] { return ChooseSnapping(); }, .enabled = editing},
             true);
  AddMenu(session);

  AddMenu(SurveyMenu());
  for (const com::Ref<Bar>& menu : parts().bars->MenusOfTheirOwn()) AddMenu(menu);

  const auto tools = com::Make<Bar>(u"&Tools");
  AddCommand(tools, {.caption = u"&Extensions...",
                     .click = [this] { return ChooseExtensions(hwnd(), &parts().extensions); }});
  AddMenu(tools);
}

namespace {

// Sorted by what stands there. Commands of one caption tell what they do: "Export selected survey
// objects...".
com::Ref<Bar> MenuOfCommands(const std::u16string& title,
                             const std::vector<com::Ref<IHostCommand>>& commands) {
  constexpr std::u16string_view kAsksMore = u"...";
  std::multimap<std::u16string, com::Ref<IHostCommand>> sorted;
  for (const com::Ref<IHostCommand>& command : commands) {
    std::u16string caption = TextOf(command, &IHostCommand::get_Caption);
    std::erase(caption, u'&');
    sorted.emplace(std::move(caption), command);
  }
  const auto menu = com::Make<Bar>(title);
  for (const auto& [caption, command] : sorted) {
    std::u16string purpose;
    if (sorted.count(caption) > 1) {
      purpose = os::Trim(TextOf(command, &IHostCommand::get_Message));
      if (!purpose.empty() && caption.ends_with(kAsksMore)) purpose += kAsksMore;
    }
    menu->Add(com::Make<CommandItem>(command, false, purpose));
  }
  return menu;
}

}  // namespace

// Commands of the servers by their categories: the way to those that stand on no bar.
com::Ref<Bar> MapEditor::SurveyMenu() {
  const auto survey = com::Make<Bar>(u"&Survey");
  std::map<std::u16string, std::vector<com::Ref<IHostCommand>>> groups;
  for (const CLSID& clsid : com::ClassesOf(CATID_HostMapCommands)) {
    const com::Ref<IHostCommand> command = parts().pool.Command({clsid});
    if (!command || command.As<IHostToolControl>()) continue;
    groups[TextOf(command, &IHostCommand::get_Category)].push_back(command);
  }
  // What opens on a bar is reached by keys here.
  for (const com::Ref<Bar>& bar : parts().bars->toolbars()) {
    for (const com::Ref<IHostFrameworkFacet>& item : std::vector(bar->Items())) {
      auto* menu = dynamic_cast<Bar*>(item.get());
      if (!menu || groups.contains(menu->Caption())) continue;
      survey->Add(com::Make<Bar>(u"&" + menu->Caption(), [menu = com::Ref(menu)](Bar* shown) {
        for (const com::Ref<IHostFrameworkFacet>& entry : std::vector(menu->Items())) shown->Add(entry);
      }));
    }
  }
  for (const auto& [category, commands] : groups)
    survey->Add(MenuOfCommands(category.empty() ? u"Others" : category, commands));
  return survey;
}

com::Ref<Bar> MapEditor::ToolbarsMenu() {
  const auto menu = com::Make<Bar>(u"&Toolbars");
  for (const com::Ref<Bar>& bar : parts().bars->toolbars()) {
    AddCommand(menu, {.caption = bar->Caption(),
                      .click =
                          [this, bar] {
                            ShowBar(bar, !IsShown(bar));
                            return S_OK;
                          },
                      .checked = [this, bar] { return IsShown(bar); }});
  }
  return menu;
}

com::Ref<Bar> MapEditor::TargetMenu() {
  return com::Make<Bar>(u"Tar&get Layer", [this](Bar* menu) {
    HostEditor& editor = application_->editor();
    com::Ref<IHostWorkspace> workspace;
    editor.get_EditWorkspace(workspace.Out());
    if (!workspace) return;
    for (const FeatureLayer& layer : FeatureLayersIn(application_->document().map(), workspace)) {
      com::String name;
      layer.layer.As<IHostLayer>()->get_Name(name.Out());
      AddCommand(menu,
                 {.caption = name.str(),
                  .click =
                      [this, layer] {
                        target_ = layer.layer;
                        HostGeometryType type = hostGeometryNull;
                        Sketch& sketch = application_->editor().sketch();
                        sketch.get_GeometryType(&type);
                        if (type != TargetType()) sketch.Clear();  // it can't become a feature of that layer
                        return S_OK;
                      },
                  .checked = [this, layer] { return com::SameObject(TargetLayer().layer, layer.layer); }});
    }
  });
}

com::Ref<Bar> MapEditor::MenuOf(IHostLayer* layer) {
  com::Ref<IHostIdentifier> best;
  int32_t highest = -1;
  for (const CLSID& clsid : com::ClassesOf(CATID_HostContextAnalyzers)) {
    com::Ref<IHostContextAnalyzer> analyzer;
    com::Ref<IHostIdentifier> menu;
    int32_t rank = 0;
    if (FAILED(com::CreateObject(clsid, &analyzer)) || analyzer->Analyze(layer, menu.Out()) != S_OK ||
        !menu || FAILED(analyzer->get_Rank(&rank)) || rank <= highest)
      continue;
    highest = rank;
    best = menu;
  }
  CLSID clsid;
  com::Ref<Bar> menu;
  if (best && SUCCEEDED(ClassOf(best, &clsid))) menu = parts().bars->Open(clsid);
  if (!menu) {  // a layer of the host's own
    menu = com::Make<Bar>(u"Layer");
    const auto zoom = [this, layer = com::Ref(layer)]() -> HRESULT {
      com::Ref<IHostEnvelope> extent;
      com::Ref<IHostSpatialReference> reference;
      RETURN_IF_FAILED(layer->get_AreaOfInterest(extent.Out()));
      RETURN_IF_FAILED(application_->document().map()->get_SpatialReference(reference.Out()));
      if (extent) RETURN_IF_FAILED(extent->Project(reference));
      return ZoomTo(extent);
    };
    AddCommand(menu, {.caption = u"&Zoom To Layer", .click = zoom});
    for (const int32_t subType : {3, 9})
      menu->Add(parts().bars->MakeItem({CLSID_HostLayerMenuItems, subType}, subType == 9));
  }
  return menu;
}

// ---- document

static int AskYesNoCancel(ui::HWND owner, const char16_t* question) {
  const int answer = ui::MessageBox(owner, question, kProduct, ui::MB_YESNOCANCEL | ui::MB_ICONQUESTION);
  return answer == ui::IDYES || answer == ui::IDNO ? answer : ui::IDCANCEL;
}

int MapEditor::AskAboutEdits() {
  HostEditor& editor = application_->editor();
  VARIANT_BOOL edits = VARIANT_FALSE;
  if (!editor.editing()) return ui::IDNO;
  // A field stores what was typed when it loses the focus.
  const ui::HWND field = ui::GetFocus();
  ui::SetFocus(mapWindow());
  ui::FocusControl(field);
  editor.StoreTyped();
  editor.HasEdits(&edits);
  return edits ? AskYesNoCancel(hwnd(), u"Do you want to save your edits?") : ui::IDNO;
}

bool MapEditor::SaveChanges() {
  const int edits = AskAboutEdits();
  if (edits == ui::IDCANCEL) return false;
  if (application_->document().IsDirty()) {
    const int changes = AskYesNoCancel(hwnd(), u"Do you want to save the changes of the map document?");
    if (changes == ui::IDCANCEL) return false;
    if (changes == ui::IDYES && SaveDocument(false) != S_OK) return false;
  }
  return EndSession(edits == ui::IDYES);
}

HRESULT MapEditor::NewDocument() { return SaveChanges() ? application_->document().New() : S_FALSE; }

HRESULT MapEditor::OpenDocument() {
  const auto path = ui::ChooseFile(
      hwnd(),
      {.filter = kDocuments, .defaultExtension = u"bwmap", .initialFolder = DataPath().Folder().text()});
  if (!path) return S_FALSE;
  HRESULT result = MapDocument::Check(*path);
  if (SUCCEEDED(result)) result = SaveChanges() ? application_->document().Open(*path) : S_FALSE;
  if (FAILED(result)) Report(FailureText(result));
  return result == S_OK ? S_OK : S_FALSE;
}

os::Path MapEditor::DataPath() const {
  const auto workspaces = WorkspacesOf(application_->document().map());
  com::String data;
  if (!workspaces.empty()) workspaces[0]->get_PathName(data.Out());
  return os::Path(data.str());
}

// Who presses "Save" means the points he has typed, too.
HRESULT MapEditor::Save(bool newName) {
  const int edits = AskAboutEdits();
  if (edits == ui::IDCANCEL) return S_FALSE;
  const HRESULT result = edits == ui::IDYES ? application_->editor().SaveEdits() : S_OK;
  if (SUCCEEDED(result)) return SaveDocument(newName);
  Report(FailureText(result));
  return S_FALSE;
}

HRESULT MapEditor::SaveDocument(bool newName) {
  constexpr char16_t kReplace[] =
      u"Another program has changed this document since it was opened. Do you want to replace it?";
  MapDocument& document = application_->document();
  os::Path path = document.path();
  if (newName || path.empty()) {
    // Beside its data, under their name: so it is found again with them.
    if (const os::Path data = DataPath(); path.empty() && !data.empty()) path = data.WithExtension(u".bwmap");
    const auto chosen = ui::ChooseFile(
        hwnd(),
        {.save = true, .filter = kDocuments, .defaultExtension = u"bwmap", .initialName = path.text()});
    if (!chosen) return S_FALSE;
    path = *chosen;
  }
  if (path.Absolute() == document.path() && document.IsFileChanged() &&
      ui::MessageBox(hwnd(), kReplace, kProduct, ui::MB_YESNO | ui::MB_DEFBUTTON2 | ui::MB_ICONWARNING) !=
          ui::IDYES)
    return S_FALSE;
  const HRESULT result = document.Save(path);
  if (FAILED(result)) {
    Report(FailureText(result));
    return S_FALSE;
  }
  ShowTitle();
  return S_OK;
}

// ---- data

HRESULT MapEditor::AddData(IHostName* name) {
  for (const CLSID& clsid : com::ClassesOf(CATID_HostLayerFactories)) {
    com::Ref<IHostLayerFactory> factory;
    com::Ref<IHostEnumLayer> layers;
    VARIANT_BOOL can = VARIANT_FALSE;
    if (FAILED(com::CreateObject(clsid, &factory)) || FAILED(factory->CanCreate(name, &can)) || !can)
      continue;
    RETURN_IF_FAILED(factory->Create(name, layers.Out()));
    std::vector<com::Ref<IHostLayer>> made;
    for (com::Ref<IHostLayer> layer; layers && layers->Next(layer.Out()) == S_OK && layer;)
      made.push_back(layer);
    return AddLayers(made);
  }
  return S_FALSE;
}

// On top. The first data of a map come into view.
HRESULT MapEditor::AddLayers(const std::vector<com::Ref<IHostLayer>>& layers) {
  const com::Ref<IHostMap> map = application_->document().map();
  int32_t before = 0, place = 0;
  map->get_LayerCount(&before);
  for (const com::Ref<IHostLayer>& layer : layers) RETURN_IF_FAILED(map->AddLayer(layer, place++));
  if (before == 0) ZoomToAll();
  return view()->Refresh();
}

HRESULT MapEditor::BrowseForData() {
  com::Ref<IHostCatalogDialog> dialog;
  com::Ref<IHostCatalogObjectContainer> chosen;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCatalogDialog, &dialog));
  RETURN_IF_FAILED(dialog->put_Title(com::String(u"Add Data").get()));
  RETURN_IF_FAILED(dialog->put_AllowMultiSelect(VARIANT_TRUE));
  if (const auto workspaces = WorkspacesOf(application_->document().map()); !workspaces.empty()) {
    com::String path;
    workspaces[0]->get_PathName(path.Out());
    RETURN_IF_FAILED(dialog->put_StartingLocation(com::Variant(path.view())));
  }
  const HRESULT result = dialog->DoModalOpen(Window(), chosen.Out());
  if (result != S_OK || !chosen) return result;
  for (com::Ref<IHostCatalogObject> object; chosen->Next(object.Out()) == S_OK && object;) {
    com::Ref<IHostName> name;
    com::Ref<IHostLayer> layer;
    HRESULT added = S_FALSE;
    if (const auto file = object.As<IHostCatalogLayerFile>()) {
      added = file->get_Layer(layer.Out());
      if (SUCCEEDED(added)) added = AddLayers({layer});
    } else if (SUCCEEDED(object->get_InternalObjectName(name.Out())) && name) {
      added = AddData(name);
    }
    if (FAILED(added)) Report(FailureText(added));
    if (added == S_FALSE) Report(u"This can't be shown on a map.");
  }
  return S_OK;
}

HRESULT MapEditor::PasteLayer() {
  const std::vector<uint8_t> data = ui::GetClipboardData(ui::RegisterClipboardFormat(kLayerFormat));
  const auto* bytes = reinterpret_cast<const std::byte*>(data.data());
  com::Ref<IHostLayer> layer;
  RETURN_IF_FAILED(com::ReadObject(com::NewMemoryStream({bytes, bytes + data.size()}), &layer));
  return layer ? AddLayers({layer}) : E_FAIL;
}

HRESULT MapEditor::ZoomToAll() {
  com::Ref<IHostEnvelope> extent;
  RETURN_IF_FAILED(view()->get_FullExtent(extent.Out()));
  return ZoomTo(extent);
}

// With some room around it; to a point, so that its surroundings are seen.
HRESULT MapEditor::ZoomTo(IHostEnvelope* extent) {
  constexpr double kRoom = 1.1, kScaleAroundAPoint = 1000;
  VARIANT_BOOL empty = VARIANT_TRUE;
  double width = 0, height = 0;
  if (!extent || FAILED(extent->get_IsEmpty(&empty)) || empty) return S_FALSE;
  RETURN_IF_FAILED(extent->get_Width(&width));
  RETURN_IF_FAILED(extent->get_Height(&height));
  const bool isPoint = width == 0 && height == 0;
  RETURN_IF_FAILED(isPoint ? extent->Expand(1, 1, VARIANT_FALSE)
                           : extent->Expand(kRoom, kRoom, VARIANT_TRUE));
  RETURN_IF_FAILED(view()->put_Extent(extent));
  if (isPoint) {
    com::Ref<IHostScreenDisplay> display;
    com::Ref<IHostDisplayTransformation> transformation;
    RETURN_IF_FAILED(view()->get_ScreenDisplay(display.Out()));
    RETURN_IF_FAILED(display->get_DisplayTransformation(transformation.Out()));
    RETURN_IF_FAILED(transformation->put_MapScale(kScaleAroundAPoint));
  }
  return view()->Refresh();
}

HRESULT MapEditor::Identify() {
  middle().Show(identify_.hwnd());
  return identify_.Identify(view(), map_->Location());
}

HRESULT MapEditor::SelectFeatures(IHostEnvelope* area, HostSelectionMethod method) {
  com::Ref<IHostMap> map = application_->document().map();
  for (const FeatureLayer& layer : FeatureLayersIn(map, nullptr)) {
    if (!IsVisible(layer)) {
      if (method == hostSelectNew) RETURN_IF_FAILED(layer.layer->putref_SelectionSet(nullptr));
      continue;
    }
    com::Ref<IHostSpatialFilter> filter;
    com::String shape;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialFilter, &filter));
    RETURN_IF_FAILED(layer.featureClass->get_ShapeFieldName(shape.Out()));
    RETURN_IF_FAILED(filter->put_GeometryField(shape.get()));
    RETURN_IF_FAILED(filter->putref_Geometry(area));
    RETURN_IF_FAILED(filter->put_SpatialRel(hostRelationIntersects));
    RETURN_IF_FAILED(layer.layer->SelectFeatures(filter, method));
  }
  return map->SelectionChanged();
}

// ---- editing

HRESULT MapEditor::StartSession() {
  const std::vector<com::Ref<IHostWorkspace>> workspaces = WorkspacesOf(application_->document().map());
  if (workspaces.empty()) return Fail(E_FAIL, u"There is no data in the map that can be edited.");
  com::Ref<IHostWorkspace> chosen = workspaces[0];
  if (workspaces.size() > 1) {
    ui::Menu menu;
    for (std::size_t i = 0; i < workspaces.size(); ++i) {
      com::String path;
      workspaces[i]->get_PathName(path.Out());
      menu.Append(path.str(), static_cast<int32_t>(i) + 1);
    }
    const int32_t which =
        ui::TrackPopupMenu(menu, ui::GetCursorPos(), hwnd(), ui::TPM_RETURNCMD | ui::TPM_NONOTIFY);
    if (!which) return S_FALSE;
    chosen = workspaces[static_cast<std::size_t>(which) - 1];
  }
  const HRESULT result = application_->editor().StartEditing(chosen);
  if (FAILED(result)) Report(FailureText(result));
  return FAILED(result) ? S_FALSE : S_OK;
}

bool MapEditor::StopSession() {
  const int edits = AskAboutEdits();
  return edits != ui::IDCANCEL && EndSession(edits == ui::IDYES);
}

bool MapEditor::EndSession(bool save) {
  HostEditor& editor = application_->editor();
  if (!editor.editing()) return true;
  const HRESULT result = editor.StopEditing(save ? VARIANT_TRUE : VARIANT_FALSE);
  if (FAILED(result)) Report(FailureText(result));
  return SUCCEEDED(result);
}

FeatureLayer MapEditor::TargetLayer() {
  com::Ref<IHostWorkspace> workspace;
  application_->editor().get_EditWorkspace(workspace.Out());
  if (!workspace) return {};
  const std::vector<FeatureLayer> layers = FeatureLayersIn(application_->document().map(), workspace);
  for (const FeatureLayer& layer : layers) {
    if (com::SameObject(layer.layer, target_)) return layer;
  }
  return layers.empty() ? FeatureLayer() : layers[0];
}

// Lists have another use for F2.
bool MapEditor::OnKey(ui::UINT key) {
  if (key != ui::VK_F2 || ui::GetFocus() != mapWindow()) return false;
  const HRESULT result = FinishSketch();
  if (FAILED(result)) ShowMessage(FailureText(result));
  return true;
}

// Del in a docked window is about what is selected there, not about features.
bool MapEditor::IsForMenus(ui::UINT key) {
  const ui::HWND focus = ui::GetFocus();
  return key != ui::VK_DELETE || !focus || focus == mapWindow() || focus == hwnd();
}

HostGeometryType MapEditor::TargetType() {
  const FeatureLayer target = TargetLayer();
  int32_t type = hostGeometryNull;
  if (target.featureClass) target.featureClass->get_ShapeType(&type);
  return static_cast<HostGeometryType>(type);
}

namespace {

// A line without length, an area without corners: finished too early.
bool HasNoExtent(IHostGeometry* shape) {
  double size = 1;
  if (const auto line = com::Query<IHostPolyline>(shape)) line->get_Length(&size);
  if (const auto area = com::Query<IHostRing>(shape)) area->get_Area(&size);
  return size == 0;
}

}  // namespace

HRESULT MapEditor::FinishSketch() {
  HostEditor& editor = application_->editor();
  const FeatureLayer target = TargetLayer();
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(editor.sketch().get_Geometry(shape.Out()));
  if (!shape || !target.featureClass) return S_FALSE;
  if (HasNoExtent(shape)) {
    ShowMessage(u"A line needs two points, an area three corners");
    return S_FALSE;
  }
  RETURN_IF_FAILED(editor.StartOperation());
  com::Ref<IHostFeature> feature;
  HRESULT result = target.featureClass->CreateFeature(feature.Out());
  if (SUCCEEDED(result)) result = feature->putref_Shape(shape);
  if (SUCCEEDED(result)) result = feature->Store();
  if (FAILED(result)) {
    editor.AbortOperation();
    return result;
  }
  editor.sketch().Clear();
  return editor.StopOperation(com::String(u"Create Feature").get());
}

HRESULT MapEditor::DrawSketch(ui::HDC dc) {
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostSimpleLineSymbol> line;
  com::Ref<IHostSimpleMarkerSymbol> marker;
  com::Ref<IHostColor> colour;
  HostGeometryType type = hostGeometryNull;
  application_->editor().sketch().get_Geometry(shape.Out());
  if (!shape || FAILED(shape->get_GeometryType(&type))) return S_OK;
  RETURN_IF_FAILED(application_->get_Display(display.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSimpleLineSymbol, &line));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSimpleMarkerSymbol, &marker));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostRgbColor, &colour));
  RETURN_IF_FAILED(colour->put_Value(ui::Rgb(200, 40, 40)));
  RETURN_IF_FAILED(line->put_Color(colour));
  RETURN_IF_FAILED(marker->put_Color(colour));
  RETURN_IF_FAILED(display->StartDrawing(dc, kHostNoCache));
  const bool isPoint = type == hostGeometryPoint;
  display->SetSymbol(isPoint ? marker.As<IHostSymbol>() : line.As<IHostSymbol>());
  const HRESULT result = isPoint                          ? display->DrawPoint(shape)
                         : type == hostGeometryMultipoint ? S_OK
                                                          : display->DrawPolyline(shape);
  display->FinishDrawing();
  return result;
}

HRESULT MapEditor::MoveVertex(IHostFeature* feature, int32_t part, int32_t vertex, IHostPoint* to) {
  HostEditor& editor = application_->editor();
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostPoint> at;
  com::Ref<IHostVertexEnumerator> vertices;
  RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
  RETURN_IF_FAILED(shape->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(to->Project(reference));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &at));
  double x = 0, y = 0, oldX = 0, oldY = 0;
  RETURN_IF_FAILED(to->QueryCoords(&x, &y));
  if (const auto point = shape.As<IHostPoint>()) {
    RETURN_IF_FAILED(point->PutCoords(x, y));
  } else {
    const auto points = shape.As<IHostPointCollection>();
    if (!points) return E_NOTIMPL;
    RETURN_IF_FAILED(points->get_VertexEnumerator(vertices.Out()));
    // A ring has its first vertex again at its end: both move.
    std::vector<std::pair<int32_t, int32_t>> same;
    RETURN_IF_FAILED(vertices->SetPosition(part, vertex));
    int32_t atPart = 0, atVertex = 0;
    if (vertices->Next(at, &atPart, &atVertex) != S_OK) return E_INVALIDARG;
    at->QueryCoords(&oldX, &oldY);
    for (vertices->Reset(); vertices->Next(at, &atPart, &atVertex) == S_OK;) {
      double thisX = 0, thisY = 0;
      at->QueryCoords(&thisX, &thisY);
      if (atPart == part && thisX == oldX && thisY == oldY) same.emplace_back(atPart, atVertex);
    }
    for (const auto& [samePart, sameVertex] : same) {
      RETURN_IF_FAILED(vertices->SetPosition(samePart, sameVertex));
      RETURN_IF_FAILED(vertices->SetCoords(x, y));
    }
  }
  RETURN_IF_FAILED(editor.StartOperation());
  HRESULT result = feature->putref_Shape(shape);
  if (SUCCEEDED(result)) result = feature->Store();
  if (FAILED(result)) {
    editor.AbortOperation();
    return result;
  }
  return editor.StopOperation(com::String(u"Move Vertex").get());
}

HRESULT MapEditor::DeleteSelectedFeatures() {
  HostEditor& editor = application_->editor();
  com::Ref<IHostEnumFeature> features;
  RETURN_IF_FAILED(editor.get_SelectedFeatures(features.Out()));
  RETURN_IF_FAILED(editor.StartOperation());
  for (com::Ref<IHostFeature> feature; features->Next(feature.Out()) == S_OK;) {
    const HRESULT result = feature->Delete();
    if (FAILED(result)) {
      editor.AbortOperation();
      return result;
    }
  }
  return editor.StopOperation(com::String(u"Delete Features").get());
}

// ---- choices

HRESULT MapEditor::ChooseSnapping() {
  Snapping& snapping = application_->editor().snapping();
  double tolerance = 0;
  snapping.get_SnapTolerance(&tolerance);
  CheckList list{.title = u"Snapping", .numberLabel = u"&Tolerance in pixels:", .number = tolerance};
  for (const Snapping::Agent& agent : snapping.agents()) {
    com::String name;
    agent.agent->get_Name(name.Out());
    list.rows.push_back({name.str(), agent.on});
  }
  if (!EditCheckList(hwnd(), &list)) return S_FALSE;
  for (std::size_t i = 0; i < list.rows.size(); ++i) snapping.Switch(i, list.rows[i].checked);
  snapping.put_SnapToleranceUnits(hostSnapPixels);
  return snapping.put_SnapTolerance(*list.number);
}

}  // namespace host
