/*
 * Makes names of feature classes from codes and recognises such names later. FeatureClassName
 * cleans a code with TableName and puts the prefix of its geometry before it; IsCodeOfClass does
 * the same with an alias and compares the result with the class. So a change to the prefixes or
 * the cleaning also changes which existing classes are recognised.
 */
#include "common/field_files/feature_classes.h"

#include <algorithm>

#include "os/text.h"

namespace common {
namespace {

constexpr std::size_t kLongestTableName = 60;

std::u16string_view Prefix(HostGeometryType type) {
  switch (type) {
    case hostGeometryPoint:
      return u"SFPNT_";
    case hostGeometryPolygon:
      return u"SFPOL_";
    default:
      return u"SFLIN_";
  }
}

}  // namespace

std::u16string TableName(std::u16string_view text) {
  std::u16string name(text.substr(0, kLongestTableName));
  for (char16_t& character : name) {
    const bool plain = character < 128 && (os::IsLetter(character) || os::IsDigit(character));
    if (!plain) character = u'_';
  }
  return name.empty() ? u"_" : name;
}

std::u16string FeatureClassName(std::u16string_view code, HostGeometryType type) {
  // The prefix has 6 characters and the whole is cut to 60 again, so 54 of a long code stay.
  return TableName(std::u16string(Prefix(type)) + TableName(code));
}

bool IsMadeForCode(std::u16string_view name) {
  constexpr HostGeometryType kTypes[] = {hostGeometryPoint, hostGeometryPolyline, hostGeometryPolygon};
  return std::ranges::any_of(kTypes,
                             [&](HostGeometryType type) { return name.find(Prefix(type)) != name.npos; });
}

bool IsCodeOfClass(std::u16string_view alias, std::u16string_view className, HostGeometryType type) {
  const std::u16string first = FeatureClassName(alias, type);
  if (!className.starts_with(first)) return false;
  // With the alias T_1, SFPNT_T_1_2 leaves "_2" and passes, while SFPNT_T_10 leaves "0" and
  // doesn't.
  const std::u16string_view number = className.substr(first.size());
  return number.empty() ||
         (number.front() == u'_' && number.find_first_not_of(u"0123456789", 1) == number.npos);
}

}  // namespace common
