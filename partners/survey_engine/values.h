// Properties that keep what they are given, whatever its type: the whole outside of measurements, setups and
// results is made of them.
#pragma once

#include <optional>

#include "com/variant.h"
#include "common/values.h"

namespace survey_engine {

class Value {
 public:
  Value() = default;
  Value(double number) : value_(number) {}
  Value(std::optional<double> number) : value_(number ? com::Variant(*number) : com::Variant()) {}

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
    return SUCCEEDED(common::ToDouble(value_, &number)) ? std::optional(number) : std::nullopt;
  }

 private:
  com::Variant value_;
};

}  // namespace survey_engine
