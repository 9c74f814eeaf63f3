#include "stationwork/computations/advice.h"

#include <algorithm>

#include "common/editing/running_editor.h"
#include "common/map/ground_measure.h"
#include "common/objects/survey_objects.h"
#include "common/values/filled_text.h"
#include "common/values/values.h"
#include "idl/markwork.h"
#include "os/resources.h"
#include "stationwork/resource_ids.h"

namespace stationwork {

namespace {

std::u16string NameOf(const Place& place) {
  com::String name;
  if (const auto point = place.point.As<IKVPoint>()) point->get_Name(name.Out());
  return name.str();
}

std::size_t KnownTargetsNeeded(ComputationKind kind) {
  return kind == ComputationKind::kResection ? 3 : kind == ComputationKind::kFreeStation ? 2 : 1;
}

// In whatever project.
bool IsPlaced(const Place& place, ComputationParts* parts) {
  VARIANT_BOOL usable = VARIANT_FALSE;
  return SUCCEEDED(parts->get_PointUsability(place.point, &usable)) && usable;
}

// A point that counts as known without a coordinate here. A colleague has moved his setup there, or corrected
// his sight.
std::u16string KnownElsewhere(const Stations& stations, ComputationKind kind, ComputationParts* parts) {
  for (const Place& place : stations.places) {
    if (place.isComputed || place.coordinate || !IsPlaced(place, parts)) continue;
    const bool isListed = kind == ComputationKind::kAdjustment ||
                          std::ranges::any_of(stations.stations, [&](const Station& station) {
                            return &stations.PlaceOf(station) == &place;
                          });
    return common::FilledText(isListed ? IDS_KNOWN_ELSEWHERE : IDS_TARGET_ELSEWHERE, {NameOf(place)});
  }
  return {};
}

bool Has(const Place& place, HRESULT (ISurveyCoordinate::*get)(VARIANT*)) {
  com::Variant value;
  return place.coordinate && SUCCEEDED((place.coordinate.get()->*get)(value.Out())) && value.vt == VT_R8;
}
bool HasHeight(const Place& place) { return Has(place, &ISurveyCoordinate::get_Height); }
bool IsFlat(const Place& place) {
  return place.isComputed && Has(place, &ISurveyCoordinate::get_Easting) && !HasHeight(place);
}

bool Lacks(ISurveyObject* object, int32_t field) {
  com::Variant value;
  return FAILED(object->get_Value(field, value.Out())) || common::IsMissing(value);
}

// One missing value can cost a whole network its heights.
std::u16string MissingHeight(const Stations& stations) {
  const std::vector<Place>& places = stations.places;
  const auto isKnown = [](const Place& place) { return !place.isComputed && HasHeight(place); };
  if (std::ranges::none_of(places, isKnown) || std::ranges::none_of(places, IsFlat)) return {};
  const bool stationsLack =
      std::ranges::any_of(places, [](const Place& place) { return place.sight == 0 && IsFlat(place); });
  // Directions alone come last: only adjustments lose heights by them, those of what nothing else leads to.
  for (const bool directions : {false, true}) {
    for (const Station& station : stations.stations) {
      const Place& from = stations.PlaceOf(station);
      for (const Sight& sight : station.sights) {
        const Place& target = stations.PlaceOf(sight);
        const bool lacksAngle = Lacks(sight.measurement, voskSurveyTacmoMeasurementVAngle);
        const bool isDirection =
            lacksAngle && Lacks(sight.measurement, voskSurveyTacmoMeasurementSlopeDistance);
        if (isDirection != directions || (isDirection && !IsFlat(target) && !IsFlat(from)) ||
            (target.sight == 0 ? !stationsLack : !IsFlat(target)))
          continue;
        if (!isDirection && Lacks(station.setup, voskSurveyTacmoSetupInstrumentHeight))
          return common::FilledText(IDS_NO_INSTRUMENT_HEIGHT, {NameOf(from)});
        if (lacksAngle || Lacks(sight.measurement, voskSurveyTacmoMeasurementRodHeight))
          return common::FilledText(IDS_NO_ROD_HEIGHT, {NameOf(from), NameOf(target)});
      }
    }
  }
  return {};
}

struct Move {
  double by = 0;  // metres; 0: the point had no coordinate, or stays
  bool wasKnown = false;
};

// Else it was constructed. Such a corner is as known as one with a given coordinate, and measured to check
// its stake.
bool IsMeasured(ICoordinate* coordinate) {
  com::Ref<ISurveyObject> computation;
  coordinate->get_Computation(computation.Out());
  return computation.As<ITacmoComputation>() != nullptr;
}

// From its other coordinates to the mean of all. Who has chosen what counts, or left the other one out,
// knows.
Move MoveOf(const Place& place, ISurveyObject* computation) {
  // What was measured several times differs a little. This is another point of the same name, as a free
  // station of another day.
  constexpr double kAnotherPoint = 0.05;  // metres
  struct Other {
    common::CoordinateValues values;
    bool isKnown;
  };
  std::vector<Other> others;
  common::WeightedMean mean(common::FullTurnOf(place.coordinate));
  com::Ref<IEnumRel> related;
  com::Ref<ISurveyObject> next;
  int32_t role = -1, own = -1, its = -1;
  const common::SurveyObjectIDs self = common::GetSurveyObjectIDs(computation);
  computation->get_SurveyID(&own);
  if (const auto relations = place.point.As<IRelsEdit>())
    relations->get_ModRels(voskSurveySOCoordinate, voskSurveyAllRoles, related.Out());
  while (related && SUCCEEDED(related->NextRel(next.Out(), &role, nullptr)) && next) {
    const auto coordinate = next.As<IKVCoordinate>();
    auto kind = voskSurveyKVCoordinateMean;
    common::SurveyObjectIDs owner;
    common::CoordinateValues values;
    com::Variant included;
    if (!coordinate || FAILED(next->get_SurveyID(&its)) || its != own) continue;
    if (role == voskSurveyKVPointRoleCurrentCoordFixed) return {};
    if (FAILED(coordinate->get_SubType(&kind)) || kind == voskSurveyKVCoordinateMean ||
        FAILED(next->get_Value(voskSurveyKVCoordinateIncludeInMean, included.Out())) ||
        included.vt != VT_I2 || !included.iVal || FAILED(common::ReadCoordinate(coordinate, &values)))
      continue;
    mean.Add(values);
    const auto made = next.As<ICoordinate>();
    made->ComputationID(&owner.id, &owner.classId);
    if (owner.id != self.id || owner.classId != self.classId) others.push_back({values, !IsMeasured(made)});
  }
  const auto reference = ReferenceOf(computation);
  const common::CoordinateValues now = mean.Result();
  Move most;
  for (const auto& [before, isKnown] : others) {
    const double by = common::DistanceBetween(now, before, reference);
    if (by > most.by && (isKnown || by > kAnotherPoint)) most = {by, isKnown};
  }
  return most;
}

}  // namespace

std::u16string HowToComplete(const Stations& stations, ComputationKind kind, ComputationParts* parts) {
  if (stations.stations.empty()) return {};  // an adjustment that is begun
  if (std::u16string text = KnownElsewhere(stations, kind, parts); !text.empty()) return text;
  // Points count as known where somebody has chosen them, which newcomers don't expect.
  if (kind == ComputationKind::kAdjustment)
    return std::ranges::all_of(stations.places, &Place::isComputed) ? os::Text(IDS_NAME_REFERENCES) : u"";
  const std::vector<Sight>& sights = stations.stations.front().sights;
  const auto isChosen = [](const Sight& sight) { return sight.role == voskSurveyMeasurementRoleOrientation; };
  const auto isLeftOut = [&](const Sight& sight) {
    return sight.role == voskSurveyMeasurementRoleSideshot && IsPlaced(stations.PlaceOf(sight), parts);
  };
  const bool isMissing =
      static_cast<std::size_t>(std::ranges::count_if(sights, isChosen)) < KnownTargetsNeeded(kind) &&
      std::ranges::any_of(sights, isLeftOut);
  return isMissing ? os::Text(IDS_CHOOSE_KNOWN) : u"";
}

std::u16string WhatWasLeftOut(const Stations& stations, ComputationKind kind, ComputationParts* parts,
                              bool positionOnly) {
  std::u16string text = KnownElsewhere(stations, kind, parts);
  if (text.empty() && !positionOnly) text = MissingHeight(stations);
  // The engine has taken the readings of a traverse for azimuths when its start has no known direction. Some
  // crews set the circle so at each station, others have forgotten to tick their points.
  const auto isKnown = [&](const Sight& sight) {
    return sight.role == voskSurveyMeasurementRoleOrientation &&
           Has(stations.PlaceOf(sight), &ISurveyCoordinate::get_Easting);
  };
  if (kind != ComputationKind::kTraverse || std::ranges::any_of(stations.stations.front().sights, isKnown))
    return text;
  return os::Text(IDS_READINGS_ARE_AZIMUTHS) + (text.empty() ? u"" : u'\n' + text);
}

std::u16string WhatHasMoved(const Stations& stations, ComputationKind kind, ISurveyObject* computation) {
  const Place* moved = nullptr;
  Move most{.by = 0.0005};  // metres, which people see
  for (const Place& place : stations.places) {
    if (!place.isComputed || !place.Stored() ||
        !stations.shared.contains(common::GetSurveyObjectIDs(place.point).id))
      continue;
    const Move move = MoveOf(place, computation);
    if (move.by <= most.by) continue;
    most = move;
    moved = &place;
  }
  if (!moved) return {};
  const bool isEnd =
      kind == ComputationKind::kTraverse && moved == &stations.PlaceOf(stations.stations.back());
  const int text = isEnd                               ? IDS_TRAVERSE_END_MOVED
                   : moved->sight > 0 && most.wasKnown ? IDS_KNOWN_POINT_MOVED
                                                       : IDS_COMPUTED_POINT_MOVED;
  return common::FilledText(text, {NameOf(*moved), common::LengthText(most.by)});
}

}  // namespace stationwork
