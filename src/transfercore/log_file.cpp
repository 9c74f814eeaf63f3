/*
 * Writes log messages through a buffer in memory, which goes to the file when it is full and on
 * closing. The name must be set before OpenLogFile, which replaces an existing file. The text
 * starts as ANSI; the first message that ANSI can't hold makes TurnToUnicode convert all that was
 * written so far, and the rest follows as UTF-8.
 */
#include "transfercore/log_file.h"

#include "os/text.h"

namespace transfercore {
namespace {

// A threshold and not a limit: the message that reaches it is still added whole and then written
// with the others.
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
    isUnicode_ = false;
    isWhole_ = true;
    return file_.Open(os::Path(name_.view()), os::Access::ReadWrite, os::OpenMode::CreateAlways).ok()
               ? S_OK
               : E_FAIL;
  });
}

// The buffer is emptied even if writing fails. `isWhole_` remembers the loss, so that CloseLogFile
// can report it.
HRESULT LogFile::Flush() {
  const os::Status status = file_.Write({reinterpret_cast<const uint8_t*>(waiting_.data()), waiting_.size()});
  waiting_.clear();
  isWhole_ = isWhole_ && status.ok();
  return status.ok() ? S_OK : E_FAIL;
}

// Flush comes first, so that the file holds everything to convert. The converted text waits in the
// buffer and the position is back at 0, so the next Flush overwrites the old bytes. Line ends are
// CR LF already and aren't converted again.
HRESULT LogFile::TurnToUnicode() {
  RETURN_IF_FAILED(Flush());
  std::string written(static_cast<std::size_t>(file_.Size()), '\0');
  std::size_t read = 0;
  if (!file_.Seek(0).ok() ||
      !file_.Read({reinterpret_cast<uint8_t*>(written.data()), written.size()}, &read).ok() ||
      read != written.size() || !file_.Seek(0).ok())
    return E_FAIL;
  waiting_ = "\xEF\xBB\xBF" + os::ToUtf8(os::FromAnsi(written));
  isUnicode_ = true;
  return S_OK;
}

HRESULT LogFile::CloseLogFile() {
  if (!file_.is_open()) return S_OK;
  Flush();
  file_.Close();
  return isWhole_ ? S_OK : E_FAIL;
}

HRESULT LogFile::WriteMessage(BSTR Message, voskSurveyLogFileMessageType MessageType) {
  if (!file_.is_open()) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    std::u16string entry(Prefix(MessageType));
    entry += com::View(Message);
    if (!com::View(Message).ends_with(u'\n')) entry += u'\n';
    bool lossy = false;
    std::string bytes = os::ToAnsi(entry, &lossy);
    if (lossy && !isUnicode_) RETURN_IF_FAILED(TurnToUnicode());
    // The entry is encoded anew from its UTF-16 text, since the ANSI bytes may have lost letters.
    if (isUnicode_) bytes = os::ToUtf8(entry);
    waiting_ += os::ToCrLf(bytes);
    return waiting_.size() < kBuffer ? S_OK : Flush();
  });
}

}  // namespace transfercore
