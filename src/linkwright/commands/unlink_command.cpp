/*
 * Drops the vertex IDs of the selected features within one edit operation. OnClick walks the
 * selection, picks the features whose class belongs to a survey dataset and passes each to Unlink.
 * The first failure is kept aside and returned after the conflicts window has been refreshed.
 */
#include "linkwright/commands/unlink_command.h"

#include <algorithm>

#include "common/editing/editor_operation.h"
#include "common/editing/feature_vertices.h"
#include "idl/host_geometry.h"
#include "linkwright/commands/first_failure.h"
#include "linkwright/linkable_features.h"
#include "ui/windows/window.h"

namespace linkwright {

using com::Ref;

static constexpr common::CommandTexts kUnlinkTexts =
    Texts(u"Benchwise_UnlinkCommand", IDS_UNLINK, IDS_UNLINK_TIP, IDS_UNLINK_MESSAGE, 5005, IDB_UNLINK);

UnlinkCommand::UnlinkCommand() : FeatureCommand(kUnlinkTexts) {}

// What has no links isn't stored: it would replace what a colleague has made of the feature.
static HRESULT Unlink(IHostFeature* feature) {
  // The IDs are dropped from a copy; the feature itself changes only through StoreShape.
  Ref<IHostGeometry> shape;
  std::vector<common::FeatureVertex> vertices;
  RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
  RETURN_IF_FAILED(common::ReadLinkable(shape, &vertices));
  // IDs 0, 0, 0 leave the feature alone, while 0, 5, 0 go on to be dropped. A shape without
  // vertices also passes this test and isn't stored.
  if (std::ranges::all_of(vertices, [](const common::FeatureVertex& vertex) { return vertex.id == 0; }))
    return S_OK;
  RETURN_IF_FAILED(shape.As<IHostVertexIdSwitch>()->DropVertexIds());
  return common::StoreShape(feature, shape);
}

HRESULT UnlinkCommand::OnClick() {
  Ref<IHostEnumFeature> features;
  FirstFailure failure;
  if (!editor()) return E_FAIL;
  RETURN_IF_FAILED(editor()->get_SelectedFeatures(features.Out()));
  if (!features) return S_OK;
  const ui::WaitCursor wait;
  RETURN_IF_FAILED(
      common::EditFeatures(editor(), os::Text(IDS_UNLINK_STEP), common::LinkReaction::kNoNewLinks, [&] {
        LinkableClasses classes(surveys());
        for (Ref<IHostFeature> feature; features->Next(feature.Out()) == S_OK && feature;) {
          if (classes.Of(feature).dataset) failure.Note(Unlink(feature));
        }
        // S_OK even if a feature failed: its error travels in failure, so it doesn't turn the
        // whole step into a failed one.
        return S_OK;
      }));
  RefreshConflicts(editor());
  return failure.Tell();
}

}  // namespace linkwright
