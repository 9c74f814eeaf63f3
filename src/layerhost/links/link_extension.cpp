/*
 * Draws the links between features and survey points on the map, and keeps them current while
 * either changes. Drawing goes from ItemDrawn through DrawLayer to DrawLinks, which has the cache
 * of the class's dataset prepared; handlers of data events then update that cache and redraw the
 * places concerned. Drawing and feature events find the dataset through LinksOf, which creates a
 * DatasetLinks when a dataset first turns up and starts to listen to its point classes. Startup
 * sets the map and the sketch that the rest works with; Forget drops the datasets, and with them
 * the pointers that related_ holds.
 */
#include "layerhost/links/link_extension.h"

#include "com/answer.h"
#include "com/enumeration.h"
#include "com/module.h"
#include "common/identifiers.h"
#include "common/objects/survey_dataset_extension.h"
#include "common/stream_items.h"
#include "idl/host_editor.h"
#include "idl/host_rows.h"
#include "layerhost/layers/map_layer.h"
#include "layerhost/links/auto_link.h"
#include "layerhost/links/vertex_renderer.h"
#include "map/core/stale_area.h"

namespace layerhost {

using com::Ref;
using com::String;

// ---- start and end

HRESULT LinkExtension::get_Name(BSTR* Name) { return com::CopyText(u"Benchwise_LinkExtension", Name); }

void LinkExtension::Watch(IUnknown* source, const IID& events, std::vector<Watched>* list) {
  // A source that refuses isn't listed, so that Unwatch ends just the connections that were made.
  Watched watched{.source = source, .events = events, .cookie = 0};
  if (SUCCEEDED(com::AdviseWeakly(source, Unknown(), events, &watched.cookie)))
    list->push_back(std::move(watched));
}

void LinkExtension::Unwatch(std::vector<Watched>* list) {
  for (Watched& each : *list) com::Unadvise(each.source, each.events, &each.cookie);
  list->clear();
}

HRESULT LinkExtension::Startup(VARIANT* InitializationData) {
  if (!InitializationData) return E_POINTER;
  Ref<IHostApplication> application;
  const auto door = com::Query<ICorvaneSurveyExtension>(InitializationData->punkVal);
  if (!door || FAILED(door->get_Application(application.Out())) || !application) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostDocument> document;
    Ref<IHostIdentifier> id;
    Ref<IHostExtension> editor;
    RETURN_IF_FAILED(application->get_Document(document.Out()));
    if (!document) return E_FAIL;
    // A document without a map leaves map_ null: then nothing is drawn, and redrawing ends early.
    if (const auto maps = document.As<IHostMapDocument>()) RETURN_IF_FAILED(maps->get_FocusMap(map_.Out()));
    RETURN_IF_FAILED(common::CreateUID(CLSID_HostEditor, &id));
    // An editor may be missing. Then sketch_ is null and its events aren't watched, but drawing
    // works all the same.
    application->FindExtension(id, editor.Out());
    sketch_ = editor.As<IHostEditSketch>();
    Watch(document, IHostDocumentEvents::iid, &host_);
    if (map_) Watch(map_, IHostActiveViewEvents::iid, &host_);
    if (editor) Watch(editor, IHostEditorEvents::iid, &host_);
    if (editor) Watch(editor, IHostSketchEvents::iid, &host_);
    return settings_.FillSymbols();
  });
}

HRESULT LinkExtension::Shutdown() {
  Forget();
  Unwatch(&host_);
  map_.Reset();
  sketch_.Reset();
  return S_OK;
}

// Nothing of the document's data stays open.
void LinkExtension::Forget() {
  // The events end first, so that none comes in while the lists are emptied. related_ has bare
  // pointers into datasets_ and is cleared before these go.
  Unwatch(&data_);
  related_.clear();
  for (const auto& links : datasets_) links->Disconnect();
  datasets_.clear();
}

HRESULT LinkExtension::CloseDocument() {
  Forget();
  settings_ = {};
  savedAutoLink_ = settings_.autoLink;
  dirty_ = false;
  return settings_.FillSymbols();
}

