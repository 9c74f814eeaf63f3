/*
 * Lets the user make a unit in a property sheet and saves it as a file in the catalog's folder of
 * units. Run prepares the unit and the folder, then shows the sheet; when the user finishes, the
 * listener calls Write while the sheet is still open, so that a failure can be reported there.
 * Once the sheet has closed with success, ShowInCatalog puts the unit's quantity below the folder
 * and refreshes it.
 */
#include "treehost/units/new_unit.h"

#include "com/events.h"
#include "common/unit_file_name.h"
#include "idl/sheetbox.h"
#include "idl/unitbase.h"
#include "idl/unitpages.h"
#include "os/files.h"
#include "treehost/units/unit_entries.h"
#include "treehost/units/unit_files.h"

namespace treehost {

namespace {

constexpr common::CommandTexts kTexts = {.name = u"Benchwise_NewScalarRef",
                                         .caption = IDS_NEW_UNIT,
                                         .tooltip = IDS_NEW_UNIT_TIP,
                                         .message = IDS_NEW_UNIT_MESSAGE,
                                         .category = IDS_NEW_OBJECT,
                                         .helpFile = IDS_HELP_FILE,
                                         .helpContext = 2601};

// In the folder's own place, under a free name. Returns what is wrong.
std::u16string Write(IUnitbase* unit, IHostCatalogObject* folder) {
  com::String name, path;
  const auto place = com::Query<IGxUnitbasesFolder>(folder);
  unit->get_Name(name.Out());
  // Name and folder are checked before the disk is touched, so a refusal here leaves no empty
  // folder behind.
  if (name.empty()) return os::Text(IDS_INVALID_NAME);
  if (!place || FAILED(place->get_Path(path.Out())) || path.empty()) return os::Text(IDS_UNEXPECTED);
  if (const os::Status made = os::CreateFolders(path.view()); !made.ok()) return made.message();
  const os::Path file = common::NewUnitFile(path.view(), name);
  // An empty path from NewUnitFile stands for a name that is taken. Otherwise the text of
  // WriteUnitFile is passed on, empty on success.
  return file.empty() ? os::Text(IDS_UNIT_EXISTS) : WriteUnitFile(file, unit);
}

// Below its quantity, which may be new as well.
HRESULT ShowInCatalog(IUnitbase* unit, IHostCatalogObject* folder) {
  com::Ref<IUnitbaseBase> quantity;
  com::Ref<QuantityEntry> entry;
  com::Ref<IHostCatalogObject> listed;
  RETURN_IF_FAILED(unit->get_Base(quantity.Out()));
  RETURN_IF_FAILED(com::Create(&entry));
  RETURN_IF_FAILED(entry->put_Base(quantity));
  RETURN_IF_FAILED(com::Query<IHostCatalogObjectChildren>(folder)->AddChild(entry, listed.Out()));
  // Refresh goes to the object that AddChild hands back, so nothing here relies on that being the
  // entry made above.
  return listed->Refresh();
}

}  // namespace

NewUnitCommand::NewUnitCommand() : CatalogCommand(kTexts) {}

bool NewUnitCommand::WorksOn(const com::Ref<IHostCatalogObject>& object) {
  return object.As<IGxUnitbasesFolder>() || object.As<IGxUnitbaseBase>();
}

HRESULT NewUnitCommand::Run(const com::Ref<IHostCatalogObject>& object) {
  com::Ref<IPropertyDlg> sheet;
  com::Ref<IUnitbaseEdit> unit;
  com::Ref<IHostCatalogObject> folder = object;
  com::Listener events;
  VARIANT_BOOL ok = VARIANT_FALSE;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet));
  RETURN_IF_FAILED(com::CreateObject(CLSID_Unitbase, &unit));
  if (const auto selected = object.As<IGxUnitbaseBase>()) {
    com::Ref<IUnitbaseBase> quantity;
    // The new unit starts with the selected quantity. If that cannot be had, the command goes on
    // with the unit as it was created.
    if (SUCCEEDED(selected->get_Base(quantity.Out())) && quantity) unit->putref_Base(quantity);
    // Write needs the path of the folder, and a quantity is not one, so its parent takes its
    // place.
    RETURN_IF_FAILED(object->get_Parent(folder.Out()));
  }
  RETURN_IF_FAILED(sheet->AddObject(unit));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_UnitbaseUnitPP, VARIANT_FALSE));
  RETURN_IF_FAILED(events.Connect(
      sheet,
      [&](int32_t event, const com::Arguments&, VARIANT* result) {
        // Finish is answered with true only after the file has been written. Other events, and a
        // Finish with nowhere to put the answer, are left alone.
        if (event != DISPID_IPropertyDlgEvents_Finish || !result) return;
        const std::u16string wrong = Write(unit, folder);
        if (!wrong.empty()) sheet->ErrorMessage(com::String(wrong).get());
        *result = com::Variant(wrong.empty()).Detach();
      },
      DIID_IPropertyDlgEvents));
  RETURN_IF_FAILED(sheet->DoModal(voskSurveyPropertyDlgSinglePage, static_cast<int32_t>(Window()),
                                  com::String(os::Text(IDS_UNIT_WIZARD)).get(),
                                  voskSurveyDlgStartupCenterScreen, 0, 0, &ok));
  if (!ok) return S_OK;
  // The file exists by now, so a failure to list it does not make the command fail.
  ShowInCatalog(unit, folder);
  Show(object);
  return S_OK;
}

}  // namespace treehost
