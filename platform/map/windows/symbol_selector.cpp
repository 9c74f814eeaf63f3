/*
 * Runs a dialog that edits a symbol and hands back the result. AddSymbol stores a copy,
 * SelectSymbol lets the dialog work on a second copy and keeps that one after OK, and get_Symbol
 * returns what is stored. The dialog asks the symbol for its marker, line, fill and text
 * interfaces, and the ones it finds decide which controls appear and what they change. Edits go
 * straight into the working copy, so the preview needs only a repaint.
 */
#include "map/windows/symbol_selector.h"

#include "geometry/values.h"
#include "map/resource_ids.h"
#include "map/symbols/colour_object.h"
#include "map/symbols/simple_symbols.h"
#include "map/windows/symbol_swatch.h"
#include "os/locale.h"
#include "ui/controls/controls.h"
#include "ui/dialogs/common_dialogs.h"
#include "ui/dialogs/dialog.h"

namespace map {

using com::Ref;

namespace {

// Something to look at while a text symbol without a sample is being changed.
class SampleText {
 public:
  // The symbol is remembered only if its text could be read and was empty. Otherwise symbol_ stays
  // null and the destructor leaves the real text alone.
  explicit SampleText(const Ref<IHostTextSymbol>& symbol) {
    com::String text;
    if (!symbol || FAILED(symbol->get_Text(text.Out())) || !text.empty()) return;
    symbol_ = symbol;
    symbol_->put_Text(com::String(u"AaBb").get());
  }
  // In SelectSymbol this runs after the changed symbol has been stored. Both references mean the
  // same object, so the sample text doesn't stay in the result.
  ~SampleText() {
    if (symbol_) symbol_->put_Text(nullptr);
  }
  SampleText(const SampleText&) = delete;

 private:
  Ref<IHostTextSymbol> symbol_;
};

// One dialog for four kinds of symbol. Each interface reference is null when the symbol lacks that
// interface, and the null tests stand in for a type switch.
class SymbolDialog final : public ui::Dialog {
 public:
  explicit SymbolDialog(IHostSymbol* symbol)
      : Dialog(kSymbolDialog),
        symbol_(symbol),
        marker_(com::Query<IHostSimpleMarkerSymbol>(symbol)),
        line_(com::Query<IHostSimpleLineSymbol>(symbol)),
        fill_(com::Query<IHostSimpleFillSymbol>(symbol)),
        text_(com::Query<IHostTextSymbol>(symbol)) {}

 private:
  // Choose and the no-colour box change the returned object and don't put it back into the symbol.
  // They rely on get_Color handing out the colour that the symbol itself uses.
  Ref<IHostColor> Colour() const {
    Ref<IHostColor> colour;
    if (marker_) marker_->get_Color(colour.Out());
    if (line_) line_->get_Color(colour.Out());
    if (fill_) fill_->get_Color(colour.Out());
    if (text_) text_->get_Color(colour.Out());
    return colour;
  }
  Ref<IHostLineSymbol> Outline() const {
    Ref<IHostLineSymbol> outline;
    if (fill_) fill_->get_Outline(outline.Out());
    return outline;
  }
  Ref<IFont> Font() const {
    Ref<IFontDisp> font;
    if (text_) text_->get_Font(font.Out());
    return font.As<IFont>();
  }
  double Size() const {
    double size = 0;
    if (marker_) marker_->get_Size(&size);
    if (line_) line_->get_Width(&size);
    if (text_) text_->get_Size(&size);
    return size;
  }
  // A fill has no size, so for it this succeeds without doing anything.
  HRESULT SetSize(double size) const {
    return marker_ ? marker_->put_Size(size)
           : line_ ? line_->put_Width(size)
           : text_ ? text_->put_Size(size)
                   : S_OK;
  }

