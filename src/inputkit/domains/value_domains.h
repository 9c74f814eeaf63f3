// The two domains that clients fill or type themselves.
#pragma once

#include "com/object.h"
#include "common/controls/code_list.h"
#include "idl/inputkit.h"

namespace inputkit {

// All values of one type, as the user writes them.
class SimpleValueDomain final : public com::Object<SimpleValueDomain, ISimpleValueDomain> {
 public:
  HRESULT FormatTip(BSTR* Tip) override;
  HRESULT get_VarType(int32_t* VarType) override;
  HRESULT put_VarType(int32_t VarType) override;
  HRESULT GetFirstCode(VARIANT StartCode, BSTR StartText, BSTR EndText, VARIANT_BOOL UseWildcard,
                       VARIANT* Code, BSTR* ExpandedText) override;
  HRESULT GetNextCode(VARIANT* Code, BSTR* ExpandedText) override;
  HRESULT GetText(VARIANT Code, BSTR* Text) override;
  HRESULT CodeValid(VARIANT Code, VARIANT_BOOL* CodeValid) override;

 private:
  int32_t type_ = VT_I4;
};

// A list of values. An open one (DomainFixed false) also takes every other value of its type.
class SimpleListValueDomain final : public com::Object<SimpleListValueDomain, ISimpleListValueDomain> {
 public:
  HRESULT FormatTip(BSTR* Tip) override;
  HRESULT get_VarType(int32_t* VarType) override;
  HRESULT put_VarType(int32_t VarType) override;
  HRESULT GetFirstCode(VARIANT StartCode, BSTR StartText, BSTR EndText, VARIANT_BOOL UseWildcard,
                       VARIANT* Code, BSTR* ExpandedText) override;
  HRESULT GetNextCode(VARIANT* Code, BSTR* ExpandedText) override;
  HRESULT GetText(VARIANT Code, BSTR* Text) override;
  HRESULT CodeValid(VARIANT Code, VARIANT_BOOL* CodeValid) override;
  HRESULT Next(VARIANT* Code, BSTR* Text) override;
  HRESULT Reset() override {
    codes_.Rewind();
    return S_OK;
  }
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_DomainFixed(VARIANT_BOOL* DomainFixed) override;
  HRESULT put_DomainFixed(VARIANT_BOOL DomainFixed) override;
  HRESULT put_CompareCase(VARIANT_BOOL CompareCase) override {
    compareCase_ = CompareCase;
    return S_OK;
  }
  HRESULT Add(VARIANT Code, BSTR Text) override;

 private:
  int32_t type_ = VT_I4;
  VARIANT_BOOL compareCase_ = VARIANT_FALSE;
  common::CodeList codes_;
  com::Ref<SimpleValueDomain> others_;  // of an open list
};

}  // namespace inputkit
