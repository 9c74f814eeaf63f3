#pragma once

#include "com/answer.h"
#include "com/events.h"
#include "common/controls/grid_rows.h"
#include "common/raised.h"
#include "idl/inputkit.h"
#include "ui/dialogs/dialog.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/messages.h"
#include "ui/windows/queue.h"

namespace common {

// A row whose cells have controls of their own. What is typed is taken when the cell is left.
template <class Self, class... More>
class EditedRow : public GridRow<Self, IGridRowInPlaceEdit, More...> {
 public:
  HRESULT StartInPlaceOp(int32_t, int32_t column, IDispatch* control) final {
    control_ = control;
    open_ = column;
    return com::Guard([&] { return Open(column, control); });
  }
  HRESULT UpdateValue(VARIANT_BOOL* valid) final {
    if (!valid) return E_POINTER;
    *valid = VARIANT_TRUE;
    if (taking_ || !control_) return S_OK;  // a message has taken the focus
    const com::Ref<IGridRow> keep(this);
    const com::Ref<IDispatch> control = control_;
    return com::Guard([&] {
      const Raised taking(&taking_);
      givenUp_ = false;
      *valid = Take(open_, control) || givenUp_ ? VARIANT_TRUE : VARIANT_FALSE;
    });
  }
  HRESULT InPlaceEditValueChanged(VARIANT_BOOL* valid) override { return com::Answer(VARIANT_TRUE, valid); }
  HRESULT StopInPlaceOp() override {
    // The grid keeps the control until the next cell is opened: its classes would keep their dataset open.
    const auto point = control_.As<ISurveyObjectIdent>();
    if (point && !taking_) point->Clear();
    control_.Reset();
    open_ = -1;
    return S_OK;
  }
  HRESULT TranslateAccelerator(int32_t, int32_t, VARIANT_BOOL* handled) override {
    return com::Answer(VARIANT_FALSE, handled);
  }
  // A blank marks known points. In the angle beside them it would take the place of the degrees.
  HRESULT IsAutoEditChar(int32_t, int32_t character, VARIANT_BOOL* starts) override {
    return com::Answer(character == u' ' ? VARIANT_FALSE : VARIANT_TRUE, starts);
  }

 protected:
  virtual HRESULT Open(int32_t column, IDispatch* control) = 0;
  virtual bool Take(int32_t column, IDispatch* control) = 0;  // false: refused
  // Asks about what is being taken. Who answers "No" has given it up: he types something else at once, or
  // goes on where he has clicked. Who types on without looking up hears it, and answers nothing.
  bool Confirms(bool (*ask)()) {
    constexpr int kPauseMs = 1000;
    const bool clicked = ui::IsKeyDown(ui::VK_LBUTTON);
    int64_t typedAt = ui::TickCount() - kPauseMs / 2;  // who knows the question answers sooner
    const ui::Hook typing(ui::HookKind::kGetMessage, [&typedAt](ui::Msg& msg) {
      if (msg.message != ui::WM_KEYDOWN) return false;
      const bool typesOn = msg.time - typedAt < kPauseMs;
      if (msg.wParam >= '0') typedAt = msg.time;  // a letter or a figure
      if (typesOn) {
        msg.message = ui::WM_NULL;
        ui::MessageBeep();
      }
      return false;
    });
    if (ask()) return true;
    givenUp_ = clicked;
    ui::HWND field = 0;
    if (const auto hosted = control_.As<IHostedControl>()) hosted->GetControlWindow(&field);
    if (!clicked) ui::PostToThread(ui::CurrentThread(), [field] { ui::UndoTyped(field); });
    return false;
  }

 private:
  com::Ref<IDispatch> control_;  // of the open cell
  int32_t open_ = -1;
  bool taking_ = false;
  bool givenUp_ = false;  // the cell is left as it was
};

// Escape closes the cell that is open; pressed again, it means what waits in the row. The grid must know it
// as an accelerator with its own number.
class EscapeWatch {
 public:
  // Hears all events of the grid. True: nothing else is to follow.
  template <class TakeBack>
  bool Takes(int32_t event, const com::Arguments& arguments, TakeBack takeBack) {
    const bool closes =
        event == DISPID_IUltraGridEvents_AfterModifyCell && arguments[2].boolVal == VARIANT_FALSE;
    const bool closed = std::exchange(closed_, closes);
    if (event != DISPID_IUltraGridEvents_AccelerateKey || arguments[0].lVal != ui::VK_ESCAPE) return false;
    *static_cast<VARIANT_BOOL*>(arguments[2].byref) = VARIANT_TRUE;
    if (!closed) takeBack();
    return true;
  }

 private:
  bool closed_ = false;  // by the event before
};

}  // namespace common
