// One line of text made of fields: the name of a class and values of an object, "Point P12 1001".
//
//   Point | P12 | 1001      Positions are places between characters. The end of a field belongs to it, and so
//   0   5   6 9   10 14     does the start. Places inside a separator belong to none.
//
// Field 0 is the class's name.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace inputkit {

inline constexpr int kNoField = -1;

struct FieldRange {
  int start = -1;
  int end = -1;
  explicit operator bool() const { return start >= 0; }
};

class IdentLine {
 public:
  struct Field {
    std::u16string text;
    bool shown = true;
  };
  IdentLine(std::vector<Field> fields, std::u16string separator)
      : fields_(std::move(fields)), separator_(std::move(separator)) {}

  const std::vector<Field>& fields() const { return fields_; }
  std::u16string Text() const;
  int FieldAt(int position) const;  // behind the end: the last one
  FieldRange RangeOf(int field) const;
  int NextField(int field, bool backwards) const;     // shown ones
  int NextPlace(int position, bool backwards) const;  // in a field; -1: there is none

 private:
  std::vector<Field> fields_;
  std::u16string separator_;
};

// A change within a field: what stands before and behind the caret afterwards.
struct FieldEdit {
  std::u16string before, after;
  bool completes = false;  // the text may be completed to a value
};

enum class EditKey { kCharacter, kBackspace, kDelete };

// `from` to `to` is selected. False: the key changes nothing here.
bool EditField(std::u16string_view text, std::size_t from, std::size_t to, EditKey key, char16_t character,
               FieldEdit* edit);

// Whether a value's text is what somebody may have meant by what he typed.
bool Continues(std::u16string_view value, const FieldEdit& edit, bool completed);

}  // namespace inputkit
