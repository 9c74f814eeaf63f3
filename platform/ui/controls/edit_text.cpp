#include "ui/controls/edit_text.h"

#include <algorithm>

#include "os/text.h"

namespace ui {

namespace {

constexpr std::size_t kMaxSteps = 200;

bool IsLow(char16_t c) { return c >= 0xDC00 && c <= 0xDFFF; }
bool IsHigh(char16_t c) { return c >= 0xD800 && c <= 0xDBFF; }

// Letters and digits, signs and spaces stay together.
int KindOf(char16_t c) {
  if (os::IsSpace(c)) return 0;
  return os::IsLetter(c) || os::IsDigit(c) || c == u'_' || c >= 0xD800 ? 1 : 2;
}

}  // namespace

std::size_t EditText::Sound(std::size_t position) const {
  position = std::min(position, text_.size());
  if (position == 0 || position == text_.size()) return position;
  bool inside = (IsHigh(text_[position - 1]) && IsLow(text_[position])) ||
                (text_[position - 1] == u'\r' && text_[position] == u'\n');
  return inside ? position - 1 : position;
}

void EditText::SetText(std::u16string_view text) {
  ForgetSteps();
  anchor_ = caret_ = 0;
  Apply(0, text_.size(), text);
}

std::u16string EditText::SelectedText() const {
  return text_.substr(SelectionStart(), SelectionEnd() - SelectionStart());
}

void EditText::Select(std::size_t anchor, std::size_t caret) {
  anchor_ = Sound(anchor);
  caret_ = Sound(caret);
  if (!undo_.empty()) undo_.back().typing = false;
}

void EditText::Apply(std::size_t at, std::size_t removed, std::u16string_view inserted) {
  text_.replace(at, removed, inserted);
  if (changed) changed({at, removed, inserted.size()});
}

bool EditText::Replace(std::u16string_view text, Undoable undoable) {
  std::size_t at = SelectionStart(), removed = SelectionEnd() - at;
  std::size_t kept = text_.size() - removed;
  std::size_t room = limit_ > kept ? limit_ - kept : 0;
  bool whole = text.size() <= room;
  if (!whole) {
    if (room > 0 && IsHigh(text[room - 1])) --room;
    text = text.substr(0, room);
  }
  if (removed == 0 && text.empty()) return whole;

  if (undoable != Undoable::kNo) {
    redo_.clear();
    bool typing = undoable == Undoable::kTyping;
    bool goesOn = typing && removed == 0 && !undo_.empty() && undo_.back().typing &&
                  undo_.back().at + undo_.back().inserted.size() == at;
    if (goesOn) {
      undo_.back().inserted += text;
    } else {
      if (undo_.size() == kMaxSteps) undo_.erase(undo_.begin());
      undo_.push_back({at, text_.substr(at, removed), std::u16string(text), typing});
    }
  } else {
    ForgetSteps();  // their positions no longer fit
  }
  std::size_t end = at + text.size();
  anchor_ = caret_ = end;
  Apply(at, removed, text);
  return whole;
}

bool EditText::Undo() {
  if (undo_.empty()) return false;
  Step step = std::move(undo_.back());
  undo_.pop_back();
  anchor_ = step.at;
  caret_ = step.at + step.removed.size();
  std::size_t length = step.inserted.size();
  redo_.push_back(std::move(step));
  Apply(redo_.back().at, length, redo_.back().removed);
  return true;
}

bool EditText::Redo() {
  if (redo_.empty()) return false;
  Step step = std::move(redo_.back());
  redo_.pop_back();
  anchor_ = caret_ = step.at + step.inserted.size();
  step.typing = false;
  std::size_t length = step.removed.size();
  undo_.push_back(std::move(step));
  Apply(undo_.back().at, length, undo_.back().inserted);
  return true;
}

void EditText::ForgetSteps() {
  undo_.clear();
  redo_.clear();
}

std::size_t EditText::Next(std::size_t position) const {
  if (position >= text_.size()) return text_.size();
  bool pair = position + 1 < text_.size() && ((IsHigh(text_[position]) && IsLow(text_[position + 1])) ||
                                              (text_[position] == u'\r' && text_[position + 1] == u'\n'));
  return position + (pair ? 2 : 1);
}

std::size_t EditText::Previous(std::size_t position) const {
  return position == 0 ? 0 : Sound(std::min(position, text_.size()) - 1);
}

std::size_t EditText::NextWord(std::size_t position) const {
  if (position >= text_.size()) return text_.size();
  int kind = KindOf(text_[position]);
  while (kind != 0 && position < text_.size() && KindOf(text_[position]) == kind) ++position;
  while (position < text_.size() && KindOf(text_[position]) == 0) ++position;
  return position;
}

std::size_t EditText::PreviousWord(std::size_t position) const {
  while (position > 0 && KindOf(text_[position - 1]) == 0) --position;
  if (position == 0) return 0;
  int kind = KindOf(text_[position - 1]);
  while (position > 0 && KindOf(text_[position - 1]) == kind) --position;
  return position;
}

void EditText::SelectWord(std::size_t position) {
  if (text_.empty()) return;
  position = std::min(position, text_.size() - 1);
  // A point or comma between digits belongs to the number.
  const auto kindAt = [this](std::size_t at) {
    const bool inNumber = (text_[at] == u'.' || text_[at] == u',') && at > 0 && at + 1 < text_.size() &&
                          os::IsDigit(text_[at - 1]) && os::IsDigit(text_[at + 1]);
    return inNumber ? 1 : KindOf(text_[at]);
  };
  const int kind = kindAt(position);
  std::size_t start = position, end = position;
  while (start > 0 && kindAt(start - 1) == kind) --start;
  while (end < text_.size() && kindAt(end) == kind) ++end;
  Select(start, end);
}

// ---- lines

void AppendLines(std::vector<EditLine>* lines, std::u16string_view text, std::size_t from, int width,
                 const MeasureLine& measure) {
  while (true) {
    std::size_t end = std::min(text.find_first_of(u"\r\n", from), text.size());
    if (width > 0 && end > from) {
      std::vector<int> edges = measure(text.substr(from, end - from));
      std::size_t start = 0, count = end - from;
      while (count - start > 0) {
        int before = start == 0 ? 0 : edges[start - 1];
        std::size_t cut = start;
        while (cut < count && edges[cut] - before <= width) ++cut;
        if (cut < count) {
          // Spaces may hang over the edge; a word that doesn't fit moves on whole, unless it fills the line.
          std::size_t word = cut;
          while (word < count && text[from + word] == u' ') ++word;
          if (word == cut) {
            while (word > start && text[from + word - 1] != u' ') --word;
          }
          cut = word > start ? word : std::max(cut, start + 1);
          if (cut < count && IsLow(text[from + cut])) ++cut;
        }
        lines->push_back({from + start, cut - start, cut == count});
        start = cut;
      }
    } else {
      lines->push_back({from, end - from, true});
    }
    if (end >= text.size()) {
      lines->back().hard = false;
      return;
    }
    from = end + (text[end] == u'\r' && end + 1 < text.size() && text[end + 1] == u'\n' ? 2 : 1);
  }
}

std::size_t LineOf(const std::vector<EditLine>& lines, std::size_t position) {
  auto after = std::upper_bound(lines.begin(), lines.end(), position,
                                [](std::size_t at, const EditLine& line) { return at < line.start; });
  return after == lines.begin() ? 0 : static_cast<std::size_t>(after - lines.begin() - 1);
}

}  // namespace ui
