/*
 * Wraps the os calls for files and folders in functions that answer with a plain value and pass
 * the reason of a failure through Tell. Some first Tell a good status, which clears what an
 * earlier call left in `error`, so arguments refused before the system is asked leave code 0. Both
 * find functions share FindFirst, which looks a plain name up directly and otherwise filters the
 * folder's entries with Fits.
 */
#include "sysbits/files.h"

#include <algorithm>

#include "os/text.h"

using sysbits::Tell;

namespace {

constexpr std::u16string_view kSeparators = u"/\\";
constexpr uint32_t kNotSupported = 50;

// '*' stands for any characters, '?' for one.
bool Fits(std::u16string_view name, std::u16string_view pattern) {
  // `star` is the last star met and `resume` the place in the name where its match ends. On a
  // mismatch that star takes one more character and the rest is tried again: "*ab" on "aab" fails
  // at the second a, then fits from there. Earlier stars needn't be tried again.
  std::size_t at = 0, in = 0, star = pattern.npos, resume = 0;
  while (at < name.size()) {
    // Tested first, so that a star in the pattern is never compared as a plain character.
    if (in < pattern.size() && pattern[in] == u'*') {
      star = in++;
      resume = at;
    } else if (in < pattern.size() &&
               (pattern[in] == u'?' || os::Upper(pattern[in]) == os::Upper(name[at]))) {
      ++in;
      ++at;
    } else if (star != pattern.npos) {
      in = star + 1;
      at = ++resume;
    } else {
      return false;
    }
  }
  // What is left of the pattern may only be stars: "a**" fits "a", "a?" doesn't.
  return pattern.find_first_not_of(u'*', in) == pattern.npos;
}

os::Status FindFirst(const os::Path& name, os::FileInfo* found) {
  const std::u16string_view pattern = name.Name() == u"*.*" ? u"*" : name.Name();  // names without a dot too
  // Only the last part of the path is searched for wildcards; the folder is taken literally.
  if (pattern.find_first_of(u"*?") == pattern.npos) return os::GetFileInfo(name, found);
  const os::Path folder = name.Folder();
  std::vector<os::FileInfo> entries;
  if (auto status = os::ListFolder(folder.empty() ? os::CurrentFolder() : folder, &entries); !status.ok()) {
    return status;
  }
  std::erase_if(entries, [&](const os::FileInfo& entry) { return !Fits(entry.path.Name(), pattern); });
  // Chosen by name without regard to case, so the answer doesn't hang on the order of the listing.
  // It may be a folder, which the callers check.
  const auto first =
      std::min_element(entries.begin(), entries.end(), [](const os::FileInfo& a, const os::FileInfo& b) {
        return os::CompareNoCase(a.path.Name(), b.path.Name()) < 0;
      });
  if (first == entries.end()) return os::Failed("Can't find", os::ToUtf8(name.text()), ENOENT);
  *found = *first;
  return {};
}

os::Status CantHide() { return {kNotSupported, u"Files are hidden by a name that starts with a dot."}; }

// "C:", "//server/share", "/" or nothing.
std::u16string Root(const os::Path& path) {
  // Gives upper case and forward slashes, so that roots can be compared as texts.
  // "\\server\share\a" becomes "//SERVER/SHARE", and a relative path without a drive gives
  // nothing.
  if (!path.Drive().empty()) return os::Upper(path.Drive());
  std::u16string text = os::Upper(path.text());
  std::replace(text.begin(), text.end(), u'\\', u'/');
  if (!text.starts_with(u"//")) return text.substr(0, text.starts_with(u'/') ? 1 : 0);
  const std::size_t share = text.find(u'/', 2);
  return text.substr(0, share == text.npos ? share : text.find(u'/', share + 1));
}

}  // namespace

