#pragma once

#include "com/errors.h"

namespace linkwright {

// Work on many features goes on after a failure; the first one is told in the end, with its text.
class FirstFailure {
 public:
  void Note(HRESULT result) {
    if (SUCCEEDED(result) || FAILED(result_)) return;
    result_ = result;
    com::GetErrorInfo(&error_);
  }
  HRESULT Tell() const {
    if (FAILED(result_)) com::SetErrorInfo(error_);
    return result_;
  }

 private:
  HRESULT result_ = S_OK;
  com::Ref<IErrorInfo> error_;
};

}  // namespace linkwright
