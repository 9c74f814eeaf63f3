/*
 * Joins a page, a report and a preview behind the ToolContent interface: changes of units and of
 * the read-only state go to the page, state changes to the report, and the screen display to the
 * preview.
 */
#pragma once

#include "linecraft/stationing/stationing_page.h"
#include "linecraft/tools/tool_report.h"

namespace linecraft {

// The tool that places stations along a line: its form and its report.
class StationingContent final : public ToolContent {
 public:
  explicit StationingContent(ToolSession* session);

  void AddPages(common::TabbedTool* form) override;
  std::u16string AccessKeys() const override { return page_.AccessKeys(); }
  void Show(bool another) override;
  void Clear() override;
  void StateChanged() override { report_.StateChanged(); }
  void ReadOnlyChanged() override { page_.ApplyReadOnly(); }
  // Lengths and distances on the page are formatted in the units of the session, so a new unit
  // touches all of it.
  void UnitsChanged() override { page_.Changed(common::ToolPage::kEverything); }
  std::vector<com::Ref<ISurveyObject>> Results() const override;
  bool Computed() override;
  void Press(const Pointer& pointer) override;
  void SetDisplay(IHostScreenDisplay* display) override { preview_.SetDisplay(display); }
  void Draw() override;
  void Hide() override { preview_.Hide(); }

 private:
  ToolSession* session_;
  StationingPage page_;
  ToolReport report_;
  Preview preview_;
  common::TabbedTool* form_ = nullptr;
};

}  // namespace linecraft
