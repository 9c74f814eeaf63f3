#pragma once

#include "com/errors.h"
#include "com/stream.h"
#include "idl/host_fields.h"
#include "idl/textport.h"

namespace textport {

// How a file of points is written. Stored as
//
//   i16 version 1 | i32 separator, unit | i16 titles, header and footer | text: empty, header, footer
//   i32 count of sort fields | for each: i32 type, text name | the same for the exported fields
class ExportDefinition final : public com::Object<ExportDefinition, IAsciiExportDefinition, IPersistStream> {
 public:
  HRESULT FinalConstruct();

  HRESULT put_SortByField(IHostFields* Fields) override;
  HRESULT get_SortByField(IHostFields** Fields) override { return sortFields_.CopyTo(Fields); }
  HRESULT put_DelimiterType(voskSurveyAsciiExportDelimiterType DelimiterType) override {
    separator_ = DelimiterType;
    return S_OK;
  }
  HRESULT get_DelimiterType(voskSurveyAsciiExportDelimiterType* DelimiterType) override {
    return Put(separator_, DelimiterType);
  }
  HRESULT put_LinearUnitType(voskSurveyAsciiLinearUnit LinearUnitType) override {
    unit_ = LinearUnitType;
    return S_OK;
  }
  HRESULT get_LinearUnitType(voskSurveyAsciiLinearUnit* LinearUnitType) override {
    return Put(unit_, LinearUnitType);
  }
  HRESULT put_ExportColumnHeader(VARIANT_BOOL ExportColumnHeader) override {
    titles_ = ExportColumnHeader;
    return S_OK;
  }
  HRESULT get_ExportColumnHeader(VARIANT_BOOL* ExportColumnHeader) override {
    return Put(titles_, ExportColumnHeader);
  }
  HRESULT put_ExportHeaderFooter(VARIANT_BOOL ExportHeaderFooter) override {
    frame_ = ExportHeaderFooter;
    return S_OK;
  }
  HRESULT get_ExportHeaderFooter(VARIANT_BOOL* ExportHeaderFooter) override {
    return Put(frame_, ExportHeaderFooter);
  }
  HRESULT put_Header(BSTR Header) override { return PutText(Header, &header_); }
  HRESULT get_Header(BSTR* Header) override { return header_.CopyTo(Header); }
  HRESULT put_Footer(BSTR Footer) override { return PutText(Footer, &footer_); }
  HRESULT get_Footer(BSTR* Footer) override { return footer_.CopyTo(Footer); }
  HRESULT put_ExportedFieldColumn(IHostFields* Fields) override;
  HRESULT get_ExportedFieldColumn(IHostFields** Fields) override { return exportedFields_.CopyTo(Fields); }

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  template <class T>
  static HRESULT Put(T value, T* out) {
    if (!out) return E_INVALIDARG;
    *out = value;
    return S_OK;
  }
  static HRESULT PutText(BSTR text, com::String* target) {
    if (com::View(text).empty()) return E_INVALIDARG;
    *target = com::View(text);
    return S_OK;
  }

  com::Ref<IHostFields> sortFields_, exportedFields_;
  voskSurveyAsciiExportDelimiterType separator_ = voskSurveyAE_DT_Tabulator;
  voskSurveyAsciiLinearUnit unit_ = voskSurveyAscii_LU_Meter;  // changes nothing
  VARIANT_BOOL titles_ = VARIANT_TRUE, frame_ = VARIANT_TRUE;
  com::String header_, footer_;
};

// A field that knows its name and its type only.
HRESULT AddNamedField(std::u16string_view name, HostFieldType type, IHostFields* fields);

}  // namespace textport
