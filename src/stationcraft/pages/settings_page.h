#pragma once

#include <functional>

#include "stationcraft/tool/station_page.h"

namespace stationcraft {

// A page inside the General page, below the name. The field in use is one of both pages. What was typed is
// stored when its field is left.
class SettingsPage : public StationPage {
 public:
  using StationPage::StationPage;

  std::function<void()> entered;  // a field, which is the one in use from now on
  void ResetContext() override { SetContext(-1); }

 protected:
  void Use(std::size_t field) {
    SetContext(static_cast<int>(field));
    if (entered) entered();
  }
};

}  // namespace stationcraft
