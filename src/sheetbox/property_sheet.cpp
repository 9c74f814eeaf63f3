/*
 * Runs the window in which the pages of a PropertyDialog appear one at a time. OnInitDialog names
 * the buttons, sizes the window for the largest page, opens all pages in the same place and shows
 * one of them. From then on Back, Next and the tabs lead to ShowPage, while Finish and Apply go
 * through the dialog's Apply to the pages. The member shownPage_ tells which page the user sees.
 * ClosePages has to run before the window is destroyed, since the pages were activated inside it.
 */
#include "sheetbox/property_sheet.h"

#include <algorithm>

#include "sheetbox/dialog_placement.h"
#include "sheetbox/property_dialog.h"
#include "sheetbox/resource_ids.h"
#include "sheetbox/sheet_layout.h"
#include "ui/controls/tab_control.h"

namespace sheetbox {

using ui::HWND;
using ui::Rect;
using ui::Size;

namespace {

// What a page says about itself; nothing when it can't.
struct PageFacts {
  std::u16string title;
  Size size;
};
std::optional<PageFacts> Ask(IPropertyPage* page) {
  PROPPAGEINFO info;
  if (FAILED(page->GetPageInfo(&info))) return std::nullopt;
  // The strings from GetPageInfo belong to the caller, so the two that aren't used are adopted
  // just to be freed.
  com::String::Adopt(info.pszDocString);
  com::String::Adopt(info.pszHelpFile);
  return PageFacts{com::String::Adopt(info.pszTitle).str(), info.size};
}

void Show(HWND control, bool show) { ui::ShowWindow(control, show ? ui::SW_SHOW : ui::SW_HIDE); }

}  // namespace

PropertySheet::PropertySheet(PropertyDialog& dialog, SheetOptions options)
    : Dialog(IDD_SHEET), dialog_(dialog), options_(std::move(options)) {}

// The window may have gone with its owner, without a word to the pages.
PropertySheet::~PropertySheet() {
  // Does nothing when a button has closed the pages already.
  ClosePages();
  Destroy();
}

// ---- opening

bool PropertySheet::OnInitDialog() {
  separator_.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE,
                     .rect = {0, 0, 9, 1},
                     .parent = hwnd(),
                     .background = ui::GetSysColorBrush(ui::COLOR_WINDOW)});
  ui::SetWindowText(hwnd(), options_.title);
  NameButtons();
  SetCancelButton(IDC_CANCEL);
  // The order matters: LargestPage asks the pages before they are activated, and LayOut creates
  // the tab control that OpenPages fills.
  OpenPages(LayOut(LargestPage()));
  if (Is(voskSurveyPropertyDlgWizard)) {
    ShowPage(0);
    UpdateWizardButtons();
    if (!ui::IsChild(hwnd(), ui::GetFocus())) ui::FocusControl(Item(IDC_NEXT));
    return false;
  }
  // The initial page counts with tabs only; the single page styles show page 0.
  ShowPage(Is(voskSurveyPropertyDlgTabbed) ? dialog_.initialPage() : 0);
  UpdateApplyButton();
  const bool onlyClose = Is(voskSurveyPropertyDlgSinglePageNoOK);
  if (onlyClose) {
    Show(Item(IDC_FINISH), false);
    SetDefaultButton(IDC_CANCEL);
  }
  ui::FocusControl(Item(onlyClose ? IDC_CANCEL : IDC_FINISH));
  return false;
}

void PropertySheet::NameButtons() {
  const os::Resources& texts = os::ModuleResources();
  // Tabs and the single page share "OK", and a wizard falls through to "Finish". Without an OK
  // button the cancel button becomes "Close", and OnInitDialog hides the other one.
  switch (options_.style) {
    case voskSurveyPropertyDlgTabbed:
      Show(Item(IDC_APPLY), true);
      [[fallthrough]];
    case voskSurveyPropertyDlgSinglePage:
      ui::SetDlgItemText(hwnd(), IDC_FINISH, texts.String(IDS_OK));
      break;
    case voskSurveyPropertyDlgSinglePageNoOK:
      ui::SetDlgItemText(hwnd(), IDC_CANCEL, texts.String(IDS_CLOSE));
      break;
    case voskSurveyPropertyDlgWizard:
      Show(Item(IDC_BACK), true);
      Show(Item(IDC_NEXT), true);
      [[fallthrough]];
    default:
      ui::SetDlgItemText(hwnd(), IDC_FINISH, texts.String(IDS_FINISH));
  }
}

