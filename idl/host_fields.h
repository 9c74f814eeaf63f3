// Fields, indexes, domains and geometry definitions: what a table is made of. All of them
// also exist on their own, without a workspace.
#pragma once

#include "idl/host_clone.h"

// Describes the schema of a table as COM interfaces: fields refer to a domain and a geometry
// definition, and indexes refer to a collection of fields. Reading and editing are mostly split
// into pairs that don't derive from each other, so a caller moves from one to the other with
// QueryInterface. Domains differ, with getters and setters side by side. Calls go through the
// vtable by position, so the order and signatures of the virtual methods are part of the contract
// with every compiled user.
struct IHostSpatialReference;

// The fixed int32_t base keeps the size equal on both sides of a call. A VARIANT type doesn't lead
// back to one field type: VT_I4 fits both hostFieldInteger and hostFieldOID, and VT_UNKNOWN fits
// both a shape and a blob, so code that must tell them apart has to ask for this value.
enum HostFieldType : int32_t {
  hostFieldSmallInteger = 0,  // VT_I2
  hostFieldInteger = 1,       // VT_I4
  hostFieldSingle = 2,        // VT_R4
  hostFieldDouble = 3,        // VT_R8
  hostFieldString = 4,        // VT_BSTR
  hostFieldDate = 5,          // VT_DATE
  hostFieldOID = 6,           // VT_I4, given by the table
  hostFieldGeometry = 7,      // VT_UNKNOWN, a shape
  hostFieldBlob = 8,          // VT_UNKNOWN answering IStream
};

// ---- domains

// What all domains have in common.
struct IHostDomainKind : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DF18FE0A-84BA-11D2-AB61-000000000000}"_guid;
  virtual HRESULT get_DomainID(int32_t* ID) = 0;  // of a workspace's domain; 0 before
  virtual HRESULT put_DomainID(int32_t ID) = 0;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT put_Description(BSTR Description) = 0;
  virtual HRESULT get_FieldType(HostFieldType* Type) = 0;
  virtual HRESULT put_FieldType(HostFieldType Type) = 0;
};
using HostDomainKind = IHostDomainKind;

// Coded values, in the order in which they were added.
struct IHostDomain : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FCB6BF33-475D-11D2-9932-0000F80372B4}"_guid;
  virtual HRESULT get_CodeCount(int32_t* Count) = 0;
  // The name of one code, found by position. It isn't the name of the domain, which comes from the
  // method of the same name in IHostDomainKind.
  virtual HRESULT get_Name(int32_t Index, BSTR* Name) = 0;
  virtual HRESULT get_Value(int32_t Index, VARIANT* Value) = 0;
  // Value first, name second. Both are input parameters, so by COM rules the caller still owns
  // them and clears them after the call.
  virtual HRESULT AddCode(VARIANT Value, BSTR Name) = 0;
  // Takes the coded value itself and not an index, unlike the getters above.
  virtual HRESULT DeleteCode(VARIANT Value) = 0;
};

struct IHostRangeDomain : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FCB6BF32-475D-11D2-9932-0000F80372B4}"_guid;
  virtual HRESULT get_MinValue(VARIANT* Value) = 0;
  // The bounds are put in separate calls. Moving a range from 0..10 to 20..30 passes through
  // 20..10 when the minimum goes first, and through 0..30 when the maximum does.
  virtual HRESULT put_MinValue(VARIANT Value) = 0;
  virtual HRESULT get_MaxValue(VARIANT* Value) = 0;
  virtual HRESULT put_MaxValue(VARIANT Value) = 0;
};

// ---- geometry definition

