/*
 * Collects the IDs of touched objects in one set per phase and, on `Update`, reshapes and stores
 * them together with what depends on them. `AddObject` and `RemoveObject` sort objects by type
 * into the sets; clients can also reach these through a `SketchIDSet` for a class. `Update` runs
 * the phases in order: `RunPhase` cuts a set into batches, `UpdateSome` has the dataset fetch
 * them, and the dataset hands each object to `Add`. Between phases `AddRelated` fills the next set
 * from the ones already done. `phase_` marks an update under way and makes collecting calls do
 * nothing meanwhile.
 */
#include "fieldstore/objects/object_sketch.h"

#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/objects/database_failure.h"
#include "fieldstore/objects/object_cache.h"
#include "fieldstore/relations/internal_enumerators.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/survey_dataset.h"
#include "os/resources.h"

namespace fieldstore {

// What a sketch has collected of one class, as clients see it. Without its sketch it is a set of its own.
class SketchIDSet final : public com::Object<SketchIDSet, IIDSet> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(SurveyObjectSketch* sketch, int32_t phase, int32_t classID) {
    sketch_.Set(sketch);
    phase_ = phase;
    classID_ = classID;
    return S_OK;
  }
  void FinalRelease() {
    if (sketch_) sketch_->Forget(this);
  }
  // Called when the sketch ends before its client lets go of the set. What the sketch had
  // collected isn't copied over.
  void Detach(ISurveyDataset* dataset) {
    sketch_.Clear();
    dataset->CreateIDSet(own_.Out());
  }

  HRESULT put_CacheSize(int32_t CacheSize) override {
    IIDSet* const set = Set();
    return set ? set->put_CacheSize(CacheSize) : S_OK;
  }
  HRESULT get_CacheSize(int32_t* CacheSize) override {
    if (!CacheSize) return E_POINTER;
    *CacheSize = 0;
    IIDSet* const set = Set();
    return set ? set->get_CacheSize(CacheSize) : S_OK;
  }
  HRESULT get_QueryString(int32_t MaxStringSize, BSTR* QueryString) override {
    if (!QueryString) return E_POINTER;
    *QueryString = nullptr;
    IIDSet* const set = Set();
    return set ? set->get_QueryString(MaxStringSize, QueryString) : S_OK;
  }
  HRESULT get_IDs(IHostEnumIDs** IDs) override {
    if (!IDs) return E_POINTER;
    *IDs = nullptr;
    IIDSet* const set = Set();
    return set ? set->get_IDs(IDs) : S_OK;
  }
  HRESULT get_Count(int32_t* Count) override {
    if (!Count) return E_POINTER;
    *Count = 0;
    IIDSet* const set = Set();
    return set ? set->get_Count(Count) : S_OK;
  }
  HRESULT AddID(int32_t ID, VARIANT_BOOL* Success) override {
    // While there is a sketch, changes must go through it and not straight to the set, so that it
    // notes that there is something to update and refuses them during an update.
    if (sketch_) return sketch_->AddID(phase_, ID, classID_);
    return own_ ? own_->AddID(ID, Success) : E_FAIL;
  }
  HRESULT RemoveID(int32_t ID) override {
    if (sketch_) return sketch_->RemoveID(phase_, ID, classID_);
    return own_ ? own_->RemoveID(ID) : E_FAIL;
  }
  HRESULT AddOIDsByFilter(ISurveyClass* Class, ISurveyObjectFilter* Filter) override {
    return own_ ? own_->AddOIDsByFilter(Class, Filter) : E_NOTIMPL;
  }

 private:
  // May be null, as when the sketch has no set for the class. The getters then answer zero or
  // nothing, with success.
  IIDSet* Set() const { return sketch_ ? sketch_->Find(phase_, classID_) : own_.get(); }

  com::WeakBack<SurveyObjectSketch> sketch_;
  int32_t phase_ = 0, classID_ = -1;
  com::Ref<IIDSet> own_;
};

