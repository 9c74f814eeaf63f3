// What the five kinds of survey classes have in common. A class stands for a row of SDB_SurveyClasses and for
// the table of its objects.
//
//   class CoordinateClass final : public SurveyClassObject<CoordinateClass, ICoordinateClass> {
//     HRESULT NewCoordinate(...) override;
//
// The type's own interface extends ISurveyClass, so SurveyClassObject leads its members to SurveyClass.
#pragma once

#include <optional>
#include <vector>

#include "com/errors.h"
#include "com/events.h"
#include "com/object.h"
#include "fieldstore/classes/schema.h"
#include "fieldstore/classes/survey_class_helper.h"
#include "fieldstore/internal.h"
#include "fieldstore/survey_dataset.h"
#include "idl/host_geometry.h"
#include "idl/host_metadata.h"

namespace fieldstore {

// Holds the state and behaviour that the kinds of survey classes share, and joins them to the
// concrete COM object of each kind. An object starts unbound; OpenFromRow or CreateNew fills the
// members and sets `id_` last, and Detach sets it back to -1. Calls on the type's own interface
// arrive through the forwards in SurveyClassObject, those on the other interfaces through the face
// that FindFace looks up, and both work on the same members. A kind adds its type, its default
// object class and the deletion of its own data through the pure virtual methods.
class SurveyClass : public com::Face<ISurveyClassInternal, ISurveyClassConnectivity, ISchema,
                                     ISurveyClassAdmin, IHostMetadata, com::ReportsErrors<>,
                                     com::EventSource<ISurveyClassEvents, IRelEvents>> {
 public:
  // `object` must be the IUnknown that is a base of the object's ISurveyClass. The constructor
  // casts it down with static_cast, which checks nothing at run time, so the IUnknown of another
  // base would give a wrong address.
  explicit SurveyClass(IUnknown* object);

  // From here to ObjectCount the members match those of ISurveyClass, which SurveyClass doesn't
  // inherit; hence `virtual` without `override`. A new member of ISurveyClass needs an entry here
  // and a forward in SurveyClassObject, or the kinds stay abstract.
  virtual HRESULT GetName(BSTR* Name);
  virtual HRESULT GetFullName(IHostName** FullName);
  virtual HRESULT GetBrowseName(BSTR* BrowseName);
  virtual HRESULT SetBrowseName(BSTR BrowseName);
  virtual HRESULT GetDatasetType(HostDatasetType* Type);
  virtual HRESULT GetCategory(BSTR* Category);
  virtual HRESULT GetSubsets(IHostEnumDataset** Subsets);
  virtual HRESULT GetWorkspace(IHostWorkspace** Workspace);
  virtual HRESULT GetPropertySet(IHostPropertySet** PropertySet);
  virtual HRESULT CanCopy(VARIANT_BOOL* CanCopy);
  virtual HRESULT Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset);
  virtual HRESULT CanDelete(VARIANT_BOOL* CanDelete);
  virtual HRESULT Delete();
  virtual HRESULT CanRename(VARIANT_BOOL* CanRename);
  virtual HRESULT Rename(BSTR Name);
  virtual HRESULT get_AliasName(BSTR* AliasName);
  virtual HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType);
  virtual HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef);
  virtual HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset);
  virtual HRESULT get_Extension(ISurveyClassExtension** Extension);
  virtual HRESULT get_ID(int32_t* ID);
  virtual HRESULT get_ExtensionClsid(IHostIdentifier** ExtensionClsid);
  virtual HRESULT get_ObjectClsid(IHostIdentifier** ObjectClsid);
  virtual HRESULT get_ModelID(IHostIdentifier** ModelID);
  virtual HRESULT GetSurveyObject(int32_t ID, ISurveyObject** Object);
  virtual HRESULT Search(ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling, IEnumSurveyObject** Objects);
  virtual HRESULT JoinSearch(ISurveyObjectJoinFilter* Filter, IEnumSurveyObjectPair** Pairs);
  virtual HRESULT ObjectCount(ISurveyObjectFilter* Filter, int32_t* Count);

  // ISurveyClassInternal
  HRESULT OpenFromRow(ISurveyDataset* Dataset, IHostRow* ClassRow, IHostTable* ClassTable) override;
  // `Dataset` and `SpatialReference` are required. GUID_NULL as `ObjectClsid` selects the type's
  // default objects, and as `ExtensionClsid` no extension.
  HRESULT CreateNew(ISurveyDataset* Dataset, BSTR Name, BSTR TablePrefix, IHostFields* Fields,
                    GUID ObjectClsid, GUID ExtensionClsid, IHostSpatialReference* SpatialReference,
                    IHostWorkspace* Workspace, BSTR DatabaseName, BSTR Owner, IHostGeometryDef* GeometryDef,
                    BSTR ConfigKeyword, GUID ModelID, VARIANT_BOOL Versioned) override;
  // Deletes the table first and unbinds the object only if that succeeds. The class's row in
  // SDB_SurveyClasses isn't touched here. On an unbound object it does nothing and returns S_OK.
  HRESULT DeleteClassTable() override;
  HRESULT SubmitRow(IHostRow* Row) override;
  // Changes the table only if its state differs from the wanted one. A table that doesn't offer
  // version registration is left as it is, with S_OK.
  HRESULT SetRegisteredAsVersioned(VARIANT_BOOL Registered) override;
  HRESULT GetTableVersionState(VARIANT_BOOL* HasVersionedEdits) override;
  int32_t HasGeometry() override;
  // Ends the binding but keeps `dataset_`, `table_` and `schema_`. Code that needs a living class
  // has to test `id_`, not these pointers.
  HRESULT Detach() override;
  HRESULT GetObjectForRow(IHostRow* Row, ISurveyObject** Object) override;
  IHostTable* GetClassTable() override;
  int32_t GetUserFieldIndex(int32_t SchemaField) override;
  int32_t GetSystemFieldIndex(int32_t Field) override;
  HRESULT QueryExtension(const GUID& Iid, void** Object) override;
  HRESULT IsKeyUnique(ISurveyObject* Object, VARIANT_BOOL* IsUnique) override;
  HRESULT SetSkipKeyCheck(VARIANT_BOOL Skip) override;
  int32_t IsKeyField(int32_t SchemaField) override;
  HRESULT FireOnCreate(ISurveyObject* Object) override;
  HRESULT FireOnChange(ISurveyObject* Object) override;
  HRESULT FireOnDelete(ISurveyObject* Object) override;
  HRESULT FireOnCreateRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                          int32_t OwnerClassID, int32_t PartObjectID, int32_t PartClassID, int32_t Role,
                          VARIANT_BOOL Active) override;
  HRESULT FireOnDeleteRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                          int32_t OwnerClassID, int32_t PartObjectID, int32_t PartClassID,
                          int32_t Role) override;
  HRESULT FireOnChangeRel(int32_t SurveyID, voskSurveyObjectType PartType, int32_t OwnerObjectID,
                          int32_t OwnerClassID, int32_t OldObjectID, int32_t OldClassID, int32_t OldRole,
                          int32_t NewObjectID, int32_t NewClassID, int32_t NewRole,
                          VARIANT_BOOL NewActive) override;
  HRESULT NewObjectForRow(IHostRow* Row, ISurveyObject** Object) override;
  // ISurveyClassConnectivity
  HRESULT get_ClassRels(voskSurveyObjectType Type, IEnumSurveyClassRel** ClassRels) override;
  HRESULT get_RoleDomain(ISurveyClass* Class, IRoleDomain** RoleDomain) override;
  HRESULT put_RoleDomain(ISurveyClass* Class, IRoleDomain* RoleDomain) override;
  HRESULT Add(ISurveyClass* Class, IRoleDomain* RoleDomain) override;
  HRESULT Remove(ISurveyClass* Class) override;
  HRESULT IsRelatedClass(ISurveyClass* Class, VARIANT_BOOL* IsRelated) override;
  // ISchema
  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT get_Indexes(IHostIndexes** Indexes) override;
  HRESULT get_SystemFields(IHostFields** SystemFields) override;
  HRESULT GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) override;
  HRESULT SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) override;
  HRESULT FindField(BSTR Name, int32_t* Index) override;
  HRESULT FindFieldByAliasName(BSTR AliasName, int32_t* Index) override;
  HRESULT FindSystemField(int32_t Field, int32_t* Index) override;
  HRESULT AddField(IHostField* Field, int32_t* Index) override;
  HRESULT AddIndex(IHostIndex* Index) override;
  HRESULT DeleteIndex(IHostIndex* Index) override;
  // ISurveyClassAdmin
  HRESULT AlterAliasName(BSTR AliasName) override;
  // IHostMetadata
  HRESULT get_Metadata(IHostMetadataDocument** Document) override;
  HRESULT put_Metadata(IHostMetadataDocument* Document) override;
  HRESULT Synchronize(int32_t Action, int32_t Interval) override;

  // ---- what a kind of classes supplies
  virtual voskSurveyObjectType ObjectType() const = 0;
  // BindExtension takes this when the class names no object class of its own.
  virtual CLSID DefaultObjectClsid() const = 0;
  virtual HRESULT DeleteTypeData() = 0;  // relations whose owners are objects of the class

 protected:
  // A kind that has a FinalConstruct of its own must call this one too, since it creates
  // `helper_`, which BindExtension hands to the extension.
  HRESULT FinalConstruct();
  void FinalRelease();

  // A system table that nobody else uses until it is given back.
  HRESULT GetSystemTable(int32_t Table, com::Ref<IHostTable>* hostTable);
  // Each successful GetSystemTable needs this call, on error paths as well, or the exclusive lock
  // stays in place and shuts out other users of the table.
  HRESULT ReleaseSystemTable(IHostTable* hostTable);

  int32_t id_ = -1;  // -1: not bound to a class yet, or the class was deleted
  // Set at the start of binding, before the steps that can fail, so a dataset here doesn't mean
  // that the object is bound.
  com::Ref<SurveyDataset> dataset_;
  // The caller's table after OpenFromRow, a newly created one after CreateNew. A failed CreateNew
  // empties it again once the table has been deleted.
  com::Ref<IHostTable> table_;
  // Only borrows the dataset, so it must stay below `dataset_`: members are destroyed in reverse
  // order, and the schema goes while the dataset is still held.
  Schema schema_;

 private:
  // Fields whose values together are unique in the class.
  struct KeyField {
    std::u16string name;  // for SQL
    int32_t tableField;
  };
  using Key = std::vector<KeyField>;

  // The last step of both OpenFromRow and CreateNew. It has no result to report, so whatever must
  // succeed for a binding has to come before it.
  void BindExtension(int32_t id);
  // Takes the name and the GUIDs from the members, so CreateNew fills these first. It runs inside
  // the edit operation of CreateNew, which can then undo the row if a later step fails.
  HRESULT InsertClassRow(std::u16string_view database, std::u16string_view owner, int32_t* id);
  HRESULT DeleteStorage();
  HRESULT GetClassValue(int32_t field, com::Variant* value);  // of SurveyClassesField
  HRESULT PutClassValue(int32_t field, const VARIANT& value);
  HRESULT DirectionTo(voskSurveyObjectType type, int32_t* direction) const;
  HRESULT FindOther(ISurveyClass* other, int32_t* direction, int32_t* otherID) const;
  HRESULT AgreeToConnect(ISurveyClass* other);
  HRESULT CheckRoles(ISurveyClass* other, IRoleDomain* requested, com::Ref<IRoleDomain>* checked);
  HRESULT LoadKeys();
  HRESULT KeyCondition(ISurveyObject* object, const Key& key, std::u16string* where);

  // Borrowed, because a counted reference of the object to itself would keep it alive forever. The
  // registry's Forget gets this pointer along with the ID.
  com::Borrowed<ISurveyClass> self_;
  std::u16string name_, browseName_;
  // GUID_NULL in `extensionClsid_` means no extension. In `objectClsid_` it lasts only until
  // BindExtension has put the default there.
  CLSID objectClsid_, extensionClsid_;
  GUID modelID_;
  // Read from the shape field when a class of a feature type is opened, and filled by the table's
  // creation for a new class.
  com::Ref<IHostGeometryDef> geometryDef_;
  // Empty if the class names no extension or if creating it failed, so test it before calling
  // through it.
  com::Ref<ISurveyClassExtension> extension_;
  // What the extension gets in place of the class itself. An extension may hold it longer than the
  // class lives, which is why FinalRelease detaches it.
  com::Ref<SurveyClassHelper> helper_;
  // The optional tells keys that haven't been read yet from a class that has none, which is an
  // empty vector.
  std::optional<std::vector<Key>> keys_;  // read when they are first needed
  bool skipKeyCheck_ = false;
};

