// What people do in the map editor, and in the catalog. A new action is one entry of the tables below.
#pragma once

#include "host/catalog_window/catalog_window.h"
#include "idl/fieldstore.h"
#include "idl/gridworks.h"
#include "idl/layerhost.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"
#include "idl/textport.h"
#include "os/files.h"
#include "os/numbers.h"
#include "program/testing/field_book.h"
#include "program/testing/form.h"
#include "program/testing/rounds.h"
#include "textport/testing/text_converter.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tool_bar.h"
#include "ui/controls/tree_view.h"

namespace program {

struct Action {
  const char* name;
  int weight;  // how often, beside the others
  void (*act)(Person&);
};

namespace actions {

// ---- what there is to work with

// Of the first survey layer that shows his own workspace, and the place of that; null: there is none.
inline com::Ref<ISurveyDataset> DatasetOf(Person& person, std::size_t* place = nullptr) {
  const os::Path own = person.document.WithExtension(u".gdb");
  const com::Ref<IHostMap> map = person.editor().application().document().map();
  int32_t layers = 0;
  map->get_LayerCount(&layers);
  for (int32_t i = 0; i < layers; ++i) {
    com::Ref<IHostLayer> layer;
    com::Ref<ISurveyDataset> dataset;
    com::Ref<IHostWorkspace> workspace;
    com::String path;
    map->get_Layer(i, layer.Out());
    if (const auto surveys = layer.As<ISurveyLayer>()) surveys->get_SurveyDataset(dataset.Out());
    if (dataset && SUCCEEDED(dataset->GetWorkspace(workspace.Out()))) workspace->get_PathName(path.Out());
    if (os::Path(path.str()) != own) continue;
    if (place) *place = static_cast<std::size_t>(i);
    return dataset;
  }
  return nullptr;
}

inline std::vector<com::Ref<ISurveyObject>> ObjectsIn(ISurveyClass* kind) {
  std::vector<com::Ref<ISurveyObject>> objects;
  com::Ref<IEnumSurveyObject> found;
  if (!kind || FAILED(kind->Search(nullptr, VARIANT_FALSE, found.Out()))) return objects;
  for (com::Ref<ISurveyObject> object; found->Next(object.Out()) == S_OK && object;)
    objects.push_back(object);
  return objects;
}

// Whether it belongs to the project that the toolbar shows.
inline bool IsEdited(Person& person, const com::Ref<ISurveyObject>& object) {
  com::Ref<ISurvey> edited;
  int32_t own = -1, its = -2;
  Form(person).surveys()->get_TargetSurvey(edited.Out());
  if (edited) edited->get_ID(&own);
  object->get_SurveyID(&its);
  return own == its;
}

// Who works beside a colleague mostly opens what is his own.
inline com::Ref<ISurveyObject> AnyObject(Person& person, voskSurveyObjectType type) {
  const auto classes = DatasetOf(person).As<ISurveyClassContainer>();
  com::Ref<ISurveyClass> kind;
  int32_t count = 0;
  if (!classes || FAILED(classes->get_SurveyClassCount(type, &count)) || count == 0) return nullptr;
  classes->get_SurveyClass(type, person.chance.Below(count), kind.Out());
  std::vector<com::Ref<ISurveyObject>> objects = ObjectsIn(kind);
  if (person.isCareful && type != voskSurveySOCompositeMeasurement && person.chance.Below(5))
    std::erase_if(objects, [&](const auto& object) { return !IsEdited(person, object); });
  return objects.empty() ? nullptr : person.chance.Of(objects);
}

inline std::vector<com::Ref<ISurveyObject>> AllPoints(Person& person) {
  com::Ref<ISurveyClass> points;
  const auto classes = DatasetOf(person).As<ISurveyClassContainer>();
  if (classes) classes->get_SurveyClassByName(com::String(u"Point").get(), points.Out());
  return ObjectsIn(points);
}

// On the map: a survey point, or just somewhere.
inline ui::Point AnyPlace(Person& person) {
  const ui::Rect room = ui::GetClientRect(person.editor().mapWindow());
  const ui::Point somewhere = {person.chance.Below(room.right), person.chance.Below(room.bottom)};
  if (person.chance.OneIn(3)) return somewhere;
  const std::vector<com::Ref<ISurveyObject>> points = AllPoints(person);
  const auto place = points.empty() ? std::nullopt : PlaceOf(person, person.chance.Of(points));
  return place && room.Contains(*place) ? *place : somewhere;
}

// ---- forms

inline void FillIn(Person& person) {
  if (person.chance.OneIn(2)) person.EnterField();
  for (int fields = 1 + person.chance.Below(6); fields > 0; --fields) {
    person.TypeSomething();
    person.PressKey();
  }
}

inline void OpenForm(Person& person) {
  constexpr voskSurveyObjectType kTypes[] = {voskSurveySOComputation, voskSurveySOComputation,
                                             voskSurveySOSurveyPoint, voskSurveySOSurveyPoint,
                                             voskSurveySOAny,         voskSurveySOCompositeMeasurement};
  Form(person).Show(AnyObject(person, person.chance.Of(kTypes)));
}

// By the menu of the button "New". What waits in the form before is given up. False: the project has no such
// objects, or the bar isn't there.
inline bool BeginNew(Person& person, const char16_t* kind) {
  bool isOffered = false;
  person.Then([&] {
    isOffered = true;
    person.ChooseItem(kind);
  });
  person.Then([&] {
    isOffered = ui::OpenMenuTexts().empty();
    isOffered ? person.Key('Y', {ui::VK_MENU}) : person.LeaveMenu();
  });
  person.Press(u"New");
  person.DropPlans();
  return isOffered;
}

inline void Compute(Person& person) {
  constexpr const char16_t* kWhat[] = {u"Compute", u"Compute", u"Compute Dependent", u"Compute Parents",
                                       u"Compute Survey Network"};
  person.Choose(4, {u"Benchwise", person.chance.Of(kWhat)});
}

// "Compute", "Show List" and others above the form, right after it was opened, too.
inline void PressExplorerButton(Person& person) {
  constexpr int kWidth = 24, kCount = 12;
  const auto* bar = host::testing::FindIn<ui::ToolBar>(person.mainWindow.middle().hwnd());
  if (bar) person.Click(bar->hwnd(), {kWidth * person.chance.Below(kCount) + kWidth / 2, kWidth / 2});
}

// The page "Setup", the field "Easting": whatever has such a letter.
inline void PressAccessKey(Person& person) {
  person.Key(static_cast<ui::UINT>('A' + person.chance.Below(26)), {ui::VK_MENU});
}

// Whatever stands there, finished or not. Keys go on at once.
inline void LeaveField(Person& person) {
  constexpr void (*kWays[])(Person&) = {
      [](Person& by) { by.Key(ui::VK_TAB); },
      [](Person& by) { by.Key(ui::VK_TAB, {ui::VK_SHIFT}); },
      [](Person& by) { by.Key(ui::VK_RETURN); },
      [](Person& by) { by.Key(ui::VK_ESCAPE); },
      [](Person& by) { by.EnterField(); },
      [](Person& by) { by.Click(by.editor().mapWindow(), AnyPlace(by)); },
      [](Person& by) { by.Press(by.chance.OneIn(2) ? u"Undo" : u"Redo"); },
      [](Person& by) { by.Key(by.chance.OneIn(2) ? 'Z' : 'S', {ui::VK_CONTROL}); },
      [](Person& by) { by.Choose(3, {by.chance.OneIn(2) ? u"Save Edits" : u"Stop Editing"}); },
      [](Person& by) { by.Press(by.chance.OneIn(2) ? u"Select Survey Object" : u"&Select Features"); },
      Compute,
      OpenForm,
      PressExplorerButton,
      PressAccessKey};
  if (person.chance.OneIn(4)) OpenForm(person);
  if (person.chance.Below(3)) person.EnterField();
  person.TypeHalf();
  person.chance.Of(kWays)(person);
  if (person.chance.OneIn(2)) person.Type(person.Number());
}

// By the mouse, at what is pointed at, or by its key, for what has the focus.
inline void UseContextMenu(Person& person) {
  std::vector<ui::HWND> windows;
  if (person.chance.OneIn(3)) OpenForm(person);
  Person::Collect(person.mainWindow.middle().hwnd(), &windows);
  const ui::HWND window = person.chance.Of(windows);
  const ui::Rect room = ui::GetClientRect(window);
  const ui::Point at = {person.chance.Below(room.right), person.chance.Below(room.bottom)};
  if (person.chance.OneIn(2)) return person.RightClick(window, at);
  if (person.chance.OneIn(2)) person.Click(window, at);
  person.chance.OneIn(2) ? person.Key(ui::VK_APPS) : person.Key(ui::VK_F10, {ui::VK_SHIFT});
}

// A slip in a name, a place, a sight or a limit: the last digit becomes another one.
inline void CorrectValue(Person& person) {
  if (person.chance.OneIn(2)) OpenForm(person);
  person.EnterField();
  person.Key(ui::VK_END);
  person.Key(ui::VK_BACK);
  person.Type(os::Digits(person.chance.Below(10)));
  person.Key(person.chance.OneIn(2) ? ui::VK_TAB : ui::VK_RETURN);
}

// Or a network of them. Null: none was found.
inline com::Ref<ISurveyObject> AnyStation(Person& person) {
  for (int tries = 0; tries < 8; ++tries) {
    com::Ref<ISurveyObject> station = AnyObject(person, voskSurveySOComputation);
    if (station.As<ITacmoComputation>()) return station;
  }
  return nullptr;
}

// Another target for a sight, mostly one that the station or network has as well: two names were mixed up.
inline void CorrectTarget(Person& person) {
  Form form(person);
  com::Ref<IEnumSurveyObject> own;
  std::vector<com::Ref<ISurveyObject>> points;
  std::vector<ui::HWND> windows;
  const com::Ref<ISurveyObject> station = AnyStation(person);
  const auto relations = station.As<IRelsEdit>();
  if (!station ||
      FAILED(relations->get_ModRelObjects(voskSurveySOSurveyPoint, voskSurveyAllRoles, own.Out())))
    return;
  for (com::Ref<ISurveyObject> point; own->Next(point.Out()) == S_OK && point;) points.push_back(point);
  if (points.empty() || person.chance.OneIn(5)) points = AllPoints(person);
  if (points.empty()) return;
  form.Show(station);
  person.Key('M', {ui::VK_MENU});
  Person::Collect(form.hwnd(), &windows);
  for (const ui::HWND window : windows) {
    const auto* host = ui::FindHandler<ui::ControlHost>(window);
    const auto grid = host ? com::Query<IUltraGrid>(host->control()) : nullptr;
    com::String name;
    int32_t rows = 0;
    if (!grid || FAILED(grid->get_RowCount(&rows)) || rows == 0) continue;
    person.chance.Of(points).As<IKVPoint>()->get_Name(name.Out());
    ui::SetFocus(ui::GetFirstChild(window));
    grid->SetActiveCell(person.chance.Below(rows), 0, VARIANT_TRUE);
    person.Type(name.view());
    person.Key(ui::VK_TAB);
    return person.Key('G', {ui::VK_MENU});  // a row is stored when it is left, or the page
  }
}

// In any list of a form: sights, setups, the coordinates of a point and their marks. A row may have a menu.
inline void ChangeCell(Person& person) {
  constexpr ui::UINT kPages[] = {'M', 'S', 'C', 'P'};  // measurements, setups, coordinates, points
  std::vector<ui::HWND> windows, lists;
  Form(person).Show(
      AnyObject(person, person.chance.OneIn(2) ? voskSurveySOSurveyPoint : voskSurveySOComputation));
  if (person.chance.Below(4)) person.Key(person.chance.Of(kPages), {ui::VK_MENU});
  Person::Collect(Form(person).hwnd(), &windows);
  for (const ui::HWND window : windows) {
    const auto* host = ui::FindHandler<ui::ControlHost>(window);
    if (host && com::Query<IUltraGrid>(host->control())) lists.push_back(window);
  }
  if (lists.empty()) return;
  const ui::HWND list = person.chance.Of(lists);
  const auto grid = com::Query<IUltraGrid>(ui::FindHandler<ui::ControlHost>(list)->control());
  int32_t rows = 0, columns = 0;
  if (FAILED(grid->get_RowCount(&rows)) || FAILED(grid->get_ColumnCount(&columns)) || rows * columns == 0)
    return;
  ui::SetFocus(ui::GetFirstChild(list));
  grid->SetActiveCell(person.chance.Below(rows), person.chance.Below(columns), VARIANT_TRUE);
  switch (person.chance.Below(5)) {
    case 0:
      return person.Key(ui::VK_APPS);
    case 1:
      person.Type(person.KnownPoint());
      break;
    case 2:
      person.Type(person.Number());
      break;
    default:
      person.Key(ui::VK_SPACE);  // a mark
  }
  person.Key(person.chance.OneIn(2) ? ui::VK_TAB : ui::VK_RETURN);
}

// Lengths, angles, directions, coordinates or heights, for all forms.
inline void ChooseUnits(Person& person) {
  person.Then([&person] {
    constexpr ui::UINT kWhat[] = {'L', 'A', 'D', 'C', 'H'};
    for (int changes = 1 + person.chance.Below(3); changes > 0; --changes) {
      person.Key(person.chance.Of(kWhat), {ui::VK_MENU});
      for (int steps = person.chance.Below(4); steps >= 0; --steps)
        person.Key(person.chance.OneIn(3) ? ui::VK_UP : ui::VK_DOWN);
    }
    person.Key(ui::VK_RETURN);
  });
  person.Press(u"Options...");
  person.DropPlans();
}

// In the explorer's list, with Del. What others use is refused.
inline void DeleteObject(Person& person) {
  constexpr ui::Point kFirstRow = {30, 30};
  constexpr voskSurveyObjectType kTypes[] = {voskSurveySOSurveyPoint, voskSurveySOComputation,
                                             voskSurveySOComputation, voskSurveySOCompositeMeasurement,
                                             voskSurveySOAny};
  Form(person).Show(AnyObject(person, person.chance.Of(kTypes)), voskSurveyRSViewList);
  const auto* list = host::testing::FindIn<ui::ListView>(person.mainWindow.middle().hwnd());
  if (!list) return;
  person.Click(list->hwnd(), kFirstRow);
  person.Key(ui::VK_DELETE);
}

// With values that mean something, so that something can come of it; or computed too early.
inline void MakeObject(Person& person) {
  person.Press(u"New");
  if (person.chance.OneIn(2)) {
    FillIn(person);
  } else {
    for (int fields = 0; fields < 6; ++fields) {
      person.Type(person.chance.OneIn(2) ? person.KnownPoint() : person.Number());
      person.Key(person.chance.OneIn(2) ? ui::VK_TAB : ui::VK_RETURN);
    }
  }
  if (person.chance.OneIn(3)) Compute(person);
}

// Each field gets what it asks for, typed or clicked, so that constructions succeed.
inline void Construct(Person& person) {
  constexpr int kMostFields = 12;
  constexpr const char16_t* kNumbers[] = {u"5", u"12", u"25", u"45"};  // metres, degrees, or minutes
  const auto near = AnyObject(person, voskSurveySOSurveyPoint).As<ISurveyCoordinate>();
  const bool clicks = person.chance.OneIn(2);
  int coordinates = 0;
  person.Press(u"New");
  for (int field = 0; field < kMostFields; ++field) {
    if (clicks && person.chance.OneIn(2)) {  // the form goes on by itself
      person.Click(person.editor().mapWindow(), AnyPlace(person));
      continue;
    }
    const ui::HWND focus = ui::GetFocus();
    const com::Ref<IUnknown> control = Form::ControlAround(focus);
    if (const auto unit = Form::UnitOf(control)) {
      com::Variant place;
      if (near && unit == voskSurveyUOMPCSCoordinate)
        coordinates++ % 2 ? near->get_Northing(&place) : near->get_Easting(&place);
      person.Type(place.vt == VT_R8 ? os::Digits(std::lround(place.dblVal) + person.chance.Below(20))
                                    : std::u16string(person.chance.Of(kNumbers)));
    } else if (control.As<ISurveyObjectIdent>() && os::Trim(ui::GetWindowText(focus)).empty()) {
      person.Type(person.chance.OneIn(4) ? u"Q" + os::Digits(person.chance.Below(1000))
                                         : std::u16string(person.KnownPoint()));
    }
    person.Key(ui::VK_TAB);
  }
  while (person.chance.OneIn(2)) {  // the result is another point, or none
    person.Key('R', {ui::VK_MENU});
    person.chance.Below(3) ? person.Type(person.KnownPoint()) : person.Key(ui::VK_DELETE);
    person.Key(ui::VK_TAB);
  }
}

// Beside the main one, such as those that show conflicts.
inline void UseOpenWindow(Person& person) {
  for (const ui::HWND window : ui::ChildWindows(0)) {
    if (window != person.mainWindow.hwnd() && ui::IsReachable(window) &&
        ui::WindowThread(window) == ui::CurrentThread())
      return person.ClickIn(window);
  }
}

void ClickMap(Person& person);

// Something that comes between when a long form is filled in.
inline void Disturb(Person& person) {
  constexpr void (*kWhat[])(Person&) = {LeaveField,
                                        ClickMap,
                                        PressAccessKey,
                                        PressExplorerButton,
                                        Compute,
                                        [](Person& by) { by.PressKey(); },
                                        [](Person& by) { by.Press(u"Undo"); }};
  person.chance.Of(kWhat)(person);
}

// Total stations, and what else has a form with many values.
inline void Measure(Person& person, void (*disturb)(Person&)) {
  struct Kind {
    const char16_t* name;
    void (*type)(FieldBook&);
  };
  constexpr Kind kKinds[] = {
      {u"Tacheometry", [](FieldBook& book) { book.TypeStation(true); }},
      {u"Free Station", [](FieldBook& book) { book.TypeStation(false); }},
      {u"Resection", [](FieldBook& book) { book.TypeStation(false); }},
      {u"Traverse (Tacmo Computations)", [](FieldBook& book) { book.TypeTraverse(); }},
      {u"Adjustment", [](FieldBook& book) { book.TypeNetwork(); }},
      {u"Traverse (COGO Advanced Computations)", [](FieldBook& book) { book.TypeCourse(); }},
      {u"Station and Offset", [](FieldBook& book) { book.TypeStationing(); }}};
  const Kind kind = person.chance.Of(kKinds);
  FieldBook book(person, AllPoints(person), disturb);
  if (!book.IsUseful()) return;
  if (!BeginNew(person, kind.name)) return;
  kind.type(book);
  Compute(person);
}
inline void Measure(Person& person) { Measure(person, person.chance.OneIn(2) ? Disturb : nullptr); }

// In the open form of a station: which ones lead to known points.
inline void MarkSights(Person& person) {
  std::vector<ui::HWND> windows;
  person.Key('M', {ui::VK_MENU});
  Person::Collect(Form(person).hwnd(), &windows);
  for (const ui::HWND window : windows) {
    const auto* host = ui::FindHandler<ui::ControlHost>(window);
    const auto grid = host ? com::Query<IUltraGrid>(host->control()) : nullptr;
    int32_t rows = 0;
    if (!grid || FAILED(grid->get_RowCount(&rows))) continue;
    ui::SetFocus(ui::GetFirstChild(window));
    for (int32_t row = 0; row < std::min(rows, 5); ++row) {
      grid->SetActiveCell(row, 1, VARIANT_TRUE);
      if (person.chance.Below(4)) person.Key(ui::VK_SPACE);  // known
    }
    break;
  }
}

// Those that a station rests on are left out, or others are taken; what rests on the station has to follow.
inline void ChangeMarks(Person& person) {
  Form(person).Show(AnyStation(person));
  MarkSights(person);
  Compute(person);
}

// A computation with a setup that there is, perhaps a colleague's: its sights come along.
inline void ComputeWithSetup(Person& person) {
  constexpr const char16_t* kKinds[] = {u"Tacheometry", u"Tacheometry", u"Free Station", u"Resection",
                                        u"Adjustment"};
  com::Ref<ISurveyObject> setup, point;
  com::Ref<IEnumSurveyObject> stations;
  for (int tries = 0; tries < 8 && !setup.As<ITacmoSetup>(); ++tries)
    setup = AnyObject(person, voskSurveySOCompositeMeasurement);
  if (!setup.As<ITacmoSetup>() ||
      FAILED(setup.As<IRelsEdit>()->get_ModRelObjects(voskSurveySOSurveyPoint, voskSurveyAllRoles,
                                                      stations.Out())) ||
      stations->Next(point.Out()) != S_OK || !point || !BeginNew(person, person.chance.Of(kKinds)))
    return;
  person.Key('S', {ui::VK_MENU});
  EnterPoint(person, point, !IsEdited(person, point));
  for (int i = 0; i < 2; ++i) person.Key(ui::VK_TAB);  // the setup is proposed
  MarkSights(person);
  Compute(person);
}

// ---- the map

inline void ClickMap(Person& person) {
  const ui::HWND map = person.editor().mapWindow();
  for (int clicks = 1 + person.chance.Below(4); clicks > 0; --clicks) {
    const ui::Point at = AnyPlace(person);
    switch (person.chance.Below(9)) {
      case 0:
        person.RightClick(map, at);
        break;
      case 1:
        person.DoubleClick(map, at);
        break;
      case 2:
      case 3:
        person.Drag(map, at, AnyPlace(person));
        break;
      case 4:
        person.driver.Wheel(map, at, person.chance.Below(7) - 3);
        break;
      default:
        person.Click(map, at);
    }
    if (person.chance.OneIn(3)) {  // right on
      person.TypeSomething();
      person.PressKey();
    }
  }
}

inline void DrawFeature(Person& person) {
  constexpr const char16_t* kLayers[] = {u"Buildings", u"Trees", u"Roads", u"Plots"};
  person.Choose(3, {u"Target Layer", person.chance.Of(kLayers)});
  person.Press(u"&Draw Features");
  for (int corners = 1 + person.chance.Below(5); corners > 0; --corners)
    person.Click(person.editor().mapWindow(), AnyPlace(person));
  person.Key(ui::VK_F2);
}

// Those in a box, and something is done with them.
inline void UseFeatures(Person& person) {
  constexpr const char16_t* kWhat[] = {
      u"Auto link DorovaVovere",    u"Feature To Computations", u"Link...", u"Show Link Conflicts", u"Unlink",
      u"Update Feature Vertices..."};
  person.Press(u"&Select Features");
  const ui::Point from = AnyPlace(person);
  person.Drag(person.editor().mapWindow(), from, AnyPlace(person));
  if (person.chance.OneIn(4)) {
    person.Key(ui::VK_DELETE);
  } else {
    person.Choose(4, {u"Survey Feature Tools", person.chance.Of(kWhat)});
  }
}

// A tool, and some clicks with it.
inline void UseTool(Person& person) {
  constexpr const char16_t* kTools[] = {u"Select Survey Object",
                                        u"Edit on Map",
                                        u"&Select Features",
                                        u"&Move Vertices",
                                        u"&Identify",
                                        u"&Draw Features",
                                        u"Survey Point Merge Tool",
                                        u"Survey Point Merge Tool"};
  constexpr const char16_t* kFeatureTools[] = {u"Link Tool", u"Unlink Tool", u"Create Points On Vertex"};
  if (person.chance.OneIn(3)) {
    person.Choose(4, {u"Survey Feature Tools", person.chance.Of(kFeatureTools)});
  } else {
    person.Press(person.chance.Of(kTools));
  }
  ClickMap(person);
}

// Two points that are one: the first goes into the second.
inline void MergePoints(Person& person) {
  std::vector<ui::Point> places;
  const ui::Rect room = ui::GetClientRect(person.editor().mapWindow());
  for (const com::Ref<ISurveyObject>& point : AllPoints(person)) {
    const auto place = PlaceOf(person, point);
    if (place && room.Contains(*place)) places.push_back(*place);
  }
  if (places.size() < 2) return;
  const std::size_t first = person.chance.Below(static_cast<int>(places.size()) - 1);
  person.Press(u"Survey Point Merge Tool");
  person.Click(person.editor().mapWindow(), places[first]);
  person.Click(person.editor().mapWindow(), places[first + 1]);
}

// At the left edge; null: it is closed, or the map has no layers.
inline const ui::TreeView* ContentsOf(Person& person) {
  std::vector<ui::HWND> windows;
  Person::Collect(person.mainWindow.middle().hwnd(), &windows);
  for (const ui::HWND window : windows) {
    const auto* tree = ui::FindHandler<ui::TreeView>(window);
    if (tree && tree->FirstChild(0) &&
        ui::GetWindowRect(window).left < ui::GetWindowRect(person.editor().mapWindow()).left)
      return tree;
  }
  return nullptr;
}

// The row of his surveys.
inline ui::Point SurveysIn(Person& person, const ui::TreeView& contents) {
  std::size_t place = 0;
  DatasetOf(person, &place);
  return contents.ItemRect(contents.Children(0)[place], true).Center();
}

// A layer, or one of the projects that the survey layer shows.
inline void SwitchLayer(Person& person) {
  const ui::TreeView* tree = ContentsOf(person);
  if (!tree) return;
  const bool wholeLayer = person.chance.OneIn(2);
  if (wholeLayer) {
    person.Click(tree->hwnd(), tree->ItemRect(person.chance.Of(tree->Children(0)), true).Center());
    return person.Key(ui::VK_SPACE);
  }
  person.Then([&person] {
    person.Turn(u"Survey Projects");
    person.Key(person.chance.OneIn(4) ? 'S' : 'K', {ui::VK_MENU});  // all of them, or one
    for (int rows = person.chance.Below(4); rows > 0; --rows) person.Key(ui::VK_DOWN);
    person.Key(ui::VK_SPACE);
    person.Key(ui::VK_RETURN);
  });
  person.DoubleClick(tree->hwnd(), SurveysIn(person, *tree));
  person.DropPlans();
}

// In the toolbar: where new objects go, or whose network is computed.
inline void ChooseProject(Person& person) {
  std::vector<ui::HWND> windows;
  for (const ui::HWND bar : ui::ChildWindows(person.mainWindow.hwnd())) {
    if (ui::FindHandler<ui::CommandBar>(bar)) Person::Collect(bar, &windows);
  }
  std::erase_if(windows, [](ui::HWND window) { return ui::GetClassName(window) != u"ComboBox"; });
  if (windows.empty()) return;
  const ui::HWND list = person.chance.Of(windows);
  person.Click(list, ui::GetClientRect(list).Center());
  person.Key(person.chance.Below(3) ? ui::VK_HOME : ui::VK_DOWN);  // known points lie in the first one
  person.Key(ui::VK_RETURN);
}

// Also while something is open, as when the desktop's panel appears.
inline void ResizeWindow(Person& person) {
  constexpr int kSteps[] = {-1, 1, -16, 16, -300, 300, -1000, 1000};
  const ui::Rect area = ui::GetWorkArea();
  const int width = area.right + person.chance.Of(kSteps), height = area.bottom + person.chance.Of(kSteps);
  ui::ResizeScreen({std::clamp(width, 640, 2400), std::clamp(height, 480, 1600)});
  person.driver.Idle();
}

inline void ResizePane(Person& person) {
  const ui::HWND middle = person.mainWindow.middle().hwnd();
  const ui::Rect map = ui::GetRectInParent(person.editor().mapWindow());
  const bool left = person.chance.OneIn(2);
  constexpr int kSteps[] = {-1, 1, -16, 16, -100, 100, -1000, 1000};
  const ui::Point border = {left ? map.left - 2 : map.right + 2, map.Center().y};
  person.Drag(middle, border, {border.x + person.chance.Of(kSteps), border.y});
}

// From anywhere to anywhere, with a key on the way: panes, bars, columns, rows, whatever can be taken along.
inline void Drag(Person& person) {
  constexpr ui::UINT kKeys[] = {ui::VK_ESCAPE, ui::VK_ESCAPE, ui::VK_DELETE, ui::VK_TAB, ui::VK_F5};
  std::vector<ui::HWND> windows;
  Person::Collect(person.mainWindow.hwnd(), &windows);
  const auto moveTo = [&](auto how) {
    const ui::HWND window = person.chance.Of(windows);
    const ui::Rect room = ui::GetClientRect(window);
    how(window, ui::Point{person.chance.Below(room.right), person.chance.Below(room.bottom)});
  };
  moveTo([&](ui::HWND window, ui::Point at) { person.driver.Press(window, at); });
  for (int moves = 1 + person.chance.Below(3); moves > 0; --moves) {
    moveTo([&](ui::HWND window, ui::Point at) { person.driver.MoveTo(window, at); });
    if (person.chance.OneIn(3)) person.Key(person.chance.Of(kKeys));
    if (person.chance.OneIn(9)) person.Key('Z', {ui::VK_CONTROL});
  }
  person.driver.Release();
}

// ---- data

// Known points and sights, some with codes; names may be those of others.
inline std::string FieldFile(Chance& chance) {
  const bool village = chance.OneIn(2);  // or one of the sites
  const int north = village ? 5371600 : 3620000, east = village ? 553200 : 484000;
  std::string lines = "23=1112\r\n";
  for (int points = 1 + chance.Below(5); points > 0; --points)
    lines += "5=K" + std::to_string(chance.Below(6)) + "\r\n37=" + std::to_string(north + chance.Below(200)) +
             "\r\n38=" + std::to_string(east + chance.Below(300)) + "\r\n39=21" +
             std::to_string(chance.Below(9)) + "\r\n";
  for (int setups = chance.Below(3); setups > 0; --setups) {
    lines += "2=K" + std::to_string(chance.Below(6)) + "\r\n3=1.5\r\n6=1.6\r\n";
    for (int sights = 1 + chance.Below(5); sights > 0; --sights)
      lines += "5=K" + std::to_string(chance.Below(12)) + (chance.OneIn(2) ? "\r\n4=TREE" : "") +
               "\r\n7=" + std::to_string(chance.Below(400)) +
               ".5\r\n8=100.1\r\n9=" + std::to_string(5 + chance.Below(90)) + ".25\r\n";
  }
  return lines;
}

inline os::Path FieldFilePath() { return com::testing::CaseFolder() / u"field.job"; }

// Names, places and heights.
inline std::string TextFile(Chance& chance) {
  const bool village = chance.OneIn(2);
  std::string lines;
  for (int points = 1 + chance.Below(5); points > 0; --points)
    lines += "K" + std::to_string(chance.Below(12)) + "," +
             std::to_string((village ? 553200 : 484000) + chance.Below(300)) + ".25," +
             std::to_string((village ? 5371600 : 3620000) + chance.Below(200)) + ",21" +
             std::to_string(chance.Below(9)) + ".5\n";
  return lines;
}

// Says what stands in the columns of text files.
inline void MakeTemplate() {
  com::Ref<ISurveyConverter> converter;
  com::Ref<ISurveyFormat> format;
  com::Ref<ISurveyFormatTemplate> made;
  com::Ref<IAsciiImportWizardDefinition> lines;
  int32_t count = 0;
  com::CreateObject(CLSID_AsciiConverter, &converter);
  converter->get_SurveyFormat(format.Out());
  const auto templates = format.As<IFormatTemplateContainer>();
  templates->get_Count(&count);
  if (count > 1) return;  // beside the one for exports
  templates->CreateTemplate(voskSurveyImportTemplate, made.Out());
  made.As<IAsciiFormatTemplate>()->get_AsciiImportWizardDefinition(lines.Out());
  lines.As<IAsciiImportWizardDelimiterDefinition>()->put_DelimitedByComma(VARIANT_TRUE);
  lines->put_LinearUnit(package_testing::Unit(voskSurveySRLengthMeter));
  textport_testing::Converter::SetColumns(lines, {1, 2, 3, 4}, {});
  EXPECT_EQ(templates->AddTemplate(made), S_OK);
}

// By what their converters are called.
enum class FileKind { kJob, kText, kJex };
inline constexpr const char16_t* kConverters[] = {u"Geo", u"Ascii", u"JEX"};
inline constexpr const char16_t *kFirstProject = u"Main", *kSecondProject = u"Fields";

inline void WriteFieldFile(Chance& chance, FileKind kind) {
  if (kind == FileKind::kText) MakeTemplate();
  (void)os::WriteFile(FieldFilePath(), kind == FileKind::kText ? TextFile(chance) : FieldFile(chance));
}

// With that file, by the menu of the survey layer.
inline void Exchange(Person& person, bool import, FileKind kind, const char16_t* project = kFirstProject) {
  constexpr int kMostPages = 5, kChoice = 1;  // on the last one "Next" has no effect
  person.Then([&person] { person.ChooseItem(u"Data"); });
  person.Then(
      [&person, import] { person.ChooseItem(import ? u"Import Survey Data..." : u"Export Survey Data..."); });
  person.Then([&person, import, kind, project] {
    if (!ui::OpenMenuTexts().empty()) return person.LeaveMenu();  // the item is disabled
    const auto next = [&person] { person.Key('N', {ui::VK_MENU}); };
    person.Type(project);
    next();
    person.Type(kConverters[static_cast<int>(kind)]);
    for (int i = 0; i < 2; ++i) person.Key(ui::VK_TAB);
    person.Type(FieldFilePath().text());
    for (int page = 0; page < kMostPages; ++page) {
      next();
      if (!import && page == kChoice) person.Key('M', {ui::VK_MENU});  // measurements, too, or no longer
    }
    person.Key(ui::VK_RETURN);
  });
  const auto* tree = ContentsOf(person);
  if (tree) person.RightClick(tree->hwnd(), SurveysIn(person, *tree));
  person.DropPlans();
}
// What one project has may go into the other.
inline void Exchange(Person& person) {
  const auto project = [&] { return person.chance.Below(3) ? kFirstProject : kSecondProject; };
  const auto kind = static_cast<FileKind>(person.chance.Below(3));
  if (kind == FileKind::kJex || person.chance.OneIn(3)) {
    Exchange(person, false, kind, project());
  } else {
    WriteFieldFile(person.chance, kind);
  }
  Exchange(person, true, kind, project());
}

// Somebody else changes the same data and saves; what is open here has to follow.
void LetColleagueWork(Person& person);
void LetColleagueUseCatalog(Person& person);  // projects and classes get other names, or go

// ---- the catalog

// With the keys, through the tree and the list.
inline void GoToEntry(Person& person) {
  constexpr ui::UINT kKeys[] = {ui::VK_DOWN,  ui::VK_DOWN, ui::VK_DOWN,  ui::VK_RIGHT,
                                ui::VK_RIGHT, ui::VK_LEFT, ui::VK_UP,    ui::VK_END,
                                ui::VK_HOME,  ui::VK_TAB,  ui::VK_RETURN};
  for (int keys = 1 + person.chance.Below(8); keys > 0; --keys) person.Key(person.chance.Of(kKeys));
}

inline void RenameEntry(Person& person) {
  GoToEntry(person);
  person.Key(ui::VK_F2);
  person.TypeSomething();
  person.Key(person.chance.OneIn(4) ? ui::VK_ESCAPE : ui::VK_RETURN);
}

inline void CopyEntry(Person& person) {
  GoToEntry(person);
  person.Key('C', {ui::VK_CONTROL});
  GoToEntry(person);
  person.Key('V', {ui::VK_CONTROL});
}

// From any row of the tree or the list onto one of the tree.
inline void DragEntry(Person& person) {
  constexpr int kRow = 18, kRows = 12, kIn = 60;
  std::vector<ui::HWND> controls;
  Person::Collect(person.mainWindow.middle().hwnd(), &controls);
  std::erase_if(controls, [](ui::HWND control) {
    return !ui::FindHandler<ui::TreeView>(control) && !ui::FindHandler<ui::ListView>(control);
  });
  if (controls.empty()) return;
  person.driver.Press(person.chance.Of(controls), {kIn, kRow * person.chance.Below(kRows) + kRow / 2});
  person.driver.MoveTo(controls.front(), {kIn, kRow * person.chance.Below(kRows) + kRow / 2});
  person.driver.Release();
}

// There may be two of the same data.
inline void OpenDocument(Person& person) {
  if (person.chance.OneIn(3)) {
    person.Then([&person] { person.AnswerFile(); });
    person.Choose(0, {u"Save As..."});
  }
  if (person.chance.OneIn(3)) person.Choose(0, {u"New"});
  person.Then([&person] { person.AnswerFile(); });
  person.Key('O', {ui::VK_CONTROL});
}

}  // namespace actions

inline constexpr Action kActions[] = {
    // The session
    {"start-editing", 6,
     [](Person& person) {  // his own, whatever else is on the map
       person.Choose(3, {u"Start Editing", person.document.WithExtension(u".gdb").text().c_str()});
       person.DropPlans();
     }},
    {"save", 2, [](Person& person) { person.Choose(3, {u"Save Edits"}); }},
    {"stop-editing", 2, [](Person& person) { person.Choose(3, {u"Stop Editing"}); }},
    {"undo", 4,
     [](Person& person) {
       for (int steps = person.chance.Below(4); steps >= 0; --steps) person.Press(u"Undo");
     }},
    {"redo", 2,
     [](Person& person) {
       for (int steps = person.chance.Below(4); steps >= 0; --steps) person.Press(u"Redo");
     }},
    // Forms
    {"new", 8, actions::MakeObject},
    {"construct", 12, actions::Construct},
    {"measure", 6, actions::Measure},
    {"open", 8, actions::OpenForm},
    {"fill-in", 8, actions::FillIn},
    {"leave", 10, actions::LeaveField},
    {"context", 5, actions::UseContextMenu},
    {"correct", 10, actions::CorrectValue},
    {"explorer", 6, actions::PressExplorerButton},
    {"access-key", 4, actions::PressAccessKey},
    {"click", 14, [](Person& person) { person.ClickIn(person.mainWindow.middle().hwnd()); }},
    {"target", 3, actions::CorrectTarget},
    {"marks", 3, actions::ChangeMarks},
    {"cell", 6, actions::ChangeCell},
    {"units", 1, actions::ChooseUnits},
    {"delete", 3, actions::DeleteObject},
    {"window", 6, actions::UseOpenWindow},
    // The map
    {"map", 5, actions::ClickMap},
    {"tool", 5, actions::UseTool},
    {"draw", 3, actions::DrawFeature},
    {"features", 3, actions::UseFeatures},
    {"merge", 2, actions::MergePoints},
    {"layer", 2, actions::SwitchLayer},
    // Everything else
    {"project", 3, actions::ChooseProject},
    {"menu", 5, [](Person& person) { person.ChooseAny(); }},
    {"button", 3,
     [](Person& person) {
       const auto buttons = person.Buttons();
       if (!buttons.empty()) person.Press(person.chance.Of(buttons).second.text);
     }},
    {"compute", 3, actions::Compute},
    {"setup", 0, actions::ComputeWithSetup},
    {"discard", 0,
     [](Person& person) {
       person.editor().application().editor().StopEditing(VARIANT_FALSE);
       person.driver.Idle();
     }},
    {"reopen", 0,
     [](Person& person) {
       host::MapApplication& application = person.editor().application();
       if (application.editor().editing()) application.editor().StopEditing(VARIANT_TRUE);
       if (application.editor().editing()) return;
       application.document().New();
       application.document().Open(person.document);
       person.driver.Idle();
     }},
    {"refresh", 0, [](Person& person) { person.Choose(2, {u"Refresh"}); }},
    {"exchange", 3, actions::Exchange},
    {"resize", 2, actions::ResizeWindow},
    {"resize-pane", 2, actions::ResizePane},
    {"drag", 4, actions::Drag},
    {"document", 1, actions::OpenDocument},
    {"exit", 1, [](Person& person) { person.Choose(0, {u"Exit"}); }},
    {"colleague", 3, actions::LetColleagueWork},
    {"administrator", 2, actions::LetColleagueUseCatalog},
};

// How often two people do these, who work over each other's points.
struct ActionOfTwo {
  const char* name;
  int weight;
};
inline constexpr ActionOfTwo kActionsOfTwo[] = {
    {"setup", 10},  {"marks", 6},   {"measure", 8},  {"construct", 10},  {"correct", 10}, {"see-cell", 16},
    {"target", 6},  {"delete", 5},  {"merge", 2},    {"undo", 5},        {"redo", 2},     {"save", 9},
    {"discard", 2}, {"compute", 6}, {"open", 4},     {"leave", 3},       {"exchange", 2}, {"reopen", 2},
    {"refresh", 1}, {"new", 2},     {"features", 1}, {"see-computed", 1}};

inline constexpr Action kCatalogActions[] = {
    {"entry", 10, actions::GoToEntry},
    {"entry-menu", 14,
     [](Person& person) {
       actions::GoToEntry(person);
       person.Key(ui::VK_APPS);
     }},
    {"new-entry", 8,
     [](Person& person) {
       actions::GoToEntry(person);
       person.Then([&person] { person.ChooseItem(u"New"); });  // then any
       person.OpenMenu(0);
     }},
    {"rename-entry", 4, actions::RenameEntry},
    {"copy-entry", 4, actions::CopyEntry},
    {"drag-entry", 4, actions::DragEntry},
    {"delete-entry", 3,
     [](Person& person) {
       actions::GoToEntry(person);
       person.Key(ui::VK_DELETE);
     }},
};
// These do there as well.
inline constexpr const char* kAnywhere[] = {"click",      "click",  "menu",    "menu",     "button",
                                            "access-key", "resize", "fill-in", "colleague"};

// As often as their weights say, each with a seed of its own.
template <class Table>
void AddNames(const Table& table, std::vector<const char*>* names) {
  for (const auto& entry : table)
    names->insert(names->end(), static_cast<std::size_t>(entry.weight), entry.name);
}
inline std::string AnyStep(Chance& chance, const std::vector<const char*>& names) {
  const std::string name = chance.Of(names);
  return name + ":" + std::to_string(chance.Below(10000));
}

inline void LetWork(Person& person, const Steps& steps) {
  if (!os::FileExists(person.document.WithExtension(u".gdb"))) return;  // renamed in the catalog
  const Outcome outcome = Try(steps, person.document);
  if (!outcome.failure.empty()) Fail(outcome.failure + "\nA colleague did this:\n" + outcome.said);
  auto* catalog = dynamic_cast<host::CatalogWindow*>(&person.mainWindow);
  if (!catalog) return person.Choose(2, {u"Refresh"});  // the map shows others' saves when it is drawn anew
  for (const auto& entry : host::ChildrenOf(catalog->application().catalog().root())) entry->Refresh();
}

inline void actions::LetColleagueWork(Person& person) {
  constexpr int kSteps = 6;
  const std::vector<const char*> names = {"correct", "correct", "correct",  "new",   "exchange",
                                          "delete",  "tool",    "features", "merge", "project"};
  Steps steps = {"start-editing:0"};
  for (int i = 0; i < kSteps; ++i) steps.push_back(AnyStep(person.chance, names));
  steps.push_back("save:0");
  LetWork(person, steps);
}

inline void actions::LetColleagueUseCatalog(Person& person) {
  constexpr int kSteps = 6;
  std::vector<const char*> names;
  AddNames(kCatalogActions, &names);
  Steps steps = {"catalog:0"};
  for (int i = 0; i < kSteps; ++i) steps.push_back(AnyStep(person.chance, names));
  LetWork(person, steps);
  if (!person.editor().application().editor().editing()) return;
  person.Choose(3, {u"Save Edits"});  // a class with another name is found from then on
  person.Choose(2, {u"Refresh"});
}

}  // namespace program