// ---- what is related

Ref<IHostSpatialReference> LinkExtension::MapReference() const {
  Ref<IHostSpatialReference> reference;
  if (map_) map_->get_SpatialReference(reference.Out());
  if (!reference) com::CreateObject(CLSID_HostUnknownCoordinateSystem, &reference);
  return reference;
}

static Ref<ISurveyDataset> RelatedDataset(IHostFeatureClass* featureClass) {
  Ref<IHostWorkspace> workspace;
  Ref<ISurveyDataset> dataset;
  VARIANT_BOOL enabled = VARIANT_FALSE;
  if (const auto own = com::Query<IHostDataset>(featureClass)) own->GetWorkspace(workspace.Out());
  const auto database = common::FindSurveyDatasetExtension(workspace);
  if (database && SUCCEEDED(database->get_Enabled(&enabled)) && enabled)
    database->FindRelatedSurveyDataset(featureClass, dataset.Out());
  return dataset;
}

// Classes may be related, or not any more, at any time.
DatasetLinks* LinkExtension::LinksOf(IHostFeatureClass* featureClass) {
  if (!featureClass) return nullptr;
  const Ref<ISurveyDataset> dataset = RelatedDataset(featureClass);
  DatasetLinks* const links = dataset ? LinksOf(dataset.get()) : nullptr;
  // A class is entered the first time even if it has no dataset, and is watched once. When it goes
  // from one dataset to another or to none, the former one forgets it: with A and then null, A
  // forgets it, and with A again, Prepare reads the class anew.
  const auto [known, isNew] = related_.try_emplace(featureClass, links);
  if (isNew) Watch(featureClass, IHostFeatureClassEvents::iid, &data_);
  if (known->second && known->second != links) known->second->Forget(featureClass);
  return known->second = links;
}

DatasetLinks* LinkExtension::LinksOf(ISurveyDataset* dataset) {
  // Compared as COM objects, since one dataset may be reached through different pointers.
  for (const auto& each : datasets_) {
    if (com::SameObject(each->dataset(), dataset)) return each.get();
  }
  // Reached once for a dataset, so its point classes aren't watched twice.
  Ref<IEnumSurveyClass> classes;
  if (const auto container = com::Query<ISurveyClassContainer>(dataset))
    container->get_SurveyClasses(voskSurveySOSurveyPoint, classes.Out());
  for (Ref<ISurveyClass> points; classes && classes->Next(points.Out()) == S_OK && points;)
    Watch(points, ISurveyClassEvents::iid, &data_);
  // Held by pointer: related_ and callers keep the address while datasets_ grows.
  return datasets_.emplace_back(std::make_unique<DatasetLinks>(dataset)).get();
}

common::ShownContent LinkExtension::Shown(ISurveyDataset* dataset) const {
  for (common::ShownContent& each : common::ShownContentOf(map_)) {
    if (com::SameObject(each.dataset, dataset)) return std::move(each);
  }
  // The map doesn't show the dataset. Without point classes its links are hidden, and no vertex is
  // linked to its points.
  return {.dataset = dataset};
}

HRESULT LinkExtension::get_VisibleSurveyClasses(IEnumSurveyClass** Classes) {
  if (!Classes) return E_POINTER;
  return com::Guard([&] {
    std::vector<Ref<ISurveyClass>> classes;
    for (const auto& content : common::ShownContentOf(map_)) {
      for (const common::ShownPointClass& each : content.points) classes.push_back(each.surveyClass);
    }
    return com::Make<com::EnumerationOf<IEnumSurveyClass, ISurveyClass>>(std::move(classes)).CopyTo(Classes);
  });
}

HRESULT LinkExtension::get_VisibleSurveys(IEnumSurvey** Surveys) {
  if (!Surveys) return E_POINTER;
  return com::Guard([&] {
    std::vector<Ref<ISurvey>> surveys;
    for (const auto& content : common::ShownContentOf(map_))
      surveys.insert(surveys.end(), content.surveys.begin(), content.surveys.end());
    return com::Make<com::EnumerationOf<IEnumSurvey, ISurvey>>(std::move(surveys)).CopyTo(Surveys);
  });
}

