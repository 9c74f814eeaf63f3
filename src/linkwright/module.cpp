/*
 * Lists the COM classes that this library offers, in one constant table that ties each C++ type to
 * its CLSID and its registered name. The categories given with In are how the host finds what to
 * offer: commands and tools are in the one for map commands, the shared extension in the one for
 * editor extensions. The zoom page has no category.
 */
#include "com/module.h"

#include "idl/host_application.h"
#include "linkwright/commands/auto_link_command.h"
#include "linkwright/commands/computations_command.h"
#include "linkwright/commands/link_command.h"
#include "linkwright/commands/unlink_command.h"
#include "linkwright/commands/update_command.h"
#include "linkwright/link_commands.h"
#include "linkwright/tools/link_tool.h"
#include "linkwright/tools/unlink_tool.h"
#include "linkwright/zoom_page.h"

using namespace linkwright;

// C++ names and registered names are independent: AutoLinkCommand is registered as
// AutoLinkDorovaVovereCommand. A type can be renamed freely, but CLSIDs and registered names are
// what clients look up and have to stay. LinkCommands, the extension, and LinkCommand, a command,
// differ by one letter and must not be swapped, as their categories differ.
const com::Library com::thisLibrary = {
    .libid = LIBID_Linkwright,
    .name = u"Vosk Benchwise Linkwright",
    .classes =
        {
            com::Class<LinkTool>(CLSID_LinkTool, u"voskQuarto.Kelvar.LinkTool.1").In({CATID_HostMapCommands}),
            com::Class<UnlinkTool>(CLSID_UnlinkTool, u"voskQuarto.Kelvar.UnlinkTool.1")
                .In({CATID_HostMapCommands}),
            com::Class<UpdateCommand>(CLSID_UpdateCommand, u"voskQuarto.Kelvar.UpdateCommand.1")
                .In({CATID_HostMapCommands}),
            com::Class<LinkCommand>(CLSID_LinkCommand, u"voskQuarto.Kelvar.LinkCommand.1")
                .In({CATID_HostMapCommands}),
            com::Class<LinkCommands>(CLSID_LinkCommandExtension, u"voskQuarto.Kelvar.LinkCommandExtension.1")
                .In({CATID_HostEditorExtensions}),
            com::Class<ConflictZoomPage>(CLSID_LinkConflictGeneralPP,
                                         u"voskQuarto.Kelvar.LinkConflictGeneralPP.1"),
            com::Class<ShowConflictsCommand>(CLSID_ShowLinkConflictsCommand,
                                             u"voskQuarto.Kelvar.ShowLinkConflictsCommand.1")
                .In({CATID_HostMapCommands}),
            com::Class<UnlinkCommand>(CLSID_UnlinkCommand, u"voskQuarto.Kelvar.UnlinkCommand.1")
                .In({CATID_HostMapCommands}),
            com::Class<AutoLinkCommand>(CLSID_AutoLinkDorovaVovereCommand,
                                        u"voskQuarto.Kelvar.AutoLinkDorovaVovereCommand.1")
                .In({CATID_HostMapCommands}),
            com::Class<ComputationsCommand>(CLSID_FromFeatureToComputationsCommand,
                                            u"voskQuarto.Kelvar.FromFeatureToComputationsCommand.1")
                .In({CATID_HostMapCommands}),
        },
};
