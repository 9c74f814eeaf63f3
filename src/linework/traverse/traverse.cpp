/*
 * Keeps a survey traverse: an ordered list of legs stored as a blob in its row, and relations that
 * tie the row to its points and measurements. Load reads the legs into the sequence, where Chain
 * gives each leg the station it starts from and the point sighted back to. Removing legs or
 * replacing a point goes through OnLegsChanged, which chains again and then brings the relations
 * in line with the legs. Compute loads, relates the points, runs a TraverseRun and writes its
 * results to a second blob, which get_MeasurementResults reads back. The sequence and the traverse
 * point at each other, so the sequence's pointer is cleared when the traverse is deleted or
 * destroyed.
 */
#include "linework/traverse/traverse.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <tuple>

#include "com/answer.h"
#include "com/module.h"
#include "common/constructions/measured_traverse.h"
#include "common/errors.h"
#include "common/map/ground_measure.h"
#include "common/packages/find_class.h"
#include "common/values/filled_text.h"
#include "common/values/values.h"
#include "linework/measurements/simple_measurement.h"
#include "linework/resource_ids.h"
#include "linework/traverse/traverse_results.h"
#include "linework/traverse/traverse_run.h"

namespace linework {

// ---- the sequence

void TraverseSequence::Attach(Traverse* traverse) {
  // Null is passed on to the legs too, since a caller may hold the sequence or a leg longer than
  // the traverse lives.
  traverse_ = traverse;
  for (const auto& leg : legs_) leg->Attach(traverse);
}

// Ties the leg to the traverse but doesn't add it to the list: callers do that, and then have to
// chain.
HRESULT TraverseSequence::NewLeg(com::Ref<TraverseLeg>* leg) {
  RETURN_IF_FAILED(com::Create(leg));
  (*leg)->Attach(traverse_);
  return S_OK;
}

// The new legs are built aside and moved in once every record has been read, so a failure leaves
// the present legs as they were. A null stream gives no records and so an empty sequence.
HRESULT TraverseSequence::Read(IStream* stream) {
  std::vector<LegRecord> records;
  std::vector<com::Ref<TraverseLeg>> legs;
  if (stream) RETURN_IF_FAILED(ReadLegs(stream, &records));
  for (const LegRecord& record : records) {
    RETURN_IF_FAILED(NewLeg(&legs.emplace_back()));
    RETURN_IF_FAILED(legs.back()->Read(record));
  }
  // Callers may still hold the old legs, so these are cut off before the list lets go of them.
  for (const auto& leg : legs_) leg->Attach(nullptr);
  legs_ = std::move(legs);
  // Has to follow the move, since it walks legs_, and needs an attached traverse to ask for the
  // start and the backsight.
  Chain();
  return S_OK;
}

// Legs that aren't stored are left out here and in Targets, so both lists describe the same legs
// in the same order.
std::vector<LegRecord> TraverseSequence::Records() const {
  std::vector<LegRecord> records;
  for (const auto& leg : legs_) {
    if (leg->IsStored()) records.push_back(leg->Record());
  }
  return records;
}

// With start A, backsight B and legs to C, sideshot D and E, the first leg goes from A with B
// behind, and both others go from C with A behind.
void TraverseSequence::Chain() {
  com::Ref<ISurveyPoint> station, back;
  traverse_->get_StartPoint(station.Out());
  traverse_->get_BacksightPoint(back.Out());
  for (const auto& leg : legs_) {
    com::Ref<ISurveyPoint> to;
    leg->MoveTo(station, back);
    leg->get_ToPoint(to.Out());
    // A sideshot is measured from the station without moving it, and a leg without an end point
    // gives no new station: the next leg starts where this one did.
    if (leg->IsSideshot() || !to) continue;
    leg->get_FromPoint(back.Out());
    station = to;
  }
}

// HasChangedLegs compares these with the ids of the last load or store, so a leg that ends on
// another point counts as a change.
std::vector<int32_t> TraverseSequence::Targets() const {
  std::vector<int32_t> targets;
  for (const auto& leg : legs_) {
    com::Ref<ISurveyPoint> to;
    leg->get_ToPoint(to.Out());
    if (leg->IsStored()) targets.push_back(common::GetSurveyObjectIDs(to).id);
  }
  return targets;
}

// True if a valid leg that isn't a sideshot reaches the same point. For an ordinary leg the walk
// stops at the leg itself, so only earlier legs count. For a sideshot later ones count as well: a
// sideshot to B followed by an ordinary leg to B gives true.
bool TraverseSequence::ChecksAStation(TraverseLeg* leg) const {
  com::Ref<ISurveyPoint> target;
  leg->get_ToPoint(target.Out());
  for (const auto& other : legs_) {
    com::Ref<ISurveyPoint> to;
    VARIANT_BOOL valid = VARIANT_FALSE;
    if (other.get() == leg && !leg->IsSideshot()) return false;
    other->get_ToPoint(to.Out());
    if (other->IsSideshot() || !common::IsSameSurveyObject(to, target)) continue;
    other->IsValid(&valid);
    if (valid) return true;
  }
  return false;
}

HRESULT TraverseSequence::get_Count(int32_t* Count) { return com::Answer(legs_.size(), Count); }

HRESULT TraverseSequence::get_Measurement(int32_t Index, ICOGOTraverseMeasurement** Measurement) {
  if (!Measurement) return E_POINTER;
  *Measurement = nullptr;
  return IsIndex(Index) ? com::Ref<ICOGOTraverseMeasurement>(legs_[Index]).CopyTo(Measurement) : E_INVALIDARG;
}

// An index of -1 appends; one that exists gives E_FAIL and one that doesn't E_INVALIDARG. The leg
// is chained before the caller gets it, so it has its station by then. Relations aren't touched
// here, unlike on removal.
HRESULT TraverseSequence::NewMeasurement(int32_t Index, ICOGOTraverseMeasurement** Measurement) {
  if (!Measurement) return E_POINTER;
  *Measurement = nullptr;
  if (!traverse_) return E_UNEXPECTED;
  if (Index != -1) return IsIndex(Index) ? E_FAIL : E_INVALIDARG;  // only at the end
  return com::Guard([&]() -> HRESULT {
    com::Ref<TraverseLeg> leg;
    RETURN_IF_FAILED(NewLeg(&leg));
    legs_.push_back(leg);
    Chain();
    return com::Ref<ICOGOTraverseMeasurement>(leg).CopyTo(Measurement);
  });
}

HRESULT TraverseSequence::RemoveMeasurement(int32_t Index) {
  if (!IsIndex(Index)) return E_INVALIDARG;
  legs_[Index]->Attach(nullptr);
  legs_.erase(legs_.begin() + Index);
  // The legs after the gap may now start from another station, and points and measurements of the
  // removed leg may no longer be needed. Without a traverse there is only the list to change.
  return traverse_ ? traverse_->OnLegsChanged() : S_OK;
}

HRESULT TraverseSequence::Clear() {
  for (const auto& leg : legs_) leg->Attach(nullptr);
  legs_.clear();
  return traverse_ ? traverse_->OnLegsChanged() : S_OK;
}

// ---- the traverse as a survey object

Traverse::~Traverse() {
  if (sequence_) sequence_->Attach(nullptr);
}

// The order counts: tools_ is given the relations, so they have to be queried first. sequence_ is
// null until it is created here and again after Delete, which Load answers with E_UNEXPECTED.
HRESULT Traverse::FinalConstruct() {
  RETURN_IF_FAILED(PackageComputation::FinalConstruct());
  RETURN_IF_FAILED(part_.Query(&relations_));
  RETURN_IF_FAILED(part_.Query(&settings_));
  tools_.Attach(row_.get(), relations_.get());
  RETURN_IF_FAILED(com::Create(&sequence_));
  sequence_->Attach(this);
  return S_OK;
}

// What can't be read fails here, so that nothing is written over it.
HRESULT Traverse::Load() {
  if (!sequence_) return E_UNEXPECTED;
  // A second call must not read again, or it would replace legs changed in memory with the stored
  // ones.
  if (IsLoaded()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IStream> stream;
    RETURN_IF_FAILED(ReadBlob(row_.get(), voskSurveyCOGOTraverseParameters, &stream));
    RETURN_IF_FAILED(sequence_->Read(stream));
    method_.Reset();  // its figures belong to other legs
    storedLegs_ = sequence_->Records();
    storedTargets_ = sequence_->Targets();
    version_ = tools_.Version();
    // Set last: after a failure the traverse doesn't count as loaded, so Store leaves the blob
    // alone and the next Load tries again.
    isLoaded_ = true;
    return S_OK;
  });
}

