/*
 * Walks and edits a linked list through one shared cursor. List iterators stay valid when other
 * elements come or go, which the cursor and the map of places rely on.
 */
#include "transfercore/object_sequence.h"

#include <iterator>

namespace transfercore {

// Steps from the nearer end: of 10 objects, index 8 is two steps back from the end. `index` must
// be below the size.
IDXDataObject* ObjectSequence::At(std::size_t index) {
  const std::size_t fromEnd = objects_.size() - index;
  at_ = index <= fromEnd ? std::next(objects_.begin(), static_cast<std::ptrdiff_t>(index))
                         : std::prev(objects_.end(), static_cast<std::ptrdiff_t>(fromEnd));
  return *at_;
}

IDXDataObject* ObjectSequence::Next() {
  // The first call after Reset returns the first object without a step.
  if (returned_ && at_ != objects_.end()) ++at_;
  if (at_ == objects_.end()) return nullptr;
  returned_ = true;
  return *at_;
}

IDXDataObject* ObjectSequence::Previous() {
  if (at_ == objects_.begin()) {
    returned_ = false;
    return nullptr;
  }
  return *--at_;
}

void ObjectSequence::Add(IDXDataObject* object) {
  const auto place = objects_.insert(at_, com::Ref(object));
  if (!places_.empty()) places_.emplace(object, place);
}

bool ObjectSequence::Remove(IDXDataObject* object) {
  if (places_.empty()) FindPlaces();
  const auto found = places_.find(object);
  if (found == places_.end()) return false;
  const Objects::iterator place = found->second;
  if (place == at_) {
    // The cursor must leave the element before it is erased. It steps back, so that Next goes on
    // with the successor; at the start it steps forward and Next returns that object without a
    // step.
    if (returned_ && at_ != objects_.begin()) {
      --at_;
    } else {
      ++at_;
      returned_ = false;
    }
  }
  places_.erase(found);
  objects_.erase(place);
  return true;
}

void ObjectSequence::Clear() {
  places_.clear();
  Objects old;
  old.swap(objects_);  // what the objects do in their last moments finds an empty sequence
  Reset();
}

void ObjectSequence::FindPlaces() {
  places_.reserve(objects_.size());
  for (auto place = objects_.begin(); place != objects_.end(); ++place) places_.emplace(*place, place);
}

}  // namespace transfercore
