// The map editor with a layer of the example's surveys.
#pragma once

#include "host/map_window/map_editor.h"
#include "layerhost/testing/map_data.h"
#include "ui/controls/tree_view.h"
#include "ui/windows/driver.h"

namespace layerhost::testing {

struct EditedMap : MapData {
  EditedMap() {
    Ref<IHostName> name;
    EXPECT_EQ(editor.Start(), S_OK);
    EXPECT_EQ(dataset->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(editor.AddData(name), S_OK);
    driver.Idle();
  }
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
    for (const auto& [x, y] : {std::pair{20, 20}, {100, 20}, {180, 20}, {20, 60}, {100, 60}, {180, 60}}) {
      ui::Point at;
      transformation->FromMapPoint(geodb::testing::NewPoint(x, y), &at.x, &at.y);
      const ui::Color pixel = ui::GetBitmap(ui::DesktopBitmap())->Row(window.top + at.y)[window.left + at.x];
      count += (pixel & 0xFFFFFF) != 0xFFFFFF;
    }
    return count;
  }
  Ref<ISurveyLayer> Layer() {
    Ref<IHostLayer> layer;
    EXPECT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
    return layer.As<ISurveyLayer>();
  }
  ui::TreeView* Contents() {
    ui::TreeView* found = nullptr;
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
      if (!row.stateImage) continue;
      text +=
          (text.empty() ? u"" : u" ") + std::u16string(row.stateImage == 2 ? u"[x] " : u"[ ] ") + row.text;
      if (const std::u16string below = Listed(item); !below.empty()) text += u"(" + below + u")";
    }
    return text;
  }

  ui::Driver driver;
  host::MapEditor editor;
};

}  // namespace layerhost::testing
