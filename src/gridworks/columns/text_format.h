#pragma once

#include "com/answer.h"
#include "gridworks/columns/stored_object.h"
#include "idl/gridworks.h"

namespace gridworks {

// Stored: i32 justification, then bold, italic, underline, strikethrough as i16 each.
class TextFormat final : public StoredObject<TextFormat, CLSID_TextFormat, ITextFormat> {
 public:
  HRESULT put_HJustification(HJustificationType value) override { return Put(&justification_, value); }
  HRESULT get_HJustification(HJustificationType* value) override {
    return com::Answer(justification_, value);
  }
  HRESULT put_Bold(VARIANT_BOOL value) override { return Put(&bold_, value); }
  HRESULT get_Bold(VARIANT_BOOL* value) override { return com::Answer(bold_, value); }
  HRESULT put_Italic(VARIANT_BOOL value) override { return Put(&italic_, value); }
  HRESULT get_Italic(VARIANT_BOOL* value) override { return com::Answer(italic_, value); }
  HRESULT put_Underline(VARIANT_BOOL value) override { return Put(&underline_, value); }
  HRESULT get_Underline(VARIANT_BOOL* value) override { return com::Answer(underline_, value); }
  HRESULT put_Strikethrough(VARIANT_BOOL value) override { return Put(&strikethrough_, value); }
  HRESULT get_Strikethrough(VARIANT_BOOL* value) override { return com::Answer(strikethrough_, value); }
  HRESULT ConfigureFont(IFontDisp* Font) override;  // justification is no matter of the font

 private:
  HRESULT Read(IStream* stream) override;
  HRESULT Write(IStream* stream, bool clearDirty) override;
  HRESULT AddSize(uint64_t* size) override {
    *size += 12;
    return S_OK;
  }

  HJustificationType justification_ = hjLeft;
  VARIANT_BOOL bold_ = VARIANT_FALSE;
  VARIANT_BOOL italic_ = VARIANT_FALSE;
  VARIANT_BOOL underline_ = VARIANT_FALSE;
  VARIANT_BOOL strikethrough_ = VARIANT_FALSE;
};

}  // namespace gridworks
