/*
 * Carries a survey object through its states: new with a buffer, stored with or without its row,
 * and detached. Reads go through `values`, which picks the row or the buffer. Writes meet in
 * `WriteField`, which fetches the row of a stored object, notes with the dataset what was edited
 * so far, and then puts the value. The change flags and the modified relation lists make up the
 * edited state, which `DropEdits` takes back in part or in full. Questions about relations are
 * answered from the stored rows, not from the lists being edited.
 */
#include "fieldstore/objects/survey_object.h"

#include <algorithm>
#include <set>

#include "com/answer.h"
#include "common/sql.h"
#include "fieldstore/relations/relation_enumerators.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/folder_paths.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

SurveyObjectBase::SurveyObjectBase(IUnknown* object) : Face(object), relations_(object) {}

SurveyObjectBase::~SurveyObjectBase() = default;

// First of all the row forgets the object: it must not hand it out once more.
void SurveyObjectBase::FinalRelease() {
  LetGoOfRow();
  // The dataset's notes hold plain pointers, so one left there would dangle when an operation is
  // aborted. An object that never got a dataset can't have been noted, and `database` would
  // dereference null.
  if (dataset_) database().edits().Forget(this);
}

void* SurveyObjectBase::FindFace(const GUID& iid) {
  // The relations member answers for editing relations. Coordinates refuse that interface,
  // whatever the member would say.
  if (iid == IRelsEdit::iid) return ObjectType() == voskSurveySOCoordinate ? nullptr : relations_.Find(iid);
  return Find(iid);
}

DatasetInternal& SurveyObjectBase::database() const { return dataset_->internal(); }

com::Ref<ISurveyObject> SurveyObjectBase::Controlling() {
  return com::Query<ISurveyObject>(GetControllingUnknown());
}

// The row goes first. The result is null once `LetGoOfRow` has dropped both, so callers check it.
IHostRowBuffer* SurveyObjectBase::values() const { return row_ ? row_.get() : buffer_.get(); }

// ---- beginnings

HRESULT SurveyObjectBase::SetClass(ISurveyDataset* dataset, ISurveyClass* surveyClass,
                                   IHostTable* hostTable) {
  if (!dataset || !surveyClass || !hostTable) return E_INVALIDARG;
  survey_.Reset();
  // The cast is unchecked: the dataset passed in has to be a `SurveyDataset`.
  dataset_ = com::Ref(static_cast<SurveyDataset*>(dataset));
  class_ = com::Ref(surveyClass);
  // Held uncounted; `class_` is what keeps the class alive, so the two must be replaced together.
  classInternal_ = class_.As<ISurveyClassInternal>().get();
  table_ = com::Ref(hostTable);
  return classInternal_ ? class_->get_ID(&classID_) : E_UNEXPECTED;
}

HRESULT SurveyObjectBase::InitNew(ISurveyDataset* dataset, ISurveyClass* surveyClass, int32_t surveyID,
                                  IHostTable* hostTable) {
  RETURN_IF_FAILED(SetClass(dataset, surveyClass, hostTable));
  RETURN_IF_FAILED(table_->CreateRowBuffer(buffer_.Out()));
  // Put straight into the buffer, not through `WriteField`: a fresh object still has `kDetached`
  // as its ID, which would be refused there, and its first values shouldn't count as edits.
  return PutInteger(buffer_, voskSurveyObjectSFSurveyID, surveyID);
}

HRESULT SurveyObjectBase::MarkNew() {
  // Ends the detached state, so that `put_Value` works from here on. The relations need the
  // dataset and class that `InitNew` has set, and the event handler comes last, to find the object
  // complete.
  objectID_ = kNew;
  RETURN_IF_FAILED(relations_.Init(ObjectType(), &database(), class_, AsSurveyObject(), kNew));
  FindEvents();
  if (events_) events_->OnInitNew();
  return S_OK;
}

HRESULT SurveyObjectBase::InitInSurvey(ISurveyDataset* dataset, ISurveyClass* surveyClass, ISurvey* survey,
                                       IHostTable* hostTable) {
  if (!survey) return E_INVALIDARG;
  int32_t surveyID = -1;
  RETURN_IF_FAILED(SurveyIDIn(dataset, survey, &surveyID));
  RETURN_IF_FAILED(InitNew(dataset, surveyClass, surveyID, hostTable));
  return MarkNew();
}

