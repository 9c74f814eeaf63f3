// The map editor's menus and its bar.
#include <functional>
#include <map>

#include "com/categories.h"
#include "com/module.h"
#include "host/map_window/map_editor.h"
#include "host/map_window/property_sheets.h"
#include "host/map_window/tools.h"
#include "host/resource_ids.h"
#include "host/window/extension_dialog.h"
#include "host/window/local_command.h"
#include "idl/host_identifier.h"
#include "os/text.h"
#include "ui/drawing/resource_picture.h"

namespace host {

namespace {

// A bitmap is loaded at the first request for its id and handed out again after that. A load that
// fails leaves null in the map, so the next request tries once more. The reference stays valid
// because std::map doesn't move its entries.
ui::HBITMAP Picture(int id) {
  static std::map<int, ui::HBITMAP> pictures;  // for good: menus and bars share them
  ui::HBITMAP& picture = pictures[id];
  if (!picture) picture = ui::LoadBitmap(id);
  return picture;
}

// The middle of the client area is the place to zoom about. The view menu passes 2 to zoom in and
// 0.5 to zoom out, so the two factors cancel each other.
HRESULT ZoomBy(IHostMapView* view, ui::HWND window, double factor) {
  const ui::Point centre = ui::GetClientRect(window).Center();
  return view->Zoom(factor, centre.x, centre.y);
}

}  // namespace

// Fills the bar first and gives it to the bars last, when it is complete. The functions stored in
// its items hold `this` and the document's operation stack by reference, so both have to outlive
// the bar.
void MapEditor::BuildToolbar() {
  const auto bar = com::Make<Bar>(u"Map");
  // The caption serves as message too, so it is copied twice, while the two functions are moved.
  // `enabled` stays empty for buttons without a condition.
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
  // The tools are commands made elsewhere with captions and pictures of their own, so they are
  // only wrapped in an item.
  auto tool = [&](const com::Ref<IHostCommand>& command, bool group = false) {
    bar->Add(com::Make<CommandItem>(command, group));
  };
  OperationStack& operations = application_->document().operations();
  // Takes the getter as a pointer to member, since the stack has one for each direction. Success
  // alone isn't enough: a getter may succeed and give no operation.
  auto has = [&operations](HRESULT (IHostOperationStack::*next)(IHostOperation**)) {
    com::Ref<IHostOperation> operation;
    return SUCCEEDED((operations.*next)(operation.Out())) && operation;
  };
  button(u"Open", kPictureOpen, [this] { return OpenDocument(); });
  button(u"Save", kPictureSave, [this] { return Save(false); });
  button(u"Add Data", kPictureAddData, [this] { return BrowseForData(); });
  // Usable when either the editor has something to take back or the stack has an operation. The
  // click goes to the stack in both cases. `has` is captured by value, because the local lambda is
  // gone by the time the button asks.
  button(
      u"Undo", kPictureUndo, [&operations] { return operations.Undo(); },
      [this, has] {
        return application_->editor().CanTakeBack() || has(&IHostOperationStack::get_UndoOperation);
      },
      true);
  button(
      u"Redo", kPictureRedo, [&operations] { return operations.Redo(); },
      [this] { return application_->editor().CanRedo(); });
  // Checked while no tool is active, so it acts as the counterpart of the tools below. If the
  // active tool can't be put away, the click answers S_FALSE, which isn't a failure.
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

// The toolbars have to be there before this runs: the survey menu and the list of toolbars go
// through them while they are built, and a bar added later would be missing from both.
void MapEditor::BuildMenus() {
  AddMenu(FileMenu());
  AddMenu(EditMenu());
  AddMenu(ViewMenu());
  AddMenu(SessionMenu());
  AddMenu(SurveyMenu());
  for (const com::Ref<Bar>& menu : parts().bars->MenusOfTheirOwn()) AddMenu(menu);

  const auto tools = com::Make<Bar>(u"&Tools");
  AddCommand(tools, {.caption = u"&Extensions...",
                     .click = [this] { return ChooseExtensions(hwnd(), &parts().extensions); }});
  AddMenu(tools);
}

com::Ref<Bar> MapEditor::FileMenu() {
  const auto menu = com::Make<Bar>(u"&File");
  AddCommand(menu, {.caption = u"&New\tCtrl+N", .click = [this] { return NewDocument(); }});
  AddCommand(menu, {.caption = u"&Open...\tCtrl+O", .click = [this] { return OpenDocument(); }});
  AddCommand(menu, {.caption = u"&Save\tCtrl+S", .click = [this] { return Save(false); }});
  AddCommand(menu, {.caption = u"Save &As...", .click = [this] { return Save(true); }});
  AddCommand(menu,
             {.caption = u"Add &Data...",
              .click = [this] { return BrowseForData(); },
              .message = u"Add feature classes and survey datasets to the map"},
             true);
  AddCommand(menu,
             {.caption = u"E&xit",
              .click =
                  [this] {
                    // Posted rather than sent, so that this click returns before the window
                    // handles the message. Otherwise the menu could be torn down while its own
                    // command is still running.
                    ui::PostMessage(hwnd(), ui::WM_CLOSE);
                    return S_OK;
                  }},
             true);
  return menu;
}

// Undo and Redo each ask two sources, the editor for what is being drawn or typed and the stack
// for finished operations. Capturing the local references by reference binds the objects
// themselves, so the functions stay valid after this method has returned.
com::Ref<Bar> MapEditor::EditMenu() {
  OperationStack& operations = application_->document().operations();
  HostEditor& editor = application_->editor();
  // Gives an empty text when there is no operation or the getter fails. Undo below takes empty as
  // nothing to undo, so an operation needs a menu string to be offered here.
  auto nameOf = [&operations](HRESULT (IHostOperationStack::*next)(IHostOperation**)) {
    com::Ref<IHostOperation> operation;
    com::String name;
    if (SUCCEEDED((operations.*next)(operation.Out())) && operation) operation->get_MenuString(name.Out());
    return name.str();
  };
  const auto menu = com::Make<Bar>(u"&Edit");
  AddCommand(menu, {.caption = u"&Undo\tCtrl+Z",
                    .click = [&operations] { return operations.Undo(); },
                    .enabled =
                        [&editor, nameOf] {
                          return editor.CanTakeBack() ||
                                 !nameOf(&IHostOperationStack::get_UndoOperation).empty();
                        },
                    .subject = [&editor, nameOf]() -> std::u16string {
                      // An example: with "Move Vertex" on the stack and a corner to take back, the
                      // subject is "Corner". With something else waiting in the editor it is
                      // empty, and only when nothing waits does it become "Move Vertex".
                      if (editor.UndoesCorner()) return u"Corner";
                      // What waits goes first, and the step stays.
                      return editor.CanTakeBack() ? u"" : nameOf(&IHostOperationStack::get_UndoOperation);
                    }});
  AddCommand(menu, {.caption = u"&Redo\tCtrl+Y",
                    .click = [&operations] { return operations.Redo(); },
                    .enabled = [&editor] { return editor.CanRedo(); },
                    .subject =
                        [&editor, nameOf] {
                          return editor.RedoesCorner() ? u"Corner"
                                                       : nameOf(&IHostOperationStack::get_RedoOperation);
                        }});
  AddCommand(menu,
             {.caption = u"&Paste Layer\tCtrl+V",
              .click = [this] { return PasteLayer(); },
              .enabled = [] { return HasLayerToPaste(); }},
             true);
  // If the count can't be had, it stays 0 and the command is disabled, just as with an empty
  // selection.
  AddCommand(menu, {.caption = u"&Delete Features\tDel",
                    .click = [this] { return DeleteSelectedFeatures(); },
                    .enabled =
                        [&editor] {
                          int32_t count = 0;
                          return SUCCEEDED(editor.get_SelectionCount(&count)) && count > 0;
                        }});
  return menu;
}

com::Ref<Bar> MapEditor::ViewMenu() {
  const auto menu = com::Make<Bar>(u"&View");
  AddCommand(menu,
             {.caption = u"Zoom &In\tCtrl++", .click = [this] { return ZoomBy(view(), mapWindow(), 2); }});
  AddCommand(menu,
             {.caption = u"Zoom &Out\tCtrl+-", .click = [this] { return ZoomBy(view(), mapWindow(), 0.5); }});
  AddCommand(menu, {.caption = u"&Full Extent", .click = [this] { return ZoomToAll(); }});
  AddCommand(menu, {.caption = u"&Refresh\tF5", .click = [this] { return view()->Refresh(); }});
  AddCommand(menu,
             {.caption = u"&Contents",
              .click =
                  [this] {
                    // Click and check mark ask the same question, so the mark can't get out of
                    // step when the contents are shown or hidden in another way.
                    middle().Show(contents_->hwnd(), !middle().IsShown(contents_->hwnd()));
                    return S_OK;
                  },
              .checked = [this] { return middle().IsShown(contents_->hwnd()); }},
             true);
  menu->Add(ToolbarsMenu());
  AddCommand(menu,
             {.caption = u"Map &Properties...",
              .click = [this] { return EditMapProperties(application_.get(), &application_->document()); }},
             true);
  AddCommand(menu,
             {.caption = u"Coordinate &System...", .click = [this] { return ChooseCoordinateSystem(); }});
  return menu;
}

// `editing` is asked anew each time and copied into the items; the copies refer to the editor, not
// to this method's locals. Start is enabled exactly when Save, Stop and Snapping are not.
com::Ref<Bar> MapEditor::SessionMenu() {
  HostEditor& editor = application_->editor();
  auto editing = [&editor] { return editor.editing(); };
  const auto menu = com::Make<Bar>(u"E&ditor");
  AddCommand(menu, {.caption = u"&Start Editing",
                    .click = [this] { return StartSession(); },
                    .enabled = [=] { return !editing(); }});
  AddCommand(menu, {.caption = u"Sa&ve Edits",
                    .click =
                        [this, &editor] {
                          // Comes before saving, so that what has been typed but not yet stored is
                          // part of what is saved.
                          editor.StoreTyped();
                          return SaveSession();
                        },
                    .enabled = editing});
  AddCommand(menu, {.caption = u"S&top Editing",
                    .click = [this] { return StopSession() ? S_OK : S_FALSE; },
                    .enabled = editing});
  menu->Add(TargetMenu());
  // Depends on the sketch alone and not on `editing`: it is enabled as soon as something has been
  // drawn.
  AddCommand(menu, {.caption = u"&Finish Sketch\tF2 on the map",
                    .click = [this] { return FinishTyped(); },
                    .enabled = [&editor] { return !editor.sketch().Empty(); }});
  AddCommand(menu,
             {.caption = u"S&napping...", .click = [this] { return ChooseSnapping(); }, .enabled = editing},
             true);
  return menu;
}

namespace {

// Sorted by what stands there. Commands of one caption tell what they do: "Export selected survey
// objects...".
com::Ref<Bar> MenuOfCommands(const std::u16string& title,
                             const std::vector<com::Ref<IHostCommand>>& commands) {
  constexpr std::u16string_view kAsksMore = u"...";
  // A multimap, because several commands may share a caption. Equal captions stand next to each
  // other in the order they came in, and none is lost.
  std::multimap<std::u16string, com::Ref<IHostCommand>> sorted;
  for (const com::Ref<IHostCommand>& command : commands) {
    std::u16string caption = TextOf(command, &IHostCommand::get_Caption);
    // The mark of the access key would spoil the order and the comparison: "E&xport" and "Export"
    // are to count as one caption.
    std::erase(caption, u'&');
    sorted.emplace(std::move(caption), command);
  }
  const auto menu = com::Make<Bar>(title);
  for (const auto& [caption, command] : sorted) {
    std::u16string purpose;
    // Only a caption that occurs more than once gets a purpose. Two commands "Export..." with the
    // messages "Export points" and "Export lines" are told apart as "Export points..." and "Export
    // lines...". Without a message the purpose stays empty.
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
  const auto survey = com::Make<Bar>(u"Surve&y");
  std::map<std::u16string, std::vector<com::Ref<IHostCommand>>> groups;
  for (const CLSID& clsid : com::ClassesOf(CATID_HostMapCommands)) {
    // Classes that give no command are passed over, and so are commands that are tool controls
    // too.
    const com::Ref<IHostCommand> command = parts().pool.Command({clsid});
    if (!command || command.As<IHostToolControl>()) continue;
    // Commands without a category gather under the empty key. It sorts first, so "Others" stands
    // ahead of the named groups.
    groups[TextOf(command, &IHostCommand::get_Category)].push_back(command);
  }
  // What opens on a bar is reached by keys here.
  for (const com::Ref<Bar>& bar : parts().bars->toolbars()) {
    // Goes through a copy of the items, so that a change to the bar meanwhile can't invalidate the
    // loop.
    for (const com::Ref<IHostFrameworkFacet>& item : std::vector(bar->Items())) {
      auto* menu = dynamic_cast<Bar*>(item.get());
      // The groups have to be complete before this test. A menu named like one of them is left
      // out, or two entries would have the same name.
      if (!menu || groups.contains(menu->Caption())) continue;
      // The lambda holds its own reference to the menu, which keeps it alive as long as the entry.
      // The items are read when the lambda runs, so they are those the menu has then.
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
    // Each item holds its own reference to its bar, so the loop variable may go. The click shows
    // the opposite of what IsShown tells at that moment.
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

// The entries are made by the function given to the bar, since the layers on offer depend on the
// workspace being edited. Without one the menu stays empty.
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
                        Sketch& sketch = application_->editor().sketch();
                        // Stays null if the type can't be read. That differs from the type of a
                        // layer with shapes, so the user is asked rather than the sketch moved
                        // unseen.
                        HostGeometryType drawn = hostGeometryNull;
                        // Has to precede the reading of the type, as finishing the points may
                        // still change the sketch. A line drawn for one layer moves to another
                        // line layer without a question; for an area layer MayDropSketch decides,
                        // and a refusal leaves both the target and chosenTarget_ as they were.
                        sketch.FinishPoints();  // they were meant for the layer before
                        sketch.get_GeometryType(&drawn);
                        // It can't become a feature there.
                        if (drawn != ShapeTypeOf(layer) && !MayDropSketch()) return S_FALSE;
                        sketch.MoveTo(layer);
                        // NextTarget looks for this layer first when it has to find a target
                        // again.
                        chosenTarget_ = layer;
                        return S_OK;
                      },
                  .checked = [this, layer] { return com::SameObject(TargetLayer().layer, layer.layer); }});
    }
  });
}

