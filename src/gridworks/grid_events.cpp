#include "gridworks/grid_events.h"

#include "ui/windows/drag_drop.h"

namespace gridworks {

namespace {

using com::Variant;

constexpr auto kAll = [] { return true; };
constexpr auto kFirst = [] { return false; };

}  // namespace

// `values` are the client's arguments, `sinkValues` the same as the sinks get them.
template <class... Parameters, class... Values, class... SinkValues, class More>
void GridEvents::Deliver(HRESULT (IUltraGridEvents::*member)(Parameters...), std::tuple<Values...> values,
                         int32_t number, More more, const SinkValues&... sinkValues) {
  if (const com::Ref<IUltraGridEvents> client = client_) {
    std::apply([&](auto... value) { (client.get()->*member)(value...); }, values);
  } else {
    FireNumberWhile<GridSink>(more, number, sinkValues...);
  }
}

void GridEvents::FireRowStateChanged(int32_t row, GridRowState state) {
  Deliver(&IUltraGridEvents::RowStateChanged, std::tuple(row, state), DISPID_IUltraGridEvents_RowStateChanged,
          kAll, row, int32_t{state});
}

void GridEvents::FireBeforeModifyCell(int32_t row, int32_t column) {
  Deliver(&IUltraGridEvents::BeforeModifyCell, std::tuple(row, column),
          DISPID_IUltraGridEvents_BeforeModifyCell, kAll, row, column);
}

void GridEvents::FireAfterModifyCell(int32_t row, int32_t column, bool updated) {
  const VARIANT_BOOL answer = updated ? VARIANT_TRUE : VARIANT_FALSE;
  Deliver(&IUltraGridEvents::AfterModifyCell, std::tuple(row, column, answer),
          DISPID_IUltraGridEvents_AfterModifyCell, kAll, row, column, updated);
}

bool GridEvents::FireCanRemoveRow(int32_t row) {
  VARIANT_BOOL can = VARIANT_TRUE;
  Deliver(
      &IUltraGridEvents::CanRemoveRow, std::tuple(row, &can), DISPID_IUltraGridEvents_CanRemoveRow,
      [&] { return can != VARIANT_FALSE; }, row, Variant::ByRef(&can));
  return can != VARIANT_FALSE;
}

void GridEvents::FireRowRemoved(int32_t row) {
  Deliver(&IUltraGridEvents::RowRemoved, std::tuple(row), DISPID_IUltraGridEvents_RowRemoved, kAll, row);
}

void GridEvents::FireBeforeChangeCellFocus(IUltraGridUIEvent* event, int32_t oldRow, int32_t oldColumn,
                                           int32_t* row, int32_t* column) {
  Variant object(static_cast<IUnknown*>(event));
  Deliver(&IUltraGridEvents::BeforeChangeCellFocus, std::tuple(event, oldRow, oldColumn, row, column),
          DISPID_IUltraGridEvents_BeforeChangeCellFocus, kAll, Variant::ByRef<VARIANT>(&object), oldRow,
          oldColumn, Variant::ByRef(row), Variant::ByRef(column));
}

void GridEvents::FireCellFocusChanged(int32_t oldRow, int32_t oldColumn, int32_t row, int32_t column) {
  Deliver(&IUltraGridEvents::CellFocusChanged, std::tuple(oldRow, oldColumn, row, column),
          DISPID_IUltraGridEvents_CellFocusChanged, kAll, oldRow, oldColumn, row, column);
}

void GridEvents::FireRowSelectionStateChanged(int32_t row, bool selected) {
  const VARIANT_BOOL state = selected ? VARIANT_TRUE : VARIANT_FALSE;
  Deliver(&IUltraGridEvents::RowSelectionStateChanged, std::tuple(row, state),
          DISPID_IUltraGridEvents_RowSelectionStateChanged, kAll, row, state);
}

void GridEvents::FireRequestRows(int32_t start, int32_t count, IGridRowContainer* rows) {
  Variant object(static_cast<IUnknown*>(rows));
  Deliver(&IUltraGridEvents::RequestRows, std::tuple(start, count, rows), DISPID_IUltraGridEvents_RequestRows,
          kFirst, start, count, Variant::ByRef<VARIANT>(&object));
}

bool GridEvents::FireAccelerateKey(int32_t id, int32_t modifiers) {
  VARIANT_BOOL handled = VARIANT_FALSE;
  Deliver(
      &IUltraGridEvents::AccelerateKey, std::tuple(id, modifiers, &handled),
      DISPID_IUltraGridEvents_AccelerateKey, [&] { return handled == VARIANT_FALSE; }, id, modifiers,
      Variant::ByRef(&handled));
  return handled != VARIANT_FALSE;
}

bool GridEvents::FireAcceleratePointer(int32_t id, int32_t modifiers, int32_t x, int32_t y) {
  VARIANT_BOOL handled = VARIANT_FALSE;
  Deliver(
      &IUltraGridEvents::AcceleratePointer, std::tuple(id, modifiers, x, y, &handled),
      DISPID_IUltraGridEvents_AcceleratePointer, [&] { return handled == VARIANT_FALSE; }, id, modifiers, x,
      y, Variant::ByRef(&handled));
  return handled != VARIANT_FALSE;
}

void GridEvents::FireEnterFocus() {
  Deliver(&IUltraGridEvents::EnterFocus, std::tuple(), DISPID_IUltraGridEvents_EnterFocus, kAll);
}

void GridEvents::FireKillFocus() {
  Deliver(&IUltraGridEvents::KillFocus, std::tuple(), DISPID_IUltraGridEvents_KillFocus, kAll);
}

void GridEvents::FireDragOver(IDataObject* data, DragState* state, TransitionStateType transition) {
  Deliver(&IUltraGridEvents::DTDragOver,
          std::tuple(data, &state->effects, state->buttons, state->modifiers, state->x, state->y, transition),
          DISPID_IUltraGridEvents_DTDragOver, kFirst, Variant(static_cast<IUnknown*>(data)),
          Variant::ByRef(&state->effects), state->buttons, state->modifiers, state->x, state->y,
          int32_t{transition});
}

void GridEvents::FireDragDrop(IDataObject* data, DragState* state) {
  Deliver(&IUltraGridEvents::DTDragDrop,
          std::tuple(data, &state->effects, state->buttons, state->modifiers, state->x, state->y),
          DISPID_IUltraGridEvents_DTDragDrop, kFirst, Variant(static_cast<IUnknown*>(data)),
          Variant::ByRef(&state->effects), state->buttons, state->modifiers, state->x, state->y);
}

bool GridEvents::FireDragFeedback(DropEffectType effect) {
  VARIANT_BOOL usual = VARIANT_TRUE;
  Deliver(&IUltraGridEvents::DSDragFeedback, std::tuple(effect, &usual),
          DISPID_IUltraGridEvents_DSDragFeedback, kFirst, int32_t{effect}, Variant::ByRef(&usual));
  return usual != VARIANT_FALSE;
}

}  // namespace gridworks
