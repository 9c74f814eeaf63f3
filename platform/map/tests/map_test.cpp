/*
 * Runs a map in a window with simulated input and compares what is on the desktop, which events
 * came and which extents its layers were asked to draw. PointLayer stands for a layer and records
 * the width of each drawing, Events writes each notice into one text, and Figure is a tool that
 * keeps a line over the map. MapTest ties them together: layers are added first, Open then shows
 * the window, and driver.Idle lets pending drawing finish before Screen is read. Some tests never
 * open the window and ask the map alone.
 */
#include "com/answer.h"
#include "com/events.h"
#include "com/object.h"
#include "com/stream.h"
#include "idl/host_identifier.h"
#include "idl/host_map.h"
#include "map/core/stale_area.h"
#include "map/map/map_window.h"
#include "map/testing/canvas.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/driver.h"

namespace map::testing {

namespace {

// Points with long labels, drawn as renderers do: those in the drawing extent.
class PointLayer final : public com::Object<PointLayer, IHostLayer, IHostSpatialDataset> {
 public:
  HRESULT FinalConstruct(uint32_t colour) {
    marker_ = New<IHostSimpleMarkerSymbol>(CLSID_HostSimpleMarkerSymbol);
    marker_->put_Color(Colour(colour));
    text_ = New<IHostTextSymbol>(CLSID_HostTextSymbol);
    return S_OK;
  }
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(name, Name); }
  // The setters here accept and forget. Tests write to the public members of the layer instead.
  HRESULT put_Name(BSTR) override { return S_OK; }
  HRESULT get_Valid(VARIANT_BOOL* Valid) override { return com::Answer(VARIANT_TRUE, Valid); }
  HRESULT get_AreaOfInterest(IHostEnvelope** Area) override { return get_Extent(Area); }
  HRESULT get_MinimumScale(double* Scale) override { return com::Answer(minimum, Scale); }
  HRESULT put_MinimumScale(double) override { return S_OK; }
  HRESULT get_MaximumScale(double* Scale) override { return com::Answer(maximum, Scale); }
  HRESULT put_MaximumScale(double) override { return S_OK; }
  HRESULT get_Visible(VARIANT_BOOL* Visible) override { return com::Answer(VARIANT_TRUE, Visible); }
  HRESULT put_Visible(VARIANT_BOOL) override { return S_OK; }
  HRESULT get_ShowTips(VARIANT_BOOL* Show) override { return com::Answer(VARIANT_FALSE, Show); }
  HRESULT put_ShowTips(VARIANT_BOOL) override { return S_OK; }
  HRESULT get_TipText(double, double, double, BSTR* Text) override { return com::Answer(nullptr, Text); }
  HRESULT get_Cached(VARIANT_BOOL* Cached) override { return com::Answer(VARIANT_FALSE, Cached); }
  HRESULT put_Cached(VARIANT_BOOL) override { return S_OK; }
  HRESULT get_SupportedDrawPhases(int32_t* Phases) override { return com::Answer(hostDrawGeography, Phases); }
  HRESULT putref_SpatialReference(IHostSpatialReference*) override { return S_OK; }
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override {
    return reference.CopyTo(Reference);
  }
  HRESULT get_Extent(IHostEnvelope** Extent) override {
    const Ref<IHostEnvelope> extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    extent->put_SpatialReference(reference);
    // The extent is fixed and doesn't follow the points, some of which lie outside it. With empty
    // set, the envelope goes out without coordinates.
    if (!empty) extent->PutCoords(0, 0, 400, 300);
    return extent.CopyTo(Extent);
  }
  HRESULT Draw(HostDrawPhase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) override {
    Ref<IHostEnvelope> extent;
    Display->get_DrawingExtent(extent.Out());
    double x0, y0, x1, y1;
    extent->QueryCoords(&x0, &y0, &x1, &y1);
    // Noted before onDraw runs, so a callback can tell from the number of widths which drawing it
    // is in.
    widths.push_back(x1 - x0);
    if (onDraw) onDraw(TrackCancel);
    const auto isInside = [&](const HostPointRecord& at) {
      return at.x >= x0 && at.x <= x1 && at.y >= y0 && at.y <= y1;
    };
    for (const HostPointRecord& at : points) {
      // A point outside draws nothing, even where its long label would reach in. The map has to
      // ask for more than the piece it repaints, or labels break off at the seams.
      if (!isInside(at)) continue;
      Display->SetSymbol(marker_.As<IHostSymbol>());
      Display->DrawPoint(NewPoint(at.x, at.y));
      Display->SetSymbol(text_.As<IHostSymbol>());
      Display->DrawText(NewPoint(at.x, at.y), String(u"A name of a hundred and fifty pixels").get());
    }
    return S_OK;
  }

