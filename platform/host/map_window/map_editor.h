// The map editor's window: contents list, map, identify pane and menus, around the application object.
//
//   MapEditor editor;
//   if (editor.Start()) result = editor.Run();      // and editor.Stop() before it ends
#pragma once

#include <vector>

#include "com/ref.h"
#include "host/application/map_application.h"
#include "host/editor/edit_watch.h"
#include "host/export.h"
#include "host/window/main_window.h"
#include "idl/host_catalog.h"
#include "map/map/map_window.h"
#include "map/windows/contents_view.h"
#include "map/windows/identify_window.h"

namespace host {

class HOST_EXPORT MapEditor final : public MainWindow, private EditObserver {
 public:
  MapEditor();
  ~MapEditor() override;

  HRESULT Start();
  void Stop();

  MapApplication& application() { return *application_; }
  ui::HWND mapWindow() const { return map_->hwnd(); }
  com::Ref<IHostMapView> view();

  // ---- what menus and tools do
  // Adds what the name stands for, by the first layer factory that can; S_FALSE: none can.
  HRESULT AddData(IHostName* name);
  // On an empty map, the first on top; the first that isn't in degrees gives the map its coordinate system.
  // Tells what can't be shown.
  void ShowData(const std::vector<com::Ref<IHostName>>& names);
  HRESULT ZoomToAll();
  HRESULT ZoomTo(IHostEnvelope* extent);
  HRESULT Identify();  // at the pointer
  // `isClick`: only the feature at the pointer, of the uppermost layer that has any there; edited ones first.
  HRESULT SelectFeatures(IHostEnvelope* area, HostSelectionMethod method, bool isClick = false);
  FeatureLayer TargetLayer();  // where new features go; empty outside a session
  HRESULT FinishSketch();
  HRESULT FinishTyped();         // with the corner that waits in a form
  bool HasUnfinishedSketch();    // that is more than one corner
  bool MayDropSketch();          // asks about such a one
  HRESULT Told(HRESULT result);  // shows in the status bar why it failed
  HRESULT MoveVertex(IHostFeature* feature, int32_t part, int32_t vertex, IHostPoint* to);
  HRESULT DeleteSelectedFeatures();
  com::Ref<Bar> MenuOf(IHostLayer* layer);  // of its right click

  // Shell
  com::Ref<IHostContentsView> ContentsView() override;

 private:
  class Contents;
  explicit MapEditor(com::Ref<MapApplication> application);
  void OnOperation(IHostWorkspace*, EditEvent) override { identify_.DataChanged(); }
  void BuildMenus();
  void BuildToolbar();
  com::Ref<Bar> FileMenu();
  com::Ref<Bar> EditMenu();
  com::Ref<Bar> ViewMenu();
  com::Ref<Bar> SessionMenu();
  com::Ref<Bar> SurveyMenu();
  com::Ref<Bar> ToolbarsMenu();
  com::Ref<Bar> TargetMenu();
  bool MayClose() override { return SaveChanges(); }
  bool OnKey(ui::UINT key) override;
  bool IsForMenus(ui::UINT key) override;
  void ShowTitle();
  void ShowLocation();

  // All questions come first: whoever cancels one finds everything as it was.
  bool SaveChanges();              // of the session and the document; false: the user wants to stay
  int AskAboutEdits(bool ending);  // IDYES: save them; IDNO: don't, or there are none; IDCANCEL
  HRESULT Save(bool newName);
  HRESULT SaveDocument(bool newName);  // S_FALSE: the user has cancelled, or knows what failed
  HRESULT StartSession();
  HRESULT SaveSession();  // with what StoreTyped has stored; S_FALSE: refused, and people know why
  bool StopSession();
  bool EndSession(bool save);
  HRESULT NewDocument();
  HRESULT OpenDocument();
  os::Path DataPath() const;  // of the edited workspace, else of the map's first; empty: it has none
  FeatureLayer NextTarget();  // of what isn't begun yet
  bool IsOnMap(const FeatureLayer& layer);
  HRESULT DrawSketch(ui::HDC dc);
  HRESULT AddLayers(const std::vector<com::Ref<IHostLayer>>& layers);
  HRESULT BrowseForData();
  HRESULT ChooseCoordinateSystem();
  static bool HasLayerToPaste();
  HRESULT PasteLayer();
  HRESULT ChooseSnapping();

  com::Ref<MapApplication> application_;
  std::unique_ptr<map::MapWindow> map_;
  std::unique_ptr<map::ContentsView> contents_;
  map::IdentifyWindow identify_;
  com::Ref<Contents> contentsFace_;
  FeatureLayer chosenTarget_;  // empty, or not in the map: the uppermost that is shown
};

}  // namespace host
