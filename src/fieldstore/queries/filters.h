// Which survey objects a search returns. Filters only keep settings; query_preparation.h applies them.
#pragma once

#include <map>

#include "com/errors.h"
#include "com/object.h"
#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"

namespace fieldstore {

// Carries the settings of a search from the caller to the code that runs it. The template gives
// the plain and the graphics filter their common part, while the join filter stands apart and
// holds another filter for its origins. Query preparation reads a filter back through the getters
// when it builds the host query; the join cursor does so at its construction and passes the origin
// filter on to the search in the origin class.
template <class Self, class Face, class... More>
class ObjectFilter : public com::Object<Self, Face, More...> {
 public:
  HRESULT put_Surveys(IEnumSurvey* Surveys) override;
  HRESULT get_Surveys(IEnumSurvey** Surveys) override;
  HRESULT put_WhereClause(BSTR WhereClause) override;
  HRESULT get_WhereClause(BSTR* WhereClause) override;
  HRESULT put_SubFields(BSTR SubFields) override;
  HRESULT get_SubFields(BSTR* SubFields) override;
  HRESULT putref_OutputSpatialReference(IHostSpatialReference* OutputSpatialReference) override;
  HRESULT get_OutputSpatialReference(IHostSpatialReference** OutputSpatialReference) override;
  HRESULT put_IncludeReferenced(VARIANT_BOOL IncludeReferenced) override;
  HRESULT get_IncludeReferenced(VARIANT_BOOL* IncludeReferenced) override;
  HRESULT AddSurvey(ISurvey* Survey) override;
  HRESULT AddSubField(BSTR Name) override;
  HRESULT Assign(ISurveyObjectFilter* Other) override;

 private:
  // The key keeps a survey from standing here twice, and a walk over the map goes by rising ID.
  std::map<int32_t, com::Ref<ISurvey>> surveys_;  // by ID
  std::u16string subFields_, clause_;
  com::Ref<IHostSpatialReference> outputReference_;
  VARIANT_BOOL includeReferenced_ = VARIANT_FALSE;
};

class SurveyObjectFilter final
    : public ObjectFilter<SurveyObjectFilter, ISurveyObjectFilter, com::ReportsErrors<>> {};

// With a place, for objects that have shapes.
class GraphicsObjectFilter final
    : public ObjectFilter<GraphicsObjectFilter, IGraphicsObjectFilter, com::ReportsErrors<>> {
 public:
  HRESULT Assign(ISurveyObjectFilter* Other) override;  // only from its like
  HRESULT putref_Geometry(IHostGeometry* Geometry) override;
  HRESULT get_Geometry(IHostGeometry** Geometry) override;
  HRESULT put_SearchOrder(int32_t SearchOrder) override;
  HRESULT get_SearchOrder(int32_t* SearchOrder) override;
  HRESULT put_SpatialRel(int32_t SpatialRel) override;
  HRESULT get_SpatialRel(int32_t* SpatialRel) override;

 private:
  // Decides the kind of host query: with a geometry it becomes a spatial filter, without one a
  // plain filter, and the two numbers below are then not read.
  com::Ref<IHostGeometry> geometry_;
  int32_t searchOrder_ = 0, spatialRel_ = 0;
};

class SurveyObjectJoinFilter final : public com::Object<SurveyObjectJoinFilter, ISurveyObjectJoinFilter> {
 public:
  HRESULT putref_OriginFilter(ISurveyObjectFilter* OriginFilter) override;
  HRESULT get_OriginFilter(ISurveyObjectFilter** OriginFilter) override;
  HRESULT put_DestType(voskSurveyObjectType DestType) override;
  HRESULT get_DestType(voskSurveyObjectType* DestType) override;
  HRESULT put_RelWhereClause(BSTR RelWhereClause) override;
  HRESULT get_RelWhereClause(BSTR* RelWhereClause) override;
  HRESULT put_JoinType(voskSurveyJoinType JoinType) override;
  HRESULT get_JoinType(voskSurveyJoinType* JoinType) override;

 private:
  // May be null: the origin search then runs without a filter, and destinations get no output
  // reference.
  com::Ref<ISurveyObjectFilter> originFilter_;
  voskSurveyObjectType destinationType_ = voskSurveySOAny;
  // Applies to the rows of the relation table, not to either object's fields, and has to pass
  // sql::IsClosed.
  std::u16string clause_;
  voskSurveyJoinType joinType_ = voskSurveyJoinInner;
};

}  // namespace fieldstore
