#include "com/module.h"

const com::Library com::thisLibrary = {
    .libid = "{665F33BA-5C12-4A2D-A27A-B380B569C0A9}"_guid,
    .name = u"Host Applications",
    .classes = {},
};
