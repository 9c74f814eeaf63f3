// Rows, features, buffers, filters, cursors and selections.
//
// A value of a field has the type named at HostFieldType, or VT_NULL. Blobs come as streams at position 0; a
// stream that is put is stored whole, whatever its position.
#pragma once

#include "idl/host_enumerations.h"
#include "idl/host_fields.h"

struct IHostEnvelope;
struct IHostGeometry;
struct IHostObjectClass;
struct IHostTable;
struct IHostWorkspace;

// Values to insert. A buffer stays usable after it was inserted.
struct IHostRowBuffer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{784AA3B5-FD8F-4928-8970-E6B92DE37890}"_guid;
  virtual HRESULT get_Value(int32_t Index, VARIANT* Value) = 0;
  virtual HRESULT put_Value(int32_t Index, VARIANT Value) = 0;
  virtual HRESULT get_Fields(IHostFields** Fields) = 0;
};

struct IHostRow : IHostRowBuffer {
  using Base = IHostRowBuffer;
  static constexpr GUID iid = "{B88D9DF5-86BD-4EC6-BAB9-19B8A7C394EC}"_guid;
  virtual HRESULT get_HasOID(VARIANT_BOOL* HasOID) = 0;
  virtual HRESULT get_OID(int32_t* OID) = 0;
  virtual HRESULT get_Table(IHostTable** Table) = 0;
  virtual HRESULT Store() = 0;
  virtual HRESULT Delete() = 0;
  virtual HRESULT get_Class(IHostObjectClass** Class) = 0;
};

struct IHostFeature : IHostRow {
  using Base = IHostRow;
  static constexpr GUID iid = "{D4803EE9-79F4-11D0-97FC-0080C7F79481}"_guid;
  virtual HRESULT get_ShapeCopy(IHostGeometry** Shape) = 0;
  virtual HRESULT get_Shape(IHostGeometry** Shape) = 0;
  virtual HRESULT putref_Shape(IHostGeometry* Shape) = 0;  // null clears
  virtual HRESULT get_Extent(IHostEnvelope** Extent) = 0;
  virtual HRESULT get_FeatureType(int32_t* Type) = 0;  // 1, a simple feature
};

// The shape of a feature buffer.
struct IHostFeatureBuffer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00DA5EE0-3BAB-48C1-B823-613E22221CBB}"_guid;
  virtual HRESULT get_Shape(IHostGeometry** Shape) = 0;
  virtual HRESULT putref_Shape(IHostGeometry* Shape) = 0;
};
using IHostRowFacet = IHostFeatureBuffer;

// What changed since the row was read or stored.
struct IHostRowChanges : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F8389528-1ED5-43D9-B34E-81D84333C9D5}"_guid;
  virtual HRESULT get_OriginalValue(int32_t Index, VARIANT* Value) = 0;
  virtual HRESULT get_ValueChanged(int32_t Index, VARIANT_BOOL* Changed) = 0;
};
using IHostDatabaseFacet = IHostRowChanges;

// ---- filters

struct IHostQueryFilter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{ED63FDD6-09DD-441F-B6A4-5AFBD873C942}"_guid;
  virtual HRESULT get_SubFields(BSTR* SubFields) = 0;
  virtual HRESULT put_SubFields(BSTR SubFields) = 0;  // "A,B"; empty or "*": every field
  virtual HRESULT AddField(BSTR Name) = 0;            // to the sub-fields
  virtual HRESULT get_WhereClause(BSTR* WhereClause) = 0;
  virtual HRESULT put_WhereClause(BSTR WhereClause) = 0;
  // The reference into which shapes of a field are projected; null: as stored.
  virtual HRESULT get_OutputSpatialReference(BSTR FieldName, IHostSpatialReference** Reference) = 0;
  virtual HRESULT putref_OutputSpatialReference(BSTR FieldName, IHostSpatialReference* Reference) = 0;
};

struct IHostSpatialFilter : IHostQueryFilter {
  using Base = IHostQueryFilter;
  static constexpr GUID iid = "{9CE20FA2-EFEE-4A70-A21E-6EA7CF94ED0B}"_guid;
  virtual HRESULT get_SearchOrder(int32_t* Order) = 0;
  virtual HRESULT put_SearchOrder(int32_t Order) = 0;  // 0, the only one
  virtual HRESULT get_SpatialRel(int32_t* Relation) = 0;
  virtual HRESULT put_SpatialRel(int32_t Relation) = 0;  // HostSpatialRelation
  virtual HRESULT get_Geometry(IHostGeometry** Geometry) = 0;
  virtual HRESULT putref_Geometry(IHostGeometry* Geometry) = 0;  // shared, with its own reference
  virtual HRESULT get_Option(int32_t* Option) = 0;
  virtual HRESULT put_Option(int32_t Option) = 0;  // kept, without effect
  virtual HRESULT get_GeometryField(BSTR* FieldName) = 0;
  virtual HRESULT put_GeometryField(BSTR FieldName) = 0;
};

