#pragma once

#include "idl/host_enumerations.h"

// Rows name rows of other tables, and others may delete those while somebody edits. A workspace knows nothing
// of that; its extensions do, and may answer this. The workspace answers for all of them.
struct IHostEditCheck : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4B7A1F0E-5D0C-4C39-9E2B-7C1D9A60E5F3}"_guid;
  // Before a save, once others have saved in the session's time. The extension changes the edits so that they
  // fit. HOST_E_EDITS_CONFLICT with a description: it had to, and people should know before they save again.
  virtual HRESULT CheckEdits() = 0;
};

// Extensions may answer this, too: before a save of a shared workspace, but not when it is refused since
// others have saved.
struct IHostSaveEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8C0E2C55-1B63-4A37-9F0D-52E6B7D1A94C}"_guid;
  virtual HRESULT BeforeSave() = 0;
};

// Answered by tables: what the edit session has done to their rows.
struct IHostEditedRows : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E1D64C52-83A9-4F4E-B0E7-2A9F3C7B1D48}"_guid;
  // Their IDs as a sub-select for conditions; empty: there are none.
  virtual HRESULT get_Stored(BSTR* List) = 0;
  virtual HRESULT get_Deleted(BSTR* List) = 0;
  virtual HRESULT get_Changed(BSTR* List) = 0;  // of the stored ones those that others have, too
  // Deleted rows that match come back as the others have them.
  virtual HRESULT BringBack(BSTR Where, IHostEnumIDs** IDs) = 0;
};
