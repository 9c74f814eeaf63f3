/*
 * Keeps corrections by type and works out what a distance loses on its way down to sea level. The
 * container finds its next entry from the last type handed out, so it may change between two calls
 * of `Next`. The sea level correction needs both of its points before the horizontal distance is
 * asked for; the slope distance and the angles get 0.
 */
#include "survey_engine/objects/corrections.h"

#include <cmath>

#include "com/answer.h"
#include "com/text.h"
#include "os/resources.h"
#include "survey_engine/objects/coordinate_units.h"
#include "survey_engine/resource_ids.h"

namespace survey_engine {

HRESULT CorrectionContainer::put_Correction(voskSurveyCorrectionType type, ICorrection* correction) {
  return com::Guard([&] {
    if (correction) {
      corrections_[type] = correction;
    } else {
      corrections_.erase(type);
    }
  });
}

HRESULT CorrectionContainer::get_Correction(voskSurveyCorrectionType type, ICorrection** correction) {
  if (!correction) return E_POINTER;
  *correction = nullptr;
  const auto found = corrections_.find(type);
  // A type without a correction succeeds with null, so callers have to test the pointer as well as
  // the result.
  return found == corrections_.end() ? S_OK : found->second.CopyTo(correction);
}

HRESULT CorrectionContainer::Next(ICorrection** correction) {
  if (!correction) return E_POINTER;
  *correction = nullptr;
  // Looks for the first type above the last one. After type 1 comes 3 if there is no 2, even when
  // 1 has been removed meanwhile. A type put in below the last one waits for `Reset`.
  const auto next = last_ ? corrections_.upper_bound(*last_) : corrections_.begin();
  if (next == corrections_.end()) return S_FALSE;
  last_ = next->first;
  return next->second.CopyTo(correction);
}

HRESULT SeaLevelCorrection::get_Name(BSTR* name) { return com::CopyText(os::Text(IDS_SEA_LEVEL), name); }

HRESULT SeaLevelCorrection::get_Description(BSTR* description) {
  return com::CopyText(os::Text(height_ == 0 ? IDS_SEA_LEVEL_HEIGHT_MISSING : IDS_SEA_LEVEL_DESCRIPTION),
                       description);
}

HRESULT SeaLevelCorrection::get_Type(voskSurveyCorrectionType* type) {
  return com::Answer(voskSurveyCorrectionSeaLevel, type);
}

HRESULT SeaLevelCorrection::get_MeanRadius(double* radius) { return com::Answer(radius_, radius); }

HRESULT SeaLevelCorrection::put_MeanRadius(double radius) {
  // NaN passes this test and fails the next, so it gives the earth's radius like 0 and negative
  // numbers do.
  if (std::isinf(radius)) return E_INVALIDARG;
  radius_ = radius > 0 ? radius : geodesy::kEarthRadius;  // an empty field of the settings arrives as 0
  return S_OK;
}

HRESULT SeaLevelCorrection::get_MeanHeight(double* height) { return com::Answer(height_, height); }

HRESULT SeaLevelCorrection::put_MeanHeight(double height) {
  // Negative heights are allowed; whether the height goes with the radius is tested when a
  // distance is asked for.
  if (!std::isfinite(height)) return E_INVALIDARG;
  height_ = height;
  return S_OK;
}

HRESULT SeaLevelCorrection::get_SlopeDistanceCorrection(double* distance) { return com::Answer(0, distance); }

// The correction is -d * h / (r + h). For d = 1000 m, h = 1000 m and r = 6370000 m that is
// -1000000 / 6371000, about -0.157 m. It is positive for a height below sea level.
HRESULT SeaLevelCorrection::get_HzDistanceCorrection(double* distance) {
  if (!distance) return E_POINTER;
  *distance = 0;
  // The sum is the divisor below, and a deeply negative height could make it 0 or less.
  if (!from_ || !to_ || !(radius_ + height_ > 0)) return E_FAIL;
  Place places[2];
  for (const auto& [coordinate, place] : {std::pair(from_, &places[0]), std::pair(to_, &places[1])}) {
    com::Ref<IHostSpatialReference> reference;
    RETURN_IF_FAILED(coordinate->get_SpatialReference(reference.Out()));
    // S_FALSE counts as a failure too, since a point without a position has no distance. Each
    // point is converted with its own units, so the two may differ in them.
    if (ReadPlace(coordinate, UnitsOf(reference), place) != S_OK) return E_FAIL;
  }
  *distance = -Distance(places[0], places[1]) * height_ / (radius_ + height_);
  return S_OK;
}

HRESULT SeaLevelCorrection::get_HzAngleCorrection(double* angle) { return com::Answer(0, angle); }

HRESULT SeaLevelCorrection::get_VAngleCorrection(double* angle) { return com::Answer(0, angle); }

}  // namespace survey_engine
