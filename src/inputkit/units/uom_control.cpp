/*
 * Edits one number as a row of text boxes, one for each unit of a format, with the units painted
 * behind them. The texts mirror the boxes, while value_ holds the exact number last set; typed_
 * tells which of the two counts. A value goes through Show and PutTexts into the boxes, typing
 * comes back through BoxChanged, and get_Value joins the texts and lets the format read them.
 * Whenever the focus leaves a box, Judge marks what can't be read. Without a window there are no
 * boxes, and the texts alone carry the content.
 */
#include "inputkit/units/uom_control.h"

#include <algorithm>
#include <cmath>

#include "common/values/filled_text.h"
#include "common/values/units.h"
#include "idl/unitbase.h"
#include "inputkit/resource_ids.h"
#include "os/locale.h"

namespace inputkit {

namespace {

constexpr ui::Color kUnitColor = ui::Rgb(128, 128, 128);
constexpr int kWidestDigits = 12, kWidestDegrees = 3;  // without limits

com::Variant ToVariant(const std::optional<double>& value) {
  return value ? com::Variant(*value) : com::Variant();
}

// The number is reset first, so it is also empty after a failure; put_Value relies on that to
// clear the field. Empty input is a success without a number.
HRESULT ToNumber(const VARIANT& value, std::optional<double>* number) {
  number->reset();
  if (value.vt == VT_EMPTY) return S_OK;
  com::Variant converted;
  if (FAILED(com::ChangeType(&converted, &value, VT_R8))) return E_FAIL;
  *number = converted.dblVal;
  return S_OK;
}

// Goes by the user's decimal sign: where that is a comma, "45,5" has a fraction and "45.5" has
// none.
bool HasFraction(std::u16string_view text) { return text.find(os::UserLocale().decimalSign) != text.npos; }

// Degrees, minutes and seconds.
HRESULT CreateUsualFormat(com::Ref<IUOMFormat>* format) {
  // The result is assigned only at the end, so a failure on the way leaves the caller's reference
  // as it was.
  com::Ref<ISimpleUOMFormat> simple;
  com::Ref<IUnitbaseEnvironment> environment;
  com::Ref<IUnitbase> degrees;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SimpleUOMFormat, &simple));
  RETURN_IF_FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &environment));
  RETURN_IF_FAILED(environment->CreatePredefinedUnitbase(voskSurveySRSurveyAngleDegree, degrees.Out()));
  if (!degrees) return E_FAIL;
  RETURN_IF_FAILED(simple->putref_Unitbase(degrees));
  RETURN_IF_FAILED(simple->put_Precision(4));
  RETURN_IF_FAILED(simple->put_SubFieldCount(3));
  // How many of each unit make one degree: 60 minutes, 3600 seconds.
  const std::pair<const char16_t*, double> fields[] = {{u"\u00B0", 1}, {u"'", 60}, {u"''", 3600}};
  for (int32_t i = 0; i < 3; ++i) {
    RETURN_IF_FAILED(simple->put_SubFieldUnitAbbreviation(i, com::String(fields[i].first).get()));
    RETURN_IF_FAILED(simple->put_SubFieldUnitsPerMasterUnit(i, fields[i].second));
  }
  *format = simple.As<IUOMFormat>();
  return S_OK;
}

}  // namespace

