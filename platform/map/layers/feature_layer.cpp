/*
 * A layer that shows the features of one class. The class comes from a stored name through Loaded,
 * or from a caller through putref_FeatureClass, and is null while the data cannot be opened; the
 * methods that need it check that first. Draw asks the class for what lies in the visible area and
 * leaves the drawing to the renderer, except for the selection, which the layer draws itself. The
 * selection belongs to the current class and goes whenever the class does.
 */
#include "map/layers/feature_layer.h"

#include "com/module.h"
#include "geometry/geometry_state.h"
#include "idl/host_array.h"
#include "idl/host_workspace.h"
#include "map/layers/data_source.h"
#include "map/layers/simple_renderer.h"
#include "map/symbols/colour_object.h"
#include "map/windows/found_feature.h"

namespace map {

using com::Ref;
using com::String;

namespace {

constexpr ui::Color kHighlight = ui::Rgb(0, 255, 255);
constexpr double kHighlightWidth = 2;

}  // namespace

void FeatureLayerValue::Fields(StoredFields& fields) {
  basics.Fields(fields);
  // The source needs a step of its own because its path is stored relative to the base. It stands
  // between basics and renderer in the stream, and reading relies on that order.
  fields.Step([&](IStream* stream, bool writes, bool clearDirty) {
    return writes ? WriteDataSource(stream, source, relativeBase, clearDirty)
                  : ReadDataSource(stream, &source);
  });
  fields(renderer);
}

// ---- data

void FeatureLayer::Loaded() {
  class_.Reset();
  selection_.Reset();
  Ref<IUnknown> opened;
  // A name that does not open is no error here: class_ stays null and value_.source is kept, so
  // the layer can be stored again with the same source.
  if (value_.source && SUCCEEDED(value_.source->Open(opened.Out()))) class_ = opened.As<IHostFeatureClass>();
}

HRESULT FeatureLayer::putref_FeatureClass(IHostFeatureClass* Class) {
  return com::Guard([&]() -> HRESULT {
    selection_.Reset();
    class_ = Class;
    Changed();
    // Null leaves source, name and renderer as they were.
    if (!Class) return S_OK;
    const auto dataset = com::Query<IHostDataset>(Class);
    if (dataset) dataset->GetFullName(value_.source.Out());
    // A name that is there already is kept; otherwise the alias is tried first and the dataset's
    // own name second.
    if (Basics().name.empty()) {
      Class->get_AliasName(Basics().name.Out());
      if (Basics().name.empty() && dataset) dataset->GetName(Basics().name.Out());
    }
    // Stays false without a renderer, and then the layer gets a simple one for this class. A
    // renderer that can draw the new class is kept with its settings.
    VARIANT_BOOL fits = VARIANT_FALSE;
    if (value_.renderer) value_.renderer->CanRender(Class, nullptr, &fits);
    if (fits) return S_OK;
    Ref<SimpleRenderer> renderer;
    RETURN_IF_FAILED(com::Create(&renderer, Class));
    value_.renderer = renderer;
    return S_OK;
  });
}

HRESULT FeatureLayer::put_DataSourceName(IHostName* Name) {
  if (!Name) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    Ref<IUnknown> opened;
    // The name is opened before anything changes, so a failure leaves the layer with its old class
    // and selection.
    if (FAILED(Name->Open(opened.Out()))) return E_FAIL;
    const auto featureClass = opened.As<IHostFeatureClass>();
    return featureClass ? putref_FeatureClass(featureClass) : E_FAIL;
  });
}

HRESULT FeatureLayer::CanUse(IHostName* Name, VARIANT_BOOL* CanUse) {
  if (!Name || !CanUse) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    Ref<IUnknown> opened;
    *CanUse = VARIANT_FALSE;
    // A name that does not open is an error, while one that opens as something other than a
    // feature class gives S_OK and false.
    if (FAILED(Name->Open(opened.Out()))) return E_FAIL;
    return PutBool(opened.As<IHostFeatureClass>(), CanUse);
  });
}

