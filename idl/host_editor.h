// What the host's editing tools ask of others: places to snap to and operations that can be undone.
#pragma once

#include "idl/types.h"

struct IHostGeometry;
struct IHostPoint;

// Registered in this category.
inline constexpr GUID CATID_HostSnapAgents = "{5844F9F6-DC03-11D2-9F26-00C04F6BC979}"_guid;

struct IHostSnapAgent : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BF2E52B9-E7B5-4D12-A213-B4AA1AA0F83E}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  // Moves `Point` when there is something within `Tolerance`, in
  // the units of the point; `Snapped` may be null.
  virtual HRESULT Snap(IHostGeometry* Geometry, IHostPoint* Point, double Tolerance,
                       VARIANT_BOOL* Snapped) = 0;
};

struct IHostOperation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{80A807AB-7BB9-11D0-87EC-080009EC732A}"_guid;
  virtual HRESULT get_MenuString(BSTR* Text) = 0;
  virtual HRESULT get_CanUndo(VARIANT_BOOL* CanUndo) = 0;
  virtual HRESULT get_CanRedo(VARIANT_BOOL* CanRedo) = 0;
  virtual HRESULT Do() = 0;
  virtual HRESULT Undo() = 0;
  virtual HRESULT Redo() = 0;
};
