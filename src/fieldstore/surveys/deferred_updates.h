// Deletions collected while surveys are deleted, so that few statements do them. Until then the rows are
// still there; who reads relations asks `IsRelationDeletionRecorded`.
//
// Computations that are deleted alone take their coordinates along at once, but those of many are searched
// for together.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "com/object.h"
#include "fieldstore/internal.h"
#include "fieldstore/relations/internal_enumerators.h"
#include "idl/computation_deletion.h"

namespace fieldstore {

class SurveyDataset;

class DeferredUpdates final : public com::Face<ISurveyDatasetDeferredUpdates, IComputationDeletion> {
 public:
  explicit DeferredUpdates(SurveyDataset& dataset);
  bool collecting() const { return collecting_; }  // surveys are being deleted

  // Those that the computation has placed.
  HRESULT FindCoordinatesOf(IDPair computation, IDPairList* coordinates);
  void CoordinateAdded() { placed_.clear(); }  // it may be of any computation

  // IComputationDeletion
  HRESULT BeginDeletion(IHostArray* Computations) override;
  HRESULT EndDeletion() override;

  // ISurveyDatasetDeferredUpdates
  HRESULT RecordRelationDeletion(int32_t Table, int32_t ObjectID, int32_t ClassID) override;
  HRESULT RecordObjectDeletion(voskSurveyObjectType Type, int32_t ObjectID, int32_t ClassID) override;
  HRESULT RecordVertexUnlink(IHostFeature* Feature, int32_t PointID) override;
  HRESULT IsRelationDeletionRecorded(int32_t Table, int32_t ObjectID, int32_t ClassID,
                                     VARIANT_BOOL* IsRecorded) override;
  // Does what was collected. After a failure the rest is dropped, and the caller aborts its edit operation.
  HRESULT EndDeferredUpdates() override;
  HRESULT BeginDeferredUpdates() override;

 private:
  using ObjectsByClass = std::map<int32_t, std::set<int32_t>>;
  struct Collected {
    std::map<int32_t, ObjectsByClass> relationsOf;  // owners by relation table
    std::map<voskSurveyObjectType, ObjectsByClass> objects;
    // Unique IDs of the points that features are linked to, by feature ID.
    std::map<com::Ref<IHostFeatureClass>, std::map<int32_t, std::vector<int32_t>>> links;
  };
  using Placed = std::map<IDPair, std::vector<IDPair>>;  // coordinates by computation
  HRESULT ReadPlaced(const ObjectsByClass& computations, Placed* placed);
  HRESULT DeleteRelations(const Collected& collected);
  HRESULT DeleteObjects(const Collected& collected);
  HRESULT UnlinkVertices(const Collected& collected);

  SurveyDataset& dataset_;
  bool collecting_ = false;
  Collected collected_;
  Placed placed_;  // by those that are about to be deleted
};

}  // namespace fieldstore
