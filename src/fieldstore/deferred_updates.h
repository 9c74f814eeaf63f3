// Deletions collected while surveys are deleted.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"

class SurveyDataset;

class DeferredUpdates final : public com::Face<ISurveyDatasetDeferredUpdates> {
 public:
  explicit DeferredUpdates(SurveyDataset& dataset);

  // ISurveyDatasetDeferredUpdates
  HRESULT RecordRelationDeletion(int32_t Table, int32_t ObjectID, int32_t ClassID) override;
  HRESULT RecordObjectDeletion(voskSurveyObjectType Type, int32_t ObjectID, int32_t ClassID) override;
  HRESULT RecordRelationCondition(int32_t Table, BSTR Where) override;
  HRESULT RecordVertexUnlink(IHostFeature* Feature, int32_t Vertex) override;
  HRESULT IsRelationDeletionRecorded(int32_t Table, int32_t ObjectID, int32_t ClassID,
                                     VARIANT_BOOL* IsRecorded) override;
  HRESULT IsDeletingSurveys(VARIANT_BOOL* IsDeleting) override;
  HRESULT EndDeferredUpdates() override;
  HRESULT BeginDeferredUpdates() override;

 private:
  SurveyDataset& dataset_;
};
