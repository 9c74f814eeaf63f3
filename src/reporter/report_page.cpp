/*
 * Runs the property page: it takes properties from the host, binds the page to a report, and
 * routes window messages to the code for sheets, styles and sections. The report and the window
 * can come in either order. LoadSettings does nothing until both are there, so put_ReportInfo and
 * OnInitDialog both call it. Each section in the tree carries its number in sections_, counted
 * from 1, and 0 means no section. Ticking an item changes the section in the working style and the
 * picture together.
 */
#include "reporter/report_page.h"

#include "common/controls/grid_columns.h"
#include "reporter/resource_ids.h"
#include "ui/controls/image_list.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/drawing/resource_picture.h"

namespace reporter {
namespace {

constexpr int kTicked = 2, kEmpty = 5;  // state pictures of the sections
constexpr ui::UINT kShowParameters =
    ui::WM_USER + 110;  // posted, so that the tree has finished; wParam: the item

}  // namespace

ReportPage::ReportPage()
    : PropertyPage({.dialog = IDD_REPORT,
                    .title = IDS_REPORT,
                    .helpFile = IDS_HELP_FILE,
                    .description = IDS_DESCRIPTION}),
      focus_(IDC_SHEETS) {}

void ReportPage::FinalRelease() {
  // The windows go before the font and the pictures that they use.
  Destroy();
  hidden_.Destroy();
  ui::DeleteObject(bold_);
  ui::DestroyImageList(states_);
}

// ---- properties

HRESULT ReportPage::get_hWnd(int32_t* hWnd) {
  if (!hWnd) return E_POINTER;
  *hWnd = 0;
  return com::Guard([&] {
    if (!hwnd() && !hidden_.hwnd() && !hidden_.Create({.base = u"Static", .style = 0})) return S_OK;
    // A host may ask for the handle before it has opened the page; the page is then created inside
    // a hidden window.
    if (!hwnd()) Open(hidden_.hwnd());
    *hWnd = static_cast<int32_t>(hwnd());
    return hwnd() ? S_OK : S_FALSE;
  });
}

HRESULT ReportPage::put_Appearance(ReportAppearanceType Appearance) {
  // Kept for OnInitDialog too, since the grid may not exist yet.
  appearance_ = Appearance;
  IUltraGrid* const grid = parameters_ ? parameters_->grid() : nullptr;
  return grid ? grid->put_Appearance(static_cast<AppearanceType>(Appearance)) : S_OK;
}

HRESULT ReportPage::put_ReadOnly(VARIANT_BOOL ReadOnly) {
  const bool readOnly = ReadOnly != VARIANT_FALSE;
  if (readOnly == readOnly_) return S_OK;
  // Set before EnableAll, because Enable reads it.
  readOnly_ = readOnly;
  EnableAll(!readOnly);
  return S_OK;
}

HRESULT ReportPage::put_ShowContextText(VARIANT_BOOL ShowContextText) {
  // Has no effect until the focus moves next, when FocusMoved looks at it.
  showContext_ = ShowContextText != VARIANT_FALSE;
  return S_OK;
}

// Tools bind the same report again after each save of edits; what the user has ticked meanwhile stays.
HRESULT ReportPage::put_ReportInfo(IReportInfo* ReportInfo) {
  return com::Guard([&] {
    if (ReportInfo && com::SameObject(ReportInfo, report_)) return EnableAll(true);
    // Has to come first: it takes the registry key from the former report and the values from
    // lists that are emptied next.
    SaveSettings();
    EmptyLists();
    // The cookie belongs to the former report, so the connection ends before report_ changes.
    if (report_) com::Unadvise(report_, IReportInfoEvents::iid, &cookie_);
    report_ = ReportInfo;
    // A null report only unbinds the page; OnDestroy makes use of that.
    if (!report_) return;
    com::AdviseWeakly(report_, static_cast<IReportInfoEvents*>(this), IReportInfoEvents::iid, &cookie_);
    LoadSettings();
  });
}

HRESULT ReportPage::SetObjects(uint32_t count, IUnknown** objects) {
  const HRESULT result = PropertyPage::SetObjects(count, objects);
  put_ReportInfo(FirstObject<IReportInfo>());
  return result;
}

// Every change takes effect at once.
HRESULT ReportPage::Apply() {
  SetDirty(false);
  return S_OK;
}

HRESULT ReportPage::SourceObjectChanged(VARIANT_BOOL DisablePreviewSave) {
  // The event passes VARIANT_TRUE when the report has no source, hence the turned test. Enable
  // still asks for a source and a style itself.
  for (const int id : {IDC_SAVE_REPORT, IDC_PREVIEW}) Enable(id, DisablePreviewSave == VARIANT_FALSE);
  return S_OK;
}

// ---- the window

bool ReportPage::OnInitDialog() {
  const ui::HBITMAP strip = ui::LoadBitmap(IDB_STATES);
  states_ = ui::CreateImageList(strip, 16);
  ui::DeleteObject(strip);
  Tree()->SetImages(0, states_);
  styleKeys_.Attach(Item(IDC_STYLES));
  ui::FontSpec bold = ui::DescribeFont(font());
  bold.weight = 700;
  // Made once and kept until FinalRelease, even if the window is opened again.
  if (!bold_) bold_ = ui::CreateFont(bold);

  parameters_ = com::Make<StyleGrid>();
  const auto grid = ui::GetDlgControl<IUltraGrid>(hwnd(), IDC_PARAMETERS);
  // Without a grid the page still opens and its sections can be ticked; only the parameters are
  // not shown.
  if (grid && SUCCEEDED(parameters_->Connect(grid, ui::GetClientRect(Item(IDC_PARAMETERS)).Width() - 5,
                                             [this] { FocusMoved(IDC_PARAMETERS); }))) {
    grid->put_Appearance(static_cast<AppearanceType>(appearance_));
    grid->put_BorderStyle(bs3D);
    grid->put_LeftColumnVisible(VARIANT_FALSE);  // numbers of rows mean nothing here
    common::StoreTypedCells(grid);               // "Preview" shows them
  }
  // Comes last, as it fills the tree and clears the parameters set up above. A report bound before
  // the window existed gets its lists here.
  LoadSettings();
  return true;
}

void ReportPage::OnDestroy() {
  // Saves the settings, which it can do because the child controls still exist during WM_DESTROY.
  // It also clears the parameters, so it runs before they are disconnected.
  put_ReportInfo(nullptr);
  styleKeys_.Detach();
  if (parameters_) parameters_->Disconnect();
  parameters_.Reset();
}

void ReportPage::OnCommand(int id, int code) {
  if (code == ui::CBN_SETFOCUS || code == ui::BN_SETFOCUS) return FocusMoved(id);
  // Sent when the choice is final, so moving through the open list loads nothing.
  if (id == IDC_SHEETS && code == ui::CBN_SELENDOK) {
    // Choosing the loaded sheet again would otherwise read it anew and lose the ticks.
    if (ui::Choices(Item(id)).SelectedData(-1) != loadedSheet_) LoadSheet(0);
  } else if (id == IDC_STYLES && code == ui::CBN_SELENDOK) {
    ApplyStyle();
  }
  if (code != ui::BN_CLICKED) return;
  switch (id) {
    case IDC_PREVIEW:
      return Preview();
    case IDC_SAVE_REPORT:
      return Save();
    case IDC_BROWSE:
      return Browse();
    case IDC_SAVE_STYLE:
      return SaveStyle();
    case IDC_CLEAR_ALL:
    case IDC_SELECT_ALL:
      // The first child of 0 is the root above all sections; TickBelow leaves the root itself as
      // it is.
      return TickBelow(Tree()->FirstChild(0), id == IDC_SELECT_ALL);
    default:
      return;
  }
}

ui::LRESULT ReportPage::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_NOTIFY) {
    const auto* header = reinterpret_cast<const ui::NotifyHeader*>(lParam);
    if (header->code == ui::NM_SETFOCUS) FocusMoved(header->idFrom);
    if (header->idFrom == IDC_SECTIONS && header->code == ui::NM_CLICK) TreeClicked();
    if (header->idFrom == IDC_SECTIONS && header->code == ui::TVN_KEYDOWN &&
        reinterpret_cast<const ui::TreeViewNotice*>(lParam)->key == ui::VK_SPACE)
      ToggleSection(Tree()->Selected());
    if (header->idFrom == IDC_SECTIONS && header->code == ui::TVN_SELCHANGED)
      ui::PostMessage(hwnd(), kShowParameters, reinterpret_cast<const ui::TreeViewNotice*>(lParam)->item);
  } else if (message == kShowParameters) {
    // The root gives 0, which clears the grid; 1 stands for sections_[0]. The upper limit matters
    // because the message was posted and sections_ may have been emptied meanwhile.
    const auto section = static_cast<std::size_t>(Tree()->Data(static_cast<ui::TreeItem>(wParam)));
    if (!parameters_) return 0;
    section > 0 && section <= sections_.size() ? parameters_->Show(styles_, sections_[section - 1])
                                               : parameters_->Clear();
    return 0;
  } else if (message == ui::WM_SHOWWINDOW && wParam) {
    // The control that last had the focus gets it back, at first the list of sheets.
    ui::SetFocus(Item(focus_));
    EnableAll(true);
  } else if (message == ui::WM_FORWARDMSG) {
    // The focus may be in a window deep inside a control, so this climbs to the direct child of
    // the page. If the focus is outside the page, it ends at null and the message counts as not
    // handled.
    ui::HWND child = ui::GetFocus();
    while (child && ui::GetParent(child) != hwnd()) child = ui::GetParent(child);
    return child ? ui::SendMessage(child, ui::WM_FORWARDMSG, 0, lParam) : 0;
  } else if (message == ui::WM_DESTROY) {
    OnDestroy();
  }
  return PropertyPage::OnMessage(message, wParam, lParam);
}

