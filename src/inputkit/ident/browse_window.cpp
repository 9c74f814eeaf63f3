/*
 * Shows a drop-down window with a property list above a grid of matching objects, and hands the
 * object taken to a callback. Show stores the request and opens the dialog, OnInitDialog connects
 * the controls, and Fill builds properties and columns, sizes the window and calls List. An edit
 * changes the request's own fields and starts a new search, whose rows the grid fetches through
 * OnRows. Once shown, the window asks its owner to close it by kLeft. Work that would disturb a
 * control during its own event waits in later_.
 */
#include "inputkit/ident/browse_window.h"

#include <algorithm>

#include "com/module.h"
#include "common/controls/grid_columns.h"
#include "common/controls/grid_rows.h"
#include "inputkit/domains/value_domains.h"
#include "inputkit/resource_ids.h"
#include "os/resources.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/drawing/font_object.h"

namespace inputkit {

namespace {

constexpr int32_t kRowHeight = 18, kColumnWidth = 90;

class ObjectRow final : public common::GridRow<ObjectRow> {
 public:
  HRESULT FinalConstruct(const std::vector<std::u16string>& texts) {
    texts_ = texts;
    return S_OK;
  }
  HRESULT get_Text(int32_t column, BSTR* text) override {
    const bool there = column >= 0 && column < std::ssize(texts_);
    return com::CopyText(there ? texts_[static_cast<std::size_t>(column)] : std::u16string(), text);
  }

 private:
  std::vector<std::u16string> texts_;
};

// Stands before the grid's cells, which would open an editor.
class DoubleClick final : public ui::Window {
 public:
  explicit DoubleClick(std::function<void(ui::Point screen)> call) : call_(std::move(call)) {}

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message != ui::WM_LBUTTONDBLCLK) return Next(message, wParam, lParam);
    // The point is relative to the cells' window, while the receiver needs it relative to the
    // whole grid; screen coordinates lead from one to the other.
    call_(ui::ClientToScreen(hwnd(), ui::UnpackPoint(lParam)));
    return 0;
  }
  std::function<void(ui::Point)> call_;
};

com::Ref<IValueDomain> NamesOf(const common::CodeList& classes) {
  com::Ref<SimpleListValueDomain> names;
  if (FAILED(com::Create(&names))) return nullptr;
  names->put_VarType(VT_I4);
  names->put_DomainFixed(VARIANT_TRUE);
  // The codes are class indices, so OnProperty can hand the value of the class property straight
  // to Choose.
  for (const auto& [code, name] : classes) names->Add(code, com::String(name).get());
  return names;
}

}  // namespace

BrowseWindow::BrowseWindow(std::function<void(ISurveyObject*)> take)
    : Dialog(IDD_BROWSE), take_(std::move(take)) {}

bool BrowseWindow::Show(Request request) {
  // An open window keeps its request: a second call is refused before anything is overwritten.
  if (hwnd() || !request.fields.HasClasses()) return false;
  request_ = std::move(request);
  // Opening can succeed without a grid, since OnInitDialog then leaves early; such a window is
  // destroyed again.
  if (Open(ui::GetTopLevel(request_.owner)) && grid_) return true;
  Destroy();
  return false;
}

