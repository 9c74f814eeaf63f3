/*
 * Checks the order in which a ContextMenu made from a constant MenuTable lists its items: the
 * table's first ones, the classes registered in its category, then its last ones. Entry plays the
 * host's item definition and turns the calls it gets into text. Items asks the menu for its
 * entries by index and joins them, so that a whole menu compares as one string.
 */
#include <gtest/gtest.h>

#include "common/categories.h"
#include "common/commands/menu.h"

namespace common {
namespace {

constexpr CLSID kCopy = "{00000001-0000-0000-0000-000000000000}"_guid;
constexpr CLSID kProperties = "{00000009-0000-0000-0000-000000000000}"_guid;
constexpr CLSID kExport = "{00000003-0000-0000-0000-000000000000}"_guid;
constexpr CLSID kLock = "{00000002-0000-0000-0000-000000000000}"_guid;
constexpr CLSID kImport = "{00000004-0000-0000-0000-000000000000}"_guid;
constexpr CATID kCommands = "{0000000A-0000-0000-0000-000000000000}"_guid;

constexpr MenuItem kFirst[] = {{.clsid = kCopy, .subType = 1}};
constexpr MenuItem kLast[] = {{.clsid = kProperties, .group = true, .subType = 9}};
constexpr MenuTable kTable = {.name = u"Test",
                              .caption = 1,
                              .first = kFirst,
                              .category = kCommands,
                              .lastMember = kLock,
                              .last = kLast};

class Entry final : public com::Object<Entry, IHostItemDef> {
 public:
  std::string text;
  HRESULT put_ID(BSTR ClassID) override {
    // Index 8 is the last digit of the first group, after the brace and seven others: kProperties
    // gives '9'. Ids used here have to differ in that digit.
    text += static_cast<char>(com::View(ClassID)[8]);
    return S_OK;
  }
  HRESULT put_Group(VARIANT_BOOL Group) override {
    text += Group ? "|" : "";
    return S_OK;
  }
  HRESULT put_SubType(int32_t SubType) override {
    text += "." + std::to_string(SubType);
    return S_OK;
  }
};

// "1.1 3| 9.9|": class, sub-type, separator before it.
std::string Items(IHostMenuDef* menu) {
  int32_t count = 0;
  EXPECT_EQ(menu->get_ItemCount(&count), S_OK);
  std::string items;
  for (int32_t i = 0; i < count; ++i) {
    const com::Ref<Entry> entry = com::Make<Entry>();
    EXPECT_EQ(menu->GetItemInfo(i, entry), S_OK);
    items += entry->text + " ";
  }
  // One past the last index has to be refused, not answered with an empty item.
  EXPECT_EQ(menu->GetItemInfo(count, com::Make<Entry>()), E_FAIL);
  return items;
}

TEST(Menus, CommandsOfOthersStandInTheMiddle) {
  const auto menu = com::Make<ContextMenu<kTable>>();
  EXPECT_EQ(Items(menu), "1.1 9.9| ");
  // kLock is registered first and has the lowest id of the three, so neither order would put it
  // behind the others: that is the work of lastMember.
  for (const CLSID& command : {kLock, kExport, kImport}) {
    ASSERT_EQ(RegisterClassInCategory(command, kCommands), S_OK);
  }
  EXPECT_EQ(Items(menu), "1.1 3| 4 2| 9.9| ") << "read anew each time";
}

}  // namespace
}  // namespace common