namespace {

// Adds `more` to an extent, in the reference of that.
HRESULT Unite(com::Ref<IHostEnvelope>* extent, IHostEnvelope* more) {
  // The clone is what gets projected below, so the caller's envelope keeps its reference.
  // Something that can't be cloned adds nothing.
  const auto clone = com::Query<IHostClone>(more);
  com::Ref<IHostClone> copy;
  if (!clone) return S_OK;
  RETURN_IF_FAILED(clone->Clone(copy.Out()));
  const auto added = copy.As<IHostEnvelope>();
  // The first envelope becomes the extent, and with it its reference becomes the one that later
  // ones are projected to.
  if (!*extent) {
    *extent = added;
    return S_OK;
  }
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED((*extent)->get_SpatialReference(reference.Out()));
  if (reference) {
    RETURN_IF_FAILED(added->Project(reference));
  } else {
    RETURN_IF_FAILED(added->get_SpatialReference(reference.Out()));
    // An extent without a reference takes over that of the added envelope, and its numbers are
    // then read in it.
    RETURN_IF_FAILED((*extent)->put_SpatialReference(reference));
  }
  return (*extent)->Union(added);
}

HRESULT IDsOf(ISurveyObject* object, IDPair* ids) {
  RETURN_IF_FAILED(object->get_ID(&ids->first));
  if (ids->first < 0) return E_INVALIDARG;
  return object->get_SurveyClassID(&ids->second);
}

// A list of its own, so the sets may change while it is read. It throws on failure, so callers
// have to run under a `com::Guard`, as `Update` provides for all phases.
com::Ref<IDPairList> PairsOf(const ClassIDSetMap& sets) {
  const com::Ref<IDPairList> pairs = com::Make<IDPairList>();
  for (const auto& [classID, set] : sets) {
    com::Ref<IHostEnumIDs> ids;
    com::ThrowIfFailed(set->get_IDs(ids.Out()));
    for (int32_t id = -1; ids && ids->Next(&id) == S_OK;) pairs->Insert(id, classID);
  }
  return pairs;
}

}  // namespace

HRESULT SurveyObjectSketch::FinalConstruct(SurveyDataset* dataset) {
  dataset_ = &dataset->internal();
  RETURN_IF_FAILED(dataset->StoreSurveyObjects(VARIANT_TRUE, store_.Out()));
  RETURN_IF_FAILED(dataset->get_ObjectCache(cache_.Out()));
  for (ClassIDSetMap& sets : sets_) sets.SetSource(dataset, 128);
  return S_OK;
}

void SurveyObjectSketch::FinalRelease() {
  const auto dataset = dataset_.As<ISurveyDataset>();
  // Views that clients still hold point back here, so each is cut loose. The map is emptied first,
  // so nothing here refers to them any more.
  for (const auto& [classID, view] : std::exchange(views_, {})) view->Detach(dataset);
}

int32_t SurveyObjectSketch::PhaseOf(voskSurveyObjectType type) {
  switch (type) {
    case voskSurveySOSurveyPoint:
      return kPoints;
    case voskSurveySOSimpleMeasurement:
      return kSimpleMeasurements;
    case voskSurveySOCompositeMeasurement:
      return kCompositeMeasurements;
    case voskSurveySOComputation:
      return kComputations;
    default:
      return kNoPhase;
  }
}

// ---- collecting

HRESULT SurveyObjectSketch::get_Objects(IEnumSurveyObject**) { return E_NOTIMPL; }
HRESULT SurveyObjectSketch::get_ObjectsByType(voskSurveyObjectType, IEnumSurveyObject**) { return E_NOTIMPL; }
HRESULT SurveyObjectSketch::get_ObjectsByClass(ISurveyClass*, IEnumSurveyObject**) { return E_NOTIMPL; }

HRESULT SurveyObjectSketch::AddID(int32_t phase, int32_t objectID, int32_t classID) {
  if (phase_ != kNoPhase) return S_OK;
  changed_ = true;
  return sets_[phase].AddID(objectID, classID);
}

HRESULT SurveyObjectSketch::RemoveID(int32_t phase, int32_t objectID, int32_t classID) {
  if (phase_ != kNoPhase) return S_OK;
  changed_ = true;
  return sets_[phase].RemoveID(objectID, classID);
}