// Legs not stored yet are in neither list, so adding one doesn't count as a change until it is
// stored.
bool Traverse::HasChangedLegs() const {
  return IsLoaded() && (sequence_->Records() != storedLegs_ || sequence_->Targets() != storedTargets_);
}

HRESULT Traverse::IsDirty(VARIANT_BOOL* IsDirty) {
  RETURN_IF_FAILED(row_->IsDirty(IsDirty));
  // The row can't know of legs changed in memory, as they reach it only in Store.
  if (HasChangedLegs()) *IsDirty = VARIANT_TRUE;
  return S_OK;
}

HRESULT Traverse::Store() {
  return com::Guard([&]() -> HRESULT {
    const bool loaded = IsLoaded();
    if (loaded) {
      // The legs store their changes before anything is derived from them, so the relations and
      // records made below describe the stored state.
      for (const auto& leg : sequence_->legs()) {
        if (leg->IsStored()) RETURN_IF_FAILED(leg->StoreChanges());
      }
      RETURN_IF_FAILED(RelateMeasurements());
    }
    // The blob is rewritten only if the legs differ from those last read or written, and before
    // the row is stored, so that it goes out with the row.
    if (HasChangedLegs()) {
      com::Ref<IStream> stream;
      std::vector<LegRecord> legs = sequence_->Records();
      RETURN_IF_FAILED(NewBlob(&stream));
      RETURN_IF_FAILED(WriteLegs(stream, legs));
      RETURN_IF_FAILED(WriteBlob(row_.get(), voskSurveyCOGOTraverseParameters, stream));
      storedLegs_ = std::move(legs);
      storedTargets_ = sequence_->Targets();
    }
    RETURN_IF_FAILED(row_->Store());
    // Taken after the row is stored, so that this store is included in it.
    if (loaded) version_ = tools_.Version();
    return S_OK;
  });
}