Size PropertySheet::LargestPage() const {
  // Width and height grow separately: pages of 300 by 100 and 200 by 250 give 300 by 250. A page
  // that gives no information is passed over.
  Size largest;
  for (const auto& page : dialog_.pages()) {
    const std::optional<PageFacts> facts = Ask(page);
    if (!facts) continue;
    largest = {std::max(largest.cx, facts->size.cx), std::max(largest.cy, facts->size.cy)};
  }
  return largest;
}

Rect PropertySheet::LayOut(Size page) {
  // LayOutSheet gives all buttons one size, so that of the finish button stands for the rest.
  const Size button = ui::GetRectInParent(Item(IDC_FINISH)).GetSize();
  Size room = page;
  if (Is(voskSurveyPropertyDlgTabbed)) {
    tabs_ = ui::CreateWindow({.base = u"SysTabControl32",
                              .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP,
                              .rect = {0, 0, 10, 10},
                              .parent = hwnd()});
    ui::SendMessage(tabs_, ui::WM_SETFONT, font());
    Rect around = Rect::At({}, page);
    // With true the control turns the page's rectangle into that of the whole tab strip around it;
    // the margin between strip and page is added next. The call with false below goes the opposite
    // way.
    ui::SendMessage(tabs_, ui::TCM_ADJUSTRECT, true, reinterpret_cast<ui::LPARAM>(&around));
    room = around.Inflate(kSheetMargin, kSheetMargin).GetSize();
  }

  const Size client = SheetClientSize(options_.style, button, room);
  const Rect frame = ui::AdjustWindowRect(Rect::At({}, client), ui::GetStyle(hwnd()), ui::GetExStyle(hwnd()));
  // The larger sheet keeps the middle in which it was created.
  const ui::Point middle = ui::GetWindowRect(hwnd()).Center();
  ui::MoveWindow(hwnd(),
                 Rect::At(middle - ui::Point{frame.Width() / 2, frame.Height() / 2}, frame.GetSize()));
  // Comes after the resizing, because the placement depends on the final size.
  PlaceDialog(hwnd(), options_.owner, options_.position, options_.x, options_.y);

  const SheetLayout layout = LayOutSheet(options_.style, client, button);
  for (const auto& [id, place] : {std::pair{IDC_FINISH, layout.finish},
                                  {IDC_CANCEL, layout.cancel},
                                  {IDC_BACK, layout.back},
                                  {IDC_NEXT, layout.next},
                                  {IDC_APPLY, layout.apply}}) {
    // A button that the style doesn't use has an empty place and isn't moved.
    if (!place.Empty()) ui::MoveWindow(Item(id), place);
  }
  ui::MoveWindow(separator_.hwnd(), layout.separator);
  if (!tabs_) return Rect::At({kSheetMargin, kSheetMargin}, page);
  ui::MoveWindow(tabs_, layout.tabs);
  Rect inside = layout.tabs;
  ui::SendMessage(tabs_, ui::TCM_ADJUSTRECT, false, reinterpret_cast<ui::LPARAM>(&inside));
  // This can be larger than the largest page: when the row of buttons sets the width, the strip
  // and the pages in it widen too.
  return inside.Deflate(kSheetMargin);
}

