/*
 * Builds the main window around the application object and carries out what its menus, keys and
 * panes ask for. Start wires the map, the contents list and the identify pane to the document and
 * the editor by callbacks; Stop undoes this in an order that leaves no pane with a freed map.
 * Saving, opening and closing put their questions through AskAboutEdits first, then write the
 * document, and end the edit session last. New data of whatever origin pass through AddLayers,
 * which picks their place. S_FALSE mostly means that the user has cancelled or has already been
 * told, so callers don't report it again.
 */
#include "host/map_window/map_editor.h"

#include <cmath>
#include <ranges>

#include "com/categories.h"
#include "com/module.h"
#include "com/persist.h"
#include "host/application/failure.h"
#include "host/catalog/browse_dialog.h"
#include "host/map_window/property_sheets.h"
#include "host/map_window/tools.h"
#include "host/window/check_list.h"
#include "idl/host_catalog.h"
#include "idl/host_layers.h"
#include "idl/host_names.h"
#include "idl/host_rows.h"
#include "os/locale.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/clipboard.h"

namespace host {

namespace {

constexpr char16_t kProduct[] = u"Benchwise";
constexpr char16_t kDocuments[] = u"Map documents|*.bwmap";

}  // namespace

// The reference-counted face of the contents list for callers outside. Such a caller may hold it
// longer than the window lives, so it only borrows the view.
class MapEditor::Contents final : public com::Object<Contents, IHostContentsView> {
 public:
  HRESULT FinalConstruct(map::ContentsView* view) {
    view_ = view;
    return S_OK;
  }
  // Must come before the view is freed. Refresh then finds null, does nothing and still answers
  // S_OK.
  void Close() { view_ = nullptr; }
  HRESULT Refresh(VARIANT Item) override {
    if (view_) view_->Refresh(com::Variant(Item).Object<IHostLayer>());
    return S_OK;
  }

 private:
  com::Borrowed<map::ContentsView> view_;
};

MapEditor::MapEditor() : MapEditor(com::Make<MapApplication>()) {}
// The base class is initialised before any member, so it has to take the parts from the parameter;
// application_ is still empty then. The move comes afterwards and leaves the parts where they are,
// in the object both refer to.
MapEditor::MapEditor(com::Ref<MapApplication> application)
    : MainWindow(&application->parts()), application_(std::move(application)) {}
MapEditor::~MapEditor() { Stop(); }

// ---- start and end

HRESULT MapEditor::Start() {
  if (!Open(kProduct)) return E_FAIL;
  constexpr uint32_t kChild = ui::WS_CHILD | ui::WS_VISIBLE;
  // The callbacks capture this and reach for application_ and the panes, so the map window must
  // not outlive the editor. Stop frees it explicitly.
  map_ = std::make_unique<map::MapWindow>(map::MapWindow::Host{
      .tool = [this] { return parts().tool.tool(); },
      .contextMenu =
          [this](ui::Point client) { application_->document().FireContextMenu(client.x, client.y); },
      .moved = [this] { ShowLocation(); },
      .clicked = [this] { application_->editor().FollowOthers(); },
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
            // A cancelled sheet comes back as S_FALSE, which isn't a failure and shows no message.
            const HRESULT result = EditLayerProperties(application_.get(), &application_->document(), layer);
            if (FAILED(result)) ShowMessage(FailureText(result));
          }});
  contents_->Create({.style = kChild, .parent = middle().hwnd()});
  // ContentsView() hands this out, so it is made before the application starts with this window.
  contentsFace_ = com::Make<Contents>(contents_.get());
  middle().Add(contents_->hwnd(), u"Contents", ui::PaneFrame::Side::kLeft);
  middle().Show(contents_->hwnd());
  identify_.Create({.style = kChild, .parent = middle().hwnd()});
  middle().SetSize(ui::PaneFrame::Side::kRight, 400);
  middle().Add(identify_.hwnd(), u"Identify", ui::PaneFrame::Side::kRight);
  middle().SetSize(ui::PaneFrame::Side::kRight, 645);  // the survey explorer with its widest form

