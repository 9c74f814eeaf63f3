#pragma once

#include "com/events.h"
#include "idl/fieldstore.h"
#include "idl/inputkit.h"
#include "layerpages/layer_page.h"

namespace layerpages {

// The surveys that a layer shows. With all of them marked it also shows those that come later.
class SurveysPage final : public LayerPage<SurveysPage, ISurveyLayer> {
 public:
  SurveysPage();
  HRESULT Apply() override;

 private:
  void Load() override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  com::Ref<ISurveyTree> tree_;
  com::Listener marks_;
};

}  // namespace layerpages
