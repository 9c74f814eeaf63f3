// What must hold of forms, whoever works in them.
#pragma once

#include <cmath>

#include "idl/linework.h"
#include "idl/stationwork.h"
#include "program/testing/random_actions.h"
#include "program/testing/screen.h"
#include "program/testing/step_rules.h"
#include "program/testing/workspace_contents.h"

namespace program::oracles {

// Lists and forms say so while something typed waits in them.
inline bool HoldsTyped(ui::HWND window) {
  return ui::SendMessage(window, ui::EM_CANUNDO) || std::ranges::any_of(ui::ChildWindows(window), HoldsTyped);
}

inline std::string FormIsAsOpenedAnew(Person& person) {
  Form form(person);
  Lines before, after;
  std::vector<uint32_t> pictureBefore, pictureAfter;
  const auto look = [&](Lines* lines, std::vector<uint32_t>* picture) {
    person.driver.MoveTo(person.mainWindow.statusBar().hwnd(), {5, 5});
    for (int i = 0; i < 2; ++i) {  // leaving a field may lead to a question, and that to another form
      ui::SetFocus(person.editor().mapWindow());
      person.driver.Advance(1000);
    }
    if (!form.IsSeen()) return false;
    Read(form.hwnd(), "", lines);
    person.driver.Picture(picture == &pictureBefore ? "before" : "after");
    *picture = Screen();
    return !HoldsTyped(form.hwnd());
  };
  if (!look(&before, &pictureBefore)) return {};
  // What was typed and refused stays to be corrected, and the form says so.
  const auto state = form.State();
  const auto [editing, data] = state;
  const com::Ref<ISurveyObject> object = form.StoredObject();
  if (!object || editing != voskSurveyObjectEditingInSync || data == voskSurveyObjectDataIncomplete ||
      data == voskSurveyObjectDataIncorrect)
    return {};
  const ui::Rect place = ui::GetWindowRect(form.hwnd());
  form.Show(object);
  if (!look(&after, &pictureAfter) || form.State() != state) return {};
  const auto [first, other] = std::ranges::mismatch(before, after);
  if (first != before.end() || other != after.end()) {
    const std::string& line =
        first != before.end() ? *first : *other;  // each control is a failure of its own
    return "A form opened anew says something else at" + line.substr(0, line.find(':')) + ":" +
           Difference(before, after);
  }
  if (ui::GetWindowRect(form.hwnd()) != place) return {};  // one was scrolled
  const ui::Rect part = DifferentPart(pictureBefore, pictureAfter, form.hwnd());
  return part.Empty() ? "" : "The form looks different when it is opened anew:" + TextOf(part);
}

// Whoever corrects one value changes no other one that people have entered, in sight or not.
class OneCorrection {
 public:
  explicit OneCorrection(Person& person) {
    person.editor().application().editor().get_EditWorkspace(workspace_.Out());
    if (workspace_) steps_ = StepLog(workspace_).Steps();
  }
  std::string Wrong() const {
    if (!workspace_) return {};
    const StepLog log(workspace_);
    if (log.IsInStep() || log.Steps() != steps_ + 1) return {};  // something else was done, too
    std::set<std::string> columns = StepCheck(log).ChangedColumns();
    // "M0" and its shares "Qxx" to "Qzz" are one accuracy: who corrects the place's keeps the height's.
    if (columns.contains("M0")) std::erase_if(columns, [](const auto& one) { return one.starts_with("Q"); });
    std::string text;
    for (const std::string& column : columns) text += " " + column;
    return columns.size() < 2 ? "" : "One value was corrected, and others have changed with it:" + text;
  }

