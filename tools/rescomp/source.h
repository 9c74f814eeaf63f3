// A resource file as the compilers of its parts see it: tokens, with constants and comments dealt with.
//
// The names of window styles are known. Other constants come from `#define NAME 1` and
// `constexpr int NAME = 1;`, in the file itself or in headers it includes with quotation marks, and from
// enumerators there, `NAME = 1,` on a line each. Of a header only such lines count, so code can share it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace rescomp {

struct Token {
  enum Kind { End, Name, Number, Text, Sign };
  Kind kind = End;
  std::string text;    // name; text in UTF-8; the sign itself
  int64_t number = 0;  // Number
  bool wide = false;   // 1L, L"text"
  int line = 0;
};

// "file.rc:12: what is wrong"
class Error : public std::runtime_error {
  using std::runtime_error::runtime_error;
};

// What is wrong with a value that was just read, thrown by code that doesn't know its place.
class Unfit : public std::runtime_error {
  using std::runtime_error::runtime_error;
};

class Source {
 public:
  // `folders`: where included headers are looked for after the file's own.
  Source(const std::filesystem::path& file, std::vector<std::filesystem::path> folders);

  const Token& Peek(std::size_t ahead = 0) const;
  const Token& Last() const { return tokens_[next_ > 0 ? next_ - 1 : 0]; }
  Token Next();

  // Steps over the token when it is this name or sign.
  bool Take(std::string_view text);
  void Expect(std::string_view text);
  bool TakeBegin() { return Take("BEGIN") || Take("{"); }
  bool TakeEnd() { return Take("END") || Take("}"); }
  // Whether a number or constant comes next.
  bool AtNumber() const;
  // An expression of numbers and constants with | & + - ~ ( ).
  int64_t Number();
  // One or more texts in a row.
  std::string Text();
  // What a constant stands for; its name when it isn't known is an error at `token`.
  int64_t Constant(const Token& token) const;
  bool IsConstant(const std::string& name) const { return constants_.contains(name); }

  // A file named in the resource file, from its folder. It becomes one the result depends on.
  std::string ReadFile(const std::string& name);
  const std::set<std::filesystem::path>& files() const { return files_; }

  [[noreturn]] void Fail(const std::string& message) const { Fail(message, Peek()); }
  [[noreturn]] void Fail(const std::string& message, const Token& at) const;

 private:
  void Include(const std::filesystem::path& file, bool header);
  void Define(const std::string& name, std::string_view value, const std::filesystem::path& file, int line);
  int64_t Term();
  int64_t Sum();
  int64_t And();

  std::filesystem::path file_;
  std::vector<std::filesystem::path> folders_;
  std::set<std::filesystem::path> files_;
  std::map<std::string, int64_t> constants_;
  std::vector<Token> tokens_;
  std::size_t next_ = 0;
};

// Throws Unfit where the text isn't UTF-8.
std::u16string Utf16(std::string_view utf8);

// The styles and numbers of windows that every file may name.
std::map<std::string, int64_t> WindowNames();

}  // namespace rescomp
