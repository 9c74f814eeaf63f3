#include "gridworks/columns/choice_list.h"

#include "common/values/values.h"

namespace gridworks {

// ---- completion

HRESULT ChoiceList::GetFirstCode(VARIANT startCode, BSTR startText, BSTR endText, VARIANT_BOOL useWildcard,
                                 VARIANT* code, BSTR* expandedText) {
  if (!code || !expandedText) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    common::TypedText typed{std::u16string(com::View(startText)), std::u16string(com::View(endText)),
                            useWildcard != VARIANT_FALSE, compareCase_ != VARIANT_FALSE};
    const std::u16string whole = typed.start + typed.end;
    const HRESULT result = Answer(codes_.FindFirst(startCode, std::move(typed)), code, expandedText);
    return result == S_FALSE && !fixed_ ? com::CopyText(whole, expandedText) : result;  // what was typed
  });
}

HRESULT ChoiceList::GetNextCode(VARIANT* code, BSTR* expandedText) {
  if (!code || !expandedText) return E_POINTER;
  return codes_.Searching() ? Answer(codes_.FindNext(), code, expandedText) : E_FAIL;
}

// An empty text stands for no text at all.
HRESULT ChoiceList::Answer(const common::CodeList::Entry* found, VARIANT* code, BSTR* text) {
  const HRESULT result = common::HandOutCode(found, code, text);
  if (found && found->second.empty() && code->vt == VT_BSTR) common::ClearVariantToNull(code);
  return result;
}

// ---- the list

HRESULT ChoiceList::GetText(VARIANT code, BSTR* text) {
  if (!text) return E_POINTER;
  *text = nullptr;
  return com::Guard([&]() -> HRESULT {
    const auto* found = codes_.Find(code);
    if (!found) return S_FALSE;
    return found->second.empty() ? S_OK : com::CopyText(found->second, text);
  });
}

HRESULT ChoiceList::CodeValid(VARIANT code, VARIANT_BOOL* valid) {
  if (!valid) return E_POINTER;
  return com::Guard([&] { *valid = !fixed_ || codes_.Find(code) ? VARIANT_TRUE : VARIANT_FALSE; });
}

HRESULT ChoiceList::Next(VARIANT* code, BSTR* text) {
  if (!code || !text) return E_POINTER;
  return common::HandOutCode(codes_.Next(), code, text);
}

HRESULT ChoiceList::Add(VARIANT code, BSTR text) {
  if (common::IsMissing(code)) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    if (!codes_.Add(code, com::View(text))) return E_INVALIDARG;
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
  codes_.Clear();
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
