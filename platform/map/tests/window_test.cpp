/*
 * Runs layers, the contents tree, the identify window and the symbol dialogs through their COM
 * interfaces and windows, with a driver standing in for the user. The layer tests share a fixture
 * whose map holds a point layer above a line layer, and they check drawn pixels, tree items or
 * values read back from the layers. Modal dialogs block their caller, so their input is queued
 * with the driver before the call that opens them.
 */
#include <algorithm>

#include "com/stream.h"
#include "idl/host_array.h"
#include "idl/host_labels.h"
#include "idl/host_map.h"
#include "idl/host_names.h"
#include "map/testing/canvas.h"
#include "map/windows/contents_view.h"
#include "map/windows/identify_window.h"
#include "map/windows/symbol_swatch.h"
#include "os/files.h"
#include "os/numbers.h"
#include "ui/controls/controls.h"
#include "ui/drawing/font_object.h"
#include "ui/windows/driver.h"

namespace map::testing {

namespace {

// A map of three points and two lines in a workspace.
class LayersTest : public ::testing::Test {
 protected:
  // Expectations in here and in AddLayer are EXPECT_, not ASSERT_, because a fatal gtest assertion
  // returns without a value, which neither a constructor nor a function with a result allows.
  LayersTest() {
    workspace = geodb::testing::NewWorkspace();
    points = geodb::testing::NewTable(workspace, u"Points", hostGeometryPoint);
    for (const auto& [name, x] : {std::pair(u"A", 10.0), {u"B", 50.0}, {u"C", 90.0}}) {
      geodb::testing::Add(points, name, x, NewPoint(x, 50));
    }
    const Ref<IHostTable> lines = geodb::testing::NewTable(workspace, u"Lines", hostGeometryPolyline);
    geodb::testing::Add(lines, u"Road", 0, Line({{10, 10}, {90, 10}}));
    map = New<IHostMap>(CLSID_HostMap);
    pointLayer = AddLayer(points);
    lineLayer = AddLayer(lines);
  }
  Ref<IHostLayer> AddLayer(IHostTable* table) {
    const auto layer = New<IHostRenderedFeatureLayer>(CLSID_HostFeatureLayer);
    EXPECT_EQ(layer->putref_FeatureClass(com::Query<IHostFeatureClass>(table)), S_OK);
    // Position 100 lies past the end of the list, and the layer goes to the bottom. Points
    // therefore stay above Lines in the contents, and an area added later lies beneath the points.
    EXPECT_EQ(map->AddLayer(layer.As<IHostLayer>(), 100), S_OK);
    return layer.As<IHostLayer>();
  }
  // The picture of the map 100 x 100 pixels and map units large.
  void DrawOn(Sheet& sheet) {
    const HostDeviceRect frame{0, 0, 100, 100};
    Ref<IHostEnvelope> extent;
    sheet.transformation()->get_VisibleBounds(extent.Out());
    // Tests draw more than once on the same sheet. Without clearing, pixels of the earlier picture
    // would count as drawn in the next one.
    sheet.Clear();
    EXPECT_EQ(map.As<IHostMapView>()->Output(sheet.DC(), 0, &frame, extent, nullptr), S_OK);
  }

