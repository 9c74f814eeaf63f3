// After "Compute Survey Network" all is up to date: computing everything once more changes nothing.
#pragma once

#include "common/tool_forms/object_edit.h"
#include "idl/calcweb.h"
#include "program/testing/form_oracles.h"

namespace program::oracles {

// Compares what a survey network holds before and after it is computed again. ComputedSurvey is a
// snapshot of stored rows, states of computations, and links between points and computations; its
// methods compare it with a later one. ComputingAnewChangesNothing computes all, takes a snapshot,
// stores the measurements again through PutOutOfDate, computes once more and compares values and
// states. ComputingWhatIsValidChangesNothing computes valid computations one after another and
// compares values with a single early snapshot. Both read the log for reasons given there, and
// return an empty text if nothing differs or the check can't be made.
inline int32_t StateOf(const com::Ref<ISurveyObject>& computation) {
  constexpr int32_t kAny = voskSurveyComputationStateValid | voskSurveyComputationStateOutOfDate |
                           voskSurveyComputationStateIncomplete | voskSurveyComputationStateIncorrect;
  int32_t state = 0;
  computation.As<IComputation>()->CheckState(kAny, &state);
  return state;
}

// All objects of the network's project, with their values and what they were computed to.
class ComputedSurvey {
 public:
  // The order of the steps counts. The points to leave out have to be known before rows are kept,
  // and names has to be filled by the loop over the classes before the links are read, because a
  // link gives a class by its number alone.
  ComputedSurvey(const com::Ref<ISurvey>& survey, const StepLog& data) {
    const com::Ref<IEnumSurveyClass> all = ClassesOf(survey);
    int32_t id = -1;
    survey->get_ID(&id);
    std::map<int64_t, std::string> names;
    // Their place on the map may be a mean with a colleague's coordinate: it follows with the next change.
    std::set<int64_t> copies, others;
    for (const Row& row : data.Rows(data.TableLike("__Coordinate"), "SDB_SurveyID <> " + std::to_string(id)))
      copies.insert(Number(row, "SDB_OID"));
    // A row ties a coordinate, PartOID, to the point that it belongs to, CompOID. Points with a
    // coordinate from another survey end up in others.
    for (const Row& row : data.Rows(data.TableLike("SP2CR"))) {
      if (copies.contains(Number(row, "PartOID"))) others.insert(Number(row, "CompOID"));
    }
    for (com::Ref<ISurveyClass> kind; all->Next(kind.Out()) == S_OK && kind;) {
      com::String name;
      int32_t number = -1;
      kind->GetName(name.Out());
      kind->get_ID(&number);
      // Class name and object number make the title, such as "Point 17". Rows, states and links
      // all use it as their key, so what one map gives can be looked up in the others.
      const std::string table = names[number] = os::ToUtf8(name.view());
      for (const Row& row : data.Rows(data.TableLike("__" + table), "SDB_SurveyID = " + std::to_string(id))) {
        if (table != "Point" || !others.contains(Number(row, "SDB_OID")))
          rows_[table + " " + std::to_string(Number(row, "SDB_OID"))] = row;
      }
      // Called for objects of each class; AddState itself passes over those that aren't
      // computations of this survey.
      for (const com::Ref<ISurveyObject>& object : actions::ObjectsIn(kind)) AddState(object, id, table);
    }
    for (const Row& row : data.Rows(data.TableLike("CO2SP"), "PartActive")) {
      const std::string computation =
          names[Number(row, "CompCID")] + " " + std::to_string(Number(row, "CompOID"));
      const std::string point = names[Number(row, "PartCID")] + " " + std::to_string(Number(row, "PartOID"));
      const int64_t role = Number(row, "PartRole");
      // Links run in the direction of computing. If computation A reads P1 and yields P2, then
      // next_ has A after P1 and P2 after A. Roles below the input roles give no link.
      if (role >= voskSurveyPointRoleOutput) next_[computation].insert(point);
      if (role >= voskSurveyPointRoleInput && role < voskSurveyPointRoleOutput)
        next_[point].insert(computation);
    }
  }

