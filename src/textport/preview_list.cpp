/*
 * Shows the sample file of an import definition as a table and translates mouse positions into
 * columns and characters. Setting the definition, file or display options leads to Refresh, which
 * reads the layout, arranges the lines, gives the definition any columns it lacks and redraws the
 * list. The list window decides nothing about clicks: it reports them to its parent in content
 * coordinates, and the parent asks PositionToColumn or PositionToCharacter what was hit. That
 * translation relies on column widths staying as Show computed them.
 */
#include "textport/preview_list.h"

#include <algorithm>

#include "com/answer.h"
#include "common/field_files/decode_text.h"
#include "os/files.h"
#include "os/numbers.h"
#include "os/resources.h"
#include "textport/import_definition.h"
#include "textport/resource_ids.h"

namespace textport {
namespace {

constexpr int kCellMargin = 6;  // of list views and their headers, on either side of a text
constexpr int kNumberCharacters = 6;

// Even an empty column is one character wide. With 7 pixels to a character, 10 characters take 10
// * 7 + 2 * 6 = 82 pixels.
int ColumnPixels(int32_t characters, int characterWidth) {
  return std::max(characters, 1) * characterWidth + 2 * kCellMargin;
}

}  // namespace

// ---- the window

bool PreviewList::SetState(int row, uint32_t state, uint32_t mask) {
  // The selected bit is cleared in the state but not in the mask, so a request to select a row
  // becomes one to deselect it.
  return ListView::SetState(row, state & ~ui::LVIS_SELECTED, mask);
}

void PreviewList::Show(const Preview& preview, const std::vector<std::u16string>& titles, bool numbered) {
  // The scroll position is noted before rows and columns go, as it is needed to restore the view
  // at the end.
  const int scrolled = ScrollX(), top = TopRow(), width = CharacterWidth(), first = numbered ? 1 : 0;
  DeleteAllRows();
  while (ColumnCount() > 0) DeleteColumn(0);
  if (numbered) {
    InsertColumn(0, os::Text(IDS_ROW), ColumnPixels(kNumberCharacters, width), ui::DT_RIGHT);
  }
  for (std::size_t i = 0; i < preview.columns().size(); ++i) {
    const auto title = static_cast<int32_t>(titles[i].size());
    // The wider of text and title counts. Three characters under a title of eight give a column
    // for eight.
    InsertColumn(-1, titles[i], ColumnPixels(std::max(preview.columns()[i].width, title), width));
  }
  // The lambda holds the preview by reference and mustn't outlive it. WizardListView passes its
  // own member.
  SetRows(static_cast<int>(preview.rows().size()), [&preview, first](int row, int column) -> std::u16string {
    const Preview::Row& shown = preview.rows()[row];
    // Number 0 marks a row that stands for left-out lines: dots in the first text column, nothing
    // elsewhere.
    if (shown.number == 0) return column == first ? u"..." : u"";
    if (column < first) return os::Digits(shown.number);
    const auto cell = static_cast<std::size_t>(column - first);
    // A line can have fewer cells than there are columns; the rest stay blank.
    return cell < shown.cells.size() ? shown.cells[cell] : u"";
  });
  // Scroll takes distances, so the new position is subtracted from the old one. A view that was at
  // 120 and now stands at 0 moves by 120.
  Scroll(scrolled - ScrollX(), top - TopRow());
}

// With a line at the end of each column, also where there are no rows.
void PreviewList::Paint(ui::Canvas& canvas, const ui::Rect& part) {
  ListView::Paint(canvas, part);
  const int bottom = ui::GetClientRect(hwnd()).bottom;
  // The line covers the last pixel of a column. Unscrolled widths of 50 and 30 give lines at 49
  // and 79.
  int x = -ScrollX() - 1;
  for (int column = 0; column < ColumnCount(); ++column) {
    x += ColumnWidth(column);
    canvas.Line({x, 0}, {x, bottom}, ui::Rgb(0, 0, 0));
  }
}

void PreviewList::Tell(PreviewEvent event, ui::Point client, int32_t column) {
  PreviewNotice notice = {.header = {.hwndFrom = hwnd(), .idFrom = ui::GetDlgCtrlID(hwnd()), .code = event},
                          .x = client.x + ScrollX(),
                          .column = column,
                          .screen = ui::ClientToScreen(hwnd(), client)};
  // The parent is asked for each time, because a page that shows the preview makes itself its
  // parent. SendMessage returns after the notice is handled, so it can live on the stack, but the
  // receiver mustn't keep the pointer.
  ui::SendMessage(ui::GetParent(hwnd()), ui::WM_NOTIFY, 0, reinterpret_cast<ui::LPARAM>(&notice));
}

ui::LRESULT PreviewList::HeaderNotice(const ui::HeaderNotice& notice) {
  switch (notice.header.code) {
    case ui::HDN_BEGINTRACK:
      // A nonzero answer forbids dragging the divider. A width changed by hand would no longer
      // match the characters that PositionToCharacter counts.
      return 1;
    case ui::HDN_DIVIDERDBLCLICK:
      // Only the column has a meaning in this notice. It is the list's own index, in which a row
      // number column counts too.
      Tell(kPreviewDividerClicked, {}, notice.item);
      return 0;
    case ui::HDN_ITEMCLICK:
      // This header notice carries no position, so the cursor's is taken.
      Tell(kPreviewClicked, ui::ScreenToClient(hwnd(), ui::GetCursorPos()), -1);
      return 0;
    default:
      return 0;
  }
}

ui::LRESULT PreviewList::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_NOTIFY: {
      const auto* notice = reinterpret_cast<const ui::HeaderNotice*>(lParam);
      if (notice->header.hwndFrom == Header().hwnd()) return HeaderNotice(*notice);
      break;
    }
    case ui::WM_LBUTTONDOWN:
      // The base class doesn't see the press, which keeps its selecting and dragging out of the
      // preview.
      Tell(kPreviewClicked, ui::UnpackPoint(lParam), -1);
      return 0;
    case ui::WM_LBUTTONDBLCLK:
      Tell(kPreviewDoubleClicked, ui::UnpackPoint(lParam), -1);
      return 0;
    case ui::WM_RBUTTONDOWN:
      return 0;
    case ui::WM_CONTEXTMENU:
      // A menu called by keyboard has -1 for its position and is ignored, since no column is
      // meant. Other positions are in screen coordinates, unlike those of the button messages.
      if (lParam != -1) Tell(kPreviewMenu, ui::ScreenToClient(hwnd(), ui::UnpackPoint(lParam)), -1);
      return 0;
    default:
      break;
  }
  return ListView::OnMessage(message, wParam, lParam);
}

