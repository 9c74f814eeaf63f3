// The report of a computation tells the places that its points have, and the sights that stand in its form.
#pragma once

#include "idl/reporter.h"
#include "program/testing/opened_anew.h"
#include "xml/core/document.h"
#include "xml/objects.h"

namespace program::oracles {

// None: there is no report on this kind.
inline xml::Node ReportOf(Person& person, const com::Ref<ISurveyObject>& computation) {
  // Compared with the whole class name. A kind that isn't listed gets no report, and then nothing
  // about it is compared.
  constexpr std::pair<const char16_t*, CLSID> kReports[] = {
      {u"Tacmo_Tacheometry", CLSID_StationsheetsTacheometry},
      {u"Tacmo_FreeStation", CLSID_StationsheetsFreeStation},
      {u"Tacmo_Resection", CLSID_StationsheetsResection},
      {u"Tacmo_Traverse", CLSID_StationsheetsTraverse},
      {u"Tacmo_Adjustment", CLSID_StationsheetsAdjustment},
      {u"COGO_StationOffset", CLSID_LinesheetsStationAndOffset}};
  com::Ref<ISurveyClass> kind;
  com::Ref<IReportInfo> report;
  com::Ref<IUnknown> document;
  com::String name;
  VARIANT_BOOL changed = VARIANT_FALSE;
  computation->get_SurveyClass(kind.Out());
  kind->GetName(name.Out());
  // The calls run from left to right and stop at the first failure, so the report has its
  // parameter and its source before it writes XML. After a failure no other entry fits, and the
  // answer is the same as for a kind without a report.
  for (const auto& [its, clsid] : kReports) {
    if (name == its && SUCCEEDED(com::CreateObject(clsid, &report)) &&
        SUCCEEDED(report->put_Parameter(com::Variant(Form(person).surveys().get()))) &&
        SUCCEEDED(report->put_ReportSource(computation)) &&
        SUCCEEDED(report->CreateXmlReport(VARIANT_FALSE, document.Out(), &changed)))
      return xml::CoreOf(document).document().Root();
  }
  return {};
}

// Of the computation's points: the full name, then as lists have them the project, the name, the place with
// its units, and more.
inline Lines ComputedPlaces(Person& person, const com::Ref<ISurveyObject>& computation) {
  Lines rows;
  com::Ref<IEnumSurveyObject> points;
  // Below, the id and the class must both agree, since an id alone doesn't tell computations of
  // different classes apart.
  const common::SurveyObjectIDs own = common::GetSurveyObjectIDs(computation);
  const auto relations = computation.As<IRelsEdit>();
  if (!relations ||
      FAILED(relations->get_ModRelObjects(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out())))
    return rows;
  for (com::Ref<ISurveyObject> point; points->Next(point.Out()) == S_OK && point;) {
    com::Ref<ISurvey> survey;
    com::Ref<IKVCoordinate> current;
    VARIANT_BOOL fixed = VARIANT_FALSE;
    int32_t id = -1, kind = -1;
    point->get_Survey(survey.Out());
    // Only points whose current coordinate comes from this computation count. For the others the
    // list would show a place that this report doesn't tell.
    point.As<IKVPoint>()->GetCurrentCoordinate(survey, current.Out(), &fixed);
    if (!current || FAILED(current.As<ICoordinate>()->ComputationID(&id, &kind)) || id != own.id ||
        kind != own.classId)
      continue;
    Form(person).Show(point, voskSurveyRSViewList);
    // Read back from the list that the form has just shown; with no row or several the point is
    // left out. The bars around the full name let Wrong find it as a whole cell.
    const auto* list = host::testing::FindIn<ui::ListView>(person.mainWindow.middle().hwnd());
    if (list && list->RowCount() == 1) rows.insert("|" + os::ToUtf8(FullName(point)) + "|" + RowOf(*list, 0));
  }
  return rows;
}

// What the report tells under `names` stands in one of the rows with `sign`, or there is no such row.
inline std::string Wrong(const xml::Node& node, std::initializer_list<const char16_t*> names,
                         const Lines& rows, const std::string& sign) {
  // One row that has everything is enough, whatever earlier rows lacked.
  std::string wrong;
  for (const std::string& row : rows) {
    if (row.find(sign) == std::string::npos) continue;
    std::string missing;
    for (const char16_t* name : names) {
      const xml::Node value = node.Child(name);
      const std::string told = value ? os::ToUtf8(value.Text()) : "";
      // The bars make it a whole cell: 12.5 isn't found in "|112.5|". What the report leaves out
      // or empty isn't missed. With X 1.00 and Y 2.01 against "|A|1.00|2.00|", only 2.01 is
      // missing.
      if (!told.empty() && row.find("|" + told + "|") == std::string::npos) missing += " " + told;
    }
    if (missing.empty()) return {};
    wrong += "\n " + missing + ", but " + row;
  }
  return wrong;
}

// Goes down the whole tree. X, Y and Z are taken from the same node as the name, and the children
// are searched whether or not that node has one.
inline std::string WrongPlaces(const xml::Node& node, const Lines& points) {
  std::string wrong;
  for (const char16_t* title : {u"Name", u"StatPoint"}) {
    if (const xml::Node point = node.Child(title))
      wrong += Wrong(node, {u"X", u"Y", u"Z"}, points, "|" + os::ToUtf8(point.Text()) + "|");
  }
  for (const xml::Node& child : node.Children()) wrong += WrongPlaces(child, points);
  return wrong;
}

inline std::string WrongSights(const xml::Node& node, const Lines& form) {
  std::string wrong;
  // The colon in front and the bar behind enclose the target's name, so that P1 doesn't find the
  // line of P11.
  if (const xml::Node target = node.Child(u"DestPt"))
    wrong = Wrong(node, {u"HzAngle", u"VAngle", u"SlopeDistance", u"RodHeight"}, form,
                  ": " + os::ToUtf8(target.Text()) + "|");
  for (const xml::Node& child : node.Children()) wrong += WrongSights(child, form);
  return wrong;
}

// One that is up to date; null: none was found.
inline com::Ref<ISurveyObject> AnyValidComputation(Person& person) {
  constexpr int kTries = 8;
  constexpr int32_t kAny = voskSurveyComputationStateValid | voskSurveyComputationStateOutOfDate |
                           voskSurveyComputationStateIncomplete | voskSurveyComputationStateIncorrect;
  for (int i = 0; i < kTries; ++i) {
    const com::Ref<ISurveyObject> object = actions::AnyObject(person, voskSurveySOComputation);
    int32_t state = 0;
    // A null object, a failed check or any state but exactly this one uses up a try.
    if (object && SUCCEEDED(object.As<IComputation>()->CheckState(kAny, &state)) &&
        state == voskSurveyComputationStateValid)
      return object;
  }
  return nullptr;
}

inline std::string ReportSaysWhatPointsAndFormsSay(Person& person) {
  Form form(person);
  Lines pages;
  ui::SetFocus(person.editor().mapWindow());  // what was typed is stored
  person.driver.Idle();
  const com::Ref<ISurveyObject> computation = AnyValidComputation(person);
  const xml::Node report = computation ? ReportOf(person, computation) : xml::Node();
  if (!report) return {};
  // This comes before the form shows the computation, because ComputedPlaces shows the points in
  // the form on its way.
  std::string wrong = WrongPlaces(report, ComputedPlaces(person, computation));
  form.Show(computation);
  // Wrong places that were found until here are dropped too in this case.
  if (person.answers() || !form.IsSeen()) return {};
  ReadPages(person, form.hwnd(), "", &pages);
  if (!computation.As<IMultiSetupTacmoComputation>()) wrong += WrongSights(report, pages);  // else one setup
  return wrong.empty() || person.answers() ? ""
                                           : "A report says something else than points and forms:" + wrong;
}

}  // namespace program::oracles
