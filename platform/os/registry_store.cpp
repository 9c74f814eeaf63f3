/*
 * Keeps a tree of nodes per root in memory as the picture of a journal file that several processes
 * append to. Of gives out a store together with the process-wide lock. Refresh compares the file
 * with what was last seen, and Load reads it whole or only its new tail, which Apply and
 * ApplyGroup turn into nodes. Write locks the file, refreshes, lets the callback decide, appends
 * one group and refreshes again to take it in. Repair and Compact put a rewritten file in place;
 * other processes notice the new inode and read it whole.
 */
#include "os/registry_store.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "os/descriptor.h"
#include "os/files.h"
#include "os/registry_lines.h"
#include "os/text.h"

namespace os {
namespace {

constexpr std::string_view kHeader = "Benchwise registry 1\n\n";
constexpr std::string_view kVoid = "!\n\n";
constexpr uint64_t kSmall = 1 << 16;  // below this a file's history doesn't matter

struct Stores {
  std::mutex mutex;
  std::string folder;
  std::array<std::unique_ptr<RegistryStore>, 4> stores;
};

// Never destroyed: objects that live until the program's end write their settings then.
Stores& All() {
  static Stores& stores = *new Stores;
  return stores;
}

// The caller holds the mutex. The folder is settled once and kept until SetFolder; a variable that
// is set but empty counts as unset.
std::string FolderLocked(Stores& all) {
  if (all.folder.empty()) {
    const char* wanted = std::getenv("BENCHWISE_REGISTRY");
    const Path folder =
        wanted && *wanted ? Path::FromNative(wanted) : UserDataFolder() / u"benchwise/registry";
    all.folder = folder.Absolute().Native();
  }
  return all.folder;
}

// Counts over all stores and reloads, so that a number never comes again.
uint64_t NextChange() {
  static uint64_t last = 0;
  return ++last;
}

// The first child not below `name` in the order without case. It may be the end or another key, so
// callers compare the name; inserting there keeps the order that the search relies on.
auto Place(const std::vector<std::unique_ptr<RegistryNode>>& children, std::u16string_view name) {
  return std::lower_bound(
      children.begin(), children.end(), name,
      [](const auto& child, std::u16string_view key) { return CompareNoCase(child->name, key) < 0; });
}

void Dump(const RegistryNode& node, const std::u16string& path, std::string& text) {
  // Keys that only hold others come back with those.
  if (!node.values.empty() || (node.children.empty() && !path.empty())) {
    text += KeyLine(path);
    for (const auto& entry : node.values) text += ValueLine(entry.name, entry.value);
    text += '\n';
  }
  for (const auto& child : node.children)
    Dump(*child, path.empty() ? child->name : path + u'\\' + child->name, text);
}

// A file renamed into place has another inode. The old number can't come back meanwhile, as the
// store's open `handle_` keeps the old file alive.
bool SameFile(const struct stat& a, const struct stat& b) {
  return a.st_ino == b.st_ino && a.st_dev == b.st_dev;
}

// Makes a store that holds nothing yet, complete or not at all. One that appeared meanwhile stays.
Status CreateEmpty(const std::string& file) {
  const Path path = Path::FromNative(file);
  if (Status status = CreateFolders(path.Folder()); !status.ok())
    return {ERROR_ACCESS_DENIED, status.message()};
  const Path beside = Path::FromNative(file + "." + std::to_string(::getpid()));
  Status status = WriteFile(beside, kHeader);
  if (status.ok()) status = MoveFile(beside, path, false);
  if (status.ok()) return {};
  (void)DeleteFile(beside);
  // Another process was first: its store serves as well, and Write opens that one in its next
  // round.
  return status.code() == ERROR_ALREADY_EXISTS && FileExists(path) ? Status() : status;
}

}  // namespace

RegistryNode::Entry* RegistryNode::FindValue(std::u16string_view value) {
  const auto found =
      std::find_if(values.begin(), values.end(), [&](auto& entry) { return EqualNoCase(entry.name, value); });
  return found == values.end() ? nullptr : &*found;
}

// ---- the process's stores

RegistryStore::Locked RegistryStore::Of(RegistryRoot root) {
  constexpr const char* kFiles[] = {"/HKEY_CLASSES_ROOT.registry", "/HKEY_CURRENT_USER.registry",
                                    "/HKEY_LOCAL_MACHINE.registry", "/HKEY_USERS.registry"};
  Stores& all = All();
  // The lock goes to the caller with the store. It covers all four roots and isn't recursive, so a
  // callback of Write must not use the reading or writing methods of a RegistryKey.
  std::unique_lock lock(all.mutex);
  const std::size_t number = (root - HKEY_CLASSES_ROOT) & 3;
  auto& store = all.stores[number];
  if (!store) store = std::make_unique<RegistryStore>(FolderLocked(all) + kFiles[number]);
  return {std::move(lock), *store};
}

void RegistryStore::SetFolder(const std::string& folder) {
  Stores& all = All();
  const std::lock_guard lock(all.mutex);
  all.folder = Path::FromNative(folder).Absolute().Native();
  for (auto& store : all.stores) store.reset();
  ::setenv("BENCHWISE_REGISTRY", all.folder.c_str(), 1);
}

RegistryStore::~RegistryStore() {
  if (handle_ >= 0) ::close(handle_);
}

// ---- reading

Status RegistryStore::Refresh() {
  struct stat now {};
  if (::stat(file_.c_str(), &now) != 0) {
    // A file that isn't there is an empty store, not a failure.
    if (errno != ENOENT && errno != ENOTDIR) return Unreadable(errno);
    // Only when something was known: Clear draws a new change number, and doing so at each look
    // would wake watches for nothing.
    if (handle_ >= 0 || !problem_.ok()) Clear();
    return {};
  }
  // The length is enough, since writers only append and rewriting makes another file. A standing
  // problem is repeated without reading again.
  if (handle_ >= 0 && SameFile(now, seen_) && now.st_size == seen_.st_size) return problem_;
  return Load(now);
}

Status RegistryStore::Load(const struct stat& now) {
  // The file only got longer: with 500 bytes applied and 560 there, just the last 60 are read.
  const bool grown =
      handle_ >= 0 && problem_.ok() && !damaged_ && SameFile(now, seen_) && now.st_size > seen_.st_size;
  if (!grown) {
    Clear();
    handle_ = ::open(file_.c_str(), O_RDONLY | O_CLOEXEC);
    if (handle_ < 0) return Unreadable(errno);
  }
  // Taken from the open file, not from `now`, which may describe one that was replaced since.
  if (::fstat(handle_, &seen_) != 0) return Unreadable(errno);
  std::string bytes(static_cast<std::size_t>(seen_.st_size) - applied_, '\0');
  std::size_t read = 0;
  while (read < bytes.size()) {
    const ssize_t got =
        ::pread(handle_, bytes.data() + read, bytes.size() - read, static_cast<off_t>(applied_ + read));
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) return Unreadable(errno);
    if (got == 0) break;
    read += static_cast<std::size_t>(got);
  }
  bytes.resize(read);
  if (Apply(bytes)) return {};
  if (grown) {  // someone else's program changed the file in place: what is known of it counts no longer
    Clear();
    return Load(now);
  }
  Report("line " + std::to_string(lines_ + 1) + " is damaged");
  damaged_ = true;
  // The failed group may have changed part of the tree. So the tree is emptied, and the whole
  // groups before it, the first `applied_` bytes, are applied again.
  bytes.resize(std::exchange(applied_, 0));
  root_ = {};
  root_.changed = NextChange();
  Apply(bytes);  // without the half of a group
  return {};
}

