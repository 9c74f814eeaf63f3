// Survey points and features in the map editor, in metres from a corner in UTM zone 32.
#pragma once

#include <functional>
#include <tuple>

#include "com/errors.h"
#include "common/editing/feature_vertices.h"
#include "common/identifiers.h"
#include "host/map_window/map_editor.h"
#include "host/testing/map_steps.h"
#include "idl/host_application.h"
#include "idl/layerhost.h"
#include "idl/linkwright.h"
#include "linework/testing/cogo_dataset.h"
#include "linkwright/resource_ids.h"
#include "os/numbers.h"
#include "ui/windows/driver.h"

namespace linkwright {

using namespace package_testing;

// Added by At() and AddPoints(), so tests can write small numbers. UTM gives its central meridian
// the easting 500000, so x = 0 lies on it.
constexpr double kEast = 500000, kNorth = 5300000;
constexpr int kZone32 = 32632, kZone33 = 32633;

using Places = std::vector<std::pair<double, double>>;

// Base of the fixtures here: a survey dataset with a running map editor around it. Tests first
// store data and links, then show the layers, start editing and act as a person would. Coordinates
// are given in zone 32 even if the map or the dataset uses another reference.
struct LinkedMap : CogoDataset {
  explicit LinkedMap(int reference = kZone32) : CogoDataset(reference) { EXPECT_EQ(editor.Start(), S_OK); }
  ~LinkedMap() override {
    HostEditor().StopEditing(VARIANT_FALSE);
    editor.Stop();
  }

  // ---- data

