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

#include <string>
#include <vector>

#include "calcweb/runs/corrected_points.h"
#include "calcweb/runs/run_site.h"
#include "calcweb/runs/sequence_run.h"

namespace calcweb {

class ComputationRun {
 public:
  ComputationRun(ISurveyEditor* editor, IComputationNetworkAnalyst* network, VARIANT_BOOL* cancel)
      : site_(editor, network, cancel) {}

  HRESULT All();
  HRESULT Active(IComputation* computation);
  HRESULT Selected(const std::vector<com::Ref<IComputation>>& computations);
  HRESULT Dependents(IComputation* computation);
  HRESULT Parents(IComputation* computation);
  // Why the latest computation failed, or what one that is valid remarks; else empty.
  const std::u16string& reason() const { return reason_; }
  bool hasFailed() const { return hasFailed_; }  // a computation: its points may have lost their coordinates

 private:
  HRESULT InOrder(IComputationDependency* dependency, SequenceRun::Part part, IComputation* from);
  HRESULT Around(IComputation* computation, SequenceRun::Part part);
  // These say in the log why not.
  bool CanCompute(IComputation* computation);
  bool TakeSurvey(IComputation* computation);
  void Refuse(IComputation* computation, int reason);

  void ComputeOne(IComputation* computation, PointIDs* known);
  HRESULT End(IComputation* first, const PointIDs& known);
  void Explain(const std::vector<std::u16string>& reasons);

  const RunSite site_;
  std::u16string reason_;
  bool hasFailed_ = false;
};

}  // namespace calcweb
