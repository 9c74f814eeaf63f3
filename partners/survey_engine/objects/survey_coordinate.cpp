/*
 * Fills a survey coordinate from another one and turns the two standard deviations into M0 and
 * cofactors and back. The deviations aren't stored: a put rewrites the accuracy numbers and a get
 * computes from them. Both Assign methods collect into locals first and move these into the
 * members last, so a failed read leaves the coordinate as it was.
 */
#include "survey_engine/objects/survey_coordinate.h"

#include <cmath>

#include "common/values/values.h"

namespace survey_engine {

HRESULT SurveyCoordinate::Position::Take(ISurveyCoordinate* source) {
  RETURN_IF_FAILED(easting.Take(source, &ISurveyCoordinate::get_Easting));
  RETURN_IF_FAILED(northing.Take(source, &ISurveyCoordinate::get_Northing));
  RETURN_IF_FAILED(height.Take(source, &ISurveyCoordinate::get_Height));
  return date.Take(source, &ISurveyCoordinate::get_Date);
}

HRESULT SurveyCoordinate::Cofactors::Take(IStdDevSurveyCoordinate* source) {
  using From = IStdDevSurveyCoordinate;
  RETURN_IF_FAILED(m0.Take(source, &From::get_M0));
  RETURN_IF_FAILED(qxx.Take(source, &From::get_Qxx));
  RETURN_IF_FAILED(qxy.Take(source, &From::get_Qxy));
  RETURN_IF_FAILED(qxz.Take(source, &From::get_Qxz));
  RETURN_IF_FAILED(qyy.Take(source, &From::get_Qyy));
  RETURN_IF_FAILED(qyz.Take(source, &From::get_Qyz));
  return qzz.Take(source, &From::get_Qzz);
}

Accuracy SurveyCoordinate::Cofactors::Numbers() const {
  return {m0.Number(), qxx.Number(), qxy.Number(), qxz.Number(), qyy.Number(), qyz.Number(), qzz.Number()};
}

void SurveyCoordinate::Cofactors::Set(const Accuracy& numbers) {
  m0 = numbers.m0;
  qxx = numbers.qxx;
  qxy = numbers.qxy;
  qxz = numbers.qxz;
  qyy = numbers.qyy;
  qyz = numbers.qyz;
  qzz = numbers.qzz;
}

HRESULT SurveyCoordinate::put_StdDevPosition(VARIANT value) {
  return PutDeviation(value, &Accuracy::SetPosition);
}

HRESULT SurveyCoordinate::get_StdDevPosition(VARIANT* value) {
  return Value(accuracy_.Numbers().Position()).Get(value);
}

HRESULT SurveyCoordinate::put_StdDevHeight(VARIANT value) {
  return PutDeviation(value, &Accuracy::SetHeight);
}

HRESULT SurveyCoordinate::get_StdDevHeight(VARIANT* value) {
  return Value(accuracy_.Numbers().Height()).Get(value);
}

// A missing value goes to the setter as an empty optional, which is not the same as a deviation of
// 0. NaN, infinities and negative numbers are refused before the accuracy is touched: -0.01 gives
// E_INVALIDARG and the old numbers stay.
HRESULT SurveyCoordinate::PutDeviation(const VARIANT& value, void (Accuracy::*set)(std::optional<double>)) {
  std::optional<double> deviation;
  if (!common::IsMissing(value)) {
    RETURN_IF_FAILED(common::ToDouble(value, &deviation.emplace()));
    if (!std::isfinite(*deviation) || *deviation < 0) return E_INVALIDARG;
  }
  // The setter works on a full set of plain numbers, so all seven make the round trip through
  // Accuracy.
  Accuracy numbers = accuracy_.Numbers();
  (numbers.*set)(deviation);
  accuracy_.Set(numbers);
  return S_OK;
}

HRESULT SurveyCoordinate::Assign(IStdDevSurveyCoordinate* source) {
  if (!source) return E_INVALIDARG;
  Cofactors accuracy;
  RETURN_IF_FAILED(accuracy.Take(source));
  accuracy_ = std::move(accuracy);
  return S_OK;
}

HRESULT SurveyCoordinate::Assign(ISurveyCoordinate* source) {
  if (!source) return E_INVALIDARG;
  Position position;
  Cofactors accuracy;
  // Begins as the own reference, so the source is asked for its own only when there is none, and
  // reference_ changes together with the numbers.
  com::Ref<IHostSpatialReference> reference = reference_;
  RETURN_IF_FAILED(position.Take(source));
  RETURN_IF_FAILED(accuracy.Take(source));
  if (!reference) RETURN_IF_FAILED(source->get_SpatialReference(reference.Out()));
  position_ = std::move(position);
  accuracy_ = std::move(accuracy);
  reference_ = std::move(reference);
  return S_OK;
}

HRESULT SurveyCoordinate::PointID(int32_t* objectId, int32_t* classId) {
  if (!objectId || !classId) return E_POINTER;
  *objectId = *classId = -1;
  return S_OK;
}

}  // namespace survey_engine
