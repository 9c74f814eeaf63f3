/*
 * Keeps a model of a computation's setups, sights and points in step with the relations of its
 * row, and answers questions from it. Questions start from Model(), which reads the relations
 * again when the read flag is down or the row has another version. An edit is worked out by the
 * model as a list of relation changes, which Apply then carries out on the row; the objects to
 * relate must be in the object maps before that. When a change fails, the flag goes down and the
 * next question rebuilds the model from the relations. Known coordinates are looked up late, for
 * many points at once.
 */
#include "stationwork/computations/computation_parts.h"

#include <algorithm>
#include <utility>

#include "com/enumeration.h"
#include "common/objects/others_mark.h"
#include "idl/fieldstore_private.h"
#include "idl/markwork.h"
#include "stationwork/computations/enumerations.h"
#include "stationwork/computations/related_objects.h"

namespace stationwork {

namespace {

// The role in which a measurement relates to its target point. Its relations to points in other
// roles, such as the station, are passed over.
constexpr int32_t kTarget = voskSurveyTacmoMeasurementRoleDestinationPoint;

struct UsageRole {
  voskSurveyPointUsageType usage;
  int32_t role;
};
// Searched in both directions, and the first match wins: a usage or a role listed twice would no
// longer lead back to where it came from.
constexpr UsageRole kUsages[] = {{voskSurveyPointUsageFixedHeight, voskSurveyComputationRoleFixedHeightPoint},
                                 {voskSurveyPointUsageFixedPos, voskSurveyComputationRoleFixedPosPoint},
                                 {voskSurveyPointUsageFixed, voskSurveyComputationRoleFixedPoint},
                                 {voskSurveyPointUsageNew, voskSurveyComputationRoleNewPoint}};

// Id and class id together are what relations carry, so the result can be compared with the parts
// that ForEachRelation hands out. Several edits refuse an object with a negative id.
PartId PartIdOf(ISurveyObject* object) {
  const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(object);
  return {ids.id, ids.classId};
}

// Calls visit(part, role, active) for the relations as they are now.
template <class Visit>
void ForEachRelation(IRelsEdit* owner, voskSurveyObjectType type, int32_t role, Visit visit) {
  // No owner and no enumeration both count as no relations, but a failed query throws. So whoever
  // calls this needs a com::Guard somewhere above.
  com::Ref<IEnumRelData> relations;
  if (!owner) return;
  ThrowIfUnread(owner->get_ModRelsData(type, role, relations.Out()));
  if (!relations) return;
  PartId part;
  int32_t partRole = -1;
  VARIANT_BOOL active = VARIANT_FALSE;
  // Only S_OK goes on. COM enumerators end with S_FALSE, which SUCCEEDED would take for one more
  // entry.
  while (relations->NextRelData(&part.id, &part.classId, &partRole, &active) == S_OK) {
    visit(part, partRole, active != VARIANT_FALSE);
  }
}

// The list is moved into the enumeration, so later edits of the model don't change one that was
// already handed out.
HRESULT Enumerate(std::vector<com::Ref<ISurveyObject>> objects, IEnumSurveyObject** out) {
  com::Ref<com::EnumerationOf<IEnumSurveyObject, ISurveyObject>> enumeration;
  RETURN_IF_FAILED(com::Create(&enumeration, std::move(objects)));
  return enumeration.CopyTo(out);
}

}  // namespace

// The caller decides what an unlisted usage means: put_PointUsage passes the unknown role,
// ComputationStrategy the role that it has, so that there an unlisted usage changes nothing.
int32_t RoleOfUsage(voskSurveyPointUsageType usage, int32_t otherwise) {
  for (const UsageRole& entry : kUsages) {
    if (entry.usage == usage) return entry.role;
  }
  return otherwise;
}

voskSurveyPointUsageType UsageOfRole(int32_t role) {
  for (const UsageRole& entry : kUsages) {
    if (entry.role == role) return entry.usage;
  }
  return voskSurveyPointUsageUnknown;
}

// Reads nothing yet: that waits for the next Model(). The role is used by reads and by AddSetup
// from then on.
void ComputationParts::Bind(PartsKind kind, IRelsEdit* row, int32_t setupPointRole) {
  kind_ = kind;
  row_ = row;
  setupPointRole_ = setupPointRole;
}

// ---- reading

const Parts& ComputationParts::Model() {
  // The flag is lowered by RefreshData, ReadNextTime, FollowOthers and failed edits; the version
  // tells of an undo. When the row can't tell its version, both sides may be kNoVersion and equal,
  // and the flag alone decides.
  if (!isRead_ || version_ != RowVersion()) Read();
  return parts_;
}

// Both numbers are needed: {120, 0} and {120, 1} have the same last change, but an edit was
// dropped between them, so the model must be read again.
ComputationParts::Version ComputationParts::RowVersion() const {
  const auto self = Self();
  const auto row = self.As<ISurveyObjectInternal>();
  int32_t modified = 0;
  if (!row || FAILED(self->get_LatestModified(&modified))) return kNoVersion;
  return {modified, row->DroppedEdits()};
}

void ComputationParts::OnStored(Version before) {
  // Moves on only if the parts were read from the version before the store. With version_ and
  // `before` at {120, 0} and the row now at {125, 0}, the parts count as read from {125, 0}. If
  // version_ was another one, they were stale already and stay so.
  if (version_ == before) version_ = RowVersion();
}

// The pointer is borrowed from a map and lasts until a read replaces the entry. Ids without an
// object, such as a target of -1, give null.
ISurveyObject* ComputationParts::ObjectOf(PartKind kind, int32_t id) const {
  const Objects& objects = kind == PartKind::kPoint ? points_ : kind == PartKind::kSight ? sights_ : setups_;
  const auto found = objects.find(id);
  return found == objects.end() ? nullptr : found->second.get();
}

void ComputationParts::Read() {
  if (!row_) throw com::Failure(E_UNEXPECTED);
  // Lowered first, so that a throw on the way leaves a model that is read again at the next
  // question.
  isRead_ = false;
  // Taken before the relations: what others store during the read makes the marks differ later,
  // and FollowOthers notices it. Taken afterwards, the mark would hide it.
  othersMark_ = common::OthersMark(Self());
  // Held until the new ones are: what others have changed in them and not stored yet must live on.
  Objects before[] = {std::exchange(setups_, {}), std::exchange(sights_, {}), std::exchange(points_, {})};
  // The exception has to stop here, for the old objects must be back in the maps before it goes
  // on.
  const HRESULT read = com::Guard([&] { ReadRelations(); });
  if (FAILED(read)) {
    // Only the objects return. parts_ may be half filled, which does no harm while isRead_ is
    // false.
    setups_.swap(before[0]);
    sights_.swap(before[1]);
    points_.swap(before[2]);
    throw com::Failure(read);
  }
  version_ = RowVersion();
  isRead_ = true;
}

// The order counts. FinishRoles asks FixedCoordinateOf, which searches for the points in parts_,
// so points, setups and sights must all be in before it.
void ComputationParts::ReadRelations() {
  parts_ = Parts(kind_ == PartsKind::kNetwork);
  fixedCoordinates_.clear();
  ForEachRelation(row_, voskSurveySOSurveyPoint, voskSurveyAllRoles,
                  [&](PartId part, int32_t role, bool active) { parts_.ReadPoint(part, role, active); });
  std::map<int32_t, Parts::Sight> related;
  ForEachRelation(row_, voskSurveySOSimpleMeasurement, voskSurveyAllRoles,
                  [&](PartId part, int32_t role, bool active) {
                    // A network takes the relations in the network role and no others; the other
                    // kinds take all but these. So one measurement is never a sight in both ways.
                    const bool isNetwork = role == voskSurveyComputationRoleNetworkMeas;
                    if (isNetwork != (kind_ == PartsKind::kNetwork)) return;
                    // Put aside, since neither setup nor target is known yet; ReadSetups uses the
                    // class, the role and the active flag of these entries. If a measurement has
                    // several fitting relations, the first one counts.
                    related.try_emplace(part.id, Parts::Sight{part.classId, role, -1, -1, active});
                  });
  ReadSetups(related);
  parts_.FinishRoles(setupPointRole_, [&](int32_t point) { return FixedCoordinateOf(point) != nullptr; });
  fixedCoordinates_.clear();  // a compute may change them
  for (const auto& [id, point] : parts_.points()) {
    // ReadSetups has already brought the objects of setup points and targets. Just the remaining
    // ones are asked for one by one.
    com::Ref<ISurveyObject>& object = points_[id];
    if (!object) ThrowIfUnread(row_->get_ModRelObject(id, point.classId, object.Out()));
  }
}

// Finds the targets of all related sights in one search, then goes through the setups and gives
// their sights to them. What belongs to no readable setup is handed in at the end.
void ComputationParts::ReadSetups(const std::map<int32_t, Parts::Sight>& related) {
  std::set<int32_t> ids;
  for (const auto& [id, sight] : related) ids.insert(id);
  std::map<int32_t, PartId> targets;
  for (const RelatedPair& pair : FindRelated(Self(), voskSurveySOSimpleMeasurement,
                                             CLSID_TacmoMeasurementClass, ids, voskSurveySOSurveyPoint)) {
    if (pair.role != kTarget) continue;
    const PartId target = PartIdOf(pair.part);
    // A sight without a target gets no object here. SetMeasurementTargetPoint adds it when the
    // sight leads somewhere again.
    sights_[pair.id] = pair.object;
    points_[target.id] = pair.part;
    targets[pair.id] = target;
  }
  com::Ref<IEnumSurveyObject> setups;
  com::ThrowIfFailed(row_->get_ModRelObjects(voskSurveySOCompositeMeasurement, voskSurveyComputationRoleSetup,
                                             setups.Out()));
  for (com::Ref<ISurveyObject> setup; setups && setups->Next(setup.Out()) == S_OK && setup;) {
    const auto point = ReadPart(setup, voskSurveySOSurveyPoint, voskSurveyTacmoSetupRoleSetupPoint);
    const PartId id = PartIdOf(setup);
    // A setup whose point is gone gets no object and its sights aren't visited. ForgetLostSetups
    // removes it once a compute has succeeded without it.
    if (!point) {
      parts_.ReadLostSetup(id);
      continue;
    }
    parts_.ReadSetup(id, PartIdOf(point), setupPointRole_);
    setups_[id.id] = setup;
    points_[PartIdOf(point).id] = point;
    ForEachRelation(setup.As<IRelsEdit>(), voskSurveySOSimpleMeasurement, voskSurveyTacmoSetupRoleMeasurement,
                    [&](PartId part, int32_t, bool) {
                      const auto sight = related.find(part.id);
                      const auto target = targets.find(part.id);
                      // The setup lists whatever was measured there. Only measurements that the
                      // computation itself relates to are its sights.
                      if (sight == related.end()) return;
                      parts_.ReadSight(part, sight->second.role, sight->second.active, id.id,
                                       target == targets.end() ? PartId() : target->second);
                    });
  }
  // Must follow the loop over the setups, for it hands in all related sights once more, with -1 as
  // their setup.
  for (const auto& [id, sight] : related)  // those of lost setups are left
    parts_.ReadSight({id, sight.classId}, sight.role, sight.active, -1, {});
}

// Gives what was measured at the setup, whether the computation uses it already or not. The search
// gives a pair for each related point, so pairs are joined by measurement: sight 7 with station 3
// and target 9 comes as two pairs and leaves as one entry with target 9. The objects go into the
// maps on the way, where Apply finds them.
std::vector<Parts::NewSight> ComputationParts::SightsOf(ISurveyObject* setup) {
  std::set<int32_t> ids;
  std::map<int32_t, Parts::NewSight> found;
  std::vector<Parts::NewSight> sights;
  ForEachRelation(com::Query<IRelsEdit>(setup), voskSurveySOSimpleMeasurement,
                  voskSurveyTacmoSetupRoleMeasurement,
                  [&](PartId part, int32_t, bool) { ids.insert(part.id); });
  for (const RelatedPair& pair : FindRelated(Self(), voskSurveySOSimpleMeasurement,
                                             CLSID_TacmoMeasurementClass, ids, voskSurveySOSurveyPoint)) {
    Parts::NewSight& sight = found[pair.id];
    sight.sight = PartIdOf(pair.object);
    // Unlike an assignment, this keeps an object that is held already, with whatever was changed
    // in it and isn't stored yet.
    sights_.try_emplace(pair.id, pair.object);
    if (pair.role != kTarget) continue;  // the station, which is all that is left when the target is lost
    sight.target = PartIdOf(pair.part);
    points_.try_emplace(sight.target.id, pair.part);
  }
  for (const auto& [id, sight] : found) sights.push_back(sight);
  return sights;
}

HRESULT ComputationParts::RefreshData() {
  // Reads at once instead of at the next question, so that the caller learns of a failure here.
  isRead_ = false;
  return com::Guard([&] { Model(); });
}

// ---- edits

// After a failure, the relations tell what has become of it.
HRESULT ComputationParts::Apply(const PartsEdit& edit) {
  using What = RelationChange::What;
  HRESULT result = S_OK;
  // The changes run in the order given and stop at the first failure. Those before it remain in
  // the row.
  for (const RelationChange& change : edit.relations) {
    const auto& [id, classId] = change.part;
    ISurveyObject* const object = ObjectOf(change.kind, id);
    switch (change.what) {
      case What::kAdd:
        // Adding needs the object itself, while the other changes do with ids. So the callers put
        // new objects into the maps before they come here.
        result = object ? row_->AddRel(object, change.role, VARIANT_TRUE) : E_UNEXPECTED;
        break;
      case What::kRemove:
        result = row_->RemoveRel(id, classId, change.role);
        break;
      case What::kRole:
        result = row_->ModifyRelRole(id, classId, change.role, change.newRole);
        break;
      case What::kActive:
        result =
            row_->ModifyRelActive(id, classId, change.role, change.active ? VARIANT_TRUE : VARIANT_FALSE);
        break;
    }
    if (FAILED(result)) break;
  }
  // Coordinates are deleted only after all relations have been changed. If one of these failed,
  // the coordinates stay.
  if (SUCCEEDED(result)) result = Withdraw(edit.coordinates);
  // The model shows the whole edit already, the row perhaps a part of it.
  if (FAILED(result)) isRead_ = false;
  return result;
}

// Goes through the coordinates related to each point and picks those that name this computation as
// their owner, by id and class. What other computations have found for the same point stays.
HRESULT ComputationParts::Withdraw(const std::vector<Withdrawal>& coordinates) {
  const auto self = Self();
  const PartId own = PartIdOf(self);
  std::vector<PointCoordinate> withdrawn;
  if (own.id < 0) return S_OK;  // it has never computed
  for (const Withdrawal& withdrawal : coordinates) {
    ISurveyObject* const point = ObjectOf(PartKind::kPoint, withdrawal.point);
    const auto relations = com::Query<IRelsEdit>(point);
    com::Ref<IEnumRel> related;
    if (relations) relations->get_ModRels(voskSurveySOCoordinate, voskSurveyAllRoles, related.Out());
    com::Ref<ISurveyObject> part;
    // The test for a part is needed beside SUCCEEDED, which lets the S_FALSE at the end pass.
    while (related && SUCCEEDED(related->NextRel(part.Out(), nullptr, nullptr)) && part) {
      PartId owner;
      com::Variant role;
      const auto coordinate = part.As<ICoordinate>();
      if (!coordinate || FAILED(coordinate->ComputationID(&owner.id, &owner.classId))) continue;
      if (owner.id != own.id || owner.classId != own.classId) continue;
      part->get_Value(voskSurveyKVCoordinateCreationRole, &role);
      // A negative sight takes everything that the computation gave the point. Otherwise the
      // creation role must be that sight: withdrawing sight 17 leaves the coordinate that sight 18
      // gave the same point.
      if (withdrawal.sight < 0 || (role.vt == VT_I4 && role.lVal == withdrawal.sight)) {
        withdrawn.push_back({point, part});
      }
    }
  }
  // A failure here returns before anything is deleted.
  if (!withdrawn.empty()) RETURN_IF_FAILED(KeepChoices(withdrawn));
  return DeleteCoordinates(self, withdrawn);
}

void ComputationParts::FollowOthers() {
  // Only lowers the flag; the read itself waits for the next Model(). A flag that is down already
  // stays down.
  if (othersMark_ != common::OthersMark(Self())) isRead_ = false;
}

HRESULT ComputationParts::FollowSights() {
  return com::Guard([&] {
    // First, because the edit is worked out from parts_, which has to be up to date by then.
    Model();
    return Apply(parts_.FollowSights());
  });
}

// Looks into parts_ without a read, so callers must have called Model(). Beyond needing a point,
// only a traverse has a rule: one setup on a point. `instead` is the setup about to leave and
// doesn't count: where setup 12 stands, another one fails with -1 but passes with 12.
HRESULT ComputationParts::CheckSetup(ISurveyObject* setup, int32_t instead) {
  if (PartIdOf(setup).id < 0) return E_INVALIDARG;
  const auto point = ReadPart(setup, voskSurveySOSurveyPoint, voskSurveyTacmoSetupRoleSetupPoint);
  if (!point) return E_FAIL;
  const auto known = parts_.points().find(PartIdOf(point).id);
  if (kind_ != PartsKind::kTraverse || known == parts_.points().end()) return S_OK;
  const std::set<int32_t>& others = known->second.setups;
  return std::any_of(others.begin(), others.end(), [&](int32_t other) { return other != instead; }) ? E_FAIL
                                                                                                    : S_OK;
}

HRESULT ComputationParts::AddSetup(ISurveyObject* Setup) {
  return com::Guard([&]() -> HRESULT {
    const auto& setups = Model().setups();
    if (PartIdOf(Setup).id < 0) return E_INVALIDARG;
    if (setups.contains(PartIdOf(Setup).id)) return S_FALSE;
    // ExchangeSetup removes the old setup and calls this again. Each turn takes one setup away, so
    // this ends.
    if (kind_ == PartsKind::kSingleSetup && !setups.empty()) {
      // Held by a reference of its own, since ExchangeSetup may read the model again and so
      // replace the map that the pointer comes from.
      const com::Ref<ISurveyObject> old = ObjectOf(PartKind::kSetup, setups.begin()->first);
      return ExchangeSetup(old, Setup);
    }
    RETURN_IF_FAILED(CheckSetup(Setup, -1));
    const auto point = ReadPart(Setup, voskSurveySOSurveyPoint, voskSurveyTacmoSetupRoleSetupPoint);
    // A lost setup must not stay beside the new one where there is room for one only.
    if (kind_ == PartsKind::kSingleSetup) RETURN_IF_FAILED(ForgetLostSetups());
    // Apply looks for the objects in these maps. SightsOf adds those of the sights, and as an
    // argument it has run before Apply begins.
    setups_[PartIdOf(Setup).id] = Setup;
    points_.try_emplace(PartIdOf(point).id, point);
    return Apply(parts_.AddSetup(PartIdOf(Setup), PartIdOf(point), setupPointRole_, SightsOf(Setup)));
  });
}

HRESULT ComputationParts::RemoveSetup(ISurveyObject* Setup) {
  return com::Guard([&]() -> HRESULT {
    const int32_t id = PartIdOf(Setup).id;
    if (id < 0) return E_INVALIDARG;
    // Removing a setup that isn't there succeeds, whereas RemoveMeasurement answers E_INVALIDARG
    // for an unknown sight.
    return Model().setups().contains(id) ? Apply(parts_.RemoveSetup(id)) : S_OK;
  });
}

// The new one may be null. When it can't be added, the old one stays.
HRESULT ComputationParts::ExchangeSetup(ISurveyObject* OldSetup, ISurveyObject* NewSetup) {
  return com::Guard([&]() -> HRESULT {
    const int32_t old = PartIdOf(OldSetup).id;
    // The test for old >= 0 keeps two objects with negative ids from passing as the same setup.
    if (NewSetup && old >= 0 && old == PartIdOf(NewSetup).id) return S_FALSE;
    Model();
    if (NewSetup) RETURN_IF_FAILED(CheckSetup(NewSetup, old));
    const auto point = ReadPart(NewSetup, voskSurveySOSurveyPoint, voskSurveyTacmoSetupRoleSetupPoint);
    if (parts_.setups().contains(old)) RETURN_IF_FAILED(Apply(parts_.RemoveSetup(old, PartIdOf(point).id)));
    // The new setup may be a part already, in a network for instance. Then the exchange comes down
    // to removing the old one.
    if (!NewSetup || parts_.setups().contains(PartIdOf(NewSetup).id)) return S_OK;
    return AddSetup(NewSetup);
  });
}

HRESULT ComputationParts::AddMeasurement(ISurveyObject* Measurement, ISurveyObject* Setup) {
  return com::Guard([&]() -> HRESULT {
    const PartId sight = PartIdOf(Measurement), setup = PartIdOf(Setup);
    if (sight.id < 0 || !Model().setups().contains(setup.id)) return E_INVALIDARG;
    const auto known = parts_.sights().find(sight.id);
    // A known sight without a target is let through, so that it can be added again with the target
    // that it has now.
    if (known != parts_.sights().end() && known->second.target >= 0) return S_FALSE;
    const auto target = ReadPart(Measurement, voskSurveySOSurveyPoint, kTarget);
    if (PartIdOf(target).id < 0) return E_INVALIDARG;
    sights_[sight.id] = Measurement;
    points_.try_emplace(PartIdOf(target).id, target);
    return Apply(parts_.AddSight(setup.id, {sight, PartIdOf(target)}));
  });
}

HRESULT ComputationParts::RemoveMeasurement(ISurveyObject* Measurement) {
  return com::Guard([&]() -> HRESULT {
    const int32_t id = PartIdOf(Measurement).id;
    return Model().sights().contains(id) ? Apply(parts_.RemoveSight(id)) : E_INVALIDARG;
  });
}

HRESULT ComputationParts::AddAllMeasurementsFromSetup(ISurveyObject* Setup) {
  return com::Guard([&]() -> HRESULT {
    const int32_t setup = PartIdOf(Setup).id;
    if (setup < 0) return E_INVALIDARG;
    if (!Model().setups().contains(setup)) return AddSetup(Setup);
    PartsEdit all;
    for (const Parts::NewSight& sight : SightsOf(Setup)) {
      // The edits are joined so that Apply runs once, and so that S_FALSE can tell when no sight
      // added anything.
      const PartsEdit edit = parts_.AddSight(setup, sight);
      all.relations.insert(all.relations.end(), edit.relations.begin(), edit.relations.end());
    }
    return all.relations.empty() ? S_FALSE : Apply(all);
  });
}

// The measurement's own relation names the new target already.
HRESULT ComputationParts::SetMeasurementTargetPoint(ISurveyObject* NewPoint, ISurveyObject* Measurement) {
  return com::Guard([&]() -> HRESULT {
    const PartId sight = PartIdOf(Measurement), target = PartIdOf(NewPoint);
    if (target.id < 0 || !Model().sights().contains(sight.id)) return E_INVALIDARG;
    sights_.try_emplace(sight.id, Measurement);  // not read while it led nowhere
    points_.try_emplace(target.id, NewPoint);
    return Apply(parts_.Retarget(sight.id, target));
  });
}

HRESULT ComputationParts::put_PointUsage(ISurveyObject* Point, voskSurveyPointUsageType Usage) {
  return com::Guard([&]() -> HRESULT {
    const int32_t id = PartIdOf(Point).id, role = RoleOfUsage(Usage, voskSurveyComputationRoleUnknown);
    // Model() returns parts_ itself, so the iterator may be compared with the end of parts_ below.
    // Calling Model() a second time could read again and leave the iterator dangling.
    const auto point = Model().points().find(id);
    if (point == parts_.points().end()) return E_INVALIDARG;
    if (point->second.role == role) return S_OK;
    // An unlisted usage has become the unknown role by now and must pass AllowsRole like the
    // others.
    return parts_.AllowsRole(role) ? Apply(parts_.SetPointRole(id, role)) : E_INVALIDARG;
  });
}

HRESULT ComputationParts::put_PointActive(ISurveyObject* Point, VARIANT_BOOL IsActive) {
  // Points can be switched in a network alone. S_FALSE tells the caller that nothing was done, and
  // nothing is read for it.
  if (kind_ != PartsKind::kNetwork) return S_FALSE;
  return com::Guard([&]() -> HRESULT {
    const int32_t id = PartIdOf(Point).id;
    return Model().points().contains(id) ? Apply(parts_.SetPointActive(id, IsActive != VARIANT_FALSE))
                                         : E_INVALIDARG;
  });
}

HRESULT ComputationParts::put_MeasurementActive(ISurveyObject* Measurement, VARIANT_BOOL IsActive) {
  return com::Guard([&]() -> HRESULT {
    const int32_t id = PartIdOf(Measurement).id;
    return Model().sights().contains(id) ? Apply(parts_.SetSightActive(id, IsActive != VARIANT_FALSE))
                                         : E_INVALIDARG;
  });
}

// ---- questions

HRESULT ComputationParts::get_Setups(IEnumSurveyObject** Setups) {
  if (!Setups) return E_POINTER;
  *Setups = nullptr;
  return com::Guard([&] {
    std::vector<com::Ref<ISurveyObject>> setups;
    for (const auto& [id, setup] : Model().setups()) setups.push_back(ObjectOf(PartKind::kSetup, id));
    return Enumerate(std::move(setups), Setups);
  });
}

HRESULT ComputationParts::get_SetupPoints(IEnumSurveyObject** SetupPoints) {
  if (!SetupPoints) return E_POINTER;
  *SetupPoints = nullptr;
  return com::Guard([&] {
    std::vector<com::Ref<ISurveyObject>> points;
    for (const auto& [id, setup] : Model().setups())
      points.push_back(ObjectOf(PartKind::kPoint, setup.point));
    return Enumerate(std::move(points), SetupPoints);
  });
}

HRESULT ComputationParts::GetMeasurementsDataBySetup(ISurveyObject* Setup,
                                                     IEnumMeasurementData** Measurements) {
  if (!Measurements) return E_POINTER;
  *Measurements = nullptr;
  return com::Guard([&]() -> HRESULT {
    const auto setup = Model().setups().find(PartIdOf(Setup).id);
    if (setup == parts_.setups().end()) return E_INVALIDARG;
    std::vector<MeasurementData> entries;
    for (const int32_t id : setup->second.sights) {
      const Parts::Sight& sight = parts_.sights().at(id);
      // The target is null when the sight has lost it, for ObjectOf finds nothing then. Callers
      // still get the entry.
      entries.push_back(
          {ObjectOf(PartKind::kSight, id), ObjectOf(PartKind::kPoint, sight.target), sight.active});
    }
    com::Ref<MeasurementDataList> list;
    RETURN_IF_FAILED(com::Create(&list, std::move(entries)));
    return list.CopyTo(Measurements);
  });
}

// A computation never takes its own results as known, nor a mean that holds nothing else.
ISurveyObject* ComputationParts::FixedCoordinateOf(int32_t point) {
  // One missing point starts a search for all points of the model that are still open, so asking
  // for each of them in a loop costs one search.
  if (!fixedCoordinates_.contains(point)) {
    std::set<int32_t> open;
    for (const auto& [id, entry] : parts_.points()) {
      if (!fixedCoordinates_.contains(id)) open.insert(id);
    }
    const PartId own = PartIdOf(Self());
    const auto all = FindCoordinates(Self(), open);
    const auto isOwn = [&](const CoordinateOfPoint& entry) {
      // A computation that was never stored has a negative id and so no results of its own.
      return own.id >= 0 && entry.owner == own.id && entry.ownerClass == own.classId;
    };
    std::set<int32_t> withOthers;  // points with a coordinate from elsewhere
    for (const CoordinateOfPoint& entry : all) {
      // Holds the points for which someone else has a coordinate, current or not. If point 5 has
      // this computation's result and a mean of it, it isn't in here and the mean is passed over
      // below. With another computation's coordinate beside them, a current mean counts.
      if (!isOwn(entry) && entry.creationRole != -2) withOthers.insert(entry.point);
    }
    int32_t survey = -1;
    com::ThrowIfFailed(Self()->get_SurveyID(&survey));
    // Points without a coordinate get an empty entry, which remembers that nothing was found and
    // spares a further search.
    for (const int32_t id : open) fixedCoordinates_.try_emplace(id);
    for (const CoordinateOfPoint& entry : all) {
      if (!entry.isCurrent || isOwn(entry)) continue;
      if (entry.creationRole == -2 && !withOthers.contains(entry.point)) continue;
      // Of points that several surveys know, the own one's coordinate is computed with.
      com::Ref<ISurveyObject>& known = fixedCoordinates_[entry.point];
      // The first one found serves until one of the computation's own survey takes its place.
      if (!known || entry.survey == survey) known = entry.coordinate;
    }
  }
  return fixedCoordinates_[point];
}

HRESULT ComputationParts::get_AllFixedPoints(IEnumPointData** Points) {
  if (!Points) return E_POINTER;
  *Points = nullptr;
  return com::Guard([&]() -> HRESULT {
    std::vector<PointData> entries;
    for (const auto& [id, point] : Model().points()) {
      if (point.role == kNew) continue;
      // The coordinate may be null: the point is to be used as known, but nothing gives its
      // position.
      entries.push_back(
          {ObjectOf(PartKind::kPoint, id), FixedCoordinateOf(id), UsageOfRole(point.role), point.active});
    }
    com::Ref<PointDataList> list;
    RETURN_IF_FAILED(com::Create(&list, std::move(entries)));
    return list.CopyTo(Points);
  });
}

HRESULT ComputationParts::get_PointUsage(ISurveyObject* Point, voskSurveyPointUsageType* Usage) {
  if (!Usage) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    const auto point = Model().points().find(PartIdOf(Point).id);
    if (point == parts_.points().end()) return E_INVALIDARG;
    *Usage = UsageOfRole(point->second.role);
    return S_OK;
  });
}

