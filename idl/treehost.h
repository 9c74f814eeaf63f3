// Survey datasets, folders, surveys and units in the catalog.
#pragma once

#include "idl/host_catalog.h"

// Only pointers to these cross the interfaces below, so a declaration is enough; code that calls
// their members needs idl/unitbase.h.
struct IUnitbase;
struct IUnitbaseBase;

using voskTreehostError = HRESULT;
// The same number as CONNECT_E_NOCONNECTION in idl/types.h and E_SR_UNKNOWN in idl/unitbase.h, so
// a caller must know which interface answered to read it. The high bit makes it negative, and
// FAILED holds for it.
inline constexpr HRESULT E_TREEHOST_OBJECTALREADYEXISTS = MakeResult(0x80040200);

// Adds no member to the catalog's dataset interface. The iid alone sets the kind apart, so asking
// an object for this interface tests what it is; IGxSurveyFolder and IGxSurvey work the same way.
struct IGxSurveyDataset : IHostCatalogDataset {
  using Base = IHostCatalogDataset;
  static constexpr GUID iid = "{09ECA084-5BC5-11D4-BA2E-AC5866000000}"_guid;
};

struct IGxSurveyFolder : IHostCatalogDataset {
  using Base = IHostCatalogDataset;
  static constexpr GUID iid = "{F60860ED-5C43-11D4-BA2E-AC5866000000}"_guid;
};

// Extends the dataset interface directly and not the two above, so the three are siblings: a
// pointer to one doesn't convert to another, and code must query for the one it needs.
struct IGxSurvey : IHostCatalogDataset {
  using Base = IHostCatalogDataset;
  static constexpr GUID iid = "{B3A641C1-D30D-11D2-AB0B-00C04FA37B82}"_guid;
};

// The folder that holds the files of units, shown as their quantities.
struct IGxUnitbasesFolder : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B179CE9B-4822-11D4-BA1A-345B85000000}"_guid;
  virtual HRESULT get_Path(BSTR* Path) = 0;
  virtual HRESULT put_Path(BSTR Path) = 0;
};

struct IGxUnitbaseBase : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B179CE9E-4822-11D4-BA1A-345B85000000}"_guid;
  virtual HRESULT get_Base(IUnitbaseBase** Quantity) = 0;
  virtual HRESULT put_Base(IUnitbaseBase* Quantity) = 0;
};

struct IGxUnitbase : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B179CEB9-4822-11D4-BA1A-345B85000000}"_guid;
  // Members take their places in the interface's table in this order. Here each setter precedes
  // its getter, unlike in the two interfaces above; sorting them would make callers built earlier
  // reach the wrong member.
  virtual HRESULT putref_Unitbase(IUnitbase* Unitbase) = 0;
  virtual HRESULT get_Unitbase(IUnitbase** Unitbase) = 0;
  virtual HRESULT put_FileName(BSTR FileName) = 0;
  virtual HRESULT get_FileName(BSTR* FileName) = 0;
};

struct IPellionSurveyExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B679B84D-13FC-11D6-9269-00508B48AE82}"_guid;
};

// ---- classes