// ---- drawing

// Right above the layer whose features are linked.
HRESULT LinkExtension::ItemDrawn(int16_t Index, IHostDisplay* Display, HostDrawPhase Phase) {
  // The area that OnChange gathers reaches from one drawing to the next and starts anew here,
  // whatever the phase or the item.
  staleLines_.Reset();
  if (Phase != hostDrawGeography || Index < 0 || !Display || !map_) return S_OK;
  if ((!settings_.showVertices && !settings_.showLines) || !IsWithinScale(settings_.minimumScale, Display))
    return S_OK;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostLayer> layer;
    Ref<IHostDisplayTransformation> view;
    double scale = 0;
    RETURN_IF_FAILED(map_->get_Layer(Index, layer.Out()));
    RETURN_IF_FAILED(Display->get_DisplayTransformation(view.Out()));
    view->get_MapScale(&scale);
    DrawLayer(layer, scale, Display);
    return S_OK;
  });
}

void LinkExtension::DrawLayer(IHostLayer* layer, double scale, IHostDisplay* display) {
  VARIANT_BOOL visible = VARIANT_FALSE;
  double minimum = 0, maximum = 0;
  layer->get_Visible(&visible);
  layer->get_MinimumScale(&minimum);
  layer->get_MaximumScale(&maximum);
  // For a group this also leaves out the layers within it.
  if (!visible || !map::IsInScaleRange(scale, minimum, maximum)) return;
  if (const auto features = com::Query<IHostRenderedFeatureLayer>(layer)) {
    // The result is dropped, so that a layer that fails doesn't keep the others from being drawn.
    DrawLinks(features, display);
    return;
  }
  const auto group = com::Query<IHostGroupLayer>(layer) ? com::Query<IHostCompositeLayer>(layer) : nullptr;
  int32_t count = 0;
  if (group) group->get_Count(&count);
  // From the last to the first, so that the links of the first child end up on top. For a layer
  // that isn't a group the count is 0, and group isn't touched.
  for (int32_t i = count; i-- > 0;) {
    Ref<IHostLayer> child;
    if (SUCCEEDED(group->get_Layer(i, child.Out())) && child) DrawLayer(child, scale, display);
  }
}

HRESULT LinkExtension::DrawLinks(IHostRenderedFeatureLayer* layer, IHostDisplay* display) {
  Ref<IHostFeatureClass> featureClass;
  RETURN_IF_FAILED(layer->get_FeatureClass(featureClass.Out()));
  DatasetLinks* links = LinksOf(featureClass);
  if (!links) return S_OK;
  Ref<FeatureVertexRenderer> renderer;
  RETURN_IF_FAILED(com::Create(&renderer));
  RETURN_IF_FAILED(renderer->Init(links->cache()));
  // Types count from 1 and the array from 0: type 2 gets symbols[1].
  for (int i = 0; i < 3; ++i)
    RETURN_IF_FAILED(
        renderer->putref_Symbol(static_cast<voskSurveyFeatureVertexSymbolType>(i + 1), settings_.symbols[i]));
  renderer->put_ShowVertexState(settings_.showVertices);
  renderer->put_ShowLinkLine(settings_.showLines);

  String shapeField;
  Ref<IHostEnvelope> area;
  Ref<IHostSpatialFilter> filter;
  Ref<IHostFeatureCursor> features;
  Ref<IHostCancelTracker> tracker;
  RETURN_IF_FAILED(featureClass->get_ShapeFieldName(shapeField.Out()));
  RETURN_IF_FAILED(display->get_DrawingExtent(area.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialFilter, &filter));
  RETURN_IF_FAILED(filter->putref_Geometry(area));
  RETURN_IF_FAILED(filter->put_GeometryField(shapeField.get()));
  RETURN_IF_FAILED(filter->put_SpatialRel(hostRelationEnvelopeIntersects));
  RETURN_IF_FAILED(renderer->PrepareFilter(featureClass, filter));
  RETURN_IF_FAILED(filter->AddField(shapeField.get()));  // which tells the linked points
  // Takes the filter of the drawing, so that what others have changed is read again just where it
  // is drawn. It has to come before UpdateVisibility, which relies on the content that is set
  // here.
  RETURN_IF_FAILED(links->Prepare(featureClass, MapReference(), Shown(links->dataset()), filter));
  RETURN_IF_FAILED(layer->Search(filter, VARIANT_TRUE, features.Out()));
  RETURN_IF_FAILED(links->UpdateVisibility(features));
  // UpdateVisibility has run the first cursor to its end, so Draw needs another. Visibility must
  // be settled for the whole set before the first link is drawn.
  RETURN_IF_FAILED(layer->Search(filter, VARIANT_TRUE, features.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCancelTracker, &tracker));
  return renderer->Draw(features, hostDrawGeography, display, tracker);
}

