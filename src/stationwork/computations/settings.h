// Limits and settings of computations. They live in one field of the computation's row: every question reads
// it, and every change writes it again, so that all who have the row see the same.
//
//   limits       i16 2 | six values | i16 1 | i16 IgnoreLimits | i16 ComputePositionOnly
//                (version 1 ends behind the values)
//   adjustment   i16 1 | ten values
//
// Lengths are metres, angles radians. An empty value is no limit, or the method's own accuracy.
#pragma once

#include <array>

#include "com/stream.h"
#include "com/variant.h"
#include "idl/stationwork.h"

namespace stationwork {

struct Limits {
  enum { kOrientation, kPosition, kElevation, kLatitude, kDeparture, kAngle, kCount };
  std::array<com::Variant, kCount> values;
  bool ignoreLimits = false, positionOnly = false;

  // S_FALSE: a later version, which stays as it is.
  HRESULT Load(IStream* stream);
  HRESULT Save(IStream* stream) const;
};

struct AdjustmentValues {
  enum {
    kHzAngle,
    kVAngle,
    kDistance,
    kDistancePpm,
    kSetupCentring,
    kTargetCentring,
    kInstrumentHeight,
    kRodHeight,
    kAlpha,
    kBeta,
    kCount
  };
  std::array<com::Variant, kCount> values;

  HRESULT Load(IStream* stream);
  HRESULT Save(IStream* stream) const;
};

// The stream that a field keeps; null: none. Fails when the row can't be read just then.
HRESULT ReadStream(ISurveyObject* row, int32_t field, com::Ref<IStream>* stream);
HRESULT PutStream(ISurveyObject* row, int32_t field, IStream* stream);

// The record of a row's field. Nothing stored is an empty one; S_FALSE: what is stored can't be read.
template <class Record>
class StoredRecord {
 public:
  void Bind(ISurveyObject* row, int32_t field) {
    row_ = row;
    field_ = field;
  }

  HRESULT Read(Record* record) const {
    com::Ref<IStream> stream;
    *record = {};
    RETURN_IF_FAILED(ReadStream(row_, field_, &stream));
    if (!stream || record->Load(stream) == S_OK) return S_OK;
    *record = {};
    return S_FALSE;
  }
  // `change` tells whether it has changed anything. A record of a later version is kept, a damaged one
  // replaced.
  template <class Change>
  HRESULT Edit(Change change) const {
    Record record;
    com::Ref<IStream> stream;
    RETURN_IF_FAILED(ReadStream(row_, field_, &stream));
    const HRESULT loaded = stream ? record.Load(stream) : S_OK;
    if (loaded == S_FALSE) return E_FAIL;
    if (FAILED(loaded)) record = {};
    if (!change(&record)) return S_OK;
    const com::Ref<IStream> changed = com::NewMemoryStream();
    RETURN_IF_FAILED(record.Save(changed));
    return PutStream(row_, field_, changed);
  }

  HRESULT GetValue(int index, VARIANT* value) const {
    if (!value) return E_POINTER;
    Record record;
    const HRESULT read = Read(&record);
    const HRESULT copied = record.values[index].CopyTo(value);
    return FAILED(copied) ? copied : read == S_OK ? S_OK : S_FALSE;
  }
  HRESULT PutValue(int index, const VARIANT& value) const;

 private:
  com::Borrowed<ISurveyObject> row_;
  int32_t field_ = -1;
};

// ---- listed in the place of the plain interfaces

class ComputationLimits : public ITacmoComputationLimits {
 public:
  HRESULT get_StdDevOrientatn(VARIANT* value) final { return limits_.GetValue(Limits::kOrientation, value); }
  HRESULT put_StdDevOrientatn(VARIANT value) final { return limits_.PutValue(Limits::kOrientation, value); }
  HRESULT get_StdDevPosition(VARIANT* value) final { return limits_.GetValue(Limits::kPosition, value); }
  HRESULT put_StdDevPosition(VARIANT value) final { return limits_.PutValue(Limits::kPosition, value); }
  HRESULT get_StdDevElevation(VARIANT* value) final { return limits_.GetValue(Limits::kElevation, value); }
  HRESULT put_StdDevElevation(VARIANT value) final { return limits_.PutValue(Limits::kElevation, value); }
  HRESULT get_LatitudeMisc(VARIANT* value) final { return limits_.GetValue(Limits::kLatitude, value); }
  HRESULT put_LatitudeMisc(VARIANT value) final { return limits_.PutValue(Limits::kLatitude, value); }
  HRESULT get_DepartureMisc(VARIANT* value) final { return limits_.GetValue(Limits::kDeparture, value); }
  HRESULT put_DepartureMisc(VARIANT value) final { return limits_.PutValue(Limits::kDeparture, value); }
  HRESULT get_AngleMisc(VARIANT* value) final { return limits_.GetValue(Limits::kAngle, value); }
  HRESULT put_AngleMisc(VARIANT value) final { return limits_.PutValue(Limits::kAngle, value); }

