// What points and coordinates have in common: a position in a spatial reference with its accuracy. M0 and the
// cofactors are fields of the object; `Self` tells where they begin (kM0, then xx, xy, xz, yy, yz, zz) and
// which field is the date (kDate).
#pragma once

#include "com/module.h"
#include "common/packages/package_object.h"
#include "common/values/coordinate_mean.h"
#include "common/values/date_time.h"
#include "common/values/spatial_units.h"
#include "common/values/values.h"
#include "idl/markwork.h"

namespace markwork {

// Self derives from this class and must supply kM0, kDate and get_SpatialReference. M0, cofactors
// and date go straight to the row, while standard deviations take a detour through calculator_,
// and both forms of Assign convert from the source's reference to that of Self.
template <class Self, class Kind, class Position, class... More>
class PositionObject : public common::PackageObject<Self, Kind, Position, ISurveyCoordinateUnitDef, More...> {
 public:
  // The accessors pass values on unchecked, so a failure is whatever the row returns. Their
  // offsets must agree with the order of the field tables.
  HRESULT put_M0(VARIANT M0) override { return Put(Self::kM0, M0); }
  HRESULT get_M0(VARIANT* M0) override { return Get(Self::kM0, M0); }
  HRESULT put_Qxx(VARIANT Qxx) override { return Put(Self::kM0 + 1, Qxx); }
  HRESULT get_Qxx(VARIANT* Qxx) override { return Get(Self::kM0 + 1, Qxx); }
  HRESULT put_Qxy(VARIANT Qxy) override { return Put(Self::kM0 + 2, Qxy); }
  HRESULT get_Qxy(VARIANT* Qxy) override { return Get(Self::kM0 + 2, Qxy); }
  HRESULT put_Qxz(VARIANT Qxz) override { return Put(Self::kM0 + 3, Qxz); }
  HRESULT get_Qxz(VARIANT* Qxz) override { return Get(Self::kM0 + 3, Qxz); }
  HRESULT put_Qyy(VARIANT Qyy) override { return Put(Self::kM0 + 4, Qyy); }
  HRESULT get_Qyy(VARIANT* Qyy) override { return Get(Self::kM0 + 4, Qyy); }
  HRESULT put_Qyz(VARIANT Qyz) override { return Put(Self::kM0 + 5, Qyz); }
  HRESULT get_Qyz(VARIANT* Qyz) override { return Get(Self::kM0 + 5, Qyz); }
  HRESULT put_Qzz(VARIANT Qzz) override { return Put(Self::kM0 + 6, Qzz); }
  HRESULT get_Qzz(VARIANT* Qzz) override { return Get(Self::kM0 + 6, Qzz); }
  HRESULT put_Date(VARIANT Date) override { return Put(Self::kDate, Date); }
  HRESULT get_Date(VARIANT* Date) override { return Get(Self::kDate, Date); }

  // The flag asks for the vertical unit: false gives that of the plan, true that of heights.
  HRESULT get_PlanarUnit(IUnitbase** Unitbase) override { return GetUnit(false, Unitbase); }
  HRESULT get_HeightUnit(IUnitbase** Unitbase) override { return GetUnit(true, Unitbase); }

  // The survey engine turns M0 and the cofactors into standard deviations and back.
  HRESULT put_StdDevPosition(VARIANT StdDevPosition) override {
    // The member pointer selects what to set; loading the calculator and writing back are the same
    // for position and height.
    return PutDeviation(&IStdDevSurveyCoordinate::put_StdDevPosition, StdDevPosition);
  }
  HRESULT get_StdDevPosition(VARIANT* StdDevPos) override {
    return GetDeviation(&IStdDevSurveyCoordinate::get_StdDevPosition, StdDevPos);
  }
  HRESULT put_StdDevHeight(VARIANT StdDevHeight) override {
    return PutDeviation(&IStdDevSurveyCoordinate::put_StdDevHeight, StdDevHeight);
  }
  HRESULT get_StdDevHeight(VARIANT* StdDevHeight) override {
    return GetDeviation(&IStdDevSurveyCoordinate::get_StdDevHeight, StdDevHeight);
  }

  // The accuracy alone.
  HRESULT Assign(IStdDevSurveyCoordinate* StdDevSurveyCoordinate) override {
    if (!StdDevSurveyCoordinate) return E_INVALIDARG;
    com::Ref<IHostSpatialReference> from, to;
    common::CoordinateValues values;
    // Counts through the seven accuracy fields as they are written below.
    int32_t field = Self::kM0;
    // A source that is no ISurveyCoordinate, or can't tell its reference, leaves `from` empty and
    // is still accepted.
    if (const auto source = com::Query<ISurveyCoordinate>(StdDevSurveyCoordinate)) {
      source->get_SpatialReference(from.Out());
    }
    RETURN_IF_FAILED(self().get_SpatialReference(to.Out()));
    RETURN_IF_FAILED(common::ReadAccuracy(StdDevSurveyCoordinate, &values));
    common::ProjectAccuracy(from, to, &values);
    // Missing values are written as null, so that no accuracy from before stays beside the new
    // one. The fields are written one by one: after a failure the earlier ones are already
    // changed.
    RETURN_IF_FAILED(Put(field++, common::NumberOrNull(values.m0)));
    for (const auto& cofactor : values.cofactors)
      RETURN_IF_FAILED(Put(field++, common::NumberOrNull(cofactor)));
    return S_OK;
  }