  // Declared first, so the driver exists before the constructor body makes the layers, and is
  // destroyed after the references below are released.
  ui::Driver driver;
  Ref<IHostWorkspace> workspace;
  Ref<IHostTable> points;
  Ref<IHostMap> map;
  Ref<IHostLayer> pointLayer, lineLayer;
};

}  // namespace

TEST_F(LayersTest, FeaturesAreDrawnAndSelectedOnesStandOut) {
  Sheet sheet(100, 100);
  DrawOn(sheet);
  for (const int x : {10, 50, 90}) EXPECT_NE(sheet.At(x, 50), 0xFFFFFFu) << x;
  // Map y runs up and pixel rows run down, so the road at y = 10 appears in row 90.
  EXPECT_NE(sheet.At(30, 90), 0xFFFFFFu);
  const auto layer = pointLayer.As<IHostRenderedFeatureLayer>();
  // The new selection takes A and C, and the next call removes A. C alone is left, which tests
  // both the filter and the way selections are combined.
  ASSERT_EQ(layer->SelectFeatures(geodb::testing::Where(u"Name <> 'B'"), hostSelectNew), S_OK);
  ASSERT_EQ(layer->SelectFeatures(geodb::testing::Where(u"Name = 'A'"), hostSelectRemove), S_OK);
  Ref<IHostFeatureRenderer> renderer;
  Ref<IHostSymbol> symbol;
  layer->get_Renderer(renderer.Out());
  renderer->get_SymbolByFeature(nullptr, symbol.Out());
  // 12 points are 16 pixels at 96 to the inch, so the pixels at 86 and 94, four to either side of
  // C, lie well inside its marker.
  symbol.As<IHostMarkerSymbol>()->put_Size(12);
  DrawOn(sheet);
  EXPECT_NE(sheet.At(10, 50), 0xFFFF00u);
  // Colours are packed with red in the lowest byte, so 0xFFFF00 is green and blue together, not
  // yellow.
  for (const int x : {86, 90, 94}) EXPECT_EQ(sheet.At(x, 50), 0xFFFF00u) << "cyan";
}

TEST_F(LayersTest, ASelectedAreaHidesNothing) {
  const Ref<IHostTable> areas = geodb::testing::NewTable(workspace, u"Areas", hostGeometryPolygon);
  geodb::testing::Add(areas, u"Field", 0, Area({{20, 20}, {20, 80}, {80, 80}, {80, 20}, {20, 20}}));
  const auto layer = AddLayer(areas).As<IHostRenderedFeatureLayer>();
  Sheet sheet(100, 100);
  DrawOn(sheet);
  // Both pixels are sampled before anything is selected: one on point B, which lies over the area,
  // and one on the bare fill. A selection that filled the area would change them.
  const ui::Color point = sheet.At(50, 50), ground = sheet.At(40, 40);
  // No filter takes in the whole table, here the one field.
  ASSERT_EQ(layer->SelectFeatures(nullptr, hostSelectNew), S_OK);
  DrawOn(sheet);
  // Column 20 is the left edge of the field, so the selection shows on its outline.
  EXPECT_EQ(sheet.At(20, 50), 0xFFFF00u);
  EXPECT_EQ(sheet.At(50, 50), point);
  EXPECT_EQ(sheet.At(40, 40), ground);
}

TEST_F(LayersTest, AreStoredWithRelativePathsAndKeepWhatIsMissing) {
  const auto group = New<IHostGroupLayer>(CLSID_HostGroupLayer);
  ASSERT_EQ(group->AddLayer(pointLayer, 0), S_OK);
  const os::Path folder = com::testing::CaseFolder();
  // The base is set before saving, so that the data's path can be written relative to the folder
  // of this map file. The file itself isn't created here.
  pointLayer.As<IHostDataLayer>()->put_RelativeBase(String((folder / u"village.map").text()).get());
  const Ref<IStream> stream = com::NewMemoryStream();
  ASSERT_EQ(group.As<IPersistStream>()->Save(stream, true), S_OK);
  std::vector<std::byte> bytes;
  ASSERT_EQ(com::ReadAll(stream, &bytes), S_OK);

  // Captures bytes by reference, so the damage done to them further down is seen by the next load.
  // A new stream for each call starts reading at the first byte.
  const auto load = [&]() -> Ref<IHostLayer> {
    const auto loaded = New<IHostCompositeLayer>(CLSID_HostGroupLayer);
    Ref<IHostLayer> layer;
    EXPECT_EQ(loaded.As<IPersistStream>()->Load(com::NewMemoryStream(bytes)), S_OK);
    EXPECT_EQ(loaded->get_Layer(0, layer.Out()), S_OK);
    return layer;
  };
  VARIANT_BOOL valid = VARIANT_FALSE;
  String name;
  Ref<IHostLayer> away = load();  // from another folder
  away->get_Valid(&valid);
  EXPECT_FALSE(valid);
  away->get_Name(name.Out());
  EXPECT_EQ(name, u"Points");
  const os::Path before = os::CurrentFolder();
  ASSERT_TRUE(os::SetCurrentFolder(folder).ok());
  // The stored path is resolved against the current folder, so the layer is both loaded and asked
  // for its validity before the folder changes back. The flag was false until now, so a true value
  // must come from this call.
  load()->get_Valid(&valid);
  // The current folder belongs to the whole process. It is put back before the result is checked,
  // so later tests start where they expect to.
  ASSERT_TRUE(os::SetCurrentFolder(before).ok());
  EXPECT_TRUE(valid);

  // A layer of a class that isn't there is listed, and stored as it was.
  const auto* clsid = reinterpret_cast<const std::byte*>(&CLSID_HostFeatureLayer);
  // The group stores the class id of its member as raw bytes. Inverting the first of these makes
  // an id that no class answers to, while the length and the rest of the stream stay as they were.
  const auto found = std::search(bytes.begin(), bytes.end(), clsid, clsid + sizeof(CLSID));
  ASSERT_NE(found, bytes.end());
  *found ^= std::byte{0xFF};
  away = load();
  away->get_Valid(&valid);
  EXPECT_FALSE(valid);
  away->get_Name(name.Out());
  EXPECT_EQ(name, u"(unreadable layer)");
}

TEST_F(LayersTest, ContentsShowAndHideLayers) {
  // Declared before the view, whose callback writes to it, so that it outlives the view. The
  // pointers own nothing; the fixture's references keep the layers alive even after the map drops
  // them.
  std::vector<IHostLayer*> selected;
  ContentsView contents({.selected = [&](IHostLayer* layer) { selected.push_back(layer); }});
  ASSERT_TRUE(contents.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 200, 300}}));
  contents.SetMap(map);
  // Changes made on the map itself are looked for in the tree after Idle. Refresh and Select act
  // at once, and their effects are checked without it.
  driver.Idle();
  auto* tree = ui::FindHandler<ui::TreeView>(ui::GetFirstChild(contents.hwnd()));
  ASSERT_TRUE(tree);
  const ui::TreeItem first = tree->FirstChild(0);
  EXPECT_EQ(tree->Get(first).text, u"Points");
  EXPECT_EQ(contents.Selected(), pointLayer.get());
  EXPECT_EQ(tree->Children(first).size(), 1u);  // its symbol
  const ui::Rect row = tree->ItemRect(first);
  // The box has no rectangle to ask for, so the point starts at the left end of the row, halfway
  // down, and moves right a pixel at a time until the hit test reports the state icon. The row
  // must have such an icon for the walk to end.
  ui::Point box = row.TopLeft() + ui::Point{0, row.Height() / 2};
  while (tree->HitTest(box).part != ui::TreeView::Part::kStateIcon) ++box.x;
  driver.Click(tree->hwnd(), box);
  // Starts as true, so the check fails if the call leaves it alone.
  VARIANT_BOOL visible = VARIANT_TRUE;
  pointLayer->get_Visible(&visible);
  EXPECT_FALSE(visible);
  pointLayer->put_Name(String(u"Known points").get());
  contents.Refresh(pointLayer);
  // The item is looked up from the root again instead of through first, so the check holds whether
  // or not Refresh replaces items. The count below makes sure the legend isn't added a second
  // time.
  EXPECT_EQ(tree->Get(tree->FirstChild(0)).text, u"Known points");
  EXPECT_EQ(tree->Children(tree->FirstChild(0)).size(), 1u);
  // Leaves the button down, so that the caller decides between dropping and cancelling. The move
  // of 20 pixels sideways starts the drag before the pointer reaches the first row.
  const auto dragSecondToTop = [&] {
    const ui::Point from = tree->ItemRect(tree->Children(0)[1], true).Center();
    driver.Press(tree->hwnd(), from);
    driver.MoveTo(tree->hwnd(), {from.x + 20, from.y});
    driver.MoveTo(tree->hwnd(), tree->ItemRect(tree->FirstChild(0), true).Center());
  };
  dragSecondToTop();
  // Escape comes while the button is still down. The release that follows must then not count as a
  // drop, and the order stays the same.
  driver.Key(ui::VK_ESCAPE);
  driver.Release();
  EXPECT_EQ(tree->Get(tree->FirstChild(0)).text, u"Known points");
  driver.Advance(1000);  // no double click
  dragSecondToTop();
  driver.Release();
  EXPECT_EQ(tree->Get(tree->FirstChild(0)).text, u"Lines");
  contents.Select(lineLayer);
  EXPECT_EQ(selected.back(), lineLayer.get());
  // The selected layer goes away, so the selection must pass to the one that is left. Once that is
  // deleted too, the callback gets null, and its receiver has to cope with that.
  map->DeleteLayer(lineLayer);
  driver.Idle();
  EXPECT_EQ(selected.back(), pointLayer.get());
  EXPECT_EQ(tree->Children(0).size(), 1u);
  map->DeleteLayer(pointLayer);
  driver.Idle();
  EXPECT_EQ(selected.back(), nullptr);
}

