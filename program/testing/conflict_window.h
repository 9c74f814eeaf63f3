// The windows that step through conflicts, and the commands of the menu "Survey" that open them.
#pragma once

#include "program/testing/form_oracles.h"

namespace program::oracles {

// Chooses a command of the menu "Survey" and fills in its dialog. False: nobody can do that now.
inline bool RunSurveyCommand(Person& person, std::initializer_list<const char16_t*> items,
                             const std::function<void()>& fillIn) {
  constexpr std::size_t kSurvey = 4;
  bool isOpen = false;
  for (const char16_t* item : items) person.Then([&person, item] { person.ChooseItem(item); });
  person.Then([&] {
    isOpen = ui::OpenMenuTexts().empty();
    isOpen ? fillIn() : person.LeaveMenu();
  });
  person.OpenMenu(kSurvey);
  person.DropPlans();
  return isOpen && !person.answers();
}

// Its text, the buttons' pictures, and the map around the conflict.
class ConflictWindow {
 public:
  ConflictWindow(Person& person, std::u16string_view title)
      : person_(person), window_(person.driver.Find(title)) {
    for (const ui::HWND child : ui::ChildWindows(window_)) {
      const bool isButton = ui::SendMessage(child, ui::WM_GETDLGCODE) & ui::DLGC_BUTTON;
      if (isButton && ui::GetWindowText(child).empty()) steps_.push_back(child);
    }
  }
  // What it says of so many conflicts; empty: the right thing.
  std::string Wrong(int32_t count, const std::string& countText) const {
    Lines texts;
    Read(window_, "", &texts);
    const auto has = [&](const std::string& end) {
      return std::ranges::any_of(texts, [&](const std::string& text) { return text.ends_with(end); });
    };
    const bool saysNone = has("All conflicts solved") || has("All conflicts solved!");
    if (window_ && saysNone == (count == 0) && has(": " + countText) && has(" (off): Solved") == saysNone)
      return {};
    return "A window of conflicts doesn't say that there are " + std::to_string(count) + ":" +
           Difference(texts, {});
  }
  void StepTo(int32_t index) {
    constexpr std::size_t kFirst = 0, kNext = 2;
    if (steps_.size() < 4) return;
    person_.driver.Click(steps_[kFirst]);
    for (; index > 0; --index) person_.driver.Click(steps_[kNext]);
  }

 private:
  Person& person_;
  ui::HWND window_;
  std::vector<ui::HWND> steps_;
};

// Where a window of conflicts takes it. The map's pixels aren't square to the metre.
inline bool IsInTheMiddle(Person& person, const com::Ref<ISurveyObject>& point) {
  constexpr double kNear = 3;  // pixels
  const auto place = actions::PlaceOf(person, point);
  return place && Distance(*place, ui::GetClientRect(person.editor().mapWindow()).Center()) < kNear;
}

}  // namespace program::oracles