// A number's own field. It reports to the control.
class UOMControl::Box final : public ui::RichLine {
 public:
  explicit Box(UOMControl& owner) : owner_(owner) {}
  // The window has to go while the object is still a Box; in the base class's destructor its
  // messages would no longer reach the OnMessage below.
  ~Box() override { Destroy(); }

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    // The events fired from here may make the container let go of the control, which owns this
    // box.
    const com::Ref<IUOMControl> keep(&owner_);
    const bool pressed = message == ui::WM_LBUTTONDOWN || message == ui::WM_LBUTTONDBLCLK,
               pastes = message == ui::WM_CONTEXTMENU && lParam != -1;  // not from the keyboard
    // Index 0 is the degrees' own box and needs no detour, which also ends the forwarding below
    // after one step.
    if ((pressed || pastes) && owner_.BoxAt(hwnd()) > 0 && owner_.IsEmpty()) {
      // The right click is passed on to the degrees, so that the menu pastes there. A plain press
      // ends here, or the box that was hit would take the focus back.
      if (owner_.FocusBox(0, false) && pastes) ui::SendMessage(ui::GetFocus(), message, wParam, lParam);
      return 0;
    }
    // The line handles the focus first, so the control judges and reports when that is done.
    const ui::LRESULT result = RichLine::OnMessage(message, wParam, lParam);
    if (message == ui::WM_SETFOCUS) owner_.BoxFocused();
    if (message == ui::WM_KILLFOCUS) owner_.BoxLeft(static_cast<ui::HWND>(wParam));
    return result;
  }
  UOMControl& owner_;
};

UOMControl::UOMControl() : FormControl(apFlat) {}
UOMControl::~UOMControl() { Destroy(); }

// Without formats and units the control stays empty.
HRESULT UOMControl::FinalConstruct() {
  return com::Guard([&]() -> HRESULT {
    if (FAILED(CreateUsualFormat(&format_)) || FAILED(ReadUnits(format_, &units_))) return S_OK;
    // From here on there is one text per unit; the other methods index both lists alike.
    texts_.resize(units_.size());
    // Limits are in the unit of the current format, so putref_Format converts them along with the
    // value.
    minimum_ = -360;
    maximum_ = 360;
    return S_OK;
  });
}

// ---- the value

HRESULT UOMControl::ReadUnits(IUOMFormat* format, std::vector<std::u16string>* units) const {
  // Appends to the list, which the caller therefore passes empty.
  int32_t count = 0;
  RETURN_IF_FAILED(format->get_SubFieldCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::String unit;
    RETURN_IF_FAILED(format->get_SubFieldUnitAbbreviation(i, unit.Out()));
    units->push_back(unit.str());
  }
  return S_OK;
}

// No value gives a list of empty texts. With the usual format 12.5 becomes "12", "30" and
// "00.0000".
HRESULT UOMControl::TextsOf(const Number& value, std::vector<std::u16string>* texts) const {
  texts->assign(units_.size(), {});
  if (!value) return S_OK;
  int32_t precision = 0;
  com::String text;
  RETURN_IF_FAILED(format_->get_Precision(&precision));
  RETURN_IF_FAILED(format_->ToString(*value, precision, text.Out()));
  *texts = SplitByUnits(text, units_);
  // Fewer texts than units mean that a unit wasn't found in what the format wrote.
  return texts->size() == units_.size() ? S_OK : E_FAIL;
}

// Limits are for what people type.
HRESULT UOMControl::Show(const Number& value) {
  // Shows a number or, when it can't be written in this format, empties the control and forgets
  // the old value. With typed_ off, get_Value returns value_ itself, neither rounded nor held
  // against the limits.
  if (!format_) return E_FAIL;
  std::vector<std::u16string> texts;
  const HRESULT result = TextsOf(value, &texts);
  if (FAILED(result)) texts.clear();
  texts.resize(units_.size());
  PutTexts(texts);
  value_ = SUCCEEDED(result) ? value : Number();
  typed_ = false;
  Judge(S_OK);
  return result;
}

void UOMControl::PutTexts(std::span<const std::u16string> texts) {
  // Setting a window's text reports a change like typing does; BoxChanged ignores it while this is
  // on, or the value would count as typed.
  writing_ = true;
  // The list may be shorter than texts_ but never longer.
  std::copy(texts.begin(), texts.end(), texts_.begin());
  for (std::size_t i = 0; i < boxes_.size(); ++i) {
    ui::SetWindowText(boxes_[i]->hwnd(), texts_[i]);
    // What was typed may have been stored under the caret, by "Save Edits" or while a dialog had the focus,
    // which comes back: the next number replaces it.
    ui::SendMessage(boxes_[i]->hwnd(), ui::EM_SETSEL, 0, -1);
  }
  writing_ = false;
  if (!boxes_.empty()) PlaceBoxes();
}

