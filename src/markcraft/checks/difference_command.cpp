/*
 * Asks what to compare, searches the points and lists those that disagree. A click runs through
 * the settings dialog, the filter from points_, the search by CoordinateCheck and at last
 * results_, which shows the points. The answer is kept in question_ for the next click.
 */
#include "markcraft/checks/difference_command.h"

#include "common/values/unit_converter.h"
#include "markcraft/commands/command_texts.h"

namespace markcraft {

namespace {

constexpr double kFirstLimit = 0.1;  // in the user's unit

}  // namespace

DifferenceCommand::DifferenceCommand() : ListCommand(kDifferencesTexts) {}

HRESULT DifferenceCommand::OnClick() {
  return com::Guard([&]() -> HRESULT {
    // Empty only before the first click. In feet 0.1 becomes 0.03048 metres, since the limits are
    // held in metres.
    if (question_.horizontal.vt == VT_EMPTY) {
      common::UnitConverter units;
      units.ConvertUI2SI(com::Variant(kFirstLimit), voskSurveyUOMLength, &question_.horizontal);
      question_.vertical = question_.horizontal;
    }
    // The dialog works on a copy, so Cancel leaves the last answer as it was.
    DifferenceSettings dialog(question_);
    if (dialog.DoModal(points_.parts.Window()) != ui::IDOK) return S_OK;
    question_ = dialog.question();

    const CoordinateCheck check(question_.method, question_.Limits());
    com::Ref<IIDSet> ids;
    com::Ref<ISurveyObjectFilter> filter;
    std::vector<com::Ref<ISurveyPoint>> found;
    const HRESULT chosen = points_.GetFilter(question_.points, &filter, &ids);
    // S_FALSE means that GetFilter has already told the user why there is nothing to search.
    if (chosen != S_OK) return FAILED(chosen) ? chosen : S_OK;
    // Epochs are projects that measure the same points. A local check would look at what their owner has.
    if (question_.method == CheckMethod::kGlobal)
      RETURN_IF_FAILED(filter->put_IncludeReferenced(VARIANT_TRUE));
    HRESULT searched = S_OK;
    {
      // The block ends the wait cursor before a message or the list appears.
      const ui::WaitCursor wait;
      searched = check.Find(points_.Class(), filter, &found);
    }
    // Two outcomes without a list have their own texts: S_FALSE when no point has two coordinates
    // to compare, and an empty list when all differences are within the limits.
    if (FAILED(searched) || found.empty())
      return points_.ReportNothing(searched, searched == S_FALSE ? IDS_NOTHING_COMPARED : IDS_NO_DIFFERENCES,
                                   IDS_NO_DIFFERENCES_CAPTION);
    return results_.Show(check, found) ? S_OK : E_FAIL;
  });
}

}  // namespace markcraft
