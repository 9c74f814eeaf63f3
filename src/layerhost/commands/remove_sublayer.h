#pragma once

#include "com/object.h"
#include "idl/host_map.h"
#include "idl/layerhost.h"

namespace layerhost {

// Takes a sublayer out of its layer. It stands on the document's list of operations and keeps both alive, so
// that the sublayer can return to its place.
class RemoveSubLayerOperation final
    : public com::Object<RemoveSubLayerOperation, IRemoveSurveySubLayerOperation> {
 public:
  HRESULT get_MenuString(BSTR* Text) override;
  HRESULT get_CanUndo(VARIANT_BOOL* CanUndo) override;
  HRESULT get_CanRedo(VARIANT_BOOL* CanRedo) override;
  HRESULT Do() override;
  HRESULT Undo() override;
  HRESULT Redo() override;

  HRESULT put_Layer(ISurveySubLayer* Layer) override;
  HRESULT put_Document(IHostMapDocument* Document) override;

 private:
  HRESULT Remove();
  HRESULT Show();  // the map and the contents list without it, or with it again

  com::Ref<ISurveySubLayer> layer_;
  com::Ref<ISurveyLayer> parent_;
  com::Ref<IHostMapDocument> document_;
  int32_t place_ = -1;  // in the parent's list
  VARIANT_BOOL shown_ = VARIANT_FALSE;
  bool removed_ = false;
};

}  // namespace layerhost
