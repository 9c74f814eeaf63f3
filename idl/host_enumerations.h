// Enumerations of the host. `Next` answers S_FALSE and nothing at the end; they start at the first element.
#pragma once

#include "idl/types.h"

// Walks datasets, their names, feature classes, features, strings or numbers one at a time through
// COM interfaces of one pattern: `Next` hands out an item and moves on, `Reset` goes back to the
// start. S_FALSE passes SUCCEEDED, so a loop has to compare with S_OK or it runs past the end. The
// position belongs to the enumerator, so two users of one object take items from each other.
struct IHostDataset;
struct IHostDatasetName;
struct IHostFeature;
struct IHostFeatureClass;

struct IHostEnumDataset : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C2B25B47-4825-496A-92DD-C5A557AD42E6}"_guid;
  virtual HRESULT Next(IHostDataset** Dataset) = 0;
  virtual HRESULT Reset() = 0;
};

struct IHostEnumDatasetName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{021C3554-9B31-4CC2-ABA4-B2B881651DA3}"_guid;
  virtual HRESULT Next(IHostDatasetName** Name) = 0;
  virtual HRESULT Reset() = 0;
};

struct IHostEnumFeatureClass : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1B591DEF-E91A-4CAB-BB01-70747BD5D5CE}"_guid;
  virtual HRESULT Next(IHostFeatureClass** Class) = 0;
  virtual HRESULT Reset() = 0;
};

struct IHostEnumFeature : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8E671A67-4E52-45D6-91AB-E4CA31E8EBA8}"_guid;
  virtual HRESULT Next(IHostFeature** Feature) = 0;
  virtual HRESULT Reset() = 0;
};

struct IHostEnumStrings : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{67ABD5C0-13EB-47AD-BB42-14F3CEAB575A}"_guid;
  // The caller owns the BSTR it gets and frees it with SysFreeString before passing the same
  // variable in again.
  virtual HRESULT Next(BSTR* Text) = 0;
  virtual HRESULT Reset() = 0;
};
using IHostEnumFacet = IHostEnumStrings;

struct IHostEnumIDs : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D84B001-1521-11D2-89ED-006097AFF44E}"_guid;
  virtual HRESULT Next(int32_t* ID) = 0;  // -1 at the end
  virtual HRESULT Reset() = 0;
};