HRESULT SurveyObjectBase::InitExisting(ISurveyDataset* Dataset, ISurveyClass* Class, IHostTable* ClassTable,
                                       IHostRow* Row) {
  if (!Row) return E_INVALIDARG;
  int32_t id = -1;
  RETURN_IF_FAILED(Row->get_OID(&id));
  // The object is known already, as after its first store: class and relations stay, and at most
  // the row is fetched. Without `id >= 0` a row with ID -1 would match a new object, whose `kNew`
  // is -1 too.
  if (id >= 0 && id == objectID_) return EnsureRow();
  RETURN_IF_FAILED(SetClass(Dataset, Class, ClassTable));
  row_ = com::Ref(Row);
  objectID_ = id;
  RETURN_IF_FAILED(relations_.Init(ObjectType(), &database(), class_, AsSurveyObject(), id));
  FindEvents();
  if (events_) events_->OnInitExisting();
  // Binding comes last, because it uses the dataset and both IDs set above.
  return Bind(Row);
}

// For a row object that now holds another row of the same class: the ID is read again, while
// class, table and binding stay. The flags are cleared without putting values back, as the changes
// belonged to the former row.
HRESULT SurveyObjectBase::Recycle() {
  if (!row_) return E_UNEXPECTED;
  survey_.Reset();
  RETURN_IF_FAILED(row_->get_OID(&objectID_));
  valuesChanged_ = shapeChanged_ = keyChanged_ = false;
  // A note made for the former row would let an abort drop edits from this one.
  database().edits().Forget(this);
  relations_.SetOwnerID(objectID_);
  relations_.Reset();
  if (events_) events_->OnRecycle();
  return S_OK;
}

void SurveyObjectBase::FindEvents() {
  // Uncounted, because a counted reference from an aggregated object to the one that owns it would
  // keep both alive for good. Null when the controlling object doesn't take events.
  events_ = com::Query<ISurveyObjectEvents>(GetControllingUnknown()).get();
}

// ---- the row

HRESULT SurveyObjectBase::Bind(IHostRow* row) {
  // Rows that can't carry a bound object are refused; otherwise a search that reaches the row
  // couldn't find this object.
  const auto bound = com::Query<IRowExInternal>(row);
  if (!bound) return E_UNEXPECTED;
  RETURN_IF_FAILED(bound->SetBoundObject(this));
  row_ = com::Ref(row);
  // From here `values` yields the row. What was in the buffer isn't copied over, so the row must
  // hold it already.
  buffer_.Reset();
  database().ForgetStored(classID_, objectID_, this);
  return S_OK;
}

void SurveyObjectBase::LetGoOfRow() {
  // Others may still hold the row, and its pointer to this object is uncounted.
  if (const auto bound = row_.As<IRowExInternal>()) bound->SetBoundObject(nullptr);
  if (dataset_ && buffer_) database().ForgetStored(classID_, objectID_, this);
  row_.Reset();
  buffer_.Reset();
}

HRESULT SurveyObjectBase::EnsureRow() {
  // Objects with a negative ID have no row to fetch: new ones stay with their buffer, detached
  // ones with nothing. What goes on is a stored object that still has its buffer.
  if (row_ || objectID_ < 0) return S_OK;
  com::Ref<IHostRow> row;
  com::Ref<ISurveyObjectInternal> other;
  RETURN_IF_FAILED(table_->GetRow(objectID_, row.Out()));
  const auto bound = row.As<IRowExInternal>();
  if (!bound) return E_UNEXPECTED;
  RETURN_IF_FAILED(bound->GetBoundObject(other.Out()));
  // A row has one live object. Binding over another would leave two objects writing to the same
  // row, so this fails instead.
  return other && other != this ? E_FAIL : Bind(row);
}

// ---- values

