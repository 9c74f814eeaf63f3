/*
 * Opens surveys and folders by way of their container and lists what a folder holds. OpenContainer
 * yields the dataset or, if there is a path, the folder it leads to, and Open asks that container
 * for the item by name. A folder's lists open only the workspace and search its rows by the
 * folder's full path, so neither dataset nor folder is opened.
 */
#include "fieldstore/names/survey_names.h"

#include "com/answer.h"
#include "fieldstore/names/name_lists.h"
#include "fieldstore/tables/folder_paths.h"

namespace fieldstore {

template <class Self, const CLSID& clsid, class Face>
HRESULT PathName<Self, clsid, Face>::OpenContainer(com::Ref<IUnknown>* container) const {
  RETURN_IF_FAILED(this->OpenDataset(container));
  // An item at the top has no path, and the dataset itself is its container.
  if (path_.empty()) return S_OK;
  com::Ref<ISurveyFolder> folder;
  // The walk starts at the dataset just opened; the folder found then takes its place in
  // container.
  RETURN_IF_FAILED(com::Guard([&] { return ResolveFolderPath(*container, path_, &folder); }));
  if (!folder) return E_FAIL;
  *container = folder;
  return S_OK;
}

HRESULT SurveyName::Open(IUnknown** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  com::Ref<IUnknown> container;
  RETURN_IF_FAILED(OpenContainer(&container));
  // Dataset and folder are both asked for this interface, so the code below need not know which
  // one it has.
  const com::Ref<ISurveyContainer> surveys = container.As<ISurveyContainer>();
  if (!surveys) return E_UNEXPECTED;
  com::Ref<ISurvey> survey;
  RETURN_IF_FAILED(surveys->get_SurveyByName(name_.get(), survey.Out()));
  return survey.CopyTo(Object);
}

HRESULT SurveyName::get_Type(HostDatasetType* Type) { return com::Answer(hostDatasetSurveyItem, Type); }

// Succeeds with a null enumerator, unlike SurveyClassName, which gives an empty one. Callers have
// to test the pointer.
HRESULT SurveyName::get_SubsetNames(IHostEnumDatasetName** Names) {
  if (!Names) return E_POINTER;
  *Names = nullptr;
  return S_OK;
}

HRESULT SurveyFolderName::Open(IUnknown** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  com::Ref<IUnknown> container;
  RETURN_IF_FAILED(OpenContainer(&container));
  const com::Ref<ISurveyFolderContainer> folders = container.As<ISurveyFolderContainer>();
  if (!folders) return E_UNEXPECTED;
  com::Ref<ISurveyFolder> folder;
  RETURN_IF_FAILED(folders->get_SurveyFolderByName(name_.get(), folder.Out()));
  return folder.CopyTo(Object);
}

HRESULT SurveyFolderName::get_Type(HostDatasetType* Type) {
  return com::Answer(hostDatasetSurveyContainer, Type);
}

// Serves both kinds of children; surveys selects which rows are searched and which names are made.
HRESULT SurveyFolderName::List(bool surveys, bool includeDeleted, IHostEnumDatasetName** names) {
  if (!names) return E_POINTER;
  *names = nullptr;
  const com::Ref<IHostDatasetName> dataset = datasetName_.As<IHostDatasetName>();
  if (!dataset) return E_UNEXPECTED;
  com::Ref<IHostWorkspaceName> workspaceName;
  com::Ref<IHostWorkspace> workspace;
  com::String datasetName;
  RETURN_IF_FAILED(dataset->get_WorkspaceName(workspaceName.Out()));
  RETURN_IF_FAILED(OpenWorkspace(workspaceName, &workspace));
  // No workspace gives an empty list, as in SurveyDatasetName.
  if (!workspace) return EnumerateNames({}, names);
  RETURN_IF_FAILED(dataset->get_Name(datasetName.Out()));
  return com::Guard([&]() -> HRESULT {
    // path_ holds only the folders above, so the folder's own name is added: path "A\B" and name
    // "C" give "A\B\C", and an empty path gives "C". The children receive this as their path.
    const std::u16string path = path_.empty() ? name_.str() : path_.str() + u'\\' + name_.str();
    com::Ref<IHostCursor> rows;
    RETURN_IF_FAILED(SearchByFolderPath(workspace, datasetName, path, surveys, includeDeleted, &rows));
    NameList list;
    RETURN_IF_FAILED(surveys ? ListSurveys(datasetName_, workspace, rows, path, &list)
                             : ListFolders(datasetName_, workspace, rows, path, &list));
    return EnumerateNames(std::move(list), names);
  });
}

HRESULT SurveyFolderName::get_SurveyNames(VARIANT_BOOL GetDeletedSurveys,
                                          IHostEnumDatasetName** SurveyNames) {
  return List(true, GetDeletedSurveys, SurveyNames);
}

HRESULT SurveyFolderName::get_SurveyFolderNames(IHostEnumDatasetName** SurveyFolderNames) {
  return List(false, false, SurveyFolderNames);
}

HRESULT SurveyFolderName::get_SubsetNames(IHostEnumDatasetName** Names) {
  if (!Names) return E_POINTER;
  *Names = nullptr;
  com::Ref<IHostEnumDatasetName> surveys, folders;
  // Surveys come first, then folders, with deleted surveys left out.
  RETURN_IF_FAILED(get_SurveyNames(VARIANT_FALSE, surveys.Out()));
  RETURN_IF_FAILED(get_SurveyFolderNames(folders.Out()));
  return com::Guard([&]() -> HRESULT {
    NameList all;
    RETURN_IF_FAILED(Append(surveys, &all));
    RETURN_IF_FAILED(Append(folders, &all));
    return EnumerateNames(std::move(all), Names);
  });
}

}  // namespace fieldstore
