// Dialogs and texts of this room, in host.rc. The catalog's numbers begin at 1000.
#pragma once

namespace host {

inline constexpr int kTextEditSurveyData = 1;

}  // namespace host
