#include "ui/dialogs/dialog.h"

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
  help.requests.push_back(request);
  if (help.viewer) help.viewer(request);
}

void SetHelpViewer(std::function<void(const HelpRequest&)> viewer) { TheHelp().viewer = std::move(viewer); }
const std::vector<HelpRequest>& HelpRequests() { return TheHelp().requests; }

}  // namespace ui