  std::u16string name;
  double minimum = 0, maximum = 0;
  bool empty = false;
  std::vector<HostPointRecord> points;
  Ref<IHostSpatialReference> reference;
  std::vector<double> widths;  // of the drawing extents, in map units
  std::function<void(IHostCancelTracker*)> onDraw;

 private:
  Ref<IHostSimpleMarkerSymbol> marker_;
  Ref<IHostTextSymbol> text_;
};

class Events final : public com::Object<Events, IHostActiveViewEvents> {
 public:
  // Words in the order of the events, each with a blank after it; tests clear it before the steps
  // that they look at.
  std::string text;
  HRESULT ContentsChanged() override {
    text += "contents ";
    return S_OK;
  }
  HRESULT ContentsCleared() override {
    text += "cleared ";
    return S_OK;
  }
  HRESULT ItemAdded(VARIANT Item) override {
    text += "added ";
    return S_OK;
  }
  HRESULT ItemDeleted(VARIANT Item) override {
    text += "deleted ";
    return S_OK;
  }
  HRESULT ItemReordered(VARIANT, int32_t Index) override {
    text += "moved ";
    return S_OK;
  }
  HRESULT SelectionChanged() override {
    text += "selection ";
    return S_OK;
  }
  HRESULT Reserved1() override { return S_OK; }
  HRESULT Reserved2() override { return S_OK; }
  HRESULT ItemDrawn(int16_t Index, IHostDisplay* Display, HostDrawPhase Phase) override {
    uint32_t dc = 0;
    EXPECT_EQ(Display->get_hDC(&dc), S_OK);
    EXPECT_NE(dc, 0u);
    // Index of the layer, a colon and the phase, as in "2:1".
    text += std::to_string(Index) + ":" + std::to_string(Phase) + " ";
    return S_OK;
  }
  HRESULT FocusMapChanged() override { return S_OK; }
  HRESULT SpatialReferenceChanged() override {
    text += "reference ";
    return S_OK;
  }
};

// A map in a window of 400 x 300 pixels, one map unit each.
class MapTest : public ::testing::Test {
 protected:
  MapTest() {
    map = New<IHostMap>(CLSID_HostMap);
    view = map.As<IHostMapView>();
    events = com::Make<Events>();
    EXPECT_EQ(com::AdviseWeakly(map, events, IHostActiveViewEvents::iid, &cookie), S_OK);
  }
  // The index of 100 is beyond the layers there are, and puts the new one at the end.
  Ref<PointLayer> AddLayer(uint32_t colour = 0, const char16_t* name = u"") {
    const Ref<PointLayer> layer = com::Make<PointLayer>(colour);
    layer->name = name;
    // The points run from x = -200 to 638.5 and so pass both edges of the window. As 97 and 300
    // have no common divisor, the 40 heights all differ: 0.25, 97.25, 194.25, 291.25, 88.25 and so
    // on.
    for (int i = 0; i < 40; ++i) layer->points.push_back({-200.0 + i * 21.5, i * 97 % 300 + 0.25});
    EXPECT_EQ(map->AddLayer(layer, 100), S_OK);
    return layer;
  }
  // Layers are added before this, and the extent is set before the window gets the map, so that
  // the first picture already has one unit to a pixel.
  void Open() {
    EXPECT_TRUE(window.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {100, 50, 500, 350}}));
    const Ref<IHostEnvelope> extent = New<IHostEnvelope>(CLSID_HostEnvelope);
    extent->PutCoords(0, 0, 400, 300);
    EXPECT_EQ(view->put_Extent(extent), S_OK);
    window.SetMap(view);
    driver.Idle();
  }
  // Reads the desktop where the window stands, not the map's own caches. So figures and windows
  // lying over the map are in it too.
  std::vector<uint32_t> Screen() const {
    const ui::Bitmap& desktop = *ui::GetBitmap(ui::DesktopBitmap());
    std::vector<uint32_t> pixels;
    for (int y = 50; y < 350; ++y) pixels.insert(pixels.end(), desktop.Row(y) + 100, desktop.Row(y) + 500);
    return pixels;
  }

  ui::Driver driver;
  Ref<IHostMap> map;
  Ref<IHostMapView> view;
  Ref<Events> events;
  uint32_t cookie = 0;
  Ref<IHostTool> tool;
  // The window asks for the tool through this function, so a test can set one after Open. Declared
  // last, the window is destroyed before the map and the tool, and the driver goes last of all.
  MapWindow window{{.tool = [this] { return tool; }}};
};

}  // namespace

