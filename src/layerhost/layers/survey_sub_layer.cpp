/*
 * Draws, finds and describes the objects that one renderer shows of a survey layer. The dataset,
 * extent and spatial reference come from the parent, so most calls need both a parent and a
 * renderer, and either may be set first. Tips and identifying share ForEachAt, which searches the
 * renderer class by class in the reverse of the drawing order. Legend calls go on to the renderer.
 * When stored, the sublayer writes its settings and then the renderer, and reads them back only
 * under a parent.
 */
#include "layerhost/layers/survey_sub_layer.h"

#include "com/answer.h"
#include "com/categories.h"
#include "com/persist.h"
#include "idl/host_array.h"
#include "idl/host_workspace.h"
#include "layerhost/layers/identify_views.h"
#include "layerhost/layers/renderer_binding.h"
#include "os/numbers.h"

namespace layerhost {

using com::Ref;
using com::String;

HRESULT SurveySubLayer::Init(ISurveyRenderer* Renderer) {
  // The renderer is set once; a second call fails and keeps the first.
  if (renderer_) return E_FAIL;
  if (!Renderer) return E_INVALIDARG;
  renderer_ = Renderer;
  // The parent may still be null here. put_ParentLayer binds again, so Init and it can come in
  // either order.
  BindRenderer(renderer_, parent_.get());
  dirty_ = drawingDirty_ = true;
  return S_OK;
}

HRESULT SurveySubLayer::put_ParentLayer(ISurveyLayer* Layer) {
  parent_.Set(Layer);
  BindRenderer(renderer_, Layer);
  return S_OK;
}

HRESULT SurveySubLayer::get_Valid(VARIANT_BOOL* Valid) {
  if (!Valid) return E_POINTER;
  *Valid = VARIANT_FALSE;
  // Lacking a renderer or parent is an answer of no, not an error.
  if (!renderer_ || !parent_) return S_OK;
  Ref<ISurveyDataset> dataset;
  parent_->get_SurveyDataset(dataset.Out());
  return renderer_->CanHandle(dataset, Valid);
}

HRESULT SurveySubLayer::get_AreaOfInterest(IHostEnvelope** Area) {
  if (!Area) return E_POINTER;
  *Area = nullptr;
  const auto layer = com::Query<IHostLayer>(parent_.get());
  // Without a parent this succeeds with a null area, while the reference and extent below fail.
  return layer ? layer->get_AreaOfInterest(Area) : S_OK;
}

HRESULT SurveySubLayer::get_SpatialReference(IHostSpatialReference** Reference) {
  const Ref<IHostSpatialDataset> place = Place();
  return place ? place->get_SpatialReference(Reference) : E_FAIL;
}

HRESULT SurveySubLayer::get_Extent(IHostEnvelope** Extent) {
  const Ref<IHostSpatialDataset> place = Place();
  return place ? place->get_Extent(Extent) : E_FAIL;
}

// ---- drawing

HRESULT SurveySubLayer::get_SupportedDrawPhases(int32_t* Phases) {
  return renderer_ ? renderer_->get_SupportedDrawPhases(Phases) : com::Answer(0, Phases);
}

HRESULT SurveySubLayer::Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) {
  if (!Display) return E_INVALIDARG;
  if (!renderer_) return S_OK;
  int32_t classes = 0;
  double referenceScale = 0;
  Ref<IHostDisplayTransformation> transformation;
  RETURN_IF_FAILED(renderer_->get_ClassCount(&classes));
  RETURN_IF_FAILED(Display->get_DisplayTransformation(transformation.Out()));
  transformation->get_ReferenceScale(&referenceScale);
  // A reference scale of 0 keeps the symbols from scaling with the map. The old value was read
  // just before, to be put back after drawing.
  if (!scaleSymbols_) transformation->put_ReferenceScale(0);
  if (filter_) Display->putref_Filter(filter_);
  // From the last class to the first, so that class 0 ends on top: three classes are drawn as 2,
  // 1, 0.
  for (int32_t i = classes; i-- > 0;) {
    // The result isn't checked, so one class that fails doesn't keep the others from being drawn.
    renderer_->Draw(i, Phase, Display, TrackCancel);
    // Leaves the loop rather than the method, since the filter and the reference scale must still
    // be restored on a display that others draw on, too.
    if (!GoesOn(TrackCancel)) break;
  }
  if (filter_) Display->putref_Filter(nullptr);
  if (!scaleSymbols_) transformation->put_ReferenceScale(referenceScale);
  drawingDirty_ = false;
  return S_OK;
}

// ---- what lies at a place

