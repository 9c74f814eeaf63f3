#include "host/window/extension_dialog.h"

#include "com/text.h"
#include "host/window/check_list.h"

namespace host {

HRESULT ChooseExtensions(ui::HWND owner, ExtensionList* extensions) {
  CheckList list{.title = u"Extensions"};
  std::vector<ExtensionList::Member> members;
  for (const ExtensionList::Member& member : extensions->members()) {
    const auto config = member.extension.As<IHostExtensionConfig>();
    if (!config) continue;
    com::String name;
    HostExtensionState state = hostExtensionEnabled;
    config->get_ProductName(name.Out());
    config->get_State(&state);
    list.rows.push_back({name.str(), state == hostExtensionEnabled});
    members.push_back(member);
  }
  if (!EditCheckList(owner, &list)) return S_FALSE;
  for (std::size_t i = 0; i < members.size(); ++i) {
    RETURN_IF_FAILED(extensions->SetState(
        members[i], list.rows[i].checked ? hostExtensionEnabled : hostExtensionDisabled));
  }
  return S_OK;
}

}  // namespace host
