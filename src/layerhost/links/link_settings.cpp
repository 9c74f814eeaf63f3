/*
 * Fills in, writes and reads the link settings. Write and Read must go through the fields in the
 * same order, since nothing in the stream marks where one ends.
 */
#include "layerhost/links/link_settings.h"

#include "com/module.h"
#include "common/stream_items.h"

namespace layerhost {

constexpr int16_t kVersion = 2;

HRESULT LinkSettings::FillSymbols() {
  com::Ref<IFeatureVertexRenderer> defaults;
  RETURN_IF_FAILED(com::CreateObject(CLSID_FeatureVertexRenderer, &defaults));
  // Symbol types count from 1, so symbols[0] takes type 1. Symbols already set are kept.
  for (int i = 0; i < 3; ++i) {
    if (!symbols[i])
      RETURN_IF_FAILED(
          defaults->get_Symbol(static_cast<voskSurveyFeatureVertexSymbolType>(i + 1), symbols[i].Out()));
  }
  return S_OK;
}

HRESULT LinkSettings::Write(IStream* stream, bool clearDirty) const {
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  for (const auto& symbol : symbols) RETURN_IF_FAILED(com::WriteObject(stream, symbol, clearDirty));
  for (const VARIANT_BOOL flag : {showVertices, showLines, autoLink})
    RETURN_IF_FAILED(com::WriteValue(stream, flag));
  return common::WriteVariantToStream(stream, minimumScale);
}

HRESULT LinkSettings::Read(IStream* stream) {
  int16_t version = 0;
  // Read into a copy first, so a stream that breaks off halfway leaves the present settings whole.
  LinkSettings read;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > kVersion) return E_FAIL;
  for (auto& symbol : read.symbols) RETURN_IF_FAILED(com::ReadObject(stream, &symbol));
  for (VARIANT_BOOL* flag : {&read.showVertices, &read.showLines, &read.autoLink})
    RETURN_IF_FAILED(com::ReadValue(stream, flag));
  // A version 1 stream holds no scale, so the present one stays, 10000 if it was never changed.
  read.minimumScale = minimumScale;
  if (version == kVersion) RETURN_IF_FAILED(common::ReadVariantFromStream(stream, read.minimumScale.Out()));
  *this = std::move(read);
  return S_OK;
}

}  // namespace layerhost