HRESULT SurveyObjectBase::get_Value(int32_t Index, VARIANT* Value) {
  if (!Value) return E_POINTER;
  if (!classInternal_ || !values()) return E_UNEXPECTED;
  // Callers count the fields of the class, the row those of its table. A negative result means
  // that there is no such field.
  const int32_t field = classInternal_->GetUserFieldIndex(Index);
  return field < 0 ? E_INVALIDARG : values()->get_Value(field, Value);
}

HRESULT SurveyObjectBase::put_Value(int32_t Index, VARIANT Value) {
  if (detached()) return E_SDB_OBJECTDELETED;
  const int32_t field = classInternal_->GetUserFieldIndex(Index);
  if (field < 0) return E_INVALIDARG;
  RETURN_IF_FAILED(WriteField(field, Value));
  // Once set, the flag stays: a later write to an ordinary field must not hide that a key field
  // was written before.
  if (!keyChanged_) keyChanged_ = classInternal_->IsKeyField(Index) > 0;
  return S_OK;
}

HRESULT SurveyObjectBase::WriteField(int32_t tableField, const VARIANT& value) {
  if (detached()) return E_SDB_OBJECTDELETED;
  // The row has to be there before the write, or the value would go into a buffer that is about to
  // be dropped.
  RETURN_IF_FAILED(EnsureRow());
  if (!values()) return E_UNEXPECTED;
  // Must precede the put and the flag. The note says what was edited beforehand; taken after
  // `valuesChanged_` is set, it would count this very write as an older edit, and an abort would
  // keep it.
  RETURN_IF_FAILED(BeginEdit());
  // An empty variant is written as a database null.
  RETURN_IF_FAILED(values()->put_Value(
      tableField, value.vt == VT_EMPTY ? static_cast<const VARIANT&>(com::Variant::Null()) : value));
  valuesChanged_ = true;
  return S_OK;
}

HRESULT SurveyObjectBase::get_OriginalValue(int32_t Index, VARIANT* OriginalValue) {
  if (!OriginalValue) return E_POINTER;
  if (!classInternal_ || !values()) return E_UNEXPECTED;
  const int32_t field = classInternal_->GetUserFieldIndex(Index);
  if (field < 0) return E_INVALIDARG;
  // Without a row there is no record of changes, and the current value is given as the original.
  const auto changes = row_.As<IHostRowChanges>();
  return changes ? changes->get_OriginalValue(field, OriginalValue)
                 : values()->get_Value(field, OriginalValue);
}

HRESULT SurveyObjectBase::IsValueDirty(int32_t Index, VARIANT_BOOL* IsDirty) {
  if (!IsDirty) return E_POINTER;
  *IsDirty = VARIANT_FALSE;
  // Values in a buffer have no stored counterpart to compare with, so none is reported as changed,
  // whatever the index.
  if (buffer_) return S_OK;
  if (!row_) return E_FAIL;
  const int32_t field = classInternal_->GetUserFieldIndex(Index);
  const auto changes = row_.As<IHostRowChanges>();
  if (field < 0) return E_INVALIDARG;
  return changes ? changes->get_ValueChanged(field, IsDirty) : E_UNEXPECTED;
}

HRESULT SurveyObjectBase::ResetValue(int32_t Index) {
  if (detached()) return E_SDB_OBJECTDELETED;
  if (buffer_) return S_OK;
  if (!row_) return E_FAIL;
  com::Variant stored;
  RETURN_IF_FAILED(get_OriginalValue(Index, stored.Out()));
  // The index is valid here, since `get_OriginalValue` would have refused it. The change flags
  // stay as they are, because other fields may still differ.
  return row_->put_Value(classInternal_->GetUserFieldIndex(Index), stored);
}

HRESULT SurveyObjectBase::ChangedFields(std::vector<int32_t>* fields) {
  // The flags spare an untouched row the comparison field by field. For an object without a row
  // the list stays empty, and that is no error.
  const auto changes = valuesChanged_ || shapeChanged_ ? row_.As<IHostRowChanges>() : nullptr;
  if (!changes) return S_OK;
  com::Ref<IHostFields> all;
  int32_t count = 0;
  RETURN_IF_FAILED(row_->get_Fields(all.Out()));
  RETURN_IF_FAILED(all->get_FieldCount(&count));
  for (int32_t field = 0; field < count; ++field) {
    VARIANT_BOOL changed = VARIANT_FALSE;
    RETURN_IF_FAILED(changes->get_ValueChanged(field, &changed));
    if (changed) fields->push_back(field);
  }
  return S_OK;
}

