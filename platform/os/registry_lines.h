// The text of a registry file: a journal in UTF-8. Its first line names the format;
// then come groups of lines, each ended by an empty line. A group is one change: it
// counts as a whole once its empty line is there.
//
//   Benchwise registry 1
//
//   [Software\Vosk\Kelvar]            a key; it and its parents come into being if need be
//   =text:Settings                    its values: name=kind:data; this is the default value
//   Limit=number:10
//   State=binary:0a0b0c
//   -Old                              this value goes
//
//   [-Software\Vosk\Kelvar\Report]    this key goes, with all below it
//
//   [Software\Vosk                    a writer was killed here;
//   !                                 the next one declared the group void
//
// Control characters, '%' and signs that would be misread stand as %XX. Kinds
// without a name are "N:" with hexadecimal data.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "os/registry.h"

namespace os {

// Lines of a group, each with its end.
std::string KeyLine(std::u16string_view path);
std::string DropKeyLine(std::u16string_view path);
std::string ValueLine(std::u16string_view name, const RegistryValue& value);
std::string DropValueLine(std::u16string_view name);

// A name as it stands in a line.
std::u16string ParseName(std::string_view text);
// What stands behind a value's '='. No value: it isn't one.
std::optional<RegistryValue> ParseValue(std::string_view text);

}  // namespace os
