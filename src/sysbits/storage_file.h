// One file that holds a tree of named storages and streams, as a diary of its changes, little-endian:
//
//   8 bytes "BWSTORE1" | entries
//   entry: u32 size of the body | u32 the same with all bits turned | u32 CRC-32 of the body | body
//   body:  u8 kind | u32 element | rest by kind:
//     1 storage added   u32 parent | name in UTF-8      element 0 is the file's own storage, never added
//     2 stream added    the same
//     3 removed         with all that it holds
//     4 written         u64 position, at most the stream's size | bytes
//     5 cut             u64 size
//
// A change is in the file when its function returns. A last entry that was cut off by a crash doesn't count;
// any other damage is refused. A file that consists mostly of the past is written anew when it is opened to
// write.
#pragma once

#include <map>
#include <string>

#include "os/files.h"

namespace sysbits {

class StorageFile {
 public:
  struct Element {
    uint32_t parent = 0;
    bool stream = false;
    std::u16string name;
    std::string content;
    bool open = false;  // somebody has it; not stored
  };
  using Elements = std::map<uint32_t, Element>;  // a parent's number is below those of its children

  os::Status Create(const os::Path& path);
  os::Status Open(const os::Path& path, bool writable);

  const Elements& elements() const { return elements_; }
  Element* Get(uint32_t element);                                  // null: there is none (any more)
  uint32_t Find(uint32_t parent, std::u16string_view name) const;  // 0: there is none; case counts

  os::Status Add(uint32_t parent, std::u16string_view name, bool stream, uint32_t* element);
  os::Status Remove(uint32_t element);
  os::Status Write(uint32_t element, uint64_t position, std::string_view bytes);  // a gap holds zeros
  os::Status Resize(uint32_t element, uint64_t size);

 private:
  os::Status Replay(std::string_view entries, std::size_t* valid);
  bool Apply(std::string_view body);
  os::Status Append(const std::string& body);
  std::string Rewritten() const;
  os::Status Damaged() const;

  os::Path path_;
  os::File file_;
  Elements elements_;
  uint32_t last_ = 0;
};

}  // namespace sysbits
