// What made the active cell move, for the client that may choose another cell.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "idl/gridworks.h"

namespace gridworks {

// Gets its four values once, in FinalConstruct, and has no way to change them, so a client reads
// the same answers however often it asks.
class PointerEvent final : public com::Object<PointerEvent, IUltraGridPointerEvent> {
 public:
  HRESULT FinalConstruct(ButtonCodeType button, PointerOperationType operation, int32_t x, int32_t y) {
    button_ = button;
    operation_ = operation;
    x_ = x;
    y_ = y;
    return S_OK;
  }
  HRESULT get_EventType(UIEventType* type) override { return com::Answer(uiePointer, type); }
  HRESULT get_Button(ButtonCodeType* button) override { return com::Answer(button_, button); }
  HRESULT get_Operation(PointerOperationType* operation) override {
    return com::Answer(operation_, operation);
  }
  HRESULT GetPosition(int32_t* x, int32_t* y) override {
    // Both pointers are tested before either is written, so a call that fails leaves the caller's
    // variables as they were.
    if (!x || !y) return E_POINTER;
    *x = x_;
    *y = y_;
    return S_OK;
  }

 private:
  ButtonCodeType button_ = bcNone;
  PointerOperationType operation_ = poDown;
  int32_t x_ = 0, y_ = 0;  // on the screen
};

// Not always a key that was pressed: UltraGrid::OnFocus makes one with VK_TAB, plus mkShift if
// Shift is down, when the focus enters a grid without an active cell.
class KeyEvent final : public com::Object<KeyEvent, IUltraGridKeyEvent> {
 public:
  HRESULT FinalConstruct(int32_t key, int32_t modifiers) {
    key_ = key;
    modifiers_ = modifiers;
    return S_OK;
  }
  HRESULT get_EventType(UIEventType* type) override { return com::Answer(uieKey, type); }
  HRESULT get_Keycode(int32_t* key) override { return com::Answer(key_, key); }
  HRESULT get_Modifiers(int32_t* modifiers) override { return com::Answer(modifiers_, modifiers); }

 private:
  int32_t key_ = 0;
  int32_t modifiers_ = 0;
};

// Has nothing to tell but its type, so it implements the plain IUltraGridUIEvent and needs no
// FinalConstruct of its own.
class RowSelectionEvent final : public com::Object<RowSelectionEvent, IUltraGridUIEvent> {
 public:
  HRESULT get_EventType(UIEventType* type) override { return com::Answer(uieRowSelection, type); }
};

}  // namespace gridworks
