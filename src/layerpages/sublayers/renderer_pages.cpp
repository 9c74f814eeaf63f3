/*
 * Finds the property page that belongs to a renderer and draws that page's preview picture. The
 * link is the renderer's class id: each page in the category is asked which class it serves, and
 * the first match wins.
 */
#include "layerpages/sublayers/renderer_pages.h"

#include "com/stream.h"
#include "common/categories.h"
#include "common/identifiers.h"
#include "idl/layerhost.h"
#include "ui/drawing/look.h"
#include "ui/drawing/scaled_picture.h"

namespace layerpages {

com::Ref<ISurveyRendererPropertyPage> FindRendererPage(const CLSID& renderer) {
  common::CategoryEnumerator pages(CATID_RendererPages);
  // Without a class there is nothing to look for, so GUID_NULL ends the search before it begins.
  for (com::Ref<ISurveyRendererPropertyPage> page; renderer != GUID_NULL && pages.Next(&page);) {
    com::Ref<IHostIdentifier> its;
    if (SUCCEEDED(page->get_RendererClsid(its.Out())) && common::GuidFromUID(its) == renderer) return page;
  }
  return nullptr;
}

// A renderer tells its class through IPersistStream. One without that interface keeps GUID_NULL
// and so gets no page.
com::Ref<ISurveyRendererPropertyPage> FindRendererPage(ISurveyRenderer* renderer) {
  CLSID clsid = GUID_NULL;
  if (const auto stored = com::Query<IPersistStream>(renderer)) stored->GetClassID(&clsid);
  return FindRendererPage(clsid);
}

void DrawPreview(const ui::DrawItem& button, ISurveyRendererPropertyPage* page) {
  uint32_t picture = 0;
  // The background comes first: it wipes the preview of the row selected before and is all that
  // remains when there is no picture.
  ui::FillRect(button.dc, button.rect, ui::GetSysColorBrush(ui::COLOR_BTNFACE));
  if (!page || FAILED(page->get_PreviewImage(&picture)) || !picture) return;
  if (const ui::Bitmap* pixels = ui::GetBitmap(picture)) ui::DrawScaled(button.dc, button.rect, *pixels);
}

}  // namespace layerpages
