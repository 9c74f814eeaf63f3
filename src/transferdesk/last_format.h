// How a converter read the file of the last import, as a part of that value:
//
//   text    names of the import template and of the code handler, empty when the format has none
//   bool    the converter has units for files that don't tell theirs, then for lengths and for angles
//     object   the unit
//     int32    decimals
#pragma once

#include "com/stream.h"
#include "idl/survey_engine.h"
#include "transferdesk/exchange_definition.h"

namespace transferdesk {

HRESULT WriteFormat(ISurveyConverter* converter, IStream* stream);
// Into a new converter. Fails when something isn't there any more. Which template and which handler are the
// current ones holds for all converters, so it stays until they are used.
HRESULT ReadFormat(IStream* stream, ISurveyConverter* converter, ChosenFormat* chosen);
void UseFormat(const ChosenFormat& chosen, ISurveyConverter* converter);

}  // namespace transferdesk
