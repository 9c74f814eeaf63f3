/*
 * Serves the dataset's other objects with what they share: open tables, new numbers, transactions,
 * lookups of objects, relations between classes, and units. Tables and registries live in the
 * dataset and are filled on first use, while the counters and the notes about rows, names and
 * stored objects are kept here. Where a change concerns both a table and a registry, the table is
 * written first, so a failed write leaves memory as it was. Edit operations come in pairs: the
 * flag that BeginEditOperation gives must go to EndEditOperation or AbortEditOperation.
 */
#include "fieldstore/dataset/dataset_internal.h"

#include <algorithm>

#include "com/module.h"
#include "com/stream.h"
#include "common/objects/others_mark.h"
#include "common/objects/survey_fields.h"
#include "common/sql.h"
#include "common/surveys/lock_state.h"
#include "fieldstore/objects/object_cache.h"
#include "fieldstore/queries/settings.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/surveys/dataset_enumerators.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"
#include "fieldstore/tables/table_names.h"
#include "idl/host_workspace.h"

namespace fieldstore {

// Face gets the dataset's own IUnknown, and dataset_ is a plain reference, so this object has to
// live within the dataset.
DatasetInternal::DatasetInternal(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

// ---- tables

std::u16string DatasetInternal::Prefix(int32_t Table) const {
  // Tables with the workspace-wide bit in their scope are shared by the datasets of a workspace
  // and take its prefix. The others take the dataset's.
  return SystemTable(Table).scope & kWorkspaceWide ? GetSystemTablePrefix(dataset_.workspace())
                                                   : dataset_.tablePrefix();
}

// The pointer is borrowed: the reference stays in tables_, and callers must not release it. Null
// means an unknown number, no workspace, no prefix or a table that can't be opened.
IHostTable* DatasetInternal::GetSystemTable(int32_t Table) {
  if (Table < 0 || Table >= table::Count || !dataset_.workspace_) return nullptr;
  // A reference to the slot itself, so opening the table below also keeps it for the next call.
  com::Ref<IHostTable>& kept = dataset_.tables_[Table];
  const std::u16string prefix = kept ? std::u16string() : Prefix(Table);
  // A failure empties the slot, so the next call tries again.
  if (!kept && !prefix.empty() && FAILED(OpenSystemTable(dataset_.workspace_, prefix, Table, &kept)))
    kept.Reset();
  return kept;
}

HRESULT DatasetInternal::GetSystemTableName(int32_t Table, BSTR* Name) {
  if (Table < 0 || Table >= table::Count) return E_INVALIDARG;
  // Builds the name without opening the table, so an answer doesn't prove that the table exists.
  return com::CopyText(Prefix(Table).append(SystemTable(Table).name), Name);
}

IHostTable* DatasetInternal::GetClassTable(int32_t ClassID) {
  IHostTable* hostTable = nullptr;
  // The result can be ignored, because OpenClassTable sets the pointer to null before anything
  // else.
  OpenClassTable(ClassID, &hostTable);
  return hostTable;
}

// Opens the table on first use and keeps it in the class's registry entry, which goes on owning
// it. A class that isn't in the registry gives E_INVALIDARG.
HRESULT DatasetInternal::OpenClassTable(int32_t id, IHostTable** hostTable) {
  *hostTable = nullptr;
  const auto known = dataset_.registries().classes_.find(id);
  if (known == dataset_.registries().classes_.end()) return E_INVALIDARG;
  ClassEntry& entry = known->second;
  if (!entry.table) {
    const HRESULT opened = OpenSurveyClassTable(dataset_.workspace(), dataset_.tablePrefix(), entry.type,
                                                entry.name, &entry.table);
    if (FAILED(opened)) {
      // Whatever the failed call left in the entry must go, or the next call would take the table
      // for open.
      entry.table.Reset();
      return opened;
    }
  }
  *hostTable = entry.table;
  return S_OK;
}

// The table is renamed first and the entry after it, since OpenClassTable derives the table's name
// from entry.name. For a class that isn't registered just the table is renamed.
HRESULT DatasetInternal::RenameClassTable(int32_t ClassID, voskSurveyObjectType Type, BSTR NewName,
                                          IHostTable* Table) {
  const com::Ref<IHostDataset> hostDataset = com::Query<IHostDataset>(Table);
  if (!hostDataset) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    const std::u16string_view name = com::View(NewName);
    RETURN_IF_FAILED(
        hostDataset->Rename(com::String(SurveyClassTableName(dataset_.tablePrefix(), name)).get()));
    const auto known = dataset_.registries().classes_.find(ClassID);
    if (known != dataset_.registries().classes_.end()) known->second.name = name;
    return S_OK;
  });
}