// ---- what can be used

void ReportPage::Enable(int id, bool enable) {
  if (!hwnd()) return;
  com::Ref<IUnknown> source;
  const bool needsSource = id == IDC_PREVIEW || id == IDC_SAVE_REPORT;
  const bool needsStyle = needsSource || id == IDC_SAVE_STYLE || id == IDC_CLEAR_ALL || id == IDC_SELECT_ALL;
  // To enable is only a request: a page that is read-only, or a missing style or source, still
  // turns it down. That is why callers can pass true without checking.
  bool possible = enable && !readOnly_;
  if (needsStyle) possible = possible && ui::Choices(Item(IDC_STYLES)).Selected() >= 0;
  if (needsSource)
    possible = possible && report_ && SUCCEEDED(report_->get_ReportSource(source.Out())) && source;
  ui::EnableWindow(Item(id), possible);
}

void ReportPage::EnableAll(bool enable) {
  for (const int id : {IDC_BROWSE, IDC_SAVE_STYLE, IDC_CLEAR_ALL, IDC_SELECT_ALL, IDC_SAVE_REPORT,
                       IDC_PREVIEW, IDC_SHEETS, IDC_STYLES, IDC_SECTIONS, IDC_AUTO_PAGE_BREAK})
    Enable(id, enable);
  if (parameters_ && parameters_->grid())
    parameters_->grid()->put_ReadOnly(enable ? VARIANT_FALSE : VARIANT_TRUE);
}

