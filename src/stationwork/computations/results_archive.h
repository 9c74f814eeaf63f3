// Results of a computation in its row. Writing and reading take the same way through them, so that a layout
// stands in one place:
//
//   i16 1 | i32 state | ... | i32 -1 if something contradicts itself |
//   common::CoordinateChoices of what was taken away
//
// All members throw failures.
#pragma once

#include <algorithm>

#include "com/stream.h"
#include "common/stream_items.h"
#include "common/values/values.h"
#include "idl/fieldstore.h"

namespace stationwork {

class ResultsArchive {
 public:
  // Reads results that are as old as `age`, a time tag.
  ResultsArchive(IStream* stream, bool reads, int32_t age = 0) : stream_(stream), reads_(reads), age_(age) {}

  bool reads() const { return reads_; }
  // Something that the results depend on has changed since.
  bool isOutdated() const { return isOutdated_; }

  template <class T>
  void Number(T* value) {
    com::ThrowIfFailed(reads_ ? com::ReadValue(stream_, value) : com::WriteValue(stream_, *value));
  }
  void Value(com::Variant* value) {
    com::ThrowIfFailed(reads_ ? common::ReadVariantFromStream(stream_, value)
                              : common::WriteVariantToStream(stream_, *value));
  }
  // False: the results end here, as others write them.
  bool HasMore() const { return !reads_ || com::BytesLeft(stream_) > 0; }
  // What must be the same when it is read again.
  void Fixed(std::size_t value) {
    auto number = static_cast<int32_t>(value);
    const int32_t expected = number;
    Number(&number);
    if (number != expected) throw com::Failure(E_FAIL);
  }
  // A setting that was in force.
  void Setting(const com::Variant& value) {
    com::Variant stored = value;
    Value(&stored);
    isOutdated_ = isOutdated_ || !common::SameValue(stored, value);
  }
  // A property of the engine's results, empty without them.
  template <class I>
  void Figure(I* results, HRESULT (I::*get)(VARIANT*), HRESULT (I::*put)(VARIANT)) {
    com::Variant value;
    if (!reads_ && results) (results->*get)(value.Out());
    Value(&value);
    if (reads_ && results && !value.IsEmpty()) com::ThrowIfFailed((results->*put)(value));
  }

  // An object that must be there.
  void Expect(ISurveyObject* object) const {
    if (reads_ && !object) throw com::Failure(E_FAIL);
  }
  // One that mustn't be newer than the results, either.
  void Input(ISurveyObject* object) {
    int32_t modified = 0;
    Expect(object);
    if (!reads_) return;
    com::ThrowIfFailed(object->get_LatestModified(&modified));
    isOutdated_ = isOutdated_ || modified > age_;
  }

 private:
  com::Borrowed<IStream> stream_;
  bool reads_, isOutdated_ = false;
  int32_t age_;
};

}  // namespace stationwork