struct IHostGeometryDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{07ABF5DB-93EC-4EB0-8A92-D2C3ADE2BFB1}"_guid;
  virtual HRESULT get_AvgNumPoints(int32_t* Count) = 0;
  // A plain integer because the enumeration is declared in idl/host_geometry.h, which this header
  // doesn't include. A polygon layer, for example, answers 4, hostGeometryPolygon.
  virtual HRESULT get_GeometryType(int32_t* Type) = 0;  // HostGeometryType
  virtual HRESULT get_GridCount(int32_t* Count) = 0;    // grids are kept, without effect
  virtual HRESULT get_GridSize(int32_t Index, double* Size) = 0;
  // VARIANT_TRUE is -1, not 1, so compare with VARIANT_FALSE and don't test for equality with 1 or
  // C++ `true`.
  virtual HRESULT get_HasM(VARIANT_BOOL* HasM) = 0;
  virtual HRESULT get_HasZ(VARIANT_BOOL* HasZ) = 0;
  virtual HRESULT get_SpatialReference(IHostSpatialReference** Reference) = 0;
};

struct IHostGeometryDefEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D2A4192F-7C50-4459-AF91-83EAC256D2FA}"_guid;
  virtual HRESULT put_AvgNumPoints(int32_t Count) = 0;
  virtual HRESULT put_GeometryType(int32_t Type) = 0;
  virtual HRESULT put_GridCount(int32_t Count) = 0;
  virtual HRESULT put_GridSize(int32_t Index, double Size) = 0;
  virtual HRESULT put_HasM(VARIANT_BOOL HasM) = 0;
  virtual HRESULT put_HasZ(VARIANT_BOOL HasZ) = 0;
  // `putref` marks the passing of an object reference where `put` passes a value. The caller keeps
  // its own reference and still releases it.
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* Reference) = 0;
};

// ---- fields

struct IHostField : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5766B231-D8DC-4C29-9674-ABF60E73397A}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_AliasName(BSTR* AliasName) = 0;  // the name when no alias was put
  virtual HRESULT get_Type(HostFieldType* Type) = 0;
  // Has no counterpart in IHostFieldEdit; the pairs listed at HostFieldType show what belongs to
  // what, such as VT_DATE for hostFieldDate.
  virtual HRESULT get_VarType(int32_t* VarType) = 0;
  virtual HRESULT get_Length(int32_t* Length) = 0;
  virtual HRESULT get_Precision(int32_t* Precision) = 0;
  virtual HRESULT get_Scale(int32_t* Scale) = 0;
  virtual HRESULT get_IsNullable(VARIANT_BOOL* IsNullable) = 0;
  virtual HRESULT get_Editable(VARIANT_BOOL* Editable) = 0;
  virtual HRESULT get_Required(VARIANT_BOOL* Required) = 0;
  // Success doesn't promise an object, so test the pointer before using it. It comes as the common
  // face; for codes or bounds, query it for IHostDomain or IHostRangeDomain.
  virtual HRESULT get_Domain(IHostDomainKind** Domain) = 0;  // may be null
  virtual HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef) = 0;
  // The VARIANT may own a string or an object, so the caller initialises it before the call and
  // clears it with VariantClear afterwards.
  virtual HRESULT get_DefaultValue(VARIANT* Value) = 0;
};

// On a field of a table, the domain and the alias are written through to the workspace; the rest is fixed.
struct IHostFieldEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D2D7CD2-C42B-4CCC-A860-12E5DCAA362D}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_AliasName(BSTR AliasName) = 0;
  virtual HRESULT put_Type(HostFieldType Type) = 0;
  virtual HRESULT put_Length(int32_t Length) = 0;
  virtual HRESULT put_Precision(int32_t Precision) = 0;
  virtual HRESULT put_Scale(int32_t Scale) = 0;
  virtual HRESULT put_IsNullable(VARIANT_BOOL IsNullable) = 0;
  virtual HRESULT put_Editable(VARIANT_BOOL Editable) = 0;
  virtual HRESULT put_Required(VARIANT_BOOL Required) = 0;
  virtual HRESULT putref_Domain(IHostDomainKind* Domain) = 0;
  virtual HRESULT putref_GeometryDef(IHostGeometryDef* GeometryDef) = 0;
  virtual HRESULT put_DefaultValue(VARIANT Value) = 0;
};