// Else the next click would hit another row.
TEST_F(LayersTest, ClosedLegendsStayClosed) {
  ContentsView contents({});
  ASSERT_TRUE(contents.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 200, 300}}));
  contents.SetMap(map);
  driver.Idle();
  auto* tree = ui::FindHandler<ui::TreeView>(ui::GetFirstChild(contents.hwnd()));
  ASSERT_TRUE(tree);
  tree->Expand(tree->Children(0)[0], false);
  // Changed on the layer and not in the tree, so the view has to notice by itself. Its update must
  // keep the closed legend of Points and the open one of Lines.
  lineLayer->put_Visible(VARIANT_FALSE);
  driver.Idle();
  // State image 1 is the empty box of a hidden layer.
  EXPECT_EQ(tree->Get(tree->Children(0)[1]).stateImage, 1);
  EXPECT_FALSE(tree->IsExpanded(tree->Children(0)[0]));
  EXPECT_TRUE(tree->IsExpanded(tree->Children(0)[1]));
  contents.Refresh(pointLayer);
  EXPECT_FALSE(tree->IsExpanded(tree->Children(0)[0]));
}

TEST_F(LayersTest, ContentsStayWhereTheyWereScrolledTo) {
  ContentsView contents({});
  for (int i = 0; i < 30; ++i) {
    const auto layer = New<IHostLayer>(CLSID_HostGroupLayer);
    layer->put_Name(String(u"Group " + os::Digits(i)).get());
    // Position 0 puts each group above the earlier ones. Group 29 ends up first, item 28 is Group
    // 1, and Points and Lines follow as items 30 and 31.
    ASSERT_EQ(map->AddLayer(layer, 0), S_OK);
  }
  ASSERT_TRUE(contents.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 200, 200}}));
  contents.SetMap(map);
  driver.Idle();
  auto* tree = ui::FindHandler<ui::TreeView>(ui::GetFirstChild(contents.hwnd()));
  ASSERT_TRUE(tree);
  // More rows than the tree has, which takes it to its end. Item 28 is then in view, as the check
  // for an empty rectangle confirms, and would move if the update scrolled back to the top.
  tree->ScrollRows(100);
  driver.Idle();
  const ui::Rect row = tree->ItemRect(tree->Children(0)[28]);
  ASSERT_FALSE(row.Empty());
  ui::Point box = row.TopLeft() + ui::Point{0, row.Height() / 2};
  while (tree->HitTest(box).part != ui::TreeView::Part::kStateIcon) ++box.x;
  driver.Click(tree->hwnd(), box);
  driver.Idle();
  EXPECT_EQ(tree->ItemRect(tree->Children(0)[28]), row);
  EXPECT_EQ(tree->Get(tree->Children(0)[28]).stateImage, 1);
}