 protected:
  void Bind(ISurveyObject* row, int32_t field) { limits_.Bind(row, field); }

 private:
  StoredRecord<Limits> limits_;
};

class ComputationSwitches : public ITacmoComputationSettings {
 public:
  HRESULT put_IgnoreLimits(VARIANT_BOOL value) final { return Put(&Limits::ignoreLimits, value); }
  HRESULT get_IgnoreLimits(VARIANT_BOOL* value) final { return Get(&Limits::ignoreLimits, value); }
  HRESULT put_ComputePositionOnly(VARIANT_BOOL value) final { return Put(&Limits::positionOnly, value); }
  HRESULT get_ComputePositionOnly(VARIANT_BOOL* value) final { return Get(&Limits::positionOnly, value); }

 protected:
  void Bind(ISurveyObject* row, int32_t field) { switches_.Bind(row, field); }

 private:
  StoredRecord<Limits> switches_;
  HRESULT Put(bool Limits::*member, VARIANT_BOOL value);
  HRESULT Get(bool Limits::*member, VARIANT_BOOL* value);
};

class AdjustmentSettings : public IAdjustmentSettings {
 public:
  using V = AdjustmentValues;
  HRESULT get_StdDevHzAngle(VARIANT* value) final { return settings_.GetValue(V::kHzAngle, value); }
  HRESULT put_StdDevHzAngle(VARIANT value) final { return settings_.PutValue(V::kHzAngle, value); }
  HRESULT get_StdDevVAngle(VARIANT* value) final { return settings_.GetValue(V::kVAngle, value); }
  HRESULT put_StdDevVAngle(VARIANT value) final { return settings_.PutValue(V::kVAngle, value); }
  HRESULT get_StdDevDistance(VARIANT* value) final { return settings_.GetValue(V::kDistance, value); }
  HRESULT put_StdDevDistance(VARIANT value) final { return settings_.PutValue(V::kDistance, value); }
  HRESULT get_StdDevDistancePpm(VARIANT* value) final { return settings_.GetValue(V::kDistancePpm, value); }
  HRESULT put_StdDevDistancePpm(VARIANT value) final { return settings_.PutValue(V::kDistancePpm, value); }
  HRESULT get_StdDevSetupCenteringError(VARIANT* value) final {
    return settings_.GetValue(V::kSetupCentring, value);
  }
  HRESULT put_StdDevSetupCenteringError(VARIANT value) final {
    return settings_.PutValue(V::kSetupCentring, value);
  }
  HRESULT get_StdDevTargetCenteringError(VARIANT* value) final {
    return settings_.GetValue(V::kTargetCentring, value);
  }
  HRESULT put_StdDevTargetCenteringError(VARIANT value) final {
    return settings_.PutValue(V::kTargetCentring, value);
  }
  HRESULT get_StdDevInstrHeight(VARIANT* value) final {
    return settings_.GetValue(V::kInstrumentHeight, value);
  }
  HRESULT put_StdDevInstrHeight(VARIANT value) final {
    return settings_.PutValue(V::kInstrumentHeight, value);
  }
  HRESULT get_StdDevRodHeight(VARIANT* value) final { return settings_.GetValue(V::kRodHeight, value); }
  HRESULT put_StdDevRodHeight(VARIANT value) final { return settings_.PutValue(V::kRodHeight, value); }
  HRESULT get_SignifAlpha(VARIANT* value) final { return settings_.GetValue(V::kAlpha, value); }
  HRESULT put_SignifAlpha(VARIANT value) final { return settings_.PutValue(V::kAlpha, value); }
  HRESULT get_QualityBeta(VARIANT* value) final { return settings_.GetValue(V::kBeta, value); }
  HRESULT put_QualityBeta(VARIANT value) final { return settings_.PutValue(V::kBeta, value); }

 protected:
  void Bind(ISurveyObject* row, int32_t field) { settings_.Bind(row, field); }

 private:
  StoredRecord<AdjustmentValues> settings_;
};

}  // namespace stationwork
