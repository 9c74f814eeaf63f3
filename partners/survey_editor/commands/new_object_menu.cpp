/*
 * Builds the menu's entries from the tools of the running editor. get_ItemCount collects and sorts
 * them, and GetItemInfo describes them from that stored list, so the count has to be asked for
 * first; an index beyond the latest count is refused.
 */
#include "survey_editor/commands/new_object_menu.h"

#include <algorithm>

#include "os/resources.h"
#include "survey_editor/commands/command_ids.h"
#include "survey_editor/resource_ids.h"

namespace survey_editor {

// A definition gets no application, but there is only one editor.
HRESULT NewObjectMenu::get_ItemCount(int32_t* Count) {
  if (!Count) return E_POINTER;
  *Count = 0;
  return com::Guard([&] {
    entries_.clear();
    SurveyEditor* const editor = SurveyEditor::Running();
    if (!editor) return;
    const auto& tools = editor->tools().tools();
    for (std::size_t i = 0; i < tools.size(); ++i) {
      VARIANT_BOOL supports = VARIANT_FALSE;
      if (FAILED(tools[i]->SupportsNewObject(&supports)) || !supports) continue;
      // Stores the index in the editor's list, taken before sorting, so it still names the right
      // tool afterwards. A tool without IMapTool keeps both priorities at 0 and an empty group.
      Entry& entry = entries_.emplace_back(Entry{0, 0, static_cast<int32_t>(i), {}});
      com::String group;
      if (const auto map = tools[i].As<IMapTool>()) {
        map->GetMapToolCategory(group.Out(), &entry.groupPriority);
        map->GetMapToolPriority(&entry.priority);
      }
      entry.group = group.str();
    }
    std::sort(entries_.begin(), entries_.end(),
              [](const Entry& a, const Entry& b) { return a.Order() < b.Order(); });
    *Count = static_cast<int32_t>(entries_.size());
  });
}

HRESULT NewObjectMenu::GetItemInfo(int32_t Index, IHostItemDef* Item) {
  if (!Item || Index < 0 || Index >= std::ssize(entries_)) return E_INVALIDARG;
  const Entry& entry = entries_[Index];
  // A group begins where the name differs from the entry before, and never at the first one: A, A,
  // B gives false, false, true.
  const bool group = Index > 0 && entries_[Index - 1].group != entry.group;
  RETURN_IF_FAILED(Item->put_ID(com::String(com::GuidText(CLSID_NewObjectCommand)).get()));
  RETURN_IF_FAILED(Item->put_SubType(entry.tool));
  return Item->put_Group(group ? VARIANT_TRUE : VARIANT_FALSE);
}

HRESULT NewObjectMenu::get_Name(BSTR* Name) { return com::CopyText(u"SurveyEditor_NewObjectMenu", Name); }

HRESULT NewObjectMenu::get_Caption(BSTR* Caption) { return com::CopyText(os::Text(IDS_NEW_OBJECT), Caption); }

}  // namespace survey_editor
