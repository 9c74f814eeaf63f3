// What renderers of measurements share: lines that reach far, and two kinds of labels.
#pragma once

#include "common/renderers/class_renderer.h"
#include "common/renderers/line_lengths.h"
#include "common/renderers/text_properties.h"

namespace common {

// Stored with its layer:
//
//   i16 version | i16 legend flag | i32 kind of length | i32 pixels | f64 map units | text condition
//   | object legend | both text properties' own data
struct LineSettings {
  VARIANT_BOOL legendFlag = VARIANT_FALSE;
  LineLengths lengths;
  com::String condition;
  com::Ref<IHostLegendGroup> legend;
  com::Ref<TextRendererProperties> texts[2];

  HRESULT Create(std::initializer_list<LegendEntry> entries);
  HRESULT Save(IStream* stream, bool clearDirty) const;
  HRESULT Load(IStream* stream);  // a failure changes nothing
  HRESULT GetSizeMax(uint64_t* size) const;
};

// `Main` is the renderer's own interface, `Lengths` that of the settings of its lengths.
template <class Self, const CLSID& clsid, class Main, class Lengths>
class LineRenderer : public ClassRenderer<Self, Main, Lengths> {
 public:
  HRESULT get_LegendGroupCount(int32_t* Count) override { return com::Answer(1, Count); }
  HRESULT get_LegendGroup(int32_t Index, IHostLegendGroup** Group) override {
    if (!Group) return E_POINTER;
    *Group = nullptr;
    return Index == 0 ? lines_.legend.CopyTo(Group) : E_INVALIDARG;
  }

  HRESULT GetClassID(CLSID* its) override { return com::Answer(clsid, its); }
  HRESULT IsDirty() override {
    return this->dirty_ || lines_.texts[0]->IsDirty() == S_OK || lines_.texts[1]->IsDirty() == S_OK ? S_OK
                                                                                                    : S_FALSE;
  }
  HRESULT Load(IStream* stream) override {
    RETURN_IF_FAILED(lines_.Load(stream));
    this->legendFlag_ = lines_.legendFlag;
    this->shown_.objects.whereClause = lines_.condition;
    this->dirty_ = false;
    return S_OK;
  }
  HRESULT Save(IStream* stream, bool clearDirty) override {
    RETURN_IF_FAILED(Gather().Save(stream, clearDirty));
    if (clearDirty) this->dirty_ = false;
    return S_OK;
  }
  HRESULT GetSizeMax(uint64_t* size) override { return Gather().GetSizeMax(size); }

 protected:
  template <class T>
  HRESULT Get(HRESULT (IHostLegendClass::*get)(T*), T* out, int32_t entry = 0) {
    return GetOfLegend(lines_.legend, get, out, entry);
  }
  template <class T>
  HRESULT Put(HRESULT (IHostLegendClass::*put)(T), T value, int32_t entry = 0) {
    return this->PutInLegend(lines_.legend, put, value, entry);
  }
  template <class Unit>
  HRESULT PutLength(Unit which, const VARIANT& value) {
    if (lines_.lengths.Put(which, value)) this->dirty_ = true;
    return S_OK;
  }

  LineSettings lines_;
  com::Ref<IHostDisplayTransformation> view_;  // of the last drawing: lengths depend on it

 private:
  const LineSettings& Gather() {
    lines_.legendFlag = this->legendFlag_;
    lines_.condition = this->shown_.objects.whereClause;
    return lines_;
  }
};

}  // namespace common
