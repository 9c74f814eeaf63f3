// What people do in the map editor. A new action is one entry of the table.
#pragma once

#include "common/commands/survey_extensions.h"
#include "idl/fieldstore.h"
#include "idl/layerhost.h"
#include "idl/survey_editor.h"
#include "program/testing/person.h"

namespace program {

struct Action {
  const char* name;
  int weight;  // how often, beside the others
  void (*act)(Person&);
};

namespace actions {

inline void FillIn(Person& person) {
  for (int fields = 1 + person.chance.Below(5); fields > 0; --fields) {
    person.TypeSomething();
    person.PressKey();
  }
}

inline com::Ref<ISurveyEditor> SurveyEditorOf(Person& person) {
  com::Ref<ISurveyEditor> surveys;
  common::FindSurveyExtension(person.editor.application().Unknown(), CLSID_SurveyEditor, &surveys);
  return surveys;
}

// Of the first survey layer: all objects of one class, in the order of their IDs.
inline std::vector<com::Ref<ISurveyObject>> SomeObjects(Person& person) {
  std::vector<com::Ref<ISurveyObject>> objects;
  const com::Ref<IHostMap> map = person.editor.application().document().map();
  int32_t layers = 0, classes = 0;
  map->get_LayerCount(&layers);
  for (int32_t i = 0; i < layers; ++i) {
    com::Ref<IHostLayer> layer;
    com::Ref<ISurveyDataset> dataset;
    com::Ref<ISurveyClass> kind;
    com::Ref<IEnumSurveyObject> found;
    map->get_Layer(i, layer.Out());
    const auto surveys = layer.As<ISurveyLayer>();
    if (!surveys || FAILED(surveys->get_SurveyDataset(dataset.Out())) || !dataset) continue;
    const auto all = dataset.As<ISurveyClassContainer>();
    all->get_SurveyClassCount(voskSurveySOAny, &classes);
    if (FAILED(all->get_SurveyClass(voskSurveySOAny, person.chance.Below(classes), kind.Out()))) break;
    if (FAILED(kind->Search(nullptr, VARIANT_FALSE, found.Out()))) break;
    for (com::Ref<ISurveyObject> object; found->Next(object.Out()) == S_OK && object;)
      objects.push_back(object);
    break;
  }
  return objects;
}

inline void OpenObject(Person& person) {
  const auto objects = SomeObjects(person);
  const com::Ref<ISurveyEditor> surveys = SurveyEditorOf(person);
  com::Ref<ISingleObjectResultSetDef> definition;
  if (objects.empty() || !surveys || FAILED(com::CreateObject(CLSID_SingleObjectResultSetDef, &definition)))
    return;
  definition->SetObject(nullptr, person.chance.Of(objects));
  surveys->NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr);
  surveys.As<ISurveyExplorer>()->Open();
  person.driver.Idle();
}

inline void ClickMap(Person& person) {
  const ui::HWND map = person.editor.mapWindow();
  const ui::Rect room = ui::GetClientRect(map);
  const auto somewhere = [&] {
    return ui::Point{person.chance.Below(room.right), person.chance.Below(room.bottom)};
  };
  for (int clicks = 1 + person.chance.Below(4); clicks > 0; --clicks) {
    if (room.Empty()) return;
    switch (person.chance.Below(8)) {
      case 0:
        person.driver.RightClick(map, somewhere());
        break;
      case 1:
        person.driver.DoubleClick(map, somewhere());
        break;
      case 2:
        person.driver.Press(map, somewhere());
        person.driver.MoveTo(map, somewhere());
        person.driver.Release();
        break;
      case 3:
        person.driver.Wheel(map, somewhere(), person.chance.Below(7) - 3);
        break;
      default:
        person.driver.Click(map, somewhere());
    }
  }
}

inline void ResizeWindow(Person& person) {
  constexpr int kSteps[] = {-1, 1, -16, 16, -300, 300, -1000, 1000};
  ui::Rect area = ui::GetWorkArea();
  ui::ResizeScreen({std::clamp(area.right + person.chance.Of(kSteps), 320, 2400),
                    std::clamp(area.bottom + person.chance.Of(kSteps), 200, 1600)});
  person.driver.Idle();
}

}  // namespace actions

inline constexpr Action kActions[] = {
    {"start-editing", 3, [](Person& person) { person.Choose(3, {u"Start Editing"}); }},
    {"save", 2, [](Person& person) { person.Choose(3, {u"Save Edits"}); }},
    {"stop-editing", 1, [](Person& person) { person.Choose(3, {u"Stop Editing"}); }},
    {"undo", 4,
     [](Person& person) {
       for (int steps = person.chance.Below(4); steps >= 0; --steps) person.Press(u"Undo");
     }},
    {"redo", 2,
     [](Person& person) {
       for (int steps = person.chance.Below(4); steps >= 0; --steps) person.Press(u"Redo");
     }},
    {"new", 6,
     [](Person& person) {
       person.Press(u"New");
       actions::FillIn(person);
     }},
    {"open", 6, actions::OpenObject},
    {"fill-in", 8, actions::FillIn},
    {"click", 12, [](Person& person) { person.ClickIn(person.editor.middle().hwnd()); }},
    {"map", 6, actions::ClickMap},
    {"tool", 4,
     [](Person& person) {
       const auto buttons = person.Buttons();
       if (!buttons.empty()) person.Press(person.chance.Of(buttons).second.text);
     }},
    {"menu", 4, [](Person& person) { person.OpenMenu(person.chance.Below(6)); }},
    {"compute", 1, [](Person& person) { person.Press(u"Compute Survey Network"); }},
    {"resize", 2, actions::ResizeWindow},
};

}  // namespace program
