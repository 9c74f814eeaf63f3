#pragma once

#include <string>

#include "com/errors.h"
#include "idl/transfercore.h"
#include "os/files.h"

namespace transfercore {

// A text file: for each message its kind, as "WARNING: ", the text and CR LF. It is in the ANSI code page, or
// in UTF-8 with its mark as soon as a name has letters beyond that.
class LogFile final : public com::Object<LogFile, ILogFile, com::ReportsErrors<ILogFile>> {
 public:
  void FinalRelease() { CloseLogFile(); }

  HRESULT get_LogFilename(BSTR* Filename) override { return name_.CopyTo(Filename); }
  HRESULT put_LogFilename(BSTR Filename) override;
  HRESULT CreateTemporaryLogFile() override;
  HRESULT OpenLogFile() override;
  HRESULT CloseLogFile() override;
  HRESULT WriteMessage(BSTR Message, voskSurveyLogFileMessageType MessageType) override;

 private:
  HRESULT Flush();
  HRESULT TurnToUnicode();

  com::String name_;
  os::File file_;
  std::string waiting_;  // not written yet
  bool isUnicode_ = false, isWhole_ = true;
};

}  // namespace transfercore
