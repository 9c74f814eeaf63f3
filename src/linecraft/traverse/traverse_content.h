/*
 * Declares the content of the traverse tool, which keeps one session for its three pages, beside a
 * report, and which the tool drives through the overridden methods.
 */
#pragma once

#include "linecraft/tools/tool_content.h"
#include "linecraft/tools/tool_report.h"
#include "linecraft/traverse/adjustment_page.h"
#include "linecraft/traverse/general_page.h"
#include "linecraft/traverse/parameters_page.h"

namespace linecraft {

// The traverse tool: what the traverse is, its measurements, its adjustment, its report.
class TraverseContent final : public ToolContent {
 public:
  explicit TraverseContent(ToolSession* session);

  void AddPages(common::TabbedTool* form) override;
  void Show(bool another) override;
  void Clear() override;
  void StateChanged() override { report_.StateChanged(); }
  void ReadOnlyChanged() override;
  void UnitsChanged() override;
  bool Computed() override;
  void Press(const Pointer& pointer) override;

 private:
  TraversePage* pageInSight() const;
  bool IsReported() const;

  // Stands before the pages: they are given its address, and members are built in this order and
  // destroyed in reverse.
  TraverseSession session_;
  TraverseGeneralPage general_{&session_};
  ParametersPage parameters_{&session_};
  AdjustmentPage adjustment_{&session_};
  ToolReport report_;
  // From Advise in Show, for Unadvise in Clear.
  uint32_t runsCookie_ = 0;
  common::TabbedTool* form_ = nullptr;
};

}  // namespace linecraft
