/*
 * Removes a sublayer from its layer as a step that can be undone and redone. The sublayer and the
 * document must be put in before Do, which finds the parent and then shares Remove with Redo.
 * Remove notes the place and visibility that Undo needs to put the sublayer back, and `removed_`
 * decides which of the two directions is open.
 */
#include "layerhost/commands/remove_sublayer.h"

#include <algorithm>

#include "com/answer.h"
#include "com/text.h"
#include "idl/host_application.h"
#include "layerhost/resource_ids.h"
#include "os/resources.h"

namespace layerhost {

HRESULT RemoveSubLayerOperation::put_Layer(ISurveySubLayer* Layer) {
  if (!Layer) return E_INVALIDARG;
  layer_ = Layer;
  return S_OK;
}
HRESULT RemoveSubLayerOperation::put_Document(IHostMapDocument* Document) {
  if (!Document) return E_INVALIDARG;
  document_ = Document;
  return S_OK;
}

HRESULT RemoveSubLayerOperation::get_MenuString(BSTR* Text) {
  return Text ? com::CopyText(os::Text(IDS_REMOVE_OPERATION), Text) : E_INVALIDARG;
}
HRESULT RemoveSubLayerOperation::get_CanUndo(VARIANT_BOOL* CanUndo) { return com::Answer(removed_, CanUndo); }
HRESULT RemoveSubLayerOperation::get_CanRedo(VARIANT_BOOL* CanRedo) {
  // The parent is known only after Do has found it, so nothing can be redone before that.
  return com::Answer(parent_ && !removed_, CanRedo);
}

HRESULT RemoveSubLayerOperation::Do() {
  if (!layer_ || !document_) return E_FAIL;
  ISurveyLayer* parent = nullptr;
  const auto child = layer_.As<ISurveySubLayerParent>();
  if (!child || FAILED(child->get_ParentLayer(&parent)) || !parent) return E_UNEXPECTED;
  parent_ = parent;
  return Remove();
}

HRESULT RemoveSubLayerOperation::Remove() {
  int32_t count = 0;
  // Searched anew at each removal, as the list may have changed between Undo and Redo.
  place_ = -1;
  parent_->get_SubLayerCount(&count);
  for (int32_t i = 0; i < count && place_ < 0; ++i) {
    com::Ref<ISurveySubLayer> each;
    // Each step overwrites `shown_`. The loop stops at the match, so the value left is that of the
    // sublayer itself.
    if (SUCCEEDED(parent_->GetSubLayer(i, each.Out(), &shown_)) && com::SameObject(each, layer_)) place_ = i;
  }
  if (place_ < 0 || FAILED(parent_->DeleteSubLayer(layer_))) return E_FAIL;
  removed_ = true;
  return Show();
}

// The list may be shorter by now.
HRESULT RemoveSubLayerOperation::Undo() {
  if (!removed_) return E_FAIL;
  int32_t count = 0;
  parent_->get_SubLayerCount(&count);
  // If it stood at 4 and two sublayers are left, it goes in at 2, the end of the list.
  RETURN_IF_FAILED(parent_->InsertSubLayer(std::min(place_, count), layer_, shown_));
  removed_ = false;
  return Show();
}

HRESULT RemoveSubLayerOperation::Redo() { return parent_ && !removed_ ? Remove() : E_FAIL; }

HRESULT RemoveSubLayerOperation::Show() {
  com::Ref<IHostMapView> view;
  parent_->DrawingPropsChanged();
  document_->UpdateContents();
  return SUCCEEDED(document_->get_ActiveView(view.Out())) && view ? view->Refresh() : S_OK;
}

}  // namespace layerhost