  // Position, accuracy and date, in this object's own reference.
  HRESULT Assign(ISurveyCoordinate* Coordinate) override {
    if (!Coordinate) return E_INVALIDARG;
    common::CoordinateValues values;
    com::Variant date;
    // Reads and projects into a local copy, so that a failure up to here leaves this object as it
    // was.
    RETURN_IF_FAILED(ReadProjected(Coordinate, &values));
    // Needs a complete pair of easting and northing or a height. A height alone will do; an
    // easting alone won't.
    if (!(values.easting && values.northing) && !values.height) return E_FAIL;
    RETURN_IF_FAILED(common::WriteCoordinate(values, com::Variant::Null(), this));
    // The source's date replaces the present one even when it is null. A new object then gets the
    // current date in Store.
    RETURN_IF_FAILED(Coordinate->get_Date(date.Out()));
    return put_Date(date);
  }

  HRESULT Store() override {
    VARIANT_BOOL isNew = VARIANT_FALSE;
    com::Variant date;
    // Only a new row is dated, and only if it has no real date yet; a failing get_Date counts as
    // none. Failures of IsNew or put_Date don't keep the row from being stored.
    if (SUCCEEDED(this->row_->IsNew(&isNew)) && isNew && (FAILED(get_Date(&date)) || date.vt != VT_DATE)) {
      put_Date(common::CurrentDateVariant());
    }
    return this->row_->Store();
  }

 protected:
  // In this object's reference.
  HRESULT ReadProjected(ISurveyCoordinate* coordinate, common::CoordinateValues* values) {
    // Unlike in Assign of the accuracy, both references must be readable here. M0 is converted
    // with the position: 0.01 in metres becomes 0.0328083 in a survey in feet.
    com::Ref<IHostSpatialReference> from, to;
    RETURN_IF_FAILED(coordinate->get_SpatialReference(from.Out()));
    RETURN_IF_FAILED(self().get_SpatialReference(to.Out()));
    RETURN_IF_FAILED(common::ReadCoordinate(coordinate, values));
    return common::ProjectCoordinate(from, to, values);
  }

 private:
  // Valid because Self derives from PositionObject; it reaches the get_SpatialReference of Self.
  Self& self() { return *static_cast<Self*>(this); }

  HRESULT Put(int32_t field, const VARIANT& value) { return this->row_->put_Value(field, value); }
  HRESULT Get(int32_t field, VARIANT* value) { return this->row_->get_Value(field, value); }

  HRESULT GetUnit(bool vertical, IUnitbase** out) {
    // The result is cleared first and set only at the end, so that a caller finds null after a
    // failure.
    if (!out) return E_POINTER;
    *out = nullptr;
    com::Ref<IHostSpatialReference> reference;
    com::Ref<IUnitbase> unit;
    RETURN_IF_FAILED(self().get_SpatialReference(reference.Out()));
    RETURN_IF_FAILED(common::CreateUnitOfMeasureReference(reference, vertical, &unit));
    return unit.CopyTo(out);
  }

  // It has no reference of its own, so that M0 passes as it is.
  HRESULT LoadCalculator() {
    // Created at first use and then kept. The accuracy is loaded again for each call, since the
    // fields may have changed in between.
    if (!calculator_) RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyCoordinate, &calculator_));
    return calculator_->Assign(static_cast<IStdDevSurveyCoordinate*>(this));
  }
  // Deviations follow from the fields at the time of the call: M0 0.01 and Qzz 4 give a height
  // deviation of 0.01 * sqrt(4) = 0.02.
  HRESULT GetDeviation(HRESULT (IStdDevSurveyCoordinate::*get)(VARIANT*), VARIANT* value) {
    RETURN_IF_FAILED(LoadCalculator());
    return (calculator_.get()->*get)(value);
  }
  HRESULT PutDeviation(HRESULT (IStdDevSurveyCoordinate::*put)(VARIANT), const VARIANT& value) {
    // Load before setting: the calculator must know the present accuracy, or setting the
    // position's deviation would lose that of the height. Assign then writes M0 and the six
    // cofactors back.
    RETURN_IF_FAILED(LoadCalculator());
    RETURN_IF_FAILED((calculator_.get()->*put)(value));
    return Assign(calculator_.get());
  }

  // Scratch space, empty until a deviation is first asked for. What it holds between calls is not
  // relied on.
  com::Ref<IStdDevSurveyCoordinate> calculator_;
};

}  // namespace markwork
