// Enumerators over lists in memory.
//
//   com::Ref<ListEnumerator<IEnumSurvey, ISurvey>> surveys;
//   RETURN_IF_FAILED(com::Create(&surveys, std::move(list)));
#pragma once

#include <vector>

#include "com/object.h"
#include "com/text.h"

namespace fieldstore {

// Serves a list in memory through a COM enumerator interface. FinalConstruct takes the vector
// over, Next hands out one item a call and after the last gives S_FALSE with null, and Reset goes
// back to the first. Interface has to declare Next and Reset with just these signatures, as both
// are overrides.
template <class Interface, class Item>
class ListEnumerator final : public com::Object<ListEnumerator<Interface, Item>, Interface> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(std::vector<com::Ref<Item>> items) {
    items_ = std::move(items);
    return S_OK;
  }

  HRESULT Next(Item** item) override {
    if (!item) return E_POINTER;
    *item = nullptr;
    return position_ < items_.size() ? items_[position_++].CopyTo(item) : S_FALSE;
  }
  HRESULT Reset() override {
    position_ = 0;
    return S_OK;
  }

 private:
  std::vector<com::Ref<Item>> items_;
  std::size_t position_ = 0;
};

}  // namespace fieldstore
