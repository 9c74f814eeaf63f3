// What made the active cell move, for the client that may choose another cell.
#pragma once

#include "com/object.h"
#include "idl/gridworks.h"

namespace gridworks {

class PointerEvent final : public com::Object<PointerEvent, IUltraGridPointerEvent> {
 public:
  HRESULT FinalConstruct(ButtonCodeType button, PointerOperationType operation, int32_t x, int32_t y) {
    button_ = button, operation_ = operation, x_ = x, y_ = y;
    return S_OK;
  }
  HRESULT get_EventType(UIEventType* type) override { return type ? (*type = uiePointer, S_OK) : E_POINTER; }
  HRESULT get_Button(ButtonCodeType* button) override {
    return button ? (*button = button_, S_OK) : E_POINTER;
  }
  HRESULT get_Operation(PointerOperationType* operation) override {
    return operation ? (*operation = operation_, S_OK) : E_POINTER;
  }
  HRESULT GetPosition(int32_t* x, int32_t* y) override {
    return x && y ? (*x = x_, *y = y_, S_OK) : E_POINTER;
  }

 private:
  ButtonCodeType button_ = bcNone;
  PointerOperationType operation_ = poDown;
  int32_t x_ = 0, y_ = 0;  // on the screen
};

class KeyEvent final : public com::Object<KeyEvent, IUltraGridKeyEvent> {
 public:
  HRESULT FinalConstruct(int32_t key, int32_t modifiers) {
    key_ = key, modifiers_ = modifiers;
    return S_OK;
  }
  HRESULT get_EventType(UIEventType* type) override { return type ? (*type = uieKey, S_OK) : E_POINTER; }
  HRESULT get_Keycode(int32_t* key) override { return key ? (*key = key_, S_OK) : E_POINTER; }
  HRESULT get_Modifiers(int32_t* modifiers) override {
    return modifiers ? (*modifiers = modifiers_, S_OK) : E_POINTER;
  }

 private:
  int32_t key_ = 0;
  int32_t modifiers_ = 0;
};

class RowSelectionEvent final : public com::Object<RowSelectionEvent, IUltraGridUIEvent> {
 public:
  HRESULT get_EventType(UIEventType* type) override {
    return type ? (*type = uieRowSelection, S_OK) : E_POINTER;
  }
};

}  // namespace gridworks
