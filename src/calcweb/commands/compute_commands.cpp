#include "calcweb/commands/compute_commands.h"

#include "calcweb/resource_ids.h"

namespace calcweb {
namespace {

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
    .texts = {.name = u"Benchwise_ComputeAll",
              .caption = IDS_COMPUTE_ALL,
              .tooltip = IDS_COMPUTE_ALL_TIP,
              .message = IDS_COMPUTE_ALL_MESSAGE,
              .category = IDS_COMMANDS,
              .helpFile = IDS_HELP_FILE,
              .helpContext = 4001,
              .bitmap = IDB_COMPUTE_ALL},
    .isEnabled = [](ISurveyEditor*, bool hasNetwork) { return hasNetwork; },
    .execute = [](ComputationRun& run, ISurveyEditor*) { return run.All(); },
};

constexpr ComputeKind kCompute = {
    .texts = {.name = u"Benchwise_Compute",
              .caption = IDS_COMPUTE,
              .tooltip = IDS_COMPUTE_TIP,
              .message = IDS_COMPUTE_MESSAGE,
              .category = IDS_COMMANDS,
              .helpFile = IDS_HELP_FILE,
              .helpContext = 4002,
              .bitmap = IDB_COMPUTE},
    .isEnabled = [](ISurveyEditor* editor, bool) { return Choice(editor).HasAny(); },
    .execute =
        [](ComputationRun& run, ISurveyEditor* editor) {
          if (ShowsDetails(editor)) return WithOne(editor, run, &ComputationRun::Active);
          return run.Selected(Choice(editor).Read());
        },
    .logShowsDetails = false,
};

constexpr ComputeKind kComputeDependent = {
    .texts = {.name = u"Benchwise_ComputeDependent",
              .caption = IDS_COMPUTE_DEPENDENT,
              .tooltip = IDS_COMPUTE_DEPENDENT_TIP,
              .message = IDS_COMPUTE_DEPENDENT_MESSAGE,
              .category = IDS_COMMANDS,
              .helpFile = IDS_HELP_FILE,
              .helpContext = 4003,
              .bitmap = IDB_COMPUTE_DEPENDENT},
    .isEnabled = &HasOne,
    .execute = [](ComputationRun& run,
                  ISurveyEditor* editor) { return WithOne(editor, run, &ComputationRun::Dependents); },
};

constexpr ComputeKind kComputeParents = {
    .texts = {.name = u"Benchwise_ComputeSelection",
              .caption = IDS_COMPUTE_PARENTS,
              .tooltip = IDS_COMPUTE_PARENTS_TIP,
              .message = IDS_COMPUTE_PARENTS_MESSAGE,
              .category = IDS_COMMANDS,
              .helpFile = IDS_HELP_FILE,
              .helpContext = 4004,
              .bitmap = IDB_COMPUTE_PARENTS},
    .isEnabled = &HasOne,
    .execute = [](ComputationRun& run,
                  ISurveyEditor* editor) { return WithOne(editor, run, &ComputationRun::Parents); },
};

}  // namespace calcweb
