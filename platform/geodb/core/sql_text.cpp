#include "geodb/core/sql_text.h"

#include <strings.h>

#include <algorithm>
#include <vector>

#include "geodb/core/sqlite.h"

namespace geodb {
namespace {

struct Token {
  enum Kind { kWord, kQuotedName, kText, kNumber, kSign } kind;
  std::string_view text;  // as written, quotes included
};

[[noreturn]] void Refuse(const std::string& why) { throw DatabaseError(Fault::kSyntax, why); }

bool IsWordStart(char c) {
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
      while (end < sql.size() && (IsWordStart(sql[end]) || IsDigit(sql[end]) || sql[end] == '.' ||
                                  ((sql[end] == '+' || sql[end] == '-') && (sql[end - 1] | 0x20) == 'e')))
        ++end;
      kind = Token::kNumber;
    } else if (c == '\'' || c == '"' || c == '[' || c == '`') {
      const char close = c == '[' ? ']' : c;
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
      if (--depth < 0) Refuse("A closing bracket has no partner.");
    }
    tokens.push_back({kind, sql.substr(i, end - i)});
    i = end;
  }
  if (depth != 0) Refuse("An opening bracket has no partner.");
  return tokens;
}

bool Is(const Token& token, const char* word) {
  return token.kind == Token::kWord && token.text.size() == std::char_traits<char>::length(word) &&
         strncasecmp(token.text.data(), word, token.text.size()) == 0;
}
bool IsSign(const Token& token, char sign) { return token.kind == Token::kSign && token.text[0] == sign; }
bool IsName(const Token& token) { return token.kind == Token::kWord || token.kind == Token::kQuotedName; }

std::string Unquoted(std::string_view name) {
  if (name.front() != '"' && name.front() != '[' && name.front() != '`') return std::string(name);
  const char close = name.back();
  std::string plain;
  for (std::size_t i = 1; i + 1 < name.size(); ++i) {
    plain += name[i];
    if (name[i] == close) ++i;
  }
  return plain;
}

// Writes the tokens again; what follows FROM, JOIN, INTO or a leading UPDATE is one name, dots included.
std::string Write(const std::vector<Token>& tokens, std::string* firstTable) {
  std::string sql;
  for (std::size_t i = 0; i < tokens.size(); ++i) {
    const Token& token = tokens[i];
    if (IsSign(token, ';')) {
      if (i + 1 == tokens.size()) break;
      Refuse("Only one statement is allowed.");
    }
    const bool pair = token.kind == Token::kSign && i > 0 && tokens[i - 1].kind == Token::kSign &&
                      tokens[i - 1].text.end() == token.text.begin();  // <=, <>, ||
    if (!sql.empty() && !pair) sql += ' ';
    sql += token.text;
    const bool beforeTable =
        Is(token, "FROM") || Is(token, "JOIN") || Is(token, "INTO") || (i == 0 && Is(token, "UPDATE"));
    if (!beforeTable || i + 1 >= tokens.size() || !IsName(tokens[i + 1])) continue;
    std::string table = Unquoted(tokens[++i].text);
    while (i + 2 < tokens.size() && IsSign(tokens[i + 1], '.') && IsName(tokens[i + 2])) {
      table += "." + Unquoted(tokens[i + 2].text);
      i += 2;
    }
    sql += " " + Quoted(table);
    if (firstTable && firstTable->empty()) *firstTable = table;
  }
  return sql;
}

// SQLite takes a lone field for a condition that nearly every row meets, and so would "A = 1 AND (B)" match
// what it shouldn't. A condition starts at `first` or behind WHERE, AND, OR, NOT and their brackets.
void CheckConditions(const std::vector<Token>& tokens, std::size_t first) {
  const auto ends = [&](std::size_t i) {
    while (i < tokens.size() && IsSign(tokens[i], ')')) ++i;
    return i == tokens.size() || Is(tokens[i], "AND") || Is(tokens[i], "OR");
  };
  bool starts = true, between = false;
  for (std::size_t i = first; i < tokens.size(); ++i) {
    const Token& token = tokens[i];
    if (starts && IsSign(token, '(')) continue;
    const bool limit = between && Is(token, "AND");  // BETWEEN a AND b
    between = (between && !limit) || Is(token, "BETWEEN");
    const bool isNot = i > first && Is(token, "NOT") && Is(tokens[i - 1], "IS");
    const bool more =
        Is(token, "WHERE") || (Is(token, "NOT") && !isNot) || (Is(token, "AND") && !limit) || Is(token, "OR");
    if (starts && !more && IsName(token) && ends(i + 1)) Refuse("The clause compares nothing.");
    starts = more;
  }
}

}  // namespace

std::string NormalClause(std::string_view clause) {
  const std::vector<Token> tokens = Tokens(clause);
  CheckConditions(tokens, 0);
  for (const Token& token : tokens) {
    if (IsSign(token, ';')) Refuse("A clause ends without a semicolon.");
  }
  return Write(tokens, nullptr);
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
  CheckConditions(tokens, static_cast<std::size_t>(where - tokens.begin()));
  normal.sql = Write(tokens, &normal.table);
  if (normal.table.empty()) Refuse("The statement names no table.");
  return normal;
}

}  // namespace geodb
