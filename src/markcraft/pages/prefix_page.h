#pragma once

#include "common/packages/survey_page.h"
#include "idl/fieldpages.h"
#include "idl/markwork.h"

namespace markcraft {

// The text before the names of a project's points: of a project, or of one that is being defined.
class PrefixPage final : public common::SurveyPage<PrefixPage, ISurveyExtensionPointPkg> {
 public:
  PrefixPage();
  HRESULT SetObjects(uint32_t count, IUnknown** objects) override;
  HRESULT Apply() override;

 private:
  void Load() override;
  void ApplyReadOnly() override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  HRESULT CheckFields() override;
  com::Ref<ISurveyDataset> Dataset() const;
  std::u16string Typed() const;
  bool IsTaken(std::u16string_view prefix, bool byDeleted = false) const;  // by another project
  std::u16string Proposal() const;

  com::Ref<ISurveyDefEdit> definition_;
  com::Ref<ISurvey> survey_;
  int32_t field_ = -1;  // of the definition
};

}  // namespace markcraft
