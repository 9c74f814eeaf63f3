/*
 * Shows the pages of a report in a modal window and prints them. Opening the window posts kFill;
 * Fill then reads the report once, lays out its pages and refreshes the view. PageView holds no
 * pages of its own but paints from the ReportPages that PreviewWindow owns. A new page setup
 * repeats the layout without reading again, and a new zoom touches the view alone. Print writes
 * the chosen pages to a PDF file, which is either the result or a temporary step on the way to a
 * printer queue.
 */
#include "reporter/print_preview.h"

#include <algorithm>
#include <cmath>

#include "common/values/filled_text.h"
#include "os/files.h"
#include "os/locale.h"
#include "reporter/report_pages.h"
#include "reporter/resource_ids.h"
#include "ui/controls/image_list.h"
#include "ui/controls/tool_bar.h"
#include "ui/dialogs/dialog.h"
#include "ui/drawing/canvas.h"
#include "ui/drawing/resource_picture.h"

namespace reporter {
namespace {

constexpr int kLeastZoom = 10, kMostZoom = 1000;  // per cent
constexpr int kGap = 10;                          // pixels around the pages

// The pages below each other; only what is seen is painted.
class PageView final : public ui::Window {
 public:
  explicit PageView(const ReportPages* pages) : pages_(pages) {}
  // The window goes while this is still a PageView; in the base destructor, messages would no
  // longer reach the OnMessage below.
  ~PageView() override { Destroy(); }

  int zoom() const { return zoom_; }
  void SetZoom(int percent) {
    // Taken before the zoom changes, to keep the same part of the report in view. A top_ of 500 in
    // a content 2000 high is 0.25; if the content grows to 3980, the view scrolls to 995.
    const double place = static_cast<double>(top_) / std::max(1, ContentSize().cy);
    zoom_ = std::clamp(percent, kLeastZoom, kMostZoom);
    // Gives the scroll bars their new range before ScrollTo sets a position in it.
    Refresh();
    ScrollTo(left_, static_cast<int>(place * ContentSize().cy));
  }
  void Refresh() {
    UpdateBars();
    ui::InvalidateRect(hwnd());
  }

 private:
  // Serves for the page's size and for its content, so that both stay in step. A zoom of 150 with
  // a shrink of 0.75 gives 2.
  double PageZoom() const { return zoom_ / 100.0 / pages_->paper().shrink; }
  ui::Size PageSize() const {
    const ui::Size size = pages_->paper().size;
    return {static_cast<int>(std::lround(size.cx * PageZoom())),
            static_cast<int>(std::lround(size.cy * PageZoom()))};
  }
  // One gap above each page and one below the last: three pages 1000 high take 3 * 1010 + 10 =
  // 3040.
  ui::Size ContentSize() const {
    const auto count = static_cast<int>(pages_->pages().size());
    return {PageSize().cx + 2 * kGap, count * (PageSize().cy + kGap) + kGap};
  }

  void UpdateBars() {
    const ui::Point place = ui::FitScrollBars(hwnd(), ContentSize(), {left_, top_});
    ScrollTo(place.x, place.y);
  }

  // Every move ends here and is limited here, so callers may pass places outside the content.
  void ScrollTo(int left, int top) {
    const ui::Rect client = ui::GetClientRect(hwnd());
    const ui::Size content = ContentSize();
    // The inner max keeps the upper limit from falling below 0, which std::clamp does not allow.
    // Content 600 wide in a window of 800 gives 0.
    left_ = std::clamp(left, 0, std::max(0, content.cx - client.Width()));
    top_ = std::clamp(top, 0, std::max(0, content.cy - client.Height()));
    ui::SetScrollInfo(hwnd(), ui::SB_VERT, {.mask = ui::SIF_POS, .pos = top_});
    ui::SetScrollInfo(hwnd(), ui::SB_HORZ, {.mask = ui::SIF_POS, .pos = left_});
    ui::InvalidateRect(hwnd());
  }

