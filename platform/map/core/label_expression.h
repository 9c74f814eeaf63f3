// The language in which labels are put together from an object's fields.
//
//   simple   formula, as in [Name] & " / " & [Code]
//   code     Function FindLabel ( [A], [B] ) lines End Function
//   line     name = formula | If formula Then lines [Else lines] End If
//   formula  [Field], "text", numbers and names that were set before, with & + - * / = <> < > <= >= and
//            brackets; "" in a text is a quote, + joins texts, too
//
// There are no loops and no calls, so it always ends, and expressions in documents from elsewhere can do no
// harm. Upper and lower case are the same outside texts.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "map/export.h"

namespace map {

class MAP_EXPORT LabelExpression {
 public:
  using Value = std::variant<std::monostate, double, std::u16string, bool>;  // the first: nothing
  struct Node;

  static std::optional<LabelExpression> ParseSimple(std::u16string_view text);
  // The label is what the code gives to the function's name.
  static std::optional<LabelExpression> ParseCode(std::u16string_view code, std::u16string_view function);

  // Each field once, in the order of its first appearance.
  const std::vector<std::u16string>& fields() const { return fields_; }
  // `fields` in the same order; `numberText` writes numbers for people. Nothing when types don't fit.
  std::optional<std::u16string> Evaluate(const std::vector<Value>& fields,
                                         const std::function<std::u16string(double)>& numberText) const;

 private:
  friend class LabelParser;
  std::vector<std::u16string> fields_;
  std::size_t names_ = 0;
  std::size_t result_ = 0;  // the name that holds the label
  std::shared_ptr<const Node> program_;
};

}  // namespace map
