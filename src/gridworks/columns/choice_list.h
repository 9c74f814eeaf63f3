#pragma once

#include "com/answer.h"
#include "common/controls/code_list.h"
#include "gridworks/columns/stored_object.h"
#include "idl/gridworks.h"

namespace gridworks {

// The codes that a cell may have, with their texts, ordered by code. Completes what is typed.
//
// Stored: i16 case matters, i16 only listed codes, i32 rows of the drop-down list, i32 number of codes,
// each a value and a text.
class ChoiceList final : public StoredObject<ChoiceList, CLSID_GridCellEditComboBox, IGridCellEditComboBox> {
 public:
  HRESULT get_CtlType(InPlaceCtlType* type) override { return com::Answer(ipComboBox, type); }
  HRESULT put_DomainFixed(VARIANT_BOOL fixed) override { return Put(&fixed_, fixed); }
  HRESULT get_DomainFixed(VARIANT_BOOL* fixed) override { return com::Answer(fixed_, fixed); }
  HRESULT GetFirstCode(VARIANT startCode, BSTR startText, BSTR endText, VARIANT_BOOL useWildcard,
                       VARIANT* code, BSTR* expandedText) override;
  HRESULT GetNextCode(VARIANT* code, BSTR* expandedText) override;
  HRESULT GetText(VARIANT code, BSTR* text) override;
  HRESULT CodeValid(VARIANT code, VARIANT_BOOL* valid) override;
  HRESULT Next(VARIANT* code, BSTR* text) override;
  HRESULT Reset() override {
    codes_.Rewind();
    return S_OK;
  }
  HRESULT get_Count(int32_t* count) override {
    return com::Answer(static_cast<int32_t>(codes_.size()), count);
  }
  HRESULT put_CompareCase(VARIANT_BOOL compareCase) override { return Put(&compareCase_, compareCase); }
  HRESULT Add(VARIANT code, BSTR text) override;
  HRESULT put_ListHeight(int32_t rows) override {
    return rows < 1 || rows > 200 ? E_INVALIDARG : Put(&listHeight_, rows);
  }
  HRESULT get_ListHeight(int32_t* rows) override { return com::Answer(listHeight_, rows); }

 private:
  static HRESULT Answer(const common::CodeList::Entry* found, VARIANT* code, BSTR* text);
  HRESULT Read(IStream* stream) override;
  HRESULT Write(IStream* stream, bool clearDirty) override;
  HRESULT AddSize(uint64_t* size) override;

  VARIANT_BOOL compareCase_ = VARIANT_FALSE;
  VARIANT_BOOL fixed_ = VARIANT_TRUE;
  int32_t listHeight_ = 8;
  common::CodeList codes_;
};

}  // namespace gridworks
