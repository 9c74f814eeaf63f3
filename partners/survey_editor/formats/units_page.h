// The page "Units" of the editor's options: how each kind of value is written, with an example.
#pragma once

#include "common/pages/property_page.h"
#include "idl/survey_editor.h"
#include "survey_editor/formats/predefined_formats.h"

namespace survey_editor {

class UnitsPage final : public common::EditablePage<UnitsPage> {
 public:
  UnitsPage();
  HRESULT Apply() override;

 private:
  void Load() override;
  void OnCommand(int id, int code) override;
  void ShowExample(const FormatCategory& category);
  const PredefinedFormat& Selected(const FormatCategory& category) const;
};

}  // namespace survey_editor
