#pragma once

#include "com/object.h"
#include "common/renderers/label_pass.h"
#include "common/renderers/line_lengths.h"

namespace linecraft {

// Directions reach as far as the map does, but may be drawn short: of what a search in an area has found,
// those that are seen there.
class SeenMeasurements final : public com::Object<SeenMeasurements, IEnumSurveyObject> {
 public:
  // `shape` gives directions as they are seen, null for other measurements.
  HRESULT FinalConstruct(com::Ref<IEnumSurveyObject> found, common::SeenArea area, common::Shaping shape) {
    found_ = std::move(found);
    area_ = std::move(area);
    shape_ = std::move(shape);
    return S_OK;
  }
  HRESULT Next(ISurveyObject** Object) override;
  HRESULT Reset() override { return found_->Reset(); }

 private:
  com::Ref<IEnumSurveyObject> found_;
  common::SeenArea area_;
  common::Shaping shape_;
};

}  // namespace linecraft
