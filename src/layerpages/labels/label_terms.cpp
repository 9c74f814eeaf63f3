/*
 * Scans the text once and joins the bracketed terms it finds, brackets included: [A] & "[B]" & [C]
 * & [A] with the separator ", " gives [A], [C].
 */
#include "layerpages/labels/label_terms.h"

#include <algorithm>
#include <vector>

namespace layerpages {

std::optional<std::u16string> JoinTerms(std::u16string_view text, std::u16string_view separator) {
  std::vector<std::u16string_view> terms;
  bool quoted = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == u'"') quoted = !quoted;
    if (text[i] != u'[' || quoted) continue;
    const std::size_t end = text.find(u']', i);
    if (end == text.npos) return std::nullopt;
    const std::u16string_view term = text.substr(i, end + 1 - i);
    if (std::find(terms.begin(), terms.end(), term) == terms.end()) terms.push_back(term);
    // Going on from the closing bracket keeps a quote inside a name from switching quoted.
    i = end;
  }
  if (quoted) return std::nullopt;
  std::u16string joined;
  for (const std::u16string_view term : terms) joined.append(joined.empty() ? u"" : separator).append(term);
  return joined;
}

}  // namespace layerpages