template <class Handle>
HRESULT SurveySubLayer::ForEachAt(IHostGeometry* area, IHostCancelTracker* tracker, Handle handle) {
  Ref<IHostSpatialReference> ofData, ofArea;
  Ref<IHostClone> copy;
  Ref<IGraphicsObjectFilter> filter;
  int32_t classes = 0;
  // Needed even when the map's reference is known, so a sublayer without a parent fails here.
  RETURN_IF_FAILED(get_SpatialReference(ofData.Out()));
  const Ref<IHostSpatialReference> reference = mapReference_ ? mapReference_ : ofData;
  // The reference is set on a copy, because the geometry belongs to the caller and must not
  // change.
  RETURN_IF_FAILED(com::Query<IHostClone>(area)->Clone(copy.Out()));
  const auto place = copy.As<IHostGeometry>();
  place->get_SpatialReference(ofArea.Out());
  // Only an area that has no reference gets one; one that brings its own keeps it.
  if (!ofArea) RETURN_IF_FAILED(place->put_SpatialReference(reference));
  RETURN_IF_FAILED(com::CreateObject(CLSID_GraphicsObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_SpatialRel(hostRelationIntersects));
  RETURN_IF_FAILED(filter->putref_OutputSpatialReference(reference));
  RETURN_IF_FAILED(filter->putref_Geometry(place));
  RETURN_IF_FAILED(renderer_->get_ClassCount(&classes));
  // From class 0 up, so objects of the class drawn on top come first. The filter is shared by all
  // classes, and only its setting for referenced objects changes from one to the next.
  for (int32_t i = 0; i < classes; ++i) {
    Ref<IEnumSurveyObject> objects;
    String condition;
    VARIANT_BOOL referenced = VARIANT_FALSE;  // what other surveys lend is drawn, too
    renderer_->GetClassFilter(i, condition.Out(), &referenced);
    RETURN_IF_FAILED(filter->put_IncludeReferenced(referenced));
    RETURN_IF_FAILED(renderer_->Search(i, filter, VARIANT_FALSE, tracker, objects.Out()));
    // A cancelled search counts as success, and what `handle` got from earlier classes stands.
    if (!GoesOn(tracker)) return S_OK;
    for (Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK && object;) {
      // Ends the whole search, not just this class, and still returns S_OK. A handler that stops
      // because of an error has to carry it out itself, as Identify does.
      if (!handle(object.get())) return S_OK;
    }
  }
  return S_OK;
}

HRESULT SurveySubLayer::get_TipText(double X, double Y, double Tolerance, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  if (!settings_.showTips || !settings_.visible || !parent_ || !renderer_) return S_OK;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostEnvelope> area;
    std::u16string tip;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &area));
    // A square around the point: X 10, Y 20 and tolerance 2 give 8, 18 to 12, 22. It has no
    // reference, so ForEachAt takes it to be in the map's.
    RETURN_IF_FAILED(area->PutCoords(X - Tolerance, Y - Tolerance, X + Tolerance, Y + Tolerance));
    RETURN_IF_FAILED(ForEachAt(area, nullptr, [&](ISurveyObject* object) {
      String kind, text;
      int32_t id = 0;
      renderer_->get_ObjectName(kind.Out());
      renderer_->get_DisplayText(object, text.Out());
      // An object without display text is told by its ID; in the next line a renderer without an
      // object name gives way to the sublayer's name.
      if (text.empty() && SUCCEEDED(object->get_ID(&id))) text = u" " + os::Digits(id);
      tip = (kind.empty() ? settings_.name : kind).str() + u" " + text.str();
      // The first object is enough, and thanks to the order of the classes it belongs to the
      // topmost one that has any here.
      return false;
    }));
    // Empty only when nothing was found, since an object adds at least the space.
    return tip.empty() ? S_OK : com::CopyText(tip, Text);
  });
}

HRESULT SurveySubLayer::Identify(IHostGeometry* Geometry, IHostCancelTracker* TrackCancel,
                                 IHostArray** Objects) {
  if (!Objects) return E_POINTER;
  *Objects = nullptr;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostArray> found;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &found));
    // Handed out before the search, so the caller has an array even when the sublayer is hidden or
    // a later step fails. It is the same object as `found`: what is added below shows up in it.
    RETURN_IF_FAILED(found.CopyTo(Objects));
    if (!settings_.visible || !parent_ || !renderer_) return S_OK;
    if (!Geometry) return E_INVALIDARG;
    // The view class is looked up once and kept. GUID_NULL stands for both not yet looked up and
    // none found, so without a view each call looks again.
    if (identifyView_ == GUID_NULL) identifyView_ = FindIdentifyView(this);
    if (identifyView_ == GUID_NULL) return S_OK;
    HRESULT result = S_OK;
    RETURN_IF_FAILED(ForEachAt(Geometry, TrackCancel, [&](ISurveyObject* object) {
      Ref<ISurveyObjectIdentifyObj> view;
      result = com::CreateObject(identifyView_, &view);
      if (SUCCEEDED(result)) result = view->putref_Layer(this);
      if (SUCCEEDED(result)) result = view->putref_SurveyObject(object);
      if (SUCCEEDED(result)) found->Add(view);
      // Stops at the first view that can't be made; `result` brings the error past ForEachAt, and
      // the views added before it stay.
      return SUCCEEDED(result);
    }));
    return result;
  });
}

// ---- legend

