/*
 * Saves and loads the descriptors of cell editors and checks the values given to them. A field
 * editor handles the part it shares with the others first and its own limits after it, in the same
 * order for reading and writing, since nothing in the stream marks where a value begins. The sizes
 * are added up separately and must match what is written, so a new stored value has to be entered
 * in Read, Write and AddSize alike.
 */
#include "gridworks/columns/cell_edits.h"

#include "com/module.h"

namespace gridworks {

HRESULT TextEdit::Read(IStream* stream) {
  RETURN_IF_FAILED(FieldEdit::Read(stream));
  return com::ReadValue(stream, &maxLength_);
}

// A text editor takes 12 bytes: 4 each for the editor, the kind of value and the longest text.
HRESULT TextEdit::Write(IStream* stream, bool clearDirty) {
  RETURN_IF_FAILED(FieldEdit::Write(stream, clearDirty));
  return com::WriteValue(stream, maxLength_);
}

// ---- ranges

HRESULT ValueRange::Set(const VARIANT& min, const VARIANT& max) {
  // Both bounds are converted as copies before either member changes. If one of them can't become
  // the range's type, the old range stays whole.
  com::Variant low(min), high(max);
  if (FAILED(low.ChangeType(type_)) || FAILED(high.ChangeType(type_))) return E_INVALIDARG;
  min_ = std::move(low);
  max_ = std::move(high);
  return S_OK;
}

HRESULT ValueRange::Get(VARIANT* min, VARIANT* max) const {
  // Both pointers are needed; a caller can't ask for one bound alone.
  if (!min || !max) return E_POINTER;
  RETURN_IF_FAILED(com::CopyVariant(min, &min_));
  return com::CopyVariant(max, &max_);
}

HRESULT ValueRange::Read(IStream* stream) {
  RETURN_IF_FAILED(common::ReadVariantFromStream(stream, &min_));
  return common::ReadVariantFromStream(stream, &max_);
}

HRESULT ValueRange::Write(IStream* stream) const {
  RETURN_IF_FAILED(common::WriteVariantToStream(stream, min_));
  return common::WriteVariantToStream(stream, max_);
}

// Adds to the caller's total and doesn't reset it, so that the parts of a descriptor can be summed
// in turn. Each bound is measured by itself, because the stored size of a variant depends on what
// it holds.
HRESULT ValueRange::AddSize(uint64_t* size) const {
  for (const com::Variant* bound : {&min_, &max_}) {
    uint64_t own = 0;
    RETURN_IF_FAILED(common::GetVariantStreamSize(*bound, &own));
    *size += own;
  }
  return S_OK;
}

HRESULT IntegerEdit::Read(IStream* stream) {
  RETURN_IF_FAILED(FieldEdit::Read(stream));
  return range_.Read(stream);
}

HRESULT IntegerEdit::Write(IStream* stream, bool clearDirty) {
  RETURN_IF_FAILED(FieldEdit::Write(stream, clearDirty));
  return range_.Write(stream);
}

HRESULT IntegerEdit::AddSize(uint64_t* size) {
  RETURN_IF_FAILED(FieldEdit::AddSize(size));
  return range_.AddSize(size);
}

// The order is shared part, lower and upper bound, decimals, exponent flag. It must stay the same
// as in Write.
HRESULT DecimalEdit::Read(IStream* stream) {
  RETURN_IF_FAILED(FieldEdit::Read(stream));
  RETURN_IF_FAILED(range_.Read(stream));
  RETURN_IF_FAILED(com::ReadValue(stream, &precision_));
  return com::ReadValue(stream, &scientific_);
}

HRESULT DecimalEdit::Write(IStream* stream, bool clearDirty) {
  RETURN_IF_FAILED(FieldEdit::Write(stream, clearDirty));
  RETURN_IF_FAILED(range_.Write(stream));
  RETURN_IF_FAILED(com::WriteValue(stream, precision_));
  return com::WriteValue(stream, scientific_);
}

// The 6 bytes are the i32 number of decimals and the i16 flag for the exponent.
HRESULT DecimalEdit::AddSize(uint64_t* size) {
  *size += 6;
  RETURN_IF_FAILED(FieldEdit::AddSize(size));
  return range_.AddSize(size);
}

// ---- controls

HRESULT ControlEdit::put_ControlID(BSTR id) {
  // An empty text is accepted and means no control. Any other must convert to a class ID; the
  // conversion serves as the check, and what is kept is the text.
  const std::u16string_view text = com::View(id);
  CLSID clsid;
  if (!text.empty()) RETURN_IF_FAILED(com::CLSIDFromText(text, &clsid));
  return Put(&id_, com::String(text));
}

// ---- files

HRESULT FileEdit::GetFileFilter(int32_t index, BSTR* description, BSTR* pattern) {
  if (!description || !pattern) return E_POINTER;
  // Indexes run from 0, so with two filters 0 and 1 are valid and 2 is refused.
  if (index < 0 || index >= std::ssize(filters_)) return E_INVALIDARG;
  const Filter& filter = filters_[index];
  RETURN_IF_FAILED(filter.description.CopyTo(description));
  return filter.pattern.CopyTo(pattern);
}

HRESULT FileEdit::AddFileFilter(BSTR description, BSTR pattern) {
  // A filter needs both parts. When one is empty, nothing is added.
  if (com::View(description).empty() || com::View(pattern).empty()) return E_INVALIDARG;
  return com::Guard([&] { filters_.push_back({com::View(description), com::View(pattern)}); });
}

HRESULT FileEdit::Read(IStream* stream) {
  RETURN_IF_FAILED(com::ReadValue(stream, &open_));
  for (com::String* text : {&title_, &extension_, &name_})
    RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, text));
  int32_t count = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  // Loading replaces the filters that the object had before. A count of zero or less leaves the
  // list empty, and a stream that ends too early makes one of the reads below fail.
  filters_.clear();
  for (; count > 0; --count) {
    Filter filter;
    RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &filter.description));
    RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &filter.pattern));
    filters_.push_back(std::move(filter));
  }
  return S_OK;
}

HRESULT FileEdit::Write(IStream* stream, bool) {
  RETURN_IF_FAILED(com::WriteValue(stream, open_));
  for (const com::String* text : {&title_, &extension_, &name_})
    RETURN_IF_FAILED(common::WriteBSTRToStream(stream, *text));
  // The number goes ahead of the filters, since Read has no other sign of where they end.
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(filters_.size())));
  for (const Filter& filter : filters_) {
    RETURN_IF_FAILED(common::WriteBSTRToStream(stream, filter.description));
    RETURN_IF_FAILED(common::WriteBSTRToStream(stream, filter.pattern));
  }
  return S_OK;
}

// The 6 bytes are the i16 flag and the i32 number of filters. The texts are measured one by one,
// as their lengths vary.
HRESULT FileEdit::AddSize(uint64_t* size) {
  *size += 6;
  for (const com::String* text : {&title_, &extension_, &name_}) *size += common::GetBSTRStreamSize(*text);
  for (const Filter& filter : filters_)
    *size += common::GetBSTRStreamSize(filter.description) + common::GetBSTRStreamSize(filter.pattern);
  return S_OK;
}

}  // namespace gridworks
