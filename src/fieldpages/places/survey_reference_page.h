#pragma once

#include "fieldpages/places/reference_page.h"
#include "idl/host_geometry.h"

namespace fieldpages {

// The coordinate system of a survey, chosen before it is created, and the extent that maps zoom to.
class SurveyReferencePage final : public ReferencePage<SurveyReferencePage> {
 public:
  SurveyReferencePage();
  HRESULT Apply() override;

 private:
  void Load() override;
  void ApplyReadOnly() override;
  void OnCommand(int id, int code) override;
  void TakeReference(com::Ref<IHostSpatialReference> reference, com::Ref<IHostEnvelope> extent) override;
  int UnknownButton() const override { return IDC_RESET; }
  void EditExtent();

  com::Ref<IHostEnvelope> extent_;
  bool editable_ = false;
};

}  // namespace fieldpages