HRESULT FeatureLayer::put_RelativeBase(BSTR Path) {
  return com::Guard([&] { value_.relativeBase = com::View(Path); });
}

// Lets go of the open data but not of value_.source, so the layer still knows what it shows.
HRESULT FeatureLayer::Disconnect() {
  class_.Reset();
  selection_.Reset();
  return S_OK;
}

HRESULT FeatureLayer::IsInWorkspace(IUnknown* Workspace, VARIANT_BOOL* IsIn) {
  if (!Workspace || !IsIn) return E_INVALIDARG;
  Ref<IHostWorkspace> own;
  // Without a class there is no workspace of its own, and the answer is false.
  if (const auto dataset = class_.As<IHostDataset>()) RETURN_IF_FAILED(dataset->GetWorkspace(own.Out()));
  return PutBool(own && com::SameObject(own, Workspace), IsIn);
}

HRESULT FeatureLayer::get_SpatialReference(IHostSpatialReference** Reference) {
  const auto data = class_.As<IHostSpatialDataset>();
  return data ? data->get_SpatialReference(Reference) : Put<IHostSpatialReference*>(nullptr, Reference);
}

HRESULT FeatureLayer::get_Extent(IHostEnvelope** Extent) {
  if (!Extent) return E_POINTER;
  *Extent = nullptr;
  const auto data = class_.As<IHostSpatialDataset>();
  if (!data) return S_OK;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostEnvelope> extent;
    RETURN_IF_FAILED(data->get_Extent(extent.Out()));
    // The data gives the extent in its own reference; callers get it in the one set for the layer,
    // if there is one.
    if (extent && reference_) RETURN_IF_FAILED(extent->Project(reference_));
    return extent.CopyTo(Extent);
  });
}

HRESULT FeatureLayer::Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) {
  if (!Cursor) return E_POINTER;
  *Cursor = nullptr;
  return class_ ? class_->Search(Filter, Recycling, Cursor) : E_FAIL;
}

// ---- drawing

HRESULT FeatureLayer::putref_Renderer(IHostFeatureRenderer* Renderer) {
  // Null is taken too: then Draw shows the selection only.
  value_.renderer = Renderer;
  dirty_ = true;
  return S_OK;
}

HRESULT FeatureLayer::get_SupportedDrawPhases(int32_t* Phases) {
  if (!Phases) return E_POINTER;
  int32_t selected = 0;
  if (selection_) selection_->get_Count(&selected);
  *Phases = hostDrawGeography | (selected > 0 ? hostDrawSelection : 0);
  VARIANT_BOOL labels = VARIANT_FALSE;
  if (value_.renderer) value_.renderer->get_RenderPhase(hostDrawAnnotation, &labels);
  if (labels) *Phases |= hostDrawAnnotation;
  return S_OK;
}

// Needs class_, which Draw has checked for itself and for DrawSelected. The filter asks for
// features whose envelope meets the area, in the layer's reference.
HRESULT FeatureLayer::NewFilter(IHostGeometry* area, Ref<IHostSpatialFilter>* filter) const {
  String shapeField;
  RETURN_IF_FAILED(class_->get_ShapeFieldName(shapeField.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialFilter, filter));
  RETURN_IF_FAILED((*filter)->putref_Geometry(area));
  RETURN_IF_FAILED((*filter)->put_GeometryField(shapeField.get()));
  RETURN_IF_FAILED((*filter)->put_SpatialRel(hostRelationEnvelopeIntersects));
  // Asks for the shape alone; Draw then passes the filter to the renderer's PrepareFilter before
  // it searches.
  RETURN_IF_FAILED((*filter)->AddField(shapeField.get()));
  return (*filter)->putref_OutputSpatialReference(shapeField.get(), reference_);
}