  bool OnInitDialog() override {
    ui::Choices styles(Item(kSymbolStyle));
    const auto list = [&](int first, int last, int selected) {
      // The texts have consecutive ids in the order of the style values, so a position in the list
      // equals its style. OnCommand casts the position straight back, and a new style must keep
      // both orders in step.
      for (int i = first; i <= last; ++i) styles.Add(os::Text(i));
      styles.Select(selected);
    };
    VARIANT_BOOL on = VARIANT_FALSE;
    if (marker_) {
      HostMarkerStyle style = hostMarkerCircle;
      marker_->get_Style(&style);
      marker_->get_HasOutline(&on);
      list(kTextCircle, kTextCircle + hostMarkerDiamond, style);
    } else if (line_) {
      HostLineStyle style = hostLineSolid;
      line_->get_Style(&style);
      list(kTextSolid, kTextSolid + hostLineDot, style);
    } else if (const Ref<IFont> font = Font()) {
      com::String name;
      font->get_Name(name.Out());
      for (const std::u16string& family : ui::FontFamilies()) styles.Add(family);
      styles.Select(styles.Find(name));
      ui::SetDlgItemText(hwnd(), kSymbolStyleLabel, os::Text(kTextFont));
    }
    // A marker tells of its outline by a flag, a fill by having an outline symbol at all. Either
    // one ticks the box.
    ui::Check(Item(kSymbolOutline), on || Outline());
    if (const Ref<IHostColor> colour = Colour()) colour->get_NoColor(&on);
    ui::Check(Item(kSymbolNoColour), on);
    ui::SetDlgItemText(hwnd(), kSymbolSize, os::UserLocale().FormatNumber(Size()));
    const auto show = [&](std::initializer_list<int> ids, bool visible) {
      for (int id : ids) ui::ShowWindow(Item(id), visible ? ui::SW_SHOW : ui::SW_HIDE);
    };
    show({kSymbolSizeLabel, kSymbolSize}, !fill_);
    show({kSymbolStyleLabel, kSymbolStyle}, !fill_);
    show({kSymbolNoColour}, fill_);
    show({kSymbolOutline}, marker_ || fill_);
    show({kSymbolOutlineColour}, fill_);
    ui::EnableWindow(Item(kSymbolOutlineColour), Outline());
    return true;
  }

  void Changed() { ui::InvalidateRect(Item(kSymbolPreview)); }

  // Without a colour object, or when the user cancels, nothing changes and the result is false.
  // Picking a colour also ends "no colour", so the caller has to clear that box.
  bool Choose(IHostColor* colour) {
    if (!colour) return false;
    uint32_t value = 0;
    colour->get_Value(&value);
    const auto chosen = ui::ChooseColor(hwnd(), value);
    if (!chosen) return false;
    colour->put_Value(*chosen);
    colour->put_NoColor(VARIANT_FALSE);
    Changed();
    return true;
  }

  // The same outline comes back.
  void ShowOutline(bool on) {
    // The outline is put aside before the fill loses it, so ticking the box again brings back its
    // width and colour. A fill that never had one gets a new line symbol.
    if (!on) outline_ = Outline();
    if (on && !outline_) outline_ = com::Make<LineSymbol>();
    fill_->putref_Outline(on ? outline_.get() : nullptr);
    ui::EnableWindow(Item(kSymbolOutlineColour), on);
  }

  // A size that isn't one yet changes nothing; OK wants a right one.
  bool TakeSize() {
    // Called at each keystroke, so half-typed text is normal here. The symbol then keeps the last
    // size that it accepted.
    const auto size = os::UserLocale().ParseNumber(ui::GetDlgItemText(hwnd(), kSymbolSize));
    const bool right = size && SUCCEEDED(SetSize(*size));
    if (right) Changed();
    return right;
  }