// Repainting strips and panning there and back must give the very pixels of a picture drawn in one
// go.
TEST_F(MapTest, PiecesJoinWithoutASeam) {
  AddLayer(0x0000FF);
  // The second layer is shifted by 9 and mirrored, so its labels cross those of the first, and a
  // piece drawn in the wrong order would show.
  for (HostPointRecord& at : AddLayer(0xFF0000)->points) {
    at.x += 9;
    at.y = 300 - at.y;
  }
  Open();
  const std::vector<uint32_t> atOnce = Screen();
  for (int x = 0; x < 400; x += 100) {
    const Ref<IHostEnvelope> strip = New<IHostEnvelope>(CLSID_HostEnvelope);
    strip->PutCoords(x, 0, x + 30, 300);
    view->PartialRefresh(hostDrawGeography, strip);
    driver.Idle();
  }
  EXPECT_EQ(Screen(), atOnce);
  // The steps add up to nothing: 37 - 37 + 12 - 12 across and -45 + 45 down.
  for (const ui::Point by : {ui::Point{37, 0}, {-37, 0}, {12, -45}, {-12, 45}}) {
    view->Pan(by.x, by.y);
    driver.Idle();
  }
  EXPECT_EQ(Screen(), atOnce);
}

// Far from the origin, as deep as the wheel goes, the picture is finished once and found again.
TEST_F(MapTest, TheWheelGoesInAndOut) {
  AddLayer();
  Open();
  const Ref<IHostEnvelope> place = New<IHostEnvelope>(CLSID_HostEnvelope);
  place->PutCoords(500000, 5300000, 500400, 5300300);
  EXPECT_EQ(view->put_Extent(place), S_OK);
  driver.Idle();
  const auto width = [&] {
    Ref<IHostEnvelope> extent;
    double value = 0;
    view->get_Extent(extent.Out());
    extent->get_Width(&value);
    return value;
  };
  driver.Wheel(window.hwnd(), {200, 150}, 2);
  // A notch is a factor of 1.5, so two of them make 2.25.
  EXPECT_NEAR(width(), 400 / 2.25, 1e-6);
  driver.Wheel(window.hwnd(), {200, 150}, -2);
  EXPECT_NEAR(width(), 400, 1e-6);
  for (int i = 0; i < 20; ++i) driver.Wheel(window.hwnd(), {200, 150}, 3);
  // 60 notches would shrink 400 units to about 1e-8. The zoom has to stop before that, where
  // coordinates of this size can still be told apart.
  EXPECT_GT(width(), 1e-6);
  for (int i = 0; i < 40; ++i) driver.Wheel(window.hwnd(), {200, 150}, -3);
  EXPECT_LT(width(), 1e10);
}

TEST(StaleArea, IsCutIntoBands) {
  ui::Region stale(ui::Rect{10, 0, 90, 20});
  const ui::Rect frame{0, 0, 100, 50};
  EXPECT_EQ(StalePieces(stale, frame, 1), (std::vector<ui::Rect>{{10, 0, 90, 20}}));
  // The frame of 100 is cut at 25, 50 and 75, and each band is clipped to the stale part. That
  // leaves 15 columns at either end.
  EXPECT_EQ(StalePieces(stale, frame, 4),
            (std::vector<ui::Rect>{{10, 0, 25, 20}, {25, 0, 50, 20}, {50, 0, 75, 20}, {75, 0, 90, 20}}));
}

