/*
 * Keeps a mean height and a mean radius as variants and turns them into a correction of the survey
 * engine on request. `Edit` makes such a correction, lets a property sheet change it and takes the
 * values back through `Update`. `Load` and `Save` move the same two variants from and to a stream,
 * height first. `dirty_` tells whether they changed since they were last loaded or saved with
 * clearing.
 */
#include "kitbench/sea_level_correction.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/stream_items.h"
#include "idl/sheetbox.h"
#include "kitbench/resource_ids.h"
#include "os/resources.h"

namespace kitbench {

namespace {
constexpr int16_t kSeaLevelVersion = 1;
}

// Makes a new object at each call, so changes to it don't come back here unless it is passed to
// `Update`.
HRESULT SeaLevelCorrection::get_Correction(ICorrection** Correction) {
  if (!Correction) return E_POINTER;
  *Correction = nullptr;
  com::Ref<ISeaLevelCorrection> made;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SeaLevelCorrection, &made));
  // Only a variant that holds a double is passed on. One that was never set is skipped, which
  // leaves the new object's own default in place.
  if (radius_.vt == VT_R8) made->put_MeanRadius(radius_.dblVal);
  if (height_.vt == VT_R8) made->put_MeanHeight(height_.dblVal);
  const auto correction = made.As<ICorrection>();
  return correction ? correction.CopyTo(Correction) : E_NOINTERFACE;
}

HRESULT SeaLevelCorrection::get_CanEdit(VARIANT_BOOL* CanEdit) { return com::Answer(VARIANT_TRUE, CanEdit); }

// The page edits an object of the survey engine, from which the values come back.
HRESULT SeaLevelCorrection::Edit(int32_t ParentWindow, VARIANT_BOOL* PropertiesChanged) {
  if (!PropertiesChanged) return E_POINTER;
  *PropertiesChanged = VARIANT_FALSE;
  com::Ref<IPropertyDlg> sheet;
  com::Ref<ICorrection> correction;
  if (FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet))) return E_UNEXPECTED;
  if (FAILED(get_Correction(correction.Out()))) return E_FAIL;
  RETURN_IF_FAILED(sheet->AddObject(correction));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_SeaLevelCorrectionPP, VARIANT_FALSE));
  const com::String title(os::Text(IDS_SEA_LEVEL));
  RETURN_IF_FAILED(sheet->DoModal(voskSurveyPropertyDlgSinglePage, ParentWindow, title.get(),
                                  voskSurveyDlgStartupCenterOwner, 0, 0, PropertiesChanged));
  // When the sheet reports no change, the temporary correction is dropped and `dirty_` stays as it
  // was.
  return *PropertiesChanged ? Update(correction) : S_OK;
}

HRESULT SeaLevelCorrection::Update(ICorrection* Correction) {
  if (!Correction) return E_POINTER;
  const auto source = com::Query<ISeaLevelCorrection>(Correction);
  double height = 0, radius = 0;
  if (!source) return E_FAIL;
  // Both values are read before either is stored, so a failure changes nothing. Afterwards both
  // variants hold doubles, even if the user edited just one, and the engine's defaults no longer
  // apply.
  RETURN_IF_FAILED(source->get_MeanHeight(&height));
  RETURN_IF_FAILED(source->get_MeanRadius(&radius));
  height_ = com::Variant(height);
  radius_ = com::Variant(radius);
  dirty_ = true;
  return S_OK;
}

// ---- storage

HRESULT SeaLevelCorrection::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_SeaLevelCorrectionBW, clsid);
}

HRESULT SeaLevelCorrection::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  int16_t version = 0;
  com::Variant height, radius;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  // A stream of a newer version is refused before its values are read, as their layout isn't known
  // here.
  if (version > kSeaLevelVersion) return E_FAIL;
  RETURN_IF_FAILED(common::ReadVariantFromStream(stream, &height));
  RETURN_IF_FAILED(common::ReadVariantFromStream(stream, &radius));
  // The members are replaced only once both values have been read; a stream that ends early leaves
  // the old ones.
  height_ = std::move(height);
  radius_ = std::move(radius);
  dirty_ = false;
  return S_OK;
}

HRESULT SeaLevelCorrection::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, kSeaLevelVersion));
  RETURN_IF_FAILED(common::WriteVariantToStream(stream, height_));
  RETURN_IF_FAILED(common::WriteVariantToStream(stream, radius_));
  if (clearDirty) dirty_ = false;
  return S_OK;
}

// Has to add up what `Save` writes: two bytes of version and the two variants.
HRESULT SeaLevelCorrection::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  uint64_t height = 0, radius = 0;
  RETURN_IF_FAILED(common::GetVariantStreamSize(height_, &height));
  RETURN_IF_FAILED(common::GetVariantStreamSize(radius_, &radius));
  *size = sizeof kSeaLevelVersion + height + radius;
  return S_OK;
}

}  // namespace kitbench
