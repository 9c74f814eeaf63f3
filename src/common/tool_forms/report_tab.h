#pragma once

#include <functional>

#include "com/ref.h"
#include "common/tool_forms/tabbed_tool.h"
#include "idl/reporter.h"

namespace common {

// Shows a computation's report, or a notice while there is none.
class ReportTab final : public ui::Dialog, public TabPage {
 public:
  static constexpr int kNotice = 100;  // the control that shows it

  ReportTab(std::u16string_view notice, std::function<bool()> isValid);
  ~ReportTab() override;

  // Who gives the report its computation takes it back before rows are undone or discarded.
  void SetReport(IReportInfo* report);

  ui::HWND OpenIn(ui::HWND parent) override;
  void Enter() override;
  void StateChanged();  // that of the computation

 private:
  bool OnInitDialog() override;
  void OnCommand(int, int) override {}
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void LayOut();

  std::function<bool()> isValid_;
  com::Ref<IReportInfo> report_;
  com::Ref<IReportPage> viewer_;
  ui::HWND viewerWindow_ = 0;
};

}  // namespace common
