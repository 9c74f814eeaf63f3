#pragma once

#include "idl/types.h"

// For those who store many objects in an edit session: together they cost less.
struct IHostEditTransaction : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0C6E6A52-9D3B-4C0E-8B53-6A4E6E0B7F11}"_guid;
  // Keeps nobody else from saving; where it would, it fails. What isn't a part of the session is stored at
  // once, as without it.
  virtual HRESULT StartEditTransaction() = 0;
  // Anybody may do this at any time, and edit operations do when they begin and end. A failure takes back
  // what was stored.
  virtual HRESULT EndEditTransaction() = 0;
};
