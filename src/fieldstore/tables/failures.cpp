/*
 * Picks the error text for an HRESULT: five known codes have fixed resource texts, and any other
 * code prefers the description of an error object already pending.
 */
#include "fieldstore/tables/failures.h"

#include "com/errors.h"
#include "common/errors.h"
#include "fieldstore/resource_ids.h"

namespace fieldstore {

HRESULT ReportComError(HRESULT result, const CLSID& clsid, const IID& iid) {
  const int text = result == E_NOTIMPL       ? IDS_NOT_IMPLEMENTED
                   : result == E_NOINTERFACE ? IDS_NO_INTERFACE
                   : result == E_POINTER     ? IDS_INVALID_POINTER
                   : result == E_OUTOFMEMORY ? IDS_OUT_OF_MEMORY
                   : result == E_INVALIDARG  ? IDS_INVALID_ARGUMENT
                                             : IDS_UNEXPECTED;
  com::Ref<IErrorInfo> cause;
  // E_FAIL, for example, gets here, while E_POINTER keeps its fixed text even when an error object
  // is pending. Without a description the general text is used.
  if (text == IDS_UNEXPECTED && com::GetErrorInfo(&cause) == S_OK) {
    const std::u16string description = common::DescribeErrorInfo(cause);
    if (!description.empty()) return common::ReportErrorTextWithProgID(result, clsid, iid, description);
  }
  return common::ReportErrorWithProgID(result, clsid, iid, text);
}

}  // namespace fieldstore
