#pragma once

#include <vector>

#include "com/object.h"
#include "idl/fieldstore.h"

namespace transferdesk {

// The surveys that a wizard offers, each once, in the order in which they were added.
class SurveySet final : public com::Object<SurveySet, IEnumSurvey> {
 public:
  // Leaves the cursor behind the last one: reset it before reading.
  void Add(ISurvey* survey);
  HRESULT AddAll(ISurveyDataset* dataset);  // also locked and deleted ones
  bool empty() const { return surveys_.empty(); }

  HRESULT Next(ISurvey** Survey) override;  // E_FAIL behind the last one
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }

 private:
  std::vector<com::Ref<ISurvey>> surveys_;
  std::size_t at_ = 0;
};

}  // namespace transferdesk
