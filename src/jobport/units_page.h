#pragma once

#include <vector>

#include "common/pages/property_page.h"
#include "idl/jobport.h"
#include "jobport/resource_ids.h"

namespace jobport {

// The units in which files are read that don't tell theirs. Those chosen last are proposed.
class UnitsPage final : public common::PropertyPage<UnitsPage> {
 public:
  UnitsPage();
  HRESULT Apply() override;

 private:
  struct Choice {
    int list;
    com::Ref<IUnitbase> unit;
    int32_t precision;
  };
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void Fill(int list, voskSurveyUOMType type);
  const Choice* Chosen(int list) const;
  bool IsApplied(int list, voskSurveyUOMType type) const;

  com::Ref<IGeodimeterUnitDefinition> edited_;  // null: there is nothing to choose for
  std::vector<Choice> choices_;
};

}  // namespace jobport
