/*
 * Keeps a small set of flags per point ID and result number while a coordinate is gone, and
 * applies them to the coordinate that takes its place. Keep has to run while the old coordinate
 * still exists, since it asks that one for its survey and its state. Add then takes the entry out
 * again, and Move puts entries under another point's ID. Between sessions the map travels as a
 * trailer at the end of a stream: Write appends it, and Read cuts it off.
 */
#include "common/points/coordinate_choices.h"

#include <cstring>
#include <utility>

#include "common/objects/survey_objects.h"

namespace common {

namespace {

struct Current {
  com::Ref<ISurvey> survey;
  com::Ref<IKVCoordinate> coordinate;  // null: none
  VARIANT_BOOL isFixed = VARIANT_FALSE, isShown = VARIANT_TRUE;
};

// What the point has in the survey of this one.
Current CurrentBeside(ISurveyObject* coordinate, IKVPoint* point) {
  Current current;
  if (!coordinate || !point || FAILED(coordinate->get_Survey(current.survey.Out())) ||
      FAILED(point->GetCurrentCoordinate(current.survey, current.coordinate.Out(), &current.isFixed)))
    return current;
  point->get_UseForGIS(current.survey, &current.isShown);
  return current;
}

}  // namespace

void CoordinateChoices::Keep(ISurveyObject* point, ISurveyObject* coordinate, int32_t result) {
  // Starts as included, so a coordinate that isn't computed, or can't tell, doesn't count as left
  // out.
  VARIANT_BOOL isIncluded = VARIANT_TRUE;
  int32_t choice = 0;
  const auto computed = com::Query<IKVComputedCoordinate>(coordinate);
  const Current current = CurrentBeside(coordinate, com::Query<IKVPoint>(point));
  if (computed && SUCCEEDED(computed->get_IncludeInMean(&isIncluded)) && !isIncluded) choice |= kLeftOut;
  // A fixed current coordinate alone says too little: it may be another one of the same point.
  if (current.isFixed && IsSameSurveyObject(current.coordinate.As<ISurveyObject>(), coordinate))
    choice |= kCurrent;
  if (!current.isShown) choice |= kHidden;  // also as part of a mean, which goes with it
  const std::pair key{GetSurveyObjectIDs(point).id, result};
  // What was kept earlier under this key goes even if there is no choice now. So Keep leaves no
  // entry without a flag.
  choices_.erase(key);
  if (choice) choices_[key] = choice;
}

bool CoordinateChoices::Move(int32_t from, int32_t to) {
  bool any = false;
  // The keys are sorted by point, then by result, so the lowest result is where this point's
  // entries begin. `next` moves on before its entry is extracted, as extracting invalidates
  // iterators to that entry. From 5 to 9, the keys (5,0), (5,2), (6,0) become (6,0), (9,0), (9,2).
  for (auto next = choices_.lower_bound({from, INT32_MIN});
       next != choices_.end() && next->first.first == from; any = true) {
    auto choice = choices_.extract(next++);
    choice.key().first = to;
    choices_.insert(std::move(choice));  // one of the other's own stays
  }
  // True also if the moved entries gave way to those that the target had already.
  return any;
}

HRESULT CoordinateChoices::Add(IKVPoint* point, IKVCoordinate* coordinate,
                               const std::function<HRESULT()>& store, int32_t result) {
  int32_t choice = 0;
  if (const auto kept = choices_.extract({GetSurveyObjectIDs(com::Query<ISurveyObject>(point)).id, result}))
    choice = kept.mapped();
  const auto computed = com::Query<IKVComputedCoordinate>(coordinate);
  // Set before `store` runs, so that the coordinate is stored with it.
  if (computed && choice & kLeftOut) RETURN_IF_FAILED(computed->put_IncludeInMean(VARIANT_FALSE));
  RETURN_IF_FAILED(store());
  RETURN_IF_FAILED(point->AddCoordinate(coordinate));
  // Somebody may have chosen another one meanwhile.
  const Current current = CurrentBeside(com::Query<ISurveyObject>(coordinate), point);
  if (choice & kCurrent && !current.isFixed) RETURN_IF_FAILED(point->SetFixedCurrentCoordinate(coordinate));
  return choice & kHidden && !current.coordinate ? point->put_UseForGIS(current.survey, VARIANT_FALSE) : S_OK;
}

std::span<const std::byte> CoordinateChoices::Read(std::span<const std::byte> content) {
  int32_t end[2] = {};  // the count and the mark
  choices_.clear();
  if (content.size() < sizeof end) return content;
  const auto before = content.first(content.size() - sizeof end);
  std::memcpy(end, before.data() + before.size(), sizeof end);
  // Dividing the size, not multiplying the count, keeps a huge count from overflowing. Content
  // that doesn't end in a fitting trailer is returned whole, and no choices are known then.
  if (end[1] != kMark || end[0] < 0 || before.size() / sizeof(Entry) < static_cast<std::size_t>(end[0]))
    return content;
  const std::size_t size = end[0] * sizeof(Entry);
  for (auto rest = before.last(size); !rest.empty(); rest = rest.subspan(sizeof(Entry))) {
    Entry entry;
    // Copied, as the bytes needn't be aligned for an Entry.
    std::memcpy(&entry, rest.data(), sizeof entry);
    choices_[{entry.point, entry.result}] = entry.choice;
  }
  // With 40 bytes of other content and two entries, 40 + 24 + 8 = 72 bytes came in: `before` has
  // 64, the entries take 24 of them, and the first 40 are returned.
  return before.first(before.size() - size);
}

HRESULT CoordinateChoices::Write(IStream* stream) const {
  if (choices_.empty()) return S_OK;
  for (const auto& [key, choice] : choices_)
    RETURN_IF_FAILED(com::WriteValue(stream, Entry{key.first, key.second, choice}));
  // Count and mark come last because Read starts from the end.
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(choices_.size())));
  return com::WriteValue(stream, kMark);
}

}  // namespace common
