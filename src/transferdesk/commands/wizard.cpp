/*
 * Shows the wizard for both commands. ShowWizard gives the objects and pages to a property dialog,
 * runs it modally and calls onFinish from its Finish event, so the transfer is over before DoModal
 * returns. NewDefinition makes the object that the commands fill beforehand.
 */
#include "transferdesk/commands/wizard.h"

#include "com/events.h"
#include "com/module.h"
#include "idl/sheetbox.h"
#include "os/resources.h"
#include "transferdesk/exchange_definition.h"

namespace transferdesk {

HRESULT ShowWizard(const Wizard& wizard) {
  com::Ref<IPropertyDlg> sheet;
  com::Listener events;
  VARIANT_BOOL finished = VARIANT_FALSE;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet));
  for (const com::Ref<IUnknown>& object : wizard.objects) RETURN_IF_FAILED(sheet->AddObject(object));
  for (const CLSID& page : wizard.pages) RETURN_IF_FAILED(sheet->AppendPage(page, VARIANT_FALSE));
  // Has to be connected before DoModal, which returns only once the dialog is closed. The handler
  // borrows `wizard`, which lives longer than `events`.
  RETURN_IF_FAILED(events.Connect(
      sheet,
      [&](int32_t event, const com::Arguments&, VARIANT* result) {
        if (event == DISPID_IPropertyDlgEvents_Finish && result)
          *result = com::Variant(wizard.onFinish()).Detach();
      },
      DIID_IPropertyDlgEvents));
  const HRESULT result = sheet->DoModal(voskSurveyPropertyDlgWizard, static_cast<int32_t>(wizard.owner),
                                        com::String(os::Text(wizard.title)).get(),
                                        voskSurveyDlgStartupCenterScreen, 0, 0, &finished);
  // Done whatever DoModal answered, hence the kept result. front() needs at least one object in
  // the list.
  if (const auto definition = wizard.objects.front().As<IChosenFormat>()) definition->ForgetSurveys();
  return result;
}

HRESULT NewDefinition(voskTransfercoreType type, com::Ref<IDataExchangeDef>* definition) {
  if (FAILED(com::CreateObject(CLSID_DataExchangeDef, definition))) return E_UNEXPECTED;
  return (*definition)->put_DataExchangeType(type);
}

}  // namespace transferdesk
