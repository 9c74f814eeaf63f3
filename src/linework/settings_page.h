/*
 * Declares the property page for a survey's scale and angle corrections. The base class calls the
 * overrides for its window and objects, and the two edit fields hold what the user types until
 * Apply writes it to the extension.
 */
#pragma once

#include "common/controls/number_edit.h"
#include "common/controls/unit_field.h"
#include "common/packages/survey_page.h"
#include "idl/linework.h"

namespace linework {

// Edits how a survey gets from the ground to its grid.
class SettingsPage final : public common::SurveyPage<SettingsPage, ISurveyExtensionCOGOPkg> {
 public:
  SettingsPage();
  HRESULT SetObjects(uint32_t count, IUnknown** objects) override { return TakeObjects(count, objects); }
  HRESULT get_HelpFile(int32_t ControlID, BSTR* HelpFile) override;
  HRESULT get_HelpContextID(int32_t ControlID, int32_t* HelpContextID) override;
  HRESULT Show(uint32_t how) override;  // begins in the scale
  HRESULT Apply() override;
  HRESULT Deactivate() override;

 private:
  bool OnInitDialog() override;
  void Load() override;
  void ApplyReadOnly() override;
  void OnCommand(int id, int code) override;
  HRESULT CheckFields() override;
  // Gives S_OK only with both values filled in; otherwise the user has been told already.
  HRESULT Read(double* scale, com::Variant* angle);
  HRESULT Refuse(int message);

  common::NumberEdit scale_;
  common::UnitField angle_;
};

}  // namespace linework
