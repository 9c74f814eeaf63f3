// Enumerations over lists that were made beforehand.
#pragma once

#include <vector>

#include "com/object.h"

namespace com {

// `Enum` is an interface with `Next`, which hands out an `Item` or S_FALSE and null at the end, and `Reset`.
template <class Enum, class Item>
class EnumerationOf final : public Object<EnumerationOf<Enum, Item>, Enum> {
 public:
  HRESULT FinalConstruct(std::vector<Ref<Item>> items) {
    items_ = std::move(items);
    return S_OK;
  }
  HRESULT Next(Item** item) override {
    if (!item) return E_POINTER;
    *item = nullptr;
    return at_ < items_.size() ? items_[at_++].CopyTo(item) : S_FALSE;
  }
  HRESULT Reset() override {
    at_ = 0;
    return S_OK;
  }

 private:
  std::vector<Ref<Item>> items_;
  std::size_t at_ = 0;
};

}  // namespace com
