/*
 * Declares the property page through which a correction's height and radius are edited, with one
 * unit field for each.
 */
#pragma once

#include "common/controls/unit_field.h"
#include "common/pages/property_page.h"
#include "idl/survey_engine.h"

namespace kitbench {

// Edits a sea-level correction of the survey engine.
class SeaLevelPage final : public common::PropertyPage<SeaLevelPage> {
 public:
  SeaLevelPage();
  HRESULT SetObjects(uint32_t count, IUnknown** objects) override;
  HRESULT Apply() override;
  HRESULT Deactivate() override;

 private:
  bool OnInitDialog() override;
  // Reads one field into `value` and checks it against `least` and `most`; on failure it shows
  // `message` and puts the focus back there.
  HRESULT Read(common::UnitField* field, int message, double least, double most, double* value);

  common::UnitField height_, radius_;
};

}  // namespace kitbench
