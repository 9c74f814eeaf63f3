#include "fieldstore/extension_list.h"

#include "com/module.h"
#include "com/stream.h"
#include "common/stream_items.h"

CLSID ClassOfText(std::u16string_view text) {
  CLSID clsid = GUID_NULL;
  if (text.find(u'.') == text.npos) {
    if (!com::ParseGuid(text, &clsid)) return GUID_NULL;
  } else if (FAILED(com::CLSIDFromProgID(text, &clsid))) {
    return GUID_NULL;
  }
  return clsid;
}

HRESULT ExtensionList::Load(IStream* stored, ISurveyHelper* helper) {
  int32_t count = 0;
  RETURN_IF_FAILED(stored->Seek(0, STREAM_SEEK_SET, nullptr));
  RETURN_IF_FAILED(com::ReadValue(stored, &count));
  for (int32_t i = 0; i < count && !incomplete_; ++i) {
    com::String text;
    com::Ref<ISurveyExtension> extension;
    incomplete_ = true;
    if (FAILED(common::ReadBSTRFromStream(stored, &text))) break;
    const CLSID clsid = ClassOfText(text);
    if (clsid == GUID_NULL || FAILED(com::CreateObject(clsid, &extension))) break;
    const com::Ref<IPersistStream> persist = extension.As<IPersistStream>();
    if (!persist) break;
    incomplete_ = FAILED(persist->Load(stored));
    extension->Init(helper);
    entries_.push_back({clsid, std::move(extension)});
  }
  return S_OK;
}

HRESULT ExtensionList::Save(IStream* stream) {
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(entries_.size())));
  for (const Entry& entry : entries_) {
    const com::Ref<IPersistStream> persist = entry.extension.As<IPersistStream>();
    CLSID clsid;
    if (!persist) return E_UNEXPECTED;
    RETURN_IF_FAILED(persist->GetClassID(&clsid));
    RETURN_IF_FAILED(common::WriteBSTRToStream(stream, com::GuidText(clsid)));
    RETURN_IF_FAILED(persist->Save(stream, true));
  }
  return S_OK;
}

HRESULT ExtensionList::Add(std::u16string_view classText, ISurveyHelper* helper) {
  const CLSID clsid = ClassOfText(classText);
  com::Ref<ISurveyExtension> extension;
  if (clsid == GUID_NULL || Find(clsid) || FAILED(com::CreateObject(clsid, &extension))) return S_OK;
  if (helper) extension->Init(helper);
  return com::Guard([&] { entries_.push_back({clsid, std::move(extension)}); });
}

void ExtensionList::Shutdown() {
  const std::vector<Entry> entries = std::exchange(entries_, {});
  for (const Entry& entry : entries) entry.extension->Shutdown();
}

HRESULT ExtensionList::Count(int32_t* count) const {
  if (!count) return E_POINTER;
  *count = static_cast<int32_t>(entries_.size());
  return S_OK;
}

HRESULT ExtensionList::At(int32_t index, ISurveyExtension** extension) const {
  if (!extension) return E_POINTER;
  *extension = nullptr;
  if (index < 0 || static_cast<std::size_t>(index) >= entries_.size()) return E_INVALIDARG;
  return entries_[static_cast<std::size_t>(index)].extension.CopyTo(extension);
}

ISurveyExtension* ExtensionList::Find(const CLSID& clsid) const {
  for (const Entry& entry : entries_) {
    if (entry.clsid == clsid) return entry.extension;
  }
  return nullptr;
}
