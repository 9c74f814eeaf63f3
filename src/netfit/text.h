// Lines of text: formatting, the files they go to, message lines, the progress window.
//
// Texts are bytes in the code page of the caller's records, from the station
// name in a record to the line in a file, so that widths count characters
// and nothing is lost on the way. Numbers are written as in the C locale.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

#include "netfit/texts.h"

namespace netfit {

struct Run;

// An argument of Format: a text, a catalogue text or a number.
class Argument {
 public:
  Argument(Text id) : text_(LoadText(id)), type_(kText) {}
  template <class T>
  Argument(const T& value) {
    if constexpr (std::is_floating_point_v<T>) {
      real_ = value;
      type_ = kReal;
    } else if constexpr (std::is_integral_v<T>) {
      whole_ = static_cast<int64_t>(value);
      type_ = kWhole;
    } else {
      text_ = value;
      type_ = kText;
    }
  }
  std::string_view AsText() const { return text_; }
  int64_t AsWhole() const { return type_ == kReal ? static_cast<int64_t>(real_) : whole_; }
  double AsReal() const { return type_ == kReal ? real_ : static_cast<double>(whole_); }
  bool IsText() const { return type_ == kText; }
  bool IsReal() const { return type_ == kReal; }

 private:
  std::string_view text_;
  int64_t whole_ = 0;
  double real_ = 0;
  enum { kText, kWhole, kReal } type_;
};

// printf's %s %d %u %f %E %% with the flags - and 0, width and precision, both also as *. The arguments know
// their types: a mismatch prints the value as what it is.
std::string FormatList(std::string_view format, std::initializer_list<Argument> arguments);
template <class... Args>
std::string Format(std::string_view format, const Args&... arguments) {
  return FormatList(format, {Argument(arguments)...});
}

class Sink {
 public:
  virtual ~Sink() = default;
  virtual void Write(std::string_view text) = 0;
  // Brings everything to its place; false when a part of it got lost, at any time.
  virtual bool Flush() { return true; }
};

// A text file, created anew; lines end with CR LF. Null when it can't be opened.
std::unique_ptr<Sink> OpenTextFile(const std::string& path);

template <class... Args>
void Print(Sink& sink, std::string_view format, const Args&... arguments) {
  sink.Write(FormatList(format, {Argument(arguments)...}));
}

// One line of the message file: "ERROR (ADJORA_prepdata): Number of unknowns 7 is larger than ... 5.", the
// parts with a blank between them. `routine` is the name by which the line can be found again.
void ReportList(const Run& run, Text severity, std::string_view routine,
                std::initializer_list<Argument> parts);
template <class... Args>
bool Error(const Run& run, std::string_view routine, const Args&... parts) {  // always false, to be returned
  ReportList(run, Text::Error, routine, {Argument(parts)...});
  return false;
}
template <class... Args>
void Warning(const Run& run, std::string_view routine, const Args&... parts) {
  ReportList(run, Text::Warning, routine, {Argument(parts)...});
}

// The window over the caller's, see progress.h.
class Progress {
 public:
  virtual ~Progress() = default;
  virtual void SetTitle(std::string_view title) = 0;
  virtual void SetText(std::string_view text) = 0;  // moves the bar by one step
};

}  // namespace netfit
