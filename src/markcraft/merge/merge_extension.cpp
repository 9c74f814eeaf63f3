/*
 * Passes news of a merge on to listeners and holds the data that goes with it. Coordinates and
 * point values are collected one by one, handed out on request and stay until they are cleared, so
 * whoever merges has to clear them between two merges.
 */
#include "markcraft/merge/merge_extension.h"

#include "com/module.h"
#include "idl/markwork.h"

namespace markcraft {

HRESULT MergeExtension::get_Name(BSTR* Name) {
  return com::CopyText(u"SurveyEditor_SurveyPointMergeToolExtension", Name);
}

HRESULT MergeExtension::FireMergeStart() {
  Fire(&ISurveyPointMergeToolEvents::OnMergeStarted);
  return S_OK;
}

HRESULT MergeExtension::FireMergeFinish(SAFEARRAY** PointAttributeArray, int32_t AttributeCount) {
  if (!PointAttributeArray) return E_POINTER;
  Fire(&ISurveyPointMergeToolEvents::OnMergeFinished, PointAttributeArray, AttributeCount);
  return S_OK;
}

HRESULT MergeExtension::GetMergedCoordinates(IHostArray** Coordinates, int32_t* CoordinatCount) {
  if (!Coordinates || !CoordinatCount) return E_POINTER;
  *CoordinatCount = 0;
  // Nothing collected is no error: the count is 0 and no list is handed out.
  if (!coordinates_) return S_FALSE;
  RETURN_IF_FAILED(coordinates_->get_Count(CoordinatCount));
  return coordinates_.CopyTo(Coordinates);
}

HRESULT MergeExtension::AddMergedCoordinate(IKVCoordinate* Coordinate) {
  if (!Coordinate) return E_POINTER;
  if (!coordinates_) RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &coordinates_));
  return coordinates_->Add(Coordinate);
}

HRESULT MergeExtension::ClearMergedCoordinates() {
  coordinates_.Reset();
  return S_OK;
}

HRESULT MergeExtension::AppendPointValue(VARIANT* Value) {
  if (!Value) return E_POINTER;
  // Growing the vector can throw, and exceptions must not leave a COM method.
  return com::Guard([&] { values_.emplace_back(*Value); });
}

HRESULT MergeExtension::GetPointValues(SAFEARRAY** Values, int32_t* Count) {
  if (!Values) return E_POINTER;
  // Frees the array that the caller passes in, so `*Values` must be null or a valid array on
  // entry. What it gets back is a copy of its own.
  com::Array<VARIANT>::Adopt(std::exchange(*Values, nullptr));
  if (values_.empty()) return S_OK;
  com::Array<VARIANT> copy(VT_VARIANT, static_cast<uint32_t>(values_.size()));
  if (!copy.get()) return E_OUTOFMEMORY;
  for (std::size_t i = 0; i < values_.size(); ++i) com::CopyVariant(&copy.items()[i], &values_[i]);
  *Values = copy.Detach();
  if (Count) *Count = static_cast<int32_t>(values_.size());
  return S_OK;
}

HRESULT MergeExtension::ClearPointValues() {
  values_.clear();
  return S_OK;
}

}  // namespace markcraft
