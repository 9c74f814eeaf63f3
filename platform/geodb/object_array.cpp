/*
 * Keeps COM objects in a vector of counted references and checks each index before using it.
 */
#include "geodb/object_array.h"

#include "com/answer.h"

namespace geodb {

HRESULT ObjectArray::get_Count(int32_t* Count) { return com::Answer(elements_.size(), Count); }

HRESULT ObjectArray::get_Element(int32_t Index, IUnknown** Element) {
  if (!Element) return E_POINTER;
  *Element = nullptr;
  if (Index < 0 || Index >= std::ssize(elements_)) return E_INVALIDARG;
  return elements_[Index].CopyTo(Element);
}

HRESULT ObjectArray::Insert(int32_t Index, IUnknown* Element) {
  // With 3 elements, -1 to 3 are valid; both -1 and 3 append.
  if (Index < -1 || Index > std::ssize(elements_)) return E_INVALIDARG;
  return com::Guard(
      [&] { elements_.insert(Index < 0 ? elements_.end() : elements_.begin() + Index, Element); });
}

}  // namespace geodb
