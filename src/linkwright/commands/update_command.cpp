/*
 * Moves linked features after asking the user how. A first reading only supplies the number of
 * linked features for the dialog; after OK the features are read afresh, a transformation is
 * defined if one was chosen, and the results are stored in one edit operation. The choice stays in
 * the command and is offered again next time.
 */
#include "linkwright/commands/update_command.h"

#include "common/editing/editor_operation.h"
#include "linkwright/update/feature_update.h"
#include "linkwright/update/progress_window.h"

namespace linkwright {

using com::Ref;

static constexpr common::CommandTexts kUpdateTexts =
    Texts(u"Benchwise_FeatureUpdate", IDS_UPDATE, IDS_UPDATE_TIP, IDS_UPDATE_MESSAGE, 5007, IDB_UPDATE);

UpdateCommand::UpdateCommand() : FeatureCommand(kUpdateTexts) {}

HRESULT UpdateCommand::OnClick() {
  const os::Resources& resources = os::ModuleResources();
  Ref<IHostEnumFeature> features;
  int32_t count = 0;
  if (!editor()) return E_FAIL;
  RETURN_IF_FAILED(editor()->get_SelectedFeatures(features.Out()));
  RETURN_IF_FAILED(editor()->get_SelectionCount(&count));
  if (!features) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    int linked = 0;
    {
      const ui::WaitCursor wait;
      // This reading, like the wait cursor, ends with the block, before the dialog opens.
      FeatureUpdate offered(surveys(), features);
      RETURN_IF_FAILED(offered.ReadSome());
      linked = offered.linked();
    }
    TransformationDialog dialog(choice_, linked);
    if (dialog.DoModal(0) != ui::IDOK) return S_OK;
    // Kept before the work starts, so it is remembered even if the update fails.
    choice_ = dialog.choice();

    const ui::WaitCursor wait;
    FeatureUpdate update(surveys(), features);  // others may have moved points and features meanwhile
    ProgressWindow progress(2 * count);         // each is read, then stored
    const auto step = [&] { progress.Step(); };
    RETURN_IF_FAILED(update.ReadAll(step));
    // Comes before the edit operation, so a transformation that can't be defined leaves the
    // features untouched. The user is told here, hence S_OK.
    if (choice_.transform && FAILED(update.Define(choice_.kind))) {
      ui::MessageBox(0, resources.String(IDS_NO_TRANSFORMATION), resources.String(IDS_UPDATE_TIP),
                     ui::MB_ICONWARNING);
      return S_OK;
    }
    FirstFailure failure;  // what could be stored stays
    RETURN_IF_FAILED(
        common::EditFeatures(editor(), resources.String(IDS_UPDATE_STEP), common::LinkReaction::kFull, [&] {
          // Takes the same step function as ReadAll: with three features selected, the bar has six
          // steps for both passes together.
          update.Store(choice_, step, &failure);
          return S_OK;
        }));
    RefreshConflicts(editor());
    return failure.Tell();
  });
}

}  // namespace linkwright
