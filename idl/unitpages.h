// Property pages for units of measure, and what the page for bases works on.
#pragma once

#include "idl/unitbase.h"

// The bases that a user may choose from, one of which may be edited. Two bases never have the same type ID.
struct IUnitbaseDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BEF2819B-4EAB-11D4-BA1E-BC7C9D000000}"_guid;
  virtual HRESULT get_ReadOnlyBaseCount(int32_t* Count) = 0;
  virtual HRESULT get_ReadOnlyBase(int32_t Index, IUnitbaseBase** ReadOnlyBase) = 0;
  virtual HRESULT get_ReadWriteBase(IUnitbaseBase** ReadWriteBase) = 0;
  virtual HRESULT putref_ReadWriteBase(IUnitbaseBase* ReadWriteBase) = 0;
  virtual HRESULT get_SelectedBase(IUnitbaseBase** SelectedBase) = 0;
  virtual HRESULT get_SelectedBaseTypeID(BSTR* TypeID) = 0;
  // One of the bases on offer, or null.
  virtual HRESULT SetSelectedBase(IUnitbaseBase* SelectedBase, BSTR TypeID) = 0;
  virtual HRESULT AddReadOnlyBase(IUnitbaseBase* ReadOnlyBase) = 0;
  virtual HRESULT AddReadOnlyBases(IEnumUnitbaseBase* ReadOnlyBases) = 0;  // passes over those it has
};

// A base together with an identifier.
struct IUnitbaseBaseDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FE401733-4060-11D5-BB15-1AB055000000}"_guid;
  virtual HRESULT get_Base(IUnitbaseBase** SelectedBase) = 0;
  virtual HRESULT get_BaseTypeID(BSTR* TypeID) = 0;
  virtual HRESULT SetBase(IUnitbaseBase* Base, BSTR TypeID) = 0;
};

inline constexpr GUID CLSID_UnitbaseBaseGeneralPP = "{B179CEA7-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr GUID CLSID_UnitbaseUnitPP = "{B179CEB3-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr GUID CLSID_UnitbaseBasePP = "{BEF28199-4EAB-11D4-BA1E-BC7C9D000000}"_guid;
inline constexpr GUID CLSID_UnitbaseDef = "{BEF2819C-4EAB-11D4-BA1E-BC7C9D000000}"_guid;
inline constexpr GUID CLSID_UnitbaseBaseDef = "{FE401734-4060-11D5-BB15-1AB055000000}"_guid;
