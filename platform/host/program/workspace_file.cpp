/*
 * Opens and creates workspace files through COM factory objects and finds the survey extension
 * inside an open workspace. The results of creating, opening and finding go to Do together with a
 * phrase for the attempt, and Problem joins such a phrase with the text that Describe finds for
 * the result. OpenWorkspace lets FactoryFor choose the factory by asking about the file, while
 * CreateWorkspace goes straight to the local one.
 */
#include "host/program/workspace_file.h"

#include <cstdio>

#include "com/errors.h"
#include "com/module.h"
#include "com/variant.h"
#include "idl/host_identifier.h"
#include "os/text.h"

namespace host {

namespace {

// Prefers the description in the current COM error object. Without one, the code itself is written
// as eight hex digits, so E_FAIL becomes "Error 0x80004005."
std::string Describe(HRESULT result) {
  com::Ref<IErrorInfo> error;
  com::String description;
  if (com::GetErrorInfo(&error) == S_OK && error) error->GetDescription(description.Out());
  if (!description.empty()) return os::ToUtf8(description);
  char code[40];
  std::snprintf(code, sizeof code, "Error 0x%08X.", static_cast<uint32_t>(result));
  return code;
}

com::Ref<IHostWorkspaceFactory> FactoryFor(const os::Path& file) {
  com::Ref<IHostWorkspaceFactory> factory;
  // The server kind is asked first. If neither kind recognizes the file, the loop ends with the
  // local factory still held, so the caller has a factory to try and the failure comes from its
  // Open.
  for (const CLSID& kind : {CLSID_HostServerWorkspaceFactory, CLSID_HostLocalWorkspaceFactory}) {
    VARIANT_BOOL is = VARIANT_FALSE;
    Do("Workspaces can't be opened", com::CreateObject(kind, &factory));
    factory->IsWorkspace(com::String(file.text()).get(), &is);
    if (is) break;
  }
  return factory;
}

}  // namespace

Problem::Problem(const std::string& attempt, HRESULT result)
    : std::runtime_error(attempt + ": " + Describe(result)) {}

com::Ref<IHostWorkspace> OpenWorkspace(const os::Path& file) {
  com::Ref<IHostWorkspace> workspace;
  Do("'" + file.Native() + "' can't be opened",
     FactoryFor(file)->Open(com::String(file.text()).get(), nullptr, workspace.Out()));
  return workspace;
}

com::Ref<IHostWorkspace> CreateWorkspace(const os::Path& file) {
  com::Ref<IHostWorkspaceFactory> factory;
  com::Ref<IHostWorkspace> workspace;
  Do("Workspaces can't be created", com::CreateObject(CLSID_HostLocalWorkspaceFactory, &factory));
  Do("'" + file.Native() + "' can't be created",
     factory->Create(com::String(file.text()).get(), nullptr, workspace.Out()));
  return workspace;
}

com::Ref<ISurveyDatasetExtension> SurveyDatabaseOf(IHostWorkspace* workspace) {
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IUnknown> extension;
  Do("The survey database can't be found", com::CreateObject(CLSID_HostIdentifier, &clsid));
  clsid->put_Value(com::Variant(com::GuidText(CLSID_SurveyDatasetExtension)));
  Do("The survey database can't be found",
     com::Query<IHostWorkspaceExtensions>(workspace)->FindExtension(clsid, extension.Out()));
  const auto database = extension.As<ISurveyDatasetExtension>();
  // A plain runtime_error, since a missing interface leaves no HRESULT that Problem could
  // describe.
  if (!database) throw std::runtime_error("The survey database isn't registered.");
  return database;
}

}  // namespace host
