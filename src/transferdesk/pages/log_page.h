#pragma once

#include "transferdesk/pages/exchange_page.h"

namespace transferdesk {

// Whether the run writes a log, and where. As the last page it also tells what will happen.
class LogPage final : public ExchangePage<LogPage> {
 public:
  LogPage();
  ~LogPage() { ui::DeleteObject(browse_); }
  HRESULT Apply() override;

 private:
  void Open() override;
  void OnShown() override;
  void OnCommand(int id, int code) override;
  void EnableFile();

  ui::HBITMAP browse_;
};

}  // namespace transferdesk
