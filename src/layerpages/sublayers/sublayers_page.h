#pragma once

#include <vector>

#include "idl/fieldstore.h"
#include "idl/survey_renderer.h"
#include "layerpages/layer_page.h"
#include "ui/controls/list_view.h"

namespace layerpages {

// The sublayers of a layer: which there are, in which order, and which are shown. The page works on a list of
// its own, which replaces the layer's when it is applied.
class SubLayersPage final : public LayerPage<SubLayersPage, ISurveyLayer> {
 public:
  SubLayersPage();
  ~SubLayersPage();
  HRESULT Apply() override;

 private:
  struct SubLayer {
    com::Ref<ISurveySubLayer> layer;
    com::Ref<ISurveyRendererPropertyPage> page;  // null: its renderer has none
  };
  bool OnInitDialog() override;
  void Load() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  bool OnNotice(const ui::ListViewNotice& notice);

  bool EditsOneLayer() const;
  ui::ListView* List() const { return ui::FindHandler<ui::ListView>(Item(IDC_SUBLAYERS)); }
  void Append(ISurveySubLayer* layer, bool shown);
  void ShowDetails();
  void Rename();  // by the name field
  void Move(int by);
  void Remove();
  void Add();
  void EditProperties();

  std::vector<SubLayer> subLayers_;  // as the rows of the list
  ui::HBITMAP up_ = 0, down_ = 0;
  bool filling_ = false;
};

}  // namespace layerpages
