// What the map editor does with features: selects, draws, moves and deletes them.
#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <set>

#include "com/module.h"
#include "host/application/failure.h"
#include "host/map_window/map_editor.h"
#include "idl/host_rows.h"
#include "idl/host_symbols.h"
#include "os/numbers.h"

namespace host {

// Gives shapes in the reference of the area.
static HRESULT NewFilter(IHostFeatureClass* features, IHostEnvelope* area,
                         com::Ref<IHostSpatialFilter>* filter) {
  // The area has to carry its spatial reference, as the filter takes the output reference from it.
  // After a failure `filter` may already hold a half-prepared object, so callers use it only on
  // success.
  com::String shape;
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialFilter, filter));
  RETURN_IF_FAILED(features->get_ShapeFieldName(shape.Out()));
  RETURN_IF_FAILED((*filter)->put_GeometryField(shape.get()));
  RETURN_IF_FAILED((*filter)->putref_Geometry(area));
  RETURN_IF_FAILED(area->get_SpatialReference(reference.Out()));
  // Shapes then come in the same coordinates as the area, so that FindNearest can measure
  // distances to the click without projecting each shape.
  RETURN_IF_FAILED((*filter)->putref_OutputSpatialReference(shape.get(), reference));
  return (*filter)->put_SpatialRel(hostRelationIntersects);
}

static HRESULT SelectIn(const FeatureLayer& layer, IHostEnvelope* area, HostSelectionMethod method) {
  com::Ref<IHostSpatialFilter> filter;
  RETURN_IF_FAILED(NewFilter(layer.featureClass, area, &filter));
  return layer.layer->SelectFeatures(filter, method);
}

// Builds a clause such as "OBJECTID = 17" from the class's own key field. FindNearest gives 0 for
// no hit, and this relies on no row having that key: the clause then finds nothing.
static HRESULT SelectOne(const FeatureLayer& layer, int32_t id, HostSelectionMethod method) {
  com::Ref<IHostQueryFilter> filter;
  com::String key;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostQueryFilter, &filter));
  RETURN_IF_FAILED(layer.featureClass->get_OIDFieldName(key.Out()));
  RETURN_IF_FAILED(filter->put_WhereClause(com::String(key.str() + u" = " + os::Digits(id)).get()));
  return layer.layer->SelectFeatures(filter, method);
}

// The nearest feature; of areas around the place the smallest, or nobody could reach what lies within
// another; of equal ones that drawn last. 0: there is none.
static int32_t FindNearest(const FeatureLayer& layer, IHostEnvelope* area, IHostPoint* place) {
  constexpr int kMost = 10'000;  // of so many at one place nobody means a certain one
  constexpr double kFar = std::numeric_limits<double>::infinity();
  com::Ref<IHostSpatialFilter> filter;
  com::Ref<IHostFeatureCursor> found;
  com::Ref<IHostFeature> feature;
  // Pairs compare by distance first and by size only when distances are equal. For a click inside
  // two areas of 500 and 20 both distances are 0, so the one of 20 wins. Infinity lets the first
  // feature measured win.
  std::pair best(kFar, kFar);  // distance, size
  int32_t nearest = 0;
  if (FAILED(NewFilter(layer.featureClass, area, &filter)) ||
      FAILED(layer.featureClass->Search(filter, VARIANT_TRUE, found.Out())))
    return 0;
  for (int i = 0; i < kMost && found->NextFeature(feature.Out()) == S_OK && feature; ++i) {
    com::Ref<IHostGeometry> shape;
    double distance = 0, size = 0;
    // A feature without a shape or a distance is passed over but still counts towards kMost.
    if (FAILED(feature->get_ShapeCopy(shape.Out())) || !shape ||
        FAILED(shape.As<IHostGeometryProximity>()->ReturnDistance(place, &distance)))
      continue;
    if (const auto ring = shape.As<IHostRing>()) ring->get_Area(&size);
    // Points and lines keep size 0, so among them distance alone decides. The absolute value keeps
    // a ring with a negative area from passing for the smallest.
    const std::pair rank(distance, std::abs(size));
    // Only a worse rank is skipped. An equal one replaces the best, which is how the feature that
    // comes later wins.
    if (rank > best) continue;
    best = rank;
    feature->get_OID(&nearest);
  }
  return nearest;
}

