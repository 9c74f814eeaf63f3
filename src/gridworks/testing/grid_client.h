// A client of a grid that is told everything (IEventCallback::Connect) and hears only what it overrides.
#pragma once

#include "com/object.h"
#include "idl/gridworks.h"

namespace gridworks::testing {

// Answers the grid's notifications with S_OK and touches none of the out parameters, so a client
// derived from it overrides just the calls it cares about and the rest count as heard. Self is the
// deriving class, handed on to com::Object; More adds further interfaces to the same object.
template <class Self, class... More>
class GridClient : public com::Object<Self, IUltraGridEvents, More...> {
 public:
  HRESULT RowStateChanged(int32_t, GridRowState) override { return S_OK; }
  HRESULT BeforeModifyCell(int32_t, int32_t) override { return S_OK; }
  HRESULT CanRemoveRow(int32_t, VARIANT_BOOL*) override { return S_OK; }  // it can
  HRESULT RowRemoved(int32_t) override { return S_OK; }
  // The last two pointers keep what the grid put there, so the move goes on as proposed. An
  // override that writes another row or column through them sends the focus to that cell.
  HRESULT BeforeChangeCellFocus(IUltraGridUIEvent*, int32_t, int32_t, int32_t*, int32_t*) override {
    return S_OK;
  }
  HRESULT CellFocusChanged(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT RowSelectionStateChanged(int32_t, VARIANT_BOOL) override { return S_OK; }
  HRESULT RequestRows(int32_t, int32_t, IGridRowContainer*) override { return S_OK; }
  HRESULT AfterModifyCell(int32_t, int32_t, VARIANT_BOOL) override { return S_OK; }
  HRESULT AccelerateKey(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT AcceleratePointer(int32_t, int32_t, int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT EnterFocus() override { return S_OK; }
  HRESULT KillFocus() override { return S_OK; }
  HRESULT DTDragOver(IDataObject*, int32_t*, int32_t, int32_t, int32_t, int32_t,
                     TransitionStateType) override {
    return S_OK;
  }
  HRESULT DTDragDrop(IDataObject*, int32_t*, int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT DSDragFeedback(DropEffectType, VARIANT_BOOL*) override { return S_OK; }
};

}  // namespace gridworks::testing
