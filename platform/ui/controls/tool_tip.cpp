/*
 * Shows a short text near the mouse after it has rested on a registered window or part. A Watch on
 * each window passes mouse messages to Inside, where MouseAt finds the tool, Leave ends the tip
 * and Show puts it up through the one TipWindow. A single timer serves both the wait before
 * showing and the time on screen. The shared state is current, the tool last met, and said, its
 * text then; a mouse move that changes neither is ignored.
 */
#include "ui/controls/tool_tip.h"

#include "ui/controls/control.h"

namespace ui {

namespace {

constexpr int kRestMs = 500;
constexpr int kShownMs = 8000;
constexpr int kMaxWidth = 320;

class TipWindow final : public Window {
 public:
  // Destroyed here, while this class's OnMessage and text_ still exist.
  ~TipWindow() override { Destroy(); }

  void Show(std::u16string text, Point mouse) {
    text_ = std::move(text);
    if (!hwnd()) {
      Create(
          {.style = WS_POPUP, .exStyle = WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_TRANSPARENT, .parent = 0});
    }
    Rect area = GetWorkArea();
    Rect fitted{0, 0, kMaxWidth, 0};
    ClientDC dc(hwnd());
    DrawText(dc, text_, fitted, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX | DT_EXPANDTABS);
    Rect place = Rect::At({mouse.x, mouse.y + 20}, {fitted.Width() + 10, fitted.Height() + 6});
    // Where it would pass the lower end of the work area, it goes above the mouse: with the mouse
    // at 1000 its bottom becomes 996.
    if (place.bottom > area.bottom) place = place.Offset(0, mouse.y - 4 - place.bottom);
    // A tip from 950 to 1050 in an area from 0 to 1000 moves by -50. If it is wider than the area,
    // the left edge wins.
    place = place.Offset(std::max(area.left - place.left, std::min(0, area.right - place.right)), 0);
    SetWindowPos(hwnd(), HWND_TOPMOST, place, SWP_NOACTIVATE | SWP_SHOWWINDOW);
    InvalidateRect(hwnd());
  }

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    if (message == WM_NCHITTEST) return HTTRANSPARENT;
    if (message != WM_PAINT) return Next(message, wParam, lParam);
    PaintDC dc(hwnd());
    Canvas canvas(dc);
    const Rect box = GetClientRect(hwnd());
    canvas.Fill(box, GetSysColor(COLOR_INFOBK));
    canvas.Frame(box, GetSysColor(COLOR_CONTROLBORDER));
    canvas.TextColor(GetSysColor(COLOR_INFOTEXT));
    canvas.Text(text_, {box.left + 5, box.top + 3, box.right - 4, box.bottom},
                DT_WORDBREAK | DT_NOPREFIX | DT_EXPANDTABS);
    return 0;
  }

  std::u16string text_;
};

}  // namespace

struct ToolTip::Inside {
  struct Tool {
    HWND window;
    int id;
    Rect part;  // empty: the whole window
    Text text;
  };

  // Watches the mouse of one window.
  class Watch final : public Window {
   public:
    Watch(Inside& inside, HWND window) : inside_(inside) { Attach(window); }

