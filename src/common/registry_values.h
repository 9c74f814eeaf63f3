// Settings in the registry, each a value of a key: numbers, texts, identifiers, streams and objects.
#pragma once

#include "com/stream.h"
#include "os/registry.h"

namespace common {

bool RegWriteDWORD(const os::RegistryKey& key, std::u16string_view name, int32_t value);
// False: missing, and `value` is the default.
bool RegReadDWORD(const os::RegistryKey& key, std::u16string_view name, int32_t fallback, int32_t* value);
bool RegWriteString(const os::RegistryKey& key, std::u16string_view name, std::u16string_view text);
std::u16string RegReadString(const os::RegistryKey& key, std::u16string_view name,
                             std::u16string_view fallback = {});
bool RegWriteGuid(const os::RegistryKey& key, std::u16string_view name, const GUID& guid);
GUID RegReadGuid(const os::RegistryKey& key, std::u16string_view name, const GUID& fallback = GUID_NULL);
// A whole stream, from its start.
bool RegWriteStream(const os::RegistryKey& key, std::u16string_view name, IStream* stream);
bool RegReadStream(const os::RegistryKey& key, std::u16string_view name, com::Ref<IStream>* stream);
// What an object saves, without its class id. Nothing is written when it can't be saved.
bool RegWriteObject(const os::RegistryKey& key, std::u16string_view name, IUnknown* object);
bool RegReadObject(const os::RegistryKey& key, std::u16string_view name, IUnknown* object);

}  // namespace common
