/*
 * Gives tests a parent window that turns the WM_COMMAND messages of its controls into text, so
 * that a whole sequence of reports can be compared with one string. Add puts a visible child on
 * it, and TakeLog hands over the log and empties it, so a check sees just what came since the last
 * one.
 */
#pragma once

#include <functional>
#include <string>
#include <utility>

#include "ui/drawing/look.h"
#include "ui/windows/driver.h"

namespace ui {

// A parent that writes down what its controls report.
class Form : public Window {
 public:
  Form() {
    Create({.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
            .rect = {0, 0, 400, 300},
            .background = GetSysColorBrush(COLOR_BTNFACE)});
  }
  // Destroyed here, while the log and this class's OnMessage still exist for the last messages.
  ~Form() override { Destroy(); }
  HWND Add(std::u16string_view base, std::u16string_view text, uint32_t style, Rect rect, int id) {
    return CreateWindow({.base = base,
                         .text = text,
                         .style = WS_CHILD | WS_VISIBLE | style,
                         .rect = rect,
                         .parent = hwnd(),
                         .id = id});
  }
  std::string TakeLog() { return std::exchange(log_, {}); }
  std::function<LRESULT(const NotifyHeader&)> notified;  // answers WM_NOTIFY

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    if (message == WM_COMMAND) log_ += std::to_string(LowWord(wParam)) + ":" + Name(HighWord(wParam)) + " ";
    if (message == WM_NOTIFY && notified) return notified(*reinterpret_cast<const NotifyHeader*>(lParam));
    return Next(message, wParam, lParam);
  }
  // Codes without a name stay numbers: LBN_SELCHANGE from list 5 reads "5:1 ".
  static std::string Name(int code) {
    switch (static_cast<uint32_t>(code)) {
      case EN_UPDATE:
        return "update";
      case EN_CHANGE:
        return "change";
      case EN_SETFOCUS:
        return "focus";
      case EN_KILLFOCUS:
        return "left";
      case EN_MAXTEXT:
        return "full";
      case BN_CLICKED:
        return "clicked";
      default:
        return std::to_string(code);
    }
  }
  std::string log_;
};

}  // namespace ui
