// Tables and feature classes. One live object stands for each table of an open workspace, so that callers may
// compare pointers; it answers IHostTable, IHostTableWrite, IHostDataset and IHostObjectClass, a table with
// shapes IHostFeatureClass and IHostSpatialDataset as well.
#pragma once

#include "idl/host_rows.h"

// Declares how tables and feature classes are described, read, written, locked and watched.
// Reading starts with a filter that yields a cursor or a selection; writing goes through single
// rows, update cursors, insert cursors or sets of rows to delete. IHostFeatureClass derives from
// IHostObjectClass and not from IHostTable, so moving between the feature view and the row view of
// a table takes QueryInterface. Names and locks have interfaces of their own, and listeners learn
// of stored and deleted features through IHostFeatureClassEvents.
struct IHostName;
struct IHostPropertySet;

// IHostDatasetName::get_Type reports these numbers too, so datasets can be sorted by kind from
// their names alone, without opening them. The values are not contiguous; don't use them as array
// indexes.
enum HostDatasetType : int32_t {
  hostDatasetSurveyContainer = 2,  // a survey dataset or folder
  hostDatasetSurveyItem = 3,       // a survey or survey class
  hostDatasetFeatureDataset = 4,
  hostDatasetFeatureClass = 5,
  hostDatasetTable = 10,
};

// Answered when a table that isn't registered for versions is written inside a session of a shared workspace.
inline constexpr HRESULT HOST_E_TABLE_NOT_VERSIONED = MakeResult(0x80040356);

struct IHostDataset : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CA02AD9B-AEA2-4F4F-A0C7-A14214420107}"_guid;
  virtual HRESULT GetName(BSTR* Name) = 0;
  // The way from the live object to its light name. IHostName::Open leads back, so a document can
  // keep the name and let go of the dataset.
  virtual HRESULT GetFullName(IHostName** FullName) = 0;
  virtual HRESULT GetBrowseName(BSTR* BrowseName) = 0;
  // Separate from Rename, which changes the name of the dataset itself.
  virtual HRESULT SetBrowseName(BSTR BrowseName) = 0;
  virtual HRESULT GetDatasetType(HostDatasetType* Type) = 0;
  virtual HRESULT GetCategory(BSTR* Category) = 0;
  virtual HRESULT GetSubsets(IHostEnumDataset** Subsets) = 0;
  virtual HRESULT GetWorkspace(IHostWorkspace** Workspace) = 0;
  virtual HRESULT GetPropertySet(IHostPropertySet** PropertySet) = 0;
  virtual HRESULT CanCopy(VARIANT_BOOL* CanCopy) = 0;
  virtual HRESULT Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset) = 0;
  virtual HRESULT CanDelete(VARIANT_BOOL* CanDelete) = 0;
  // Removes the dataset, not the caller's reference to this object, which still has to be
  // released.
  virtual HRESULT Delete() = 0;
  virtual HRESULT CanRename(VARIANT_BOOL* CanRename) = 0;
  virtual HRESULT Rename(BSTR Name) = 0;
};

struct IHostObjectClass : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1AFCDB31-AC09-11D2-8A1E-006097AFF44E}"_guid;
  // Test for -1 before passing the result to get_Value or put_Value. Look the field up again after
  // DeleteField, as positions can move.
  virtual HRESULT FindField(BSTR Name, int32_t* Index) = 0;  // -1 when absent
  virtual HRESULT get_Fields(IHostFields** Fields) = 0;
  virtual HRESULT get_Indexes(IHostIndexes** Indexes) = 0;
  virtual HRESULT AddField(IHostField* Field) = 0;
  virtual HRESULT DeleteField(IHostField* Field) = 0;
  virtual HRESULT AddIndex(IHostIndex* Index) = 0;
  virtual HRESULT DeleteIndex(IHostIndex* Index) = 0;
  virtual HRESULT get_HasOID(VARIANT_BOOL* HasOID) = 0;
  virtual HRESULT get_OIDFieldName(BSTR* Name) = 0;
  // Typed as IUnknown, so the caller asks it for IHostIdentifier after the test for null.
  // IHostClassSchemaEdit::PutRowClass is the matching setter.
  virtual HRESULT get_RowClass(IUnknown** Identifier) = 0;  // an IHostIdentifier, or null
  virtual HRESULT get_ExtensionClass(IUnknown** Identifier) = 0;
  virtual HRESULT get_Extension(IUnknown** Extension) = 0;
  virtual HRESULT get_ExtensionProperties(IUnknown** Properties) = 0;
  // Equal to IHostObjectClassName::get_ObjectClassID for the same class. Two workspaces may use
  // the same number, so compare the workspace as well when classes come from several.
  virtual HRESULT get_ObjectClassID(int32_t* ID) = 0;  // unique in the workspace and stable
  virtual HRESULT get_RelationshipClasses(int32_t Role, IUnknown** Classes) = 0;
  virtual HRESULT get_AliasName(BSTR* AliasName) = 0;
};
using IHostClassSchemaFacet = IHostObjectClass;

