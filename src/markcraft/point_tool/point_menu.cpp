/*
 * Runs the context menu of the active point and finds the status bar text for its items.
 * ShowPointMenu reads the two switches from session->naming, lets the user choose, and then acts
 * on the one command that comes back. While the menu is open, the owner page gets WM_MENUSELECT
 * and passes the item to ExplainCommand.
 */
#include "markcraft/point_tool/point_menu.h"

#include "common/editing/running_editor.h"
#include "common/map/map_sights.h"
#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "ui/windows/menu.h"

namespace markcraft {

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
  // Tracking is suspended just while the menu is open. Don't return between the two calls, or it
  // stays suspended.
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_TRUE);
  // With TPM_RETURNCMD the choice comes back as the result instead of as a WM_COMMAND to the
  // owner. It is 0 when the menu is dismissed, which matches none of the cases below.
  const int32_t chosen = ui::TrackPopupMenu(menu, screen, owner, ui::TPM_RETURNCMD);
  if (explorer) explorer->SuspendAcceleratorTracking(VARIANT_FALSE);
  if (chosen == IDM_AUTO_COMPLETE && session->naming)
    session->naming->put_AutoComplete(completes ? VARIANT_FALSE : VARIANT_TRUE);
  if (chosen == IDM_COOL_FLASH && session->naming)
    session->naming->put_CoolFlash(animates ? VARIANT_FALSE : VARIANT_TRUE);
  if (chosen == IDM_FLASH)
    common::FlashOnMap(session->editor, session->point.object(), animates != VARIANT_FALSE);
  if (chosen == IDM_PAN) common::PanMapTo(session->editor, session->point.object());
}

void ExplainCommand(ISurveyEditor* editor, int id) {
  const int text = id == IDM_FLASH           ? IDS_EXPLAIN_FLASH
                   : id == IDM_PAN           ? IDS_EXPLAIN_PAN
                   : id == IDM_COOL_FLASH    ? IDS_EXPLAIN_COOL_FLASH
                   : id == IDM_AUTO_COMPLETE ? IDS_EXPLAIN_AUTO_COMPLETE
                                             : 0;
  common::ShowStatus(editor, text ? os::Text(text) : u"");
}

}  // namespace markcraft
