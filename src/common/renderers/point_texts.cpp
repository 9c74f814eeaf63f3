/*
 * Turns a point's stored value, in place, into the text a label shows: names get their survey's
 * prefix, coordinates and heights go through the unit converter. Prefix and units are worked out
 * at the first point of a survey and kept under its ID, so later points need no further look at
 * the survey.
 */
#include "common/renderers/point_texts.h"

#include "common/editing/running_editor.h"
#include "common/packages/point_prefix.h"
#include "common/values/spatial_units.h"
#include "idl/markwork.h"

namespace common {

PointTexts::PointTexts() { converter_.SetSurveyEditor(RunningSurveyEditor()); }

void PointTexts::Word(ISurveyObject* point, int32_t field, VARIANT* value) {
  const OfSurvey& its = Of(point);
  if (field == voskSurveyKVPointX || field == voskSurveyKVPointY)
    return Format(its.planar, its.planarKind, value);
  if (field == voskSurveyKVPointZ) return Format(its.height, voskSurveyUOMHeight, value);
  // Other fields, and names that hold no string, stay as they are.
  if (field != voskSurveyKVPointName || value->vt != VT_BSTR) return;
  const std::u16string name = its.prefix + std::u16string(com::View(value->bstrVal));
  // The new name was copied together above, so the old text can go; the variant then owns the new
  // one.
  com::FreeText(value->bstrVal);
  value->bstrVal = com::AllocateText(name);
}

const PointTexts::OfSurvey& PointTexts::Of(ISurveyObject* point) {
  // Points whose ID can't be read share the entry for -1.
  int32_t id = -1;
  point->get_SurveyID(&id);
  const auto [known, isNew] = surveys_.try_emplace(id);
  OfSurvey& its = known->second;
  if (!isNew) return its;
  com::Ref<ISurvey> survey;
  com::String prefix;
  if (SUCCEEDED(point->get_Survey(survey.Out())) && survey) GetPointPrefix(survey, &prefix);
  its.prefix = prefix.str();
  // Prefix "A" is kept as "A.", so point "12" reads "A.12"; without a prefix there is no dot.
  if (!its.prefix.empty()) its.prefix += u'.';
  const auto reference = ReferenceOf(survey);
  CreateUnitOfMeasureReference(reference, false, &its.planar);
  CreateUnitOfMeasureReference(reference, true, &its.height);
  if (reference.As<IHostGeographicCoordinateSystem>()) its.planarKind = voskSurveyUOMGCSCoordinate;
  return its;
}

// Without the editor the number stays as it is stored.
void PointTexts::Format(IUnitbase* unit, int32_t kind, VARIANT* value) {
  com::Ref<IUOMFormat> format;
  int32_t precision = 0;
  if (FAILED(converter_.GetUnitFormat(kind, &format)) || FAILED(format->get_Precision(&precision))) return;
  converter_.FormatInUIUnit(unit, kind, value, precision);
}

}  // namespace common
