// The kinds of values, how each may be written, and what the user chose. The choice is kept in
// HKEY_CURRENT_USER\Software\Vosk\Benchwise\SurveyEditor\Formats: category = id of the format.
#pragma once

#include <vector>

#include "com/ref.h"
#include "com/result.h"
#include "idl/survey_editor.h"

namespace survey_editor {

struct PredefinedFormat {
  GUID id;  // within its category
  int nameId;
  int unit;  // voskSurveyUnitbaseFactoryCodes
  std::vector<const char16_t*> signs;
  int decimals;
};

struct FormatCategory {
  voskSurveyUOMType type;
  GUID id;
  int nameId;
  std::vector<PredefinedFormat> formats;  // the first one is usual
};

const std::vector<FormatCategory>& FormatCategories();  // by type, from 1
const FormatCategory* FindFormatCategory(const GUID& id);
const FormatCategory* FindFormatCategory(voskSurveyUOMType type);
const PredefinedFormat* FindFormat(const FormatCategory& category, const GUID& id);

// Until the user chooses, lengths and heights have the units of the data, all else is written as usual.
const PredefinedFormat& ChosenFormat(const FormatCategory& category);
bool FollowUnitsOf(IHostSpatialReference* data);  // true: they are others than those before
HRESULT ChooseFormat(const FormatCategory& category, const PredefinedFormat& format);

HRESULT CreateCategory(const FormatCategory& category, com::Ref<IUOMFormatCategory>* object);
HRESULT CreateFormat(const FormatCategory& category, const PredefinedFormat& format,
                     com::Ref<IUOMFormat>* object);

}  // namespace survey_editor
