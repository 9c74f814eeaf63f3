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
  bars->Find(com::Variant(id.get()), VARIANT_TRUE, VARIANT_TRUE, found.Out());
  return found;
}

HRESULT TakeTool(IHostApplication* application, const CLSID& clsid) {
  const com::Ref<IHostFrameworkFacet> tool = FindItem(application, clsid);
  return tool ? application->put_CurrentTool(tool) : E_FAIL;
}

}  // namespace common
