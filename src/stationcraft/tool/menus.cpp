/*
 * Shows a popup menu for the station tool and lists points in the survey explorer. Both functions
 * work through the session's editor and keep nothing between calls. The menu hands back the chosen
 * id for the caller to act on, while the list gives no result, even on failure.
 */
#include "stationcraft/tool/menus.h"

#include "com/module.h"
#include "common/editing/show_in_explorer.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_classes.h"
#include "stationcraft/tool/points.h"
#include "ui/windows/menu.h"

namespace stationcraft {

int ChooseFrom(StationSession* session, int id, ui::HWND owner, ui::Point screen,
               const std::vector<MenuState>& states) {
  const auto explorer = session->editor.As<ISurveyExplorer>();
  ui::Menu menu = ui::Menu::Load(id).Popup(0);
  for (const MenuState& state : states) {
    menu.Enable(state.id, state.enabled);
    menu.Check(state.id, state.checked);
  }
  // Tracking is suspended just while the menu is up; a return between the two calls would leave it
  // suspended.
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_TRUE);
  const int32_t chosen = ui::TrackPopupMenu(menu, screen, owner, ui::TPM_RETURNCMD);
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_FALSE);
  return chosen;
}

void OpenPoints(StationSession* session, const std::vector<com::Ref<ISurveyObject>>& points, int text) {
  com::Ref<IIDSet> ids;
  com::Ref<IMultiObjectResultSetDef> definition;
  com::String name;
  const com::Ref<ISurveyClass> its = PointClassOf(session);
  const auto dataset = common::DatasetOf(session->computation());
  if (!its || !dataset || FAILED(dataset->CreateIDSet(ids.Out())) ||
      FAILED(com::CreateObject(CLSID_MultiObjectResultSetDef, &definition)))
    return;
  // The set holds bare ids, read against the one class given to AddDef, so points of another class
  // would select wrong rows.
  for (const auto& point : points) ids->AddID(common::GetSurveyObjectIDs(point).id, nullptr);
  common::GetSurveyClassDisplayName(its, &name);
  const std::u16string title =
      os::Text(text) + u" " + TextIn(session->computation(), voskSurveyTacheometryName);
  if (SUCCEEDED(definition->AddDef(name.get(), its, nullptr, ids, VARIANT_FALSE)))
    common::ShowInExplorer(session->editor, title, definition, voskSurveyRSViewList);
}

}  // namespace stationcraft