TEST_F(LayersTest, IdentifyListsWhatLiesThere) {
  const HostDeviceRect frame{0, 0, 100, 100};
  Ref<IHostScreenDisplay> display;
  Ref<IHostDisplayTransformation> transformation;
  map.As<IHostMapView>()->get_ScreenDisplay(display.Out());
  display->get_DisplayTransformation(transformation.Out());
  // The map isn't shown in a window here, so its display gets its frame by hand before anything is
  // identified.
  transformation->put_DeviceFrame(&frame);
  IdentifyWindow window;
  ASSERT_TRUE(window.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {0, 0, 400, 200}}));
  // The place is one map unit above B, so a feature needn't be hit exactly. At (70, 70) the
  // nearest feature is B, about 28 units off, and the result is S_FALSE, not an error.
  ASSERT_EQ(window.Identify(map.As<IHostMapView>(), NewPoint(50, 51)), S_OK);
  auto* tree = ui::FindHandler<ui::TreeView>(ui::ChildWindows(window.hwnd()).back());
  ASSERT_TRUE(tree);
  EXPECT_EQ(tree->Get(tree->Selected()).text, u"B");
  EXPECT_EQ(ui::ChildWindows(window.hwnd()).size(), 2u);
  EXPECT_EQ(window.Identify(map.As<IHostMapView>(), NewPoint(70, 70)), S_FALSE);
}

