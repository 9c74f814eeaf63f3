// Faces of survey classes and objects that aren't published: the survey database, the data-exchange core and
// the settings of surveys use them.
#pragma once

#include "idl/fieldstore.h"

struct IInsertCursorSource;

namespace fieldstore {
class RelationList;
}

// A survey class, as its dataset and its objects see it. Members that answer a pointer lend it.
struct ISurveyClassInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DB172D91-C1F3-11D3-BBAE-204C4F4F5020}"_guid;
  virtual HRESULT OpenFromRow(ISurveyDataset* Dataset, IHostRow* ClassRow, IHostTable* ClassTable) = 0;
  virtual HRESULT CreateNew(ISurveyDataset* Dataset, BSTR Name, BSTR TablePrefix, IHostFields* Fields,
                            GUID ObjectClsid, GUID ExtensionClsid, IHostSpatialReference* SpatialReference,
                            IHostWorkspace* Workspace, BSTR DatabaseName, BSTR Owner,
                            IHostGeometryDef* GeometryDef, BSTR ConfigKeyword, GUID ModelID,
                            VARIANT_BOOL Versioned) = 0;
  virtual HRESULT DeleteClassTable() = 0;
  virtual HRESULT SubmitRow(IHostRow* Row) = 0;  // deletes the row
  virtual HRESULT SetRegisteredAsVersioned(VARIANT_BOOL Registered) = 0;
  virtual HRESULT GetTableVersionState(VARIANT_BOOL* HasVersionedEdits) = 0;
  virtual int32_t HasGeometry() = 0;
  virtual HRESULT Detach() = 0;
  virtual HRESULT GetObjectForRow(IHostRow* Row, ISurveyObject** Object) = 0;
  virtual IHostTable* GetClassTable() = 0;
  // Positions in the table, -1 when there is none.
  virtual int32_t GetUserFieldIndex(int32_t SchemaField) = 0;
  virtual int32_t GetSystemFieldIndex(int32_t Field) = 0;
  virtual HRESULT QueryExtension(const GUID& Iid, void** Object) = 0;  // S_OK and null without an extension
  virtual HRESULT IsKeyUnique(ISurveyObject* Object, VARIANT_BOOL* IsUnique) = 0;
  virtual HRESULT SetSkipKeyCheck(VARIANT_BOOL Skip) = 0;
  virtual int32_t IsKeyField(int32_t SchemaField) = 0;
  virtual HRESULT FireOnCreate(ISurveyObject* Object) = 0;
  virtual HRESULT FireOnChange(ISurveyObject* Object) = 0;
  virtual HRESULT FireOnDelete(ISurveyObject* Object) = 0;
  virtual HRESULT FireOnCreateRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                                  int32_t OwnerClassID, int32_t PartObjectID, int32_t PartClassID,
                                  int32_t Role, VARIANT_BOOL Active) = 0;
  virtual HRESULT FireOnDeleteRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                                  int32_t OwnerClassID, int32_t PartObjectID, int32_t PartClassID,
                                  int32_t Role) = 0;
  virtual HRESULT FireOnChangeRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                                  int32_t OwnerClassID, int32_t OldObjectID, int32_t OldClassID,
                                  int32_t OldRole, int32_t NewObjectID, int32_t NewClassID, int32_t NewRole,
                                  VARIANT_BOOL NewActive) = 0;
  // Never one that others hold: it shows what the row shows, with the shape as a search has asked for it.
  virtual HRESULT NewObjectForRow(IHostRow* Row, ISurveyObject** Object) = 0;
};

// A survey object, as its class and its dataset see it.
struct ISurveyObjectInternal : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{964690C1-BEBF-11D3-BBAD-204C4F4F5020}"_guid;
  virtual HRESULT InitExisting(ISurveyDataset* Dataset, ISurveyClass* Class, IHostTable* ClassTable,
                               IHostRow* Row) = 0;
  virtual HRESULT Recycle() = 0;                                        // the row shows another object now
  virtual HRESULT AttachStoreCursors(IInsertCursorSource* Source) = 0;  // null detaches
  virtual HRESULT GetObjectID(int32_t* ID) = 0;                         // -3 deleted, -1 new
  virtual HRESULT GetSurveyID(int32_t* SurveyID) = 0;
  virtual HRESULT GetObjectType(voskSurveyObjectType* Type) = 0;
  virtual HRESULT GetObjectClass(IHostObjectClass** Class) = 0;
  virtual HRESULT GetRawValue(int32_t TableField, VARIANT* Value) = 0;
  virtual HRESULT GetRelationList(int32_t List, fieldstore::RelationList** Relations) = 0;  // lent
  virtual HRESULT DumpValues(BSTR* Text) = 0;
  virtual HRESULT RevertValues() = 0;  // to what is stored
  virtual HRESULT BeginEdit() = 0;     // something that its next store will write is about to be changed
  virtual HRESULT DropEdits() = 0;     // of a stored object: all that its next store would write
  virtual int32_t DroppedEdits() = 0;  // how often that was done: what was read from them is read again
};

// A computation whose survey has got other corrections or accuracies is out of date when it is stored next.
// `Turned`: by how much its rotation has changed; radians.
struct IComputationSettings : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3F1FB7F2-4B7A-4E05-9F8F-D79F76E78A83}"_guid;
  virtual HRESULT SettingsChanged(double Turned) = 0;
};

// The lock of a survey whose user is editing it on another computer. Whether that is so only he can tell: the
// computer may be broken, or have another name by now.
struct ILockElsewhere : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{47FB8EF8-D716-44F6-8DBB-AEBC41A573B8}"_guid;
  virtual HRESULT get_Computer(BSTR* Computer) = 0;  // null: there is none
  virtual HRESULT EndEditing() = 0;                  // the user keeps the survey
};
