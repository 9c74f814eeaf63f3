// A class of labels for survey points: the host's settings and, beside them, where a label stands against its
// point.
//
// Stored: i16 version | the host's settings | the position:
//   i16 version | f64 x offset | f64 y offset | f64 angle | i32 unit of the offsets
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "com/stream.h"
#include "idl/host_clone.h"
#include "idl/host_labels.h"
#include "idl/layerhost.h"

namespace layerhost {

class PointTextPosition final : public com::Object<PointTextPosition, IPointTextPosition, IPersistStream> {
 public:
  HRESULT put_XOffset(double XOffset) override { return Set(&value_.x, XOffset); }
  HRESULT get_XOffset(double* XOffset) override { return com::Answer(value_.x, XOffset); }
  HRESULT put_YOffset(double YOffset) override { return Set(&value_.y, YOffset); }
  HRESULT get_YOffset(double* YOffset) override { return com::Answer(value_.y, YOffset); }
  HRESULT put_Angle(double Angle) override { return Set(&value_.angle, Angle); }
  HRESULT get_Angle(double* Angle) override { return com::Answer(value_.angle, Angle); }
  HRESULT put_TextPosType(voskSurveyTextPosOffsetType Type) override { return Set(&value_.type, Type); }
  HRESULT get_TextPosType(voskSurveyTextPosOffsetType* Type) override {
    return com::Answer(value_.type, Type);
  }

  HRESULT GetClassID(CLSID*) override { return E_FAIL; }  // stored by its owner only
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override { return com::Answer(uint64_t{30}, size); }

 private:
  struct Value {
    double x = 0, y = 0, angle = 0;  // radians
    voskSurveyTextPosOffsetType type = voskSurveyPosOffsetTypeMapUnits;
  };
  template <class T>
  HRESULT Set(T* place, T value) {
    dirty_ = true;
    *place = value;
    return S_OK;
  }
  Value value_;
  bool dirty_ = false;
};

class LabelProperties final
    : public com::Object<LabelProperties, ISurveyObjectText, IHostClone, IPersistStream> {
 public:
  HRESULT FinalConstruct();
  auto Parts() { return std::array{&settings_}; }

  HRESULT get_PointTextPosition(IPointTextPosition** Position) override { return position_.CopyTo(Position); }

  // Copies go through the stored form.
  HRESULT Clone(IHostClone** Copy) override;
  HRESULT Assign(IHostClone* Source) override;
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override;
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return S_FALSE; }  // who changes labels puts them into the renderer anew
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  com::Aggregated settings_;
  com::Ref<PointTextPosition> position_;
};

}  // namespace layerhost
