/*
 * Describes the library to the COM layer: its type library ID, its name, the classes clients can
 * create by class ID or program ID, and what runs on registration.
 */
#include "com/module.h"

#include "unitbase/environment.h"
#include "unitbase/quantity.h"
#include "unitbase/unit.h"
#include "unitbase/unit_folder.h"
#include "unitbase/value_converter.h"

// Environment is the one singleton; it holds the folder, the watch and the units read from files.
// Registration runs ChooseUnitFolder, unregistration ForgetUnitFolder.
const com::Library com::thisLibrary = {
    .libid = "{7C21FD61-4514-11D4-BA17-8C0219000000}"_guid,
    .name = u"Vosk Benchwise Unitbase",
    .classes =
        {
            com::Class<unitbase::Unit>(CLSID_Unitbase, u"voskQuarto.Unitbase.Unitbase.1"),
            com::Class<unitbase::Quantity>(CLSID_UnitbaseBase, u"voskQuarto.Unitbase.UnitbaseBase.1"),
            com::Class<unitbase::ValueConverter>(CLSID_ScalarValueConverter,
                                                 u"voskQuarto.Unitbase.ScalarValueConverter.1"),
            com::Singleton<unitbase::Environment>(CLSID_UnitbaseEnvironment,
                                                  u"voskQuarto.Unitbase.UnitbaseEnvironment.1"),
        },
    .onRegister = &unitbase::ChooseUnitFolder,
    .onUnregister = &unitbase::ForgetUnitFolder,
};