// Made once and then handed to each caller, so values that one user put in are still there for the
// next. Null if the table or the buffer can't be had.
IHostRowBuffer* DatasetInternal::GetPointIDRowBuffer() {
  if (!pointIDRow_) {
    if (IHostTable* const points = GetSystemTable(table::SPID)) points->CreateRowBuffer(pointIDRow_.Out());
  }
  return pointIDRow_;
}

// ---- the dataset

int32_t DatasetInternal::GetID() { return dataset_.id(); }
IHostWorkspace* DatasetInternal::GetWorkspace() { return dataset_.workspace(); }
// The bare name, without the database and owner that SurveyDataset::GetName puts in front.
HRESULT DatasetInternal::GetName(BSTR* Name) { return com::CopyText(dataset_.name().name, Name); }

// ---- numbers

// The cursor takes numbers from a range that the workspace has reserved, and writes the rows together later.
int32_t DatasetInternal::NextNumber(int32_t Table, Counter* counter) {
  // A kept cursor may have stopped working since the last call. The first failure empties the
  // counter, and the second round opens a new cursor. If that fails too, the answer is -1.
  for (int attempt = 0; attempt < 2; ++attempt) {
    if (!counter->cursor || !counter->row) {
      IHostTable* const hostTable = GetSystemTable(Table);
      const com::Ref<IHostTableWrite> writer = com::Query<IHostTableWrite>(hostTable);
      if (!writer || FAILED(hostTable->CreateRowBuffer(counter->row.Out())) ||
          FAILED(writer->Insert(VARIANT_TRUE, counter->cursor.Out())))
        break;
    }
    com::Variant id;
    const HRESULT taken = counter->cursor->InsertRow(counter->row, id.Out());
    // The ID of the inserted row is the number. Another variant type would make lVal meaningless,
    // so it counts as a failure.
    if (SUCCEEDED(taken) && id.vt == VT_I4) return id.lVal;
    *counter = {};
    if (taken == HOST_E_VERSION_BUSY) break;  // it has waited already
  }
  *counter = {};
  return -1;
}

int32_t DatasetInternal::NextUniqueID() { return NextNumber(table::UniqueIDs, &uniqueIDs_); }
// Also watches for numbers that went to others. If the last tag was 5 and the next is 9, then 6 to
// 8 were taken elsewhere and othersTookTimeTags_ is set; a 6 would leave it alone. The flag stays
// set until ClearTimeTags.
int32_t DatasetInternal::NextTimeTag() {
  const int32_t tag = NextNumber(table::TimeTags, &timeTags_);
  if (firstTimeTag_ < 0) firstTimeTag_ = tag;
  if (lastTimeTag_ >= 0 && tag > lastTimeTag_ + 1) othersTookTimeTags_ = true;
  return lastTimeTag_ = tag;
}

// True only if this object had a cursor open and the rows are now deleted. Without a cursor it has
// no numbers of its own to clear, and the table isn't touched.
bool DatasetInternal::ClearCounter(int32_t Table, Counter* counter) {
  if (!counter->cursor) return false;
  *counter = {};
  // The counter was emptied on the line before, so the insert cursor is let go before the rows are
  // deleted.
  const com::Ref<IHostTable> hostTable(GetSystemTable(Table));
  return hostTable && SUCCEEDED(hostTable->DeleteSearchedRows(nullptr));
}

// One row stays: other versions of the database count on from it.
void DatasetInternal::ClearUniqueIDs() {
  if (!ClearCounter(table::UniqueIDs, &uniqueIDs_)) return;
  com::Ref<IHostRowBuffer> row;
  // Can't be null here: ClearCounter has just succeeded with the same table, which the dataset
  // keeps.
  IHostTable* const uniqueIDs = GetSystemTable(table::UniqueIDs);
  if (SUCCEEDED(uniqueIDs->CreateRowBuffer(row.Out()))) InsertSystemRow(uniqueIDs, row, nullptr);
}