   private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
      if (message == WM_MOUSEMOVE) {
        inside_.MouseAt(hwnd(), UnpackPoint(lParam));
      } else if (message == WM_MOUSELEAVE) {
        // It comes late: the mouse may rest on another window of ours already.
        if (inside_.current.first == hwnd()) inside_.Leave(false);
      } else if (message == WM_DESTROY || message == WM_KEYDOWN ||
                 (message > WM_MOUSEMOVE && message <= WM_MOUSELAST)) {
        inside_.Leave(true);
      }
      return Next(message, wParam, lParam);
    }
    Inside& inside_;
  };

  Tool* Find(HWND window, int id) {
    auto found = std::find_if(tools.begin(), tools.end(),
                              [&](const Tool& tool) { return tool.window == window && tool.id == id; });
    return found == tools.end() ? nullptr : &*found;
  }

  void MouseAt(HWND window, Point at) {
    Tool* under = nullptr;
    // There is no break: where parts overlap, the tool added last wins.
    for (Tool& tool : tools) {
      if (tool.window == window && (tool.part.Empty() || tool.part.Contains(at))) under = &tool;
    }
    if (!under) return Leave(false);
    std::pair<HWND, int> key{under->window, under->id};
    // The buttons of a bar are one tool, whose text changes.
    std::u16string text = under->text ? under->text() : u"";
    if (key == current && text == said) return;
    // Must come before current is set, since it clears it.
    Leave(false);
    current = key;
    said = std::move(text);
    TrackMouseLeave(window);
    if (active) timer.Start(kRestMs, [this] { Show(); });
  }

  // After a press or a key the tip stays away until the mouse comes anew.
  void Leave(bool keepQuiet) {
    timer.Stop();
    if (tip.hwnd()) ShowWindow(tip.hwnd(), SW_HIDE);
    // Keeping current makes MouseAt see the same place and return early, so no new wait begins
    // there.
    if (!keepQuiet) current = {};
  }

  void Show() {
    timer.Stop();
    Tool* tool = Find(current.first, current.second);
    if (!active || !tool || !IsWindowVisible(tool->window)) return;
    // The text is asked for anew, as it may have changed during the wait; an empty one shows
    // nothing.
    std::u16string text = tool->text ? tool->text() : u"";
    if (text.empty()) return;
    tip.Show(std::move(text), GetCursorPos());
    // After eight seconds the tip goes and stays away until the mouse meets another tool or text,
    // or comes anew.
    timer.Start(kShownMs, [this] { Leave(true); });
  }

  bool Visible() const { return tip.hwnd() && IsWindowVisible(tip.hwnd()); }

  std::vector<Tool> tools;
  std::vector<std::unique_ptr<Watch>> watches;
  std::pair<HWND, int> current;
  std::u16string said;  // what it tells at this place
  bool active = true;
  Timer timer;
  TipWindow tip;
};

ToolTip::ToolTip() : inside_(std::make_unique<Inside>()) {}
ToolTip::~ToolTip() = default;

void ToolTip::Add(HWND window, std::u16string_view text) {
  Add(window, 0, {}, [text = std::u16string(text)] { return text; });
}

void ToolTip::Add(HWND window, int id, const Rect& part, Text text) {
  // Also ends a wait or a tip that belongs to the replaced tool.
  Remove(window, id);
  inside_->tools.push_back({window, id, part, std::move(text)});
  for (const auto& watch : inside_->watches) {
    if (watch->hwnd() == window) return;
  }
  // Watches whose window is gone have no handle and are dropped before a new one joins.
  std::erase_if(inside_->watches, [](const auto& watch) { return !watch->hwnd(); });
  inside_->watches.push_back(std::make_unique<Inside::Watch>(*inside_, window));
}

void ToolTip::Remove(HWND window, int id) {
  if (inside_->current == std::pair{window, id}) inside_->Leave(false);
  std::erase_if(inside_->tools,
                [&](const Inside::Tool& tool) { return tool.window == window && tool.id == id; });
}

void ToolTip::SetText(HWND window, int id, std::u16string_view text) {
  Inside::Tool* tool = inside_->Find(window, id);
  if (!tool) return;
  tool->text = [text = std::u16string(text)] { return text; };
  // Show asks for the new text, places the tip at the mouse again and restarts its eight seconds.
  if (inside_->current == std::pair{window, id} && inside_->Visible()) inside_->Show();
}

void ToolTip::SetRect(HWND window, int id, const Rect& part) {
  if (Inside::Tool* tool = inside_->Find(window, id)) tool->part = part;
}

void ToolTip::Moved(HWND window, Point at) {
  // Clears current first, so that MouseAt takes even the same tool and text as new and starts the
  // wait again.
  inside_->Leave(false);
  inside_->MouseAt(window, at);
}

void ToolTip::Activate(bool active) {
  inside_->active = active;
  if (!active) inside_->Leave(false);
}

void ToolTip::Hide() { inside_->Leave(true); }
bool ToolTip::Visible() const { return inside_->Visible(); }
HWND ToolTip::hwnd() const { return inside_->tip.hwnd(); }

}  // namespace ui
