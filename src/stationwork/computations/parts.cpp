/*
 * Keeps in memory which setups, sights and points a computation consists of, and works out what
 * each edit means for its relations and coordinates. Reading comes first, in the order points,
 * setups, sights, then FinishRoles: a sight looks up its setup, and a point that is first met
 * through a setup or sight counts as not yet related. An edit changes the maps at once and returns
 * the same changes as a PartsEdit, in the order in which they arose. Sights and setups are held in
 * the sets of the points they lead to, and from these sets FollowUse and FollowKnown decide which
 * points go, stay or are switched.
 */
#include "stationwork/computations/parts.h"

#include <algorithm>
#include <utility>

namespace stationwork {

namespace {

using What = RelationChange::What;

}  // namespace

// ---- reading

void Parts::ReadPoint(PartId point, int32_t role, bool active) {
  // Such a relation is passed over. The point can still come in through a setup or sight, then as
  // an unrelated one.
  if (!AllowsRole(role)) return;
  const auto [entry, isNew] =
      points_.try_emplace(point.id, Point{.classId = point.classId, .role = role, .active = active});
  // Of several relations to one point the lowest role number counts, together with the active flag
  // of that same relation.
  if (isNew || role >= entry->second.role) return;
  entry->second.role = role;
  entry->second.active = active;
}

void Parts::ReadSetup(PartId setup, PartId point, int32_t pointRole) {
  // A setup that is read twice keeps its first point, and the second one isn't entered for it.
  if (!setups_.try_emplace(setup.id, Setup{.classId = setup.classId, .point = point.id}).second) return;
  const Point unrelated{.classId = point.classId, .role = pointRole, .isRelated = false};
  points_.try_emplace(point.id, unrelated).first->second.setups.insert(setup.id);
}

void Parts::ReadSight(PartId sight, int32_t role, bool active, int32_t setup, PartId target) {
  const auto station = setups_.find(setup);
  // A lost sight is kept in sights_, but in no set of a setup or point. Without a known setup it
  // gets the setup -1, by which RemoveLostSetups finds it.
  const bool isLost = station == setups_.end() || target.id < 0;
  const Sight read{.classId = sight.classId,
                   .role = role,
                   .target = isLost ? -1 : target.id,
                   .setup = station == setups_.end() ? -1 : setup,
                   .active = active};
  if (!sights_.try_emplace(sight.id, read).second || isLost) return;
  station->second.sights.insert(sight.id);
  // Who has named the wrong known point means another known one.
  const int32_t pointRole = role == voskSurveyComputationRoleOrientationMeas ? kFixed : kNew;
  const Point unrelated{.classId = target.classId, .role = pointRole, .isRelated = false};
  Point& point = points_.try_emplace(target.id, unrelated).first->second;
  point.sights.insert(sight.id);
  // A related point keeps the role of its relation. For others the lowest role number among their
  // sights counts.
  if (!point.isRelated) point.role = std::min(point.role, pointRole);
}

void Parts::FinishRoles(int32_t setupPointRole, const std::function<bool(int32_t)>& isKnown) {
  int32_t left = kNew;  // of a known point that nothing leads to any more
  for (const auto& [id, point] : points_) {
    // Only related points can be without sights and setups here, as the others were entered
    // because of one. Their role passes to the unrelated points below.
    if (isNetwork_ && point.sights.empty() && point.setups.empty()) left = std::min(left, point.role);
  }
  for (auto& [id, point] : points_) {
    if (point.isRelated) continue;
    point.role = std::min(point.role, left);
    // A known role needs known coordinates. With left = kFixed, an unrelated point that was kNew
    // becomes kFixed; if isKnown denies it, it is kNew again, or gets setupPointRole where a setup
    // stands on it.
    if (point.role != kNew && !isKnown(id)) point.role = point.setups.empty() ? kNew : setupPointRole;
  }
}

// ---- roles

bool Parts::AllowsRole(int32_t pointRole) const {
  return pointRole == kFixed || pointRole == kNew ||
         (isNetwork_ && (pointRole == voskSurveyComputationRoleFixedHeightPoint ||
                         pointRole == voskSurveyComputationRoleFixedPosPoint));
}

// Outside a network the role of a sight follows from that of its target, so whatever changes the
// target or its role has to update the sight, too. In a network it is the same for all.
int32_t Parts::SightRole(int32_t pointRole) const {
  if (isNetwork_) return voskSurveyComputationRoleNetworkMeas;
  return pointRole == kFixed ? voskSurveyComputationRoleOrientationMeas
         : pointRole == kNew ? voskSurveyComputationRoleSideshotMeas
                             : voskSurveyComputationRoleUnknown;
}

// ---- edits

Parts::Point& Parts::UsePoint(PartId point, int32_t role, PartsEdit* edit) {
  const auto [entry, isNew] = points_.try_emplace(point.id, Point{.classId = point.classId, .role = role});
  if (isNew) edit->relations.push_back({What::kAdd, PartKind::kPoint, point, role});
  return entry->second;
}

void Parts::Relate(int32_t id, Point* point, PartsEdit* edit) {
  // The relation is added once, with the role the point has now. Call this before changing the
  // role or the active flag, whose edits need the relation.
  if (!std::exchange(point->isRelated, true))
    edit->relations.push_back({What::kAdd, PartKind::kPoint, {id, point->classId}, point->role});
}

void Parts::Activate(int32_t id, Point* point, bool active, PartsEdit* edit) {
  if (point->active == active) return;
  Relate(id, point, edit);
  edit->relations.push_back({What::kActive, PartKind::kPoint, {id, point->classId}, point->role, 0, active});
  point->active = active;
}

// A point goes with all that leads to it. While only disabled sights do, the computation neither needs it nor
// places it: no other one may have to wait for that.
void Parts::FollowUse(int32_t id, PartsEdit* edit) {
  // Lost sights pass -1 as their target, which finds nothing.
  const auto entry = points_.find(id);
  if (entry == points_.end()) return;
  Point& point = entry->second;
  // Read now, since the erase below ends `point`.
  const bool isKnown = point.role != kNew;
  if (point.sights.empty() && point.setups.empty()) {
    // A point that never had a relation goes without an edit.
    if (point.isRelated)
      edit->relations.push_back({What::kRemove, PartKind::kPoint, {id, point.classId}, point.role});
    points_.erase(entry);
  } else if (!isKnown) {
    Activate(id, &point, IsUsed(point), edit);
  }
  // With this known point gone or out of use, another may have to stay active in its place.
  if (isKnown) FollowKnown(edit);
}

// A computation that reads no point has no place in the order of all, and nobody would learn that it lacks
// one: of its known points the first stays. That one is the least likely to be placed from here.
void Parts::FollowKnown(PartsEdit* edit) {
  bool lacksOne = std::ranges::none_of(
      points_, [&](const auto& entry) { return entry.second.role != kNew && IsUsed(entry.second); });
  for (auto& [id, point] : points_) {
    if (point.role == kNew || (point.sights.empty() && point.setups.empty())) continue;
    // With three known points whose sights are all disabled, the first takes lacksOne and stays
    // active, the other two are switched off. Once a sight to the third is enabled, lacksOne
    // starts as false: the third is switched on and the first off.
    Activate(id, &point, IsUsed(point) || std::exchange(lacksOne, false), edit);
  }
}

PartsEdit Parts::AddSetup(PartId setup, PartId point, int32_t pointRole,
                          const std::vector<NewSight>& sights) {
  PartsEdit edit;
  // The setup has to be in the set before FollowUse, which would otherwise drop a new point at
  // once because nothing leads to it.
  UsePoint(point, pointRole, &edit).setups.insert(setup.id);
  FollowUse(point.id, &edit);
  setups_.emplace(setup.id, Setup{.classId = setup.classId, .point = point.id});
  edit.relations.push_back({What::kAdd, PartKind::kSetup, setup, voskSurveyComputationRoleSetup});
  for (const NewSight& sight : sights) AddSight(setup.id, sight, &edit);
  return edit;
}

PartsEdit Parts::RemoveSetup(int32_t setup, int32_t nextPoint) {
  PartsEdit edit;
  const Setup removed = setups_.at(setup);
  // Before the setup is erased, since RemoveSight looks it up.
  RemoveSightsOf(setup, &edit);
  edit.relations.push_back(
      {What::kRemove, PartKind::kSetup, {setup, removed.classId}, voskSurveyComputationRoleSetup});
  setups_.erase(setup);
  // Still there: as long as the setup is in its set, FollowUse doesn't erase the point, whatever
  // happens to the sights.
  Point& station = points_.at(removed.point);
  station.setups.erase(setup);
  // Nothing would ever compute its place again.
  const bool isLeft = station.setups.empty() && removed.point != nextPoint;
  // A known point keeps its coordinate, and so does a new one in a network while an enabled sight
  // leads to it.
  if (isLeft && station.role == kNew && !(isNetwork_ && IsSeen(station)))
    edit.coordinates.push_back({removed.point, 0});
  FollowUse(removed.point, &edit);
  return edit;
}

PartsEdit Parts::RemoveLostSetups() {
  PartsEdit edit;
  RemoveSightsOf(-1, &edit);
  // The list is emptied on the way, so that a second call returns no edits for these setups.
  for (const PartId& setup : std::exchange(lostSetups_, {}))
    edit.relations.push_back({What::kRemove, PartKind::kSetup, setup, voskSurveyComputationRoleSetup});
  return edit;
}

PartsEdit Parts::AddSight(int32_t setup, const NewSight& sight) {
  PartsEdit edit;
  AddSight(setup, sight, &edit);
  return edit;
}

void Parts::AddSight(int32_t setup, const NewSight& sight, PartsEdit* edit) {
  const auto [entry, isNew] =
      sights_.try_emplace(sight.sight.id, Sight{.classId = sight.sight.classId, .role = SightRole(kNew)});
  // The sight may have been read already, without setup or target. Then only what is missing is
  // filled in; a setup or target it has stays.
  if (isNew) edit->relations.push_back({What::kAdd, PartKind::kSight, sight.sight, entry->second.role});
  if (entry->second.setup < 0) entry->second.setup = setup;
  if (entry->second.target < 0 && sight.target.id >= 0) Lead(sight.sight.id, sight.target, edit);
}

// From its setup to the point.
void Parts::Lead(int32_t id, PartId target, PartsEdit* edit) {
  Sight& sight = sights_.at(id);
  Point& point = UsePoint(target, kNew, edit);
  const int32_t role = SightRole(point.role);
  point.sights.insert(id);
  setups_.at(sight.setup).sights.insert(id);
  sight.target = target.id;
  // Outside a network a new sight starts as voskSurveyComputationRoleSideshotMeas. If the target
  // turns out to be kFixed, this makes it voskSurveyComputationRoleOrientationMeas.
  if (role != sight.role)
    edit->relations.push_back({What::kRole, PartKind::kSight, {id, sight.classId}, sight.role, role});
  sight.role = role;
  FollowUse(target.id, edit);
}

PartsEdit Parts::RemoveSight(int32_t sight) {
  PartsEdit edit;
  RemoveSight(sight, &edit);
  return edit;
}

void Parts::RemoveSight(int32_t sight, PartsEdit* edit) {
  // First, while the sight can still be looked up with its target.
  Withdraw(sight, edit);
  const Sight removed = sights_.at(sight);
  edit->relations.push_back({What::kRemove, PartKind::kSight, {sight, removed.classId}, removed.role});
  sights_.erase(sight);
  if (removed.setup < 0 || removed.target < 0) return;
  setups_.at(removed.setup).sights.erase(sight);
  points_.at(removed.target).sights.erase(sight);
  FollowUse(removed.target, edit);
}

void Parts::RemoveSightsOf(int32_t setup, PartsEdit* edit) {
  // Collected first, because RemoveSight erases from sights_. The set of the setup wouldn't do:
  // sights without a target aren't in it.
  std::vector<int32_t> its;
  for (const auto& [id, sight] : sights_) {
    if (sight.setup == setup) its.push_back(id);
  }
  for (const int32_t sight : its) RemoveSight(sight, edit);
}

PartsEdit Parts::Retarget(int32_t sight, PartId target) {
  PartsEdit edit;
  const int32_t old = sights_.at(sight).target;
  // Without a setup there is nothing for Lead to start from.
  if (old == target.id || sights_.at(sight).setup < 0) return edit;
  // Before Lead, which overwrites the old target.
  Withdraw(sight, &edit);
  Lead(sight, target, &edit);
  if (old >= 0) {
    points_.at(old).sights.erase(sight);
    // The new target is in place by now, so that if both are known, FollowKnown already counts the
    // new one when it looks for a point in use.
    FollowUse(old, &edit);
  }
  return edit;
}

PartsEdit Parts::SetPointRole(int32_t point, int32_t role) {
  PartsEdit edit;
  Point& changed = points_.at(point);
  if (changed.role == role) return edit;
  Relate(point, &changed, &edit);
  edit.relations.push_back({What::kRole, PartKind::kPoint, {point, changed.classId}, changed.role, role});
  // A point that becomes known gives up its coordinate as a whole, not just that of one sight.
  if (changed.role == kNew) edit.coordinates.push_back({point});
  changed.role = role;
  for (const int32_t id : changed.sights) {
    Sight& sight = sights_.at(id);
    const int32_t own = SightRole(role);
    if (own == sight.role) continue;
    edit.relations.push_back({What::kRole, PartKind::kSight, {id, sight.classId}, sight.role, own});
    sight.role = own;
  }
  // FollowKnown passes over new points, so one that has just become new is switched here.
  if (role == kNew && !changed.sights.empty()) Activate(point, &changed, IsUsed(changed), &edit);
  FollowKnown(&edit);
  return edit;
}

PartsEdit Parts::SetPointActive(int32_t point, bool active) {
  PartsEdit edit;
  Point& changed = points_.at(point);
  // One that only stays for the order has no enabled sight.
  if (changed.active == active && (!active || IsUsed(changed))) return edit;
  // If the point was active only for the order, this does nothing, and enabling its sights below
  // is the actual change.
  Activate(point, &changed, active, &edit);
  for (const int32_t sight : changed.sights) SetSightActive(sight, active, &edit);
  // Another known point that stayed only for the order can go now. Not after disabling:
  // FollowKnown might switch this very point on again.
  if (active) FollowKnown(&edit);
  return edit;
}

PartsEdit Parts::SetSightActive(int32_t sight, bool active) {
  PartsEdit edit;
  SetSightActive(sight, active, &edit);
  // Here the point follows its sights: disabling the last one to a new point without a setup
  // disables the point, too.
  FollowUse(sights_.at(sight).target, &edit);
  return edit;
}

PartsEdit Parts::FollowSights() {
  PartsEdit edit;
  for (auto next = points_.begin(); next != points_.end();) {
    const auto point = next++;  // it may go
    const bool isLeft = point->second.sights.empty() && point->second.setups.empty();
    Relate(point->first, &point->second, &edit);
    // Known points that something leads to are left to FollowKnown below.
    if (point->second.role == kNew || isLeft) FollowUse(point->first, &edit);
  }
  FollowKnown(&edit);  // once: each time goes through all points
  return edit;
}

void Parts::SetSightActive(int32_t id, bool active, PartsEdit* edit) {
  Sight& sight = sights_.at(id);
  if (sight.active == active) return;
  if (!active) Withdraw(id, edit);
  edit->relations.push_back({What::kActive, PartKind::kSight, {id, sight.classId}, sight.role, 0, active});
  sight.active = active;
}

// In a network, a point's coordinate rests on all that lead to it.
void Parts::Withdraw(int32_t id, PartsEdit* edit) const {
  const int32_t target = sights_.at(id).target;
  if (target < 0) return;
  if (!isNetwork_) {
    // Outside a network each sight gives its target a coordinate of its own, so only that one
    // goes.
    edit->coordinates.push_back({target, id});
    return;
  }
  // With two enabled sights to a point, disabling the first leaves its coordinate alone; disabling
  // the second withdraws it, as the first no longer counts.
  if (!IsSeen(points_.at(target), id)) edit->coordinates.push_back({target});
}

bool Parts::IsSeen(const Point& point, int32_t besides) const {
  return std::any_of(point.sights.begin(), point.sights.end(),
                     [&](int32_t sight) { return sight != besides && sights_.at(sight).active; });
}

// A setup on the point is enough, even if all sights to it are disabled.
bool Parts::IsUsed(const Point& point) const { return !point.setups.empty() || IsSeen(point); }

}  // namespace stationwork
