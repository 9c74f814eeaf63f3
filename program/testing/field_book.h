// Stations, traverses and networks that are typed from a field book. Its readings fit together, so that
// something comes of them; who types does something else on the way now and then.
#pragma once

#include <cmath>
#include <numbers>

#include "common/constructions/survey_plane.h"
#include "common/packages/point_prefix.h"
#include "idl/markwork.h"
#include "idl/survey_engine.h"
#include "os/numbers.h"
#include "program/testing/form.h"

namespace program {

// "P1.CP7", as it is found from every project.
inline std::u16string FullName(const com::Ref<ISurveyObject>& point) {
  com::Ref<ISurvey> survey;
  com::String prefix, name;
  point->get_Survey(survey.Out());
  if (survey) common::GetPointPrefix(survey, &prefix);
  point.As<IKVPoint>()->get_Name(name.Out());
  return prefix.str() + u"." + name.str();
}

// Into the field that has the keys, which go on to the next one: by its name, or a colleague's by a click on
// the map.
inline void EnterPoint(Person& person, const com::Ref<ISurveyObject>& point, bool isOthers) {
  const ui::HWND map = person.editor().mapWindow();
  com::String name;
  auto at = actions::PlaceOf(person, point);
  if (isOthers && at && !ui::GetClientRect(map).Contains(*at)) {
    person.Press(u"Full Extent");
    at = actions::PlaceOf(person, point);
  }
  if (isOthers && at) {
    if (!Form(person).IsInHand()) person.Press(u"Edit on Map");
    return person.Click(map, *at);
  }
  point.As<IKVPoint>()->get_Name(name.Out());
  person.Type(isOthers ? FullName(point) : name.str());
  person.Key(ui::VK_TAB);
}

class FieldBook {
 public:
  struct Spot {
    std::u16string name;
    double east, north, height;      // metres
    com::Ref<ISurveyObject> others;  // a colleague's point, which is clicked on the map; null: it is typed
  };
  // `points`: those that there are; `disturb`: what else people do; null: nothing.
  FieldBook(Person& person, const std::vector<com::Ref<ISurveyObject>>& points, void (*disturb)(Person&))
      : person_(person), chance_(person.chance), disturb_(disturb) {
    com::Ref<ISurvey> edited;
    int32_t own = -1, its = -1;
    if (const com::Ref<ISurveyEditor> surveys = Form(person).surveys())
      surveys->get_TargetSurvey(edited.Out());
    if (edited) edited->get_ID(&own);
    for (const com::Ref<ISurveyObject>& point : points) {
      com::Ref<ISurvey> survey;
      com::String name;
      com::Variant height;
      const auto known = point.As<IKVPoint>();
      point->get_Survey(survey.Out());
      const auto place = common::SurveyPlane(survey).PositionOf(known);
      if (!place) continue;
      known->get_Name(name.Out());
      point.As<ISurveyCoordinate>()->get_Height(height.Out());
      const double usual = known_.empty() ? 100 : known_.back().height;
      survey->get_ID(&its);
      known_.push_back({name.str(), place->x, place->y, height.vt == VT_R8 ? height.dblVal : usual,
                        person.isCareful && its != own ? point : nullptr});
    }
  }
  bool IsUseful() const { return known_.size() > 3; }

  // On the pages of a new station: where it stands, and what is seen from there.
  void TypeStation(bool isKnown) {
    const Spot station = isKnown ? Known() : New();
    std::vector<Spot> targets = {Known(), Known(), Known()};
    for (int more = chance_.Below(4); more > 0; --more) targets.push_back(New());
    Turn('S');
    Point(station);
    for (const std::u16string& text : {SetupName(), std::u16string(u"1.6")}) Cell(text);
    Turn('M');
    TypeSights(station, targets, 3, true);
  }
  void TypeTraverse() {
    std::vector<Spot> stations = {Known()};
    for (int more = 1 + chance_.Below(3); more > 0; --more) stations.push_back(New());
    stations.push_back(Known());
    TypeSetups(stations, true);
    for (std::size_t i = 0; i < stations.size(); ++i) {
      const bool isFirst = i == 0, isLast = i + 1 == stations.size();
      const std::vector<Spot> targets = {isFirst ? Known() : stations[i - 1],
                                         isLast ? Known() : stations[i + 1]};
      GoToSetup(i);
      TypeSights(stations[i], targets, 0, true, isFirst, isLast);
    }
  }
  void TypeNetwork() {
    const std::vector<Spot> stations = {Known(), Known(), New(), New()},
                            references = {stations[0], stations[1]};
    TypeSetups(stations, false);
    for (std::size_t i = 0; i < stations.size(); ++i) {
      std::vector<Spot> targets = stations;
      targets.erase(targets.begin() + static_cast<std::ptrdiff_t>(i));
      GoToSetup(i);
      TypeSights(stations[i], targets, 0, false);
    }
    Turn('P');
    person_.Key(ui::VK_TAB, {ui::VK_SHIFT});
    person_.Key(ui::VK_DOWN);
    person_.Key(ui::VK_TAB);
    for (const Spot& reference : references) {
      Point(reference);
      person_.Key(ui::VK_DOWN);
    }
  }
  // Directions and lengths from point to point.
  void TypeCourse() {
    Spot at = Known();
    Turn('P');
    Point(at);
    person_.Key(ui::VK_TAB);
    for (int legs = 1 + chance_.Below(4); legs > 0; --legs) {
      const Spot next = New();
      Value(os::Digits(std::lround(Azimuth(at, next))), ui::VK_RETURN);
      Value(os::Digits(std::lround(std::hypot(next.east - at.east, next.north - at.north))), ui::VK_RETURN);
      at = next;
    }
  }
  // Between two points. Each station gets the name that is proposed as Tab passes it.
  void TypeStationing() {
    constexpr int kCells = 24;
    constexpr const char16_t* kTypes[] = {u"Fixed", u"Variable", u"Spaced"};
    const int type = chance_.Below(3);
    for (int i = 0; i < 2; ++i) Point(Known());
    Cell(kTypes[type]);
    if (type == 0) person_.Key(ui::VK_TAB);
    for (int distances = type == 1 ? 4 : 1; distances > 0; --distances) {
      Value(os::Digits(2 + chance_.Below(8)), type == 1 ? ui::VK_RETURN : ui::VK_TAB);
      for (int i = 0; type == 1 && i < 2; ++i) person_.Key(ui::VK_RETURN);
    }
    for (int cell = 0; type != 1 && cell < kCells; ++cell) person_.Key(ui::VK_TAB);
  }

