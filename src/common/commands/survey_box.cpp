/*
 * Runs a combo box that holds just the shown survey while closed, and all the owner's surveys
 * while open. Opening it calls Fill, which asks the owner; choosing a row tells the owner, and
 * then Empty brings the list back to one row. `surveys_` runs parallel to the rows only in
 * between. The windows are created when the host first calls GetWindow, and a survey shown before
 * that is kept in `shown_` until then.
 */
#include "common/commands/survey_box.h"

#include <algorithm>
#include <utility>

#include "com/text.h"
#include "common/layers/survey_layers.h"
#include "common/objects/survey_objects.h"
#include "ui/controls/controls.h"
#include "ui/drawing/text.h"

namespace common {
namespace {

constexpr int kWidth = 200, kHeight = 24, kDropped = 200, kGap = 4;

}  // namespace

HRESULT SurveyBox::GetWindow(int32_t* window) {
  if (!window) return E_POINTER;
  if (!hwnd()) {
    labelWidth_ = label_.empty() ? 0 : ui::MeasureText(ui::GetStockObject(ui::DEFAULT_GUI_FONT), label_).cx;
    // A label 60 wide gives 60 + 2 * 4 = 68 as the list's left edge and 268 as the whole width.
    // Without a label the list starts at 0.
    const int left = labelWidth_ ? labelWidth_ + 2 * kGap : 0;
    if (!Create({.style = ui::WS_POPUP,
                 .rect = {0, 0, left + kWidth, kHeight},
                 .background = ui::GetSysColorBrush(ui::COLOR_BTNFACE)}))
      return E_FAIL;
    if (labelWidth_) {
      ui::CreateWindow({.base = u"Static",
                        .text = label_,
                        .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::SS_CENTERIMAGE,
                        .rect = {kGap, 0, left, kHeight},
                        .parent = hwnd(),
                        .id = 2});
    }
    list_ = ui::CreateWindow({.base = u"ComboBox",
                              .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP | ui::WS_VSCROLL |
                                       static_cast<uint32_t>(ui::CBS_DROPDOWNLIST),
                              .rect = {left, 0, left + kWidth, kDropped},
                              .parent = hwnd(),
                              .id = 1});
    // The text is worked out when it is asked for, so it follows the selection; without a survey
    // the owner says why.
    tip_.Add(list_, 1, ui::GetClientRect(list_),
             [this] { return shown_ ? ui::GetWindowText(list_) : owner_->WhyEmpty(); });
    // Show does nothing for the survey that is shown already, so `shown_` has to be cleared for
    // the name to get into the new list.
    if (const com::Ref<ISurvey> survey = std::exchange(shown_, nullptr)) Show(survey, true);
  }
  *window = static_cast<int32_t>(hwnd());
  return S_OK;
}

HRESULT SurveyBox::TakeFocus(IHostCompletion* completion) {
  // Kept until the list closes, when ReturnFocus tells the host that it may have the keyboard
  // back.
  completion_ = completion;
  return ui::SetFocus(list_) ? S_OK : S_FALSE;
}

void SurveyBox::Show(ISurvey* survey, bool enable) {
  if (!list_) {
    shown_ = survey;
    return;
  }
  for (const ui::HWND part : ui::ChildWindows(hwnd())) ui::EnableWindow(part, enable);
  // An open list is left alone: replacing its rows would take away those that the user is choosing
  // from. `shown_` stays the old survey then.
  if (survey == shown_.get() || ui::SendMessage(list_, ui::CB_GETDROPPEDSTATE)) return;
  shown_ = survey;
  Empty();
}

void SurveyBox::Empty() {
  ui::Choices rows(list_);
  rows.Clear();
  surveys_.clear();
  // This row has no counterpart in `surveys_`, so Choose can't take it for a choice.
  if (shown_) rows.Select(rows.Add(FullNameOf(shown_)));
}

void SurveyBox::Fill() {
  constexpr int kBesideText = 28;  // margins and a scroll bar
  const auto font = static_cast<ui::HFONT>(ui::SendMessage(list_, ui::WM_GETFONT));
  ui::Choices rows(list_);
  int width = 0;
  surveys_ = owner_->Surveys();
  rows.Clear();
  for (const com::Ref<ISurvey>& survey : surveys_) {
    const std::u16string name = FullNameOf(survey);
    const int row = rows.Add(name);
    // The open list may be wider than the box, so that long names fit: a widest name of 300 gives
    // 328.
    width = std::max(width, ui::MeasureText(font, name).cx + kBesideText);
    if (IsSameSurvey(survey, shown_)) rows.Select(row);
  }
  ui::SendMessage(list_, ui::CB_SETDROPPEDWIDTH, static_cast<ui::WPARAM>(width));
}

void SurveyBox::Choose() {
  const int row = ui::Choices(list_).Selected();
  if (row >= 0 && row < std::ssize(surveys_)) {
    // Holds its own reference, because `surveys_` is cleared if the owner calls Show from within
    // Choose.
    const com::Ref<ISurvey> chosen = surveys_[row];
    if (owner_->Choose(chosen)) shown_ = chosen;
  }
  // If the owner refused, `shown_` is unchanged and the former name comes back.
  Empty();
}

// A click elsewhere has moved the focus already.
void SurveyBox::ReturnFocus() {
  // Taken out of the member first, so that it is used once at most and released even when the
  // focus is elsewhere.
  const com::Ref<IHostCompletion> completion = std::exchange(completion_, nullptr);
  if (completion && ui::GetFocus() == list_) completion->SetComplete();
}

ui::LRESULT SurveyBox::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_COMMAND) {
    const int code = ui::HighWord(wParam);
    if (code == ui::CBN_DROPDOWN) Fill();
    // Doesn't empty the list: if CBN_SELENDOK came after it, Choose would find no surveys.
    if (code == ui::CBN_CLOSEUP) ReturnFocus();
    if (code == ui::CBN_SELENDOK) Choose();
    if (code == ui::CBN_SELENDCANCEL) Empty();
    return 0;
  }
  // Until the list exists there is nothing to fit. It gets the width right of the label; its
  // height includes the part that drops down.
  if (message == ui::WM_SIZE && list_) {
    const int left = ui::GetRectInParent(list_).left;
    ui::SetWindowPos(list_, 0, {0, 0, ui::GetClientRect(hwnd()).right - left, kDropped},
                     ui::SWP_NOZORDER | ui::SWP_NOMOVE);
    return 0;
  }
  return Next(message, wParam, lParam);
}

}  // namespace common