void DatasetInternal::ClearTimeTags() {
  ClearCounter(table::TimeTags, &timeTags_);
  // Reset even when ClearCounter had nothing to do. Otherwise the next tag would be compared with
  // one from before.
  firstTimeTag_ = lastTimeTag_ = -1;
  othersTookTimeTags_ = false;
}

// ---- transactions

HRESULT DatasetInternal::IsInEditOperation() {
  const auto transactions = com::Query<IHostWorkspaceEditOperation>(dataset_.workspace());
  if (!transactions) return S_FALSE;
  VARIANT_BOOL inTransaction = VARIANT_FALSE;
  RETURN_IF_FAILED(transactions->InTransaction(&inTransaction));
  return inTransaction ? S_OK : S_FALSE;
}

// Started tells whether this call opened the transaction. In a nested call it stays false, so the
// inner End or Abort does nothing and the outermost caller decides.
HRESULT DatasetInternal::BeginEditOperation(VARIANT_BOOL* Started) {
  if (!Started) return E_POINTER;
  *Started = VARIANT_FALSE;
  const HRESULT open = IsInEditOperation();
  const auto transactions = com::Query<IHostWorkspaceEditOperation>(dataset_.workspace());
  // Three cases end here: the question failed, a transaction is already open, or the workspace has
  // none. The last two are successes with Started false.
  if (open != S_FALSE || !transactions) return FAILED(open) ? open : S_OK;
  RETURN_IF_FAILED(transactions->StartTransaction());
  *Started = VARIANT_TRUE;
  return S_OK;
}

// Does nothing unless the matching BeginEditOperation opened the transaction.
HRESULT DatasetInternal::EndEditOperation(VARIANT_BOOL Started) {
  const auto transactions = com::Query<IHostWorkspaceEditOperation>(dataset_.workspace());
  return Started && transactions ? transactions->CommitTransaction() : S_OK;
}

HRESULT DatasetInternal::AbortEditOperation(VARIANT_BOOL Started) {
  const auto transactions = com::Query<IHostWorkspaceEditOperation>(dataset_.workspace());
  return Started && transactions ? transactions->AbortTransaction() : S_OK;
}

// ---- objects

void DatasetInternal::RememberStored(int32_t classID, int32_t objectID, ISurveyObjectInternal* object) {
  // A later object with the same IDs replaces the earlier one.
  stored_[{classID, objectID}] = object;
}

void DatasetInternal::ForgetStored(int32_t classID, int32_t objectID, ISurveyObjectInternal* object) {
  const auto found = stored_.find({classID, objectID});
  // The pointer is compared because another object may have been remembered under the same IDs
  // since. An old object that signs off must not remove its successor.
  if (found != stored_.end() && found->second.get() == object) stored_.erase(found);
}

com::Ref<ISurveyObjectInternal> DatasetInternal::FindStored(int32_t classID, int32_t objectID) {
  const auto found = stored_.find({classID, objectID});
  // The caller gets a counted reference, or null if nothing is remembered.
  return found == stored_.end() ? nullptr : com::Ref<ISurveyObjectInternal>(found->second.get());
}

// An unknown class sets voskSurveySOAny and fails with E_INVALIDARG, by which the enumerator of
// class relations skips classes that are gone.
HRESULT DatasetInternal::GetClassObjectType(int32_t ClassID, voskSurveyObjectType* Type) {
  if (!Type) return E_POINTER;
  const auto& classes = dataset_.registries().classes();
  const auto known = classes.find(ClassID);
  *Type = known == classes.end() ? voskSurveySOAny : known->second.type;
  return known == classes.end() ? E_INVALIDARG : S_OK;
}

// Failures are ignored: a row that isn't noted just costs HasRow a lookup later.
void DatasetInternal::NoteRowOf(ISurveyObject* object) {
  int32_t objectID = -1, classID = -1;
  if (SUCCEEDED(object->get_ID(&objectID)) && SUCCEEDED(object->get_SurveyClassID(&classID)))
    NoteRow(objectID, classID);
}