// Null and empty both clear the control. A value that can't be converted clears it too, as Show
// then gets no number, but the failure of the conversion is what the caller is told.
HRESULT UOMControl::put_Value(VARIANT value) {
  const com::Ref<IUOMControl> keep(this);
  const HRESULT result = com::Guard([&]() -> HRESULT {
    Number number;
    const HRESULT read = value.vt == VT_NULL ? S_OK : ToNumber(value, &number);
    const HRESULT shown = Show(number);
    return FAILED(read) ? read : shown;
  });
  // Fired after the state is complete, so a handler reads the new value, and also after a failure,
  // since that has changed the content as well.
  FireNumber<UnitSink>(DISPID_IUOMControlEvents_ValueChanged);
  return result;
}

HRESULT UOMControl::get_Value(VARIANT* value) {
  if (!value) return E_POINTER;
  *value = VARIANT();
  if (!format_) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    // A value set by a program comes back exactly, such as 12.3456 where the field shows 12.346.
    // Only typed text is read again.
    Number number = value_;
    if (typed_) RETURN_IF_FAILED(ReadTyped(&number));
    return ToVariant(number).CopyTo(value);
  });
}

std::u16string UOMControl::TypedText() const { return JoinWithUnits(texts_, units_); }

HRESULT UOMControl::ReadTyped(Number* value) const {
  value->reset();
  const com::String text(TypedText());
  // Nothing typed is no value, which is allowed and not a syntax error.
  if (text.empty()) return S_OK;
  // Who deletes the degrees of an angle means all of it, not the minutes that still stand there.
  if (value_ && texts_.front().empty()) return E_UOMCTRL_SYNTAXERROR;
  // The format can refuse a text by failing or by not having understood it; both count as a syntax
  // error.
  VARIANT_BOOL understood = VARIANT_FALSE;
  double number = 0;
  if (FAILED(format_->ToNumber(text.get(), &understood, &number)) || !understood)
    return E_UOMCTRL_SYNTAXERROR;
  // The limits themselves are allowed: with the usual ones 360 passes and 400 doesn't.
  if ((minimum_ && number < *minimum_) || (maximum_ && number > *maximum_)) return E_UOMCTRL_OUTOFLIMITS;
  *value = number;
  return S_OK;
}

// Gives what stands in the fields, even if get_Value would refuse it.
HRESULT UOMControl::get_Text(BSTR* text) {
  if (!text) return E_POINTER;
  *text = nullptr;
  return format_ ? com::Guard([&] { return com::CopyText(TypedText(), text); }) : E_FAIL;
}

HRESULT UOMControl::put_Text(BSTR text) {
  if (!format_) return E_FAIL;
  if (com::View(text).empty()) return put_Value(VARIANT());
  com::Variant number(com::View(text));
  if (SUCCEEDED(number.ChangeType(VT_R8))) return put_Value(number);
  const com::Ref<IUOMControl> keep(this);
  const HRESULT result = com::Guard([&]() -> HRESULT {
    const std::vector<std::u16string> texts = SplitByUnits(com::View(text), units_);
    PutTexts(texts);
    // PutTexts keeps BoxChanged quiet, so the text has to be declared typed here; reading it then
    // applies syntax and limits.
    typed_ = true;
    return texts.size() == units_.size() ? S_OK : E_FAIL;
  });
  FireNumber<UnitSink>(DISPID_IUOMControlEvents_ValueChanged);
  return result;
}

// Both numbers are converted before either is stored, so a failure keeps the old pair. An empty
// one means no limit on that side. The present content isn't judged until it is read again.
HRESULT UOMControl::SetLimits(VARIANT MinValue, VARIANT MaxValue) {
  Number minimum, maximum;
  RETURN_IF_FAILED(ToNumber(MinValue, &minimum));
  RETURN_IF_FAILED(ToNumber(MaxValue, &maximum));
  minimum_ = minimum;
  maximum_ = maximum;
  return S_OK;
}

