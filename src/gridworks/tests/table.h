// A grid on a dialog, with rows of texts that can be edited, and a client that writes down what it is told.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "com/answer.h"
#include "com/events.h"
#include "com/module.h"
#include "common/controls/grid_rows.h"
#include "gridworks/testing/grid_client.h"
#include "ui/dialogs/dialog.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/windows/driver.h"

namespace gridworks::testing {

// Wide and Narrow convert character by character, without regard to an encoding. They suit the
// plain ASCII texts of the tests; Narrow would cut other characters to their low byte.
inline std::u16string Wide(const std::string& text) { return {text.begin(), text.end()}; }
inline std::string Narrow(std::u16string_view text) {
  std::string plain;
  for (char16_t c : text) plain += static_cast<char>(c);
  return plain;
}

// Creates an object and returns it as I. A failure is recorded with EXPECT, because ASSERT cannot
// be used in a function that returns a value; the test therefore goes on.
template <class I>
com::Ref<I> New(const CLSID& clsid) {
  com::Ref<I> object;
  EXPECT_EQ(com::CreateObject(clsid, &object), S_OK);
  return object;
}

// What rows and events of a case have seen, in order.
struct Log {
  std::vector<std::string> lines;
  void Add(std::string line) { lines.push_back(std::move(line)); }
  // Empties the log as it returns it, so the next check sees only what happened since.
  std::vector<std::string> Take() { return std::exchange(lines, {}); }
};

// A row with one text per column. The base class runs the edit; this class supplies the value with
// CellValue, takes it back with TakeValue, and reports the calls through Call before it passes
// them on. Tests steer it by setting its public fields.
class Row final : public common::EditableGridRow<Row, IGridRowInit, IGridRowImage> {
 public:
  // Without a log the row works the same but writes nothing down.
  HRESULT FinalConstruct(std::vector<std::u16string> texts, Log* log = nullptr) {
    texts_ = std::move(texts);
    log_ = log;
    return S_OK;
  }

  std::vector<std::u16string> texts_;
  GridRowState state = rsInSync;
  uint32_t background = kGridNoColor;
  // The type in which CellValue hands out the texts: with VT_I4 the text "12" is given as the
  // number 12.
  VARTYPE valueType = VT_BSTR;
  bool valid = true;          // takes any value
  bool allowsChanges = true;  // while it is typed
  // Runs inside a call from the grid, before the row does its own work, and may change or end the
  // grid from there.
  std::function<void(const char* call)> during;
  // Held from Startup to Shutdown. It is a counted reference, so the grid object stays alive until
  // the row is told to shut down or is itself released.
  com::Ref<IUltraGrid> grid;

  HRESULT Startup(IUltraGrid* own) override {
    grid = own;
    return S_OK;
  }
  HRESULT Shutdown() override {
    grid.Reset();
    return S_OK;
  }
  HRESULT get_State(GridRowState* out) override { return com::Answer(state, out); }
  HRESULT get_Text(int32_t column, BSTR* text) override {
    // Texts are read whenever the grid needs them, so this is kept out of the log; during still
    // hears of it.
    Call("Text", false);
    // As an unsigned number a negative column becomes very large, so the one comparison below
    // refuses both ends.
    const auto place = static_cast<std::size_t>(column);
    return place < texts_.size() ? com::CopyText(texts_[place], text) : E_INVALIDARG;
  }
  HRESULT get_BgndColor(int32_t, uint32_t* color) override { return com::Answer(background, color); }

  HRESULT StartInPlaceOp(int32_t row, int32_t column, IDispatch* control) override {
    Call("StartInPlaceOp");
    return EditableGridRow::StartInPlaceOp(row, column, control);
  }
  HRESULT UpdateValue(VARIANT_BOOL* answer) override {
    Call("UpdateValue");
    return EditableGridRow::UpdateValue(answer);
  }
  HRESULT InPlaceEditValueChanged(VARIANT_BOOL* answer) override {
    return com::Answer(allowsChanges, answer);
  }
  HRESULT StopInPlaceOp() override {
    Call("StopInPlaceOp");
    return EditableGridRow::StopInPlaceOp();
  }
  HRESULT IsAutoEditChar(int32_t, int32_t character, VARIANT_BOOL* answer) override {
    // Typing '#' is the one way to see a character that does not start an edit.
    return com::Answer(character != '#', answer);
  }

