// The window of the computation log: a page with the lines, and one with the cycles of the network.
#pragma once

#include <string>

#include "calcweb/log/log_thread.h"
#include "ui/dialogs/dialog.h"

namespace ui {
class ListView;
}

namespace calcweb {

class LogWindow final : public ui::Dialog {
 public:
  static constexpr ui::UINT kTakeCalls = ui::WM_APP + 1;  // wParam 1: more may follow
  LogWindow(LogThread* thread, const LogPlacement& placement);
  ~LogWindow() override;

  bool HandleKey(const ui::Msg& message);

  // ---- for the application
  void Show(bool show);
  void ReturnKeys();
  void LeadTo(int line);  // unless the user reads another one
  void Clear();
  void SetLine(std::size_t index, const std::u16string& text, int picture);
  void AddCycle(const std::u16string& text);
  void CycleChanged() { isCycleStale_ = true; }
  void ShowCycle(const std::vector<CycleRow>& rows);
  LogSelection Selection() const;
  LogPlacement Placement() const;

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void ShowPage();
  void LayOut();
  void ChooseCycle();
  bool ShowsCycles() const;

  LogThread* thread_;
  LogPlacement placement_;
  ui::ListView* lines_ = nullptr;
  ui::ListView* cycle_ = nullptr;
  ui::HIMAGELIST states_ = 0;
  int widest_ = 0;  // line, in pixels
  bool follows_ = true;
  bool isCycleStale_ = false;  // the chosen one's rows are to be read again
};

}  // namespace calcweb
