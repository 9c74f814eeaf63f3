// Runs of computations: each is one operation that can be undone, and is told to the log as it goes.
//
//   run            what it computes                                        when the user gives it up
//   All            what is out of date in the network                      nothing stays
//   Active         one computation, whatever its state                     can't be
//   Selected       these, in the order of their numbers                    what is done stays
//   Dependents     one and all that depends on it                          what is done stays
//   Parents        what is out of date among one and what it depends on    what is done stays
//
// Outside an edit session they do nothing. Selected, Dependents and Parents make the survey of their
// computation the network.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "calcweb/corrected_points.h"
#include "com/ref.h"
#include "common/editing/edit_bracket.h"
#include "idl/calcweb.h"
#include "idl/survey_editor.h"

namespace calcweb {

// What waits in the form counts, too. It may ask the user something, so call this before the log opens, which
// takes the keys.
void StoreTyped(ISurveyEditor* editor);

class ComputationRun {
 public:
  ComputationRun(ISurveyEditor* editor, IComputationNetworkAnalyst* network, VARIANT_BOOL* cancel);

  HRESULT All();
  HRESULT Active(IComputation* computation);
  HRESULT Selected(const std::vector<com::Ref<IComputation>>& computations);
  HRESULT Dependents(IComputation* computation);
  HRESULT Parents(IComputation* computation);
  // Why the latest computation failed, or what one that is valid remarks; else empty.
  const std::u16string& reason() const { return reason_; }
  bool hasFailed() const { return hasFailed_; }  // a computation: its points may have lost their coordinates

 private:
  struct Order {
    IComputation* from = nullptr;
    voskSurveyComputationDependencySortType sort = voskSurveyComputationDependencySortAll;
    bool outdatedOnly = true;
    bool keepsPart = true;
    int operation = 0;  // its name, a text
  };
  bool IsCancelled() const;
  bool CanEdit() const;
  bool CanCompute(IComputation* computation);
  bool TakeSurvey(IComputation* computation);
  bool IsEdited(ISurvey* survey) const;
  void Refuse(IComputation* computation, int reason);

  void TellUnordered(ISurvey* survey);  // computations that the order doesn't have, as they read no point
  HRESULT Around(const Order& order);
  HRESULT Sorted(IComputationDependency* dependency, const Order& order);
  HRESULT ComputeSequence(IComputationDependency* dependency, const Order& order);
  HRESULT ComputeInOrder(IComputationDependency* dependency, const Order& order);
  // A computation may remark on points that it doesn't read and that others place later: corners of its line,
  // or what else its results are averaged with. That waits for a second turn, when all are computed.
  struct Turn {
    int32_t index = 0;  // in the sequence
    bool isSecond = false;
    bool isDue = false;            // it is computed; else only if it is out of date
    std::vector<int32_t> corners;  // of its line, by their unique IDs
  };
  bool HasMovedCorner(const Turn& turn) const;
  HRESULT TakeTurn(IComputationInfo* entry, const Order& order, const Turn& turn);
  // `waits`: its remark does, and isn't told yet.
  HRESULT ComputeEntry(IComputationInfo* entry, IComputation* computation, const Turn& turn, bool* waits);
  bool IsUpToDate(IComputationInfo* entry, IComputation* computation);  // the log tells how it stands then
  void ComputeOne(IComputation* computation);
  void TellCorrected(IComputation* computation);
  HRESULT StopOperation(int name);

  struct Outcome {
    std::vector<com::Ref<ISurveyObject>> changed;  // held until they are stored
    voskSurveyComputationStateFlag state{};
    std::vector<std::u16string> reasons;  // why it failed, or its remark
    bool isOnPoint = false;               // the remark
  };
  static Outcome Compute(IComputation* computation, std::vector<com::Ref<ISurveyObject>> changed);
  void Explain(const std::vector<std::u16string>& reasons);
  // Once, unless it stands otherwise now. What depends on a failed one is left out.
  void Tell(IComputationInfo* entry, voskSurveyComputationInfoStateType state,
            const std::vector<std::u16string>& reasons);
  HRESULT Keep(IComputation* computation);  // with all that it has changed
  HRESULT StoreWithOthers(std::size_t objects);
  void Log(std::u16string_view text);
  void LogEmptyLine();
  void RefreshTool();

  com::Ref<ISurveyEditor> editor_;
  com::Ref<ISurveyEditorSketch> sketch_;
  com::Ref<IComputationNetworkAnalyst> network_;
  VARIANT_BOOL* cancel_;
  common::Together together_;
  std::size_t stored_ = 0;  // objects, together
  std::u16string reason_;
  int32_t ordered_ = 0;  // computations in the sequence
  int leftOut_ = 0;      // of a sequence, since they depend on a failed computation
  bool hasFailed_ = false;
  bool hasOtherOrder_ = false;  // a computation reads or places other points than before
  std::vector<Turn> secondTurns_;
  std::map<int32_t, int32_t> placed_;  // points by their unique IDs, with the latest turn that did so
  using Told = std::pair<voskSurveyComputationInfoStateType, std::vector<std::u16string>>;
  std::map<std::pair<int32_t, int32_t>, Told> told_;  // of a run, by class and object
  PointIDs known_;                                    // points that its computations read
};

}  // namespace calcweb
