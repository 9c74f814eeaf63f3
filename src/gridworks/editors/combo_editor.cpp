/*
 * Edits a cell through a text field with a button and a drop-down list, all fed by the row's list
 * of codes and texts. The field remembers the chosen code beside its text and gives that code back
 * while the text is unchanged. Keys, typing and the button either step to another entry directly
 * or open the list, which then holds the mouse capture until an entry is taken or the list is
 * dismissed. The list counts as open while its copy of the choices isn't empty, so these are
 * filled before its window appears and cleared before it goes.
 */
#include "gridworks/editors/combo_editor.h"

#include "common/values/values.h"
#include "gridworks/ultra_grid.h"

namespace gridworks {

// ---- what the row sees

HRESULT ComboObject::get_ListVisible(VARIANT_BOOL* visible) {
  if (!visible) return E_POINTER;
  // The row may keep this object beyond the edit. Closing the editor clears the link, and calls
  // then fail instead of reaching a closed field.
  if (!editor_) return E_FAIL;
  *visible = editor_->ListOpen() ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT ComboObject::ShowList(VARIANT_BOOL visible, VARIANT initialValue) {
  if (!editor_) return E_FAIL;
  const bool show = visible != VARIANT_FALSE;
  // Asking for the state that is there already succeeds. Without this, a second request to show
  // would fail, as OpenList returns false for an open list.
  if (editor_->ListOpen() == show) return S_OK;
  if (show) return editor_->OpenList(com::Variant(initialValue)) ? S_OK : E_FAIL;
  editor_->CloseList(false);
  return S_OK;
}

// ---- the field

bool ComboField::Open(const EditRequest& request, const ui::Rect& place,
                      com::Ref<IGridCellEditComboBox> list) {
  VARIANT_BOOL fixed = VARIANT_FALSE;
  list_ = std::move(list);
  // Free text is the fallback: a list that fails to answer counts as not fixed.
  free_ = FAILED(list_->get_DomainFixed(&fixed)) || fixed == VARIANT_FALSE;
  chosen_ = {};
  word_.clear();
  EditRequest inner = request;
  inner.parent = frame_.hwnd();
  // The list has to be set by now, because Begin calls Show, which looks the value up in it. The
  // row gets the frame's object as the control, not the field.
  return Begin(inner, place, 0, frame_.object_, frame_.object_->state());
}

bool ComboField::Show(const com::Variant& value) {
  if (common::IsMissing(value)) return true;
  VARIANT_BOOL valid = VARIANT_FALSE;
  const bool listed = SUCCEEDED(list_->CodeValid(value, &valid)) && valid != VARIANT_FALSE;
  com::Variant text = value;
  if (listed) {
    // A listed code without a text of its own is shown as the code itself.
    const com::String own = TextOf([&](BSTR* out) { list_->GetText(value, out); });
    if (!own.empty()) text = com::Variant(own.view());
  }
  if (FAILED(text.ChangeType(VT_BSTR))) return false;
  // An unlisted value is kept without a code, so Value later returns it as text.
  Put({listed ? value : com::Variant(), std::u16string(text.Text())});
  return true;
}

void ComboField::Put(const Choice& choice) {
  ui::SetWindowText(hwnd(), choice.text);
  // The text is read back from the window, since Value compares with what the window holds and not
  // with what it was given.
  chosen_ = {choice.code, Text()};
}

com::Variant ComboField::Value() const {
  const std::u16string text = Text();
  // With code 7 shown as "Seven", an untouched field gives 7. Changed to "Sevens" it gives that
  // text, and changed back to "Seven" it gives 7 again.
  return common::IsMissing(chosen_.code) || text != chosen_.text ? com::Variant(text) : chosen_.code;
}

void ComboField::Take(const Choice& choice) {
  Put(choice);
  SelectAll();
}

bool ComboField::PressKey(ui::UINT key, ui::LPARAM) {
  const bool open = frame_.ListOpen();
  const bool alt = ui::IsKeyDown(ui::VK_MENU);
  switch (key) {
    case ui::VK_BACK:
    case ui::VK_DELETE:
      // True swallows the key: in a fixed list nothing may be deleted from the text.
      return !free_;
    case ui::VK_TAB:
      return false;
    case ui::VK_RETURN:
    case ui::VK_ESCAPE:
      if (open) frame_.CloseList(key == ui::VK_RETURN);
      // With the list closed, Return and Escape go on to the grid, where they can end the edit.
      // With it open they end just the list.
      return open;
    case ui::VK_F4:
      // Alt+F4 belongs to the window, not to the list.
      if (alt) return false;
      open ? frame_.CloseList(false) : void(frame_.OpenList(Value()));
      return true;
    case ui::VK_HOME:
    case ui::VK_END:
    case ui::VK_LEFT:
    case ui::VK_RIGHT:
      if (free_ && !(open && (key == ui::VK_HOME || key == ui::VK_END))) return false;  // the caret's
      break;
    case ui::VK_PRIOR:
    case ui::VK_NEXT:
    case ui::VK_UP:
    case ui::VK_DOWN:
      break;
    default:
      return false;
  }
  if (alt) {
    open ? frame_.CloseList(false) : void(frame_.OpenList(Value()));
  } else if (open) {
    // The list runs downwards, so left and right count as up and down.
    frame_.PressListKey(key == ui::VK_LEFT ? ui::VK_UP : key == ui::VK_RIGHT ? ui::VK_DOWN : key);
  } else {
    Step(key);
  }
  return true;
}

// Another entry without opening the list.
void ComboField::Step(ui::UINT key) {
  const std::vector<Choice> choices = frame_.Choices();
  const auto count = static_cast<int32_t>(choices.size());
  const com::Variant value = Value();
  // Searches from the end and stays at -1 when the value is no entry, as with free text.
  int32_t now = count - 1;
  while (now >= 0 && !common::SameValue(choices[now].code, value)) --now;
  const int32_t page = frame_.VisibleRows();
  int32_t next = now;
  switch (key) {
    case ui::VK_HOME:
      next = 0;
      break;
    case ui::VK_END:
      next = count - 1;
      break;
    case ui::VK_UP:
      next = now < 0 ? count - 1 : now - 1;
      break;
    case ui::VK_PRIOR:
      // Without a current entry, paging up starts behind the last one: of 10 entries with a page
      // of 5 it goes to index 5. From index 3 it gives -2, which is clamped to 0 below.
      next = (now < 0 ? count : now) - page;
      break;
    case ui::VK_DOWN:
      next = now + 1;
      break;
    case ui::VK_NEXT:
      next = now + page;
      break;
    default:
      return;
  }
  // In an empty list this gives 0, which the test against the count then rejects. At either end
  // the index stays the same and the text isn't set again.
  next = std::clamp(next, 0, std::max(0, count - 1));
  if (next != now && next < count) Take(choices[next]);
}

ui::LRESULT ComboField::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // Handling a message can call the row, which may let go of the grid. This reference keeps it
  // alive until the return.
  const com::Ref<IUltraGrid> keep(&grid_);
  switch (message) {
    case ui::WM_CHAR:
      if (Type(wParam, lParam)) return 0;
      break;
    case ui::WM_LBUTTONDOWN:
    case ui::WM_LBUTTONDBLCLK:
      if (free_) break;
      // A fixed text has no caret to place, so a click on it works like the button.
      if (frame_.ListOpen()) {
        frame_.CloseList(false);
      } else {
        frame_.OpenList(Value());
      }
      return 0;
    case ui::WM_RBUTTONDOWN:
    case ui::WM_RBUTTONUP:
    case ui::WM_CONTEXTMENU:
    case ui::WM_CUT:
    case ui::WM_PASTE:
    case ui::WM_CLEAR:
      if (free_) break;
      return 0;
    case ui::WM_MOUSEMOVE:
      if (free_) break;
      return 0;
    case ui::WM_SETCURSOR:
      if (free_) break;
      ui::SetCursor(ui::LoadSystemCursor(ui::IDC_ARROW));
      return 1;
    case ui::WM_MOUSEWHEEL:
      if (!frame_.ListOpen()) break;
      frame_.PressListKey(static_cast<int16_t>(ui::HighWord(wParam)) > 0 ? ui::VK_UP : ui::VK_DOWN);
      return 0;
    default:
      break;
  }
  return EditField::OnMessage(message, wParam, lParam);
}

// Completes what is typed. True: the character is dealt with.
bool ComboField::Type(ui::WPARAM character, ui::LPARAM lParam) {
  constexpr ui::WPARAM kCopy = 3, kBack = 8, kPaste = 22, kCut = 24;
  // Tab, Return and Escape were dealt with as key presses; their characters would only be inserted
  // or beep.
  if (character == '\t' || character == '\r' || character == 27) return true;
  if (character == kCopy) return false;
  if (!free_ && character < 32) return true;
  // The text and selection before the character tell whether it was typed at the end, and a fixed
  // list needs the text to go back to.
  const std::u16string before = Text();
  uint32_t start = 0, end = 0;
  ui::SendMessage(hwnd(), ui::EM_GETSEL, reinterpret_cast<ui::WPARAM>(&start),
                  reinterpret_cast<ui::LPARAM>(&end));
  // The edit control inserts the character first, so replacing a selection and the like is its
  // work. Completion then starts from the result.
  Next(ui::WM_CHAR, character, lParam);
  if (!hwnd()) return true;
  const std::u16string typed = Text();
  const bool completes = character >= 32 && character != kBack && character != kPaste && character != kCut;
  // Only at the end: typing over the completed tail, or going on behind it.
  if (completes && end == before.size()) {
    com::Variant code;
    com::String expanded;
    const auto find = [&](const std::u16string& beginning) {
      return SUCCEEDED(list_->GetFirstCode(com::Variant::Null(), com::String(beginning).get(), nullptr,
                                           VARIANT_TRUE, &code, expanded.Out())) &&
             !common::IsMissing(code);
    };
    // Where only listed texts stand, each letter finds one: those that go on with the word stay there. Behind
    // one that fits nothing none counts, as in a name that is typed one cell too far. After a pause a new
    // word begins.
    constexpr int64_t kPauseMs = 1000;
    const int64_t now = ui::TickCount();
    if (now - std::exchange(typedAt_, now) > kPauseMs) word_.clear();
    // In a fixed list the whole text stays marked, so the field holds just the last letter and the
    // word is gathered apart. With "Berlin" and "Bonn", B finds Berlin and o makes "Bo", which
    // finds Bonn. An x then fits nothing and becomes the word itself; a B soon after makes "xB",
    // which finds nothing either, until the pause clears it.
    const bool goesOn = !free_ && (find(word_ + typed) || !find(word_));
    word_ = goesOn ? word_ + typed : typed;
    // Searched again because the lookups above may have left the code and text of another
    // beginning.
    const bool found = find(word_);
    // The list belongs to the row, and a call to it may have ended the edit.
    if (!hwnd()) return true;
    if (found) {
      Put({code, expanded.str()});
      // Free text marks just the added tail, so the next letter overwrites it: "Be" becomes
      // "Berlin" with "rlin" marked. A fixed text is marked whole.
      ui::SendMessage(hwnd(), ui::EM_SETSEL, free_ ? typed.size() : 0, -1);
      frame_.ShowInList(code);
      return true;
    }
    if (!free_) {
      // The letter is in the field already, so the former text is put back. The chosen code then
      // fits it again.
      ui::SetWindowText(hwnd(), before);
      SelectAll();
      ui::MessageBeep();
      return true;
    }
  }
  return true;
}

// ---- the list

ui::LRESULT DropList::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const ui::Point at = ui::UnpackPoint(lParam);
  switch (message) {
    case ui::WM_MOUSEACTIVATE:
      // Activating the list would take the focus from the field, and that could end the edit.
      return ui::MA_NOACTIVATE;
    case ui::WM_MOUSEMOVE:
      if (ItemAt(at) >= 0 && ItemAt(at) != Current()) SetCurrent(ItemAt(at));
      return 0;
    case ui::WM_LBUTTONDOWN:
    case ui::WM_RBUTTONDOWN:
    case ui::WM_MBUTTONDOWN: {
      // With the mouse captured, presses anywhere on the screen arrive here, so the place has to
      // be sorted out: items, scroll bar or border, or outside.
      if (Client().Contains(at)) return 0;
      const ui::Point screen = ui::ClientToScreen(hwnd(), at);
      if (ui::GetWindowRect(hwnd()).Contains(screen)) {
        // Under capture, Windows sends no non-client messages by itself. The hit test names the
        // part, and passing the press on makes the scroll bar work.
        const ui::LRESULT part = ui::SendMessage(hwnd(), ui::WM_NCHITTEST, 0, ui::PackPoint(screen));
        return ui::SendMessage(hwnd(), ui::WM_NCLBUTTONDOWN, static_cast<ui::WPARAM>(part),
                               ui::PackPoint(screen));
      }
      // A press on the editor's own frame just closes the list. Replayed, it would reach the
      // button and open the list again.
      const bool own = ui::GetWindowRect(editor_.Frame()).Contains(screen);
      editor_.CloseList(false);
      // The press is meant for what lies there.
      const ui::UINT button = message == ui::WM_LBUTTONDOWN   ? ui::VK_LBUTTON
                              : message == ui::WM_RBUTTONDOWN ? ui::VK_RBUTTON
                                                              : ui::VK_MBUTTON;
      if (!own) ui::ReplayInput({.kind = ui::Input::kPress, .point = screen, .key = button});
      return 0;
    }
    case ui::WM_LBUTTONUP:
      // Moving over the items has made the one under the mouse current. A release elsewhere
      // changes nothing, so the list survives the end of the click on the button that opened it.
      if (ItemAt(at) >= 0) editor_.CloseList(true);
      return 0;
    case ui::WM_CAPTURECHANGED:
      // Without the capture, presses outside would no longer be seen, so the list closes and takes
      // nothing.
      if (static_cast<ui::HWND>(lParam) != hwnd()) editor_.CloseList(false);
      return 0;
    default:
      return ListBox::OnMessage(message, wParam, lParam);
  }
}

