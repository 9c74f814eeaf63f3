#pragma once

#include <array>

#include "common/controls/number_edit.h"
#include "common/controls/unit_field.h"
#include "common/packages/survey_page.h"
#include "idl/stationwork.h"

namespace stationwork {

// Edits the accuracies that a survey's measurements and setups have unless they know better.
class SettingsPage final : public common::SurveyPage<SettingsPage, ISurveyExtensionTacmoPkg> {
 public:
  SettingsPage();
  HRESULT Show(uint32_t how) override;  // with the focus in the first field
  HRESULT Apply() override;
  HRESULT Deactivate() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void Load() override;
  void ApplyReadOnly() override;
  using Values = std::array<com::Variant, 7>;
  HRESULT CheckFields() override;
  HRESULT Read(Values* values, double* ppm);
  HRESULT Refuse();  // the field that has the focus
  // Calls visit(field, object, getter, setter) until one fails.
  template <class Visit>
  HRESULT ForEachField(Visit visit);

  std::array<common::UnitField, 7> fields_;
  common::NumberEdit relative_;  // the distance's, in parts per million
};

}  // namespace stationwork