HRESULT SurveyObjectBase::PutStoredValues() {
  std::vector<int32_t> changed;
  RETURN_IF_FAILED(ChangedFields(&changed));
  // May be null, but then `changed` is empty and the loop doesn't run.
  const auto changes = row_.As<IHostRowChanges>();
  for (const int32_t field : changed) {
    com::Variant stored;
    RETURN_IF_FAILED(changes->get_OriginalValue(field, stored.Out()));
    RETURN_IF_FAILED(row_->put_Value(field, stored));
  }
  return S_OK;
}

HRESULT SurveyObjectBase::RevertValues() {
  RETURN_IF_FAILED(PutStoredValues());
  // Reached when all fields are back. After a failure the flags stay set, so the object still
  // counts as edited.
  valuesChanged_ = shapeChanged_ = keyChanged_ = false;
  return S_OK;
}

int32_t SurveyObjectBase::Edited() const {
  // The bit just above those of the relation lists. If `kRelationLists` were 4, lists would take
  // bits up to 8 and the values 16.
  constexpr int32_t kValues = 1 << kRelationLists;
  return relations_.ModifiedLists() | (valuesChanged_ || shapeChanged_ ? kValues : 0);
}

HRESULT SurveyObjectBase::BeginEdit() {
  // New and detached objects aren't noted, so an abort leaves them alone.
  return objectID_ < 0 ? S_OK : com::Guard([&] { database().edits().Note(this, Edited()); });
}

HRESULT SurveyObjectBase::DropEdits() {
  // With nothing to spare, all edits of a stored object go.
  return objectID_ < 0 ? S_OK : com::Guard([&] { DropEdits(0); });
}

void SurveyObjectBase::DropEdits(int32_t editedBefore) {
  // Counts calls, even those that find nothing to drop.
  ++droppedEdits_;
  // With 4 lists, edited 17 and 1 before, 16 remains: the values are reverted and the list with
  // bit 1 is kept. It works by whole bits: if values were edited before, later changes to values
  // stay as well.
  const int32_t dropped = detached() ? 0 : Edited() & ~editedBefore;
  // Resetting the lists may release the last other reference to this object; this one keeps it
  // alive until the end.
  const com::Ref<ISurveyObject> object = Controlling();
  if (dropped >> kRelationLists) RevertValues();
  for (int32_t list = 0; list < kRelationLists; ++list) {
    if (dropped & RelationListBit(list)) relations_.List(list)->Reset();
  }
}

HRESULT SurveyObjectBase::GetRawValue(int32_t TableField, VARIANT* Value) {
  if (!Value) return E_POINTER;
  // Takes the index in the table, without the mapping that `get_Value` does, and answers null
  // instead of an error when there are no values.
  return values() ? values()->get_Value(TableField, Value) : com::Variant::Null().CopyTo(Value);
}

HRESULT SurveyObjectBase::GetSurveyID(int32_t* SurveyID) {
  if (!SurveyID) return E_POINTER;
  *SurveyID = -1;
  return values() ? ReadInteger(values(), voskSurveyObjectSFSurveyID, SurveyID) : E_UNEXPECTED;
}

HRESULT SurveyObjectBase::get_SurveyID(int32_t* SurveyID) { return GetSurveyID(SurveyID); }

HRESULT SurveyObjectBase::get_LatestModified(int32_t* LatestModified) {
  if (!LatestModified) return E_POINTER;
  *LatestModified = 0;
  return values() ? ReadInteger(values(), voskSurveyObjectSFLatestModified, LatestModified) : E_UNEXPECTED;
}

// ---- what it is

HRESULT SurveyObjectBase::get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) {
  if (!SurveyObjectType) return E_POINTER;
  *SurveyObjectType = ObjectType();
  return S_OK;
}

HRESULT SurveyObjectBase::GetObjectType(voskSurveyObjectType* Type) {
  if (!Type) return E_POINTER;
  // The type as the class states it, unlike `get_SurveyObjectType`, which asks the kind. Without a
  // class it is `voskSurveySOAny`, still with success.
  if (!class_ || FAILED(class_->get_SurveyObjectType(Type))) *Type = voskSurveySOAny;
  return S_OK;
}