HRESULT UOMControl::GetLimits(VARIANT* MinValue, VARIANT* MaxValue) {
  if (!MinValue || !MaxValue) return E_POINTER;
  *MinValue = ToVariant(minimum_).Detach();
  *MaxValue = ToVariant(maximum_).Detach();
  return S_OK;
}

// ---- the format

// Values of another kind of quantity are lost.
HRESULT UOMControl::ConvertTo(IUOMFormat* format, std::initializer_list<Number*> values) const {
  // Has to run while format_ is still the old format, whose unit the numbers are in. They are
  // changed in place, so callers pass copies.
  com::Ref<IUnitbase> from, to;
  com::Ref<IUnitbaseBase> fromBase, toBase;
  RETURN_IF_FAILED(format_->get_Unitbase(from.Out()));
  RETURN_IF_FAILED(format->get_Unitbase(to.Out()));
  if (!from || !to) return E_FAIL;
  RETURN_IF_FAILED(from->get_Base(fromBase.Out()));
  RETURN_IF_FAILED(to->get_Base(toBase.Out()));
  if (!fromBase || !toBase) return E_FAIL;
  VARIANT_BOOL same = VARIANT_FALSE;
  // If this call fails, the flag stays false and the numbers are dropped instead of being taken
  // over in the wrong unit.
  fromBase->IsSameBase(toBase, &same);
  // From metres to feet a limit of 100 becomes 328.084; from degrees to metres it is emptied.
  for (Number* value : values) {
    if (!same) {
      value->reset();
    } else if (*value) {
      RETURN_IF_FAILED(common::ConvertUnits(from, to, **value, &**value));
    }
  }
  return S_OK;
}

// Works on copies until units and numbers are ready, so a format that can't be read or converted
// to leaves the control as it was.
HRESULT UOMControl::putref_Format(IUOMFormat* format) {
  if (!format) return E_INVALIDARG;
  const com::Ref<IUOMControl> keep(this);
  const HRESULT result = com::Guard([&]() -> HRESULT {
    std::vector<std::u16string> units;
    RETURN_IF_FAILED(ReadUnits(format, &units));
    Number value = value_, minimum = minimum_, maximum = maximum_;
    // Typed text can only be read by the format it was typed for. What that refuses is dropped.
    if (typed_ && FAILED(ReadTyped(&value))) value.reset();
    if (format_) RETURN_IF_FAILED(ConvertTo(format, {&value, &minimum, &maximum}));
    format_ = format;
    units_ = std::move(units);
    minimum_ = minimum;
    maximum_ = maximum;
    // Must match the new units before BuildBoxes, which takes the texts of new boxes from here.
    texts_.assign(units_.size(), {});
    if (hwnd()) BuildBoxes();
    return Show(value);
  });
  // Also fired when the format was taken over but the value couldn't be shown in it.
  if (SUCCEEDED(result) || com::SameObject(format_, format))
    FireNumber<UnitSink>(DISPID_IUOMControlEvents_ValueChanged);
  return result;
}

// ---- look

HRESULT UOMControl::put_ReadOnly(VARIANT_BOOL on) {
  readOnly_ = on != VARIANT_FALSE;
  // Reaches only the boxes there are; later ones get the style when BuildBoxes creates them.
  for (const auto& box : boxes_) ui::SendMessage(box->hwnd(), ui::EM_SETREADONLY, readOnly_);
  UpdateColors();
  dirty_ = true;
  return S_OK;
}

HRESULT UOMControl::put_InvalidTextColor(uint32_t color) {
  return Set(DISPID_IUOMControl_InvalidTextColor, &invalidText_, color, [&] { UpdateColors(); });
}
HRESULT UOMControl::put_InvalidBkgndColor(uint32_t color) {
  return Set(DISPID_IUOMControl_InvalidBkgndColor, &invalidBack_, color, [&] { UpdateColors(); });
}

