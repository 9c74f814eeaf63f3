/*
 * Answers for a graph of relations that holds none: calls with a result code return E_NOTIMPL, and
 * SetLimits and Invalidate do nothing. Arguments aren't read and `rows` isn't written, so a caller
 * must test the result before it uses what it passed in.
 */
#include "fieldstore/relation_graph.h"

HRESULT RelationGraph::Init(ISurveyDatasetInternal* dataset) { return E_NOTIMPL; }

void RelationGraph::SetLimits(int32_t size, int32_t threshold) {}

HRESULT RelationGraph::AddObject(voskSurveyObjectType type, ISurveyObject* object, int32_t lists) {
  return E_NOTIMPL;
}

HRESULT RelationGraph::UpdateObject(voskSurveyObjectType type, ISurveyObject* object, int32_t lists) {
  return E_NOTIMPL;
}

HRESULT RelationGraph::RemoveObject(voskSurveyObjectType type, int32_t objectID, int32_t classID) {
  return E_NOTIMPL;
}

void RelationGraph::Invalidate(voskSurveyObjectType type, int32_t objectID, int32_t classID) {}

HRESULT RelationGraph::GetRelated(ISurveyObject* object, int32_t list, IEnumRelRows** rows) {
  return E_NOTIMPL;
}

HRESULT RelationGraph::GetRelatedByRelation(voskSurveyObjectType type, IEnumIDPair* sources, int32_t list,
                                            IRelRowsList** rows) {
  return E_NOTIMPL;
}

HRESULT RelationGraph::CacheForwardStars(int32_t surveyID) { return E_NOTIMPL; }
