#pragma once

#include "fieldpages/places/bounds.h"
#include "idl/fieldstore.h"
#include "ui/dialogs/dialog.h"

namespace fieldpages {

// Edits the extent that maps zoom to, or fits it to what the survey has measured.
class ZoomExtentDialog final : public ui::Dialog {
 public:
  // Copies of the caller's. Without a survey there is nothing to fit to.
  ZoomExtentDialog(com::Ref<IHostSpatialReference> reference, com::Ref<IHostEnvelope> extent,
                   com::Ref<ISurvey> survey);
  const com::Ref<IHostEnvelope>& extent() const { return extent_; }  // null: none

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  bool CanFit();
  void Fit();
  void Confirm();

  com::Ref<IHostSpatialReference> reference_;
  com::Ref<IHostEnvelope> extent_;
  com::Ref<ISurvey> survey_;
  Bounds bounds_, given_;
  BoundsFields fields_;
};

}  // namespace fieldpages
