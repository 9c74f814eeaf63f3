/*
 * Runs a change of features as one named operation of the editor, with the reaction of the survey
 * links toned down if asked. EditFeatures picks the flag for the reaction, a KeptFlag sets it and
 * puts it back, and EditAndStop starts the operation, runs the work and stops or aborts it.
 */
#include "common/editing/editor_operation.h"

#include "com/errors.h"
#include "common/commands/survey_extensions.h"
#include "idl/host_application.h"
#include "idl/layerhost.h"

namespace common {

namespace {

// Keeps a flag of the links on the map while it lives.
template <class I>
class KeptFlag {
 public:
  KeptFlag(IUnknown* application, HRESULT (I::*get)(VARIANT_BOOL*), HRESULT (I::*put)(VARIANT_BOOL),
           VARIANT_BOOL value)
      : put_(put) {
    if (FAILED(FindSurveyExtension(application, CLSID_SurveyLinkExtension, &links_))) return;
    // If the old value can't be read or the new one not set, links_ is emptied so that the
    // destructor restores nothing. The edit still runs then, with the links reacting as usual.
    if (FAILED((links_.get()->*get)(&before_)) || FAILED((links_.get()->*put)(value))) links_.Reset();
  }
  KeptFlag(const KeptFlag&) = delete;
  KeptFlag& operator=(const KeptFlag&) = delete;
  ~KeptFlag() {
    if (links_) (links_.get()->*put_)(before_);
  }

 private:
  com::Ref<I> links_;
  HRESULT (I::*put_)(VARIANT_BOOL);
  VARIANT_BOOL before_ = VARIANT_FALSE;
};

HRESULT EditAndStop(IHostEditor* editor, std::u16string_view name, const std::function<HRESULT()>& edit) {
  // Outside the cleanup below: an operation that didn't start must not be aborted.
  RETURN_IF_FAILED(editor->StartOperation());
  HRESULT result = com::Guard(edit);
  // A failed stop is treated like failed work, so the operation is aborted in both cases.
  if (SUCCEEDED(result)) result = editor->StopOperation(com::String(name).get());
  if (FAILED(result)) {
    const com::ExpectedFailure keepTheReason;
    editor->AbortOperation();
  }
  return result;
}

}  // namespace

HRESULT EditFeatures(IHostEditor* editor, std::u16string_view name, LinkReaction reaction,
                     const std::function<HRESULT()>& edit) {
  if (!editor) return E_UNEXPECTED;
  com::Ref<IHostApplication> application;
  RETURN_IF_FAILED(editor->get_Application(application.Out()));
  if (reaction == LinkReaction::kNoNewLinks) {
    // Must be a named variable: it lives until EditAndStop has returned, so the flag still holds
    // while the operation is stopped or aborted. A temporary would restore it before the edit
    // began.
    const KeptFlag<ISurveyLinkExtension> autoLink(
        application, &ISurveyLinkExtension::get_AutoLinkDorovaVovere,
        &ISurveyLinkExtension::put_AutoLinkDorovaVovere, VARIANT_FALSE);
    return EditAndStop(editor, name, edit);
  }
  if (reaction == LinkReaction::kNone) {
    const KeptFlag<ISurveyLinkSuspend> suspended(application, &ISurveyLinkSuspend::get_Suspended,
                                                 &ISurveyLinkSuspend::put_Suspended, VARIANT_TRUE);
    return EditAndStop(editor, name, edit);
  }
  return EditAndStop(editor, name, edit);
}

}  // namespace common
