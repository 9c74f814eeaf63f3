/*
 * Writes one transformation to a file and finds it again among the methods the caller offers. Both
 * directions pass through a memory stream: saving puts the method's magic number first and lets
 * the object append its own state, while loading uses the number to pick the class that has to
 * parse the remainder.
 */
#include "transferdesk/transformation/transformation_file.h"

#include <algorithm>
#include <cstring>

#include "com/module.h"
#include "com/stream.h"
#include "os/files.h"

namespace transferdesk {

HRESULT SaveTransformation(const os::Path& path, const TransformationMethod& method,
                           const Parameters& parameters) {
  com::Ref<IHostGeoTransformation> transformation;
  const com::Ref<IStream> stream = com::NewMemoryStream();
  std::vector<std::byte> bytes;
  RETURN_IF_FAILED(method.Create(parameters, &transformation));
  const auto object = transformation.As<IPersistStream>();
  if (!object) return E_FAIL;
  RETURN_IF_FAILED(com::WriteValue(stream, method.magic));
  RETURN_IF_FAILED(object->Save(stream, false));
  RETURN_IF_FAILED(com::ReadAll(stream, &bytes));
  // Reached only once the whole content is in memory, so a method or an object that fails leaves
  // an existing file as it was.
  const auto saved = os::ReplaceFile(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
  return saved.ok() ? S_OK : E_FAIL;
}

const TransformationMethod* LoadTransformation(const os::Path& path,
                                               std::span<const TransformationMethod> methods,
                                               Parameters* parameters) {
  std::string bytes;
  int32_t magic = 0;
  if (!os::ReadFile(path, &bytes).ok() || bytes.size() < sizeof magic) return nullptr;
  std::memcpy(&magic, bytes.data(), sizeof magic);
  const auto method = std::ranges::find(methods, magic, &TransformationMethod::magic);
  com::Ref<IPersistStream> object;
  if (method == methods.end() || FAILED(com::CreateObject(method->clsid, &object))) return nullptr;
  const auto* rest = reinterpret_cast<const std::byte*>(bytes.data()) + sizeof magic;
  const auto stream = com::NewMemoryStream({rest, rest + bytes.size() - sizeof magic});
  // Filled apart from the caller's parameters, which keep their values when a step fails.
  Parameters read;
  if (FAILED(object->Load(stream)) || FAILED(method->Read(object.As<IHostGeoTransformation>(), &read)))
    return nullptr;
  *parameters = read;
  // Points into the caller's span and lives no longer than that.
  return &*method;
}

}  // namespace transferdesk
