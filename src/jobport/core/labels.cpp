#include "jobport/core/labels.h"

#include <algorithm>

namespace jobport {
namespace {

bool IsBlank(char character) { return character == ' ' || (character >= '\t' && character <= '\r'); }

std::string WithoutBlanks(std::string_view text) {
  std::string kept;
  std::ranges::copy_if(text, std::back_inserter(kept), [](char character) { return !IsBlank(character); });
  return kept;
}

// Where the label of the sign at `sign` begins; `from` when that sign belongs to the value that begins there.
std::size_t LabelStart(std::string_view line, std::size_t from, std::size_t sign) {
  std::size_t end = sign;
  while (end > from && IsBlank(line[end - 1])) --end;
  std::size_t start = end;
  while (start > from && !IsBlank(line[start - 1])) --start;
  return start < end ? start : from;
}

}  // namespace

bool LabelReader::Next(Label* label) {
  const std::size_t sign = rest_.find('=');
  if (sign == rest_.npos) return false;
  const std::size_t from = sign + 1;
  std::size_t end = rest_.size();
  for (std::size_t next = rest_.find('=', from); next != rest_.npos; next = rest_.find('=', next + 1)) {
    if (const std::size_t start = LabelStart(rest_, from, next); start > from) {
      end = start;
      break;
    }
  }
  *label = {.name = WithoutBlanks(rest_.substr(0, sign)),
            .value = WithoutBlanks(rest_.substr(from, end - from))};
  label->isLabel = label->name.size() <= kLongestLabel;
  for (const char digit : label->name) {
    if (digit < '0' || digit > '9' || !label->isLabel) break;
    label->number = label->number * 10 + (digit - '0');
  }
  rest_.remove_prefix(end);
  return true;
}

}  // namespace jobport
