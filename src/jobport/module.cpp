/*
 * Tells the COM library code which classes this module offers, under which class and program
 * identifiers, and which category belongs to it. The converter and its units page are created
 * through these entries.
 */
#include "com/module.h"

#include "jobport/job_converter.h"
#include "jobport/units_page.h"

const com::Library com::thisLibrary = {
    .libid = LIBID_Jobport,
    .name = u"Vosk Benchwise Converters Geodimeter Converter",
    .classes =
        {
            com::Class<jobport::JobConverter>(CLSID_GeodimeterFormatConverter,
                                              u"voskQuarto.Portnames.GeodimeterFormatConverter.1"),
            com::Class<jobport::UnitsPage>(CLSID_GeodimeterImportUnitsPP,
                                           u"Jobport.GeodimeterImportUnitsPP.1"),
        },
    .categories = {{CATID_GeodimeterFormatCodeHandlers, u"Vosk Benchwise DataExchange Geodimeter Format",
                    false}},
};
