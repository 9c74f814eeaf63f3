// Each step changes only what it is named after.
//
// What people have entered changes in one object and its parts, such as a point and its coordinates, or a
// station and its sights; the table tells for each step of which kind it may be. What is computed follows,
// wherever it is.
#pragma once

#include <algorithm>
#include <set>
#include <sstream>

#include "program/testing/step_log.h"

namespace program {

// Kinds of objects: what the names of their classes begin with, or one with a column, "Coordinate.SDB_Z".
// "Feature" is what is no survey object, "FeatureLinks" one that stays where it is.
struct StepRule {
  const char* step;  // a part of its name
  const char* changes = "";
  const char* adds = "";
  const char* removes = "";
  bool ofMany = false;       // it may change more than one object
  const char* relates = "";  // only what objects are related to, not their values
};

// The first one that fits counts.
inline constexpr StepRule kStepRules[] = {
    // Computing
    // A known point that has lost its place becomes a result. Stations follow the sights of colleagues.
    // Evenly spaced ones along a line share out its new length.
    {"Compute All", "COGOSimpleMeas.Length", "", "", true, "COGO Tacmo"},
    {"Compute Selection", "COGOSimpleMeas.Length", "", "", false, "Tacmo"},
    {"Update Survey Point"},
    {"Compute ", "COGO", "COGO Point", "COGO Point"},  // a construction, with what has just been typed
    // The form of points
    {"Create Point", "Point Coordinate", "Point Coordinate"},
    {"SurveyPoint", "Point Coordinate", "Point Coordinate"},
    {"Digitize Coordinates", "Point Coordinate", "Coordinate"},
    {" value", "Point Coordinate", "Coordinate"},
    {" flag", "Point Coordinate"},
    {"Set Current Coordinate", "Point", "Coordinate"},  // of a colleague's point
    {"coordinate", "Point Coordinate", "Coordinate", "Coordinate"},
    {"Std. Dev.", "Point Coordinate"},
    // Total stations
    {"Create new", "Tacmo", "Tacmo Point"},
    {"Assign Setup", "Tacmo", "Point"},
    {"Delete Setup", "Tacmo", "", "Tacmo"},
    {"Remove Setup", "Tacmo"},
    {"Change Computation Method", "Tacmo"},
    {"Change Measurement State", "Tacmo"},
    {"Add Measurement", "Tacmo"},
    {"Remove Reference Point", "Tacmo"},
    {"Modify Traverse", "COGO", "COGO"},
    {"Modify ", "Tacmo", "Tacmo Point"},
    {"Delete Measurement", "Tacmo", "", "Tacmo"},
    {"Remove Measurement", "Tacmo COGO", "", "Tacmo COGO Point"},
    // Constructions
    {"Store ", "COGO", "COGO Point", "COGO Point"},
    {" changed", "COGO", "COGO Point", "COGO Point"},
    {"Remove Segment", "COGO", "", "COGO Point"},
    // Features
    {"Create Feature", "", "Feature"},
    {"Delete Features", "", "", "Feature"},
    {"Move Vertex", "Feature"},
    {"Link", "FeatureLinks", "", "", true},
    {"Unlinks", "FeatureLinks", "", "", true},
    {"Update Features", "Feature", "", "", true},
    {"Create survey points", "FeatureLinks", "Point Coordinate", "", true},
    // Projects
    // Directions that traverses have taken from points stay what these say.
    {"Direction Angle Correction", "Survey COGOSimpleMeas.Dir", "", "", true},
    // Everything
    {"Import survey data", "", "Point Coordinate Tacmo COGO Feature"},
    {"Merge ", "FeatureLinks Coordinate.IncludeInMean", "Coordinate", "Point Coordinate", true, "Tacmo COGO"},
    {"Delete Survey Objects", "FeatureLinks", "", "Point Coordinate Tacmo COGO", true},
    {"Edit survey data", "FeatureLinks Point Coordinate Tacmo COGO", "Point Coordinate Tacmo COGO",
     "Point Coordinate Tacmo COGO", true},  // of all that uses what a colleague has deleted
};

class StepCheck {
 public:
  explicit StepCheck(const StepLog& log) : log_(log), changes_(log.Changes()) {
    for (const Row& row : log.Rows(log.TableLike("SDB_SurveyClasses")))
      classes_[Number(row, "ID")] = std::get<std::string>(row.at("Name"));
  }

