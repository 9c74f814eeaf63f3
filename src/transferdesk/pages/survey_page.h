#pragma once

#include <vector>

#include "transferdesk/pages/exchange_page.h"

namespace transferdesk {

// The survey that a file goes into or comes from.
class SurveyPage final : public ExchangePage<SurveyPage> {
 public:
  SurveyPage() : ExchangePage({.dialog = IDD_SURVEY, .helpFile = IDS_HELP_FILE}) {}
  HRESULT Apply() override;

 private:
  void Open() override;
  void OnCommand(int id, int code) override;
  bool Choose();

  std::vector<com::Ref<ISurvey>> surveys_;
};

}  // namespace transferdesk