// ---- the whole

bool ComboEditor::Open(const EditRequest& request) {
  edit_ = request.edit.As<IGridCellEditComboBox>();
  if (!edit_ || FAILED(edit_->get_ListHeight(&rows_))) rows_ = 5;
  if (!edit_ || !CreateFrame(request)) return false;
  // Has to exist before the field opens, as the field hands it to the row.
  object_ = com::Make<ComboObject>();
  object_->SetOwner(this);
  if (field_.Open(request, FieldPlace(), edit_)) return true;
  Close();
  return false;
}

void ComboEditor::Close() {
  // The list goes first, while the field is there. The object keeps its owner until the field is
  // closed, because that calls the row's StopInPlaceOp, which may still ask it.
  CloseList(false);
  field_.Close();
  if (object_) object_->SetOwner(nullptr);
  object_.Reset();
  edit_.Reset();
  Destroy();
}

std::vector<Choice> ComboEditor::Choices() const {
  std::vector<Choice> choices;
  // A reference of its own, as the calls to the row may close the editor and reset the member.
  const com::Ref<IGridCellEditComboBox> list = edit_;
  if (!list || FAILED(list->Reset())) return choices;
  for (;;) {
    Choice choice;
    com::String text;
    if (list->Next(&choice.code, text.Out()) != S_OK || common::IsMissing(choice.code)) return choices;
    choice.text = text.str();
    choices.push_back(std::move(choice));
  }
}

