/*
 * Keeps the current relations, each with its stored row if there is one, apart from the stored
 * rows that were removed. Load starts over from what is stored; Add, Replace and Remove then
 * change the current map. A count of unstored relations and a flag for touched stored ones tell
 * whether a store is needed.
 */
#include "fieldstore/relations/relation_edits.h"

namespace fieldstore {

void RelationEdits::Load(const RelationRows& rows) {
  Clear();
  for (const RelationRow& row : rows) current_.try_emplace(KeyOf(row.ids(), row.role), row, row);
}

void RelationEdits::Clear() {
  current_.clear();
  removed_.clear();
  storedChanged_ = false;
  added_ = 0;
}

const EditedRelation* RelationEdits::Find(IDPair part, int32_t role) const {
  const auto found = current_.find(KeyOf(part, role));
  return found == current_.end() ? nullptr : &found->second;
}

RelationRows RelationEdits::Rows(int32_t role) const {
  RelationRows rows;
  for (const auto& [key, relation] : current_) {
    if (role < 0 || relation.now.role == role) rows.push_back(relation.now);
  }
  return rows;
}

bool RelationEdits::Add(const RelationRow& row) {
  if (!current_.try_emplace(KeyOf(row.ids(), row.role), row, std::nullopt).second) return false;
  ++added_;
  return true;
}

bool RelationEdits::Replace(IDPair part, int32_t role, const RelationRow& row) {
  const auto old = current_.find(KeyOf(part, role));
  if (old == current_.end()) return false;
  const Key key = KeyOf(row.ids(), row.role);
  const EditedRelation changed{row, old->second.stored};
  if (key == old->first) {
    old->second = changed;
  } else {
    // The new key goes in before the old one is erased, so a clash with another relation leaves
    // everything as it was.
    if (!current_.try_emplace(key, changed).second) return false;
    current_.erase(old);
  }
  if (changed.stored) storedChanged_ = true;
  return true;
}

bool RelationEdits::Remove(IDPair part, int32_t role) {
  const auto found = current_.find(KeyOf(part, role));
  if (found == current_.end()) return false;
  if (const auto& stored = found->second.stored) {
    // Filed under the stored key: a relation stored with role 1 and since changed to 2 is removed
    // as 1.
    removed_.try_emplace(KeyOf(stored->ids(), stored->role), *stored);
    storedChanged_ = true;
  } else {
    --added_;
  }
  current_.erase(found);
  return true;
}

}  // namespace fieldstore
