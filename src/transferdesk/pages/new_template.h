#pragma once

#include "com/ref.h"
#include "idl/transfercore.h"
#include "ui/types.h"

namespace transferdesk {

// Lets the user fill in a new template and adds it. Null: cancelled, or it can't be made.
inline com::Ref<ISurveyFormatTemplate> AddNewTemplate(IFormatTemplateContainer* templates,
                                                      voskSurveyFormatTemplateUsageType usage,
                                                      ui::HWND owner) {
  com::Ref<ISurveyFormatTemplate> made;
  VARIANT_BOOL canEdit = VARIANT_FALSE, changed = VARIANT_FALSE;
  if (FAILED(templates->CreateTemplate(usage, made.Out())) || !made) return nullptr;
  if (SUCCEEDED(made->get_CanEdit(&canEdit)) && canEdit &&
      (FAILED(made->EditTemplate(static_cast<int32_t>(owner), &changed)) || !changed)) {
    return nullptr;
  }
  return SUCCEEDED(templates->AddTemplate(made)) ? made : nullptr;
}

}  // namespace transferdesk
