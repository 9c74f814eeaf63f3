#include "sysbits/storage_file.h"

#include <cstring>

#include "os/text.h"
#include "sysbits/system.h"

namespace sysbits {

namespace {

constexpr std::string_view kMagic = "BWSTORE1";
constexpr uint32_t kFileCorrupt = 1392;
constexpr std::size_t kLargestWrite = 1 << 20;  // in one entry
constexpr std::size_t kPastAllowed = 1 << 16;

enum Kind : uint8_t { kStorageAdded = 1, kStreamAdded, kRemoved, kWritten, kCut };

template <class T>
void Put(std::string* bytes, T value) {
  bytes->append(reinterpret_cast<const char*>(&value), sizeof value);
}

template <class T>
bool Take(std::string_view* bytes, T* value) {
  if (bytes->size() < sizeof *value) return false;
  std::memcpy(value, bytes->data(), sizeof *value);
  bytes->remove_prefix(sizeof *value);
  return true;
}

std::string Body(Kind kind, uint32_t element) {
  std::string body;
  Put(&body, kind);
  Put(&body, element);
  return body;
}

std::string Added(uint32_t element, const StorageFile::Element& data) {
  std::string body = Body(data.stream ? kStreamAdded : kStorageAdded, element);
  Put(&body, data.parent);
  return body += os::ToUtf8(data.name);
}

std::string Written(uint32_t element, uint64_t position, std::string_view bytes) {
  std::string body = Body(kWritten, element);
  Put(&body, position);
  return body += bytes;
}

std::string Entry(const std::string& body) {
  std::string entry;
  const auto size = static_cast<uint32_t>(body.size());
  Put(&entry, size);
  Put(&entry, ~size);
  Put(&entry, Vz32Crc(body));
  return entry += body;
}

std::span<const uint8_t> Bytes(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

}  // namespace

os::Status StorageFile::Damaged() const {
  return {kFileCorrupt, u"'" + path_.text() + u"' is damaged or no storage file."};
}

os::Status StorageFile::Create(const os::Path& path) {
  path_ = path;
  if (auto status = file_.Open(path, os::Access::ReadWrite, os::OpenMode::CreateAlways); !status.ok()) {
    return status;
  }
  return file_.Write(Bytes(kMagic));
}

os::Status StorageFile::Open(const os::Path& path, bool writable) {
  path_ = path;
  const os::Access access = writable ? os::Access::ReadWrite : os::Access::Read;
  if (auto status = file_.Open(path, access); !status.ok()) return status;
  std::string bytes(file_.Size(), '\0');
  std::size_t read = 0, valid = 0;
  auto status = file_.Read({reinterpret_cast<uint8_t*>(bytes.data()), bytes.size()}, &read);
  if (!status.ok()) return status;
  bytes.resize(read);
  if (!bytes.starts_with(kMagic)) return Damaged();
  status = Replay(std::string_view(bytes).substr(kMagic.size()), &valid);
  if (!status.ok() || !writable) return status;
  valid += kMagic.size();

  const std::string fresh = Rewritten();
  if (valid > 2 * fresh.size() + kPastAllowed) {
    file_.Close();
    if (status = os::ReplaceFile(path, fresh); !status.ok()) return status;
    if (status = file_.Open(path, access); !status.ok()) return status;
    valid = fresh.size();
  }
  if (status = file_.Truncate(valid); !status.ok()) return status;
  return file_.Seek(valid);
}

os::Status StorageFile::Replay(std::string_view entries, std::size_t* valid) {
  const std::size_t all = entries.size();
  while (true) {
    *valid = all - entries.size();
    uint32_t size = 0, turned = 0, crc = 0;
    if (!Take(&entries, &size) || !Take(&entries, &turned)) return {};
    if (turned != ~size) return Damaged();
    if (!Take(&entries, &crc) || size > entries.size()) return {};
    const std::string_view body = entries.substr(0, size);
    entries.remove_prefix(size);
    if (Vz32Crc(body) != crc) return entries.empty() ? os::Status() : Damaged();
    if (!Apply(body)) return Damaged();
  }
}

// Also how this object itself makes its changes: what is in memory is what the file says.
bool StorageFile::Apply(std::string_view body) {
  uint8_t kind = 0;
  uint32_t element = 0;
  if (!Take(&body, &kind) || !Take(&body, &element)) return false;
  if (kind == kStorageAdded || kind == kStreamAdded) {
    uint32_t parent = 0;
    if (!Take(&body, &parent) || element <= last_) return false;
    if (const Element* holder = Get(parent); parent != 0 && (!holder || holder->stream)) return false;
    elements_[element] = {.parent = parent, .stream = kind == kStreamAdded, .name = os::FromUtf8(body)};
    last_ = element;
    return true;
  }
  Element* data = Get(element);
  if (!data) return false;
  if (kind == kRemoved) {
    elements_.erase(element);
    std::erase_if(elements_, [&](const auto& item) {  // children come after their parents
      return item.second.parent != 0 && !elements_.contains(item.second.parent);
    });
    return true;
  }
  uint64_t position = 0;
  if (!data->stream || !Take(&body, &position) || position > data->content.size()) return false;
  if (kind == kCut) {
    data->content.resize(position);
  } else if (kind == kWritten) {
    data->content.replace(position, std::min(body.size(), data->content.size() - position), body);
  } else {
    return false;
  }
  return true;
}

os::Status StorageFile::Append(const std::string& body) {
  const uint64_t end = file_.Position();
  if (auto status = file_.Write(Bytes(Entry(body))); !status.ok()) {
    (void)file_.Truncate(end);  // a part of an entry would hide all later ones
    (void)file_.Seek(end);
    return status;
  }
  return Apply(body) ? os::Status() : Damaged();
}

std::string StorageFile::Rewritten() const {
  std::string bytes(kMagic);
  for (const auto& [number, data] : elements_) {
    bytes += Entry(Added(number, data));
    for (std::size_t at = 0; at < data.content.size(); at += kLargestWrite) {
      bytes += Entry(Written(number, at, std::string_view(data.content).substr(at, kLargestWrite)));
    }
  }
  return bytes;
}

StorageFile::Element* StorageFile::Get(uint32_t element) {
  const auto found = elements_.find(element);
  return found == elements_.end() ? nullptr : &found->second;
}

uint32_t StorageFile::Find(uint32_t parent, std::u16string_view name) const {
  for (const auto& [number, data] : elements_) {
    if (data.parent == parent && data.name == name) return number;
  }
  return 0;
}

os::Status StorageFile::Add(uint32_t parent, std::u16string_view name, bool stream, uint32_t* element) {
  *element = last_ + 1;
  return Append(Added(*element, {.parent = parent, .stream = stream, .name = std::u16string(name)}));
}

os::Status StorageFile::Remove(uint32_t element) { return Append(Body(kRemoved, element)); }

os::Status StorageFile::Write(uint32_t element, uint64_t position, std::string_view bytes) {
  const Element* data = Get(element);
  if (data && position > data->content.size()) {
    if (auto status = Resize(element, position); !status.ok()) return status;
  }
  for (std::size_t at = 0; at < bytes.size(); at += kLargestWrite) {
    if (auto status = Append(Written(element, position + at, bytes.substr(at, kLargestWrite)));
        !status.ok()) {
      return status;
    }
  }
  return {};
}

os::Status StorageFile::Resize(uint32_t element, uint64_t size) {
  const Element* data = Get(element);
  if (data && size > data->content.size()) {
    const std::string zeros(size - data->content.size(), '\0');
    return Write(element, data->content.size(), zeros);
  }
  std::string body = Body(kCut, element);
  Put(&body, size);
  return Append(body);
}

}  // namespace sysbits
