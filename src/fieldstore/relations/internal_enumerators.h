// Lists that the parts of the survey database hand to each other. Whoever makes one fills it; it may grow and
// shrink while it is read.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "com/object.h"
#include "fieldstore/internal.h"
#include "fieldstore/relations/known_relations.h"

namespace fieldstore {

// Each pair once, in ascending order.
class IDPairList final : public com::Object<IDPairList, IEnumIDPair> {
 public:
  static constexpr bool kAggregatable = false;
  void Insert(int32_t objectID, int32_t classID) { pairs_.emplace(objectID, classID); }
  std::size_t Count() const { return pairs_.size(); }

  // IEnumIDPair. The end writes nothing.
  HRESULT Next(int32_t* ObjectID, int32_t* ClassID) override;
  HRESULT Reset() override;

 private:
  std::set<IDPair> pairs_;
  std::optional<IDPair> last_;
};

// Survey objects by their IDs; the first one with an ID stays.
class SurveyObjectMap final : public com::Object<SurveyObjectMap, IEnumSurveyObjectEdit, IEnumSurveyObject> {
 public:
  static constexpr bool kAggregatable = false;
  ISurveyObject* Find(int32_t objectID, int32_t classID) const;  // lent, null when it isn't here
  void SetSource(IUnknown* source) { source_ = source; }         // stays alive with the list

  // IEnumSurveyObjectEdit, IEnumSurveyObject
  HRESULT Next(ISurveyObject** Object) override;
  HRESULT Reset() override;
  HRESULT Add(ISurveyObject* Object) override;

 private:
  std::map<IDPair, com::Ref<ISurveyObject>> objects_;
  std::optional<IDPair> last_;
  com::Ref<IUnknown> source_;
};

// The relations of many objects, one enumerator for each.
class RelRowsList final : public com::Object<RelRowsList, IRelRowsList> {
 public:
  static constexpr bool kAggregatable = false;
  void Append(com::Ref<IEnumRelRows> rows) { lists_.push_back(std::move(rows)); }

  // IRelRowsList
  HRESULT Next(IEnumRelRows** Rows) override;
  HRESULT Reset() override;

 private:
  std::vector<com::Ref<IEnumRelRows>> lists_;
  std::size_t next_ = 0;
};

}  // namespace fieldstore