HRESULT Traverse::Delete() {
  // The row goes first: if it can't be deleted, the sequence stays attached and usable.
  RETURN_IF_FAILED(row_->Delete());
  if (sequence_) sequence_->Attach(nullptr);
  sequence_.Reset();
  return S_OK;
}

HRESULT Traverse::CheckState(int32_t StateMask, int32_t* State) {
  if (!State) return E_POINTER;
  *State = voskSurveyComputationStateValid;
  return com::Guard([&] {
    // Age is looked into only if the mask asks for it. A traverse that is out of date says so in
    // State and returns S_OK.
    const bool isOld =
        StateMask & voskSurveyComputationStateOutOfDate && (tools_.IsOutOfDate() || HasLostPoint());
    if (isOld) *State |= voskSurveyComputationStateOutOfDate;
    // S_FALSE means valid with something to remark on. The checks are skipped for an old traverse.
    return !isOld && (WhatTurns() || ExceedsLimits() || tools_.AreContradicted(NewPoints())) ? S_FALSE : S_OK;
  });
}

// Looks at the start, the end and, if angles are turned from a backsight, the backsight point. A
// missing start or backsight means a loss, a missing end doesn't.
bool Traverse::HasLostPoint() {
  voskSurveyCOGOTraverseType type{};
  get_TraverseType(&type);
  for (const int32_t role : {kBacksight.targetRole, kBacksight.pointRole, kForesight.pointRole}) {
    if (role == kBacksight.targetRole && type != voskSurveyCOGOTraverseTypeAngleRight) continue;
    com::Ref<IEnumRel> points;
    com::Ref<ISurveyObject> point;
    int32_t found = 0;
    VARIANT_BOOL wasKnown = VARIANT_FALSE;
    relations_->get_ModRels(voskSurveySOSurveyPoint, role, points.Out());
    const bool isThere = points && points->NextRel(point.Out(), &found, &wasKnown) == S_OK && point;
    if (!isThere && role != kForesight.pointRole) return true;  // a colleague has deleted it
    // The active flag serves as a memory: RelatePoints makes the end active only while it is
    // known. An active relation to a point that no longer has a place elsewhere therefore shows
    // that the place was lost since.
    if (isThere && wasKnown && !tools_.IsPlacedElsewhere(point.As<ISurveyPoint>().get())) return true;
  }
  common::SurveyObjectIDs foresight;
  const auto hadForesight = ReadForesight(&foresight);
  // Both directions count: a foresight that has got a place since, and one that has lost it.
  return hadForesight && *hadForesight != HasForesight();
}

// Empty if no foresight measurement is related; otherwise whether its relation is active. The ids
// are to be used only if there is a value.
std::optional<bool> Traverse::ReadForesight(common::SurveyObjectIDs* measurement) {
  com::Ref<IEnumRelData> data;
  int32_t role = 0;
  VARIANT_BOOL active = VARIANT_FALSE;
  relations_->get_ModRelsData(voskSurveySOSimpleMeasurement, kForesight.measurementRole, data.Out());
  if (!data || data->NextRelData(&measurement->id, &measurement->classId, &role, &active) != S_OK) return {};
  return active != VARIANT_FALSE;
}

