#pragma once

#include "inputkit/ident/ident_line.h"
#include "ui/controls/rich_line.h"

namespace inputkit {

// What an identification line does with keys and mouse: the caret stays in fields, a change is one of the
// field that the caret is in.
class IdentText final : public ui::RichLine {
 public:
  struct Owner {
    virtual IdentLine Line() const = 0;
    virtual bool MayEdit(int field) const = 0;
    virtual int EntryField() const = 0;  // where typing begins; kNoField: nothing is shown
    virtual void Edit(EditKey key, char16_t character) = 0;
    virtual void FocusChanged(bool gained, ui::HWND other) = 0;
    virtual void Hover(int field) = 0;
    virtual bool Browse() = 0;  // false: there is nothing to open

   protected:
    ~Owner() = default;
  };
  explicit IdentText(Owner& owner) : owner_(owner) {}
  ~IdentText() override { Destroy(); }

  int CaretField() const { return owner_.Line().FieldAt(static_cast<int>(Content().Caret())); }
  // Selects what may be changed; else the caret goes to its start. False: the field isn't shown.
  bool Enter(int field);
  bool IsEntered(int field) const;  // all of it is selected, or nothing stands there yet
  void MoveTo(int position) {
    Select(static_cast<std::size_t>(position), static_cast<std::size_t>(position));
  }
  bool marksGaps = true;  // with a tick below each

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void DrawPiece(ui::Canvas& canvas, ui::Point at, std::size_t start, std::u16string_view piece) override;
  bool PressKey(ui::UINT key);
  void Move(bool backwards);
  void GoToEnd(bool atStart);
  void KeepToField();
  void ShowPointer() const;

  Owner& owner_;
};

}  // namespace inputkit