// ---- the object

void WizardListView::FinalRelease() {
  // The events end first, so that none arrives during the teardown. The window goes before the
  // font that it uses.
  Disconnect();
  list_.Destroy();
  if (font_) ui::DeleteObject(font_);
}

void WizardListView::Disconnect() {
  if (!definition_) return;
  com::Unadvise(definition_, IAsciiImportWizardDefinitionEvents::iid, &definitionCookie_);
  com::Unadvise(definition_, IAsciiImportWizardDelimiterDefinitionEvents::iid, &delimiterCookie_);
}

HRESULT WizardListView::put_WizardDefinition(IAsciiImportWizardDefinition* Definition) {
  // The old definition's events have to end while definition_ still refers to it. Null is accepted
  // and leaves the object without a definition, in which case Refresh does nothing.
  Disconnect();
  definition_ = com::Ref(Definition);
  if (definition_) {
    // This object holds the definition, so a strong reference back would make a cycle. The two
    // kinds of events need a connection and a cookie each.
    RETURN_IF_FAILED(com::AdviseWeakly(definition_, Unknown(), IAsciiImportWizardDefinitionEvents::iid,
                                       &definitionCookie_));
    RETURN_IF_FAILED(com::AdviseWeakly(definition_, Unknown(),
                                       IAsciiImportWizardDelimiterDefinitionEvents::iid, &delimiterCookie_));
  }
  return Refresh();
}

