/*
 * Finds the stored setup that a setup of a file is, by its readings rather than by names. Find
 * looks among the setups on the station first; where none shares a sight, FindMoved follows the
 * sights back to setups elsewhere and as a last resort searches all measurements by distance. What
 * was read is kept: setups_ owns the setups, ofStation_ points into it, and toTarget_ has the
 * sights to each point. FindLike relies on what Find has read for the same station.
 */
#include "exchange_merger/stored_setups.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "com/module.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "common/packages/polar_fields.h"
#include "common/values/values.h"
#include "idl/stationwork.h"
#include "os/numbers.h"
#include "os/text.h"

namespace exchange {
namespace {

// Gives nothing when the object is null, the getter fails or the value is no number. The getter
// comes as a member pointer, so that one reader serves all fields.
template <class I>
std::optional<double> Read(const com::Ref<I>& object, HRESULT (I::*get)(VARIANT*)) {
  com::Variant value;
  double number = 0;
  if (!object || FAILED((object.get()->*get)(value.Out())) || FAILED(common::ToDouble(value, &number)))
    return {};
  return number;
}

// `read`: the result of reading the point.
HRESULT ReadId(HRESULT read, const com::Ref<ISurveyPoint>& point, int32_t* id) {
  *id = kLost;
  // Only a failure that may pass is handed on and ends the search. After another one the point is
  // null, and the id stays kLost, as for a point that was deleted.
  if (common::MayBeReadLater(read)) return read;
  return point ? point->get_UniqueID(id) : S_OK;
}

// ReadSetups lets only objects with ITacmoSetup through to here, so `its` isn't tested.
HRESULT ReadStored(const com::Ref<ISurveyObject>& object, StoredSetup* setup) {
  com::Ref<IEnumSurveyObject> sights;
  com::Ref<ISurveyPoint> station;
  const auto its = object.As<ITacmoSetup>();
  setup->object = object;
  setup->readings.height = ReadHeight(object);
  RETURN_IF_FAILED(ReadId(its->get_SetupPoint(station.Out()), station, &setup->station));
  RETURN_IF_FAILED(its->GetAllMeasurements(sights.Out()));
  return common::ForEachFound(sights, [&](const com::Ref<ISurveyObject>& sight) -> HRESULT {
    com::Ref<ISurveyPoint> target;
    int32_t id = kLost;
    const auto ends = sight.As<ITacmoMeasurement>();
    if (!ends) return S_OK;
    RETURN_IF_FAILED(
        ReadId(ends->get_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.Out()), target, &id));
    // The key is the place that the sight is about to get in `sights`, so this comes before the
    // push. Measurements of other kinds were skipped above and don't count.
    if (id == kLost) setup->lost.emplace(setup->readings.sights.size(), sight);
    setup->readings.sights.push_back(ReadSight(sight, id));
    return S_OK;
  });
}

// The one that shares most sights, at least so many.
StoredSetup* FindBest(const std::vector<StoredSetup*>& setups, const SetupReadings& setup,
                      std::size_t least) {
  StoredSetup* best = nullptr;
  for (StoredSetup* stored : setups) {
    const auto shared = CountShared(stored->readings, setup);
    if (!shared || *shared < least) continue;
    // After a setup with 2 shared sights the next one needs 3, so of equals the first stays.
    least = *shared + 1;
    best = stored;
  }
  return best;
}

// As files have them: directions clockwise, vertical angles from the zenith, in gon.
void TurnAngles(IPolarMeasurement* sight, SightReadings* readings) {
  voskSurveyHzAngleType hz = voskSurveyHzAngleUnknown;
  voskSurveyVAngleType v = voskSurveyVAngleUnknown;
  const auto turn = [](std::optional<double>* angle, double start) {
    // The added 400 keeps the result from getting negative. Counterclockwise 30 gives 0 - 30 + 400
    // = 370; 10 above the horizon gives 100 - 10 + 400 = 490, which is 90 from the zenith; 80 from
    // the nadir gives 520, which is 120.
    if (*angle) *angle = std::fmod(start - **angle + 400, 400);
  };
  sight->get_HzAngleType(&hz);
  sight->get_VAngleType(&v);
  if (hz == voskSurveyHzAngleCounterClockwise) turn(&readings->values[0], 0);
  if (v == voskSurveyVAngleHorizon) turn(&readings->values[1], 100);
  if (v == voskSurveyVAngleNadir) turn(&readings->values[1], 200);
}

}  // namespace

