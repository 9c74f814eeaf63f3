#pragma once

#include "com/text.h"
#include "common/number_edit.h"
#include "common/renderers/symbol_tab.h"
#include "common/renderers/text_properties.h"
#include "idl/markcraft.h"

namespace markcraft {

// How points are drawn: which of them, their symbol and names, and their error ellipses. Everything reaches
// the renderer when it is applied, not before.
class RendererPage final : public common::RendererPageBase<RendererPage> {
 public:
  RendererPage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void OnTabCommand(int id, int code);
  void EnableParts();
  void BuildQuery();
  void EditTexts();
  com::Ref<ISurveyClass> PointClass() const;

  com::Ref<IKVPointRenderer> renderer_;
  com::String clause_;
  com::Ref<common::TextRendererProperties> texts_;  // a copy
  common::NumberEdit factor_;
  common::SymbolTab points_, ellipses_;
  bool filling_ = false;
};

}  // namespace markcraft
