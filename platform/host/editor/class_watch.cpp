/*
 * Keeps one event subscription for each distinct class in the list it was last given, and hands
 * row events to a callback. After a creation or change it stores the row once more if changed
 * fields are found in it. Follow({}) ends the subscriptions.
 */
#include "host/editor/class_watch.h"

#include <algorithm>

#include "com/events.h"
#include "idl/host_fields.h"

namespace host {

namespace {

// Answers false also when the row can't report its changes, so nothing is stored then.
bool HasChanges(IHostRow* row) {
  const auto changes = com::Query<IHostRowChanges>(row);
  com::Ref<IHostFields> fields;
  int32_t count = 0;
  if (!changes || FAILED(row->get_Fields(fields.Out())) || FAILED(fields->get_FieldCount(&count)))
    return false;
  for (int32_t i = 0; i < count; ++i) {
    VARIANT_BOOL changed = VARIANT_FALSE;
    if (SUCCEEDED(changes->get_ValueChanged(i, &changed)) && changed) return true;
  }
  return false;
}

}  // namespace

void ClassWatch::Follow(std::vector<com::Ref<IHostFeatureClass>> classes) {
  std::vector<Followed> now;
  for (const com::Ref<IHostFeatureClass>& featureClass : classes) {
    auto same = [&](const Followed& other) { return com::SameObject(other.featureClass, featureClass); };
    if (std::any_of(now.begin(), now.end(), same)) continue;
    const auto known = std::find_if(followed_.begin(), followed_.end(), same);
    if (known != followed_.end()) {
      // A class that stays keeps its cookie and isn't advised a second time. Taken out of
      // followed_, it leaves there only those to unadvise after the swap.
      now.push_back(std::move(*known));
      followed_.erase(known);
      continue;
    }
    uint32_t cookie = 0;
    if (SUCCEEDED(com::AdviseWeakly(featureClass, Unknown(), IHostFeatureClassEvents::iid, &cookie)))
      now.push_back({featureClass, cookie});
  }
  followed_.swap(now);
  for (Followed& gone : now) com::Unadvise(gone.featureClass, IHostFeatureClassEvents::iid, &gone.cookie);
}

HRESULT ClassWatch::On(Event event, IHostRow* row) {
  if (storing_) return S_OK;  // what follows from the event below
  return com::Guard([&]() -> HRESULT {
    tell_(event, row);
    if (event == Event::kDeleted || !HasChanges(row)) return S_OK;
    storing_ = true;
    const HRESULT result = row->Store();
    storing_ = false;
    return result;
  });
}

}  // namespace host
