// Points whose coordinates disagree are listed, with the places that their forms tell.
#pragma once

#include "program/testing/conflict_window.h"
#include "program/testing/step_log.h"

namespace program::oracles {

// Of points in the only project, by more than the limit that the dialog begins with, at least and at most:
// units may be feet.
inline std::pair<std::set<std::string>, std::set<std::string>> Disagreeing(const StepLog& data) {
  // A point that differs by 0.2 goes into the second set alone: the window may list it or leave it
  // out. One that differs by 0.6 is in both sets and has to be listed.
  constexpr double kSurely = 0.5, kPerhaps = 0.09;
  constexpr int64_t kOther = 3;  // role; the others are current
  std::pair<std::set<std::string>, std::set<std::string>> names;
  std::map<int64_t, Row> coordinates;
  std::map<int64_t, std::vector<const Row*>> ofPoints;
  // A value that isn't a double, such as a missing one, becomes NaN. The comparison with `most` is
  // then false, so it adds no difference.
  const auto value = [](const Row& row, const char* column) {
    const double* number = std::get_if<double>(&row.at(column));
    return number ? *number : std::nan("");
  };
  // Kept by name, since `ofPoints` holds pointers to these rows until the end.
  const std::vector<Row> relations = data.Rows(data.TableLike("SP2CR"));
  for (const Row& row : data.Rows(data.TableLike("__Coordinate"))) coordinates[Number(row, "SDB_OID")] = row;
  for (const Row& relation : relations) ofPoints[Number(relation, "CompOID")].push_back(&relation);
  for (const Row& point : data.Rows(data.TableLike("__Point"))) {
    double most = 0;
    for (const Row* one : ofPoints[Number(point, "SDB_OID")]) {
      for (const Row* other : ofPoints[Number(point, "SDB_OID")]) {
        const Row &a = coordinates[Number(*one, "PartOID")], &b = coordinates[Number(*other, "PartOID")];
        // `one` has to be a current coordinate and `other` an active one; if `other` has the other
        // role, it must also be included in the mean. The loops take each pair both ways round, so
        // it counts if either order passes. Two coordinates of the other role aren't compared, and
        // a coordinate paired with itself gives 0.
        if (Number(*one, "PartRole") == kOther || !Number(*other, "PartActive") ||
            (Number(*other, "PartRole") == kOther && !Number(b, "IncludeInMean")))
          continue;
        for (const char* axis : {"SDB_X", "SDB_Y"}) {
          const double difference = std::abs(value(a, axis) - value(b, axis));
          // The axes count separately, not the distance: 0.4 in X and 0.4 in Y leave 0.4, which is
          // under `kSurely`, though the places are 0.57 apart.
          if (difference > most) most = difference;
        }
      }
    }
    const std::string name = std::get<std::string>(point.at("Name"));
    if (most > kSurely) names.first.insert(name);
    if (most > kPerhaps) names.second.insert(name);
  }
  return names;
}

// The window names one point after the other, with its coordinates.
class DisagreeingPoints {
 public:
  explicit DisagreeingPoints(Person& person)
      : person_(person), window_(person.driver.Find(u"Coordinate out of Tolerance")) {}

  void Press(std::u16string_view button) {
    for (const ui::HWND child : ui::ChildWindows(window_)) {
      if (ui::GetWindowText(child) == button) return person_.driver.Click(child);
    }
  }
  // Without the prefix that its project may have; empty: there is none.
  std::string Name() const {
    const std::string name = window_ ? Field(window_) : "";
    // "P1 CP7" becomes "CP7". Without a space, `find` gives `npos`, and adding 1 wraps it to 0, so
    // the whole name stays.
    return name.substr(name.find(' ') + 1);
  }
  // By the menu of its second coordinate.
  void GoToPoint() {
    constexpr ui::Point kSecondRow = {60, 50};
    std::vector<ui::HWND> controls;
    Person::Collect(window_, &controls);
    const auto grid = std::ranges::find_if(controls, IsList);
    if (grid == controls.end()) return;
    // Planned before the click, because the menu is answered while it is open. What wasn't used is
    // dropped afterwards, so that no later menu gets it.
    person_.Then([this] { person_.ChooseItem(u"GoTo Point"); });
    person_.driver.RightClick(*grid, kSecondRow);
    person_.DropPlans();
  }
  // Easting and northing of the current one, as they are written there.
  std::vector<std::string> Place() const {
    Lines texts;
    std::vector<std::string> numbers;
    Read(window_, "", &texts);
    for (const std::string& text : texts) {
      // The row wanted has three empty cells in front. The 5 characters of the mark are skipped,
      // so "x: |||10.5 m|20.5 m" gives "10.5" and "20.5".
      const std::size_t at = text.find(": |||");
      if (at == text.npos) continue;
      std::istringstream cells(text.substr(at + 5));
      for (std::string cell; std::getline(cells, cell, '|');)
        numbers.push_back(cell.substr(0, cell.find(' ')));
    }
    return numbers;
  }