void UOMControl::AppearanceChanged() {
  // A changed edge shows only after SWP_FRAMECHANGED makes the window work out its frame again.
  const uint32_t edge = ui::FlagIf(appearance_ == ap3D, ui::WS_EX_CLIENTEDGE);
  for (const auto& box : boxes_) {
    ui::SetExStyle(box->hwnd(), edge);
    ui::SetWindowPos(
        box->hwnd(), 0, {},
        ui::SWP_NOSIZE | ui::SWP_NOMOVE | ui::SWP_NOZORDER | ui::SWP_NOACTIVATE | ui::SWP_FRAMECHANGED);
  }
}

void UOMControl::FontChanged() {
  // The widths are measured in the font, so they have to be worked out again. Before there is a
  // window, WM_CREATE takes care of it.
  if (hwnd()) BuildBoxes();
}

// A locked value is black on grey, a refused one as the form wants it.
void UOMControl::UpdateColors() {
  // Being locked goes before being refused: a read-only field with a bad value isn't red.
  const bool locked = readOnly_ || !enabled_;
  const ui::TextColors colors{.text = locked   ? ui::Rgb(0, 0, 0)
                                      : valid_ ? ui::GetSysColor(ui::COLOR_WINDOWTEXT)
                                               : invalidText_};
  for (const auto& box : boxes_) {
    box->SetDefaultColors(colors);
    box->SetBackground(Background());
  }
  ui::InvalidateRect(hwnd());
}

// Used for the boxes and for the space between them, so that a field and its unit look like one.
ui::Color UOMControl::Background() const {
  if (readOnly_ || !enabled_) return ui::GetSysColor(ui::COLOR_BTNFACE);
  return valid_ ? ui::GetSysColor(ui::COLOR_WINDOW) : invalidBack_;
}

// ---- windows

// A box that somebody is typing in stays.
void UOMControl::BuildBoxes() {
  // Only surplus boxes go. The others keep their windows and with them the focus, whatever the new
  // units are.
  if (boxes_.size() > units_.size()) boxes_.resize(units_.size());
  needed_.clear();
  std::vector<std::u16string> widest;
  // The widest number expected. Limits of -360 and 360 give 360; without a maximum it is 1000 / 9
  // = 111.1 for several units and a number of twelve digits for a single one.
  const double sample = maximum_ ? std::max(std::fabs(*maximum_), std::fabs(minimum_.value_or(0)))
                                 : std::pow(10, units_.size() > 1 ? kWidestDegrees : kWidestDigits) / 9;
  if (!format_ || FAILED(TextsOf(sample, &widest))) widest.assign(units_.size(), {});
  // A quarter more than the text itself needs.
  const auto width = [&](std::u16string_view text) { return ui::MeasureText(Font(), text).cx * 5 / 4; };
  for (std::size_t i = 0; i < units_.size(); ++i) {
    // A unit whose sample has a single digit still gets room for a second one.
    if (widest[i].size() < 2) widest[i] += u'0';
    needed_.push_back({.box = width(widest[i]), .unit = width(units_[i])});
    if (i < boxes_.size()) {
      ui::SendMessage(boxes_[i]->hwnd(), ui::WM_SETFONT, Font());
      continue;
    }
    auto box = std::make_unique<Box>(*this);
    // After a failure there are fewer boxes than units, which is why other loops run over the
    // boxes.
    if (!box->Create({.text = texts_[i],
                      .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_CLIPSIBLINGS | ui::ES_RIGHT |
                               ui::ES_AUTOHSCROLL | ui::FlagIf(readOnly_, ui::ES_READONLY),
                      .exStyle = ui::FlagIf(appearance_ == ap3D, ui::WS_EX_CLIENTEDGE),
                      .parent = hwnd(),
                      .id = static_cast<int32_t>(i) + 1,
                      .classStyle = ui::CS_DBLCLKS | ui::CS_HREDRAW | ui::CS_VREDRAW}))
      break;
    ui::SendMessage(box->hwnd(), ui::WM_SETFONT, Font());
    boxes_.push_back(std::move(box));
  }
  PlaceBoxes();
  UpdateColors();
}

