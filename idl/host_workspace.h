// Workspaces: one database file each. One live object stands for each open file.
#pragma once

#include "idl/host_names.h"
#include "idl/host_tables.h"

struct IHostIdentifier;

enum HostWorkspaceType : int32_t {
  hostFileSystemWorkspace = 0,
  hostLocalWorkspace = 1,   // one user at a time edits
  hostServerWorkspace = 2,  // many users, versions
};

// A word of a table's configuration keyword: its rows are written at once, are no part of edit sessions and
// of undo. For counters and work tables.
inline constexpr char16_t hostKeywordDirect[] = u"DIRECT";
// The same, and every process sees only its own rows, which go when it ends. For
// what one computation works out.
inline constexpr char16_t hostKeywordPrivate[] = u"PRIVATE";

struct IHostPropertySet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6663453A-480B-4894-829F-B18680BC5952}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT GetProperty(BSTR Name, VARIANT* Value) = 0;  // VT_EMPTY when absent
  virtual HRESULT SetProperty(BSTR Name, VARIANT Value) = 0;
  virtual HRESULT RemoveProperty(BSTR Name) = 0;
  virtual HRESULT get_Names(IHostEnumStrings** Names) = 0;
};

struct IHostWorkspace : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C511E9B0-0274-4519-9BF9-0B9B2DA23EDC}"_guid;
  // "SERVER", "INSTANCE", "USER", "DATABASE": VT_BSTR or absent.
  virtual HRESULT get_ConnectionProperties(IHostPropertySet** Properties) = 0;
  virtual HRESULT get_PathName(BSTR* PathName) = 0;
  virtual HRESULT get_WorkspaceFactory(IHostWorkspaceFactory** Factory) = 0;
  // Without the tables that extensions hide.
  virtual HRESULT get_DatasetNames(HostDatasetType Type, IHostEnumDatasetName** Names) = 0;
  virtual HRESULT get_FullName(IHostName** Name) = 0;
  virtual HRESULT get_Type(HostWorkspaceType* Type) = 0;
  virtual HRESULT get_Datasets(HostDatasetType Type, IHostEnumDataset** Datasets) = 0;
  // One DELETE, INSERT ... SELECT or UPDATE.
  virtual HRESULT ExecuteSQL(BSTR Statement) = 0;
};

struct IHostQueryDef;

struct IHostFeatureWorkspace : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2D373697-2849-4F67-849A-B6F0EB4C6416}"_guid;
  virtual HRESULT OpenTable(BSTR Name, IHostTable** Table) = 0;
  virtual HRESULT OpenFeatureClass(BSTR Name, IHostFeatureClass** Class) = 0;
  // `RowClass` names the class whose objects stand for the rows; null: plain rows. `Extension` is not used.
  virtual HRESULT CreateTable(BSTR Name, IHostFields* Fields, IHostIdentifier* RowClass,
                              IHostIdentifier* Extension, BSTR Keyword, IHostObjectClass** Table) = 0;
  virtual HRESULT CreateFeatureClass(BSTR Name, IHostFields* Fields, IHostIdentifier* RowClass,
                                     IHostIdentifier* Extension, int32_t FeatureType, BSTR ShapeFieldName,
                                     BSTR Keyword, IHostObjectClass** Class) = 0;
  virtual HRESULT CreateQueryDef(IHostQueryDef** QueryDef) = 0;
};
using IHostVersionedFacet = IHostFeatureWorkspace;

struct IHostQueryDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D7888094-AF9B-43E3-A07B-AF773C187FF0}"_guid;
  virtual HRESULT put_SubFields(BSTR SubFields) = 0;
  virtual HRESULT put_Tables(BSTR Tables) = 0;  // one name
  virtual HRESULT put_WhereClause(BSTR WhereClause) = 0;
  virtual HRESULT Evaluate(IHostCursor** Cursor) = 0;
};

// Transactions on the file. They work with and without an edit session.
struct IHostWorkspaceEditOperation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{38451303-D400-4611-A02F-3CB501116CA8}"_guid;
  virtual HRESULT InTransaction(VARIANT_BOOL* InTransaction) = 0;
  virtual HRESULT StartTransaction() = 0;
  virtual HRESULT CommitTransaction() = 0;
  virtual HRESULT AbortTransaction() = 0;
};
using IHostNameFamilyFacet = IHostWorkspaceEditOperation;

// Edit sessions. Changes are seen by this process at once and by others when they are saved.
struct IHostWorkspaceEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{53A6E443-7100-403D-8F60-2DD9FD380A7C}"_guid;
  virtual HRESULT IsBeingEdited(VARIANT_BOOL* IsBeingEdited) = 0;
  virtual HRESULT StartEditing(VARIANT_BOOL WithUndoRedo) = 0;
  virtual HRESULT StopEditing(VARIANT_BOOL Save) = 0;  // a save that fails leaves the session open
  virtual HRESULT StartEditOperation() = 0;
  virtual HRESULT StopEditOperation() = 0;  // S_FALSE: nothing was changed, so there is no step to undo
  virtual HRESULT AbortEditOperation() = 0;
  virtual HRESULT UndoEditOperation() = 0;
  virtual HRESULT RedoEditOperation() = 0;
  virtual HRESULT HasEdits(VARIANT_BOOL* HasEdits) = 0;
  virtual HRESULT HasUndos(VARIANT_BOOL* HasUndos) = 0;
  virtual HRESULT HasRedos(VARIANT_BOOL* HasRedos) = 0;
};

