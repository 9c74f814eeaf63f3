// The input of the computations: setups on their points, each with what was measured from there. Containers
// hand out the very objects that they were given; callers ask them for more than the engine's interfaces.
#pragma once

#include <vector>

#include "com/object.h"
#include "idl/survey_engine.h"

namespace survey_engine {

// One measurement and its target, with a role for each. The references keep both objects alive as
// long as the entry or a copy of it exists.
struct MeasurementEntry {
  com::Ref<IUnknown> measurement;
  int32_t role = 0;
  com::Ref<ISurveyCoordinate> target;  // may be missing
  int32_t targetRole = 0;
};

// A list in the caller's order, addressed by position. Inserting or removing shifts what comes
// behind, so a position is no lasting key.
class MeasurementContainer final : public com::Object<MeasurementContainer, IMeasurementContainer> {
 public:
  HRESULT get_Count(int32_t* count) override;
  // Compares the target's role, the next method the measurement's. Both enumerate whole entries.
  HRESULT get_TargetCoordinatesByRole(int32_t role, IEnumMeasurement** measurements) override;
  HRESULT get_MeasurementsByRole(int32_t role, IEnumMeasurement** measurements) override;
  HRESULT GetTargetCoordinate(int32_t index, ISurveyCoordinate** target, int32_t* role) override;
  HRESULT GetMeasurement(int32_t index, IUnknown** measurement, int32_t* role) override;
  // Index -1 appends.
  HRESULT Insert(int32_t index, IUnknown* measurement, int32_t role, ISurveyCoordinate* target,
                 int32_t targetRole) override;
  HRESULT Remove(int32_t index) override;
  // Enumerations handed out before have copies of the entries and go on unchanged.
  HRESULT RemoveAll() override {
    entries_.clear();
    return S_OK;
  }

 private:
  HRESULT EntriesOf(int32_t MeasurementEntry::*role, int32_t value, IEnumMeasurement** measurements);
  std::vector<MeasurementEntry> entries_;
};

// Ties an instrument setup to the coordinate it stands on and to what was measured from there. The
// parts are set one by one and in any order.
class PointSetup final : public com::Object<PointSetup, IPointSetup> {
 public:
  HRESULT SetSetup(IInstrumentSetup* setup, int32_t role) override;
  HRESULT GetSetup(IInstrumentSetup** setup, int32_t* role) override;
  HRESULT SetCoordinate(ISurveyCoordinate* coordinate, int32_t role) override;
  HRESULT GetCoordinate(ISurveyCoordinate** coordinate, int32_t* role) override;
  HRESULT put_Measurements(IMeasurementContainer* measurements) override;
  HRESULT get_Measurements(IMeasurementContainer** measurements) override;

 private:
  com::Ref<IInstrumentSetup> setup_;
  com::Ref<ISurveyCoordinate> coordinate_;
  com::Ref<IMeasurementContainer> measurements_;
  // A role belongs to the use of an object in this setup: the same coordinate may have another one
  // as a target elsewhere.
  int32_t setupRole_ = 0, coordinateRole_ = 0;
};

// `Input` reads the setups in this order, which therefore also decides how the points are
// numbered.
class PointSetupContainer final : public com::Object<PointSetupContainer, IPointSetupContainer> {
 public:
  HRESULT get_PointSetup(int32_t index, IPointSetup** setup) override;
  HRESULT get_Count(int32_t* count) override;
  HRESULT Insert(int32_t index, IPointSetup* setup) override;  // index -1 appends
  HRESULT Remove(int32_t index) override;
  HRESULT RemoveAll() override {
    setups_.clear();
    return S_OK;
  }

 private:
  // Holds no null, since `Insert` refuses it.
  std::vector<com::Ref<IPointSetup>> setups_;
};

}  // namespace survey_engine
