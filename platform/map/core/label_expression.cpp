/*
 * Parses label formulas and small label functions into a tree and evaluates that tree for the
 * fields of one object. `Split` cuts the text into tokens, `LabelParser` builds nodes from them by
 * recursive descent, and `Evaluation` walks the nodes with the values given. Fields and names are
 * turned into indexes while parsing, so evaluating needs no lookup by name. Whatever doesn't fit
 * throws `Failure`, which the public methods turn into an empty optional.
 */
#include "map/core/label_expression.h"

#include "os/numbers.h"
#include "os/text.h"

namespace map {

using Value = LabelExpression::Value;

// One type serves statements and formulas: `Run` carries out kLines, kIf and kSet, while `ValueOf`
// computes the other kinds.
struct LabelExpression::Node {
  enum Kind { kValue, kField, kName, kOperator, kSet, kIf, kLines } kind = kValue;
  Value value;                               // kValue
  std::size_t index = 0;                     // of the field or name
  std::u16string sign;                       // kOperator
  std::vector<std::shared_ptr<Node>> parts;  // operands; the condition and both branches; lines
};

namespace {

using Node = LabelExpression::Node;
using NodeRef = std::shared_ptr<Node>;

struct Failure {};  // of parsing or of evaluating; it never leaves this file

NodeRef NewNode(Node::Kind kind, std::vector<NodeRef> parts = {}) {
  auto node = std::make_shared<Node>();
  node->kind = kind;
  node->parts = std::move(parts);
  return node;
}

struct Token {
  enum Kind { kEnd, kField, kText, kNumber, kWord, kSign } kind = kEnd;
  std::u16string text;  // words in upper case
  double number = 0;
};

bool IsLetter(char16_t c) { return os::IsLetter(c) || c == u'_'; }
bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }

// Operators nest as deep as there are tokens; more than this is no label.
constexpr std::size_t kMostTokens = 4000;

// The list closes with a kEnd token, so the parser always has a current token to look at, even for
// an empty text.
std::vector<Token> Split(std::u16string_view text) {
  std::vector<Token> tokens;
  std::size_t at = 0;
  const auto take = [&](auto belongs) {
    const std::size_t from = at;
    while (at < text.size() && belongs(text[at])) ++at;
    return text.substr(from, at - from);
  };
  while (at < text.size()) {
    const char16_t c = text[at];
    if (c == u' ' || c == u'\t' || c == u'\r' || c == u'\n') {
      ++at;
    } else if (c == u'[') {
      const std::size_t end = text.find(u']', at);
      // A bracket that isn't closed and an empty name both fail.
      if (end == std::u16string_view::npos || end == at + 1) throw Failure();
      tokens.push_back({Token::kField, std::u16string(text.substr(at + 1, end - at - 1))});
      at = end + 1;
    } else if (c == u'"') {
      Token token{Token::kText};
      for (++at;; ++at) {
        if (at >= text.size()) throw Failure();
        // At a quote, `at` moves one on. If another quote follows, that one is added to the text;
        // if not, the text is over and `at` already stands behind it. So "a""b" becomes a"b.
        if (text[at] == u'"' && (++at >= text.size() || text[at] != u'"')) break;
        token.text += text[at];
      }
      tokens.push_back(std::move(token));
    } else if (IsDigit(c)) {
      // A number has to start with a digit and has neither sign nor exponent here; a minus becomes
      // a token of its own.
      const auto number = os::ParseNumber(take([](char16_t each) { return IsDigit(each) || each == u'.'; }));
      if (!number) throw Failure();
      tokens.push_back({Token::kNumber, {}, *number});
    } else if (IsLetter(c)) {
      tokens.push_back(
          {Token::kWord, os::Upper(take([](char16_t each) { return IsLetter(each) || IsDigit(each); }))});
    } else {
      const std::u16string_view two = text.substr(at, 2);
      // Signs of two characters are tried first, or <= would fall apart into < and =.
      const std::size_t length = two == u"<>" || two == u"<=" || two == u">=" ? 2 : 1;
      if (std::u16string_view(u"&+-*/=<>(),").find(c) == std::u16string_view::npos) throw Failure();
      tokens.push_back({Token::kSign, std::u16string(text.substr(at, length))});
      at += length;
    }
  }
  if (tokens.size() > kMostTokens) throw Failure();
  tokens.emplace_back();
  return tokens;
}

}  // namespace

