/*
 * Turns typed text into values and values into text, for two domains: one that takes whatever can
 * be read as its type, and a list that the client fills. A list that is open holds a domain of the
 * first kind in others_ and hands it what the list lacks, so both must have the same type. Codes
 * passed in must have exactly the domain's type and are not converted. Set the type before adding
 * codes, as a filled list refuses to change it.
 */
#include "inputkit/domains/value_domains.h"

#include "com/answer.h"
#include "common/values/values.h"
#include "os/clock.h"
#include "os/locale.h"

namespace inputkit {

namespace {

// A plain conversion turns a Boolean into -1 or 0; this asks for words instead.
uint16_t WordsOf(int32_t type) { return type == VT_BOOL ? com::kLocalBool : 0; }

HRESULT AsText(const VARIANT& code, com::Variant* text) {
  return com::ChangeType(text, &code, VT_BSTR, WordsOf(code.vt));
}

}  // namespace

// ---- all values of a type

HRESULT SimpleValueDomain::FormatTip(BSTR* Tip) {
  if (!Tip) return E_POINTER;
  *Tip = nullptr;
  return com::Guard([&]() -> HRESULT {
    const os::Locale& locale = os::UserLocale();
    // The current time serves as a sample of the user's date format. Types other than date and
    // Boolean get S_OK and no tip.
    if (type_ == VT_DATE) return com::CopyText(locale.FormatDateTime(os::LocalNow()), Tip);
    if (type_ == VT_BOOL) return com::CopyText(locale.trueWord + u", " + locale.falseWord, Tip);
    return S_OK;
  });
}

HRESULT SimpleValueDomain::get_VarType(int32_t* VarType) { return com::Answer(type_, VarType); }

HRESULT SimpleValueDomain::put_VarType(int32_t VarType) {
  // VT_NULL marks a missing value in the results, so it cannot be a domain's type as well.
  if (VarType == VT_EMPTY || VarType == VT_NULL) return E_INVALIDARG;
  type_ = VarType;
  return S_OK;
}

HRESULT SimpleValueDomain::GetFirstCode(VARIANT, BSTR StartText, BSTR EndText, VARIANT_BOOL, VARIANT* Code,
                                        BSTR* ExpandedText) {
  if (!Code || !ExpandedText) return E_POINTER;
  *ExpandedText = nullptr;
  common::ClearVariantToNull(Code);
  return com::Guard([&]() -> HRESULT {
    // There is no list to complete from, so both parts are read as one text: "12" and "5" make
    // 125. The start code and the wildcard play no part.
    const com::Variant typed(std::u16string(com::View(StartText)).append(com::View(EndText)));
    // For strings, nothing typed is an accepted answer, a null code with S_OK. Other types have no
    // value for it.
    if (typed.Text().empty()) return type_ == VT_BSTR ? S_OK : S_FALSE;
    com::Variant value = typed;
    // Unreadable text is no match rather than an error; Code stays null.
    if (FAILED(common::ReadTyped(&value, static_cast<VARTYPE>(type_)))) return S_FALSE;
    *Code = value.Detach();
    // Hands back the text as typed, not as the value would be written.
    return com::CopyText(typed.Text(), ExpandedText);
  });
}

// A text stands for one value, so no second match exists; Code becomes null.
HRESULT SimpleValueDomain::GetNextCode(VARIANT* Code, BSTR* ExpandedText) {
  if (!Code || !ExpandedText) return E_POINTER;
  *ExpandedText = nullptr;
  common::ClearVariantToNull(Code);
  return S_OK;
}

HRESULT SimpleValueDomain::GetText(VARIANT Code, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  // The match is exact: a VT_I2 code is refused by a VT_I4 domain, even if its number would fit.
  if (Code.vt != type_) return E_INVALIDARG;
  com::Variant text;
  RETURN_IF_FAILED(AsText(Code, &text));
  return text.Text().empty() ? S_OK : com::CopyText(text.Text(), Text);
}

HRESULT SimpleValueDomain::CodeValid(VARIANT Code, VARIANT_BOOL* CodeValid) {
  return com::Answer(Code.vt == type_, CodeValid);
}

// ---- a list

HRESULT SimpleListValueDomain::FormatTip(BSTR* Tip) { return com::Answer(nullptr, Tip); }

HRESULT SimpleListValueDomain::get_VarType(int32_t* VarType) { return com::Answer(type_, VarType); }

HRESULT SimpleListValueDomain::put_VarType(int32_t VarType) {
  if (VarType == VT_EMPTY || VarType == VT_NULL) return E_INVALIDARG;
  // Add checked the codes against the present type, and a change would leave them with the wrong
  // one. Setting the same type again is fine.
  if (codes_.size() > 0 && VarType != type_) return E_INVALIDARG;
  type_ = VarType;
  return others_ ? others_->put_VarType(VarType) : S_OK;
}

HRESULT SimpleListValueDomain::get_DomainFixed(VARIANT_BOOL* DomainFixed) {
  // No separate flag: a list is fixed exactly when it has no others_.
  return com::Answer(!others_, DomainFixed);
}

HRESULT SimpleListValueDomain::put_DomainFixed(VARIANT_BOOL DomainFixed) {
  others_.Reset();
  if (DomainFixed) return S_OK;
  RETURN_IF_FAILED(com::Create(&others_));
  // A new SimpleValueDomain starts as VT_I4 and must be told the list's type.
  return others_->put_VarType(type_);
}

HRESULT SimpleListValueDomain::Add(VARIANT Code, BSTR Text) {
  if (Code.vt != type_) return E_INVALIDARG;
  // E_INVALIDARG also reports a code that the list itself turns down.
  return com::Guard([&] { return codes_.Add(Code, com::View(Text)) ? S_OK : E_INVALIDARG; });
}

HRESULT SimpleListValueDomain::get_Count(int32_t* Count) { return com::Answer(codes_.size(), Count); }

HRESULT SimpleListValueDomain::Next(VARIANT* Code, BSTR* Text) {
  if (!Code || !Text) return E_POINTER;
  return common::HandOutCode(codes_.Next(), Code, Text);
}

HRESULT SimpleListValueDomain::GetFirstCode(VARIANT StartCode, BSTR StartText, BSTR EndText,
                                            VARIANT_BOOL UseWildcard, VARIANT* Code, BSTR* ExpandedText) {
  if (!Code || !ExpandedText) return E_POINTER;
  if (StartCode.vt != VT_NULL && StartCode.vt != type_) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const auto* found =
        codes_.FindFirst(StartCode, {std::u16string(com::View(StartText)), std::u16string(com::View(EndText)),
                                     UseWildcard != VARIANT_FALSE, compareCase_ != VARIANT_FALSE});
    // The list goes first; others_ sees the text just when no entry fits.
    if (!found && others_)
      return others_->GetFirstCode(StartCode, StartText, EndText, UseWildcard, Code, ExpandedText);
    const HRESULT result = common::HandOutCode(found, Code, ExpandedText);
    // In a list of strings, an entry without text stands for no value, so its code is replaced by
    // null. This has to follow HandOutCode, which fills Code.
    if (found && type_ == VT_BSTR && found->second.empty()) common::ClearVariantToNull(Code);
    return result;
  });
}