void ReportPage::FocusMoved(int id) {
  // Remembered even if no label is to be marked, since WM_SHOWWINDOW needs it.
  focus_ = id;
  if (!showContext_) return;
  // The label of the list with the focus turns bold and the other one normal; any other control
  // makes both normal.
  for (const auto& [label, list] : {std::pair{IDC_SHEETS_LABEL, IDC_SHEETS}, {IDC_STYLES_LABEL, IDC_STYLES}})
    ui::SendMessage(Item(label), ui::WM_SETFONT, id == list ? bold_ : font(), true);
}

void ReportPage::ShowError(const std::u16string& text) const {
  ui::MessageBox(hwnd(), text, os::Text(IDS_ERROR), ui::MB_ICONERROR);
}

// ---- sections

ui::TreeView* ReportPage::Tree() const { return ui::FindHandler<ui::TreeView>(Item(IDC_SECTIONS)); }

void ReportPage::FillTree(const std::vector<xml::Node>& sections, ui::TreeItem parent) {
  for (const xml::Node& section : sections) {
    const std::vector<xml::Node> inner = section.ChildrenWith(u"Select");
    // Added before the inner sections, so that the size is this section's number. A section A with
    // B inside, followed by C, gives 1, 2 and 3.
    sections_.push_back(section);
    const ui::TreeItem item = Tree()->Insert({.text = Text(section, u"Text"),
                                              .stateImage = IsTicked(section) ? kTicked : kEmpty,
                                              .hasChildren = !inner.empty(),
                                              .data = static_cast<ui::LPARAM>(sections_.size())},
                                             parent);
    FillTree(inner, item);
  }
}

void ReportPage::TickItem(ui::TreeItem item, bool ticked) {
  const auto section = static_cast<std::size_t>(Tree()->Data(item));
  // Changes the section of the working copy, which reaches the file when the style is saved.
  if (section > 0 && section <= sections_.size()) Tick(sections_[section - 1], ticked);
  Tree()->SetStateImage(item, ticked ? kTicked : kEmpty);
}

// Covers all levels below the item but not the item itself.
void ReportPage::TickBelow(ui::TreeItem item, bool ticked) {
  for (const ui::TreeItem child : Tree()->Children(item)) {
    TickBelow(child, ticked);
    TickItem(child, ticked);
  }
}

void ReportPage::TreeClicked() {
  // The click notice carries no position, so the cursor is asked. A click on the text only
  // selects; one on the picture ticks.
  const ui::TreeView::Hit hit = Tree()->HitTest(ui::ScreenToClient(Item(IDC_SECTIONS), ui::GetCursorPos()));
  if (hit.part == ui::TreeView::Part::kStateIcon) ToggleSection(hit.item);
}

void ReportPage::ToggleSection(ui::TreeItem item) {
  // The root has no section and can't be ticked.
  if (!item || !Tree()->Data(item)) return;
  const bool ticked = Tree()->Get(item).stateImage != kTicked;
  TickItem(item, ticked);
  // With Ctrl everything below takes the item's new state; the sections there are not turned over
  // one by one.
  if (ui::IsKeyDown(ui::VK_CONTROL)) TickBelow(item, ticked);
}

}  // namespace reporter