  void AddPoints(const Places& places) {
    // The names go on counting across calls and datasets, while IDs start at 1 in a new dataset.
    // After one point here, the first one made inside In() is named "2" but is linked to as 1.
    for (const auto& [x, y] : places) NewPoint(os::Digits(++points).c_str(), kEast + x, kNorth + y);
  }
  // The dataset is made in whatever workspace is current, so a test that wants it elsewhere swaps
  // the member first.
  Ref<ISurveyDataset> AddDataset(const char16_t* name, const Ref<IHostSpatialReference>& reference) {
    Ref<IHostIdentifier> clsid;
    Ref<IUnknown> extension;
    Ref<ISurveyDataset> made;
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    // Degrees need a far smaller extent than metres, and the cast yields something for a
    // geographic reference alone.
    const double size = reference.As<IHostGeographicCoordinateSystem>() ? 90 : 1e7;
    extent->PutCoords(0, 0, size, size);
    common::CreateUID(CLSID_SurveyDatasetExtension, &clsid);
    workspace.As<IHostWorkspaceExtensions>()->FindExtension(clsid, extension.Out());
    EXPECT_EQ(extension.As<ISurveyDatasetExtension>()->CreateSurveyDataset(
                  String(name).get(), reference, extent, nullptr, nullptr, made.Out()),
              S_OK);
    InstallModel(made, CLSID_PointModel);
    return made;
  }
  // Points made meanwhile belong to the other dataset.
  void In(const Ref<ISurveyDataset>& other, const std::function<void()>& make) {
    const auto before = std::pair(dataset, survey);
    dataset = other;
    survey = NewSurvey(u"Other");
    make();
    std::tie(dataset, survey) = before;
  }
  static Ref<IHostPoint> At(double x, double y) { return geodb::testing::NewPoint(kEast + x, kNorth + y); }
  // Pass false for related if the class is to belong to another dataset; the test then adds it
  // there itself. Fixtures call this to initialise their members, which works because the base
  // with its dataset is complete by then.
  Ref<IHostTable> NewFeatures(const char16_t* name, int32_t type, bool related = true) {
    const Ref<IHostTable> made = NewTable(workspace, name, type, GUID_NULL, u"", ProjectedReference(kZone32));
    if (related) dataset.As<IFeatureClassConnectivity>()->Add(made.As<IHostFeatureClass>());
    return made;
  }
  static Ref<IHostGeometry> Line(const Places& places) {
    const auto line = New<IHostGeometry>(CLSID_HostPolyline);
    for (const auto& [x, y] : places) line.As<IHostPointCollection>()->AddPoint(At(x, y));
    return line;
  }
  // Rings, closed here.
  static Ref<IHostGeometry> Area(std::initializer_list<Places> rings) {
    const auto area = New<IHostGeometry>(CLSID_HostRing);
    for (const Places& places : rings) {
      const auto ring = New<IHostGeometry>(CLSID_HostSingleRing);
      for (const auto& [x, y] : places) ring.As<IHostPointCollection>()->AddPoint(At(x, y));
      // The closing point counts in the vertex indices that Link() takes, but Vertices() doesn't
      // return it. With an outer ring of four corners, the first corner of a hole has index 5 for
      // Link() and is the fifth entry, [4], in Vertices(). A closed Line() keeps both of its ends
      // in either count.
      ring.As<IHostPointCollection>()->AddPoint(At(places[0].first, places[0].second));
      EXPECT_EQ(area.As<IHostGeometryCollection>()->AddGeometry(ring), S_OK);
    }
    return area;
  }
  static Ref<IHostFeature> Feature(const Ref<IHostTable>& table, int32_t id) {
    Ref<IHostFeature> feature;
    EXPECT_EQ(table.As<IHostFeatureClass>()->GetFeature(id, feature.Out()), S_OK);
    return feature;
  }
  static std::vector<common::FeatureVertex> Vertices(const Ref<IHostTable>& table, int32_t id) {
    Ref<IHostGeometry> shape;
    std::vector<common::FeatureVertex> vertices;
    EXPECT_EQ(Feature(table, id)->get_ShapeCopy(shape.Out()), S_OK);
    EXPECT_EQ(common::ReadVertices(shape, &vertices), S_OK);
    return vertices;
  }
  // Pairs of vertex index and point ID, where ID 0 removes a link. Vertices that aren't listed
  // keep theirs: {{3, 1}} turns "0 0 2 0" into "0 0 2 1".
  static void Link(const Ref<IHostTable>& table, int32_t id, std::vector<common::VertexID> links) {
    EXPECT_EQ(common::StoreVertexIDs(Feature(table, id), links), S_OK);
  }
  // As another program does, behind the editor's back.
  void Vanish(const char16_t* table, int32_t id) {
    const std::u16string sql = u"DELETE FROM " + std::u16string(table) + u" WHERE ID = ";
    EXPECT_EQ(workspace->ExecuteSQL(String(sql + os::Digits(id)).get()), S_OK);
  }
  // Ask once and right after the failing call, since reading COM's error info also clears it.
  // Empty if there is none.
  static std::u16string Reason() {
    Ref<IErrorInfo> error;
    String text;
    if (com::GetErrorInfo(&error) == S_OK && error) error->GetDescription(text.Out());
    return text.str();
  }
  // "1 0 3": the points that the vertices are linked to.
  static std::string Links(const Ref<IHostTable>& table, int32_t id) {
    std::string text;
    for (const common::FeatureVertex& vertex : Vertices(table, id))
      text += (text.empty() ? "" : " ") + std::to_string(vertex.id);
    return text;
  }

  // ---- map

