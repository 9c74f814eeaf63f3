/*
 * Carries the log of a run from the definition's wish to the hint in the closing message. OpenFor
 * may replace the chosen name with that of a temporary file, and closing can still reveal that
 * writing failed, so Hint tells the whole truth only after both.
 */
#include "transferdesk/runs/run_log.h"

#include "com/module.h"
#include "os/resources.h"
#include "transferdesk/resource_ids.h"

namespace transferdesk {

RunLog::RunLog(IDataExchangeDef* definition) {
  com::String name;
  VARIANT_BOOL create = VARIANT_TRUE;
  definition->GetLogFile(name.Out(), &create);
  wanted_ = create == VARIANT_TRUE;
  path_ = os::Path(name.view());
}

std::u16string RunLog::Hint(int text) const {
  std::u16string hint(os::Text(text));
  if (!wanted_) return hint + os::Text(IDS_LOG_NOT_WANTED);
  if (!path_.empty()) hint += u"\n" + path_.text();
  if (!isWhole_) hint += os::Text(IDS_LOG_NOT_WRITTEN);
  return hint;
}

HRESULT RunLog::OpenFor(ISurveyConverter* converter) {
  if (!wanted_) return S_OK;
  RETURN_IF_FAILED(com::CreateObject(CLSID_LogFile, &log_));
  log_->put_LogFilename(com::String(path_.text()).get());
  if (FAILED(log_->OpenLogFile())) {  // no name, or nothing can be written there
    com::String name;
    log_->CreateTemporaryLogFile();
    // A second failure doesn't end the run, it only makes Hint say that the log was not written.
    isWhole_ = SUCCEEDED(log_->OpenLogFile());
    log_->get_LogFilename(name.Out());
    path_ = os::Path(name.view());
  }
  converter->putref_LogFile(log_);
  return S_OK;
}

void RunLog::Close() {
  // The close stands before the old flag, so it runs even when opening has failed.
  if (log_) isWhole_ = SUCCEEDED(log_->CloseLogFile()) && isWhole_;
  log_.Reset();
}

}  // namespace transferdesk