SightReadings ReadSight(IUnknown* sight, int32_t target) {
  const auto values = com::Query<IPolarMeasurement>(sight);
  const auto offsets = com::Query<ITacmoMeasurementOffset>(sight);
  SightReadings readings = {.target = target};
  for (std::size_t i = 0; i < readings.values.size(); ++i)
    readings.values[i] = Read(values, common::kPolarReadings[i].get);
  if (values) TurnAngles(values, &readings);
  readings.rodHeight = Read(values, &IPolarMeasurement::get_RodHeight);
  for (std::size_t i = 0; i < readings.offsets.size(); ++i) {
    const auto offset = Read(offsets, common::kPolarOffsets<ITacmoMeasurementOffset>[i].get);
    if (offset) readings.offsets[i] = static_cast<float>(*offset);
  }
  return readings;
}

std::optional<double> ReadHeight(IUnknown* setup) {
  return Read(com::Query<IInstrumentSetup>(setup), &IInstrumentSetup::get_InstrumentHeight);
}

// Null: the survey lacks the point.
HRESULT StoredSetups::FindUsers(int32_t point, voskSurveyObjectType type, int32_t role,
                                com::Ref<IEnumSurveyObject>* users) const {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyPoint> there;
  if (point <= kLost) return S_OK;
  RETURN_IF_FAILED(survey_->get_SurveyDataset(dataset.Out()));
  const auto points = dataset.As<ISurveyPointContainer>();
  if (!points) return E_UNEXPECTED;
  RETURN_IF_FAILED(points->get_Point(point, there.Out()));
  return there->get_RelObjects(type, role, users->Out());
}

// This goes through all measurements.
HRESULT StoredSetups::FindMeasured(double distance, com::Ref<IEnumSurveyObject>* sights) const {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyClass> measurements;
  com::Ref<ISurveyObjectFilter> filter;
  const auto number = [](double value) { return os::FromUtf8(os::NumberText(value)); };
  RETURN_IF_FAILED(survey_->get_SurveyDataset(dataset.Out()));
  RETURN_IF_FAILED(common::FindPackageClass(dataset, voskSurveySOSimpleMeasurement,
                                            CLSID_TacmoMeasurementClass, &measurements));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->AddSurvey(survey_.get()));
  // A coarse choice, kLength to either side of the distance. FindBySight compares the readings
  // afterwards.
  RETURN_IF_FAILED(
      filter->put_WhereClause(com::String(u"SlopeDistance BETWEEN " + number(distance - kLength) + u" AND " +
                                          number(distance + kLength))
                                  .get()));
  return measurements->Search(filter, VARIANT_FALSE, sights->Out());
}

HRESULT StoredSetups::ReadSetups(IEnumSurveyObject* found, std::vector<StoredSetup*>* setups) {
  int32_t own = -1;
  survey_->get_ID(&own);
  return common::ForEachFound(found, [&](const com::Ref<ISurveyObject>& object) -> HRESULT {
    int32_t its = -1, id = -1;
    object->get_SurveyID(&its);
    // A point may be used by setups of other surveys, too. They are passed over.
    if (own != its || !object.As<ITacmoSetup>()) return S_OK;
    RETURN_IF_FAILED(object->get_ID(&id));
    // An unordered_map doesn't move its elements when it grows, so the pointers that are handed
    // out stay valid. A setup that is known isn't read again and keeps what a caller has changed
    // in it.
    const auto [known, isNew] = setups_.try_emplace(id);
    setups->push_back(&known->second);
    return isNew ? ReadStored(object, &known->second) : S_OK;
  });
}

HRESULT StoredSetups::ReadSeen(IEnumSurveyObject* found, std::vector<Seen>* sights) {
  return common::ForEachFound(found, [&](const com::Ref<ISurveyObject>& sight) {
    sights->push_back({ReadSight(sight, kLost), sight});
    return S_OK;
  });
}

