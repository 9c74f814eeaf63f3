// Tells renderers what their layer shows.
#pragma once

#include "idl/layerhost.h"
#include "idl/survey_renderer.h"

namespace layerhost {

// Renderers keep the surveys and read them from their start at every drawing, so each one gets an enumeration
// of its own; without one and without all surveys it shows nothing.
void BindRenderer(ISurveyRenderer* renderer, ISurveyLayer* layer);

}  // namespace layerhost