HRESULT SimpleListValueDomain::GetNextCode(VARIANT* Code, BSTR* ExpandedText) {
  if (!Code || !ExpandedText) return E_POINTER;
  // E_FAIL tells a call without a running search from one that has run out of matches.
  return codes_.Searching() ? common::HandOutCode(codes_.FindNext(), Code, ExpandedText) : E_FAIL;
}

HRESULT SimpleListValueDomain::GetText(VARIANT Code, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  if (Code.vt != type_) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const auto* found = codes_.Find(Code);
    // In a fixed list an unknown code gives S_FALSE, while a listed code without text gives S_OK
    // and null.
    if (!found) return others_ ? others_->GetText(Code, Text) : S_FALSE;
    return found->second.empty() ? S_OK : com::CopyText(found->second, Text);
  });
}

// An open list accepts each code of its type; a fixed one must also contain it. A wrong type
// yields VARIANT_FALSE here, not the E_INVALIDARG of GetText.
HRESULT SimpleListValueDomain::CodeValid(VARIANT Code, VARIANT_BOOL* CodeValid) {
  if (!CodeValid) return E_POINTER;
  return com::Guard([&] {
    *CodeValid = Code.vt == type_ && (others_ || codes_.Find(Code)) ? VARIANT_TRUE : VARIANT_FALSE;
  });
}

}  // namespace inputkit
