#pragma once

#include "stationcraft/tool/station_page.h"

namespace stationcraft {

// The few values that tell at a glance what has come out, as long as they are valid.
class OverviewPage final : public StationPage {
 public:
  enum class Subject { kOrientation, kMisclosure, kPosition };
  OverviewPage(StationSession* session, Subject subject);
  ui::Size LeastSize() const override { return {300, StationPage::LeastSize().cy}; }

 private:
  struct Value {
    int control;
    std::u16string text;
  };
  using Values = std::vector<Value>;
  void Read() override;
  void Clear() override;
  // Of the station, or of a traverse's active one.
  Values Orientation(int valueControl, int deviationControl) const;
  Values Misclosure() const;
  Values Position() const;
  Subject subject_;
};

}  // namespace stationcraft