// Asks for a coordinate from elsewhere, not for the present usage: a new point that has one can be
// fixed, and a fixed point that has lost its own can't.
HRESULT ComputationParts::get_PointUsability(ISurveyObject* Point, VARIANT_BOOL* CanBeFixed) {
  if (!CanBeFixed) return E_POINTER;
  *CanBeFixed = VARIANT_FALSE;
  return com::Guard([&]() -> HRESULT {
    const int32_t id = PartIdOf(Point).id;
    if (!Model().points().contains(id)) return E_INVALIDARG;
    *CanBeFixed = FixedCoordinateOf(id) ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  });
}

HRESULT ComputationParts::get_PointActive(ISurveyObject* Point, VARIANT_BOOL* IsActive) {
  if (!IsActive) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    const auto point = Model().points().find(PartIdOf(Point).id);
    if (point == parts_.points().end()) return E_INVALIDARG;
    *IsActive = point->second.active ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  });
}

HRESULT ComputationParts::get_MeasurementActive(ISurveyObject* Measurement, VARIANT_BOOL* IsActive) {
  if (!IsActive) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    const auto sight = Model().sights().find(PartIdOf(Measurement).id);
    if (sight == parts_.sights().end()) return E_INVALIDARG;
    *IsActive = sight->second.active ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  });
}

}  // namespace stationwork
