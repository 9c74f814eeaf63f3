/*
 * Enumerators whose content may change between two calls. The pair list and the object map
 * remember the key they handed out last, not an iterator, and look for the next greater key at
 * each call; the list of relation enumerators counts its position in a vector instead. Reset
 * starts any of them over.
 */
#include "fieldstore/relations/internal_enumerators.h"

namespace fieldstore {

namespace {

// The entry after the last one that was read, which may be gone by now.
template <class Entries>
auto After(const Entries& entries, const std::optional<IDPair>& last) {
  // With objects 3, 5 and 9 of one class and 5 read last, the next is 9 even if 5 was erased
  // meanwhile. A 4 inserted then is only seen after Reset.
  return last ? entries.upper_bound(*last) : entries.begin();
}

}  // namespace

HRESULT IDPairList::Next(int32_t* ObjectID, int32_t* ClassID) {
  if (!ObjectID || !ClassID) return E_POINTER;
  const auto next = After(pairs_, last_);
  // The last key stays at the end, so a greater pair inserted later is still handed out without
  // Reset.
  if (next == pairs_.end()) return S_FALSE;
  last_ = *next;
  std::tie(*ObjectID, *ClassID) = *next;
  return S_OK;
}

HRESULT IDPairList::Reset() {
  last_.reset();
  return S_OK;
}

ISurveyObject* SurveyObjectMap::Find(int32_t objectID, int32_t classID) const {
  const auto found = objects_.find({objectID, classID});
  return found == objects_.end() ? nullptr : found->second.get();
}

HRESULT SurveyObjectMap::Next(ISurveyObject** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  const auto next = After(objects_, last_);
  if (next == objects_.end()) return S_FALSE;
  last_ = next->first;
  return next->second.CopyTo(Object);
}

HRESULT SurveyObjectMap::Reset() {
  last_.reset();
  return S_OK;
}

HRESULT SurveyObjectMap::Add(ISurveyObject* Object) {
  if (!Object) return S_OK;
  IDPair ids;
  RETURN_IF_FAILED(Object->get_ID(&ids.first));
  RETURN_IF_FAILED(Object->get_SurveyClassID(&ids.second));
  return com::Guard([&] { objects_.try_emplace(ids, Object); });
}

HRESULT RelRowsList::Next(IEnumRelRows** Rows) {
  if (!Rows) return E_POINTER;
  *Rows = nullptr;
  return next_ < lists_.size() ? lists_[next_++].CopyTo(Rows) : S_FALSE;
}

HRESULT RelRowsList::Reset() {
  next_ = 0;
  return S_OK;
}

}  // namespace fieldstore