// The two bases stand side by side: com::Object carries the type's interface and the reference
// count, SurveyClass the shared work. Both bring IUnknown's three methods, so the using
// declarations pick those of com::Object.
template <class Self, class TypeInterface, class... More>
class SurveyClassObject : public com::Object<Self, TypeInterface, More...>, public SurveyClass {
 public:
  // SurveyClass casts the object's IUnknown down to ISurveyClass, which would not hold for the
  // IUnknown of an outer object.
  static constexpr bool kAggregatable = false;
  using com::Object<Self, TypeInterface, More...>::QueryInterface;
  using com::Object<Self, TypeInterface, More...>::AddRef;
  using com::Object<Self, TypeInterface, More...>::Release;

  // `Unknown()` can be called here because com::Object is the first base and so is already
  // constructed.
  SurveyClassObject() : SurveyClass(this->Unknown()) {}
  // Public, whereas SurveyClass keeps its own pair protected. A kind that hides either of the two
  // has to call on to it.
  HRESULT FinalConstruct() { return SurveyClass::FinalConstruct(); }
  void FinalRelease() { SurveyClass::FinalRelease(); }
  // Looks `iid` up among the interfaces that SurveyClass lists for its face; the type's own
  // interface isn't one of them.
  void* FindFace(const GUID& iid) { return SurveyClass::Find(iid); }