// Used for one parse only, as `Finish` moves the fields out. It stands outside the unnamed
// namespace because `LabelExpression` names it as a friend.
class LabelParser {
 public:
  explicit LabelParser(std::u16string_view text) : tokens_(Split(text)) {}

  LabelExpression Simple() {
    const NodeRef set = NewNode(Node::kSet, {Formula()});
    // The slot for the result is added only after the formula was read. Until then no name is
    // known, so a bare word in a simple formula fails.
    names_.emplace_back();
    if (Now().kind != Token::kEnd) throw Failure();
    return Finish(set, 0);
  }

  LabelExpression Code(std::u16string_view function) {
    const std::u16string name = os::Upper(function);
    // The function's name comes first and so has index 0, the one that `Finish` gets as the
    // result. If no line sets it, the label is an empty text.
    names_.push_back(name);
    Expect(u"FUNCTION");
    Expect(name);
    Expect(u"(");
    while (Now().kind == Token::kField) {
      // Parameters are entered even if no formula uses them, so they lead the list of fields in
      // the order of the declaration.
      FieldIndex(Take().text);
      if (!TakeIf(u",")) break;
    }
    Expect(u")");
    const NodeRef lines = Lines();
    Expect(u"END");
    Expect(u"FUNCTION");
    if (Now().kind != Token::kEnd) throw Failure();
    return Finish(lines, 0);
  }

 private:
  // Brackets and conditions in each other, so that no text can exhaust the stack.
  static constexpr int kDeepest = 100;
  struct Level {
    explicit Level(int* depth) : depth(depth) {
      // When this throws, the destructor doesn't run and the count stays raised; that doesn't
      // matter, as the whole parse ends with it.
      if (++*depth > kDeepest) throw Failure();
    }
    ~Level() { --*depth; }
    int* depth;
  };

  const Token& Now() const { return tokens_[at_]; }
  // Stays on the closing kEnd token instead of stepping past it.
  const Token& Take() { return tokens_[at_ + 1 < tokens_.size() ? at_++ : at_]; }
  bool Is(std::u16string_view text) const {
    // The kind is compared too, so that a quoted "END" or a field [End] isn't taken for the
    // keyword.
    return (Now().kind == Token::kWord || Now().kind == Token::kSign) && Now().text == text;
  }
  bool TakeIf(std::u16string_view text) {
    if (!Is(text)) return false;
    ++at_;
    return true;
  }
  void Expect(std::u16string_view text) {
    if (!TakeIf(text)) throw Failure();
  }

  std::size_t FieldIndex(const std::u16string& name) {
    for (std::size_t i = 0; i < fields_.size(); ++i) {
      // Fields that differ only in case are one field, under the spelling that came first.
      if (os::Upper(fields_[i]) == os::Upper(name)) return i;
    }
    fields_.push_back(name);
    return fields_.size() - 1;
  }

  NodeRef Lines() {
    const Level level(&depth_);
    const NodeRef lines = NewNode(Node::kLines);
    // The closing word is left for the caller, who knows whether an ELSE may stand there. For the
    // same reason END and ELSE can't be names.
    while (!Is(u"END") && !Is(u"ELSE")) {
      if (TakeIf(u"IF")) {
        const NodeRef branch = NewNode(Node::kIf, {Formula()});
        Expect(u"THEN");
        branch->parts.push_back(Lines());
        if (TakeIf(u"ELSE")) branch->parts.push_back(Lines());
        Expect(u"END");
        Expect(u"IF");
        lines->parts.push_back(branch);
        continue;
      }
      // The end of the text also lands here, so a missing END fails instead of looping.
      if (Now().kind != Token::kWord) throw Failure();
      const std::u16string name = Take().text;
      Expect(u"=");
      const NodeRef set = NewNode(Node::kSet, {Formula()});
      // The name is entered after its formula was read, so a first line x = x & "a" fails. A name
      // set in one branch is known in all later lines; if that branch isn't run, it holds nothing.
      set->index = static_cast<std::size_t>(std::find(names_.begin(), names_.end(), name) - names_.begin());
      if (set->index == names_.size()) names_.push_back(name);
      lines->parts.push_back(set);
    }
    return lines;
  }

