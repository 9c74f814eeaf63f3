// Lists the names of what a workspace or dataset holds, from rows, without opening datasets.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "fieldstore/internal.h"

namespace fieldstore {

using NameList = std::vector<com::Ref<IHostDatasetName>>;

HRESULT EnumerateNames(NameList names, IHostEnumDatasetName** enumerator);
HRESULT Append(IHostEnumDatasetName* names, NameList* list);

HRESULT MakeSurveyDatasetName(IHostWorkspace* workspace, std::u16string_view qualifiedName,
                              com::Ref<IHostName>* name);

// Null when the name leads to no workspace.
HRESULT OpenWorkspace(IHostWorkspaceName* name, com::Ref<IHostWorkspace>* workspace);

// Names for the rows of Surveys, SurveyFolders and SurveyClasses. `path`: the folders above.
HRESULT ListSurveys(ISurveyDatasetName* datasetName, IHostWorkspace* workspace, IHostCursor* rows,
                    std::u16string_view path, NameList* names);
HRESULT ListFolders(ISurveyDatasetName* datasetName, IHostWorkspace* workspace, IHostCursor* rows,
                    std::u16string_view path, NameList* names);
HRESULT ListClasses(ISurveyDatasetName* datasetName, IHostWorkspace* workspace, IHostCursor* rows,
                    NameList* names);

}  // namespace fieldstore
