// Enumerations over lists that were made beforehand.
#pragma once

#include <vector>

#include "com/enumeration.h"
#include "com/text.h"
#include "idl/host_enumerations.h"

namespace geodb {

using com::EnumerationOf;

// Hands out the texts of a list taken over at construction; at_ is the next one to give. With two
// texts, Next gives S_OK twice, then S_FALSE with a null text until Reset.
class TextEnumeration final : public com::Object<TextEnumeration, IHostEnumStrings> {
 public:
  HRESULT FinalConstruct(std::vector<com::String> texts) {
    texts_ = std::move(texts);
    return S_OK;
  }
  HRESULT Next(BSTR* Text) override {
    if (!Text) return E_POINTER;
    *Text = nullptr;
    return at_ < texts_.size() ? texts_[at_++].CopyTo(Text) : S_FALSE;
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }

 private:
  std::vector<com::String> texts_;
  std::size_t at_ = 0;
};

// Works like TextEnumeration, but writes -1 once the list is through. S_FALSE is the sure sign of
// the end, since nothing here keeps -1 out of the list.
class IdEnumeration final : public com::Object<IdEnumeration, IHostEnumIDs> {
 public:
  HRESULT FinalConstruct(std::vector<int32_t> ids) {
    ids_ = std::move(ids);
    return S_OK;
  }
  HRESULT Next(int32_t* ID) override {
    if (!ID) return E_POINTER;
    *ID = at_ < ids_.size() ? ids_[at_] : -1;
    if (at_ >= ids_.size()) return S_FALSE;
    ++at_;
    return S_OK;
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }

 private:
  std::vector<int32_t> ids_;
  std::size_t at_ = 0;
};

// Hands out an enumeration as its interface.
template <class Enumeration, class Enum, class List>
HRESULT Enumerate(List&& list, Enum** out) {
  if (!out) return E_POINTER;
  *out = nullptr;
  com::Ref<Enumeration> enumeration;
  // Forwarding lets a temporary list be moved into the enumeration; if this fails, *out stays
  // null.
  RETURN_IF_FAILED(com::Create(&enumeration, std::forward<List>(list)));
  return enumeration.CopyTo(out);
}

}  // namespace geodb
