/*
 * Carries calls on COM objects over to the core nodes and documents, and wraps core values into
 * such objects. `com::Guard` runs the bodies that do the work.
 */
#include "xml/objects.h"

#include "com/object.h"
#include "com/text.h"
#include "xml/objects_internal.h"

namespace xml {

HRESULT AppendTo(const Node& parent, IXmlNode* child) {
  const Node core = CoreOf(child);
  // `Node::Append` would append a copy of a foreign node, and the caller's object would go on
  // standing for the original; so foreign nodes are refused.
  if (!core || core.document().tree() != parent.document().tree()) return E_INVALIDARG;
  return parent.Append(core) ? S_OK : E_FAIL;
}

HRESULT XmlNode::AppendChild(IXmlNode* Child) {
  return com::Guard([&] { return AppendTo(node_, Child); });
}

HRESULT XmlDocument::AppendChild(IXmlNode* Child) {
  return com::Guard([&] { return AppendTo(core(), Child); });
}

HRESULT XmlDocument::CreateElement(BSTR Name, IXmlNode** Element) {
  if (!Element) return E_POINTER;
  *Element = nullptr;
  return com::Guard([&]() -> HRESULT {
    const Node element = document_.CreateElement(com::View(Name));
    // A name that XML doesn't allow gives no element, hence the failure.
    return element ? ObjectOf(element).CopyTo(Element) : E_FAIL;
  });
}

Node CoreOf(IUnknown* object) {
  const auto holder = com::Query<ICore>(object);
  return holder ? holder->core() : Node();
}

com::Ref<IXmlNode> ObjectOf(const Node& node) { return com::Make<XmlNode>(node); }
com::Ref<IXmlDocument> ObjectOf(const Document& document) { return com::Make<XmlDocument>(document); }

}  // namespace xml