  // One definition overrides two virtual methods, that of the type's interface and that of
  // SurveyClass, since their signatures agree. The call must name SurveyClass: the qualified form
  // isn't dispatched virtually, while a plain call would lead back here without end.
  HRESULT GetName(BSTR* Name) override { return SurveyClass::GetName(Name); }
  HRESULT GetFullName(IHostName** FullName) override { return SurveyClass::GetFullName(FullName); }
  HRESULT GetBrowseName(BSTR* BrowseName) override { return SurveyClass::GetBrowseName(BrowseName); }
  HRESULT SetBrowseName(BSTR BrowseName) override { return SurveyClass::SetBrowseName(BrowseName); }
  HRESULT GetDatasetType(HostDatasetType* Type) override { return SurveyClass::GetDatasetType(Type); }
  HRESULT GetCategory(BSTR* Category) override { return SurveyClass::GetCategory(Category); }
  HRESULT GetSubsets(IHostEnumDataset** Subsets) override { return SurveyClass::GetSubsets(Subsets); }
  HRESULT GetWorkspace(IHostWorkspace** Workspace) override { return SurveyClass::GetWorkspace(Workspace); }
  HRESULT GetPropertySet(IHostPropertySet** PropertySet) override {
    return SurveyClass::GetPropertySet(PropertySet);
  }
  HRESULT CanCopy(VARIANT_BOOL* CanCopy) override { return SurveyClass::CanCopy(CanCopy); }
  HRESULT Copy(BSTR CopyName, IHostWorkspace* CopyWorkspace, IHostDataset** Dataset) override {
    return SurveyClass::Copy(CopyName, CopyWorkspace, Dataset);
  }
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override { return SurveyClass::CanDelete(CanDelete); }
  HRESULT Delete() override { return SurveyClass::Delete(); }
  HRESULT CanRename(VARIANT_BOOL* CanRename) override { return SurveyClass::CanRename(CanRename); }
  HRESULT Rename(BSTR Name) override { return SurveyClass::Rename(Name); }
  HRESULT get_AliasName(BSTR* AliasName) override { return SurveyClass::get_AliasName(AliasName); }
  HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) override {
    return SurveyClass::get_SurveyObjectType(SurveyObjectType);
  }
  HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef) override {
    return SurveyClass::get_GeometryDef(GeometryDef);
  }
  // Still answers after Detach, which keeps the dataset, while get_GeometryDef above refuses as
  // soon as `id_` is -1.
  HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) override {
    return SurveyClass::get_SurveyDataset(SurveyDataset);
  }
  HRESULT get_Extension(ISurveyClassExtension** Extension) override {
    return SurveyClass::get_Extension(Extension);
  }
  // Gives -1 while the object is unbound, so a caller can tell a deleted class by its ID.
  HRESULT get_ID(int32_t* ID) override { return SurveyClass::get_ID(ID); }
  HRESULT get_ExtensionClsid(IHostIdentifier** ExtensionClsid) override {
    return SurveyClass::get_ExtensionClsid(ExtensionClsid);
  }
  HRESULT get_ObjectClsid(IHostIdentifier** ObjectClsid) override {
    return SurveyClass::get_ObjectClsid(ObjectClsid);
  }
  HRESULT get_ModelID(IHostIdentifier** ModelID) override { return SurveyClass::get_ModelID(ModelID); }
  HRESULT GetSurveyObject(int32_t ID, ISurveyObject** Object) override {
    return SurveyClass::GetSurveyObject(ID, Object);
  }
  HRESULT Search(ISurveyObjectFilter* Filter, VARIANT_BOOL Recycling, IEnumSurveyObject** Objects) override {
    return SurveyClass::Search(Filter, Recycling, Objects);
  }
  HRESULT JoinSearch(ISurveyObjectJoinFilter* Filter, IEnumSurveyObjectPair** Pairs) override {
    return SurveyClass::JoinSearch(Filter, Pairs);
  }
  HRESULT ObjectCount(ISurveyObjectFilter* Filter, int32_t* Count) override {
    return SurveyClass::ObjectCount(Filter, Count);
  }
};

// The class object of a type, not bound to a class yet.
HRESULT CreateSurveyClassObject(voskSurveyObjectType type, com::Ref<ISurveyClass>* surveyClass);

}  // namespace fieldstore
