#pragma once

#include "common/tool_forms/report_tab.h"
#include "linecraft/tools/tool_session.h"

namespace linecraft {

// The report of a tool's computation, on a tab of its form.
class ToolReport {
 public:
  ToolReport(ToolSession* session, const CLSID& report, std::function<bool()> isValid);
  ~ToolReport() { tab_.SetReport(nullptr); }

  void AddTo(common::TabbedTool* form);
  void Show();   // the session's computation
  void Clear();  // before its rows are taken back
  void StateChanged() { tab_.StateChanged(); }

 private:
  ToolSession* session_;
  CLSID clsid_;
  common::ReportTab tab_;
  com::Ref<IReportInfo> report_;
};

}  // namespace linecraft