  // Cases that return are finished here. OK with a right size, and ids without a case, go on to
  // the base class.
  void OnCommand(int id, int code) override {
    const bool on = ui::IsChecked(Item(id));
    switch (id) {
      case kSymbolColour:
        if (Choose(Colour())) ui::Check(Item(kSymbolNoColour), false);
        return;
      case kSymbolNoColour:
        if (const Ref<IHostColor> colour = Colour()) colour->put_NoColor(on ? VARIANT_TRUE : VARIANT_FALSE);
        return Changed();
      case kSymbolSize:
        if (code == ui::EN_CHANGE) TakeSize();
        return;
      case kSymbolStyle:
        if (code != ui::CBN_SELCHANGE) return;
        if (marker_) marker_->put_Style(static_cast<HostMarkerStyle>(ui::Choices(Item(id)).Selected()));
        if (line_) line_->put_Style(static_cast<HostLineStyle>(ui::Choices(Item(id)).Selected()));
        if (const Ref<IFont> font = Font()) {
          font->put_Name(com::String(ui::Choices(Item(id)).Text(ui::Choices(Item(id)).Selected())).get());
        }
        return Changed();
      case kSymbolOutline:
        if (marker_) marker_->put_HasOutline(on ? VARIANT_TRUE : VARIANT_FALSE);
        if (fill_) ShowOutline(on);
        return Changed();
      case kSymbolOutlineColour: {
        Ref<IHostColor> colour;
        if (const Ref<IHostLineSymbol> outline = Outline()) outline->get_Color(colour.Out());
        Choose(colour);
        return;
      }
      case ui::IDOK:
        // The symbol may still hold an older size than the text shows, so the text is taken once
        // more. A wrong one keeps the dialog open with the focus on the field. Fills hide that
        // field and skip the test.
        if (!fill_ && !TakeSize()) {
          ui::MessageBeep();
          return ui::FocusControl(Item(kSymbolSize));
        }
        break;
    }
    Dialog::OnCommand(id, code);
  }

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message != ui::WM_DRAWITEM) return Dialog::OnMessage(message, wParam, lParam);
    const auto& item = *reinterpret_cast<const ui::DrawItem*>(lParam);
    ui::FillSolid(item.dc, item.rect, ui::GetSysColor(ui::COLOR_WINDOW));
    // Draws the working copy itself, which is why Changed only has to invalidate the preview.
    DrawSwatch(item.dc, item.rect.Deflate(12), symbol_);
    ui::DrawBoxBorder(item.dc, item.rect, false);
    return 1;
  }

  Ref<IHostSymbol> symbol_;
  Ref<IHostSimpleMarkerSymbol> marker_;
  Ref<IHostSimpleLineSymbol> line_;
  Ref<IHostSimpleFillSymbol> fill_;
  Ref<IHostTextSymbol> text_;
  Ref<IHostLineSymbol> outline_;  // while it is switched off
};

}  // namespace

// The copy keeps later edits away from the caller's symbol. Another call replaces the symbol of
// the one before.
HRESULT SymbolSelector::AddSymbol(IHostSymbol* Symbol) {
  if (!Symbol) return E_POINTER;
  symbol_ = CopyOf(Symbol);
  return symbol_ ? S_OK : E_INVALIDARG;
}

HRESULT SymbolSelector::SelectSymbol(int32_t hWndOwner, VARIANT_BOOL* Chosen) {
  if (!Chosen) return E_POINTER;
  *Chosen = VARIANT_FALSE;
  if (!symbol_) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    // Editing a second copy means that Cancel, or a dialog that fails to open, leaves symbol_ as
    // it was.
    const Ref<IHostSymbol> changed = CopyOf(symbol_.get());
    const SampleText sample(changed.As<IHostTextSymbol>());
    const int32_t result = SymbolDialog(changed).DoModal(static_cast<ui::HWND>(hWndOwner));
    if (result == ui::IDOK) symbol_ = changed;
    // A negative result is a failure of the dialog and not the user's answer, so Chosen keeps the
    // false set above.
    return result < 0 ? E_FAIL : geometry::PutBool(result == ui::IDOK, Chosen);
  });
}

HRESULT SymbolSelector::get_Symbol(int32_t Index, IHostSymbol** Symbol) {
  if (!Symbol) return E_POINTER;
  *Symbol = nullptr;
  return Index == 0 ? symbol_.CopyTo(Symbol) : E_INVALIDARG;
}

}  // namespace map
