#pragma once

#include "common/tool_forms/result_table.h"
#include "linecraft/traverse/traverse_session.h"

namespace linecraft {

// How a traverse is adjusted, and what the last computation has made of its legs.
class AdjustmentPage final : public TraversePage {
 public:
  explicit AdjustmentPage(TraverseSession* session);

  void ApplyReadOnly() override;

 private:
  void Read() override;
  void Clear() override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  bool HasEnd() const;
  void ChooseMethod();
  std::u16string AreaText() const;  // empty: it isn't closed

  common::ResultTable results_;
};

}  // namespace linecraft
