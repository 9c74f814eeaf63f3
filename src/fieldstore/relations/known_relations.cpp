/*
 * Keeps relation rows by object and list, and drops the objects whose last Touch is longest ago. A
 * reader touches the objects it needs, asks Without which ones of a class lack a list, and fills
 * them in with Put. Three members must change together: an object has one entry in ages_, and once
 * a list is in use for a class, unread_ holds exactly those objects of the class whose list isn't
 * known.
 */
#include "fieldstore/relations/known_relations.h"

#include <algorithm>

namespace fieldstore {

void KnownRelations::SetLimits(int32_t size, int32_t threshold) {
  threshold_ = static_cast<std::size_t>(std::max(threshold, 0));
  // The size is never below the threshold: limits of 100 and 300 give 300 for both, and negative
  // ones give a size of 1 and a threshold of 0.
  size_ = std::max<std::size_t>({static_cast<std::size_t>(std::max(size, 0)), threshold_, 1});
}

void KnownRelations::Trim() {
  // By default the 501st object brings the number down to 200, so that not every new object costs
  // a removal. The newest object stays even with a threshold of 0.
  if (objects_.size() <= size_) return;
  while (objects_.size() > std::max<std::size_t>(threshold_, 1)) Forget(IDPair(ages_.back()));
}

void KnownRelations::Clear() {
  objects_.clear();
  ages_.clear();
  unread_.clear();
}

void KnownRelations::Touch(IDPair object) {
  const auto [found, added] = objects_.try_emplace(object);
  if (added) {
    found->second.age = ages_.insert(ages_.begin(), object);
    for (auto& [list, ids] : unread_[object.second]) ids.insert(object.first);
  } else {
    // Splicing moves the node itself, so the iterator kept in the object stays valid.
    ages_.splice(ages_.begin(), ages_, found->second.age);
  }
}

// Null means not known, while an empty vector means known to have no relations. Finding doesn't
// make the object newer. The pointer must not be used after the object or this list is forgotten.
const RelationRows* KnownRelations::Find(IDPair object, int32_t list) const {
  const auto found = objects_.find(object);
  if (found == objects_.end()) return nullptr;
  const auto rows = found->second.lists.find(list);
  return rows == found->second.lists.end() ? nullptr : &rows->second;
}

void KnownRelations::Put(IDPair object, int32_t list, RelationRows rows) {
  if (!objects_.contains(object)) Touch(object);
  objects_[object].lists[list] = std::move(rows);
  Unread(list, object.second).erase(object.first);
}

void KnownRelations::Forget(IDPair object) {
  const auto found = objects_.find(object);
  if (found == objects_.end()) return;
  for (auto& [list, ids] : unread_[object.second]) ids.erase(object.first);
  ages_.erase(found->second.age);
  objects_.erase(found);
}

void KnownRelations::Forget(IDPair object, int32_t list) {
  const auto found = objects_.find(object);
  if (found != objects_.end() && found->second.lists.erase(list)) {
    Unread(list, object.second).insert(object.first);
  }
}

// Goes through all objects, as nothing leads from a target to those that name it. The whole list
// is dropped, not just the row, and is then reported by Without again.
void KnownRelations::ForgetThoseNaming(IDPair target, int32_t list) {
  for (auto& [object, known] : objects_) {
    const auto rows = known.lists.find(list);
    if (rows != known.lists.end() && std::ranges::count(rows->second, target, &RelationRow::ids) > 0) {
      known.lists.erase(rows);
      Unread(list, object.second).insert(object.first);
    }
  }
}

// Returns a copy, so the caller may Put lists while walking through it.
std::vector<int32_t> KnownRelations::Without(int32_t list, int32_t classID) {
  const std::set<int32_t>& ids = Unread(list, classID);
  return {ids.begin(), ids.end()};
}

std::set<int32_t>& KnownRelations::Unread(int32_t list, int32_t classID) {
  const auto [found, added] = unread_[classID].try_emplace(list);
  if (added) {
    for (const auto& [object, known] : objects_) {
      if (object.second == classID && !known.lists.contains(list)) found->second.insert(object.first);
    }
  }
  return found->second;
}

}  // namespace fieldstore