// What is typed in place of minutes and seconds has their room, too: all of it can be read. They keep enough
// for a caret.
void UOMControl::PlaceBoxes() {
  const ui::Rect client = ui::GetClientRect(hwnd());
  std::vector<FieldPlace> needed = needed_;
  const auto typed = std::ranges::find_if(texts_, [](const auto& text) { return !text.empty(); });
  // Equals the number of texts when all are empty; the comparison below then keeps ReplacesNext
  // from being asked about a field that doesn't exist.
  const std::size_t first = typed - texts_.begin();
  if (first < needed.size() && ReplacesNext(first) &&
      std::all_of(typed + 1, texts_.end(), [](const auto& text) { return text.empty(); })) {
    // With needs of 24, 16 and 40 the last two shrink to 3 each, so the degrees get 24 parts of 30
    // instead of 24 of 80.
    for (std::size_t i = first + 1; i < needed.size(); ++i) needed[i].box = needed[first].box / 8;
  }
  places_ = PlaceFields(needed, client.Width());
  for (std::size_t i = 0; i < boxes_.size(); ++i) {
    const FieldPlace& place = places_[i];
    ui::MoveWindow(boxes_[i]->hwnd(), {place.left, 0, place.left + place.box, client.bottom});
  }
  // The units are painted by the control itself and have to follow the boxes.
  ui::InvalidateRect(hwnd());
}

// The height of a number is taken from its box by way of screen coordinates, so an edge around the
// box moves the unit down as well.
void UOMControl::Paint() {
  ui::PaintDC dc(hwnd());
  ui::Canvas canvas(dc);
  canvas.Fill(dc.rect(), Background());
  canvas.Font(Font()).TextColor(kUnitColor);
  for (std::size_t i = 0; i < boxes_.size(); ++i) {
    const FieldPlace& place = places_[i];
    // On the line of the number.
    const int top =
        ui::ScreenToClient(hwnd(), ui::ClientToScreen(boxes_[i]->hwnd(), boxes_[i]->PointOf(0))).y;
    const int left = place.left + place.box;
    canvas.Text(units_[i], {left, top, left + place.unit, ui::GetClientRect(hwnd()).bottom},
                ui::DT_SINGLELINE | ui::DT_CENTER | ui::DT_TOP | ui::DT_NOPREFIX);
  }
}

ui::LRESULT UOMControl::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // Handlers of events fired on the way may release the last outside reference.
  const com::Ref<IUOMControl> keep(this);
  switch (message) {
    case ui::WM_CREATE:
      BuildBoxes();
      return 0;
    case ui::WM_DESTROY:
      // The texts stay, and a window created later starts with them. Judging as valid takes back
      // the colour and the note in the status bar.
      boxes_.clear();
      Judge(S_OK);
      break;
    case ui::WM_SIZE:
      PlaceBoxes();
      return 0;
    case ui::WM_PAINT:
      Paint();
      return 0;
    case ui::WM_SETFONT:
      cellFont_ = static_cast<ui::HFONT>(wParam);
      BuildBoxes();
      return 0;
    case ui::WM_SETFOCUS:
      // The control never keeps the focus itself. Everything is selected, so typing replaces the
      // first field.
      FocusBox(0, true);
      return 0;
    case ui::WM_LBUTTONDOWN:  // on a unit: it is part of the number's field to people
      FocusBox(IsEmpty() ? 0 : BoxBefore(ui::UnpackPoint(lParam).x), false, true);
      return 0;
    case ui::WM_COMMAND:
      if (ui::HighWord(wParam) == ui::EN_UPDATE) BoxChanged();
      return 0;
    case ui::EM_CANUNDO:  // like a typed row of a list: what is red waits to be corrected
      return !valid_;
    default:
      break;
  }
  return Next(message, wParam, lParam);
}

// ---- typing

std::ptrdiff_t UOMControl::BoxAt(ui::HWND window) const {
  const auto at =
      std::find_if(boxes_.begin(), boxes_.end(), [&](const auto& box) { return box->hwnd() == window; });
  // -1 also for a window that is none of the boxes.
  return at == boxes_.end() ? -1 : at - boxes_.begin();
}

