/*
 * Runs the explorer's window: a bar on top, a tree of lists and objects at the left, and beside it
 * the rows, a tool's form, the search or a notice. The owner holds what is shown; clicks and keys
 * become calls to it, and the controls are filled from its state. ShowSet fills them all,
 * ShowObject only selects in the tree and swaps the right side. While filling_ is set, selection
 * notices come from this code and are not taken for the user's. Open must succeed before the
 * controls are used, and WM_DESTROY gives back what it set up.
 */
#include "survey_editor/explorer/explorer_window.h"

#include <algorithm>

#include "os/locale.h"
#include "os/resources.h"
#include "survey_editor/resource_ids.h"
#include "ui/controls/image_list.h"
#include "ui/drawing/canvas.h"
#include "ui/drawing/resource_picture.h"
#include "ui/windows/focus.h"

namespace survey_editor {

using namespace ui;

namespace {

// None of these is 0, which a dismissed menu returns, and all of the window's own numbers lie
// below kFirstCommand, where those of the foreign commands begin.
enum : int { kBack = 1, kForward, kList, kForm, kFind, kDelete, kFirstCommand = 100 };
enum : int { kBackImage, kForwardImage, kListImage, kFormImage, kFindImage, kCommandImage };
constexpr int kTree = 11, kRows = 12;
constexpr int kGap = 4;
constexpr int kMostInTree = 300;  // the list shows all
constexpr int kNewColumn = 80;

}  // namespace

bool ExplorerWindow::Open(HWND parent, IHostApplication* application) {
  if (!Create({.style = WS_CHILD | WS_CLIPCHILDREN,
               .rect = {0, 0, 520, 360},
               .parent = parent,
               .background = GetSysColorBrush(COLOR_BTNFACE),
               .cursor = LoadSystemCursor(IDC_ARROW)})) {
    return false;
  }
  const HBITMAP strip = LoadBitmap(IDB_EXPLORER_BAR);
  images_ = CreateImageList(strip, 16);
  DeleteObject(strip);
  const auto add = [this](std::u16string_view base, uint32_t style, int id, uint32_t exStyle = 0) {
    return CreateWindow(
        {.base = base, .style = WS_CHILD | style, .exStyle = exStyle, .parent = hwnd(), .id = id});
  };
  bar_ = add(u"ToolbarWindow32", WS_VISIBLE, 0);
  title_ = add(u"Static", WS_VISIBLE | SS_LEFTNOWORDWRAP | SS_NOPREFIX, 0);
  treeWindow_ =
      add(u"SysTreeView32",
          WS_VISIBLE | WS_TABSTOP | WS_BORDER | TVS_HASBUTTONS | TVS_LINESATROOT | TVS_SHOWSELALWAYS, kTree);
  listWindow_ = add(u"SysListView32", WS_TABSTOP | WS_BORDER | LVS_REPORT | LVS_SHOWSELALWAYS, kRows);
  nothing_ = add(u"Static", SS_CENTER, 0);
  state_ = add(u"Static", WS_VISIBLE | SS_LEFTNOWORDWRAP | SS_NOPREFIX, 0);
  tree_ = FindHandler<TreeView>(treeWindow_);
  list_ = FindHandler<ListView>(listWindow_);
  if (!tree_ || !list_ ||
      !detail_.Create({.style = WS_CHILD | WS_HSCROLL | WS_VSCROLL | WS_CLIPCHILDREN,
                       .parent = hwnd(),
                       .background = GetSysColorBrush(COLOR_BTNFACE)})) {
    return false;
  }
  // Another form needs another width, and the tree may have to give way to it.
  detail_.onForm = [this] { LayOut(); };
  if (!search_.Open(hwnd())) return false;
  list_->SetExtendedStyle(LVS_EX_FULLROWSELECT);
  commands_.Open(application, images_, kCommandImage, kFirstCommand);
  // The hook sees messages before their window does. A key used up here becomes WM_NULL, so that
  // the control with the focus does not act on it a second time.
  input_.Install(HookKind::kGetMessage, [this](Msg& msg) {
    if (PressSearchKey(msg) || PressTab(msg) || PressDelete(msg)) msg.message = WM_NULL;
    if (msg.message == WM_KEYDOWN) detail_.ShowFocus();  // who types sees where, also after scrolling
    constexpr int kMilliseconds = 300;
    if (msg.message == WM_LBUTTONUP || msg.message == WM_KEYUP) {
      // Clicks and keys may change what commands allow, so the buttons are asked about 300 ms
      // later. Stop keeps the timer from firing again until the next click or key.
      quiet_.Start(kMilliseconds, [this] {
        quiet_.Stop();
        UpdateState();
      });
    }
    return false;
  });
  // The bar comes first: ShowSet lays the window out by the size the bar needs and then sets the
  // state of its buttons.
  FillBar();
  ShowSet();
  return true;
}

// Access keys of the search pane, before the menu bar takes them, Tab, and Enter, which finds.
bool ExplorerWindow::PressSearchKey(const Msg& msg) {
  if (searching_ && msg.message == WM_KEYDOWN && (msg.wParam == VK_RETURN || msg.wParam == VK_TAB) &&
      IsChild(search_.hwnd(), msg.hwnd))
    return IsDialogMessage(search_.hwnd(), msg);
  // Only for A to Z is the code of the key also that of the character. F4, for one, has the code
  // 0x73, which as a character is "s", so Alt+F4 would press an access key.
  const bool letter = msg.wParam >= 'A' && msg.wParam <= 'Z';  // others are codes of keys, not characters
  return searching_ && msg.message == WM_SYSKEYDOWN && letter && !IsKeyDown(VK_CONTROL) &&
         (msg.hwnd == hwnd() || IsChild(hwnd(), msg.hwnd)) &&
         IsDialogMessage(search_.hwnd(),
                         {.hwnd = search_.hwnd(), .message = WM_SYSCHAR, .wParam = msg.wParam});
}

// From the tree to what is shown beside it, and from the list back. Forms keep it to themselves.
bool ExplorerWindow::PressTab(const Msg& msg) {
  if (msg.message != WM_KEYDOWN || msg.wParam != VK_TAB || IsKeyDown(VK_CONTROL)) return false;
  if (msg.hwnd != treeWindow_ && msg.hwnd != listWindow_) return false;
  if (msg.hwnd == listWindow_) {
    SetFocus(treeWindow_);
  } else {
    TakeFocus();
  }
  return true;
}

// In the tree it is the object with its form. A key that is held deletes once.
bool ExplorerWindow::PressDelete(const Msg& msg) {
  if (msg.message != WM_KEYDOWN || msg.wParam != VK_DELETE) return false;
  // Decides by the window with the focus, so Delete in a field of a form or of the search still
  // edits text.
  if (msg.hwnd != (owner_->shown().InDetail() ? treeWindow_ : listWindow_)) return false;
  constexpr LPARAM kHeld = 1 << 30;
  // Posted, so that the deletion runs after the hook has returned. A repeated key has bit 30 set:
  // it posts nothing, but is swallowed all the same.
  if (!(msg.lParam & kHeld)) PostMessage(hwnd(), WM_COMMAND, kDelete);
  return true;
}

void ExplorerWindow::FillBar() {
  auto* bar = FindHandler<ToolBar>(bar_);
  bar->SetImages(images_);
  bar->Add({.command = kBack, .image = kBackImage, .tip = os::Text(IDS_BACK)});
  bar->Add({.command = kForward, .image = kForwardImage, .tip = os::Text(IDS_FORWARD)});
  bar->Add({});
  bar->Add({.command = kList, .image = kListImage, .tip = os::Text(IDS_SHOW_LIST)});
  bar->Add({.command = kForm, .image = kFormImage, .tip = os::Text(IDS_SHOW_FORM)});
  commands_.AddTo(bar);
  bar->Add({});
  bar->Add({.command = kFind, .image = kFindImage, .tip = os::Text(IDS_FIND)});
}

void ExplorerWindow::ShowBar(bool show) {
  barVisible_ = show;
  ShowWindow(bar_, show ? SW_SHOWNA : SW_HIDE);
  LayOut();
}

// The tree gives way where that brings the whole form in sight. Beside a list it shows how many objects there
// are: "(1144)" was read as "(114".
int ExplorerWindow::UsualTreeWidth(Size room) const {
  constexpr int kUsual = 150, kLeast = 80, kWidest = 250, kEdges = 8;
  if (!owner_->shown().InDetail()) {
    int needed = kUsual;
    for (const TreeItem list : tree_->Children(0))
      needed = std::max(needed, tree_->ItemRect(list, true).right + kEdges);
    return std::min(needed, kWidest);
  }
  const Size form = detail_.least();
  const int bar = form.cy > room.cy ? GetSystemMetrics(SM_CXVSCROLL) : 0;
  // With room for 518 and a form of 380 without a scroll bar, 518 - 4 - 380 leaves 134 for the
  // tree. A form of 460 would leave 54, less than kLeast: the tree then keeps 150 and the form
  // scrolls.
  const int left = room.cx - kGap - form.cx - bar;
  return left >= kLeast ? std::min(left, kUsual) : kUsual;
}

void ExplorerWindow::LayOut() {
  const Rect client = GetClientRect(hwnd());
  const int line = GetTextMetrics(GetStockObject(DEFAULT_GUI_FONT)).height + 2;
  int top = 2;
  if (barVisible_) {
    const Size needed = FindHandler<ToolBar>(bar_)->NeededSize();
    MoveWindow(bar_, {2, top, client.right - 2, top + needed.cy});
    top += needed.cy + 2;
  }
  MoveWindow(title_, {6, top, client.right - 2, top + line});
  top += line + 2;
  const int bottom = std::max(top, client.bottom - line - 2);
  // Once the user has dragged the divider, his width holds and is only kept within the window.
  if (!dividerMoved_) treeWidth_ = UsualTreeWidth({client.right - 2, bottom - top});
  // The inner max keeps the upper limit from falling below the lower one, which std::clamp does
  // not allow: a client width of 100 gives 40 to 40, one of 520 gives 40 to 440.
  treeWidth_ = std::clamp(treeWidth_, 40, std::max(40, client.right - 80));
  MoveWindow(treeWindow_, {2, top, treeWidth_, bottom});
  const Rect right{treeWidth_ + kGap, top, client.right - 2, bottom};
  // List, form and search share one rectangle; ShowRight sees to it that only one of them is
  // visible.
  MoveWindow(listWindow_, right);
  MoveWindow(detail_.hwnd(), right);
  MoveWindow(search_.hwnd(), right);
  MoveWindow(nothing_, {right.left, top + 20, right.right, top + 20 + 2 * line});
  MoveWindow(state_, {6, bottom + 1, client.right - 2, bottom + 1 + line});
}

// ---- what is shown

ObjectList* ExplorerWindow::ShownList() {
  // The pointer leads into the owner's result set. Take it anew after any call that may change the
  // sets.
  ResultSet* set = owner_->shown().set();
  return set && !set->lists.empty() ? &set->lists[set->shown] : nullptr;
}

void ExplorerWindow::ShowSet() {
  const ResultSet* set = owner_->shown().set();
  const bool detail = owner_->shown().InDetail();
  SetWindowText(title_, set ? set->name.view() : std::u16string_view());
  // Another set ends the search; filling the same one again, as after a change to its objects,
  // leaves the search open.
  if (const int32_t id = set ? set->id : 0; std::exchange(shownSet_, id) != id) searching_ = false;
  // Comes before LayOut, which measures the entries of the tree to find its width.
  FillTree();
  LayOut();
  if (detail) {
    rowsOf_ = {};  // the form goes on to other objects
  } else {
    FillColumns();
    FillRows();
  }
  ShowRight();
}

void ExplorerWindow::ShowRight() {
  const ObjectList* list = ShownList();
  const bool detail = owner_->shown().InDetail();
  const bool empty = detail ? !owner_->shown().object.IsSet() : !list || list->ids.empty();
  // SW_SHOWNA shows a window without activating it, so the focus stays where it is.
  const auto show = [](HWND window, bool visible) { ShowWindow(window, visible ? SW_SHOWNA : SW_HIDE); };
  show(search_.hwnd(), searching_);
  if (const ResultSet* set = owner_->shown().set(); set && empty)
    SetWindowText(nothing_, os::Text(IsOfShownProjects(*set) ? IDS_NOTHING_SHOWN : IDS_NOTHING_FOUND));
  show(nothing_, !searching_ && empty && owner_->shown().set());  // before, nobody has searched
  show(listWindow_, !searching_ && !empty && !detail);
  show(detail_.hwnd(), !searching_ && !empty && detail);
  if (GetFocus() == hwnd()) TakeFocus();  // what had it is gone: keys go on in what is shown instead
  UpdateState();
}

std::u16string ExplorerWindow::NameOf(const ObjectList& list, int32_t id) {
  com::Ref<ISurveyObject> object;
  com::String name;
  if (SUCCEEDED(list.surveyClass->GetSurveyObject(id, object.Out()))) {
    if (const auto named = object.As<ISurveyObjectName>()) named->get_ObjectName(name.Out());
  }
  // An object without a name, or one that cannot be fetched, is called by its list and its ID.
  return name.empty() ? list.name.str() + u" " + os::UserLocale().FormatNumber(id) : name.str();
}

void ExplorerWindow::FillTree() {
  filling_ = true;
  tree_->DeleteAll();
  places_.clear();
  ResultSet* set = owner_->shown().set();
  const bool detail = owner_->shown().InDetail();
  for (int i = 0; set && i < std::ssize(set->lists); ++i) {
    const ObjectList& list = set->lists[i];
    // Each entry of the tree carries its index in places_ as data. An ID of -1 stands for the list
    // itself. Both are emptied together, as an old index would lead to a wrong place.
    places_.push_back({i, -1});
    const TreeItem branch =
        tree_->Insert({.text = list.name.str() + u" (" +
                               os::UserLocale().FormatNumber(static_cast<double>(list.ids.size())) + u")",
                       .hasChildren = detail && !list.ids.empty(),
                       .data = std::ssize(places_) - 1});
    if (i != set->shown) continue;
    // Only the shown list is opened at once. Other branches merely claim to have children, and
    // OnNotify fills them when they are expanded, so names are not fetched for lists nobody looks
    // into.
    if (detail) tree_->Expand(branch);
    tree_->Select(branch);
  }
  filling_ = false;
  SelectObject();
}

// A long list shows its beginning and the active object.
void ExplorerWindow::FillBranch(TreeItem branch, int index) {
  const ObjectList& list = owner_->shown().set()->lists[index];
  const int32_t active = owner_->shown().object.id();
  const auto insert = [&](int32_t id) {
    places_.push_back({index, id});
    tree_->Insert({.text = NameOf(list, id), .data = std::ssize(places_) - 1}, branch);
  };
  const std::size_t shown = std::min<std::size_t>(list.ids.size(), kMostInTree);
  bool hasActive = false;
  for (std::size_t i = 0; i < shown; ++i) {
    insert(list.ids[i]);
    hasActive = hasActive || list.ids[i] == active;
  }
  // Of 1000 objects with the active one at place 700, the branch gets the first 300, the active
  // one and the entry that leads to the list: 302 in all. An active object from another list is
  // not added.
  if (!hasActive && std::find(list.ids.begin(), list.ids.end(), active) != list.ids.end()) insert(active);
  if (shown < list.ids.size()) {
    // Its ID of -1 makes a click on this entry open the list.
    places_.push_back({index, -1});
    tree_->Insert({.text = os::Text(IDS_MORE_IN_LIST), .data = std::ssize(places_) - 1}, branch);
  }
}

// There may have been none before, or the search.
void ExplorerWindow::ShowObject() {
  SelectObject();
  ShowRight();
}

void ExplorerWindow::SelectObject() {
  // The former value is put back at the end, so a caller that is itself filling stays marked as
  // such.
  const bool before = std::exchange(filling_, true);
  const ResultSet* set = owner_->shown().set();
  const int32_t active = owner_->shown().object.id();
  if (set && owner_->shown().InDetail()) {
    for (const TreeItem branch : tree_->Children(0)) {
      for (const TreeItem item : tree_->Children(branch)) {
        const Place& place = places_[tree_->Data(item)];
        // Without active >= 0, a missing object with the ID -1 would match the entry for the rest
        // of a long list.
        if (place.list == set->shown && place.id == active && active >= 0) tree_->Select(item);
      }
    }
  }
  filling_ = before;
}

void ExplorerWindow::FillColumns() {
  const ObjectList* list = ShownList();
  // Lists of the same class keep the columns, and with them the dragged widths and the sorting
  // mark.
  if (!list || table_.Shows(list->surveyClass)) return;
  table_.Open(list->name, list->surveyClass);
  // 0 tells FitColumns that these columns have never been fitted.
  fittedSet_ = 0;
  sortedBy_ = -1;
  while (list_->DeleteColumn(0)) {
  }
  fitted_.assign(table_.columns().size(), kNewColumn);
  for (const ObjectTable::Column& column : table_.columns()) {
    list_->InsertColumn(-1, column.title, kNewColumn, column.category == GUID_NULL ? DT_LEFT : DT_RIGHT);
  }
}

// The first one, or behind that of the surveys.
int ExplorerWindow::NameColumn() const {
  return table_.columns().empty() || table_.columns()[0].column ? 0 : 1;
}

void ExplorerWindow::FillRows() {
  const ObjectList* list = ShownList();
  const bool before = std::exchange(filling_, true);
  const int top = list_->TopRow();
  if (list) rowsOf_ = {owner_->shown().set()->id, owner_->shown().set()->shown};
  // Rows hold no text; the control asks for it when it draws. By then the shown list may be
  // another or a shorter one, so the function looks it up again and checks the row.
  list_->SetRows(
      list ? static_cast<int>(list->ids.size()) : 0,
      [this](int row, int column) {
        const ObjectList* shown = ShownList();
        return shown && row < std::ssize(shown->ids) ? table_.Text(shown->ids[row], column)
                                                     : std::u16string();
      },
      NameColumn());
  if (list) {
    for (int row = 0; row < std::ssize(list->ids); ++row) {
      const int32_t id = list->ids[row];
      const uint32_t state =
          (std::binary_search(list->selected.begin(), list->selected.end(), id) ? uint32_t{LVIS_SELECTED}
                                                                                : 0u) |
          (id == list->focused ? uint32_t{LVIS_FOCUSED} : 0u);
      if (state) list_->SetState(row, state, state);
    }
  }
  // A set shown for the first time gets its columns fitted. Otherwise the rows go back to where
  // they were: with row 40 on top before and row 0 now, they scroll by 40.
  if (list_->RowCount() > 0 && fittedSet_ != shownSet_) {
    FitColumns();
  } else {
    list_->Scroll(0, top - list_->TopRow());
  }
  filling_ = before;
}

// Other objects may need more place. What somebody has dragged stays.
void ExplorerWindow::FitColumns() {
  constexpr int kWidest = 220, kNumber = 90;  // numbers that come later need their place, too
  const bool first = std::exchange(fittedSet_, shownSet_) == 0;
  for (int column = 0; column < list_->ColumnCount(); ++column) {
    const int before = list_->ColumnWidth(column);
    // A width that differs from the one set last was dragged by the user.
    if (before != fitted_[column]) continue;
    const bool isNumber = table_.columns()[column].category != GUID_NULL;
    list_->FitColumn(column, true);
    // A number column that needs 60 gets 90, a text column that needs 300 gets 220. On later sets
    // a column never shrinks: one of 150 stays so even if 120 would do.
    fitted_[column] = std::clamp(list_->ColumnWidth(column), isNumber ? kNumber : 0, kWidest);
    if (!first) fitted_[column] = std::max(fitted_[column], before);
    list_->SetColumnWidth(column, fitted_[column]);
  }
}

void ExplorerWindow::UpdateState() {
  auto* bar = FindHandler<ToolBar>(bar_);
  const auto& sets = owner_->shown().sets;
  const bool detail = owner_->shown().InDetail();
  bar->SetButton(
      {.command = kBack, .image = kBackImage, .tip = os::Text(IDS_BACK), .enabled = sets.Active() > 0});
  bar->SetButton({.command = kForward,
                  .image = kForwardImage,
                  .tip = os::Text(IDS_FORWARD),
                  .enabled = sets.Active() + 1 < sets.Count()});
  bar->SetButton({.command = kList,
                  .image = kListImage,
                  .tip = os::Text(IDS_SHOW_LIST),
                  .enabled = sets.Count() > 0,
                  .checked = sets.Count() > 0 && !detail});
  bar->SetButton({.command = kFind, .image = kFindImage, .tip = os::Text(IDS_FIND), .checked = searching_});
  bar->SetButton({.command = kForm,
                  .image = kFormImage,
                  .tip = os::Text(IDS_SHOW_FORM),
                  .enabled = owner_->shown().object.IsSet(),
                  .checked = detail});
  commands_.Update(bar);
  SetWindowText(state_, detail ? owner_->StateOfObject() : std::u16string());
}

// Commands ask for it also while the rows are still those of the list before.
void ExplorerWindow::ReadSelection() {
  ObjectList* list = ShownList();
  // Rows are matched to IDs by position, so they must belong to this very list. The count alone
  // does not prove it, as two lists may be equally long; rowsOf_ names the set and the list that
  // FillRows used last.
  if (!list || owner_->shown().InDetail() || list_->RowCount() != std::ssize(list->ids)) return;
  if (rowsOf_ != std::pair(owner_->shown().set()->id, owner_->shown().set()->shown)) return;
  list->selected.clear();
  for (int row = list_->NextSelected(); row >= 0; row = list_->NextSelected(row)) {
    list->selected.push_back(list->ids[row]);
  }
  // Rows may be sorted by any column, but FillRows searches by ID.
  std::sort(list->selected.begin(), list->selected.end());
}

void ExplorerWindow::TakeFocus() {
  if (searching_) return search_.TakeFocus();
  if (!owner_->shown().InDetail() || !detail_.form()) return FocusObjects();
  // A field of the form that already has the focus keeps it.
  if (IsChild(detail_.form(), GetFocus())) return;
  SetFocus(detail_.form());
  owner_->FocusForm();
}

void ExplorerWindow::BackToForm() {
  // Must be cleared first, or TakeFocus would lead back into the search.
  searching_ = false;
  ShowObject();
  TakeFocus();
  if (HoldsTyped()) FocusTyped(detail_.form());
}

// The list is hidden beside a form, under the search and when it has no rows; the tree then takes
// the keys.
void ExplorerWindow::FocusObjects() { SetFocus(IsWindowVisible(listWindow_) ? listWindow_ : treeWindow_); }

// ---- what the user does

void ExplorerWindow::OnCommand(int id) {
  ShownObjects& shown = owner_->shown();
  // Before the owner is called, since what is shown next and where the focus goes depend on it.
  if (id == kList || id == kForm) searching_ = false;
  switch (id) {
    case kBack:
    case kForward:
      owner_->OpenSet(shown.sets.Active() + (id == kBack ? -1 : 1));
      return TakeFocus();  // what had it may be gone
    case kList:
      if (shown.set()) owner_->OpenList(shown.set()->shown);
      return TakeFocus();
    case kForm:
      if (shown.InDetail()) return BackToForm();
      if (shown.set() && shown.object.id() >= 0) owner_->OpenObject(shown.set()->shown, shown.object.id());
      return;
    case kFind:
      searching_ = !searching_;
      if (searching_) search_.ShowLayers(owner_->map());
      ShowRight();
      return TakeFocus();
    case kDelete:
      owner_->Delete();
      return FocusObjects();  // for the next one
    default:
      commands_.Click(id);
  }
}

void ExplorerWindow::OnTreeSelection(TreeItem item) {
  // The message was posted, and the tree may have been filled anew since; its entry may be gone.
  if (!tree_->Exists(item)) return;
  searching_ = false;
  // A copy: opening a list or an object may fill the tree again, which empties places_.
  const Place place = places_[tree_->Data(item)];
  if (place.id < 0) {
    owner_->OpenList(place.list);
  } else {
    owner_->OpenObject(place.list, place.id);
  }
}

void ExplorerWindow::OnListNotice(const ListViewNotice& notice) {
  ObjectList* list = ShownList();
  if (!list || filling_) return;
  const bool isRow = notice.row >= 0 && notice.row < std::ssize(list->ids);
  const int32_t id = isRow ? list->ids[notice.row] : -1;
  const int shown = owner_->shown().set()->shown;
  switch (notice.header.code) {
    case LVN_ITEMCHANGED:
      // True only when a row gains the focus. From selected (2) to selected and focused (3), 3 &
      // ~2 & 1 is 1; a row that merely becomes selected gives 0.
      if (notice.newState & ~notice.oldState & LVIS_FOCUSED) owner_->FocusObject(shown, id);
      break;
    case LVN_ITEMACTIVATE:
      if (isRow) owner_->OpenObject(shown, id);
      break;
    case LVN_COLUMNCLICK:
      // Sorting moves the IDs under the rows, so the selection is first stored by ID; FillRows
      // then marks the same objects at their new places.
      ReadSelection();
      // The first click on a column sorts upwards, the second downwards, the third upwards again;
      // another column starts upwards.
      descending_ = sortedBy_ == notice.column && !descending_;
      sortedBy_ = notice.column;
      {
        const WaitCursor wait;
        table_.Sort(&list->ids, notice.column, descending_);
      }
      FillRows();
      break;
    case NM_CLICK:
      UpdateState();
      break;
    default:
      break;
  }
}

void ExplorerWindow::ShowMenu(Point screen) {
  Menu menu = commands_.MakeMenu();
  if (!menu.items.empty()) menu.AppendSeparator();
  menu.Append(os::Text(IDS_DELETE), kDelete, owner_->CanDelete() ? 0u : uint32_t{MF_GRAYED});
  // TPM_RETURNCMD gives back the chosen number instead of sending it. When the menu is dismissed
  // it is 0, which no command here has, so nothing happens.
  OnCommand(TrackPopupMenu(menu, screen, hwnd(), TPM_RETURNCMD));
}

LRESULT ExplorerWindow::OnNotify(const NotifyHeader& header) {
  if (header.code == NM_SETFOCUS || header.code == NM_KILLFOCUS) owner_->FocusMoved();
  if (header.hwndFrom == treeWindow_) {
    const auto& notice = reinterpret_cast<const TreeViewNotice&>(header);
    if (header.code == TVN_SELCHANGED) {
      // The tree must not be filled anew while it is telling.
      if (!filling_) PostMessage(hwnd(), WM_APP, notice.item);
    } else if (header.code == NM_CLICK && searching_ && notice.item && notice.item == tree_->Selected()) {
      // The tree sends no TVN_SELCHANGED for an entry that is already selected, so a click on it
      // has to be passed on here.
      PostMessage(hwnd(), WM_APP, notice.item);  // what the search covers
    } else if (header.code == TVN_ITEMEXPANDING && notice.expand && tree_->Children(notice.item).empty()) {
      FillBranch(notice.item, places_[notice.data].list);
    } else if (header.code == NM_RCLICK) {
      if (notice.item) tree_->Select(notice.item);
      // Selecting the entry has already posted its own message. Posted after it, the menu opens
      // when the new selection has taken effect.
      PostMessage(hwnd(), WM_APP + 1, 0, PackPoint(ClientToScreen(treeWindow_, notice.point)));
      return 1;
    }
  } else if (header.hwndFrom == listWindow_) {
    const auto& notice = reinterpret_cast<const ListViewNotice&>(header);
    if (header.code == NM_RCLICK) {
      const Point screen = ClientToScreen(listWindow_, notice.point);
      // On names what can be done with all objects, on values what their tool offers for one.
      const bool forAll = notice.column <= NameColumn() || list_->SelectedCount() > 1;
      if (forAll || !owner_->ShowToolMenu(screen)) ShowMenu(screen);
      return 1;
    }
    OnListNotice(notice);
  }
  return 0;
}

LRESULT ExplorerWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const Point at = UnpackPoint(lParam);
  // With a tree width of 150 the divider takes 150 to 153.
  const bool onDivider = at.x >= treeWidth_ && at.x < treeWidth_ + kGap;
  switch (message) {
    case WM_SIZE:
      // Sizes also arrive while the window is being created, before there are controls to place.
      if (list_) LayOut();
      return 0;
    case WM_NOTIFY:
      return tree_ && list_ ? OnNotify(*reinterpret_cast<const NotifyHeader*>(lParam)) : 0;
    case WM_COMMAND:
      OnCommand(LowWord(wParam));
      return 0;
    case WM_APP:
      OnTreeSelection(static_cast<TreeItem>(wParam));
      return 0;
    case WM_APP + 1:
      ShowMenu(at);
      return 0;
    case kFocusMoved:  // nobody types into a form that the search covers
      if (!searching_ || !IsChild(detail_.hwnd(), GetFocus())) break;
      searching_ = false;
      ShowRight();
      return 0;
    case WM_LBUTTONDOWN:
      if (!onDivider) break;
      // Remembers where the divider was taken, so that it does not jump: pressed at 152 with a
      // width of 150 the grip is 2, and moving to 202 makes the width 200.
      grip_ = at.x - treeWidth_;
      SetCapture(hwnd());
      return 0;
    case WM_MOUSEMOVE:
      if (grip_ >= 0) {
        treeWidth_ = at.x - grip_;
        dividerMoved_ = true;
        LayOut();
      }
      SetCursor(LoadSystemCursor(onDivider || grip_ >= 0 ? IDC_SIZEWE : IDC_ARROW));
      return 0;
    case WM_LBUTTONUP:
      // Leads to WM_CAPTURECHANGED, which ends the drag, also when another window takes the
      // capture away.
      if (grip_ >= 0) ReleaseCapture();
      return 0;
    case WM_CAPTURECHANGED:
      grip_ = -1;
      return 0;
    case WM_DESTROY:
      // The hook goes first, as it uses the controls and the form.
      input_.Remove();
      quiet_.Stop();
      // The parent hears of its end before its children do, so the form can still be moved out and
      // is not destroyed with them.
      detail_.GiveBack();
      commands_.Close();
      table_.Close();
      // Children still send notices while they are destroyed; with null here, WM_NOTIFY and
      // WM_SIZE pass them over.
      tree_ = nullptr;
      list_ = nullptr;
      DestroyImageList(std::exchange(images_, 0));
      break;
    default:
      break;
  }
  return Next(message, wParam, lParam);
}

}  // namespace survey_editor
