/*
 * Reads a resource file whole, turns it into one flat list of tokens and lets the compilers walk
 * through it. The constructor calls Include, which blanks out comments, follows quoted includes
 * and sends a line to Define as a constant or to Tokenize. Names in the list are looked up only
 * when they are read, so a constant may be defined below its use, and its last definition counts
 * everywhere. Peek, Next and Take share one position in the list, which must end in an End token.
 */
#include "source.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iterator>
#include <utility>

namespace rescomp {
namespace {

namespace fs = std::filesystem;

std::string Read(const fs::path& file) {
  std::ifstream stream(file, std::ios::binary);
  if (!stream || fs::is_directory(file)) throw Error("Can't read '" + file.string() + "'");
  return {std::istreambuf_iterator<char>(stream), {}};
}

std::string ReadText(const fs::path& file) {
  constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
  std::string text = Read(file);
  if (text.starts_with(kByteOrderMark)) text.erase(0, kByteOrderMark.size());
  return text;
}

bool IsNameSign(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '.';
}

// Comments become blanks, so that lines keep their numbers.
std::string WithoutComments(std::string text) {
  bool quoted = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (quoted && text[i] == '\\') {
      ++i;
    } else if (text[i] == '"') {
      quoted = !quoted;
    } else if (text[i] == '\n') {
      quoted = false;
    } else if (!quoted && text.compare(i, 2, "//") == 0) {
      while (i < text.size() && text[i] != '\n') text[i++] = ' ';
    } else if (!quoted && text.compare(i, 2, "/*") == 0) {
      // A comment without an end runs to the end of the file: find gives npos, min picks size - 2,
      // and adding 2 gives the size.
      const std::size_t end = std::min(text.find("*/", i + 2), text.size() - 2) + 2;
      for (; i < end; ++i) {
        if (text[i] != '\n') text[i] = ' ';
      }
      --i;
    }
  }
  return text;
}

std::string Place(const fs::path& file, int line) {
  return file.string() + ":" + std::to_string(line) + ": ";
}

// "..." with "" or \" for a quotation mark and the usual escapes. `i` stands on the first mark.
std::string Quoted(std::string_view line, std::size_t& i, const std::string& place) {
  std::string text;
  for (++i; i < line.size(); ++i) {
    if (line[i] == '"') {
      // Two marks in a row stand for one, so "a""b" is read as a"b. A single mark ends the text,
      // and `i` is left just behind it.
      if (i + 1 >= line.size() || line[i + 1] != '"') {
        ++i;
        return text;
      }
      text += '"';
      ++i;
    } else if (line[i] == '\\' && i + 1 < line.size()) {
      // The length is given because the fifth meaning is a zero byte, which would otherwise end
      // the list there.
      constexpr std::string_view kEscapes = "nrta0\\\"", kMeanings("\n\r\t\a\0\\\"", 7);
      const char escaped = line[++i];
      if (escaped == 'x') {
        unsigned value = 0;
        const char* start = line.data() + i + 1;
        // Reads two hex digits at most, so \x41B gives A and then B.
        const char* end =
            std::from_chars(start, std::min(start + 2, line.data() + line.size()), value, 16).ptr;
        i += static_cast<std::size_t>(end - start);
        text += static_cast<char>(value);
      } else if (const std::size_t known = kEscapes.find(escaped); known != kEscapes.npos) {
        text += kMeanings[known];
      } else {
        throw Error(place + "unknown escape '\\" + escaped + "'");
      }
    } else {
      text += line[i];
    }
  }
  throw Error(place + "a text has no end");
}

void Tokenize(std::string_view line, const fs::path& file, int number, std::vector<Token>& tokens) {
  for (std::size_t i = 0; i < line.size();) {
    const char c = line[i];
    if (static_cast<unsigned char>(c) <= ' ') {
      ++i;
      continue;
    }
    Token token;
    token.line = number;
    // Must come before the test for names, or the L of L"text" would become a name of its own.
    if (c == '"' || (c == 'L' && i + 1 < line.size() && line[i + 1] == '"')) {
      token.wide = c == 'L';
      if (token.wide) ++i;
      token.kind = Token::Text;
      token.text = Quoted(line, i, Place(file, number));
    } else if (IsNameSign(c)) {
      const std::size_t start = i;
      while (i < line.size() && IsNameSign(line[i])) ++i;
      token.text = line.substr(start, i - start);
      token.kind = c >= '0' && c <= '9' ? Token::Number : Token::Name;
      if (token.kind == Token::Number) {
        // Suffix and prefix have to go first, since from_chars must use up all that is left:
        // 0x10UL is cut to 10 and read as 16, while 12ab fails.
        std::string_view digits = token.text;
        while (!digits.empty() && std::string_view("uUlL").find(digits.back()) != std::string_view::npos) {
          token.wide = true;
          digits.remove_suffix(1);
        }
        const bool hex = digits.starts_with("0x") || digits.starts_with("0X");
        if (hex) digits.remove_prefix(2);
        const char* end = digits.data() + digits.size();
        const auto read = std::from_chars(digits.data(), end, token.number, hex ? 16 : 10);
        if (read.ptr != end || read.ec != std::errc()) {
          throw Error(Place(file, number) + "'" + token.text + "' is no number");
        }
      }
    } else {
      token.kind = Token::Sign;
      token.text = c;
      ++i;
    }
    tokens.push_back(std::move(token));
  }
}

}  // namespace

