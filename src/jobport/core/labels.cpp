#include "jobport/core/labels.h"

#include <algorithm>

namespace jobport {
namespace {

bool IsBlank(char character) { return character == ' ' || (character >= '\t' && character <= '\r'); }

bool IsDigit(char character) { return character >= '0' && character <= '9'; }

std::string WithoutBlanks(std::string_view text) {
  std::string kept;
  std::ranges::copy_if(text, std::back_inserter(kept), [](char character) { return !IsBlank(character); });
  return kept;
}

// Where the next label begins, the end of the line when there is none. It is the word before a sign; a sign
// in the first word belongs to the value.
std::size_t FindLabel(std::string_view line, std::size_t from) {
  std::size_t word = from;
  for (std::size_t i = from; i < line.size(); ++i) {
    if (line[i] == '=' && word > from) return word;
    if (i > from && !IsBlank(line[i]) && IsBlank(line[i - 1])) word = i;
  }
  return line.size();
}

}  // namespace

bool LabelReader::Next(Label* label) {
  const std::size_t sign = rest_.find('=');
  if (sign == rest_.npos) return false;
  const std::size_t from = sign + 1;
  const std::size_t end = FindLabel(rest_, from);
  *label = {.name = WithoutBlanks(rest_.substr(0, sign)),
            .value = WithoutBlanks(rest_.substr(from, end - from))};
  label->isLabel = label->name.size() <= kLongestLabel && IsDigit(label->name[0]);
  for (const char digit : label->name) {
    if (!IsDigit(digit) || !label->isLabel) break;
    label->number = label->number * 10 + (digit - '0');
  }
  rest_.remove_prefix(end);
  return true;
}

}  // namespace jobport