HRESULT SurveyObjectBase::get_GeometryDef(IHostGeometryDef** GeometryDef) {
  if (!GeometryDef) return E_POINTER;
  *GeometryDef = nullptr;
  return class_ ? class_->get_GeometryDef(GeometryDef) : E_UNEXPECTED;
}

HRESULT SurveyObjectBase::get_SurveyClass(ISurveyClass** SurveyClass) { return class_.CopyTo(SurveyClass); }

HRESULT SurveyObjectBase::GetObjectClass(IHostObjectClass** Class) {
  if (!Class) return E_POINTER;
  *Class = nullptr;
  return detached() ? E_SDB_OBJECTDELETED : table_.As<IHostObjectClass>().CopyTo(Class);
}

HRESULT SurveyObjectBase::get_ID(int32_t* ID) {
  if (!ID) return E_POINTER;
  *ID = detached() ? kNew : objectID_;
  return S_OK;
}

// Gives the raw ID, -3 when detached, where `get_ID` shows -1. For a caller of `get_ID`,
// `IsDeleted` tells a deleted object from a new one.
HRESULT SurveyObjectBase::GetObjectID(int32_t* ID) { return com::Answer(objectID_, ID); }

HRESULT SurveyObjectBase::get_SurveyClassID(int32_t* SurveyClassID) {
  return com::Answer(classID_, SurveyClassID);
}

HRESULT SurveyObjectBase::IsNew(VARIANT_BOOL* IsNew) { return com::Answer(objectID_ == kNew, IsNew); }

HRESULT SurveyObjectBase::IsDeleted(VARIANT_BOOL* IsDeleted) { return com::Answer(detached(), IsDeleted); }

HRESULT SurveyObjectBase::IsDirty(VARIANT_BOOL* IsDirty) {
  if (!IsDirty) return E_POINTER;
  // The same state that `Edited` packs into bits. `keyChanged_` needn't be asked, since
  // `put_Value` sets it after `valuesChanged_`.
  const bool dirty = valuesChanged_ || shapeChanged_ || relations_.ModifiedLists() != 0;
  *IsDirty = dirty ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT SurveyObjectBase::get_ObjectName(BSTR* ObjectName) {
  if (!ObjectName) return E_POINTER;
  *ObjectName = nullptr;
  // An object that isn't stored has no number to be named by; the name stays null and the call
  // succeeds.
  if (!class_ || objectID_ < 0) return S_OK;
  com::String name;
  RETURN_IF_FAILED(class_->GetName(name.Out()));
  return com::Guard([&] { return com::CopyText(name.str() + u' ' + sql::Number(objectID_), ObjectName); });
}

// ---- its survey, and others

HRESULT SurveyObjectBase::get_Survey(ISurvey** Survey) {
  if (!Survey) return E_POINTER;
  *Survey = nullptr;
  int32_t surveyID = -1;
  if (!survey_ || FAILED(survey_->get_ID(&surveyID))) {  // it may have been deleted and brought back
    RETURN_IF_FAILED(GetSurveyID(&surveyID));
    RETURN_IF_FAILED(dataset_->registries().LookupSurvey(-2, surveyID, survey_.Out()));
  }
  return survey_.CopyTo(Survey);
}

HRESULT SurveyObjectBase::IsLocked(VARIANT_BOOL* IsLocked) {
  if (!IsLocked) return E_POINTER;
  *IsLocked = VARIANT_FALSE;
  com::Ref<ISurvey> survey;
  if (FAILED(get_Survey(survey.Out())) || !survey) return E_FAIL;
  return survey->IsLocked(IsLocked);
}

namespace {

// The rows that say which computations use an object; empty: computations can't.
std::u16string UsesOf(int32_t relationTable, int32_t objectID, int32_t classID) {
  // Both IDs are needed, since an object ID is unique only within its class: object 5 of one class
  // isn't object 5 of another.
  return sql::And(sql::Equals(SystemTableFieldName(relationTable, RelationField::PartOID), objectID),
                  sql::Equals(SystemTableFieldName(relationTable, RelationField::PartCID), classID));
}

}  // namespace

HRESULT SurveyObjectBase::get_SurveyReferences(IEnumSurvey** SurveyReferences) {
  if (!SurveyReferences) return E_POINTER;
  *SurveyReferences = nullptr;
  if (!dataset_) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    // A set, because several computations of one survey may use the object: rows from surveys 7, 3
    // and 7 give 3 and 7.
    std::set<int32_t> surveys;
    const int32_t relationTable = RelationTableFor(voskSurveySOComputation, ObjectType());
    const auto note = [&](IHostRow* use) {
      int32_t surveyID = -1;
      RETURN_IF_FAILED(ReadInteger(use, RelationField::SurveyID, &surveyID));
      surveys.insert(surveyID);
      return S_OK;
    };
    if (relationTable != table::None && objectID_ >= 0) {
      RETURN_IF_FAILED(ForEachRowWhere(database().GetSystemTable(relationTable),
                                       UsesOf(relationTable, objectID_, classID_), note));
    }
    const std::vector<int32_t> ids(surveys.begin(), surveys.end());
    const std::u16string where = sql::In(SystemTableFieldName(table::Surveys, voskSurveySFID), ids);
    return dataset_->SearchSurveys(com::String(where).get(), SurveyReferences);
  });
}

