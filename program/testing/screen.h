// What stands on the screen, as pictures and as text, and where two of them differ.
#pragma once

#include <set>
#include <sstream>
#include <string>
#include <tuple>
#include <vector>

#include "common/controls/testing/grid_text.h"
#include "os/text.h"
#include "ui/controls/controls.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tree_view.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/drawing/picture.h"

namespace program::oracles {

using Lines = std::set<std::string>;

inline std::string Difference(const Lines& here, const Lines& there) {
  constexpr int kMost = 8;
  std::string text;
  for (const auto& [some, others, sign] : {std::tuple{&here, &there, "< "}, {&there, &here, "> "}}) {
    int count = 0;
    for (const std::string& line : *some) {
      if (!others->contains(line) && ++count <= kMost) text += "\n  " + (sign + line);
    }
  }
  return text;
}

inline std::vector<uint32_t> Screen() {
  const ui::Bitmap& screen = *ui::GetBitmap(ui::DesktopBitmap());
  const ui::Rect area = ui::GetWorkArea();
  std::vector<uint32_t> pixels;
  for (int y = 0; y < area.bottom; ++y)
    pixels.insert(pixels.end(), screen.Row(y), screen.Row(y) + area.right);
  return pixels;
}

// Where a person may have selected something else.
inline bool IsList(ui::HWND window) {
  const auto* host = ui::FindHandler<ui::ControlHost>(window);
  return ui::FindHandler<ui::ListView>(window) || (host && com::Query<IUltraGrid>(host->control()));
}

// Of the screen, around all pixels of a window that differ; empty: none does. Others may lie above it, such
// as the computation log.
inline ui::Rect DifferentPart(const std::vector<uint32_t>& before, const std::vector<uint32_t>& after,
                              ui::HWND window) {
  const ui::Rect area = ui::GetWorkArea(), seen = ui::GetWindowRect(window).Intersect(area);
  ui::Rect part;
  for (int y = seen.top; y < seen.bottom; ++y) {
    for (int x = seen.left; x < seen.right; ++x) {
      const std::size_t pixel = static_cast<std::size_t>(y) * static_cast<std::size_t>(area.right) + x;
      if (before[pixel] == after[pixel]) continue;
      ui::HWND at = ui::WindowFromPoint({x, y});
      if (ui::GetFirstChild(at)) continue;  // a label: bold beside the field that was used last
      // A long text may be scrolled, and the text of a check box is its label.
      if (ui::SendMessage(at, ui::WM_GETDLGCODE) & (ui::DLGC_HASSETSEL | ui::DLGC_BUTTON)) continue;
      while (at && at != window && !IsList(at)) at = ui::GetParent(at);
      if (at == window && !IsList(at)) part = part.Union({x, y, x + 1, y + 1});
    }
  }
  return part;
}
inline std::string TextOf(const ui::Rect& part) {
  std::string text;
  for (const int side : {part.left, part.top, part.right, part.bottom}) text += " " + std::to_string(side);
  return text;
}

// Open rows of a tree.
inline void Read(const ui::TreeView& tree, ui::TreeItem parent, const std::string& place, Lines* lines) {
  for (const ui::TreeItem item : tree.Children(parent)) {
    const std::string at = place + " / " + os::ToUtf8(tree.Get(item).text);
    lines->insert(at);
    if (tree.IsExpanded(item)) Read(tree, item, at, lines);
  }
}

// What stands in a form, control by control.
inline void Read(ui::HWND window, const std::string& place, Lines* lines) {
  for (const ui::HWND child : ui::ChildWindows(window)) {
    if (!ui::IsWindowVisible(child)) continue;
    const std::string at = place + TextOf(ui::GetRectInParent(child));
    lines->insert(at + (ui::IsReachable(child) ? ": " : " (off): ") + os::ToUtf8(ui::GetWindowText(child)) +
                  (ui::IsChecked(child) ? " [x]" : ""));
    if (const auto* tree = ui::FindHandler<ui::TreeView>(child)) {
      Read(*tree, 0, at, lines);
    } else if (!IsList(child)) {
      Read(child, at + " /", lines);
    } else if (const auto* list = ui::FindHandler<ui::ListView>(child)) {
      for (int row = 0; row < list->RowCount(); ++row) {
        std::string text = at + ":";
        for (int column = 0; column < list->ColumnCount(); ++column)
          text += " " + os::ToUtf8(list->Text(row, column));
        lines->insert(text);
      }
    } else {
      const auto grid = com::Query<IUltraGrid>(ui::FindHandler<ui::ControlHost>(child)->control());
      std::istringstream rows(gridworks::testing::TextOf(grid));
      int32_t index = 0;
      for (std::string text; std::getline(rows, text); ++index) {
        com::Ref<IGridRow> row;
        GridRowState state = rsInSync;
        if (SUCCEEDED(grid->get_Row(index, row.Out())) && row) row->get_State(&state);
        if (state != rsNew) lines->insert(at + ": " + text);  // else its star says that it isn't stored
      }
    }
  }
}

}  // namespace program::oracles
