// Computes what is out of date in a survey's network, in its order and as one operation.
//
// Each computation has its turn after those that it rests on. Some things show only on the way:
// - A computation reads or places other points than before: the end of a traverse may have got a coordinate,
//   or lost it. Then there is another order, and all have their turn again.
// - It remarks on points that it doesn't read and that others place later: corners of its line, or what else
//   its results are averaged with. That waits for a second turn, when all are computed.
// - It is up to date, and something in it is wrong. That is told in each run, until it is mended: who reads
//   this log may not know the last one. Only computing it tells what it is.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "calcweb/runs/corrected_points.h"
#include "calcweb/runs/run_site.h"
#include "common/editing/edit_bracket.h"

namespace calcweb {

class SequenceRun {
 public:
  // The last two: of one computation, `from`. Dependents are computed whether they are out of date or not.
  enum class Part { kAll, kDependents, kParents };
  SequenceRun(const RunSite& site, IComputationDependency* dependency, Part part, IComputation* from);

  HRESULT Run();                                 // E_ABORT: given up
  bool hasFailed() const { return hasFailed_; }  // a computation

 private:
  enum class Due { kNot, kToTell, kAnew };  // the second: it is up to date, and something in it is wrong
  struct Turn {
    int32_t index = 0;  // in the sequence
    bool isSecond = false;
    Due due = Due::kNot;           // else it is computed if it turns out to be due
    std::vector<int32_t> corners;  // of its line, by their unique IDs
  };
  HRESULT Sort(VARIANT_BOOL* sorted);
  bool IsEmpty() const;
  HRESULT ComputeUntilSettled();
  HRESULT ComputeInOrder();
  HRESULT ComputeUnordered();
  HRESULT Take(IComputationSequence* sequence, Turn turn);
  bool HasMovedCorner(const Turn& turn) const;
  Due DueOf(IComputationInfo* entry, IComputation* computation);
  // `waits`: its remark does, and isn't told yet.
  HRESULT Compute(IComputationInfo* entry, IComputation* computation, const Turn& turn, bool* waits);
  HRESULT StoreWithOthers(std::size_t objects);
  // Once, unless it stands otherwise now. What depends on a failed one is left out.
  void Tell(IComputationInfo* entry, voskSurveyComputationInfoStateType state,
            const std::vector<std::u16string>& reasons);
  void TellAll();

  const RunSite& site_;
  com::Ref<IComputationDependency> dependency_;
  com::Ref<ISurvey> survey_;
  const Part part_;
  com::Borrowed<IComputation> from_;

  // ---- of the run
  common::Together together_;
  std::size_t stored_ = 0;  // objects, together
  Due kept_ = Due::kNot;    // the greatest that was stored; `kToTell`: all have the results that they had
  bool hasFailed_ = false;
  PointIDs known_;  // points that its computations read
  using Told = std::pair<voskSurveyComputationInfoStateType, std::vector<std::u16string>>;
  std::map<std::pair<int32_t, int32_t>, Told> told_;  // by class and object

  // ---- of one order
  int32_t count_ = 0;  // computations
  int leftOut_ = 0;    // since they depend on a failed one
  bool hasOtherOrder_ = false;
  std::vector<Turn> secondTurns_;
  std::map<int32_t, int32_t> placed_;  // points by their unique IDs, with the latest turn that did so
};

}  // namespace calcweb
