/*
 * Declares the COM object that builds an XML document in memory and writes it to a file on
 * request.
 */
#pragma once

#include "com/object.h"
#include "idl/reporter.h"
#include "xml/objects.h"

namespace reporter {

class XmlBuilder final : public com::Object<XmlBuilder, IXmlBuilder> {
 public:
  HRESULT get_Document(IUnknown** XMLDoc) override;
  HRESULT Init(BSTR Version, BSTR XSLFile) override;
  HRESULT AddElement(IUnknown* Parent, BSTR ElName, VARIANT* ElValue, BSTR* AttrNames, VARIANT* AttrValues,
                     int32_t AttrSize, IUnknown** Element) override;
  HRESULT Save(BSTR XMLFile) override;

 private:
  // Lives as long as the object; AddElement compares parents with its tree.
  xml::Document document_;
};

}  // namespace reporter