HRESULT SurveyObjectSketch::AddObject(ISurveyObject* Object) {
  if (!Object) return E_INVALIDARG;
  if (phase_ != kNoPhase) return S_OK;
  VARIANT_BOOL isNew = VARIANT_FALSE, isDeleted = VARIANT_FALSE;
  voskSurveyObjectType type = voskSurveySOAny;
  RETURN_IF_FAILED(Object->IsNew(&isNew));
  // The sets hold only IDs, and the object is fetched again by them in the update, so it must have
  // been stored before.
  if (isNew) return E_INVALIDARG;
  RETURN_IF_FAILED(Object->IsDeleted(&isDeleted));
  // A deleted object can't be fetched later, so only its extent is kept. This doesn't set
  // `changed_`: `Update` looks at the extent separately.
  if (isDeleted) {
    com::Ref<IHostEnvelope> extent;
    if (const auto graphics = com::Query<IGraphicsObject>(Object)) graphics->get_Extent(extent.Out());
    return extent ? Unite(&deletedExtent_, extent) : S_OK;
  }
  RETURN_IF_FAILED(Object->get_SurveyObjectType(&type));
  IDPair ids;
  if (type == voskSurveySOCoordinate) {
    RETURN_IF_FAILED(IDsOf(Object, &ids));
    const auto coordinate = com::Query<ICoordinate>(Object);
    if (!coordinate) return E_INVALIDARG;
    // Overwrites the coordinate's own IDs with those of its point. Coordinate 12 of class 5 that
    // belongs to point 7 of class 3 thus puts 7 under class 3 into the points. One without a point
    // collects nothing.
    RETURN_IF_FAILED(coordinate->PointID(&ids.first, &ids.second));
    return ids.first < 0 ? S_OK : AddID(kPoints, ids.first, ids.second);
  }
  if (PhaseOf(type) == kNoPhase) return S_OK;
  RETURN_IF_FAILED(IDsOf(Object, &ids));
  // Keeps the object at hand for the fetch in the update. The result is ignored, since the
  // collected ID is enough to go on.
  cache_->CacheObject(Object);
  return AddID(PhaseOf(type), ids.first, ids.second);
}

HRESULT SurveyObjectSketch::RemoveObject(ISurveyObject* Object) {
  if (!Object) return E_INVALIDARG;
  if (phase_ != kNoPhase) return S_OK;
  voskSurveyObjectType type = voskSurveySOAny;
  RETURN_IF_FAILED(Object->get_SurveyObjectType(&type));
  if (type == voskSurveySOCoordinate) return AddObject(Object);  // its point looks different without it
  if (PhaseOf(type) == kNoPhase) return S_OK;
  IDPair ids;
  RETURN_IF_FAILED(IDsOf(Object, &ids));
  return RemoveID(PhaseOf(type), ids.first, ids.second);
}

// Views of the sets stay valid, because they look their set up on each call.
HRESULT SurveyObjectSketch::Clear() {
  for (ClassIDSetMap& sets : sets_) sets.Clear();
  deletedExtent_.Reset();
  changed_ = false;
  return S_OK;
}

HRESULT SurveyObjectSketch::get_IDSet(ISurveyClass* Class, IIDSet** IDSet) {
  if (!Class || !IDSet) return S_OK;
  *IDSet = nullptr;
  voskSurveyObjectType type = voskSurveySOAny;
  int32_t classID = -1;
  if (FAILED(Class->get_SurveyObjectType(&type)) || PhaseOf(type) == kNoPhase) return S_OK;
  if (FAILED(Class->get_ID(&classID)) || classID < 0) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Borrowed<SketchIDSet>& place = views_[classID];
    // One view per class is shared by all who ask while somebody holds it. The map doesn't keep it
    // alive; a view that ends takes itself out through `Forget`.
    com::Ref<SketchIDSet> view(place.get());
    if (!view) {
      RETURN_IF_FAILED(com::Create(&view, this, PhaseOf(type), classID));
      place = view.get();
    }
    return view.CopyTo(IDSet);
  });
}

void SurveyObjectSketch::Forget(SketchIDSet* view) {
  std::erase_if(views_, [&](const auto& place) { return place.second.get() == view; });
}

// ---- updating

