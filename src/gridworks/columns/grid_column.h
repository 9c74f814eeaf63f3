#pragma once

#include "com/answer.h"
#include "gridworks/columns/stored_object.h"
#include "idl/gridworks.h"

namespace gridworks {

// Stored: i32 width, i32 header justification, text header, object edit information, object text format.
// Images aren't stored.
class GridColumn final : public StoredObject<GridColumn, CLSID_GridColumn, IGridColumn> {
 public:
  HRESULT put_HeaderText(BSTR text) override { return Put(&text_, com::String(com::View(text))); }
  HRESULT get_HeaderText(BSTR* text) override { return text_.CopyTo(text); }
  HRESULT put_HeaderJustification(HJustificationType value) override {
    headerJustification_ = value;
    return S_OK;
  }
  HRESULT get_HeaderJustification(HJustificationType* value) override {
    return com::Answer(headerJustification_, value);
  }
  HRESULT put_Width(int32_t width) override;
  HRESULT get_Width(int32_t* width) override { return com::Answer(width_, width); }
  HRESULT putref_CellTextFormat(ITextFormat* format) override {
    format_ = format;
    return S_OK;
  }
  HRESULT get_CellTextFormat(ITextFormat** format) override { return format_.CopyTo(format); }
  HRESULT get_CellEditInfo(IGridCellEdit** edit) override { return edit_.CopyTo(edit); }
  HRESULT putref_CellEditInfo(IGridCellEdit* edit) override {
    edit_ = edit;
    return S_OK;
  }
  HRESULT put_ImageList(int32_t list) override {
    imageList_ = list;
    return S_OK;
  }
  HRESULT get_ImageList(int32_t* list) override { return com::Answer(imageList_, list); }
  HRESULT put_ImageJustification(HJustificationType value) override {
    imageJustification_ = value;
    return S_OK;
  }
  HRESULT get_ImageJustification(HJustificationType* value) override {
    return com::Answer(imageJustification_, value);
  }

 private:
  HRESULT Read(IStream* stream) override;
  HRESULT Write(IStream* stream, bool clearDirty) override;
  HRESULT AddSize(uint64_t* size) override;

  com::String text_;
  int32_t width_ = -1;
  HJustificationType headerJustification_ = hjLeft;
  HJustificationType imageJustification_ = hjLeft;
  int32_t imageList_ = 0;  // the client's
  com::Ref<IGridCellEdit> edit_;
  com::Ref<ITextFormat> format_;
};

}  // namespace gridworks
