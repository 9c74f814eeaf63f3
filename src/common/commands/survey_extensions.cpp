/*
 * Reaches the survey system's extensions in the map editor. An extension is found in two steps:
 * the application gives the system's own extension, which also manages the others, and that one is
 * asked for the class wanted. The other two functions have no hook and get the running system
 * extension by creating its class.
 */
#include "common/commands/survey_extensions.h"

#include "com/module.h"
#include "com/variant.h"
#include "common/identifiers.h"
#include "idl/host_application.h"
#include "idl/layerhost.h"

namespace common {

HRESULT FindSurveyExtension(IUnknown* hook, const CLSID& clsid, const IID& iid, void** extension) {
  const auto application = com::Query<IHostApplication>(hook);
  com::Ref<IHostIdentifier> id;
  com::Ref<IHostExtension> door, found;
  if (!application) return E_FAIL;
  RETURN_IF_FAILED(CreateUID(CLSID_CorvaneSurveyExtension, &id));
  RETURN_IF_FAILED(application->FindExtension(id, door.Out()));
  const auto manager = door.As<IHostExtensionManager>();
  if (!manager) return E_FAIL;
  // The same identifier object is used again, now for the extension wanted; the first search is
  // over by then.
  RETURN_IF_FAILED(SetUIDFromGuid(id, clsid));
  RETURN_IF_FAILED(manager->FindExtension(com::Variant(id.get()), found.Out()));
  // A success without an object and a missing interface both become E_FAIL, so callers have one
  // code for "not there".
  return found && SUCCEEDED(found->QueryInterface(iid, extension)) ? S_OK : E_FAIL;
}

com::Ref<IHostApplication> RunningMapEditor() {
  com::Ref<ICorvaneSurveyExtension> door;  // the running one
  com::Ref<IHostApplication> application;
  if (SUCCEEDED(com::CreateObject(CLSID_CorvaneSurveyExtension, &door)))
    door->get_Application(application.Out());
  return application;
}

bool SurveysAreEnabled() {
  com::Ref<IHostExtensionConfig> door;  // the running one
  // Starts as disabled and counts only if it was read, so outside the map editor or on a failed
  // call the answer is false.
  HostExtensionState state = hostExtensionDisabled;
  return SUCCEEDED(com::CreateObject(CLSID_CorvaneSurveyExtension, &door)) &&
         SUCCEEDED(door->get_State(&state)) && state == hostExtensionEnabled;
}

}  // namespace common
