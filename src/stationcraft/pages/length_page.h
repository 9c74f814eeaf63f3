#pragma once

#include "common/number_edit.h"
#include "common/tool_forms/unit_box.h"
#include "stationcraft/renderer/line_lengths.h"
#include "ui/dialogs/property_page.h"

namespace stationcraft {

// How long measurements are drawn, while a dialog is open.
class LengthSettings final : public com::Object<LengthSettings, ITacmoMeasurementRendererSettingsDef> {
 public:
  HRESULT get_LengthType(voskSurveyTacmoRenderingUnit* Type) override {
    return Type ? (*Type = lengths_.type, S_OK) : E_POINTER;
  }
  HRESULT put_LengthType(voskSurveyTacmoRenderingUnit Type) override { return lengths_.type = Type, S_OK; }
  HRESULT SetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT Value) override {
    return lengths_.Put(Type, Value), S_OK;
  }
  HRESULT GetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT* Value) override {
    return lengths_.Get(Type, Value);
  }

 private:
  LineLengths lengths_;
};

class LengthPage final : public ui::PropertyPage<LengthPage> {
 public:
  LengthPage();
  ~LengthPage() override { mapUnits_.Detach(); }
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void ShowType();

  com::Ref<ITacmoMeasurementRendererSettingsDef> lengths_;
  common::NumberEdit pixels_;
  common::UnitBox mapUnits_;
  int type_ = 0;
  bool filling_ = false;
};

}  // namespace stationcraft
