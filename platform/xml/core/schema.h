// The types of a document's attributes, from a schema that lies beside it and that its default namespace
// names:
//
//   <Styles xmlns="x-schema:ReportStyles.xdr"> ...
//
// The schema is XML-Data Reduced. What counts of it:
//
//   <ElementType name="Header" content="eltOnly" model="closed">
//     <AttributeType name="Visibility" dt:type="enumeration" dt:values="First Every" required="yes"/>
//     <attribute type="Visibility"/>          required="yes" may stand here, too
//     <element type="File"/>                  also within <group>
//   </ElementType>
//   <AttributeType name="Text"/>              for all elements; one inside an element wins
//
// Order and number of children aren't checked.
#pragma once

#include <map>
#include <set>

#include "xml/core/document.h"

namespace xml {

struct AttributeType {
  std::u16string type = u"string";
  std::vector<std::u16string> words;  // of an enumeration
  bool required = false;
};

class XML_EXPORT Schema {
 public:
  // Of a document read from `folder`; a document that names none is valid and its attributes are strings.
  // None: the schema can't be read.
  static std::optional<Schema> Of(const Document& document, const os::Path& folder);

  bool Accepts(const Document& document) const;
  AttributeType TypeOf(const Node& node, std::u16string_view attribute) const;

 private:
  struct Element {
    bool closed = false;
    std::set<std::u16string> children;
    std::map<std::u16string, AttributeType> attributes;
  };
  void Read(const Node& schema);
  bool Accepts(const Node& node) const;

  std::u16string namespace_;  // empty: no schema
  std::map<std::u16string, Element> elements_;
  std::map<std::u16string, AttributeType> attributes_;  // on top, for all elements
};

}  // namespace xml