bool Traverse::HasForesight() {
  com::Ref<ISurveyPoint> point;
  return SUCCEEDED(get_ForesightPoint(point.Out())) && tools_.PositionElsewhere(point);
}

HRESULT Traverse::SettingsChanged(double Turned) {
  // The sights are rewritten and stored before the settings are told, so a failure here keeps the
  // settings from handling the turn. A turn of 0 leaves both sights alone.
  RETURN_IF_FAILED(com::Guard([&]() -> HRESULT {
    for (const bool back : {true, false}) {
      const common::TraverseSight sight = common::ReadSight(this, back);
      if (Turned == 0 || !sight.IsFromPoints(Turned)) continue;
      RETURN_IF_FAILED(tools_.PutMeasured(sight.measurement, voskSurveyCOGOSimpleMeasDir,
                                          voskSurveyUOMDirection, com::Variant(*sight.azimuth)));
      RETURN_IF_FAILED(sight.measurement->Store());
    }
    return S_OK;
  }));
  return settings_->SettingsChanged(Turned);
}

// How far its points lie from the start.
static double ReachOf(const ComputationTools& tools) {
  // Stays 0 if the start has no position or there are no placed new points, and WhatTurns then
  // finds nothing worth telling.
  double reach = 0;
  const auto start = tools.PositionOf(voskSurveyCOGOTraverseRoleStartPoint);
  for (const auto& [id, point] :
       tools.RelatedByID(voskSurveySOSurveyPoint, voskSurveyCOGOTraverseRoleNewPoint)) {
    const auto place = tools.PositionOf(point.As<IKVPoint>());
    if (start && place) reach = std::max(reach, common::Distance(*start, *place));
  }
  return reach;
}

// Gives the target of the first sight whose change matters, backsight before foresight, or null.
// Only traverses with angles to the right depend on a sight in this way.
com::Ref<IKVPoint> Traverse::WhatTurns() {
  voskSurveyCOGOTraverseType type{};
  voskSurveyCOGOTraverseAdjustmentMethod adjustment{};
  get_TraverseType(&type);
  get_AdjustmentMethod(&adjustment);
  if (type != voskSurveyCOGOTraverseTypeAngleRight) return nullptr;
  for (const bool back : {true, false}) {
    if (!back && adjustment == voskSurveyCOGOTraverseAdjustNone) break;  // the foresight has no part in it
    const common::TraverseSight sight = common::ReadSight(this, back);
    // The turn times the reach is about how far the farthest point shifts sideways: 0.001 over 500
    // gives 0.5. hasMoved is tested first because aside is read only then.
    if (sight.hasMoved && std::abs(*sight.aside) * ReachOf(tools_) > common::kWorthTelling)
      return sight.target.As<IKVPoint>();
  }
  return nullptr;
}

// Either limit is enough, and one that isn't set is left out. The misclosure limit applies to east
// and north separately: 0.04 in both keeps within 0.05, though the distance is about 0.057.
bool Traverse::ExceedsLimits() {
  const auto widest = tools_.Measured(row_.get(), voskSurveyCOGOTraverseMisclosureLimit, voskSurveyUOMLength);
  com::Variant error;
  get_RelErrorLimit(&error);
  const auto percent = common::NumberIn(error);
  if ((!widest && !percent) || !common::KnownEndOf(this)) return false;  // reading the legs takes its time
  const auto closure = common::ClosureOf(this, common::ReadMeasuredTraverse(this).legs);
  // Multiplying out avoids dividing by the length. A distance of 0.05 over 200 with a limit of
  // 0.02 percent compares 5 with 4 and exceeds it.
  return closure && ((widest && std::max(std::abs(closure->east), std::abs(closure->north)) > *widest) ||
                     (percent && closure->distance * 100 > closure->length * *percent));
}

// Comes from the relations, not from the legs, so CheckState can use it without loading.
std::vector<com::Ref<ISurveyPoint>> Traverse::NewPoints() const {
  std::vector<com::Ref<ISurveyPoint>> placed;
  for (const auto& [id, point] :
       tools_.RelatedByID(voskSurveySOSurveyPoint, voskSurveyCOGOTraverseRoleNewPoint))
    placed.push_back(point.As<ISurveyPoint>());
  return placed;
}

