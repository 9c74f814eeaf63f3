// Feature classes that hold what field files say, and the codes that they stand for. Names of tables have
// letters from A to Z, digits and "_" only; where that isn't surely the code, or another table had the name,
// the class has the code as its alias:
//
//   code   class             alias
//   TREE   SFPNT_TREE
//   T-1    SFPNT_T_1         T-1
//   T_1    SFPNT_T_1_2       T_1
#pragma once

#include <string>
#include <string_view>

#include "idl/host_geometry.h"

namespace common {

// Of a table or a field.
std::u16string TableName(std::u16string_view text);

std::u16string FeatureClassName(std::u16string_view code, HostGeometryType type);

// `name`: that of a class or its alias, which keeps the first name of one that was renamed.
bool IsMadeForCode(std::u16string_view name);

// What the alias of a class says, unless somebody else gave it.
bool IsCodeOfClass(std::u16string_view alias, std::u16string_view className, HostGeometryType type);

}  // namespace common
