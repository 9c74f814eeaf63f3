#pragma once

#include "com/errors.h"
#include "idl/unitbase.h"
#include "unitbase/conversion.h"

namespace unitbase {

// Reads both units once, so that each conversion is mere arithmetic. A refused pair leaves the one before.
class ValueConverter final : public com::Object<ValueConverter, IScalarValueConverter, com::ReportsErrors<>> {
 public:
  HRESULT get_SourceRef(IUnitbase** SourceRef) override { return source_.CopyTo(SourceRef); }
  HRESULT get_TargetRef(IUnitbase** TargetRef) override { return target_.CopyTo(TargetRef); }
  HRESULT SetRefs(IUnitbase* SourceRef, IUnitbase* TargetRef) override;
  HRESULT Convert(VARIANT CycleStart, double Value, double* Result) override;

 private:
  com::Ref<IUnitbase> source_, target_;
  std::optional<Conversion> conversion_;
};

}  // namespace unitbase
