// The stored relations of a dataset's objects, kept in memory as they are asked for. Relations are read for
// many objects at once: for all of a class that somebody asked for lately.
#pragma once

#include <array>

#include "com/ref.h"
#include "fieldstore/internal.h"
#include "fieldstore/relations/known_relations.h"

namespace fieldstore {

class RelationGraph {
 public:
  // `dataset` owns the graph.
  HRESULT Init(ISurveyDatasetInternal* dataset);
  // For each object type: of how many objects relations are kept, and of how many when they are thinned out.
  void SetLimits(int32_t size, int32_t threshold);

  // After an object was stored or deleted. Bits of `lists` are the relation lists that changed.
  HRESULT AddObject(voskSurveyObjectType type, ISurveyObject* object, int32_t lists);
  HRESULT UpdateObject(voskSurveyObjectType type, ISurveyObject* object, int32_t lists);
  HRESULT RemoveObject(voskSurveyObjectType type, int32_t objectID, int32_t classID);
  // After undo, redo and other changes past the objects. Relations that came back may be those of any object.
  void Clear();
  // Another number than before: relations may have changed since.
  uint32_t changes();

  // An object that isn't stored: E_FAIL.
  HRESULT GetRelated(ISurveyObject* object, int32_t list, IEnumRelRows** rows);
  HRESULT GetRelatedByRelation(voskSurveyObjectType type, IEnumIDPair* sources, int32_t list,
                               IRelRowsList** rows);
  // Objects are asked for in the order of their IDs now, so relations are read for those that follow.
  void SetReadAhead(bool readAhead) { readAhead_ = readAhead; }

 private:
  void FollowOthers();  // forgets all when other programs may have changed relations
  KnownRelations& Sources(int32_t list);
  HRESULT Load(int32_t list, int32_t classID);
  HRESULT Store(ISurveyObject* object, int32_t lists, bool isNew);
  void Unlink(IDPair object, int32_t list);
  com::Ref<IEnumRelRows> HandOut(IDPair source, int32_t list) const;

  com::Borrowed<ISurveyDatasetInternal> dataset_;
  com::Borrowed<ISurveyDatasetDeferredUpdates> deferred_;
  std::array<KnownRelations, voskSurveySOAny> known_;  // by object type
  bool readAhead_ = false;
  uint32_t changes_ = 0;
  int64_t othersMark_ = 0;  // of others' changes, when somebody asked last
};

}  // namespace fieldstore