// The row is noted first, then the graph learns of the object and last the cache. If the graph
// fails, the cache doesn't get it.
HRESULT DatasetInternal::ObjectAdded(voskSurveyObjectType Type, ISurveyObject* Object, int32_t Lists) {
  NoteRowOf(Object);
  if (Type == voskSurveySOCoordinate) dataset_.deferredUpdates().CoordinateAdded();
  RETURN_IF_FAILED(dataset_.graph().AddObject(Type, Object, Lists));
  // The counted reference keeps the cache alive during the call. There may be no cache, and then
  // updating the graph is enough.
  const com::Ref<ObjectCache> cache(dataset_.objectCache().get());
  return cache ? cache->AddObject(Object, Lists) : S_OK;
}

HRESULT DatasetInternal::ObjectChanged(voskSurveyObjectType Type, ISurveyObject* Object, int32_t Lists) {
  RETURN_IF_FAILED(dataset_.graph().UpdateObject(Type, Object, Lists));
  const com::Ref<ObjectCache> cache(dataset_.objectCache().get());
  return cache ? cache->AddObject(Object, Lists) : S_OK;
}

HRESULT DatasetInternal::ObjectRemoved(voskSurveyObjectType Type, ISurveyObject* Object) {
  if (!Object) return E_INVALIDARG;
  int32_t objectID = -1, classID = -1;
  // Both IDs are read before anything is changed, so a failure here leaves rows, graph and cache
  // as they were.
  RETURN_IF_FAILED(Object->get_ID(&objectID));
  RETURN_IF_FAILED(Object->get_SurveyClassID(&classID));
  // Must go, or HasRow would go on saying yes without asking the table. A name noted by NoteName
  // stays, so NotedName can still answer for the removed object.
  rows_.erase({classID, objectID});
  RETURN_IF_FAILED(dataset_.graph().RemoveObject(Type, objectID, classID));
  if (const com::Ref<ObjectCache> cache = dataset_.objectCache().get()) cache->Remove(objectID, classID);
  return S_OK;
}

HRESULT DatasetInternal::GetRelated(ISurveyObject* Object, int32_t List, IEnumRelRows** Rows) {
  return dataset_.graph().GetRelated(Object, List, Rows);
}

HRESULT DatasetInternal::GetRelatedByRelation(voskSurveyObjectType Type, IEnumIDPair* Sources, int32_t List,
                                              IRelRowsList** Rows) {
  return dataset_.graph().GetRelatedByRelation(Type, Sources, List, Rows);
}

HRESULT DatasetInternal::FindCachedObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  const com::Ref<ObjectCache> cache(dataset_.objectCache().get());
  const com::Ref<ISurveyObject> found = cache ? cache->Find(ObjectID, ClassID) : nullptr;
  // S_FALSE marks a miss, which lets GetObject tell it from an error.
  return found ? found.CopyTo(Object) : S_FALSE;
}

void DatasetInternal::NoteName(ISurveyObject* Object) {
  VARIANT_BOOL locked = VARIANT_FALSE;
  int32_t objectID = -1, classID = -1;
  // Just locked objects have their title noted. For the others, and if an ID can't be read, names_
  // stays as it is.
  if (Object && SUCCEEDED(Object->IsLocked(&locked)) && locked && SUCCEEDED(Object->get_ID(&objectID)) &&
      SUCCEEDED(Object->get_SurveyClassID(&classID)))
    names_[{classID, objectID}] = common::TitleOf(Object);
}

std::u16string DatasetInternal::NotedName(int32_t objectID, int32_t classID) const {
  const auto found = names_.find({classID, objectID});
  return found == names_.end() ? std::u16string() : found->second;
}

// An object of a class that no longer exists: S_OK and null.
HRESULT DatasetInternal::GetObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** Object) {
  const HRESULT cached = FindCachedObject(ObjectID, ClassID, Object);
  // Both a hit and an error end here; a miss goes on to the class.
  if (cached != S_FALSE) return cached;
  com::Ref<ISurveyClass> surveyClass;
  RETURN_IF_FAILED(dataset_.containers().get_SurveyClassByID(ClassID, surveyClass.Out()));
  if (!surveyClass) return S_OK;
  RETURN_IF_FAILED(surveyClass->GetSurveyObject(ObjectID, Object));
  const com::Ref<ObjectCache> cache(dataset_.objectCache().get());
  // Kept for the next FindCachedObject, but only if the class really gave an object.
  if (cache && *Object) cache->CacheObject(*Object);
  return S_OK;
}

