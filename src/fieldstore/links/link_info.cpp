/*
 * Answers clients from values that were fixed when the object was made. A LinkInfo goes back to
 * the feature class only for the feature itself; an EnumLinkInfo steps through its links with one
 * position, which all holders of the same enumerator share.
 */
#include "fieldstore/links/link_info.h"

namespace fieldstore {

HRESULT LinkInfo::FinalConstruct(LinkValues values) {
  values_ = std::move(values);
  return S_OK;
}

HRESULT LinkInfo::get_Feature(IHostFeature** Feature) {
  if (!Feature) return E_INVALIDARG;
  *Feature = nullptr;
  if (!values_.featureClass) return E_FAIL;
  values_.featureClass->GetFeature(values_.featureID, Feature);  // null when it is gone
  // Success whatever GetFeature returned, so a client has to test the pointer as well.
  return S_OK;
}

HRESULT LinkInfo::get_VertexIndex(int32_t* VertexIndex) {
  if (!VertexIndex) return E_INVALIDARG;
  *VertexIndex = values_.vertex;
  return S_OK;
}

HRESULT LinkInfo::get_LinkLine(IHostPolyline** LinkLine) {
  if (!LinkLine) return E_INVALIDARG;
  *LinkLine = nullptr;
  // A link made without a line gives E_FAIL and null, not an empty line.
  return values_.line ? values_.line.CopyTo(LinkLine) : E_FAIL;
}

HRESULT LinkInfo::get_IsVisible(VARIANT_BOOL* IsVisible) {
  if (!IsVisible) return E_INVALIDARG;
  *IsVisible = values_.visible ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT LinkInfo::get_VertexState(voskSurveyFeatureVertexState* VertexState) {
  if (!VertexState) return E_INVALIDARG;
  *VertexState = values_.state;
  return S_OK;
}

HRESULT EnumLinkInfo::FinalConstruct(std::vector<com::Ref<ILinkInfo>> links) {
  links_ = std::move(links);
  return S_OK;
}

HRESULT EnumLinkInfo::Next(ILinkInfo** Link) {
  if (!Link) return E_POINTER;
  *Link = nullptr;
  // With two links the third call gives S_FALSE and null; the position then stays at 2, so later
  // calls do the same until Reset.
  return next_ < links_.size() ? links_[next_++].CopyTo(Link) : S_FALSE;
}

HRESULT EnumLinkInfo::Reset() {
  next_ = 0;
  return S_OK;
}

}  // namespace fieldstore
