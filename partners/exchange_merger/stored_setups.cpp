#include "exchange_merger/stored_setups.h"

#include <algorithm>
#include <cmath>

#include "com/module.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "common/packages/polar_fields.h"
#include "common/values/values.h"
#include "idl/stationwork.h"
#include "idl/survey_engine.h"
#include "os/numbers.h"
#include "os/text.h"

namespace exchange {
namespace {

using Quantity = std::optional<double>;

template <class I>
Quantity Read(const com::Ref<I>& object, HRESULT (I::*get)(VARIANT*)) {
  com::Variant value;
  double number = 0;
  if (!object || FAILED((object.get()->*get)(value.Out())) || FAILED(common::ToDouble(value, &number)))
    return {};
  return number;
}

Quantity ReadHeight(IInstrumentSetup* setup) {
  return Read(com::Ref(setup), &IInstrumentSetup::get_InstrumentHeight);
}

// Half of the last digit that files have of angles, in gon (a hundred thousandth of a degree), and of
// lengths. What was read in other units or computed has more.
constexpr double kAngle = 5.6e-6, kLength = 5.01e-4;

bool AreEqual(const Quantity& a, const Quantity& b, double rounding) {
  return a.has_value() == b.has_value() && (!a || std::fabs(*a - *b) <= rounding);
}

bool HaveSameReadings(const SightReadings& a, const SightReadings& b) {
  return AreEqual(a.values[0], b.values[0], kAngle) && AreEqual(a.values[1], b.values[1], kAngle) &&
         AreEqual(a.values[2], b.values[2], kLength);
}

// How many sights tell that it is the same setup.
std::size_t CountShared(const StoredSetup& stored, IInstrumentSetup* setup,
                        const std::vector<SightReadings>& sights) {
  // Instruments write the station again when it is entered again. One from which nothing was sighted says
  // nothing but its height.
  if (sights.empty()) return HasOtherHeights(stored, setup) ? 0 : 1;
  std::unordered_map<int32_t, bool> shared;  // whether one of the sights to this target is the same
  std::size_t equal = 0, measured = 0, others = 0, renamed = 0;
  for (const SightReadings& sight : sights) {
    const bool isExact = stored.Find(sight);
    const bool isRenamed = !isExact && stored.FindRenamed(sight, {});
    const bool same = isExact || (isRenamed && sight.values[2]);  // a direction alone tells nothing by itself
    if (!same && !stored.sights.contains(sight.target)) {
      ++others;
      renamed += isRenamed;
      continue;
    }
    shared[sight.target] |= same;
    equal += same;
    if (same && (sight.values[1] || sight.values[2])) ++measured;
  }
  // Some may have been corrected since. That several are the same by chance doesn't happen.
  const std::size_t same = std::ranges::count_if(shared, [](const auto& target) { return target.second; });
  if (same < shared.size()) return measured > 1 && 2 * same > shared.size() ? equal : 0;
  const std::size_t all = equal + renamed;
  const bool isPart = all == sights.size(), isWhole = all >= stored.sights.size();
  if (measured > 0) return measured > 1 || same > 1 || isPart || isWhole ? all : 0;
  // Reference points are sighted in each session. The direction of the first is set by hand, mostly to 0, and
  // then those of the others are often the same, too. Nobody knows where a lost direction led.
  const bool goesOn = equal >= stored.sights.size() && !HasOtherHeights(stored, setup) &&
                      (others == 0 || !stored.sights.contains(kLost));
  return goesOn || (others == 0 && same > 1) ? equal : 0;
}

// The one that shares most sights, at least so many.
StoredSetup* FindBest(std::vector<StoredSetup>* setups, IInstrumentSetup* setup,
                      const std::vector<SightReadings>& sights, std::size_t least) {
  StoredSetup* best = nullptr;
  for (StoredSetup& stored : *setups) {
    const std::size_t shared = CountShared(stored, setup, sights);
    if (shared < least) continue;
    least = shared + 1;
    best = &stored;
  }
  return best;
}

SightReadings ReadStored(const com::Ref<ISurveyObject>& sight) {
  com::Ref<ISurveyPoint> target;
  SightReadings readings = ReadSight(sight, kLost);
  const auto ends = sight.As<ITacmoMeasurement>();
  if (!ends) return readings;
  const HRESULT leads = ends->get_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.Out());
  if (SUCCEEDED(leads)) {
    target->get_UniqueID(&readings.target);
  } else if (!common::MayBeReadLater(leads)) {
    readings.lost = sight;
  }
  return readings;
}

}  // namespace

SightReadings ReadSight(IUnknown* sight, int32_t target) {
  const auto values = com::Query<IPolarMeasurement>(sight);
  const auto offsets = com::Query<ITacmoMeasurementOffset>(sight);
  SightReadings readings = {.target = target};
  for (std::size_t i = 0; i < readings.values.size(); ++i)
    readings.values[i] = Read(values, common::kPolarReadings[i].get);
  readings.rodHeight = Read(values, &IPolarMeasurement::get_RodHeight);
  for (std::size_t i = 0; i < readings.offsets.size(); ++i) {
    const Quantity offset = Read(offsets, common::kPolarOffsets<ITacmoMeasurementOffset>[i].get);
    readings.offsets[i] = static_cast<float>(offset.value_or(0));
  }
  return readings;
}

