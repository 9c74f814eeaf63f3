// Error information: what a failing member tells about its
// failure, kept for the thread until somebody takes it.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"

struct IErrorInfo : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1CF2B120-547D-101B-8E65-08002B2BD119}"_guid;
  virtual HRESULT GetGUID(GUID* guid) = 0;  // the interface that failed
  virtual HRESULT GetSource(BSTR* source) = 0;
  virtual HRESULT GetDescription(BSTR* description) = 0;
  virtual HRESULT GetHelpFile(BSTR* file) = 0;
  virtual HRESULT GetHelpContext(uint32_t* context) = 0;
};

struct ICreateErrorInfo : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{22F03340-547D-101B-8E65-08002B2BD119}"_guid;
  virtual HRESULT SetGUID(const GUID& guid) = 0;
  virtual HRESULT SetSource(const char16_t* source) = 0;  // null clears a text
  virtual HRESULT SetDescription(const char16_t* description) = 0;
  virtual HRESULT SetHelpFile(const char16_t* file) = 0;
  virtual HRESULT SetHelpContext(uint32_t context) = 0;
};

struct ISupportErrorInfo : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DF0B3D60-548F-101B-8E65-08002B2BD119}"_guid;
  virtual HRESULT InterfaceSupportsErrorInfo(const GUID& iid) = 0;  // S_OK yes, S_FALSE no
};

namespace com {

// Takes the thread's error: it has none afterwards. S_FALSE when it had none before.
COM_EXPORT HRESULT GetErrorInfo(Ref<IErrorInfo>* error);
COM_EXPORT void SetErrorInfo(IErrorInfo* error);  // null clears
COM_EXPORT HRESULT CreateErrorInfo(Ref<ICreateErrorInfo>* error);

// Around calls that may well fail: what they tell about it doesn't stay, what stood there before does.
class ExpectedFailure {
 public:
  ExpectedFailure() { GetErrorInfo(&before_); }
  ~ExpectedFailure() { SetErrorInfo(before_); }
  ExpectedFailure(const ExpectedFailure&) = delete;
  ExpectedFailure& operator=(const ExpectedFailure&) = delete;

 private:
  Ref<IErrorInfo> before_;
};

// Listed among a class's interfaces: error information comes with failures of `I...`, or of none.
//   class Survey final : public com::Object<Survey, ISurvey, com::ReportsErrors<ISurvey>>
template <class... I>
struct ReportsErrors : ISupportErrorInfo {
  HRESULT InterfaceSupportsErrorInfo(const GUID& iid) final {
    return (false || ... || (I::iid == iid)) ? S_OK : S_FALSE;
  }
};

// An error object; `More` are what a kind of its own answers besides.
template <class Self, class... More>
class ErrorObject : public Object<Self, IErrorInfo, ICreateErrorInfo, More...> {
 public:
  HRESULT GetGUID(GUID* guid) final { return Answer(guid_, guid); }
  HRESULT GetSource(BSTR* source) final { return HandOut(source_, source); }
  HRESULT GetDescription(BSTR* description) final { return HandOut(description_, description); }
  HRESULT GetHelpFile(BSTR* file) final { return HandOut(helpFile_, file); }
  HRESULT GetHelpContext(uint32_t* context) final { return Answer(helpContext_, context); }

  HRESULT SetGUID(const GUID& guid) final {
    guid_ = guid;
    return S_OK;
  }
  HRESULT SetSource(const char16_t* source) final {
    source_ = source;
    return S_OK;
  }
  HRESULT SetDescription(const char16_t* description) final {
    description_ = description;
    return S_OK;
  }
  HRESULT SetHelpFile(const char16_t* file) final {
    helpFile_ = file;
    return S_OK;
  }
  HRESULT SetHelpContext(uint32_t context) final {
    helpContext_ = context;
    return S_OK;
  }

 private:
  // Readers of error objects may rely on a text being there.
  static HRESULT HandOut(const String& text, BSTR* out) {
    if (!out) return E_POINTER;
    *out = AllocateText(text);
    return *out ? S_OK : E_OUTOFMEMORY;
  }

  GUID guid_;
  String source_, description_, helpFile_;
  uint32_t helpContext_ = 0;
};

}  // namespace com