// A click on a symbol hits its point. `area`: what it hits anyway.
static com::Ref<IHostEnvelope> HitArea(IHostEnvelope* area, const FeatureLayer& layer,
                                       IHostScreenDisplay* display) {
  // Widens the area to the size of the layer's marker symbol when that is larger. Without a
  // marker, or when any step fails, the area is returned as it came.
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostFeatureRenderer> renderer;
  com::Ref<IHostSymbol> symbol;
  com::Ref<IHostClone> copy;
  double size = 0, width = 0;
  layer.layer->get_Renderer(renderer.Out());
  // Asks for the symbol without naming a feature, since at this point it isn't known which one
  // will be hit.
  if (renderer) renderer->get_SymbolByFeature(nullptr, symbol.Out());
  const auto marker = symbol.As<IHostMarkerSymbol>();
  if (!marker || FAILED(marker->get_Size(&size)) ||
      FAILED(display->get_DisplayTransformation(transformation.Out())) ||
      FAILED(transformation->PointsToMap(size, &size)) || FAILED(area->get_Width(&width)) || size <= width ||
      FAILED(com::Query<IHostClone>(area)->Clone(copy.Out())))
    return area;
  const auto wider = copy.As<IHostEnvelope>();
  // Half of what is missing goes to each side: a symbol of 12 map units and an area of 4 give (12
  // - 4) / 2 = 4 on each side, 12 in all. It is done on the copy, because the caller uses the same
  // area for its other layers.
  wider->Expand((size - width) / 2, (size - width) / 2, VARIANT_FALSE);
  return wider;
}

// A layer whose table others have deleted doesn't keep people from selecting in the rest.
HRESULT MapEditor::SelectFeatures(IHostEnvelope* area, HostSelectionMethod method, bool isClick) {
  // A click selects one feature in the first layer that has a hit; an area selects in all visible
  // layers. Failures of single layers go to Told and the loop goes on.
  com::Ref<IHostMap> map = application_->document().map();
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostWorkspace> edited;
  bool isDone = false;
  std::vector<FeatureLayer> layers = FeatureLayersIn(map, nullptr);
  RETURN_IF_FAILED(application_->get_Display(display.Out()));
  // A colleague's data may cover what one edits.
  application_->editor().get_EditWorkspace(edited.Out());
  // Layers of the edited workspace come first. Stable, so that within both groups the order of the
  // map still decides which layer a click reaches first.
  std::ranges::stable_partition(layers, [&](const FeatureLayer& layer) { return IsIn(layer, edited); });
  for (const FeatureLayer& layer : layers) {
    if (IsVisible(layer) && !isDone) {
      // With visible layers A, B and C and a click that hits in B, A is asked for id 0, B gets the
      // feature, and C is emptied under hostSelectNew or else left alone. For an area the hit
      // stays 0, so isDone stays false and no layer is left out.
      const int32_t hit = isClick ? FindNearest(layer, HitArea(area, layer, display), map_->Location()) : 0;
      Told(isClick ? SelectOne(layer, hit, method) : SelectIn(layer, area, method));
      isDone = hit != 0;
    } else if (method == hostSelectNew) {
      Told(layer.layer->putref_SelectionSet(nullptr));
    }
  }
  return map->SelectionChanged();
}

// Who removes a layer and adds it anew has another one, but of the same features.
static auto ShowsSameAs(const FeatureLayer& layer) {
  // The returned function refers to `layer` and doesn't copy it, so it may be used only while that
  // layer lives.
  return
      [&layer](const FeatureLayer& other) { return com::SameObject(other.featureClass, layer.featureClass); };
}

