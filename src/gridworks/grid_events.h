// Tells the grid's clients what happens and takes their answers. One client that connected itself gets all
// events; else they go to the dispatch sinks, some only until one of them decided.
//
// Any of these calls may change the grid, or end it: callers look anew at everything afterwards.
#pragma once

#include "com/events.h"
#include "idl/gridworks.h"

namespace gridworks {

struct GridSink : IDispatch {
  using Base = IDispatch;
  static constexpr GUID iid = DIID_IUltraGridEvents;
};

struct DragState {
  int32_t effects = 0;  // DropEffectType; in and out
  int32_t buttons = 0;
  int32_t modifiers = 0;
  int32_t x = 0, y = 0;  // in the grid's window
};

class GridEvents : public com::EventSource<GridSink> {
 public:
  void FireRowStateChanged(int32_t row, GridRowState state);
  void FireBeforeModifyCell(int32_t row, int32_t column);
  void FireAfterModifyCell(int32_t row, int32_t column, bool updated);
  bool FireCanRemoveRow(int32_t row);
  void FireRowRemoved(int32_t row);
  void FireBeforeChangeCellFocus(IUltraGridUIEvent* event, int32_t oldRow, int32_t oldColumn, int32_t* row,
                                 int32_t* column);
  void FireCellFocusChanged(int32_t oldRow, int32_t oldColumn, int32_t row, int32_t column);
  void FireRowSelectionStateChanged(int32_t row, bool selected);
  void FireRequestRows(int32_t start, int32_t count, IGridRowContainer* rows);
  bool FireAccelerateKey(int32_t id, int32_t modifiers);
  bool FireAcceleratePointer(int32_t id, int32_t modifiers, int32_t x, int32_t y);
  void FireEnterFocus();
  void FireKillFocus();
  void FireDragOver(IDataObject* data, DragState* state, TransitionStateType transition);
  void FireDragDrop(IDataObject* data, DragState* state);
  bool FireDragFeedback(DropEffectType effect);  // true: the usual pointer

 protected:
  com::Ref<IUltraGridEvents> client_;

 private:
  template <class... Parameters, class... Values, class... SinkValues, class More>
  void Deliver(HRESULT (IUltraGridEvents::*member)(Parameters...), std::tuple<Values...> values,
               int32_t number, More more, const SinkValues&... sinkValues);
};

}  // namespace gridworks
