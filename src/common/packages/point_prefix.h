// The text before the names of a survey's points, wherever names are shown or typed: "P12" in "P12.1001". It
// is a field that the point model gives to surveys; without a text there it is "P" and the survey's ID.
#pragma once

#include <string>

#include "com/text.h"
#include "idl/fieldstore.h"

namespace common {

inline constexpr std::u16string_view kPointPrefixField = u"NamePrefix";

std::u16string DefaultPointPrefix(int32_t surveyId);
HRESULT GetPointPrefix(ISurvey* survey, com::String* prefix);
HRESULT PutPointPrefix(ISurvey* survey, std::u16string_view prefix);

}  // namespace common
