#pragma once

#include "com/errors.h"
#include "com/module.h"
#include "idl/transfercore.h"
#include "os/resources.h"

namespace portnames {

struct NameSpec {
  CLSID converter;
  int name, description;                                // strings of the converter
  int formatName, formatDescription, formatFileFilter;  // and of its format
};

// What a text property answers for a string; an empty one is null.
inline HRESULT CopyString(int number, BSTR* out) {
  if (!out) return E_INVALIDARG;
  *out = nullptr;
  const std::u16string text = os::Text(number);
  return text.empty() ? S_OK : com::CopyText(text, out);
}

// The format that a name tells about. It is no face of the name, since both have a name and a description,
// but an object of its own that lives as long as the name.
class FormatName final : public ISurveyFormatName {
 public:
  FormatName(IUnknown* owner, const NameSpec& spec) : owner_(owner), spec_(spec) {}
  FormatName(const FormatName&) = delete;
  FormatName& operator=(const FormatName&) = delete;

  HRESULT QueryInterface(const GUID& iid, void** object) override {
    if (!object) return E_POINTER;
    const bool own = iid == IUnknown::iid || iid == ISurveyFormatName::iid;
    *object = own ? this : nullptr;
    if (!own) return E_NOINTERFACE;
    AddRef();
    return S_OK;
  }
  uint32_t AddRef() override { return owner_->AddRef(); }
  uint32_t Release() override { return owner_->Release(); }

  HRESULT get_Name(BSTR* Name) override { return CopyString(spec_.formatName, Name); }
  HRESULT get_Description(BSTR* Description) override {
    return CopyString(spec_.formatDescription, Description);
  }
  HRESULT get_DefaultFileFilter(BSTR* DefaultFileFilter) override {
    return CopyString(spec_.formatFileFilter, DefaultFileFilter);
  }

 private:
  IUnknown* owner_;
  const NameSpec& spec_;
};

// A converter as lists show it. `Marker` is an interface without members that tells which one.
template <class Marker, const NameSpec& spec>
class ConverterName final : public com::Object<ConverterName<Marker, spec>, Marker, ISurveyConverterName,
                                               com::ReportsErrors<Marker>> {
 public:
  void* FindFace(const GUID& iid) {
    return iid == ISurveyFormatName::iid ? static_cast<ISurveyFormatName*>(&format_) : nullptr;
  }

  HRESULT get_Name(BSTR* Name) override { return CopyString(spec.name, Name); }
  HRESULT get_Description(BSTR* Description) override { return CopyString(spec.description, Description); }
  // The same one for the name's whole life. E_FAIL: it isn't installed; the next call tries again.
  HRESULT get_SurveyConverter(ISurveyConverter** SurveyConverter) override {
    if (!SurveyConverter) return E_POINTER;
    *SurveyConverter = nullptr;
    if (!converter_) com::CreateObject(spec.converter, &converter_);
    return converter_ ? converter_.CopyTo(SurveyConverter) : E_FAIL;
  }

 private:
  FormatName format_{this->Unknown(), spec};
  com::Ref<ISurveyConverter> converter_;
};

}  // namespace portnames
