// Lists and forms show what they showed before when a workspace is saved, closed and opened anew.
#pragma once

#include "common/controls/tab_strip.h"
#include "program/testing/form_oracles.h"

namespace program::oracles {

// By class and number: objects would keep the workspace open.
struct Place {
  std::u16string kind;
  int32_t id;
};

inline com::Ref<ISurveyObject> ObjectAt(Person& person, const Place& place) {
  com::Ref<ISurveyClass> kind;
  com::Ref<ISurveyObject> object;
  const auto classes = actions::DatasetOf(person).As<ISurveyClassContainer>();
  if (classes) classes->get_SurveyClassByName(com::String(place.kind).get(), kind.Out());
  if (kind) kind->GetSurveyObject(place.id, object.Out());
  return object;
}

// Page by page.
inline void ReadPages(Person& person, ui::HWND form, const std::string& title, Lines* lines) {
  std::vector<ui::HWND> windows;
  Person::Collect(form, &windows);
  for (const ui::HWND window : windows) {
    auto* const tabs = ui::FindHandler<common::OwnerDrawnTabStrip>(window);
    for (int tab = 0; tabs && ui::IsReachable(window) && !tabs->GetTabText(tab).empty(); ++tab) {
      tabs->SetCurSel(tab);  // a click may miss it in a small window
      person.driver.Idle();
      Read(form, title + ", " + os::ToUtf8(tabs->GetTabText(tab)) + ":", lines);
    }
  }
  Read(form, title + ":", lines);
}

inline std::string RowOf(const ui::ListView& list, int row) {
  std::string text;
  for (int column = 0; column < list.ColumnCount(); ++column)
    text += os::ToUtf8(list.Text(row, column)) + "|";
  return text;
}

// All objects of each kind as the explorer lists them, and the forms of some.
inline Lines ListsAndForms(Person& person, const std::vector<Place>& places) {
  Lines lines;
  Form form(person);
  com::Ref<IEnumSurveyClass> kinds;
  const auto classes = actions::DatasetOf(person).As<ISurveyClassContainer>();
  if (!classes || FAILED(classes->get_SurveyClasses(voskSurveySOAny, kinds.Out()))) return lines;
  for (com::Ref<ISurveyClass> kind; kinds->Next(kind.Out()) == S_OK && kind;) {
    com::String name;
    kind->GetName(name.Out());
    form.ShowAll(kind);
    const auto* list = host::testing::FindIn<ui::ListView>(person.mainWindow.middle().hwnd());
    for (int row = 0; list && row < list->RowCount(); ++row)
      lines.insert(os::ToUtf8(name.view()) + " in row " + std::to_string(row) + ": " + RowOf(*list, row));
  }
  for (const Place& place : places) {
    form.Show(ObjectAt(person, place));
    if (form.IsSeen())
      ReadPages(person, form.hwnd(), os::ToUtf8(place.kind) + " " + std::to_string(place.id), &lines);
  }
  return lines;
}

// Of two datasets one may have been taken from the map.
inline com::String DatasetName(Person& person) {
  com::String name;
  if (const auto dataset = actions::DatasetOf(person)) dataset->GetName(name.Out());
  return name;
}

// The project that is edited: empty fields for points name it.
inline com::String EditedProject(Person& person) {
  com::Ref<ISurvey> survey;
  com::String name;
  Form(person).surveys()->get_TargetSurvey(survey.Out());
  if (survey) survey->GetName(name.Out());
  return name;
}
inline void EditProject(Person& person, const com::String& name) {
  com::Ref<ISurvey> survey;
  const auto projects = actions::DatasetOf(person).As<ISurveyContainer>();
  if (projects) projects->get_SurveyByName(name.get(), survey.Out());
  if (survey) Form(person).surveys()->putref_TargetSurvey(survey);
}

inline std::string ListsAndFormsAreAsOpenedAnew(Person& person) {
  constexpr int kForms = 3;
  host::MapApplication& application = person.editor().application();
  std::vector<Place> places;
  ui::SetFocus(person.editor().mapWindow());  // what was typed is stored
  person.driver.Idle();
  if (!application.editor().editing() || HoldsTyped(person.mainWindow.middle().hwnd())) return {};
  for (int i = 0; i < kForms; ++i) {
    const auto object = actions::AnyObject(person, i ? voskSurveySOComputation : voskSurveySOSurveyPoint);
    com::Ref<ISurveyClass> kind;
    com::String name;
    int32_t id = -1;
    if (!object || FAILED(object->get_SurveyClass(kind.Out())) || FAILED(object->get_ID(&id))) continue;
    kind->GetName(name.Out());
    places.push_back({std::u16string(name.view()), id});
  }
  const com::String dataset = DatasetName(person), project = EditedProject(person);
  // A list of sights begins with the setup that was chosen there, unless another one has been shown since.
  ListsAndForms(person, places);
  const Lines before = ListsAndForms(person, places);
  if (before.empty() || person.answers() || FAILED(application.editor().StopEditing(VARIANT_TRUE)) ||
      application.editor().editing() || application.document().New() != S_OK ||
      FAILED(application.document().Open(person.document)))
    return {};  // others have changed the same
  person.driver.Idle();
  person.Choose(3, {u"Start Editing"});
  if (person.answers() || !application.editor().editing() || DatasetName(person) != dataset.view()) return {};
  EditProject(person, project);
  const std::string difference = Difference(before, ListsAndForms(person, places));
  return difference.empty() || person.answers() ? "" : "Opened anew, it says something else:" + difference;
}

}  // namespace program::oracles
