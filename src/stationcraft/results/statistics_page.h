#pragma once

#include <map>

#include "stationcraft/results/result_page.h"

namespace stationcraft {

// The tests of an adjustment. A measurement that fails them is switched off here, and on again.
class StatisticsPage final : public ResultPage {
 public:
  explicit StatisticsPage(StationSession* session)
      : ResultPage(session, IDD_STATISTICS, IDC_STATISTICS,
                   kEverything | kResults | kSetup | kSights | kUnits, IDC_TEST) {}

  void InitNew(ISurveyObject* computation) override;
  void ApplyReadOnly() override;
  ui::Size LeastSize() const override { return {460, 280}; }
  bool ShowMenu(ui::Point screen) override;

 private:
  enum Test { kSuspectSights, kSuspectPoints, kWTest };

  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void Read() override;
  void Clear() override;
  Test test() const;

  void ReadGlobalTest();
  void ListSetups();
  void ReadTable();
  void ReadSuspectSights();
  void ReadSuspectPoints();
  void ReadWTests();
  void AddSight(std::vector<std::u16string> texts, std::set<int32_t> red, IPolarMeasurement* sight);
  void StoreOption();
  void SetActive(const std::vector<int32_t>& rows, bool active);

  std::vector<com::Ref<ISurveyObject>> setups_;                                   // in the list
  std::map<int32_t, std::vector<com::Ref<IRejectedPolarMeasurement>>> suspects_;  // by setup
  int32_t setup_ = -1, computation_ = -1;  // that was chosen last, and of which computation
};

}  // namespace stationcraft