// Asks each registered analyzer about the layer and opens the menu of the one with the highest
// rank. If none answers, or its menu can't be opened, a small menu of the host's own is built
// instead.
com::Ref<Bar> MapEditor::MenuOf(IHostLayer* layer) {
  com::Ref<IHostIdentifier> best;
  // Below 0, so that a rank of 0 can win. Of equal ranks the first stays: with 0, 5 and 5 the
  // second analyzer's menu is taken.
  int32_t highest = -1;
  for (const CLSID& clsid : com::ClassesOf(CATID_HostContextAnalyzers)) {
    com::Ref<IHostContextAnalyzer> analyzer;
    com::Ref<IHostIdentifier> menu;
    int32_t rank = 0;
    // Only S_OK counts as an answer; S_FALSE and failures alike pass on to the next class, so one
    // server that fails doesn't cost the layer its menu.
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
    // Keeps a reference to the layer, since the plain pointer is only lent for this call and the
    // click comes later.
    const auto zoom = [this, layer = com::Ref(layer)]() -> HRESULT {
      com::Ref<IHostEnvelope> extent;
      com::Ref<IHostSpatialReference> reference;
      RETURN_IF_FAILED(layer->get_AreaOfInterest(extent.Out()));
      RETURN_IF_FAILED(application_->document().map()->get_SpatialReference(reference.Out()));
      // The layer's extent may be in another reference than the map, so it is projected before
      // zooming. A missing extent skips this step and goes on to ZoomTo as null.
      if (extent) RETURN_IF_FAILED(extent->Project(reference));
      return ZoomTo(extent);
    };
    AddCommand(menu, {.caption = u"&Zoom To Layer", .click = zoom});
    for (const int32_t subType : {3, 9})
      menu->Add(parts().bars->MakeItem({CLSID_HostLayerMenuItems, subType}, subType == 9));
  }
  return menu;
}

}  // namespace host
