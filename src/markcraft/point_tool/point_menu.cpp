#include "markcraft/point_tool/point_menu.h"

#include "com/module.h"
#include "common/flash.h"
#include "idl/host_application.h"
#include "idl/host_map.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "ui/windows/menu.h"

namespace markcraft {

namespace {

com::Ref<IHostApplication> ApplicationOf(ISurveyEditor* editor) {
  com::Ref<IHostApplication> application;
  if (editor) editor->get_Parent(application.Out());
  return application;
}

com::Ref<IHostMapView> ViewOf(ISurveyEditor* editor) {
  com::Ref<IHostDocument> document;
  com::Ref<IHostMapView> view;
  if (const auto application = ApplicationOf(editor)) application->get_Document(document.Out());
  if (const auto maps = document.As<IHostMapDocument>()) maps->get_ActiveView(view.Out());
  return view;
}

HRESULT Flash(IHostMapView* view, IHostGeometry* shape, bool animated) {
  com::Ref<IHostScreenDisplay> display;
  RETURN_IF_FAILED(view->get_ScreenDisplay(display.Out()));
  RETURN_IF_FAILED(display->StartDrawing(0, kHostNoCache));
  common::FlashObjectsAnimated(animated, display, shape);
  return display->FinishDrawing();
}

HRESULT PanTo(IHostMapView* view, IHostGeometry* shape) {
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> extent;
  RETURN_IF_FAILED(view->get_ScreenDisplay(display.Out()));
  RETURN_IF_FAILED(display->get_DisplayTransformation(transformation.Out()));
  RETURN_IF_FAILED(transformation->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(shape->Project(reference));
  RETURN_IF_FAILED(view->get_Extent(extent.Out()));
  RETURN_IF_FAILED(extent->CenterAt(com::Query<IHostPoint>(shape)));
  RETURN_IF_FAILED(view->put_Extent(extent));
  return view->Refresh();
}

}  // namespace

void ShowPointMenu(PointSession* session, ui::HWND owner, ui::Point screen) {
  const auto explorer = session->editor.As<ISurveyExplorer>();
  const bool stored = session->point && session->point.IsStored();
  VARIANT_BOOL completes = VARIANT_FALSE, animates = VARIANT_FALSE;
  if (session->naming) {
    session->naming->get_AutoComplete(&completes);
    session->naming->get_CoolFlash(&animates);
  }
  ui::Menu menu = ui::Menu::Load(IDM_POINT).Popup(0);
  menu.Enable(IDM_FLASH, stored);
  menu.Enable(IDM_PAN, stored);
  menu.Check(IDM_AUTO_COMPLETE, completes);
  menu.Check(IDM_COOL_FLASH, animates);
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_TRUE);
  const int32_t chosen = ui::TrackPopupMenu(menu, screen, owner, ui::TPM_RETURNCMD);
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_FALSE);
  if (chosen == IDM_AUTO_COMPLETE && session->naming)
    session->naming->put_AutoComplete(completes ? VARIANT_FALSE : VARIANT_TRUE);
  if (chosen == IDM_COOL_FLASH && session->naming)
    session->naming->put_CoolFlash(animates ? VARIANT_FALSE : VARIANT_TRUE);
  if (chosen != IDM_FLASH && chosen != IDM_PAN) return;

  com::Ref<IHostGeometry> shape;
  const auto view = ViewOf(session->editor);
  const auto drawn = session->point.object().As<IGraphicsObject>();
  if (!view || !drawn || FAILED(drawn->get_GeometryCopy(shape.Out())) || !shape) return;
  if (chosen == IDM_FLASH) Flash(view, shape, animates != VARIANT_FALSE);
  if (chosen == IDM_PAN) PanTo(view, shape);
}

void ExplainCommand(ISurveyEditor* editor, int id) {
  com::Ref<IHostStatusBar> bar;
  const auto application = ApplicationOf(editor);
  if (!application || FAILED(application->get_StatusBar(bar.Out())) || !bar) return;
  const int text = id == IDM_FLASH           ? IDS_EXPLAIN_FLASH
                   : id == IDM_PAN           ? IDS_EXPLAIN_PAN
                   : id == IDM_COOL_FLASH    ? IDS_EXPLAIN_COOL_FLASH
                   : id == IDM_AUTO_COMPLETE ? IDS_EXPLAIN_AUTO_COMPLETE
                                             : 0;
  bar->put_Message(0, com::String(text ? os::ModuleResources().String(text) : u"").get());
}

}  // namespace markcraft
