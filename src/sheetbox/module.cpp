/*
 * Defines com::thisLibrary, the table that ties the property dialog and the edit dialog to the
 * CLSIDs and ProgIDs they are created by.
 */
#include "com/module.h"

#include "sheetbox/edit_dialog.h"
#include "sheetbox/property_dialog.h"

const com::Library com::thisLibrary = {
    .libid = "{F789BD38-27A7-11D3-BB23-204C4F4F5020}"_guid,
    .name = u"Vosk Benchwise Utility Sheetbox",
    .classes =
        {
            com::Class<sheetbox::PropertyDialog>(CLSID_PropertyDlg, u"voskQuarto.Utility.PropertyDlg.1"),
            com::Class<sheetbox::EditDialog>(CLSID_EditDlg, u"voskQuarto.Utility.EditDlg.1"),
        },
};