  // The panes exist by now. If this fails, map_ is set already, so Stop and the destructor still
  // take them down.
  RETURN_IF_FAILED(application_->Start(this));
  application_->document().ShareLocation(map_->Location());
  application_->document().OnRestart([this] {
    chosenTarget_ = {};  // it would keep the former document's workspace open
    identify_.DataChanged();
    ShowTitle();
  });
  // The sketch asks NextTarget for the layer of what is drawn next, and calls back when it is to
  // be finished. Told puts a failure in the status bar, as there is no caller to return it to.
  application_->editor().sketch().Follow([this] { return NextTarget(); }, [this] { Told(FinishSketch()); });
  contents_->SetMap(application_->document().map());
  map_->SetMap(view());
  BuildToolbar();
  BuildMenus();
  ShowMenus();
  ShowBars();
  ShowTitle();
  return S_OK;
}

// May be called twice, and the destructor does so after an explicit Stop: map_ is null from the
// first time on, or if Start never got that far. The windows let go of the map first, the face
// lets go of the contents view, and the application ends while the windows still exist. Only then
// are they destroyed.
void MapEditor::Stop() {
  if (!map_) return;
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

// Forms may show the same place in other units, and one foot looks like the other.
static std::u16string_view ShortUnit(IHostSpatialReference* reference) {
  // Metres per unit. The two feet differ by about 0.0000006 (0.3048 against 0.3048006), so the
  // tolerance of 1e-9 tells them apart while it forgives rounding.
  constexpr std::pair<double, std::u16string_view> kUnits[] = {
      {1, u" m"}, {0.3048, u" ft"}, {1200.0 / 3937, u" ftUS"}};
  constexpr double kSame = 1e-9;
  com::Ref<IHostUnit> unit;
  double factor = 0;
  const auto projected = com::Query<IHostProjectedCoordinateSystem>(reference);
  // In degrees, or without a unit, the factor stays 0; it matches none of the entries and the text
  // ends without a unit.
  if (projected && SUCCEEDED(projected->get_CoordinateUnit(unit.Out())) && unit) unit->get_Factor(&factor);
  for (const auto& [metres, name] : kUnits) {
    if (std::abs(factor - metres) < kSame) return name;
  }
  return {};
}

// The map's scale and where the pointer is.
void MapEditor::ShowLocation() {
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostSpatialReference> reference;
  double scale = 0, x = 0, y = 0;
  constexpr int kDecimals = 3, kOfDegrees = 7;  // a centimetre on the ground
  const os::Locale& locale = os::UserLocale();
  std::u16string text;
  // Each step needs the object from the one before, and && stops at the first failure. Without a
  // scale above 0 that part is left out and the coordinates may still be shown.
  if (SUCCEEDED(application_->get_Display(display.Out())) && display &&
      SUCCEEDED(display->get_DisplayTransformation(transformation.Out())) &&
      SUCCEEDED(transformation->get_MapScale(&scale)) && scale > 0) {
    // Large scales would lose their meaning as whole numbers: 2.5 is shown with three decimals,
    // 5000 with none.
    text = u"1 : " + locale.FormatFixed(scale, scale < 10 ? kDecimals : 0);
  }
  if (SUCCEEDED(map_->Location()->QueryCoords(&x, &y))) {
    map_->Location()->get_SpatialReference(reference.Out());
    const int decimals = reference.As<IHostGeographicCoordinateSystem>() ? kOfDegrees : kDecimals;
    text += u"     " + locale.FormatFixed(x, decimals) + u"   " + locale.FormatFixed(y, decimals);
    text += ShortUnit(reference);
  }
  statusBar().SetRightText(text);
}

// ---- document

static int AskYesNoCancel(ui::HWND owner, const char16_t* question) {
  const int answer = ui::MessageBox(owner, question, kProduct, ui::MB_YESNOCANCEL | ui::MB_ICONQUESTION);
  // Whatever isn't a clear yes or no counts as cancel, also the 0 of a box that couldn't be shown.
  // So no failure is taken for consent to drop something.
  return answer == ui::IDYES || answer == ui::IDNO ? answer : ui::IDCANCEL;
}

// Only asks; the sketch itself stays as it is. "No" is the default button, so a hasty Enter keeps
// the drawing.
bool MapEditor::MayDropSketch() {
  constexpr char16_t kUnfinished[] =
      u"What you are drawing on the map isn't finished. Do you want to go on without it?";
  if (!HasUnfinishedSketch() ||
      ui::MessageBox(hwnd(), kUnfinished, kProduct, ui::MB_YESNO | ui::MB_DEFBUTTON2 | ui::MB_ICONWARNING) ==
          ui::IDYES)
    return true;
  ui::SetFocus(mapWindow());  // F2 finishes it there
  return false;
}

int MapEditor::AskAboutEdits(bool ending) {
  constexpr char16_t kIncomplete[] =
      u"Something in the form can't be stored as it is. Do you want to go on without it?";
  HostEditor& editor = application_->editor();
  VARIANT_BOOL edits = VARIANT_FALSE;
  // Without a session there is nothing to ask, and the callers go on as if the user had declined
  // to save.
  if (!editor.editing()) return ui::IDNO;
  // A field stores what was typed when it loses the focus.
  const ui::HWND field = ui::GetFocus(), around = ui::GetParent(field);
  // Moving the focus to the map and back makes the field store its text, yet leaves the user where
  // he was. Storing may rebuild the form and destroy the field; its parent, fetched beforehand,
  // then gets the focus instead.
  ui::SetFocus(mapWindow());
  ui::FocusControl(ui::IsWindow(field) ? field : around);
  editor.StoreTyped();
  // Text still held after StoreTyped is what the form has refused. It matters only when the
  // session ends; a plain save leaves it in its field for the user to correct.
  if (ending && ui::HoldsTyped(middle().hwnd())) {
    if (ui::MessageBox(hwnd(), kIncomplete, kProduct,
                       ui::MB_YESNO | ui::MB_DEFBUTTON2 | ui::MB_ICONWARNING) != ui::IDYES) {
      ui::FocusTyped(middle().hwnd());
      return ui::IDCANCEL;
    }
    if (ui::GiveUpRefused(middle().hwnd())) editor.StoreTyped();  // what was typed beside it
  }
  if (ending && !MayDropSketch()) return ui::IDCANCEL;
  // Read last, because storing what was typed can itself make the first edit of the session.
  editor.HasEdits(&edits);
  return edits ? AskYesNoCancel(hwnd(), u"Do you want to save your edits?") : ui::IDNO;
}

// Both questions come before anything is written. After "Yes" to both, the document is saved first
// and the session ends last, so a failed or cancelled document save leaves the session open. "No"
// to the edits reaches EndSession(false), which drops them.
bool MapEditor::SaveChanges() {
  const int edits = AskAboutEdits(true);
  if (edits == ui::IDCANCEL) return false;
  if (application_->document().IsDirty()) {
    const int changes = AskYesNoCancel(hwnd(), u"Do you want to save the changes of the map document?");
    if (changes == ui::IDCANCEL) return false;
    if (changes == ui::IDYES && SaveDocument(false) != S_OK) {
      if (edits == ui::IDYES) SaveSession();  // whoever stays counts on it, and may stop without saving
      return false;
    }
  }
  return EndSession(edits == ui::IDYES);
}

HRESULT MapEditor::NewDocument() { return SaveChanges() ? application_->document().New() : S_FALSE; }

HRESULT MapEditor::OpenDocument() {
  const auto path = ui::ChooseFile(
      hwnd(),
      {.filter = kDocuments, .defaultExtension = u"bwmap", .initialFolder = DataPath().Folder().text()});
  if (!path) return S_FALSE;
  // Checked before SaveChanges, so that a file which can't be opened doesn't first cost the user
  // his edit session.
  HRESULT result = MapDocument::Check(*path);
  if (SUCCEEDED(result)) result = SaveChanges() ? application_->document().Open(*path) : S_FALSE;
  if (FAILED(result)) Report(FailureText(result));
  // The failure has been reported above, so the caller gets S_FALSE and doesn't show it a second
  // time.
  return result == S_OK ? S_OK : S_FALSE;
}

os::Path MapEditor::DataPath() const {
  const auto workspaces = WorkspacesOf(application_->document().map());
  com::Ref<IHostWorkspace> data;
  com::String path;
  application_->editor().get_EditWorkspace(data.Out());
  if (!data && !workspaces.empty()) data = workspaces[0];
  if (data) data->get_PathName(path.Out());
  return os::Path(path.str());
}

// Who presses "Save" means the points he has typed, too.
HRESULT MapEditor::Save(bool newName) {
  // The session goes on after a plain save, so neither refused text nor an unfinished sketch is
  // asked about.
  const int edits = AskAboutEdits(false);
  if (edits == ui::IDCANCEL) return S_FALSE;
  // "No" to the edits saves the document alone. "Yes" saves the edits first, and if they are
  // refused the document isn't written either.
  return edits != ui::IDYES || SaveSession() == S_OK ? SaveDocument(newName) : S_FALSE;
}

HRESULT MapEditor::SaveSession() {
  const HRESULT result = application_->editor().SaveStored();
  if (SUCCEEDED(result)) return S_OK;
  Report(FailureText(result));
  return S_FALSE;
}

HRESULT MapEditor::SaveDocument(bool newName) {
  constexpr char16_t kReplace[] =
      u"Another program has changed this document since it was opened. Do you want to replace it?";
  MapDocument& document = application_->document();
  os::Path path = document.path();
  // A document that has a path proposes that one under "Save As"; only one never saved takes its
  // proposal from the data.
  if (newName || path.empty()) {
    // Beside its data, under their name: so it is found again with them.
    if (const os::Path data = DataPath(); path.empty() && !data.empty()) path = data.WithExtension(u".bwmap");
    const auto chosen = ui::ChooseFile(
        hwnd(),
        {.save = true, .filter = kDocuments, .defaultExtension = u"bwmap", .initialName = path.text()});
    if (!chosen) return S_FALSE;
    path = *chosen;
  }
  // Asked only when writing back to the document's own file. The chosen path is made absolute,
  // since the comparison is with the path the document holds.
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
    // A factory that can't be created, fails to answer or declines is passed over. The first that
    // accepts decides: if its Create fails, that is the result, and no other is tried.
    if (FAILED(com::CreateObject(clsid, &factory)) || FAILED(factory->CanCreate(name, &can)) || !can)
      continue;
    RETURN_IF_FAILED(factory->Create(name, layers.Out()));
    // Collected before any is added, so that AddLayers sees them together and can keep their
    // order.
    std::vector<com::Ref<IHostLayer>> made;
    for (com::Ref<IHostLayer> layer; layers && layers->Next(layer.Out()) == S_OK && layer;)
      made.push_back(layer);
    return AddLayers(made);
  }
  return S_FALSE;
}