TEST_F(MapTest, APanDrawsOnlyWhatComesFree) {
  const Ref<PointLayer> layer = AddLayer();
  // Without points there are no labels, and the widths below show the plain margin of 64 pixels on
  // each side.
  layer->points.clear();
  Open();
  layer->widths.clear();
  view->Pan(100, 0);
  driver.Idle();
  // The pan uncovers 100 columns, and one drawing of 100 + 128 = 228 units fills them. A second
  // entry would mean that more was drawn than needed.
  EXPECT_EQ(layer->widths, std::vector<double>{100 + 2 * 64});
  layer->widths.clear();
  ui::MoveWindow(window.hwnd(), {100, 50, 530, 350});
  driver.Idle();
  // 30 pixels more in width are split into 15 on each side, each drawn as a piece of its own.
  EXPECT_EQ(layer->widths, std::vector<double>(2, 15 + 2 * 64)) << "the middle stays";
}

// However a border is dragged, the map comes back to where it was.
TEST_F(MapTest, ANewSizeKeepsTheMiddle) {
  AddLayer();
  Open();
  const auto centre = [&] {
    Ref<IHostEnvelope> extent;
    double x0, y0, x1, y1;
    view->get_Extent(extent.Out());
    extent->QueryCoords(&x0, &y0, &x1, &y1);
    return std::pair((x0 + x1) / 2, (y0 + y1) / 2);
  };
  const auto before = centre();
  // 300 sizes one after another, with the height following the width. Every other one is odd and
  // puts the middle on half a pixel; such halves must not add up.
  for (int width = 400; width > 100; --width)
    ui::MoveWindow(window.hwnd(), {100, 50, 100 + width, 50 + width});
  EXPECT_NEAR(centre().first, before.first, 0.51);
  EXPECT_NEAR(centre().second, before.second, 0.51);
  ui::MoveWindow(window.hwnd(), {100, 50, 500, 350});
  // Exactly equal, not just near: the way back to the first size leaves no rounding behind.
  EXPECT_EQ(centre(), before);
}

TEST_F(MapTest, InputStopsADrawingThatGoesOnAfterIt) {
  const Ref<PointLayer> layer = AddLayer();
  int stopped = 0, completed = 0;
  layer->onDraw = [&](IHostCancelTracker* tracker) {
    // The first drawing is the one to be stopped. Those after it are only counted.
    if (stopped) return (void)++completed;
    // A notch of the wheel over the middle of the window, since (300, 200) on the desktop is (200,
    // 150) in it. The loop below ends only when the tracker notices this input.
    ui::InjectInput({.kind = ui::Input::kWheel, .point = {300, 200}, .distance = 120});
    VARIANT_BOOL goesOn = VARIANT_TRUE;
    while (goesOn) tracker->Continue(&goesOn);
    const auto own = New<IHostCancelTracker>(CLSID_HostCancelTracker);  // as who draws links makes it
    EXPECT_EQ(own->Continue(&goesOn), S_OK);
    EXPECT_FALSE(goesOn);
    ++stopped;
  };
  Open();
  // The drawing was broken off once, and after the wheel's zoom another one ran to its end.
  EXPECT_EQ(stopped, 1);
  EXPECT_GT(completed, 0);
  Ref<IHostEnvelope> extent;
  double width = 0;
  view->get_Extent(extent.Out());
  extent->get_Width(&width);
  EXPECT_NEAR(width, 400 / 1.5, 1);  // the wheel did its work
}

TEST_F(MapTest, TakesTheReferenceOfTheFirstLayerThatKnowsIts) {
  const auto unknown = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  const Ref<IHostSpatialReference> utm = Reference(32633);
  // The pairs go to one map in turn. The unknown system is taken for want of a better one and
  // gives way to the first known one, which neither another unknown nor 4326 replaces.
  for (const auto& [ofLayer, ofMap] :
       {std::pair{unknown, unknown}, {utm, utm}, {unknown, utm}, {Reference(4326), utm}}) {
    const Ref<PointLayer> layer = com::Make<PointLayer>(0);
    Ref<IHostSpatialReference> taken;
    layer->reference = ofLayer;
    EXPECT_EQ(map->AddLayer(layer, 0), S_OK);
    EXPECT_EQ(map->get_SpatialReference(taken.Out()), S_OK);
    EXPECT_TRUE(com::SameObject(taken, ofMap));
  }
}

