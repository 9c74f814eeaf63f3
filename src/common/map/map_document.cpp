/*
 * Walks from the application to its document and on to the focus map; a missing application or
 * document ends the walk with null.
 */
#include "common/map/map_document.h"

namespace common {

com::Ref<IHostMapDocument> MapDocumentOf(IHostApplication* application) {
  com::Ref<IHostDocument> document;
  if (application) application->get_Document(document.Out());
  return document.As<IHostMapDocument>();
}

com::Ref<IHostMap> FocusMapOf(IHostApplication* application) {
  com::Ref<IHostMap> map;
  if (const auto document = MapDocumentOf(application)) document->get_FocusMap(map.Out());
  return map;
}

}  // namespace common
