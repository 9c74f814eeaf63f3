/*
 * Asks which points to search, finds those that are out of date and opens the list of results.
 * OnClick runs these steps in turn and ends early when the user cancels, when there is nothing to
 * search or when nothing is found. The choice of points is remembered for the next click, while
 * the one about locked points starts as true each time.
 */
#include "markcraft/checks/update_command.h"

#include "markcraft/checks/outdated_points.h"
#include "markcraft/commands/command_texts.h"
#include "ui/controls/controls.h"

namespace markcraft {

namespace {

class UpdateSearch final : public HelpDialog {
 public:
  explicit UpdateSearch(PointChoice choice) : HelpDialog(IDD_UPDATE_SEARCH), choice(choice) {}
  PointChoice choice;
  bool withLocked = true;

 private:
  bool OnInitDialog() override {
    // The texts have to be added in the order of PointChoice, since the index is cast to it and
    // back. kVisible isn't offered.
    ui::Choices points(Item(IDC_UPDATE_FIND));  // as PointChoice counts
    for (const int text : {IDS_FIND_SELECTED, IDS_FIND_IN_PROJECT, IDS_FIND_IN_DATASET})
      points.Add(os::Text(text));
    points.Select(static_cast<int>(choice));
    ui::Check(Item(IDC_UPDATE_LOCKED), withLocked);
    return true;
  }
  void OnCommand(int id, int code) override {
    // Read before the base class handles OK, while the controls are sure to exist.
    if (id == ui::IDOK) {
      choice = static_cast<PointChoice>(ui::Choices(Item(IDC_UPDATE_FIND)).Selected());
      withLocked = ui::IsChecked(Item(IDC_UPDATE_LOCKED));
    }
    HelpDialog::OnCommand(id, code);
  }
};

}  // namespace

UpdateCommand::UpdateCommand() : ListCommand(kUpdateTexts) {}

HRESULT UpdateCommand::OnClick() {
  return com::Guard([&]() -> HRESULT {
    UpdateSearch dialog(choice_);
    if (dialog.DoModal(points_.parts.Window()) != ui::IDOK) return S_OK;
    choice_ = dialog.choice;
    // Declared before the filter, so that it is destroyed after it: the filter looks up IDs in
    // here.
    com::Ref<IIDSet> ids;
    com::Ref<ISurveyObjectFilter> filter;
    std::vector<com::Ref<ISurveyPoint>> found;
    const HRESULT chosen = points_.GetFilter(choice_, &filter, &ids);
    // S_FALSE means that the user has been told already, so the click ends as a success.
    if (chosen != S_OK) return FAILED(chosen) ? chosen : S_OK;
    RETURN_IF_FAILED(filter->put_IncludeReferenced(VARIANT_TRUE));
    HRESULT searched = S_OK;
    {
      const ui::WaitCursor wait;
      searched = FindOutdatedPoints(points_.Class(), filter, dialog.withLocked, &found);
    }
    if (FAILED(searched) || found.empty())
      return points_.ReportNothing(searched, IDS_NONE_OUT_OF_DATE, IDS_NONE_OUT_OF_DATE_CAPTION);
    return results_.Show(found) ? S_OK : E_FAIL;
  });
}

}  // namespace markcraft
