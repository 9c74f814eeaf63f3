/*
 * Builds small chains of computations over points named by letters and checks the order that the
 * dependency of a survey finds for them. Compute links two points and notes the pair under the ID
 * of the computation; Steps turns a sequence back into such pairs, so a test compares plain text
 * like "AB BC". Sort has to run before Sequence, and a later Sort makes earlier sequences
 * unusable. Listeners count the tasks of a sort and step in while it runs, to show what is
 * gathered again and what a sort survives. Other tests cover cycles and files opened for reading
 * only.
 */
#include <functional>

#include "com/events.h"
#include "fieldstore/testing/survey_objects.h"

using namespace fieldstore;

namespace {

using namespace survey_testing;

// Each computation takes one point and gives another. "AB" after "A" -> "B".
class ComputationOrder : public SurveyObjects {
 protected:
  // One letter gives one and the same point each time. That is what links computations: the B
  // given by "AB" is the B taken by "BC".
  Ref<ISurveyPoint> Point(char name) {
    Ref<ISurveyPoint>& point = named_[name];
    if (!point) point = NewPoint(std::u16string(1, static_cast<char16_t>(name)).c_str());
    return point;
  }
  Ref<IComputation> Compute(char from, char to) {
    const Ref<IComputation> computation = NewComputation();
    EXPECT_EQ(Relate(computation, Point(from), 1000), S_OK);
    EXPECT_EQ(Relate(computation, Point(to), 2000), S_OK);
    EXPECT_EQ(computation->Store(), S_OK);
    // The braces make a string of the two letters, so 'A' and 'B' give "AB". Role 1000 above is
    // the point taken, role 2000 the point given.
    steps_[Number(computation, &ISurveyObject::get_ID)] = {from, to};
    return computation;
  }
  // "AB BC" of a sequence or cycle.
  template <class List>
  std::string Steps(const Ref<List>& list) {
    std::string text;
    for (int32_t i = 0; i < Number(list, &List::get_Count); ++i) {
      // Uses at and not the brackets, so that a computation this test did not make throws instead
      // of adding an empty text.
      text += (i ? " " : "") + steps_.at(Number(Info(list, i), &IComputationInfo::get_ComputationID));
    }
    return text;
  }
  template <class List>
  static Ref<IComputationInfo> Info(const Ref<List>& list, int32_t index) {
    Ref<IComputationInfo> info;
    EXPECT_EQ(list->get_ComputationInfo(index, info.Out()), S_OK);
    return info;
  }
  static int State(const Ref<IComputationInfo>& info) {
    voskSurveyComputationInfoStateType state{};
    EXPECT_EQ(info->get_State(&state), S_OK);
    return state;
  }
  HRESULT Sort(voskSurveyComputationDependencySortType type = voskSurveyComputationDependencySortAll,
               IComputation* computation = nullptr) {
    // Starts as true, so a sort that fails has to set it to false itself. The result goes back to
    // the caller, as some tests expect a failure.
    VARIANT_BOOL success = VARIANT_TRUE;
    const HRESULT result = dependency->Sort(computation, type, VARIANT_FALSE, nullptr, &success);
    EXPECT_EQ(success, SUCCEEDED(result) ? VARIANT_TRUE : VARIANT_FALSE);
    return result;
  }
  Ref<IComputationSequence> Sequence() {
    Ref<IComputationSequence> sequence;
    EXPECT_EQ(dependency->get_Sequence(sequence.Out()), S_OK);
    return sequence;
  }
  Ref<IComputationDependency> DependencyOf(ISurvey* survey) {
    Ref<IComputationDependency> found;
    EXPECT_EQ(survey->get_ComputationDependency(found.Out()), S_OK);
    return found;
  }
  int32_t RowsOf(const char16_t* name) {
    int32_t count = -1;
    EXPECT_EQ(TableOf(workspace, name)->RowCount(nullptr, &count), S_OK);
    return count;
  }