// Whoever clicks into an empty angle begins with the degrees, wherever he hits it.
bool UOMControl::IsEmpty() const { return std::ranges::all_of(texts_, &std::u16string::empty); }

// The places are sorted by their left edge, and the last one that begins at or before x is wanted:
// with edges at 0, 45 and 90, x = 44 gives 0 and x = 45 gives 1. A unit thus belongs to the box in
// front of it.
std::ptrdiff_t UOMControl::BoxBefore(int x) const {
  const auto behind = std::ranges::upper_bound(places_, x, {}, &FieldPlace::left);
  return behind - places_.begin() - 1;
}

// False when there is no such box, which is how Tab notices that it has to leave the control. The
// caret goes to the end when a field is entered from behind, otherwise to the start.
bool UOMControl::FocusBox(std::ptrdiff_t index, bool selectAll, bool atEnd) {
  if (index < 0 || index >= std::ssize(boxes_)) return false;
  ui::RichLine& line = *boxes_[index];
  const std::size_t length = line.Content().Length();
  if (!ui::SetFocus(line.hwnd())) return false;
  if (selectAll) {
    line.Select(0, length);
  } else {
    line.Select(atEnd ? length : 0, atEnd ? length : 0);
  }
  return true;
}

// S_OK means the key is used up, S_FALSE that it goes its normal way, to the box or to the form.
HRESULT UOMControl::TranslateAccelerator(const ui::Msg* msg) {
  const std::ptrdiff_t at = msg ? BoxAt(msg->hwnd) : -1;
  if (at < 0 || msg->message != ui::WM_KEYDOWN) return S_FALSE;
  if (msg->wParam == ui::VK_TAB) {
    if (ui::IsKeyDown(ui::VK_CONTROL)) return S_FALSE;
    if (ui::IsKeyDown(ui::VK_SHIFT)) return FocusBox(at - 1, true) ? S_OK : S_FALSE;
    // No minutes follow "45.5" or "45°30'", so what is typed next is the next value.
    return !ReplacesNext(at) && FocusBox(at + 1, true) ? S_OK : S_FALSE;
  }
  const ui::EditText& content = boxes_[at]->Content();
  // With a selection, or with Shift to make one, arrows and Backspace belong to the box.
  if (content.HasSelection() || ui::IsKeyDown(ui::VK_SHIFT)) return S_FALSE;
  if ((msg->wParam == ui::VK_LEFT || msg->wParam == ui::VK_BACK) && content.Caret() == 0) {
    // Only moves, so the first Backspace at a border deletes nothing. In the first field there is
    // nowhere to go, and the key is used up all the same.
    FocusBox(at - 1, false, true);
    return S_OK;
  }
  if (msg->wParam == ui::VK_RIGHT && content.Caret() == content.Length()) {
    FocusBox(at + 1, false);
    return S_OK;
  }
  return S_FALSE;
}

// A fraction of degrees replaces the minutes and seconds, and so do pasted ones.
bool UOMControl::ReplacesNext(std::size_t box) const {
  return HasFraction(texts_[box]) || GoesBeyondUnit(texts_[box], units_[box]);
}

void UOMControl::ClearBehind(std::size_t box) {
  // Otherwise each emptied box would lead back into BoxChanged.
  writing_ = true;
  for (std::size_t i = box + 1; i < boxes_.size(); ++i) {
    texts_[i].clear();
    ui::SetWindowText(boxes_[i]->hwnd(), {});
  }
  writing_ = false;
}

void UOMControl::BoxChanged() {
  if (writing_) return;
  // Compares all boxes with their texts instead of asking which one reported.
  for (std::size_t i = 0; i < boxes_.size(); ++i) {
    std::u16string text = boxes_[i]->Content().Text();
    if (text == texts_[i]) continue;
    texts_[i] = std::move(text);
    // Empties box and text together, so the rest of this loop finds nothing changed there.
    if (ReplacesNext(i)) ClearBehind(i);
  }
  PlaceBoxes();
  // Set before the event, so a handler that asks for the value gets what was just typed.
  typed_ = true;
  FireNumber<UnitSink>(DISPID_IUOMControlEvents_ValueChanged);
}

