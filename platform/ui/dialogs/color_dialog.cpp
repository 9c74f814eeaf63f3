#include <algorithm>
#include <array>

#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/dialog.h"
#include "ui/drawing/canvas.h"
#include "ui/resource_ids.h"

namespace ui {

namespace {

constexpr int kColumns = 8;
constexpr int kOwnColors = 16;

// Greys, then hues from pale to dark.
std::vector<Color> BasicColors() {
  std::vector<Color> colors;
  for (int i = 0; i < kColumns; ++i) {
    const int grey = 255 * i / (kColumns - 1);
    colors.push_back(Rgb(grey, grey, grey));
  }
  constexpr int kHues[kColumns][3] = {{255, 0, 0},   {255, 128, 0}, {255, 220, 0}, {0, 180, 0},
                                      {0, 190, 190}, {0, 0, 255},   {128, 0, 255}, {255, 0, 255}};
  for (int towards : {170, 85, 0, -70, -130}) {  // white above 0, black below
    for (const auto& [red, green, blue] : kHues) {
      auto mix = [&](int part) {
        return towards >= 0 ? part + (255 - part) * towards / 255 : part + part * towards / 255;
      };
      colors.push_back(Rgb(mix(red), mix(green), mix(blue)));
    }
  }
  return colors;
}

std::array<Color, kOwnColors>& OwnColors() {
  static std::array<Color, kOwnColors> colors = [] {
    std::array<Color, kOwnColors> white;
    white.fill(Rgb(255, 255, 255));
    return white;
  }();
  return colors;
}

// Fields of colour to pick from; BN_CLICKED tells of a choice.
class Swatches final : public Window {
 public:
  std::vector<Color> colors;
  int current = -1;
  ~Swatches() override { Destroy(); }

 private:
  Rect Field(int index) const {
    const Rect client = GetClientRect(hwnd());
    const int rows = static_cast<int>(colors.size()) / kColumns;
    const int column = index % kColumns, row = index / kColumns;
    return {client.Width() * column / kColumns, client.Height() * row / rows,
            client.Width() * (column + 1) / kColumns, client.Height() * (row + 1) / rows};
  }

  void Pick(int index) {
    if (index < 0 || index >= std::ssize(colors)) return;
    current = index;
    InvalidateRect(hwnd());
    NotifyParent(hwnd(), BN_CLICKED);
  }

  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    switch (message) {
      case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
      case WM_LBUTTONDOWN:
        SetFocus(hwnd());
        for (int i = 0; i < std::ssize(colors); ++i) {
          if (Field(i).Contains(UnpackPoint(lParam))) Pick(i);
        }
        return 0;
      case WM_KEYDOWN:
        if (wParam == VK_LEFT) {
          Pick(current - 1);
          return 0;
        }
        if (wParam == VK_RIGHT) {
          Pick(current + 1);
          return 0;
        }
        if (wParam == VK_UP) {
          Pick(current - kColumns);
          return 0;
        }
        if (wParam == VK_DOWN) {
          Pick(current + kColumns);
          return 0;
        }
        return Next(message, wParam, lParam);
      case WM_SETFOCUS:
      case WM_KILLFOCUS:
        InvalidateRect(hwnd());
        return 0;
      case WM_PAINT: {
        PaintDC dc(hwnd());
        Canvas canvas(dc);
        for (int i = 0; i < std::ssize(colors); ++i) {
          const Rect field = Field(i);
          canvas.Fill(field, GetSysColor(COLOR_BTNFACE));
          const Rect inner = field.Deflate(2);
          canvas.Fill(inner, colors[i]);
          canvas.Frame(inner, GetSysColor(COLOR_CONTROLBORDER));
          if (i == current) {
            canvas.Frame(field, GetSysColor(COLOR_CONTROLHOT));
            canvas.Frame(field.Deflate(1),
                         GetSysColor(GetFocus() == hwnd() ? COLOR_CONTROLHOT : COLOR_BTNFACE));
          }
        }
        return 0;
      }
      default:
        return Next(message, wParam, lParam);
    }
  }
};

class ColorDialog final : public Dialog {
 public:
  explicit ColorDialog(Color initial) : Dialog(kColorDialog), color_(initial) {
    basic_.colors = BasicColors();
    own_.colors.assign(OwnColors().begin(), OwnColors().end());
  }
  ~ColorDialog() override { Destroy(); }
  Color color() const { return color_; }

