// Collects objects that an edit has touched. `Update` gives them and what is drawn from them new shapes:
//
//   survey points -> simple measurements -> composite measurements, each from those before; computations are
//   stored only
//
// A coordinate stands for its point. Deleted objects leave the area that they covered.
#pragma once

#include <array>
#include <map>

#include "com/object.h"
#include "fieldstore/internal.h"
#include "fieldstore/queries/class_id_set_map.h"
#include "idl/host_geometry.h"

namespace fieldstore {

class SketchIDSet;
class SurveyDataset;

class SurveyObjectSketch final
    : public com::Object<SurveyObjectSketch, ISurveyObjectSketch, IEnumSurveyObjectEdit> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(SurveyDataset* dataset);
  void FinalRelease();

  // ---- for the ID sets that clients hold
  static constexpr int32_t kNoPhase = -1;
  IDSet* Find(int32_t phase, int32_t classID) const { return sets_[phase].Find(classID); }
  HRESULT AddID(int32_t phase, int32_t objectID, int32_t classID);
  HRESULT RemoveID(int32_t phase, int32_t objectID, int32_t classID);
  void Forget(SketchIDSet* view);

  // ISurveyObjectSketch
  HRESULT get_Objects(IEnumSurveyObject** Objects) override;
  HRESULT get_ObjectsByType(voskSurveyObjectType Type, IEnumSurveyObject** ObjectsByType) override;
  HRESULT get_ObjectsByClass(ISurveyClass* Class, IEnumSurveyObject** ObjectsByClass) override;
  HRESULT AddObject(ISurveyObject* Object) override;
  HRESULT RemoveObject(ISurveyObject* Object) override;
  HRESULT Clear() override;
  HRESULT get_IDSet(ISurveyClass* Class, IIDSet** IDSet) override;
  HRESULT Update(IHostEnvelope* InvalidArea) override;
  // IEnumSurveyObjectEdit: the dataset hands the objects to be updated back
  HRESULT Next(ISurveyObject** Object) override;
  HRESULT Reset() override;
  HRESULT Add(ISurveyObject* Object) override;

 private:
  // Phases of an update, by the order of their types.
  enum : int32_t { kPoints, kSimpleMeasurements, kCompositeMeasurements, kComputations, kPhases };
  static int32_t PhaseOf(voskSurveyObjectType type);
  HRESULT UpdatePhases();
  HRESULT RunPhase(int32_t phase);
  HRESULT UpdateSome(IEnumIDPair* some);
  HRESULT AddRelated(int32_t phase, int32_t list);
  HRESULT UpdateObject(ISurveyObject* object);

  com::Ref<ISurveyDatasetInternal> dataset_;
  com::Ref<IStoreSurveyObjects> store_;
  com::Ref<IObjectCache> cache_;
  std::array<ClassIDSetMap, kPhases> sets_;
  std::map<int32_t, com::Borrowed<SketchIDSet>> views_;  // by class
  com::Ref<IHostEnvelope> deletedExtent_;
  bool changed_ = false;

  int32_t phase_ = kNoPhase;  // of the update under way; objects that it stores aren't collected again
  com::Borrowed<IHostEnvelope> invalidArea_;
  bool outOfBounds_ = false;
};

}  // namespace fieldstore