void UOMControl::BoxFocused() {
  // Only the first box entered fires; moving on to another field finds the flag set.
  if (!std::exchange(focused_, true)) FireNumber<UnitSink>(DISPID_IUOMControlEvents_EnterFocus);
}

void UOMControl::BoxLeft(ui::HWND next) {
  com::Variant ignored;
  // Just the result matters here: it says whether the text can be taken.
  Judge(get_Value(ignored.Out()));
  // The focus may have gone to a neighbouring field, which isn't leaving the control.
  if (Holds(next)) return;
  focused_ = false;
  FireNumber<UnitSink>(DISPID_IUOMControlEvents_KillFocus);
}

static std::span<const std::u16string> UpToLastFilled(std::span<const std::u16string> texts) {
  while (!texts.empty() && texts.back().empty()) texts = texts.first(texts.size() - 1);
  return texts;
}

// What can't be taken is red, and the status bar says why.
void UOMControl::Judge(HRESULT read) {
  // Something refused twice in a row goes on, since its text or the reason may be another one;
  // only the colours are spared. Once it is valid again, the empty reason replaces the old note.
  const bool valid = SUCCEEDED(read), wasValid = std::exchange(valid_, valid);
  if (valid && wasValid) return;
  if (valid != wasValid) UpdateColors();
  std::u16string reason;
  const std::u16string text = JoinWithUnits(UpToLastFilled(texts_), units_);
  if (read == E_UOMCTRL_SYNTAXERROR)
    reason = common::FilledText(units_.size() > 1 ? IDS_UNREADABLE_ANGLE : IDS_UNREADABLE,
                                {text, os::UserLocale().decimalSign});
  if (read == E_UOMCTRL_OUTOFLIMITS) reason = common::FilledText(IDS_OUT_OF_RANGE, {text});
  note_.Show(common::RunningSurveyEditor().As<ISurveyEditor>(), reason);
}

// ---- by number

namespace {

using U = IUOMControl;
// The order matters: StoredProperties cuts off the end of this table, so a new property that is to
// be saved belongs in front of value and text.
constexpr common::ControlProperty<U> kProperties[] = {
    common::DescribeProperty<&U::put_Appearance, &U::get_Appearance>(DISPID_IUOMControl_Appearance),
    common::DescribeProperty<&U::put_BorderStyle, &U::get_BorderStyle>(DISPID_IUOMControl_BorderStyle),
    common::DescribeProperty<&U::put_Enabled, &U::get_Enabled>(common::DISPID_ENABLED),
    common::DescribeProperty<&U::put_ReadOnly, &U::get_ReadOnly>(DISPID_IUOMControl_ReadOnly),
    common::DescribeFont<U>(common::DISPID_FONT),
    common::DescribeProperty<&U::put_InvalidTextColor, &U::get_InvalidTextColor>(
        DISPID_IUOMControl_InvalidTextColor),
    common::DescribeProperty<&U::put_InvalidBkgndColor, &U::get_InvalidBkgndColor>(
        DISPID_IUOMControl_InvalidBkgndColor),
    common::DescribeProperty<&U::put_TabStop, &U::get_TabStop>(common::DISPID_TABSTOP),
    common::DescribeProperty<&U::put_Value, &U::get_Value>(DISPID_IUOMControl_Value),
    common::DescribeProperty<&U::put_Text, &U::get_Text>(DISPID_IUOMControl_Text),
};
constexpr auto kNumbers = common::AllNumbers(kProperties);
constexpr std::size_t kNotStored = 2;  // the last ones: value and text

}  // namespace

std::span<const common::ControlProperty<IUOMControl>> UOMControl::Properties() { return kProperties; }
std::span<const int32_t> UOMControl::StoredProperties() {
  return std::span(kNumbers).first(kNumbers.size() - kNotStored);
}

}  // namespace inputkit
