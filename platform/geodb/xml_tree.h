// Texts in an XML tree, by paths such as "idinfo/citation/citeinfo/title". A path leads through the first
// child of each name, below the root element "metadata".
#pragma once

#include <memory>
#include <optional>
#include <string>

struct _xmlDoc;
struct _xmlNode;

namespace geodb {

class XmlTree {
 public:
  XmlTree();
  // Nothing for what is no XML. Files and addresses named in it are not read.
  static std::optional<XmlTree> Parse(const std::string& xml);
  std::string Text() const;  // UTF-8, with its declaration

  std::optional<std::string> Get(const std::string& path) const;
  bool Set(const std::string& path, const std::string& text);  // false: the path isn't one
  void Remove(const std::string& path);

 private:
  explicit XmlTree(_xmlDoc* document);
  _xmlNode* Find(const std::string& path, bool make) const;
  std::shared_ptr<_xmlDoc> document_;
};

}  // namespace geodb