bool ComboEditor::OpenList(const com::Variant& selected) {
  if (ListOpen()) return false;
  // Read anew at each opening, so the list shows what the row offers now.
  choices_ = Choices();
  if (choices_.empty() || !hwnd()) return false;
  const auto font = static_cast<ui::HFONT>(ui::SendMessage(field_.hwnd(), ui::WM_GETFONT));
  list_.Create({.style = ui::WS_POPUP | ui::WS_BORDER | ui::WS_VSCROLL,
                .exStyle = ui::WS_EX_TOOLWINDOW | ui::WS_EX_TOPMOST,
                .parent = ui::GetTopLevel(hwnd()),
                .classStyle = 0});
  ui::SendMessage(list_.hwnd(), ui::WM_SETFONT, font);
  list_.ListMessage(ui::LB_RESETCONTENT, 0, 0);  // of the time before
  int32_t current = 0, width = 0;
  for (const Choice& choice : choices_) {
    const int32_t row = list_.Add(choice.text);
    // A value that isn't listed leaves the first entry current.
    if (common::SameValue(choice.code, selected)) current = row;
    width = std::max(width, ui::MeasureText(font, choice.text).cx);
  }
  // With 5 rows allowed, 3 entries get 3 rows and 40 get 5 with a scroll bar. The inner maximum
  // keeps the range valid for a height of 0 or less.
  const int32_t rows = std::clamp(list_.Count(), 1, std::max(1, rows_));
  const ui::Rect area = ui::GetWorkArea();
  ui::Rect field = ui::GetWindowRect(hwnd()).Inflate(1, 1);  // on the cell's lines
  const int32_t bar = rows < list_.Count() ? ui::GetSystemMetrics(ui::SM_CXVSCROLL) : 0;
  // Long texts get more room than the cell has.
  field.right = std::max(field.right, std::min(field.left + width + bar + 12, area.right));
  const ui::Rect place = PlaceDropList(field, rows * list_.ItemHeight() + 2, area);
  ui::SetWindowPos(list_.hwnd(), ui::HWND_TOPMOST, place, ui::SWP_NOACTIVATE | ui::SWP_SHOWWINDOW);
  list_.SetCurrent(current);
  list_.ScrollToCurrent();
  ui::SetCapture(list_.hwnd());
  // The button is drawn again, as its pressed look follows from the open list.
  ui::InvalidateRect(hwnd());
  return true;
}

