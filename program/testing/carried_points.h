// What a project exports, another one gets: places, and what was measured.
#pragma once

#include <array>
#include <cmath>
#include <map>

#include "common/constructions/survey_plane.h"
#include "program/testing/opened_anew.h"

namespace program::oracles {

// Carries one project's points and sights through a job or JEX file into a second project and
// reports what arrived differently. PlacesIn and SightsIn read both projects through the same
// person, and IsOf tells them apart by how the name of an object's survey starts. The second
// project is read before the export, when it has to be empty, and again after the import; the
// first is read between export and import. Names pass through WhatIsKept on both sides, so that
// what the format drops doesn't count as a difference. An empty result means that all matched or
// that the check couldn't be made.
inline bool IsOf(const com::Ref<ISurveyObject>& object, const char16_t* project) {
  com::Ref<ISurvey> survey;
  com::String name;
  object->get_Survey(survey.Out());
  survey->GetName(name.Out());
  return name.view().starts_with(project);
}

// Of a point's name: job files lose blanks, JEX files zeros and points at its start, and say so.
inline std::u16string WhatIsKept(std::u16string name, actions::FileKind kind) {
  // "A 12" becomes "A12", also for the project that never went through the file, so both sides
  // look up the same key.
  if (kind == actions::FileKind::kJob) std::erase(name, u' ');
  // "00.12" becomes "12". A name of nothing but zeros and points finds no other character, and the
  // whole name is erased.
  if (kind == actions::FileKind::kJex) name.erase(0, name.find_first_not_of(u"0."));
  return name;
}

// In metres, by what such a file keeps of the name.
inline std::map<std::u16string, common::Vec> PlacesIn(Person& person, const char16_t* project,
                                                      actions::FileKind kind) {
  std::map<std::u16string, common::Vec> places;
  for (const com::Ref<ISurveyObject>& point : actions::AllPoints(person)) {
    com::Ref<ISurvey> survey;
    com::String name;
    if (!IsOf(point, project)) continue;
    point->get_Survey(survey.Out());
    point.As<IKVPoint>()->get_Name(name.Out());
    // A point without a position in its survey's plane is left out. If two names become the same
    // here, they share one entry and the later point replaces the earlier.
    if (const auto place = common::SurveyPlane(survey).PositionOf(point.As<IKVPoint>()))
      places[WhatIsKept(name.str(), kind)] = *place;
  }
  return places;
}

// Angles in gon, distance and rod in metres; 0: not measured.
using Sight = std::array<double, 4>;
inline std::vector<Sight> SightsIn(Person& person, const char16_t* project) {
  // The getters stand in the order of Sight's elements, since one index picks both the getter and
  // the place for its value.
  constexpr HRESULT (IPolarMeasurement::*kValues[])(VARIANT*) = {
      &IPolarMeasurement::get_HzAngle, &IPolarMeasurement::get_VAngle, &IPolarMeasurement::get_SlopeDistance,
      &IPolarMeasurement::get_RodHeight};
  constexpr double kFullTurn = 400;
  std::vector<Sight> sights;
  com::Ref<ISurveyClass> kind;
  const auto classes = actions::DatasetOf(person).As<ISurveyClassContainer>();
  if (classes) classes->get_SurveyClassByName(com::String(u"TacmoMeasurement").get(), kind.Out());
  for (const com::Ref<ISurveyObject>& object : actions::ObjectsIn(kind)) {
    if (!IsOf(object, project)) continue;
    Sight& sight = sights.emplace_back();
    for (std::size_t i = 0; i < sight.size(); ++i) {
      com::Variant value;
      (object.As<IPolarMeasurement>().get()->*kValues[i])(value.Out());
      // A value that isn't a double leaves the 0 that the new sight started with.
      if (value.vt == VT_R8) sight[i] = value.dblVal;
    }
    // As files have them: clockwise, and from the zenith.
    voskSurveyHzAngleType turn{};
    voskSurveyVAngleType from{};
    object.As<IPolarMeasurement>()->get_HzAngleType(&turn);
    object.As<IPolarMeasurement>()->get_VAngleType(&from);
    // Brought within one turn before it is reversed: 450 gon becomes 50, and counterclockwise that
    // is 350. A 0 stays 0, as reversing it would give 400 for the same direction.
    sight[0] = std::fmod(sight[0], kFullTurn);
    if (turn == voskSurveyHzAngleCounterClockwise && sight[0] != 0) sight[0] = kFullTurn - sight[0];
    if (from == voskSurveyVAngleHorizon) sight[1] = kFullTurn / 4 - sight[1];
    if (from == voskSurveyVAngleNadir) sight[1] = kFullTurn / 2 - sight[1];
  }
  return sights;
}

// Judges what arrived: a point or sight that the second project lacks isn't reported. Outside an
// edit session, or if the second project already holds something, it gives up, since old content
// couldn't be told from imported content.
inline std::string AnotherProjectGetsWhatIsExported(Person& person) {
  constexpr double kRounded = 0.0016;  // metres or gon; in both directions
  const auto kind = person.chance.OneIn(2) ? actions::FileKind::kJob : actions::FileKind::kJex;
  ui::SetFocus(person.editor().mapWindow());  // what was typed is stored
  person.driver.Idle();
  if (!person.editor().application().editor().editing() ||
      !PlacesIn(person, actions::kSecondProject, kind).empty() ||
      !SightsIn(person, actions::kSecondProject).empty())
    return {};
  actions::Exchange(person, false, kind, actions::kFirstProject);
  const auto given = PlacesIn(person, actions::kFirstProject, kind);
  const std::vector<Sight> measured = SightsIn(person, actions::kFirstProject);
  actions::Exchange(person, true, kind, actions::kSecondProject);
  std::string wrong;
  for (const auto& [name, place] : PlacesIn(person, actions::kSecondProject, kind)) {
    if (name.find(u'?') != std::u16string::npos) continue;  // letters that the file doesn't have; it was said
    // A name that the first project doesn't have is wrong as well, and is then reported without a
    // place before.
    const auto its = given.find(name);
    if (its != given.end() && common::Distance(its->second, place) < kRounded) continue;
    wrong += "\n  " + os::ToUtf8(name) + " at " + std::to_string(place.x) + ", " + std::to_string(place.y);
    if (its != given.end())
      wrong += ", before " + std::to_string(its->second.x) + ", " + std::to_string(its->second.y);
  }
  for (const Sight& sight : SightsIn(person, actions::kSecondProject)) {
    // Sights are matched by their values, not by name or order. All four values have to be near
    // those of one sight, and several imported sights may match the same one.
    const bool isKnown = std::ranges::any_of(measured, [&](const Sight& its) {
      return std::ranges::equal(sight, its, [](double a, double b) { return std::abs(a - b) < kRounded; });
    });
    if (!isKnown)
      wrong += "\n  a sight of " + std::to_string(sight[0]) + " " + std::to_string(sight[1]) + " " +
               std::to_string(sight[2]) + " " + std::to_string(sight[3]);
  }
  return wrong.empty() ? "" : "Another project gets something else than was exported:" + wrong;
}

}  // namespace program::oracles