TEST_F(LayersTest, FactoryTakesFeatureClasses) {
  const auto factory = New<IHostLayerFactory>(CLSID_HostFeatureLayerFactory);
  Ref<IHostName> name;
  VARIANT_BOOL can = VARIANT_FALSE;
  points.As<IHostDataset>()->GetFullName(name.Out());
  EXPECT_EQ(factory->CanCreate(name, &can), S_OK);
  EXPECT_TRUE(can);
  Ref<IHostEnumLayer> layers;
  Ref<IHostLayer> layer;
  // Stops the test on failure, since the next line calls through the enumerator.
  ASSERT_EQ(factory->Create(name, layers.Out()), S_OK);
  EXPECT_EQ(layers->Next(layer.Out()), S_OK);
}

TEST(SymbolSelector, ChangesACopy) {
  ui::Driver driver;
  const auto selector = New<IHostSymbolSelector>(CLSID_HostSymbolSelector);
  const auto marker = New<IHostSimpleMarkerSymbol>(CLSID_HostSimpleMarkerSymbol);
  ASSERT_EQ(selector->AddSymbol(marker.As<IHostSymbol>()), S_OK);
  // Queued before SelectSymbol, which doesn't return until the dialog closes.
  driver.Next([&] {
    ui::SetDlgItemText(driver.Active(), 115, u"x");
    driver.Click(ui::IDOK);  // no size: the dialog stays
    // This reaches the size field only because the refused text left the dialog open; had OK
    // closed it, there would be no field to correct.
    ui::SetDlgItemText(driver.Active(), 115, u"12.5");
    driver.Click(ui::IDOK);
  });
  VARIANT_BOOL chosen = VARIANT_FALSE;
  ASSERT_EQ(selector->SelectSymbol(0, &chosen), S_OK);
  EXPECT_TRUE(chosen);
  Ref<IHostSymbol> result;
  double size = 0;
  selector->get_Symbol(0, result.Out());
  result.As<IHostMarkerSymbol>()->get_Size(&size);
  EXPECT_EQ(size, 12.5);
  // The marker handed in still has its 8 points. The edited symbol has to be fetched from the
  // selector with get_Symbol.
  marker->get_Size(&size);
  EXPECT_EQ(size, 8);
}

TEST(SymbolSelector, CancelledOrTakenBackChangesNothing) {
  // These are looked up with GetDlgItem, so they must agree with the ids the dialog gives its
  // controls.
  constexpr int kColour = 112, kNoColour = 113, kOutline = 118, kOutlineColour = 119;
  ui::Driver driver;
  const auto selector = New<IHostSymbolSelector>(CLSID_HostSymbolSelector);
  const auto hollow = New<IHostSimpleFillSymbol>(CLSID_HostSimpleFillSymbol);
  Ref<IHostColor> colour;
  Ref<IHostLineSymbol> outline;
  hollow->get_Color(colour.Out());
  colour->put_NoColor(VARIANT_TRUE);
  // The changed colour is put back into the symbol, as is the outline below, so the setup doesn't
  // depend on the getters handing out the symbol's own objects.
  hollow->put_Color(colour);
  hollow->get_Outline(outline.Out());
  outline->put_Width(3);
  hollow->putref_Outline(outline);
  ASSERT_EQ(selector->AddSymbol(hollow.As<IHostSymbol>()), S_OK);
  driver.Next([&] {
    const ui::HWND dialog = driver.Active();
    // The colour button opens a second modal dialog, so its answer is queued before the click. The
    // outer dialog's handle was taken beforehand, while it was the active one.
    driver.Next([&] { driver.Click(ui::IDCANCEL); });
    driver.Click(kColour);
    EXPECT_TRUE(ui::IsChecked(ui::GetDlgItem(dialog, kNoColour)));
    driver.Click(kOutline);
    EXPECT_FALSE(ui::IsWindowEnabled(ui::GetDlgItem(dialog, kOutlineColour)));
    // The second click brings the outline back. It must be the old one with its width of 3, not a
    // new one with default values.
    driver.Click(kOutline);
    driver.Click(ui::IDOK);
  });
  VARIANT_BOOL chosen = VARIANT_FALSE;
  ASSERT_EQ(selector->SelectSymbol(0, &chosen), S_OK);
  Ref<IHostSymbol> result;
  double width = 0;
  selector->get_Symbol(0, result.Out());
  result.As<IHostSimpleFillSymbol>()->get_Outline(outline.Out());
  ASSERT_TRUE(outline);
  outline->get_Width(&width);
  EXPECT_EQ(width, 3);
}