 private:
  void Value(std::u16string_view text, ui::UINT key) {
    constexpr int kCells = 40;
    if (disturb_ && chance_.OneIn(kCells)) disturb_(person_);
    person_.Type(text);
    person_.Key(key);
  }
  void Cell(std::u16string_view text) { Value(text, ui::VK_TAB); }
  void Point(const Spot& spot) {
    if (!spot.others) return Cell(spot.name);
    EnterPoint(person_, spot.others, true);
  }
  void Turn(ui::UINT key) { person_.Key(key, {ui::VK_MENU}); }

  // One of the newest as often as any: most are results, and what rests on them has to follow.
  const Spot& Known() {
    constexpr std::size_t kNewest = 4;
    const std::size_t first = chance_.OneIn(2) ? known_.size() - std::min(known_.size(), kNewest) : 0;
    return known_[first + static_cast<std::size_t>(chance_.Below(static_cast<int>(known_.size() - first)))];
  }
  Spot New() {
    constexpr int kAround = 100;
    const Spot& near = Known();
    return {u"Q" + os::Digits(chance_.Below(10000)), near.east + chance_.Below(kAround) - kAround / 2,
            near.north + chance_.Below(kAround) - kAround / 2, near.height + chance_.Below(5)};
  }
  std::u16string SetupName() { return u"T" + os::Digits(chance_.Below(100000)); }

  static double Azimuth(const Spot& from, const Spot& to) {
    const double degrees = std::atan2(to.east - from.east, to.north - from.north) * 180 / std::numbers::pi;
    return degrees < 0 ? degrees + 360 : degrees;
  }
  void Angle(double degrees) {
    const int64_t seconds = std::llround(degrees * 3600);
    for (const int64_t part : {seconds / 3600, seconds / 60 % 60, seconds % 60}) Cell(os::Digits(part));
  }
  void Number(double metres) {
    const int64_t millimetres = std::llround(metres * 1000);
    const std::u16string rest = os::Digits(1000 + millimetres % 1000);
    Cell(os::Digits(millimetres / 1000) + u"." + rest.substr(1));
  }

  // The first ones are marked as known, and whoever asks for that has a column for it.
  void TypeSights(const Spot& from, const std::vector<Spot>& targets, std::size_t known, bool asksForUse,
                  bool firstIsKnown = false, bool lastIsKnown = false) {
    const double circle = chance_.Below(360);  // where its zero points
    for (std::size_t i = 0; i < targets.size(); ++i) {
      const Spot& to = targets[i];
      const double flat = std::hypot(to.east - from.east, to.north - from.north);
      const bool isKnown = i < known || (firstIsKnown && i == 0) || (lastIsKnown && i + 1 == targets.size());
      if (i) person_.Key(ui::VK_DOWN);
      Point(to);
      if (isKnown) person_.Key(ui::VK_SPACE);
      if (isKnown && asksForUse) person_.Key(ui::VK_TAB);  // else the first digit leads on
      Angle(std::fmod(Azimuth(from, to) + circle, 360));
      Angle(90 - std::atan2(to.height - from.height, flat) * 180 / std::numbers::pi);
      Number(std::hypot(flat, to.height - from.height));
      Cell(u"1.6");
    }
  }
  void TypeSetups(const std::vector<Spot>& stations, bool isTraverse) {
    Turn('S');
    for (std::size_t i = 0; i < stations.size(); ++i) {
      if (i) person_.Key(ui::VK_DOWN);
      Point(stations[i]);
      Cell(SetupName());
      if (isTraverse && i + 1 == stations.size()) person_.Key(ui::VK_SPACE);  // its end is known
      Turn('D');
      person_.Type(u"1.6");
      Turn('A');
    }
    Turn('M');
  }
  void GoToSetup(std::size_t index) {
    Turn('E');
    if (index) person_.Key(ui::VK_DOWN);
    person_.Key(ui::VK_TAB);
  }

  Person& person_;
  Chance& chance_;
  void (*disturb_)(Person&);
  std::vector<Spot> known_;
};

}  // namespace program
