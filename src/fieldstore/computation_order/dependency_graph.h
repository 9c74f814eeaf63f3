// The order in which computations run: each after those whose results it reads.
//
//   A: P1 -> P2      B: P2 -> P3      C: P3 -> P4
//
// gives the sequence A, B, C. P1, which nobody computes, is a datum point. Computations that read each
// other's results in a circle have no order; they are found as cycles.
//
// Sorting takes time proportional to the relations, apart from the order within a level. That is the order of
// places in a hash table with linear probing, which logs and earlier results show.
#pragma once

#include <compare>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

namespace fieldstore {

struct ObjectKey {
  int32_t classID = -1;
  int32_t objectID = -1;
  friend auto operator<=>(const ObjectKey&, const ObjectKey&) = default;
};

// That a computation reads a point, or produces it.
struct PointRelation {
  ObjectKey computation;
  ObjectKey point;
  bool output = false;
};

class DependencyGraph {
 public:
  DependencyGraph() = default;
  explicit DependencyGraph(std::span<const PointRelation> relations);

  void Reset();  // no lists, states of 0. Each sort starts with it.
  void SortAll();
  // With what the computation depends on, it comes last; on a cycle it is met twice. False: it isn't known.
  bool SortUpstream(ObjectKey computation);
  // With what depends on the computation, it comes first.
  bool SortDownstream(ObjectKey computation);

  // ---- Lists of computations: the sequence and, after SortAll, the cycles from 0.
  static constexpr int32_t kSequence = -1;
  bool HasUnplaced() const { return !unplaced_.empty(); }  // on a cycle or behind one
  void FindCycles();
  int32_t CycleCount() const { return static_cast<int32_t>(cycles_.size()); }
  int32_t Count(int32_t list) const;  // 0: no such list
  // Below, `item` is below the count of `list`.
  ObjectKey Item(int32_t list, int32_t item) const { return At(list, item).key; }
  int32_t State(int32_t list, int32_t item) const { return At(list, item).state; }
  // Marks what depends on the computation as well.
  void SetState(int32_t list, int32_t item, int32_t state);

  enum Side { kInputs, kOutputs };
  // `dependent`: only points that tie the computation to others, in a cycle to others of the cycle.
  std::vector<ObjectKey> Points(int32_t list, int32_t item, Side side, bool dependent) const;

 private:
  using Index = int32_t;
  struct Computation {
    ObjectKey key;
    bool placed = false;
    int32_t state = 0;
    Index cycle = -1;
  };
  // From each computation to its points, or back. A relation that was stored twice is in here twice.
  class Links {
   public:
    Links() = default;
    Links(std::size_t sources, std::span<const std::pair<Index, Index>> links);
    std::span<const Index> operator[](Index source) const {
      return std::span(targets_).subspan(starts_[source], starts_[source + 1] - starts_[source]);
    }

   private:
    std::vector<std::size_t> starts_;
    std::vector<Index> targets_;
  };

  Index Find(ObjectKey computation) const;  // -1: not here
  const std::vector<Index>& List(int32_t list) const;
  const Computation& At(int32_t list, int32_t item) const;
  bool TiesCycle(Index point, Index computation, Side side) const;

  std::vector<ObjectKey> points_;
  std::vector<Computation> computations_;  // in the order of a level
  Links inputs_, outputs_;                 // of computations
  Links producers_, consumers_;            // of points
  std::vector<Index> sequence_, unplaced_;
  std::vector<std::vector<Index>> cycles_;
};

// Places of the hash table for `count` entries: odd, without small factors, 1.75 for each entry or more.
int64_t DependencyTableSize(int64_t count);

}  // namespace fieldstore
