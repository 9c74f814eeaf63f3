// Map tips and transparency of layers and sublayers.
#pragma once

#include "common/controls/number_edit.h"
#include "layerpages/layer_page.h"

namespace layerpages {

template <class Self, class Shown>
class DisplayPage : public LayerPage<Self, Shown> {
 public:
  using LayerPage<Self, Shown>::LayerPage;
  HRESULT Apply() override;

 protected:
  void Load() override;
  void OnCommand(int id, int code) override {
    if (code == ui::BN_CLICKED || (id == IDC_TRANSPARENCY && code == ui::EN_CHANGE)) this->SetDirty(true);
  }
  // What is beyond the limits is refused, else taken as the limit.
  virtual bool KeepsLimits() const { return true; }

 private:
  bool MayLeave() override;
  bool Read(double* percent) const;  // false: refused

  common::NumberEdit transparency_;
};

class LayerDisplayPage final : public DisplayPage<LayerDisplayPage, ISurveyLayer> {
 public:
  LayerDisplayPage();
};

// Also whether its symbols grow and shrink with the map.
class SubLayerDisplayPage final : public DisplayPage<SubLayerDisplayPage, ISurveySubLayer> {
 public:
  SubLayerDisplayPage();
  HRESULT Apply() override;

 private:
  void Load() override;
  bool KeepsLimits() const override { return false; }
};

}  // namespace layerpages