// Tries in turn the chosen layer itself, another layer of the same features, the first visible one
// and the first of all. Without an edit workspace or without layers in it the result is an empty
// FeatureLayer, which callers have to expect.
FeatureLayer MapEditor::NextTarget() {
  com::Ref<IHostWorkspace> workspace;
  application_->editor().get_EditWorkspace(workspace.Out());
  if (!workspace) return {};
  const std::vector<FeatureLayer> layers = FeatureLayersIn(application_->document().map(), workspace);
  auto target = std::ranges::find_if(
      layers, [&](const FeatureLayer& layer) { return com::SameObject(layer.layer, chosenTarget_.layer); });
  if (target == layers.end()) target = std::ranges::find_if(layers, ShowsSameAs(chosenTarget_));
  if (target == layers.end()) target = std::ranges::find_if(layers, IsVisible);
  if (target == layers.end()) target = layers.begin();
  return target == layers.end() ? FeatureLayer() : *target;
}

// The sketch holds the target in force. chosenTarget_ is only the preference that NextTarget
// starts from, and the two may differ.
FeatureLayer MapEditor::TargetLayer() { return application_->editor().sketch().layer(); }

// True as well when the layer itself is hidden but another visible layer shows the same feature
// class.
bool MapEditor::IsOnMap(const FeatureLayer& layer) {
  std::vector<FeatureLayer> layers = FeatureLayersIn(application_->document().map(), nullptr);
  std::erase_if(layers, std::not_fn(IsVisible));
  return std::ranges::any_of(layers, ShowsSameAs(layer));
}

namespace {

// A line without length, an area without corners: finished too early.
bool HasNoExtent(IHostGeometry* shape) {
  // Starts at 1, so that points, which are neither line nor ring, and shapes that can't be
  // measured don't pass for unfinished.
  double size = 1;
  if (const auto line = com::Query<IHostPolyline>(shape)) line->get_Length(&size);
  if (const auto area = com::Query<IHostRing>(shape)) area->get_Area(&size);
  return size == 0;
}

// 0 stands for no ID: the shape isn't a point, can't carry IDs or has none. Asking switches the
// IDs on in the shape that was passed in.
int32_t IDOf(IHostGeometry* shape) {
  int32_t id = 0;
  const auto point = com::Query<IHostPoint>(shape);
  const auto ids = com::Query<IHostVertexIdSwitch>(shape);
  if (point && ids && SUCCEEDED(ids->SetVertexIdsOn(VARIANT_TRUE))) point->get_ID(&id);
  return id;
}

// Where a row of trees ends at the first tree of another one, that is there already.
bool HasFeature(IHostFeatureClass* features, IHostGeometry* shape) {
  // Only widens the search around the point, whose envelope has no extent of its own. What counts
  // as the same is the ID and not the place.
  constexpr double kNear = 0.001;
  com::Ref<IHostEnvelope> area;
  com::Ref<IHostSpatialFilter> filter;
  com::Ref<IHostFeatureCursor> found;
  const int32_t id = IDOf(shape);
  // Points without an ID are not looked up, so any number of them may lie at one place. A search
  // that fails counts as not found, and the feature is then created.
  if (id == 0 || FAILED(shape->get_Envelope(area.Out())) ||
      FAILED(area->Expand(kNear, kNear, VARIANT_FALSE)) || FAILED(NewFilter(features, area, &filter)) ||
      FAILED(features->Search(filter, VARIANT_FALSE, found.Out())))
    return false;
  for (com::Ref<IHostFeature> feature; found->NextFeature(feature.Out()) == S_OK && feature;) {
    com::Ref<IHostGeometry> its;
    if (SUCCEEDED(feature->get_ShapeCopy(its.Out())) && its && IDOf(its) == id) return true;
  }
  return false;
}

// Several points for a layer of points: each is a feature, and no survey point needs two.
HRESULT PartsFor(IHostFeatureClass* features, HostGeometryType target, const com::Ref<IHostGeometry>& shape,
                 std::vector<com::Ref<IHostGeometry>>* parts) {
  // A shape passes through as it is unless a multipoint meets a target of points. An empty result
  // is no failure: it tells the caller that nothing is left to create.
  HostGeometryType type = hostGeometryNull;
  int32_t count = 0;
  RETURN_IF_FAILED(shape->get_GeometryType(&type));
  if (target != hostGeometryPoint || type != hostGeometryMultipoint) {
    parts->push_back(shape);
  } else {
    const auto points = shape.As<IHostPointCollection>();
    std::set<int32_t> known;
    // Has to come before the points are taken out, or IDOf might find no IDs to compare.
    RETURN_IF_FAILED(shape.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE));
    RETURN_IF_FAILED(points->get_PointCount(&count));
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostPoint> point;
      RETURN_IF_FAILED(points->get_Point(i, point.Out()));
      const int32_t id = IDOf(point);
      // Points with the IDs 7, 0, 7 and 0 give three parts: the second 7 is dropped, while both
      // points without an ID are kept.
      if (id == 0 || known.insert(id).second) parts->push_back(point.As<IHostGeometry>());
    }
  }
  if (target == hostGeometryPoint)
    std::erase_if(*parts, [&](const auto& part) { return HasFeature(features, part); });
  return S_OK;
}