// Nothing of this keeps it from being computed.
HRESULT Traverse::TellRemarks() {
  HRESULT told = tools_.TellAveraged(NewPoints());
  // The first remark becomes the error info itself and turns the result into S_FALSE; later ones
  // are appended to it. If TellAveraged has already returned S_FALSE, even the first one here is
  // appended.
  const auto tell = [&](int remark, std::u16string_view name = {}) {
    if (told == S_FALSE) {
      common::AppendErrorInfo({}, IComputation::iid, common::FilledText(remark, {name}));
    } else {
      told = Explain(S_FALSE, remark, name);
    }
  };
  if (tools_.LacksScale()) tell(IDS_FOR_WEB_MAPS);
  if (const com::Ref<IKVPoint> moved = WhatTurns()) {
    com::String name;
    moved->get_Name(name.Out());
    tell(IDS_SIGHT_CHANGED, name);
  }
  if (ExceedsLimits()) tell(IDS_BEYOND_LIMITS);
  return told;
}

HRESULT Traverse::Compute(ISurveyObjectSet*, voskSurveyComputationStateFlag* State) {
  if (!State) return E_POINTER;
  *State = voskSurveyComputationStateIncorrect;
  // Listeners can get this event without OnAfterCompute, since a failure returns in between.
  Fire(&ICOGOComputationEvents::OnBeforeCompute);
  RETURN_IF_FAILED(com::Guard([&]() -> HRESULT {
    com::Ref<IStream> stream;
    RETURN_IF_FAILED(Load());
    RETURN_IF_FAILED(RelatePoints());  // the end may have got a place, or lost it
    TraverseRun run(this, &tools_, sequence_->legs());
    if (const HRESULT computed = run.Compute(); FAILED(computed)) {
      run.TakeBack();
      return computed;
    }
    RETURN_IF_FAILED(run.Store());
    // Kept in memory for GetNumber; the blob below serves get_MeasurementResults.
    method_ = run.method();
    RETURN_IF_FAILED(NewBlob(&stream));
    RETURN_IF_FAILED(WriteResults(stream, run.Results()));
    return WriteBlob(row_.get(), voskSurveyCOGOTraverseResults, stream);
  }));
  // Reached only if everything above succeeded, so a failed run isn't marked as computed.
  row_->SetComputed();
  version_ = tools_.Version();
  *State = voskSurveyComputationStateValid;
  Fire(&ICOGOComputationEvents::OnAfterCompute);
  // S_FALSE from the remarks still means computed, and State stays valid.
  return com::Guard([&] { return TellRemarks(); });
}

// ---- properties

HRESULT Traverse::GetText(int32_t field, BSTR* text) {
  if (!text) return E_POINTER;
  *text = nullptr;
  com::Variant value;
  RETURN_IF_FAILED(row_->get_Value(field, &value));
  // A field that holds no text gives a null string and S_OK, not an error.
  return value.vt == VT_BSTR ? com::CopyText(value.Text(), text) : S_OK;
}

HRESULT Traverse::get_Date(VARIANT* Date) {
  if (!Date) return E_POINTER;
  com::Variant date;
  com::ClearVariant(Date);
  RETURN_IF_FAILED(row_->get_Value(voskSurveyCOGOTraverseCreationDate, &date));
  // Without a date in the field the caller gets an empty variant and S_OK.
  return date.vt == VT_DATE ? date.CopyTo(Date) : S_OK;
}

HRESULT Traverse::get_TraverseType(voskSurveyCOGOTraverseType* TraverseType) {
  int32_t type = 0;
  if (!TraverseType) return E_POINTER;
  // On failure TraverseType is left untouched, so callers that ignore the result depend on having
  // zeroed their variable.
  RETURN_IF_FAILED(ReadType(row_.get(), voskSurveyCOGOTraverseAngleType, &type));
  *TraverseType = static_cast<voskSurveyCOGOTraverseType>(type);
  return S_OK;
}

HRESULT Traverse::get_AdjustmentMethod(voskSurveyCOGOTraverseAdjustmentMethod* AdjustmentMethod) {
  int32_t method = 0;
  if (!AdjustmentMethod) return E_POINTER;
  RETURN_IF_FAILED(ReadType(row_.get(), voskSurveyCOGOTraverseAdjustementMethod, &method));
  *AdjustmentMethod = static_cast<voskSurveyCOGOTraverseAdjustmentMethod>(method);
  return S_OK;
}