std::string RegistryStore::Report(const std::string& reason) {
  const std::string message = "The registry file '" + file_ + "' can't be read: " + reason;
  if (std::exchange(reported_, message) != message) std::fprintf(stderr, "%s\n", message.c_str());
  return message;
}

Status RegistryStore::Unreadable(int error) {
  return problem_ = Status(ERROR_BADDB, FromUtf8(Report(std::strerror(error))));
}

void RegistryStore::Clear() {
  if (handle_ >= 0) ::close(handle_);
  handle_ = -1;
  applied_ = lines_ = 0;
  damaged_ = false;
  compactAt_ = kSmall;
  problem_ = {};
  root_ = {};
  root_.changed = NextChange();
}

// False means damage. `applied_` then stands behind the last whole group, and `lines_` counts the
// lines before the damaged one.
bool RegistryStore::Apply(std::string_view bytes) {
  if (bytes.empty()) return true;  // also a whole file, as a power failure may leave it
  if (applied_ == 0) {
    if (!bytes.starts_with(kHeader)) return false;
    applied_ = kHeader.size();
    lines_ = 2;
    bytes.remove_prefix(applied_);
  }
  // What follows the last empty line is left unapplied and is read again next time: its writer may
  // still be at work.
  for (std::size_t end; (end = bytes.find("\n\n")) != std::string_view::npos; bytes.remove_prefix(end + 2)) {
    const std::string_view group = bytes.substr(0, end + 1);
    // A group whose last line is "!" is skipped and only its lines are counted: "[Software\Vosk",
    // "!" and the empty line make 3.
    const bool isVoid = group == "!\n" || group.ends_with("\n!\n");
    if (isVoid) {
      lines_ += static_cast<std::size_t>(std::count(group.begin(), group.end(), '\n')) + 1;
    } else if (!ApplyGroup(group)) {
      return false;
    }
    applied_ += end + 2;
  }
  return true;
}