Source::Source(const fs::path& file, std::vector<fs::path> folders)
    : file_(file), folders_(std::move(folders)), constants_(WindowNames()) {
  Include(file, false);
  std::vector<Token> tokens = std::move(tokens_);
  Token end;
  end.line = tokens.empty() ? 1 : tokens.back().line;
  tokens.push_back(end);
  tokens_ = std::move(tokens);
}

void Source::Include(const fs::path& file, bool header) {
  // A second visit ends here, so headers that include each other don't recurse for ever.
  if (!files_.insert(fs::weakly_canonical(file)).second) return;
  const std::string text = WithoutComments(ReadText(file));
  std::vector<Token> found;
  int number = 0;
  for (std::size_t start = 0; start < text.size();) {
    const std::size_t end = std::min(text.find('\n', start), text.size());
    const std::string_view line = std::string_view(text).substr(start, end - start);
    start = end + 1;
    ++number;
    const std::size_t first = line.find_first_not_of(" \t\r");
    if (first == line.npos) continue;
    if (line[first] == '#') {
      std::vector<Token> directive;
      Tokenize(line.substr(first + 1), file, number, directive);
      if (directive.size() == 2 && directive[0].text == "include" && directive[1].kind == Token::Text) {
        fs::path wanted = file.parent_path() / directive[1].text;
        for (auto folder = folders_.begin(); !fs::exists(wanted) && folder != folders_.end(); ++folder) {
          wanted = *folder / directive[1].text;
        }
        if (!fs::exists(wanted)) throw Error(Place(file, number) + "can't find '" + directive[1].text + "'");
        Include(wanted, true);
      } else if (directive.size() > 2 && directive[0].text == "define") {
        // The search starts behind the word define, or a constant called `fine` would be found
        // inside it.
        const std::size_t name = line.find(directive[1].text, line.find("define") + 6);
        Define(directive[1].text, line.substr(name + directive[1].text.size()), file, number);
      } else if (!header && !directive.empty() && directive[0].text.starts_with("if")) {
        // In headers conditions are ignored instead, so the constants of all branches count and
        // the last one wins.
        throw Error(Place(file, number) + "conditions are not supported");
      }
      continue;
    }
    const std::string_view code = line.substr(first);
    const std::size_t equals = line.find('=');
    const bool enumerator = header && line[line.find_last_not_of(" \t\r")] == ',';
    if (equals != line.npos &&
        (enumerator || code.starts_with("constexpr ") || code.starts_with("inline constexpr "))) {
      // In `constexpr int kLeft = 4;` these two find the final t and the blank before the k, which
      // cut out kLeft. Where no blank leads, `before` is npos and `before + 1` wraps round to 0.
      const std::size_t last = line.find_last_not_of(" \t", equals - 1);
      const std::size_t before = line.find_last_of(" \t", last);
      const std::string_view value = line.substr(equals + 1, line.find(enumerator ? ',' : ';') - equals - 1);
      Define(std::string(line.substr(before + 1, last - before)), value, file, number);
    } else if (!header) {
      Tokenize(line, file, number, found);
    }
  }
  if (!header) tokens_ = std::move(found);
}

// Headers hold more than numbers; what isn't one is no constant and missed only where it is used.
void Source::Define(const std::string& name, std::string_view value, const fs::path& file, int line) {
  // Number reads from tokens_, so the value takes the list's place for a moment. List and position
  // must both be put back, even after an error.
  const std::vector<Token> rest = std::exchange(tokens_, {});
  const std::size_t next = std::exchange(next_, 0);
  try {
    Tokenize(value, file, line, tokens_);
    tokens_.emplace_back();
    const int64_t number = Number();
    // Only a value that is used up to its end counts: `1 << 4` stops at the first < and defines
    // nothing.
    if (Peek().kind == Token::End) constants_[name] = number;
  } catch (const Error&) {
  }
  tokens_ = rest;
  next_ = next;
}

