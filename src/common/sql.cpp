/*
 * Builds SQL conditions as UTF-16 text out of field names, numbers and texts. Equals and In end in
 * Number or Quoted for their values, while And and Or share Join. Field names go in as they are
 * given, so a name that needs quotation marks has to pass through Name first. IsClosed builds
 * nothing: it checks a clause before it is joined.
 */
#include "common/sql.h"

#include "os/text.h"

namespace sql {

std::u16string Number(int32_t value) {
  const std::string digits = std::to_string(value);
  return {digits.begin(), digits.end()};
}

namespace {

// A quotation mark inside the text is doubled, so it can't end the text early: O'Neil becomes
// 'O''Neil'.
std::u16string Quoted(std::u16string_view text, char16_t quote) {
  std::u16string quoted(1, quote);
  for (const char16_t c : text) quoted.append(c == quote ? 2 : 1, c);
  return quoted += quote;
}

}  // namespace

std::u16string Literal(std::u16string_view text) { return Quoted(text, u'\''); }
std::u16string Name(std::u16string_view field) { return Quoted(field, u'"'); }

std::u16string Equals(std::u16string_view field, int32_t value) {
  return std::u16string(field) + u" = " + Number(value);
}

std::u16string Equals(std::u16string_view field, std::u16string_view text) {
  return std::u16string(field) + u" = " + Literal(text);
}

std::u16string IsNull(std::u16string_view field) { return std::u16string(field) + u" IS NULL"; }

std::u16string In(std::u16string_view field, std::span<const int32_t> ids) {
  // SQL has no empty IN list, so a condition that is never true stands for it.
  if (ids.empty()) return u"1 = 0";
  if (ids.size() == 1) return Equals(field, ids.front());
  std::u16string list;
  for (const int32_t id : ids) {
    if (!list.empty()) list += u',';
    list += Number(id);
  }
  return InList(field, list);
}

std::u16string InList(std::u16string_view field, std::u16string_view list) {
  return std::u16string(field) + u" IN (" + std::u16string(list) + u')';
}

namespace {

std::u16string Join(std::u16string_view a, std::u16string_view b, std::u16string_view word) {
  // A blank side drops out and the other comes back without brackets. Otherwise both get them, so
  // that "a OR b" joined with "c" by AND gives "(a OR b) AND (c)".
  if (os::Trim(a).empty()) return std::u16string(b);
  if (os::Trim(b).empty()) return std::u16string(a);
  std::u16string joined = u"(";
  return joined.append(a).append(u") ").append(word).append(u" (").append(b).append(u")");
}

}  // namespace

std::u16string And(std::u16string_view a, std::u16string_view b) { return Join(a, b, u"AND"); }
std::u16string Or(std::u16string_view a, std::u16string_view b) { return Join(a, b, u"OR"); }

bool IsClosed(std::u16string_view clause) {
  int depth = 0;
  for (std::size_t i = 0; i < clause.size(); ++i) {
    const char16_t c = clause[i];
    if (c == u'\'' || c == u'"' || c == u'`' || c == u'[') {
      i = clause.find(c == u'[' ? u']' : c, i + 1);  // a doubled mark is two texts side by side
      if (i == clause.npos) return false;
    } else if (c == u'(') {
      ++depth;
    } else if (c == u')' && --depth < 0) {
      // Counting alone would accept ") OR (", so a bracket that closes before one is open fails at
      // once.
      return false;
    }
  }
  return depth == 0;
}

}  // namespace sql