HRESULT Traverse::get_MeasSequence(ICOGOTraverseMeasurementSequence** MeasSequence) {
  if (!MeasSequence) return E_POINTER;
  *MeasSequence = nullptr;
  // Loading comes before the sequence is handed out; otherwise a later Load would replace whatever
  // the caller had added to it.
  RETURN_IF_FAILED(Load());
  return com::Ref<ICOGOTraverseMeasurementSequence>(sequence_).CopyTo(MeasSequence);
}

// ---- points and measurements

HRESULT Traverse::FindClass(bool composite, com::Ref<ISurveyClass>* found) {
  return composite ? common::FindPackageClass(row_.get(), voskSurveySOCompositeMeasurement,
                                              CLSID_COGOCompositeMeasClass, found)
                   : common::FindPackageClass(row_.get(), voskSurveySOSimpleMeasurement,
                                              CLSID_COGOSimpleMeasClass, found);
}

// The start counts even without a position of its own, the end only if something other than this
// traverse places it.
bool Traverse::IsKnown(ISurveyPoint* point) {
  com::Ref<ISurveyPoint> start, end;
  get_StartPoint(start.Out());
  get_EndPoint(end.Out());
  return common::IsSameSurveyObject(point, start) ||
         (common::IsSameSurveyObject(point, end) && tools_.IsPlacedElsewhere(point));
}

bool Traverse::LeadsToKnown(TraverseLeg* leg) {
  com::Ref<ISurveyPoint> to, back, fore;
  leg->get_ToPoint(to.Out());
  if (IsKnown(to)) return true;
  // An ordinary leg to the backsight or foresight makes that point a new one, while a sideshot to
  // it merely checks it if it has a place elsewhere.
  if (!leg->IsSideshot()) return false;
  get_BacksightPoint(back.Out());
  get_ForesightPoint(fore.Out());
  return (common::IsSameSurveyObject(to, back) || common::IsSameSurveyObject(to, fore)) &&
         tools_.IsPlacedElsewhere(to);
}

HRESULT Traverse::OnLegsChanged() {
  return com::Guard([&]() -> HRESULT {
    // Chaining comes first, since the relations are then made from what the legs hold.
    sequence_->Chain();
    RETURN_IF_FAILED(RelatePoints());
    return RelateMeasurements();
  });
}

// Deletes the place the traverse gave the point, unless it is still related in some role.
// Relations therefore have to be up to date before this is called.
void Traverse::Forget(ISurveyPoint* point) {
  if (point && !tools_.FindRelated(common::GetSurveyObjectIDs(point))) tools_.DeleteResult(point);
}

namespace {

// The object has no part in the order, as entries read from the relations carry none. The role
// does: one point in two roles makes two relations.
struct Relation {
  common::SurveyObjectIDs ids;
  int32_t role;
  com::Ref<ISurveyObject> object;

  bool operator<(const Relation& other) const {
    return std::tie(ids.id, ids.classId, role) < std::tie(other.ids.id, other.ids.classId, other.role);
  }
};
using Relations = std::set<Relation>;

}  // namespace

