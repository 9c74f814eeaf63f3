/*
 * Creates, stores and restores the settings of a line renderer. Save and Load go through the same
 * fields in the same order, and GetSizeMax adds up their sizes, so a change to one needs the same
 * change in the others. Create or Load must have succeeded before Save or GetSizeMax, which use
 * both text properties unchecked.
 */
#include "common/renderers/line_renderer.h"

#include "com/persist.h"
#include "common/stream_items.h"

namespace common {

namespace {

constexpr int16_t kRendererVersion = 1;

}  // namespace

HRESULT LineSettings::Create(std::initializer_list<LegendEntry> entries) {
  RETURN_IF_FAILED(NewLegendGroup(entries, &legend));
  for (auto& each : texts) RETURN_IF_FAILED(com::Create(&each));
  return S_OK;
}

HRESULT LineSettings::Save(IStream* stream, bool clearDirty) const {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, kRendererVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, legendFlag));
  RETURN_IF_FAILED(com::WriteValue(stream, lengths.type));
  RETURN_IF_FAILED(com::WriteValue(stream, lengths.pixels));
  RETURN_IF_FAILED(com::WriteValue(stream, lengths.mapUnits));
  RETURN_IF_FAILED(WriteBSTRToStream(stream, condition));
  // `clearDirty` goes on to the legend and the texts, which keep track of their own changes.
  RETURN_IF_FAILED(com::WriteObject(stream, legend, clearDirty));
  for (const auto& each : texts) RETURN_IF_FAILED(each->Save(stream, clearDirty));
  return S_OK;
}

HRESULT LineSettings::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  int16_t version = 0;
  // Everything is read into a copy that replaces the settings only at the end.
  LineSettings read = *this;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  // Data of a higher version is refused, as its layout isn't known here.
  if (version > kRendererVersion) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &read.legendFlag));
  RETURN_IF_FAILED(com::ReadValue(stream, &read.lengths.type));
  RETURN_IF_FAILED(com::ReadValue(stream, &read.lengths.pixels));
  RETURN_IF_FAILED(com::ReadValue(stream, &read.lengths.mapUnits));
  RETURN_IF_FAILED(ReadBSTRFromStream(stream, &read.condition));
  RETURN_IF_FAILED(com::ReadObject(stream, &read.legend));
  for (auto& each : read.texts) {
    // The copy still shares its text objects with the current settings; loading into new ones
    // keeps a failure from altering those.
    RETURN_IF_FAILED(com::Create(&each));
    RETURN_IF_FAILED(each->Load(stream));
  }
  *this = read;
  return S_OK;
}

HRESULT LineSettings::GetSizeMax(uint64_t* size) const {
  if (!size) return E_POINTER;
  uint64_t objects[3] = {};
  RETURN_IF_FAILED(GetObjectStreamSizeMax(legend, &objects[0]));
  RETURN_IF_FAILED(texts[0]->GetSizeMax(&objects[1]));
  RETURN_IF_FAILED(texts[1]->GetSizeMax(&objects[2]));
  *size = 20 + GetBSTRStreamSize(condition) + objects[0] + objects[1] + objects[2];
  return S_OK;
}

}  // namespace common