  // Operators by how strongly they bind, the weakest first.
  NodeRef Formula(std::size_t strength = 0) {
    // Each level reads its operands from the next stronger one, so in 1 + 2 * 3 the product
    // becomes the right operand of the sum.
    static const std::vector<std::u16string> kSigns[] = {
        {u"=", u"<>", u"<", u">", u"<=", u">="}, {u"&"}, {u"+", u"-"}, {u"*", u"/"}};
    if (strength == std::size(kSigns)) return Single();
    NodeRef left = Formula(strength + 1);
    for (;;) {
      const auto& signs = kSigns[strength];
      if (Now().kind != Token::kSign || std::find(signs.begin(), signs.end(), Now().text) == signs.end()) {
        return left;
      }
      const std::u16string sign = Take().text;
      // What was read so far becomes the left operand: 8 - 3 - 2 is (8 - 3) - 2 = 3. Long chains
      // deepen the tree this way without `Level` noticing; the limit on tokens bounds them.
      left = NewNode(Node::kOperator, {left, Formula(strength + 1)});
      left->sign = sign;
    }
  }

  NodeRef Single() {
    const Level level(&depth_);
    if (TakeIf(u"(")) {
      const NodeRef inner = Formula();
      Expect(u")");
      return inner;
    }
    // A leading minus is stored as zero minus the operand and binds more strongly than any
    // operator between two: -2 * 3 is (0 - 2) * 3.
    if (TakeIf(u"-")) {
      const NodeRef zero = NewNode(Node::kValue);
      zero->value = 0.0;
      const NodeRef negative = NewNode(Node::kOperator, {zero, Single()});
      negative->sign = u"-";
      return negative;
    }
    const Token& token = Take();
    const NodeRef node = NewNode(Node::kValue);
    switch (token.kind) {
      case Token::kField:
        node->kind = Node::kField;
        node->index = FieldIndex(token.text);
        return node;
      case Token::kText:
        node->value = token.text;
        return node;
      case Token::kNumber:
        node->value = token.number;
        return node;
      case Token::kWord: {
        const auto found = std::find(names_.begin(), names_.end(), token.text);
        // Names must have been set further up, so a misspelt one is found when parsing, not when
        // drawing.
        if (found == names_.end()) throw Failure();
        node->kind = Node::kName;
        node->index = static_cast<std::size_t>(found - names_.begin());
        return node;
      }
      default:
        throw Failure();
    }
  }

  LabelExpression Finish(const NodeRef& program, std::size_t result) {
    LabelExpression expression;
    expression.fields_ = std::move(fields_);
    expression.names_ = names_.size();
    expression.result_ = result;
    expression.program_ = program;
    return expression;
  }

  std::vector<Token> tokens_;
  std::size_t at_ = 0;
  int depth_ = 0;
  std::vector<std::u16string> fields_, names_;
};

namespace {

// Holds references to the fields and to `numberText`, so it must not outlive the call that passes
// them. The names are its own and start out as nothing.
class Evaluation {
 public:
  Evaluation(const std::vector<Value>& fields, std::size_t names,
             const std::function<std::u16string(double)>& numberText)
      : fields_(fields), names_(names), numberText_(numberText) {}

  std::u16string TextOf(const Value& value) const {
    if (const auto* text = std::get_if<std::u16string>(&value)) return *text;
    if (const auto* number = std::get_if<double>(&value)) return numberText_(*number);
    // Truth values have no text, so a label that is only a comparison fails, while a missing value
    // gives an empty text.
    if (std::holds_alternative<bool>(value)) throw Failure();
    return {};
  }
  const Value& NameAt(std::size_t index) const { return names_[index]; }

  void Run(const Node& node) {
    switch (node.kind) {
      case Node::kSet:
        names_[node.index] = ValueOf(*node.parts[0]);
        return;
      case Node::kIf: {
        const Value condition = ValueOf(*node.parts[0]);
        const bool* holds = std::get_if<bool>(&condition);
        // Only a comparison can decide here unless a field itself holds a truth value; numbers and
        // texts don't count as true or false.
        if (!holds) throw Failure();
        if (*holds) return Run(*node.parts[1]);
        if (node.parts.size() > 2) Run(*node.parts[2]);
        return;
      }
      default:
        for (const NodeRef& line : node.parts) Run(*line);
    }
  }

