// Where a survey object lies on the map, for the menus of tools and lists.
#pragma once

#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace common {

// `animated`: lines run towards it first.
HRESULT FlashOnMap(ISurveyEditor* editor, ISurveyObject* object, bool animated);
HRESULT PanMapTo(ISurveyEditor* editor, ISurveyObject* point);

}  // namespace common