bool BrowseWindow::OnInitDialog() {
  properties_ = ui::GetDlgControl<IPropertyEdit>(hwnd(), IDC_PROPERTIES);
  grid_ = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_OBJECTS);
  if (!properties_ || !grid_) return true;
  properties_->putref_Font(request_.font);
  grid_->putref_Font(request_.font);
  properties_->put_RowHeight(kRowHeight);
  grid_->put_HeaderHeight(kRowHeight);
  grid_->put_RowHeight(kRowHeight);
  propertyEvents_.Connect(
      properties_,
      [this](int32_t event, const com::Arguments& arguments, VARIANT*) { OnProperty(event, arguments); },
      DIID_IPropertyEditEvents);
  gridEvents_.Connect(
      grid_,
      [this](int32_t event, const com::Arguments& arguments, VARIANT*) {
        if (event == DISPID_IUltraGridEvents_RequestRows) OnRows(arguments);
      },
      DIID_IUltraGridEvents);
  // The cells have a window of their own inside the grid, and double clicks go there, so that is
  // the one to attach to.
  int32_t cells = 0;
  grid_->get_RegionHwnd(crData, &cells);
  doubleClick_ = std::make_unique<DoubleClick>([this](ui::Point screen) {
    const ui::Point at = ui::ScreenToClient(Item(IDC_OBJECTS), screen);
    CtlRegionFlags region = crData;
    int32_t row = -1, column = -1;
    if (SUCCEEDED(grid_->GetCellFromPos(at.x, at.y, &region, &row, &column))) Take(row);
  });
  doubleClick_->Attach(static_cast<ui::HWND>(cells));
  // The loops of forms know nothing of this window's keys.
  keys_.Install(ui::HookKind::kGetMessage, [this](ui::Msg& msg) {
    const bool isKey = msg.message >= ui::WM_KEYFIRST && msg.message <= ui::WM_KEYLAST;
    // A hook of this kind can't withhold a message from the loop. A key that was handled is
    // emptied instead, so that the loop dispatches nothing of meaning.
    if (isKey && ui::IsChild(hwnd(), msg.hwnd) && PressKey(msg)) msg = {};
    return false;
  });
  ui::SetWindowPos(hwnd(), ui::HWND_TOPMOST, request_.place, ui::SWP_NOACTIVATE);
  Fill();
  return true;
}

// ---- what it shows

void BrowseWindow::Fill() {
  const IdentFields& fields = request_.fields;
  properties_->Clear();
  grid_->Clear();
  grid_->RemoveAllColumns();
  shown_.clear();
  // Field 0 is the class and field i + 1 is the value i. A field enters shown_ only if its
  // property was added, which keeps positions in shown_ equal to property indices. With the class
  // and the first field hidden, shown_ begins with 2.
  const auto add = [&](int field, std::u16string_view name, IValueDomain* domain, const com::Variant& value) {
    const com::String text(name);
    int32_t index = -1;
    // The class must stay chosen, but any other field may be emptied here, even if the object's
    // field isn't nullable: that widens the search.
    const VARIANT_BOOL nullable = field > 0 ? VARIANT_TRUE : VARIANT_FALSE;
    if (SUCCEEDED(properties_->AddProperty(text.get(), domain, value, nullable, &index)) ||
        SUCCEEDED(properties_->AddProperty(text.get(), domain, com::Variant::Null(), nullable, &index)))
      shown_.push_back(field);
  };
  if (fields.chosen() && fields.StyleOf(0) != fsHidden)
    add(0, os::Text(IDS_CLASS_NAME), NamesOf(fields.classNames()), com::Variant(fields.chosenIndex()));
  for (int i = 0; i < std::ssize(fields.values()); ++i) {
    const IdentFields::Definition& field = fields.definitions()[i];
    if (field.style == fsHidden) continue;
    add(i + 1, field.alias, field.domain, fields.values()[i].code);
    common::AddColumn(grid_, {.text = field.alias, .width = kColumnWidth});
  }
  LayOut();
  List();
}

void BrowseWindow::List() {
  // A new FittingObjects forgets all rows read so far; the list starts again from its beginning.
  objects_ = FittingObjects(request_.fields, request_.mostItems);
  const auto room = static_cast<std::size_t>(request_.visibleItems) + 3;  // with those at its lower edge
  grid_->put_VMRowCount(static_cast<int32_t>(objects_.Read(room).size()));
}

