// Hands out the formats, and keeps which of them the user chose for each category. All instances see the same
// settings.
#pragma once

#include "com/object.h"
#include "idl/survey_editor.h"

namespace survey_editor {

class FormatEnvironment final : public com::Object<FormatEnvironment, IUOMFormatEnvironment> {
 public:
  HRESULT get_FormatCategories(IEnumUOMFormatCategory** Categories) override;
  HRESULT get_Formats(IHostIdentifier* CatID, VARIANT_BOOL ExcludeDefaultFormat,
                      IEnumUOMFormat** UOMFormats) override;
  HRESULT get_Format(IHostIdentifier* CatID, IHostIdentifier* FmtID, IUOMFormat** UOMFormat) override;
  HRESULT GetDefaultFormat(IHostIdentifier* CatID, IUOMFormat** UOMFormat) override;
  // One of the formats handed out here: only these are known the next time.
  HRESULT SetDefaultFormat(IUOMFormat* UOMFormat) override;
  HRESULT IsPredefinedFormat(IUOMFormat* UOMFormat, VARIANT_BOOL* IsPredefined) override;
  HRESULT StoreFormat(IUOMFormat* /*UOMFormat*/) override { return E_NOTIMPL; }
  HRESULT DeleteFormat(IUOMFormat* /*UOMFormat*/) override { return E_NOTIMPL; }
  HRESULT SaveFormatToFile(BSTR /*FileName*/, IUOMFormat* /*UOMFormat*/) override { return E_NOTIMPL; }
  HRESULT LoadFormatFromFile(BSTR /*FileName*/, IUOMFormat** /*UOMFormat*/) override { return E_NOTIMPL; }
};

}  // namespace survey_editor
