// Which folder holds the unit files of this computer:
//
//   HKEY_LOCAL_MACHINE\Software\Vosk\Rivera Reruduvuro, value FolderPath
#pragma once

#include "idl/types.h"
#include "os/paths.h"

namespace unitbase {

os::Path UnitFolder();  // chooses one when nobody has yet; empty: there is none
HRESULT SetUnitFolder(const os::Path& folder);

// In the host's install folder, beside this library, or where the user may write. Made when it is missing.
HRESULT ChooseUnitFolder();
HRESULT ForgetUnitFolder();  // the folder and its files stay

}  // namespace unitbase