// The new row gets its shape before it is stored. Callers run this inside an operation, so that
// aborting removes the row if a later step fails.
HRESULT AddFeature(IHostFeatureClass* features, IHostGeometry* shape) {
  com::Ref<IHostFeature> feature;
  RETURN_IF_FAILED(features->CreateFeature(feature.Out()));
  RETURN_IF_FAILED(feature->putref_Shape(shape));
  return feature->Store();
}

}  // namespace

// All checks come before StartOperation, so leaving early can't leave an operation open. S_FALSE
// means that nothing was created and the user has been told, except when there is no shape or
// target at all.
HRESULT MapEditor::FinishSketch() {
  HostEditor& editor = application_->editor();
  const FeatureLayer target = TargetLayer();
  com::Ref<IHostGeometry> shape;
  RETURN_IF_FAILED(editor.sketch().get_Geometry(shape.Out()));
  if (!shape || !target.featureClass) return S_FALSE;
  if (HasNoExtent(shape)) {
    ShowMessage(u"A line needs two points, an area three corners");
    return S_FALSE;
  }
  HostGeometryType drawn = hostGeometryNull;
  RETURN_IF_FAILED(editor.sketch().get_GeometryType(&drawn));
  if (drawn != ShapeTypeOf(target))  // there was no layer when it was begun
    return Fail(E_INVALIDARG, u"This doesn't fit into the target layer: choose another one");
  std::vector<com::Ref<IHostGeometry>> parts;
  RETURN_IF_FAILED(PartsFor(target.featureClass, drawn, shape, &parts));
  if (parts.empty()) {
    ShowMessage(u"There is a feature at this survey point already");
    editor.sketch().Clear();
    return S_FALSE;
  }
  RETURN_IF_FAILED(editor.StartOperation());
  HRESULT result = S_OK;
  // Ends at the first failure. If the third of five parts fails, aborting takes back the first two
  // as well, and the sketch stays for another attempt.
  for (std::size_t i = 0; i < parts.size() && SUCCEEDED(result); ++i)
    result = AddFeature(target.featureClass, parts[i]);
  if (FAILED(result)) {
    editor.AbortOperation();
    return result;
  }
  editor.sketch().Clear();
  result = editor.StopOperation(com::String(u"Create Feature").get());
  com::String layer;
  if (SUCCEEDED(result) && !IsOnMap(target) &&
      SUCCEEDED(target.layer.As<IHostLayer>()->get_Name(layer.Out()))) {
    ToolChanged();  // the pen names its next layer, which would replace this
    ShowMessage(u"Stored in '" + layer.str() + u"', which the map doesn't show");
  }
  return result;
}

