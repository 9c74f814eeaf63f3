// What edit fields of all kinds have in common: they show an EditText, move its caret by keys and mouse and
// tell the parent what happens. EN_UPDATE comes for every change, typed or set, before it can be seen.
#pragma once

#include "ui/controls/control.h"
#include "ui/controls/edit_text.h"
#include "ui/controls/line_places.h"

namespace ui {

class UI_EXPORT EditView : public Control {
 public:
  const EditText& Content() const { return edit_; }
  bool Multiline() const { return Style() & ES_MULTILINE; }
  // Upper left corner of a character, or of the place after the last one; client coordinates.
  Point PointOf(std::size_t position) const;
  std::size_t PositionAt(Point point) const;
  int LineHeight() const { return GetTextMetrics(Font()).height; }

  void Select(std::size_t anchor, std::size_t caret, bool scroll = true);
  void ReplaceSelection(std::u16string_view text, EditText::Undoable undoable);
  void ScrollToCaret();

 protected:
  EditView();
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
  void Changed() override;

  // A piece of one line without selection; the context has font and text colour.
  virtual void DrawPiece(Canvas& canvas, Point at, std::size_t start, std::u16string_view piece);
  virtual void TextChanged(const EditText::Change& change) {}
  virtual void DrawBack(Canvas& canvas, const Rect& rect);
  virtual void Scrolled() {}  // to the side

  EditText edit_;

 private:
  Rect TextArea() const;
  std::vector<int> Edges(std::u16string_view lineText) const;
  LinePlaces Places(std::u16string_view lineText) const {
    return {Shown(lineText), Edges(lineText), (GetExStyle(hwnd()) & WS_EX_RTLREADING) != 0};
  }
  std::u16string Shown(std::u16string_view lineText) const;
  std::u16string_view TextOf(const EditLine& line) const {
    return std::u16string_view(edit_.Text()).substr(line.start, line.length);
  }
  int LineLeft(int width) const;  // of a line's text, scrolled
  int WrapWidth() const;
  bool ReadOnly() const { return Style() & ES_READONLY; }

  void OnTextChange(const EditText::Change& change);
  void LayOut(std::size_t from);
  void UpdateBars();
  void ScrollTo(int x, std::size_t line);
  void MoveLines(int by, bool extend);
  bool PressKey(UINT key);
  void TypeCharacter(char16_t character);
  void Insert(std::u16string text, EditText::Undoable undoable);
  void Erase(std::size_t to);
  void Copy();
  void Cut();
  void Paste();
  void ShowMenu(LPARAM where);
  void Press(Point at, bool twice);
  void Drag(Point at);
  void ScrollByBar(bool vertical, UINT code);
  void ShowCaret(bool show);
  Rect CaretRect() const;
  void Paint(Canvas& canvas, const Rect& part) override;
  void PaintEdge();
  LRESULT LineMessage(UINT message, WPARAM wParam, LPARAM lParam);

  std::vector<EditLine> lines_{{}};
  int scrollX_ = 0;
  std::size_t topLine_ = 0;
  int marginLeft_ = 2;
  int marginRight_ = 2;
  int column_ = -1;  // the place that moving up and down keeps to
  bool creating_ = false;
  bool modified_ = false;
  bool layingOut_ = false;
  bool dragging_ = false;
  bool caretOn_ = false;
  Timer blink_;
  Timer dragScroll_;
};

}  // namespace ui
