// Total-station computations typed, clicked and looked at in the running survey editor.
#pragma once

#include "idl/stationcraft.h"
#include "stationcraft/resource_ids.h"
#include "stationwork/tests/computed_stations.h"
#include "survey_editor/tests/tool_test.h"

namespace stationcraft {

using namespace station_testing;

// `Case` is a dataset with points.
template <class Case>
struct StationToolTest : survey_editor::ToolTest<Case> {
  void Turn(char16_t key) { this->driver.Key(key, {ui::VK_MENU}); }
  // As the editor's button does.
  int32_t Compute() {
    voskSurveyComputationStateFlag state{};
    EXPECT_EQ(this->sketch->StartOperation(), S_OK);
    this->Active().template As<IComputation>()->Compute(nullptr, &state);
    EXPECT_EQ(this->sketch->AddObject(this->Active()), S_OK);
    const Ref<IRelsEdit> relations = this->Active().template As<IRelsEdit>();
    Ref<IEnumSurveyObject> points;
    relations->get_ModRelObjects(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out());
    for (Ref<ISurveyObject> point; points && points->Next(point.Out()) == S_OK && point;)
      this->sketch->AddObject(point);
    EXPECT_EQ(this->sketch->StopOperation(String(u"Compute").get()), S_OK);
    this->driver.Idle();
    return state;
  }
};

}  // namespace stationcraft