  HRESULT get_Image(int32_t, VARIANT_BOOL, int32_t* out) override { return com::Answer(image, out); }
  HRESULT ImageClicked(int32_t) override {
    Call("ImageClicked");
    // Switches between the images 0 and 1.
    image = 1 - image;
    return S_OK;
  }
  int32_t image = 0;  // shown where the column has pictures

 private:
  // The column must have a text, as the index is not checked here.
  com::Variant CellValue(int32_t column) override {
    com::Variant value(texts_[column]);
    value.ChangeType(valueType);
    return value;
  }
  // A refusal leaves text and state alone. Otherwise the value is turned into text on a copy,
  // whatever its type, and the row reports pending changes from then on; nothing in this class
  // sets it back to rsInSync.
  bool TakeValue(int32_t column, const com::Variant& value) override {
    if (!valid) return false;
    com::Variant text = value;
    text.ChangeType(VT_BSTR);
    texts_[column] = text.Text();
    state = rsPendingChanges;
    return true;
  }
  // The log comes first, so that the call stands before anything that during causes.
  void Call(const char* call, bool logged = true) {
    if (log_ && logged) log_->Add(call);
    if (during) during(call);
  }

  Log* log_ = nullptr;
};

// Writes the events it is told as lines of text and answers them with S_OK. Where the grid expects
// a decision or rows, a test can set one of the functions below; unset, they leave the proposal as
// it is, handle no key and supply no rows.
class Client final : public GridClient<Client> {
 public:
  HRESULT FinalConstruct(Log* log) {
    log_ = log;
    return S_OK;
  }
  // Gets the same line that goes into the log, right after it was added.
  std::function<void(const std::string& event)> during;
  std::function<void(int32_t start, int32_t count, IGridRowContainer* rows)> supply;
  std::function<void(int32_t* row, int32_t* column)> choose;
  std::function<bool(int32_t id)> accelerate;
  bool canRemove = true;

  HRESULT RowStateChanged(int32_t row, GridRowState state) override { return Say("state", {row, state}); }
  HRESULT BeforeModifyCell(int32_t row, int32_t column) override { return Say("before", {row, column}); }
  HRESULT CanRemoveRow(int32_t row, VARIANT_BOOL* can) override {
    *can = canRemove ? VARIANT_TRUE : VARIANT_FALSE;
    return Say("may remove", {row});
  }
  HRESULT RowRemoved(int32_t row) override { return Say("removed", {row}); }
  // Row and column come in as the cell to move to and can be changed on the way out. The log shows
  // the proposal, as choose runs after Say.
  HRESULT BeforeChangeCellFocus(IUltraGridUIEvent* event, int32_t, int32_t, int32_t* row,
                                int32_t* column) override {
    UIEventType type = uiePointer;
    event->get_EventType(&type);
    Say("moving", {type, *row, *column});
    if (choose) choose(row, column);
    return S_OK;
  }
  HRESULT CellFocusChanged(int32_t, int32_t, int32_t row, int32_t column) override {
    return Say("cell", {row, column});
  }
  HRESULT RowSelectionStateChanged(int32_t row, VARIANT_BOOL selected) override {
    return Say(selected ? "selected" : "deselected", {row});
  }
  HRESULT RequestRows(int32_t start, int32_t count, IGridRowContainer* rows) override {
    // Logged before the rows are supplied, so the request precedes whatever supplying them causes.
    Say("request", {start, count});
    if (supply) supply(start, count, rows);
    return S_OK;
  }
  HRESULT AfterModifyCell(int32_t row, int32_t column, VARIANT_BOOL updated) override {
    // VARIANT_TRUE is -1, so the flag is turned into 1 or 0 for the log.
    return Say("after", {row, column, updated ? 1 : 0});
  }
  HRESULT AccelerateKey(int32_t id, int32_t, VARIANT_BOOL* handled) override {
    *handled = accelerate && accelerate(id) ? VARIANT_TRUE : VARIANT_FALSE;
    return Say("key", {id});
  }
  HRESULT AcceleratePointer(int32_t id, int32_t, int32_t, int32_t, VARIANT_BOOL* handled) override {
    Say("pointer", {id});
    *handled = accelerate && accelerate(id) ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }
  HRESULT EnterFocus() override { return Say("enter", {}); }
  HRESULT KillFocus() override { return Say("leave", {}); }
  // Of the effects offered only a move is let through: copy and move together become move, copy
  // alone becomes nothing.
  HRESULT DTDragOver(IDataObject*, int32_t* effects, int32_t, int32_t, int32_t, int32_t,
                     TransitionStateType state) override {
    *effects &= deMove;
    return Say("drag", {state});
  }
  HRESULT DTDragDrop(IDataObject*, int32_t* effects, int32_t, int32_t, int32_t, int32_t) override {
    *effects &= deMove;
    return Say("drop", {});
  }

