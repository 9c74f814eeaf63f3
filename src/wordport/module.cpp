/*
 * Describes the library to the COM module code: its type library, the two classes that can be
 * created by CLSID and the category of code handlers. SurveyFormat isn't listed, as a converter
 * creates its own.
 */
#include "com/module.h"

#include "wordport/format_template.h"
#include "wordport/jex_converter.h"

const com::Library com::thisLibrary = {
    .libid = LIBID_Wordport,
    .name = u"Vosk Benchwise Converters JEX Converter",
    .classes =
        {
            com::Class<wordport::JexConverter>(CLSID_JEXFormatConverter,
                                               u"voskQuarto.Portnames.JEXFormatConverter.1"),
            com::Class<wordport::FormatTemplate>(CLSID_JEXFormatTemplate,
                                                 u"voskQuarto.Portnames.JEXFormatTemplate.1"),
        },
    .categories = {{CATID_JEXFormatCodeHandlers, u"Vosk Benchwise DataExchange JEX Format", false}},
};