bool RegistryStore::ApplyGroup(std::string_view group) {
  RegistryNode* key = nullptr;
  for (; !group.empty(); ++lines_) {
    const std::size_t end = group.find('\n');
    const std::string_view line = group.substr(0, end);
    group.remove_prefix(end + 1);
    if (line.starts_with("[-")) {
      if (!line.ends_with(']')) return false;
      key = nullptr;  // may be the one that goes
      const std::u16string path = ParseName(line.substr(2, line.size() - 3));
      const std::size_t cut = path.rfind(u'\\');
      // "Software\Vosk" is cut at 8 into the parent "Software" and the name "Vosk". Nothing is
      // created on the way, and a key that is already gone is passed over.
      RegistryNode* parent = Touch(cut == path.npos ? u"" : std::u16string_view(path).substr(0, cut), false);
      if (!parent) continue;
      const auto name = std::u16string_view(path).substr(cut == path.npos ? 0 : cut + 1);
      const auto place = Place(parent->children, name);
      if (place == parent->children.end() || !EqualNoCase((*place)->name, name)) continue;
      parent->children.erase(place);
    } else if (line.starts_with('[')) {
      if (!line.ends_with(']')) return false;
      key = Touch(ParseName(line.substr(1, line.size() - 2)), true);
    } else if (!key) {
      return false;
    } else if (line.starts_with('-')) {
      const std::u16string name = ParseName(line.substr(1));
      std::erase_if(key->values, [&](auto& entry) { return EqualNoCase(entry.name, name); });
    } else {
      const std::size_t equals = line.find('=');
      auto value = equals == std::string_view::npos ? std::nullopt : ParseValue(line.substr(equals + 1));
      if (!value) return false;
      std::u16string name = ParseName(line.substr(0, equals));
      if (auto* entry = key->FindValue(name)) {
        entry->value = std::move(*value);
      } else {
        key->values.push_back({std::move(name), std::move(*value)});
      }
    }
  }
  ++lines_;
  return true;
}

// The node of a path, with the change noted on the way to it.
RegistryNode* RegistryStore::Touch(std::u16string_view path, bool create) {
  // One number for the root and the nodes passed, so that a watch on a parent sees changes below
  // it.
  const uint64_t change = NextChange();
  RegistryNode* node = &root_;
  node->changed = change;
  ForEachKey(path, [&](std::u16string_view name) {
    if (!node) return;
    auto place = Place(node->children, name);
    if (place == node->children.end() || !EqualNoCase((*place)->name, name)) {
      if (!create) {
        node = nullptr;
        return;
      }
      place = node->children.insert(place, std::make_unique<RegistryNode>());
      (*place)->name = name;
    }
    node = place->get();
    node->changed = change;
  });
  return node;
}

// Leaves the change numbers alone. The pointer holds only until the tree is next loaded or
// written.
RegistryNode* RegistryStore::Find(std::u16string_view path) {
  RegistryNode* node = &root_;
  ForEachKey(path, [&](std::u16string_view name) {
    if (!node) return;
    const auto place = Place(node->children, name);
    node = place == node->children.end() || !EqualNoCase((*place)->name, name) ? nullptr : place->get();
  });
  return node;
}