// The grid asks for what is seen. The list is as long as what was read, and grows as its end is seen.
void BrowseWindow::OnRows(const com::Arguments& arguments) {
  // The rows asked for are start up to, but not including, end.
  const int32_t start = arguments[0].lVal, end = start + arguments[1].lVal;
  const VARIANT& object =
      arguments[2].vt == (VT_BYREF | VT_VARIANT) ? *static_cast<VARIANT*>(arguments[2].byref) : arguments[2];
  const auto rows = com::Query<IGridRowContainer>(object.punkVal);
  // One row more than asked for tells whether the list goes on. With 13 rows known and rows 10 to
  // 14 wanted, 16 are read; if they exist, 5 are inserted and the grid's count rises to 16.
  const auto& read = objects_.Read(static_cast<std::size_t>(end) + 1);
  const auto count = static_cast<int32_t>(read.size());
  for (int32_t i = start; rows && i < std::min(end, count); ++i)
    rows->InsertItem(-1, com::Make<ObjectRow>(read[static_cast<std::size_t>(i)].texts));
  int32_t known = 0;
  grid_->get_RowCount(&known);
  if (known == count) return;
  // The count changes after the grid has finished its event. Read(0) fetches nothing and gives the
  // length of whatever list is current by then.
  later_.Post([this] { grid_->put_VMRowCount(static_cast<int32_t>(objects_.Read(0).size())); });
}

// As wide as the line, if all columns can be seen then: with its project alone a point isn't named.
void BrowseWindow::LayOut() {
  const ui::Size window = ui::GetWindowRect(hwnd()).GetSize(), client = ui::GetClientRect(hwnd()).GetSize();
  const ui::Size frame{window.cx - client.cx, window.cy - client.cy};
  ui::Rect place = request_.place;
  int32_t columns = 0;
  grid_->get_ColumnCount(&columns);
  // For a place 250 wide with a frame of 6, four columns and a scroll bar of 17, this is max(244,
  // 377) = 377.
  const int width =
      std::max(place.Width() - frame.cx, columns * kColumnWidth + ui::GetSystemMetrics(ui::SM_CXVSCROLL));
  place.right = place.left + frame.cx + width;
  // The height allows for the class with the most fields, so choosing another class doesn't make
  // the window taller or shorter. At most 3 fields, 10 visible rows and heights of 18 give 54 +
  // 198 = 252.
  const int32_t most = request_.fields.MostShown();
  int32_t propertyHeight = 0, rowHeight = 0, headerHeight = 0;
  properties_->get_RowHeight(&propertyHeight);
  grid_->get_RowHeight(&rowHeight);
  grid_->get_HeaderHeight(&headerHeight);
  const int top = most * propertyHeight, rest = request_.visibleItems * rowHeight + headerHeight;
  place.bottom = place.top + frame.cy + (most > 0 ? top + rest : 1);
  if (most > 0) {
    properties_->put_LeftColumnWidth(width / 3);
    properties_->put_RightColumnWidth(width - width / 3 - 1);
    ui::MoveWindow(Item(IDC_PROPERTIES), {0, 0, width, top});
    ui::MoveWindow(Item(IDC_OBJECTS), {0, top, width, top + rest});
  }
  // Where there is no room below the line, it opens above.
  const ui::Rect area = ui::GetWorkArea();
  // The place begins at the lower edge of the line and has its height. For a line from 500 to 520
  // and a window 300 high, 520 - 20 - 300 = 200, so the window ends at 500, where the line begins.
  const int above = place.top - request_.place.Height() - place.Height();
  if (place.bottom > area.bottom && above >= area.top) place = place.Offset(0, above - place.top);
  ui::SetWindowPos(hwnd(), 0, ui::FitInto(place, area), ui::SWP_NOZORDER | ui::SWP_NOACTIVATE);
}

// ---- what people do in it

// What the line doesn't let them change stays here, too.
void BrowseWindow::OnProperty(int32_t event, const com::Arguments& arguments) {
  const auto index = static_cast<std::size_t>(arguments[0].lVal);
  // A negative index becomes a huge one by the cast and is dropped here, too.
  if (index >= shown_.size()) return;
  const int field = shown_[index];
  if (event == DISPID_IPropertyEditEvents_ValidateProperty) {
    const bool may = request_.fields.StyleOf(field) == fsEdit;
    *static_cast<VARIANT_BOOL*>(arguments[2].byref) = may ? VARIANT_TRUE : VARIANT_FALSE;
    return;
  }
  // Events other than validation count as changes; the new value is read back from the property.
  com::Variant value;
  if (FAILED(properties_->get_Value(com::Variant(arguments[0].lVal), value.Out()))) return;
  if (field > 0) {
    request_.fields.PutValue(field - 1, value);
    List();
  } else {
    request_.fields.Choose(value.lVal);
    // Fill clears the property list that is sending this event, so it has to wait.
    later_.Post([this] { Fill(); });  // the property is still at work
  }
}

