// Owned texts. A text is UTF-16; null and empty are the same text.
#pragma once

#include <concepts>
#include <string>
#include <string_view>

#include "com/result.h"

namespace com {

// New text for an interface's out-value; null when memory is out.
COM_EXPORT BSTR AllocateText(std::u16string_view text);
COM_EXPORT void FreeText(BSTR text);
COM_EXPORT std::size_t TextLength(BSTR text);  // in UTF-16 units

inline std::u16string_view View(BSTR text) {
  return text ? std::u16string_view(text, TextLength(text)) : std::u16string_view();
}

// Hands a text out through an interface: E_POINTER without a place.
COM_EXPORT HRESULT CopyText(std::u16string_view text, BSTR* out);

// Owns a text that crosses interfaces. Texts that stay inside a class are std::u16string as well as this.
class String {
 public:
  String() = default;
  String(std::u16string_view text) : text_(text.empty() ? nullptr : AllocateText(text)) {}
  String(const char16_t* text) : String(text ? std::u16string_view(text) : std::u16string_view()) {}
  String(const std::u16string& text) : String(std::u16string_view(text)) {}
  String(const String& other) : String(other.view()) {}
  String(String&& other) noexcept : text_(other.Detach()) {}
  ~String() { FreeText(text_); }
  String& operator=(String other) noexcept {
    std::swap(text_, other.text_);
    return *this;
  }
  static String Adopt(BSTR text) {
    String string;
    string.text_ = text;
    return string;
  }

  std::u16string_view view() const { return View(text_); }
  operator std::u16string_view() const { return view(); }
  std::u16string str() const { return std::u16string(view()); }
  bool empty() const { return view().empty(); }
  BSTR get() const { return text_; }  // for in-arguments; stays ours
  BSTR* Out() {
    FreeText(Detach());
    return &text_;
  }
  BSTR Detach() { return std::exchange(text_, nullptr); }
  HRESULT CopyTo(BSTR* out) const { return CopyText(view(), out); }

  template <std::convertible_to<std::u16string_view> T>
  friend bool operator==(const String& a, const T& b) {
    return a.view() == std::u16string_view(b);
  }

 private:
  BSTR text_ = nullptr;
};

// "{...}" in upper case, 38 characters, and back; braces may be missing, other faults answer false.
COM_EXPORT std::u16string GuidText(const GUID& guid);
COM_EXPORT bool ParseGuid(std::u16string_view text, GUID* guid);
COM_EXPORT GUID NewGuid();

}  // namespace com