HRESULT SurveyObjectBase::IsReferenced(ISurvey* Survey, VARIANT_BOOL* IsReferenced) {
  if (!Survey) return E_INVALIDARG;
  if (!IsReferenced) return E_POINTER;
  *IsReferenced = VARIANT_FALSE;
  const int32_t relationTable = RelationTableFor(voskSurveySOComputation, ObjectType());
  // Computations and objects not yet stored can't be in use, so the answer is no, without a query.
  if (relationTable == table::None || objectID_ < 0) return S_OK;
  int32_t surveyID = -1;
  RETURN_IF_FAILED(SurveyIDIn(dataset_, Survey, &surveyID));
  return com::Guard([&]() -> HRESULT {
    com::Ref<IHostRow> use;
    // One matching row settles it, so the rest aren't read.
    RETURN_IF_FAILED(FindFirstRowWhere(
        database().GetSystemTable(relationTable),
        sql::And(UsesOf(relationTable, objectID_, classID_),
                 sql::Equals(SystemTableFieldName(relationTable, RelationField::SurveyID), surveyID)),
        &use));
    *IsReferenced = use ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  });
}

// ---- relations as stored

HRESULT SurveyObjectBase::ReadRelations(voskSurveyObjectType type, int32_t role, RelationRows* rows) {
  // The list follows from the two kinds. It is negative when this kind keeps no relations to the
  // other, which makes the type an invalid argument.
  const int32_t list = FindRelationList(ObjectType(), type);
  if (list < 0) return E_INVALIDARG;
  if (!dataset_) return E_UNEXPECTED;
  com::Ref<IEnumRelRows> stored;
  RETURN_IF_FAILED(database().GetRelated(AsSurveyObject(), list, stored.Out()));
  return ReadRelationRows(stored, role, rows);
}

HRESULT SurveyObjectBase::get_RelsData(voskSurveyObjectType Type, int32_t Role, IEnumRelData** RelsData) {
  if (!RelsData) return E_POINTER;
  *RelsData = nullptr;
  RelationRows rows;
  RETURN_IF_FAILED(ReadRelations(Type, Role, &rows));
  return EnumerateRelationData(std::move(rows), RelsData);
}

HRESULT SurveyObjectBase::get_Rels(voskSurveyObjectType Type, int32_t Role, IEnumRel** Rels) {
  if (!Rels) return E_POINTER;
  *Rels = nullptr;
  RelationRows rows;
  RETURN_IF_FAILED(ReadRelations(Type, Role, &rows));
  const auto objects = com::Make<SurveyObjectMap>();
  // Must come before `rows` is moved into the enumerator, as it reads from them which objects to
  // load.
  RETURN_IF_FAILED(LoadParts(&database(), rows, objects));
  return EnumerateRelations(std::move(rows), objects, Rels);
}