void PropertySheet::OpenPages(const Rect& place) {
  std::vector<IUnknown*> objects;
  for (const auto& object : dialog_.objects()) objects.push_back(object);
  for (std::size_t i = 0; i < dialog_.pages().size(); ++i) {
    IPropertyPage* page = dialog_.pages()[i];
    // A page needs its site and its objects before Activate creates its window, which may already
    // show their values.
    page->SetPageSite(&dialog_);
    page->SetObjects(static_cast<uint32_t>(objects.size()), objects.data());
    page->Activate(hwnd(), &place, false);
    if (!tabs_) continue;
    // Tab i stands for page i; OnMessage relies on that when it passes the selected tab to
    // ShowPage.
    const ui::TabItem tab{.text = TabText(i)};
    ui::SendMessage(tabs_, ui::TCM_INSERTITEM, i, reinterpret_cast<ui::LPARAM>(&tab));
  }
  // From here on UpdateApplyButton may question the pages, and ClosePages has something to undo.
  pagesOpen_ = true;
}

std::u16string PropertySheet::TabText(std::size_t index) const {
  if (!dialog_.PageTitle(index).empty()) return dialog_.PageTitle(index);
  const std::optional<PageFacts> facts = Ask(dialog_.pages()[index]);
  return facts ? facts->title : std::u16string();
}

// ---- closing

void PropertySheet::ClosePages() {
  // A button and later the destructor both come here, and only the first call gets through. As the
  // flag falls before the pages are let go, a page that reports a change while closing isn't asked
  // whether it is dirty.
  if (!std::exchange(pagesOpen_, false)) return;
  for (const auto& page : dialog_.pages()) {
    page->Deactivate();
    page->SetObjects(0, nullptr);
    page->SetPageSite(nullptr);
  }
  if (tabs_) ui::SendMessage(tabs_, ui::TCM_DELETEALLITEMS);
}

// ---- pages

bool PropertySheet::ShowPage(int index) {
  if (index == shownPage_) return true;
  if (index < 0 || index >= std::ssize(dialog_.pages())) return false;
  // A page that stays may tell why: under its own tab.
  if (tabs_ && shownPage_ >= 0)
    ui::SendMessage(tabs_, ui::TCM_SETCURSEL, static_cast<ui::WPARAM>(shownPage_));
  // Anything but S_OK keeps the page, and shownPage_ with it. The tab was set back above because
  // the control moves its selection before it sends TCN_SELCHANGE.
  if (shownPage_ >= 0 && dialog_.pages()[shownPage_]->Show(ui::SW_HIDE) != S_OK) return false;
  if (tabs_) ui::SendMessage(tabs_, ui::TCM_SETCURSEL, static_cast<ui::WPARAM>(index));
  if (Is(voskSurveyPropertyDlgWizard)) ui::SetWindowText(hwnd(), options_.title);
  // Set before the page appears, so that a change it reports while being shown already comes with
  // its own number.
  shownPage_ = index;
  dialog_.pages()[index]->Show(ui::SW_SHOW);
  EnterPage();
  return true;
}

// Steps of a wizard go on in their first field; Enter leads on from there, unless it is a button. The page
// may have chosen another place. Elsewhere only a focus that went with the hidden page moves.
void PropertySheet::EnterPage() {
  // The search for the first field starts behind the tab strip or, where there is none, behind the
  // separator.
  const HWND focus = ui::GetFocus(), first = ui::GetNextDlgTabItem(hwnd(), tabs_ ? tabs_ : separator_.hwnd());
  const bool lost = focus == hwnd();
  // A field's parent is the page, whereas a button's parent is the sheet. After a click on Next
  // the focus is on that button, so a wizard moves it to the first field.
  const bool inPage = ui::IsChild(hwnd(), focus) && ui::GetParent(focus) != hwnd();
  const bool isButton =
      ui::SendMessage(first, ui::WM_GETDLGCODE) & (ui::DLGC_DEFPUSHBUTTON | ui::DLGC_UNDEFPUSHBUTTON);
  if (lost || (Is(voskSurveyPropertyDlgWizard) && !inPage && !isButton)) ui::FocusControl(first);
}

void PropertySheet::UpdateApplyButton() {
  if (!Is(voskSurveyPropertyDlgTabbed) || !pagesOpen_) return;
  // A hidden page counts as well, since Apply covers all pages. Before the first page is shown the
  // button stays disabled.
  const bool dirty =
      shownPage_ >= 0 && std::any_of(dialog_.pages().begin(), dialog_.pages().end(),
                                     [](const auto& page) { return page->IsPageDirty() == S_OK; });
  const HWND apply = Item(IDC_APPLY);
  const bool focused = ui::GetFocus() == apply;
  ui::EnableWindow(apply, dirty);
  // A disabled button would keep the focus and leave the keyboard without effect.
  if (focused && !dirty) ui::FocusControl(ui::GetNextDlgTabItem(hwnd(), apply));
}