struct IHostFeatureClass : IHostObjectClass {
  using Base = IHostObjectClass;
  static constexpr GUID iid = "{D4803EE6-79F4-11D0-97FC-0080C7F79481}"_guid;
  virtual HRESULT get_ShapeType(int32_t* Type) = 0;    // HostGeometryType
  virtual HRESULT get_FeatureType(int32_t* Type) = 0;  // 1, simple features
  virtual HRESULT get_ShapeFieldName(BSTR* Name) = 0;
  virtual HRESULT get_AreaField(IHostField** Field) = 0;
  virtual HRESULT get_LengthField(IHostField** Field) = 0;
  virtual HRESULT get_FeatureDataset(IHostDataset** Dataset) = 0;
  // The values put into the new feature are written by its Store.
  virtual HRESULT CreateFeature(IHostFeature** Feature) = 0;
  virtual HRESULT GetFeature(int32_t ID, IHostFeature** Feature) = 0;
  // Pass VARIANT_FALSE to keep features beyond the next read. With recycling, after features 5 and
  // 7 were read, both pointers lead to one object that now holds 7.
  virtual HRESULT GetFeatures(VARIANT IDs, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) = 0;
  virtual HRESULT get_FeatureClassID(int32_t* ID) = 0;
  // The buffer comes as a plain row buffer; ask it for IHostFeatureBuffer to put the shape.
  virtual HRESULT CreateFeatureBuffer(IHostRowBuffer** Buffer) = 0;
  virtual HRESULT FeatureCount(IHostQueryFilter* Filter, int32_t* Count) = 0;
  virtual HRESULT Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) = 0;
  // Has the same cursor type as Search, so the compiler won't notice a mix-up: UpdateFeature and
  // DeleteFeature need the cursor from here.
  virtual HRESULT Update(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) = 0;
  // With buffering, a count taken before Flush or the release of the cursor can miss rows that
  // were already inserted. Call Flush to learn of a failed write, since a release returns no
  // HRESULT.
  virtual HRESULT Insert(VARIANT_BOOL Buffering, IHostInsertCursor** Cursor) = 0;
  virtual HRESULT Select(IHostQueryFilter* Filter, int32_t Type, int32_t Option, IHostWorkspace* Container,
                         IHostSelectionSet** Selection) = 0;
};

// The writing side of what IHostObjectClass reads: row class, extension class and alias name have
// their getters there.
struct IHostClassSchemaEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{25CC48DC-ACC9-40AF-A540-F7AA2BB2556C}"_guid;
  virtual HRESULT PutRowClass(IUnknown* Identifier) = 0;
  virtual HRESULT PutExtensionClass(IUnknown* Identifier) = 0;
  virtual HRESULT PutModelName(BSTR Name) = 0;
  virtual HRESULT PutAliasName(BSTR AliasName) = 0;
};
using IHostDatabaseFacet3 = IHostClassSchemaEdit;

