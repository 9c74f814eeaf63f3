#include "transfercore/log_file.h"

#include "os/text.h"

namespace transfercore {
namespace {

constexpr std::size_t kBuffer = 1 << 16;

std::u16string_view Prefix(voskSurveyLogFileMessageType type) {
  switch (type) {
    case voskSurveyLFMInformation:
      return u"INFO: ";
    case voskSurveyLFMWarning:
      return u"WARNING: ";
    case voskSurveyLFMError:
      return u"ERROR: ";
    case voskSurveyLFMInternalError:
      return u"INTERNAL ERROR: ";
  }
  return {};
}

}  // namespace

HRESULT LogFile::put_LogFilename(BSTR Filename) {
  if (file_.is_open()) return E_FAIL;
  name_ = com::View(Filename);
  return S_OK;
}

HRESULT LogFile::CreateTemporaryLogFile() {
  return com::Guard([&]() -> HRESULT {
    const os::Path folder = os::TemporaryFolder();
    if (folder.empty()) return E_FAIL;
    const os::Path path = folder / os::Path(u"Transfercore.log");
    (void)os::DeleteFile(path);
    name_ = path.text();
    return S_OK;
  });
}

HRESULT LogFile::OpenLogFile() {
  if (file_.is_open()) return S_OK;
  if (name_.empty()) return E_FAIL;
  return com::Guard([&] {
    return file_.Open(os::Path(name_.view()), os::Access::ReadWrite, os::OpenMode::CreateAlways).ok()
               ? S_OK
               : E_FAIL;
  });
}

HRESULT LogFile::Flush() {
  const os::Status status = file_.Write({reinterpret_cast<const uint8_t*>(waiting_.data()), waiting_.size()});
  waiting_.clear();
  return status.ok() ? S_OK : E_FAIL;
}

HRESULT LogFile::CloseLogFile() {
  if (!file_.is_open()) return S_OK;
  const HRESULT written = Flush();
  file_.Close();
  return written;
}

HRESULT LogFile::WriteMessage(BSTR Message, voskSurveyLogFileMessageType MessageType) {
  if (!file_.is_open()) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    std::u16string entry(Prefix(MessageType));
    entry += com::View(Message);
    if (!com::View(Message).ends_with(u'\n')) entry += u'\n';
    waiting_ += os::ToCrLf(os::ToAnsi(entry));
    return waiting_.size() < kBuffer ? S_OK : Flush();
  });
}

}  // namespace transfercore
