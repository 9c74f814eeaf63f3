#include "com/module.h"

#include "host/editor/edit_watch.h"

const com::Library com::thisLibrary = {
    .libid = "{665F33BA-5C12-4A2D-A27A-B380B569C0A9}"_guid,
    .name = u"Host Applications",
    .classes =
        {
            com::Class<host::EditWatch>(host::CLSID_EditWatch, u"HostApplications.EditWatch.1")
                .In({CATID_HostWorkspaceExtensions}),
        },
};