HRESULT WizardListView::put_FileName(BSTR FileName) {
  std::string bytes;
  // The file is read once, though a page hands over its name whenever it opens. A failed read
  // leaves loaded_ false, so the next call tries again.
  if (!loaded_) {
    fileName_ = com::View(FileName);
    loaded_ = os::ReadFile(os::Path(fileName_.view()), &bytes).ok();
    if (loaded_) preview_ = Preview(common::DecodeText(bytes));
  }
  return Refresh();
}

HRESULT WizardListView::get_hWnd(int32_t* hWnd) { return com::Answer(list_.hwnd(), hWnd); }

HRESULT WizardListView::get_LinesInFile(int32_t* LinesInFile) {
  return com::Answer(preview_.lineCount(), LinesInFile);
}

HRESULT WizardListView::Create(int32_t hWnd) {
  // A second call makes no new window; the pages move the existing one instead.
  if (!list_.hwnd()) {
    list_.Create({.style = ui::WS_CHILD | ui::WS_CLIPSIBLINGS | ui::WS_CLIPCHILDREN | ui::WS_BORDER |
                           ui::LVS_SINGLESEL | ui::LVS_REPORT,
                  .parent = static_cast<ui::HWND>(hWnd),
                  .classStyle = ui::CS_DBLCLKS});
    // Letters of one width: columns of a fixed file stand straight.
    if (!font_) font_ = ui::CreateFont({.face = u"Courier New", .height = -12, .fixedPitch = true});
    // The font has to be set before the refresh, because Show computes the column widths from the
    // width of a character.
    ui::SendMessage(list_.hwnd(), ui::WM_SETFONT, static_cast<ui::WPARAM>(font_), 1);
  }
  return Refresh();
}

HRESULT WizardListView::DisplayRowNumbers(VARIANT_BOOL Show) {
  numbered_ = Show != VARIANT_FALSE;
  return Refresh();
}

HRESULT WizardListView::DisplayColumnLabels(VARIANT_BOOL Show) {
  labelled_ = Show != VARIANT_FALSE;
  return Refresh();
}

// The definition gets a column for all that is shown: the pages label and split those.
HRESULT WizardListView::CoverLines() {
  const auto columns = definition_.As<IAsciiImportWizardColumnsDefinition>();
  int32_t count = 0, type = 0;
  if (!columns || preview_.columns().empty()) return S_OK;
  RETURN_IF_FAILED(definition_->get_DelimiterType(&type));
  RETURN_IF_FAILED(columns->get_Count(&count));
  const auto shown = static_cast<int32_t>(preview_.columns().size());
  int32_t end = 0;
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IAsciiWizardColumnData> column;
    int32_t width = 0;
    RETURN_IF_FAILED(columns->get_ColumnData(i, column.Out()));
    column->get_Width(&width);
    // In a fixed file the last column reaches to the end of the widest text. A stored width of -1
    // or 5 becomes 20 if the text there has 20 characters. Earlier columns keep their widths,
    // since those are the user's positions.
    if (type != voskSurveyAIW_DT_Character && i == count - 1 && width < preview_.columns()[i].width) {
      width = preview_.columns()[i].width;
      column->put_Width(width);
      RETURN_IF_FAILED(columns->put_ColumnData(i, column));
    }
    end += std::max(width, 0);
  }
  // Adds what is missing, one behind the other. For an empty definition and shown widths of 4 and
  // 0, this makes a column at 0 with width 4 and one at 4 with width 1.
  for (int32_t i = count; i < shown; ++i) {
    const int32_t width = std::max(preview_.columns()[i].width, 1);
    RETURN_IF_FAILED(columns->AddColumnData(com::Make<ColumnData>(Column{0, end, width})));
    end += width;
  }
  return S_OK;
}