  host::HostEditor& HostEditor() { return editor.application().editor(); }
  // Areas don't go on top of the others.
  Ref<IHostRenderedFeatureLayer> Show(IUnknown* data) {
    Ref<IHostName> name;
    String wanted, title;
    com::Query<IHostDataset>(data)->GetFullName(name.Out());
    com::Query<IHostDataset>(data)->GetName(wanted.Out());
    EXPECT_EQ(editor.AddData(name), S_OK);
    Ref<IHostLayer> layer;
    // Searched by name because the new layer need not be the first. The loop ends when get_Layer
    // fails behind the last one. Of two layers with the same name, the upper one is returned.
    for (int i = 0; editor.application().document().map()->get_Layer(i, layer.Out()) == S_OK; ++i)
      if (layer->get_Name(title.Out()) == S_OK && title.str() == wanted.str())
        return layer.As<IHostRenderedFeatureLayer>();
    ADD_FAILURE() << "not on the map";
    return {};
  }
  void LookAt(double x, double y, double width) {
    const auto extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    Ref<IHostSpatialReference> reference;
    editor.application().document().map()->get_SpatialReference(reference.Out());
    // A quarter as high as wide: LookAt(30, 5, 100) asks for x from -20 to 80 and y from -7.5 to
    // 17.5.
    extent->PutCoords(kEast + x - width / 2, kNorth + y - width / 8, kEast + x + width / 2,
                      kNorth + y + width / 8);
    extent->put_SpatialReference(ProjectedReference(kZone32));
    // The map may be in another zone, so the extent is named as zone 32 and then converted.
    extent->Project(reference);
    EXPECT_EQ(editor.ZoomTo(extent), S_OK);
    driver.Idle();
  }
  void Select(const Ref<IHostRenderedFeatureLayer>& layer) {
    // Replaces the selection of this layer and leaves that of other layers, so several layers can
    // be selected one after the other. The map is told separately.
    EXPECT_EQ(layer->SelectFeatures(nullptr, hostSelectNew), S_OK);
    editor.application().document().map()->SelectionChanged();
  }

  // ---- what a person does

  Ref<IHostFrameworkFacet> Item(const CLSID& clsid) {
    Ref<IHostCommandBars> bars;
    Ref<IHostIdentifier> id;
    Ref<IHostFrameworkFacet> item;
    common::CreateUID(clsid, &id);
    editor.application().document().get_CommandBars(bars.Out());
    bars->Find(Variant(id.get()), VARIANT_FALSE, VARIANT_FALSE, item.Out());
    return item;
  }
  Ref<IHostCommand> Command(const CLSID& clsid) {
    Ref<IHostCommand> command;
    EXPECT_EQ(Item(clsid)->get_Command(command.Out()), S_OK);
    return command;
  }
  bool IsEnabled(const CLSID& clsid) {
    VARIANT_BOOL enabled = VARIANT_FALSE;
    EXPECT_EQ(Command(clsid)->get_Enabled(&enabled), S_OK);
    return enabled != VARIANT_FALSE;
  }
  void Pick(const CLSID& tool) { EXPECT_EQ(editor.application().put_CurrentTool(Item(tool)), S_OK); }
  // Goes from test metres by way of the map's own reference to a position in the window, so clicks
  // hit the same place in a map of another zone.
  ui::Point OnMap(double x, double y) {
    const Ref<IHostPoint> place = At(x, y);
    Ref<IHostSpatialReference> reference;
    editor.application().document().map()->get_SpatialReference(reference.Out());
    place->put_SpatialReference(ProjectedReference(kZone32));
    place->Project(reference);
    double mapX = 0, mapY = 0;
    place->QueryCoords(&mapX, &mapY);
    return host::testing::At(editor, mapX, mapY);
  }
  void Click(double x, double y) { driver.Click(editor.mapWindow(), OnMap(x, y)); }
  void Undo() { EXPECT_EQ(editor.application().document().operations().Undo(), S_OK); }
  // Empty if there is nothing to undo.
  std::u16string LastStep() {
    Ref<IHostOperation> operation;
    String name;
    editor.application().document().operations().get_UndoOperation(operation.Out());
    if (operation) operation->get_MenuString(name.Out());
    return name.str();
  }
  Ref<ILinkCommandExtension> Commands() {
    Ref<IHostIdentifier> id;
    Ref<IHostExtension> found;
    common::CreateUID(CLSID_LinkCommandExtension, &id);
    HostEditor().FindExtension(Variant(id.get()), found.Out());
    return found.As<ILinkCommandExtension>();
  }

  int points = 0;  // named "1", "2", ...
  ui::Driver driver;
  host::MapEditor editor;
};

}  // namespace linkwright
