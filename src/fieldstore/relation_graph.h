// The stored relations of a dataset's objects, kept in memory as they are asked for.
#pragma once

#include "com/ref.h"
#include "fieldstore/internal.h"

class RelationGraph {
 public:
  HRESULT Init(ISurveyDatasetInternal* dataset);
  // For each object type: how many relations are kept, and how many stay when they are thinned out.
  void SetLimits(int32_t size, int32_t threshold);

  // After an object was stored or deleted. Bits of `lists` are the relation lists that changed.
  HRESULT AddObject(voskSurveyObjectType type, ISurveyObject* object, int32_t lists);
  HRESULT UpdateObject(voskSurveyObjectType type, ISurveyObject* object, int32_t lists);
  HRESULT RemoveObject(voskSurveyObjectType type, int32_t objectID, int32_t classID);
  // After undo and redo: what is known of the object may be wrong.
  void Invalidate(voskSurveyObjectType type, int32_t objectID, int32_t classID);

  HRESULT GetRelated(ISurveyObject* object, int32_t list, IEnumRelRows** rows);
  HRESULT GetRelatedByRelation(voskSurveyObjectType type, IEnumIDPair* sources, int32_t list,
                               IRelRowsList** rows);
  HRESULT CacheForwardStars(int32_t surveyID);  // all relations of a survey's objects
};