// Legs end on new points, unless these are known. One that is the end, the backsight or the foresight as well
// is inactive in that role, or the traverse would have to be computed before itself. So is the measurement to
// a foresight without a place, which the traverse does without.
HRESULT Traverse::RelatePoints() {
  constexpr int32_t kRole = voskSurveyCOGOTraverseRoleNewPoint;
  std::vector<Relation> wanted;
  Relations present;
  com::Ref<ISurveyPoint> start, end;
  com::Ref<IEnumRelData> data;
  get_StartPoint(start.Out());
  get_EndPoint(end.Out());
  const bool endIsKnown = end && IsKnown(end);
  for (const auto& leg : sequence_->legs()) {
    com::Ref<ISurveyPoint> to;
    leg->get_ToPoint(to.Out());
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(to);
    // A point without a valid id is left out. One reached by two legs stands here twice and is
    // related once, by the insert below.
    if (ids.id >= 0 && !LeadsToKnown(leg.get())) wanted.push_back({ids, kRole, to});
  }
  if (end) {
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(end);
    RETURN_IF_FAILED(relations_->ModifyRelActive(ids.id, ids.classId, voskSurveyCOGOTraverseRoleEndPoint,
                                                 endIsKnown ? VARIANT_TRUE : VARIANT_FALSE));
  }
  for (const int32_t role : {kBacksight.targetRole, kForesight.targetRole}) {
    com::Ref<ISurveyPoint> target;
    if (FAILED(tools_.GetPoint(role, target.Out()))) continue;
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(target);
    const bool isNew = std::ranges::any_of(
        wanted, [&](const Relation& leg) { return leg.ids.id == ids.id && leg.ids.classId == ids.classId; });
    RETURN_IF_FAILED(
        relations_->ModifyRelActive(ids.id, ids.classId, role, isNew ? VARIANT_FALSE : VARIANT_TRUE));
  }
  common::SurveyObjectIDs foresight;
  const bool hasForesight = HasForesight();
  // Written only if the flag differs, so an unchanged foresight isn't modified.
  if (const auto had = ReadForesight(&foresight); had && *had != hasForesight) {
    RETURN_IF_FAILED(relations_->ModifyRelActive(foresight.id, foresight.classId, kForesight.measurementRole,
                                                 hasForesight ? VARIANT_TRUE : VARIANT_FALSE));
  }
  RETURN_IF_FAILED(relations_->get_ModRelsData(voskSurveySOSurveyPoint, kRole, data.Out()));
  VARIANT_BOOL active = VARIANT_FALSE;
  for (Relation next;
       data && data->NextRelData(&next.ids.id, &next.ids.classId, &next.role, &active) == S_OK;) {
    present.insert(next);
  }
  for (const Relation& relation : wanted) {
    // The insert is also the test: it fails for what is related already and for a second leg to
    // the same point.
    if (present.insert(relation).second) RETURN_IF_FAILED(tools_.Relate(kRole, relation.object));
  }
  const Relations needed(wanted.begin(), wanted.end());
  for (const Relation& relation : present) {
    if (needed.contains(relation)) continue;
    // Looked up before Unrelate, which may remove the last relation through which the point can be
    // found.
    const auto point = tools_.FindRelated(relation.ids).As<ISurveyPoint>();
    RETURN_IF_FAILED(tools_.Unrelate(kRole, relation.ids));
    // Even if it stays related otherwise. A start may have no other place yet: it would vanish under the
    // click that chose it.
    if (!common::IsSameSurveyObject(point, start)) tools_.DeleteResult(point);
  }
  return S_OK;
}

// Compares what the legs need with what is related, by object and role, and changes only the
// difference.
HRESULT Traverse::RelateMeasurements() {
  std::vector<Relation> wanted;
  Relations present;
  for (const auto& leg : sequence_->legs()) {
    for (const TraverseLeg::Related& part : leg->Measurements()) {
      wanted.push_back({common::GetSurveyObjectIDs(part.object), part.role, part.object});
    }
  }
  for (const auto type : {voskSurveySOSimpleMeasurement, voskSurveySOCompositeMeasurement}) {
    com::Ref<IEnumRelData> data;
    VARIANT_BOOL active = VARIANT_FALSE;
    RETURN_IF_FAILED(relations_->get_ModRelsData(type, voskSurveyAllRoles, data.Out()));
    for (Relation next;
         data && data->NextRelData(&next.ids.id, &next.ids.classId, &next.role, &active) == S_OK;) {
      // Only roles in this range belong to legs, which relies on their enum values being
      // consecutive. Relations in other roles are left alone.
      const bool isLegs = next.role >= voskSurveyCOGOTraverseRoleStraightSegment &&
                          next.role <= voskSurveyCOGOTraverseRoleHalfCenterAngle;
      if (isLegs) present.insert(next);
    }
  }
  const Relations needed(wanted.begin(), wanted.end());
  for (const Relation& relation : present) {
    if (!needed.contains(relation)) RETURN_IF_FAILED(tools_.Unrelate(relation.role, relation.ids));
  }
  for (const Relation& relation : wanted) {
    if (present.insert(relation).second) RETURN_IF_FAILED(tools_.Relate(relation.role, relation.object));
  }
  return S_OK;
}

// One that isn't stored yet can't be related: it counts as none.
HRESULT Traverse::Replace(int32_t role, ISurveyPoint* point) {
  VARIANT_BOOL isNew = VARIANT_FALSE;
  com::Ref<ISurveyPoint> old;
  if (point) point->IsNew(&isNew);
  // Fetched before SetRelated replaces it, as it couldn't be found in this role afterwards.
  tools_.GetPoint(role, old.Out());
  RETURN_IF_FAILED(SetRelated(relations_, voskSurveySOSurveyPoint, role, isNew ? nullptr : point));
  RETURN_IF_FAILED(OnLegsChanged());
  // Forgetting waits until the legs are related again. If the start changes from A to B and a leg
  // ends on A, A has just become a new point, and its place has to stay.
  if (!common::IsSameSurveyObject(old, point)) Forget(old);
  return S_OK;
}