// Answers from rows_ where it can, else from the table. A class whose table can't be had gives
// false.
bool DatasetInternal::HasRow(int32_t ObjectID, int32_t ClassID) {
  const int64_t mark = common::OthersMark(dataset_.workspace());
  // The exchange stores the new mark and compares the old one in a single step. When it differs,
  // others may have deleted rows, so none of the notes can be relied on.
  if (std::exchange(othersMark_, mark) != mark) rows_.clear();
  if (rows_.contains({ClassID, ObjectID})) return true;
  IHostTable* const objects = GetClassTable(ClassID);
  com::Ref<IHostRow> row;
  if (!objects) return false;
  // Whoever asks drops relations to rows that are gone. One that can't be read now, since the database is
  // busy, isn't.
  const HRESULT result = objects->GetRow(ObjectID, row.Out());
  if (SUCCEEDED(result)) NoteRow(ObjectID, ClassID);
  // Only "not found" means that the row is gone. Another error gives true but isn't noted, so the
  // next call asks the table again.
  return result != HRESULT_FROM_WIN32(ERROR_FILE_NOT_FOUND);
}

void DatasetInternal::NoteRow(int32_t objectID, int32_t classID) {
  constexpr std::size_t kMost = 20000;
  // Limits the memory. When 20000 rows are noted, the next one empties the set and stands in it
  // alone. The others are looked up again when needed.
  if (rows_.size() >= kMost) rows_.clear();
  rows_.insert({classID, objectID});
}

// Cached objects reach the receiver while the IDs are read, the rest afterwards, class by class.
// So the order isn't that of the IDs, and objects that no longer exist are left out without an
// error.
HRESULT DatasetInternal::FetchObjects(IEnumIDPair* IDs, IEnumSurveyObjectEdit* Receiver) {
  if (!IDs || !Receiver) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const com::Ref<ObjectCache> cache(dataset_.objectCache().get());
    std::map<int32_t, std::vector<int32_t>> missing;  // by class
    int32_t objectID = 0, classID = 0;
    while (IDs->Next(&objectID, &classID) == S_OK) {
      const com::Ref<ISurveyObject> cached = cache ? cache->Find(objectID, classID) : nullptr;
      if (cached && HasRow(objectID, classID)) {  // others may have deleted it
        RETURN_IF_FAILED(Receiver->Add(cached));
      } else {
        // Also takes cached objects whose row is gone. The search below finds no row for them, so
        // they drop out there.
        missing[classID].push_back(objectID);
      }
    }
    for (const auto& [missingClass, ids] : missing) {
      com::Ref<ISurveyClass> surveyClass;
      RETURN_IF_FAILED(dataset_.containers().get_SurveyClassByID(missingClass, surveyClass.Out()));
      const com::Ref<ISurveyClassInternal> internal = surveyClass.As<ISurveyClassInternal>();
      // The class is gone or lacks the internal interface. Its objects are passed over and the
      // other classes still get their turn.
      if (!internal) continue;
      // Keeps the list in one condition short. 1200 IDs of a class make three searches, of 499,
      // 499 and 202.
      constexpr std::size_t kAtOnce = 499;
      for (std::size_t i = 0; i < ids.size(); i += kAtOnce) {
        const std::span<const int32_t> some = std::span(ids).subspan(i, std::min(kAtOnce, ids.size() - i));
        com::Ref<IHostCursor> rows;
        RETURN_IF_FAILED(SearchRowsWhere(internal->GetClassTable(), sql::In(u"SDB_OID", some), false, &rows));
        RETURN_IF_FAILED(ForEachRow(rows, [&](IHostRow* row) {
          com::Ref<ISurveyObject> object;
          RETURN_IF_FAILED(internal->GetObjectForRow(row, object.Out()));
          // The row has just been read, so HasRow needn't ask for it again.
          NoteRowOf(object);
          RETURN_IF_FAILED(Receiver->Add(object));
          return cache ? cache->CacheObject(object) : S_OK;
        }));
      }
    }
    return S_OK;
  });
}