HRESULT LinkExtension::SpatialReferenceChanged() {
  const Ref<IHostSpatialReference> reference = MapReference();
  for (const auto& links : datasets_) links->SetReference(reference);
  return S_OK;
}

HRESULT LinkExtension::Redraw(IHostInvalidArea* area) {
  Ref<IHostScreenDisplay> display;
  const auto view = map_.As<IHostMapView>();
  if (!view) return S_OK;
  RETURN_IF_FAILED(view->get_ScreenDisplay(display.Out()));
  RETURN_IF_FAILED(area->put_Display(display));
  return area->Invalidate(kHostAllCaches);
}

// ---- changes of the data

HRESULT LinkExtension::LinksRebuilt() {
  // The cache itself stays; the points are asked about again at the next drawing, as rebuilt links
  // count as visible.
  for (const auto& links : datasets_) links->CacheChanged();
  return S_OK;
}

// The lines from a point to its vertices. False: none is linked.
static bool AddLines(IFeatureSurveyLinkCache* cache, ISurveyPoint* point, IHostInvalidArea* area) {
  Ref<IEnumLinkInfo> links;
  int32_t id = 0;
  if (FAILED(point->get_UniqueID(&id)) || FAILED(cache->GetLinksBySurveyPoint(id, links.Out()))) return false;
  for (Ref<ILinkInfo> link; links->Next(link.Out()) == S_OK && link;) {
    Ref<IHostPolyline> line;
    if (SUCCEEDED(link->get_LinkLine(line.Out()))) area->Add(line);
  }
  return true;
}

// Who has changed a point has its own places drawn anew, not the lines to its vertices. Those of many points
// are one area: in thousands of pieces, the map would take ages to draw.
HRESULT LinkExtension::OnChange(ISurveyObject* Object) {
  Ref<ISurveyClass> its;
  Ref<ISurveyDataset> dataset;
  if (!Object || FAILED(Object->get_SurveyClass(its.Out())) || FAILED(its->get_SurveyDataset(dataset.Out())))
    return E_FAIL;
  for (const auto& links : datasets_) {
    if (!com::SameObject(links->dataset(), dataset) || !links->cache()) continue;
    links->CacheChanged();
    const auto point = com::Query<ISurveyPoint>(Object);
    // Before the first drawing there are no lines to redraw, and an object other than a point has
    // none. The cache is told all the same.
    if (!links->built() || !point) return links->cache()->OnSurveyPointChanged(Object);
    return com::Guard([&]() -> HRESULT {
      Ref<IHostInvalidArea> area;
      RETURN_IF_FAILED(com::CreateObject(CLSID_HostInvalidArea, &area));
      // Lines are gathered before and after the cache learns of the change. If a point goes from
      // (0, 0) to (10, 0) and its vertex lies at (5, 5), the first pass adds the line from (0, 0),
      // which has to vanish, and the second the one from (10, 0), which has to appear.
      if (!AddLines(links->cache(), point, area)) return S_OK;
      RETURN_IF_FAILED(links->cache()->OnSurveyPointChanged(Object));
      AddLines(links->cache(), point, area);
      // Each change adds the extent so far and stores the larger one, so the last of a thousand
      // points invalidates the area of them all, as long as nothing was drawn between.
      if (staleLines_) area->Add(staleLines_);
      RETURN_IF_FAILED(area->get_Extent(staleLines_.Out()));
      return Redraw(area);
    });
  }
  return S_OK;
}

