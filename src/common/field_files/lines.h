// The lines of a text, whatever ends them: CR LF, LF CR, CR or LF.
#pragma once

#include <cstddef>
#include <string_view>

namespace common {

template <class Char>
class LineReader {
 public:
  explicit LineReader(std::basic_string_view<Char> text) : text_(text) {}

  // False at the end. A text that ends with a line's end has no empty line behind it.
  bool Next() {
    if (next_ >= text_.size()) return false;
    offset_ = next_;
    std::size_t end = offset_;
    while (end < text_.size() && !Ends(text_[end])) ++end;
    line_ = text_.substr(offset_, end - offset_);
    next_ = end + 1;
    if (next_ < text_.size() && Ends(text_[next_]) && text_[next_] != text_[end]) ++next_;
    ++number_;
    return true;
  }

  std::basic_string_view<Char> line() const { return line_; }  // without its end
  std::size_t number() const { return number_; }               // from 1, as editors count
  std::size_t offset() const { return offset_; }

 private:
  static bool Ends(Char character) { return character == '\r' || character == '\n'; }

  std::basic_string_view<Char> text_, line_;
  std::size_t offset_ = 0, next_ = 0, number_ = 0;
};

}  // namespace common
