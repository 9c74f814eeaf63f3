/*
 * Gets the screen display that the feedbacks draw on from the application object given to their
 * Init methods.
 */
#include "rubberband/find_display.h"

#include "idl/host_application.h"

namespace rubberband {

HRESULT FindDisplay(IUnknown* application, com::Ref<IHostScreenDisplay>* display) {
  const auto editor = com::Query<IHostMapApplication>(application);
  if (!editor) return E_INVALIDARG;
  editor->get_Display(display->Out());
  return S_OK;
}

}  // namespace rubberband
