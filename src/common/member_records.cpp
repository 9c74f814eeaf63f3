/*
 * Saves the data of an extension's members as records, and hands them back by class when the
 * document is opened. Read takes all records from the stream into `unread_`, and Deliver gives
 * each to its member and drops it once loaded. What stays there, because its member is absent or
 * failed to load it, goes out again with the next Save.
 */
#include "common/member_records.h"

#include <algorithm>

namespace common {

// For each class either the member's new data or its unread record is written. While the member
// isn't dirty the old record wins, as the member never took in that data and saving it would
// overwrite it with defaults; once dirty, its own data replaces the record.
HRESULT MemberRecords::Save(const std::vector<Member>& members, bool clearDirty,
                            std::vector<Record>* records) {
  for (const Member& member : members) {
    const auto stored = member.object.As<IPersistStream>();
    if (!stored) continue;
    const auto unread = std::find_if(unread_.begin(), unread_.end(),
                                     [&](const Record& record) { return record.clsid == member.clsid; });
    if (unread != unread_.end()) {
      if (stored->IsDirty() != S_OK) continue;
      unread_.erase(unread);
    }
    const com::Ref<IStream> data = com::NewMemoryStream();
    RETURN_IF_FAILED(stored->Save(data, clearDirty));
    RETURN_IF_FAILED(com::ReadAll(data, &records->emplace_back(Record{member.clsid, {}}).data));
  }
  // Records that no member has replaced follow unchanged.
  records->insert(records->end(), unread_.begin(), unread_.end());
  return S_OK;
}

HRESULT MemberRecords::Write(IStream* stream, const std::vector<Record>& records) {
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(records.size())));
  for (const Record& record : records) {
    RETURN_IF_FAILED(com::WriteValue(stream, record.clsid));
    RETURN_IF_FAILED(com::WriteValue(stream, static_cast<uint32_t>(record.data.size())));
    RETURN_IF_FAILED(com::WriteExact(stream, record.data.data(), record.data.size()));
  }
  return S_OK;
}

HRESULT MemberRecords::Read(IStream* stream, const Find& find) {
  int32_t count = 0;
  std::vector<Record> records;
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  for (int32_t i = 0; i < count; ++i) {
    Record& record = records.emplace_back();
    uint32_t length = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &record.clsid));
    RETURN_IF_FAILED(com::ReadValue(stream, &length));
    // Checked before the buffer is made, so a damaged length fails instead of asking for up to 4
    // GB.
    if (length > com::BytesLeft(stream)) return E_FAIL;
    record.data.resize(length);
    RETURN_IF_FAILED(com::ReadExact(stream, record.data.data(), length));
  }
  // Replaced only after the whole stream was read; a failure before this leaves the earlier
  // records as they were.
  unread_ = std::move(records);
  return Deliver(find);
}

// May be called repeatedly, as members start: a record without a member stays and is no error. A
// record that fails to load stays too, and the last such failure is returned.
HRESULT MemberRecords::Deliver(const Find& find) {
  HRESULT result = S_OK;
  std::erase_if(unread_, [&](const Record& record) {
    const com::Ref<IPersistStream> member = find(record.clsid);
    if (!member) return false;
    const HRESULT loaded = member->Load(com::NewMemoryStream(record.data));
    if (FAILED(loaded)) result = loaded;
    return SUCCEEDED(loaded);
  });
  return result;
}

bool MemberRecords::IsDirty(const std::vector<Member>& members) {
  return std::any_of(members.begin(), members.end(), [](const Member& member) {
    const auto stored = member.object.As<IPersistStream>();
    return stored && stored->IsDirty() == S_OK;
  });
}

// A record's head takes 20 bytes, so one member of 100 bytes gives 4 + 20 + 100 = 124. A member
// with an unread record is counted twice though Save writes one of the two, so the sum may be too
// high.
uint64_t MemberRecords::SizeMax(const std::vector<Member>& members) const {
  constexpr uint64_t kHead = sizeof(CLSID) + sizeof(uint32_t);
  uint64_t size = sizeof(int32_t);
  for (const Member& member : members) {
    const auto stored = member.object.As<IPersistStream>();
    uint64_t own = 0;
    if (stored) size += kHead + (SUCCEEDED(stored->GetSizeMax(&own)) ? own : 0);
  }
  for (const Record& record : unread_) size += kHead + record.data.size();
  return size;
}

}  // namespace common
