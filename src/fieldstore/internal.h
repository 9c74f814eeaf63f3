// How the parts of the survey database talk to each other.
//
// Numbers: system tables and their fields as in system_tables.h; relation lists 0 to 13; a parent folder of
// -1 is the top, -2 any.
#pragma once

#include "idl/fieldstore_private.h"

struct IEnumIDPair;
struct IEnumRelRows;
struct IEnumSurveyObjectEdit;
struct IRelRowsList;
struct IStream;

// ---- dataset

// A survey dataset, as the rest of the database sees it. Members that answer a pointer lend it, null is a
// failure; IDs and time tags of -1 are failures too and never stored.
// A pair of classes is (A, B) with direction 1, when A owns B, else (B, A).
struct ISurveyDatasetInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{ADED0D01-C750-11D3-BBB1-204C4F4F5020}"_guid;
  virtual IHostTable* GetSystemTable(int32_t Table) = 0;
  virtual IHostTable* GetClassTable(int32_t ClassID) = 0;
  virtual HRESULT RenameClassTable(int32_t ClassID, voskSurveyObjectType Type, BSTR NewName,
                                   IHostTable* Table) = 0;
  virtual int32_t NextUniqueID() = 0;
  virtual int32_t NextTimeTag() = 0;
  virtual IHostRowBuffer* GetPointIDRowBuffer() = 0;
  virtual int32_t GetID() = 0;  // -1 when deleted
  virtual IHostWorkspace* GetWorkspace() = 0;
  virtual HRESULT GetName(BSTR* Name) = 0;
  virtual HRESULT GetSystemTableName(int32_t Table, BSTR* Name) = 0;  // with prefix
  // Transactions, not edit sessions; `Started` goes back to the end that closes only what was opened.
  virtual HRESULT IsInEditOperation() = 0;  // S_OK or S_FALSE
  virtual HRESULT BeginEditOperation(VARIANT_BOOL* Started) = 0;
  virtual HRESULT EndEditOperation(VARIANT_BOOL Started) = 0;
  virtual HRESULT AbortEditOperation(VARIANT_BOOL Started) = 0;
  // An unknown class: E_INVALIDARG and `any`.
  virtual HRESULT GetClassObjectType(int32_t ClassID, voskSurveyObjectType* Type) = 0;
  // Bits of `Lists` are the relation lists that changed.
  virtual HRESULT ObjectAdded(voskSurveyObjectType Type, ISurveyObject* Object, int32_t Lists) = 0;
  virtual HRESULT ObjectChanged(voskSurveyObjectType Type, ISurveyObject* Object, int32_t Lists) = 0;
  virtual HRESULT ObjectRemoved(voskSurveyObjectType Type, ISurveyObject* Object) = 0;
  virtual HRESULT GetRelated(ISurveyObject* Object, int32_t List, IEnumRelRows** Rows) = 0;
  virtual HRESULT GetRelatedByRelation(voskSurveyObjectType Type, IEnumIDPair* Sources, int32_t List,
                                       IRelRowsList** Rows) = 0;
  virtual HRESULT GetObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** Object) = 0;
  // Whether the row of an object that a client holds is still there: something may have been undone or
  // aborted, or another program may have deleted it.
  virtual bool HasRow(int32_t ObjectID, int32_t ClassID) = 0;
  virtual int32_t TakenBack() = 0;  // how often something has been undone, done again or aborted
  // S_FALSE and null when not cached.
  virtual HRESULT FindCachedObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** Object) = 0;
  // Something was related to it. Once others have deleted it, nobody else knows what it was called.
  virtual void NoteName(ISurveyObject* Object) = 0;
  // Skips what doesn't exist.
  virtual HRESULT FetchObjects(IEnumIDPair* IDs, IEnumSurveyObjectEdit* Receiver) = 0;
  virtual HRESULT SurveyClassRelations(int32_t Direction, int32_t ClassID, voskSurveyObjectType Type,
                                       IEnumSurveyClassRel** Rels) = 0;
  virtual HRESULT GetRoleDomain(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                IRoleDomain** RoleDomain) = 0;
  virtual HRESULT PutRoleDomain(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                IRoleDomain* RoleDomain) = 0;
  virtual HRESULT AddClassRelation(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                   IRoleDomain* RoleDomain) = 0;
  virtual HRESULT RemoveClassRelation(int32_t Direction, int32_t ClassA, int32_t ClassB) = 0;
  virtual HRESULT IsRelated(int32_t Direction, int32_t ClassA, int32_t ClassB, VARIANT_BOOL* IsRelated) = 0;
  virtual HRESULT GetScalarRefID(IUnitbase* Unitbase, int32_t* ID) = 0;
  virtual HRESULT GetScalarRef(int32_t ID, IUnitbase** Unitbase) = 0;
  virtual HRESULT AllSurveysFree(VARIANT_BOOL* Free) = 0;
  virtual HRESULT GetMaxQueryLength(int32_t* Length) = 0;
  virtual HRESULT GetMaxInListIDs(int32_t* Count) = 0;
};

// While surveys are deleted: collects deletions and runs them together. Outside of that the first three
// answer E_FAIL, and the caller deletes at once.
struct ISurveyDatasetDeferredUpdates : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{252759EC-71B6-4132-85C4-E84B4010DB04}"_guid;
  virtual HRESULT RecordRelationDeletion(int32_t Table, int32_t ObjectID, int32_t ClassID) = 0;
  virtual HRESULT RecordObjectDeletion(voskSurveyObjectType Type, int32_t ObjectID, int32_t ClassID) = 0;
  virtual HRESULT RecordVertexUnlink(IHostFeature* Feature, int32_t PointID) = 0;
  virtual HRESULT IsRelationDeletionRecorded(int32_t Table, int32_t ObjectID, int32_t ClassID,
                                             VARIANT_BOOL* IsRecorded) = 0;
  virtual HRESULT EndDeferredUpdates() = 0;
  virtual HRESULT BeginDeferredUpdates() = 0;
};