HRESULT FeatureLayer::Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) {
  if (!Display) return E_INVALIDARG;
  if (!class_) return S_OK;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostCancelTracker> tracker = TrackCancel;
    // Renderer and DrawSelected thus get a tracker even when the caller has none.
    if (!tracker) RETURN_IF_FAILED(com::CreateObject(CLSID_HostCancelTracker, &tracker));
    // Comes before the look at the renderer, so a selection is drawn without one as well.
    if (Phase == hostDrawSelection) return DrawSelected(Display, tracker);
    const Ref<IHostFeatureRenderer> renderer = value_.renderer;
    if (!renderer) return S_OK;
    Ref<IHostEnvelope> area;
    Ref<IHostSpatialFilter> filter;
    Ref<IHostFeatureCursor> cursor;
    RETURN_IF_FAILED(Display->get_DrawingExtent(area.Out()));
    RETURN_IF_FAILED(NewFilter(area, &filter));
    RETURN_IF_FAILED(renderer->PrepareFilter(class_, filter));
    RETURN_IF_FAILED(class_->Search(filter, VARIANT_TRUE, cursor.Out()));
    return renderer->Draw(cursor, Phase, Display, tracker);
  });
}

// A selected tree is as large as the others.
double FeatureLayer::MarkerSize() const {
  Ref<IHostSymbol> own;
  // Holds when there is no renderer, or when its symbol is not a marker.
  double size = 4;
  if (value_.renderer) value_.renderer->get_SymbolByFeature(nullptr, own.Out());
  if (const auto marker = own.As<IHostMarkerSymbol>()) marker->get_Size(&size);
  return size;
}

HRESULT FeatureLayer::DrawSelected(IHostDisplay* display, IHostCancelTracker* tracker) {
  if (!selection_) return S_OK;
  Ref<IHostEnvelope> area;
  Ref<IHostSpatialFilter> filter;
  Ref<IHostCursor> cursor;
  int32_t type = hostGeometryNull;
  RETURN_IF_FAILED(class_->get_ShapeType(&type));
  RETURN_IF_FAILED(display->get_DrawingExtent(area.Out()));
  RETURN_IF_FAILED(NewFilter(area, &filter));
  RETURN_IF_FAILED(selection_->Search(filter, VARIANT_TRUE, cursor.Out()));
  const auto features = cursor.As<IHostFeatureCursor>();
  if (!features) return E_UNEXPECTED;
  // Areas are outlined: what lies in them stays in sight.
  const Ref<IHostSymbol> symbol =
      NewSymbolFor(type == hostGeometryPolygon ? hostGeometryPolyline : type, NewColour(kHighlight));
  if (const auto line = symbol.As<IHostLineSymbol>()) line->put_Width(kHighlightWidth);
  if (const auto marker = symbol.As<IHostMarkerSymbol>()) marker->put_Size(MarkerSize());
  return DrawFeatures(features, symbol, nullptr, display, tracker);
}

// ---- selection

HRESULT FeatureLayer::get_SelectionSet(IHostSelectionSet** Selection) { return selection_.CopyTo(Selection); }

HRESULT FeatureLayer::putref_SelectionSet(IHostSelectionSet* Selection) {
  selection_ = Selection;
  return S_OK;
}

HRESULT FeatureLayer::SelectFeatures(IHostQueryFilter* Filter, HostSelectionMethod Method) {
  if (!class_) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostSelectionSet> found;
    RETURN_IF_FAILED(class_->Select(Filter, 0, 0, nullptr, found.Out()));
    if (selection_ && Method != hostSelectNew) {
      // The method is the index, so the order has to follow HostSelectionMethod. With 1, 2, 3
      // selected and 2, 3, 4 found, adding gives 1 to 4, removing 1, among 2 and 3, inverting 1
      // and 4. The first entry only fills a place, as hostSelectNew does not come here.
      static constexpr HostSetOperation kOperations[] = {hostSetUnion, hostSetUnion, hostSetDifference,
                                                         hostSetIntersection, hostSetSymmetricDifference};
      // Has to stand before the array is used, as callers can pass numbers outside the
      // enumeration.
      if (Method < hostSelectAdd || Method > hostSelectInvert) return E_INVALIDARG;
      Ref<IHostSelectionSet> combined;
      RETURN_IF_FAILED(selection_->Combine(found, kOperations[Method], combined.Out()));
      found = combined;
    } else if (Method == hostSelectRemove || Method == hostSelectAmong) {
      return S_OK;  // of nothing
    }
    selection_ = found;
    return S_OK;
  });
}

