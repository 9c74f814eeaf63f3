/*
 * Turns the state of a computation into one piece of advice, or an empty text if there is none to
 * give. Each of the three public functions looks through the places, stations and sights it is
 * given and changes none of them. Causes are tried in a fixed order, and the first that applies
 * mostly decides, so that people hear what to do first and not all that might be wrong.
 */
#include "stationwork/computations/advice.h"

#include <algorithm>
#include <set>

#include "common/objects/survey_objects.h"
#include "common/values/filled_text.h"
#include "common/values/values.h"
#include "idl/markwork.h"
#include "os/resources.h"
#include "stationwork/resource_ids.h"

namespace stationwork {

namespace {

// The number of known targets without which each kind can't be solved: three for a resection, two
// for a free station, one for the others.
std::size_t KnownTargetsNeeded(ComputationKind kind) {
  return kind == ComputationKind::kResection ? 3 : kind == ComputationKind::kFreeStation ? 2 : 1;
}

// In whatever project.
bool IsPlaced(const Place& place, ComputationParts* parts) {
  VARIANT_BOOL usable = VARIANT_FALSE;
  // A call that fails counts as not placed, so no advice is built on it.
  return SUCCEEDED(parts->get_PointUsability(place.point, &usable)) && usable;
}

// A point that counts as known without a coordinate here. A colleague has moved his setup there, or corrected
// his sight.
std::u16string KnownElsewhere(const Stations& stations, ComputationKind kind, ComputationParts* parts) {
  for (const Place& place : stations.places) {
    // What remains is a point taken as known, without a coordinate here, yet usable elsewhere.
    if (place.isComputed || place.coordinate || !IsPlaced(place, parts)) continue;
    const bool isListed = kind == ComputationKind::kAdjustment ||
                          std::ranges::any_of(stations.stations, [&](const Station& station) {
                            // Compares addresses, which works because PlaceOf refers into
                            // stations.places itself. Copies of the places would never match.
                            return &stations.PlaceOf(station) == &place;
                          });
    return common::FilledText(isListed ? IDS_KNOWN_ELSEWHERE : IDS_TARGET_ELSEWHERE, {NameOf(place)});
  }
  return {};
}

bool Has(const Place& place, HRESULT (ISurveyCoordinate::*get)(VARIANT*)) {
  com::Variant value;
  // An empty value means that the coordinate lacks this part, so success of the call alone isn't
  // enough.
  return place.coordinate && SUCCEEDED((place.coordinate.get()->*get)(value.Out())) && value.vt == VT_R8;
}
bool HasHeight(const Place& place) { return Has(place, &ISurveyCoordinate::get_Height); }
// Has a position but no height. Points that are merely known never count as flat.
bool IsFlat(const Place& place) {
  return place.isComputed && Has(place, &ISurveyCoordinate::get_Easting) && !HasHeight(place);
}

bool Lacks(ISurveyObject* object, int32_t field) {
  com::Variant value;
  // A field that can't be read counts as missing.
  return FAILED(object->get_Value(field, value.Out())) || common::IsMissing(value);
}

// One missing value can cost a whole network its heights.
std::u16string MissingHeight(const Stations& stations) {
  const std::vector<Place>& places = stations.places;
  const auto isKnown = [](const Place& place) { return !place.isComputed && HasHeight(place); };
  // Without a known height there is nothing to pass on, and without a flat point nothing was lost.
  // In both cases a missing value isn't to blame.
  if (std::ranges::none_of(places, isKnown) || std::ranges::none_of(places, IsFlat)) return {};
  // Places with sight 0 belong to no single measurement. If one of them is flat, any sight to such
  // a place may have broken the chain of heights, so all of these are looked at below.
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
        // Each pass takes only its own sort of sight. A direction matters only if one of its ends
        // is flat. A target from a single sight must be flat itself, while a shared one needs only
        // some shared place to be flat.
        if (isDirection != directions || (isDirection && !IsFlat(target) && !IsFlat(from)) ||
            (target.sight == 0 ? !stationsLack : !IsFlat(target)))
          continue;
        // Asked before the rod, since one instrument height serves all sights of the setup. A mere
        // direction lacks its angle anyway and goes on to the next test.
        if (!isDirection && Lacks(station.setup, voskSurveyTacmoSetupInstrumentHeight))
          return common::FilledText(IDS_NO_INSTRUMENT_HEIGHT, {NameOf(from)});
        if (lacksAngle || Lacks(sight.measurement, voskSurveyTacmoMeasurementRodHeight))
          return common::FilledText(IDS_NO_ROD_HEIGHT, {NameOf(from), NameOf(target)});
      }
    }
  }
  return {};
}

}  // namespace