 private:
  // Joins the event and its numbers with blanks: "before" with {1, 2} becomes "before 1 2", and
  // "enter" without numbers stays as it is.
  HRESULT Say(std::string event, std::initializer_list<int32_t> numbers) {
    for (int32_t number : numbers) event += " " + std::to_string(number);
    if (log_) log_->Add(event);
    if (during) during(event);
    return S_OK;
  }
  Log* log_ = nullptr;
};

constexpr int kGrid = 10, kBefore = 11, kAfter = 12;

// A modeless dialog with a field, the grid and a button, in this order.
class Table : public ::testing::Test {
 protected:
  // Opens the dialog with the focus on the field before the grid, so a test can see the grid gain
  // it. The client is connected before the first Idle and hears what that brings about; these
  // lines are still in the log when a test begins.
  void SetUp() override {
    ui::DialogTemplate form{.caption = u"Points", .place = {0, 0, 260, 150}};
    const uint32_t stop = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP;
    form.items.push_back({.className = u"Edit", .id = kBefore, .style = stop, .place = {5, 3, 60, 15}});
    form.items.push_back({.className = u"HostedControl",
                          .text = u"voskQuarto.Utility.UltraGrid",
                          .id = kGrid,
                          .style = stop,
                          .place = {5, 20, 255, 130}});
    form.items.push_back(
        {.className = u"Button", .text = u"Close", .id = kAfter, .style = stop, .place = {5, 133, 55, 147}});
    dialog_ = std::make_unique<ui::Dialog>(form);
    ASSERT_TRUE(dialog_->Open(0));
    ui::ShowWindow(dialog_->hwnd(), ui::SW_SHOW);
    ui::SetFocus(dialog_->Item(kBefore));
    grid = ui::GetDlgControl<IUltraGrid>(dialog_->hwnd(), kGrid);
    ASSERT_TRUE(grid);
    client = com::Make<Client>(&log);
    grid.As<IEventCallback>()->Connect(client);
    driver.Idle();
  }
  // Copes with a grid or dialog that a test has already ended, and can run twice. The client is
  // disconnected first, so it is not told of the end of the dialog.
  void TearDown() override {
    if (grid) grid.As<IEventCallback>()->Disconnect();
    grid.Reset();
    dialog_.reset();
    rows.clear();
    client.Reset();
  }

