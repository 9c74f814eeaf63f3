/*
 * Lists the classes that can be created from outside, each with its class id and program id, in
 * one constant table. It has no logic of its own; a class added to the library needs its header
 * above and an entry in the table.
 */
#include "com/module.h"

#include "gridworks/columns/cell_edits.h"
#include "gridworks/columns/choice_list.h"
#include "gridworks/columns/grid_column.h"
#include "gridworks/columns/text_format.h"
#include "gridworks/property_grid.h"
#include "gridworks/resource_ids.h"
#include "gridworks/rows/read_only_row.h"
#include "gridworks/sample_data.h"
#include "gridworks/ultra_grid.h"

using namespace gridworks;

// Defines the object that com/module.h declares, so the qualified name must stay. Clients find
// classes by these ids and program ids, so changing one breaks them; the text, integer and decimal
// editors have a different prefix from the rest. UltraGrid alone is marked as a control, with a
// toolbox picture. PropertyGrid::Advise makes its columns by CLSID_GridColumn.
const com::Library com::thisLibrary = {
    .libid = "{26321571-5275-11D4-BA21-60D6E2000000}"_guid,
    .name = u"Vosk Benchwise Utility Gridworks",
    .classes =
        {
            com::Class<UltraGrid>(CLSID_UltraGrid, u"voskQuarto.Utility.UltraGrid.1").Control(IDB_TOOLBOX),
            com::Class<SampleData>(CLSID_UltraGridDataObject, u"voskQuarto.Utility.UltraGridDataObject.1"),
            com::Class<GridColumn>(CLSID_GridColumn, u"voskQuarto.Utility.GridColumn.1"),
            com::Class<TextFormat>(CLSID_TextFormat, u"voskQuarto.Utility.TextFormat.1"),
            com::Class<ReadOnlyRow>(CLSID_ReadOnlyGridRow, u"voskQuarto.Utility.ReadOnlyGridRow.1"),
            com::Class<PropertyGrid>(CLSID_PropertyGridAdapter, u"voskQuarto.Utility.PropertyGridAdapter.1"),
            com::Class<BasicEdit>(CLSID_GridCellEditBasic, u"voskQuarto.Utility.GridCellEditBasic.1"),
            com::Class<TextEdit>(CLSID_GridCellEditText, u"Gridworks.GridCellEditText.1"),
            com::Class<IntegerEdit>(CLSID_GridCellEditInteger, u"Gridworks.GridCellEditInteger.1"),
            com::Class<DecimalEdit>(CLSID_GridCellEditDecimal, u"Gridworks.GridCellEditDecimal.1"),
            com::Class<ChoiceList>(CLSID_GridCellEditComboBox, u"voskQuarto.Utility.GridCellEditComboBox.1"),
            com::Class<ControlEdit>(CLSID_GridCellEditActiveX, u"voskQuarto.Utility.GridCellEditActiveX.1"),
            com::Class<FileEdit>(CLSID_GridCellEditFileDialog,
                                 u"voskQuarto.Utility.GridCellEditFileDialog.1"),
        },
};
