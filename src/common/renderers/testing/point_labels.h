// Labels beside points, as survey layers offer them.
#pragma once

#include "com/object.h"
#include "idl/host_labels.h"
#include "idl/layerhost.h"

namespace common::testing {

// Stands in for a layer's labels with a fixed place, 6 by 3 from the point and not turned, so that
// results can be foretold. One object answers both for the text and for its position.
class PointLabels final : public com::Object<PointLabels, ISurveyObjectText, IPointTextPosition> {
 public:
  // The label properties are a host object aggregated into this one, which is its outer object.
  HRESULT FinalConstruct() { return properties_.Create(CLSID_HostLabelLayerProperties, this); }
  auto Parts() { return std::array{&properties_}; }
  HRESULT get_PointTextPosition(IPointTextPosition** Position) override {
    return com::Ref<IPointTextPosition>(this).CopyTo(Position);
  }
  // Setters refuse, so the offsets stay fixed.
  HRESULT put_XOffset(double) override { return E_NOTIMPL; }
  // The comma operator stores the value first and then returns S_OK.
  HRESULT get_XOffset(double* XOffset) override { return *XOffset = 6, S_OK; }
  HRESULT put_YOffset(double) override { return E_NOTIMPL; }
  HRESULT get_YOffset(double* YOffset) override { return *YOffset = 3, S_OK; }
  HRESULT put_Angle(double) override { return E_NOTIMPL; }
  HRESULT get_Angle(double* Angle) override { return *Angle = 0, S_OK; }
  HRESULT put_TextPosType(voskSurveyTextPosOffsetType) override { return E_NOTIMPL; }
  HRESULT get_TextPosType(voskSurveyTextPosOffsetType*) override { return E_NOTIMPL; }

 private:
  com::Aggregated properties_;
};

}  // namespace common::testing
