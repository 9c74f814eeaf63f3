// The stations of a traverse or an adjustment in their order. The row keeps it as
//
//   i32 count | i32 setup ID | ...
#pragma once

#include "stationwork/computations/computation_parts.h"

namespace stationwork {

class SetupContainer final : public com::Object<SetupContainer, IMultiSetupContainer> {
 public:
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_SetupData(int32_t Index, ISurveyPoint** SetupPoint, ICompositeMeasurement** Setup) override;
  HRESULT Insert(int32_t Index, ISurveyPoint* SetupPoint, ICompositeMeasurement* Setup) override;
  HRESULT Remove(int32_t Index) override;
  HRESULT RemoveAll() override;

 private:
  struct Entry {
    com::Ref<ISurveyPoint> point;
    com::Ref<ICompositeMeasurement> setup;
  };
  bool Has(int32_t index) const { return index >= 0 && index < static_cast<int32_t>(entries_.size()); }

  std::vector<Entry> entries_;
};

// S_FALSE: there is none. E_FAIL: that of a traverse lacks a setup that was added since.
HRESULT ReadSetupSequence(ISurveyObject* row, int32_t field, const Parts& parts,
                          std::vector<int32_t>* setups);

// Listed in the place of the interface.
class SetupSequence : public IMultiSetupTacmoComputation {
 public:
  HRESULT get_SetupSequence(IMultiSetupContainer** Sequence) final;
  HRESULT put_SetupSequence(IMultiSetupContainer* Sequence) final;

 protected:
  void Bind(ISurveyObject* row, int32_t field, ComputationParts* parts) {
    row_ = row;
    field_ = field;
    parts_ = parts;
  }

 private:
  com::Borrowed<ISurveyObject> row_;
  com::Borrowed<ComputationParts> parts_;
  int32_t field_ = -1;
};

}  // namespace stationwork