// Among the setups that have one of these sights with the same readings.
HRESULT StoredSetups::FindBySight(const SightReadings& sight, const std::vector<Seen>& seen,
                                  const SetupReadings& setup, StoredSetup** found) {
  // The sight that leads to a setup is alike already. One alone may be so by chance, so another
  // has to agree.
  constexpr std::size_t kLeastShared = 2;
  std::vector<StoredSetup*> theirs;
  for (const Seen& each : seen) {
    com::Ref<IEnumSurveyObject> setups;
    if (!HaveSameReadings(each.readings, sight)) continue;
    RETURN_IF_FAILED(each.object->get_RelObjects(voskSurveySOCompositeMeasurement,
                                                 voskSurveyTacmoSetupRoleMeasurement, setups.Out()));
    RETURN_IF_FAILED(ReadSetups(setups, &theirs));
  }
  *found = FindBest(theirs, setup, kLeastShared);
  return S_OK;
}

// By the last points that were seen before: few other setups have seen them. Behind them are new ones. Where
// all points have other names, the first setup tells those of the others.
HRESULT StoredSetups::FindMoved(const SetupReadings& setup, StoredSetup** found) {
  constexpr std::size_t kTried = 3;
  const SightReadings* first = nullptr;
  std::size_t tried = 0;
  for (const SightReadings& sight : setup.sights | std::views::reverse) {
    if (!sight.values[2]) continue;
    // Set in each round, also after kTried targets, so in the end it is the first sight of the
    // setup that has a distance.
    first = &sight;
    if (tried == kTried) continue;
    const auto [known, isNew] = toTarget_.try_emplace(sight.target);
    if (isNew) {
      com::Ref<IEnumSurveyObject> sights;
      RETURN_IF_FAILED(FindUsers(sight.target, voskSurveySOSimpleMeasurement,
                                 voskSurveyTacmoMeasurementRoleDestinationPoint, &sights));
      RETURN_IF_FAILED(ReadSeen(sights, &known->second));
    }
    // Points without stored sights are new to the survey and use up no try.
    if (!known->second.empty()) ++tried;
    RETURN_IF_FAILED(FindBySight(sight, known->second, setup, found));
    if (*found) return S_OK;
  }
  std::vector<Seen> like;
  com::Ref<IEnumSurveyObject> sights;
  // Three searches in vain are the most. Once Find has found a setup there are none left either.
  if (!first || searchesLeft_ == 0) return S_OK;
  --searchesLeft_;
  RETURN_IF_FAILED(FindMeasured(*first->values[2], &sights));
  RETURN_IF_FAILED(ReadSeen(sights, &like));
  return FindBySight(*first, like, setup, found);
}

const StoredSetup* StoredSetups::FindLike(int32_t station, const SetupReadings& setup) const {
  // The station must have been asked for in Find before, else at() throws.
  const std::vector<StoredSetup*>& there = ofStation_.at(station);
  const auto like = std::ranges::find_if(
      there, [&](const StoredSetup* each) { return MayBeCorrected(each->readings, setup); });
  return like == there.end() ? nullptr : *like;
}

HRESULT StoredSetups::Find(int32_t station, const SetupReadings& setup, StoredSetup** found) {
  const auto [known, isNew] = ofStation_.try_emplace(station);
  if (isNew) {
    com::Ref<IEnumSurveyObject> there;
    RETURN_IF_FAILED(
        FindUsers(station, voskSurveySOCompositeMeasurement, voskSurveyTacmoSetupRoleSetupPoint, &there));
    RETURN_IF_FAILED(ReadSetups(there, &known->second));
  }
  *found = FindBest(known->second, setup, 1);
  // With at least 1 shared sight asked for above, an empty setup on the station can't hide a
  // better one elsewhere. The empty ones get their turn below, with 0.
  if (!*found) RETURN_IF_FAILED(FindMoved(setup, found));
  if (*found) {
    // From the first setup that is found, FindMoved goes through all measurements no more.
    searchesLeft_ = 0;
  } else {
    *found = FindBest(known->second, setup, 0);  // without any sight
  }
  return S_OK;
}

}  // namespace exchange
