#include "host/application/failure.h"

#include <cstdio>

#include "com/errors.h"
#include "os/text.h"

namespace host {

std::u16string FailureText(HRESULT result) {
  com::Ref<IErrorInfo> error;
  com::String description;
  if (com::GetErrorInfo(&error) == S_OK && error) error->GetDescription(description.Out());
  if (!description.empty()) return description.str();
  if (result == REGDB_E_CLASSNOTREG) return u"It needs a component that isn't installed.";
  char code[40];
  std::snprintf(code, sizeof code, "Error 0x%08X.", static_cast<uint32_t>(result));
  return os::FromUtf8(code);
}

HRESULT Fail(HRESULT result, std::u16string_view description) {
  com::Ref<ICreateErrorInfo> error;
  if (SUCCEEDED(com::CreateErrorInfo(&error))) {
    error->SetDescription(std::u16string(description).c_str());
    com::SetErrorInfo(error.As<IErrorInfo>());
  }
  return result;
}

HRESULT ResultOf(const os::Status& status) {
  return status.ok() ? S_OK : Fail(com::ResultOf(status), status.message());
}

}  // namespace host
