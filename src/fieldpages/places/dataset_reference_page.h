#pragma once

#include "fieldpages/places/bounds.h"
#include "fieldpages/places/reference_page.h"

namespace fieldpages {

// The coordinate system and the domain of a survey dataset: chosen before it is created, only shown
// afterwards.
class DatasetReferencePage final : public ReferencePage<DatasetReferencePage> {
 public:
  DatasetReferencePage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void Load() override;
  void ApplyReadOnly() override;
  bool MayLeave() override { return fields_.Read(&bounds_); }
  void OnCommand(int id, int code) override;
  void TakeReference(com::Ref<IHostSpatialReference> reference, com::Ref<IHostEnvelope> extent) override;
  int UnknownButton() const override { return IDC_UNKNOWN; }

  Bounds bounds_;
  BoundsFields fields_;
  bool editable_ = false;
};

}  // namespace fieldpages
