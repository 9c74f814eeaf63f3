/*
 * Defines the compute commands as tables of texts and functions, which the ComputeCommand template
 * turns into COM commands. Each function builds its own Choice from the editor, so what is
 * computed is what is chosen when the command runs, not when its button was enabled.
 */
#include "calcweb/commands/compute_commands.h"

namespace calcweb {
namespace {

// HasOne is asked first, so that a long list isn't read just to be turned down. The size is
// checked again because Read skips objects that it can't fetch: one marked ID can still yield no
// computation, and the result is then E_FAIL.
HRESULT WithOne(ISurveyEditor* editor, ComputationRun& run,
                HRESULT (ComputationRun::*compute)(IComputation*)) {
  const Choice choice(editor);
  const std::vector<com::Ref<IComputation>> chosen =
      choice.HasOne() ? choice.Read() : std::vector<com::Ref<IComputation>>();
  return chosen.size() == 1 ? (run.*compute)(chosen.front()) : E_FAIL;
}
bool HasOne(ISurveyEditor* editor, bool) { return Choice(editor).HasOne(); }

}  // namespace

constexpr ComputeKind kComputeAll = {
    .texts = Texts(u"Benchwise_ComputeAll", IDS_COMPUTE_ALL, IDS_COMPUTE_ALL_TIP, IDS_COMPUTE_ALL_MESSAGE,
                   4001, IDB_COMPUTE_ALL),
    .isEnabled = [](ISurveyEditor*, bool hasNetwork) { return hasNetwork; },
    .execute = [](ComputationRun& run, ISurveyEditor*) { return run.All(); },
    .cancelled = IDS_CANCELLED,
};

constexpr ComputeKind kCompute = {
    .texts =
        Texts(u"Benchwise_Compute", IDS_COMPUTE, IDS_COMPUTE_TIP, IDS_COMPUTE_MESSAGE, 4002, IDB_COMPUTE),
    .isEnabled = [](ISurveyEditor* editor, bool) { return Choice(editor).HasAny(); },
    .execute =
        [](ComputationRun& run, ISurveyEditor* editor) {
          // With details showing, the log stays closed because logShowsDetails is false below, and
          // the run's reason is shown as a message instead. From a list, all that Read returns is
          // computed in one call.
          if (ShowsDetails(editor)) return WithOne(editor, run, &ComputationRun::Active);
          return run.Selected(Choice(editor).Read());
        },
    .logShowsDetails = false,
};

constexpr ComputeKind kComputeDependent = {
    .texts = Texts(u"Benchwise_ComputeDependent", IDS_COMPUTE_DEPENDENT, IDS_COMPUTE_DEPENDENT_TIP,
                   IDS_COMPUTE_DEPENDENT_MESSAGE, 4003, IDB_COMPUTE_DEPENDENT),
    .isEnabled = &HasOne,
    .execute = [](ComputationRun& run,
                  ISurveyEditor* editor) { return WithOne(editor, run, &ComputationRun::Dependents); },
};

constexpr ComputeKind kComputeParents = {
    .texts = Texts(u"Benchwise_ComputeSelection", IDS_COMPUTE_PARENTS, IDS_COMPUTE_PARENTS_TIP,
                   IDS_COMPUTE_PARENTS_MESSAGE, 4004, IDB_COMPUTE_PARENTS),
    .isEnabled = &HasOne,
    .execute = [](ComputationRun& run,
                  ISurveyEditor* editor) { return WithOne(editor, run, &ComputationRun::Parents); },
};

}  // namespace calcweb
