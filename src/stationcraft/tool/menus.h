#pragma once

#include <vector>

#include "stationcraft/tool/station_session.h"
#include "ui/types.h"

namespace stationcraft {

struct MenuState {
  int id;
  bool enabled = true, checked = false;
};
// What the user chooses from a menu of the resources; 0: nothing.
int ChooseFrom(StationSession* session, int menu, ui::HWND owner, ui::Point screen,
               const std::vector<MenuState>& states);

// Lists points in the survey explorer, under the text and the computation's name.
void OpenPoints(StationSession* session, const std::vector<com::Ref<ISurveyObject>>& points, int text);

}  // namespace stationcraft