  // What kinds of values people have entered in objects that stay: "Length". Some stand in two measurements.
  std::set<std::string> ChangedColumns() const {
    std::set<std::string> all;
    for (const ChangedRow& row : changes_) all.merge(ChangedColumns(row));
    return all;
  }

  // Empty: nothing.
  std::string WhatIsWrong(const std::string& step) {
    const auto* rule = std::ranges::find_if(
        kStepRules, [&](const StepRule& its) { return step.find(its.step) != step.npos; });
    if (rule == std::end(kStepRules)) return "Nobody has said what it may change.";
    for (const ChangedRow& row : changes_) Look(*rule, row);
    if (!rule->ofMany && !changed_.empty()) {
      std::set<Object> common = WithOwners(*changed_.begin());
      for (const Object& object : changed_)
        std::erase_if(common, [its = WithOwners(object)](const Object& one) { return !its.contains(one); });
      if (common.empty()) {
        wrong_ += "\n  it changes objects that don't belong together:";
        for (const auto& [table, id] : changed_) wrong_ += " " + table + " " + std::to_string(id);
      }
    }
    if (rule->ofMany) LookAtRemoved();
    return wrong_;
  }

 private:
  using Object = std::pair<std::string, int64_t>;  // table and number

  static constexpr const char* kOwning[] = {"SP2CR", "CM2SM", "CO2SM", "CO2CM"};
  static constexpr const char* kNaming[] = {"SM2SP", "CM2SP", "CO2SP"};
  static constexpr const char kRelations[] = "relations";

  // "Point" of "SDB_1__Point"; "Survey" of projects and their folders; "Feature" of what isn't of the system;
  // else nothing.
  static std::string KindOf(const std::string& table) {
    if (table.find("SDB_") == table.npos) return "Feature";
    if (table.ends_with("_Surveys") || table.ends_with("_SurveyFolders")) return "Survey";
    const std::size_t at = table.find("__");
    return at == table.npos ? "" : table.substr(at + 2);
  }
  static bool IsRelation(const std::string& table) {
    const auto ends = [&](const char* name) { return table.ends_with(name); };
    return std::ranges::any_of(kOwning, ends) || std::ranges::any_of(kNaming, ends);
  }
  static bool Allows(const char* kinds, const std::string& kind) {
    std::istringstream list(kinds);
    for (std::string one; list >> one;) {
      if (kind.starts_with(one)) return true;
    }
    return false;
  }
  // By people, not by a computation or as a mean.
  static bool IsEnteredCoordinate(const Row& row) {
    constexpr int64_t kMean = -2;
    return Number(row, "SDB_CompuOID") < 0 && Number(row, "CreationRole") != kMean;
  }
  static bool IsEntered(const std::string& kind, const std::string& column) {
    if (kind == "Point") return column == "Name" || column == "CreationDate";
    if (kind == "COGO_StationOffset")
      return column == "DirType" || column == "Proportion";  // its line follows
    if (kind == "Survey" && (column.starts_with("SDB_M") || column.starts_with("SDB_Lock")))
      return column == "SDB_Metadata";  // else its extent, and who has it
    return !column.starts_with("_") && !column.starts_with("SDB_Latest") && column != "SDB_SHAPE" &&
           column != "Results";
  }

  static std::set<std::string> ChangedColumns(const ChangedRow& row) {
    const std::string kind = KindOf(row.table);
    std::set<std::string> columns;
    if (IsRelation(row.table) || kind.empty() || row.before.empty() || row.after.empty() ||
        (kind == "Coordinate" && !IsEnteredCoordinate(row.before)))
      return columns;
    for (const auto& [column, value] : row.before) {
      if (IsEntered(kind, column) && !geodb::SameValue(value, row.after.at(column))) columns.insert(column);
    }
    return columns;
  }

