#pragma once

#include <unordered_map>
#include <vector>

#include "com/ref.h"
#include "exchange_merger/core/known_setup.h"
#include "idl/fieldstore.h"
#include "idl/survey_engine.h"

namespace exchange {

SightReadings ReadSight(IUnknown* sight, int32_t target);
std::optional<double> ReadHeight(IUnknown* setup);  // of the instrument

struct StoredSetup {
  com::Ref<ISurveyObject> object;
  int32_t station = kLost;
  SetupReadings readings;
  std::unordered_map<std::size_t, com::Ref<ISurveyObject>> lost;  // sights without a target, by their place
};

// The setups that the survey has before an import. Each is read once: some stations have hundreds.
//
// Whoever had typed a wrong station in the field has moved the setup, and it has none at all when somebody
// has deleted the point. Then its sights lead to it.
//
// Points are their unique IDs. Those that the survey lacks are below 0.
class StoredSetups {
 public:
  explicit StoredSetups(ISurvey* survey) : survey_(survey) {}
  // The stored one that this setup of a file is, or null.
  HRESULT Find(int32_t station, const SetupReadings& setup, StoredSetup** found);
  // Where that is none: one of the same station that it may be, corrected in the file, or null.
  const StoredSetup* FindLike(int32_t station, const SetupReadings& setup) const;

 private:
  struct Seen {
    SightReadings readings;
    com::Ref<ISurveyObject> object;
  };
  HRESULT FindUsers(int32_t point, voskSurveyObjectType type, int32_t role,
                    com::Ref<IEnumSurveyObject>* users) const;
  HRESULT FindMeasured(double distance, com::Ref<IEnumSurveyObject>* sights) const;
  HRESULT ReadSetups(IEnumSurveyObject* found, std::vector<StoredSetup*>* setups);
  static HRESULT ReadSeen(IEnumSurveyObject* found, std::vector<Seen>* sights);
  HRESULT FindBySight(const SightReadings& sight, const std::vector<Seen>& seen, const SetupReadings& setup,
                      StoredSetup** found);
  HRESULT FindMoved(const SetupReadings& setup, StoredSetup** found);

  com::Borrowed<ISurvey> survey_;
  int searchesLeft_ = 3;                             // through all measurements, until a setup is found
  std::unordered_map<int32_t, StoredSetup> setups_;  // by their IDs
  std::unordered_map<int32_t, std::vector<StoredSetup*>> ofStation_;
  std::unordered_map<int32_t, std::vector<Seen>> toTarget_;
};

}  // namespace exchange