// A single corner doesn't count, as little is lost with it. A shape that is no collection of
// points leaves the count at 0.
bool MapEditor::HasUnfinishedSketch() {
  com::Ref<IHostGeometry> shape;
  int32_t corners = 0;
  application_->editor().sketch().get_Geometry(shape.Out());
  if (const auto points = shape.As<IHostPointCollection>()) points->get_PointCount(&corners);
  return corners > 1;
}

// The steps that may return early stand before StartDrawing. After it the results of drawing are
// ignored, so that FinishDrawing is reached each time.
HRESULT MapEditor::DrawSketch(ui::HDC dc) {
  constexpr double kCorner = 4;  // points
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostSimpleLineSymbol> line;
  com::Ref<IHostSimpleMarkerSymbol> marker;
  com::Ref<IHostColor> colour;
  HostGeometryType type = hostGeometryNull;
  application_->editor().sketch().get_Geometry(shape.Out());
  if (!shape || FAILED(shape->get_GeometryType(&type))) return S_OK;
  RETURN_IF_FAILED(application_->get_Display(display.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSimpleLineSymbol, &line));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSimpleMarkerSymbol, &marker));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostRgbColor, &colour));
  RETURN_IF_FAILED(colour->put_Value(ui::Rgb(200, 40, 40)));
  RETURN_IF_FAILED(line->put_Color(colour));
  RETURN_IF_FAILED(marker->put_Color(colour));
  // The smaller size is for corners; a sketch of a single point keeps the symbol's own size.
  if (type != hostGeometryPoint) RETURN_IF_FAILED(marker->put_Size(kCorner));
  RETURN_IF_FAILED(display->StartDrawing(dc, kHostNoCache));
  // The line is drawn first, so that the corner markers lie on top of it.
  if (type != hostGeometryPoint && type != hostGeometryMultipoint) {
    display->SetSymbol(line.As<IHostSymbol>());
    display->DrawPolyline(shape);
  }
  display->SetSymbol(marker.As<IHostSymbol>());
  if (type == hostGeometryPoint) display->DrawPoint(shape);
  // The first corner has no line yet.
  const auto corners = shape.As<IHostPointCollection>();
  int32_t count = 0;
  if (corners) corners->get_PointCount(&count);
  // Marks the corners of lines and areas, and is also what draws the points of a multipoint.
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostPoint> corner;
    if (SUCCEEDED(corners->get_Point(i, corner.Out()))) display->DrawPoint(corner.As<IHostGeometry>());
  }
  return display->FinishDrawing();
}

