/*
 * Creates the report the first time it is shown and gives it the editor; after that, Show and
 * Clear just change the computation it reads from.
 */
#include "linecraft/tools/tool_report.h"

#include "com/module.h"
#include "idl/fieldstore.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

ToolReport::ToolReport(ToolSession* session, const CLSID& report, std::function<bool()> isValid)
    : session_(session), clsid_(report), tab_(os::Text(IDS_NO_REPORT), std::move(isValid)) {}

void ToolReport::AddTo(common::TabbedTool* form) { form->Add(os::Text(IDS_TAB_REPORT), &tab_); }

void ToolReport::Show() {
  // When creation fails, report_ stays null, so the next Show tries again and nothing is passed on
  // until then.
  if (!report_ && SUCCEEDED(com::CreateObject(clsid_, &report_))) {
    report_->put_Parameter(com::Variant(session_->editor.get()));
    tab_.SetReport(report_);
  }
  if (report_) report_->put_ReportSource(session_->computation);
}

void ToolReport::Clear() {
  if (report_) report_->put_ReportSource(nullptr);
}

}  // namespace linecraft
