/*
 * Opens or creates a workspace file and lists the datasets in it. A path goes to a factory, which
 * yields the workspace; DatasetsOf then takes that workspace, reaches its survey extension through
 * SurveyDatabaseOf and gathers names from both. No function here returns an error code, so callers
 * must be ready to catch Problem or, for a missing extension, a plain runtime_error.
 */
#include "program/workspace_file.h"

#include "com/module.h"
#include "com/variant.h"
#include "host/application/failure.h"
#include "idl/host_identifier.h"
#include "os/text.h"

namespace program {

namespace {

// Asks the server factory first, then the local one, and stops at the first that claims the path.
// If neither does, the local factory is returned all the same, and a failure then comes from Open,
// with the file's name in its message.
com::Ref<IHostWorkspaceFactory> FactoryFor(const os::Path& file) {
  com::Ref<IHostWorkspaceFactory> factory;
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
    : std::runtime_error(attempt + ": " + os::ToUtf8(host::FailureText(result))) {}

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
  // The search can succeed without giving this interface. There is no failed HRESULT to quote
  // then, hence no Problem.
  if (!database) throw std::runtime_error("The survey database isn't registered.");
  return database;
}

std::vector<com::Ref<IHostName>> DatasetsOf(IHostWorkspace* workspace) {
  std::vector<com::Ref<IHostName>> names;
  com::Ref<IHostEnumDatasetName> surveys, classes;
  Do("The survey datasets can't be read", SurveyDatabaseOf(workspace)->get_SurveyDatasetNames(surveys.Out()));
  Do("The feature classes can't be read",
     workspace->get_DatasetNames(hostDatasetFeatureClass, classes.Out()));
  for (const com::Ref<IHostEnumDatasetName>& some : {surveys, classes}) {
    // S_FALSE, the usual end of a COM enumeration, passes SUCCEEDED, so the result is compared
    // with S_OK itself.
    for (com::Ref<IHostDatasetName> dataset; some && some->Next(dataset.Out()) == S_OK && dataset;) {
      if (const auto name = dataset.As<IHostName>()) names.push_back(name);
    }
  }
  return names;
}

}  // namespace program
