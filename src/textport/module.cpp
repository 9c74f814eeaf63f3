/*
 * Describes this COM library in one constant table: its identifier and name, the classes it offers
 * and the category it belongs to. Each entry ties a class identifier and a program identifier to
 * the C++ class behind them: the converter, the import and export definitions, and the property
 * pages.
 */
#include "com/module.h"

#include "textport/ascii_converter.h"
#include "textport/export_definition.h"
#include "textport/import_definition.h"
#include "textport/pages/export_pages.h"
#include "textport/pages/template_pages.h"
#include "textport/pages/templates_page.h"

// Clients find a class by its CLSID or program identifier, so these must stay as they are, while
// the C++ names can change freely. The two don't always match: FormatPage stands behind the
// DelimiterDefinition page and SeparatorsPage behind the TypeDefinition page. Go by the pairs and
// not by the names when an entry is edited. A new class can be created from outside only once it
// has an entry here.
const com::Library com::thisLibrary = {
    .libid = LIBID_Textport,
    .name = u"Vosk Benchwise Converters Ascii Converter",
    .classes =
        {
            com::Class<textport::AsciiConverter>(CLSID_AsciiConverter,
                                                 u"voskQuarto.Portnames.AsciiConverter.1"),
            com::Class<textport::ImportDefinition>(CLSID_AsciiImportWizardDefinition,
                                                   u"voskQuarto.Portnames.AsciiImportWizardDefinition.1"),
            com::Class<textport::ExportDefinition>(CLSID_AsciiExportDefinition,
                                                   u"voskQuarto.Portnames.AsciiExportDefinition.1"),
            com::Class<textport::FormatPage>(
                CLSID_AsciiImportWizardDelimiterDefinitionPP,
                u"voskQuarto.Portnames.AsciiImportWizardDelimiterDefinitionPP.1"),
            com::Class<textport::SeparatorsPage>(CLSID_AsciiImportWizardTypeDefinitionPP,
                                                 u"voskQuarto.Portnames.AsciiImportWizardTypeDefinitionPP.1"),
            com::Class<textport::ColumnsPage>(CLSID_AsciiImportWizardColumnsDefinitionPP,
                                              u"voskQuarto.Portnames.AsciiImportWizardColumnsDefinitionPP.1"),
            com::Class<textport::TemplatesPage>(CLSID_AsciiExportGeneralPP,
                                                u"voskQuarto.Portnames.AsciiExportGeneralPP.1"),
            com::Class<textport::SettingsPage>(CLSID_AsciiExportSettingsPP,
                                               u"voskQuarto.Portnames.AsciiExportSettingsPP.1"),
            com::Class<textport::AttributesPage>(CLSID_AsciiExportPointAttributesPP,
                                                 u"voskQuarto.Portnames.AsciiExportPointAttributesPP.1"),
            com::Class<textport::HeaderPage>(CLSID_AsciiExportHeaderFooterPP,
                                             u"voskQuarto.Portnames.AsciiExportHeaderFooterPP.1"),
            com::Class<textport::GeneralPage>(CLSID_AsciiFormatTemplateGeneralPP,
                                              u"voskQuarto.Portnames.AsciiFormatTemplateGeneralPP.1"),
        },
    .categories = {{CATID_AsciiFormatCodeHandlers, u"Vosk Benchwise DataExchange Ascii Format", false}},
};
