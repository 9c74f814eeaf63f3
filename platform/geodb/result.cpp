/*
 * Turns database errors into result codes and converts texts between UTF-8 and COM strings. Run
 * catches a DatabaseError and passes it to ResultOf, which leaves the message in the thread's
 * error information and takes the code from CodeOf. Other exceptions don't come through here.
 */
#include "geodb/result.h"

#include "com/errors.h"
#include "idl/host_workspace.h"
#include "os/paths.h"
#include "os/text.h"

namespace geodb {
namespace {

HRESULT CodeOf(Fault fault) {
  switch (fault) {
    case Fault::kBusy:
      return HOST_E_VERSION_BUSY;
    case Fault::kReadOnly:
      return E_ACCESSDENIED;
    case Fault::kMissing:
      return HRESULT_FROM_WIN32(2);
    case Fault::kExists:
      return HRESULT_FROM_WIN32(80);
    case Fault::kForeign:
      return HRESULT_FROM_WIN32(1006);
    case Fault::kDamaged:
      return HRESULT_FROM_WIN32(1009);
    // Both give the same code, so only the message tells them apart.
    case Fault::kSyntax:
    case Fault::kValue:
      return E_INVALIDARG;
    case Fault::kConflict:
      return HOST_E_EDITS_CONFLICT;
    case Fault::kVersionMoved:
      return HOST_E_VERSION_MOVED;
    case Fault::kNotVersioned:
      return HOST_E_TABLE_NOT_VERSIONED;
    case Fault::kFailed:
      return HRESULT_FROM_WIN32(31);
    default:
      return E_FAIL;
  }
}

}  // namespace

HRESULT ResultOf(const DatabaseError& error) {
  com::Ref<ICreateErrorInfo> information;
  // If no error object can be made, just the words are lost; the caller still gets the code.
  if (SUCCEEDED(com::CreateErrorInfo(&information))) {
    information->SetDescription(os::FromUtf8(error.what()).c_str());
    com::SetErrorInfo(information.As<IErrorInfo>());
  }
  return CodeOf(error.fault());
}

std::string ToUtf8(std::u16string_view text) { return os::ToUtf8(text); }

com::String ToText(std::string_view text) { return com::String(os::FromUtf8(text)); }

com::String PathText(std::string_view path) { return com::String(os::Path::FromNative(path).text()); }

}  // namespace geodb