// Its measurement follows.
HRESULT Traverse::PutNamedPoint(const Sight& sight, ISurveyPoint* point) {
  com::Ref<ICOGOSimpleMeas> measurement;
  com::Ref<ISurveyPoint> first;
  RETURN_IF_FAILED(Load());
  RETURN_IF_FAILED(Replace(sight.pointRole, point));
  // Without a measurement for this sight there is nothing to follow, and the point alone is set.
  if (FAILED(tools_.GetSegment(sight.measurementRole, measurement.Out()))) return S_OK;
  measurement->get_FirstPoint(first.Out());
  // Stored only if its first point really changes. A measurement that refuses the point doesn't
  // undo the choice of the point.
  if (!common::IsSameSurveyObject(first, point) && SUCCEEDED(measurement->putref_FirstPoint(point))) {
    measurement.As<ISurveyObject>()->Store();
  }
  return S_OK;
}

// Start and end are each the first point of a sight: the start of the backsight, the end of the
// foresight.
HRESULT Traverse::put_StartPoint(ISurveyPoint* StartPoint) { return PutNamedPoint(kBacksight, StartPoint); }
HRESULT Traverse::put_EndPoint(ISurveyPoint* EndPoint) { return PutNamedPoint(kForesight, EndPoint); }

// Its points follow.
HRESULT Traverse::PutSight(const Sight& sight, ISimpleMeasurement* measurement) {
  // Null, or a measurement of another kind, counts as none and clears the relation and the target.
  // The start or end stays as it was, since there is no first point to replace it.
  const auto segment = com::Query<ICOGOSimpleMeas>(measurement);
  com::Ref<ISurveyPoint> first, second;
  RETURN_IF_FAILED(Load());
  if (segment) {
    segment->get_FirstPoint(first.Out());
    segment->get_SecondPoint(second.Out());
  }
  // Comes before PutNamedPoint, which looks up the sight's measurement: it then finds the new one,
  // which already begins at this point, instead of altering the old one.
  RETURN_IF_FAILED(SetRelated(relations_, voskSurveySOSimpleMeasurement, sight.measurementRole,
                              segment ? measurement : nullptr));
  if (first) RETURN_IF_FAILED(PutNamedPoint(sight, first));
  return Replace(sight.targetRole, second);
}

HRESULT Traverse::put_BacksightMeasurement(ISimpleMeasurement* BacksightMeasurement) {
  return PutSight(kBacksight, BacksightMeasurement);
}
HRESULT Traverse::put_ForesightMeasurement(ISimpleMeasurement* ForesightMeasurement) {
  return PutSight(kForesight, ForesightMeasurement);
}
HRESULT Traverse::get_BacksightMeasurement(ISimpleMeasurement** BacksightMeasurement) {
  return GetRelated(relations_, voskSurveySOSimpleMeasurement, voskSurveyCOGOTraverseRoleBacksightSegment,
                    BacksightMeasurement);
}
HRESULT Traverse::get_ForesightMeasurement(ISimpleMeasurement** ForesightMeasurement) {
  return GetRelated(relations_, voskSurveySOSimpleMeasurement, voskSurveyCOGOTraverseRoleForesightSegment,
                    ForesightMeasurement);
}

// ---- results

HRESULT Traverse::GetNumber(HRESULT (ITraverseMethod::*get)(double*), double* number) {
  if (!number) return E_POINTER;
  *number = 0;
  // The figures exist only after a Compute on this object, as Load drops them. Otherwise the
  // number is 0 and the answer E_FAIL.
  return method_ && IsLoaded() ? (method_.get()->*get)(number) : E_FAIL;
}

// Reads the stored results, so it needs neither loaded legs nor a Compute on this object. Without
// a blob the list is made from no records.
HRESULT Traverse::get_MeasurementResults(IEnumCOGOMeasurementResult** MeasurementResults) {
  if (!MeasurementResults) return E_POINTER;
  *MeasurementResults = nullptr;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IStream> stream;
    com::Ref<TraverseResults> results;
    std::vector<ResultRecord> records;
    if (FAILED(ReadBlob(row_.get(), voskSurveyCOGOTraverseResults, &stream))) return E_FAIL;
    if (stream && FAILED(ReadResults(stream, &records))) return E_FAIL;
    RETURN_IF_FAILED(com::Create(&results));
    if (FAILED(results->Read(row_.get(), records))) return E_FAIL;
    return com::Ref<IEnumCOGOMeasurementResult>(results).CopyTo(MeasurementResults);
  });
}

}  // namespace linework
