// What packages add to the sheets of surveys: their extensions as objects, and their pages.
#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/sheetbox.h"

namespace common {

using SurveyExtensions = std::vector<com::Ref<IUnknown>>;

// The extensions of a survey.
SurveyExtensions ExtensionsOf(ISurveyExtensionManager* manager);
// New ones of the same classes, for a survey that is yet to be created: those of the dataset keep what was
// edited last.
SurveyExtensions NewExtensions(ISurveyExtensionManager* manager);

// Pages that belong to no package in particular come first, then those of each package in their order. A page
// that tells what it applies to shows only when there is such an extension.
HRESULT AppendExtensionPages(IPropertyDlg* sheet, const SurveyExtensions& extensions, bool readOnly);

// The survey's own extensions take over what pages have edited in others.
void CopyExtensions(const SurveyExtensions& edited, ISurvey* survey);

}  // namespace common