HRESULT WizardListView::Refresh() {
  // Without a definition or a file this is no error, so the two can be set in any order. The flag
  // stops a nested call, as CoverLines changes the definition whose events this object receives.
  if (refreshing_ || !definition_ || !loaded_) return S_OK;
  refreshing_ = true;
  // A failing step returns from the lambda and not from Refresh, so the flag is reset below in
  // that case too.
  const HRESULT result = com::Guard([&]() -> HRESULT {
    FileLayout layout;
    RETURN_IF_FAILED(ReadLayout(definition_, &layout));
    preview_.Arrange(layout);
    RETURN_IF_FAILED(CoverLines());
    // The definition has received its columns by now, even if no window exists yet.
    if (!list_.hwnd()) return S_OK;
    std::vector<std::u16string> titles;
    for (std::size_t i = 0; i < preview_.columns().size(); ++i) {
      // CoverLines may have added columns after the layout was read. They have no type in it and
      // are titled with their number, counted from 0.
      const std::u16string label = labelled_ && i < layout.types.size() ? ColumnLabel(layout.types[i]) : u"";
      titles.push_back(label.empty() ? os::Digits(i) : label);
    }
    list_.Show(preview_, titles, numbered_);
    return S_OK;
  });
  refreshing_ = false;
  return result;
}

std::size_t WizardListView::ColumnAt(int32_t x, int32_t* inside) const {
  const int first = numbered_ ? 1 : 0;
  int column = 0;
  // Takes whole columns off x until the rest lies within one. With a row number column of 50 and
  // text columns of 80 and 60, x = 140 leaves 10 in the last one: text column 1, 10 pixels inside.
  for (; column < list_.ColumnCount() && x >= list_.ColumnWidth(column); ++column)
    x -= list_.ColumnWidth(column);
  *inside = column < first ? 0 : x;
  // A hit on the row numbers counts as the start of text column 0. Behind the last column the
  // result is the number of text columns, which callers have to test for.
  return static_cast<std::size_t>(std::max(column - first, 0));
}

HRESULT WizardListView::PositionToColumn(int32_t X, int32_t* ColumnIndex) {
  if (!ColumnIndex) return E_POINTER;
  int32_t inside = 0;
  *ColumnIndex = static_cast<int32_t>(ColumnAt(std::max(X, 0), &inside));
  return S_OK;
}

// The nearest gap between two characters; -1 beside the text.
HRESULT WizardListView::PositionToCharacter(int32_t X, int32_t* CharIndex) {
  if (!CharIndex) return E_POINTER;
  *CharIndex = -1;
  int32_t inside = 0;
  const int width = list_.hwnd() ? list_.CharacterWidth() : 0;
  const std::size_t at = ColumnAt(std::max(X, 0), &inside);
  // A position outside the text is no error: the call succeeds and leaves the -1.
  if (X < 0 || width == 0 || at >= preview_.columns().size()) return S_OK;
  const Preview::Column& column = preview_.columns()[at];
  *CharIndex = column.start + std::min(std::max(0, inside - kCellMargin + width / 2) / width, column.width);
  return S_OK;
}

HRESULT WizardListView::UpdatePositionArray() {
  int32_t type = 0;
  const auto columns = definition_.As<IAsciiImportWizardColumnsDefinition>();
  if (!columns) return E_FAIL;
  RETURN_IF_FAILED(definition_->get_DelimiterType(&type));
  // Positions in a fixed file are the user's own and can't be recovered from the text, so they
  // aren't thrown away here.
  if (type != voskSurveyAIW_DT_Character) return E_FAIL;
  // Refreshing makes columns of the right widths.
  RETURN_IF_FAILED(definition_->PositionArrayBeginChanges());
  // Removal lies between the begin and end calls, which have to stay paired: a return added
  // between them would leave the change open.
  columns->RemoveAllColumnData();
  return definition_->PositionArrayEndChanges();
}

}  // namespace textport
