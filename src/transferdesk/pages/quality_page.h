#pragma once

#include <array>

#include "com/events.h"
#include "idl/inputkit.h"
#include "idl/survey_engine.h"
#include "transferdesk/pages/exchange_page.h"

namespace transferdesk {

// How points of other surveys are told apart, and how accurate points are whose file doesn't say so: by two
// standard deviations, or by M0 and the cofactors. Either form shows what the other one comes to.
class QualityPage final : public ExchangePage<QualityPage> {
 public:
  QualityPage() : ExchangePage({.dialog = IDD_QUALITY, .helpFile = IDS_HELP_FILE}) {}
  HRESULT Apply() override;

 private:
  static constexpr std::size_t kTerms = 7;

  void Open() override;
  bool MayGoOn() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  void EnableForm();
  void Listen(IUOMControl* control, com::Listener* events, bool height);
  void TakeDeviation(IUOMControl* control, bool height);
  void TakeTerm(std::size_t term);
  void ShowTerm(std::size_t term);
  void ShowDeviations();

  com::Ref<IStdDevSurveyCoordinate> quality_;
  com::Ref<IUnitbase> unit_;  // of the two deviations
  com::Ref<IUOMControl> position_, height_;
  com::Listener positionEvents_, heightEvents_;
  std::array<std::u16string, kTerms>
      written_;  // what the page itself wrote, with fewer digits than there are
  bool filling_ = false;
  int refused_ = 0;  // the field of the last text that was no such number, until something else is typed
};

}  // namespace transferdesk
