/*
 * Writes a report's document through the XML builder and numbers its elements. Begin has to come
 * first, as it makes the builder, the document and the root under which the rest hangs. Group::Add
 * decides whether a child is written and counts its Id; Document::Add then makes the element.
 */
#include "reports/document.h"

#include "com/module.h"
#include "common/values/values.h"

namespace reports {

HRESULT Document::Begin(bool addEmptyTags) {
  addEmptyTags_ = addEmptyTags;
  com::Ref<IUnknown> document;
  RETURN_IF_FAILED(com::CreateObject(CLSID_XmlBuilder, &builder_));
  RETURN_IF_FAILED(builder_->Init(com::String(u"1.0").get(), nullptr));
  RETURN_IF_FAILED(builder_->get_Document(document.Out()));
  document_ = document.As<IXmlDocument>();
  if (!document_) return E_FAIL;
  com::Ref<IUnknown> root;
  RETURN_IF_FAILED(
      builder_->AddElement(document_, com::String(u"Root").get(), nullptr, nullptr, nullptr, -1, root.Out()));
  root_ = root.As<IXmlNode>();
  return root_ ? S_OK : E_FAIL;
}

com::Ref<IXmlNode> Document::CreateElement(std::u16string_view name) const {
  com::Ref<IXmlNode> element;
  com::ThrowIfFailed(document_->CreateElement(com::String(name).get(), element.Out()));
  return element;
}

com::Ref<IXmlNode> Document::Add(IUnknown* parent, int32_t id, std::u16string_view name, const VARIANT& value,
                                 bool exceeds) {
  const com::String idName(u"Id"), exceedsName(u"Exceeds");
  BSTR names[] = {idName.get(), exceedsName.get()};
  // Both attributes are laid out, and the count passed below, 1 or 2, decides whether Exceeds is
  // written. The text is a copy because the builder may convert it in place.
  com::Variant attributes[] = {com::Variant(id), com::Variant(1)}, text(value);
  com::Ref<IUnknown> element;
  // A group whose own element couldn't be made passes null here, so its children are dropped
  // without an error.
  if (!parent || FAILED(builder_->AddElement(parent, com::String(name).get(), &text, names, attributes,
                                             exceeds ? 2 : 1, element.Out())))
    return nullptr;
  return element.As<IXmlNode>();
}

void Group::Add(std::u16string_view name, const VARIANT& value, Write when, bool exceeds) {
  // Taken before the decision to write: in group 9000 the second child is 9002 even if the first
  // was left out.
  const int32_t id = next_++;
  // VT_EMPTY is left out with kIfPresent but written with kUnlessNull; VT_NULL is left out with
  // both.
  const bool missing = when == Write::kIfPresent ? common::IsMissing(value)
                                                 : when == Write::kUnlessNull && value.vt == VT_NULL;
  if (!missing || document_.addsEmptyTags()) document_.Add(element(), id, name, value, exceeds);
}

}  // namespace reports