 private:
  // What stands in the first field.
  static std::string Field(ui::HWND window) {
    // Goes into each child before the next one. A field found directly here ends the search even
    // if it is empty; an empty result from deeper down lets it go on.
    for (const ui::HWND child : ui::ChildWindows(window)) {
      if (ui::SendMessage(child, ui::WM_GETDLGCODE) & ui::DLGC_HASSETSEL)
        return os::ToUtf8(os::Trim(ui::GetWindowText(child)));
      if (std::string text = Field(child); !text.empty()) return text;
    }
    return {};
  }

  Person& person_;
  ui::HWND window_;
};

inline std::string DisagreeingCoordinatesAreListed(Person& person) {
  Lines question, form;
  bool saysNone = false;
  com::Ref<IHostWorkspace> workspace;
  person.editor().application().editor().get_EditWorkspace(workspace.Out());
  if (!workspace || !actions::DatasetOf(person) ||
      !RunSurveyCommand(person, {u"Benchwise", u"Coordinate Out Of Tolerance..."}, [&] {
        // Read before Return closes the dialog. The message that may follow is planned for before
        // that key, too; if none comes, `saysNone` stays false.
        Read(person.driver.Active(), "", &question);
        person.Then([&] {
          const std::u16string answer = person.driver.Text();
          saysNone = answer.starts_with(u"No Coordinate out of Tolerance") ||
                     answer.starts_with(u"None of these points");
          person.Key(ui::VK_RETURN);
        });
        person.Key(ui::VK_RETURN);
      }))
    return {};
  const StepLog data(workspace);
  // Worked out before "Solved" is pressed, so that the sets belong to what the window shows at
  // first.
  const auto [surely, perhaps] = Disagreeing(data);
  // The sets hold for one project and for a dialog with these three settings as expected.
  // Otherwise the names aren't compared with them, but the other checks still run.
  const bool isAsUsual = data.Rows(data.TableLike("_Surveys")).size() == 1 &&
                         std::ranges::count_if(question, [](const std::string& text) {
                           return text.ends_with("Horizontal Distance Limit [x]") ||
                                  text.ends_with("(Project based) [x]") ||
                                  text.ends_with(": from active network survey");
                         }) == 3;
  DisagreeingPoints window(person);
  const std::string first = window.Name();
  const std::vector<std::string> place = window.Place();
  std::set<std::string> listed;
  // Has to come before the loop, while the window still shows the first point; `first` and `place`
  // are compared with the form that opens.
  if (!first.empty()) window.GoToPoint();
  // Ends when no name is left or when one comes again: A, B, A lists A and B. Without the second
  // condition, a window that stays at a point would keep this going forever.
  for (std::string name = first; !name.empty() && listed.insert(name).second; name = window.Name())
    window.Press(u"&Solved");
  window.Press(u"Close");
  // Wrong in both cases: it says there are none and lists some, or it lists none and doesn't say
  // so.
  if (saysNone == !listed.empty()) return "It isn't told whether coordinates disagree.";
  // `listed` must lie between the two sets. With A surely and B perhaps, {A} and {A, B} pass,
  // while {B} lacks A and {A, C} has one too many.
  if (isAsUsual && (!std::ranges::includes(listed, surely) || !std::ranges::includes(perhaps, listed)))
    return "Other points are listed than those whose coordinates disagree:" + Difference(listed, surely);
  if (listed.empty()) return {};

  com::String opened;  // points of two projects may have the same name
  if (person.answers()) return {};
  // If the form shows no stored point, `opened` stays empty and differs from `first`, which has a
  // name here.
  if (const auto point = Form(person).StoredObject().As<IKVPoint>()) point->get_Name(opened.Out());
  if (opened != os::FromUtf8(first))
    return "Another point opens than the one whose coordinates disagree: " + first;
  person.Key('G', {ui::VK_MENU});
  if (person.answers() || !Form(person).IsSeen() || HoldsTyped(Form(person).hwnd())) return {};
  Read(Form(person).hwnd(), "", &form);
  for (const std::string& number : place) {
    // Compared as text at the end of a line, so the form has to write a number with the same
    // decimals as the window does.
    if (std::ranges::none_of(form, [&](const std::string& text) { return text.ends_with(": " + number); }))
      return "A point's form says something else than the window of coordinates that disagree: " + number +
             Difference(form, {});
  }
  return {};
}

}  // namespace program::oracles