  // Returns the wanted place without limits; INT32_MAX for the bottom becomes the last possible
  // place in ScrollTo.
  static int Scrolled(int place, int code, int page, int track) {
    constexpr int kLine = 40;
    switch (code) {
      case ui::SB_LINEUP:
        return place - kLine;
      case ui::SB_LINEDOWN:
        return place + kLine;
      case ui::SB_PAGEUP:
        return place - page;
      case ui::SB_PAGEDOWN:
        return place + page;
      case ui::SB_TOP:
        return 0;
      case ui::SB_BOTTOM:
        return INT32_MAX;
      case ui::SB_THUMBTRACK:
      case ui::SB_THUMBPOSITION:
        return track;
      default:
        return place;
    }
  }

  void Paint() {
    const ui::PaintDC dc(hwnd());
    const ui::Rect client = ui::GetClientRect(hwnd());
    // Painted off the screen and copied in one go, so that the background doesn't flicker through.
    const ui::OffScreen screen(client.GetSize());
    ui::Canvas canvas(screen);
    canvas.Fill(client, ui::GetSysColor(ui::COLOR_APPWORKSPACE));
    const ui::Size size = PageSize();
    // A narrow page is centred: 600 in a window of 900 starts at 150. For one 1200 wide the second
    // value is -150, and the gap less the scrolled distance takes over.
    const int left = std::max(kGap - left_, (client.Width() - size.cx) / 2);
    for (std::size_t i = 0; i < pages_->pages().size(); ++i) {
      const ui::Rect page = ui::Rect::At({left, kGap - top_ + static_cast<int>(i) * (size.cy + kGap)}, size);
      if (page.bottom < 0 || page.top > client.bottom) continue;
      canvas.Fill(page.Offset(3, 3), ui::Rgb(70, 78, 90));
      canvas.Fill(page, ui::Rgb(255, 255, 255));
      // Clipping and origin add up in the device context. Without the restore below, each page
      // would be clipped to the one before it.
      const int level = ui::SaveDC(screen);
      ui::IntersectClipRect(screen, page);
      ui::SetOrigin(screen, page.TopLeft());
      html::PaintOnScreen(pages_->pages()[i], screen, PageZoom());
      ui::RestoreDC(screen, level);
    }
    screen.CopyTo(dc, client);
  }

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    const ui::Rect client = ui::GetClientRect(hwnd());
    // Asked for here because the scroll message itself carries only 16 bits of the position, too
    // few for a long report.
    const auto page = [&](int bar) { return ui::GetScrollInfo(hwnd(), bar).trackPos; };
    switch (message) {
      case ui::WM_PAINT:
        Paint();
        return 0;
      case ui::WM_SIZE:
        UpdateBars();
        return 0;
      case ui::WM_VSCROLL:
        // A page is 40 pixels less than the window, so one line step stays in sight: 760 in a
        // window 800 high.
        ScrollTo(left_, Scrolled(top_, ui::LowWord(wParam), client.Height() - 40, page(ui::SB_VERT)));
        return 0;
      case ui::WM_HSCROLL:
        ScrollTo(Scrolled(left_, ui::LowWord(wParam), client.Width() - 40, page(ui::SB_HORZ)), top_);
        return 0;
      case ui::WM_MOUSEWHEEL:
        // The high word is signed, 120 for a notch away from the user, which moves the view 120
        // pixels up.
        ScrollTo(left_, top_ - static_cast<int16_t>(ui::HighWord(wParam)));
        return 0;
      case ui::WM_LBUTTONDOWN:
        ui::SetFocus(hwnd());
        return 0;
      case ui::WM_GETDLGCODE:
        // Otherwise the dialog would use the arrow keys to move the focus.
        return ui::DLGC_WANTARROWS;
      case ui::WM_KEYDOWN:
        PressKey(static_cast<ui::UINT>(wParam), client.Height() - 40);
        return 0;
      default:
        return Next(message, wParam, lParam);
    }
  }

