// What survey layers and their sublayers have in common as layers of the map: name, scales, visibility, tips,
// transparency, what has changed, and who listens.
#pragma once

#include <algorithm>

#include "com/answer.h"
#include "com/events.h"
#include "com/module.h"
#include "com/object.h"
#include "com/stream.h"
#include "com/text.h"
#include "idl/host_clone.h"
#include "idl/layerhost.h"

namespace layerhost {

// Percent and opacity, 0 to 255. Each whole percentage comes back.
inline int16_t OpacityOf(int16_t transparency) {
  // The product is cut to a whole number before it is subtracted: 30 gives 76.5, then 76, then
  // 179. Values outside 0 to 100 count as the nearer end.
  return static_cast<int16_t>(255 - static_cast<int>(std::clamp<int>(transparency, 0, 100) * 255.0 / 100));
}
inline int16_t TransparencyOf(int16_t opacity) {
  // Adding 0.5 before the cut rounds to the nearest percent: 179 gives 100 - 70.2 + 0.5 = 30.3, so
  // 30 again.
  return static_cast<int16_t>(100 - std::clamp<int>(opacity, 0, 255) / 2.55 + 0.5);
}

struct LayerSettings {
  com::String name;
  double minimumScale = 0, maximumScale = 0;
  VARIANT_BOOL showTips, visible = VARIANT_TRUE, selectable = VARIANT_TRUE;
  int16_t transparency = 0;  // percent
  int16_t effectA = 0, effectB = 0, effectC = 0;
};

// `Self` says with kClass which class stores it and with kStoresEffects whether transparency and effects are
// stored with it. `Faces` begin with its IHostLayer.
template <class Self, class... Faces>
class MapLayer : public com::Object<Self, Faces..., IHostSpatialDataset, IHostLayerFilter, IHostLayerEffects,
                                    IHostLayerFlagOption, IHostLayerIdentify, IHostLayerIdentify2,
                                    IPersistStream, com::EventSource<IHostLayerEvents, ILayerEventsEx>> {
 public:
  // showTips has no initial value in LayerSettings, so each kind of layer has to choose one here;
  // the other settings keep theirs.
  explicit MapLayer(VARIANT_BOOL showTips) : settings_{.showTips = showTips} {}

  // IHostLayer
  HRESULT get_Name(BSTR* Name) override { return settings_.name.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override {
    // A new name has to be stored but doesn't call for a redraw, hence false.
    return com::Guard([&] { Change(&settings_.name, com::String(com::View(Name)), false); });
  }
  HRESULT get_MinimumScale(double* Scale) override { return com::Answer(settings_.minimumScale, Scale); }
  HRESULT put_MinimumScale(double Scale) override { return Change(&settings_.minimumScale, Scale); }
  HRESULT get_MaximumScale(double* Scale) override { return com::Answer(settings_.maximumScale, Scale); }
  HRESULT put_MaximumScale(double Scale) override { return Change(&settings_.maximumScale, Scale); }
  HRESULT get_Visible(VARIANT_BOOL* Visible) override { return com::Answer(settings_.visible, Visible); }
  HRESULT put_Visible(VARIANT_BOOL Visible) override {
    // Brought to one of two values first: a caller's 1 would otherwise differ from the stored
    // VARIANT_TRUE, which is -1, and listeners would hear of a change that is none.
    const VARIANT_BOOL visible = Visible ? VARIANT_TRUE : VARIANT_FALSE;
    if (settings_.visible == visible) return S_OK;
    Change(&settings_.visible, visible);
    // Fired after the change, so a listener that asks get_Visible gets the new value.
    this->Fire(&IHostLayerEvents::VisibilityChanged, visible);
    return S_OK;
  }
  HRESULT get_ShowTips(VARIANT_BOOL* ShowTips) override { return com::Answer(settings_.showTips, ShowTips); }
  HRESULT put_ShowTips(VARIANT_BOOL ShowTips) override {
    return Change(&settings_.showTips, ShowTips, false);
  }
  HRESULT get_Cached(VARIANT_BOOL* Cached) override { return com::Answer(cached_, Cached); }
  HRESULT put_Cached(VARIANT_BOOL Cached) override {
    cached_ = Cached;
    return S_OK;
  }

  // ISurveyLayer and ISurveySubLayer
  HRESULT put_Selectable(VARIANT_BOOL Selectable) override {
    return Change(&settings_.selectable, Selectable, false);
  }
  HRESULT get_Selectable(VARIANT_BOOL* Selectable) override {
    return com::Answer(settings_.selectable, Selectable);
  }
  HRESULT DrawingPropsChanged() override {
    // Set before the event, so that listeners find the layer in need of drawing. Nothing stored
    // has changed, so dirty_ stays.
    drawingDirty_ = true;
    this->Fire(&ILayerEventsEx::DrawingPropsChanged);
    return S_OK;
  }

  // IHostLayerFilter. Without a filter the layer is opaque.
  HRESULT get_HasDisplayFilter(VARIANT_BOOL* HasFilter) override {
    return com::Answer(filter_ != nullptr, HasFilter);
  }
  HRESULT put_DisplayFilter(IUnknown* Filter) override {
    com::Ref<IHostClone> copy;
    // The layer keeps a clone and not the caller's object. Null takes the filter away; a filter
    // that can't be cloned is passed over with S_OK and the old one stays.
    if (const auto given = com::Query<IHostClone>(Filter)) {
      RETURN_IF_FAILED(given->Clone(copy.Out()));
    } else if (Filter) {
      return S_OK;  // can't be kept
    }
    // Null where there was no filter changes nothing on the map.
    if (copy || filter_) drawingDirty_ = true;
    filter_ = copy.As<IHostDisplayFilter>();
    int16_t opacity = 255;
    if (const auto transparency = filter_.template As<IHostTransparencyFilter>())
      transparency->get_Opacity(&opacity);
    // The percentage follows the filter; one without an opacity, or none, counts as 255 and gives
    // 0. Going through put_Transparency instead would alter the filter just set: 127 gives 50
    // percent, which comes back as 128, and 255 would remove it.
    ChangeEffect(&settings_.transparency, TransparencyOf(opacity));
    return S_OK;
  }
  HRESULT get_DisplayFilter(IHostDisplayFilter** Filter) override {
    com::Ref<IHostClone> copy;
    // Handed out as a clone as well, so the layer's own filter is changed through
    // put_DisplayFilter or put_Transparency. Without a filter the copy stays null.
    if (const auto own = filter_.template As<IHostClone>()) own->Clone(copy.Out());
    return copy.As<IHostDisplayFilter>().CopyTo(Filter);
  }

  // IHostLayerEffects
  HRESULT get_SupportsTransparency(VARIANT_BOOL* Supports) override {
    return com::Answer(VARIANT_TRUE, Supports);
  }
  HRESULT get_SupportsEffectB(VARIANT_BOOL* Supports) override {
    return com::Answer(VARIANT_FALSE, Supports);
  }
  HRESULT get_SupportsEffectC(VARIANT_BOOL* Supports) override {
    return com::Answer(VARIANT_FALSE, Supports);
  }
  HRESULT put_EffectA(int16_t Value) override { return ChangeEffect(&settings_.effectA, Value); }
  HRESULT get_EffectA(int16_t* Value) override { return com::Answer(settings_.effectA, Value); }
  HRESULT put_EffectB(int16_t Value) override { return ChangeEffect(&settings_.effectB, Value); }
  HRESULT get_EffectB(int16_t* Value) override { return com::Answer(settings_.effectB, Value); }
  HRESULT put_EffectC(int16_t Value) override { return ChangeEffect(&settings_.effectC, Value); }
  HRESULT get_EffectC(int16_t* Value) override { return com::Answer(settings_.effectC, Value); }
  HRESULT get_Transparency(int16_t* Percent) override { return com::Answer(settings_.transparency, Percent); }
  HRESULT put_Transparency(int16_t Percent) override {
    // ChangeEffect doesn't touch drawingDirty_, and after it the old value is gone, so the
    // comparison comes first.
    if (settings_.transparency != Percent) drawingDirty_ = true;
    ChangeEffect(&settings_.transparency, Percent);
    return FilterByTransparency();
  }

  // IHostLayerFlagOption
  HRESULT get_DrawingPropsDirty(VARIANT_BOOL* Dirty) override { return com::Answer(drawingDirty_, Dirty); }
  HRESULT put_DrawingPropsDirty(VARIANT_BOOL Dirty) override {
    drawingDirty_ = Dirty != 0;
    return S_OK;
  }

  // IHostLayerIdentify
  HRESULT Identify(IHostGeometry* Geometry, IHostArray** Objects) override {
    // The cast picks the overload with a tracker, which Self implements. With a null tracker
    // GoesOn says yes, so this search runs to its end.
    return static_cast<IHostLayerIdentify2*>(this)->Identify(Geometry, nullptr, Objects);
  }

  // IPersistStream
  HRESULT GetClassID(CLSID* clsid) override { return com::Answer(Self::kClass, clsid); }
  HRESULT GetSizeMax(uint64_t* size) override {
    if (!size) return E_POINTER;
    // Measured by saving for real, which holds for names and lists of whatever length. The false
    // keeps the measuring from passing for a save.
    const com::Ref<IStream> measure = com::NewMemoryStream();
    RETURN_IF_FAILED(this->Save(measure, false));
    return measure->GetSize(size);
  }

 protected:
  // Of what is stored; `redraw`: the map shows it.
  template <class T>
  HRESULT Change(T* place, T value, bool redraw = true) {
    // Setting the same value again leaves both flags alone, so it causes neither a save nor a
    // redraw.
    if (*place == value) return S_OK;
    *place = std::move(value);
    dirty_ = true;
    // Or-ed in: a change that needs no redraw must not cancel one that is still due.
    drawingDirty_ |= redraw;
    return S_OK;
  }
  HRESULT FilterByTransparency() {
    auto filter = filter_.template As<IHostTransparencyFilter>();
    // At 0 a transparency filter is dropped, but a filter of another kind stays. Above 0 a
    // transparency filter is reused, and one of another kind is replaced, as there is room for one
    // only.
    if (settings_.transparency == 0) {
      if (filter) filter_.Reset();
      return S_OK;
    }
    if (!filter) RETURN_IF_FAILED(com::CreateObject(CLSID_HostTransparencyFilter, &filter));
    filter_ = filter;
    return filter->put_Opacity(OpacityOf(settings_.transparency));
  }

  LayerSettings settings_;
  com::Ref<IHostDisplayFilter> filter_;
  // Two separate needs: dirty_ is for saving, drawingDirty_ for drawing. Drawing the map doesn't
  // save the document, so neither may be cleared for the other.
  bool dirty_ = false, drawingDirty_ = false;

 private:
  HRESULT ChangeEffect(int16_t* place, int16_t value) {
    // Where effects aren't stored with the class, changing one leaves nothing to save.
    if (*place != value && Self::kStoresEffects) dirty_ = true;
    *place = value;
    return S_OK;
  }
  VARIANT_BOOL cached_ = VARIANT_FALSE;
};

// The user wants it to go on; nobody to ask: he does.
inline bool GoesOn(IHostCancelTracker* tracker) {
  // Stays true if the tracker fails to answer, so an error doesn't stop the work.
  VARIANT_BOOL goesOn = VARIANT_TRUE;
  if (tracker) tracker->Continue(&goesOn);
  return goesOn != VARIANT_FALSE;
}

}  // namespace layerhost
