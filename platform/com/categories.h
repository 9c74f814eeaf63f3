// Component categories: groups of classes that do the same job. The registry keeps them under "Component
// Categories", and with each class the ones that it implements.
#pragma once

#include "com/module.h"

inline constexpr CLSID CLSID_StdComponentCategoriesMgr = "{0002E005-0000-0000-C000-000000000046}"_guid;
inline constexpr uint32_t LOCALE_SYSTEM_DEFAULT = 0x0800;

struct CATEGORYINFO {
  CATID catid;
  uint32_t lcid = LOCALE_SYSTEM_DEFAULT;  // the only language of descriptions
  char16_t szDescription[128] = {};
};

struct ICatRegister : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0002E012-0000-0000-C000-000000000046}"_guid;
  virtual HRESULT RegisterCategories(uint32_t count, const CATEGORYINFO* categories) = 0;
  virtual HRESULT UnRegisterCategories(uint32_t count, const CATID* categories) = 0;
  virtual HRESULT RegisterClassImplCategories(const CLSID& clsid, uint32_t count,
                                              const CATID* categories) = 0;
  virtual HRESULT UnRegisterClassImplCategories(const CLSID& clsid, uint32_t count,
                                                const CATID* categories) = 0;
};

struct IEnumCLSID : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0002E000-0000-0000-C000-000000000046}"_guid;
  virtual HRESULT Next(uint32_t count, CLSID* clsids, uint32_t* fetched) = 0;  // S_FALSE: fewer than asked
  virtual HRESULT Skip(uint32_t count) = 0;
  virtual HRESULT Reset() = 0;
};

struct ICatInformation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0002E013-0000-0000-C000-000000000046}"_guid;
  virtual HRESULT GetCategoryDesc(const CATID& category, uint32_t lcid, BSTR* description) = 0;
  // Classes that implement any of the categories.
  virtual HRESULT EnumClassesOfCategories(uint32_t count, const CATID* implemented, IEnumCLSID** classes) = 0;
};

namespace com {

// The classes that implement a category, in the order of their ids.
COM_EXPORT std::vector<CLSID> ClassesOf(const CATID& category);

const Library& CategoryManagerLibrary();

}  // namespace com
