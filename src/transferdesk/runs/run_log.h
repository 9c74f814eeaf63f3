#pragma once

#include <string>

#include "com/ref.h"
#include "idl/transfercore.h"
#include "idl/transferdesk.h"
#include "os/paths.h"

namespace transferdesk {

// The log of one run, if the definition wants one. It is closed before the user is sent to it.
class RunLog {
 public:
  explicit RunLog(IDataExchangeDef* definition);
  ~RunLog() { Close(); }
  RunLog(const RunLog&) = delete;
  RunLog& operator=(const RunLog&) = delete;

  bool wanted() const { return wanted_; }
  const os::Path& path() const { return path_; }
  std::u16string Hint(int text) const;  // that sends the user to the log, and where that is
  HRESULT OpenFor(ISurveyConverter* converter);
  void Close();

 private:
  os::Path path_;  // empty until it is open: a temporary file
  bool wanted_ = true, isWhole_ = true;
  com::Ref<ILogFile> log_;
};

}  // namespace transferdesk
