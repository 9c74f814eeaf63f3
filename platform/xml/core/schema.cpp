/*
 * Checks documents against a schema file and tells the types of their attributes. `Of` finds the
 * schema through the top element's namespace and has `Read` fill two tables: element rules, and
 * attribute types shared by all elements. `Accepts` then walks the document from its top element
 * down, and asks `TypeOf` for the type that each attribute's value has to fit. An empty
 * `namespace_` marks a schema without rules, which accepts any document.
 */
#include "xml/core/schema.h"

#include <algorithm>
#include <cstdlib>

#include "os/text.h"
#include "xml/core/reading.h"

namespace xml {
namespace {

constexpr std::u16string_view kScheme = u"x-schema:";

// Cut at every single blank: two in a row hold an empty word.
std::vector<std::u16string> Words(std::u16string_view text) {
  std::vector<std::u16string> words;
  for (std::size_t start = 0;;) {
    const std::size_t end = text.find(u' ', start);
    // For the last word `end` is npos, and `substr` cuts the excess count down to what is left.
    // "First Every" gives "First" and "Every"; an empty text gives one empty word.
    words.emplace_back(text.substr(start, end - start));
    if (end == text.npos) return words;
    start = end + 1;
  }
}

AttributeType TypeFrom(const Node& declaration) {
  AttributeType type;
  // Names match without prefix, so this finds `dt:type`, and `values` below finds `dt:values`.
  type.type = declaration.Attribute(u"type").value_or(u"string");
  type.required = declaration.Attribute(u"required") == u"yes";
  if (const auto values = declaration.Attribute(u"values")) type.words = Words(*values);
  return type;
}

bool IsNumber(const std::u16string& value, bool whole) {
  const std::string text = os::ToUtf8(value);
  // Looked at first because the C functions take more than a schema should: both skip leading
  // blanks, and `strtod` also reads "inf", "nan" and hexadecimal.
  if (text.empty() || text.find_first_not_of(whole ? "+-0123456789" : "+-.0123456789eE") != text.npos)
    return false;
  char* end = nullptr;
  whole ? static_cast<void>(std::strtoll(text.c_str(), &end, 10))
        : static_cast<void>(std::strtod(text.c_str(), &end));
  // Signs in the wrong place end the conversion early: "12-3" stops at the minus, and a lone "+"
  // converts nothing, so `end` stays at its start. A whole number too big for 64 bits is still
  // consumed to its end and passes.
  return *end == '\0';
}

bool Fits(const std::u16string& value, const AttributeType& type) {
  if (type.type == u"enumeration")
    return std::find(type.words.begin(), type.words.end(), value) != type.words.end();
  if (type.type == u"boolean") return value == u"0" || value == u"1";
  if (type.type == u"int" || type.type == u"number") return IsNumber(value, type.type == u"int");
  // Type names not handled above put no limit on the value.
  return true;
}

// The children that an element names, also those in groups.
void ReadChildren(const Node& node, std::set<std::u16string>* children) {
  for (const Node& child : node.Children()) {
    if (child.Name() == u"element") children->insert(child.Attribute(u"type").value_or(u""));
    if (child.Name() == u"group") ReadChildren(child, children);
  }
}

}  // namespace

std::optional<Schema> Schema::Of(const Document& document, const os::Path& folder) {
  Schema schema;
  const std::u16string address = document.Root().Namespace();
  if (!address.starts_with(kScheme)) return schema;
  const std::u16string name = address.substr(kScheme.size());
  if (!os::IsFileName(name) || name.starts_with(u'.')) return std::nullopt;  // nothing but a file beside it
  // Qualified, since the member `Schema::Read` hides the function of the same name.
  const auto read = xml::Read(folder / name, Blanks::kDrop);
  if (!read) return std::nullopt;
  // Set only after the file was read, and with the scheme in front, because `Accepts` compares it
  // with the nodes' full namespaces.
  schema.namespace_ = address;
  schema.Read(read->Root());
  return schema;
}

// Shared attribute types are gathered first, so an `attribute` may refer to one that is declared
// further down in the file.
void Schema::Read(const Node& schema) {
  for (const Node& declaration : schema.Children()) {
    if (declaration.Name() == u"AttributeType")
      attributes_[declaration.Attribute(u"name").value_or(u"")] = TypeFrom(declaration);
  }
  for (const Node& declaration : schema.Children()) {
    if (declaration.Name() != u"ElementType") continue;
    // Creates the entry even for a declaration without content, since `Accepts` refuses elements
    // that have none. If a name is declared twice, children and attributes add up and the last
    // `model` counts.
    Element& element = elements_[declaration.Attribute(u"name").value_or(u"")];
    element.closed = declaration.Attribute(u"model") == u"closed";
    ReadChildren(declaration, &element.children);
    for (const Node& inner : declaration.Children()) {
      if (inner.Name() == u"AttributeType")
        element.attributes[inner.Attribute(u"name").value_or(u"")] = TypeFrom(inner);
    }
    for (const Node& inner : declaration.Children()) {
      if (inner.Name() != u"attribute") continue;
      const std::u16string name = inner.Attribute(u"type").value_or(u"");
      const auto shared = attributes_.find(name);
      // An attribute type declared inside the element is already in the map by now, so it is kept
      // and the shared one isn't copied over it. A name declared nowhere ends up as an optional
      // string.
      const auto [own, isNew] = element.attributes.try_emplace(name);
      if (isNew && shared != attributes_.end()) own->second = shared->second;
      // Overrides the declaration only if it is given here: an optional `Value` becomes required
      // for this element, and the shared type stays as it was.
      if (const auto required = inner.Attribute(u"required")) own->second.required = required == u"yes";
    }
  }
}

AttributeType Schema::TypeOf(const Node& node, std::u16string_view attribute) const {
  const std::u16string name(attribute);
  if (const auto element = elements_.find(node.Name()); element != elements_.end()) {
    const auto own = element->second.attributes.find(name);
    if (own != element->second.attributes.end()) return own->second;
  }
  const auto shared = attributes_.find(name);
  return shared == attributes_.end() ? AttributeType() : shared->second;
}

bool Schema::Accepts(const Document& document) const {
  return namespace_.empty() || Accepts(document.Root());
}

bool Schema::Accepts(const Node& node) const {
  const auto rules = elements_.find(node.Name());
  // An open model doesn't help here: an element from another namespace, or one without a
  // declaration, makes the whole document invalid.
  if (node.Namespace() != namespace_ || rules == elements_.end()) return false;
  const Element& element = rules->second;
  for (const std::u16string& name : node.AttributeNames()) {
    // An open element may also carry the shared attributes without naming them; a closed one only
    // those in its own map.
    if (!element.attributes.contains(name) && (element.closed || !attributes_.contains(name))) return false;
    if (!Fits(*node.Attribute(name), TypeOf(node, name))) return false;
  }
  for (const auto& [name, type] : element.attributes) {
    if (type.required && !node.Attribute(name)) return false;
  }
  const std::vector<Node> children = node.Children();
  // An element without children passes. A closed element checks the names of its direct children,
  // and each child is then judged by its own rules.
  return std::all_of(children.begin(), children.end(), [&](const Node& child) {
    return (!element.closed || element.children.contains(child.Name())) && Accepts(child);
  });
}

}  // namespace xml