  void Look(const StepRule& rule, const ChangedRow& row) {
    const Row& any = row.before.empty() ? row.after : row.before;
    if (IsRelation(row.table)) {
      const Object owner = {Prefix(row.table) + "_" + classes_[Number(any, "CompCID")],
                            Number(any, "CompOID")};
      if (!row.table.ends_with("SP2CR")) Change(rule, owner, KindOf(owner.first), kRelations);
      return;
    }
    const std::string kind = KindOf(row.table);
    if (kind.empty() || (kind == "Coordinate" && !IsEnteredCoordinate(any))) return;
    if (row.before.empty() || row.after.empty()) {
      const bool adds = row.before.empty();
      if (!adds) removed_.insert({row.table, row.id});
      if (!Allows(adds ? rule.adds : rule.removes, kind))
        wrong_ +=
            std::string(adds ? "\n  it adds " : "\n  it removes ") + row.table + " " + std::to_string(row.id);
      return;
    }
    bool isMoved = false;
    for (const auto& [column, value] : row.before)
      isMoved |= column.starts_with("_") && !geodb::SameValue(value, row.after.at(column));
    const std::string what = kind == "Feature" && !isMoved ? "FeatureLinks" : kind;
    for (const std::string& column : ChangedColumns(row)) Change(rule, {row.table, row.id}, what, column);
  }
  // People choose objects of one class, whose parts go with them.
  void LookAtRemoved() {
    std::set<std::string> classes;
    for (const auto& [table, id] : removed_) classes.insert(table);
    const auto isChosen = [&](const std::string& table) {
      return std::ranges::all_of(removed_, [&](const Object& object) {
        return std::ranges::any_of(WithOwners(object), [&](const Object& owner) {
          return owner.first == table && removed_.contains(owner);
        });
      });
    };
    if (removed_.empty() || std::ranges::any_of(classes, isChosen)) return;
    wrong_ += "\n  it removes parts of something that stays:";
    for (const auto& [table, id] : removed_) wrong_ += " " + table + " " + std::to_string(id);
  }
  void Change(const StepRule& rule, const Object& object, const std::string& kind, const std::string& what) {
    const auto isSame = [&](const ChangedRow& row) {
      return row.table == object.first && row.id == object.second;
    };
    const auto own = std::ranges::find_if(changes_, isSame);
    if (own != changes_.end() && (own->before.empty() || own->after.empty())) return;  // new, or gone
    changed_.insert(object);
    if (!Allows(rule.changes, kind + "." + what) && !(what == kRelations && Allows(rule.relates, kind)))
      wrong_ += "\n  it changes " + what + " of " + object.first + " " + std::to_string(object.second);
  }

  // "SDB_1_" of "SDB_1__Point" and "SDB_1_SP2CR".
  static std::string Prefix(const std::string& table) {
    return table.substr(0, table.find('_', table.find("SDB_") + 4) + 1);
  }
  // All that it is a part of, before the step or after it.
  std::set<Object> WithOwners(const Object& object) const {
    std::set<Object> found = {object};
    std::vector<Object> open = {object};
    while (!open.empty()) {
      const auto [table, id] = open.back();
      open.pop_back();
      for (const char* relation : kOwning) {
        const auto add = [&](const Row& row) {
          if (Number(row, "PartOID") != id ||
              "_" + classes_.at(Number(row, "PartCID")) != table.substr(Prefix(table).size()))
            return;
          const Object owner = {Prefix(table) + "_" + classes_.at(Number(row, "CompCID")),
                                Number(row, "CompOID")};
          if (found.insert(owner).second) open.push_back(owner);
        };
        if (KindOf(table) == "Feature") break;
        for (const Row& row : log_.Rows(Prefix(table) + relation, "PartOID = " + std::to_string(id)))
          add(row);
        for (const ChangedRow& row : changes_) {
          if (row.table == Prefix(table) + relation && row.after.empty()) add(row.before);
        }
      }
    }
    return found;
  }

  const StepLog& log_;
  const std::vector<ChangedRow> changes_;
  std::map<int64_t, std::string> classes_;
  std::set<Object> changed_, removed_;  // of what people have entered
  std::string wrong_;
};

}  // namespace program
