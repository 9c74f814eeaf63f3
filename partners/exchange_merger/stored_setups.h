#pragma once

#include <array>
#include <optional>
#include <set>
#include <unordered_map>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/survey_engine.h"

namespace exchange {

constexpr int32_t kLost = 0;  // instead of a point's unique ID: somebody has deleted it

struct SightReadings {
  int32_t target = kLost;
  std::array<std::optional<double>, 3> values;  // direction, vertical angle, slope distance
  // Typed by people, who correct them later.
  std::optional<double> rodHeight;
  std::array<float, 3> offsets = {};  // stored so
  com::Ref<ISurveyObject> lost;       // the sight itself when somebody has deleted its target
};
SightReadings ReadSight(IUnknown* sight, int32_t target);

struct StoredSetup {
  com::Ref<ISurveyObject> object;
  std::optional<double> height;
  std::unordered_multimap<int32_t, SightReadings> sights;  // by target

  // A sight with the same readings, to this target or one that is lost, that isn't one of `but`, or null.
  const SightReadings* Find(const SightReadings& wanted,
                            const std::set<const SightReadings*>& but = {}) const;
  // One with the same readings to a target of another name, which somebody has corrected, or null.
  const SightReadings* FindRenamed(const SightReadings& wanted,
                                   const std::set<const SightReadings*>& but) const;
  // Any sight to this target that isn't one of `but`, or null.
  const SightReadings* FindTo(int32_t target, const std::set<const SightReadings*>& but) const;
};
bool HasOtherHeights(const StoredSetup& stored, IInstrumentSetup* setup);
bool HasOtherHeights(const SightReadings& stored, const SightReadings& sight);

// The setups that the survey has before an import. Those of a station are read once: some have hundreds.
//
// A setup is known again by what the instrument read, since no two sessions read the same. Files that were
// continued have more sights than the survey, and so do those of which somebody deleted one; but a target of
// both has the same readings in both, unless somebody has corrected them. Dates say nothing: many files have
// none, and then theirs is that of the file. Whoever had typed a wrong station in the field has moved the
// setup; it has none at all when somebody has deleted the point.
//
// Points are their unique IDs. Those that the survey lacks are below 0.
class StoredSetups {
 public:
  explicit StoredSetups(ISurvey* survey) : survey_(survey) {}
  // The stored one that a setup of a file with these sights is, or null.
  HRESULT Find(int32_t station, IInstrumentSetup* setup, const std::vector<SightReadings>& sights,
               StoredSetup** found);

 private:
  struct Seen {
    SightReadings sight;
    int32_t from = kLost;
    com::Ref<ISurveyObject> setup;  // that has lost its station
  };
  HRESULT ReadPoint(int32_t id, com::Ref<ISurveyPoint>* point) const;
  HRESULT ReadSetup(const com::Ref<ISurveyObject>& object, std::vector<StoredSetup>* setups) const;
  HRESULT ReadOnce(int32_t station, std::vector<StoredSetup>** setups);
  HRESULT ReadLost(ISurveyObject* setup, std::vector<StoredSetup>** setups);
  HRESULT ReadSeen(IEnumSurveyObject* found, std::vector<Seen>* sights) const;
  HRESULT ReadSightsTo(int32_t target, std::vector<Seen>* sights) const;
  HRESULT ReadSightsLike(const SightReadings& wanted, std::vector<Seen>* sights) const;
  HRESULT FindAmong(const std::vector<Seen>& seen, const SightReadings& sight, IInstrumentSetup* setup,
                    const std::vector<SightReadings>& sights, StoredSetup** found);
  HRESULT FindMoved(IInstrumentSetup* setup, const std::vector<SightReadings>& sights, StoredSetup** found);

  com::Borrowed<ISurvey> survey_;
  int searchesLeft_ = 3;  // through all measurements, until one is found
  std::unordered_map<int32_t, std::vector<StoredSetup>> ofStation_;
  std::unordered_map<int32_t, std::vector<StoredSetup>> lost_;  // one each, by its ID
  std::unordered_map<int32_t, std::vector<Seen>> toTarget_;
};

}  // namespace exchange
