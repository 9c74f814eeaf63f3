/*
 * Takes SQL text apart into tokens, checks or exchanges some of them, and writes them out again.
 * Clauses enter through ClauseTokens, which also checks the conditions and refuses semicolons;
 * whole statements enter through Normalize. Tokens are views, so the text they were cut from must
 * outlive them, and exchanged ones point into a deque that lives until Write has run. What is
 * refused ends in a DatabaseError with Fault::kSyntax.
 */
#include "geodb/core/sql_text.h"

#include <strings.h>

#include <algorithm>
#include <charconv>
#include <deque>

#include "geodb/core/sqlite.h"
#include "os/numbers.h"

namespace geodb {
namespace {

// Write compares the addresses of these views to tell whether two signs stood together. Tokens
// makes no empty view, which IsSign and Unquoted need when they look at the first character.
struct Token {
  enum Kind { kWord, kQuotedName, kText, kNumber, kSign } kind;
  std::string_view text;  // as written, quotes included
};

[[noreturn]] void Refuse(const std::string& why) { throw DatabaseError(Fault::kSyntax, why); }

bool IsWordStart(char c) {
  // Bytes from 0x80 up belong to UTF-8 letters outside ASCII, so a name with an umlaut stays one
  // word.
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || (c & 0x80);
}
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

std::vector<Token> Tokens(std::string_view sql) {
  std::vector<Token> tokens;
  int depth = 0;
  for (std::size_t i = 0; i < sql.size();) {
    const char c = sql[i];
    const char next = i + 1 < sql.size() ? sql[i + 1] : '\0';
    std::size_t end = i + 1;
    Token::Kind kind = Token::kSign;
    if (IsBlank(c)) {
      ++i;
      continue;
    }
    if (IsWordStart(c)) {
      while (end < sql.size() && (IsWordStart(sql[end]) || IsDigit(sql[end]) || sql[end] == '$')) ++end;
      kind = Token::kWord;
    } else if (IsDigit(c) || (c == '.' && IsDigit(next))) {
      // A plus or minus belongs to the number only right behind an e: `1.5e-3` is one token,
      // `1.5-3` is three. Other letters are taken along, so `0x1F` stays whole too.
      while (end < sql.size() && (IsWordStart(sql[end]) || IsDigit(sql[end]) || sql[end] == '.' ||
                                  ((sql[end] == '+' || sql[end] == '-') && (sql[end - 1] | 0x20) == 'e')))
        ++end;
      kind = Token::kNumber;
    } else if (c == '\'' || c == '"' || c == '[' || c == '`') {
      const char close = c == '[' ? ']' : c;
      // A doubled mark doesn't end the text: 'it''s' is one token. Square brackets know no
      // doubling; the first ] closes them.
      for (;; ++end) {
        if (end >= sql.size()) Refuse("A quotation mark has no partner.");
        if (sql[end] != close) continue;
        if (close == ']' || end + 1 >= sql.size() || sql[end + 1] != close) break;
        ++end;  // doubled: part of the text
      }
      ++end;
      kind = c == '\'' ? Token::kText : Token::kQuotedName;
    } else if ((c == '-' && next == '-') || (c == '/' && next == '*')) {
      Refuse("Comments are not allowed.");
    } else if (c == '\0' || c == '?' || c == ':' || c == '@' || c == '$' || c == '#') {
      Refuse("A sign is not understood.");
    } else if (c == '(') {
      ++depth;
    } else if (c == ')') {
      // The count may not fall below zero on the way. `a) OR (b` ends at zero, but would close a
      // bracket that somebody puts round the clause.
      if (--depth < 0) Refuse("A closing bracket has no partner.");
    }
    tokens.push_back({kind, sql.substr(i, end - i)});
    i = end;
  }
  if (depth != 0) Refuse("An opening bracket has no partner.");
  return tokens;
}

// The lengths must agree, since the view has no zero at its end and the beginning of a keyword
// must not pass for it. A quoted "from" is a name and no keyword, hence the test of the kind.
bool Is(const Token& token, const char* word) {
  return token.kind == Token::kWord && token.text.size() == std::char_traits<char>::length(word) &&
         strncasecmp(token.text.data(), word, token.text.size()) == 0;
}
bool IsSign(const Token& token, char sign) { return token.kind == Token::kSign && token.text[0] == sign; }
bool IsName(const Token& token) { return token.kind == Token::kWord || token.kind == Token::kQuotedName; }

// Inside the quotes a closing mark stands twice, and skipping its twin leaves one: "a""b" becomes
// a"b. A word without quotes comes back unchanged. Texts in single quotes follow the same rule and
// are read here too.
std::string Unquoted(std::string_view name) {
  if (std::string_view("\"[`'").find(name.front()) == std::string_view::npos) return std::string(name);
  const char close = name.back();
  std::string plain;
  for (std::size_t i = 1; i + 1 < name.size(); ++i) {
    plain += name[i];
    if (name[i] == close) ++i;
  }
  return plain;
}

// SQLite misreads some numbers by the last bit. It doesn't when all 17 digits are there: they lie too close
// to the number for its rounding to matter.
std::string Exactly(std::string_view number) {
  double value = 0;
  const auto read = std::from_chars(number.begin(), number.end(), value);
  const bool isWhole = number.find_first_not_of("0123456789") == number.npos;
  // Whole numbers stay as written, since as reals they would change the result of a division. So
  // does what from_chars can't read to its end, such as `0x1F`, or can't hold, such as `1e999`.
  if (isWhole || read.ec != std::errc() || read.ptr != number.end()) return std::string(number);
  std::string text = os::NumberText(value, 17);
  // A real must not become an integer: if 2.0 comes out as 2, it gets its .0 back, or `A / 2.0`
  // would divide whole numbers.
  if (text.find_first_of(".e") == text.npos) text += ".0";
  return text;
}

// Writes the tokens again; what follows FROM, JOIN, INTO or a leading UPDATE is one name, dots included.
std::string Write(const std::vector<Token>& tokens, std::string* firstTable) {
  std::string sql;
  for (std::size_t i = 0; i < tokens.size(); ++i) {
    const Token& token = tokens[i];
    if (IsSign(token, ';')) {
      // One semicolon at the very end is dropped. With more behind it there would be a second
      // statement.
      if (i + 1 == tokens.size()) break;
      Refuse("Only one statement is allowed.");
    }
    // Signs that stood together stay together, for `< =` is no operator. Those that stood apart
    // stay apart: without its blank, `1 - -1` would turn into a comment.
    const bool pair = token.kind == Token::kSign && i > 0 && tokens[i - 1].kind == Token::kSign &&
                      tokens[i - 1].text.end() == token.text.begin();  // <=, <>, ||
    if (!sql.empty() && !pair) sql += ' ';
    sql += token.kind == Token::kNumber ? Exactly(token.text) : std::string(token.text);
    const bool beforeTable =
        Is(token, "FROM") || Is(token, "JOIN") || Is(token, "INTO") || (i == 0 && Is(token, "UPDATE"));
    // A bracket may follow instead of a name, as in `FROM (SELECT ...)`; it is then written like
    // any other token.
    if (!beforeTable || i + 1 >= tokens.size() || !IsName(tokens[i + 1])) continue;
    std::string table = Unquoted(tokens[++i].text);
    // `db.owner.roads` takes five tokens. They become the single name "db.owner.roads", and i ends
    // on the last of them.
    while (i + 2 < tokens.size() && IsSign(tokens[i + 1], '.') && IsName(tokens[i + 2])) {
      table += "." + Unquoted(tokens[i + 2].text);
      i += 2;
    }
    sql += " " + Quoted(table);
    // The first name found is the table that is written: INSERT names its target before the SELECT
    // it reads from.
    if (firstTable && firstTable->empty()) *firstTable = table;
  }
  return sql;
}

// SQLite takes a lone field for a condition that nearly every row meets, and so would "A = 1 AND (B)" match
// what it shouldn't. A condition starts at `first` or behind WHERE, AND, OR, NOT and their brackets.
void CheckConditions(const std::vector<Token>& tokens, std::size_t first) {
  // A name stands alone when only closing brackets lie between it and AND, OR or the end.
  const auto ends = [&](std::size_t i) {
    while (i < tokens.size() && IsSign(tokens[i], ')')) ++i;
    return i == tokens.size() || Is(tokens[i], "AND") || Is(tokens[i], "OR");
  };
  // In `A = 1 AND (B)` the AND makes a start of what follows, the bracket keeps it one, and behind
  // B come a bracket and the end, so B is refused. In `A BETWEEN 1 AND B` the AND belongs to
  // BETWEEN, and B passes as a limit.
  bool starts = true, between = false;
  for (std::size_t i = first; i < tokens.size(); ++i) {
    const Token& token = tokens[i];
    if (starts && IsSign(token, '(')) continue;
    const bool limit = between && Is(token, "AND");  // BETWEEN a AND b
    between = (between && !limit) || Is(token, "BETWEEN");
    // The NOT in `A IS NOT NULL` starts no condition; otherwise NULL would look like a lone field.
    const bool isNot = i > first && Is(token, "NOT") && Is(tokens[i - 1], "IS");
    const bool more =
        Is(token, "WHERE") || (Is(token, "NOT") && !isNot) || (Is(token, "AND") && !limit) || Is(token, "OR");
    if (starts && !more && IsName(token) && ends(i + 1)) Refuse("The clause compares nothing.");
    starts = more;
  }
}

std::vector<Token> ClauseTokens(std::string_view clause) {
  std::vector<Token> tokens = Tokens(clause);
  CheckConditions(tokens, 0);
  for (const Token& token : tokens) {
    if (IsSign(token, ';')) Refuse("A clause ends without a semicolon.");
  }
  return tokens;
}

bool IsValue(const Token& token) { return token.kind == Token::kNumber || token.kind == Token::kText; }

// Whole numbers and texts; nothing for what SQLite reads in ways of its own.
std::optional<Value> Constant(const Token& token) {
  if (token.kind == Token::kText) return Unquoted(token.text);
  int64_t number = 0;
  const auto read = std::from_chars(token.text.begin(), token.text.end(), number);
  // `1.5` and `0x10` stop before their end and 9223372036854775808 is out of range, so these give
  // nothing.
  if (read.ec != std::errc() || read.ptr != token.text.end()) return std::nullopt;
  return number;
}

}  // namespace

std::string NormalClause(std::string_view clause) { return Write(ClauseTokens(clause), nullptr); }

std::string WithDayNumbers(std::string_view clause, const TableInfo& table,
                           std::optional<double> (*dayOf)(const std::string& text)) {
  // With no quote or no date field there is nothing to exchange, and the clause comes back as it
  // was, neither checked nor normalized.
  if (clause.find('\'') == clause.npos || table.FindType(FieldType::kDate) < 0) return std::string(clause);
  std::vector<Token> tokens = ClauseTokens(clause);
  // The strings of a deque don't move when more are added, and the tokens keep views of them.
  std::deque<std::string> numbers;
  // Answers for positions outside the tokens. At the first token, left - 1 wraps to a huge index
  // and lands here too. As it is a sign, read never overwrites it.
  Token none{Token::kSign, ")"};
  const auto at = [&](std::size_t i) -> Token& { return i < tokens.size() ? tokens[i] : none; };
  const auto orders = [&](std::size_t i) { return IsSign(at(i), '<') || IsSign(at(i), '>'); };
  const auto compares = [&](std::size_t i) { return orders(i) || IsSign(at(i), '=') || IsSign(at(i), '!'); };
  // Every date differs from what is none, such as '', but comes neither before nor after it.
  const auto read = [&](std::size_t i, bool inOrder) {
    if (at(i).kind != Token::kText) return;
    const std::string text = Unquoted(at(i).text);
    const std::optional<double> day = dayOf(text);
    if (day) at(i) = {Token::kNumber, numbers.emplace_back(os::NumberText(*day))};
    if (!day && inOrder) Refuse("'" + text + "' is no date. Write dates as '2026-12-31'.");
  };
  for (std::size_t i = 0; i < tokens.size(); ++i) {
    const int field = IsName(tokens[i]) ? table.Find(Unquoted(tokens[i].text)) : -1;
    if (field < 0 || table.fields[static_cast<std::size_t>(field)].type != FieldType::kDate) continue;
    std::size_t left = i, right = i + 1;
    while (compares(left - 1)) --left;
    // For < and <= just one of the two tokens compared here is < or >, which means an order. For
    // <> both are, for = neither.
    if (left < i) read(left - 1, orders(left) != orders(left + 1));  // 'text' < Field, but not <>
    if (Is(at(right), "NOT")) ++right;
    if (Is(at(right), "BETWEEN")) {
      read(right + 1, true);
      if (Is(at(right + 2), "AND")) read(right + 3, true);
    } else if (Is(at(right), "IN")) {
      // Steps over IN and its bracket, then from value to value across the commas. A SELECT is no
      // value and ends the loop at once.
      for (right += 2; IsValue(at(right)); right += 2) read(right, false);
    } else if (compares(right)) {
      // Worked out while right still stands on the first sign. The loop below then passes the
      // operator and brackets, so `D >= ('2026-01-01')` is read as well.
      const bool inOrder = orders(right) != orders(right + 1);
      while (compares(right) || IsSign(at(right), '(')) ++right;
      read(right, inOrder);
    }
  }
  return Write(tokens, nullptr);
}

// `A = 5 AND B IN (7, 'x')` with first = 3 becomes `A = ?3 AND B IN ( ?4 , ?5 )` with the values
// 5, 7 and x. In `A = -5` the value stands behind a minus and not behind a comparison, so it stays
// and isWhole is false.
ClauseForm FormOf(std::string_view clause, int first) {
  constexpr std::size_t kLongestList = 16;  // each length is a form of its own
  std::vector<Token> tokens = ClauseTokens(clause);
  ClauseForm form;
  std::deque<std::string> names;
  const auto take = [&](Token& token) {
    std::optional<Value> value = Constant(token);
    // What Constant declines stays in the text and uses up no number, so parameters and values
    // keep matching.
    if (!value) return;
    form.values.push_back(std::move(*value));
    token = {Token::kWord, names.emplace_back("?" + std::to_string(first++))};
  };
  for (std::size_t i = 1; i < tokens.size(); ++i) {
    const Token& before = tokens[i - 1];
    if (IsValue(tokens[i]) && (IsSign(before, '=') || IsSign(before, '<') || IsSign(before, '>')))
      take(tokens[i]);
    if (!Is(before, "IN") || !IsSign(tokens[i], '(')) continue;
    // For `(5, 7, 9)` end stops five tokens behind the bracket, which makes (5 + 1) / 2 = 3
    // values. An empty list, a SELECT or a calculation fails the next test and stays as it is.
    std::size_t end = i + 1;
    while (end + 1 < tokens.size() && IsValue(tokens[end]) && IsSign(tokens[end + 1], ',')) end += 2;
    if (end + 1 >= tokens.size() || !IsValue(tokens[end]) || !IsSign(tokens[end + 1], ')')) continue;
    if ((end - i + 1) / 2 > kLongestList) continue;
    for (std::size_t k = i + 1; k <= end; k += 2) take(tokens[k]);
  }
  form.isWhole = std::ranges::none_of(tokens, IsValue);
  form.sql = Write(tokens, nullptr);
  return form;
}

std::optional<std::vector<int64_t>> NamedRows(std::string_view clause, std::string_view key) {
  if (!clause.starts_with(key)) return std::nullopt;  // most of them
  const std::vector<Token> tokens = ClauseTokens(clause);
  const bool one = tokens.size() == 3 && IsSign(tokens[1], '=');
  // A list of n values has 2n + 3 tokens, an odd number from five up: the key, IN, two brackets, n
  // values and n - 1 commas.
  const bool list = tokens.size() > 4 && tokens.size() % 2 == 1 && Is(tokens[1], "IN") &&
                    IsSign(tokens[2], '(') && IsSign(tokens.back(), ')');
  if ((!one && !list) || tokens[0].text != key) return std::nullopt;
  std::vector<int64_t> rows;
  for (std::size_t i = one ? 2 : 3; i < tokens.size(); i += 2) {
    // Constant reads texts too, and for those the get below would throw; hence the test for a
    // number.
    const std::optional<Value> value = tokens[i].kind == Token::kNumber ? Constant(tokens[i]) : std::nullopt;
    if (!value || (i > 3 && !IsSign(tokens[i - 1], ','))) return std::nullopt;
    rows.push_back(std::get<int64_t>(*value));
  }
  return rows;
}

NormalStatement Normalize(std::string_view statement) {
  std::vector<Token> tokens = Tokens(statement);
  NormalStatement normal;
  if (tokens.size() > 2 && Is(tokens[0], "DELETE")) {
    normal.kind = NormalStatement::kDelete;
    if (IsSign(tokens[1], '*')) tokens.erase(tokens.begin() + 1);
  } else if (tokens.size() > 2 && Is(tokens[0], "INSERT") && Is(tokens[1], "INTO")) {
    normal.kind = NormalStatement::kInsert;
  } else if (tokens.size() > 2 && Is(tokens[0], "UPDATE")) {
    normal.kind = NormalStatement::kUpdate;
  } else {
    Refuse("Only DELETE, INSERT and UPDATE statements can be run.");
  }
  const auto where = std::ranges::find_if(tokens, [](const Token& token) { return Is(token, "WHERE"); });
  // Without a WHERE the position lies behind the last token and nothing is checked.
  CheckConditions(tokens, static_cast<std::size_t>(where - tokens.begin()));
  normal.sql = Write(tokens, &normal.table);
  if (normal.table.empty()) Refuse("The statement names no table.");
  return normal;
}

}  // namespace geodb
