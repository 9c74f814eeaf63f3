// Finds the objects that a survey has already: those with the same values in all fields of its class's unique
// indexes.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "com/variant.h"
#include "common/progress.h"
#include "idl/fieldstore.h"

namespace transfercore {

struct MergeEntry {
  com::Ref<ISurveyObject> object;
  bool matched = false;   // the object is the stored one
  bool repeated = false;  // an entry before it has the same key
};

class KeyMatching {
 public:
  KeyMatching(ISurveyClass* surveyClass, ISurvey* survey, std::vector<MergeEntry>* entries, bool update)
      : class_(surveyClass), survey_(survey), entries_(*entries), update_(update) {}

  // Stored objects take the places of new ones, and their new relations; with `update` their values, too.
  HRESULT Run(common::Progress* progress);

 private:
  // Equal for equal keys. Numbers of different types are the same in the first field only.
  using Key = std::u16string;

  HRESULT FindKeyFields(IHostIndexes* indexes);
  HRESULT ReadKey(ISurveyObject* object, Key* key, com::Variant* first) const;
  HRESULT Match(const std::u16string& values, common::Progress* progress);
  HRESULT Bind(MergeEntry* entry, ISurveyObject* stored) const;

  com::Borrowed<ISurveyClass> class_;
  com::Borrowed<ISurvey> survey_;
  std::vector<MergeEntry>& entries_;
  const bool update_;
  com::String firstName_;
  std::vector<int32_t> fields_;
  std::unordered_map<Key, std::size_t> entryOf_;
};

}  // namespace transfercore