const Token& Source::Peek(std::size_t ahead) const {
  // Looking past the end gives the End token again, so callers need no check of their own.
  return tokens_[std::min(next_ + ahead, tokens_.size() - 1)];
}

Token Source::Next() {
  Token token = Peek();
  if (next_ + 1 < tokens_.size()) ++next_;
  return token;
}

bool Source::Take(std::string_view text) {
  const Token& token = Peek();
  // Quoted texts don't match, so a string "END" can't close a table.
  if ((token.kind != Token::Name && token.kind != Token::Sign) || token.text != text) return false;
  Next();
  return true;
}

void Source::Expect(std::string_view text) {
  if (!Take(text)) Fail("'" + std::string(text) + "' is missing here");
}

bool Source::AtNumber() const {
  const Token& token = Peek();
  return token.kind == Token::Number || (token.kind == Token::Name && IsConstant(token.text)) ||
         (token.kind == Token::Sign && std::string_view("-~(").find(token.text) != std::string_view::npos);
}

int64_t Source::Constant(const Token& token) const {
  const auto found = constants_.find(token.text);
  if (found == constants_.end()) Fail("'" + token.text + "' isn't defined", token);
  return found->second;
}

int64_t Source::Term() {
  if (Take("-")) return -Term();
  if (Take("~")) return ~Term();
  if (Take("(")) {
    const int64_t value = Number();
    Expect(")");
    return value;
  }
  if (Peek().kind == Token::Number) return Next().number;
  if (Peek().kind == Token::Name) return Constant(Next());
  Fail("a number is missing here");
}

int64_t Source::Sum() {
  int64_t value = Term();
  for (;;) {
    if (Take("+")) {
      value += Term();
    } else if (Take("-")) {
      value -= Term();
    } else {
      return value;
    }
  }
}

int64_t Source::And() {
  int64_t value = Sum();
  while (Take("&")) value &= Sum();
  return value;
}

// The loosest level of an expression: Sum binds tighter than And, and And tighter than this, as in
// C. `1 | 6 & 3 + 1` takes 3 + 1 = 4, then 6 & 4 = 4, then 1 | 4 = 5.
int64_t Source::Number() {
  int64_t value = And();
  while (Take("|")) value |= And();
  return value;
}

std::string Source::Text() {
  if (Peek().kind != Token::Text) Fail("a text is missing here");
  std::string text;
  while (Peek().kind == Token::Text) text += Next().text;
  return text;
}

std::string Source::ReadFile(const std::string& name) {
  std::string native = name;
  // Backslashes separate folders only on Windows, slashes everywhere.
  std::replace(native.begin(), native.end(), '\\', '/');
  const fs::path file = file_.parent_path() / native;
  files_.insert(fs::weakly_canonical(file));
  return Read(file);
}

void Source::Fail(const std::string& message, const Token& at) const {
  // file_ fits any token in the list, since headers leave constants behind but no tokens.
  throw Error(Place(file_, at.line) + message);
}

std::u16string Utf16(std::string_view utf8) {
  std::u16string text;
  for (std::size_t i = 0; i < utf8.size();) {
    const auto first = static_cast<uint8_t>(utf8[i++]);
    const int following = first < 0x80 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
    // The mask keeps the value bits of the first byte: 0x1F, 0x0F or 0x07 when one, two or three
    // bytes follow.
    char32_t c = following == 0 ? first : first & (0x3F >> following);
    bool sound = first < 0x80 || (first >= 0xC2 && first < 0xF5);
    for (int k = 0; k < following && sound; ++k) {
      sound = i < utf8.size() && (utf8[i] & 0xC0) == 0x80;
      if (sound) c = c << 6 | (utf8[i++] & 0x3F);
    }
    // The smallest value that needs each length. E0 80 80 gives 0, which is below 0x800 and so is
    // refused as longer than necessary.
    constexpr char32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};
    if (!sound || c < kSmallest[following] || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) {
      throw Unfit("this text isn't UTF-8");
    }
    if (c < 0x10000) {
      text += static_cast<char16_t>(c);
    } else {
      // 0xD7C0 is 0xD800 less 0x10000 >> 10, which saves a subtraction. 0x1F600 gives 0xD7C0 +
      // 0x7D = 0xD83D and 0xDC00 | 0x200 = 0xDE00.
      text += {static_cast<char16_t>(0xD7C0 + (c >> 10)), static_cast<char16_t>(0xDC00 | (c & 0x3FF))};
    }
  }
  return text;
}

}  // namespace rescomp
