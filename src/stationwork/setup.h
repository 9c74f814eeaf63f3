#pragma once

#include "stationwork/station_object.h"

namespace stationwork {

// An instrument on its point, with the measurements made from there. They belong to it: where it goes, they
// start, and they are deleted with it.
class Setup final : public StationObject<Setup, ICompositeMeasurement, ITacmoSetup, IInstrumentSetup,
                                         IInstrumentSetupUnitDef, ISurveyObjectName> {
 public:
  static constexpr int32_t kDate = voskSurveyTacmoSetupDate;
  static constexpr int32_t kComment = voskSurveyTacmoSetupComment;
  static constexpr CLSID kEngine = CLSID_InstrumentSetup;
  static constexpr GUID kAccuracy = IStdDevInstrumentSetup::iid;

  HRESULT put_Name(BSTR Name) override { return PutText(row_, voskSurveyTacmoSetupName, Name); }
  HRESULT get_Name(BSTR* Name) override { return GetText(row_, voskSurveyTacmoSetupName, Name); }
  HRESULT get_ObjectName(BSTR* ObjectName) override { return get_Name(ObjectName); }

  HRESULT put_SetupPoint(ISurveyPoint* SetupPoint) override;
  HRESULT get_SetupPoint(ISurveyPoint** SetupPoint) override;
  HRESULT AddMeasurement(ISimpleMeasurement* Measurement) override;
  HRESULT RemoveMeasurement(ISimpleMeasurement* Measurement) override;
  HRESULT GetAllMeasurements(IEnumSurveyObject** Measurements) override;
  HRESULT Assign(ITacmoSetup* Source) override;

  HRESULT put_InstrumentHeight(VARIANT value) override {
    return row_->put_Value(voskSurveyTacmoSetupInstrumentHeight, value);
  }
  HRESULT get_InstrumentHeight(VARIANT* value) override {
    return row_->get_Value(voskSurveyTacmoSetupInstrumentHeight, value);
  }
  HRESULT put_Date(VARIANT Date) override { return row_->put_Value(kDate, Date); }
  HRESULT get_Date(VARIANT* Date) override { return row_->get_Value(kDate, Date); }
  HRESULT Assign(IInstrumentSetup* InstrumentSetup) override;
  HRESULT get_InstrumentHeightUnit(IUnitbase** Unitbase) override {
    return GetFieldUnit(row_, voskSurveyTacmoSetupInstrumentHeight, Unitbase);
  }

  HRESULT Store() override;
  // With its measurements, or not at all: a computation may use it or one of them.
  HRESULT Delete() override;

 private:
  HRESULT FindOwn(std::vector<com::Ref<ISurveyObject>>* measurements);  // to be deleted with it
  HRESULT DeleteAll(const std::vector<com::Ref<ISurveyObject>>& measurements);
};

}  // namespace stationwork