// The row of the grid is the index in the list read so far. Row -1, which stands for no active
// cell, gives false, and PressKey then closes the window instead.
bool BrowseWindow::Take(int32_t row) {
  const auto& objects = objects_.Read(0);
  if (row < 0 || row >= std::ssize(objects)) return false;
  com::Ref<ISurveyObject> object;
  request_.fields.chosen()->GetSurveyObject(objects[static_cast<std::size_t>(row)].id, object.Out());
  // The form may close when it has its object, and this window with it.
  if (object) later_.Post([take = take_, object] { take(object); });
  return object != nullptr;
}

bool BrowseWindow::IsAtLastProperty() const {
  int32_t window = 0, row = -1, column = -1, count = 0;
  properties_->get_Window(&window);
  const auto grid = ui::GetDlgControl<IUltraGrid>(static_cast<ui::HWND>(window), 1);
  // With the focus elsewhere, the Down key keeps its usual meaning.
  if (!grid || !ui::IsChild(static_cast<ui::HWND>(window), ui::GetFocus())) return false;
  grid->GetActiveCell(&row, &column);
  grid->get_RowCount(&count);
  // With 3 properties this is true from row 2 on.
  return row + 1 >= count;
}

// An open editor gets the keys that close the window otherwise.
bool BrowseWindow::PressKey(const ui::Msg& msg) {
  const auto param = reinterpret_cast<ui::LPARAM>(&msg);
  const bool down = msg.message == ui::WM_KEYDOWN;
  const bool closes =
      down ? msg.wParam == ui::VK_ESCAPE || msg.wParam == ui::VK_RETURN || msg.wParam == ui::VK_F4
           : msg.message == ui::WM_SYSKEYDOWN && msg.wParam == ui::VK_UP;
  VARIANT_BOOL edited = VARIANT_FALSE;
  properties_->IsBeingEdited(&edited);
  if (closes && !edited) {
    int32_t row = -1, column = -1;
    // The row stays -1 unless the focus is in the grid, so Enter among the properties closes the
    // window and takes nothing.
    if (ui::IsChild(Item(IDC_OBJECTS), ui::GetFocus())) grid_->GetActiveCell(&row, &column);
    if (down && msg.wParam == ui::VK_RETURN && Take(row)) return true;
    // The owner may destroy the window during this call, so nothing may be read from the members
    // after it.
    ui::SendMessage(request_.owner, kLeft);
    return true;
  }
  if (down && msg.wParam == ui::VK_DOWN && !edited && IsAtLastProperty()) {
    ui::SetFocus(Item(IDC_OBJECTS));
    return true;
  }
  // Other keys go first to the controls, then to the dialog's own navigation.
  return ui::SendMessage(hwnd(), ui::WM_FORWARDMSG, 0, param) || ui::IsDialogMessage(hwnd(), msg);
}

ui::LRESULT BrowseWindow::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_ACTIVATE:
      // Posted, not sent: the owner would otherwise destroy the window in the middle of its
      // deactivation.
      if (ui::LowWord(wParam) == ui::WA_INACTIVE) ui::PostMessage(request_.owner, kLeft);
      break;
    case ui::WM_DESTROY:
      // The hook and the waiting calls go first, because they use the controls released below.
      // Clearing the request drops its references, and the same object can be shown again.
      keys_.Remove();
      later_.DropAll();
      propertyEvents_.Disconnect();
      gridEvents_.Disconnect();
      doubleClick_.reset();
      properties_.Reset();
      grid_.Reset();
      objects_ = {};
      request_ = {};
      break;
    default:
      break;
  }
  return Dialog::OnMessage(message, wParam, lParam);
}

}  // namespace inputkit
