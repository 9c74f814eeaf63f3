// List view, class "SysListView32": rows with several columns under a header.
//
//   auto* list = ui::FindHandler<ui::ListView>(ui::GetDlgItem(page, IDC_FIELDS));
//   list->InsertColumn(0, u"Field", 120);
//   int row = list->InsertRow(-1, u"Height");
//   list->SetText(row, 1, u"Number");
//
// Controls of its own kind are built by deriving from this class. What the user does reaches the parent by
// WM_NOTIFY with a ListViewNotice:
//
//   LVN_ITEMCHANGING  a row's state is about to change; a non-zero answer refuses. LVN_ITEMCHANGED follows
//   NM_CLICK, NM_DBLCLK, NM_RCLICK     with row and column, -1 beside the rows
//   LVN_COLUMNCLICK, LVN_BEGINDRAG, LVN_ITEMACTIVATE, LVN_KEYDOWN (`key`)
//   LVN_BEGINLABELEDIT  non-zero refuses; LVN_ENDLABELEDIT: `text` (null: given up), non-zero takes it over
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ui/controls/control.h"
#include "ui/controls/header_control.h"
#include "ui/controls/type_ahead.h"

namespace ui {

enum : uint32_t {
  LVS_REPORT = 0x0001,
  LVS_SINGLESEL = 0x0004,
  LVS_SHOWSELALWAYS = 0x0008,
  LVS_SORTASCENDING = 0x0010,
  LVS_SORTDESCENDING = 0x0020,
  LVS_EDITLABELS = 0x0200,
  LVS_NOCOLUMNHEADER = 0x4000,
  LVS_NOSORTHEADER = 0x8000,

  LVIS_FOCUSED = 0x0001,
  LVIS_SELECTED = 0x0002,
  LVIS_STATEIMAGEMASK = 0xF000,  // place of the state image from 1; with check boxes 1 is clear, 2 is checked

  LVS_EX_GRIDLINES = 0x0001,
  LVS_EX_CHECKBOXES = 0x0004,
  LVS_EX_FULLROWSELECT = 0x0020,
};

struct ListViewNotice {
  NotifyHeader header;
  int32_t row = -1;
  int32_t column = 0;
  uint32_t newState = 0;
  uint32_t oldState = 0;
  Point point;  // client coordinates
  LPARAM data = 0;
  UINT key = 0;
  const std::u16string* text = nullptr;
};

class UI_EXPORT ListView : public Control {
 public:
  ListView();
  ~ListView() override;

  // ---- columns
  int InsertColumn(int at, std::u16string_view title, int width,
                   uint32_t align = DT_LEFT);  // -1: behind the last
  bool DeleteColumn(int column);
  int ColumnCount() const;
  int ColumnWidth(int column) const;
  void SetColumnWidth(int column, int width);
  // To its texts. With the title, the last column also fills the list.
  void FitColumn(int column, bool withTitle);
  HeaderControl& Header() const { return *header_; }

  // ---- rows
  int InsertRow(int at, std::u16string_view text, int image = -1, LPARAM data = 0);  // -1: behind the last
  // Rows without texts of their own, instead of all that are there: `text` is asked for those that show. For
  // lists of any length. Typed letters find rows by the texts in the column `names`.
  using TextSource = std::function<std::u16string(int row, int column)>;
  void SetRows(int count, TextSource text, int names = 0);
  bool DeleteRow(int row);
  void DeleteAllRows();
  int RowCount() const { return static_cast<int>(rows_.size()); }
  void SetText(int row, int column, std::u16string_view text);
  std::u16string Text(int row, int column) const;
  void SetImage(int row, int image);
  LPARAM Data(int row) const;

  // ---- state
  uint32_t State(int row) const;
  virtual bool SetState(int row, uint32_t state, uint32_t mask);  // false: refused
  bool IsSelected(int row) const { return State(row) & LVIS_SELECTED; }
  void Select(int row);  // this row alone, focused and in view; -1: none
  int NextSelected(int after = -1) const;
  int SelectedCount() const;
  int FocusedRow() const { return focused_; }
  bool IsChecked(int row) const { return (State(row) & LVIS_STATEIMAGEMASK) >> 12 == 2; }
  bool Check(int row, bool checked) { return SetState(row, checked ? 0x2000 : 0x1000, LVIS_STATEIMAGEMASK); }

  // The row onto which something is dragged looks selected, and no other.
  void SetDropTarget(int row);  // -1: none
  int DropTarget() const { return dropTarget_; }

  // ---- look
  void SetExtendedStyle(uint32_t style);
  void SetImages(HIMAGELIST images, HIMAGELIST stateImages = 0);  // the caller's
  int TextWidth(std::u16string_view text) const { return MeasureText(Font(), text).cx; }

  // ---- places, client coordinates
  enum class Part { kNowhere, kIcon, kStateIcon, kLabel, kRow };
  struct Hit {
    int row = -1;
    int column = -1;
    Part part = Part::kNowhere;
  };
  Hit HitTest(Point client) const;
  Rect RowRect(int row) const;
  Rect CellRect(int row, int column) const;
  int TopRow() const { return top_; }
  void EnsureVisible(int row);
  int ScrollX() const { return scrollX_; }
  void Scroll(int dx, int rows);

  HWND EditLabel(int row);  // 0: refused

 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
  void Paint(Canvas& canvas, const Rect& part) override;
  void Changed() override;

 private:
  struct Row {
    std::vector<std::u16string> texts;
    int image = -1;
    uint32_t state = 0;
    LPARAM data = 0;
  };
  bool IsRow(int row) const { return row >= 0 && row < RowCount(); }
  Row& At(int row) { return rows_[row]; }
  const Row& At(int row) const { return rows_[row]; }
  int RowHeight() const;
  int HeaderHeight() const;
  int VisibleRows() const;
  bool Checks() const { return extended_ & LVS_EX_CHECKBOXES; }
  int IconsWidth(int row) const;
  void LayOut();  // before the next painting, or now:
  void Settle();
  void RepaintRow(int row);
  void Pick(int row, bool extend, bool add);
  void MouseDown(UINT message, Point at);
  void MouseMove(Point at);
  void MouseUp(Point at);
  bool PressKey(UINT key);
  void FindTyped(char16_t letter);
  LRESULT Tell(int32_t code, int row, int column = 0, Point at = {}, const std::u16string* text = nullptr,
               UINT key = 0);
  LRESULT HeaderTells(const HeaderNotice& notice);
  void PaintRow(Canvas& canvas, int row);
  void PaintIcons(Canvas& canvas, const Row& item, const Rect& cell);

  std::unique_ptr<HeaderControl> header_;
  std::unique_ptr<class LabelEdit> label_;
  std::vector<Row> rows_;
  TextSource source_;
  int names_ = 0;
  uint32_t extended_ = 0;
  HIMAGELIST images_ = 0;
  HIMAGELIST stateImages_ = 0;
  int top_ = 0;
  int scrollX_ = 0;
  int focused_ = -1;
  int anchor_ = -1;
  int dropTarget_ = -1;
  bool pressing_ = false;
  bool picksOnRelease_ = false;  // one of several rows, unless they are dragged
  bool settled_ = false;
  Point pressedAt_;
  Hit pressed_;
  TypeAhead typeAhead_;
};

}  // namespace ui
