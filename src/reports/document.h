// The document of a report while it is written.
//
//   <Root>
//     <Result Id="9000">                Group result(document, document.root(), 9000, u"Result");
//       <Easting Id="9001">10.5</...>   result.Add(u"Easting", text);
//       <Orientation Id="9004"/>        result.Skip(2);  result.Add(u"Orientation", text);
//       <StdDev Id="9005" Exceeds="1">  result.Add(u"StdDev", text, Write::kAlways, true);
//
// An Id tells which element it is, whatever stands before it: each possible child takes a number, also when
// it isn't written. `Exceeds` tells what is beyond its limit: the rounded texts may be equal.
#pragma once

#include "com/variant.h"
#include "idl/host_xml.h"
#include "idl/reporter.h"

namespace reports {

// Missing is VT_EMPTY or VT_NULL; a conversion that finds an empty value leaves an empty text.
enum class Write {
  kAlways,
  kIfPresent,   // there is a value
  kUnlessNull,  // an empty one counts as well
};

class Document {
 public:
  // With `addEmptyTags` missing values have elements, too.
  HRESULT Begin(bool addEmptyTags);
  IXmlNode* root() const { return root_.get(); }
  com::Ref<IUnknown> whole() const { return document_; }
  bool addsEmptyTags() const { return addEmptyTags_; }

  // An element that stands nowhere yet and has no Id.
  com::Ref<IXmlNode> CreateElement(std::u16string_view name) const;
  // Null when the name is none for XML, as users' fields may have.
  com::Ref<IXmlNode> Add(IUnknown* parent, int32_t id, std::u16string_view name,
                         const VARIANT& value = VARIANT(), bool exceeds = false);

 private:
  com::Ref<IXmlBuilder> builder_;
  com::Ref<IXmlDocument> document_;
  com::Ref<IXmlNode> root_;
  bool addEmptyTags_ = false;
};

// An element and its children.
class Group {
 public:
  Group(Document& document, IUnknown* parent, int32_t id, std::u16string_view name)
      : document_(document), element_(document.Add(parent, id, name)), next_(id + 1) {}

  IXmlNode* element() const { return element_.get(); }
  void Add(std::u16string_view name, const VARIANT& value = VARIANT(), Write when = Write::kAlways,
           bool exceeds = false);
  void Skip(int32_t children) { next_ += children; }

 private:
  Document& document_;
  com::Ref<IXmlNode> element_;
  int32_t next_;
};

}  // namespace reports
