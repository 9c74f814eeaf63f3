// A computation that places points by plain geometry. Each says what is its own:
//
//   class DirectionDistance final : public Construction<DirectionDistance, ICOGODirDist> {
//    public:
//     static constexpr int kName = IDS_NAME_DIRECTION_DISTANCE;
//     static constexpr int32_t kSources[] = {voskSurveyCOGODirDistRoleFromPoint};
//     static constexpr int32_t kResults[] = {voskSurveyCOGODirDistRoleResultPoint};
//
//     struct Inputs { ... };
//     std::optional<Inputs> Gather();               nothing: incomplete
//     static Places Solve(const Inputs& inputs);    one for each result point; empty: no solution
//   };
//
// The result has the accuracy of the sources. After a failure no result of an earlier computation is left.
#pragma once

#include <algorithm>

#include "common/objects/survey_objects.h"
#include "common/packages/package_object.h"
#include "linework/computation_tools.h"
#include "linework/measurements/simple_measurement.h"
#include "linework/resource_ids.h"

namespace linework {

// Without a place a result point gets no coordinate.
using Places = std::vector<std::optional<Vec>>;

template <class Self, class Face>
class Construction : public common::PackageComputation<Self, Face, ISurveyObjectName> {
 public:
  // The result of a computation without a solution.
  static constexpr HRESULT kUnsolved = E_COGO_INCORRECT;
  static constexpr int kNoSolution = IDS_UNSOLVED;  // for people

  HRESULT FinalConstruct() {
    com::Borrowed<IRelsEdit> relations;
    RETURN_IF_FAILED((common::PackageComputation<Self, Face, ISurveyObjectName>::FinalConstruct()));
    RETURN_IF_FAILED(this->part_.Query(&relations));
    tools_.Attach(this->row_.get(), relations.get());
    return S_OK;
  }

  HRESULT get_ObjectName(BSTR* ObjectName) override {
    return NameWithID(Self::kName, this->row_.get(), ObjectName);
  }

  HRESULT CheckState(int32_t StateMask, int32_t* State) override {
    if (!State) return E_POINTER;
    *State = 0;
    return com::Guard([&]() -> HRESULT {
      const bool asksForAge = StateMask & voskSurveyComputationStateOutOfDate;
      if (asksForAge && tools_.IsOutOfDate()) *State |= voskSurveyComputationStateOutOfDate;
      if (*State == StateMask) return S_OK;
      Targets targets;
      const auto inputs = self().Gather();
      const bool complete = CanPlace(&targets) && inputs;
      if (StateMask & voskSurveyComputationStateIncomplete && !complete) {
        *State |= voskSurveyComputationStateIncomplete;
      }
      // Without its result point it isn't valid either, whatever can be solved.
      const Places places = complete ? Self::Solve(*inputs) : Places();
      if (StateMask & (voskSurveyComputationStateIncorrect | voskSurveyComputationStateValid)) {
        *State |= places.empty() ? voskSurveyComputationStateIncorrect : voskSurveyComputationStateValid;
      }
      // A colleague's changes may be older than the results, and so may a point's other coordinate.
      if (asksForAge && complete && !HasResults(targets, places)) {
        *State |= voskSurveyComputationStateOutOfDate;
      }
      return !places.empty() && tools_.AreContradicted(targets) ? S_FALSE : S_OK;
    });
  }

  HRESULT Compute(ISurveyObjectSet* ModifiedObjects, voskSurveyComputationStateFlag* State) override {
    if (!State) return E_POINTER;
    *State = voskSurveyComputationStateIncomplete;
    return com::Guard([&]() -> HRESULT {
      Targets targets;
      tools_.BeginReading();
      const auto inputs = CanPlace(&targets) ? self().Gather() : std::nullopt;
      RETURN_IF_FAILED(tools_.Unread());
      if (!inputs) {
        const bool isInDegrees = tools_.Reference().As<IHostGeographicCoordinateSystem>() != nullptr;
        return Explain(Fail(targets, E_COGO_INCOMPLETE), isInDegrees ? IDS_IN_DEGREES : IDS_INCOMPLETE);
      }
      const Places places = Self::Solve(*inputs);
      if (places.empty()) {
        if (Self::kUnsolved == E_COGO_INCORRECT) *State = voskSurveyComputationStateIncorrect;
        return Explain(Fail(targets, Self::kUnsolved), Self::kNoSolution);
      }
      *State = voskSurveyComputationStateIncorrect;
      std::vector<com::Ref<ICoordinate>> results;
      for (std::size_t i = 0; i < targets.size(); ++i) {
        if (!targets[i]) continue;
        if (!places[i]) {
          tools_.DeleteResult(targets[i]);
          continue;
        }
        const HRESULT stored =
            tools_.StoreResult(targets[i], *places[i], Self::kSources, &results.emplace_back());
        if (common::MayBeReadLater(stored)) return stored;
        if (FAILED(stored)) return Fail(targets, E_COGO_INCORRECT);
      }
      self().Finish(*inputs);
      placed_ = targets;
      for (const auto& result : results) {
        if (ModifiedObjects) ModifiedObjects->AddObject(result);
      }
      this->SetComputed();
      *State = voskSurveyComputationStateValid;
      return self().Tell(*inputs, targets);
    });
  }

 protected:
  using Targets = std::vector<com::Ref<ISurveyPoint>>;

  // The points that get results. False: one that must be there isn't.
  bool FindTargets(Targets* targets) {
    bool complete = true;
    for (const int32_t role : Self::kResults)
      complete &= SUCCEEDED(tools_.GetPoint(role, targets->emplace_back().Out()));
    return complete;
  }
  // What else is stored with a success.
  template <class Inputs>
  void Finish(const Inputs&) {}
  // S_FALSE, as the thread's error tells: the result may not be what people expect.
  template <class Inputs>
  HRESULT Tell(const Inputs&, const Targets& targets) {
    return tools_.LacksScale() ? Explain(S_FALSE, IDS_FOR_WEB_MAPS) : tools_.TellAveraged(targets);
  }

  ComputationTools tools_;

 private:
  Targets placed_;  // by the last compute: until they are stored, these objects alone know it

  Self& self() { return *static_cast<Self*>(this); }
  // A point placed from itself would move on with each computation.
  bool CanPlace(Targets* targets) {
    if (!self().FindTargets(targets)) return false;
    return std::ranges::none_of(Self::kSources, [&](int32_t role) {
      com::Ref<ISurveyPoint> source;
      tools_.GetPoint(role, source.Out());
      return std::ranges::any_of(
          *targets, [&](const auto& target) { return common::IsSameSurveyObject(source, target); });
    });
  }
  // Whether computing would give what is there. What has no solution stays until something changes.
  bool HasResults(const Targets& targets, const Places& places) {
    for (std::size_t i = 0; i < places.size(); ++i) {
      if (targets[i] && !tools_.HasResult(targets[i], places[i])) return false;
    }
    return true;
  }
  HRESULT Fail(const Targets& targets, HRESULT result) {
    for (const auto& target : targets) tools_.WithdrawResult(target);
    return result;
  }
};

}  // namespace linework
