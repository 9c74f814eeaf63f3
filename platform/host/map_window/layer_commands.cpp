/*
 * Carries out commands on a layer: removing it from the map, showing its properties and bringing
 * the map to a scale within the layer's limits. Removal is wrapped in an operation and handed to
 * the document's stack, so that it can be undone and redone like an edit. Each click gets its
 * document and layer from Document() and Layer(), and answers E_UNEXPECTED when there is no layer.
 */
#include "host/map_window/layer_commands.h"

#include "com/answer.h"
#include "host/map_window/property_sheets.h"
#include "idl/host_map.h"

namespace host {

namespace {

class RemoveLayer final : public com::Object<RemoveLayer, IHostOperation> {
 public:
  HRESULT FinalConstruct(com::Ref<IHostMap> map, com::Ref<IHostLayer> layer) {
    map_ = std::move(map);
    layer_ = std::move(layer);
    return S_OK;
  }
  HRESULT get_MenuString(BSTR* Text) override { return com::CopyText(u"Remove Layer", Text); }
  HRESULT get_CanUndo(VARIANT_BOOL* CanUndo) override { return com::Answer(VARIANT_TRUE, CanUndo); }
  HRESULT get_CanRedo(VARIANT_BOOL* CanRedo) override { return com::Answer(VARIANT_TRUE, CanRedo); }
  HRESULT Do() override {
    int32_t count = 0;
    map_->get_LayerCount(&count);
    // place_ stops at the index where the layer is found, and Undo adds it there again, so Undo
    // needs a Do that succeeded. Redo searches anew rather than trusting the old index.
    for (place_ = 0; place_ < count; ++place_) {
      com::Ref<IHostLayer> layer;
      if (SUCCEEDED(map_->get_Layer(place_, layer.Out())) && com::SameObject(layer, layer_))
        return map_->DeleteLayer(layer_);
    }
    return E_FAIL;  // inside another layer
  }
  HRESULT Undo() override { return map_->AddLayer(layer_, place_); }
  HRESULT Redo() override { return Do(); }

 private:
  com::Ref<IHostMap> map_;
  com::Ref<IHostLayer> layer_;
  int32_t place_ = 0;
};

}  // namespace

HRESULT LayerMenuItems::get_Caption(BSTR* Caption) {
  return com::CopyText(subType_ == kRemove       ? u"&Remove"
                       : subType_ == kProperties ? u"&Properties..."
                                                 : u"",
                       Caption);
}

HRESULT LayerMenuItems::get_Message(BSTR* Message) {
  return com::CopyText(
      subType_ == kRemove ? u"Remove the layer from the map" : u"Show what the layer is made of", Message);
}

HRESULT LayerMenuItems::OnClick() {
  const com::Ref<IHostMapDocument> document = Document();
  const com::Ref<IHostLayer> layer = Layer();
  if (!layer) return E_UNEXPECTED;
  if (subType_ == kProperties) return EditLayerProperties(application_, document, layer);
  if (subType_ != kRemove) return E_NOTIMPL;
  com::Ref<IHostMap> map;
  com::Ref<IHostOperationStack> stack;
  RETURN_IF_FAILED(document->get_FocusMap(map.Out()));
  RETURN_IF_FAILED(document->get_OperationStack(stack.Out()));
  com::Ref<RemoveLayer> operation;
  // The operation holds references to map and layer, so the layer lives on after its removal and
  // can be put back.
  RETURN_IF_FAILED(com::Create(&operation, map, layer));
  return stack->Do(operation);
}

HRESULT ZoomToLayerScale::OnClick() {
  const com::Ref<IHostMapDocument> document = Document();
  const com::Ref<IHostLayer> layer = Layer();
  com::Ref<IHostMapView> view;
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostDisplayTransformation> transformation;
  if (!layer) return E_UNEXPECTED;
  RETURN_IF_FAILED(document->get_ActiveView(view.Out()));
  RETURN_IF_FAILED(view->get_ScreenDisplay(display.Out()));
  RETURN_IF_FAILED(display->get_DisplayTransformation(transformation.Out()));
  double scale = 0, least = 0, greatest = 0;  // denominators
  RETURN_IF_FAILED(transformation->get_MapScale(&scale));
  RETURN_IF_FAILED(layer->get_MaximumScale(&least));
  RETURN_IF_FAILED(layer->get_MinimumScale(&greatest));
  // A limit of 0 counts as not set. As these are denominators, MaximumScale is the lower bound:
  // with limits of 1000 and 50000, a map at 200000 goes to 50000, one at 500 to 1000, and one at
  // 20000 stays.
  if (greatest > 0 && scale > greatest) scale = greatest;
  if (least > 0 && scale < least) scale = least;
  RETURN_IF_FAILED(transformation->put_MapScale(scale));
  return view->Refresh();
}

}  // namespace host
