// Tree view, class "SysTreeView32": rows that open to show what belongs to them.
//
//   auto* tree = ui::FindHandler<ui::TreeView>(ui::GetDlgItem(page, IDC_SURVEYS));
//   ui::TreeItem dataset = tree->Insert({.text = u"North", .image = 1, .hasChildren = true});
//
// Items are numbers that stay valid until they are deleted; 0 is none, and as a parent the tree itself. What
// happens reaches the parent by WM_NOTIFY with a TreeViewNotice:
//
//   TVN_ITEMEXPANDING   (`expand`) the time to insert children; non-zero refuses. TVN_ITEMEXPANDED follows
//   TVN_SELCHANGING     (`oldItem`) non-zero refuses. TVN_SELCHANGED follows, also for Select()
//   TVN_DELETEITEM      for each item, children first
//   NM_DBLCLK           non-zero keeps the item from opening
//   NM_CLICK, NM_RCLICK, TVN_BEGINDRAG, TVN_KEYDOWN (`key`)
//   TVN_BEGINLABELEDIT  non-zero refuses; TVN_ENDLABELEDIT: `text` (null: given up), non-zero takes it over
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "ui/controls/control.h"
#include "ui/controls/type_ahead.h"

namespace ui {

enum : uint32_t {
  TVS_HASBUTTONS = 0x0001,
  TVS_HASLINES = 0x0002,
  TVS_LINESATROOT = 0x0004,
  TVS_EDITLABELS = 0x0008,
  TVS_SHOWSELALWAYS = 0x0020,
  TVS_NOTOOLTIPS = 0x0080,
};

using TreeItem = uint32_t;

struct TreeViewNotice {
  NotifyHeader header;
  TreeItem item = 0;
  TreeItem oldItem = 0;
  bool expand = false;
  Point point;  // client coordinates
  LPARAM data = 0;
  UINT key = 0;
  const std::u16string* text = nullptr;
};

class UI_EXPORT TreeView : public Control {
 public:
  struct Fields {
    std::u16string text = {};
    int image = -1;
    int selectedImage = -1;    // -1: as `image`
    int stateImage = 0;        // from 1; 0: none
    bool hasChildren = false;  // shows the button though none are there yet
    bool bold = false;
    LPARAM data = 0;
  };

  TreeView();
  ~TreeView() override;

  // ---- items
  TreeItem Insert(const Fields& fields, TreeItem parent = 0, int at = -1);  // -1: behind the last
  bool Delete(TreeItem item);
  void DeleteAll();
  bool Exists(TreeItem item) const { return nodes_.count(item) > 0; }
  int Count() const { return static_cast<int>(nodes_.size()) - 1; }
  const Fields& Get(TreeItem item) const;  // empty ones for an item that is gone
  void Set(TreeItem item, const Fields& fields);
  void SetText(TreeItem item, std::u16string_view text);
  void SetStateImage(TreeItem item, int stateImage);
  LPARAM Data(TreeItem item) const { return Get(item).data; }

  TreeItem Parent(TreeItem item) const;
  const std::vector<TreeItem>& Children(TreeItem item) const;
  TreeItem FirstChild(TreeItem item) const { return Children(item).empty() ? 0 : Children(item).front(); }
  TreeItem NextSibling(TreeItem item) const;
  TreeItem PreviousSibling(TreeItem item) const;
  bool IsWithin(TreeItem item, TreeItem ancestor) const;

  void Sort(TreeItem parent);  // by text, as the user's language sorts; only this level
  void Sort(TreeItem parent, const std::function<int(LPARAM, LPARAM)>& compare);

  // ---- state
  bool Expand(TreeItem item, bool expand = true);  // false: refused or nothing to show
  bool IsExpanded(TreeItem item) const;
  void Collapse(TreeItem item, bool forget);  // and delete its children
  bool Select(TreeItem item);
  TreeItem Selected() const { return selected_; }
  void SetDropTarget(TreeItem item);  // 0: none
  TreeItem DropTarget() const { return dropTarget_; }

  // ---- look and places
  void SetImages(HIMAGELIST images, HIMAGELIST stateImages = 0);  // the caller's
  enum class Part { kNowhere, kButton, kStateIcon, kIcon, kLabel, kIndent, kRight };
  struct Hit {
    TreeItem item = 0;
    Part part = Part::kNowhere;
    bool OnItem() const { return part == Part::kStateIcon || part == Part::kIcon || part == Part::kLabel; }
  };
  Hit HitTest(Point client) const;
  Rect ItemRect(TreeItem item, bool labelOnly = false) const;  // empty when not shown
  void EnsureVisible(TreeItem item);
  int TopRow() const { return top_; }  // of those that are shown when there is room
  void ScrollRows(int rows);
  HBITMAP CreateItemPicture(TreeItem item) const;  // image and label, to be dragged; the caller's

  HWND EditLabel(TreeItem item);  // 0: refused

 protected:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
  void Changed() override;

 private:
  struct Node {
    Fields fields;
    TreeItem parent = 0;
    std::vector<TreeItem> children;
    bool expanded = false;
  };
  struct Row {
    TreeItem item;
    int depth;
  };
  Node* Find(TreeItem item);
  const Node* Find(TreeItem item) const;
  void DeleteNode(TreeItem item);
  void ListRows(TreeItem parent, int depth);
  const std::vector<Row>& Rows() const;
  int RowOf(TreeItem item) const;
  int RowHeight() const;
  int VisibleRows() const;
  bool HasButton(const Node& node, int depth) const;
  // Left edges of what a row shows, scrolled.
  struct Places {
    int button, state, icon, label, right;
  };
  Places PlacesOf(const Row& row) const;
  void StructureChanged();
  void LayOut();
  void UpdateBars();
  bool PressKey(UINT key);
  void FindTyped(char16_t letter);
  void MouseDown(Point at, bool right);
  LRESULT Tell(int32_t code, TreeItem item, TreeViewNotice notice = {});
  void Paint(Canvas& canvas, const Rect& part) override;
  void PaintRow(Canvas& canvas, int index);
  void PaintLines(Canvas& canvas, const Row& row, const Rect& rect, const Places& places);

  std::unordered_map<TreeItem, Node> nodes_;
  mutable std::vector<Row> rows_;  // what is shown if there is room
  mutable bool rowsValid_ = false;
  std::unique_ptr<class LabelEdit> label_;
  std::unique_ptr<class ToolTip> tip_;
  HFONT bold_ = 0;
  TreeItem next_ = 1;
  TreeItem selected_ = 0;
  TreeItem dropTarget_ = 0;
  HIMAGELIST images_ = 0;
  HIMAGELIST stateImages_ = 0;
  int top_ = 0;
  int scrollX_ = 0;
  bool barsValid_ = false;
  int contentWidth_ = -1;  // of the widest row; -1: not known
  bool pressing_ = false;
  Point pressedAt_;
  TreeItem pressed_ = 0;
  bool editOnRelease_ = false;
  TypeAhead typeAhead_;
};

}  // namespace ui