// Collections hold the field objects themselves. Names compare without case.
struct IHostFields : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A39FED00-3B80-4FB9-ACB0-CE29B3287422}"_guid;
  virtual HRESULT get_FieldCount(int32_t* Count) = 0;
  virtual HRESULT get_Field(int32_t Index, IHostField** Field) = 0;
  // Check for -1 before handing the result to get_Field. Since case is ignored, "Owner" and
  // "OWNER" find the same field.
  virtual HRESULT FindField(BSTR Name, int32_t* Index) = 0;  // -1 when absent
  virtual HRESULT FindFieldByAliasName(BSTR AliasName, int32_t* Index) = 0;
};

struct IHostFieldsEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8A6B28C6-8E52-4E21-9855-7DBCD12EBFB6}"_guid;
  // One of two ways to fill a collection: set the count and put a field at each index, or append
  // with AddField.
  virtual HRESULT put_FieldCount(int32_t Count) = 0;
  virtual HRESULT putref_Field(int32_t Index, IHostField* Field) = 0;
  // The object itself is held, so a field added to two collections is shared, and a later change
  // through IHostFieldEdit shows in both.
  virtual HRESULT AddField(IHostField* Field) = 0;
  virtual HRESULT DeleteAllFields() = 0;
};

// ---- indexes

struct IHostIndex : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F08C59DC-8ECB-4D56-912E-0C1583E1604E}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_IsUnique(VARIANT_BOOL* IsUnique) = 0;
  // The same collection type that describes the columns of a table, here listing the fields that
  // the index covers.
  virtual HRESULT get_Fields(IHostFields** Fields) = 0;
};

struct IHostIndexEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{836BA8C7-4BF1-4555-8DE6-DFC83A918960}"_guid;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_IsUnique(VARIANT_BOOL IsUnique) = 0;
  virtual HRESULT putref_Fields(IHostFields* Fields) = 0;
};

struct IHostIndexes : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2E248F2E-0110-4C05-96E1-65ECFF292065}"_guid;
  virtual HRESULT get_IndexCount(int32_t* Count) = 0;
  virtual HRESULT get_Index(int32_t Index, IHostIndex** Item) = 0;
  virtual HRESULT FindIndex(BSTR Name, int32_t* Index) = 0;  // -1 when absent
};

struct IHostIndexesEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D569177A-28FB-4729-B985-D014FE43E788}"_guid;
  virtual HRESULT Add(IHostIndex* Index) = 0;
  // Works by position, so removing by name means calling FindIndex on IHostIndexes first and
  // stopping at -1.
  virtual HRESULT Remove(int32_t Index) = 0;
  virtual HRESULT RemoveAll() = 0;
};

// Class identifiers name what to create; the `iid` in each struct names the interface to ask that
// object for. `inline` lets many source files include these constants without duplicate
// definitions.
inline constexpr CLSID CLSID_HostFields = "{6B3D2163-D71F-4987-B159-B72DCDB8ADB1}"_guid;
inline constexpr CLSID CLSID_HostField = "{29E503D9-EFCC-457A-B5A3-7CBF888F3254}"_guid;
inline constexpr CLSID CLSID_HostIndexes = "{BABB7D47-6F56-41BB-B1FD-E797F70A4793}"_guid;
inline constexpr CLSID CLSID_HostIndex = "{29626AEF-03B5-463C-B7B0-BB1D5B2F7C3B}"_guid;
inline constexpr CLSID CLSID_HostGeometryDef = "{04F80862-31E3-48F8-A07D-DB1989AA61F7}"_guid;
// The two kinds of domain are separate classes, so the choice between a list of codes and a range
// is made at creation.
inline constexpr CLSID CLSID_HostCodedValueDomain = "{07B3C707-82D2-4A13-97ED-350846AEC052}"_guid;
inline constexpr CLSID CLSID_HostRangeDomain = "{D12DF65F-D178-4D12-A584-2C4E042C0B5D}"_guid;
