// XML documents in memory. Nodes are light values: each holds its document, so a node can be used as long as
// anybody has it, also after `Remove`. What was removed is freed with the document.
//
// Names match without their namespace or prefix. Text is whatever XML can hold; other characters become
// U+FFFD.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "os/paths.h"
#include "os/status.h"
#include "xml/export.h"

struct _xmlNode;

namespace xml {

struct Tree;
class Document;

class XML_EXPORT Node {
 public:
  Node() = default;
  Node(std::shared_ptr<Tree> tree, _xmlNode* node) : tree_(std::move(tree)), node_(node) {}
  explicit operator bool() const { return node_ != nullptr; }
  friend bool operator==(const Node& a, const Node& b) { return a.node_ == b.node_; }

  Document document() const;
  std::u16string Name() const;
  std::u16string Namespace() const;
  std::u16string Text() const;  // of the node and all below it
  void AddText(std::u16string_view text) const;
  std::optional<std::u16string> Attribute(std::u16string_view name) const;
  bool SetAttribute(std::u16string_view name, std::u16string_view value) const;  // false: no name for XML
  std::vector<std::u16string> AttributeNames() const;

  // Elements only, in document order.
  Node Child(std::u16string_view name) const;  // the first, or none
  std::vector<Node> Children() const;
  std::vector<Node> ChildrenWith(std::u16string_view attribute) const;
  std::vector<Node> ChildrenWhere(std::u16string_view attribute, std::u16string_view value) const;
  std::vector<Node> DescendantsWith(std::u16string_view name, std::u16string_view attribute) const;

  Node Copy() const;  // with all below it; stands nowhere yet
  // As the last child. A node of the same document is moved; of one of another document a copy is appended
  // and returned. No node: the child holds this one, or can't stand here.
  Node Append(const Node& child) const;
  void Remove() const;

 private:
  friend class Document;
  std::shared_ptr<Tree> tree_;
  _xmlNode* node_ = nullptr;
};

class XML_EXPORT Document {
 public:
  Document();
  explicit Document(std::shared_ptr<Tree> tree) : tree_(std::move(tree)) {}

  Node AsNode() const;  // what its top element is appended to
  Node Root() const;
  Node CreateElement(std::u16string_view name) const;  // none: no name for XML
  // Heads the file. The target "xml" is no instruction but the declaration: then `data` gives the version.
  bool AddInstruction(std::u16string_view target, std::u16string_view data) const;

  std::string Text() const;  // the file's bytes: UTF-8, no indentation
  os::Status Save(const os::Path& file) const;

  const std::shared_ptr<Tree>& tree() const { return tree_; }

 private:
  std::shared_ptr<Tree> tree_;
};

}  // namespace xml
