#include "gridworks/columns/text_format.h"

#include "ui/drawing/font_object.h"

namespace gridworks {

HRESULT TextFormat::ConfigureFont(IFontDisp* Font) {
  const com::Ref<IFont> font = com::Query<IFont>(Font);
  if (!font) return E_INVALIDARG;
  font->put_Bold(bold_ ? VARIANT_TRUE : VARIANT_FALSE);
  font->put_Italic(italic_ ? VARIANT_TRUE : VARIANT_FALSE);
  font->put_Underline(underline_ ? VARIANT_TRUE : VARIANT_FALSE);
  font->put_Strikethrough(strikethrough_ ? VARIANT_TRUE : VARIANT_FALSE);
  return S_OK;
}

HRESULT TextFormat::Read(IStream* stream) {
  int32_t justification = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &justification));
  justification_ = static_cast<HJustificationType>(justification);
  for (VARIANT_BOOL* flag : {&bold_, &italic_, &underline_, &strikethrough_})
    RETURN_IF_FAILED(com::ReadValue(stream, flag));
  return S_OK;
}

HRESULT TextFormat::Write(IStream* stream, bool) {
  RETURN_IF_FAILED(com::WriteValue(stream, int32_t{justification_}));
  for (VARIANT_BOOL flag : {bold_, italic_, underline_, strikethrough_})
    RETURN_IF_FAILED(com::WriteValue(stream, flag));
  return S_OK;
}

}  // namespace gridworks
