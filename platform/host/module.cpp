#include "com/module.h"

#include "host/catalog/browse_dialog.h"
#include "host/catalog/disk_entries.h"
#include "host/catalog/filters.h"
#include "host/catalog/item_commands.h"
#include "host/editor/edit_watch.h"
#include "host/map_window/layer_commands.h"
#include "idl/treehost.h"
#include "os/process.h"
#include "os/registry.h"

using namespace host;

namespace {

// The running application stands for its class.
HRESULT RunningCatalog(IUnknown* outer, const GUID& iid, void** object) {
  if (outer) return CLASS_E_NOAGGREGATION;
  CatalogApplication* application = CatalogApplication::Running();
  return application ? application->QueryInterface(iid, object) : E_FAIL;
}

// The folder above the libraries: what comes with the programs lies there, as "Coordinate Systems".
HRESULT RegisterPlace() {
  const os::RegistryKey host(HKEY_LOCAL_MACHINE, u"Software\\Vosk\\Quorin\\Desktop\\8.0");
  const os::Path library = os::ModulePath(reinterpret_cast<const void*>(&RegisterPlace));
  return host.SetText(u"InstallDir", library.Folder().Folder().text()).ok() ? S_OK : E_FAIL;
}

}  // namespace

const com::Library com::thisLibrary = {
    .libid = "{665F33BA-5C12-4A2D-A27A-B380B569C0A9}"_guid,
    .name = u"Host Applications",
    .classes =
        {
            com::Class<host::EditWatch>(host::CLSID_EditWatch, u"HostApplications.EditWatch.1")
                .In({CATID_HostWorkspaceExtensions}),
            com::Class<LayerMenuItems>(CLSID_HostLayerMenuItems, u"Host.LayerMenuItems.1"),
            com::Class<ZoomToLayerScale>(CLSID_HostZoomToLayerScale, u"Host.ZoomToLayerScale.1"),
            {.clsid = CLSID_HostCatalogApplicationObject,
             .progId = u"Host.CatalogApplication.1",
             .create = &RunningCatalog},
            com::Class<BrowseDialog>(CLSID_HostCatalogDialog, u"Host.CatalogDialog.1"),
            com::Class<FileName>(CLSID_HostCatalogObjectHelper, u"Host.FileName.1"),
            com::Class<LayerFileEntry>(CLSID_HostCatalogLayerFile, u"Host.LayerFile.1"),
            com::Class<GeographicDatasetFilter>(CLSID_HostCatalogFilterA, u"Host.GeographicDatasetFilter.1"),
            com::Class<FileFilter<IHostCoordinateSystemFile, kTextCoordinateSystems>>(
                CLSID_HostCoordinateSystemFileFilter, u"Host.CoordinateSystemFileFilter.1"),
            com::Class<FileFilter<IHostCatalogLayerFile, kTextLayers>>(CLSID_HostLayerFileFilter,
                                                                       u"Host.LayerFileFilter.1"),
            com::Class<DeleteCommand>(CLSID_HostCatalogItemF, u"Host.DeleteCommand.1"),
            com::Class<RenameCommand>(CLSID_HostCatalogItemG, u"Host.RenameCommand.1"),
            com::Class<RefreshCommand>(CLSID_HostCatalogItemH, u"Host.RefreshCommand.1"),
            com::Class<PropertiesCommand>(CLSID_HostCatalogItemZ, u"Host.PropertiesCommand.1"),
            com::Class<SurveyManagerCommand>(CLSID_SurveyManagerCommand, u"Host.SurveyManagerCommand.1")
                .In({CATID_GxDatasetMenuItems}),
        },
    .onRegister = &RegisterPlace,
};