TEST_F(MapTest, TheFirstDataOfEmptyLayersIsSeen) {
  const Ref<PointLayer> layer = com::Make<PointLayer>(0u);
  layer->empty = true;
  ASSERT_EQ(map->AddLayer(layer, 0), S_OK);
  // Refreshes before it reads, since the data may have come into the layer after the map last
  // looked.
  const auto width = [&] {
    Ref<IHostEnvelope> extent;
    double units = 0;
    EXPECT_EQ(view->Refresh(), S_OK);
    EXPECT_EQ(view->get_Extent(extent.Out()), S_OK);
    extent->get_Width(&units);
    return units;
  };
  EXPECT_FALSE(width() > 0);
  EXPECT_EQ(view->Zoom(2, 10, 10), S_OK);  // who looks around there hasn't chosen a place
  layer->empty = false;
  // Once the layer has data, the extent takes in its 400 units, in spite of the zoom before.
  EXPECT_GE(width(), 400);
  const Ref<IHostEnvelope> chosen = New<IHostEnvelope>(CLSID_HostEnvelope);
  chosen->PutCoords(0, 0, 40, 30);
  EXPECT_EQ(view->put_Extent(chosen), S_OK);
  // A place set by put_Extent stays through the refresh; the map doesn't go back to all of the
  // data.
  EXPECT_LT(width(), 100);
}

// A has no limits, B shows from 5000 upwards and C up to 20000. Both limits belong to the range,
// which the scales of 5000 and 20001 try out.
TEST_F(MapTest, LayersShowInTheirScaleRange) {
  AddLayer(0, u"A");
  AddLayer(0, u"B")->maximum = 5000;
  AddLayer(0, u"C")->minimum = 20000;
  const auto drawnAt = [&](double scale) {
    Sheet sheet(100, 100);
    sheet.transformation()->put_MapScale(scale);
    Ref<IHostEnvelope> extent;
    sheet.transformation()->get_VisibleBounds(extent.Out());
    const HostDeviceRect frame{0, 0, 100, 100};
    // Adding the layers has left its own words in the text.
    events->text.clear();
    EXPECT_EQ(view->Output(sheet.DC(), 0, &frame, extent, nullptr), S_OK);
    return events->text;
  };
  // C has index 2 and A index 0: layers are drawn from the last to the first, so that index 0 ends
  // up on top. The closing -1 is a phase of the map itself, with no layer.
  EXPECT_EQ(drawnAt(2000), "2:1 0:1 -1:4 ");
  EXPECT_EQ(drawnAt(5000), "2:1 1:1 0:1 -1:4 ");
  EXPECT_EQ(drawnAt(20000), "2:1 1:1 0:1 -1:4 ");
  EXPECT_EQ(drawnAt(20001), "1:1 0:1 -1:4 ");
}

TEST_F(MapTest, TellsWhatHappensToItsLayers) {
  const Ref<PointLayer> layer = com::Make<PointLayer>(0u);
  layer->reference = Reference(32633);
  EXPECT_EQ(map->AddLayer(layer, 0), S_OK);
  // The map takes over the reference before it tells of the new layer.
  EXPECT_EQ(events->text, "reference added contents ");
  EXPECT_EQ(map->AddLayer(layer, 0), E_INVALIDARG);
  AddLayer();
  events->text.clear();
  EXPECT_EQ(map->MoveLayer(layer, 1), S_OK);
  EXPECT_EQ(map->DeleteLayer(layer), S_OK);
  EXPECT_EQ(map->ClearLayers(), S_OK);
  // One layer is left after the deletion, so ClearLayers reports one more deleted before the
  // cleared.
  EXPECT_EQ(events->text, "moved deleted contents deleted cleared ");
  Ref<IHostEnvelope> extent;
  VARIANT_BOOL empty = VARIANT_FALSE;
  view->get_Extent(extent.Out());
  extent->get_IsEmpty(&empty);
  EXPECT_TRUE(empty);

  const Ref<IHostIdentifier> kind = New<IHostIdentifier>(CLSID_HostIdentifier);
  // The kind of layer is asked for by the text of its interface id. There are no layers, which is
  // an empty enumeration and no failure.
  kind->put_Value(Variant(com::GuidText(IHostGroupLayer::iid)));
  Ref<IHostEnumLayer> layers;
  Ref<IHostLayer> found;
  EXPECT_EQ(map->get_Layers(kind, VARIANT_TRUE, layers.Out()), S_OK);
  EXPECT_EQ(layers->Next(found.Out()), S_FALSE);
}

