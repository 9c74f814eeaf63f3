/*
 * Sees one line of text as a run of fields joined by a separator, and turns places in it into
 * fields and back. No positions are stored: each call walks the shown fields and adds up lengths,
 * so Text and RangeOf must count separators alike. FieldAt builds on RangeOf, and NextPlace on
 * FieldAt. The free functions serve typing: EditField splits a field's text around the caret, and
 * Continues holds the two parts against a value.
 */
#include "inputkit/ident/ident_line.h"

#include <utility>

#include "os/text.h"

namespace inputkit {

namespace {

int Length(std::u16string_view text) { return static_cast<int>(text.size()); }

}  // namespace

std::u16string IdentLine::Text() const {
  std::u16string text;
  bool first = true;
  for (const Field& field : fields_) {
    if (!field.shown) continue;
    if (!std::exchange(first, false)) text += separator_;
    text += field.text;
  }
  return text;
}

// A hidden field adds neither text nor separator. In "Point P12 1001" field 1 gives {6, 9}: 5 for
// "Point", 1 for the blank, then its own 3.
FieldRange IdentLine::RangeOf(int field) const {
  int start = 0;
  bool first = true;
  for (int i = 0; i <= field && i < std::ssize(fields_); ++i) {
    const Field& at = fields_[i];
    if (!at.shown) continue;
    if (!std::exchange(first, false)) start += Length(separator_);
    if (i == field) return {start, start + Length(at.text)};
    start += Length(at.text);
  }
  return {};
}

int IdentLine::FieldAt(int position) const {
  int last = kNoField;
  if (position < 0) return last;
  for (int i = 0; i < std::ssize(fields_); ++i) {
    const FieldRange range = RangeOf(i);
    if (!range) continue;
    // Reached only within a separator of two or more characters; the edges of a single one belong
    // to the fields beside it.
    if (position < range.start) return kNoField;
    if (position <= range.end) return i;
    last = i;
  }
  return last;
}

int IdentLine::NextField(int field, bool backwards) const {
  if (field < 0 || field >= std::ssize(fields_)) return kNoField;
  const int step = backwards ? -1 : 1;
  for (int i = field + step; i >= 0 && i < std::ssize(fields_); i += step) {
    if (fields_[i].shown) return i;
  }
  return kNoField;
}

int IdentLine::NextPlace(int position, bool backwards) const {
  const int length = Length(Text()), step = backwards ? -1 : 1;
  for (int i = position + step; i >= 0 && i <= length; i += step) {
    if (FieldAt(i) != kNoField) return i;
  }
  return -1;
}

bool EditField(std::u16string_view text, std::size_t from, std::size_t to, EditKey key, char16_t character,
               FieldEdit* edit) {
  to = std::min(to, text.size());
  if (from > to) return false;
  const bool selected = from < to;
  edit->before = text.substr(0, from);
  edit->after = text.substr(to);
  edit->completes = false;
  switch (key) {
    case EditKey::kBackspace:
      if (selected) return true;
      if (edit->before.empty()) return false;
      edit->before.pop_back();
      return true;
    case EditKey::kDelete:
      if (selected) return true;
      if (edit->after.empty()) return false;
      edit->after.erase(0, 1);
      return true;
    case EditKey::kCharacter:
      edit->before += character;
      // The first character, and one in place of what was selected: usually the completion before.
      edit->completes = selected || edit->before.size() + edit->after.size() < 2;
      return true;
  }
  return false;
}

bool Continues(std::u16string_view value, const FieldEdit& edit, bool completed) {
  const std::size_t typed = edit.before.size() + edit.after.size();
  // Completed, a value may be longer: before "P" and after "2" accept "P12". The check of lengths
  // also keeps the second substr from starting below 0.
  if (completed ? value.size() < typed : value.size() != typed) return false;
  return os::EqualNoCase(value.substr(0, edit.before.size()), edit.before) &&
         os::EqualNoCase(value.substr(value.size() - edit.after.size()), edit.after);
}

}  // namespace inputkit
