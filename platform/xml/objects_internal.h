/*
 * Defines the COM objects that stand for a node and a document. Both also answer `ICore`, through
 * which `CoreOf` gets back the core value inside.
 */
#pragma once

#include "com/object.h"
#include "xml/objects.h"

namespace xml {

// Only this library's objects answer it.
struct ICore : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5E0C9A1D-63F7-4B52-8A0E-D4B17C2F9E68}"_guid;
  virtual Node core() const = 0;
};

class XmlNode final : public com::Object<XmlNode, IXmlNode, ICore> {
 public:
  HRESULT FinalConstruct(const Node& node) {
    node_ = node;
    return S_OK;
  }
  HRESULT AppendChild(IXmlNode* Child) override;
  Node core() const override { return node_; }

 private:
  Node node_;
};

class XmlDocument final : public com::Object<XmlDocument, IXmlDocument, ICore> {
 public:
  // For a client that creates the object by CLSID: it starts with a new, empty document.
  HRESULT FinalConstruct() { return S_OK; }
  // For `ObjectOf`: the object shares the tree of the given document.
  HRESULT FinalConstruct(const Document& document) {
    document_ = document;
    return S_OK;
  }
  HRESULT AppendChild(IXmlNode* Child) override;
  HRESULT CreateElement(BSTR Name, IXmlNode** Element) override;
  Node core() const override { return document_.AsNode(); }

 private:
  Document document_;
};

}  // namespace xml