struct ISurveyLookup : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C2EF32A1-CE5B-11D3-BBB3-204C4F4F5020}"_guid;
  virtual HRESULT ForgetSurvey(int32_t SurveyID) = 0;
  // Parent -2: any.
  virtual HRESULT LookupSurvey(int32_t ParentFolderID, int32_t SurveyID, ISurvey** Survey) = 0;
};

// ---- workspace extension, rows, names

struct ISurveyDatasetExtensionInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{648B2661-9186-11D4-BA5C-7237F8000000}"_guid;
  virtual HRESULT RemoveDatasetRelations(int32_t DatasetID) = 0;
  virtual HRESULT RelatedFeatureClasses(int32_t DatasetID, IHostEnumFeatureClass** Classes) = 0;
  virtual HRESULT RelateFeatureClass(int32_t DatasetID, IHostFeatureClass* Class) = 0;
  virtual HRESULT UnrelateFeatureClass(IHostFeatureClass* Class) = 0;
  virtual HRESULT IsFeatureClassRelated(int32_t DatasetID, IHostFeatureClass* Class,
                                        VARIANT_BOOL* IsRelated) = 0;
};

// A row knows the survey object that stands for it, uncounted.
struct IRowExInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EC07EBE1-C610-11D3-BBB0-204C4F4F5020}"_guid;
  virtual HRESULT SetBoundObject(ISurveyObjectInternal* Object) = 0;  // null unbinds
  virtual HRESULT GetBoundObject(ISurveyObjectInternal** Object) = 0;
};

struct IRoleDomainInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{51C90471-9973-11D4-BA60-9A08D6000000}"_guid;
  virtual HRESULT Load(IStream* Stream) = 0;
  virtual HRESULT Save(IStream* Stream) = 0;
};

struct ISurveyClassNameInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2E0D77FF-75EC-4378-8E45-74FF765D8009}"_guid;
  virtual HRESULT SetDatasetID(int32_t DatasetID) = 0;
};

// ---- surveys and new objects

struct ISurveyInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C1857F31-276E-11D4-BC1E-204C4F4F5020}"_guid;
  virtual HRESULT Detach() = 0;
  virtual HRESULT ReleaseComputationDependency() = 0;
  virtual HRESULT LoadSurveyExtensions() = 0;
  virtual HRESULT DeleteRow() = 0;
  virtual HRESULT ReadValue(int32_t Field, VARIANT* Value) = 0;
  virtual HRESULT WriteValue(int32_t Field, VARIANT Value) = 0;
};

struct IInsertCursorSource : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FCCDCBD1-2067-11D4-BC18-204C4F4F5020}"_guid;
  virtual HRESULT SystemTableCursor(int32_t Table, IHostInsertCursor** Cursor) = 0;
  virtual HRESULT ClassTableCursor(int32_t ClassID, IHostInsertCursor** Cursor) = 0;
};

// The first call on a new object, by its class. Package objects answer through the part they aggregate.
struct ISurveyPointInit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4C49E691-C388-11D3-BBAF-204C4F4F5020}"_guid;
  virtual HRESULT Init(ISurveyDataset* Dataset, ISurveyClass* Class, ISurvey* Survey,
                       IHostTable* ClassTable) = 0;
};

struct ISimpleMeasurementInit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{06866B01-CB4F-11D3-BBB2-204C4F4F5020}"_guid;
  virtual HRESULT Init(ISurveyDataset* Dataset, ISurveyClass* Class, ISurvey* Survey,
                       IHostTable* ClassTable) = 0;
};

struct ICompositeMeasurementInit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0154E071-CB80-11D3-BBB2-204C4F4F5020}"_guid;
  virtual HRESULT Init(ISurveyDataset* Dataset, ISurveyClass* Class, ISurvey* Survey,
                       IHostTable* ClassTable) = 0;
};

struct IComputationInit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4729EA91-CFF5-11D3-BBB4-204C4F4F5020}"_guid;
  virtual HRESULT Init(ISurveyDataset* Dataset, ISurveyClass* Class, ISurvey* Survey,
                       IHostTable* ClassTable) = 0;
};

struct ICoordinateInit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{65E0C361-C388-11D3-BBAF-204C4F4F5020}"_guid;
  // Computation may be null.
  virtual HRESULT Init(ISurveyDataset* Dataset, ISurveyClass* Class, int32_t SurveyID,
                       IComputation* Computation, IHostTable* ClassTable) = 0;
};

// ---- lists; the ends are S_FALSE

struct IEnumIDPair : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8F3B2A51-82BA-11D4-BA52-F0FF00000000}"_guid;
  virtual HRESULT Next(int32_t* ObjectID, int32_t* ClassID) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumSurveyObjectEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{625BE3B1-7B71-11D4-BA50-982E07000000}"_guid;
  virtual HRESULT Next(ISurveyObject** Object) = 0;
  virtual HRESULT Reset() = 0;
  virtual HRESULT Add(ISurveyObject* Object) = 0;
};

struct IRelRowsList : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{202BC541-87E2-11D4-BA53-02A839000000}"_guid;
  virtual HRESULT Next(IEnumRelRows** Rows) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumRelRows : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D72D79C1-7B6E-11D4-BA50-982E07000000}"_guid;
  virtual HRESULT NextIDs(int32_t* ObjectID, int32_t* ClassID) = 0;
  virtual HRESULT Reset() = 0;
  virtual HRESULT NextRelData(int32_t* ObjectID, int32_t* ClassID, int32_t* Role, int16_t* Active) = 0;
};