// ---- relations of classes

namespace {

constexpr int32_t kOwnsSecond = 1;  // a direction

// Registry and table hold each relation once, as owner and owned. For classes 5 and 8, direction 1
// gives (5, 8) and another direction gives (8, 5), so both sides find the same entry.
std::pair<int32_t, int32_t> OwnerFirst(int32_t direction, int32_t classA, int32_t classB) {
  return direction == kOwnsSecond ? std::pair(classA, classB) : std::pair(classB, classA);
}

// Matches how AddClassRelation writes a row: the owner in OrigID, the owned class in DestID.
std::u16string WhereClasses(const std::pair<int32_t, int32_t>& pair) {
  return sql::And(sql::Equals(u"OrigID", pair.first), sql::Equals(u"DestID", pair.second));
}

HRESULT PutStoredRoles(IHostRowBuffer* row, IRoleDomain* roleDomain) {
  // No role domain is stored as Null, so passing null also clears one that was there.
  if (!roleDomain) return row->put_Value(SCConnField::RoleDomain, com::Variant::Null());
  const auto internal = com::Query<IRoleDomainInternal>(roleDomain);
  if (!internal) return E_INVALIDARG;
  const com::Ref<IStream> stream = com::NewMemoryStream();
  RETURN_IF_FAILED(internal->Save(stream));
  return row->put_Value(SCConnField::RoleDomain, com::Variant(static_cast<IUnknown*>(stream.get())));
}

// The classes of a type that a class is related to. Relations may come and go meanwhile.
class ClassRelationEnumerator final : public com::Object<ClassRelationEnumerator, IEnumSurveyClassRel> {
 public:
  static constexpr bool kAggregatable = false;
  HRESULT FinalConstruct(SurveyDataset* dataset, int32_t direction, int32_t classID,
                         voskSurveyObjectType type) {
    dataset_ = com::Ref(dataset);
    direction_ = direction;
    classID_ = classID;
    type_ = type;
    return S_OK;
  }

  HRESULT NextRel(ISurveyClass** Class, IRoleDomain** RoleDomain) override {
    if (!Class || !RoleDomain) return E_POINTER;
    *Class = nullptr;
    *RoleDomain = nullptr;
    const auto& relations = dataset_->registries().classRelations();
    // Searches again from the last key instead of keeping an iterator, which would dangle if its
    // relation were erased between calls. If (3, 4) was last and is erased, the search still goes
    // on with (3, 9).
    for (auto it = relations.upper_bound(last_); it != relations.end(); it = relations.upper_bound(last_)) {
      // Set before the tests below, since continue would otherwise find the same relation for
      // ever.
      last_ = it->first;
      const auto [owner, owned] = it->first;
      const bool owns = direction_ == kOwnsSecond;
      const int32_t other = owns ? owned : owner;
      voskSurveyObjectType type;
      // Skips relations in which this class isn't on the wanted side, classes that are no longer
      // registered, and those of another type.
      if ((owns ? owner : owned) != classID_ ||
          FAILED(dataset_->internal().GetClassObjectType(other, &type)) ||
          (type_ != voskSurveySOAny && type != type_))
        continue;
      // Copied before the class is fetched, because that call could change the relations and leave
      // the iterator invalid.
      const com::Ref<IRoleDomain> roleDomain = it->second;
      RETURN_IF_FAILED(dataset_->containers().get_SurveyClassByID(other, Class));
      // Without a class the loop goes on to the next relation.
      if (*Class) return roleDomain.CopyTo(RoleDomain);
    }
    return S_FALSE;
  }
  HRESULT Reset() override {
    last_ = kStart;
    return S_OK;
  }

 private:
  // Sorts before each pair of IDs from 0 up, so the first search starts at the beginning.
  static constexpr std::pair<int32_t, int32_t> kStart{-1, -1};
  // Counted, so the dataset stays alive as long as a client holds the enumerator.
  com::Ref<SurveyDataset> dataset_;
  int32_t direction_ = 0, classID_ = 0;
  voskSurveyObjectType type_ = voskSurveySOAny;
  std::pair<int32_t, int32_t> last_ = kStart;
};

}  // namespace

