// Each renderer's package has a page for it, found by the renderer's class.
#pragma once

#include "com/ref.h"
#include "idl/survey_renderer.h"
#include "ui/windows/window.h"

namespace layerpages {

// Null: nobody has a page for it.
com::Ref<ISurveyRendererPropertyPage> FindRendererPage(const CLSID& renderer);
com::Ref<ISurveyRendererPropertyPage> FindRendererPage(ISurveyRenderer* renderer);

// The page's picture of what the renderer draws, over the whole button.
void DrawPreview(const ui::DrawItem& button, ISurveyRendererPropertyPage* page);

}  // namespace layerpages
