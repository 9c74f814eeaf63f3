// The parts of a computation, by their object IDs: setups on their points, the measurements made from there,
// and the points as the computation uses them.
//
// Every edit changes this model and tells what it means for others: which relations of the computation's row
// change, and which coordinates that it has computed lose their ground.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "idl/stationwork.h"

namespace stationwork {

// The roles of most points.
constexpr int32_t kFixed = voskSurveyComputationRoleFixedPoint;
constexpr int32_t kNew = voskSurveyComputationRoleNewPoint;

enum class PartKind { kPoint, kSight, kSetup };

struct PartId {
  int32_t id = -1, classId = -1;
};

struct RelationChange {
  enum class What { kAdd, kRemove, kRole, kActive } what;
  PartKind kind;
  PartId part;
  int32_t role = 0;     // as it was, or that of a new relation
  int32_t newRole = 0;  // kRole
  bool active = true;   // kActive
};

// A coordinate of the point that the computation made from one sight; 0: as that of a station; -1: all that
// it made.
struct Withdrawal {
  int32_t point = -1, sight = -1;
};

struct PartsEdit {
  std::vector<RelationChange> relations;
  std::vector<Withdrawal> coordinates;
};

class Parts {
 public:
  struct Point {
    int32_t classId = -1;
    int32_t role = voskSurveyComputationRoleNewPoint;
    bool active = true;
    std::set<int32_t> sights, setups;  // that lead to it, that stand on it
    bool isRelated = true;             // false: others have led a sight to it, or moved a setup
  };
  struct Sight {
    int32_t classId = -1;
    int32_t role = 0;  // of its relation, which may lag behind the target's: that one decides
    // -1: others have deleted the target, or the setup's point. Somebody may name another one.
    int32_t target = -1, setup = -1;
    bool active = true;
  };
  struct Setup {
    int32_t classId = -1;
    int32_t point = -1;
    std::set<int32_t> sights;  // that have a target
  };
  struct NewSight {
    PartId sight, target;
  };

  // Networks know four uses of points and have one role for measurements.
  explicit Parts(bool isNetwork = false) : isNetwork_(isNetwork) {}
  bool isNetwork() const { return isNetwork_; }

  const std::map<int32_t, Point>& points() const { return points_; }
  const std::map<int32_t, Sight>& sights() const { return sights_; }
  const std::map<int32_t, Setup>& setups() const { return setups_; }

  // ---- as the relations tell. Of several roles of a point the lowest counts: known beats new.
  void ReadPoint(PartId point, int32_t role, bool active);
  void ReadSetup(PartId setup, PartId point, int32_t pointRole);
  void ReadSight(PartId sight, int32_t role, bool active, int32_t setup, PartId target);
  void ReadLostSetup(PartId setup) { lostSetups_.push_back(setup); }
  // Points that others have put in the place of known ones are known, too, if they have coordinates.
  void FinishRoles(int32_t setupPointRole, const std::function<bool(int32_t)>& isKnown);

  bool AllowsRole(int32_t pointRole) const;
  int32_t SightRole(int32_t pointRole) const;  // voskSurveyComputationRoleType; 0: none

  // ---- edits of what is there. IDs must be known, but for those of new parts.
  PartsEdit AddSetup(PartId setup, PartId point, int32_t pointRole, const std::vector<NewSight>& sights);
  // `nextPoint`: where the setup stands that takes its place.
  PartsEdit RemoveSetup(int32_t setup, int32_t nextPoint = -1);
  PartsEdit RemoveLostSetups();
  PartsEdit AddSight(int32_t setup, const NewSight& sight);
  PartsEdit RemoveSight(int32_t sight);
  PartsEdit Retarget(int32_t sight, PartId target);  // stays active or not
  PartsEdit SetPointRole(int32_t point, int32_t role);
  PartsEdit SetPointActive(int32_t point, bool active);
  PartsEdit SetSightActive(int32_t sight, bool active);
  // Others may have deleted sights, led them to other points, or moved setups.
  PartsEdit FollowSights();

 private:
  // A point of the computation, which it becomes with this role if it isn't yet.
  Point& UsePoint(PartId point, int32_t role, PartsEdit* edit);
  void Relate(int32_t id, Point* point, PartsEdit* edit);
  void Activate(int32_t id, Point* point, bool active, PartsEdit* edit);
  // After a change of what leads to it or stands on it. That of a known point concerns all known ones.
  void FollowUse(int32_t point, PartsEdit* edit);
  void FollowKnown(PartsEdit* edit);
  void AddSight(int32_t setup, const NewSight& sight, PartsEdit* edit);
  void Lead(int32_t sight, PartId target, PartsEdit* edit);
  void RemoveSight(int32_t sight, PartsEdit* edit);
  void RemoveSightsOf(int32_t setup, PartsEdit* edit);
  void SetSightActive(int32_t sight, bool active, PartsEdit* edit);
  void Withdraw(int32_t sight, PartsEdit* edit) const;
  bool IsSeen(const Point& point, int32_t besides = -1) const;
  bool IsUsed(const Point& point) const;

  bool isNetwork_;
  std::map<int32_t, Point> points_;
  std::map<int32_t, Sight> sights_;
  std::map<int32_t, Setup> setups_;
  std::vector<PartId> lostSetups_;  // that stand nowhere any more
};

}  // namespace stationwork
