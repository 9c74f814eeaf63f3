/*
 * Tells the COM library code which classes this module offers. Each entry ties a class ID and a
 * program ID to the C++ class behind it, for three pages and two definition objects.
 */
#include "com/module.h"

#include "unitpages/base_definitions.h"
#include "unitpages/base_general_page.h"
#include "unitpages/base_page.h"
#include "unitpages/unit_page.h"

// Another class needs an entry with a class ID of its own. By COM's convention the ".1" that ends
// a program ID is its version.
const com::Library com::thisLibrary = {
    .libid = "{F2CA9F71-4910-11D4-BA1A-345B85000000}"_guid,
    .name = u"Vosk Benchwise Unitpages",
    .classes =
        {
            com::Class<unitpages::BaseGeneralPage>(CLSID_UnitbaseBaseGeneralPP,
                                                   u"voskQuarto.Unitbase.UnitbaseBaseGeneralPP.1")
                .Bare(),
            com::Class<unitpages::UnitPage>(CLSID_UnitbaseUnitPP, u"voskQuarto.Unitbase.UnitbaseUnitPP.1")
                .Bare(),
            com::Class<unitpages::BasePage>(CLSID_UnitbaseBasePP, u"voskQuarto.Unitbase.UnitbaseBasePP.1"),
            com::Class<unitpages::BaseChoice>(CLSID_UnitbaseDef, u"voskQuarto.Unitbase.UnitbaseDef.1"),
            com::Class<unitpages::NamedBase>(CLSID_UnitbaseBaseDef, u"voskQuarto.Unitbase.UnitbaseBaseDef.1"),
        },
};
