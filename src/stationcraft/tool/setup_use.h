#pragma once

#include <map>
#include <optional>

#include "stationcraft/tool/station_session.h"

namespace stationcraft {

// How a computation uses what was measured from a setup: its known targets, what is switched off or left out.
// Taking the setup out forgets it.
class SetupUse {
 public:
  SetupUse(ITacmoComputation* parts, ISurveyObject* setup);
  bool isPart() const { return isPart_; }
  HRESULT PutBack(ISurveyObject* station) const;

 private:
  struct Use {
    voskSurveyPointUsageType target;
    bool active;
  };
  voskSurveyPointUsageType UsageOf(ISurveyObject* point) const;

  com::Ref<ITacmoComputation> parts_;
  com::Ref<ISurveyObject> setup_;
  bool isPart_ = false;
  std::map<int32_t, std::optional<Use>> sights_;  // by their IDs; empty: left out
  voskSurveyPointUsageType stationUsage_ = voskSurveyPointUsageUnknown;
  std::vector<com::Ref<ISurveyObject>> order_;
};

}  // namespace stationcraft