TEST(LabelStyles, ChangeACopy) {
  ui::Driver driver;
  const auto symbol = New<IHostTextSymbol>(CLSID_HostTextSymbol);
  const auto selector = New<IHostSymbolSelector>(CLSID_HostLabelStyleSelector);
  symbol->put_Size(20);
  ASSERT_EQ(selector->AddSymbol(symbol.As<IHostSymbol>()), S_OK);
  driver.Next([&] {
    // Typing picks the style by its name. The style brings its own size and weight, so the 20
    // points set above give way to 10 in the result.
    driver.Type(u"Red");
    driver.Picture("label_styles");
    driver.Click(ui::IDOK);
  });
  VARIANT_BOOL chosen = VARIANT_FALSE, bold = VARIANT_FALSE;
  ASSERT_EQ(selector->SelectSymbol(0, &chosen), S_OK);
  EXPECT_TRUE(chosen);
  Ref<IHostSymbol> result;
  Ref<IFontDisp> font;
  double size = 0;
  selector->get_Symbol(0, result.Out());
  const auto text = result.As<IHostTextSymbol>();
  text->get_Size(&size);
  text->get_Font(font.Out());
  // Bold is read through IFont, because IFontDisp offers the font's properties only through
  // IDispatch.
  font.As<IFont>()->get_Bold(&bold);
  EXPECT_EQ(size, 10);
  EXPECT_TRUE(bold);
  symbol->get_Size(&size);
  EXPECT_EQ(size, 20);
}

TEST(SymbolSwatch, ShowsLargeMarkersWhole) {
  const auto marker = New<IHostSimpleMarkerSymbol>(CLSID_HostSimpleMarkerSymbol);
  marker->put_Size(30);
  marker->put_HasOutline(VARIANT_TRUE);
  Sheet sheet(40, 40);
  // 30 points are 40 pixels at 96 to the inch, far more than the 16 pixels of the swatch, so the
  // marker has to be scaled down to fit.
  DrawSwatch(sheet.DC(), {10, 10, 26, 26}, marker.As<IHostSymbol>());
  const ui::Rect ink = sheet.Ink();
  EXPECT_GE(ink.Width(), 14);
  // Row 17 is next to the middle of the swatch. Black at both ends of the ink there shows the
  // outline, whereas a marker cut off at the edges would show its fill. The right edge is
  // exclusive, hence the - 1.
  EXPECT_EQ(sheet.At(ink.left, 17), 0u);
  EXPECT_EQ(sheet.At(ink.right - 1, 17), 0u) << "its outline";
}

TEST(TextPrompt, AsksForAText) {
  ui::Driver driver;
  const auto prompt = New<IHostTextPageObject>(CLSID_HostTextPageObject);
  driver.Next([&] {
    driver.Type(u"Heights");
    driver.Click(ui::IDOK);
  });
  VARIANT_BOOL ok = VARIANT_FALSE;
  String text;
  EXPECT_EQ(prompt->DoModal(String(u"Rename").get(), String(u"Name:").get(), String(u"Old").get(), 0, &ok),
            S_OK);
  EXPECT_TRUE(ok);
  prompt->get_Text(text.Out());
  // Nothing of the suggested text is left, so typing replaces it instead of adding to it.
  EXPECT_EQ(text, u"Heights");
}

}  // namespace map::testing
