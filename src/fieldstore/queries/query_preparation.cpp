/*
 * Builds the host query for a search in a survey class out of the filter's sub-fields, surveys,
 * clause, output reference and place. PrepareSurveyClassQuery clears both outputs and has Prepare
 * do the work, which hands the query over as its last step, so a failure leaves no half-made one.
 * The survey IDs go into an ID set whose stored rows the condition may select from; it travels
 * beside the query, and RestoreIDSetRows refreshes those rows before a late or repeated run.
 */
#include "fieldstore/queries/query_preparation.h"

#include <algorithm>
#include <vector>

#include "com/module.h"
#include "common/sql.h"
#include "fieldstore/tables/folder_paths.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/host_geometry.h"

namespace fieldstore {

namespace {

constexpr std::u16string_view kShapeField = u"SDB_SHAPE";

// The system's fields always come along. No names, or "*": all fields.
HRESULT ReadSubFields(ISurveyObjectFilter* filter, IHostTable* classTable, std::u16string* subFields) {
  com::String requested;
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  RETURN_IF_FAILED(filter->get_SubFields(requested.Out()));
  const std::vector<std::u16string_view> names = Tokens(requested, u',');
  // The star counts only as the first name. subFields stays empty then.
  if (names.empty() || names.front() == u"*") return S_OK;
  RETURN_IF_FAILED(classTable->get_Fields(fields.Out()));
  RETURN_IF_FAILED(fields->get_FieldCount(&count));

  std::vector<int32_t> positions;
  const auto nameOf = [&](int32_t position, com::String* name) {
    com::Ref<IHostField> field;
    RETURN_IF_FAILED(fields->get_Field(position, field.Out()));
    return field->get_Name(name->Out());
  };
  for (int32_t i = 0; i < count; ++i) {
    com::String name;
    RETURN_IF_FAILED(nameOf(i, &name));
    if (HasSystemPrefix(name)) positions.push_back(i);
  }
  for (const std::u16string_view name : names) {
    int32_t position = -1;
    RETURN_IF_FAILED(fields->FindField(com::String(name).get(), &position));
    if (position < 0) return E_INVALIDARG;
    // Compared by position, so a field asked for twice or a system field named outright comes
    // once. In a table with SDB_OID, SDB_SHAPE, Name and Code, a request for Code,SDB_OID gives
    // SDB_OID,SDB_SHAPE,Code.
    if (std::find(positions.begin(), positions.end(), position) == positions.end())
      positions.push_back(position);
  }
  for (const int32_t position : positions) {
    com::String name;
    RETURN_IF_FAILED(nameOf(position, &name));
    subFields->append(subFields->empty() ? u"" : u",").append(name.view());
  }
  return S_OK;
}

// Whether a list of survey IDs lacks none but deleted surveys.
HRESULT HasAllSurveys(ISurveyDatasetInternal* dataset, std::u16string_view list, bool* hasAll) {
  // Counts the surveys that are neither deleted nor listed. With surveys 1, 2 and 3, of which 3 is
  // deleted, the list 1,2 leaves none over and so has them all.
  int32_t others = 0;
  RETURN_IF_FAILED(CountRowsWhere(
      dataset->GetSystemTable(table::Surveys),
      sql::And(sql::Equals(u"SDB_IsDeleted", 0), u"NOT " + sql::InList(u"SDB_OID", list)), &others));
  *hasAll = others == 0;
  return S_OK;
}

// Objects of other surveys that computations of these surveys use.
HRESULT Referenced(ISurveyDatasetInternal* dataset, voskSurveyObjectType type, int32_t classID,
                   std::u16string_view surveys, std::u16string_view field, std::u16string* condition) {
  const int32_t relations = RelationTableFor(voskSurveySOComputation, type);
  com::String name;
  // Computations have no relation table for this type, so the condition stays empty.
  if (relations == table::None) return S_OK;
  RETURN_IF_FAILED(dataset->GetSystemTableName(relations, name.Out()));
  std::u16string parts = u"SELECT PartOID FROM ";
  parts.append(name).append(u" WHERE ");
  // PartOID alone could mean an object of another class, hence the class ID; SurveyID picks the
  // relations of the given surveys.
  parts += sql::And(sql::Equals(u"PartCID", classID), sql::InList(u"SurveyID", surveys));
  *condition = sql::InList(field, parts);
  return S_OK;
}

// In the surveys' index a search finds what few of them have. When they are all there are, it would walk
// through everything, also for a small place: with "+" the database looks into its index of places instead.
HRESULT RestrictToSurveys(ISurveyObjectFilter* filter, ISurveyDataset* dataset, voskSurveyObjectType type,
                          int32_t classID, bool hasPlace, std::u16string* condition, com::Ref<IIDSet>* ids) {
  com::Ref<IEnumSurvey> surveys;
  com::Ref<ISurvey> survey;
  RETURN_IF_FAILED(filter->get_Surveys(surveys.Out()));
  if (surveys) RETURN_IF_FAILED(surveys->Next(survey.Out()));
  // No restriction: the condition stays empty and no ID set is made.
  if (!survey) return S_OK;
  RETURN_IF_FAILED(dataset->CreateIDSet(ids->Out()));
  do {
    int32_t id = 0;
    const HRESULT result = SurveyIDIn(dataset, survey, &id);
    // In a do loop, continue goes to the condition, so the next survey is still fetched.
    if (result == E_SDB_OBJECTDELETED) continue;  // since the filter was made: it has no objects
    RETURN_IF_FAILED(result);
    RETURN_IF_FAILED((*ids)->AddID(id, nullptr));
  } while (surveys->Next(survey.Out()) == S_OK && survey);

  com::String list;
  VARIANT_BOOL includeReferenced = VARIANT_FALSE;
  RETURN_IF_FAILED((*ids)->get_QueryString(-1, list.Out()));
  RETURN_IF_FAILED(filter->get_IncludeReferenced(&includeReferenced));
  const auto internal = com::Query<ISurveyDatasetInternal>(dataset);
  if (!internal) return E_UNEXPECTED;
  bool byPlace = false;
  // The count costs a search of its own and matters only for a place, so it is left out without
  // one.
  if (hasPlace) RETURN_IF_FAILED(HasAllSurveys(internal, list, &byPlace));
  *condition = sql::InList(byPlace ? u"+SDB_SurveyID" : u"SDB_SurveyID", list);
  if (!includeReferenced || !IsFeatureType(type)) return S_OK;
  std::u16string referenced;
  // The plus goes on both halves of the OR, so that neither draws the database away from the index
  // of places.
  RETURN_IF_FAILED(
      Referenced(internal, type, classID, list, byPlace ? u"+SDB_OID" : u"SDB_OID", &referenced));
  *condition = sql::Or(*condition, referenced);
  return S_OK;
}

HRESULT PutPlace(IGraphicsObjectFilter* filter, IHostGeometry* geometry, IHostSpatialFilter* query) {
  int32_t order = 0, relation = 0;
  RETURN_IF_FAILED(filter->get_SearchOrder(&order));
  RETURN_IF_FAILED(filter->get_SpatialRel(&relation));
  RETURN_IF_FAILED(query->putref_Geometry(geometry));
  RETURN_IF_FAILED(query->put_GeometryField(com::String(kShapeField).get()));
  RETURN_IF_FAILED(query->put_SearchOrder(order));
  return query->put_SpatialRel(relation);
}

HRESULT Prepare(ISurveyClass* surveyClass, ISurveyObjectFilter* filter,
                com::Ref<IHostQueryFilter>* queryFilter, com::Ref<IIDSet>* keepAlive) {
  const auto internal = com::Query<ISurveyClassInternal>(surveyClass);
  com::Ref<ISurveyDataset> dataset;
  voskSurveyObjectType type;
  int32_t classID = 0;
  if (!internal || !internal->GetClassTable()) return E_UNEXPECTED;
  RETURN_IF_FAILED(surveyClass->get_SurveyObjectType(&type));
  RETURN_IF_FAILED(surveyClass->get_SurveyDataset(dataset.Out()));
  RETURN_IF_FAILED(surveyClass->get_ID(&classID));

  const auto graphicsFilter = com::Query<IGraphicsObjectFilter>(filter);
  com::Ref<IHostGeometry> geometry;
  // Holds even for a graphics filter without a geometry: other than feature types take plain
  // filters only.
  if (graphicsFilter && !IsFeatureType(type)) return E_INVALIDARG;
  if (graphicsFilter) RETURN_IF_FAILED(graphicsFilter->get_Geometry(geometry.Out()));

  com::Ref<IHostQueryFilter> query;
  std::u16string subFields, surveys;
  com::String clause;
  // The class chosen here is what lets the last step get an IHostSpatialFilter from the same query
  // for PutPlace.
  RETURN_IF_FAILED(com::CreateObject(geometry ? CLSID_HostSpatialFilter : CLSID_HostQueryFilter, &query));
  RETURN_IF_FAILED(ReadSubFields(filter, internal->GetClassTable(), &subFields));
  RETURN_IF_FAILED(RestrictToSurveys(filter, dataset, type, classID, !!geometry, &surveys, keepAlive));
  RETURN_IF_FAILED(filter->get_WhereClause(clause.Out()));
  // A clause by itself is passed on as it is. Next to the survey condition it must be closed, or
  // the joined text could mean something else than both conditions together.
  if (!surveys.empty() && !sql::IsClosed(clause)) return E_INVALIDARG;
  RETURN_IF_FAILED(query->put_SubFields(com::String(subFields).get()));
  RETURN_IF_FAILED(query->put_WhereClause(com::String(sql::And(surveys, clause)).get()));
  if (IsFeatureType(type)) {
    com::Ref<IHostSpatialReference> output;
    RETURN_IF_FAILED(filter->get_OutputSpatialReference(output.Out()));
    RETURN_IF_FAILED(query->putref_OutputSpatialReference(com::String(kShapeField).get(), output));
  }
  if (geometry) RETURN_IF_FAILED(PutPlace(graphicsFilter, geometry, query.As<IHostSpatialFilter>()));
  *queryFilter = std::move(query);
  return S_OK;
}

}  // namespace

HRESULT PrepareSurveyClassQuery(ISurveyClass* surveyClass, ISurveyObjectFilter* filter,
                                com::Ref<IHostQueryFilter>* queryFilter, com::Ref<IIDSet>* keepAlive) {
  queryFilter->Reset();
  keepAlive->Reset();
  if (!filter) return com::CreateObject(CLSID_HostQueryFilter, queryFilter);
  const HRESULT result = com::Guard([&] { return Prepare(surveyClass, filter, queryFilter, keepAlive); });
  // Prepare may have made the ID set before it failed; queryFilter needs no reset, as it is
  // assigned last.
  if (FAILED(result)) keepAlive->Reset();
  return result;
}

HRESULT RestoreIDSetRows(IIDSet* keepAlive) {
  com::String unchanged;
  // The text is thrown away. Asking for it makes a set that is too long for a list check its rows
  // and write them again where they are gone; a short set has no need of rows.
  return keepAlive ? keepAlive->get_QueryString(-1, unchanged.Out()) : S_OK;
}

}  // namespace fieldstore