  std::map<char, Ref<ISurveyPoint>> named_;
  std::map<int32_t, std::string> steps_;
  // The surveys of the base class are there before this runs. Tests that let go of everything have
  // to reset this too, and clear the points in named_.
  Ref<IComputationDependency> dependency = DependencyOf(roads);
};

TEST_F(ComputationOrder, InputsComeBeforeWhatNeedsThem) {
  EXPECT_EQ(Sort(), E_FAIL) << "there are none";
  // Made out of order on purpose: CD first, then AB, then BC. The order of the IDs would give "CD
  // AB BC".
  const Ref<IComputation> last = Compute('C', 'D'), first = Compute('A', 'B');
  Compute('B', 'C');
  ASSERT_EQ(Sort(), S_OK);
  Ref<IComputationSequence> sequence = Sequence();
  EXPECT_EQ(Steps(sequence), "AB BC CD");
  EXPECT_EQ(RowsOf(u"SDB_1_CompSeq"), 5);
  EXPECT_EQ(RowsOf(u"SDB_1_CompSeqPoints"), 3);
  EXPECT_EQ(RowsOf(u"SDB_1_CompSeqComputations"), 3);
  EXPECT_EQ(RowsOf(u"SDB_1_IDSetIDs"), 0);

  Ref<IDorovaVovereData> datum;
  ASSERT_EQ(dependency->get_DatumPoints(datum.Out()), S_OK);
  // B, C and D are each given by a computation. Only A is not, so it is the one datum point.
  EXPECT_EQ(Number(datum, &IDorovaVovereData::get_Count), 1);

  // What failed marks all that needs it.
  const Ref<IComputationInfo> infos[] = {Info(sequence, 0), Info(sequence, 1), Info(sequence, 2)};
  // The mark passes from AB over BC to CD, which then has state 3. Marking BC as incorrect
  // afterwards raises BC and CD to 4 but leaves AB at 3, as AB does not need BC.
  EXPECT_EQ(infos[0]->SetState(voskSurveyComputationInfoIncomplete, VARIANT_TRUE), S_OK);
  EXPECT_EQ(State(infos[2]), 3);
  EXPECT_EQ(infos[1]->SetState(voskSurveyComputationInfoIncorrect, VARIANT_TRUE), S_OK);
  EXPECT_EQ(State(infos[0]), 3);
  EXPECT_EQ(State(infos[1]), 4);
  EXPECT_EQ(State(infos[2]), 4);

  // CD needs the other two, and the other two need AB. Going up from the last or down from the
  // first thus gives the whole chain.
  ASSERT_EQ(Sort(voskSurveyComputationDependencySortUpstream, last), S_OK);
  EXPECT_EQ(Steps(Sequence()), "AB BC CD");
  ASSERT_EQ(Sort(voskSurveyComputationDependencySortDownstream, first), S_OK);
  EXPECT_EQ(Steps(Sequence()), "AB BC CD");
  int32_t count = 0;
  EXPECT_EQ(sequence->get_Count(&count), E_FAIL) << "an older order is out of date";
}

class TaskLog final : public com::Object<TaskLog, IComputationDependencyEvents> {
 public:
  int started = 0, finished = 0;
  std::u16string last;
  // Does nothing unless a test sets it; calling an empty function would throw. It runs after
  // started is raised, so it can tell from the count which task it is in.
  std::function<void()> meanwhile = [] {};
  HRESULT OnTaskStarted(BSTR TaskDescription) override {
    ++started;
    last = com::View(TaskDescription);
    meanwhile();
    return S_OK;
  }
  HRESULT OnTaskFinished(BSTR) override {
    ++finished;
    return S_OK;
  }
};

// Relations are gathered again when they have changed, and only then.
TEST_F(ComputationOrder, FollowsWhatBecomesOfComputations) {
  const Ref<TaskLog> log = com::Make<TaskLog>();
  uint32_t cookie = 0;
  ASSERT_EQ(com::AdviseWeakly(dependency, log->Unknown(), IComputationDependencyEvents::iid, &cookie), S_OK);
  // The counts start again with each sort, so they tell the work of that sort alone. Each task
  // that starts must also finish.
  const auto steps = [&] {
    log->started = log->finished = 0;
    EXPECT_EQ(Sort(), S_OK);
    EXPECT_EQ(log->started, log->finished);
    return Steps(Sequence());
  };
  Compute('A', 'B');
  const Ref<IComputation> second = Compute('B', 'C');
  EXPECT_EQ(steps(), "AB BC");
  EXPECT_EQ(log->started, 4);
  EXPECT_EQ(steps(), "AB BC");
  // Nothing has changed since the last sort, so only the first of the four tasks is run. The order
  // is still the same.
  EXPECT_EQ(log->started, 1);
  EXPECT_EQ(log->last, u"Create list of computations.");

  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  EXPECT_EQ(second->Delete(), S_OK);
  ASSERT_EQ(edit->StopEditOperation(), S_OK);
  EXPECT_EQ(steps(), "AB");
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  // The undo brings the computation back under its old ID. With another ID, Steps would not find
  // it in steps_.
  EXPECT_EQ(steps(), "AB BC");
  EXPECT_EQ(edit->StopEditing(VARIANT_TRUE), S_OK);
}

// The work tables are those of the dataset.
TEST_F(ComputationOrder, IsFoundOneAfterTheOther) {
  Compute('A', 'B');
  Compute('B', 'C');
  const Ref<IComputationDependency> other = DependencyOf(NewSurvey(u"Rails"));
  const Ref<TaskLog> log = com::Make<TaskLog>();
  uint32_t cookie = 0;
  ASSERT_EQ(com::AdviseWeakly(dependency, log->Unknown(), IComputationDependencyEvents::iid, &cookie), S_OK);
  // While the first survey is sorted, the other asks for its datum points. During tasks 1 to 3 it
  // is turned away with E_FAIL; from task 4 on it gets an answer.
  log->meanwhile = [&] {
    Ref<IDorovaVovereData> points;
    EXPECT_EQ(other->get_DatumPoints(points.Out()), log->started < 4 ? E_FAIL : S_OK);
  };
  ASSERT_EQ(Sort(), S_OK);
  EXPECT_EQ(log->started, 4);
  EXPECT_EQ(Steps(Sequence()), "AB BC");
}

// Who listens may let go of everything.
TEST_F(ComputationOrder, OutlivesItsHoldersWhileItIsSought) {
  Compute('A', 'B');
  const Ref<TaskLog> log = com::Make<TaskLog>();
  uint32_t cookie = 0;
  ASSERT_EQ(com::AdviseWeakly(dependency, log->Unknown(), IComputationDependencyEvents::iid, &cookie), S_OK);
  // Runs at each of the four starts; the first one drops the dependency whose Sort is still
  // running. The sort has to keep alive what it needs, and all four tasks must still finish.
  log->meanwhile = [&] {
    named_.clear();
    dependency.Reset();
    roads.Reset();
    points.Reset();
    coordinates.Reset();
    computations.Reset();
    dataset.Reset();
    workspace.Reset();
  };
  EXPECT_EQ(Sort(), S_OK);
  EXPECT_EQ(log->finished, 4);
}

TEST_F(ComputationOrder, CyclesAreToldApart) {
  Compute('A', 'B');
  ASSERT_EQ(Sort(), S_OK);
  // E needs F and F needs E, so neither can come first. Both stay out of the sequence and make up
  // one cycle of two.
  Compute('E', 'F');
  Compute('F', 'E');
  ASSERT_EQ(Sort(), S_OK) << "new computations are found";
  EXPECT_EQ(Steps(Sequence()), "AB");
  Ref<IEnumComputationCycle> cycles;
  Ref<IComputationCycle> cycle;
  ASSERT_EQ(dependency->get_Cycles(cycles.Out()), S_OK);
  ASSERT_EQ(cycles->Next(cycle.Out()), S_OK);
  EXPECT_EQ(Number(cycle, &IComputationCycle::get_Count), 2);
  EXPECT_EQ(cycles->Next(cycle.Out()), S_FALSE);
}

TEST_F(ComputationOrder, IsFoundInReadOnlyFiles) {
  Compute('B', 'C');
  Compute('A', 'B');
  // All references into the workspace go, the points included, so that the file is really opened
  // again. The map steps_ stays: it holds only IDs and text, and these are still true of the file.
  named_.clear();
  dependency.Reset();
  roads.Reset();
  points.Reset();
  coordinates.Reset();
  computations.Reset();
  dataset.Reset();
  workspace.Reset();
  workspace = OpenReadOnly();
  dataset = OpenDataset(workspace);
  ASSERT_EQ(dataset.As<ISurveyContainer>()->get_SurveyByID(1, roads.Out()), S_OK);
  dependency = DependencyOf(roads);
  // BC was stored before AB, so the order has to be worked out here, without the file being
  // written.
  ASSERT_EQ(Sort(), S_OK);
  EXPECT_EQ(Steps(Sequence()), "AB BC");
}

}  // namespace
