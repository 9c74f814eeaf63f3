// The relations of an owner to its parts while they are edited: as they are now and as they are stored. Plain
// values; what the owner's store has to write follows from them.
#pragma once

#include <optional>
#include <tuple>

#include "fieldstore/relations/known_relations.h"

namespace fieldstore {

struct EditedRelation {
  RelationRow now;
  std::optional<RelationRow> stored;  // none: added since the last store
  bool changed() const { return stored && *stored != now; }
};

class RelationEdits {
 public:
  // Relations are told apart by part and role. `roleFree`: by the part alone, so that it has one role.
  explicit RelationEdits(bool roleFree = false) : roleFree_(roleFree) {}

  void Load(const RelationRows& rows);  // as they are stored
  void Clear();

  // Whether there is something to store: not what was added and removed again.
  bool modified() const { return storedChanged_ || added_ > 0; }
  const EditedRelation* Find(IDPair part, int32_t role) const;
  bool WasRemoved(IDPair part, int32_t role) const { return removed_.contains(KeyOf(part, role)); }
  RelationRows Rows(int32_t role) const;  // below 0: all

  // False: nothing was changed, because there is no such relation, or already one like the new one.
  bool Add(const RelationRow& row);
  bool Replace(IDPair part, int32_t role, const RelationRow& row);
  bool Remove(IDPair part, int32_t role);

  // ---- what the owner's store writes and tells, in the order of class, object and role of the parts
  template <class Visit>
  void ForEach(Visit visit) const {
    for (const auto& [key, relation] : current_) visit(relation);
  }
  template <class Visit>
  void ForEachRemoved(Visit visit) const {  // as they were stored
    for (const auto& [key, row] : removed_) visit(row);
  }

 private:
  using Key = std::tuple<int32_t, uint32_t, int32_t>;
  Key KeyOf(IDPair part, int32_t role) const {
    return {part.second, static_cast<uint32_t>(part.first), roleFree_ ? 0 : role};
  }

  bool roleFree_, storedChanged_ = false;
  int added_ = 0;  // that aren't stored
  std::map<Key, EditedRelation> current_;
  std::map<Key, RelationRow> removed_;
};

}  // namespace fieldstore
