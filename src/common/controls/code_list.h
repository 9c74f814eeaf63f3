// Codes with their texts, in the order of the codes: listed one by one, and searched while somebody types.
#pragma once

#include <map>
#include <string>

#include "com/variant.h"

namespace common {

// What stands before and behind the caret. With a wildcard anything may come between.
struct TypedText {
  std::u16string start, end;
  bool wildcard = false;
  bool compareCase = false;

  bool Fits(std::u16string_view text) const;
};

class CodeList {
 public:
  using Entry = std::pair<const com::Variant, std::u16string>;

  CodeList() = default;
  CodeList(const CodeList& other) : codes_(other.codes_) {}  // without the places
  CodeList& operator=(const CodeList& other) {
    codes_ = other.codes_;
    Rewind();
    searching_ = false;
    return *this;
  }

  bool Add(const VARIANT& code, std::u16string_view text);  // false: the code is listed
  void Clear();
  const Entry* Find(const VARIANT& code) const;
  std::size_t size() const { return codes_.size(); }
  auto begin() const { return codes_.begin(); }
  auto end() const { return codes_.end(); }

  // Listing and searching keep a place each, also while codes are added. Null: there are no more.
  const Entry* Next();
  void Rewind() { listing_ = false; }
  const Entry* FindFirst(const VARIANT& from, TypedText typed);  // a missing `from`: from the beginning
  const Entry* FindNext();
  bool Searching() const { return searching_; }

 private:
  struct Before {
    bool operator()(const com::Variant& a, const com::Variant& b) const {
      return com::CompareVariants(a, b) == com::Order::kLess;
    }
  };
  using Codes = std::map<com::Variant, std::u16string, Before>;
  const Entry* FindFrom();

  Codes codes_;
  Codes::const_iterator next_ = codes_.end();
  bool listing_ = false;
  Codes::const_iterator found_ = codes_.end();
  bool searching_ = false;
  TypedText typed_;
};

// The answer of a domain's search: no entry is S_FALSE with VT_NULL and no text.
HRESULT HandOutCode(const CodeList::Entry* entry, VARIANT* code, BSTR* text);

}  // namespace common