inline constexpr CLSID CLSID_GxSurvey = "{B3A641C2-D30D-11D2-AB0B-00C04FA37B82}"_guid;
// The first part of a class identifier in this group is that of its interface plus one: F60860ED
// is IGxSurveyFolder, F60860EE the class. Swapping them still compiles, as IID and CLSID are both
// GUID.
inline constexpr CLSID CLSID_GxSurveyFolder = "{F60860EE-5C43-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_GxSurveyDataset = "{09ECA085-5BC5-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_GxUnitbasesFolder = "{B179CE9C-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr CLSID CLSID_GxUnitbaseBase = "{B179CE9F-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr CLSID CLSID_GxUnitbase = "{B179CEBA-4822-11D4-BA1A-345B85000000}"_guid;

inline constexpr CLSID CLSID_GxSurveyDatasetExtension = "{B3A641C0-D30D-11D2-AB0B-00C04FA37B82}"_guid;
inline constexpr CLSID CLSID_GxUnitbaseFactory = "{B179CEBD-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr CLSID CLSID_GxFilterUnitbases = "{B179CEC0-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr CLSID CLSID_PellionSurveyExtension = "{B679B84E-13FC-11D6-9269-00508B48AE82}"_guid;

inline constexpr CLSID CLSID_GxSurveyMenu = "{A74CD990-1638-11D3-AB2F-00C04FA37B82}"_guid;
inline constexpr CLSID CLSID_GxSurveyDeletedMenu = "{5DA58CF0-4720-44E1-91BE-282A18146AA2}"_guid;
inline constexpr CLSID CLSID_GxSurveyFolderMenu = "{CA73014D-67F3-11D4-BA39-3A0AF8000000}"_guid;
inline constexpr CLSID CLSID_GxSurveyFolderNewMenu = "{752B48D1-6888-11D4-BA39-3A0AF8000000}"_guid;
inline constexpr CLSID CLSID_GxSurveyDatasetMenu = "{61D55C81-5CE5-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_GxSurveyDatasetNewMenu = "{61D55C82-5CE5-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_GxUnitbasesFolderMenu = "{B179CEA1-4822-11D4-BA1A-345B85000000}"_guid;
// Identifiers lie close together: B179CEB5 and B179CEB8 are menus, B179CEB9 is the interface
// IGxUnitbase. A mistyped digit still compiles, because the literal checks only the form of the
// text.
inline constexpr CLSID CLSID_GxUnitbasesFolderNewMenu = "{B179CEB8-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr CLSID CLSID_GxUnitbaseBaseMenu = "{B179CEB0-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr CLSID CLSID_GxUnitbaseBaseNewMenu = "{B179CEB5-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr CLSID CLSID_GxUnitbaseMenu = "{D8DB0FCB-4AD4-11D4-BA1C-4A492F000000}"_guid;

inline constexpr CLSID CLSID_NewSurveyCmd = "{152CC47D-F657-11D2-BAD4-204C4F4F5020}"_guid;
inline constexpr CLSID CLSID_NewSurveyFolderCmd = "{F60860F1-5C43-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_NewSurveyDatasetCmd = "{F60860EB-5C43-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CLSID CLSID_NewUnitbaseCmd = "{B179CEB2-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr CLSID CLSID_FC2SDSLinkCmd = "{28BCF803-9069-11D4-BA5C-7237F8000000}"_guid;
inline constexpr CLSID CLSID_RegisterAsVersionedCmd = "{D4E8C674-719A-11D5-BB43-00D0590C1E5C}"_guid;
inline constexpr CLSID CLSID_LockSurveyCmd = "{C3633781-22F2-478E-8384-51DA0DACC14C}"_guid;
inline constexpr CLSID CLSID_UndeleteSurveyCmd = "{1301F08F-0951-451B-9CAF-AE8856F20A32}"_guid;

// ---- commands that others add to the context menus: of datasets, surveys, deleted surveys, folders, the
// units' folder, quantities and units

inline constexpr CATID CATID_GxDatasetMenuItems = "{88BBF6F1-5CE6-11D4-BA2E-AC5866000000}"_guid;
// "Project" in these three names means what the rest of the header calls a survey: surveys,
// deleted surveys and their folders.
inline constexpr CATID CATID_GxProjectMenuItems = "{A79965F1-4878-11D4-BA1A-345B85000000}"_guid;
inline constexpr CATID CATID_GxProjectDeletedMenuItems = "{B7DF8567-675D-4344-AE11-7A0186297256}"_guid;
inline constexpr CATID CATID_GxProjectFolderMenuItems = "{2C52A2B1-5D00-11D4-BA2E-AC5866000000}"_guid;
inline constexpr CATID CATID_GxUnitbaseFolderMenuItems = "{A79965F2-4878-11D4-BA1A-345B85000000}"_guid;
// The category for quantities, the objects of IGxUnitbaseBase; the units' folder has the one
// above.
inline constexpr CATID CATID_GxUnitbaseRootMenuItems = "{6C81ABA2-48FA-11D4-BA1A-345B85000000}"_guid;
inline constexpr CATID CATID_GxUnitbaseMenuItems = "{C055DA71-4B5F-11D4-BA1C-4A492F000000}"_guid;
