/*
 * Turns keys, mouse and focus into moves of the caret and requests to the owner, for a line that
 * is a row of fields. The owner holds the fields; handlers ask it for Line each time and work out
 * ranges from that, so no copy has to be kept in step. Typed characters go to owner_.Edit, which
 * decides what becomes of the field. Keys are looked at before RichLine sees them, mouse presses
 * after it, when KeepToField corrects the selection.
 */
#include "inputkit/ident/ident_text.h"

#include <algorithm>

#include "inputkit/resource_ids.h"
#include "ui/drawing/resource_picture.h"

namespace inputkit {

namespace {

constexpr int kTickHeight = 4;

std::size_t Place(int position) { return static_cast<std::size_t>(position); }

}  // namespace

bool IdentText::Enter(int field) {
  const FieldRange range = owner_.Line().RangeOf(field);
  if (!range) return false;
  if (owner_.MayEdit(field)) {
    // The anchor comes first, so the caret ends up at the start: for P12 in "Point P12 1001" this
    // is Select(9, 6).
    Select(Place(range.end), Place(range.start));
  } else {
    MoveTo(range.start);
  }
  return true;
}

bool IdentText::IsEntered(int field) const {
  const FieldRange range = owner_.Line().RangeOf(field);
  const std::size_t anchor = Content().Anchor(), caret = Content().Caret();
  return range && std::min(anchor, caret) == Place(range.start) &&
         std::max(anchor, caret) == Place(range.end);
}

// ---- keys

void IdentText::Move(bool backwards) {
  const IdentLine line = owner_.Line();
  const int caret = static_cast<int>(Content().Caret()), anchor = static_cast<int>(Content().Anchor());
  if (ui::IsKeyDown(ui::VK_CONTROL)) {
    // Behind the last shown field NextField gives kNoField, its range is empty and the caret
    // stays.
    const FieldRange next = line.RangeOf(line.NextField(line.FieldAt(caret), backwards));
    if (next) MoveTo(next.start);
    return;
  }
  if (ui::IsKeyDown(ui::VK_SHIFT)) {
    // The field of the anchor sets the bounds. With P12 at 6 to 9 and the caret at 9, going right
    // asks for 10 and nothing happens.
    const int to = caret + (backwards ? -1 : 1), field = line.FieldAt(anchor);
    const FieldRange range = line.RangeOf(field);
    if (owner_.MayEdit(field) && to >= range.start && to <= range.end) Select(Place(anchor), Place(to));
    return;
  }
  // A selection is only dropped, at the end the key points to; the caret moves on with the next
  // key.
  if (anchor != caret) return MoveTo(backwards ? std::min(anchor, caret) : std::max(anchor, caret));
  const int next = line.NextPlace(caret, backwards);
  if (next >= 0) MoveTo(next);
}

void IdentText::GoToEnd(bool atStart) {
  const IdentLine line = owner_.Line();
  const std::size_t anchor = Content().Anchor();
  if (ui::IsKeyDown(ui::VK_CONTROL)) {
    const int count = static_cast<int>(line.fields().size());
    for (int i = 0; i < count; ++i) {
      // The first shown field from that side. Ctrl+End thus goes to the start of the last field,
      // not behind it.
      if (const FieldRange range = line.RangeOf(atStart ? i : count - 1 - i)) return MoveTo(range.start);
    }
    return;
  }
  const int field = line.FieldAt(static_cast<int>(anchor));
  const FieldRange range = line.RangeOf(field);
  if (!range) return;
  const int to = atStart ? range.start : range.end;
  if (!ui::IsKeyDown(ui::VK_SHIFT)) return MoveTo(to);
  if (owner_.MayEdit(field)) Select(anchor, Place(to));
}

bool IdentText::PressKey(ui::UINT key) {
  switch (key) {
    case ui::VK_LEFT:
    case ui::VK_UP:
      Move(true);
      return true;
    case ui::VK_RIGHT:
    case ui::VK_DOWN:
      Move(false);
      return true;
    case ui::VK_HOME:
    case ui::VK_END:
      GoToEnd(key == ui::VK_HOME);
      return true;
    case ui::VK_BACK:
      return true;  // its character follows
    case ui::VK_DELETE:
      // Unlike Backspace, Delete sends no character message, so the edit is made here.
      owner_.Edit(EditKey::kDelete, 0);
      return true;
    case ui::VK_F4:
      return owner_.Browse();
    default:
      return false;
  }
}

// ---- mouse

// A selection never leaves the field where it began, and no caret stands in a gap.
void IdentText::KeepToField() {
  const IdentLine line = owner_.Line();
  const int anchor = static_cast<int>(Content().Anchor()), caret = static_cast<int>(Content().Caret());
  int field = line.FieldAt(anchor);
  if (field == kNoField) {
    // From within a gap the next place to the right is the start of the field behind it; an empty
    // line gives 0.
    const int next = line.NextPlace(anchor, false);
    return MoveTo(next >= 0 ? next : 0);
  }
  const FieldRange range = line.RangeOf(field);
  // In a locked field the selection shrinks to its anchor.
  const int kept = owner_.MayEdit(field) ? std::clamp(caret, range.start, range.end) : anchor;
  if (kept != caret) Select(Place(anchor), Place(kept));
}

// A padlock over what can't be changed.
void IdentText::ShowPointer() const {
  static const ui::HCURSOR locked = ui::LoadCursor(IDC_LOCKED);
  const ui::Point at = ui::ScreenToClient(hwnd(), ui::GetCursorPos());
  const int field = owner_.Line().FieldAt(static_cast<int>(PositionAt(at)));
  if (field != kNoField && !owner_.MayEdit(field)) {
    ui::SetCursor(locked);
  } else {
    ui::SetCursor(ui::LoadSystemCursor(field == kNoField ? ui::IDC_ARROW : ui::IDC_IBEAM));
  }
}

ui::LRESULT IdentText::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_KEYDOWN:
      if (PressKey(static_cast<ui::UINT>(wParam))) return 0;
      break;
    case ui::WM_SYSKEYDOWN:
      if (wParam == ui::VK_DOWN && owner_.Browse()) return 0;
      break;
    case ui::WM_CHAR: {
      const auto character = static_cast<char16_t>(wParam);
      // Ctrl+A and Ctrl+C arrive as the characters 1 and 3, Ctrl+Backspace as 127. Copying is left
      // to RichLine; other control characters end here.
      constexpr char16_t kSelectAll = 1, kCopy = 3;
      if (character == ui::VK_BACK) {
        owner_.Edit(EditKey::kBackspace, 0);
      } else if (character >= u' ' && character != 127) {
        owner_.Edit(EditKey::kCharacter, character);
      } else if (character == kSelectAll) {
        Enter(CaretField());  // a selection never leaves its field
      } else if (character == kCopy) {
        break;
      }
      return 0;
    }
    case ui::EM_SETSEL:
      if (wParam != 0 || lParam != -1) break;
      Enter(CaretField());  // as for the key: what is typed over several fields goes nowhere
      return 0;
    case ui::WM_CUT:
    // Swallowed, because the text has to change through the owner, whose fields it shows.
    case ui::WM_CLEAR:
    case ui::WM_PASTE:
    case ui::WM_UNDO:
    case ui::WM_CONTEXTMENU:
      return 0;
    case ui::WM_LBUTTONDBLCLK:
      Enter(CaretField());
      return 0;
    case ui::WM_RBUTTONDOWN:  // takes the caret there, though no menu follows
      OnMessage(ui::WM_LBUTTONDOWN, wParam, lParam);
      return OnMessage(ui::WM_LBUTTONUP, wParam, lParam);
    case ui::WM_SETCURSOR:
      if (ui::LowWord(static_cast<ui::WPARAM>(lParam)) != ui::HTCLIENT) break;
      ShowPointer();
      return 1;
    case ui::WM_LBUTTONDOWN:
    case ui::WM_MOUSEMOVE: {
      // Taken before RichLine handles the press: that may bring the focus, and a handler of
      // EnterFocus may fill in fields.
      const std::size_t length = Content().Length();
      const ui::LRESULT result = RichLine::OnMessage(message, wParam, lParam);
      // Such a handler may also have destroyed the window.
      if (!hwnd()) return result;
      // Without the button held a move selects nothing, so only a press or a drag is corrected.
      if (message == ui::WM_LBUTTONDOWN || ui::GetCapture() == hwnd()) KeepToField();
      if (message == ui::WM_LBUTTONDOWN && Content().Length() != length) {
        // Ends the drag, or the next move of the mouse would change the selection made here.
        ui::ReleaseCapture();
        Enter(CaretField());  // proposed as the focus came
      }
      // Keys that follow a click on a locked prefix would go nowhere.
      if (message == ui::WM_LBUTTONDOWN && !owner_.MayEdit(CaretField())) {
        if (const int entry = owner_.EntryField(); owner_.MayEdit(entry)) Enter(entry);
      }
      owner_.Hover(owner_.Line().FieldAt(static_cast<int>(PositionAt(ui::UnpackPoint(lParam)))));
      return result;
    }
    case ui::WM_SETFOCUS:
    case ui::WM_KILLFOCUS: {
      // RichLine goes first, so that the selection made in FocusChanged is the last word.
      const ui::LRESULT result = RichLine::OnMessage(message, wParam, lParam);
      owner_.FocusChanged(message == ui::WM_SETFOCUS, static_cast<ui::HWND>(wParam));
      return result;
    }
    default:
      break;
  }
  return RichLine::OnMessage(message, wParam, lParam);
}

// ---- drawing

void IdentText::DrawPiece(ui::Canvas& canvas, ui::Point at, std::size_t start, std::u16string_view piece) {
  RichLine::DrawPiece(canvas, at, start, piece);
  if (!marksGaps) return;
  const IdentLine line = owner_.Line();
  const int bottom = ui::GetClientRect(hwnd()).bottom;
  int before = -1;  // where the last field ended
  for (int i = 0; i < std::ssize(line.fields()); ++i) {
    const FieldRange range = line.RangeOf(i);
    if (!range) continue;
    // A line comes in pieces; a tick is drawn with the piece that holds the first place of its
    // gap, 5 in "Point P12".
    if (before >= 0 && Place(before) >= start && Place(before) < start + piece.size()) {
      const int left = PointOf(Place(before)).x, right = PointOf(Place(range.start)).x;
      canvas.Fill({left, bottom - kTickHeight, std::max(right - 1, left + 2), bottom},
                  ui::GetSysColor(ui::COLOR_BTNSHADOW));
    }
    before = range.end;
  }
}

}  // namespace inputkit