HRESULT SurveyObjectSketch::Update(IHostEnvelope* InvalidArea) {
  // Storing objects may lead back here; a nested call leaves the work to the one under way.
  if (phase_ != kNoPhase) return S_OK;
  if (changed_) {
    invalidArea_ = InvalidArea;
    outOfBounds_ = false;
    HRESULT result = com::Guard([&] { return UpdatePhases(); });
    // From here to the flush everything runs after a failure too, or the sketch would stop
    // collecting for good and written rows would stay pending. The first error is the one
    // returned.
    phase_ = kNoPhase;
    invalidArea_ = nullptr;
    if (const HRESULT flushed = store_->Flush(); SUCCEEDED(result)) result = flushed;
    RETURN_IF_FAILED(result);
    // Reached only on success, so a failed update is tried in full by the next call. The sets
    // themselves are kept until `Clear`.
    changed_ = false;
  }
  if (!InvalidArea || !deletedExtent_) return S_OK;
  com::Ref<IHostEnvelope> area(InvalidArea);
  // `area` refers to the caller's own envelope and isn't null, so `Unite` enlarges that one in
  // place. Without an `InvalidArea` the extent waits for a later call.
  RETURN_IF_FAILED(Unite(&area, deletedExtent_));
  deletedExtent_.Reset();
  return S_OK;
}

HRESULT SurveyObjectSketch::UpdatePhases() {
  RETURN_IF_FAILED(RunPhase(kPoints));
  // Ends the update before measurements are drawn from points that have no proper place.
  if (outOfBounds_) {
    return common::ReportError(HOST_E_COORDINATES_OUT_OF_BOUNDS, {}, ISurveyObjectSketch::iid,
                               os::Text(IDS_SHAPES_OUT_OF_BOUNDS), {.extended = true});
  }
  RETURN_IF_FAILED(AddRelated(kSimpleMeasurements,
                              FindRelationList(voskSurveySOSurveyPoint, voskSurveySOSimpleMeasurement)));
  RETURN_IF_FAILED(RunPhase(kSimpleMeasurements));
  RETURN_IF_FAILED(AddRelated(kCompositeMeasurements,
                              FindRelationList(voskSurveySOSurveyPoint, voskSurveySOCompositeMeasurement)));
  // Must come after the simple measurements were added: point 7 brings in a simple measurement,
  // and that one brings in composites that may have no relation to point 7 themselves.
  RETURN_IF_FAILED(AddRelated(kCompositeMeasurements, FindRelationList(voskSurveySOSimpleMeasurement,
                                                                       voskSurveySOCompositeMeasurement)));
  RETURN_IF_FAILED(RunPhase(kCompositeMeasurements));
  return RunPhase(kComputations);
}

HRESULT SurveyObjectSketch::RunPhase(int32_t phase) {
  // 250 points go in batches of 100, 100 and 50; 1000 measurements in 499, 499 and 2.
  const std::size_t atOnce = phase == kPoints ? 100 : 499;
  phase_ = phase;
  const com::Ref<IDPairList> all = PairsOf(sets_[phase]);
  for (IDPair ids; all->Next(&ids.first, &ids.second) == S_OK;) {
    const com::Ref<IDPairList> some = com::Make<IDPairList>();
    some->Insert(ids.first, ids.second);
    // The count is tested before `Next`. The other way round, a full batch would take one more ID
    // from `all` and lose it.
    while (some->Count() < atOnce && all->Next(&ids.first, &ids.second) == S_OK) {
      some->Insert(ids.first, ids.second);
    }
    RETURN_IF_FAILED(common::StoreTogether(dataset_->GetWorkspace(), [&] { return UpdateSome(some); }));
  }
  return S_OK;
}

// Points look through their coordinates: what is read for many of them at once isn't read for each.
HRESULT SurveyObjectSketch::UpdateSome(IEnumIDPair* some) {
  if (phase_ == kPoints) {
    const int32_t coordinates = FindRelationList(voskSurveySOSurveyPoint, voskSurveySOCoordinate);
    com::Ref<IRelRowsList> relations;
    RETURN_IF_FAILED(
        dataset_->GetRelatedByRelation(voskSurveySOSurveyPoint, some, coordinates, relations.Out()));
  }
  // The list was just filled and perhaps read for the coordinates, so it goes back to its start
  // for the fetch.
  RETURN_IF_FAILED(some->Reset());
  return dataset_->FetchObjects(some, this);
}