static Ref<IHostFeatureClass> ClassOf(IHostRow* object) {
  Ref<IHostObjectClass> its;
  const auto feature = com::Query<IHostFeature>(object);
  if (feature) feature->get_Class(its.Out());
  return its.As<IHostFeatureClass>();
}

HRESULT LinkExtension::OnDelete(IHostRow* Object) {
  const Ref<IHostFeatureClass> featureClass = ClassOf(Object);
  DatasetLinks* links = LinksOf(featureClass);
  Ref<IHostInvalidArea> area;
  int32_t id = -1;
  if (!links || !links->cache() || FAILED(Object->get_OID(&id)) || id < 0) return S_OK;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostInvalidArea, &area));
  RETURN_IF_FAILED(links->cache()->OnFeatureClassDeleted(featureClass, id, area));
  return Redraw(area);
}

// Whoever stores outside of a session, an import for instance, has the map drawn anew.
HRESULT LinkExtension::OnChange(IHostRow* Object) {
  const Ref<IHostFeatureClass> featureClass = ClassOf(Object);
  const auto feature = com::Query<IHostFeature>(Object);
  Ref<IHostWorkspace> workspace;
  // Stays true if the workspace can't be asked: the change is then left to the editor's events, as
  // it is within a session, and isn't handled twice.
  VARIANT_BOOL edited = VARIANT_TRUE;
  if (const auto own = featureClass.As<IHostDataset>()) own->GetWorkspace(workspace.Out());
  if (const auto session = workspace.As<IHostWorkspaceEdit>()) session->IsBeingEdited(&edited);
  if (edited) return S_OK;
  return com::Guard([&]() -> HRESULT {
    DatasetLinks* const links = LinksOf(featureClass);
    if (!links || !links->built()) return S_OK;
    links->CacheChanged();
    return links->cache()->UpdateLinkCache(feature, nullptr);
  });
}

HRESULT LinkExtension::FeatureStored(IHostRow* object, bool isNew) {
  const auto feature = com::Query<IHostFeature>(object);
  if (!feature) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    DatasetLinks* links = LinksOf(ClassOf(object));
    if (!links || !links->cache()) return S_OK;
    const common::ShownContent shown = Shown(links->dataset());
    // Comes before the cache is updated, which then reads the shape with its new IDs. Only a new
    // feature passes the sketch: with it LinkFeature first sorts out the links that were copied;
    // without it the existing links stay and free vertices are linked.
    if (settings_.autoLink)
      RETURN_IF_FAILED(LinkFeature(feature, isNew ? sketch_.get() : nullptr, links->dataset(), shown.points));
    if (!links->built()) {  // read when links are drawn, but others may have asked for them
      links->cache()->UpdateLinkCache(feature, nullptr);
      return S_OK;
    }
    Ref<IHostInvalidArea> area;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostInvalidArea, &area));
    RETURN_IF_FAILED(links->cache()->UpdateLinkCache(feature, area));
    // An updated link counts as visible, even if its point isn't shown, until it is asked about
    // again.
    links->CacheChanged();
    return Redraw(area);
  });
}

HRESULT LinkExtension::OnCreateObject(IHostRow* Object) {
  return Object ? FeatureStored(Object, true) : E_POINTER;
}
// While suspended_ is set, changed features are neither linked nor passed to the cache here; new
// ones still are.
HRESULT LinkExtension::OnChangeObject(IHostRow* Object) {
  return suspended_ ? S_OK : FeatureStored(Object, false);
}

