#include "gridworks/columns/choice_list.h"

#include "common/values.h"
#include "os/text.h"

namespace gridworks {

namespace {

HRESULT NoCode(VARIANT* code, HRESULT result) {
  com::ClearVariant(code);
  code->vt = VT_NULL;
  return result;
}

}  // namespace

// ---- completion

bool ChoiceList::Fits(std::u16string_view text) const {
  const std::size_t typed = startText_.size() + endText_.size();
  if (wildcard_ ? text.size() < typed : text.size() != typed) return false;
  const auto start = text.substr(0, startText_.size()), end = text.substr(text.size() - endText_.size());
  if (compareCase_) return start == startText_ && end == endText_;
  return os::EqualNoCase(start, startText_) && os::EqualNoCase(end, endText_);
}

HRESULT ChoiceList::FindFrom(VARIANT* code, BSTR* expandedText) {
  while (found_ != codes_.end() && !Fits(found_->second)) ++found_;
  if (found_ == codes_.end()) return NoCode(code, S_FALSE);
  if (found_->second.empty() && found_->first.vt == VT_BSTR) return NoCode(code, S_OK);
  RETURN_IF_FAILED(com::CopyVariant(code, &found_->first));
  return found_->second.empty() ? S_OK : com::CopyText(found_->second, expandedText);
}

HRESULT ChoiceList::GetFirstCode(VARIANT startCode, BSTR startText, BSTR endText, VARIANT_BOOL useWildcard,
                                 VARIANT* code, BSTR* expandedText) {
  if (!code || !expandedText) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    com::ClearVariant(code);
    *expandedText = nullptr;
    searching_ = true;
    found_ = common::IsMissing(startCode) ? codes_.begin() : codes_.find(com::Variant(startCode));
    startText_ = com::View(startText);
    endText_ = com::View(endText);
    wildcard_ = useWildcard != VARIANT_FALSE;
    const HRESULT result = FindFrom(code, expandedText);
    if (result != S_FALSE || fixed_) return result;
    return com::CopyText(startText_ + endText_, expandedText);  // what was typed is the answer
  });
}

HRESULT ChoiceList::GetNextCode(VARIANT* code, BSTR* expandedText) {
  if (!code || !expandedText) return E_POINTER;
  if (!searching_) return E_FAIL;
  com::ClearVariant(code);
  *expandedText = nullptr;
  if (found_ != codes_.end()) ++found_;
  return FindFrom(code, expandedText);
}

// ---- the list

HRESULT ChoiceList::GetText(VARIANT code, BSTR* text) {
  if (!text) return E_POINTER;
  *text = nullptr;
  return com::Guard([&]() -> HRESULT {
    const auto found = common::IsMissing(code) ? codes_.end() : codes_.find(com::Variant(code));
    if (found == codes_.end()) return S_FALSE;
    return found->second.empty() ? S_OK : com::CopyText(found->second, text);
  });
}

HRESULT ChoiceList::CodeValid(VARIANT code, VARIANT_BOOL* valid) {
  if (!valid) return E_POINTER;
  return com::Guard([&] {
    const bool listed = !common::IsMissing(code) && codes_.contains(com::Variant(code));
    *valid = !fixed_ || listed ? VARIANT_TRUE : VARIANT_FALSE;
  });
}

HRESULT ChoiceList::Next(VARIANT* code, BSTR* text) {
  if (!code || !text) return E_POINTER;
  *text = nullptr;
  if (!std::exchange(enumerating_, true)) next_ = codes_.begin();
  if (next_ == codes_.end()) return NoCode(code, S_FALSE);
  RETURN_IF_FAILED(com::CopyVariant(code, &next_->first));
  RETURN_IF_FAILED(com::CopyText(next_->second, text));
  ++next_;
  return S_OK;
}

HRESULT ChoiceList::Add(VARIANT code, BSTR text) {
  if (common::IsMissing(code)) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    if (!codes_.emplace(com::Variant(code), com::View(text)).second) return E_INVALIDARG;
    return Put(&listHeight_, listHeight_);
  });
}

// ---- storing

HRESULT ChoiceList::Read(IStream* stream) {
  int32_t count = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &compareCase_));
  RETURN_IF_FAILED(com::ReadValue(stream, &fixed_));
  RETURN_IF_FAILED(com::ReadValue(stream, &listHeight_));
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  codes_.clear();
  next_ = found_ = codes_.begin();
  enumerating_ = searching_ = false;
  for (; count > 0; --count) {
    com::Variant code;
    com::String text;
    RETURN_IF_FAILED(common::ReadVariantFromStream(stream, &code));
    RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &text));
    RETURN_IF_FAILED(Add(code, text.get()));
  }
  return S_OK;
}

HRESULT ChoiceList::Write(IStream* stream, bool) {
  RETURN_IF_FAILED(com::WriteValue(stream, compareCase_));
  RETURN_IF_FAILED(com::WriteValue(stream, fixed_));
  RETURN_IF_FAILED(com::WriteValue(stream, listHeight_));
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(codes_.size())));
  for (const auto& [code, text] : codes_) {
    RETURN_IF_FAILED(common::WriteVariantToStream(stream, code));
    RETURN_IF_FAILED(common::WriteBSTRToStream(stream, text));
  }
  return S_OK;
}

HRESULT ChoiceList::AddSize(uint64_t* size) {
  *size += 12;
  for (const auto& [code, text] : codes_) {
    uint64_t own = 0;
    RETURN_IF_FAILED(common::GetVariantStreamSize(code, &own));
    *size += own + common::GetBSTRStreamSize(text);
  }
  return S_OK;
}

}  // namespace gridworks
