#pragma once

#include "stationcraft/tool/station_page.h"

namespace stationcraft {

// The few values that tell at a glance what has come out, as long as they are valid.
class OverviewPage final : public StationPage {
 public:
  enum class Subject { kOrientation, kMisclosure, kPosition };
  OverviewPage(StationSession* session, Subject subject);
  ui::Size LeastSize() const override { return {300, 90}; }

 private:
  struct Value {
    int label;
    std::u16string text;
  };
  void Read() override;
  void Clear() override;
  std::vector<Value> Orientation() const;  // of the station, or of a traverse's active one
  std::vector<Value> Misclosure() const;
  std::vector<Value> Position() const;
  Subject subject_;
};

}  // namespace stationcraft
