#include <algorithm>
#include <cmath>
#include <utility>

#include "os/locale.h"
#include "os/registry.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/dialog.h"
#include "ui/drawing/canvas.h"
#include "ui/resource_ids.h"

namespace ui {
namespace {

struct Format {
  const char16_t* name;
  Size size;  // upright, in hundredths of an inch
  const char16_t* printerName;
};
constexpr Format kFormats[] = {{u"A4 (210 × 297 mm)", {827, 1169}, u"iso_a4_210x297mm"},
                               {u"A3 (297 × 420 mm)", {1169, 1654}, u"iso_a3_297x420mm"},
                               {u"Letter (8.5 × 11 in)", {850, 1100}, u"na_letter_8.5x11in"},
                               {u"Legal (8.5 × 14 in)", {850, 1400}, u"na_legal_8.5x14in"}};
constexpr int kWidestMargin = 1000;

constexpr std::pair<int, int PageSetup::*> kMargins[] = {{kPageLeft, &PageSetup::left},
                                                         {kPageRight, &PageSetup::right},
                                                         {kPageTop, &PageSetup::top},
                                                         {kPageBottom, &PageSetup::bottom}};

os::RegistryKey Settings() { return os::RegistryKey(HKEY_CURRENT_USER, u"Software\\Vosk\\Printing"); }

bool CountsInInches() { return os::UserLocale().name.ends_with("US"); }

// The page in small, with what the margins leave of it.
class PageExample final : public Window {
 public:
  void Show(const PageSetup& setup) {
    setup_ = setup;
    InvalidateRect(hwnd());
  }

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    if (message != WM_PAINT) return Next(message, wParam, lParam);
    const PaintDC dc(hwnd());
    Canvas canvas(dc);
    constexpr int kLongest = 1654;  // of all formats
    const Rect room = GetClientRect(hwnd()).Deflate(6);
    const double scale = static_cast<double>(std::min(room.Width(), room.Height())) / kLongest;
    const auto scaled = [scale](int length) { return static_cast<int>(std::lround(length * scale)); };
    const Size paper = {scaled(setup_.PaperSize().cx), scaled(setup_.PaperSize().cy)};
    const Rect page = Rect::At(
        {room.left + (room.Width() - paper.cx) / 2, room.top + (room.Height() - paper.cy) / 2}, paper);
    canvas.Fill(GetClientRect(hwnd()), GetSysColor(COLOR_BTNFACE));
    canvas.Fill(page.Offset(3, 3), GetSysColor(COLOR_BTNSHADOW));
    canvas.Fill(page, Rgb(255, 255, 255));
    canvas.Frame(page, GetSysColor(COLOR_CONTROLBORDER));
    const Rect text = {page.left + scaled(setup_.left), page.top + scaled(setup_.top),
                       page.right - scaled(setup_.right), page.bottom - scaled(setup_.bottom)};
    for (int y = text.top; y < text.bottom - 1; y += 4)
      canvas.Fill({text.left, y, text.right, y + 1}, Rgb(150, 165, 185));
    return 0;
  }

  PageSetup setup_;
};

class PageSetupDialog final : public Dialog {
 public:
  explicit PageSetupDialog(const PageSetup& setup) : Dialog(kPageSetupDialog), setup_(setup) {}
  const PageSetup& setup() const { return setup_; }

 private:
  double Unit() const { return CountsInInches() ? 0.01 : 0.254; }

  bool OnInitDialog() override {
    Choices formats(Item(kPageFormats));
    for (const Format& format : kFormats) formats.Add(format.name);
    formats.Select(setup_.paper);
    Check(Item(setup_.across ? kPageAcross : kPageUpright));
    SetDlgItemText(hwnd(), kPageMargins, os::Text(CountsInInches() ? kTextInches : kTextMillimetres));
    for (const auto& [id, margin] : kMargins)
      SetDlgItemText(hwnd(), id,
                     os::UserLocale().FormatFixed(setup_.*margin * Unit(), CountsInInches() ? 2 : 1));
    SetDlgItemText(hwnd(), kPageHeader, setup_.header);
    SetDlgItemText(hwnd(), kPageFooter, setup_.footer);
    example_.Attach(Item(kPageExample));
    example_.Show(setup_);
    return true;
  }

