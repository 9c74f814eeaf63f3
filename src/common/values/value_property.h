// Properties that keep what they are given, whatever its type.
//
//   HRESULT put_RodHeight(VARIANT value) override { return rodHeight_.Put(value); }
//   HRESULT get_RodHeight(VARIANT* value) override { return rodHeight_.Get(value); }
#pragma once

#include <optional>

#include "com/variant.h"
#include "common/values/values.h"

namespace common {

class ValueProperty {
 public:
  ValueProperty() = default;
  ValueProperty(double number) : value_(number) {}
  ValueProperty(std::optional<double> number) : value_(number ? com::Variant(*number) : com::Variant()) {}

  HRESULT Put(const VARIANT& value) {
    com::Variant copy;
    RETURN_IF_FAILED(com::CopyVariant(&copy, &value));
    value_ = std::move(copy);
    return S_OK;
  }
  HRESULT Get(VARIANT* out) const { return value_.CopyTo(out); }

  // Takes over a property of another object: height.Take(source, &IInstrumentSetup::get_InstrumentHeight)
  template <class I>
  HRESULT Take(I* source, HRESULT (I::*get)(VARIANT*)) {
    com::Variant copy;
    RETURN_IF_FAILED((source->*get)(&copy));
    value_ = std::move(copy);
    return S_OK;
  }

  std::optional<double> Number() const {
    double number = 0;
    return SUCCEEDED(ToDouble(value_, &number)) ? std::optional(number) : std::nullopt;
  }

 private:
  com::Variant value_;
};

}  // namespace common
