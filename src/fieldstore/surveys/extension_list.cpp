/*
 * Creates, reads, writes and ends the extension objects of a list. Load empties the list,
 * recreates each extension from its class id and lets it read its own data; at the first that
 * fails, the rest of the stream is kept as raw bytes in unread_, with the number of extensions in
 * it in unreadCount_. Save writes the live entries and then those bytes, so that data of a missing
 * class survives loading and saving. Save doesn't ask CanBeSaved itself, so the caller has to do
 * that first.
 */
#include "fieldstore/surveys/extension_list.h"

#include <algorithm>

#include "com/answer.h"
#include "com/module.h"
#include "com/stream.h"
#include "common/stream_items.h"

namespace fieldstore {

CLSID ClassOfText(std::u16string_view text) {
  CLSID clsid;
  com::CLSIDFromText(text, &clsid);
  return clsid;
}

bool ExtensionList::LoadEntry(IStream* stored, Entry* entry) {
  com::String text;
  if (FAILED(common::ReadBSTRFromStream(stored, &text))) return false;
  entry->clsid = ClassOfText(text);
  if (entry->clsid == GUID_NULL || FAILED(com::CreateObject(entry->clsid, &entry->extension))) return false;
  const com::Ref<IPersistStream> persist = entry->extension.As<IPersistStream>();
  return persist && SUCCEEDED(persist->Load(stored));
}

HRESULT ExtensionList::Load(IStream* stored, ISurveyHelper* helper) {
  int32_t count = 0;
  uint64_t start = 0;
  Shutdown();
  // The caller may have read this stream already, as Survey does with ReadAll, so its position
  // can't be relied on.
  RETURN_IF_FAILED(stored->Seek(0, STREAM_SEEK_SET, nullptr));
  if (com::BytesLeft(stored) < sizeof count) return S_OK;
  RETURN_IF_FAILED(com::ReadValue(stored, &count));
  for (int32_t i = 0; i < count; ++i) {
    Entry entry;
    RETURN_IF_FAILED(stored->Seek(0, STREAM_SEEK_CUR, &start));
    if (LoadEntry(stored, &entry)) {
      entries_.push_back(std::move(entry));
      continue;
    }
    // The failed attempt may have consumed part of the entry, so the rest is kept from its
    // beginning, class id included. With a count of 5 and a failure at i = 2, two entries are live
    // and unreadCount_ is 3; Save then writes 2 + 3 = 5.
    RETURN_IF_FAILED(stored->Seek(static_cast<int64_t>(start), STREAM_SEEK_SET, nullptr));
    unread_.resize(com::BytesLeft(stored));
    unreadCount_ = count - i;
    RETURN_IF_FAILED(com::ReadExact(stored, unread_.data(), unread_.size()));
    break;
  }
  // Now that all is read, they may store the survey.
  const std::vector<Entry> loaded = entries_;
  // Init may lead to Add on this list, which would invalidate a loop over entries_ itself; hence
  // the copy.
  for (const Entry& entry : loaded) entry.extension->Init(helper);
  return S_OK;
}

bool ExtensionList::CanBeSaved() const {
  // Looks for each class id in the byte form in which it is written to a stream.
  return std::ranges::none_of(entries_, [&](const Entry& entry) {
    const com::Ref<IStream> stream = com::NewMemoryStream();
    std::vector<std::byte> name;
    com::ThrowIfFailed(common::WriteBSTRToStream(stream, com::GuidText(entry.clsid)));
    com::ThrowIfFailed(com::ReadAll(stream, &name));
    return !std::ranges::search(unread_, name).empty();
  });
}

HRESULT ExtensionList::Save(IStream* stream) {
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(entries_.size()) + unreadCount_));
  for (const Entry& entry : entries_) {
    const com::Ref<IPersistStream> persist = entry.extension.As<IPersistStream>();
    CLSID clsid;
    if (!persist) return E_UNEXPECTED;
    RETURN_IF_FAILED(persist->GetClassID(&clsid));
    RETURN_IF_FAILED(common::WriteBSTRToStream(stream, com::GuidText(clsid)));
    RETURN_IF_FAILED(persist->Save(stream, true));
  }
  return com::WriteExact(stream, unread_.data(), unread_.size());
}

HRESULT ExtensionList::Add(std::u16string_view classText, ISurveyHelper* helper, bool toSave) {
  const CLSID clsid = ClassOfText(classText);
  com::Ref<ISurveyExtension> extension;
  if (clsid == GUID_NULL || Find(clsid) || FAILED(com::CreateObject(clsid, &extension))) return S_OK;
  if (toSave && !extension.As<IPersistStream>()) return S_OK;
  if (helper) extension->Init(helper);
  return com::Guard([&] { entries_.push_back({clsid, std::move(extension)}); });
}

void ExtensionList::Shutdown() {
  unread_.clear();
  unreadCount_ = 0;
  // The list is empty before the first extension ends, so a call back into it finds nothing and
  // can't disturb the loop.
  const std::vector<Entry> entries = std::exchange(entries_, {});
  for (const Entry& entry : entries) entry.extension->Shutdown();
}

HRESULT ExtensionList::Count(int32_t* count) const { return com::Answer(entries_.size(), count); }

HRESULT ExtensionList::At(int32_t index, ISurveyExtension** extension) const {
  if (!extension) return E_POINTER;
  *extension = nullptr;
  if (index < 0 || static_cast<std::size_t>(index) >= entries_.size()) return E_INVALIDARG;
  return entries_[index].extension.CopyTo(extension);
}

ISurveyExtension* ExtensionList::Find(const CLSID& clsid) const {
  for (const Entry& entry : entries_) {
    if (entry.clsid == clsid) return entry.extension;
  }
  return nullptr;
}

}  // namespace fieldstore
