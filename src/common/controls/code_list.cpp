/*
 * Keeps codes sorted in a map and walks them with two independent places, one for listing and one
 * for searching. FindFirst sets the start and the typed text, FindNext steps on, and both leave
 * the matching to FindFrom. The places are map iterators, which stay valid while codes are added;
 * Clear has to reset them.
 */
#include "common/controls/code_list.h"

#include "common/values/values.h"
#include "os/text.h"

namespace common {

bool TypedText::Fits(std::u16string_view text) const {
  const std::size_t typed = start.size() + end.size();
  // Must precede the cuts below, as a text shorter than `end` would make the subtraction wrap. It
  // also stops overlaps: "ab" doesn't fit start "ab" with end "b".
  if (wildcard ? text.size() < typed : text.size() != typed) return false;
  const auto first = text.substr(0, start.size()), last = text.substr(text.size() - end.size());
  if (compareCase) return first == start && last == end;
  return os::EqualNoCase(first, start) && os::EqualNoCase(last, end);
}

bool CodeList::Add(const VARIANT& code, std::u16string_view text) {
  // A code already listed keeps its old text.
  return codes_.emplace(com::Variant(code), text).second;
}

void CodeList::Clear() {
  codes_.clear();
  next_ = found_ = codes_.end();
  listing_ = searching_ = false;
}

const CodeList::Entry* CodeList::Find(const VARIANT& code) const {
  const auto found = IsMissing(code) ? codes_.end() : codes_.find(com::Variant(code));
  return found == codes_.end() ? nullptr : &*found;
}

const CodeList::Entry* CodeList::Next() {
  // The first call after Rewind goes to the beginning, so codes added until then are included.
  if (!std::exchange(listing_, true)) next_ = codes_.begin();
  return next_ == codes_.end() ? nullptr : &*next_++;
}

const CodeList::Entry* CodeList::FindFirst(const VARIANT& from, TypedText typed) {
  searching_ = true;
  // A `from` that isn't listed finds nothing at all; the search doesn't start at the next code.
  found_ = IsMissing(from) ? codes_.begin() : codes_.find(com::Variant(from));
  typed_ = std::move(typed);
  return FindFrom();
}

const CodeList::Entry* CodeList::FindNext() {
  // The end must not be stepped over, so further calls keep returning null.
  if (found_ != codes_.end()) ++found_;
  return FindFrom();
}

const CodeList::Entry* CodeList::FindFrom() {
  while (found_ != codes_.end() && !typed_.Fits(found_->second)) ++found_;
  return found_ == codes_.end() ? nullptr : &*found_;
}

HRESULT HandOutCode(const CodeList::Entry* entry, VARIANT* code, BSTR* text) {
  *text = nullptr;
  ClearVariantToNull(code);
  if (!entry) return S_FALSE;
  RETURN_IF_FAILED(com::CopyVariant(code, &entry->first));
  return entry->second.empty() ? S_OK : com::CopyText(entry->second, text);
}

}  // namespace common
