// What documents share with each other inside this room. Needs libxml2.
#pragma once

#include <libxml/tree.h>

#include <string>
#include <string_view>
#include <unordered_set>

#include "xml/core/document.h"

namespace xml {

struct Tree {
  explicit Tree(xmlDoc* document) : document(document) {}
  Tree(const Tree&) = delete;
  ~Tree();
  xmlDoc* document;
  std::unordered_set<xmlNode*> loose;  // roots of what stands nowhere
  std::vector<xmlNs*> namespaces;      // no longer declared, but nodes may name them
};

inline const xmlChar* Xml(const std::string& text) { return reinterpret_cast<const xmlChar*>(text.c_str()); }
inline std::string_view Plain(const xmlChar* text) {
  return text ? reinterpret_cast<const char*>(text) : std::string_view();
}

// A file without anything from elsewhere: no network, no external entities. Null, with libxml2's first
// complaint, when it is no XML. The caller frees it. Documents of one transformation share a dictionary,
// since they take texts from each other without copying them.
xmlDoc* Parse(const os::Path& file, int options, std::u16string* why, xmlDict* dictionary = nullptr);

}  // namespace xml