// Direction 1: the classes that this one owns, else its owners.
HRESULT DatasetInternal::SurveyClassRelations(int32_t Direction, int32_t ClassID, voskSurveyObjectType Type,
                                              IEnumSurveyClassRel** Rels) {
  if (!Rels) return E_POINTER;
  *Rels = nullptr;
  com::Ref<ClassRelationEnumerator> relations;
  RETURN_IF_FAILED(com::Create(&relations, &dataset_, Direction, ClassID, Type));
  return relations.CopyTo(Rels);
}

HRESULT DatasetInternal::GetRoleDomain(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                       IRoleDomain** RoleDomain) {
  if (!RoleDomain) return E_POINTER;
  *RoleDomain = nullptr;
  const auto& relations = dataset_.registries().classRelations_;
  const auto found = relations.find(OwnerFirst(Direction, ClassA, ClassB));
  // S_OK with null can mean that the classes aren't related or that their relation has no role
  // domain. IsRelated tells the two apart.
  return found == relations.end() ? S_OK : found->second.CopyTo(RoleDomain);
}

HRESULT DatasetInternal::PutRoleDomain(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                       IRoleDomain* RoleDomain) {
  auto& relations = dataset_.registries().classRelations_;
  const auto pair = OwnerFirst(Direction, ClassA, ClassB);
  // Changes existing relations only. For classes that aren't related it succeeds without doing
  // anything.
  if (!relations.contains(pair)) return S_OK;
  RETURN_IF_FAILED(ChangeRowWhere(dataset_.workspace(), GetSystemTable(table::SCConn), WhereClasses(pair),
                                  [&](IHostRow* row) { return PutStoredRoles(row, RoleDomain); }));
  // Only after the row has been changed, so a failed write leaves the old role domain in force.
  relations[pair] = com::Ref(RoleDomain);
  return S_OK;
}

HRESULT DatasetInternal::AddClassRelation(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                          IRoleDomain* RoleDomain) {
  IHostTable* const hostTable = GetSystemTable(table::SCConn);
  if (!hostTable) return E_UNEXPECTED;
  const auto pair = OwnerFirst(Direction, ClassA, ClassB);
  com::Ref<IHostRowBuffer> row;
  RETURN_IF_FAILED(hostTable->CreateRowBuffer(row.Out()));
  RETURN_IF_FAILED(PutInteger(row, SCConnField::SDID, dataset_.id()));
  RETURN_IF_FAILED(PutInteger(row, SCConnField::OrigID, pair.first));
  RETURN_IF_FAILED(PutInteger(row, SCConnField::DestID, pair.second));
  RETURN_IF_FAILED(PutStoredRoles(row, RoleDomain));
  // The row comes first, and the registry learns of the relation once it is stored.
  RETURN_IF_FAILED(InsertSystemRow(hostTable, row, nullptr));
  return com::Guard([&] { dataset_.registries().classRelations_[pair] = com::Ref(RoleDomain); });
}

HRESULT DatasetInternal::RemoveClassRelation(int32_t Direction, int32_t ClassA, int32_t ClassB) {
  auto& relations = dataset_.registries().classRelations_;
  const auto pair = OwnerFirst(Direction, ClassA, ClassB);
  // Removing a relation that doesn't exist is a success, so callers needn't ask first.
  if (!relations.contains(pair)) return S_OK;
  RETURN_IF_FAILED(DeleteRowsWhere(GetSystemTable(table::SCConn), WhereClasses(pair)));
  relations.erase(pair);
  return S_OK;
}

