// The wizard that creates a survey.
#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/sheetbox.h"
#include "ui/types.h"

namespace common {

// Numbers of the calling deliverable's texts.
struct NewSurveyTexts {
  int title;
  int unexpected;  // where the database gives no reason
};

// In a survey dataset or folder. Whoever creates a survey in a shared workspace holds its lock. S_FALSE and
// null: the user gave up. What the database refuses, it tells on the wizard, which stays open.
HRESULT ShowNewSurveyWizard(IUnknown* container, ui::HWND owner, const NewSurveyTexts& texts,
                            voskSurveyDlgStartupPosition position, com::Ref<ISurvey>* survey);

}  // namespace common