  // Turns keys into scroll bar codes, so both move by the same steps. Other keys match no entry
  // and do nothing.
  void PressKey(ui::UINT key, int page) {
    static constexpr std::pair<ui::UINT, int> kScrolls[] = {
        {ui::VK_UP, ui::SB_LINEUP},     {ui::VK_DOWN, ui::SB_LINEDOWN}, {ui::VK_PRIOR, ui::SB_PAGEUP},
        {ui::VK_NEXT, ui::SB_PAGEDOWN}, {ui::VK_HOME, ui::SB_TOP},      {ui::VK_END, ui::SB_BOTTOM}};
    for (const auto& [scrollKey, code] : kScrolls) {
      if (key == scrollKey) ScrollTo(left_, Scrolled(top_, code, page, top_));
    }
  }

  const ReportPages* pages_;
  int zoom_ = 100;
  int left_ = 0, top_ = 0;
};

class PreviewWindow final : public ui::Dialog {
 public:
  explicit PreviewWindow(const PreviewParameters& parameters)
      : Dialog(IDD_PREVIEW), parameters_(parameters), view_(&pages_) {}
  ~PreviewWindow() override {
    // The window goes first, as its tool bar still uses the images.
    Destroy();
    ui::DestroyImageList(images_);
  }

 private:
  // The function holds this window, so it must not be kept beyond the window's life.
  Warn Warning() {
    return [this](const std::u16string& text) {
      ui::MessageBox(hwnd(), text, ui::GetWindowText(hwnd()), ui::MB_ICONWARNING);
    };
  }

