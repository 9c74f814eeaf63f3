// Registers all tables of a dataset for versions. Answered on workspaces that have versions only.
#pragma once

#include <vector>

#include "com/object.h"
#include "fieldstore/internal.h"
#include "idl/host_tables.h"

namespace fieldstore {

class SurveyDataset;

class DatasetVersioning final : public com::Face<IHostVersionRegistration2> {
 public:
  explicit DatasetVersioning(SurveyDataset& dataset);

  // IHostVersionRegistration2
  HRESULT get_RegistrationID(int32_t* ID) override;
  HRESULT get_IsRegisteredAsVersioned(VARIANT_BOOL* IsRegistered) override;
  HRESULT RegisterAsVersioned(VARIANT_BOOL Register) override;
  HRESULT get_HasVersionedEdits(VARIANT_BOOL* HasEdits) override;

 private:
  // The tables of points' IDs and relations; those of the classes are asked through the classes.
  template <class Registration>
  std::vector<com::Ref<Registration>> Tables();

  SurveyDataset& dataset_;
};

}  // namespace fieldstore
