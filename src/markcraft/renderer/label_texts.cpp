/*
 * Rewrites a field's value in place for a label. Word first has Follow fetch the prefix, units and
 * coordinate kind of the point's survey, which are kept until a point with another survey ID
 * comes, so points that arrive survey by survey cost one lookup each survey. Coordinates then go
 * through Format, names get the prefix, and other fields stay as they are.
 */
#include "markcraft/renderer/label_texts.h"

#include "common/editing/running_editor.h"
#include "common/packages/point_prefix.h"
#include "common/values/spatial_units.h"
#include "idl/markwork.h"

namespace markcraft {

LabelTexts::LabelTexts() { converter_.SetSurveyEditor(common::RunningSurveyEditor()); }

void LabelTexts::Word(ISurveyObject* point, int32_t field, VARIANT* value) {
  Follow(point);
  if (field == voskSurveyKVPointX || field == voskSurveyKVPointY) return Format(false, value);
  if (field == voskSurveyKVPointZ) return Format(true, value);
  if (field != voskSurveyKVPointName || value->vt != VT_BSTR) return;
  // prefix_ already ends in its dot: "A." and "12" give "A.12". The name is copied before the old
  // text is freed.
  const std::u16string name = prefix_ + std::u16string(com::View(value->bstrVal));
  com::FreeText(value->bstrVal);
  value->bstrVal = com::AllocateText(name);
}

// Each survey has a prefix and a reference of its own.
void LabelTexts::Follow(ISurveyObject* point) {
  int32_t id = -1;
  com::Ref<ISurvey> survey;
  com::Ref<IHostSpatialReference> reference;
  com::String prefix;
  point->get_SurveyID(&id);
  if (id == surveyId_) return;
  // Noted before the lookups, so one that fails isn't tried again for the next point of the same
  // survey.
  surveyId_ = id;
  if (SUCCEEDED(point->get_Survey(survey.Out())) && survey) common::GetPointPrefix(survey, &prefix);
  prefix_ = prefix.str();
  if (!prefix_.empty()) prefix_ += u'.';
  if (const auto spatial = survey.As<IHostSpatialDataset>()) spatial->get_SpatialReference(reference.Out());
  common::CreateUnitOfMeasureReference(reference, false, &planar_);
  common::CreateUnitOfMeasureReference(reference, true, &height_);
  // Height has a fixed kind, but x and y are formatted as angles or as lengths depending on the
  // survey's reference.
  planarKind_ = reference.As<IHostGeographicCoordinateSystem>() ? voskSurveyUOMGCSCoordinate
                                                                : voskSurveyUOMPCSCoordinate;
}

// Without the editor the number stays as it is stored.
void LabelTexts::Format(bool isHeight, VARIANT* value) {
  const int32_t kind = isHeight ? int32_t{voskSurveyUOMHeight} : planarKind_;
  com::Ref<IUOMFormat> format;
  int32_t precision = 0;
  if (FAILED(converter_.GetUnitFormat(kind, &format)) || FAILED(format->get_Precision(&precision))) return;
  converter_.FormatInUIUnit(isHeight ? height_ : planar_, kind, value, precision);
}

}  // namespace markcraft
