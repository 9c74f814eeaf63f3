#include "fieldstore/relations/known_relations.h"

#include <algorithm>

void KnownRelations::SetLimits(int32_t size, int32_t threshold) {
  threshold_ = static_cast<std::size_t>(std::max(threshold, 0));
  size_ = std::max<std::size_t>({static_cast<std::size_t>(std::max(size, 0)), threshold_, 1});
}

void KnownRelations::Trim() {
  if (objects_.size() <= size_) return;
  while (objects_.size() > std::max<std::size_t>(threshold_, 1)) {
    objects_.erase(ages_.back());
    ages_.pop_back();
  }
}

void KnownRelations::Clear() {
  objects_.clear();
  ages_.clear();
}

void KnownRelations::Touch(IDPair object) {
  const auto [found, added] = objects_.try_emplace(object);
  if (added) {
    found->second.age = ages_.insert(ages_.begin(), object);
  } else {
    ages_.splice(ages_.begin(), ages_, found->second.age);
  }
}

const RelationRows* KnownRelations::Find(IDPair object, int32_t list) const {
  const auto found = objects_.find(object);
  if (found == objects_.end()) return nullptr;
  const auto rows = found->second.lists.find(list);
  return rows == found->second.lists.end() ? nullptr : &rows->second;
}

void KnownRelations::Put(IDPair object, int32_t list, RelationRows rows) {
  if (!objects_.contains(object)) Touch(object);
  objects_[object].lists[list] = std::move(rows);
}

void KnownRelations::Forget(IDPair object) {
  const auto found = objects_.find(object);
  if (found == objects_.end()) return;
  ages_.erase(found->second.age);
  objects_.erase(found);
}

void KnownRelations::Forget(IDPair object, int32_t list) {
  const auto found = objects_.find(object);
  if (found != objects_.end()) found->second.lists.erase(list);
}

void KnownRelations::ForgetThoseNaming(IDPair target, int32_t list) {
  for (auto& [object, known] : objects_) {
    const auto rows = known.lists.find(list);
    if (rows != known.lists.end() && std::ranges::count(rows->second, target, &RelationRow::ids) > 0) {
      known.lists.erase(rows);
    }
  }
}

std::vector<int32_t> KnownRelations::Without(int32_t list, int32_t classID) const {
  std::vector<int32_t> ids;
  for (const auto& [object, known] : objects_) {
    if (object.second == classID && !known.lists.contains(list)) ids.push_back(object.first);
  }
  std::ranges::sort(ids);
  return ids;
}
