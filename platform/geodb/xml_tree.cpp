/*
 * Reads, writes and removes the text of elements in a libxml2 document, named by paths with
 * slashes. Get, Set and Remove go through Find, which walks down from the root one name at a time
 * and, for Set, adds the elements that are lacking. Copies of a tree share one document, so a
 * change through one shows in the others.
 */
#include "geodb/xml_tree.h"

#include <libxml/parser.h>
#include <libxml/tree.h>

namespace geodb {
namespace {

const xmlChar* Xml(const std::string& text) { return reinterpret_cast<const xmlChar*>(text.c_str()); }
std::string Plain(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : ""; }

}  // namespace

XmlTree::XmlTree(xmlDoc* document) : document_(document, xmlFreeDoc) {}

XmlTree::XmlTree() : XmlTree(xmlNewDoc(nullptr)) {
  xmlDocSetRootElement(document_.get(), xmlNewNode(nullptr, Xml("metadata")));
}

std::optional<XmlTree> XmlTree::Parse(const std::string& xml) {
  xmlDoc* document = xmlReadMemory(xml.data(), static_cast<int>(xml.size()), nullptr, nullptr,
                                   XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING);
  if (!document) return std::nullopt;
  // The tree owns the document from here on, so it is freed also when it has no root element.
  XmlTree tree(document);
  return xmlDocGetRootElement(document) ? std::optional(tree) : std::nullopt;
}

std::string XmlTree::Text() const {
  xmlChar* text = nullptr;
  int size = 0;
  xmlDocDumpMemoryEnc(document_.get(), &text, &size, "UTF-8");
  const std::string copy = Plain(text);
  xmlFree(text);
  return copy;
}

xmlNode* XmlTree::Find(const std::string& path, bool make) const {
  xmlNode* node = xmlDocGetRootElement(document_.get());
  // For "a/b" the names start at 0 and 2, then at is 4, past the size of 3, and the loop ends. An
  // empty path still gets one round, whose empty name is refused below.
  for (std::size_t at = 0; node && at <= path.size();) {
    const std::size_t slash = std::min(path.find('/', at), path.size());
    const std::string name = path.substr(at, slash - at);
    if (xmlValidateNCName(Xml(name), 0) != 0) return nullptr;
    xmlNode* child = node->children;
    while (child && (child->type != XML_ELEMENT_NODE || xmlStrcmp(child->name, Xml(name)) != 0))
      child = child->next;
    if (!child && make) child = xmlNewChild(node, nullptr, Xml(name), nullptr);
    node = child;
    at = slash + 1;
  }
  return node;
}

std::optional<std::string> XmlTree::Get(const std::string& path) const {
  xmlNode* node = Find(path, false);
  if (!node) return std::nullopt;
  xmlChar* content = xmlNodeGetContent(node);
  const std::string text = Plain(content);
  xmlFree(content);
  return text;
}

bool XmlTree::Set(const std::string& path, const std::string& text) {
  xmlNode* node = Find(path, true);
  if (!node) return false;
  // The new text is appended, so the old content must go first, child elements included.
  xmlNodeSetContent(node, nullptr);
  xmlNodeAddContent(node, Xml(text));  // takes the text as it is, "&" and all
  return true;
}

void XmlTree::Remove(const std::string& path) {
  if (xmlNode* node = Find(path, false)) {
    // xmlFreeNode doesn't detach the node from its parent and siblings, so unlinking comes first.
    xmlUnlinkNode(node);
    xmlFreeNode(node);
  }
}

}  // namespace geodb
