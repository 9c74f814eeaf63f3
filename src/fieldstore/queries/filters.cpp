/*
 * Holds what a query should look for: surveys, conditions, fields, shapes and joins. Nothing is
 * searched here; the filters keep what the setters are given and hand it out again. ObjectFilter
 * carries what object and graphics filters share, and GraphicsObjectFilter adds the spatial part.
 * Assign copies another filter through its interface, so that one may be implemented elsewhere.
 * The join filter stands apart and refers to an origin filter instead of extending one.
 */
#include "fieldstore/queries/filters.h"

#include <algorithm>

#include "com/answer.h"
#include "fieldstore/list_enumerator.h"
#include "fieldstore/tables/folder_paths.h"
#include "fieldstore/tables/table_names.h"

namespace fieldstore {

namespace {

// Compares with NamesEqual, so what counts as a duplicate follows the rule for table names and not
// plain equality.
bool Contains(const std::vector<std::u16string_view>& names, std::u16string_view name) {
  return std::any_of(names.begin(), names.end(), [&](auto other) { return NamesEqual(other, name); });
}

}  // namespace

// ---- surveys

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::put_Surveys(IEnumSurvey* Surveys) {
  // The new list replaces the old one, and null leaves it empty. If a survey fails on the way,
  // those added before it stay.
  surveys_.clear();
  if (!Surveys) return S_OK;
  // The caller's enumerator may stand anywhere; it is read from its start and left at its end.
  Surveys->Reset();
  for (com::Ref<ISurvey> survey; Surveys->Next(survey.Out()) == S_OK && survey;)
    RETURN_IF_FAILED(AddSurvey(survey));
  return S_OK;
}

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::get_Surveys(IEnumSurvey** Surveys) {
  if (!Surveys) return S_OK;
  *Surveys = nullptr;
  return com::Guard([&]() -> HRESULT {
    // A snapshot: surveys added or removed later don't show in an enumerator that was already
    // handed out.
    std::vector<com::Ref<ISurvey>> surveys;
    for (const auto& [id, survey] : surveys_) surveys.push_back(survey);
    com::Ref<ListEnumerator<IEnumSurvey, ISurvey>> enumerator;
    RETURN_IF_FAILED(com::Create(&enumerator, std::move(surveys)));
    return enumerator.CopyTo(Surveys);
  });
}

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::AddSurvey(ISurvey* Survey) {
  int32_t id = 0;
  if (!Survey) return S_OK;
  RETURN_IF_FAILED(Survey->get_ID(&id));
  // Surveys are told apart by ID. A second one with the same ID is dropped without an error, and
  // the first stays.
  return com::Guard([&] { surveys_.try_emplace(id, Survey); });
}

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::put_IncludeReferenced(VARIANT_BOOL IncludeReferenced) {
  includeReferenced_ = IncludeReferenced;
  return S_OK;
}

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::get_IncludeReferenced(VARIANT_BOOL* IncludeReferenced) {
  return com::Answer(includeReferenced_, IncludeReferenced);
}

// ---- condition and fields

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::put_WhereClause(BSTR WhereClause) {
  // The condition is taken as it stands; nothing here parses it or checks its field names.
  return com::Guard([&] { clause_ = com::View(WhereClause); });
}

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::get_WhereClause(BSTR* WhereClause) {
  return WhereClause ? com::CopyText(clause_, WhereClause) : S_OK;
}

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::put_SubFields(BSTR SubFields) {
  // Cleared before the checks, so a list that is refused leaves no fields behind, not the previous
  // ones.
  subFields_.clear();
  return com::Guard([&]() -> HRESULT {
    const std::u16string_view text = com::View(SubFields);
    // "*" alone is accepted, as is "A,B", but "*,A" mixes the two and is refused.
    if (text.find(u'*') != text.npos && text.find(u',') != text.npos) return E_INVALIDARG;
    std::vector<std::u16string_view> names;
    for (const std::u16string_view name : Tokens(text, u',')) {
      // "A,A" is an error here, while AddSubField passes over a name it already has.
      if (Contains(names, name)) return E_INVALIDARG;
      names.push_back(name);
    }
    // The text is kept as given, separators included; the names were split just for checking.
    subFields_ = text;
    return S_OK;
  });
}

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::get_SubFields(BSTR* SubFields) {
  return SubFields ? com::CopyText(subFields_, SubFields) : S_OK;
}

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::AddSubField(BSTR Name) {
  const std::u16string_view name = com::View(Name);
  // One name per call: a comma would bring in several, and a star doesn't go with names.
  if (name.empty() || name.find_first_of(u"*,") != name.npos) return E_INVALIDARG;
  return com::Guard([&] {
    if (Contains(Tokens(subFields_, u','), name)) return;
    // Starting empty, adding A, B and A again gives "A", "A,B" and still "A,B".
    subFields_.append(subFields_.empty() ? u"" : u",").append(name);
  });
}

// ---- shapes

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::putref_OutputSpatialReference(
    IHostSpatialReference* OutputSpatialReference) {
  // Refers to the caller's object and makes no copy, so later changes to it show in the filter.
  outputReference_ = OutputSpatialReference;
  return S_OK;
}

template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::get_OutputSpatialReference(
    IHostSpatialReference** OutputSpatialReference) {
  return OutputSpatialReference ? outputReference_.CopyTo(OutputSpatialReference) : S_OK;
}

// Copies one property after the other, so an error on the way leaves the filter with some of the
// new values and some of the old. A null filter changes nothing and is no error.
template <class Self, class Face, class... More>
HRESULT ObjectFilter<Self, Face, More...>::Assign(ISurveyObjectFilter* Other) {
  com::Ref<IEnumSurvey> surveys;
  com::String text;
  if (!Other) return S_OK;
  RETURN_IF_FAILED(Other->get_Surveys(surveys.Out()));
  RETURN_IF_FAILED(put_Surveys(surveys));
  RETURN_IF_FAILED(Other->get_WhereClause(text.Out()));
  RETURN_IF_FAILED(put_WhereClause(text.get()));
  RETURN_IF_FAILED(Other->get_IncludeReferenced(&includeReferenced_));
  RETURN_IF_FAILED(Other->get_SubFields(text.Out()));
  // Taken over directly, without the checks in put_SubFields.
  subFields_ = text.str();
  return Other->get_OutputSpatialReference(outputReference_.Out());
}

// The template's bodies are in this source file, so other files can link just to what is
// instantiated here. A further filter built on ObjectFilter needs its own line.
template class ObjectFilter<SurveyObjectFilter, ISurveyObjectFilter, com::ReportsErrors<>>;
template class ObjectFilter<GraphicsObjectFilter, IGraphicsObjectFilter, com::ReportsErrors<>>;

// ---- GraphicsObjectFilter

HRESULT GraphicsObjectFilter::Assign(ISurveyObjectFilter* Other) {
  const auto other = com::Query<IGraphicsObjectFilter>(Other);
  // Refused before anything is copied: a filter without a spatial part can't fill this one, and
  // the old values stay.
  if (!other) return E_INVALIDARG;
  RETURN_IF_FAILED(ObjectFilter::Assign(Other));
  RETURN_IF_FAILED(other->get_Geometry(geometry_.Out()));
  RETURN_IF_FAILED(other->get_SearchOrder(&searchOrder_));
  return other->get_SpatialRel(&spatialRel_);
}

HRESULT GraphicsObjectFilter::putref_Geometry(IHostGeometry* Geometry) {
  geometry_ = Geometry;
  return S_OK;
}
HRESULT GraphicsObjectFilter::get_Geometry(IHostGeometry** Geometry) {
  return Geometry ? geometry_.CopyTo(Geometry) : S_OK;
}
HRESULT GraphicsObjectFilter::put_SearchOrder(int32_t SearchOrder) {
  // Kept as given, without a check of the number; the same goes for the spatial relation.
  searchOrder_ = SearchOrder;
  return S_OK;
}
HRESULT GraphicsObjectFilter::get_SearchOrder(int32_t* SearchOrder) {
  return com::Answer(searchOrder_, SearchOrder);
}
HRESULT GraphicsObjectFilter::put_SpatialRel(int32_t SpatialRel) {
  spatialRel_ = SpatialRel;
  return S_OK;
}
HRESULT GraphicsObjectFilter::get_SpatialRel(int32_t* SpatialRel) {
  return com::Answer(spatialRel_, SpatialRel);
}

// ---- SurveyObjectJoinFilter

HRESULT SurveyObjectJoinFilter::putref_OriginFilter(ISurveyObjectFilter* OriginFilter) {
  // The origin filter is shared, not copied: changing it afterwards changes this join as well.
  originFilter_ = OriginFilter;
  return S_OK;
}
HRESULT SurveyObjectJoinFilter::get_OriginFilter(ISurveyObjectFilter** OriginFilter) {
  return OriginFilter ? originFilter_.CopyTo(OriginFilter) : S_OK;
}
HRESULT SurveyObjectJoinFilter::put_DestType(voskSurveyObjectType DestType) {
  destinationType_ = DestType;
  return S_OK;
}
HRESULT SurveyObjectJoinFilter::get_DestType(voskSurveyObjectType* DestType) {
  return com::Answer(destinationType_, DestType);
}
HRESULT SurveyObjectJoinFilter::put_RelWhereClause(BSTR RelWhereClause) {
  // Separate from the origin filter's own condition, which stays in that filter.
  return com::Guard([&] { clause_ = com::View(RelWhereClause); });
}
HRESULT SurveyObjectJoinFilter::get_RelWhereClause(BSTR* RelWhereClause) {
  return RelWhereClause ? com::CopyText(clause_, RelWhereClause) : S_OK;
}
HRESULT SurveyObjectJoinFilter::put_JoinType(voskSurveyJoinType JoinType) {
  joinType_ = JoinType;
  return S_OK;
}
HRESULT SurveyObjectJoinFilter::get_JoinType(voskSurveyJoinType* JoinType) {
  return com::Answer(joinType_, JoinType);
}

}  // namespace fieldstore
