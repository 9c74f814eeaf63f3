#include "gridworks/columns/grid_column.h"

#include "gridworks/rows/grid_layout.h"

namespace gridworks {

HRESULT GridColumn::put_Width(int32_t width) {
  if (width != -1 && width < kSmallestSize) return E_INVALIDARG;
  return Put(&width_, width);
}

HRESULT GridColumn::Read(IStream* stream) {
  int32_t justification = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &width_));
  if (width_ < kSmallestSize) width_ = -1;
  RETURN_IF_FAILED(com::ReadValue(stream, &justification));
  headerJustification_ = static_cast<HJustificationType>(justification);
  RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &text_));
  RETURN_IF_FAILED(common::ReadObjectFromStream(stream, &edit_));
  return common::ReadObjectFromStream(stream, &format_);
}

HRESULT GridColumn::Write(IStream* stream, bool clearDirty) {
  RETURN_IF_FAILED(com::WriteValue(stream, width_));
  RETURN_IF_FAILED(com::WriteValue(stream, int32_t{headerJustification_}));
  RETURN_IF_FAILED(common::WriteBSTRToStream(stream, text_));
  RETURN_IF_FAILED(common::WriteObjectToStream(stream, clearDirty, edit_));
  return common::WriteObjectToStream(stream, clearDirty, format_);
}

HRESULT GridColumn::AddSize(uint64_t* size) {
  uint64_t edit = 0, format = 0;
  RETURN_IF_FAILED(common::GetObjectStreamSizeMax(edit_, &edit));
  RETURN_IF_FAILED(common::GetObjectStreamSizeMax(format_, &format));
  *size += 8 + common::GetBSTRStreamSize(text_) + edit + format;
  return S_OK;
}

}  // namespace gridworks
