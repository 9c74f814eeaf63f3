// Reporting failures: a member that fails leaves an error object
// on the thread and returns the failure's code.
//
//   return common::ReportErrorWithProgID(E_INVALIDARG, CLSID_SurveyClass, ISurveyClass::iid, IDS_BAD_NAME);
//
// Texts by number are those of the calling deliverable.
#pragma once

#include <string>
#include <string_view>

#include "com/errors.h"

namespace common {

struct ErrorExtras {
  bool extended = false;     // an ErrorInfoEx, which can carry an object
  uint32_t helpContext = 0;  // help needs both, context and file
  std::u16string_view helpFile = {};
};

// Always return `result`. A null class id or one without ProgID leaves the error without a source.
HRESULT ReportErrorWithProgID(HRESULT result, const CLSID& clsid, const IID& iid, int textId,
                              const ErrorExtras& extras = {});
HRESULT ReportErrorTextWithProgID(HRESULT result, const CLSID& clsid, const IID& iid,
                                  std::u16string_view description, const ErrorExtras& extras = {});
// Returns the failure to make an error object, if that fails.
HRESULT ReportError(HRESULT result, std::u16string_view source, const IID& iid,
                    std::u16string_view description, const ErrorExtras& extras = {});

// Chain a new error to the one on the thread, which stays when that fails.
HRESULT AppendErrorInfo(std::u16string_view source, const IID& iid, std::u16string_view description,
                        const ErrorExtras& extras = {});
HRESULT AppendErrorWithProgID(const CLSID& clsid, const IID& iid, int textId, const ErrorExtras& extras = {});
HRESULT AppendErrorTextWithProgID(const CLSID& clsid, const IID& iid, std::u16string_view description,
                                  const ErrorExtras& extras = {});

HRESULT CreateErrorInfoEx(std::u16string_view source, const IID& iid, std::u16string_view description,
                          const ErrorExtras& extras, com::Ref<IErrorInfo>* error);

bool SupportsErrorInfo(IUnknown* object, const IID& iid);
// Takes the thread's error when `object` reports errors of `iid`. S_FALSE: there is none.
HRESULT GetSupportedErrorInfo(IUnknown* object, const IID& iid, com::Ref<IErrorInfo>* error);

// For people: the error's own description, or those of a chain, a line for each.
std::u16string DescribeErrorInfo(IErrorInfo* error);

}  // namespace common