struct IHostWorkspaceEdit2 : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{A1FB7448-948F-4E45-891F-CF44E878F43B}"_guid;
  virtual HRESULT IsInEditOperation(VARIANT_BOOL* InOperation) = 0;
  virtual HRESULT get_UndoCount(int32_t* Count) = 0;  // operations that can be undone
};

// ---- versions, on server workspaces only

// Results of a save: others saved since the session began or was reconciled; the database is busy.
inline constexpr HRESULT HOST_E_VERSION_MOVED = MakeResult(0x80041105);
inline constexpr HRESULT HOST_E_VERSION_BUSY = MakeResult(0x8004110F);
// Others have changed what the edits change or use. The session goes on, and the next save keeps the edits.
inline constexpr HRESULT HOST_E_EDITS_CONFLICT = MakeResult(0x80041103);

struct IHostVersionedWorkspace : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BC85D996-FD31-49B0-B041-841BE9B54218}"_guid;
  virtual HRESULT get_DefaultVersionName(BSTR* Name) = 0;
};

struct IHostVersion : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F05DCFA8-D9AD-4B1A-9761-56E45235DA00}"_guid;
  virtual HRESULT get_IsDefault(VARIANT_BOOL* IsDefault) = 0;
  virtual HRESULT get_ParentName(BSTR* Name) = 0;
  virtual HRESULT get_VersionName(BSTR* Name) = 0;
  virtual HRESULT put_VersionName(BSTR Name) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
};

struct IHostVersionEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EB5153F5-5C14-46EB-8311-43E3C5F7EA26}"_guid;
  // Brings the others' saved changes into the session. Conflicts: a row was
  // changed on both sides; the session's rows stay.
  virtual HRESULT Reconcile(BSTR VersionName, VARIANT_BOOL* Conflicts) = 0;
};

struct IHostVersionedTables : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B0615B3D-4DC7-4203-BEC9-16502BF66394}"_guid;
  virtual HRESULT get_HasVersionedTables(VARIANT_BOOL* Has) = 0;
  virtual HRESULT IsRegisteredAsVersioned(IHostName* TableName, VARIANT_BOOL* IsRegistered) = 0;
};
using IHostDatabaseFacet2 = IHostVersionedTables;

// ---- what the database understands

enum HostSqlFunction : int32_t { hostSqlSum = 4, hostSqlUpper = 14 };

enum HostSqlSpecialCharacter : int32_t {
  hostSqlManyCharacters = 1,
  hostSqlOneCharacter = 2,
  hostSqlIdentifierPrefix = 3,
  hostSqlIdentifierSuffix = 4,
  hostSqlEscapePrefix = 5,
  hostSqlEscapeSuffix = 6,
};

struct IHostSqlSyntax : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{09C8EE46-B6A3-4A99-A058-5EBDD1D2A2BB}"_guid;
  virtual HRESULT ParseTableName(BSTR FullName, BSTR* Database, BSTR* Owner, BSTR* Table) = 0;
  virtual HRESULT QualifyTableName(BSTR Database, BSTR Owner, BSTR Table, BSTR* FullName) = 0;
  virtual HRESULT get_IdentifierCase(VARIANT_BOOL* CaseSensitive) = 0;
  virtual HRESULT get_StringComparisonCase(VARIANT_BOOL* CaseSensitive) = 0;
  virtual HRESULT GetFunctionName(HostSqlFunction Function, BSTR* Name) = 0;
  virtual HRESULT GetSpecialCharacter(HostSqlSpecialCharacter Character, BSTR* Text) = 0;
  virtual HRESULT get_Keywords(IHostEnumStrings** Keywords) = 0;
  virtual HRESULT get_InvalidCharacters(BSTR* Characters) = 0;
  virtual HRESULT get_InvalidStartingCharacters(BSTR* Characters) = 0;
  virtual HRESULT get_SupportedPredicates(int32_t* Bits) = 0;  // needed for sub-selects: 0x1, 0x8, 0x10
  virtual HRESULT get_SupportedClauses(int32_t* Bits) = 0;     // needed for INSERT ... SELECT: 0x100
};

struct IHostWorkspaceDomains : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D80957F0-8883-11D2-AABB-00C04FA37B82}"_guid;
  virtual HRESULT AddDomain(IHostDomainKind* Domain, int32_t* ID) = 0;
  virtual HRESULT get_DomainByName(BSTR Name, IHostDomainKind** Domain) = 0;  // null when absent
  virtual HRESULT get_DomainCount(int32_t* Count) = 0;
  virtual HRESULT get_Domain(int32_t Index, IHostDomainKind** Domain) = 0;
};
using IHostCatalogFacet12 = IHostWorkspaceDomains;

