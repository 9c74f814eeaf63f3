/*
 * Finds commands and tools on the host's current document by class id, and changes the tool in
 * hand. Both functions that change it look the item up through FindItem first, so an application
 * without a document simply has no such tool. No state is kept between calls.
 */
#include "common/commands/command_bars.h"

#include "com/variant.h"
#include "common/identifiers.h"

namespace common {

com::Ref<IHostFrameworkFacet> FindItem(IHostApplication* application, const CLSID& clsid) {
  com::Ref<IHostDocument> document;
  com::Ref<IHostCommandBars> bars;
  com::Ref<IHostIdentifier> id;
  com::Ref<IHostFrameworkFacet> found;
  if (!application || FAILED(application->get_Document(document.Out())) || !document) return nullptr;
  if (FAILED(document->get_CommandBars(bars.Out())) || !bars || FAILED(CreateUID(clsid, &id))) return nullptr;
  // The result isn't tested: `found` stays null if there is no such item, and that is the answer.
  bars->Find(com::Variant(id.get()), VARIANT_TRUE, VARIANT_TRUE, found.Out());
  return found;
}

HRESULT TakeTool(IHostApplication* application, const CLSID& clsid) {
  const com::Ref<IHostFrameworkFacet> tool = FindItem(application, clsid);
  return tool ? application->put_CurrentTool(tool) : E_FAIL;
}

void PutToolAway(IHostApplication* application, const CLSID& clsid, IHostFrameworkFacet* next) {
  com::Ref<IHostFrameworkFacet> current;
  com::Ref<IHostCommand> inHand, tool;
  VARIANT_BOOL complete = VARIANT_TRUE;
  application->get_CurrentTool(current.Out());
  if (current) current->get_Command(inHand.Out());
  if (const auto item = FindItem(application, clsid)) item->get_Command(tool.Out());
  // The tool in hand and the item found are reached by different ways, so they are compared as COM
  // objects and not as pointers. If another tool is in hand, it stays.
  if (!tool || !com::SameObject(tool, inHand)) return;
  tool.As<IHostTool>()->Deactivate(&complete);  // the plain pointer would only take its place
  application->put_CurrentTool(next);
}

}  // namespace common
