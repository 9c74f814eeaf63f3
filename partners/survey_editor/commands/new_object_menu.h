// The menu "New": one entry for each tool that can make objects, grouped and ordered as the tools ask for.
#pragma once

#include <vector>

#include "survey_editor/commands/editor_command.h"

namespace survey_editor {

class NewObjectMenu final : public com::Object<NewObjectMenu, IHostMenuDef> {
 public:
  HRESULT get_ItemCount(int32_t* Count) override;
  HRESULT GetItemInfo(int32_t Index, IHostItemDef* Item) override;
  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_Caption(BSTR* Caption) override;

 private:
  struct Entry {
    int32_t groupPriority, priority, tool;
    std::u16string group;
    auto Order() const { return std::tie(groupPriority, group, priority, tool); }
  };
  std::vector<Entry> entries_;  // of the latest count
};

}  // namespace survey_editor