// Changes a copy of the shape and gives it to the feature only inside the operation, so the steps
// before that can return without touching the feature. `to` is the caller's point and is altered:
// it is projected, and for vertices it gets an ID too.
HRESULT MapEditor::MoveVertex(IHostFeature* feature, int32_t part, int32_t vertex, IHostPoint* to) {
  HostEditor& editor = application_->editor();
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostObjectClass> features;
  com::Ref<IHostPoint> at;
  com::Ref<IHostVertexEnumerator> vertices;
  RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
  RETURN_IF_FAILED(feature->get_Class(features.Out()));
  RETURN_IF_FAILED(shape->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(to->Project(reference));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &at));
  double x = 0, y = 0, oldX = 0, oldY = 0;
  RETURN_IF_FAILED(to->QueryCoords(&x, &y));
  if (const auto point = shape.As<IHostPoint>()) {
    RETURN_IF_FAILED(point->PutCoords(x, y));
    editor.TellCorner(point, features.As<IHostFeatureClass>());
  } else {
    const auto points = shape.As<IHostPointCollection>();
    if (!points) return E_NOTIMPL;
    RETURN_IF_FAILED(points->get_VertexEnumerator(vertices.Out()));
    // A ring has its first vertex again at its end: both move.
    std::vector<std::pair<int32_t, int32_t>> same;
    // Setting the position and calling Next reads just this vertex. If there is none there, the
    // arguments were wrong.
    RETURN_IF_FAILED(vertices->SetPosition(part, vertex));
    int32_t atPart = 0, atVertex = 0;
    if (vertices->Next(at, &atPart, &atVertex) != S_OK) return E_INVALIDARG;
    at->QueryCoords(&oldX, &oldY);
    const int32_t oldID = IDOf(at);
    // The point starts with the ID of the old vertex, so a different one afterwards shows that
    // TellCorner gave it another.
    to->put_ID(oldID);
    editor.TellCorner(to, features.As<IHostFeatureClass>());
    // Read again, because TellCorner gets the point itself and may have moved it.
    RETURN_IF_FAILED(to->QueryCoords(&x, &y));
    const int32_t id = IDOf(to);
    if (id != oldID) RETURN_IF_FAILED(shape.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE));
    // Places are collected first and written afterwards, so that no vertex already moved is
    // compared with the old position. In a closed ring of vertices 0 to 4, moving 0 finds 0 and 4.
    // Exact comparison works, as both coordinates come from the same shape; other parts stay as
    // they are.
    for (vertices->Reset(); vertices->Next(at, &atPart, &atVertex) == S_OK;) {
      double thisX = 0, thisY = 0;
      at->QueryCoords(&thisX, &thisY);
      if (atPart == part && thisX == oldX && thisY == oldY) same.emplace_back(atPart, atVertex);
    }
    for (const auto& [samePart, sameVertex] : same) {
      RETURN_IF_FAILED(vertices->SetPosition(samePart, sameVertex));
      RETURN_IF_FAILED(vertices->SetCoords(x, y));
      if (id != oldID) RETURN_IF_FAILED(vertices->SetID(id));
    }
  }
  RETURN_IF_FAILED(editor.StartOperation());
  // Kept for the case of failure; it is the shape the feature holds before the new one is set.
  com::Ref<IHostGeometry> before;
  HRESULT result = feature->get_Shape(before.Out());
  if (SUCCEEDED(result)) result = feature->putref_Shape(shape);
  if (SUCCEEDED(result)) result = feature->Store();
  if (FAILED(result)) {
    feature->putref_Shape(before);  // others may hold it, and would store the new one later
    editor.AbortOperation();
    return result;
  }
  return editor.StopOperation(com::String(u"Move Vertex").get());
}

// Deletes all or nothing: one failure aborts the whole operation, and the selection stays as it
// was.
HRESULT MapEditor::DeleteSelectedFeatures() {
  HostEditor& editor = application_->editor();
  com::Ref<IHostEnumFeature> features;
  RETURN_IF_FAILED(editor.get_SelectedFeatures(features.Out()));
  RETURN_IF_FAILED(editor.StartOperation());
  int deleted = 0;
  // The count goes up only after a deletion that worked, since the increment runs at the end of
  // each round.
  for (com::Ref<IHostFeature> feature; features->Next(feature.Out()) == S_OK; ++deleted) {
    const HRESULT result = feature->Delete();
    if (FAILED(result)) {
      editor.AbortOperation();
      return result;
    }
  }
  RETURN_IF_FAILED(editor.StopOperation(com::String(u"Delete Features").get()));
  ShowMessage(u"Features deleted: " + os::Digits(deleted));  // some may lie out of sight
  // Or the commands for selected features stay usable.
  com::Ref<IHostWorkspace> workspace;
  com::Ref<IHostMap> map = application_->document().map();
  editor.get_EditWorkspace(workspace.Out());
  // Only visible layers of the edited workspace are cleared; selections elsewhere remain.
  // SelectionChanged follows once, after all of them.
  for (const FeatureLayer& layer : FeatureLayersIn(map, workspace)) {
    if (IsVisible(layer)) layer.layer->putref_SelectionSet(nullptr);
  }
  return map->SelectionChanged();
}

}  // namespace host
