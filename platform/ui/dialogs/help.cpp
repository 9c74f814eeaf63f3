/*
 * Passes requests for help to a viewer that the program sets, or shows a message while there is
 * none.
 */
#include "os/resources.h"
#include "ui/dialogs/dialog.h"
#include "ui/resource_ids.h"

namespace ui {

namespace {

struct Help {
  std::vector<HelpRequest> requests;
  std::function<void(const HelpRequest&)> viewer;
};

Help& TheHelp() {
  static Help help;
  return help;
}

}  // namespace

void WinHelp(HelpRequest request) {
  Help& help = TheHelp();
  // Recorded before the viewer runs, and with or without one, so HelpRequests has the current
  // request too. The list isn't shortened here.
  help.requests.push_back(request);
  if (help.viewer) return help.viewer(request);
  const os::Resources& texts = os::ModuleResources();
  MessageBox(GetActiveWindow(), texts.String(kTextNoHelp), texts.String(kTextHelp), MB_ICONINFORMATION);
}

void SetHelpViewer(std::function<void(const HelpRequest&)> viewer) { TheHelp().viewer = std::move(viewer); }
const std::vector<HelpRequest>& HelpRequests() { return TheHelp().requests; }

}  // namespace ui
