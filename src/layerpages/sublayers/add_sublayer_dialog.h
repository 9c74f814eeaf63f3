#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/survey_renderer.h"
#include "ui/controls/list_view.h"
#include "ui/dialogs/dialog.h"

namespace layerpages {

// Lets the user choose one of the renderers that can draw a dataset; DoModal answers IDC_ADD_CHOSEN.
class AddSubLayerDialog final : public ui::Dialog {
 public:
  explicit AddSubLayerDialog(ISurveyDataset* dataset);
  const CLSID& chosen() const { return chosen_; }

 private:
  struct Choice {
    CLSID renderer;
    com::Ref<ISurveyRendererPropertyPage> page;
  };
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  ui::ListView* List() const;

  com::Ref<ISurveyDataset> dataset_;
  std::vector<Choice> choices_;  // as the rows of the list
  CLSID chosen_ = GUID_NULL;
};

}  // namespace layerpages