void MapEditor::ShowData(const std::vector<com::Ref<IHostName>>& names) {
  const com::Ref<IHostMap> map = application_->document().map();
  int32_t count = 0;
  // Backwards, because each addition goes on top of the earlier ones: of three names, 2, 1 and 0
  // are added, and 0 ends uppermost. The test comes before the decrement takes effect, so an empty
  // list never enters the loop.
  for (std::size_t i = names.size(); i-- > 0;) {
    const HRESULT result = AddData(names[i]);
    if (FAILED(result)) Report(FailureText(result));
  }
  map->get_LayerCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostLayer> layer;
    com::Ref<IHostSpatialReference> reference;
    map->get_Layer(i, layer.Out());
    if (const auto data = layer.As<IHostSpatialDataset>()) data->get_SpatialReference(reference.Out());
    // Layers in degrees, and those without a reference, are passed over. If none is projected, the
    // map keeps the system it has.
    if (!reference.As<IHostProjectedCoordinateSystem>()) continue;
    map->putref_SpatialReference(reference);
    break;
  }
  ZoomToAll();
}

// Anything but a feature layer of polygons answers false, also when its type can't be read, and is
// then placed on top like points and lines.
static bool HasAreas(IHostLayer* layer) {
  com::Ref<IHostFeatureClass> features;
  int32_t type = hostGeometryNull;
  const auto rendered = com::Query<IHostRenderedFeatureLayer>(layer);
  return rendered && SUCCEEDED(rendered->get_FeatureClass(features.Out())) && features &&
         SUCCEEDED(features->get_ShapeType(&type)) && type == hostGeometryPolygon;
}

