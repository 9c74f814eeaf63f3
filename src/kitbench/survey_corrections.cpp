/*
 * Keeps a list of custom corrections and builds from it the container that computations use. Each
 * change of the list goes through `Changed`, which drops the container and marks the list dirty;
 * the next `get_CorrectionContainer` builds a new one. `Load` replaces the whole list and `Save`
 * writes it as a version, a count and the objects.
 */
#include "kitbench/survey_corrections.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/stream_items.h"

namespace kitbench {

namespace {
constexpr int16_t kCorrectionsVersion = 1;
}

HRESULT SurveyCorrections::get_Name(BSTR* Name) { return com::CopyText(u"Measurement Corrections", Name); }

HRESULT SurveyCorrections::Changed() {
  container_.Reset();
  dirty_ = true;
  return S_OK;
}

// While there are unsaved changes the settings are read anew each time: the user may be editing them.
HRESULT SurveyCorrections::get_CorrectionContainer(ICorrectionContainer** CorrectionContainer) {
  if (!CorrectionContainer) return E_POINTER;
  *CorrectionContainer = nullptr;
  if (!container_ || dirty_) {
    // A new container is made instead of refilling the old one, so one handed out earlier keeps
    // its contents. While nothing is dirty, callers share the kept container.
    RETURN_IF_FAILED(com::CreateObject(CLSID_CorrectionContainer, &container_));
    for (const auto& custom : corrections_) {
      com::Ref<ICorrection> correction;
      voskSurveyCorrectionType type = voskSurveyCorrectionUnknown;
      // A null entry, or one that gives no correction or no type, is left out; the others still
      // count.
      if (custom) custom->get_Correction(correction.Out());
      if (correction && SUCCEEDED(correction->get_Type(&type))) container_->put_Correction(type, correction);
    }
  }
  return container_.CopyTo(CorrectionContainer);
}

// ---- the list

HRESULT SurveyCorrections::get_CustomCorrectionCount(int32_t* CustomCorrectionCount) {
  return com::Answer(corrections_.size(), CustomCorrectionCount);
}

HRESULT SurveyCorrections::putref_CustomCorrection(int32_t Index, ICustomCorrection* CustomCorrection) {
  if (!Has(Index)) return E_INVALIDARG;
  if (!CustomCorrection) return E_POINTER;
  // Replaces the entry in place, so the other indexes stay valid.
  corrections_[Index] = com::Ref(CustomCorrection);
  return Changed();
}

HRESULT SurveyCorrections::get_CustomCorrection(int32_t Index, ICustomCorrection** CustomCorrection) {
  if (!Has(Index)) return E_INVALIDARG;
  return corrections_[Index].CopyTo(CustomCorrection);
}

HRESULT SurveyCorrections::AddCustomCorrection(ICustomCorrection* CustomCorrection) {
  if (!CustomCorrection) return E_INVALIDARG;
  RETURN_IF_FAILED(com::Guard([&] { corrections_.emplace_back(CustomCorrection); }));
  return Changed();
}

HRESULT SurveyCorrections::RemoveCustomCorrection(int32_t Index) {
  if (!Has(Index)) return E_INVALIDARG;
  // Later entries move down by one: after entry 0 of three is removed, the former entry 1 is entry
  // 0. Whoever removes several should go from the end.
  corrections_.erase(corrections_.begin() + Index);
  return Changed();
}

// Marks the list dirty even if it was empty.
HRESULT SurveyCorrections::RemoveAllCustomCorrections() {
  corrections_.clear();
  return Changed();
}

// ---- storage

HRESULT SurveyCorrections::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_SurveyExtensionMeasCorr, clsid);
}

HRESULT SurveyCorrections::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    int16_t version = 0;
    int32_t count = 0;
    std::vector<com::Ref<ICustomCorrection>> loaded;
    RETURN_IF_FAILED(com::ReadValue(stream, &version));
    if (version > kCorrectionsVersion) return E_FAIL;
    RETURN_IF_FAILED(com::ReadValue(stream, &count));
    for (int32_t i = 0; i < count; ++i) {
      // Each object is read into a new last element of `loaded`. A failure returns at once and
      // drops that local list, while `corrections_` is untouched.
      RETURN_IF_FAILED(common::ReadObjectFromStream(stream, &loaded.emplace_back()));
    }
    corrections_ = std::move(loaded);
    // The old container was made from the replaced list, so it has to go too, although `dirty_`
    // ends up false.
    container_.Reset();
    dirty_ = false;
    return S_OK;
  });
}

HRESULT SurveyCorrections::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, kCorrectionsVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(corrections_.size())));
  for (const auto& correction : corrections_) {
    RETURN_IF_FAILED(common::WriteObjectToStream(stream, clearDirty, correction));
  }
  dirty_ = false;
  return S_OK;
}

HRESULT SurveyCorrections::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  *size = sizeof kCorrectionsVersion + sizeof(int32_t);
  for (const auto& correction : corrections_) {
    uint64_t one = 0;
    RETURN_IF_FAILED(common::GetObjectStreamSizeMax(correction, &one));
    *size += one;
  }
  return S_OK;
}

}  // namespace kitbench
