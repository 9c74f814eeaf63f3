// The context menus of survey layers and sublayers, and what names them for a chosen layer.
#pragma once

#include "com/answer.h"
#include "common/commands/menu.h"
#include "common/identifiers.h"
#include "idl/layerhost.h"
#include "layerhost/commands/layer_commands.h"
#include "layerhost/resource_ids.h"

namespace layerhost {

namespace menu_items {

// The sub type is the number of the command, the same that LayerCommands::put_SubType takes.
// Own(LayerCommand::kZoom, true) gives sub type 3 with the group flag set.
constexpr common::MenuItem Own(LayerCommand command, bool group = false) {
  return {CLSID_CorvaneSurveyLayerMenuItems, group, static_cast<int32_t>(command)};
}
// These count in the host's own list and mean something else there: 3 removes a layer, while 3 in
// LayerCommand zooms. The class id beside the number decides which list is meant.
inline constexpr int32_t kRemoveLayer = 3, kProperties = 9;  // of the host's commands

// Removing a whole layer is left to the host's command, since kRemoveSubLayer works on sublayers
// alone.
inline constexpr common::MenuItem kLayer[] = {
    Own(LayerCommand::kCopy),
    {.clsid = CLSID_HostLayerMenuItems, .subType = kRemoveLayer},
    Own(LayerCommand::kZoom, true),
    {.clsid = CLSID_HostZoomToLayerScale, .subType = 0},
    {.clsid = CLSID_DataMenu, .group = true, .subType = 0},
    Own(LayerCommand::kSave, true),
};
inline constexpr common::MenuItem kSubLayer[] = {
    Own(LayerCommand::kRemoveSubLayer),
    {.clsid = CLSID_HostZoomToLayerScale, .group = true, .subType = 0},
};
// Kept out of the layer menu's own entries; it is enabled only while the chosen layer is invalid.
inline constexpr common::MenuItem kData[] = {Own(LayerCommand::kSetSource)};
// Shared by the layer and the sublayer menu, so that both close with the same entry. The data menu
// has no such part.
inline constexpr common::MenuItem kLast[] = {
    {.clsid = CLSID_HostLayerMenuItems, .group = true, .subType = kProperties}};

}  // namespace menu_items

inline constexpr common::MenuTable kLayerMenu = {.name = u"SurveyLayerContext_Menu",
                                                 .caption = IDS_LAYER_MENU,
                                                 .first = menu_items::kLayer,
                                                 .category = CATID_LayerMenuItems,
                                                 .last = menu_items::kLast};
inline constexpr common::MenuTable kSubLayerMenu = {.name = u"SurveySubLayerContext_Menu",
                                                    .caption = IDS_SUBLAYER_MENU,
                                                    .first = menu_items::kSubLayer,
                                                    .category = CATID_SubLayerMenuItems,
                                                    .last = menu_items::kLast};
inline constexpr common::MenuTable kDataMenu = {.name = u"DataContext_Menu",
                                                .caption = IDS_DATA_MENU,
                                                .first = menu_items::kData,
                                                .category = CATID_DataMenuItems,
                                                .groupMembers = false};

// Names `kMenu` for whatever answers `Layer`. `kRanks`: 0 to below this one are taken; 0: any.
template <class Layer, const CLSID& kMenu, int32_t kRank, int32_t kRanks>
class ContextAnalyzer final
    : public com::Object<ContextAnalyzer<Layer, kMenu, kRank, kRanks>, IHostContextAnalyzer> {
 public:
  HRESULT get_Rank(int32_t* Rank) override { return com::Answer(rank_, Rank); }
  HRESULT put_Rank(int32_t Rank) override {
    // With kRanks at 100, as for sublayers, 0 to 99 are taken and 100 is refused. With 0, as for
    // layers, the check is skipped and even negative ranks pass.
    if (kRanks && (Rank < 0 || Rank >= kRanks)) return E_INVALIDARG;
    rank_ = Rank;
    return S_OK;
  }
  HRESULT Analyze(IUnknown* Object, IHostIdentifier** Menu) override {
    if (!Object) return E_INVALIDARG;
    if (!Menu) return E_POINTER;
    *Menu = nullptr;
    // The object is judged by the interface it answers, not by its class. S_FALSE with a null menu
    // says that this analyzer has nothing for it, which is no error.
    if (!com::Query<Layer>(Object)) return S_FALSE;
    com::Ref<IHostIdentifier> menu;
    RETURN_IF_FAILED(common::CreateUID(kMenu, &menu));
    return menu.CopyTo(Menu);
  }

 private:
  // Begins with the rank from the template, 5 for layers and 50 for sublayers. That value isn't
  // checked against kRanks, so a new alias must choose one that fits.
  int32_t rank_ = kRank;
};

using LayerAnalyzer = ContextAnalyzer<ISurveyLayer, CLSID_SurveyLayerContextMenu, 5, 0>;
using SubLayerAnalyzer = ContextAnalyzer<ISurveySubLayer, CLSID_SurveySubLayerContextMenu, 50, 100>;

}  // namespace layerhost
