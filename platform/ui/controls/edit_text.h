// The text of an edit field with its selection and its undo steps; nothing about windows or pixels.
// Positions count UTF-16 units. The caret never stands inside a pair of surrogates or between CR and LF.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "ui/types.h"

namespace ui {

class UI_EXPORT EditText {
 public:
  struct Change {
    std::size_t at = 0;
    std::size_t removed = 0;
    std::size_t inserted = 0;
  };
  enum class Undoable {
    kYes,
    kTyping,
    kNo
  };  // typed characters make up one step until something else happens

  const std::u16string& Text() const { return text_; }
  std::size_t Length() const { return text_.size(); }
  void SetText(std::u16string_view text);  // forgets all steps; the caret goes to the start

  // The selection reaches from where it began (the anchor) to the caret.
  std::size_t Anchor() const { return anchor_; }
  std::size_t Caret() const { return caret_; }
  std::size_t SelectionStart() const { return std::min(anchor_, caret_); }
  std::size_t SelectionEnd() const { return std::max(anchor_, caret_); }
  bool HasSelection() const { return anchor_ != caret_; }
  std::u16string SelectedText() const;
  void Select(std::size_t anchor, std::size_t caret);  // beyond the end counts as the end
  void MoveTo(std::size_t caret, bool extend) { Select(extend ? anchor_ : caret, caret); }

  // Puts text in place of the selection, as much as the limit allows; true when nothing had to be left out.
  bool Replace(std::u16string_view text, Undoable undoable);

  bool CanUndo() const { return !undo_.empty(); }
  bool CanRedo() const { return !redo_.empty(); }
  bool Undo();
  bool Redo();
  void ForgetSteps();

  void SetLimit(std::size_t limit) { limit_ = limit; }  // for what is typed; SetText ignores it
  std::size_t Limit() const { return limit_; }

  std::size_t Next(std::size_t position) const;
  std::size_t Previous(std::size_t position) const;
  std::size_t NextWord(std::size_t position) const;  // the start of the next one
  std::size_t PreviousWord(std::size_t position) const;
  void SelectWord(std::size_t position);

  // Called after each change of the text.
  std::function<void(const Change&)> changed;

 private:
  struct Step {
    std::size_t at;
    std::u16string removed;
    std::u16string inserted;
    bool typing;
  };
  void Apply(std::size_t at, std::size_t removed, std::u16string_view inserted);
  std::size_t Sound(std::size_t position) const;

  std::u16string text_;
  std::size_t anchor_ = 0;
  std::size_t caret_ = 0;
  std::size_t limit_ = 0x7FFFFFFE;
  std::vector<Step> undo_;
  std::vector<Step> redo_;
};

// ---- lines

struct EditLine {
  std::size_t start = 0;
  std::size_t length = 0;  // without its line end
  bool hard = false;       // ends with a line end, not by wrapping
  int width = -1;          // pixels, once somebody has measured it
};

// Right edges of the characters of one line's text.
using MeasureLine = std::function<std::vector<int>(std::u16string_view)>;

// The lines from `from` on, which has to be the start of a line after a line end. Without a width nothing
// wraps.
UI_EXPORT void AppendLines(std::vector<EditLine>* lines, std::u16string_view text, std::size_t from,
                           int width, const MeasureLine& measure);
// The line that holds a position; a place where a line wraps belongs to the lower one.
UI_EXPORT std::size_t LineOf(const std::vector<EditLine>& lines, std::size_t position);

}  // namespace ui
