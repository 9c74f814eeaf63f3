/*
 * Keeps a renderer's label switch and label classes, and stores them in a stream. Save and Load go
 * through version, switch and classes in the same order, which must stay the same in both. Setters
 * mark the object as changed; Load, and Save when asked to, clear the mark.
 */
#include "common/renderers/text_properties.h"

#include "com/answer.h"
#include "common/stream_items.h"

namespace common {

namespace {

// Load refuses higher numbers and reads lower ones with this same layout.
constexpr int16_t kTextVersion = 1;

}  // namespace

HRESULT TextRendererProperties::get_DisplayText(VARIANT_BOOL* DisplayText) {
  return com::Answer(display_, DisplayText);
}

HRESULT TextRendererProperties::put_DisplayText(VARIANT_BOOL DisplayText) {
  display_ = DisplayText;
  dirty_ = true;
  return S_OK;
}

HRESULT TextRendererProperties::get_TextProperties(IHostAnnotationPropsCollection** TextProps) {
  RETURN_IF_FAILED(classes_.CopyTo(TextProps));
  return classes_ ? S_OK : E_FAIL;
}

HRESULT TextRendererProperties::putref_TextProperties(IHostAnnotationPropsCollection* TextProperties) {
  if (!TextProperties) return E_INVALIDARG;
  classes_ = TextProperties;
  dirty_ = true;
  return S_OK;
}

HRESULT TextRendererProperties::IsDirty() {
  const auto stored = classes_.As<IPersistStream>();
  // The label classes can be changed by others who hold them, without a setter here, so they are
  // asked as well.
  return dirty_ || (stored && stored->IsDirty() == S_OK) ? S_OK : S_FALSE;
}

HRESULT TextRendererProperties::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, kTextVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, display_));
  RETURN_IF_FAILED(com::WriteObject(stream, classes_, clearDirty));
  // Reached only when all was written; after a failure the object still counts as changed.
  if (clearDirty) dirty_ = false;
  return S_OK;
}

HRESULT TextRendererProperties::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  int16_t version = 0;
  VARIANT_BOOL display = VARIANT_FALSE;
  com::Ref<IHostAnnotationPropsCollection> classes;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > kTextVersion) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &display));
  RETURN_IF_FAILED(com::ReadObject(stream, &classes));
  // Members are set only after everything has been read, so a broken stream leaves the old state.
  display_ = display;
  classes_ = classes;
  dirty_ = false;
  return S_OK;
}

HRESULT TextRendererProperties::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  // Size of the classes first; version and switch then add 2 + 2 = 4 bytes.
  RETURN_IF_FAILED(GetObjectStreamSizeMax(classes_, size));
  *size += sizeof kTextVersion + sizeof display_;
  return S_OK;
}

}  // namespace common
