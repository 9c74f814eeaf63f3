/*
 * Narrows the application item found by the shared lookup to its bar interface.
 */
#include "calcweb/command_bars.h"

#include "common/commands/command_bars.h"

namespace calcweb {

com::Ref<IHostFrameworkFacet2> FindBar(IHostApplication* application, const CLSID& clsid) {
  return common::FindItem(application, clsid).As<IHostFrameworkFacet2>();
}

}  // namespace calcweb