 private:
  Value ValueOf(const Node& node) const {
    switch (node.kind) {
      case Node::kValue:
        return node.value;
      case Node::kField:
        // The caller has to give a value for each entry of `fields()`, in that order.
        return fields_.at(node.index);
      case Node::kName:
        return names_[node.index];
      default:
        return Combine(node.sign, ValueOf(*node.parts[0]), ValueOf(*node.parts[1]));
    }
  }

  Value Combine(const std::u16string& sign, const Value& left, const Value& right) const {
    if (sign == u"&") {
      // Numbers pass through `numberText` here, so 5 & "m" joins the number as people read it.
      std::u16string joined = TextOf(left) + TextOf(right);
      if (joined.size() > kLongestText) throw Failure();
      return joined;
    }
    const auto* a = std::get_if<double>(&left);
    const auto* b = std::get_if<double>(&right);
    if (a && b) {
      switch (sign[0]) {
        case u'+':
          return *a + *b;
        case u'-':
          return *a - *b;
        case u'*':
          return *a * *b;
        case u'/':
          if (*b == 0) throw Failure();
          return *a / *b;
        default:
          // Reduces both to -1, 0 or 1, the same kind of order that comparing texts gives to
          // `Holds`.
          return Holds(sign, *a < *b ? -1 : *a > *b);
      }
    }
    // A number isn't compared with a text; nothing is an empty text.
    const bool isText =
        std::holds_alternative<std::u16string>(left) || std::holds_alternative<std::u16string>(right);
    // Joins a text with a text or with nothing; "a" + 5 fails, whereas "a" & 5 works.
    if (sign == u"+" && isText && !a && !b) return Combine(u"&", left, right);
    // A number beside anything but a number ends up here, also beside nothing: comparing a missing
    // field with 5 fails the whole label.
    if (a || b || sign[0] == u'+' || sign[0] == u'-' || sign[0] == u'*' || sign[0] == u'/') throw Failure();
    // Texts are compared by their code units, so upper and lower case differ here, unlike in
    // names.
    return Holds(sign, TextOf(left).compare(TextOf(right)));
  }

  static bool Holds(const std::u16string& sign, int order) {
    if (sign == u"=") return order == 0;
    if (sign == u"<>") return order != 0;
    if (sign == u"<") return order < 0;
    if (sign == u">") return order > 0;
    return sign == u"<=" ? order <= 0 : order >= 0;
  }

  // A text joined with itself line by line would soon fill the memory.
  static constexpr std::size_t kLongestText = 10'000;

  const std::vector<Value>& fields_;
  std::vector<Value> names_;
  const std::function<std::u16string(double)>& numberText_;
};

}  // namespace

std::optional<LabelExpression> LabelExpression::ParseSimple(std::u16string_view text) {
  try {
    return LabelParser(text).Simple();
  } catch (const Failure&) {
    return std::nullopt;
  }
}

std::optional<LabelExpression> LabelExpression::ParseCode(std::u16string_view code,
                                                          std::u16string_view function) {
  try {
    return LabelParser(code).Code(function);
  } catch (const Failure&) {
    return std::nullopt;
  }
}

std::optional<std::u16string> LabelExpression::Evaluate(
    const std::vector<Value>& fields, const std::function<std::u16string(double)>& numberText) const {
  try {
    // Most labels are one field; maps write them by the thousand.
    const bool isField = program_->kind == Node::kSet && program_->parts[0]->kind == Node::kField;
    // A label of one field needs no names, so none are allocated, and its value goes straight to
    // `TextOf`. The outcome is the same as running the program.
    Evaluation evaluation(fields, isField ? 0 : names_, numberText);
    if (isField) return evaluation.TextOf(fields.at(program_->parts[0]->index));
    evaluation.Run(*program_);
    return evaluation.TextOf(evaluation.NameAt(result_));
  } catch (const Failure&) {
    return std::nullopt;
  }
}

}  // namespace map