 private:
  bool OnInitDialog() override {
    auto create = [&](Swatches& swatches, int id, Rect place) {
      swatches.Create({.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP,
                       .rect = units().Pixels(place),
                       .parent = hwnd(),
                       .id = id,
                       .classStyle = 0});
    };
    create(basic_, kColorBasic, {6, 17, 136, 83});
    create(own_, kColorOwn, {6, 98, 136, 120});
    Show();
    return true;
  }

  // Marks the colour where it is among the fields, and writes its parts.
  void Show() {
    for (Swatches* swatches : {&basic_, &own_}) {
      const auto found = std::find(swatches->colors.begin(), swatches->colors.end(), color_);
      const bool here = found != swatches->colors.end() && (swatches == &basic_ || basic_.current < 0);
      swatches->current = here ? static_cast<int>(found - swatches->colors.begin()) : -1;
      InvalidateRect(swatches->hwnd());
    }
    writing_ = true;
    for (auto [id, part] : Parts()) {
      const std::string digits = std::to_string(part);
      SetDlgItemText(hwnd(), id, std::u16string(digits.begin(), digits.end()));
    }
    writing_ = false;
    InvalidatePreview();
  }

  std::array<std::pair<int, int>, 3> Parts() const {
    return {{{kColorRed, RedOf(color_)}, {kColorGreen, GreenOf(color_)}, {kColorBlue, BlueOf(color_)}}};
  }

  Rect Preview() const { return units().Pixels({148, 18, 209, 40}); }
  void InvalidatePreview() {
    const Rect preview = Preview();
    InvalidateRect(hwnd(), &preview);
  }

  int Part(int id) const {
    int value = 0;
    for (char16_t digit : GetDlgItemText(hwnd(), id)) value = std::min(value * 10 + (digit - u'0'), 255);
    return std::max(value, 0);
  }

  void OnCommand(int id, int code) override {
    if (id == kColorBasic || id == kColorOwn) {
      const Swatches& swatches = id == kColorBasic ? basic_ : own_;
      color_ = swatches.colors[swatches.current];
      if (id == kColorOwn) keepAt_ = swatches.current;
      Show();
    } else if (code == EN_CHANGE && !writing_) {
      color_ = Rgb(Part(kColorRed), Part(kColorGreen), Part(kColorBlue));
      InvalidatePreview();
    } else if (id == kColorKeep) {
      own_.colors[keepAt_] = OwnColors()[keepAt_] = color_;
      keepAt_ = (keepAt_ + 1) % kOwnColors;
      Show();
    } else {
      Dialog::OnCommand(id, code);
    }
  }

  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    const LRESULT result = Dialog::OnMessage(message, wParam, lParam);
    if (message == WM_ERASEBKGND) {
      Canvas canvas(static_cast<HDC>(wParam));
      canvas.Fill(Preview(), color_);
      canvas.Frame(Preview(), GetSysColor(COLOR_CONTROLBORDER));
    }
    return result;
  }

  Color color_;
  Swatches basic_, own_;
  int keepAt_ = 0;
  bool writing_ = false;
};

}  // namespace

std::optional<Color> ChooseColor(HWND owner, std::optional<Color> initial) {
  ColorDialog dialog(initial.value_or(0));
  if (dialog.DoModal(owner) != IDOK) return std::nullopt;
  return dialog.color();
}

}  // namespace ui