HRESULT SurveyObjectBase::get_RelObjects(voskSurveyObjectType Type, int32_t Role,
                                         IEnumSurveyObject** RelObjects) {
  if (!RelObjects) return E_POINTER;
  *RelObjects = nullptr;
  RelationRows rows;
  RETURN_IF_FAILED(ReadRelations(Type, Role, &rows));
  const auto objects = com::Make<SurveyObjectMap>();
  RETURN_IF_FAILED(LoadParts(&database(), rows, objects));
  // The map is itself the enumerator handed out, so after filling it is set back to its start.
  RETURN_IF_FAILED(objects->Reset());
  return objects.CopyTo(RelObjects);
}

HRESULT SurveyObjectBase::get_RelObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** RelObject) {
  if (!RelObject) return E_POINTER;
  *RelObject = nullptr;
  if (!dataset_) return E_UNEXPECTED;
  voskSurveyObjectType type = voskSurveySOAny;
  RelationRows rows;
  RETURN_IF_FAILED(database().GetClassObjectType(ClassID, &type));
  RETURN_IF_FAILED(ReadRelations(type, voskSurveyAllRoles, &rows));
  const IDPair ids(ObjectID, ClassID);
  // The object has to be related as stored, in whatever role. Otherwise the IDs are refused, even
  // if such an object exists.
  if (std::ranges::find(rows, ids, &RelationRow::ids) == rows.end()) return E_INVALIDARG;
  return database().GetObject(ObjectID, ClassID, RelObject);
}

HRESULT SurveyObjectBase::GetRelationList(int32_t List, RelationList** Relations) {
  if (!Relations) return E_POINTER;
  *Relations = relations_.List(List);
  return *Relations ? S_OK : E_INVALIDARG;
}

// ---- for log files

namespace {

std::string Formatted(const com::Variant& value) {
  // Wide enough for any finite double: `%f` takes at most 317 characters with sign, point and six
  // decimals, and the brackets add five.
  char text[512];
  switch (value.vt) {
    case VT_I2:
      return " [" + std::to_string(value.iVal) + "]; ";
    case VT_I4:
      return " [" + std::to_string(value.lVal) + "]; ";
    case VT_R4:
    case VT_R8:
      std::snprintf(text, sizeof text, " [%f]; ", value.vt == VT_R4 ? value.fltVal : value.dblVal);
      return text;
    case VT_BOOL:
      return value.boolVal ? " [TRUE]; " : " [FALSE]; ";
    default:
      return " [-]; ";
  }
}

}  // namespace

HRESULT SurveyObjectBase::DumpValues(BSTR* Text) {
  constexpr std::size_t kLongestText = 255;
  if (!Text) return E_POINTER;
  *Text = nullptr;
  if (!class_) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    com::String name;
    com::Ref<IHostFields> fields;
    int32_t count = 0;
    RETURN_IF_FAILED(get_ObjectName(name.Out()));
    std::u16string text = name.str();
    const com::Ref<ISchema> schema = class_.As<ISchema>();
    if (!schema) return E_UNEXPECTED;
    RETURN_IF_FAILED(schema->get_Fields(fields.Out()));
    RETURN_IF_FAILED(fields->get_FieldCount(&count));
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostField> field;
      com::Variant value;
      RETURN_IF_FAILED(fields->get_Field(i, field.Out()));
      RETURN_IF_FAILED(field->get_Name(name.Out()));
      text += name.view();
      // The result is ignored on purpose of the dump going on: a field that can't be read leaves
      // the value empty and shows as `[-]`.
      get_Value(i, value.Out());
      // Dates are turned into text, to be written by the branch for strings.
      if (value.vt == VT_DATE) value.ChangeType(VT_BSTR);
      if (value.vt == VT_BSTR) {
        // Text of 255 characters is still written; from 256 on, just the field's name appears.
        if (value.Text().size() <= kLongestText) text.append(u" [").append(value.Text()).append(u"]; ");
      } else {
        const std::string formatted = Formatted(value);
        // The formatted text is plain ASCII, so its characters can be widened one by one.
        text.append(formatted.begin(), formatted.end());
      }
    }
    return com::CopyText(text, Text);
  });
}

}  // namespace fieldstore