void PropertySheet::UpdateWizardButtons() {
  if (!Is(voskSurveyPropertyDlgWizard)) return;
  // Read first, because hiding or disabling a button below can change the focus.
  const HWND focus = ui::GetFocus();
  // Of three pages, 0 and 1 offer Next and 2 offers Finish; a wizard with one page offers Finish
  // at once.
  const bool last = shownPage_ == std::ssize(dialog_.pages()) - 1;
  // Next and Finish share a place.
  const int forward = last ? IDC_FINISH : IDC_NEXT, other = last ? IDC_NEXT : IDC_FINISH;
  ui::EnableWindow(Item(IDC_BACK), shownPage_ > 0);
  ui::EnableWindow(Item(forward), true);
  ui::EnableWindow(Item(other), false);
  Show(Item(forward), true);
  const bool lost = focus && (focus == Item(other) || (focus == Item(IDC_BACK) && shownPage_ <= 0));
  Show(Item(other), false);
  SetDefaultButton(forward);
  if (lost) ui::SetFocus(Item(forward));
}

// ---- commands

void PropertySheet::OnCommand(int id, int code) {
  if (id == ui::IDCANCEL) {  // Escape, or the caption's button: nothing is applied
    ClosePages();
    return EndDialog(ui::IDCANCEL);
  }
  if (code != ui::BN_CLICKED) return;
  switch (id) {
    case IDC_FINISH:
      return Finish();
    case IDC_CANCEL:
      ClosePages();
      return EndDialog(ui::IDCANCEL);
    case IDC_APPLY:
      return ApplyNow();
    case IDC_BACK:
      return GoBack();
    case IDC_NEXT:
      return GoOn();
    default:
      return;
  }
}

void PropertySheet::Finish() {
  {
    ui::WaitCursor wait;
    // The listeners are asked about finishing after the changes are applied, so a refusal leaves
    // the sheet open with the changes made.
    if (FAILED(static_cast<IPropertyDlg&>(dialog_).Apply()) || !dialog_.MayFinish()) return;
  }
  ClosePages();
  // The key that pressed the button must not reach the window behind.
  ui::Msg key;
  ui::PeekMessage(key, true, 0, ui::WM_KEYFIRST, ui::WM_KEYLAST);
  EndDialog(ui::IDOK);
}

void PropertySheet::ApplyNow() {
  HRESULT result;
  {
    ui::WaitCursor wait;
    result = static_cast<IPropertyDlg&>(dialog_).Apply();
  }
  if (SUCCEEDED(result)) UpdateApplyButton();
}

void PropertySheet::GoBack() {
  if (shownPage_ > 0) ShowPage(shownPage_ - 1);
  UpdateWizardButtons();
}

void PropertySheet::GoOn() {
  // When the page refuses to be left, shownPage_ still names it, and it is refreshed instead.
  if (shownPage_ < std::ssize(dialog_.pages()) - 1 && !ShowPage(shownPage_ + 1)) {
    static_cast<IPropertyDlg&>(dialog_).RefreshPage(shownPage_);
  }
  UpdateWizardButtons();
}

ui::LRESULT PropertySheet::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  if (message == ui::WM_NOTIFY) {
    const auto& notice = *reinterpret_cast<const ui::NotifyHeader*>(lParam);
    // The selection has already moved by now; ShowPage moves it back if the page refuses.
    if (notice.hwndFrom == tabs_ && notice.code == ui::TCN_SELCHANGE)
      ShowPage(static_cast<int>(ui::SendMessage(tabs_, ui::TCM_GETCURSEL)));
    return 0;
  }
  if (message == ui::WM_HELP) return 1;  // the pages have answered before
  return Dialog::OnMessage(message, wParam, lParam);
}

}  // namespace sheetbox
