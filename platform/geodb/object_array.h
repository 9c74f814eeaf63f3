/*
 * An ordered list of COM objects; Add is an Insert at -1, so both share the same handling of
 * indexes and exceptions.
 */
#pragma once

#include <vector>

#include "com/object.h"
#include "idl/host_array.h"

namespace geodb {

class ObjectArray final : public com::Object<ObjectArray, IHostArray> {
 public:
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_Element(int32_t Index, IUnknown** Element) override;
  HRESULT Add(IUnknown* Element) override { return Insert(-1, Element); }
  HRESULT Insert(int32_t Index, IUnknown* Element) override;

 private:
  std::vector<com::Ref<IUnknown>> elements_;
};

}  // namespace geodb
