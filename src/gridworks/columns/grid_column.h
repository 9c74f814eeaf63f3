#pragma once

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
    return headerJustification_ = value, S_OK;
  }
  HRESULT get_HeaderJustification(HJustificationType* value) override {
    return Get(headerJustification_, value);
  }
  HRESULT put_Width(int32_t width) override;
  HRESULT get_Width(int32_t* width) override { return Get(width_, width); }
  HRESULT putref_CellTextFormat(ITextFormat* format) override { return format_ = format, S_OK; }
  HRESULT get_CellTextFormat(ITextFormat** format) override { return format_.CopyTo(format); }
  HRESULT get_CellEditInfo(IGridCellEdit** edit) override { return edit_.CopyTo(edit); }
  HRESULT putref_CellEditInfo(IGridCellEdit* edit) override { return edit_ = edit, S_OK; }
  HRESULT put_ImageList(int32_t list) override { return imageList_ = list, S_OK; }
  HRESULT get_ImageList(int32_t* list) override { return Get(imageList_, list); }
  HRESULT put_ImageJustification(HJustificationType value) override {
    return imageJustification_ = value, S_OK;
  }
  HRESULT get_ImageJustification(HJustificationType* value) override {
    return Get(imageJustification_, value);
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