HRESULT DatasetInternal::IsRelated(int32_t Direction, int32_t ClassA, int32_t ClassB,
                                   VARIANT_BOOL* IsRelated) {
  if (!IsRelated) return E_POINTER;
  // Looks at the registry alone and reads no table.
  const bool related = dataset_.registries().classRelations_.contains(OwnerFirst(Direction, ClassA, ClassB));
  *IsRelated = related ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

// ---- units

HRESULT DatasetInternal::GetScalarRefID(IUnitbase* Unitbase, int32_t* ID) {
  if (!ID) return E_POINTER;
  if (!Unitbase) return E_INVALIDARG;
  auto& references = dataset_.registries().scalarReferences_;
  for (const auto& [id, reference] : references) {
    VARIANT_BOOL equal = VARIANT_FALSE;
    RETURN_IF_FAILED(Unitbase->IsEqual(reference, &equal));
    if (equal) {
      *ID = id;
      return S_OK;
    }
  }
  com::Ref<IUnitbaseEdit> copy;
  com::Ref<IUnitbaseEnvironment> units;
  com::String text;
  RETURN_IF_FAILED(com::CreateObject(CLSID_Unitbase, &copy));
  RETURN_IF_FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &units));
  // The registry keeps a copy, so later changes to the caller's unit don't alter what is stored
  // under the ID.
  RETURN_IF_FAILED(copy->Assign(Unitbase));
  RETURN_IF_FAILED(units->ExportUnitbaseToWKT(copy, text.Out()));
  IHostTable* const hostTable = GetSystemTable(table::ScalarRefs);
  if (!hostTable) return E_UNEXPECTED;
  com::Ref<IHostRowBuffer> row;
  int32_t id = 0;
  RETURN_IF_FAILED(hostTable->CreateRowBuffer(row.Out()));
  RETURN_IF_FAILED(PutText(row, ScalarRefsField::SRText, text));
  // The ID of the new row becomes the ID of the unit.
  RETURN_IF_FAILED(InsertSystemRow(hostTable, row, &id));
  // *ID is set after this, so the caller gets no ID that the registry doesn't know.
  RETURN_IF_FAILED(com::Guard([&] { references[id] = copy; }));
  *ID = id;
  return S_OK;
}

HRESULT DatasetInternal::GetScalarRef(int32_t ID, IUnitbase** Unitbase) {
  if (!Unitbase) return E_POINTER;
  *Unitbase = nullptr;
  auto& references = dataset_.registries().scalarReferences_;
  // Loads the table again only for an ID that isn't known yet. If it is still missing after that,
  // the answer is S_OK and null.
  if (!references.contains(ID))  // another program's
    RETURN_IF_FAILED(dataset_.registries().LoadScalarReferences(&references));
  const auto found = references.find(ID);
  return found == references.end() ? S_OK : found->second.CopyTo(Unitbase);
}

// ---- locks and limits

HRESULT DatasetInternal::AllSurveysFree(VARIANT_BOOL* Free) {
  if (!Free) return E_POINTER;
  *Free = VARIANT_FALSE;
  if (dataset_.id() < 0) return E_SDB_OBJECTDELETED;
  com::Ref<IEnumSurvey> surveys;
  RETURN_IF_FAILED(EnumerateSurveys(&dataset_, {}, surveys.Out()));
  com::Ref<ISurvey> survey;
  HRESULT result;
  while ((result = surveys->Next(survey.Out())) == S_OK && survey) {
    const com::Ref<ISurveyLock> lock = survey.As<ISurveyLock>();
    voskSurveyLockState state = voskSurveyLockStateUnknown;
    // A survey without a lock interface doesn't stand in the way.
    if (!lock) continue;
    // Brings the state up to date first, since others may have taken or released the lock
    // meanwhile.
    RETURN_IF_FAILED(common::RefreshLock(lock));
    RETURN_IF_FAILED(lock->get_LockState(&state));
    // One survey in any of these states settles it: S_OK, with Free still false.
    if (state == voskSurveyLockStateDifferentUser || state == voskSurveyLockStateCurrentUserEditLock ||
        state == voskSurveyLockStateVersionedWorkspace)
      return S_OK;
  }
  // The loop also ends when Next fails, and then the surveys weren't all seen. The usual S_FALSE
  // at the end passes.
  RETURN_IF_FAILED(result);
  *Free = VARIANT_TRUE;
  return S_OK;
}

// Comes from the settings, not from the dataset, as does the limit in GetMaxInListIDs.
HRESULT DatasetInternal::GetMaxQueryLength(int32_t* Length) {
  if (!Length) return E_POINTER;
  *Length = GetSettings().maxQueryLength;
  return S_OK;
}

HRESULT DatasetInternal::GetMaxInListIDs(int32_t* Count) {
  if (!Count) return E_POINTER;
  *Count = GetSettings().maxInListIDs;
  return S_OK;
}

}  // namespace fieldstore
