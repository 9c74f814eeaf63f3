// The map editor with a layer of the example's surveys.
#pragma once

#include "com/persist.h"
#include "host/map_window/map_editor.h"
#include "layerhost/testing/map_data.h"
#include "ui/controls/tree_view.h"
#include "ui/windows/driver.h"

namespace layerhost::testing {

// A running editor on top of MapData, for tests that look at pixels, the contents tree or the
// document. The dataset is added by name, so the editor makes the layer itself; Layer() finds it
// at index 0 as long as nothing is put above it.
struct EditedMap : MapData {
  EditedMap() {
    Ref<IHostName> name;
    EXPECT_EQ(editor.Start(), S_OK);
    EXPECT_EQ(dataset->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(editor.AddData(name), S_OK);
    driver.Idle();
  }
  // Runs before the members and the dataset of the base are destroyed, so the editor stops while
  // its data is still there.
  ~EditedMap() override { editor.Stop(); }

  // How many points of the survey stand on the screen.
  int Shown() {
    driver.Idle();
    Ref<IHostScreenDisplay> display;
    Ref<IHostDisplayTransformation> transformation;
    editor.application().get_Display(display.Out());
    display->get_DisplayTransformation(transformation.Out());
    const ui::Rect window = ui::GetWindowRect(editor.mapWindow());
    int count = 0;
    // The places where MapData puts its points: survey A at y 20, survey B at y 60.
    for (const auto& [x, y] : {std::pair{20, 20}, {100, 20}, {180, 20}, {20, 60}, {100, 60}, {180, 60}}) {
      ui::Point at;
      transformation->FromMapPoint(geodb::testing::NewPoint(x, y), &at.x, &at.y);
      // FromMapPoint answers relative to the map window, but the bitmap is of the whole desktop,
      // so the window's corner is added.
      const ui::Color pixel = ui::GetBitmap(ui::DesktopBitmap())->Row(window.top + at.y)[window.left + at.x];
      // The mask drops the top byte. Whatever isn't pure white counts, so a window that covers the
      // map would count as points too.
      count += (pixel & 0xFFFFFF) != 0xFFFFFF;
    }
    return count;
  }
  Ref<ISurveyLayer> Layer() {
    Ref<IHostLayer> layer;
    // After AddLost or AddLostTrees this is the lost copy, since they insert at index 0.
    EXPECT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
    return layer.As<ISurveyLayer>();
  }
  // A copy on top that doesn't find its data, as in a document that is opened in another folder.
  Ref<IHostLayer> AddLost(const Ref<IHostLayer>& layer) {
    const Ref<IStream> stream = com::NewMemoryStream();
    Ref<IHostLayer> read;
    // Must be set before writing, so that the stored path is relative to the case's folder. The
    // copy is read while the process works in another folder and so misses the data.
    layer.As<IHostDataLayer>()->put_RelativeBase(
        String((com::testing::CaseFolder() / u"a.bwmap").text()).get());
    EXPECT_EQ(com::WriteObject(stream, layer), S_OK);
    // Writing leaves the position at the end; reading has to start at the first byte.
    stream->Seek(0, STREAM_SEEK_SET, nullptr);
    EXPECT_EQ(com::ReadObject(stream, &read), S_OK);
    EXPECT_EQ(editor.application().document().map()->AddLayer(read, 0), S_OK);
    EXPECT_FALSE(IsValid(read));
    return read;
  }
  static bool IsValid(const Ref<IHostLayer>& layer) {
    // Starts as false, so a call that sets nothing counts as not valid.
    VARIANT_BOOL valid = VARIANT_FALSE;
    layer->get_Valid(&valid);
    return valid != VARIANT_FALSE;
  }
  // Features beside the surveys.
  Ref<IHostLayer> AddLostTrees() {
    // This layer never gets onto the map itself; it just serves to write the lost copy.
    const auto features = New<IHostRenderedFeatureLayer>(CLSID_HostFeatureLayer);
    features->putref_FeatureClass(
        geodb::testing::NewTable(workspace, u"Trees", hostGeometryPoint).As<IHostFeatureClass>());
    return AddLost(features.As<IHostLayer>());
  }
  ui::TreeView* Contents() {
    ui::TreeView* found = nullptr;
    // Goes down through all child windows, and the last tree with rows wins; null if there is
    // none. It is a std::function because the lambda calls itself.
    std::function<void(ui::HWND)> search = [&](ui::HWND window) {
      for (const ui::HWND child : ui::ChildWindows(window)) {
        auto* tree = ui::FindHandler<ui::TreeView>(child);
        if (tree && !tree->Children(0).empty()) found = tree;  // the identify window's is empty
        search(child);
      }
    };
    search(editor.hwnd());
    return found;
  }
  // "[x] Demo([x] Points)"; legends are left out.
  std::u16string Listed(ui::TreeItem parent = 0) {
    std::u16string text;
    for (const ui::TreeItem item : Contents()->Children(parent)) {
      const ui::TreeView::Fields row = Contents()->Get(item);
      // Skipping a row skips what is below it as well.
      if (!row.stateImage) continue;
      text +=
          (text.empty() ? u"" : u" ") + std::u16string(row.stateImage == 2 ? u"[x] " : u"[ ] ") + row.text;
      // Neighbours are parted by a space and children follow in brackets: a checked Demo over an
      // unchecked Points gives "[x] Demo([ ] Points)".
      if (const std::u16string below = Listed(item); !below.empty()) text += u"(" + below + u")";
    }
    return text;
  }

  // Declared before the editor, so it is made first and outlives it.
  ui::Driver driver;
  host::MapEditor editor;
};

}  // namespace layerhost::testing