struct IHostTable : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7BA0B380-05A5-41E6-A83B-060750D79E24}"_guid;
  virtual HRESULT get_Fields(IHostFields** Fields) = 0;
  virtual HRESULT get_Indexes(IHostIndexes** Indexes) = 0;
  // A missing row is a failure here, whereas a cursor that has run out returns S_FALSE.
  virtual HRESULT GetRow(int32_t OID, IHostRow** Row) = 0;  // no such row is a failure
  virtual HRESULT CreateRow(IHostRow** Row) = 0;
  virtual HRESULT CreateRowBuffer(IHostRowBuffer** Buffer) = 0;
  virtual HRESULT RowCount(IHostQueryFilter* Filter, int32_t* Count) = 0;
  // SUCCEEDED accepts the S_FALSE that NextRow returns at the end, so a loop has to compare with
  // S_OK or test the row for null.
  virtual HRESULT Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostCursor** Cursor) = 0;
  // Deletes by condition, without handing out the rows. For rows already at hand, collect them in
  // an IHostRowSet and use IHostTableWrite::DeleteRows.
  virtual HRESULT DeleteSearchedRows(IHostQueryFilter* Filter) = 0;
  virtual HRESULT Select(IHostQueryFilter* Filter, int32_t Type, int32_t Option, IHostWorkspace* Container,
                         IHostSelectionSet** Selection) = 0;
  virtual HRESULT AddField(IHostField* Field) = 0;
  virtual HRESULT DeleteField(IHostField* Field) = 0;
  virtual HRESULT AddIndex(IHostIndex* Index) = 0;
  virtual HRESULT DeleteIndex(IHostIndex* Index) = 0;
};

struct IHostTableWrite : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B02F97E8-7D44-4D2C-87F5-14F9E75DD3F6}"_guid;
  virtual HRESULT DeleteRows(IHostRowSet* Rows) = 0;
  virtual HRESULT Insert(VARIANT_BOOL Buffering, IHostInsertCursor** Cursor) = 0;
  virtual HRESULT Update(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostCursor** Cursor) = 0;
};
using IHostNameFamilyFacet2 = IHostTableWrite;

// No value stands for "no lock": after a schema change under the exclusive lock, go back by asking
// for the shared one.
enum HostSchemaLock : int32_t { hostSchemaLockShared = 1, hostSchemaLockExclusive = 2 };

// Since code in the same process is never refused, an exclusive lock doesn't keep two parts of one
// program apart.
struct IHostSchemaLock : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DCA648E5-0FBB-11D3-80A5-00C04F686238}"_guid;
  // Only another process that uses the table refuses an exclusive lock.
  virtual HRESULT ChangeSchemaLock(int32_t Lock) = 0;
  virtual HRESULT PutOption(int32_t Option) = 0;  // kept, without effect
};
using IHostDatasetFacet5 = IHostSchemaLock;

struct IHostVersionRegistration : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4A1FB361-B863-11D1-9CE7-0000F8780619}"_guid;
  virtual HRESULT get_RegistrationID(int32_t* ID) = 0;
  virtual HRESULT get_IsRegisteredAsVersioned(VARIANT_BOOL* IsRegistered) = 0;
  // One method for both directions: VARIANT_FALSE takes the registration back.
  virtual HRESULT RegisterAsVersioned(VARIANT_BOOL Register) = 0;
};

struct IHostVersionRegistration2 : IHostVersionRegistration {
  using Base = IHostVersionRegistration;
  static constexpr GUID iid = "{39119462-B13D-44C1-9DC4-9936D72E8196}"_guid;
  virtual HRESULT get_HasVersionedEdits(VARIANT_BOOL* HasEdits) = 0;
};
using IHostDatasetFacet4 = IHostVersionRegistration2;

struct IHostDatasetEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{448C5D21-9746-11D1-89E2-006097AFF44E}"_guid;
  virtual HRESULT IsBeingEdited(VARIANT_BOOL* IsBeingEdited) = 0;
};
using IHostDatasetFacet = IHostDatasetEdit;

// Outgoing: a class fires these when its features are stored and deleted. Class
// and ID of a deleted feature can still be read.
struct IHostFeatureClassEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E53AFB0E-E6D4-11D2-9F29-00C04F6BC979}"_guid;
  // Rows arrive as IHostRow; a listener that needs the shape asks for IHostFeature.
  virtual HRESULT OnCreate(IHostRow* Object) = 0;
  // Stands before OnChange. All three methods have the same signature, so swapping them would
  // compile and yet deliver deletions as changes. Other values that a listener needs of a deleted
  // feature must have been read earlier.
  virtual HRESULT OnDelete(IHostRow* Object) = 0;
  virtual HRESULT OnChange(IHostRow* Object) = 0;
};
