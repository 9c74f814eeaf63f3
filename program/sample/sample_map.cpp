/*
 * Turns the datasets of the sample's workspace into styled layers and saves them as a map
 * document. DrawSampleMap starts a map application of its own, sets how links are shown, lets
 * FillMap build the map, saves the document and ends the application. FillMap gets a layer for
 * each dataset from the registered factories, tells by interface or title what it is, and hands it
 * to ShowPoints or ShowFeatures for its symbols.
 */
#include "program/sample/sample_map.h"

#include "com/categories.h"
#include "com/module.h"
#include "com/variant.h"
#include "common/commands/survey_extensions.h"
#include "host/application/map_application.h"
#include "idl/host_geometry.h"
#include "idl/host_labels.h"
#include "idl/host_layers.h"
#include "idl/layerhost.h"
#include "idl/markcraft.h"
#include "program/workspace_file.h"

namespace program {

namespace {

using com::Ref;
using com::String;

// Red is in the lowest byte: Rgb(200, 30, 30) is 0x1E1EC8. Nothing is masked, so each part must
// lie between 0 and 255.
constexpr uint32_t Rgb(uint32_t red, uint32_t green, uint32_t blue) { return red | green << 8 | blue << 16; }
constexpr uint32_t kInk = Rgb(60, 60, 60);

// Callers use the object without testing it, so a failed creation has to be dealt with here.
template <class I>
Ref<I> New(const CLSID& clsid) {
  Ref<I> object;
  Do("A component is missing", com::CreateObject(clsid, &object));
  return object;
}

Ref<IHostColor> Colour(uint32_t value) {
  const auto colour = New<IHostColor>(CLSID_HostRgbColor);
  colour->put_Value(value);
  return colour;
}

Ref<IHostSymbol> Marker(HostMarkerStyle style, double size, uint32_t colour, bool outlined = false) {
  const auto marker = New<IHostSimpleMarkerSymbol>(CLSID_HostSimpleMarkerSymbol);
  marker->put_Style(style);
  marker->put_Size(size);
  marker->put_Color(Colour(colour));
  marker->put_HasOutline(outlined ? VARIANT_TRUE : VARIANT_FALSE);
  return marker.As<IHostSymbol>();
}

Ref<IHostSymbol> Fill(uint32_t colour, uint32_t outline, double width) {
  const auto fill = New<IHostSimpleFillSymbol>(CLSID_HostSimpleFillSymbol);
  const auto line = New<IHostSimpleLineSymbol>(CLSID_HostSimpleLineSymbol);
  line->put_Color(Colour(outline));
  line->put_Width(width);
  fill->put_Color(Colour(colour));
  fill->putref_Outline(line);
  return fill.As<IHostSymbol>();
}

// The name beside the point.
void Label(IKVPointRenderer* renderer, double size, uint32_t colour, double distance) {
  const auto labels = New<IHostLabelClass>(CLSID_LabelEngineSurveyLayerProps);
  const auto classes = New<IHostAnnotationPropsCollection>(CLSID_HostAnnotationPropsCollection);
  // This is the same object as `labels` through another interface, so what is set here goes into
  // the collection with it.
  const auto settings = labels.As<IHostLabelLayerProperties>();
  Ref<IHostTextSymbol> text;
  Ref<IPointTextPosition> position;
  Ref<ISurveyTextRendererProperties> texts;
  Do("A label is refused", settings->put_Expression(String(u"[Name]").get()));
  Do("A label is refused", settings->get_Symbol(text.Out()));
  text->put_Size(size);
  text->put_Color(Colour(colour));
  // The symbol is handed back after the changes, so that they count even if get_Symbol gave out a
  // copy.
  settings->putref_Symbol(text);
  Do("A label is refused", labels.As<ISurveyObjectText>()->get_PointTextPosition(position.Out()));
  // The unit goes with the two offsets below: the 3 that ShowPoints passes means 3 pixels in both
  // directions.
  position->put_TextPosType(voskSurveyPosOffsetTypePixels);
  position->put_XOffset(distance);
  position->put_YOffset(distance);
  Do("A label is refused", classes->Add(labels));
  Do("A label is refused", renderer->get_PointTextRendererProperties(texts.Out()));
  Do("A label is refused", texts->putref_TextProperties(classes));
  Do("A label is refused", texts->put_DisplayText(VARIANT_TRUE));
}

// `name` becomes the title of the sublayer and `legend` the label of its symbol. `condition` is
// the where clause that picks the points; `textSize` and `colour` are for the names beside them.
struct PointStyle {
  const char16_t *name, *legend;
  std::u16string condition;
  Ref<IHostSymbol> symbol;
  double textSize;
  uint32_t colour;
};

void ShowPoints(const Ref<ISurveyLayer>& layer) {
  // In LIKE, `_` stands for exactly one character and `%` for any number of them. `CP_` fits CP1
  // but not CP10, so a tenth control point would be drawn as a detail.
  const std::u16string marks = u"Name LIKE 'CP_' OR Name LIKE 'S_' OR Name LIKE 'N_'",
                       axis = u"Name LIKE '0+%' OR Name = 'End'";
  const PointStyle styles[] = {
      {u"Control points", u"Mark in the ground", marks, Marker(hostMarkerCircle, 8, Rgb(200, 30, 30), true),
       9, Rgb(170, 20, 20)},
      {u"Street axis", u"Station", axis, Marker(hostMarkerCross, 6, Rgb(30, 80, 180)), 6.5, Rgb(30, 80, 180)},
      // All others, so that new points are seen.
      {u"Details", u"Surveyed point", u"NOT (" + marks + u" OR " + axis + u")",
       Marker(hostMarkerCircle, 3, kInk), 6, kInk}};
  Do("The projects can't be shown", layer->put_ShowAllSurveys(VARIANT_TRUE));
  // The sublayers that the layer came with are removed, or points would be drawn by them as well
  // as by the three below.
  Do("The points can't be shown", layer->ClearSubLayers());
  for (const PointStyle& style : styles) {
    const auto renderer = New<IKVPointRenderer>(CLSID_KVPointRenderer);
    const auto sublayer = New<ISurveySubLayer>(CLSID_SurveySubLayer);
    Do("The points can't be shown", sublayer->Init(renderer));
    Do("The points can't be shown", layer->AddSubLayer(sublayer, VARIANT_TRUE));
    Do("The points can't be chosen", renderer->put_WhereClause(String(style.condition).get()));
    Do("A symbol is refused", renderer->putref_PointSymbol(style.symbol));
    Do("A name is refused", renderer->put_PointLabel(String(style.legend).get()));
    Do("A name is refused", sublayer.As<IHostLayer>()->put_Name(String(style.name).get()));
    Label(renderer, style.textSize, style.colour, 3);
  }
}

// Only the first class of the first legend group gets the symbol. That is enough for a renderer
// that draws all features alike; further classes would keep theirs.
void ShowFeatures(const Ref<IHostRenderedFeatureLayer>& layer, IHostSymbol* symbol) {
  Ref<IHostFeatureRenderer> renderer;
  Ref<IHostLegendGroup> group;
  Ref<IHostLegendClass> first;
  Do("The features can't be shown", layer->get_Renderer(renderer.Out()));
  Do("The features can't be shown", renderer.As<IHostLegendInfo>()->get_LegendGroup(0, group.Out()));
  Do("The features can't be shown", group->get_Class(0, first.Out()));
  Do("A symbol is refused", first->putref_Symbol(symbol));
}

// The factories are asked in turn, and the first layer that one of them yields is taken. A factory
// that fails the question, declines or yields no layer is passed over; the exception comes when
// none is left.
Ref<IHostLayer> LayerOf(IHostName* name) {
  for (const CLSID& clsid : com::ClassesOf(CATID_HostLayerFactories)) {
    const auto factory = New<IHostLayerFactory>(clsid);
    Ref<IHostEnumLayer> layers;
    Ref<IHostLayer> layer;
    VARIANT_BOOL can = VARIANT_FALSE;
    if (FAILED(factory->CanCreate(name, &can)) || !can) continue;
    Do("A layer can't be created", factory->Create(name, layers.Out()));
    if (layers->Next(layer.Out()) == S_OK) return layer;
  }
  throw std::runtime_error("The sample can't be shown.");
}

void FillMap(IHostMap* map, const os::Path& workspace) {
  const std::pair<const char16_t*, Ref<IHostSymbol>> features[] = {
      {u"Trees", Marker(hostMarkerCircle, 13, Rgb(178, 214, 160), true)},
      {u"Buildings", Fill(Rgb(226, 205, 190), kInk, 1)},
      {u"Roads", Fill(Rgb(236, 236, 232), Rgb(150, 150, 150), 0.8)},
      {u"Plots", Fill(Rgb(253, 246, 214), Rgb(200, 120, 20), 1.2)}};  // below what stands on them
  // Slot 0 is for the survey and slots 1 to 4 for the features in the order above, so the order in
  // which the workspace names its datasets doesn't matter.
  std::vector<Ref<IHostLayer>> layers(1 + std::size(features));
  for (const Ref<IHostName>& name : DatasetsOf(OpenWorkspace(workspace))) {
    const Ref<IHostLayer> layer = LayerOf(name);
    String title;
    layer->get_Name(title.Out());
    if (const auto survey = layer.As<ISurveyLayer>()) {
      ShowPoints(survey);
      layers[0] = layer;
    }
    for (std::size_t i = 0; i < std::size(features); ++i) {
      // A dataset that is neither a survey nor one of the four titles gets no slot and stays off
      // the map.
      if (title != features[i].first) continue;
      ShowFeatures(layer.As<IHostRenderedFeatureLayer>(), features[i].second);
      layers[i + 1] = layer;
    }
  }
  // Counted apart from the slots, so that an empty one leaves no gap: without Buildings, Roads
  // gets place 2 instead of 3.
  int32_t place = 0;
  for (const Ref<IHostLayer>& layer : layers) {
    if (layer) Do("A layer can't be shown", map->AddLayer(layer, place++));
  }
  const auto view = com::Query<IHostMapView>(map);
  Ref<IHostEnvelope> extent;
  // This has to follow the loop above, because the full extent depends on the layers in the map.
  Do("The sample can't be shown", view->get_FullExtent(extent.Out()));
  Do("The sample can't be shown", extent->Expand(1.1, 1.1, VARIANT_TRUE));
  Do("The sample can't be shown", view->put_Extent(extent));
}

// Of all the linked corners only those that somebody looks at.
void ShowLinksFromNear(host::MapApplication& application) {
  constexpr int32_t kNear = 500;
  Ref<IFeatureVertexRenderer> links;
  Do("The links can't be shown",
     common::FindSurveyExtension(application.Unknown(), CLSID_SurveyLinkExtension, &links));
  Do("The links can't be shown", links->put_MinScale(com::Variant(kNear)));
}

}  // namespace

// CreateSample calls this after the workspace has been moved into place, so a failure here leaves
// the workspace without its document.
void DrawSampleMap(const os::Path& workspace) {
  const auto application = com::Make<host::MapApplication>();
  Do("The sample's map can't be drawn", application->Start(nullptr));
  try {
    ShowLinksFromNear(*application);
    FillMap(application->document().map(), workspace);
    Do("The sample's map can't be saved", application->document().Save(workspace.WithExtension(u".bwmap")));
  } catch (...) {
    // The application has to be ended on this way out too; the exception then goes on to the
    // caller.
    application->End();
    throw;
  }
  application->End();
}

}  // namespace program
