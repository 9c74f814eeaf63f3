/*
 * Builds a menu's item list from its table in three parts: the fixed first items, the commands
 * registered in the category, and the fixed last ones. Count collects the middle part anew each
 * time, and Describe finds an index in the parts laid end to end. Count therefore has to run
 * before Describe, or the middle part is missing.
 */
#include "common/commands/menu.h"

#include "common/categories.h"

namespace common {

HRESULT MenuItems::Count(int32_t* count) {
  if (!count) return E_POINTER;
  return com::Guard([&] {
    members_.clear();
    if (table_.category != GUID_NULL) {
      CategoryEnumerator commands(table_.category);
      commands.Reset();
      bool lastFound = false;
      for (CLSID clsid; commands.Next(&clsid);) {
        if (clsid == table_.lastMember) {
          lastFound = true;
        } else {
          // `members_` is still empty when the first one is added, so only that one can get the
          // separator, even if `lastMember` was met before it.
          members_.push_back({.clsid = clsid, .group = table_.groupMembers && members_.empty()});
        }
      }
      if (lastFound) members_.push_back({.clsid = table_.lastMember, .group = true});
    }
    *count = static_cast<int32_t>(table_.first.size() + members_.size() + table_.last.size());
  });
}

HRESULT MenuItems::Describe(int32_t index, IHostItemDef* item) const {
  if (!item || index < 0) return E_INVALIDARG;
  std::size_t at = static_cast<std::size_t>(index);
  // With 2 first items, 3 members and 1 last, index 4 becomes 2 after the first part and means the
  // third member; index 6 runs past them all and gives E_FAIL.
  for (const std::span<const MenuItem> part :
       {table_.first, std::span<const MenuItem>(members_), table_.last}) {
    if (at >= part.size()) {
      at -= part.size();
      continue;
    }
    const MenuItem& described = part[at];
    RETURN_IF_FAILED(item->put_ID(com::String(com::GuidText(described.clsid)).get()));
    if (described.subType >= 0) RETURN_IF_FAILED(item->put_SubType(described.subType));
    return item->put_Group(described.group ? VARIANT_TRUE : VARIANT_FALSE);
  }
  return E_FAIL;
}

}  // namespace common