// Collects what is at the other end of a relation list of collected objects.
HRESULT SurveyObjectSketch::AddRelated(int32_t phase, int32_t list) {
  const voskSurveyObjectType type = RelationListOf(list).source();
  com::Ref<IRelRowsList> lists;
  // The source type of the list picks the set to start from: a list from points to simple
  // measurements reads the points.
  RETURN_IF_FAILED(dataset_->GetRelatedByRelation(type, PairsOf(sets_[PhaseOf(type)]), list, lists.Out()));
  for (com::Ref<IEnumRelRows> rows; lists->Next(rows.Out()) == S_OK && rows;) {
    for (IDPair ids; rows->NextIDs(&ids.first, &ids.second) == S_OK;) {
      // Goes to the set directly. `AddID` of the sketch would ignore it, since `phase_` is set
      // during an update.
      RETURN_IF_FAILED(sets_[phase].AddID(ids.first, ids.second));
    }
  }
  return S_OK;
}

// The dataset only gives objects to this enumerator through `Add`; there is nothing to read from
// it.
HRESULT SurveyObjectSketch::Next(ISurveyObject**) { return E_NOTIMPL; }
HRESULT SurveyObjectSketch::Reset() { return E_NOTIMPL; }

// One object that can't be updated doesn't keep the others from it. Whoever holds it reads what is stored,
// unless it was edited before.
HRESULT SurveyObjectSketch::Add(ISurveyObject* Object) {
  VARIANT_BOOL edited = VARIANT_FALSE;
  // Whether it was edited has to be asked before the update, which changes the object itself.
  if (!Object || FAILED(Object->IsDirty(&edited))) return S_OK;
  const HRESULT result = UpdateObject(Object);
  const bool failed = common::IsOfDatabase(result);
  // Three outcomes: a database failure is returned to the dataset, coordinates out of bounds are
  // noted for `UpdatePhases`, and other failures just leave this object out.
  if (!failed && result != HOST_E_COORDINATES_OUT_OF_BOUNDS) return S_OK;
  outOfBounds_ = outOfBounds_ || !failed;
  const auto refused = com::Query<ISurveyObjectInternal>(Object);
  // Values are put back only if the object had no edits before, because reverting would throw
  // those away too.
  const HRESULT reverted = refused && !edited ? refused->RevertValues() : S_FALSE;
  if (failed) return result;
  if (reverted != S_OK) return FAILED(reverted) ? reverted : S_OK;
  // Its coordinates may have got a mean, which is stored already and would belong to nobody.
  RETURN_IF_FAILED(Object->IsDirty(&edited));
  return edited ? store_->Store(Object) : S_OK;
}

HRESULT SurveyObjectSketch::UpdateObject(ISurveyObject* object) {
  if (phase_ == kPoints) {
    const auto point = com::Query<ISurveyPoint>(object);
    const HRESULT result = point ? point->ManageCoordinates(nullptr) : E_FAIL;
    // A point whose coordinates can't be managed is left as it is: S_FALSE skips the shape and the
    // storing below, and `Add` goes on with the next. Database failures pass through.
    if (FAILED(result)) return common::IsOfDatabase(result) ? result : S_FALSE;
  } else if (VARIANT_BOOL locked = VARIANT_FALSE; SUCCEEDED(object->IsLocked(&locked)) && locked) {
    return S_FALSE;  // a colleague's sight: a new shape of it couldn't be stored, and would wait for that
  }
  if (phase_ != kComputations) {
    const auto graphics = com::Query<IGraphicsObject>(object);
    if (!graphics) return S_FALSE;
    // Comes before the storing, so that the new shape is written with the row. `invalidArea_` is
    // null if the caller of `Update` gave none.
    RETURN_IF_FAILED(graphics->ManageGeometry(invalidArea_));
  }
  return store_->Store(object);
}

}  // namespace fieldstore