  // Computations that aren't valid; empty: all are. One that reads no points yet has no place in the order.
  std::string NotValid() const {
    std::string text;
    for (const auto& [title, state] : states_) {
      // Computations stand in the sets of the points that they read, so being in one of them means
      // that this one has input.
      const bool reads =
          std::ranges::any_of(next_, [&](const auto& each) { return each.second.contains(title); });
      if (reads && state != voskSurveyComputationStateValid)
        text += "\n  " + title + " is " + std::to_string(state);
    }
    return text;
  }
  // What somebody sees who looks at both; empty: the same.
  std::string DifferentValues(const ComputedSurvey& other) const {
    std::string text;
    for (const auto& [title, row] : rows_) {
      const auto its = other.rows_.find(title);
      if (its == other.rows_.end()) {
        text += "\n  " + title + " is gone";
        continue;
      }
      // Both snapshots have to come from the same tables: at() expects each seen column of this
      // row in the other row too.
      for (const auto& [column, value] : row) {
        if (IsSeen(column) && !IsSame(value, its->second.at(column)))
          text +=
              "\n  " + title + ", " + column + ": " + TextOf(value) + ", " + TextOf(its->second.at(column));
      }
    }
    // The first loop can't meet rows that exist just in the other snapshot, so they are looked for
    // from that side.
    for (const auto& [title, row] : other.rows_) {
      if (!rows_.contains(title)) text += "\n  " + title + " is new";
    }
    return text;
  }
  // Adds changed states to changed values. A computation that has a state in just one of the
  // snapshots is passed over here, and whether one is left out is decided by the states and links
  // of this snapshot, the earlier one.
  std::string Difference(const ComputedSurvey& other) const {
    std::string text = DifferentValues(other);
    for (const auto& [title, state] : states_) {
      const auto its = other.states_.find(title);
      if (its != other.states_.end() && its->second != state && !IsLeftOut(title))
        text += "\n  " + title + " was " + std::to_string(state) + ", is " + std::to_string(its->second);
    }
    return text;
  }

 private:
  static com::Ref<IEnumSurveyClass> ClassesOf(const com::Ref<ISurvey>& survey) {
    com::Ref<IEnumSurveyClass> all;
    survey.As<ISurveyClassContainer>()->get_SurveyClasses(voskSurveySOAny, all.Out());
    return all;
  }
  // A class can hold objects of several surveys, so the survey's number is compared. An object
  // whose survey can't be read is passed over as well.
  void AddState(const com::Ref<ISurveyObject>& object, int32_t survey, const std::string& table) {
    int32_t id = -1, its = -1;
    if (!object.As<IComputation>() || FAILED(object->get_SurveyID(&its)) || its != survey) return;
    object->get_ID(&id);
    states_[table + " " + std::to_string(id)] = StateOf(object);
  }
  // What rests on a computation that fails, or on one that rests on itself, isn't computed.
  bool IsLeftOut(const std::string& title) const {
    // If A fails and yields P, and B reads P, B is left out. A itself isn't, unless it is part of
    // a loop: a failure alone doesn't excuse its own change of state.
    return std::ranges::any_of(states_, [&](const auto& other) {
      return (other.second != voskSurveyComputationStateValid || IsBefore(other.first, other.first)) &&
             IsBefore(other.first, title);
    });
  }
  // Follows the links from one title to all that can be reached. The start isn't counted as found,
  // so asking whether something is before itself is true just for a loop. The set of found titles
  // also keeps a loop from being walked forever.
  bool IsBefore(const std::string& from, const std::string& title) const {
    std::set<std::string> found;
    std::vector<std::string> open = {from};
    while (!open.empty()) {
      // Looked up before pop_back, which destroys the string that back() refers to.
      const auto next = next_.find(open.back());
      open.pop_back();
      for (const std::string& each : next == next_.end() ? std::set<std::string>() : next->second)
        if (found.insert(each).second) open.push_back(each);
    }
    return found.contains(title);
  }
  // A change in one of these columns alone goes unreported.
  static bool IsSeen(const std::string& column) {
    return !column.starts_with("_") && !column.starts_with("SDB_Latest") && column != "SDB_SHAPE";
  }
  // Two doubles may differ by less than 0.02 mm, and this limit holds for all columns with
  // doubles, whatever their unit. Two blobs count as the same without a look at their bytes. The
  // rest, also a double against another type, is left to SameValue.
  static bool IsSame(const geodb::Value& a, const geodb::Value& b) {
    constexpr double kRounded = 2e-5;  // metres: a network comes near its solution step by step
    const double *one = std::get_if<double>(&a), *other = std::get_if<double>(&b);
    if (std::holds_alternative<geodb::Blob>(a) && std::holds_alternative<geodb::Blob>(b)) return true;
    return one && other ? std::abs(*one - *other) < kRounded : geodb::SameValue(a, b);
  }
  // What is neither a number nor text, such as a blob, shows as "-".
  static std::string TextOf(const geodb::Value& value) {
    if (const auto* number = std::get_if<double>(&value)) return std::to_string(*number);
    if (const auto* number = std::get_if<int64_t>(&value)) return std::to_string(*number);
    const auto* text = std::get_if<std::string>(&value);
    return text ? *text : "-";
  }

