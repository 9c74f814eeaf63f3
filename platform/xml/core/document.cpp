/*
 * Wraps libxml2 trees in documents and nodes that share one Tree, so the tree stays alive as long
 * as a handle to it does. Strings come in as UTF-16, are stored as UTF-8 and are converted back on
 * reading. An element that stands nowhere, because it was just created, copied or removed, is kept
 * in the tree's `loose` set until Append gives it a place. Names are compared without their
 * namespace prefix.
 */
#include "xml/core/document.h"

#include <libxml/parser.h>
#include <libxml/valid.h>

#include <algorithm>
#include <utility>

#include "os/files.h"
#include "os/text.h"
#include "xml/core/tree.h"

namespace xml {
namespace {

// UTF-8 of what XML can hold.
std::string Content(std::u16string_view text) {
  // Tab, line feed and carriage return are the control characters that XML allows. Each other one
  // becomes U+FFFD, so "a", 0x01, "b" keeps its length of three characters.
  const auto forbidden = [](char16_t c) {
    return (c < 0x20 && c != u'\t' && c != u'\n' && c != u'\r') || c == 0xFFFE || c == 0xFFFF;
  };
  if (std::none_of(text.begin(), text.end(), forbidden)) return os::ToUtf8(text);
  std::u16string clean(text);
  std::replace_if(clean.begin(), clean.end(), forbidden, u'\uFFFD');
  return os::ToUtf8(clean);
}

// An NCName has no colon, so "a:b" is refused just as an empty name is.
bool IsName(const std::string& name) { return xmlValidateNCName(Xml(name), 0) == 0; }

// Takes over a string that libxml2 allocated and frees it, so the caller must not use the pointer
// again.
std::u16string Take(xmlChar* text) {
  const std::u16string taken = os::FromUtf8(Plain(text));
  xmlFree(text);
  return taken;
}

xmlAttr* Find(const xmlNode* node, const std::string& name) {
  // Only elements have `properties`; a document node cast to xmlNode has other fields in that
  // place.
  if (!node || node->type != XML_ELEMENT_NODE) return nullptr;
  xmlAttr* attribute = node->properties;
  while (attribute && Plain(attribute->name) != name) attribute = attribute->next;
  return attribute;
}

bool HasValue(xmlAttr* attribute, const std::string& value) {
  // The 1 has entities replaced by their text. The result is a new string that must be freed here.
  xmlChar* text = xmlNodeListGetString(attribute->doc, attribute->children, 1);
  const bool same = Plain(text) == value;
  xmlFree(text);
  return same;
}

template <class Accept>
std::vector<Node> ChildrenThat(const std::shared_ptr<Tree>& tree, xmlNode* node, Accept accept) {
  std::vector<Node> found;
  for (xmlNode* child = node ? node->children : nullptr; child; child = child->next) {
    if (child->type == XML_ELEMENT_NODE && accept(child)) found.emplace_back(tree, child);
  }
  return found;
}

// A node that stands nowhere has lost the declaration of its namespace, which the copy needs.
xmlNode* CopyInto(xmlDoc* document, xmlNode* node) {
  // In <p:a xmlns:p="u"><p:b/></p:a>, b still points to the declaration on a after its removal,
  // but a search upwards from b no longer finds it.
  const bool lost = node->ns && !xmlSearchNs(node->doc, node, node->ns->prefix);
  xmlNs* const declared = node->nsDef;
  if (lost) {
    // Declared on the node itself for the moment, in front of its own declarations, so that the
    // copy gets one too.
    node->nsDef = xmlNewNs(nullptr, node->ns->href, node->ns->prefix);
    node->nsDef->next = declared;
  }
  xmlNode* copy = xmlDocCopyNode(node, document, 1);
  // Puts the former list back; xmlFreeNs frees the temporary entry alone, not those that follow
  // it.
  if (lost) xmlFreeNs(std::exchange(node->nsDef, declared));
  return copy;
}

void Replace(xmlNode* node, const xmlNs* from, xmlNs* to) {
  if (node->ns == from) node->ns = to;
  for (xmlNode* child = node->children; child; child = child->next) {
    if (child->type == XML_ELEMENT_NODE) Replace(child, from, to);
  }
}

// A copy brings its namespace along; where that holds anyway the declaration would only stand in the file.
void DropRepeatedNamespace(Tree& tree, xmlNode* node) {
  // Only the first declaration on the node is looked at.
  xmlNs* const own = node->nsDef;
  if (!own || !node->parent || node->parent->type != XML_ELEMENT_NODE) return;
  xmlNs* const above = xmlSearchNs(node->doc, node->parent, own->prefix);
  // The same prefix may stand for another namespace further up; then the node's own declaration
  // has to stay.
  if (!above || xmlStrcmp(above->href, own->href) != 0) return;
  Replace(node, own, above);
  node->nsDef = own->next;
  own->next = nullptr;
  // Kept until the tree ends instead of freed, since Replace redirects elements only and
  // attributes may still point to it.
  tree.namespaces.push_back(own);
}

}  // namespace

// Loose nodes can't be reached from the document, so they are freed one by one. A node must never
// be in `loose` and below another node, or it would be freed twice. The document goes last because
// freeing a node looks into its document's dictionary.
Tree::~Tree() {
  for (xmlNode* node : loose) xmlFreeNode(node);
  for (xmlNs* declared : namespaces) xmlFreeNs(declared);
  xmlFreeDoc(document);
}

// ---- documents

Document::Document() : tree_(std::make_shared<Tree>(xmlNewDoc(nullptr))) {}

// An xmlDoc begins with the same fields as an xmlNode, children among them, which is why the cast
// works for walking and appending.
Node Document::AsNode() const { return {tree_, reinterpret_cast<xmlNode*>(tree_->document)}; }
Node Document::Root() const { return {tree_, xmlDocGetRootElement(tree_->document)}; }

Node Document::CreateElement(std::u16string_view name) const {
  const std::string text = os::ToUtf8(name);
  if (!IsName(text)) return {};
  xmlNode* node = xmlNewDocNode(tree_->document, nullptr, Xml(text), nullptr);
  tree_->loose.insert(node);
  return {tree_, node};
}

bool Document::AddInstruction(std::u16string_view target, std::u16string_view data) const {
  const std::string name = os::ToUtf8(target), text = Content(data);
  if (name == "xml") {
    // With version="1.0" encoding="UTF-8" the quotes are found at 8 and 12, which gives the three
    // characters 1.0. The rest is passed over, as Text() writes UTF-8 anyway.
    const std::size_t first = text.find('"'), last = text.find('"', first + 1);
    if (last == text.npos) return false;
    xmlFree(const_cast<xmlChar*>(tree_->document->version));
    tree_->document->version = xmlStrdup(Xml(text.substr(first + 1, last - first - 1)));
    return true;
  }
  // "?>" in the data would end the instruction early.
  if (!IsName(name) || text.find("?>") != text.npos) return false;
  xmlNode* instruction = xmlNewDocPI(tree_->document, Xml(name), Xml(text));
  // Goes behind what the document already holds, so an instruction meant to precede the root must
  // be added before it.
  xmlAddChild(reinterpret_cast<xmlNode*>(tree_->document), instruction);
  return true;
}

std::string Document::Text() const {
  xmlChar* text = nullptr;
  int size = 0;
  xmlDocDumpMemoryEnc(tree_->document, &text, &size, "UTF-8");
  const std::string copy(reinterpret_cast<char*>(text), static_cast<std::size_t>(size));
  xmlFree(text);
  return copy;
}

os::Status Document::Save(const os::Path& file) const { return os::ReplaceFile(file, Text()); }

// ---- what a node says

Document Node::document() const { return Document(tree_); }

std::u16string Node::Name() const {
  return node_ && node_->type == XML_ELEMENT_NODE ? os::FromUtf8(Plain(node_->name)) : std::u16string();
}

std::u16string Node::Namespace() const {
  return node_ && node_->type == XML_ELEMENT_NODE && node_->ns ? os::FromUtf8(Plain(node_->ns->href))
                                                               : std::u16string();
}

// Joins the text at any depth: <a>x<b>y</b></a> gives "xy".
std::u16string Node::Text() const { return node_ ? Take(xmlNodeGetContent(node_)) : std::u16string(); }

void Node::AddText(std::u16string_view text) const {
  const std::string content = Content(text);
  // libxml2 may merge the new text into a text node at the end and free the new one, so its
  // pointer is not kept.
  xmlAddChild(node_, xmlNewDocText(tree_->document, Xml(content)));
}

std::optional<std::u16string> Node::Attribute(std::u16string_view name) const {
  xmlAttr* attribute = Find(node_, os::ToUtf8(name));
  if (!attribute) return std::nullopt;
  return Take(xmlNodeListGetString(attribute->doc, attribute->children, 1));
}

bool Node::SetAttribute(std::u16string_view name, std::u16string_view value) const {
  const std::string text = os::ToUtf8(name), content = Content(value);
  if (!node_ || node_->type != XML_ELEMENT_NODE || !IsName(text)) return false;
  xmlAttr* attribute = Find(node_, text);
  // Passing the namespace of the attribute found changes that one; without it an xlink:href would
  // get a plain href beside it.
  return xmlSetNsProp(node_, attribute ? attribute->ns : nullptr, Xml(text), Xml(content)) != nullptr;
}

std::vector<std::u16string> Node::AttributeNames() const {
  std::vector<std::u16string> names;
  for (xmlAttr* attribute = node_ && node_->type == XML_ELEMENT_NODE ? node_->properties : nullptr; attribute;
       attribute = attribute->next) {
    names.push_back(os::FromUtf8(Plain(attribute->name)));
  }
  return names;
}

// ---- what is below it

Node Node::Child(std::u16string_view name) const {
  const std::string text = os::ToUtf8(name);
  for (xmlNode* child = node_ ? node_->children : nullptr; child; child = child->next) {
    if (child->type == XML_ELEMENT_NODE && Plain(child->name) == text) return {tree_, child};
  }
  return {};
}

std::vector<Node> Node::Children() const {
  return ChildrenThat(tree_, node_, [](xmlNode*) { return true; });
}

std::vector<Node> Node::ChildrenWith(std::u16string_view attribute) const {
  const std::string name = os::ToUtf8(attribute);
  return ChildrenThat(tree_, node_, [&](xmlNode* child) { return Find(child, name) != nullptr; });
}

std::vector<Node> Node::ChildrenWhere(std::u16string_view attribute, std::u16string_view value) const {
  const std::string name = os::ToUtf8(attribute), text = os::ToUtf8(value);
  return ChildrenThat(tree_, node_, [&](xmlNode* child) {
    xmlAttr* found = Find(child, name);
    return found && HasValue(found, text);
  });
}

std::vector<Node> Node::DescendantsWith(std::u16string_view name, std::u16string_view attribute) const {
  std::vector<Node> found;
  for (const Node& child : Children()) {
    // Parents come before their descendants, in document order; the starting node itself is not
    // tested.
    if (child.Name() == name && child.Attribute(attribute)) found.push_back(child);
    for (Node& node : child.DescendantsWith(name, attribute)) found.push_back(std::move(node));
  }
  return found;
}

// ---- changes

Node Node::Copy() const {
  xmlNode* copy = node_ && node_->type == XML_ELEMENT_NODE ? CopyInto(tree_->document, node_) : nullptr;
  if (copy) tree_->loose.insert(copy);
  return copy ? Node(tree_, copy) : Node();
}

Node Node::Append(const Node& child) const {
  if (!node_ || !child.node_ || child.node_->type != XML_ELEMENT_NODE) return {};
  // A document takes one root element only.
  if (node_->type == XML_DOCUMENT_NODE && xmlDocGetRootElement(tree_->document)) return {};
  xmlNode* moved = child.node_;
  if (child.tree_ == tree_) {
    // A node can't go below itself: with b inside a, b.Append(a) walks from b up to a and stops.
    for (const xmlNode* above = node_; above; above = above->parent) {
      if (above == moved) return {};
    }
    tree_->loose.erase(moved);
    xmlUnlinkNode(moved);
  } else {
    // From another tree a copy is taken and the original stays where it is, so callers go on with
    // the returned node.
    moved = CopyInto(tree_->document, moved);
    if (!moved) return {};
  }
  xmlAddChild(node_, moved);
  // Needs the parent, so it has to follow xmlAddChild.
  DropRepeatedNamespace(*tree_, moved);
  return {tree_, moved};
}

void Node::Remove() const {
  // A node without a parent is loose already, so removing it twice does nothing.
  if (!node_ || node_->type != XML_ELEMENT_NODE || !node_->parent) return;
  xmlUnlinkNode(node_);
  tree_->loose.insert(node_);
}

}  // namespace xml