  bool OnInitDialog() override {
    const ui::HBITMAP strip = ui::LoadBitmap(IDB_PREVIEW);
    images_ = ui::CreateImageList(strip, 16);
    ui::DeleteObject(strip);
    if (auto* bar = ui::FindHandler<ui::ToolBar>(Item(IDC_TOOLBAR))) {
      bar->SetImages(images_);
      const auto tip = [](int text) { return os::Text(text); };
      bar->Add({.command = IDC_PRINT, .image = 0, .tip = tip(IDS_PRINT)});
      bar->Add({.command = IDC_PAGE_SETUP, .image = 1, .tip = tip(IDS_PAGE_SETUP)});
      bar->Add({});
      bar->Add({.command = IDC_ZOOM_OUT, .image = 2, .tip = tip(IDS_ZOOM_OUT)});
      bar->Add({.command = IDC_ZOOM_IN, .image = 3, .tip = tip(IDS_ZOOM_IN)});
    }
    view_.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_VSCROLL | ui::WS_HSCROLL | ui::WS_TABSTOP,
                  .parent = hwnd(),
                  .id = IDC_PAGES});
    const ui::Rect screen = ui::GetWorkArea();
    // A work area of 1920 by 1040 gives a window of 900 by 1020, placed at 510 from the left and
    // 10 from the top.
    const ui::Size size = {std::min(900, screen.Width()), screen.Height() - 20};
    ui::MoveWindow(hwnd(),
                   ui::Rect::At({screen.left + (screen.Width() - size.cx) / 2, screen.top + 10}, size));
    setup_ = ui::GetPageSetup();
    ui::PostMessage(hwnd(), kFill);  // messages about files want a window that is seen
    ShowZoom();
    ui::SetFocus(view_.hwnd());
    return false;
  }

  // Shows the zoom that the view has accepted: after an entry of 5000 the box reads 1000.
  void ShowZoom() { ui::SetDlgItemText(hwnd(), IDC_ZOOM, os::UserLocale().FormatNumber(view_.zoom())); }

  void Fill() {
    const ui::WaitCursor wait;
    // Reading happens once; a changed page setup comes back here for the layout alone.
    if (!read_) pages_.Read(parameters_, Warning());
    read_ = true;
    pages_.LayOut(&setup_, Warning());
    view_.Refresh();
  }

  void Zoom(int percent) {
    view_.SetZoom(percent);
    ShowZoom();
  }

  void OnCommand(int id, int code) override {
    switch (id) {
      case IDC_PRINT:
        return Print();
      case IDC_PAGE_SETUP:
        if (ui::EditPageSetup(hwnd(), &setup_)) Fill();
        return;
      case IDC_ZOOM_OUT:
        return Zoom(view_.zoom() - 1);
      case IDC_ZOOM_IN:
        return Zoom(view_.zoom() + 1);
      case ui::IDOK:  // Enter in the zoom box
        // An entry that is no number leaves the zoom as it is, and the box shows that value again.
        return Zoom(
            os::UserLocale().ParseInteger(ui::GetDlgItemText(hwnd(), IDC_ZOOM)).value_or(view_.zoom()));
      case ui::IDCANCEL:
        return EndDialog(ui::IDCANCEL);
      default:
        return;
    }
  }

  void Print() {
    const auto count = static_cast<int>(pages_.pages().size());
    const std::optional<ui::PrintJob> job = ui::ChoosePrintJob(hwnd(), count, pages_.title());
    if (!job) return;
    const auto tell = [this](int text, uint32_t flags) {
      return ui::MessageBox(hwnd(), os::Text(text), ui::GetWindowText(hwnd()), flags);
    };
    if (job->from > job->to) return void(tell(IDS_START_BEHIND_END, ui::MB_ICONERROR));
    if (job->from > count) return void(tell(IDS_START_BEHIND_LAST, ui::MB_ICONERROR));
    // With the user's consent the range is cut at the last page below.
    if (job->to > count && tell(IDS_END_BEHIND_LAST, ui::MB_YESNO | ui::MB_ICONWARNING) != ui::IDYES) return;
    const ui::WaitCursor wait;
    // Page numbers start at 1 and include both ends: 2 to 9 of five pages skips 1 and takes 5 - 2
    // + 1 = 4.
    const auto pages = std::span(pages_.pages())
                           .subspan(static_cast<std::size_t>(job->from) - 1,
                                    static_cast<std::size_t>(std::min(job->to, count) - job->from + 1));
    os::Path file = job->file;
    os::Status done;
    // With a queue the PDF is only a step, so it goes to a temporary file, deleted below whether
    // printing worked or not. Each step runs only if those before it succeeded, so the message
    // tells of the first failure.
    if (!job->queue.empty()) done = os::CreateTemporaryFile(u"report", &file);
    if (done.ok()) done = html::WritePdf(pages, pages_.paper(), file);
    if (!job->queue.empty()) {
      if (done.ok()) done = ui::PrintFile(file, job->queue, pages_.title());
      (void)os::DeleteFile(file);
    }
    if (!done.ok()) Warning()(common::FilledText(IDS_NOT_PRINTED, {done.message()}));
  }

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message == kFill) {
      Fill();
      return 0;
    }
    // Sizes also arrive before OnInitDialog has created the view.
    if (message == ui::WM_SIZE && view_.hwnd()) {
      const ui::Rect client = ui::GetClientRect(hwnd());
      const int top = ui::GetRectInParent(Item(IDC_TOOLBAR)).bottom + 3;
      ui::MoveWindow(view_.hwnd(), {0, top, client.right, client.bottom});
    }
    return Dialog::OnMessage(message, wParam, lParam);
  }

  static constexpr ui::UINT kFill = ui::WM_USER + 1;
  PreviewParameters parameters_;
  // Declared before view_, which points to it and so is destroyed first.
  ReportPages pages_;
  PageView view_;
  ui::PageSetup setup_;
  ui::HIMAGELIST images_ = 0;
  bool read_ = false;
};

}  // namespace

void ShowPrintPreview(ui::HWND owner, const PreviewParameters& parameters) {
  PreviewWindow(parameters).DoModal(owner);
}

}  // namespace reporter