const SightReadings* StoredSetup::Find(const SightReadings& wanted,
                                       const std::set<const SightReadings*>& but) const {
  for (const int32_t target : {wanted.target, kLost}) {
    const auto [begin, end] = sights.equal_range(target);
    const auto found = std::find_if(begin, end, [&](const auto& sight) {
      return !but.contains(&sight.second) && HaveSameReadings(sight.second, wanted);
    });
    if (found != end) return &found->second;
  }
  return nullptr;
}

const SightReadings* StoredSetup::FindRenamed(const SightReadings& wanted,
                                              const std::set<const SightReadings*>& but) const {
  if (!wanted.values[0]) return nullptr;
  const auto found = std::ranges::find_if(sights, [&](const auto& sight) {
    return !but.contains(&sight.second) && HaveSameReadings(sight.second, wanted);
  });
  return found == sights.end() ? nullptr : &found->second;
}

const SightReadings* StoredSetup::FindTo(int32_t target, const std::set<const SightReadings*>& but) const {
  const auto [begin, end] = sights.equal_range(target);
  const auto found =
      std::find_if(begin, end, [&](const auto& sight) { return !but.contains(&sight.second); });
  return found == end ? nullptr : &found->second;
}

// What a file lacks may have been added since.
bool HasOtherHeights(const StoredSetup& stored, IInstrumentSetup* setup) {
  const Quantity height = ReadHeight(setup);
  return height && !AreEqual(stored.height, height, kLength);
}
bool HasOtherHeights(const SightReadings& stored, const SightReadings& sight) {
  return (sight.rodHeight && !AreEqual(stored.rodHeight, sight.rodHeight, kLength)) ||
         (sight.offsets != decltype(sight.offsets){} && stored.offsets != sight.offsets);
}

// Null: the survey lacks it.
HRESULT StoredSetups::ReadPoint(int32_t id, com::Ref<ISurveyPoint>* point) const {
  com::Ref<ISurveyDataset> dataset;
  if (id <= kLost) return S_OK;
  RETURN_IF_FAILED(survey_->get_SurveyDataset(dataset.Out()));
  const auto points = dataset.As<ISurveyPointContainer>();
  return points ? points->get_Point(id, point->Out()) : E_UNEXPECTED;
}

HRESULT StoredSetups::ReadSetup(const com::Ref<ISurveyObject>& object,
                                std::vector<StoredSetup>* setups) const {
  com::Ref<IEnumSurveyObject> sights;
  int32_t own = -1, its = -1;
  survey_->get_ID(&own);
  object->get_SurveyID(&its);
  const auto setup = object.As<ITacmoSetup>();
  if (own != its || !setup) return S_OK;
  StoredSetup& read = setups->emplace_back();
  read.object = object;
  read.height = ReadHeight(object.As<IInstrumentSetup>());
  RETURN_IF_FAILED(setup->GetAllMeasurements(sights.Out()));
  return common::ForEachFound(sights, [&](const com::Ref<ISurveyObject>& sight) {
    const SightReadings readings = ReadStored(sight);
    read.sights.emplace(readings.target, readings);
    return S_OK;
  });
}

HRESULT StoredSetups::ReadOnce(int32_t station, std::vector<StoredSetup>** setups) {
  const auto [known, isNew] = ofStation_.try_emplace(station);
  com::Ref<ISurveyPoint> point;
  com::Ref<IEnumSurveyObject> found;
  *setups = &known->second;
  if (isNew) RETURN_IF_FAILED(ReadPoint(station, &point));
  if (!point) return S_OK;
  RETURN_IF_FAILED(point->get_RelObjects(voskSurveySOCompositeMeasurement, voskSurveyTacmoSetupRoleSetupPoint,
                                         found.Out()));
  return common::ForEachFound(found,
                              [&](const com::Ref<ISurveyObject>& next) { return ReadSetup(next, *setups); });
}

HRESULT StoredSetups::ReadLost(ISurveyObject* setup, std::vector<StoredSetup>** setups) {
  int32_t id = -1;
  RETURN_IF_FAILED(setup->get_ID(&id));
  const auto [known, isNew] = lost_.try_emplace(id);
  *setups = &known->second;
  return isNew ? ReadSetup(com::Ref(setup), *setups) : S_OK;
}

