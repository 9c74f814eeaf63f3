/*
 * Finds a view for a layer by asking live objects: views of the category come first, in the order
 * of the enumeration, and the first to accept wins.
 */
#include "layerhost/layers/identify_views.h"

#include "com/module.h"
#include "common/categories.h"
#include "common/registry_values.h"
#include "idl/layerpages.h"

namespace layerhost {

namespace {

bool CanShow(ISurveyObjectIdentifyObj* view, IHostLayer* layer) {
  const auto shown = com::Query<IHostIdentifyView>(view);
  // Stays false if the view doesn't answer.
  VARIANT_BOOL can = VARIANT_FALSE;
  return shown && SUCCEEDED(shown->CanIdentify(layer, &can)) && can;
}

}  // namespace

CLSID FindIdentifyView(IHostLayer* layer) {
  common::CategoryEnumerator views(CATID_HostIdentifyViews);
  CLSID clsid;
  com::Ref<ISurveyObjectIdentifyObj> view;
  while (views.Next(&view, &clsid)) {
    if (CanShow(view, layer)) return clsid;
  }
  const os::RegistryKey settings(HKEY_LOCAL_MACHINE, kHostSettingsKey);
  clsid = common::RegReadGuid(settings, kDefaultIdentifyView);
  // CanShow needs an instance, so the default is created just to be asked; it can refuse the layer
  // too.
  const bool created = clsid != GUID_NULL && SUCCEEDED(com::CreateObject(clsid, &view));
  return created && CanShow(view, layer) ? clsid : GUID_NULL;
}

}  // namespace layerhost