  // The first wrong margin, or 0.
  int Read(PageSetup* setup) const {
    setup->paper = static_cast<PageSetup::Paper>(std::max(0, Choices(Item(kPageFormats)).Selected()));
    setup->across = IsChecked(Item(kPageAcross));
    setup->header = GetDlgItemText(hwnd(), kPageHeader);
    setup->footer = GetDlgItemText(hwnd(), kPageFooter);
    for (const auto& [id, margin] : kMargins) {
      const std::optional<double> value = os::UserLocale().ParseNumber(GetDlgItemText(hwnd(), id));
      if (!value || !(*value >= 0 && *value <= kWidestMargin * Unit())) return id;
      setup->*margin = static_cast<int>(std::lround(*value / Unit()));
    }
    return 0;
  }

  void OnCommand(int id, int code) override {
    PageSetup setup = setup_;
    const int wrong = Read(&setup);
    example_.Show(setup);
    if (id != IDOK) return Dialog::OnCommand(id, code);
    if (wrong) {
      MessageBox(hwnd(), os::Text(kTextBadMargin), GetWindowText(hwnd()), MB_ICONWARNING);
      return FocusControl(Item(wrong));
    }
    setup_ = setup;
    EndDialog(IDOK);
  }

  PageSetup setup_;
  PageExample example_;
};

}  // namespace

Size PageSetup::PaperSize() const {
  const Size upright = kFormats[paper].size;
  return across ? Size{upright.cy, upright.cx} : upright;
}

PageSetup GetPageSetup() {
  const os::RegistryKey key = Settings();
  PageSetup setup;
  if (CountsInInches()) setup.paper = PageSetup::kLetter;
  setup.paper = static_cast<PageSetup::Paper>(
      std::min<uint32_t>(key.Number(u"Paper").value_or(setup.paper), std::size(kFormats) - 1));
  setup.across = key.Number(u"Across").value_or(0) != 0;
  const auto margin = [&](const char16_t* name, int fallback) {
    return static_cast<int>(
        std::min<uint32_t>(key.Number(name).value_or(static_cast<uint32_t>(fallback)), kWidestMargin));
  };
  setup.left = margin(u"Left", setup.left);
  setup.right = margin(u"Right", setup.right);
  setup.top = margin(u"Top", setup.top);
  setup.bottom = margin(u"Bottom", setup.bottom);
  setup.header = key.Text(u"Header").value_or(setup.header);
  setup.footer = key.Text(u"Footer").value_or(setup.footer);
  return setup;
}

void SavePageSetup(const PageSetup& setup) {
  const os::RegistryKey key = Settings();
  for (const auto& [name, value] : {std::pair{u"Paper", static_cast<int>(setup.paper)},
                                    {u"Across", static_cast<int>(setup.across)},
                                    {u"Left", setup.left},
                                    {u"Right", setup.right},
                                    {u"Top", setup.top},
                                    {u"Bottom", setup.bottom}})
    (void)key.SetNumber(name, static_cast<uint32_t>(value));
  (void)key.SetText(u"Header", setup.header);
  (void)key.SetText(u"Footer", setup.footer);
}

std::u16string PrinterPaper() {
  const std::optional<uint32_t> paper = Settings().Number(u"Paper");
  return paper && *paper < std::size(kFormats) ? kFormats[*paper].printerName : u"";
}

bool EditPageSetup(HWND owner, PageSetup* setup) {
  PageSetupDialog dialog(*setup);
  if (dialog.DoModal(owner) != IDOK) return false;
  *setup = dialog.setup();
  SavePageSetup(*setup);
  return true;
}

}  // namespace ui
