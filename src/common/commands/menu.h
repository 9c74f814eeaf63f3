// Menus and bars of the host applications, by tables: fixed items, and between them the commands that others
// have registered in the menu's own category.
//
//   constexpr common::MenuItem kFirst[] = {{CLSID_HostCatalogItemF}, {CLSID_HostCatalogItemG}};
//   constexpr common::MenuItem kLast[] = {{.clsid = CLSID_HostCatalogItemZ, .group = true}};
//   constexpr common::MenuTable kSurveyMenu = {.name = u"Benchwise_SurveyMenu", .caption = IDS_SURVEY_MENU,
//                                              .first = kFirst, .category = CATID_..., .last = kLast};
//
//   com::Class<common::ContextMenu<kSurveyMenu>>(CLSID_GxSurveyMenu, u"...")     in the deliverable's table
#pragma once

#include <span>
#include <vector>

#include "com/object.h"
#include "com/text.h"
#include "idl/host_commands.h"
#include "os/resources.h"

namespace common {

struct MenuItem {
  CLSID clsid;
  bool group = false;    // a separator stands before it
  int32_t subType = -1;  // -1: none is given
};

struct MenuTable {
  const char16_t* name;
  int caption;  // text of the deliverable
  std::span<const MenuItem> first = {};
  CATID category = GUID_NULL;  // of the commands in the middle; null: none
  bool groupMembers = true;    // a separator stands before the first of them
  CLSID lastMember =
      GUID_NULL;  // where this one is registered, it comes after the others, in a group of its own
  std::span<const MenuItem> last = {};
};

// The items of one menu. Describe tells of those that the latest Count has found.
class MenuItems {
 public:
  explicit MenuItems(const MenuTable& table) : table_(table) {}
  HRESULT Count(int32_t* count);
  HRESULT Describe(int32_t index, IHostItemDef* item) const;

 private:
  const MenuTable& table_;
  std::vector<MenuItem> members_;
};

// `Definition` is IHostMenuDef or IHostToolbarDef.
template <const MenuTable& kTable, class Definition, class... More>
class MenuDefinition final
    : public com::Object<MenuDefinition<kTable, Definition, More...>, Definition, More...> {
 public:
  HRESULT get_ItemCount(int32_t* Count) override { return items_.Count(Count); }
  HRESULT GetItemInfo(int32_t Index, IHostItemDef* Item) override { return items_.Describe(Index, Item); }
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(kTable.name, Name); }
  HRESULT get_Caption(BSTR* Caption) override { return com::CopyText(os::Text(kTable.caption), Caption); }

 private:
  MenuItems items_{kTable};
};

template <const MenuTable& kTable>
using Menu = MenuDefinition<kTable, IHostMenuDef>;
template <const MenuTable& kTable>
using ContextMenu = MenuDefinition<kTable, IHostMenuDef, IHostShortcutMenu>;
template <const MenuTable& kTable>
using Toolbar = MenuDefinition<kTable, IHostToolbarDef>;

}  // namespace common
