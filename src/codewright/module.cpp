/*
 * Declares the two classes that this COM library offers: the code handler, listed in the category
 * of JEX format code handlers, and its settings page, which is given no category and is marked
 * Bare instead.
 */
#include "com/module.h"

#include "codewright/code_handler.h"
#include "codewright/settings_page.h"
#include "idl/wordport.h"

const com::Library com::thisLibrary = {
    .libid = LIBID_Codewright,
    .name = u"Vosk Benchwise Converters JEX Operation Code Handlers",
    .classes =
        {
            com::Class<codewright::CodeHandler>(CLSID_JEXOpCodeHandlerPivora,
                                                u"voskQuarto.Portnames.JEXOpCodeHandlerPivora.1")
                .In({CATID_JEXFormatCodeHandlers}),
            com::Class<codewright::SettingsPage>(CLSID_JEXOpCodeSettingsPivoraPP,
                                                 u"voskQuarto.Portnames.JEXOpCodeSettingsPivoraPP.1")
                .Bare(),
        },
};