  std::map<std::string, Row> rows_;
  // Holds states of this survey's computations, by the same titles as rows_.
  std::map<std::string, int32_t> states_;
  std::map<std::string, std::set<std::string>> next_;  // points of computations, and what computes with these
};

// Stores all measurements as they are, so that whatever was computed from them is out of date.
inline HRESULT PutOutOfDate(ISurveyEditor* editor, ISurvey* survey) {
  int32_t own = -1;
  survey->get_ID(&own);
  // All measurements are stored within one call of EditObjects. The first failure ends the loops,
  // and its result goes back through the callback.
  return common::EditObjects(editor, u"Edit survey data", [&](ISurveyEditorSketch* sketch) {
    for (const auto type : {voskSurveySOSimpleMeasurement, voskSurveySOCompositeMeasurement}) {
      com::Ref<IEnumSurveyClass> kinds;
      com::Query<ISurveyClassContainer>(survey)->get_SurveyClasses(type, kinds.Out());
      for (com::Ref<ISurveyClass> kind; kinds->Next(kind.Out()) == S_OK && kind;) {
        for (const com::Ref<ISurveyObject>& object : actions::ObjectsIn(kind)) {
          com::Variant value;
          int32_t its = -1;
          // Measurements of other surveys stay untouched, so that their results don't go out of
          // date along with these.
          if (FAILED(object->get_SurveyID(&its)) || its != own) continue;
          // The value is put back exactly as it was read. The measurement keeps its content, and a
          // different result afterwards comes from the computing.
          RETURN_IF_FAILED(object->get_Value(0, value.Out()));
          RETURN_IF_FAILED(object->put_Value(0, value));
          RETURN_IF_FAILED(sketch->StoreObject(object));
        }
      }
    }
    return S_OK;
  });
}

// Collects the first column of lists in windows of other threads. Lists of the calling thread are
// skipped, because the log isn't among them.
inline std::string TextOfLog() {
  std::string text;
  for (const ui::HWND window : ui::ChildWindows(0)) {
    const auto* list = host::testing::FindIn<ui::ListView>(window);
    if (ui::WindowThread(window) == ui::CurrentThread() || !list) continue;
    for (int row = 0; row < list->RowCount(); ++row) text += "\n  | " + os::ToUtf8(list->Text(row, 0));
  }
  return text;
}

inline std::string ComputingAnewChangesNothing(Person& person) {
  const com::Ref<IUnknown> application(person.editor().application().Unknown());
  com::Ref<ISurveyEditor> editor;
  com::Ref<IComputationNetworkAnalyst> network;
  com::Ref<IHostWorkspace> workspace;
  com::Ref<ISurvey> survey;
  common::FindSurveyExtension(application, CLSID_SurveyEditor, &editor);
  common::FindSurveyExtension(application, CLSID_Benchwise, &network);
  person.editor().application().editor().get_EditWorkspace(workspace.Out());
  if (!editor || !network || !workspace) return {};
  // Used for both runs. It succeeds if person.answers() reports nothing and the log shows that
  // computing started; otherwise the caller gives up without a finding, since a comparison would
  // say nothing about computing.
  const auto compute = [&] {
    person.Choose(4, {u"Benchwise", u"Compute Survey Network"});
    person.DropPlans();
    // A sent message returns after the receiving window has handled it, and WM_NULL asks for
    // nothing, so this merely waits for the other threads.
    ui::SendMessage(ui::HWND_BROADCAST, ui::WM_NULL);  // the log has a thread of its own
    person.driver.Idle();
    return !person.answers() && TextOfLog().find("START Compute All") != std::string::npos;
  };
  if (!compute() || FAILED(network->get_NetworkSurvey(survey.Out())) || !survey) return {};
  const ComputedSurvey before(survey, StepLog(workspace));
  // The log is kept now, because the second run writes to it and the final message shows both.
  const std::string log = TextOfLog(), others = before.NotValid();
  // A computation may stay invalid if the log gives a reason. It is reported if none of these
  // words appears anywhere in the log.
  const bool tellsWhy = log.find("Incomplete") != log.npos || log.find("Incorrect") != log.npos ||
                        log.find("Not computed") != log.npos;
  if (!others.empty() && !tellsWhy)
    return "After everything was computed something isn't up to date:" + others + log;
  const HRESULT stored = PutOutOfDate(editor, survey);
  if (FAILED(stored)) return "Measurements can't be stored as they are.";
  if (!compute()) return {};
  const std::string difference = before.Difference(ComputedSurvey(survey, StepLog(workspace)));
  return difference.empty() ? ""
                            : "Computing everything anew changes something:" + difference +
                                  "\nIt had said:" + log + "\nand now:" + TextOfLog();
}

// Each computation that is up to date, alone: all that it rests on is still there, and as it was.
inline std::string ComputingWhatIsValidChangesNothing(Person& person) {
  com::Ref<IEnumSurveyClass> kinds;
  com::Ref<IHostWorkspace> workspace;
  com::Ref<ISurvey> survey;
  const auto classes = actions::DatasetOf(person).As<ISurveyClassContainer>();
  const com::Ref<ISurveyEditor> editor = Form(person).surveys();
  person.editor().application().editor().get_EditWorkspace(workspace.Out());
  // Without an editor the survey stays null, and the next condition ends the check.
  if (editor) editor->get_TargetSurvey(survey.Out());
  if (!workspace || !survey || !classes ||
      FAILED(classes->get_SurveyClasses(voskSurveySOComputation, kinds.Out())))
    return {};
  // Filled at the first valid computation, after the form has stored what waited in it, so that
  // this storing doesn't count as a change. It isn't renewed later: small shifts of several
  // computations add up against it instead of being forgiven one by one.
  std::optional<ComputedSurvey> before;
  for (com::Ref<ISurveyClass> kind; kinds->Next(kind.Out()) == S_OK && kind;) {
    for (const com::Ref<ISurveyObject>& object : actions::ObjectsIn(kind)) {
      if (!actions::IsEdited(person, object)) continue;
      Form(person).Show(object);  // what waited in the form before is stored
      // The state is read after Show, since what Show stores may have put this computation out of
      // date.
      if (StateOf(object) != voskSurveyComputationStateValid) continue;
      if (!before) before.emplace(survey, StepLog(workspace));
      person.Choose(4, {u"Benchwise", u"Compute"});
      person.DropPlans();
      ui::SendMessage(ui::HWND_BROADCAST, ui::WM_NULL);  // the log has a thread of its own
      person.driver.Idle();
      if (person.answers()) return {};
      const std::string log = TextOfLog();
      if (log.find("Incomplete") != log.npos || log.find("Incorrect") != log.npos)
        return "A computation was valid that can't be computed:" + log;
      // States aren't compared here, just values.
      const std::string difference = before->DifferentValues(ComputedSurvey(survey, StepLog(workspace)));
      if (!difference.empty()) return "Computing what is valid changes something:" + difference + log;
    }
  }
  return {};
}

}  // namespace program::oracles
