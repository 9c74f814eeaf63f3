/*
 * Finds the link extension through the editor's extension manager, and redraws the conflicts
 * window through it.
 */
#include "linkwright/commands/feature_command.h"

#include "com/variant.h"
#include "common/identifiers.h"

namespace linkwright {

com::Ref<ILinkCommandExtension> FindLinkCommands(IHostEditor* editor) {
  const auto manager = com::Query<IHostExtensionManager>(editor);
  com::Ref<IHostIdentifier> id;
  com::Ref<IHostExtension> found;
  if (manager && SUCCEEDED(common::CreateUID(CLSID_LinkCommandExtension, &id)))
    manager->FindExtension(com::Variant(id.get()), found.Out());
  return found.As<ILinkCommandExtension>();
}

void RefreshConflicts(IHostEditor* editor) {
  com::Ref<ILinkConflictDlg> window;
  const com::Ref<ILinkCommandExtension> commands = FindLinkCommands(editor);
  // Asking for the dialog may create it, but its Refresh does nothing until its window exists, so
  // no window pops up here.
  if (commands && SUCCEEDED(commands->get_LinkConflictDialog(window.Out()))) window->Refresh();
}

}  // namespace linkwright
