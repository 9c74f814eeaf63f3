/*
 * Moves a unit between a file and memory. Reading checks the leading number and the size, then
 * lets Unit::Load take the rest from a memory stream. Writing builds the whole content in memory
 * before the file is touched, so a unit that fails to save leaves the old file as it was.
 */
#include "unitbase/unit_file.h"

#include "common/errors.h"
#include "idl/unitbase.h"
#include "os/files.h"
#include "unitbase/unit.h"

namespace unitbase {

namespace {

constexpr uint32_t kMagic = 19611213;
constexpr uint64_t kLongest = 1 << 20;  // a unit takes some hundred bytes

HRESULT ResultOf(const os::Status& status) { return HRESULT_FROM_WIN32(status.code()); }

}  // namespace

HRESULT ReadUnitFile(const os::Path& path, com::Ref<IUnitbase>* unit) {
  os::File file;
  if (auto status = file.Open(path, os::Access::Read); !status.ok()) return ResultOf(status);
  uint32_t magic = 0;
  std::size_t read = 0;
  auto status = file.Read({reinterpret_cast<uint8_t*>(&magic), sizeof magic}, &read);
  if (!status.ok()) return ResultOf(status);
  // Four bytes read mean the size is at least 4, so the subtraction below can't wrap around. The
  // limit of 1048576 bytes keeps a huge file out of memory.
  if (read != sizeof magic || magic != kMagic || file.Size() > kLongest) return E_FAIL;
  std::vector<std::byte> content(file.Size() - sizeof magic);
  status = file.Read({reinterpret_cast<uint8_t*>(content.data()), content.size()}, &read);
  if (!status.ok()) return ResultOf(status);
  // Drops the zeros left at the end when fewer bytes came than were asked for.
  content.resize(read);

  com::Ref<Unit> loaded;
  RETURN_IF_FAILED(com::Create(&loaded));
  RETURN_IF_FAILED(loaded->Load(com::NewMemoryStream(std::move(content))));
  *unit = std::move(loaded);
  return S_OK;
}

HRESULT WriteUnitFile(const os::Path& path, IPersistStream* unit) {
  const com::Ref<IStream> stream = com::NewMemoryStream();
  if (!stream) return E_OUTOFMEMORY;
  std::vector<std::byte> content;
  RETURN_IF_FAILED(com::WriteValue(stream, kMagic));
  // With false, a Unit keeps its dirty mark.
  RETURN_IF_FAILED(unit->Save(stream, false));
  RETURN_IF_FAILED(com::ReadAll(stream, &content));
  const os::Status written =
      os::ReplaceFile(path, {reinterpret_cast<const char*>(content.data()), content.size()});
  return written.ok() ? S_OK
                      : common::ReportErrorTextWithProgID(ResultOf(written), CLSID_UnitbaseEnvironment,
                                                          IUnitbaseEnvironment::iid, written.message());
}

}  // namespace unitbase
