// Survey folders by their path, "\North\2001", and surveys by their ID.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "com/ref.h"
#include "fieldstore/internal.h"

namespace fieldstore {

HRESULT GetFolderPath(ISurveyFolder* folder, std::u16string* path);
// E_INVALIDARG: a name isn't there.
HRESULT ResolveFolderPath(IUnknown* container, std::u16string_view path, com::Ref<ISurveyFolder>* folder);
// Rows of the surveys or folders in a folder, without opening the dataset.
HRESULT SearchByFolderPath(IHostWorkspace* workspace, std::u16string_view datasetName,
                           std::u16string_view path, bool surveys, bool includeDeleted,
                           com::Ref<IHostCursor>* cursor);

// What stands between separators, without empty ones. Blanks around it don't count in a list with commas;
// names of folders may have them. Views into `text`.
std::vector<std::u16string_view> Tokens(std::u16string_view text, char16_t separator);

// IDs mean something in their dataset only: E_INVALIDARG for a survey of another one.
HRESULT SurveyIDIn(ISurveyDataset* dataset, ISurvey* survey, int32_t* id);

}  // namespace fieldstore
