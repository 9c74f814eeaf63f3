// Commands for the layer that is chosen in the contents list. One class stands for all of them.
#pragma once

#include "common/commands/command.h"
#include "idl/host_map.h"
#include "idl/layerhost.h"

namespace layerhost {

enum class LayerCommand : int32_t { kCopy = 1, kRemoveSubLayer, kZoom, kSave, kSetSource };

class LayerCommands final
    : public common::Command<LayerCommands, ICorvaneSurveyLayerMenuItems, IHostMenuItemFacet> {
 public:
  LayerCommands();

  HRESULT put_SubType(int32_t SubType) override;
  HRESULT get_SubTypeCount(int32_t* Count) override;

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT OnCreate(IUnknown* Hook) override;
  HRESULT OnClick() override;

 private:
  HRESULT Copy(IHostLayer* layer);
  HRESULT RemoveSubLayer(IHostLayer* layer);
  HRESULT Zoom(IHostLayer* layer);
  HRESULT Save(IHostLayer* layer);
  HRESULT SetSource(IHostLayer* layer);

  com::Ref<IHostMapDocument> Document() const;
  com::Ref<IHostMapView> View() const;
  int32_t Window() const;

  com::Borrowed<IHostApplication> application_;  // it outlives its commands
  LayerCommand command_ = LayerCommand::kCopy;
};

}  // namespace layerhost