std::u16string HowToComplete(const Stations& stations, ComputationKind kind, ComputationParts* parts) {
  if (stations.stations.empty()) return {};  // an adjustment that is begun
  if (std::u16string text = KnownElsewhere(stations, kind, parts); !text.empty()) return text;
  // Points count as known where somebody has chosen them, which newcomers don't expect.
  if (kind == ComputationKind::kAdjustment)
    return std::ranges::all_of(stations.places, &Place::isComputed) ? os::Text(IDS_NAME_REFERENCES) : u"";
  // Only the first station is looked at, which the test for empty stations above makes sure
  // exists.
  const std::vector<Sight>& sights = stations.stations.front().sights;
  const auto isChosen = [](const Sight& sight) { return sight.role == voskSurveyMeasurementRoleOrientation; };
  const auto isLeftOut = [&](const Sight& sight) {
    return sight.role == voskSurveyMeasurementRoleSideshot && IsPlaced(stations.PlaceOf(sight), parts);
  };
  // Speaks up only if people can help it: a resection with two chosen targets and a placed
  // sideshot gets the advice, as 2 is below 3. With no such sideshot, or with three chosen, it
  // doesn't.
  const bool isMissing =
      static_cast<std::size_t>(std::ranges::count_if(sights, isChosen)) < KnownTargetsNeeded(kind) &&
      std::ranges::any_of(sights, isLeftOut);
  return isMissing ? os::Text(IDS_CHOOSE_KNOWN) : u"";
}

std::u16string WhatWasLeftOut(const Stations& stations, ComputationKind kind, ComputationParts* parts,
                              bool positionOnly) {
  std::u16string text = KnownElsewhere(stations, kind, parts);
  // A point known elsewhere hides the missing height, and computations of positions only never
  // hear about heights.
  if (text.empty() && !positionOnly) text = MissingHeight(stations);
  // The engine has taken the readings of a traverse for azimuths when its start has no known direction. Some
  // crews set the circle so at each station, others have forgotten to tick their points.
  const auto isKnown = [&](const Sight& sight) {
    return sight.role == voskSurveyMeasurementRoleOrientation &&
           Has(stations.PlaceOf(sight), &ISurveyCoordinate::get_Easting);
  };
  // The kind is tested first, so only a traverse needs a first station here.
  if (kind != ComputationKind::kTraverse || std::ranges::any_of(stations.stations.front().sights, isKnown))
    return text;
  // The azimuths go first and any other advice follows on a line of its own.
  return os::Text(IDS_READINGS_ARE_AZIMUTHS) + (text.empty() ? u"" : u'\n' + text);
}

std::u16string WhatHasNoPlace(const Stations& stations, ComputationParts* parts) {
  const auto idOf = [](const Place& place) { return common::GetSurveyObjectIDs(place.point).id; };
  // One point can have several places, one per sight. A coordinate at any of them settles the
  // point, so these IDs are gathered before names are.
  std::set<int32_t> done;
  for (const Place& place : stations.places) {
    if (place.coordinate) done.insert(idOf(place));
  }
  std::u16string names;
  for (const Place& place : stations.places) {
    // The insert also keeps a point from being named twice: with 7 placed once and missing once,
    // and 9 missing twice, only 9 is named, and once.
    if (place.isComputed && done.insert(idOf(place)).second && !IsPlaced(place, parts))
      names += (names.empty() ? u"" : u", ") + NameOf(place);
  }
  return names.empty() ? names : common::FilledText(IDS_NO_COORDINATE, {names});
}

}  // namespace stationwork