// ---- writing

Status RegistryStore::Write(const std::function<Status(std::string& group)>& change) {
  for (;;) {
    const Descriptor handle(::open(file_.c_str(), O_RDWR | O_APPEND | O_CLOEXEC));
    if (handle.number < 0) {
      if (errno != ENOENT)
        return Failed("Can't write the registry file", file_, errno == EROFS ? EACCES : errno);
      if (Status status = CreateEmpty(file_); !status.ok()) return status;
      continue;
    }
    while (::flock(handle.number, LOCK_EX) != 0) {
      if (errno != EINTR) return Failed("Can't lock the registry file", file_, errno);
    }
    struct stat locked {
    }, now{};
    if (::fstat(handle.number, &locked) != 0) return Failed("Can't read the registry file", file_, errno);
    // A fresh file took its place while we waited.
    if (::stat(file_.c_str(), &now) != 0 || !SameFile(locked, now)) continue;
    // Where the user may everything, a file that nobody may write still is meant to stay.
    if ((locked.st_mode & 0222) == 0) return Failed("Can't write the registry file", file_, EACCES);

    if (Status status = Refresh(); !status.ok()) return status;
    // Load stops at damage and would not reach a group appended behind it. The repaired file is
    // another one, so it must be opened and locked afresh.
    if (damaged_) {
      if (Status status = Repair(); !status.ok()) return status;
      continue;
    }
    std::string group;
    if (Status status = change(group); !status.ok() || group.empty()) return status;
    // Whoever left this tail stopped before its empty line, as the lock is ours now.
    // "[Software\Vosk" gets "\n!\n\n" behind it, which closes the group as void; a tail that
    // already ends its line needs no first line feed.
    if (const auto size = static_cast<uint64_t>(seen_.st_size); size > applied_) {
      char last = '\0';
      if (::pread(handle.number, &last, 1, static_cast<off_t>(size - 1)) != 1) last = '\0';
      group.insert(0, (last == '\n' ? "" : "\n") + std::string(kVoid));
    }
    if (applied_ == 0) group.insert(0, kHeader);
    // This empty line makes the group count; a write cut short before it stays without effect.
    group += '\n';
    if (!WriteAll(handle.number, group)) return Failed("Can't write the registry file", file_, errno);
    if (Status status = Refresh(); !status.ok()) return status;
    if (applied_ >= compactAt_) Compact();
    return {};
  }
}

// The lock is held. What could be read goes on in a new file.
Status RegistryStore::Repair() {
  std::string text(kHeader);
  Dump(root_, {}, text);
  const Path damaged = Path::FromNative(file_), kept = Path::FromNative(file_ + ".old");
  // The copy comes first: when it fails, the damaged file stays as it is.
  if (Status status = CopyFile(damaged, kept, true); !status.ok()) return status;
  return Renew(text) ? Status() : Failed("Can't write the registry file", file_, errno);
}

// The lock is held. When half of the file is history, a new one takes its place. Without room for it, the old
// file serves on.
void RegistryStore::Compact() {
  std::string text(kHeader);
  Dump(root_, {}, text);
  // A text of 50000 bytes puts the next look at 100000, one of 20000 at 65536, so a big tree isn't
  // dumped at each write.
  compactAt_ = std::max<uint64_t>(kSmall, 2 * text.size());
  if (applied_ >= compactAt_) Renew(text);
}

// The new file is complete before it takes the old one's place.
bool RegistryStore::Renew(std::string_view text) {
  const std::string beside = file_ + ".new";
  // A fixed name will do, as the lock allows one writer at a time; leftovers are truncated, and
  // the old file's permission bits are asked for again.
  const Descriptor handle(
      ::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, seen_.st_mode & 0777));
  if (handle.number < 0) return false;
  // Synced before the rename, or a power failure could leave the name on an incomplete file.
  if (WriteAll(handle.number, text) && ::fsync(handle.number) == 0 &&
      ::rename(beside.c_str(), file_.c_str()) == 0)
    return true;
  // Kept because unlink may set errno, which Repair reports.
  const int error = errno;
  ::unlink(beside.c_str());
  errno = error;
  return false;
}

}  // namespace os