// Draws a line over the whole map, as tools do.
class Figure final : public com::Object<Figure, IHostTool> {
 public:
  HRESULT FinalConstruct(IHostScreenDisplay* display) {
    line = New<IHostFeedback>(CLSID_HostLineFeedback);
    line->putref_Display(display);
    line->Start(NewPoint(10, 10));
    return S_OK;
  }
  HRESULT get_Cursor(uint32_t*) override { return S_OK; }
  HRESULT OnMouseDown(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) override {
    // Window rows run down and map units up. With 300 rows of one unit, row 40 is 260 on the map.
    return line->MoveTo(NewPoint(X, 300 - Y));
  }
  HRESULT OnMouseUp(int32_t, int32_t, int32_t X, int32_t Y) override {
    ++released;
    releasedAt = {X, Y};
    return S_OK;
  }
  HRESULT OnDblClick() override { return S_OK; }
  HRESULT OnKeyDown(int32_t, int32_t) override { return S_OK; }
  HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  // The line lies over the map's picture, so it has to be drawn again whenever the window repaints
  // beneath it.
  HRESULT Refresh(uint32_t hDC) override { return line->Refresh(hDC); }
  // Takes the line off the screen; nobody wants its geometry, hence the null.
  HRESULT Deactivate(VARIANT_BOOL*) override { return line->Stop(nullptr); }
  Ref<IHostFeedback> line;
  int released = 0;
  ui::Point releasedAt;
};

// A pane's cross and a list in a dialog close on the press; the release falls on the map.
TEST_F(MapTest, ToolsGetOnlyReleasesOfTheirPresses) {
  AddLayer();
  Open();
  Ref<IHostScreenDisplay> display;
  view->get_ScreenDisplay(display.Out());
  const Ref<Figure> figure = com::Make<Figure>(display);
  tool = figure;
  ui::Window pane;
  for (const ui::UINT button : {ui::VK_LBUTTON, ui::VK_RBUTTON}) {
    pane.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {200, 100, 400, 300}});
    // The press goes to the pane at (250, 150) on the desktop. Once the pane is gone, the release
    // at the same place meets the map, which has seen no press.
    driver.Press(pane.hwnd(), {50, 50}, button);
    pane.Destroy();
    driver.Release(button);
    EXPECT_EQ(figure->released, 0) << button;
  }
  driver.Click(window.hwnd(), {150, 100});
  EXPECT_EQ(figure->released, 1);
  driver.DoubleClick(window.hwnd(), {150, 100});
  // A double click has two releases, which makes three with the click before.
  EXPECT_EQ(figure->released, 3);
  // The line has to leave the display before the tool is let go.
  tool->Deactivate(nullptr);
  tool.Reset();
}

// Else a box is dragged from the click to the dialog's button.
TEST_F(MapTest, AClickThatBringsUpADialogEndsWhereItWas) {
  struct Form final : ui::Window {
    // Destroyed here, while OnMessage is still this class's own; in the destructor of the base it
    // would no longer be called.
    ~Form() override { Destroy(); }
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
      // The flag is set before the box opens, so a second loss of focus while it is open doesn't
      // bring up another.
      if (message == ui::WM_KILLFOCUS && !std::exchange(asked, true))
        ui::MessageBox(hwnd(), u"There is no such point.", u"Survey");
      return Next(message, wParam, lParam);
    }
    bool asked = false;
  } form;
  AddLayer();
  Open();
  Ref<IHostScreenDisplay> display;
  view->get_ScreenDisplay(display.Out());
  const Ref<Figure> figure = com::Make<Figure>(display);
  tool = figure;
  form.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {600, 100, 800, 300}});
  ui::SetFocus(form.hwnd());
  // Has to be arranged beforehand, because the click below doesn't return until the box is closed.
  driver.Next([&] { driver.Click(ui::IDOK); });
  // The press takes the focus from the form, which opens its box in the middle of the click.
  driver.Click(window.hwnd(), {150, 100});
  EXPECT_EQ(figure->released, 1);
  // The tool gets the place of the click, not that of the button in the box, and the capture is
  // free again.
  EXPECT_EQ(figure->releasedAt, (ui::Point{150, 100}));
  EXPECT_EQ(ui::GetCapture(), 0u);
  tool->Deactivate(nullptr);
  tool.Reset();
}