 private:
  com::Ref<IHostWorkspace> workspace_;
  std::size_t steps_ = 0;
};

// In the list of what was measured from a station, or in another one of its form.
inline std::string CorrectedCellChangesAlone(Person& person) {
  constexpr int kTries = 8;
  Form form(person);
  com::Ref<ISurveyObject> station;
  std::vector<ui::HWND> windows;
  if (!person.editor().application().editor().editing()) return {};
  for (int i = 0; i < kTries && !station.As<ITacmoComputation>(); ++i)
    station = actions::AnyObject(person, voskSurveySOComputation);
  if (!station.As<ITacmoComputation>()) return {};
  form.Show(station);
  if (person.chance.Below(4)) person.Key('M', {ui::VK_MENU});
  if (person.answers() || !form.IsSeen() || HoldsTyped(form.hwnd())) return {};
  Person::Collect(form.hwnd(), &windows);
  std::erase_if(windows,
                [](ui::HWND window) { return !IsList(window) || ui::FindHandler<ui::ListView>(window); });
  if (windows.empty()) return {};
  const ui::HWND list = person.chance.Of(windows);
  const auto grid = com::Query<IUltraGrid>(ui::FindHandler<ui::ControlHost>(list)->control());
  int32_t rows = 0, columns = 0;
  grid->get_RowCount(&rows);
  grid->get_ColumnCount(&columns);
  ui::SetFocus(ui::GetFirstChild(list));
  grid->SetActiveCell(person.chance.Below(rows), person.chance.Below(columns), VARIANT_TRUE);
  const OneCorrection correction(person);
  person.Key(ui::VK_F2);
  if (!(ui::SendMessage(ui::GetFocus(), ui::WM_GETDLGCODE) & ui::DLGC_HASSETSEL)) return {};
  person.Key(ui::VK_END);
  person.Key(ui::VK_BACK);
  person.Type(os::Digits(person.chance.Below(10)));
  person.Key(person.chance.OneIn(2) ? ui::VK_TAB : ui::VK_RETURN);
  person.Key('G', {ui::VK_MENU});  // a row is stored when it is left, or the page
  return person.answers() ? "" : correction.Wrong();
}

// The distance between stations along a line is kept by these. Without a line there are none.
inline bool KeepsNoDistance(const com::Ref<ISurveyObject>& object) {
  const auto stationing = object.As<ICOGOStationAndOffset>();
  int32_t stations = 0;
  return stationing && SUCCEEDED(stationing->get_SegmentCount(&stations)) && stations == 0;
}

// A number that somebody corrects is still there when its object is shown again, whichever way he has left
// the field; or he was asked about it.
inline std::string CorrectedNumberStays(Person& person) {
  constexpr void (*kWays[])(Person&) = {
      [](Person& by) { by.Key(ui::VK_TAB); },
      [](Person& by) { by.Key(ui::VK_RETURN); },
      [](Person& by) { by.EnterField(); },
      [](Person& by) { by.Choose(3, {u"Save Edits"}); },
      [](Person& by) {
        by.Then([&by] { by.ChooseItem(u"XY-Point"); });
        by.Press(u"New");
        by.DropPlans();  // a question is answered by chance
      },
      [](Person& by) {
        by.Press(by.chance.OneIn(2) ? u"Select Survey Object" : u"&Select Features");
        by.Click(by.editor().mapWindow(), actions::AnyPlace(by));
      },
      actions::Compute,
      actions::PressExplorerButton,
      actions::PressAccessKey};
  Form form(person);
  if (!person.editor().application().editor().editing()) return {};
  if (person.chance.OneIn(2) || !form.IsSeen()) actions::OpenForm(person);
  const com::Ref<ISurveyObject> object = form.StoredObject();
  std::vector<ui::HWND> fields;
  if (object && form.IsSeen()) Person::Collect(form.hwnd(), &fields);
  std::erase_if(fields, [](ui::HWND field) {
    VARIANT_BOOL readOnly = VARIANT_TRUE;
    const std::u16string text = ui::GetWindowText(field);
    const auto number = Form::ControlAround(field).As<IUOMControl>();
    return !(ui::SendMessage(field, ui::WM_GETDLGCODE) & ui::DLGC_HASSETSEL) || text.empty() ||
           text.find_first_not_of(u"0123456789.") != text.npos || text.back() == u'.' || !number ||
           FAILED(number->get_ReadOnly(&readOnly)) || readOnly ||
           ui::WindowFromPoint(ui::ClientToScreen(field, ui::GetClientRect(field).Center())) != field;
  });
  if (fields.empty()) return {};
  const ui::HWND field = person.chance.Of(fields);
  std::u16string text = ui::GetWindowText(field);
  text.back() = text.back() == u'5' ? u'4' : u'5';
  const OneCorrection correction(person);
  person.Click(field, ui::GetClientRect(field).Center());
  person.Key('A', {ui::VK_CONTROL});
  person.Type(text);
  if (person.answers() || !ui::IsWindow(field)) return {};
  if (ui::GetWindowText(field) != text)
    return "A field doesn't take what is typed: " + os::ToUtf8(text + u", " + ui::GetWindowText(field));
  person.chance.Of(kWays)(person);
  if (person.answers() || HoldsTyped(form.hwnd())) return {};
  // All stations may follow one distance.
  if (const std::string wrong = correction.Wrong(); !wrong.empty() && !object.As<ICOGOStationAndOffset>())
    return wrong;
  form.Show(object);
  if (person.answers() || !ui::IsWindow(field) || !ui::IsReachable(field) || KeepsNoDistance(object))
    return {};
  const std::string typed = os::ToUtf8(text), now = os::ToUtf8(ui::GetWindowText(field));
  if (typed.starts_with(now + ".")) return {};  // a fraction of degrees has become minutes
  return std::strtod(now.c_str(), nullptr) == std::strtod(typed.c_str(), nullptr)
             ? ""
             : "A number was corrected, and another one is there: " + typed + ", " + now;
}

// Whoever measures and computes moves no place that somebody has entered.
inline std::string MeasuringLeavesEnteredPlaces(Person& person) {
  const auto entered = [&] {
    Lines lines = WorkspaceContents::Of(person.document.WithExtension(u".gdb"));
    std::erase_if(lines,
                  [](const std::string& line) { return !line.ends_with(WorkspaceContents::kEntered); });
    return lines;
  };
  if (!person.editor().application().editor().editing()) return {};
  ui::SetFocus(person.editor().mapWindow());  // what was typed is stored
  person.driver.Idle();
  const Lines before = entered();
  actions::Measure(person, nullptr);
  if (person.answers()) return {};  // somebody wanted it so
  const Lines after = entered();
  return std::ranges::includes(after, before)
             ? ""
             : "Measuring has changed an entered place:" + Difference(before, after);
}

// Where a point lies, its row in a list, its form and the map say the same.
inline std::string ListFormAndMapAgree(Person& person, const com::Ref<ISurveyObject>& point) {
  constexpr double kGrid = 0.002;  // metres; the map's coordinates are rounded
  Form form(person);
  com::Ref<ISurvey> survey;
  com::Ref<IHostGeometry> shape;
  Lines texts;
  std::string row;
  form.Show(point, voskSurveyRSViewList);
  const auto* list = host::testing::FindIn<ui::ListView>(person.mainWindow.middle().hwnd());
  if (!point || person.answers() || !list || list->RowCount() != 1) return {};
  std::vector<std::string> numbers;  // with their units
  for (int column = 0; column < list->ColumnCount(); ++column) {
    const std::string text = os::ToUtf8(list->Text(0, column));
    row += text + "|";
    if (column > 1 && (text.ends_with(" m") || text.ends_with(" ft")))  // behind project and name
      numbers.push_back(text.substr(0, text.find(' ')));
  }
  form.Show(point);
  person.Key('G', {ui::VK_MENU});
  if (person.answers() || !form.IsSeen() || HoldsTyped(form.hwnd())) return {};
  Read(form.hwnd(), "", &texts);
  for (const std::string& number : numbers) {
    if (std::ranges::none_of(texts, [&](const std::string& text) { return text.ends_with(": " + number); }))
      return "A list says something else than the form: " + row + Difference(texts, {});
  }
  point->get_Survey(survey.Out());
  const common::SurveyPlane plane(survey);
  point.As<IGraphicsObject>()->get_GeometryCopy(shape.Out());
  const auto shown = plane.PositionOf(shape.As<IHostPoint>().get()),
             stored = plane.PositionOf(point.As<IKVPoint>());
  if (shown && stored && common::Distance(*shown, *stored) > kGrid)
    return "The map shows a point elsewhere than its form: " + row;
  return {};
}

inline std::string ListFormAndMapAgree(Person& person) {
  return ListFormAndMapAgree(person, actions::AnyObject(person, voskSurveySOSurveyPoint));
}

// ---- the map and the form

struct Target {
  com::Ref<ISurveyObject> point;  // null: nothing is there
  ui::Point at;
};
inline double Distance(ui::Point a, ui::Point b) { return std::hypot(a.x - b.x, a.y - b.y); }

// Points that can be clicked, each far enough from all others, and at last a place without any.
inline std::vector<Target> PlacesToClick(Person& person) {
  constexpr int kApart = 25, kMargin = 10, kSlip = 3;
  const ui::HWND map = person.editor().mapWindow();
  const ui::Rect room = ui::GetClientRect(map).Inflate(-kMargin, -kMargin);
  std::vector<Target> all, apart;
  for (const com::Ref<ISurveyObject>& point : actions::AllPoints(person)) {
    if (const auto place = actions::PlaceOf(person, point)) all.push_back({point, *place});
  }
  all.push_back({nullptr, {person.chance.Below(room.right), person.chance.Below(room.bottom)}});
  for (const Target& place : all) {
    const auto isNear = [&](const Target& other) {
      return &other != &place && Distance(other.at, place.at) < kApart;
    };
    // Hands slip, and the computation log may lie above the map.
    const auto isSeen = [&](int by) {
      return ui::WindowFromPoint(ui::ClientToScreen(map, place.at + ui::Point{by, by})) == map &&
             ui::WindowFromPoint(ui::ClientToScreen(map, place.at + ui::Point{by, -by})) == map;
    };
    if (room.Contains(place.at) && isSeen(kSlip) && isSeen(-kSlip) && std::ranges::none_of(all, isNear))
      apart.push_back(place);
  }
  return apart;
}

// Lines that hardly meet.
inline bool LieInLine(ui::Point a, ui::Point b, ui::Point middle) {
  constexpr double kFlat = 0.5;  // of the angle's sine
  const ui::Point to = a - middle, from = b - middle;
  return std::abs(to.x * from.y - to.y * from.x) < kFlat * Distance(a, middle) * Distance(b, middle);
}

inline com::Ref<ISurveyObject> PointNamed(Person& person, std::u16string_view name) {
  for (const com::Ref<ISurveyObject>& point : actions::AllPoints(person)) {
    com::String its;
    point.As<IKVPoint>()->get_Name(its.Out());
    if (its == name) return point;
  }
  return nullptr;
}

// Constructs the point that lies where is clicked: each field takes what it needs from there. Keys go into
// the form after each click.
inline std::string ClicksLeadToWhatIsClicked(Person& person) {
  struct Kind {
    const char16_t* name;
    std::size_t points;  // that it starts from
    bool turns = false;  // by an angle, from a reference
  };
  constexpr Kind kKinds[] = {
      {u"Dir-Dist", 1}, {u"Delta XY", 1}, {u"Dir-Dir-Inter", 2}, {u"Defl-Ang", 1, true}};
  constexpr int kMostFields = 10;
  constexpr double kNear = 15;  // pixels: the pointer snaps, and hands slip
  const Kind kind = person.chance.Of(kKinds);
  const ui::HWND map = person.editor().mapWindow();
  const std::u16string name = u"Z" + os::Digits(person.chance.Below(100000));
  double snaps = 0;  // so far, in whatever unit
  Form form(person);
  host::HostEditor& editor = person.editor().application().editor();
  if (!editor.editing() || PointNamed(person, name)) return {};
  const com::Ref<IUnknown> session(editor.Unknown());
  if (FAILED(session.As<IHostEditorSnapping>()->get_SnapTolerance(&snaps)) || snaps > kNear) return {};
  if (!actions::BeginNew(person, kind.name)) return {};
  std::vector<Target> places = PlacesToClick(person);  // the form may have taken some of the map
  if (form.StoredObject() || !form.IsInHand() || places.size() <= kind.points) return {};
  const ui::Point target = person.chance.OneIn(2) ? places.back().at : person.chance.Of(places).at;
  std::erase_if(places, [&](const Target& place) { return !place.point || place.at == target; });
  if (places.size() < 2) return {};
  std::ranges::rotate(places, places.begin() + person.chance.Below(static_cast<int>(places.size())));
  const ui::Point start = places[0].at, other = places[1].at;
  if (kind.points > 1 && LieInLine(start, other, target)) return {};
  if (kind.turns && 2 * Distance(start, other) < Distance(start, target)) return {};
  std::size_t named = 0;
  // The layer may be hidden.
  for (std::size_t i = 0; i < kind.points; ++i) {
    person.driver.MoveTo(map, places[i].at);
    if (!common::IsSameSurveyObject(form.AtPointer(), places[i].point)) return {};
  }
  ui::HWND last = 0;
  for (int field = 0; field < kMostFields; ++field) {
    const com::Ref<IUnknown> control = Form::ControlAround(form.Field());
    if (person.answers() || !form.IsSeen()) return {};
    if (!form.Field()) return "Keys don't go into the form after a click on the map.";
    const auto unit = Form::UnitOf(control);
    const bool again = last == form.Field();  // of an angle both legs are clicked
    if (again && unit != voskSurveyUOMAngle) return "A click on the map was lost.";
    last = form.Field();
    if (control.As<ISurveyObjectIdent>()) {
      if (named == kind.points) break;
      person.Click(map, places[named++].at);
    } else if (unit) {
      const bool isReference = unit == voskSurveyUOMDirection || (unit == voskSurveyUOMAngle && !again);
      person.Click(map, kind.turns && isReference ? other : target);
    } else {
      person.Key(ui::VK_TAB);
    }
  }
  person.Type(name);
  person.Key(ui::VK_TAB);
  if (person.answers()) return {};
  const com::Ref<ISurveyObject> made = PointNamed(person, name);
  if (!made) return "A point constructed by clicks isn't there.";
  const auto place = actions::PlaceOf(person, made), from = actions::PlaceOf(person, places[0].point);
  if (!place || !from) return "A point constructed by clicks has no place.";
  const ui::Point moved = *from - places[0].at;  // with the map
  return Distance(*place, target + moved) < kNear ? ""
                                                  : "A point constructed by clicks lies elsewhere: " +
                                                        TextOf({place->x, place->y, target.x, target.y});
}

}  // namespace program::oracles