os::File Vz32FileCreate(const os::Path& name, os::Access access, os::OpenMode mode, uint32_t attributes,
                        os::Share others, Vz32Error* error) {
  os::File file;
  // Has to be found out before opening, since afterwards the file exists in any case. Attributes
  // are ignored for a file that isn't new.
  const bool isNew = mode == os::OpenMode::CreateNew || mode == os::OpenMode::CreateAlways ||
                     (mode == os::OpenMode::OpenOrCreate && !os::FileExists(name));
  // Refused before opening, so that no file is left behind.
  if (isNew && (attributes & kHiddenFile) && !name.Name().starts_with(u'.')) {
    Tell(CantHide(), error);
  } else if (Tell(file.Open(name, access, mode, others), error) && isNew && (attributes & kReadOnlyFile) &&
             !Tell(os::SetReadOnly(name, true), error)) {
    // A file that couldn't be made read-only is returned closed, which tells the caller of the
    // failure. It stays on the disk.
    file.Close();
  }
  return file;
}

os::File Vz32FileOpen(const os::Path& name, os::Access access, os::OpenMode mode, uint32_t attributes,
                      os::Share others, Vz32Error* error) {
  // `mode` alone decides whether a file is made, so both functions are one.
  return Vz32FileCreate(name, access, mode, attributes, others, error);
}

bool Vz32FileRead(os::File& file, void* bytes, std::size_t count, Vz32Error* error) {
  std::size_t read = 0;
  return Tell(file.Read({static_cast<uint8_t*>(bytes), count}, &read), error) && read == count;
}

bool Vz32FileWrite(os::File& file, const void* bytes, std::size_t count, Vz32Error* error) {
  return Tell(file.Write({static_cast<const uint8_t*>(bytes), count}), error);
}

bool Vz32FileSeek(os::File& file, int64_t position, Vz32Error* error) {
  // Refused before the cast, which would turn -1 into a huge position.
  if (position < 0) return Tell(os::Failed("Can't go to", std::to_string(position), EINVAL), error);
  return Tell(file.Seek(static_cast<uint64_t>(position)), error);
}

bool Vz32FileSeekEnd(os::File& file, Vz32Error* error) { return Tell(file.Seek(file.Size()), error); }

int64_t Vz32FileSize(const os::File& file, Vz32Error* error) {
  const bool open =
      Tell(file.is_open() ? os::Status() : os::Failed("Can't measure", "a closed file", EBADF), error);
  return open ? static_cast<int64_t>(file.Size()) : -1;
}

int64_t Vz32FileSize(const os::Path& name, Vz32Error* error) {
  os::FileInfo info;
  os::Status status = os::GetFileInfo(name, &info);
  // A folder has a size entry too, so it is turned into a failure by hand.
  if (status.ok() && info.folder) status = os::Failed("Can't measure", os::ToUtf8(name.text()), EACCES);
  return Tell(status, error) ? static_cast<int64_t>(info.size) : -1;
}

bool Vz32FileFind(const os::Path& name, Vz32Error* error) {
  os::FileInfo found;
  Tell({}, error);
  return !name.empty() && Tell(FindFirst(name, &found), error) && !found.folder;
}

bool Vz32FileHide(const os::Path& name, Vz32Error* error) {
  os::FileInfo info;
  Tell({}, error);
  if (name.empty() || !Tell(os::GetFileInfo(name, &info), error)) return false;
  return info.hidden || Tell(CantHide(), error);
}

bool Vz32FileMove(const os::Path& from, const os::Path& to, Vz32Error* error) {
  os::FileInfo info;
  Tell({}, error);
  // A folder is refused after the lookup succeeded, so `error` holds code 0.
  if (from.empty() || to.empty() || !Tell(os::GetFileInfo(from, &info), error) || info.folder) return false;
  return Tell(os::MoveFile(from, to, false), error);
}

bool Vz32DirectoryFind(const os::Path& path, os::FileInfo* found, Vz32Error* error) {
  Tell({}, error);
  // `found` is filled even if the name belongs to a file and the answer is false.
  return !path.empty() && found && Tell(FindFirst(path, found), error) && found->folder;
}

bool Vz32DirectoryCreate(const os::Path& path, Vz32Error* error) {
  Tell({}, error);
  // "data" is refused with code 0, "./data" is accepted.
  if (path.text().find_first_of(kSeparators) == std::u16string::npos && path.Drive().empty()) return false;
  return Tell(os::CreateFolders(path), error);
}

bool Vz32DriveIsEqual(const os::Path& a, const os::Path& b) {
  const std::u16string root = Root(a);
  // Two relative paths both have an empty root, which must not count as equal.
  return !root.empty() && root == Root(b);
}
