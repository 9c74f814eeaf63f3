/*
 * Helpers that turn raw numbers and points of a computation into what a report can write. A lookup
 * that finds nothing gives an empty value, the bare number or null, so the writers need no error
 * path.
 */
#include "linesheets/line_parts.h"

#include "common/objects/survey_fields.h"
#include "os/resources.h"

namespace linesheets {

com::Variant Choice(int32_t number, std::initializer_list<int> texts, int32_t first) {
  const int32_t place = number - first;
  // With `first` = 1 and two texts, number 2 has place 1 and is found; number 3 has place 2 and
  // gives an empty value.
  if (place < 0 || place >= static_cast<int32_t>(texts.size())) return {};
  return com::Variant(os::Text(texts.begin()[place]));
}

com::Variant CodeName(const Writing& report, int32_t field, int32_t value) {
  const com::Variant code(static_cast<int16_t>(value));
  com::Ref<IHostDomain> domain;
  com::String name;
  if (SUCCEEDED(common::GetFieldDomain(report.source, field, &domain)) && domain)
    common::GetCodedValueName(domain, code, &name);
  return name.empty() ? code : com::Variant(name.view());
}

com::Ref<ISurveyCoordinate> CurrentCoordinate(const Writing& report, ISurveyPoint* point) {
  com::Ref<IKVCoordinate> coordinate;
  VARIANT_BOOL fixed = VARIANT_FALSE;
  if (const auto named = com::Query<IKVPoint>(point))
    named->GetCurrentCoordinate(report.survey, coordinate.Out(), &fixed);
  return coordinate;
}

}  // namespace linesheets
