#include "calcweb/command_bars.h"

#include "com/variant.h"
#include "common/identifiers.h"

namespace calcweb {

com::Ref<IHostFrameworkFacet2> FindBar(IHostApplication* application, const CLSID& clsid) {
  com::Ref<IHostDocument> document;
  com::Ref<IHostCommandBars> bars;
  com::Ref<IHostIdentifier> id;
  com::Ref<IHostFrameworkFacet> found;
  if (!application || FAILED(application->get_Document(document.Out())) || !document) return nullptr;
  if (FAILED(document->get_CommandBars(bars.Out())) || !bars) return nullptr;
  if (FAILED(common::CreateUID(clsid, &id))) return nullptr;
  bars->Find(com::Variant(id.get()), VARIANT_TRUE, VARIANT_TRUE, found.Out());
  return found.As<IHostFrameworkFacet2>();
}

}  // namespace calcweb
