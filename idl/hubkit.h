// Hubkit: component categories as others look them up, chained errors, and a stream in memory.
#pragma once

#include "idl/types.h"

inline constexpr GUID LIBID_Hubkit = "{E99E6341-01C8-11D4-BBEA-204C4F4F5020}"_guid;
inline constexpr CLSID CLSID_CatMgr = "{E99E6353-01C8-11D4-BBEA-204C4F4F5020}"_guid;
inline constexpr CLSID CLSID_MemStream = "{B179CE94-4822-11D4-BA1A-345B85000000}"_guid;
inline constexpr CLSID CLSID_ErrorInfoCollection = "{4831A5C8-EA7D-11D5-9253-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_ErrorInfoEx = "{4831A5CA-EA7D-11D5-9253-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_ComponentCategoryCache = "{4A743542-27D5-4847-A177-EA86BFF796ED}"_guid;

struct IErrorInfo;

// ---- categories

struct IEnumClassID : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3968188E-5EDC-49C0-81CD-A8BFDA905861}"_guid;
  virtual HRESULT get_Category(GUID* Category) = 0;
  virtual HRESULT get_CategoryAsProgID(BSTR* Category) = 0;
  virtual HRESULT Reset() = 0;
  virtual HRESULT NextClassID(GUID* ClassID) = 0;  // S_FALSE and GUID_NULL at the end
  virtual HRESULT NextClassIDAsProgID(BSTR* ClassID) = 0;
};

// The classes of each category that was added. Looks into the
// registry only when it changed or a category is new.
struct IComponentCategoryCache : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{284AB7E9-0707-4B22-A9AA-8B97168BD766}"_guid;
  virtual HRESULT RemoveAllCategories() = 0;
  virtual HRESULT Refresh() = 0;
  virtual HRESULT AddCategory(const GUID& Category) = 0;
  virtual HRESULT AddCategoryByProgID(BSTR ProgIDCategory) = 0;
  // The list as the last Refresh left it. E_INVALIDARG: the category was never added.
  virtual HRESULT get_ClassIDs(const GUID& Category, IEnumClassID** ClassIDs) = 0;
  virtual HRESULT get_ClassIDsByProgID(BSTR ProgIDCategory, IEnumClassID** ClassIDs) = 0;
};

// Categories that a product registered, so that its hosts add them all at once.
// RegKey names the product, as "Vosk\Benchwise".
struct IComponentCategoryRegistration : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3459BC22-BA7C-4667-9939-5C5C516ED0B3}"_guid;
  virtual HRESULT LoadRegisteredCategories(BSTR RegKey) = 0;
  virtual HRESULT DeleteRegisteredCategories(BSTR RegKey) = 0;
  virtual HRESULT RegisterCategory(BSTR RegKey, const GUID& Category) = 0;
  virtual HRESULT RegisterCategoryByProgID(BSTR RegKey, BSTR ProgIDCategory) = 0;
  virtual HRESULT UnregisterCategory(BSTR RegKey, const GUID& Category) = 0;
  virtual HRESULT UnregisterCategoryByProgID(BSTR RegKey, BSTR ProgIDCategory) = 0;
};

// Objects of the classes in a category, made one by one. Classes that can't be created are passed over.
struct IEnumCatObject : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{ACEDF4C2-01D0-11D4-BBEA-204C4F4F5020}"_guid;
  virtual HRESULT Next(IUnknown** Object) = 0;  // S_FALSE at the end
  virtual HRESULT Reset() = 0;
  virtual HRESULT Skip(int32_t NumToSkip) = 0;
};

// The category manager for callers that have texts only.
struct ICatMgr : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E99E6352-01C8-11D4-BBEA-204C4F4F5020}"_guid;
  virtual HRESULT get_CategoryDescription(BSTR Catid, BSTR* Desc) = 0;
  virtual HRESULT get_Objects(BSTR Catid, IEnumCatObject** Objects) = 0;
  virtual HRESULT CreateCategory(BSTR Catid, BSTR Desc) = 0;
  virtual HRESULT RegisterObject(BSTR Catid, BSTR Clsid) = 0;
  virtual HRESULT UnregisterObject(BSTR Catid, BSTR Clsid) = 0;
};

// ---- errors

// An error with an object attached, for readers that know what to do with it.
struct IErrorInfoEx : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4831A5C9-EA7D-11D5-9253-00508B48AE82}"_guid;
  virtual HRESULT get_CustomObject(IUnknown** CustomObject) = 0;  // E_FAIL: none
};

struct ICreateErrorInfoEx : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4A10C5E1-EB16-11D5-9253-00508B48AE82}"_guid;
  virtual HRESULT put_CustomObject(IUnknown* CustomObject) = 0;
};

// A chain of errors, the first one raised at index 0. What the
// collection tells as an error itself is its own.
struct IErrorInfoCollection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4831A5C7-EA7D-11D5-9253-00508B48AE82}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_ErrorInfo(int32_t Index, IErrorInfo** ErrorInfo) = 0;
  virtual HRESULT Add(IErrorInfo* ErrorInfo) = 0;
  virtual HRESULT Remove(int32_t Index) = 0;
  virtual HRESULT Clear() = 0;
};

// ---- memory

// A stream whose content is one block of memory. Files hold the
// content after a magic number, when that is above 0.
struct IMemStream : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B179CE93-4822-11D4-BA1A-345B85000000}"_guid;
  virtual HRESULT get_Size(uint32_t* Size) = 0;
  virtual HRESULT put_Size(uint32_t Size) = 0;
  virtual HRESULT SaveToFile(int32_t MagicNumber, BSTR FileName, VARIANT_BOOL CreateAlways) = 0;
  virtual HRESULT LoadFromFile(int32_t MagicNumber, BSTR FileName) = 0;
  // Memory that is handed over comes from malloc. Memory that isn't must
  // outlive its use and is never written to by `Write`.
  virtual HRESULT AttachToMemory(uint8_t* Memory, uint32_t Size, VARIANT_BOOL TransferOwnership) = 0;
  virtual HRESULT ImportFromMemory(uint8_t* Memory, uint32_t Size) = 0;  // copies
  virtual HRESULT get_Memory(uint8_t** Memory, uint32_t* Size) = 0;      // valid until the stream changes
};
