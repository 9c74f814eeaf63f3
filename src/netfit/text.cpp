/*
 * Formats text from a list of typed arguments and writes it to files or to the message sink.
 * FormatList does the work for Print and ReportList and hands numbers to RealText when they are
 * real or asked for as such. A FileSink gathers its output in memory and passes it on in large
 * pieces, at Flush and when it is destroyed.
 */
#include "netfit/text.h"

#include <charconv>
#include <span>

#include "netfit/state.h"
#include "os/files.h"
#include "os/text.h"

namespace netfit {
namespace {

// A number that doesn't fit the buffer becomes ***. A form other than E is written with fixed
// decimals, and -0.004 with two of them gives 0.00, not -0.00.
std::string RealText(double value, char form, int precision) {
  char buffer[400];
  const auto end =
      std::to_chars(buffer, buffer + sizeof buffer, value,
                    form == 'E' ? std::chars_format::scientific : std::chars_format::fixed, precision);
  std::string text = end.ec == std::errc() ? std::string(buffer, end.ptr) : "***";
  if (form == 'E')
    for (char& c : text)
      if (c == 'e') c = 'E';
  const bool zero = text.substr(0, text.find('E')).find_first_of("123456789*") == text.npos;
  return zero && text[0] == '-' ? text.substr(1) : text;  // what rounds to zero has no sign
}

class FileSink final : public Sink {
 public:
  // A failure can't be told from here: a caller that wants to know of it must call Flush before.
  ~FileSink() override { Flush(); }
  bool Open(const std::string& path) {
    return file_.Open(os::FromAnsi(path), os::Access::ReadWrite, os::OpenMode::CreateAlways).ok();
  }
  void Write(std::string_view text) override {
    waiting_ += os::ToCrLf(text);
    if (waiting_.size() >= 1 << 16) Flush();
  }
  bool Flush() override {
    const std::span bytes(reinterpret_cast<const uint8_t*>(waiting_.data()), waiting_.size());
    // The write stands before the flag, so that later pieces are still tried after a failure,
    // while the flag stays false for good.
    complete_ = file_.Write(bytes).ok() && complete_;
    waiting_.clear();
    return complete_;
  }

 private:
  os::File file_;
  std::string waiting_;
  bool complete_ = true;
};

}  // namespace

std::string FormatList(std::string_view format, std::initializer_list<Argument> arguments) {
  std::string out;
  const Argument* next = arguments.begin();
  auto number = [&](size_t& at, int otherwise) {
    if (at < format.size() && format[at] == '*') {
      ++at;
      return next != arguments.end() ? static_cast<int>((next++)->AsWhole()) : otherwise;
    }
    int value = otherwise;
    for (; at < format.size() && format[at] >= '0' && format[at] <= '9'; ++at)
      value = (value < 0 ? 0 : value) * 10 + (format[at] - '0');
    return value;
  };
  for (size_t i = 0; i < format.size(); ++i) {
    if (format[i] != '%') {
      out += format[i];
      continue;
    }
    if (++i < format.size() && format[i] == '%') {
      out += '%';
      continue;
    }
    bool left = false, zeros = false;
    for (; i < format.size() && (format[i] == '-' || format[i] == '0'); ++i)
      (format[i] == '-' ? left : zeros) = true;
    int width = number(i, 0);
    int precision = -1;
    if (i < format.size() && format[i] == '.') precision = number(++i, 0);
    // Without an argument left the formatting ends and the rest of the format is dropped: "%s and
    // %s." with just the text x gives "x and ".
    if (i >= format.size() || next == arguments.end()) break;
    const Argument& argument = *next++;
    std::string text;
    if (argument.IsText())
      text = argument.AsText().substr(0, precision < 0 ? std::string_view::npos : precision);
    else if (argument.IsReal() || format[i] == 'f' || format[i] == 'E')
      text = RealText(argument.AsReal(), format[i], precision < 0 ? 6 : precision);
    else
      text = std::to_string(argument.AsWhole());
    // As with printf, a negative width given by * means left-aligned.
    if (width < 0) {
      left = true;
      width = -width;
    }
    // The width fills up but never cuts. Zeros go behind the sign: -3.5 with %08.2f has 5
    // characters, so three zeros make it -0003.50.
    if (const size_t length = text.size(); length < static_cast<size_t>(width)) {
      const size_t missing = width - length;
      if (left)
        text.append(missing, ' ');
      else if (zeros)
        text.insert(!text.empty() && text[0] == '-' ? 1 : 0, missing, '0');
      else
        text.insert(0, missing, ' ');
    }
    out += text;
  }
  return out;
}

std::unique_ptr<Sink> OpenTextFile(const std::string& path) {
  auto file = std::make_unique<FileSink>();
  if (!file->Open(path)) return nullptr;
  return file;
}

void ReportList(const Run& run, Text severity, std::string_view routine,
                std::initializer_list<Argument> parts) {
  if (!run.messages) return;
  std::string line;
  for (const Argument& part : parts) {
    if (!line.empty()) line += ' ';
    line += FormatList("%s", {part});
  }
  Print(*run.messages, "%s (%s%s): %s.\n", severity, run.prefix, routine, line);
  // Each line is flushed at once, so it doesn't wait in memory for later ones.
  run.messages->Flush();
}

}  // namespace netfit