HRESULT StoredSetups::ReadSeen(IEnumSurveyObject* found, std::vector<Seen>* sights) const {
  return common::ForEachFound(found, [&](const com::Ref<ISurveyObject>& next) {
    com::Ref<ISurveyPoint> from;
    const auto ends = next.As<ITacmoMeasurement>();
    if (ends && SUCCEEDED(ends->get_Point(voskSurveyTacmoMeasurementRoleOriginPoint, from.Out())) && from) {
      Seen& seen = sights->emplace_back(Seen{.sight = ReadSight(next, kLost)});
      return from->get_UniqueID(&seen.from);
    }
    com::Ref<IEnumSurveyObject> setups;
    RETURN_IF_FAILED(next->get_RelObjects(voskSurveySOCompositeMeasurement,
                                          voskSurveyTacmoSetupRoleMeasurement, setups.Out()));
    return common::ForEachFound(setups, [&](const com::Ref<ISurveyObject>& setup) {
      sights->push_back({.sight = ReadSight(next, kLost), .setup = setup});
      return S_OK;
    });
  });
}

HRESULT StoredSetups::ReadSightsTo(int32_t target, std::vector<Seen>* sights) const {
  com::Ref<ISurveyPoint> point;
  com::Ref<IEnumSurveyObject> found;
  RETURN_IF_FAILED(ReadPoint(target, &point));
  if (!point) return S_OK;
  RETURN_IF_FAILED(point->get_RelObjects(voskSurveySOSimpleMeasurement,
                                         voskSurveyTacmoMeasurementRoleDestinationPoint, found.Out()));
  return ReadSeen(found, sights);
}

// To any target. This goes through all measurements.
HRESULT StoredSetups::ReadSightsLike(const SightReadings& wanted, std::vector<Seen>* sights) const {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyClass> measurements;
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> found;
  const auto number = [](double value) { return os::FromUtf8(os::NumberText(value)); };
  const double distance = *wanted.values[2];
  RETURN_IF_FAILED(survey_->get_SurveyDataset(dataset.Out()));
  RETURN_IF_FAILED(common::FindPackageClass(dataset, voskSurveySOSimpleMeasurement,
                                            CLSID_TacmoMeasurementClass, &measurements));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->AddSurvey(survey_.get()));
  RETURN_IF_FAILED(
      filter->put_WhereClause(com::String(u"SlopeDistance BETWEEN " + number(distance - kLength) + u" AND " +
                                          number(distance + kLength))
                                  .get()));
  RETURN_IF_FAILED(measurements->Search(filter, VARIANT_FALSE, found.Out()));
  return ReadSeen(found, sights);
}

HRESULT StoredSetups::FindAmong(const std::vector<Seen>& seen, const SightReadings& sight,
                                IInstrumentSetup* setup, const std::vector<SightReadings>& sights,
                                StoredSetup** found) {
  constexpr std::size_t kLeastShared = 2;
  for (const Seen& each : seen) {
    std::vector<StoredSetup>* there = nullptr;
    if (*found || !HaveSameReadings(each.sight, sight)) continue;
    RETURN_IF_FAILED(each.setup ? ReadLost(each.setup, &there) : ReadOnce(each.from, &there));
    *found = FindBest(there, setup, sights, kLeastShared);
  }
  return S_OK;
}

// By the last points that were seen before: few other setups have seen them. Behind them are new ones. Where
// all points have other names, the first setup tells those of the others.
HRESULT StoredSetups::FindMoved(IInstrumentSetup* setup, const std::vector<SightReadings>& sights,
                                StoredSetup** found) {
  constexpr std::size_t kTried = 3;
  std::size_t tried = 0;
  for (std::size_t i = sights.size(); i-- > 0 && tried < kTried && !*found;) {
    if (!sights[i].values[2]) continue;
    const auto [known, isNew] = toTarget_.try_emplace(sights[i].target);
    if (isNew) RETURN_IF_FAILED(ReadSightsTo(sights[i].target, &known->second));
    if (!known->second.empty()) ++tried;
    RETURN_IF_FAILED(FindAmong(known->second, sights[i], setup, sights, found));
  }
  const auto first =
      std::ranges::find_if(sights, [](const SightReadings& sight) { return sight.values[2].has_value(); });
  if (*found || first == sights.end() || searchesLeft_ == 0) return S_OK;
  std::vector<Seen> like;
  --searchesLeft_;
  RETURN_IF_FAILED(ReadSightsLike(*first, &like));
  return FindAmong(like, *first, setup, sights, found);
}

HRESULT StoredSetups::Find(int32_t station, IInstrumentSetup* setup, const std::vector<SightReadings>& sights,
                           StoredSetup** found) {
  std::vector<StoredSetup>* there = nullptr;
  RETURN_IF_FAILED(ReadOnce(station, &there));
  *found = FindBest(there, setup, sights, 1);
  if (!*found) RETURN_IF_FAILED(FindMoved(setup, sights, found));
  if (*found) {
    searchesLeft_ = 0;
    return S_OK;
  }
  // The file had ended before the first sight.
  const auto empty = std::ranges::find_if(*there, [&](const StoredSetup& stored) {
    return stored.sights.empty() && !HasOtherHeights(stored, setup);
  });
  if (empty != there->end()) *found = &*empty;
  return S_OK;
}

}  // namespace exchange
