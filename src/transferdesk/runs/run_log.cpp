#include "transferdesk/runs/run_log.h"

#include "com/module.h"

namespace transferdesk {

RunLog::RunLog(IDataExchangeDef* definition) {
  com::String name;
  VARIANT_BOOL create = VARIANT_TRUE;
  (void)definition->GetLogFile(name.Out(), &create);
  wanted_ = create == VARIANT_TRUE;
  path_ = os::Path(name.view());
}

HRESULT RunLog::OpenFor(ISurveyConverter* converter) {
  if (!wanted_) return S_OK;
  RETURN_IF_FAILED(com::CreateObject(CLSID_LogFile, &log_));
  if (path_.empty()) {
    (void)log_->CreateTemporaryLogFile();
  } else {
    (void)log_->put_LogFilename(com::String(path_.text()).get());
  }
  (void)log_->OpenLogFile();
  (void)converter->putref_LogFile(log_);
  return S_OK;
}

void RunLog::Close() {
  if (log_) (void)log_->CloseLogFile();
  log_.Reset();
}

}  // namespace transferdesk
