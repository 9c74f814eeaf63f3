#include "com/module.h"

#include "textport/ascii_converter.h"
#include "textport/export_definition.h"
#include "textport/import_definition.h"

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
        },
    .categories = {{CATID_AsciiFormatCodeHandlers, u"Vosk Benchwise DataExchange Ascii Format", false}},
};