// ---- extensions
// Each class registered in the category is created for every workspace. The workspace owns its extensions;
// they hold it uncounted from Init to Shutdown.

inline constexpr CATID CATID_HostWorkspaceExtensions = "{DA10C1C7-09A3-11D4-9FAA-00C04F6BDF0C}"_guid;

struct IHostWorkspaceExtensions : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B2119283-0CD1-11D4-9FAC-00C04F6BDF0C}"_guid;
  virtual HRESULT FindExtension(IHostIdentifier* Clsid, IUnknown** Extension) = 0;  // null when absent
};
using IHostSelectionFacet = IHostWorkspaceExtensions;

struct IHostWorkspaceHelper : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{722806CD-2253-4494-A042-3684D6BF8BFF}"_guid;
  virtual HRESULT get_Workspace(IHostWorkspace** Workspace) = 0;
};

struct IHostWorkspaceExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EB82EB82-C47A-4C68-87D4-94C28A51A592}"_guid;
  virtual HRESULT Init(IHostWorkspaceHelper* Helper) = 0;
  virtual HRESULT Shutdown() = 0;
};

struct IHostWorkspaceExtensionControl : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8A1155E6-B0C3-4B14-B5A8-80C69126D943}"_guid;
  virtual HRESULT get_ExtensionName(BSTR* Name) = 0;
  virtual HRESULT get_ExtensionIdentifier(IHostIdentifier** Identifier) = 0;
  virtual HRESULT get_HiddenDatasetNames(HostDatasetType Type, IHostEnumStrings** Names) = 0;  // may be null
  virtual HRESULT get_SystemTableNames(IHostEnumStrings** Names) = 0;
};

// Told about edit sessions. `EditingStopped` comes when the session is over, `OperationUndone` and
// `OperationRedone` when the rows are changed back, `OperationAborted` also for an aborted transaction.
struct IHostWorkspaceExtensionSchema : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{809B4396-AEB0-405B-9A05-E2E82BA782A8}"_guid;
  virtual HRESULT EditingStarted(VARIANT_BOOL WithUndoRedo) = 0;
  virtual HRESULT EditingStopped(VARIANT_BOOL Saved) = 0;
  virtual HRESULT OperationStarted() = 0;
  virtual HRESULT OperationStopped() = 0;
  virtual HRESULT OperationAborted() = 0;
  virtual HRESULT OperationUndone() = 0;
  virtual HRESULT OperationRedone() = 0;
};

struct IHostWorkspaceExtensionNotify : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{17381AE7-791E-4002-8ACA-8EE6E274B8BF}"_guid;
  virtual HRESULT DatasetCreated(IHostDataset* Dataset) = 0;
  virtual HRESULT DatasetRenamed(IHostDataset* Dataset, BSTR OldName, BSTR NewName) = 0;
  virtual HRESULT DatasetDeleted(IHostDataset* Dataset) = 0;  // still answers its class and identifier
};

struct IHostRelease : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{18B793C3-F637-40B8-898A-8FA9FBC44B61}"_guid;
  virtual HRESULT get_ReleaseFlag(VARIANT_BOOL* Flag) = 0;
  virtual HRESULT get_IsCurrent(VARIANT_BOOL* IsCurrent) = 0;
  virtual HRESULT get_MajorRelease(int32_t* Release) = 0;
  virtual HRESULT get_MinorRelease(int32_t* Release) = 0;
  virtual HRESULT get_BugfixRelease(int32_t* Release) = 0;
  virtual HRESULT ReleaseAction() = 0;
};

// ---- factories, one for each type of workspace

struct IHostWorkspaceFactory : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EFAC195F-5CE7-4002-B7FD-5CC16B491000}"_guid;
  virtual HRESULT get_WorkspaceDescription(VARIANT_BOOL Plural, BSTR* Description) = 0;
  virtual HRESULT get_WorkspaceType(HostWorkspaceType* Type) = 0;
  virtual HRESULT IsWorkspace(BSTR PathName, VARIANT_BOOL* IsWorkspace) = 0;
  // A new file; an existing one is a failure. A server workspace takes "DATABASE" from `Properties`.
  virtual HRESULT Create(BSTR PathName, IHostPropertySet* Properties, IHostWorkspace** Workspace) = 0;
  virtual HRESULT Open(BSTR PathName, IHostPropertySet* Properties, IHostWorkspace** Workspace) = 0;
};

inline constexpr CLSID CLSID_HostPropertySet = "{925663D9-9557-432E-A42E-AFFCFC539CEA}"_guid;
inline constexpr CLSID CLSID_HostLocalWorkspaceFactory = "{F7D66F79-4D0F-4800-967B-3C96B1F0174E}"_guid;
inline constexpr CLSID CLSID_HostServerWorkspaceFactory = "{B4EBFB30-27F5-4049-8E18-909790409F69}"_guid;
