// What the members of an extension keep in the document that the extension is saved with:
//
//   records   i32 count | record ...
//   record    16 bytes class | u32 length | data of the member
//
// Data of a member that isn't running, or can't read it, is kept and written again until the member has
// something new to say.
#pragma once

#include <functional>
#include <vector>

#include "com/stream.h"

namespace common {

struct Member {
  CLSID clsid;
  com::Ref<IUnknown> object;  // takes part if it answers IPersistStream
};

class MemberRecords {
 public:
  struct Record {
    CLSID clsid;
    std::vector<std::byte> data;
  };
  HRESULT Save(const std::vector<Member>& members, bool clearDirty, std::vector<Record>* records);
  static HRESULT Write(IStream* stream, const std::vector<Record>& records);

  // One member's failure doesn't keep the others from their data; it is the result.
  using Find = std::function<com::Ref<IPersistStream>(const CLSID&)>;
  HRESULT Read(IStream* stream, const Find& find);
  HRESULT Deliver(const Find& find);  // what came before its member was running
  void Forget() { unread_.clear(); }  // the document is closed

  static bool IsDirty(const std::vector<Member>& members);
  uint64_t SizeMax(const std::vector<Member>& members) const;

 private:
  std::vector<Record> unread_;
};

}  // namespace common
