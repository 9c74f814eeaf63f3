// The system's extensions in the map editor (the survey editor, the computation network, ...), as commands
// look for them when the host creates them.
#pragma once

#include "com/ref.h"
#include "com/result.h"

struct IHostApplication;

namespace common {

// `hook` is what the command got: the application. E_FAIL: it doesn't run there, or lacks the interface.
HRESULT FindSurveyExtension(IUnknown* hook, const CLSID& clsid, const IID& iid, void** extension);
template <class I>
HRESULT FindSurveyExtension(IUnknown* hook, const CLSID& clsid, com::Ref<I>* extension) {
  return FindSurveyExtension(hook, clsid, I::iid, extension->OutVoid());
}

// The map editor, for those whom nobody tells it; null in the catalog.
com::Ref<IHostApplication> RunningMapEditor();

// The user hasn't switched the system off in the map editor.
bool SurveysAreEnabled();

}  // namespace common