// ---- legend

HRESULT FeatureLayer::get_LegendGroupCount(int32_t* Count) {
  const Ref<IHostLegendInfo> legend = Legend();
  return legend ? legend->get_LegendGroupCount(Count) : Put(0, Count);
}
HRESULT FeatureLayer::get_LegendGroup(int32_t Index, IHostLegendGroup** Group) {
  const Ref<IHostLegendInfo> legend = Legend();
  // Fits the count of 0 above: without a legend no index is valid.
  return legend ? legend->get_LegendGroup(Index, Group) : E_INVALIDARG;
}
HRESULT FeatureLayer::get_LegendItem(IHostLegendGroup** Item) {
  const Ref<IHostLegendInfo> legend = Legend();
  return legend ? legend->get_LegendItem(Item) : Put<IHostLegendGroup*>(nullptr, Item);
}
HRESULT FeatureLayer::get_LegendFlag(VARIANT_BOOL* Flag) {
  const Ref<IHostLegendInfo> legend = Legend();
  return legend ? legend->get_LegendFlag(Flag) : Put(VARIANT_FALSE, Flag);
}
HRESULT FeatureLayer::put_LegendFlag(VARIANT_BOOL Flag) {
  const Ref<IHostLegendInfo> legend = Legend();
  return legend ? legend->put_LegendFlag(Flag) : S_OK;
}

// ---- identify

HRESULT FeatureLayer::Identify(IHostGeometry* Geometry, IHostCancelTracker* TrackCancel,
                               IHostArray** Objects) {
  if (!Objects) return E_POINTER;
  *Objects = nullptr;
  if (!Geometry) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostArray> objects;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &objects));
    // Handed out before the search, so the caller has an array, if an empty one, also when the
    // layer is hidden or has no data.
    RETURN_IF_FAILED(objects.CopyTo(Objects));
    if (!class_ || !Basics().visible) return S_FALSE;
    String shapeField;
    Ref<IHostSpatialFilter> filter;
    Ref<IHostFeatureCursor> cursor;
    RETURN_IF_FAILED(class_->get_ShapeFieldName(shapeField.Out()));
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialFilter, &filter));
    RETURN_IF_FAILED(filter->putref_Geometry(Geometry));
    RETURN_IF_FAILED(filter->put_GeometryField(shapeField.get()));
    // Tests the shapes themselves, while drawing is content with their envelopes.
    RETURN_IF_FAILED(filter->put_SpatialRel(hostRelationIntersects));
    // Not recycling, unlike in Draw: the features go into the result and have to stay distinct
    // after the cursor moves on.
    RETURN_IF_FAILED(class_->Search(filter, VARIANT_FALSE, cursor.Out()));
    VARIANT_BOOL goesOn = VARIANT_TRUE;
    Ref<IHostFeature> feature;
    while (goesOn && cursor->NextFeature(feature.Out()) == S_OK && feature) {
      Ref<FoundFeature> found;
      RETURN_IF_FAILED(com::Create(&found, static_cast<IHostLayer*>(this), feature.get()));
      objects->Add(found);
      // Asked after the feature was added, so a cancelled search still returns what it found up to
      // then.
      if (TrackCancel) TrackCancel->Continue(&goesOn);
    }
    return S_OK;
  });
}

}  // namespace map