// ---- cursors
// Rows come in the order of their object IDs. A cursor stays valid while its table changes; rows deleted
// since are left out. With recycling every `Next` refills one row object.

struct IHostCursor : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{55030573-4C79-4D15-A4C9-6E63E5A12EE8}"_guid;
  virtual HRESULT FindField(BSTR Name, int32_t* Index) = 0;
  virtual HRESULT get_Fields(IHostFields** Fields) = 0;
  virtual HRESULT NextRow(IHostRow** Row) = 0;   // S_FALSE and null at the end
  virtual HRESULT UpdateRow(IHostRow* Row) = 0;  // this and the next two: update cursors only
  virtual HRESULT DeleteRow() = 0;               // the last one that was read
  virtual HRESULT Flush() = 0;
};

struct IHostFeatureCursor : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FD6A3DDD-726E-42F5-80CE-91639EE3BB6B}"_guid;
  virtual HRESULT FindField(BSTR Name, int32_t* Index) = 0;
  virtual HRESULT get_Fields(IHostFields** Fields) = 0;
  virtual HRESULT NextFeature(IHostFeature** Feature) = 0;
  virtual HRESULT UpdateFeature(IHostFeature* Feature) = 0;
  virtual HRESULT DeleteFeature() = 0;
  virtual HRESULT Flush() = 0;
};

struct IHostInsertCursor : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D3E1D6DA-AE1A-4A3F-874F-6D6AD53CA1E8}"_guid;
  virtual HRESULT InsertRow(IHostRowBuffer* Buffer, VARIANT* ID) = 0;  // VT_I4; `ID` may be null
  virtual HRESULT Flush() = 0;  // buffered rows become visible now, or when the cursor is released
};
using IHostFeatureClassFacet = IHostInsertCursor;

// ---- selections: sets of object IDs of one table

enum HostSetOperation : int32_t {
  hostSetUnion = 1,
  hostSetIntersection = 2,
  hostSetDifference = 3,
  hostSetSymmetricDifference = 4,
};

struct IHostSelectionSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9CF41831-DF02-4D22-986A-939E9A35557E}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT Add(int32_t OID) = 0;
  virtual HRESULT get_Target(IHostTable** Table) = 0;
  virtual HRESULT Remove(int32_t OID) = 0;
  virtual HRESULT AddList(int32_t Count, const int32_t* OIDs) = 0;
  virtual HRESULT Combine(IHostSelectionSet* Other, HostSetOperation Operation,
                          IHostSelectionSet** Result) = 0;
  virtual HRESULT RemoveList(int32_t Count, const int32_t* OIDs) = 0;
  virtual HRESULT Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostCursor** Cursor) = 0;
  virtual HRESULT Select(IHostQueryFilter* Filter, int32_t Type, int32_t Option, IHostWorkspace* Container,
                         IHostSelectionSet** Selection) = 0;
  virtual HRESULT get_IDs(IHostEnumIDs** IDs) = 0;
};

// Rows to be deleted together, see IHostTableWrite.
struct IHostRowSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{35432939-00A6-45E6-8035-200340A74322}"_guid;
  virtual HRESULT Add(IUnknown* Row) = 0;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT RemoveAll() = 0;
  virtual HRESULT get_Row(int32_t Index, IUnknown** Row) = 0;
};

inline constexpr CLSID CLSID_HostQueryFilter = "{2C943367-F2AA-42C6-9C95-951162FDD6F9}"_guid;
inline constexpr CLSID CLSID_HostSpatialFilter = "{55E22216-5B88-4C0B-B1A5-E17C4FD1A265}"_guid;
inline constexpr CLSID CLSID_HostRowSet = "{33848E03-983B-11D1-8463-0000F875B9C6}"_guid;
// The inner objects that the row classes of other servers aggregate.
inline constexpr CLSID CLSID_HostAggregatedObject =
    "{52353152-891A-11D0-BEC6-00805F7C4268}"_guid;  // a feature
inline constexpr CLSID CLSID_HostAggregatedObject2 = "{F94F7533-9FDF-11D0-BEC7-00805F7C4268}"_guid;  // a row
