/*
 * Carries people's choices about coordinates over a time in which the coordinates don't exist.
 * Keep notes them before deletion, Write and Read take them through the row, and LeaveOut and
 * MakeCurrent apply them to the new coordinates. All of them find a choice by point and
 * measurement, since the coordinate's own identity is lost.
 */
#include "stationwork/computations/choices.h"

#include <cstring>

#include "idl/markwork.h"

namespace stationwork {

namespace {

std::pair<int32_t, int32_t> KeyOf(const Place& place) {
  return {common::GetSurveyObjectIDs(place.point).id, place.sight};
}

// Whether people have chosen the point's current coordinate.
bool IsChosen(ISurvey* survey, const Place& place, com::Ref<IKVCoordinate>* current) {
  VARIANT_BOOL isFixed = VARIANT_FALSE;
  const auto point = place.point.As<IKVPoint>();
  return point && SUCCEEDED(point->GetCurrentCoordinate(survey, current->Out(), &isFixed)) && *current &&
         isFixed;
}

}  // namespace

void Choices::Read(std::span<const std::byte> results) {
  int32_t end[2] = {};  // the count and the mark
  choices_.clear();
  if (results.size() < sizeof end) return;
  // Cuts off the count and mark, which stay readable just behind the shortened span.
  results = results.first(results.size() - sizeof end);
  std::memcpy(end, results.data() + results.size(), sizeof end);
  // Dividing avoids an overflow by a huge count. Two entries take 24 bytes and 8 for the end: 24 /
  // 12 allows a count of 2. Anything that doesn't fit leaves no choices.
  if (end[1] != kMark || end[0] < 0 || results.size() / sizeof(Entry) < static_cast<std::size_t>(end[0]))
    return;
  // Other results stand ahead of the entries, so these are counted from the back.
  for (results = results.last(end[0] * sizeof(Entry)); !results.empty();
       results = results.subspan(sizeof(Entry))) {
    Entry entry;
    // Copied, as the bytes needn't be aligned for an Entry.
    std::memcpy(&entry, results.data(), sizeof entry);
    choices_[{entry.point, entry.sight}] = entry.choice;
  }
}

void Choices::Write(IStream* results) const {
  if (choices_.empty()) return;
  for (const auto& [key, choice] : choices_)
    com::ThrowIfFailed(com::WriteValue(results, Entry{key.first, key.second, choice}));
  // Count and mark must come last, where Read looks for them.
  com::ThrowIfFailed(com::WriteValue(results, static_cast<int32_t>(choices_.size())));
  com::ThrowIfFailed(com::WriteValue(results, kMark));
}

void Choices::Keep(ISurvey* survey, const Place& place) {
  VARIANT_BOOL isIncluded = VARIANT_TRUE;
  com::Ref<IKVCoordinate> current;
  int32_t choice = 0;
  const auto computed = place.coordinate.As<IKVComputedCoordinate>();
  // A flag that can't be read counts as included.
  if (computed && SUCCEEDED(computed->get_IncludeInMean(&isIncluded)) && !isIncluded) choice |= kLeftOut;
  // The fixed coordinate may be another one of the same point, which says nothing about this
  // place.
  if (IsChosen(survey, place, &current) &&
      common::IsSameSurveyObject(current.As<ISurveyObject>(), place.Stored()))
    choice |= kCurrent;
  // Both choices together give 3. Without any, an entry from before stays.
  if (choice) choices_[KeyOf(place)] = choice;
}

bool Choices::Has(const Place& place, Choice choice) const {
  const auto found = choices_.find(KeyOf(place));
  return found != choices_.end() && (found->second & choice);
}

void Choices::LeaveOut(const Place& place) const {
  if (Has(place, kLeftOut))
    com::ThrowIfFailed(place.coordinate.As<IKVComputedCoordinate>()->put_IncludeInMean(VARIANT_FALSE));
}

// Somebody may have chosen another one meanwhile.
void Choices::MakeCurrent(ISurvey* survey, const Place& place) const {
  com::Ref<IKVCoordinate> current;
  // Leaves any fixed coordinate alone, even a different one.
  if (Has(place, kCurrent) && !IsChosen(survey, place, &current)) {
    com::ThrowIfFailed(
        place.point.As<IKVPoint>()->SetFixedCurrentCoordinate(place.coordinate.As<IKVCoordinate>()));
  }
}

}  // namespace stationwork