template <class... Parameters, class... Values>
static HRESULT OfLegend(ISurveyRenderer* renderer, HRESULT (IHostLegendInfo::*member)(Parameters...),
                        Values... values) {
  // The member's parameters and the passed values are deduced apart, so one helper serves every
  // legend call, whatever its arguments. A renderer without a legend gives E_NOTIMPL.
  const auto legend = com::Query<IHostLegendInfo>(renderer);
  return legend ? (legend.get()->*member)(values...) : E_NOTIMPL;
}

HRESULT SurveySubLayer::get_LegendGroupCount(int32_t* Count) {
  return Count ? OfLegend(renderer_, &IHostLegendInfo::get_LegendGroupCount, Count) : E_POINTER;
}
HRESULT SurveySubLayer::get_LegendGroup(int32_t Index, IHostLegendGroup** Group) {
  return Group ? OfLegend(renderer_, &IHostLegendInfo::get_LegendGroup, Index, Group) : E_POINTER;
}
HRESULT SurveySubLayer::get_LegendItem(IHostLegendGroup** Item) {
  return Item ? OfLegend(renderer_, &IHostLegendInfo::get_LegendItem, Item) : E_POINTER;
}
HRESULT SurveySubLayer::get_LegendFlag(VARIANT_BOOL* Flag) {
  return Flag ? OfLegend(renderer_, &IHostLegendInfo::get_LegendFlag, Flag) : E_POINTER;
}
HRESULT SurveySubLayer::put_LegendFlag(VARIANT_BOOL Flag) {
  return OfLegend(renderer_, &IHostLegendInfo::put_LegendFlag, Flag);
}

// ---- storage

HRESULT SurveySubLayer::IsDirty() {
  const auto renderer = renderer_.As<IPersistStream>();
  if (dirty_) return S_OK;
  // A renderer's own changes don't set `dirty_`, so it is asked as well. One that can't be stored
  // counts as unchanged.
  return renderer ? renderer->IsDirty() : S_FALSE;
}

HRESULT SurveySubLayer::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_INVALIDARG;
  RETURN_IF_FAILED(com::WriteValue(stream, int16_t{1}));
  RETURN_IF_FAILED(com::WriteValue(stream, settings_.minimumScale));
  RETURN_IF_FAILED(com::WriteValue(stream, settings_.maximumScale));
  for (const VARIANT_BOOL flag : {settings_.showTips, settings_.visible, scaleSymbols_, settings_.selectable})
    RETURN_IF_FAILED(com::WriteValue(stream, flag));
  RETURN_IF_FAILED(com::WriteText(stream, settings_.name, com::TextForm::kCharacters));
  // Puts the class in front of the renderer's data, where ReadRenderer expects it.
  RETURN_IF_FAILED(com::WriteObject(stream, renderer_, clearDirty));
  if (clearDirty) dirty_ = false;
  return S_OK;
}

// A document may come from anywhere: it starts renderers only.
static HRESULT ReadRenderer(IStream* stream, Ref<ISurveyRenderer>* renderer) {
  CLSID clsid;
  RETURN_IF_FAILED(com::ReadValue(stream, &clsid));
  // The sublayer was stored without a renderer: nothing follows, and `renderer` stays null.
  if (clsid == GUID_NULL) return S_OK;
  const std::vector<CLSID> known = com::ClassesOf(CATID_SurveyRenderers);
  // The class must be registered as a survey renderer before an object of it is made. No length is
  // stored with the renderer's data, so an unknown one can't be skipped, and its failure also ends
  // the load of the whole survey layer.
  if (std::find(known.begin(), known.end(), clsid) == known.end()) return REGDB_E_CLASSNOTREG;
  RETURN_IF_FAILED(com::CreateObject(clsid, renderer));
  return com::LoadObject(stream, *renderer);
}

HRESULT SurveySubLayer::Load(IStream* stream) {
  if (!stream) return E_INVALIDARG;
  if (!parent_) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    int16_t version = 0;
    LayerSettings read;
    VARIANT_BOOL scaleSymbols = VARIANT_TRUE;
    Ref<ISurveyRenderer> renderer;
    RETURN_IF_FAILED(com::ReadValue(stream, &version));
    if (version > 1) return E_FAIL;
    RETURN_IF_FAILED(com::ReadValue(stream, &read.minimumScale));
    RETURN_IF_FAILED(com::ReadValue(stream, &read.maximumScale));
    for (VARIANT_BOOL* flag : {&read.showTips, &read.visible, &scaleSymbols, &read.selectable})
      RETURN_IF_FAILED(com::ReadValue(stream, flag));
    RETURN_IF_FAILED(com::ReadText(stream, &read.name, com::TextForm::kCharacters));
    RETURN_IF_FAILED(ReadRenderer(stream, &renderer));
    // Taken over only when all is read, so a failure leaves the sublayer as it was. The renderer
    // isn't bound here because SurveyLayer::Load sets its dataset only after the last sublayer is
    // read.
    settings_ = std::move(read);
    scaleSymbols_ = scaleSymbols;
    renderer_ = renderer;
    dirty_ = false;
    return S_OK;
  });
}

}  // namespace layerhost