// On top, but areas below points and lines, which they would hide. The first data of a map come into view.
HRESULT MapEditor::AddLayers(const std::vector<com::Ref<IHostLayer>>& layers) {
  const com::Ref<IHostMap> map = application_->document().map();
  int32_t before = 0;
  map->get_LayerCount(&before);
  // In reverse, since each goes in above the one before and the first of the list is to end
  // uppermost.
  for (const com::Ref<IHostLayer>& layer : std::views::reverse(layers)) {
    int32_t place = 0;
    com::Ref<IHostLayer> other;
    // Areas go directly above the uppermost areas there. With points, lines and polygons in the
    // map, place stops at 2, and the new layer pushes the old polygons to 3. Without other areas
    // the loop runs past the last layer, and the new one goes to the bottom.
    if (HasAreas(layer)) {
      while (SUCCEEDED(map->get_Layer(place, other.Out())) && other && !HasAreas(other)) ++place;
    }
    TellApart(layer, map);
    RETURN_IF_FAILED(map->AddLayer(layer, place));
  }
  // Judged by the count from before the loop; a map that had layers keeps the extent the user has
  // chosen.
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
    // Stays S_FALSE if the object is no layer file and has no name either, so it gets the same
    // message as data no factory takes. A failure is told for its own object and the loop goes on
    // with the next.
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

// A map begins with that of its first layer. Survey datasets are proposed in degrees, and nothing can be
// constructed there.
HRESULT MapEditor::ChooseCoordinateSystem() {
  com::Ref<IHostSpatialReference> reference;
  // The qualifier is needed: inside the class the plain name finds this method, which hides the
  // free function. A cancelled dialog passes through as S_FALSE and leaves the map alone.
  const HRESULT result = host::ChooseCoordinateSystem(hwnd(), u"Coordinate System of the Map", &reference);
  return result == S_OK ? application_->document().map()->putref_SpatialReference(reference) : result;
}

bool MapEditor::HasLayerToPaste() {
  return ui::HasClipboardData(ui::RegisterClipboardFormat(kHostLayerFormat));
}

HRESULT MapEditor::PasteLayer() {
  const std::vector<uint8_t> data = ui::GetClipboardData(ui::RegisterClipboardFormat(kHostLayerFormat));
  const auto* bytes = reinterpret_cast<const std::byte*>(data.data());
  com::Ref<IHostLayer> layer;
  RETURN_IF_FAILED(com::ReadObject(com::NewMemoryStream({bytes, bytes + data.size()}), &layer));
  // Reading may succeed and still yield something that isn't a layer; that counts as a failure.
  return layer ? AddLayers({layer}) : E_FAIL;
}

HRESULT MapEditor::ZoomToAll() {
  com::Ref<IHostEnvelope> extent;
  RETURN_IF_FAILED(view()->get_FullExtent(extent.Out()));
  return ZoomTo(extent);
}

// With some room around it.
HRESULT MapEditor::ZoomTo(IHostEnvelope* extent) {
  constexpr double kRoom = 1.1;
  // Begins as true, so an extent that can't answer is treated as empty and the view stays where it
  // is.
  VARIANT_BOOL empty = VARIANT_TRUE;
  if (!extent || FAILED(extent->get_IsEmpty(&empty)) || empty) return S_FALSE;
  // Expands the caller's own envelope, not a copy. Who needs the former extent later must keep it
  // himself.
  RETURN_IF_FAILED(extent->Expand(kRoom, kRoom, VARIANT_TRUE));
  RETURN_IF_FAILED(view()->put_Extent(extent));
  return view()->Refresh();
}

HRESULT MapEditor::Identify() {
  middle().Show(identify_.hwnd());
  return identify_.Identify(view(), map_->Location());
}

// ---- editing

HRESULT MapEditor::StartSession() {
  std::vector<com::Ref<IHostWorkspace>> workspaces = WorkspacesOf(application_->document().map());
  // One's own lies beside the document. A double click takes the first.
  std::ranges::stable_partition(workspaces, [&](IHostWorkspace* workspace) {
    com::String path;
    workspace->get_PathName(path.Out());
    return os::Path(path.str()).Folder() == application_->document().path().Folder();
  });
  if (workspaces.empty()) return Fail(E_FAIL, u"There is no data in the map that can be edited.");
  com::Ref<IHostWorkspace> chosen = workspaces[0];
  if (workspaces.size() > 1) {
    ui::Menu menu;
    for (std::size_t i = 0; i < workspaces.size(); ++i) {
      com::String path;
      workspaces[i]->get_PathName(path.Out());
      // Numbered from 1, because TrackPopupMenu returns 0 when the menu is closed without a
      // choice. The third entry has the number 3 and is workspaces[2].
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
  const int edits = AskAboutEdits(true);
  return edits != ui::IDCANCEL && EndSession(edits == ui::IDYES);
}

bool MapEditor::EndSession(bool save) {
  HostEditor& editor = application_->editor();
  // No session counts as ended, so SaveChanges can call this without asking first.
  if (!editor.editing()) return true;
  const HRESULT result = editor.StopStored(save);
  // Also after a failed stop, since the pane may show values that no longer hold.
  identify_.DataChanged();
  if (FAILED(result)) Report(FailureText(result));
  return SUCCEEDED(result);
}

// Survey tools take the focus back from the map.
static bool IsFieldOfForm(ui::HWND focus) {
  // Asks the control itself what it is: edit fields report DLGC_HASSETSEL, buttons DLGC_BUTTON.
  // One that wants all keys, as multi-line edit fields do, keeps F2 for itself.
  const auto code = ui::SendMessage(focus, ui::WM_GETDLGCODE);
  return (code & (ui::DLGC_HASSETSEL | ui::DLGC_BUTTON)) && !(code & ui::DLGC_WANTALLKEYS);
}

// Other lists than that of the layers have another use for F2. Tab leads from the map to its layers and back.
bool MapEditor::OnKey(ui::UINT key) {
  const ui::HWND focus = ui::GetFocus(), layers = contents_->hwnd();
  const bool inLayers = ui::IsChild(layers, focus);
  // Ctrl+Tab isn't touched, and with the list hidden Tab keeps its usual meaning. It also does in
  // forms, where the focus is neither in the list nor on the map or the main window.
  if (key == ui::VK_TAB && middle().IsShown(layers) && !ui::IsKeyDown(ui::VK_CONTROL)) {
    if (!inLayers && focus != mapWindow() && focus != hwnd()) return false;
    ui::SetFocus(inLayers ? mapWindow() : layers);
    return true;
  }
  if (key != ui::VK_F2 || (focus != mapWindow() && !inLayers && !IsFieldOfForm(focus))) return false;
  ShowMessage({});  // about an earlier one
  Told(FinishTyped());
  return true;
}

HRESULT MapEditor::FinishTyped() {
  // Must come first: a corner still waiting in a form would otherwise be missing from the finished
  // shape.
  application_->editor().StoreTyped();
  return FinishSketch();
}

HRESULT MapEditor::Told(HRESULT result) {
  if (FAILED(result)) ShowMessage(FailureText(result));
  return result;
}

// Del in a docked window is about what is selected there, not about features.
bool MapEditor::IsForMenus(ui::UINT key) {
  const ui::HWND focus = ui::GetFocus();
  return key != ui::VK_DELETE || !focus || focus == mapWindow() || focus == hwnd();
}

// ---- choices

HRESULT MapEditor::ChooseSnapping() {
  Snapping& snapping = application_->editor().snapping();
  double tolerance = 0;
  snapping.get_SnapTolerance(&tolerance);
  CheckList list{.title = u"Snapping", .numberLabel = u"&Tolerance in pixels:", .number = tolerance};
  // One row for each agent, in their order; the loop after the dialog relies on it and switches
  // agent i by row i.
  for (const Snapping::Agent& agent : snapping.agents()) {
    com::String name;
    agent.agent->get_Name(name.Out());
    list.rows.push_back({name.str(), agent.on});
  }
  // The dialog works on the list alone, so cancelling leaves agents and tolerance as they were.
  if (!EditCheckList(hwnd(), &list)) return S_FALSE;
  for (std::size_t i = 0; i < list.rows.size(); ++i) snapping.Switch(i, list.rows[i].checked);
  // The dialog asks for pixels, so the unit is set before the number that is to be read in it.
  snapping.put_SnapToleranceUnits(hostSnapPixels);
  return snapping.put_SnapTolerance(*list.number);
}

}  // namespace host