void ComboEditor::CloseList(bool take) {
  if (!ListOpen()) return;
  const int32_t current = list_.Current();
  // Emptied before the window is destroyed: losing the capture calls CloseList again, which then
  // finds the list closed and returns. The local copy still serves the choice below.
  const std::vector<Choice> choices = std::move(choices_);
  choices_.clear();
  list_.Destroy();
  ui::InvalidateRect(hwnd());
  if (take && current >= 0 && current < std::ssize(choices)) field_.Take(choices[current]);
}

void ComboEditor::ShowInList(const com::Variant& code) {
  // Entries were added in this order, so an index here is a row of the list. While the list is
  // closed there are none and nothing happens.
  for (std::size_t i = 0; i < choices_.size(); ++i) {
    if (common::SameValue(choices_[i].code, code)) list_.SetCurrent(static_cast<int32_t>(i));
  }
}

void ComboEditor::PressButton() {
  // Works as a toggle: OpenList refuses when the list is open, and then it is closed.
  if (!OpenList(field_.Value())) CloseList(false);
}

void ComboEditor::DrawFace(ui::Canvas& canvas, const ui::Rect& button) {
  ui::DrawArrow(canvas, button, ui::Direction::kDown, ui::GetSysColor(ui::COLOR_BTNTEXT));
}

}  // namespace gridworks
