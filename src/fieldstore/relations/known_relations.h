// Relations of objects in memory. What is known of an object and a list is complete; nothing is known only in
// part. Objects are dropped whole, those first that nobody asked for the longest.
#pragma once

#include <cstdint>
#include <list>
#include <map>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

namespace fieldstore {

using IDPair = std::pair<int32_t, int32_t>;  // object, class

// What is at the other end of a relation.
struct RelationRow {
  int32_t objectID = -1;
  int32_t classID = 0;
  int32_t role = -1;
  int16_t active = 0;  // -1: active
  IDPair ids() const { return {objectID, classID}; }
  friend bool operator==(const RelationRow&, const RelationRow&) = default;
};
using RelationRows = std::vector<RelationRow>;

// Of objects of one type.
class KnownRelations {
 public:
  // Above `size` objects `threshold` of them stay, at the next `Trim`.
  void SetLimits(int32_t size, int32_t threshold);
  std::size_t threshold() const { return threshold_; }
  void Trim();
  void Clear();

  void Touch(IDPair object);  // somebody asks for it
  const RelationRows* Find(IDPair object, int32_t list) const;
  void Put(IDPair object, int32_t list, RelationRows rows);
  void Forget(IDPair object);
  void Forget(IDPair object, int32_t list);
  void ForgetThoseNaming(IDPair target, int32_t list);
  // Objects of the class that somebody asked for and whose list isn't known, so that it is read for all.
  std::vector<int32_t> Without(int32_t list, int32_t classID);

 private:
  struct Hash {
    std::size_t operator()(const IDPair& ids) const {
      return static_cast<std::size_t>(ids.first) * 31 + static_cast<std::size_t>(ids.second);
    }
  };
  struct Object {
    std::list<IDPair>::iterator age;
    std::map<int32_t, RelationRows> lists;
  };
  std::set<int32_t>& Unread(int32_t list, int32_t classID);

  std::list<IDPair> ages_;  // the newest in front
  std::unordered_map<IDPair, Object, Hash> objects_;
  // What `Without` answers, by class and list, from the first time that the list is used: a walk through all
  // objects at each miss would take too long.
  std::map<int32_t, std::map<int32_t, std::set<int32_t>>> unread_;
  std::size_t size_ = 500, threshold_ = 200;
};

}  // namespace fieldstore