// Somebody turns to another program in the middle of a drag, and lets the button go there.
TEST_F(MapTest, ADragEndsWithTheCapture) {
  AddLayer();
  Open();
  const std::vector<uint32_t> before = Screen();
  Ref<IHostScreenDisplay> display;
  view->get_ScreenDisplay(display.Out());
  const Ref<Figure> figure = com::Make<Figure>(display);
  tool = figure;
  driver.Press(window.hwnd(), {100, 100});
  driver.Press(window.hwnd(), {100, 100}, ui::VK_RBUTTON);
  driver.Release(ui::VK_RBUTTON);
  EXPECT_EQ(figure->released, 1) << "the left button is still held";
  // The window loses the mouse while the left button is down, and the tool gets the release that
  // it would otherwise wait for.
  ui::ReleaseCapture();
  EXPECT_EQ(figure->released, 2);
  driver.Release();
  EXPECT_EQ(figure->released, 2) << "once a press";

  // The drag with the middle button has to end with the capture as well, or the move to 150 would
  // shift the map.
  driver.Press(window.hwnd(), {100, 100}, ui::VK_MBUTTON);
  ui::ReleaseCapture();
  driver.MoveTo(window.hwnd(), {150, 100});
  // The move also drew the tool's line, which has to go before the picture is compared.
  tool->Deactivate(nullptr);
  EXPECT_EQ(Screen(), before) << "the map stays";
  driver.Release(ui::VK_MBUTTON);
  tool.Reset();
}

TEST_F(MapTest, FiguresOutliveWindowsAboveTheMap) {
  AddLayer();
  Open();
  const std::vector<uint32_t> plain = Screen();
  Ref<IHostScreenDisplay> display;
  view->get_ScreenDisplay(display.Out());
  const Ref<Figure> figure = com::Make<Figure>(display);
  tool = figure;
  // The line now runs from (10, 10) to (350, 260) on the map, right under the place where the
  // dialog will open.
  driver.MoveTo(window.hwnd(), {350, 40});
  const std::vector<uint32_t> withFigure = Screen();
  EXPECT_NE(withFigure, plain);

  ui::Window dialog;
  dialog.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {200, 100, 400, 300}});
  driver.Idle();
  // The move uncovers one part of the line and the closing the rest, and both times it has to be
  // put back.
  ui::MoveWindow(dialog.hwnd(), {250, 120, 450, 320});
  driver.Idle();
  dialog.Destroy();
  driver.Idle();
  EXPECT_EQ(Screen(), withFigure);
  tool->Deactivate(nullptr);
  EXPECT_EQ(Screen(), plain);
  tool.Reset();
}

// The layer's drawing takes away the layers, the window's map and the last references of the test.
// The map must hold on to what it needs until the drawing has returned.
TEST_F(MapTest, LayersMayGoWhileTheyAreDrawn) {
  const Ref<PointLayer> first = AddLayer(), second = AddLayer();
  second->onDraw = [&](IHostCancelTracker*) {
    if (second->widths.size() > 1) return;
    map->ClearLayers();
    window.SetMap(nullptr);
    map.Reset();
    view.Reset();
  };
  Open();
  EXPECT_EQ(second->widths.size(), 1u);
  // The second layer has the higher index and is drawn first. The drawing stops after it, so the
  // first layer is never asked.
  EXPECT_TRUE(first->widths.empty());
}

}  // namespace map::testing
