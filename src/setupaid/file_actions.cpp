#include <unistd.h>

#include <algorithm>
#include <cmath>

#include "os/files.h"
#include "os/numbers.h"
#include "os/text.h"
#include "setupaid/actions.h"

using setupaid::Text;
using setupaid::Variables;

namespace {

os::File writeFile;

struct {
  bool open = false;
  std::string text;
  std::size_t next = 0;  // what hasn't been read yet
} readFile;

os::Status WriteText(os::File& file, std::u16string_view text) {
  const std::string bytes = os::ToCrLf(os::ToAnsi(text));
  return file.Write({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

int32_t Copy(const os::Path& from, const os::Path& to) { return os::CopyFile(from, to, true).ok() ? 0 : 1; }

int32_t Delete(const os::Path& path) {
  const int32_t result = os::DeleteFile(path).ok() ? 0 : 1;
  setupaid::Debug(u"FileDeleteMSI: " + path.text() + u", return code: " + (result ? u"1" : u"0") + u"\n");
  return result;
}

bool Exists(const os::Path& path) { return os::FileExists(path) || os::FolderExists(path); }

int32_t Create(const os::Path& path) { return os::CreateFolder(path).ok() ? 0 : 1; }

}  // namespace

// ---- text files

void* OpenTextFileForWriting(SetupRecord* record) {
  writeFile.Close();
  const auto status =
      writeFile.Open(Variables(record).Parameter(), os::Access::ReadWrite, os::OpenMode::CreateAlways);
  return status.ok() ? &writeFile : nullptr;
}

void InsertLineIntoTextFile(SetupRecord* record) {
  if (writeFile.is_open()) (void)WriteText(writeFile, Variables(record).Parameter() + u"\n");
}

int32_t CloseTextFile(SetupRecord*) {
  const bool written = writeFile.is_open() && writeFile.Flush().ok();
  writeFile.Close();
  return written ? 0 : -1;
}

void* OpenTextFileForReading(SetupRecord* record) {
  std::string bytes;
  const bool open = os::ReadFile(Variables(record).Parameter(), &bytes).ok();
  readFile = {open, os::FromCrLf(bytes)};
  return readFile.open ? &readFile : nullptr;
}

void ReadLineFromTextFile(SetupRecord* record) {
  constexpr std::size_t kLongestPiece = 511;
  Variables variables(record);
  const std::string& text = readFile.text;
  if (readFile.next == text.size()) {
    variables.Set(variables.Parameter(), u"EOF");
    return;
  }
  const std::size_t widest = std::min<std::size_t>(kLongestPiece, std::max(2u, variables.valueWidth()) - 1);
  const std::size_t end = std::min(text.find('\n', readFile.next), text.size() - 1) + 1;
  const std::string piece = text.substr(readFile.next, std::min(end - readFile.next, widest));
  variables.Set(variables.Parameter(), os::FromAnsi(piece));
  readFile.next += piece.size();
}

int32_t CloseReadTextFile(SetupRecord*) {
  const bool open = readFile.open;
  readFile = {};
  return open ? 0 : -1;
}

int32_t WriteVariableToFile(SetupRecord* record) {
  const Variables variables(record);
  os::File file;
  const auto status = file.Open(variables.Parameter(), os::Access::ReadWrite, os::OpenMode::CreateAlways);
  return status.ok() && WriteText(file, variables.Get(u"WRITE_VARIABLE") + u"\n").ok() ? 0 : -1;
}

void AppendFile1ToFile2(SetupRecord* record) {
  const Variables variables(record);
  std::string bytes;
  os::File target;
  if (!os::ReadFile(variables.Get(u"APPEND_FILE1"), &bytes).ok() ||
      !target.Open(variables.Get(u"APPEND_FILE2"), os::Access::ReadWrite, os::OpenMode::OpenOrCreate).ok() ||
      !target.Seek(target.Size()).ok()) {
    return;
  }
  const std::string lines = os::ToCrLf(os::FromCrLf(bytes));
  (void)target.Write({reinterpret_cast<const uint8_t*>(lines.data()), lines.size()});
}

// ---- files and folders

int32_t FileCopy(SetupRecord* record) {
  const Variables variables(record);
  return Copy(variables.Get(u"FROM_FILE"), variables.Get(u"TO_FILE"));
}

int32_t FileCopyMSI(const char* from, const char* to) { return Copy(Text(from), Text(to)); }

int32_t AsciiFileCopy(SetupRecord* record) {
  const Variables variables(record);
  std::string bytes;
  if (!os::ReadFile(variables.Get(u"FROM_FILE"), &bytes).ok()) return 1;
  return os::ReplaceFile(variables.Get(u"TO_FILE"), os::ToCrLf(os::FromCrLf(bytes))).ok() ? 0 : 1;
}

int32_t FileDelete(SetupRecord* record) { return Delete(Variables(record).Parameter()); }
int32_t FileDeleteMSI(const char* path) { return Delete(Text(path)); }

int32_t RenameInuseFile(SetupRecord* record) {
  const os::Path file = Variables(record).Parameter();
  if (os::FileExists(file)) (void)os::SetReadOnly(file, false);  // such files are replaced as well
  return os::DeleteFile(file).ok() ? 1 : 0;
}

int32_t DoesDirectoryExist(SetupRecord* record) { return os::FolderExists(Variables(record).Parameter()); }
int32_t DoesDirectoryExistMSI(const char* path) { return os::FolderExists(Text(path)); }
int32_t DoesFileReallyExist(SetupRecord* record) { return Exists(Variables(record).Parameter()); }
int32_t DoesFileReallyExistMSI(const char* path) { return Exists(Text(path)); }
int32_t CreateDirectoryPath(SetupRecord* record) { return Create(Variables(record).Parameter()); }
int32_t CreateDirectoryPathMSI(const char* path) { return Create(Text(path)); }

int32_t ChangeWorkingDirectory(SetupRecord* record) {
  return ::chdir(os::Path(Variables(record).Parameter()).Native().c_str());
}

int32_t IsEnufSpace(SetupRecord* record) {
  Variables variables(record);
  variables.Set(u"SPACE_REMAIN", u"");
  const std::u16string parameter = variables.Parameter();
  const std::size_t comma = parameter.find(u',');
  if (comma == parameter.npos || comma + 1 == parameter.size()) return 1;
  const auto required = os::ParseNumber(std::u16string_view(parameter).substr(0, comma));
  const auto free = os::FreeSpace(os::ExistingFolder(parameter.substr(comma + 1)));
  if (!required || !free) return 1;
  const double left = static_cast<double>(*free) - *required;
  variables.Set(u"SPACE_REMAIN", os::FromUtf8(os::FixedNumberText(std::floor(left / 1024), 0)));
  return left < 0 ? 1 : 0;
}