// So that the corner goes where its point goes, as those of survey tools do. One beside the point may lie on
// the vertex of another feature, and stays there. One that was dragged away from its point keeps its link,
// unless it lies on another point now.
HRESULT LinkExtension::OnBeforeDraw(IHostPoint* Corner, IHostFeatureClass* Class) {
  return com::Guard([&]() -> HRESULT {
    DatasetLinks* const links = settings_.autoLink ? LinksOf(Class) : nullptr;
    if (!links) return S_OK;
    // One step at most, where LinkFeature allows 20. On a grid of 1000 steps to the unit, a point
    // 0.0008 away is linked and one 0.002 away isn't, though a free vertex would get it when the
    // feature is stored. The false lets a corner that has a link get another.
    return LinkVertices(com::Query<IHostGeometry>(Corner), Shown(links->dataset()).points, 1, false);
  });
}

// ---- settings

HRESULT LinkExtension::put_AutoLinkDorovaVovere(VARIANT_BOOL AutoLink) {
  // dirty_ isn't touched; savedAutoLink_ holds the value last loaded or saved, to compare with.
  settings_.autoLink = AutoLink;
  return S_OK;
}
HRESULT LinkExtension::get_AutoLinkDorovaVovere(VARIANT_BOOL* AutoLink) {
  return com::Answer(settings_.autoLink, AutoLink);
}
HRESULT LinkExtension::get_Suspended(VARIANT_BOOL* Suspended) { return com::Answer(suspended_, Suspended); }
HRESULT LinkExtension::get_ShowVertexState(VARIANT_BOOL* Show) {
  return com::Answer(settings_.showVertices, Show);
}
HRESULT LinkExtension::get_ShowLinkLine(VARIANT_BOOL* Show) { return com::Answer(settings_.showLines, Show); }

HRESULT LinkExtension::putref_Symbol(voskSurveyFeatureVertexSymbolType Type, IHostSymbol* Symbol) {
  if (Type < 1 || Type > 3) return E_INVALIDARG;
  return Symbol ? Change(&settings_.symbols[Type - 1], Ref<IHostSymbol>(Symbol)) : E_POINTER;
}
HRESULT LinkExtension::get_Symbol(voskSurveyFeatureVertexSymbolType Type, IHostSymbol** Symbol) {
  return Type < 1 || Type > 3 ? E_INVALIDARG : settings_.symbols[Type - 1].CopyTo(Symbol);
}

HRESULT LinkExtension::put_MinScale(VARIANT MinScale) {
  com::Variant scale;
  // An empty value is kept as it is. Others become a whole number, as the text 5000 does, and one
  // that can't leaves the old scale in place.
  if (MinScale.vt != VT_EMPTY) RETURN_IF_FAILED(com::ChangeType(&scale, &MinScale, VT_I4));
  settings_.minimumScale = std::move(scale);
  dirty_ = true;
  return S_OK;
}
HRESULT LinkExtension::get_MinScale(VARIANT* MinScale) { return settings_.minimumScale.CopyTo(MinScale); }

HRESULT LinkExtension::GetClassID(CLSID* clsid) { return com::Answer(CLSID_SurveyLinkExtension, clsid); }

HRESULT LinkExtension::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::Guard([&] { return settings_.Read(stream); }));
  savedAutoLink_ = settings_.autoLink;
  dirty_ = false;
  return settings_.FillSymbols();
}

HRESULT LinkExtension::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(settings_.Write(stream, clearDirty));
  // A copy was written; what was changed still has to be saved.
  if (!clearDirty) return S_OK;
  savedAutoLink_ = settings_.autoLink;
  dirty_ = false;
  return S_OK;
}

HRESULT LinkExtension::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  const Ref<IStream> measure = com::NewMemoryStream();
  // Written for real to get the size, with false so that asking for it doesn't mark the settings
  // as saved.
  RETURN_IF_FAILED(Save(measure, false));
  return measure->GetSize(size);
}

}  // namespace layerhost
