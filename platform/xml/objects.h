// Documents and nodes as they cross interfaces (idl/host_xml.h), and the way back to what they stand for.
#pragma once

#include "com/ref.h"
#include "idl/host_xml.h"
#include "xml/core/document.h"

namespace xml {

// The node behind an object of this room, a document's being its AsNode; none for other objects and null.
XML_EXPORT Node CoreOf(IUnknown* object);

XML_EXPORT com::Ref<IXmlNode> ObjectOf(const Node& node);
XML_EXPORT com::Ref<IXmlDocument> ObjectOf(const Document& document);

}  // namespace xml
