/*
 * Fills the zoom settings into a dialog page and reads them back. Show has to come first: it keeps
 * the page handle, without which Read returns false, and the factor to fall back on. OnCommand
 * enables the input that belongs to the chosen option and returns true when the user has changed
 * something.
 */
#include "common/conflicts/zoom_page.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <string>
#include <utility>

#include "os/numbers.h"
#include "os/text.h"
#include "ui/controls/controls.h"

namespace common {

namespace {

constexpr const char16_t* kPercents[] = {u"200%", u"400%", u"600%", u"800%", u"1000%"};
constexpr const char16_t* kScales[] = {u"50", u"100", u"250", u"500", u"1000"};

// The number that the text begins with; 1 when it begins with none.
int32_t LeadingNumber(const std::u16string& text) {
  const std::string digits = os::ToUtf8(text);
  char* end = nullptr;
  const long value = std::strtol(digits.c_str(), &end, 10);
  // strtol stops at the first character that isn't part of the number, so "400%" gives 400, while
  // "abc" gives 1. Zero and negative numbers pass; the view then keeps the map's scale.
  return end == digits.c_str() ? 1 : static_cast<int32_t>(value);
}

}  // namespace

bool ZoomForm::Checked(int id) const { return ui::IsChecked(ui::GetDlgItem(page_, id)); }

void ZoomForm::EnableInputs() {
  ui::EnableWindow(ui::GetDlgItem(page_, controls_.percent), Checked(controls_.byPercent));
  ui::EnableWindow(ui::GetDlgItem(page_, controls_.scale), Checked(controls_.byScale));
  ui::EnableWindow(ui::GetDlgItem(page_, controls_.factor), Checked(controls_.byFactor));
}

void ZoomForm::Show(ui::HWND page, const ConflictZoomSettings& settings) {
  page_ = page;
  factor_ = NumberEdit(ui::GetDlgItem(page, controls_.factor));
  // What ReadFactor goes back to until a usable number is typed.
  typedFactor_ = settings.relativeScale;
  const std::pair<int, ConflictZoom> options[] = {{controls_.byPercent, ConflictZoom::kPercent},
                                                  {controls_.byScale, ConflictZoom::kFixedScale},
                                                  {controls_.byFactor, ConflictZoom::kRelative}};
  for (const auto& [button, option] : options)
    ui::Check(ui::GetDlgItem(page, button), option == settings.option);
  const auto fill = [&](int id, std::span<const char16_t* const> texts, const std::u16string& text) {
    const ui::HWND box = ui::GetDlgItem(page, id);
    ui::Choices choices(box);
    choices.Clear();
    for (const char16_t* each : texts) choices.Add(each);
    // The text is set by itself, as it needn't be among the choices: 300% is shown, too.
    ui::SetWindowText(box, text);
  };
  fill(controls_.percent, kPercents, os::Digits(settings.percent) + u"%");
  fill(controls_.scale, kScales, os::Digits(settings.fixedScale));
  factor_.Show(settings.relativeScale, 2, true);
  // Last, because it looks at the buttons checked above.
  EnableInputs();
}

// Without a number that can be used the former one comes back.
void ZoomForm::ReadFactor() {
  double factor = 0;
  if (!factor_.Read(&factor)) return;
  // Negative factors pass, since ConflictExtent takes the absolute value: -1.5 shows the same as
  // 1.5.
  if (std::isfinite(factor) && factor != 0) {
    typedFactor_ = factor;
  } else {
    factor_.Show(typedFactor_, 2, true);
  }
}

bool ZoomForm::Read(ConflictZoomSettings* settings) {
  if (!page_) return false;
  // Only the chosen option's number is written; the other fields of `settings` keep theirs.
  if (Checked(controls_.byPercent)) {
    settings->option = ConflictZoom::kPercent;
    settings->percent = LeadingNumber(ui::GetDlgItemText(page_, controls_.percent));
  } else if (Checked(controls_.byScale)) {
    settings->option = ConflictZoom::kFixedScale;
    settings->fixedScale = LeadingNumber(ui::GetDlgItemText(page_, controls_.scale));
  } else if (Checked(controls_.byFactor)) {
    settings->option = ConflictZoom::kRelative;
    // The box may still have the focus, so EN_KILLFOCUS hasn't checked its number yet.
    ReadFactor();
    settings->relativeScale = typedFactor_;
  } else {
    return false;
  }
  return true;
}

bool ZoomForm::OnCommand(int id, int code) {
  const int options[] = {controls_.byPercent, controls_.byScale, controls_.byFactor};
  if (std::ranges::find(options, id) != std::end(options)) {
    if (code != ui::BN_CLICKED) return false;
    EnableInputs();
    return true;
  }
  // Leaving the box checks its number but isn't a change by itself.
  if (id == controls_.factor && code == ui::EN_KILLFOCUS) ReadFactor();
  return (id == controls_.factor && code == ui::EN_CHANGE) ||
         ((id == controls_.percent || id == controls_.scale) &&
          (code == ui::CBN_SELCHANGE || code == ui::CBN_EDITCHANGE));
}

}  // namespace common
