/*
 * Helpers for the text of a condition: they fit in new parts, turn displayed values into SQL, and
 * add or remove the order marks. WithMarks and WithoutMarks belong together: one makes the text
 * for the screen, the other the text for the database.
 */
#include "fieldpages/conditions/expression.h"

#include <cstdlib>

#include "com/variant.h"
#include "common/sql.h"
#include "common/values/date_time.h"
#include "os/locale.h"
#include "os/text.h"

namespace fieldpages {

namespace {

constexpr std::u16string_view kOperators = u"&*+-/<=>|";

bool IsOperator(char16_t character) { return kOperators.find(character) != std::u16string_view::npos; }

}  // namespace

std::u16string Spaced(std::u16string_view expression, std::size_t start, std::size_t end,
                      std::u16string_view inserted) {
  std::u16string text(inserted);
  // Behind "A =" the text "5" becomes " 5"; at the end of the expression no blank follows.
  if (start > 0 && expression[start - 1] != u' ') text.insert(text.begin(), u' ');
  if (end < expression.size() && expression[end] != u' ') text += u' ';
  return text;
}

// Only the difference counts, not the order: ")(" gives 0.
int OpenParentheses(std::u16string_view expression) {
  int open = 0;
  for (const char16_t character : expression) open += (character == u'(') - (character == u')');
  return open;
}

std::u16string SqlValue(std::u16string_view text, HostFieldType type) {
  if (type == hostFieldString) return sql::Literal(text);
  if (type == hostFieldDate) {
    common::DateTimeValue date;
    com::Variant days;
    if (date.Parse(text)) days = com::Variant(date.date());
    if (FAILED(days.ChangeType(VT_BSTR, 0, com::Wording::kInvariant))) return {};
    return std::u16string(days.Text());
  }
  std::u16string number(text);
  if (type == hostFieldSingle || type == hostFieldDouble) {
    const std::u16string& sign = os::UserLocale().decimalSign;
    // With a decimal comma "2,5" becomes "2.5", whatever the user's locale is.
    const std::size_t at = number.find(sign);
    if (at != std::u16string::npos) number.replace(at, sign.size(), u".");
  }
  return number;
}

// ---- marks

bool MarksOperators() {
  const char* wanted = std::getenv("VOSK_RTL");
  // Setting VOSK_RTL to "false", in any case of letters, turns the marks off for a right-to-left
  // locale.
  return os::UserLocale().RightToLeft() && !(wanted && os::EqualNoCase(os::FromUtf8(wanted), u"false"));
}

std::u16string WithMarks(std::u16string_view expression) {
  std::u16string marked;
  for (std::size_t i = 0; i < expression.size(); ++i) {
    marked += expression[i];
    // "A<=5" gets a mark behind "<" and one behind "=". The first and the last character get none,
    // and a mark that is there already isn't doubled.
    const bool inside = i > 0 && i + 1 < expression.size();
    if (inside && IsOperator(expression[i]) && expression[i + 1] != kOrderMark) marked += kOrderMark;
  }
  return marked;
}

std::u16string WithoutMarks(std::u16string_view expression) {
  std::u16string plain;
  for (std::size_t i = 0; i < expression.size(); ++i) {
    // Marks that don't stand directly behind an operator are the user's own text and stay.
    const bool mark = expression[i] == kOrderMark && i > 0 && IsOperator(expression[i - 1]);
    if (!mark) plain += expression[i];
  }
  return plain;
}

}  // namespace fieldpages
