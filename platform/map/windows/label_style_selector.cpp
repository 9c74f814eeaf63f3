/*
 * Lets the user choose a look for a label's text symbol from a list with a preview. AddSymbol must
 * come first, as it stores the copy that SelectSymbol offers in the dialog; get_Symbol then hands
 * out the result. The dialog prepares one symbol for each row, so choosing is no more than picking
 * an index.
 */
#include "map/windows/label_style_selector.h"

#include "geometry/values.h"
#include "map/resource_ids.h"
#include "map/symbols/simple_symbols.h"
#include "map/windows/symbol_swatch.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/dialog.h"

namespace map {

using com::Ref;

namespace {

struct Look {
  int name;
  double size;  // points
  ui::Color colour;
  bool bold, italic;
};
// The normal one is what texts begin with.
constexpr Look kLooks[] = {
    {kTextSmall, 8, ui::Rgb(0, 0, 0), false, false},  {kTextNormal, 10, ui::Rgb(0, 0, 0), false, false},
    {kTextLarge, 14, ui::Rgb(0, 0, 0), false, false}, {kTextBold, 10, ui::Rgb(0, 0, 0), true, false},
    {kTextRed, 10, ui::Rgb(200, 0, 0), true, false},  {kTextBlue, 10, ui::Rgb(0, 80, 180), false, true}};

// The typeface stays.
void Apply(const Look& look, IHostTextSymbol* symbol) {
  // Bold and italic are set either way, not just switched on, so a bold present style doesn't
  // carry over into the small look.
  const auto flag = [](bool on) { return on ? VARIANT_TRUE : VARIANT_FALSE; };
  const Ref<ColourObject> colour = com::Make<ColourObject>();
  Ref<IFontDisp> font;
  colour->put_Value(look.colour);
  symbol->put_Color(colour);
  symbol->put_Size(look.size);
  symbol->get_Font(font.Out());
  if (const auto face = font.As<IFont>()) {
    face->put_Bold(flag(look.bold));
    face->put_Italic(flag(look.italic));
  }
}

class StyleDialog final : public ui::Dialog {
 public:
  // Row 0 is the present symbol itself, and each look changes a copy of it. So row 3 is kLooks[2],
  // and OnInitDialog has to add its texts in this same order.
  explicit StyleDialog(IHostTextSymbol* present) : Dialog(kStyleDialog), symbols_{present} {
    for (const Look& look : kLooks) {
      symbols_.push_back(CopyOf(present));
      Apply(look, symbols_.back());
    }
  }
  IHostTextSymbol* chosen() const { return symbols_[static_cast<std::size_t>(row_)].get(); }

 private:
  bool OnInitDialog() override {
    ui::Choices list(Item(kStyleList));
    list.Add(os::Text(kTextPresentStyle));
    for (const Look& look : kLooks) list.Add(os::Text(look.name));
    list.Select(row_);
    return true;
  }

  void OnCommand(int id, int code) override {
    if (id != kStyleList) return Dialog::OnCommand(id, code);
    // Kept in a field because chosen() is asked after the dialog has closed. With no row selected
    // it falls back to 0, the present style.
    row_ = std::max(0, ui::Choices(Item(kStyleList)).Selected());
    ui::InvalidateRect(Item(kStylePreview));
    if (code == ui::LBN_DBLCLK) EndDialog(ui::IDOK);
  }

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message != ui::WM_DRAWITEM) return Dialog::OnMessage(message, wParam, lParam);
    const auto& item = *reinterpret_cast<const ui::DrawItem*>(lParam);
    // The sample text goes into a copy, otherwise it would end up in the symbol that is handed
    // back.
    const Ref<IHostTextSymbol> sample = CopyOf(chosen());
    sample->put_Text(com::String(u"AaBbYyZz").get());
    ui::FillSolid(item.dc, item.rect, ui::GetSysColor(ui::COLOR_WINDOW));
    DrawSwatch(item.dc, item.rect.Deflate(12), sample.As<IHostSymbol>());
    ui::DrawBoxBorder(item.dc, item.rect, false);
    return 1;
  }

  std::vector<Ref<IHostTextSymbol>> symbols_;  // as the rows of the list
  int row_ = 0;
};

}  // namespace

// Works on a copy, so the caller's symbol isn't touched. A failed call leaves no symbol behind,
// and SelectSymbol then answers E_UNEXPECTED.
HRESULT LabelStyleSelector::AddSymbol(IHostSymbol* Symbol) {
  if (!Symbol) return E_POINTER;
  symbol_ = CopyOf(com::Query<IHostTextSymbol>(Symbol).get());
  return symbol_ ? S_OK : E_INVALIDARG;
}

HRESULT LabelStyleSelector::SelectSymbol(int32_t hWndOwner, VARIANT_BOOL* Chosen) {
  if (!Chosen) return E_POINTER;
  *Chosen = VARIANT_FALSE;
  if (!symbol_) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    StyleDialog dialog(symbol_);
    const int32_t result = dialog.DoModal(static_cast<ui::HWND>(hWndOwner));
    // Taken over while the dialog still lives, since it owns the symbols. Cancelling keeps the old
    // one and still succeeds, with Chosen false.
    if (result == ui::IDOK) symbol_ = dialog.chosen();
    return result < 0 ? E_FAIL : geometry::PutBool(result == ui::IDOK, Chosen);
  });
}

HRESULT LabelStyleSelector::get_Symbol(int32_t Index, IHostSymbol** Symbol) {
  if (!Symbol) return E_POINTER;
  *Symbol = nullptr;
  // There is just the one symbol, so other indexes are refused.
  return Index == 0 ? symbol_.As<IHostSymbol>().CopyTo(Symbol) : E_INVALIDARG;
}

}  // namespace map
