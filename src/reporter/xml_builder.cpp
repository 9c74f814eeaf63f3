/*
 * Builds an XML tree behind a COM interface: instructions first, then elements under parents of
 * the same tree, then the file. The methods share one document_. Nodes go out to callers as COM
 * objects, and AddElement turns them back into tree nodes when they return as parents.
 */
#include "reporter/xml_builder.h"

#include "com/variant.h"
#include "common/values/filled_text.h"
#include "reporter/resource_ids.h"

namespace reporter {
namespace {

// Numbers are written for programs: the user's digits and separators are for element texts.
void SetAttribute(const xml::Node& element, BSTR name, const VARIANT& value) {
  com::Variant text(value);
  // A value without a text form leaves its attribute out; the element is still made.
  if (SUCCEEDED(text.ChangeType(VT_BSTR, 0, com::Wording::kInvariant)))
    element.SetAttribute(com::View(name), text.Text());
}

}  // namespace

HRESULT XmlBuilder::get_Document(IUnknown** XMLDoc) {
  if (!XMLDoc) return E_POINTER;
  *XMLDoc = nullptr;
  return com::Guard([&] { return xml::ObjectOf(document_).As<IUnknown>().CopyTo(XMLDoc); });
}

HRESULT XmlBuilder::Init(BSTR Version, BSTR XSLFile) {
  return com::Guard([&]() -> HRESULT {
    const std::u16string_view version = com::View(Version), sheet = com::View(XSLFile);
    if (!document_.AddInstruction(u"xml",
                                  common::FilledText(IDS_XML_VERSION, {version.empty() ? u"1.0" : version})))
      return E_FAIL;
    if (sheet.empty()) return S_OK;
    return document_.AddInstruction(u"xml-stylesheet", common::FilledText(IDS_XML_STYLE_SHEET, {sheet}))
               ? S_OK
               : E_FAIL;
  });
}

HRESULT XmlBuilder::AddElement(IUnknown* Parent, BSTR ElName, VARIANT* ElValue, BSTR* AttrNames,
                               VARIANT* AttrValues, int32_t AttrSize, IUnknown** Element) {
  if (!Parent || com::View(ElName).empty()) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const xml::Node parent = xml::CoreOf(Parent);
    // The new element is created in this document's tree, so a parent from another tree is refused
    // before anything is made.
    if (!parent || parent.document().tree() != document_.tree()) return E_INVALIDARG;
    const xml::Node element = document_.CreateElement(com::View(ElName));
    if (!element) return E_FAIL;
    // The conversion works in place: afterwards the caller's variant holds the text. Empty, null
    // and inconvertible values give an element without text, not an error.
    if (ElValue && ElValue->vt != VT_EMPTY && ElValue->vt != VT_NULL &&
        (ElValue->vt == VT_BSTR || SUCCEEDED(com::ChangeType(ElValue, ElValue, VT_BSTR)))) {
      const std::u16string_view text = com::View(ElValue->bstrVal);
      if (!text.empty()) element.AddText(text);
    }
    // Null arrays or a size below 1 give no attributes.
    for (int32_t i = 0; AttrNames && AttrValues && i < AttrSize; ++i)
      SetAttribute(element, AttrNames[i], AttrValues[i]);
    // Appended last, so the element enters the tree with its text and attributes already in it.
    if (!parent.Append(element)) return E_FAIL;
    return Element ? xml::ObjectOf(element).As<IUnknown>().CopyTo(Element) : S_OK;
  });
}

HRESULT XmlBuilder::Save(BSTR XMLFile) {
  if (com::View(XMLFile).empty()) return E_INVALIDARG;
  return com::Guard([&] { return com::ResultOf(document_.Save(com::View(XMLFile))); });
}

}  // namespace reporter