  // Adds a visible column whose cells are edited as text unless told otherwise. At counts on the
  // default width of 80.
  com::Ref<IGridColumn> AddColumn(const char* title, int32_t width = 80,
                                  com::Ref<IGridCellEdit> edit = New<IGridCellEdit>(CLSID_GridCellEditText)) {
    auto column = New<IGridColumn>(CLSID_GridColumn);
    column->put_HeaderText(com::String(Wide(title)).get());
    column->put_Width(width);
    column->putref_CellEditInfo(edit);
    grid->AppendColumn(column, VARIANT_TRUE);
    return column;
  }
  // Columns A, B, C and rows with the texts A1, B1, ...
  void Fill(int32_t count) {
    // The columns come first, because adding one empties the table.
    for (const char* title : {"A", "B", "C"}) AddColumn(title);
    for (int32_t i = 1; i <= count; ++i) {
      const std::u16string number = Wide(std::to_string(i));
      rows.push_back(
          com::Make<Row>(std::vector<std::u16string>{u"A" + number, u"B" + number, u"C" + number}, &log));
      grid->InsertRow(-1, rows.back());
    }
    grid->Refresh();
    driver.Idle();
    // Filling is not what a test wants to see, so its events are dropped.
    log.Take();
  }

  // Asks the grid each time, since its windows can go away during a test. The handle comes as a
  // 32-bit number.
  ui::HWND Region(CtlRegionFlags region) {
    int32_t window = 0;
    grid->get_RegionHwnd(region, &window);
    return static_cast<ui::HWND>(window);
  }
  // The middle of a cell, for the standard sizes.
  static ui::Point At(int32_t row, int32_t column) { return {column * 80 + 40, row * 17 + 8}; }
  // ClickCell(1, 1) clicks at (120, 25). The cell is counted from the top left of the view, so
  // after scrolling it is not the same row of the grid.
  void ClickCell(int32_t row, int32_t column) { driver.Click(Region(crData), At(row, column)); }
  // As the dialog's own loop does: the grid, then the dialog get each key first. Ctrl+V is a command of the
  // host, which leaves it to text fields only.
  void Key(ui::UINT key, std::initializer_list<ui::UINT> modifiers = {}) {
    // A true result means that the message is dealt with and goes no further. The function stays
    // in force until this method returns, thus for the whole of driver.Key.
    ui::MessageLoop loop([this](const ui::Msg& msg) {
      const bool key = msg.message >= ui::WM_KEYFIRST && msg.message <= ui::WM_KEYLAST;
      if (key && ui::SendMessage(dialog_->hwnd(), ui::WM_FORWARDMSG, 0, reinterpret_cast<ui::LPARAM>(&msg)))
        return true;
      if (ui::IsDialogMessage(dialog_->hwnd(), msg)) return true;
      // The focused window is asked what it is: text fields answer with DLGC_HASSETSEL and get
      // Ctrl+V, for others it is swallowed here.
      return msg.message == ui::WM_KEYDOWN && msg.wParam == 'V' && ui::IsKeyDown(ui::VK_CONTROL) &&
             !(ui::SendMessage(msg.hwnd, ui::WM_GETDLGCODE) & ui::DLGC_HASSETSEL);
    });
    driver.Key(key, modifiers);
  }
  // The active cell as "row,column", for example "1,2".
  std::string Active() {
    int32_t row = 0, column = 0;
    grid->GetActiveCell(&row, &column);
    return std::to_string(row) + "," + std::to_string(column);
  }
  bool Edited() {
    VARIANT_BOOL edited = VARIANT_FALSE;
    grid->IsBeingEdited(&edited);
    return edited != VARIANT_FALSE;
  }
  std::vector<int32_t> Selected() {
    com::Variant list;
    grid->get_SelectedRowsIndex(&list);
    const auto items = com::ArrayItems<int32_t>(list, VT_I4);
    return {items.begin(), items.end()};
  }
  void Save(const char* name) {
    // Lets pending messages, painting among them, be handled before the picture is taken.
    driver.Idle();
    driver.Picture(name, dialog_->hwnd());
  }

  // Rows and client hold plain pointers to the log. It is declared before them and so destroyed
  // after them.
  Log log;
  ui::Driver driver;
  std::unique_ptr<ui::Dialog> dialog_;
  com::Ref<IUltraGrid> grid;
  com::Ref<Client> client;
  // The rows in the order they were made, which the grid no longer follows once rows are moved or
  // removed.
  std::vector<com::Ref<Row>> rows;
};

using Lines = std::vector<std::string>;

}  // namespace gridworks::testing
