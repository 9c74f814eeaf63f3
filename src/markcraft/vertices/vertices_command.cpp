/*
 * Runs the command that makes survey points for the selected features. It asks for the accuracy,
 * reads the corners, and creates the points inside nested edit operations while a progress window
 * follows. Afterwards it updates the link cache and the view. Cancelling the dialog or finding
 * nothing to link ends it with S_OK before an edit is opened.
 */
#include "markcraft/vertices/vertices_command.h"

#include "com/answer.h"
#include "com/errors.h"
#include "common/editing/editor_operation.h"
#include "common/editing/running_editor.h"
#include "common/tool_forms/object_edit.h"
#include "common/values/spatial_units.h"
#include "markcraft/commands/command_texts.h"
#include "markcraft/vertices/accuracy_dialog.h"
#include "markcraft/vertices/vertex_points.h"
#include "ui/controls/progress_bar.h"

namespace markcraft {

namespace {

// Drawn at once: no messages are handled meanwhile.
class Progress final : public ui::Dialog {
 public:
  Progress(ui::HWND owner, int count) : Dialog(IDD_VERTICES_PROGRESS) {
    // If the window doesn't open, Show does nothing and the work goes on without a display.
    if (Open(owner)) ui::SendMessage(Item(IDC_VERTICES_PROGRESS), ui::PBM_SETRANGE32, 0, count);
    Show(0);
  }
  ~Progress() override { Destroy(); }
  void Show(int finished) {
    if (!hwnd()) return;
    ui::SendMessage(Item(IDC_VERTICES_PROGRESS), ui::PBM_SETPOS, static_cast<ui::WPARAM>(finished));
    ui::RedrawWindow(hwnd(), nullptr, ui::RDW_INVALIDATE | ui::RDW_ALLCHILDREN | ui::RDW_UPDATENOW);
  }
};

}  // namespace

VerticesCommand::VerticesCommand() : Command(kVerticesTexts) {}

HRESULT VerticesCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  int32_t count = 0;
  // A failing selection count disables the command just as an empty selection does.
  const bool enabled = parts_.host && parts_.IsTargetEditable() &&
                       SUCCEEDED(parts_.host->get_SelectionCount(&count)) && count > 0;
  return com::Answer(enabled, Enabled);
}

HRESULT VerticesCommand::OnClick() {
  const auto survey = parts_.Target();
  const auto naming = parts_.Extension<IMarkcraftSurveyEditorExtension>(CLSID_MarkcraftSurveyEditorExtension);
  com::Ref<IHostEnumFeature> selected;
  com::Ref<ISurveyDataset> dataset;
  if (!parts_.host || !survey || !naming) return E_FAIL;
  RETURN_IF_FAILED(parts_.host->get_SelectedFeatures(selected.Out()));
  RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
  return com::Guard([&]() -> HRESULT {
    AccuracyDialog accuracy(parts_.surveys, common::ReferenceOf(survey));
    if (accuracy.DoModal(0) != ui::IDOK) return S_OK;
    const ui::WaitCursor wait;
    // The text is found at a fixed distance from the command's ID, so these resource IDs must keep
    // their spacing.
    const std::u16string step(os::Text(IDS_VERTICES_COMMAND + 2));
    VertexPoints points(survey, accuracy.accuracy(), naming);
    RETURN_IF_FAILED(points.Read(selected));
    if (!points.HasWork()) {
      ui::MessageBox(0, os::Text(IDS_ALL_LINKED), os::Text(IDS_CREATE_POINTS_CAPTION));
      return S_OK;
    }
    {
      // The inner block ends the progress window before the view is refreshed and the status is
      // shown; a failure that returns early closes it as well.
      Progress progress(parts_.Window(), points.featureCount());
      // Create writes through the sketch and also stores the features themselves, so the edit of
      // the survey objects runs inside the edit of the features. Both go by the same step text.
      RETURN_IF_FAILED(common::EditFeatures(parts_.host, step, common::LinkReaction::kNone, [&] {
        return common::EditObjects(parts_.surveys, step, [&](ISurveyEditorSketch* sketch) {
          return points.Create(sketch, [&](int finished) { progress.Show(finished); });
        });
      }));
    }
    // The points are stored by now, so results of the cache update are not looked at and can't
    // fail the command.
    if (const auto links = dataset.As<IFeatureSurveyLinkCache>()) {
      const com::ExpectedFailure notDrawn;
      for (const com::Ref<IHostFeature>& feature : points.features())
        links->UpdateLinkCache(feature, nullptr);
    }
    if (const auto view = parts_.View()) view->Refresh();
    // Points were made for these features too; the message concerns only the links that their
    // class doesn't allow.
    if (!points.CanLinkAll()) common::ShowStatus(parts_.surveys, os::Text(IDS_POINTS_NOT_LINKED));
    return S_OK;
  });
}

}  // namespace markcraft
