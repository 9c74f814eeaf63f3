/*
 * Holds one error slot per thread, which a new error overwrites and a read empties by moving it
 * out, and makes the plain error objects.
 */
#include "com/errors.h"

namespace com {

namespace {

class StandardError final : public ErrorObject<StandardError> {};

thread_local Ref<IErrorInfo> threadError;

}  // namespace

HRESULT GetErrorInfo(Ref<IErrorInfo>* error) {
  *error = std::move(threadError);
  return *error ? S_OK : S_FALSE;
}

void SetErrorInfo(IErrorInfo* error) { threadError = error; }

HRESULT CreateErrorInfo(Ref<ICreateErrorInfo>* error) {
  return StandardError::CreateInstance(nullptr, ICreateErrorInfo::iid, error->OutVoid());
}

}  // namespace com
