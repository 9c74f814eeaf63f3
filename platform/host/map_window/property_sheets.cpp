/*
 * Finds the property pages that suit an object, shows them in one sheet and redraws the map when
 * something has changed. Both entry points lead through Edit, which takes its pages from PagesFor
 * in order of priority. A feature layer for which no page applies gets the symbol selector
 * instead. Results follow one rule: S_FALSE stands for a cancelled dialog that left nothing to
 * draw, and a failure carries a text for the caller to show.
 */
#include "host/map_window/property_sheets.h"

#include <algorithm>

#include "com/categories.h"
#include "com/events.h"
#include "com/module.h"
#include "com/variant.h"
#include "host/application/failure.h"
#include "idl/host_map.h"
#include "idl/layerpages.h"
#include "idl/sheetbox.h"

namespace host {

std::vector<CLSID> PagesFor(const CATID& category, IUnknown* object) {
  com::Array<IUnknown*> objects(VT_UNKNOWN, 1);
  if (objects.items().empty()) return {};
  // The array releases its elements when it is destroyed, and the plain assignment below takes no
  // reference. Without this call the object would lose one that belongs to somebody else.
  object->AddRef();
  objects.items()[0] = object;
  const com::Variant all = objects.ToVariant();
  std::vector<CLSID> candidates = com::ClassesOf(category);
  // This one is in no category, and nobody else opens it.
  if (category == CATID_HostLayerPages) candidates.push_back(CLSID_SurveyLayerDisplayPP);
  std::vector<std::pair<int32_t, CLSID>> pages;  // with their priorities
  for (const CLSID& clsid : candidates) {
    com::Ref<IHostPropertyPageExt> page;
    VARIANT_BOOL applies = VARIANT_FALSE;
    int32_t priority = 0;
    // Pages are created here only to be asked, and just the class is kept; the sheet gets class
    // ids. One that can't be created, fails or declines is left out, so a broken page doesn't
    // block the others.
    if (FAILED(com::CreateObject(clsid, &page)) || FAILED(page->Applies(all, &applies)) || !applies) continue;
    page->get_Priority(&priority);
    pages.emplace_back(priority, clsid);
  }
  // Lowest priority first. The sort is stable, so equal pages, also those at 0 because they gave
  // no priority, stay in the order of the candidates.
  std::stable_sort(pages.begin(), pages.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  std::vector<CLSID> sorted;
  for (const auto& [priority, clsid] : pages) sorted.push_back(clsid);
  return sorted;
}

namespace {

// Before somebody cancels a sheet he may have applied pages, or confirmed a sheet that a page opened. Layers
// know; of others it is taken for granted.
bool MustBeDrawn(IUnknown* object) {
  const auto flag = com::Query<IHostLayerFlagOption>(object);
  const auto parts = com::Query<IHostCompositeLayer>(object);
  VARIANT_BOOL changed = VARIANT_TRUE;
  int32_t count = 0;
  // In doubt it answers true: a needless redraw costs some time, a missing one leaves an outdated
  // map.
  if (!flag || FAILED(flag->get_DrawingPropsDirty(&changed)) || changed) return true;
  if (parts) parts->get_Count(&count);
  // A group counts as changed if any layer in it does, at whatever depth. For a layer without
  // parts count is 0 and the loop is skipped.
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostLayer> part;
    if (SUCCEEDED(parts->get_Layer(i, part.Out())) && part && MustBeDrawn(part)) return true;
  }
  return false;
}

HRESULT Show(IHostMapDocument* document) {
  com::Ref<IHostMapView> view;
  document->UpdateContents();
  return SUCCEEDED(document->get_ActiveView(view.Out())) && view ? view->Refresh() : S_OK;
}

HRESULT Edit(IHostApplication* application, IHostMapDocument* document, IUnknown* object,
             const CATID& category, const std::u16string& title) {
  const std::vector<CLSID> pages = PagesFor(category, object);
  if (pages.empty()) return Fail(E_FAIL, u"There are no properties to change.");
  com::Ref<IPropertyDlg> dialog;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &dialog));
  for (const CLSID& page : pages) RETURN_IF_FAILED(dialog->AppendPage(page, VARIANT_FALSE));
  RETURN_IF_FAILED(dialog->AddObject(object));
  int32_t window = 0;
  VARIANT_BOOL ok = VARIANT_FALSE;
  com::Listener applied;
  application->get_hWnd(&window);
  // Connected before DoModal, which returns only when the sheet has closed. So the map follows
  // each successful "Apply" while the sheet is still open.
  RETURN_IF_FAILED(applied.Connect(
      dialog,
      [&](int32_t event, const com::Arguments& arguments, VARIANT*) {
        if (event == DISPID_IPropertyDlgEvents_AfterApplyChanges && arguments[0].boolVal) Show(document);
      },
      DIID_IPropertyDlgEvents));
  RETURN_IF_FAILED(dialog->DoModal(voskSurveyPropertyDlgTabbed, window, com::String(title).get(),
                                   voskSurveyDlgStartupCenterOwner, 0, 0, &ok));
  // Cancel doesn't take back what was applied before, hence the second test. If nothing needs
  // drawing, only the contents list is brought up to date.
  if (ok || MustBeDrawn(object)) return Show(document);
  document->UpdateContents();
  return S_FALSE;
}

// The first symbol in the legend; a layer of features has no other.
HRESULT EditSymbol(IHostApplication* application, IHostMapDocument* document, IHostLegendInfo* legend) {
  com::Ref<IHostLegendGroup> group;
  com::Ref<IHostLegendClass> first;
  com::Ref<IHostSymbol> symbol;
  com::Ref<IHostSymbolSelector> selector;
  VARIANT_BOOL ok = VARIANT_FALSE;
  int32_t window = 0;
  RETURN_IF_FAILED(legend->get_LegendGroup(0, group.Out()));
  RETURN_IF_FAILED(group->get_Class(0, first.Out()));
  RETURN_IF_FAILED(first->get_Symbol(symbol.Out()));
  application->get_hWnd(&window);
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSymbolSelector, &selector));
  RETURN_IF_FAILED(selector->AddSymbol(symbol));
  RETURN_IF_FAILED(selector->SelectSymbol(window, &ok));
  // Up to here the legend class hasn't been given a new symbol; it gets one only after OK.
  if (!ok) return S_FALSE;
  // Index 0 is the one symbol added above, now as the user left it.
  RETURN_IF_FAILED(selector->get_Symbol(0, symbol.Out()));
  RETURN_IF_FAILED(first->putref_Symbol(symbol));
  return Show(document);
}

}  // namespace

HRESULT EditLayerProperties(IHostApplication* application, IHostMapDocument* document, IHostLayer* layer) {
  com::String name;
  layer->get_Name(name.Out());
  return com::Guard([&] {
    const auto legend = com::Query<IHostRenderedFeatureLayer>(layer).As<IHostLegendInfo>();
    // The selector is only the way out when no page applies. A layer that has neither pages nor a
    // legend goes on to Edit, which answers that there is nothing to change.
    if (legend && PagesFor(CATID_HostLayerPages, layer).empty()) {
      return EditSymbol(application, document, legend);
    }
    return Edit(application, document, layer, CATID_HostLayerPages, u"Layer Properties: " + name.str());
  });
}

HRESULT EditMapProperties(IHostApplication* application, IHostMapDocument* document) {
  com::Ref<IHostMapView> view;
  RETURN_IF_FAILED(document->get_ActiveView(view.Out()));
  return com::Guard([&] { return Edit(application, document, view, CATID_HostMapPages, u"Map Properties"); });
}

}  // namespace host
